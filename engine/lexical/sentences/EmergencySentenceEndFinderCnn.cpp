/*
 * Lets a neural network judge where a long stretch of text may be cut. The text becomes a graph of
 * words and separators, the best path through an inner position is looked up, and the network
 * scores the gaps between the words of that path. FindEmergencySentenceEnd makes one end of the
 * scores, FillBreakQualities a quality for each position; both rely on rateCandidates for graph
 * and scores. They share one network, which ScorePath clears and refills, so calls on one object
 * must not overlap.
 */
#include "lexical/sentences/EmergencySentenceEndFinderCnn.h"

#include "foundation/XmlLog.h"
#include "lexical/graph/QualityCalculatorBase.h"
#include "lexical/sentences/ElementsGLD.h"
#include "lexical/sentences/EmergencySentenceEndFinder.h"
#include "lexical/sentences/LongSentenceBreakCnn.h"

CEmergencySentenceEndFinderCnn::CEmergencySentenceEndFinderCnn(const CSemanticDictionary& dictionary,
                                                               const CGrammarValueConvertor& convertor,
                                                               const CQualityCalculatorBase& qualityCalculator,
                                                               CXmlLog& debugLog)
	: dictionary(dictionary), convertor(convertor), qualityCalculator(qualityCalculator), debugLog(debugLog)
{
	const CMemoryManagerSwitcher ownHeap(&heap);
	network = std::make_unique<CLongSentenceBreakCnn>(Zentha::GetSingleThreadCpuMathEngine(), dictionary, &debugLog);
}

// Defined here because the network's type must be complete where a unique pointer deletes it.
CEmergencySentenceEndFinderCnn::~CEmergencySentenceEndFinderCnn() = default;

int CEmergencySentenceEndFinderCnn::FindEmergencySentenceEnd(const CLexicalStructure& structure, int begin, int maxEnd)
{
	const CMemoryManagerSwitcher ownHeap(&heap);
	int end = maxEnd;
	CQuality best = ImpossibleQuality;
	for (const auto& [node, pathQuality, score] :
	     rateCandidates(u"FindingEmergencySentenceEnd", structure, begin, maxEnd, TMode::SentenceBreak)) {
		// An accepted gap adds the same penalty whatever its score, so the path quality decides,
		// and the first of equals wins because the comparison is strict. The position maxEnd is no
		// candidate itself, just the answer if none is accepted.
		if (!score.IsFailed() && pathQuality + score > best) {
			best = pathQuality + score;
			end = begin + node;
		}
	}
	return end;
}

void CEmergencySentenceEndFinderCnn::FillBreakQualities(const CLexicalStructure& structure, int begin, int maxEnd,
                                                        CArray<CQuality>& qualities)
{
	const CMemoryManagerSwitcher ownHeap(&heap);
	const CArray<CCandidate> candidates =
		rateCandidates(u"FillingBreakQualities", structure, begin, maxEnd, TMode::LinkLength);
	qualities.assign(maxEnd - begin + 1, FailureQuality);
	// The maximum of an empty range is undefined, so this must come before it.
	if (candidates.empty())
		return;
	const CQuality bestPath = std::ranges::max(candidates, {}, &CCandidate::PathQuality).PathQuality;
	// Qualities are relative to the best path: with that at -10, a candidate on a path of -12 with
	// score -3 gets -5.
	for (const auto& [node, pathQuality, score] : candidates) {
		if (score + pathQuality != FailureQuality)
			qualities[node] = score + pathQuality - bestPath;
	}
}

auto CEmergencySentenceEndFinderCnn::rateCandidates(std::u16string_view logTitle, const CLexicalStructure& structure,
                                                    int begin, int maxEnd, TMode mode) -> CArray<CCandidate>
{
	const CXmlLogNodeScope logNode(&debugLog, true, u"Node", logTitle);
	debugLog.AddIntAttribute(u"BeginPos", begin);
	debugLog.AddIntAttribute(u"MaxSentenceEnd", maxEnd);
	CElementsGLD graph(maxEnd - begin);
	BuildElementsGraph(structure, begin, graph);

	// Most candidates lie on one path, and one run of the network serves them all.
	CSortedMap<CArray<int>, CArray<CQuality>> scoresOfPaths;
	CArray<int> numbers;
	CElementsGLD::CPath path;
	CArray<CCandidate> candidates;
	for (int node = 1; node < graph.GetEnd(); ++node) {
		if (!graph.FindBestPathThrough(node, path))
			continue;
		numbers.resize(path.Elements.size());
		std::ranges::transform(path.Elements, numbers.begin(), &CElementInGLD::Number);
		// The key is the list of element numbers. An empty entry means a new path, as ScorePath
		// returns at least one score. The mode needn't be in the key, since the map lives for one
		// call.
		CArray<CQuality>& scores = scoresOfPaths[numbers];
		if (scores.empty())
			scores = ScorePath(structure, path.Elements, mode);
		candidates.push_back({node, path.Quality, scores[node]});
	}
	return candidates;
}

// --- The graph

