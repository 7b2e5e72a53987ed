// Tables, trees and configuration boxes as a server describes them, and the events that they send.

#include "tests/client_run.h"

#include "base/process/client_settings.h"
#include "base/process/input_state.h"
#include "base/values/country_entry.h"
#include "forms/element_commands.h"
#include "forms/element_queries.h"
#include "forms/windows/form_tooltip.h"
#include "platform/controls/edit.h"
#include "sample/box_picture.h"
#include "sample/elements/configuration_box.h"
#include "sample/elements/database_table.h"
#include "sample/elements/list_box.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/push_button.h"
#include "sample/elements/tree.h"
#include "table/display_texts.h"
#include "table/inspection.h"
#include "table_elements/box.h"
#include "table_elements/box_column.h"
#include "table_elements/db_table.h"
#include "table_elements/tree.h"

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;
using sample::Server;
using sample::Text;
using sample::Update;

namespace tables_test {

enum : int32_t { kForm = 100, kList = 200, kArticle, kPieces, kBox, kHelp, kChosen, kName, kFolders, kNames };

S_Event NextOf(Server& server, int32_t code)
{
    Screen().Run(); // handles the posted messages
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != code && event.code != -1);
    return event;
}

struct S_ServerWithTable
{
    TestStage stage{};
    Server server;
};

// A client that shows a form with a table.
class TableRun : public S_ServerWithTable, public ClientRun
{
public:
    explicit TableRun(const Form& form)
        : S_ServerWithTable{.server = Server(Commands().Show(form))}
        , ClientRun(server)
    {
    }

    POINT Cell(int32_t column, int32_t row) const
    {
        return OnScreen(table.m_hWnd, table.GetCellRect(column, row).CenterPoint());
    }
    void Click(int32_t column, int32_t row) const { Screen().Click(Cell(column, row)); }

    C_Feme_Tabelle& table = Find<C_Feme_Tabelle>(kList);
};

class Tables : public testing::Test
{
protected:
    template <class Kind> Kind& Find(int32_t id) { return mRun.Find<Kind>(id); }

    TestStage mStage;
    Server mServer{Commands().Show(
        Form(kForm, "Shop")
            .Size(400, 300)
            .Add(sample::Table(kList, 2).At(0, 0, 200, 100).Without(sample::Table::kTabLeaves))
            .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee"})
                     .In(kList)
                     .With(sample::TextColumn::kSortable))
            .Add(sample::NumberColumn(kPieces, "Pieces", 60, {3, 0}).In(kList))
            .Add(sample::ConfigurationBox(kBox, 3, 3).At(200, 0, 200, 100))
            .Add(sample::SymbolColumn(kHelp, 18, {4, 4, 4}).In(kBox))
            .Add(sample::ChoiceColumn(kChosen, 20, {false, true, false}).In(kBox))
            .Add(sample::OptionColumn(kName, "Seat", 150, {"Wool", "Leather", "Cloth"}).In(kBox))
            .Add(sample::Tree(kFolders).At(0, 100, 200, 100))
            .Add(sample::NodeColumn(kNames, "Name", 200,
                                    {{1, "Letters", {{2, "March"}}}, {.key = 4, .text = "Bills", .canBeRenamed = true}})
                     .In(kFolders)))};
    ClientRun mRun{mServer};
};

TEST_F(Tables, KeepTheSettingsOfTheServer)
{
    ASSERT_TRUE(mRun.HasStarted());
    EXPECT_EQ(Find<C_Feme_Spalte>(kPieces).GetNumbers().GetCount(), 2);
    const C_Fe__TreeNode& root = Find<C_Feme_TreeColumn>(kNames).GetRootNode();
    ASSERT_EQ(root.GetChildCount(), 2);
    EXPECT_EQ(root.GetChild(0).GetChild(0).text, u"March");
    EXPECT_EQ(root.GetChild(1).number, 2);
}

TEST_F(Tables, ColumnsCanBeReplacedWhileTheTableHasTheFocus)
{
    constexpr int32_t kPlace = 300;
    auto& table = Find<C_Feme_Tabelle>(kList);
    table.CWnd::SetFocus();
    mRun.Take(Update(kForm).Remove(kArticle).Remove(kPieces).Add(
        sample::TextColumn(kPlace, "Place", 60, {"Ulm", "Bonn"}).In(kList)));
    EXPECT_TRUE(table.GetSelection().GetCurrent());
    // The fields of a container come before those of the column.
    mRun.Take(Update(kForm).Set(kPlace, {0x10001, [](C_Buffer& buffer) {
                                             sample::WriteInt32s(buffer, {0, 0, 0, 0});
                                             sample::WriteText(buffer, "Town");
                                         }}));
    EXPECT_EQ(table.GetColumn(1)->GetEntry().lines[0].caption, u"Town");
}

TEST_F(Tables, ColumnsTakeNewColours)
{
    mRun.Take(Update(kForm).Colours(kArticle, 0x0000C0, 0xC0FFC0));
    const C_Gui_TabStamp& stamp = Find<C_Feme_Tabelle>(kList).GetColumn(1)->GetStamp();
    EXPECT_EQ(stamp.textColour, 0x0000C0u);
    EXPECT_EQ(stamp.backColour, 0xC0FFC0u);
}

// A column that the server puts in front of the others.
class FirstColumn : public sample::ColumnOf<FirstColumn>
{
public:
    FirstColumn(int32_t id, const std::string& text)
        : ColumnOf(id, 1, text, 60, sample::TextColumn::Cells({text}), 0)
    {
    }
    void WriteOwnFields(C_Buffer& buffer) const
    {
        constexpr size_t kPlace = 5 * sizeof(int32_t);
        C_Buffer fields;
        ColumnOf::WriteOwnFields(fields);
        const auto bytes = fields.GetBytes().subspan(C_Buffer::kHeader);
        buffer.WriteBytes(bytes.data(), kPlace);
        buffer.WriteInt32(0);
        buffer.WriteBytes(bytes.data() + kPlace + sizeof(int32_t), static_cast<int64_t>(bytes.size() - kPlace) - 4);
    }
};

TEST_F(Tables, ColumnsStandWhereTheServerPutsThem)
{
    mRun.Take(Update(kForm).Add(FirstColumn(300, "Ulm").In(kList)));
    const auto& table = Find<C_Feme_Tabelle>(kList);
    C_StringU captions;
    for (int32_t column = 1; column <= 3; ++column)
        captions += table.GetColumn(column)->GetEntry().lines[0].caption;
    EXPECT_EQ(captions, u"UlmArticlePieces");
}

