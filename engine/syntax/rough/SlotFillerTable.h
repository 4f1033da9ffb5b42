#pragma once

#include "base/Containers.h"

#include <limits>

// How far the checks of one candidate for one slot have come. Those before Impossible are looked at again.
enum class TFillerCode : std::uint8_t {
	Unchecked,
	AgreementFailed,
	PunctuationFailed,
	ControlFailed,
	EllipsisFailed,
	BelowQualityThreshold,
	Impossible,
	Attached,
};

// The same for one left partner and one conjunction rule. BelowQualityThreshold is final until the next pass, which
// opens it again.
enum class TConjunctionCode : std::uint8_t {
	Unchecked = 0,
	SeparatorFailed = 1, // also a member of the chain further left that agrees
	GrammarPending = 3,
	Reopened = 4,
	BelowQualityThreshold = 5,
	Impossible = 6,
	Accepted = 7,
};

// What a rough constituent has found out about the others: a row for each of them, by its id, and a column for each
// slot or rule. Rows come into being when they are written to; a missing one reads as unchecked.
template <class TCode>
class CCandidateTable {
public:
	static constexpr std::int32_t NeverChecked = std::numeric_limits<std::int32_t>::min();

	CCandidateTable() = default;
	explicit CCandidateTable(int width) : width(width) {}

	int GetWidth() const { return width; }
	int GetRowCount() const { return rowCount; }

	TCode GetCode(int row, int column) const { return static_cast<TCode>(cell(row, column) & CodeMask); }
	void SetCode(int row, int column, TCode code) { write(row, column, CodeMask, static_cast<unsigned>(code)); }
	// Whether some cell of the row has the code.
	bool RowHasCode(int row, TCode code) const
	{
		for (int column = 0; column < width; ++column) {
			if (GetCode(row, column) == code)
				return true;
		}
		return false;
	}
	void ReplaceCode(TCode from, TCode to)
	{
		for (int row = 0; row < rowCount; ++row) {
			for (int column = 0; column < width; ++column) {
				if (GetCode(row, column) == from)
					SetCode(row, column, to);
			}
		}
	}

	// The second plane: the candidate fills the slot as a dependent that is shared with a conjunct.
	bool IsShared(int row, int column) const { return (cell(row, column) & SharedBit) != 0; }
	void MarkShared(int row, int column) { write(row, column, SharedBit, SharedBit); }
	void UnmarkShared(int row, int column) { write(row, column, SharedBit, 0); }

	// The graph's pass number at the last full check of the row.
	std::int32_t GetCheckStamp(int row) const
	{
		return row < static_cast<int>(checkStamps.size()) ? checkStamps[row] : NeverChecked;
	}
	void SetCheckStamp(int row, std::int32_t passNumber)
	{
		if (row >= static_cast<int>(checkStamps.size()))
			checkStamps.resize(row + 1, NeverChecked);
		checkStamps[row] = passNumber;
	}
	void ClearCheckStamps() { checkStamps.clear(); }

private:
	static constexpr unsigned CodeMask = 7;
	static constexpr unsigned SharedBit = 8;

	int width = 0;
	int rowCount = 0;
	CArray<std::uint8_t> cells; // two in a byte
	CArray<std::int32_t> checkStamps;

	std::size_t indexOf(int row, int column) const { return static_cast<std::size_t>(row) * width + column; }
	unsigned cell(int row, int column) const
	{
		if (row >= rowCount)
			return 0;
		const std::size_t index = indexOf(row, column);
		return cells[index / 2] >> index % 2 * 4;
	}
	void write(int row, int column, unsigned mask, unsigned bits)
	{
		if (row >= rowCount) {
			cells.resize((indexOf(row + 1, 0) + 1) / 2);
			rowCount = row + 1;
		}
		const std::size_t index = indexOf(row, column);
		const unsigned shift = index % 2 * 4;
		cells[index / 2] = static_cast<std::uint8_t>((cells[index / 2] & ~(mask << shift)) | bits << shift);
	}
};

using CSlotFillerTable = CCandidateTable<TFillerCode>;
using CConjunctionTable = CCandidateTable<TConjunctionCode>;
