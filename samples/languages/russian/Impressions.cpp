/*
 * Turns what a sentence says of somebody's or something's quality into rules, one for analysis and
 * the rest for wording. The grammeme Impressing ties the code together: it has a form with its own
 * condition, and a wording rule decides by the verb above whether a quality takes it. Late wording
 * rules then make an impression agree with the object or the subject. Between them stand penalties
 * that choose among the verbs for marrying.
 */
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Кажется старой», but «звучит странно» and «становится сильнее»: short forms and comparatives tell how something
// seems without a subject of their own.
std::vector<CForm> Russian::GetImpressingForms()
{
	// The wording rule for how something seems sets Impressing together with Comparative or with
	// Short, so both must stay allowed by this condition.
	return {{.Grammeme = u"Impressing", .Condition = u"NoAuxiliary, Comparative | (Short, Singular, Neuter)"}};
}

// «Покрасил лодку в зелёный цвет» made it blue.
void Russian::AddMeaningOfImpressions(CLanguage& russian)
{
	const CCondition isColor = {CheckSlot(u"Aim"), CheckSemanticClass(u"Color"),
	                            CheckChild("color", CheckSlot(u"Quality"))};
	// The quality is attached to the verb before the word that held it is deleted.
	AddAnalysisRule(russian, u"A new colour",
	                Production({CheckSemanticClass(u"Painting"), CheckChild("way", isColor)},
	                           {AttachChild("color", SetSlot(u"Quality")), DeleteVariable("way")}));
}

