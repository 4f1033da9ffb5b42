#pragma once

#include "dictionary/file/MainHeader.h"

// How a dictionary describes the grammar of its language. A category (case, number, …) has values, its grammemes,
// numbered one after another. Grammemes and categories are known by number all over the engine.

enum class TGrammarCategoryKind : std::int32_t {
	Undefined,
	Morphological,
	ClassifyingForLexeme,
	ClassifyingForLexicalClass,
	LexicalSyntactic,
	UniversalSyntactic,
	Predefined,
	Idiomatic,
};
inline constexpr int GrammarCategoryKindCount = 8;

std::u16string_view GetGrammarCategoryKindName(TGrammarCategoryKind kind);

// Some kinds at once, for operations on all categories of these kinds.
class CGrammarCategoryKinds {
public:
	constexpr CGrammarCategoryKinds(std::initializer_list<TGrammarCategoryKind> kinds)
	{
		for (const TGrammarCategoryKind kind : kinds)
			mask |= bit(kind);
	}
	constexpr bool Contains(TGrammarCategoryKind kind) const { return (mask & bit(kind)) != 0; }

private:
	std::uint32_t mask = 0;

	static constexpr std::uint32_t bit(TGrammarCategoryKind kind) { return 1u << (static_cast<int>(kind) & 31); }
};

class CGrammarCategory : public CDictionaryRecord {
public:
	// Of the dictionary that any record belongs to.
	static const CGrammarCategory& Get(const void* owner, TGrammarCategory category);
	// What a category with a part of its own, a member of the main header, stands for: its default grammeme.
	// Undefined where the dictionary lacks it. No set allows that one, so narrowing by it changes nothing.
	static TGrammeme GetDefaultGrammemeOf(const void* owner, TGrammarCategory CMainHeader::*category)
	{
		const TGrammarCategory number = CMainHeader::Of(owner).*category;
		return number == UndefinedGrammarCategory ? UndefinedGrammeme : Get(owner, number).GetDefaultGrammeme();
	}

	TGrammarCategoryKind GetKind() const { return static_cast<TGrammarCategoryKind>(kind); }
	std::u16string_view GetName() const { return ZeroTerminatedText(ResolveReference<char16_t>(this, name)); }
	int GetGrammemeCount() const { return grammemeCount; }
	TGrammeme GetFirstGrammeme() const { return static_cast<TGrammeme>(firstGrammeme); }
	TGrammeme GetDefaultGrammeme() const { return static_cast<TGrammeme>(defaultGrammeme); } // may be undefined

private:
	std::int32_t kind;
	std::uint16_t grammemeCount;
	std::uint16_t name;
	std::int16_t firstGrammeme;
	std::int16_t defaultGrammeme;
};
static_assert(sizeof(CGrammarCategory) == 12);

class CGrammeme : public CDictionaryRecord {
public:
	static const CGrammeme& Get(const void* owner, TGrammeme grammeme);

	std::u16string_view GetName() const { return ZeroTerminatedText(ResolveReference<char16_t>(this, name)); }
	TGrammarCategory GetCategory() const { return category; }

private:
	std::uint16_t name;
	std::uint16_t unused;
	std::uint16_t category;
};
static_assert(sizeof(CGrammeme) == 6);

// The layout of grammar value sets: which categories they have, and which bits stand for their values. A category's
// run of bits has one for each grammeme, in their order, and may have one more at its end that says "no value". A run
// of less than 32 bits lies inside one 32-bit word, a longer one begins with a word.
class CGrammarCategoryTable : public CDictionaryRecord {
public:
	class CRun : public CDictionaryRecord {
	public:
		TGrammarCategoryKind GetKind() const { return static_cast<TGrammarCategoryKind>(kind); }
		// A category without bits is not in the table: it counts as having no value.
		bool IsPresent() const { return bitCount != 0; }
		int GetValueCount() const { return valueCount; }
		int GetBitCount() const { return bitCount; }
		int GetFirstBit() const { return firstBit; }
		bool HasUndefinedValue() const { return bitCount > valueCount; }

	private:
		std::int32_t kind = 0;
		std::uint16_t valueCount = 0;
		std::uint16_t bitCount = 0;
		std::int16_t firstBit = 0;
		std::int16_t unused = 0;
	};

	// The table that has every category.
	static const CGrammarCategoryTable* GetUniversal(const void* owner);
	// The table of values that words have in a text.
	static const CGrammarCategoryTable& GetLexical(const void* owner);

