/*
 * Creates grammar value sets and reads or changes them by grammeme or by category. A set is a
 * string of bits in which the category table gives a category a run: one bit per value, then one
 * for the undefined value where there is one. A short run is handled with a mask on a single word,
 * others in pieces of 32 bits counted from the start of the run, so bit k of piece p is value 32 *
 * p + k. Long sets may share their words until OwnWords is called for a write, which is why many
 * methods first test whether anything would change.
 */
#include "dictionary/grammar_values/GrammarValueSet.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/grammar_values/GrammarValueRuns.h"

CGrammarValueSet CGrammarValueSet::Create(const CGrammarCategoryTable& table, TValues values)
{
	CGrammarValueSet set(table);
	if (values == TValues::Defaults)
		set.SetToDefaults();
	return set;
}

CGrammarValueSet CGrammarValueSet::CreateUniversal(const CSemanticDictionary& dictionary, TValues values)
{
	const CGrammarCategoryTable* const table = CGrammarCategoryTable::GetUniversal(&dictionary.Header());
	Verify(table != nullptr, "the dictionary has no universal category table");
	return Create(*table, values);
}

CGrammarValueSet CGrammarValueSet::CreateFromGrammemes(const CGrammarCategoryTable& table,
                                                       std::span<const TGrammeme> grammemes)
{
	CGrammarValueSet set(table);
	for (const TGrammeme grammeme : grammemes)
		set.AddGrammeme(grammeme);
	// Defaults come after the listed grammemes, since a category counts as empty here when the
	// list gave it nothing. Added earlier, a default would stay allowed beside the listed value.
	for (const TGrammarCategory category : table.GetCategories()) {
		if (set.IsCategoryEmpty(category))
			set.AddGrammeme(CGrammarCategory::Get(&table, category).GetDefaultGrammeme());
	}
	return set;
}

void CGrammarValueSet::Clear()
{
	// Fresh zero words replace the old ones, so bits shared with another set needn't be copied
	// just to be wiped.
	if (!words.IsClear())
		words = CBitWords(GetCategoryTable().GetWordCount());
}

void CGrammarValueSet::SetToDefaults()
{
	const CGrammarCategoryTable& table = GetCategoryTable();
	std::copy_n(table.GetDefaultWords(), table.GetWordCount(), words.OwnWords());
}

void CGrammarValueSet::AssignInPlace(const CGrammarValueSet& other)
{
	// Word counts can differ between tables, so copying in place needs the same table. Two null
	// sets get past this test as well, hence the check before table is used.
	if (table != other.table)
		*this = other;
	else if (!IsNull())
		std::copy_n(other.words.Words(), table->GetWordCount(), words.OwnWords());
}

static inline bool isRunEmpty(const CBitWords& words, const CCategoryRun& run)
{
	if (IsShortRun(run)) [[likely]]
		return (words.Words()[RunWord(run)] & ShortRunMask(run)) == 0;
	for (int piece = 0; piece < PieceCount(run); ++piece) {
		if (GetPiece(words, run, piece) != 0)
			return false;
	}
	return true;
}

bool CGrammarValueSet::HasEmptyCategory() const
{
	const CCategoryRuns runs(GetCategoryTable());
	return std::ranges::any_of(table->GetCategories(),
	                           [&](TGrammarCategory category) { return isRunEmpty(words, runs[category]); });
}

// One grammeme.

void CGrammarValueSet::AddGrammeme(TGrammeme grammeme)
{
	const int bit = GetCategoryTable().GetBit(grammeme);
	if (bit >= 0 && !words.Test(bit))
		words.Set(bit);
}

// A grammeme's bit inside a word of its run.
static inline std::uint32_t bitInWord(int bit, int word) { return bit / 32 == word ? 1u << bit % 32 : 0; }

bool CGrammarValueSet::hasOthersInLongRun(TGrammeme grammeme) const
{
	const int bit = table->GetBit(grammeme);
	// In a word that doesn't hold the grammeme, bitInWord gives 0 and the whole mask counts. Bit
	// 70 is bit 6 of word 2, so it is left out there alone.
	return AnyWordOfRun(runOf(grammeme), [&, all = words.Words()](int word, std::uint32_t mask) {
		return (all[word] & mask & ~bitInWord(bit, word)) != 0;
	});
}

bool CGrammarValueSet::ExcludeGrammeme(TGrammeme grammeme, CGrammemeBits bits)
{
	const int bit = bits.GetBit(grammeme);
	if (bit < 0)
		return true;
	// Asked before anything is cleared, so a refusal leaves the set as it was. A grammeme that is
	// already excluded passes too, as long as the category has another value.
	if (!HasOtherValuesInCategory(grammeme, bits))
		return false;
	if (words.Test(bit))
		words.OwnWords()[bit / 32] &= ~(1u << bit % 32);
	return true;
}

