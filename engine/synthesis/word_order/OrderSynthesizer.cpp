/*
 * Orders the children of one constituent. SynthesizeOrder collects them into the task with their
 * sides, sizes and penalties, lets SearchBestOrder choose among the orders that the rules of the
 * word allow, and writes the result back to the node only when the outcome is to be arranged.
 * Placements point into task.Children, so these must stay unchanged until the order is applied.
 * Conjuncts of siblings and inner children take no part in the search; ApplyOrder brings them back
 * in.
 */
#include "synthesis/word_order/OrderSynthesizer.h"

#include "semantics/structure/LinkEditing.h"
#include "semantics/translations/Translation.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/word_order/ConstituentWords.h"

using LinkEditing::FindLink;
using CConjunctionLink = CSemanticStructureConjunctionLink;
using CNonTreeLink = CSemanticStructureNonTreeLink;

namespace {

const CSynthesisModel& getModel(const CConstituent& node)
{
	Verify(node.Model != nullptr, "a constituent without a model can't be ordered");
	return *node.Model;
}

const CGrammarValueSet* findValue(const CConstituent& node)
{
	return node.GrammarValue.IsNull() ? nullptr : &node.GrammarValue;
}

COrderedWord getOrderedWord(const CConstituent& node)
{
	using enum TParentSlotLocation;
	const bool isElliptic = getModel(node).IsProform();
	if (node.Parent == nullptr)
		return {Internal, isElliptic};
	const CConstituentChild& entry = node.GetEntryInParent();
	return {IsInnerChild(entry) ? Internal : entry.IsLeft ? Left : Right, isElliptic};
}

// From 1.0 to 2.0: long children should rather stay where they are.
CQuality getSizeFactor(int size)
{
	// Up to two words give 1.0, four words (2 + 5) * 0.2 = 1.4, and from seven words on it stays
	// at 2.0.
	constexpr int smallSize = 2;
	return CQuality::FromReal(std::min(2.0, (std::max(size - smallSize, 0) + 5) * 0.2));
}

// The part of a child in a collocation that its parent stands for.
const CTranslation* FindCollocationMembership(const CConstituent& child, const CConstituent& parent)
{
	for (const CTranslation* const part : child.Translations) {
		const auto isOfWhole = [&](const CTranslation* whole) {
			return whole->GetTargetItem() == part->GetParentTargetItem();
		};
		// The test for null comes first because two missing target items would otherwise count as
		// equal.
		if (!part->IsRoot() && part->GetParentTargetItem() != nullptr &&
		    std::ranges::any_of(parent.Translations, isOfWhole))
			return part;
	}
	return nullptr;
}

} // namespace

COrderSynthesizer::COrderSynthesizer(CConstituent& node, const CSemanticStructure& structure,
                                     TSharedChildren sharedChildren)
	: node(node),
	  structure(structure),
	  sharedChildren(sharedChildren),
	  task{.Calculator = GetCurrentEngineContext().GetQualityCalculator(node.GetDictionary().GetLanguage()),
           .GrammarValue = node.GrammarValue,
           .Class = *getModel(node).LexicalClass,
           .Word = getOrderedWord(node),
           .ChildCount = node.ChildCount(),
           .SurfaceSlot = node.Parent != nullptr ? FindSurfaceSlot(node.GetEntryInParent()) : nullptr}
{
}

CQuality COrderSynthesizer::SynthesizeOrder(TOutcome outcome, TSearch search)
{
	if (node.Children.empty())
		return CQuality();
	task.Search = search;
	CollectOrderedChildren(outcome);

	CChildrenOrder order;
	CQuality quality;
	const CCommunicativeParadigm* const rules = getModel(node).SyntParadigm->GetCommunicativeParadigm();
	if (!task.Children.empty() && rules != nullptr) {
		// The brackets are the same for every order, so they are found once and not in each call
		// of rateExtras.
		const CBrackets brackets = findBrackets();
		const auto rateExtras = [&](const CChildrenOrder& complete) {
			return CalculateControlDirectionPenalty(complete) +
			       CalculateBracketedConstructionQuality(complete, brackets);
		};
		quality = SearchBestOrder(task, *rules, rateExtras, order);
	}
	// The order is empty when there are no rules, when none fits, or when those that fit allow no
	// order. The children are then arranged by the source text, while the quality returned is
	// still that of the search.
	if (outcome == TOutcome::Arranged)
		ApplyOrder(order.Placements.empty() ? getDefaultOrder() : order);
	return quality;
}

// Children.

