/*
 * Lists the Russian prepositions and derives from them the complements that words can ask for. A
 * row joins a relation and a form to the word that expresses them and to the case its noun must
 * have. GetComplements goes through the same rows and adds to each word the question of its case,
 * so «о» with the prepositional gives «о чём». A new or changed row therefore alters the
 * complements as well.
 */
#include "languages/Prepositions.h"

#include "languages/russian/Russian.h"

// Some cases have a form of pronouns for this alone: «от него». «В» and «на» have another case for an aim, which the
// syntax tells.
const std::vector<CPreposition>& Russian::GetPrepositions()
{
	// Built at the first call and then kept, so the returned reference stays valid for later
	// callers. Rows with the same relation and form are synonyms: those with #Analysis are read
	// but not written, so «около» is understood while «рядом с» is what synthesis has for Near.
	// For Towards it is split the other way: «к» is written, «по направлению к» is read. The case
	// can also tell two meanings of one word apart: «с» is Off with the genitive and With with the
	// instrumental.
	static const std::vector<CPreposition> prepositions = {
		{u"Inside", u"In", u"в", u"InPrepositional"},
		{u"Surface", u"On", u"на", u"InPrepositional"},
		{u"Nearness", u"At", u"у", u"InGenitive, ~Free"},
		{u"Nearness", u"At", u"при", u"InPrepositional, ~Free, #Analysis"},
		{u"Origin", u"From", u"из", u"InGenitive, ~Free"},
		{u"Origin", u"Off", u"с", u"InGenitive, ~Free"},
		{u"Origin", u"FromSomebody", u"от", u"InGenitive, ~Free"},
		{u"Aim", u"To", u"к", u"InDative, ~Free"},
		{u"Towards", u"Towards", u"к", u"InDative, ~Free, #Synthesis"}, // «подошёл к дому» tells an aim
		{u"Towards", u"Towards", u"по направлению к", u"InDative, ~Free, #Analysis"},
		{u"Company", u"With", u"с", u"InInstrumental, ~Free"},
		{u"Topic", u"About", u"о", u"InPrepositional, ~Free"},
		{u"Purpose", u"For", u"для", u"InGenitive, ~Free"},
		{u"Topic", u"About", u"про", u"InAccusative, ~Free, #Analysis"},
		{u"Relation", u"AsRegards", u"насчёт",
	     u"InGenitive, ~Free"}, // beside words that ask for it: «прав насчёт этого»
		{u"Topic", u"About", u"насчёт", u"InGenitive, ~Free, #Analysis"},
		{u"Purpose", u"For", u"ради", u"InGenitive, ~Free, #Analysis"},
		{u"Later", u"After", u"после", u"InGenitive, ~Free"},
		{u"Later", u"After", u"спустя", u"InAccusative, ~Free, #Analysis"},
		{u"Earlier", u"Before", u"до", u"InGenitive, ~Free"},
		{u"Earlier", u"NoEarlierThan", u"не раньше", u"InGenitive, ~Free, #Analysis"},
		{u"NotLater", u"NoLaterThan", u"не позже", u"InGenitive, ~Free, #Analysis"},
		{u"NotLater", u"NoLaterThan", u"не позднее", u"InGenitive, ~Free, #Analysis"},
		{u"Meantime", u"During", u"во время", u"InGenitive, ~Free"},
		{u"Beneath", u"Under", u"под", u"InInstrumental, ~Free"},
		{u"Over", u"Above", u"над", u"InInstrumental, ~Free"},
		{u"Rear", u"Behind", u"за", u"InInstrumental, ~Free"},
		{u"InFront", u"InFrontOf", u"перед", u"InInstrumental, ~Free"},
		{u"InFront", u"InFrontOf", u"напротив", u"InGenitive, ~Free, #Analysis"},
		{u"Beside", u"Near", u"рядом с", u"InInstrumental, ~Free"},
		{u"Beside", u"Near", u"около", u"InGenitive, ~Free, #Analysis"},
		{u"Beside", u"Near", u"возле", u"InGenitive, ~Free, #Analysis"},
		{u"AcrossFrom", u"Opposite", u"напротив", u"InGenitive, ~Free"},
		{u"FarFrom", u"FarFrom", u"далеко от", u"InGenitive, ~Free"},
		{u"NotFarFrom", u"NotFarFrom", u"недалеко от", u"InGenitive, ~Free"},
		{u"Between", u"Between", u"между", u"InInstrumental, ~Free"},
		{u"Between", u"Between", u"среди", u"InGenitive, ~Free, #Analysis"},
		{u"Through", u"Through", u"через", u"InAccusative, ~Free"},
		{u"Through", u"Through", u"сквозь", u"InAccusative, ~Free, #Analysis"},
		{u"Relation", u"OverIt", u"по", u"InDative, ~Free"}, // only beside verbs: «скучает по тебе»
		{u"Along", u"Along", u"по", u"InDative, ~Free, ~Personal"},
		{u"Along", u"Lengthwise", u"вдоль", u"InGenitive, ~Free"},
		{u"Along", u"Round", u"вокруг", u"InGenitive, ~Free"},
		{u"Against", u"Against", u"против", u"InGenitive, ~Free"},
		{u"Lack", u"Without", u"без", u"InGenitive, ~Free"},
		{u"Except", u"Except", u"кроме", u"InGenitive, ~Free"},
		{u"Except", u"Except", u"помимо", u"InGenitive, ~Free, #Analysis"},
		{u"InsteadOf", u"InsteadOf", u"вместо", u"InGenitive, ~Free"},
		{u"BecauseOf", u"BecauseOf", u"из-за", u"InGenitive, ~Free"},
		{u"Aid", u"ThanksTo", u"благодаря", u"InDative, ~Free"},
		{u"Despite", u"Despite", u"несмотря на", u"InAccusative, ~Free"},
		{u"Accordance", u"AccordingTo", u"согласно", u"InDative, ~Free"},
		{u"Likeness", u"Like", u"как", u"InNominative, ~Personal"},
		{.Relation = u"Ago",
	     .Form = u"Ago",
	     .Word = u"назад",
	     .Condition = u"InAccusative, Temporal",
	     .IsBehind = true},
		{.Relation = u"Ago",
	     .Form = u"Ago",
	     .Word = u"тому назад",
	     .Condition = u"InAccusative, Temporal, #Analysis",
	     .IsBehind = true},
		{u"Relation", u"PastBy", u"мимо", u"InGenitive, ~Free"}, // these only beside words that ask for them
		{u"Relation", u"Beyond", u"за", u"InAccusative, ~Free"}};
	return prepositions;
}

