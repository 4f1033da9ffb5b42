// Dropping the candidate links and the required fillers that the grammar values of a finished structure rule out.

#include "dictionary/forms/RequiredFillingRule.h"
#include "syntax/links/NonTreeLinksGenerator.h"

namespace {

// Takes out of the generator what the given grammar values rule out, and answers whether the tree
// can do without it. Fillers go first, then the tree links that hang on them or don't fit, then
// the links that depended on those, and last the external links. Later steps look up what earlier
// ones recorded as removed, so the order matters. The generator's lists are changed in place, and
// they stay changed when the answer is no.
class CCandidateLinkFilter {
public:
	CCandidateLinkFilter(CNonTreeLinksGenerator& generator, const CPreciseConstituentMap<CGrammarValueSet>& values)
		: generator(generator), values(values)
	{
	}

	bool Run()
	{
		filterRequiredFillers();
		// The restriction stands last in the condition because it may rewrite the link, which is
		// pointless for one that goes anyway.
		removeLinks(generator.Links, [&](CPreciseNonTreeLink& link) {
			return hangsOnRemovedFiller(link) || isRemovedFiller(link.Controller) ||
			       isRemovedFiller(link.ControllerParent) || !RestrictLinkByGrammarValues(link);
		});
		removeDependentLinks();
		// External links wait until the tree links are settled, so that the dependency test sees
		// the full set of removed tree links.
		removeLinks(generator.ExternalLinks, [&](const CPreciseExternalNonTreeLink& link) {
			return hangsOnRemovedFiller(link) || dependsOnRemovedLink(link) || !fitsValues(link);
		});

		// Asked only now, since both tests look for a remaining link that makes up for the removed
		// one.
		return std::ranges::none_of(removedFillers,
		                            [&](const CRequiredFillingEntry& filler) {
										return IsFreeRequiredSlot(*filler.Parent, *filler.ParentSlot);
									}) &&
		       std::ranges::none_of(removedLinks, [&](const CBaseNonTreeLink* link) { return isMissed(*link); });
	}

private:
	CNonTreeLinksGenerator& generator;
	// A constituent without an entry here is not restricted.
	const CPreciseConstituentMap<CGrammarValueSet>& values;
	CArray<CRequiredFillingEntry> removedFillers;
	CBaseNonTreeLinks removedLinks;
	// The same links as in removedLinks, for quick lookup; removeLinks adds to both together.
	CHashSet<const CBaseNonTreeLink*> removedLinkSet;

	// --- Required fillers

	void filterRequiredFillers()
	{
		CRequiredFillingMap& fillers = generator.RequiredFillers;
		for (auto entry = fillers.begin(); entry != fillers.end();) {
			if (IsRequiredFillingEntryValid(entry->second)) {
				++entry;
			} else {
				// Copied before the erasure, which ends the life of the map entry.
				removedFillers.push_back(entry->second);
				entry = fillers.erase(entry);
			}
		}
	}

	// Tests both directions: the parent's values must leave a matching filling rule, and the
	// filler's values must satisfy at least one of its possible variants. A side without values
	// passes, as does a filler without rule variants.
	bool IsRequiredFillingEntryValid(const CRequiredFillingEntry& entry) const
	{
		const CPreciseConstituent& filler = *entry.Constituent;
		const CGrammarValueSet* const ofParent = values.Find(entry.Parent);
		if (ofParent != nullptr && !HasMatchingRequiredFillingRule(&filler, *ofParent))
			return false;
		const CGrammarValueSet* const ofFiller = values.Find(&filler);
		return ofFiller == nullptr || filler.RequiredFillingRuleVariants == nullptr ||
		       std::ranges::any_of(filler.PossibleItems, [&](int variant) {
				   return CGrammarValueExpression::IsSatisfied(
					   filler.GetRequiredFillingVariant(variant).GetFillerExpression(), *ofFiller);
			   });
	}

	// The end may be missing.
	bool isRemovedFiller(const CPreciseConstituent* end) const
	{
		// A missing end matches nothing, because the validity test has dereferenced the
		// constituent of each recorded entry.
		return std::ranges::find(removedFillers, end, &CRequiredFillingEntry::Constituent) != removedFillers.end();
	}
	bool hangsOnRemovedFiller(const CBaseNonTreeLink& link) const
	{
		return isRemovedFiller(link.Proform) || isRemovedFiller(link.ProformParent);
	}

	// --- Links

	// From the last to the first; the others keep their order.
	template <class TLinks, class TMustGo>
	void removeLinks(TLinks& links, TMustGo mustGo)
	{
		// Going backwards, an erasure shifts only links that were already looked at. With three
		// links i takes 2, 1 and 0; with none the body is not entered.
		for (std::size_t i = links.size(); i-- > 0;) {
			if (mustGo(*links[i])) {
				removedLinks.push_back(links[i]);
				removedLinkSet.insert(links[i]);
				links.erase(links.begin() + i);
			}
		}
	}

