/*
 * Adds acronym segments to the lexical structure and works out the grammar of those with an ending
 * in small letters. MarkNewAcronyms walks the positions, lets several finders compete for the
 * longest candidate at each, and adds the winner unless another reading or the surrounding
 * capitals account for it. JoinAcronymChains works on acronyms that are already in the structure
 * and adds a longer one over neighbours. Both build the segment with MakeAcronym and lemmatise it
 * before the structure takes it over. The map of bracket capitalisations is the one thing kept
 * between calls; it is built once and does not follow later changes of the structure.
 */
#include "lexical/analysis/AcronymProcessor.h"

#include "dictionary/SemanticDictionary.h"
#include "foundation/Constants.h"
#include "lexical/analysis/StepTools.h"
#include "lexical/models/LexicalModel.h"

#include <bitset>

// Serves two ends: words of these kinds can be proposed as acronyms, and a parallel reading of one
// of them keeps an acronym out of a chain.
static constexpr CLexicalSegmentKindSet acronymWordKinds =
	DictionaryWordSegmentKinds |
	CLexicalSegmentKindSet{TLexicalSegmentKind::Emergency, TLexicalSegmentKind::PersonalName};

static bool isLowerCaseLetter(char16_t character) { return Unicode::GetSymbolCase(character) == Unicode::SC_Lower; }
static bool isDashMark(char16_t character) { return LettersSets::DashPunctuationMarks.Contains(character); }
static bool standsAlone(const CLexicalSegment& word) { return !word.LeftCompositePart && !word.RightCompositePart; }

CLexicalSegmentPtr MakeAcronym(const LexicalAnalyser::CDictionaryContext& context, int begin, int end,
                               std::u16string_view text, std::u16string_view expandedText)
{
	auto acronym = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Acronym, begin, end);
	acronym->Text = text;
	acronym->Lemma = LexicalClassAcronym;
	// A first value from the whole text; addAcronym and joinChain overwrite it with case types of
	// their own.
	acronym->CaseTypes = acronym->ClassifyingCaseTypes = CalculateCapitalizationTypes(text);
	if (context.Dictionary != nullptr) {
		context.Dictionary->FindLexemePatternMatch(LexicalClassAcronym, expandedText, acronym->Lexemes);
		if (acronym->Lexemes.empty())
			return nullptr;
	}
	return acronym;
}

// --- Endings

void CAcronymProcessor::LemmatizeAcronyms()
{
	structure.ForEachPositionOfKinds({TLexicalSegmentKind::Acronym}, [&](int position) {
		for (CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (segment->Kind == TLexicalSegmentKind::Acronym)
				LemmatizeAcronym(*segment);
		}
	});
}

// The two or more capitals before an ending in small letters; empty for any other text.
static std::u16string_view findAcronymStem(std::u16string_view text)
{
	// In "PCs" the ending starts at index 2, which leaves the stem "PC". "Ps" has its ending at
	// index 1 and "PC" has none, so both give an empty stem. The result points into the text
	// passed in and lives no longer than that.
	const auto ending = std::ranges::find_if(text, isLowerCaseLetter);
	const bool isInflected = ending - text.begin() >= 2 && ending != text.end() &&
	                         std::all_of(ending, text.end(), isLowerCaseLetter) &&
	                         LettersSets::Letters.ContainsAll(text);
	return isInflected ? std::u16string_view(text.begin(), ending) : std::u16string_view();
}

