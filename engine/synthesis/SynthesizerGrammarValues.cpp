// Which grammar values a model can have with the words that spell it.

#include "synthesis/Synthesizer.h"

#include "dictionary/words/Lexeme.h"
#include "modules/letters/Letters.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/words/LexemeParadigms.h"

namespace {

// Whether all that counts is written with a small letter, or all with a capital.
struct CInitials {
	// Both flags set, or neither, means there is no verdict: Apply then leaves the category as it
	// was. Lexemes with "a" and "B" set both.
	bool HasSmall = false;
	bool HasCapital = false;

	void Add(bool isCapital) { (isCapital ? HasCapital : HasSmall) = true; }
	// The default of such a category says "small".
	void Apply(CGrammarValueSet& value, TGrammarCategory CMainHeader::*category) const
	{
		const TGrammeme small = CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), category);
		if (HasSmall && !HasCapital)
			value.SelectGrammeme(small);
		else if (HasCapital && !HasSmall)
			value.ExcludeGrammeme(small);
	}
};

CInitials getInitials(std::span<const CLexeme* const> lexemes)
{
	CInitials initials;
	for (const CLexeme* const lexeme : lexemes) {
		// A special lexeme or one with an empty lemma has no say, and neither has a first
		// character without case; front() is reached only when the lemma has a character.
		const Unicode::TSymbolCase ofFirst = lexeme->IsSpecial() || lexeme->GetLemma().empty()
		                                         ? Unicode::SC_None
		                                         : Unicode::GetSymbolCase(lexeme->GetLemma().front());
		if (ofFirst != Unicode::SC_None)
			initials.Add(ofFirst != Unicode::SC_Lower);
	}
	return initials;
}

} // namespace

bool CSynthesizer::CalculateModelGrammarValue(const CSynthesisModel& model, CGrammarValueSet& value,
                                              TRareForms rareForms, TForms forms, bool* isPrimaryFound) const
{
	// The caller's value is narrowed in place from here on, also when the result turns out to be
	// false, so it can be relied on only after true.
	value.Intersect(model.GrammarValue);
	if (isPrimaryFound != nullptr)
		*isPrimaryFound = true;
	// What is or may be a proform isn't tied to the spelling of its lexemes, so the model's own
	// value is all there is to apply.
	if (model.IsProform() || model.CanBeProform)
		return true;
	CArray<const CLexeme*> lexemes;
	model.GetAllowedLexemes(lexemes);
	const CInitials ofLexemes = getInitials(lexemes);
	ofLexemes.Apply(value, &CMainHeader::ClassCapitalizationCategory);
	// One lexeme without inflection is enough to give up looking at forms; the capitals of the
	// lemmas then decide for the word forms too. An empty list passes this test, finds no forms
	// below and ends in false.
	if (!std::ranges::all_of(lexemes, &CLexeme::IsFlective)) {
		ofLexemes.Apply(value, &CMainHeader::CapitalizationCategory);
		return true;
	}

	constexpr CGrammarCategoryKinds morphological = {TGrammarCategoryKind::Morphological};
	const Morphology::CGrammarValue wanted = convertor.ConvertToMorphology(value);
	// Flags that put a form in the second row. With Usual a rare form counts as primary; with
	// Secondary it yields to the others.
	std::uint32_t secondaryFlags = Morphology::VF_Secondary;
	if (rareForms == TRareForms::Secondary)
		secondaryFlags |= Morphology::VF_Rare;
	CInitials ofForms;
	CGrammarValueSet primary, secondary;
	CArray<Morphology::CParadigmPtr> paradigms;
	CArray<Morphology::CWordAnalysisPtr> formsOfWord;
	for (const CLexeme* const lexeme : lexemes) {
		GetLexemeParadigms(*lexeme, convertor, paradigms);
		for (const Morphology::CParadigmPtr& paradigm : paradigms) {
			paradigm->GetForms(wanted, formsOfWord);
			for (const Morphology::CWordAnalysisPtr& form : formsOfWord) {
				if (form->IsVariantCompositePartOnly(0))
					continue;
				// The other way round a category that the model lacks would refuse every form.
				CGrammarValueSet ofForm = value;
				if (!ofForm.IntersectCategoriesOfKinds(
						morphological, convertor.ConvertMorphologyValue(form->GetVariantGrammarValue(0))))
					continue;
				// Capitals are gathered from primary and secondary forms alike, even if only the
				// primary ones go into the result.
				ofForms.Add((form->GetFlags() & Morphology::VF_Capitalized) != 0);
				((form->GetFlags() & secondaryFlags) != 0 ? secondary : primary).Unite(ofForm);
			}
		}
	}
	if (isPrimaryFound != nullptr)
		*isPrimaryFound = !primary.IsNull();
	// With primary and secondary forms at hand, PrimaryIfAny takes the first alone and All takes
	// both. With secondary forms only, both settings give those.
	const CGrammarValueSet possible =
		forms == TForms::PrimaryIfAny && !primary.IsNull() ? primary : CGrammarValueSet::Union(primary, secondary);
	if (possible.IsNull())
		return false;
	value.IntersectCategoriesOfKinds(morphological, possible);
	ofForms.Apply(value, &CMainHeader::CapitalizationCategory);
	return true;
}

std::unique_ptr<CSynthesisModel> CSynthesizer::CloneModelWithGrammarValue(const CSynthesisModel& model) const
{
	auto clone = std::make_unique<CSynthesisModel>(model);
	if (model.CanBeProform) {
		Verify(model.PronounClass == nullptr, "a pronoun can't be left without a word");
		// From here the clone has to be spelled by lexemes, so they are filtered by its value, and
		// the value is then applied. An emergency model whose filter fails gets its full value and
		// lexemes back.
		clone->CanBeProform = false;
		clone->IsApplied = false;
		if (!clone->FilterLexemesByGrammarValue()) {
			if (!model.IsEmergency)
				return nullptr;
			clone->GrammarValue = model.GrammarValue;
			clone->Lexemes = model.Lexemes;
		}
		// The call stands first so that an emergency model has its value applied too; only the
		// failure is overlooked.
		if (!clone->ApplyGrammarValue() && !model.IsEmergency)
			return nullptr;
	}
	if (clone->IsProform())
		return clone;
	// Unlike the steps above, this one refuses an emergency model as well when no form fits.
	CGrammarValueSet value = clone->GrammarValue;
	if (!CalculateModelGrammarValue(*clone, value, TRareForms::Usual, TForms::All) ||
	    !clone->RestrictGrammarValue(value))
		return nullptr;
	return clone;
}
