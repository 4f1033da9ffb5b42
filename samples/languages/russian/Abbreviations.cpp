#include "languages/russian/Russian.h"

// Only these words own a full stop. Those that spell another word («им.», «сот.») are better left out.
void Russian::DescribeAbbreviations(CLanguage& russian)
{
	russian.Words({u"Noun", u"CommonNoun", u"Masculine", u"Animate"})
		.UsedAs(u"BeforeName")
		.RigidAll({u"проф.", u"акад.", u"доц.", u"тов.", u"св.", u"зам.", u"зав.", u"и. о."}, u"Rank");

	const CWords noun = russian.Words({u"Noun", u"CommonNoun", u"Inanimate"});
	noun.RigidAll({u"ул.", u"пер.", u"просп.", u"пл.", u"д.", u"корп.", u"кв.", u"обл.", u"пос."}, u"Locality");
	noun.RigidAll({u"тыс.", u"млн.", u"млрд.", u"руб.", u"коп.", u"долл.", u"шт.", u"чел.", u"мин.", u"сек.", u"ч."},
	              u"Measure");
	noun.Rigid(u"г.", {u"Period", u"Locality"});
	noun.RigidAll({u"гг.", u"в.", u"вв.", u"н. э."}, u"Period");
	russian.Words({u"Noun", u"BeforeNumber"})
		.RigidAll({u"с.", u"стр.", u"ст.", u"п.", u"т.", u"гл.", u"табл.", u"прим.", u"ред."}, u"Section");

	const CWords adverb = russian.Words({u"Adverb"});
	adverb.RigidAll({u"напр.", u"т. е.", u"т. к.", u"т. н.", u"т. ч.", u"см.", u"ср.", u"англ.", u"лат."}, u"Example");
	adverb.RigidAll({u"т. д.", u"т. п.", u"др.", u"пр."}, u"Addition");
}
