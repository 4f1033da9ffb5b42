// The main pass: links are proposed all over the graph, and the constituents are held to those that stand.

#include "syntax/collocations/PreciseCollocationChecker.h"
#include "syntax/control/GraphControlChecker.h"
#include "syntax/control/GraphNarrowing.h"
#include "syntax/links/RequiredFillingRules.h"

namespace {

// Grows with the graph up to a ceiling: 10 constituents allow 60 links, and from 490 constituents
// on the budget stays at 1500.
int getLinkBudgetOfGraph(int constituentCount) { return std::min(3 * constituentCount + 30, 1500); }

// Needs at least one root. Rating and reordering are switched off, so this early run only finds
// failures; the full check of collocations follows at the end of Check.
void refuseWordsWithoutTheirIdioms(CGraphControlChecker::CRoots roots)
{
	auto checker = CPreciseCollocationChecker::ForUnlinkedTrees(*roots.front());
	checker.DoCheckIdiomClasses = true;
	checker.DoApplyQualities = false;
	checker.DoReorderFillerVariants = false;
	checker.CheckGraph(roots);
	for (CPreciseConstituent* const failed : checker.FailedConstituents)
		failed->IsAlive = false;
}

void removeRootsWithoutTrees(CPreciseConstituents& roots, int debugId)
{
	CPreciseConstituentMap<bool> memo;
	// Goes backwards, so that erasing a root doesn't shift those still to be visited. The memo is
	// shared by all the roots, which may have subtrees in common.
	for (auto index = std::ssize(roots) - 1; index >= 0; --index) {
		if (!FilterSyntacticGraph(*roots[index], memo, debugId))
			roots.erase(roots.begin() + index);
	}
}

} // namespace

// Runs the whole pass and may leave the list of roots empty. The order of the steps matters:
// marks, attachments, links, then the narrowing and the penalties that rest on the links.
void CGraphControlChecker::Check(CPreciseConstituents& roots)
{
	if (roots.empty())
		return;
	// Everything below walks Marks.Constituents, so the marks come first.
	Marks.MarkConstituents(roots, CConstituentMarks::TParentOccurrences::Collected);
	narrowByPlaces();
	refuseWordsWithoutTheirIdioms(roots);
	collectAttachments(roots);

	proposeLinks();
	// Has to wait until the sweeps are over, because each recheck sets IsAlive again and would
	// wipe out this verdict.
	for (CPreciseConstituent* const constituent : sweptConstituents()) {
		if (constituent->IsUsable())
			checkDescendantRules(*constituent);
	}
	// Where the budget has run out, a link or a constituent may lack support only because nobody has looked.
	if (sweptCount == std::ssize(Marks.Constituents) && liveLinkCount > 0)
		keepConfirmedLinks();
	confirmedLinks.clear();
	// Constituents beyond the swept ones weren't checked to the end, so no verdict against them
	// stands. The range is empty if the budget has lasted.
	for (CPreciseConstituent* const constituent : std::span(Marks.Constituents).subspan(sweptCount))
		constituent->IsAlive = true;

	// Works on the links that are left, and before ApplyControlPenalties, which reads the
	// qualities raised here.
	UpdateControllerVariantQualities();
	ApplyParentCapitalization(roots, TCheckMode::Strict);
	restrictFromBelow();
	ApplyControlPenalties();

	removeRootsWithoutTrees(roots, DebugConstituentId);
	// The filter may have removed the last root, and front() needs one.
	if (!roots.empty())
		CPreciseCollocationChecker::ForUnlinkedTrees(*roots.front()).CheckGraph(roots);
	WriteGraphToXml(roots, TGraphKind::Ordinary);
}

void CGraphControlChecker::narrowByPlaces()
{
	for (CPreciseConstituent* const constituent : Marks.Constituents) {
		if (!NarrowGrammarValueByMarks(constituent->GrammarValue, Marks[*constituent]))
			constituent->IsAlive = false;
		// The grammar value may just have been narrowed, so slot variants prepared for the old
		// value no longer hold.
		constituent->AreSlotVariantsPrepared = false;
	}
}

void CGraphControlChecker::collectAttachments(CRoots roots)
{
	ellipsisChecker.Check(roots);
	// Attachments are keyed by the original constituent, so its copies share them. Those of an
	// earlier run are dropped here.
	Attachments.clear();
	for (const auto& [parent, attachment] : ellipsisChecker.Attachments)
		Attachments.Add(parent->OriginalConstituent, attachment);
	for (CPreciseConstituent* const constituent : Marks.Constituents)
		FillRequiredSlots(Attachments, *constituent);

	// Each attachment is registered as a proform under its parent, slot and model, so the search
	// for proforms can look up its place.
	for (const auto& [identity, attachment] : Attachments) {
		const CProformKey key = {.Parent = GetControlIdentity(*attachment.Parent),
		                         .Slot = attachment.ParentSlot,
		                         .Anchor = &attachment.Constituent->GetGenericModel()};
		RegisterSubstitutedProform(key, *attachment.Parent, *attachment.Constituent);
	}
}

// --- Links

