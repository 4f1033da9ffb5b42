/*
 * Works out what else a word of the translation could have been and puts the results in its
 * TranslationVariants. The word's place in the source text leads to its record in the sentence
 * statistics, which lists the classes weighed there. The classes that were not chosen are rendered
 * by a target lexeme in a form close to the word's own grammar, wrapped in the parts written
 * together with it, and dropped if the text is already known. The word's own text joins the list
 * last but at the front, so until then it has to be compared separately.
 */
#include "synthesis/words/TranslationVariantsFinder.h"

#include "context/AnalysisStatistics.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "modules/letters/Letters.h"
#include "modules/transliteration/Transliterator.h"
#include "semantics/structure/Constituent.h"
#include "semantics/structure/NamedProperties.h"
#include "synthesis/hypotheses/ClassChoiceEvaluator.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/words/LexemeParadigms.h"

using namespace Morphology;

// A node without a class passes the first test. Substitution is recorded in two places, a flag and
// a named property, and either one rules the node out.
static bool isWordOfSource(const CConstituent& node)
{
	return !(node.Class != nullptr && node.Class->IsGrammatical()) && !node.IsSubstitutedConstituent &&
	       std::ranges::none_of(node.NamedProperties, [](std::u16string_view property) {
			   return property == SubstitutedByRuleOrCollocationProperty;
		   });
}

// With the parts that are written together with the word, as they are or as the source has them.
enum class TPartTexts { Own, OfSource };
// Goes one level deep: parts that a part has itself are not visited.
static CUnicodeString WrapWithCompositeParts(CUnicodeString text, const CTargetWord& word, TPartTexts texts)
{
	const auto textOf = [texts](const CTargetWord& part) -> const CUnicodeString& {
		// A part without a source, or without text info, gives its own text even where that of the
		// source is asked for.
		const bool hasSource = part.HasSource() && part.Constituent != nullptr && part.Constituent->TextInfo;
		return texts == TPartTexts::OfSource && hasSource ? part.Constituent->TextInfo->Word.Text : part.Text;
	};
	// Each part goes in front of what is there already. With the text "c" and the left parts "b",
	// "a" the steps are "bc" and "abc", so reversing the list would scramble the word.
	for (const std::unique_ptr<CTargetWord>& part : word.LeftCompositeParts) // the nearest first
		text = textOf(*part) + text;
	for (const std::unique_ptr<CTargetWord>& part : word.RightCompositeParts)
		text += textOf(*part);
	return text;
}

void CTranslationVariantsFinder::FindVariants(CTargetWord& word, const CSentenceAnalysisStatistics& sentence) const
{
	if (word.Constituent == nullptr || !isWordOfSource(*word.Constituent))
		return;
	// Both ends of the span must agree. Records without an initial variant are passed over, which
	// is why InitialVariant can serve as an index below.
	const auto record = std::ranges::find_if(sentence.Words, [&](const std::unique_ptr<CWordInStatistics>& known) {
		return known->InitialVariant != CWordInStatistics::None && known->Begin == word.SourceBeginTextPos &&
		       known->End == word.SourceEndTextPos;
	});
	// Stays null without a record. The word's own text is still offered then, with an empty class
	// name and the id -1.
	const CSemanticClass* chosen = nullptr;
	if (record != sentence.Words.end()) {
		// A second pass may have taken what the page as a whole wanted.
		const CWordInStatistics& known = **record;
		// The final variant counts only if the node was really built from its class; otherwise the
		// initial one is taken as chosen, and the final one ends up among the others.
		const bool isFinal =
			known.IsChanged() && known.Variants[known.FinalVariant].Key.Class == word.Constituent->SourceClass;
		const int choice = isFinal ? known.FinalVariant : known.InitialVariant;
		chosen = known.Variants[choice].Key.Class;
		CArray<const CSemanticClass*> others;
		for (int i = 0; i < std::ssize(known.Variants); ++i) {
			if (i != choice)
				others.push_back(known.Variants[i].Key.Class);
		}
		if (!others.empty())
			FindVariantsForClasses(word, others);
	}
	if (word.HasSource())
		describeSource(word);
	// Inserted after the others have been found, at the front, to keep the promise that the word's
	// own text comes first.
	word.TranslationVariants.insert(word.TranslationVariants.begin(), makeVariant(word.Text, chosen));
}

