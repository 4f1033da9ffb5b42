#pragma once

#include "base/EnumSet.h"
#include "dictionary/file/MainHeader.h"
#include "dictionary/file/ObjectList.h"
#include "foundation/FixedPoint.h"

class CAgreementRule;
class CGrammarValueExpression;
class CGrammarValueSet;
class CRequiredFillingRule;
class CSemanticDictionary;
class CSlotCheckDescendantRule;
class CSlotControlRule;
class CSurfaceSlotInvariant;
class CXmlLog;

// The punctuators that may stand on both sides of a slot's filler, and when they do.
class CSlotPunctuators : public CDictionaryRecord {
public:
	enum class TStatus { Required, Preferred, Allowed };

	std::int32_t GetLeftPunctuator() const { return leftPunctuator; } // may be undefined
	TStatus GetLeftStatus() const { return static_cast<TStatus>(leftStatus); }
	std::int32_t GetRightPunctuator() const { return rightPunctuator; }
	TStatus GetRightStatus() const { return static_cast<TStatus>(rightStatus); }
	// Conditions on the parent and on the filler; either may be missing.
	const CGrammarValueExpression* GetParentExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, parentExpression);
	}
	const CGrammarValueExpression* GetChildExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, childExpression);
	}
	CQuality GetQuality() const { return CQuality(quality); }
	bool ShouldUseInSynthesis() const { return shouldUseInSynthesis != 0; }

	// Whether both conditions hold; a missing set satisfies its condition.
	bool IsSatisfied(const CGrammarValueSet* parent, const CGrammarValueSet* child) const;

private:
	std::int32_t leftPunctuator;
	std::int32_t leftStatus;
	std::int32_t rightPunctuator;
	std::int32_t rightStatus;
	TObjectId parentExpression;
	TObjectId childExpression;
	std::int32_t quality;
	std::uint8_t shouldUseInSynthesis;
	std::uint8_t unused[3];
};
static_assert(sizeof(CSlotPunctuators) == 32);

// Such a description as it is used in one place: the punctuators may be others there.
struct CSlotPunctuationVariant {
	const CSlotPunctuators* Description;
	std::int32_t LeftPunctuator;
	std::int32_t RightPunctuator;
	CQuality Quality;
	bool IsLeftReplacement = false;
	bool IsRightReplacement = false;

	explicit CSlotPunctuationVariant(const CSlotPunctuators& description)
		: Description(&description),
		  LeftPunctuator(description.GetLeftPunctuator()),
		  RightPunctuator(description.GetRightPunctuator()),
		  Quality(description.GetQuality())
	{
	}
};

class CSurfaceSlotClassInfo : public CDictionaryRecord {
public:
	std::int32_t GetNumber() const { return number; }
	// Whether two slots of the class may be filled side by side.
	bool AllowsSeveralSlots() const { return allowsSeveralSlots; }
	TGrammarCategory GetCategory() const { return category; }
	// Fillers lie inside their parent, without punctuators of their own and in free order.
	bool IsInternal() const { return isInternal; }

private:
	std::int32_t number;
	std::uint32_t allowsSeveralSlots : 1;
	std::uint32_t category : 16;
	std::uint32_t isInternal : 1;
	std::uint32_t unused : 14;
};
static_assert(sizeof(CSurfaceSlotClassInfo) == 8);

enum class TSurfaceSlotType { Grammar, Lexical, Idiomatic, MovementResult, Core };
using CSurfaceSlotTypes = CEnumSet<TSurfaceSlotType>;
inline constexpr CSurfaceSlotTypes AllSurfaceSlotTypes = {TSurfaceSlotType::Grammar, TSurfaceSlotType::Lexical,
                                                          TSurfaceSlotType::Idiomatic, TSurfaceSlotType::MovementResult,
                                                          TSurfaceSlotType::Core};

// A syntactic position that a word opens for a dependent, such as its subject or an attribute: what holds for it
// wherever it occurs.
class CSurfaceSlot : public CDictionaryRecord {
public:
	// Of the dictionary that any record belongs to.
	static const CSurfaceSlot& Get(const void* owner, std::uint16_t slot)
	{
		return *CMainHeader::FindObject<CSurfaceSlot>(owner, &CMainHeader::SurfaceSlots, slot);
	}