void CAcronymProcessor::LemmatizeAcronym(CLexicalSegment& acronym) const
{
	using namespace Morphology;
	const std::u16string_view stem = findAcronymStem(acronym.Text);
	if (stem.empty())
		return;
	CArray<CWordAnalysisPtr> analyses;
	context.Morphology->PredictWordAnalyses(acronym.Text, AF_Predicted | AF_OptionalAccents | AF_AnyCase, analyses,
	                                        static_cast<int>(stem.size()));
	bool isLemmatized = false;
	for (const CWordAnalysisPtr& analysis : analyses) {
		// The prediction may offer other base forms. For "PCs" a lemma "pc" is accepted, since
		// case is ignored, while "pcs" is passed over.
		if (CompareNoCase(analysis->GetLemma(), stem) != 0)
			continue;
		for (int variant = 0; variant < analysis->GetVariantCount(); ++variant) {
			const CGrammarValue& value = analysis->GetVariantGrammarValue(variant);
			// The last condition also does the work: it adds the converted value to the acronym
			// when it fits. Without a convertor no variant is turned away, and the acronym gets
			// its lemma but no converted values.
			if (context.GrammarValueConvertor != nullptr &&
			    ((analysis->GetVariantFlags(variant) & VF_Secondary) != 0 ||
			     !AddGrammarValueIfItFits(acronym, context.GrammarValueConvertor->ConvertMorphologyValue(value))))
				continue;
			if (hasModelDetails)
				acronym.MorphologyGrammarValues.push_back(value);
			isLemmatized = true;
		}
	}
	// When no variant was accepted the segment stays as it was, with its lexemes untouched. The
	// lexemes are pruned after the loops, because a later analysis may still bring the value that
	// one of them needs.
	if (isLemmatized) {
		acronym.MorphoLemma = stem;
		RemoveLexemesThatFitNoGrammarValue(acronym);
	}
}

// --- New acronyms

void CAcronymProcessor::MarkNewAcronyms()
{
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		structure.PrefetchAhead(position, AnyWordSegmentKinds);
		if (structure.GetNode(position) == nullptr)
			continue;
		const char16_t first = structure.GetExpandedCharacter(position);
		if (!context.GetExtendedAlphabet().Contains(first) || structure.GetOutgoing(position).empty())
			continue;
		// An end equal to the position means that nothing has been found yet. The finders below
		// compare with it, so their order matters only between candidates of the same length,
		// where the earlier one stays.
		CAcronymCandidate candidate = {position};
		// A digit may open a run, as in "3D", but a small letter or a dash may not.
		if (!isLowerCaseLetter(first) && !isDashMark(first))
			FindUpperCaseRun(position, candidate);
		if (Unicode::IsUpperCase(first))
			FindMixedCaseWord(position, candidate);
		FindRomanNumberWord(position, candidate);
		// Comes last and only for an empty candidate, because FindSingleLetter overwrites what it
		// is given without comparing lengths. Characters without case, such as digits, are no
		// single letters.
		if (candidate.End == position && Unicode::GetSymbolCase(first) != Unicode::SC_None)
			FindSingleLetter(position, candidate);

		// A candidate of one position that is an ordinary word is given up, unless a dash and a
		// word follow it.
		if (candidate.End == position || (candidate.End == position + 1 && IsOrdinaryOneLetterWord(candidate.Text) &&
		                                  !isDashAndWordAt(candidate.End)))
			continue;
		// The order spares work: the bracket map is not built until a candidate has passed the
		// first test.
		if (!hasBetterReading(position, candidate.End) && !areCapitalsExpected(position, candidate.End))
			addAcronym(position, candidate);
	}
}

