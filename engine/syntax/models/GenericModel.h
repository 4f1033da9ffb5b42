#pragma once

#include "sembra/TextCapitalization.h"
#include "syntax/models/GenericChildSlot.h"
#include "syntax/models/GenericModelFamily.h"
#include "syntax/models/GenericParadigmLevel.h"
#include "syntax/models/GrammarValueExpressionList.h"
#include "syntax/models/LexicalVariantQuality.h"
#include "syntax/models/ModelVariant.h"
#include "syntax/models/RestrictionPair.h"

class CEllipsisTemplateItem;
class CLinkDistanceStatistics;
class COrderRankCalculator;
class CPreciseModel;
class CPreciseModelCache;
class CQualityCalculator;

// The precise models that are made to restore a word are cached apart from the ordinary ones.
enum class TPreciseModelUse : bool { Ordinary, Restoring };
// Whether the debug log is told of a value for which no precise model can be made.
enum class TModelFailures : bool { Silent, Logged };

// What a word may be in syntax: one paradigm, applied to some lexical classes and to a few arcs that are all alike.
// Every rough constituent has such a model; those of omitted words have no arcs.
//
// A model begins with all that its classes, lexemes and arcs allow, and only ever loses possibilities. Its graph
//   1. expands it into the levels of its paradigm, with the forms that this sentence leaves possible;
//   2. refreshes it as more is known about the other words;
//   3. builds its child slots, where children are attached;
//   4. narrows it to what its constituents have turned out to use.
// A step that meets a dead end makes the model impossible and returns normally.
//
// Models live on the heap of their sentence. Sets of classes are sets of indexes into Family->Classes.
class CGenericModel : public CManaged {
public:
	using CDiathesisVariant = CGenericDiathesisVariant;
	using CSyntFormVariant = CGenericSyntFormVariant;
	using CParadigmLevel = CGenericParadigmLevel;
	using CFormCondition = CGenericFormCondition;
	using CChildSlot = CGenericChildSlot;
	using CCollocationEntry = CGenericCollocationEntry;
	using CCollocationItemsByClass = CHashMap<std::int32_t, CArray<const CCollocationItem*>>;

	static constexpr int MaxArcCount = 32; // sets of arcs are words of bits
	static constexpr std::int16_t NoLevel = -1;
	static constexpr std::uint8_t AnyFormKey = 1; // see DerivedKey

	// ---- Classes ----

	CGenericModelFamily* Family = nullptr;
	CDynamicBitSet ActiveClasses;
	// Not 0: the model stands for its classes in any form, not for words of the text.
	std::uint8_t DerivedKey = 0;
	// The classes were put under the paradigm of another word: only their own grammemes count, not their lexemes.
	bool UseClassGrammemes = false;
	CGenericModel* Companion = nullptr; // made on request; may be the model itself

	// ---- Words ----

	CShortArray<const CGenericLexicalArc*, 1> Arcs; // the best first
	std::uint32_t ActiveArcs = 0;
	CArray<const CLexeme*> Lexemes;
	CShortArray<std::uint32_t, 4> LexemeArcMasks; // for each lexeme the arcs that have it
	CArray<CGrammarValueSet> GrammarValues;       // the distinct values of the arcs
	CShortArray<std::uint32_t, 8> GrammarValueArcMasks;
	int SpecialTextLength = 0;    // of the text, if all lexemes are such as "#Number"
	bool SelectsFormText = false; // the text depends on the form that is asked for
	// Empty until CalculateLexicalVariantQualities has run.
	mutable CShortArray<CQuality, 4> LexemeQualities;
	mutable CQuality MaxLexemeQuality = ImpossibleQuality;
	// What an omitted word stands for; empty for all others.
	CArray<const CEllipsisTemplateItem*> EllipsisItems;

	// ---- Grammar values, all over the category table of the paradigm ----

