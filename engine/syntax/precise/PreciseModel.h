#pragma once

#include "syntax/models/GenericModel.h"

#include <optional>

class CGrammarValueConstraintChain;
class CXmlLog;
struct CAgreementPair;
struct CFormHypothesis;

using CFillerCondition = CRestrictionPair;

// What is still open of a generic model for one precise constituent, once its words, children and links are taken into
// account: some of the classes, lexemes, arcs, forms and order rules, and a narrower grammar value.
//
// Models come from the cache of their generic model (CGenericModel::GetOrCreatePreciseModel) and are copied before they
// are changed. An operation that narrows answers false when some part has nothing left; the model may then be narrowed
// in part, and is dropped. Unless it says so, an operation leaves it to the caller to call MakeConsistent.
//
// Questions that take classes and a value are asked for a constituent that has only these left of the model's own. Sets
// of classes are sets of indexes into the classes of the generic model. Lists that receive an answer are emptied first.
class CPreciseModel : public CManaged {
public:
	using CLevel = CGenericParadigmLevel;
	using CForm = CGenericSyntFormVariant;
	using CInstances = std::span<const CSurfaceSlotInstance* const>;
	using CSlotNumbers = std::span<const std::uint16_t>;
	using CDescendantRules = CArray<const CSlotCheckDescendantRule*>;

	const CGenericModel* GenericModel;
	// Of the proform in whose place a derived model stands; it must live longer. Missing in all other models.
	const CPreciseModel* OriginalModel = nullptr;

	// Sets of indexes into the generic model's …
	std::uint32_t CoreSet;               // Arcs
	CDynamicBitSet GrammarValueVariants; // GrammarValues
	CDynamicBitSet Lexemes;
	CDynamicBitSet LexicalClasses;
	CGrammarValueSet GrammarValue;
	CDynamicBitSet ActiveSyntForms;      // the forms of all levels, numbered through
	TOrderRuleMask ParadigmVariants = 0; // the order rules of the paradigm; 0 where word order doesn't matter

	// All parts follow from each other. Whoever removes something clears this.
	bool IsConsistent = false;
	// The grammemes of the classes, and those of the lexemes, can't narrow the value any further.
	bool AreClassGrammemesApplied = false;
	bool HasSingleLexeme = false;

	// ---- Making models: PreciseModelCreation.cpp

	// All that the generic model offers for a value; not yet consistent.
	CPreciseModel(const CGenericModel& genericModel, const CGrammarValueSet& value);
	// A new model of a class, whose value selects its paradigm, in the place of this word. None if it can't stand
	// there.
	CPreciseModel* CreateDerivedModel(const CSemanticClass& lexicalClass, const CGrammarValueSet& value) const;
	// Out of the cache: some classes of a generic model that was derived for the place of this word. May be missing.
	const CPreciseModel* FindDerivedModel(const CGenericModel& derived, const CDynamicBitSet& classes) const;

	// ---- Simple questions

	const CSemanticDictionary& GetDictionary() const
	{
		return CSemanticDictionary::Of(&GrammarValue.GetCategoryTable());
	}
	const CSurfaceSlot& GetSurfaceSlot(std::uint16_t number) const
	{
		return CSurfaceSlot::Get(GenericModel->Paradigm, number);
	}
	// The model stands for its classes in any form, not for words of the text.
	bool IsProform() const { return GenericModel->DerivedKey != 0; }
	// Its classes were put in the place of another word, whose model is OriginalModel.
	bool IsSubstitutedPronoun() const { return GenericModel->UseClassGrammemes; }
	// Whether the word may follow another conjunct; and whether it may head a chain of them, simple or double.
	bool HasFirstOrderGrammeme() const;
	bool HasSecondOrderGrammeme() const;
	// Whether a value has something in common with the model's, and with that of one of its arcs.
	bool AgreesWithGrammarValue(const CGrammarValueSet& value) const;

	// ---- Levels and their active forms

	// The level of a category, which may be undefined: none if there is none; and where there must be one.
	const CLevel* FindLevel(TGrammarCategory category) const
	{
		const CArray<std::int16_t>& levels = GenericModel->LevelByCategory;
		const bool exists = category < levels.size() && levels[category] != CGenericModel::NoLevel;
		return exists ? &GenericModel->ParadigmLevels[levels[category]] : nullptr;
	}
	const CLevel& GetLevel(TGrammarCategory category) const
	{
		const CLevel* const level = FindLevel(category);
		Verify(level != nullptr, "the model has no level for a slot");
		return *level;
	}

