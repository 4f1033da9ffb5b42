/*
 * Combines, compares and narrows whole sets, single categories and lists of them, and applies
 * lists of grammemes together with defaults. Where two sets have the same table, a bit means the
 * same in both and words are combined directly; otherwise the runs of a category are brought
 * together value by value, and a category lacking on one side mostly counts as undefined there.
 * IntersectCategory tests before it writes, so a category that would be emptied stays as it was,
 * while Intersect and IntersectCheckingCategories write regardless. CompactGrammarValueSets rests
 * on UniteIfOneCategoryDiffers, repeated until nothing changes.
 */
#include "dictionary/grammar_values/GrammarValueRuns.h"
#include "dictionary/grammar_values/GrammarValueSet.h"

// One category here and in another set.

// A category that the table lacks has no value: its undefined value is all that it allows.
bool CGrammarValueSet::allowsUndefined(const CRun& run) const
{
	// The undefined value's bit follows those of the values: a run from bit 10 with 4 values has
	// it at 14. Without HasUndefinedValue that bit needn't belong to the run.
	return !run.IsPresent() || (run.HasUndefinedValue() && words.Test(run.GetFirstBit() + run.GetValueCount()));
}

bool CGrammarValueSet::allowsOnlyUndefined(const CRun& run) const
{
	if (!allowsUndefined(run))
		return false;
	for (int piece = 0; piece < PieceCount(run); ++piece) {
		if (GetPiece(words, run, piece) != PieceBit(piece, run.GetValueCount()))
			return false;
	}
	return true;
}

void CGrammarValueSet::CopyCategory(TGrammarCategory category, const CGrammarValueSet& other)
{
	const CRun& mine = GetCategoryTable().GetRun(category);
	const CRun& theirs = other.GetCategoryTable().GetRun(category);
	if (!theirs.IsPresent()) {
		SetCategoryToUndefined(category);
		return;
	}
	// The mask drops values that this table's run has no bit for, such as an undefined value that
	// it doesn't have.
	for (int piece = 0; piece < PieceCount(mine); ++piece)
		SetPiece(words, mine, piece, GetPiece(other.words, theirs, piece) & PieceMask(mine, piece));
}

void CGrammarValueSet::UniteCategory(TGrammarCategory category, const CGrammarValueSet& other)
{
	const CRun& mine = GetCategoryTable().GetRun(category);
	const CRun& theirs = other.GetCategoryTable().GetRun(category);
	for (int piece = 0; piece < PieceCount(mine); ++piece) {
		const std::uint32_t added = GetPiece(other.words, theirs, piece) & PieceMask(mine, piece);
		SetPiece(words, mine, piece, GetPiece(words, mine, piece) | added);
	}
}

bool CGrammarValueSet::CategoriesIntersect(TGrammarCategory category, const CGrammarValueSet& other) const
{
	const CRun& mine = GetCategoryTable().GetRun(category);
	// With one table both runs lie in the same word, so a single AND decides. A lacking category
	// isn't short and goes on to the general method.
	if (table == other.table && IsShortRun(mine)) [[likely]]
		return (words.Words()[RunWord(mine)] & other.words.Words()[RunWord(mine)] & ShortRunMask(mine)) != 0;
	return intersectsOverTables(category, other);
}

// Also for one table where the category has many values.
bool CGrammarValueSet::intersectsOverTables(TGrammarCategory category, const CGrammarValueSet& other) const
{
	const CRun& mine = table->GetRun(category);
	const CRun& theirs = other.GetCategoryTable().GetRun(category);
	// If both tables lack the category, both sides are undefined and they agree, since
	// allowsUndefined answers true for a lacking run.
	if (!mine.IsPresent())
		return other.allowsUndefined(theirs);
	if (!theirs.IsPresent())
		return allowsUndefined(mine);
	if (table == other.table) {
		const std::uint32_t* const my = words.Words();
		const std::uint32_t* const their = other.words.Words();
		return AnyWordOfRun(mine, [=](int word, std::uint32_t mask) { return (my[word] & their[word] & mask) != 0; });
	}
	for (int piece = 0; piece < PieceCount(mine); ++piece) {
		if ((GetPiece(words, mine, piece) & GetPiece(other.words, theirs, piece)) != 0)
			return true;
	}
	return false;
}

