// Brings the classes, lexemes and arcs of a model into agreement with its grammar value, and the value with what is
// left of them.

#include "dictionary/words/Lexeme.h"
#include "syntax/models/GenericModel.h"

#include <numeric>

// --- Classes

bool CGenericModel::RestrictByClassGrammemes()
{
	if (Family->ClassCount() == 1)
		return true;
	CGrammarValueSet united;
	for (const int index : ActiveClasses) {
		CGrammarValueSet value = GrammarValue;
		if (Paradigm->MatchesSyntForm(GetClass(index).GetClassifyingGrammemes(), value))
			united.Unite(value);
		else
			ActiveClasses.Remove(index);
	}
	if (united.IsNull()) {
		MakeImpossible();
		return false;
	}
	GrammarValue = std::move(united);
	return true;
}

// --- Arcs

// With fewer than two arcs there is no choice among them; without any, all masks are empty.
static bool hasChoiceOfArcs(const CGenericModel& model) { return model.Arcs.size() >= 2; }

static bool isOnActiveArc(const CGenericModel& model, std::uint32_t arcs)
{
	return !hasChoiceOfArcs(model) || (arcs & model.ActiveArcs) != 0;
}

// Answers whether an arc was dropped, since it is in none of the masks.
static bool keepArcsOfMasks(CGenericModel& model, std::span<const std::uint32_t> masks)
{
	return hasChoiceOfArcs(model) && model.SetActiveArcs(std::reduce(masks.begin(), masks.end(), 0u, std::bit_or()));
}

bool CGenericModel::SetActiveArcs(std::uint32_t arcs)
{
	arcs &= ActiveArcs;
	if (arcs == ActiveArcs)
		return false;
	Verify(arcs != 0, "a model would lose all its arcs");
	ActiveArcs = arcs;
	if (SelectsFormText) {
		SelectsFormText = CalculateSelectsFormText();
		formTextCache.clear();
	}
	return true;
}

// --- Lexemes

static bool meansActiveClass(const CGenericModel& model, const CLexeme& lexeme)
{
	return std::ranges::any_of(model.ActiveClasses, [&](int index) {
		return std::ranges::binary_search(lexeme.GetLexicalVariants(), model.GetClass(index).GetNumber());
	});
}

static void dropClassesWithoutLexemes(CGenericModel& model)
{
	for (const int index : model.ActiveClasses) {
		const auto isOfClass = [listed = model.GetClass(index).GetLexemes()](const CLexeme* lexeme) {
			return std::ranges::binary_search(listed, lexeme->GetNumber());
		};
		if (std::ranges::none_of(model.Lexemes, isOfClass))
			model.ActiveClasses.Remove(index);
	}
}

void CGenericModel::RestrictLexemes()
{
	const int count = static_cast<int>(Lexemes.size());
	if (count < 2)
		return;

	CGrammarValueSet united;
	int kept = 0;
	for (int i = 0; i < count; ++i) {
		if ((!UseClassGrammemes && !meansActiveClass(*this, *Lexemes[i])) || !isOnActiveArc(*this, LexemeArcMasks[i]))
			continue;
		CGrammarValueSet value = GrammarValue;
		if (!value.SelectGrammemesWithDefaults(Lexemes[i]->GetClassifyingGrammemes()))
			continue;
		united.Unite(value);
		Lexemes[kept] = Lexemes[i];
		LexemeArcMasks[kept++] = LexemeArcMasks[i];
	}
	if (kept == 0)
		return MakeImpossible();
	GrammarValue = std::move(united);
	if (kept == count)
		return;

	Lexemes.resize(kept);
	LexemeArcMasks.resize(kept);
	ResetLexemeCaches();
	keepArcsOfMasks(*this, LexemeArcMasks);
	if (!UseClassGrammemes)
		dropClassesWithoutLexemes(*this);
}

// --- Values of arcs

// What the model allows of the value of an arc; null when nothing.
static CGrammarValueSet allowedPartOfArcValue(const CGenericModel& model, const CGrammarValueSet& arcValue)
{
	constexpr std::size_t maxCountForFullCheck = 9;

	CGrammarValueSet value = model.GrammarValue;
	if (!value.IntersectCategories(value.GetCategoryTable().GetFormCategories(), arcValue))
		return {};
	if (model.GrammarValues.size() > maxCountForFullCheck)
		return value;
	// Once a category is empty the filter would see nothing wrong with it.
	if (!value.IntersectCheckingCategories(arcValue))
		return {};
	model.FilterGrammarValueByParadigm(value);
	return value;
}

void CGenericModel::RestrictArcGrammarValues()
{
	const int count = static_cast<int>(GrammarValues.size());
	if (count < 2)
		return;

	CGrammarValueSet united;
	int kept = 0;
	for (int i = 0; i < count; ++i) {
		if (!isOnActiveArc(*this, GrammarValueArcMasks[i]))
			continue;
		CGrammarValueSet value = allowedPartOfArcValue(*this, GrammarValues[i]);
		if (value.IsNullOrClear())
			continue;
		united.Unite(value);
		GrammarValues[kept] = std::move(value);
		GrammarValueArcMasks[kept++] = GrammarValueArcMasks[i];
	}
	if (kept == 0)
		return MakeImpossible();
	GrammarValue = std::move(united);
	if (kept == count)
		return;

	GrammarValues.resize(kept);
	GrammarValueArcMasks.resize(kept);
	if (keepArcsOfMasks(*this, GrammarValueArcMasks))
		RestrictLexemes();
}
