#pragma once

#include "syntax/collocations/GrammarValueConstraintChain.h"
#include "synthesis/models/SynthesisModel.h"

class CSemanticStructure;

// The last steps of models, which settle what is left open.
enum class TModelStep {
	GrammaticalSlots,
	Lexeme,
	Forms,
	DefaultForms // forms with the default grammeme of their category are preferred
};

// Takes one such step with every node of a tree, so that parents and children still agree afterwards.
//
// A node may choose first, and its children then choose in agreement with it, or the other way round. For each subtree
// both ways are tried, and a mixture of them; the best one with which the whole tree is consistent stays. Each node
// needs a model, and each child a surface slot.
class CBestFormSelector {
public:
	// Whether the root may hang on something that the structure doesn't show.
	enum class TRoot : bool { Top, MayHaveParent };

	CBestFormSelector(const CSemanticStructure& structure, TModelStep step, TRoot root)
		: structure(structure), step(step), root(root)
	{
	}
	CBestFormSelector(const CBestFormSelector&) = delete;
	CBestFormSelector& operator=(const CBestFormSelector&) = delete;

	// Every node has its step behind it afterwards. False when the choices could not be brought together at all.
	bool Run();

private:
	// A choice for a node and its subtree.
	struct CFormVariant {
		CConstituent& Constituent;
		std::unique_ptr<CSynthesisModel> Model;
		CGrammarValueSet GrammarValue;
		CQuality Quality;
		CQuality ChildrenQuality;
		bool IsPenalised = false; // the step failed
		CArray<const CFormVariant*> Children;

		CFormVariant(CConstituent& constituent, const CSynthesisModel& model);
		~CFormVariant();

		void AddChild(const CFormVariant& child);
		bool Finalize();
	};
	// Any may be missing.
	struct CVariants {
		const CFormVariant* Mixed = nullptr;
		const CFormVariant* ChosenFirst = nullptr;
		const CFormVariant* ChildrenFirst = nullptr;

		CShortArray<const CFormVariant*, 3> GetBestFirst() const;
	};

	const CSemanticStructure& structure;
	const TModelStep step;
	const TRoot root;
	CArray<std::unique_ptr<CFormVariant>> variants; // subtrees share theirs

	bool takeStep(CSynthesisModel& model, const CGrammarValueConstraintChain& parent,
	              std::span<const CAgreementPair> children) const;
	CFormVariant& addVariant(CConstituent& node, const CSynthesisModel& model);
	// Above the node lie the values of parents that chose first, and of those that let their children do so.
	CVariants CollectVariants(CConstituent& node, const CGrammarValueConstraintChain& chosenAbove,
	                          const CGrammarValueConstraintChain& givenAbove);

	static void ApplyVariant(const CFormVariant& variant);
	enum class TStrictness { Strict, Tolerant };
	bool CheckStructure(TStrictness strictness) const;
	void ApplyCallbackAlone() const;
	void RepairEmptyCategories() const;
};
