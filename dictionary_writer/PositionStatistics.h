#pragma once

#include "dictionary/statistics/ConjunctionStatistics.h"
#include "dictionary_writer/StatisticsTables.h"

namespace DictionaryWriter {

class CStatistics;

// Between which words something may be left out. Words and borders of a sentence are named by their n-gram tokens.
class CEllipsisNeighbours {
public:
	CQuality Default; // where nothing else is known

	// For each token the one whose statistics stand for it, perhaps itself.
	std::vector<int> Representatives;
	std::uint32_t Punctuators = 0; // the set of those that tell something

	struct CLexeme {
		std::int32_t Number;
		CQuality Quality;
	};
	static constexpr int AnyPunctuator = 0xFFFF;
	struct CPunctuation {
		int Punctuator;
		CQuality Quality; // for lexemes that aren't listed here, but somewhere
		std::vector<CLexeme> Lexemes = {};
	};
	struct CPlace {
		int Left;
		int Right;
		std::vector<CPunctuation> Punctuation;
	};
	std::vector<CPlace> Places;

	void Write(CImage& image, CStatistics& statistics) const;
};

// How far children stand from their parents. Lengths and distances are counted in the buckets of
// CLinkDistanceStatistics.
class CLinkDistances {
public:
	// Where nothing was counted, the quality of a distance falls evenly to this one at the last bucket.
	CQuality FarthestQuality;
	int LastBucket = 0;
	CQuality LinkQuality;
	CQuality LengthQuality;
	// The same for links of which only the other side or no distance is known.
	int LastBucketOfKnown = 0;
	CQuality LengthQualityOfKnown;

	struct CLength {
		CQuality Quality;
		std::vector<CQuality> Distances = {};
	};
	struct CSide {
		bool IsParentElliptic = false;
		bool IsRight = false;
		bool IsChildElliptic = false;
		CQuality Quality = {};
		std::vector<CLength> Lengths = {};
	};
	struct CLink {
		std::uint16_t SurfaceSlot;
		CField OrderTemplate;
		std::vector<CSide> Sides;
	};
	std::vector<CLink> Links;

	void Write(CImage& image, CStatistics& statistics) const;
};

// How common conjunction rules are and how far apart their conjuncts stand. Rules are named by their statistics index.
class CConjunctionCounts {
public:
	std::map<std::int32_t, CQuality> Rules;

	struct CDistances {
		int Rule;
		CCorelessConjuncts Coreless = {};
		std::vector<CQuality> Qualities = {}; // from no word between them on; much farther they are not looked for
	};
	std::vector<CDistances> Distances;

	void Write(CImage& image, CStatistics& statistics) const;
};

} // namespace DictionaryWriter
