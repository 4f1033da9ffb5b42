/*
 * Enters abbreviations into the English dictionary by tying each spelling to a named meaning. Each
 * group starts from a set of words with given grammatical categories and fills it with spellings,
 * so moving an entry to another group changes its grammar as well. Numbers set several groups
 * apart: units stand after one, months and pages before one. "No." goes in as a pattern instead,
 * which takes "No. 7" and "Nos. 12" but not a bare "No.".
 */
#include "dictionary_writer/RegularExpressions.h"
#include "languages/english/English.h"

// Only these words own a full stop. Those that spell another word ("No.", "Sat.") are better left out.
void English::DescribeAbbreviations(CLanguage& english)
{
	// The full stop is part of the spelling, so "Mr." and "Mr" need an entry each. Titles may
	// share a meaning: "Gen." and "Brig." both come out as ArmyGeneral.
	english.Words({u"Noun", u"ProperNoun"})
		.UsedAs(u"BeforeName")
		.Unusual()
		.RigidEach({{u"Mr.", u"Mister"},        {u"Mr", u"Mister"},           {u"Messrs.", u"Mister"},
	                {u"Mrs.", u"Missus"},       {u"Mrs", u"Missus"},          {u"Ms.", u"Miss"},
	                {u"Mme.", u"Madam"},        {u"Prof.", u"Professor"},     {u"Drs.", u"Physician"},
	                {u"Pres.", u"President"},   {u"Gov.", u"Governor"},       {u"Sen.", u"Senator"},
	                {u"Sens.", u"Senator"},     {u"Rep.", u"Congressman"},    {u"Hon.", u"Mister"},
	                {u"Gen.", u"ArmyGeneral"},  {u"Brig.", u"ArmyGeneral"},   {u"Adm.", u"Admiral"},
	                {u"Cmdr.", u"Commander"},   {u"Col.", u"Colonel"},        {u"Maj.", u"ArmyMajor"},
	                {u"Capt.", u"Captain"},     {u"Lt.", u"Lieutenant"},      {u"Sgt.", u"Sergeant"},
	                {u"Cpl.", u"Corporal"},     {u"Pvt.", u"PrivateSoldier"}, {u"Det.", u"Detective"},
	                {u"Insp.", u"Inspector"},   {u"Supt.", u"Inspector"},     {u"Atty.", u"Lawyer"},
	                {u"Rev.", u"Priest"},       {u"Fr.", u"Priest"},          {u"Msgr.", u"Priest"},
	                {u"St.", u"SaintlyPerson"}, {u"Mt.", u"Mountain"}});

	// "St." is entered twice in this function, as SaintlyPerson above and as Street below. The key
	// gives spelling and meaning together, so that the saint alone is made rarer and the street is
	// left as it is.
	english.IsRarer(english.LexicalClass(u"St./SaintlyPerson"), 1); // "12 Green St."

	const CWords noun = english.Words({u"Noun", u"CommonNoun"});
	noun.RigidEach({{u"Jr.", u"TheYounger"},
	                {u"Sr.", u"TheElder"},
	                {u"Inc.", u"Incorporated"},
	                {u"Corp.", u"CorporationByName"},
	                {u"Co.", u"CompanyByName"},
	                {u"Ltd.", u"LimitedByName"},
	                {u"Bros.", u"BrothersByName"}});
	// The mark is meant for this list alone: `noun` itself is used again below for words that go
	// in without it.
	noun.Unusual().RigidEach({{u"Dept.", u"Department"},
	                          {u"St.", u"Street"},
	                          {u"Ave.", u"Avenue"},
	                          {u"Blvd.", u"Boulevard"},
	                          {u"Rd.", u"Road"},
	                          {u"Calif.", u"California"},
	                          {u"Fla.", u"Florida"}});
	noun.RigidEach({{u"so on", u"SoOn"}, {u"the like", u"TheLike"}, {u"etc.", u"AndSoOn"}, {u"et al.", u"AndOthers"}});
	// One set serves all the units, so each follows its number, as in "6 ft."; minutes and hours
	// add Temporal for their own list.
	const CWords unit = english.Words({u"Noun", u"AfterNumber"}).Unusual();
	unit.Rigid(u"ft.", {u"FootOfLength"});
	unit.RigidAll({u"lb.", u"lbs."}, u"PoundOfWeight");
	unit.Rigid(u"oz.", {u"Ounce"});
	unit.UsedAs(u"Temporal").RigidEach({{u"min.", u"Minute"}, {u"hr.", u"Hour"}, {u"hrs.", u"Hour"}});
	unit.Rigid(u"sq.", {u"Squareness"});
	unit.Rigid(u"m.p.h.", {u"MilePerHour"});
	// Only with its number can "No." be told from the answer.
	english.Words({u"Noun"}).Unusual().Rigid(u"#TemplateExpression", {u"Footnote"}).Patterns = {
		DictionaryWriter::AddRegularExpression(english.Image, u"Nos?\\. [0-9]+")};
	english.Words({u"Noun", u"BeforeNumber", u"Singular"})
		.UsedAs(u"Temporal")
		.Unusual()
		.RigidEach({{u"Jan.", u"January"},
	                {u"Feb.", u"February"},
	                {u"Apr.", u"April"},
	                {u"Aug.", u"August"},
	                {u"Sep.", u"September"},
	                {u"Sept.", u"September"},
	                {u"Oct.", u"October"},
	                {u"Nov.", u"November"},
	                {u"Dec.", u"December"}});
	// Singular, which the months ask for, is left out here because "pp." and "eds." stand for
	// several.
	english.Words({u"Noun", u"BeforeNumber"})
		.Unusual()
		.RigidEach({{u"p.", u"Page"},
	                {u"pp.", u"Page"},
	                {u"vol.", u"BookVolume"},
	                {u"ch.", u"Chapter"},
	                {u"ed.", u"PublishedWork"},
	                {u"eds.", u"PublishedWork"}});

	const CWords adverb = english.Words({u"Adverb"});
	adverb.RigidEach({{u"cf.", u"CompareWith"},
	                  {u"incl.", u"AmongThem"},
	                  {u"resp.", u"Respectively"},
	                  {u"vs.", u"AsOpposedTo"},
	                  {u"so-called", u"SoCalled"}});
	// "vs." is an ordinary entry and "v." an unusual one, though both mean AsOpposedTo.
	adverb.Unusual().RigidEach({{u"e.g.", u"For example"},
	                            {u"i.e.", u"In other words"},
	                            {u"viz.", u"In other words"},
	                            {u"esp.", u"Especially"},
	                            {u"v.", u"AsOpposedTo"},
	                            {u"approx.", u"Approximately"},
	                            {u"ca.", u"Approximately"}});
}
