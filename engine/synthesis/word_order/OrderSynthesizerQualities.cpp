/*
 * Rates two things that the places of children alone don't tell: whether a controller stands on a
 * side of its proform that its rule forbids, and whether the construction around the word can
 * still be read with its children in this order. Both ratings only read the order. findBrackets
 * looks at the tree and not at an order, so its result can serve for several orders of the same
 * word.
 */
#include "synthesis/word_order/OrderSynthesizer.h"

#include "dictionary/expressions/BracketedConstruction.h"
#include "semantics/structure/LinkEditing.h"
#include "synthesis/word_order/ConstituentWords.h"
#include "synthesis/words/BracketedConstructionSynthesizer.h"

// For controllers on a side of their proforms on which their rules don't want them.
CQuality COrderSynthesizer::CalculateControlDirectionPenalty(const CChildrenOrder& order) const
{
	if (structure.NonTreeLinks.empty())
		return CQuality();
	using LinkEditing::FindLink;
	CQuality sum;
	for (auto controller = order.Placements.begin(); controller != order.Placements.end(); ++controller) {
		const CConstituent& child = *controller->Child->Child;
		const auto* const link = FindLink(structure.NonTreeLinks, &CSemanticStructureNonTreeLink::Controller, &child);
		const auto* const model =
			link != nullptr && link->Model != nullptr ? link->Model->As<CSlotControlModel>() : nullptr;
		// A trivially modelled child doesn't count as a controller, unless it is at the same time
		// the proform of a link in CommonChildLinks.
		if (model == nullptr ||
		    (child.IsSubtreeTriviallyModelled() &&
		     FindLink(structure.CommonChildLinks, &CSemanticStructureNonTreeLink::Proform, &child) == nullptr))
			continue;
		// The proform may lie deep inside a sibling, so the sibling whose subtree holds it stands
		// for it. If that is the controller itself, neither comparison below holds and nothing is
		// added.
		const auto withProform = std::ranges::find_if(order.Placements, [&](const COrderPlacement& placement) {
			return placement.Child->Child->IsAncestorOrSelfOf(*link->Proform);
		});
		if (withProform == order.Placements.end() || withProform->Child->Child->IsSubtreeTriviallyModelled())
			continue;
		const CSlotControlRuleVariant& rule = model->RuleVariant;
		if ((controller < withProform && !rule.ControllerCanBeLeft()) ||
		    (controller > withProform && !rule.ControllerCanBeRight()))
			sum += task.Calculator.Parameters().NonTreeLinkDirectionPenalty;
	}
	return sum;
}

// Only where constructions stand in each other does the order of words matter for them.
COrderSynthesizer::CBrackets COrderSynthesizer::findBrackets() const
{
	const CConstituent* inside = &node;
	// Stops at the word itself or its nearest ancestor that is an inner child; the parent of that
	// one owns the brackets.
	while (inside->Parent != nullptr && !IsInnerChild(inside->GetEntryInParent()))
		inside = inside->Parent;
	CBrackets brackets;
	if (inside->Parent != nullptr && HasInnerDescendant(node)) {
		brackets.Owner = inside->Parent;
		CBracketedConstructionSynthesizer::GetCandidateConstructions(*brackets.Owner, brackets.Constructions);
	}
	return brackets;
}

CQuality COrderSynthesizer::CalculateBracketedConstructionQuality(const CChildrenOrder& order,
                                                                  const CBrackets& brackets) const
{
	if (brackets.Constructions.empty())
		return CQuality();
	const CSides sides = getSides(order);
	// One construction that can read the order is enough, as the best result counts.
	CQuality best = ImpossibleQuality;
	for (const CBracketedConstruction* const construction : brackets.Constructions)
		best = std::max(best, CBracketedConstructionSynthesizer::CheckChildOrder(*brackets.Owner, *construction, node,
		                                                                         sides.Left, sides.Right));
	return best;
}
