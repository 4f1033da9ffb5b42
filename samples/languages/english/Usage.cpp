#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "Speaks English", where others speak "in English".
static void addLanguagesSpoken(CLanguage& english)
{
	for (const std::u16string language :
	     {u"English", u"Russian", u"French", u"German", u"Spanish", u"Italian", u"Chinese", u"Japanese"}) {
		const CCondition isSpoken = {CheckOr({CheckSemanticClass(u"Saying"), CheckSemanticClass(u"Talking")}),
		                             CheckNot(HasRole(u"Object")), CheckNot(HasRole(u"Content")),
		                             CheckChild("language", CheckSemanticClass(u"In " + language))};
		AddWordingRule(english, u"Speaking " + language,
		               Production(isSpoken, {SetSemanticClass(u"SpeakingLanguage"),
		                                     ModifyVariable("language", {SetSemanticClass(language + u"Language"),
		                                                                 SetSlot(u"Object")})}));
	}
}

// "Has never seen the sea", "has lived there for a long time", "haven't met for a long time".
static void addPerfect(CLanguage& english)
{
	const CCondition isLong = CheckChild(NoVariable, CheckSemanticClass(u"For a long time"));
	const CCondition isDone = CheckOr({{CheckSemanteme(u"Past"), CheckChild(NoVariable, CheckSemanticClass(u"Never"))},
	                                   {CheckSemanteme(u"Past"), CheckSemanteme(u"Negative"), isLong},
	                                   {CheckSemanteme(u"Present"), isLong}});
	AddWordingRule(english, u"What has been so until now",
	               Production({isDone, CheckGrammeme(u"Verb"), CheckGrammeme(u"Active"), CheckGrammeme(u"WithHave")},
	                          {SetGrammeme(u"WithHave"), SetGrammeme(u"PresentAuxiliary"), SetGrammeme(u"Participle"),
	                           SetGrammeme(u"Past")}));
}

// "Got used to getting up", "tired of waiting", "dreams about flying", but "wants to fly".
static void addDeedsBehindPrepositions(CLanguage& english)
{
	for (const auto& [verb, form] : {std::pair(u"GettingUsed", u"ToDoing"), std::pair(u"GettingTired", u"OfDoing"),
	                                 std::pair(u"Dreaming", u"AboutDoing"), std::pair(u"Pondering", u"AboutDoing")})
		AddWordingRule(
			english, u"Deed beside " + std::u16string(verb),
			Production({IsInfinitive(), CheckGrammeme(u"Verb"), IsBelow(CheckSemanticClass(verb))}, SetGrammeme(form)));
}

// What other languages say with words that would be odd here.
void English::AddWordingOfUsage(CLanguage& english)
{
	// «Ушёл домой»: who leaves for a place goes there.
	AddWordingRule(english, u"Going somewhere",
	               Production({CheckSemanticClass(u"leave/Leaving"), HasRole(u"Aim")}, SetSemanticClass(u"go/Going")));
	AddWordingRule(
		english, u"Not at all", // «совсем не устал»
		Production({CheckSemanticClass(u"Completely"), IsBelow({CheckGrammeme(u"Verb"), CheckSemanteme(u"Negative")})},
	               SetSemanticClass(u"At all")));
	AddWordingRule(english, u"Than me", // not "older than I"
	               Production({CheckSlot(u"Standard"), CheckGrammeme(u"Personal")}, SetGrammeme(u"Objective")));
	AddWordingRule(english, u"After some time", // «пришёл через час»
	               Production({CheckSemanteme(u"Past"), CheckChild("time", CheckSlot(u"FromNow"))},
	                          ModifyVariable("time", {SetSlot(u"Later"), SetSemanteme(u"Indefinite")})));
	addDeedsBehindPrepositions(english);
	addLanguagesSpoken(english);
	addPerfect(english);
}
