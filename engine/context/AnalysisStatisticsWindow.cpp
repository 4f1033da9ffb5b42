/*
 * Decides what a word means from how often, and how well, its variants fit the words around it.
 * AddWord and RemoveWord keep a count and a sum of qualities for each variant key as the window
 * moves over the page. ChooseFinalVariant reads them, so the word must be in the window by then.
 * Classes that the request prefers go before these statistics. Qualities of a word must not change
 * while it is in the window, or removing it would subtract something other than what was added.
 */
#include "context/AnalysisStatisticsWindow.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/statistics/StatisticsTables.h"

namespace {

// Charged for each occurrence by which a variant falls short of the most frequent one.
constexpr CQuality MissingOccurrencePenalty(307);
constexpr int LeastOccurrences = 3; // that overrule a sentence
constexpr CQuality ChangeThreshold(-51);
constexpr CQuality CloseVariant(512);
constexpr CQuality ConfirmationThreshold(-153);
constexpr CQuality UnusualMeaning(51);

// Only these are worth counting.
bool isCounted(const CWordStatisticsVariant& variant)
{
	return variant.Key.Class != nullptr && variant.Key.Class->IsNormal();
}

} // namespace

void CAnalysisStatisticsWindow::AddWord(int index)
{
	// Two words that have a variant with the qualities 0 and -100 give it the count 2 and the sum
	// -100.
	for (const CWordStatisticsVariant& variant : pageWords[index]->Variants) {
		COccurrences& occurrences = variants[variant.Key];
		++occurrences.Count;
		occurrences.Sum += variant.Quality;
	}
}

void CAnalysisStatisticsWindow::RemoveWord(int index)
{
	for (const CWordStatisticsVariant& variant : pageWords[index]->Variants) {
		const auto known = variants.find(variant.Key);
		Verify(known != variants.end(), "the word is not in the window");
		known->second.Sum -= variant.Quality;
		// An entry goes with its last occurrence, so the counts that ChooseByTextStatistics
		// divides by are at least 1.
		if (--known->second.Count == 0)
			variants.erase(known);
	}
}

void CAnalysisStatisticsWindow::ChooseFinalVariant(CWordInStatistics& word)
{
	if (word.Variants.empty())
		return;
	const bool isLogged = log.IsEnabled();
	// The node is opened before it is known whether anything will be decided, so that undecided
	// words show up in the log too.
	if (isLogged) {
		const CUnicodeString position = Format(u"(%0, %1)", {UnicodeStr(word.Begin), UnicodeStr(word.End)});
		log.OpenGenericNode(position);
		log.AddStringAttribute(u"Position", position);
	}
	// What no tree has reached stays open.
	if (word.InitialVariant != CWordInStatistics::None && isCounted(word.Variants[word.InitialVariant]))
		choose(word);
	if (isLogged)
		log.CloseNode();
}

void CAnalysisStatisticsWindow::choose(CWordInStatistics& word)
{
	// A preferred class settles the matter however rare it is in the text. Otherwise the
	// statistics may also leave the final variant unset.
	const int preferred = findPreferredVariant(word);
	if (preferred != CWordInStatistics::None)
		word.FinalVariant = preferred;
	else
		ChooseByTextStatistics(word);
}

int CAnalysisStatisticsWindow::findPreferredVariant(const CWordInStatistics& word) const
{
	int best = CWordInStatistics::None;
	for (int i = 0; i < static_cast<int>(word.Variants.size()); ++i) {
		const CWordStatisticsVariant& variant = word.Variants[i];
		// Of several preferred variants the one with the highest quality wins, and the first among
		// equals. Impossible ones do not count.
		if (variant.Key.Class != nullptr && preferredClasses.contains(variant.Key.Class->GetNumber()) &&
		    variant.Quality.IsPossible() &&
		    (best == CWordInStatistics::None || variant.Quality > word.Variants[best].Quality))
			best = i;
	}
	return best;
}

