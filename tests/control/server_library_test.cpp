// The library for servers: what it sends changes forms and elements as it says, and its questions and menus are
// answered.

#include "tests/control/server_library.h"

#include "sample/elements/calendar.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/database_table.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/html_text.h"
#include "sample/elements/list_box.h"
#include "sample/elements/long_text.h"
#include "sample/elements/month_calendar.h"
#include "sample/elements/rich_text.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tree.h"

#include "platform/testing/answers.h"

#include <gmock/gmock.h>

namespace server_library_test {

using ::testing::HasSubstr;
using ::testing::Not;

TEST_F(ServerLibrary, SetsWhateverTheUserCanChange)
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
            EXPECT_TRUE(empty.IsEmpty());
            Show(Form(kForm, "Form").Add(Element(field).At(10, 10, 200, 21)));
            EXPECT_EQ(Shown(kOne), "24.12.2026");
            Say(Update(kForm).Set(kOne, isCombo ? NumberCombo::Value(empty) : DateEdit::Value(empty)));
            EXPECT_THAT(Shown(kOne), Not(HasSubstr("0"))) << isCombo;
        }
    }
}

// A package ends with a question to the client, and closing a form is such a question.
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

// All changes of one update are applied. When an update refers to a missing element, the server prints a warning.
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
              if (event.IsClick(kOther)) // the second change follows the question that closes the form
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
        const POINT cell = OnScreen(table.m_hWnd, table.GetCellRect(column, 1).CenterPoint());
        if (column == 1) { // the row is not selected yet
            EXPECT_EQ(Screen().Pixel({cell.x - 30, cell.y - 7}), static_cast<COLORREF>(kPale));
        }
        Screen().DoubleClick(cell).Type(u"7").Key(VK_RETURN);
        EXPECT_EQ(Hear(COM_TAB_DblClick).GetRow(), 1) << column;
    }
    EXPECT_EQ(table.GetField(1, 1)->GetText(), u"2");
    EXPECT_EQ(table.GetField(2, 1)->GetText(), day);

    Say(Update(kForm).ReadOnly(kPieces, false)); // this makes the cells editable
    Screen().DoubleClick(OnScreen(table.m_hWnd, table.GetCellRect(1, 1).CenterPoint())).Type(u"7").Key(VK_RETURN);
    EXPECT_EQ(table.GetField(1, 1)->GetText(), u"7");
}

TEST_F(ServerLibrary, QuestionsComeInTheLanguageOfTheClient)
{
    const auto ask = [](const S_Event& event, Commands& commands) {
        if (event.IsClick(kOne))
            commands.Message(7, "Order", "Go on?", MessageKind::YesNo);
    };
    const std::pair<int16_t, const char16_t*> cases[] = {{kGerman, u"Ja"}, {kFrench, u"Oui"}, {kEnglish, u"Yes"}};
    for (const auto& [language, yes] : cases) {
        mRun.reset();
        const Form form = Form(kForm, "Form").Add(PushButton(kOne, "Go").At(10, 10, 80, 26));
        mServer.emplace(Commands().Language(language).Show(form), ask);
        mRun.emplace(*mServer);
        Screen().Click(Window(kOne));
        EXPECT_TRUE(Screen().Find(yes)) << language;
        Screen().Key(VK_RETURN);
    }
}

// The client asks the server for these menus before it opens them, and for context menus after a right click.
TEST_F(ServerLibrary, MenusMayWaitForTheServer)
{
    constexpr int32_t kNew = 1, kFresh = 2, kClear = 3;
    const auto answers = std::make_shared<bool>(false); // shared, as the server outlives this test
    Start(
        {Form(kForm + 400, "Main"), Form(kForm, "Form")
                                        .Menu({{"File", {{kNew, "New"}}}})
                                        .MenuIsDynamic()
                                        .Add(MaskEdit(kOther, "Anna").At(10, 70, 80, 20).With(MaskEdit::kServerMenu))},
        [=](const S_Event& event, Commands& commands) {
            if (*answers && event.IsMenuRequest())
                commands.Change(event.element == 0 ? Update(kForm).Menu(0, {{"File", {{kFresh, "Fresh"}}}})
                                                   : Update(kForm).Menu(event.element, {{kClear, "Clear"}}));
        });
    const auto choose = [&](const char* item, POINT point, int32_t button) {
        Answers().Menu(item);
        Screen().Click(point, button);
        return Hear(COM_MenuItemSelected).GetItem();
    };
    RECT field, content;
    GetWindowRect(Window(kOther), &field);
    const CWnd* const window = mRun->Controller().FindForm(kForm)->GetFormWindow();
    window->GetClientRect(&content);
    window->ClientToScreen(&content);
    const POINT bar{content.left + 10, content.top - 8}, inField{field.left + 5, field.top + 5};
    EXPECT_EQ(choose("New", bar, VK_LBUTTON), kNew);
    Answers().Menu("Select All");
    Screen().Click(inField, VK_RBUTTON).Type(u"Ben");
    EXPECT_EQ(Text(kOther), "Ben") << "its own menu";
    *answers = true;
    EXPECT_EQ(choose("Fresh", bar, VK_LBUTTON), kFresh);
    EXPECT_EQ(choose("Clear", inField, VK_RBUTTON), kClear);
}

