#pragma once

#include "dictionary/file/ObjectList.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"

// The shape of phrases, whatever their words: "a verb and its object". A template is a tree of items, each a condition
// on a constituent and on the place where it hangs. The dictionary lists the roots.
class CCollocationItemTemplate : public CDictionaryRecord {
public:
	std::u16string_view GetName() const
	{
		return ZeroTerminatedText(&TableOrEmpty(ResolveObjectId<char16_t>(this, name)));
	}
	// What the constituent must satisfy; may be missing.
	const CGrammarValueExpression* GetExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, expression);
	}
	// Where it may hang; no slots stand for any.
	std::span<const std::uint16_t> GetSurfaceSlots() const { return ResolveList<std::uint16_t>(this, surfaceSlots); }
	std::span<const std::uint16_t> GetSemanticSlots() const { return ResolveList<std::uint16_t>(this, semanticSlots); }
	bool AllowsSurfaceSlot(std::uint16_t slot) const { return allows(GetSurfaceSlots(), slot); }
	bool AllowsSemanticSlot(std::uint16_t slot) const { return allows(GetSemanticSlots(), slot); }
	// It is coordinated with the constituent of the item before it, and with whatever stands behind it.
	bool FollowsPrevious() const { return followsPrevious; }
	bool IsLinkedToNext() const { return isLinkedToNext; }

	const CObjectList<CCollocationItemTemplate>& GetChildren() const
	{
		return CObjectList<CCollocationItemTemplate>::Resolve(this, children);
	}
	// The constituent may have other children too. That of a root may not where whole phrases are looked for.
	bool AllowsFreeChildren() const { return allowsFreeChildren; }
	bool IsRoot() const { return isRoot; }

	// What hosts are told of the item and its constituent. Another item that its description speaks of; may be missing.
	const CCollocationItemTemplate* GetReferencedItem() const
	{
		return ResolveObjectId<CCollocationItemTemplate>(this, referencedItem);
	}
	// Grammatical categories, for each of them a value that may be undefined, and a text that may be empty.
	std::span<const TGrammarCategory> GetCategories() const { return ResolveList<TGrammarCategory>(this, categories); }
	std::span<const TGrammeme> GetValues() const { return ResolveList<TGrammeme>(this, values); }
	std::u16string_view GetText(int category) const
	{
		return category < textCount
		           ? ZeroTerminatedText(&TableOrEmpty(CObjectList<char16_t>::Resolve(this, texts)[category]))
		           : std::u16string_view();
	}
	// These mean something to the dictionary tool alone.
	int GetTemplateValue28() const { return value28; }
	int GetTemplateValue30() const { return value30; }
	std::int32_t GetTemplateValue32() const { return value32; }
	bool GetTemplateFlag7() const { return flag7; }

private:
	TObjectId expression;
	std::uint16_t surfaceSlots;
	std::uint16_t semanticSlots;
	std::int32_t unused8;
	TObjectId referencedItem;
	TObjectId name;
	std::uint16_t categories;
	std::uint16_t values;
	std::uint16_t texts : 12;
	std::uint16_t unused24 : 4;
	std::uint16_t children : 12;
	std::uint16_t allowsFreeChildren : 1;
	std::uint16_t followsPrevious : 1;
	std::uint16_t isLinkedToNext : 1;
	std::uint16_t unused26 : 1;
	std::uint8_t isRoot : 1;
	std::uint8_t value28 : 6;
	std::uint8_t flag7 : 1;
	std::uint8_t textCount;
	std::uint16_t value30;
	std::int32_t value32;

	static bool allows(std::span<const std::uint16_t> slots, std::uint16_t slot)
	{
		return slots.empty() || std::ranges::find(slots, slot) != slots.end();
	}
	static void checkLayout()
	{
		static_assert(offsetof(CCollocationItemTemplate, referencedItem) == 12);
		static_assert(offsetof(CCollocationItemTemplate, categories) == 20);
		static_assert(offsetof(CCollocationItemTemplate, textCount) == 29);
	}
};
static_assert(sizeof(CCollocationItemTemplate) == 36);
