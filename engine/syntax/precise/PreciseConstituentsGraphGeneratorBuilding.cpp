// How links become precise constituents, from the top down and only where they are needed.

#include "syntax/collocations/BracketChecks.h"
#include "syntax/control/GraphControlFilter.h"
#include "syntax/precise/BuildAttemptLog.h"
#include "syntax/precise/PreciseGeneratorNode.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// Even in an emergency, the variants that are sound and agree have the slot to themselves.
bool AttachEmergencyChildVariants(CPreciseConstituent& constituent, const CSurfaceSlotInstance& slot,
                                  const CPreciseConstituents& variants)
{
	// If no variant is usable, or the usable ones fail the strict check, the answer is false and
	// attachChildVariants goes on to offer the whole list under the tolerant mode.
	CShortArray<CPreciseConstituent*, 16> usable;
	for (CPreciseConstituent* const variant : variants) {
		if (variant->IsUsable())
			usable.push_back(variant);
	}
	return !usable.empty() && constituent.CalculateAgreementGrammarValue(slot, usable, TCheckMode::Strict);
}

bool checkControlOfChildren(CGraphControlFilter& filter, int childCount, CBuildAttemptLog& log)
{
	// The filter sets next to the start of the following run, which moves the loop on. All runs
	// must pass this test before the control rules are tried on the first of them. Without
	// children both loops are skipped.
	for (int start = 0, next = 0; start < childCount; start = next) {
		if (!filter.CheckMatchingDescendantInRun(start, next))
			return log.Refuse(u"Required descendant is missing");
	}
	for (int start = 0, next = 0; start < childCount; start = next) {
		if (!filter.CheckControlRulesInRun(start, next))
			return log.Refuse(u"Control rules failure");
	}
	return filter.ApplyDiathesisRestrictions() || log.Refuse(u"Diathesis restrictions failure");
}

// What the links outside the tree that its slots call for will cost at least.
void estimateControlQuality(CPreciseConstituent& constituent, std::span<const CConstituentFragment* const> children,
                            TCheckMode mode)
{
	using enum CRoughControlChecker::TEmergencyPenalty;
	constexpr CQuality worstInEmergency(-5120);
	const bool isEmergency = mode == TCheckMode::Tolerant;
	const CGenericConstituent& rough = *constituent.GenericConstituent;

	CQuality sum;
	for (const CConstituentFragment* const child : children) {
		sum += rough.Graph->ControlCheckState.CalculateControlQuality(
			rough, constituent.GrammarValue, *child->Link->SlotInstance, child->GetRoughChild(),
			isEmergency ? With : Without);
	}
	// The floor keeps missing links from ruling out an emergency tree: a sum below it is raised to
	// it, and a better one stays as it is. In strict mode the sum counts in full.
	if (constituent.ProperQuality.Set(TProperComponent::NonTreeEstimate,
	                                  isEmergency ? std::max(sum, worstInEmergency) : sum))
		constituent.UpdateChildrenState();
}

} // namespace

void CPreciseConstituentsGraphGenerator::CConstituentDeleter::operator()(CPreciseConstituent* constituent) const
{
	// The children are owned by builtConstituents in their own right and may fill slots of several
	// parents, so only the lists are cleared here.
	constituent->ClearFillerVariants();
	delete constituent;
}

// --- Collecting

