/*
 * Chooses the English pronoun that refers back to the doer, such as "herself", and gives a female
 * owner a plain "her". The meanings Oneself and InPerson share one set of pronouns, picked by the
 * person, number and sex of the Agent. What fits no narrower description falls to "himself".
 */
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

CCondition English::IsFemale()
{
	return CheckOr({CheckSemanteme(u"Female"), IsAny({u"Woman", u"Girl", u"NamedWoman", u"Kinswoman"})});
}

// "The girl sees herself": the pronoun tells once more who does it.
void English::AddWordingOfReflexives(CLanguage& english)
{
	AddWordingRule(english, u"Her own", // «соседка и её кошка»: "neighbor" leaves open whose
	               Production({CheckSlot(u"Possessor"), CheckController(NoVariable, CheckGrammeme(u"EitherSex")),
	                           CheckSemanteme(u"Female")},
	                          {LeaveNonTreeLinks(This),
	                           ReplaceCurrentConstituentWithNew(
								   SetSemanticClass(u"her/Mentioned"),
								   {SetSlot(u"Possessor"), SetSemanteme(u"Singular"), SetSemanteme(u"Female")})}));
	// Adds one rule for each of the two meanings, with class names such as "myself/Oneself" and
	// "myself/InPerson".
	const auto tell = [&](const std::u16string& pronoun, const CCondition& doer) {
		for (const std::u16string meaning : {u"Oneself", u"InPerson"}) // "sees himself", "does it himself"
			AddWordingRule(english, meaning + u" as " + pronoun,
			               Production({HasRole(u"Agent", doer), CheckChild("same", CheckSemanticClass(meaning))},
			                          ModifyVariable("same", SetSemanticClass(pronoun + u"/" + meaning))));
	};
	const CCondition areSeveral = CheckSemanteme(u"Plural"), isOne = CheckNot(areSeveral),
					 isSomebodyElse = CheckNot(SpeaksOrListens());
	tell(u"myself", {CheckSemanticClass(u"Speaker"), isOne});
	tell(u"ourselves", {CheckSemanticClass(u"Speaker"), areSeveral});
	tell(u"yourself", CheckSemanticClass(u"Listener"));
	tell(u"themselves", {areSeveral, isSomebodyElse});
	// The sex may be told by the Agent itself or by the word that controls it, as when "she"
	// stands for a girl.
	const CCondition isFemale = CheckOr({English::IsFemale(), CheckController(NoVariable, English::IsFemale())});
	const CCondition isThing = IsAny({u"Thing", u"Place"});
	tell(u"herself", {isOne, isFemale});
	tell(u"itself", {isOne, isThing});
	// Takes what is left, so somebody of unknown sex is "himself" too.
	tell(u"himself", {isOne, isSomebodyElse, CheckNot(CheckOr({isFemale, isThing}))});
}
