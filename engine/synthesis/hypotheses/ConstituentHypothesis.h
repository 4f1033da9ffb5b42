#pragma once

#include "foundation/FixedPoint.h"
#include "semantics/structure/SemanticStructure.h"
#include "synthesis/control/ControlSynthesisItem.h"

class CQualityCalculator;
class CSlotControlRule;
class CSynthesisRulesApplier;
class CSynthesizer;
class CTranslation;
struct CChildDiathesisVariant;
struct CSlotVariant;

// What speaks for a hypothesis and against it.
struct CHypothesisQuality {
	// These make up the quality of the hypothesis itself.
	CQuality ClassVariant;
	CQuality LexicalClass; // of its class, and of the classes of its children in their slots
	CQuality Translation;
	CQuality TranslationHypothesis;
	CQuality Forms;
	CQuality Paradigm;
	CQuality Rule;
	CQuality Emergency;
	CQuality Order;
	CQuality DiathesisChoice;
	CQuality AlternativeRepresentation;
	CQuality Link;
	CQuality Conjunction;
	CQuality RareForm;
	CQuality Slot;
	CQuality Agreement;
};

class CConstituentHypothesis;
// Each producer leaves its list sorted: the best total first, equal ones in the order in which they were made.
using CConstituentHypotheses = CArray<CConstituentHypothesis*>;
void SortHypotheses(CConstituentHypotheses& hypotheses);

// A clone that may still be dropped: it takes its structure along.
struct CHypothesisTrialDeleter {
	void operator()(CConstituentHypothesis* hypothesis) const;
};
using CHypothesisTrial = std::unique_ptr<CConstituentHypothesis, CHypothesisTrialDeleter>;

struct CStructuralControlRequirement {
	const CSlotControlRule* Rule;
	std::int32_t ControlledID;
	std::int32_t ControllerID;

	bool operator==(const CStructuralControlRequirement&) const = default;
};
struct CNodeInSlot {
	std::int32_t NodeID;
	const CSurfaceSlotInstance* Slot;

	bool operator==(const CNodeInSlot&) const = default;
};

// What a copy of a hypothesis begins with.
struct CHypothesisState {
	static constexpr std::int32_t NoNode = -1;

	CConstituent* Constituent;
	CSemanticStructure* Structure;

	// What only an ancestor can decide; it travels up with the hypothesis.
	CArray<CStructuralControlRequirement> StructuralControlRequirements = {};
	CArray<CNodeInSlot> PendingDescendantSlots = {};

	// ---- Quality. Whoever changes a part uses AddQuality, so that the sum stays right.

	CQuality Quality = {}; // the sum of the parts
	CHypothesisQuality Parts = {};
	CQuality ChildrenQuality = {};    // of the attached hypotheses, with their children
	CQuality ChildrenOwnQuality = {}; // the same, but for what the choice of their slots cost

	CQuality GetTotalQuality() const { return Quality + ChildrenQuality; }
	void AddQuality(CQuality CHypothesisQuality::*part, CQuality quality)
	{
		Parts.*part += quality;
		Quality += quality;
	}
	void SetQuality(CQuality CHypothesisQuality::*part, CQuality quality) { AddQuality(part, quality - Parts.*part); }

	// ---- What was chosen

	const CSemanticClass* Class = nullptr;
	CGrammarValueSet GrammarValue = {};
	CGrammarValueSet RequiredGrammarValue = {}; // what rules of the source language want; may be null
	const CSyntParadigm* SyntParadigm = nullptr;
	CArray<CTranslation*> Translations = {};
	bool IsClassFromTranslation = false;
	bool IsEmergency = false;
	bool HasStructuralControl = false;

	// ---- Its place

	const CSemanticSlot* SemanticSlot = nullptr;
	const CSurfaceSlotInstance* SurfaceSlotRef = nullptr;
	std::uint16_t SurfaceSlot = UndefinedSurfaceSlot;
	std::int32_t SurfaceSlotInvariant = CConstituentChild::NoInvariant;
	const CSurfaceSlotInstance* SourceSurfaceSlot = nullptr;
	CConstituent* Parent = nullptr;
	const CConstituentHypothesis* ParentHypothesis;

	// ---- Where it came from

	CSynthesizer& Synthesizer;
	CQualityCalculator& QualityCalculator;
	std::int32_t AlternativeRepresentationNodeID = NoNode;
	int TransformationCount = 0; // rules that reshaped the tree, from the root down to here
	int SubstitutionCount = 0;   // nodes that rules or collocations have put there
	// Sets of translations that were applied in the subtree, and the node for which they were made.
	CArray<CTranslation*> TranslationHypotheses = {};
	std::int32_t TranslationHypothesesNodeID = NoNode;

