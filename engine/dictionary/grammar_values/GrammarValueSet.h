#pragma once

#include "base/ThinArray.h"
#include "dictionary/grammar_values/GrammarCategories.h"
#include "foundation/BitWords.h"

class CSemanticDictionary;
class CXmlLog;

// For each grammatical category of a word, a form, a slot or a constituent: which values are still possible.
//
// A set is made over a category table of the dictionary, narrowed by selections and intersections and widened by
// unions. An operation that answers bool and changes the set answers false when a category has no value left; such a
// set contradicts itself, and callers drop it. A category that a table lacks counts as having no value, its undefined
// value; that decides wherever sets over different tables meet.
//
// Sets are passed and stored by value. Copies of long ones share their bits until one of them changes, without a lock:
// they stay inside one thread. The null set has no table and no values; only the operations that say so take it.
class CGrammarValueSet {
public:
	enum class TValues { None, Defaults };

	CGrammarValueSet() = default; // the null set
	static CGrammarValueSet Create(const CGrammarCategoryTable& table, TValues values);
	static CGrammarValueSet CreateUniversal(const CSemanticDictionary& dictionary, TValues values);
	// The grammemes that the table has, and the default of each category that is left without a value.
	static CGrammarValueSet CreateFromGrammemes(const CGrammarCategoryTable& table,
	                                            std::span<const TGrammeme> grammemes);

	void Store(CArchive& archive) const;
	static CGrammarValueSet Load(CArchive& archive, const CSemanticDictionary& dictionary);

	bool IsNull() const { return table == nullptr; }
	[[gnu::always_inline]] const CGrammarCategoryTable& GetCategoryTable() const
	{
		Verify(table != nullptr, "a null grammar value set");
		return *table;
	}

	// Null sets are equal; sets over different tables are not.
	bool operator==(const CGrammarValueSet& other) const { return table == other.table && words == other.words; }
	std::uint32_t GetHashCode() const { return words.GetHashCode(); }
	bool IsNullOrClear() const { return words.IsClear(); }
	// Whether some category has no value left.
	bool HasEmptyCategory() const;
	// Whether every value of the other set is allowed here. A null set has no values.
	bool Contains(const CGrammarValueSet& other) const;

	void Clear();
	void SetToDefaults();
	// Like an assignment, but a long set keeps the memory that it has instead of sharing the other's.
	void AssignInPlace(const CGrammarValueSet& other);

	// One grammeme.
	bool AllowsGrammeme(TGrammeme grammeme) const { return AllowsGrammeme(grammeme, grammemeBits()); }
	void AddGrammeme(TGrammeme grammeme);
	// The last value of a category stays: then the answer is false. A grammeme that the table lacks is excluded
	// already.
	bool ExcludeGrammeme(TGrammeme grammeme) { return ExcludeGrammeme(grammeme, grammemeBits()); }
	// Leaves the category this value alone. Answers false, without a change, where the value is not allowed.
	bool SelectGrammeme(TGrammeme grammeme) { return SelectGrammeme(grammeme, grammemeBits()); }
	// Stops at the first that fails.
	bool SelectGrammemes(std::span<const TGrammeme> grammemes);
	// True also for a grammeme that the table lacks.
	bool HasOtherValuesInCategory(TGrammeme grammeme) const
	{
		return HasOtherValuesInCategory(grammeme, grammemeBits());
	}

	// The same for who has the bits of the set's table at hand.
	using CGrammemeBits = CGrammarCategoryTable::CGrammemeBits;
	bool AllowsGrammeme(TGrammeme grammeme, CGrammemeBits bits) const
	{
		const int bit = bits.GetBit(grammeme);
		return bit >= 0 && words.Test(bit);
	}
	bool ExcludeGrammeme(TGrammeme grammeme, CGrammemeBits bits);
	bool SelectGrammeme(TGrammeme grammeme, CGrammemeBits bits)
	{
		const int bit = bits.GetBit(grammeme);
		if (bit < 0 || !words.Test(bit))
			return false;
		const std::uint32_t others = bits.GetSameWordMask(grammeme);
		if (others == 0)
			selectInLongRun(grammeme);
		else if ((words.Words()[bit / 32] & others) != 0)
			words.OwnWords()[bit / 32] &= ~others;
		return true;
	}
	bool HasOtherValuesInCategory(TGrammeme grammeme, CGrammemeBits bits) const
	{
		const int bit = bits.GetBit(grammeme);
		if (bit < 0)
			return true;
		const std::uint32_t others = bits.GetSameWordMask(grammeme);
		return others != 0 ? (words.Words()[bit / 32] & others) != 0 : hasOthersInLongRun(grammeme);
	}

