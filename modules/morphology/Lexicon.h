#pragma once

#include "modules/letters/Letters.h"
#include "modules/morphology/FlatTable.h"
#include "modules/morphology/Morphology.h"

#include <map>
#include <string>
#include <vector>

namespace Morphology {

inline constexpr int MaximumWordLength = 120;

inline std::size_t CommonPrefixLength(std::u16string_view first, std::u16string_view second)
{
	return std::ranges::mismatch(first, second).in1 - first.begin();
}

// A word form without its stem.
struct CForm {
	std::uint32_t Ending; // in the texts of the lexicon
	std::uint16_t EndingLength;
	std::uint16_t GrammarValue;
	std::uint32_t Flags; // those of the variant, and FF_CompoundPartOnly
	std::uint16_t Order; // in the paradigm: the lemma is 0
	float Weight;        // its share of the occurrences of the lemma
};
enum : std::uint32_t { FF_CompoundPartOnly = 0x8000'0000 };

// The forms of a paradigm for lemmas of one kind, with the lexical values and the changes of the stem worked in. Many
// lemmas share an inflection.
struct CInflection {
	std::uint32_t FirstForm;
	std::uint32_t FormCount; // ordered by the folded ending
	std::uint32_t LemmaForm;
	std::uint16_t Paradigm;
	std::uint16_t LexicalValue;
	std::uint8_t PartOfSpeech;
	bool IsProductive;
	bool IsOfNames; // most of its lemmas are capitalised
};

// The forms of an inflection that look alike but for case and accents.
struct CFormRange {
	std::uint32_t FirstForm;
	std::uint16_t Count;
	bool HasOneSpelling;
	std::uint32_t Flags; // of any of them
};

struct CLemma {
	std::uint32_t Text; // in the texts of the lexicon
	std::uint16_t Length;
	std::uint16_t StemLength;
	std::uint32_t Inflection;
	float Frequency; // occurrences in a million words
	std::uint32_t NextOfStem = CFlatTable::None;
	std::uint32_t RightLemma = CFlatTable::None; // of a mistake: what is meant
};

// Lemmas by their stems.
struct CLemmaTable {
	std::vector<CLemma> Lemmas;
	CFlatTable FirstOfStem;
};

// How two words may be joined.
struct CCompoundRule {
	CGrammarValue Left;
	bool IsLeftPartOnly; // the left part must be a form that stands in compounds only
	CGrammarValue Right;
	char16_t JoiningCharacter; // 0: none
	TCompoundHead Head;
	std::vector<int> AgreeingCategories;
	bool MayBeginWithCompound = true; // else no compound has the values of the left part
};

struct CLetterConfusion {
	std::u16string Written;
	std::u16string Meant;
};

// How characters are compared. A word is looked up in its folded form: lower case, without the accents that the
// language's writers may leave out, and with one character for all that mean the same, as apostrophes do.
class CLetterFolding {
public:
	CLetterFolding() = default;
	explicit CLetterFolding(std::uint16_t language);

	char16_t Fold(char16_t character) const { return folded[character]; }
	// Keeps case and accents.
	char16_t Unify(char16_t character) const { return unified[character]; }

private:
	std::vector<char16_t> folded;
	std::vector<char16_t> unified;
};

// A word prepared for look-up. It refers to the written text.
class CFoldedWord {
public:
	CFoldedWord(const CLetterFolding& folding, std::u16string_view written);

	std::u16string_view Written() const { return written; }
	std::u16string_view Text() const { return {folded, static_cast<std::size_t>(length)}; }
	int Length() const { return length; }
	std::uint64_t StemKey(int stemLength) const { return stemKeys[stemLength]; }

private:
	std::u16string_view written;
	int length; // 0 when the word is too long for any lexicon
	char16_t folded[MaximumWordLength];
	std::uint64_t stemKeys[MaximumWordLength + 1];
};

// What a lexicon file says, arranged for look-up. A word is read from its end through the letters of all endings at
// once; wherever an ending is complete, the rest may be a stem.
class CLexicon {
public:
	static constexpr std::uint32_t None = CFlatTable::None;
	static constexpr int LongestTail = 5; // letters at the end of a word that tell how it is inflected

	int Language = 0;
	CLanguageProperties Properties;
	CUnicodeSet ScriptCharacters;
	bool IsUnspaced = false;    // has such characters
	bool HasConversion = false; // who knows "wugged" has learnt nothing against "the wug"
	CLetterFolding Folding;
	std::u16string FoldedLetters; // of the alphabet

	std::vector<CUnicodeString> CategoryNames;
	std::vector<std::vector<CUnicodeString>> ValueNames;
	std::vector<CCategoryBits> CategoryBits;
	std::vector<CGrammarValue> GrammarValues;
	std::uint64_t ClosedPartsOfSpeech = 0; // a bit for each value of category 0

	std::vector<std::u16string> ParadigmNames;
	std::vector<CForm> Forms;
	std::vector<CInflection> Inflections;
	CLemmaTable Words;
	CLemmaTable Mistakes;
	double TotalFrequency = 0;
	int LongestWord = 0; // no form is longer

