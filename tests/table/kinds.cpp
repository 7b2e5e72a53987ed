// What each kind of column shows, and how it is edited.
#include "tests/table/sample_table.h"

#include "table/column_kinds.h"
#include "table/currency_stamps.h"
#include "table/date_editor.h"
#include "table/date_stamps.h"
#include "table/inspection.h"
#include "table/spin_stamp.h"

#include "base/values/date.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>

namespace client {
namespace {

// One table holds seven editable columns, and the steps build on each other: a later expectation
// often relies on the value that an earlier step has left in the cell. Column 0 holds the row
// numbers, so the inserted columns count from 1.
TEST(TableKinds, DatesAmountsAndNumbersAreEdited)
{
    const TestStage stage;
    RegisterControls();
    // The same reference serves two kinds of format. In column 7 it selects the mask ##-##, in
    // column 2 it selects CHF instead of EUR.
    constexpr int32_t kMask = 7;
    class C_Kinds : public C_Gui_Table
    {
        C_StringU MakeDateFormat(int32_t formatRef, uint16_t) const override
        {
            return formatRef == kMask ? u"##-##" : u"";
        }
        C_CurrencyFormat MakeCurrencyFormat(int32_t formatRef) const override
        {
            C_CurrencyFormat format;
            format.symbol = formatRef == kMask ? u"CHF" : u"EUR";
            return format;
        }
    } table;
    table.options.margins = {2, 2, 2, 2};
    table.InsertColumn(u"Day", std::make_unique<C_Gui_TabStampDatum>(table), 90);
    table.InsertColumn(u"Price", std::make_unique<C_Gui_TabStampCurrencyEdit>(table), 90);
    auto pieces = std::make_unique<C_Gui_TabStampNumEditSpin>(table);
    // The column takes ownership below, but the object stays where it is. The reference therefore
    // remains valid as long as the column lives, and the test uses it to move the buttons later.
    C_Gui_TabStampNumEditSpin& spin = *pieces;
    spin.hasButtonsInCells = true;
    table.InsertColumn(u"Pieces", std::move(pieces), 70);
    table.InsertColumn(u"Choice", std::make_unique<C_Gui_TabStampRadioButton>(table), 50);
    table.InsertColumn(u"Any", std::make_unique<C_Gui_TabStampTypeless>(table), 90);
    table.InsertColumn(u"Text", std::make_unique<C_Gui_TabStampMaskEdit>(table), 90);
    table.InsertColumn(u"Code", std::make_unique<C_Gui_TabStampMaskEdit>(table), 90);
    table.SetRowCount(3);
    table.GetField(7, 0)->SetFormatRef(kMask);
    table.GetField(7, 0)->SetText(u"12-34");
    AsDateCell(table.GetField(1, 0))->SetDate(C_DateTime(C_Date::FromYmd(2026, 12, 24), 0, 0, 0).ToDouble(false));
    AsCurrencyCell(table.GetField(2, 0))->SetValue(12.5);
    table.SetNumberCellValue(3, 0, 7);
    for (const int32_t type : {2, 257, 4098}) {
        // Each cell type gets a row of its own in column 5: 2 goes to row 0, 257 to row 1 and 4098
        // to row 2. The expectations below depend on this order.
        const int32_t row = type == 2 ? 0 : type == 257 ? 1 : 2;
        table.GetColumn(5)->EnsureFieldType(row, type)->SetCellType(type);
    }
    table.GetField(5, 2)->SetText(u"a list");
    table.CreateEx(0, nullptr, u"Kinds", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 440, 120, 0, 0);
    Screen().Run();
    const auto text = [&](int32_t column, int32_t row) {
        return Utf8FromWide(table.GetCellText(column, row).GetView());
    };
    EXPECT_EQ(text(1, 0), "24.12.26");
    EXPECT_EQ(text(1, 1), "") << "dates begin empty";
    EXPECT_EQ(text(2, 0), "12,50 EUR");
    EXPECT_EQ(text(5, 1), "0");

    table.SetFocus();
    table.GetSelection().SetCurrent(1, 0, {});
    // Return opens the editor on the day, Up turns 24 into 25, and Tab stores the date and goes on
    // to Price. That is why the 3 typed next lands in column 2 without another SetCurrent.
    Screen().Key(VK_RETURN).Key(VK_UP).Key(VK_TAB);
    EXPECT_EQ(text(1, 0), "25.12.26") << "arrows change the part of the date";
    Screen().Type(u"3").Key(VK_RETURN);
    EXPECT_EQ(text(2, 0), "3,00 EUR");
    table.GetSelection().SetCurrent(1, 0, {});
    // Ctrl+Page Down is not a key for the date editor. It has to end the editing, not change the
    // date, which is still 25.12.26 in the loop further down.
    Screen().Key(VK_RETURN).Key(VK_NEXT, {VK_CONTROL});
    EXPECT_FALSE(table.GetEdit().GetWindow()) << "the key leads on";
    table.GetSelection().SetCurrent(2, 0, {});
    const CRect cell = table.GetCellRect(3, 0);
    // The point lies 8 pixels inside the right edge, where the arrow buttons are. The height
    // chooses the button: near the top counts up, near the bottom counts down. Two quick clicks on
    // one spot are a double click for Windows, so the wait keeps them apart.
    const auto click = [&](int32_t y) { Screen().Click(POINT{cell.right - 8, y}).Wait(1000); };
    // With the buttons in the cell, the first click already counts: 7 + 1 + 1 - 1 = 8.
    click(cell.top + 3);
    click(cell.top + 3);
    click(cell.bottom - 3);
    EXPECT_EQ(text(3, 0), "8");
    spin.hasButtonsInCells = false; // then the editor has the buttons
    // Now the buttons belong to the editor, so the first click merely opens it and the value stays
    // 8. The second click hits the button and gives 9.
    click(cell.top + 3);
    ASSERT_TRUE(table.GetEdit().GetWindow());
    click(cell.top + 3);
    // The cell is read while the editor is still open, so a click on the button must store its
    // result without waiting for Return.
    EXPECT_EQ(text(3, 0), "9") << "at once";
    EXPECT_TRUE(table.GetEdit().GetWindow());
    // The editor has to be closed before the cell gets a new value, so that the next click opens
    // it again with 2.5.
    Screen().Key(VK_ESCAPE);
    table.SetNumberCellValue(3, 0, 2.5);
    click(cell.top + 3);
    click(cell.top + 3);
    // Again one click opens and one counts: 2.5 becomes 3.5. The step keeps the fraction and does
    // not go to the next whole number.
    EXPECT_EQ(AsNumberCell(table.GetField(3, 0))->GetValue(), 3.5) << "by one";
    Screen().Key(VK_ESCAPE).Type(u"25").Key(VK_RETURN);
    EXPECT_EQ(text(3, 0), "25");
    table.GetField(6, 0)->SetText(u"Tea");
    table.GetSelection().SetCurrent(6, 0, {});
    // Home between the two pieces of typing makes them separate steps. The text grows from "Tea"
    // to "Tea time" to "Hot Tea time", and one Ctrl+Z removes just "Hot ", so Return stores "Tea
    // time".
    Screen().Key(VK_RETURN).Key(VK_END).Type(u" time").Key(VK_HOME).Type(u"Hot ").Key('Z', {VK_CONTROL}).Key(VK_RETURN);
    EXPECT_EQ(text(6, 0), "Tea time") << "texts go back step by step";
    // These are the values that the steps above have left in row 0. Any change up there has to be
    // repeated here.
    for (const auto& [column, value] : {std::pair(1, "25.12.26"), std::pair(2, "3,00 EUR"), std::pair(3, "25"),
                                        std::pair(6, "Tea time"), std::pair(7, "12-34")}) {
        table.GetSelection().SetCurrent(column, 0, {});
        // The 7 opens the editor and replaces the whole value at once. This replacement must be a
        // step that can be undone, although the editor did not exist before the key.
        Screen().Type(u"7").Key('Z', {VK_CONTROL}).Key(VK_RETURN);
        EXPECT_EQ(text(column, 0), value) << "Ctrl+Z brings back the value that a key has replaced";
    }
    table.GetSelection().SetCurrent(3, 0, {});
    // If the useless Ctrl+Z took away the selection that Return has made, the 8 would be added to
    // the old digits instead of replacing 25.
    Screen().Key(VK_RETURN).Key('Z', {VK_CONTROL}).Type(u"8").Key(VK_RETURN);
    EXPECT_EQ(text(3, 0), "8") << "a key replaces the value, also behind a Ctrl+Z that had nothing to take back";
    // Deleting all digits has to leave an empty cell, not a zero.
    Screen().Key(VK_RETURN).Key('A', {VK_CONTROL}).Key(VK_DELETE).Key(VK_RETURN);
    EXPECT_EQ(text(3, 0), "");
    table.GetField(2, 1)->SetFormatRef(kMask);
    AsCurrencyCell(table.GetField(2, 1))->SetValue(4);
    table.GetSelection().SetCurrent(2, 1, {});
    Screen().Key(VK_RETURN);
    ASSERT_TRUE(table.GetEdit().GetWindow());
    // The editor must use the format of its own cell. Row 0 of the same column shows EUR, while
    // this cell has the reference that gives CHF.
    EXPECT_EQ(table.GetEdit().GetWindow()->GetWindowText(), u"4,00 CHF");
    // This click does two things: it leaves the open amount editor and it sets the radio button in
    // the cell that it hits.
    Screen().Click(table.GetCellRect(4, 1).CenterPoint());
    EXPECT_EQ(text(4, 1), "1");
    Screen().Click(table.GetCellRect(5, 0).CenterPoint());
    EXPECT_EQ(text(5, 0), "1");
    // Pictures are written for people to look at and nothing is compared with them. Without the
    // environment variable the test leaves no files behind.
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/kinds.png", table.m_hWnd);
}

// Texts are aligned at the top, middle or bottom of rows of any height. They must not move when the editor opens.
TEST(TableKinds, EditingDoesNotMoveTheText)
{
    // The window has no border, so kWhole (5 * 90 + 10 = 460) is also the length of a pixel line
    // in the picture. findDigits relies on that to get from one line to the next.
    constexpr int kWidth = 90, kColumns = 5, kWhole = kColumns * kWidth + 10, kHigh = 60;
    const TestStage stage;
    RegisterControls();
    // Each combination gets a new table, so no editor or row height is left over from the one
    // before.
    const auto look = [&](int32_t alignment, int32_t textMode) {
        C_Gui_Table table;
        table.options.margins = {4, 2, 4, 2};
        table.options.textMode = textMode;
        table.SetRowNumbersShown(false);
        table.InsertColumn(u"Text", std::make_unique<C_Gui_TabStampMaskEdit>(table), kWidth);
        table.InsertColumn(u"Number", std::make_unique<C_Gui_TabStampNumEdit>(table), kWidth);
        table.InsertColumn(u"Amount", std::make_unique<C_Gui_TabStampCurrencyEdit>(table), kWidth);
        table.InsertColumn(u"Day", std::make_unique<C_Gui_TabStampDatum>(table), kWidth);
        table.InsertColumn(u"City", std::make_unique<C_Gui_TabStampMaskCombo>(table), kWidth);
        table.SetRowCount(4); // the last two rows show how the first two looked before
        for (int32_t row = 0; row < 4; ++row) {
            // All cells begin with a digit at the left, which is where findDigits looks. Rows 0
            // and 2 must have the same content, and so must rows 1 and 3, since they are compared
            // in pairs.
            table.GetField(1, row)->SetText(u"88");
            table.SetNumberCellValue(2, row, 88);
            AsCurrencyCell(table.GetField(3, row))->SetValue(88);
            AsDateCell(table.GetField(4, row))
                ->SetDate(C_DateTime(C_Date::FromYmd(2026, 8, 28), 0, 0, 0).ToDouble(false));
            table.GetField(5, row)->SetText(u"88");
            // Rows 1 and 3 are 60 high, rows 0 and 2 keep their normal height. So row + 2 always
            // has the height of the row that is edited, and both heights are tested.
            if (row & 1)
                table.GetRow(row)->SetFixedHeight(kHigh);
        }
        // None of the three alignments contains DT_CENTER or DT_RIGHT, so the texts stay at the
        // left edge, numbers and amounts included.
        for (int32_t column = 1; column <= kColumns; ++column)
            table.GetColumn(column)->GetEntry().cellAlignment = alignment;
        table.CreateEx(0, nullptr, u"Places", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, kWhole, 250, 0, 0);
        table.SetFocus();
        const auto findDigits = [&](int32_t column, int32_t row) { // the first and the last pixel row of the digits
            const CRect cell = table.GetCellRect(column, row);
            const std::vector<uint32_t> pixels = Screen().Pixels(table.m_hWnd);
            std::pair<int, int> lines{-1, -1};
            // The outermost line at the top and at the bottom is left out, so that a frame or grid
            // line there is not taken for a digit.
            for (int y = cell.top + 1; y < cell.bottom - 1; ++y) {
                const auto line = pixels.begin() + y * kWhole + cell.left;
                // The nine pixels from 5 to 13 behind the left edge are enough to meet the first
                // digit. The mask picks the green part, and a value below 0x70 counts as dark
                // text. The lines are kept relative to the top of the cell, because the two cells
                // compared lie at different heights.
                if (std::any_of(line + 5, line + 14, [](uint32_t pixel) { return (pixel & 0xFF00) < 0x7000; }))
                    lines = {lines.first < 0 ? y - cell.top : lines.first, y - cell.top};
            }
            return lines;
        };
        for (int32_t column = 1; column <= kColumns; ++column) {
            for (const int32_t row : {0, 1}) {
                table.GetSelection().SetCurrent(column, row, {});
                // End puts the caret behind the digits and drops the selection, which would change
                // their colours. A date editor begins on the day, so there Right goes on to the
                // next part and leaves the measured digits alone.
                Screen().Key(VK_RETURN).Key(column == 4 ? VK_RIGHT : VK_END);
                EXPECT_EQ(findDigits(column, row), findDigits(column, row + 2)) << "column " << column << ", " << row;
                // Escape closes the editor without storing, so the cell is unchanged when the next
                // one is measured.
                Screen().Key(VK_ESCAPE);
            }
        }
    };
    for (const int32_t alignment : {DT_TOP, DT_VCENTER, DT_BOTTOM}) {
        for (const int32_t textMode : {S_GridOptions::kOwnMode, S_GridOptions::kWordWrap}) {
            // The number tells the combinations apart in a failure message: DT_TOP is 0,
            // DT_VCENTER is 4 and DT_BOTTOM is 8, so DT_VCENTER gives 40 plus the text mode.
            SCOPED_TRACE(alignment * 10 + textMode);
            look(alignment, textMode);
        }
    }
}

// If the amounts were cut at the beginning, both would look like 91,50.
TEST(TableKinds, AmountsInNarrowColumnsAreCutAtTheEnd)
{
    // The window is exactly as wide as the column. A pixel line of the picture is therefore kWidth
    // long, and it belongs to the cell from end to end.
    constexpr int kWidth = 34;
    const TestStage stage;
    C_Gui_Table table;
    table.SetRowNumbersShown(false);
    table.InsertColumn(u"", std::make_unique<C_Gui_TabStampNumEdit>(table), kWidth)->GetEntry().cellAlignment =
        DT_RIGHT;
    table.SetRowCount(2);
    // The two numbers differ in their first digit alone. Right alignment would push just that
    // digit out of the narrow cell, and then both pictures would be equal.
    table.SetNumberCellValue(1, 0, 17777777);
    table.SetNumberCellValue(1, 1, 27777777);
    table.CreateEx(0, nullptr, u"Narrow", WS_POPUP | WS_VISIBLE, 0, 0, kWidth, 80, 0, 0);
    Screen().Run();
    const std::vector<uint32_t> pixels = Screen().Pixels(table.m_hWnd);
    const auto cell = [&](int32_t row) {
        const CRect rect = table.GetCellRect(1, row);
        // This copies whole pixel lines from the top of the cell to its bottom, so the comparison
        // covers all pixels of the two cells.
        return std::vector(pixels.begin() + rect.top * kWidth, pixels.begin() + rect.bottom * kWidth);
    };
    EXPECT_NE(cell(0), cell(1));
}

TEST(TableKinds, ACalendarDropsDownUnderDates)
{
    const TestStage stage;
    RegisterControls();
    C_Gui_Table table;
    table.options.margins = {2, 2, 2, 2};
    table.InsertColumn(u"Day", std::make_unique<C_Gui_TabStampDatum>(table, true), 110);
    table.SetRowCount(3);
    const C_Date christmas = C_Date::FromYmd(2026, 12, 24);
    // The time of 18:00 is there to be lost: choosing another day in the calendar must replace the
    // date and keep the time.
    AsDateCell(table.GetField(1, 0))->SetDate(C_DateTime(christmas, 18, 0, 0).ToDouble(false));
    table.CreateEx(0, nullptr, u"Dates", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 20, 20, 240, 120, 0, 0);
    table.SetFocus();
    Screen().Run();

    const CRect day = table.GetCellRect(1, 0);
    // GetCellRect counts from the corner of the table, but the click needs a point on the screen.
    // The window stands at 20, 20, hence the added 20; tables at 0, 0 need no such step.
    Screen().Click(POINT{20 + day.right - 8, 20 + day.CenterPoint().y});
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/calendar.png");
    // In the calendar, Down goes to the same weekday one week later: December 24 becomes December
    // 31. Return takes that day and also closes the editor.
    Screen().Key(VK_DOWN).Key(VK_RETURN);
    EXPECT_EQ(AsDateCell(table.GetField(1, 0))->GetDate(),
              C_DateTime(C_Date::FromYmd(2026, 12, 31), 18, 0, 0).ToDouble(false))
        << "a week later, at the same time";
    EXPECT_FALSE(table.GetEdit().GetWindow());

    // The digits go to the date editor although the calendar is open. They fill day, month and
    // year in turn without any separators: 05, 06, 2027.
    Screen().Key(VK_DOWN, {VK_MENU}).Type(u"05062027").Key(VK_RETURN);
    EXPECT_EQ(table.GetCellText(1, 0), u"05.06.27") << "typed beside the open calendar";
    table.GetSelection().SetCurrent(1, 1, {});
    Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_ESCAPE);
    EXPECT_EQ(table.GetCellText(1, 1), u"") << "no day was chosen";
    table.GetSelection().SetCurrent(1, 0, {});
    // The first Delete empties the date. The second finds nothing to delete, but the editor still
    // has to keep it, or the table would take it as a command.
    Screen().Key(VK_RETURN).Key(VK_DELETE).Key(VK_DELETE);
    EXPECT_TRUE(table.GetEdit().GetWindow()) << "the second Delete is not for the row";
    // With a date, an arrow changes the current part, as Up does in the first test. Without one,
    // Down leaves the editor, and the emptied date is stored.
    Screen().Key(VK_DOWN);
    EXPECT_FALSE(table.GetEdit().GetWindow()) << "an empty date has no part that the arrow could change";
    EXPECT_EQ(table.GetCellText(1, 0), u"");
}

// The editor of an empty cell proposes a value, which only counts when the user accepts it.
TEST(TableKinds, ListsProposeValuesForEmptyCells)
{
    const TestStage stage;
    RegisterControls();
    C_Gui_Table table;
    table.options.margins = {2, 2, 2, 2};
    table.InsertColumn(u"Day", std::make_unique<C_Gui_TabStampDateCombo>(table), 90);
    table.InsertColumn(u"Price", std::make_unique<C_Gui_TabStampCurrencyCombo>(table), 90);
    table.InsertColumn(u"Size", std::make_unique<C_Gui_TabStampNumCombo>(table, true), 90);
    C_StringU day;
    // Lists of dates hold packed dates written as decimal numbers, and the entries of a list are
    // separated by line breaks. The column shows such an entry as a date.
    day.Format(u"%d", C_Date::FromYmd(2026, 12, 24).ToPacked());
    table.GetColumn(1)->GetStamp().AsButtonStamp()->SetEntries(day);
    table.GetColumn(2)->GetStamp().AsButtonStamp()->SetEntries(u"10\n20");
    table.GetColumn(3)->GetStamp().AsButtonStamp()->SetEntries(u"small\nlarge");
    table.GetColumn(3)->GetStamp().backColour = 0xD0F0FF;
    table.SetRowCount(3);
    // NAN stands for an amount that is not there. It shows as an empty text, whereas 0 would show
    // as 0,00 EUR.
    AsCurrencyCell(table.GetField(2, 0))->SetValue(NAN);
    // This cell has a number and a text at the same time. The editor shows the text, and the
    // number must survive the editing unchanged.
    table.SetNumberCellValue(3, 0, 2);
    table.GetField(3, 0)->SetText(u"large");
    table.CreateEx(0, nullptr, u"Lists", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 300, 120, 0, 0);
    table.SetFocus();
    const auto text = [&](int32_t column) { return Utf8FromWide(table.GetCellText(column, 0).GetView()); };
    for (const auto& [column, offered] : {std::pair{1, "24.12.26"}, std::pair{2, "0,00 EUR"}}) {
        table.GetSelection().SetCurrent(column, 0, {});
        // Return opens the editor with its proposal, and the click elsewhere leaves it. Since the
        // user has not accepted anything, the cell stays empty. The height depends on the column,
        // so the two clicks do not hit the same point.
        Screen().Key(VK_RETURN).Click(POINT{250, 90 + 10 * column});
        EXPECT_EQ(text(column), "");
        if (column == 1) {
            table.GetSelection().SetCurrent(column, 0, {});
            Screen().Type(u"31.2.2026").Key(VK_RETURN);
            EXPECT_EQ(text(column), "") << "no date was typed, so none is stored";
        }
        table.GetSelection().SetCurrent(column, 0, {});
        // The second Return accepts the proposal. For dates that is the first entry of the list,
        // for amounts it is zero, although the list offers 10 and 20.
        Screen().Key(VK_RETURN).Key(VK_RETURN);
        EXPECT_EQ(text(column), offered);
    }
    AsCurrencyCell(table.GetField(2, 1))->SetValue(10);
    table.GetSelection().SetCurrent(2, 1, {});
    // Down goes from 10 to 20, and the first Return puts 20 into the editor. The 5 is then typed
    // behind the amount and changes nothing. If the text were selected, the 5 would replace it and
    // the result would be 5.
    Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_DOWN).Key(VK_RETURN).Type(u"5").Key(VK_RETURN);
    EXPECT_EQ(AsCurrencyCell(table.GetField(2, 1))->GetValue(), 20) << "the caret is behind what was chosen";
    table.GetColumn(2)->GetStamp().AsButtonStamp()->SetEntries(u"0\n10");
    AsCurrencyCell(table.GetField(2, 2))->SetValue(NAN);
    table.GetSelection().SetCurrent(2, 2, {});
    // The same click elsewhere that drops a mere proposal must store a value chosen from the list,
    // even if that value equals the proposal of 0.
    Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_RETURN).Wait(1000).Click(POINT{250, 110});
    EXPECT_EQ(AsCurrencyCell(table.GetField(2, 2))->GetValue(), 0) << "what was offered and then chosen counts";
    table.GetSelection().SetCurrent(3, 0, {});
    Screen().Key(VK_RETURN);
    ASSERT_TRUE(table.GetEdit().GetWindow());
    EXPECT_EQ(table.GetEdit().GetWindow()->GetWindowText(), u"large");
    table.GetField(3, 0)->SetText(u"small");
    // A change of the cell does not have to reach an open editor by itself; RefreshEditor fetches
    // the new text.
    table.GetEdit().RefreshEditor();
    EXPECT_EQ(table.GetEdit().GetWindow()->GetWindowText(), u"small") << "the server has sent another text";
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/lists.png");
    Screen().Key(VK_ESCAPE);
    EXPECT_EQ(AsNumberCell(table.GetField(3, 0))->GetValue(), 2);

    table.InsertColumn(u"Pieces", std::make_unique<C_Gui_TabStampNumEdit>(table), 30);
    table.SetNumberCellValue(4, 0, 7);
    table.GetSelection().SetCurrent(4, 0, {});
    Screen().Key(VK_RETURN);
    ASSERT_TRUE(table.GetEdit().GetWindow());
    // The previous editor showed a text of the Size column. The new one must start with the
    // content of its own cell.
    EXPECT_EQ(table.GetEdit().GetWindow()->GetWindowText(), table.GetCellText(4, 0).GetView()) << "not the text before";
    Screen().Key(VK_ESCAPE);
    table.GetSelection().SetCurrent(1, 1, {});
    Screen().Key(VK_RETURN);
    // The cell is still empty, so a refresh could easily wipe out the proposal. It has to stay,
    // because the next Return accepts it.
    table.GetEdit().RefreshEditor(); // the server has sent other cells
    Screen().Key(VK_RETURN);
    EXPECT_EQ(table.GetCellText(1, 1), u"24.12.26") << "what was offered is still there";
    table.GetSelection().SetCurrent(1, 1, {});
    Screen().Key(VK_RETURN);
    // Here the cell had a date when the editor opened and loses it afterwards. Unlike the refresh
    // of a cell that was empty all along, this one must empty the editor and not bring the
    // proposal back.
    AsDateCell(table.GetField(1, 1))->SetDate(NAN);
    table.GetEdit().RefreshEditor();
    EXPECT_TRUE(std::isnan(table.GetEdit().GetDateEditor().GetDate())) << "the server has taken the date away";
}