	const CSyntParadigm* Paradigm = nullptr;
	CGrammarValueSet GrammarValue;         // of any constituent with this core
	CGrammarValueSet FixedGrammemesValue;  // of the core alone: no children, no conjuncts
	CGrammarValueSet SlotValue;            // that one filtered by the paradigm: what a parent's slot sees of the core
	CGrammarValueSet AgreementParentValue; // of the core as a conjunct, which may share the children of others
	CGrammarValueSet ParadigmGrammarValue; // of the classes in the paradigm, whatever the form in the text
	// Sets to work in; their contents mean nothing.
	mutable CGrammarValueSet LevelValue;
	mutable CGrammarValueSet FormValue;

	// ---- Levels and slots ----

	CArray<CParadigmLevel> ParadigmLevels;
	CArray<std::int16_t> LevelByCategory;
	bool HasDescendantRuleLevel = true;
	CQuality AbsorbedQuality; // of the forms that had no alternative and left no level
	CQuality LevelsQuality;   // what the best forms of the levels cost

	// By level. None is added once BuildChildSlots is done, so that pointers to them stay valid from then on.
	CArray<CChildSlot> ChildSlots;
	bool LeftSideSlotsPresent = false;
	bool RightSideSlotsPresent = false;
	COrderRankCalculator* OrderRanks = nullptr;

	// Numbers of surface slots.
	CDynamicBitSet FormSlots;      // that the model's forms open
	CDynamicBitSet CandidateSlots; // that the model may fill
	// Whose fillers conjuncts may share: on the left, in a double conjunction, on the right.
	CDynamicBitSet LeftConjunctionSlots;
	CDynamicBitSet CommonConjunctionSlots;
	CDynamicBitSet RightConjunctionSlots;

	// Numbers of conjunction rules by which the model may …
	CDynamicBitSet ConjunctionRulesA; // head a chain of conjuncts
	CDynamicBitSet ConjunctionRulesB; // follow another conjunct
	CDynamicBitSet ConjunctionRulesC; // head a chain with a double conjunction

	CArray<CCollocationEntry> Collocations;
	bool BeingProcessed = false; // set by the graph while it expands or narrows the model
	// Precise analysis keeps here the models that it has made of this one.
	mutable CPreciseModelCache* PreciseModels = nullptr;

	// ---- Making models ----

	// The variants have arcs that can share a model, the best first; or there is a single one without an arc.
	CGenericModel(CGenericConstituentsGraph& graph, std::span<const CModelVariant> variants,
	              const CGrammarValueSet& value, const CSyntParadigm& paradigm,
	              std::span<const CSemanticClass* const> classes);
	// The classes of one model under the paradigm of another one, or of the same. Not yet expanded.
	enum class TClassGrammemes { AsInBase, Use };
	CGenericModel(const CGenericModel& base, const CGenericModel& paradigmModel, std::uint8_t key,
	              TClassGrammemes classGrammemes);
	CGenericModel& operator=(const CGenericModel&) = delete;

	// A new model with a family of its own.
	CGenericModel* CopyToGraph(CGenericConstituentsGraph& graph) const;
	// These classes in the place of another word; made once. None if no class can stand there.
	CGenericModel* GetOrCreateDerivedModel(const CGenericModel& paradigmModel, std::uint8_t key) const;
	// These classes in any form of the paradigm; made once. None if no class is left.
	CGenericModel* GetCompanionModel();
	// Always a new one, which may be impossible.
	CGenericModel* CreateCompanionModel() const;

	// ---- Precise models: syntax/precise/PreciseModelCreation.cpp ----

	// The consistent model of some classes and a value; made once. None if there is none.
	const CPreciseModel* GetOrCreatePreciseModel(const CDynamicBitSet& classes, const CGrammarValueSet& value,
	                                             TPreciseModelUse use = TPreciseModelUse::Ordinary,
	                                             TModelFailures failures = TModelFailures::Silent) const;
	// Whether an ordinary one was asked for before, and what the answer was.
	bool FindPreciseModel(const CDynamicBitSet& classes, const CGrammarValueSet& value,
	                      const CPreciseModel*& model) const;
	// That of the companion, for a proform that repeats this word.
	const CPreciseModel* CreateRestrictedPreciseModel(const CDynamicBitSet& classes,
	                                                  const CGrammarValueSet& value) const;

