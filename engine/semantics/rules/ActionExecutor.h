#pragma once

#include "semantics/rules/RuleInterpreterState.h"

// Carries out the actions of the current production of a state, and notes there what the finishing steps must know.
//
// A function that is called like a kind of action reads the operands of the open item. What it copies from a variable
// is what the node had before the first action. No node is freed: what leaves the tree is parked.
class CActionExecutor {
public:
	explicit CActionExecutor(CRuleInterpreterState& state);

	// The item at the cursor, which is left behind it.
	void Execute(CConstituent& node);

private:
	using CNodes = CRuleInterpreterState::CNodes;
	using CNodeSpan = std::span<CConstituent* const>;
	using CLink = CSemanticStructureNonTreeLink;
	using TRequirement = CDeferredRequirement::TKind;

	// What the nodes of a variable become for the node of an action.
	enum class TLinkEnd { Controller, Proform };
	enum class TChainEnd { Head, Conjunct };
	enum class TLinkClasses { Same, Different };

	CRuleInterpreterState& state;
	CRuleStream& stream;
	CSemanticStructure& structure;
	CRuleInterpreter::CProduction& production;

	// ==== What all actions share, and the smallest ones: ActionExecutor.cpp

	void dispatch(TRuleItemKind kind, CConstituent& node);
	void updateFunction(CConstituent& node);

	CVariableValues resolve(int variable) const { return production.GetResolvedVariableValues(variable); }
	CVariableValues readNodes() { return resolve(stream.ReadVariable()); }
	CConstituent& readFirstNode();
	const CNodeSnapshot& snapshotOf(const CConstituent& node) const;
	// Calls visit(node) with the variable bound to each in turn, and the cursor at the nested item.
	template <class TVisit>
	void forEachBound(int variable, CNodeSpan nodes, TVisit visit)
	{
		const CRuleStream::TPosition nested = stream.Cursor();
		for (CConstituent* const node : nodes) {
			production.BindVariable(variable, *node);
			stream.Seek(nested);
			visit(*node);
		}
	}
	void executeOnEach(int variable, CNodeSpan nodes);
	void defer(TRequirement requirement, CConstituent& node, CConstituent* secondNode = nullptr);

	void processSequence(CConstituent& node);
	void modifyVariable();
	void addProperty(CConstituent& node, const char16_t* text);
	void assignInDstLang(TRuleItemKind kind, CConstituent& node);

	// ==== Classes, grammemes and semantemes: ActionValues.cpp

	void setClass(CConstituent& node, const CSemanticClass* semanticClass);
	void copySemanticClass(CConstituent& node);

	void requireCategory(const CConstituent& node, const CGrammarValueSet& value, TGrammarCategory category) const;
	[[noreturn]] void failAsNothingIsLeft(const CConstituent& node, TGrammarCategory category) const;
	void setGrammeme(CConstituent& node);
	void setGrammarCategory(CConstituent& node);
	void copyGrammarCategory(CConstituent& node);

	void setSemanteme(CConstituent& node, TSemanteme semanteme);
	void copySemanticCategory(CConstituent& node);
	void resetSemanticCategories(CConstituent& node);

	// ==== Slots: ActionSlots.cpp

	CConstituent& parentForSlot(const CConstituent& node) const;
	void changeSlots(CConstituent& node, std::uint16_t semanticSlot, std::uint16_t surfaceSlot);
	void setChildSemanticSlot(CConstituent& node, std::uint16_t slot);
	void setSlotFromSlotClass(CConstituent& node, const CSemanticSlotClassInfo* slotClass);
	void setSlotFromSlotClassOfVariable(CConstituent& node);
	void setSurfaceSlotInvariant(CConstituent& node);

	// ==== The shape of the tree: ActionTree.cpp

	// Of a node without a parent: no slots.
	static CConstituentChild entryOf(const CConstituent& node);
	// With the slots of an entry, but neither its side nor the instance of its surface slot.
	static void appendChild(CConstituent& parent, CConstituent& child, const CConstituentChild& slots);
	void rememberWithParent(CConstituent& node);
	CConstituent& requireParent(const CConstituent& node) const;
	void requireNotAbove(const CConstituent& moved, const CConstituent& place) const;

	CConstituent& masterOf(CConstituent& node) const;
	CConstituent& makeRecordedCopy(CConstituent& node);
	// The node itself, taken from its parent; or a childless copy, if it has moved before.
	CConstituent& takeForMove(CConstituent& node);
	// For a node that has been parked: it may move anew, and stands for no other one.
	void releaseMovedNode(CConstituent& node);
	void addPendingAttachment(CConstituent& node, CNodeSpan replacements);
	void replaceAndPark(CConstituent& node, CConstituent& replacement);

	void attachChild(CConstituent& node);
	CConstituent& moveUnder(CConstituent& parent, CConstituent& child);
	CConstituent& makeNode();
	void describeNewNode(CConstituent& node);
	void newChild(CConstituent& node);
	void replaceCurrentConstituentWithNew(CConstituent& node);
	void replaceCurrentConstituent(CConstituent& node);
	void raiseAbove(CConstituent& node, CConstituent& raised);
	void raiseChainAbove(CConstituent& node, CNodeSpan chain);
	void deleteVariable();

	// ==== Links: ActionLinks.cpp

	// They may be some of a chain's members only.
	void orderAlongConjunctionChain(CVariableValues& nodes) const;
	void appendNonTreeLink(const CLink& link);
	void addNonTreeLinks(CConstituent& node, TLinkEnd end, TLinkClasses classes);
	void addCommonChildControllers(CConstituent& node);
	void addCommonChildProforms(CConstituent& node);
	void addConjunctionLinks(CConstituent& node, TChainEnd end);
	void conjoin(CConstituent& head, CConstituent& conjunct, std::int32_t type);
	void makeProform(CConstituent& node);
	void leaveLinks(CNodes& leftAlone);

	void deleteLinksOfVariables(TRuleItemKind kind);
	// A missing end is any. These answer whether there was such a link.
	bool deleteLinks(TRuleItemKind kind, const CConstituent* first, const CConstituent* second);
	bool deleteNonTreeLinks(TLinkClasses classes, const CConstituent* controller, const CConstituent* proform);
	void deleteNonTreeLinkWithGroup(int index);

	// ==== One parent for each conjunct: ActionSplit.cpp

	void splitConjunctionParents();
	void splitConjunctionParent(CConstituent& conjunct);
	CConstituent& copyParentFor(CConstituent& conjunct, CNodeSpan sharedChildren);
};
