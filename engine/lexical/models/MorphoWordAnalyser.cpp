/*
 * Turns the morphological analyses of a word candidate into segments with lemmas, lexemes and
 * grammar values. AnalyseWithMorphology reads the candidate as one word, accepts known readings,
 * keeps unknown ones pending, and records how far dictionary words cover the text and where they
 * may be split. AnalyseComposite follows the splits of a compound recursively and checks them
 * against that record, so the whole word has to be analysed first. It leaves spans for compounds
 * made of plain words. AddCompositeFallbacks uses up these spans last, and turns pending or newly
 * made segments into readings of the compound as an unknown word.
 */
#include "lexical/models/MorphoWordAnalyser.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/words/Lexeme.h"
#include "lexical/models/NumberModel.h"
#include "lexical/models/RomanNumberModel.h"

using namespace Morphology;

// The ways of writing that make a reading count as capitalized when fallbacks are chosen.
static constexpr CWordCaseTypes capitalizedTypes = {WCT_Proper, WCT_Upper, WCT_ProperAndOccasionalProper};

static void moveSegments(CArray<CLexicalSegmentPtr>& from, CArray<CLexicalSegmentPtr>& to)
{
	// Moving leaves null pointers behind, so the source list has to be cleared as well.
	std::ranges::move(from, std::back_inserter(to));
	from.clear();
}

// ---------------------------------------------------------------------------------------------------------------------
// Words

bool CMorphoWordAnalyser::AnalyseWithMorphology(CWordCandidate& candidate, const IWordAnalysis& analysis) const
{
	CSegments segments;
	// Numbers are not asked for, so a text that FillWordSegment takes for a number gives no
	// segment here.
	const bool isKnown = BuildSegments(candidate, analysis, candidate.Whole(), R_UnknownWords, segments);
	if (segments.empty())
		return false;
	// Coverage is read from the segments, so it must be recorded before they are moved out of the
	// list. Unknown words cover nothing.
	if (isKnown)
		RecordCoverage(candidate, analysis, segments);
	moveSegments(segments, isKnown ? candidate.AcceptedSegments : candidate.PendingSegments);
	return isKnown;
}

// Keeps the lexemes that the grammar values allow, and the segments that have any. Words that were only entered by a
// machine are no better than unknown ones: the answer is false then.
static bool FilterLexemesByGrammarValues(CArray<CLexicalSegmentPtr>& segments)
{
	// One segment with nothing but automatic lexemes makes the answer false for the whole list,
	// though the other segments stay in it.
	bool areSure = true;
	std::erase_if(segments, [&areSure](const CLexicalSegmentPtr& segment) {
		if (segment->GrammarValueSets.size() > 1)
			CompactGrammarValueSets(segment->GrammarValueSets);
		RemoveLexemesThatFitNoGrammarValue(*segment);
		if (segment->Lexemes.empty())
			return true;
		// The list of lexemes can't be empty here. Otherwise all_of would hold for it and turn the
		// segment into an emergency one.
		if (std::ranges::all_of(segment->Lexemes, &CLexeme::IsAutomatic)) {
			segment->Kind = TLexicalSegmentKind::Emergency;
			areSure = false;
		}
		segment->IsSureGrammatical |= std::ranges::none_of(segment->Lexemes, [](const CLexeme* lexeme) {
			return lexeme->CanBeIdiomatic() || lexeme->HasNormalMeaning();
		});
		return false;
	});
	return areSure && !segments.empty();
}

