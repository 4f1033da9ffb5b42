/*
 * Gathers runs of capitalised words, and runs of words whose style stands out from their
 * surroundings, as fragments with lemmas, case types and title marks. Both collectors go through
 * the structure stretch by stretch, and the searches for words, titles and imposed capitals rely
 * on the bounds of the current stretch. The word descriptions are kept in the collector and the
 * fragments refer to them, so title marks that are set after a fragment is made still show in it.
 * Capitalised runs also learn which capitals the sentence or bracket around them asks for.
 */
#include "lexical/analysis/TextFragmentCollector.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/expressions/BracketedConstruction.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "foundation/Constants.h"
#include "modules/letters/Letters.h"

#include <ranges>

// Without a grammeme for titles in the dictionary, prefixGrammeme stays undefined, and the search
// for titles is skipped or finds nothing.
CTextFragmentCollector::CTextFragmentCollector(const CSemanticDictionary& dictionary,
                                               const CLexicalStructure& structure)
	: dictionary(dictionary), structure(structure), prefixGrammeme(dictionary.Header().ProperNamePrefixGrammeme)
{
}

// Sets stretchBegin and stretchEnd before each call of the action. Helpers that read these fields
// may be called from within the action only.
template <class TAction>
void CTextFragmentCollector::forEachStretch(TAction action)
{
	constexpr int lengthOfLongSentence = 200;
	int prefetched = stretchEnd = structure.GetBegin();
	while ((stretchBegin = structure.SkipForwardOverKinds(SpacingSegmentKinds, stretchEnd)) < structure.GetEnd()) {
		// Keeps the prefetching at least 200 positions ahead of the stretch. The counter never
		// goes back, so no position is asked for twice.
		while (prefetched < stretchBegin + lengthOfLongSentence)
			structure.PrefetchAhead(prefetched++);
		stretchEnd = structure.FindNextCommonNode(stretchBegin);
		action();
	}
}

// --- Words

// A name goes on over a dash or a slash.
static bool joinsPartsOfName(const CLexicalSegment& segment)
{
	return segment.Kind == TLexicalSegmentKind::Punctuator &&
	       (segment.Text == u"/" || LettersSets::DashPunctuationMarks.ContainsAll(segment.Text));
}

static bool canBeWordOfFragment(const CLexicalSegment& segment)
{
	using enum TLexicalSegmentKind;
	// Punctuators count as words of a fragment, apart from dashes and slashes, which merely join.
	return segment.Kind == Punctuator ? !joinsPartsOfName(segment)
	                                  : segment.IsWordLike() && segment.Kind != Enumeration && segment.Kind != Footnote;
}

// The right spelling counts first, then the length.
static bool isBetterSpeltOrLonger(const CLexicalSegment& candidate, const CLexicalSegment& best)
{
	// If just one of the two is misspelt, the other wins whatever its length. At equal length the
	// answer is no, so the segment found first stays.
	return candidate.IsSpelledIncorrectly != best.IsSpelledIncorrectly ? best.IsSpelledIncorrectly
	                                                                   : candidate.Text.size() > best.Text.size();
}

static bool isBetterWordOfFragment(const CLexicalSegment& candidate, const CLexicalSegment& best)
{
	if (candidate.IsSpelledIncorrectly != best.IsSpelledIncorrectly || candidate.Text.size() != best.Text.size())
		return isBetterSpeltOrLonger(candidate, best);
	// Reached only if spelling and length are equal. An emergency reading gives way to a
	// dictionary word, and any other to a reading whose classifying types ask for capitals.
	return best.Kind == TLexicalSegmentKind::Emergency
	           ? candidate.Kind == TLexicalSegmentKind::Word
	           : candidate.ClassifyingCaseTypes.ContainsAny({Morphology::WCT_Proper, Morphology::WCT_Upper});
}

// Returns null where no suitable segment begins, for instance inside of a word.
const CLexicalSegment* CTextFragmentCollector::FindBestWordSegment(int position) const
{
	const CLexicalSegment* best = nullptr;
	for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
		// Pieces of a compound are passed over, so that a piece is not taken for a word of its
		// own.
		const bool isPart =
			segment->IsCompositePartChecked || segment->LeftCompositePart || segment->RightCompositePart;
		if (!isPart && canBeWordOfFragment(*segment) && (best == nullptr || isBetterWordOfFragment(*segment, *best)))
			best = segment;
	}
	return best;
}