	// The allowed grammemes of a category, in their order; UndefinedGrammeme ends them.
	TGrammeme GetFirstGrammemeInCategory(TGrammarCategory category) const;
	TGrammeme GetNextGrammemeInCategory(TGrammeme grammeme) const;
	bool HasSingleValueInCategory(TGrammarCategory category) const;

	// One category. Full and empty count the undefined value too; a category that the table lacks is both.
	bool IsCategoryFull(TGrammarCategory category) const;
	bool IsCategoryEmpty(TGrammarCategory category) const;
	void SetCategoryFull(TGrammarCategory category);
	void ClearCategory(TGrammarCategory category);
	bool SetCategoryToUndefined(TGrammarCategory category);
	// No grammemes: the undefined value alone.
	bool RestrictCategoryToGrammemes(TGrammarCategory category, std::span<const TGrammeme> grammemes);

	// One category and a mask: bit k stands for its value k, the bit after the last value for the undefined value.
	// Where that one is not meant it stays as it is and doesn't count as a value that is left.
	enum class TUndefinedValue { Ignored, Included };
	bool IntersectCategoryWithBits(TGrammarCategory category, const std::uint32_t* mask, TUndefinedValue undefined);
	bool CategoryIntersectsBits(TGrammarCategory category, const std::uint32_t* mask, TUndefinedValue undefined) const;
	bool ExcludeCategoryBits(TGrammarCategory category, const std::uint32_t* mask);
	bool CategoryHasValuesOutsideBits(TGrammarCategory category, const std::uint32_t* mask) const;

	// One category here and in another set, over any table.
	void CopyCategory(TGrammarCategory category, const CGrammarValueSet& other);
	void UniteCategory(TGrammarCategory category, const CGrammarValueSet& other);
	bool IntersectCategory(TGrammarCategory category, const CGrammarValueSet& other);
	bool CategoriesIntersect(TGrammarCategory category, const CGrammarValueSet& other) const;
	bool CategoriesEqual(TGrammarCategory category, const CGrammarValueSet& other) const;
	bool CategoryContains(TGrammarCategory category, const CGrammarValueSet& other) const;

	// Some categories: as dictionaries list them, or by kind. Narrowing and tests stop at the first that fails.
	void ClearCategories(std::span<const TGrammarCategory> categories);
	void CopyCategories(std::span<const TGrammarCategory> categories, const CGrammarValueSet& other);
	void UniteCategories(std::span<const TGrammarCategory> categories, const CGrammarValueSet& other);
	bool IntersectCategories(std::span<const TGrammarCategory> categories, const CGrammarValueSet& other);
	bool AgreesInCategories(std::span<const TGrammarCategory> categories, const CGrammarValueSet& other) const;
	void SetCategoriesOfKindsFull(CGrammarCategoryKinds kinds);
	void CopyCategoriesOfKinds(CGrammarCategoryKinds kinds, const CGrammarValueSet& other);
	bool IntersectCategoriesOfKinds(CGrammarCategoryKinds kinds, const CGrammarValueSet& other);
	bool AgreesInCategoriesOfKinds(CGrammarCategoryKinds kinds, const CGrammarValueSet& other) const;

	// All categories, over any table.
	bool Agrees(const CGrammarValueSet& other) const
	{
		return AgreesInCategories(GetCategoryTable().GetCategories(), other);
	}
	// Categories that the other table lacks keep their values.
	void CopyValuesFrom(const CGrammarValueSet& other);
	// Categories that the other table lacks get their undefined value.
	void UniteByCategories(const CGrammarValueSet& other);

