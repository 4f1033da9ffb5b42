// The parts of a precise model follow each other. Each step looks at the alternatives of one part, drops those that
// the rest of the model excludes, and narrows the rest to what the remaining ones allow.

#include "dictionary/words/Lexeme.h"
#include "syntax/precise/PreciseModel.h"

namespace {

// The union of what some alternatives leave of a value.
class CValueOfAlternatives {
public:
	// The whole value is held by reference. It must not change while alternatives are being added,
	// so callers assign the union to the model only after their loop.
	explicit CValueOfAlternatives(const CGrammarValueSet& whole) : whole(whole) {}

	// narrow(value) answers whether the alternative leaves anything, and so does this.
	template <class TNarrow>
	bool Add(TNarrow narrow)
	{
		// Each alternative starts again from the whole value, not from what the one before it
		// left. If one narrows a category to {a} and the next to {b}, the union has {a, b}. A
		// failed one may leave the part half narrowed, but that is never united.
		part.AssignInPlace(whole);
		if (!narrow(part))
			return false;
		united.Unite(part);
		return true;
	}
	bool Add(const CGrammarValueExpression* condition)
	{
		return Add([condition](CGrammarValueSet& value) { return CGrammarValueExpression::Filter(condition, value); });
	}

	bool IsEmpty() const { return united.IsNull(); }
	const CGrammarValueSet& Get() const { return united; }

private:
	const CGrammarValueSet& whole;
	CGrammarValueSet part;
	CGrammarValueSet united;
};

// --- Levels

// No expression has to be evaluated where a form asks for nothing but its grammeme.
bool RestrictGrammemeLevel(CPreciseModel& model, const CPreciseModel::CLevel& level)
{
	CDynamicBitSet classes;
	int keptCount = 0;
	const bool isAnyLeft = model.KeepForms(level, [&](const CPreciseModel::CForm& form) {
		if (!form.Classes.Intersects(model.LexicalClasses))
			return false;
		Verify(form.Form->GetGrammeme() != UndefinedGrammeme, "a form without a grammeme in a level of grammemes");
		if (!model.GrammarValue.AllowsGrammeme(form.Form->GetGrammeme()))
			return false;
		classes.Unite(form.Classes);
		++keptCount;
		return true;
	});
	// If all forms of the level survive, classes and value stay as they are. The count is compared
	// with all forms, not with the active ones, so a level that has lost a form earlier is worked
	// out again on each pass.
	if (!isAnyLeft || keptCount == level.FormCount())
		return isAnyLeft;

	model.LexicalClasses.Intersect(classes);
	// The category is rebuilt from the forms that are left. Each of their grammemes was allowed by
	// the old value, so this can only narrow it: from {a, b, c} with forms for a and c left, it
	// becomes {a, c}.
	model.GrammarValue.ClearCategory(level.GetCategory());
	for (const CPreciseModel::CForm& form : model.ActiveForms(level))
		model.GrammarValue.AddGrammeme(form.Form->GetGrammeme());
	return true;
}

// With one form there is no union to build, so its condition narrows the model's value directly.
// On failure the form stays active and the model is half narrowed.
bool restrictToSingleForm(CPreciseModel& model, const CPreciseModel::CForm& form)
{
	if (!form.Classes.Intersects(model.LexicalClasses))
		return false;
	model.LexicalClasses.Intersect(form.Classes);
	return CGrammarValueExpression::Filter(form.Form->GetRequiredExpression(), model.GrammarValue);
}

bool RestrictLevel(CPreciseModel& model, const CPreciseModel::CLevel& level)
{
	if (const int single = model.GetSingleActiveForm(level); single >= 0)
		return restrictToSingleForm(model, level.Forms[single]);

	CValueOfAlternatives value(model.GrammarValue);
	CDynamicBitSet classes;
	const CSyntForm* lastKept = nullptr;
	const bool isAnyLeft = model.KeepForms(level, [&](const CPreciseModel::CForm& form) {
		if (!form.Classes.Intersects(model.LexicalClasses))
			return false;
		const CGrammarValueExpression* const condition = form.Form->GetRequiredExpression();
		// A form with the same condition as the last kept one adds nothing to the union, so only
		// its classes are collected. Conditions are compared with that one form alone: for the
		// order A, A, B, A, all of them satisfied, A is evaluated twice.
		const bool isKnown = lastKept != nullptr && lastKept->GetRequiredExpression() == condition;
		if (!isKnown && !value.Add(condition))
			return false;
		lastKept = form.Form;
		classes.Unite(form.Classes);
		return true;
	});
	if (!isAnyLeft)
		return false;
	model.LexicalClasses.Intersect(classes);
	model.GrammarValue = value.Get();
	return true;
}

bool restrictAllLevels(CPreciseModel& model)
{
	// Levels are taken in order, and each sees the classes and the value as the previous ones left
	// them. The first level without a form ends the walk.
	return std::ranges::all_of(model.GenericModel->ParadigmLevels, [&](const CPreciseModel::CLevel& level) {
		return level.IsGrammemeDetermined ? RestrictGrammemeLevel(model, level) : RestrictLevel(model, level);
	});
}

// --- Words

// Models without text have no arcs to go by.
bool hasAnyOfCores(const CPreciseModel& model, std::uint32_t cores)
{
	return model.CoreSet == 0 || (model.CoreSet & cores) != 0;
}

CDynamicBitSet selectMeaningsOfLexeme(const CPreciseModel& model, const CLexeme& lexeme)
{
	CDynamicBitSet meanings;
	for (const int index : model.LexicalClasses) {
		// The binary search needs the lexical variants sorted by ascending class number.
		if (std::ranges::binary_search(lexeme.GetLexicalVariants(), model.GenericModel->GetClass(index).GetNumber()))
			meanings.Add(index);
	}
	return meanings;
}

bool RestrictLexemes(CPreciseModel& model)
{
	const CGenericModel& generic = *model.GenericModel;
	// The flag is set below only when lexemes are dropped and one remains; its grammemes and
	// meanings have been applied by then.
	if (model.HasSingleLexeme || generic.Lexemes.empty())
		return true;

	CValueOfAlternatives value(model.GrammarValue);
	CDynamicBitSet kept;
	CDynamicBitSet classes;
	std::uint32_t cores = 0;
	for (const int index : model.Lexemes) {
		if (!hasAnyOfCores(model, generic.LexemeArcMasks[index]))
			continue;
		const CLexeme& lexeme = *generic.Lexemes[index];
		// A pronoun stands for classes that are no meanings of its own.
		const CDynamicBitSet meanings =
			model.IsSubstitutedPronoun() ? model.LexicalClasses : selectMeaningsOfLexeme(model, lexeme);
		const auto selectGrammemes = [&](CGrammarValueSet& part) {
			return generic.Paradigm->SelectGrammemesWithDefaults(lexeme.GetClassifyingGrammemes(), part);
		};
		// The meanings are tested first, so that a lexeme without any adds nothing to the united
		// value.
		if (meanings.IsEmpty() || !value.Add(selectGrammemes))
			continue;
		kept.Add(index);
		classes.Unite(meanings);
		cores |= generic.LexemeArcMasks[index];
	}
	if (value.IsEmpty())
		return false;

	// The meanings were picked from the model's classes, so assigning them can't bring back a
	// class that was removed.
	model.LexicalClasses = std::move(classes);
	model.GrammarValue = value.Get();
	if (kept != model.Lexemes) {
		model.HasSingleLexeme = kept.Count() == 1;
		model.Lexemes = std::move(kept);
		// This can't turn a set with arcs into 0, which would read as a model without text: each
		// kept lexeme shares at least one arc with the old set.
		model.CoreSet &= cores;
	}
	return true;
}

bool RestrictGrammarValueVariants(CPreciseModel& model)
{
	if (model.GrammarValueVariants.Count() < 2)
		return true;

	const CGenericModel& generic = *model.GenericModel;
	CValueOfAlternatives value(model.GrammarValue);
	CDynamicBitSet kept;
	std::uint32_t cores = 0;
	for (const int index : model.GrammarValueVariants) {
		const auto intersect = [&](CGrammarValueSet& part) {
			return part.IntersectCheckingCategories(generic.GrammarValues[index]);
		};
		// The arcs are tested before the value is added; otherwise a variant that is about to be
		// dropped would widen the union.
		if (hasAnyOfCores(model, generic.GrammarValueArcMasks[index]) && value.Add(intersect)) {
			kept.Add(index);
			cores |= generic.GrammarValueArcMasks[index];
		}
	}
	if (value.IsEmpty())
		return false;

	model.GrammarValue = value.Get();
	if (kept != model.GrammarValueVariants) {
		model.GrammarValueVariants = std::move(kept);
		model.CoreSet &= cores;
	}
	return true;
}

// --- Narrowing that must not fail

// Each level adds its forms to the alternatives, so this asks less than MakeConsistent does.
bool filterByFormsOfAllLevels(CPreciseModel& model)
{
	bool isAccepted = true;
	CGrammarValueExpressionList conditions;
	for (const CPreciseModel::CLevel& level : model.GenericModel->ParadigmLevels) {
		for (const CPreciseModel::CForm& form : model.ActiveForms(level))
			AddOnce(conditions, form.Form->GetRequiredExpression());
		// The conditions are not cleared between levels, so the second level is filtered by those
		// of the first two together. A failure doesn't end the loop, and the remaining levels
		// still narrow the value.
		isAccepted &= conditions.FilterGrammarValue(model.GrammarValue);
	}
	return isAccepted;
}

void refillEmptyCategories(CPreciseModel& model, const CGrammarValueSet& oldValue)
{
	CGrammarValueSet& value = model.GrammarValue;
	const CGrammarCategoryTable& table = value.GetCategoryTable();
	for (const TGrammarCategory category : table.GetCategories()) {
		if (!value.IsCategoryEmpty(category))
			continue;
		model.IsConsistent = false;
		// Selecting a grammeme narrows a category, so it is filled first. Without a default the
		// old values come back; if there were none either, the category stays full.
		value.SetCategoryFull(category);
		const TGrammeme defaultGrammeme = CGrammarCategory::Get(&table, category).GetDefaultGrammeme();
		if (defaultGrammeme != UndefinedGrammeme)
			value.SelectGrammeme(defaultGrammeme);
		else if (!oldValue.IsCategoryEmpty(category))
			value.CopyCategory(category, oldValue);
	}
}

} // namespace