TEST(TableKinds, ListsOfDatesAndNumbersGiveTheirValue)
{
    const TestStage stage;
    RegisterControls();
    C_Gui_Table table;
    table.InsertColumn(u"Day", std::make_unique<C_Gui_TabStampDateCombo>(table), 90);
    table.InsertColumn(u"Size", std::make_unique<C_Gui_TabStampNumCombo>(table), 90);
    table.SetRowCount(1);
    table.CreateEx(0, nullptr, u"Lists", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 300, 120, 0, 0);
    table.SetFocus();
    const int32_t day = C_Date::FromYmd(2026, 12, 24).ToPacked();
    C_StringU days;
    days.Format(u"%d\n%d", day, C_Date::FromYmd(2026, 12, 25).ToPacked());
    const std::pair<C_StringU, C_StringU> cases[] = {{days, u"25.12.26"}, {u"10\n20", u"20"}};
    // The column counts along with the cases and is raised in the last line of the loop, after its
    // last use. EXPECT_EQ evaluates its arguments once, so it goes up by one per case.
    for (int32_t column = 1; const auto& [entries, chosen] : cases) {
        table.GetColumn(column)->GetStamp().AsButtonStamp()->SetEntries(entries);
        AsValueCell(table.GetField(column, 0))->SetValue(column == 1 ? day : 10);
        table.GetSelection().SetCurrent(column, 0, {});
        // The cell holds the first entry, so Down reaches the second. The first Return takes it
        // into the editor and the second stores it in the cell.
        Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_DOWN).Key(VK_RETURN).Key(VK_RETURN);
        EXPECT_EQ(table.GetCellText(column++, 0), chosen);
    }
}

