#pragma once

#include "modules/morphology/Morphology.h"

#include <type_traits>

// A lexicon in its compiled form: the tables that a look-up reads, one after the other. Their records are read where
// the file is mapped, so they have no gaps, and refer to each other by index.
namespace Morphology {

inline constexpr int MaximumWordLength = 120;
inline constexpr std::uint32_t NoIndex = UINT32_MAX;

struct CTextPlace {
	std::uint32_t First = 0; // among the texts
	std::uint32_t Length = 0;
};

// Beside those flags of a variant that its form decides.
enum : std::uint16_t {
	FF_CompoundPartOnly = 0x4,
	FF_SeveralSpellings = 0x8 // of forms that look alike but for case and accents
};

// A word form without its stem.
struct CForm {
	std::uint32_t Ending; // among the texts
	std::uint16_t EndingLength;
	std::uint16_t GrammarValue;
	std::uint16_t Flags;
	std::uint16_t Order; // in the paradigm: the lemma is 0
	float Weight;        // its share of the occurrences of the lemma
};

// The forms of an inflection that look alike but for case and accents.
struct CFormRange {
	std::uint32_t Ending; // the node of their folded ending
	std::uint32_t FirstForm;
	std::uint16_t Count;
	std::uint16_t Flags; // of any of them
};

// The forms of a paradigm for lemmas of one kind, with the lexical values and the changes of the stem worked in. Many
// lemmas share an inflection.
struct CInflection {
	std::uint32_t FirstForm;
	std::uint32_t FormCount; // ordered by the folded ending
	std::uint32_t LemmaForm;
	std::uint32_t FirstRange;
	std::uint32_t RangeCount; // ordered by the node of the ending
	std::uint32_t FirstTail;
	std::uint32_t TailCount; // one for each lemma if the inflection is productive, in their order
	std::uint16_t Paradigm;
	std::uint16_t LexicalValue;
	std::uint16_t PartOfSpeech;
	std::uint16_t IsOfNames; // most of its lemmas are capitalised
};

// The last letters of a stem, folded, from the end on; 0 where it has no more. They tell how a word is inflected.
inline constexpr int LongestTail = 5;
using CTail = std::array<char16_t, LongestTail>;

// Words are read from their ends through a tree of all endings. A node is an ending, or what several end in.
struct CEndingNode {
	std::uint32_t FirstExpected; // among the forms that an unknown word may have
	std::uint32_t ExpectedCount;
	std::uint32_t IsEnding;
};
struct CEndingStep {
	std::uint32_t From;
	std::uint32_t To;
	std::uint32_t Letter; // in front of the ending From
};
struct CExpectedForms {
	std::uint32_t Inflection; // a productive one
	std::uint32_t Range;
};

struct CLemma {
	std::uint32_t Text; // among the texts
	std::uint16_t Length;
	std::uint16_t StemLength;
	std::uint32_t StemKey;
	std::uint32_t Inflection;
	float Frequency; // occurrences in a million words
};
// A word that writers get wrong. It is inflected like the right one.
struct CMistake : CLemma {
	CTextPlace RightStem;
};

// How two words may be joined.
struct CStoredCompoundRule {
	std::array<std::uint64_t, 2> Left;
	std::array<std::uint64_t, 2> Right;
	std::uint64_t AgreeingCategories; // a bit for each
	std::int32_t Head;                // a TCompoundHead
	char16_t JoiningCharacter;        // 0: none
	std::uint8_t IsLeftPartOnly;      // the left part must be a form that stands in compounds only
	std::uint8_t MayBeginWithCompound;
};

struct CStoredConfusion {
	CTextPlace Written;
	CTextPlace Meant;
};

struct CLexiconFacts {
	std::uint64_t ClosedPartsOfSpeech; // a bit for each value of category 0
	double TotalFrequency;
	std::int32_t Language;
	std::int32_t LongestWord;    // no form is longer
	std::uint32_t ArabicNumbers; // inflections of what is written in digits, or none
	std::uint32_t RomanNumbers;
	std::uint16_t IsUnspaced;
	std::uint16_t HasConversion;
	std::uint16_t IsRankedByForms;
	std::uint16_t HasSequences;
};

// Records that are found by a hash. Those of a bucket lie side by side.
template <template <class> class TTable, class TRecord>
struct CHashedRecords {
	TTable<TRecord> Records;
	TTable<std::uint32_t> Buckets; // where each begins, and at last where all end; their number is a power of two

	std::span<const TRecord> Find(std::uint64_t hash) const
	{
		const std::size_t bucket = hash & (Buckets.size() - 2);
		return {Records.data() + Buckets[bucket], Records.data() + Buckets[bucket + 1]};
	}
};

// The tables in their order. TTable is a std::vector while they are made, a std::span when they are read.
template <template <class> class TTable>
struct CLexiconTables {
	TTable<CLexiconFacts> Facts; // one
	TTable<char16_t> Texts;
	TTable<char16_t> FoldedCharacters; // of every character; see CLetterFolding
	TTable<char16_t> UnifiedCharacters;
	TTable<char16_t> Alphabet;
	TTable<char16_t> FoldedLetters; // of the alphabet
	TTable<char16_t> JoiningCharacters;
	TTable<char16_t> ScriptCharacters;

	TTable<CTextPlace> CategoryNames;
	TTable<CCategoryBits> CategoryBits;
	TTable<CTextPlace> ValueNames; // of one category after the other
	TTable<std::array<std::uint64_t, 2>> GrammarValues;

	TTable<CTextPlace> ParadigmNames;
	TTable<CForm> Forms;
	TTable<CFormRange> FormRanges;
	TTable<CInflection> Inflections;
	TTable<CTail> Tails;

	TTable<CEndingNode> Endings; // the first one is empty
	CHashedRecords<TTable, CEndingStep> EndingSteps;
	TTable<CExpectedForms> ExpectedForms;

	CHashedRecords<TTable, CLemma> Words; // by their stems
	CHashedRecords<TTable, CMistake> Mistakes;

	TTable<CStoredCompoundRule> CompoundRules;
	TTable<CStoredConfusion> Confusions;
	TTable<CStoredConfusion> LookAlikes;
	TTable<std::uint64_t> Trigrams;  // a bit for each sequence of three letters that a word has
	TTable<std::uint64_t> Followers; // a bit for each letter that follows three others

	// The file has them in this order.
	template <class F>
	void ForEachTable(F use)
	{
		use(Facts), use(Texts), use(FoldedCharacters), use(UnifiedCharacters);
		use(Alphabet), use(FoldedLetters), use(JoiningCharacters), use(ScriptCharacters);
		use(CategoryNames), use(CategoryBits), use(ValueNames), use(GrammarValues);
		use(ParadigmNames), use(Forms), use(FormRanges), use(Inflections), use(Tails);
		use(Endings), use(EndingSteps.Records), use(EndingSteps.Buckets), use(ExpectedForms);
		use(Words.Records), use(Words.Buckets), use(Mistakes.Records), use(Mistakes.Buckets);
		use(CompoundRules), use(Confusions), use(LookAlikes), use(Trigrams), use(Followers);
	}
};

inline constexpr std::u16string_view CompiledLexiconExtension = u".words";

// What stands before each table. Its records follow, and zeros up to a multiple of the alignment.
struct CTableHead {
	static constexpr std::size_t Alignment = 8;

	std::uint32_t RecordSize;
	std::uint32_t Count;
};
// At the beginning of the file. To be changed with the meaning of any table.
inline constexpr std::array<char, 8> LexiconSignature = {'L', 'e', 'x', 'i', 'c', 'o', 'n', '1'};

} // namespace Morphology
