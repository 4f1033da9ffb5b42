#pragma once

#include "sembra/SemanticSentence.h"

// What a sentence or a phrase means, as a host describes it to have it put into words. Objects of the dictionary are
// numbers, collocations identifiers, as in a semantic sentence; -1 and 0xFFFF stand for none.
namespace SembraEngine {

// A node of the tree. It needs a class; all else may be left to the synthesis.
class ISemanticConstituentForSynthesis : public virtual IObject {
public:
	virtual void SetClass(std::int32_t semanticClass) = 0;
	virtual void SetLexeme(std::int32_t lexeme) = 0;
	virtual void SetSyntParadigm(std::uint16_t syntParadigm) = 0;
	virtual void SetSemantemes(std::span<const std::uint16_t> semantemes) = 0;
	// Those that its word may have; they ascend.
	virtual void SetGrammemes(std::span<const std::uint16_t> grammemes) = 0;
	virtual void SetSubstitutedProform(bool isSubstituted) = 0; // stands for a word that is said elsewhere
	// For a word that the dictionary lacks, and the form from which morphology can make the others.
	virtual void SetTexts(std::u16string_view text, std::u16string_view morphoLemma) = 0;

	// What it must be called: a class, or a collocation, a term or an idiom. One takes the place of the other. The root
	// is what its class says.
	virtual void SetTargetClass(std::int32_t semanticClass) = 0;
	virtual void SetTranslationEntry(std::int32_t collocation) = 0;

	// A new one, which the parent holds.
	virtual ISemanticConstituentForSynthesis& AddChild(std::uint16_t semanticSlot,
	                                                   std::int32_t surfaceSlotInvariant = -1) = 0;
};

// Created as "Sembra.Engine.ISemanticStructureForSynthesis". It serves one thread at a time.
class ISemanticStructureForSynthesis : public virtual IObject {
public:
	// Must come first; may come again, and begins a new tree then.
	virtual void Initialize(std::uint16_t language, std::u16string_view userDictionary = {}) = 0;
	virtual ISemanticConstituentForSynthesis& CreateRoot() = 0; // once for each tree

	// Links outside the tree, between nodes of it. A common child has its controller neither above nor below itself.
	virtual void AddNonTreeLink(TNonTreeLinkType type, bool isClassReplicating,
	                            ISemanticConstituentForSynthesis& controller,
	                            ISemanticConstituentForSynthesis& proform) = 0;
	// The node refers to a word of an earlier sentence: "it". That is what the controller is called in this sentence
	// without such links; it may be the node itself.
	virtual void AddExternalLink(ISemanticConstituentForSynthesis& proform,
	                             ISemanticConstituentForSynthesis& controller) = 0;

	// The text, any number of times. A debug log is shown in the viewer of such logs.
	virtual CUnicodeString Synthesize(bool showLogInViewer = false) = 0;
};

} // namespace SembraEngine