// SelectGrammeme has found the grammeme allowed before it calls this, so clearing the others can't
// empty the category.
void CGrammarValueSet::selectInLongRun(TGrammeme grammeme)
{
	const int bit = table->GetBit(grammeme);
	AnyWordOfRun(runOf(grammeme), [&](int word, std::uint32_t mask) {
		const std::uint32_t others = mask & ~bitInWord(bit, word);
		if ((words.Words()[word] & others) != 0)
			words.OwnWords()[word] &= ~others;
		return false;
	});
}

bool CGrammarValueSet::SelectGrammemes(std::span<const TGrammeme> grammemes)
{
	// Grammemes selected before the failure stay selected. Two different ones of the same category
	// fail at the second, which the first has cleared.
	return std::ranges::all_of(grammemes, [this](TGrammeme grammeme) { return SelectGrammeme(grammeme); });
}

TGrammeme CGrammarValueSet::GetFirstGrammemeInCategory(TGrammarCategory category) const
{
	return findGrammeme(category, 0);
}

TGrammeme CGrammarValueSet::GetNextGrammemeInCategory(TGrammeme grammeme) const
{
	if (GetCategoryTable().GetBit(grammeme) < 0)
		return UndefinedGrammeme;
	const TGrammarCategory category = CGrammeme::Get(table, grammeme).GetCategory();
	// The search starts one value past the grammeme: with a run from bit 40 and the grammeme at
	// bit 43 it is value 3, so findGrammeme begins at 4.
	return findGrammeme(category, table->GetBit(grammeme) - table->GetRun(category).GetFirstBit() + 1);
}

// The first allowed grammeme among a category's values from a given one on.
TGrammeme CGrammarValueSet::findGrammeme(TGrammarCategory category, int firstValue) const
{
	const CRun& run = GetCategoryTable().GetRun(category);
	for (int piece = firstValue / 32; piece < PieceCount(run); ++piece) {
		// Cuts off the undefined value, which is no grammeme to return: of 40 values the second
		// piece keeps its low 8 bits.
		std::uint32_t values = GetPiece(words, run, piece) & LowBits(run.GetValueCount() - 32 * piece);
		if (piece == firstValue / 32)
			values &= ~LowBits(firstValue % 32);
		if (values != 0)
			return CGrammarCategory::Get(table, category).GetFirstGrammeme() + 32 * piece + std::countr_zero(values);
	}
	return UndefinedGrammeme;
}

bool CGrammarValueSet::HasSingleValueInCategory(TGrammarCategory category) const
{
	// The search passes over the undefined value, so a category that allows one grammeme and the
	// undefined value answers true.
	const TGrammeme first = GetFirstGrammemeInCategory(category);
	return first != UndefinedGrammeme && GetNextGrammemeInCategory(first) == UndefinedGrammeme;
}

// One category.

bool CGrammarValueSet::IsCategoryFull(TGrammarCategory category) const
{
	const CRun& run = GetCategoryTable().GetRun(category);
	if (IsShortRun(run)) [[likely]]
		return (~words.Words()[RunWord(run)] & ShortRunMask(run)) == 0;
	for (int piece = 0; piece < PieceCount(run); ++piece) {
		if (GetPiece(words, run, piece) != PieceMask(run, piece))
			return false;
	}
	return true;
}

bool CGrammarValueSet::IsCategoryEmpty(TGrammarCategory category) const
{
	return isRunEmpty(words, GetCategoryTable().GetRun(category));
}

void CGrammarValueSet::SetCategoryFull(TGrammarCategory category)
{
	const CRun& run = GetCategoryTable().GetRun(category);
	if (IsShortRun(run)) [[likely]] {
		words.OwnWords()[RunWord(run)] |= ShortRunMask(run);
		return;
	}
	for (int piece = 0; piece < PieceCount(run); ++piece)
		SetPiece(words, run, piece, PieceMask(run, piece));
}

void CGrammarValueSet::ClearCategory(TGrammarCategory category)
{
	const CRun& run = GetCategoryTable().GetRun(category);
	for (int piece = 0; piece < PieceCount(run); ++piece)
		SetPiece(words, run, piece, 0);
}

bool CGrammarValueSet::SetCategoryToUndefined(TGrammarCategory category)
{
	const CRun& run = GetCategoryTable().GetRun(category);
	if (!run.IsPresent())
		return true;
	if (!run.HasUndefinedValue())
		return false;
	// Overwrites the whole run, so the values go and the undefined bit is set even if it wasn't
	// allowed before. With 40 values piece 0 becomes 0 and piece 1 gets bit 8.
	for (int piece = 0; piece < PieceCount(run); ++piece)
		SetPiece(words, run, piece, PieceBit(piece, run.GetValueCount()));
	return true;
}

