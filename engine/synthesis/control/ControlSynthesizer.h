#pragma once

#include "syntax/links/NonTreeLinkTemplate.h"
#include "syntax/links/StructureLinksEraser.h"
#include "synthesis/control/ControlPathEnds.h"
#include "synthesis/coordination/ConjunctionChains.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"

// Links that are realised together: their rules are alike, and they lead to one place.
class CNonTreeLinkTemplateGroup : public CArray<CNonTreeLinkTemplate> {
public:
	bool CanJoin(const CNonTreeLinkTemplate& link, const CSemanticStructure& structure) const;
};

// Whether the proform can have a word, or none, as the link's rule wants it, and agrees with the controller.
bool CheckLinkGrammarValuePair(const CNonTreeLinkModel& model, const CConstituent& controller,
                               const CSynthesisModel& proformModel, CGrammarValueSet proformValue);

// Realises the links of one hypothesis by which a word stands for another one: which form and place each proform gets,
// and what agrees with its controller. It serves one operation on the hypothesis; links that it has marked are removed
// when it ends.
//
// A link is tried as an item (ControlSynthesisItem.h). An item that fits is applied to the tree or, where its proform
// belongs to something above the hypothesis, waits there. A trial that fails leaves the tree as it was.
class CControlSynthesizer {
public:
	using CItemHolder = std::unique_ptr<CControlSynthesisItem>;

	explicit CControlSynthesizer(CConstituentHypothesis& hypothesis);
	CControlSynthesizer(const CControlSynthesizer&) = delete;
	CControlSynthesizer& operator=(const CControlSynthesizer&) = delete;

	// ==== For the whole sentence, in this order

	// ReferentialControlSynthesizer.cpp
	void SynthesizeReferentialControl();
	// Proforms that stand for their controller by no rule. Goes on after one that fails.
	bool SynthesizeModelLessLinks();

	// ==== For a hypothesis of the search

	// What the slots of the node and of its children say about links: StructuralControlSynthesizer.cpp.
	bool SynthesizeStructuralControl();
	// New hypotheses in which something has moved; the hypothesis itself stays as it is. Either a node below comes up
	// into a free slot, or one inside a child moves away, which may be optional. MovementSynthesizer.cpp
	void SynthesizeMovementIntoSlot(const CSurfaceSlotInstance& slot, CConstituentHypotheses& hypotheses);
	void SynthesizeMovementOfChild(int child, CConstituentHypotheses& hypotheses, bool& isOptional);

	// ==== What these share

	CConstituentHypothesis& Hypothesis;
	CSemanticStructure& Structure;
	CStructureLinksEraser Eraser; // what it has marked counts as gone
	const CConjunctionChains ConjunctionChains;
	CCommonChildChains CommonChildChains; // as the links were when it was made

	// Whether a node is there already, and not only above the hypothesis.
	bool IsInTree(const CConstituent& node) const { return Structure.Root->IsAncestorOrSelfOf(node); }
	// Calls visit(link) for the links that are not marked, in their order. Once it appends a link, its own is no longer
	// valid.
	using TLinkArray = CSemanticStructureTransformer::TLinkArray;
	template <class TVisit>
	void ForEachLink(TLinkArray array, TVisit visit) const
	{
		const bool areCommonChildren = array == TLinkArray::CommonChild;
		CSemanticStructure::CNonTreeLinks& links =
			areCommonChildren ? Structure.CommonChildLinks : Structure.NonTreeLinks;
		const CDynamicBitSet& marks = areCommonChildren ? Eraser.CommonChildLinks : Eraser.NonTreeLinks;
		for (int i = 0; i < std::ssize(links); ++i) {
			if (!marks.Contains(i))
				visit(links[i]);
		}
	}

	// ---- The model of a proform: ControlSynthesizerModels.cpp

	// The first one among those that the rule offers which agrees with all around the proform. The item keeps it, and
	// what it leaves of the values of its parent and controller.
	bool ChooseProformModel(CControlSynthesisItem& item);

	// ---- Its place: ControlSynthesizerPlaces.cpp

	// The best place for the proform of a link with a model, under a model of the parent that has it, and the items of
	// the links that the proform controls in turn. A wanted slot is used where there is one. May be missing.
	CItemHolder CreateItem(const CNonTreeLinkTemplate& link, const CControlSynthesisItem* parent = nullptr,
	                       std::uint16_t wantedSlot = UndefinedSurfaceSlot);

	// ---- The way to the controller: ControlSynthesizerPaths.cpp

	// Whether the rule finds it from where the item puts the proform.
	bool CheckControlPath(const CControlSynthesisItem& item, const CConstituent& controller) const;
	// Where a path that leads up from a node may end. A missing path ends where it begins. A proform has no settled
	// place yet: any slot will do that could express its role.
	enum class TPathStart { Settled, AnyPlace };
	CControlPathEnds WalkFromConstituent(const CConstituent& node, const CControlPath* path, TPathStart start) const;

	// ---- Changes of the tree: ControlSynthesizerTree.cpp