// The server decides what becomes of such a choice.
TEST(TableKinds, ListsWithoutATextFieldOnlyReportWhatIsChosen)
{
    struct Reporting : C_Gui_Table
    {
        void OnEditorValueChosen(int32_t, int32_t, int32_t item, const C_StringU&) override { chosen = item; }
        // -1 means that nothing was reported. Entries count from 0, so the second one is reported
        // as 1.
        int32_t chosen = -1;
    };
    const TestStage stage;
    RegisterControls();
    Reporting table;
    // The true asks for a list without a text field.
    table.InsertColumn(u"Day", std::make_unique<C_Gui_TabStampDateCombo>(table, true), 90);
    table.InsertColumn(u"Price", std::make_unique<C_Gui_TabStampCurrencyCombo>(table, true), 90);
    table.InsertColumn(u"Size", std::make_unique<C_Gui_TabStampNumCombo>(table, true), 90);
    table.SetRowCount(1);
    table.CreateEx(0, nullptr, u"Lists", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 300, 120, 0, 0);
    table.SetFocus();
    for (const int32_t column : {1, 2, 3}) {
        const int32_t first = column == 1 ? C_Date::FromYmd(2026, 12, 24).ToPacked() : 10;
        C_StringU entries;
        entries.Format(u"%d\n%d", first, first + 1);
        table.GetColumn(column)->GetStamp().AsButtonStamp()->SetEntries(entries);
        AsValueCell(table.GetField(column, 0))->SetValue(first);
        table.GetSelection().SetCurrent(column, 0, {});
        Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_DOWN).Key(VK_RETURN).Key(VK_RETURN);
        // The exchange also resets the member, so a report from one column cannot pass for one
        // from the next.
        EXPECT_EQ(std::exchange(table.chosen, -1), 1) << column;
        // Nothing but the report may happen: the cell keeps its old value until somebody else
        // changes it.
        EXPECT_EQ(AsValueCell(table.GetField(column, 0))->GetValue(), first) << column;
    }
}

