/*
 * Writes codes and shared marks into scattered cells of a growing table, then reads all of them
 * back as one string to see that no cell disturbed another.
 */
#include "syntax/rough/SlotFillerTable.h"

#include <gtest/gtest.h>

TEST(SlotFillerTable, CellsKeepApartWhileItGrows)
{
	using enum TFillerCode;
	CSlotFillerTable table(3); // odd: rows share bytes
	table.SetCode(0, 2, Attached);
	table.MarkShared(0, 2);
	table.MarkShared(1, 0);
	table.SetCode(1, 0, BelowQualityThreshold);
	table.SetCode(4, 2, Impossible);
	table.UnmarkShared(0, 2);
	table.ReplaceCode(BelowQualityThreshold, EllipsisFailed);

	std::string cells;
	for (int row = 0; row < 6; ++row) {
		for (int column = 0; column < 3; ++column)
			cells +=
				std::to_string(static_cast<int>(table.GetCode(row, column))) + (table.IsShared(row, column) ? "s" : "");
		cells += " ";
	}
	// The mark on row 1 was set before its code and outlasts both SetCode and ReplaceCode. Row 5
	// was never written: it reads as zeros and adds no row.
	EXPECT_EQ(cells, "007 4s00 000 000 006 000 ");
	EXPECT_EQ(table.GetRowCount(), 5);

	table.SetCheckStamp(2, 7);
	EXPECT_EQ(table.GetCheckStamp(2), 7);
	EXPECT_EQ(table.GetCheckStamp(1), CSlotFillerTable::NeverChecked);
	EXPECT_EQ(table.GetCheckStamp(3), CSlotFillerTable::NeverChecked);
}
