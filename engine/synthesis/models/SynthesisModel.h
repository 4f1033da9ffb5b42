#pragma once

#include "base/Object.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/SyntParadigm.h"
#include "synthesis/models/SlotVariant.h"

#include <ranges>

class CConstituent;
class CEllipsisTemplateItem;
class CGrammarValueConstraintChain;
class CQualityCalculator;
class CRequiredFillingRuleVariant;
class CXmlLog;
struct CAgreementPair;

// All but those of the grammar, which open function words.
inline constexpr CSurfaceSlotTypes ContentSurfaceSlots = {TSurfaceSlotType::Lexical, TSurfaceSlotType::Idiomatic,
                                                          TSurfaceSlotType::MovementResult, TSurfaceSlotType::Core};

// Levels of a paradigm. Their forms are numbered through.
class CParadigmLevelList : public CThreadObject<CParadigmLevelList>, public CArray<const CSyntParadigmLevel*> {
public:
	// The number of a level's first form; behind the last level, how many forms there are.
	int GetFirstForm(std::size_t level) const
	{
		int first = 0;
		for (std::size_t i = 0; i < level; ++i)
			first += (*this)[i]->Count();
		return first;
	}
	int CountForms() const { return GetFirstForm(size()); }
};

struct CFormsQuality {
	CQuality Total;
	CQuality Forms;
	CQuality LexemeFrequency;
};

// How a constituent of the target sentence can be realised: by which lexemes, with which grammar values, and by which
// form at each level of its paradigm.
//
// A model begins with all that its class allows and is narrowed step by step, until one form a level and one lexeme are
// left. What can fail is tried on a copy, whose state the model takes over (TakeStateFrom); an operation that answers
// false may leave the model narrowed in part, unless it says otherwise. A model whose grammar value has no values is
// impossible. Models live on the heap of their sentence; copies share the lists of levels, which nobody changes.
//
// A level whose form is chosen allows no other one, so the allowed forms of a level are always those that count.
class CSynthesisModel : public CManaged {
public:
	enum class TLexemes : bool { Without, With };
	// Whether the constituent may be left without a word of its own.
	enum class TProform : bool { Never, Possible };
	// An emergency model outlives a restriction that leaves it nothing, and is charged for it.
	enum class TEmergency : bool { No, Yes };

	const CSemanticClass* const LexicalClass;
	const CSemanticClass* const PronounClass; // when there is one, the lexemes are those of this class
	CArray<const CLexeme*> Lexemes;
	CGrammarValueSet GrammarValue;
	CGrammarValueSet InvariantGrammarValue; // what holds whichever forms are chosen
	bool CanBeProform = false;
	bool IsApplied = false; // the grammar value, the lexemes and the forms follow from each other
	bool IsEmergency = false;
	const CRequiredFillingRuleVariant* RequiredFillingRuleVariant = nullptr;
	const CEllipsisTemplateItem* const EllipsisTemplateItem;
	const CSyntParadigm* const SyntParadigm;
	CPtr<const CParadigmLevelList> AllLevels;  // as the model began
	CPtr<const CParadigmLevelList> OpenLevels; // without those that have been settled since
	CArray<const CSyntForm*> ChosenForms;      // for each open level; null while there are several
	CDynamicBitSet AllowedForms;               // of all open levels, numbered through
	CQuality FixedFormsQuality;                // of the forms of settled levels
	const CLexeme* PreferredLexeme = nullptr;

	// ==== Making and copying: SynthesisModelCreation.cpp. Answers may be null: nothing can be realised so.

	// Without lexemes it gets those of its class, or of its pronoun class, unless none are wanted.
	CSynthesisModel(const CSemanticClass& lexicalClass, const CSemanticClass* pronounClass,
	                const CEllipsisTemplateItem* ellipsisItem, std::span<const CLexeme* const> lexemes,
	                const CSyntParadigm& paradigm, const CGrammarValueSet& value, TLexemes lexemesWanted,
	                TProform proform, TEmergency emergency);
	CSynthesisModel(const CSynthesisModel&) = default;
	CSynthesisModel(CSynthesisModel&&) = default;
	CSynthesisModel& operator=(const CSynthesisModel&) = delete;

