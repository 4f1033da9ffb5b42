/*
 * Keeps the links of a syntactic structure tied to its own tree, and rates the two together. Links
 * are cloned from a link set or another structure, and their ends still point into the old tree
 * until they are rebound by the identity of the constituents. The rating reads the tree and
 * compares link ends with its nodes by address, so it has to come after rebinding. It fills a
 * total and a dependent share, and readings are compared by the difference.
 */
#include "syntax/trees/SyntacticStructure.h"

#include "syntax/models/QualityCalculator.h"

namespace {

// For each link between words of the text, up to a limit.
constexpr CQuality BonusForLexicalSlotLink = CQuality::FromReal(0.2);
constexpr CQuality MaxLexicalSlotBonus = QualityUnit;
// For each further thing in earlier sentences that pronouns refer to.
constexpr CQuality FurtherExternalControllerPenalty = CQuality::FromReal(-0.1);

// The clones let go of the links they were derived from, but keep their ends, which may still lie
// in another tree.
template <class TLink>
CArray<TLink*> cloneAsPlainLinks(std::span<TLink* const> links)
{
	CArray<TLink*> clones;
	clones.reserve(links.size());
	for (const TLink* const link : links) {
		TLink* const clone = link->Clone();
		clone->BaseLink = nullptr;
		clone->GoesThrough.clear();
		clone->AdditionalDependencies.clear();
		clones.push_back(clone);
	}
	return clones;
}

// Reaches both kinds of links through their common base, those within the sentence first.
template <class TVisit>
void visitLinksOfStructure(const CSyntacticStructure& structure, TVisit visit)
{
	for (CBaseNonTreeLink* const link : structure.NonTreeLinks)
		visit(*link);
	for (CBaseNonTreeLink* const link : structure.ExternalNonTreeLinks)
		visit(*link);
}

bool hasProperLinkForClass(const CPreciseNonTreeLinks& links, const CPreciseConstituent* proform)
{
	return std::ranges::any_of(links, [&](const CPreciseNonTreeLink* link) {
		return link->Proform == proform && !link->IsImproperLink && link->Model->IsClassReplicating();
	});
}

// The proform with all below it and the link to its parent.
CQuality getQualityOfAttachedProform(const CPreciseNonTreeLink& link)
{
	// The child is found by address, so link and tree must already belong together. A proform that
	// is not attached to its parent ends in an internal error.
	for (const CPreciseChildSlot& slot : link.ProformParent->Children) {
		if (&slot.Child() == link.Proform)
			return slot.Head().GetRankingKey();
	}
	GenerateInternalError("the proform of a common child is no child of its parent");
}

} // namespace

// OriginalTree leads back to the first tree even after several steps: if B is made from A and C
// from B, both name the root of A.
CSyntacticStructure::CSyntacticStructure(CPreciseConstituent& root, const CSyntacticStructure& source)
	: Root(&root),
	  OriginalTree(source.OriginalTree != nullptr ? source.OriginalTree : source.Root),
	  OriginalNonTreeLinkSet(source.OriginalNonTreeLinkSet),
	  IsEmergencySentence(source.IsEmergencySentence),
	  IsEmergencyLinkSet(source.IsEmergencyLinkSet),
	  Quality(source.Quality)
{
	using enum TStructureComponent;
	// The kept parts cannot be worked out from the new tree. The tree, link and constraint
	// qualities are dropped here, and CalculateQuality sets them again.
	Quality.KeepOnly({EllipsisQuality, Collocations, LeftBracketOrder, ControllerMarkupPenalty});
	copyLinks(source.NonTreeLinks, source.ExternalNonTreeLinks);
	RebindLinks();
}

CSyntacticStructure* CSyntacticStructure::Clone() const
{
	// The member-wise copy still shares the root and the links with this structure. Both are
	// replaced before the links are rebound, or the clone would change links that are not its own.
	auto* const clone = new CSyntacticStructure(*this);
	clone->Root = Root->CloneSubtree();
	clone->copyLinks(NonTreeLinks, ExternalNonTreeLinks);
	clone->RebindLinks();
	return clone;
}

// --- Links

void CSyntacticStructure::copyLinks(std::span<CPreciseNonTreeLink* const> links,
                                    std::span<CPreciseExternalNonTreeLink* const> externalLinks)
{
	// Former links only leave the lists; they are not deleted here.
	NonTreeLinks = cloneAsPlainLinks(links);
	ExternalNonTreeLinks = cloneAsPlainLinks(externalLinks);
}

void CSyntacticStructure::SetLinks(const CNonTreeLinkSetResult& linkSet)
{
	// The qualities still describe the former links until CalculateQuality runs.
	copyLinks(linkSet.Links, linkSet.ExternalLinks);
	IsEmergencyLinkSet = linkSet.IsEmergency;
}

void CSyntacticStructure::RebindLinks()
{
	if (NonTreeLinks.empty() && ExternalNonTreeLinks.empty())
		return;
	// Maps the identity of each constituent to its node in this tree, so that a link end can be
	// exchanged for its counterpart.
	CIdentityMap<CPreciseConstituent*> tree;
	Root->RegisterSubtreeByOriginal(tree);
	visitLinksOfStructure(*this, [&](CBaseNonTreeLink& link) { link.RemapConstituents(tree); });
}

