/*
 * Narrows a list of candidate languages by the letters of the words, then by their trigrams, then
 * by what the lexical analysis finds in the dictionaries. Each step counts for every language it
 * tests the words that speak for it, sorts by weighted coverage, and cuts the list at the first
 * language that falls too far behind the best. The candidates go from step to step by reference,
 * and an empty list at the end means that no language fits. The log functions write only if the
 * log is enabled and change nothing in the outcome.
 */
#include "base/HeapManager.h"
#include "base/Numbers.h"
#include "context/TextMarkup.h"
#include "lexical/graph/LexicalStructure.h"
#include "services/text/LanguageDetectorImpl.h"

#include <charconv>

// --- The log

static CUnicodeString formatCoverage(double coverage)
{
	char text[32];
	// At most six significant digits, whatever the locale: two thirds become 0.666667, a half 0.5.
	const auto end = std::to_chars(std::begin(text), std::end(text), coverage, std::chars_format::general, 6).ptr;
	return UnicodeStr(std::string_view(text, end));
}

static void writeMatches(CXmlLog& log, std::u16string_view step, const CArray<CLanguageMatchInfo>& matches)
{
	if (!log.IsEnabled() || matches.empty())
		return;
	const CXmlLogNodeScope stepNode(&log, true, step);
	log.AddIntAttribute(u"Size", static_cast<int>(matches.size()));
	for (const auto& [language, counts, notAlphabetWords] : matches) {
		CUnicodeString words;
		for (const CUnicodeString& word : notAlphabetWords)
			words += word + u" ";
		const CXmlLogNodeScope node(&log, true, u"LanguageMatchInfo", u"", nullptr, XNF_KeepOrder);
		log.AddStringAttribute(u"Language", Languages::GetDisplayName(language));
		log.AddStringAttribute(u"Coverage", formatCoverage(counts.GetCoverage()));
		log.AddStringAttribute(u"WeightedCoverage", formatCoverage(counts.GetWeightedCoverage()));
		log.AddIntAttribute(u"Language words count", counts.InLanguage);
		log.AddIntAttribute(u"Total words count", counts.Total);
		log.AddIntAttribute(u"Misspelled words count", counts.Misspelled);
		log.AddStringAttribute(u"Not alphabet words", words);
	}
}

static void writeWords(CXmlLog& log, const CSortedMap<CUnicodeString, int>& words)
{
	if (!log.IsEnabled() || words.empty())
		return;
	const CXmlLogNodeScope node(&log, true, u"AllWords");
	log.AddIntAttribute(u"Size", static_cast<int>(words.size()));
	for (const auto& [word, count] : words)
		log.AddIntAttribute(word, count);
}

static void writeAnswer(CXmlLog& log, const CArray<std::uint16_t>& languages)
{
	if (!log.IsEnabled() || languages.empty())
		return;
	const CXmlLogNodeScope node(&log, true, u"finally");
	log.AddIntAttribute(u"Size", static_cast<int>(languages.size()));
	// The scope closes with each turn of the loop, so the languages stand side by side and not
	// inside each other.
	for (const std::uint16_t language : languages)
		const CXmlLogNodeScope languageNode(&log, true, u"Language", Languages::GetDisplayName(language));
}

// --- What all filters share

// Equals keep their order.
static void sortByWeightedCoverage(CArray<CLanguageMatchInfo>& matches)
{
	std::ranges::stable_sort(matches, std::greater(),
	                         [](const CLanguageMatchInfo& match) { return match.Counts.GetWeightedCoverage(); });
}

// Drops the first match that is rejected beside the best one, and all behind it. The best one can be rejected, too.
template <class TIsRejected>
static void cutMatches(CArray<CLanguageMatchInfo>& matches, TIsRejected isRejected)
{
	// The matches must be sorted already, since the front counts as the best. An empty list does
	// no harm: the lambda that asks for the front is not called then.
	const auto firstRejected = std::ranges::find_if(
		matches, [&](const CLanguageMatchInfo& match) { return isRejected(match.Counts, matches.front().Counts); });
	matches.erase(firstRejected, matches.end());
}

static CArray<std::uint16_t> languagesOf(const CArray<CLanguageMatchInfo>& matches)
{
	CArray<std::uint16_t> languages;
	for (const CLanguageMatchInfo& match : matches)
		languages.push_back(match.Language);
	return languages;
}