// Needs a constituent, which FindVariants has checked. The transliteration gets the parts as the
// translation has them, the source text gets them as the source has them.
void CTranslationVariantsFinder::describeSource(CTargetWord& word) const
{
	const CUnicodeString text =
		word.Constituent->TextInfo ? word.Constituent->TextInfo->Word.SegmentText : CUnicodeString();
	// One character outside the target's alphabet is enough. A text that the target can already
	// write gets no transliteration.
	if (!text.empty() && transliterator &&
	    !Languages::GetAlphabet(static_cast<std::uint16_t>(convertor.GetLanguage())).ContainsAll(text))
		word.Transliteration = WrapWithCompositeParts(transliterator->Transliterate(text), word, TPartTexts::Own);
	word.SourceText = WrapWithCompositeParts(text, word, TPartTexts::OfSource);
}

// --- Other meanings

void CTranslationVariantsFinder::FindVariantsForClasses(CTargetWord& word,
                                                        std::span<const CSemanticClass* const> classes) const
{
	const CConstituent& node = *word.Constituent;
	// The part of speech comes from the grammar the word was written with, the case from its node.
	// Without a part of speech there is nothing to filter forms by, so no other meanings are
	// offered.
	const int partOfSpeech = convertor.GetSingleMorphologyValue(word.GrammarValueSet, 0);
	const int grammaticalCase = convertor.GetSingleMorphologyValue(node.GrammarValue, 1);
	if (partOfSpeech <= 0)
		return;
	// A negative result for the case is passed on as 0.
	const std::optional<CGrammarValue> formFilter =
		convertor.GetMorphology().CreateFormFilter(partOfSpeech, std::max(grammaticalCase, 0));
	if (!formFilter)
		return;

	const CSemanticDictionary& dictionary = *convertor.GetDictionary();
	// Only two categories are taken over from the word. The rest start from the defaults, so a
	// lexeme with other grammar can still be chosen.
	CGrammarValueSet value = CGrammarValueSet::CreateUniversal(dictionary, CGrammarValueSet::TValues::Defaults);
	value.CopyCategory(dictionary.Header().PartOfSpeechCategory, word.GrammarValueSet);
	value.CopyCategory(dictionary.Header().SecondNGramCategory, word.GrammarValueSet);
	// The slot that the node fills in its parent narrows the value further, so that the other
	// lexeme fits the same place.
	if (const CSurfaceSlotInstance* const slot = node.GetSurfaceSlotRefInParent())
		CGrammarValueExpression::Filter(slot->GetSlot().GetFillerExpression(), value);
	for (const CSemanticClass* const meaning : classes)
		FindVariantForClass(*meaning, *formFilter, value, word);
}

// Compares letter by letter, so texts of different length are never the same. "Bank" and "bank"
// are.
static bool isSameTextInAnyCase(std::u16string_view one, std::u16string_view other)
{
	return std::ranges::equal(one, other, {}, ToLowerCase, ToLowerCase);
}

void CTranslationVariantsFinder::FindVariantForClass(const CSemanticClass& meaning, const CGrammarValue& formFilter,
                                                     const CGrammarValueSet& value, CTargetWord& word) const
{
	const CSemanticClass* targetClass = nullptr;
	const CLexeme* const lexeme = ChooseTargetClassAndLexeme(meaning, *word.Constituent->Model->SyntParadigm, value,
	                                                         *convertor.GetDictionary(), targetClass);
	// A meaning without an ordinary lexeme in the target is left out silently.
	if (lexeme == nullptr || lexeme->IsSpecial())
		return;
	CUnicodeString text(lexeme->GetLemma());
	// Words that do not inflect are offered by their lemma. An inflecting one must have a form
	// that passes the filter, or the meaning is dropped.
	if (lexeme->IsFlective()) {
		const CWordAnalysisPtr form = findBestForm(*lexeme, formFilter, word.GrammarValueSet);
		if (!form)
			return;
		text = form->GetText(word.CaseType);
	}
	// The parts are those of the present translation; only the word between them differs. They
	// must be added before the comparison, because word.Text and the known variants contain them
	// too.
	text = WrapWithCompositeParts(std::move(text), word, TPartTexts::Own);
	const auto isKnown = [&](const CTargetWord::CVariant& known) { return isSameTextInAnyCase(known.Text, text); };
	if (!isSameTextInAnyCase(word.Text, text) && std::ranges::none_of(word.TranslationVariants, isKnown))
		word.TranslationVariants.push_back(makeVariant(std::move(text), &meaning));
}

namespace {

// How close a form comes to the grammar of a word: the larger the better.
struct CFormScore {
	int MatchedCategories = 0;
	// An index into the categories of the word, or their number if nothing failed to match. A
	// later first mismatch is better.
	int FirstUnmatchedCategory;
	bool IsUsual;