// Each step starts where the last one ended.
TEST_F(Tables, ReportMouseAndKeyActions)
{
    const auto at = [this](int32_t id, int32_t column, int32_t row) {
        const CRect cell = Find<C_Gui_Table>(id).GetCellRect(column, row);
        return OnScreen(Find<C_Gui_Table>(id).m_hWnd, {std::min(cell.left + 60, cell.right - 5), cell.CenterPoint().y});
    };
    const auto click = [=](int32_t id, int32_t column, int32_t row, int button = VK_LBUTTON) {
        return [=] { Screen().Wait(1000).Click(at(id, column, row), button); };
    };
    const auto rename = [=](int32_t row) {
        return [=] {
            Screen().Wait(1000).Click(at(kFolders, 1, row)).Wait(1000).Click(at(kFolders, 1, row));
            Screen().Type(u"Paid").Key(VK_RETURN);
        };
    };
    const struct
    {
        const char* rule;
        std::function<void()> act;
        const char* heard;
    } steps[] = {
        {"a row", click(kList, 1, 1), "COM_TAB_SelectionChanged(100, 200, 1, 1, 1, 0, 1, 0)"},
        {"the same again", click(kList, 1, 1), ""},
        {"one from which the mouse leaves",
         [=] {
             Screen().Wait(1000).Drag(at(kList, 1, 0), POINT{1, 1});
         },
         "COM_TAB_SelectionChanged(100, 200, 0, 1, 0, 0, 0, 0)"},
        {"twice", [=] { Screen().Wait(1000).DoubleClick(at(kList, 1, 1)); },
         "COM_TAB_SelectionChanged(100, 200, 1, 1, 1, 0, 1, 0) COM_TAB_DblClick(100, 200, 0, 1)"},
        {"the right button", click(kList, 1, 0, VK_RBUTTON),
         "COM_TAB_SelectionChanged(100, 200, 4, 1, 0, 8, 0, 0) COM_TAB_RequestContextMenu(100, 200, 1, 0)"},
        {"a cell that can be edited", [=] { Screen().Wait(1000).DoubleClick(at(kList, 2, 0)); },
         "COM_TAB_SelectionChanged(100, 200, 1, 1, 0, 0, 0, 1)"},
        {"a number", [] { Screen().Type(u"12").Key(VK_TAB); },
         "COM_TAB_ContentChanged(100, 202, 0, \"12\") COM_TAB_SelectionChanged(100, 200, 0, 1, 1, 8, -1, -1)"},
        {"another one", [] { Screen().Type(u"4").Key(VK_RETURN); }, "COM_TAB_ContentChanged(100, 202, 1, \"4\")"},
        {"a caption",
         [=] {
             Screen().Click(POINT{at(kList, 1, 0).x, at(kList, 1, 0).y - 20});
         },
         "COM_TAB_SelectionChanged(100, 200, 1, 1, 1, 8, -1, 0)"},
        {"the last of the sorted ones", click(kList, 1, 1), "COM_TAB_SelectionChanged(100, 200, 1, 1, 0, 0, 0, 0)"},
        {"more rows, and the same again",
         [this] {
             mRun.Take(Update(kForm).Set(kList, sample::Table::SeveralRows()));
             Screen().Key(VK_UP, {VK_SHIFT}).Key(VK_UP, {VK_SHIFT});
         },
         "COM_TAB_SelectionChanged(100, 200, 512, 2, 1, 8, -1, -1)"},
        {"a node", click(kFolders, 1, 1), "COM_TAB_SelectionChanged(100, 207, 1, 1, 1, 1, 1, 0)"},
        {"its parent closes",
         [=] {
             Screen().Click(POINT{at(kFolders, 1, 0).x - 50, at(kFolders, 1, 0).y});
         },
         "COM_TREE_NodeCollapse(100, 207, 0) COM_TAB_SelectionChanged(100, 207, 1, 1, 0, 4, 0, 0)"},
        {"and opens", [] { Screen().Key(VK_RIGHT); }, "COM_TREE_NodeExpand(100, 207, 0, 0)"},
        {"Space", [] { Screen().Key(VK_SPACE); },
         "COM_TAB_SelectionChanged(100, 207, 0, 1, 0, 18, 0, 0) COM_SelectTrigger(100, 207, 0, 0, 0)"},
        {"a name that stays", rename(1), "COM_TAB_SelectionChanged(100, 207, 1, 1, 1, 1, 1, 0)"},
        {"another one", rename(2),
         "COM_TAB_SelectionChanged(100, 207, 1, 1, 2, 1, 2, 0) COM_TAB_ContentChanged(100, 208, 2, \"Paid\")"},
        {"another node closes",
         [=] {
             Screen().Click(POINT{at(kFolders, 1, 0).x - 50, at(kFolders, 1, 0).y});
         },
         "COM_TREE_NodeCollapse(100, 207, 0) COM_TAB_SelectionChanged(100, 207, 1, 1, 0, 4, 0, 0)"},
    };
    for (const auto& [rule, act, heard] : steps) {
        act();
        Screen().Run().Wait(1000);
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        std::ostringstream events;
        constexpr int32_t kFocus = 10;
        for (S_Event event; (event = mServer.NextEvent(50)).code != -1;)
            if (event.code != kFocus && event.code != COM_TAB_UpdateCurrentCellRect)
                events << (events.tellp() ? " " : "") << event;
        EXPECT_EQ(events.str(), heard) << rule;
    }
}

TEST(Columns, ReportEachClickOnRequest)
{
    TableRun run(
        Form(kForm, "Shop")
            .Size(400, 300)
            .Add(sample::Table(kList, 2).At(0, 0, 300, 100))
            .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee"}).In(kList))
            .Add(sample::TextColumn(kName, "Name", 120, {"A", "B"}).In(kList).With(sample::TextColumn::kEveryClick)));
    for (const auto& [column, answers] : {std::pair{1, 0}, std::pair{2, 1}}) {
        const POINT cell = run.Cell(column, 1);
        Screen().Wait(1000).Click(cell);
        NextOf(run.server, COM_TAB_SelectionChanged);
        Screen().Wait(1000).Click(cell);
        EXPECT_EQ(NextOf(run.server, COM_TAB_SelectionChanged).code == COM_TAB_SelectionChanged, answers == 1)
            << column;
    }
}

// Events of selections contain the mouse buttons and keys of the click, even if they are sent after the release.
TEST(Selections, ComeWithTheMouseButton)
{
    TableRun run(Form(kForm, "Shop")
                     .Size(400, 300)
                     .Add(sample::Table(kList, 2).At(0, 0, 200, 100))
                     .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee"}).In(kList))
                     .Add(sample::Tree(kFolders).At(0, 100, 200, 100))
                     .Add(sample::NodeColumn(kNames, "Name", 200, {{1, "Letters"}, {2, "Bills"}}).In(kFolders))
                     .Add(sample::ListBox(kName, {"Red", "Green"}).At(200, 0, 100, 100)));
    const auto state = [&] {
        Screen().Run();
        run.Controller().SendHeartbeat(true);
        int32_t told = 0;
        for (const Server::S_Package& package : run.server.GetPackages())
            told = sample::ReadInputState(package.body, told);
        return told;
    };
    const auto point = [&](int32_t id) {
        const auto* table = dynamic_cast<C_Feme_Tabelle*>(&run.Find(id));
        return OnScreen(run.WindowOf(id), table ? table->GetCellRect(1, 1).CenterPoint() : CPoint(20, 20));
    };
    for (const int32_t id : {kList, kFolders, kName}) {
        Screen().Click(point(id));
        EXPECT_EQ(state(), kLeftButtonDown) << id;
        Screen().Wait(100).Key(VK_UP);
        EXPECT_EQ(state(), 0) << id;
    }
}

// The events of a click on another cell, in their order.
TEST(Columns, ReportTheFocusBetweenCells)
{
    using sample::NumberColumn;
    TableRun run(Form(kForm, "Stock")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 2).At(0, 0, 300, 200))
                     .Add(NumberColumn(kPieces, "Pieces", 100, {3, 4}).In(kList).Reports(NumberColumn::kLeaving))
                     .Add(sample::CheckColumn(kChosen, "Sold", 60, {false, false})
                              .In(kList)
                              .Reports(sample::CheckColumn::kSelecting)));
    run.Click(1, 0);
    Screen().Type(u"9");
    run.Click(2, 1);
    Screen().Run();
    std::vector<int32_t> codes;
    for (S_Event event = run.server.NextEvent(200); event.code != -1; event = run.server.NextEvent(200)) {
        if (event.code == COM_OutTrigger) {
            EXPECT_EQ(event.numbers, (std::vector<int64_t>{0, 0, kChosen, 0, 1}));
        }
        constexpr int32_t kFocus = 10;
        if (event.code != kFocus && event.code != COM_TAB_UpdateCurrentCellRect)
            codes.push_back(event.code);
    }
    EXPECT_EQ(codes, (std::vector<int32_t>{COM_TAB_SelectionChanged, COM_TAB_ContentChanged, COM_OutTrigger,
                                           COM_TAB_SelectionChanged, COM_TAB_ContentChanged, COM_SelectTrigger}));
}

