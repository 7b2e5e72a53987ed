// The parts around the content of forms: window frames, colour overlays, and items in the system menu.

#include "tests/client_run.h"

#include "base/process/client_settings.h"
#include "forms/panel.h"
#include "forms/windows/form_base.h"
#include "forms/windows/placement.h"
#include "graphics/drawing/snapshot.h"
#include "gui/menu_bar.h"
#include "platform/dialog/tray_icon.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"

#include "sample/lists.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;
using sample::Server;

namespace frames_test {

CRect RectOf(HWND window)
{
    CRect rect;
    GetWindowRect(window, &rect);
    return rect;
}

// The server orders something for the window of a form.
void Order(Server& server, ClientRun& run, int32_t form, WindowOperation operation)
{
    C_Buffer update, fields;
    sample::WriteInt32s(update, {form, 0x200, operation, 0, 0, 0, 0});
    fields.WriteBlob(update);
    server.Send(Commands().Raw(COM_UpdateDialog, fields));
    // Send leaves the commands with the server. The heartbeat makes the client fetch them, and Run
    // lets it handle what follows from them, so the three steps must keep this order.
    run.Controller().SendHeartbeat(true);
    Screen().Run();
}

TEST(Frames, AFormWithoutTheSystemsFrameIsMovedAndSizedByItsOwnEdges)
{
    TestStage stage;
    constexpr RECT kScreen{0, 0, 800, 600};
    // Fixes the screen before the client starts, so that its halves are known: 0 to 400 on the
    // left and 400 to 800 on the right.
    SetMonitors({{kScreen, kScreen}});
    Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note").Size(300, 200).With(Form::kFrameless)));
    ClientRun run(server);
    const HWND window = Screen().Find(u"Note");
    ASSERT_TRUE(window);
    const CRect start = RectOf(window);
    Screen().Drag(POINT{start.left + 100, start.top + 15}, POINT{start.left + 140, start.top + 45});
    CRect expected = start;
    expected.OffsetRect(40, 30);
    EXPECT_EQ(RectOf(window), expected);

    // A point 4 pixels inside the right edge still belongs to the border, so this drag changes the
    // width and leaves the other edges alone.
    Screen().Drag(POINT{expected.right - 4, expected.top + 100}, POINT{expected.right + 46, expected.top + 100});
    expected.right += 50;
    EXPECT_EQ(RectOf(window), expected);

    // The Windows key stays down for three presses. The first puts the form into the left half;
    // after the next two it must be back at its former place, which therefore has to be remembered
    // on the way.
    Screen().HoldKey(VK_LWIN).Key(VK_LEFT);
    EXPECT_EQ(RectOf(window), CRect(0, 0, 400, 600));
    Screen().Key(VK_LEFT).Key(VK_LEFT).LetKeyGo(VK_LWIN);
    EXPECT_EQ(RectOf(window), expected);

    Screen().DoubleClick(POINT{expected.left + 100, expected.top + 15});
    EXPECT_TRUE(IsZoomed(window));
    // The maximised form begins at the top of the screen, so its upper strip is now found at y =
    // 15.
    Screen().DoubleClick(POINT{100, 15});
    EXPECT_EQ(RectOf(window), expected);

    // Goes from maximised straight to the right half. The place to return to must still be the one
    // from before, not the whole screen.
    Screen().DoubleClick(POINT{expected.left + 100, expected.top + 15}).HoldKey(VK_LWIN).Key(VK_RIGHT);
    EXPECT_FALSE(IsZoomed(window));
    EXPECT_EQ(RectOf(window), CRect(400, 0, 800, 600));
    Screen().Key(VK_RIGHT).Key(VK_RIGHT).LetKeyGo(VK_LWIN);
    EXPECT_EQ(RectOf(window), expected);
}

// Each click on its upper part begins a drag.
TEST(Frames, AFormWithoutTheSystemsFrameTellsEachPlaceOnce)
{
    TestStage stage;
    const Form note = Form(400, "Note").Size(300, 200).With(Form::kFrameless).Reports(Form::kMoves);
    Server server(Commands().Show(Form(100, "Desk")).Show(note));
    ClientRun run(server);
    const CPoint corner = RectOf(Screen().Find(u"Note")).TopLeft();
    // Reads until no event comes for a while, so each call also leaves an empty queue for the next
    // count.
    const auto countPlaces = [&server] {
        int places = 0;
        for (S_Event event; (event = server.NextEvent(300)).code != -1;)
            places += event.IsPlaceOf(400);
        return places;
    };
    Screen().Click(corner + CPoint(100, 15));
    EXPECT_EQ(countPlaces(), 0);
    // The wait keeps this press from joining the click before it into a double click, which would
    // maximise the form.
    Screen().Wait(1000).Drag(corner + CPoint(100, 15), corner + CPoint(140, 45));
    EXPECT_EQ(countPlaces(), 1);
    Screen().HoldKey(VK_LWIN).Key(VK_LEFT).LetKeyGo(VK_LWIN);
    EXPECT_EQ(countPlaces(), 1);
}

TEST(Frames, ADragGivesALargeFormItsFormerSize)
{
    TestStage stage;
    constexpr RECT kScreen{0, 0, 800, 600};
    SetMonitors({{kScreen, kScreen}});
    Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note").Size(300, 200).With(Form::kFrameless)));
    ClientRun run(server);
    const HWND window = Screen().Find(u"Note");
    const CSize size = RectOf(window).Size();
    const auto caption = [window] { return RectOf(window).TopLeft() + CPoint(100, 15); };
    Screen().DoubleClick(caption());
    ASSERT_TRUE(IsZoomed(window));
    // Three pixels are less than Windows takes for a drag by default, so the form must stay
    // maximised.
    Screen().Wait(1000).Drag(POINT{400, 15}, POINT{403, 18});
    EXPECT_TRUE(IsZoomed(window)) << "the hand has trembled";
    // This drag is long enough. The form shrinks to its former size, and it has to be placed so
    // that the mouse is still on it.
    Screen().Wait(1000).Drag(POINT{400, 15}, POINT{420, 65});
    EXPECT_FALSE(IsZoomed(window));
    EXPECT_EQ(RectOf(window).Size(), size);
    EXPECT_TRUE(RectOf(window).PtInRect({420, 65})) << "the mouse still holds it";

    Screen().HoldKey(VK_LWIN).Key(VK_LEFT).LetKeyGo(VK_LWIN);
    EXPECT_EQ(RectOf(window), CRect(0, 0, 400, 600));
    // A form in half of the screen is not zoomed, but it must get its former size back in the same
    // way.
    Screen().Drag(POINT{200, 15}, POINT{300, 115});
    EXPECT_EQ(RectOf(window).Size(), size);
    EXPECT_TRUE(RectOf(window).PtInRect({300, 115}));
}

TEST(Frames, AFormOpensAsTheServerWants)
{
    TestStage stage;
    constexpr RECT kScreen{0, 0, 800, 600};
    SetMonitors({{kScreen, kScreen}});
    Server server(Commands().Show(Form(100, "Desk")));
    ClientRun run(server);
    const auto tell = [&](Commands commands) {
        server.Send(std::move(commands));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    };
    const auto show = [&](const Form& form) {
        tell(Commands().Show(form));
        return Screen().Find(u"Note");
    };
    const Form note = Form(400, "Note").Size(300, 200);
    // The form at the cursor is expected 20 to the left of it and 30 above it: 300 - 20 = 280 and
    // 310 - 30 = 280.
    Screen().Move(POINT{300, 310});
    EXPECT_TRUE(IsZoomed(show(Form(note).With(Form::kMaximised))));
    EXPECT_EQ(RectOf(show(Form(note).With(Form::kAtCursor))).TopLeft(), CPoint(280, 280));
    const auto canBeMinimised = [](HWND window) {
        // GetMenuState gives 0xFFFFFFFF for a command that the menu does not have.
        return GetMenuState(GetSystemMenu(window, FALSE), SC_MINIMIZE, MF_BYCOMMAND) != 0xFFFFFFFF;
    };
    EXPECT_FALSE(canBeMinimised(show(Form(note).With(Form::kToolWindow))));
    const HWND window = show(note);
    EXPECT_TRUE(canBeMinimised(window));
    for (const char* title : {"Other", "", "Last"}) {
        tell(Commands().Change(sample::Update(400).Title(title)));
        EXPECT_EQ(Utf8FromWide(WindowText(window)), title);
    }
    // The window exists but stands beyond the right edge of the screen. The update below names 20,
    // 30, which would be in view; the form must then lie below the screen instead.
    const HWND unseen = show(Form(note).With(Form::kNeverSeen));
    EXPECT_GE(RectOf(unseen).left, kScreen.right);
    tell(Commands().Change(sample::Update(400).PlaceForm(20, 30, 100, 100)));
    EXPECT_GE(RectOf(unseen).top, kScreen.bottom) << "also when it is placed again";
}

TEST(Frames, PicturesAtTheUpperEdgeMoveTheFormUnlessTheyReportClicks)
{
    TestStage stage;
    // Three elements reach into the strip by which a frameless form is moved: a button, a picture
    // that reports nothing, and a label that reports clicks.
    const Form note = Form(400, "Note")
                          .Size(300, 200)
                          .With(Form::kFrameless)
                          .Add(sample::PushButton(404, "?").At(4, 4, 24, 24))
                          .Add(sample::Graphic(405, sample::kNone).At(50, 0, 60, 30))
                          .Add(sample::Label(406, "Help").At(120, 8, 60, 20).Reports(sample::Label::kClicks));
    Server server(Commands().Show(Form(100, "Desk")).Show(note));
    ClientRun run(server);
    const HWND window = Screen().Find(u"Note");
    CRect place = RectOf(window);
    // The point 80, 15 lies on the picture, which spans 50 to 110, so the drag has to pass through
    // it to the form.
    Screen().Drag(place.TopLeft() + CPoint(80, 15), place.TopLeft() + CPoint(120, 45));
    place.OffsetRect(40, 30);
    EXPECT_EQ(RectOf(window), place);

    // The Escape is meant for a menu that would wait for input. If none opens, the step is still
    // there after the click, which HasSteps shows. It is dropped then, so that it cannot disturb
    // the steps that follow.
    Screen().Later([] { Screen().Key(VK_ESCAPE); }).Click("?");
    EXPECT_TRUE(Screen().HasSteps()) << "no menu of the system has opened";
    Screen().DropSteps();
    const CPoint label = place.TopLeft() + CPoint(140, 18);
    // The label keeps the mouse to itself: the drag must not move the form, and the double click
    // must not maximise it.
    Screen().Drag(label, label + CPoint(40, 30)).DoubleClick(label);
    EXPECT_EQ(RectOf(window), place);
    S_Event event;
    do
        event = server.NextEvent(300);
    while (event.code != -1 && event.code != COM_SelectTrigger);
    EXPECT_EQ(event.element, 406);
}

TEST(Frames, NewWindowsOpenBesideTheMainOne)
{
    // The main window is 400 wide and the note 350 with its frame. From 100 there is room on the
    // right, at 100 + 400 = 500. From 400 the note would end at 800 + 350, past 1000, so it goes
    // to the left, at 400 - 350 = 50. On a screen of 600 neither side has room, and it stands 46
    // to the right of and below the main window's corner.
    struct
    {
        int32_t main; // the left edge of the main window
        int32_t screen;
        CPoint place;
    } cases[] = {{100, 1000, {500, 40}}, {400, 1000, {50, 40}}, {100, 600, {146, 86}}};
    for (const auto& c : cases) {
        TestStage stage;
        const RECT screen{0, 0, c.screen, 600};
        SetMonitors({{screen, screen}});
        const Form note = Form(400, "Note").Size(334, 200);
        Server server(Commands().Show(Form(100, "Desk").Add(sample::PushButton(105, "New").At(10, 10, 80, 24))),
                      [&](const S_Event& event, Commands& commands) {
                          if (event.IsClick(105))
                              commands.Show(note);
                      });
        ClientRun run(server);
        // The note opens in answer to the click, so the main window must stand in its place before
        // that.
        SetWindowPos(run.Host(), 0, c.main, 40, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        Screen().Click("New");
        EXPECT_EQ(RectOf(Screen().Find(u"Note")).TopLeft(), c.place) << c.main << ' ' << c.screen;
    }
}

TEST(Frames, ADoubleClickOnTheIconAsksToClose)
{
    for (const sample::Look<Form> frame : {sample::Look<Form>{}, Form::kFrameless}) {
        TestStage stage;
        Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note").Size(300, 200).With(frame)));
        ClientRun run(server);
        const POINT icon = RectOf(Screen().Find(u"Note")).TopLeft() + CPoint(18, 18);
        // The first click opens the menu of the icon, which then waits for input. The second one,
        // queued with Later, arrives there, and the two together make the double click.
        Screen().Later([icon] { Screen().Click(icon); }).Click(icon);
        S_Event event;
        do
            event = server.NextEvent(300);
        while (event.code != -1 && !event.IsCloseRequest());
        EXPECT_EQ(event.form, 400);
    }
}

TEST(Frames, AFormWithoutTheSystemsFrameCanBeMovedWhileTheServerThinks)
{
    TestStage stage;
    POINT place{};
    const auto hit = [&place] {
        return SendMessage(WindowFromPoint(place), WM_NCHITTEST, 0, MAKELPARAM(place.x, place.y));
    };
    // Atomic, because the server's handler writes it while the client's thread waits for the
    // answer.
    std::atomic<LRESULT> whileWaiting = 0;
    Server server(Commands()
                      .Show(Form(100, "Desk"))
                      .Show(Form(400, "Note")
                                .Size(300, 200)
                                .With(Form::kFrameless)
                                .Add(sample::PushButton(405, "Go").At(10, 100, 80, 24))),
                  [&](const S_Event& event, Commands&) {
                      // The client is waiting for the answer to this click. Its window must say
                      // HTCAPTION during that time, so that Windows itself moves the form.
                      // Otherwise it says HTCLIENT, and the client does the moving.
                      if (event.IsClick(405))
                          whileWaiting = hit();
                  });
    ClientRun run(server);
    const CRect rect = RectOf(Screen().Find(u"Note"));
    place = {rect.left + 100, rect.top + 15};
    Screen().Click("Go");
    EXPECT_EQ(whileWaiting, HTCAPTION);
    EXPECT_EQ(hit(), HTCLIENT);
}

TEST(Frames, AnUpdateKeepsThePlaceOfAMovedForm)
{
    TestStage stage;
    // The work area begins at y = 30, so coordinates relative to it differ from those of the
    // screen. Mixing them up would shift the form by 30 with an update.
    SetMonitors({{{0, 0, 800, 600}, {0, 30, 800, 600}}}); // the desktop has a bar at the top of the screen
    Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note").Size(300, 200)));
    ClientRun run(server);
    const HWND window = Screen().Find(u"Note");
    MoveWindow(window, 200, 200, RectOf(window).Width(), RectOf(window).Height(), TRUE);
    const CRect content = RectOf(run.WindowOf(401));
    // The update speaks of the content, which is element 401, and not of the window with its
    // frame. It names the corner to which the form was moved, so just the right edge may change.
    server.Send(Commands().Change(
        sample::Update(400).PlaceForm(content.left, content.top, content.Width() + 50, content.Height())));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    CRect wider = content;
    wider.right += 50;
    EXPECT_EQ(RectOf(run.WindowOf(401)), wider);
}

TEST(Frames, ABreakpointAndAQuestionColourTheForm)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note").Size(300, 200)));
    ClientRun run(server);
    const CRect rect = RectOf(Screen().Find(u"Note"));
    const CPoint middle = rect.CenterPoint();
    const COLORREF plain = Screen().Pixel(middle);
    const auto tell = [&](Commands commands) {
        server.Send(std::move(commands));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    };
    tell(Commands().Raw(COM_DebuggerBreak));
    // Compares red with green, because the test asks for a reddish tint and not for an exact
    // colour.
    EXPECT_GT(GetRValue(Screen().Pixel(middle)), GetGValue(Screen().Pixel(middle)) + 10);
    tell(Commands().Raw(COM_DebuggerRun));
    EXPECT_EQ(Screen().Pixel(middle), plain);

    run.Controller().GetSettings().debuggerBlinkDelay = 200;
    tell(Commands().Raw(COM_DebuggerBreak));
    int shown = 0;
    // Takes eight samples at the same distance as the blink delay and counts those that differ
    // from the plain colour.
    for (int i = 0; i < 8; ++i)
        shown += Screen().Wait(200).Pixel(middle) != plain;
    EXPECT_EQ(shown, 6) << "it blinks";
    tell(Commands().Raw(COM_DebuggerRun));

    // This setting is global and outlives the run, so it is put back to 0 at the end. The cast is
    // needed because the number does not fit into a signed integer of 32 bits.
    g_ClientSettings.modalFadeColour = static_cast<int32_t>(0x80000000);
    tell(Commands().Show(Form(500, "Question").Size(60, 40).Modal()));
    // Near the lower right corner, away from the small question, which would otherwise cover the
    // point.
    const CPoint corner(rect.right - 20, rect.bottom - 20);
    EXPECT_LT(GetRValue(Screen().Pixel(corner)), GetRValue(plain) - 50);
    EXPECT_EQ(Screen().Pixel(RectOf(run.WindowOf(501)).CenterPoint()), plain) << "the question itself";
    const HWND note = Screen().Find(u"Note");
    // The form moves by 50 and grows by 30, so its right edge goes 80 further, hence the point at
    // corner + 80. The dark overlay has to follow the window there.
    MoveWindow(note, rect.left + 50, rect.top, rect.Width() + 30, rect.Height(), TRUE);
    EXPECT_LT(GetRValue(Screen().Run().Pixel(corner + CPoint(80, 0))), GetRValue(plain) - 50) << "where it is now";
    MoveWindow(note, rect.left, rect.top, rect.Width(), rect.Height(), TRUE);
    // A form that opens while the question is still waiting must become dark, too.
    tell(Commands().Show(Form(600, "Late").Size(300, 200)));
    const CRect late = RectOf(Screen().Find(u"Late"));
    EXPECT_LT(GetRValue(Screen().Pixel({late.right - 20, late.bottom - 20})), GetRValue(plain) - 50);
    tell(Commands().CloseForm(600));
    tell(Commands().CloseForm(500));
    EXPECT_EQ(Screen().Pixel(corner), plain);
    g_ClientSettings.modalFadeColour = 0;
}

TEST(Frames, AFormThatTheServerMinimisesLeavesTheOthersToTheUser)
{
    TestStage stage;
    Server server(Commands()
                      .Show(Form(100, "Desk"))
                      .Show(Form(500, "Letter").Size(300, 200).Add(sample::PushButton(505, "Go").At(10, 100, 80, 24)))
                      .Show(Form(400, "Note").Size(100, 50)));
    ClientRun run(server);
    // Minimising one form must not take the rest along: the click on "Go" needs the letter to be
    // in reach, and the note must stay minimised after it.
    Order(server, run, 400, kShowMinimised);
    EXPECT_TRUE(IsIconic(Screen().Find(u"Note")));
    Screen().Wait(1000).Click("Go");
    EXPECT_FALSE(IsIconic(Screen().Find(u"Letter")));
    EXPECT_TRUE(IsIconic(Screen().Find(u"Note")));
}

TEST(Frames, TheSystemMenuSwitchesTheProfilerOn)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note").Size(300, 200)));
    ClientRun run(server);
    constexpr UINT kStoreOnClient = 29989;
    const HWND window = Screen().Find(u"Note");
    // Sends the command straight to the window, without opening the menu. Both ends have to learn
    // of it: the server gets an event, and the client sets a flag of its own.
    SendMessage(window, WM_SYSCOMMAND, kStoreOnClient, 0);
    Screen().Run();
    S_Event event;
    do
        event = server.NextEvent(300);
    while (event.code != -1 && event.code != COM_DebuggerCollectProfileData);
    EXPECT_EQ(event.code, COM_DebuggerCollectProfileData);
    EXPECT_TRUE(run.Controller().GetProfiling().onClient);
}