bool CGrammarValueSet::RestrictCategoryToGrammemes(TGrammarCategory category, std::span<const TGrammeme> grammemes)
{
	const CRun& run = GetCategoryTable().GetRun(category);
	// allowsUndefined is asked first because SetCategoryToUndefined would add the undefined value
	// to a set that had excluded it.
	if (grammemes.empty())
		return allowsUndefined(run) && SetCategoryToUndefined(category);
	if (grammemes.size() == 1)
		return SelectGrammeme(grammemes.front());

	const TGrammeme firstGrammeme = CGrammarCategory::Get(table, category).GetFirstGrammeme();
	// Room for one bit more than there are values, for the undefined one: 32 values take 2 words.
	CBitWords mask(run.GetValueCount() / 32 + 1);
	for (const TGrammeme grammeme : grammemes) {
		const int value = grammeme - firstGrammeme;
		Verify(value >= 0 && value < run.GetValueCount(), "a grammeme of another category");
		mask.Set(value);
	}
	return IntersectCategoryWithBits(category, mask.Words(), TUndefinedValue::Ignored);
}

// One category and a mask.

namespace {

bool MaskHasUndefined(const CGrammarCategoryTable::CRun& run, const std::uint32_t* mask)
{
	// The mask must reach up to this bit: with 40 values it is bit 8 of word 1, so the mask needs
	// two words.
	return (mask[run.GetValueCount() / 32] >> run.GetValueCount() % 32 & 1) != 0;
}

// The bits of a short run that are meant, where they lie in their word.
std::uint32_t ShortRunMaskOf(const CGrammarCategoryTable::CRun& run, bool withUndefined)
{
	return withUndefined ? ShortRunMask(run) : ((1u << run.GetValueCount()) - 1) << run.GetFirstBit() % 32;
}

} // namespace

bool CGrammarValueSet::CategoryIntersectsBits(TGrammarCategory category, const std::uint32_t* mask,
                                              TUndefinedValue undefined) const
{
	const CRun& run = GetCategoryTable().GetRun(category);
	const bool withUndefined = undefined == TUndefinedValue::Included;
	if (IsShortRun(run)) [[likely]]
		return (words.Words()[RunWord(run)] & mask[0] << run.GetFirstBit() % 32 & ShortRunMaskOf(run, withUndefined)) !=
		       0;
	// A lacking category has the undefined value alone, so it meets the mask only if that value is
	// meant and marked.
	if (!run.IsPresent())
		return withUndefined && MaskHasUndefined(run, mask);

	const int width = withUndefined ? run.GetBitCount() : run.GetValueCount();
	for (int piece = 0; 32 * piece < width; ++piece) {
		if ((GetPiece(words, run, piece) & mask[piece] & LowBits(width - 32 * piece)) != 0)
			return true;
	}
	return false;
}

bool CGrammarValueSet::IntersectCategoryWithBits(TGrammarCategory category, const std::uint32_t* mask,
                                                 TUndefinedValue undefined)
{
	const CRun& run = GetCategoryTable().GetRun(category);
	const bool withUndefined = undefined == TUndefinedValue::Included;
	if (IsShortRun(run)) [[likely]] {
		const std::uint32_t meant = ShortRunMaskOf(run, withUndefined);
		const std::uint32_t old = words.Words()[RunWord(run)];
		// Bits that are allowed, meant and missing from the mask. With 0110 allowed and 0010 in
		// the mask, 0100 is lost; an undefined value that isn't meant can't get in here.
		const std::uint32_t lost = old & meant & ~(mask[0] << run.GetFirstBit() % 32);
		if (lost != 0)
			words.OwnWords()[RunWord(run)] = old & ~lost;
		return (old & meant & ~lost) != 0;
	}
	if (!run.IsPresent())
		return withUndefined && MaskHasUndefined(run, mask);

	const int width = withUndefined ? run.GetBitCount() : run.GetValueCount();
	std::uint32_t left = 0;
	for (int piece = 0; 32 * piece < width; ++piece) {
		const std::uint32_t meant = LowBits(width - 32 * piece);
		// Or-ing in ~meant lets the undefined value through when it is ignored: with 40 values it
		// is bit 8 of piece 1, above the 8 meant bits. It then stays out of left.
		const std::uint32_t values = GetPiece(words, run, piece) & (mask[piece] | ~meant);
		SetPiece(words, run, piece, values);
		left |= values & meant;
	}
	return left != 0;
}

bool CGrammarValueSet::ExcludeCategoryBits(TGrammarCategory category, const std::uint32_t* mask)
{
	const CRun& run = GetCategoryTable().GetRun(category);
	if (!run.IsPresent())
		return !MaskHasUndefined(run, mask);

	std::uint32_t left = 0;
	for (int piece = 0; piece < PieceCount(run); ++piece) {
		const std::uint32_t values = GetPiece(words, run, piece) & ~mask[piece];
		SetPiece(words, run, piece, values);
		left |= values;
	}
	return left != 0;
}

bool CGrammarValueSet::CategoryHasValuesOutsideBits(TGrammarCategory category, const std::uint32_t* mask) const
{
	// Gives the answer that ExcludeCategoryBits would give for the same mask, without changing the
	// set.
	const CRun& run = GetCategoryTable().GetRun(category);
	if (!run.IsPresent())
		return !MaskHasUndefined(run, mask);

	for (int piece = 0; piece < PieceCount(run); ++piece) {
		if ((GetPiece(words, run, piece) & ~mask[piece]) != 0)
			return true;
	}
	return false;
}
