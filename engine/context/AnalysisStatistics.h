#pragma once

#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "foundation/FixedPoint.h"

class CXmlLog;

// What the sentences of a page were taken for, word by word. The text as a whole may know better than a single
// sentence: then it is analysed again.

// One thing that a word can mean.
struct CWordStatisticsVariant {
	struct CKey {
		const CLexeme* Lexeme;
		const CSemanticClass* Class;
		CUnicodeString Lemma;

		bool operator==(const CKey&) const = default;
	};
	struct CKeyHash {
		std::size_t operator()(const CKey& key) const
		{
			const std::hash<const void*> hash;
			return hash(key.Lexeme) * 33 + hash(key.Class) + key.Lemma.HashKey();
		}
	};

	CKey Key;
	CQuality Quality;
	bool IsRootOfCollocation = false;
	bool IsOwn = false; // of the analysis that the sentence is kept for, not of another one
};

class CWordInStatistics {
public:
	static constexpr int None = -1;

	int Begin;
	int End;
	CArray<CWordStatisticsVariant> Variants = {};
	int InitialVariant = None; // what its sentence chose
	int FinalVariant = None;   // what the text as a whole chose
	bool IsEmergency = false;  // from an analysis that is hardly one

	CWordInStatistics(int begin, int end) : Begin(begin), End(end) {}

	// One that is there keeps the better quality.
	void AddVariant(const CWordStatisticsVariant::CKey& key, CQuality quality, bool isRootOfCollocation);
	// Best first; the best one then has the quality 0.
	void RankVariants();
	// False when there is no such variant.
	bool SelectInitialVariant(const CWordStatisticsVariant::CKey& key);
	const CWordStatisticsVariant& GetBestOtherVariant() const;

	bool IsChanged() const { return InitialVariant != None && FinalVariant != None && InitialVariant != FinalVariant; }
	void WriteToXml(CXmlLog& log) const;
};

// Where a sentence stands, with what is needed to analyse it again.
struct CSentenceRange {
	int Begin;
	int End;
	int FragmentBegin; // the analysis began here
	bool IsEndTruncated = false;
};

class CSentenceAnalysisStatistics {
public:
	const CSentenceRange Range;
	CQuality Quality = ImpossibleQuality;
	bool IsDone = false;                                   // not to be analysed again
	CArray<std::unique_ptr<CWordInStatistics>> Words = {}; // in the order of the text
	// Sentences that refer to this one.
	CArray<CSentenceAnalysisStatistics*> LinkedSentences = {};
	// Positions in sentences of earlier pages that this one refers to.
	CArray<int> EarlierPageReferences = {};

	explicit CSentenceAnalysisStatistics(const CSentenceRange& range) : Range(range) {}

	// Another analysis of the same sentence adds what its words can mean.
	void MergeVariants(const CSentenceAnalysisStatistics& other);
	void WriteToXml(CXmlLog& log) const;
};
