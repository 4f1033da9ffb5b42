// Words of the source text that the target dictionary has no word for.

#include "synthesis/words/WordFormSynthesizer.h"

#include "context/EngineContext.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "dictionary/words/ConversionRule.h"
#include "dictionary/words/Lexeme.h"
#include "lexical/models/LexicalModel.h"
#include "modules/letters/Letters.h"
#include "modules/transliteration/Transliterator.h"
#include "modules/unknown_words/LexicalTranslationDictionary.h"
#include "semantics/structure/Constituent.h"

using namespace Morphology;

bool HasForeignLetter(std::u16string_view text, std::uint16_t language)
{
	const CUnicodeSet& alphabet = Languages::GetAlphabet(language);
	return std::ranges::any_of(text, [&](char16_t character) {
		return !alphabet.Contains(character) && Unicode::GetLetters().Contains(character);
	});
}

// ==== Numbers, dates and the like, which every language writes in its own way

bool CWordFormSynthesizer::ConvertSourceWord(CTargetWord& word) const
{
	const CConstituentTextInfo& info = *word.Constituent->TextInfo;
	const CLexeme* const sourceLexeme = word.Constituent->SourceLexeme;
	if (sourceLexeme == nullptr || info.UseMorphology || info.UseTranslationsDictionary ||
	    HasForeignLetter(info.Word.SegmentText, dictionary.GetLanguage()))
		return false;
	const auto& sourceRules = CSemanticDictionary::Of(sourceLexeme).FindConversionRules(sourceLexeme->GetNumber());
	const auto& targetRules = dictionary.FindConversionRules(word.Lexeme->GetNumber());
	if (sourceRules.IsEmpty() || targetRules.IsEmpty())
		return false;

	CUnicodeString text = Unicode::ExpandTypographicLigatures(info.Word.SegmentText);
	CArray<CTextSpan> parts;
	const auto ofSource =
		std::ranges::find_if(sourceRules, [&](const CConversionRule* rule) { return rule->Match(text, parts); });
	if (ofSource == sourceRules.end())
		return false;
	text = Unicode::NormalizeToLanguage(text, dictionary.GetLanguage());
	for (const CConversionRule* const rule : targetRules) {
		if (rule->IsCompatibleWith(**ofSource) && (*ofSource)->Match(text, parts)) {
			word.Text = rule->Build(text, parts);
			word.ShouldCopySourceText = false;
			return true;
		}
	}
	return false;
}

// ==== Words

void CWordFormSynthesizer::TranslateUnknownWord(CTargetWord& word, const CGrammarValueSet& value) const
{
	const CConstituentTextInfo& info = *word.Constituent->TextInfo;
	const CParadigms* const ready = LemmaVariants == nullptr ? nullptr : LemmaVariants->Find(word.Constituent);
	if (ready != nullptr && ChooseWordForm(*ready, value, word.CaseType, word.Text)) {
		word.ShouldCopySourceText = false;
		return;
	}
	const CUnicodeString& lemma = info.Word.MorphoLemma;
	if (!lemma.empty() && lemma != word.Text) {
		word.Text = lemma;
		word.ShouldCopySourceText = false;
	}
	if (!info.Transliterate)
		return;
	CUnicodeString rendered;
	if (info.UseMorphology && !lemma.empty()) {
		CUnicodeString inTarget = info.UseTranslationsDictionary ? translateLemma(lemma) : CUnicodeString();
		if (inTarget.empty() && !Transliterate(word.Text, inTarget))
			inTarget = word.Text;
		rendered = InflectUnknownWord(inTarget, value, word.CaseType);
	}
	if (rendered.empty())
		Transliterate(word.Text, rendered);
	if (!rendered.empty() && rendered != word.Text) {
		word.Text = rendered;
		word.ShouldCopySourceText = false;
	}
}