	// ---- The steps that the graph takes, in their order ----

	// Builds the levels and narrows the model to what their forms allow.
	void ExpandParadigm();
	// Narrows the model to its ellipsis items; a model without any is marked as not elliptic.
	void ApplyEllipsisRestrictions();
	// Filters the levels anew. Only before there are child slots.
	void Refresh();
	// Finds the collocations that may begin at the classes.
	void CollectCollocationRoots();
	void BuildChildSlots();
	// Finds the items, of the collocations that may occur in the sentence, for which the model may stand.
	void CollectCollocations(const CCollocationItemsByClass& activeItems);
	// Drops the forms and child slots that constituents with these classes, values and filled slots don't need, …
	void NarrowToClassesAndValue(const CDynamicBitSet& classes, const CGrammarValueSet& value,
	                             const CDynamicBitSet& usedSlots);
	// … and brings all that depends on them up to date.
	void UpdateAfterNarrowing();
	// The slots whose fillers conjuncts may share, among some child slots; and those of double conjunctions.
	void CollectConjunctionSideSlots(const CDynamicBitSet& childSlots);
	void CollectRankedCommonConjunctionSlots();
	// These drop what narrowing has made impossible.
	void RefreshCollocationRoots();
	void RefreshCollocations();

	// Leaves the model without classes and values.
	void MakeImpossible();
	bool IsImpossible() const { return ActiveClasses.IsEmpty(); }

	// ---- Simple questions ----

	CGenericConstituentsGraph& GetGraph() const { return *Family->Graph; }
	const CSemanticDictionary& GetDictionary() const
	{
		return CSemanticDictionary::Of(&GrammarValue.GetCategoryTable());
	}
	const CQualityCalculator& GetQualityCalculator() const;
	bool HasCore() const { return !Arcs.empty(); }
	bool HasEllipsisItems() const { return !EllipsisItems.empty(); }
	// Whether all lexemes are such as "#Number".
	bool HasOnlySpecialLexemes() const;
	// The lexemes and the paradigm: "run, runs"<Verb>.
	CUnicodeString GetDebugName() const;

	// ---- Questions about classes ----

	const CSemanticClass& GetClass(int index) const { return *Family->Classes[index]; }
	bool IsActiveClass(const CSemanticClass& lexicalClass) const;
	// Whether an active class has this number or lies below it; and whether one of some classes does.
	bool HasClassId(std::int32_t classId) const { return std::ranges::binary_search(Family->ClassIds, classId); }
	bool SelectedClassesHaveId(const CDynamicBitSet& classes, std::int32_t classId) const;
	// The active classes that do.
	CDynamicBitSet SelectClassesWithAncestor(std::int32_t classId) const;
	// Removes the classes that an item doesn't admit, and answers whether there were any.
	bool FilterLexicalClassesByList(const CEllipsisTemplateItem& item, CDynamicBitSet& classes) const;

	// ---- Qualities ----

	// How likely the word means this class. The answer stays valid until the model is narrowed.
	const CLexicalVariantQuality& GetLexicalVariantQuality(int classIndex, TSentencePosition position) const;
	// Fills LexemeQualities and MaxLexemeQuality, and answers the first. Not for models without lexemes.
	const CShortArray<CQuality, 4>& CalculateLexicalVariantQualities() const;
	// What the dictionary says, unless the options replace it.
	CQuality GetSyntFormQuality(const CSyntForm& form) const;
	// How much worse the best forms are under a condition, which may be missing: 0 or less.
	CQuality GetConditionQualityLoss(const CGrammarValueExpression* condition) const;

	// ---- Questions about grammar values; an impossible value is a clear set ----

