#include "synthesis/words/WordFormSynthesizer.h"

#include "context/EngineContext.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/NextWordRule.h"
#include "modules/letters/Letters.h"
#include "semantics/structure/Constituent.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/words/LexemeParadigms.h"
#include "synthesis/words/WordForms.h"

using namespace Morphology;

CWordFormSynthesizer::CWordFormSynthesizer(const CGrammarValueConvertor& convertor, std::uint16_t sourceLanguage)
	: convertor(convertor),
	  dictionary(*convertor.GetDictionary()),
	  morphology(convertor.GetMorphology()),
	  sourceLanguage(sourceLanguage),
	  isTransliterationEnabled(sourceLanguage != 0 && GetCurrentEngineContext().Options.GetNumber(
														  u"Synthesis", u"EnableTransliteration", true))
{
}

// ==== The lexeme

void CWordFormSynthesizer::SynthesizeWordText(CTargetWord& word, const CTargetWord* next) const
{
	if (word.Constituent == nullptr)
		return;
	const auto chooseLexemes = [](const auto& self, CTargetWord& whole) -> void {
		for (const auto* const parts : {&whole.LeftCompositeParts, &whole.RightCompositeParts}) {
			for (const std::unique_ptr<CTargetWord>& part : *parts) {
				part->Lexeme = part->Constituent->GetBestLexeme();
				self(self, *part);
			}
		}
	};
	chooseLexemes(chooseLexemes, word);
	const CArray<const CLexeme*> candidates = getCandidates(word, next);
	if (candidates.empty()) {
		copySourceText(word);
		return;
	}
	const bool hasParts = !word.LeftCompositeParts.empty() || !word.RightCompositeParts.empty();
	for (const CLexeme* const lexeme : candidates) {
		word.Lexeme = lexeme;
		GenerateWordForms(word, hasParts ? TRole::InCompound : TRole::Whole);
		if (!word.IsEmergency)
			return;
	}
}

CArray<const CLexeme*> CWordFormSynthesizer::getCandidates(const CTargetWord& word, const CTargetWord* next) const
{
	CArray<const CLexeme*> candidates;
	word.Constituent->Model->GetAllowedLexemes(candidates);
	if (candidates.size() < 2)
		return candidates;
	const auto ofSource = std::ranges::find(candidates, word.Constituent->SourceLexeme);
	if (ofSource != candidates.end())
		std::rotate(candidates.begin(), ofSource, ofSource + 1);
	if (next == nullptr)
		return candidates;
	const auto standsBeforeNext = [&](const CLexeme* lexeme) {
		const CNextWordRule* const rule = dictionary.FindNextWordRule(lexeme->GetNumber());
		return rule != nullptr && rule->Matches(*next->Lexeme, next->Text, next->GrammarValueSet);
	};
	const auto wanted = std::ranges::find_if(candidates, standsBeforeNext);
	return wanted == candidates.end() ? candidates : CArray<const CLexeme*>{*wanted};
}

void CWordFormSynthesizer::copySourceText(CTargetWord& word) const
{
	word.IsEmergency = true;
	if (const CConstituentTextInfo* const info = word.Constituent->TextInfo.Get()) {
		word.Text = info->Word.SegmentText;
		word.ShouldCopySourceText = !word.Text.empty() && info->Word.Text != info->Word.SegmentText;
	}
}

// ==== Its form

auto CWordFormSynthesizer::GenerateWordForms(CTargetWord& word, TRole role) const -> CForms
{
	word.IsEmergency = false;
	if (word.Constituent == nullptr)
		return {};
	if (word.Lexeme == nullptr) {
		word.IsEmergency = true;
		return {};
	}
	CGrammarValueSet value = word.Constituent->GrammarValue;
	if (word.Constituent->Model->SyntParadigm != nullptr)
		word.Constituent->Model->SyntParadigm->SelectGrammemesWithDefaults(word.Lexeme->GetClassifyingGrammemes(),
		                                                                   value);
	setTextOfLexeme(word, value, role);
	CForms forms = findForms(word, value, role);
	if (forms.empty() && word.Lexeme->IsFlective() && !word.Lexeme->IsSpecial()) {
		word.Text = word.Lexeme->GetLemma();
		word.IsEmergency = true;
	}
	std::ranges::stable_sort(forms, IsBetterWordForm);
	joinParts(word, forms);
	word.GrammarValueSet = std::move(value);
	return forms;
}