TEST(TableKinds, ListsOpenBesideWhatIsBeingTyped)
{
    const TestStage stage;
    RegisterControls();
    C_Gui_Table table;
    table.InsertColumn(u"Size", std::make_unique<C_Gui_TabStampMaskCombo>(table), 90);
    table.GetColumn(1)->GetStamp().AsButtonStamp()->SetEntries(u"small\nmedium\nlarge");
    table.SetRowCount(3);
    table.CreateEx(0, nullptr, u"Sizes", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 300, 120, 0, 0);
    table.SetFocus();
    Screen().Run();
    const CRect cell = table.GetCellRect(1, 0);
    for (const bool byMouse : {false, true}) {
        table.GetSelection().SetCurrent(1, 0, {});
        // The letters open the editor themselves. The list is opened afterwards, and that must
        // neither drop nor complete what has been typed so far.
        Screen().Wait(1000).Type(u"me");
        if (byMouse)
            Screen().Click(POINT{cell.right - 8, cell.CenterPoint().y});
        else
            Screen().Key(VK_DOWN, {VK_MENU});
        ASSERT_TRUE(table.GetEdit().IsDropDownOpen()) << (byMouse ? "by mouse" : "by key");
        EXPECT_EQ(table.GetEdit().GetWindow()->GetWindowText(), u"me");
        // The open list highlights the entry that begins with "me". The first Return takes
        // "medium" into the editor and the second stores it.
        Screen().Key(VK_RETURN).Key(VK_RETURN);
        EXPECT_EQ(table.GetCellText(1, 0), u"medium") << "which begins so";
        // One Escape has to close both the list and the editor. "la" would match "large", but
        // neither may reach the cell.
        Screen().Type(u"la").Key(VK_DOWN, {VK_MENU}).Key(VK_ESCAPE);
        EXPECT_FALSE(table.GetEdit().GetWindow());
        EXPECT_EQ(table.GetCellText(1, 0), u"medium") << "Escape takes back what was typed";
        // The list opens with "medium" highlighted, and then "mine" is typed, which matches no
        // entry. Return must store the typed text and not the old highlight.
        Screen().Key(VK_DOWN, {VK_MENU}).Type(u"mine").Key(VK_RETURN);
        EXPECT_EQ(table.GetCellText(1, 0), u"mine") << "what was highlighted first is none of it";
        // The second round has to begin with an empty cell like the first.
        table.GetField(1, 0)->SetText({});
    }
}

