// What users and test tools do with the basic elements, and what the server hears of it.

#include "tests/client_run.h"

#include "forms/element_commands.h"
#include "forms/shortcuts.h"
#include "sample/elements/file_button.h"
#include "sample/elements/list_box.h"
#include "sample/elements/month_calendar.h"
#include "widgets/calendar.h"

#include "platform/draw/metafile.h"
#include "platform/system/system_values.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Element;
using sample::Form;
using sample::Graphic;
using sample::Label;
using sample::ListBox;
using sample::S_Event;
using sample::Server;

namespace widget_actions_test {

// Runs a client against a scripted server and compares what the server hears, and in places what
// the screen shows, with the expected result. Input goes through Screen(), or straight to an
// element as an order or a recorded step. Each test sets up a TestStage first, then a server with
// its opening commands, then a client run on that server. Events queue at the server, so tests
// read away or skip the old ones before they judge the one they have caused.
constexpr int32_t kForm = 100, kElement = 200, kField = 201, kPlan = 501;

// The next event of the element, without those about the focus.
S_Event NextOf(Server& server)
{
    constexpr int32_t kFocus = 10;
    S_Event event;
    // A code of -1 stands for no event within the wait and is checked first, as such an event need
    // not name the element; otherwise silence would keep the loop running.
    do
        event = server.NextEvent(100);
    while (event.code != -1 && (event.code == kFocus || event.element != kElement));
    return event;
}

TEST(MessageBoxes, AreAnsweredByKeys)
{
    using sample::MessageKind;
    // These are the Windows numbers IDYES, IDNO, IDCANCEL and IDOK. Only kNothing is no answer: it
    // marks the keys that must leave the box open.
    constexpr int32_t kYes = 6, kNo = 7, kCancel = 2, kOk = 1, kNothing = -1;
    const struct
    {
        MessageKind kind;
        std::vector<int> keys;
        int32_t answer;
        int held = 0;
    } cases[] = {
        {MessageKind::YesNoCancel, {VK_RETURN}, kYes},
        {MessageKind::YesNoCancel, {VK_SPACE}, kYes},
        {MessageKind::YesNoCancel, {VK_TAB, VK_RETURN}, kNo},
        {MessageKind::YesNoCancel, {VK_TAB, VK_TAB, VK_SPACE}, kCancel},
        {MessageKind::YesNoCancel, {VK_RIGHT, VK_RETURN}, kNo},
        {MessageKind::YesNoCancel, {VK_DOWN, VK_RETURN}, kNo},
        {MessageKind::YesNoCancel, {VK_LEFT, VK_RETURN}, kCancel},
        {MessageKind::YesNoCancel, {VK_UP, VK_RETURN}, kCancel},
        {MessageKind::YesNoCancel, {VK_ESCAPE}, kCancel},
        {MessageKind::YesNoCancel, {'A'}, kCancel},
        {MessageKind::YesNoCancel, {'C'}, kCancel},
        {MessageKind::YesNo, {'N'}, kNo},
        {MessageKind::YesNo, {'N'}, kNo, VK_MENU},
        {MessageKind::YesNo, {'J'}, kYes},
        {MessageKind::YesNo, {'Y'}, kYes},
        {MessageKind::YesNo, {'O'}, kNothing},
        {MessageKind::YesNo, {VK_ESCAPE}, kNo},
        {MessageKind::Information, {'O'}, kOk},
        {MessageKind::Information, {'N'}, kNothing},
        {MessageKind::Information, {VK_ESCAPE}, kOk},
    };
    const TestStage stage;
    Server server(Commands().Show(Form(kForm, "Order")));
    ClientRun run(server);
    int32_t request = 0;
    for (const auto& [kind, keys, answer, held] : cases) {
        server.Send(Commands().Message(++request, "Order", "Shall it go?", kind));
        run.Controller().SendHeartbeat(true);
        Screen().Wait(2000);
        // The arrows go round: Left from Yes, the first button, ends at Cancel, the last, just as
        // two steps of Tab do.
        for (const int key : keys)
            held ? Screen().Key(key, {held}) : Screen().Key(key);
        // Silence ends the loop, too. Where no answer is due, the wait is only 50, as it has to
        // run out each time.
        S_Event event;
        do
            event = server.NextEvent(answer == kNothing ? 50 : 1000);
        while (event.code != -1 && !event.IsAnswerTo(request));
        EXPECT_EQ(event.code == -1 ? kNothing : event.GetAnswer(), answer) << request << ", key " << keys.front();
        EXPECT_EQ(Screen().Find(u"Shall it go?") != 0, answer == kNothing) << request;
        // A row without an answer still has its box open, which would take the keys of the next
        // row. Escape closes it, and the answer to that carries the old request number, so the
        // next loop skips it.
        Screen().Key(VK_ESCAPE);
    }
}

TEST(MessageBoxes, LeaveTheButtonsFreeHoweverLongTheirTextIs)
{
    const TestStage stage;
    Server server(Commands().Show(Form(kForm, "Order")));
    ClientRun run(server);
    std::string text;
    for (int line = 0; line < 300; ++line)
        text += "A line\n";
    server.Send(Commands().Message(1, "Order", text, sample::MessageKind::Information));
    run.Controller().SendHeartbeat(true);
    Screen().Wait(2000);
    const HWND button = Screen().Find(u"OK"), lines = Screen().Find(std::u16string(text.begin(), text.end()));
    // Both windows must exist before their places are read, or the two rectangles would stay
    // unset.
    ASSERT_TRUE(button && lines);
    RECT below, shown;
    GetWindowRect(button, &below);
    GetWindowRect(lines, &shown);
    EXPECT_LE(shown.bottom, below.top);
    Screen().Key(VK_RETURN);
}

TEST(MessageBoxes, BeforeTheFirstFormOpenOnTheMonitorWithTheMouse)
{
    const TestStage stage;
    SetMonitors({{{0, 0, 800, 600}, {0, 0, 800, 600}}, {{800, 0, 1600, 600}, {800, 0, 1600, 600}}});
    Server server{Commands()};
    ClientRun run(server);
    // The mouse changes sides between the messages, so a place kept from the first box would fail
    // the second round.
    for (const LONG x : {1200, 400}) {
        Screen().Move(POINT{x, 300});
        server.Send(Commands().Message(1, "Order", "Shall it go?", sample::MessageKind::Information));
        run.Controller().SendHeartbeat(true);
        Screen().Wait(2000);
        RECT place;
        GetWindowRect(Screen().Find(u"OK"), &place);
        EXPECT_EQ(place.left >= 800, x >= 800);
        Screen().Key(VK_RETURN);
    }
}

TEST(MonthCalendars, ShowAsManyMonthsAsFitAfterEachResize)
{
    const TestStage stage;
    const Server server(Commands().Show(
        Form(kForm, "Order").Add(sample::MonthCalendar(kElement, C_Date::FromYmd(2026, 12, 24)).At(0, 0, 300, 250))));
    ClientRun run(server);
    const auto& calendar = run.Find<C_Feme_Kalender>(kElement);
    EXPECT_EQ(calendar.CountPages(), 4);
    // A width of 300 holds two months side by side and 150 one; a height of 250 holds two rows and
    // 130 one. So 300 x 250 gives 2 * 2 = 4, also when the calendar grows again.
    for (const auto& [width, height, months] : {std::tuple{150, 130, 1}, {300, 130, 2}, {150, 250, 2}, {300, 250, 4}}) {
        run.Take(sample::Update(kForm).Place(kElement, 0, 0, width, height));
        EXPECT_EQ(calendar.CountPages(), months) << width << " x " << height;
    }
}

// Test tools repeat what a user has done. A right click leaves the keyboard where it is.
TEST(RecordedSteps, AreDoneByEachElement)
{
    constexpr int32_t kDoubleClicked = 157;
    const C_Date christmas = C_Date::FromYmd(2026, 12, 24);
    const std::vector<std::string> drinks{"Tea", "Milk", "Rum"};
    const auto list = [&](std::vector<int32_t> chosen = {}) { return ListBox(kElement, drinks, std::move(chosen)); };
    const auto label = [](sample::Report<Label> reports) { return Label(kElement, "Tea").Reports(reports); };
    struct S_Case
    {
        const char* what;
        Element element;
        S_ShortcutEntry step;
        std::vector<const char16_t*> parameters;
        S_Event heard; // only its code, numbers and selection count
        bool hasKeyboard = true;
    };
    const auto event = [](int32_t code, std::vector<int64_t> numbers = {}) {
        return S_Event{kForm, kElement, code, std::move(numbers), {}};
    };
    using Action = ShortcutAction;
    // An entry is found by its text and not by the recorded row: Milk with row 2 still selects row
    // 1, and Oil selects nothing. In a list with several choices the step toggles the entry, so
    // {0} becomes {0, 1} and {0, 1} becomes {0}.
    const S_Case cases[] = {
        {"a click on a label", label(Label::kClicks), {.action = Action::Press}, {}, event(COM_SelectTrigger, {0})},
        {"one that nobody wants", label({}), {.action = Action::IdleClick}, {}, event(-1), false},
        {"a double click",
         label(Label::kDoubleClicks),
         {.action = Action::DoubleClick},
         {u"3", u"4"},
         event(kDoubleClicked, {3, 4}),
         false},
        {"an entry",
         list(),
         {.action = Action::ChooseEntry, .text = u"Milk"},
         {u"1"},
         event(COM_LB_SelectionChanged, {1})},
        {"one that has moved",
         list(),
         {.action = Action::ChooseEntry, .text = u"Milk"},
         {u"2"},
         event(COM_LB_SelectionChanged, {1})},
        {"one that is gone", list(), {.action = Action::ChooseEntry, .text = u"Oil"}, {u"1"}, event(-1), false},
        {"one by the right button",
         list(),
         {.action = Action::ChooseEntry, .inputState = kRightButtonDown, .text = u"Milk"},
         {u"1"},
         event(COM_LB_SelectionChanged, {1}),
         false},
        {"one more",
         list({0}).With(ListBox::kSeveral),
         {.action = Action::ChooseEntry, .text = u"Milk"},
         {u"1"},
         event(COM_LB_SelectionChanged, {0, 1})},
        {"one less",
         list({0, 1}).With(ListBox::kSeveral),
         {.action = Action::ChooseEntry, .text = u"Milk"},
         {u"1"},
         event(COM_LB_SelectionChanged, {0})},
        {"a double click on an entry", list({1}), {.action = Action::DoubleClick}, {}, event(COM_LB_DblClick, {1})},
        {"a day",
         sample::MonthCalendar(kElement, christmas),
         {.action = Action::SetValue, .text = u"26.12.2026"},
         {},
         event(COM_UpdateElement, {christmas.PlusDays(2).ToPacked()})},
        {"no day",
         sample::MonthCalendar(kElement, christmas),
         {.action = Action::SetValue, .text = u"tomorrow"},
         {},
         event(-1),
         false},
        {"another month",
         sample::MonthCalendar(kElement, christmas),
         {.action = Action::TurnPages},
         {u"01.02.2027"},
         event(-1)},
        {"a place in a picture",
         Graphic(kElement, 4).Reports(Graphic::kClicks),
         {.action = Action::Click},
         {u"3", u"4"},
         event(COM_SelectTrigger, {0, 3, 4})},
        {"a move",
         Graphic(kElement, 4).Movable({0, 300, 0, 200}),
         {.action = Action::MoveAndSize},
         {u"30", u"40"},
         event(COM_Msk_UpdatePosSize, {30, 40, 0, 0}),
         false},
        {"a panel's new size",
         sample::Panel(kElement),
         {.action = Action::MoveAndSize},
         {u"30", u"40", u"120", u"50"},
         event(COM_Msk_UpdatePosSize, {30, 40, 120, 50}),
         false},
        {"a click on a button for files",
         sample::FileButton(kElement),
         {.action = Action::IdleClick},
         {},
         event(-1),
         false},
        {"a file that is gone",
         sample::FileButton(kElement),
         {.action = Action::SetValue, .text = u"/gone.txt"},
         {},
         event(COM_FileUploadTrigger, {0})},
    };
    // Each row gets a new stage, server and client, so neither focus nor selection carries over.
    for (const S_Case& c : cases) {
        const TestStage stage;
        Server server(Commands().Show(Form(kForm, "Shop")
                                          .Add(sample::MaskEdit(kField).At(0, 0, 100, 20))
                                          .Add(Element(c.element).At(10, 30, 200, 150))));
        ClientRun run(server);
        // Events from the start are read away, so that what follows stems from the step.
        while (server.NextEvent(10).code != -1)
            ;
        const std::vector<uint32_t> former = Screen().Run().Pixels(run.WindowOf(kElement));
        S_ShortcutEntry step = c.step;
        for (const char16_t* parameter : c.parameters)
            step.parameters.Add(parameter);
        ExecuteShortcutAction(run.Find(kElement), step);
        Screen().Wait(1000);
        const S_Event heard = NextOf(server);
        EXPECT_EQ(heard.code, c.heard.code) << c.what;
        const std::vector<int32_t> all = heard.GetSelected();
        // A selection is compared by its chosen entries, widened to 64 bits to match the expected
        // type, other events by their numbers.
        EXPECT_EQ(heard.code == COM_LB_SelectionChanged ? std::vector<int64_t>(all.begin(), all.end()) : heard.numbers,
                  c.heard.numbers)
            << c.what;
        EXPECT_EQ(platform::GetFocus() == run.WindowOf(kElement), c.hasKeyboard) << c.what;
        // Turning the pages sends no event, so only a changed picture proves that it took place.
        if (c.step.action == Action::TurnPages) {
            EXPECT_TRUE(Screen().Pixels(run.WindowOf(kElement)) != former) << c.what;
        }
    }
}

// A drawing that is as large as its element.
Commands ShowDrawing()
{
    // The drawing is a metafile header alone. It is static because the span merely points to its
    // bytes.
    static const ENHMETAHEADER header = {.rclBounds = {0, 0, 200, 200}};
    const std::span<const uint8_t> drawing{reinterpret_cast<const uint8_t*>(&header), sizeof header};
    return Commands()
        .Image(kPlan, "plan", drawing)
        .Show(Form(kForm, "Plan")
                  .Add(Graphic(kElement, kPlan)
                           .At(10, 10, 200, 200)
                           .With(Graphic::kZoomButtons)
                           .Reports(Graphic::kClicks)));
}

// The user marks a place in a drawing by a click, moves the mark, and looks at the drawing nearer or from further away.
TEST(Drawings, AreSearchedByKeysAndWheel)
{
    using Place = std::vector<int64_t>;
    const TestStage stage;
    Server server(ShowDrawing());
    ClientRun run(server);
    const HWND window = run.WindowOf(kElement);
    // Reads old events away first, so that an earlier click is not taken for the reply to Space.
    // Numbers 1 and 2 are x and y in the drawing; with fewer numbers, or no event, the Place is
    // empty and equals no expected one.
    const auto marked = [&] { // Space sends the marked place
        while (server.NextEvent(10).code != -1)
            ;
        Screen().Type(u" ");
        const S_Event event = NextOf(server);
        return event.numbers.size() < 3 ? Place() : Place{event.numbers[1], event.numbers[2]};
    };
    // The wait keeps this click apart from the one before, or both could count as a double click.
    // The point is one of the window, the result one of the drawing, so they differ after a zoom.
    const auto clickAt = [&](LONG x, LONG y) {
        Screen().Wait(1000).Click(OnScreen(window, {x, y}));
        return marked();
    };
    EXPECT_EQ(clickAt(50, 60), (Place{50, 60}));
    Screen().Wait(1000).HoldKey(VK_MENU).Click(OnScreen(window, {70, 60})).LetKeyGo(VK_MENU);
    EXPECT_EQ(NextOf(server).code, -1) << "with Alt, a click is only for the mark";
    clickAt(50, 60);
    // Each row goes on from the place that the row before has reached. An arrow moves the mark by
    // 1, with Ctrl by 10: from 51, 61 Ctrl and Left lead to 41, 61.
    const struct
    {
        int key, held;
        Place place;
    } moves[] = {{VK_RIGHT, 0, {51, 60}},       {VK_DOWN, 0, {51, 61}},           {VK_LEFT, VK_CONTROL, {41, 61}},
                 {VK_UP, VK_CONTROL, {41, 51}}, {VK_RIGHT, VK_CONTROL, {51, 51}}, {VK_UP, 0, {51, 50}}};
    for (const auto& [key, held, place] : moves) {
        const std::vector<uint32_t> former = Screen().Pixels(window);
        held ? Screen().Key(key, {held}) : Screen().Key(key);
        EXPECT_TRUE(Screen().Pixels(window) != former) << key;
        EXPECT_EQ(marked(), place) << key;
    }

    // The marked place stands in the middle of what the user looks at. Each step makes a fifth of the size.
    clickAt(100, 100);
    // The click is 60 to the right of the middle, so with place 100 in the middle it marks 100 +
    // 60 / scale.
    const auto besideIt = [&] { return clickAt(160, 100); }; // marks that place
    // Each zoom check has to begin at the plain scale with the mark at 100, 100, as besideIt moves
    // the mark.
    const auto backToTheMiddle = [&] {
        Screen().Click("Reset");
        clickAt(100, 100);
    };
    Screen().Type(u"+");
    // One step up is a scale of 1.2, and 60 / 1.2 = 50. One step down, below, is 0.8, and 60 / 0.8
    // = 75.
    EXPECT_EQ(besideIt(), (Place{150, 100}));
    // The window point 160 still shows place 150. Once that place is in the middle, a click at the
    // window's middle must return it.
    Screen().Wait(1000).HoldKey(VK_SHIFT).Click(OnScreen(window, {160, 100})).LetKeyGo(VK_SHIFT);
    EXPECT_EQ(clickAt(100, 100), (Place{150, 100})) << "with Shift, the place comes into the middle";
    backToTheMiddle();
    Screen().Type(u"-");
    EXPECT_EQ(besideIt(), (Place{175, 100}));
    backToTheMiddle();
    Screen().Move(OnScreen(window, {100, 100})).Wheel(3);
    EXPECT_EQ(besideIt(), (Place{150, 100}));
    backToTheMiddle();
    Screen().Move(OnScreen(window, {100, 100})).Wheel(2);
    EXPECT_EQ(besideIt(), (Place{160, 100})) << "the wheel has to turn further";
    backToTheMiddle();
    // The two notches of the check above still count, as Reset does not clear them: 2 + 2 + 2 = 6,
    // and three make a step. The steps add up to 1.4 instead of multiplying to 1.44; 60 / 1.4 is
    // about 42.86 and is cut to 42.
    Screen().Move(OnScreen(window, {100, 100})).Wheel(2).Wheel(2);
    EXPECT_EQ(besideIt(), (Place{142, 100})) << "two steps, as it has turned six notches";
    backToTheMiddle();
    // Ten steps down would take the scale below zero. It stops at 0.2, where 60 / 0.2 = 300.
    Screen().Type(u"----------");
    EXPECT_EQ(besideIt(), (Place{400, 100})) << "it does not vanish";
}

// A shape that the user draws by the mouse. With Shift, both sides have the same length.
TEST(Drawings, TakeLinesAndRectangles)
{
    // A line keeps the order in which it was drawn, from 50 to 10, while a rectangle comes with
    // the smaller value first. Shift cuts the longer side to the shorter one and keeps the
    // direction: from 50, 40 to 10, 20 the sides are 40 and 20, so the line ends at 30, 20.
    const struct
    {
        const char* shape;
        POINT from, to;
        bool hasShift;
        std::vector<int64_t> places; // x, then y, of both ends
    } cases[] = {
        {"LINE", {50, 40}, {10, 20}, false, {50, 10, 40, 20}},
        {"LINE", {50, 40}, {10, 20}, true, {50, 30, 40, 20}},
        {"LINE", {10, 20}, {50, 70}, true, {10, 50, 20, 60}},
        {"RECTANGLE", {50, 40}, {10, 20}, false, {10, 50, 20, 40}},
        {"RECTANGLE", {10, 20}, {50, 70}, true, {10, 50, 20, 60}},
    };
    const TestStage stage;
    Server server(ShowDrawing());
    ClientRun run(server);
    // Tells the element which shape to expect, then reads old events away, so that NextOf returns
    // the shape itself.
    const auto letDraw = [&](const char* shape) {
        constexpr int32_t kLetDrawShape = 151;
        C_Buffer fields;
        fields.WriteStringA(shape);
        C_Buffer order = fields;
        Dispatch(run.Find(kElement), kLetDrawShape, order);
        while (server.NextEvent(10).code != -1)
            ;
    };
    for (const auto& [shape, from, to, hasShift, places] : cases) {
        letDraw(shape);
        Screen().Wait(1000).Move(OnScreen(run.WindowOf(kElement), from)).Press();
        if (hasShift)
            Screen().HoldKey(VK_SHIFT);
        Screen().Move(OnScreen(run.WindowOf(kElement), to)).Release();
        if (hasShift)
            Screen().LetKeyGo(VK_SHIFT);
        const S_Event event = NextOf(server);
        // Each number packs two coordinates, number 1 both x and number 2 both y: 50 and 10 arrive
        // as 50 * 65536 + 10 = 3276810.
        EXPECT_EQ((std::vector<int64_t>{event.GetNumber(1) >> 16, event.GetNumber(1) & 0xFFFF, event.GetNumber(2) >> 16,
                                        event.GetNumber(2) & 0xFFFF}),
                  places)
            << shape << " from " << from.x;
    }
    // The left button stays down during the right click, and its later release must not send the
    // shape after all.
    Screen().Move(OnScreen(run.WindowOf(kElement), {10, 10})).Press().Move(OnScreen(run.WindowOf(kElement), {50, 50}));
    Screen().Click(OnScreen(run.WindowOf(kElement), {50, 50}), VK_RBUTTON).Release();
    EXPECT_EQ(NextOf(server).code, -1) << "the right button gives the shape up";
    letDraw("");
    Screen().Wait(1000).Click(OnScreen(run.WindowOf(kElement), {10, 20}));
    EXPECT_EQ(NextOf(server).GetNumber(1), 10) << "an ordinary click";
}

} // namespace widget_actions_test
