#pragma once

#include "dictionary/file/ObjectNumbers.h"
#include "results/sentence/CompactIdSet.h"
#include "sembra/SemanticSentence.h"

class CDictionaryIdSerializer;
class CGrammarCategoryTable;
class CGrammarValueSet;
class CSemanticDictionary;
class CSemanticSentenceImpl;
class CSemanticValue;

// Made by its sentence and filled by whoever exports a result.
class CSemanticCoreImpl final : public SembraEngine::ISemanticCore, public CAllocatedOn<CSemanticSentenceAllocator> {
public:
	std::int32_t GenericId = -1;
	int Begin = -1;
	int End = -1;
	int LogBegin = -1;
	int LogEnd = -1;
	int BeginInSourceText = -1;
	int EndInSourceText = -1;

	std::uint16_t SyntParadigm = UndefinedSyntParadigm;
	CCompactIdSet SyntForms;
	CCompactGrammemeSet Grammemes;
	CCompactGrammemeSet NonDefaultSemantemes;
	CCompactIdSet Lexemes;
	CCompactIdSet LexicalVariants;
	CCompactIdSet SemanticVariants;
	CCompactIdSet OriginalLexicalVariants;

	CSentenceText MorphoLemma;
	CSentenceText Text; // where it isn't what the sentence has there
	SembraEngine::TLexicalWordType LexicalSegmentType = SembraEngine::LWT_Count;
	SembraEngine::TTextCapitalization BracketCapitalization = SembraEngine::TC_Normal;

	bool AreSemanticVariantsDerived = false; // from the lexical ones
	bool IsSubstituted = false;              // a proform for a word that stands elsewhere
	bool IsRare = false;
	bool IsUnknownWordForTransliteration = false;
	bool UsesMorphologyInTransliteration = false;
	bool IsTextCorrected = false;

	explicit CSemanticCoreImpl(CSemanticSentenceImpl& sentence) : sentence(sentence) {}
	// Everything but the rare form and the capitalization. The other core belongs to the same sentence.
	void CopyFrom(const CSemanticCoreImpl& other);

	struct CMainProperties {
		std::uint16_t SyntParadigm = UndefinedSyntParadigm;
		int Begin = -1;
		int End = -1;
		int LogBegin = -1;
		int LogEnd = -1;
		bool IsBracketed = false;
		bool IsSubstitutedProform = false;
		bool IsRareForm = false;
		SembraEngine::TLexicalWordType LexicalSegmentType = SembraEngine::LWT_Count;
	};
	void SetMainProperties(const CMainProperties& properties);
	// Only for a bracketed core.
	void SetBracketedConstructions(const CDynamicBitSet& constructions);
	// Numbers that say "none" are left out.
	void SetLexemesAndClasses(const CSemanticDictionary& dictionary, std::span<const std::int32_t> lexemes,
	                          std::span<const std::int32_t> classes);
	void UpdateSemanticVariants(const CSemanticDictionary& dictionary);

	// Keeps the values of those categories in which they aren't the default.
	void SetGrammemes(const CGrammarValueSet& set);
	// Keeps those that are defined. The value may be null.
	void SetSemantemes(const CSemanticValue& value);
	// The table of the core's paradigm, or that of all categories, stands for a missing one.
	CGrammarValueSet GetGrammarValueSet(const CSemanticDictionary& dictionary,
	                                    const CGrammarCategoryTable* table = nullptr) const;

	// Leave what is in a list, and what goes with it. They answer whether the core has less now.
	bool RestrictClasses(std::span<const std::int32_t> classes, const CSemanticDictionary& dictionary);
	bool RestrictLexemes(std::span<const std::int32_t> lexemes, const CSemanticDictionary& dictionary);

	// Whether two cores say the same of the same place.
	bool IsEqual(const CSemanticCoreImpl& other) const;
	std::uint32_t GetHashKey() const;

	// Loading needs a new core. Its forms arrive with the table that stands behind all cores.
	void Serialize(CArchive& archive, CDictionaryIdSerializer& context);

	// What debug output calls the core.
	CUnicodeString GetCaption(const CSemanticDictionary& dictionary) const;
	CUnicodeString GetCaptionClassName(const CSemanticDictionary& dictionary) const;

	bool IsBracketed() const override { return isBracketed; }
	bool IsSubstitutedProform() const override { return IsSubstituted; }
	int GetBeginPosition() const override { return Begin; }
	int GetEndPosition() const override { return End; }
	int GetLogBegin() const override { return LogBegin; }
	int GetLogEnd() const override { return LogEnd; }
	int GetBeginInSourceText() const override { return BeginInSourceText; }
	int GetEndInSourceText() const override { return EndInSourceText; }
	std::uint16_t GetSyntParadigm() const override { return SyntParadigm; }
	std::span<const std::uint16_t> GetGrammemes() const override { return Grammemes; }
	std::span<const std::uint16_t> GetNonDefaultSemantemes() const override { return NonDefaultSemantemes; }
	std::span<const std::int32_t> GetLexemes() const override { return Lexemes; }
	std::span<const std::int32_t> GetLexicalVariants() const override { return LexicalVariants; }
	std::span<const std::int32_t> GetSemanticVariants() const override { return SemanticVariants; }
	std::span<const std::int32_t> GetOriginalLexicalVariants() const override { return OriginalLexicalVariants; }
	std::span<const std::int32_t> GetBracketedConstructions() const override { return bracketedConstructions; }
	SembraEngine::TLexicalWordType GetLexicalSegmentType() const override { return LexicalSegmentType; }
	std::int32_t GetGenericId() const override { return GenericId; }
	std::u16string_view GetMorphoLemma() const override { return MorphoLemma; }
	std::u16string_view GetText() const override;
	bool HasCorrectedText() const override { return IsTextCorrected; }
	std::u16string_view GetCorrectedText() const override
	{
		return IsTextCorrected ? std::u16string_view(Text) : std::u16string_view();
	}
	bool IsRareForm() const override { return IsRare; }
	SembraEngine::TTextCapitalization GetBracketCapitalization() const override { return BracketCapitalization; }
	SembraEngine::ISemanticSentence& GetSentence() const override;
	CSemanticSentenceImpl& GetOwnSentence() const { return sentence; }

private:
	CSemanticSentenceImpl& sentence;
	bool isBracketed = false;
	CCompactIdSet bracketedConstructions;
};