// The client sends a value only once, but the user may leave a refused value unchanged.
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

TEST_F(ServerLibrary, RefusedValuesThatTheServerReplacesAreGone)
{
    const std::pair<Element, S_Change> cases[] = {{MaskEdit(kOne), MaskEdit::Value("3")},
                                                  {TextCombo(kOne, {"3"}, ""), TextCombo::Value("3")},
                                                  {SpinControl(kOne, 0, 9, 3), SpinControl::Value(3)}};
    for (const auto& [field, value] : cases) {
        int heard = 0;
        Start({Form(kForm, "Form").Add(Element(field).At(0, 0, 100, 20)).Add(MaskEdit(kOther).At(0, 30, 100, 20))},
              [&](const S_Event& event, Commands& commands) {
                  if (event.IsValueOf(kOne) && ++heard == 1)
                      commands.Change(Update(kForm).Focus(kOne, "At most 5").Set(kOne, value));
              });
        SetFocus(Window(kOne));
        Screen().Key('A', {VK_CONTROL}).Type(u"7").Key(VK_TAB).Key(VK_TAB);
        EXPECT_EQ(heard, 1) << field.GetType();
    }
}

TEST_F(ServerLibrary, ARefusedTimeThatTheServerReplacesIsGone)
{
    int heard = 0;
    Start({Form(kForm, "Form")
               .Size(400, 300)
               .Add(Calendar(kOne, kChristmas, kChristmas, {}).At(0, 0, 300, 200))
               .Add(MaskEdit(kOther).At(0, 230, 100, 20))},
          [&](const S_Event& event, Commands& commands) {
              if (event.IsValueOf(kOne) && ++heard == 1)
                  commands.Change(Update(kForm).Focus(kOne, "Not then").Set(kOne, Calendar::Current(kChristmas)));
          });
    RECT calendar;
    GetWindowRect(Window(kOne), &calendar);
    Screen().Click(POINT{calendar.left + 150, calendar.top + 120}).Click(Window(kOther));
    EXPECT_EQ(heard, 1);
}

// The user has closed a node, and the application sends the same nodes with another text.
TEST_F(ServerLibrary, NodesStayAsTheUserLeavesThem)
{
    const auto nodes = [](const char* name) {
        return std::vector<S_Node>{{1, name, {{2, "March"}, {3, "April"}}}, {4, "Bills", {{5, "Tea"}}}};
    };
    Start(
        {Form(kForm, "Form").Add(Tree(kOne).At(0, 0, 200, 200)).Add(NodeColumn(kPart, "", 150, nodes("A")).In(kOne))});
    auto& table = dynamic_cast<C_Gui_Table&>(*Find(kOne));
    EXPECT_EQ(table.GetRowCount(), 5);
    SetFocus(table.m_hWnd);
    Screen().Key(VK_HOME, {VK_CONTROL}).Key(VK_LEFT);
    EXPECT_EQ(table.GetCellText(1, 0), u"A");
    Say(Update(kForm).Set(kPart, NodeColumn::Nodes(nodes("B"))));
    EXPECT_EQ(table.GetCellText(1, 0), u"B");
    const auto isShown = [&table](int32_t row) { return !table.GetCellRect(1, row).IsRectEmpty(); };
    EXPECT_FALSE(isShown(1));
    EXPECT_TRUE(isShown(4));
}

// Events have no length. So the reader must still know removed elements to find the events that follow.
TEST(EventReader, ReadsEventsOfRemovedElements)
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

} // namespace server_library_test