bool CMorphoWordAnalyser::BuildSegments(const CWordCandidate& candidate, const IWordAnalysis& analysis,
                                        const CWordPart& part, std::uint32_t readings, CSegments& segments) const
{
	// The answer says whether the word is known, not whether there are segments: an unknown word
	// gives false and still leaves its segment in the list. Callers that accept unknown words test
	// the list instead.
	segments.clear();
	const bool isMisspelled = !MorphologyFlag && (analysis.GetFlags() & VF_Corrected) != 0;
	if (isMisspelled && !SpellingCorrectionsEnabled)
		return false;

	// A left part reaches up to the right one.
	const int end = part.IsLeftPart ? candidate.Start + candidate.PositionMap[part.End] : candidate.EndOf(part);
	auto segment = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Word, candidate.BeginOf(part), end);
	segment->RightCompositePart = part.IsRightPart;
	segment->LeftCompositePart = part.IsLeftPart;
	// Set as soon as the part is shorter than the candidate, on either side.
	segment->IsCompositePartChecked = part.Begin > 0 || part.End < static_cast<int>(candidate.Text.size());
	segment->Text = std::u16string_view(candidate.Text).substr(part.Begin, part.End - part.Begin);
	segment->IsSpelledIncorrectly = isMisspelled;

	bool isUnknown = false;
	if (!FillWordSegment(*segment, analysis, readings, isUnknown))
		return false;
	segments.push_back(std::move(segment));
	// An acronym gets no grammar values, and so the filter below keeps all its lexemes.
	if (segments.front()->Kind != TLexicalSegmentKind::Acronym)
		SplitSegmentByVariants(segments, analysis);
	const bool isKnown = Context->Dictionary == nullptr || FilterLexemesByGrammarValues(segments);
	return isKnown && !isUnknown;
}

// Finds the lemma of a word and its lexemes. False when there are none.
bool CMorphoWordAnalyser::FillWordSegment(CLexicalSegment& segment, const IWordAnalysis& analysis,
                                          std::uint32_t readings, bool& isUnknown) const
{
	segment.IsSureGrammatical = analysis.IsGrammarSure();
	// The analysis may call something a number that neither test confirms. It is then read as a
	// word, with its own text as the lemma.
	if (analysis.IsNumber()) {
		const bool isRoman = isRomanNumber(segment.Text);
		if (isRoman || IsNumber(*Context, segment.Text))
			return (readings & R_Numbers) != 0 && fillNumberSegment(segment, isRoman);
	}
	const bool hasOwnLemma = UseMorphologyLemmas && !analysis.IsNumber();
	segment.Lemma = hasOwnLemma ? analysis.GetLemma() : std::u16string_view(segment.Text);
	segment.MorphoLemma = segment.Lemma;
	segment.ClassifyingCaseTypes = CalculateCapitalizationTypes(segment.Lemma);
	// A lemma that shows no case, such as one of digits, is classed as lower case.
	if (segment.ClassifyingCaseTypes.IsEmpty())
		segment.ClassifyingCaseTypes = {WCT_Lower};
	segment.CaseTypes = CalculateCapitalizationTypes(segment.Text);
	if (Context->Dictionary == nullptr)
		return true;

	Context->Dictionary->FindLexemesByText(segment.Lemma, segment.Lexemes);
	if (!segment.Lexemes.empty()) {
		// When the dictionary has the lemma but no lexeme with the right part of speech, the
		// reading is dropped. It is not tried as an unknown word.
		keepLexemesOfPartOfSpeech(segment, analysis);
		return !segment.Lexemes.empty();
	}
	// A corrected spelling is worth something only if it leads to a word of the dictionary, so it
	// never becomes an unknown word.
	if (segment.IsSpelledIncorrectly || (readings & R_UnknownWords) == 0)
		return false;
	isUnknown = true;
	MarkUnknownWord(segment);
	return !segment.Lexemes.empty();
}

// Lexemes that are not flective go in any case. The parts of speech are compared only where both
// sides have one, so without a convertor each flective lexeme stays.
void CMorphoWordAnalyser::keepLexemesOfPartOfSpeech(CLexicalSegment& segment, const IWordAnalysis& analysis) const
{
	const CGrammarValueConvertor* const convertor = Context->GrammarValueConvertor;
	const TGrammeme partOfSpeech =
		convertor != nullptr ? convertor->GetPartOfSpeech(analysis.GetPartOfSpeechIndex()) : UndefinedGrammeme;
	std::erase_if(segment.Lexemes, [partOfSpeech](const CLexeme* lexeme) {
		if (!lexeme->IsFlective())
			return true;
		const TGrammeme ofLexeme = lexeme->GetPartOfSpeech();
		return partOfSpeech != UndefinedGrammeme && ofLexeme != UndefinedGrammeme && partOfSpeech != ofLexeme;
	});
}

