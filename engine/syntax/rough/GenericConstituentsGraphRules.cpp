// Which slots and rules of the dictionary can matter in a sentence.

#include "dictionary/forms/Punctuator.h"
#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary/rules/ControlPath.h"
#include "dictionary/rules/SlotControlRule.h"
#include "syntax/models/ConjunctionDemands.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// --- Slots that a word outside the text may fill

static void collectFilledSurfaceSlots(CGenericConstituentsGraph& graph)
{
	// Slots that an earlier survey put into RuleSlots stay active even if no constituent fills
	// them.
	graph.ActiveSlots = graph.RuleSlots;
	for (const CGenericConstituent* const constituent : graph.Constituents) {
		const CGenericModel& model = *constituent->Model;
		if (!constituent->IsAlive() || model.GrammarValue.IsNullOrClear())
			continue;
		// FilledSlots holds indices into the child slots of the model, whereas ActiveSlots holds
		// surface slot numbers, so each index has to be translated.
		for (const int index : constituent->FilledSlots) {
			if (model.ChildSlots[index].IsLive())
				graph.ActiveSlots.Add(model.ChildSlots[index].GetSlotNumber());
		}
		// The emergency slot of a live constituent's model counts as active whether or not it is
		// filled.
		if (const CGenericChildSlot* const emergency = model.FindEmergencyChildSlot())
			graph.ActiveSlots.Add(emergency->GetSlotNumber());
	}
}

namespace {

// Goes through the forms that the models still have, and follows the rules of their slots.
class CSlotRuleSurvey {
public:
	explicit CSlotRuleSurvey(CGenericConstituentsGraph& graph) : graph(graph) {}

	void UpdateGraph()
	{
		// These two sets are built anew, while ActiveSlots and EllipsisSlots are only cut down
		// below: a survey can take slots from them but never adds any.
		graph.ControlRuleSlots.Clear();
		graph.RequiredFillingSlots.Clear();
		for (const CGenericConstituentsGraph::CModels* const models : graph.GetModelLists()) {
			// Models of the text have the control rules of all active slots followed, the other
			// lists only those of RuleSlots, which still holds its state from before this survey.
			// The seen sets are shared by all lists, so a slot is treated by the rule of the list
			// that reaches it first.
			for (const CGenericModel* const model : *models)
				visitModel(*model, models == &graph.Models ? graph.ActiveSlots : graph.RuleSlots);
		}

		// A slot that no remaining form offers any more cannot matter, whatever the earlier sets
		// say.
		graph.ActiveSlots.Intersect(seenSlots);
		graph.EllipsisSlots.Intersect(seenSlots);
		graph.ControlRuleSlots.Intersect(seenSlots);
		for (const int slot : graph.ControlRuleSlots) {
			if (!canSomeWordControl(slot))
				graph.ControlRuleSlots.Remove(slot);
		}
		// Must come before the two closures, which read the control sets as they stand.
		closeControlSets();
		graph.EllipsisSlotClosure = findControlledFrom(graph.EllipsisSlots);
		graph.RequiredFillingClosure = findControlledFrom(graph.RequiredFillingSlots);

		graph.RuleSlots = graph.EllipsisSlots;
		graph.RuleSlots.Unite(graph.RequiredFillingSlots);
		// Copied before the controlled slots come in. From here the two sets differ: RuleSlots
		// gets ControlRuleSlots, AllRuleSlots gets what ellipsis and required filling slots can
		// control.
		graph.AllRuleSlots = graph.RuleSlots;
		graph.RuleSlots.Unite(graph.ControlRuleSlots);
		graph.AllRuleSlots.Unite(graph.EllipsisSlotClosure);
		graph.AllRuleSlots.Unite(graph.RequiredFillingClosure);
	}

private:
	using CAgreementRules = CShortArray<const CAgreementRule*, 2>; // a missing one: nothing has to agree

	CGenericConstituentsGraph& graph;
	CDynamicBitSet seenSlots;
	CHashSet<const CSyntForm*> seenForms;
	// A rule shared by several slots is followed only once.
	CHashSet<const CSlotControlRule*> seenRules;
	CSortedMap<int, CDynamicBitSet> controlSets; // by the slot of a controller: the slots that it may control
	CHashMap<int, CAgreementRules> agreements;   // by the controlled slot

