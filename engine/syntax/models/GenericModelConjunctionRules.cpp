// By which rules a model may be coordinated in its sentence, and what that means for its grammar value.

#include "syntax/models/ConjunctionDemands.h"
#include "syntax/models/GenericModel.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// Narrows the three rule sets of a model in place, through references, and then its grammar value.
// The steps build on each other: rules without partners go first, then those that the model's own
// value forbids, which also gathers the conditions of the rest; after that lost roles get their
// default grammemes, and the conditions may narrow the value. One object has to serve for all of
// them, since it carries the conditions from step to step.
class CConjunctionRulesFilter {
public:
	explicit CConjunctionRulesFilter(CGenericModel& model)
		: model(model),
		  graph(model.GetGraph()),
		  rules(graph.Dictionary.ConjunctionRules()),
		  asHead(model.ConjunctionRulesA),
		  asConjunct(model.ConjunctionRulesB),
		  asDoubleHead(model.ConjunctionRulesC)
	{
	}

	void KeepRulesWithPartners();
	void KeepRulesOfOwnValue();
	void SelectDefaultsOfLostRoles();
	void NarrowValueToRoles();

private:
	CGenericModel& model;
	const CGenericConstituentsGraph& graph;
	// Initialized from the graph, so it must be declared after it.
	const CObjectList<CConjunctionRule>& rules;
	CDynamicBitSet& asHead;
	CDynamicBitSet& asConjunct;
	CDynamicBitSet& asDoubleHead;
	// What the remaining rules ask of the model in the two roles.
	CGrammarValueExpressionList headConditions;
	CGrammarValueExpressionList conjunctConditions;

	bool modelSatisfies(const CGrammarValueExpression* condition) const
	{
		return CGrammarValueExpression::IsSatisfied(condition, model.GrammarValue);
	}
	bool someWordSatisfies(const CGrammarValueExpression* condition) const
	{
		return CGrammarValueExpression::IsSatisfied(condition, graph.SentenceGrammarValue);
	}
	bool canJoinChain(const CConjunctionRule& rule) const;
	void selectDefault(TGrammarCategory CMainHeader::*category);
	CGrammarValueSet valueUnder(const CGrammarValueExpressionList& conditions) const;
};

// In whatever role.
bool CConjunctionRulesFilter::canJoinChain(const CConjunctionRule& rule) const
{
	const auto mayFill = [this](std::uint16_t slot) { return model.CandidateSlots.Contains(slot); };
	// A homogeneous rule needs no slot, while any other must offer one that the model may fill.
	return modelSatisfies(rule.GetCommonExpression()) &&
	       rule.SatisfiesEachExpressionByAnyGrammarValue({&graph.SentenceGrammarValue, 1}) &&
	       (rule.IsHomogeneous() || std::ranges::any_of(rule.GetSurfaceSlots(), mayFill));
}

// A role needs a word in the sentence that can take the other one.
void CConjunctionRulesFilter::KeepRulesWithPartners()
{
	for (CDynamicBitSet* const role : {&asHead, &asConjunct, &asDoubleHead})
		role->Intersect(graph.CandidateConjunctionRules);

	for (const int number : graph.CandidateConjunctionRules) {
		const CConjunctionRule& rule = *rules[number];
		// Done before the rule can be skipped below, so that a single conjunction leaves this set
		// even if the model has no other role under it.
		if (!rule.IsDouble())
			asDoubleHead.Remove(number);
		if (!asHead.Contains(number) && !asConjunct.Contains(number))
			continue;
		const bool canJoin = canJoinChain(rule);
		// The tests are crossed: to be a conjunct the model needs a word that can be the head, and
		// the other way round. If some word meets the head condition but none the conjunct
		// expression, the rule stays in asConjunct and leaves both head sets.
		if (!canJoin || !someWordSatisfies(GetHeadCondition(rule)))
			asConjunct.Remove(number);
		if (!canJoin || !someWordSatisfies(rule.GetConjunctExpression())) {
			asHead.Remove(number);
			asDoubleHead.Remove(number);
		}
	}
}

