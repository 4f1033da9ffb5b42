/*
 * Cuts an interval into main sentences by end marks, line breaks, capitals and spacing, and adds
 * each as a bracketed phrase to the lexical structure. DivideWithoutDictionary visits possible
 * starts in rising order, FindSentencesFrom proposes ends for a start, and each proposed end
 * becomes a possible start in turn, so doubtful ends give overlapping alternatives. An end
 * accepted by IsSureSentenceEnd replaces the doubtful ones before it. The class keeps references
 * to the context and the interval, which must outlive it.
 */
#include "lexical/sentences/DictionaryFreeDivision.h"

#include "base/DynamicBitSet.h"
#include "foundation/Constants.h"
#include "lexical/sentences/SentenceSigns.h"
#include "lexical/sentences/TextInterval.h"

namespace {

class CDictionaryFreeDivision {
public:
	CDictionaryFreeDivision(const CSentenceFindingContext& context, const CTextInterval& interval)
		: context(context), structure(context.Structure), interval(interval)
	{
	}

	void DivideWithoutDictionary() const
	{
		// Offsets count from interval.Begin. Ends lie behind their starts, so one upward pass also
		// meets the offsets added on the way.
		CDynamicBitSet reached;
		reached.Add(0);
		for (int offset = 0; offset != -1; offset = reached.FindNext(offset + 1)) {
			const int position = interval.Begin + offset;
			if (position >= interval.End)
				break;
			if (const CLexicalSegment* blank = findBlank(position)) {
				reached.Add(blank->End - interval.Begin);
				continue;
			}
			const CXmlLogNodeScope node = context.Log.OpenNode(u"Position", position);
			// The ends are gathered in a list of their own before the first is added, since
			// addSentence changes the structure that the search walks over.
			for (const CSentence& sentence : FindSentencesFrom(position)) {
				addSentence(position, sentence);
				reached.Add(sentence.End - interval.Begin);
			}
		}
	}

private:
	struct CSentence {
		// Where the inside stops and the closing mark begins; equal to End when the mark belongs
		// to the inside.
		int InternalEnd;
		int End;
	};
	using CSentences = CShortArray<CSentence, 10>;

	const CSentenceFindingContext& context;
	CLexicalStructure& structure;
	const CTextInterval& interval;

	const CLexicalSegment* findBlank(int position) const
	{
		const CLexicalStructure::CArcs& segments = structure.GetOutgoing(position);
		const auto found = std::find_if(segments.begin(), segments.end(), [this](const CLexicalSegment* segment) {
			return SpacingSegmentKinds.Contains(segment->Kind) && segment->End <= interval.End;
		});
		return found != segments.end() ? *found : nullptr;
	}

	static bool isEndMark(const CLexicalSegment& segment)
	{
		// Three dots count as one mark; other texts of more than one character don't count.
		return segment.Kind == TLexicalSegmentKind::Punctuator &&
		       (segment.Text == u"..." || (segment.Text.size() == 1 && SentenceEndMarks.Contains(segment.Text[0])));
	}

	const CLexicalSegment* findEndSegment(int position) const
	{
		const CLexicalStructure::CArcs& segments = structure.GetOutgoing(position);
		const auto found = std::find_if(segments.begin(), segments.end(), [this](const CLexicalSegment* segment) {
			return segment->End <= interval.End &&
			       (segment->Kind == TLexicalSegmentKind::LineBreak || isEndMark(*segment));
		});
		return found != segments.end() ? *found : nullptr;
	}

	CSentences FindSentencesFrom(int start) const
	{
		constexpr int maxCount = 10, longSentence = 100;
		CSentences sentences;
		bool isSure = false;
		for (int position = start; position < interval.End; ++position) {
			const CLexicalSegment* const endSegment = findEndSegment(position);
			if (endSegment == nullptr)
				continue;
			// A mark from 20 to 21 gives {20, 21}. If a closing quote follows from 21 to 22, both
			// ends become 22, so mark and quote lie inside the sentence.
			CSentence sentence = {position, endSegment->End};
			if (sentence.End < interval.End &&
			    structure.HasSegmentOfCharacters(ClosingQuoteMarks, sentence.End, sentence.End + 1))
				sentence.InternalEnd = ++sentence.End;
			if (!canEndAt(start, sentence.End))
				continue;
			isSure = IsSureSentenceEnd(sentence.End, *endSegment);
			// A doubtful mark longer than one character, such as three dots, is passed over, while
			// a sure one is taken whatever its length.
			if (isSure)
				sentences.clear();
			else if (endSegment->End - endSegment->Begin > 1)
				continue;
			sentences.push_back(sentence);
			if (isSure || sentences.size() == maxCount || interval.CountWords(start, sentence.End) > longSentence)
				break;
		}
		// After a doubtful last end, the whole rest is offered as a further choice if it is short
		// and the start looks like a beginning. With no end found it is taken without conditions,
		// so the result is never empty.
		const bool isRestLeft = !isSure && !sentences.empty() && sentences.back().End < interval.End;
		if (sentences.empty() ||
		    (isRestLeft && canStartSentence(start) && interval.CountWords(start, interval.End) < longSentence))
			sentences.push_back({interval.End, interval.End});
		return sentences;
	}

