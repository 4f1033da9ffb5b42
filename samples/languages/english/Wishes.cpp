/*
 * Gives set phrases the meaning they have between people: luck becomes a wish, seeing becomes
 * meeting, and "things" become matters. The rules rebuild what such phrases leave out, mostly the
 * speaker and the listener. The wishes build on each other, as the last of them looks for luck
 * beneath the wish that the first one made.
 */
#include "languages/Transformations.h"
#include "languages/english/Syntax.h"

// "Good luck with your new job", "see you on Friday", "leave him alone", "how are things at
// school?": what people say to each other in words that mean something else elsewhere.

namespace {

CAction byMe() { return NewChild(SetSemanticClass(u"Speaker"), {SetSlot(u"Agent"), SetSemanteme(u"Singular")}); }

// Others say that they wish it.
void addWhatIsWished(CLanguage& english)
{
	const CCondition isNice = HasRole(u"Quality", CheckSemanticClass(u"Good"));
	// The wish takes the place of the luck as Content, and the luck (This) hangs below it as
	// Object. Luck joined to something else in a row is left as it was.
	AddAnalysisRule(
		english, u"Good luck with something",
		Production({CheckSemanticClass(u"Luck"), CheckSlot(u"Content"), isNice, CheckNot(CheckConjunct(NoVariable)),
	                CheckNot(CheckConjunctionHead(NoVariable))},
	               ReplaceCurrentConstituentWithNew(SetSemanticClass(u"Wishing"),
	                                                {SetSlot(u"Content"), SetSemanteme(u"Present"), byMe(),
	                                                 NewChild(SetSemanticClass(u"Listener"), SetSlot(u"Addressee")),
	                                                 AttachChild(This, SetSlot(u"Object"))})));
	// In "wishing you a nice evening" the evening was read as a length of time and "you" as the
	// object. Both move one role on.
	AddAnalysisRule(
		english, u"Wishing a nice evening", // that tells no time
		Production({CheckSemanticClass(u"Wishing"), CheckChild("who", CheckSlot(u"Object")),
	                CheckChild("what", {CheckSlot(u"Throughout"), isNice})},
	               {ModifyVariable("who", SetSlot(u"Addressee")), ModifyVariable("what", SetSlot(u"Object"))}));
	// The first rule needs "good" to know a wish, so it is dropped only once the luck stands below
	// Wishing.
	AddAnalysisRule(english, u"Good luck", // «желает удачи»
	                Production({CheckSemanticClass(u"Luck"),
	                            CheckChild("good", {CheckSlot(u"Quality"), CheckSemanticClass(u"Good")}),
	                            IsBelow(CheckSemanticClass(u"Wishing"))},
	                           DeleteVariable("good")));
}

} // namespace

void English::AddMeaningOfWishes(CLanguage& english)
{
	addWhatIsWished(english);
	const CCondition you = CheckChild("you", {CheckSlot(u"Object"), CheckSemanticClass(u"Listener")});
	// "You" goes because a plural speaker already includes the listener: "we meet".
	const CAction meet = {SetSemanticClass(u"MeetingUp"), DeleteVariable("you")}, severalOfUs = SetSemanteme(u"Plural");
	AddAnalysisRule(
		english, u"See you on Friday", // «увидимся в пятницу»
		Provided({CheckSemanticClass(u"Seeing"), you},
	             FirstOf({Production({CheckSemanteme(u"Future"), CheckNot(CheckSemanteme(u"Negative")),
	                                  CheckChild("me", {CheckSlot(u"Agent"), CheckSemanticClass(u"Speaker")})},
	                                 {meet, ModifyVariable("me", {Default({u"Number"}), severalOfUs})}),
	                      Production({CheckSemanteme(u"OfNobody"), HasRole(u"Time")},
	                                 {meet, Default({u"Tense", u"Completeness"}), SetSemanteme(u"Future"),
	                                  NewChild(SetSemanticClass(u"Speaker"), {SetSlot(u"Agent"), severalOfUs})})})));
	AddSense(english, u"How things are", // «как дела в школе?»
	         {CheckSemanticClass(u"thing/Thing"), CheckSemanteme(u"Plural"),
	          IsBelow({CheckSemanticClass(u"Existence"), HasRole(u"Manner", CheckSemanticClass(u"How"))})},
	         u"Matter");
}