	// Gives a proform in the tree its model and its place.
	void ApplyItem(CControlSynthesisItem& item);
	void ApplyOrPostponeItem(CItemHolder item);
	// For a node that stands, or is to stand, in a slot of the parent. Where it answers false, part of the subtree may
	// have new models.
	bool RefitSubtreeModels(CConstituent& node, const CSurfaceSlotInstance* slot, const CConstituent* parent);
	// The two change their places, and their other links with them. Neither may lie inside the other.
	void ExchangeProformAndController(const CSemanticStructureNonTreeLink& link);

	// ---- Links: ControlSynthesizerLinks.cpp

	// Finds places and models for all proforms of a group, which then have them in the tree; or nothing changes.
	bool SynthesizeLinkGroup(const CNonTreeLinkTemplateGroup& group);
	// Whether a link may join the two as they are, or as a waiting item makes the proform.
	bool CheckLink(const CNonTreeLinkModel& model, const CConstituent& controller, const CConstituent& proform) const;
	// Writes a template that has been realised into the structure.
	void StoreLinkTemplate(const CNonTreeLinkTemplate& link);
	// Links from one controller now lead from another. With a position, the node that has moved there, only those that
	// go with a moved word. Where it answers false, some may have been changed.
	bool MoveController(CConstituent& from, const CConstituent* position, CConstituent& to);
	// The node, and those that share its place or have moved from or to it. The list is emptied first.
	void CollectLinkedGroup(CConstituent& node, CArray<CConstituent*>& group) const;

private:
	CSynthesizer& synthesizer() const { return Hypothesis.Synthesizer; }

	// ---- ControlSynthesizer.cpp

	bool SynthesizeModelLessLink(const CNonTreeLinkTemplate& link);
	std::unique_ptr<CSynthesisModel> TryCurrentProformModel(const CNonTreeLinkTemplate& link);
	bool tryProformParadigm(const CNonTreeLinkTemplate& link, const CSyntParadigm& paradigm);

	// ---- ControlSynthesizerModels.cpp

	bool PropagateToFixedPoint(CControlSynthesisItem& item);
	bool PropagateOnce(CControlSynthesisItem& item);
	bool agreeWithPlace(CControlSynthesisItem& item) const;
	bool agreeWithChildren(CControlSynthesisItem& item) const;
	bool agreeWithOtherLinks(CControlSynthesisItem& item) const;
	bool agreeWithChildItems(CControlSynthesisItem& item);
	enum class TControlled : bool { Unknown, Yes };
	bool AgreeWithNodeLinks(CSynthesisModel& model, const CConstituent& node,
	                        std::span<const std::int32_t> excludedLinks, TControlled controlled) const;
	bool CheckConjunctionAgreement(CGrammarValueSet& value, const CConstituent& node) const;
	bool RestrictBySlotKinds(const CControlSynthesisItem& item, const CConstituent* controller) const;

	// A proform that gets no word of its own, or a pronoun, loses the words that were made for the idiom which
	// translated it.
	bool isPartOfTranslation(const CConstituent& child, const CConstituent& parent, const CSynthesisModel& model) const;

	// ---- ControlSynthesizerPlaces.cpp

	CArray<std::unique_ptr<CSynthesisModel>> createParentModels(const CConstituent& parent) const;
	bool CheckParentModel(CSynthesisModel& model, const CConstituent& parent) const;
	std::uint16_t findSharedSlot(const CConstituent& proform) const;
	void CollectProformSlotCandidates(const CSynthesisModel& parentModel, const CConstituentChild& place,
	                                  const CNonTreeLinkModel& linkModel, std::uint16_t wantedSlot,
	                                  CArray<const CSurfaceSlotInstance*>& slots) const;
	bool canStandBesideSiblings(const CSurfaceSlotInstance* slot, const CConstituent& parent, int child) const;
	bool AreChildrenConjoined(const CConstituent& parent, int first, int second) const;
	bool CheckItem(CControlSynthesisItem& item, const CConstituent& controller);
	bool CollectChildItems(CControlSynthesisItem& item);

	// ---- ControlSynthesizerPaths.cpp

	CControlPathEnds WalkFromProform(const CControlSynthesisItem& item, const CControlPath* path) const;
	void WalkUpward(CControlPathNodes& nodes, const CControlPath& path, const CStateSet& states, TPathStart start,
	                CControlPathEnds& ends) const;
	CStateSet passPlace(const CConstituent& node, const CControlPath& path, const CStateSet& states,
	                    TPathStart start) const;
	void CollectLinkedConstituents(const CConstituent& node, CControlPathNodes& nodes) const;

	// ---- ControlSynthesizerTree.cpp

	void applyChildItems(CControlSynthesisItem& item);
	void refitToPlace(CConstituent& node) const;

	// ---- ControlSynthesizerLinks.cpp

	bool createItems(const CNonTreeLinkTemplateGroup& group, CArray<CItemHolder>& items);
	bool checkImproperLink(const CNonTreeLinkTemplate& link, const CNonTreeLinkTemplateGroup& group,
	                       std::span<const CItemHolder> items) const;
	void narrowEnds(const CNonTreeLinkTemplate& link);
	CSemanticStructureExternalNonTreeLink& findExternalLink(const CNonTreeLinkTemplate& link);
	CSemanticStructureNonTreeLink& findLinkToStore(const CNonTreeLinkTemplate& link);
};