	static std::unique_ptr<CSynthesisModel> CreateForClass(const CSemanticClass& lexicalClass,
	                                                       const CSyntParadigm& paradigm, TProform proform,
	                                                       TEmergency emergency);
	// One for each paradigm in which a proform can stand for the class.
	static void CreateProformModels(const CSemanticClass& lexicalClass, const CSemanticClass* pronounClass,
	                                CArray<CSynthesisModel*>& models);
	std::unique_ptr<CSynthesisModel> CloneWithParadigm(const CSyntParadigm& paradigm, TProform proform) const;
	// As the model began, but for its invariant value. It may be impossible.
	std::unique_ptr<CSynthesisModel> CloneWithoutLexemes() const;
	std::unique_ptr<CSynthesisModel> CloneForEllipsisItem(const CEllipsisTemplateItem& item) const;
	// For a filler of a slot that must not stay empty; the parent is narrowed to what goes with it.
	static std::unique_ptr<CSynthesisModel> CreateSlotFillerModel(const CSurfaceSlotInstance& instance,
	                                                              CSynthesisModel& parent);
	// Of a trial that was made on a copy.
	void TakeStateFrom(CSynthesisModel&& other);

	// Null when the class can't stand in the paradigm. A model that wants no lexemes is one of a proform.
	static CGrammarValueSet CalculateInitialGrammarValue(const CSyntParadigm& paradigm,
	                                                     const CSemanticClass& lexicalClass,
	                                                     std::span<const CLexeme* const> lexemes,
	                                                     TLexemes lexemesWanted, TEmergency emergency);
	// Those that the paradigm, if there is one, can take. Poor ones only where the class has no others.
	static void CollectClassLexemes(const CSemanticClass& lexicalClass, const CSyntParadigm* paradigm,
	                                CArray<const CLexeme*>& lexemes);

	// ==== Simple questions

	const CSemanticDictionary& GetDictionary() const { return CSemanticDictionary::Of(SyntParadigm); }
	bool IsImpossible() const { return GrammarValue.IsNullOrClear(); }
	// It has no word of its own, for good.
	bool IsProform() const { return Lexemes.empty() && !CanBeProform; }
	// The allowed forms of an open level, in their order.
	auto GetAllowedForms(std::size_t level) const
	{
		const CSyntParadigmLevel* const forms = (*OpenLevels)[level];
		const int first = OpenLevels->GetFirstForm(level);
		return std::views::iota(0, forms->Count()) |
		       std::views::filter([this, first](int form) { return AllowedForms.Contains(first + form); }) |
		       std::views::transform([forms](int form) { return (*forms)[form]; });
	}
	// The open level of a category; CSlotVariant::NoLevel if there is none.
	int FindLevel(TGrammarCategory category) const;
	// Keeps the allowed forms of an open level that pass a test; an only one is chosen. If none does, nothing changes
	// and the answer is false.
	template <class TKeep>
	bool KeepForms(std::size_t level, TKeep keep)
	{
		const CSyntParadigmLevel& forms = *(*OpenLevels)[level];
		const int first = OpenLevels->GetFirstForm(level);
		CDynamicBitSet kept = AllowedForms;
		const CSyntForm* lastKept = nullptr;
		int keptCount = 0;
		for (int i = 0; i < forms.Count(); ++i) {
			if (!AllowedForms.Contains(first + i))
				continue;
			if (keep(*forms[i])) {
				lastKept = forms[i];
				++keptCount;
			} else {
				kept.Remove(first + i);
			}
		}
		if (keptCount == 0)
			return false;
		IsApplied = IsApplied && kept == AllowedForms;
		AllowedForms = std::move(kept);
		if (keptCount == 1)
			SetLevelForm(static_cast<int>(level), *lastKept);
		return true;
	}
	// For a dump of the model in the debug log, see SynthesisModelLog.cpp.
	std::uint32_t GetCommunicativeForms() const;

