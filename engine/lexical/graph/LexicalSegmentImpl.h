/*
 * Holds the segments of a finished graph as values behind the public interface ILexicalSegment.
 * The base class answers the whole interface, with empty or neutral values for what it does not
 * keep; a derived class overrides single getters and the protected list getters for the data it
 * adds. Counting, access by index and the range check are written once in the base, on top of
 * those list getters. A segment is created with its type, filled once and then read, and only
 * MovePositions shifts it later. The archive context goes from segment to segment, so that they
 * share a version and a table of strings.
 */
#pragma once

#include "lexical/graph/LexicalSegment.h"

class CLexicalStructure;

using SembraEngine::CLexicalGLDXmlContext;
using SembraEngine::ILexicalGLD;
using SembraEngine::ILexicalSegment;
using SembraEngine::TLexicalWordType;

// What the public segments of a graph are made from.
struct CLexicalGLDBuildParams {
	// Gives the text of the document, with which the text of each segment is compared. It is held
	// by reference, so the structure has to outlive these parameters.
	const CLexicalStructure& Structure;
	// May be null. Parts of speech and grammar values then come from MorphologyLanguage, and
	// phrases and semantic words cannot be built.
	const CSemanticDictionary* Dictionary = nullptr;
	// When it is off, words get no grammar values and no qualities for them; their part of speech
	// is exported all the same.
	bool ExportGrammemes = false;
	bool UseDictionaryIds = false; // name dictionary objects by their numbers, not by identifiers that outlive them
	const Morphology::ILanguage* MorphologyLanguage = nullptr; // describes grammemes where there is no dictionary
};

// Texts that occur again and again in one archive. A number says which one follows: an even one is twice the number of
// a known text; an odd one says that the next new text comes.
class CArchiveStringTable {
public:
	// A known text with number 3 is announced by 6. New texts are known by their order, so whoever
	// loads must ask for the texts in the order in which they were stored.
	void Write(CArchive& archive, std::u16string_view text);
	CUnicodeString Read(CArchive& archive);

private:
	CStringMap<std::int32_t> numbers; // storing
	CArray<CUnicodeString> texts;     // loading
};

// One context serves a whole graph. Segments get it by a reference that is not const, because the
// table of strings grows as they are stored or loaded.
struct CLexicalGLDArchiveContext {
	static constexpr int CurrentVersion = 20;

	const ILexicalGLD& Graph; // its range is known before its segments
	// Begins as the current version; it is not const, so it can be that of an older archive.
	int Version = CurrentVersion;
	CArchiveStringTable Strings;
};

// How archives before version 6 keep a segment of any class. Only read.
struct COldLayoutSegmentRecord {
	std::int32_t Type = SembraEngine::LWT_Count;
	// Positions of -1 mean not yet read, as in a new segment.
	std::int32_t Begin = -1;
	std::int32_t End = -1;
	CUnicodeString Text;
	CUnicodeString Lemma;
	// Goes into a segment unchanged, so its bits are those of TFlags.
	std::uint32_t Flags = 0;
	std::int32_t PartOfSpeech = -1;
	// Lexemes or punctuators.
	CThinArray<std::int32_t> Ids;
	// For words there is one for each of Ids; CSemanticLexicalSegmentImpl refuses a record in
	// which the two lengths differ.
	CArray<double> Probabilities;
	CArray<std::int32_t> ClassIds;
	// One for each of ClassIds, under the same rule.
	CArray<std::int32_t> ClassQualities;

	// The context is const here, so a record cannot use its table of strings, whose methods change
	// the table.
	void Serialize(CArchive& archive, const CLexicalGLDArchiveContext& context);
};

// Archives once kept the weights of lexemes as probabilities.
std::int32_t ProbabilityToQuality(double probability);

