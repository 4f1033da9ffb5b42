/*
 * Fills the public segments of a graph with plain numbers, flags and strings, taken from a segment
 * of the analysis or from a record of an old archive. Each InitFromLexicalSegment runs that of its
 * base class before it copies its own data, because later steps ask for flags which the base sets;
 * each CopyFrom takes its own data and leaves the rest, and the answer, to the base. Names of
 * dictionary objects go through exportId, so within one graph all follow the same numbering. Lists
 * are mostly appended to and not cleared, so a segment is meant to be filled once.
 */
#include "lexical/graph/LexicalSegmentImpl.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/words/Lexeme.h"
#include "lexical/graph/LexicalStructure.h"

#include <cmath>

using enum SembraEngine::TLexicalWordType;

// What the graph calls an object of the dictionary, given its number.
template <class TNumber, class TDictionary>
static std::int32_t exportId(const CLexicalGLDBuildParams& params, TNumber number,
                             std::int32_t (TDictionary::*getTarvikId)(TNumber) const)
{
	// Stands ahead of the choice below, so it also holds when UseDictionaryIds is set and the
	// number would be returned without a look at the dictionary.
	Verify(params.Dictionary != nullptr, "objects of a dictionary without a dictionary");
	return params.UseDictionaryIds ? number : (params.Dictionary->*getTarvikId)(number);
}

// --- All segments

std::uint32_t CBasicLexicalSegmentImpl::flagsOf(const CLexicalSegment& segment, const CLexicalGLDBuildParams& params)
{
	using enum TLexicalSegmentKind;
	// Blanks and phrases are not core and so get neither F_Special nor F_WithDictionary.
	// Punctuators are named in the table by their kind, so they get F_WithDictionary whether or
	// not that kind counts as a separator.
	const bool isCore = !segment.IsSeparator() && !segment.IsOverlay();
	// One row for each bit, with the condition that sets it. A rare word of a dictionary kind, in
	// a graph with a dictionary and with no other mark, gets 0x4 and 0x200, together 0x204.
	const std::pair<TFlags, bool> values[] = {
		{F_Special, isCore && !DictionaryWordSegmentKinds.Contains(segment.Kind)},
		{F_SureGrammatical, segment.IsSureGrammatical},
		{F_WithDictionary, params.Dictionary != nullptr && (isCore || segment.Kind == Punctuator)},
		{F_LeftCompositePart, segment.LeftCompositePart},
		{F_RightCompositePart, segment.RightCompositePart},
		{F_MainSentence, segment.IsMainSentence},
		{F_SpelledIncorrectly, segment.IsSpelledIncorrectly},
		{F_CompositeFallback, segment.IsCompositeFallback},
		{F_WaitingForMorphology, segment.IsWaitingForMorphology},
		{F_RareForm, segment.IsRare},
		{F_CompositePartOnly, segment.IsCompositePartOnly},
		{F_CompositePartChecked, segment.IsCompositePartChecked},
		{F_Pseudolemmatized, segment.IsPseudolemmatized},
		{F_Emergency, segment.Kind == Emergency},
	};
	std::uint32_t flags = 0;
	for (const auto& [flag, isSet] : values) {
		if (isSet)
			flags |= flag;
	}
	return flags;
}

void CBasicLexicalSegmentImpl::InitFromLexicalSegment(const CLexicalSegment& segment,
                                                      const CLexicalGLDBuildParams& params)
{
	// The positions are set first, since the comparison below reads the document between them.
	begin = segment.Begin;
	end = segment.End;
	if (segment.Text != params.Structure.GetText(begin, end))
		text.append_range(segment.Text);
	// Derived classes ask IsSpecial and IsWithDictionary right after this method, so the flags
	// have to be complete here.
	flags = flagsOf(segment, params);
	caseTypes = segment.CaseTypes;
	classifyingCaseTypes = segment.ClassifyingCaseTypes;
}

bool CBasicLexicalSegmentImpl::CopyFrom(const COldLayoutSegmentRecord& record)
{
	begin = record.Begin;
	end = record.End;
	// Taken as the record has it, without a comparison with the document. The case types keep
	// their initial values, as the record has none.
	text.append_range(record.Text);
	flags = record.Flags;
	return true;
}

void CBasicLexicalSegmentImpl::MovePositions(int delta)
{
	begin += delta;
	end += delta;
}

// The defaulted comparisons of the derived classes start with this one for their base part, so
// type, range and flags count for them too. Texts are compared as they are stored.
bool CBasicLexicalSegmentImpl::operator==(const CBasicLexicalSegmentImpl& other) const
{
	return type == other.type && begin == other.begin && end == other.end && text == other.text &&
	       flags == other.flags && caseTypes == other.caseTypes && classifyingCaseTypes == other.classifyingCaseTypes;
}