// Words mostly keep one meaning throughout a text. A variant that comes as often as any other, and fits well each time,
// is the meaning here.
void CAnalysisStatisticsWindow::ChooseByTextStatistics(CWordInStatistics& word)
{
	// A single variant without a normal class leaves the word undecided. The code below,
	// writeChoice included, relies on this when it uses the classes without asking for null.
	if (!std::ranges::all_of(word.Variants, isCounted))
		return;
	const int count = static_cast<int>(word.Variants.size());
	CArray<COccurrences> occurrences;
	int most = 0;
	for (const CWordStatisticsVariant& variant : word.Variants) {
		const auto known = variants.find(variant.Key);
		Verify(known != variants.end(), "the word is not in the window");
		occurrences.push_back(known->second);
		most = std::max(most, known->second.Count);
	}
	CArray<CQuality> qualities;
	for (const COccurrences& variant : occurrences) {
		// The mean quality after the charge for missing occurrences. If the most frequent variant
		// comes 4 times with the sum -400, it gets -100. One that comes twice with the sum 0 is
		// charged 2 * 307 and gets -614 / 2 = -307, so it loses although it fits better where it
		// occurs.
		const CQuality sum = variant.Sum - MissingOccurrencePenalty * (most - variant.Count);
		qualities.push_back(CQuality(sum.Units() / variant.Count));
	}
	// Among equals this is the first one, so those before it are strictly worse. If the best is at
	// 0, the loop below does not run and the second stays ImpossibleQuality.
	const int best = static_cast<int>(std::ranges::max_element(qualities) - qualities.begin());
	CQuality second = ImpossibleQuality; // of those before the best one
	for (int i = 0; i < best; ++i)
		second = std::max(second, qualities[i] - qualities[best]);
	const CQuality initial = qualities[word.InitialVariant] - qualities[best];
	if (log.IsEnabled())
		writeChoice(word, occurrences, qualities, best, second);

	// The count is asked first, because GetBestOtherVariant demands a second variant. The
	// sentence's own qualities are compared here, with the bonus for the initial choice in them.
	const auto isClose = [&] {
		return count >= 2 &&
		       word.Variants[word.InitialVariant].Quality - word.GetBestOtherVariant().Quality <= CloseVariant;
	};
	// To change the choice takes a variant seen 3 times or more and an initial one more than 51
	// units behind the best: -207 is enough, -51 is not. To confirm it, the second must be more
	// than 512 behind, or more than 153 if the sentence itself found the variants close. So -200
	// confirms a close choice but not a clear one.
	const bool isReason = best != word.InitialVariant
	                          ? most >= LeastOccurrences && initial < ChangeThreshold
	                          : second < -CloseVariant || (isClose() && second < ConfirmationThreshold);
	if (!isReason)
		return;
	const CWordStatisticsVariant::CKey& chosen = word.Variants[best].Key;
	// The class needs no check for null here, since all variants are counted ones. An unusual
	// meaning is logged as an error and the final variant stays as it was.
	const bool isUnusual = chosen.Lexeme != nullptr && !chosen.Lexeme->IsSpecial() &&
	                       GetLexicalVariantQuality(*chosen.Lexeme, chosen.Class->GetNumber()) > UnusualMeaning;
	if (isUnusual)
		log.AddStringAttribute(u"Error", u"CanNotSetClass");
	else
		word.FinalVariant = best;
}

void CAnalysisStatisticsWindow::writeChoice(const CWordInStatistics& word, std::span<const COccurrences> occurrences,
                                            std::span<const CQuality> qualities, int best, CQuality second)
{
	const auto addQuality = [&](std::u16string_view name, CQuality quality) {
		log.AddStringAttribute(name, FixedPointToString(quality));
	};
	for (std::size_t i = 0; i < word.Variants.size(); ++i) {
		const CSemanticClass* meaning = word.Variants[i].Key.Class;
		log.OpenNode(u"Variant" + UnicodeStr(static_cast<std::int64_t>(i)));
		WriteLexicalClassAttribute(log, CSemanticDictionary::Of(meaning), meaning->GetNumber(), u"LexicalClass");
		// Given relative to the best variant, so it is 0 for that one and not above 0 for the
		// others; QualityFromText is the mean before this subtraction.
		addQuality(u"VariantQuality", qualities[i] - qualities[best]);
		addQuality(u"SelfQuality", word.Variants[i].Quality);
		addQuality(u"QualityFromText", qualities[i]);
		log.AddIntAttribute(u"CountInText", occurrences[i].Count);
		log.CloseNode();
	}
	log.AddIntAttribute(u"BestFromTextIndex", best);
	// The best one is what the others are measured from, so its own difference is nothing.
	addQuality(u"BestVariantQuality", CQuality());
	addQuality(u"SecondBestVariantQuality", second);
	addQuality(u"InitialVariantQuality", qualities[word.InitialVariant] - qualities[best]);
}