static void takeOverMarksOfReading(CWordLemmatisationInfo& word, const CLexicalSegment& reading)
{
	// The sides look swapped but are not: a segment that is the left part of a compound has the
	// rest of it behind, and a right part has it before.
	word.HasNextCompositePunctuator |= reading.LeftCompositePart;
	word.HasPrevCompositePunctuator |= reading.RightCompositePart;
	word.CanBeGrammatical |= reading.IsSureGrammatical;
	word.IsEmergency |= reading.Kind == TLexicalSegmentKind::Emergency;
	word.IsNumber |= reading.Kind == TLexicalSegmentKind::Number;
}

static void takeOverLemmasOfReading(CWordLemmatisationInfo& word, const CLexicalSegment& reading)
{
	const auto add = [&word](std::u16string_view lemma) { AddOnce(word.Lemmas, lemma); };
	// Without lemmas from the morphology, the single lemma or else the written text stands in, so
	// a reading adds at least one. Lemmas that several readings share are kept once.
	if (reading.MorphologyLemmas.empty())
		add(reading.MorphoLemma.empty() ? reading.Text : reading.MorphoLemma);
	std::ranges::for_each(reading.MorphologyLemmas, add);
}

// Describes one word by all correctly spelt readings of the same stretch, not just by the segment
// that was chosen for the run.
CWordLemmatisationInfo CTextFragmentCollector::CreateWordLemmatisationInfo(const CLexicalSegment& segment) const
{
	CWordLemmatisationInfo word;
	word.Begin = segment.Begin;
	word.End = segment.End;
	word.Text = segment.Text;
	// The marks of the chosen segment are taken apart from the loop, which passes it over if it is
	// misspelt.
	takeOverMarksOfReading(word, segment);
	for (const CLexicalSegment* reading : structure.GetOutgoing(segment.Begin)) {
		if (reading->End == segment.End && !reading->IsSpelledIncorrectly && canBeWordOfFragment(*reading))
			addReading(word, *reading);
	}
	// Happens if no correctly spelt reading covers the stretch. Lemmas is thus never left empty.
	if (word.Lemmas.empty())
		word.Lemmas.push_back(word.Text);
	// Has to come after the readings, since any of them may have marked the word as an emergency.
	word.IsRareForm = segment.IsRare && !word.IsEmergency;
	word.CanBeComposite = isCoveredByShorter(segment);
	return word;
}

void CTextFragmentCollector::addReading(CWordLemmatisationInfo& word, const CLexicalSegment& reading) const
{
	word.Readings.push_back(&reading);
	takeOverMarksOfReading(word, reading);
	takeOverLemmasOfReading(word, reading);
	word.IsProperNamePrefix |= isPrefix(reading);
	word.IsMorphological |= !reading.MorphoLemma.empty() && !reading.IsPseudolemmatized;
	// An InternalBegin of -1 means that there is none, so it is ruled out before the comparison,
	// which it would otherwise pass.
	word.IsPluralFormInBrackets |= reading.InternalBegin != -1 && reading.InternalBegin < reading.Begin;

	word.CaseTypes = word.CaseTypes | reading.CaseTypes;
	// A reading that exists only as part of idioms says how the word is written here, but not
	// which capitals are usual for it.
	if (!reading.HasOnlyIdiomaticLexemes())
		word.ClassifyingCaseTypes = word.ClassifyingCaseTypes | reading.ClassifyingCaseTypes;
	const bool allowsAnyCapitals = reading.Lemma == LexicalClassForeignWord ||
	                               reading.Kind == TLexicalSegmentKind::Acronym ||
	                               reading.Kind == TLexicalSegmentKind::Initials;
	// For foreign words, acronyms and initials no spelling counts as unusual: the capitals as
	// written are added to the classifying ones.
	if (allowsAnyCapitals)
		word.ClassifyingCaseTypes = word.ClassifyingCaseTypes | reading.CaseTypes;
}

