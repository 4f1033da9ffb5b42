#pragma once

#include "sembra/SemanticSentence.h"

// A phrase as a host describes it, to have it put into words. Its objects of the dictionary are numbers, rules and
// items of collocations identifiers, as in a semantic sentence; -1 and 0xFFFF stand for none.
namespace SembraEngine {

class IConstituentForSynthesis;

class IConstituentForSynthesisLink {
public:
	virtual IConstituentForSynthesis& GetParent() const = 0;
	virtual IConstituentForSynthesis& GetChild() const = 0;
	virtual std::uint16_t GetSurfaceSlot() const = 0;
	virtual std::uint16_t GetSemanticSlot() const = 0;

protected:
	~IConstituentForSynthesisLink() = default;
};

// What a word of the phrase is in a text. Positions count the characters of that text.
struct CSourceTextForSynthesis {
	std::u16string_view Text = {};
	std::u16string_view MorphoLemma = {}; // where morphology may find the other forms of an unknown word
	bool ShouldTransliterate = false;
	int BeginPosition = -1;
	int EndPosition = -1;
	std::optional<std::u16string_view> SegmentText = {}; // of the whole word; the same text if it is missing
};

// A word of the phrase. It belongs to its structure, and so do the links to its children.
class IConstituentForSynthesis {
public:
	virtual void SetLexicalData(std::int32_t semanticClass, std::int32_t lexeme, std::uint16_t syntParadigm,
	                            std::span<const std::uint16_t> grammemes) = 0;
	virtual void SetSourceText(const CSourceTextForSynthesis& source) = 0;
	virtual void SetVisible(bool isVisible) = 0; // a hidden one plays its part but is not written
	virtual void SetCollocationObjects(std::span<const std::int32_t> items) = 0;

	// Children come in the order of the text. Each is a constituent of the same structure that has its parent nowhere
	// below it.
	virtual void AddChild(IConstituentForSynthesis& child, std::uint16_t surfaceSlot, std::uint16_t semanticSlot) = 0;
	virtual int GetChildLinkCount() const = 0;
	virtual IConstituentForSynthesisLink& GetChildLink(int index) const = 0;
	// The child at the index and the next one are conjuncts.
	virtual void SetConjunctionWithNext(int index, std::int32_t conjunctionRule = -1) = 0;

protected:
	~IConstituentForSynthesis() = default;
};

// A phrase of a semantic sentence, and how it is to be taken over.
struct CPhraseForSynthesis {
	using CConstituents = CHashSet<const ISemanticConstituent*>;
	using CSubstitutions = CHashMap<const ISemanticConstituent*, const ISemanticConstituent*>;

	CConstituents Constituents = {};                 // what depends on others is left out
	CSubstitutions Substitutions = {};               // what may lend its word to a constituent that has none of its own
	CArray<const ISemanticConstituent*> Hidden = {}; // not to be written
	CArray<std::uint16_t> RootGrammemesToSet = {};   // whatever the root has in the sentence
	CArray<std::uint16_t> CategoriesToCopy = {};     // in which the phrase stays as it is in the sentence
	bool ShouldShowConstituentsWithoutText = false;  // words that the sentence leaves out
	bool ShouldFillSourceData = false;               // also where the phrase stands, and which signs of the text may go
};

// Created as "Sembra.Engine.IStructureForSynthesis", it is empty. It belongs to one thread at a time.
class IStructureForSynthesis : public virtual IObject {
public:
	virtual IConstituentForSynthesis* GetRoot() const = 0; // none at first
	virtual IConstituentForSynthesis& CreateConstituent() = 0;
	virtual void SetRoot(IConstituentForSynthesis& constituent) = 0;
	// A link outside the tree, like those of a semantic sentence.
	virtual void AddLink(IConstituentForSynthesis& controller, IConstituentForSynthesis& proform, TNonTreeLinkType type,
	                     std::int32_t ruleTarvikId, bool isClassReplicating, bool isImproperLink) = 0;

	// Adds the phrase below a constituent of a sentence's best syntactic tree, and makes that one the root.
	// CNormalFormSynthesizerException for a sentence that can't serve.
	virtual void BuildFromSemanticSentence(const ISemanticConstituent& root, const CPhraseForSynthesis& phrase) = 0;

	// The root gets a paradigm that has this grammeme. Its class may be replaced by the one that says the same without
	// size and status ("kitten", "cat").
	virtual void SetRootSyntParadigmGrammeme(bool shouldResetSizeAndStatus, std::uint16_t grammeme) = 0;
	virtual void SetKeepSourceCapitalization() = 0;
	virtual bool GetKeepSourceCapitalization() const = 0;

	// Writes the structure into an empty text, and reads it from any other; then all that it had before goes, but for
	// what it knows of a source text. The dictionary of the language must know the names. The form outlives new builds
	// of that dictionary; it has no links outside the tree, and nothing of collocations. False if it fails: then the
	// text stays empty, or the structure has what could be read.
	virtual bool SerializeText(CUnicodeString& text, std::uint16_t language) = 0;
};

} // namespace SembraEngine
