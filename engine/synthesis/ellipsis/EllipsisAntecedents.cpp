// The node that an item of an ellipsis repeats, and what becomes of both.

#include "semantics/structure/LinkEditing.h"
#include "synthesis/SourceText.h"
#include "synthesis/control/ProformPlace.h"
#include "synthesis/ellipsis/EllipsisSynthesizer.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

// Zero levels give the node itself; null means that the tree ended too early.
const CConstituent* goUp(const CConstituent* node, int levels)
{
	for (; levels > 0 && node != nullptr; --levels)
		node = node->Parent;
	return node;
}

// Lexemes are compared by address, and one in common is enough. A model that allows none has
// nothing in common with any.
bool haveCommonLexeme(const CSynthesisModel& one, const CSynthesisModel& other)
{
	CArray<const CLexeme*> lexemes, others;
	one.GetAllowedLexemes(lexemes);
	other.GetAllowedLexemes(others);
	return std::ranges::find_first_of(lexemes, others) != lexemes.end();
}

} // namespace

// Once applyEllipsis has handed the ellipsis model to the node, the record holds none and the
// node's own model answers.
const CSynthesisModel& CEllipsisSynthesizer::CEllipsisMatchRecord::GetModel() const
{
	return EllipsisModel != nullptr ? *EllipsisModel : *Constituent->Model;
}

const CGrammarValueSet& CEllipsisSynthesizer::CEllipsisMatchRecord::GetGrammarValue() const
{
	return EllipsisModel != nullptr ? EllipsisModel->GrammarValue : Constituent->GrammarValue;
}

// False when the item must have one and there is none.
bool CEllipsisSynthesizer::FindAntecedent(CEllipsisMatchRecord& record)
{
	const CItem* const partner = record.Item->GetPartner();
	if (partner == nullptr)
		return true;
	// Each chain runs from the item up through its groups. What both share at the top is cut off,
	// so the rest shows how the two lie to each other: one within the other, or side by side.
	CItemChain own = CollectItemChain(*record.Item), other = CollectItemChain(*partner);
	const CItem* const commonGroup = RemoveCommonGroups(own, other);
	if (!MatchesItemChain(*record.Constituent, own))
		return false;

	// The first candidate that fits and passes CheckAntecedent is taken. If none does, an
	// antecedent found earlier still stands, which is why the returns below also ask for it.
	const auto takeFirst = [&](auto fits) {
		return std::ranges::any_of(records.ValuesOf(partner), [&](const CEllipsisMatchRecord& candidate) {
			return fits(*candidate.Constituent) && takeAntecedent(record, *candidate.Constituent);
		});
	};
	// The partner lies within this item, so what is repeated is the node itself or something below
	// it. All matches of the partner must be in place, not just the one taken.
	if (own.empty()) {
		const auto isInPlace = [&](const CEllipsisMatchRecord& candidate) {
			return MatchesItemChain(*candidate.Constituent, other);
		};
		return std::ranges::all_of(records.ValuesOf(partner), isInPlace) &&
		       (takeFirst([&](const CConstituent& node) { return record.Constituent->IsAncestorOrSelfOf(node); }) ||
		        record.Antecedent != nullptr);
	}
	// The reverse: this item lies within the partner, and the antecedent is the node or one above
	// it.
	if (other.empty())
		return takeFirst([&](const CConstituent& node) { return node.IsAncestorOrSelfOf(*record.Constituent); }) ||
		       record.Antecedent != nullptr;

	// The node that matches the outermost group left in the chain. A chain of three items means
	// two levels up; the parent of that node must then match the common group.
	const CConstituent* const branch = goUp(record.Constituent, own.size() - 1);
	if (branch == nullptr || (commonGroup != nullptr &&
	                          (branch->Parent == nullptr || FindMatchRecord(*commonGroup, *branch->Parent) == nullptr)))
		return false;
	// Without a common group or a common coordination the row says nothing about which of the two
	// comes first.
	const bool isOrdered = commonGroup != nullptr || AreItemsOfOneCoordination(*own.back(), *other.back());
	return takeFirst([&](const CConstituent& node) {
			   const CConstituent* const otherBranch = goUp(&node, other.size() - 1);
			   return otherBranch != nullptr && MatchesItemChain(node, other) &&
		              (!isOrdered || CheckBranchOrder(*own.back(), *branch, *other.back(), *otherBranch));
		   }) ||
	       record.Antecedent != nullptr;
}

