// Whether a child slot gets a filler, and which one, decides which forms of its level are left to the parent.

#include "syntax/models/GenericModel.h"

#include "dictionary/words/Lexeme.h"
#include "syntax/models/SlotDemands.h"

using CGrammemesOfForms = CShortArray<TGrammeme, 16>;

// Slot forms are indexes within the slot's own level, so slot.Level must be a real level before
// this is called.
static const CGenericSyntFormVariant& formOfSlotLevel(const CGenericModel& model, const CGenericChildSlot& slot,
                                                      int index)
{
	return model.ParadigmLevels[slot.Level].Forms[index];
}

// --- The forms that open a slot

bool HasFormCompatibleWithGrammarValue(const CGenericModel& model, const CGenericChildSlot& slot,
                                       const CGrammarValueSet& value)
{
	return slot.IsLive() && std::ranges::any_of(slot.Forms, [&](int index) {
			   return CGrammarValueExpression::IsSatisfied(
				   formOfSlotLevel(model, slot, index).Form->GetRequiredExpression(), value);
		   });
}

bool CGenericModel::CanSlotFormsMeetCondition(const CChildSlot& slot, const CGrammarValueExpression* condition) const
{
	// This stands before the null test: a slot that is not live meets no condition, not even an
	// absent one.
	if (!slot.IsLive())
		return false;
	if (condition == nullptr)
		return true;
	// The key holds the address of the condition and the slot's index, but neither the forms nor
	// the grammar value. A stored answer is therefore good only while these stay as they were and
	// the condition stays at its address.
	const CSlotConditionKey key = {condition, slot.Index};
	if (const auto known = slotConditionCache.find(key); known != slotConditionCache.end())
		return known->second;
	return slotConditionCache.emplace(key, CheckSlotFormsForCondition(slot, condition)).first->second;
}

bool CGenericModel::CheckSlotFormsForCondition(const CChildSlot& slot, const CGrammarValueExpression* condition) const
{
	const CGrammarValueSet& value = GetGrammarValueForCondition(condition);
	// If the condition takes nothing away from the model's value, the forms are not tried again.
	// Otherwise something must be left of the value, and at least one form that opens the slot
	// must be compatible with it.
	return value == GrammarValue || (!value.IsNullOrClear() && HasFormCompatibleWithGrammarValue(*this, slot, value));
}

bool CGenericModel::CheckSlotAgreementForms(const CChildSlot& slot, const CGrammarValueSet& filler) const
{
	const CSurfaceSlot& surfaceSlot = slot.GetSlot();
	const CAgreementRule* const rule = surfaceSlot.GetAgreementRule();
	// Only an agreement rule on a slot without a class index is judged here; every other slot
	// passes.
	if (surfaceSlot.GetClassIndex() != CSurfaceSlot::NoClass || rule == nullptr)
		return true;
	// Works on a copy, because the rule narrows the value it is given and the model's own value
	// must stay whole for other fillers.
	CGrammarValueSet value = GrammarValue;
	return rule->FilterGrammarValue(value, filler) && HasFormCompatibleWithGrammarValue(*this, slot, value);
}

bool CGenericModel::CheckSlotFormsGrammarValue(const CChildSlot& slot, CGrammarValueSet& value) const
{
	if (!slot.IsLive())
		return false;
	// The required expressions of all forms that open the slot are gathered first and applied
	// together, since the forms are alternatives; filtering by one after another would demand all
	// of them at once.
	CGrammarValueExpressionList conditions;
	for (const int index : slot.Forms)
		conditions.AddUnlessLast(formOfSlotLevel(*this, slot, index).Form->GetRequiredExpression());
	return conditions.FilterGrammarValueWithWork(value, LevelValue, FormValue);
}

// Narrows the parent to what the forms opening the slot allow, counting only forms that share a
// class with the given set. Of three such forms where two share a class, only the grammemes or
// expressions of those two count.
bool CGenericModel::RestrictParentValueBySlotForms(const CChildSlot& slot, const CDynamicBitSet& classes,
                                                   CGrammarValueSet& parent) const
{
	if (!slot.IsLive())
		return false;
	const CParadigmLevel& level = ParadigmLevels[slot.Level];
	CGrammemesOfForms grammemes;
	CGrammarValueExpressionList conditions;
	for (const int index : slot.Forms) {
		const CSyntFormVariant& form = level.Forms[index];
		if (!form.Classes.Intersects(classes))
			continue;
		// Where the level is determined by a grammeme, its category can be restricted directly and
		// the expressions need not be evaluated.
		if (level.IsGrammemeDetermined)
			grammemes.push_back(form.Form->GetGrammeme());
		else
			conditions.AddUnlessLast(form.Form->GetRequiredExpression());
	}
	// No grammeme gathered means that no form of the slot serves the given classes, and the parent
	// is refused.
	if (level.IsGrammemeDetermined)
		return !grammemes.empty() && parent.RestrictCategoryToGrammemes(level.GetCategory(), grammemes);
	return conditions.FilterGrammarValueWithWork(parent, LevelValue, FormValue);
}