// --- Punctuators

void CPunctuatorLexicalSegmentImpl::InitFromLexicalSegment(const CLexicalSegment& segment,
                                                           const CLexicalGLDBuildParams& params)
{
	// This class has no place for a spelling cost or for qualities of grammar values, so a segment
	// that has them would lose them here.
	Verify(GetType() == LWT_Punctuator && segment.GrammarValueNGrammQualities.empty() &&
	           segment.SpellingCorrectionCost == CQuality(),
	       "this is no punctuator");
	CBasicLexicalSegmentImpl::InitFromLexicalSegment(segment, params);
	// Each round takes the lowest bit that is set and then clears it. For 20, binary 10100, the
	// numbers are 2 and then 4, and the reserved size is 2. Without bits the loop does not run,
	// and then no dictionary is needed.
	punctuators.reserve(std::popcount(segment.Punctuators));
	for (std::uint32_t rest = segment.Punctuators; rest != 0; rest &= rest - 1)
		punctuators.push_back(exportId(params, std::countr_zero(rest), &CSemanticDictionary::GetPunctuatorTarvikId));
	nGrammQuality = segment.NGrammQuality.Units();
}

bool CPunctuatorLexicalSegmentImpl::CopyFrom(const COldLayoutSegmentRecord& record)
{
	// In a record of this type Ids are punctuators, not lexemes. The n-gram quality stays 0, as
	// the record has none.
	punctuators = record.Ids;
	return CBasicLexicalSegmentImpl::CopyFrom(record);
}

// --- Phrases

void CBracketedConstructionsLexicalSegmentImpl::InitFromLexicalSegment(const CLexicalSegment& segment,
                                                                       const CLexicalGLDBuildParams& params)
{
	// Lexemes and phrases are named by the dictionary, so this class is of no use to a graph
	// without one.
	Verify(GetType() == LWT_BracketedOrUnknown && params.Dictionary != nullptr, "this is no phrase of a dictionary");
	CBasicLexicalSegmentImpl::InitFromLexicalSegment(segment, params);
	internalBegin = segment.InternalBegin;
	internalEnd = segment.InternalEnd;
	spellingCorrectionCost = segment.SpellingCorrectionCost.Units();
	// Only the identifier is given, so the quality of each lexeme stays at its initial 0.
	for (const CLexeme* const lexeme : segment.Lexemes)
		lexemes.push_back({exportId(params, lexeme->GetNumber(), &CSemanticDictionary::GetLexemeTarvikId)});
	for (const CBracketedConstruction* const construction : segment.BracketedConstructions)
		bracketedConstructions.push_back(
			exportId(params, GetObjectNumber(construction), &CSemanticDictionary::GetBracketedConstructionTarvikId));
	capitalizations = segment.BracketedConstructionsCapitalization;
}

bool CBracketedConstructionsLexicalSegmentImpl::CopyFrom(const COldLayoutSegmentRecord& record)
{
	// The record knows a single range, so the internal one is made equal to it.
	internalBegin = record.Begin;
	internalEnd = record.End;
	return CBasicLexicalSegmentImpl::CopyFrom(record);
}

void CBracketedConstructionsLexicalSegmentImpl::MovePositions(int delta)
{
	CBasicLexicalSegmentImpl::MovePositions(delta);
	// The internal range has to move by the same distance, or it would no longer match the outer
	// one.
	internalBegin += delta;
	internalEnd += delta;
}

// --- Words

namespace {

// The parts of speech that a word may be, each once.
struct CPartsOfSpeech {
	// Belongs to the part of speech found first; -1 when there is none.
	std::int32_t First = -1; // identifier
	// Views that own no characters; the caller joins them into a string of its own before it
	// returns.
	CArray<std::u16string_view> Names;
};

// Goes through the lexemes in their order and skips those without a part of speech. Lexemes that
// are noun, verb and noun give two names, and First is the noun.
CPartsOfSpeech collectDictionaryPartsOfSpeech(const CLexicalSegment& segment, const CLexicalGLDBuildParams& params)
{
	CPartsOfSpeech result;
	CShortArray<TGrammeme, 16> found;
	for (const CLexeme* const lexeme : segment.Lexemes) {
		const TGrammeme partOfSpeech = lexeme->GetPartOfSpeech();
		if (partOfSpeech != UndefinedGrammeme && AddOnce(found, partOfSpeech))
			result.Names.push_back(params.Dictionary->Grammemes()[partOfSpeech]->GetName());
	}
	// Only the first one found needs an identifier; the others are known by name alone.
	if (!found.empty())
		result.First = exportId(params, found[0], &CSemanticDictionary::GetGrammemeTarvikId);
	return result;
}

// Does the same for a graph without a dictionary. Category 0 is read as the part of speech, and
// value 0 in it as not set: values 3, 0, 3 and 5 leave 3 and 5, and First is the code of value 3.
CPartsOfSpeech collectMorphologyPartsOfSpeech(const CLexicalSegment& segment, const Morphology::ILanguage& language)
{
	constexpr int partOfSpeech = 0;
	CPartsOfSpeech result;
	CShortArray<int, 16> found;
	for (const Morphology::CGrammarValue& grammarValue : segment.MorphologyGrammarValues) {
		const int value = grammarValue.GetValue(partOfSpeech);
		if (value != 0 && AddOnce(found, value))
			result.Names.push_back(language.GetValueNames(partOfSpeech)[value]);
	}
	if (!found.empty())
		result.First = language.GetValueCode({partOfSpeech, found[0]});
	return result;
}

} // namespace