TEST(Frames, AnIconInTheTrayLeadsToTheForm)
{
    // The message with which the icon reports to its window. The number of the form comes as the
    // first parameter and the mouse message as the second.
    constexpr UINT kTrayMessage = WM_USER + 67;
    TestStage stage;
    Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note").Menu({{"&File", {{1, "&Open"}}}})));
    ClientRun run(server);
    const HWND window = Screen().Find(u"Note");
    Order(server, run, 400, kShowTrayIcon);
    ASSERT_EQ(TrayIcons().size(), 1u);
    EXPECT_TRUE(TrayIcons()[0].hIcon);
    EXPECT_EQ(TrayIcons()[0].szTip, std::u16string_view(u"Note"));

    Order(server, run, 400, kShowMinimised);
    SendMessage(window, kTrayMessage, 400, WM_LBUTTONDOWN);
    Screen().Run();
    EXPECT_FALSE(IsIconic(window));
    Order(server, run, 400, kAlwaysOnTop);
    SendMessage(window, kTrayMessage, 400, WM_LBUTTONDOWN);
    EXPECT_TRUE(GetWindowLong(window, GWL_EXSTYLE) & WS_EX_TOPMOST) << "it stays on top";
    // The menu opens and waits while the next message is handled, so the answer must be ready
    // before it.
    Answers().Menu("File/Open");
    SendMessage(window, kTrayMessage, 400, WM_RBUTTONDOWN);
    Screen().Run();
    S_Event event;
    do
        event = server.NextEvent(300);
    while (event.code != -1 && event.code != COM_MenuItemSelected);
    EXPECT_TRUE(event.IsMenuItem(1));

    SendMessage(window, kTrayMessage, 400, NIN_BALLOONTIMEOUT);
    EXPECT_EQ(TrayIcons().size(), 1u) << "only the balloon has gone";
    Order(server, run, 400, kRemoveTrayIcon);
    EXPECT_TRUE(TrayIcons().empty());
}