	// The form is an element of the level.
	bool IsFormActive(const CLevel& level, const CForm& form) const
	{
		return ActiveSyntForms.Contains(numberOf(level, form));
	}
	auto ActiveForms(const CLevel& level) const
	{
		return std::views::filter(level.Forms, [this, &level](const CForm& form) { return IsFormActive(level, form); });
	}
	// Those that one of the classes can take and that admit the value; the model's own value is not tested.
	auto ActiveForms(const CLevel& level, const CDynamicBitSet& classes, const CGrammarValueSet& value) const
	{
		const bool isOwn = value == GrammarValue;
		return std::views::filter(level.Forms, [this, &level, &classes, &value, isOwn](const CForm& form) {
			return IsFormActive(level, form) && form.Classes.Intersects(classes) &&
			       (isOwn || CGrammarValueExpression::IsSatisfied(form.Form->GetRequiredExpression(), value));
		});
	}
	// The index in its level of the only active form; -1 when there is none or there are several.
	int GetSingleActiveForm(const CLevel& level) const;

	// Switches off the active forms for which keep(form) is false, in their order, and answers whether any is left.
	template <class TKeep>
	bool KeepForms(const CLevel& level, TKeep keep)
	{
		bool isAnyLeft = false;
		for (const CForm& form : level.Forms) {
			if (!IsFormActive(level, form))
				continue;
			if (keep(form)) {
				isAnyLeft = true;
			} else {
				ActiveSyntForms.Remove(numberOf(level, form));
				IsConsistent = false;
			}
		}
		return isAnyLeft;
	}
	// Selects the grammeme that all active forms have, if there is one. False when the value doesn't allow it.
	bool SelectCommonGrammeme(const CLevel& level);

	// ---- Consistency: PreciseModelConsistency.cpp

	// Narrows each part to what the others allow, until nothing changes.
	bool MakeConsistent();
	// For one who has removed classes or lexemes by hand: MakeConsistent will skip nothing.
	void ResetConsistency() { IsConsistent = AreClassGrammemesApplied = HasSingleLexeme = false; }
	// Narrows the value and makes the model consistent.
	bool IntersectGrammarValue(const CGrammarValueSet& value);
	// The same, but never fails: a category that is left without a value gets its default, or else its old values.
	void ApplyGrammarValue(const CGrammarValueSet& value);
	// Drops the classes whose grammemes the value excludes, and narrows it to the others.
	bool ApplyClassGrammemes();
	// The same for the order rules and their conditions.
	bool RestrictParadigmVariants();
	// Keeps only these order rules, and narrows the value to their conditions. False when it had some and has none
	// left.
	bool KeepOrderRules(TOrderRuleMask rules);

	// ---- Classes and lexemes: PreciseModelClasses.cpp

	// The model's classes that are in a set, in their order.
	void GetLexicalClassesInSet(const CDynamicBitSet& classes, CArray<const CSemanticClass*>& found) const;
	// Whether one of those has this number; and whether one has it or lies below it.
	bool HasLexicalClassInSet(const CDynamicBitSet& classes, std::int32_t classNumber) const;
	bool HasLexicalClassUnder(const CDynamicBitSet& classes, std::int32_t classNumber) const;
	// The index of one of the model's classes; -1 for any other.
	int FindLexicalClassIndex(std::int32_t classNumber) const;
	// Whether all classes need a controller; and whether none needs one that can't be a referential one.
	bool HasOnlyControlledClasses() const;
	bool HasNoNonReferentialControlledClass() const;

	// These four keep some of the classes and apply their grammemes. Where none would be left nothing changes.
	bool SelectLexicalClass(const CSemanticClass& lexicalClass);
	bool RestrictLexicalClasses(const CDynamicBitSet& classes);
	bool RemoveControlledClasses();
	bool RemoveNonReferentialControlledClasses();

	// The lexemes that are left, in their order; the first of them, which may be missing; and whether one is among
	// them.
	void GetLexemes(CArray<const CLexeme*>& lexemes) const;
	const CLexeme* GetFirstLexeme() const;
	bool HasLexeme(const CLexeme& lexeme) const;

