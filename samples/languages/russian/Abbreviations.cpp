#include "languages/russian/Russian.h"

// Only these words own a full stop. Those that spell another word («им.», «сот.») are better left out.
void Russian::DescribeAbbreviations(CLanguage& russian)
{
	russian.Words({u"Noun", u"CommonNoun", u"Masculine", u"Animate"})
		.UsedAs(u"BeforeName")
		.RigidAll({u"проф.", u"акад.", u"доц.", u"тов.", u"св.", u"зам.", u"зав.", u"и. о."}, u"Rank");

	const CWords noun = russian.Words({u"Noun", u"CommonNoun", u"Inanimate"});
	noun.RigidAll({u"ул.", u"пер.", u"просп.", u"пл.", u"наб.", u"д.", u"корп.", u"кв.", u"обл.", u"пос.", u"дер.",
	               u"р.", u"оз."},
	              u"Locality");
	noun.Rigid(u"г.", {u"Period", u"Locality"});
	noun.RigidAll({u"н. э.", u"янв.", u"февр.", u"апр.", u"авг.", u"сент.", u"окт.", u"нояб.", u"дек."}, u"Period");
	const CWords unit = russian.Words({u"Noun", u"AfterNumber"});
	unit.RigidAll({u"тыс.", u"млн.", u"млрд.", u"трлн.", u"руб.", u"коп.", u"долл.", u"шт.", u"экз.", u"чел.", u"мин.",
	               u"сек.", u"кв. м.", u"куб. м."},
	              u"Measure");
	unit.RigidAll({u"гг.", u"в.", u"вв."}, u"Period");
	russian.Words({u"Noun", u"BeforeNumber"})
		.RigidAll({u"с.", u"стр.", u"ст.", u"п.", u"т.", u"гл.", u"табл.", u"прим.", u"ред.", u"ч.", u"тел.", u"ок."},
	              u"Section");

	const CWords adverb = russian.Words({u"Adverb"});
	adverb.RigidAll(
		{u"напр.", u"т. е.", u"т. к.", u"т. н.", u"т. ч.", u"см.", u"ср.", u"англ.", u"лат.", u"греч.", u"фр."},
		u"Example");
	adverb.RigidAll({u"т. д.", u"т. п.", u"др.", u"пр."}, u"Addition");
}
