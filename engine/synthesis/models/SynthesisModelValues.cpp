// Grammar values of a model, and what they and its lexemes and forms leave of each other.

#include "context/EngineContext.h"
#include "context/QualityParameters.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "syntax/collocations/GrammarValueConstraintChain.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/models/FormSettling.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

// Narrows a value to what some forms of a level leave of it. One object serves many levels: long sets keep their
// memory.
class CLevelFilter {
public:
	// Meaningful after a Run that answered more than 0; otherwise it still holds the form of an
	// earlier run. For an answer of 1 it is the sole form left.
	const CSyntForm* LastFittingForm = nullptr;

	// Keeps the forms that leave anything, and answers how many there are. For none nothing changes.
	int Run(const CSyntParadigmLevel& level, int firstForm, CDynamicBitSet& forms, CGrammarValueSet& value)
	{
		// Works on a copy so that a level where nothing fits leaves the caller's set as it was.
		// The set numbers the forms of all levels in one row, and firstForm is where this level
		// begins in it.
		CDynamicBitSet fittingForms = forms;
		int fittingCount = 0;
		for (int i = 0; i < level.Count(); ++i) {
			if (!forms.Contains(firstForm + i))
				continue;
			// Every form starts from the full value, not from what the form before it left. If one
			// form leaves the singular and another the plural, the union below keeps both.
			narrowed.AssignInPlace(value);
			if (!CGrammarValueExpression::Filter(level[i]->GetRequiredExpression(), narrowed)) {
				fittingForms.Remove(firstForm + i);
				continue;
			}
			LastFittingForm = level[i];
			// The first result replaces united instead of joining it, because united may still
			// hold values of an earlier run. What lands in narrowed by the swap is overwritten
			// before its next use.
			if (fittingCount++ == 0)
				std::swap(united, narrowed);
			else
				united.Unite(narrowed);
		}
		if (fittingCount > 0) {
			std::swap(value, united);
			forms = std::move(fittingForms);
		}
		return fittingCount;
	}

private:
	CGrammarValueSet narrowed, united;
};

} // namespace

// Drops the lexemes that do not fit and widens the result to what the others leave together. The
// list is cut even when the answer is false, while value changes only on success, so pass a copy
// of a list that must survive failure.
bool RestrictGrammarValueByLexemeList(CGrammarValueSet& value, CArray<const CLexeme*>& lexemes,
                                      const CSyntParadigm* paradigm)
{
	CGrammarValueSet united;
	std::erase_if(lexemes, [&](const CLexeme* lexeme) {
		const std::span<const TGrammeme> grammemes = lexeme->GetClassifyingGrammemes();
		CGrammarValueSet selected = value;
		const bool fits = paradigm != nullptr ? paradigm->SelectGrammemesWithDefaults(grammemes, selected)
		                                      : selected.SelectGrammemes(grammemes);
		if (fits)
			united.Unite(selected);
		return !fits;
	});
	// Nothing was ever united, which means that no lexeme fitted.
	if (united.IsNull())
		return false;
	value = std::move(united);
	return true;
}

// --- The value

bool CSynthesisModel::ApplyGrammarValue()
{
	// Cleared first, so that a failure halfway, with value and forms partly narrowed, does not
	// pass for an applied state.
	IsApplied = false;
	CGrammarValueSet before;
	CLevelFilter filter;
	// Narrowing at a later level can rule out forms of an earlier one, so the passes repeat until
	// one leaves the value unchanged. If the first pass narrows the value, at least a second is
	// needed to confirm it.
	do {
		before.AssignInPlace(GrammarValue);
		if (!CGrammarValueExpression::Filter(SyntParadigm->GetExpression(), GrammarValue) ||
		    !RestrictGrammarValueByLexemes())
			return false;
		int firstForm = 0;
		for (std::size_t i = 0; i < OpenLevels->size(); ++i) {
			const CSyntParadigmLevel& level = *(*OpenLevels)[i];
			const int formCount = filter.Run(level, firstForm, AllowedForms, GrammarValue);
			if (formCount == 0)
				return false;
			if (formCount == 1)
				ChosenForms[i] = filter.LastFittingForm;
			// AllowedForms numbers the forms of the open levels in one row: with levels of 3 and 2
			// forms, the second level owns numbers 3 and 4.
			firstForm += level.Count();
		}
	} while (GrammarValue != before);
	IsApplied = true;
	return true;
}

