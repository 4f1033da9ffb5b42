// After the attachments a generic model shrinks to the classes, values and child slots that its constituents use.

#include "syntax/models/GenericModel.h"
#include "syntax/models/SlotDemands.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/word_order/OrderRankCalculator.h"

namespace {

// Whether the slots of a form have found fillers, or can do without one in the text.
class CFormSlotSupport {
public:
	CFormSlotSupport(const CGenericModel& model, const CSyntForm& form, const CDynamicBitSet& usedSlots,
	                 int firstChildSlot)
		: model(model), graph(model.GetGraph()), form(form), usedSlots(usedSlots), firstChildSlot(firstChildSlot)
	{
	}

	bool operator()(const CSurfaceSlotInstance& instance) const
	{
		return instance.GetSlot().GetClassIndex() == CSurfaceSlot::NoClass ? supportsOwnSlot(instance)
		                                                                   : supportsSlotOfClass(instance);
	}

private:
	const CGenericModel& model;
	const CGenericConstituentsGraph& graph;
	const CSyntForm& form;
	const CDynamicBitSet& usedSlots;
	// Where the search among the child slots begins. The pass hands in its nextChildSlot, which
	// has already gone past the slots of the levels before.
	const int firstChildSlot;

	bool supportsOwnSlot(const CSurfaceSlotInstance& instance) const
	{
		// Rules of the graph may supply this filler, so being admissible is enough and no child
		// slot in use is asked for.
		if (instance.GetSlot().GetType() != TSurfaceSlotType::Grammar && mayBeFilledByRules(instance))
			return isAdmissible(instance);
		const int childSlot = model.FindChildSlotFrom(firstChildSlot, instance);
		return childSlot >= 0 && (usedSlots.Contains(childSlot) || instance.IsEmergencySlot()) &&
		       (instance.GetRequiredClass() == UndefinedClass || agreesWithRequiredClass(instance));
	}

	// A slot that IsSyntFormAdmissible has recorded in UnfillableSlots is out at once, even if it
	// is an emergency slot.
	bool supportsSlotOfClass(const CSurfaceSlotInstance& instance) const
	{
		// An emergency slot is filled much later, so it is not among the used ones and has just left FormSlots.
		if ((!model.FormSlots.Contains(instance.GetSlotNumber()) && !instance.IsEmergencySlot()) ||
		    graph.UnfillableSlots.contains({&instance, model.HasEllipsisItems()}))
			return false;
		return usedSlots.Contains(model.FindChildSlotFrom(firstChildSlot, instance)) ||
		       (mayBeFilledByRules(instance) ? isAdmissible(instance) : instance.IsEmergencySlot());
	}

	bool mayBeFilledByRules(const CSurfaceSlotInstance& instance) const
	{
		return graph.RuleSlots.Contains(instance.GetSlotNumber());
	}

	bool isAdmissible(const CSurfaceSlotInstance& instance) const
	{
		bool isFinal = false;
		return model.IsSlotInstanceAdmissible(instance, CGenericModel::TSlotCheck::ForForm, isFinal);
	}

	bool agreesWithRequiredClass(const CSurfaceSlotInstance& instance) const
	{
		const CGrammarValueSet& filler = graph.GetSlotFillerValue(instance);
		if (filler.IsNull())
			return false;
		const CAgreementRule* agreement = FindSlotAgreement(instance.GetSlot());
		if (agreement == nullptr)
			return true;
		// Agreement is tested against the value that the word would have with this form, so a copy
		// is cut down by the form's condition and the model's own value stays as it is.
		CGrammarValueSet parent = model.GrammarValue;
		return CGrammarValueExpression::Filter(form.GetRequiredExpression(), parent) &&
		       agreement->IsSatisfied(parent, filler);
	}
};

// One walk over the levels of a model, and over its child slots beside them.
class CLevelNarrowingPass {
public:
	// Which slots are filled doesn't change from pass to pass, and costs most to check.
	enum class TSlotSupport { Check, Trust };

	CLevelNarrowingPass(CGenericModel& model, const CDynamicBitSet& usedSlots, TSlotSupport slotSupport)
		: model(model), usedSlots(usedSlots), slotSupport(slotSupport)
	{
	}