void CBasicWordSegmentImpl::InitFromLexicalSegment(const CLexicalSegment& segment, const CLexicalGLDBuildParams& params)
{
	// A capitalization needs a place to be kept, and among the word classes only
	// CSemanticLexicalSegmentImpl has one; that class in turn demands a dictionary.
	Verify(segment.BracketedConstructionsCapitalization.IsEmpty() ||
	           (GetType() == LWT_Unknown && params.Dictionary != nullptr),
	       "only unknown words may be like phrases");
	CBasicLexicalSegmentImpl::InitFromLexicalSegment(segment, params);
	// IsSpecial reads the flags that the call above has set. Kinds outside
	// DictionaryWordSegmentKinds keep the lemma of the morphology, the others get that of the
	// dictionary.
	morphoLemma = IsSpecial() ? segment.MorphoLemma : segment.Lemma;
	spellingCorrectionCost = segment.SpellingCorrectionCost.Units();

	CPartsOfSpeech partsOfSpeech;
	// The dictionary goes before the language when both are there. With neither, the identifier
	// stays -1 and the tag empty.
	if (params.Dictionary != nullptr)
		partsOfSpeech = collectDictionaryPartsOfSpeech(segment, params);
	else if (params.MorphologyLanguage != nullptr)
		partsOfSpeech = collectMorphologyPartsOfSpeech(segment, *params.MorphologyLanguage);
	partOfSpeech = partsOfSpeech.First;
	// Makes the tag independent of the order of the lexemes. The identifier was taken before, so
	// for a verb followed by a noun it is the verb's, while the tag begins with the noun.
	std::ranges::sort(partsOfSpeech.Names);
	for (const std::u16string_view name : partsOfSpeech.Names) {
		if (!partOfSpeechTag.empty())
			partOfSpeechTag += u", ";
		partOfSpeechTag += name;
	}
}

bool CBasicWordSegmentImpl::CopyFrom(const COldLayoutSegmentRecord& record)
{
	// The record has neither a tag nor a spelling cost, so these stay empty and 0.
	morphoLemma = record.Lemma;
	partOfSpeech = record.PartOfSpeech;
	return CBasicLexicalSegmentImpl::CopyFrom(record);
}

// --- Words with grammar values

void CMorphologicalSegmentImpl::InitFromLexicalSegment(const CLexicalSegment& segment,
                                                       const CLexicalGLDBuildParams& params)
{
	CBasicWordSegmentImpl::InitFromLexicalSegment(segment, params);
	// Without the export GetGrammarValueCount answers 0, but the part of speech is already there.
	if (!params.ExportGrammemes)
		return;
	if (params.Dictionary != nullptr)
		addDictionaryGrammarValues(segment, params);
	else if (params.MorphologyLanguage != nullptr)
		addMorphologyGrammarValues(segment, *params.MorphologyLanguage);
}

// A category in which any value will do is left out.
void CMorphologicalSegmentImpl::addDictionaryGrammarValues(const CLexicalSegment& segment,
                                                           const CLexicalGLDBuildParams& params)
{
	for (const CGrammarValueSet& set : segment.GrammarValueSets) {
		// Comes before the test for null, so a null set still gets an entry, with no grammemes.
		// The numbers of grammar values thus stay those of the sets, which the lemma indices rely
		// on.
		beginGrammarValue();
		if (set.IsNull())
			continue;
		for (const TGrammarCategory category : set.GetCategoryTable().GetCategories()) {
			if (set.IsCategoryFull(category))
				continue;
			for (TGrammeme grammeme = set.GetFirstGrammemeInCategory(category); grammeme != UndefinedGrammeme;
			     grammeme = set.GetNextGrammemeInCategory(grammeme))
				grammemes.push_back(exportId(params, grammeme, &CSemanticDictionary::GetGrammemeTarvikId));
		}
	}
}