CUnicodeString CWordFormSynthesizer::translateLemma(const CUnicodeString& lemma) const
{
	if (!isTransliterationEnabled)
		return {};
	const auto words = GetCurrentEngineContext().GetTranslationDictionary(sourceLanguage, dictionary.GetLanguage());
	if (words == nullptr)
		return {};
	if (const CUnicodeString found = words->Translate(lemma); !found.empty())
		return found;
	CUnicodeString lower = lemma;
	Unicode::MakeLower(lower, sourceLanguage, Unicode::SP_Inner);
	return words->Translate(lower);
}

bool CWordFormSynthesizer::Transliterate(const CUnicodeString& text, CUnicodeString& result) const
{
	const CUnicodeSet& alphabet = Languages::GetAlphabet(dictionary.GetLanguage());
	if (!isTransliterationEnabled || std::ranges::all_of(text, [&](char16_t c) { return alphabet.Contains(c); }))
		return false;
	const auto transliterator = GetCurrentEngineContext().GetTransliterator(sourceLanguage, dictionary.GetLanguage());
	if (transliterator == nullptr)
		return false;
	result = transliterator->Transliterate(text);
	return true;
}

// ==== Inflection by the ending

namespace {

// Ways to inflect a word, by how well their lemma agrees with its text: exactly, or but for the capitals.
class CLemmaMatches {
public:
	explicit CLemmaMatches(std::uint16_t language) : language(language) {}

	void Add(const CParadigmPtr& paradigm, std::u16string_view lemma, std::u16string_view text)
	{
		if (paradigm->GetLemma() == text)
			exact.push_back(paradigm);
		else if (Unicode::AreCaseInsensitiveEqual(lemma, text, language, Unicode::SP_Inner))
			near.push_back(paradigm);
	}
	const CArray<CParadigmPtr>& Best() const { return exact.empty() ? near : exact; }

private:
	const std::uint16_t language;
	CArray<CParadigmPtr> exact;
	CArray<CParadigmPtr> near;
};

} // namespace

CUnicodeString CWordFormSynthesizer::InflectUnknownWord(const CUnicodeString& text, const CGrammarValueSet& value,
                                                        TCaseType caseType) const
{
	const SembraEngine::CWordCaseTypes types = CalculateCapitalizationTypes(text);
	TCaseType own = WCT_Native;
	while (own < WCT_Lower && !types.IsEmpty() && !types.Contains(own))
		own = static_cast<TCaseType>(own + 1);
	const TCaseType wanted = std::max(own, caseType);
	const std::uint16_t language = dictionary.GetLanguage();

	CForms analyses;
	morphology.AnalyseWord(text, AF_ExactSpelling | AF_OptionalAccents, analyses);
	CLemmaMatches known(language);
	const CUnicodeString plainText = Unicode::DropOptionalAccents(text, language);
	for (const CWordAnalysisPtr& analysis : analyses) {
		const CParadigmPtr paradigm = analysis->GetParadigm();
		if (paradigm != nullptr && CheckFormGrammarValues(value, paradigm->GetLexicalGrammarValue()))
			known.Add(paradigm, Unicode::DropOptionalAccents(paradigm->GetLemma(), language), plainText);
	}
	CParadigms paradigms = known.Best();
	if (paradigms.empty()) {
		CParadigms guessed;
		morphology.PredictParadigms(text, AF_Predicted | AF_NoCompounds | AF_ExactSpelling, guessed);
		CLemmaMatches matches(language);
		for (const CParadigmPtr& paradigm : guessed) {
			if (CheckFormGrammarValues(value, paradigm->GetLexicalGrammarValue()))
				matches.Add(paradigm, paradigm->GetLemma(), text);
		}
		paradigms = matches.Best();
	}
	CUnicodeString form;
	if (!ChooseWordForm(paradigms, value, wanted, form))
		return {};
	// Capitals inside of the word stay as far as its stem goes.
	std::u16string spelling(form);
	for (std::size_t i = 0; i < std::min(spelling.size(), text.size()); ++i) {
		if (ToLowerCase(spelling[i]) != ToLowerCase(text[i]))
			break;
		spelling[i] = text[i];
	}
	return CUnicodeString(spelling);
}
