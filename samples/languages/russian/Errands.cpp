#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Пойду посмотрю», «сходи купи хлеба», «иди помоги маме»: who goes somewhere to do something says both alike.
void Russian::DescribeErrands(CLanguage& russian)
{
	russian.SurfaceSlots.Add({.Name = u"Errand",
	                          .SemanticSlots = {u"Content"},
	                          .FillerCondition = u"Verb, Finite, Statement, Unsubordinated, NoAuxiliary, "
	                                             u"~#HasPreviousConjunct",
	                          .CanBeLeft = false});
	std::vector<CForm> forms = {{u"PlainVerb"}};
	for (const std::u16string_view alike :
	     {u"Predicate, Future | Present, FirstPerson, Singular", u"Predicate, Future | Present, FirstPerson, Plural",
	      u"Command, Imperative, Singular", u"Command, Imperative, Plural"})
		forms.push_back({.Grammeme = u"PlainVerb",
		                 .Slots = {{u"Errand", std::u16string(alike)}},
		                 .Condition = std::u16string(alike) + u", #Analysis"});
	const CParadigmLevel level = russian.SyntParadigms.AddLevel(u"Phrasal", forms);
	for (const std::u16string_view verb : {u"идти/Going", u"пойти/Going", u"сходить/Going"})
		russian.LexicalClass(verb).PrivateParadigmLevels.push_back(level);
}

void Russian::AddMeaningOfErrands(CLanguage& russian)
{
	const CCondition isErrand = {CheckSurfaceSlot(u"Errand"), CheckChild("again", CheckSlot(u"Agent"))};
	AddAnalysisRule(russian, u"What somebody goes to do",
	                Production({CheckChild("who", CheckSlot(u"Agent")), CheckChild("deed", isErrand)},
	                           ModifyVariable("deed", {Default({u"Tense", u"Intention", u"Course"}),
	                                                   DeleteVariable("again"), NameAgain()})));
}
