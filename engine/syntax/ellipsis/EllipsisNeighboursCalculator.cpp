/*
 * Rates how well an omitted word fits a logical position, from the template, the punctuators, the
 * preferred members and the words around the gap. UpdateEllipsisQualities replaces the four
 * components of a match and keeps its sum in step. For the statistics, CalculateQuality gathers
 * the words that touch the position, turns them into n-gram keys and takes the best pair of a left
 * and a right key. Without a statistics table the place itself adds nothing, and only the
 * qualities of the words count.
 */
#include "syntax/ellipsis/EllipsisNeighboursCalculator.h"

#include "context/EngineContext.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/statistics/EllipsisNeighboursStatistics.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"

CEllipsisNeighboursCalculator::CEllipsisNeighboursCalculator(const CGenericConstituentsGraph& graph)
	: graph(graph),
	  tokens(GetCurrentEngineContext().GetGrammarValueConvertor(graph.Dictionary.GetLanguage())),
	  statistics(CStatisticsHeader::FindTable<CEllipsisNeighboursTable>(graph.Dictionary.Header(),
                                                                        TStatisticsTable::EllipsisNeighbours))
{
}

void CEllipsisNeighboursCalculator::UpdateEllipsisQualities(const CGenericConstituent& restored,
                                                            CEllipsisMatch& match) const
{
	// Adds the difference between the new and the old component to the sum, so a match can be
	// rated repeatedly. If the sum is 10 and a component goes from 3 to 5, the sum becomes 12.
	const auto set = [&match](CQuality& component, CQuality quality) {
		match.Quality += quality - std::exchange(component, quality);
	};
	const CEllipsisTemplateItem& item = *match.Item;
	const CQualityCalculator& calculator = graph.QualityCalculator;
	set(match.TemplateQuality, calculator.Parameters().AdditionalEllipsisPenalty +
	                               calculator.ObjectQualities().GetEllipsisTemplateQuality(item.GetTemplate()));
	set(match.PunctuationQuality, GetPunctuationQuality(restored.CoreBegin, item));
	set(match.PreferredItemQuality, rateMissingPreferredMembers(restored, item));
	set(match.StatisticsQuality, CalculateQuality(restored.CoreBegin, item));
}

CQuality CEllipsisNeighboursCalculator::rateMissingPreferredMembers(const CGenericConstituent& restored,
                                                                    const CEllipsisTemplateItem& item) const
{
	// Only the extra candidates of the restored word are searched, not all constituents of the
	// graph.
	const CDynamicBitSet& found = restored.ExtraCandidates;
	const bool lacksLeft =
		item.HasFlaggedMemberBefore() && !graph.HasConstituentEndingAtOrBefore(found, restored.CoreBegin);
	const bool lacksRight =
		item.HasFlaggedMemberAfter() && !graph.HasConstituentBeginningAtOrAfter(found, restored.CoreEnd);
	// The two flags add up to 0, 1 or 2, so a word that lacks preferred members on both sides gets
	// the parameter twice.
	return graph.QualityCalculator.Parameters().MissingPreferredEllipsisItem * (lacksLeft + lacksRight);
}

CQuality CEllipsisNeighboursCalculator::GetPunctuationQuality(int position, const CEllipsisTemplateItem& item) const
{
	// A zero mask means that the item expects no punctuator, and the gap is then not rated at all.
	const std::uint32_t expected = item.GetPunctuators();
	if (expected == 0)
		return {};
	const CLogCoordPosition& gap = graph.LogCoords->GetPosition(position);
	const CQualityParameters& parameters = graph.QualityCalculator.Parameters();
	// One expected punctuator in the gap is enough. With expected bits 110 and gap bits 010 the
	// absence penalty is avoided, but if 010 is also among the rare ones, the suspicious penalty
	// applies.
	if ((expected & gap.Punctuators) == 0)
		return parameters.ElliptedPunctuatorAbsencePenalty;
	return (expected & gap.RarePunctuators) != 0 ? parameters.SuspiciousPunctuatorPenalty : CQuality();
}

static bool canBeNeighbourOfEllipsis(const CGenericConstituent& word)
{
	// An empty core would both end and begin at the position, so it is kept out. The demand for
	// lexemes also ensures that a collected word yields at least one key.
	return word.CoreBegin < word.CoreEnd && !word.IsBracketed() && !word.Model->Lexemes.empty() &&
	       !word.IsFilteredOut();
}