TEST(TableKinds, LettersSelectEntriesInListsWithoutATextField)
{
    struct Ways : C_Gui_Table
    {
        void OnEditorValueChosen(int32_t, int32_t, int32_t, const C_StringU& text) override { chosen = text; }
        C_StringU chosen;
    };
    const TestStage stage;
    RegisterControls();
    Ways table;
    table.InsertColumn(u"Way", std::make_unique<C_Gui_TabStampMaskCombo>(table, true), 90);
    table.GetColumn(1)->GetStamp().AsButtonStamp()->SetEntries(u"Post\nBicycle\nCar");
    table.SetRowCount(2);
    table.GetField(1, 0)->SetText(u"Post");
    table.CreateEx(0, nullptr, u"Ways", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 300, 120, 0, 0);
    table.SetFocus();
    table.GetSelection().SetCurrent(1, 0, {});
    // The mouse rests on the open list.
    Screen().Move(POINT{20, table.GetCellRect(1, 0).bottom + 10}).Type(u"c").Wait(1000);
    ASSERT_TRUE(table.GetEdit().GetWindow());
    // The letter opens the list and moves its highlight to "Car", while the field keeps showing
    // the value of the cell. The highlight must also withstand the resting mouse, or Return would
    // report the entry under the pointer.
    EXPECT_EQ(table.GetEdit().GetWindow()->GetWindowText(), u"Post") << "until something is chosen";
    Screen().Key(VK_RETURN);
    EXPECT_EQ(table.chosen, u"Car");
}

