// Columns as a server describes them: their values, formats, lists, pictures and widths, and what they report.

#include "tests/table_elements/table_run.h"

#include "base/values/country_entry.h"
#include "sample/box_picture.h"
#include "sample/elements/configuration_box.h"
#include "sample/elements/database_table.h"
#include "table_elements/box.h"
#include "table_elements/box_column.h"
#include "table_elements/column_element.h"

#include "platform/display/display.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace tables_test {

// A first click on a cell selects it and is reported in either column. What differs is the second
// click on the same cell, which only the column with kEveryClick reports.
TEST(Columns, ReportEachClickOnRequest)
{
    TableRun run(
        Form(kForm, "Shop")
            .Size(400, 300)
            .Add(sample::Table(kList, 2).At(0, 0, 300, 100))
            .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee"}).In(kList))
            .Add(sample::TextColumn(kName, "Name", 120, {"A", "B"}).In(kList).With(sample::TextColumn::kEveryClick)));
    // The second value is the number of reports expected for the repeated click: 0 in column 1, 1
    // in column 2.
    for (const auto& [column, answers] : {std::pair{1, 0}, std::pair{2, 1}}) {
        const POINT cell = run.Cell(column, 1);
        Screen().Wait(1000).Click(cell);
        // This takes the report of the first click out of the queue, so that the check below can
        // only be met by the second one.
        NextOf(run.server, COM_TAB_SelectionChanged);
        Screen().Wait(1000).Click(cell);
        EXPECT_EQ(NextOf(run.server, COM_TAB_SelectionChanged).code == COM_TAB_SelectionChanged, answers == 1)
            << column;
    }
}

// The events of a click on another cell, in their order.
TEST(Columns, ReportTheFocusBetweenCells)
{
    using sample::NumberColumn;
    // The two columns ask for different reports: the first only for leaving, the second for
    // selecting and leaving. That is why COM_SelectTrigger is expected just once, for the second.
    TableRun run(Form(kForm, "Stock")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 2).At(0, 0, 300, 200))
                     .Add(NumberColumn(kPieces, "Pieces", 100, {3, 4}).In(kList).Reports(NumberColumn::kLeaving))
                     .Add(sample::CheckColumn(kChosen, "Sold", 60, {false, false})
                              .In(kList)
                              .Reports(sample::CheckColumn::kSelecting | sample::CheckColumn::kLeaving)));
    run.Click(1, 0);
    // The 9 is typed without Return, so it is the click on the other cell that ends the edit. Its
    // COM_TAB_ContentChanged therefore has to come before the COM_OutTrigger of the cell that is
    // left.
    Screen().Type(u"9");
    run.Click(2, 1);
    Screen().Run();
    std::vector<int32_t> codes;
    std::vector<std::vector<int64_t>> left;
    // An event with code -1 means that nothing more has come within the wait, which ends the loop.
    for (S_Event event = run.server.NextEvent(200); event.code != -1; event = run.server.NextEvent(200)) {
        if (event.code == COM_OutTrigger)
            left.push_back(event.numbers);
        // Focus and cell position events are left out, because the list below is compared as a
        // whole and in order. COM_OutTrigger passes this filter as well, so it is in both lists:
        // its code here, its numbers in left.
        constexpr int32_t kFocus = 10;
        if (event.code != kFocus && event.code != COM_TAB_UpdateCurrentCellRect)
            codes.push_back(event.code);
    }
    EXPECT_EQ(codes, (std::vector<int32_t>{COM_TAB_SelectionChanged, COM_TAB_ContentChanged, COM_OutTrigger,
                                           COM_TAB_SelectionChanged, COM_TAB_ContentChanged, COM_SelectTrigger,
                                           COM_OutTrigger}));
    // The first number fits the row that is left, 0 and then 1. The third names kChosen for the
    // move to the check column and the table itself for the last report.
    EXPECT_EQ(left, (std::vector<std::vector<int64_t>>{{0, 0, kChosen, 0, 1}, {1, 1, kList, 0, 1}}));
}