bool CGrammarValueSet::IntersectCategory(TGrammarCategory category, const CGrammarValueSet& other)
{
	const CRun& mine = GetCategoryTable().GetRun(category);
	if (table == other.table && IsShortRun(mine)) [[likely]] {
		const int word = RunWord(mine);
		const std::uint32_t old = words.Words()[word] & ShortRunMask(mine);
		const std::uint32_t common = old & other.words.Words()[word];
		// Nothing is written when the category would become empty. old ^ common holds the lost
		// bits: 0110 and 0011 have 0010 in common, and flipping 0100 removes it without touching
		// neighbours in the word.
		if (common != 0 && common != old)
			words.OwnWords()[word] ^= old ^ common;
		return common != 0;
	}
	return intersectOverTables(category, other);
}

bool CGrammarValueSet::intersectOverTables(TGrammarCategory category, const CGrammarValueSet& other)
{
	// Testing first keeps the set unchanged on failure, and it settles the case of a category that
	// this table lacks: there is then nothing left to write below.
	if (!intersectsOverTables(category, other))
		return false;
	const CRun& mine = table->GetRun(category);
	const CRun& theirs = other.GetCategoryTable().GetRun(category);
	// What remains in common with a lacking category is the undefined value, which the test above
	// has found allowed here.
	if (!theirs.IsPresent())
		return SetCategoryToUndefined(category);
	if (table == other.table && mine.IsPresent()) {
		AnyWordOfRun(mine, [&](int word, std::uint32_t mask) {
			const std::uint32_t lost = words.Words()[word] & ~other.words.Words()[word] & mask;
			if (lost != 0)
				words.OwnWords()[word] &= ~lost;
			return false;
		});
		return true;
	}
	for (int piece = 0; piece < PieceCount(mine); ++piece)
		SetPiece(words, mine, piece, GetPiece(words, mine, piece) & GetPiece(other.words, theirs, piece));
	return true;
}

bool CGrammarValueSet::CategoriesEqual(TGrammarCategory category, const CGrammarValueSet& other) const
{
	const CRun& mine = GetCategoryTable().GetRun(category);
	const CRun& theirs = other.GetCategoryTable().GetRun(category);
	if (!mine.IsPresent())
		return other.allowsOnlyUndefined(theirs);
	if (!theirs.IsPresent())
		return allowsOnlyUndefined(mine);
	// Goes by the longer run, so that allowed values which the other table has no bits for are
	// compared too.
	for (int piece = 0; piece < std::max(PieceCount(mine), PieceCount(theirs)); ++piece) {
		if (GetPiece(words, mine, piece) != GetPiece(other.words, theirs, piece))
			return false;
	}
	return true;
}

bool CGrammarValueSet::CategoryContains(TGrammarCategory category, const CGrammarValueSet& other) const
{
	const CRun& mine = GetCategoryTable().GetRun(category);
	const CRun& theirs = other.GetCategoryTable().GetRun(category);
	if (!mine.IsPresent())
		return other.allowsUndefined(theirs);
	// Goes by the other run, as the values allowed there are the ones that must be found here.
	for (int piece = 0; piece < PieceCount(theirs); ++piece) {
		if ((GetPiece(other.words, theirs, piece) & ~GetPiece(words, mine, piece)) != 0)
			return false;
	}
	return true;
}

// Some categories.

void CGrammarValueSet::ClearCategories(std::span<const TGrammarCategory> categories)
{
	for (const TGrammarCategory category : categories)
		ClearCategory(category);
}

void CGrammarValueSet::CopyCategories(std::span<const TGrammarCategory> categories, const CGrammarValueSet& other)
{
	for (const TGrammarCategory category : categories)
		CopyCategory(category, other);
}

void CGrammarValueSet::UniteCategories(std::span<const TGrammarCategory> categories, const CGrammarValueSet& other)
{
	// The table's own list is recognised by its address; uniting all its categories comes to the
	// same as a union of whole words.
	if (table == other.table && categories.data() == GetCategoryTable().GetCategories().data())
		return Unite(other);
	for (const TGrammarCategory category : categories)
		UniteCategory(category, other);
}

bool CGrammarValueSet::IntersectCategories(std::span<const TGrammarCategory> categories, const CGrammarValueSet& other)
{
	// Categories before the failing one stay narrowed, so after false the set is partly
	// intersected.
	return std::ranges::all_of(categories, [&](TGrammarCategory c) { return IntersectCategory(c, other); });
}

bool CGrammarValueSet::AgreesInCategories(std::span<const TGrammarCategory> categories,
                                          const CGrammarValueSet& other) const
{
	return std::ranges::all_of(categories, [&](TGrammarCategory c) { return CategoriesIntersect(c, other); });
}