TEST(Frames, AMaximisedFormComesToTheTopAsItIs)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note")).Show(Form(500, "Other")));
    ClientRun run(server);
    const HWND window = Screen().Find(u"Note");
    Order(server, run, 400, kShowMaximised);
    // Makes another form active, so that raising has something to do. Restoring the window would
    // also bring it to the top, but it would lose its maximised state.
    SetActiveWindow(Screen().Find(u"Other"));
    server.Send(Commands().RaiseForm(400));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    EXPECT_EQ(GetActiveWindow(), window);
    EXPECT_TRUE(IsZoomed(window));
}

// So that the server can open it in its usual size the next time.
TEST(Frames, AMaximisedFormTellsNoSize)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note").Size(300, 200).Reports(Form::kMoves)));
    ClientRun run(server);
    const HWND window = Screen().Find(u"Note");
    // Empties the queue first, so that a place told at the opening is not taken for the answer to
    // a command below.
    while (server.NextEvent(200).code != -1) {
    }
    for (const auto& [command, width] : {std::pair{SC_MAXIMIZE, 0}, {SC_RESTORE, 300}}) {
        SendMessage(window, WM_SYSCOMMAND, command, 0);
        Screen().Run();
        S_Event event;
        while (event.code != -1 && !event.IsPlaceOf(400))
            event = server.NextEvent(500);
        EXPECT_EQ(event.GetPlace().width, width);
    }
}