TEST(Columns, WithoutACountryFollowTheClientsAndNotTheTables)
{
    constexpr int32_t kDay = 300, kDayFormat = 5;
    const std::vector<C_DateTime> days{C_DateTime(C_Date::FromYmd(2026, 12, 24))};
    const sample::S_Change french{0x2000, [](C_Buffer& buffer) {
                                      buffer.WriteInt16(-1); // the font
                                      buffer.WriteInt16(sample::kFrench);
                                  }};
    const TestStage stage;
    Server server(Commands()
                      .Language(sample::kFrench)
                      .Language(sample::kSpanish)
                      .Formats({{kDayFormat, "1MMMM"}})
                      .Show(Form(kForm, "Orders")
                                .Size(400, 300)
                                .Add(sample::Table(kList, 1).At(0, 0, 400, 200))
                                .Add(sample::DateColumn(kDay, "Month", 100, {}, kDayFormat).In(kList))));
    ClientRun run(server);
    run.Take(Update(kForm).Set(kList, french).Set(kDay, sample::DateColumn::Cells(days, kDayFormat)));
    EXPECT_EQ(Utf8FromWide(run.Find<C_Feme_Tabelle>(kList).GetCellText(1, 0).GetView()), "diciembre");
}

TEST(Columns, ShowDatesAndAmountsInTheFormatsOfTheServer)
{
    constexpr int32_t kDay = 300, kPrice = 301, kDayFormat = 5, kPriceFormat = 6;
    const auto day = [](int32_t month, int32_t date) { return C_DateTime(C_Date::FromYmd(2026, month, date)); };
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
    EXPECT_EQ(text(2, 0), "12,500 EUR");
    EXPECT_EQ(text(2, 1), "");

    const auto& box = run.Find<C_Feme_DBSKonfigBoxTable>(kBox);
    EXPECT_EQ(box.GetCellText(1, 0), u"24.12.2026");
    EXPECT_EQ(box.GetCellText(1, 1), u"");
    EXPECT_EQ(box.GetCellText(2, 0), u"");
    EXPECT_EQ(box.GetCellText(2, 2), u"12,500 EUR");
    const auto& ready = run.Find<C_Fe__KBColumnData>(kChosen);
    EXPECT_EQ(ready.BuildSortOrder(false), (std::vector<int32_t>{1, 2, 0}));

    server.Send(Commands().Change(Update(kForm).Set(kDay, sample::DateColumn::Cells({none, day(3, 4)}, 0))));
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
    const auto shown = [&](const Commands& commands) {
        server.Send(commands);
        run.Controller().SendHeartbeat(true);
        Screen().Run();
        return Utf8FromWide(table.GetCellText(1, 0).Concat(u" ").Concat(box.GetCellText(1, 0)).GetView());
    };

    C_Buffer countries;
    countries.WriteInt32(1);
    C_LaenderCache_Eintrag france(kFrench);
    france.currencyDecimalSeparator = france.decimalSeparator = ';';
    france.currencyDecimals = 2;
    france.currencySign = "F";
    france.currencyCode = "FRF";
    france.WriteNested(countries);
    EXPECT_EQ(shown(Commands().Ask(COM_OOB_UpdateLaenderCache, 1, countries)), "12.5 $12.50");
    EXPECT_EQ(shown(Commands().Language(kFrench)), "12;5 12;50F");

    C_Buffer change;
    change.WriteInt32(2);
    for (const char* separator : {"nds", "cds"}) {
        change.WriteStringA(separator);
        change.WriteInt16(kFrench);
        change.WriteStringU(u"'");
    }
    EXPECT_EQ(shown(Commands().Raw(COM_ModifyLaenderCache, change)), "12'5 12'50F");

    C_Buffer mode;
    mode.WriteBoolByte(true);
    EXPECT_EQ(shown(Commands().Raw(COM_UpdateCurrencyMode, mode)), "12'5 12'50 FRF");
}

TEST(Columns, KeepTheirWidthOrShareTheRoom)
{
    TableRun run(Form(kForm, "Stock")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 1).At(0, 0, 300, 200))
                     .Add(sample::TextColumn(kArticle, "Article", 60, {"Tea"}).In(kList).KeepsWidth())
                     .Add(sample::NumberColumn(kPieces, "Pieces", 20, {3}).In(kList))
                     .Add(sample::NumberColumn(kChosen, "Ordered", 40, {1}).In(kList)));
    const auto drag = [&](int32_t column) { // drags the column's right border by 20 pixels
        const CRect cell = run.table.GetCellRect(column, 0);
        const POINT border = OnScreen(run.table.m_hWnd, {cell.right, cell.top - 5});
        Screen().Drag(border, POINT{border.x + 20, border.y});
        return run.table.GetColumnWidth(column);
    };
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
    const auto border = [&](int32_t column) {
        const CRect cell = run.table.GetCellRect(column, 0);
        return OnScreen(run.table.m_hWnd, {cell.right - 1, cell.top - 5});
    };
    const auto expectWidthsToBeTold = [&](const char* after) {
        const std::vector<int32_t> widths{run.table.GetColumnWidth(1), run.table.GetColumnWidth(2)};
        EXPECT_EQ(NextOf(run.server, COM_Msk_UpdatePosSize).GetWidths(), widths) << after;
    };
    const POINT last = border(2);
    // The drag begins below the rows and ends outside of the run.table.
    Screen().Drag(POINT{last.x - 50, 100}, POINT{last.x, 180});
    Screen().Drag(last, POINT{last.x - 50, last.y});
    expectWidthsToBeTold("after a drag that leaves room, which the columns share again");
    Screen().Wait(1000).Click(border(1));
    expectWidthsToBeTold("after a click");
    Screen().Click(border(1));
    EXPECT_LT(run.table.GetColumnWidth(1), run.table.GetColumnWidth(2)) << "two clicks fit the column to what is in it";
    expectWidthsToBeTold("after two");
}

