// Conditions that find nodes for variables in the tree.

#include "semantics/rules/ConditionEvaluator.h"

// An optional search holds even if it finds nothing.
bool CConditionEvaluator::readIsOptional() { return stream.ReadWord() == 1; }

// No node is found for two variables.
bool CConditionEvaluator::isCandidate(int variable, const CConstituent& node) const
{
	if (variable == ThisRuleVariable)
		return &node == production.This;
	return variable == NoRuleVariable || !production.IsBoundConstituent(node);
}

bool CConditionEvaluator::checkChild(const CConstituent& node)
{
	const bool isOptional = readIsOptional();
	const int variable = stream.ReadVariable();
	const TPosition item = stream.Cursor();
	bool isFound = false;
	for (int i = 0; i < node.ChildCount(); ++i) {
		if (!isCandidate(variable, node.GetChild(i)))
			continue;
		if (i > 0 && variable != ThisRuleVariable)
			production.OpenAlternative();
		isFound |= tryCandidate(variable, item, node.GetChild(i));
	}
	return isFound || isOptional;
}

bool CConditionEvaluator::checkChildIterative(const CConstituent& node)
{
	const bool isOptional = readIsOptional();
	const int variable = stream.ReadVariable();
	const TPosition path = stream.Cursor();
	stream.SkipItem();
	return searchBelow(node, variable, path, stream.Cursor()) || isOptional;
}

// A child on the path is two alternatives: what lies below it, and then the child itself.
bool CConditionEvaluator::searchBelow(const CConstituent& node, int variable, TPosition path, TPosition target)
{
	const auto searchInCall = [&](const CConstituent& child) {
		const CRuleCall call = production.OpenConditionCall();
		return production.CloseRuleCall(searchBelow(child, variable, path, target));
	};
	bool isFound = false;
	for (int i = 0; i < node.ChildCount(); ++i) {
		CConstituent& child = node.GetChild(i);
		if (i > 0)
			production.OpenAlternative();
		if (!evaluateAt(path, child)) {
			record(false);
			continue;
		}
		isFound |= record(searchInCall(child));
		production.OpenAlternative();
		isFound |= isCandidate(variable, child) ? tryCandidate(variable, target, child) : record(false);
	}
	return isFound;
}

bool CConditionEvaluator::checkCurrentConstituent(CConstituent& node)
{
	const int variable = stream.ReadVariable();
	return isCandidate(variable, node) && tryCandidate(variable, stream.Cursor(), node);
}
