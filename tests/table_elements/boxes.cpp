// Configuration boxes: what the user chooses in them, and what the server is told.

#include "tests/client_run.h"

#include "sample/elements/configuration_box.h"
#include "sample/elements/graphic.h"
#include "sample/elements/panel.h"
#include "table_elements/box.h"
#include "table_elements/box_column.h"
#include "table_elements/compact_box.h"

#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;
using sample::Server;

namespace boxes_test {

// Each box takes its ids from its own hundred: 10 more is its column of symbols, 11 more the one
// with the choice, and 1 more the column whose cells the tests read or fill in. Boxes that a test
// adds have ids from 600 on, which are free here.
enum : int32_t {
    kForm = 100,
    kSeats = 200,
    kSeat = 201,
    kColours = 300,
    kColour = 301,
    kBudgets = 400,
    kBudget = 401,
    kTips = 500,
    kTip
};
constexpr int32_t kEuro = 6;

void TakePicture(const char* name)
{
    // Without PICTURES in the environment nothing happens, so no check may depend on the picture.
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/" + name + ".png");
}

// Each test starts with a new form of four boxes. The members are made in their order and end in
// the reverse one; as mRun needs mServer, it must stay behind it. In the grids, column 1 has the
// symbols, 2 the choice and 3 the options or, in kTips, the amounts. Events and Sorted give a
// column one number less: a click on grid column 3 is reported as column 2.
class Boxes : public testing::Test
{
protected:
    template <class Kind> Kind& Find(int32_t id) { return mRun.Find<Kind>(id); }

    // The codes and numbers of all events since the last call, without changes of the focus.
    std::vector<std::vector<int64_t>> Heard()
    {
        constexpr int32_t kFocusChange = 10;
        // Lets the client deal with its input first, so that the events it causes are there to be
        // read. Reading removes them, so many tests call this just to drop what came before.
        Screen().Run();
        std::vector<std::vector<int64_t>> heard;
        for (S_Event event = mServer.NextEvent(100); event.code != -1; event = mServer.NextEvent(100)) {
            if (event.code == kFocusChange)
                continue;
            // The element is at 0, the code at 1, and the numbers follow. For a changed selection
            // these are button, row, column and how it was done, so back() tells a choice from a
            // mere move.
            heard.push_back({event.element, event.code});
            heard.back().insert(heard.back().end(), event.numbers.begin(), event.numbers.end());
        }
        return heard;
    }
    static POINT Centre(const C_Gui_Table& grid, int32_t column, int32_t row)
    {
        return OnScreen(grid.m_hWnd, grid.GetCellRect(column, row).CenterPoint());
    }

