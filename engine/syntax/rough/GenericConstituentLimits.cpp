// The limits of the profile keep the graph small: only the best fillers, parents and readings of a word stay.

#include "context/EngineContext.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/trees/TextMarkupChecker.h"

namespace {

// Competing children or parents.
class CLinkRanking {
public:
	struct CEntry {
		int Id;
		CQuality Quality;
	};

	// Impossible ones don't compete.
	void Add(int id, CQuality quality)
	{
		// An entry left out here is missing from BestFirst as well, so the loops that cut by rank
		// don't touch it.
		if (quality.IsPossible())
			entries.push_back({id, quality});
	}
	std::span<const CEntry> BestFirst()
	{
		// Equal qualities are ordered by id, so the cut doesn't depend on the order in which
		// entries were added. The span returned points into this object and holds until the next
		// Add.
		std::ranges::sort(entries, [](const CEntry& a, const CEntry& b) {
			return a.Quality != b.Quality ? a.Quality > b.Quality : a.Id < b.Id;
		});
		return entries;
	}

private:
	CShortArray<CEntry, 16> entries;
};

// The slots that the markup of the text prescribes for a word. Another reading takes its place only if it can have
// them.
class CMarkedHomonymLink {
public:
	// The markup binds only if the word now has a parent that the markup allows. If it has none,
	// there is nothing for a rival to take over, and any rival is admitted.
	explicit CMarkedHomonymLink(const CGenericConstituent& word)
		: markup(CTextMarkupChecker::Current()),
		  isBinding(
			  markup.HasMarkup() &&
			  std::ranges::any_of(word.Parents,
	                              [&](int id) { return markup.IsLinkAllowed(word.Graph->GetConstituent(id), word); })),
		  surfaceSlot(markup.GetMarkupSurfaceSlot(word)),
		  semanticSlot(markup.GetMarkupSemanticSlot(word))
	{
	}

	bool Admits(const CGenericConstituent& rival) const
	{
		const bool namesSlot = surfaceSlot != UndefinedSurfaceSlot || semanticSlot != UndefinedSemanticSlot;
		// While the markup binds, a rival without parents is refused, as no link of its own can
		// meet the demand.
		return !isBinding || std::ranges::any_of(rival.Parents, [&](int id) {
			const CGenericConstituent& parent = rival.Graph->GetConstituent(id);
			return markup.IsLinkAllowed(parent, rival) &&
			       (!namesSlot || parent.HasAttachedChildInSlot(rival, surfaceSlot, semanticSlot));
		});
	}

private:
	// Must stay the first member: members are initialised in the order of declaration, and the
	// others are worked out from it.
	const CTextMarkupChecker markup;
	const bool isBinding;
	const std::uint16_t surfaceSlot;
	const std::uint16_t semanticSlot;
};

} // namespace

// What a candidate brings to any of its links.
static CQuality rateLinkCandidate(const CGenericConstituent& candidate)
{
	return candidate.GetBestEllipsisQuality() + candidate.NGrammsQuality;
}

// --- Fillers

static void cutWorstFillersOfSlot(CGenericConstituent& parent, const CGenericChildSlot& slot, CDynamicBitSet& cut)
{
	CLinkRanking fillers;
	for (const int id : parent.Children) {
		const CGenericConstituent& child = parent.Graph->GetConstituent(id);
		if (parent.IsAttached(id, slot.Index))
			fillers.Add(id, parent.CalculateAttachmentQuality(child, slot).TotalQuality + rateLinkCandidate(child));
	}
	// A negative setting is taken as zero, because std::views::drop must not get a negative count.
	// With a limit of 3 and five ranked fillers, the last two are cut.
	const int limit = std::max(parent.Graph->Settings.MaxNumberOfFillers, 0);
	for (const CLinkRanking::CEntry& filler : fillers.BestFirst() | std::views::drop(limit)) {
		// Closes this slot alone to the child. Whether the child leaves the parent is decided by
		// the caller after all slots are done.
		parent.SlotFillerTable.SetCode(filler.Id, slot.Index, TFillerCode::AgreementFailed);
		cut.Add(filler.Id);
	}
}

void CGenericConstituent::LimitFillersPerSlot()
{
	// No slot can have more fillers than there are children, so within the limit nothing needs to
	// be ranked.
	if (Children.Count() <= Graph->Settings.MaxNumberOfFillers)
		return;
	CDynamicBitSet cut;
	for (const int index : FilledSlots) {
		const CChildSlot& slot = Model->ChildSlots[index];
		// Slots that take several fillers at once are left out, since their fillers don't compete
		// with each other.
		if (!slot.GetSlot().AllowsMultipleFilling() && slot.SlotInstance->GetRequiredClass() != UndefinedClass)
			cutWorstFillersOfSlot(*this, slot, cut);
	}
	for (const int id : cut) {
		// A child cut from one slot may still be attached in another and then stays.
		if (!SlotFillerTable.RowHasCode(id, TFillerCode::Attached))
			Children.Remove(id);
	}
}

// --- Parents

