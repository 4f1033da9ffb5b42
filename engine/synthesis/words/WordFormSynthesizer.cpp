/*
 * Turns the lexemes and grammar of target words into text. SynthesizeWordText goes through the
 * candidate lexemes of a word, and GenerateWordForms writes each one: first the text it has
 * without morphology, then the forms that fit the grammar, then the closest form if none does, and
 * finally the parts joined to it. IsEmergency links these steps, because it marks a makeshift text
 * and makes the next candidate worth trying. Words are best finished from the last to the first,
 * as the choice of a lexeme may depend on the word behind it. Capitals are applied to the text
 * separately.
 */
#include "synthesis/words/WordFormSynthesizer.h"

#include "context/EngineContext.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/NextWordRule.h"
#include "modules/letters/Letters.h"
#include "synthesis/SourceText.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/words/LexemeParadigms.h"
#include "synthesis/words/WordForms.h"

using namespace Morphology;

// A source language of 0 means that it is unknown and rules transliteration out before the option
// is even read.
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
	// Such a word keeps the text it has.
	if (word.Constituent == nullptr)
		return;
	// The parts, and the parts of parts, simply take the best lexeme of their nodes; only the word
	// as a whole goes through the candidates. The lambda gets itself as an argument in order to
	// recurse.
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
	// Stops at the first lexeme that gives a proper text. If all of them end in an emergency, the
	// word keeps the lexeme and text of the last one.
	for (const CLexeme* const lexeme : candidates) {
		word.Lexeme = lexeme;
		GenerateWordForms(word, hasParts ? TRole::InCompound : TRole::Whole);
		if (!word.IsEmergency)
			return;
	}
}

// The allowed lexemes in the order in which they are to be tried.
CArray<const CLexeme*> CWordFormSynthesizer::getCandidates(const CTargetWord& word, const CTargetWord* next) const
{
	CArray<const CLexeme*> candidates;
	word.Constituent->Model->GetAllowedLexemes(candidates);
	if (candidates.size() < 2)
		return candidates;
	// The source's own lexeme moves to the front and the others keep their order: a, b, c with c
	// from the source becomes c, a, b.
	const auto ofSource = std::ranges::find(candidates, word.Constituent->SourceLexeme);
	if (ofSource != candidates.end())
		std::rotate(candidates.begin(), ofSource, ofSource + 1);
	if (next == nullptr)
		return candidates;
	// The rule reads the lexeme, text and grammar of the next word, so that word must have been
	// synthesized before this one.
	const auto standsBeforeNext = [&](const CLexeme* lexeme) {
		const CNextWordRule* const rule = dictionary.FindNextWordRule(lexeme->GetNumber());
		return rule != nullptr && rule->Matches(*next->Lexeme, next->Text, next->GrammarValueSet);
	};
	const auto wanted = std::ranges::find_if(candidates, standsBeforeNext);
	// A lexeme whose rule matches becomes the only candidate, so there is no other to fall back on
	// if its form fails.
	return wanted == candidates.end() ? candidates : CArray<const CLexeme*>{*wanted};
}

// The way out for a word without any allowed lexeme. It is an emergency even if a source text is
// found; without text info its text is left as it was.
void CWordFormSynthesizer::copySourceText(CTargetWord& word) const
{
	word.IsEmergency = true;
	if (const CConstituentTextInfo* const info = word.Constituent->TextInfo.Get()) {
		word.Text = GetSourceText(*info);
		word.ShouldCopySourceText = !word.Text.empty() && info->Word.Text != word.Text;
	}
}

// ==== Its form

bool CWordFormSynthesizer::SettleForm(CConstituent& node) const
{
	// Narrows the grammar of a node to that of the first form which would be written for it. True
	// only if the grammar has changed; otherwise the node is left as it was.
	const CGrammarValue given = convertor.ConvertToMorphology(node.GrammarValue);
	const auto isOpen = [&given](int category) { return given.MayStayEmpty(category); };
	// If no category may stay empty, there is nothing to settle.
	if (std::ranges::none_of(std::views::iota(0, given.GetCategoryCount()), isOpen))
		return false;
	// A scratch word takes the text and flags that generating the forms produces. No next word is
	// given, so the rules about neighbours play no part.
	CTargetWord word;
	word.Constituent = &node;
	const CArray<const CLexeme*> candidates = getCandidates(word, nullptr);
	if (candidates.empty() || !candidates.front()->IsFlective())
		return false;
	word.Lexeme = candidates.front();
	const CForms forms = GenerateWordForms(word, TRole::Whole);
	CGrammarValueSet settled = node.GrammarValue;
	// Only morphological categories are taken over from the form. A form that contradicts the
	// node, or adds nothing to it, settles nothing.
	if (forms.empty() ||
	    !settled.IntersectCategoriesOfKinds(
			{TGrammarCategoryKind::Morphological},
			convertor.ConvertMorphologyValue(forms.front()->GetVariantGrammarValue(0))) ||
	    settled == node.GrammarValue)
		return false;
	node.GrammarValue = std::move(settled);
	return true;
}

