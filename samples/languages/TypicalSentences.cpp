/*
 * Expands patterns of typical sentences into sequences of n-gram tokens and counts them in the
 * statistics of the language. A pattern is a row of parts with variants, and every combination of
 * these becomes a sentence. Tokens for the kinds of words are asked for first; then the names in
 * the variants are looked up, as punctuators or as grammemes.
 */
#include "languages/Language.h"

#include <numeric>

// The sign at the end comes off before the dot is looked for, so "Noun^" gives Noun, ZeroCase and
// Proper, and "Noun#" differs from "Noun" by the last field alone.
static CNGramKey keyOf(const DictionaryWriter::CGrammar& grammar, std::u16string_view kind)
{
	const bool isGrammatical = kind.ends_with(u'#');
	const bool isProper = kind.ends_with(u'^');
	if (isGrammatical || isProper)
		kind.remove_suffix(1);
	const std::size_t dot = kind.find(u'.');
	return {grammar.Grammeme(kind.substr(0, dot)),
	        grammar.Grammeme(dot == kind.npos ? u"ZeroCase" : kind.substr(dot + 1)),
	        isProper ? TNGramCapitals::Proper : TNGramCapitals::Lower, isGrammatical};
}

// A word without a token would count as neither likely nor unlikely, so that every other reading lost against it.
static void giveTokensToAllKinds(CLanguage& language)
{
	const DictionaryWriter::CGrammar& grammar = language.Grammar;
	const auto grammemesOf = [&](TGrammarCategory category) {
		std::vector<TGrammeme> grammemes(grammar.GrammemeCount(category));
		std::iota(grammemes.begin(), grammemes.end(), grammar.FirstGrammeme(category));
		return grammemes;
	};
	using enum TNGramCapitals;
	for (const TGrammeme partOfSpeech : grammemesOf(language.Header.PartOfSpeechCategory)) {
		for (const TGrammeme second : grammemesOf(language.Header.SecondNGramCategory)) {
			for (const TNGramCapitals capitals : {Lower, Proper, Upper, Special}) {
				for (const bool isGrammatical : {false, true})
					language.Statistics.NGrams.KeyToken({partOfSpeech, second, capitals, isGrammatical});
			}
		}
	}
}

std::int32_t CLanguage::tokenOf(std::u16string_view kindOfWord)
{
	for (const DictionaryWriter::CPunctuatorDescription& punctuator : Punctuators.All()) {
		if (punctuator.Name == kindOfWord)
			return Statistics.NGrams.PunctuatorToken(punctuator.Number);
	}
	return Statistics.NGrams.KeyToken(keyOf(Grammar, kindOfWord));
}

void CLanguage::AddTypicalSentences(const std::vector<TVariants>& parts)
{
	giveTokensToAllKinds(*this);
	// It starts with one empty sentence, as there would be nothing to lengthen otherwise. Parts of
	// two and three variants make six sentences. An empty variant leaves a sentence as it is, but
	// a part without variants leaves no sentence.
	std::vector<std::vector<std::int32_t>> sentences = {{}};
	for (const TVariants& variants : parts) {
		std::vector<std::vector<std::int32_t>> longer;
		for (const std::vector<std::int32_t>& begin : sentences) {
			for (const std::u16string& variant : variants) {
				std::vector<std::int32_t>& sentence = longer.emplace_back(begin);
				for (std::size_t word = 0; word < variant.size();) {
					const std::size_t end = std::min(variant.find(u' ', word), variant.size());
					sentence.push_back(tokenOf(std::u16string_view(variant).substr(word, end - word)));
					word = end + 1;
				}
			}
		}
		sentences = std::move(longer);
	}
	for (const std::vector<std::int32_t>& sentence : sentences)
		Statistics.NGrams.Count(sentence);
}
