#pragma once

#include "context/QualityParameters.h"
#include "dictionary/statistics/NGramVocabulary.h"

class CXmlLog;

// What the debug log calls the tokens.
using CNGrammKeyTexts = CHashMap<std::int32_t, CUnicodeString>;
CUnicodeString GetNGrammKeyText(std::int32_t key, const CNGrammKeyTexts& texts);

// What may stand between two coordinates of a text: mostly a word in one of its readings.
struct CNGrammArc {
	std::int32_t InitialCoord;
	std::int32_t FinalCoord;
	bool HasKey = false;               // else n-grams don't see it
	bool IsRightCompositePart = false; // of a word whose parts are written together: n-grams see a joiner before it
	std::int32_t Key = CNGramModel::UnknownToken;
	CQuality ProperQuality = {};
	CQuality TotalQuality = ImpossibleQuality; // found: how far the best path through it falls behind the best of all

	bool HasSameReading(const CNGrammArc& other) const
	{
		return FinalCoord == other.FinalCoord && HasKey == other.HasKey && Key == other.Key &&
		       IsRightCompositePart == other.IsRightCompositePart && ProperQuality == other.ProperQuality;
	}
};

// Finds the best ways through a text, as an n-gram model rates them.
//
// What an arc is worth depends on the tokens before it, as many as the model looks back to. Paths that come to a
// coordinate with the same last tokens, in the same context, have the same future, so only the best of them matters.
// Going forward, every context learns how good the best path to it is; going backward, how good the best path from it
// to the end is. Both together tell each arc how good the best path through it is. The work grows with the number of
// arcs times the contexts where they begin.
class CNGrammGraph {
public:
	// A dictionary without n-grams has no vocabulary: then arcs are worth what they are worth by themselves.
	CNGrammGraph(const CNGramVocabulary* vocabulary, int joinPunctuator, const CStatisticsSwitches& switches);

	void ReserveArcs(int count) { arcs.reserve(count); }
	// Arcs come in the order of their initial coordinates.
	int AddArc(const CNGrammArc& arc);
	// The arc that leaves the same coordinate with the same reading; -1 when there is none.
	int FindEqualArc(const CNGrammArc& arc) const;
	// After the last arc. False when no path leads from the first coordinate to the last one.
	bool FindBestPaths(int coordCount);

	// For afterwards.
	std::span<const CNGrammArc> Arcs() const { return arcs; }
	std::span<const CNGrammArc> GetOutgoing(int coord) const
	{
		return Arcs().subspan(firstOutgoing[coord], firstOutgoing[coord + 1] - firstOutgoing[coord]);
	}
	std::span<const std::int32_t> GetIncoming(int coord) const // numbers of arcs
	{
		return std::span(incoming).subspan(firstIncoming[coord], firstIncoming[coord + 1] - firstIncoming[coord]);
	}
	bool IsReached(int coord) const { return firstContexts[coord] != firstContexts[coord + 1]; }
	// The best path through the coordinate, behind the best of all; none at the first coordinate, and where no path
	// comes.
	std::optional<CQuality> FindBestQuality(int coord) const;
	// The same for a path that has at least one arc between two coordinates, and none across either.
	CQuality FindStretchQuality(int first, int last) const;
	// For each arc: how many of some arcs the best path through it has more than the best of all. Of equally good paths
	// the one with the fewest counts.
	CArray<int> CountExtraArcs(const CDynamicBitSet& counted) const;

	void WriteIncomingPaths(CXmlLog& log, int coord, const CNGrammKeyTexts& keyTexts) const;

private:
	static constexpr std::int64_t NoPath = -(std::int64_t{1} << 62);

	struct CContext {
		std::int64_t PrefixQuality; // of the best path to here
		std::int64_t SuffixQuality; // of the best path from here to the end
	};
	// An arc that continues the paths of a context.
	struct CPathData {
		std::int32_t Context; // where it leads
		CQuality DeltaFromPrevPath;
	};

	const CNGramModel* const model; // may be missing
	const int contextSize;          // how many tokens the model looks back to
	const std::int32_t leftBorder;
	const std::int32_t rightBorder;
	const std::int32_t joinKey;
	const CStatisticsSwitches switches;

	CArray<CNGrammArc> arcs;
	// Tables by coordinate have an entry more, so that each begins where the one before ends.
	CArray<std::int32_t> firstOutgoing;
	CArray<std::int32_t> incoming;
	CArray<std::int32_t> firstIncoming;

	CArray<CContext> contexts;          // in the order of their coordinates
	CArray<std::int32_t> contextKeys;   // the newest last
	CArray<std::int32_t> firstContexts; // by coordinate
	CArray<CPathData> paths;
	CArray<std::int32_t> firstPaths; // by arc: one path for each context of its initial coordinate
	std::int64_t bestQuality = NoPath;
	CArray<std::int32_t> window; // a context and the token behind it
	CNGramRater rater;

	void sortArcs(int coordCount);
	void addFirstContext();
	int findFirstTarget(const CNGrammArc& arc) const;
	void extendPaths(int arcNumber);
	CQuality pushKey(std::int32_t key);
	std::int32_t findOrAddContext(int firstContext);
	void rateArc(int arcNumber);
	template <class TVisit>
	void forEachWholePath(int arcNumber, TVisit visit) const;
	CQuality getPathQuality(std::int64_t totalQuality) const;

	const std::int32_t* keysOf(int context) const { return contextKeys.data() + std::ptrdiff_t{context} * contextSize; }
	bool differOnlyInOldestKey(int context, int other) const;
	static std::int64_t extend(std::int64_t quality, CQuality delta);

	// For the log.
	struct CIncomingPath;
	CArray<CIncomingPath> getIncomingPaths(int coord) const;
	CArray<std::int32_t> getPathElements(const CIncomingPath& path) const;
};