    TestStage mStage;
    // At the start the chosen rows are Leather in kSeats, Red in kColours, Small in kBudgets and 5
    // in kTips. NAN stands for the amount that is still to be typed. AsksFor names its row and
    // column as events do, so (2, 3) is the last row in grid column 4. kColours and kTips fold,
    // the others show all their rows.
    Server mServer{
        Commands()
            .Formats({{kEuro, "5<F><DECIMALDIGITS>2</DECIMALDIGITS></F>"}})
            .Show(Form(kForm, "Car")
                      .Size(400, 300)
                      .Shortcut(sample::Key::Enter)
                      .Shortcut(sample::Key::Escape)
                      .Shortcut(sample::Key::F1)
                      .Add(sample::ConfigurationBox(kSeats, 3, 3).At(10, 10, 220, 80).Framed())
                      .Add(sample::SymbolColumn(kSeats + 10, 18, {4, 4, 4}).In(kSeats))
                      .Add(sample::ChoiceColumn(kSeats + 11, 20, {false, true, false}).In(kSeats))
                      .Add(sample::OptionColumn(kSeat, "Seat", 150, {"Wool", "Leather", "Cloth"}).In(kSeats))
                      .Add(sample::ConfigurationBox(kColours, 3, 3).Folds().At(10, 110, 160, 20).Framed())
                      .Add(sample::SymbolColumn(kColours + 10, 18, {4, 4, 4}).In(kColours))
                      .Add(sample::ChoiceColumn(kColours + 11, 0, {true, false, false}).In(kColours))
                      .Add(sample::OptionColumn(kColour, "Colour", 100, {"Red", "Green", "Blue"}).In(kColours))
                      .Add(sample::ConfigurationBox(kBudgets, 4, 3).AsksFor(2, 3).At(10, 150, 220, 80).Framed())
                      .Add(sample::SymbolColumn(kBudgets + 10, 18, {4, 4, 4}).In(kBudgets))
                      .Add(sample::ChoiceColumn(kBudgets + 11, 20, {true, false, false}).In(kBudgets))
                      .Add(sample::OptionColumn(kBudgets + 12, "Budget", 80, {"Small", "Large", "Other:"}).In(kBudgets))
                      .Add(sample::PriceColumn(kBudget, "Amount", 80, {100, 500, NAN}, kEuro).In(kBudgets).ReadOnly())
                      .Add(sample::ConfigurationBox(kTips, 3, 3).AsksFor(2, 2).Folds().At(10, 240, 160, 20).Framed())
                      .Add(sample::SymbolColumn(kTips + 10, 18, {4, 4, 4}).In(kTips))
                      .Add(sample::ChoiceColumn(kTips + 11, 0, {false, true, false}).In(kTips))
                      .Add(sample::PriceColumn(kTip, "Tip", 100, {1, 5, NAN}, kEuro).In(kTips)))};
    ClientRun mRun{mServer};
};

// The button is 1 for clicks in kSeats and kBudgets; keys and choices from a folded list send 0.
constexpr int64_t kLeftButton = 1, kByClick = 1, kInPassing = 0;

TEST_F(Boxes, HaveALimitOfRows)
{
    mServer.Send(Commands().Change(sample::Update(kForm)
                                       .Add(sample::ConfigurationBox(700, 1, 2'000'000'000).At(240, 10, 100, 80))
                                       .Add(sample::OptionColumn(701, "Option", 80, {"Only one"}).In(700))));
    // Send leaves the change waiting at the server. The heartbeat makes the client fetch it;
    // without that, the box might not be there yet.
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    EXPECT_LE(Find<C_Feme_DBSKonfigBoxTable>(700).GetRowCount(), 100'000);
}

TEST_F(Boxes, AClickChoosesAndThenMarks)
{
    const auto& box = Find<C_Feme_DBSKonfigBoxTable>(kSeats);
    TakePicture("boxes");
    // Row 1 has the mark from the start, so this click reports the selection only. In row 2 the
    // column of choices changes too, and its event comes second.
    Screen().Click(Centre(box, 2, 1));
    EXPECT_EQ(Heard().size(), 1u) << "it has its mark";
    Screen().Click(Centre(box, 2, 2));
    const auto heard = Heard();
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_EQ(heard[0], (std::vector<int64_t>{kSeats, COM_KonfigBox_SelectionChanged, kLeftButton, 2, 1, kByClick}));
    EXPECT_EQ(heard[1][0], kSeats + 11);
    EXPECT_EQ(heard[1][1], COM_UpdateElement);
    // The symbol asks for an explanation and chooses nothing. The number in its event is the row.
    Screen().Click(Centre(box, 1, 0));
    EXPECT_EQ(Heard(), (std::vector<std::vector<int64_t>>{{kSeats, COM_EXP_RequestErklaerung, 0}}));
}

TEST_F(Boxes, ExplainWhatCannotBeChosen)
{
    const auto& box = Find<C_Feme_DBSKonfigBoxTable>(kSeats);
    // kEnabled is missing, so the click on the choice sends nothing. The symbol still answers, but
    // the focus must not move into the box for it.
    mRun.Take(sample::Update(kForm).Attributes(kSeats, sample::Element::kVisible));
    Screen().Click(Centre(box, 2, 0)).Click(Centre(box, 1, 0));
    EXPECT_EQ(Heard(), (std::vector<std::vector<int64_t>>{{kSeats, COM_EXP_RequestErklaerung, 0}}));
    const C_Client__Element* const focused = box.GetForm()->GetFocusElement();
    EXPECT_TRUE(!focused || focused->GetParentElement() != &box) << "whoever asks goes on typing where he was";
}

TEST_F(Boxes, SortByOneColumn)
{
    auto& box = Find<C_Feme_DBSKonfigBoxTable>(kSeats);
    const auto sort = [&](int32_t column) {
        // The header is reached from the first row: 15 pixels above the middle of its cell. The
        // pause keeps two clicks from counting as a double click.
        POINT header = Centre(box, column, 0);
        header.y -= 15;
        Screen().Wait(1000).Click(header);
        return std::array{box.GetCellText(3, 0), box.GetCellText(3, 1), box.GetCellText(3, 2)};
    };
    EXPECT_EQ(sort(3), (std::array<C_StringU, 3>{u"Cloth", u"Leather", u"Wool"}));
    EXPECT_EQ(sort(3), (std::array<C_StringU, 3>{u"Wool", u"Leather", u"Cloth"}));
    EXPECT_EQ(sort(2), (std::array<C_StringU, 3>{u"Wool", u"Cloth", u"Leather"})) << "the chosen one last";
    EXPECT_EQ(box.GetHeader().previousSortEntry, -1) << "only one has a marker";
    Screen().Click(Centre(box, 3, 1));
    // The shown row 1 holds Cloth, which is row 2 of the server. Events name the server's row,
    // whatever the order on the screen.
    EXPECT_EQ(Heard(), (std::vector<std::vector<int64_t>>{
                           {kSeats, COM_KonfigBox_SelectionChanged, kLeftButton, 2, 2, kByClick}}));

    // Other columns may have more or fewer values than there are rows.
    mServer.Send(Commands().Change(sample::Update(kForm)
                                       .Set(kSeat, sample::OptionColumn::Cells({"A", "B", "C", "D", "E"}))
                                       .Set(kSeats + 11, sample::ChoiceColumn::Cells({true}))));
    // This click makes the client talk to the server, which brings the waiting cells. The three
    // rows then take the first three of the five values.
    Screen().Click(Centre(box, 3, 1));
    Heard();
    EXPECT_EQ(sort(3), (std::array<C_StringU, 3>{u"A", u"B", u"C"}));
    EXPECT_EQ(sort(2), (std::array<C_StringU, 3>{u"A", u"B", u"C"}));
}

TEST_F(Boxes, KeepTheOrderThatTheServerSetLast)
{
    const auto& box = Find<C_Feme_DBSKonfigBoxTable>(kSeats);
    const auto click = [&](int32_t column) {
        POINT caption = Centre(box, column, 0);
        caption.y -= 15;
        Screen().Wait(1000).Click(caption);
    };
    struct
    {
        // A 2 from the server and a 3 by a click are both the options, since clicks count as the
        // grid does. The steps build on each other: the first {3, 0} puts Cloth on top because the
        // server had last sorted the options downwards, and the click turns that round.
        int32_t column, direction; // sent by the server; 0: the user clicks
        const char16_t *first, *last;
    } const cases[] =
        {
            {2, 1, u"Cloth", u"Wool"},   {2, 2, u"Wool", u"Cloth"},   {-1, 2, u"Wool", u"Cloth"},
            {1, 1, u"Wool", u"Leather"}, {3, 0, u"Cloth", u"Wool"},   {2, 0, u"Leather", u"Wool"},
            {3, 0, u"Wool", u"Cloth"}, // a column keeps its direction, and a click reverses it
            {2, 1, u"Cloth", u"Wool"},   {2, 0, u"Wool", u"Leather"},
        };
    int step = 0;
    for (const auto& [column, direction, first, last] : cases) {
        // Direction 1 sorts upwards and 2 downwards. With -1 as the column, the order stays as it
        // was.
        if (direction) {
            mServer.Send(Commands().Change(
                sample::Update(kForm).Set(kSeats, sample::ConfigurationBox::Sorted(column, direction))));
            mRun.Controller().SendHeartbeat(true);
            Screen().Run();
        } else {
            click(column);
        }
        EXPECT_EQ(box.GetCellText(3, 0), first) << "step " << step;
        EXPECT_EQ(box.GetCellText(3, 2), last) << "step " << step;
        ++step;
    }
}

// A click or Return chooses an option; the arrow keys only move through them.
TEST_F(Boxes, ArrowKeysMoveAndOnlyClicksAndReturnChoose)
{
    const auto& box = Find<C_Feme_DBSKonfigBoxTable>(kBudgets);
    const auto flags = [this] {
        // One digit for each changed selection, 1 for a choice and 0 for passing by. Other events
        // add nothing, so an empty text means that no selection was reported.
        std::string told;
        for (const std::vector<int64_t>& event : Heard())
            told += event[1] == COM_KonfigBox_SelectionChanged ? std::to_string(event.back()) : "";
        return told;
    };
    Screen().Click(Centre(box, 3, 1));
    EXPECT_EQ(flags(), "1");
    // Moves from row 1 to row 0 without choosing it. Return and Space must then each report a
    // choice, the second one although the row is chosen already.
    Screen().Key(VK_UP);
    EXPECT_EQ(flags(), "0");
    for (const UINT key : {VK_RETURN, VK_SPACE}) {
        Screen().Key(key);
        EXPECT_EQ(flags(), "1") << key;
    }
    Screen().Wait(1000).Click(Centre(box, 3, 2));
    EXPECT_EQ(flags(), "1");
    Screen().Wait(1000).Click(Centre(box, 3, 2));
    EXPECT_EQ(flags(), "") << "its value is asked for, nothing else";

    Screen().Wait(1000).Click(Centre(box, 3, 1));
    mRun.Take(sample::Update(kForm).Attributes(kBudgets + 12, sample::Element::kVisible | sample::Element::kEnabled |
                                                                  sample::Element::kReadOnly));
    flags();
    Screen().Key(VK_RETURN).Key(VK_SPACE);
    EXPECT_EQ(flags(), "") << "keys choose nothing that is read-only";
}

TEST_F(Boxes, TheListFoldsOutAndShowsWhatIsChosen)
{
    // A folded box has two grids: GetRow with the single row that stays visible, and GetList with
    // all options.
    auto& box = Find<C_Feme_DBSKonfigBoxTableCompact>(kColours);
    EXPECT_EQ(box.GetRow().GetCellText(3, 0), u"Red");
    Screen().Click(Centre(box.GetRow(), 3, 0));
    ASSERT_TRUE(box.IsDropDownOpen());
    TakePicture("box-open");
    // The answer of the server.
    mServer.Send(
        Commands().Change(sample::Update(kForm).Set(kColours + 11, sample::ChoiceColumn::Cells({false, true, false}))));
    Screen().Click(Centre(box.GetList(), 3, 1));
    EXPECT_FALSE(box.IsDropDownOpen());
    EXPECT_EQ(Heard(),
              (std::vector<std::vector<int64_t>>{{kColours, COM_KonfigBox_SelectionChanged, 0, 1, 2, kByClick}}));
    EXPECT_EQ(box.GetRow().GetCellText(3, 0), u"Green");
    TakePicture("box-chosen");
    // The folded row is row 0 of its own grid, but the event names row 1, the option that it
    // shows.
    Screen().Click(Centre(box.GetRow(), 1, 0));
    EXPECT_EQ(Heard(), (std::vector<std::vector<int64_t>>{{kColours, COM_EXP_RequestErklaerung, 1}}));
}

TEST_F(Boxes, KeysOpenTheListAndChoose)
{
    auto& box = Find<C_Feme_DBSKonfigBoxTableCompact>(kColours);
    box.SetFocus(false);
    Screen().Move(POINT{100, 170}).Key(VK_DOWN).Wait(1000); // the mouse rests where the last row appears
    ASSERT_TRUE(box.IsDropDownOpen());
    // One step down from Red, the chosen row 0, is Green in row 1. The resting mouse must not draw
    // the selection to its own row.
    Screen().Key(VK_DOWN).Key(VK_RETURN);
    EXPECT_FALSE(box.IsDropDownOpen());
    EXPECT_EQ(Heard(), (std::vector<std::vector<int64_t>>{{kColours, COM_KonfigBox_SelectionChanged, 0, 1, 2, 1}}));

    Screen().Wait(300).Key(VK_DOWN).Type(u"b").Key(VK_RETURN);
    EXPECT_EQ(Heard(), (std::vector<std::vector<int64_t>>{{kColours, COM_KonfigBox_SelectionChanged, 0, 2, 2, 1}}));
    // Escape closes the list without a choice. F1 below closes it too, but also reaches the form,
    // which has a shortcut for it.
    Screen().Wait(300).Key(VK_DOWN).Key(VK_ESCAPE);
    EXPECT_FALSE(box.IsDropDownOpen());
    EXPECT_TRUE(Heard().empty());
    Screen().Wait(300).Key(VK_DOWN).Key(VK_F1);
    EXPECT_FALSE(box.IsDropDownOpen());
    EXPECT_EQ(Heard().size(), 1u) << "the form helps";

    // True: an arrow key moves to another option; false: the list is only opened.
    for (const bool isReached : {true, false}) {
        box.SetFocus(false);
        Screen().Wait(300).Key(VK_DOWN);
        if (isReached)
            Screen().Key(VK_DOWN);
        Screen().Key(VK_TAB);
        EXPECT_FALSE(box.IsDropDownOpen());
        // Tab takes over an option that an arrow key has reached. If the list was only opened,
        // nothing is reported.
        EXPECT_EQ(Heard().size(), size_t{isReached}) << "a choice";
        EXPECT_FALSE(box.IsOwnWindow(platform::GetFocus())) << "and on to the next field";
    }
}

TEST_F(Boxes, TheTabKeyPassesByThoseThatFoldAndCannotBeChanged)
{
    using sample::Element;
    const auto& next = Find<C_Feme_DBSKonfigBoxTable>(kBudgets);
    for (const auto look :
         {Element::kVisible | Element::kEnabled, Element::kVisible | Element::kEnabled | Element::kReadOnly}) {
        mRun.Take(sample::Update(kForm).Attributes(kColours, look));
        // Starts from kSeats in each round. Tab then stops at kColours if that can be changed, and
        // goes on to kBudgets if it is read-only.
        platform::SetFocus(Find<C_Feme_DBSKonfigBoxTable>(kSeats).m_hWnd);
        Screen().Key(VK_TAB);
        EXPECT_EQ(next.m_hWnd == platform::GetFocus(), (look.attributes & Element::kReadOnly.attributes) != 0);
    }
}

// The event is sent with the letter, key or click that chooses the option. If the user only moves past an option, the
// event says so.
TEST_F(Boxes, KeysFindAnOptionAndChooseIt)
{
    const auto& box = Find<C_Feme_DBSKonfigBoxTable>(kSeats);
    const auto told = [](int64_t row, int64_t column, int64_t how) {
        return std::vector<std::vector<int64_t>>{{kSeats, COM_KonfigBox_SelectionChanged, 0, row, column, how}};
    };
    Screen().Click(Centre(box, 3, 0));
    Heard();
    Screen().Type(u"c");
    EXPECT_EQ(Heard(), told(2, 2, kInPassing));
    // Puts the focus into the column of choices, which is grid column 2 and 1 in the event.
    Screen().Click(Centre(box, 2, 1));
    Heard();
    Screen().Key(VK_SPACE);
    EXPECT_EQ(Heard(), told(1, 1, kByClick)) << "also where the mark is already";
}

// The server has marked its own choice, whose row can't be edited. The user can still choose it.
TEST_F(Boxes, AReadOnlyRowCanBeChosen)
{
    const auto& box = Find<C_Feme_DBSKonfigBoxTable>(kSeats);
    mServer.Send(Commands().Change(
        sample::Update(kForm).Set(kSeats + 11, {0x400000, [](C_Buffer& buffer) { buffer.WriteInt32(0); }})));
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    Heard();
    Screen().Click(Centre(box, 2, 0));
    const auto heard = Heard();
    // The second event must come from the column of choices and name row 0, although that row
    // can't be edited.
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_EQ(heard[1], (std::vector<int64_t>{kSeats + 11, COM_UpdateElement, 0}));
}

TEST_F(Boxes, AHiddenHeaderStaysHiddenWhenItsColoursChange)
{
    auto& box = Find<C_Feme_DBSKonfigBoxTable>(kSeats);
    const auto change = [&](const sample::Update& update) {
        mServer.Send(Commands().Change(update));
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
    };
    EXPECT_TRUE(box.GetHeader().IsShown());
    // Hides the header through the box's own fields. The attributes that come next leave out
    // kEnabled, which changes the look of the box but must not bring the header back.
    change(sample::Update(kForm).Set(kSeats, {0x400000, [](C_Buffer& buffer) { buffer.WriteBoolByte(false); }}));
    EXPECT_FALSE(box.GetHeader().IsShown());
    change(sample::Update(kForm).Attributes(kSeats, sample::Element::kVisible));
    EXPECT_FALSE(box.GetHeader().IsShown());
}

TEST_F(Boxes, ColumnsAreAsWideAsTheServerSays)
{
    // Gives the column 70 instead of the 150 from the form. The grid has its own numbering, so
    // FindGridColumn looks up where kSeat stands.
    mRun.Take(sample::Update(kForm).Place(kSeat, 0, 0, 70, 0));
    Screen().Run();
    const auto& box = Find<C_Feme_DBSKonfigBoxTable>(kSeats);
    EXPECT_EQ(box.GetColumnWidth(box.FindGridColumn(Find<C_Fe__KBColumnData>(kSeat))), 70);
}

TEST_F(Boxes, ValuesAreAlignedAsTheirColumnSays)
{
    constexpr sample::Look<sample::Element> kRight{0x80};
    // One box that is open and one that folds. The second has a grid for its row and one for its
    // list, and each must align the values.
    for (const int32_t id : {kSeat, kColour}) {
        Find<C_Fe__KBColumnData>(id).SetTextFormat(DT_CENTER); // a command, which the new attributes replace
        mServer.Send(
            Commands().Change(sample::Update(kForm)
                                  .Attributes(id, sample::Element::kVisible | sample::Element::kEnabled | kRight)
                                  .Set(id, sample::OptionColumn::Cells({"Silk", "Wool", "Cloth"}))));
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        const auto& column = Find<C_Fe__KBColumnData>(id);
        // The cast to a reference throws if the parent is something else, so a wrong parent can't
        // pass as a loop without grids.
        for (const auto* grid : dynamic_cast<const C_Fe__KBTableData&>(*column.GetParentElement()).GetGrids())
            EXPECT_TRUE(grid->GetColumn(grid->FindGridColumn(column))->GetEntry().cellAlignment & DT_RIGHT) << id;
    }
}

// The typed value replaces the one that the folded box shows.
TEST_F(Boxes, AnotherValueCanBeTyped)
{
    const auto& box = Find<C_Feme_DBSKonfigBoxTableCompact>(kTips);
    EXPECT_EQ(box.GetRow().GetCellText(3, 0), u"5,00 EUR");
    EXPECT_FALSE(box.GetList().GetRow(2)->IsShown()) << "nothing was typed yet";
    // What is typed into the folded row belongs to row 2, the one that AsksFor named, and so the
    // event reports that row and not the chosen one.
    Screen().Click(Centre(box.GetRow(), 3, 0)).Type(u"3").Key(VK_RETURN);
    EXPECT_FALSE(box.IsDropDownOpen());
    const auto heard = Heard();
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_EQ(heard[0], (std::vector<int64_t>{kTip, COM_UpdateElement, 2}));
    Screen().Click(Centre(box.GetRow(), 3, 0)).Type(u"4").Key(VK_DOWN);
    EXPECT_TRUE(box.IsDropDownOpen()) << "the list is one key away, also from there";
    // The Down key finishes the entry as Return does, so the same event is sent.
    EXPECT_EQ(Heard(), heard);
}

// The server has received the value, and then changes other columns. The value must stay.
TEST_F(Boxes, KeepTheEnteredValueWhenOtherColumnsChange)
{
    auto& box = Find<C_Feme_DBSKonfigBoxTableCompact>(kTips);
    Screen().Click(Centre(box.GetRow(), 3, 0)).Type(u"3").Key(VK_RETURN);
    mServer.Send(
        Commands().Change(sample::Update(kForm).Set(kTips + 11, sample::ChoiceColumn::Cells({false, false, true}))));
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    // The chosen row is now 2, so the folded box shows it. The change of the choices must not turn
    // its amount back into NAN.
    EXPECT_EQ(box.GetRow().GetCellText(3, 0), u"3,00 EUR");
    EXPECT_TRUE(box.GetList().GetRow(2)->IsShown()) << "it can be chosen again";
    EXPECT_EQ(box.GetList().GetCellText(3, 2), u"3,00 EUR");

    // The server sent these values before it received the new one.
    mRun.Controller().GetRules().mPhase = SendPhase::Held;
    Screen().Click(Centre(box.GetRow(), 3, 0)).Type(u"4").Key(VK_RETURN);
    mRun.Take(sample::Update(kForm).Set(kTip, sample::PriceColumn::Cells({1, 5, 3}, kEuro)));
    EXPECT_EQ(box.GetRow().GetCellText(3, 0), u"4,00 EUR");
    mRun.Controller().GetRules().mPhase = SendPhase::Free;

    // Now the 4 is sent. The same values come again after that, so they count as the server's
    // answer and replace it.
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    mRun.Take(sample::Update(kForm).Set(kTip, sample::PriceColumn::Cells({1, 5, 3}, kEuro)));
    EXPECT_EQ(box.GetRow().GetCellText(3, 0), u"3,00 EUR") << "the server knows it and has another one";
}

// Amounts of the server can't be changed. Only one cell accepts a value.
TEST_F(Boxes, OneValueCanBeEntered)
{
    const auto& box = Find<C_Feme_DBSKonfigBoxTable>(kBudgets);
    Screen().Click(Centre(box, 4, 1)).Type(u"7").Key(VK_RETURN);
    EXPECT_EQ(box.GetCellText(4, 1), u"500,00 EUR");
    Heard();
    Screen().Click(Centre(box, 4, 2)).Type(u"250");
    EXPECT_EQ(Heard().size(), 0u) << "no answer comes while the user types";
    TakePicture("box-value");
    Screen().Key(VK_RETURN);
    EXPECT_EQ(box.GetCellText(4, 2), u"250,00 EUR");
    const auto heard = Heard();
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_EQ(heard[0][1], COM_KonfigBox_SelectionChanged);
    EXPECT_EQ(heard[1], (std::vector<int64_t>{kBudget, COM_UpdateElement, 2}));
    // Leaves row 2, so that the next click into its amount is a new choice. The click into the
    // other box then ends the entry with nothing typed.
    Screen().Click(Centre(box, 3, 0));
    Heard();
    Screen().Click(Centre(box, 4, 2)).Click(Centre(Find<C_Feme_DBSKonfigBoxTable>(kSeats), 3, 1));
    EXPECT_EQ(Heard()[0], (std::vector<int64_t>{kBudgets, COM_KonfigBox_SelectionChanged, kLeftButton, 2, 3, kByClick}))
        << "also without a new amount";
}

TEST_F(Boxes, TheServerOpensAnotherRowForTheValue)
{
    const auto& box = Find<C_Feme_DBSKonfigBoxTable>(kBudgets);
    // Row 1 and column 3, counted as in AsksFor. This opens the amount in grid column 4 of row 1,
    // which accepts nothing in OneValueCanBeEntered.
    mRun.Take(sample::Update(kForm).Set(kBudgets, {0x800000, [](C_Buffer& buffer) {
                                                       buffer.WriteInt32(1);
                                                       buffer.WriteInt32(3);
                                                   }}));
    Screen().Run().Click(Centre(box, 4, 1)).Type(u"7").Key(VK_RETURN);
    EXPECT_EQ(box.GetCellText(4, 1), u"7,00 EUR");
}

TEST_F(Boxes, AreAsLargeAsTheirOptions)
{
    const auto measure = [this](int32_t id) {
        int32_t width = 0, height = 0;
        mRun.Controller().FindElement(id)->MeasureContentSize({.horizontal = true, .vertical = true}, width, height);
        return CSize(width, height);
    };
    const CSize seats = measure(kSeats), budgets = measure(kBudgets);
    // The width is the sum of the columns, 188 here and 198 for the budgets, give or take 8
    // pixels. Both boxes have three rows, so their heights must be equal.
    EXPECT_NEAR(seats.cx, 18 + 20 + 150, 8);
    EXPECT_NEAR(budgets.cx, 18 + 20 + 80 + 80, 8);
    EXPECT_EQ(seats.cy, budgets.cy);
    EXPECT_GT(seats.cy, 40);
}

TEST_F(Boxes, KeepTheTypedValueWhenAnotherProgramIsActivated)
{
    const auto& tips = Find<C_Feme_DBSKonfigBoxTableCompact>(kTips).GetRow();
    const auto& budgets = Find<C_Feme_DBSKonfigBoxTable>(kBudgets);
    // The cells that accept a typed value: column 3 in the folded row, and column 4 of row 2 in
    // the open box.
    const std::tuple<const C_Gui_Table&, int32_t, int32_t> cells[] = {{tips, 3, 0}, {budgets, 4, 2}};
    for (const auto& [grid, column, row] : cells) {
        Screen().Click(Centre(grid, column, row)).Type(u"25,5");
        const HWND front = GetActiveWindow();
        // Tells the client that none of its windows has the focus any more. No key has ended the
        // entry, so the formatted text shows that the loss of the focus did.
        DisplayInput().OnFocusChanged(0);
        Screen().Run();
        EXPECT_EQ(grid.GetCellText(column, row), u"25,50 EUR");
        DisplayInput().OnFocusChanged(front);
        Screen().Run();
    }
}

// The focus stays also when the server answers that another option is chosen.
TEST_F(Boxes, TheFocusStaysWhenTheServerChangesTheChoice)
{
    const auto& box = Find<C_Feme_DBSKonfigBoxTable>(kBudgets);
    const auto answer = [] {
        return Commands().Change(
            sample::Update(kForm).Set(kBudgets + 11, sample::ChoiceColumn::Cells({true, false, false})));
    };
    mServer.Send(answer());
    Screen().Click(Centre(box, 4, 2)).Type(u"25");
    // The answer can arrive while 25 stands in the open cell. The 0 typed afterwards must still go
    // there, so that 250 comes out.
    mRun.Controller().SendHeartbeat(true);
    Heard();
    Screen().Type(u"0").Key(VK_RETURN);
    EXPECT_EQ(box.GetCellText(4, 2), u"250,00 EUR");
    Heard();
    mServer.Send(answer());
    Screen().Key(VK_UP);
    Heard();
    // Up leads from row 2, where the user is, to row 1. The answer marks row 0, but must not move
    // him there.
    EXPECT_EQ(box.GetSelection().GetPlace().row, 1);
    mServer.Send(Commands().Change(sample::Update(kForm).Set(kBudgets, sample::ConfigurationBox::Selected(0))));
    Screen().Key(VK_UP);
    Heard();
    EXPECT_EQ(box.GetCellText(4, 2), u"250,00 EUR") << "what was entered before";
}

// Some servers put a folded box and a picture into a panel of their own.
TEST_F(Boxes, FoldedOnesAreAsHighAsTheirFont)
{
    // Panel and box are asked to be only 12 high, less than the 16 expected below. The box grows
    // with its font, and its anchor at the bottom makes the panel grow along.
    constexpr int32_t kPanel = 600, kPicture = 601, kBox = 602;
    mServer.Send(Commands().Change(sample::Update(kForm)
                                       .Add(sample::Panel(kPanel).At(240, 110, 120, 12))
                                       .Add(sample::Graphic(kPicture, 4).At(0, 0, 16, 16).In(kPanel))
                                       .Add(sample::ConfigurationBox(kBox, 1, 1)
                                                .Folds()
                                                .At(20, 0, 100, 12)
                                                .In(kPanel)
                                                .Anchored({.bottom = sample::Anchor::KeepsSize}))
                                       .Add(sample::OptionColumn(kBox + 1, "Option", 80, {"Only one"}).In(kBox))));
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    const auto heightOf = [&](int32_t id) { return Find<C_Client__Element>(id).GetWindow()->WindowRect().Height(); };
    EXPECT_GE(heightOf(kBox), 16);
    EXPECT_EQ(heightOf(kPanel), heightOf(kBox)) << "all of it can be seen";
}

TEST_F(Boxes, AFrameMarksTheFocusedButton)
{
    constexpr int kButton = 101;
    const HWND box = mRun.WindowOf(kTips);
    const std::vector<uint32_t> former = Screen().Run().Pixels(box);
    platform::SetFocus(GetDlgItem(box, kButton));
    EXPECT_TRUE(Screen().Run().Pixels(box) != former);
    // Activating another window takes the focus from the button. The frame has to vanish
    // completely, since the pixels must equal those from before.
    CFrameWnd other;
    other.CreateEx(0, nullptr, u"Other", WS_POPUP | WS_VISIBLE, 900, 0, 100, 100, 0, 0);
    SetForegroundWindow(other.m_hWnd);
    EXPECT_TRUE(Screen().Run().Pixels(box) == former);
}

// A read-only box must take the focus. Otherwise the user would go on typing into the former field.
TEST_F(Boxes, TheServerCanFocusAReadOnlyOne)
{
    using sample::Element;
    auto& box = Find<C_Feme_DBSKonfigBoxTableCompact>(kColours);
    // Puts the focus into the cell for an amount, where typed keys would end up if the read-only
    // box did not take it.
    Screen().Click(Centre(Find<C_Feme_DBSKonfigBoxTable>(kBudgets), 4, 2));
    mServer.Send(Commands().Change(
        sample::Update(kForm)
            .Attributes(kColours, {Element::kVisible.attributes | Element::kEnabled.attributes |
                                   Element::kReadOnly.attributes | Element::kColouredFrame.attributes})
            .Focus(kColours)));
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    EXPECT_TRUE(box.IsOwnWindow(platform::GetFocus()));
    EXPECT_FALSE(box.OpenDropDown()) << "there is nothing to choose";
}

TEST_F(Boxes, AHiddenOneLeavesTheFocusWhenItsListCloses)
{
    constexpr int32_t kPanel = 600, kBox = 601;
    mRun.Take(sample::Update(kForm)
                  .Add(sample::Panel(kPanel).At(240, 110, 120, 40))
                  .Add(sample::ConfigurationBox(kBox, 1, 1).Folds().At(0, 0, 100, 20).In(kPanel))
                  .Add(sample::OptionColumn(kBox + 1, "Option", 80, {"Only one"}).In(kBox)));
    // The list must be open when both changes arrive. The first hides the panel around it, and the
    // second removes the box that gets the focus next.
    EXPECT_TRUE(Find<C_Feme_DBSKonfigBoxTableCompact>(kBox).OpenDropDown());
    // The focus goes to the first box, and on to the form when that is removed.
    mServer.Send(Commands()
                     .Change(sample::Update(kForm).Attributes(kPanel, sample::Element::kEnabled))
                     .Change(sample::Update(kForm).Remove(kSeats)));
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    EXPECT_TRUE(platform::IsWindowVisible(platform::GetFocus()));
}

// A step names the column, the row, and what was done there.
TEST_F(Boxes, RepeatRecordedSteps)
{
    // The step carries the numbers of these names as text, so their order must stay: Move is 0,
    // Question 1, Choice 2 and Caption 3.
    enum class Recorded { Move, Question, Choice, Caption };
    constexpr int64_t kChanged = COM_KonfigBox_SelectionChanged, kAsked = COM_EXP_RequestErklaerung;
    const auto repeat = [this](int32_t box, int32_t column, int32_t row, Recorded click) {
        S_ShortcutEntry step{.action = ShortcutAction::ChooseCell, .targetId = column};
        for (const int32_t number : {row, static_cast<int32_t>(click)}) {
            C_StringU parameter;
            parameter.Format(u"%d", number);
            step.parameters.Add(parameter);
        }
        ExecuteShortcutAction(mRun.Find(box), step);
        // Keeps the first event of the box itself and skips those of its columns, such as the
        // update of the choice. An empty list means that the box reported nothing.
        std::vector<int64_t> first;
        for (const std::vector<int64_t>& event : Heard())
            if (first.empty() && event[0] == box)
                first = event;
        return first;
    };
    using Event = std::vector<int64_t>;
    EXPECT_EQ(repeat(kSeats, kSeat, 2, Recorded::Move), (Event{kSeats, kChanged, 0, 2, 2, kInPassing}));
    EXPECT_EQ(repeat(kSeats, kSeat, 0, Recorded::Choice), (Event{kSeats, kChanged, 0, 0, 2, kByClick}));
    EXPECT_EQ(repeat(kSeats, kSeats + 10, 1, Recorded::Question), (Event{kSeats, kAsked, 1}));
    EXPECT_EQ(repeat(kSeats, kSeat, 99, Recorded::Choice), Event()) << "there is no such row";
    const auto& seats = Find<C_Feme_DBSKonfigBoxTable>(kSeats);
    repeat(kSeats, kSeat, 0, Recorded::Caption);
    EXPECT_EQ(seats.GetCellText(3, 0), u"Cloth") << "sorted";

    EXPECT_EQ(repeat(kColours, kColour, 2, Recorded::Choice), (Event{kColours, kChanged, 0, 2, 2, kByClick}));
    EXPECT_EQ(repeat(kColours, kColours + 10, 1, Recorded::Question), (Event{kColours, kAsked, 1}));
    EXPECT_EQ(repeat(kColours, kColour, 99, Recorded::Choice), Event());

    // The value is set on the column kTip and not on its box, so the event has the id of the
    // column.
    S_ShortcutEntry entry{.action = ShortcutAction::SetValue, .text = u"250"};
    ExecuteShortcutAction(mRun.Find(kTip), entry);
    const auto heard = Heard();
    ASSERT_FALSE(heard.empty());
    EXPECT_EQ(heard.front()[0], kTip);
}

} // namespace boxes_test
