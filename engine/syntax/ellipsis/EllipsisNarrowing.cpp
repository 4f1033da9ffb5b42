/*
 * Cuts the grammar values, lexical classes and lexemes of precise constituents down to what an
 * item of an ellipsis template allows. Where a model is replaced, a copy is narrowed first and
 * takes the old one's place only once it has proved consistent. FilterConstituentByItem deals with
 * one constituent, FilterLinkEndsByItem with a proform and its controller together. Pronouns with
 * an OriginalModel are treated apart, since their current classes aren't those of their own word.
 */
#include "syntax/ellipsis/EllipsisNarrowing.h"

#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/ellipsis/EllipsisTemplateQuality.h"
#include "syntax/precise/PreciseConstituent.h"

#include <memory>

bool NarrowThroughModel(CPreciseConstituent& constituent, const CGrammarValueSet& value, const CDynamicBitSet* classes)
{
	// The restrictions run on a local copy, so a failure halfway leaves both the constituent and
	// its model as they were.
	CPreciseModel model = *constituent.PreciseModel;
	if ((classes != nullptr && !model.RestrictLexicalClasses(*classes)) || !model.IntersectGrammarValue(value))
		return false;
	// Intersected rather than assigned, because the constituent may already be narrower than its
	// model.
	constituent.SetGrammarValue(CGrammarValueSet::Intersection(constituent.GrammarValue, model.GrammarValue));
	constituent.LexicalClasses.Intersect(model.LexicalClasses);
	return true;
}

// --- Lexemes

static bool canLexemeSay(const CLexeme& lexeme, const CPreciseConstituent& constituent, int classIndex)
{
	// The binary search needs the variants of the lexeme sorted by class number. The index of the
	// class is local to the generic model, so it is turned into that number first.
	return std::ranges::binary_search(lexeme.GetLexicalVariants(),
	                                  constituent.GetGenericModel().GetClass(classIndex).GetNumber());
}

CArray<const CLexeme*> GetRemainingLexemes(const CPreciseConstituent& constituent)
{
	const CPreciseModel& model = *constituent.PreciseModel;
	CArray<const CLexeme*> lexemes;
	model.GetLexemes(lexemes);
	// The classes that a pronoun has taken over are not those of its lexemes.
	if (lexemes.size() > 1 && constituent.LexicalClasses != model.LexicalClasses && model.OriginalModel == nullptr) {
		// Reached only when the constituent has lost classes that its model still has; otherwise
		// the list of the model stands as it is.
		std::erase_if(lexemes, [&](const CLexeme* lexeme) {
			return std::ranges::none_of(constituent.LexicalClasses,
			                            [&](int index) { return canLexemeSay(*lexeme, constituent, index); });
		});
	}
	return lexemes;
}

CDynamicBitSet SelectClassesOfLexemes(const CPreciseConstituent& constituent, std::span<const CLexeme* const> lexemes)
{
	CDynamicBitSet classes;
	for (const CLexeme* const lexeme : lexemes) {
		if (!constituent.PreciseModel->HasLexeme(*lexeme))
			continue;
		for (const int index : constituent.LexicalClasses) {
			if (canLexemeSay(*lexeme, constituent, index))
				classes.Add(index);
		}
	}
	return classes;
}

static bool keepOnlyLexemes(CPreciseConstituent& constituent, std::span<const CLexeme* const> lexemes)
{
	// Owned here until it has proved consistent, so an early return frees the copy and the
	// constituent keeps its old model.
	auto model = std::make_unique<CPreciseModel>(*constituent.PreciseModel);
	for (const int index : model->Lexemes) {
		if (std::ranges::find(lexemes, model->GenericModel->Lexemes[index]) == lexemes.end())
			model->Lexemes.Remove(index);
	}
	model->ResetConsistency();
	if (model->Lexemes.IsEmpty() || !model->MakeConsistent())
		return false;
	constituent.ReplaceModel(*model.release());
	return true;
}