void COrderSynthesizer::CollectOrderedChildren(TOutcome outcome)
{
	task.Children.clear();
	for (const CConstituentChild& entry : node.Children) {
		// Comes before the filter below, so the variables of a child count even if it is left out
		// of the order.
		if (const CSurfaceSlot* const slot = FindSurfaceSlot(entry))
			task.LinearOrderVariables.Unite(slot->GetLinearOrderVariables().Words());
		// A trivially modelled child that heads a conjunction stays in, since its conjuncts are
		// placed through it.
		const bool isUnwritten = entry.Child->IsSubtreeTriviallyModelled() &&
		                         FindLink(structure.ConjunctionLinks, &CConjunctionLink::Head, entry.Child) == nullptr;
		if (isUnwritten || isConjunctOfSibling(*entry.Child) || IsInnerChild(entry))
			continue;
		const COrderedChild child = describeChild(entry, outcome);
		// Keeps the children sorted by source position, and those with equal positions in the
		// order of the node. Both the layout and getDefaultOrder build on this.
		task.Children.insert(
			std::ranges::upper_bound(task.Children, child.SourcePosition, {}, &COrderedChild::SourcePosition), child);
	}
}

bool COrderSynthesizer::isConjunctOfSibling(const CConstituent& child) const
{
	const CConjunctionLink* const link = FindLink(structure.ConjunctionLinks, &CConjunctionLink::Conjunct, &child);
	// Such a conjunct is placed right behind its head by appendWithConjuncts. One whose head hangs
	// on another node is ordered here like any child.
	return link != nullptr && link->Head->Parent == &node;
}

COrderedChild COrderSynthesizer::describeChild(const CConstituentChild& entry, TOutcome outcome) const
{
	COrderedChild child;
	child.Child = entry.Child;
	child.SurfaceSlot = entry.SurfaceSlot;
	child.Paradigm = getModel(*entry.Child).SyntParadigm->GetNumber();
	child.SourcePosition = GetAverageSourcePosition(*entry.Child);
	child.CollocationMember = FindCollocationMembership(*entry.Child, node);

	// The whole chain of conjuncts counts: two words with conjuncts of three and one make a size
	// of 6.
	child.Size = CountWords(*entry.Child);
	LinkEditing::ForEachLinkAlong(structure.ConjunctionLinks, entry.Child, &CConjunctionLink::Head,
	                              &CConjunctionLink::Conjunct,
	                              [&](const CConjunctionLink& link) { child.Size += CountWords(*link.Conjunct); });
	const CConjunctionLink* const link = FindLink(structure.ConjunctionLinks, &CConjunctionLink::Head, entry.Child);
	if (link != nullptr && link->Conjunct->Parent == &node) {
		const std::uint16_t slot = link->Conjunct->GetEntryInParent().SurfaceSlot;
		// An equal slot is left undefined, or the layout would rate the distance for it twice.
		child.NextConjunctSlot = slot != entry.SurfaceSlot ? slot : UndefinedSurfaceSlot;
	}

	// While hypotheses are only compared, what has its content from elsewhere may still turn out to stay unsaid.
	child.CanStayUnplaced =
		outcome == TOutcome::OnlyRated && std::ranges::any_of(structure.NonTreeLinks, [&](const CNonTreeLink& link) {
			return link.Proform == entry.Child && link.IsActiveClassReplicating() &&
		           link.Type != TNonTreeLinkType::Elliptic && link.Type != TNonTreeLinkType::AnaphoricEntity;
		});
	restrictSides(child, entry);
	setSourceOrderPenalties(child);
	return child;
}

void COrderSynthesizer::restrictSides(COrderedChild& child, const CConstituentChild& entry) const
{
	if (const CGrammarValueSet* const value = findValue(*entry.Child)) {
		const CMainHeader& header = task.Calculator.Dictionary().Header();
		child.CanBeLeft = value->AllowsGrammeme(header.LeftChildGrammeme);
		child.CanBeRight = value->AllowsGrammeme(header.RightChildGrammeme);
	}
	const bool isShared = FindLink(structure.CommonChildLinks, &CNonTreeLink::Controller, entry.Child) != nullptr ||
	                      FindLink(structure.CommonChildLinks, &CNonTreeLink::Proform, entry.Child) != nullptr;
	if (isShared && sharedChildren == TSharedChildren::KeepSide) {
		// The steps from here on only take sides away; none opens a side that was closed before.
		child.CanBeLeft &= !entry.IsRight;
		child.CanBeRight &= !entry.IsLeft;
	}

	// Between a word and the one that it is joined with, as with a hyphen, only what is joined too may stand.
	const CSurfaceSlot* const slot = FindSurfaceSlot(entry);
	if (node.Parent == nullptr || task.SurfaceSlot == nullptr || slot == nullptr)
		return;
	const CConstituentChild& own = node.GetEntryInParent();
	const CGrammarValueSet* const value = findValue(node);
	const CGrammarValueSet* const parentValue = findValue(*node.Parent);
	const CGrammarValueSet* const childValue = findValue(*entry.Child);
	// The right children of a node that stands left of its parent come between the two, so here
	// the right side is narrowed. On the other side of the parent it is the left one.
	if (own.IsLeft && task.SurfaceSlot->MatchesLeftPunctuator(parentValue, value))
		child.CanBeRight &= slot->AllowsRightPunctuator(value, childValue);
	if (own.IsRight && task.SurfaceSlot->MatchesRightPunctuator(parentValue, value))
		child.CanBeLeft &= slot->AllowsLeftPunctuator(value, childValue);
}

