/*
 * Rates a sentence break at the positions of a stretch by comparing the n-gram qualities of four
 * neighbouring tokens, read as one sentence and as two. AddWord, AddPunctuator and AddSpacing turn
 * readings into elements, which are kept at the node where they end. EvaluatePositions then goes
 * over the nodes from left to right, finds which tokens can stand before each and scores the paths
 * that end there. All readings must be added before this pass, since it keeps pointers to the
 * stored elements.
 */
#include "lexical/sentences/EmergencySentenceEndFinder.h"

#include "foundation/XmlLog.h"
#include "lexical/graph/SegmentQualities.h"

// The initializers rely on the order of the members in the class: the vocabulary comes from the
// calculator, the borders and the rater from the vocabulary. The extra node is for the position at
// the end.
CEmergencySentenceEndFinder::CEmergencySentenceEndFinder(const CGrammarValueConvertor& convertor,
                                                         const CQualityCalculatorBase& qualityCalculator, int begin,
                                                         int end, TReadings readings, CXmlLog* log)
	: calculator(convertor),
	  qualityCalculator(qualityCalculator),
	  vocabulary(calculator.Vocabulary()),
	  begin(begin),
	  end(end),
	  readings(readings),
	  log(log != nullptr && log->IsEnabled() ? log : nullptr),
	  leftBorder(vocabulary != nullptr ? vocabulary->GetLeftBorderToken() : CNGramModel::UnknownToken),
	  rightBorder(vocabulary != nullptr ? vocabulary->GetRightBorderToken() : CNGramModel::UnknownToken),
	  rater(vocabulary != nullptr ? vocabulary->GetModel() : nullptr, Order),
	  nodes(end - begin + 1)
{
	Verify(&qualityCalculator.Dictionary() == &calculator.Dictionary(),
	       "words and qualities come from different dictionaries");
}

// --- Elements

CQuality CEmergencySentenceEndFinder::getQualityOfElement(const CLexicalReading& reading) const
{
	// FailureQuality is the floor for a rated reading. An unrated one starts from its errors, and
	// AddWord adds what its lexemes are worth.
	if (readings == TReadings::Rated)
		return std::max(reading.NGrammQuality, FailureQuality);
	CQuality quality = CalculateErrorQuality(reading, qualityCalculator);
	if (reading.IsCompositeFallback)
		quality += qualityCalculator.Parameters().EmergencyLexicalModelPenalty;
	return quality;
}

void CEmergencySentenceEndFinder::AddElement(const CLexicalReading& reading, TElementType type, std::int32_t key,
                                             CQuality quality)
{
	// Positions become offsets into the nodes, so a reading must not begin before the stretch.
	// With begin 100 and end 120, a reading from 115 to 130 becomes 15 to 20.
	const CElementInGLD added = {reading.Begin - begin, std::min(reading.End, end) - begin, type, key, quality};
	CArray<CElementInGLD>& incoming = nodes[added.End].Incoming;
	const auto same = std::ranges::find_if(incoming, [&](const CElementInGLD& other) {
		return other.Begin == added.Begin && other.Type == type && other.Key == key;
	});
	if (same != incoming.end()) {
		same->Quality = std::max(same->Quality, quality);
		return;
	}
	incoming.push_back(added);
	CArray<int>& ends = nodes[added.Begin].OutgoingEnds;
	AddOnce(ends, added.End);
}

// What goes on behind the stretch counts as its end.
bool CEmergencySentenceEndFinder::addIfCut(const CLexicalReading& reading)
{
	// The test is strict: a reading that stops exactly at the end stays an ordinary token. Callers
	// must return on true, or the reading would be added a second time.
	if (reading.End > end)
		AddElement(reading, TElementType::Normal, rightBorder, CQuality());
	return reading.End > end;
}

CQuality RateLexemeOfWord(const CQualityCalculatorBase& qualityCalculator, const CLexicalReading& word,
                          const CLexeme& lexeme)
{
	using namespace SembraEngine;
	const CTextCapitalizations place = word.BracketedConstructionsCapitalization;
	const TCapitalizationContext context = place.Contains(TC_AllCaps) ? TCapitalizationContext::AllCapitals
	                                       : place.ContainsAny({TC_FirstCap, TC_AllFirstCap})
	                                           ? TCapitalizationContext::FirstCapital
	                                           : TCapitalizationContext::Plain;
	const int length = qualityCalculator.Dictionary().GetWeightedTextLength(word.Text);
	return qualityCalculator.CalculateClassFrequencyQuality(lexeme).Total() +
	       qualityCalculator.CalculateSpecialClassQuality(lexeme, length) +
	       qualityCalculator.CalculateCapitalizationQuality(lexeme, nullptr, word.CaseTypes, word.ClassifyingCaseTypes,
	                                                        context);
}