	void visitModel(const CGenericModel& model, const CDynamicBitSet& slotsWithControl)
	{
		if (model.GrammarValue.IsNullOrClear())
			return;
		for (const CGenericParadigmLevel& level : model.ParadigmLevels) {
			for (const CGenericSyntFormVariant& form : level.Forms) {
				if (!seenForms.insert(form.Form).second)
					continue;
				for (const CSurfaceSlotInstance* const instance : form.Form->GetSurfaceSlots()) {
					const int slot = instance->GetSlotNumber();
					// The check on unfillable slots is made for the instance and the kind of model
					// together. An instance that fails it does not mark its slot as seen, so
					// another form can still bring the same slot number in.
					if (!seenSlots.Contains(slot) && graph.ActiveSlots.Contains(slot) &&
					    !graph.UnfillableSlots.contains({instance, model.HasEllipsisItems()}))
						visitSlot(instance->GetSlot(), slotsWithControl);
				}
			}
		}
	}

	void visitSlot(const CSurfaceSlot& slot, const CDynamicBitSet& slotsWithControl)
	{
		const int number = slot.GetNumber();
		seenSlots.Add(number);
		// Required filling is looked at for each visited slot, control rules only for those in
		// slotsWithControl.
		const CRequiredFillingRule* const filling = slot.GetRequiredFillingRule();
		if (filling != nullptr && !graph.RequiredFillingSlots.Contains(number) &&
		    filling->HasMatchingVariant(graph.SentenceGrammarValue))
			graph.RequiredFillingSlots.Add(number);
		if (slotsWithControl.Contains(number)) {
			AddSlotControlRule(slot.GetControlForEllipsisRule());
			AddSlotControlRule(slot.GetControlRule());
		}
	}

	void AddSlotControlRule(const CSlotControlRule* rule)
	{
		if (rule == nullptr || !seenRules.insert(rule).second)
			return;
		for (const CSlotControlRuleVariant* const variant : *rule) {
			// Only variants for proforms are followed, and only if some value in the united
			// grammar value of the graph meets the conditions on owner and on controller.
			if (variant->GetProformType() == CSlotControlRuleVariant::TProformType::Proform &&
			    CGrammarValueExpression::IsSatisfied(variant->GetOwnerExpression(), graph.UnitedGrammarValue) &&
			    CGrammarValueExpression::IsSatisfied(variant->GetControllerExpression(), graph.UnitedGrammarValue))
				addControlVariant(*variant);
		}
	}

	// Records what a variant can reach. If its path ends in slots 5 and 8 and slot 2 is an active
	// controller slot, then 5 and 8 join ControlRuleSlots and controlSets[2].
	void addControlVariant(const CSlotControlRuleVariant& variant)
	{
		CDynamicBitSet controlled;
		variant.GetPath().CollectReachableFinalSlots(graph.ActiveSlots, graph.UnitedGrammarValue, controlled);
		graph.ControlRuleSlots.Unite(controlled);

		CDynamicBitSet controllerSlots = graph.ActiveSlots;
		controllerSlots.Intersect(variant.GetPossibleControllerSlots().Words());
		for (const int slot : controllerSlots)
			controlSets[slot].Unite(controlled);

		// Where proform and controller share one value there is no agreement to test, so the
		// controlled slots get no entry from this variant.
		if (variant.HaveTheSameGrammarValue())
			return;
		for (const int slot : controlled) {
			CAgreementRules& rules = agreements[slot];
			// The agreement rule may be null, and it is stored all the same: canSomeWordControl
			// takes a null entry as leave for any word.
			AddOnce(rules, variant.GetAgreementRule());
		}
	}

	// Some word fits the slot as it is written, or in another form that agrees with it.
	bool canSomeWordControl(int slot) const
	{
		// A slot has no entry where its proforms only ever take the values of their controllers.
		const auto found = agreements.find(slot);
		// A copy, as an absent entry has to be replaced by an empty list.
		const CAgreementRules rules = found != agreements.end() ? found->second : CAgreementRules();
		if (std::ranges::find(rules, nullptr) != rules.end())
			return true;

		const CGrammarValueExpression* const condition = graph.Dictionary.SurfaceSlots()[slot]->GetFillerExpression();
		const auto fitsAsWritten = [&](const CGrammarValueSet& value) {
			return CGrammarValueExpression::IsSatisfied(condition, value);
		};
		// The cheap question comes first: does a value found in the layout already meet the filler
		// condition of the slot?
		if (std::ranges::any_of(graph.LayoutFilterValues, fitsAsWritten))
			return true;
		// No entry means that the proform must have the value of its controller, so a form that
		// merely agrees does not help.
		if (rules.empty())
			return false;
		const auto fitsByAgreement = [&](const CGrammarValueSet& controller) {
			// Filter narrows the value it is given, so it works on a copy; the agreement rules
			// then compare the untouched controller with the narrowed proform.
			CGrammarValueSet proform = controller;
			return CGrammarValueExpression::Filter(condition, proform) && !proform.IsNullOrClear() &&
			       std::ranges::any_of(rules, [&](auto* rule) { return rule->IsSatisfied(controller, proform); });
		};
		// Words that are not in the text but that a required filling rule supplies can be
		// controllers too.
		return std::ranges::any_of(graph.LayoutGrammarValues, fitsByAgreement) ||
		       fitsByAgreement(graph.RequiredFillingGrammarValue);
	}