void CEmergencySentenceEndFinderCnn::BuildElementsGraph(const CLexicalStructure& structure, int begin,
                                                        CElementsGLD& graph) const
{
	for (int node = 0; node < graph.GetEnd(); ++node) {
		// Nodes that nothing leads to are not expanded; the first one is the start and needs no
		// incoming element.
		if (node != 0 && graph.GetIncoming(node).empty())
			continue;
		for (const CLexicalSegment* segment : structure.GetOutgoing(begin + node)) {
			if (segment->IsOverlay())
				continue;
			const int end = segment->End - begin;
			// A segment that crosses the end is cut there and, like a separator, enters once with
			// its own quality instead of once per token.
			if (end > graph.GetEnd() || segment->IsSeparator()) {
				graph.AddElement(*segment, node, std::min(end, graph.GetEnd()), segment->NGrammQuality);
				continue;
			}
			for (const CQuality quality : rateElementsOfWord(*segment))
				graph.AddElement(*segment, node, end, quality);
		}
	}
	graph.RemoveDeadEnds();
	if (debugLog.IsEnabled())
		writeGraph(graph, begin);
}

// One for each token that n-grams may know the word by. The best one is as good as the word.
CArray<CQuality> CEmergencySentenceEndFinderCnn::rateElementsOfWord(const CLexicalSegment& word) const
{
	if (word.Lexemes.empty())
		return {word.NGrammQuality + FailureQuality};

	const CLexicalNGrammCalculator calculator(convertor);
	CSortedMap<std::int32_t, CQuality> byKey;
	CQuality best = ImpossibleQuality;
	for (const CLexeme* lexeme : word.Lexemes) {
		const CQuality quality = RateLexemeOfWord(qualityCalculator, word, *lexeme);
		best = std::max(best, quality);
		CNGrammKeys keys;
		if (!calculator.AddClassKeys(keys, word.GrammarValueSets, word.ClassifyingCaseTypes, *lexeme))
			keys.Add(CNGramModel::UnknownToken);
		for (const std::int32_t key : keys) {
			// Lexemes that share a key leave its best quality. For a word of -8, a lexeme of -2
			// with key 5 and one of -6 with keys 5 and 9 give -8 and -12.
			CQuality& ofKey = byKey.try_emplace(key, quality).first->second;
			ofKey = std::max(ofKey, quality);
		}
	}
	CArray<CQuality> qualities;
	for (const auto& [key, quality] : byKey)
		qualities.push_back(word.NGrammQuality - best + quality);
	return qualities;
}

void CEmergencySentenceEndFinderCnn::writeGraph(const CElementsGLD& graph, int begin) const
{
	const CXmlLogNodeScope segments(&debugLog, true, u"Segments", u"GLD");
	for (int node = 0; node < graph.GetEnd(); ++node) {
		for (const CElementInGLD* element : graph.GetOutgoing(node)) {
			const CUnicodeString title = Format(
				u"(%0, %1) '%2'", {UnicodeStr(begin + node), UnicodeStr(begin + element->End), element->Segment.Text});
			const CXmlLogNodeScope arc(&debugLog, true, u"arc", title);
			debugLog.AddStringAttribute(u"Quality", FixedPointToString(element->Quality));
		}
	}
}

// --- The network

// By node; a word's score holds all over the separators behind it.
CArray<CQuality> CEmergencySentenceEndFinderCnn::ScorePath(const CLexicalStructure& structure,
                                                           std::span<const CElementInGLD* const> path, TMode mode)
{
	const CXmlLogNodeScope logNode(&debugLog, true, u"Node", u"Selected best path");
	CArray<const CElementInGLD*> words;
	std::ranges::remove_copy_if(path, std::back_inserter(words), &CElementInGLD::IsSeparator);

	network->ClearElements();
	// Padding on both sides gives the first and last words neighbours too. The scores are read by
	// word index below, so padding must not have entries among them.
	network->AddPadding(0, CSentenceBreakModel::WordsBefore);
	for (std::size_t i = 0; i < words.size(); ++i)
		network->AddElement(structure, words[i]->Segment, i + 1 < words.size() ? &words[i + 1]->Segment : nullptr);
	network->AddPadding(network->GetElementCount(), CSentenceBreakModel::WordsAfter);
	CArray<CSentenceBreakScores> scoresOfWords;
	network->Run(scoresOfWords);

	CArray<CQuality> scores(path.back()->End + 1, FailureQuality);
	for (std::size_t i = 0; i < words.size(); ++i) {
		const int gapBegin = words[i]->End, gapEnd = i + 1 < words.size() ? words[i + 1]->Begin : path.back()->End;
		// A word that ends at 4 before one that begins at 6 sets the scores at 4, 5 and 6. Where
		// words touch there is no gap, and FailureQuality stays.
		if (gapBegin < gapEnd)
			std::fill(scores.begin() + gapBegin, scores.begin() + gapEnd + 1, rateGap(scoresOfWords[i], mode));
	}
	return scores;
}

// A score that is not a number speaks against a cut.
CQuality CEmergencySentenceEndFinderCnn::rateGap(const CSentenceBreakScores& scores, TMode mode) const
{
	const CQualityParameters& parameters = qualityCalculator.Parameters();
	if (mode == TMode::SentenceBreak)
		return scores.SentenceBreak > 0.5f ? parameters.EstimatedEndCutPenalty : FailureQuality;
	// A link length of 0.25 costs three quarters of the penalty, 1 or more costs nothing, and zero
	// or less costs all of it.
	const double shortness = scores.LinkLength > 0 ? 1 - std::min<double>(scores.LinkLength, 1) : 1;
	return CQuality::FromReal(shortness) * parameters.ShortLinkEmergencyCutPenalty;
}
