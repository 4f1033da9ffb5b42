#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "Slept for an hour", "came an hour ago", "since Monday", but "from Monday to Friday".
void English::AddWordingOfTimes(CLanguage& english)
{
	AddTimeWording(english, {{u"Throughout", SetGrammeme(u"For")},
	                         {u"Ago", SetGrammeme(u"Ago")},
	                         {u"FromNow", SetGrammeme(u"In")},
	                         {u"Since", SetGrammarCategory({u"Since", u"From"})},
	                         {u"Until", SetGrammarCategory({u"Until", u"To"})}});
	const std::u16string_view hasSpan = u"FromOneTimeToAnother";
	AddWordingRule(english, u"A span of time",
	               Production({HasRole(u"Since"), HasRole(u"Until")}, AddProperty(hasSpan)));
	AddWordingRule(
		english, u"From one time to another",
		Provided(IsBelow(CheckProperty(hasSpan)), FirstOf({Production(CheckSlot(u"Since"), SetGrammeme(u"From")),
	                                                       Production(CheckSlot(u"Until"), SetGrammeme(u"To"))})));
	AddWordingRule(english, u"Since or until one time",
	               FirstOf({Production({CheckSlot(u"Since"), CheckGrammeme(u"Since")}, SetGrammeme(u"Since")),
	                        Production({CheckSlot(u"Until"), CheckGrammeme(u"Until")}, SetGrammeme(u"Until"))}));
}