TEST(Columns, WithoutACountryFollowTheClientsAndNotTheTables)
{
    // The format writes only the name of the month, so the language in use can be read directly
    // from the cell: diciembre is Spanish, décembre French.
    constexpr int32_t kDay = 300, kDayFormat = 5;
    const std::vector<C_DateTime> days{C_DateTime(C_Date::FromYmd(2026, 12, 24))};
    // A change is a flag and a function that writes its data. The font and the country are written
    // in this order, and the same change serves first the table and then the column.
    const sample::S_Change french{0x2000, [](C_Buffer& buffer) {
                                      buffer.WriteInt16(-1); // the font
                                      buffer.WriteInt16(sample::kFrench);
                                  }};
    const TestStage stage;
    // Two languages are sent, and the later one, Spanish, is expected to count.
    Server server(Commands()
                      .Language(sample::kFrench)
                      .Language(sample::kSpanish)
                      .Formats({{kDayFormat, "1MMMM"}})
                      .Show(Form(kForm, "Orders")
                                .Size(400, 300)
                                .Add(sample::Table(kList, 1).At(0, 0, 400, 200))
                                .Add(sample::DateColumn(kDay, "Month", 100, {}, kDayFormat).In(kList))));
    ClientRun run(server);
    // The table gets its French country in the same package as the column's date, yet the cell has
    // to stay Spanish, since the column has no country of its own.
    run.Take(Update(kForm).Set(kList, french).Set(kDay, sample::DateColumn::Cells(days, kDayFormat)));
    const auto& table = run.Find<C_Feme_Tabelle>(kList);
    EXPECT_EQ(Utf8FromWide(table.GetCellText(1, 0).GetView()), "diciembre");
    // No cells are sent with this change, so the date that is already there must be written anew
    // in the column's new language.
    run.Take(Update(kForm).Set(kDay, french));
    EXPECT_EQ(Utf8FromWide(table.GetCellText(1, 0).GetView()), "décembre") << "it has a country now";
}

TEST(Columns, ShowDatesAndAmountsInTheFormatsOfTheServer)
{
    constexpr int32_t kDay = 300, kPrice = 301, kDayFormat = 5, kPriceFormat = 6;
    const auto day = [](int32_t month, int32_t date) { return C_DateTime(C_Date::FromYmd(2026, month, date)); };
    // NAN stands for an empty cell, in dates as in amounts, and is expected to be shown as an
    // empty text.
    const C_DateTime none = C_DateTime::FromDouble(NAN);
    const TestStage stage;
    Server server(
        Commands()
            .Formats({{kDayFormat, "1dd.MM.yyyy"}, {kPriceFormat, "5<F><DECIMALDIGITS>3</DECIMALDIGITS></F>"}})
            .Show(Form(kForm, "Orders")
                      .Size(400, 300)
                      .Add(sample::Table(kList, 2).At(0, 0, 400, 200))
                      .Add(sample::DateColumn(kDay, "Day", 100, {day(12, 24), none}, kDayFormat).In(kList))
                      .Add(sample::AmountColumn(kPrice, "Price", 100, {12.5, NAN}, kPriceFormat).In(kList))
                      .Add(sample::ConfigurationBox(kBox, 2, 3).At(0, 200, 400, 100))
                      .Add(sample::DeliveryColumn(kChosen, "Ready", 100, {day(12, 24), none, day(2, 25)}, kDayFormat)
                               .In(kBox))
                      .Add(sample::PriceColumn(kName, "Price", 100, {NAN, 3, 12.5}, kPriceFormat).In(kBox))));
    ClientRun run(server);
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    const auto text = [&](int32_t column, int32_t row) {
        return Utf8FromWide(table.GetCellText(column, row).GetView());
    };
    EXPECT_EQ(text(1, 0), "24.12.2026");
    EXPECT_EQ(text(1, 1), "");
    // This is twelve and a half with the three decimals of the format and a decimal comma, not
    // twelve thousand five hundred.
    EXPECT_EQ(text(2, 0), "12,500 EUR");
    EXPECT_EQ(text(2, 1), "");

    const auto& box = run.Find<C_Feme_DBSKonfigBoxTable>(kBox);
    EXPECT_EQ(box.GetCellText(1, 0), u"24.12.2026");
    EXPECT_EQ(box.GetCellText(1, 1), u"");
    EXPECT_EQ(box.GetCellText(2, 0), u"");
    EXPECT_EQ(box.GetCellText(2, 2), u"12,500 EUR");
    const auto& ready = run.Find<C_Fe__KBColumnData>(kChosen);
    // The rows hold 24 December, nothing and 25 February. In rising order the empty row 1 comes
    // first, then February in row 2 and December in row 0.
    EXPECT_EQ(ready.BuildSortOrder(false), (std::vector<int32_t>{1, 2, 0}));

    // The change is only put in wait here; the client gets it with the answer to its next event.
    // Its format is 0 instead of kDayFormat, which is why the date below has the short form
    // 04.03.26.
    server.Send(Commands().Change(Update(kForm).Set(kDay, sample::DateColumn::Cells({none, day(3, 4)}, 0))));
    // The price in row 1 is empty, so the 7 becomes its whole content. The event carries the plain
    // number, while the cell shows it in the column's format as 7,000 EUR.
    Screen().Click(OnScreen(table.m_hWnd, table.GetCellRect(2, 1).CenterPoint())).Type(u"7").Key(VK_RETURN);
    const S_Event event = NextOf(server, COM_TAB_ContentChanged);
    EXPECT_EQ(event.element, kPrice);
    EXPECT_EQ(event.GetNumber(), 1);
    EXPECT_EQ(event.GetDouble(), 7);
    EXPECT_EQ(text(2, 1), "7,000 EUR");
    EXPECT_EQ(text(1, 0), "") << "the server answers with what waits for it";
    EXPECT_EQ(text(1, 1), "04.03.26");
}