	// For the debug log, the attached children: the last one first. None while it is off.
	struct CLoggedChild : CManaged {
		const CConstituentHypothesis& Hypothesis;
		const CLoggedChild* Previous;

		CLoggedChild(const CConstituentHypothesis& hypothesis, const CLoggedChild* previous)
			: Hypothesis(hypothesis), Previous(previous)
		{
		}
	};
	const CLoggedChild* LoggedChildren = nullptr;
};

// One way to realise a node of the translated meaning in the target language: its class, its paradigm and model, the
// slot through which it hangs on its parent, and what became of its subtree.
//
// The search grows hypotheses from the root down. Alternatives are copies, which share tree and links until one of them
// is about to change these: then it is cloned into a structure of its own, whose root is a private copy of the parent
// with this node as its only child. Hypotheses, their nodes and models live on the heap of their sentence. One that is
// dropped is forgotten; what nobody else knows yet is freed at once.
class CConstituentHypothesis : public CManaged, public CHypothesisState {
public:
	static constexpr int MaxTransformationCount = 4; // with so many, nothing more is made of a hypothesis
	static constexpr int MaxSubstitutionCount = 6;

	bool OwnsStructure = false; // it was cloned for this hypothesis
	// Models that control gives to nodes outside of this hypothesis's tree: at most one for a node.
	CArray<std::unique_ptr<CControlSynthesisItem>> PendingControlItems;
	// Children whose slot has a structural controller.
	CArray<CNodeInSlot> StructurallyControlledChildren;

	// ==== Making and copying: ConstituentHypothesis.cpp

	CConstituentHypothesis(CConstituent& constituent, CSemanticStructure& structure,
	                       const CConstituentHypothesis* parentHypothesis, CSynthesizer& synthesizer);
	// It owns no structure, and has no controlled children yet.
	CConstituentHypothesis(const CConstituentHypothesis& other);
	CConstituentHypothesis& operator=(const CConstituentHypothesis&) = delete;

	void SetClass(const CSemanticClass& semanticClass);

	// With a copy of the subtree, under a copy of the parent if there is one. It keeps the controlled children.
	CConstituentHypothesis* CloneIntoNewStructure(const CConstituent* parent) const;
	// With the node alone.
	CConstituentHypothesis* CloneIntoOwnStructure() const;

	// Whether more may be made of it.
	bool CanBeExpanded() const;
	std::uint16_t GetSemanticSlotNumber() const;
	std::uint16_t GetSurfaceSlotNumber() const;
	void RecalculateFormsQuality(); // after a change of the node's model

	// ==== Children

	// The hypothesis of a child in the slot that a diathesis gives it. Its links are the parent's, with what the child
	// changed in those from which both began. Its structure has the child itself as its root.
	CConstituentHypothesis* CreateChildHypothesisForItem(const CChildDiathesisVariant& item,
	                                                     const CSemanticStructure& base) const;
	void AttachChild(CConstituentHypothesis& child);

	void AddPendingControlItem(std::unique_ptr<CControlSynthesisItem> item);
	// With what a pending item gives to the node.
	const CGrammarValueSet& GetPendingGrammarValue(const CConstituent& node) const;
	const CControlSynthesisItem* FindPendingControlItem(const CConstituent& node) const; // may be missing
	void AddTranslationHypothesis(CTranslation& translation, CQuality quality);

	// ==== After a rule has changed the tree: HypothesisReshaping.cpp, and HypothesisLinks.cpp for what concerns links

	bool RefreshAttachment();
	bool IsAttachmentUnchanged(const CConstituent* previousParent) const;
	// A chain of links leads from the node to one whose form another link decides.
	bool ChainReachesLinkedNode(const CConstituent& node) const;
	void RemoveLinksOfDroppedNodes(const CConstituent& oldNode);
	bool HasInsertedParent() const;
	void AdoptInsertedParent();
	void AdoptChangedClass();

	// ==== Alternatives: HypothesisGeneration.cpp. None of them changes the hypothesis itself.

	// For the classes that the node can have, its translations, and the rules that reshape it. In the first pass a node
	// takes over the class of its controller.
	enum class TPass { First, Later };
	void GenerateHypotheses(TPass pass, CConstituentHypotheses& hypotheses) const;
	// One for each paradigm: HypothesisParadigms.cpp.
	void GenerateParadigmHypotheses(CConstituentHypotheses& hypotheses) const;
	void CollectParadigms(const CSurfaceSlotInstance* slot, CArray<const CSyntParadigm*>& paradigms) const;
	// For an idiom that its class is used in; may be missing.
	CConstituentHypothesis* CreateLexemeObjectHypothesis(const CCollocationItem& lexemeObject) const;
	void GenerateAlternativeRepresentations(CConstituentHypotheses& hypotheses) const;