// The server may make a form smaller than its content. Then the user's drag begins with that size.
TEST(Frames, ADragBeginsWithTheSizeThatTheServerGaveLast)
{
    constexpr WPARAM kRightEdge = 2;
    TestStage stage;
    Server server(
        Commands().Show(Form(100, "Desk")).Show(Form(400, "Note").Size(300, 200).Resizable(Form::Sizes::HoldContent)));
    ClientRun run(server);
    run.Take(sample::Update(400).PlaceForm(20, 30, 180, 120));
    Screen().Run();
    const HWND window = Screen().Find(u"Note");
    const CRect small = RectOf(window);
    CRect dragged = small;
    // Offers the rectangle that the window has already, so whatever the form alters here would be
    // a jump at the beginning of the drag. A lower limit of 300 by 200 would cause one.
    SendMessage(window, WM_SIZING, kRightEdge, reinterpret_cast<LPARAM>(&dragged));
    EXPECT_EQ(dragged, small);
    // Shows that the smaller size has taken effect. Without this the check above could also hold
    // for a form that kept its first size.
    EXPECT_LT(small.Width(), 300);
}

TEST(Frames, TheSystemMenuChangesWhereFormsStand)
{
    constexpr UINT kProfileOnClient = 29989, kOptimisePlaces = 29995, kNotAlwaysOnTop = 29996;
    TestStage stage;
    SetMonitors({{{0, 0, 800, 600}, {0, 0, 800, 600}}, {{800, 0, 1600, 600}, {800, 0, 1600, 600}}});
    Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note")));
    ClientRun run(server);
    const HWND note = Screen().Find(u"Note");
    const auto isInMenu = [note](UINT command) {
        // The menu is opened as with Alt and Space, and the prepared answer closes it. The
        // question about the item comes afterwards, so that the menu has had its chance to follow
        // the state of the form.
        Answers().CloseMenu();
        SendMessage(note, WM_SYSCOMMAND, SC_KEYMENU, VK_SPACE);
        Screen().Run();
        return GetMenuState(GetSystemMenu(note, FALSE), command, MF_BYCOMMAND) != 0xFFFFFFFF;
    };
    EXPECT_TRUE(isInMenu(kProfileOnClient));
    EXPECT_FALSE(isInMenu(kNotAlwaysOnTop));
    Order(server, run, 400, kAlwaysOnTop);
    EXPECT_TRUE(isInMenu(kNotAlwaysOnTop));
    SendMessage(note, WM_SYSCOMMAND, kNotAlwaysOnTop, 0);
    EXPECT_FALSE(GetWindowLong(note, GWL_EXSTYLE) & WS_EX_TOPMOST);
    EXPECT_FALSE(isInMenu(kNotAlwaysOnTop));

    Screen().Move(POINT{1200, 300});
    // The mouse is on the second screen, which begins at 800. At first a centred form opens there.
    // The command at the end of each round turns this off and on again.
    for (const bool isAtMouse : {true, false, true}) {
        server.Send(Commands().Show(Form(500, "Late").Size(200, 100).With(Form::kCentred)));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
        EXPECT_EQ(RectOf(Screen().Find(u"Late")).left >= 800, isAtMouse);
        SendMessage(note, WM_SYSCOMMAND, kOptimisePlaces, 0);
    }
}