// Tells whether a chain of at least two shorter segments leads from the begin of the segment to
// its end. For a segment from 0 to 10 with parts 0-4 and 4-10, position 4 is noted first, and the
// part that begins there reaches 10.
bool CTextFragmentCollector::isCoveredByShorter(const CLexicalSegment& segment) const
{
	CDynamicBitSet reached; // counted from the segment's begin
	for (int position = segment.Begin; position < segment.End; ++position) {
		const bool isInside = position > segment.Begin;
		// Arcs lead forwards and positions are visited in ascending order, so all ways to a
		// position are known when its turn comes.
		if (isInside && !reached.Contains(position - segment.Begin))
			continue;
		for (const CLexicalSegment* part : structure.GetOutgoing(position)) {
			if (part->End < segment.End)
				reached.Add(part->End - segment.Begin);
			else if (isInside && part->End == segment.End)
				return true;
		}
	}
	return false;
}

CCapitalizedTextFragment CTextFragmentCollector::createFragment(const CWordRun& run)
{
	CArray<CWordLemmatisationInfo>& words = wordsOfFragments.emplace_back();
	words.reserve(run.size());
	for (const CLexicalSegment* segment : run)
		words.push_back(CreateWordLemmatisationInfo(*segment));
	// Made after the list is filled, because the fragment refers to these words and the title
	// marks are written through it.
	const CCapitalizedTextFragment fragment(words);
	if (prefixGrammeme != UndefinedGrammeme)
		SetProperNamePrefixFlags(fragment);
	return fragment;
}

// --- Titles

bool CTextFragmentCollector::isPrefix(const CLexicalSegment& segment) const
{
	const auto hasGrammeme = [this](const auto* object) {
		const auto grammemes = object->GetClassifyingGrammemes();
		return std::ranges::find(grammemes, prefixGrammeme) != grammemes.end();
	};
	const auto isTitle = [&](const CLexeme* lexeme) {
		// A lexeme is a title by its own grammemes or by those of the class of any of its
		// variants.
		return hasGrammeme(lexeme) || std::ranges::any_of(lexeme->GetLexicalVariants(), [&](std::int32_t variant) {
				   return hasGrammeme(dictionary.GetClass(variant));
			   });
	};
	return prefixGrammeme != UndefinedGrammeme && std::ranges::any_of(segment.Lexemes, isTitle);
}

// Returns the first blank or title in the list. Null means that something else stands here, or
// nothing at all.
const CLexicalSegment* CTextFragmentCollector::findPrefixOrSpace(const CLexicalStructure::CArcs& segments) const
{
	const auto found = std::ranges::find_if(segments, [this](const CLexicalSegment* segment) {
		return segment->Kind == TLexicalSegmentKind::Space ||
		       (!segment->IsSpelledIncorrectly && segment->IsWordLike() && isPrefix(*segment));
	});
	return found != segments.end() ? *found : nullptr;
}

// Goes back over blanks until a title or something else turns up, but not beyond the stretch. In
// "Dr.  Smith" both blanks are crossed before "Dr." is found.
bool CTextFragmentCollector::HasProperNamePrefixBefore(int position) const
{
	while (position > stretchBegin) {
		const CLexicalSegment* const found = findPrefixOrSpace(structure.GetIncoming(position));
		// Of the two things that can be found, only the title is word-like, so a blank goes on to
		// the next turn.
		if (found == nullptr || found->IsWordLike())
			return found != nullptr;
		position = found->Begin;
	}
	return false;
}

bool CTextFragmentCollector::HasProperNamePrefixAfter(int position) const
{
	while (position < stretchEnd) {
		const CLexicalSegment* const found = findPrefixOrSpace(structure.GetOutgoing(position));
		if (found == nullptr || found->IsWordLike())
			return found != nullptr;
		position = found->End;
	}
	return false;
}

// Inside of the fragment neighbours look at each other; the first and the last word look out into
// the text. The fragment must have at least one word.
void CTextFragmentCollector::SetProperNamePrefixFlags(const CCapitalizedTextFragment& fragment) const
{
	const std::span words = fragment.Words;
	for (std::size_t i = 1; i < words.size(); ++i) {
		words[i - 1].HasProperNamePrefixRight = words[i].IsProperNamePrefix;
		words[i].HasProperNamePrefixLeft = words[i - 1].IsProperNamePrefix;
	}
	words.front().HasProperNamePrefixLeft = HasProperNamePrefixBefore(fragment.Begin);
	words.back().HasProperNamePrefixRight = HasProperNamePrefixAfter(fragment.End);
}