	std::uint16_t GetNumber() const { return number; }
	TSurfaceSlotType GetType() const { return static_cast<TSurfaceSlotType>(type); }
	std::uint16_t GetClassIndex() const { return classIndex; }
	const CSurfaceSlotClassInfo* GetClass() const
	{
		return classIndex == NoClass
		           ? nullptr
		           : CMainHeader::FindObject<CSurfaceSlotClassInfo>(this, &CMainHeader::SurfaceSlotClasses, classIndex);
	}
	static constexpr std::uint16_t NoClass = 0xFFFF;
	bool IsOfInternalClass() const
	{
		const CSurfaceSlotClassInfo* slotClass = GetClass();
		return slotClass != nullptr && slotClass->IsInternal();
	}

	bool AllowsMultipleFilling() const { return allowsMultipleFilling; }
	// The sides of the parent's core on which a filler may stand.
	bool CanBeLeft() const { return canBeLeft; }
	bool CanBeRight() const { return canBeRight; }
	bool KeepsToLeftEdge() const { return keepsToLeftEdge; }
	bool KeepsToRightEdge() const { return keepsToRightEdge; }
	// The filler lies inside a parent in brackets.
	bool IsInner() const { return isInner; }
	// The filler repeats a class of its parent.
	bool IsReduplication() const { return isReduplication; }

	// Coordination.
	bool CanBeCommonInConjunction() const { return canBeCommonInConjunction != 0; }
	bool IsNeverCommonInConjunction() const { return isNeverCommonInConjunction; }
	bool CanCoordinateOwnFillers() const { return canCoordinateOwnFillers; }
	const CDictionaryBitSet& GetConjunctableSlots() const { return bitSet(conjunctableSlots); }
	const CDictionaryBitSet& GetConjunctionRules() const { return bitSet(conjunctionRules); }

	// Punctuation: whether brackets around a filler are looked past, whether a filler may have some that count for
	// nothing, and whether it belongs to the same chain as the filler before it.
	bool LooksPastBrackets() const { return looksPastBrackets; }
	bool AllowsIgnorablePunctuators() const { return allowsIgnorablePunctuators; }
	bool ContinuesChain() const { return continuesChain; }
	bool KeepsSourcePunctuation() const { return keepsSourcePunctuation; } // in a translation
	enum class TSide { Right, Left }; // of the core
	std::span<const CSlotPunctuators> GetPunctuators(TSide side) const
	{
		return ResolveList<CSlotPunctuators>(this, side == TSide::Left ? leftPunctuators : rightPunctuators);
	}
	// The descriptions whose conditions hold. Answers how many the slot has.
	int CollectPunctuatorDescriptions(TSide side, const CGrammarValueSet& parent, const CGrammarValueSet& child,
	                                  CArray<CSlotPunctuationVariant>& variants) const;

	// In synthesis a filler may be written together with the word that it depends on. Of the descriptions whose
	// conditions hold, all must say so (Matches…), or one of them (Allows…). A missing set satisfies every condition.
	bool MatchesLeftPunctuator(const CGrammarValueSet* parent, const CGrammarValueSet* child) const;
	bool MatchesRightPunctuator(const CGrammarValueSet* parent, const CGrammarValueSet* child) const;
	bool AllowsLeftPunctuator(const CGrammarValueSet* parent, const CGrammarValueSet* child) const;
	bool AllowsRightPunctuator(const CGrammarValueSet* parent, const CGrammarValueSet* child) const;
	// Whether all of them say so on every side on which a filler may stand.
	bool MatchesRequiredPunctuators(const CGrammarValueSet* parent, const CGrammarValueSet* child) const;