void COrderSynthesizer::setSourceOrderPenalties(COrderedChild& child) const
{
	if (child.SourcePosition == NoSourcePosition)
		return;
	const CQuality penalty = getSizeFactor(child.Size) * task.Calculator.Parameters().OriginalOrderPenalty;
	child.InversionPenalty = penalty;
	// Without a position of the word there are no sides to compare, but the penalty for inversion
	// against other children is already set.
	if (!node.TextInfo || node.TextInfo->Word.Begin == CSourceTextSpan::NoPosition)
		return;
	const CSourceTextSpan& word = node.TextInfo->Word;
	const CConstituentTextInfo* const range = child.Child->TextInfo.Get();
	// With the word from 10 to 15, a child that ranges from 12 to 20 overlaps it and may change
	// sides freely. One behind it, with an average position of 18, pays for standing on the left.
	if (range != nullptr && range->RangeBegin < word.End && range->RangeEnd > word.Begin)
		return; // it stood on both sides, or within the word
	if (child.SourcePosition >= word.End)
		child.LeftSidePenalty = penalty;
	if (child.SourcePosition <= word.Begin)
		child.RightSidePenalty = penalty;
}

// Arranging.

void COrderSynthesizer::ApplyOrder(const CChildrenOrder& order)
{
	// What stands between the brackets of the node keeps its order.
	CArray<int> innerChildren, middle;
	const auto getPosition = [&](int child) { return GetAverageSourcePosition(node.GetChild(child)); };
	for (int i = 0; i < node.ChildCount(); ++i) {
		// Conjuncts of siblings are left out here because they follow with their heads below;
		// otherwise they would be listed twice.
		if (IsInnerChild(node.Children[i]) && !isConjunctOfSibling(node.GetChild(i)))
			innerChildren.insert(std::ranges::upper_bound(innerChildren, getPosition(i), {}, getPosition), i);
	}
	for (const int child : innerChildren)
		appendWithConjuncts(node.GetChild(child), middle);
	const CSides sides = getSides(order);
	// The lists hold indexes of the children as they stand now, so all three are complete before
	// the node is rearranged.
	node.ArrangeChildren(sides.Left, middle, sides.Right);
}

COrderSynthesizer::CSides COrderSynthesizer::getSides(const CChildrenOrder& order) const
{
	CSides sides;
	for (int i = 0; i < static_cast<int>(order.Placements.size()); ++i)
		appendWithConjuncts(*order.Placements[i].Child->Child, i < order.LeftCount ? sides.Left : sides.Right);
	return sides;
}

void COrderSynthesizer::appendWithConjuncts(CConstituent& child, CArray<int>& indexes) const
{
	indexes.push_back(child.GetIndexInParent());
	const auto isHere = [this](const CConstituent* conjunct) { return conjunct->Parent == &node; };
	LinkEditing::FollowLinks(structure.ConjunctionLinks, &child, &CConjunctionLink::Head, &CConjunctionLink::Conjunct,
	                         isHere, [&](const CConjunctionLink& link) {
								 // A conjunct on another node has an index there, which would
								 // point to the wrong child here.
								 if (isHere(link.Conjunct))
									 indexes.push_back(link.Conjunct->GetIndexInParent());
							 });
}

// As in the source text, on the sides where the children stood there.
CChildrenOrder COrderSynthesizer::getDefaultOrder() const
{
	const int headPosition = GetAverageSourcePosition(node);
	CChildrenOrder order;
	for (const COrderedChild& child : task.Children) {
		// Where both sides are open, a child goes left only if it stood before the head; at an
		// equal position it goes right. A child that is allowed on neither side also ends up on
		// the right.
		const bool isLeft = child.CanBeLeft && (!child.CanBeRight || child.SourcePosition < headPosition);
		COrderPlacement placement;
		placement.Child = &child;
		// Left children are inserted behind the earlier left ones, right children at the end, so
		// both sides keep the source order. If A goes left, B right and C left, the row grows from
		// A to A B to A C B, with a LeftCount of 2.
		order.Placements.insert(isLeft ? order.Placements.begin() + order.LeftCount++ : order.Placements.end(),
		                        placement);
	}
	return order;
}