// Returns the forms that fit, which may be none although the word has got a text. Clears
// IsEmergency first, so that a failed candidate does not spoil the next one.
auto CWordFormSynthesizer::GenerateWordForms(CTargetWord& word, TRole role) const -> CForms
{
	word.IsEmergency = word.Lexeme == nullptr;
	if (word.IsEmergency)
		return {};
	// Works on a copy, because the defaults chosen for this lexeme must not reach the node, where
	// another candidate would find them.
	CGrammarValueSet value = word.Constituent->GrammarValue;
	if (const CSyntParadigm* const paradigm = word.Constituent->Model->SyntParadigm)
		paradigm->SelectGrammemesWithDefaults(word.Lexeme->GetClassifyingGrammemes(), value);
	const CGrammarValue wanted = convertor.ConvertToMorphology(value);
	setTextOfLexeme(word, wanted, role);
	CForms forms = findForms(word, wanted, role);
	// Having no forms is normal for words that do not inflect, and special lexemes already have
	// their text. For other words a form has to be forced.
	if (forms.empty() && word.Lexeme->IsFlective() && !word.Lexeme->IsSpecial())
		forceForm(word, wanted);
	joinParts(word, forms);
	word.GrammarValueSet = std::move(value);
	return forms;
}

// Writes the closest form, or the lemma if no form has anything in common with the wanted grammar.
// Both count as an emergency, so another candidate may still do better.
void CWordFormSynthesizer::forceForm(CTargetWord& word, const CGrammarValue& wanted) const
{
	CParadigms paradigms;
	GetLexemeParadigms(*word.Lexeme, convertor, paradigms);
	const CWordAnalysisPtr closest = FindClosestForm(paradigms, wanted);
	word.Text = closest != nullptr ? closest->GetText(word.CaseType) : CUnicodeString(word.Lexeme->GetLemma());
	word.IsEmergency = true;
}

// What a word is without morphology.
void CWordFormSynthesizer::setTextOfLexeme(CTargetWord& word, const CGrammarValue& wanted, TRole role) const
{
	const CLexeme& lexeme = *word.Lexeme;
	// Special lexemes stand for words of the source and take their text from there. Without a
	// source they have nothing to write.
	if (lexeme.IsSpecial()) {
		const CConstituentTextInfo* const info = word.Constituent->TextInfo.Get();
		if (!word.HasSource() || info == nullptr) {
			word.IsEmergency = true;
			return;
		}
		word.Text = GetSourceText(*info);
		word.ShouldCopySourceText = role == TRole::Whole && info->Word.Text == word.Text;
		// Conversion rules come first; a text they cannot handle is treated as an unknown word.
		// The capital is dropped last, when the text is settled.
		if (!ConvertSourceWord(word)) {
			TranslateUnknownWord(word, wanted);
			dropCapitalOfSentence(word);
		}
		return;
	}
	// The text comes later, from the forms or from forceForm.
	if (lexeme.IsFlective())
		return;
	word.Text = lexeme.GetLemma();
	if (!lexeme.IsWaitingForMorphology())
		return;
	word.ShouldCopySourceText = false;
	// A paradigm prepared for this node goes before one found through the lemma.
	if (chooseReadyForm(word, wanted))
		return;
	if (CUnicodeString form = InflectUnknownWord(word.Text, wanted, word.CaseType); !form.empty())
		word.Text = std::move(form);
	else
		word.IsEmergency = true; // it keeps its lemma
}

auto CWordFormSynthesizer::findForms(const CTargetWord& word, const CGrammarValue& wanted, TRole role) const -> CForms
{
	CForms forms;
	// Numbers are analysed from the text just written, so setTextOfLexeme must have run. Of the
	// analyses, those that disagree with the wanted grammar are removed.
	if (word.Lexeme->HasLemma(u"#Number") || word.Lexeme->HasLemma(u"#RomanNumber")) {
		morphology.AnalyseWord(word.Text, AF_ExactSpelling | AF_CompoundParts, forms);
		std::erase_if(forms,
		              [&](const CWordAnalysisPtr& form) { return !form->GetVariantGrammarValue(0).Agrees(wanted); });
		return forms;
	}
	if (!word.Lexeme->IsFlective())
		return forms;
	CParadigms paradigms;
	GetLexemeParadigms(*word.Lexeme, convertor, paradigms);
	CForms ofParadigm;
	for (const CParadigmPtr& paradigm : paradigms) {
		paradigm->GetForms(wanted, ofParadigm);
		forms.insert(forms.end(), ofParadigm.begin(), ofParadigm.end());
	}
	// A word with parts may use forms that occur only in compounds, and rare ones, so the filters
	// below are skipped.
	if (role == TRole::InCompound)
		return forms;
	// Rare forms only where there are no others.
	std::erase_if(forms, [](const CWordAnalysisPtr& form) { return form->IsVariantCompositePartOnly(0); });
	const auto isRare = [](const CWordAnalysisPtr& form) {
		return (form->GetFlags() & (VF_Rare | VF_VariantStem)) != 0;
	};
	// If one of three forms is rare, the other two remain; if all three are, they all stay, so
	// this step never empties the list.
	if (!std::ranges::all_of(forms, isRare))
		std::erase_if(forms, isRare);
	return forms;
}

