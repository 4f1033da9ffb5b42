// Builds the constituents of a tree anew, from the root down. A constituent may give several nodes, which become the
// fillers of one slot of their parent; nodes for the same place are built once and shared.

#include "syntax/trees/SyntacticStructureBuilder.h"

#include "dictionary/forms/RequiredFillingRule.h"
#include "foundation/SimpleGenerator.h"

namespace {

// How many combinations of required fillers are tried for one constituent, and how many may succeed.
constexpr int MaxDrawnChildrenHypotheses = 32;
// If the first 8 draws all succeed, drawing stops after 8; if none does, it stops after 32. The
// same limit of 8 caps the refused combinations that an emergency tries again.
constexpr int MaxBuiltChildrenHypotheses = 8;

struct CFillerAlternativeQuality {
	CQuality operator()(const CSubstitutedPreciseConstituentExt& filler) const { return filler.LinkQuality; }
};
using CChildrenHypothesisGenerator =
	Zentha::CSimpleGenerator<CSubstitutedPreciseConstituentExt, 64, CFillerAlternativeQuality>;

// Without the slots that stay empty, so it may be empty itself.
bool GetNextHypothesis(CChildrenHypothesisGenerator& generator, CArray<CSubstitutedPreciseConstituentExt>& hypothesis)
{
	if (!generator.GetNextSet(hypothesis))
		return false;
	// A group that may stay unfilled holds an alternative with a null constituent, so that the
	// generator can choose nothing for it. These go before anyone dereferences the constituent.
	std::erase_if(hypothesis, [](const auto& alternative) { return alternative.Constituent == nullptr; });
	return true;
}

auto rankAsSubstitutingLink(const CBaseNonTreeLink& link)
{
	// Compared from left to right, so quality decides only between links equal in both flags:
	// (true, false, 1) ranks above (false, true, 9).
	return std::tuple(link.AttachesProform(), link.SharesCommonChild(), link.Quality.Total());
}

// Leaves a required filler the variants of its rule whose class is one that the link asks for.
bool keepFillingVariantsOfLink(CPreciseConstituent& filler, const CBaseNonTreeLink& link)
{
	CArray<const CSemanticClass*> proformClasses;
	link.Model->CollectRuleObjects(proformClasses);
	CDynamicBitSet kept;
	for (const int index : filler.PossibleItems) {
		const CSemanticClass* const fillerClass = filler.GetRequiredFillingVariant(index).GetFillerClass();
		const auto covers = [&](const CSemanticClass* named) { return fillerClass->HasAncestor(named->GetNumber()); };
		// The null test comes first because covers dereferences fillerClass. If the link names no
		// classes, no variant is kept and the node is given up.
		if (fillerClass != nullptr && std::ranges::any_of(proformClasses, covers))
			kept.Add(index);
	}
	filler.PossibleItems = std::move(kept);
	return !filler.PossibleItems.IsEmpty();
}

// A slot without an entry is returned as it is. Nodes built straight from a model pass no entries,
// so all their slots keep their own instances.
const CSurfaceSlotInstance& getChosenSlotVariant(const CSurfaceSlotInstance& slot, const CLexicalSlotEntries& slots)
{
	const CLexicalSlotEntry* const entry = slots.Find(slot.GetSlotNumber());
	if (entry == nullptr)
		return slot;
	Verify(entry->Chosen != CLexicalSlotEntry::NotChosen, "a child is attached before its slot's instance is chosen");
	return *entry->SlotVariants[entry->Chosen];
}

} // namespace

// Looks the place up in the store and builds it only when it is new. The key must hold everything
// the result depends on; a missing part would hand one parent the nodes made for another. With a
// parent, the slot must not be null.
const CNodeVariantList& CSyntacticStructureBuilder::GetNodeVariants(CPreciseConstituent& constituent,
                                                                    const CSurfaceSlotInstance* slot,
                                                                    const CPreciseConstituent* parent,
                                                                    const CRequiredFillingRuleVariant* ruleVariant)
{
	CNodeVariantKey key;
	key.Constituent = &constituent;
	key.SurfaceSlot = slot;
	key.RuleVariant = ruleVariant;
	if (parent != nullptr) {
		key.ParentGrammarValue = parent->GrammarValue;
		parent->PreciseModel->GetFillerRestrictions(*slot, parent->LexicalClasses, parent->GrammarValue,
		                                            key.SlotRestrictions);
		std::ranges::sort(key.SlotRestrictions); // only to compare them
	}
	if (SubtreeLinks)
		key.Links = SubtreeLinks->Get(constituent);

	CNodeStore& store = *NodesOfTree;
	// A hit reports the failures of the first build again, so the caller sees the same
	// FailedConstituents as if the nodes had been built anew.
	if (const CNodeVariants* const known = store.Variants.Find(key)) {
		FailedConstituents.insert(FailedConstituents.end(), known->FailedConstituents.begin(),
		                          known->FailedConstituents.end());
		return known->Nodes;
	}

	// Building recurses into this method through attachChild, so everything past this mark comes
	// from this constituent or from below it.
	const std::size_t failuresBefore = FailedConstituents.size();
	CNodeVariants variants;
	// A failure is stored too, as an empty list, so a hopeless place is not tried twice.
	if (!BuildNodeVariants(key, variants.Nodes))
		FailedConstituents.push_back(&constituent);
	for (CPreciseConstituent* const failed : std::span(FailedConstituents).subspan(failuresBefore))
		AddOnce(variants.FailedConstituents, failed);
	return store.Variants.Add(key, std::move(variants)).Nodes;
}