TEST(Columns, WriteNumbersAsTheLanguageDoes)
{
    constexpr int32_t kPriceFormat = 6;
    constexpr int16_t kFrench = 33;
    const TestStage stage;
    Server server(Commands()
                      .Formats({{kPriceFormat, "465535"}}) // the currency of the user's own country
                      .Show(Form(kForm, "Orders")
                                .Size(400, 300)
                                .Add(sample::Table(kList, 1).At(0, 0, 400, 200))
                                .Add(sample::NumberColumn(kPieces, "Weight", 100, {12.5}).In(kList))
                                .Add(sample::ConfigurationBox(kBox, 1, 3).At(0, 200, 400, 100))
                                .Add(sample::PriceColumn(kName, "Price", 100, {12.5}, kPriceFormat).In(kBox))));
    ClientRun run(server);
    const auto& table = run.Find<C_Feme_Tabelle>(kList);
    const auto& box = run.Find<C_Feme_DBSKonfigBoxTable>(kBox);
    // Sends the commands, lets a heartbeat fetch them and handles what follows, then returns the
    // table's number and the box's price with a space between them. Both are read afresh on each
    // call, though no cell is sent again.
    const auto shown = [&](const Commands& commands) {
        server.Send(commands);
        run.Controller().SendHeartbeat(true);
        Screen().Run();
        return Utf8FromWide(table.GetCellText(1, 0).Concat(u" ").Concat(box.GetCellText(1, 0)).GetView());
    };

    C_Buffer countries;
    // The number of entries comes first, then the entries themselves.
    countries.WriteInt32(1);
    C_LaenderCache_Eintrag france(kFrench);
    // French numbers do not normally have a semicolon, so its appearance in a cell shows that this
    // entry is in use and not a built-in one.
    france.currencyDecimalSeparator = france.decimalSeparator = ';';
    france.currencyDecimals = 2;
    france.currencySign = "F";
    france.currencyCode = "FRF";
    france.WriteNested(countries);
    // Knowing the country changes nothing yet: the language is still the earlier one. Only the
    // next command, which switches to French, brings the semicolon and the F.
    EXPECT_EQ(shown(Commands().Ask(COM_OOB_UpdateLaenderCache, 1, countries)), "12.5 $12.50");
    EXPECT_EQ(shown(Commands().Language(kFrench)), "12;5 12;50F");

    C_Buffer change;
    // The count has to match the entries that the loop writes. Each consists of a name, the
    // country and the new value.
    change.WriteInt32(2);
    for (const char* separator : {"nds", "cds"}) {
        change.WriteStringA(separator);
        change.WriteInt16(kFrench);
        change.WriteStringU(u"'");
    }
    // The language is not sent again: a change to the country in use must reach the cells that are
    // already shown, the number as well as the price.
    EXPECT_EQ(shown(Commands().Raw(COM_ModifyLaenderCache, change)), "12'5 12'50F");

    C_Buffer mode;
    mode.WriteBoolByte(true);
    // The currency mode replaces the sign F by the code FRF, set off with a space, and leaves the
    // plain number alone.
    EXPECT_EQ(shown(Commands().Raw(COM_UpdateCurrencyMode, mode)), "12'5 12'50 FRF");
}

