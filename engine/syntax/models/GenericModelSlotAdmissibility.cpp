// Whether anything in the sentence could fill a surface slot of a generic model. All that is known here are unions over
// the whole sentence, so a "yes" promises nothing; a "no" spares every later step the slot and the forms that need it.

#include "dictionary/rules/ControlPath.h"
#include "dictionary/rules/SlotControlRule.h"
#include "syntax/models/GenericModel.h"
#include "syntax/models/SlotDemands.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// --- Grammar values of fillers

enum class TFillerOffer { Some, NoneForThisModel, NoneForAnyModel };

// Looks through the values that the sentence offers for a slot.
class CFillerValueSearch {
public:
	// Keeps references only, so the model, its graph and the slot instance must outlive the
	// search. Use a new object for each question, because dependsOnModel is never reset.
	CFillerValueSearch(const CGenericModel& model, const CSurfaceSlotInstance& instance)
		: model(model), graph(model.GetGraph()), instance(instance), slot(instance.GetSlot())
	{
	}

	// Tries a single value, the one the graph holds for the instance's required class.
	// IsSlotInstanceAdmissible has already ruled out a null value here.
	TFillerOffer FindInRequiredClass() { return result(accepts(graph.GetSlotFillerValue(instance))); }

	TFillerOffer FindInText()
	{
		const auto isAccepted = [this](const CGrammarValueSet& filler) { return accepts(filler); };
		// any_of stops at the first accepted value. If every value fails already in fitsSlot,
		// dependsOnModel stays false and the refusal holds for any model; one that fits but
		// disagrees with the parent makes it a refusal for this model alone.
		return result(std::ranges::any_of(graph.LayoutFilterValues, isAccepted));
	}

	// The filler may also be a word that stands elsewhere, or one that is restored.
	TFillerOffer FindByRules()
	{
		// With required filling it depends on the parent whether a filler is needed.
		dependsOnModel = slot.GetRequiredFillingRule() != nullptr;
		// Required filling is tried only when the first search finds nothing, and it is checked
		// against the slot alone, without agreement with the model's own value.
		const bool isOffered = graph.AllRuleSlots.Contains(slot.GetNumber()) ? findRestored() : findMoved();
		return result(isOffered || (graph.RequiredFillingClosure.Contains(slot.GetNumber()) &&
		                            fitsSlot(graph.RequiredFillingGrammarValue)));
	}

private:
	const CGenericModel& model;
	const CGenericConstituentsGraph& graph;
	const CSurfaceSlotInstance& instance;
	const CSurfaceSlot& slot;
	bool dependsOnModel = false;

	bool fitsSlot(const CGrammarValueSet& filler) const { return instance.CheckGrammarValueAndAgreementRule(filler); }

	bool accepts(const CGrammarValueSet& filler)
	{
		// The order matters: fitsSlot does not look at the model, so a failure here must leave
		// dependsOnModel untouched. From the next step on the answer rests on model.GrammarValue,
		// and a "no" may no longer be passed on to other models.
		if (!fitsSlot(filler))
			return false;
		dependsOnModel = true;
		const CAgreementRule* agreement = FindSlotAgreement(slot);
		return agreement == nullptr || agreement->IsSatisfied(model.GrammarValue, filler);
	}

	bool findRestored()
	{
		// The united value is a quick first test. If even that does not fit the slot, the separate
		// layout values are not tried and the refusal counts for any model.
		return fitsSlot(graph.UnitedGrammarValue) &&
		       std::ranges::any_of(graph.LayoutGrammarValues,
		                           [this](const CGrammarValueSet& filler) { return accepts(filler); });
	}

	// What stands for a moved word may have any form, but keeps that word's values in some categories.
	bool findMoved()
	{
		const std::span<const TGrammarCategory> keptCategories = slot.GetMovementAgreementCategories();
		// The first test is made with the widest filler possible: the united value, with the kept
		// categories taken from the sentence. The loop below then repeats the question with one
		// layout value at a time.
		CGrammarValueSet filler = graph.UnitedGrammarValue;
		filler.CopyCategories(keptCategories, graph.SentenceGrammarValue);
		if (!fitsSlot(filler))
			return false;

		for (std::size_t i = 0; i < graph.LayoutGrammarValues.size(); ++i) {
			filler = graph.LayoutGrammarValues[i];
			// The filler expression is checked on the layout value as it stands, before categories
			// from the text overwrite parts of it; accepts then tests the mixed value.
			if (!CGrammarValueExpression::IsSatisfied(instance.GetFillerExpression(), filler))
				continue;
			// LayoutFilterValues is read with the index of LayoutGrammarValues, so both lists must
			// keep the same order and the second must be no shorter.
			const CGrammarValueSet& inText = graph.LayoutFilterValues[i];
			filler.CopyCategories(keptCategories, inText);
			if (!slot.HasFillerOfAnyClass())
				filler.CopyCategories(filler.GetCategoryTable().GetClassCategories(), inText);
			if (accepts(filler))
				return true;
		}
		return false;
	}