// ---------------------------------------------------------------------------------------------------------------------
// Numbers

bool CMorphoWordAnalyser::isRomanNumber(std::u16string_view text) const
{
	// "XIV." is tested as "XIV". The view is a copy, so the text of the segment keeps its full
	// stop.
	if (Context->GetPrimaryLanguage() == Languages::PL_German && text.ends_with(u'.'))
		text.remove_suffix(1); // an ordinal
	return IsRomanNumber(text);
}

bool CMorphoWordAnalyser::fillNumberSegment(CLexicalSegment& segment, bool isRoman) const
{
	static constexpr std::u16string_view romanNumber = u"#RomanNumber";
	const CSemanticDictionary* const dictionary = Context->Dictionary;
	// A dictionary without a lexeme for Roman numbers still gets them, as plain "#Number".
	const bool hasOwnLexeme = dictionary == nullptr || dictionary->ContainsLexemeText(romanNumber);
	segment.Lemma = isRoman && hasOwnLexeme ? romanNumber : u"#Number";
	segment.Kind = TLexicalSegmentKind::Number;
	if (dictionary == nullptr)
		return true;
	dictionary->FindLexemePatternMatch(segment.Lemma, segment.Text, segment.Lexemes);
	return !segment.Lexemes.empty();
}

// ---------------------------------------------------------------------------------------------------------------------
// Words that the dictionary lacks

std::u16string_view CMorphoWordAnalyser::getUnknownWordClass(std::u16string_view text) const
{
	// One character outside the alphabet is enough to make the word foreign.
	return Languages::GetAlphabet(Context->Language).ContainsAll(text) ? u"#UnknownWord" : u"#ForeignWord";
}

// Chooses a class lemma by the way the word is written and looks up the lexemes of that class. It
// needs a dictionary. If the word looks like an acronym but can't be one, it returns without
// lexemes, and FillWordSegment then rejects the word.
void CMorphoWordAnalyser::MarkUnknownWord(CLexicalSegment& segment) const
{
	segment.Kind = TLexicalSegmentKind::Emergency;
	// A working copy: where a word may be lower case as well as a name, lower case wins, but the
	// segment keeps both types.
	CWordCaseTypes caseTypes = segment.ClassifyingCaseTypes;
	if (caseTypes.Contains(WCT_Lower))
		caseTypes.Remove(WCT_Proper);
	if (caseTypes.Contains(WCT_OccasionalProper))
		caseTypes.Remove(WCT_ProperAndOccasionalProper);

	const std::u16string_view text = segment.Text;
	// A single kana or kanji is not taken for an acronym.
	const bool isSingleLetter = text.size() == 1 && LettersSets::Letters.Contains(text[0]) &&
	                            !Unicode::IsKana(text[0]) && !Unicode::IsKanji(text[0]);
	const bool isShortWithMark = (text.size() == 2 || text.size() == 3) && Context->IsWordSeparator(text.back());
	if (caseTypes.Contains(WCT_Upper) || text.ends_with(u'.') || isSingleLetter || isShortWithMark) {
		if (!canBeAcronym(segment))
			return;
		segment.Kind = TLexicalSegmentKind::Acronym;
		segment.Lemma = u"#Acronym";
	} else if (Context->UnknownNamesEnabled && caseTypes.ContainsAny({WCT_Proper, WCT_ProperAndOccasionalProper})) {
		segment.Kind = TLexicalSegmentKind::PersonalName;
		segment.Lemma = u"#UnknownName";
	} else {
		segment.Lemma = getUnknownWordClass(text);
	}
	Context->Dictionary->FindLexemePatternMatch(segment.Lemma, text, segment.Lexemes);
}

// An acronym has capitals wherever it stands, and no endings.
bool CMorphoWordAnalyser::canBeAcronym(const CLexicalSegment& segment) const
{
	// "WORD" with the lemma "word" is an ordinary word in capitals, and is refused. "ABC" with the
	// lemma "ABC" passes.
	const bool isInCapitalsByChance =
		segment.CaseTypes.Contains(WCT_Upper) && !segment.ClassifyingCaseTypes.Contains(WCT_Upper);
	// A lemma and a text of different lengths are the sign of an ending.
	return !isInCapitalsByChance && segment.MorphoLemma.size() == segment.Text.size();
}

