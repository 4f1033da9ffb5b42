#include "lexical/sentences/EmergencySentenceEndFinder.h"

#include "lexical/graph/QualityCalculatorBase.h"

CEmergencySentenceEndFinder::CEmergencySentenceEndFinder(const CGrammarValueConvertor& convertor,
                                                         const CQualityCalculatorBase& qualityCalculator, int begin,
                                                         int end)
	: calculator(convertor),
	  qualityCalculator(qualityCalculator),
	  vocabulary(calculator.Vocabulary()),
	  begin(begin),
	  end(end),
	  leftBorder(vocabulary != nullptr ? vocabulary->GetLeftBorderToken() : CNGramModel::UnknownToken),
	  rightBorder(vocabulary != nullptr ? vocabulary->GetRightBorderToken() : CNGramModel::UnknownToken),
	  rater(vocabulary != nullptr ? vocabulary->GetModel() : nullptr, Order),
	  nodes(end - begin + 1)
{
	Verify(&qualityCalculator.Dictionary() == &calculator.Dictionary(),
	       "words and qualities come from different dictionaries");
}

// --- Elements

static CQuality getQualityOfElement(const CLexicalReading& reading)
{
	return std::max(reading.NGrammQuality, FailureQuality);
}

void CEmergencySentenceEndFinder::AddElement(const CLexicalReading& reading, TElementType type, std::int32_t key,
                                             CQuality quality)
{
	const CElementInGLD added = {reading.Begin - begin, std::min(reading.End, end) - begin, type, key, quality};
	CArray<CElementInGLD>& incoming = nodes[added.End].Incoming;
	const auto same = std::ranges::find_if(incoming, [&](const CElementInGLD& other) {
		return other.Begin == added.Begin && other.Type == type && other.Key == key;
	});
	if (same != incoming.end())
		same->Quality = std::max(same->Quality, quality);
	else
		incoming.push_back(added);
}

// What goes on behind the stretch counts as its end.
bool CEmergencySentenceEndFinder::addIfCut(const CLexicalReading& reading)
{
	if (reading.End > end)
		AddElement(reading, TElementType::Normal, rightBorder, CQuality());
	return reading.End > end;
}

CQuality CEmergencySentenceEndFinder::rateLexeme(const CLexicalReading& word, const CLexeme& lexeme) const
{
	using namespace SembraEngine;
	const CTextCapitalizations place = word.BracketedConstructionsCapitalization;
	const TCapitalizationContext context = place.Contains(TC_AllCaps) ? TCapitalizationContext::AllCapitals
	                                       : place.ContainsAny({TC_FirstCap, TC_AllFirstCap})
	                                           ? TCapitalizationContext::FirstCapital
	                                           : TCapitalizationContext::Plain;
	const int length = calculator.Dictionary().GetWeightedTextLength(word.Text);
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
		qualities.push_back(rateLexeme(word, *lexeme));
	// The quality of the word is that of its best lexeme already.
	const CQuality base = getQualityOfElement(word) - std::ranges::max(qualities);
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

CArray<CQuality> CEmergencySentenceEndFinder::EvaluatePositions()
{
	const int last = end - begin;
	for (int position = 0; position <= last; ++position) {
		findPrevious(position);
		for (const CElementInGLD& element : nodes[position].Incoming) {
			if (element.Type != TElementType::Ignored)
				EnumeratePaths(PathLength - 1, element);
		}
	}

	// The last words have borders behind them.
	const CElementInGLD border = {last, last, TElementType::Normal, rightBorder,
	                              vocabulary != nullptr ? vocabulary->GetBorderQuality() : CQuality()};
	for (int count = 1; count < Order; ++count) {
		path.fill(border);
		EnumeratePaths(PathLength - count, border);
	}

	CArray<CQuality> qualities(nodes.size());
	std::ranges::transform(nodes, qualities.begin(), &CNode::BreakQuality);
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

void CEmergencySentenceEndFinder::EvaluatePath()
{
	CKeys keys;
	std::ranges::transform(path, keys.begin(), &CElementInGLD::Key);
	const CQuality worst = std::ranges::min(path, {}, &CElementInGLD::Quality).Quality;
	for (int split = Order - 1; split < PathLength; ++split) {
		const CQuality quality = worst + rateSplit(keys, split);
		const int precision = std::min(split, PathLength - split);
		for (int position = path[split - 1].End; position <= path[split].Begin; ++position) {
			CNode& node = nodes[position];
			if (IsReached(begin + position) &&
			    std::tie(precision, quality) > std::tie(node.Precision, node.BreakQuality)) {
				node.Precision = precision;
				node.BreakQuality = quality;
			}
		}
	}
}

// How much better the keys are with a new sentence from the split on.
CQuality CEmergencySentenceEndFinder::rateSplit(const CKeys& keys, int split)
{
	const auto rateUpTo = [this](const CKeys& text, int last) {
		return rater.Rate(std::span(text).subspan(last + 1 - Order, Order));
	};
	CKeys ending = keys;
	ending[split] = rightBorder;
	CKeys beginning = keys;
	std::fill_n(beginning.begin(), split, leftBorder);

	CQuality gain = rateUpTo(ending, split);
	for (int last = split; last < PathLength; ++last)
		gain += rateUpTo(beginning, last) - rateUpTo(keys, last);
	return gain;
}