	// ==== Grammar values and forms: SynthesisModelValues.cpp

	// Carries the grammar value through paradigm, lexemes and forms until nothing changes any more.
	bool ApplyGrammarValue();
	// Intersects and applies, unless the model has just this value already.
	bool RestrictGrammarValue(const CGrammarValueSet& value);
	// Only in the categories that agree, and not at all if that would be too much.
	void RestrictGrammarValueSoftly(const CGrammarValueSet& value);
	enum class TCategories : bool { All, Agreeing };
	// The value may be over any table. A category that it lacks has the defaults.
	bool SetInvariantGrammarValue(const CGrammarValueSet& value, TCategories categories = TCategories::All);
	// Narrows the invariant value to what the forms can realise at all.
	bool ApplyInvariantGrammarValue();
	// On failure nothing changes.
	bool RestrictGrammarValueByLexemes();
	bool RestrictToLexeme(const CLexeme& lexeme);
	bool SetLevelForm(int level, const CSyntForm& form);
	// Levels whose form asks for nothing more need no further attention.
	bool CloseDeterminedLevels();
	void RestoreEmptyCategories(const CGrammarValueSet& value);
	bool IsLexemeCompatible(const CLexeme& lexeme) const;

	enum class TDefaultGrammemes : bool { Equal, Preferred };
	CFormsQuality CalculateFormsQuality(TDefaultGrammemes defaults = TDefaultGrammemes::Equal) const;
	CQuality CalculateLexemeFrequencyQuality(const CLexeme& lexeme) const;
	CQuality CalculateAgreementPenalty(std::span<const CAgreementPair> children,
	                                   const CGrammarValueConstraintChain& parent, const CGrammarValueSet& value) const;

	// ==== The last steps, in this order: each settles something in agreement with parents and children.

	bool ChooseGrammaticalSlots(const CGrammarValueConstraintChain& parent, std::span<const CAgreementPair> children);
	bool ChooseBestLexemeGrammarValue(const CGrammarValueConstraintChain& parent,
	                                  std::span<const CAgreementPair> children);
	bool ChooseBestForms(const CGrammarValueConstraintChain& parent, std::span<const CAgreementPair> children,
	                     TDefaultGrammemes defaults = TDefaultGrammemes::Equal);

	// ==== Lexemes and fillers: SynthesisModelLexemes.cpp

	// The most frequent first.
	void GetAllowedLexemes(CArray<const CLexeme*>& lexemes) const;
	// Words that stand for a kind of text, such as "#Number", must match what the node had in the source text.
	bool RestrictLexemesBySourceText(const CConstituent& node);
	// Keeps the lexemes that fit the grammar value, and answers whether there are any.
	bool FilterLexemesByGrammarValue();
	// The rules that allowed forms have for descendants, and a bit for each that only undecided levels know.
	void CollectDescendantCheckRules(CArray<const CSlotCheckDescendantRule*>& rules, CDynamicBitSet& undecided) const;
	bool RestrictToDescendantCheckRules(std::span<const CSlotCheckDescendantRule* const> passed);
	// Whether the constituent can fill the slot of its parent: as a filler that the rule asks for, or as an ordinary
	// one.
	bool ApplyRequiredFillingRule(const CSurfaceSlotInstance& instance, const CGrammarValueSet& parentValue);

	// ==== Surface slots: SynthesisModelSlots.cpp. Lists that receive an answer are appended to, without duplicates.

