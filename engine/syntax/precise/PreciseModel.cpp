/*
 * Answers questions about a model's grammar value and the active forms of one level, and narrows
 * the value to a grammeme these forms share. SelectCommonGrammeme alone changes the model. The
 * bits of the active forms run through all levels, so a level has to pick out its own range.
 */
#include "syntax/precise/PreciseModel.h"

static bool allowsOtherThanDefault(const CGrammarValueSet& value, TGrammarCategory CMainHeader::*category)
{
	return value.HasOtherValuesInCategory(CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), category));
}

bool CPreciseModel::HasFirstOrderGrammeme() const
{
	return allowsOtherThanDefault(GrammarValue, &CMainHeader::NoConjunctionCategory);
}

bool CPreciseModel::HasSecondOrderGrammeme() const
{
	return allowsOtherThanDefault(GrammarValue, &CMainHeader::ConjunctionHeadCategory) ||
	       allowsOtherThanDefault(GrammarValue, &CMainHeader::DoubleConjunctionCategory);
}

bool CPreciseModel::AgreesWithGrammarValue(const CGrammarValueSet& value) const
{
	const auto variantAgrees = [&](int variant) { return GenericModel->GrammarValues[variant].Agrees(value); };
	return GrammarValue.Agrees(value) &&
	       (GrammarValueVariants.Count() < 2 || std::ranges::any_of(GrammarValueVariants, variantAgrees));
}

int CPreciseModel::GetSingleActiveForm(const CLevel& level) const
{
	const auto isInLevel = [&](int form) { return form >= 0 && form < level.FirstFormIndex + level.FormCount(); };
	// The search can run on into a later level, hence the upper bound in isInLevel. For a level of
	// 3 forms that starts at 4, with bits 5 and 9 set, it finds 5, then 9, which is outside, and
	// the answer is 1.
	const int first = ActiveSyntForms.FindNext(level.FirstFormIndex);
	return isInLevel(first) && !isInLevel(ActiveSyntForms.FindNext(first + 1)) ? first - level.FirstFormIndex : -1;
}

bool CPreciseModel::SelectCommonGrammeme(const CLevel& level)
{
	TGrammeme common = UndefinedGrammeme;
	for (const CForm& form : ActiveForms(level)) {
		const TGrammeme grammeme = form.Form->GetGrammeme();
		// One form without a grammeme, or two that differ, leaves the value untouched, and that
		// counts as success.
		if (grammeme == UndefinedGrammeme || (common != UndefinedGrammeme && grammeme != common))
			return true;
		common = grammeme;
	}
	if (common == UndefinedGrammeme)
		return true;
	if (GrammarValue.HasOtherValuesInCategory(common))
		IsConsistent = false;
	return GrammarValue.SelectGrammeme(common);
}