	// ---- What forms ask of the word's descendants: PreciseModelDescendantRules.cpp

	// The rules of all active forms, each once, and the indexes of those that the model may do without.
	void GetDiathesisRestrictions(CDescendantRules& rules, CDynamicBitSet& uncertain) const;
	// For each level whose active forms all have a rule, these rules: one of each set must hold. No set comes twice.
	void GetDiathesisRestrictionSets(CArray<CDescendantRules>& sets) const;
	// Keeps the forms that have one of these rules, or none.
	bool FilterByDiathesisRestrictions(std::span<const CSlotCheckDescendantRule* const> rules);

	// ---- Which surface slots the active forms open: PreciseModelSlots.cpp

	// The distinct instances of a slot.
	void GetSlotVariantsOf(std::uint16_t slot, CArray<const CSurfaceSlotInstance*>& instances) const;
	// The instances of slots of some types, once for each level; and the numbers of these slots.
	void GetSlotInstancesOfKinds(CSurfaceSlotTypes types, CArray<const CSurfaceSlotInstance*>& instances) const;
	void GetSlotObjectsOfKinds(CSurfaceSlotTypes types, CDynamicBitSet& slots) const;
	// The instances whose required filling rule applies to the model's value.
	void GetSlotsWithRequiredFilling(CArray<const CSurfaceSlotInstance*>& instances) const;
	// ActiveForms as a list.
	void GetFormsOfLevel(int levelIndex, CArray<const CForm*>& forms, const CDynamicBitSet& classes,
	                     const CGrammarValueSet& value) const;

	// Whether some form opens a child slot of the generic model.
	bool HasActiveFormOfSlotRecord(const CGenericChildSlot& slot) const;
	// Whether some form opens a slot; the second also tells whether all do.
	bool HasActiveFormWithSlot(const CDynamicBitSet& classes, const CGrammarValueSet& value, std::uint16_t slot) const;
	bool GetSlotPresence(const CDynamicBitSet& classes, const CGrammarValueSet& value, std::uint16_t slot,
	                     bool& isInEveryForm) const;
	// Whether every form opens the instance, and no other slot of its class.
	bool HasActiveSlotFor(const CSurfaceSlotInstance& instance) const;
	// Whether every form opens the slot, and no other one of its class.
	bool AcceptsFillerInSlot(const CDynamicBitSet& classes, const CGrammarValueSet& value, std::uint16_t slot) const;
	// Whether every form opens some slot of a slot class.
	bool AcceptsFillerInSlotKind(const CDynamicBitSet& classes, const CGrammarValueSet& value,
	                             std::uint16_t slotClass) const;
	// Whether the slot may do without a filler in the text.
	bool IsSlotSatisfiedWithoutFiller(const CSurfaceSlotInstance& instance) const;

	// ---- Narrowing to the forms that fit the filled slots: PreciseModelSlotFilters.cpp

	// These keep the forms that open an instance, all of some instances, all of some slots.
	bool KeepFormsWithInstance(const CSurfaceSlotInstance& instance);
	bool KeepFormsWithInstances(CInstances instances);
	bool KeepFormsWithSlots(CSlotNumbers slots);
	// Keeps the forms that do without the instance.
	bool RemoveFormsWithInstance(const CSurfaceSlotInstance& instance);
	// These keep the forms that need no more than the slots with these numbers.
	bool FilterSlotFormsByCondition(CSlotNumbers slots);
	bool FilterSlotFormsBySlotSet(const CDynamicBitSet& slots);
	// The same, but a level without such a form stays as it is.
	void PreferFormsCoveredBySlots(CSlotNumbers slots);
	// Whether the filled child slots, by index, give a form all that it needs.
	bool IsFormSatisfied(const CSyntForm& form, const CDynamicBitSet& filled) const;
	// Narrows all parts to what the chosen child slots allow, and makes it consistent. These and some others
	// count as filled.
	bool RestrictBySlots(const CDynamicBitSet& slots, const CDynamicBitSet& filled);

	// ---- Which semantic slots a surface slot expresses: PreciseModelSemanticSlots.cpp. Numbers may be undefined.