// Replaces the roots by those that the links allow by now; none unless they cover the segment. It ends a cycle.
void CPreciseConstituentsGraphGenerator::CollectGraph(CPreciseConstituents& roots)
{
	++numberOfCycles;
	roots.clear();
	ResetConstituentEntries();

	CArray<CNode*> inCompleteRows;
	CArray<CNode*> others;
	emergencyInputCollected = false;
	for (const std::unique_ptr<CNode>& node : topLevelNodes) {
		// Completeness of the node is not enough, as its neighbours must be able to finish the
		// cover. In a segment 0-10, a node 4-7 needs a complete row of length 4 before it and one
		// of length 3 after it.
		const bool isInRow = node->Complete && forwardReach.Contains(node->GetBegin() - segmentBegin) &&
		                     backwardReach.Contains(segmentEnd - node->GetEnd());
		if (!isInRow && (!incompleteNodesAllowed || node->Links.empty()))
			continue;
		(isInRow ? inCompleteRows : others).push_back(node.get());
		// This has to be known before any root is built, because it opens incomplete top-level
		// nodes in GetNodeConstituents and excuses punctuation in CheckBuiltConstituent.
		emergencyInputCollected |= node->Generator.Constituent->IsRoot;
	}

	appendRoots(inCompleteRows, roots);
	if (CoversSegment(roots))
		return;
	appendRoots(others, roots);
	// Roots of the complete rows come in order, since the top-level nodes do. Those of the other
	// nodes are appended behind them, so the merged list has to be sorted.
	std::ranges::stable_sort(roots, {},
	                         [](const CPreciseConstituent* root) { return std::pair(root->Begin, root->End); });
	if (!CoversSegment(roots))
		roots.clear();
}

void CPreciseConstituentsGraphGenerator::ResetConstituentEntries()
{
	// An entry has three states: empty means not tried in this collection, null means tried and
	// refused, and a pointer means built. Moving the last answer to Previous makes each entry due
	// again, yet lets BuildPreciseConstituent reuse that answer if nothing below it has changed.
	numberOfBuiltConstituents = 0;
	visitNodes([](CNode& node) {
		for (const std::unique_ptr<CLink>& link : node.Links) {
			for (CConstituentEntry& entry : link->Entries)
				entry.Previous = std::exchange(entry.Constituent, std::nullopt);
		}
	});
}

void CPreciseConstituentsGraphGenerator::appendRoots(std::span<CNode* const> nodes, CPreciseConstituents& roots)
{
	CPreciseConstituents ofNode;
	for (CNode* const node : nodes) {
		GetNodeConstituents(*node, CTextBounds::Around(*node->GetRough().Graph, node->GetBegin(), node->GetEnd()),
		                    ofNode);
		roots.insert(roots.end(), ofNode.begin(), ofNode.end());
	}
}

// Replaces the list. True when it may differ from that of the collection before.
bool CPreciseConstituentsGraphGenerator::GetNodeConstituents(CNode& node, CTextBounds bounds,
                                                             CPreciseConstituents& constituents)
{
	constituents.clear();
	if (!node.Complete && !(node.IsTopLevel && emergencyInputCollected))
		return false;
	if (!KeepsBracketsWithin(node.GetRough(), node.GetBegin(), node.GetEnd(), bounds)) {
		CBuildAttemptLog log(isLoggedInDetail(node.GetRough()), u"BuildPreciseConstituent", node.GetRough(),
		                     node.GetBegin(), node.GetEnd());
		return log.Refuse(u"Bracket belongs to a neighbour");
	}

	bool isChanged = false;
	for (const std::unique_ptr<CLink>& link : node.Links) {
		// Results are kept per link and bounds, since the same link may pass within one stretch
		// and fail within another. An index is held and not a reference, because building descends
		// into other nodes and may add entries to this link.
		const int index = link->FindOrAddEntry(bounds);
		if (!link->Entries[index].Constituent) {
			// If the descent arrives at this link again with the same bounds, it finds a refusal
			// instead of starting the same build without end.
			link->Entries[index].Constituent = nullptr; // no constituent is its own descendant
			CPreciseConstituent* const built = BuildPreciseConstituent(*link, link->Entries[index]);
			link->Entries[index].Constituent = built;
		}
		const CConstituentEntry& entry = link->Entries[index];
		isChanged |= entry.Constituent != entry.Previous;
		if (entry.IsBuilt())
			constituents.push_back(*entry.Constituent);
		// The test follows the insertion, so a limit of 3 stops at the fourth constituent. The
		// remaining links are then not built at all.
		if (EmergencyMode && std::ssize(constituents) > settings.MaxNumberOfConstituentsFromSingleGenerator)
			break;
	}
	return isChanged;
}

