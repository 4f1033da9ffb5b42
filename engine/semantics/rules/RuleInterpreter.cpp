/*
 * Applies a rule to a node in two steps: a forecast from the bare conditions, then a full run in a
 * CRuleInterpreterState unless the forecast rules it out. The forecast knows three answers, true,
 * false and unknown, and only a definite false stops the rule. ApplyRule then carries the results
 * over to the interpreter, where assignments and flags add up over the rules, while quality and
 * last failure are those of the latest one.
 */
#include "semantics/rules/RuleInterpreter.h"

#include "semantics/rules/AttributeChecker.h"
#include "semantics/rules/RuleInterpreterState.h"

bool HasDebugRules() { return !GetCurrentEngineContext().Switches.RulesToDebug.empty(); }

static void reportRuleIfDebugged(std::u16string_view name)
{
	if (!HasDebugRules())
		return;
	CUnicodeString upperName(name);
	upperName.MakeUpper();
	CEngineContext& context = GetCurrentEngineContext();
	if (context.Switches.RulesToDebug.contains(upperName))
		context.Statistics.AddDebugAttribute(name);
}

// What any rule so far wanted of a node holds for its copy too.
static void duplicateAssignments(CArray<CDstLangAssignment>& assignments, const CConstituent& master,
                                 const CConstituent& copy)
{
	// Backwards, so that an insertion shifts just the entries already visited and no duplicate is
	// met again. With M for the master and C for the copy, M X M becomes M C X M C.
	for (auto i = std::ssize(assignments) - 1; i >= 0; --i) {
		if (assignments[i].ConstituentID != master.ID)
			continue;
		CDstLangAssignment duplicate = assignments[i];
		duplicate.ConstituentID = copy.ID;
		assignments.insert(assignments.begin() + i + 1, std::move(duplicate));
	}
}

// Most rules are for other nodes. Their conditions mostly tell it before anything is made ready: by what they ask of
// the node and its children.
class CRuleForecast {
public:
	CRuleForecast(const CRuleStream& rule, const CSemanticDictionary* targetDictionary)
		: stream(rule), checker(stream, targetDictionary)
	{
	}

	// The rule or production at the cursor.
	bool MayApply(const CConstituent& node)
	{
		const CRuleStream::CItem rule(stream);
		switch (rule.Kind()) {
		case TRuleItemKind::ProductionSequence:
			while (!stream.IsAtSequenceEnd()) {
				if (MayApply(node))
					return true;
			}
			return false;
		case TRuleItemKind::PreconditionedProductions:
			return foresee(node) != false && MayApply(node);
		case TRuleItemKind::Production:
			return foresee(node) != false;
		default:
			return true;
		}
	}

private:
	// A copy, so the caller's cursor stays put. It must be declared before the checker, which is
	// built on it and follows its cursor.
	CRuleStream stream;
	CAttributeChecker checker;

	// Whether the condition at the cursor holds, if that can be told.
	std::optional<bool> foresee(const CConstituent& node)
	{
		const CRuleStream::CItem condition(stream);
		switch (condition.Kind()) {
		case TRuleItemKind::CheckAnd:
			return foreseeSequence(node, false);
		case TRuleItemKind::CheckOr:
			return foreseeSequence(node, true);
		case TRuleItemKind::CheckNot: {
			const std::optional<bool> answer = foresee(node);
			return answer ? std::optional(!*answer) : std::nullopt;
		}
		case TRuleItemKind::CheckChild:
			return foreseeChild(node);
		default:
			return checker.CheckAttribute(condition.Kind(), node);
		}
	}

	std::optional<bool> foreseeSequence(const CConstituent& node, bool decisive)
	{
		// The decisive answer is false for CheckAnd and true for CheckOr. An unknown one doesn't
		// end the loop, since a later member may still decide: unknown and false is false. An
		// empty sequence gives the opposite of the decisive answer.
		std::optional<bool> result = !decisive;
		for (bool isOver = stream.IsAtItemEnd(); !isOver; isOver = stream.IsAtSequenceEnd()) {
			const std::optional<bool> answer = foresee(node);
			if (answer == decisive)
				return decisive;
			if (!answer)
				result = std::nullopt;
		}
		return result;
	}

	// Which child it is decides what its variable stands for, so it is never settled that one is there.
	std::optional<bool> foreseeChild(const CConstituent& node)
	{
		const bool isOptional = stream.ReadWord() == 1;
		if (isOptional)
			return std::nullopt;
		stream.ReadVariable();
		const CRuleStream::TPosition condition = stream.Cursor();
		const auto mayBeMeant = [&](const CConstituentChild& entry) {
			stream.Seek(condition);
			return foresee(*entry.Child) != false;
		};
		// False if no child can meet the condition, and so for a node without children too.
		return std::ranges::any_of(node.Children, mayBeMeant) ? std::nullopt : std::optional(false);
	}
};

bool CRuleInterpreter::ApplyRule(const CRuleStream& rule, TTransformationRuleKind kind, CSemanticStructure& structure,
                                 CConstituent& node, CQuality& quality, const CSemanticDictionary* targetDictionary)
{
	if (!CRuleForecast(rule, targetDictionary).MayApply(node)) {
		quality = {};
		LastFailure.reset();
		IsActive = IsActive || IsForced;
		return false;
	}
	CRuleInterpreterState state(*this, rule, kind, structure, targetDictionary);
	const bool isApplied = state.RunRule(node);
	quality = state.ResultQuality;
	LastFailure = state.Failure ? std::optional(state.Failure->Code) : std::nullopt;
	if (isApplied) {
		// These go in first, so that the copies below also get what this very rule wanted of their
		// masters.
		std::ranges::move(state.DstLangAssignments, std::back_inserter(DstLangAssignments));
		for (const auto& [master, copy] : state.MasterCopies)
			duplicateAssignments(DstLangAssignments, *master, *copy);
		reportRuleIfDebugged(RuleName);
	}
	// A failure counts as well; a rule that neither applied nor failed leaves IsUntouched as it
	// was.
	const bool hasTouched = isApplied || LastFailure.has_value();
	IsUntouched = IsUntouched && !hasTouched;
	IsActive = IsActive || hasTouched || IsForced;
	return isApplied;
}