	// Those that a filler may express.
	void GetFillerRestrictions(const CSurfaceSlotInstance& instance, const CDynamicBitSet& classes,
	                           const CGrammarValueSet& value, CArray<const CSemanticSlot*>& semanticSlots) const;
	// Whether it may express one: with any value, and with a given one.
	bool CanInstanceExpress(const CSurfaceSlotInstance& instance, const CDynamicBitSet& classes,
	                        std::uint16_t semanticSlot) const;
	bool CanSlotExpress(std::uint16_t slot, const CDynamicBitSet& classes, const CGrammarValueSet& value,
	                    std::uint16_t semanticSlot) const;
	// The classes that let it do so; false when there are none.
	bool GetClassesForSemanticSlot(std::uint16_t slot, const CDynamicBitSet& classes, const CGrammarValueSet& value,
	                               std::uint16_t semanticSlot, CDynamicBitSet& found) const;
	// A filler that expresses the semantic slot, which may be missing, must meet one of these. Never empty.
	void GetFillerConditions(const CSurfaceSlotInstance& instance, const CSemanticSlot* semanticSlot,
	                         const CDynamicBitSet& classes, const CGrammarValueSet& value,
	                         CArray<CFillerCondition>& conditions) const;
	// The same whatever the classes and the value; may be empty.
	void GetSlotFillerConditions(const CSurfaceSlotInstance& instance, std::uint16_t semanticSlot,
	                             CArray<CFillerCondition>& conditions) const;
	// Whether one form lets each of two instances express its semantic slot.
	bool CanExpressTogether(const CDynamicBitSet& classes, const CGrammarValueSet& value,
	                        const CSurfaceSlotInstance& first, const CSurfaceSlotInstance& second,
	                        const CSemanticSlot& firstMeaning, const CSemanticSlot& secondMeaning) const;
	// Whether any two of the instances have semantic slots that go together.
	bool CanFillSlotsTogether(const CDynamicBitSet& classes, CInstances instances) const;
	// Keeps the forms in which each instance expresses its semantic slot, if it has one.
	bool FilterFormsBySemanticSlots(CInstances instances, std::span<const CSemanticSlot* const> semanticSlots);
	// Keeps the forms in which the instance expresses a semantic slot that takes one of the classes.
	bool FilterFormsByFiller(const CSurfaceSlotInstance& instance, std::span<const CSemanticClass* const> fillers);

	// ---- Qualities of forms: PreciseModelQualities.cpp. A loss is 0 or less.

	// The sum over the levels of their best forms; FailureQuality for a level that has none.
	CQuality CalculateSyntFormsQuality() const;
	CQuality CalculateSyntFormsQualityFor(const CDynamicBitSet& classes, const CGrammarValueSet& value) const;
	// The model's value if it had only these classes; a clear set if they are impossible.
	CGrammarValueSet GetGrammarValueForClasses(const CDynamicBitSet& classes) const;
	// What it costs to have a narrower value, and to open an instance.
	CQuality CalculateGrammarValueLoss(const CGrammarValueSet& value) const;
	CQuality CalculateSlotInstanceLoss(const CSurfaceSlotInstance& instance) const;
	// How well a filler suits the best diathesis by which a form expresses a semantic slot; FailureQuality without any.
	CQuality CalculateRelationQuality(const CForm& form, const CSurfaceSlotInstance& instance,
	                                  std::uint16_t semanticSlot, const CGrammarValueSet& value,
	                                  const CSemanticClass& fillerClass, const CGrammarValueSet& fillerValue,
	                                  const CDynamicBitSet& classes) const;
	// What it costs to take the form that serves such a filler best.
	CQuality CalculateSemanticSlotLoss(const CDynamicBitSet& classes, const CGrammarValueSet& value,
	                                   const CSurfaceSlotInstance& instance, const CSemanticSlot& semanticSlot,
	                                   const CGrammarValueSet& fillerValue, const CSemanticClass& fillerClass) const;
	// What it costs to open no slot of a slot class; ImpossibleQuality where that can't be.
	CQuality CalculateSlotClassAbsenceLoss(const CDynamicBitSet& classes, const CGrammarValueSet& value,
	                                       std::uint16_t slotClass) const;

	// ---- Choosing the best value among those that agree with parents and children: PreciseModelHypotheses.cpp

