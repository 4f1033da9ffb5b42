/*
 * Narrows constituents by what surrounds them in a finished precise graph: the marks of their
 * places, the capitals passed down from the roots, and agreement with parents and fillers. The
 * functions for marks and agreement work on a value that the caller hands over and may leave it
 * partly narrowed when they answer false. NarrowGrammarValueByNeighbours therefore works on a
 * copy, asks the fillers before the parents, and changes the constituent only at the end. A
 * constituent that can't be narrowed is marked as no longer alive.
 */
#include "syntax/control/GraphNarrowing.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/grammar_values/AgreementRule.h"
#include "syntax/collocations/BracketChecks.h"

// --- By its places

bool NarrowGrammarValueByMarks(CGrammarValueSet& value, const CConstituentMark& mark)
{
	const CMainHeader& header = CMainHeader::Of(&value.GetCategoryTable());
	const auto defaultOf = [&](TGrammarCategory CMainHeader::*category) {
		return CGrammarCategory::GetDefaultGrammemeOf(&header, category);
	};
	const TGrammeme noneAfter = defaultOf(&CMainHeader::ConjunctionHeadCategory);
	const TGrammeme noneBefore = defaultOf(&CMainHeader::NoConjunctionCategory);
	const TGrammeme uncoordinated = defaultOf(&CMainHeader::CoordinationCategory);

	bool fits = true;
	// A grammeme that can't fail is selected, one that can fail but not hold is excluded, and one
	// that may do either is left open. Failures gather in fits, so the later categories are still
	// narrowed.
	const auto narrow = [&](TGrammeme grammeme, bool mayHold, bool mayFail) {
		if (!mayFail)
			fits &= value.SelectGrammeme(grammeme);
		else if (!mayHold)
			fits &= value.ExcludeGrammeme(grammeme);
	};
	narrow(noneAfter, mark.Right.MayLackConjunct, mark.Right.MayHaveConjunct);
	narrow(defaultOf(&CMainHeader::DoubleConjunctionCategory), true, mark.Right.MayHaveConjunct);
	narrow(uncoordinated, true, mark.Left.MayHaveConjunct || mark.Right.MayHaveConjunct);
	narrow(noneBefore, mark.Left.MayLackConjunct, mark.Left.MayHaveConjunct);
	// It needs a conjunct on some side.
	if (!value.AllowsGrammeme(uncoordinated)) {
		// If no conjunct can follow, one must precede, and the other way round. The second call
		// already sees what the first has excluded.
		narrow(noneBefore, value.HasOtherValuesInCategory(noneAfter), true);
		narrow(noneAfter, value.HasOtherValuesInCategory(noneBefore), true);
	}
	narrow(defaultOf(&CMainHeader::CommonChildCategory), true, mark.MayBeShared);

	const auto narrowByEdge = [&](TGrammeme grammeme, const CConstituentMark::CSide& side) {
		// At the edge of every parent the grammeme is selected, at the edge of none it is
		// excluded, and at the edge of some it stays open.
		narrow(grammeme, side.IsAtEdgeOfSomeParent, !(side.IsAtEdgeOfSomeParent && side.IsAtEdgeOfEveryParent));
	};
	narrowByEdge(header.LeftEdgeGrammeme, mark.Left);
	narrowByEdge(header.RightEdgeGrammeme, mark.Right);
	return fits;
}

void ApplyParentCapitalization(std::span<CPreciseConstituent* const> roots, TCheckMode mode)
{
	CParentCapitalizations capitalizations;
	CalculateParentCapitalizations({}, roots, capitalizations);
	for (const auto& [key, capitalization] : capitalizations) {
		// The keys are the roots' own constituents.
		auto& constituent = const_cast<CPreciseConstituent&>(*key);
		constituent.SetCapitalization(capitalization);
		// A tolerant pass only records the capitals and refuses nothing.
		if (mode == TCheckMode::Tolerant)
			continue;
		CGrammarValueSet value = constituent.GrammarValue;
		if (!constituent.IsGrammarValueAdmissible(capitalization, value))
			constituent.IsAlive = false;
		else if (value != constituent.GrammarValue)
			constituent.SetGrammarValue(value);
	}
}

// --- By agreement

static bool asksForAgreement(const CPreciseChildSlot& slot)
{
	const CAgreementRule* const rule = slot.GetSlot().GetAgreementRule();
	return rule != nullptr && !rule->IsEmpty();
}

// The parents stay as they are: other fillers of the slot may need what this one excludes.
bool NarrowByParentSlots(const CConstituentMark& mark, CGrammarValueSet& value)
{
	if (mark.ParentOccurrences.empty())
		return true;
	CGrammarValueSet admitted;
	for (const auto& [parent, index] : mark.ParentOccurrences) {
		if (!parent->IsUsable())
			continue;
		const CPreciseChildSlot& slot = parent->Children[index];
		// A parent that asks for no agreement admits the whole value, so the others needn't be
		// asked.
		if (!asksForAgreement(slot))
			return true;
		CGrammarValueSet narrowed = value;
		if (!slot.SurfaceSlot->RestrictFillerGrammarValue(narrowed, parent->GrammarValue))
			continue;
		admitted.Unite(narrowed);
		if (admitted == value)
			return true;
	}
	// Nothing is admitted when all parents are unusable or refuse, unlike the case without parents
	// above.
	if (admitted.IsNull())
		return false;
	value = std::move(admitted);
	return true;
}

bool NarrowByChildFillers(const CPreciseConstituent& constituent, CGrammarValueSet& value)
{
	return std::ranges::all_of(constituent.Children, [&](const CPreciseChildSlot& slot) {
		if (!asksForAgreement(slot))
			return true;
		// One filler is enough for a slot, but every slot must be content. A slot that asks for
		// agreement and has no usable filler refuses the parent.
		CGrammarValueSet ofFillers;
		for (const CPreciseFillerLink& link : slot.Fillers()) {
			if (link.Child->IsUsable())
				ofFillers.Unite(link.Child->GrammarValue);
		}
		return !ofFillers.IsNull() && slot.SurfaceSlot->FilterParentGrammarValueByFiller(ofFillers, value);
	});
}

bool NarrowGrammarValueByNeighbours(CPreciseConstituent& constituent, const CConstituentMark& mark)
{
	CGrammarValueSet value = constituent.GrammarValue;
	if (!NarrowByChildFillers(constituent, value) || !NarrowByParentSlots(mark, value)) {
		constituent.IsAlive = false;
		return true;
	}
	if (value == constituent.GrammarValue)
		return false;
	// The value is tried on a copy of the model, which replaces the present one only if it can
	// take the value.
	auto model = std::make_unique<CPreciseModel>(*constituent.PreciseModel);
	if (model->IntersectGrammarValue(value))
		constituent.ReplaceModel(*model.release());
	else
		constituent.IsAlive = false;
	return true;
}
