/*
 * Builds up to three variants of the choice for each subtree, from the leaves upward, and puts the
 * best consistent one into the tree. Variants work on copies of the models, so the tree keeps its
 * own until a variant is applied. Values flow both ways: parents' values go down as constraint
 * chains, and the children's values narrow those of the parent on the way back. If no variant
 * passes the strict check the best one is used all the same, and if there is none each node takes
 * its step by itself.
 */
#include "synthesis/models/BestFormSelector.h"

#include "semantics/structure/SemanticStructure.h"
#include "syntax/models/SlotDemands.h"
#include "synthesis/models/SynthesisValueFilter.h"

namespace {

// Any tree without a failed step is better, as long as it makes some sense. No tree is known that needs it: what a step
// has failed with doesn't suit its relatives or its own model either, and is dropped.
constexpr CQuality FailedStepPenalty = -10 * QualityUnit;

const CSurfaceSlotInstance& getSlotOfChild(const CConstituentChild& entry)
{
	Verify(entry.SurfaceSlotRef != nullptr, "a child without a surface slot");
	return *entry.SurfaceSlotRef;
}

bool mustAgree(const CSurfaceSlotInstance& slot) { return FindSlotAgreement(slot.GetSlot()) != nullptr; }

// The values are those the children have in the tree at the moment, before they have chosen; a
// node that chooses first has nothing better to agree with.
CArray<CAgreementPair> collectAgreements(const CConstituent& node)
{
	CArray<CAgreementPair> agreements;
	for (const CConstituentChild& entry : node.Children) {
		if (mustAgree(getSlotOfChild(entry)))
			agreements.push_back({entry.Child->GrammarValue, entry.SurfaceSlotRef});
	}
	return agreements;
}

} // namespace

// --- Variants

CBestFormSelector::CFormVariant::CFormVariant(CConstituent& constituent, const CSynthesisModel& model)
	: Constituent(constituent), Model(std::make_unique<CSynthesisModel>(model)), GrammarValue(model.GrammarValue)
{
}

// The model of a variant that was applied belongs to the tree.
CBestFormSelector::CFormVariant::~CFormVariant()
{
	// Several variants may be applied to a node in turn. Only the model it ends up with is let go;
	// the others are freed with their variants.
	if (Constituent.Model == Model.get())
		static_cast<void>(Model.release());
}

void CBestFormSelector::CFormVariant::AddChild(const CFormVariant& child)
{
	Children.push_back(&child);
	// The child's quality is read at once, so it must have been finalized before.
	ChildrenQuality += child.Quality;
}

// False when the model can't bear what the children have left of the value.
bool CBestFormSelector::CFormVariant::Finalize()
{
	// May be called again after the model has changed: the quality is computed afresh, and that of
	// the children is kept apart so that it isn't counted twice.
	if (!Model->RestrictGrammarValue(GrammarValue))
		return false;
	GrammarValue = Model->GrammarValue;
	Quality = Model->CalculateFormsQuality().Total + ChildrenQuality + (IsPenalised ? FailedStepPenalty : CQuality());
	return true;
}

CShortArray<const CBestFormSelector::CFormVariant*, 3> CBestFormSelector::CVariants::GetBestFirst() const
{
	CShortArray<const CFormVariant*, 3> found;
	for (const CFormVariant* const variant : {Mixed, ChosenFirst, ChildrenFirst}) {
		if (variant != nullptr)
			found.push_back(variant);
	}
	// The sort is stable, so among equals the mixture comes first, then the variant where the node
	// chose first.
	std::ranges::stable_sort(found, std::greater(), &CFormVariant::Quality);
	return found;
}

CBestFormSelector::CFormVariant& CBestFormSelector::addVariant(CConstituent& node, const CSynthesisModel& model)
{
	// Each variant is allocated by itself, so references to it hold while the recursion makes the
	// array grow.
	return *variants.emplace_back(std::make_unique<CFormVariant>(node, model));
}

bool CBestFormSelector::takeStep(CSynthesisModel& model, const CGrammarValueConstraintChain& parent,
                                 std::span<const CAgreementPair> children) const
{
	switch (step) {
	case TModelStep::GrammaticalSlots:
		return model.ChooseGrammaticalSlots(parent, children);
	case TModelStep::Lexeme:
		return model.ChooseBestLexemeGrammarValue(parent, children);
	case TModelStep::Forms:
		return model.ChooseBestForms(parent, children, CSynthesisModel::TDefaultGrammemes::Equal);
	case TModelStep::DefaultForms:
		return model.ChooseBestForms(parent, children, CSynthesisModel::TDefaultGrammemes::Preferred);
	}
	GenerateInternalError("no such step of a model");
}