// A path of control may lead through a shared child, and a proform may be shared in turn: the two kinds take turns.
void CGraphControlChecker::proposeLinks()
{
	// The first three sweeps propose links loosely, and the last two go over them again strictly.
	// The limits rise from sweep to sweep so that later ones have room: a budget of 60 gives 60,
	// 90, 90, 150 and 180.
	sweptCount = static_cast<int>(Marks.Constituents.size());
	linkBudget = getLinkBudgetOfGraph(sweptCount);
	isStrict = false;
	proformRequirementMemo.clear();
	sweep(&CGraphControlChecker::CheckConstituentControl, linkBudget);
	sweep(&CGraphControlChecker::ProposeCommonChildLinks, 3 * linkBudget / 2);
	// Answers remembered before the shared-child links were made may not hold with them.
	proformRequirementMemo.clear();
	sweep(&CGraphControlChecker::recheckConstituentControl, 3 * linkBudget / 2);

	// From here on RegisterLink records each link it meets as confirmed, so the set has to start
	// empty.
	isStrict = true;
	droppedFillerVariants.clear();
	confirmedLinks.clear();
	confirmedLinks.reserve(2 * liveLinkCount);
	proformRequirementMemo.clear();
	sweep(&CGraphControlChecker::ProposeCommonChildLinks, 5 * linkBudget / 2);
	sweep(&CGraphControlChecker::recheckConstituentControl, 3 * linkBudget);
}

// The constituents that it doesn't reach are left out of all later sweeps too.
void CGraphControlChecker::sweep(CSweepStep step, int linkLimit)
{
	// Lowering sweptCount also ends this loop. If the limit is passed at index 40, the first 41
	// constituents remain swept. The limit is tested after a whole step, so the count may
	// overshoot it.
	for (int index = 0; index < sweptCount; ++index) {
		(this->*step)(*Marks.Constituents[index]);
		if (liveLinkCount > linkLimit)
			sweptCount = index + 1;
	}
}

// With the links that have been found meanwhile it gets another chance.
void CGraphControlChecker::recheckConstituentControl(CPreciseConstituent& constituent)
{
	constituent.IsAlive = true;
	CheckConstituentControl(constituent);
}

void CGraphControlChecker::checkDescendantRules(CPreciseConstituent& parent)
{
	for (const CPreciseChildSlot& slot : parent.Children) {
		const auto satisfiesRule = [&](const CPreciseFillerLink& link) {
			return CheckDescendantRule(parent, *slot.SurfaceSlot, *link.Child);
		};
		// One filler that satisfies the rule is enough for its slot, but one slot without such a
		// filler kills the parent.
		if (slot.GetSlot().GetCheckDescendantRule() != nullptr && std::ranges::none_of(slot.Fillers(), satisfiesRule))
			parent.IsAlive = false;
	}
}

void CGraphControlChecker::keepConfirmedLinks()
{
	// With nothing confirmed, no link can stay, and the work of dropping them one by one is
	// spared.
	if (confirmedLinks.empty()) {
		forgetAllLinks();
		return;
	}
	// The loose and strict sweeps may have left these dead. They are revived before the links are
	// judged, and the validity check below decides anew.
	for (const auto& [identity, attachment] : Attachments)
		attachment.Constituent->IsAlive = true;
	for (const CGraphNonTreeLink* const link : confirmedLinks) {
		if (link->AttachesSubstitutedProform())
			link->Proform->IsAlive = true;
	}

	isChanged = false;
	CLinkSet dropped;
	for (const auto& [proform, links] : LinksByProform) {
		for (const CGraphNonTreeLink* const link : links) {
			// A link has to be both found again by the strict sweeps and still valid.
			if (!confirmedLinks.contains(link) || !IsGraphLinkValid(*link))
				DropLink(dropped, *link);
		}
	}
	confirmedLinks.clear();
	PropagateDroppedLinks(dropped);
	// Restricting the positions works on the same set of dropped links, so the consequences are
	// propagated once more after it.
	RestrictControllerPositions(dropped);
	PropagateDroppedLinks(dropped);
}

// --- Narrowing

void CGraphControlChecker::restrictFromBelow()
{
	// Only the swept part is sorted, so the border at sweptCount still separates the same
	// constituents. Walking it backwards narrows the deeper constituents before those above them.
	std::ranges::stable_sort(sweptConstituents(), [this](const CPreciseConstituent* a, const CPreciseConstituent* b) {
		return Marks.CompareMarksByDepth(*a, *b);
	});
	const auto deepestFirst = std::views::reverse(sweptConstituents());
	for (CPreciseConstituent* const constituent : deepestFirst) {
		if (constituent->IsUsable())
			RestrictByControl(*constituent);
	}

	// Narrowing one constituent can allow its neighbours to be narrowed in turn. The passes go on
	// until one changes nothing, or until the fourth.
	constexpr int MaxPassCount = 4;
	bool isNarrowed = true;
	for (int pass = 0; pass < MaxPassCount && isNarrowed; ++pass) {
		isNarrowed = false;
		for (CPreciseConstituent* const constituent : deepestFirst) {
			if (constituent->IsUsable())
				isNarrowed |= NarrowGrammarValueByNeighbours(*constituent, Marks[*constituent]);
		}
	}
}
