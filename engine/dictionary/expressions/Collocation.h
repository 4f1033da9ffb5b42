#pragma once

#include "base/DynamicBitSet.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"

#include <optional>
#include <ranges>

class CCollocation;
class CSemanticClass;

// What an item of a collocation asks for: some numbers, of which any will do, or nothing at all.
template <class T>
class CItemRestriction {
public:
	CItemRestriction() = default;
	explicit CItemRestriction(T number) : isAbsent(false), single(number) {}
	explicit CItemRestriction(const CCountedArray<T>& list) : isAbsent(false), list(&list) {}

	bool IsAbsent() const { return isAbsent; }
	bool Allows(T number) const { return isAbsent || std::find(begin(), end(), number) != end(); }
	// Its place in the list, 0 if there is none; nothing if it is not allowed.
	std::optional<int> FindPosition(T number) const
	{
		const T* const found = std::find(begin(), end(), number);
		return isAbsent || found != end() ? std::optional(static_cast<int>(found - begin())) : std::nullopt;
	}

	int Count() const { return static_cast<int>(end() - begin()); }
	const T* begin() const { return list != nullptr ? list->begin() : &single; }
	const T* end() const { return list != nullptr ? list->end() : &single + (isAbsent ? 0 : 1); }

private:
	bool isAbsent = true;
	T single = {};
	const CCountedArray<T>* list = nullptr;
};

// The items that another one names: a count, then how many bytes behind it each begins.
template <class TItem>
auto ItemsOf(const TItem& item, const std::uint16_t* table)
{
	return std::views::transform(std::span(table + 1, *table), [&item](std::uint16_t place) -> const TItem& {
		return *reinterpret_cast<const TItem*>(reinterpret_cast<const std::byte*>(&item) + place);
	});
}

// One word, or the place of one, in a collocation: what it may mean and how it hangs on the word above it. Items lie
// inside the record of their collocation. They have one of three sizes; only a root may be short.
class CCollocationItem : public CDictionaryRecord {
public:
	const CCollocation& GetCollocation() const;
	const CCollocationItem* GetParent() const; // none for the root
	bool IsRoot() const { return extension().ToParent == 0; }
	// An item whose word stands for the same thing in another place.
	const CCollocationItem* GetLinkedItem() const;
	// Synthesis links the words of the two if one of them says so, else only when it is forced to.
	bool CreatesLink() const { return createsLink; }
	bool IsLinkClassReplicating() const { return extension().IsLinkClassReplicating; }