	// False at a dead end.
	bool Run()
	{
		CArray<CGenericModel::CParadigmLevel>& levels = model.ParadigmLevels;
		model.HasDescendantRuleLevel = false;
		// oldIndex counts the levels as the child slots still number them, index as they stand
		// after erasures. If level 1 of three is absorbed, level 2 is handled with oldIndex 2 and
		// index 1, and its child slots move from 2 to 1.
		for (int oldIndex = 0, index = 0; index < std::ssize(levels); ++oldIndex) {
			CGenericModel::CParadigmLevel& level = levels[index];
			// Forms go first, since the conditions, the classes and the absorption are to be taken
			// from the ones left.
			dropUnusedForms(level);
			collectConditions(level);
			model.ActiveClasses.Intersect(model.SummarizeForms(level));
			const bool isAbsorbed = model.AbsorbSingleFormLevel(level);
			// This also catches a level that lost all its forms, which AbsorbSingleFormLevel
			// answers by making the model impossible.
			if (model.IsImpossible())
				return false;

			// The form of an absorbed level opens no slot, so that all of them are detached.
			moveChildSlots(oldIndex, index);
			if (isAbsorbed) {
				// The next level slides into this place, so index stays.
				levels.erase(levels.begin() + index);
				continue;
			}
			// The forms of the next level are tested against the value as narrowed here;
			// LevelValue and FormValue are lent as work space.
			conditions.FilterGrammarValueWithWork(model.GrammarValue, model.LevelValue, model.FormValue);
			model.HasDescendantRuleLevel |= level.HasDescendantRule;
			++index;
		}
		model.IndexLevels();
		return true;
	}

private:
	static constexpr int Dropped = -1;

	CGenericModel& model;
	const CDynamicBitSet& usedSlots;
	const TSlotSupport slotSupport;
	// Moves forward through all levels of a pass and is not reset between them, which relies on
	// ChildSlots being in order of level.
	int nextChildSlot = 0;
	// Of the current level.
	CShortArray<int, 32> newFormIndexes;
	CFormConditionList conditions;

	bool isUsable(const CGenericModel::CSyntFormVariant& form) const
	{
		return form.Classes.Intersects(model.ActiveClasses) &&
		       CGrammarValueExpression::IsSatisfied(form.Form->GetRequiredExpression(), model.GrammarValue) &&
		       (slotSupport == TSlotSupport::Trust ||
		        model.IsFormSupportedBySlotEntries(form, usedSlots, nextChildSlot));
	}

	void dropUnusedForms(CGenericModel::CParadigmLevel& level)
	{
		// Says for each old form where it went: if the second of three is dropped, the list reads
		// 0, Dropped, 1. It must be complete before moveChildSlots uses it.
		newFormIndexes.clear();
		auto kept = level.Forms.begin();
		for (CGenericModel::CSyntFormVariant& form : level.Forms) {
			if (!isUsable(form)) {
				newFormIndexes.push_back(Dropped);
				continue;
			}
			newFormIndexes.push_back(static_cast<int>(kept - level.Forms.begin()));
			model.FilterDiathesisVariants(form);
			form.Classes.Intersect(model.ActiveClasses);
			// Until a form has been dropped, kept points at the form itself, and moving an object
			// onto itself could empty it.
			if (&*kept != &form)
				*kept = std::move(form);
			++kept;
		}
		level.Forms.erase(kept, level.Forms.end());
	}

	void collectConditions(const CGenericModel::CParadigmLevel& level)
	{
		conditions.Clear();
		for (const CGenericModel::CSyntFormVariant& form : level.Forms) {
			CGenericModel::CFormCondition condition;
			condition.RequiredExpression = form.Form->GetRequiredExpression();
			model.CollectParentConditions(form, condition.ParentConditions);
			conditions.AddUnlessLast(std::move(condition));
		}
	}

	void moveChildSlots(int oldLevel, int newLevel)
	{
		for (; nextChildSlot < model.ChildSlotCount(); ++nextChildSlot) {
			CGenericModel::CChildSlot& slot = model.ChildSlots[nextChildSlot];
			if (slot.Level > oldLevel)
				break;
			if (slot.Level < oldLevel)
				continue;
			const bool isNeeded = usedSlots.Contains(nextChildSlot) || slot.SlotInstance->IsEmergencySlot();
			const bool stays = isNeeded && renumberForms(slot, model.ParadigmLevels[newLevel]);
			// An unneeded slot is detached, not erased, so that the indexes in usedSlots still
			// point to the right slots.
			slot.Level = stays ? newLevel : CGenericModel::CChildSlot::NoLevel;
		}
	}