// ---------------------------------------------------------------------------------------------------------------------
// Variants

// Variants of different rarity become segments of their own.
void CMorphoWordAnalyser::SplitSegmentByVariants(CSegments& segments, const IWordAnalysis& analysis) const
{
	// Groups the variants by their flags and by whether they serve only as a part of a compound.
	// For variants with the keys A, B, A there are two segments: the first takes the grammar
	// values of variants 0 and 2, the second that of variant 1.
	const int count = analysis.GetVariantCount();
	Verify(segments.size() == 1, "a word is split into its variants once");
	Verify(count > 0, "an analysis has one variant at least");

	struct CKey {
		std::uint32_t Flags;
		bool IsCompositePartOnly;
		bool operator==(const CKey&) const = default;
	};
	// The place of a key in this list is also the place of its segment, so both must grow in the
	// same order.
	CShortArray<CKey, 8> keys;
	for (int variant = 0; variant < count; ++variant) {
		const CKey key{analysis.GetVariantFlags(variant), analysis.IsVariantCompositePartOnly(variant)};
		const int place = static_cast<int>(std::find(keys.begin(), keys.end(), key) - keys.begin());
		if (place == keys.size())
			keys.push_back(key);
	}
	// Copies are made before any grammar value is added. Later they would also carry the values of
	// the first key.
	for (int copy = 1; copy < keys.size(); ++copy)
		segments.push_back(std::make_unique<CLexicalSegment>(*segments.front()));

	for (int variant = 0; variant < count; ++variant) {
		const CKey key{analysis.GetVariantFlags(variant), analysis.IsVariantCompositePartOnly(variant)};
		CLexicalSegment& segment = *segments[std::find(keys.begin(), keys.end(), key) - keys.begin()];
		segment.IsCompositePartOnly = segment.Kind != TLexicalSegmentKind::Number && key.IsCompositePartOnly;
		segment.IsRare |= (key.Flags & (VF_Secondary | VF_VariantStem)) != 0;
		const CGrammarValue& value = analysis.GetVariantGrammarValue(variant);
		// Without a convertor the sets stay empty, and the lexemes are not filtered by grammar.
		if (Context->GrammarValueConvertor != nullptr)
			segment.GrammarValueSets.push_back(Context->GrammarValueConvertor->ConvertMorphologyValue(value));
		if (KeepMorphologyGrammarValues)
			segment.MorphologyGrammarValues.push_back(value);
	}
}

// ---------------------------------------------------------------------------------------------------------------------
// What the dictionary covers

void CMorphoWordAnalyser::RecordCoverage(CWordCandidate& candidate, const IWordAnalysis& analysis,
                                         const CSegments& segments) const
{
	const int length = static_cast<int>(candidate.Text.size());
	// Less than two characters can't be split, and NeedsCompositeAnalysis has the same limit.
	if (length < 2)
		return;
	// The covered length only grows here, so a shorter reading can't undo what a longer one has
	// shown.
	const auto cover = [&candidate](int covered) {
		candidate.CoveredLength = std::max(candidate.CoveredLength, covered);
	};
	// Without the dictionary nothing can contradict the word, so it counts as covered to its end.
	if (DictionaryFreeMode) {
		candidate.CoveredLength = length;
		return;
	}

	std::optional<CArray<std::int32_t>> lemmaPositions; // empty where the word has the letters of its lemma
	// The map is made at the first lexeme that needs it and then reused. It answers false when the
	// analysis can't relate the lemma to the text, and the split points of that lexeme are then
	// left out.
	const auto mapLemmaPositions = [&] {
		if (lemmaPositions)
			return true;
		CArray<std::int32_t> positions;
		if ((analysis.GetFlags() & (VF_VariantStem | VF_ChangedStem)) != 0 &&
		    !analysis.MapLemmaPositions(candidate.Text, positions))
			return false;
		lemmaPositions = std::move(positions);
		return true;
	};
	for (const CLexicalSegmentPtr& segment : segments) {
		if (segment->IsSpelledIncorrectly || segment->Kind == TLexicalSegmentKind::Emergency)
			continue;
		if (Context->Dictionary == nullptr) {
			cover(std::min(length, analysis.GetLength()));
			return;
		}
		const int covered = std::min(length, static_cast<int>(segment->Text.size()));
		for (const CLexeme* lexeme : segment->Lexemes) {
			// Lemmas with "#" name classes such as "#Number". They prove no word of the
			// dictionary, so they cover nothing.
			if (lexeme->GetLemma().starts_with(u'#'))
				continue;
			cover(covered);
			const std::span<const std::int32_t> splitPoints = lexeme->GetCompositeSplitPoints();
			if (splitPoints.empty() || splitPoints.front() >= covered || !mapLemmaPositions())
				continue;
			// Split points count characters of the lemma. With a changed stem and the map 0, 1, 2,
			// 4, point 3 becomes position 4 of the text. The loop ends at the first point out of
			// range, so it relies on points in ascending order.
			for (std::int32_t point : splitPoints) {
				if (!lemmaPositions->empty()) {
					if (point >= static_cast<std::int32_t>(lemmaPositions->size()))
						break;
					point = (*lemmaPositions)[point];
				}
				if (point >= covered)
					break;
				candidate.SplitPositions.push_back(point);
			}
		}
	}
}