// One visit to each node serves all ways. The first variant takes the step at once, the mixture
// starts from a copy of its result, and the last starts from the untouched model and takes the
// step after its children. A failed step costs a penalty but doesn't end the variant.
CBestFormSelector::CVariants CBestFormSelector::CollectVariants(CConstituent& node,
                                                                const CGrammarValueConstraintChain& chosenAbove,
                                                                const CGrammarValueConstraintChain& givenAbove)
{
	Verify(node.Model != nullptr, "a constituent without a model");
	CFormVariant* chosenFirst = &addVariant(node, *node.Model);
	chosenFirst->IsPenalised = !takeStep(*chosenFirst->Model, chosenAbove, collectAgreements(node));
	chosenFirst->GrammarValue = chosenFirst->Model->GrammarValue;
	CFormVariant* mixed = &addVariant(node, *chosenFirst->Model);
	mixed->IsPenalised = chosenFirst->IsPenalised;
	CFormVariant* childrenFirst = &addVariant(node, *node.Model);

	// The values that the children must suit are those from before the first child narrowed them.
	const CGrammarValueSet chosenValue = chosenFirst->GrammarValue;
	const CGrammarValueSet givenValue = childrenFirst->GrammarValue;
	CArray<CAgreementPair> chosenChildren;
	for (const CConstituentChild& entry : node.Children) {
		const CSurfaceSlotInstance& slot = getSlotOfChild(entry);
		const CGrammarValueConstraintChain chosenHere(chosenAbove, chosenValue, slot);
		const CGrammarValueConstraintChain givenHere(givenAbove, givenValue, slot);
		const CVariants found = CollectVariants(*entry.Child, chosenHere, givenHere);

		// A variant needs a fitting child in every slot, so one failure ends it for good. Success
		// narrows the parent's value in place, and later children have to fit what is left.
		const auto take = [&slot](CFormVariant*& parent, const CFormVariant* child) {
			if (parent == nullptr)
				return;
			if (child != nullptr && slot.FilterParentGrammarValueByFiller(child->GrammarValue, parent->GrammarValue))
				parent->AddChild(*child);
			else
				parent = nullptr;
		};
		take(chosenFirst, found.ChosenFirst);
		take(childrenFirst, found.ChildrenFirst);
		// The variant is still there only if the child had one of this kind, so that pointer can't
		// be null here.
		if (childrenFirst != nullptr && mustAgree(slot))
			chosenChildren.push_back({found.ChildrenFirst->GrammarValue, &slot});

		if (mixed == nullptr)
			continue;
		const auto candidates = found.GetBestFirst();
		// The best variant of the child may come from the way in which the parent hadn't chosen
		// yet, hence the test against the chosen values. If the candidates have qualities -3 and
		// -5 and the first doesn't suit the chain, the second is taken. Narrowing happens on a
		// copy, so a rejected candidate leaves no trace.
		const auto fitting = std::ranges::find_if(candidates, [&](const CFormVariant* child) {
			CGrammarValueSet narrowed = mixed->GrammarValue;
			if (!chosenHere.IsSatisfiedBy(child->GrammarValue) ||
			    !slot.FilterParentGrammarValueByFiller(child->GrammarValue, narrowed))
				return false;
			mixed->GrammarValue = std::move(narrowed);
			return true;
		});
		if (fitting != candidates.end())
			mixed->AddChild(**fitting);
		else
			mixed = nullptr;
	}

	CVariants result;
	if (chosenFirst != nullptr && chosenFirst->Finalize())
		result.ChosenFirst = chosenFirst;
	// The first call confines the model to what the children left, so that the step chooses within
	// it. The second brings the value and quality up to date with the choice and any penalty.
	if (childrenFirst != nullptr && childrenFirst->Finalize()) {
		childrenFirst->IsPenalised = !takeStep(*childrenFirst->Model, givenAbove, chosenChildren);
		if (childrenFirst->Finalize())
			result.ChildrenFirst = childrenFirst;
	}
	if (mixed != nullptr && mixed->Finalize())
		result.Mixed = mixed;
	return result;
}

// --- The tree

bool CBestFormSelector::Run()
{
	CheckStructure(TStrictness::Tolerant);
	const CGrammarValueConstraintChain aboveRoot = {};
	const auto candidates = CollectVariants(*structure.Root, aboveRoot, aboveRoot).GetBestFirst();
	if (candidates.empty()) {
		ApplyCallbackAlone();
		RepairEmptyCategories();
		return false;
	}
	// The test has an effect: each candidate is put into the tree before it is checked, and the
	// search stops with the first consistent one in place. A variant covers its whole subtree, so
	// it overwrites every model of the one before.
	const bool isConsistent = std::ranges::any_of(candidates, [this](const CFormVariant* variant) {
		ApplyVariant(*variant);
		return CheckStructure(TStrictness::Strict);
	});
	if (!isConsistent) {
		// The tree holds the candidate tried last, not the best, so the best has to be applied
		// again. The result is still true, as a common choice was found.
		ApplyVariant(*candidates[0]);
		CheckStructure(TStrictness::Tolerant);
		RepairEmptyCategories();
	}
	return true;
}

void CBestFormSelector::ApplyVariant(const CFormVariant& variant)
{
	variant.Constituent.SetModel(variant.Model.get());
	for (const CFormVariant* const child : variant.Children)
		ApplyVariant(*child);
}

bool CBestFormSelector::CheckStructure(TStrictness strictness) const
{
	CValueFilterSettings settings;
	settings.Tolerant = strictness == TStrictness::Tolerant;
	settings.KeepFailedLinksOpen = !settings.Tolerant;
	settings.TreeMayContinueUpward = root == TRoot::MayHaveParent;
	return FilterGrammarValues(structure, *structure.Root, settings);
}

void CBestFormSelector::ApplyCallbackAlone() const
{
	// Each node chooses without regard to parent or children. Whether the step succeeded is
	// ignored, and the model is set as the step left it.
	structure.Root->ForEachInSubtree([this](CConstituent& node) {
		auto model = std::make_unique<CSynthesisModel>(*node.Model);
		takeStep(*model, {}, {});
		node.SetModel(model.release());
	});
}

void CBestFormSelector::RepairEmptyCategories() const
{
	structure.Root->ForEachInSubtree([](CConstituent& node) {
		CGrammarValueSet& value = node.GrammarValue;
		for (const TGrammarCategory category : value.GetCategoryTable().GetCategories()) {
			if (!value.IsCategoryEmpty(category))
				continue;
			// The category is opened first so that there is a default grammeme to select. Only the
			// node's value is mended, not its model's; setting a model afterwards would undo it,
			// so this comes last.
			value.SetCategoryFull(category);
			value.SelectGrammeme(CGrammarCategory::Get(&value.GetCategoryTable(), category).GetDefaultGrammeme());
		}
	});
}