	// Narrows a value to what levels, classes, lexemes and arcs allow together.
	void FilterGrammarValueByParadigm(CGrammarValueSet& value) const;
	// The model's value under a condition, which may be missing. The answer stays valid until UpdateAfterNarrowing.
	const CGrammarValueSet& GetGrammarValueForCondition(const CGrammarValueExpression* condition) const;
	// The model's value if it had only these classes.
	CGrammarValueSet GetGrammarValueForClasses(const CDynamicBitSet& classes) const;
	// ParadigmGrammarValue for the classes that agree with a value.
	CGrammarValueSet RestrictParadigmGrammarValue(const CGrammarValueSet& value) const;
	// Whether every level has a form for the value.
	bool IsGrammarValueRealizable(const CGrammarValueSet& value) const;
	// These narrow a value to what an ellipsis item asks of the word, and to the forms that open the item's slots.
	bool MatchesEllipsisItem(const CEllipsisTemplateItem& item, CGrammarValueSet& value) const;
	bool RestrictGrammarValueByEllipsisItem(const CEllipsisTemplateItem& item, CGrammarValueSet& value) const;

	// ---- The text of the word ----

	// In a form; empty if the model has no such text.
	CUnicodeString GetWordFormText(const CGrammarValueSet& value) const;
	// All texts that the form may have, each once.
	void GetWordFormTexts(const CGrammarValueSet& value, CArray<CUnicodeString>& texts) const;
	// Indexes of an arc and of one of its morphology lemmas; either may be -1.
	struct CFormTextSource {
		int Arc = -1;
		int Lemma = -1;
	};
	CFormTextSource FindFormTextSource(const CGrammarValueSet& value) const;

	// ---- Finding child slots ----

	int ChildSlotCount() const { return static_cast<int>(ChildSlots.size()); }
	// The indexes of those with this surface slot, live or not, ascending.
	std::span<const int> GetChildSlotsBySlot(std::uint16_t surfaceSlot) const;
	// The index of the first for an instance, and of the first from some index on; -1 when there is none.
	int FindChildSlotIndex(const CSurfaceSlotInstance& instance) const;
	int FindChildSlotFrom(int first, const CSurfaceSlotInstance& instance) const;
	// The first live one that takes any filler; may be missing.
	const CChildSlot* FindEmergencyChildSlot() const;

	// ---- What filling a slot, or leaving it empty, means for the parent ----
	// Where an answer is false, the value or the classes may be narrowed in part.

	// Whether the forms that open the slot depend on its having a filler in the text.
	bool IsSlotInstanceUsable(const CSurfaceSlotInstance& instance) const;
	// Whether a form that opens the slot meets a condition, which may be missing: remembered, and worked out anew.
	bool CanSlotFormsMeetCondition(const CChildSlot& slot, const CGrammarValueExpression* condition) const;
	bool CheckSlotFormsForCondition(const CChildSlot& slot, const CGrammarValueExpression* condition) const;
	// Whether such a form agrees with a filler.
	bool CheckSlotAgreementForms(const CChildSlot& slot, const CGrammarValueSet& filler) const;
	// Narrows a value to the forms that open the slot: all of them, and those of some classes.
	bool CheckSlotFormsGrammarValue(const CChildSlot& slot, CGrammarValueSet& value) const;
	bool RestrictParentValueBySlotForms(const CChildSlot& slot, const CDynamicBitSet& classes,
	                                    CGrammarValueSet& parent) const;
	// The same, and to what agrees with a child.
	bool RestrictParentValueByChild(const CChildSlot& slot, const CDynamicBitSet& classes, const CGenericModel& child,
	                                const CGrammarValueSet& filler, CGrammarValueSet& parent) const;
	// These narrow to the forms that do without the slot: by their expressions, their classes, their grammemes.
	bool RestrictValueToFormsWithoutSlot(const CChildSlot& slot, CGrammarValueSet& value) const;
	bool RestrictClassesToFormsWithoutSlot(const CChildSlot& slot, CDynamicBitSet& classes) const;
	bool RestrictSideValueByChildSlot(const CChildSlot& slot, CGrammarValueSet& value) const;

	// ---- Semantic slots ----

