#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "The girl sees herself": the pronoun tells once more who does it.
void English::AddWordingOfReflexives(CLanguage& english)
{
	const auto tell = [&](const std::u16string& pronoun, const CCondition& doer) {
		AddWordingRule(english, u"Who sees " + pronoun,
		               Production({HasRole(u"Agent", doer), CheckChild("same", CheckSemanticClass(u"Oneself"))},
		                          ModifyVariable("same", SetSemanticClass(pronoun + u"/Oneself"))));
	};
	const CCondition areSeveral = CheckSemanteme(u"Plural"), isOne = CheckNot(areSeveral),
					 isSomebodyElse = CheckNot(SpeaksOrListens());
	tell(u"myself", {CheckSemanticClass(u"Speaker"), isOne});
	tell(u"ourselves", {CheckSemanticClass(u"Speaker"), areSeveral});
	tell(u"yourself", CheckSemanticClass(u"Listener"));
	tell(u"themselves", {areSeveral, isSomebodyElse});
	tell(u"herself",
	     {isOne, CheckOr({CheckSemanteme(u"Female"), CheckSemanticClass(u"Woman"), CheckSemanticClass(u"Girl")})});
}