	// Grammar.
	TGrammarCategory GetCategory() const { return category; } // may be undefined
	std::span<const TGrammarCategory> GetMovementAgreementCategories() const
	{
		return ResolveList<TGrammarCategory>(this, movementAgreementCategories);
	}
	const CGrammarValueExpression* GetFillerExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, fillerExpression);
	}
	const CAgreementRule* GetAgreementRule() const { return ResolveObjectId<CAgreementRule>(this, agreementRule); }
	// The class whose grammar values stand for those of a filler; may be undefined.
	std::int32_t GetFillerClass() const { return fillerClass; }
	// The filler need not stand in the text, even without a rule that restores it. That doesn't make the slot optional:
	// a form needs its slots filled.
	bool CanStayEmpty() const { return GetFillingMarks().Contains(1); }
	// A restored filler keeps nothing of what classifies the word that it is restored from.
	bool HasFillerOfAnyClass() const { return GetFillingMarks().Contains(0); }
	const CDictionaryBitSet& GetFillingMarks() const { return bitSet(fillingMarks); }

	// Rules; any of them may be missing.
	const CSlotControlRule* GetControlRule() const { return ResolveObjectId<CSlotControlRule>(this, controlRule); }
	const CSlotControlRule* GetControlForEllipsisRule() const
	{
		return ResolveObjectId<CSlotControlRule>(this, controlForEllipsisRule);
	}
	const CSlotCheckDescendantRule* GetCheckDescendantRule() const
	{
		return ResolveObjectId<CSlotCheckDescendantRule>(this, checkDescendantRule);
	}
	const CRequiredFillingRule* GetRequiredFillingRule() const
	{
		return ResolveObjectId<CRequiredFillingRule>(this, requiredFillingRule);
	}

	// Meaning: the semantic slots that the slot can express at all, those that it expresses in every form, and those
	// that need a diathesis of the form.
	std::span<const std::uint16_t> GetSemanticSlots() const { return ResolveList<std::uint16_t>(this, semanticSlots); }
	const CDictionaryBitSet& GetDirectSemanticSlots() const { return bitSet(directSemanticSlots); }
	const CDictionaryBitSet& GetDiathesisSemanticSlots() const { return bitSet(diathesisSemanticSlots); }

	const CDictionaryBitSet& GetLinearOrderVariables() const { return bitSet(linearOrderVariables); }
	// The slots from which a filler may have moved here.
	const CDictionaryBitSet& GetMovementSources() const { return bitSet(movementSources); }
	std::int32_t GetInvariantNumber() const { return invariant; } // may be -1
	const CSurfaceSlotInvariant* GetInvariant() const
	{
		return invariant == -1 ? nullptr
		                       : CMainHeader::FindObject<CSurfaceSlotInvariant>(
									 this, &CMainHeader::SurfaceSlotInvariants, invariant);
	}

private:
	std::uint16_t number;
	std::uint16_t unused2;

	std::uint32_t type : 3;
	std::uint32_t unused4 : 3;
	std::uint32_t allowsMultipleFilling : 1;
	std::uint32_t canBeLeft : 1;
	std::uint32_t canBeRight : 1;
	std::uint32_t canBeCommonInConjunction : 2;
	std::uint32_t keepsToLeftEdge : 1;
	std::uint32_t keepsToRightEdge : 1;
	std::uint32_t isNeverCommonInConjunction : 1;
	std::uint32_t looksPastBrackets : 1;
	std::uint32_t allowsIgnorablePunctuators : 1;
	std::uint32_t isReduplication : 1;
	std::uint32_t isInner : 1;
	std::uint32_t unused5 : 1;
	std::uint32_t canCoordinateOwnFillers : 1;
	std::uint32_t unused6 : 1;
	std::uint32_t continuesChain : 1;
	std::uint32_t keepsSourcePunctuation : 1;
	std::uint32_t unused7 : 9;

	std::uint16_t classIndex;
	TGrammarCategory category;
	std::int32_t movementAgreementCategories;
	std::int32_t fillingMarks;
	std::int32_t linearOrderVariables;
	TObjectId fillerExpression;
	TObjectId agreementRule;
	std::int32_t invariant;
	std::int32_t conjunctableSlots;
	std::int32_t unused40;
	std::int32_t conjunctionRules;
	std::int32_t semanticSlots;
	std::int32_t directSemanticSlots;
	std::int32_t unused56;
	std::int32_t diathesisSemanticSlots;
	std::uint16_t leftPunctuators;
	std::uint16_t rightPunctuators;
	TObjectId controlRule;
	TObjectId controlForEllipsisRule;
	TObjectId checkDescendantRule;
	TObjectId requiredFillingRule;
	std::int32_t fillerClass;
	std::int32_t movementSources;

	const CDictionaryBitSet& bitSet(std::int32_t reference) const
	{
		return CDictionaryBitSet::Resolve(this, reference);
	}
	template <class TVisit>
	bool visitJoins(TSide side, const CGrammarValueSet* parent, const CGrammarValueSet* child, TVisit visit) const;

	static void checkLayout()
	{
		static_assert(offsetof(CSurfaceSlot, classIndex) == 8);
		static_assert(offsetof(CSurfaceSlot, linearOrderVariables) == 20);
		static_assert(offsetof(CSurfaceSlot, agreementRule) == 28);
		static_assert(offsetof(CSurfaceSlot, conjunctableSlots) == 36);
		static_assert(offsetof(CSurfaceSlot, semanticSlots) == 48);
		static_assert(offsetof(CSurfaceSlot, leftPunctuators) == 64);
		static_assert(offsetof(CSurfaceSlot, requiredFillingRule) == 80);
	}
};
static_assert(sizeof(CSurfaceSlot) == 92);

