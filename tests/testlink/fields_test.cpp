// Values that the user enters are recorded and replayed: the server must get the same values in the same order.

#include "tests/client_run.h"
#include "tests/testlink/test_tool.h"

#include "forms/windows/docking_form.h"
#include "sample/applications/planner/planner.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/currency_edit.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/html_text.h"
#include "sample/elements/list_box.h"
#include "sample/elements/long_text.h"
#include "sample/elements/month_calendar.h"
#include "sample/elements/rich_text.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/sub_form_combo.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace client;
using namespace sample;

namespace fields_test {

enum Id : int32_t {
    kForm = 100,
    kText = 201,
    kNumber,
    kAmount,
    kDay,
    kTimes,
    kSizes,
    kDays,
    kColour,
    kMonth,
    kList,
    kSpin,
    kSeveral,
    kCombo,
    kClosedView,
    kSubForm,
    kInner
};
enum FormatId : int32_t { kNumberFormat = 1, kDateFormat, kEuro };

Form Sheet()
{
    const C_Date day = C_Date::FromYmd(2024, 2, 29);
    return Form(kForm, "Sheet")
        .Size(400, 280)
        .Add(MaskEdit(kText).At(10, 10, 120, 21))
        .Add(NumberEdit(kNumber, 1, kNumberFormat).At(10, 40, 120, 21))
        .Add(CurrencyEdit(kAmount, 2, kEuro).At(10, 70, 120, 21))
        .Add(DateEdit(kDay, C_DateTime(day), kDateFormat).At(10, 100, 120, 21))
        .Add(NumberCombo(kSizes, {1, 12, 123}, 1, kNumberFormat).At(10, 130, 120, 21))
        .Add(NumberCombo::OfDates(kDays, {day, C_Date::FromYmd(2024, 3, 1)}, day, kDateFormat).At(10, 160, 120, 21))
        .Add(TextCombo(kColour, {"Red", "Green", "Blue"}, "Red").At(10, 190, 120, 21))
        .Add(SpinControl(kSpin, 0, 100, 5).At(10, 220, 120, 21))
        .Add(MonthCalendar(kMonth, day).At(150, 10, 120, 110))
        .Add(ListBox(kList, {"First", "Second", "Third"}).At(150, 180, 120, 70))
        .Add(ListBox(kSeveral, {"North", "East", "South"}).At(280, 180, 120, 70).With(ListBox::kSeveral))
        .Add(SubFormCombo(kCombo, 200, 100)
                 .At(10, 250, 120, 22)
                 .Reports(SubFormCombo::kOpening | SubFormCombo::kClosing))
        .Add(sample::Panel(kClosedView).In(kCombo).At(0, 0, 100, 20))
        .Add(sample::Panel(kSubForm).In(kCombo).At(0, 0, 200, 100))
        .Add(MaskEdit(kInner).In(kSubForm).At(10, 10, 100, 20));
}

struct S_Application
{
    Commands start;
    std::function<void(const S_Event&, Commands&)> answer = [](const S_Event&, Commands&) {};
};

struct S_Visit
{
    std::array<C_StringList, 3> recorded;
    std::vector<S_Event> events;
};

S_Visit Visit(const S_Application& application, S_RecorderAction first, const std::vector<int32_t>& codes,
              const std::function<void(ClientRun&)>& act)
{
    const TestStage stage;
    SetPasswordKey();
    S_Visit visit;
    const Server server(application.start, [&](const S_Event& event, Commands& commands) {
        if (std::ranges::find(codes, event.code) != codes.end())
            visit.events.push_back(event);
        application.answer(event, commands);
    });
    Tool tool;
    tool.Begin(std::move(first));
    {
        ClientRun run(C_StringA(server.GetStartText() + tool.GetStartText()).ToStringU(), 980, 540);
        act(run);
    }
    if (const auto result = tool.GetResult())
        visit.recorded = result->lists;
    return visit;
}

// Records a visit and replays it. Events with the given codes must be the same both times.
template <class Application>
S_Visit DoTwice(const Application& make, const std::vector<int32_t>& codes, const std::function<void(ClientRun&)>& act)
{
    const S_Visit first = Visit(make(), {u"QTD2IEP_ACTION", u"RECORD", {}}, codes, act);
    const S_Visit second =
        Visit(make(), {u"QTD2IEP_REPLAY", u"", WithStart(first.recorded, u"-start=sheet")}, codes, [](ClientRun&) {});
    EXPECT_FALSE(first.events.empty());
    EXPECT_EQ(second.events, first.events);
    return first;
}

void FillIn(ClientRun& run)
{
    const auto place = [&run](int32_t id, int32_t x, int32_t y) {
        POINT point{x, y};
        ClientToScreen(run.Controller().FindElement(id)->GetHwnd(), &point);
        return point;
    };
    Screen().Click(place(kText, 5, 5)).Type(u"Anna").Key(VK_TAB);
    Screen().Type(u"7,5").Key(VK_TAB);
    Screen().Type(u"19,90").Key(VK_TAB);
    Screen().Type(u"24122026").Key(VK_TAB);
    Screen().Key(VK_DOWN).Key(VK_DOWN).Key(VK_RETURN).Key(VK_TAB);
    Screen().Key(VK_DOWN).Key(VK_DOWN).Key(VK_RETURN).Key(VK_TAB);
    Screen().Key(VK_DOWN).Key(VK_DOWN).Key(VK_RETURN).Key(VK_TAB);
    Screen().Key('A', {VK_CONTROL}).Type(u"42").Key(VK_TAB);
    Screen().Click(place(kSizes, 20, 10)).Key('A', {VK_CONTROL}).Type(u"7,5").Key(VK_TAB);
    Screen().Type(u"31122025").Key(VK_TAB);
    Screen().Key('A', {VK_CONTROL}).Type(u"Violet").Key(VK_TAB);
    Screen().Click(place(kColour, 20, 10)).Key('A', {VK_CONTROL}).Key(VK_DELETE);
    Screen().Click(place(kMonth, 115, 8)); // goes to the next month
    Screen().Click(place(kMonth, 60, 60));
    Screen().Click(place(kList, 10, 20)).Wait(600).DoubleClick(place(kList, 10, 35));
    Screen().Click(place(kSeveral, 10, 5)).Click(place(kSeveral, 10, 35)).Click(place(kSeveral, 10, 5));
    Screen().Click(place(kCombo, 112, 10)).Wait(300).Type(u"inside").Wait(600).Click(place(kText, 50, 5));
    Screen().Wait(300).Click(place(kCombo, 112, 10)).Wait(300).Key(VK_ESCAPE);
}

TEST(TestLink, RepeatsInputInFields)
{
    const auto make = [] {
        return S_Application{
            Commands()
                .Formats({{kNumberFormat, "2#(10).##"}, {kDateFormat, "1dd.MM.yyyy"}, {kEuro, "5<F/>"}})
                .Show(Sheet())};
    };
    const S_Visit visit = DoTwice(make,
                                  {COM_UpdateElement, COM_SelectTrigger, COM_LB_SelectionChanged, COM_LB_DblClick,
                                   COM_OpenTrigger, COM_CloseTrigger},
                                  FillIn);
    std::string steps;
    for (const C_StringU& package : visit.recorded[2])
        steps += EventsOf(package).GetView();
    EXPECT_NE(steps.find("~51~;"), steps.npos) << "forms drop down without further values";
}

TEST(TestLink, RepeatsMovesOfWindows)
{
    const auto make = [] {
        return S_Application{Commands().Show(Form(kForm, "Order")).Show(Form(400, "Second").Size(200, 80))};
    };
    DoTwice(make, {COM_Msk_UpdatePosSize}, [](ClientRun&) {
        RECT rect;
        GetWindowRect(Screen().Find(u"Second"), &rect);
        Screen().Drag(POINT{rect.left + 60, rect.top + 12}, POINT{rect.left + 90, rect.top + 32});
    });
}

// A server that checks a text when the user leaves the field must have the text by then.
TEST(TestLink, SendsLongTextsBeforeTheFocusLeaves)
{
    enum { kPage = 201, kNote, kPlain, kName };
    const auto make = [] {
        return S_Application{
            Commands().Show(Form(kForm, "Texts")
                                .Size(700, 400)
                                .Add(RichText(kNote, "A note").At(10, 10, 300, 90).Reports(Report<RichText>{1}))
                                .Add(HtmlText(kPage, "<p>A page</p>").At(10, 110, 300, 90).Reports(Report<HtmlText>{1}))
                                .Add(LongText(kPlain, "A text").At(10, 210, 300, 90).Reports(Report<LongText>{1}))
                                .Add(MaskEdit(kName).At(10, 310, 300, 21).Reports(MaskEdit::kLeaving)))};
    };
    const S_Visit visit = DoTwice(make, {COM_UpdateElement, COM_OutTrigger}, [](ClientRun& run) {
        const auto click = [&run](int32_t id) {
            POINT inside{100, 10};
            ClientToScreen(run.Controller().FindElement(id)->GetHwnd(), &inside);
            Screen().Click(inside).Wait(600);
        };
        for (const int32_t id : {kNote, kPage, kPlain, kName}) {
            click(id);
            Screen().Type(u"and ");
        }
        click(kNote);
    });
    for (size_t i = 0; i + 1 < visit.events.size(); i += 2) {
        EXPECT_EQ(visit.events[i].code, COM_UpdateElement) << i;
        EXPECT_EQ(visit.events[i + 1].code, COM_OutTrigger) << i;
    }
    EXPECT_EQ(visit.events.size(), 8u);
}

TEST(TestLink, RepeatsScriptsToolsAndOutsideClicks)
{
    enum { kRules = 200, kScript = 210, kLabel, kTool = 400 };
    const auto make = [] {
        return S_Application{Commands()
                                 .Show(Form(kForm, "Desk"))
                                 .Show(Form(kRules, "Rules")
                                           .Size(600, 300)
                                           .Add(LongText(kScript, "total := 1;", "IF THEN").At(10, 10, 300, 90))
                                           .Add(Label(kLabel, "Rules of the house").At(10, 120, 200, 20)))
                                 .Show(Form(kTool, "Words").Size(160, 120).Docks(kRules, Form::Edge::Right))};
    };
    DoTwice(make, {COM_UpdateElement, COM_Msk_UpdatePosSize, COM_TD_SetEventElement}, [](ClientRun& run) {
        Screen().Click(run.Controller().FindElement(kScript)->GetHwnd()).Type(u"# sum ").Click("Rules of the house");
        auto& tool = dynamic_cast<C_Fe_DockingForm&>(*run.Controller().FindForm(kTool));
        RECT bar;
        GetWindowRect(tool.GetFrameOrSelf().m_hWnd, &bar);
        const POINT grip{bar.left + 30, bar.top + 6};
        Screen().Drag(grip, POINT{grip.x - 250, grip.y + 100});
        EXPECT_EQ(tool.GetDockedSide(), 0u);
        GetWindowRect(tool.GetFrameOrSelf().m_hWnd, &bar);
        Screen().Drag(POINT{bar.left + 30, bar.top + 14}, POINT{bar.left + 50, bar.top + 44});
    });
}

TEST(TestLink, RepeatsSelectionsInCalendarsAndGraphs)
{
    const auto make = [] {
        const auto planner = std::make_shared<Planner>(C_Date::FromYmd(2026, 3, 4));
        return S_Application{planner->Start(),
                             [planner](const S_Event& event, Commands& commands) { planner->Answer(event, commands); }};
    };
    enum {
        kNodesSelected = 143,
        kAppointmentSelected = 155,
        kRange,
        kDoubleClicked,
        kDateTimeChanged = 159,
        kMoved = 324
    };
    DoTwice(make, {kNodesSelected, kAppointmentSelected, kRange, kDoubleClicked, kDateTimeChanged, kMoved},
            [](ClientRun&) {
                Screen().Click(POINT{700, 125}).Wait(1000);
                Screen().Drag(POINT{700, 125}, POINT{690, 145}).Wait(1000);
                Screen().Drag(POINT{764, 147}, POINT{785, 147}).Wait(1000); // drags the right edge of the column
                Screen().DoubleClick(POINT{690, 145}).Wait(1000);
                Screen().Click(POINT{80, 225}).Wait(1000); // an appointment of Tuesday
                Screen().DoubleClick(POINT{80, 225}).Wait(1000);
                Screen().Key(VK_NEXT).Key(VK_RIGHT).Wait(1000);
                Screen().Click("Day").Wait(500);
                Screen().Click(POINT{200, 300}).Wait(1000);
                Screen().DoubleClick(POINT{200, 340}).Wait(1000);
            });
}

} // namespace fields_test