	// A proform may control further ones. One pass: what is added behind the walk is not followed.
	void closeControlSets()
	{
		for (auto& [controller, controlled] : controlSets) {
			for (const int slot : controlled) {
				// If slot 2 controls 5, and 5 controls 3, slot 2 ends up with 3 and 5. Slot 3 lies
				// behind 5 in the walk, so what 3 controls is not added to the set of slot 2.
				if (const auto further = controlSets.find(slot); further != controlSets.end())
					controlled.Unite(further->second);
			}
		}
	}

	CDynamicBitSet findControlledFrom(const CDynamicBitSet& controllerSlots) const
	{
		CDynamicBitSet result;
		for (const auto& [controller, controlled] : controlSets) {
			if (controllerSlots.Contains(controller))
				result.Unite(controlled);
		}
		// Paths can end in slots that no visited form has; these are dropped here.
		result.Intersect(seenSlots);
		return result;
	}
};

} // namespace

void CGenericConstituentsGraph::CalculateSlotRuleSets(TActiveSlots activeSlots)
{
	// The survey visits only slots in ActiveSlots, so these have to be collected before it starts.
	// With any other argument it works on the set as it is.
	if (activeSlots == TActiveSlots::Collect)
		collectFilledSurfaceSlots(*this);
	CSlotRuleSurvey(*this).UpdateGraph();
}

// --- Models of words outside the text

static void collectRequiredFillers(const CGenericConstituentsGraph& graph, const CSurfaceSlot& slot,
                                   CArray<const CSemanticClass*>& classes, CGrammarValueExpressionList& conditions)
{
	const CRequiredFillingRule* const rule = slot.GetRequiredFillingRule();
	if (rule == nullptr)
		return;
	for (const CRequiredFillingRuleVariant* const variant : *rule) {
		Verify(variant != nullptr, "a required filling rule lacks a variant");
		if (!CGrammarValueExpression::IsSatisfied(variant->GetParentExpression(), graph.SentenceGrammarValue))
			continue;
		const CSemanticClass* const filler = variant->GetFillerClass();
		// A variant may name no class. The filler condition of the slot is still noted, so it
		// counts when the models are filtered.
		if (filler != nullptr)
			AddOnce(classes, filler);
		AddOnce(conditions, slot.GetFillerExpression());
	}
}

void CGenericConstituentsGraph::CreateRequiredFillingModels()
{
	CArray<const CSemanticClass*> classes;
	CGrammarValueExpressionList conditions;
	for (const int slot : ActiveSlots)
		collectRequiredFillers(*this, *Dictionary.SurfaceSlots()[slot], classes, conditions);
	CModels models;
	// With no class named by any variant there is nothing to build, and the loop below runs over
	// an empty list.
	if (!classes.empty())
		CreateClassModels(classes, conditions, models);

	for (CGenericModel* const model : models) {
		// The filter works on a copy and serves only as a test: an accepted model keeps its whole
		// grammar value.
		if (CGrammarValueSet value = model->GrammarValue; conditions.FilterGrammarValue(value))
			RequiredFillingModels.push_back(model);
	}
	AddRequiredFillersToSummaries();
}