// A surface slot as a syntactic form opens it, with conditions on the filler.
class CSurfaceSlotInstance : public CDictionaryRecord {
public:
	std::uint16_t GetSlotNumber() const { return slot; }
	const CSurfaceSlot& GetSlot() const { return CSurfaceSlot::Get(this, slot); }
	const CGrammarValueExpression* GetFillerExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, fillerExpression);
	}
	// The lexical class that the filler must have; may be undefined.
	std::int32_t GetRequiredClass() const { return requiredClass; }

	// Takes what no other slot does: it asks nothing of its filler.
	bool IsEmergencySlot() const;
	// Whether both slots of a word may be filled.
	bool CanCoexistWith(const CSurfaceSlotInstance& other) const;

	// The filler's and the parent's grammar values must satisfy the instance's expression and the slot's agreement
	// rule. These ask whether they can …
	bool CheckGrammarValueAndAgreementRule(const CGrammarValueSet& filler) const; // with some parent
	bool CheckFillerGrammarValue(const CGrammarValueSet& filler, const CGrammarValueSet& parent) const;
	// … and these narrow them to the values that do. Where the answer is false a set may be narrowed in part.
	bool RestrictFillerAndParentGrammarValues(CGrammarValueSet& filler, CGrammarValueSet& parent) const;
	bool RestrictFillerGrammarValue(CGrammarValueSet& filler, const CGrammarValueSet& parent) const;
	bool FilterParentGrammarValueByFiller(const CGrammarValueSet& filler, CGrammarValueSet& parent) const;

private:
	TObjectId fillerExpression;
	std::int32_t requiredClass;
	std::uint16_t slot;
	std::uint16_t unused;
};
static_assert(sizeof(CSurfaceSlotInstance) == 12);

// A required punctuator for the end of a sentence may be missing: where it is in the left or the right mask, variants
// without it are added, each with a bonus for what it replaces.
void AddReplacementVariants(const CSurfaceSlot& slot, CArray<CSlotPunctuationVariant>& variants,
                            std::uint32_t leftPunctuators, CQuality leftBonus, std::uint32_t rightPunctuators,
                            CQuality rightBonus);

// The debug log. Without a title the instance's name stands there.
void WriteSurfaceSlot(CXmlLog& log, const CSurfaceSlotInstance* instance,
                      std::optional<std::u16string_view> title = {});
void WriteSlotPunctuators(CXmlLog& log, const CSurfaceSlot& slot, CSurfaceSlot::TSide side, std::u16string_view name);
void WriteSurfaceSlotClass(CXmlLog& log, const CSemanticDictionary& dictionary, std::uint16_t classIndex);
