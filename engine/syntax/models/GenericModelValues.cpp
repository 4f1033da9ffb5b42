// Which part of a grammar value a model can really have. A model's value is a union: it allows combinations that none
// of its forms, classes, lexemes or arcs has, and these come to light when the value is narrowed.

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/Lexeme.h"
#include "syntax/models/GenericModel.h"

// With more values of arcs than these, trying each costs more than it gains.
static constexpr std::size_t MaxArcValuesOfFilter = 9;
static constexpr std::size_t MaxArcValuesOfClassValue = 10;

// Each of these narrows a value to the union of what the alternatives leave of it. A single one is part of the model's
// value already.

static bool narrowValueByLevels(const CGenericModel& model, CGrammarValueSet& value)
{
	// The forms of one level are alternatives, so their conditions are tried together. The levels
	// all apply at once, so each narrows what the one before it left, and a level with nothing to
	// offer fails the whole value.
	CGrammarValueExpressionList conditions;
	for (const CGenericModel::CParadigmLevel& level : model.ParadigmLevels) {
		if (level.IsGrammemeDetermined)
			continue;
		conditions.clear();
		for (const CGenericModel::CSyntFormVariant& form : level.Forms)
			conditions.AddUnlessLast(form.Form->GetRequiredExpression());
		if (!conditions.FilterGrammarValueWithWork(value, model.LevelValue, model.FormValue))
			return false;
	}
	return true;
}

static bool narrowValueByClasses(const CGenericModel& model, CGrammarValueSet& value)
{
	// Classes with the same grammemes share their list.
	CShortArray<std::span<const TGrammeme>, 8> lists;
	for (const int index : model.ActiveClasses) {
		const std::span<const TGrammeme> list = model.GetClass(index).GetClassifyingGrammemes();
		// Lists are told apart by address, not by content. Equal lists in different places would
		// merely be tried twice.
		if (std::ranges::none_of(lists, [&](std::span<const TGrammeme> known) { return known.data() == list.data(); }))
			lists.push_back(list);
	}
	return lists.size() < 2 ||
	       NarrowByAlternatives(value, lists, [](std::span<const TGrammeme> list, CGrammarValueSet& part) {
			   return part.SelectSortedGrammemesWithDefaults(list);
		   });
}

// Only the lexemes of the class count, if one is given.
static bool narrowValueByLexemes(const CGenericModel& model, const CSemanticClass* meaning, CGrammarValueSet& value)
{
	return model.Lexemes.size() < 2 ||
	       NarrowByAlternatives(value, model.Lexemes, [meaning](const CLexeme* lexeme, CGrammarValueSet& part) {
			   // The search is binary, so the class's lexeme numbers have to be sorted. A lexeme
			   // outside the class contributes nothing to the union.
			   return (meaning == nullptr || std::ranges::binary_search(meaning->GetLexemes(), lexeme->GetNumber())) &&
		              part.SelectGrammemesWithDefaults(lexeme->GetClassifyingGrammemes());
		   });
}

static bool narrowValueByArcs(const CGenericModel& model, std::size_t maxCount, CGrammarValueSet& value)
{
	// True here means that nothing was ruled out, not that the value was checked. With a limit of
	// 9, nine values are still tried and ten are not.
	if (model.GrammarValues.size() < 2 || model.GrammarValues.size() > maxCount)
		return true;
	const std::span<const TGrammarCategory> categories = value.GetCategoryTable().GetFormCategories();
	return NarrowByAlternatives(value, model.GrammarValues, [&](const CGrammarValueSet& form, CGrammarValueSet& part) {
		return part.IntersectCategories(categories, form);
	});
}

// --- Under a condition

void CGenericModel::FilterGrammarValueByParadigm(CGrammarValueSet& value) const
{
	// Confining the value to the model's own comes first, so the cache is asked only about values
	// within it. An empty result is how failure shows.
	if (!value.IntersectCheckingCategories(GrammarValue)) {
		value.Clear();
		return;
	}
	// The model's full value is returned as it is, without narrowing or a cache entry.
	if (value == GrammarValue)
		return;
	if (const auto known = filterCache.find(value); known != filterCache.end()) {
		value = known->second;
		return;
	}

	// The narrowing changes the value in place, so the key has to be copied beforehand.
	CGrammarValueSet asked = value;
	// Each step works on what the last one left and the first failure ends the chain. The cleared
	// value is then stored too, so a hopeless question isn't worked out again.
	if (!narrowValueByLevels(*this, value) || !narrowValueByClasses(*this, value) ||
	    !narrowValueByLexemes(*this, nullptr, value) || !narrowValueByArcs(*this, MaxArcValuesOfFilter, value))
		value.Clear();
	filterCache.emplace(std::move(asked), value);
}