TEST(Columns, KeepTheirWidthOrShareTheRoom)
{
    // The first column keeps its 60 pixels, and the other two share what remains in the ratio of
    // 20 to 40. With 240 pixels left they would get 80 and 160.
    TableRun run(Form(kForm, "Stock")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 1).At(0, 0, 300, 200))
                     .Add(sample::TextColumn(kArticle, "Article", 60, {"Tea"}).In(kList).KeepsWidth())
                     .Add(sample::NumberColumn(kPieces, "Pieces", 20, {3}).In(kList))
                     .Add(sample::NumberColumn(kChosen, "Ordered", 40, {1}).In(kList)));
    const auto drag = [&](int32_t column) { // drags the column's right border by 20 pixels
        const CRect cell = run.table.GetCellRect(column, 0);
        // Five pixels above the first row is the header, where column borders can be dragged.
        const POINT border = OnScreen(run.table.m_hWnd, {cell.right, cell.top - 5});
        Screen().Drag(border, POINT{border.x + 20, border.y});
        return run.table.GetColumnWidth(column);
    };
    // Read before the drags, because the last check compares the dragged width with this one.
    // Column 1 refuses its drag, so the value still holds when column 2 is dragged.
    const int32_t shared = run.table.GetColumnWidth(2);
    EXPECT_NEAR(run.table.GetColumnWidth(3), 2 * shared, 2) << "by their widths";
    EXPECT_EQ(drag(1), 60);
    EXPECT_EQ(drag(2), shared + 20);
}

TEST(Columns, ReportTheShownWidths)
{
    TableRun run(Form(kForm, "Stock")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 1).At(0, 0, 300, 150).Reports(sample::Table::kColumnWidths))
                     .Add(sample::TextColumn(kArticle, "Article", 20, {"Tea"}).In(kList))
                     .Add(sample::NumberColumn(kPieces, "Pieces", 20, {3}).In(kList)));
    // One pixel inside the column's right edge and above the first row, so on the border in the
    // header.
    const auto border = [&](int32_t column) {
        const CRect cell = run.table.GetCellRect(column, 0);
        return OnScreen(run.table.m_hWnd, {cell.right - 1, cell.top - 5});
    };
    const auto expectWidthsToBeTold = [&](const char* after) {
        // The expected widths are those that the table has at this moment, so a report of widths
        // from before the room was shared again would fail.
        const std::vector<int32_t> widths{run.table.GetColumnWidth(1), run.table.GetColumnWidth(2)};
        EXPECT_EQ(NextOf(run.server, COM_Msk_UpdatePosSize).GetWidths(), widths) << after;
    };
    // Taken before either drag, so both use the border where it stood at first. A report caused by
    // the first drag would be ahead in the queue of the one expected from the second.
    const POINT last = border(2);
    // The drag begins below the rows and ends outside of the run.table.
    Screen().Drag(POINT{last.x - 50, 100}, POINT{last.x, 180});
    Screen().Drag(last, POINT{last.x - 50, last.y});
    expectWidthsToBeTold("after a drag that leaves room, which the columns share again");
    // The pause keeps this click apart from the drag. The next click follows without a pause, so
    // that the two count as a double click on the same border.
    Screen().Wait(1000).Click(border(1));
    expectWidthsToBeTold("after a click");
    Screen().Click(border(1));
    EXPECT_LT(run.table.GetColumnWidth(1), run.table.GetColumnWidth(2)) << "two clicks fit the column to what is in it";
    expectWidthsToBeTold("after two");
    // A recorded click on the caption reports the widths when no button state is given. With the
    // right button nothing may come, which NextOf tells by the code -1.
    for (const int32_t button : {0, +kRightButtonDown}) {
        S_ShortcutEntry step{.action = ShortcutAction::ChooseCell, .targetId = kArticle, .inputState = button};
        step.parameters.Add(u"-1"); // a caption
        ExecuteShortcutAction(run.table, step);
        EXPECT_EQ(NextOf(run.server, COM_Msk_UpdatePosSize).code, button ? -1 : int32_t{COM_Msk_UpdatePosSize});
    }
}