	bool ChildSlotServesSemanticSlot(const CChildSlot& slot, std::uint16_t semanticSlot) const;
	// A filler that expresses the semantic slot here must meet one of these; none means that nothing is asked.
	void CollectSemanticSlotRestrictions(const CChildSlot& slot, std::uint16_t semanticSlot,
	                                     CArray<CRestrictionPair>& restrictions) const;
	// Whether one of some classes has the semantic slot and takes one of the fillers in it.
	bool SemanticSlotAcceptsClasses(const CDynamicBitSet& classes, std::uint16_t semanticSlot,
	                                std::span<const CSemanticClass* const> fillers) const;

	// ==== What the steps are made of ====

	// ---- Classes and what follows from them ----

	void ComputeClassProperties();
	// The family's ClassIds, ClassSemantemes and flags, from the active classes.
	void CollectClassIds();
	void BuildClassSlotEntries();
	// The family's SlotEntryValues, from these semantic slots alone.
	void CollectSlotEntryValues(const CDynamicBitSet& semanticSlots);
	// Narrows ParadigmGrammarValue to what the active classes can have.
	void RecomputeParadigmGrammarValue();
	// Drops the classes whose grammemes the value excludes. False when the model became impossible.
	bool RestrictByClassGrammemes();
	// Leaves forms and diatheses only to the classes whose own values fit them. A class's value is the model's with
	// the grammemes of the class, or what GetGrammarValueForClasses says.
	enum class TClassValues { ByGrammemes, Exact };
	void RefineByClassGrammarValues(TClassValues classValues);

	// ---- Words ----

	void IntakeVariants(std::span<const CModelVariant> variants);
	// These drop the lexemes, and the values of arcs, that disagree with the model's value, and narrow it to the rest.
	void RestrictLexemes();
	void RestrictArcGrammarValues();
	// Keeps only these arcs, at least one. Answers whether any was dropped.
	bool SetActiveArcs(std::uint32_t arcs);
	bool CalculateSelectsFormText() const;
	int CalculateSpecialTextLength() const;
	// Stores that length, and forgets the qualities that depend on it if it has changed.
	void UpdateSpecialTextLength();
	// Forgets the qualities of lexemes, and those of classes that depend on lexemes.
	void ResetLexemeCaches();

	// ---- Levels and forms ----

	void BuildParadigmLevels();
	// Whether the form fits value and genres, and its slots can be filled in this sentence.
	bool IsSyntFormAdmissible(const CSyntForm& form) const;
	// Drops the diatheses without active classes and those that the value doesn't allow.
	void FilterDiathesisVariants(CSyntFormVariant& form) const;
	// What the form's diatheses ask of the word; nothing if one of them asks nothing.
	void CollectParentConditions(const CSyntFormVariant& form, CGrammarValueExpressionList& conditions) const;
	// Drops the forms that leave no value and narrows the model to the others. False when none is left.
	bool FinishParadigmLevel(CParadigmLevel& level);
	// True when the model has taken in the only form, or has become impossible: the level is not needed then.
	bool AbsorbSingleFormLevel(const CParadigmLevel& level);
	// Whether the form asks for nothing but its grammeme; and the mark for a level of such forms.
	bool IsFormDeterminedByGrammeme(const CSyntForm& form) const;
	void MarkGrammemeDeterminedLevel(CParadigmLevel& level) const;
	// Whether the used child slots, from the first of the level on, fill what the form opens.
	bool IsFormSupportedBySlotEntries(const CSyntFormVariant& form, const CDynamicBitSet& usedSlots,
	                                  int firstChildSlot) const;
	// Whether a form with lexical slots expresses some semantic slot of its classes.
	bool HasSemanticSlotForForm(const CSyntFormVariant& form) const;
	void CalculateLevelsQuality();
	// Sets the level's marks by its forms, and answers the classes that have one. HasDescendantRule is never cleared.
	CDynamicBitSet SummarizeForms(CParadigmLevel& level) const;
	// Fills LevelByCategory and numbers the forms through.
	void IndexLevels();
	// Makes the model impossible and leaves it no level.
	void MakeImpossibleWithoutLevels();

