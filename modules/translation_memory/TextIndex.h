#pragma once

#include "base/Base.h"

namespace TMEngine {

// Finds the texts of one language that have most of their words in common with another text.
class CTextIndex {
public:
	void Add(std::u16string_view text, int unit); // in ascending order of the units
	void ForgetFrom(int unit);                    // also what was added only in part; never fails

	struct CFound {
		int Unit;
		int SameWords; // in percent
	};
	// In the order of adding. Words may be others, missing or new. A text without a common word is never an answer.
	CArray<CFound> Find(std::u16string_view text, int maximumDifferences) const;

private:
	using CWords = std::span<const int>; // their numbers, in the order of the text

	struct CText {
		int Unit;
		int FirstWord;
		int WordCount;
	};

	CStringMap<int> wordNumbers;
	CArray<CArray<int>> textsByWord; // ascending
	CArray<CText> texts;
	CArray<std::uint64_t> signatures; // of the texts, see GetSignature
	CArray<int> words;                // of all texts

	int getWordNumber(std::u16string_view word);
	CWords wordsOf(const CText& text) const { return CWords(words).subspan(text.FirstWord, text.WordCount); }
	CArray<int> findCandidates(CWords query, int maximumDifferences) const;
};

} // namespace TMEngine