static CQuality rateBestLinkToParent(const CGenericConstituent& parent, const CGenericConstituent& child,
                                     std::uint16_t markedSlot)
{
	CQuality best = ImpossibleQuality;
	for (const CGenericChildSlot& slot : parent.Model->ChildSlots) {
		if (!parent.IsAttached(child.Id, slot.Index) || !slot.IsLive())
			continue;
		CQuality quality = parent.CalculateAttachmentQuality(child, slot).TotalQuality + rateLinkCandidate(parent);
		// Added to this slot's rating alone, so a slot that agrees with the markup can still give
		// the parent a good best link.
		if (markedSlot != UndefinedSurfaceSlot && markedSlot != slot.GetSlotNumber())
			quality += FailureQuality;
		best = std::max(best, quality);
	}
	return best;
}

static CLinkRanking rankParentCandidates(const CGenericConstituent& child)
{
	const auto markup = CTextMarkupChecker::Current();
	const std::uint16_t markedSlot = markup.GetMarkupSurfaceSlot(child);
	CLinkRanking parents;
	for (const int id : child.Parents) {
		if (const CGenericConstituent& parent = child.Graph->GetConstituent(id); parent.IsAlive())
			parents.Add(id, rateBestLinkToParent(parent, child, markedSlot));
	}
	return parents;
}

void CGenericConstituent::LimitParents()
{
	const GenericGraphSettings& settings = Graph->Settings;
	if (Parents.Count() <= settings.MaxNumberOfParents)
		return;
	CLinkRanking ranking = rankParentCandidates(*this);
	const std::span<const CLinkRanking::CEntry> parents = ranking.BestFirst();

	// Brackets may be the parent of all that they enclose, so they use up no place.
	int count = 0;
	// Finds the parent that takes the last place. With a limit of 2 and the ranking A, enclosing
	// brackets, B, C, the brackets aren't counted, B is the last counted and just C is at risk.
	const auto lastCounted = std::ranges::find_if(parents, [&](const CLinkRanking::CEntry& entry) {
		const CGenericConstituent& parent = Graph->GetConstituent(entry.Id);
		const bool encloses = parent.IsBracketed() && parent.CoreBegin <= CoreBegin && CoreEnd <= parent.CoreEnd;
		return !encloses && ++count == settings.MaxNumberOfParents;
	});
	// Without the brackets there are too few parents to reach the limit.
	if (lastCounted == parents.end())
		return;

	// Parents beyond the limit that are nearly as good also stay. If the last counted has -20 and
	// the setting is -10, those below -30 go.
	const CQuality threshold = lastCounted->Quality + settings.ParentAttachmentQualityThreshold;
	for (const CLinkRanking::CEntry& entry : std::span(lastCounted + 1, parents.end())) {
		if (entry.Quality < threshold) {
			Parents.Remove(entry.Id);
			// The child is taken out of the parent's Children too, so the two ends agree.
			Graph->GetConstituent(entry.Id).Children.Remove(Id);
		}
	}
	// The parents have changed, so what was gathered from them has to be worked out again.
	RefreshParentSideGrammemes();
}

// --- Homonyms

static bool competesAsHomonym(const CGenericConstituent& word)
{
	return word.HasCore() && !word.IsBracketed() && word.IsAlive();
}

// As more than something that has moved there.
static bool hasPlaceOfItsOwn(const CGenericConstituent& word)
{
	return std::ranges::any_of(word.Parents, [&](int id) {
		const CGenericConstituent& parent = word.Graph->GetConstituent(id);
		return std::ranges::any_of(parent.FilledSlots, [&](int index) {
			// A single attachment in a slot of another type than a movement result is enough.
			return parent.IsAttached(word.Id, index) &&
			       parent.Model->ChildSlots[index].GetSlot().GetType() != TSurfaceSlotType::MovementResult;
		});
	});
}

static bool isAttachedInIdiom(const CGenericConstituent& word)
{
	return std::ranges::any_of(word.Parents, [&](int id) {
		const CGenericConstituent& parent = word.Graph->GetConstituent(id);
		return parent.IsAlive() && std::ranges::any_of(parent.Model->ChildSlots, [&](const CGenericChildSlot& slot) {
				   return parent.IsAttached(word.Id, slot.Index) &&
			              slot.GetSlot().GetType() == TSurfaceSlotType::Idiomatic;
			   });
	});
}

void CGenericConstituent::FilterDominatedHomonym()
{
	const CQuality threshold = Graph->Settings.HomonymQualityThreshold;
	// A word whose own quality is above the threshold is not questioned, and neither is one that
	// is part of an idiom, however strong its rivals.
	if (!competesAsHomonym(*this) || NGrammsQuality > threshold || isAttachedInIdiom(*this))
		return;
	const CMarkedHomonymLink markedLink(*this);
	// A rival must cover the same core and hyphenoid and be better by more than the threshold
	// takes off. With a threshold of -20, a word at -30 is open to question, and a rival needs
	// more than -10. The link checks, which go through parents and slots, come last.
	const bool isDominated = std::ranges::any_of(Graph->Constituents, [&](const CGenericConstituent* rival) {
		return rival != this && rival->CoreBegin == CoreBegin && rival->CoreEnd == CoreEnd &&
		       rival->HyphenoidId == HyphenoidId && rival->NGrammsQuality > NGrammsQuality - threshold &&
		       competesAsHomonym(*rival) && hasPlaceOfItsOwn(*rival) && markedLink.Admits(*rival);
	});
	if (isDominated)
		Clear();
}
