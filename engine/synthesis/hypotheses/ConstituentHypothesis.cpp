/*
 * Makes hypotheses, copies them, and joins those of children to their parents. A new one takes its
 * class from the node, its slots from the node's place under the parent, and its counts from the
 * hypothesis above. A child chosen for a diathesis first gets a structure in which its links are
 * merged with the parent's; attaching then moves its node into the parent's tree and sums up
 * quality and open requirements. Control items whose node lies outside the tree travel upwards in
 * the same step, until a subtree holds that node.
 */
#include "synthesis/hypotheses/ConstituentHypothesis.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "semantics/structure/NamedProperties.h"
#include "semantics/translations/Translation.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/collocations/ClassChange.h"
#include "synthesis/control/ControlSynthesizer.h"
#include "synthesis/hypotheses/ChildDiathesisVariant.h"
#include "synthesis/hypotheses/LinkMerging.h"
#include "synthesis/models/SynthesisModel.h"

void SortHypotheses(CConstituentHypotheses& hypotheses)
{
	std::ranges::stable_sort(hypotheses, std::greater(), &CConstituentHypothesis::GetTotalQuality);
}

void CHypothesisTrialDeleter::operator()(CConstituentHypothesis* hypothesis) const
{
	// Plain copies point to a structure that others use too, so it is freed only with the clone
	// for which it was made.
	if (hypothesis->OwnsStructure)
		delete hypothesis->Structure;
	delete hypothesis;
}

// ==== Making and copying

static bool isSubstituted(const CConstituent& node)
{
	const auto isMark = [](std::u16string_view property) { return property == SubstitutedByRuleOrCollocationProperty; };
	// The mark alone doesn't count: a node that still has a source class is not taken as
	// substituted.
	return node.SourceClass == nullptr && std::ranges::any_of(node.NamedProperties, isMark);
}

CConstituentHypothesis::CConstituentHypothesis(CConstituent& constituent, CSemanticStructure& structure,
                                               const CConstituentHypothesis* parentHypothesis,
                                               CSynthesizer& synthesizer)
	: CHypothesisState{.Constituent = &constituent,
                       .Structure = &structure,
                       .Parent = constituent.Parent,
                       .ParentHypothesis = parentHypothesis,
                       .Synthesizer = synthesizer,
                       .QualityCalculator =
                           GetCurrentEngineContext().GetQualityCalculator(constituent.GetDictionary().GetLanguage())}
{
	Verify(constituent.Class != nullptr, "a hypothesis for a node without a class");
	SetClass(*constituent.Class);
	takePlaceInParent();
	// The counts go on from the hypothesis above, so the limits hold for a whole path from the
	// root and not for each node by itself.
	if (parentHypothesis != nullptr) {
		TransformationCount = parentHypothesis->TransformationCount;
		SubstitutionCount = parentHypothesis->SubstitutionCount;
	}
	// With 5 substitutions above, a substituted node gets 6 and CanBeExpanded refuses it; any
	// other node stays at 5 and passes this limit.
	SubstitutionCount += isSubstituted(constituent) ? 1 : 0;
	synthesizer.ApplySourceGrammarRestrictions(constituent, RequiredGrammarValue);
}

void CConstituentHypothesis::takePlaceInParent()
{
	// A root, or a node that its parent doesn't list, leaves here with the default slots: no
	// semantic slot, no instance and an undefined number.
	const int index = Parent != nullptr ? Parent->FindChildIndex(*Constituent) : CConstituent::NoChild;
	if (index == CConstituent::NoChild)
		return;
	const CConstituentChild& entry = Parent->Children[index];
	SemanticSlot = Parent->GetChildSemanticSlot(index);
	SurfaceSlotRef = entry.SurfaceSlotRef;
	SurfaceSlot = entry.SurfaceSlot;
	SurfaceSlotInvariant = entry.SurfaceSlotInvariant;
	SourceSurfaceSlot = entry.SourceSurfaceSlot;
}