// What a host sees of a lexical segment: a copy that depends on nothing else. Blanks are of this class, and everything
// but words when the graph has no dictionary; the classes below add what other segments have. CLexicalGLDImpl chooses.
//
// A graph makes a segment for a type and fills it in one of three ways: from a segment of the analysis, from an
// archive, or from a record of an old archive.
class CBasicLexicalSegmentImpl : public ILexicalSegment, public CManaged {
public:
	// The type cannot change afterwards, so whoever creates a segment has to know it, and the
	// class that suits it, before the content is there.
	explicit CBasicLexicalSegmentImpl(TLexicalWordType type) : type(type) {}

	// An override must call the one of its base class before it asks for any flag, since all flags
	// are set there.
	virtual void InitFromLexicalSegment(const CLexicalSegment& segment, const CLexicalGLDBuildParams& params);
	virtual void Serialize(CArchive& archive, CLexicalGLDArchiveContext& context);
	// An override passes on the answer of its base class. Of those here only the one for semantic
	// words finds a reason to refuse.
	virtual bool CopyFrom(const COldLayoutSegmentRecord& record); // false when the record contradicts itself
	virtual void WriteToXml(const ILexicalGLD& graph, CXmlLog& log, const CLexicalGLDXmlContext& context) const;
	// A class that keeps further positions must override this and move them too. The distance may
	// be negative.
	virtual void MovePositions(int delta);

	TLexicalWordType GetType() const final { return type; }
	int GetBegin() const final { return begin; }
	int GetEnd() const final { return end; }
	// Here the internal range is the whole range; only phrases have another.
	int GetInternalBegin() const override { return begin; }
	int GetInternalEnd() const override { return end; }
	// A view of the stored text. It is empty for a segment made from the analysis whose text is
	// that of the document, and the document has to be asked then.
	std::u16string_view GetText() const final { return {text.begin(), text.end()}; }
	std::u16string_view GetMorphoLemma() const override { return {}; }

	// This and the next two follow from the type and hold from the start; the questions after them
	// read flags, which are all unset until the segment is filled.
	bool IsNormal() const final { return NormalSegmentTypes.Contains(type); }
	bool IsPunctuator() const final { return PunctuatorSegmentTypes.Contains(type); }
	bool IsBracketed() const final { return type == SembraEngine::LWT_BracketedOrUnknown; }
	bool IsSpecial() const final { return hasFlag(F_Special); }
	bool IsEmergency() const final { return hasFlag(F_Emergency); }
	bool IsSureGrammatical() const final { return hasFlag(F_SureGrammatical); }
	bool IsWithDictionary() const final { return hasFlag(F_WithDictionary); }
	bool IsLeftCompositePart() const final { return hasFlag(F_LeftCompositePart); }
	bool IsRightCompositePart() const final { return hasFlag(F_RightCompositePart); }
	bool IsMainSentence() const final { return hasFlag(F_MainSentence); }
	bool IsSpelledIncorrectly() const final { return hasFlag(F_SpelledIncorrectly); }
	bool IsCompositeFallback() const final { return hasFlag(F_CompositeFallback); }
	bool IsWaitingForMorphology() const final { return hasFlag(F_WaitingForMorphology); }
	bool IsRareForm() const final { return hasFlag(F_RareForm); }
	bool IsCompositePartOnly() const final { return hasFlag(F_CompositePartOnly); }
	bool IsCompositePartChecked() const final { return hasFlag(F_CompositePartChecked); }
	bool IsPseudolemmatized() const final { return hasFlag(F_Pseudolemmatized); }

	// Also the answer of a class that keeps no cost, so 0 does not tell whether there could be
	// one.
	std::int32_t GetSpellingCorrectionCost() const override { return 0; }
	std::int32_t GetContextProperNameQuality() const override { return 0; }
	// Means that there is none; a word for which no part of speech was found answers the same.
	std::int32_t GetPartOfSpeech() const override { return -1; }
	std::u16string_view GetPartOfSpeechTag() const override { return {}; }
	CWordCaseTypes GetCaseTypes() const final { return caseTypes; }
	CWordCaseTypes GetClassifyingCaseTypes() const final { return classifyingCaseTypes; }
	CTextCapitalizations GetBracketedConstructionsCapitalization() const override { return {}; }
	std::int32_t GetNGrammQuality() const override { return 0; }

