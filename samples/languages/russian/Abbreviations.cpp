#include "languages/russian/Russian.h"

// Only these words own a full stop. Those that spell another word («род.», «сот.») are better left out.
void Russian::DescribeAbbreviations(CLanguage& russian)
{
	russian.Words({u"Noun", u"CommonNoun", u"Masculine", u"Animate"})
		.UsedAs(u"BeforeName")
		.RigidAll({u"проф.", u"акад.", u"доц.", u"тов.", u"св.", u"зам.", u"зав.", u"и. о.", u"ген.", u"исп.", u"пред.",
	               u"мр."},
	              u"Rank");

	const CWords noun = russian.Words({u"Noun", u"CommonNoun", u"Inanimate"});
	noun.RigidAll({u"ул.", u"пер.", u"просп.", u"пл.", u"наб.", u"д.", u"корп.", u"кв.", u"обл.", u"пос.", u"дер.",
	               u"р.", u"оз.", u"респ.", u"мкр.", u"пгт.", u"бул.", u"ст. м."},
	              u"Locality");
	// Foreign firms keep their spelling.
	noun.RigidAll({u"Inc.", u"Corp.", u"Ltd.", u"Co."}, u"Institution");
	noun.Rigid(u"г.", {u"Locality"});
	noun.Unusual().RigidEach({{u"янв.", u"January"},
	                          {u"февр.", u"February"},
	                          {u"апр.", u"April"},
	                          {u"авг.", u"August"},
	                          {u"сент.", u"September"},
	                          {u"окт.", u"October"},
	                          {u"нояб.", u"November"},
	                          {u"дек.", u"December"}});
	// These close their phrase, so a capital behind them begins a sentence unless it is that of a known name.
	const CWords unit = russian.Words({u"Noun", u"AfterNumber"});
	unit.RigidAll({u"тыс.",   u"млн.",    u"млрд.", u"трлн.", u"шт.",   u"экз.", u"чел.",
	               u"кв. м.", u"куб. м.", u"т.",    u"км/ч.", u"л. с.", u"л.с.", u"п. п.",
	               u"п.п.",   u"б. п.",   u"б.п.",  u"грн.",  u"у. е.", u"у.е.", u"барр."},
	              u"Measure");
	unit.Unusual().RigidEach({{u"руб.", u"Ruble"},
	                          {u"коп.", u"Kopeck"},
	                          {u"долл.", u"USDollar"},
	                          {u"мин.", u"Minute"},
	                          {u"сек.", u"Second"},
	                          {u"проц.", u"ThePercent"}});
	unit.RigidAll({u"г.", u"гг.", u"в.", u"вв.", u"н. э.", u"н.э.", u"г. р.", u"г.р."}, u"Period");
	unit.RigidAll({u"т.д.", u"т.п."}, u"Addition");
	russian.Words({u"Noun", u"BeforeNumber"})
		.RigidAll({u"с.", u"стр.", u"ст.", u"п.", u"пп.", u"разд.", u"илл.", u"гл.", u"табл.", u"прим.", u"ред.", u"ч.",
	               u"тел.", u"ок."},
	              u"Section");

	const CWords adverb = russian.Words({u"Adverb"});
	adverb.RigidAll({u"напр.", u"т. е.", u"т. к.", u"т. н.", u"т. ч.", u"см.", u"ср.", u"совр.", u"сокр.", u"англ.",
	                 u"лат.", u"греч.", u"фр.", u"франц.", u"ит.", u"итал.", u"рус.", u"укр."},
	                u"Example");
	adverb.RigidAll({u"т. д.", u"т. п.", u"др.", u"пр."}, u"Addition");
	// Much is named after somebody. No slot takes this word, so the pronoun wins wherever it makes a tree.
	adverb.Rigid(u"им.", {u"Relation"});
}
