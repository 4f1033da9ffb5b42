/*
 * Replaces the copy of a sentence in the target by its translation, and attaches to both documents
 * the attributes that tie words and sentences together. The steps build on each other: an error
 * mark may move the begin, placing the text settles the end, linking the words counts them, and
 * the sentence link uses the results. Spans in the sentence count in the analysed text, those in
 * the writer's own list in the copy. A second list leads from the writer's segments back to the
 * sentence's, because copied line breaks are put in between.
 */
#include "base/ObjectRegistry.h"
#include "context/AnalysisStatistics.h"
#include "context/EngineContext.h"
#include "services/translation/SentenceInParallelText.h"

using namespace Text;
using namespace TextAttributes;

namespace {

bool isLineBreak(char16_t character) { return character == u'\r' || character == u'\n' || character == u'\u2028'; }

// Puts the translation of a sentence in place of the copy of its source, and links the two. Offsets count from the
// begins of the documents, spans of segments from the begin of the copy.
class CSentenceWriter {
public:
	// The place of the copy comes from the map and serves to convert spans; targetBegin is where
	// it stands now, since translations before it may have changed the length of the target. With
	// an empty map, a sentence from 100 to 140 has copyBegin 100 and length 40, whatever
	// targetBegin is.
	CSentenceWriter(const CSentenceInParallelText& sentence, const CPageWriting& page, int targetBegin)
		: sentence(sentence),
		  page(page),
		  copyBegin(page.Positions.ToCopy(sentence.SourceBegin)),
		  copyLength(page.Positions.ToCopy(sentence.SourceEnd) - copyBegin),
		  targetBegin(targetBegin)
	{
	}

	int Write()
	{
		reportErrors();
		if (!sentence.TextSegments.empty())
			placeTranslation();
		else
			targetEnd = targetBegin + copyLength;
		// Without segments the copy stays and no word is linked, but the sentence still is.
		markUserTranslations();
		linkWords();
		linkSentence();
		return targetEnd;
	}

private:
	const CSentenceInParallelText& sentence;
	const CPageWriting& page;
	const int copyBegin;
	const int copyLength;
	int targetBegin;
	int targetEnd = 0;

	static constexpr int LineBreak = -1;
	CArray<CTargetTextSegment> segments;
	CArray<int> origins; // the index of each segment in the sentence, or LineBreak
	int linkCount = 0;

	// --- The text

	void setAttribute(ITextDocument& document, std::u16string_view name, const CPtr<IObject>& attribute, int begin,
	                  int end) const
	{
		document.SetRangeAttribute(name, attribute, *document.GetPosition(begin), *document.GetPosition(end));
	}

	void reportErrors()
	{
		CEngineStatistics& statistics = GetCurrentEngineContext().Statistics;
		const CSentenceFlags& flags = sentence.Flags;
		if (!statistics.IsOn || (!flags.HasAnalysisError && !flags.HasSynthesisError))
			return;
		const CPtr<ITextPosition> begin = page.Target.GetPosition(targetBegin);
		// The begin moves behind the star, from 50 to 51, so that neither the replacement nor the
		// links take it in.
		targetBegin = page.Target.ReplaceText(*begin, *begin, u"*")->GetOffset();
		if (flags.HasAnalysisError)
			statistics.AddDebugAttribute(u"AnalysisError");
		if (flags.HasSynthesisError)
			statistics.AddDebugAttribute(u"SynthesisError");
	}

	void placeTranslation()
	{
		const CTextPositionMap& text = page.Positions.Text;
		for (CTargetTextSegment segment : sentence.TextSegments) {
			// The way back leads from the analysed text to the document, then to the copy. Say the
			// sentence begins at 90 in the analysed text, after five signs of markup in the
			// document: offset 5 is 95, then 100, then 95 in the copy, and 5 again from copyBegin
			// 90.
			if (segment.SourceFrom >= 0) {
				const int from = text.GetOldBegin(sentence.ConvertedSourceBegin + segment.SourceFrom);
				const int to = text.GetOldEnd(sentence.ConvertedSourceBegin + segment.SourceTo);
				segment.SourceFrom = page.Positions.ToCopy(from) - copyBegin;
				// Keeps the length from becoming negative where the source has vanished from the
				// copy.
				segment.SourceTo = std::max(page.Positions.ToCopy(to) - copyBegin, segment.SourceFrom);
			}
			origins.push_back(static_cast<int>(segments.size()));
			segments.push_back(std::move(segment));
		}
		// Needs the converted spans, to see what is covered and what is nearest, and must come
		// before the replacement, which takes the complete list.
		AddLineBreakSegments();
		targetEnd = page.Target
		                .ReplaceText(*page.Target.GetPosition(targetBegin),
		                             *page.Target.GetPosition(targetBegin + copyLength), segments)
		                ->GetOffset();
	}

