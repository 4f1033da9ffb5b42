// Once the links stand, it is known which slots of a constituent are filled and whether it has a controller.

#include "dictionary/SemanticDictionary.h"
#include "syntax/control/GraphControlChecker.h"
#include "syntax/control/GraphNarrowing.h"

namespace {

bool keepFormsOfFilledSlots(const CPreciseConstituent& constituent, CPreciseModel& model,
                            std::span<const std::uint16_t> filledSlots)
{
	const CSurfaceSlotInstance* previous = nullptr;
	for (const CPreciseChildSlot& slot : constituent.Children) {
		if (std::exchange(previous, slot.SurfaceSlot) != slot.SurfaceSlot &&
		    !model.KeepFormsWithInstance(*slot.SurfaceSlot))
			return false;
	}
	return model.IsProform() || model.FilterSlotFormsByCondition(filledSlots);
}

// Keeps the classes that some usable parent takes, if there are parents.
bool RestrictClassesByParents(const CConstituentMark& mark, const CPreciseModel& model, CDynamicBitSet& classes)
{
	if (mark.ParentOccurrences.empty())
		return true;
	CDynamicBitSet taken;
	for (const auto& [parent, index] : mark.ParentOccurrences) {
		if (!parent->IsUsable())
			continue;
		const CPreciseChildSlot& slot = parent->Children[index];
		if (!slot.IsLexical())
			return true;
		CDynamicBitSet takenHere = classes;
		if (parent->CheckSlotFillerRestrictions(*slot.SurfaceSlot, model, takenHere))
			taken.Unite(takenHere);
		if (taken == classes)
			break;
	}
	classes = std::move(taken);
	return !classes.IsEmpty();
}

bool keepFormsForMeaningsOfChildren(const CPreciseConstituent& constituent, CPreciseModel& model)
{
	CShortArray<const CSemanticClass*, 16> meanings;
	return std::ranges::all_of(constituent.Children, [&](const CPreciseChildSlot& slot) {
		if (!slot.IsLexical())
			return true;
		const CGenericConstituent& rough = *slot.Child().GenericConstituent;
		meanings.clear();
		for (const int index : rough.LexicalClasses)
			meanings.push_back(&rough.Model->GetClass(index));
		return model.FilterFormsByFiller(*slot.SurfaceSlot, meanings);
	});
}

// A pronoun may still find its controller by reference, once there is a tree.
bool restrictToUncontrolled(const CPreciseConstituent& constituent, CPreciseModel& model, CGrammarValueSet& value)
{
	if (!model.RemoveNonReferentialControlledClasses())
		return false;
	return constituent.LexicalClasses.Intersects(model.GenericModel->Family->RefControllableClasses) ||
	       value.SelectGrammeme(
			   CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), &CMainHeader::ControlCategory));
}

bool keepOrderRulesOfConstituent(const CPreciseConstituent& constituent, CPreciseModel& model)
{
	const TOrderRuleMask common = model.ParadigmVariants & constituent.SyntacticFormsMask;
	if (common == model.ParadigmVariants)
		return true;
	model.ParadigmVariants = common;
	model.IsConsistent = false;
	return common != 0 && model.RestrictParadigmVariants();
}

} // namespace

void CGraphControlChecker::RestrictByControl(CPreciseConstituent& constituent)
{
	if (LinksByProform.contains(&constituent) || LinksByParent.contains(&constituent) ||
	    Attachments.contains(constituent.OriginalConstituent) || droppedFillerVariants.contains(&constituent) ||
	    constituent.HasEllipsisItems())
		GenerateInternalError("CGraphControlChecker::RestrictByControl is not written yet for links and ellipsis");

	CArray<std::uint16_t> filledSlots;
	constituent.GetDistinctSlotNumbers(filledSlots);
	auto model = std::make_unique<CPreciseModel>(*constituent.PreciseModel);
	if (RestrictModelCopy(constituent, *model, filledSlots))
		constituent.ReplaceModel(*model.release());
	else
		constituent.IsAlive = false;
}

bool CGraphControlChecker::RestrictModelCopy(const CPreciseConstituent& constituent, CPreciseModel& model,
                                             std::span<const std::uint16_t> filledSlots)
{
	if (!keepFormsOfFilledSlots(constituent, model, filledSlots))
		return false;

	const CConstituentMark& mark = Marks[constituent];
	CDynamicBitSet classes = constituent.LexicalClasses;
	classes.Intersect(model.LexicalClasses);
	if (!RestrictClassesByParents(mark, model, classes) || !model.RestrictLexicalClasses(classes) ||
	    !keepFormsForMeaningsOfChildren(constituent, model) || !restrictByDiatheses(constituent, model))
		return false;

	// The pronouns of an idiom need no controller.
	CGrammarValueSet value = constituent.GrammarValue;
	if (!mark.MayFillIdiomaticSlot && !restrictToUncontrolled(constituent, model, value))
		return false;
	return NarrowByParentSlots(mark, value) && NarrowByChildFillers(constituent, value) &&
	       model.IntersectGrammarValue(value) && keepOrderRulesOfConstituent(constituent, model);
}

bool CGraphControlChecker::restrictByDiatheses(const CPreciseConstituent& constituent, CPreciseModel& model)
{
	CPreciseModel::CDescendantRules rules;
	CDynamicBitSet uncertain;
	model.GetDiathesisRestrictions(rules, uncertain);
	if (rules.empty())
		return true;
	std::erase_if(rules, [&](const auto* rule) { return !SatisfiesDiathesisControlPath(constituent, *rule); });
	return model.FilterByDiathesisRestrictions(rules);
}