// A name that has a title once has it throughout the text.
void CTextFragmentCollector::PropagateProperNamePrefixes()
{
	const auto inSmallLetters = [](CUnicodeString lemma) {
		lemma.MakeLower();
		return lemma;
	};
	// Two passes, because a title at a later mention also has to reach the earlier ones. Marks set
	// in the second pass add no lemmas to the set, so a title does not spread from word to word
	// through shared lemmas.
	CStringSet titled;
	for (const CWordLemmatisationInfo& word : wordsOfFragments | std::views::join) {
		if (word.IsNextToPrefix()) {
			for (const std::u16string_view lemma : word.Lemmas)
				titled.insert(inSmallLetters(lemma));
		}
	}
	if (titled.empty())
		return;
	const auto isTitled = [&](std::u16string_view lemma) { return titled.contains(inSmallLetters(lemma)); };
	for (CWordLemmatisationInfo& word : wordsOfFragments | std::views::join) {
		// Both sides are set, as there is no telling on which side the title would stand. Titles
		// themselves are left out.
		if (!word.IsNextToPrefix() && !word.IsProperNamePrefix && std::ranges::any_of(word.Lemmas, isTitled))
			word.HasProperNamePrefixLeft = word.HasProperNamePrefixRight = true;
	}
}

// --- The capitals that sentences and brackets ask for

static SembraEngine::TTextCapitalization getCapitalsImposedBy(const CLexicalSegment& segment)
{
	SembraEngine::TTextCapitalization capitals = SembraEngine::TC_Normal;
	// Ignorable brackets ask for nothing, whatever their constructions say.
	if (!segment.BracketedConstructions.empty() && segment.Lemma == LexicalClassIgnorableBrackets)
		return capitals;
	for (const CBracketedConstruction* construction : segment.BracketedConstructions)
		capitals = std::max(capitals, construction->GetCapitalization());
	// The lowest bit set gives the capitalisation: bits 110 give 1, and bits 100 give 2. Zero is
	// excluded, since it has no such bit and the count would be the width of the type.
	if (const std::uint32_t written = segment.BracketedConstructionsCapitalization.Bits(); written != 0)
		capitals = std::max(capitals, static_cast<SembraEngine::TTextCapitalization>(std::countr_zero(written)));
	return capitals;
}

// Most sentences ask at their begin only, so segments are looked at no further than needed.
auto CTextFragmentCollector::getSurroundingCapitalization(int position) -> TCapitalization
{
	// Marks are made as far as the position asked for, and firstUnmarked remembers how far that
	// is, so no position is worked through twice in a stretch. The position must lie inside of the
	// current stretch.
	for (; firstUnmarked <= position; ++firstUnmarked) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(firstUnmarked)) {
			// A path that leaps over the begin of the stretch need not pass its end.
			if (segment->End > stretchEnd)
				continue;
			const TCapitalization capitals = getCapitalsImposedBy(*segment);
			// A bracket around a single segment says nothing about the text, unless it is a main
			// sentence.
			if (capitals != SembraEngine::TC_Normal && (segment->IsMainSentence || !hasSingleSegmentAsCore(*segment)) &&
			    !isBoundInsideOfWord(*segment))
				MarkSurroundingCapitalization(*segment, capitals);
		}
	}
	return surrounding[position - stretchBegin];
}

bool CTextFragmentCollector::hasSingleSegmentAsCore(const CLexicalSegment& segment) const
{
	// Overlays do not count as a core, since they are themselves built around other segments.
	return std::ranges::any_of(structure.GetOutgoing(segment.InternalBegin), [&](const CLexicalSegment* core) {
		return core->End == segment.InternalEnd && !core->IsOverlay();
	});
}