	// --- Lines and embedded objects of the source, which no word stands for

	void AddLineBreakSegments()
	{
		const CUnicodeString text = page.Source.GetPlainText(*page.Source.GetPosition(sentence.SourceBegin),
		                                                     *page.Source.GetPosition(sentence.SourceEnd));
		char16_t lastSign = u' '; // that is no blank
		for (int begin = 0, end = 0; begin < text.Length(); begin = end) {
			const char16_t character = text[begin];
			end = begin + 1;
			// Paragraphs never go: both documents have the same ones.
			const bool isKept = character == EmbeddedObject || character == ParagraphSeparator ||
			                    (isLineBreak(character) && (lastSign == u':' || lastSign == u';'));
			if (isKept) {
				// After a colon, two line feeds make one segment, but a carriage return and a line
				// feed make two; blanks don't change the last sign, so the second is kept as well.
				while (end < text.Length() && text[end] == character)
					++end;
				addCopiedSegment(page.Positions.ToCopy(sentence.SourceBegin + begin) - copyBegin,
				                 page.Positions.ToCopy(sentence.SourceBegin + end) - copyBegin,
				                 std::u16string_view(text).substr(begin, end - begin));
			}
			if (!IsUnicodeSpace(character))
				lastSign = character;
		}
	}

	void addCopiedSegment(int from, int to, std::u16string_view text)
	{
		const auto overlaps = [&](const CTargetTextSegment& segment) {
			return segment.SourceFrom >= 0 && segment.SourceFrom < to && from < segment.SourceTo;
		};
		// Nothing is added where the sign is missing from the copy or a segment already covers it.
		// Ends are exclusive: a segment from 3 to 6 leaves 6 to 7 free.
		if (from == to || std::ranges::any_of(segments, overlaps))
			return;
		const int place = findPlaceForCopy(from, to);
		segments.insert(segments.begin() + place, {from, to, true, text});
		origins.insert(origins.begin() + place, LineBreak);
	}

	// Beside the segment whose source is nearest.
	int findPlaceForCopy(int from, int to) const
	{
		const int end = static_cast<int>(segments.size());
		if (from == 0)
			return 0;
		if (to == copyLength)
			return end;
		// For a break from 10 to 11, a source from 11 to 15 has gap 0 and one from 0 to 9 has gap
		// 1, so the break goes before the former. Equal gaps put it behind the previous one; if no
		// segment has a source, it goes to the end.
		int next = end, previous = end, nextGap = INT_MAX, previousGap = INT_MAX;
		for (int i = 0; i < end; ++i) {
			const CTargetTextSegment& segment = segments[i];
			if (segment.SourceFrom < 0)
				continue;
			if (segment.SourceFrom >= to && segment.SourceFrom - to < nextGap) {
				next = i;
				nextGap = segment.SourceFrom - to;
			} else if (segment.SourceTo <= from && from - segment.SourceTo < previousGap) {
				previous = i;
				previousGap = from - segment.SourceTo;
			}
		}
		if (nextGap < previousGap)
			return next;
		return previous != end ? previous + 1 : end;
	}

	// --- Links

	// Calls action(index in the sentence, begin, end) for each segment that the sentence has itself.
	template <class TAction>
	void forEachSegment(TAction action) const
	{
		// Offsets are summed up from the begin, so they hold only while the target has the
		// segments in a row as they were placed. A copied one counts with its span, not with its
		// text. From 50, a copy of 0 to 4 and a word of six signs give 50 to 54 and 54 to 60.
		int begin = targetBegin;
		for (std::size_t i = 0; i < segments.size(); ++i) {
			const CTargetTextSegment& segment = segments[i];
			const int end =
				begin + (segment.ShouldCopyText ? segment.SourceTo - segment.SourceFrom : segment.Text.Length());
			if (origins[i] != LineBreak)
				action(origins[i], begin, end);
			begin = end;
		}
	}