TEST(TableKinds, KeysChooseInOpenLists)
{
    struct Months : C_Gui_Table
    {
        void OnEditorValueChosen(int32_t, int32_t, int32_t, const C_StringU& text) override { chosen = text; }
        C_StringU chosen;
    };
    const struct
    {
        std::vector<int> keys;
        // An empty text means that no choice may be reported. The keys start from the open list
        // with "April" highlighted. A page is seven entries: from December (12) back to May (5),
        // from January (1) on to August (8). The J looks onwards from April and so finds June, not
        // January. Tab takes an entry if the keys have moved the highlight, but on its own it
        // takes nothing.
        const char16_t* chosen;
    } cases[] = {
        {{VK_DOWN, VK_RETURN}, u"May"},
        {{VK_UP, VK_RETURN}, u"March"},
        {{VK_HOME, VK_RETURN}, u"January"},
        {{VK_END, VK_RETURN}, u"December"},
        {{VK_END, VK_PRIOR, VK_RETURN}, u"May"},
        {{VK_HOME, VK_NEXT, VK_RETURN}, u"August"},
        {{'J', VK_SPACE}, u"June"},
        {{VK_DOWN, VK_ESCAPE}, u""},
        {{VK_DOWN, VK_TAB}, u"May"},
        {{VK_TAB}, u""},
    };
    for (const auto& [keys, chosen] : cases) {
        // Each case gets a new stage and table, so the member begins empty and no highlight is
        // left from the case before.
        const TestStage stage;
        RegisterControls();
        Months table;
        table.InsertColumn(u"Month", std::make_unique<C_Gui_TabStampMaskCombo>(table, true), 90);
        table.GetColumn(1)->GetStamp().AsButtonStamp()->SetEntries(
            u"January\nFebruary\nMarch\nApril\nMay\nJune\nJuly\nAugust\nSeptember\nOctober\nNovember\nDecember");
        table.SetRowCount(2);
        table.GetField(1, 0)->SetText(u"April");
        table.CreateEx(0, nullptr, u"Months", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 300, 120, 0, 0);
        table.SetFocus();
        table.GetSelection().SetCurrent(1, 0, {});
        // The arrows have moved the highlight here, but Escape ends that. If the list remembered
        // it when it opens again, Tab alone would report April in the last case.
        Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_UP).Key(VK_DOWN).Key(VK_ESCAPE); // this does not count any more
        Screen().Key(VK_DOWN, {VK_MENU});
        for (const int key : keys)
            Screen().Key(key);
        // A failure names the code of the first key and the number of keys, which together
        // identify the case.
        EXPECT_EQ(table.chosen, chosen) << keys.front() << ' ' << keys.size();
    }
}

