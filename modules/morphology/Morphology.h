#pragma once

#include "base/Base.h"

#include <bit>

// Word forms, their lemmas and their grammar. A caller creates the engine by name and asks it for a language:
//     CPtr<Morphology::ILanguage> english =
//     CreateObject<Morphology::IEngine>(u"MorphologyEngine.5")->GetLanguage(0x0409);
// A language is loaded once in a process. It is read without locks, so any number of threads may share it and whatever
// it returns. Analyses and paradigms lie outside of scoped memory managers and may be kept from text to text.
namespace Morphology {

inline constexpr CError ERR_BAD_LEXICON("ERR_BAD_LEXICON");             // file, line, what is wrong there
inline constexpr CError ERR_LEXICON_NOT_FOUND("ERR_LEXICON_NOT_FOUND"); // language, file

// A value of a grammatical category. Both count in the order of the lexicon; value 0 means "none". The first category
// of every language is the part of speech, the second is the case.
struct CCategoryValue {
	int Category;
	int Value;

	bool operator==(const CCategoryValue&) const = default;
};

// Which bits of a grammar value hold a category: value v is bit FirstBit + v - 1 of one word.
struct CCategoryBits {
	std::uint8_t Word;
	std::uint8_t FirstBit;
	std::uint8_t Count;

	std::uint64_t Mask() const { return (~std::uint64_t{0} >> (64 - Count)) << FirstBit; }
};

// What grammar says about a word form, or asks of one. A category has one value, or it is open (the form stands for any
// of its values, as a plural does for every gender), or it does not apply. A small value, copied freely; it may be used
// as long as the module is loaded.
class CGrammarValue {
public:
	CGrammarValue() = default;
	explicit CGrammarValue(std::span<const CCategoryBits> categories)
		: categories(categories.data()), categoryCount(static_cast<int>(categories.size()))
	{
	}

	CGrammarValue(std::span<const CCategoryBits> categories, const std::array<std::uint64_t, 2>& bits)
		: CGrammarValue(categories)
	{
		words = bits;
	}

	int GetCategoryCount() const { return categoryCount; }
	// Does the category apply?
	bool HasCategory(int category) const { return get(category) != 0; }
	// Its value; 0 when it is open or does not apply.
	int GetValue(int category) const
	{
		const std::uint64_t values = get(category);
		return std::has_single_bit(values) ? std::countr_zero(values) - categories[category].FirstBit + 1 : 0;
	}
	// Is the category open, so that a missing value means "any" and not "does not apply"?
	bool MayStayEmpty(int category) const
	{
		const std::uint64_t values = get(category);
		return (values & (values - 1)) != 0;
	}
	bool HasValue(CCategoryValue value) const { return (get(value.Category) & bit(value)) != 0; }

	void AddValue(CCategoryValue value) { words[categories[value.Category].Word] |= bit(value); }
	void ClearCategory(int category) { words[categories[category].Word] &= ~categories[category].Mask(); }

	// Can both hold of one form? A category that either of them lacks is no obstacle.
	bool Agrees(const CGrammarValue& other) const
	{
		for (int category = 0; category < categoryCount; ++category) {
			const std::uint64_t mine = get(category), theirs = other.get(category);
			if ((mine & theirs) == 0 && mine != 0 && theirs != 0)
				return false;
		}
		return true;
	}

	// Takes over what the other one says. A category that both have keeps their common values; false when there are
	// none.
	bool Narrow(const CGrammarValue& other)
	{
		for (int category = 0; category < categoryCount; ++category) {
			const std::uint64_t mine = get(category), theirs = other.get(category);
			if ((mine & theirs) == 0 && mine != 0 && theirs != 0)
				return false;
			set(category, mine != 0 && theirs != 0 ? mine & theirs : mine | theirs);
		}
		return true;
	}
	// Takes over the categories that the other one has.
	void Replace(const CGrammarValue& other)
	{
		for (int category = 0; category < categoryCount; ++category) {
			if (other.HasCategory(category))
				set(category, other.get(category));
		}
	}
	// Does the value say all that the other one says, or more?
	bool IsWithin(const CGrammarValue& other) const
	{
		for (int category = 0; category < categoryCount; ++category) {
			const std::uint64_t mine = get(category), theirs = other.get(category);
			if (theirs != 0 && (mine == 0 || (mine & ~theirs) != 0))
				return false;
		}
		return true;
	}