static constexpr int FewMissingWords = 30;

bool CLanguageDetector::lacksTooMuch(const CWordCounts& candidate, const CWordCounts& best,
                                     double (CWordCounts::*getCoverage)() const) const
{
	// A language without a single word goes even if it is the best, so texts without words leave
	// no language. In a strict match one missing word is enough.
	if (candidate.InLanguage == 0 || (isStrictMatch && candidate.GetMissing() != 0))
		return true;
	// Rejects, for example, a coverage of 0.4 with 60 missing words beside a best of 0.8 with 20.
	// The best can't fail this part beside itself, as its coverage would have to be both below 0.5
	// and not below.
	return (candidate.*getCoverage)() < 0.5 && (best.*getCoverage)() >= 0.5 &&
	       candidate.GetMissing() > FewMissingWords && best.GetMissing() <= FewMissingWords;
}

// Few words say little.
bool CLanguageDetector::isRejectedMatch(const CWordCounts& candidate, const CWordCounts& best, double margin) const
{
	// The margin widens as words get fewer. With a margin of 0.1 and a best coverage of 0.9, 50
	// words reject what has 0.7 or less, 500 words what has 0.79 or less. Without words there is
	// nothing to divide by, and the comparison is left out.
	return lacksTooMuch(candidate, best, &CWordCounts::GetCoverage) ||
	       (best.Total != 0 && candidate.GetCoverage() <= best.GetCoverage() - margin - 5.0 / best.Total);
}

bool CLanguageDetector::isRejectedDictionaryMatch(const CWordCounts& candidate, const CWordCounts& best) const
{
	// This margin doesn't widen for short texts. Instead, filterLanguagesByDictionaryWords waits
	// for more than 20 words before it prunes between texts.
	return lacksTooMuch(candidate, best, &CWordCounts::GetWeightedCoverage) ||
	       candidate.GetWeightedCoverage() <= best.GetWeightedCoverage() - 0.1;
}

void CLanguageDetector::detectLanguages(const CTexts& texts, CLanguages& candidates, CXmlLog& log) const
{
	filterLanguagesByWords(texts, candidates, log);
	// A single language left is the answer, except in a strict match, where it must still stand
	// the test of the dictionary.
	const bool isOpen = candidates.size() > 1 || (isStrictMatch && !candidates.empty());
	if (isOpen && !isSymbolsOnly)
		filterLanguagesByDictionaryWords(texts, candidates, log);
	writeAnswer(log, candidates);
}

// --- Letters

void CLanguageDetector::filterLanguagesByWords(const CTexts& texts, CLanguages& candidates, CXmlLog& log) const
{
	Verify(!candidates.empty(), "there are no languages to choose from");
	const CWordList words = collectWords(texts);
	writeWords(log, words);
	filterLanguagesBySymbols(words, candidates, log);
	if (!isSymbolsOnly && !candidates.empty())
		filterLanguagesByTrigrams(words, candidates, log);
}

static int countOccurrences(const CSortedMap<CUnicodeString, int>& words)
{
	int total = 0;
	// Counts repetitions: "the" three times and "cat" once make 4, not 2.
	for (const auto& [word, count] : words)
		total += count;
	return total;
}

void CLanguageDetector::filterLanguagesBySymbols(const CWordList& words, CLanguages& candidates, CXmlLog& log) const
{
	const int total = countOccurrences(words);
	CMatches matches;
	for (const std::uint16_t language : candidates) {
		CLanguageMatchInfo match = {.Language = language, .Counts = {.Total = total}};
		const CUnicodeSet& symbols = languages.at(language).Symbols;
		for (const auto& [word, count] : words) {
			// One letter outside the alphabet is enough for the whole word not to count, in all
			// its occurrences.
			if (symbols.ContainsAll(word))
				match.Counts.InLanguage += count;
			else if (log.IsEnabled())
				match.NotAlphabetWords.push_back(word);
		}
		matches.push_back(std::move(match));
	}
	sortByWeightedCoverage(matches);
	writeMatches(log, u"filterLanguagesBySymbols_Before", matches);
	cutMatches(matches, [this](const CWordCounts& candidate, const CWordCounts& best) {
		// The wide margin drops only languages with clearly wrong letters: beside a best of 1.0 in
		// 100 words, those at 0.45 or less.
		return isRejectedMatch(candidate, best, 0.5);
	});
	writeMatches(log, u"filterLanguagesBySymbols_After", matches);
	candidates = languagesOf(matches);
}

