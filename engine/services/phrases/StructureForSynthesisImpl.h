#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"
#include "sembra/StructureForSynthesis.h"
#include "services/phrases/NumberedObjects.h"

class CConstituentForSynthesisImpl;
class CSemanticCoreImpl;
class CSemanticDictionary;
class CStructureForSynthesisImpl;
class CXmlLog;

struct CConstituentForSynthesisLinkImpl final : SembraEngine::IConstituentForSynthesisLink {
	CConstituentForSynthesisImpl* Parent;
	CConstituentForSynthesisImpl* Child;
	std::uint16_t SurfaceSlot;
	std::uint16_t SemanticSlot;
	// The child and the next one are conjuncts, by a rule if one is known.
	bool HasConjunctionWithNext = false;
	TObjectId ConjunctionRule = NoObjectId;

	CConstituentForSynthesisLinkImpl(CConstituentForSynthesisImpl& parent, CConstituentForSynthesisImpl& child,
	                                 std::uint16_t surfaceSlot, std::uint16_t semanticSlot)
		: Parent(&parent), Child(&child), SurfaceSlot(surfaceSlot), SemanticSlot(semanticSlot)
	{
	}

	SembraEngine::IConstituentForSynthesis& GetParent() const override;
	SembraEngine::IConstituentForSynthesis& GetChild() const override;
	std::uint16_t GetSurfaceSlot() const override { return SurfaceSlot; }
	std::uint16_t GetSemanticSlot() const override { return SemanticSlot; }
};

class CConstituentForSynthesisImpl final : public SembraEngine::IConstituentForSynthesis {
public:
	// What it is in the source text.
	int BeginPosition = -1;
	int EndPosition = -1;
	bool IsBracketed = false;
	SembraEngine::TLexicalWordType SegmentType = SembraEngine::LWT_Normal;
	bool ShouldTransliterate = false;
	SembraEngine::TTextCapitalization SentenceCapitalization = SembraEngine::TC_Normal; // inside its brackets
	CUnicodeString SourceText;
	CUnicodeString SegmentSourceText;
	CUnicodeString MorphoLemma;
	bool TransliterateWithMorphology = false;
	CUnicodeString LeftPunctuator;
	CUnicodeString RightPunctuator;
	// Of a bracketed one: what stands on both sides of the text inside.
	CUnicodeString LeadingPartText;
	CUnicodeString TrailingPartText;

	// A host may give any numbers, also such as the dictionary doesn't have.
	std::int32_t Class = UndefinedClass;
	std::int32_t Lexeme = UndefinedLexeme;
	std::uint16_t SyntParadigm = UndefinedSyntParadigm;
	CArray<TGrammeme> Grammemes;
	CArray<TObjectId> CollocationObjects; // items
	bool IsHidden = false;

	CArray<std::unique_ptr<CConstituentForSynthesisLinkImpl>> ChildLinks;

	explicit CConstituentForSynthesisImpl(CStructureForSynthesisImpl& structure) : structure(structure) {}

	CStructureForSynthesisImpl& GetStructure() const { return structure; }
	CConstituentForSynthesisLinkImpl& AddChildLink(CConstituentForSynthesisImpl& child, std::uint16_t surfaceSlot,
	                                               std::uint16_t semanticSlot);

	// Its grammemes as a set. What a sentence says may go beyond the table, and what it doesn't say is the default.
	// What a host says must fit, else the set is null, and what it doesn't say is open.
	enum class TGrammemes { OfSentence, OfHost };
	CGrammarValueSet CreateGrammarValueSet(const CGrammarCategoryTable& table, TGrammemes source) const;

	CUnicodeString GetDebugName(const CSemanticDictionary& dictionary) const;
	// With all below it.
	void WriteToXml(CXmlLog& log, const CSemanticDictionary& dictionary) const;

	void SetLexicalData(std::int32_t semanticClass, std::int32_t lexeme, std::uint16_t syntParadigm,
	                    std::span<const std::uint16_t> grammemes) override;
	void SetSourceText(const SembraEngine::CSourceTextForSynthesis& source) override;
	void SetVisible(bool isVisible) override { IsHidden = !isVisible; }
	void SetCollocationObjects(std::span<const std::int32_t> items) override
	{
		CollocationObjects.assign(items.begin(), items.end());
	}
	void AddChild(SembraEngine::IConstituentForSynthesis& child, std::uint16_t surfaceSlot,
	              std::uint16_t semanticSlot) override;
	int GetChildLinkCount() const override { return static_cast<int>(ChildLinks.size()); }
	SembraEngine::IConstituentForSynthesisLink& GetChildLink(int index) const override { return linkAt(index); }
	void SetConjunctionWithNext(int index, std::int32_t conjunctionRule) override;

private:
	CStructureForSynthesisImpl& structure;
	bool hasParent = false;