	CItemRestriction<std::int32_t> GetClasses() const
	{
		if (hasClassList)
			return CItemRestriction(*at<CCountedArray<std::int32_t>>(classes));
		return classes == NoClasses ? CItemRestriction<std::int32_t>() : CItemRestriction<std::int32_t>(classes);
	}
	using CClasses = CShortArray<const CSemanticClass*, 4>;
	void GetClasses(CClasses& records) const;
	CItemRestriction<std::uint16_t> GetSurfaceSlots() const
	{
		const CExtension& e = extension();
		return slots(e.HasSurfaceSlotList, e.SurfaceSlots);
	}
	CItemRestriction<std::uint16_t> GetSemanticSlots() const
	{
		const CExtension& e = extension();
		return slots(e.HasSemanticSlotList, e.SemanticSlots);
	}
	// It says how its word hangs on the one above.
	bool HasSlotRestriction() const { return !GetSurfaceSlots().IsAbsent() || !GetSemanticSlots().IsAbsent(); }
	// What the word must satisfy, if anything.
	const CGrammarValueExpression* GetExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, expression);
	}
	std::span<const TSemanteme> GetSemantemes() const
	{
		const int semantemes = longExtension().Semantemes;
		return semantemes == 0 ? std::span<const TSemanteme>() : *at<CCountedArray<TSemanteme>>(semantemes);
	}
	// A word of its own, which needs no class; may be empty.
	std::u16string_view GetOwnWord() const
	{
		return ZeroTerminatedText(&TableOrEmpty(ResolveObjectId<char16_t>(this, extension().OwnWord)));
	}

	// What a word that is made for the item means, rather than the first of its classes; may be undefined.
	std::int32_t GetOwnClass() const
	{
		const int number = longExtension().OwnClass;
		return number == NoClasses ? UndefinedClass : number;
	}
	// The semantic slot in which the item's word hangs on the meaning of the whole; may be undefined.
	std::uint16_t GetReattachmentSlot() const
	{
		const int slot = longExtension().ReattachmentSlot;
		return slot == NoSlots ? UndefinedSemanticSlot : static_cast<std::uint16_t>(slot);
	}

	bool RequiresCapitalization() const { return requiresCapitalization; }
	bool IsObligatory() const { return isObligatory; }
	bool IsNeverCreated() const { return isNeverCreated; } // in synthesis
	bool StandsForFreeChildren() const { return standsForFreeChildren; }
	bool AllowsFreeChildren() const { return allowsFreeChildren; }
	// In a chain of conjuncts: behind the item before it, and before the next item.
	bool IsConjunct() const { return extension().IsConjunct; }
	bool IsConjunctionHead() const { return extension().IsConjunctionHead; }

	// The items below; then those that are only looked for after them, and those that must not be there.
	bool HasChildren() const { return hasChildren; }
	auto GetChildren() const { return ItemsOf(*this, hasChildren ? at<std::uint16_t>(sizeInWords()) : &NoItems); }
	auto GetAdditionalChildren() const { return ItemsOf(*this, itemTable(longExtension().AdditionalChildren)); }
	auto GetForbiddenItems() const { return ItemsOf(*this, itemTable(longExtension().ForbiddenItems)); }
	int CountDescendants() const; // those below and below them

	// Whether a word may stand here: by its class, …
	bool AllowsClass(const CSemanticClass& semanticClass) const;
	// … by the slot that it fills, …
	bool AllowsSurfaceSlot(std::uint16_t slot) const { return GetSurfaceSlots().Allows(slot); }
	bool AllowsAnySurfaceSlot(const CDynamicBitSet& slots) const;
	bool AllowsSemanticSlot(std::uint16_t slot) const { return GetSemanticSlots().Allows(slot); }
	// (both at once: the later of their places in the lists, or nothing)
	std::optional<int> AllowsChildSlots(std::uint16_t surfaceSlot, std::uint16_t semanticSlot) const;
	// … and by its grammar values: one of the slots must take them, and a capital letter may be needed.
	bool CheckSlotGrammarValue(const CGrammarValueSet& set) const;
	bool CheckRequiredGrammeme(const CGrammarValueSet& set) const;
	// Nothing but certain words may stand here.
	bool IsLexicalOnly() const;

	// What debug output calls the item; nothing for none.
	static CUnicodeString GetText(const CCollocationItem* item);