bool CSynthesisModel::RestrictGrammarValue(const CGrammarValueSet& value)
{
	// A value that contains the present one cannot narrow it. The shortcut also needs IsApplied,
	// since a change of forms may still wait to be carried over to the value.
	if (IsApplied && value.Contains(GrammarValue))
		return true;
	IsApplied = false;
	return GrammarValue.IntersectCheckingCategories(value) && ApplyGrammarValue();
}

void CSynthesisModel::RestrictGrammarValueSoftly(const CGrammarValueSet& value)
{
	CGrammarValueSet agreed = GrammarValue;
	NarrowAgreeingCategories(value, {TGrammarCategoryKind::Predefined}, agreed);
	if (agreed == GrammarValue)
		return;
	// Tries the restriction on a copy and takes its state over on success, so a failure leaves
	// this model untouched.
	if (CSynthesisModel narrowed = *this; narrowed.RestrictGrammarValue(agreed))
		TakeStateFrom(std::move(narrowed));
}

// Fills only the categories that have become empty; the others keep their narrowed values. Nothing
// is applied again here.
void CSynthesisModel::RestoreEmptyCategories(const CGrammarValueSet& value)
{
	for (const TGrammarCategory category : GrammarValue.GetCategoryTable().GetCategories()) {
		if (GrammarValue.IsCategoryEmpty(category))
			GrammarValue.CopyCategory(category, value);
	}
}

// --- The invariant value

bool CSynthesisModel::SetInvariantGrammarValue(const CGrammarValueSet& value, TCategories categories)
{
	if (value == InvariantGrammarValue)
		return true;
	const CGrammarCategoryTable& table = InvariantGrammarValue.GetCategoryTable();
	// Values of another category table are first carried over to this one. The nested call then
	// meets equal tables, so it goes no deeper.
	if (&value.GetCategoryTable() != &table) {
		CGrammarValueSet converted = CGrammarValueSet::Create(table, CGrammarValueSet::TValues::Defaults);
		converted.CopyValuesFrom(value);
		return SetInvariantGrammarValue(converted, categories);
	}
	if (categories == TCategories::Agreeing)
		NarrowAgreeingCategories(value, {}, InvariantGrammarValue);
	else if (!InvariantGrammarValue.IntersectCheckingCategories(value))
		return false;
	IsApplied = false;
	// The order matters: the invariant value is first cut to what the forms permit, then limits
	// the present value, and that in turn is carried through forms and lexemes.
	return ApplyInvariantGrammarValue() && GrammarValue.IntersectCheckingCategories(InvariantGrammarValue) &&
	       ApplyGrammarValue();
}

bool CSynthesisModel::ApplyInvariantGrammarValue()
{
	// A private set that starts with all forms of all levels, closed ones included. It is dropped
	// at the end, so AllowedForms stays untouched.
	CDynamicBitSet forms = CDynamicBitSet::Full(AllLevels->CountForms());
	CGrammarValueSet before;
	CLevelFilter filter;
	do {
		before.AssignInPlace(InvariantGrammarValue);
		int firstForm = 0;
		for (const CSyntParadigmLevel* const level : *AllLevels) {
			if (filter.Run(*level, firstForm, forms, InvariantGrammarValue) == 0)
				return false;
			firstForm += level->Count();
		}
	} while (InvariantGrammarValue != before);
	return true;
}

// --- Lexemes