// --- The forms that do without it

// Whether a form that opens the slot is content with a filler in another slot of the same class.
static bool hasSubstituteSlot(const CGenericModel& model, const CGenericChildSlot& slot)
{
	const std::uint16_t slotClass = slot.GetSlot().GetClassIndex();
	// The other slot must be a different instance, be among the model's FormSlots and have the
	// same class index. If a form has slots A and B of one class, an empty A proves nothing,
	// because B may hold the filler.
	const auto isSubstitute = [&](const CSurfaceSlotInstance* other) {
		return other != slot.SlotInstance && model.FormSlots.Contains(other->GetSlotNumber()) &&
		       other->GetSlot().GetClassIndex() == slotClass;
	};
	return slotClass != CSurfaceSlot::NoClass && std::ranges::any_of(slot.Forms, [&](int index) {
			   return std::ranges::any_of(formOfSlotLevel(model, slot, index).Form->GetSurfaceSlots(), isSubstitute);
		   });
}

// False where it says nothing about the parent that the slot stays empty. Otherwise visits the forms without the slot.
template <class TVisit>
static bool visitFormsLeftByEmptySlot(const CGenericModel& model, const CGenericChildSlot& slot, TVisit visit)
{
	// Three cases in which emptiness tells nothing: the slot has no level, it is not usable in
	// this model, or a substitute may take its filler. The callers then leave their value or
	// classes as they are and report success.
	if (slot.Level == CGenericChildSlot::NoLevel || !model.IsSlotInstanceUsable(*slot.SlotInstance) ||
	    hasSubstituteSlot(model, slot))
		return false;
	const CGenericParadigmLevel& level = model.ParadigmLevels[slot.Level];
	// On a level of four forms where the slot is opened by forms 1 and 3, forms 0 and 2 are
	// visited. If every form opens the slot, nothing is visited, yet the result is still true.
	for (int index = 0; index < level.FormCount(); ++index) {
		if (!slot.Forms.Contains(index))
			visit(level.Forms[index]);
	}
	return true;
}

// Narrows the value to what the remaining forms allow when the slot stays empty. True with an
// unchanged value may also mean that nothing could be concluded.
bool CGenericModel::RestrictValueToFormsWithoutSlot(const CChildSlot& slot, CGrammarValueSet& value) const
{
	CGrammarValueExpressionList conditions;
	const auto add = [&](const CSyntFormVariant& form) {
		conditions.AddUnlessLast(form.Form->GetRequiredExpression());
	};
	return !visitFormsLeftByEmptySlot(*this, slot, add) ||
	       conditions.FilterGrammarValueWithWork(value, LevelValue, FormValue);
}

bool CGenericModel::RestrictClassesToFormsWithoutSlot(const CChildSlot& slot, CDynamicBitSet& classes) const
{
	// Starts empty, so if no form does without the slot, the intersection empties classes and the
	// result is false. The caller's set is changed in that case too.
	CDynamicBitSet united;
	if (!visitFormsLeftByEmptySlot(*this, slot, [&](const CSyntFormVariant& form) { united.Unite(form.Classes); }))
		return true;
	classes.Intersect(united);
	return !classes.IsEmpty();
}

bool CGenericModel::RestrictSideValueByChildSlot(const CChildSlot& slot, CGrammarValueSet& value) const
{
	CGrammemesOfForms grammemes;
	const auto add = [&](const CSyntFormVariant& form) { grammemes.push_back(form.Form->GetGrammeme()); };
	if (!visitFormsLeftByEmptySlot(*this, slot, add) ||
	    std::ranges::find(grammemes, UndefinedGrammeme) != grammemes.end())
		return true;
	return value.RestrictCategoryToGrammemes(ParadigmLevels[slot.Level].GetCategory(), grammemes);
}

// --- With a certain child. The values of both words are unions, so agreement is tried with their parts as well.