// Such words are often abbreviations, which look like no word of any language.
static bool isWrittenInCapitals(std::u16string_view word)
{
	// Needs a capital and no small letter: "R2" passes, "12" and "iOS" don't.
	return std::ranges::any_of(word, Unicode::IsUpperCase) &&
	       std::ranges::find(word, Unicode::SC_Lower, Unicode::GetSymbolCase) == word.end();
}

void CLanguageDetector::filterLanguagesByTrigrams(const CWordList& words, CLanguages& candidates, CXmlLog& log) const
{
	const int total = countOccurrences(words);
	CMatches tested, untested;
	for (const std::uint16_t language : candidates) {
		CLanguageMatchInfo match = {.Language = language, .Counts = {.Total = total}};
		const Morphology::ILanguage& morphology = *languages.at(language).Morphology;
		// A language without the test has no counts to compare. It is set aside, so that it is
		// neither cut for that nor taken for the best.
		if (!morphology.GetProperties().HasTrigramTest) {
			untested.push_back(std::move(match));
			continue;
		}
		for (const auto& [word, count] : words) {
			const bool isLikely = morphology.TestTrigrams(word);
			// A word in capitals that fails the test still counts for the language, but as
			// misspelled: three occurrences add 3 to both numbers. Total was set above and must
			// not grow here.
			if (isLikely || isWrittenInCapitals(word))
				match.Counts.Add({.InLanguage = count, .Misspelled = isLikely ? 0 : count});
			if (!isLikely && log.IsEnabled())
				match.NotAlphabetWords.push_back(word);
		}
		tested.push_back(std::move(match));
	}
	sortByWeightedCoverage(tested);
	writeMatches(log, u"filterLanguagesByTrigrams_Before", tested);
	cutMatches(tested, [this](const CWordCounts& candidate, const CWordCounts& best) {
		// The fixed bar holds for the best one, too. If it fails, the whole tested list goes and
		// the candidates stay as the letters left them.
		return isRejectedMatch(candidate, best, 0.1) || candidate.GetWeightedCoverage() < 0.5;
	});
	if (tested.empty())
		return; // what the letters say is all that is known
	// Untested languages come last whatever their letters said, so the candidates are not in order
	// of coverage after this step.
	std::ranges::move(untested, std::back_inserter(tested));
	writeMatches(log, u"filterLanguagesByTrigrams_After", tested);
	candidates = languagesOf(tested);
}

// --- Known words

namespace {

// Of two segments that begin at one place, the better way to read it; neither when they are alike.
bool isBetterReading(const CLexicalSegment& segment, const CLexicalSegment& other)
{
	// Tuples compare from the left, so length decides only between equals in the rest: a correct
	// reading of 4 characters beats a misspelled one of 9, and any other kind beats an emergency.
	const auto rank = [](const CLexicalSegment& reading) {
		return std::tuple(reading.Kind != TLexicalSegmentKind::Emergency, !reading.IsSpelledIncorrectly,
		                  reading.End - reading.Begin);
	};
	return rank(segment) > rank(other);
}

const CLexicalSegment* findBestReading(const CLexicalStructure& structure, int position)
{
	const CLexicalSegment* best = nullptr;
	for (const CLexicalSegment* const segment : structure.GetOutgoing(position)) {
		// Only a strictly better reading replaces the best, so the first of equals stays. The
		// result is null where nothing but overlays begins.
		if (!segment->IsOverlay() && (best == nullptr || isBetterReading(*segment, *best)))
			best = segment;
	}
	return best;
}

// Numbers and the like are the same in every language.
bool saysSomethingOfLanguage(const CLexicalSegment& segment)
{
	using enum TLexicalSegmentKind;
	constexpr CLexicalSegmentKindSet silentKinds = {Number, Enumeration, Footnote, Expression};
	// Judged by its text alone, before the test for words, so that unknown words count against a
	// language.
	if (segment.Kind == Emergency)
		return !LettersSets::PrivateUseCharacters.ContainsAll(segment.Text);
	return segment.IsWordLike() && !silentKinds.Contains(segment.Kind);
}

CWordCounts countWordsOf(const CLexicalAnalyser& analyser, std::u16string_view text)
{
	CHeapManager heap;
	const CMemoryManagerSwitcher analysisHeap(&heap);
	const auto structure = analyser.Analyze(CEngineTextWithFormatting(text), CTextMarkup(), 0);
	const CWordCounts counts = countLexicalWords(*structure);
	// Comes after the counting, which still reads the segments. The counts are returned by value
	// and need nothing from the heap.
	structure->LeaveNodesAndArcsToHeap();
	return counts;
}

} // namespace