	// Values that come from a lexicon are numbered from 0 to ILanguage::GetGrammarValueCount() - 1, so that callers can
	// keep what they work out for one in an array. -1 for values made by a caller.
	int GetIndex() const { return index; }
	void SetIndex(int newIndex) { index = newIndex; }

	bool operator==(const CGrammarValue& other) const { return words == other.words; }
	const std::array<std::uint64_t, 2>& Bits() const { return words; }

private:
	const CCategoryBits* categories = nullptr;
	int categoryCount = 0;
	int index = -1;
	std::array<std::uint64_t, 2> words = {};

	std::uint64_t get(int category) const { return words[categories[category].Word] & categories[category].Mask(); }
	void set(int category, std::uint64_t values)
	{
		std::uint64_t& word = words[categories[category].Word];
		word = (word & ~categories[category].Mask()) | values;
	}
	std::uint64_t bit(CCategoryValue value) const
	{
		return std::uint64_t{1} << (categories[value.Category].FirstBit + value.Value - 1);
	}
};

// What an analysis is asked for. Callers combine them as numbers.
enum TAnalysisFlags : std::uint32_t {
	AF_ExactSpelling = 0x1,      // only words written as the lexicon writes them; otherwise case and accents may differ
	AF_MarkMisspelled = 0x8,     // words whose case or accents are wrong are found and marked VF_Corrected
	AF_AnyCase = 0x40,           // capitals are no evidence, and never wrong
	AF_NoCompounds = 0x200,      // words of the lexicon and numbers only
	AF_CompoundParts = 0x400,    // also words that stand only as a part of a compound
	AF_CompoundsOnly = 0x800,    // compounds only, with every way to split them
	AF_RareForms = 0x2000,       // also forms that are marked VF_Secondary or VF_Rare
	AF_OptionalAccents = 0x4000, // accents that a language leaves out in ordinary texts may be missing, or added
	AF_Predicted = 0x40000       // analyses by the ending, for words that the lexicon lacks
};

// What is special about a variant of an analysis.
enum TVariantFlags : std::uint32_t {
	VF_Compound = 0x1,       // GetSplitVariants tells its parts
	VF_Capitalized = 0x2,    // this form begins with a capital letter in running text
	VF_Number = 0x80,        // written in digits or Roman numerals
	VF_Secondary = 0x100,    // another form is usual for these grammar values
	VF_Rare = 0x400,         // the word is seldom used with these grammar values
	VF_VariantStem = 0x1000, // a rare variant of the word's stem: see MapLemmaPositions
	VF_ChangedStem = 0x4000, // the stem differs from that of the lemma: see MapLemmaPositions
	VF_Corrected = 0x8000,   // case or accents were corrected (AF_MarkMisspelled)
	VF_Predicted = 0x40000   // the lexicon lacks the word
};

// How a word is written, or is to be written.
enum TWordCaseType {
	WCT_Native,                    // as the lexicon writes it
	WCT_Proper,                    // the first letter is a capital
	WCT_Upper,                     // all letters are capitals
	WCT_OccasionalProper,          // a capital where the language happens to ask for one
	WCT_ProperAndOccasionalProper, // both
	WCT_Lower                      // no capitals
};

// How the lexicon writes a lemma.
enum class TLemmaCapitals {
	None,         // "table"
	First,        // "London"
	All,          // "BBC"
	Inner,        // "iPhone"
	NoLetters,    // "25"
	FirstAndInner // "McDonald"
};

class IParadigm;
class IWordAnalysis;
using CParadigmPtr = CPtr<const IParadigm>;
using CWordAnalysisPtr = CPtr<const IWordAnalysis>;

// On which side of a compound its head stands: the part that gives it its grammar.
enum TCompoundHead : std::int32_t { CH_Any = 0, CH_First = 1, CH_Second = 2, CH_FirstOrSecond = 3 };

// One way to split a compound in two.
struct WordAnalysisVariant {
	CWordAnalysisPtr LeftPart;
	CWordAnalysisPtr RightPart;
	std::int16_t HasSeparator = 0; // exactly one character stands between the parts
	char16_t JoiningCharacter = 0; // that character
	TCompoundHead Head = CH_Any;   // the side of the head, when the language minds it
	std::int32_t Ordinal = 0;      // tells several ways to join the same parts apart
};

// A word form as one lemma explains it. Its variants are the grammar values that it may have then. The forms that a
// paradigm gives are such analyses too; they have one variant each.
class IWordAnalysis : public virtual IObject {
public:
	virtual TLemmaCapitals GetCapitalizationKind() const = 0;
	virtual int GetVariantCount() const = 0; // at least 1
	virtual std::uint32_t GetVariantFlags(int variant) const = 0;
	virtual const CGrammarValue& GetVariantGrammarValue(int variant) const = 0;
	virtual bool IsVariantCompositePartOnly(int variant) const = 0;
	// The value of category 0.
	virtual int GetPartOfSpeechIndex() const = 0;
	virtual std::u16string_view GetLemma() const = 0;
	// Every way to split a compound in two; AF_ExactSpelling leaves out those with a misspelt part.
	virtual void GetSplitVariants(std::uint32_t flags, CArray<WordAnalysisVariant>& splits) const = 0;
	// How many characters of the analysed text the word takes.
	virtual int GetLength() const = 0;
	// For each position in the lemma the position in the word, as far as they correspond; false when nowhere.
	virtual bool MapLemmaPositions(std::u16string_view word, CArray<std::int32_t>& positions) const = 0;
	// Does the word belong to a closed class (articles, prepositions, ...), so that its grammar is all there is to it?
	virtual bool IsGrammarSure() const = 0;
	virtual double GetVariantProbability(int variant) const = 0;
	// Equal for two analyses of unknown words that rest on the same way to inflect them.
	virtual std::u16string_view GetAnalysisKey() const = 0;
	// How frequent the lemma is: larger is better.
	virtual std::int32_t GetRank() const = 0;