// --- Building

CPreciseConstituent* CPreciseConstituentsGraphGenerator::BuildPreciseConstituent(const CLink& link,
                                                                                 CConstituentEntry entry)
{
	const CNode& node = link.Owner;
	const auto openLog = [&](bool isNews) {
		return CBuildAttemptLog(isNews && isLoggedInDetail(node.GetRough()), u"BuildPreciseConstituent",
		                        node.GetRough(), node.GetBegin(), node.GetEnd(), link.Children);
	};

	CArray<CPreciseConstituents> variants(link.Children.size());
	// An entry without an earlier answer counts as changed, which is also what makes it valid to
	// dereference Previous below.
	bool isChanged = !entry.Previous;
	if (const CConstituentFragment* const missing = collectChildVariants(link, entry.Bounds, variants, isChanged)) {
		openLog(isChanged).Refuse(u"Child is not built", missing);
		return nullptr;
	}
	// With the same variants for each child the checks need not be repeated, whether they ended in
	// a constituent or in a refusal. Only a constituent is counted.
	if (!isChanged) {
		numberOfBuiltConstituents += *entry.Previous != nullptr;
		return *entry.Previous;
	}

	CBuildAttemptLog log = openLog(true);
	COwnedConstituent constituent(new CPreciseConstituent(*node.Generator.Constituent, link.Model, node.GetBegin(),
	                                                      node.GetEnd(), node.IsTopLevel, node.Generator.Location));
	// Where grammar is hardly checked, it counts for more how well the words go together.
	constituent->IsNGramBonusApplied = EmergencyMode;
	if (!CheckBuiltConstituent(*constituent, link.Children, variants, log))
		return nullptr;
	++numberOfBuiltConstituents;
	// From here builtConstituents owns it, while entries, roots and variant lists hold plain
	// pointers. They stay valid when the array grows, but not after it is cleared.
	return builtConstituents.emplace_back(std::move(constituent)).get();
}

// Answers the first child that has none and can't be left out, if there is one.
const CConstituentFragment*
CPreciseConstituentsGraphGenerator::collectChildVariants(const CLink& link, CTextBounds bounds,
                                                         std::span<CPreciseConstituents> variants, bool& isChanged)
{
	// Nothing is built for one child while another is known to fail.
	CShortArray<CTextBounds, 8> childBounds;
	for (int i = 0; i < link.Children.size(); ++i) {
		childBounds.push_back(CalculateConstituentBounds(bounds, link.Children, i, checkMode()));
		const CNode& child = *link.ChildNodes[i];
		if ((!child.Complete || child.HasFailedCoveringEntries(childBounds[i])) && !IsOmissibleChild(*link.Children[i]))
			return link.Children[i];
	}

	for (int i = 0; i < link.Children.size(); ++i) {
		CNode& child = *link.ChildNodes[i];
		// The call must be made even if a change is already known, as it also fills the variants.
		// A short-circuiting "or" would leave the list empty.
		isChanged |= GetNodeConstituents(child, childBounds[i], variants[i]);
		if (variants[i].empty()) {
			if (!IsOmissibleChild(*link.Children[i]))
				return link.Children[i];
		} else if (!std::exchange(child.Generator.IsConstituentBuilt, true)) {
			// Nodes that have nothing yet go first.
			child.Generator.UpdateNextQuality();
			EnqueueNode(child);
		}
	}
	return nullptr;
}

// As a last resort a piece is left out of the tree, if it is short or has nothing but its core.
bool CPreciseConstituentsGraphGenerator::IsOmissibleChild(const CConstituentFragment& child) const
{
	const CGenericConstituent& rough = child.GetRoughChild();
	// A piece 5-7 may go because it has two words, and a piece 5-9 only if its core is 5-9 as
	// well. If the core is 6-9, the piece holds more than its core and has to stay.
	return incompleteNodesAllowed && child.Link->SlotInstance->IsEmergencySlot() &&
	       (child.End - child.Begin <= 2 || (child.Begin == rough.CoreBegin && child.End == rough.CoreEnd));
}