	TFillerOffer result(bool isFound) const
	{
		using enum TFillerOffer;
		// Read dependsOnModel only after the search has run, since accepts and FindByRules set it
		// on the way.
		return isFound ? Some : dependsOnModel ? NoneForThisModel : NoneForAnyModel;
	}
};

// --- Places

bool hasRoomForFiller(const CGenericModel& model, const CSurfaceSlotInstance& instance)
{
	constexpr int positionsOfTwoWords = 3;
	// With ellipsis items the length of the sentence does not count; the slot must be one that
	// belongs to the items.
	if (model.HasEllipsisItems())
		return model.IsSlotOfEllipsisItems(instance);
	// A sentence with only two positions is below the limit of three, so there only a slot of an
	// internal class has room.
	return model.GetGraph().GetPositionCount() >= positionsOfTwoWords || instance.GetSlot().IsOfInternalClass();
}

bool hasPunctuatorsForFiller(const CGenericModel& model, const CSurfaceSlotInstance& instance)
{
	using enum CGenericModel::TFillerPlace;
	const CSurfaceSlot& slot = instance.GetSlot();
	// An internal slot is tried in one place only; the left and right permissions are not asked.
	if (slot.IsOfInternalClass())
		return model.HasPunctuationVariant(instance, Internal);
	return (slot.CanBeLeft() && model.HasPunctuationVariant(instance, Left)) ||
	       (slot.CanBeRight() && model.HasPunctuationVariant(instance, Right));
}

bool hasRulesAboutParent(const CSurfaceSlot& slot)
{
	// For a slot with any of these rules, success with one parent says nothing about another, so
	// IsSlotInstanceAdmissible does not put it in RecollectCache.
	return FindSlotAgreement(slot) != nullptr || slot.GetCheckDescendantRule() != nullptr ||
	       slot.GetControlRule() != nullptr || slot.GetControlForEllipsisRule() != nullptr;
}

// --- Descendants

// Whether the word itself may be what a rule looks for.
bool mayStayAtWord(const CControlPath* path) { return path == nullptr || path->MayBeEmpty(); }

bool sentenceHasDescendant(const CGenericConstituentsGraph& graph, const CSlotCheckDescendantRule& rule)
{
	constexpr std::size_t maxSlotsWorthChecking = 10;
	const std::span<const std::uint16_t> finalSlots = rule.GetPath()->GetFinalSlots();
	// With eleven or more final slots the check is skipped and the answer is "yes", which can only
	// let too much through and never refuses a slot wrongly.
	if (finalSlots.size() > maxSlotsWorthChecking)
		return true;

	// One and the same value has to satisfy both the descendant expression and the filler
	// expression of a final slot; two words that each meet one half are not enough.
	return std::ranges::any_of(graph.LayoutFilterValues, [&](const CGrammarValueSet& value) {
		return CGrammarValueExpression::IsSatisfied(rule.GetDescendantExpression(), value) &&
		       std::ranges::any_of(finalSlots, [&](std::uint16_t slot) {
				   // Undefined final slots are skipped before the lookup. If the path ends in
				   // nothing else, the answer is "no".
				   return slot != UndefinedSurfaceSlot &&
			              CGrammarValueExpression::IsSatisfied(CSurfaceSlot::Get(&rule, slot).GetFillerExpression(),
			                                                   value);
			   });
	});
}

bool fillerMaySatisfy(const CGenericConstituentsGraph& graph, const CSurfaceSlotInstance& instance,
                      const CGrammarValueExpression* condition)
{
	// Without a required class there is no particular value to test, so the union of the sentence
	// stands in for it. Grammar slots are refused in that case.
	if (instance.GetRequiredClass() == UndefinedClass) {
		return instance.GetSlot().GetType() != TSurfaceSlotType::Grammar &&
		       CGrammarValueExpression::IsSatisfied(condition, graph.SentenceGrammarValue);
	}
	const CGrammarValueSet& filler = graph.GetGrammarValueByClass(instance.GetRequiredClass());
	return !filler.IsNull() && CGrammarValueExpression::IsSatisfied(condition, filler);
}

} // namespace