bool CEllipsisSynthesizer::takeAntecedent(CEllipsisMatchRecord& record, CConstituent& candidate) const
{
	if (!CheckAntecedent(record, candidate))
		return false;
	record.Antecedent = &candidate;
	return true;
}

// Whether a node and those above it match an item and its groups.
bool CEllipsisSynthesizer::MatchesItemChain(const CConstituent& node, const CItemChain& chain)
{
	// Each item is tried one level above the one before. If the tree ends first, the remaining
	// groups are not asked for.
	const CConstituent* above = &node;
	for (const CItem* const item : chain) {
		if (above == nullptr)
			break;
		if (FindMatchRecord(*item, *above) == nullptr)
			return false;
		above = above->Parent;
	}
	return true;
}

// Those that have a place among the positions.
auto CEllipsisSynthesizer::collectChildren(const CConstituent& parent) const -> CNodes
{
	// Going by position yields the children from left to right, which CheckBranchOrder relies on.
	CNodes children;
	for (int position = graph.GetBegin(); position < graph.GetEnd(); ++position) {
		for (const CConstituentArc* const arc : graph.GetOutgoing(position)) {
			if (arc->Constituent->Parent == &parent)
				children.push_back(arc->Constituent);
		}
	}
	return children;
}

// Whether the items of their row lead from one of two siblings to the other.
bool CEllipsisSynthesizer::CheckBranchOrder(const CItem& item, const CConstituent& node, const CItem& otherItem,
                                            const CConstituent& otherNode)
{
	const CObjectList<CItem>& row = GetRowOfItem(item);
	if (&row != &GetRowOfItem(otherItem) || node.Parent == nullptr || node.Parent != otherNode.Parent)
		return false;
	const CNodes siblings = collectChildren(*node.Parent);
	const auto placeOf = [&](const CConstituent& sibling) {
		return static_cast<int>(std::ranges::find(siblings, &sibling) - siblings.begin());
	};
	// The item earlier in the row must have the earlier sibling, whichever of the two belongs to
	// the antecedent.
	const int index = GetIndexInRow(item), otherIndex = GetIndexInRow(otherItem);
	const int first = placeOf(index < otherIndex ? node : otherNode);
	const int last = placeOf(index < otherIndex ? otherNode : node);
	if (last < first)
		return false;

	// Position i is the gap before sibling i, and the row is walked from right to left. With
	// siblings a b c matched by items 0, 1 and 2, the positions go from 3 to 2, 1 and 0, and 0 is
	// the place of a. The items of both ends are stepped over too.
	CPositions positions;
	positions.Add(last + 1);
	for (int i = std::max(index, otherIndex); i >= std::min(index, otherIndex); --i) {
		if (!stepOverSiblings(*row[i], siblings, positions))
			return false;
	}
	return positions.Contains(first);
}

// Takes the gaps where the item may end and leaves those where it may begin.
bool CEllipsisSynthesizer::stepOverSiblings(const CItem& item, const CNodes& siblings, CPositions& positions)
{
	CPositions begins;
	const auto isNextConjunct = [&](int i) {
		const auto* const link = LinkEditing::FindLink(structure.ConjunctionLinks,
		                                               &CSemanticStructureConjunctionLink::Conjunct, siblings[i]);
		return i > 0 && link != nullptr && link->Head == siblings[i - 1];
	};
	// Has to run downwards, because begins is read for the sibling to the right. It holds only
	// siblings already visited, so isNextConjunct is not called with an index past the end. If z
	// is a conjunct of y and the item matches both, it may begin before z or before y.
	for (int i = static_cast<int>(siblings.size()) - 1; i >= 0; --i) {
		// An item may have matched a whole chain of conjuncts.
		const bool isReached = positions.Contains(i + 1) || (begins.Contains(i + 1) && isNextConjunct(i + 1));
		if (isReached && FindMatchRecord(item, *siblings[i]) != nullptr)
			begins.Add(i);
	}
	// An optional item may also be skipped, so the old gaps stay beside the new ones.
	if (item.IsObligatory())
		positions = begins;
	else
		positions.Unite(begins);
	// A further round starts from where this one began. Each lies further left, so the rounds run
	// out, and an empty last one does no harm to what is already in positions.
	if (item.IsRepeatable() && !begins.IsEmpty()) {
		stepOverSiblings(item, siblings, begins);
		positions.Unite(begins);
	}
	return !positions.IsEmpty();
}