// LemmaVariants is optional. The text changes only if a form is found.
bool CWordFormSynthesizer::chooseReadyForm(CTargetWord& word, const CGrammarValue& wanted) const
{
	const CParadigms* const ready = LemmaVariants == nullptr ? nullptr : LemmaVariants->Find(word.Constituent);
	return ready != nullptr && ChooseWordForm(*ready, wanted, word.CaseType, word.Text);
}

// Takes the first form that is not secondary, even from a later paradigm, and the first secondary
// one only if there is no other. Forms that occur only in compounds are skipped. On false the text
// is untouched.
bool ChooseWordForm(std::span<const CParadigmPtr> paradigms, const CGrammarValue& wanted, TWordCaseType caseType,
                    CUnicodeString& text)
{
	CWordAnalysisPtr secondary;
	CArray<CWordAnalysisPtr> forms;
	for (const CParadigmPtr& paradigm : paradigms) {
		paradigm->GetForms(wanted, forms);
		for (const CWordAnalysisPtr& form : forms) {
			if (form->IsVariantCompositePartOnly(0))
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

// The form that shares the most values with the wanted grammar, or null if none shares even one.
CWordAnalysisPtr FindClosestForm(std::span<const CParadigmPtr> paradigms, const CGrammarValue& wanted)
{
	// Clears everything but category 0, the part of speech, so that forms of another case or
	// number get through the filter and can be compared.
	CGrammarValue partOfSpeech = wanted;
	for (int category = 1; category < wanted.GetCategoryCount(); ++category)
		partOfSpeech.ClearCategory(category);
	CWordAnalysisPtr closest;
	int mostInCommon = 0;
	CArray<CWordAnalysisPtr> forms;
	for (const CParadigmPtr& paradigm : paradigms) {
		paradigm->GetForms(partOfSpeech, forms);
		for (const CWordAnalysisPtr& form : forms) {
			int inCommon = 0;
			for (int category = 0; category < wanted.GetCategoryCount(); ++category) {
				const int value = wanted.GetValue(category);
				// Categories that the wanted grammar leaves open, with the value 0, do not count.
				inCommon += value != 0 && form->GetVariantGrammarValue(0).HasValue({category, value});
			}
			// The first of equal forms wins: with 2, 3 and 3 values in common it is the second
			// one.
			if (inCommon > mostInCommon && !form->IsVariantCompositePartOnly(0)) {
				mostInCommon = inCommon;
				closest = form;
			}
		}
	}
	return closest;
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
			// Parts that disagree with the word about full capitals leave just the first letter a
			// capital: an upper-case word with a lower-case part is written as WCT_Proper. Nested
			// parts have been weighed in the same way by the recursion.
			if (ofPart == WCT_Proper || (ofPart == WCT_Upper) != (word.CaseType == WCT_Upper))
				return WCT_Proper;
		}
	}
	return word.CaseType == WCT_Upper ? WCT_Upper : WCT_Lower;
}

void CWordFormSynthesizer::ApplyCapitalization(CTargetWord& word) const
{
	// Text copied from the source or kept from a template has its capitals already. The test for
	// an empty text also protects the access to the first letter below.
	if (word.ShouldCopySourceText || word.SaveTemplateCase || word.Text.empty())
		return;
	const std::uint16_t language = dictionary.GetLanguage();
	const TWordCaseType type = GetEffectiveCapitalization(word);
	// Means that the text stays as it is; its capitals are not removed.
	if (type == WCT_Lower)
		return;
	std::u16string text(word.Text);
	text.front() = Unicode::ConvertToUpperCase(text.front(), language, Unicode::SP_First);
	if (type == WCT_Upper) {
		for (std::size_t i = 1; i < text.size(); ++i) {
			// The position is passed along with each letter: in a word of four letters they are
			// first, inner, inner and last. A single letter is handled above as the first one.
			const auto position = i + 1 == text.size() ? Unicode::SP_Last : Unicode::SP_Inner;
			text[i] = Unicode::ConvertToUpperCase(text[i], language, position);
		}
	}
	word.Text = CUnicodeString(text);
}