CConstituentHypothesis::CConstituentHypothesis(const CConstituentHypothesis& other)
	: CManaged(other), CHypothesisState(other)
{
	// Items are copied in depth, because binding and applying one changes it, and alternatives
	// must not see each other's changes.
	PendingControlItems.reserve(other.PendingControlItems.size());
	for (const auto& item : other.PendingControlItems)
		PendingControlItems.push_back(std::make_unique<CControlSynthesisItem>(*item));
}

void CConstituentHypothesis::SetClass(const CSemanticClass& semanticClass)
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&semanticClass);
	Class = &semanticClass;
	GrammarValue = CGrammarValueSet::CreateUniversal(dictionary, CGrammarValueSet::TValues::Defaults);
	GrammarValue.SelectGrammeme(dictionary.Header().SynthesisGrammeme);
	// The paradigms of the class narrow the value only if no other link decides the form of the
	// node. If no value is left, the class is kept and the value is cleared, so callers must
	// expect an empty one.
	if (!ChainReachesLinkedNode(*Constituent) && !CSyntParadigm::RestrictGrammarValues(semanticClass, GrammarValue))
		GrammarValue.Clear();
}

CConstituentHypothesis* CConstituentHypothesis::CloneIntoNewStructure(const CConstituent* parent) const
{
	CConstituent& node = *Constituent->CloneTree();
	// A node that already has a model keeps its class and grammemes; one without takes over those
	// that this hypothesis has chosen.
	if (node.Model == nullptr)
		applyClassTo(node);
	CConstituentHypothesis* const clone = cloneWith(node, parent);
	// The copy constructor leaves this list empty. It is filled only here, where the children are
	// copied too; CloneIntoOwnStructure takes the node without them.
	clone->StructurallyControlledChildren = StructurallyControlledChildren;
	return clone;
}

CConstituentHypothesis* CConstituentHypothesis::CloneIntoOwnStructure() const
{
	return cloneWith(*new CConstituent(*Constituent), Parent);
}

CConstituentHypothesis* CConstituentHypothesis::cloneWith(CConstituent& node, const CConstituent* parent) const
{
	CConstituentHypothesis& clone = *new CConstituentHypothesis(*this);
	clone.Constituent = &node;
	clone.Structure = new CSemanticStructure;
	clone.Parent = parent != nullptr ? new CConstituent(*parent) : nullptr;
	// The slots were copied with the hypothesis, so the node hangs under the new parent just as it
	// did under the old one.
	if (clone.Parent != nullptr)
		clone.hangUnder(*clone.Parent, node);
	// Without a parent the node itself is the root.
	clone.Structure->Root = clone.Parent != nullptr ? clone.Parent : &node;
	Structure->CopyLinksTo(*clone.Structure);
	clone.OwnsStructure = true;
	return &clone;
}

const CSemanticClass* CConstituentHypothesis::findTermClass(const CTranslation& translation)
{
	// Only a term is sure to have a target item with a collocation, so the type is tested before
	// the item is used.
	if (translation.GetTargetType() != TTranslationType::Term)
		return nullptr;
	const CCollocationItem& item = *translation.GetTargetItem();
	return CSemanticDictionary::Of(&item).GetClass(item.GetCollocation().GetClass());
}

void CConstituentHypothesis::applyClassTo(CConstituent& node) const
{
	if (IsClassFromTranslation) {
		// Only a term that translates the root of its pattern counts; without one the class is
		// changed with no term class.
		const auto term = std::ranges::find_if(Translations, [](const CTranslation* translation) {
			return translation->IsRoot() && translation->GetTargetType() == TTranslationType::Term;
		});
		ChangeClassByCollocation(node, *Class, term != Translations.end() ? findTermClass(**term) : nullptr);
	} else {
		node.SetClass(Class);
	}
	// An empty or null value would leave nothing to intersect, so it is replaced; otherwise only
	// what both allow remains.
	if (node.GrammarValue.IsNullOrClear())
		node.GrammarValue = GrammarValue;
	else
		node.GrammarValue.Intersect(GrammarValue);
}