private:
	enum TSize { Short, Medium }; // the others are long
	static constexpr int NoClasses = 0xF'FFFF;
	static constexpr int NoSlots = 2047;
	static constexpr std::uint16_t NoItems = 0;

	// Distances and places of lists are counted in words of 32 bits from the item.
	std::uint32_t classes : 20; // a number or the place of a list
	std::uint32_t hasClassList : 1;
	std::uint32_t size : 2;
	std::uint32_t requiresCapitalization : 1;
	std::uint32_t isObligatory : 1;
	std::uint32_t isNeverCreated : 1;
	std::uint32_t standsForFreeChildren : 1;
	std::uint32_t createsLink : 1;
	std::uint32_t hasChildren : 1;
	std::uint32_t allowsFreeChildren : 1;
	std::uint32_t unused30 : 2;
	TObjectId expression;

	// Follows in items of medium size. A short one has nothing but its collocation in front of it.
	struct CExtension {
		std::uint32_t ToCollocation : 10 = 2;
		std::uint32_t ToParent : 10 = 0;
		std::uint32_t ToLinkedItem : 10 = 0;
		std::uint32_t IsLinkedItemBefore : 1 = 0;
		std::uint32_t IsLinkClassReplicating : 1 = 0;
		std::uint32_t HasSurfaceSlotList : 1 = 0;
		std::uint32_t SurfaceSlots : 11 = NoSlots; // a number or the place of a list, as for classes
		std::uint32_t HasSemanticSlotList : 1 = 0;
		std::uint32_t SemanticSlots : 11 = NoSlots;
		std::uint32_t IsConjunct : 1 = 0;
		std::uint32_t IsConjunctionHead : 1 = 0;
		std::uint32_t Unused26 : 6 = 0;
		TObjectId OwnWord = NoObjectId;
	};
	static_assert(sizeof(CExtension) == 12);
	// Follows then in long ones.
	struct CLongExtension {
		std::uint32_t Semantemes : 10 = 0;
		std::uint32_t AdditionalChildren : 10 = 0;
		std::uint32_t ForbiddenItems : 10 = 0;
		std::uint32_t Unused : 2 = 0;
		std::uint32_t OwnClass : 20 = NoClasses;
		std::uint32_t ReattachmentSlot : 11 = NoSlots;
		std::uint32_t Unused63 : 1 = 0;
	};
	static_assert(sizeof(CLongExtension) == 8);
	static const CExtension noExtension;
	static const CLongExtension noLongExtension;

	template <class T>
	const T* at(int place) const
	{
		return reinterpret_cast<const T*>(reinterpret_cast<const std::uint32_t*>(this) + place);
	}
	const CExtension& extension() const { return size == Short ? noExtension : *at<CExtension>(2); }
	const CLongExtension& longExtension() const { return size <= Medium ? noLongExtension : *at<CLongExtension>(5); }
	int sizeInWords() const { return size == Short ? 2 : size == Medium ? 5 : 7; }

	CItemRestriction<std::uint16_t> slots(bool hasList, int value) const
	{
		if (hasList)
			return CItemRestriction(*at<CCountedArray<std::uint16_t>>(value));
		return value == NoSlots ? CItemRestriction<std::uint16_t>()
		                        : CItemRestriction(static_cast<std::uint16_t>(value));
	}
	const std::uint16_t* itemTable(int place) const { return place == 0 ? &NoItems : at<std::uint16_t>(place); }
};
static_assert(sizeof(CCollocationItem) == 8);

// Words that go together: a collocation, a term or an idiom. It is a small tree of items.
class CCollocation : public CDictionaryRecord {
public:
	enum class TKind { Collocation, Term, Idiom };
	static constexpr int NoSource = 63;

	TKind GetKind() const { return static_cast<TKind>(kind); }
	bool IsIdiom() const { return GetKind() == TKind::Idiom; }
	int GetSource() const { return source; }
	// Only used by those who ask for such collocations.
	bool IsOnRequest() const { return isOnRequest; }
	// Of a term: what it means, may be undefined; and whether it is offered as a translation of this class.
	std::int32_t GetClass() const
	{
		return semanticClass == NoClass ? UndefinedClass : static_cast<std::int32_t>(semanticClass);
	}
	bool IsTranslationOfClass() const { return isTranslationOfClass; }

	const CCollocationItem& GetRootItem() const { return reinterpret_cast<const CCollocationItem&>(this[1]); }

private:
	static constexpr int NoClass = 0xF'FFFF;

	std::uint32_t kind : 3;
	std::uint32_t source : 6;
	std::uint32_t isOnRequest : 1;
	std::uint32_t semanticClass : 20;
	std::uint32_t isTranslationOfClass : 1;
	std::uint32_t unused31 : 1;
	std::uint32_t unused4;
};
static_assert(sizeof(CCollocation) == 8);
