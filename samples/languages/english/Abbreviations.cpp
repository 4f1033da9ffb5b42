#include "dictionary_writer/RegularExpressions.h"
#include "languages/english/English.h"

// Only these words own a full stop. Those that spell another word ("No.", "Sat.") are better left out.
void English::DescribeAbbreviations(CLanguage& english)
{
	const CWords title = english.Words({u"Noun", u"ProperNoun"}).UsedAs(u"BeforeName");
	for (const std::u16string_view lemma :
	     {u"Mr.", u"Mrs.", u"Ms.", u"Messrs.", u"Prof.", u"Rev.", u"St.", u"Mt.", u"Gov.", u"Sen.", u"Rep.", u"Pres.",
	      u"Gen.", u"Col.", u"Maj.", u"Capt.", u"Lt.", u"Sgt.", u"Adm."})
		title(lemma, {u"Rank"});
	title.RigidAll({u"Cpl.", u"Pvt.", u"Cmdr.", u"Brig.", u"Det.", u"Insp.", u"Supt.", u"Atty.", u"Hon.", u"Fr.",
	                u"Msgr.", u"Mme.", u"Sens.", u"Drs."},
	               u"Rank");

	const CWords noun = english.Words({u"Noun", u"CommonNoun"});
	noun.RigidAll({u"Jr.", u"Sr."}, u"Rank");
	noun.RigidAll({u"Inc.", u"Corp.", u"Co.", u"Ltd.", u"Bros.", u"Dept."}, u"Institution");
	noun.RigidAll({u"Ave.", u"Blvd.", u"Rd.", u"Calif.", u"Fla."}, u"Locality");
	english.Words({u"Noun", u"AfterNumber"})
		.RigidAll({u"ft.", u"lb.", u"lbs.", u"oz.", u"sq.", u"min.", u"hr.", u"hrs.", u"m.p.h."}, u"Measure");
	// Only with its number can "No." be told from the answer.
	english.Words({u"Noun"}).Unusual().Rigid(u"#TemplateExpression", {u"Section"}).Patterns = {
		DictionaryWriter::AddRegularExpression(english.Image, u"Nos?\\. [0-9]+")};
	const CWords beforeNumber = english.Words({u"Noun", u"BeforeNumber"});
	beforeNumber.RigidAll({u"Jan.", u"Feb.", u"Apr.", u"Aug.", u"Sep.", u"Sept.", u"Oct.", u"Nov.", u"Dec."},
	                      u"Period");
	beforeNumber.RigidAll({u"p.", u"pp.", u"vol.", u"ch.", u"ed.", u"eds."}, u"Section");

	const CWords adverb = english.Words({u"Adverb"});
	adverb.RigidAll({u"e.g.", u"i.e.", u"cf.", u"viz.", u"esp.", u"incl.", u"resp."}, u"Example");
	adverb.RigidAll({u"etc.", u"et al."}, u"Addition");
	adverb.RigidAll({u"vs.", u"v."}, u"Contrast");
	adverb.RigidAll({u"approx.", u"ca."}, u"Nearness");
}
