/*
 * Evaluates one condition item of the rule stream for a node and steers the conditions that are
 * made of others. Evaluate first offers the item to the attribute checks, which need no call, and
 * otherwise opens a call and hands the kind to evaluateInCall. And, or, not and raise come back to
 * Evaluate for their nested items, all through one shared cursor, so operands must be read in
 * stream order. Handlers that try several nodes on one nested item go back to its position each
 * time and record each outcome.
 */
#include "semantics/rules/ConditionEvaluator.h"

bool CRuleInterpreterState::EvaluateCondition(CConstituent& node)
{
	// Has to come before the evaluator is made, whose constructor dereferences the pointer.
	Verify(CurrentProduction != nullptr, "a condition outside a production");
	return CConditionEvaluator(*this).Evaluate(node);
}

bool CConditionEvaluator::Evaluate(CConstituent& node)
{
	// Has to live until the answer is known: handlers run with the item open, and may return with
	// some of its operands unread.
	const CRuleStream::CItem item(stream);
	if (const std::optional<bool> answer = CheckAttribute(item.Kind(), node))
		return *answer;
	const CRuleCall call = production.OpenConditionCall();
	return production.CloseRuleCall(evaluateInCall(item.Kind(), node));
}

bool CConditionEvaluator::evaluateInCall(TRuleItemKind kind, CConstituent& node)
{
	using enum TRuleItemKind;
	using enum TDirection;
	using enum TReach;
	switch (kind) {
	case NOP:
		return true;
	case CheckAnd:
		return checkAnd(node);
	case CheckOr:
		return checkOr(node);
	case CheckNot:
		// No binding survives in either case: if the inner condition fails, its own call is closed
		// with false, and if it holds, this one is.
		return !Evaluate(node);
	case Raise:
		return raise(node, OneStep);
	case RaiseIterative:
		return raise(node, Iterative);

	case CheckCompareSemanticClass:
		return compareClasses(node);
	case CheckGrammarCategory:
		return compareGrammarCategory(node);
	case CheckSemanticCategory:
		return compareSemanticCategory(node);
	case CheckSlotOfVariable:
		return compareSlots(node, &CConstituentChild::SemanticSlot);
	case CheckSurfaceSlotOfVariable:
		return compareSlots(node, &CConstituentChild::SurfaceSlot);
	case CheckSlotClassOfVariable:
		return compareSlotClasses(node, &CConditionEvaluator::semanticSlotClassOf);
	case CheckSurfaceSlotClassOfVariable:
		return compareSlotClasses(node, &CConditionEvaluator::surfaceSlotClassOf);
	case VerifyGrammeme:
		return verifyGrammeme();
	case VerifyGrammemes:
		return verifyGrammemes();
	case VerifyCategoryAgreement:
		return verifyCategoryAgreement();

	case CheckChild:
		return checkChild(node);
	case CheckChildIterative:
		return checkChildIterative(node);
	case CheckCurrentConstituent:
		return checkCurrentConstituent(node);

	case CheckController:
		return checkNonTreeLinks(node, Back, TLinkFamily::ClassReplicating);
	case CheckProform:
		return checkNonTreeLinks(node, Forth, TLinkFamily::ClassReplicating);
	case CheckControllerWithDifferentClasses:
		return checkNonTreeLinks(node, Back, TLinkFamily::DifferentClasses);
	case CheckProformWithDifferentClasses:
		return checkNonTreeLinks(node, Forth, TLinkFamily::DifferentClasses);
	case CheckControllerAnaphoricEntity:
		return checkNonTreeLinks(node, Back, TLinkFamily::AnaphoricEntity);
	case CheckProformAnaphoricEntity:
		return checkNonTreeLinks(node, Forth, TLinkFamily::AnaphoricEntity);
	case CheckCommonChildController:
		return checkCommonChildLinks(node, Back, OneStep);
	case CheckCommonChildProform:
		return checkCommonChildLinks(node, Forth, OneStep);
	case CheckCommonChildControllerIterative:
		return checkCommonChildLinks(node, Back, Iterative);
	case CheckCommonChildProformIterative:
		return checkCommonChildLinks(node, Forth, Iterative);
	case CheckConjunctionHead:
		return checkConjunctionLinks(node, Back, OneStep);
	case CheckConjunct:
		return checkConjunctionLinks(node, Forth, OneStep);
	case CheckConjunctionHeadIterative:
		return checkConjunctionLinks(node, Back, Iterative);
	case CheckConjunctIterative:
		return checkConjunctionLinks(node, Forth, Iterative);
	case CheckDoubleConjunctionHead:
		return checkDoubleConjunctionHead(node);
	case CheckDoubleConjunctionConjunct:
		return checkDoubleConjunctionConjunct(node);

	default:
		// Must not return, since there is no value to give back here.
		GenerateInternalError("a rule has another item in the place of a condition");
	}
}

// In both sequences a NOP that comes first is a member, not yet the end.
bool CConditionEvaluator::checkAnd(CConstituent& node)
{
	// An item without members holds. The first failure ends the loop and leaves the other members
	// unread.
	for (bool isOver = stream.IsAtItemEnd(); !isOver; isOver = stream.IsAtSequenceEnd()) {
		if (!Evaluate(node))
			return false;
	}
	return true;
}

bool CConditionEvaluator::checkOr(CConstituent& node)
{
	// An item without members does not hold. Members behind the first that holds are not
	// evaluated, so they bind nothing.
	for (bool isOver = stream.IsAtItemEnd(); !isOver; isOver = stream.IsAtSequenceEnd()) {
		if (Evaluate(node))
			return true;
	}
	return false;
}

// The ancestor that fits stays the current node, even if a condition around this one fails later.
bool CConditionEvaluator::raise(const CConstituent& node, TReach reach)
{
	// Kept because the same nested item is read anew for each ancestor.
	const TPosition item = stream.Cursor();
	CConstituent* const before = production.Current;
	// Starts at the parent, so the node itself is not tried, and a node without a parent fails.
	// For c under b under a, Iterative tries b and then a, OneStep only b.
	for (CConstituent* above = node.Parent; above != nullptr; above = above->Parent) {
		production.Current = above;
		if (evaluateAt(item, *above))
			return true;
		if (reach == TReach::OneStep)
			break;
	}
	production.Current = before;
	return false;
}

bool CConditionEvaluator::evaluateAt(TPosition item, CConstituent& node)
{
	stream.Seek(item);
	return Evaluate(node);
}

bool CConditionEvaluator::record(bool result)
{
	production.RecordResult(result);
	return result;
}

bool CConditionEvaluator::tryCandidate(int variable, TPosition item, CConstituent& candidate)
{
	// Bound before the item is evaluated, so that conditions in it that name the variable meet
	// this candidate.
	if (variable != NoRuleVariable)
		production.BindVariable(variable, candidate);
	return record(evaluateAt(item, candidate));
}
