/*
 * Turns the arc table into text for the log, as training records of either model or as a list of
 * what the model thinks of each candidate. The arcs must be there first. Border samples and
 * estimates read the ranks and scores that the model leaves in them, while training labels read
 * the flags set from a markup. The feature lists are shared scratch space, so names must be used
 * before the next arc is collected.
 */
#include "lexical/word_break/JapaneseWordBreakEvaluator.h"

#include <charconv>
#include <chrono>
#include <random>

// --- Training data of the word-break model

static int getTrainingLabel(const CWordBreakArc& arc)
{
	// These numbers go into the training records, so their order is part of the format.
	enum { NoWord, Word, Doubtful, Unmarked };
	// Must come first: a mixed arc also counts as lying in a markup region, and would otherwise
	// pass for a sure word or a sure non-word.
	if (arc.IsInMixedRegion)
		return Doubtful;
	if (!arc.IsInMarkupRegion)
		return Unmarked;
	return arc.IsMarkupArc ? Word : NoWord;
}

void CJapaneseWordBreakEvaluator::WriteTrainingData(const CLexicalStructure& structure)
{
	for (const CLexicalSegment* region : regions) {
		CUnicodeString entries;
		forEachArcOf(*region, [&](const CWordBreakArc& arc) {
			entries.append(entries.empty() ? u"" : u", ").append(describeForTraining(arc, region->Begin));
		});
		log->Write(Format(u"%0\n[%1]\n-\n", {structure.GetText(region->Begin, region->End), entries}));
	}
}

CUnicodeString CJapaneseWordBreakEvaluator::describeForTraining(const CWordBreakArc& arc, int regionBegin)
{
	features.CollectArcFeatures(arc, TFeatureForm::Names);
	CUnicodeString names;
	for (const CUnicodeString& name : features.Names)
		names.append(names.empty() ? u"" : u"\", \"").append(name);
	// Positions count from the beginning of the region: an arc 12–14 in a region that begins at 10
	// is written as 2, 4. The format supplies the outermost quotes, the loop above those between
	// two names.
	return Format(u"[[%0, %1, %2], [\"%3\"]]", {UnicodeStr(arc.Begin - regionBegin), UnicodeStr(arc.End - regionBegin),
	                                            UnicodeStr(getTrainingLabel(arc)), names});
}

// --- Training data of the border model

namespace {

// Lines of a label, a piece of a sentence, and what stands to its left and to its right.
class CBorderSamples {
public:
	CUnicodeString Lines;

	CBorderSamples(const CLexicalStructure& structure, const CLexicalSegment& region)
		: first(region.Begin), text(structure.GetText(region.Begin, region.End))
	{
		// A tab or a line break inside the text would split a sample. Each is replaced by one
		// character, so positions in the text still hold.
		for (const char16_t breaksLine : {u'\u2028', u'\u2029', u'\x85', u'\t', u'\n', u'\r'})
			std::ranges::replace(text, breaksLine, u' ');
	}

	void AddWord(std::u16string_view label, CWordInterval word)
	{
		add(label, text.Mid(word.Begin - first, word.End - word.Begin), word.Begin - first, word.End - first);
	}
	void AddInnerGap(int position)
	{
		// Needs a character of the region on either side, so the position must lie strictly inside
		// a word.
		const int gap = position - first;
		add(u"inner", CUnicodeString{text[gap], text[gap - 1]}, gap, gap);
	}

private:
	static constexpr int ContextLength = 10;

	const int first;
	CUnicodeString text;

	void add(std::u16string_view label, std::u16string_view piece, int begin, int end)
	{
		const int left = std::min(begin, ContextLength);
		Lines +=
			Format(u"%0\t%1\t%2\t%3\n", {label, piece, text.Mid(begin - left, left), text.Mid(end, ContextLength)});
	}
};

} // namespace

// The known words of the best path, and a gap inside every other one or so. Each run draws other gaps, so that the
// same texts give more to learn from.
void CJapaneseWordBreakEvaluator::WritePspBorderTrainingData(const CLexicalStructure& structure)
{
	const auto now = std::chrono::steady_clock::now().time_since_epoch();
	std::mt19937 random(std::chrono::duration_cast<std::chrono::milliseconds>(now).count() % 1000);
	const auto isUnknown = [](const CLexicalSegment* word) { return word->Kind == TLexicalSegmentKind::Emergency; };
	for (const CLexicalSegment* region : regions) {
		CBorderSamples samples(structure, *region);
		CArray<CWordInterval> wordsToSplit;
		forEachArcOf(*region, [&](const CWordBreakArc& arc) {
			if (!arc.IsOnBestPath() || std::ranges::any_of(arc.Segments, isUnknown))
				return;
			// Drawn before the label is looked up, so a word of ambiguous part of speech gives no
			// line of its own but may still give a gap.
			if (arc.End - arc.Begin >= 2 && random() % 2 == 0)
				wordsToSplit.push_back(arc);
			if (const std::u16string_view label = findPartOfSpeechLabel(arc); !label.empty())
				samples.AddWord(label, arc);
		});
		// For a word 5–8 the remainder is 0 or 1, and the gap 6 or 7. A word of two characters has
		// one gap; a single character would mean a division by zero, which is why the words were
		// chosen by length.
		for (const auto [begin, end] : wordsToSplit)
			samples.AddInnerGap(begin + 1 + static_cast<int>(random() % (end - begin - 1)));
		log->Write(samples.Lines);
	}
}

// Empty for a word that may be several parts of speech.
std::u16string_view CJapaneseWordBreakEvaluator::findPartOfSpeechLabel(const CWordBreakArc& arc)
{
	static constexpr std::pair<std::u16string_view, std::u16string_view> labels[] = {
		{u"GrammaticalType:GTNoun", u"noun"},
		{u"GrammaticalType:GTAdjective", u"adjective"},
		{u"GrammaticalType:GTAdverb", u"adverb"},
		{u"GrammaticalType:GTVerb", u"verb"},
	};
	features.CollectArcFeatures(arc, TFeatureForm::Names);
	// Stays if none of the four is found. One match gives its label; noun and verb together make
	// the count 2 and the result empty.
	std::u16string_view found = u"none";
	int count = 0;
	for (const auto& [feature, label] : labels) {
		if (std::find(features.Names.begin(), features.Names.end(), feature) != features.Names.end()) {
			found = label;
			++count;
		}
	}
	return count <= 1 ? found : std::u16string_view();
}

// --- Estimates

static CUnicodeString withFourDecimals(double number)
{
	// Room for the longest number: a sign, 309 digits, the point and four decimals make 315
	// characters.
	char text[std::numeric_limits<double>::max_exponent10 + 8];
	return UnicodeStr(
		std::string_view(text, std::to_chars(text, std::end(text), number, std::chars_format::fixed, 4).ptr));
}

void CJapaneseWordBreakEvaluator::WriteEstimates(const CLexicalStructure& structure)
{
	CUnicodeString lines = CUnicodeString(structure.GetText()) + u"\n";
	// Goes through the whole table, not region by region, so an arc in two overlapping regions
	// appears once. Arcs without a rating are listed too.
	for (const CWordBreakArc& arc : arcTable)
		lines +=
			Format(u"\t%0\t%1\t%2\tIsSelected=%3\tScore=%4\n",
		           {UnicodeStr(arc.Begin - structure.GetBegin()), UnicodeStr(arc.End - structure.GetBegin()),
		            structure.GetText(arc.Begin, arc.End), arc.IsRated ? u"1" : u"0", withFourDecimals(arc.Score)});
	log->Write(lines + u"\n");
}
