// Words of the source text that the target dictionary has no word for.

#include "synthesis/words/WordFormSynthesizer.h"

#include "context/EngineContext.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "dictionary/words/ConversionRule.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "lexical/models/LexicalModel.h"
#include "modules/letters/Letters.h"
#include "modules/transliteration/Transliterator.h"
#include "modules/unknown_words/LexicalTranslationDictionary.h"
#include "semantics/structure/Constituent.h"
#include "synthesis/models/ForeignLetters.h"
#include "synthesis/words/WordForms.h"

using namespace Morphology;

// ==== Numbers, dates and the like, which every language writes in its own way

bool CWordFormSynthesizer::ConvertSourceWord(CTargetWord& word) const
{
	// Takes the source text apart by a rule of the source lexeme and puts it together by a
	// compatible rule of the target lexeme. The word is changed only on success, so the caller can
	// go on with other means after false.
	const CConstituentTextInfo& info = *word.Constituent->TextInfo;
	const CLexeme* const sourceLexeme = word.Constituent->SourceLexeme;
	if (sourceLexeme == nullptr || info.UseMorphology ||
	    HasForeignLetter(info.Word.SegmentText, dictionary.GetLanguage()))
		return false;
	const auto& sourceRules = CSemanticDictionary::Of(sourceLexeme).FindConversionRules(sourceLexeme->GetNumber());
	const auto& targetRules = dictionary.FindConversionRules(word.Lexeme->GetNumber());
	if (sourceRules.IsEmpty() || targetRules.IsEmpty())
		return false;

	// Ligatures are expanded before matching, so that the rules meet plain letters.
	CUnicodeString text = Unicode::ExpandTypographicLigatures(info.Word.SegmentText);
	CArray<CTextSpan> parts;
	const auto ofSource =
		std::ranges::find_if(sourceRules, [&](const CConversionRule* rule) { return rule->Match(text, parts); });
	if (ofSource == sourceRules.end())
		return false;
	// The first compatible rule wins, so the order of the target's rules matters.
	const auto ofTarget = std::ranges::find_if(
		targetRules, [&](const CConversionRule* rule) { return rule->IsCompatibleWith(**ofSource); });
	// Normalizing may change the text that the parts were found in. The source rule is therefore
	// matched once more, and Build gets parts that belong to the text it reads. If the rule no
	// longer matches, the conversion is given up.
	text = Unicode::NormalizeToLanguage(text, dictionary.GetLanguage());
	if (ofTarget == targetRules.end() || !(*ofSource)->Match(text, parts))
		return false;
	word.Text = (*ofTarget)->Build(text, parts);
	word.ShouldCopySourceText = false;
	return true;
}

// ==== Words

void CWordFormSynthesizer::TranslateUnknownWord(CTargetWord& word, const CGrammarValue& wanted) const
{
	// On entry word.Text is the source text. It is replaced by the first means that works: a ready
	// form, then an inflected translation or transliteration of the lemma, then a plain
	// transliteration. Whatever replaces it also clears ShouldCopySourceText.
	const CConstituentTextInfo& info = *word.Constituent->TextInfo;
	if (chooseReadyForm(word, wanted)) {
		word.ShouldCopySourceText = false;
		return;
	}
	const CUnicodeString& lemma = info.Word.MorphoLemma;
	// Happens before the test of Transliterate, so a word that is not to be transliterated still
	// gets its lemma.
	if (!lemma.empty() && lemma != word.Text) {
		word.Text = lemma;
		word.ShouldCopySourceText = false;
	}
	if (!info.Transliterate)
		return;
	CUnicodeString rendered;
	if (info.UseMorphology && !lemma.empty()) {
		// The dictionary goes before transliteration. If neither yields anything, the text itself
		// is inflected as it stands.
		CUnicodeString inTarget = info.UseTranslationsDictionary ? translateLemma(lemma) : CUnicodeString();
		if (inTarget.empty() && !Transliterate(word.Text, inTarget))
			inTarget = word.Text;
		rendered = InflectUnknownWord(inTarget, wanted, word.CaseType);
	}
	// Reached without morphology or lemma, or when no form was found. If Transliterate refuses,
	// the result stays empty and the text set above is kept.
	if (rendered.empty())
		Transliterate(word.Text, rendered);
	if (!rendered.empty() && rendered != word.Text) {
		word.Text = rendered;
		word.ShouldCopySourceText = false;
	}
}

// Whether a sentence begins with the word, be it one in brackets or quotation marks.
static bool beginsSentence(const CConstituent& word)
{
	const auto isSentence = [](const CConstituent* node) {
		return node->TextInfo && node->TextInfo->BracketCapitalization == SembraEngine::TC_FirstCap;
	};
	// Climbs until the parent is a node with TC_FirstCap, or to the root if there is none. The top
	// is then the branch of that sentence which holds the word.
	const CConstituent* top = &word;
	while (top->Parent != nullptr && !isSentence(top->Parent))
		top = top->Parent;
	// A node that begins exactly where the word does is no obstacle. For a word at 10, neighbours
	// at 10 and 14 are fine, while one at 4 means that the sentence began earlier. Nodes without
	// text info are ignored.
	const auto beginsEarlier = [&word](const CConstituent& node) {
		return node.TextInfo && node.TextInfo->RangeBegin < word.TextInfo->Word.Begin;
	};
	return !beginsEarlier(*top) &&
	       (top->Parent == nullptr || std::ranges::none_of(top->Parent->Children, [&](const CConstituentChild& entry) {
				return beginsEarlier(*entry.Child);
			}));
}