// Categories that are of these kinds in both tables.
static inline bool areKindsOf(CGrammarCategoryKinds kinds, TGrammarCategory category, const CGrammarCategoryTable& a,
                              const CGrammarCategoryTable& b)
{
	return kinds.Contains(a.GetRun(category).GetKind()) && kinds.Contains(b.GetRun(category).GetKind());
}

void CGrammarValueSet::SetCategoriesOfKindsFull(CGrammarCategoryKinds kinds)
{
	for (const TGrammarCategory category : GetCategoryTable().GetCategories()) {
		if (kinds.Contains(table->GetRun(category).GetKind()))
			SetCategoryFull(category);
	}
}

void CGrammarValueSet::CopyCategoriesOfKinds(CGrammarCategoryKinds kinds, const CGrammarValueSet& other)
{
	if (table == other.table) {
		// Copying whole words relies on the table keeping the categories of one kind in words of
		// their own.
		for (int i = 0; i < GrammarCategoryKindCount; ++i) {
			const auto kind = static_cast<TGrammarCategoryKind>(i);
			if (kinds.Contains(kind))
				copyWords(other, table->GetFirstWord(kind), table->GetWordCount(kind));
		}
		return;
	}
	const CGrammarCategoryTable& otherTable = other.GetCategoryTable();
	for (const TGrammarCategory category : GetCategoryTable().GetCategories()) {
		// Skips what the other table lacks, which CopyCategory would turn into the undefined
		// value.
		if (otherTable.HasCategory(category) && areKindsOf(kinds, category, *table, otherTable))
			CopyCategory(category, other);
	}
}

void CGrammarValueSet::copyWords(const CGrammarValueSet& other, int first, int count)
{
	const std::uint32_t* const source = other.words.Words() + first;
	// Comparing first keeps words shared when they already match.
	if (!std::equal(source, source + count, words.Words() + first))
		std::copy_n(source, count, words.OwnWords() + first);
}

bool CGrammarValueSet::IntersectCategoriesOfKinds(CGrammarCategoryKinds kinds, const CGrammarValueSet& other)
{
	const CGrammarCategoryTable& otherTable = other.GetCategoryTable();
	return std::ranges::all_of(GetCategoryTable().GetCategories(), [&](TGrammarCategory category) {
		return !areKindsOf(kinds, category, *table, otherTable) || IntersectCategory(category, other);
	});
}

bool CGrammarValueSet::AgreesInCategoriesOfKinds(CGrammarCategoryKinds kinds, const CGrammarValueSet& other) const
{
	const CGrammarCategoryTable& otherTable = other.GetCategoryTable();
	return std::ranges::all_of(GetCategoryTable().GetCategories(), [&](TGrammarCategory category) {
		return !areKindsOf(kinds, category, *table, otherTable) || CategoriesIntersect(category, other);
	});
}

// All categories.

bool CGrammarValueSet::Contains(const CGrammarValueSet& other) const
{
	if (other.IsNull())
		return true;
	if (IsNull())
		return false;
	if (table == other.table)
		return words.Contains(other.words);
	return std::ranges::all_of(table->GetCategories(), [&](TGrammarCategory c) { return CategoryContains(c, other); });
}

void CGrammarValueSet::CopyValuesFrom(const CGrammarValueSet& other)
{
	if (table == other.table) {
		words = other.words;
		return;
	}
	const CCategoryRuns runs(GetCategoryTable());
	const CCategoryRuns theirRuns(other.GetCategoryTable());
	const std::uint32_t* const theirWords = other.words.Words();
	// Taken once, ahead of the loop: from here on the set has words of its own, so the writes of
	// CopyCategory go to the same memory as myWords.
	std::uint32_t* const myWords = words.OwnWords();
	for (const TGrammarCategory category : table->GetCategories()) {
		const CRun& run = runs[category];
		const CRun& theirs = theirRuns[category];
		if (IsShortRun(run) && IsShortRun(theirs)) [[likely]] {
			std::uint32_t& word = myWords[RunWord(run)];
			// Empties the run and puts the other's values there, moved from their place in the
			// other word to this run's place; neighbouring categories keep their bits.
			word = (word & ~ShortRunMask(run)) | MoveShortRun(theirWords, theirs, run);
		} else if (theirs.IsPresent()) {
			CopyCategory(category, other);
		}
	}
}