// Widths that the client has computed itself are sent, too, with the next package.
TEST(Columns, ReportCalculatedWidths)
{
    using Widths = std::map<int32_t, int32_t>; // by column
    const TestStage stage;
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
        const auto told = [&] {
            Widths widths;
            C_Buffer written;
            run.Controller().WriteGeometryReports(written);
            C_Buffer reports = written; // read from its beginning
            while (reports.ReadInt32Or(-1) == kForm) {
                const int32_t element = reports.ReadInt32Or(0);
                const bool isCell = reports.ReadUInt16Or(0) == COM_TAB_UpdateCurrentCellRect;
                int32_t fields[6];
                for (int32_t& field : fields) {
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
        EXPECT_EQ(told(), (Widths{{kArticle, width(1)}, {kPieces, width(2)}}));
    }
}

class MixedColumn : public sample::ColumnOf<MixedColumn>
{
public:
    static constexpr sample::S_EventFields kEvents[] = {{COM_TAB_ContentChanged, "ic"}};

    enum Kind : int32_t { kText = 1, kCheck = 2, kPicture = 16, kNumber = 257, kPick = 4098, kChoose = 65538 };

    explicit MixedColumn(const std::vector<int32_t>& kinds)
        : ColumnOf(kChosen, 32, "Value", 100, Cells(kinds), 0)
    {
    }
    static sample::S_Change Cells(const std::vector<int32_t>& kinds, const std::string& text = "Oak^nor ash")
    {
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
            const COLORREF colour = Screen().Pixel(OnScreen(table.m_hWnd, {cell.left + 10, cell.CenterPoint().y}));
            pictures += GetRValue(colour) > GetBValue(colour)   ? "red "
                        : GetBValue(colour) > GetRValue(colour) ? "blue "
                                                                : "none ";
        }
        EXPECT_EQ(pictures, c.pictures) << c.column << ' ' << c.row;
    }
}

std::string TakePicture(HWND window)
{
    const std::string path = ::testing::TempDir() + "tables.png";
    Screen().Picture(path, window);
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST(Columns, MayHoldCellsOfEachKind)
{
    TableRun run(Form(kForm, "Table")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 2).At(0, 0, 300, 200))
                     .Add(sample::TextColumn(kArticle, "Property", 100, {"Folds", "Wood"}).In(kList))
                     .Add(MixedColumn({MixedColumn::kCheck, MixedColumn::kText}).In(kList)));
    EXPECT_EQ(run.table.GetCellText(2, 1), u"Oak\nor ash");
    run.Click(2, 0);
    EXPECT_EQ(NextOf(run.server, COM_TAB_ContentChanged).numbers, (std::vector<int64_t>{0, 0})) << "the row, unchecked";

    for (const std::vector<int32_t>& kinds : {std::vector<int32_t>{MixedColumn::kNumber, MixedColumn::kCheck},
                                              {MixedColumn::kText, MixedColumn::kNumber},
                                              {MixedColumn::kCheck, MixedColumn::kText}}) {
        run.Take(Update(kForm).Set(kChosen, MixedColumn::Cells(kinds)));
        Screen().Run();
        for (int32_t row = 0; row < 2; ++row)
            EXPECT_EQ(run.table.GetCellText(2, row),
                      kinds[static_cast<size_t>(row)] == MixedColumn::kText ? u"Oak\nor ash" : u"1");
        const std::string partly = TakePicture(run.Host());
        platform::RedrawWindow(run.Host(), nullptr, 0, platform::RDW_INVALIDATE | platform::RDW_ALLCHILDREN);
        EXPECT_TRUE(partly == TakePicture(run.Host()));
    }

    const auto heightOf = [&run](int32_t kind) {
        run.Take(Update(kForm).Set(kChosen, MixedColumn::Cells({kind, kind}, "")));
        Screen().Run();
        return run.table.GetCellRect(2, 0).Height();
    };
    const int32_t height = heightOf(MixedColumn::kText);
    EXPECT_NE(heightOf(MixedColumn::kPicture), height);
    EXPECT_EQ(heightOf(MixedColumn::kText), height);

    const POINT cell = run.Cell(2, 1);
    for (const int32_t kind : {MixedColumn::kPick, MixedColumn::kChoose}) {
        run.Take(Update(kForm)
                     .Set(kChosen, MixedColumn::Cells({MixedColumn::kCheck, kind}))
                     .Set(kChosen, sample::PickColumn::Entries({"Ash", "Elm"})));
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
            .Add(sample::Table(kList, 2).At(0, 0, 300, 200))
            .Add(PickColumn(kChosen, "Way", 100, {"Post", ""}, {"Post", "Bicycle"}).In(kList))
            .Add(PickColumn(kArticle, "Article", 100, {"Tea", ""}, {"Teapot", "tea", "Tea"}, PickColumn::Typing::Yes)
                     .In(kList)));
    run.Click(1, 1);
    Screen().Key(VK_DOWN).Key(VK_DOWN).Key(VK_RETURN);
    S_Event event = NextOf(run.server, COM_CB_SelectionChanged);
    EXPECT_EQ(event.element, kChosen);
    EXPECT_EQ(event.numbers, (std::vector<int64_t>{1, 1}));
    EXPECT_EQ(run.table.GetEdit().GetCell(), nullptr);

    run.Click(2, 1);
    Screen().Type(u"Milk").Key(VK_RETURN);
    event = NextOf(run.server, COM_TAB_ContentChanged);
    EXPECT_EQ(event.element, kArticle);
    EXPECT_EQ(event.GetText(), "Milk");
    run.Click(2, 0);
    Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_RETURN);
    EXPECT_EQ(NextOf(run.server, COM_CB_SelectionChanged).numbers, (std::vector<int64_t>{0, 2})) << "the value itself";

    run.Click(1, 0);
    Screen().Key(VK_DOWN);
    run.server.Send(Commands().Change(Update(kForm).Set(kChosen, PickColumn::Entries({"Ship", "Post", "Bicycle"}))));
    run.Controller().SendHeartbeat(true);
    Screen().Run().Key(VK_RETURN);
    EXPECT_EQ(NextOf(run.server, COM_CB_SelectionChanged).numbers, (std::vector<int64_t>{0, 2}))
        << "what was highlighted";

    S_ShortcutEntry step{.action = ShortcutAction::ChooseInCell}; // a step as a test tool has recorded it
    step.parameters.Add(u"0");
    step.parameters.Add(u"1");
    ExecuteShortcutAction(run.Find(kChosen), step);
    EXPECT_EQ(NextOf(run.server, COM_CB_SelectionChanged).numbers, (std::vector<int64_t>{0, 1}));
}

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
    EXPECT_EQ(NextOf(server, COM_CB_SelectionChanged).numbers, (std::vector<int64_t>{0, 1}));
    EXPECT_EQ(table.GetCellText(1, 0), u"12.5");
    run.Take(Update(kForm).Set(kPieces, NumberList::Cells(7.25)));
    EXPECT_EQ(table.GetCellText(1, 0), u"7.25");
}

TEST_F(Tables, RowsKeepTheirNumbersWhenTheyAreSorted)
{
    C_Feme_Tabelle& table = Find<C_Feme_Tabelle>(kList);
    C_Gui_Table& grid = table;
    grid.OnHeaderClick(1, 0, {}, 0);
    EXPECT_EQ(table.GetCellText(1, 0), u"Coffee");
    table.GetSelection().Select(0);
    grid.OnDoubleClick(1, 0, table.GetCellRect(1, 0).CenterPoint());
    EXPECT_EQ(NextOf(mServer, COM_TAB_DblClick).numbers, (std::vector<int64_t>{0, 1}));
    mServer.Send(Commands().Change(Update(kForm)
                                       .Set(kList, sample::Table::Rows(3))
                                       .Set(kArticle, sample::TextColumn::Cells({"Tea", "Coffee", "Beer"}))));
    grid.OnHeaderClick(1, 0, {}, 1); // the server answers with the changes that are waiting
    Screen().Run();
    EXPECT_EQ(table.GetCellText(1, 0), u"Beer");
    for (const auto& [direction, first] : {std::pair{2, u"Tea"}, {1, u"Beer"}, {0, u"Tea"}}) {
        mServer.Send(Commands().Change(Update(kForm).Set(kList, sample::Table::Sorted(0, direction))));
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        EXPECT_EQ(table.GetCellText(1, 0), first) << "direction " << direction;
    }
}

