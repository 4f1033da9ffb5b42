/*
 * Answers a lookup from the cache or, on a miss, asks the morphology, sorts the answer best first
 * and stores it, so a later hit is copied out already sorted.
 */
#include "lexical/models/WordAnalysisCache.h"

using namespace Morphology;

// Sums over the variants: 0.3 and 0.2 give 0.5, and an analysis without variants gets 0.
static double getProbability(const CWordAnalysisPtr& analysis)
{
	double sum = 0;
	for (int variant = 0; variant < analysis->GetVariantCount(); ++variant)
		sum += analysis->GetVariantProbability(variant);
	return sum;
}

static void sortBestFirst(CArray<CWordAnalysisPtr>& analyses, bool byProbability)
{
	if (byProbability)
		std::ranges::stable_sort(analyses, std::greater<>(), getProbability);
	else
		std::ranges::stable_sort(analyses, std::greater<>(), &IWordAnalysis::GetRank);
}

void CWordAnalysisCache::LookupWordAnalyses(const LexicalAnalyser::CDictionaryContext& context,
                                            std::u16string_view word, std::uint32_t flags,
                                            CArray<CWordAnalysisPtr>& analyses)
{
	// This key merely views the word; the key that Insert stores owns a copy of the text.
	const CKey<std::u16string_view> key{word, flags};
	{
		const std::lock_guard guard(lock);
		if (const CArray<CWordAnalysisPtr>* known = cache.Find(key)) {
			analyses = *known;
			return;
		}
	}
	context.Morphology->AnalyseWord(word, flags, analyses);
	sortBestFirst(analyses, context.LanguageProperties.RankAnalysesByProbability);
	// Another thread may have had the same question: then both answers are kept, and the newer one is found.
	const std::lock_guard guard(lock);
	cache.Insert(key, analyses);
}