TEST(Frames, TheSystemMenuLeadsToTheMainWindow)
{
    constexpr UINT kShowMainFrame = 29998;
    TestStage stage;
    Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note")));
    ClientRun run(server);
    // With the main window minimised and the note in front, the command has to do two things:
    // restore the window and bring it to the foreground.
    ShowWindow(run.Host(), SW_MINIMIZE);
    SetForegroundWindow(Screen().Find(u"Note"));
    SendMessage(Screen().Find(u"Note"), WM_SYSCOMMAND, kShowMainFrame, 0);
    Screen().Run();
    EXPECT_FALSE(IsIconic(run.Host()));
    EXPECT_EQ(GetForegroundWindow(), run.Host());
}

TEST(Frames, TheServerColoursTheFrameOfAForm)
{
    constexpr int32_t kRed = 0x0000FF;
    TestStage stage;
    Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note").Size(300, 200)));
    ClientRun run(server);
    // The frame takes the third colour of the root panel, 401, and shows it 2 pixels from the left
    // edge. A COLORREF has red in its lowest byte.
    run.Take(sample::Update(400).Colours(401, sample::kNone, sample::kNone, kRed));
    Screen().Run();
    const CRect note = RectOf(Screen().Find(u"Note"));
    EXPECT_EQ(Screen().Pixel({note.left + 2, note.CenterPoint().y}), static_cast<COLORREF>(kRed));
}