	// Narrows the value towards another one, in the categories where they meet, if the model can bear it.
	void AgreeWithGrammarValue(const CGrammarValueSet& value);
	// Selects the default of every category that allows it.
	void SelectDefaultGrammemes();
	// One pass of ApplyConstraintChain with so many hypotheses at most; tells whether more might do better.
	bool SelectGrammarValueByHypotheses(const CGrammarValueConstraintChain& chain,
	                                    std::span<const CAgreementPair> items, int limit, bool& wantsMore);
	// Appends a hypothesis for each lexeme of some arcs that agrees.
	void AddLexemeHypotheses(const CGrammarValueConstraintChain& chain, std::span<const CAgreementPair> items,
	                         const CFormHypothesis& seed, std::uint32_t cores, CArray<CFormHypothesis>& list) const;
	// Replaces each hypothesis by one for each active form of the level.
	bool ExpandHypothesesByLevel(CArray<CFormHypothesis>& list, const CLevel& level, bool& mustFilter) const;
	// Charges, once each, the children and the chain that agree only in a rare way.
	void PenalizeHypothesis(std::span<const CAgreementPair> items, const CGrammarValueConstraintChain& chain,
	                        CFormHypothesis& hypothesis) const;
	// Keeps the best of the hypotheses that some order rule admits.
	bool FilterHypothesesByParadigmVariants(std::span<const CAgreementPair> items,
	                                        const CGrammarValueConstraintChain& chain,
	                                        CArray<CFormHypothesis>& list) const;

private:
	static int numberOf(const CLevel& level, const CForm& form)
	{
		return level.FirstFormIndex + static_cast<int>(&form - level.Forms.data());
	}
};

// ---- Models for words that the text doesn't have: at most one from each generic model, out of its cache

// For a filler of the slot that has one of the classes.
void CreatePreciseModelsForClasses(std::span<CGenericModel* const> genericModels,
                                   std::span<const CSemanticClass* const> classes, const CSurfaceSlotInstance& slot,
                                   const CGrammarValueSet& parent, CArray<const CPreciseModel*>& models,
                                   TModelFailures failures = TModelFailures::Silent);
// For a filler of the slot that an ellipsis has left out.
void CreatePreciseModelsForTemplateItem(std::span<CGenericModel* const> genericModels,
                                        const CEllipsisTemplateItem& item, const CSurfaceSlotInstance& slot,
                                        const CGrammarValueSet& parent, CArray<const CPreciseModel*>& models,
                                        TModelFailures failures = TModelFailures::Silent);
// Whether the classes of a controller could stand in the place of a proform that fills the slot of some parent.
bool CheckDerivedModelFiller(const CGenericModel& controller, const CPreciseModel& proform,
                             const CSurfaceSlotInstance& slot, const CGrammarValueSet& parent);

// ---- Forms, slots and values

// Whether the slots with these numbers fill all that a form opens; one of each slot class is enough.
enum class TIdiomaticSlots { Needed, Skipped };
bool IsFormCoveredBySlots(const CSyntForm& form, std::span<const std::uint16_t> slots, TIdiomaticSlots idiomatic);
bool IsFormCoveredBySlotSet(const CSyntForm& form, const CDynamicBitSet& slots, TIdiomaticSlots idiomatic);
// Whether one semantic slot of each list can be filled beside the other; an empty list goes with all.
bool AreSemanticSlotListsCompatible(std::span<const CSemanticSlot* const> first,
                                    std::span<const CSemanticSlot* const> second);
// Narrows a model to its best forms that agree with the parents above and with the children. Where there are none the
// answer is false, and it gets its defaults.
bool ApplyConstraintChain(CPreciseModel& model, const CGrammarValueConstraintChain& chain,
                          std::span<const CAgreementPair> items);

// ---- The debug log: PreciseModelLog.cpp

enum class TOriginalModel { Omitted, Written };
void WritePreciseModel(CXmlLog& log, const CPreciseModel& model, std::optional<std::u16string_view> title = {},
                       TOriginalModel original = TOriginalModel::Omitted);
void WriteParadigmLevel(CXmlLog& log, const CPreciseModel& model, const CGenericParadigmLevel& level);
// A link to that node.
void WriteParadigmLevelLink(CXmlLog& log, const CPreciseModel& model, const CGenericParadigmLevel& level);
