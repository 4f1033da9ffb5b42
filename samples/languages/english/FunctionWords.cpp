#include "dictionary_writer/RegularExpressions.h"
#include "languages/english/English.h"

// "An old boat", "an hour", but "a university" and "a one".
static DictionaryWriter::CNextWordRuleDescription beforeVowel(CLanguage& english)
{
	const std::u16string rest = u"[ -\u052F\u2010-\u2026]*", notN = u"[ -mo-\u052F\u2010-\u2026]";
	std::vector<DictionaryWriter::CLabel> patterns;
	for (const std::u16string& sound : std::initializer_list<std::u16string>{
			 u"[AIai]" + rest, u"[Ee]([ -tv-z]" + rest + u")?",
			 u"[Oo](" + notN + rest + u"|n([ -bdf-z]" + rest + u")?)?", u"[Uu]([a-mo-rt-z]|n[a-hj-z])" + rest,
			 u"[Hh](our|onest|onou?r|eir)" + rest, u"8" + rest, u"1[18]"})
		patterns.push_back(DictionaryWriter::AddRegularExpression(english.Image, sound));
	return {.Patterns = std::move(patterns)};
}

void English::DescribeFunctionWords(CLanguage& english)
{
	const CWords article = english.Words({u"Article"});
	article(u"the", {u"Definite"});
	article(u"a", {u"Indefinite"});
	article.Another(u"an", u"a/Indefinite").NextWordRule = beforeVowel(english);

	const CWords auxiliary = english.Words({u"Verb"}).UsedAs(u"Helping");
	for (const std::u16string_view lemma : {u"be", u"have", u"do", u"will"})
		auxiliary(lemma, {u"Auxiliary"});
	english.Words({u"Particle"})(u"to", {u"Auxiliary"});
	english.Words({u"Particle"})(u"not", {u"Negation"});
	english.Words({u"Particle"})(u"there", {u"Auxiliary"}); // "there is a cat in the garden"

	for (const std::u16string_view lemma : {u"more", u"most", u"very"})
		english.Words({u"Adverb"})(lemma, {u"Degree"});
	english.Words({u"Adverb"}).Rigid(u"very much", {u"Much"});
	english.Words({u"Adverb"}).Rigid(u"already", {u"Already"});

	const CWords numeral = english.Words({u"Numeral", u"Cardinal"});
	numeral(u"one", {u"One"});
	numeral(u"two", {u"Two"});
	numeral(u"three", {u"Three"});
	numeral(u"four", {u"Four"});
	numeral(u"five", {u"Five"});
	numeral(u"six", {u"Six"});
	numeral(u"seven", {u"Seven"});
	numeral(u"eight", {u"Eight"});
	numeral(u"nine", {u"Nine"});
	numeral(u"ten", {u"Ten"});

	AddPrepositions(english, GetPrepositions());

	const CWords conjunction = english.Words({u"Conjunction"});
	conjunction(u"and", {u"Addition"});
	conjunction(u"both", {u"Addition"});
	conjunction.Unusual()(u"either", {u"Alternative"});
	conjunction(u"but", {u"Contrast"});
	conjunction(u"or", {u"Alternative"});
	conjunction(u"that", {u"Connection"});
	conjunction(u"whether", {u"Connection"});

	// The grammar has no place for these yet, but their capital tells that a sentence begins: "in the U.S. Then".
	english.Words({u"Preposition"}).RigidAll({u"after", u"before", u"under", u"during", u"despite"}, u"Relation");
	conjunction.RigidAll(
		{u"if", u"as", u"since", u"although", u"while", u"because", u"so", u"yet", u"then", u"however", u"meanwhile"},
		u"Connection");
}
