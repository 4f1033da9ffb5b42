#pragma once

#include "syntax/links/NonTreeLinkSet.h"

enum class TStructureComponent {
	ConstituentTreeQuality,
	NonTreeLinksQuality,
	AdditionalConstraintsQuality,
	EllipsisQuality,
	Collocations,
	LeftBracketOrder,
	StatisticalDiathesis,
	ControllerMarkupPenalty,
	Count
};
using CStructureQuality = CCompositeQuality<TStructureComponent>;

// One syntactic reading of a sentence: a tree in which every proform has its place, and the links outside it. The links
// are copies made for this structure; they and the tree belong to the heap of the sentence.
class CSyntacticStructure : public CManaged {
public:
	CPreciseConstituent* Root;
	CPreciseNonTreeLinks NonTreeLinks; // with those of common children
	CPreciseExternalNonTreeLinks ExternalNonTreeLinks;

	// What it was built from; either may be missing.
	CPreciseConstituent* OriginalTree = nullptr;
	const CLinkSetVariantNode* OriginalNonTreeLinkSet = nullptr;
	bool IsEmergencySentence = false;
	bool IsEmergencyLinkSet = false;

	CStructureQuality Quality;
	// The share of it that says nothing about the reading: a common child counts once, however many conjuncts have it.
	CStructureQuality DependentQuality;
	CQuality LinksFinalQuality; // of the links that syntax calls for: not those to antecedents
	CQuality LexicalSlotBonus;
	CQuality StatisticalQuality; // that bonus, and how well the links agree with an aligned text

	explicit CSyntacticStructure(CPreciseConstituent& root) : Root(&root) {}
	// Over a tree that was made from the source's. It gets the links, and the qualities that no tree tells.
	CSyntacticStructure(CPreciseConstituent& root, const CSyntacticStructure& source);
	CSyntacticStructure& operator=(const CSyntacticStructure&) = delete;
	// With a tree and links of its own.
	CSyntacticStructure* Clone() const;

	// ---- Links

	// Takes copies that depend on no other link. Their ends stay where they are until RebindLinks moves them to the
	// constituents of this tree that have the same identities.
	void SetLinks(const CNonTreeLinkSetResult& linkSet);
	void RebindLinks();
	// Whether all are plain links of this tree, and every proform with an improper link has a proper one too.
	bool CheckLinks() const;

	// These replace the list.
	void GetNonTreeLinksExceptCommonChild(CPreciseNonTreeLinks& links) const;
	void GetCommonChildLinks(CPreciseNonTreeLinks& links) const;
	void GetExternalNonTreeLinks(CPreciseExternalNonTreeLinks& links) const { links = ExternalNonTreeLinks; }

	// ---- Qualities

	// Works out all that follows from the tree and the links.
	void CalculateQuality();
	// What readings are compared by.
	CQuality GetFinalQuality() const { return Quality.Total() - DependentQuality.Total(); }
	// The share of it that no estimate foresees.
	CQuality GetBonuses() const
	{
		return std::max(Quality[TStructureComponent::Collocations], CQuality()) + StatisticalQuality;
	}

private:
	CSyntacticStructure(const CSyntacticStructure&) = default;

	void copyLinks(std::span<CPreciseNonTreeLink* const> links,
	               std::span<CPreciseExternalNonTreeLink* const> externalLinks);
	CQuality CalculateExternalControllersPenalty() const;
	void CalculateDependentQuality();
};

// The links below a constituent that join words of the text by their meanings.
int CountLexicalSlotLinks(const CPreciseConstituent& constituent);