	// The count and the elements come from the same list getter, here and in the pairs below. They
	// cannot disagree, and a derived class overrides only the list.
	int GetGrammarValueSetCount() const final { return countOf(getGrammarValueSets()); }
	const SembraEngine::CGrammarValueSetQuality& GetGrammarValueSet(int index) const final
	{
		return at(getGrammarValueSets(), index);
	}
	int GetLexemeCount() const final { return countOf(getLexemes()); }
	std::int32_t GetLexeme(int index) const final { return at(getLexemes(), index).Id; }
	std::int32_t GetLexemeQuality(int index) const final { return at(getLexemes(), index).Quality; }
	int GetLexicalClassCount() const final { return countOf(getLexicalClasses()); }
	std::int32_t GetLexicalClass(int index) const final { return at(getLexicalClasses(), index).Id; }
	std::int32_t GetLexicalClassQuality(int index) const final { return at(getLexicalClasses(), index).Quality; }
	// Grammar values are pieces of one long list and no list of elements by themselves, so both
	// methods are virtual instead of going through a list getter.
	int GetGrammarValueCount() const override { return 0; }
	std::span<const std::int32_t> GetGrammarValues(int) const override
	{
		// The count is 0, so no index is valid, and a call is an error of the caller.
		GenerateInternalError("the segment has no grammar values");
	}
	int GetPunctuatorCount() const final { return countOf(getPunctuators()); }
	std::int32_t GetPunctuator(int index) const final { return at(getPunctuators(), index); }
	int GetBracketedConstructionCount() const final { return countOf(getBracketedConstructions()); }
	std::int32_t GetBracketedConstruction(int index) const final { return at(getBracketedConstructions(), index); }
	int GetMorphologyLemmaCount() const final { return countOf(getMorphologyLemmas()); }
	std::u16string_view GetMorphologyLemma(int index) const final { return at(getMorphologyLemmas(), index); }
	int GetMorphoLemmaIndexCount() const final { return countOf(getMorphoLemmaIndices()); }
	std::int32_t GetMorphoLemmaIndex(int index) const final { return at(getMorphoLemmaIndices(), index); }

	// Each derived class repeats this line, for the template takes the class from the static type
	// of the object. Without it, the data that the class adds would not be compared.
	bool Equals(const ILexicalSegment* other) const override { return areEqual(*this, other); }
	bool operator==(const CBasicLexicalSegmentImpl& other) const;

protected:
	struct CIdWithQuality {
		std::int32_t Id = -1;
		// Stays 0 where a class has identifiers only, as phrases do.
		std::int32_t Quality = 0;

		// The defaulted comparisons of the segments compare lists of these and need it.
		bool operator==(const CIdWithQuality&) const = default;
	};
	using CIdsWithQualities = std::span<const CIdWithQuality>;
	using CNumbers = std::span<const std::int32_t>;

	// The lists that a class has.
	virtual std::span<const SembraEngine::CGrammarValueSetQuality> getGrammarValueSets() const { return {}; }
	// An empty list is the default for what a class does not keep: its count is 0, and every index
	// is refused. An override returns a view of a member, which stays valid while that member is
	// not changed.
	virtual CIdsWithQualities getLexemes() const { return {}; }
	virtual CIdsWithQualities getLexicalClasses() const { return {}; }
	virtual CNumbers getPunctuators() const { return {}; }
	virtual CNumbers getBracketedConstructions() const { return {}; }
	virtual std::span<const CUnicodeString> getMorphologyLemmas() const { return {}; }
	virtual CNumbers getMorphoLemmaIndices() const { return {}; }