CWordCounts countLexicalWords(const CLexicalStructure& structure)
{
	CWordCounts counts;
	// Follows one path, from the end of each chosen reading to the next, so readings that overlap
	// it are not counted as well. Where none begins, it moves on by one character.
	for (int position = structure.GetBegin(); position < structure.GetEnd();) {
		const CLexicalSegment* const segment = findBestReading(structure, position);
		if (segment == nullptr) {
			++position;
			continue;
		}
		position = segment->End;
		if (!saysSomethingOfLanguage(*segment))
			continue;
		const bool isKnown = DictionaryWordSegmentKinds.Contains(segment->Kind);
		// An unknown word adds 1 to the total only; a known but misspelled one adds 1 to all three
		// numbers.
		counts.Add({1, isKnown, isKnown && segment->IsSpelledIncorrectly});
	}
	return counts;
}

void CLanguageDetector::pruneByDictionaryWords(CMatches& matches, CXmlLog& log) const
{
	sortByWeightedCoverage(matches);
	writeMatches(log, u"beforeFilterLanguagesByDictionaryWords", matches);
	cutMatches(matches, [this](const CWordCounts& candidate, const CWordCounts& best) {
		return isRejectedDictionaryMatch(candidate, best);
	});
}

// Analyses text after text until one language is left, or none where a single strange word rules it out. The steps from
// one to the next are wide, so that the first few come from all over the document.
void CLanguageDetector::filterLanguagesByDictionaryWords(const CTexts& texts, CLanguages& candidates,
                                                         CXmlLog& log) const
{
	Verify(!isSymbolsOnly, "letters alone are to decide");
	CMatches matches;
	for (const std::uint16_t language : candidates)
		matches.push_back({language});

	const auto isOpen = [&] { return matches.size() > (isStrictMatch ? 0 : 1); };
	const int textCount = static_cast<int>(texts.size());
	// A prime above textCount shares no factor with it, so textCount steps reach each index once.
	// If it were 13 for 10 texts, the order would be 3, 6, 9, 2, 5 and so on. Without texts the
	// loop doesn't run, and nothing is divided by zero.
	const int stride = UpperPrimeNumber(textCount + 1); // and so it meets every text
	for (int i = 0, index = 0; i < textCount && isOpen(); ++i) {
		index = (index + stride) % textCount;
		// Counts add up over the texts, and all languages still in the list have seen the same
		// ones. Their totals can differ, as each analyser divides a text in its own way.
		for (CLanguageMatchInfo& match : matches)
			match.Counts.Add(countWordsOf(*languages.at(match.Language).Analyser, texts[index]));
		// The list has at least one element here, as isOpen is checked before each turn. The
		// reference points into it and must not be used after the pruning, which moves and erases
		// elements.
		const CWordCounts& best = std::ranges::max_element(matches, {}, [](const CLanguageMatchInfo& match) {
									  return match.Counts.GetWeightedCoverage();
								  })->Counts;
		// Prunes early only on good evidence: 21 words will do at a weighted coverage of 0.95, but
		// at 0.7 it takes 201.
		if (best.Total > 200 || (best.Total > 20 && best.GetWeightedCoverage() > 0.9))
			pruneByDictionaryWords(matches, log);
	}
	// Also sorts by the final counts, so that the front is the best in the test below. If this is
	// skipped, at most one match is left and needs no sorting.
	if (isOpen())
		pruneByDictionaryWords(matches, log);

	// Even the best may be wrong. With 40 known words of 100 the answer is no language; with 10 of
	// 25 it stands, as 15 missing words are too few to tell.
	const bool isUnknownLanguage = !matches.empty() && matches.front().Counts.GetCoverage() < 0.5 &&
	                               matches.front().Counts.GetMissing() > FewMissingWords;
	candidates = isUnknownLanguage ? CLanguages() : languagesOf(matches);
}