	std::vector<CCompoundRule> CompoundRules;
	std::vector<CLetterConfusion> Confusions;
	std::vector<CLetterConfusion> LookAlikes;
	std::uint32_t ArabicNumbers = None; // inflections of what is written in digits
	std::uint32_t RomanNumbers = None;

	// ---- Building

	std::uint32_t AddText(std::u16string_view text);
	std::uint16_t AddGrammarValue(CGrammarValue value);
	// The forms from the given one on become an inflection.
	std::uint32_t AddInflection(CInflection inflection);
	void AddLemma(CLemmaTable& table, CLemma lemma);
	// To be called when all lemmas are there.
	void Finish();

	// ---- Look-up

	std::u16string_view TextOf(const CLemma& lemma) const { return {texts.data() + lemma.Text, lemma.Length}; }
	std::u16string_view EndingOf(const CForm& form) const { return {texts.data() + form.Ending, form.EndingLength}; }

	// Calls found(lemma, range) for every lemma with forms that fold to the word, until it answers false.
	template <class F>
	void ForEachReading(const CLemmaTable& table, const CFoldedWord& word, F found) const
	{
		forEachEnding(word, [&](std::uint32_t ending, int stemLength) {
			for (std::uint32_t number = table.FirstOfStem.Find(word.StemKey(stemLength)); number != None;) {
				const CLemma& lemma = table.Lemmas[number];
				const std::uint32_t range = ranges.Find(pair(lemma.Inflection, ending));
				if (range != None && hasStem(lemma, word, stemLength) && !found(lemma, formRanges[range]))
					return false;
				number = lemma.NextOfStem;
			}
			return true;
		});
	}

	bool HasWord(const CFoldedWord& word) const
	{
		bool result = false;
		ForEachReading(Words, word, [&](const CLemma&, const CFormRange&) {
			result = true;
			return false;
		});
		return result;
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
		for (auto letter = foldedEnding.rbegin(); letter != foldedEnding.rend() && node != None; ++letter)
			node = endingNodes.Find(pair(node, *letter));
		const std::uint32_t range = node != None ? ranges.Find(pair(inflection, node)) : None;
		return range != None ? &formRanges[range] : nullptr;
	}

	// Do three letters ever follow each other?
	bool HasTrigram(char16_t first, char16_t second, char16_t third) const
	{
		const std::uint32_t number = trigram(first, second, third);
		return (trigrams[number / 64] >> number % 64 & 1) != 0;
	}

	static constexpr char16_t WordBorder = 0x10; // as a letter of a sequence

	// The last three letters of a text that is read letter by letter, beginning with word borders.
	class CLastLetters {
	public:
		void Add(char16_t letter) { number = (number << 6 | (letter & 63)) & 0x3FFFF; }

	private:
		friend CLexicon;
		std::uint32_t number = WordBorder << 12 | WordBorder << 6 | WordBorder;
	};

	// Does any word go on like this? Now and then the answer is yes for letters that no word has, never the other way.
	bool MayFollow(const CLastLetters& letters, char16_t letter) const
	{
		return (followers[followersIndex(letters)] >> (letter & 63) & 1) != 0;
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
	std::u16string texts;
	std::map<std::array<std::uint64_t, 2>, std::uint16_t> valueNumbers;
	std::vector<CFormRange> formRanges;
	CFlatTable endingNodes; // (node, letter): the node one letter further to the front; a node is an ending
	CFlatTable ranges;      // (inflection, ending)
	CFlatTable tails;       // (inflection, last letters of the stem): number of lemmas
	std::vector<std::vector<std::uint32_t>> productive = std::vector<std::vector<std::uint32_t>>(1); // by ending
	std::vector<bool> isEnding = std::vector<bool>(1);
	std::vector<std::uint64_t> trigrams = std::vector<std::uint64_t>((1 << 18) / 64);
	std::vector<std::uint64_t> followers = std::vector<std::uint64_t>(1 << 15); // a bit for each letter

	static std::uint64_t pair(std::uint32_t first, std::uint32_t second) { return std::uint64_t{first} << 32 | second; }
	static std::uint64_t tailKey(std::uint32_t inflection, std::u16string_view letters);
	static std::uint32_t trigram(char16_t first, char16_t second, char16_t third);
	// Some sequences share a place, so that all of them fit into a fast cache.
	static std::uint32_t followersIndex(const CLastLetters& letters) { return letters.number * 0x9E3779B1U >> 17; }

	template <class F>
	void forEachEnding(const CFoldedWord& word, F found) const
	{
		std::uint32_t node = 0;
		for (int stemLength = word.Length();; --stemLength) {
			if (isEnding[node] && !found(node, stemLength))
				return;
			if (stemLength == 0)
				return;
			node = endingNodes.Find(pair(node, word.Text()[stemLength - 1]));
			if (node == None)
				return;
		}
	}

	bool hasStem(const CLemma& lemma, const CFoldedWord& word, int stemLength) const
	{
		if (lemma.StemLength != stemLength)
			return false;
		for (int position = 0; position < stemLength; ++position) {
			if (Folding.Fold(texts[lemma.Text + position]) != word.Text()[position])
				return false;
		}
		return true;
	}

	std::uint32_t addEnding(std::u16string_view folded);
	void findRulesForCompounds();
	void countTails();
	void collectSequences();
};

} // namespace Morphology
