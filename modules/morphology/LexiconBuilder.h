#pragma once

#include "modules/letters/Letters.h"
#include "modules/morphology/FoldedWord.h"

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

namespace Morphology {

template <class T>
using TGrowingTable = std::vector<T>;

// Makes the tables of a compiled lexicon.
class CLexiconBuilder : public CLexiconTables<TGrowingTable> {
public:
	CLexiconBuilder();

	CLetterFolding Folding;
	CUnicodeSet AlphabetCharacters;
	std::vector<CGrammarValue> KnownValues; // those of GrammarValues

	void SetLanguage(int language);

	CTextPlace AddText(std::u16string_view text);
	std::uint16_t AddGrammarValue(const CGrammarValue& value);
	void AddForm(std::u16string_view ending, const CGrammarValue& value, std::uint32_t flags, float weight);
	// The forms that were added last belong to it, the lemma first.
	std::uint32_t AddInflection(CInflection inflection, bool isProductive);

	// To be called when all words are there. The result is what a file has.
	std::vector<std::byte> Finish();

	std::u16string_view TextOf(const CLemma& lemma) const { return {Texts.data() + lemma.Text, lemma.Length}; }

private:
	std::map<std::array<std::uint64_t, 2>, std::uint16_t> valueNumbers;
	std::unordered_map<std::u16string, std::uint32_t> knownEndings;
	std::unordered_map<std::uint64_t, std::uint32_t> nextEndings; // by ending and letter
	std::vector<std::vector<CExpectedForms>> expectedForms;       // by ending
	std::vector<bool> isProductive;                               // by inflection

	std::u16string fold(std::u16string_view text) const;
	std::uint64_t keyOfStem(const CLemma& lemma) const;
	std::uint32_t addEnding(std::u16string_view folded);
	void countWords();
	void collectTails();
	void findRulesForCompounds();
	void collectSequences();
	void arrangeRecords();
	std::vector<std::byte> write();
};

} // namespace Morphology