void CEmergencySentenceEndFinder::AddWord(const CLexicalReading& word)
{
	if (addIfCut(word))
		return;
	const TElementType type = word.RightCompositePart ? TElementType::RightCompositePart : TElementType::Normal;
	if (word.Lexemes.empty())
		return AddElement(word, type, CNGramModel::UnknownToken, getQualityOfElement(word) + FailureQuality);

	CShortArray<CQuality, 8> qualities;
	for (const CLexeme* lexeme : word.Lexemes)
		qualities.push_back(RateLexemeOfWord(qualityCalculator, word, *lexeme));
	// The quality of a rated word is that of its best lexeme already.
	const CQuality base =
		getQualityOfElement(word) - (readings == TReadings::Rated ? std::ranges::max(qualities) : CQuality());
	// A rated word of quality -7 with lexemes of -3 and -5 has the base -4, so its elements get -7
	// and -9. Unrated, with errors worth -1, they get -4 and -6.
	for (int i = 0; i < qualities.size(); ++i) {
		CNGrammKeys keys;
		if (!calculator.AddClassKeys(keys, word.GrammarValueSets, word.ClassifyingCaseTypes, *word.Lexemes[i]))
			keys.Add(CNGramModel::UnknownToken);
		for (const std::int32_t key : keys)
			AddElement(word, type, key, base + qualities[i]);
	}
}

void CEmergencySentenceEndFinder::AddPunctuator(const CLexicalReading& punctuator)
{
	if (vocabulary == nullptr || punctuator.Punctuators == 0)
		return AddSpacing(punctuator);
	if (addIfCut(punctuator))
		return;
	// Each set bit is one possible punctuator: 0b101 yields 0 and 2. One that the vocabulary
	// doesn't know is ignored, so n-grams look past it.
	for (std::uint32_t rest = punctuator.Punctuators; rest != 0; rest &= rest - 1) {
		const std::int32_t key = vocabulary->GetPunctuatorToken(std::countr_zero(rest));
		AddElement(punctuator, key != CNGramModel::UnknownToken ? TElementType::Normal : TElementType::Ignored, key,
		           getQualityOfElement(punctuator));
	}
}

void CEmergencySentenceEndFinder::AddSpacing(const CLexicalReading& spacing)
{
	if (!addIfCut(spacing))
		AddElement(spacing, TElementType::Ignored, CNGramModel::UnknownToken, getQualityOfElement(spacing));
}

// What n-grams see between the parts of a word.
auto CEmergencySentenceEndFinder::makeJoiner(int position) const -> CElementInGLD
{
	const int join = calculator.Dictionary().Header().CompositeJoinPunctuator;
	if (vocabulary == nullptr)
		return {position, position, TElementType::Normal, CNGramModel::UnknownToken, CQuality()};
	return {position, position, TElementType::Normal, vocabulary->GetPunctuatorToken(join),
	        vocabulary->GetPunctuatorQuality(join)};
}

// --- Paths

// In a row of signs that n-grams may see or not, any of them could come right before the next one.
void CEmergencySentenceEndFinder::forgetDistantElements(CNode& node)
{
	// Elements with one of the four nearest ends stay. With ends 9, 8, 8, 7, 5 and 3, the one that
	// ends at 3 is dropped. The start of the stretch lies farther still, so it can't come right
	// before this position either.
	constexpr int maxEndCount = 4;
	std::ranges::stable_sort(node.Previous, std::greater(), &CElementInGLD::End);
	int endCount = 0;
	for (std::size_t i = 0; i < node.Previous.size(); ++i) {
		endCount += i == 0 || node.Previous[i]->End != node.Previous[i - 1]->End;
		if (endCount > maxEndCount) {
			node.Previous.resize(i);
			node.MayBeFirst = false;
		}
	}
}

