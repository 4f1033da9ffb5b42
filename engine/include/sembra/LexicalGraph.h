#pragma once

#include "base/DynamicBitSet.h"
#include "modules/morphology/Morphology.h"
#include "sembra/LexicalWordType.h"
#include "sembra/TextCapitalization.h"

class CSemanticDictionary;
class CXmlLog;

// What a host sees of the lexical analysis: every way to cut a text into segments. Positions are those of the document.
// Qualities are logarithms: 1024 stand for one decimal order.
namespace SembraEngine {

using CWordCaseTypes = CEnumSet<Morphology::TWordCaseType>;

// A quality that holds of a choice of grammar values, named by their indexes.
struct CGrammarValueSetQuality {
	CDynamicBitSet GrammarValues;
	std::int32_t Quality = 0;

	bool operator==(const CGrammarValueSetQuality&) const = default;
};

// One reading of a stretch of the text: a word, a number, a punctuator, a blank, or a phrase that lies over such
// segments. Objects of the dictionary are identifiers (see GrammemesType), -1 stands for none. A segment has as many
// elements of each kind as the count says, often none; any other index is an internal error.
class ILexicalSegment {
public:
	ILexicalSegment() = default;
	ILexicalSegment(const ILexicalSegment&) = delete;
	ILexicalSegment& operator=(const ILexicalSegment&) = delete;
	virtual ~ILexicalSegment() = default;

	virtual TLexicalWordType GetType() const = 0;
	virtual int GetBegin() const = 0;
	virtual int GetEnd() const = 0;
	// Without the brackets around a phrase.
	virtual int GetInternalBegin() const = 0;
	virtual int GetInternalEnd() const = 0;
	int GetLength() const { return GetEnd() - GetBegin(); }
	int GetInternalLength() const { return GetInternalEnd() - GetInternalBegin(); }

	// Empty when it is what the document has there: see ILexicalGLD::GetSubText.
	virtual std::u16string_view GetText() const = 0;
	virtual std::u16string_view GetMorphoLemma() const = 0;

	virtual bool IsNormal() const = 0; // anything but what stands between words, or lies over them
	virtual bool IsPunctuator() const = 0;
	virtual bool IsSpecial() const = 0; // neither a word of the dictionary nor a separator
	virtual bool IsEmergency() const = 0;
	virtual bool IsSureGrammatical() const = 0;
	virtual bool IsBracketed() const = 0;
	virtual bool IsWithDictionary() const = 0;
	virtual bool IsLeftCompositePart() const = 0;
	virtual bool IsRightCompositePart() const = 0;
	virtual bool IsMainSentence() const = 0;
	virtual bool IsSpelledIncorrectly() const = 0;
	virtual std::int32_t GetSpellingCorrectionCost() const = 0;
	virtual std::int32_t GetContextProperNameQuality() const = 0;
	virtual bool IsCompositeFallback() const = 0;
	virtual bool IsWaitingForMorphology() const = 0;
	virtual bool IsRareForm() const = 0;
	virtual bool IsCompositePartOnly() const = 0;
	virtual bool IsCompositePartChecked() const = 0;
	virtual bool IsPseudolemmatized() const = 0; // the lemma is a guess

	virtual std::int32_t GetPartOfSpeech() const = 0;
	virtual CWordCaseTypes GetCaseTypes() const = 0;
	virtual CWordCaseTypes GetClassifyingCaseTypes() const = 0; // say what kind of word the lemma is
	virtual std::int32_t GetNGrammQuality() const = 0;

	virtual int GetGrammarValueSetCount() const = 0;
	virtual const CGrammarValueSetQuality& GetGrammarValueSet(int index) const = 0;

	virtual int GetLexemeCount() const = 0;
	virtual std::int32_t GetLexeme(int index) const = 0;
	virtual std::int32_t GetLexemeQuality(int index) const = 0;

	virtual int GetLexicalClassCount() const = 0;
	virtual std::int32_t GetLexicalClass(int index) const = 0;
	virtual std::int32_t GetLexicalClassQuality(int index) const = 0;

	// A grammar value is a list of grammemes.
	virtual int GetGrammarValueCount() const = 0;
	virtual std::span<const std::int32_t> GetGrammarValues(int index) const = 0;

	virtual int GetPunctuatorCount() const = 0;
	virtual std::int32_t GetPunctuator(int index) const = 0;

	virtual int GetBracketedConstructionCount() const = 0;
	virtual std::int32_t GetBracketedConstruction(int index) const = 0;
	virtual CTextCapitalizations GetBracketedConstructionsCapitalization() const = 0;

	// The lemmas that the morphology found, and for each grammar value the index of its lemma.
	virtual int GetMorphologyLemmaCount() const = 0;
	virtual std::u16string_view GetMorphologyLemma(int index) const = 0;
	virtual int GetMorphoLemmaIndexCount() const = 0;
	virtual std::int32_t GetMorphoLemmaIndex(int index) const = 0;