// Drops the extra models none of whose ellipsis items fills a slot of a live constituent. One used
// item is enough to keep a model; a model without items is dropped, since none_of holds for an
// empty list.
void CGenericConstituentsGraph::RemoveUnusedExtraModels()
{
	CHashSet<const CEllipsisTemplateItem*> usedItems;
	for (const CGenericConstituent* const constituent : Constituents) {
		if (!constituent->IsAlive())
			continue;
		for (const CExternalFiller& filler : constituent->SlotMap)
			usedItems.insert(filler.Item);
	}
	const auto dropped = std::erase_if(ExtraModels, [&](const CGenericModel* model) {
		return std::ranges::none_of(model->EllipsisItems, [&](auto* item) { return usedItems.contains(item); });
	});
	// The collected grammar values still contain those of the dropped models, so they are gathered
	// again, but only if something was dropped.
	if (dropped != 0)
		RecollectGrammarValues();
}

// --- Conjunction rules

static void restrictConjunctionRulesByPunctuators(CGenericConstituentsGraph& graph)
{
	// Positions are the places around the words: before the first, between the two, after the
	// second. With fewer there is no pair to join.
	constexpr int positionsOfTwoWords = 3;
	if (graph.GetPositionCount() < positionsOfTwoWords)
		graph.CandidateConjunctionRules.Clear();
	for (const int number : graph.CandidateConjunctionRules) {
		const CConjunctionRule& rule = *graph.Dictionary.ConjunctionRules()[number];
		// A rule stays only if it is homogeneous or names surface slots, and if the text has at
		// least one of the punctuators it lists.
		const bool joinsSomeSlots = rule.IsHomogeneous() || !rule.GetSurfaceSlots().empty();
		if (!joinsSomeSlots || !rule.HasAnyListedBit(graph.LogCoords->GetAllPunctuators()))
			graph.CandidateConjunctionRules.Remove(number);
	}
}

// A rule needs a word that can head its chain and one that can follow.
static void restrictConjunctionRulesByModels(CGenericConstituentsGraph& graph)
{
	CDynamicBitSet ofHeads;
	CDynamicBitSet ofFollowers;
	for (const CGenericModel* const model : graph.Models) {
		if (model->GrammarValue.IsNullOrClear())
			continue;
		ofHeads.Unite(model->ConjunctionRulesA);
		// Rules of this set count on the side of the heads, like those of ConjunctionRulesA.
		ofHeads.Unite(model->ConjunctionRulesC);
		ofFollowers.Unite(model->ConjunctionRulesB);
	}
	graph.CandidateConjunctionRules.Intersect(ofHeads);
	// Both intersections are needed: a rule that models allow only for heads, or only for
	// followers, can never join two words.
	graph.CandidateConjunctionRules.Intersect(ofFollowers);

	// At first every model allows every rule, but the words tell already that there is no "and".
	const auto isMetByWord = [&](const CGrammarValueExpression* condition) {
		return CGrammarValueExpression::IsSatisfied(condition, graph.SentenceGrammarValue);
	};
	for (const int number : graph.CandidateConjunctionRules) {
		const CConjunctionRule& rule = *graph.Dictionary.ConjunctionRules()[number];
		if (!isMetByWord(GetHeadCondition(rule)) || !isMetByWord(rule.GetConjunctExpression()))
			graph.CandidateConjunctionRules.Remove(number);
	}
}

// Before there are models, only the punctuators of the text can rule anything out; once there are,
// their rule sets and the grammar values of the sentence decide. The conjunction positions are
// then worked out again from the rules that are left, so they have to follow the restriction.
void CGenericConstituentsGraph::RestrictConjunctionRules()
{
	if (Models.empty())
		restrictConjunctionRulesByPunctuators(*this);
	else
		restrictConjunctionRulesByModels(*this);

	std::uint32_t separators = 0;
	for (const int number : CandidateConjunctionRules) {
		for (const CConjunctionPunctuator& separator : Dictionary.ConjunctionRules()[number]->GetPunctuators())
			separators |= GetPunctuatorSet(separator.GetPunctuator());
	}
	ConjunctionPositions.Clear();
	// Starts at 1, since no word stands before position 0. A position counts if it shares at least
	// one punctuator with the remaining rules.
	for (int position = 1; position < GetPositionCount(); ++position) {
		if ((LogCoords->GetPosition(position).Punctuators & separators) != 0)
			ConjunctionPositions.Add(position);
	}
}

// A rule survives if it is among the right conjunct rules of at least one constituent. Unlike the
// model usages, this does not ask whether the constituent is alive.
void CGenericConstituentsGraph::KeepConstituentConjunctionRules()
{
	CDynamicBitSet accepted;
	for (const CGenericConstituent* const constituent : Constituents)
		accepted.Unite(constituent->RightConjunctRules);
	CandidateConjunctionRules.Intersect(accepted);
}