	template <class T>
	static int countOf(std::span<const T> elements)
	{
		// The interface counts in int, while a span counts in an unsigned type.
		return static_cast<int>(elements.size());
	}
	// The element type is deduced from a span only, so an array has to be converted first, as
	// GetGrammarValues does with CNumbers.
	template <class T>
	static const T& at(std::span<const T> elements, int index)
	{
		// With three elements 0 to 2 pass. The test for a negative index comes first, and an empty
		// list refuses everything.
		Verify(index >= 0 && index < countOf(elements), "the segment has no such element");
		return elements[index];
	}

	void serializeFlags(CArchive& archive);

	// A null pointer, or an object that is no T, makes the cast give null, and the answer is
	// false. Otherwise the comparison of T itself decides, which includes that of its base
	// classes.
	template <class T>
	static bool areEqual(const T& segment, const ILexicalSegment* other)
	{
		const T* const same = dynamic_cast<const T*>(other);
		return same != nullptr && segment == *same;
	}

private:
	// The bits of archives.
	enum TFlags : std::uint32_t {
		// Each flag is one bit. Archives hold these values, so a bit has to keep its meaning, and
		// a new flag needs one that is not yet taken.
		F_Special = 0x1,
		F_SureGrammatical = 0x2,
		// Tells about the segment and not only about the graph: a blank or a phrase does not have
		// it even when there is a dictionary.
		F_WithDictionary = 0x4,
		F_LeftCompositePart = 0x8,
		F_RightCompositePart = 0x10,
		F_MainSentence = 0x20,
		F_SpelledIncorrectly = 0x40,
		F_CompositeFallback = 0x80,
		F_WaitingForMorphology = 0x100,
		F_RareForm = 0x200,
		F_CompositePartOnly = 0x400,
		F_CompositePartChecked = 0x800,
		F_Pseudolemmatized = 0x1000,
		// Made from the kind of the analysed segment, which is not kept itself; F_Special
		// likewise.
		F_Emergency = 0x2000,
	};

	const TLexicalWordType type;
	// Both positions are -1 until the segment is filled.
	int begin = -1;
	int end = -1;
	CThinArray<char16_t> text; // only when the document has another
	std::uint32_t flags = 0;
	// Not in the records of old archives, so a segment made from one has the initial value in
	// both.
	CWordCaseTypes caseTypes;
	CWordCaseTypes classifyingCaseTypes;

	bool hasFlag(TFlags flag) const { return (flags & flag) != 0; }
	static std::uint32_t flagsOf(const CLexicalSegment& segment, const CLexicalGLDBuildParams& params);
};

// A mark in the text, which may stand for several punctuators of the dictionary at once. The type
// has to be LWT_Punctuator.
class CPunctuatorLexicalSegmentImpl : public CBasicLexicalSegmentImpl {
public:
	using CBasicLexicalSegmentImpl::CBasicLexicalSegmentImpl;

	void InitFromLexicalSegment(const CLexicalSegment& segment, const CLexicalGLDBuildParams& params) override;
	void Serialize(CArchive& archive, CLexicalGLDArchiveContext& context) override;
	bool CopyFrom(const COldLayoutSegmentRecord& record) override;
	void WriteToXml(const ILexicalGLD& graph, CXmlLog& log, const CLexicalGLDXmlContext& context) const override;

	std::int32_t GetNGrammQuality() const override { return nGrammQuality; }
	bool Equals(const ILexicalSegment* other) const override { return areEqual(*this, other); }
	// Being defaulted, it compares the base part and every member, so a new member takes part
	// without further work.
	bool operator==(const CPunctuatorLexicalSegmentImpl&) const = default;

protected:
	CNumbers getPunctuators() const override { return punctuators; }

private:
	// In ascending order of their dictionary numbers when they come from the analysis; the
	// identifiers themselves need not ascend.
	CThinArray<std::int32_t> punctuators;
	std::int32_t nGrammQuality = 0;
};

// A phrase that lies over other segments.
class CBracketedConstructionsLexicalSegmentImpl : public CBasicLexicalSegmentImpl {
public:
	using CBasicLexicalSegmentImpl::CBasicLexicalSegmentImpl;