// Widths that the client has computed itself are sent, too, with the next package.
TEST(Columns, ReportCalculatedWidths)
{
    using Widths = std::map<int32_t, int32_t>; // by column
    const TestStage stage;
    // Both kinds of table are tried because their columns behave differently: in the one with
    // records they share the room, so fitting one also changes the other; in the plain one each
    // has its own width.
    for (const bool hasRecords : {false, true}) {
        Form form = Form(kForm, "Stock").Size(300, 200);
        if (hasRecords)
            form.Add(sample::DatabaseTable(kList, 0).At(0, 0, 300, 150))
                .Add(sample::DatabaseColumn(kArticle, "Article", 100).In(kList))
                .Add(sample::DatabaseColumn(kPieces, "Pieces", 60).In(kList));
        else
            form.Add(sample::Table(kList, 1).At(0, 0, 300, 150))
                .Add(sample::TextColumn(kArticle, "Article", 100, {"Tea"}).In(kList).HasOwnWidth())
                .Add(sample::NumberColumn(kPieces, "Pieces", 60, {3}).In(kList).HasOwnWidth());
        Server server(Commands().Show(form));
        ClientRun run(server);
        auto& table = run.Find<C_Feme_Tabelle>(kList);
        // Has the client write its reports and returns the widths in them by element. Records that
        // describe a cell are read through but not kept, as the next record begins only after
        // them.
        const auto told = [&] {
            Widths widths;
            C_Buffer written;
            run.Controller().WriteGeometryReports(written);
            C_Buffer reports = written; // read from its beginning
            // A read past the end gives -1, which is not the form's number and so ends the loop.
            while (reports.ReadInt32Or(-1) == kForm) {
                const int32_t element = reports.ReadInt32Or(0);
                const bool isCell = reports.ReadUInt16Or(0) == COM_TAB_UpdateCurrentCellRect;
                int32_t fields[6];
                for (int32_t& field : fields) {
                    // Records of a cell have one more byte before their fifth field. If it were
                    // not skipped, the rest of the buffer would be read out of step.
                    if (isCell && &field == fields + 4)
                        reports.ReadInt8Or(0);
                    field = reports.ReadInt32Or(0);
                }
                if (!isCell)
                    widths[element] = fields[2];
            }
            return widths;
        };
        const auto width = [&](int32_t column) { return table.GetHeader().GetEntry(column)->requestedWidth; };
        EXPECT_EQ(told(), Widths()) << "they are as the server wants them";
        run.Find<C_TableColumnElement>(kArticle).FitWidth(false);
        EXPECT_NE(width(1), 100);
        Widths changed{{kArticle, width(1)}};
        if (hasRecords)
            changed[kPieces] = width(2); // these columns share the room
        EXPECT_EQ(told(), changed);
        table.GetHeader().FitColumn(2); // like a double click on the column's border
        // The width of kArticle is expected again although only column 2 was fitted just now.
        // Reports stop once the server has set the widths itself, as the last check shows.
        EXPECT_EQ(told(), (Widths{{kArticle, width(1)}, {kPieces, width(2)}}));
        run.Take(Update(kForm).Place(kArticle, 0, 0, 80, 0).Place(kPieces, 0, 0, 90, 0));
        Screen().Run();
        EXPECT_EQ(width(1), 80);
        EXPECT_EQ(told(), Widths()) << "the server has set these";
    }
}

// A column in which each cell has its own kind, so that one column can hold texts, check boxes,
// numbers, pictures and lists side by side.
class MixedColumn : public sample::ColumnOf<MixedColumn>
{
public:
    static constexpr sample::S_EventFields kEvents[] = {{COM_TAB_ContentChanged, "ic"}};

    // These values are written to the client as they stand, so they must not be renumbered.
    enum Kind : int32_t {
        kNothing = 0,
        kText = 1,
        kCheck = 2,
        kPicture = 16,
        kNumber = 257,
        kPick = 4098,
        kChoose = 65538
    };

    explicit MixedColumn(const std::vector<int32_t>& kinds)
        : ColumnOf(kChosen, 32, "Value", 100, Cells(kinds), 0)
    {
    }
    // Writes three lists of equal length: the texts, the numbers, which are all 1, and the kinds.
    // Each row gets both a text and a number, and its kind decides which is shown. The ^n in the
    // text arrives as a line break.
    static sample::S_Change Cells(const std::vector<int32_t>& kinds, const std::string& text = "Oak^nor ash")
    {
        // The outer function copies kinds and text, because it may run after the arguments are
        // gone.
        return {0x40C00000, [kinds, text](C_Buffer& buffer) {
                    sample::WriteTexts(buffer, std::vector<std::string>(kinds.size(), text));
                    sample::WriteAll(buffer, kinds.size(), [&](size_t) { buffer.WriteDouble(1); });
                    sample::WriteNumbers(buffer, kinds);
                }};
    }
};

