// A generic model gets the levels of its paradigm and of its classes, and filters them again as it learns more.

#include "dictionary/words/Lexeme.h"
#include "syntax/models/GenericModel.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// A level of the dictionary and the classes of a model that have it.
struct CLevelCandidate {
	const CSyntParadigmLevel* Level;
	TGrammarCategory Category;
	CDynamicBitSet Classes;
};

// The list stays sorted by category.
CDynamicBitSet& classesOfLevel(CArray<CLevelCandidate>& candidates, const CSyntParadigmLevel& level)
{
	const TGrammarCategory category = level.GetCategory();
	auto place = std::ranges::lower_bound(candidates, category, {}, &CLevelCandidate::Category);
	for (; place != candidates.end() && place->Category == category; ++place) {
		if (place->Level == &level)
			return place->Classes;
	}
	return candidates.insert(place, {&level, category, {}})->Classes;
}

// For the classes that have no level of this category. The first class decides which comes first.
void addSharedLevel(CArray<CLevelCandidate>& candidates, const CSyntParadigmLevel& level, CDynamicBitSet classes)
{
	const TGrammarCategory category = level.GetCategory();
	const auto sameCategory = std::ranges::equal_range(candidates, category, {}, &CLevelCandidate::Category);
	for (const CLevelCandidate& candidate : sameCategory)
		classes.Subtract(candidate.Classes);
	if (classes.IsEmpty())
		return;
	const auto firstClass = [](const CLevelCandidate& candidate) { return candidate.Classes.FindNext(0); };
	const auto place = std::ranges::upper_bound(sameCategory, classes.FindNext(0), {}, firstClass);
	candidates.insert(place, {&level, category, std::move(classes)});
}

// All classes have them, and no class has a level of its own for their categories.
CArray<CLevelCandidate> withUniversalLevels(CArray<CLevelCandidate> lexical, const CGenericModel& model)
{
	const CObjectList<CSyntParadigmLevel>& universal = model.Paradigm->GetUniversalLevels();
	CArray<CLevelCandidate> all;
	all.reserve(lexical.size() + universal.Count());
	auto next = lexical.begin();
	for (const CSyntParadigmLevel* level : universal) {
		const TGrammarCategory category = level->GetCategory();
		for (; next != lexical.end() && next->Category < category; ++next)
			all.push_back(std::move(*next));
		all.emplace_back(level, category, model.ActiveClasses);
	}
	std::move(next, lexical.end(), std::back_inserter(all));
	return all;
}

bool standsForOwnWords(const CGenericModel& model) { return model.DerivedKey == 0 && !model.UseClassGrammemes; }

CArray<CLevelCandidate> gatherLevelCandidates(const CGenericModel& model)
{
	const CSyntParadigm& paradigm = *model.Paradigm;
	const auto idiomatic =
		standsForOwnWords(model) ? CSyntParadigm::TIdiomaticLevels::With : CSyntParadigm::TIdiomaticLevels::Without;
	CArray<CLevelCandidate> candidates;
	CArray<const CSyntParadigmLevel*> levels;
	for (const int index : model.ActiveClasses) {
		paradigm.CollectLevelsOfClass(model.GetClass(index), levels, idiomatic);
		for (const CSyntParadigmLevel* level : levels)
			classesOfLevel(candidates, *level).Add(index);
	}
	paradigm.CollectSharedLevels(levels, idiomatic);
	for (const CSyntParadigmLevel* level : levels)
		addSharedLevel(candidates, *level, model.ActiveClasses);
	return withUniversalLevels(std::move(candidates), model);
}

void addClasses(CGenericModel::CSyntFormVariant& variant, const CDynamicBitSet& classes)
{
	variant.Classes.Unite(classes);
	for (CGenericModel::CDiathesisVariant& diathesis : variant.Diatheses)
		diathesis.Classes.Unite(classes);
}

void addVariant(CArray<CGenericModel::CSyntFormVariant>& forms, const CSyntForm& form, const CDynamicBitSet& classes)
{
	CArray<CGenericModel::CDiathesisVariant> diatheses;
	diatheses.reserve(form.GetDiatheses().size());
	for (const CDiathesisRelation& relation : form.GetDiatheses())
		diatheses.push_back({&relation, classes});
	forms.emplace_back(&form, classes, std::move(diatheses), form.GetSlotTypeMask());
}