// A sentence that begins behind "Dr." may be none, and says nothing about the capital that follows.
bool CTextFragmentCollector::isBoundInsideOfWord(const CLexicalSegment& segment) const
{
	const auto hasWordFromBefore = [this](int position, int end) {
		return std::ranges::any_of(structure.GetIncoming(end), [position](const CLexicalSegment* word) {
			return DictionaryWordSegmentKinds.Contains(word->Kind) && !word->IsSpelledIncorrectly &&
			       word->Begin < position;
		});
	};
	// Looks at what closes before the segment. In "Dr. Smith" a sentence may end with its core at
	// 2 and its dot at 3; the word "Dr." runs from 0 to 3 across that core end, so the dot belongs
	// to the word.
	const int previousEnd = structure.SkipBackwardOverKinds(SpaceSegmentKinds, segment.Begin);
	int previousCoreEnd = previousEnd;
	for (const CLexicalSegment* previous : structure.GetIncoming(previousEnd)) {
		if (previous->IsOverlay())
			previousCoreEnd = std::min(previousCoreEnd, previous->InternalEnd);
	}
	// The second case is a closing sign that ends a word begun before the core, as in "name(s)":
	// the core lies from 5 to 6, the word from 0 to 7.
	return (previousCoreEnd < previousEnd && hasWordFromBefore(previousCoreEnd, previousEnd)) ||
	       (segment.InternalEnd < segment.End && hasWordFromBefore(segment.InternalBegin, segment.End));
}

void CTextFragmentCollector::MarkSurroundingCapitalization(const CLexicalSegment& segment, TCapitalization capitals)
{
	for (int position = segment.InternalBegin; position < segment.InternalEnd; ++position) {
		TCapitalization& marked = surrounding[position - stretchBegin];
		// Where sentences and brackets overlap, the stronger demand stays, whichever is marked
		// first.
		marked = std::max(marked, capitals);
		if (capitals != SembraEngine::TC_FirstCap)
			continue;
		// A first capital concerns nothing behind the first dictionary word. Signs and blanks
		// before that word are marked as well, while other capitalisations cover the whole inside.
		const CLexicalSegment* const word = FindBestWordSegment(position);
		if (word != nullptr && DictionaryWordSegmentKinds.Contains(word->Kind))
			return;
	}
}

// --- Runs of capitalised words

constexpr CLexicalSegmentKindSet KindsOfCapitalizedWords = {
	TLexicalSegmentKind::Word,    TLexicalSegmentKind::RigidForm, TLexicalSegmentKind::Emergency,
	TLexicalSegmentKind::Acronym, TLexicalSegmentKind::Initials,
};

// Leaves the ways of writing a run that the word fits, and answers whether any is left.
static bool UpdateCapitalizationCandidates(const CLexicalSegment& word, CTextCapitalizations& candidates, bool isFirst)
{
	using enum Morphology::TWordCaseType;
	const CWordCaseTypes written = word.CaseTypes;
	// Without case types there is nothing to judge, so the word fits no way of writing.
	if (written.IsEmpty())
		return false;
	// Capitals throughout fit both ways, so "NATO" leaves the choice open until a word such as
	// "Summit" rules out AllCaps.
	if (written.Contains(WCT_Upper))
		return true;
	const bool isProper = written.Contains(WCT_Proper);
	const bool beginsWithCapitals =
		(isProper && word.Text.find(u' ') == CUnicodeString::npos) || written.Contains(WCT_ProperAndOccasionalProper);
	// The later part of a compound may be written small, but not as the first word of the run.
	if (!beginsWithCapitals && (isFirst || !word.RightCompositePart))
		candidates.Remove(SembraEngine::TC_AllFirstCap);
	// A single capital letter such as "A" fits both ways; any longer word with just a first
	// capital rules out AllCaps.
	if (!isProper || word.Text.size() != 1)
		candidates.Remove(SembraEngine::TC_AllCaps);
	return !candidates.IsEmpty();
}

static bool surelyBeginsWithCapital(const CLexicalSegment* word)
{
	// A word that may also be written small, or is capitalised just occasionally, proves nothing.
	return !word->CaseTypes.IsEmpty() &&
	       !word->CaseTypes.ContainsAny({Morphology::WCT_Lower, Morphology::WCT_OccasionalProper});
}