	// Do the two say the same of the same place?
	virtual bool Equals(const ILexicalSegment* other) const = 0;
	// The names of all parts of speech that the word may be.
	virtual std::u16string_view GetPartOfSpeechTag() const = 0;
};

// How segments name grammemes, and other objects of the dictionary.
enum class GrammemesType : std::int32_t {
	Unknown = -1,
	None = 0,
	SemanticTarvikId = 1,     // by identifiers that the dictionary keeps from one version to the next
	Morphology = 2,           // there is no dictionary: grammemes are codes of the morphology
	SemanticDictionaryId = 3, // by the numbers that they have in this very dictionary; such a graph can't be stored
};

// What tells the debug log the names of identifiers; both may be missing.
struct CLexicalGLDXmlContext {
	const CSemanticDictionary* Dictionary = nullptr;
	const Morphology::ILanguage* MorphologyLanguage = nullptr;
	bool DictionaryIds = false; // set by the graph
};

// The lexical graph of a stretch of text, from GetBegin to GetEnd. Every path of segments that follow one another is a
// way to read the text. It can be stored in an archive and read into an object that was created as
// "Sembra.Engine.LexicalGLD". Texts and segments that it gives out belong to it.
class ILexicalGLD : public virtual IObject {
public:
	// The quality says how likely a comma was forgotten there.
	struct CPossiblyOmittedComma {
		std::int32_t Position;
		std::int32_t Quality;

		auto operator<=>(const CPossiblyOmittedComma&) const = default;
	};
	// Counted from the begin of the graph.
	struct CInterval {
		std::int32_t Begin;
		std::int32_t End;

		bool operator==(const CInterval&) const = default;
	};

	virtual std::uint16_t GetLanguage() const = 0;
	virtual std::u16string_view GetText() const = 0;
	virtual int GetBegin() const = 0;
	virtual int GetEnd() const = 0;
	int GetLength() const { return GetEnd() - GetBegin(); }
	// Does a segment reach over the end?
	virtual bool IsTruncated() const = 0;
	// Words that the dictionary knows or, without one, that are written in letters of the language.
	virtual bool ContainsWords(int begin, int end) const = 0;
	// Graphs from very old archives have no text.
	std::u16string_view GetSubText(int begin, int end) const
	{
		const std::u16string_view text = GetText();
		return text.empty() ? text : text.substr(begin - GetBegin(), end - begin);
	}

	// The segments that begin at a position.
	virtual int GetSegmentCount(int position) const = 0;
	virtual const ILexicalSegment& GetSegment(int position, int index) const = 0;

	virtual void WriteSegmentToXml(const ILexicalSegment& segment, CXmlLog& log,
	                               const CLexicalGLDXmlContext& context) const = 0;
	virtual void WriteToXml(CXmlLog& log, const CLexicalGLDXmlContext& context) const = 0;

	// The text, as long as before, stands elsewhere now.
	virtual void MovePositions(int delta, std::u16string_view text) = 0;

	// The next position that no way to read the text avoids.
	virtual int FindConvergencePosition(int position) const = 0;
	// The next segment that is a sentence of its own, with all that is parallel to it.
	virtual bool FindNextMainSentence(int from, int& begin, int& end) const = 0;
	virtual int SkipSpaces(int position) const = 0;

	virtual bool HasPartOfSpeechTags() const = 0;
	// How grammemes are named if there are any.
	virtual GrammemesType GetGrammemesType() const = 0;
	virtual bool IsGrammarInfoAvailable() const = 0;
	virtual bool HasGrammemes() const = 0;
	virtual bool HasSemanticDictionary() const = 0;

	virtual int GetPossiblyOmittedCommaCount() const = 0;
	virtual CPossiblyOmittedComma GetPossiblyOmittedComma(int index) const = 0;

	// The first intervals are to be transliterated, the second ones stay untranslated.
	virtual int GetFirstIntervalCount() const = 0;
	virtual CInterval GetFirstInterval(int index) const = 0;
	virtual int GetSecondIntervalCount() const = 0;
	virtual CInterval GetSecondInterval(int index) const = 0;
};

// Joins the graphs of a text that was analysed piece by piece. Created as "Sembra.ILexicalGLDMerger".
class ILexicalGLDMerger : public virtual IObject {
public:
	// Graphs fit, in the order of the text, when they agree wherever they overlap.
	virtual bool CanMerge(const ILexicalGLD& first, const ILexicalGLD& second) const = 0;
	virtual bool CanMergeAll(std::span<const CPtr<ILexicalGLD>> graphs) const = 0;
	// The text, which begins at a position of its own, fills the gaps between the graphs. They are shared, not copied.
	virtual CPtr<ILexicalGLD> Merge(std::span<const CPtr<ILexicalGLD>> graphs, std::u16string_view text,
	                                int textBegin) const = 0;
};

} // namespace SembraEngine
