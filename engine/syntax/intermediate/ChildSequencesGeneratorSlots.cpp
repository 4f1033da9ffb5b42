// Which slots of the model may be filled on each side of the core, which must be, and what its forms ask of all
// children.

#include "dictionary/grammar_values/AgreementRule.h"
#include "dictionary/rules/ControlPath.h"
#include "dictionary/rules/SlotControlRule.h"
#include "syntax/intermediate/ChildEvaluation.h"
#include "syntax/precise/PreciseModel.h"

// --- Rules about all children

namespace {

// Only such a rule can refuse a child before its own descendants are known.
bool isRuleForDirectChildren(const CChildSequencesGenerator& generator, const CSlotCheckDescendantRule& rule)
{
	const CControlPath* const path = rule.GetPath();
	return rule.GetCheckType() == CSlotCheckDescendantRule::TCheckType::AllChildren && path != nullptr &&
	       path->CanEndAfterOneStep(
			   path->GetInitialStateSet(generator.GrammarValue, CControlPath::TCondition::SomeValueFits)) &&
	       CGrammarValueExpression::IsSatisfied(rule.GetDescendantExpression(),
	                                            generator.GetCore().Graph->SentenceGrammarValue);
}

// Whether the rule surely reaches the child, whichever values the two words will have, and the child fails it.
bool doesRuleRefuseChild(const CChildSequencesGenerator& generator, const CSlotCheckDescendantRule& rule,
                         std::uint16_t slot, const CGrammarValueSet& child)
{
	constexpr auto surely = CControlPath::TCondition::EveryValueFits;
	const CControlPath& path = *rule.GetPath();
	return path.CanEndIn(path.PassSlot(path.GetInitialStateSet(generator.GrammarValue, surely), slot, child, surely)) &&
	       !CGrammarValueExpression::IsSatisfied(rule.GetDescendantExpression(), child);
}

bool doesVariantRefuseChild(const CChildSequencesGenerator& generator,
                            const CChildSequencesGenerator::CControlPathVariant& variant, std::uint16_t slot,
                            const CGrammarValueSet& child)
{
	return std::ranges::all_of(variant, [&](const CSlotCheckDescendantRule* rule) {
		return doesRuleRefuseChild(generator, *rule, slot, child);
	});
}

// Whether no word of the sentence that could fill the slot would get past the rules.
bool isSlotClosedByRules(const CChildSequencesGenerator& generator, std::uint16_t slot)
{
	const auto mayBeWholePath = [slot](const CSlotCheckDescendantRule* rule) {
		return std::ranges::count(rule->GetPath()->GetInitialSlots(), slot) != 0 &&
		       std::ranges::count(rule->GetPath()->GetFinalSlots(), slot) != 0;
	};
	return std::ranges::any_of(generator.ControlPaths, [&](const auto& variant) {
		return std::ranges::all_of(variant, mayBeWholePath) &&
		       doesVariantRefuseChild(generator, variant, slot,
		                              generator.GetCore().Graph->GetGrammarValueByExpression(slot));
	});
}

} // namespace

void CChildSequencesGenerator::FilterControlPaths()
{
	if (ControlPathsFiltered)
		return;
	if (!GetCore().Graph->ControlCheckState.IsDisabled)
		Model->GetDiathesisRestrictionSets(ControlPaths);
	std::erase_if(ControlPaths, [this](const CControlPathVariant& variant) {
		return !std::ranges::all_of(
			variant, [this](const CSlotCheckDescendantRule* rule) { return isRuleForDirectChildren(*this, *rule); });
	});
	ControlPathsFiltered = true;
}

bool CChildSequencesGenerator::AcceptsByControlPaths(const CConstituentFragment& fragment)
{
	FilterControlPaths();
	if (ControlPaths.empty() || fragment.Link->SlotInstance->IsEmergencySlot())
		return true;
	return std::ranges::none_of(ControlPaths, [&](const CControlPathVariant& variant) {
		return doesVariantRefuseChild(*this, variant, fragment.Link->GetSlotNumber(),
		                              fragment.Child->BeginGrammarValues[fragment.Begin]);
	});
}

// --- Slots

namespace {

bool hasAgreeingFillerInText(const CChildSequencesGenerator& generator, const CGenericChildSlot& link)
{
	const CSurfaceSlot& slot = link.GetSlot();
	const CAgreementRule* const rule = slot.GetAgreementRule();
	if (rule == nullptr || rule->IsEmpty())
		return true;
	const CGenericConstituentsGraph& graph = *generator.GetCore().Graph;
	const std::int32_t required = link.SlotInstance->GetRequiredClass();
	const CGrammarValueSet& filler = required != UndefinedClass ? graph.GetGrammarValueByClass(required)
	                                 : slot.GetType() == TSurfaceSlotType::Grammar
	                                     ? graph.GetGrammarValueByClass(slot.GetFillerClass())
	                                     : graph.SentenceGrammarValue;
	return !filler.IsNull() && rule->IsSatisfied(generator.GrammarValue, filler);
}

// What one side of the core offers to the slots.
template <TCoreSide Side>
class CSlotPlacesOnSide {
public:
	explicit CSlotPlacesOnSide(const CChildSequencesGenerator& generator)
		: generator(generator), edge(generator.GetOuterPosition(Side))
	{
	}

