// The records in which the server sends the look of cells, and what a cell takes from them.

#include "table_elements/style_data.h"

#include "base/records/buffer.h"

#include <gtest/gtest.h>

using namespace client;

namespace style_data_test {

// Checks how a set of cell styles is put together with setters or read from the server's records,
// and how a cell's style is completed from that of its row. Entries are found by row and column,
// with one special column number for the whole row. Write builds a record from plain numbers, and
// Read applies it to a set that may already have styles.
constexpr int32_t kNow = 1021, kEnd = -2, kRow = C_FLib__WSTI::kWholeRow;

void Write(C_Buffer& buffer, std::initializer_list<int32_t> values)
{
    for (const int32_t value : values)
        buffer.WriteInt32(value);
    buffer.WriteBoolByte(false); // no changes of hidden rows
}

// Reads from a copy, because reading uses a buffer up. A record with numbers left over is an
// error, as the reader must have understood the whole layout.
C_FLib__WSTI& Read(C_FLib__WSTI& styles, const C_Buffer& record)
{
    C_Buffer reader = record;
    styles.Read(reader, kNow);
    EXPECT_TRUE(reader.IsRecordUsedUp());
    return styles;
}

TEST(TableStyles, CanBePutTogetherByHand)
{
    using Styles = C_FLib__WSTI;
    constexpr int32_t kColumn = 301;
    Styles styles;
    const auto flags = [&](int32_t row) { return styles.FindEntry(kColumn, row)->flags; };
    styles.SetTextColor(kColumn, 4, 0xFF);
    EXPECT_EQ(flags(4), 0x402000u);
    styles.SetBoolean(Styles::Boolean::ReadOnly, kColumn, 4, true);
    EXPECT_EQ(flags(4), 0x402901u);
    // Only the lowest bit goes; 0x900 stays, so a cell set to false still differs from one that
    // was not set.
    styles.SetBoolean(Styles::Boolean::ReadOnly, kColumn, 4, false);
    EXPECT_EQ(flags(4), 0x402900u);
    styles.SetBorder(kColumn, 5, 0, 0xFD000005, 2);
    styles.SetBorder(kColumn, 5, 1, 0x0000AA, 3);
    EXPECT_EQ(*styles.FindEntry(kColumn, 5)->borders,
              (Styles::Borders{static_cast<int32_t>(0xFD020005), 0x30000AA, 0, 0}));
    EXPECT_EQ(flags(5), 0x8040000u);

    styles.ClearTextColors();
    EXPECT_EQ(styles.GetRow(4), nullptr) << "nothing is left of it";
    EXPECT_EQ(styles.GetDroppedRows(), std::set<int32_t>{4});
    styles.ClearBorders();
    EXPECT_EQ(flags(5), 0x8000000u) << "a peer has to hear that they are gone";
}

TEST(TableStyles, CellsTakeFromTheirRowWhatTheyLeaveOpen)
{
    constexpr auto kText = C_FLib__WSTI::kHasTextColour, kBack = C_FLib__WSTI::kHasBackColour;
    C_Buffer record;
    // Cell 301 of row 4 sets only the text colour, the whole row both colours. Then come the
    // colours in that order: 0xFF for the cell, 0xAA and 0xBB for the row. So the cell keeps 0xFF
    // and takes 0xBB from the row.
    Write(record, {0, 4, -1, 301, kText, kRow, kText | kBack, kEnd, 0xFF, 0xAA, 0xBB, kEnd});
    C_FLib__WSTI styles;
    Read(styles, record);

    const auto* row = styles.FindEntry(kRow, 4);
    const auto* cell = styles.FindEntry(301, 4);
    ASSERT_TRUE(row && cell);
    EXPECT_EQ(cell->GetTextColor(row), 0xFF);
    EXPECT_EQ(cell->GetBackColor(row), 0xBB);
    EXPECT_EQ(cell->GetFontId(row), -1);
    EXPECT_EQ(styles.FindEntry(302, 4), row);
    EXPECT_EQ(styles.FindEntry(301, 5), nullptr);
}

TEST(TableStyles, RowsGoWhenTheServerDropsThem)
{
    // Both numbers can end a list of rows.
    for (const int32_t end : {-1, -2}) {
        C_FLib__WSTI styles;
        C_Buffer three, dropping, reset;
        Write(three, {0, 1, 7, kEnd, 2, 7, kEnd, 3, 7, kEnd, end});
        EXPECT_EQ(Read(styles, three).GetStyleRows().size(), 3u);
        // Drops two rows, 1 and 9. Only row 1 was there, so three become two, yet both count as
        // dropped.
        Write(dropping, {2, 1, 9, end});
        EXPECT_EQ(Read(styles, dropping).GetStyleRows().size(), 2u);
        EXPECT_EQ(styles.GetDroppedRows(), (std::set<int32_t>{1, 9}));
        Write(reset, {-2, end});
        EXPECT_TRUE(Read(styles, reset).GetStyleRows().empty());
        EXPECT_TRUE(styles.WasReset());
    }
}

} // namespace style_data_test