// «Глорп спит» becomes "the glorp sleeps": the first word of a sentence has a capital, though it may be no name.
void CWordFormSynthesizer::dropCapitalOfSentence(CTargetWord& word) const
{
	// The lexeme must be the one for unknown words, and WCT_Proper the sole case type of the
	// source word. If the source has other case types as well or instead, the capital stays.
	const CConstituentTextInfo& info = *word.Constituent->TextInfo;
	if (!word.Lexeme->HasLemma(LexicalClassUnknownWord) || info.CaseTypes != CWordCaseTypes{WCT_Proper} ||
	    !beginsSentence(*word.Constituent))
		return;
	word.MakeFirstLetterSmall(dictionary.GetLanguage());
	word.ShouldCopySourceText = false;
}

// Looks the lemma up as it is written first, so that an entry with capitals takes precedence, and
// then in small letters: "Глорп", then "глорп". Switching off transliteration switches this off
// too. Empty if nothing is found.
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

// False leaves the result untouched, which both calls in TranslateUnknownWord rely on. That is the
// answer for an empty text and for one already in the target's alphabet, as well as when
// transliteration is off or there is no transliterator.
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

// The word's lemma as it is written; or else but for its capitals and, if they may be left out, its accents.
static void keepParadigmsOfLemma(CArray<CParadigmPtr>& paradigms, const CUnicodeString& text, std::uint16_t language)
{
	// An exact lemma drives out the looser ones: for the text "Rose" the lemma "Rose" removes
	// "rose". If "rose" is the only one there, it stays.
	const auto isExact = [&](const CParadigmPtr& paradigm) { return paradigm->GetLemma() == text; };
	if (std::ranges::any_of(paradigms, isExact)) {
		std::erase_if(paradigms, std::not_fn(isExact));
		return;
	}
	const CUnicodeString plainText = Unicode::DropOptionalAccents(text, language);
	std::erase_if(paradigms, [&](const CParadigmPtr& paradigm) {
		return !Unicode::AreCaseInsensitiveEqual(Unicode::DropOptionalAccents(paradigm->GetLemma(), language),
		                                         plainText, language, Unicode::SP_Inner);
	});
}

// Tries the paradigms that the morphology knows for the text, then predicted ones. Empty if
// neither gives a form; what to write instead is up to the caller.
CUnicodeString CWordFormSynthesizer::InflectUnknownWord(const CUnicodeString& text, const CGrammarValue& wanted,
                                                        TCaseType caseType) const
{
	const SembraEngine::CWordCaseTypes types = CalculateCapitalizationTypes(text);
	// Takes the first case type, counting up from WCT_Native, that the text has. It stays
	// WCT_Native if the text has none, and the search ends at WCT_Lower at the latest.
	TCaseType own = WCT_Native;
	while (own < WCT_Lower && !types.IsEmpty() && !types.Contains(own))
		own = static_cast<TCaseType>(own + 1);

	// No ending tells that a word is a name: the closest form will do.
	CUnicodeString form;
	// Removes the paradigms of other lemmas from the list it is given. A form with exactly the
	// wanted grammar is preferred to the closest one.
	const auto findForm = [&](CParadigms& paradigms) {
		keepParadigmsOfLemma(paradigms, text, dictionary.GetLanguage());
		// The greater of the two case types in the order of their enumeration is used, here and
		// for the closest form.
		if (ChooseWordForm(paradigms, wanted, std::max(own, caseType), form))
			return true;
		const CWordAnalysisPtr closest = FindClosestForm(paradigms, wanted);
		if (closest != nullptr)
			form = closest->GetText(std::max(own, caseType));
		return closest != nullptr;
	};
	CForms analyses;
	morphology.AnalyseWord(text, AF_ExactSpelling | AF_OptionalAccents, analyses);
	CParadigms paradigms;
	for (const CWordAnalysisPtr& analysis : analyses) {
		if (CParadigmPtr paradigm = analysis->GetParadigm())
			paradigms.push_back(std::move(paradigm));
	}
	// Prediction is the second choice, for texts whose known paradigms gave no form.
	if (!findForm(paradigms)) {
		morphology.PredictParadigms(text, AF_Predicted | AF_NoCompounds | AF_ExactSpelling, paradigms);
		if (!findForm(paradigms))
			return {};
	}
	// Capitals inside of the word stay as far as its stem goes.
	std::u16string spelling(form);
	// Within the common beginning the letters of the text win, whatever case the form was asked
	// for. The text "deGlorp" with the form "deglorps" gives "deGlorps": seven letters are
	// restored and the ending is left alone. The first different letter ends it, since behind it
	// the positions no longer correspond.
	for (std::size_t i = 0; i < std::min(spelling.size(), text.size()); ++i) {
		if (ToLowerCase(spelling[i]) != ToLowerCase(text[i]))
			break;
		spelling[i] = text[i];
	}
	return CUnicodeString(spelling);
}