bool CMorphoWordAnalyser::NeedsCompositeAnalysis(const CWordCandidate& candidate) const
{
	const int length = static_cast<int>(candidate.Text.size());
	// A word of ten characters that is covered to 10 and has no split positions needs no more
	// work. If it is covered only to 6, or a dictionary word in it can be split, its compounds are
	// looked at.
	return length >= 2 && !DictionaryFreeMode &&
	       (candidate.CoveredLength < length || !candidate.SplitPositions.empty());
}

// ---------------------------------------------------------------------------------------------------------------------
// Compounds

bool CMorphoWordAnalyser::AnalyseComposite(CWordCandidate& candidate, const IWordAnalysis& analysis,
                                           const CWordPart& part, bool& isPlain) const
{
	if (!analysis.IsCompound())
		return false;
	CArray<WordAnalysisVariant> splits;
	// The morphology flag lifts the demand for exact spelling, just as it keeps BuildSegments from
	// marking corrected words as misspelled.
	const std::uint32_t spelling = MorphologyFlag ? AF_OptionalAccents : AF_OptionalAccents | AF_ExactSpelling;
	analysis.GetSplitVariants(spelling, splits);
	if (splits.empty())
		return false;

	const auto hasSeparator = [](const WordAnalysisVariant& split) { return split.HasSeparator != 0; };
	// AnalyseSplit refuses splits without a separator in this mode, so the compound is kept in one
	// piece here. With a separator somewhere, the work goes on below.
	if (DictionaryFreeMode && std::ranges::none_of(splits, hasSeparator)) {
		CSegments segments;
		BuildSegments(candidate, analysis, part, candidate.IsContinuous(part) ? R_Numbers : R_KnownWords, segments);
		const bool isFound = !segments.empty();
		moveSegments(segments, candidate.AcceptedSegments);
		return isFound;
	}

	// Splits into simple words are tried first, others only when none of these leads to words.
	const auto isSimple = [](const WordAnalysisVariant& split) {
		Verify(split.LeftPart && split.RightPart, "a compound has two parts");
		return !split.LeftPart->IsCompound() && !split.RightPart->IsCompound();
	};
	bool isFound = false;
	// Carried through all splits that succeed: a single one with parts that are not plain clears
	// it. Failed splits leave it alone.
	bool isEachPlain = isPlain;
	for (const bool areSimple : {true, false}) {
		for (const WordAnalysisVariant& split : splits) {
			if (isSimple(split) == areSimple)
				isFound |= AnalyseSplit(candidate, split, part, isEachPlain);
		}
		if (isFound)
			break;
	}
	if (!isFound)
		return false;
	// A span is left only for a compound that is not glued to a neighbour. A part beside a
	// separator is not glued either, so it can get a span of its own.
	if (!isEachPlain)
		isPlain = false;
	else if (Context->Dictionary != nullptr && !part.IsRightPart && !part.IsLeftPart)
		addCompositeSpan(candidate, analysis, part);
	return true;
}