TEST(TableKinds, TabChoosesNothingWhereTheMouseHasGoneOnFromTheKeys)
{
    struct Ways : C_Gui_Table
    {
        void OnEditorValueChosen(int32_t, int32_t, int32_t, const C_StringU& text) override { chosen = text; }
        C_StringU chosen;
    };
    const TestStage stage;
    RegisterControls();
    Ways table;
    table.InsertColumn(u"Way", std::make_unique<C_Gui_TabStampMaskCombo>(table, true), 90);
    table.GetColumn(1)->GetStamp().AsButtonStamp()->SetEntries(u"Post\nBicycle\nCar");
    table.SetRowCount(2);
    table.CreateEx(0, nullptr, u"Ways", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 300, 120, 0, 0);
    table.SetFocus();
    table.GetSelection().SetCurrent(1, 0, {});
    const CRect cell = table.GetCellRect(1, 0);
    // After these arrows alone, Tab would choose the highlighted entry, as Down and Tab do in the
    // test above. The mouse then moves onto the list and takes over the highlight, and an entry
    // that was merely pointed at is no choice.
    Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_DOWN).Key(VK_DOWN).Key(VK_DOWN);
    Screen().Move(POINT{cell.left + 20, cell.bottom + 8}).Key(VK_TAB);
    EXPECT_EQ(table.chosen, u"");
}

TEST(TableKinds, ArrowButtonsStopAtTheLimitOfTheCell)
{
    const TestStage stage;
    RegisterControls();
    struct : C_Gui_Table
    {
        C_Format MakeNumberFormat(int32_t, uint16_t) const override
        {
            C_Format format;
            // Two places allow 99 at most. From 98, the first step gives 99 and further ones must
            // not lead to 100.
            format.Set(u"##.", C_MultiString(), &GetCountryEntry(0));
            return format;
        }
    } table;
    auto made = std::make_unique<C_Gui_TabStampNumEditSpin>(table);
    C_Gui_TabStampNumEditSpin& spin = *made;
    table.InsertColumn(u"Pieces", std::move(made), 70);
    table.SetRowCount(1);
    table.SetNumberCellValue(1, 0, 98);
    table.CreateEx(0, nullptr, u"Pieces", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 140, 120, 0, 0);
    table.SetFocus();
    Screen().Run();
    for (const bool isInCell : {true, false}) { // the buttons are in the cell, or beside the editor
        spin.hasButtonsInCells = isInCell;
        const CRect cell = table.GetCellRect(1, 0);
        // The Return at the end of a round can leave an editor open, so Escape makes sure that
        // EditCell starts from a plain cell.
        Screen().Key(VK_ESCAPE);
        table.GetEdit().EditCell(1, 0);
        // Buttons in the cell are painted by the table, so the window at that point is the table
        // itself. Beside the editor, another window lies there. The table stands at 0, 0, so cell
        // and screen positions agree.
        EXPECT_EQ(WindowFromPoint({cell.right - 8, cell.top + 3}) == table.m_hWnd, isInCell);
        Screen().Key(VK_ESCAPE);
        // The second round starts with the 99 of the first. Its first click opens the editor and
        // the others press the button at the limit.
        for (int click = 0; click < 3; ++click)
            Screen().Click(POINT{cell.right - 8, cell.top + 3}).Wait(1000);
        Screen().Key(VK_RETURN);
        EXPECT_EQ(Utf8FromWide(table.GetCellText(1, 0).GetView()), "99");
    }
}