// Runs the tests roughly from cheap to dear. isFinal is set only together with a "no", and tells
// the caller that the refusal rests on the sentence and the slot instance, not on this model. The
// sets of unfillable slots are only read here; recording a final refusal is left to the caller.
bool CGenericModel::IsSlotInstanceAdmissible(const CSurfaceSlotInstance& instance, TSlotCheck check,
                                             bool& isFinal) const
{
	isFinal = false;
	const CSurfaceSlot& slot = instance.GetSlot();
	// A grammatical model takes grammar slots only. This depends on the model's own class, so the
	// refusal is not final.
	if (GetClass(0).IsGrammatical() && slot.GetType() != TSurfaceSlotType::Grammar)
		return false;
	// A model with a DerivedKey skips all the tests below, the sets of unfillable slots included.
	if (DerivedKey != 0)
		return true;

	CGenericConstituentsGraph& graph = GetGraph();
	// Ellipsis is part of the key because room and punctuators are judged differently for a model
	// with ellipsis items; without it, results of the two kinds would mix.
	const CSlotInstanceKey key{&instance, HasEllipsisItems()};
	// A slot in UnfillableSlots is refused for both checks, one in UnfillableChildSlots only when
	// asked for a child slot. The same instance may therefore still pass for a form.
	isFinal = graph.UnfillableSlots.contains(key) ||
	          (check == TSlotCheck::ForChildSlot && graph.UnfillableChildSlots.contains(key));
	if (isFinal)
		return false;
	// An emergency slot needs no proof that a filler exists. For a form, a filler that is required
	// anyway counts as enough. Both exits come after the lookup of known refusals, which still
	// wins.
	if (instance.IsEmergencySlot() || (check == TSlotCheck::ForForm && HasRequiredFiller(slot, GrammarValue)))
		return true;

	// The two checks use different rule sets, so one slot may count as filled by rules in one
	// check and not in the other.
	const CDynamicBitSet& ruleSlots = check == TSlotCheck::ForForm ? graph.RuleSlots : graph.AllRuleSlots;
	const bool isFilledByRules = ruleSlots.Contains(slot.GetNumber());
	// Not final, because hasRoomForFiller treats models with ellipsis items by a rule of their
	// own.
	if (!isFilledByRules && !hasRoomForFiller(*this, instance))
		return false;
	// Being in the cache means that the value tests passed earlier, not that the slot is
	// admissible: punctuators are looked at again each time, since those of ellipsis items belong
	// to the model.
	const bool hasPassed = graph.RecollectCache.contains(key);
	const bool needsClass = instance.GetRequiredClass() != UndefinedClass;
	// Most slots are for a preposition that the sentence lacks, or for a noun with one.
	if (!hasPassed && needsClass)
		isFinal = graph.GetSlotFillerValue(instance).IsNull();
	else if (!hasPassed && !isFilledByRules)
		isFinal = !instance.CheckGrammarValueAndAgreementRule(graph.SentenceGrammarValue);
	if (isFinal)
		return false;
	const bool hasPunctuators = hasPunctuatorsForFiller(*this, instance);
	// A slot filled by rules goes on without punctuators, not to be accepted, as the last line
	// still returns false, but because FindByRules may yet show the refusal to be final.
	isFinal = !hasPunctuators && !isFilledByRules;
	if (isFinal || hasPassed)
		return hasPunctuators;

	CFillerValueSearch search(*this, instance);
	// The required class takes precedence: such a slot is tested with its class value even if
	// rules fill it.
	const TFillerOffer offer = needsClass        ? search.FindInRequiredClass()
	                           : isFilledByRules ? search.FindByRules()
	                                             : search.FindInText();
	isFinal = offer == TFillerOffer::NoneForAnyModel;
	if (offer != TFillerOffer::Some)
		return false;

	// These tests depend on the model, so their refusals leave isFinal false, which it is whenever
	// the offer was Some.
	const CSlotCheckDescendantRule* descendantRule = slot.GetCheckDescendantRule();
	if ((descendantRule != nullptr && !CheckDescendantRule(*descendantRule)) ||
	    !graph.ControlCheckState.CheckModelControl(*this, instance))
		return false;
	// Stored only after every test above has passed. Inserting earlier would let later calls skip
	// tests that failed.
	if (!hasRulesAboutParent(slot))
		graph.RecollectCache.insert(key);
	return hasPunctuators;
}