// Value 0 means that a category is not set, and it is left out. Values 2, 0 and 1 in categories 0,
// 1 and 2 give the codes of value 2 in category 0 and of value 1 in category 2.
void CMorphologicalSegmentImpl::addMorphologyGrammarValues(const CLexicalSegment& segment,
                                                           const Morphology::ILanguage& language)
{
	for (const Morphology::CGrammarValue& grammarValue : segment.MorphologyGrammarValues) {
		beginGrammarValue();
		for (int category = 0; category < grammarValue.GetCategoryCount(); ++category) {
			if (const int value = grammarValue.GetValue(category); value != 0)
				grammemes.push_back(language.GetValueCode({category, value}));
		}
	}
}

// A grammar value ends where the next begins, the last one at the end of all grammemes. With
// starts 0, 3, 3 and five grammemes, value 0 has the first three, value 1 none and value 2 the
// last two. The span points into the segment and lasts no longer than its list.
std::span<const std::int32_t> CMorphologicalSegmentImpl::GetGrammarValues(int index) const
{
	const std::int32_t begin = at(CNumbers(grammarValueStarts), index);
	const std::size_t next = index + 1;
	const std::size_t end = next < grammarValueStarts.size() ? grammarValueStarts[next] : grammemes.size();
	return CNumbers(grammemes).subspan(begin, end - begin);
}

// --- Words of a dictionary

void CSemanticLexicalSegmentImpl::InitFromLexicalSegment(const CLexicalSegment& segment,
                                                         const CLexicalGLDBuildParams& params)
{
	CMorphologicalSegmentImpl::InitFromLexicalSegment(segment, params);
	Verify(IsWithDictionary(), "this is no word of a dictionary");
	// The loop over the lexemes reads the qualities by the same index, so both lists must be of
	// one length.
	Verify(segment.Lexemes.size() == segment.LexemeQualities.size(), "a word that has not been evaluated");

	contextProperNameQuality = segment.ContextProperNameQuality.Units();
	nGrammQuality = segment.NGrammQuality.Units();
	// The bit sets refer to grammar values, and those are exported under the same condition.
	if (params.ExportGrammemes) {
		for (const auto& [sets, quality] : segment.GrammarValueNGrammQualities)
			grammarValueNGrammQualities.push_back({sets, quality.Units()});
	}
	for (std::size_t i = 0; i < segment.Lexemes.size(); ++i) {
		lexemes.push_back({exportId(params, segment.Lexemes[i]->GetNumber(), &CSemanticDictionary::GetLexemeTarvikId),
		                   segment.LexemeQualities[i].Units()});
	}
	for (const auto& [lexicalClass, quality] : segment.LexicalClasses) {
		lexicalClasses.push_back(
			{exportId(params, GetObjectNumber(lexicalClass), &CSemanticDictionary::GetClassTarvikId), quality.Units()});
	}
	// The indices are places in the list of lemmas, so both are taken over unchanged and in the
	// same order.
	morphologyLemmas = segment.MorphologyLemmas;
	morphoLemmaIndices = segment.MorphoLemmaIndices;
	capitalizations = segment.BracketedConstructionsCapitalization;
}

std::int32_t ProbabilityToQuality(double probability)
{
	constexpr CQuality lowest(-2048); // also for what is no probability at all
	const double bitsOfQualityUnit = 15;
	// Zero, negative numbers and NaN all fail the comparison, so the logarithm never sees them. A
	// probability of 1 gives 0, and 0.125 gives -3 / 15, which is -0.2, before it is turned into
	// units.
	return (probability > 0x1p-30 ? CQuality::FromReal(std::log2(probability) / bitsOfQualityUnit) : lowest).Units();
}

bool CSemanticLexicalSegmentImpl::CopyFrom(const COldLayoutSegmentRecord& record)
{
	// Tested before anything is stored, so a refused record leaves the segment as it was.
	if (record.Ids.size() != record.Probabilities.size() || record.ClassIds.size() != record.ClassQualities.size())
		return false;
	for (std::size_t i = 0; i < record.Ids.size(); ++i)
		lexemes.push_back({record.Ids[i], ProbabilityToQuality(record.Probabilities[i])});
	// Unlike the weights of lexemes, those of classes are qualities already and need no
	// conversion.
	for (std::size_t i = 0; i < record.ClassIds.size(); ++i)
		lexicalClasses.push_back({record.ClassIds[i], record.ClassQualities[i]});
	// The class in between has no CopyFrom of its own, so this goes on to CBasicWordSegmentImpl.
	// Grammar values stay empty.
	return CMorphologicalSegmentImpl::CopyFrom(record);
}