bool CPreciseModel::ApplyClassGrammemes()
{
	if (AreClassGrammemesApplied)
		return true;
	const CSyntParadigm& paradigm = *GenericModel->Paradigm;
	const auto grammemesOf = [&](int index) { return GenericModel->GetClass(index).GetClassifyingGrammemes(); };
	if (LexicalClasses.Count() == 1) {
		AreClassGrammemesApplied = true;
		return paradigm.MatchesSyntForm(grammemesOf(LexicalClasses.FindNext(0)), GrammarValue);
	}

	CValueOfAlternatives value(GrammarValue);
	CDynamicBitSet excluded;
	std::span<const TGrammeme> lastAccepted; // classes with the same grammemes share their list
	int acceptedCount = 0;
	for (const int index : LexicalClasses) {
		const std::span<const TGrammeme> grammemes = grammemesOf(index);
		// A list that was just accepted is skipped, but a rejected one is tried again, because
		// each class that has it must be excluded by its own index.
		if (acceptedCount > 0 && grammemes.data() == lastAccepted.data())
			continue;
		if (value.Add([&](CGrammarValueSet& part) { return paradigm.MatchesSyntForm(grammemes, part); })) {
			lastAccepted = grammemes;
			++acceptedCount;
		} else {
			excluded.Add(index);
			IsConsistent = false;
		}
	}
	// A model that has no classes at all also ends here.
	if (acceptedCount == 0)
		return false;
	LexicalClasses.Subtract(excluded);
	GrammarValue = value.Get();
	// One accepted list means that all remaining classes share it, so applying it again would
	// change nothing. With the lists A, A, B, A and B rejected, the count is 1; if B is accepted
	// too, it is 3 and the flag stays false.
	AreClassGrammemesApplied = acceptedCount == 1;
	return true;
}

