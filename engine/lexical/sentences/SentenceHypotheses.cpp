/*
 * Adds other divisions of the text by cutting reachable sentences behind a label or a heading in
 * capitals. The two Make functions look for the place to cut and leave the cutting to
 * SplitSentence, which builds two parts and gives them to addPart for the graph and the list of
 * reachable sentences. That list drives the whole work and also grows during it, so it has to be
 * filled before. A sentence that is given up stays in the graph and only loses its
 * IsReachableSentence.
 */
#include "foundation/Constants.h"
#include "lexical/sentences/SentenceDivision.h"
#include "lexical/sentences/SentenceSigns.h"
#include "modules/letters/Letters.h"

// A label or a heading may stand before a sentence without anything that ends it. Each such place becomes another
// division; the undivided sentence goes if what follows surely begins a new one.
void CSentenceDivision::makeHypotheses()
{
	// The parts of a divided sentence are added to the list, and have their turn in the next round. Each may be nearly
	// as long as the whole, so a row of labels is not followed for ever.
	const auto forEachSentence = [this](auto visit) {
		// The index runs on over the rounds, so no sentence is visited twice. With three sentences
		// of which one is split, round 0 visits 0 to 2 and round 1 visits 3 and 4. The list is
		// read by index because a visit may append to it, which would make iterators invalid.
		constexpr int maxRounds = 8;
		std::size_t i = 0;
		for (int round = 0; round < maxRounds; ++round) {
			for (const std::size_t count = reachableSentences.size(); i < count; ++i) {
				if (canBeSplit(*reachableSentences[i]))
					visit(*reachableSentences[i]);
			}
		}
	};
	{
		// The inner block closes this node before the next one opens; otherwise the headings would
		// be logged inside the labels.
		const CXmlLogNodeScope node =
			log.OpenNode(u"MakeAdditionalNumerationHypothesis", u"AdditionalNumerationHypotheses");
		forEachSentence([this](CBracketedSegment& sentence) { MakeAdditionalNumerationHypothesis(sentence); });
	}
	const CXmlLogNodeScope node = log.OpenNode(u"MakeAdditionalAllCapsHypothesis", u"AdditionalAllCapsHypotheses");
	const int firstWord = interval.Structure.SkipForwardOverKinds(SpacingSegmentKinds, interval.Begin);
	// This starts again at the front of the list, so the parts that the labels produced are tried
	// for headings too.
	forEachSentence([this, firstWord](CBracketedSegment& sentence) {
		// A heading is looked for only at the start of the interval, with spacing before it
		// allowed.
		if (sentence.Begin <= firstWord)
			MakeAdditionalAllCapsHypothesis(sentence);
	});
}

// One word can't be shared between two parts. The reachability is asked for at each visit, because
// an earlier split may have taken it away.
bool CSentenceDivision::canBeSplit(const CBracketedSegment& sentence) const
{
	return sentence.IsReachableSentence && !sentence.HasLeftBracket() &&
	       interval.CountWords(sentence.Begin, sentence.End) > 1;
}

// --- Labels: "1. The cat", "(a) The cat"

const CLexicalSegment* CSentenceDivision::findLabel(const CBracketedSegment& sentence) const
{
	// Numbers with a separator character and "PS" are too common inside a text to be labels
	// everywhere, so they count only where the interval begins. The other signs count at the start
	// of any sentence.
	const bool isFirst = sentence.Begin == interval.Begin;
	const auto isLabel = [&](const CLexicalSegment& segment) {
		if (!segment.IsWordLike() || DictionaryWordSegmentKinds.Contains(segment.Kind) || segment.LeftCompositePart)
			return false;
		if (segment.Lemma == LexicalClassEnumeration)
			return true;
		if (segment.Kind == TLexicalSegmentKind::Emergency && segment.Text.find(u'@') != segment.Text.npos)
			return true;
		if (segment.End == segment.Begin + 1 &&
		    !LettersSets::Letters.Contains(interval.Structure.GetText(segment.Begin, segment.End)[0]))
			return true;
		const bool isNumber = segment.Lemma == LexicalClassNumber || segment.Lemma == LexicalClassRomanNumber;
		return isFirst && ((isNumber && context.Dictionary->SeparatorCharacters().ContainsAny(segment.Text)) ||
		                   segment.Text == u"PS" || segment.Text == u"ps");
	};
	const CLexicalSegment* label = nullptr;
	for (const CLexicalSegment* segment : interval.Structure.GetOutgoing(sentence.Begin)) {
		// The longest label wins, so that the cut doesn't fall inside a longer one; of equally
		// long ones the first stays.
		if (isLabel(*segment) && (label == nullptr || segment->End > label->End))
			label = segment;
	}
	return label;
}