	bool HasSurfaceSlot(std::uint16_t slot) const;
	// Also collects the instances of the slot.
	bool IsSurfaceSlotMandatory(std::uint16_t slot, CArray<const CSurfaceSlotInstance*>& instances) const;
	void CollectSlotInstances(CSurfaceSlotTypes types, CArray<const CSurfaceSlotInstance*>& instances) const;
	void CollectSlotNumbers(CSurfaceSlotTypes types, CArray<std::uint16_t>& slots) const;
	// Through which a semantic slot can be realised: by allowed forms, by any form of any level, by one surface slot.
	void CollectInstancesForSemanticSlot(std::uint16_t semanticSlot,
	                                     CArray<const CSurfaceSlotInstance*>& instances) const;
	void CollectAllInstancesForSemanticSlot(std::uint16_t semanticSlot,
	                                        CArray<const CSurfaceSlotInstance*>& instances) const;
	void CollectInstancesForSlotPair(std::uint16_t semanticSlot, std::uint16_t surfaceSlot,
	                                 CArray<const CSurfaceSlotInstance*>& instances) const;
	bool RestrictToSlotInstance(const CSurfaceSlotInstance& instance);
	bool RestrictToFormsWithoutSlot(std::uint16_t slot);
	// Keeps the forms whose slots of some types are all filled, and closes the levels that are settled then.
	bool RestrictByFilledSlots(CSurfaceSlotTypes types, std::span<const std::uint16_t> filledSlots);

	// ==== Slot variants: SynthesisModelSlotVariants.cpp. The list is emptied first.

	void CollectSlotVariantsForSemanticSlot(std::uint16_t semanticSlot, CSlotVariantArray& variants) const;
	void CollectSlotVariantsForSurfaceSlot(std::uint16_t surfaceSlot, CSlotVariantArray& variants) const;
	void CollectEmergencySlotVariants(std::uint16_t semanticSlot, CSlotVariantArray& variants) const;
	// Whether the forms that the variants need can have one value in common.
	bool CheckSlotVariantsGrammarValue(std::span<const CSlotVariant* const> variants) const;
	bool RestrictToSlotVariant(const CSlotVariant& variant);
	bool RestrictToSlotVariants(std::span<const CSlotVariant* const> variants);

private:
	enum class TAgreement { Held, Refused, Impossible };

	CQualityCalculator& qualityCalculator() const;
	TLexemes wantedLexemes() const { return IsProform() ? TLexemes::Without : TLexemes::With; }
	TEmergency emergency() const { return IsEmergency ? TEmergency::Yes : TEmergency::No; }

	void collectLexemes(std::span<const CLexeme* const> lexemes);
	void openLevels();
	bool closeTrivialLevel(const CSyntParadigmLevel& level);

	int findLevelOfSlot(std::uint16_t slot) const;
	TAgreement agreeWithRelatives(const CGrammarValueConstraintChain& parent, std::span<const CAgreementPair> children);
	void chooseBestForm(int level, const CGrammarValueConstraintChain& parent, std::span<const CAgreementPair> children,
	                    TDefaultGrammemes defaults);
};

// Narrows a value to what some lexemes allow together, and drops those that allow nothing. If none is left the value
// stays as it is and the answer is false. Without a paradigm their grammemes alone count.
bool RestrictGrammarValueByLexemeList(CGrammarValueSet& value, CArray<const CLexeme*>& lexemes,
                                      const CSyntParadigm* paradigm);

// The place of a slot's first instance among those of a form, as diatheses name it; -1 when the form lacks the slot.
int FindListEntryByKey(const CObjectList<CSurfaceSlotInstance>& instances, std::uint16_t slot);
// The best first.
void SortRequiredFillingVariantsByQuality(std::span<const CRequiredFillingRuleVariant*> variants);

// How well the words of a paradigm, and those of a class in its best paradigm, can have a value.
CQuality EstimateParadigmFormsQuality(const CSyntParadigm& paradigm, const CGrammarValueSet& value);
CQuality EstimateClassQuality(const CSemanticClass& lexicalClass, const CGrammarValueSet& value);

void WriteSynthesisModel(CXmlLog& log, const CSynthesisModel& model);
// To what a dump of the model says of the open level of a category.
void WriteParadigmLevelLink(CXmlLog& log, const CSynthesisModel& model, TGrammarCategory category);