// Stably, by the places of their expressions in the dictionary; forms without one come first.
void groupFormsByExpression(CArray<CGenericModel::CSyntFormVariant>& forms)
{
	const auto placeOf = [](const CGenericModel::CSyntFormVariant& form) { return form.Form->GetRequiredExpression(); };
	for (auto form = forms.begin(); form != forms.end(); ++form)
		std::rotate(std::ranges::upper_bound(forms.begin(), form, placeOf(*form), std::less(), placeOf), form,
		            form + 1);
}

// What the model's words may be in any of their forms; null if nothing.
CGrammarValueSet uniteValuesOfLexemes(const CGenericModel& model)
{
	const CSyntParadigm& paradigm = *model.Paradigm;
	CGrammarValueSet united;
	for (const int index : model.ActiveClasses) {
		const CSemanticClass& lexicalClass = model.GetClass(index);
		auto classValue = CGrammarValueSet::Create(paradigm.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
		if (!classValue.SelectSortedGrammemesWithDefaults(lexicalClass.GetClassifyingGrammemes()))
			continue;
		for (const CLexeme* lexeme : model.Lexemes) {
			if (!std::ranges::binary_search(lexicalClass.GetLexemes(), lexeme->GetNumber()))
				continue;
			CGrammarValueSet value = classValue;
			if (value.SelectGrammemesWithDefaults(lexeme->GetClassifyingGrammemes()) &&
			    CGrammarValueExpression::Filter(paradigm.GetExpression(), value))
				united.Unite(value);
		}
	}
	return united;
}

// Whether another model has found out that nothing can fill the only slot of the form.
bool isKnownUnfillable(const CGenericModel& model, const CSyntForm& form)
{
	const auto& slots = form.GetSurfaceSlots();
	return slots.Count() == 1 && model.GetGraph().UnfillableSlots.contains({slots[0], model.HasEllipsisItems()});
}

class CParadigmLevelsBuilder {
public:
	explicit CParadigmLevelsBuilder(CGenericModel& model)
		: model(model), restrictsTransitSlots(standsForOwnWords(model) && !model.Family->SlotEntryValues.empty())
	{
	}

	// False at a dead end.
	bool Build()
	{
		if (restrictsTransitSlots) {
			lexemesValue = uniteValuesOfLexemes(model);
			if (lexemesValue.IsNull())
				return false;
		}

		const CArray<CLevelCandidate> candidates = gatherLevelCandidates(model);
		for (auto first = candidates.begin(); first != candidates.end();) {
			const auto last = std::ranges::upper_bound(candidates, first->Category, {}, &CLevelCandidate::Category);
			if (!addLevel({first, last}))
				return false;
			first = last;
		}
		if (model.IsImpossible())
			return false;

		for (CGenericModel::CParadigmLevel& level : model.ParadigmLevels)
			model.MarkGrammemeDeterminedLevel(level);
		if (restrictsTransitSlots)
			model.CollectSlotEntryValues(expressibleSlots);
		return true;
	}

private:
	CGenericModel& model;
	// A transit slot counts if the lexemes can express it in any form, also in one that this sentence rules out.
	const bool restrictsTransitSlots;
	CGrammarValueSet lexemesValue;
	CDynamicBitSet expressibleSlots;
	CGenericModel::CParadigmLevel level; // most are absorbed, and leave their memory to the next one
	// Nouns have a form for every preposition, and a sentence has few of these.
	const bool skipsUnfillableForms = model.DerivedKey == 0 && !restrictsTransitSlots;

	bool addLevel(std::span<const CLevelCandidate> candidates)
	{
		collectForms(candidates);
		for (CGenericModel::CSyntFormVariant& form : level.Forms)
			model.FilterDiathesisVariants(form);
		if (model.AbsorbSingleFormLevel(level))
			return !model.IsImpossible();
		groupFormsByExpression(level.Forms);
		CGenericModel::CParadigmLevel& added = model.ParadigmLevels.emplace_back(std::move(level));
		model.MarkGrammemeDeterminedLevel(added);
		return model.FinishParadigmLevel(added);
	}

	// Few forms fit a word, so each is tried before anything is kept for it.
	void collectForms(std::span<const CLevelCandidate> candidates)
	{
		level.Forms.clear();
		constexpr int usualFormCount = 4;
		level.Forms.reserve(skipsUnfillableForms ? usualFormCount : candidates.front().Level->Count());
		for (const CLevelCandidate& candidate : candidates) {
			CDynamicBitSet classes = candidate.Classes;
			classes.Intersect(model.ActiveClasses);
			if (classes.IsEmpty())
				continue;
			const int countBefore = level.FormCount(); // a level has no form twice
			for (const CSyntForm* form : *candidate.Level) {
				if (lacksGrammeme(*form))
					continue;
				const auto last = level.Forms.begin() + countBefore;
				const auto known =
					std::find_if(level.Forms.begin(), last, [&](const auto& variant) { return variant.Form == form; });
				if (known != last)
					addClasses(*known, classes);
				else if (isAdmitted(*form))
					addVariant(level.Forms, *form, classes);
			}
		}
	}

	// A form's condition includes its grammeme. That alone refuses most forms, and takes but a look at a bit.
	bool lacksGrammeme(const CSyntForm& form) const
	{
		return !restrictsTransitSlots && form.GetGrammeme() != UndefinedGrammeme &&
		       !model.GrammarValue.AllowsGrammeme(form.GetGrammeme());
	}

	bool isAdmitted(const CSyntForm& form)
	{
		if (skipsUnfillableForms && isKnownUnfillable(model, form))
			return false;
		if (restrictsTransitSlots && !form.GetSurfaceSlots().IsEmpty()) {
			if (!CGrammarValueExpression::IsSatisfied(form.GetRequiredExpression(), lexemesValue))
				return false;
			form.CollectSemanticSlots(expressibleSlots);
		}
		return model.IsSyntFormAdmissible(form);
	}
};

void dropInadmissibleForms(const CGenericModel& model, CGenericModel::CParadigmLevel& level)
{
	for (CGenericModel::CSyntFormVariant& form : level.Forms)
		form.Classes.Intersect(model.ActiveClasses);
	std::erase_if(level.Forms,
	              [&](const auto& form) { return form.Classes.IsEmpty() || !model.IsSyntFormAdmissible(*form.Form); });
	for (CGenericModel::CSyntFormVariant& form : level.Forms)
		model.FilterDiathesisVariants(form);
}

// False at a dead end.
bool refilterParadigmLevels(CGenericModel& model)
{
	model.HasDescendantRuleLevel = false;
	for (auto level = model.ParadigmLevels.begin(); level != model.ParadigmLevels.end();) {
		dropInadmissibleForms(model, *level);
		if (model.AbsorbSingleFormLevel(*level)) {
			if (model.IsImpossible())
				return false;
			level = model.ParadigmLevels.erase(level);
			continue;
		}
		if (!model.FinishParadigmLevel(*level))
			return false;
		model.MarkGrammemeDeterminedLevel(*level);
		model.HasDescendantRuleLevel |= level->HasDescendantRule;
		++level;
	}
	return true;
}

} // namespace