	// The slot has a place here, and the other side can do with that.
	bool Allows(const CGenericChildSlot& slot) const
	{
		constexpr TCoreSide Other = OppositeSide(Side);
		const COrderRankRecord& ranks = generator.GetOrderRanksOf(slot);
		return OnSide<Side>(ranks.LeftRanks, ranks.RightRanks).Exist() &&
		       PathsOf<Other>(*generator.Constituent).HasContinuation(generator.GetOuterPosition(Other), slot);
	}

	// The filler may lie beyond the edge, as a child that is shared with a conjunct.
	bool MayLeaveToConjunct(const CGenericChildSlot& slot) const
	{
		const CPreciseModel& model = *generator.Model;
		return SideOf<Side>(generator.GetCore()).SecondFilledSlots().Contains(slot.Index) &&
		       generator.Constituent->PositionFlags[edge] != 0 &&
		       (Side == TCoreSide::Left ? model.HasFirstOrderGrammeme() : model.HasSecondOrderGrammeme()) &&
		       (PathsOf<Side>(*generator.Constituent).Distances()[edge] < CChildSlotSide<Side>{slot}.Ranks().From ||
		        hasSlotThatKeepsToEdge());
	}

	// There is no room for it here, or all its candidates stand on the other side.
	bool CannotFill(const CGenericChildSlot& slot) const
	{
		const CGenericConstituent& core = generator.GetCore();
		return !generator.HasChildrenOn(Side) || (!SideOf<Side>(core).FilledSlots().Contains(slot.Index) &&
		                                          SideOf<OppositeSide(Side)>(core).FilledSlots().Contains(slot.Index));
	}

private:
	const CChildSequencesGenerator& generator;
	const int edge;

	// Its filler stands outermost whatever its rank, so the rank of the edge says nothing.
	bool hasSlotThatKeepsToEdge() const
	{
		return std::ranges::any_of(generator.Model->GenericModel->ChildSlots, [this](const CGenericChildSlot& slot) {
			return generator.Model->HasActiveFormOfSlotRecord(slot) &&
			       (Side == TCoreSide::Left ? slot.GetSlot().KeepsToLeftEdge() : slot.GetSlot().KeepsToRightEdge());
		});
	}
};

bool doesModelNeedFiller(const CPreciseModel& model, const CSurfaceSlotInstance& slot)
{
	return !slot.IsEmergencySlot() && model.HasActiveSlotFor(slot) && !model.IsSlotSatisfiedWithoutFiller(slot);
}

} // namespace

void CChildSequencesGenerator::CollectSlotSets(CSideSlotSets& left, CSideSlotSets& right)
{
	FilterControlPaths();
	CDynamicBitSet filledByEllipsis;
	GetCore().CollectExternallyFilledSlots(GrammarValue, filledByEllipsis);
	GetCore().CollectEllipsisSlots(GrammarValue, filledByEllipsis);

	const CSlotPlacesOnSide<TSide::Left> leftSide(*this);
	const CSlotPlacesOnSide<TSide::Right> rightSide(*this);
	for (const CGenericChildSlot& slot : Model->GenericModel->ChildSlots) {
		if (!Model->HasActiveFormOfSlotRecord(slot) || isSlotClosedByRules(*this, slot.GetSlotNumber()) ||
		    !hasAgreeingFillerInText(*this, slot))
			continue;
		const bool canBeLeft = leftSide.Allows(slot);
		const bool canBeRight = rightSide.Allows(slot);
		if (canBeLeft)
			left.Allowed.Add(slot.Index);
		if (canBeRight)
			right.Allowed.Add(slot.Index);

		if (!(canBeLeft || canBeRight) || EmergencyMode || filledByEllipsis.Contains(slot.Index) ||
		    !doesModelNeedFiller(*Model, *slot.SlotInstance) || (canBeLeft && leftSide.MayLeaveToConjunct(slot)) ||
		    (canBeRight && rightSide.MayLeaveToConjunct(slot)))
			continue;
		RequiredSlots.Add(slot.Index);
		if (!canBeRight || rightSide.CannotFill(slot))
			left.Required.Add(slot.Index);
		if (!canBeLeft || leftSide.CannotFill(slot))
			right.Required.Add(slot.Index);
	}
}