// A tip appears when the server has set one for the cell, or when the text does not fit.
TEST(Cells, ExplainThemselvesUnderTheMouse)
{
    TableRun run(
        Form(kForm, "Shop")
            .Size(300, 200)
            .Add(sample::Table(kList, 4).At(0, 0, 300, 200).Tip("All we have").Reports(sample::Element::kTooltips))
            .Add(sample::TextColumn(kArticle, "Article", 60, {"Tea", "Coffee", "Hot chocolate with cream", "Milk"})
                     .In(kList))
            .Add(sample::NumberColumn(kPieces, "Pieces", 200, {1, 2, 3, 4}).In(kList)));
    run.server.Send(
        Commands().Change(Update(kForm).Set(kList, sample::Table::CellTips(kArticle, {"From Assam", "From Peru"}))));
    const C_Gui_ToolTip& tip = run.Controller().FindForm(kForm)->GetToolTip()->GetWindow();
    const auto hover = [&](int32_t row) {
        const POINT cell = run.Cell(1, row);
        Screen().Move(POINT{280, 180}).Move(cell).Wait(1000); // the last tip may cover this cell
        EXPECT_TRUE(tip.IsShown()) << row;
        S_ToolTipInfo shown;
        return Utf8FromWide((run.table.CompleteTip(shown) ? *shown.text : run.table.GetTooltipText()).GetView());
    };
    EXPECT_EQ(hover(0), "From Assam");
    EXPECT_EQ(hover(1), "From Peru");
    while (run.server.NextEvent(100).code != -1)
        ;
    EXPECT_EQ(hover(2), "Hot chocolate with cream\n<hr=90%>\n\nAll we have");
    EXPECT_EQ(run.server.NextEvent(1000).code, COM_TooltipTrigger) << "the run.server may show another tip";
    EXPECT_EQ(hover(3), "All we have");
}

TEST(Cells, ShowTestToolsOnlyTheLengthOfAPassword)
{
    constexpr int32_t kPassword = 5;
    const TestStage stage;
    Server server(Commands()
                      .Formats({{kPassword, "1*"}})
                      .Show(Form(kForm, "Users")
                                .Size(300, 200)
                                .Add(sample::Table(kList, 1).At(0, 0, 300, 200))
                                .Add(sample::EditColumn(kName, "Password", 100, {"secret"}, kPassword).In(kList))));
    ClientRun run(server);
    EXPECT_EQ(GetCellTexts(run.Find<C_Feme_Tabelle>(kList), 1, 1), u"******");
}

// The server sets the focus to a cell with a text, for example the reason why a value was refused.
TEST_F(Tables, ShowTheServersTipAtTheCurrentCell)
{
    auto& table = Find<C_Feme_Tabelle>(kList);
    const C_Gui_ToolTip& tip = mRun.Controller().FindForm(kForm)->GetToolTip()->GetWindow();
    SetFocus(table.m_hWnd);
    POINT distances[2];
    for (const int32_t row : {0, 1}) {
        Screen().Key(row ? VK_DOWN : VK_HOME);
        CRect cell = table.GetCellRect(1, row);
        table.ClientToScreen(&cell);
        const C_Buffer update = Update(kForm).Focus(kPieces, "Sold out").Write();
        C_Buffer reader = update;
        UpdateDialog(mRun.Controller(), reader);
        ASSERT_TRUE(tip.IsShown());
        RECT shown;
        GetWindowRect(tip.m_hWnd, &shown);
        distances[row] = {shown.left - cell.left, shown.top - cell.top};
    }
    EXPECT_EQ(distances[0], distances[1]);
}

// Test tools control the client: they execute recorded steps, and ask what is shown.
TEST_F(Tables, RepeatRecordedSteps)
{
    C_Feme_Tabelle& table = Find<C_Feme_Tabelle>(kList);
    S_ShortcutEntry step{.action = ShortcutAction::ChooseCell, .targetId = kArticle};
    step.parameters.Add(u"1");
    ExecuteShortcutAction(table, step);
    EXPECT_EQ(NextOf(mServer, COM_TAB_SelectionChanged).numbers, (std::vector<int64_t>{0, 1, 1, 0, 1, 0}));
    step = {.action = ShortcutAction::SetValue, .text = u"12"};
    ExecuteShortcutAction(Find<C_Feme_Spalte>(kPieces), step);
    EXPECT_EQ(NextOf(mServer, COM_TAB_ContentChanged).GetDouble(), 12);
    EXPECT_EQ(table.GetCellText(2, 1), u"12");

    const auto ask = [&](int32_t property) {
        return Utf8FromWide(QueryProperty(table, {static_cast<ElementProperty>(property), {}}).GetView());
    };
    EXPECT_EQ(ask(7), "-1;201;202");
    EXPECT_EQ(ask(11), "") << "no tree";
    EXPECT_EQ(ask(14), "0;0");
    const C_Feme_TreeTree& tree = Find<C_Feme_TreeTree>(kFolders);
    EXPECT_EQ(QueryProperty(tree, {static_cast<ElementProperty>(11), {}}), u"O^^");
    EXPECT_EQ(QueryProperty(tree, {static_cast<ElementProperty>(15), {}}), u"-1;0;1;0");
    EXPECT_EQ(QueryProperty(tree, {static_cast<ElementProperty>(16), {}}), u"~~^~~^~~^~~");
    EXPECT_NE(QueryProperty(tree, {static_cast<ElementProperty>(10), {}}), u"^^") << "where the first one opens";
}

// The server can ask for the next row in the order on the screen, and for the whole order.
TEST_F(Tables, AnswerQueriesInTheOrderOnTheScreen)
{
    C_Feme_Tabelle& table = Find<C_Feme_Tabelle>(kList);
    const auto neighbour = [&](int32_t row, int32_t offset) {
        constexpr int32_t kNeighbour = 135;
        C_Buffer request;
        request.WriteInt32(row);
        request.WriteInt32(offset);
        C_Buffer reader = request;
        C_Buffer answer = AnswerQuery(table, kNeighbour, reader);
        C_Buffer result = answer;
        return result.ReadInt32Or(-9);
    };
    static_cast<C_Gui_Table&>(table).OnHeaderClick(1, 0, {}, 0); // Coffee, Tea
    const struct
    {
        int32_t row;
        int32_t offset;
        int32_t answer;
    } cases[] = {{1, 1, 0}, {0, 1, -1}, {0, -1, 1}, {-1, 0, 0}, {-1, 1, 1}, {7, -1, 0}};
    for (const auto& c : cases)
        EXPECT_EQ(neighbour(c.row, c.offset), c.answer) << c.row << ' ' << c.offset;
    constexpr int32_t kOrder = 171;
    C_Buffer none;
    const C_Buffer answer = AnswerQuery(table, kOrder, none);
    C_Buffer order = answer;
    C_StringU text;
    order.ReadStringU(text);
    EXPECT_EQ(text, u"  ASC ");
}

// The server asks for the column in which something is selected. Only some tables remember it.
TEST_F(Tables, AnswerInWhichColumnTheSelectionIs)
{
    constexpr int32_t kCurrentColumn = 24;
    C_Feme_Tabelle& table = Find<C_Feme_Tabelle>(kList);
    const struct
    {
        bool remembersColumn, isSelected;
        int32_t row, answer;
    } cases[] = {{true, true, 0, 2}, {true, false, 1, 0}, {false, true, 0, 0}};
    for (const auto& c : cases) {
        table.options.remembersColumn = c.remembersColumn;
        table.GetSelection().Clear();
        table.GetSelection().SetCurrent(2, c.row, {.select = c.isSelected});
        C_Buffer none;
        const C_Buffer answer = AnswerQuery(table, kCurrentColumn, none);
        C_Buffer reader = answer;
        EXPECT_EQ(reader.ReadInt32Or(-9), c.answer) << c.remembersColumn << c.isSelected;
    }
}