	// ---- Surface slots ----

	void CollectFormSlots();
	// Keeps the slots that must be filled and those of these child slots.
	void RestrictFormSlots(const CDynamicBitSet& childSlots);
	// The slots of the sentence that could take the model's classes and value: at first all, later those that still do.
	void CollectCandidateSlots();
	void RestrictCandidateSlots();
	// Whether something in the sentence could fill the slot. A final refusal holds for all models.
	enum class TSlotCheck { ForForm, ForChildSlot };
	bool IsSlotInstanceAdmissible(const CSurfaceSlotInstance& instance, TSlotCheck check, bool& isFinal) const;
	// Whether the sentence has punctuators for a filler in this place.
	enum class TFillerPlace { Left, Right, Internal };
	bool HasPunctuationVariant(const CSurfaceSlotInstance& instance, TFillerPlace place) const;
	// Whether something in the sentence may be what the rule looks for; and whether these child slots lead to it.
	bool CheckDescendantRule(const CSlotCheckDescendantRule& rule) const;
	bool CheckChildExistenceOnChildSlots(const CSlotCheckDescendantRule& rule, const CDynamicBitSet& childSlots) const;

	// ---- Child slots ----

	// A new one at the end; references to the others become invalid.
	CChildSlot& AddChildSlot(const CSurfaceSlotInstance& instance);
	// Takes from a slot the sides for which the sentence has no punctuators.
	void PruneChildSlotSides();
	void CalculateChildSlotPunctuation();
	void CalculateChildSlotClassesAndQuality();
	// The semantic slots that a lexical slot expresses, and then the classes that they take; without any it dies.
	void CollectChildSlotSemanticEntries(CChildSlot& slot) const;
	void CollectChildSlotSemanticClasses(CChildSlot& slot) const;
	// Whether a form that opens the slot is incomplete until the text fills this very slot.
	bool NeedsOwnFiller(const CSurfaceSlotInstance& instance) const;
	// Takes from the values of the bare core what needs a filler in the slot; in all forms of a level.
	void ApplySlotAgreement(const CSurfaceSlotInstance& instance, CGrammarValueSet& child,
	                        CGrammarValueSet& parent) const;
	void ApplyLevelAgreement(int levelIndex);
	// The side values of a slot and the slots that go with it; and then its ConjunctionMask.
	void CalculateChildSlotValues(CChildSlot& slot);
	void CalculateChildSlotConjunctionMask(CChildSlot& slot) const;

	// ---- Word order ----

	// Also gives the child slots their ranks.
	void CreateOrderRankCalculator();
	void CalculateLinkDistanceBounds();
	CChildSlot::CDistanceBounds GetLinkDistanceBound(const CLinkDistanceStatistics& statistics, const CChildSlot& slot,
	                                                 CSurfaceSlot::TSide side) const;

	// ---- Coordination ----

	// Keeps the rules whose conditions can hold. The value follows them in any case where a set has become empty.
	enum class TConjunctionFilter { RulesOnly, RulesAndValue };
	void FilterConjunctionRules(TConjunctionFilter filter);
	void CollectCommonConjunctionSlots();

	// ---- Ellipsis ----

	// Keeps the classes that some item admits.
	void RestrictClassesByEllipsisItems();
	// Drops the items whose obligatory slots the model lacks. False when it became impossible.
	bool RestrictEllipsisItemsBySlots();
	// Narrows the value to the forms that open those slots.
	void RestrictByEllipsisItems();
	// Whether some item has a place for a filler of the slot.
	bool IsSlotOfEllipsisItems(const CSurfaceSlotInstance& instance) const;
	// Adds the classes of the punctuators that may stand in the place of the omitted word.
	void AddItemPunctuatorClasses(std::uint32_t& punctuators) const;

	// ---- Collocations ----

	// Whether the classes and the other words of the sentence can be what a collocation asks for.
	bool IsCollocationRootAdmissible(const CCollocationItem& root) const;
	void MarkCollocationChildSlots();

private:
	struct CSlotConditionKey {
		const CGrammarValueExpression* Condition;
		int ChildSlot;

