/*
 * Turns the result of synthesis into a record that can be kept, archived and written later.
 * Filling it walks the target segments in order, finds the source of each in the analysed text and
 * makes the span relative to the sentence. Segments, variants and user translation bits share one
 * index, so they are emptied together and filled in step. Joining the segment texts gives the
 * translation.
 */
#include "services/translation/SentenceInParallelText.h"

#include "context/AnalysisStatistics.h"
#include "semantics/structure/Constituent.h"
#include "semantics/translations/Translation.h"

using namespace Text;

CSentenceInParallelText::CSentenceInParallelText(int begin, int end, std::u16string_view text,
                                                 const CTextPositionMap& positionMap)
	// Markup behind a sentence belongs to it.
	: SourceBegin(positionMap.GetOldBegin(begin)),
	  SourceEnd(positionMap.GetOldBegin(end)),
	  ConvertedSourceBegin(begin),
	  ConvertedSourceEnd(end),
	  SourceText(text)
{
	// Segments cut their source out of this text by offsets from the begin of the sentence, so its
	// length must match.
	Verify(SourceText.Length() == end - begin, "a sentence with another text");
}

CUnicodeString CSentenceInParallelText::GetTargetText() const
{
	CUnicodeString text;
	for (const CTargetTextSegment& segment : TextSegments)
		text += segment.Text;
	return text;
}

// --- From the result of synthesis

namespace {

struct CSourceSpan {
	int Begin;
	int End;
};

CSourceSpan getSpan(const CTargetLexicalSegment& segment)
{
	return {segment.SourceBeginTextPos, segment.SourceEndTextPos};
}

bool isInText(CSourceSpan span)
{
	return span.Begin != CTargetLexicalSegment::NoPosition && span.End != CTargetLexicalSegment::NoPosition;
}

// A compound word stands for all that its parts translate.
CSourceSpan findSpan(const CTargetLexicalSegment& segment, const CTargetWord* word)
{
	// A word at 10 to 14 with a left part at 5 to 9 gets 5 to 14. Parts without a position are
	// passed over, and a word without one gets none from its parts.
	CSourceSpan span = getSpan(segment);
	if (word == nullptr || !isInText(span))
		return span;
	for (const auto* parts : {&word->LeftCompositeParts, &word->RightCompositeParts}) {
		for (const std::unique_ptr<CTargetWord>& part : *parts) {
			if (const CSourceSpan partSpan = getSpan(*part); isInText(partSpan))
				span = {std::min(span.Begin, partSpan.Begin), std::max(span.End, partSpan.End)};
		}
	}
	return span;
}

// What comes from outside of the sentence keeps its text, but has no source here.
CTargetTextSegment MakeTextSegment(const CSentenceInParallelText& sentence, const CTargetLexicalSegment& segment,
                                   const CTargetWord* word)
{
	const CSourceSpan span = findSpan(segment, word);
	// In a sentence from 100 to 140, a word at 110 to 115 gets 10 to 15. One at 95 to 105 crosses
	// the begin and counts as having no source; then nothing is copied, and the segment's own text
	// is used.
	const bool isInside = isInText(span) && sentence.ConvertedSourceBegin <= span.Begin && span.Begin <= span.End &&
	                      span.End <= sentence.ConvertedSourceEnd;
	if (!isInside)
		return {.Text = segment.Text};
	const int from = span.Begin - sentence.ConvertedSourceBegin, to = span.End - sentence.ConvertedSourceBegin;
	return {.SourceFrom = from,
	        .SourceTo = to,
	        .ShouldCopyText = segment.ShouldCopySourceText,
	        .Text = segment.ShouldCopySourceText
	                    ? CUnicodeString(std::u16string_view(sentence.SourceText).substr(from, to - from))
	                    : segment.Text};
}

bool hasDictionaryTranslation(const CTargetWord& word)
{
	return word.Constituent != nullptr &&
	       std::ranges::any_of(word.Constituent->Translations,
	                           [](const CTranslation* translation) { return translation->IsDictionaryTranslation(); });
}

std::unique_ptr<CWordTranslationVariants> makeVariants(const CTargetWord& word)
{
	auto variants = std::make_unique<CWordTranslationVariants>();
	variants->Variants = word.TranslationVariants;
	variants->Transliteration = word.Transliteration;
	variants->SourceText = word.SourceText;
	// The word itself stands in for an empty lemma. Without a constituent that has text info, the
	// lemma stays empty and the part of speech 0.
	if (word.Constituent != nullptr && word.Constituent->TextInfo) {
		const CConstituentTextInfo& info = *word.Constituent->TextInfo;
		variants->SourceLemma = info.Word.MorphoLemma.empty() ? word.SourceText : info.Word.MorphoLemma;
		variants->SourcePartOfSpeech = info.PartOfSpeech;
	}
	return variants;
}

} // namespace

void CSentenceInParallelText::SetFromTargetLexicalStructure(const CTargetLexicalStructure* structure,
                                                            const CSentenceAnalysisStatistics* statistics)
{
	TextSegments.clear();
	WordVariants.clear();
	UserTranslationSegments.Clear();
	Statistics = statistics;
	if (statistics != nullptr)
		WordCount = static_cast<int>(statistics->Words.size());
	// The flags and TMBaseName keep their earlier values here, while the segments are gone, which
	// leaves the copy in the target.
	if (structure == nullptr)
		return;

	TMBaseName = structure->TMBaseName;
	Flags = {.IsTranslatedCorrectly = structure->IsCorrectlyAnalyzed && structure->IsCorrectlySynthesized,
	         .HasAnalysisError = !structure->IsCorrectlyAnalyzed,
	         .HasSynthesisError = !structure->IsCorrectlySynthesized,
	         .IsTMTranslation = structure->IsExactTMTranslation || structure->IsDifferentialTMTranslation,
	         .IsExactTMTranslation = structure->IsExactTMTranslation,
	         .IsAlternativeTranslation = structure->IsAlternativeTranslation};

	CHashMap<int, int> wordsBySource; // only those with variants
	for (const std::unique_ptr<CTargetLexicalSegment>& segment : structure->Segments) {
		const auto* const word = dynamic_cast<const CTargetWord*>(segment.get());
		CTargetTextSegment textSegment = MakeTextSegment(*this, *segment, word);
		// Skipped before an index is given out, so that segments without text leave no gap.
		if (textSegment.Text.empty())
			continue;
		const int index = static_cast<int>(TextSegments.size()), source = textSegment.SourceFrom;
		TextSegments.push_back(std::move(textSegment));
		// Added for segments that are no words, too, to keep the list as long as the segments.
		WordVariants.emplace_back();
		if (word == nullptr)
			continue;

		if (hasDictionaryTranslation(*word))
			UserTranslationSegments.Add(index);
		// A user can't choose for one of several words that translate the same one.
		if (const auto other = wordsBySource.find(source); other != wordsBySource.end()) {
			// Take words at indexes 2 and 5 that both begin at source 10: the second removes the
			// variants at index 2 and gets none itself. The entry stays in the map, so a third one
			// gets none either.
			WordVariants[other->second].reset();
		} else if (!word->TranslationVariants.empty()) {
			wordsBySource.emplace(source, index);
			WordVariants[index] = makeVariants(*word);
		}
	}
}