// What a word is without morphology.
void CWordFormSynthesizer::setTextOfLexeme(CTargetWord& word, const CGrammarValueSet& value, TRole role) const
{
	const CLexeme& lexeme = *word.Lexeme;
	if (lexeme.IsSpecial()) {
		const CConstituentTextInfo* const info = word.Constituent->TextInfo.Get();
		if (!word.HasSource() || info == nullptr) {
			word.IsEmergency = true;
			return;
		}
		word.Text = info->Word.SegmentText;
		word.ShouldCopySourceText = role == TRole::Whole && info->Word.Text == info->Word.SegmentText;
		if (!ConvertSourceWord(word))
			TranslateUnknownWord(word, value);
		return;
	}
	if (lexeme.IsFlective())
		return;
	word.Text = lexeme.GetLemma();
	if (!lexeme.IsWaitingForMorphology())
		return;
	word.ShouldCopySourceText = false;
	const CParadigms* const ready = LemmaVariants == nullptr ? nullptr : LemmaVariants->Find(word.Constituent);
	if (ready == nullptr || !ChooseWordForm(*ready, value, word.CaseType, word.Text))
		word.Text = InflectUnknownWord(CUnicodeString(lexeme.GetLemma()), value, word.CaseType);
}

auto CWordFormSynthesizer::findForms(const CTargetWord& word, const CGrammarValueSet& value, TRole role) const -> CForms
{
	CForms forms;
	const auto isUnfit = [&](const CWordAnalysisPtr& form) {
		return !CheckFormGrammarValues(value, form->GetVariantGrammarValue(0));
	};
	if (word.Lexeme->HasLemma(u"#Number") || word.Lexeme->HasLemma(u"#RomanNumber")) {
		morphology.AnalyseWord(word.Text, AF_ExactSpelling | AF_CompoundParts, forms);
		std::erase_if(forms, isUnfit);
		return forms;
	}
	if (!word.Lexeme->IsFlective())
		return forms;
	CParadigms paradigms;
	GetLexemeParadigms(*word.Lexeme, convertor, paradigms);
	CForms ofParadigm;
	for (const CParadigmPtr& paradigm : paradigms) {
		paradigm->GetForms(convertor.ConvertToMorphology(value), ofParadigm);
		std::erase_if(ofParadigm, isUnfit);
		forms.insert(forms.end(), ofParadigm.begin(), ofParadigm.end());
	}
	// Rare forms only where there are no others; a part of a compound may have any.
	const auto isRare = [](const CWordAnalysisPtr& form) {
		return (form->GetFlags() & (VF_Rare | VF_VariantStem)) != 0;
	};
	if (role == TRole::Whole && !std::ranges::all_of(forms, isRare))
		std::erase_if(forms, isRare);
	return forms;
}

bool CWordFormSynthesizer::CheckFormGrammarValues(const CGrammarValueSet& value, const CGrammarValue& form) const
{
	return form.Agrees(convertor.ConvertToMorphology(value));
}

bool CWordFormSynthesizer::ChooseWordForm(const CParadigms& paradigms, const CGrammarValueSet& value,
                                          TCaseType caseType, CUnicodeString& text) const
{
	const CGrammarValue wanted = convertor.ConvertToMorphology(value);
	CWordAnalysisPtr secondary;
	CForms forms;
	for (const CParadigmPtr& paradigm : paradigms) {
		paradigm->GetForms(wanted, forms);
		for (const CWordAnalysisPtr& form : forms) {
			if (!form->GetVariantGrammarValue(0).Agrees(wanted))
				continue;
			if ((form->GetFlags() & VF_Secondary) == 0) {
				text = form->GetText(caseType);
				return true;
			}
			if (secondary == nullptr)
				secondary = form;
		}
	}
	if (secondary != nullptr)
		text = secondary->GetText(caseType);
	return secondary != nullptr;
}

// ==== Capitals

static TWordCaseType GetEffectiveCapitalization(const CTargetWord& word)
{
	const auto isProper = [](TWordCaseType type) {
		return type == WCT_Proper || type == WCT_ProperAndOccasionalProper;
	};
	if (isProper(word.CaseType))
		return WCT_Proper;
	for (const auto* const parts : {&word.LeftCompositeParts, &word.RightCompositeParts}) {
		for (const std::unique_ptr<CTargetWord>& part : *parts) {
			const TWordCaseType ofPart = GetEffectiveCapitalization(*part);
			if (ofPart == WCT_Proper || (ofPart == WCT_Upper) != (word.CaseType == WCT_Upper))
				return WCT_Proper;
		}
	}
	return word.CaseType == WCT_Upper ? WCT_Upper : WCT_Lower;
}

void CWordFormSynthesizer::ApplyCapitalization(CTargetWord& word) const
{
	if (word.ShouldCopySourceText || word.SaveTemplateCase || word.Text.empty())
		return;
	const std::uint16_t language = dictionary.GetLanguage();
	const TWordCaseType type = GetEffectiveCapitalization(word);
	if (type == WCT_Lower)
		return;
	std::u16string text(word.Text);
	text.front() = Unicode::ConvertToUpperCase(text.front(), language, Unicode::SP_First);
	if (type == WCT_Upper) {
		for (std::size_t i = 1; i < text.size(); ++i) {
			const auto position = i + 1 == text.size() ? Unicode::SP_Last : Unicode::SP_Inner;
			text[i] = Unicode::ConvertToUpperCase(text[i], language, position);
		}
	}
	word.Text = CUnicodeString(text);
}
