// Actions on the class, the grammemes and the semantemes of a node.

#include "semantics/rules/ActionExecutor.h"

#include "dictionary/words/SemanticClass.h"

// Classes.

void CActionExecutor::setClass(CConstituent& node, const CSemanticClass* semanticClass)
{
	// The class can't be changed any more once a model has been chosen for the node.
	if (node.Model != nullptr)
		state.Fail({.Code = TRuleFailure::ModelAlreadyChosen, .Constituent = &node});
	state.RememberOriginal(node);
	node.SetClass(semanticClass);
	// The children were attached under the old class, so their slots have to be checked against
	// the new one.
	defer(TRequirement::ClassAllowsChildSlots, node);
}

void CActionExecutor::copySemanticClass(CConstituent& node)
{
	// Read from the snapshot, so a class that an earlier action gave the source isn't necessarily
	// what is copied. A word passes on its semantic class, not itself, and a source without a
	// class clears that of the node.
	const CSemanticClass* const copied = snapshotOf(readFirstNode()).Class;
	setClass(node, copied != nullptr ? &copied->GetSemanticClass() : nullptr);
}

// Grammemes. Rules can only narrow a category.

void CActionExecutor::requireCategory(const CConstituent& node, const CGrammarValueSet& value,
                                      TGrammarCategory category) const
{
	// Tested first, so that a missing value and a value without the category are reported as
	// different failures.
	if (value.IsNull())
		state.Fail({.Code = TRuleFailure::NoGrammarValue, .Constituent = &node});
	if (!value.GetCategoryTable().HasCategory(category))
		state.Fail({.Code = TRuleFailure::CategoryNotInValue, .Constituent = &node, .Category = category});
}

void CActionExecutor::failAsNothingIsLeft(const CConstituent& node, TGrammarCategory category) const
{
	state.Fail({.Code = TRuleFailure::NothingLeftOfCategory, .Constituent = &node, .Category = category});
}

void CActionExecutor::setGrammeme(CConstituent& node)
{
	const TGrammeme grammeme = stream.ReadGrammeme();
	const TGrammarCategory category = state.RuleDictionary.Grammemes()[grammeme]->GetCategory();
	requireCategory(node, node.GrammarValue, category);
	// Saved before the selection, which works on the value in place and may fail.
	state.RememberOriginal(node);
	if (!node.GrammarValue.SelectGrammeme(grammeme))
		failAsNothingIsLeft(node, category);
}

void CActionExecutor::setGrammarCategory(CConstituent& node)
{
	const TGrammarCategory category = stream.ReadGrammarCategory();
	// The category must be read first, as the reading of the mask depends on it.
	const std::span<const std::uint32_t> grammemes = stream.ReadGrammemeMask(category);
	requireCategory(node, node.GrammarValue, category);
	state.RememberOriginal(node);
	if (!node.GrammarValue.IntersectCategoryWithBits(category, grammemes.data(),
	                                                 CGrammarValueSet::TUndefinedValue::Ignored))
		failAsNothingIsLeft(node, category);
}

void CActionExecutor::copyGrammarCategory(CConstituent& node)
{
	const CConstituent& source = readFirstNode();
	const TGrammarCategory category = stream.ReadGrammarCategory();
	const CGrammarValueSet& original = snapshotOf(source).GrammarValue;
	// Both sides need the category, and the failure names the one that lacks it.
	requireCategory(source, original, category);
	requireCategory(node, node.GrammarValue, category);
	// The two must still agree, though earlier actions may have narrowed the source.
	if (!node.GrammarValue.CategoriesIntersect(category, source.GrammarValue))
		failAsNothingIsLeft(node, category);
	state.RememberOriginal(node);
	// Narrowed by the snapshot, not by the current source. If the source had {singular, plural}
	// and is now down to {plural}, a node with {singular, plural} passes the test above and keeps
	// both, while a node with {singular} alone has already failed.
	node.GrammarValue.IntersectCategory(category, original);
}

// Semantemes.

void CActionExecutor::setSemanteme(CConstituent& node, TSemanteme semanteme)
{
	state.RememberOriginal(node);
	node.SemanticValue.SetSemanteme(semanteme);
	// Noted besides being set, so that it can later spread to proforms. One node may collect
	// several semantemes, kept in the order of the actions.
	state.SetSemantemes[&node].push_back(semanteme);
}

void CActionExecutor::copySemanticCategory(CConstituent& node)
{
	// The stream holds the variable first and the category after it, so the source has to be
	// fetched before the category is read.
	const CSemanticValue& source = snapshotOf(readFirstNode()).SemanticValue;
	setSemanteme(node, source.GetCategoryValue(stream.ReadSemantemeCategory()));
}

// Unlike a semanteme that is set, this doesn't spread to proforms.
void CActionExecutor::resetSemanticCategories(CConstituent& node)
{
	// The count comes first and is followed by that many categories, each read in its turn.
	const std::int32_t count = stream.ReadWord();
	Verify(count >= 1, "a rule resets no category");
	state.RememberOriginal(node);
	for (std::int32_t i = 0; i < count; ++i)
		node.SemanticValue.SetCategoryUndefined(stream.ReadSemantemeCategory());
}