	void InitFromLexicalSegment(const CLexicalSegment& segment, const CLexicalGLDBuildParams& params) override;
	void Serialize(CArchive& archive, CLexicalGLDArchiveContext& context) override;
	// Gives the phrase its range, text and flags; lexemes and phrase identifiers stay empty.
	bool CopyFrom(const COldLayoutSegmentRecord& record) override;
	void WriteToXml(const ILexicalGLD& graph, CXmlLog& log, const CLexicalGLDXmlContext& context) const override;
	void MovePositions(int delta) override;

	int GetInternalBegin() const override { return internalBegin; }
	int GetInternalEnd() const override { return internalEnd; }
	std::int32_t GetSpellingCorrectionCost() const override { return spellingCorrectionCost; }
	CTextCapitalizations GetBracketedConstructionsCapitalization() const override { return capitalizations; }
	bool Equals(const ILexicalSegment* other) const override { return areEqual(*this, other); }
	bool operator==(const CBracketedConstructionsLexicalSegmentImpl&) const = default;

protected:
	CIdsWithQualities getLexemes() const override { return lexemes; }
	CNumbers getBracketedConstructions() const override { return bracketedConstructions; }

private:
	// A phrase from 10 to 20 that wraps one blank at each side has 11 and 19 here.
	int internalBegin = 0;
	int internalEnd = 0;
	std::int32_t spellingCorrectionCost = 0;
	// Kept as pairs all the same, so that getLexemes can return the type that words need.
	CThinArray<CIdWithQuality> lexemes; // without qualities
	CThinArray<std::int32_t> bracketedConstructions;
	CTextCapitalizations capitalizations;
};

// Adds to the base what can be said of a word with a dictionary or without: a lemma, its parts of
// speech and the cost of a spelling correction.
class CBasicWordSegmentImpl : public CBasicLexicalSegmentImpl {
public:
	using CBasicLexicalSegmentImpl::CBasicLexicalSegmentImpl;

	void InitFromLexicalSegment(const CLexicalSegment& segment, const CLexicalGLDBuildParams& params) override;
	void Serialize(CArchive& archive, CLexicalGLDArchiveContext& context) override;
	bool CopyFrom(const COldLayoutSegmentRecord& record) override;
	void WriteToXml(const ILexicalGLD& graph, CXmlLog& log, const CLexicalGLDXmlContext& context) const override;

	std::u16string_view GetMorphoLemma() const override { return morphoLemma; }
	std::int32_t GetPartOfSpeech() const override { return partOfSpeech; }
	std::u16string_view GetPartOfSpeechTag() const override { return partOfSpeechTag; }
	std::int32_t GetSpellingCorrectionCost() const override { return spellingCorrectionCost; }
	bool Equals(const ILexicalSegment* other) const override { return areEqual(*this, other); }
	bool operator==(const CBasicWordSegmentImpl&) const = default;

private:
	// Despite the name, it holds the lemma of the dictionary unless the word is special.
	CUnicodeString morphoLemma;
	// Only the part of speech that was found first, in the order of the lexemes or grammar values.
	std::int32_t partOfSpeech = -1;
	// The names of all parts of speech, sorted and joined by commas, so the first name need not
	// belong to partOfSpeech.
	CUnicodeString partOfSpeechTag;
	std::int32_t spellingCorrectionCost = 0;
};

// Adds the grammar values of a word, from the dictionary or, without one, from the morphology.
// Each value is a piece of one flat list, which spares a separate array for each.
class CMorphologicalSegmentImpl : public CBasicWordSegmentImpl {
public:
	using CBasicWordSegmentImpl::CBasicWordSegmentImpl;

	void InitFromLexicalSegment(const CLexicalSegment& segment, const CLexicalGLDBuildParams& params) override;
	void Serialize(CArchive& archive, CLexicalGLDArchiveContext& context) override;
	void WriteToXml(const ILexicalGLD& graph, CXmlLog& log, const CLexicalGLDXmlContext& context) const override;