void CSentenceDivision::MakeAdditionalNumerationHypothesis(CBracketedSegment& sentence)
{
	const CLexicalSegment* const label = findLabel(sentence);
	// A label that fills the sentence leaves nothing for a second part.
	if (label == nullptr || label->End >= sentence.InternalEnd)
		return;
	const int start = interval.Structure.SkipForwardOverKinds(SpaceSegmentKinds, label->End);
	// No space was skipped: what follows is joined to the label and is not a new sentence.
	if (start == label->End)
		return;

	constexpr CLexicalSegmentKindSet words =
		DictionaryWordSegmentKinds | CLexicalSegmentKindSet{TLexicalSegmentKind::Emergency};
	bool hasWord = false, hasCapital = false;
	for (const CLexicalSegment* segment : interval.Structure.GetOutgoing(start)) {
		if (!words.Contains(segment->Kind) || segment->End > sentence.InternalEnd)
			continue;
		hasWord = true;
		hasCapital |= IsCapitalized(*segment);
	}
	// After an enumeration that opens the interval a small word will do: "(a) the cat" is cut
	// there, if "(a)" has that lemma. Anywhere else the next word needs a capital, as in "(a) The
	// cat".
	const bool isFirstOfList = label->Lemma == LexicalClassEnumeration && sentence.Begin == interval.Begin;
	if (!hasWord || (!hasCapital && !isFirstOfList))
		return;
	// The split has to come before the old sentence is given up: the parts copy its
	// IsReachableSentence and would be unreachable too.
	SplitSentence(sentence, start);
	if (IsNewSentenceStart(interval.Structure, start)) {
		log.LogSegmentMessage(sentence, u"RemovedOldSentence");
		sentence.IsReachableSentence = false;
	}
}

// --- Headings in capitals: "THE OLD CAT The cat sleeps."

// -1 when there is none.
int CSentenceDivision::findEndOfAllCapsHeading(const CBracketedSegment& sentence) const
{
	using Morphology::WCT_Upper;
	// Both are lengths in characters, spaces included. A heading that begins at 0 has to end at 5
	// or later.
	constexpr int minSentence = 30, minHeading = 5;
	if (sentence.End - sentence.Begin < minSentence)
		return -1;

	// Words that could be written otherwise, and not only because they are grammatical.
	bool hasOrdinaryWord = false, hasUnsureWord = false;
	const CLexicalSegment* last = nullptr;
	// Walks to the first word that isn't in capitals and returns where it begins. In "THE OLD CAT
	// The cat sleeps all day." that is 12, while last, which leaves out spacing, ends at 11. A
	// word without any case types stops the walk as well.
	const auto findEnd = [&] {
		for (int position = sentence.Begin; position < sentence.End; ++position) {
			for (const CLexicalSegment* segment : interval.Structure.GetOutgoing(position)) {
				if (segment->End > sentence.End)
					continue;
				if (segment->IsWordLike()) {
					if (!segment->CaseTypes.Contains(WCT_Upper))
						return position;
					// A row of words that are always written in capitals, such as abbreviations,
					// leaves this false and is no heading.
					hasOrdinaryWord |= !segment->ClassifyingCaseTypes.Contains(WCT_Upper);
					hasUnsureWord |= !segment->IsSureGrammatical;
				}
				if (!SpacingSegmentKinds.Contains(segment->Kind) && !segment->IsOverlay())
					last = segment;
			}
		}
		return sentence.End;
	};
	const int end = findEnd();
	// A comma at the end shows that the phrase goes on, so there is no cut behind it.
	if (!hasOrdinaryWord || !hasUnsureWord || end < sentence.Begin + minHeading ||
	    !interval.Structure.HasIncomingSpace(end) || last == nullptr || last->Text == u",")
		return -1;
	// If a reachable sentence already runs from here to the end of the heading, this division
	// exists, and a split would only double its first part.
	const CSentenceGraph::CArcs& others = graph.GetOutgoing(sentence.Begin);
	const bool isKnown = std::any_of(others.begin(), others.end(), [last](const CBracketedSegment* other) {
		return other->IsReachableSentence && other->End == last->End;
	});
	return isKnown ? -1 : end;
}