bool CSyntacticStructure::CheckLinks() const
{
	if (NonTreeLinks.empty() && ExternalNonTreeLinks.empty())
		return true;
	CPreciseConstituentSet tree;
	CollectHeadTree(*Root, tree);
	const auto isPlain = [&](const CBaseNonTreeLink* link) { return link->IsPlainLinkWithin(tree); };
	// An improper link of a class-replicating model cannot stand alone. It needs a proper link of
	// such a model with the same proform somewhere in the list.
	const auto lacksProperLink = [&](const CPreciseNonTreeLink* link) {
		return link->IsImproperLink && link->Model->IsClassReplicating() &&
		       !hasProperLinkForClass(NonTreeLinks, link->Proform);
	};
	return std::ranges::all_of(NonTreeLinks, isPlain) && std::ranges::all_of(ExternalNonTreeLinks, isPlain) &&
	       std::ranges::none_of(NonTreeLinks, lacksProperLink);
}

void CSyntacticStructure::GetNonTreeLinksExceptCommonChild(CPreciseNonTreeLinks& links) const
{
	// The target must not be NonTreeLinks itself, which would be emptied before it is read. The
	// order of the links is kept.
	links.clear();
	std::ranges::remove_copy_if(NonTreeLinks, std::back_inserter(links), &CBaseNonTreeLink::SharesCommonChild);
}

void CSyntacticStructure::GetCommonChildLinks(CPreciseNonTreeLinks& links) const
{
	links.clear();
	std::ranges::copy_if(NonTreeLinks, std::back_inserter(links), &CBaseNonTreeLink::SharesCommonChild);
}

// --- Qualities

int CountLexicalSlotLinks(const CPreciseConstituent& constituent)
{
	using enum TSurfaceSlotType;
	int count = 0;
	for (const CPreciseChildSlot& slot : constituent.Children) {
		const TSurfaceSlotType type = slot.GetSlot().GetType();
		// A child in a grammar slot, or one that is not overt, cuts off everything below it. Other
		// slot types add nothing themselves, but the count goes on beneath them. A lexical child
		// with one lexical and one grammar child of its own gives 2.
		if (slot.Child().IsOvert() && type != Grammar)
			count += (type == Lexical || type == MovementResult ? 1 : 0) + CountLexicalSlotLinks(slot.Child());
	}
	return count;
}

void CSyntacticStructure::CalculateQuality()
{
	using enum TStructureComponent;
	const CQualityParameters& parameters = Root->GetQualityCalculator().Parameters();
	const auto when = [](bool condition, CQuality quality) { return condition ? quality : CQuality(); };

	Quality.Set(ConstituentTreeQuality, Root->BestSubtreeQuality);
	// Both penalties may apply at once, and without either the component is set back to zero.
	Quality.Set(AdditionalConstraintsQuality,
	            when(!Root->IsSuccessfullyChecked, parameters.OriginalTreeExtraConditionsPenalty) +
	                when(IsEmergencySentence, parameters.EmergencySentencePenalty));

	CQuality ofLinks = when(IsEmergencyLinkSet, parameters.EmergencyNonTreeLinkSetPenalty);
	LinksFinalQuality = {};
	// Every link counts in the total. LinksFinalQuality leaves out the anaphoric ones, and also
	// the emergency penalty with which the total begins.
	visitLinksOfStructure(*this, [&](const CBaseNonTreeLink& link) {
		ofLinks += link.GetFinalQuality();
		if (!link.IsOfType(TNonTreeLinkType::Anaphoric) && !link.IsOfType(TNonTreeLinkType::AnaphoricEntity))
			LinksFinalQuality += link.GetFinalQuality();
	});
	Quality.Set(NonTreeLinksQuality, ofLinks + CalculateExternalControllersPenalty());

	// Counting in the original tree keeps the bonus independent of what was changed in making this
	// one. Three links give 0.6, unless the upper limit is lower.
	LexicalSlotBonus =
		std::min(MaxLexicalSlotBonus,
	             BonusForLexicalSlotLink * CountLexicalSlotLinks(OriginalTree != nullptr ? *OriginalTree : *Root));
	// Poor agreement with an aligned text counts as zero, so it cannot eat into the lexical bonus.
	StatisticalQuality =
		std::max(CQuality(), Root->SumLinkQualityComponent(TLinkComponent::ParallelAnalysis)) + LexicalSlotBonus;
	CalculateDependentQuality();
}

CQuality CSyntacticStructure::CalculateExternalControllersPenalty() const
{
	CShortArray<const CConstituent*, 8> controllers;
	for (const CPreciseExternalNonTreeLink* const link : ExternalNonTreeLinks) {
		if (link->IsOfType(TNonTreeLinkType::Anaphoric))
			AddOnce(controllers, link->Controller);
	}
	// The first controller is free. Pronouns that refer to two different things cost 0.1, and
	// those that all refer to one cost nothing. The bound covers the case of no controllers, where
	// the difference is -1.
	return FurtherExternalControllerPenalty * std::max(0, controllers.size() - 1);
}

void CSyntacticStructure::CalculateDependentQuality()
{
	using enum TStructureComponent;
	// The tree's quality includes each attached proform of a common child, so that part and its
	// link are gathered here to be taken off again. If the total is 5, the proform 1.2 and the
	// link 0.3, then 3.5 remains, before any statistical diathesis. An improper link contributes
	// only its own quality.
	DependentQuality = {};
	DependentQuality.Add(StatisticalDiathesis, Root->SumLinkQualityComponent(TLinkComponent::StatisticalDiathesis));
	for (const CPreciseNonTreeLink* const link : NonTreeLinks) {
		if (!link->SharesCommonChild())
			continue;
		if (!link->IsImproperLink)
			DependentQuality.Add(ConstituentTreeQuality, getQualityOfAttachedProform(*link));
		DependentQuality.Add(NonTreeLinksQuality, link->GetFinalQuality());
	}
}
