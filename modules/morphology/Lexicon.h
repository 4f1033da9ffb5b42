#pragma once

#include "base/FileMapping.h"
#include "modules/letters/Letters.h"
#include "modules/morphology/FoldedWord.h"

#include <string>
#include <vector>

namespace Morphology {

// How two words may be joined.
struct CCompoundRule {
	CGrammarValue Left;
	bool IsLeftPartOnly; // the left part must be a form that stands in compounds only
	CGrammarValue Right;
	char16_t JoiningCharacter; // 0: none
	TCompoundHead Head;
	std::vector<int> AgreeingCategories;
	bool MayBeginWithCompound; // else no compound has the values of the left part
};

struct CLetterConfusion {
	std::u16string_view Written;
	std::u16string_view Meant;
};

// A compiled lexicon, read where it lies. A word is read from its end through the letters of all endings at once;
// wherever an ending is complete, the rest may be a stem.
class CLexicon {
public:
	// The file is mapped when it is a compiled lexicon; a text is compiled now.
	explicit CLexicon(std::u16string_view fileName);

	int Language = 0;
	CLanguageProperties Properties;
	CUnicodeSet ScriptCharacters;
	bool IsUnspaced = false;    // has such characters
	bool HasConversion = false; // who knows "wugged" has learnt nothing against "the wug"
	CLetterFolding Folding;
	std::u16string_view FoldedLetters; // of the alphabet

	std::vector<CUnicodeString> CategoryNames;
	std::vector<std::vector<CUnicodeString>> ValueNames;
	std::span<const CCategoryBits> CategoryBits;
	std::vector<CGrammarValue> GrammarValues;
	std::uint64_t ClosedPartsOfSpeech = 0; // a bit for each value of category 0

	std::span<const CForm> Forms;
	std::span<const CInflection> Inflections;
	double TotalFrequency = 0;
	int LongestWord = 0; // no form is longer

	std::vector<CCompoundRule> CompoundRules;
	std::vector<CLetterConfusion> Confusions;
	std::vector<CLetterConfusion> LookAlikes;
	std::uint32_t ArabicNumbers = NoIndex; // inflections of what is written in digits
	std::uint32_t RomanNumbers = NoIndex;

	std::u16string_view TextOf(const CTextPlace& place) const
	{
		return {tables.Texts.data() + place.First, place.Length};
	}
	std::u16string_view TextOf(const CLemma& lemma) const { return {tables.Texts.data() + lemma.Text, lemma.Length}; }
	std::u16string_view EndingOf(const CForm& form) const
	{
		return {tables.Texts.data() + form.Ending, form.EndingLength};
	}
	std::u16string_view ParadigmNameOf(const CInflection& inflection) const
	{
		return TextOf(tables.ParadigmNames[inflection.Paradigm]);
	}

	// Calls found(lemma, range) for every lemma with forms that fold to the word, until it answers false.
	template <class F>
	void ForEachReading(const CFoldedWord& word, F found) const
	{
		forEachReading(tables.Words, word, found);
	}
	// The same for words that writers get wrong.
	template <class F>
	void ForEachMistake(const CFoldedWord& word, F found) const
	{
		forEachReading(tables.Mistakes, word, found);
	}

	// How a word that the lexicon lacks may be inflected.
	struct CExpectation {
		std::uint32_t Inflection;
		const CFormRange* Range;
		int StemLength;
		// How many lemmas have the inflection, and have so many letters at the end of the stem in common with the word.
		std::array<std::uint32_t, LongestTail + 1> LemmaCounts;
		double Weight;
	};

	// Every productive inflection that has the word's ending.
	std::vector<CExpectation> FindExpectations(const CFoldedWord& word) const;

	// The forms of an inflection with this ending, or none.
	const CFormRange* FindForms(std::uint32_t inflection, std::u16string_view foldedEnding) const
	{
		std::uint32_t node = 0;
		for (auto letter = foldedEnding.rbegin(); letter != foldedEnding.rend() && node != NoIndex; ++letter)
			node = nextEnding(node, *letter);
		return node != NoIndex ? findRange(inflection, node) : nullptr;
	}

	// Do three letters ever follow each other?
	bool HasTrigram(char16_t first, char16_t second, char16_t third) const
	{
		const std::uint32_t number = TrigramNumber(first, second, third);
		return (tables.Trigrams[number / 64] >> number % 64 & 1) != 0;
	}

	// Does any word go on like this? Now and then the answer is yes for letters that no word has, never the other way.
	bool MayFollow(const CLastLetters& letters, char16_t letter) const
	{
		return (tables.Followers[letters.Place()] >> (letter & 63) & 1) != 0;
	}

	// Quickly tells most texts that are no words: in these, letters follow each other as in no word.
	bool MayBeWord(std::u16string_view text) const
	{
		if (IsUnspaced)
			return true;
		CLastLetters letters;
		for (const char16_t character : text) {
			const char16_t letter = Folding.Fold(character);
			if (!MayFollow(letters, letter))
				return false;
			letters.Add(letter);
		}
		return MayFollow(letters, WordBorder);
	}

private:
	template <class T>
	using TTable = std::span<const T>;

	CFileMapping file;
	std::vector<std::byte> compiledText; // instead of the file
	CLexiconTables<TTable> tables;

	void openTables(std::span<const std::byte> bytes);
	bool areTablesSound() const;
	bool areWordsSound() const;
	void readGrammar();
	void readRules();

	std::uint32_t nextEnding(std::uint32_t ending, char16_t letter) const
	{
		for (const CEndingStep& step : tables.EndingSteps.Find(HashOfStep(ending, letter))) {
			if (step.From == ending && step.Letter == letter)
				return step.To;
		}
		return NoIndex;
	}

	const CFormRange* findRange(std::uint32_t inflectionNumber, std::uint32_t ending) const
	{
		const CInflection& inflection = Inflections[inflectionNumber];
		const auto ranges = tables.FormRanges.subspan(inflection.FirstRange, inflection.RangeCount);
		const auto range = std::ranges::lower_bound(ranges, ending, {}, &CFormRange::Ending);
		return range != ranges.end() && range->Ending == ending ? &*range : nullptr;
	}

	template <class F>
	void forEachEnding(const CFoldedWord& word, F found) const
	{
		std::uint32_t node = 0;
		for (int stemLength = word.Length();; --stemLength) {
			if (tables.Endings[node].IsEnding != 0 && !found(node, stemLength))
				return;
			if (stemLength == 0)
				return;
			node = nextEnding(node, word.Text()[stemLength - 1]);
			if (node == NoIndex)
				return;
		}
	}

	template <class TLemmas, class F>
	void forEachReading(const TLemmas& lemmas, const CFoldedWord& word, F found) const
	{
		forEachEnding(word, [&](std::uint32_t ending, int stemLength) {
			const std::uint64_t key = word.StemKey(stemLength);
			for (const auto& lemma : lemmas.Find(key)) {
				if (lemma.StemKey != ShortStemKey(key) || !hasStem(lemma, word, stemLength))
					continue;
				const CFormRange* const range = findRange(lemma.Inflection, ending);
				if (range != nullptr && !found(lemma, *range))
					return false;
			}
			return true;
		});
	}

	bool hasStem(const CLemma& lemma, const CFoldedWord& word, int stemLength) const
	{
		if (lemma.StemLength != stemLength)
			return false;
		for (int position = 0; position < stemLength; ++position) {
			if (Folding.Fold(tables.Texts[lemma.Text + position]) != word.Text()[position])
				return false;
		}
		return true;
	}
};

} // namespace Morphology