	// Answers whether the slot has a form left.
	bool renumberForms(CGenericModel::CChildSlot& slot, const CGenericModel::CParadigmLevel& level) const
	{
		// Forms {0, 2} become {0, 1} under the list 0, Dropped, 1. A surviving form is left out as
		// well if it no longer shares a class with the slot.
		CDynamicBitSet forms;
		for (const int oldIndex : slot.Forms) {
			const int index = newFormIndexes[oldIndex];
			if (index != Dropped && level.Forms[index].Classes.Intersects(slot.Classes))
				forms.Add(index);
		}
		slot.Forms = std::move(forms);
		return !slot.Forms.IsEmpty();
	}
};

void recalculateLiveChildSlots(CGenericModel& model)
{
	const CDynamicBitSet all = CDynamicBitSet::Full(model.ChildSlotCount());
	for (CGenericModel::CChildSlot& slot : model.ChildSlots)
		slot.CompatibleSlots = all;
	for (CGenericModel::CChildSlot& slot : model.ChildSlots) {
		if (slot.IsLive()) {
			model.CalculateChildSlotValues(slot);
			model.CalculateChildSlotConjunctionMask(slot);
		}
	}
	// A second round, so that the values and masks of all live slots are finished before semantic
	// entries are collected for the first.
	for (CGenericModel::CChildSlot& slot : model.ChildSlots) {
		if (slot.IsLive()) {
			model.CollectChildSlotSemanticEntries(slot);
			model.CollectChildSlotSemanticClasses(slot);
		}
	}
}

} // namespace

bool CGenericModel::IsFormSupportedBySlotEntries(const CSyntFormVariant& form, const CDynamicBitSet& usedSlots,
                                                 int firstChildSlot) const
{
	const CSlotCheckDescendantRule* rule = form.Form->GetCheckDescendantRule();
	return EverySlotGroupHas(*form.Form, CFormSlotSupport(*this, *form.Form, usedSlots, firstChildSlot)) &&
	       (rule == nullptr || (CheckDescendantRule(*rule) && CheckChildExistenceOnChildSlots(*rule, usedSlots))) &&
	       HasSemanticSlotForForm(form);
}

void CGenericModel::NarrowToClassesAndValue(const CDynamicBitSet& classes, const CGrammarValueSet& value,
                                            const CDynamicBitSet& usedSlots)
{
	ActiveClasses.Intersect(classes);
	if (value.IsNull())
		return MakeImpossible();
	GrammarValue.Intersect(value);
	if (IsImpossible() || GrammarValue.IsNullOrClear())
		return MakeImpossible();
	// Has to come before the passes, because supportsSlotOfClass looks into FormSlots.
	RestrictFormSlots(usedSlots);

	// What a later level takes from the value may rule out forms of an earlier one.
	using enum CLevelNarrowingPass::TSlotSupport;
	CGrammarValueSet before;
	// The value is not null here but before is, so there is at least one pass. Passes only take
	// away from the value, and they stop as soon as one leaves it unchanged. Only the first checks
	// the slots.
	for (auto slotSupport = Check; GrammarValue != before; slotSupport = Trust) {
		before = GrammarValue;
		if (!CLevelNarrowingPass(*this, usedSlots, slotSupport).Run())
			return MakeImpossibleWithoutLevels();
	}
	// The passes may come through without a dead end and still leave an empty value.
	if (GrammarValue.IsNullOrClear())
		return MakeImpossible();

	// The arcs are matched against the value that the levels have left, so this can't go before
	// the passes.
	RestrictArcGrammarValues();
	ApplyEllipsisRestrictions();
	FilterConjunctionRules(TConjunctionFilter::RulesOnly);
	RecomputeParadigmGrammarValue();
	CollectFormSlots();
}

void CGenericModel::UpdateAfterNarrowing()
{
	if (IsImpossible())
		return;
	CollectClassIds();
	RefineByClassGrammarValues(TClassValues::Exact);
	RestrictLexemes();
	// RestrictLexemes may just have narrowed the value and dropped arcs, so the values of the arcs
	// have to be matched again.
	RestrictArcGrammarValues();
	UpdateSpecialTextLength();

	RestrictCandidateSlots();
	CalculateChildSlotClassesAndQuality();
	MarkCollocationChildSlots();
	if (OrderRanks != nullptr && !OrderRanks->Recalculate())
		return MakeImpossible();
	CalculateLinkDistanceBounds();
	recalculateLiveChildSlots(*this);
	// The sum covers the levels that the passes left; the forms of absorbed levels are already
	// counted in AbsorbedQuality.
	CalculateLevelsQuality();

	filterCache.clear();
	conditionCache.clear();
	slotConditionCache.clear();
	classSetCache.clear();
}