std::uint16_t CConstituentHypothesis::GetSemanticSlotNumber() const
{
	return SemanticSlot != nullptr ? SemanticSlot->GetNumber() : UndefinedSemanticSlot;
}

std::uint16_t CConstituentHypothesis::GetSurfaceSlotNumber() const
{
	// The instance takes precedence over the bare number, which serves where no instance is known.
	// hangUnder makes the same choice.
	return SurfaceSlotRef != nullptr ? SurfaceSlotRef->GetSlotNumber() : SurfaceSlot;
}

void CConstituentHypothesis::hangUnder(CConstituent& parent, CConstituent& node) const
{
	if (SurfaceSlotRef != nullptr)
		parent.InsertChild(node, GetSemanticSlotNumber(), SurfaceSlotRef, SurfaceSlotInvariant, SourceSurfaceSlot);
	else
		parent.InsertChildBySlotNumber(node, GetSemanticSlotNumber(), SurfaceSlot, SurfaceSlotInvariant,
		                               SourceSurfaceSlot);
}

bool CConstituentHypothesis::CanBeExpanded() const
{
	return TransformationCount < MaxTransformationCount && SubstitutionCount < MaxSubstitutionCount &&
	       Synthesizer.IsBudgetLeft();
}

void CConstituentHypothesis::RecalculateFormsQuality()
{
	// The old share is replaced, not added to: if it was 5 and is now 3, both the part and the sum
	// change by -2.
	SetQuality(&CHypothesisQuality::Forms, Constituent->Model->CalculateFormsQuality().Total);
}

// ==== Children

CConstituentHypothesis* CConstituentHypothesis::CreateChildHypothesisForItem(const CChildDiathesisVariant& item,
                                                                             const CSemanticStructure& base) const
{
	const CConstituentHypothesis& chosen = *item.Hypothesis;
	Verify(item.SemanticSlot == UndefinedSemanticSlot || item.SemanticSlot == chosen.GetSemanticSlotNumber(),
	       "a diathesis gives a child another role than its hypothesis has");
	// This clone only lends its structure, with the parent's links. The plain pointer frees the
	// hypothesis at the end but not the structure, which passes to the child.
	const std::unique_ptr<CConstituentHypothesis> own(CloneIntoOwnStructure());
	CSemanticStructure& structure = *own->Structure;
	// The common base tells what the child has changed from what it merely inherited.
	MergeLinks(structure, *chosen.Structure, base);

	// The copy still points to the node of the chosen hypothesis; only slots and structure are
	// new, so the chosen one can serve other diatheses.
	auto* const child = new CConstituentHypothesis(chosen);
	child->SurfaceSlotRef = item.Instance;
	child->SurfaceSlot = item.GetSurfaceSlot();
	child->Structure = &structure;
	// Links may still lead to the nodes above, which therefore stay.
	structure.RebindLinksToTree(*structure.Root);
	// The first pass has bound links to the copied parent's tree; the second goes over the child's
	// own tree, so that links to its nodes lead there.
	structure.Root = child->Constituent;
	structure.RebindLinksToTree(*structure.Root);
	return child;
}

static bool hasOwnTree(const CConstituentHypothesis& hypothesis)
{
	return hypothesis.OwnsStructure && hypothesis.Structure->Root->Parent == nullptr;
}