	// Sets over the table have so many 32-bit words.
	int GetWordCount() const { return (byteCount + 3) / 4; }
	int GetNumber() const { return number; }

	// The bits of single grammemes. Whoever asks many questions takes this once, and hands it on in registers.
	class CGrammemeBits {
	public:
		explicit CGrammemeBits(const CGrammarCategoryTable& table)
			: table(table), bits(table.list<std::int16_t>(table.grammemeBits))
		{
		}
		// -1 for a grammeme that has no bit.
		int GetBit(TGrammeme grammeme) const { return grammeme < bits.Count() ? bits[grammeme] : -1; }
		// The other bits of the grammeme's category, if all of them lie in the word that holds the grammeme's own;
		// else 0.
		std::uint32_t GetSameWordMask(TGrammeme grammeme) const
		{
			return table.list<std::uint32_t>(table.sameWordMasks)[grammeme];
		}

	private:
		const CGrammarCategoryTable& table;
		const CCountedArray<std::int16_t>& bits;
	};
	int GetBit(TGrammeme grammeme) const { return CGrammemeBits(*this).GetBit(grammeme); }

	[[gnu::always_inline]] const CRun& GetRun(TGrammarCategory category) const
	{
		const auto& runs = list<CRun>(categoryRuns);
		return category < runs.Count() ? runs[category] : absentRun;
	}
	bool HasCategory(TGrammarCategory category) const { return GetRun(category).IsPresent(); }

	// One more than the highest number of a category in the dictionary.
	int GetCategoryNumberEnd() const { return list<CRun>(categoryRuns).Count(); }
	std::span<const TGrammarCategory> GetCategories() const { return list<TGrammarCategory>(categories); }
	// The categories that choose word forms and give arcs their values.
	std::span<const TGrammarCategory> GetFormCategories() const { return list<TGrammarCategory>(formCategories); }
	// The categories in which a lexeme, or a class of lexemes, has the default value unless it names another.
	std::span<const TGrammarCategory> GetLexemeCategories() const { return list<TGrammarCategory>(lexemeCategories); }
	std::span<const TGrammarCategory> GetClassCategories() const { return list<TGrammarCategory>(classCategories); }

	// The whole words that the categories of a kind fill.
	int GetFirstWord(TGrammarCategoryKind kind) const { return list<std::int32_t>(firstWords)[static_cast<int>(kind)]; }
	int GetWordCount(TGrammarCategoryKind kind) const { return list<std::int32_t>(wordCounts)[static_cast<int>(kind)]; }

	const std::uint32_t* GetDefaultWords() const { return list<std::uint32_t>(defaultWords).begin(); }

private:
	// References to lists.
	std::uint16_t grammemeBits;
	std::uint16_t categoryRuns;
	std::uint16_t byteCount;
	std::uint16_t firstWords;
	std::uint16_t wordCounts;
	std::uint16_t categories;
	std::uint16_t formCategories;
	std::uint16_t lexemeCategories;
	std::uint16_t classCategories;
	std::uint16_t sameWordMasks;
	std::uint16_t number;
	std::uint16_t defaultWords;

	template <class T>
	const CCountedArray<T>& list(std::uint16_t reference) const
	{
		return *ResolveReference<CCountedArray<T>>(this, reference);
	}
	static const CRun absentRun;
};
static_assert(sizeof(CGrammarCategoryTable::CRun) == 12);
static_assert(sizeof(CGrammarCategoryTable) == 24);

inline const CGrammarCategory& CGrammarCategory::Get(const void* owner, TGrammarCategory category)
{
	return *CMainHeader::FindObject<CGrammarCategory>(owner, &CMainHeader::GrammarCategories, category);
}

inline const CGrammeme& CGrammeme::Get(const void* owner, TGrammeme grammeme)
{
	return *CMainHeader::FindObject<CGrammeme>(owner, &CMainHeader::Grammemes, grammeme);
}

inline const CGrammarCategoryTable* CGrammarCategoryTable::GetUniversal(const void* owner)
{
	return ResolveObjectId<CGrammarCategoryTable>(owner, CMainHeader::Of(owner).UniversalCategoryTable);
}

inline const CGrammarCategoryTable& CGrammarCategoryTable::GetLexical(const void* owner)
{
	const auto* table = ResolveObjectId<CGrammarCategoryTable>(owner, CMainHeader::Of(owner).LexicalCategoryTable);
	Verify(table != nullptr, "the dictionary has no category table for words");
	return *table;
}
