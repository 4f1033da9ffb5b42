/*
 * Checks models that rate a token by the tokens before it, the vocabulary that gives words,
 * grammar and punctuators their tokens, and the character tries that lead from texts to numbers.
 * Data is put into the description first, either as finished structures in its image or as counts,
 * and is read back through the compiled dictionary. Labels returned while writing to the image are
 * the way to find a structure afterwards. In a list of tokens the newest stands last, and a lookup
 * starts there and walks backwards.
 */
#include "dictionary/statistics/NGramVocabulary.h"

#include "dictionary/statistics/SentenceBreakVocabulary.h"
#include "dictionary_writer/CharacterTries.h"
#include "support/CompiledDictionary.h"

using namespace DictionaryWriter;

namespace {

TEST(NGrams, AddAQualityForEachTokenThatFits)
{
	CDictionary description(1033);
	CImage& image = description.Image;
	// Makes one node of the tree: a token, its quality, and the nodes for the token that stands
	// before it.
	const auto gram = [](int token, int quality, std::vector<CNGram> before = {}) {
		return CNGram{token, CQuality(quality), std::move(before)};
	};
	// In a node, -1 is a wildcard for tokens that have no node of their own at that level.
	const std::vector<CNGram> last = {gram(-1, 5000), gram(3, 1000), gram(8, 2000)};
	const std::vector<CNGram> root = {gram(1, 10, {gram(-1, 100, last)}),
	                                  gram(7, 70, {gram(2, 200, last), gram(4, 400)}), gram(9, 90)};
	// Both models must be in the image before the dictionary is compiled from the description.
	const CLabel threes = CNGrams{3, root}.AddTo(image);
	const CLabel unigrams = CNGrams{1, {gram(7, 70, last)}}.AddTo(image);
	const CCompiledDictionary dictionary(description);

	struct CCase {
		CLabel Model;
		std::vector<std::int32_t> Tokens; // the newest last
		int Quality;
	};
	// The qualities have different magnitudes, so a sum shows the levels it came from. {3, 2, 7}
	// takes 70 for 7, 200 for the 2 before it and 1000 for the 3 before that. {4, 2, 7} finds no 4
	// on the last level and takes the wildcard's 5000 there. In a text, -1 means unknown and does
	// not match the wildcard: {-1, 2, 7} stops at 270. The model for single tokens still reaches
	// its last level, so {3, 7} gives 70 + 1000.
	const CCase cases[] = {
		{threes, {3, 2, 7}, 1270},    // a quality on each level
		{threes, {6, 8, 2, 7}, 2270}, // what lies further back doesn't matter
		{threes, {4, 2, 7}, 5270},    // the wildcard of the last level
		{threes, {3, 55, 1}, 1110},   // a level that takes every token
		{threes, {3, 5, 7}, 70},      // no such token on the second level
		{threes, {3, 4, 7}, 470},     // nothing follows
		{threes, {3, 2, 8}, 0},       // no such token at all
		{threes, {2, 7}, 270},        // a short text
		{threes, {-1, 2, 7}, 270},    // an unknown token ends it …
		{threes, {3, 2, -1}, 0},      // … and says nothing itself
		{threes, {}, 0},
		{unigrams, {3, 7}, 1070}, // the last level is always asked
	};
	for (const CCase& test : cases) {
		// The index names the token to be rated. For an empty list it is -1, which must give 0.
		const CQuality quality = dictionary.Get<CNGramModel>(test.Model)
		                             ->AccumulateNGramQuality(test.Tokens, static_cast<int>(test.Tokens.size()) - 1);
		EXPECT_EQ(quality.Units(), test.Quality) << testing::PrintToString(test.Tokens);
	}
}

TEST(NGrams, AreLikelyByTheirKindAndByWhatStandsBeforeThem)
{
	CDictionary description(1033);
	const CLexemeDescription& to = description.Lexemes.Add({.Lemma = u"to"});
	// The keys differ in the part of speech alone, and plain numbers will do for it since no name
	// is ever printed here.
	const auto keyOf = [](TGrammeme partOfSpeech) {
		return CNGramKey(partOfSpeech, UndefinedGrammeme, TNGramCapitals::Lower);
	};
	CNGramCounts& ngrams = description.Statistics.NGrams;
	ngrams.PriorWeight = 10;
	const std::int32_t particle = ngrams.KeyToken(keyOf(0)), verb = ngrams.KeyToken(keyOf(1));
	const std::int32_t noun = ngrams.KeyToken(keyOf(2)), ownToken = ngrams.WordToken(to, keyOf(0));
	// ownToken is a particular word and particle the kind it belongs to; the link lets the word
	// borrow from the counts of its kind.
	ngrams.SetKind(ownToken, particle);
	// No new token is made for this key: looking it up later leads to the token of noun.
	ngrams.ShareToken(keyOf(3), noun);
	// A row is a sequence, newest token last, and how often it was met. verb stands before
	// ownToken 10 times and never before particle itself, while noun stands before particle 90
	// times.
	ngrams.CountRow(std::array{noun, particle}, 90);
	ngrams.CountRow(std::array{verb, ownToken}, 10);
	ngrams.CountRow(std::array{particle, noun}, 100);
	ngrams.CountRow(std::array{noun, ownToken, verb}, 50);
	const CCompiledDictionary dictionary(description);

	const CNGramVocabulary& vocabulary = *CNGramVocabulary::Find(*dictionary);
	const auto qualityOf = [&](std::vector<std::int32_t> tokens) {
		return vocabulary.GetModel()->AccumulateNGramQuality(tokens, static_cast<int>(tokens.size()) - 1);
	};
	EXPECT_EQ(vocabulary.FindKeyToken(keyOf(3)), noun);
	// On its own, the word is rated like its kind. What sets the two apart below is the token
	// before them.
	EXPECT_EQ(qualityOf({ownToken}), qualityOf({particle})) << "a word is as common as its kind";
	EXPECT_GT(qualityOf({verb, ownToken}), qualityOf({verb, particle}));
	EXPECT_GT(qualityOf({noun, particle}), qualityOf({noun, ownToken}));
	// ownToken was met before verb 50 times, but that must not count for particle, although the
	// word is of that kind.
	EXPECT_LT(qualityOf({particle, verb}), qualityOf({verb})) << "the two never met, though often they might have";
}

TEST(NGrams, KnowWordsGrammarPunctuatorsAndBorders)
{
	using enum TGrammarCategoryKind;
	CDictionary description(1033);
	description.Grammar.AddCategory({u"PartOfSpeech", ClassifyingForLexeme, {u"Noun", u"Verb"}});
	description.Grammar.AddCategory({u"Case", Morphological, {u"Common", u"Possessive"}});
	const TGrammeme noun = description.Grammar.Grammeme(u"Noun"), verb = description.Grammar.Grammeme(u"Verb");
	const TGrammeme possessive = description.Grammar.Grammeme(u"Possessive");
	const CLexemeDescription& cat = description.Lexemes.Add({.Lemma = u"cat"});
	const CLexemeDescription& number = description.Lexemes.Add({.Lemma = u"#Number"});
	// The number is kept because tokens of punctuators are asked for by it. Dash gets no token,
	// since nothing below requests one.
	const int comma = description.Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number;
	description.Punctuators.Add({.Name = u"Dash"});

	// The three keys differ in grammemes and capitals, and verbKey also has its last flag set.
	// emptyKey has no grammemes, and its undefined ones must be accepted.
	const CNGramKey nounKey(noun, possessive, TNGramCapitals::Lower);
	const CNGramKey verbKey(verb, UndefinedGrammeme, TNGramCapitals::Upper, true);
	const CNGramKey emptyKey(UndefinedGrammeme, UndefinedGrammeme, TNGramCapitals::Special);
	CNGramCounts& ngrams = description.Statistics.NGrams;
	// Asking for a token creates it. emptyKey is used for a word here but never on its own, and so
	// it is not found as a key later.
	const std::int32_t catToken = ngrams.WordToken(cat, nounKey), numberToken = ngrams.WordToken(number, emptyKey);
	const std::int32_t nounToken = ngrams.KeyToken(nounKey), verbToken = ngrams.KeyToken(verbKey);
	const std::int32_t commaToken = ngrams.PunctuatorToken(comma);
	// Ten texts begin with cat and one with the noun, which gives the comparisons below a clear
	// winner.
	for (int i = 0; i < 10; ++i)
		ngrams.Count(std::vector{catToken, verbToken});
	ngrams.Count(std::vector{nounToken, commaToken, numberToken, verbToken});
	const CCompiledDictionary dictionary(description);

	const CNGramVocabulary* vocabulary = CNGramVocabulary::Find(*dictionary);
	ASSERT_NE(vocabulary, nullptr);
	EXPECT_EQ(vocabulary->FindWordToken(cat.Number, nounKey), catToken);
	// cat has a token with nounKey, but word and key must match together.
	EXPECT_EQ(vocabulary->FindWordToken(cat.Number, verbKey), CNGramModel::UnknownToken);
	EXPECT_EQ(vocabulary->FindKeyToken(verbKey), verbToken);
	EXPECT_EQ(vocabulary->FindKeyToken(emptyKey), CNGramModel::UnknownToken);
	EXPECT_EQ(vocabulary->GetPunctuatorToken(comma), commaToken);
	// A number for which no token was made gives the unknown token.
	EXPECT_EQ(vocabulary->GetPunctuatorToken(comma + 1), CNGramModel::UnknownToken);

	// What was met often is likely, and more so behind what it was met behind.
	const auto qualityOf = [&](std::vector<std::int32_t> tokens) {
		return vocabulary->GetModel()->AccumulateNGramQuality(tokens, static_cast<int>(tokens.size()) - 1);
	};
	// Borders were not counted by hand: counting a whole text also tells what it began with. Two
	// of them in front of a token therefore mean the start of a text.
	const std::int32_t border = vocabulary->GetLeftBorderToken();
	EXPECT_GT(qualityOf({border, border, catToken}), qualityOf({border, border, nounToken}));
	EXPECT_GT(qualityOf({border, catToken, verbToken}), qualityOf({verbToken}));
	// No text began with the verb, so the start makes it less likely than it is without context.
	EXPECT_LT(qualityOf({border, border, verbToken}), qualityOf({verbToken}));

	CHashMap<std::int32_t, CUnicodeString> names;
	CNGramVocabulary::CollectTokenNames(vocabulary, names);
	// A word shows its grammemes in angle brackets, and the special lexeme its number too.
	// Undefined grammemes leave their place empty, hence <,>. The flag of verbKey appears as #G.
	const std::map<std::int32_t, CUnicodeString> expected = {
		{border, u"##LeftBorder##"},
		{vocabulary->GetRightBorderToken(), u"##RightBorder##"},
		{catToken, u"cat<Noun,Possessive>"},
		{numberToken, u"#Number/" + UnicodeStr(number.Number) + u"<,>"},
		{nounToken, u"##Noun,Possessive@Lo"},
		{verbToken, u"##Verb,#G@Up"},
		{commaToken, u"Comma"},
	};
	// Copied into an ordered map, as the hash map has no fixed order to compare.
	EXPECT_EQ((std::map<std::int32_t, CUnicodeString>(names.begin(), names.end())), expected);
	// The map still holds the names from before, and a null vocabulary must empty it.
	CNGramVocabulary::CollectTokenNames(nullptr, names);
	EXPECT_TRUE(names.empty());
}

TEST(CharacterTries, LeadFromTextsToNumbers)
{
	// The two kinds differ in the width of their values. Numbers up to 299,900,000 are added to
	// lexemes, which do not fit into 16 bits.
	CCharacterTrie words(CCharacterTrie::TValues::Short), lexemes(CCharacterTrie::TValues::Long);
	std::map<std::u16string, std::vector<std::int32_t>> expected;
	const auto add = [&](std::u16string_view text, std::int32_t value) {
		lexemes.Add(text, value);
		expected[std::u16string(text)].push_back(value);
	};
	for (int i = 0; i < 3000; ++i)
		add(UnicodeStr(i * 37, 5), i * 100'000);
	// The empty text is a text like the others, so the root itself must be able to hold a value;
	// -1 then checks that negative values survive.
	add(u"", 7);
	add(u"100", -1);
	words.Add(u"в", -5);
	words.Add(u"во", 300);

	CDictionary description(1033);
	CImage& image = description.Image;
	const CLabel root = lexemes.AddTo(image);
	const CLabel nothing = CCharacterTrie(CCharacterTrie::TValues::Short).AddTo(image);
	// The trie of words goes in through both references of the record, so the two lookups at the
	// end can find the same texts.
	description.Statistics.Set(
		TStatisticsTable::SentenceBreakNetwork,
		image.Add(CRecord().Reference(words.AddTo(image)).Int32(0).Int32(0).Reference(words.AddTo(image)).Int32(0)));
	const CCompiledDictionary dictionary(description);

	// The type of the node must match the width chosen when the trie was built: 32 bits here, 16
	// for the empty trie below.
	const auto* trie = dictionary.Get<CTrieNode<std::int32_t>>(root);
	for (const auto& [text, values] : expected)
		EXPECT_THAT(trie->Find(text), testing::ElementsAreArray(values)) << Utf8Str(text);
	for (const std::u16string_view unknown : {u"5", u"x", u"1000000000"})
		EXPECT_TRUE(trie->Find(unknown).empty());
	// The length is given because the literal would otherwise be read as the empty text, which is
	// present and has the value 7.
	EXPECT_TRUE(trie->Find({u"\0", 1}).empty());
	EXPECT_TRUE(dictionary.Get<CTrieNode<std::int16_t>>(nothing)->Find(u"").empty());

	const CSentenceBreakVocabulary* vocabulary = CSentenceBreakVocabulary::Find(dictionary->Header());
	std::int32_t number = 1;
	// A lookup that finds nothing leaves the number as it was. вы begins like в, but a common
	// beginning is not a match.
	vocabulary->FindWordInCharacterTrie(u"вы", number);
	vocabulary->FindTextInCharacterTrie(u"в", false, number);
	EXPECT_EQ(number, 1);
	// A 16-bit value arrives in the 32-bit number with its sign.
	vocabulary->FindWordInCharacterTrie(u"в", number);
	EXPECT_EQ(number, -5);
	vocabulary->FindTextInCharacterTrie(u"во", true, number);
	EXPECT_EQ(number, 300);
}

} // namespace