void CConstituentHypothesis::AttachChild(CConstituentHypothesis& child)
{
	Verify(hasOwnTree(*this) && hasOwnTree(child), "a hypothesis is attached without a tree of its own");
	// The parent of the child is its private copy, so taking the node out at index 0 can't disturb
	// another hypothesis.
	Verify(child.Parent != nullptr && child.Parent->ChildCount() == 1, "a child of a hypothesis has siblings");
	child.Parent->RemoveChildAt(0);
	// The node is moved, not copied, and the slots are those of the child, as the diathesis has
	// set them.
	child.hangUnder(*Constituent, *child.Constituent);

	// The node must hang in this tree by now, since items are matched against the IDs of the whole
	// subtree, the new child included.
	takePendingControlItems(child);
	const auto append = [](auto& list, const auto& added) { list.insert(list.end(), added.begin(), added.end()); };
	append(StructuralControlRequirements, child.StructuralControlRequirements);
	append(PendingDescendantSlots, child.PendingDescendantSlots);
	if (child.HasStructuralControl)
		StructurallyControlledChildren.push_back({child.Constituent->ID, child.SurfaceSlotRef});

	// A child with 10 of its own and 5 from its children adds 15, so totals grow from the leaves
	// upwards.
	ChildrenQuality += child.GetTotalQuality();
	ChildrenOwnQuality += child.Quality - child.Parts.DiathesisChoice;
	if (GetCurrentDebugLog().IsEnabled())
		LoggedChildren = new CLoggedChild(child, LoggedChildren);
}

// The tree of this hypothesis may be a copy of that in which an item has found its node.
void CConstituentHypothesis::takePendingControlItems(CConstituentHypothesis& child)
{
	if (child.PendingControlItems.empty())
		return;
	CConstituentIdMap nodes;
	Constituent->AddSubtreeToIdMap(nodes);
	for (std::unique_ptr<CControlSynthesisItem>& item : child.PendingControlItems) {
		const auto node = nodes.find(item->Proform->ID);
		// The node is still further up: the item now waits in this hypothesis, until it is
		// attached in its turn.
		if (node == nodes.end()) {
			AddPendingControlItem(std::move(item));
			continue;
		}
		item->BindToNodes(nodes);
		CControlSynthesizer(*this).ApplyItem(*item);
	}
	// Moved items have left null pointers, which a later search by node ID would dereference.
	// Applied ones stay in the child's list.
	std::erase(child.PendingControlItems, nullptr);
}

static auto findItemOf(const CArray<std::unique_ptr<CControlSynthesisItem>>& items, std::int32_t nodeID)
{
	return std::ranges::find(items, nodeID, [](const auto& item) { return item->Proform->ID; });
}

void CConstituentHypothesis::AddPendingControlItem(std::unique_ptr<CControlSynthesisItem> item)
{
	Verify(Parent != nullptr && !Structure->Root->IsAncestorOrSelfOf(*item->Proform),
	       "control waits for a node that is already there");
	const auto former = findItemOf(PendingControlItems, item->Proform->ID);
	// The later item wins and takes the place of the former. The search gives a constant iterator,
	// hence the way through the index.
	if (former != PendingControlItems.end())
		PendingControlItems[former - PendingControlItems.begin()] = std::move(item);
	else
		PendingControlItems.push_back(std::move(item));
}

const CControlSynthesisItem* CConstituentHypothesis::FindPendingControlItem(const CConstituent& node) const
{
	const auto item = findItemOf(PendingControlItems, node.ID);
	return item != PendingControlItems.end() ? item->get() : nullptr;
}

const CGrammarValueSet& CConstituentHypothesis::GetPendingGrammarValue(const CConstituent& node) const
{
	const CControlSynthesisItem* const item = FindPendingControlItem(node);
	// The reference leads into the pending item or the node, so it must not be kept once that item
	// is replaced.
	return item != nullptr ? item->ProformModel->GrammarValue : node.GrammarValue;
}

void CConstituentHypothesis::AddTranslationHypothesis(CTranslation& translation, CQuality quality)
{
	// A set belongs to one node: the first call fixes its ID, and later calls must come for the
	// same one.
	Verify(TranslationHypothesesNodeID == NoNode || TranslationHypothesesNodeID == Constituent->ID,
	       "translations of two nodes in one hypothesis");
	TranslationHypothesesNodeID = Constituent->ID;
	TranslationHypotheses.push_back(&translation);
	// Each translation adds its weighted share: with a weight of 0.5, qualities 4 and 2 bring 3
	// together.
	AddQuality(&CHypothesisQuality::TranslationHypothesis,
	           quality * QualityCalculator.Parameters().SubtreeTranslationQuality);
}