// «Смотреть на что», «говорить о чём», «помогать кому».
CVocabulary::TComplements Russian::GetComplements()
{
	// Pairs the beginning of a row's condition with the question word of that case. The nominative
	// is missing, so «как» gives no complement.
	constexpr std::pair<std::u16string_view, std::u16string_view> cases[] = {{u"InGenitive", u"чего"},
	                                                                         {u"InDative", u"чему"},
	                                                                         {u"InAccusative", u"что"},
	                                                                         {u"InInstrumental", u"чем"},
	                                                                         {u"InPrepositional", u"чём"}};
	// These come from no row of the table: an infinitive, bare cases without a preposition, and
	// «на» and «в» with the accusative, which the table has with the prepositional alone. «Во что»
	// is spelled with «во», which joining the table's «в» to a question would not give.
	CVocabulary::TComplements complements = {{u"делать", u"OfAnybody"}, // «шанс выиграть»
	                                         {u"на что", u"Onto"},
	                                         {u"во что", u"Into"},
	                                         {u"кому", u"Bare, InDative"},
	                                         {u"чего", u"Bare, InGenitive"},
	                                         {u"чем", u"Bare, InInstrumental"}};
	// Word, space and question make the key, and the form is the value: «для» with InGenitive
	// gives «для чего» and For. Some keys come up twice, as «к чему» does for To and then for
	// Towards. Where a container holds one value for a key, as standard maps do, emplace keeps the
	// earlier one, so the order of the rows decides.
	for (const CPreposition& preposition : GetPrepositions()) {
		for (const auto& [form, question] : cases) {
			// The case has to be the first word of the condition. A row that began with ~Free and
			// named its case later would silently get no complement.
			if (preposition.Condition.starts_with(form))
				complements.emplace(preposition.Word + u" " + std::u16string(question), preposition.Form);
		}
	}
	return complements;
}