// Looks for a punctuator pair of the slot whose left part may stand before the filler and whose
// right part may stand behind it. Each side is a 32-bit set with one bit for each punctuator
// number.
bool CGenericModel::HasPunctuationVariant(const CSurfaceSlotInstance& instance, TFillerPlace place) const
{
	const CLogCoordSystem& positions = *GetGraph().LogCoords;
	std::uint32_t before = positions.GetAllLeftPunctuators();
	std::uint32_t behind = positions.GetAllRightPunctuators();
	if (place != TFillerPlace::Internal) {
		// This is a reference, so the assignments below change before or behind itself. For a
		// filler on the left, before keeps the left punctuators, while behind, the side facing the
		// core, is replaced by all punctuators.
		std::uint32_t& towardsCore = place == TFillerPlace::Left ? behind : before;
		if (HasEllipsisItems()) {
			// Without a core the filler's inner edge is the outer edge of a neighbour.
			towardsCore = place == TFillerPlace::Left ? before : behind;
			AddItemPunctuatorClasses(towardsCore);
		} else {
			towardsCore = positions.GetAllPunctuators();
		}
	}
	// Sentence breaks are added last, because the assignments above would overwrite them.
	before |= positions.GetAllSentenceBreakPunctuators();
	behind |= positions.GetAllSentenceBreakPunctuators();

	const auto isAmong = [](std::int32_t punctuator, std::uint32_t set) { return HasNumber({&set, 1}, punctuator); };
	// An internal place reads the right side's pairs, as everything but Left does.
	const auto side = place == TFillerPlace::Left ? CSurfaceSlot::TSide::Left : CSurfaceSlot::TSide::Right;
	return std::ranges::any_of(instance.GetSlot().GetPunctuators(side), [&](const CSlotPunctuators& variant) {
		return isAmong(variant.GetLeftPunctuator(), before) && isAmong(variant.GetRightPunctuator(), behind);
	});
}

// Tests conditions that must hold before the rule can be met; true does not mean that a descendant
// or ancestor was found. Check types other than the existence of a child or a parent pass
// unexamined.
bool CGenericModel::CheckDescendantRule(const CSlotCheckDescendantRule& rule) const
{
	using enum CSlotCheckDescendantRule::TCheckType;
	const bool looksDown = rule.GetCheckType() == ChildExistence;
	if (!looksDown && rule.GetCheckType() != ParentExistence)
		return true;

	const CGenericConstituentsGraph& graph = GetGraph();
	if (!CGrammarValueExpression::IsSatisfied(rule.GetDescendantExpression(), graph.AllModelsGrammarValue))
		return false;
	const CControlPath* path = rule.GetPath();
	if (mayStayAtWord(path))
		return true;

	// Looking down, the path starts in a slot of the model's own forms; looking up, it starts in a
	// slot that the model itself may fill, taken from CandidateSlots.
	const CDynamicBitSet& ownSlots = looksDown ? FormSlots : CandidateSlots;
	const auto beginsPath = [&](std::uint16_t slot) {
		return ownSlots.Contains(slot) && path->CanPassSlot(path->GetInitialStates(), slot);
	};
	// The path needs an active final slot and a first step that the model can take. Only when
	// looking down is the sentence also searched for a word that could end the path.
	return path->HasFinalSlotIn(graph.ActiveSlots) && std::ranges::any_of(path->GetInitialSlots(), beginsPath) &&
	       (!looksDown || sentenceHasDescendant(graph, rule));
}

// The stricter form of CheckDescendantRule for child slots that are already known. With a rule
// that applies and an empty set of child slots the answer is "no".
bool CGenericModel::CheckChildExistenceOnChildSlots(const CSlotCheckDescendantRule& rule,
                                                    const CDynamicBitSet& childSlots) const
{
	const CControlPath* path = rule.GetPath();
	if (rule.GetCheckType() != CSlotCheckDescendantRule::TCheckType::ChildExistence || mayStayAtWord(path))
		return true;

	// With a remaining length of 1 the child is itself the descendant, so its filler must meet the
	// expression. With a length of 2 or more it is only a step on the way, and passing the first
	// slot is enough.
	const bool endsAtChild = path->GetRemainingLength(path->GetInitialStates()) == 1;
	return std::ranges::any_of(childSlots, [&](int index) {
		const CSurfaceSlotInstance& instance = *ChildSlots[index].SlotInstance;
		return path->CanPassSlot(path->GetInitialStates(), instance.GetSlotNumber()) &&
		       (!endsAtChild || fillerMaySatisfy(GetGraph(), instance, rule.GetDescendantExpression()));
	});
}