TEST(Frames, TheSystemMenuAsksForAFolderWithDictionaries)
{
    constexpr UINT kImportDictionaries = 29997;
    TestStage stage;
    Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note")));
    ClientRun run(server);
    Answers().Folder(std::nullopt); // the stage fails the test if nothing asks for it
    SendMessage(Screen().Find(u"Note"), WM_SYSCOMMAND, kImportDictionaries, 0);
}

// Compares the last picture with the screen whenever its form is drawn into the next one.
struct Onlooker : CWnd
{
    void OnPaint() override
    {
        // Must be made before the early return, because it marks the window as painted. Without it
        // Windows would send the message again and again.
        const CPaintDC dc(this);
        constexpr COLORREF kStrip = RGB(0, 120, 215);
        constexpr int kPictureCorner = 10;
        // Ordinary painting on the screen comes here, too, and must not add a strip to the list.
        if (!t_SnapshotRendering)
            return;
        int width = 0;
        // The strip starts at 10, 10 on the screen, so the number of pixels in its colour from
        // there to the right is its length. Before the first progress it is 0.
        while (Screen().Pixel({kPictureCorner + width, kPictureCorner}) == kStrip)
            ++width;
        strips.push_back(width);
    }
    std::vector<int> strips;
};

TEST(Frames, TheMeasurementOfPicturesShowsHowFarItIs)
{
    TestStage stage;
    // Two pixels for each pass give the strip a whole length at each step: at pass 37 it is 200 *
    // 37 / 100 = 74.
    constexpr int kPasses = 100, kWidth = 2 * kPasses;
    Server server(Commands().Show(Form(100, "Desk")).Show(Form(400, "Note").Size(kWidth, 12)));
    ClientRun run(server);
    Onlooker onlooker;
    const HWND panel = run.Controller().FindForm(400)->GetRootPanel()->GetHwnd();
    // As a child of the root panel it is drawn into each picture along with the form, which is
    // when it gets its look at the screen.
    onlooker.CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 0, 0, 1, 1, panel, 0);
    constexpr UINT kTimeSnapshots = 29990;
    SendMessage(Screen().Find(u"Note"), WM_SYSCOMMAND, kTimeSnapshots, 0);
    // One entry for the start and one for each pass make 101. A wrong number has to stop the test
    // here, because the loop below reads the list by index.
    ASSERT_EQ(onlooker.strips.size(), kPasses + 1u);
    for (int pass = 0; pass <= kPasses; ++pass)
        EXPECT_EQ(onlooker.strips[pass], kWidth * pass / kPasses);
    onlooker.DestroyWindow();
}