// Capitals, digits and dashes, up to the end of a word.
void CAcronymProcessor::FindUpperCaseRun(int position, CAcronymCandidate& candidate) const
{
	constexpr int maxLength = 64; // or every piece of "A-A-A-…" would read all the rest
	const int limit = std::min(maxLength, structure.GetEnd() - position);
	// Bits are lengths from the start, hence one more than the maximum. A length is reachable when
	// a chain of segments ends there, and a valid end when the last of them has no left composite
	// part. For "B2B" in three pieces the bits 1, 2 and 3 are set in turn, and the candidate grows
	// from "B" to "B2B".
	std::bitset<maxLength + 1> reachable = 1, validEnds;
	std::size_t scanned = 0;
	bool hasCapital = false;
	for (int length = 1; length <= limit; ++length) {
		const std::u16string_view text = ExpandedTextBetween(structure, position, position + length);
		// The text grows at its end, so each round looks just at the new characters. The first
		// small letter or foreign character ends the search, and the longest candidate so far
		// stays.
		for (; scanned < text.size(); ++scanned) {
			if (!context.GetExtendedAlphabet().Contains(text[scanned]) || isLowerCaseLetter(text[scanned]))
				return;
			hasCapital |= Unicode::IsUpperCase(text[scanned]);
		}
		if (reachable[length - 1]) {
			for (const CLexicalSegment* piece : structure.GetOutgoing(position + length - 1)) {
				const int end = piece->End - position;
				// This must come before the bits are set, since a bitset throws for an index
				// beyond its size.
				if (end > limit || !(piece->IsWordLike() || piece->Kind == TLexicalSegmentKind::Punctuator))
					continue;
				reachable.set(end);
				if (!piece->LeftCompositePart)
					validEnds.set(end);
			}
		}
		// A dash may stand inside but not at the end: "A-" is passed over, and "A-B" can still
		// follow from it. Digits alone never get here for want of a capital.
		if (validEnds[length] && hasCapital && !isDashMark(text.back()) && position + length > candidate.End)
			candidate = {position + length, CalculateCapitalizationTypes(text), text};
	}
}

void CAcronymProcessor::FindMixedCaseWord(int position, CAcronymCandidate& candidate) const
{
	for (const CLexicalSegment* word : structure.GetOutgoing(position)) {
		// Takes whole words rather than chains of pieces, and just those that reach beyond what
		// the upper-case run has found. For "McD" that run stops at the "c".
		if (word->End <= candidate.End || !acronymWordKinds.Contains(word->Kind) || !standsAlone(*word))
			continue;
		const std::u16string_view text = ExpandedTextBetween(structure, position, word->End);
		const CWordCaseTypes caseTypes = CalculateCapitalizationTypes(text);
		if (caseTypes.Contains(Morphology::WCT_ProperAndOccasionalProper) &&
		    context.GetExtendedAlphabet().ContainsAll(text) && !isDashMark(text.back()))
			candidate = {word->End, caseTypes, text};
	}
}

void CAcronymProcessor::FindRomanNumberWord(int position, CAcronymCandidate& candidate) const
{
	for (const CLexicalSegment* number : structure.GetOutgoing(position)) {
		// The case types and the text come from the segment itself, and there is no demand for
		// capitals here.
		if (number->Kind == TLexicalSegmentKind::Number && number->End > candidate.End && standsAlone(*number) &&
		    !number->IsSpelledIncorrectly && number->Lemma == LexicalClassRomanNumber &&
		    context.GetExtendedAlphabet().ContainsAll(number->Text))
			candidate = {number->End, number->CaseTypes, number->Text};
	}
}

void CAcronymProcessor::FindSingleLetter(int position, CAcronymCandidate& candidate) const
{
	for (const CLexicalSegment* word : structure.GetOutgoing(position)) {
		if (!acronymWordKinds.Contains(word->Kind) || !standsAlone(*word) || word->IsSpelledIncorrectly)
			continue;
		const std::u16string_view text = ExpandedTextBetween(structure, position, word->End);
		if (text.size() == 1) {
			candidate = {word->End, CalculateCapitalizationTypes(text), text};
			return;
		}
	}
}

bool CAcronymProcessor::IsOrdinaryOneLetterWord(std::u16string_view text) const
{
	// FindSingleLetter does not test the alphabet, so a foreign letter is caught here: calling it
	// ordinary makes the caller drop it.
	if (!context.GetExtendedAlphabet().ContainsAll(text))
		return true;
	if (text.size() != 1)
		return false;
	// The letter is brought into the script of the language first, so that a look-alike from the
	// other script is found too. In languages other than Russian and English no single letter
	// counts as ordinary.
	if (context.IsLanguage({Languages::PL_Russian}))
		return RussianOneLetterWords.Contains(Unicode::CorrectToCyrillicLetters(text[0]));
	return context.IsLanguage({Languages::PL_English}) &&
	       LatinSingleLetters.Contains(Unicode::CorrectCyrillicLetters(text[0]));
}