// A panel and a button are in the cells of one column, and a field is over the caption of another.
TEST(Elements, StandInCellsAndOverCaptions)
{
    constexpr int32_t kPay = 300, kFind = 310, kTotal = 311;
    TableRun run(Form(kForm, "Bills")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 2).At(10, 10, 260, 150))
                     .Add(sample::TextColumn(kArticle, "Bill", 120, {"Tea", "Coffee"}).In(kList))
                     .Add(sample::TextColumn(kPieces, "Action", 80, {"", ""}).In(kList))
                     .Add(sample::Panel(kPay).In(kList).At(0, 0, 80, 24))
                     .Add(sample::PushButton(kPay + 1, "Pay coffee").In(kList).At(0, 0, 80, 24))
                     .Add(sample::MaskEdit(kFind, "Find").In(kArticle).At(0, 0, 120, 20))
                     .Add(sample::MaskEdit(kTotal, "Total").In(kPieces).At(0, 0, 80, 32)));
    run.server.Send(
        Commands().Change(Update(kForm).Set(kList, sample::Table::CellElements(kPieces, {kPay, kPay + 1}))));
    // The run.server answers with the change that is waiting.
    run.Click(1, 0);
    NextOf(run.server, COM_TAB_SelectionChanged);
    Screen().Run();
    const auto place = [&](int32_t id) {
        CRect rect;
        GetWindowRect(run.WindowOf(id), &rect);
        run.table.ScreenToClient(&rect);
        return rect;
    };
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/elements.png");
    for (const int32_t row : {0, 1})
        EXPECT_TRUE(place(kPay + row) == run.table.GetCellRect(2, row)) << row;
    EXPECT_EQ(run.table.GetCellRect(2, 0).Height(), 24);
    EXPECT_TRUE(place(kFind) == CRect(0, 12, run.table.GetColumnWidth(1), 32));
    EXPECT_GT(run.table.GetDataRect().top, 20);
    run.Take(Update(kForm).Set(kList, sample::Table::CellElements(kArticle, {kFind})));
    Screen().Run();
    EXPECT_TRUE(place(kFind) == CRect(0, 12, run.table.GetColumnWidth(1), 32)) << "it cannot be in a cell, too";
    run.Take(Update(kForm).Place(kPay, 0, 0, 80, 40));
    Screen().Run();
    EXPECT_EQ(run.table.GetCellRect(2, 0).Height(), 40) << "rows have room for their panels";
    Screen().Click("Pay coffee");
    EXPECT_EQ(run.table.GetSelection().GetPlace().row, 1);
    run.table.SetRowCount(0);
    Screen().Run();
    EXPECT_FALSE(IsWindowVisible(run.WindowOf(kPay)));
}

TEST(Elements, AreReadOnlyInReadOnlyCells)
{
    constexpr int32_t kPanel = 300, kNote = 301;
    TableRun run(Form(kForm, "Bills")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 1).At(10, 10, 260, 150))
                     .Add(sample::TextColumn(kArticle, "Note", 120, {""}).In(kList))
                     .Add(sample::Panel(kPanel).In(kList).At(0, 0, 120, 24))
                     .Add(sample::MaskEdit(kNote, "Paid").In(kPanel).At(0, 0, 120, 24)));
    const HWND note = run.WindowOf(kNote);
    for (const bool isReadOnly : {true, false, true}) {
        run.Take(Update(kForm).Set(kList, sample::Table::CellElements(kArticle, {kPanel}, isReadOnly)));
        Screen().Run();
        EXPECT_EQ((GetWindowLong(note, GWL_STYLE) & ES_READONLY) != 0, isReadOnly);
    }
}

// A column that does not scroll has a window of its own. With elements in it, that window was painted again and again.
TEST(Elements, StandInColumnsThatStayWhileOthersScrollByPixels)
{
    constexpr int32_t kPay = 300;
    constexpr sample::Look<sample::Table> kByPixels{0, 0x1800000, 0};
    constexpr sample::Look<sample::TextColumn> kStaysLeft{0x20000};
    TableRun run(Form(kForm, "Bills")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 2).At(10, 10, 260, 150).With(kByPixels).With(sample::Table::kRowNumbers))
                     .Add(sample::TextColumn(kPieces, "Pay", 80, {"", ""}).In(kList).With(kStaysLeft))
                     .Add(sample::TextColumn(kArticle, "Bill", 120, {"Tea", "Coffee"}).In(kList))
                     .Add(sample::Panel(kPay).In(kList).At(0, 0, 80, 40)));
    run.Take(Update(kForm).Set(kList, sample::Table::CellElements(kPieces, {-1, kPay})));
    Screen().Run();
    run.table.RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_ALLCHILDREN);
    Screen().Run(); // this returns only when nothing is left to paint
    EXPECT_TRUE(IsWindowVisible(run.WindowOf(kPay)));
}

TEST(Elements, StandInOneCellThoughTheServerNamesThemForTwo)
{
    constexpr int32_t kPay = 300;
    TableRun run(Form(kForm, "Bills")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 2).At(10, 10, 260, 150))
                     .Add(sample::TextColumn(kArticle, "Bill", 120, {"Tea", "Coffee"}).In(kList))
                     .Add(sample::Panel(kPay).In(kList).At(0, 0, 80, 24)));
    run.Take(Update(kForm).Set(kList, sample::Table::CellElements(kArticle, {kPay, kPay})));
    Screen().Run(); // this returns only when nothing is left to paint
    CRect place;
    GetWindowRect(run.WindowOf(kPay), &place);
    run.table.ScreenToClient(&place);
    EXPECT_TRUE(place == run.table.GetCellRect(1, 0));
}

// The look of an element is applied again whenever it or its container changes. The server's last setting must survive
// that.
TEST_F(Tables, KeepTheGridLinesThatTheServerSet)
{
    constexpr int32_t kRowLines = 13;
    for (const int32_t id : {kList, kBox}) {
        const C_Gui_Table& grid = Find<C_Gui_Table>(id);
        auto& element = Find<C_Client__Element>(id);
        const bool shown = !grid.options.hasRowLines;
        DispatchSwitch(element, kRowLines, shown);
        element.SetShownInHoverState(false);
        element.SetShownInHoverState(true);
        EXPECT_EQ(grid.options.hasRowLines, shown) << id;
    }
}

TEST(TreesOfRows, RequestTheRowsBelowANode)
{
    TableRun run(Form(kForm, "Towns")
                     .Size(300, 200)
                     .Add(sample::TableTree(kList, 4).At(0, 0, 300, 200))
                     .Add(sample::LevelColumn(kNames, "Name", 100,
                                              {{.level = 1, .text = "Germany", .asksServer = true},
                                               {1, "Monaco"},
                                               {1, "Italy"},
                                               {.level = 2, .text = "Tuscany", .asksServer = true}})
                              .In(kList))
                     .Add(sample::NumberColumn(kPieces, "People", 100, {83, 0, 59, 4}).In(kList)));
    run.table.CWnd::SetFocus();
    for (const int32_t row : {0, 1}) {
        run.table.GetSelection().SetCurrent(1, row, {});
        Screen().Key(VK_RIGHT);
        EXPECT_EQ(run.table.GetSelection().GetPlace().column, row ? 2 : 1)
            << "where there is nothing below, the key goes to the next column";
    }
    EXPECT_EQ(NextOf(run.server, COM_TREE_NodeExpand).numbers, (std::vector<int64_t>{0, 0}));
    run.table.GetSelection().SetCurrent(1, 2, {});
    Screen().Key(VK_MULTIPLY);
    EXPECT_TRUE(run.table.GetTreeStamp()->IsExpanded(2));
    EXPECT_FALSE(run.table.GetTreeStamp()->IsExpanded(3)) << "all below it opens, which here the run.server does";
    EXPECT_EQ(NextOf(run.server, COM_TREE_NodeExpand).numbers, (std::vector<int64_t>{1, 3}));
}