void Russian::AddWordingOfImpressions(CLanguage& russian)
{
	const CCondition isWoman = CheckOr({CheckSemanteme(u"Female"), CheckSemanticClass(u"Woman"),
	                                    CheckSemanticClass(u"NamedWoman"), CheckSemanticClass(u"Kinswoman")});
	// A man is married if he is the object, or if a woman is the agent, be it her own or that of a
	// controller.
	const CCondition isOfMan = CheckOr({HasRole(u"Object", CheckOr({CheckSemanteme(u"Male"), CheckSemanticClass(u"Man"),
	                                                                CheckSemanticClass(u"NamedMan")})),
	                                    HasRole(u"Agent", CheckOr({isWoman, CheckController(NoVariable, isWoman)}))});
	const CCondition areTwo = HasRole(u"Agent", CheckOr({CheckSemanteme(u"Plural"), CheckConjunct(NoVariable)}));
	const auto avoid = [&](std::u16string_view word, const CCondition& who) {
		AddWordingRule(russian, u"Not " + std::u16string(word),
		               Production({CheckSemanticClass(word), who}, SetQuality(CQuality::FromReal(-20))));
	};
	// Of the three ways to say it, each case leaves one without the penalty of -20. Two together
	// leave «пожениться», a single woman leaves «выходить замуж», and whoever is neither leaves
	// «жениться».
	avoid(u"жениться/GettingMarried", CheckOr({areTwo, isOfMan}));
	avoid(u"пожениться/GettingMarried", CheckNot(areTwo));
	for (const std::u16string_view word : {u"выходить замуж/GettingMarried", u"выйти замуж/GettingMarried"})
		avoid(word, CheckOr({areTwo, CheckNot(isOfMan)}));
	AddWordingRule(
		russian, u"Who marries a man", // «вышла за него замуж»
		Production({CheckSemanticClass(u"жениться на чём/Marrying"), isOfMan}, SetQuality(CQuality::FromReal(-20))));
	AddWordingRule(
		russian, u"Like that", // «не смотри так»
		Production({CheckGrammeme(u"Verb"), CheckChild("that", {CheckSlot(u"Likeness"), CheckSemanticClass(u"Shown")})},
	               ModifyVariable("that", {SetSemanticClass(u"так/SoMuch"), SetSlot(u"Manner")})));
	// Undoes the analysis rule of the same name: a new word for colour goes under the verb and
	// takes the quality over.
	AddWordingRule(russian, u"A new colour",
	               Production({CheckSemanticClass(u"Painting"), CheckChild("color", CheckSlot(u"Quality"))},
	                          NewChild(SetSemanticClass(u"Color"), {SetSlot(u"Aim"), SetSemanteme(u"Singular"),
	                                                                AttachChild("color", SetSlot(u"Quality"))})));
	const auto below = [](const CCondition& verb) { return IsBelow({CheckGrammeme(u"Verb"), verb}); };
	const CCondition isPerceived = below(IsAny({u"Sounding", u"SpreadingSmell"}));
	const CCondition isWorth = {CheckSemanticClass(u"OfWorth"), below(IsAny({u"LookingSomehow", u"FeelingSomehow"}))};
	// «Становится темно», but «суп становится холодным». A rule sees no farther than to the head.
	const std::u16string_view isOfNobody = u"Getting so around";
	// The quality can't see whether its verb has an agent or object, so the verb is marked here
	// for isAround to check.
	AddWordingRule(russian, std::u16string(isOfNobody),
	               Production({CheckGrammeme(u"Verb"), HasRole(u"Quality"), CheckNot(HasRole(u"Agent")),
	                           CheckNot(HasRole(u"Object"))},
	                          AddProperty(isOfNobody)));
	const CCondition isAround = {CheckGrammeme(u"Ambient"), below(CheckProperty(isOfNobody))};
	const CAction brief = {SetGrammeme(u"Impressing"), SetGrammeme(u"Short")};
	// The order matters: a comparative stays one under whatever verb, and the last rule, having no
	// condition, takes what is left, such as «холодным» beside an agent.
	AddWordingRule(russian, u"How something seems",
	               Provided({CheckSlot(u"Quality"), CheckGrammeme(u"Impressing"), below({})},
	                        FirstOf({Production(CheckSemanteme(u"Comparative"),
	                                            {SetGrammeme(u"Impressing"), SetGrammeme(u"Comparative")}),
	                                 Production(isPerceived, brief), Production(isWorth, brief),
	                                 Production(isAround, brief), Production({}, SetGrammeme(u"Dependent"))})));
	// «Девочка кажется старой», «это сделало девочку счастливой».
	const auto likeThat = [](std::u16string_view slot, std::u16string_view form) {
		// Looks up to the head and down again to its child in that slot. Feminine gives Feminine
		// and Singular, while Plural gives no gender.
		return Production(IsBelow(CheckChild(NoVariable, {CheckSurfaceSlot(slot), ShowsOnly(form)})),
		                  {SetGrammeme(form), SetGrammeme(form == u"Plural" ? u"Plural" : u"Singular")});
	};
	std::vector<CRule> rules;
	// The object goes first: in «это сделало девочку счастливой» the neuter subject would
	// otherwise decide the form.
	for (const std::u16string_view slot : {u"Object", u"Subject"}) {
		for (const std::u16string_view form : {u"Plural", u"Feminine", u"Neuter", u"Masculine"})
			rules.push_back(likeThat(slot, form));
	}
	// Reached when neither object nor subject shows only one of the forms.
	rules.push_back(Production({}, {SetGrammeme(u"Masculine"), SetGrammeme(u"Singular")}));
	AddLateWordingRule(russian, u"Form of an impression", Provided(CheckSurfaceSlot(u"Impression"), FirstOf(rules)));
	// «Девочка читает сама».
	std::vector<CRule> ofSubject;
	for (const std::u16string_view form : {u"Plural", u"Feminine", u"Neuter", u"Masculine"})
		ofSubject.push_back(likeThat(u"Subject", form));
	// Only the subject counts here, and no last rule supplies a form if it shows none clearly.
	AddLateWordingRule(russian, u"Form of who does it himself",
	                   Provided(CheckSurfaceSlot(u"InPerson"), FirstOf(ofSubject)));
}
