/*
 * Joins touching arcs to words and reports those that some part of speech fits better than none.
 * The shared runtime calls joinArcsToWords with a loaded model and a finished sample, whose arcs
 * are sorted. Each stretch that the gap weights hold together is then weighed once for each part
 * of speech.
 */
#include "base/ObjectRegistry.h"
#include "modules/word_break/Runtime.h"

namespace WordBreakNN {

namespace {

// A part of speech must be likelier than having none.
void addIfItHasPartOfSpeech(const CModel& model, std::u16string_view text, int begin, int end,
                            CArray<CWordBreakResult>& words)
{
	const double threshold = CWeigher(model, BT_NoPartOfSpeech).WeighWord(text, begin, end);
	CWordBreakResult word = {.Begin = begin, .End = end, .Score = 0, .Rank = 0};
	for (int partOfSpeech = 0; partOfSpeech < POS_Count; ++partOfSpeech) {
		const double weight = CWeigher(model, partOfSpeech).WeighWord(text, begin, end) - threshold;
		// With 1.5 for none, 2.0 for a noun and 2.5 for a verb, the noun gets 0.5 and the verb
		// wins with 1.0. On a tie the earlier part of speech stays.
		if (weight > word.Score) {
			word.PartOfSpeech = partOfSpeech;
			word.Score = weight;
		}
	}
	word.LogScore = GetLogProbability(word.Score);
	if (word.PartOfSpeech >= 0)
		words.push_back(word);
}

bool isSecondHalfOfCharacter(char16_t unit) { return unit >= 0xDC00 && unit <= 0xDFFF; }

// Arcs that touch belong to one word where the gap between them is likelier inside a word than at its border.
CArray<CWordBreakResult> joinArcsToWords(const CModel& model, const CSample& sample)
{
	const std::u16string_view text = sample.Text();
	const std::span<const CArc> arcs = sample.Arcs();
	CWeigher gaps(model, BT_InnerGap);
	const auto isInner = [&](int gap) { return isSecondHalfOfCharacter(text[gap]) || gaps.WeighGap(text, gap) > 0; };

	CArray<CWordBreakResult> words;
	for (auto arc = arcs.begin(); arc != arcs.end();) {
		const int begin = arc->Begin;
		int end = arc->End;
		// Arcs that overlap or leave a space end the word. The comparison must precede isInner: an
		// arc that begins at this end proves that the text has a character there.
		for (++arc; arc != arcs.end() && arc->Begin == end && isInner(end); ++arc)
			end = arc->End;
		addIfItHasPartOfSpeech(model, text, begin, end, words);
	}
	return words;
}

class CPspBorderModule : public CModule {
public:
	CPspBorderModule() : CModule(PspBorderModuleName, BT_Count, joinArcsToWords) {}
};

const CClassRegistration<CPspBorderModule> pspBorderRegistration(PspBorderModuleName);

} // namespace

} // namespace WordBreakNN