// As behind the letter of "I-beam".
bool CAcronymProcessor::isDashAndWordAt(int position) const
{
	// For "I-beam" at 0 the position is 1: the dash takes 1 to 2 and the word has to begin at 2.
	return position + 2 < structure.GetEnd() &&
	       structure.HasSegmentOfCharacters(LettersSets::DashPunctuationMarks, position, position + 1) &&
	       structure.HasOutgoingSegmentOfKinds(acronymWordKinds, position + 1);
}

bool CAcronymProcessor::hasBetterReading(int begin, int end) const
{
	using enum TLexicalSegmentKind;
	return std::ranges::any_of(structure.GetOutgoing(begin), [=](const CLexicalSegment* word) {
		// A rival has to cover exactly the same stretch, be spelled correctly and have a text as
		// long as the stretch.
		if (word->End != end || !word->IsWordLike() || word->IsSpelledIncorrectly || word->Text.Length() != end - begin)
			return false;
		// One letter is too little to prove usual writing, so such a word needs one of the other
		// grounds below.
		const bool isWrittenAsUsual = end - begin >= 2 && word->ClassifyingCaseTypes.ContainsAll(word->CaseTypes);
		return (word->Kind == Acronym || word->Kind == Expression || word->IsCompositePartChecked || isWrittenAsUsual ||
		        (word->Kind == Number && word->Lemma != LexicalClassRomanNumber)) &&
		       word->HasLexemeWithOpenLexicalClass();
	});
}

// Capitals say nothing in a headline that has no other letters, nor does a single one where a sentence begins.
bool CAcronymProcessor::areCapitalsExpected(int begin, int end)
{
	using namespace SembraEngine;
	if (bracketCapitalizations.empty())
		BuildBracketCapitalizationMap();
	const CTextCapitalizations around = bracketCapitalizations[begin - structure.GetBegin()];
	// Phrases can be nested, and a position collects the kinds of all that enclose it. One with
	// normal capitalisation is enough to make capitals meaningful again.
	if (around.Contains(TC_Normal))
		return false;
	// The first capital takes precedence over all capitals: "A" at the start is refused there,
	// while "AB" is not. A position outside such phrases has an empty set and expects nothing.
	return around.Contains(TC_FirstCap) ? end == begin + 1 : around.Contains(TC_AllCaps);
}

void CAcronymProcessor::BuildBracketCapitalizationMap()
{
	using namespace SembraEngine;
	bracketCapitalizations.resize(structure.GetEnd() - structure.GetBegin());
	structure.ForEachPositionOfKinds(OverlaySegmentKinds, [&](int position) {
		for (const CLexicalSegment* phrase : structure.GetOutgoing(position)) {
			const CTextCapitalizations kinds = phrase->BracketedConstructionsCapitalization;
			if (!phrase->IsOverlay() || kinds.IsEmpty() || phrase->Lemma == LexicalClassIgnorableBrackets)
				continue;
			// A phrase may allow several kinds; the one that explains the most capitals wins.
			TTextCapitalization kind = kinds.Contains(TC_AllCaps)                         ? TC_AllCaps
			                           : kinds.ContainsAny({TC_FirstCap, TC_AllFirstCap}) ? TC_FirstCap
			                                                                              : TC_Normal;
			for (int inner = phrase->InternalBegin; inner < phrase->InternalEnd; ++inner) {
				bracketCapitalizations[inner - structure.GetBegin()].Add(kind);
				// The switch follows the Add, so the place where the first word begins still
				// counts as a sentence start. If that is position 5, then 5 and any signs before
				// it get TC_FirstCap, and 6 onwards TC_Normal.
				if (kind == TC_FirstCap && structure.HasOutgoingSegmentOfKinds(AnyWordSegmentKinds, inner))
					kind = TC_Normal;
			}
		}
	});
}

