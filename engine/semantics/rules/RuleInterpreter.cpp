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

// Most rules are for other nodes. Their conditions mostly tell it before anything is made ready: by what they ask of
// the node alone.
class CRuleForecast {
public:
	CRuleForecast(const CRuleStream& rule, const CConstituent& node, const CSemanticDictionary* targetDictionary)
		: stream(rule), checker(stream, targetDictionary), node(node)
	{
	}

	bool MayApply()
	{
		if (CRuleStream::KindAt(stream.Cursor()) != TRuleItemKind::ProductionSequence)
			return mayProductionApply();
		const CRuleStream::CItem alternatives(stream);
		while (!stream.IsAtSequenceEnd()) {
			if (mayProductionApply())
				return true;
		}
		return false;
	}

private:
	CRuleStream stream;
	CAttributeChecker checker;
	const CConstituent& node;

	bool mayProductionApply()
	{
		const CRuleStream::CItem production(stream);
		const bool isConditional = production.Kind() == TRuleItemKind::Production ||
		                           production.Kind() == TRuleItemKind::PreconditionedProductions;
		return !isConditional || foresee() != false;
	}

	std::optional<bool> foresee()
	{
		const CRuleStream::CItem condition(stream);
		switch (condition.Kind()) {
		case TRuleItemKind::CheckAnd:
			return foreseeSequence(false);
		case TRuleItemKind::CheckOr:
			return foreseeSequence(true);
		case TRuleItemKind::CheckNot: {
			const std::optional<bool> answer = foresee();
			return answer ? std::optional(!*answer) : std::nullopt;
		}
		default:
			return checker.CheckAttribute(condition.Kind(), node);
		}
	}

	std::optional<bool> foreseeSequence(bool decisive)
	{
		std::optional<bool> result = !decisive;
		for (bool isOver = stream.IsAtItemEnd(); !isOver; isOver = stream.IsAtSequenceEnd()) {
			const std::optional<bool> answer = foresee();
			if (answer == decisive)
				return decisive;
			if (!answer)
				result = std::nullopt;
		}
		return result;
	}
};

bool CRuleInterpreter::ApplyRule(const CRuleStream& rule, TTransformationRuleKind kind, CSemanticStructure& structure,
                                 CConstituent& node, CQuality& quality, const CSemanticDictionary* targetDictionary)
{
	if (!CRuleForecast(rule, node, targetDictionary).MayApply()) {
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
