/*
 * Declares a language whose answers come from one lexicon, loaded during construction and only
 * read after that. Questions about names and grammar that need no work are answered inline from
 * the lexicon's fields. Word analyses, paradigms and spelling corrections come back through CArray
 * parameters, and the private steps take the same kind of array, so that several steps can add to
 * one result.
 */
#pragma once

#include "modules/morphology/WordAnalysis.h"

namespace Morphology {

// Each method after the constructor is const, so a cache added here would have to be mutable.
class CLanguage final : public ILanguage {
public:
	explicit CLanguage(std::u16string_view lexiconFile);

	int GetLanguage() const override { return lexicon.Language; }
	const CLanguageProperties& GetProperties() const override { return lexicon.Properties; }

	// Names stand in the order of lexicon.CategoryBits, so a name's position is the number of its
	// category.
	std::span<const CUnicodeString> GetCategoryNames() const override { return lexicon.CategoryNames; }
	// The lexicon puts an empty name before the values of each category: a category of 3 values
	// has 4 entries there, and its values are numbered from 1.
	std::span<const CUnicodeString> GetValueNames(int category) const override;
	std::optional<CCategoryValue> FindValue(std::u16string_view name) const override;
	std::int32_t GetValueCode(CCategoryValue value) const override;
	std::optional<CCategoryValue> DecodeValue(std::int32_t code) const override;
	bool CanOccurTogether(int partOfSpeech, int value) const override;

	// Built on the same CategoryBits as the lexicon's own grammar values, so both have the same
	// bit layout.
	CGrammarValue CreateGrammarValue() const override { return CGrammarValue(lexicon.CategoryBits); }
	CGrammarValue CreateGrammarValue(std::span<const std::int32_t> values) const override;
	std::optional<CGrammarValue> CreateFormFilter(int partOfSpeech, int value) const override;
	// Grammar values are numbered from 0 in table order, and each one carries that number as its
	// index.
	int GetGrammarValueCount() const override { return static_cast<int>(lexicon.GrammarValues.size()); }
	const CGrammarValue& GetGrammarValue(int index) const override;
	CUnicodeString Describe(const CGrammarValue& grammarValue) const override;

	void AnalyseWord(std::u16string_view word, std::uint32_t flags, CArray<CWordAnalysisPtr>& analyses) const override;
	void PredictWordAnalyses(std::u16string_view word, std::uint32_t flags, CArray<CWordAnalysisPtr>& analyses,
	                         int stemLength) const override;
	void SplitWord(std::u16string_view word, std::uint32_t flags, CArray<WordAnalysisVariant>& splits) const override;
	void SegmentText(std::u16string_view text, std::uint32_t flags, std::span<const std::int32_t> cuts,
	                 CArray<CWordAnalysisPtr>& analyses, CArray<std::int32_t>& counts) const override;
	const CUnicodeSet& GetScriptCharacters() const override { return lexicon.ScriptCharacters; }

	void GetParadigms(std::u16string_view lemma, const CGrammarValue& grammarValue, std::uint32_t flags,
	                  CArray<CParadigmPtr>& paradigms) const override;
	void PredictParadigms(std::u16string_view lemma, std::uint32_t flags,
	                      CArray<CParadigmPtr>& paradigms) const override;
	void Compose(const CWordAnalysisPtr& first, const CWordAnalysisPtr& second, TCompoundHead heads,
	             CArray<CWordAnalysisPtr>& compounds) const override;

	TWordStatus CheckWord(std::u16string_view word, std::uint32_t flags) const override;
	void GetSuggestions(std::u16string_view text, CArray<CSpellingSuggestion>& suggestions) const override;
	void GetCorrections(std::u16string_view word, std::uint32_t flags, int maximumCount,
	                    CArray<CSpellingCorrection>& corrections) const override;
	bool TestTrigrams(std::u16string_view word) const override;

private:
	// Must stay declared before pairsOfFirstCategories: members are initialised in this order, so
	// the lexicon is complete by the time the pairs can be worked out from it.
	CLexicon lexicon;
	std::vector<std::vector<bool>> pairsOfFirstCategories; // by part of speech and value of category 1

	void findWords(std::u16string_view word, std::uint32_t flags, CArray<CWordAnalysisPtr>& analyses) const;
	void findNumbers(std::u16string_view word, std::uint32_t flags, CArray<CWordAnalysisPtr>& analyses) const;
	class CPartReader;
	void findCompounds(std::u16string_view word, CPartReader& parts, int depth,
	                   CArray<CWordAnalysisPtr>& analyses) const;
	// With bool beneath it, the enumeration has room for these two cases only; a third would need
	// a wider type.
	enum class TPredicted : bool { AnyForm, Lemma };
	void predict(std::u16string_view word, TPredicted form, std::uint32_t flags, int stemLength,
	             CArray<CWordAnalysisPtr>& analyses) const;
	CWordAnalysisPtr makePrediction(std::u16string_view word, std::uint32_t flags,
	                                const CLexicon::CExpectation& expectation, double probability) const;
	void addSuggestions(const CFoldedWord& mistaken, std::u16string_view anyWord,
	                    CArray<CSpellingSuggestion>& suggestions) const;
};

} // namespace Morphology
