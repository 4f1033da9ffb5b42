#pragma once

#include "syntax/links/NonTreeLinkDistanceCalculator.h"
#include "syntax/links/RefControlClassifier.h"
#include "syntax/links/ReferentialPathSearch.h"
#include "syntax/links/RequiredFillingRules.h"

class CLeftContext;

// A constituent that may be a proform or a controller.
struct CReferentialControlItem {
	CPreciseConstituent* Constituent = nullptr;
	const CPreciseConstituent* Anchor = nullptr; // whose positions stand for it: the nearest in the text, from it up
	CPreciseNonTreeLink* SourceLink = nullptr;   // that attaches it, if one does
	bool IsRestored = false;                     // by a rule of required filling
};

// Proposes what the pronouns of one tree refer to, in the tree and in the two sentences before it.
//
// The rules of the dictionary say where a controller may stand and how it agrees. Each link is rated by its distance
// and by how the controller would fit the pronoun's place; then a trained model rates those of one pronoun against each
// other. Which of them hold is decided with all other links of the tree.
class CReferentialControlChecker : public CManaged {
public:
	CPreciseConstituent& Tree;
	// These two stay empty for a tree in which no rule serves any word.
	CNonTreeLinkTreeIndex Places;
	CArray<CReferentialControlItem> Items;

	CPreciseNonTreeLinks InternalResults;
	CPreciseExternalNonTreeLinks ExternalResults;

	// The left context may be missing.
	CReferentialControlChecker(const CLeftContext* leftContext, CPreciseConstituent& tree,
	                           const CRequiredFillingMap& restored, const CPreciseNonTreeLinks& givenLinks);

	// Makes the links of one item; when all have had their turn, these are rated against each other.
	void ProcessProform(const CReferentialControlItem& item);
	void RankCandidates();

	// Whether two constituents fill one slot of one parent, as fellow conjuncts or in place of each other.
	bool AreInSamePosition(const CPreciseConstituent& first, const CPreciseConstituent& second) const;

private:
	using CItem = CReferentialControlItem;
	using CVariant = CReferentialControlRuleVariant;
	using CRankingCandidates = CArray<CRankingCandidate>;

	// A proform under one variant of a rule.
	struct CSearch {
		const CItem& Item;
		const CPreciseConstituent& Proform;
		const CNonTreeLinkTreeIndex::CPlace Place;
		const CVariant& Variant;
		// Where its path may end, for each link condition and for each restriction.
		CArray<CMeetingCandidates> LinkNodes = {};
		CArray<CMeetingCandidates> RestrictionNodes = {};
	};
	// The best way from a proform to a controller; there is none while its quality is a failure.
	struct CWay {
		CQuality Quality = FailureQuality;
		CLinkPath LinkPath = {};
	};
	// What controllers in the sentence and before it are rated by alike.
	struct CControllerTraits {
		const CSemanticClass& Class;
		const CLexeme* Lexeme; // may be missing
		std::uint16_t Slot;    // may be undefined
		CQuality Attachment;
		int Words; // from the proform
		int SentencesBetween;
		int TreeDistance;
		bool IsSamePronoun;
		bool HasSameParent;
	};

	const CLeftContext* const leftContext;
	CQualityCalculator& qualityCalculator;
	COrderedMap<std::int32_t, const CVariant*> variantsByClass;
	std::optional<CNonTreeLinkDistanceCalculator> distanceCalculator;
	CMovementLinkMap movementLinks;
	CHashSet<const CLexeme*> sentenceLexemes;           // of the words that have dependents
	CHashSet<const CPreciseConstituent*> seriesMembers; // conjuncts that follow one of their kind
	TSemanteme animateSemanteme = UndefinedSemanteme;
	CPreciseConstituentMap<CQuality> attachmentQualityCache;
	CPreciseConstituentMap<CRankingCandidates> rankingCandidates; // by proform, one for each of the results

	// ---- Items and rules: ReferentialControlChecker.cpp

	void collectRuleVariants();
	CShortArray<const CVariant*, 4> findVariants(const CPreciseConstituent& proform) const;
	bool hasProforms(const CPreciseConstituent& subtree) const;
	void BuildRuleAndLinkMaps(const CRequiredFillingMap& restored, const CPreciseNonTreeLinks& givenLinks);
	void RegisterSubtree(const CPreciseConstituent& parent);
	void AddTreeItems(CPreciseConstituent& subtree);
	void addItem(CItem item);
	void ApplyRuleVariant(const CItem& item, const CVariant& variant);
	CNonTreeLinkTreeIndex::CPlace placeOf(const CPreciseConstituent& constituent) const;
	CReferentialPathSearch paths(CControlPath::TCondition mode) const { return {Places, movementLinks, mode}; }

	// ---- In the sentence: ReferentialControlCheckerInternal.cpp

	void FindInternalControllers(const CSearch& search);
	CWay findBestWay(const CSearch& search, const CPreciseConstituent& controller) const;
	bool isForbidden(const CSearch& search, const CPreciseConstituent& controller, const CWay& way) const;
	void CreateInternalLink(const CSearch& search, const CItem& item, const CWay& way, CRankingCandidates& created);
	void rateInternalLink(CRankingCandidate& candidate, const CSearch& search, const CItem& item,
	                      CQuality attachment) const;
	void dropNeedlessLinks(CRankingCandidates& created) const;
	CArray<const CPreciseConstituent*> CollectSeries(const CSearch& search) const;
	bool CouldHaveBeenCommonChildren(const CItem& proform, const CItem& controller) const;
	int GetTreeDistance(const CPreciseConstituent& first, const CPreciseConstituent& second) const;

	// ---- In earlier sentences: ReferentialControlCheckerExternal.cpp

	void FindExternalControllers(const CSearch& search);
	bool isForbidden(const CSearch& search, const CConstituent& controller) const;
	static CWay findBestWay(const CSearch& search, const CConstituent& controller);
	struct CEarlierWord;
	void CreateExternalLink(const CSearch& search, const CEarlierWord& word, const CWay& way,
	                        CRankingCandidates& created);
	void rateExternalLink(CRankingCandidate& candidate, const CSearch& search, const CEarlierWord& word,
	                      CQuality attachment) const;

	// ---- Qualities: ReferentialControlCheckerRating.cpp

	// Narrows the value of a controller. Answers what their agreement costs; nothing if they can't agree.
	std::optional<CQuality> agree(const CSearch& search, CGrammarValueSet& controller) const;
	// How much better than the proform itself these meanings fit its slot; or a failure.
	CQuality CalculateProformAttachmentQuality(const CSearch& search, const CVariantSet& meanings);
	CRankingCandidate startCandidate(CBaseNonTreeLink& link, const CSearch& search, const CWay& way) const;
	void rateCommonTraits(CRankingCandidate& candidate, const CSearch& search, const CControllerTraits& traits) const;
	static double compressDistance(int distance);
	static bool hasWordAsParent(const CSearch& search);
	int getDepth(const CPreciseConstituent& constituent) const;
	void keepBestLinks(const CSearch& search, CRankingCandidates& created);
};