// Pictures in cells, and those that they show under the mouse; 0 is none.
class PictureColumn : public sample::ColumnOf<PictureColumn>
{
public:
    // The pictures are written as whole numbers and those under the mouse as doubles, in this
    // order. Both lists are copied into the function that writes them later.
    PictureColumn(std::vector<int32_t> pictures, std::vector<double> underMouse)
        : ColumnOf(kPieces, 4, "", 40,
                   {0x1400000,
                    [=](C_Buffer& buffer) {
                        sample::WriteNumbers(buffer, pictures);
                        sample::WriteDoubles(buffer, underMouse);
                    }},
                   0)
    {
    }
};

TEST(Columns, ShowTheirHoverPicturesUnderTheMouse)
{
    constexpr int32_t kRed = 300, kBlue = 301;
    const TestStage stage;
    Server server(Commands()
                      .Image(kRed, "red", sample::DrawOutlinedBox(0xFF0000, 16, 16))
                      .Image(kBlue, "blue", sample::DrawOutlinedBox(0x0000FF, 16, 16))
                      .Show(Form(kForm, "Shop")
                                .Size(300, 200)
                                .Add(sample::Table(kList, 2).At(0, 0, 300, 200))
                                .Add(sample::TextColumn(kArticle, "Article", 100, {"Tea", "Coffee"}).In(kList))
                                .Add(PictureColumn({kRed, 0}, {kBlue, kBlue}).In(kList))));
    ClientRun run(server);
    const auto& table = run.Find<C_Feme_Tabelle>(kList);
    const auto middle = [&](int32_t column, int32_t row) {
        return OnScreen(table.m_hWnd, table.GetCellRect(column, row).CenterPoint());
    };
    // A cell with a picture changes it only when the mouse is on that very cell: over the article
    // of row 0 it stays red. A cell without one shows its hover picture for the mouse anywhere in
    // its row, so row 1 turns blue from either column.
    const struct
    {
        int32_t column, row; // the cell with the mouse
        const char* pictures;
    } cases[] = {{1, 0, "red none "}, {2, 0, "blue none "}, {1, 1, "red blue "}, {2, 1, "red blue "}};
    for (const auto& c : cases) {
        Screen().Move(middle(c.column, c.row));
        std::string pictures;
        for (const int32_t row : {0, 1}) {
            const CRect cell = table.GetCellRect(2, row);
            // One pixel stands for the picture. Equal parts of red and blue, as in a white or grey
            // background, count as none.
            const COLORREF colour = Screen().Pixel(OnScreen(table.m_hWnd, {cell.left + 10, cell.CenterPoint().y}));
            pictures += GetRValue(colour) > GetBValue(colour)   ? "red "
                        : GetBValue(colour) > GetRValue(colour) ? "blue "
                                                                : "none ";
        }
        EXPECT_EQ(pictures, c.pictures) << c.column << ' ' << c.row;
    }
}