	// The word itself, written as asked.
	virtual CUnicodeString GetText(TWordCaseType caseType) const = 0;
	// The lemma with all its forms; none for numbers.
	virtual CParadigmPtr GetParadigm() const = 0;

	std::uint32_t GetFlags() const { return GetVariantFlags(0); }
	bool IsCompound() const { return (GetFlags() & VF_Compound) != 0; }
	bool IsNumber() const { return (GetFlags() & VF_Number) != 0; }
};

// A lemma with its forms.
class IParadigm : public virtual IObject {
public:
	virtual std::u16string_view GetLemma() const = 0;
	// What holds of every form: part of speech, a noun's gender, ...
	virtual const CGrammarValue& GetLexicalGrammarValue() const = 0;
	// The forms whose values agree with the given ones, usual forms first.
	virtual void GetForms(const CGrammarValue& grammarValue, CArray<CWordAnalysisPtr>& forms) const = 0;
	virtual bool IsEqual(const IParadigm& other) const = 0;
};

struct CLanguageProperties {
	CUnicodeSet Alphabet;                   // characters that words consist of
	CUnicodeString JoiningCharacters;       // those of them that join parts: hyphens, apostrophes
	bool RankAnalysesByProbability = false; // better than by rank, in this language
	bool HasTrigramTest = false;            // see ILanguage::TestTrigrams
};

enum class TWordStatus : std::int32_t {
	Correct = 0,
	OtherCase = 1,    // the word is written with other capitals
	OtherAccents = 2, // with other accents
	Unknown = 3
};

// What fuzzy corrections may propose. Callers combine them as numbers.
enum TCorrectionFlags : std::uint32_t {
	CF_Names = 0x4,            // words with capital letters too
	CF_WholeWords = 0x200,     // no compounds
	CF_InflectedForms = 0x400, // not lemmas alone
	CF_RareForms = 0x2000,
	CF_LookAlikes = 0x4000 // letters that scanners confuse cost less
};

struct CSpellingCorrection {
	CUnicodeString Text;
	std::int32_t Cost; // about 240 for one wrong letter, divided by the length of the word
};

// What is commonly meant by a word: the text, and its grammar where only one is meant.
struct CSpellingSuggestion {
	CUnicodeString Text;
	std::optional<CGrammarValue> GrammarValue;
};

// All that is known about the words of one language.
class ILanguage : public virtual IObject {
public:
	virtual int GetLanguage() const = 0; // its identifier, 0x0409 for English
	virtual const CLanguageProperties& GetProperties() const = 0;