void CGenericModel::BuildParadigmLevels()
{
	if (CParadigmLevelsBuilder(*this).Build())
		IndexLevels();
	else
		MakeImpossibleWithoutLevels();
}

void CGenericModel::ExpandParadigm()
{
	BuildParadigmLevels();
	FilterConjunctionRules(TConjunctionFilter::RulesOnly);
	ApplyEllipsisRestrictions();
	RecomputeParadigmGrammarValue();
	RefineByClassGrammarValues(TClassValues::ByGrammemes);
	CollectFormSlots();
	RestrictLexemes();
	RestrictArcGrammarValues();
	UpdateSpecialTextLength();
}

void CGenericModel::Refresh()
{
	Verify(ChildSlots.empty(), "a model with child slots can't be refreshed");
	if (!RestrictByClassGrammemes())
		return;
	if (refilterParadigmLevels(*this))
		IndexLevels();
	else
		MakeImpossibleWithoutLevels();

	FilterConjunctionRules(TConjunctionFilter::RulesAndValue);
	SelectFixedGrammemes(FixedGrammemesValue);
	ApplyEllipsisRestrictions();
	CollectClassIds();
	RestrictLexemes();
	RecomputeParadigmGrammarValue();
	RestrictArcGrammarValues();
	UpdateSpecialTextLength();
	CollectFormSlots();
	RestrictCandidateSlots();
	CalculateLevelsQuality();
}