bool CPreciseModel::KeepOrderRules(TOrderRuleMask rules)
{
	if ((ParadigmVariants & ~rules) == 0)
		return true;
	ParadigmVariants &= rules;
	IsConsistent = false;
	// The test for 0 must come first, because RestrictParadigmVariants takes 0 to mean that word
	// order doesn't matter and would report success. For example, rules 0110 restricted to 0011
	// leave 0010, while 0100 restricted to 0011 leaves nothing and fails.
	return ParadigmVariants != 0 && RestrictParadigmVariants();
}

bool CPreciseModel::RestrictParadigmVariants()
{
	if (ParadigmVariants == 0)
		return true;
	const CObjectList<CCommunicativeForm>& rules = GenericModel->Paradigm->GetCommunicativeParadigm()->GetForms();
	if (rules.Count() == 1)
		return true;

	CValueOfAlternatives value(GrammarValue);
	TOrderRuleMask kept = 0;
	// Each round takes the lowest set bit and then clears it: 1010 gives index 1, then index 3.
	for (TOrderRuleMask rest = ParadigmVariants; rest != 0; rest &= rest - 1) {
		const int index = std::countr_zero(rest);
		if (value.Add(rules[index]->GetExpression()))
			kept |= TOrderRuleMask{1} << index;
	}
	if (value.IsEmpty())
		return false;
	// The comparison has to precede the assignments. A narrower value can exclude forms, lexemes
	// or classes, so the other steps must run again.
	if (kept != ParadigmVariants || value.Get() != GrammarValue)
		IsConsistent = false;
	ParadigmVariants = kept;
	GrammarValue = value.Get();
	return true;
}