// --- Checking

bool CPreciseConstituentsGraphGenerator::CheckBuiltConstituent(CPreciseConstituent& constituent, CFragments children,
                                                               std::span<CPreciseConstituents> variants,
                                                               CBuildAttemptLog& log) const
{
	CGraphControlFilter filter(constituent);
	if (!controlCheckingDisabled) {
		filter.MarkLinkedRuns(children);
		// Variants are removed before attachment, so that the agreement below is calculated from
		// those that the control rules leave.
		if (!filter.FilterChildAlternatives(children, variants))
			return log.Refuse(u"No child variants for the control rules");
	}
	if (!attachChildren(constituent, children, variants, log))
		return false;
	// With three fragments and only two children attached, the tree is incomplete. It is marked as
	// not alive but goes through the remaining checks, and may still be returned as built.
	if (constituent.ChildCount() < std::ssize(children) || constituent.HasAgreementFailure)
		constituent.IsAlive = false;

	if (!constituent.ProcessCoordinations(checkMode()))
		return log.Refuse(u"Coordination failure");
	if (!constituent.CheckAndEvaluate(checkMode(), log.IsOn() ? TCheckFailures::Logged : TCheckFailures::Silent))
		return log.Refuse(u"Main check failure");
	if (constituent.HasInvalidPunctuation && !emergencyInputCollected)
		return log.Refuse(u"Invalid punctuation");
	// The runs are now counted over the attached children, which may be fewer than the fragments
	// of the link.
	if (!controlCheckingDisabled && !checkControlOfChildren(filter, constituent.ChildCount(), log))
		return false;

	estimateControlQuality(constituent, children, checkMode());
	return true;
}

bool CPreciseConstituentsGraphGenerator::attachChildren(CPreciseConstituent& constituent, CFragments children,
                                                        std::span<CPreciseConstituents> variants,
                                                        CBuildAttemptLog& log) const
{
	const bool areBracketsChecked = !controlCheckingDisabled && !constituent.GetBracketedConstructions().empty();
	// One map serves all children, so it must outlive the loop.
	CPreciseConstituentMap<bool> keepsToBrackets;
	for (std::size_t i = 0; i < children.size(); ++i) {
		if (areBracketsChecked) {
			std::erase_if(variants[i], [&](const CPreciseConstituent* variant) {
				return !CanStayOutsideBracketContent(constituent, *variant, keepsToBrackets);
			});
		}
		const bool isAttached =
			!variants[i].empty() && attachChildVariants(constituent, *children[i]->Link->SlotInstance, variants[i]);
		// A child that may be left out is passed over whether the brackets removed its variants or
		// agreement failed. For any other child either failure refuses the whole constituent.
		if (!isAttached && !IsOmissibleChild(*children[i]))
			return log.Refuse(variants[i].empty() ? u"Child crosses the brackets" : u"Agreement failure", children[i]);
	}
	// A link without children is valid as it is, but one that had children must keep at least one
	// of them.
	return children.empty() || constituent.ChildCount() > 0 || log.Refuse(u"All children are left out");
}

bool CPreciseConstituentsGraphGenerator::attachChildVariants(CPreciseConstituent& constituent,
                                                             const CSurfaceSlotInstance& slot,
                                                             const CPreciseConstituents& variants) const
{
	// In an emergency the strict attempt on usable variants comes first, and the tolerant call on
	// all of them is made only if it fails. Otherwise there is just one call, in strict mode.
	return (EmergencyMode && AttachEmergencyChildVariants(constituent, slot, variants)) ||
	       constituent.CalculateAgreementGrammarValue(slot, variants, checkMode());
}