	// All values at once, over one table. A union may have null sets: they add nothing.
	void Unite(const CGrammarValueSet& other);
	void Intersect(const CGrammarValueSet& other);
	// Answers whether every category that may have lost a value has one left.
	bool IntersectCheckingCategories(const CGrammarValueSet& other);
	static CGrammarValueSet Union(CGrammarValueSet a, const CGrammarValueSet& b);
	static CGrammarValueSet Intersection(CGrammarValueSet a, const CGrammarValueSet& b);
	static CGrammarValueSet UnionOfArray(std::span<const CGrammarValueSet> sets);
	// Adds the other's values when the two differ in no more than one category, and answers whether they do: no
	// combination of values is allowed afterwards that neither set allowed before.
	bool UniteIfOneCategoryDiffers(const CGrammarValueSet& other);

	// What lexemes and classes say of themselves: some grammemes, and the default in every other category that their
	// kind is classified by. Not for sets over the universal table.
	bool SelectGrammemesWithDefaults(std::span<const TGrammeme> lexemeGrammemes);
	bool AllowsGrammemesWithDefaults(const CGrammarCategoryTable& table,
	                                 std::span<const TGrammeme> lexemeGrammemes) const;
	// A class lists its grammemes by the numbers of their categories.
	bool SelectSortedGrammemesWithDefaults(std::span<const TGrammeme> classGrammemes);
	void AddSortedGrammemesWithDefaults(std::span<const TGrammeme> classGrammemes);
	bool AllowsSortedGrammemesWithDefaults(std::span<const TGrammeme> classGrammemes) const;

	// The allowed grammemes of a category, "nominative | accusative", and those of every category that is neither full
	// nor empty.
	CUnicodeString GetCategoryText(TGrammarCategory category) const;
	CUnicodeString ToString() const;

private:
	using CRun = CGrammarCategoryTable::CRun;

	const CGrammarCategoryTable* table = nullptr;
	CBitWords words;

	static constexpr CGrammarCategoryKinds LexemeKinds = {TGrammarCategoryKind::Morphological,
	                                                      TGrammarCategoryKind::ClassifyingForLexeme};
	static constexpr CGrammarCategoryKinds ClassKinds = {TGrammarCategoryKind::ClassifyingForLexicalClass};

	explicit CGrammarValueSet(const CGrammarCategoryTable& table) : table(&table), words(table.GetWordCount()) {}

	CGrammemeBits grammemeBits() const { return CGrammemeBits(GetCategoryTable()); }
	const CRun& runOf(TGrammeme grammeme) const { return table->GetRun(CGrammeme::Get(table, grammeme).GetCategory()); }
	TGrammeme findGrammeme(TGrammarCategory category, int firstValue) const;
	void selectInLongRun(TGrammeme grammeme);
	bool hasOthersInLongRun(TGrammeme grammeme) const;
	bool intersectsOverTables(TGrammarCategory category, const CGrammarValueSet& other) const;
	bool intersectOverTables(TGrammarCategory category, const CGrammarValueSet& other);
	bool allowsUndefined(const CRun& run) const;
	bool allowsOnlyUndefined(const CRun& run) const;
	void copyWords(const CGrammarValueSet& other, int first, int count);
	bool allowsWithDefaults(const CGrammarCategoryTable& kindsTable, CGrammarCategoryKinds kinds,
	                        std::span<const TGrammeme> grammemes, std::span<const TGrammarCategory> defaults) const;
};

// For hash tables of sets.
struct CGrammarValueSetHash {
	std::size_t operator()(const CGrammarValueSet& set) const { return set.GetHashCode(); }
};

// Merges sets that differ in a single category until no two are left; the others keep their order.
void CompactGrammarValueSets(CThinArray<CGrammarValueSet>& sets);

// Null sets are not written.
void WriteGrammarValueSet(CXmlLog& log, const CGrammarValueSet& set, std::u16string_view title);
void WriteGrammarValueSetAttributes(CXmlLog& log, const CGrammarValueSet& set);
