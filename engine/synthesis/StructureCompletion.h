#pragma once

#include "synthesis/hypotheses/ConstituentHypothesis.h"

class CGrammarValueConstraintChain;

// Makes a sentence's structure of what the search has chosen: coordination, order, control, words that the language
// wants besides, one form for each word, and what stays unsaid. It serves one structure once.
class CStructureCompletion {
public:
	explicit CStructureCompletion(CConstituentHypothesis& chosen);
	CStructureCompletion(const CStructureCompletion&) = delete;
	CStructureCompletion& operator=(const CStructureCompletion&) = delete;

	// Answers whether all went well; the structure can be used in any case.
	bool Complete();

	// Not always that of the chosen hypothesis: conjuncts are joined in a copy.
	CSemanticStructure& GetStructure() const { return *structure; }
	// Nodes that the target text doesn't spell out.
	const CConstituentSet& GetOmittedConstituents() const { return omittedConstituents; }

private:
	CSynthesizer& synthesizer;
	const CSemanticDictionary& dictionary;
	CXmlLog& log;
	CConstituentHypothesis* best;
	CSemanticStructure* structure; // that of the best hypothesis
	CConstituentSet omittedConstituents;
	bool isComplete = true; // so far nothing had to be forced

	struct CStep;
	void takeSteps(std::u16string_view group, std::initializer_list<CStep> steps);

	// ---- Coordination

	void refitClassReplicatingProforms();
	bool RefitClassReplicatingProform(CConstituent& proform, std::span<const std::uint16_t> usedSlots);
	void descendConjunctions();
	void removeLooseConjunctionLinks();
	void MoveCommonChildLinksToNonTreeLinks();

	// ---- Slots and order

	bool FixSlotKindGrammemes(CConstituent& node);
	enum class TPositionGrammemes : bool { Without, With };
	bool SynthesizeOrderRecursively(CConstituent& node, TPositionGrammemes positions);
	void arrangeSharedDependents();

	// ---- Links

	bool synthesizeControl();
	bool CheckLinks();
	bool isStableUnderRules(CConstituent& proform);

	// ---- One form for each word

	bool filterGrammarValues();
	void ApplyModelGrammarValues(CConstituent& node);
	bool InsertRequiredChildren(CConstituent& node, const CGrammarValueConstraintChain& parent, int depth);
	CConstituent* createRequiredChild(const CSurfaceSlotInstance& slot, CSynthesisModel& parentModel,
	                                  const CGrammarValueConstraintChain& parent, int depth);

	// ---- What stays unsaid

	void omitRepeatedDependents();
	void synthesizeEllipsis();
	void omitSubtree(const CConstituent& node) { node.AddSubtreeToSet(omittedConstituents); }
	void omitWord(const CConstituent& node, TSurfaceSlotType slotsThatGoWithIt);
	void CollectEllipsisTemplateConstituents(const CConstituent& node);
	void CollectRequiredFillingConstituents(const CConstituent& node);
	void SelectEdgeGrammemes(CConstituent& node);
	bool ResolvePresenceGrammeme(CConstituent& node);
	bool canBeOmitted(const CConstituent& node) const;
};