TEST(TableKinds, OnlyDigitsAndSignsBeginANewNumber)
{
    const TestStage stage;
    RegisterControls();
    C_Gui_Table table;
    table.InsertColumn(u"Pieces", std::make_unique<C_Gui_TabStampNumEdit>(table), 90);
    table.InsertColumn(u"Price", std::make_unique<C_Gui_TabStampCurrencyEdit>(table), 90);
    table.InsertColumn(u"Weight", FindColumnKind(0x1000004).makeStamp(table, 0), 90);
    table.SetRowCount(2);
    table.CreateEx(0, nullptr, u"Numbers", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 300, 120, 0, 0);
    table.SetFocus();
    // A letter or a space must not begin an editing that would wipe out the 12. In "a7" the letter
    // is ignored and the 7 begins the number. Parentheses make a number negative, so (5) gives -5.
    struct
    {
        const char16_t* typed;
        double pieces, price;
    } const cases[] = {{u"a", 12, 12}, {u" ", 12, 12}, {u"a7", 7, 7}, {u"7", 7, 7}, {u"-3", -3, -3}, {u"(5)", -5, -5}};
    const auto valueOf = [&table](int32_t column) {
        return column == 2 ? AsCurrencyCell(table.GetField(column, 0))->GetValue()
                           : AsNumberCell(table.GetField(column, 0))->GetValue();
    };
    for (const auto& [typed, pieces, price] : cases) {
        for (int32_t column = 1; column <= 3; ++column) {
            const bool isPrice = column == 2;
            // Each case begins with 12 again, so an unchanged 12 proves that the typed characters
            // were refused.
            if (isPrice)
                AsCurrencyCell(table.GetField(column, 0))->SetValue(12);
            else
                table.SetNumberCellValue(column, 0, 12);
            table.GetSelection().SetCurrent(column, 0, {});
            Screen().Type(typed).Key(VK_TAB);
            const double expected = column == 1 ? pieces : isPrice ? price : 12; // the last one is read-only
            EXPECT_EQ(valueOf(column), expected) << Utf8FromWide(typed) << " in column " << column;
        }
    }
    for (const int32_t column : {1, 2}) {
        const CRect cell = table.GetCellRect(column, 0);
        // The old number has to be selected after the double click, so that the 4 replaces it.
        // Otherwise the 4 would join the digits that are already there.
        Screen().Wait(1000).DoubleClick(POINT{cell.left + 10, cell.CenterPoint().y}).Type(u"4").Key(VK_TAB);
        EXPECT_EQ(valueOf(column), 4) << "the first click opens the editor, and the second one selects its number";
    }
}

TEST(Table, FindsRowsByTheirTexts)
{
    const TestStage stage;
    Orders orders(20, 0, 0, false);
    // The key is taken before anything changes. It holds the texts of row 7 as they were at that
    // time.
    const C_StringA key = GetRowText(orders, 7);
    EXPECT_EQ(FindRowByValues(orders, key), 7);
    orders.SetNumberCellValue(Orders::kAmount, 7, 12);
    EXPECT_EQ(FindRowByValues(orders, key), -1);
    // The changed amount no longer fits the key. Naming the column and its former text lets the
    // search find the row all the same. The column is given one lower than its number in the
    // table.
    EXPECT_EQ(FindRowByValues(orders, key, Orders::kAmount - 1, u"5398"), 7) << "the former value of what was changed";
    // Row 0 is the captions, so row 2 here is row 1 of the table. Column -1 asks for a whole row.
    // A row behind the end gives the whole column with its caption, but together with column -1 it
    // gives nothing, and so does row -1.
    const std::tuple<int32_t, int32_t, const char16_t*> lists[] = {
        // by column and row, which count from the captions
        {-1, 0, u"{\"\", \"Number\", \"Customer\""},
        {-1, 2, u"{\"2\", \"A-00001\", \"Customer 7919\""},
        {Orders::kPaid, 99, u"{\"Paid\", \"1\", \"0\", \"0\", \"1\""},
        {Orders::kNumber, 2, u"A-00001"},
        {-1, 99, u""},
        {Orders::kNumber, -1, u""},
    };
    for (const auto& [column, row, texts] : lists) {
        const C_StringU found = GetCellTexts(orders, column, row);
        // Any text has the empty text as its prefix, so an empty expectation needs a check of its
        // own.
        EXPECT_TRUE(*texts ? found.HasPrefix(texts) : found.IsEmpty()) << row << ": " << Utf8FromWide(found.GetView());
    }
    // The result counts from the captions as well: A-00001 is in row 2, so A-00003 is in row 4.
    EXPECT_EQ(FindRowsByTexts(orders, {u"A-00003", u"K\u00f6ln"}), u"4");
}

} // namespace
} // namespace client