TEST(TreesOfRows, StayOpenWhenTheServerSendsOtherRows)
{
    // Level 2 is missing.
    std::vector<sample::S_LevelRow> rows{{1, "Germany"}, {3, "Dresden"}, {1, "Monaco"}, {2, "Port"}};
    TableRun run(Form(kForm, "Towns")
                     .Size(300, 200)
                     .Add(sample::TableTree(kList, 4).At(0, 0, 300, 200))
                     .Add(sample::LevelColumn(kNames, "Name", 100, rows).In(kList))
                     .Add(sample::NumberColumn(kPieces, "People", 100, {83, 1, 4, 2}).In(kList)));
    ASSERT_EQ(run.table.GetRowCount(), 5);
    for (const int32_t row : {0, 3})
        run.table.GetTreeStamp()->SetExpanded(row, true, false);
    Screen().Run();
    EXPECT_EQ(run.table.GetCellText(2, 2), u"1");
    rows[0].text = "France";
    run.Take(Update(kForm).Set(kNames, sample::LevelColumn::Cells(rows)));
    Screen().Run();
    EXPECT_FALSE(run.table.GetRow(1)->IsShown()) << "another country";
    EXPECT_TRUE(run.table.GetRow(4)->IsShown());
}

TEST(TreesOfRows, TellNodesOfTheSameNameApart)
{
    const std::vector<sample::S_LevelRow> rows{{1, "Anna", true}, {2, "Open"}, {2, "Done"},
                                               {1, "Ben", true},  {2, "Open"}, {2, "Done"}};
    const struct
    {
        int32_t chosen;
        std::vector<int32_t> afterwards;
    } cases[] = {{1, {}}, {4, {1}}};
    for (const auto& [chosen, afterwards] : cases) {
        TableRun run(Form(kForm, "Tasks")
                         .Size(300, 200)
                         .Add(sample::TableTree(kList, 6).At(0, 0, 300, 200))
                         .Add(sample::LevelColumn(kNames, "Name", 100, rows).In(kList))
                         .Add(sample::NumberColumn(kPieces, "Tasks", 100, {2, 1, 1, 2, 1, 1}).In(kList)));
        run.Click(2, chosen);
        run.Take(Update(kForm)
                     .Set(kList, sample::Table::Rows(3))
                     .Set(kNames, sample::LevelColumn::Cells({rows.begin() + 3, rows.end()}))
                     .Set(kPieces, sample::NumberColumn::Cells({2, 1, 1})));
        EXPECT_EQ(run.table.GetSelection().GetRows(), afterwards) << "Anna has gone";
    }
}

TEST(Trees, ShowLinesUnlessTheServerHidesThem)
{
    constexpr sample::Look<sample::Tree> kWithoutLines{.style = 0x400000};
    const TestStage stage;
    const struct
    {
        bool hidesHere, hidesAll; // in this tree, or in all of them
    } cases[] = {{true, false}, {false, true}, {false, false}};
    for (const auto& [hidesHere, hidesAll] : cases) {
        g_ClientSettings.hidesTreeLines = hidesAll;
        sample::Tree tree(kFolders);
        tree.At(0, 0, 300, 200).Without(kWithoutLines);
        const Server server(
            Commands().Show(Form(kForm, "Folders")
                                .Size(300, 200)
                                .Add(hidesHere ? tree.With(kWithoutLines) : tree)
                                .Add(sample::NodeColumn(kNames, "Name", 200, {{1, "Bills"}}).In(kFolders))));
        ClientRun run(server);
        const auto& grid = run.Find<C_Feme_Tabelle>(kFolders);
        EXPECT_EQ(grid.GetTreeStamp()->hasLines, !hidesHere && !hidesAll);
    }
}

// Nodes bring the cells of the other columns with them. What a record leaves out stays as it was.
TEST(Trees, HaveCellsBesideTheirNodes)
{
    using Cell = S_NodeCell;
    constexpr int32_t kText = 0x1, kState = 0x8, kCells = 0x10, kOpen = 0x4000000;
    const auto cell = [](uint8_t kind, auto write) {
        return [=](C_Buffer& buffer) {
            buffer.WriteInt8(static_cast<int8_t>(kind));
            sample::WriteInt32s(buffer, {0, -1}); // can be edited, in the usual format
            write(buffer);
        };
    };
    const auto number = [](double value) { return [=](C_Buffer& buffer) { buffer.WriteDouble(value); }; };
    const sample::Fields same = [](C_Buffer& buffer) { buffer.WriteInt8(0); };
    const auto tree = [](const std::vector<sample::Fields>& cells) {
        return sample::S_Change{0, [=](C_Buffer& buffer) {
                                    const auto columns = static_cast<int32_t>(cells.size());
                                    sample::WriteInt32s(buffer, {columns, 0, kState, kOpen, 1});
                                    sample::WriteInt32s(buffer, {1, kText | kState | kCells});
                                    sample::WriteText(buffer, "Order");
                                    buffer.WriteInt32(kOpen);
                                    for (const sample::Fields& write : cells)
                                        write(buffer);
                                    buffer.WriteInt32(0); // nothing below it
                                }};
    };
    TableRun run(Form(kForm, "Orders")
                     .Size(400, 200)
                     .Add(sample::Tree(kList).At(0, 0, 400, 200))
                     .Add(sample::NodeColumn(kNames, "Name", 100, {}).In(kList))
                     .Add(sample::EditColumn(kArticle, "Article", 100, {}).In(kList))
                     .Add(sample::NumberColumn(kPieces, "Pieces", 80, {}).In(kList))
                     .Add(sample::NumberColumn(kChosen, "Weight", 80, {}).In(kList)));
    const auto shown = [&] {
        Screen().Run();
        std::string texts;
        for (int32_t column = 1; column <= 4; ++column)
            texts += Utf8FromWide(run.table.GetCellText(column, 0).GetView()) + "|";
        return texts;
    };
    const auto text = [](const char* words) { return [=](C_Buffer& buffer) { sample::WriteText(buffer, words); }; };
    run.Take(Update(kForm).Set(
        kNames, tree({cell(Cell::kText, text("Tea")), cell(Cell::kInteger, [](C_Buffer& b) { b.WriteInt32(3); }),
                      cell(Cell::kNumber, number(2.5))})));
    EXPECT_EQ(shown(), "Order|Tea|3|2.5|");
    run.Take(Update(kForm).Set(kNames, tree({same, same, cell(Cell::kNumber, number(4))})));
    EXPECT_EQ(shown(), "Order|Tea|3|4|");
    run.Take(Update(kForm).Set(kNames, tree({cell(Cell::kText, text("Milk")), same, same})));
    EXPECT_EQ(shown(), "Order|Milk|3|4|");

    run.Click(3, 0);
    Screen().Type(u"7").Key(VK_RETURN);
    EXPECT_EQ(NextOf(run.server, COM_TAB_ContentChanged).element, kPieces);
    run.Take(Update(kForm).Set(kNames, tree({same, same, cell(Cell::kNumber, number(5))})));
    EXPECT_EQ(shown(), "Order|Milk|7|5|") << "what the user has entered stays";
}

// The release of the mouse belongs to the drag.
TEST(Drags, LeaveTheTableToTheKeys)
{
    std::vector<std::string> rows;
    std::vector<sample::S_Node> nodes;
    for (int32_t key = 1; key <= 40; ++key) {
        rows.push_back("Bill " + std::to_string(key));
        nodes.push_back({key, rows.back()});
    }
    TableRun run(Form(kForm, "Post")
                     .Size(400, 300)
                     .Add(sample::Table(kList, 40).At(0, 0, 200, 300))
                     .Add(sample::TextColumn(kArticle, "Bill", 120, rows).In(kList))
                     .Add(sample::Tree(kFolders).Reports(sample::Tree::kDrops).At(200, 0, 200, 300))
                     .Add(sample::NodeColumn(kNames, "Bill", 180, nodes).In(kFolders)));
    for (const int32_t id : {kList, kFolders}) {
        run.Take(Update(kForm).Set(id, sample::Table::SeveralRows()));
        const auto& table = run.Find<C_Feme_Tabelle>(id);
        const POINT first = OnScreen(table.m_hWnd, table.GetCellRect(1, 1).CenterPoint());
        Screen().Wait(1000).Click(first).Wait(1000).Drag(first, POINT{first.x, first.y + 80}).Key(VK_END);
        EXPECT_EQ(table.GetScroll().GetLastVisibleRow(), 39) << id;
    }
}