	// Categories and values, in the order of their indexes. The name of value 0 is empty.
	virtual std::span<const CUnicodeString> GetCategoryNames() const = 0;
	virtual std::span<const CUnicodeString> GetValueNames(int category) const = 0;
	virtual std::optional<CCategoryValue> FindValue(std::u16string_view name) const = 0;
	// Numbers that results and archives may keep: a value keeps its code as long as the lexicon keeps its order.
	virtual std::int32_t GetValueCode(CCategoryValue value) const = 0;
	virtual std::optional<CCategoryValue> DecodeValue(std::int32_t code) const = 0;
	// Does any word have both values, the first of category 0, the second of category 1?
	virtual bool CanOccurTogether(int partOfSpeech, int value) const = 0;

	virtual CGrammarValue CreateGrammarValue() const = 0;
	// One value for each category; 0 leaves it out.
	virtual CGrammarValue CreateGrammarValue(std::span<const std::int32_t> values) const = 0;
	// What agrees with forms of these values of categories 0 and 1; none when no word has them both. 0 allows any.
	virtual std::optional<CGrammarValue> CreateFormFilter(int partOfSpeech, int value) const = 0;
	virtual int GetGrammarValueCount() const = 0;
	virtual const CGrammarValue& GetGrammarValue(int index) const = 0;
	// The value in words, "Noun Common Singular"; open categories are left out.
	virtual CUnicodeString Describe(const CGrammarValue& grammarValue) const = 0;

	// The results replace what was in the array; the flags are those of TAnalysisFlags.
	virtual void AnalyseWord(std::u16string_view word, std::uint32_t flags,
	                         CArray<CWordAnalysisPtr>& analyses) const = 0;
	// What the ending of an unknown word lets one expect. Its lemma keeps at least the first characters of the word.
	virtual void PredictWordAnalyses(std::u16string_view word, std::uint32_t flags, CArray<CWordAnalysisPtr>& analyses,
	                                 int stemLength) const = 0;
	// Every way to read the text as two words that form a compound.
	virtual void SplitWord(std::u16string_view word, std::uint32_t flags,
	                       CArray<WordAnalysisVariant>& splits) const = 0;
	// For texts without spaces: analyses of the words that begin the text and end at the cuts, one cut after the other,
	// with their number for each cut. Such words begin with script characters.
	virtual void SegmentText(std::u16string_view text, std::uint32_t flags, std::span<const std::int32_t> cuts,
	                         CArray<CWordAnalysisPtr>& analyses, CArray<std::int32_t>& counts) const = 0;
	virtual const CUnicodeSet& GetScriptCharacters() const = 0;

	// Lemmas of this text that agree with the grammar value.
	virtual void GetParadigms(std::u16string_view lemma, const CGrammarValue& grammarValue, std::uint32_t flags,
	                          CArray<CParadigmPtr>& paradigms) const = 0;
	// How a lemma that the lexicon lacks may be inflected, the likeliest way first.
	virtual void PredictParadigms(std::u16string_view lemma, std::uint32_t flags,
	                              CArray<CParadigmPtr>& paradigms) const = 0;
	// The ways to join two forms into one word, with the heads that the last argument allows. The parts of the results
	// are the given objects.
	virtual void Compose(const CWordAnalysisPtr& first, const CWordAnalysisPtr& second, TCompoundHead heads,
	                     CArray<CWordAnalysisPtr>& compounds) const = 0;

	virtual TWordStatus CheckWord(std::u16string_view word, std::uint32_t flags) const = 0;
	// What a common mistake stands for: "recieved" for "received".
	virtual void GetSuggestions(std::u16string_view text, CArray<CSpellingSuggestion>& suggestions) const = 0;
	// Known words that are written alike, cheapest first; the flags are those of TCorrectionFlags.
	virtual void GetCorrections(std::u16string_view word, std::uint32_t flags, int maximumCount,
	                            CArray<CSpellingCorrection>& corrections) const = 0;
	// Could this be a word of the language, going by its sequences of three letters?
	virtual bool TestTrigrams(std::u16string_view word) const = 0;
};

// Created as "MorphologyEngine.5".
class IEngine : public virtual IObject {
public:
	// Where lexicons are looked for before those that come with the module.
	virtual void SetDataFolder(std::u16string_view folder) = 0;
	// Loads the language on its first use in the process.
	virtual CPtr<const ILanguage> GetLanguage(int language) = 0;
};

} // namespace Morphology
