/*
 * Scores sentences given as bare sequences of word kinds with the n-gram model of a dictionary,
 * and checks that a plausible order gets a higher quality than an implausible one. QualityOf turns
 * each kind into a vocabulary token, frames the row with border tokens and sums the quality at
 * each step. The test compares such sums pair by pair, first for English, then for Russian, so no
 * absolute value is fixed.
 */
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/statistics/NGramVocabulary.h"

namespace {

struct CKind {
	std::u16string_view PartOfSpeech;
	std::u16string_view Case = u"ZeroCase";
	bool IsGrammatical = false;
};

// The quality of a sentence that consists of words of these kinds.
CQuality QualityOf(const CSemanticDictionary& dictionary, std::initializer_list<CKind> kinds)
{
	const CNGramVocabulary* vocabulary = CNGramVocabulary::Find(dictionary);
	// Two borders stand in front so that even the first word has two tokens before it: three kinds
	// make 2 + 3 + 1 = 6 tokens.
	std::vector<std::int32_t> tokens(2, vocabulary->GetLeftBorderToken());
	CQuality sum;
	const auto add = [&](std::int32_t token) {
		EXPECT_NE(token, CNGramModel::UnknownToken);
		tokens.push_back(token);
		// The index is that of the token just pushed, 2 for the first word, so borders in front
		// add no quality of their own.
		sum += vocabulary->GetModel()->AccumulateNGramQuality(tokens, static_cast<int>(tokens.size()) - 1);
	};
	for (const CKind& kind : kinds) {
		add(vocabulary->FindKeyToken({dictionary.FindGrammemeByName(kind.PartOfSpeech),
		                              dictionary.FindGrammemeByName(kind.Case), TNGramCapitals::Lower,
		                              kind.IsGrammatical}));
	}
	add(vocabulary->GetRightBorderToken());
	return sum;
}

TEST(CountedText, TellsOneReadingFromAnother)
{
	const CKind article = {u"Article", u"ZeroCase", true}, verb = {u"Verb"}, adjective = {u"Adjective"};
	const CKind noun = {u"Noun", u"Common"}, nominative = {u"Noun", u"Nominative"},
				accusative = {u"Noun", u"Accusative"};

	const CSemanticDictionaryPtr english = GetSemanticDictionary(0x0409);
	// "The man saw the saw": no verb behind the article.
	const CQuality theManSawTheSaw = QualityOf(english.Get(), {article, noun, verb, article, noun});
	EXPECT_GT(theManSawTheSaw, QualityOf(english.Get(), {article, noun, verb, article, verb}));
	EXPECT_GT(QualityOf(english.Get(), {adjective, noun, verb}), QualityOf(english.Get(), {noun, adjective, verb}));

	const CSemanticDictionaryPtr russian = GetSemanticDictionary(0x0419);
	EXPECT_GT(QualityOf(russian.Get(), {nominative, verb, accusative}),
	          QualityOf(russian.Get(), {accusative, verb, accusative}));
	EXPECT_GT(QualityOf(russian.Get(), {nominative, verb, accusative}),
	          QualityOf(russian.Get(), {nominative, nominative, verb}));
}

} // namespace