void CGrammarValueSet::UniteByCategories(const CGrammarValueSet& other)
{
	if (&GetCategoryTable() == other.table)
		return words.Unite(other.words);
	const CCategoryRuns runs(*table);
	const CCategoryRuns theirRuns(other.GetCategoryTable());
	const std::uint32_t* const theirWords = other.words.Words();
	std::uint32_t* const myWords = words.OwnWords();
	for (const TGrammarCategory category : table->GetCategories()) {
		const CRun& run = runs[category];
		const CRun& theirs = theirRuns[category];
		if (IsShortRun(run) && IsShortRun(theirs)) [[likely]] {
			myWords[RunWord(run)] |= MoveShortRun(theirWords, theirs, run);
		} else if (theirs.IsPresent()) {
			UniteCategory(category, other);
		} else {
			// A lacking category is undefined in the other set, so that value must be added; a
			// category that can't hold it stops the union here.
			Verify(run.HasUndefinedValue(), "a category that one table lacks can't be undefined in the other");
			// A run from bit 61 with 3 values has its undefined bit at 64, which is bit 0 of word
			// 2.
			const auto undefinedBit = static_cast<std::uint32_t>(run.GetFirstBit() + run.GetValueCount());
			myWords[undefinedBit / 32] |= 1u << undefinedBit % 32;
		}
	}
}

static void checkTables(const CGrammarCategoryTable* a, const CGrammarCategoryTable* b)
{
	Verify(a == b, "grammar value sets over different tables can't be combined word by word");
}

void CGrammarValueSet::Unite(const CGrammarValueSet& other)
{
	if (other.IsNull())
		return;
	// A null set takes over the other's table and values. UnionOfArray starts from this, so the
	// first set that isn't null decides the table for the rest.
	if (IsNull()) {
		*this = other;
		return;
	}
	checkTables(table, other.table);
	words.Unite(other.words);
}

void CGrammarValueSet::Intersect(const CGrammarValueSet& other)
{
	checkTables(&GetCategoryTable(), other.table);
	words.Intersect(other.words);
}

bool CGrammarValueSet::IntersectCheckingCategories(const CGrammarValueSet& other)
{
	checkTables(&GetCategoryTable(), other.table);
	// Nothing can be lost then, so the answer is true even if a category was empty before.
	if (other.words.Contains(words))
		return true;

	// A category may have lost a value when one of its words did.
	const std::uint32_t* const mine = words.Words();
	const std::uint32_t* const theirs = other.words.Words();
	const CCategoryRuns runs(*table);
	const auto keepsValue = [&](TGrammarCategory category) {
		const CRun& run = runs[category];
		const int firstWord = RunWord(run);
		if (IsShortRun(run)) [[likely]] {
			const std::uint32_t both = mine[firstWord] & theirs[firstWord];
			// An unchanged word can't have cost the category a value. If the word changed, the
			// category needs a bit left, even when the loss was a neighbour's.
			return both == mine[firstWord] || (both & ShortRunMask(run)) != 0;
		}
		std::uint32_t lost = 0;
		std::uint32_t left = 0;
		for (int piece = 0; piece < PieceCount(run); ++piece) {
			lost |= mine[firstWord + piece] & ~theirs[firstWord + piece];
			left |= GetPiece(words, run, piece) & theirs[firstWord + piece] >> run.GetFirstBit() % 32;
		}
		return lost == 0 || left != 0;
	};
	const bool isConsistent = std::ranges::all_of(table->GetCategories(), keepsValue);
	// Must follow the check, which reads the words as they were. It runs after a failed check as
	// well, so the set is then fully intersected.
	words.Intersect(other.words);
	return isConsistent;
}

CGrammarValueSet CGrammarValueSet::Union(CGrammarValueSet a, const CGrammarValueSet& b)
{
	a.Unite(b);
	return a;
}

CGrammarValueSet CGrammarValueSet::Intersection(CGrammarValueSet a, const CGrammarValueSet& b)
{
	a.Intersect(b);
	return a;
}

CGrammarValueSet CGrammarValueSet::UnionOfArray(std::span<const CGrammarValueSet> sets)
{
	CGrammarValueSet all;
	for (const CGrammarValueSet& set : sets)
		all.Unite(set);
	return all;
}