// Asked at every position.
static bool mayBeginRun(const CLexicalStructure::CArcs& segments)
{
	using enum Morphology::TWordCaseType;
	constexpr CWordCaseTypes capitalized = {WCT_Proper, WCT_Upper, WCT_ProperAndOccasionalProper};
	// A cheap test that spares most of the work. It looks at all readings, so the first word
	// chosen afterwards may still be refused.
	for (const CLexicalSegment* segment : segments) {
		if (segment->CaseTypes.ContainsAny(capitalized))
			return true;
	}
	return false;
}

auto CTextFragmentCollector::CollectCapitalizedFragments() -> CFragments
{
	CFragments fragments;
	forEachStretch([&] { CollectFragmentsInStretch(fragments); });
	// Waits for the last stretch, since a title there also counts for names in the first.
	PropagateProperNamePrefixes();
	return fragments;
}

void CTextFragmentCollector::CollectFragmentsInStretch(CFragments& fragments)
{
	// The marks are counted from the begin of the stretch, so they and firstUnmarked have to start
	// anew with each one.
	surrounding.assign(stretchEnd - stretchBegin, SembraEngine::TC_Normal);
	firstUnmarked = stretchBegin;
	// A row like "1st 2nd 3rd" makes no fragment, and is not read anew from each of its words.
	int endOfVainRun = stretchBegin;
	for (int position = stretchBegin; position < stretchEnd; ++position) {
		if (!mayBeginRun(structure.GetOutgoing(position)))
			continue;
		const CLexicalSegment* const first = findFirstWord(position);
		CTextCapitalizations candidates = {SembraEngine::TC_AllFirstCap, SembraEngine::TC_AllCaps};
		// Inside of a run that came to nothing, a new one may begin only at a word that surely has
		// a capital. Without this a long row would be read to its end from every word.
		if (first == nullptr || !UpdateCapitalizationCandidates(*first, candidates, true) ||
		    (position < endOfVainRun && !surelyBeginsWithCapital(first)))
			continue;
		CWordRun run;
		run.push_back(first);
		extendRun(run, candidates);
		if (std::ranges::none_of(run, surelyBeginsWithCapital)) {
			endOfVainRun = run.back()->End;
			continue;
		}
		fragments.push_back(createCapitalizedFragment(run));
		// The search goes on behind the fragment, so no later run begins inside of it.
		position = fragments.back().End;
	}
}

// An abbreviated title is no part of the name behind it.
const CLexicalSegment* CTextFragmentCollector::findFirstWord(int position) const
{
	const CLexicalSegment* best = nullptr;
	for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
		// Only titles written with a dot are left out; a title spelt in full may begin a run.
		if (KindsOfCapitalizedWords.Contains(segment->Kind) && !(segment->Text.ends_with(u'.') && isPrefix(*segment)) &&
		    (best == nullptr || isBetterSpeltOrLonger(*segment, *best)))
			best = segment;
	}
	return best;
}

// A separator, else the longest word or the shortest number.
const CLexicalSegment* CTextFragmentCollector::findContinuation(int position) const
{
	const CLexicalSegment* best = nullptr;
	for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
		// A separator wins over whatever else begins here, even if a word or number was met before
		// it.
		if (segment->IsSeparator())
			return segment;
		const bool isNumber = segment->Kind == TLexicalSegmentKind::Number;
		if (!isNumber && !KindsOfCapitalizedWords.Contains(segment->Kind))
			continue;
		// Numbers grow the other way: if spelling is equal, the shorter one wins, so that a run
		// takes no more of a row of figures than it must.
		if (best == nullptr || (isNumber && segment->IsSpelledIncorrectly == best->IsSpelledIncorrectly
		                            ? segment->Text.size() < best->Text.size()
		                            : isBetterSpeltOrLonger(*segment, *best)))
			best = segment;
	}
	return best;
}