TEST(Frames, AMenuThatNeedsASecondRowCoversNothing)
{
    TestStage stage;
    const std::vector<sample::S_MenuItem> items = {{1, "&New"}};
    Server server(
        Commands().Show(Form(100, "Desk").Menu({{"&Orders", items}, {"&Customers", items}, {"&Suppliers", items}})));
    ClientRun run(server);
    const auto& form = dynamic_cast<C_Fe_FormBase&>(*run.Controller().FindForm(100));
    const C_Gui__MenuBar& bar = *form.GetMenuBar();
    // The three titles fit into one row at a width of 400 but need two at 150. The width is set on
    // the main window, and the bar has to follow it.
    for (const auto& [width, rows] : {std::pair{400, 1}, {150, 2}}) {
        SetWindowPos(run.Host(), 0, 0, 0, width, 300, SWP_NOMOVE);
        Screen().Run();
        ASSERT_EQ(bar.GetRowCount(), rows);
        // The bar is one pixel lower than its rows together. The root panel must begin exactly
        // where the bar ends, or the second row would cover the content.
        EXPECT_EQ(bar.WindowRect().Height(), rows * C_Gui__MenuBar::GetRowHeight() - 1);
        EXPECT_EQ(RectOf(form.GetRootPanel()->GetHwnd()).top, bar.WindowRect().bottom);
    }
}

} // namespace frames_test