static bool hasFewArcValues(const CGenericModel& model)
{
	constexpr std::size_t MaxCount = 9; // with more, trying each costs more than it gains
	// A single value has no parts to try one by one. So 2 to 9 values are tried separately, while
	// 1 or 10 are left to the test of the union.
	return model.GrammarValues.size() >= 2 && model.GrammarValues.size() <= MaxCount;
}

static bool asksForAgreement(const CSurfaceSlotInstance& instance)
{
	return FindSlotAgreement(instance.GetSlot()) != nullptr;
}

static bool narrowParentByFillerPart(const CSurfaceSlotInstance& instance, const CGrammarValueSet& filler,
                                     CGrammarValueSet& parent)
{
	// Without an agreement rule the filler is only checked against the slot. The callers use this
	// for one part of the filler at a time, with parent standing for the share that belongs to
	// that part.
	return asksForAgreement(instance) ? instance.FilterParentGrammarValueByFiller(filler, parent)
	                                  : instance.CheckFillerGrammarValue(filler, parent);
}

static bool narrowParentByChildLexemes(const CSurfaceSlotInstance& instance, const CGenericModel& child,
                                       const CGrammarValueSet& filler, CGrammarValueSet& parent)
{
	const auto narrow = [&](const CLexeme* lexeme, CGrammarValueSet& part) {
		// A fresh copy for each lexeme: selecting its classifying grammemes narrows the value, and
		// the next lexeme must start from the full filler.
		CGrammarValueSet ofLexeme = filler;
		return child.Paradigm->SelectGrammemesWithDefaults(lexeme->GetClassifyingGrammemes(), ofLexeme) &&
		       narrowParentByFillerPart(instance, ofLexeme, part);
	};
	// With fewer than two lexemes there are no alternatives to tell apart, and the parent stays as
	// the earlier filter left it.
	return child.Lexemes.size() < 2 || NarrowByAlternatives(parent, child.Lexemes, narrow);
}

static bool narrowParentByChildArcs(const CSurfaceSlotInstance& instance, const CGenericModel& child,
                                    const CGrammarValueSet& filler, CGrammarValueSet& parent)
{
	// A union can cover combinations that no arc has: arcs (a, x) and (b, y) together also seem to
	// allow (a, y). Trying arcs singly excludes these. An arc that disagrees with the filler in
	// the form categories is passed over.
	const auto narrow = [&](const CGrammarValueSet& ofArc, CGrammarValueSet& part) {
		return ofArc.AgreesInCategories(ofArc.GetCategoryTable().GetFormCategories(), filler) &&
		       narrowParentByFillerPart(instance, ofArc, part);
	};
	return !hasFewArcValues(child) || NarrowByAlternatives(parent, child.GrammarValues, narrow);
}

static bool narrowParentByOwnArcs(const CSurfaceSlotInstance& instance, const CGenericModel& model,
                                  const CGrammarValueSet& filler, CGrammarValueSet& parent)
{
	// The arc value is taken by copy because it is narrowed here, first by the parent's part and
	// then by the filler. The part is replaced only when both steps succeed.
	const auto narrow = [&](CGrammarValueSet ofArc, CGrammarValueSet& part) {
		if (!ofArc.IntersectCheckingCategories(part) || !instance.FilterParentGrammarValueByFiller(filler, ofArc))
			return false;
		part = std::move(ofArc);
		return true;
	};
	// Without an agreement rule the model's own arcs are not tried, as no link between the values
	// of both words is asked for.
	return !hasFewArcValues(model) || !asksForAgreement(instance) ||
	       NarrowByAlternatives(parent, model.GrammarValues, narrow);
}

// The parent is narrowed in place, each step starting from what the one before has left. The test
// with the whole filler comes first and spares hopeless children the trials by parts. On false the
// parent may already be partly narrowed, so a caller that needs the old value must keep a copy.
bool CGenericModel::RestrictParentValueByChild(const CChildSlot& slot, const CDynamicBitSet& classes,
                                               const CGenericModel& child, const CGrammarValueSet& filler,
                                               CGrammarValueSet& parent) const
{
	const CSurfaceSlotInstance& instance = *slot.SlotInstance;
	return instance.FilterParentGrammarValueByFiller(filler, parent) &&
	       narrowParentByChildLexemes(instance, child, filler, parent) &&
	       narrowParentByChildArcs(instance, child, filler, parent) &&
	       narrowParentByOwnArcs(instance, *this, filler, parent) &&
	       RestrictParentValueBySlotForms(slot, classes, parent);
}