void CSentenceDivision::MakeAdditionalAllCapsHypothesis(CBracketedSegment& sentence)
{
	const int start = findEndOfAllCapsHeading(sentence);
	if (start == -1)
		return;
	const CLexicalStructure::CArcs& words = interval.Structure.GetOutgoing(start);
	// The sentence behind the heading must open with a dictionary word written with a capital and
	// lying inside the sentence.
	if (std::none_of(words.begin(), words.end(), [&sentence](const CLexicalSegment* segment) {
			return DictionaryWordSegmentKinds.Contains(segment->Kind) && segment->End <= sentence.End &&
		           segment->CaseTypes.Contains(Morphology::WCT_Proper);
		}))
		return;
	SplitSentence(sentence, start);
	if (IsNewSentenceStart(interval.Structure, start)) {
		log.LogSegmentMessage(sentence, u"DeletedOldSentence");
		sentence.IsReachableSentence = false;
	}
}

// --- Splitting

void CSentenceDivision::SplitSentence(CBracketedSegment& sentence, int position)
{
	// At either edge one of the parts would be empty.
	Verify(sentence.Begin < position && position < sentence.End, "a sentence is split inside");
	log.LogSegmentMessage(sentence, u"SplittingSentence");

	auto first = std::make_unique<CBracketedSegment>();
	first->Begin = sentence.Begin;
	first->InternalBegin = sentence.InternalBegin;
	// The spaces before the cut belong to neither part: "1. The cat" cut at 3 gives a first part
	// from 0 to 2.
	first->End = first->InternalEnd = interval.Structure.SkipBackwardOverKinds(SpaceSegmentKinds, position);
	first->Construction = ChooseConstructionForFirstPart(sentence.Construction);

	auto second = std::make_unique<CBracketedSegment>();
	second->Begin = second->InternalBegin = position;
	// The right bracket, if there is one, stays with the second part, which is why its two ends
	// may differ.
	second->InternalEnd = sentence.InternalEnd;
	second->End = sentence.End;
	second->Construction = sentence.Construction;
	second->ChildrenQuality = sentence.ChildrenQuality;
	for (const CBracketedSegment::CChild& child : sentence.Children) {
		if (child.Segment->Begin > position)
			second->Children.push_back(child);
	}

	for (CBracketedSegment* part : {first.get(), second.get()}) {
		part->IsMainSentence = sentence.IsMainSentence;
		part->IsEmergency = sentence.IsEmergency;
		part->IsReachableSentence = sentence.IsReachableSentence;
		part->BestTreeQuality = sentence.BestTreeQuality;
		// Each part has a first word of its own, so the set of the whole sentence can't be copied.
		// If it doesn't meet the construction's demand, the part is kept with a penalty.
		part->Capitalization = ComputeCapitalizationSet(interval.Structure, part->InternalBegin, part->InternalEnd);
		part->CapitalizationPenalty =
			!RestrictCapitalization(part->Capitalization, part->Construction->GetCapitalization());
	}
	addPart(std::move(first), u"FirstPartOfSplit");
	addPart(std::move(second), u"SecondPartOfSplit");
}

void CSentenceDivision::addPart(std::unique_ptr<CBracketedSegment> part, std::u16string_view caption)
{
	// The pointer is released only once the graph has the arc; after that nothing here frees the
	// part.
	graph.AddArc(part.get());
	CBracketedSegment& added = *part.release();
	// Entering the list is what gives a part its turn in the next round.
	if (added.IsMainSentence)
		reachableSentences.push_back(&added);
	matcher.CountSegment(added);
	log.DumpSegment(added, CSentenceFindingLog::TPassMode::Backward, caption);
}

// One that may stand without a right bracket, if the dictionary has any.
const CBracketedConstruction*
CSentenceDivision::ChooseConstructionForFirstPart(const CBracketedConstruction* construction) const
{
	// One step over a normal lexeme from the initial states must reach a final state, so that a
	// single word can complete the construction. A first part may be no more than a label.
	const auto fits = [](const CBracketedConstruction* candidate) {
		const TConstructionStates behindWord =
			candidate->StepForward(candidate->GetInitialStates(), candidate->GetNormalLexemesTransitions());
		return candidate->GetRightBracket() == UndefinedPunctuator && candidate->IsMainSentence() &&
		       (behindWord & candidate->GetFinalStates()) != 0;
	};
	// The sentence's own construction is preferred, and it is also the fallback when none fits, so
	// the result is null only if the argument was.
	if (fits(construction))
		return construction;
	const auto& constructions = context.Dictionary->BracketedConstructions();
	const auto found = std::find_if(constructions.begin(), constructions.end(), fits);
	return found != constructions.end() ? *found : construction;
}