bool CEllipsisSynthesizer::CheckAntecedent(const CEllipsisMatchRecord& record, const CConstituent& candidate) const
{
	const CItem& item = *record.Item;
	const CConstituent& node = *record.Constituent;
	// Of two words that somebody has said neither repeats the other, so texts need no comparing below.
	if (!item.CheckGrammarValuePair(record.GetGrammarValue(), candidate.GrammarValue) ||
	    ((item.IsClassReplicating() || item.NeedsSameLexeme()) && StoodInText(node) && StoodInText(candidate)))
		return false;
	const CSynthesisModel& model = record.GetModel();
	if (item.NeedsSameLexeme() && !haveCommonLexeme(model, *candidate.Model))
		return false;
	// An item that replicates the class needs a link already there; for others applyEllipsis can
	// make one.
	return !item.IsClassReplicating() ||
	       (model.LexicalClass == candidate.Model->LexicalClass && FindNonTreeLink(item, node, candidate) != nullptr);
}

// One that still has no rule, and hands on the class if the item wants that.
CSemanticStructureNonTreeLink* CEllipsisSynthesizer::FindNonTreeLink(const CItem& item, const CConstituent& proform,
                                                                     const CConstituent& controller) const
{
	// A link that applyEllipsis has given a model is no longer found, so it cannot serve two
	// items. The result points into the list of links and should be used before more are added.
	const auto link = std::ranges::find_if(structure.NonTreeLinks, [&](const CSemanticStructureNonTreeLink& one) {
		return one.Model == nullptr && one.IsClassReplicating == item.IsClassReplicating() && one.Proform == &proform &&
		       one.Controller == &controller;
	});
	return link != structure.NonTreeLinks.end() ? &*link : nullptr;
}

// ==== Applying

void CEllipsisSynthesizer::ApplyMatches()
{
	for (auto& [item, record] : records) {
		if (!record.IsConfirmed)
			continue;
		if (item->HasOmittedCore()) {
			applyEllipsis(record);
			continue;
		}
		// Filtered as a copy, so a filter that fails leaves the node's value alone.
		CGrammarValueSet value = record.Constituent->GrammarValue;
		if (item->FilterGrammarValue(value))
			record.Constituent->GrammarValue = std::move(value);
	}
}

void CEllipsisSynthesizer::applyEllipsis(CEllipsisMatchRecord& record)
{
	const CItem& item = *record.Item;
	CConstituent& node = *record.Constituent;
	if (node.Model->EllipsisTemplateItem != nullptr)
		return; // two optional items have found the same node
	// From here on the record has no ellipsis model of its own.
	node.SetModel(record.EllipsisModel.release());
	if (item.GetPartner() == nullptr)
		return;

	Verify(record.Antecedent != nullptr, "an ellipsis item repeats nothing");
	// CheckAntecedent has already asked for the link if the class is replicated, so its absence
	// now is an error and not a case to mend.
	CSemanticStructureNonTreeLink* link = FindNonTreeLink(item, node, *record.Antecedent);
	if (link == nullptr) {
		Verify(!item.IsClassReplicating(), "an ellipsis item has lost the link to what it repeats");
		link = &structure.NonTreeLinks.emplace_back(TNonTreeLinkType::Elliptic, &node, record.Antecedent, false);
	}
	link->Model = new CEllipsisControlModel(CNonTreeLinkModel::TOrigin::Synthesis, GetProformPlace(node), item,
	                                        record.Antecedent->ID);
}
