#pragma once

#include "semantics/rules/AttributeChecker.h"
#include "semantics/rules/RuleInterpreterState.h"

// Answers whether a condition of the current production holds for a node, and leaves in its pool what the variables can
// stand for. A handler is called with its item open and the cursor at the operands.
//
// Whatever may bind has a call of its own, in which each node that it tries is an alternative. All are tried, also
// after a success, since the actions want every match.
class CConditionEvaluator : CAttributeChecker {
public:
	explicit CConditionEvaluator(CRuleInterpreterState& state)
		: CAttributeChecker(state.Stream, state.TargetDictionary), state(state), production(*state.CurrentProduction)
	{
	}

	// The item at the cursor, which is left behind it.
	bool Evaluate(CConstituent& node);

private:
	using CRuleCall = CRuleInterpreter::CRuleCall;
	using TPosition = CRuleStream::TPosition;

	const CRuleInterpreterState& state;
	CRuleInterpreter::CProduction& production;

	// ==== Kinds, and conditions made of others: ConditionEvaluator.cpp

	bool evaluateInCall(TRuleItemKind kind, CConstituent& node);
	bool checkAnd(CConstituent& node);
	bool checkOr(CConstituent& node);
	enum class TReach : bool { OneStep, Iterative };
	bool raise(const CConstituent& node, TReach reach);

	bool evaluateAt(TPosition item, CConstituent& node);
	// As the outcome of the current alternative.
	bool record(bool result);
	// Binds the variable, if there is one, and records whether the item holds.
	bool tryCandidate(int variable, TPosition item, CConstituent& candidate);

	// ==== The nodes of variables: ConditionComparisons.cpp

	template <class TTest>
	bool holdsForSome(int variable, TTest test);
	template <class TTest>
	bool holdsForEvery(int variable, TTest test);
	bool compareClasses(const CConstituent& node);
	bool compareGrammarCategory(const CConstituent& node);
	bool compareSemanticCategory(const CConstituent& node);
	bool compareSlots(const CConstituent& node, std::uint16_t CConstituentChild::*slot);
	using TSlotClassOf = std::optional<int> (CConditionEvaluator::*)(const CConstituent&) const;
	bool compareSlotClasses(const CConstituent& node, TSlotClassOf slotClassOf);
	bool verifyGrammeme();
	bool verifyGrammemes();
	bool verifyCategoryAgreement();

	// ==== Down the tree: ConditionChildren.cpp

	bool readIsOptional();
	bool isCandidate(int variable, const CConstituent& node) const;
	bool checkChild(const CConstituent& node);
	bool checkChildIterative(const CConstituent& node);
	bool searchBelow(const CConstituent& node, int variable, TPosition path, TPosition target);
	bool checkCurrentConstituent(CConstituent& node);

	// ==== Along links: ConditionLinks.cpp

	class CLinkFollower;
	enum class TLinkFamily { ClassReplicating, DifferentClasses, AnaphoricEntity };
	// From a proform to its controller and from a conjunct to its head, or the other way.
	enum class TDirection : bool { Back, Forth };
	bool checkNonTreeLinks(const CConstituent& node, TDirection direction, TLinkFamily family);
	bool checkCommonChildLinks(const CConstituent& node, TDirection direction, TReach reach);
	bool checkConjunctionLinks(const CConstituent& node, TDirection direction, TReach reach);
	bool checkDoubleConjunctionHead(const CConstituent& node);
	bool checkDoubleConjunctionConjunct(const CConstituent& node);
};
