// The library for servers, as its users meet it: whatever a person changes comes with a name, and a server can set it.

#include "tests/control/talk.h"

#include "sample/elements/calendar.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/configuration_box.h"
#include "sample/elements/database_table.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/html_text.h"
#include "sample/elements/list_box.h"
#include "sample/elements/long_text.h"
#include "sample/elements/month_calendar.h"
#include "sample/elements/rich_text.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "sample/elements/tree.h"

#include "platform/controls/list_box.h"
#include "platform/system/code_pages.h"
#include "table_elements/table.h"
#include "views/appointments/calendar.h"
#include "widgets/calendar.h"
#include "widgets/radio_button.h"

#include <gmock/gmock.h>

using namespace client;
using namespace sample;
using ::testing::HasSubstr;
using ::testing::Not;

namespace {

enum Id : int32_t { kForm = 100, kOne = 200, kPart, kOther, kNext };
enum Format : int32_t { kNumber = 1, kDate, kEuro };

const C_DateTime kChristmas{C_Date::FromYmd(2026, 12, 24)};

class ServerLibrary : public Talk
{
protected:
    void Show(const Form& form)
    {
        mRun.reset();
        mServer.emplace(Commands()
                            .Fonts({"Arial 8"})
                            .Formats({{kNumber, "2#(10).##"}, {kDate, "1dd.MM.yyyy"}, {kEuro, "5<F/>"}})
                            .Show(form));
        mRun.emplace(*mServer);
        ASSERT_TRUE(mRun->HasStarted());
    }
    // What a person sees as the value.
    std::string Shown(int32_t id)
    {
        C_Client__Element& element = *Find(id);
        if (const auto* box = dynamic_cast<C_Feme_RadioButton*>(&element))
            return std::to_string(box->GetValue());
        if (const auto* month = dynamic_cast<C_Feme_Kalender*>(&element))
            return std::to_string(month->GetSelectedDate().ToPacked());
        if (const auto* table = dynamic_cast<C_Feme_Tabelle*>(&element)) {
            std::string rows;
            for (const int32_t row : table->GetSelectedRows())
                rows += std::to_string(row) + ' ';
            return rows;
        }
        if (const auto* calendar = dynamic_cast<C_Feme_Termine*>(&element)) {
            const C_Fe__Termin* chosen = calendar->GetSelectedAppointment();
            return chosen ? Utf8FromWide(chosen->GetLines().front().GetView()) : "";
        }
        if (dynamic_cast<CListBox*>(&element))
            return std::to_string(SendMessage(Window(id), LB_GETCURSEL, 0, 0));
        std::string text = Text(id);
        for (HWND part = GetWindow(Window(id), GW_CHILD); part && text.empty(); part = GetWindow(part, GW_HWNDNEXT))
            text = Utf8FromWide(WindowText(part));
        return text.empty() ? Utf8FromWide(element.GetText().GetView()) : text;
    }
};

TEST_F(ServerLibrary, SetsWhateverAPersonCanChange)
{
    const struct
    {
        const char* kind;
        Element element;
        S_Change change;
        std::string shown;
        std::vector<Element> columns{};
    } cases[] = {
        {"text", MaskEdit(kOne), MaskEdit::Value("Anna"), "Anna"},
        {"number", NumberEdit(kOne, 1, kNumber), NumberEdit::Value(7), "7.00"},
        {"amount", CurrencyEdit(kOne, 1, kEuro), CurrencyEdit::Value(7), "7,00 EUR"},
        {"text combo", TextCombo(kOne, {"Tea", "Coffee"}, "Tea"), TextCombo::Value("Coffee"), "Coffee"},
        {"number combo", NumberCombo(kOne, {1, 2}, 1, kNumber), NumberCombo::Value(2), "2.00"},
        {"date combo", NumberCombo::OfDates(kOne, {}, C_Date::Empty(), kDate), NumberCombo::Value(kChristmas),
         "24.12.2026"},
        {"date", DateEdit(kOne, C_DateTime::Zero(), kDate), DateEdit::Value(kChristmas), "24.12.2026"},
        {"month", MonthCalendar(kOne, C_Date()), MonthCalendar::Value(kChristmas),
         std::to_string(kChristmas.ToPacked())},
        {"check box", CheckBox(kOne, "On"), CheckBox::Value(1), "1"},
        {"spin", SpinControl(kOne, 0, 9, 1), SpinControl::Value(5), "5"},
        {"list", ListBox(kOne, {"Tea", "Coffee", "Milk"}), ListBox::Selected({2}), "2"},
        {"table",
         sample::Table(kOne, 3),
         sample::Table::Selected({0, 2}),
         "0 2 ",
         {TextColumn(kPart, "Name", 90, {"Tea", "Coffee", "Milk"}).In(kOne)}},
        {"table over records",
         DatabaseTable(kOne, 3),
         DatabaseTable::Selected({2}),
         "2 ",
         {DatabaseColumn(kPart, "Name", 90, {"Tea", "Coffee", "Milk"}).In(kOne)}},
        {"appointments", Calendar(kOne, kChristmas, kChristmas, {{kChristmas, kChristmas, "Dinner"}}),
         Calendar::Selected(0), "Dinner"},
        {"long text", LongText(kOne, ""), LongText::Value("Anna"), "Anna"},
        {"script", LongText(kOne, "", "IF"), LongText::Value("IF"), "IF"},
        {"letter", RichText(kOne, ""), RichText::Value("{\\rtf1 Anna}"), "Anna"},
        {"page", HtmlText(kOne, ""), HtmlText::Value("<p>Anna</p>"), "Anna"},
    };
    for (const auto& [kind, element, change, shown, columns] : cases) {
        Form form = Form(kForm, "Form").Size(380, 280).Add(Element(element).At(10, 10, 200, 100));
        for (const Element& column : columns)
            form.Add(column);
        Show(form);
        EXPECT_THAT(Shown(kOne), Not(HasSubstr(shown))) << kind;
        Say(Update(kForm).Set(kOne, change));
        EXPECT_THAT(Shown(kOne), HasSubstr(shown)) << kind;
    }
}

TEST_F(ServerLibrary, EmptiesFieldsForDates)
{
    for (const Element& field : {Element(DateEdit(kOne, kChristmas, kDate)),
                                 Element(NumberCombo::OfDates(kOne, {kChristmas}, kChristmas, kDate))}) {
        const bool isCombo = field.GetType() == COM_CreateDateComboBox;
        for (const C_DateTime& empty : {C_DateTime::Zero(), C_DateTime(C_Date::Empty())}) {
            Show(Form(kForm, "Form").Add(Element(field).At(10, 10, 200, 21)));
            EXPECT_EQ(Shown(kOne), "24.12.2026");
            Say(Update(kForm).Set(kOne, isCombo ? NumberCombo::Value(empty) : DateEdit::Value(empty)));
            EXPECT_THAT(Shown(kOne), Not(HasSubstr("0"))) << isCombo;
        }
    }
}

TEST_F(ServerLibrary, NamesWhatEventsBring)
{
    enum : int32_t {
        kTable = 300,
        kName,
        kPieces,
        kPaid,
        kList,
        kCombo,
        kTabs,
        kFirst,
        kSecond,
        kBox,
        kPanel,
        kUpload,
        kTree,
        kNodes
    };
    Show(Form(kForm, "Form")
             .Size(400, 300)
             .Add(sample::Table(kTable, 3)
                      .At(0, 0, 200, 100)
                      .With(sample::Table::kMovesColumns)
                      .Reports(sample::Table::kColumnWidths))
             .Add(TextColumn(kName, "Name", 100, {"Tea", "Coffee", "Milk"}).In(kTable))
             .Add(EditColumn(kPieces, "Pieces", 50, {"1", "2", "3"}).In(kTable))
             .Add(CheckColumn(kPaid, "Paid", 50, {false, false, false}).In(kTable))
             .Add(ListBox(kList, {"Tea", "Coffee", "Milk"}).At(200, 0, 90, 60).With(ListBox::kSeveral))
             .Add(TextCombo(kCombo, {"Tea", "Coffee"}, "Tea").At(200, 70, 90, 21))
             .Add(TabControl(kTabs, kFirst).At(0, 110, 150, 60))
             .Add(TabPage(kFirst, "First").In(kTabs))
             .Add(TabPage(kSecond, "Second").In(kTabs).With(TabPage::kClosable))
             .Add(CheckBox(kBox, "Paid").At(200, 110, 90, 20))
             .Add(Panel(kPanel).At(200, 140, 60, 40).With(Panel::kDragRight))
             .Add(Tree(kTree).At(0, 180, 150, 110).Reports(Tree::kDrops))
             .Add(NodeColumn(kNodes, "Name", 100, {{11, "Letters"}, {12, "Bills"}, {13, "Rest"}}).In(kTree)));
    Say(Update(kForm).Set(kTable, sample::Table::SeveralRows()));
    S_Event event;
    const auto next = [&](bool (S_Event::*happened)(int32_t) const, int32_t id) {
        do
            event = mServer->NextEvent(500);
        while (event.code != -1 && !(event.*happened)(id));
        return event.code != -1;
    };
    const auto cell = [this](int column, int row, int32_t id = kTable) {
        const auto& table = dynamic_cast<C_Feme_Tabelle&>(*Find(id));
        POINT point = table.GetCellRect(column, row).CenterPoint();
        ClientToScreen(table.m_hWnd, &point);
        return point;
    };
    using Numbers = std::vector<int32_t>;

    Screen().Click(cell(2, 1));
    ASSERT_TRUE(next(&S_Event::IsSelectionOf, kTable));
    EXPECT_EQ(event.GetRow(), 1);
    EXPECT_EQ(event.GetColumn(), kPieces);
    EXPECT_EQ(event.GetSelected(), Numbers{1});
    Say(Update(kForm).Set(kTable, sample::Table::Selected({0, 1})));
    Screen().HoldKey(VK_CONTROL).Click(cell(1, 2)).LetKeyGo(VK_CONTROL);
    ASSERT_TRUE(next(&S_Event::IsSelectionOf, kTable));
    EXPECT_EQ(event.GetSelected(), (Numbers{0, 1, 2})) << "of which only the last one came";
    Screen().Click(cell(3, 0));
    ASSERT_TRUE(next(&S_Event::IsCellOf, kPaid));
    EXPECT_EQ(event.GetRow(), 0);
    EXPECT_TRUE(event.IsOn());
    SetFocus(Window(kCombo));
    Screen().Key(VK_DOWN).Key(VK_DOWN).Key(VK_RETURN);
    ASSERT_TRUE(next(&S_Event::IsValueOf, kCombo));
    EXPECT_EQ(event.GetText(), "Coffee");
    Screen().Click(Window(kList));
    ASSERT_TRUE(next(&S_Event::IsSelectionOf, kList));
    EXPECT_EQ(event.GetText(), "Milk");
    EXPECT_EQ(event.GetEntry(), 2);
    Screen().Click(cell(1, 1), VK_RBUTTON);
    do
        event = mServer->NextEvent(500);
    while (event.code != -1 && !event.IsMenuRequest());
    EXPECT_EQ(event.GetRow(), 1);
    EXPECT_EQ(event.GetColumn(), kName);
    Screen().Key(VK_ESCAPE);

    const auto& table = dynamic_cast<C_Feme_Tabelle&>(*Find(kTable));
    const POINT name = cell(1, 0), pieces = cell(2, 0);
    const int header = name.y - table.GetCellRect(1, 0).Height();
    Screen().Drag(POINT{name.x, header}, POINT{pieces.x + 10, header});
    ASSERT_TRUE(next(&S_Event::IsOrderOf, kTable));
    EXPECT_EQ(event.GetColumns(), (Numbers{kPieces, kName, kPaid}));
    ASSERT_TRUE(next(&S_Event::IsWidthsOf, kTable));
    EXPECT_NEAR(event.GetWidths().at(1), table.GetColumnWidth(2), 2); // they are rounded again afterwards
    Screen().Click(cell(1, 1, kTree));
    ASSERT_TRUE(next(&S_Event::IsSelectionOf, kTree));
    EXPECT_EQ(event.GetRow(), 12);
    EXPECT_EQ(event.GetSelected(), Numbers{12});
    const POINT letters = cell(1, 0, kTree), rest = cell(1, 2, kTree);
    Screen().Drag(letters, POINT{rest.x, rest.y + (rest.y - letters.y) / 6});
    ASSERT_TRUE(next(&S_Event::IsDropOf, kTree));
    EXPECT_EQ(event.GetNodes(), Numbers{11});
    EXPECT_EQ(event.GetRow(), 13);
}

// A question to the client ends a package, and closing a form is one.
TEST_F(ServerLibrary, ShowsAndClosesFormsInAnyOrder)
{
    const auto form = [](int32_t id) { return Form(id, "Form").Add(PushButton(id + 5, "Next").At(10, 10, 80, 26)); };
    for (int way = 0; way < 3; ++way) {
        Start({form(100), form(300)}, [&](const S_Event& event, Commands& commands) {
            if (!event.IsClick(105))
                return;
            if (way == 0)
                commands.CloseForm(100).Show(form(200)).Change(Update(200).Caption(205, "There"));
            if (way == 1)
                commands.Show(form(200)).CloseForm(100).Change(Update(200).Caption(205, "There"));
            if (way == 2)
                commands =
                    Commands().CloseForm(300).CloseForm(100).Show(form(200)).Change(Update(200).Caption(205, "There"));
        });
        Screen().Click(Window(105));
        EXPECT_FALSE(Find(105)) << way;
        EXPECT_TRUE(Screen().Find(u"There")) << way;
    }
}

// An update says all that it was told, and whoever names what is not there hears of it.
TEST_F(ServerLibrary, UpdatesOfAFormAddUp)
{
    Show(Form(kForm, "Form")
             .Size(400, 300)
             .Add(MaskEdit(kOne, "Anna", 0).At(0, 0, 100, 20))
             .Add(MaskEdit(kOther, "Ben", 0).At(0, 30, 100, 20))
             .Add(sample::Table(kNext, 3).At(0, 60, 200, 100).Hidden()));
    Say(Update(kForm).Title("Changed").Focus(kOther));
    EXPECT_EQ(platform::GetFocus(), Window(kOther));
    EXPECT_EQ(mRun->Controller().FindForm(kForm)->GetFormWindow()->GetWindowText(), u"Changed");
    EXPECT_FALSE(platform::IsWindowVisible(Window(kNext)));

    testing::internal::CaptureStderr();
    Say(Update(kForm).Set(77777, MaskEdit::Value("Emil")));
    EXPECT_NE(testing::internal::GetCapturedStderr().find("names element 77777"), std::string::npos);
}

TEST_F(ServerLibrary, SwitchesLeaveTheRestOfAnElementAlone)
{
    constexpr int32_t kSecondForm = 500;
    Start({Form(kForm, "Form")
               .Size(400, 300)
               .Add(PushButton(kOne, "Save").At(0, 0, 90, 26).Disabled())
               .Add(PushButton(kOther, "Go").At(0, 30, 90, 26))
               .Add(MaskEdit(kNext).At(0, 60, 90, 22)),
           Form(kSecondForm, "Second")},
          [](const S_Event& event, Commands& commands) {
              if (event.IsClick(kOther)) // also behind the question that closes a form
                  commands.Change(Update(kForm).ReadOnly(kNext))
                      .CloseForm(kSecondForm)
                      .Change(Update(kForm).Caption(kOther, "Gone").Enabled(kOne).Visible(kNext, false));
          });
    const uint32_t button = Find(kOne)->GetStyle(false), field = Find(kNext)->GetStyle(false);
    Screen().Click(Window(kOther)).Run();
    EXPECT_EQ(Text(kOther), "Gone");
    EXPECT_EQ(Find(kOne)->GetStyle(false), button | Element::kEnabled.attributes);
    EXPECT_EQ(Find(kNext)->GetStyle(false), (field | Element::kReadOnly.attributes) & ~3U);
}

TEST_F(ServerLibrary, ReadOnlyColumnsStaySoInNewRows)
{
    enum : int32_t { kTable = 300, kPieces, kDay };
    Show(Form(kForm, "Form")
             .Add(sample::Table(kTable, 1).At(0, 0, 300, 100))
             .Add(NumberColumn(kPieces, "Pieces", 90, {1}).In(kTable).ReadOnly())
             .Add(DateColumn(kDay, "Day", 90, {kChristmas}, kDate).In(kTable).ReadOnly()));
    constexpr int32_t kPale = 0xD0D0FF;
    Say(Update(kForm)
            .Set(kTable, sample::Table::Rows(2))
            .Set(kPieces, NumberColumn::Cells({1, 2}))
            .Set(kDay, DateColumn::Cells({kChristmas, kChristmas}, kDate))
            .Set(kTable, sample::Table::RowColours({{}, {.back = kPale}})));
    const auto& table = dynamic_cast<C_Feme_Tabelle&>(*Find(kTable));
    const C_StringU day = table.GetField(2, 1)->GetText();
    for (const int column : {1, 2}) {
        POINT cell = table.GetCellRect(column, 1).CenterPoint();
        ClientToScreen(table.m_hWnd, &cell);
        if (column == 1) { // not selected yet
            EXPECT_EQ(Screen().Pixel({cell.x - 30, cell.y - 7}), static_cast<COLORREF>(kPale));
        }
        Screen().DoubleClick(cell).Type(u"7").Key(VK_RETURN);
        EXPECT_EQ(Hear(COM_TAB_DblClick).GetRow(), 1) << column;
    }
    EXPECT_EQ(table.GetField(1, 1)->GetText(), u"2");
    EXPECT_EQ(table.GetField(2, 1)->GetText(), day);

    Say(Update(kForm).ReadOnly(kPieces, false)); // until the server says otherwise
    POINT cell = table.GetCellRect(1, 1).CenterPoint();
    ClientToScreen(table.m_hWnd, &cell);
    Screen().DoubleClick(cell).Type(u"7").Key(VK_RETURN);
    EXPECT_EQ(Utf8FromWide(table.GetField(1, 1)->GetText().GetView()), "72");
}

// The client tells a value once, and a person may leave it again as it is.
TEST_F(ServerLibrary, RefusedValuesComeAgain)
{
    std::vector<std::string> heard;
    Start({Form(kForm, "Form")
               .Add(MaskEdit(kOne).At(0, 0, 100, 20).Reports(MaskEdit::kLeaving))
               .Add(MaskEdit(kOther).At(0, 30, 100, 20))},
          [&heard](const S_Event& event, Commands& commands) {
              if (!event.IsValueOf(kOne))
                  return;
              heard.push_back(event.GetText());
              if (event.GetText() != "Anna")
                  commands.Change(Update(kForm).Focus(kOne, "Nobody is called so"));
          });
    SetFocus(Window(kOne));
    Screen().Type(u"x").Key(VK_TAB).Key(VK_TAB);
    EXPECT_EQ(platform::GetFocus(), Window(kOne));
    Screen().Key('A', {VK_CONTROL}).Type(u"Anna").Key(VK_TAB);
    EXPECT_EQ(platform::GetFocus(), Window(kOther));
    SetFocus(Window(kOne));
    Screen().Key(VK_TAB);
    EXPECT_EQ(heard, (std::vector<std::string>{"x", "x", "Anna"}));
}

// They say no length, and others stand behind them.
TEST(LastWords, OfWhatTheServerHasRemovedAreUnderstood)
{
    EventReader reader;
    reader.Learn(Commands().Show(Form(kForm, "Form").Add(TabControl(kOne)).Add(MaskEdit(kOther))).GetNews());
    reader.Learn(Update(kForm).Remove(kOne).GetNews());
    constexpr int8_t kEvents = 1;
    C_Buffer package;
    package.WriteInt8(kEvents);
    WriteInt32s(package, {kForm, kOne});
    package.WriteInt16(COM_Reg_TabSelect);
    WriteInt32s(package, {kPart, kForm, kOther});
    package.WriteInt16(COM_UpdateElement);
    WriteText(package, "Anna");
    const std::vector<S_Event> events = reader.Read(package);
    ASSERT_EQ(events.size(), 2U);
    EXPECT_EQ(events[1].GetText(), "Anna");
}

} // namespace