bool CPreciseModel::MakeConsistent()
{
	// A later step can take away what an earlier one relied on, so the steps repeat until a whole
	// pass leaves the three snapshots unchanged. They only remove alternatives, so this comes to
	// an end. On failure the flag is still false.
	while (!IsConsistent) {
		// Steps affect each other through these three alone.
		const std::uint32_t oldCores = CoreSet;
		const CDynamicBitSet oldClasses = LexicalClasses;
		const CGrammarValueSet oldValue = GrammarValue;
		if (!ApplyClassGrammemes() || !restrictAllLevels(*this) || !RestrictLexemes(*this) ||
		    !RestrictGrammarValueVariants(*this) || !RestrictParadigmVariants())
			return false;
		IsConsistent = CoreSet == oldCores && LexicalClasses == oldClasses && GrammarValue == oldValue;
	}
	return true;
}

bool CPreciseModel::IntersectGrammarValue(const CGrammarValueSet& value)
{
	// An equal value needs no intersection, but earlier changes may still be waiting, so
	// MakeConsistent is called in either case.
	if (value != GrammarValue) {
		IsConsistent = false;
		if (!GrammarValue.IntersectCheckingCategories(value))
			return false;
	}
	return MakeConsistent();
}

void CPreciseModel::ApplyGrammarValue(const CGrammarValueSet& value)
{
	// The copy is taken before the intersection, since an emptied category may need its old values
	// back.
	const CGrammarValueSet oldValue = GrammarValue;
	bool fits = GrammarValue.IntersectCheckingCategories(value);
	// The results are gathered with &= so that each step runs even after a failure. The flag is
	// cleared before MakeConsistent, which would otherwise skip its work on a model that was
	// consistent before.
	fits &= filterByFormsOfAllLevels(*this);
	IsConsistent = false;
	fits &= MakeConsistent();
	if (!fits)
		refillEmptyCategories(*this, oldValue);
	Verify(!LexicalClasses.IsEmpty(), "a precise model without classes");
}
