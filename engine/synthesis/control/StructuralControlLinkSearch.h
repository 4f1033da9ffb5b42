#pragma once

#include "syntax/links/NonTreeLinkTemplate.h"

class CControlSynthesizer;

// Finds the links of a hypothesis that the control rules of one surface slot could realise, each with the quality that
// the rule has for it.
//
// The path of a rule leads from the word that owns the slot down to the proform; a second one may lead to the
// controller. On its way to the proform a walk may jump: from the place of a word that has moved, or is shared, to
// where the word itself stands.
class CStructuralControlLinkSearch {
public:
	// The best first, equal ones in the order in which they were found.
	using CTemplates = CArray<CNonTreeLinkTemplate>;

	explicit CStructuralControlLinkSearch(const CControlSynthesizer& control);

	// The slot in which the hypothesis stands controls something inside it, from its owner or from there.
	CTemplates CollectParentSlotTemplates() const;
	// The slot of a child has its controller among the children.
	CTemplates CollectChildSlotTemplates(const CConstituentChild& child) const;
	// The child controls something inside the word for which its parent stands.
	CTemplates CollectEllipsisControlTemplates(const CSlotControlRule& rule, CConstituent& child,
	                                           CConstituent& repeated) const;

private:
	enum class TPosition { AtWalk, BelowWalk };
	using CNodes = CArray<CConstituent*>;

	const CControlSynthesizer& control;
	CConstituent& root; // of the hypothesis

	template <class TCollect>
	void forEachVariant(const CSlotControlRule* rule, const CConstituent& owner, const CSurfaceSlotInstance* slot,
	                    CTemplates& templates, TCollect collect) const;

	void CollectTemplatesFromFillerControllers(const CNonTreeLinkTemplate& walk, CTemplates& templates) const;
	void collectTemplatesFromSiblings(const CNonTreeLinkTemplate& walk, CTemplates& templates) const;
	void CollectTemplatesForController(const CNonTreeLinkTemplate& walk, CTemplates& templates) const;
	void CollectLinkTemplatesOnPath(const CNonTreeLinkTemplate& walk, const CNodes& controllers, TPosition position,
	                                CTemplates& templates) const;
	void addTemplate(const CNonTreeLinkTemplate& walk, const CSemanticStructureNonTreeLink& link,
	                 CTemplates& templates) const;
	bool FinishLinkTemplate(CNonTreeLinkTemplate& link) const;
};