bool CSyntacticStructureBuilder::BuildNodeVariants(const CNodeVariantKey& key, CNodeVariantList& nodes)
{
	const CBaseNonTreeLink* const link = FindSubstitutingLink(*key.Constituent);
	CChildrenHypothesisGenerator generator;
	if (!BuildRequiredFillerGroups(*key.Constituent, generator.Variants))
		return false;
	// Without required fillers there is one request, with an empty hypothesis. The constituent's
	// own model is tried only in an emergency, after the narrowed one has failed.
	if (generator.Variants.empty())
		return BuildNode(nodes, {key, {}, link}) || (IsEmergency && buildNodeWithOwnModel(nodes, {key, {}, link}));

	using CHypothesis = CArray<CSubstitutedPreciseConstituentExt>;
	CHypothesis hypothesis;
	// Holds copies, because hypothesis is overwritten by each draw. It stays empty outside an
	// emergency, and then the second loop does nothing.
	CArray<CHypothesis> refused;
	int built = 0;
	for (int drawn = 0; drawn < MaxDrawnChildrenHypotheses && built < MaxBuiltChildrenHypotheses; ++drawn) {
		if (!GetNextHypothesis(generator, hypothesis))
			break;
		if (BuildNode(nodes, {key, hypothesis, link}))
			++built;
		else if (IsEmergency)
			refused.push_back(hypothesis);
	}
	// An emergency excuses fillers that no form asks for, but not where others fit.
	if (built == 0) {
		for (const CHypothesis& excused : refused | std::views::take(MaxBuiltChildrenHypotheses))
			built += buildNodeWithOwnModel(nodes, {key, excused, link});
	}
	// Best first, since attachChild falls back on the first variant alone. Equal nodes keep the
	// order in which they were built.
	std::ranges::stable_sort(nodes, std::greater(), &CPreciseConstituent::BestSubtreeQuality);
	return built > 0;
}

const CBaseNonTreeLink* CSyntacticStructureBuilder::FindSubstitutingLink(const CPreciseConstituent& constituent) const
{
	const CBaseNonTreeLink* best = nullptr;
	const auto consider = [&](const CBaseNonTreeLink* link) {
		// The comparison is strict, so the first of equal links stays, and external links, being
		// seen first, win ties.
		if (best == nullptr || rankAsSubstitutingLink(*link) > rankAsSubstitutingLink(*best))
			best = link;
	};
	std::ranges::for_each(ExternalLinksByProform.ValuesOf(&constituent), consider);
	std::ranges::for_each(LinksByProform.ValuesOf(&constituent), consider);
	return best;
}

bool CSyntacticStructureBuilder::BuildNode(CNodeVariantList& nodes, const CNodeRequest& request)
{
	CPreciseModel* const model = ComputeNodeModel(request);
	return model != nullptr && (model->IsSubstitutedPronoun() ? buildDerivedNodes(nodes, request, *model)
	                                                          : BuildOneNode(nodes, request, *model, {}));
}

// Skips all the narrowing of ComputeNodeModel, but the node must still pass completeNode, so this
// can fail as well.
bool CSyntacticStructureBuilder::buildNodeWithOwnModel(CNodeVariantList& nodes, const CNodeRequest& request)
{
	const CPreciseModel* const own =
		request.Link != nullptr ? getEmergencyModel(*request.Link) : request.Key.Constituent->PreciseModel;
	return own != nullptr && BuildOneNode(nodes, request, *own, {});
}

bool CSyntacticStructureBuilder::BuildOneNode(CNodeVariantList& nodes, const CNodeRequest& request,
                                              const CPreciseModel& model, const CLexicalSlotEntries& slots)
{
	std::unique_ptr<CPreciseConstituent> node(CPreciseConstituent::ConstructWithModel(*request.Key.Constituent, model));
	if (!completeNode(*node, request, slots)) {
		// Child nodes live in the store and may serve other parents, so a node given up midway
		// drops its filler variants before it is destroyed.
		node->ClearFillerVariants();
		return false;
	}
	// The node enters the store while the unique pointer still holds it, and release comes last.
	NodesOfTree->Nodes.push_back(node.get());
	nodes.push_back(node.release());
	return true;
}

