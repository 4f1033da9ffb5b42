// Narrowing a whole graph: to the trees without refused constituents, and to those that are nearly as good as the best.

#include "syntax/precise/PreciseConstituent.h"

#include "context/EngineContext.h"
#include "syntax/precise/FillerListBuilder.h"

namespace {

bool recheckWithFillersLeft(CPreciseConstituent& constituent, TCheckFailures failures)
{
	// The conjunction models depend on the fillers that are left, so they are narrowed before the
	// constituent is evaluated.
	if (constituent.FilterConjunctionModels(constituent, CPreciseConstituent::TConjunctValues::Kept, failures))
		return constituent.CheckAndEvaluate(TCheckMode::Strict, failures);
	constituent.LogFailure(failures, u"Copy conjunction links failed");
	return false;
}

// The log keeps the trace only of a check that fails.
bool recheckWithTrace(CPreciseConstituent& constituent)
{
	CXmlLog& log = GetCurrentDebugLog();
	const CXmlLogNodeScope node(&log, log.IsEnabled(), u"FilterSyntacticGraph", {}, nullptr,
	                            XNF_KeepOrder | XNF_CanRollback);
	constituent.LogFailureLink(TCheckFailures::Logged, u"Constituent");
	const bool stands = recheckWithFillersLeft(constituent, TCheckFailures::Logged);
	if (!stands && log.IsEnabled())
		log.KeepRollbackNode();
	return stands;
}

bool survivesSyntacticFilter(CPreciseConstituent& constituent, CPreciseConstituentMap<bool>& memo, int debugId)
{
	if (!constituent.IsUsable())
		return false;
	// Children come first, because the recheck below must see only the fillers that have passed.
	// One slot left without fillers is enough to refuse the constituent.
	for (int slot = 0; slot < constituent.ChildCount(); ++slot) {
		if (constituent.FilterSlotFillersForSyntacticGraph(slot, memo, debugId) == TFilterResult::NonePassed)
			return false;
	}
	const bool isTraced = constituent.IsOvert() && constituent.GenericConstituent->Id == debugId;
	return isTraced ? recheckWithTrace(constituent) : recheckWithFillersLeft(constituent, TCheckFailures::Silent);
}

} // namespace

bool FilterSyntacticGraph(CPreciseConstituent& root, CPreciseConstituentMap<bool>& memo, int debugId)
{
	// Filtering changes constituents in place, and a shared one is reached from several parents,
	// so each is judged once and the answer is reused.
	if (const bool* const known = memo.Find(&root))
		return *known;
	return memo.Add(&root, survivesSyntacticFilter(root, memo, debugId));
}

TFilterResult CPreciseConstituent::FilterForSemanticGraph(CPreciseConstituentMap<TFilterResult>& memo)
{
	using enum TFilterResult;
	if (!IsUsable())
		return NonePassed;
	if (const TFilterResult* const known = memo.Find(this))
		return *known;

	TFilterResult result = AllPassed;
	// Also notes that a child has changed. A child that lost some of its own fillers stays in the
	// slot, but its parent must still be evaluated again, and so must those above, since the
	// result becomes SomeDropped all the way up.
	const auto survives = [&](const CPreciseFillerLink& link) {
		const TFilterResult ofChild = link.Child->FilterForSemanticGraph(memo);
		if (ofChild != AllPassed)
			result = SomeDropped;
		return ofChild != NonePassed;
	};
	for (int slot = 0; slot < ChildCount(); ++slot) {
		if (FilterSlotFillers(slot, survives) == NonePassed)
			return memo.Add(this, NonePassed);
	}
	// Where all passed, the old evaluation still holds and is kept.
	if (result == SomeDropped && !Reevaluate(TCheckMode::Strict))
		result = NonePassed;
	return memo.Add(this, result);
}

// Leaves for each constituent the smallest loss among all paths to it. With 0 at the root, a head
// of 50 and a filler of 47, the filler gets -3, and a loss of 2 further down makes -5. If another
// path later gives -1 in place of -3, the value is replaced and everything below is walked again;
// an equal or worse path stops at once.
void MapConstituentsToQualityLoss(const CPreciseConstituent& root, CQuality quality,
                                  CPreciseConstituentMap<CQuality>& qualities)
{
	const CQuality* const known = qualities.Find(&root);
	if (known != nullptr && *known >= quality)
		return;
	qualities[&root] = quality;
	for (const CPreciseChildSlot& slot : root.Children) {
		const CQuality ofHead = slot.Head().GetRankingKey();
		for (const CPreciseFillerLink& link : slot.Fillers())
			MapConstituentsToQualityLoss(*link.Child, quality + (link.GetRankingKey() - ofHead), qualities);
	}
}

CPreciseConstituent* CopySubtreeWithinMargin(const CPreciseConstituent& root,
                                             const CPreciseConstituentMap<CQuality>& margins,
                                             CPreciseConstituentMap<CPreciseConstituent*>& copies)
{
	const CQuality* const margin = margins.Find(&root);
	// A margin is a loss, so it can't be above zero. This also ensures that the head of each slot
	// is within it.
	Verify(margin != nullptr && *margin <= CQuality(), "a constituent has no margin, or a positive one");
	if (CPreciseConstituent* const* const known = copies.Find(&root)) {
		Verify(*known != nullptr, "a constituent is its own descendant");
		return *known;
	}
	// The null marks a copy in progress, so meeting it again below means a cycle. The reference is
	// written only after the recursion has added more copies, so the map must keep it valid as it
	// grows.
	CPreciseConstituent*& finished = copies.Add(&root, nullptr);

	CPreciseConstituent* const copy =
		CPreciseConstituent::ConstructCopy(root, CPreciseConstituent::TFillerLists::Shared);
	copy->RenewIdentity();
	for (CPreciseChildSlot& slot : copy->Children) {
		// With a head of 50 and a margin of -10, a filler of 40 is kept and one of 39 ends the
		// loop. Stopping there relies on the fillers being ordered from best to worst.
		const CQuality worst = slot.Head().GetRankingKey() + *margin;
		CFillerListBuilder kept;
		for (const CPreciseFillerLink& link : slot.Fillers()) {
			if (link.GetRankingKey() < worst) {
				copy->AreSlotVariantsPrepared = false;
				break;
			}
			kept.Append(*link.CopyWithChild(*CopySubtreeWithinMargin(*link.Child, margins, copies)));
		}
		// Until now the slot shared its list with the original, which is read in the loop; only
		// the copy gets the new one.
		slot.FillerVariants = kept.Finish();
	}
	// Has to wait until all slots have their new fillers.
	copy->UpdateChildrenState();
	return finished = copy;
}