bool FilterLinkEndsByItem(const CEllipsisTemplateItem& item, CPreciseConstituent& proform,
                          CPreciseConstituent& controller)
{
	// Both values are narrowed as copies and stored only if the pair agrees. A false that comes
	// later, from the lexemes, leaves the values narrowed.
	CGrammarValueSet proformValue = proform.GrammarValue, controllerValue = controller.GrammarValue;
	if (!item.RestrictGrammarValuePair(proformValue, controllerValue))
		return false;
	proform.SetGrammarValue(proformValue);
	controller.SetGrammarValue(controllerValue);

	if (!item.NeedsSameLexeme() || !proform.IsOvert() || proform.PreciseModel->OriginalModel != nullptr ||
	    controller.PreciseModel->OriginalModel != nullptr)
		return true;
	// Taken before the model of the proform is replaced. With lexemes {a, b} in the proform and
	// {b, c} in the controller, the first call leaves b in the proform, and the second, given {a,
	// b}, leaves b in the controller.
	const CArray<const CLexeme*> proformLexemes = GetRemainingLexemes(proform);
	return keepOnlyLexemes(proform, GetRemainingLexemes(controller)) && keepOnlyLexemes(controller, proformLexemes);
}

// --- A single constituent

// An item speaks of the word in the text, not of the classes that a pronoun has taken over.
static bool keepItemClassesOfPronoun(const CEllipsisTemplateItem& item, CPreciseConstituent& pronoun)
{
	const CPreciseModel& word = *pronoun.PreciseModel->OriginalModel;
	CDynamicBitSet classes = word.LexicalClasses;
	if (!word.GenericModel->FilterLexicalClassesByList(item, classes))
		return true;
	auto narrowed = std::make_unique<CPreciseModel>(word);
	if (!narrowed->RestrictLexicalClasses(classes) || !narrowed->MakeConsistent())
		return false;
	// Two models are copied: the word with fewer classes, and the pronoun's model, which must
	// point to that new word. The models in use before aren't altered.
	auto* const model = new CPreciseModel(*pronoun.PreciseModel);
	model->OriginalModel = narrowed.release();
	pronoun.ReplaceModel(*model);
	return true;
}

static bool keepItemClasses(const CEllipsisTemplateItem& item, CPreciseConstituent& constituent)
{
	if (constituent.UsesOriginalModel() && constituent.PreciseModel->IsSubstitutedPronoun())
		return keepItemClassesOfPronoun(item, constituent);
	CDynamicBitSet classes = constituent.LexicalClasses;
	return !constituent.GetGenericModel().FilterLexicalClassesByList(item, classes) ||
	       constituent.RestrictLexicalClasses(classes);
}

bool FilterConstituentByItem(const CEllipsisTemplateItem& item, CPreciseConstituent& constituent)
{
	if (item.HasOmittedCore() && !MayStandForItem(constituent, item))
		return false;
	// A constituent that fails may still stand for another item, so it must keep its value.
	CGrammarValueSet value = constituent.GrammarValue;
	if (!item.FilterGrammarValue(value))
		return false;
	// After the swap, value holds the old grammar value, which is put back if the classes fail.
	// The swap bypasses SetGrammarValue, so the slot variants are marked as outdated by hand.
	std::swap(value, constituent.GrammarValue);
	constituent.AreSlotVariantsPrepared = false;
	if (!keepItemClasses(item, constituent)) {
		constituent.SetGrammarValue(value);
		return false;
	}

	// With a single item left the choice is made already, and the quality needs no update.
	if (item.HasOmittedCore() && constituent.PossibleItems.Count() > 1) {
		constituent.SetPossibleEllipsisItems(std::array{&item});
		constituent.ProperQuality.Set(TProperComponent::Ellipsis, GetBestTemplateQuality(constituent));
	}
	return true;
}

bool MayStandForItem(const CPreciseConstituent& constituent, const CEllipsisTemplateItem& item)
{
	// PossibleItems holds indices into this list, and items are told apart by address, not by
	// content.
	const CArray<const CEllipsisTemplateItem*>& items = constituent.GetGenericModel().EllipsisItems;
	const auto found = std::ranges::find(items, &item);
	return found != items.end() && constituent.PossibleItems.Contains(static_cast<int>(found - items.begin()));
}