void CAcronymProcessor::addAcronym(int position, const CAcronymCandidate& candidate)
{
	const CUnicodeString text = Unicode::ExpandTypographicLigatures(candidate.Text);
	CLexicalSegmentPtr acronym = MakeAcronym(context, position, candidate.End, text, text);
	// When the dictionary knows no pattern for the text, the unknown words here are left alone as
	// well.
	if (acronym == nullptr)
		return;
	acronym->CaseTypes = acronym->ClassifyingCaseTypes = candidate.CaseTypes;
	LemmatizeAcronym(*acronym);
	structure.AddSegment(std::move(acronym));

	// One unknown name over the stretch is enough; otherwise capitalised unknown words that share
	// it with the acronym become names.
	if (structure.HasSegmentWithLemma(LexicalClassUnknownName, position, candidate.End))
		return;
	for (CLexicalSegment* word : structure.GetOutgoing(position)) {
		if (word->End == candidate.End && word->Kind == TLexicalSegmentKind::Emergency &&
		    word->Lemma == LexicalClassUnknownWord && word->CaseTypes.ContainsAny(CapitalizedCaseTypes))
			ConvertToUnknownName(*word);
	}
}

void CAcronymProcessor::ConvertToUnknownName(CLexicalSegment& word) const
{
	if (context.Dictionary != nullptr) {
		// Collected apart from the word, so that it keeps its old lexemes when the dictionary
		// finds no match.
		CArray<const CLexeme*> lexemes;
		context.Dictionary->FindLexemePatternMatch(LexicalClassUnknownName,
		                                           Unicode::ExpandTypographicLigatures(word.Text), lexemes);
		if (lexemes.empty())
			return;
		word.Lexemes = std::move(lexemes);
	}
	ForgetMorphology(word);
	word.Lemma = LexicalClassUnknownName;
	word.ClassifyingCaseTypes = {Morphology::WCT_Proper};
}

// --- Chains

const CLexicalSegment* CAcronymProcessor::FindLongestAcronym(int position) const
{
	const CLexicalSegment* longest = nullptr;
	for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
		if (segment->Kind == TLexicalSegmentKind::Acronym && (longest == nullptr || segment->End > longest->End))
			longest = segment;
	}
	return longest;
}

void CAcronymProcessor::JoinAcronymChains()
{
	structure.ForEachPositionOfKinds({TLexicalSegmentKind::Acronym}, [&](int& position) {
		// Moving the position on keeps the inner acronyms from starting chains of their own: "A B
		// C" gives one chain, and no "B C". An acronym that can also be read as a word starts
		// none.
		if (const CLexicalSegment* first = FindLongestAcronym(position))
			position = structure.HasParallelSegmentOfKinds(acronymWordKinds, *first) ? first->End : joinChain(*first);
	});
}

// Answers where the chain ends.
int CAcronymProcessor::joinChain(const CLexicalSegment& first)
{
	int end = first.End;
	CWordCaseTypes caseTypes = first.CaseTypes;
	while (const CLexicalSegment* next = FindLongestAcronym(PositionBehindSpaces(structure, end))) {
		if (!next->CaseTypes.ContainsAny(caseTypes) || structure.HasParallelSegmentOfKinds(acronymWordKinds, *next))
			break;
		// The common case types shrink with each link. If the first has upper and proper and the
		// second just upper, the third has to have upper.
		caseTypes = caseTypes & next->CaseTypes;
		end = next->End;
	}
	if (end == first.End)
		return end;
	// The dictionary may refuse the chain. Nothing is added then, but the end is still returned,
	// so its parts are not tried again as starts.
	if (CLexicalSegmentPtr chain = MakeAcronym(context, first.Begin, end, structure.GetText(first.Begin, end),
	                                           ExpandedTextBetween(structure, first.Begin, end))) {
		chain->CaseTypes = chain->ClassifyingCaseTypes = caseTypes;
		LemmatizeAcronym(*chain);
		structure.AddSegment(std::move(chain));
	}
	return end;
}