void CMorphoWordAnalyser::addCompositeSpan(CWordCandidate& candidate, const IWordAnalysis& analysis,
                                           const CWordPart& part) const
{
	const TLemmaCapitals capitals = analysis.GetCapitalizationKind();
	const bool hasCapitalizedLemma = capitals == TLemmaCapitals::First || capitals == TLemmaCapitals::All ||
	                                 capitals == TLemmaCapitals::FirstAndInner;
	// Both must agree: a lemma that begins with a capital, and a capital at this place in the
	// text.
	const bool isCapitalized = hasCapitalizedLemma && Unicode::IsUpperCase(candidate.Text[part.Begin]);
	auto& spans = candidate.CompositeSpans;
	// A lower-case span is covered by any span of the same range, a capitalized one only by
	// another capitalized one. The same range can thus be listed twice, with the capitalized span
	// behind.
	const bool isThere = std::any_of(spans.begin(), spans.end(), [&](const CWordCandidate::CCompositeSpan& span) {
		return span.Begin == part.Begin && span.End == part.End && (!isCapitalized || span.IsCapitalized);
	});
	if (!isThere)
		spans.push_back({part.Begin, part.End, isCapitalized});
}

bool CMorphoWordAnalyser::AnalyseSplit(CWordCandidate& candidate, const WordAnalysisVariant& split,
                                       const CWordPart& part, bool& isPlain) const
{
	const bool hasSeparator = split.HasSeparator != 0;
	// Two numbers side by side are not a compound.
	if ((!hasSeparator && DictionaryFreeMode) || (split.LeftPart->IsNumber() && split.RightPart->IsNumber()))
		return false;
	Verify(split.LeftPart->GetLength() > 0, "the left part of a compound is empty");
	// With a part from 0, a left side of four characters and a separator, the left ends at 4 and
	// the right begins at 5. Without a separator both are 4.
	const int leftEnd = part.Begin + split.LeftPart->GetLength();
	const int rightBegin = leftEnd + (hasSeparator ? 1 : 0);
	// This check also keeps the character and position lookups at rightBegin below within the
	// candidate.
	Verify(split.RightPart->GetLength() > 0 &&
	           rightBegin + split.RightPart->GetLength() <= static_cast<int>(candidate.Text.size()),
	       "the right part of a compound lies outside of it");
	// A full stop may end the left side only if that is a number or a separator follows.
	if (!hasSeparator && candidate.Text[leftEnd - 1] == u'.' && !split.LeftPart->IsNumber())
		return false;
	const CUnicodeString& joiningCharacters = Context->LanguageProperties.JoiningCharacters;
	const auto isJoining = [&](int index) {
		return joiningCharacters.find(candidate.Text[index]) != CUnicodeString::npos;
	};
	// A separator, or a joining character on either side of the cut, marks the split by itself.
	// Such a split needs no consent from the dictionary in canSplitAt, but it makes the compound
	// no longer plain.
	const bool isJoined = hasSeparator || isJoining(leftEnd - 1) || isJoining(rightBegin);
	if (!canSplitAt(candidate, leftEnd, rightBegin, isJoined))
		return false;

	// The parts append to both lists. If the right one fails after the left one succeeded, cutting
	// the lists back to these sizes removes what was added.
	const std::size_t segmentCount = candidate.AcceptedSegments.size();
	const int spanCount = candidate.CompositeSpans.size();
	bool arePartsPlain = isPlain;
	// Each part inherits the flag of its outer edge and is glued at the inner edge unless a
	// separator lies there. A middle part of a compound without separators is therefore both a
	// right and a left part.
	if (AnalysePart(candidate, *split.LeftPart, {part.Begin, leftEnd, part.IsRightPart, !hasSeparator},
	                arePartsPlain) &&
	    AnalysePart(candidate, *split.RightPart, {rightBegin, part.End, !hasSeparator, part.IsLeftPart},
	                arePartsPlain)) {
		isPlain = isPlain && arePartsPlain && !isJoined;
		return true;
	}
	candidate.AcceptedSegments.resize(segmentCount);
	candidate.CompositeSpans.resize(spanCount);
	return false;
}

