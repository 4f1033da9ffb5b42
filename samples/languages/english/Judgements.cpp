#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "It is hard for me to read": who will read.
void English::DeclareExperiencer(CLanguage& english)
{
	AddSlotOfPhrase(
		english,
		{.Name = u"Experiencer", .SemanticSlots = {u"Agent"}, .FillerCondition = u"Nominal, For", .CanBeLeft = false});
}

// "It is time to go", but "the time was short".
void English::AddWordsOfJudgements(CLanguage& english)
{
	english.CountedAs.emplace_back(&english.Words({u"Adjective"}).Rigid(u"time", {u"HighTime"}), u"Noun");
}

// "It is important to read", "it is cold here": nothing is meant by "it". But "the book is easy to read" says that it
// is easy to read the book.
void English::AddMeaningOfJudgements(CLanguage& english)
{
	const CCondition isIt = {CheckSlot(u"Bearer"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")};
	const CCondition judges = CheckOr({CheckGrammeme(u"Judging"), CheckGrammeme(u"Demanding")});
	const CCondition isAround = {CheckGrammeme(u"Ambient"),
	                             CheckOr({CheckChild(NoVariable, TellsPlace()), HasRole(u"Time"),
	                                      CheckNot(HasRole(u"Bearer", CheckController(NoVariable)))})};
	AddAnalysisRule(english, u"It",
	                Production({CheckOr({judges, isAround}), CheckChild("it", isIt)}, DeleteVariable("it")));
	// "It is cold" is no feeling.
	const auto sayOfWeather = [&](std::u16string_view feeling, std::u16string_view quality) {
		AddAnalysisRule(
			english, u"Weather, not " + std::u16string(feeling),
			Production({CheckSemanticClass(feeling),
		                CheckChild("it", {CheckSlot(u"Agent"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")})},
		               {SetSemanticClass(quality), DeleteVariable("it")}));
	};
	sayOfWeather(u"FeelingCold", u"cold/Coldness");
	sayOfWeather(u"FeelingHot", u"hot/Hot");
	AddAnalysisRule(english, u"What it is done to",
	                Production({CheckGrammeme(u"Judging"), CheckChild("thing", CheckSlot(u"Bearer")),
	                            CheckChild("deed", {CheckSlot(u"Content"), CheckNot(HasRole(u"Object"))})},
	                           ModifyVariable("deed", AttachChild("thing", SetSlot(u"Object")))));
}

void English::AddWordingOfJudgements(CLanguage& english)
{
	const CCondition isSaidOfNothing = {CheckSemanticClass(u"Quality"), CheckNot(HasRole(u"Bearer")), HasTense()};
	AddWordingRule(english, u"It",
	               Production(isSaidOfNothing, NewChild(SetSemanticClass(u"it/Mentioned"), SetSlot(u"Bearer"))));
}
