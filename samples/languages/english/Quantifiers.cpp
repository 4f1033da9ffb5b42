#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "Doesn't see anybody" sees nobody.
void English::AddMeaningOfQuantifiers(CLanguage& english)
{
	const auto deny = [&](std::u16string name, const CCondition& any, std::u16string_view none) {
		AddAnalysisRule(english, std::move(name),
		                Production({CheckSemanteme(u"Negative"), CheckChild("any", any)},
		                           {Default({u"Polarity"}), ModifyVariable("any", SetSemanticClass(none))}));
	};
	deny(u"Not anybody", CheckOr({CheckSemanticClass(u"anyone/Someone"), CheckSemanticClass(u"anybody/Someone")}),
	     u"nobody/Nobody");
	deny(u"Not anything", CheckSemanticClass(u"anything/Something"), u"nothing/Nothing");
}

// "Such a book", but "such books".
void English::AddWordingOfQuantifiers(CLanguage& english)
{
	const CCondition isOneThing = IsBelow({CheckSemanteme(u"Singular"), CheckNot(CheckGrammeme(u"Uncountable"))});
	const CAction avoid = SetQuality(CQuality::FromReal(-4));
	AddWordingRule(english, u"Such a thing",
	               FirstOf({Production({CheckSemanticClass(u"such/Such"), isOneThing}, avoid),
	                        Production({CheckSemanticClass(u"such a/Such"), CheckNot(isOneThing)}, avoid)}));
}
