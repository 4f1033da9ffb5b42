/*
 * Tests a subtree before nodes are built from it, working on copies of the models so that
 * constituents shared with other trees keep theirs. CheckTreeConstraints goes from parent to
 * children and narrows each value by links, then by default grammemes, then by the rule of a
 * required filler. A failure in the tree proper ends the descent with false, while one in a
 * supplied word is at most noted in the map of values.
 */
#include "syntax/trees/SyntacticStructureBuilder.h"

#include "dictionary/forms/RequiredFillingRule.h"

// Narrows the value of a required filler to what the variants of its rule allow. Where some of them fail, the model
// loses the classes that only those name, and what follows from that counts too.
static bool narrowByOwnFillingRule(const CPreciseConstituent& filler, CPreciseModel& model, CGrammarValueSet& value)
{
	CGrammarValueSet allowedValue;
	CDynamicBitSet allowedClasses;
	bool isAnyFailed = false;
	// Each variant filters its own copy of the value, so their order has no effect. If one variant
	// leaves X and another fails, the model is cut to the classes of the first and to X. If both
	// pass, the model stays whole and the value is the union of both results.
	for (const int index : filler.PossibleItems) {
		const CRequiredFillingRuleVariant& variant = filler.GetRequiredFillingVariant(index);
		CDynamicBitSet classes = model.GenericModel->SelectClassesWithAncestor(variant.GetFillerClassNumber());
		classes.Intersect(filler.LexicalClasses);
		CGrammarValueSet narrowed = value;
		if (classes.Intersects(model.LexicalClasses) &&
		    CGrammarValueExpression::Filter(variant.GetFillerExpression(), narrowed)) {
			allowedValue.Unite(narrowed);
			allowedClasses.Unite(classes);
		} else {
			isAnyFailed = true;
		}
	}
	// Null means that no variant has passed, which also covers an empty PossibleItems.
	if (allowedValue.IsNull())
		return false;
	if (isAnyFailed && !(model.RestrictLexicalClasses(allowedClasses) && model.IntersectGrammarValue(allowedValue)))
		return false;
	value = isAnyFailed ? model.GrammarValue : allowedValue;
	return true;
}

bool CSyntacticStructureBuilder::CheckTreeConstraints(CPreciseConstituent& constituent,
                                                      CPreciseConstituentMap<CGrammarValueSet>* values)
{
	CGrammarValueSet value;
	if (!checkOwnConstraints(constituent, value))
		return false;
	if (values != nullptr && value != constituent.GrammarValue)
		(*values)[&constituent] = std::move(value);

	for (const CPreciseChildSlot& slot : constituent.Children) {
		if (!CheckTreeConstraints(slot.Child(), values))
			return false;
	}

	// The tree may do without a word that analysis supplies.
	const auto checkSupplied = [&](CPreciseConstituent& supplied) {
		if (CheckTreeConstraints(supplied, values) || values == nullptr)
			return;
		// The entry is new unless a narrowed value was stored before the failure. It then takes
		// the word's own value first, so that Clear has a real value to empty.
		CGrammarValueSet& entry = (*values)[&supplied];
		if (entry.IsNull())
			entry = supplied.GrammarValue;
		entry.Clear();
	};
	for (const CBaseNonTreeLink* const link : SubstitutionLinksByProformParent.ValuesOf(&constituent))
		checkSupplied(*link->Proform);
	for (const CRequiredFillingEntry& filler : RequiredFillers.ValuesOf(constituent.OriginalConstituent))
		checkSupplied(*filler.Constituent);
	return true;
}

bool CSyntacticStructureBuilder::checkOwnConstraints(CPreciseConstituent& constituent, CGrammarValueSet& value)
{
	CPreciseModel model = *constituent.PreciseModel;
	if (!narrowModelByLinks(constituent, model)) {
		FailedConstituents.push_back(&constituent);
		return false;
	}

	value = model.GrammarValue;
	const auto selectDefault = [&](TGrammarCategory CMainHeader::*category) {
		return value.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), category));
	};
	// Without a link that could give it a controller, a constituent is held to the default
	// grammeme of control. The same goes for common children below.
	if (!isLinkedProform(constituent) && !selectDefault(&CMainHeader::ControlCategory))
		return false;
	const bool isShared = IsCommonChildRelated(constituent) || CommonChildFollowers.contains(&constituent);
	if (!isShared && !selectDefault(&CMainHeader::CommonChildCategory))
		return false;
	return constituent.RequiredFillingRuleVariants == nullptr || narrowByOwnFillingRule(constituent, model, value);
}

// Drops the classes that need a controller where there is none, and the forms with a slot that nothing fills.
bool CSyntacticStructureBuilder::narrowModelByLinks(const CPreciseConstituent& constituent, CPreciseModel& model) const
{
	if (!isLinkedProform(constituent) && !model.RemoveControlledClasses())
		return false;
	if (!HasNoRequiredFillingDemand(constituent))
		return true;
	// Required fillers count as filled although the tree may end up without them, so a form is not
	// dropped here for a slot that one of them could still fill.
	CSlotNumberList filled;
	GetFilledSlotNumbers(constituent, filled);
	GetRequiredFillerSlotNumbers(constituent, filled);
	return model.FilterSlotFormsByCondition(filled);
}
