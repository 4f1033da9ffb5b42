// Conditions on the nodes that a variable has already. They may tie variables together, but take no node from one.

#include "semantics/rules/ConditionEvaluator.h"

#include "dictionary/words/SemanticClass.h"

// Tries the nodes of the variable as alternatives of the call that Evaluate has opened, and holds
// if one of them passes. Without nodes it does not hold.
template <class TTest>
bool CConditionEvaluator::holdsForSome(int variable, TTest test)
{
	bool holds = false;
	for (CConstituent* const other : production.GetVariableValues(variable)) {
		production.BindVariable(variable, *other);
		// Not "holds ||", which would skip the nodes after the first match and leave them
		// unrecorded. With outcomes false, true, false all three are recorded and the result is
		// true.
		holds |= record(test(*other));
	}
	return holds;
}

// The alternatives stand in a call of their own, so that a failure also undoes those that held before it.
template <class TTest>
bool CConditionEvaluator::holdsForEvery(int variable, TTest test)
{
	const CRuleCall alternatives = production.OpenConditionCall();
	// Without nodes the loop does not run and the condition holds. Otherwise the first failure
	// decides, and the nodes behind it are not tried.
	for (CConstituent* const node : production.GetVariableValues(variable)) {
		production.BindVariable(variable, *node);
		if (!record(test(*node)))
			return production.CloseRuleCall(false);
	}
	return production.CloseRuleCall(true);
}

bool CConditionEvaluator::compareClasses(const CConstituent& node)
{
	return holdsForSome(stream.ReadVariable(), [&](const CConstituent& other) {
		return isOfClass(node, other.Class != nullptr ? other.Class->GetNumber() : UndefinedClass);
	});
}

bool CConditionEvaluator::compareGrammarCategory(const CConstituent& node)
{
	const int variable = stream.ReadVariable();
	const TGrammarCategory category = stream.ReadGrammarCategory();
	const auto sharesValue = [&](const CConstituent& other) {
		return hasCategory(other, category) && node.GrammarValue.CategoriesIntersect(category, other.GrammarValue);
	};
	// If the node itself fails the test, the variable is not touched and no alternative is
	// recorded.
	return hasCategory(node, category) && holdsForSome(variable, sharesValue);
}

bool CConditionEvaluator::compareSemanticCategory(const CConstituent& node)
{
	const int variable = stream.ReadVariable();
	const int category = stream.ReadSemantemeCategory();
	// The value is taken from the variable's node and looked for in this one, not the other way
	// round.
	const auto hasItsValue = [&](const CConstituent& other) {
		return !other.SemanticValue.IsNull() && HasSemanteme(node, other.SemanticValue.GetCategoryValue(category));
	};
	return !node.SemanticValue.IsNull() && holdsForSome(variable, hasItsValue);
}

bool CConditionEvaluator::compareSlots(const CConstituent& node, std::uint16_t CConstituentChild::*slot)
{
	const std::uint16_t own = EntryOf(node).*slot;
	return holdsForSome(stream.ReadVariable(), [&](const CConstituent& other) { return EntryOf(other).*slot == own; });
}

bool CConditionEvaluator::compareSlotClasses(const CConstituent& node, TSlotClassOf slotClassOf)
{
	// Two empty optionals compare equal, hence the test of own in the lambda: a node without a
	// slot class matches nobody, not even another without one.
	const std::optional<int> own = (this->*slotClassOf)(node);
	return holdsForSome(stream.ReadVariable(),
	                    [&](const CConstituent& other) { return own && (this->*slotClassOf)(other) == own; });
}

// Asks about the variable's nodes alone; the node under evaluation plays no part, as in the other
// verify conditions.
bool CConditionEvaluator::verifyGrammeme()
{
	const int variable = stream.ReadVariable();
	const TGrammeme grammeme = stream.ReadGrammeme();
	return holdsForEvery(variable, [&](const CConstituent& node) { return AllowsGrammeme(node, grammeme); });
}

bool CConditionEvaluator::verifyGrammemes()
{
	const int variable = stream.ReadVariable();
	const TGrammarCategory category = stream.ReadGrammarCategory();
	// Only the pointer is kept, so the mask has to outlive the object that ReadGrammemeMask
	// returns.
	const std::uint32_t* const mask = stream.ReadGrammemeMask(category).data();
	return holdsForEvery(variable, [&](const CConstituent& node) {
		return !node.GrammarValue.IsNull() &&
		       node.GrammarValue.CategoryIntersectsBits(category, mask, CGrammarValueSet::TUndefinedValue::Ignored);
	});
}

// Each node of the second variable meets only those of the first that can be bound together with it.
bool CConditionEvaluator::verifyCategoryAgreement()
{
	const int firstVariable = stream.ReadVariable();
	const int secondVariable = stream.ReadVariable();
	const TGrammarCategory category = stream.ReadGrammarCategory();
	const auto agreesWithAll = [&](const CConstituent& second) {
		return holdsForEvery(firstVariable, [&](const CConstituent& first) {
			return !first.GrammarValue.IsNull() && !second.GrammarValue.IsNull() &&
			       second.GrammarValue.CategoriesIntersect(category, first.GrammarValue);
		});
	};
	// holdsForEvery alone would hold for an empty second variable, so that case is refused first.
	// An empty first variable still passes, as the inner call has nothing to fail on.
	return !production.GetVariableValues(secondVariable).empty() && holdsForEvery(secondVariable, agreesWithAll);
}
