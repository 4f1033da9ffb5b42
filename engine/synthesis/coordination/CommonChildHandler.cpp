/*
 * Groups the common-child links and rearranges the tree for each group: the copies go to the outer
 * edge on the side of the first dependent, worded children of the last copy pass to the first, and
 * a group on the right is reversed. The touched nodes are then fitted with new models, and a walk
 * over the whole tree sets shared right children behind their siblings. That walk relies on the
 * set of link ends, filled while the groups are collected, and on the indexes noted before each
 * reversal.
 */
#include "synthesis/coordination/CommonChildHandler.h"

#include "semantics/structure/LinkEditing.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"

namespace {

// Indexes of children, by the side on which they will stand.
struct CChildSides {
	CArray<int> Left, Middle, Right;

	void Add(const CConstituentChild& entry, int index)
	{
		(entry.IsLeft ? Left : entry.IsRight ? Right : Middle).push_back(index);
	}
	void Arrange(CConstituent& parent) const { parent.ArrangeChildren(Left, Middle, Right); }
};

// The moved index goes in first on the left and last on the right, and the others keep their
// order. With four right children, moving number 2 to the right gives 0, 1, 3, 2.
void moveToOuterEdge(const CConstituent& node, bool toRight)
{
	CConstituent& parent = *node.Parent;
	const int moved = node.GetIndexInParent();
	CChildSides sides;
	if (!toRight)
		sides.Left.push_back(moved);
	for (int i = 0; i < parent.ChildCount(); ++i) {
		if (i != moved)
			sides.Add(parent.Children[i], i);
	}
	if (toRight)
		sides.Right.push_back(moved);
	sides.Arrange(parent);
}

bool hasWordsFromText(const CConstituent& node)
{
	return node.TextInfo && node.TextInfo->Word.Begin != CSourceTextSpan::NoPosition &&
	       !node.IsSubtreeTriviallyModelled();
}

} // namespace

CCommonChildHandler::CCommonChildHandler(CConstituentHypothesis& hypothesis)
	: hypothesis(hypothesis), structure(*hypothesis.Structure)
{
}

void CCommonChildHandler::collectGroups(CGroups& groups)
{
	ends.clear();
	for (const CLink& link : structure.CommonChildLinks) {
		ends.insert(link.Proform);
		ends.insert(link.Controller);
	}
	CSemanticStructureTransformer(structure).GroupCommonChildLinks(groups);
}

void CCommonChildHandler::ArrangeSourceCommonChildren()
{
	CGroups groups;
	collectGroups(groups);
	if (groups.empty())
		return;
	CNodes touched;
	CChildIndexes formerIndexes;
	for (const CCommonChildLinkGroup& group : groups)
		arrangeGroup(group, touched, formerIndexes);
	for (CConstituent* const node : touched) {
		// A node for which no model can be made keeps the one it has.
		if (CSynthesisModel* const model = hypothesis.CreateModelForSlot(*node, CConstituentHypothesis::TFit::Again))
			node->SetModel(model);
	}
	moveSharedRightChildrenLast(*hypothesis.Constituent, &formerIndexes);
	hypothesis.FilterGrammarValues(); // where it fails, the steps after this one will tell
}

// What is shared on the right is spelt out with the last conjunct.
void CCommonChildHandler::arrangeGroup(const CCommonChildLinkGroup& group, CNodes& touched,
                                       CChildIndexes& formerIndexes) const
{
	CConstituent& first = *group.ChainLinks.front().Controller;
	CConstituent& last = *group.ChainLinks.back().Proform;
	// The side of the first one decides for all copies, whichever side they stood on.
	const bool isRight = first.GetEntryInParent().IsRight;
	for (const CLink& link : group.ChainLinks)
		moveToOuterEdge(*link.Proform, isRight);

	if (last.ChildCount() > 0) {
		AddOnce(touched, &first);
		AddOnce(touched, &last);
		// The index advances only past a child that stays, since a moved one leaves its place to
		// the next.
		for (int i = 0; i < last.ChildCount();) {
			CConstituent& child = last.GetChild(i);
			if (!hasWordsFromText(child)) {
				++i;
				continue;
			}
			first.MoveChildHere(child);
			AddOnce(touched, &child);
		}
	}
	if (!isRight)
		return;
	const auto note = [&](CConstituent* node) {
		formerIndexes[node] = node->GetIndexInParent();
		AddOnce(touched, node);
	};
	note(&first);
	for (const CLink& link : group.ChainLinks)
		note(link.Proform);
	for (const CLink& link : group.SameProformLinks)
		note(link.Controller);
	CSemanticStructureTransformer(structure).ReverseCommonChildGroup(group);
}

void CCommonChildHandler::moveSharedRightChildrenLast(CConstituent& parent, const CChildIndexes* indexes) const
{
	CChildSides sides;
	CArray<int> shared;
	bool isSortable = indexes != nullptr;
	for (int i = 0; i < parent.ChildCount(); ++i) {
		const CConstituentChild& entry = parent.Children[i];
		moveSharedRightChildrenLast(*entry.Child, indexes);
		if (entry.IsRight && ends.contains(entry.Child)) {
			shared.push_back(i);
			isSortable = isSortable && indexes->contains(entry.Child);
		} else {
			sides.Add(entry, i);
		}
	}
	if (shared.empty())
		return;
	// One shared child without a noted index is enough to keep the present order. Otherwise
	// children 1 and 3 with former indexes 2 and 0 come out as 3, 1.
	if (isSortable)
		std::ranges::stable_sort(shared, {}, [&](int child) { return indexes->at(&parent.GetChild(child)); });
	sides.Right.insert(sides.Right.end(), shared.begin(), shared.end());
	sides.Arrange(parent);
}
