#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "The girl sees herself": the pronoun tells once more who does it.
void English::AddWordingOfReflexives(CLanguage& english)
{
	const CCondition areSeveral = CheckSemanteme(u"Plural"), isSpeaker = CheckSemanticClass(u"Speaker"),
					 isListener = CheckSemanticClass(u"Listener"), isSomebodyElse = CheckNot(SpeaksOrListens()),
					 isFemale = CheckOr({CheckSemanteme(u"Female"), CheckGrammeme(u"Female")});
	const auto isOnlyFor = [&](std::u16string_view pronoun, const CCondition& doer) {
		const std::u16string name(pronoun);
		AddWordingRule(english, u"Who is called " + name,
		               Production({CheckSemanticClass(name + u"/Oneself"), CheckNot(IsBelow(HasRole(u"Agent", doer)))},
		                          SetQuality(CQuality::FromReal(-4))));
	};
	isOnlyFor(u"myself", {isSpeaker, CheckNot(areSeveral)});
	isOnlyFor(u"ourselves", {isSpeaker, areSeveral});
	isOnlyFor(u"yourself", isListener);
	isOnlyFor(u"yourselves", {isListener, areSeveral});
	isOnlyFor(u"themselves", {isSomebodyElse, areSeveral});
	isOnlyFor(u"herself", {isSomebodyElse, CheckNot(areSeveral), isFemale});
	isOnlyFor(u"himself", {isSomebodyElse, CheckNot(areSeveral), CheckNot(isFemale)});
	isOnlyFor(u"itself", CheckSemanteme(u"Neither"));
}
