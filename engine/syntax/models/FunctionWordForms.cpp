/*
 * Goes through all paradigms of a dictionary once and keeps, for each, the forms that need
 * function words, so that later lookups are a plain index. Levels are treated separately and their
 * results appended in order.
 */
#include "syntax/models/FunctionWordForms.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/SyntParadigm.h"

// What no rule can supply when the text lacks it.
static bool isForFunctionWord(const CSurfaceSlotInstance& instance)
{
	return instance.GetRequiredClass() != UndefinedClass && instance.GetSlot().GetType() == TSurfaceSlotType::Grammar &&
	       instance.GetSlot().GetRequiredFillingRule() == nullptr;
}

static CFunctionWordForms::CForms findFormsOfLevel(const CSyntParadigmLevel& level)
{
	CFunctionWordForms::CForms forms;
	CDynamicBitSet grammemesWithoutWords;
	for (const CSyntForm* const form : level) {
		if (form->GetGrammeme() == UndefinedGrammeme)
			continue;
		CFunctionWordForms::CForm found = {form->GetGrammeme(), {}};
		for (const CSurfaceSlotInstance* const slot : form->GetSurfaceSlots()) {
			if (isForFunctionWord(*slot))
				found.FunctionWords.push_back(slot->GetRequiredClass());
		}
		if (found.FunctionWords.empty())
			grammemesWithoutWords.Add(found.Grammeme);
		else
			forms.push_back(std::move(found));
	}
	// Done after the loop, because the form without function words may come after the others. If a
	// grammeme has one form with such a word and one without, neither is kept.
	std::erase_if(forms, [&](const auto& form) { return grammemesWithoutWords.Contains(form.Grammeme); });
	// Brings forms of one grammeme together within the level and keeps their order.
	std::ranges::stable_sort(forms, {}, &CFunctionWordForms::CForm::Grammeme);
	return forms;
}

CFunctionWordForms::CFunctionWordForms(const CSemanticDictionary& dictionary)
{
	for (const CSyntParadigm* const paradigm : dictionary.SyntParadigms()) {
		// A paradigm without such forms still gets an empty entry, since GetFormsOf takes the
		// paradigm's number as the position.
		CForms& forms = formsByParadigm.emplace_back();
		for (const CSyntParadigmLevel* const level : paradigm->GetUniversalLevels())
			std::ranges::move(findFormsOfLevel(*level), std::back_inserter(forms));
	}
}

const CFunctionWordForms::CForms& CFunctionWordForms::GetFormsOf(const CSyntParadigm& paradigm) const
{
	return formsByParadigm[paradigm.GetNumber()];
}
