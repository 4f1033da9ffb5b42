/*
 * Keeps the bounds that steer the search for sequences, and the record of what each link has come
 * to. A link adds up the potentials of its child nodes, and a node takes the best of its links and
 * of its own next sequence, so changes travel upwards by turns of CNode::Update and CLink::Update.
 * Along with each bound goes an expansion, which names the next step down towards the most
 * promising sequence. Completeness climbs the same parent links, but is never taken back. The
 * entries of links are separate from the bounds and tell which text bounds were built, failed or
 * not tried.
 */
#include "syntax/precise/PreciseGeneratorNode.h"

// Ends are exclusive. With a core of 4–6, a fragment 2–4 is on the left, 5–6 is internal and 6–8
// is on the right.
TParentSlotLocation GetLocationOfChild(const CConstituentFragment& fragment)
{
	const CGenericConstituent& parent = fragment.GetRoughParent();
	if (fragment.End <= parent.CoreBegin)
		return TParentSlotLocation::Left;
	return fragment.Begin < parent.CoreEnd ? TParentSlotLocation::Internal : TParentSlotLocation::Right;
}

CQuality GetTopLevelWordQuality(const CGenericConstituent& rough)
{
	return rough.Model->AbsorbedQuality + rough.Model->LevelsQuality + rough.CalculateProperQuality();
}

// --- Links

void CPreciseConstituentsGraphGenerator::CLink::Calculate()
{
	Total = BaseQuality;
	CExpansion best; // measured from the potential of its child
	for (CNode* const child : ChildNodes) {
		// A link needs all its children, so a single impossible one rules it out.
		if (!child->Potential.IsPossible()) {
			Total = ImpossibleQuality;
			Expansion = {};
			return;
		}
		Total += child->Potential;
		if (!child->Expansion.IsPossible())
			continue;
		// Subtracting the child's potential leaves what the link would lose by going that way,
		// which makes children comparable. With a base of 50 and potentials 30 and 20 the total is
		// 100; expansions of 28 and 19 lose 2 and 1, so the second child is chosen and the link
		// expects 99.
		if (const CExpansion ofChild = child->Expansion.Through(*child, -child->Potential); ofChild.Beats(best))
			best = ofChild;
	}
	Expansion = best.Node != nullptr ? best.Through(*best.Node, Total) : CExpansion();
}

bool CPreciseConstituentsGraphGenerator::CLink::Update()
{
	const CQuality oldTotal = Total;
	const CExpansion oldExpansion = Expansion;
	Calculate();
	// A total that stays below the owner's potential can't move it: with a potential of 100, a
	// change from 80 to 90 is not reported. A fall from 100 is, as the owner may have relied on
	// it.
	if (Total != oldTotal && std::max(oldTotal, Total) >= Owner.Potential)
		return true;
	// The owner need not know of a new expansion if its own beats both the old and the new one.
	return Expansion != oldExpansion && !(Owner.Expansion.Beats(oldExpansion) && Owner.Expansion.Beats(Expansion));
}

bool CPreciseConstituentsGraphGenerator::CLink::AreChildrenComplete() const
{
	return std::ranges::all_of(ChildNodes, &CNode::Complete);
}

int CPreciseConstituentsGraphGenerator::CLink::FindOrAddEntry(CTextBounds bounds)
{
	const int index =
		static_cast<int>(std::ranges::find(Entries, bounds, &CConstituentEntry::Bounds) - Entries.begin());
	if (index == Entries.size())
		Entries.push_back({bounds});
	return index;
}

bool CPreciseConstituentsGraphGenerator::CLink::HasFailedWithin(CTextBounds bounds) const
{
	bool hasFailed = false;
	for (const CConstituentEntry& entry : Entries) {
		// An entry with exactly these bounds that is built or untried outweighs any wider failure.
		// A failure over 3–8 counts for 4–7 only if 4–7 has no such entry of its own.
		if (entry.Bounds == bounds && !entry.HasFailed())
			return false;
		hasFailed |= entry.HasFailed() && entry.Bounds.Contains(bounds);
	}
	return hasFailed;
}

// --- Nodes

