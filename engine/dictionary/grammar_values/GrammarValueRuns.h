#pragma once

#include "dictionary/grammar_values/GrammarCategories.h"
#include "foundation/BitWords.h"

// The bits of one category inside a grammar value set, in pieces of up to 32, counted from the category's first value:
// so the pieces of a category in sets over different tables, and those of a mask, fit each other. Nearly every category
// is a single piece.

using CCategoryRun = CGrammarCategoryTable::CRun;

// The runs of one table, for a walk over its categories or those of another table of the dictionary.
class CCategoryRuns {
public:
	explicit CCategoryRuns(const CGrammarCategoryTable& table)
		: first(&table.GetRun(0)), count(table.GetCategoryNumberEnd())
	{
	}
	const CCategoryRun& operator[](TGrammarCategory category) const
	{
		return category < count ? first[category] : absent;
	}

private:
	const CCategoryRun* const first;
	const int count;

	static inline const CCategoryRun absent;
};

inline std::uint32_t LowBits(int count) { return count >= 32 ? ~0u : count <= 0 ? 0 : (1u << count) - 1; }

// Nearly every category: some bits, inside one word. Two of them are compared and copied by their mask there.
inline bool IsShortRun(const CCategoryRun& run) { return run.GetBitCount() - 1u < 31u; }
inline std::uint32_t ShortRunMask(const CCategoryRun& run)
{
	return ((1u << run.GetBitCount()) - 1) << run.GetFirstBit() % 32;
}
inline int RunWord(const CCategoryRun& run) { return static_cast<std::uint32_t>(run.GetFirstBit()) / 32; }
// The values of one short run as they would lie in another.
inline std::uint32_t MoveShortRun(const std::uint32_t* words, const CCategoryRun& from, const CCategoryRun& to)
{
	const std::uint32_t common = (1u << std::min(from.GetBitCount(), to.GetBitCount())) - 1;
	return (words[RunWord(from)] >> from.GetFirstBit() % 32 & common) << to.GetFirstBit() % 32;
}

// Any run: the few long ones begin with a word, and the last of their words may hold more categories. Whether a test
// answers true for one of the words; it gets the word's index and the bits of the run in it.
template <class TTest>
[[gnu::always_inline]] inline bool AnyWordOfRun(const CCategoryRun& run, TTest test)
{
	int word = RunWord(run);
	int bitsLeft = run.GetBitCount();
	for (; bitsLeft > 32; bitsLeft -= 32) {
		if (test(word++, ~0u))
			return true;
	}
	return test(word, LowBits(bitsLeft) << run.GetFirstBit() % 32);
}

inline int PieceCount(const CCategoryRun& run) { return (run.GetBitCount() + 31) / 32; }
inline std::uint32_t PieceMask(const CCategoryRun& run, int piece) { return LowBits(run.GetBitCount() - 32 * piece); }

// Pieces beyond the run are empty.
inline std::uint32_t GetPiece(const CBitWords& words, const CCategoryRun& run, int piece)
{
	if (piece >= PieceCount(run))
		return 0;
	const auto firstBit = static_cast<std::uint32_t>(run.GetFirstBit());
	return words.Words()[firstBit / 32 + piece] >> firstBit % 32 & PieceMask(run, piece);
}

// Touches the words, which may be shared, only for a change.
inline void SetPiece(CBitWords& words, const CCategoryRun& run, int piece, std::uint32_t bits)
{
	const int word = run.GetFirstBit() / 32 + piece;
	const int shift = run.GetFirstBit() % 32;
	const std::uint32_t old = words.Words()[word];
	const std::uint32_t changed = (old & ~(PieceMask(run, piece) << shift)) | bits << shift;
	if (changed != old)
		words.OwnWords()[word] = changed;
}

// A category's value inside its piece; nothing inside the others.
inline std::uint32_t PieceBit(int piece, int value) { return value / 32 == piece ? 1u << value % 32 : 0; }