// Order matters: rule variants are settled before any child is attached, and the final check runs
// when children, conjuncts and capitals are in place.
bool CSyntacticStructureBuilder::completeNode(CPreciseConstituent& node, const CNodeRequest& request,
                                              const CLexicalSlotEntries& slots)
{
	const CPreciseConstituent& source = *request.Key.Constituent;
	if (request.Key.RuleVariant != nullptr)
		node.SetPossibleRequiredFillingRuleVariants({&request.Key.RuleVariant, 1});
	// The null test guards the call, which looks up variants by index.
	if (request.Link != nullptr && node.RequiredFillingRuleVariants != nullptr &&
	    !keepFillingVariantsOfLink(node, *request.Link))
		return false;

	if (!AttachOriginalChildren(source, node, slots) || !AttachEmptyProforms(source, node, slots) ||
	    !AttachHypothesisChildren(request.Hypothesis, node, slots))
		return false;

	// The structure counts the links themselves.
	node.ProperQuality.Set(TProperComponent::NonTreeEstimate, {});

	const bool isWatched = source.IsOvert() && source.GenericConstituent->Id == ConjunctionParentId;
	// The conjuncts are filtered in an emergency too; only a refusal is then ignored.
	const bool doConjunctsAgree =
		node.FilterConjunctionModels(source, CPreciseConstituent::TConjunctValues::Narrowed,
	                                 isWatched ? TCheckFailures::Logged : TCheckFailures::Silent);
	if (!doConjunctsAgree && !IsEmergency)
		return false;

	if (const CTextCapitalizations* const capitalization = Capitalizations.Find(&source))
		node.SetCapitalization(*capitalization);
	return node.CheckAndEvaluate(getCheckMode());
}

// --- Children

CShortArray<const CBaseNonTreeLink*, 4>
CSyntacticStructureBuilder::getEmptyProformLinks(const CPreciseConstituent& parent) const
{
	CShortArray<const CBaseNonTreeLink*, 4> links;
	for (const CBaseNonTreeLink* const link : SubstitutionLinksByProformParent.ValuesOf(&parent)) {
		// An overt proform is already among the children of the source, and attaching it here
		// would double it. Of several links with one proform, the first stands for all.
		if (link->Proform->IsOvert())
			continue;
		const auto known = std::ranges::find(links, link->Proform, &CBaseNonTreeLink::Proform);
		if (known == links.end())
			links.push_back(link);
		else
			Verify((*known)->ProformSlot == link->ProformSlot, "two links put one proform into different slots");
	}
	return links;
}

bool CSyntacticStructureBuilder::AttachOriginalChildren(const CPreciseConstituent& source, CPreciseConstituent& node,
                                                        const CLexicalSlotEntries& slots)
{
	return std::ranges::all_of(source.Children, [&](const CPreciseChildSlot& slot) {
		return attachChild(node, getChosenSlotVariant(*slot.SurfaceSlot, slots), slot.Child(), nullptr);
	});
}

bool CSyntacticStructureBuilder::AttachEmptyProforms(const CPreciseConstituent& source, CPreciseConstituent& node,
                                                     const CLexicalSlotEntries& slots)
{
	return std::ranges::all_of(getEmptyProformLinks(source), [&](const CBaseNonTreeLink* link) {
		return attachChild(node, getChosenSlotVariant(*link->ProformSlot, slots), *link->Proform, nullptr);
	});
}

bool CSyntacticStructureBuilder::AttachHypothesisChildren(CChildrenHypothesis hypothesis, CPreciseConstituent& node,
                                                          const CLexicalSlotEntries& slots)
{
	return std::ranges::all_of(hypothesis, [&](const CSubstitutedPreciseConstituentExt& filler) {
		// The rule variant becomes part of the child's key, so the same filler under two variants
		// gives separate nodes.
		return attachChild(node, getChosenSlotVariant(*filler.ParentSlot, slots), *filler.Constituent,
		                   filler.RuleVariant);
	});
}

bool CSyntacticStructureBuilder::attachChild(CPreciseConstituent& node, const CSurfaceSlotInstance& slot,
                                             CPreciseConstituent& child, const CRequiredFillingRuleVariant* ruleVariant)
{
	// Here the recursion goes down a level: the child is built for this slot and for the parent's
	// value as it is now. An empty list fails the parent too.
	const CNodeVariantList& variants = GetNodeVariants(child, &slot, &node, ruleVariant);
	if (variants.empty())
		return false;
	if (variants.size() > 1) {
		// Several variants are first checked together, in strict mode, and success keeps them all
		// as fillers of the slot. When that fails, an emergency goes on with the best one alone.
		if (node.CalculateAgreementGrammarValue(slot, variants, TCheckMode::Strict))
			return true;
		if (!IsEmergency)
			return false;
	}
	return node.CheckChildAgreement(slot, *variants[0], getCheckMode());
}