// Where a word of the dictionary lies over the split, it says whether it has one there. And both sides must be
// characters of the text, not halves of one.
bool CMorphoWordAnalyser::canSplitAt(const CWordCandidate& candidate, int leftEnd, int rightBegin, bool isJoined) const
{
	// If the dictionary covers 9 characters and lists a split at 4, a cut at 4 is accepted and one
	// at 6 is not. A cut at 9 or behind needs no entry.
	const auto& splitPositions = candidate.SplitPositions;
	if (!isJoined && leftEnd < candidate.CoveredLength &&
	    std::find(splitPositions.begin(), splitPositions.end(), leftEnd) == splitPositions.end())
		return false;
	const CArray<std::int32_t>& positions = candidate.PositionMap;
	// Equal neighbours in the map are characters that come from one position of the text, and no
	// segment can begin or end between them.
	return positions[leftEnd] != positions[leftEnd - 1] && positions[rightBegin] != positions[rightBegin - 1];
}

// Calls itself through AnalyseComposite and AnalyseSplit until the parts are simple words. Only
// these leaves add segments.
bool CMorphoWordAnalyser::AnalysePart(CWordCandidate& candidate, const IWordAnalysis& analysis, const CWordPart& part,
                                      bool& isPlain) const
{
	if (analysis.IsCompound())
		return AnalyseComposite(candidate, analysis, part, isPlain);
	// A part that is glued on either side must be in the dictionary. One that stands free may be
	// unknown as well.
	std::uint32_t readings = R_KnownWords;
	if (!part.IsRightPart && !part.IsLeftPart)
		readings |= R_UnknownWords;
	if (candidate.IsContinuous(part))
		readings |= R_Numbers;
	CSegments segments;
	BuildSegments(candidate, analysis, part, readings, segments);
	if (segments.empty())
		return false;
	// A single segment of another kind, such as a number, is enough to keep the compound from
	// getting a span.
	isPlain = isPlain && std::ranges::all_of(segments, [](const CLexicalSegmentPtr& segment) {
				  return DictionaryWordSegmentKinds.Contains(segment->Kind);
			  });
	moveSegments(segments, candidate.AcceptedSegments);
	return true;
}

// ---------------------------------------------------------------------------------------------------------------------
// Compounds as unknown words

void CMorphoWordAnalyser::AddCompositeFallbacks(CWordCandidate& candidate) const
{
	// Taking the list away means that a second call adds nothing twice.
	const auto spans = std::exchange(candidate.CompositeSpans, {});
	for (auto span = spans.begin(); span != spans.end(); ++span) {
		// Only the last span from each beginning counts. Of 0–5, 0–9 and 10–14, the second and the
		// third get a fallback.
		const bool hasSuccessor =
			std::any_of(span + 1, spans.end(), [span](const auto& later) { return later.Begin == span->Begin; });
		if (!hasSuccessor)
			AddCompositeFallback(candidate, *span);
	}
}

