#include "lexical/sentences/EmergencySentenceEndFinder.h"

#include "foundation/XmlLog.h"
#include "lexical/graph/QualityCalculatorBase.h"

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
	if (readings == TReadings::Rated)
		return std::max(reading.NGrammQuality, FailureQuality);
	CQuality quality;
	if (reading.IsRare)
		quality += qualityCalculator.Parameters().RareMorphologicalFormPenalty;
	if (reading.IsCompositeFallback)
		quality += qualityCalculator.Parameters().EmergencyLexicalModelPenalty;
	if (reading.IsSpelledIncorrectly)
		quality += qualityCalculator.CalculateSpellingCorrectionQuality(reading.SpellingCorrectionCost);
	return quality;
}

void CEmergencySentenceEndFinder::AddElement(const CLexicalReading& reading, TElementType type, std::int32_t key,
                                             CQuality quality)
{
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
	if (std::ranges::find(ends, added.End) == ends.end())
		ends.push_back(added.End);
}

// What goes on behind the stretch counts as its end.
bool CEmergencySentenceEndFinder::addIfCut(const CLexicalReading& reading)
{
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

// Those of all earlier positions are known.
void CEmergencySentenceEndFinder::findPrevious(int position)
{
	CNode& node = nodes[position];
	const auto add = [&](const CElementInGLD* element) {
		if (std::ranges::find(node.Previous, element) == node.Previous.end())
			node.Previous.push_back(element);
	};
	const auto takeOver = [&](const CNode& earlier) {
		std::ranges::for_each(earlier.Previous, add);
		node.MayBeFirst |= earlier.MayBeFirst;
	};
	node.MayBeFirst = position == 0;
	for (const CElementInGLD& element : node.Incoming)
		element.Type == TElementType::Ignored ? takeOver(nodes[element.Begin]) : add(&element);

	// The end of the stretch is looked back from even if nothing leads to it.
	if (begin + position == end && !IsReached(end)) {
		while (!IsReached(begin + position))
			--position;
		takeOver(nodes[position]);
	}
}

void CEmergencySentenceEndFinder::evaluatePathsTo(int position)
{
	findPrevious(position);
	for (const CElementInGLD& element : nodes[position].Incoming) {
		if (element.Type != TElementType::Ignored)
			EnumeratePaths(PathLength - 1, element);
	}
}

CArray<CQuality> CEmergencySentenceEndFinder::EvaluatePositions()
{
	const int last = end - begin;
	for (int position = 0; position <= last; ++position)
		evaluatePathsTo(position);

	// The last words have borders behind them.
	const CElementInGLD border = {last, last, TElementType::Normal, rightBorder,
	                              vocabulary != nullptr ? vocabulary->GetBorderQuality() : CQuality()};
	for (int count = 1; count < Order; ++count) {
		path.fill(border);
		EnumeratePaths(PathLength - count, border);
	}

	CArray<CQuality> qualities(nodes.size());
	std::ranges::transform(nodes, qualities.begin(), [](const CNode& node) { return node.Evaluation.BreakQuality(); });
	return qualities;
}

// Evaluates all paths that have the element in this place, and behind it what stands there now.
void CEmergencySentenceEndFinder::EnumeratePaths(int place, const CElementInGLD& element)
{
	path[place] = element;
	if (place == 0)
		return EvaluatePath();
	if (element.Type == TElementType::RightCompositePart)
		return EnumeratePaths(place - 1, makeJoiner(element.Begin));

	const CNode& node = nodes[element.Begin];
	for (const CElementInGLD* previous : node.Previous)
		EnumeratePaths(place - 1, *previous);
	if (node.MayBeFirst && place < Order) {
		std::fill_n(path.begin(), place, CElementInGLD{0, 0, TElementType::Normal, leftBorder, CQuality()});
		EvaluatePath();
	}
}

void CEmergencySentenceEndFinder::CPositionEvaluation::Add(const CPositionEvaluation& other)
{
	if (other.Precision > Precision) {
		*this = other;
	} else if (other.Precision == Precision) {
		BrokenPath = std::max(BrokenPath, other.BrokenPath);
		ContinuousPath = std::max(ContinuousPath, other.ContinuousPath);
	}
}

void CEmergencySentenceEndFinder::EvaluatePath()
{
	CKeys keys;
	std::ranges::transform(path, keys.begin(), &CElementInGLD::Key);
	CQuality worst = path[0].Quality, sum;
	for (const CElementInGLD& element : path) {
		worst = std::min(worst, element.Quality);
		sum += element.Quality;
	}
	for (int split = Order - 1; split < PathLength; ++split) {
		CPositionEvaluation evaluation = CalculateSplitQualities(keys, split);
		if (readings == TReadings::Rated) {
			evaluation.BrokenPath = worst + evaluation.BreakQuality();
			evaluation.ContinuousPath = CQuality();
		} else {
			evaluation.BrokenPath += sum;
			evaluation.ContinuousPath += sum;
		}
		for (int position = path[split - 1].End; position <= path[split].Begin; ++position) {
			if (IsReached(begin + position))
				nodes[position].Evaluation.Add(evaluation);
		}
	}
}

// How good the keys are with a new sentence from the split on, and without.
auto CEmergencySentenceEndFinder::CalculateSplitQualities(const CKeys& keys, int split) -> CPositionEvaluation
{
	const auto rateUpTo = [this](const CKeys& text, int last) {
		return rater.Rate(std::span(text).subspan(last + 1 - Order, Order));
	};
	CKeys ending = keys;
	ending[split] = rightBorder;
	CKeys beginning = keys;
	std::fill_n(beginning.begin(), split, leftBorder);

	CPositionEvaluation evaluation = {rateUpTo(ending, split), CQuality(), std::min(split, PathLength - split)};
	for (int last = split; last < PathLength; ++last) {
		evaluation.BrokenPath += rateUpTo(beginning, last);
		evaluation.ContinuousPath += rateUpTo(keys, last);
	}
	return evaluation;
}
