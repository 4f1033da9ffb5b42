#include "dictionary_writer/RegularExpressions.h"
#include "languages/english/English.h"

// Only these words own a full stop. Those that spell another word ("No.", "Sat.") are better left out.
void English::DescribeAbbreviations(CLanguage& english)
{
	const CWords title = english.Words({u"Noun", u"ProperNoun"}).UsedAs(u"BeforeName");
	using CTitle = std::pair<std::u16string_view, std::u16string_view>;
	for (const auto& [lemma, meaning] : std::initializer_list<CTitle>{{u"Mr.", u"Mister"},
	                                                                  {u"Mrs.", u"Missus"},
	                                                                  {u"Ms.", u"Miss"},
	                                                                  {u"Prof.", u"Professor"},
	                                                                  {u"Pres.", u"President"},
	                                                                  {u"Gen.", u"ArmyGeneral"},
	                                                                  {u"Col.", u"Colonel"},
	                                                                  {u"Maj.", u"ArmyMajor"},
	                                                                  {u"Capt.", u"Captain"},
	                                                                  {u"Lt.", u"Lieutenant"},
	                                                                  {u"Sgt.", u"Sergeant"},
	                                                                  {u"Adm.", u"Admiral"},
	                                                                  {u"Messrs.", u"Rank"},
	                                                                  {u"Rev.", u"Rank"},
	                                                                  {u"St.", u"Rank"},
	                                                                  {u"Mt.", u"Rank"},
	                                                                  {u"Gov.", u"Rank"},
	                                                                  {u"Sen.", u"Rank"},
	                                                                  {u"Rep.", u"Rank"}})
		title.Unusual()(lemma, {meaning});
	title.Unusual().Rigid(u"Mr", {u"Mister"});
	title.Unusual().Rigid(u"Mrs", {u"Missus"});
	title.RigidAll({u"Cpl.", u"Pvt.", u"Cmdr.", u"Brig.", u"Det.", u"Insp.", u"Supt.", u"Atty.", u"Hon.", u"Fr.",
	                u"Msgr.", u"Mme.", u"Sens.", u"Drs."},
	               u"Rank");

	const CWords noun = english.Words({u"Noun", u"CommonNoun"});
	noun.RigidAll({u"Jr.", u"Sr."}, u"Rank");
	noun.RigidAll({u"Inc.", u"Corp.", u"Co.", u"Ltd.", u"Bros.", u"Dept."}, u"Institution");
	noun.RigidAll({u"Ave.", u"Blvd.", u"Rd.", u"Calif.", u"Fla."}, u"Locality");
	const CWords unit = english.Words({u"Noun", u"AfterNumber"}).Unusual();
	unit.Rigid(u"ft.", {u"FootOfLength"});
	unit.RigidAll({u"lb.", u"lbs."}, u"PoundOfWeight");
	unit.Rigid(u"oz.", {u"Ounce"});
	unit.Rigid(u"min.", {u"Minute"});
	unit.RigidAll({u"hr.", u"hrs."}, u"Hour");
	english.Words({u"Noun", u"AfterNumber"}).RigidAll({u"sq.", u"m.p.h."}, u"Measure");
	// Only with its number can "No." be told from the answer.
	english.Words({u"Noun"}).Unusual().Rigid(u"#TemplateExpression", {u"Section"}).Patterns = {
		DictionaryWriter::AddRegularExpression(english.Image, u"Nos?\\. [0-9]+")};
	const CWords beforeNumber = english.Words({u"Noun", u"BeforeNumber"});
	beforeNumber.Unusual().RigidEach({{u"Jan.", u"January"},
	                                  {u"Feb.", u"February"},
	                                  {u"Apr.", u"April"},
	                                  {u"Aug.", u"August"},
	                                  {u"Sep.", u"September"},
	                                  {u"Sept.", u"September"},
	                                  {u"Oct.", u"October"},
	                                  {u"Nov.", u"November"},
	                                  {u"Dec.", u"December"}});
	beforeNumber.RigidAll({u"p.", u"pp.", u"vol.", u"ch.", u"ed.", u"eds."}, u"Section");

	const CWords adverb = english.Words({u"Adverb"});
	adverb.RigidAll({u"e.g.", u"i.e.", u"cf.", u"viz.", u"esp.", u"incl.", u"resp."}, u"Example");
	adverb.RigidAll({u"etc.", u"et al."}, u"Addition");
	adverb.RigidAll({u"vs.", u"v."}, u"Contrast");
	adverb.RigidAll({u"approx.", u"ca."}, u"Nearness");
}