// Looks first for accepted segments over exactly this span, then takes fitting ones from the
// pending list, and makes new ones only for what is still lacking.
void CMorphoWordAnalyser::AddCompositeFallback(CWordCandidate& candidate,
                                               const CWordCandidate::CCompositeSpan& span) const
{
	const CWordPart part{span.Begin, span.End};
	const int begin = candidate.BeginOf(part);
	const int end = candidate.EndOf(part);
	const auto isCapitalized = [](const CLexicalSegment& segment) {
		return segment.ClassifyingCaseTypes.ContainsAny(capitalizedTypes);
	};
	bool hasLower = false;
	bool hasCapitalized = false;
	for (const CLexicalSegmentPtr& segment : candidate.AcceptedSegments) {
		if (segment->Begin != begin || segment->End != end)
			continue;
		if (segment->Kind != TLexicalSegmentKind::Emergency || (isCapitalized(*segment) && !span.IsCapitalized))
			return; // there is a better reading
		(isCapitalized(*segment) ? hasCapitalized : hasLower) = true;
		segment->IsCompositeFallback = true;
	}

	// Both wishes are fixed before the loop, so several pending segments of the same sort can be
	// taken over.
	const bool wantsCapitalized = span.IsCapitalized && !hasCapitalized;
	const bool wantsLower = !hasLower;
	if (!wantsCapitalized && !wantsLower)
		return;
	CSegments& pending = candidate.PendingSegments;
	// Walking backwards keeps the indices still to be visited valid when an element is erased.
	for (std::size_t index = pending.size(); index-- > 0;) {
		CLexicalSegment& segment = *pending[index];
		if (segment.Begin != begin || segment.End != end || !(isCapitalized(segment) ? wantsCapitalized : wantsLower))
			continue;
		segment.IsCompositeFallback = segment.Kind != TLexicalSegmentKind::Acronym;
		(isCapitalized(segment) ? hasCapitalized : hasLower) = true;
		candidate.AcceptedSegments.push_back(std::move(pending[index]));
		pending.erase(pending.begin() + index);
	}
	// A capitalized reading is enough: no lower-case one is made beside it, even if there was
	// none.
	if (hasCapitalized)
		return;
	// Both kinds may be made for a capitalized span, since the word may have its capital for
	// another reason than being a name.
	if (span.IsCapitalized)
		CreateFallbackSegment(candidate, span, TCapitals::Capitalized);
	if (!hasLower)
		CreateFallbackSegment(candidate, span, TCapitals::Lower);
}

void CMorphoWordAnalyser::CreateFallbackSegment(CWordCandidate& candidate, const CWordCandidate::CCompositeSpan& span,
                                                TCapitals capitals) const
{
	const CWordPart part{span.Begin, span.End};
	auto segment = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Emergency, candidate.BeginOf(part),
	                                                 candidate.EndOf(part));
	segment->IsCompositeFallback = true;
	segment->Text = std::u16string_view(candidate.Text).substr(span.Begin, span.End - span.Begin);
	segment->CaseTypes = CalculateCapitalizationTypes(segment->Text);

	CWordCaseTypes types = segment->CaseTypes;
	// Reads the capitals as accidental: "Word" and "WORD" become Lower, "McDonald" becomes
	// OccasionalProper.
	if (capitals == TCapitals::Lower) {
		if (types.ContainsAny({WCT_Upper, WCT_Proper}))
			types.Add(WCT_Lower);
		if (types.Contains(WCT_ProperAndOccasionalProper))
			types.Add(WCT_OccasionalProper);
		types = types & CWordCaseTypes{WCT_Native, WCT_OccasionalProper, WCT_Lower};
		if (!types.ContainsAny({WCT_Lower, WCT_OccasionalProper})) {
			Verify(types.IsEmpty(), "a text is written in an unknown way");
			segment->CaseTypes.Add(WCT_Lower);
		}
	} else {
		// A text in capitals may hide a name, so "WORD" is classed as Proper.
		if (types.Contains(WCT_Upper))
			types.Add(WCT_Proper);
		types = types & CWordCaseTypes{WCT_Native, WCT_Proper, WCT_ProperAndOccasionalProper};
		// This holds because AddCompositeFallback asks for this kind only for capitalized spans,
		// and addCompositeSpan marks a span so only if its first character is upper case.
		Verify(types.ContainsAny({WCT_Proper, WCT_ProperAndOccasionalProper}), "a name needs a capital letter");
	}
	segment->ClassifyingCaseTypes = types;

	// Where unknown names are not enabled, a capitalized fallback gets the same class lemma as a
	// lower-case one and differs only in its case types.
	const bool isName = capitals == TCapitals::Capitalized && Context->UnknownNamesEnabled;
	segment->Lemma = isName ? u"#UnknownName" : getUnknownWordClass(segment->Text);
	if (Context->Dictionary != nullptr) {
		// A dictionary without a lexeme for the class drops the fallback, and the compound is left
		// with its parts.
		Context->Dictionary->FindLexemePatternMatch(segment->Lemma, segment->Text, segment->Lexemes);
		if (segment->Lexemes.empty())
			return;
	}
	candidate.AcceptedSegments.push_back(std::move(segment));
}
