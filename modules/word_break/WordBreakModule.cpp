#include "base/ObjectRegistry.h"
#include "modules/word_break/Runtime.h"

namespace WordBreakNN {

namespace {

// A path is as probable as its arcs are words, all of them. The arcs are taken from left to right, and each position
// keeps the best paths that reach it: the best ones through the whole text can only continue those.
class CPathSearch {
public:
	CPathSearch(const CModel& model, const CSample& sample);

	CArray<CWordBreakResult> GetWordsOfBestPaths() const;

private:
	// A text has more paths than any memory holds.
	static constexpr std::int32_t MostPaths = 256;

	struct CPath {
		double LogScore;
		int LastWord;
		int RankBefore; // among the paths that reach the last word
	};

	std::int32_t maxPaths = 0;
	double minScore = 0;
	CArray<CWordBreakResult> words;
	CArray<CArray<CPath>> pathsTo; // the best first

	void continuePaths(int word);
	void addWordsOfPath(int rank, CArray<CWordBreakResult>& found) const;
};

CPathSearch::CPathSearch(const CModel& model, const CSample& sample) : pathsTo(sample.Text().size() + 1)
{
	model.GetSearchParameters(maxPaths, minScore);
	maxPaths = std::clamp(maxPaths, 1, MostPaths);
	pathsTo.front().push_back({0, -1, -1});
	words.reserve(sample.Arcs().size());
	CWeigher weigher(model, 0);
	for (const CArc& arc : sample.Arcs()) {
		const double weight = arc.Weight + weigher.WeighWord(sample.Text(), arc.Begin, arc.End);
		words.push_back({.Begin = arc.Begin, .End = arc.End, .Score = weight, .LogScore = GetLogProbability(weight)});
		continuePaths(static_cast<int>(words.size()) - 1);
	}
}

void CPathSearch::continuePaths(int word)
{
	const CArray<CPath>& before = pathsTo[words[word].Begin];
	CArray<CPath>& after = pathsTo[words[word].End];
	for (int rank = 0; rank < std::ssize(before); ++rank) {
		const CPath path = {before[rank].LogScore + words[word].LogScore, word, rank};
		const auto place = std::ranges::upper_bound(after, path.LogScore, std::greater(), &CPath::LogScore);
		if (place - after.begin() == maxPaths)
			return;
		after.insert(place, path);
		if (std::ssize(after) > maxPaths)
			after.pop_back();
	}
}

CArray<CWordBreakResult> CPathSearch::GetWordsOfBestPaths() const
{
	CArray<CWordBreakResult> found;
	const CArray<CPath>& paths = pathsTo.back();
	for (int rank = 0; rank < std::ssize(paths); ++rank) {
		if (rank > 0 && std::pow(10, paths[rank].LogScore - paths.front().LogScore) < minScore)
			break;
		addWordsOfPath(rank, found);
	}
	return found;
}

void CPathSearch::addWordsOfPath(int rank, CArray<CWordBreakResult>& found) const
{
	const std::size_t first = found.size();
	for (const CPath* path = &pathsTo.back()[rank]; path->LastWord >= 0;) {
		CWordBreakResult& word = found.emplace_back(words[path->LastWord]);
		word.Rank = rank;
		path = &pathsTo[word.Begin][path->RankBefore];
	}
	std::reverse(found.begin() + first, found.end());
}

CArray<CWordBreakResult> findWordsOfBestPaths(const CModel& model, const CSample& sample)
{
	return CPathSearch(model, sample).GetWordsOfBestPaths();
}

class CWordBreakModule : public CModule {
public:
	CWordBreakModule() : CModule(WordBreakModuleName, WordBreakTableCount, findWordsOfBestPaths) {}
};

const CClassRegistration<CWordBreakModule> wordBreakRegistration(WordBreakModuleName);

} // namespace

} // namespace WordBreakNN