TEST(Columns, MayHoldCellsOfEachKind)
{
    TableRun run(Form(kForm, "Table")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 2).At(0, 0, 300, 200))
                     .Add(sample::EditColumn(kArticle, "Property", 100, {"Folds", "Wood"}).In(kList))
                     .Add(MixedColumn({MixedColumn::kCheck, MixedColumn::kText}).In(kList)));
    EXPECT_EQ(run.table.GetCellText(2, 1), u"Oak\nor ash");
    run.Click(2, 0);
    // The cell starts as checked, since its number is 1, so the click unchecks it.
    EXPECT_EQ(NextOf(run.server, COM_TAB_ContentChanged).numbers, (std::vector<int64_t>{0, 0})) << "the row, unchecked";

    // The kinds change from step to step in cells that are already shown, so whatever a cell had
    // for its earlier kind must go.
    for (const std::vector<int32_t>& kinds : {std::vector<int32_t>{MixedColumn::kNumber, MixedColumn::kCheck},
                                              {MixedColumn::kText, MixedColumn::kNumber},
                                              {MixedColumn::kText, MixedColumn::kNothing},
                                              {MixedColumn::kCheck, MixedColumn::kText}}) {
        run.Take(Update(kForm).Set(kChosen, MixedColumn::Cells(kinds)));
        Screen().Run();
        for (int32_t row = 0; row < 2; ++row) {
            const int32_t kind = kinds[static_cast<size_t>(row)];
            // A check box reads as 1, too, because its state is the same number.
            const char16_t* const number = kind == MixedColumn::kNothing ? u"" : u"1";
            EXPECT_EQ(run.table.GetCellText(2, row), kind == MixedColumn::kText ? u"Oak\nor ash" : number);
        }
        // The picture after the partial redraws must equal the one after everything is drawn anew.
        // A difference would mean that something of an earlier kind was left standing.
        const std::vector<uint32_t> partly = Screen().Pixels(run.Host());
        platform::RedrawWindow(run.Host(), nullptr, 0, platform::RDW_INVALIDATE | platform::RDW_ALLCHILDREN);
        EXPECT_TRUE(partly == Screen().Pixels(run.Host()));
        if (kinds[1] != MixedColumn::kNothing)
            continue;
        run.Click(2, 1);
        Screen().Type(u"7").Key(VK_RETURN);
        EXPECT_EQ(run.table.GetCellText(1, 1), u"Wood") << "a number where there is no cell is for no other cell";
    }

    const auto heightOf = [&run](int32_t kind) {
        // The text is empty here, so that a difference in height comes from the kind and not from
        // the second line of the usual text.
        run.Take(Update(kForm).Set(kChosen, MixedColumn::Cells({kind, kind}, "")));
        Screen().Run();
        return run.table.GetCellRect(2, 0).Height();
    };
    const int32_t height = heightOf(MixedColumn::kText);
    EXPECT_NE(heightOf(MixedColumn::kPicture), height);
    // The rows must also return to their first height once the pictures are gone.
    EXPECT_EQ(heightOf(MixedColumn::kText), height);

    const POINT cell = run.Cell(2, 1);
    for (const int32_t kind : {MixedColumn::kPick, MixedColumn::kChoose}) {
        run.Take(Update(kForm)
                     .Set(kChosen, MixedColumn::Cells({MixedColumn::kCheck, kind}))
                     .Set(kChosen, sample::PickColumn::Entries({"Ash", "Elm"})));
        // Neither entry matches the cell, so nothing is highlighted at first: the first Down after
        // opening goes to Ash, the second to Elm.
        Screen().Wait(1000).Click(cell).Key(VK_DOWN, {VK_MENU}).Key(VK_DOWN).Key(VK_DOWN).Key(VK_RETURN);
        EXPECT_EQ(run.table.GetCellText(2, 1), u"Elm") << kind;
        EXPECT_EQ(NextOf(run.server, COM_CB_SelectionChanged).code, COM_CB_SelectionChanged);
    }
}