	CConstituentForSynthesisLinkImpl& linkAt(int index) const
	{
		Verify(index >= 0 && index < GetChildLinkCount(), "a constituent has no such child");
		return *ChildLinks[index];
	}
	bool isAbove(const CConstituentForSynthesisImpl& other) const;
};

struct CStructureForSynthesisLink {
	SembraEngine::TNonTreeLinkType Type;
	CConstituentForSynthesisImpl* Controller;
	CConstituentForSynthesisImpl* Proform;
	std::int32_t RuleTarvikId;
	bool IsClassReplicating;
	bool IsImproperLink;
};

// A sign of the source text, and where it stands.
struct CIgnorablePunctuator {
	CUnicodeString Text;
	int BeginPos;
	int EndPos;

	bool operator==(const CIgnorablePunctuator&) const = default;
};

// What a host gives must hold together; else CNormalFormSynthesizerException.
void CheckSourceStructure(bool isValid);

class CStructureForSynthesisImpl final : public SembraEngine::IStructureForSynthesis {
public:
	// Hosts may build any tree, and a child stands under each of its parents. Whoever walks down one by recursion asks
	// first whether it is small enough for that.
	static constexpr int MaxDepth = 1000;
	bool IsTreeSmallEnough() const;

	// The stretch of the source text that the phrase covers.
	int SourceBegin = 0;
	int SourceEnd = 0;
	CConstituentForSynthesisImpl* Root = nullptr;
	CArray<std::unique_ptr<CConstituentForSynthesisImpl>> Constituents; // below the root or not
	CArray<CStructureForSynthesisLink> Links;

	bool ResetSizeAndStatus = false;
	TGrammeme RootSyntParadigmGrammeme = UndefinedGrammeme;
	CArray<TGrammeme> RootGrammemesToSet;
	CArray<TGrammarCategory> CategoriesToCopy; // all of them in a structure that a host describes
	bool KeepSourceCapitalization = false;
	bool IsGeneratedFromText = false; // taken from a sentence

	// Signs that the phrase may do without.
	CArray<CIgnorablePunctuator> IgnorableStandalonePunctuators;
	CArray<CIgnorablePunctuator> IgnorableLeftBrackets;
	CArray<CIgnorablePunctuator> IgnorableRightBrackets;

	CConstituentForSynthesisImpl& AddConstituent();
	// For objects that hosts hand back. Those of other structures are an internal error.
	CConstituentForSynthesisImpl& GetOwnConstituent(SembraEngine::IConstituentForSynthesis& constituent) const;

	// For a number or the like, which is written the same in any phrase; else empty.
	CUnicodeString GetReadyText(const CSemanticDictionary& dictionary) const;
	void WriteToXml(CXmlLog& log, const CSemanticDictionary& dictionary) const;

	SembraEngine::IConstituentForSynthesis* GetRoot() const override { return Root; }
	SembraEngine::IConstituentForSynthesis& CreateConstituent() override { return AddConstituent(); }
	void SetRoot(SembraEngine::IConstituentForSynthesis& constituent) override
	{
		Root = &GetOwnConstituent(constituent);
	}
	void AddLink(SembraEngine::IConstituentForSynthesis& controller, SembraEngine::IConstituentForSynthesis& proform,
	             SembraEngine::TNonTreeLinkType type, std::int32_t ruleTarvikId, bool isClassReplicating,
	             bool isImproperLink) override;
	void BuildFromSemanticSentence(const SembraEngine::ISemanticConstituent& root,
	                               const SembraEngine::CPhraseForSynthesis& phrase) override;
	void SetRootSyntParadigmGrammeme(bool shouldResetSizeAndStatus, std::uint16_t grammeme) override
	{
		ResetSizeAndStatus = shouldResetSizeAndStatus;
		RootSyntParadigmGrammeme = grammeme;
	}
	void SetKeepSourceCapitalization() override { KeepSourceCapitalization = true; }
	bool GetKeepSourceCapitalization() const override { return KeepSourceCapitalization; }
	bool SerializeText(CUnicodeString& text, std::uint16_t language) override;
};