// Those of all earlier positions are known.
void CEmergencySentenceEndFinder::findPrevious(int position)
{
	CNode& node = nodes[position];
	const auto add = [&](const CElementInGLD* element) { AddOnce(node.Previous, element); };
	const auto takeOver = [&](const CNode& earlier) {
		std::ranges::for_each(earlier.Previous, add);
		node.MayBeFirst |= earlier.MayBeFirst;
	};
	node.MayBeFirst = position == 0;
	// An ignored element passes on what stands before its own begin, so a row of them is crossed
	// step by step, without recursion.
	for (const CElementInGLD& element : node.Incoming)
		element.Type == TElementType::Ignored ? takeOver(nodes[element.Begin]) : add(&element);
	forgetDistantElements(node);

	// The end of the stretch is looked back from even if nothing leads to it.
	if (begin + position == end && !IsReached(end)) {
		// The walk stops at begin at the latest, which counts as reached. The reference still
		// means the node at the end.
		while (!IsReached(begin + position))
			--position;
		takeOver(nodes[position]);
	}
}

void CEmergencySentenceEndFinder::evaluatePathsTo(int position)
{
	findPrevious(position);
	const CElements incoming = nodes[position].Incoming;
	// Elements in a row with the same begin and type have the same tokens before them and are
	// evaluated together. Ignored ones end no path, as findPrevious has looked through them.
	for (auto first = incoming.begin(); first != incoming.end();) {
		const auto next = std::find_if(first, incoming.end(), [&](const CElementInGLD& element) {
			return element.Begin != first->Begin || element.Type != first->Type;
		});
		if (first->Type != TElementType::Ignored)
			EnumeratePaths({first, next});
		first = next;
	}
}

CArray<CQuality> CEmergencySentenceEndFinder::EvaluatePositions()
{
	const int last = end - begin;
	for (int position = 0; position <= last; ++position)
		evaluatePathsTo(position);

	// The last words have a border behind them, or two.
	const CElementInGLD border = {last, last, TElementType::Normal, rightBorder,
	                              vocabulary != nullptr ? vocabulary->GetBorderQuality() : CQuality()};
	// In this call the border is the last of four tokens, so the gap behind the last word gets
	// precision 1. In the next it is third and last at once, which moves that gap to the middle of
	// the path, with precision 2.
	EnumeratePaths({&border, 1});
	CalculateSplitQualities(border, {&border, 1});

	CArray<CQuality> qualities(nodes.size());
	std::ranges::transform(nodes, qualities.begin(), [](const CNode& node) { return node.Evaluation.BreakQuality(); });
	return qualities;
}

template <class TVisit>
void CEmergencySentenceEndFinder::forEachBefore(const CElementInGLD& element, TVisit visit) const
{
	if (element.Type == TElementType::RightCompositePart)
		return visit(makeJoiner(element.Begin));
	for (const CElementInGLD* previous : nodes[element.Begin].Previous)
		visit(*previous);
}

// In the first half of a path, borders stand for what lies before the stretch.
template <class TVisit>
void CEmergencySentenceEndFinder::forEachOrBorderBefore(const CElementInGLD& element, TVisit visit) const
{
	forEachBefore(element, visit);
	// A right part has the joiner before it, so it can't come first. Visitors may be given a
	// temporary, here and for the joiner, and must not keep its address.
	if (element.Type != TElementType::RightCompositePart && nodes[element.Begin].MayBeFirst)
		visit(CElementInGLD{0, 0, TElementType::Normal, leftBorder, CQuality()});
}

// Evaluates all paths that end with one of the elements, before which the same ones stand.
void CEmergencySentenceEndFinder::EnumeratePaths(CElements lasts)
{
	forEachBefore(lasts.front(), [&](const CElementInGLD& third) { CalculateSplitQualities(third, lasts); });
}

void CEmergencySentenceEndFinder::CPositionEvaluation::Add(const CPositionEvaluation& other)
{
	// More context replaces a rating, equal context can improve it and less is ignored. The two
	// maxima are taken separately and may come from different paths.
	if (other.Precision > Precision) {
		*this = other;
	} else if (other.Precision == Precision) {
		BrokenPath = std::max(BrokenPath, other.BrokenPath);
		ContinuousPath = std::max(ContinuousPath, other.ContinuousPath);
	}
}