// The server answers each request, so no page may be requested twice.
TEST(DatabaseTables, AskForEachPageOnce)
{
    constexpr int32_t kRecords = 1'000'000;
    const TestStage stage;
    std::vector<std::pair<int64_t, int64_t>> asked;
    const auto answer = [&](const S_Event& event, Commands& commands) {
        if (event.code != COM_DBTab_FetchData)
            return;
        asked.emplace_back(event.GetNumber(0), event.GetNumber(1));
        const auto first = static_cast<int32_t>(event.GetNumber(0));
        const int32_t end = std::min(static_cast<int32_t>(event.GetNumber(1)), kRecords);
        std::vector<std::string> names;
        for (int32_t i = first; i < end; ++i)
            names.push_back("Record " + std::to_string(i));
        commands.Change(Update(kForm)
                            .Set(kList, sample::DatabaseTable::Window(first, end - first))
                            .Set(kName, sample::DatabaseColumn::Cells(names)));
    };
    Server server(Commands().Show(Form(kForm, "People")
                                      .Size(400, 300)
                                      .Add(sample::DatabaseTable(kList, kRecords, 50).At(0, 0, 400, 300))
                                      .Add(sample::DatabaseColumn(kName, "Name", 200).In(kList))),
                  answer);
    ClientRun run(server);
    auto& table = run.Find<C_Feme_DBTabelle>(kList);
    for (const int32_t record : {0, 500'000, 500'010, 999'999}) {
        table.ScrollToRecord(record);
        Screen().Run();
        const bool isLast = record == kRecords - 1; // nothing is drawn below the last record
        EXPECT_EQ(table.GetCellText(1, isLast ? table.GetScroll().GetLastVisibleRow() : table.GetScroll().GetTopRow()),
                  Text("Record " + std::to_string(record)));
        const HWND bar = platform::GetWindow(table.m_hWnd, GW_CHILD);
        int first, last;
        platform::GetScrollRange(bar, SB_CTL, &first, &last);
        EXPECT_NEAR(platform::GetScrollPos(bar, SB_CTL), int64_t{record} * last / kRecords, last / 100);
    }
    EXPECT_EQ(asked, (std::vector<std::pair<int64_t, int64_t>>{{0, 100}, {499'950, 500'050}, {999'949, 1'000'049}}));

    for (const auto& [direction, marker] : {std::pair{1, 1}, std::pair{2, 2}, std::pair{0, 2}}) {
        server.Send(Commands().Change(Update(kForm).Set(kList, sample::DatabaseTable::Sorted(0, direction))));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
        EXPECT_EQ(table.GetHeader().GetEntry(1)->sortMarker, marker) << "direction " << direction;
    }

    // A test tool can restore the scroll position that it has stored.
    table.ScrollToRecord(300);
    Screen().Run();
    EXPECT_EQ(table.GetScrollStateString().GetView(), "0;300;0;0");
    table.ScrollToRecord(0);
    Screen().Run();
    table.RestoreScrollState(std::array{0, 300});
    Screen().Run();
    EXPECT_EQ(table.GetCellText(1, table.GetScroll().GetTopRow()), u"Record 300");

    // The keys move from page to page, as if all records were loaded.
    constexpr int32_t kRowsInSight = 12;
    const auto record = [&] {
        return Utf8FromWide(table.GetCellText(1, table.GetSelection().GetPlace().row).GetView());
    };
    table.CWnd::SetFocus();
    Screen().Key(VK_HOME);
    for (int i = 0; i < 130; ++i)
        Screen().Key(VK_DOWN);
    EXPECT_EQ(record(), "Record 130");
    Screen().Key(VK_PRIOR).Key(VK_NEXT);
    EXPECT_EQ(record(), "Record 130");
    Screen().Key(VK_HOME);
    for (const auto& [key, direction] : {std::pair{VK_NEXT, 1}, std::pair{VK_PRIOR, -1}}) {
        for (int page = 1; page <= 20; ++page) {
            Screen().Key(key);
            EXPECT_EQ(record(), "Record " + std::to_string(kRowsInSight * (direction > 0 ? page : 20 - page)));
        }
    }
}

TEST(DatabaseTables, ShowWhatTheyAreFilteredBy)
{
    constexpr sample::Look<sample::DatabaseTable> kFilterLine{0x80000};
    TableRun run(Form(kForm, "People")
                     .Size(400, 300)
                     .Add(sample::DatabaseTable(kList, 0).With(kFilterLine).At(0, 0, 400, 300))
                     .Add(sample::DatabaseColumn(kName, "Name", 200).In(kList)));
    C_Gui_Table& grid = run.Find<C_Feme_DBTabelle>(kList);
    // Old servers write each "&" twice; the user types it once.
    for (const bool isOld : {false, true}) {
        SetAmpersandEscaping(isOld);
        for (const char16_t* const typed : {u"Mei & Co", u""}) { // the empty text accepts the filter as it is
            grid.GetHeader().BeginCaptionEdit(1, 1, true);
            Screen().Type(typed).Key(VK_RETURN);
            EXPECT_EQ(grid.GetHeader().GetEntry(1)->lines[1].caption, u"Mei & Co");
            const S_Event event = NextOf(run.server, COM_DBTab_WHEREClauseChanged);
            EXPECT_EQ(event.numbers, (std::vector<int64_t>{0, 1}));
            EXPECT_EQ(event.GetText(), "Mei & Co");
        }
    }
    SetAmpersandEscaping(false);
    grid.GetHeader().BeginCaptionEdit(1, 1, true);
    Screen().Type(u"Kim").Click(POINT{100, 150}); // the click elsewhere ends the edit
    EXPECT_EQ(NextOf(run.server, COM_DBTab_WHEREClauseChanged).GetText(), "Kim");
}

TEST_F(Tables, BoxesReportChoicesAndRequestTooltips)
{
    auto& box = Find<C_Fe__KBTableData>(kBox);
    EXPECT_EQ(box.FindMarkedRow(), 1);
    EXPECT_EQ(Find<C_Fe__KBColumnData>(kName).BuildSortOrder(false), (std::vector<int32_t>{2, 1, 0}));
    EXPECT_EQ(Find<C_Fe__KBColumnData>(kName).BuildSortOrder(true), (std::vector<int32_t>{0, 1, 2}));

    C_Gui_Table& grid = Find<C_Feme_DBSKonfigBoxTable>(kBox);
    EXPECT_EQ(grid.GetSelection().GetRows(), std::vector<int32_t>{1});
    grid.OnHeaderClick(3, 0, {}, 0);
    EXPECT_EQ(grid.GetCellText(3, 0), u"Cloth");
    EXPECT_EQ(grid.GetSelection().GetRows(), std::vector<int32_t>{1});
    grid.OnHeaderClick(1, 0, {}, 0); // restores the old order
    EXPECT_EQ(grid.GetCellText(3, 0), u"Wool");

    EXPECT_FALSE(box.RequestExplanation(2, 1));
    EXPECT_TRUE(box.RequestExplanation(1, 1));
    EXPECT_EQ(NextOf(mServer, COM_EXP_RequestErklaerung).numbers, (std::vector<int64_t>{1}));
    box.SendSelectionChanged(0, 1, true); // column 0 has the row numbers
    box.SendSelectionChanged(3, 2, true);
    EXPECT_EQ(NextOf(mServer, COM_KonfigBox_SelectionChanged).numbers, (std::vector<int64_t>{0, 2, 2, 0}));
}

} // namespace tables_test
