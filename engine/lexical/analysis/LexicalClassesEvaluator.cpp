/*
 * Gives the lexemes and semantic classes of word segments a quality, made from the segment's
 * N-gram quality, frequencies and topic weights. The constructor settles the topic weights once;
 * Evaluate then goes through the graph segment by segment. For each segment the shares are worked
 * out first, because the lexeme qualities and the class qualities are both built on them.
 */
#include "lexical/analysis/LexicalClassesEvaluator.h"

#include "context/TopicDataCollector.h"
#include "lexical/graph/LexicalStructure.h"

CLexicalClassesEvaluator::CLexicalClassesEvaluator(const CSemanticDictionary& dictionary, CLexicalStructure& structure,
                                                   std::span<const std::uint16_t> selectedTopics)
	: structure(structure),
	  topicStatistics(CTopicStatistics::Of(dictionary)),
	  classMedians(GetStatisticsTable<CClassMedians>(dictionary, TStatisticsTable::Topics)),
	  frequencyStatistics(dictionary)
{
	// Without a selection the weights are collected from the graph itself, so it must already hold
	// the text's segments when this object is constructed.
	if (selectedTopics.empty()) {
		CTopicDataCollector collector(dictionary);
		collector.CollectFromLexicalStructure(structure);
		collector.GetTopicScores(topicWeights);
		return;
	}
	ResetPragmaticClassWeights(topicWeights, dictionary);
	for (const std::uint16_t topic : selectedTopics) {
		Verify(topic < topicWeights.Count(), "the dictionary has no such topic");
		// The selected topics get equal parts: with four of them, 0.25 each.
		topicWeights[topic] = 1.0 / static_cast<double>(selectedTopics.size());
	}
}

void CLexicalClassesEvaluator::Evaluate()
{
	CShares shares;
	structure.ForEachPositionOfKinds(AnyWordSegmentKinds, [&](int position) {
		for (CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (segment->IsSeparator() || segment->IsOverlay())
				continue;
			CalculateLexemeNGrammShares(*segment, shares);
			SetLexemeQualities(*segment, shares);
			BuildLexicalClasses(*segment, shares);
		}
	});
}

CQuality CLexicalClassesEvaluator::priorOf(const CLexeme& lexeme) const
{
	// A lexeme without a row in the statistics gets a default quality instead of being ruled out.
	return topicStatistics.FindRowFrequency(lexeme.GetNumber()).value_or(CQuality());
}

static bool admits(const CLexicalSegment& segment, const CDynamicBitSet& grammarValueSets, const CLexeme& lexeme)
{
	for (std::size_t i = 0; i < segment.GrammarValueSets.size(); ++i) {
		if (grammarValueSets.Contains(static_cast<int>(i)) &&
		    segment.GrammarValueSets[i].AllowsSortedGrammemesWithDefaults(lexeme.GetClassifyingGrammemes()))
			return true;
	}
	return false;
}

void CLexicalClassesEvaluator::CalculateLexemeNGrammShares(const CLexicalSegment& segment, CShares& shares) const
{
	// A share is the quality less the best prior among the admitted lexemes; SetLexemeQualities
	// adds each lexeme's own prior again. With quality -10 and priors -3 and -5 both shares are
	// -7, so the lexemes get -10 and -12 before topics count. Of several grammar value entries the
	// best share wins, and a lexeme that none admits stays at ImpossibleQuality.
	shares.clear();
	shares.resize(static_cast<int>(segment.Lexemes.size()), ImpossibleQuality);
	const auto share = [&](CQuality quality, auto isAdmitted) {
		CQuality best = ImpossibleQuality;
		for (const CLexeme* lexeme : segment.Lexemes) {
			if (isAdmitted(*lexeme))
				best = std::max(best, priorOf(*lexeme));
		}
		for (int i = 0; i < shares.size(); ++i) {
			if (isAdmitted(*segment.Lexemes[i]))
				shares[i] = std::max(shares[i], quality - best);
		}
	};
	if (segment.GrammarValueNGrammQualities.empty())
		share(segment.NGrammQuality, [](const CLexeme&) { return true; });
	for (const auto& [sets, quality] : segment.GrammarValueNGrammQualities)
		share(segment.NGrammQuality + quality, [&](const CLexeme& lexeme) { return admits(segment, sets, lexeme); });
}

void CLexicalClassesEvaluator::SetLexemeQualities(CLexicalSegment& segment, const CShares& shares) const
{
	// Rebuilt in the order of Lexemes, so the same index fits both arrays.
	segment.LexemeQualities.clear();
	for (int i = 0; i < shares.size(); ++i) {
		const CLexeme& lexeme = *segment.Lexemes[i];
		segment.LexemeQualities.push_back(shares[i] + priorOf(lexeme) +
		                                  topicStatistics.GetWeightedRowQuality(lexeme.GetNumber(), topicWeights));
	}
}

// Highest numbers first. A class that several lexemes have takes the best quality that one of them gives it.
void CLexicalClassesEvaluator::BuildLexicalClasses(CLexicalSegment& segment, const CShares& shares) const
{
	CThinArray<CLexicalSegment::CLexicalClass>& classes = segment.LexicalClasses;
	classes.clear();
	const auto numberOf = [](const CLexicalSegment::CLexicalClass& entry) { return entry.Class->GetNumber(); };
	for (int i = 0; i < shares.size(); ++i) {
		const CLexeme& lexeme = *segment.Lexemes[i];
		for (const std::int32_t variant : lexeme.GetLexicalVariants()) {
			const CSemanticClass& meaning = *CSemanticDictionary::Of(&lexeme).GetClass(variant);
			const CQuality quality = shares[i] + frequencyStatistics.GetQuality(lexeme, meaning);
			// The classes are kept in falling order, hence the search with greater: between 9 and
			// 5, a 7 finds its place in the middle.
			const auto place = std::ranges::lower_bound(classes, meaning.GetNumber(), std::greater(), numberOf);
			if (place != classes.end() && place->Class == &meaning)
				place->Quality = std::max(place->Quality, quality);
			else
				classes.insert(place, {&meaning, quality});
		}
	}
	// These terms depend on the class alone, so adding them once after the merging does not affect
	// which lexeme was best.
	for (CLexicalSegment::CLexicalClass& entry : classes) {
		const std::int32_t number = entry.Class->GetNumber();
		entry.Quality = entry.Quality + classMedians.GetMedianQuality(number) +
		                topicStatistics.GetWeightedClassQuality(number, topicWeights);
	}
}