const CGrammarValueSet& CGenericModel::GetGrammarValueForCondition(const CGrammarValueExpression* condition) const
{
	// The key is the address of the condition, so equal expressions in different places have
	// separate entries. An entry holds for the GrammarValue it was derived from.
	if (const auto known = conditionCache.find(condition); known != conditionCache.end())
		return known->second;
	CGrammarValueSet value = GrammarValue;
	if (CGrammarValueExpression::Filter(condition, value))
		FilterGrammarValueByParadigm(value);
	else
		value.Clear();
	// The result refers to the entry in the cache and lasts no longer than that entry.
	return conditionCache.emplace(condition, std::move(value)).first->second;
}

// --- For some of the classes

static bool narrowValueToClass(const CGenericModel& model, const CSemanticClass& lexicalClass, CGrammarValueSet& value)
{
	if (!value.SelectSortedGrammemesWithDefaults(lexicalClass.GetClassifyingGrammemes()))
		return false;
	// For a derived model the class's grammemes are the whole test; its lexemes, arcs and idioms
	// are not consulted.
	if (model.DerivedKey != 0)
		return true;
	// Lexemes and arcs are skipped when the model goes by class grammemes, but the idioms below
	// are still applied.
	if (!model.UseClassGrammemes && (!narrowValueByLexemes(model, &lexicalClass, value) ||
	                                 !narrowValueByArcs(model, MaxArcValuesOfClassValue, value)))
		return false;
	return CSyntParadigm::RestrictToIdioms(lexicalClass, value);
}

CGrammarValueSet CGenericModel::GetGrammarValueForClasses(const CDynamicBitSet& classes) const
{
	// Asking for all the active classes, or for more, excludes nothing.
	if (ActiveClasses.IsSubsetOf(classes))
		return GrammarValue;
	// Inactive classes are dropped from the key, so questions that differ only in them share an
	// entry: with 1, 2 and 3 active, both {2} and {2, 9} are stored under {2}.
	CDynamicBitSet active = classes;
	active.Intersect(ActiveClasses);
	if (const auto known = classSetCache.find(active); known != classSetCache.end())
		return known->second;

	CGrammarValueSet value = GrammarValue;
	const auto narrow = [this](int index, CGrammarValueSet& part) {
		return narrowValueToClass(*this, GetClass(index), part);
	};
	// The value becomes the union over the asked classes and only then goes through the filter for
	// the whole model, since the union may again allow combinations that no form has. If the union
	// equals the model's full value, it is returned without an entry.
	if (!NarrowByAlternatives(value, active, narrow))
		value.Clear();
	else if (value == GrammarValue)
		return value;
	else
		FilterGrammarValueByParadigm(value);
	classSetCache.emplace(std::move(active), value);
	return value;
}

// --- Values from elsewhere

CGrammarValueSet CGenericModel::RestrictParadigmGrammarValue(const CGrammarValueSet& value) const
{
	const CGrammarCategoryTable& table = value.GetCategoryTable();
	// Categories of different tables can't be intersected, so a value of another paradigm is
	// stopped here.
	Verify(&table == &GrammarValue.GetCategoryTable(), "a grammar value of another paradigm");
	CGrammarValueSet restricted = ParadigmGrammarValue;
	// With one class in the family, the class categories have nothing to choose between.
	if (Family->ClassCount() == 1)
		return restricted;
	// Only the class categories of the given value count; what it says about the form is ignored.
	restricted.IntersectCategories(table.GetClassCategories(), value);
	// The paradigm's expression is applied again only if the classes took something away. If it
	// then can't be met, the result is empty.
	if (restricted != ParadigmGrammarValue && !CGrammarValueExpression::Filter(Paradigm->GetExpression(), restricted))
		restricted.Clear();
	return restricted;
}

bool CGenericModel::IsGrammarValueRealizable(const CGrammarValueSet& value) const
{
	// What lies outside the model's own value has no say. If nothing of the model's value is lost,
	// the answer is yes without a look at the forms.
	const CGrammarValueSet common = CGrammarValueSet::Intersection(value, GrammarValue);
	if (common == GrammarValue)
		return true;
	const auto accepts = [&](const CSyntFormVariant& form) {
		return CGrammarValueExpression::IsSatisfied(form.Form->GetRequiredExpression(), common);
	};
	// Each level is tested by itself against the same value. A yes therefore means that every
	// level that counts has a fitting form, not that one combination suits them all.
	return std::ranges::all_of(ParadigmLevels, [&](const CParadigmLevel& level) {
		// Levels limited to slot types other than the grammar one are passed over.
		const bool counts = level.SlotTypeMask.IsEmpty() || level.SlotTypeMask.Contains(TSurfaceSlotType::Grammar);
		return !counts || std::ranges::any_of(level.Forms, accepts);
	});
}
