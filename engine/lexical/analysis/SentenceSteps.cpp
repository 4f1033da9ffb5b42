/*
 * Removes readings that disagree with the division into sentences, once main sentences are in the
 * structure. One function decides at a single full stop between two readings of the same sentence;
 * the other sweeps the whole structure forwards and then backwards for segments that cross a
 * sentence's bounds. Deleting a segment also deletes the dead ends it leaves, so lists are copied
 * or fetched again around each deletion.
 */
#include "lexical/analysis/SentenceSteps.h"

// With "He came at 5 p.m." the abbreviation is 13–17 with its stop and 13–16 without. Of two main
// sentences 0–17 with the same lemma, the one whose InternalEnd is 16 stays, and the one where it
// is 17 goes.
void FilterAbbreviationAtSentenceEnd(CLexicalStructure& structure, int position)
{
	const CLexicalStructure::CArcs ending = structure.GetIncoming(position); // a copy: some will go
	const auto abbreviation = std::find_if(ending.rbegin(), ending.rend(),
	                                       [](const CLexicalSegment* segment) { return segment->IsWordLike(); });
	if (abbreviation == ending.rend())
		return;
	const CLexicalSegment& word = **abbreviation;
	const CLexicalStructure::CArcs& before = structure.GetIncoming(position - 1);
	// The abbreviation must also be read without the stop, from the same beginning and with the
	// same lemma. Otherwise the stop cannot be spared for the sentence, and nothing is changed.
	if (std::none_of(before.begin(), before.end(), [&word](const CLexicalSegment* segment) {
			return segment->IsWordLike() && segment->Begin == word.Begin && segment->Lemma == word.Lemma;
		}))
		return;

	const auto endsWithStop = [&](const CLexicalSegment& sentence) {
		return std::any_of(ending.begin(), ending.end(), [&](const CLexicalSegment* other) {
			return other->IsMainSentence && other->InternalEnd < other->End && other->Begin < word.Begin &&
			       other->Begin == sentence.Begin && other->Lemma == sentence.Lemma;
		});
	};
	// Collected before anything is deleted, because each test reads the other sentences of the
	// copied list.
	CArray<CLexicalSegment*> superseded;
	std::copy_if(ending.begin(), ending.end(), std::back_inserter(superseded), [&](const CLexicalSegment* sentence) {
		return sentence->IsMainSentence && sentence->InternalEnd >= sentence->End && endsWithStop(*sentence);
	});
	for (CLexicalSegment* sentence : superseded)
		structure.DeleteSegmentWithDeadEnds(sentence);
}

// Of those that the member function gives for the position.
static void deleteCrossing(CLexicalStructure& structure,
                           const CLexicalStructure::CArcs& (CLexicalStructure::*getSegments)(int) const, int position,
                           int border)
{
	for (;;) {
		const CLexicalStructure::CArcs& segments = (structure.*getSegments)(position);
		const auto crossing =
			std::find_if(segments.rbegin(), segments.rend(), [border](const CLexicalSegment* segment) {
				// Strict on both sides: a segment that only touches the border stays.
				return !segment->IsMainSentence && segment->Begin < border && border < segment->End;
			});
		if (crossing == segments.rend())
			return;
		structure.DeleteSegmentWithDeadEnds(*crossing); // may take others with it
	}
}

void deleteSegmentsCrossingSentenceBounds(CLexicalStructure& structure)
{
	// The farthest end of the sentences begun so far. Where readings of a sentence differ in
	// length the longest counts, so a word inside it stays even if it crosses the end of a shorter
	// one.
	int end = structure.GetBegin();
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		structure.PrefetchAhead(position);
		if (structure.GetNode(position) == nullptr)
			continue;
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (segment->IsMainSentence)
				end = std::max(end, segment->End);
		}
		deleteCrossing(structure, &CLexicalStructure::GetOutgoing, position, end);
	}
	// The way back finds what begins in front of a sentence, outside of any other: with a sentence
	// 10–20, a word 8–12 passes the first sweep, since no border is known at 8, and goes here at
	// 12.
	int begin = structure.GetEnd();
	for (int position = structure.GetEnd(); position > structure.GetBegin(); --position) {
		structure.PrefetchBehind(position);
		if (structure.GetNode(position) == nullptr)
			continue;
		for (const CLexicalSegment* segment : structure.GetIncoming(position)) {
			if (segment->IsMainSentence)
				begin = std::min(begin, segment->Begin);
		}
		deleteCrossing(structure, &CLexicalStructure::GetIncoming, position, begin);
	}
}
