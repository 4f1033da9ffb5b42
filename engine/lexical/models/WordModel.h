#pragma once

#include "lexical/models/MorphologyModel.h"
#include "lexical/models/WordAnalysisCache.h"

// Finds the words that begin at a position. A run of word characters may be read in several lengths ("well-known",
// "etc."); each of them is given to the morphology, and what that finds becomes segments.
class CWordModel : public CMorphologyModel {
public:
	CWordModel(CPtr<const CContext> context, bool useMorphologyLemmas, int dictionaryFreeMode, int morphologyFlag);

	void SetDictionaryFreeMode(int mode) override;

	void AddSegments(int position, CLexicalStructure& structure) override;

	// The analyses of a word, best first, from a cache that lasts from text to text.
	void LookupWordAnalyses(std::u16string_view word, std::uint32_t flags,
	                        CArray<Morphology::CWordAnalysisPtr>& analyses) const
	{
		AnalysisCache.LookupWordAnalyses(*Context, word, flags, analyses);
	}

private:
	mutable CWordAnalysisCache AnalysisCache;

	// The text behind a position, normalised.
	struct CRun {
		const CLexicalStructure& Structure;
		int Position;
		int Begin; // its index in the normalised text of the structure
		std::u16string_view Text;
		bool IsBracketed = false;   // "[T]he"
		bool FollowsJoiner = false; // what begins here may be the second half of a word
	};
	using CLengths = CShortArray<int, 10>;

	bool isWordCharacter(char16_t character) const;
	bool hasBracketedCapital(const CRun& run) const;
	bool canBeginWord(CRun& run) const;
	void CollectCandidateLengths(const CRun& run, CLengths& lengths) const;
	void AddCandidateLength(const CRun& run, int length, CLengths& lengths) const;
	bool isKnownPart(const CRun& run, int length) const;
	// Answers whether something was removed from its text.
	bool fillCandidate(const CRun& run, int length, CWordCandidate& candidate) const;
	bool touchesJoiner(const CRun& run, int length) const;

	bool AnalyseCandidate(CWordCandidate& candidate, bool isJoined, bool isBroken) const;
	bool shouldAnalyseComposite(const CWordCandidate& candidate) const;
	bool AnalyseCompositeCandidate(CWordCandidate& candidate, bool isJoined) const;
	bool IsWorthCompositeAnalysis(std::u16string_view text) const;
};

// For every model that analyses candidates: what is kept of the doubtful readings, and how the structure gets the
// segments.
void PromotePendingSegments(CWordCandidate& candidate, bool isFound);
void AddWordSegments(CArray<CLexicalSegmentPtr>& segments, CLexicalStructure& structure);