// Adds words to the run as long as they leave at least one way of writing. The candidates are a
// copy, narrowed from word to word, and the caller's set stays as the first word left it.
void CTextFragmentCollector::extendRun(CWordRun& run, CTextCapitalizations candidates) const
{
	bool followsBlank = false;
	for (int position = run.back()->End; position < stretchEnd;) {
		const CLexicalSegment* const next = findContinuation(position);
		if (next == nullptr)
			return;
		const bool isBlank = SpaceAndLineBreakSegmentKinds.Contains(next->Kind);
		if (next->IsSeparator()) {
			// Blanks, dashes and slashes are crossed but not stored, so a run that stops behind
			// one still ends with its last word.
			if (!isBlank && !joinsPartsOfName(*next))
				return;
		} else if (next->Kind == TLexicalSegmentKind::Number) {
			// "A4" and "Big Blue 7" are names; in "May 7" the number stands for itself.
			if (run.back()->Kind == TLexicalSegmentKind::Number || (run.size() == 1 && followsBlank))
				return;
			run.push_back(next);
		} else if (!next->CaseTypes.IsEmpty() || !DictionaryWordSegmentKinds.Contains(next->Kind)) {
			// A dictionary word without case types does not get here: it is stepped over, and
			// neither joins the run nor ends it.
			if (!UpdateCapitalizationCandidates(*next, candidates, false))
				return;
			run.push_back(next);
		}
		followsBlank = isBlank;
		position = next->End;
	}
}

CCapitalizedTextFragment CTextFragmentCollector::createCapitalizedFragment(const CWordRun& run)
{
	CCapitalizedTextFragment fragment = createFragment(run);
	// Reads the marks of the current stretch, so the fragment has to be made before the walk moves
	// on.
	const TCapitalization imposed = getSurroundingCapitalization(fragment.Begin);
	fragment.SurroundingSentenceCapitalisation = imposed;
	fragment.IsBeginingOfTheSentence = imposed == SembraEngine::TC_FirstCap;
	// The run is a full sentence if an overlay with exactly its bounds is written in the
	// capitalisation that was imposed.
	fragment.IsFullSentence = std::ranges::any_of(structure.GetOutgoing(fragment.Begin), [&](const auto* overlay) {
		return overlay->IsOverlay() && overlay->End == fragment.End &&
		       overlay->BracketedConstructionsCapitalization.Contains(imposed);
	});
	return fragment;
}

// --- Runs of formatted words

auto CTextFragmentCollector::CollectFormattedFragments() -> CFragments
{
	CFragments fragments;
	// In a text with a single style nothing can stand out, so the walk is spared.
	if (structure.AnalysedText.Styles.size() > 1)
		forEachStretch([&] { collectFormattedFragmentsInStretch(fragments); });
	return fragments;
}

int CTextFragmentCollector::getStyle(int begin, int end) const
{
	// Styles are counted from the begin of the text, positions from that of the structure.
	return structure.AnalysedText.GetDominantStyle(begin - structure.GetBegin(), end - structure.GetBegin());
}

// None at the end of the stretch.
const CLexicalSegment* CTextFragmentCollector::findNextWord(int position) const
{
	// Goes on one position at a time, so blanks and whatever else begins no word are passed over.
	for (; position < stretchEnd; ++position) {
		if (const CLexicalSegment* const word = FindBestWordSegment(position))
			return word;
	}
	return nullptr;
}

void CTextFragmentCollector::collectFormattedFragmentsInStretch(CFragments& fragments)
{
	// What is plain is settled for each stretch by its dominant style, so a stretch set wholly in
	// another colour yields nothing.
	const int plainStyle = getStyle(stretchBegin, stretchEnd);
	const CLexicalSegment* word = findNextWord(stretchBegin);
	while (word != nullptr) {
		const int style = getStyle(word->Begin, word->End);
		// Only another colour or font name makes a word stand out; other differences of style are
		// ignored.
		if (style == CEngineTextWithFormatting::NoStyle ||
		    (CompareStyles(structure.AnalysedText, plainStyle, style) & (SD_Color | SD_Name)) == 0) {
			word = findNextWord(word->End);
			continue;
		}
		// The first word decides for the whole run, and a single character counts as capitals.
		const bool isAllCaps = word->CaseTypes.Contains(Morphology::WCT_Upper) || word->Text.size() <= 1;
		CWordRun run;
		do {
			run.push_back(word);
			// The word that ends the run is kept for the outer loop, which may begin the next run
			// with it. The run has at least one word, as its first is added before any test.
			word = findNextWord(word->End);
		} while (word != nullptr && getStyle(word->Begin, word->End) == style);
		fragments.push_back(createFragment(run));
		fragments.back().Capitalization = isAllCaps ? SembraEngine::TC_AllCaps : SembraEngine::TC_AllFirstCap;
	}
}
