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
	for (auto i = std::ssize(assignments) - 1; i >= 0; --i) {
		if (assignments[i].ConstituentID != master.ID)
			continue;
		CDstLangAssignment duplicate = assignments[i];
		duplicate.ConstituentID = copy.ID;
		assignments.insert(assignments.begin() + i + 1, std::move(duplicate));
	}
}

// Most rules are for other nodes. What they ask of the node alone mostly tells it, before anything is made ready.
static bool mayHold(CRuleStream& stream, const CConstituent& node, const CSemanticDictionary* targetDictionary)
{
	const CRuleStream::CItem condition(stream);
	if (condition.Kind() != TRuleItemKind::CheckAnd)
		return CAttributeChecker(stream, targetDictionary).CheckAttribute(condition.Kind(), node).value_or(true);
	for (bool isOver = stream.IsAtItemEnd(); !isOver; isOver = stream.IsAtSequenceEnd()) {
		if (!mayHold(stream, node, targetDictionary))
			return false;
	}
	return true;
}

static bool mayApply(CRuleStream stream, const CConstituent& node, const CSemanticDictionary* targetDictionary)
{
	const CRuleStream::CItem rule(stream);
	const bool isConditional =
		rule.Kind() == TRuleItemKind::Production || rule.Kind() == TRuleItemKind::PreconditionedProductions;
	return !isConditional || mayHold(stream, node, targetDictionary);
}

bool CRuleInterpreter::ApplyRule(const void* body, TTransformationRuleKind kind, CSemanticStructure& structure,
                                 CConstituent& node, CQuality& quality, const CSemanticDictionary* targetDictionary)
{
	const CRuleStream stream(body);
	if (!mayApply(stream, node, targetDictionary)) {
		quality = {};
		LastFailure.reset();
		IsActive = IsActive || IsForced;
		return false;
	}
	CRuleInterpreterState state(*this, stream, kind, structure, targetDictionary);
	const bool isApplied = state.RunRule(node);
	quality = state.ResultQuality;
	LastFailure = state.Failure ? std::optional(state.Failure->Code) : std::nullopt;
	if (isApplied) {
		std::ranges::move(state.DstLangAssignments, std::back_inserter(DstLangAssignments));
		for (const auto& [master, copy] : state.MasterCopies)
			duplicateAssignments(DstLangAssignments, *master, *copy);
		reportRuleIfDebugged(RuleName);
	}
	const bool hasTouched = isApplied || LastFailure.has_value();
	IsUntouched = IsUntouched && !hasTouched;
	IsActive = IsActive || hasTouched || IsForced;
	return isApplied;
}