	// ==== The model: HypothesisModels.cpp, and HypothesisSlots.cpp for what the filled slots ask of it

	// Gives the node its model and applies the rules of the language. The result may be a reshaped hypothesis, for
	// which all alternatives must be tried anew, or missing.
	CConstituentHypothesis* ApplyModelAndRules(bool& isReshaped) const;
	void CalculateSlotQuality(const CSemanticClass* parentClass);
	bool RefitModelForFilledSlots();
	bool FilterGrammarValues();
	CSynthesisModel* FitModelToChildren(std::span<const CChildDiathesisVariant* const> items) const;
	// For a node that stands in a slot of its parent; may be missing. At first slots may still be filled by movement;
	// when a finished node is fitted again, that has been done.
	enum class TFit { First, Again };
	CSynthesisModel* CreateModelForSlot(const CConstituent& node, TFit fit) const;
	// The same for a node that is to stand there.
	CSynthesisModel* CreateModelForSlot(const CConstituent& node, const CSurfaceSlotInstance* slot,
	                                    const CConstituent* parent, TFit fit) const;
	// Narrows a model for a node to a value that suits its children, with the slots in which they stand, or may stand,
	// and its own slot. Where it answers false the model may be narrowed in part.
	using CSlotVariants = std::span<const CSlotVariant* const>;
	bool FitModel(CSynthesisModel& model, CGrammarValueSet value, CSlotVariants children, const CConstituent& node,
	              const CSurfaceSlotInstance* slot, const CConstituent* parent, TFit fit) const;
	// Whether movement can fill a slot that no child fills.
	bool IsSlotRealisable(std::uint16_t slot, const CGrammarValueSet& value) const;
	void ApplyChildGrammemePenalty();

	// ==== The children's places: HypothesisEvaluation.cpp

	// The best finished hypothesis; may be missing.
	CConstituentHypothesis* SearchDiatheses() const;

private:
	// A class that the node may take, with the share that its children have in the quality.
	struct CClassVariant {
		const CSemanticClass* Class;
		CQuality Quality;
		CQuality ChildrenQuality = {};
	};

	void takePlaceInParent();
	CConstituentHypothesis* cloneWith(CConstituent& node, const CConstituent* parent) const;
	void applyClassTo(CConstituent& node) const;
	void hangUnder(CConstituent& parent, CConstituent& node) const;
	void takePendingControlItems(CConstituentHypothesis& child);

	const CSemanticClass* findReplicatedClass() const;
	const CSyntParadigm* findCommonChildParadigm() const;

	void beginAnew();
	// By a rule that was found to move or reclass the node; null if it doesn't fit the place.
	CConstituentHypothesis* reshape(CHypothesisTrial clone, const CSynthesisRulesApplier& found) const;

	void collectClassVariants(TPass pass, CArray<CClassVariant>& variants) const;
	CConstituentHypothesis* applyClassRules(const CClassVariant& variant, bool& isReshaped) const;
	void generateAlternatives(CConstituentHypotheses& hypotheses) const;
	void generateForTerms(const CSemanticClass& semanticClass, CConstituentHypotheses& hypotheses) const;
	void generateForTranslation(CTranslation& translation, CConstituentHypotheses& hypotheses) const;
	void addTranslation(CTranslation& translation);
	// What a term means into which something is translated; missing for anything else.
	static const CSemanticClass* findTermClass(const CTranslation& translation);
	void applyAlternativeRepresentation(int rule, CConstituentHypotheses& hypotheses) const;

	void collectParadigmsByGrammarValue(const CSurfaceSlotInstance* slot,
	                                    CArray<const CSyntParadigm*>& paradigms) const;

	std::unique_ptr<CSynthesisModel> getOrCreateModel() const;
	std::unique_ptr<CSynthesisModel> createModel() const;
	bool fitToSlot(CSynthesisModel& model, CGrammarValueSet& value) const;
	bool restrictByTranslations(std::unique_ptr<CSynthesisModel>& model, std::span<CTranslation* const> translations);
	bool installModel(std::unique_ptr<CSynthesisModel> model);
	CHypothesisTrial reshapeWithModel(const CSynthesisModel& model, const CSynthesisRulesApplier& found) const;
	void chargeEmergency();

	bool fitSlots(CSynthesisModel& model, const CConstituent& node, CSlotVariants children, TFit fit) const;
};