	// Counts the starts and not the grammemes, so a value without grammemes counts too.
	int GetGrammarValueCount() const override { return static_cast<int>(grammarValueStarts.size()); }
	std::span<const std::int32_t> GetGrammarValues(int index) const override;
	bool Equals(const ILexicalSegment* other) const override { return areEqual(*this, other); }
	bool operator==(const CMorphologicalSegmentImpl&) const = default;

protected:
	void serializeGrammarValues(CArchive& archive);
	// Stands for a grammar value in the log.
	const void* grammarValueObject(int index) const { return &grammarValueStarts[index]; }

private:
	// One grammar value after another, and where each begins.
	CThinArray<std::int32_t> grammemes;
	// Never descending; two equal neighbours mean that the first of the two values is empty.
	CThinArray<std::int32_t> grammarValueStarts;

	// To be called before the grammemes of a value are added: it notes how many there are so far,
	// and what is added up to the next call belongs to the new value.
	void beginGrammarValue() { grammarValueStarts.push_back(static_cast<std::int32_t>(grammemes.size())); }
	// At most one of these two runs for a segment, so the list never mixes dictionary grammemes
	// with codes of the morphology.
	void addDictionaryGrammarValues(const CLexicalSegment& segment, const CLexicalGLDBuildParams& params);
	void addMorphologyGrammarValues(const CLexicalSegment& segment, const Morphology::ILanguage& language);
};

// A word of a graph with a dictionary: what it may mean, and how likely that is.
class CSemanticLexicalSegmentImpl : public CMorphologicalSegmentImpl {
public:
	using CMorphologicalSegmentImpl::CMorphologicalSegmentImpl;

	// The segment must have been evaluated, with a quality for each lexeme, and the graph must
	// have a dictionary.
	void InitFromLexicalSegment(const CLexicalSegment& segment, const CLexicalGLDBuildParams& params) override;
	void Serialize(CArchive& archive, CLexicalGLDArchiveContext& context) override;
	bool CopyFrom(const COldLayoutSegmentRecord& record) override;
	void WriteToXml(const ILexicalGLD& graph, CXmlLog& log, const CLexicalGLDXmlContext& context) const override;

	std::int32_t GetContextProperNameQuality() const override { return contextProperNameQuality; }
	std::int32_t GetNGrammQuality() const override { return nGrammQuality; }
	CTextCapitalizations GetBracketedConstructionsCapitalization() const override { return capitalizations; }
	bool Equals(const ILexicalSegment* other) const override { return areEqual(*this, other); }
	bool operator==(const CSemanticLexicalSegmentImpl&) const = default;

protected:
	std::span<const SembraEngine::CGrammarValueSetQuality> getGrammarValueSets() const override
	{
		return grammarValueNGrammQualities;
	}
	CIdsWithQualities getLexemes() const override { return lexemes; }
	CIdsWithQualities getLexicalClasses() const override { return lexicalClasses; }
	std::span<const CUnicodeString> getMorphologyLemmas() const override { return morphologyLemmas; }
	CNumbers getMorphoLemmaIndices() const override { return morphoLemmaIndices; }

private:
	std::int32_t contextProperNameQuality = 0;
	std::int32_t nGrammQuality = 0;
	// Empty when grammemes are not exported or when the segment comes from a record.
	CThinArray<SembraEngine::CGrammarValueSetQuality> grammarValueNGrammQualities;
	// In the order of the analysed segment, each with its own quality; for a record the quality is
	// computed from a probability.
	CThinArray<CIdWithQuality> lexemes;
	CThinArray<CIdWithQuality> lexicalClasses;
	// Each lemma stands here once for the grammar values that point to it through
	// morphoLemmaIndices.
	CThinArray<CUnicodeString> morphologyLemmas;
	CThinArray<std::int32_t> morphoLemmaIndices; // for each grammar value
	CTextCapitalizations capitalizations;

	void writeLemmaIndices(CXmlLog& log) const;
};
