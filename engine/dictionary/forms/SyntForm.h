#pragma once

#include "base/DynamicBitSet.h"
#include "base/EnumSet.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/words/Genre.h"
#include "dictionary/words/SemanticSlot.h"

class CXmlLog;

// How a semantic slot of a word is expressed in one of its syntactic forms.
class CDiathesisRelation : public CDictionaryRecord {
public:
	enum class TStage { Analysis = 1, Synthesis = 2, All = 3 };

	std::uint16_t GetSemanticSlot() const { return semanticSlot; } // may be undefined
	TStage GetStage() const { return static_cast<TStage>(stage); }
	bool IsFor(TStage wanted) const { return (stage & static_cast<std::int32_t>(wanted)) != 0; }

	// The surface slots that express it: indexes into the form's slots. A set of them, and the one to prefer or -1.
	std::uint32_t GetSurfaceSlots() const { return surfaceSlots; }
	int GetPreferredSlot() const { return preferredSlot; }

	// Conditions on the word, on the meaning of the filler and on its grammar; any may be missing.
	const CGrammarValueExpression* GetParentExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, parentExpression);
	}
	const CSemanticSlotFilling* GetSemanticRestriction() const
	{
		return ResolveObjectId<CSemanticSlotFilling>(this, semanticRestriction);
	}
	const CGrammarValueExpression* GetRestrictingExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, restrictingExpression);
	}

private:
	std::uint16_t semanticSlot;
	std::int16_t preferredSlot;
	std::uint32_t surfaceSlots;
	TObjectId parentExpression;
	TObjectId semanticRestriction;
	TObjectId restrictingExpression;
	std::int32_t stage;
};
static_assert(sizeof(CDiathesisRelation) == 24);

// What a word does in syntax when it has one value of a grammatical category: the slots that it needs filled. Of
// slots of one class that follow each other, one is enough. An optional slot is missing from another form of the level.
class CSyntForm : public CDictionaryRecord {
public:
	TGrammarCategory GetCategory() const { return category; } // may be undefined
	TGrammeme GetGrammeme() const { return grammeme; }        // undefined: for words without a value
	bool HasDefaultGrammeme() const;
	CQuality GetQuality() const { return CQuality(quality); }
	TGenre GetGenre() const { return static_cast<TGenre>(genre); }

	// Conditions on the word and on what it governs; either may be missing.
	const CGrammarValueExpression* GetRequiredExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, requiredExpression);
	}
	const CSlotCheckDescendantRule* GetCheckDescendantRule() const
	{
		return ResolveObjectId<CSlotCheckDescendantRule>(this, checkDescendantRule);
	}

	const CObjectList<CSurfaceSlotInstance>& GetSurfaceSlots() const
	{
		return CObjectList<CSurfaceSlotInstance>::Resolve(this, surfaceSlots);
	}
	// An empty form opens nothing and asks for nothing.
	bool IsEmpty() const;
	int CountSlotsOfClass(std::uint16_t slotClass) const;
	CSurfaceSlotTypes GetSlotTypeMask() const;

	std::span<const CDiathesisRelation> GetDiatheses() const
	{
		return ResolveList<CDiathesisRelation>(this, diatheses);
	}
	// Adds every semantic slot that the form can express.
	void CollectSemanticSlots(CDynamicBitSet& slots) const;

private:
	TGrammarCategory category;
	TGrammeme grammeme;
	TObjectId requiredExpression;
	TObjectId checkDescendantRule;
	std::int32_t quality;
	std::uint32_t surfaceSlots : 14;
	std::uint32_t diatheses : 14;
	std::uint32_t genre : 3;
	std::uint32_t unused : 1;
};
static_assert(sizeof(CSyntForm) == 20);

void WriteSyntForm(CXmlLog& log, const CSyntForm* form);
void WriteDiatheses(CXmlLog& log, const CSyntForm& form);