		bool operator==(const CSlotConditionKey&) const = default;
	};
	struct CKeyHash {
		std::size_t operator()(const CSlotConditionKey& key) const
		{
			return (reinterpret_cast<std::uintptr_t>(key.Condition) << 5) + key.ChildSlot;
		}
		// Equal sets may differ in how many empty words they end with.
		std::size_t operator()(const CDynamicBitSet& classes) const
		{
			std::uint32_t hash = 0;
			for (auto word = classes.Words().rbegin(); word != classes.Words().rend(); ++word)
				hash = 33 * hash + *word;
			return hash;
		}
	};

	// Indexes of the child slots, by the numbers of their surface slots.
	CArray<int> childSlotsBySlot;

	// Answers to questions that come again. The first answer stands until the cache is emptied.
	mutable std::array<CArray<CLexicalVariantQuality>, SentencePositionCount>
		classQualityCaches; // by position, then by class
	mutable CHashMap<const CGrammarValueExpression*, CQuality> conditionLossCache;
	mutable CHashMap<CGrammarValueSet, CGrammarValueSet, CGrammarValueSetHash> filterCache;
	mutable CHashMap<const CGrammarValueExpression*, CGrammarValueSet> conditionCache;
	mutable CHashMap<CDynamicBitSet, CGrammarValueSet, CKeyHash> classSetCache;
	mutable CHashMap<CSlotConditionKey, bool, CKeyHash> slotConditionCache;
	mutable CHashMap<CGrammarValueSet, CFormTextSource, CGrammarValueSetHash> formTextCache;

	// For which classes ParadigmGrammarValue was recomputed in vain, and what it was.
	CDynamicBitSet settledClasses;
	CGrammarValueSet settledParadigmValue;

	// Shares the family, the companion and the order ranks: the beginning of a copy.
	CGenericModel(const CGenericModel&) = default;

	CGrammarValueSet uniteParadigmValuesOfClasses() const;
	// What both constructors start from: no levels, every surface slot, the graph's conjunction rules.
	void allowAllSlotsAndRules();
};

// Whether words of the paradigm can have children at all.
bool ParadigmHasSlotContent(const CSyntParadigm& paradigm);
// Selects the grammemes of a word that has no part in coordination. False when one of them is not allowed; the others
// are selected all the same.
bool SelectFixedGrammemes(CGrammarValueSet& value);

// What a word's place says about its capitals. The place is given by the capitalisations that it may call for.
TSentencePosition ClassifyCapitalizationMatch(const CGenericModel& model, SembraEngine::CTextCapitalizations place);
// How much worse the best of some classes is when only those of a filter remain: 0 or more.
CQuality CalculateFilteringQualityLoss(const CGenericModel& model, const CDynamicBitSet& classes,
                                       const CDynamicBitSet& filter, TSentencePosition position);

// Narrows a value to what a form, its diatheses and the fillers that the sentence has for its slots allow.
bool RestrictGrammarValueBySyntForm(const CGenericModel& model, const CGenericModel::CSyntFormVariant& form,
                                    CGrammarValueSet& value);
// Whether a form that opens the slot accepts the value.
bool HasFormCompatibleWithGrammarValue(const CGenericModel& model, const CGenericModel::CChildSlot& slot,
                                       const CGrammarValueSet& value);
// Whether conjuncts that one of these rules joins may have one filler of the slot for all.
bool CanConjunctsShareSlot(const CSurfaceSlot& slot, const CDynamicBitSet& rules);
// Whether each obligatory member of the item may fill one of these surface slots.
bool HasEllipsisItemSlots(const CEllipsisTemplateItem& item, const CDynamicBitSet& surfaceSlots);
// The ranks of all child slots for a narrower value; none where those of the child slots themselves hold.
const CArray<COrderRankRecord>* GetCachedOrderRanks(const CGenericModel& model, const CGrammarValueSet& value);