// Uniting a set that allows a with x and one that allows b with y would also allow a with y. A
// second differing category therefore means refusal, and nothing is written before that is
// settled.
bool CGrammarValueSet::UniteIfOneCategoryDiffers(const CGrammarValueSet& other)
{
	if (&GetCategoryTable() != other.table)
		return false;
	const std::uint32_t* const mine = words.Words();
	const std::uint32_t* const theirs = other.words.Words();
	int first = 0;
	int end = table->GetWordCount();
	while (first < end && mine[first] == theirs[first])
		++first;
	if (first == end)
		return true;
	while (mine[end - 1] == theirs[end - 1])
		--end;
	// Words that differ here and there are taken for different categories without a closer look.
	for (int word = first; word < end; ++word) {
		if (mine[word] == theirs[word])
			return false;
	}

	TGrammarCategory different = UndefinedGrammarCategory;
	for (const TGrammarCategory category : table->GetCategories()) {
		const CRun& run = table->GetRun(category);
		// Keeps runs that overlap the differing words. With first 1 and end 2 those are bits 32 to
		// 63, so a run over bits 20 to 34 is compared as well.
		const bool isInside = run.GetFirstBit() < 32 * end && run.GetFirstBit() + run.GetBitCount() > 32 * first;
		if (!isInside || CategoriesEqual(category, other))
			continue;
		if (different != UndefinedGrammarCategory)
			return false;
		different = category;
	}
	if (different != UndefinedGrammarCategory)
		UniteCategory(different, other);
	return true;
}

void CompactGrammarValueSets(CThinArray<CGrammarValueSet>& sets)
{
	const int count = static_cast<int>(sets.size());
	if (count < 2)
		return;

	// Two sets are tried again only when one of them has grown since.
	CArray<char> isMerged(count, false);
	// Starts out true for all, so that the first pass tries each pair of sets not yet merged.
	CArray<char> hasGrown(count, true);
	for (bool isDone = false; !isDone;) {
		isDone = true;
		// Growth is noted apart from hasGrown, which must describe the previous pass until this
		// one ends. With (1, x), (1|2, y) and (2, x), the first pass merges the third into the
		// first, giving (1|2, x); in the second pass the first counts as grown, is tried again and
		// becomes (1|2, x|y).
		CArray<char> growsNow(count, false);
		for (int target = 0; target < count; ++target) {
			if (isMerged[target])
				continue;
			for (int i = target + 1; i < count; ++i) {
				if (isMerged[i] || !(hasGrown[target] || hasGrown[i]))
					continue;
				if (sets[target].UniteIfOneCategoryDiffers(sets[i])) {
					isMerged[i] = true;
					growsNow[target] = true;
					// Another pass is due, as the grown set may now match one that refused before.
					// Each merge takes a set out of the running, so the passes come to an end.
					isDone = false;
				}
			}
		}
		hasGrown.swap(growsNow);
	}

	int kept = 0;
	for (int i = 0; i < count; ++i) {
		if (isMerged[i])
			continue;
		// kept is at most i, so a move can't overwrite a set still to be looked at; the test
		// avoids moving a set onto itself.
		if (kept != i)
			sets[kept] = std::move(sets[i]);
		++kept;
	}
	sets.resize(kept);
}

// What lexemes and classes say of themselves.

namespace {

// Marks the categories that a list of grammemes speaks of.
class CNamedCategories {
public:
	// Rounds up to whole words, as a category is marked at the bit of its number: an end of 33
	// gives 2 words.
	explicit CNamedCategories(const CGrammarCategoryTable& table) : bits((table.GetCategoryNumberEnd() + 31) / 32) {}

	void Add(TGrammarCategory category) { bits.Set(category); }
	bool Contains(TGrammarCategory category) const { return bits.Test(category); }

private:
	CBitWords bits;
};

void checkNotUniversal(const CGrammarCategoryTable& table)
{
	Verify(&table != CGrammarCategoryTable::GetUniversal(&table), "the universal category table has no defaults");
}

// Calls action for each category in which classes have a value: with the grammeme that the list, sorted by category,
// has of it, else with its default. Stops when the action answers false.
template <class TAction>
bool forEachClassGrammeme(const CGrammarCategoryTable& table, std::span<const TGrammeme> grammemes, TAction action)
{
	checkNotUniversal(table);
	auto next = grammemes.begin();
	const auto nextCategory = [&] { return CGrammeme::Get(&table, *next).GetCategory(); };
	for (const TGrammarCategory category : table.GetClassCategories()) {
		// next moves forward alone, so the list and the table's class categories both have to
		// ascend by category number. With categories 3, 5 and 8 and listed grammemes of 5 and 6,
		// category 3 gets its default, 5 its listed grammeme, and for 8 the one of 6 is stepped
		// over and the default taken.
		while (next != grammemes.end() && nextCategory() < category)
			++next;
		const bool isNamed = next != grammemes.end() && nextCategory() == category;
		const TGrammeme grammeme = isNamed ? *next : CGrammarCategory::Get(&table, category).GetDefaultGrammeme();
		// A category that is not named and has no default is left alone.
		if (grammeme != UndefinedGrammeme && !action(grammeme))
			return false;
	}
	return true;
}

} // namespace

