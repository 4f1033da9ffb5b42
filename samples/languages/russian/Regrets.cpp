/*
 * Reads «зря» with a perfective past as a past Advisability of the opposite polarity, with the
 * deed as its content.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// «Зря ты это сказал», «зря мы не взяли зонт»: one should have done otherwise.
void Russian::AddMeaningOfRegrets(CLanguage& russian)
{
	const CCondition isRegretted = {CheckSemanteme(u"Past"), CheckGrammeme(u"Perfective"),
	                                CheckNot(CheckSemanteme(u"Question")),
	                                CheckChild("vain", {CheckSlot(u"Manner"), CheckSemanticClass(u"зря/In vain")}),
	                                CheckChild("who", CheckSlot(u"Agent"))};
	const CAction nameAgain = NameAgain();
	// The new constituent takes the slot, the tense and the agent. The old one loses its own tense
	// and polarity, or the negation would count twice.
	const auto shouldHave = [&](const CAction& polarity) {
		return CAction{
			DeleteVariable("vain"),
			ReplaceCurrentConstituentWithNew(
				SetSemanticClass(u"Advisability"),
				{SetSlotOfVariable(This), SetSemanteme(u"Past"), polarity, AttachChild("who", SetSlot(u"Agent")),
		         AttachChild(This, {SetSlot(u"Content"), Default({u"Tense", u"Polarity"}), nameAgain})})};
	};
	// The negated case must come first, since isRegretted alone holds for it too. «Зря мы не взяли
	// зонт» becomes "should have taken", «зря ты это сказал» becomes "should not have said".
	AddAnalysisRule(russian, u"What should have been done otherwise",
	                FirstOf({Production({isRegretted, CheckSemanteme(u"Negative")}, shouldHave({})),
	                         Production(isRegretted, shouldHave(SetSemanteme(u"Negative")))}));
}