// Rates a break before the third element of these paths, and one before their last. No n-gram sees both the first
// element and the last, so each is looked up once for the two in the middle: an unknown word may have dozens of
// readings.
void CEmergencySentenceEndFinder::CalculateSplitQualities(const CElementInGLD& third, CElements lasts)
{
	struct CBeginnings {
		CQuality WithThird;
		CQuality WithLast;
	};
	CShortArray<CBeginnings, 32> beginnings;
	// The begin of a new sentence doesn't depend on the first two tokens, so it is rated before
	// the loops over them.
	const CQuality thirdAsFirst = rate(leftBorder, leftBorder, third.Key);
	for (const CElementInGLD& last : lasts)
		beginnings.push_back(
			{thirdAsFirst + rate(leftBorder, third.Key, last.Key), rate(leftBorder, leftBorder, last.Key)});

	CPositionEvaluation beforeLast;
	forEachOrBorderBefore(third, [&](const CElementInGLD& second) {
		const CPathHeads heads = findHeads(second, third);
		const CQuality ending = rate(second.Key, third.Key, rightBorder);
		CPositionEvaluation beforeThird;
		for (int i = 0; i < beginnings.size(); ++i) {
			const CElementInGLD& last = lasts[i];
			const CPathTail tail = {std::min({second.Quality, third.Quality, last.Quality}),
			                        second.Quality + third.Quality + last.Quality};
			const CQuality continuous = rate(second.Key, third.Key, last.Key);
			for (const CPathHead& head : heads) {
				// For tokens A B C D, a break before C compares (A B end) + (start start C) +
				// (start C D) with (A B C) + (B C D). Two tokens are seen on both sides, hence
				// precision 2.
				beforeThird.Add(
					EvaluatePath(head, tail, {head.Broken + beginnings[i].WithThird, head.Continuous + continuous, 2}));
				// A break before D compares (B C end) + (start start D) with (B C D); (A B C)
				// belongs to both readings and is left out. With one token behind the break, the
				// precision is 1.
				beforeLast.Add(EvaluatePath(head, tail, {ending + beginnings[i].WithLast, continuous, 1}));
			}
		}
		// This gap begins where the second token ends, so it is noted per second token; the one
		// before the last is shared by them and noted after the loop.
		noteInGap(second.End, third.Begin, beforeThird);
	});
	noteInGap(third.End, lasts.front().Begin, beforeLast);
}

// Of those that are alike to the n-grams only the best matters.
auto CEmergencySentenceEndFinder::findHeads(const CElementInGLD& second, const CElementInGLD& third) -> CPathHeads
{
	CPathHeads heads;
	forEachOrBorderBefore(second, [&](const CElementInGLD& first) {
		const CPathHead head = {first.Quality, rate(first.Key, second.Key, rightBorder),
		                        rate(first.Key, second.Key, third.Key)};
		// Quality enters a path through a minimum or a sum, so among heads with equal n-grams a
		// worse one can't lead to a better result.
		CPathHead* const alike = std::ranges::find_if(heads, [&head](const CPathHead& other) {
			return other.Broken == head.Broken && other.Continuous == head.Continuous;
		});
		if (alike == heads.end())
			heads.push_back(head);
		else
			alike->Quality = std::max(alike->Quality, head.Quality);
	});
	return heads;
}

// Adds what the elements are worth to what the n-grams say.
auto CEmergencySentenceEndFinder::EvaluatePath(const CPathHead& head, const CPathTail& tail,
                                               CPositionEvaluation nGrams) const -> CPositionEvaluation
{
	if (readings == TReadings::Rated)
		return {std::min(head.Quality, tail.Worst) + nGrams.BreakQuality(), CQuality(), nGrams.Precision};
	// Element qualities -2, -5, -1, -3 with n-grams -20 broken and -12 continuous give -5 - 8 =
	// -13 if rated, but -31 and -23 here. The sum cancels out within one path, yet it weighs when
	// a position's best broken and best continuous paths differ.
	const CQuality sum = head.Quality + tail.Sum;
	return {nGrams.BrokenPath + sum, nGrams.ContinuousPath + sum, nGrams.Precision};
}

CQuality CEmergencySentenceEndFinder::rate(std::int32_t first, std::int32_t second, std::int32_t third)
{
	return rater.Rate(std::array{first, second, third});
}

void CEmergencySentenceEndFinder::noteInGap(int from, int to, const CPositionEvaluation& evaluation)
{
	// Both edges belong to the gap: a word that ends at 5 and one that begins at 6 share the
	// rating. Positions where no reading ends are skipped and keep ImpossibleQuality.
	for (int position = from; position <= to; ++position) {
		if (IsReached(begin + position))
			nodes[position].Evaluation.Add(evaluation);
	}
}