CPreciseConstituentsGraphGenerator::CNode::CNode(const ChildSequencesGeneratorSettings& settings,
                                                 CIntermediateConstituent& input, const CPreciseModel& model)
	: IsTopLevel(true),
	  Generator(settings, input, TParentSlotLocation::Internal, model, input.Constituent->CoreBegin,
                input.Constituent->CoreEnd)
{
}

CPreciseConstituentsGraphGenerator::CNode::CNode(const ChildSequencesGeneratorSettings& settings,
                                                 const CConstituentFragment& fragment, const CPreciseModel& model)
	: IsTopLevel(false),
	  Generator(settings, *fragment.Child, GetLocationOfChild(fragment), model, fragment.Begin, fragment.End)
{
	LimitEstimate(fragment.InnerQuality);
}

bool CPreciseConstituentsGraphGenerator::CNode::Start(bool emergencyMode)
{
	if (!Generator.Start(emergencyMode))
		return false;
	// Potential is impossible until the first update, so it has to run before the answer.
	Update();
	return Potential.IsPossible();
}

bool CPreciseConstituentsGraphGenerator::CNode::LimitEstimate(CQuality estimate)
{
	// The bound only goes down: from 50 an estimate of 40 lowers it, and a later 45 changes
	// nothing. Once a sequence has been proposed it is left alone.
	if (Generator.ResultCount > 0 || Generator.EstimateBound <= estimate)
		return false;
	Generator.EstimateBound = estimate;
	Generator.UpdateNextQuality();
	return true;
}

bool CPreciseConstituentsGraphGenerator::CNode::Update()
{
	CQuality potential = ImpossibleQuality;
	CExpansion best;
	for (const std::unique_ptr<CLink>& link : Links) {
		if (!link->Total.IsPossible())
			continue;
		potential = std::max(potential, link->Total);
		if (link->Expansion.IsPossible() && link->Expansion.Beats(best))
			best = link->Expansion;
	}
	// The fallback is the best total of the links, taken before the own bound is counted. With
	// totals of 80 and 70 and an own bound of 90, the potential becomes 90 and the fallback 80. On
	// a tie the node's own sequence is preferred to a deeper one.
	if (const CExpansion own = {this, GetOwnBound(), potential}; own.IsPossible()) {
		potential = std::max(potential, own.ExpectedQuality);
		if (!best.Beats(own))
			best = own;
	}

	const bool isPotentialChanged = std::exchange(Potential, potential) != potential;
	const CExpansion old = std::exchange(Expansion, best);
	// A top-level node has no parent links, so only its potential matters to others. Expansions
	// that differ in the path alone, with equal qualities, don't count as a change.
	return isPotentialChanged || (!ParentLinks.empty() && (old.Beats(best) || best.Beats(old)));
}

bool CPreciseConstituentsGraphGenerator::CNode::MarkComplete()
{
	// A node passes this point once, so shared parents are not climbed again.
	if (std::exchange(Complete, true))
		return false;
	bool isTopReached = IsTopLevel;
	for (const CLink* const link : ParentLinks) {
		if (link->AreChildrenComplete())
			isTopReached |= link->Owner.MarkComplete();
	}
	return isTopReached;
}

bool CPreciseConstituentsGraphGenerator::CNode::HasFailedCoveringEntries(CTextBounds bounds) const
{
	// Without links nothing has failed yet, though all_of would be true for none.
	return !Links.empty() &&
	       std::ranges::all_of(Links, [&](const auto& link) { return link->HasFailedWithin(bounds); });
}

void CPreciseConstituentsGraphGenerator::CNode::ReopenFailedEntries()
{
	// Bounds are collected from all links first, since a success in one link settles them for the
	// node. If one link has failed over 3–7 and another is built there, the failure stays; if both
	// have failed, both become untried.
	CShortArray<CTextBounds, 4> builtWithin;
	for (const std::unique_ptr<CLink>& link : Links) {
		for (const CConstituentEntry& entry : link->Entries) {
			if (entry.IsBuilt())
				AddOnce(builtWithin, entry.Bounds);
		}
	}
	for (const std::unique_ptr<CLink>& link : Links) {
		for (CConstituentEntry& entry : link->Entries) {
			if (entry.HasFailed() && std::ranges::find(builtWithin, entry.Bounds) == builtWithin.end())
				entry.Constituent.reset();
		}
	}
}