	// A link that doesn't fit becomes the first of its variants that does.
	bool RestrictLinkByGrammarValues(CPreciseNonTreeLink& link) const
	{
		// With no values for either end the link and its variants stay untouched.
		const CGrammarValueSet* const ofProform = values.Find(link.Proform);
		const CGrammarValueSet* const ofController = values.Find(link.Controller);
		if (ofProform == nullptr && ofController == nullptr)
			return true;
		const auto fits = [&](const CPreciseNonTreeLink& variant) {
			// An end without given values is tested with the grammar value that it already has.
			return variant.Model->CheckGrammarValuePair(ofProform != nullptr ? *ofProform : link.Proform->GrammarValue,
			                                            ofController != nullptr ? *ofController
			                                                                    : link.Controller->GrammarValue);
		};

		// The variants are thinned out even if the link itself fits, so that those left over all
		// agree with the values.
		auto& variants = link.VariantList;
		for (int i = variants.size() - 1; i >= 0; --i) {
			if (!fits(*variants[i]))
				variants.erase(&variants[i]);
		}
		if (fits(link))
			return true;
		if (variants.empty())
			return false;
		// The link takes over the first fitting variant, which then leaves the list so as not to
		// be offered twice. If A doesn't fit but B and C do, the link becomes B and keeps C as its
		// variant.
		link.Model = variants[0]->Model;
		link.ProformSlot = variants[0]->ProformSlot;
		link.Quality = variants[0]->Quality;
		variants.erase(variants.begin());
		return true;
	}

	bool fitsValues(const CPreciseExternalNonTreeLink& link) const
	{
		const CGrammarValueSet* const ofProform = values.Find(link.Proform);
		// Only the proform can have given values here; the controller's value comes from the link
		// itself.
		return ofProform == nullptr || link.Model->CheckGrammarValuePair(*ofProform, link.GetControllerGrammarValue());
	}

	bool dependsOnRemovedLink(const CBaseNonTreeLink& link) const
	{
		const auto isRemoved = [&](const CBaseNonTreeLink* other) { return removedLinkSet.contains(other); };
		// A missing base is never found, since the set holds only links taken from the lists.
		return isRemoved(link.BaseLink) || std::ranges::any_of(link.GoesThrough, isRemoved) ||
		       std::ranges::any_of(link.AdditionalDependencies, isRemoved);
	}

	// A link goes with those that it needs, and with the last one of those that it requires upon itself.
	void removeDependentLinks()
	{
		// Repeats until a pass removes nothing. If A is gone and B needs it, the first pass raises
		// the count from 1 to 2, and the second leaves it at 2 and ends the loop.
		for (std::size_t settled = 0; settled != removedLinks.size();) {
			settled = removedLinks.size();
			removeLinks(generator.Links, [&](const CPreciseNonTreeLink& link) { return dependsOnRemovedLink(link); });
			// By index, because removing a base appends to this very list; that base then gets its
			// turn in the same loop.
			for (std::size_t i = 0; i < removedLinks.size(); ++i) {
				const CBaseNonTreeLink* const base = removedLinks[i]->BaseLink;
				// The base goes only if the lost link was required and no equal one still builds
				// on that base.
				if (base == nullptr || removedLinkSet.contains(base) || !isRequiredAndGone(*removedLinks[i]))
					continue;
				removeLinks(generator.Links, [&](const CPreciseNonTreeLink& link) { return &link == base; });
				Verify(removedLinkSet.contains(base), "a base link is not among the links of the tree");
			}
		}
	}

	// --- What is left

	template <class TTest>
	bool hasRemainingLink(TTest test) const
	{
		return std::ranges::any_of(generator.Links, test) || std::ranges::any_of(generator.ExternalLinks, test);
	}

	bool HasEquivalentLink(const CBaseNonTreeLink& link) const
	{
		return hasRemainingLink([&](const CBaseNonTreeLink* other) {
			// A link with a base can be replaced only on the same base, one without a base by any
			// link with an equal model.
			return (link.BaseLink == nullptr || other->BaseLink == link.BaseLink) && other->Model->IsEqual(*link.Model);
		});
	}
	bool isRequiredAndGone(const CBaseNonTreeLink& link) const { return link.IsRequired && !HasEquivalentLink(link); }

	bool IsFreeRequiredSlot(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot) const
	{
		// The generator judges the slot by itself; the remaining links are searched for one that
		// would still put a proform into that position.
		return generator.IsSlotActiveAndFree(parent, slot) && !hasRemainingLink([&](const CBaseNonTreeLink* link) {
				   return link->ProformParent == &parent && link->AttachesProform() &&
			              FillsSamePosition(slot, *link->ProformSlot);
			   });
	}

	bool isPronounWithoutController(const CPreciseConstituent& pronoun) const
	{
		// Links whose controller kind is Constituent don't count as a source of the class, just as
		// in BuildClassReplicatingGroups.
		return pronoun.PreciseModel->HasOnlyControlledClasses() && !hasRemainingLink([&](const CBaseNonTreeLink* link) {
				   return link->Proform == &pronoun && link->Model->IsClassReplicating() &&
			              link->Model->GetControllerKind() != CBaseNonTreeLink::TControllerKind::Constituent;
			   });
	}

	// Whether the tree can't do without a link that was removed.
	bool isMissed(const CBaseNonTreeLink& link) const
	{
		if (link.AttachesProform() && IsFreeRequiredSlot(*link.ProformParent, *link.ProformSlot))
			return true;
		if (link.Model->GetControllerKind() == CBaseNonTreeLink::TControllerKind::Pronoun &&
		    isPronounWithoutController(*link.Proform))
			return true;
		// Required links with a base were dealt with in removeDependentLinks, which gave up the
		// base instead.
		return link.BaseLink == nullptr && isRequiredAndGone(link);
	}
};

} // namespace

bool CNonTreeLinksGenerator::FilterByStructureGrammarValues(const CPreciseConstituentMap<CGrammarValueSet>& values)
{
	// Without any values there is nothing to rule out, so the lists are left alone.
	return values.empty() || CCandidateLinkFilter(*this, values).Run();
}