bool CSynthesisModel::RestrictGrammarValueByLexemes()
{
	// A single lexeme is not checked here; RestrictToLexeme brings its grammemes in through the
	// invariant value.
	if (Lexemes.size() < 2 || CanBeProform)
		return true;
	CArray<const CLexeme*> fitting = Lexemes;
	if (!RestrictGrammarValueByLexemeList(GrammarValue, fitting, SyntParadigm))
		return false;
	Lexemes = std::move(fitting);
	return true;
}

// The lexeme must be one of the model's own, compared by address. Lexemes is cut to it before the
// value is tested, so a later failure does not bring the others back.
bool CSynthesisModel::RestrictToLexeme(const CLexeme& lexeme)
{
	if (std::ranges::find(Lexemes, &lexeme) == Lexemes.end())
		return false;
	Lexemes.assign(1, &lexeme);
	CGrammarValueSet value = InvariantGrammarValue;
	return SyntParadigm->SelectGrammemesWithDefaults(lexeme.GetClassifyingGrammemes(), value) &&
	       SetInvariantGrammarValue(value);
}

bool CSynthesisModel::IsLexemeCompatible(const CLexeme& lexeme) const
{
	CGrammarValueSet value = GrammarValue;
	return SyntParadigm->SelectGrammemesWithDefaults(lexeme.GetClassifyingGrammemes(), value);
}

// --- Forms

int CSynthesisModel::FindLevel(TGrammarCategory category) const
{
	const auto found = std::ranges::find(*OpenLevels, category, &CSyntParadigmLevel::GetCategory);
	return found == OpenLevels->end() ? CSlotVariant::NoLevel : static_cast<int>(found - OpenLevels->begin());
}

// Leaves one form of the level and narrows the value by it, without carrying the change to other
// levels. IsApplied is therefore left false, for a later ApplyGrammarValue to finish the work.
bool CSynthesisModel::SetLevelForm(int level, const CSyntForm& form)
{
	if (ChosenForms[level] == &form)
		return true;
	ChosenForms[level] = &form;
	const CSyntParadigmLevel& forms = *(*OpenLevels)[level];
	const int first = OpenLevels->GetFirstForm(level);
	for (int i = 0; i < forms.Count(); ++i) {
		if (forms[i] != &form)
			AllowedForms.Remove(first + i);
	}
	IsApplied = false;
	return CGrammarValueExpression::Filter(form.GetRequiredExpression(), GrammarValue);
}

// Takes out of the open levels those whose chosen form is empty and settled. The new lists are
// built aside and installed at the end, so an impossible form leaves the model as it was.
bool CSynthesisModel::CloseDeterminedLevels()
{
	const auto open = MakeObject<CParadigmLevelList>();
	CArray<const CSyntForm*> chosen;
	CDynamicBitSet allowed;
	CQuality closedQuality;
	int oldNumber = 0;
	int newNumber = 0;
	for (std::size_t i = 0; i < OpenLevels->size(); ++i) {
		const CSyntParadigmLevel& level = *(*OpenLevels)[i];
		if (const CSyntForm* const form = ChosenForms[i]; form != nullptr && form->IsEmpty()) {
			const TFormSettling settling = SettleForm(*form, GrammarValue);
			if (settling == TFormSettling::Impossible)
				return false;
			if (settling == TFormSettling::Settled) {
				// The form is about to leave ChosenForms, so its quality is kept in
				// FixedFormsQuality.
				closedQuality += qualityCalculator().ObjectQualities().GetSyntFormQuality(*form);
				oldNumber += level.Count();
				continue;
			}
		}
		open->push_back(&level);
		chosen.push_back(ChosenForms[i]);
		// Closes the gaps in the numbering. With levels of 3, 2 and 4 forms and the middle one
		// closed, old number 5 becomes new number 3.
		for (int form = 0; form < level.Count(); ++form, ++oldNumber, ++newNumber) {
			if (AllowedForms.Contains(oldNumber))
				allowed.Add(newNumber);
		}
	}
	if (open->size() == OpenLevels->size())
		return true;
	OpenLevels = open;
	ChosenForms = std::move(chosen);
	AllowedForms = std::move(allowed);
	FixedFormsQuality += closedQuality;
	return true;
}