// In a column without typing, a chosen value is sent at once. In one with typing, it is sent when the edit ends.
TEST(Columns, OfferListsToChooseFrom)
{
    using sample::PickColumn;
    TableRun run(
        Form(kForm, "Orders")
            .Size(300, 200)
            .Add(sample::Table(kList, 2).At(0, 0, 300, 200).Tip("Where it goes"))
            .Add(PickColumn(kChosen, "Way", 100, {"Post", ""}, {"Post", "Bicycle"}).In(kList))
            .Add(PickColumn(kArticle, "Article", 100, {"Tea", ""}, {"Teapot", "tea", "Tea"}, PickColumn::Typing::Yes)
                     .In(kList)));
    run.Click(1, 1);
    Screen().Key(VK_DOWN).Key(VK_DOWN).Key(VK_RETURN);
    S_Event event = NextOf(run.server, COM_CB_SelectionChanged);
    EXPECT_EQ(event.element, kChosen);
    EXPECT_EQ(event.numbers, (std::vector<int64_t>{1, 1}));
    // In a column without typing no edit may remain open after the choice.
    EXPECT_EQ(run.table.GetEdit().GetCell(), nullptr);

    run.Click(2, 1);
    // Milk is not in the list. A column with typing takes it all the same and reports it as
    // changed content, not as a choice.
    Screen().Type(u"Milk").Key(VK_RETURN);
    event = NextOf(run.server, COM_TAB_ContentChanged);
    EXPECT_EQ(event.element, kArticle);
    EXPECT_EQ(event.GetText(), "Milk");
    run.Click(2, 0);
    Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_RETURN);
    // The list is opened and confirmed without moving. Entry 2 is exactly Tea; Teapot, which only
    // begins with it, and tea, which differs in case, must not be taken for it.
    EXPECT_EQ(NextOf(run.server, COM_CB_SelectionChanged).numbers, (std::vector<int64_t>{0, 2})) << "the value itself";

    EXPECT_FALSE(run.table.GetTooltipText().IsEmpty());
    run.Click(1, 0);
    Screen().Key(VK_DOWN);
    EXPECT_TRUE(run.table.GetTooltipText().IsEmpty()) << "no tip covers the list";
    // The entries change while the list is open with Bicycle highlighted. Ship is put in front, so
    // Bicycle moves from entry 1 to entry 2, and Return has to choose it there.
    run.server.Send(Commands().Change(Update(kForm).Set(kChosen, PickColumn::Entries({"Ship", "Post", "Bicycle"}))));
    run.Controller().SendHeartbeat(true);
    Screen().Run().Key(VK_RETURN);
    EXPECT_EQ(NextOf(run.server, COM_CB_SelectionChanged).numbers, (std::vector<int64_t>{0, 2}))
        << "what was highlighted";

    // The open list moves with its row, and so does the click that was made before.
    const auto show = [&](const std::vector<std::string>& articles) {
        const auto rows = static_cast<int32_t>(articles.size());
        run.Take(Update(kForm)
                     .Set(kList, sample::Table::Rows(rows))
                     .Set(kChosen, PickColumn::Cells(std::vector<std::string>(articles.size(), "Ship")))
                     .Set(kArticle, PickColumn::Cells(articles)));
        Screen().Run();
    };
    show({"Tea", "Milk"});
    run.Click(1, 0);
    Screen().Key(VK_DOWN).Wait(1000);
    POINT post = run.Cell(1, 0);
    // From the middle of the cell, half its height leads to its lower edge. The list begins there,
    // and 24 pixels further down is its second entry, Post.
    post.y += run.table.GetCellRect(1, 0).Height() / 2 + 24;
    // The click is only handed in here and not yet handled, so the rows change before the client
    // gets to it.
    for (const bool isDown : {true, false})
        platform::DisplayInput().OnMouseButton(MouseButton::Left, isDown, post);
    show({"Juice", "Tea", "Milk"});
    // Juice has pushed Tea from row 0 to row 1. The choice must be reported for the row that the
    // list belongs to now, with Post as entry 1.
    EXPECT_EQ(NextOf(run.server, COM_CB_SelectionChanged).numbers, (std::vector<int64_t>{1, 1}));

    S_ShortcutEntry step{.action = ShortcutAction::ChooseInCell}; // a step as a test tool has recorded it
    // The parameters are the row and the entry, as the two numbers of the event show.
    step.parameters.Add(u"0");
    step.parameters.Add(u"1");
    ExecuteShortcutAction(run.Find(kChosen), step);
    EXPECT_EQ(NextOf(run.server, COM_CB_SelectionChanged).numbers, (std::vector<int64_t>{0, 1}));
}

// A list whose cells hold numbers instead of texts. Its entries are not part of the constructor
// and have to be sent separately.
class NumberList : public sample::ColumnOf<NumberList>
{
public:
    static constexpr sample::S_EventFields kEvents[] = {
        {COM_CB_SelectionChanged, "row:i entry:i", sample::Happening::Cell}};

    explicit NumberList(double number)
        : ColumnOf(kPieces, 0x10001, "Litres", 100, Cells(number), 0)
    {
    }
    static sample::S_Change Cells(double number) { return NumberCells({number}); }
};

TEST(Columns, ShowTheNumberThatTheServerSendsForAChoice)
{
    const TestStage stage;
    Server server(Commands().Show(Form(kForm, "Orders")
                                      .Size(300, 200)
                                      .Add(sample::Table(kList, 1).At(0, 0, 300, 200))
                                      .Add(NumberList(12.5).In(kList))));
    ClientRun run(server);
    const auto& table = run.Find<C_Feme_Tabelle>(kList);
    run.Take(Update(kForm).Set(kPieces, sample::PickColumn::Entries({"12.5", "7.25"})));
    Screen().Click(OnScreen(table.m_hWnd, table.GetCellRect(1, 0).CenterPoint()));
    Screen().Key(VK_DOWN).Key(VK_RETURN);
    // The choice is only reported. The cell goes on showing 12.5 until the server sends the new
    // number, so the client must not put the chosen entry there by itself.
    EXPECT_EQ(NextOf(server, COM_CB_SelectionChanged).numbers, (std::vector<int64_t>{0, 1}));
    EXPECT_EQ(table.GetCellText(1, 0), u"12.5");
    run.Take(Update(kForm).Set(kPieces, NumberList::Cells(7.25)));
    EXPECT_EQ(table.GetCellText(1, 0), u"7.25");
}

} // namespace tables_test