	// Compares the fields in the order of their declaration, so reordering them changes which form
	// wins. {3, 2, false} beats {2, 5, true}, because the number of matches comes first.
	auto operator<=>(const CFormScore&) const = default;
};

// The grammar of a word, as forms are compared with it.
class CWantedForm {
public:
	CWantedForm(const CGrammarValueSet& value, const CGrammarValueConvertor& convertor)
		: value(convertor.ConvertToMorphology(value))
	{
		// In this body "value" is the parameter with the dictionary's grammar, not the converted
		// member. The order of its table becomes the order of importance in
		// FirstUnmatchedCategory.
		const CGrammarCategoryTable& table = value.GetCategoryTable();
		for (const TGrammarCategory category : table.GetCategories())
			categories.push_back(findMorphologyCategory(CGrammarCategory::Get(&table, category), convertor));
	}

	// With three categories of which the first matches, the second is unknown to the morphology
	// and the third differs, the score has one match and 2 as its first mismatch.
	CFormScore ScoreWordForm(const IWordAnalysis& form) const
	{
		const CGrammarValue& ofForm = form.GetVariantGrammarValue(0);
		CFormScore score = {.FirstUnmatchedCategory = static_cast<int>(categories.size()),
		                    .IsUsual = (form.GetFlags() & VF_Secondary) == 0};
		for (int i = 0; i < std::ssize(categories); ++i) {
			// Counts neither for nor against the form.
			if (categories[i] == NoCategory)
				continue;
			const int found = ofForm.GetValue(categories[i]);
			// A category that the form has with the value 0 agrees with everything; one that it
			// lacks is a mismatch.
			if (ofForm.HasCategory(categories[i]) && (found == 0 || value.HasValue({categories[i], found})))
				++score.MatchedCategories;
			else
				score.FirstUnmatchedCategory = std::min(score.FirstUnmatchedCategory, i);
		}
		return score;
	}

private:
	static constexpr int NoCategory = -1;

	const CGrammarValue value;
	CArray<int> categories; // of the morphology, for each one of the word

	// Some values are known to the dictionary alone.
	static int findMorphologyCategory(const CGrammarCategory& category, const CGrammarValueConvertor& convertor)
	{
		// The first grammeme with a position decides for the whole category.
		for (int i = 0; i < category.GetGrammemeCount(); ++i) {
			if (const auto position = convertor.GetMorphologyPosition(category.GetFirstGrammeme() + i))
				return position->Category;
		}
		return NoCategory;
	}
};

} // namespace

// Null if no paradigm has a form that passes the filter.
CWordAnalysisPtr CTranslationVariantsFinder::findBestForm(const CLexeme& lexeme, const CGrammarValue& formFilter,
                                                          const CGrammarValueSet& wanted) const
{
	CArray<CParadigmPtr> paradigms;
	GetLexemeParadigms(lexeme, convertor, paradigms);
	const CWantedForm wantedForm(wanted, convertor);
	CWordAnalysisPtr best;
	std::optional<CFormScore> bestScore;
	CArray<CWordAnalysisPtr> forms;
	for (const CParadigmPtr& paradigm : paradigms) {
		paradigm->GetForms(formFilter, forms);
		for (const CWordAnalysisPtr& form : forms) {
			const CFormScore score = wantedForm.ScoreWordForm(*form);
			// Strictly better, so among equal forms the first one found stays.
			if (!bestScore || score > *bestScore) {
				best = form;
				bestScore = score;
			}
		}
	}
	return best;
}

// --- What a user sees

// That of the nearest class with a name.
static CUnicodeString GetClassDisplayName(const CSemanticClass* meaning, const CSemanticDictionary& dictionary)
{
	// A null class skips the loop and gives an empty name, as does a line of ancestors without
	// names.
	for (; meaning != nullptr; meaning = meaning->GetParent()) {
		const CObjectDebugInfo* const info =
			FindNumberedObjectDebugInfo(dictionary, TDictionaryObjectType::SemanticClass, meaning->GetNumber());
		if (info != nullptr && !info->Name().empty())
			return CUnicodeString(info->Name());
	}
	return {};
}

// The name may be borrowed from an ancestor, but the id is that of the class itself.
CTargetWord::CVariant CTranslationVariantsFinder::makeVariant(CUnicodeString text, const CSemanticClass* meaning) const
{
	return {.Text = std::move(text),
	        .SourceClassName = GetClassDisplayName(meaning, sourceDictionary),
	        .SourceClassTarvikId = meaning != nullptr ? sourceDictionary.GetClassTarvikId(meaning->GetNumber()) : -1};
}