	void markUserTranslations() const
	{
		const auto mark = [this](int value, int begin, int end) {
			page.Target.SetIntegerAttribute(UserTranslation, value, *page.Target.GetPosition(begin),
			                                *page.Target.GetPosition(end));
		};
		// The whole sentence comes first, or this would wipe out the marks of single segments.
		mark(0, targetBegin, targetEnd);
		forEachSegment([&](int index, int begin, int end) {
			if (sentence.UserTranslationSegments.Contains(index))
				mark(1, begin, end);
		});
	}

	void linkWords()
	{
		const CTextPositionMap& text = page.Positions.Text;
		forEachSegment([&](int index, int begin, int end) {
			// This is the sentence's own segment, not the converted one: its span counts in the
			// analysed text, where the map to the document starts.
			const CTargetTextSegment& segment = sentence.TextSegments[index];
			const CWordTranslationVariants* const variants = sentence.WordVariants[index].get();
			if (variants == nullptr || segment.SourceFrom >= segment.SourceTo)
				return;
			const CPtr<IObject> link = makeWordLink(*variants);
			setAttribute(page.Source, WordInParallelText, link,
			             text.GetOldBegin(sentence.ConvertedSourceBegin + segment.SourceFrom),
			             text.GetOldEnd(sentence.ConvertedSourceBegin + segment.SourceTo));
			setAttribute(page.Target, WordInParallelText, link, begin, end);
			++linkCount;
		});
	}

	static CPtr<IObject> makeWordLink(const CWordTranslationVariants& variants)
	{
		const auto link = CreateObject<IWordInParallelText>(WordInParallelText);
		for (const CTargetWord::CVariant& variant : variants.Variants)
			link->AddVariant(variant.SourceClassTarvikId, variant.SourceClassName, variant.Text);
		link->SetWord({.Language = GetCurrentEngineContext().Source().Language,
		               .SourceText = std::u16string(variants.SourceText),
		               .Transliteration = std::u16string(variants.Transliteration),
		               .SourceLemma = std::u16string(variants.SourceLemma),
		               .SourcePartOfSpeech = variants.SourcePartOfSpeech});
		return link;
	}

	void linkSentence() const
	{
		const auto link = CreateObject<ISentenceInText>(SentenceInText);
		const auto findId = [this](const CSentenceAnalysisStatistics* statistics) {
			const auto found = page.Ids.find(statistics);
			return found != page.Ids.end() ? std::optional(found->second) : std::nullopt;
		};
		const bool isCounted = sentence.WordCount != CSentenceInParallelText::UnknownWordCount;
		// A sentence without an id goes by its offset in the document; without a known word count,
		// the number of linked words serves.
		link->SetSentence(findId(sentence.Statistics).value_or(sentence.SourceBegin),
		                  isCounted ? sentence.WordCount : linkCount, sentence.TMBaseName);
		link->Flags() = sentence.Flags;
		// Must follow the copying of the flags, which would overwrite it.
		link->Flags().IsWrittenByUpdate = page.IsUpdate;
		if (sentence.Statistics != nullptr) {
			for (const CSentenceAnalysisStatistics* const linked : sentence.Statistics->LinkedSentences) {
				// Linked sentences that have no id on this page are left out.
				if (const std::optional<int> id = findId(linked))
					link->AddLinkedSentenceId(*id);
			}
		}
		const auto linkText = [&](TDocumentSide side, ITextDocument& document, int begin, int end) {
			link->SetText(side, *document.GetPosition(begin), *document.GetPosition(end));
			setAttribute(document, SentenceInText, link, begin, end);
		};
		linkText(DS_Source, page.Source, sentence.SourceBegin, sentence.SourceEnd);
		linkText(DS_Target, page.Target, targetBegin, targetEnd);
	}
};

} // namespace

int CSentenceInParallelText::WriteToText(const CPageWriting& page, int targetBegin) const
{
	// Within one document, the replacement would change the very text that is still read as the
	// source.
	Verify(&page.Source != &page.Target, "a text is translated into another document");
	return CSentenceWriter(*this, page, targetBegin).Write();
}
