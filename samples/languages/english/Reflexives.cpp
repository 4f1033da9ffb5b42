#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "The girl sees herself": the pronoun tells once more who does it.
void English::AddWordingOfReflexives(CLanguage& english)
{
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
	tell(u"herself",
	     {isOne, CheckOr({CheckSemanteme(u"Female"), CheckSemanticClass(u"Woman"), CheckSemanticClass(u"Girl")})});
}
