#pragma once

#include "semantics/structure/SemanticStructureTransformer.h"
#include "syntax/coordination/ConjunctionLinksGenerator.h"
#include "syntax/links/NonTreeLinkTemplate.h"

class CConjunctionCommonSlotRule;
class CConstituentHypothesis;

// Dependents that conjuncts share: where the one that is spelt out stands, which rule lets them be shared, and which
// repetitions go.
//
// The links of a shared dependent lead from the one that is spelt out, their controller, to its copies.
class CCommonChildHandler final : public IConjunctSynthesis {
public:
	explicit CCommonChildHandler(CConstituentHypothesis& hypothesis);

	// Those that the meaning knows are put where all their heads reach them: "she buys and reads the book".
	void ArrangeSourceCommonChildren();

	// For the choice of conjunctions. Templates live as long as this object, their models as long as the sentence.
	bool RestrictByModel(const CConstituent& conjunct, CGrammarValueSet& value) const override;
	bool GetConjunctPairTemplates(CConstituent& left, CConstituent& right, const CConjunctionLinkModel& model,
	                              CConjunctionTemplates& templates) override;

	// Words that only the target language wants, and that would stand twice at the inner edges of two conjuncts, are
	// shared too. Answers the copies of all shared dependents that are not to be spelt out.
	void ReduceSharedDependents(CArray<CConstituent*>& unrealized);

private:
	using CLink = CSemanticStructureNonTreeLink;
	using CNodes = CSemanticStructureTransformer::CNodes;
	using CGroups = CArray<CCommonChildLinkGroup>;
	using CChildIndexes = CHashMap<const CConstituent*, int>;

	CConstituentHypothesis& hypothesis;
	CSemanticStructure& structure;
	CConstituentSet ends; // of all common-child links

	// ---- Places: CommonChildHandler.cpp

	void collectGroups(CGroups& groups);
	void arrangeGroup(const CCommonChildLinkGroup& group, CNodes& touched, CChildIndexes& formerIndexes) const;
	// With indexes these decide the order, as long as all of the children have one.
	void moveSharedRightChildrenLast(CConstituent& parent, const CChildIndexes* indexes) const;

	// ---- The rules that let dependents be shared: CommonChildTemplates.cpp

	CArray<std::unique_ptr<CNonTreeLinkTemplate>> ownTemplates;

	struct CSharedPair;
	void addRuleTemplates(const CConstituent& conjunct, const CConstituent& controllerParent,
	                      CConstituent& proformParent, const CConjunctionCommonSlotRule& rule,
	                      CConjunctionTemplates& templates);
	CSharedPair findSharedPair(CConstituent& child) const;
	bool canExchange(const CConstituent& proform, const CConstituent& controller) const;
	bool agreesInLinksOf(const CConstituent& substitute, const CConstituent& node) const;

	// ---- Repetitions: RepeatedDependents.cpp

	bool isProformOfOtherLink(const CConstituent& node) const;
	void findDuplicateChildren(const CSemanticStructureConjunctionLink& link);
	bool mayBeSkipped(const CConstituent& child) const;
	bool linkDuplicateChild(const CSemanticStructureConjunctionLink& link, CConstituent& child,
	                        const CConstituent& otherConjunct);
	bool isDuplicate(const CConstituentChild& candidate, const CConstituentChild& entry) const;

	void acceptGroup(const CCommonChildLinkGroup& group, CNodes& unrealized, CConstituentSet& accepted) const;
	bool mayStayUnrealized(const CLink& link, bool hasWordsBelow) const;
	bool isAtOuterEdge(const CConstituent& proform) const;
	bool hasSharedSibling(const CConstituent& controller) const;
};