	bool canEndAt(int start, int end) const
	{
		// The end of the interval is the limit, so that text behind it is not taken for a
		// continuation.
		const int next = std::min(structure.SkipForwardOverKinds(SpacingSegmentKinds, end), interval.End);
		return !(next < interval.End && IsContinuation(structure, next)) &&
		       !interval.EndsWithForbiddenAbbreviation(end, context.SegmentationRules) &&
		       !interval.IsInsideShortBrackets(start, end);
	}

	bool canStartSentence(int start) const
	{
		// At the begin of the text or behind a paragraph, a sentence may start without a capital.
		const int before = structure.SkipBackwardOverKinds(SpaceSegmentKinds, start);
		return before == structure.GetBegin() ||
		       structure.HasIncomingSegmentOfKinds({TLexicalSegmentKind::Paragraph}, before) ||
		       StartsLikeSentence(start, interval.End);
	}

	bool IsSureSentenceEnd(int next, const CLexicalSegment& endSegment) const
	{
		if (IsNewSentenceStart(structure, next))
			return true;
		// A closing quote puts next one behind endSegment.End. The tests of the mark itself
		// therefore use endSegment.End, and those of what follows use next.
		if (interval.CountCrossingSegments(endSegment.End) > 0)
			return false;
		const CLexicalStructure::CArcs& ending = structure.GetIncoming(endSegment.End);
		if (!std::all_of(ending.begin(), ending.end(), [&endSegment](const CLexicalSegment* segment) {
				return segment == &endSegment || segment->Kind == TLexicalSegmentKind::LineBreak || isEndMark(*segment);
			}))
			return false;
		// An ideographic full stop needs neither a space nor a capital behind it.
		if (std::all_of(ending.begin(), ending.end(), [](const CLexicalSegment* segment) {
				return segment->IsSeparator() &&
			           segment->Text.find_first_not_of(IdeographicFullStop) == segment->Text.npos;
			}))
			return true;

		int position = structure.SkipForwardOverKinds(SpacingSegmentKinds, next);
		if (position >= interval.End)
			return false;
		const CLexicalStructure::CArcs& starting = structure.GetOutgoing(position);
		const auto opener = std::find_if(starting.begin(), starting.end(),
		                                 [](const CLexicalSegment* segment) { return segment->IsSeparator(); });
		if (opener != starting.end()) {
			if ((*opener)->Text.size() != 1 || !InitialQuotesAndDashes.Contains((*opener)->Text[0]))
				return false;
			position = (*opener)->End;
		}
		// Neither spacing nor an opening quote or dash came after the mark, as in "a.B", so the
		// end stays doubtful.
		if (position == next)
			return false;
		const int word = structure.SkipForwardOverKinds(SpacingSegmentKinds, position);
		// The word must begin inside the interval but may reach beyond it, hence the wider limit.
		return word < interval.End && StartsLikeSentence(word, structure.GetEnd());
	}

	// Does a word with a capital follow, perhaps after some punctuation?
	bool StartsLikeSentence(int start, int limit) const
	{
		CDynamicBitSet reached; // distances from the start
		reached.Add(0);
		for (int distance = 0; distance != -1; distance = reached.FindNext(distance + 1)) {
			for (const CLexicalSegment* segment : structure.GetOutgoing(start + distance)) {
				if (segment->End > limit)
					continue;
				if (segment->IsWordLike() && IsCapitalized(*segment))
					return true;
				// Several separators in a row can be passed, but one with trailing punctuation
				// blocks the way, and so does a word without a capital.
				if (segment->IsSeparator() && !TrailingPunctuation.ContainsAny(segment->Text))
					reached.Add(segment->End - start);
			}
		}
		return false;
	}

	void addSentence(int begin, const CSentence& sentence) const
	{
		auto phrase = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::BracketedPhrase, begin, sentence.End);
		phrase->InternalEnd = sentence.InternalEnd;
		phrase->IsMainSentence = true;
		phrase->BracketedConstructionsCapitalization = ComputeCapitalizationSet(structure, begin, sentence.InternalEnd);
		// The structure owns the phrase from here on.
		structure.AddSegment(std::move(phrase));
	}
};

} // namespace

void DivideWithoutDictionary(const CSentenceFindingContext& context, const CTextInterval& interval)
{
	CDictionaryFreeDivision(context, interval).DivideWithoutDictionary();
}