bool CGrammarValueSet::SelectGrammemesWithDefaults(std::span<const TGrammeme> lexemeGrammemes)
{
	checkNotUniversal(GetCategoryTable());
	CNamedCategories named(*table);
	for (const TGrammeme grammeme : lexemeGrammemes) {
		const TGrammarCategory category = CGrammeme::Get(table, grammeme).GetCategory();
		const TGrammarCategoryKind kind = table->GetRun(category).GetKind();
		// Such a grammeme is ignored, while one of another kind outside LexemeKinds makes the
		// whole selection fail.
		if (kind == TGrammarCategoryKind::Undefined)
			continue;
		if (!LexemeKinds.Contains(kind) || !SelectGrammeme(grammeme))
			return false;
		named.Add(category);
	}
	return std::ranges::all_of(table->GetLexemeCategories(), [&](TGrammarCategory category) {
		const TGrammeme grammeme = CGrammarCategory::Get(table, category).GetDefaultGrammeme();
		// Defaults are for unnamed categories alone: once a listed grammeme is selected, a
		// different default is no longer allowed and would fail.
		return named.Contains(category) || grammeme == UndefinedGrammeme || SelectGrammeme(grammeme);
	});
}

// Whether every listed grammeme of a category of these kinds is allowed, and the default one of each category that
// the list doesn't speak of.
bool CGrammarValueSet::allowsWithDefaults(const CGrammarCategoryTable& kindsTable, CGrammarCategoryKinds kinds,
                                          std::span<const TGrammeme> grammemes,
                                          std::span<const TGrammarCategory> defaults) const
{
	checkNotUniversal(kindsTable);
	CNamedCategories named(kindsTable);
	for (const TGrammeme grammeme : grammemes) {
		const TGrammarCategory category = CGrammeme::Get(table, grammeme).GetCategory();
		// Kinds come from kindsTable while values are looked up in this set, which may have
		// another table. Grammemes of other kinds are passed over here, where
		// SelectGrammemesWithDefaults refuses them.
		if (!kinds.Contains(kindsTable.GetRun(category).GetKind()))
			continue;
		if (!AllowsGrammeme(grammeme))
			return false;
		named.Add(category);
	}
	return std::ranges::all_of(defaults, [&](TGrammarCategory category) {
		const TGrammeme grammeme = CGrammarCategory::Get(table, category).GetDefaultGrammeme();
		return named.Contains(category) || grammeme == UndefinedGrammeme || AllowsGrammeme(grammeme);
	});
}

bool CGrammarValueSet::AllowsGrammemesWithDefaults(const CGrammarCategoryTable& kindsTable,
                                                   std::span<const TGrammeme> lexemeGrammemes) const
{
	return allowsWithDefaults(kindsTable, LexemeKinds, lexemeGrammemes, kindsTable.GetLexemeCategories());
}

bool CGrammarValueSet::AllowsSortedGrammemesWithDefaults(std::span<const TGrammeme> classGrammemes) const
{
	// Unlike the selecting and adding methods for classes, this one marks the named categories, so
	// the order of the list doesn't matter.
	return allowsWithDefaults(GetCategoryTable(), ClassKinds, classGrammemes, table->GetClassCategories());
}

bool CGrammarValueSet::SelectSortedGrammemesWithDefaults(std::span<const TGrammeme> classGrammemes)
{
	return forEachClassGrammeme(GetCategoryTable(), classGrammemes,
	                            [this](TGrammeme grammeme) { return SelectGrammeme(grammeme); });
}

void CGrammarValueSet::AddSortedGrammemesWithDefaults(std::span<const TGrammeme> classGrammemes)
{
	forEachClassGrammeme(GetCategoryTable(), classGrammemes, [this](TGrammeme grammeme) {
		AddGrammeme(grammeme);
		// Adding has no failure to report, so the walk goes on through all class categories.
		return true;
	});
}