void CConjunctionRulesFilter::KeepRulesOfOwnValue()
{
	// The conjunct role is settled first because the loop over heads asks whether anything is left
	// of it.
	for (const int number : asConjunct) {
		const CGrammarValueExpression* const condition = rules[number]->GetConjunctExpression();
		if (modelSatisfies(condition))
			AddOnce(conjunctConditions, condition);
		else
			asConjunct.Remove(number);
	}

	for (const int number : graph.CandidateConjunctionRules) {
		const CConjunctionRule& rule = *rules[number];
		// A double rule is judged by its double role. If the model fails its head condition, the
		// rule leaves asDoubleHead but stays in asHead as long as some conjunct rule remains.
		CDynamicBitSet& role = rule.IsDouble() ? asDoubleHead : asHead;
		if (!role.Contains(number))
			continue;
		if (modelSatisfies(GetHeadCondition(rule))) {
			AddOnce(headConditions, GetHeadCondition(rule));
			continue;
		}
		role.Remove(number);
		// Without the first part of a double conjunction a word can only go on with a chain that another has begun.
		if (asConjunct.IsEmpty())
			asHead.Remove(number);
	}
}

void CConjunctionRulesFilter::selectDefault(TGrammarCategory CMainHeader::*category)
{
	model.GrammarValue.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(model.Paradigm, category));
}

void CConjunctionRulesFilter::SelectDefaultsOfLostRoles()
{
	// Each role is judged by its whole set, so the default is chosen only when the last rule for
	// it has gone. This is why both filters have to run before.
	if (asHead.IsEmpty())
		selectDefault(&CMainHeader::ConjunctionHeadCategory);
	if (asConjunct.IsEmpty())
		selectDefault(&CMainHeader::NoConjunctionCategory);
	if (asHead.IsEmpty() && asConjunct.IsEmpty())
		selectDefault(&CMainHeader::CoordinationCategory);
	if (asDoubleHead.IsEmpty())
		selectDefault(&CMainHeader::DoubleConjunctionCategory);

	// Only like conjuncts share children.
	const int firstRule = graph.CandidateConjunctionRules.FindNext(0);
	// Homogeneous rules have the lowest numbers, so the first candidate tells whether there are
	// any. With a count of 5, candidates 6 and 9 include none, while 3 and 9 include one.
	if (firstRule < 0 || firstRule >= graph.Dictionary.Header().HomogeneousConjunctionRuleCount)
		selectDefault(&CMainHeader::CommonChildCategory);
}

// Null when no condition holds.
CGrammarValueSet CConjunctionRulesFilter::valueUnder(const CGrammarValueExpressionList& conditions) const
{
	CGrammarValueSet value = model.GrammarValue;
	return conditions.FilterGrammarValueWithWork(value, model.LevelValue, model.FormValue) ? value : CGrammarValueSet();
}

// The word either stands alone or meets the condition of one of its roles.
void CConjunctionRulesFilter::NarrowValueToRoles()
{
	CGrammarValueSet coordinated = CGrammarValueSet::Union(valueUnder(headConditions), valueUnder(conjunctConditions));
	// Either no role can be met or the conditions exclude nothing; in both cases the value stays
	// as it is.
	if (coordinated.IsNullOrClear() || coordinated == model.GrammarValue)
		return;
	// Starts from the full value, not from what the roles have left, because a word that stands
	// alone need not meet their conditions. The two readings are filtered by the paradigm
	// separately and united only afterwards.
	CGrammarValueSet alone = model.GrammarValue;
	SelectFixedGrammemes(alone);
	model.FilterGrammarValueByParadigm(alone);
	model.FilterGrammarValueByParadigm(coordinated);
	model.GrammarValue = CGrammarValueSet::Union(std::move(alone), coordinated);
}

} // namespace

void CGenericModel::FilterConjunctionRules(TConjunctionFilter filter)
{
	CConjunctionRulesFilter rules(*this);
	rules.KeepRulesWithPartners();
	rules.KeepRulesOfOwnValue();
	rules.SelectDefaultsOfLostRoles();
	// Without this step GrammarValue may still change, through the defaults of lost roles.
	if (filter == TConjunctionFilter::RulesAndValue)
		rules.NarrowValueToRoles();
}
