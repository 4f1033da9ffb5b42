/*
 * Lets the sentence around a personal pronoun decide that it stands for a person although it has
 * been tied to something that is not a living being. The conditions are built up from classes of
 * verbs and roles and meet in a single analysis rule. When that rule fires, the pronoun's
 * constituent gives way to a new one of class Mentioned, which carries only a sex or the plural.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// «Телефон на столе. Она ушла.»: things are «он» and «она», too, but what is said of a pronoun may show that it stands
// for somebody.
void Russian::AddMeaningOfPronounsOfPeople(CLanguage& russian)
{
	const CCondition isDoneByPeople = IsAny(
		{u"Transfer",    u"Communication",  u"Wanting",      u"Sleeping",          u"Emotion",        u"Mind",
	     u"MentalAct",   u"ChangeOfMood",   u"Perception",   u"EatingAndDrinking", u"Smoking",        u"TryingToDo",
	     u"DoingWork",   u"HandlingThings", u"MakingThings", u"MakingWhole",       u"Cultivation",    u"BreakingThings",
	     u"DoingHarm",   u"DailyCare",      u"Sitting",      u"StandingUp",        u"SittingDown",    u"LyingDown",
	     u"GoingToBed",  u"BeingSilent",    u"Waiting",      u"GoingJogging",      u"WearingClothes", u"GettingMarried",
	     u"SayingHello", u"BeingYearsOld",  u"BodilyChange", u"BodilyState"});
	// Motion is kept apart from the deeds above because things move as well: a bus comes and a
	// letter leaves. It gets a stricter test in isSomebody.
	const CCondition isWalk = IsAny({u"Going", u"Walking", u"Strolling", u"Running", u"Coming", u"Entering",
	                                 u"Approaching", u"Leaving", u"LeavingBuilding", u"GoingBack", u"Hurrying"});
	const CCondition isSaidOfPeople =
		CheckOr({IsAny({u"OfCharacter", u"OfFeeling", u"Married"}),
	             HasRole(u"Identity", CheckSemanticClass(u"Human")),
	             {CheckSemanticClass(u"Existence"), HasRole(u"Inside", IsAny({u"Territory", u"City"}))},
	             {CheckSemanticClass(u"Having"),
	              HasRole(u"Object", IsAny({u"Being", u"BodyPart", u"Illness", u"Voice", u"Mood"}))}});
	const CCondition looksSo = {CheckSemanticClass(u"SeemingSomehow"),
	                            HasRole(u"Quality", IsAny({u"OfFeeling", u"OfBody", u"OfCharacter"}))};
	const CCondition isDoneToPeople =
		IsAny({u"Talking", u"Calling", u"Helping", u"Asking", u"Inquiring", u"Inviting", u"Meeting", u"Marrying",
	           u"Kissing", u"Believing", u"SpeakingToPeople", u"ShoutingAt", u"Pitying", u"MissingSomebody"});
	const CCondition isTold = CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer")});
	// Each alternative pairs the slot of the pronoun with a test of what stands above it. In «она
	// спит» the pronoun is told of below Sleeping, which is enough. In «он пришёл» it stands below
	// a walk, so the pronoun stays a thing if its controller is a vehicle, a text or an event.
	const CCondition isSomebody = CheckOr(
		{{isTold, IsBelow(CheckOr({isDoneByPeople, isSaidOfPeople, looksSo}))},
	     {isTold, CheckNot(CheckController(NoVariable, IsAny({u"Vehicle", u"Text", u"Event"}))), IsBelow(isWalk)},
	     {CheckOr({CheckSlot(u"Company"), CheckSlot(u"Addressee")}), IsBelow(CheckGrammeme(u"Verb"))},
	     {CheckSlot(u"Object"), IsBelow(isDoneToPeople)},
	     {CheckSlot(u"Possessor"), IsBelow(IsAny({u"Kinsman", u"Kinswoman", u"Kin", u"TheName"}))}});
	const CCondition isCalledLikeThing =
		CheckController(NoVariable, {IsAny({u"Thing", u"Place", u"Period", u"Event", u"Notion"}),
	                                 CheckNot(IsAny({u"Being", u"Unknown"}))});
	// The new constituent takes over the slot of the pronoun, so the word above finds it in the
	// same role as before.
	const auto of = [](const CCondition& form, const CAction& number) {
		return Production(
			form, {LeaveNonTreeLinks(This), ReplaceCurrentConstituentWithNew(SetSemanticClass(u"Mentioned"),
		                                                                     {SetSlotOfVariable(This), number})});
	};
	const auto one = [](std::u16string_view sex) { return CAction{SetSemanteme(u"Singular"), SetSemanteme(sex)}; };
	// The order matters: the feminine and the plural must be the only reading, while the masculine
	// is tried last and needs only to be possible. That lets in forms like «его», which masculine
	// and neuter share. A pronoun that fits none of the three is left as it was.
	AddAnalysisRule(
		russian, u"Who is no thing",
		Provided({CheckGrammeme(u"Personal"), isCalledLikeThing, isSomebody},
	             FirstOf({of(ShowsOnly(u"Feminine"), one(u"Female")), of(ShowsOnly(u"Plural"), SetSemanteme(u"Plural")),
	                      of(CheckGrammeme(u"Masculine"), one(u"Male"))})));
}