CQuality CEllipsisNeighboursCalculator::CalculateQuality(int position, const CEllipsisTemplateItem& item) const
{
	CWords before, behind;
	std::optional<CQuality> bestNeighbour;
	// Constituents without a core stand at the end of the list, so the first one ends the search.
	// A different order would lose neighbours.
	for (const CGenericConstituent* const word : graph.Constituents) {
		if (!word->HasCore())
			break;
		if ((word->CoreEnd == position || word->CoreBegin == position) && canBeNeighbourOfEllipsis(*word)) {
			(word->CoreEnd == position ? before : behind).push_back(word);
			bestNeighbour = std::max(bestNeighbour.value_or(ImpossibleQuality), word->NGrammsQuality);
		}
	}

	// Neither list of keys can be empty: a word gives at least NoToken, and a side without words
	// gives a border. So best is set by at least one pair.
	const CNeighbours rightKeys = CollectNeighbourKeys(behind, CSurfaceSlot::TSide::Right);
	CQuality best = ImpossibleQuality;
	for (const CNeighbour& left : CollectNeighbourKeys(before, CSurfaceSlot::TSide::Left)) {
		for (const CNeighbour& right : rightKeys)
			best = std::max(best, left.Quality + right.Quality + ratePlace(left.Key, right.Key, position, item));
	}
	// The best single neighbour is taken off again. With one word of quality -2 on the left, one
	// of -5 on the right and a place rated 1, best is -6 and the result is -4. Without neighbours
	// nothing is subtracted.
	return best - bestNeighbour.value_or(CQuality());
}

// Where there is no word, the border of the sentence is the neighbour.
auto CEllipsisNeighboursCalculator::CollectNeighbourKeys(const CWords& words, CSurfaceSlot::TSide side) const
	-> CNeighbours
{
	CNeighbours neighbours;
	for (const CGenericConstituent* const word : words)
		addKeysOfWord(*word, neighbours);
	if (words.empty()) {
		const CNGramVocabulary* const vocabulary = tokens.Vocabulary();
		const std::int32_t border = vocabulary == nullptr               ? CEllipsisNeighboursTable::NoToken
		                            : side == CSurfaceSlot::TSide::Left ? vocabulary->GetLeftBorderToken()
		                                                                : vocabulary->GetRightBorderToken();
		neighbours.push_back({border, {}});
	}
	return neighbours;
}

void CEllipsisNeighboursCalculator::addKeysOfWord(const CGenericConstituent& word, CNeighbours& neighbours) const
{
	const CGenericModel& model = *word.Model;
	const CLexicalNGrammCalculator::CCore core = {word.GrammarValue, *model.Paradigm, model.Family->HasClassFlag100,
	                                              word.GetFirstArc().ClassifyingCaseTypes};
	// Lexeme qualities matter only if there is a choice, and they are calculated when first
	// needed.
	const bool isAmbiguous = model.Lexemes.size() > 1;
	if (isAmbiguous && model.LexemeQualities.empty())
		model.CalculateLexicalVariantQualities();

	for (int i = 0; i < std::ssize(model.Lexemes); ++i) {
		// An ambiguous word loses what its lexeme is worse than the best one. With lexeme
		// qualities -1 and -4, the first adds 0 to the word's quality and the second -3.
		const CQuality quality =
			word.NGrammsQuality + (isAmbiguous ? model.LexemeQualities[i] - model.MaxLexemeQuality : CQuality());
		CNGrammKeys keys;
		tokens.AddParadigmKeys(keys, core, *model.Lexemes[i]);
		if (keys.IsEmpty())
			keys.Add(CEllipsisNeighboursTable::NoToken);
		for (const std::int32_t key : keys) {
			// Different words and lexemes may share a key; it is kept once, with its best quality,
			// which spares ratePlace repeated pairs.
			CNeighbour* const known = std::ranges::find(neighbours, key, &CNeighbour::Key);
			if (known != neighbours.end())
				known->Quality = std::max(known->Quality, quality);
			else
				neighbours.push_back({key, quality});
		}
	}
}

CQuality CEllipsisNeighboursCalculator::ratePlace(std::int32_t left, std::int32_t right, int position,
                                                  const CEllipsisTemplateItem& item) const
{
	constexpr CQuality StatisticsScale = CQuality::FromReal(2);
	if (statistics == nullptr)
		return {};
	// The table is consulted by the number of the lexeme, so an item without one is an error,
	// though only when there is a table.
	Verify(item.GetLexeme() != nullptr, "statistics are asked about an ellipsis item without a lexeme");
	const std::uint32_t punctuators = graph.LogCoords->GetPosition(position).Punctuators;
	const CEllipsisNeighboursStatistics place(*statistics, left, right);
	return place.CalculateQuality(punctuators, item.GetLexeme()->GetNumber()) * StatisticsScale;
}
