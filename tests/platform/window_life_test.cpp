// The life of windows, their messages and their pixels.
#include "platform/draw/gdi.h"
#include "platform/display/memory.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>

namespace platform {
namespace {

// Windows that write down what they hear.
struct Log
{
    std::vector<std::string> lines;
    // The name is read from the text at a window's first logged message and kept, so later lines,
    // down to "gone", need not ask a dying window for it.
    std::map<HWND, std::string> names;
    // Runs after the line is written and before the default handling, so a test can destroy
    // windows or move the focus in the middle of a message.
    std::function<void(HWND, UINT, WPARAM, LPARAM)> react;
    // Make fills this only after creation has returned. A window without an entry paints black,
    // since the lookup adds a 0.
    std::map<HWND, COLORREF> colours;
} logbook;

// Null means that the message is not logged, though react still sees it. WM_MOUSEMOVE is left out,
// so moving the mouse adds no lines of its own.
const char* NameOf(UINT message)
{
    static const std::map<UINT, const char*> names = {
        {WM_CREATE, "create"},         {WM_DESTROY, "destroy"},     {WM_NCDESTROY, "gone"},
        {WM_SIZE, "size"},             {WM_MOVE, "move"},           {WM_SHOWWINDOW, "show"},
        {WM_WINDOWPOSCHANGING, "changing"}, {WM_WINDOWPOSCHANGED, "changed"}, {WM_NCCALCSIZE, "calcsize"},
        {WM_SETFOCUS, "focus"},        {WM_KILLFOCUS, "blur"},      {WM_PAINT, "paint"},
        {WM_LBUTTONDOWN, "down"},      {WM_LBUTTONUP, "up"},        {WM_LBUTTONDBLCLK, "double"},
        {WM_CHAR, "char"},             {WM_KEYDOWN, "key"},         {WM_TIMER, "timer"},
        {WM_ACTIVATE, "activate"},     {WM_CAPTURECHANGED, "capture"}, {WM_MOUSELEAVE, "leave"},
        {WM_PARENTNOTIFY, "notify"},   {WM_MOUSEACTIVATE, "mouseactivate"}, {WM_USER, "user"}};
    const auto found = names.find(message);
    return found == names.end() ? nullptr : found->second;
}

LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (const char* name = NameOf(message)) {
        std::string& own = logbook.names[window];
        if (own.empty())
            own = static_cast<char>(WindowText(window)[0]);
        // Written before react runs, so messages that react causes follow the line of the one that
        // caused them.
        logbook.lines.push_back(own + " " + name);
    }
    if (logbook.react)
        logbook.react(window, message, wParam, lParam);
    if (message == WM_PAINT && !wParam) {
        PAINTSTRUCT paint;
        const HDC dc = BeginPaint(window, &paint);
        const HBRUSH brush = CreateSolidBrush(logbook.colours[window]);
        RECT client;
        GetClientRect(window, &client);
        // The whole client area is filled, but the context from BeginPaint is clipped to what is
        // due, so other pixels keep their colour.
        FillRect(dc, &client, brush);
        DeleteObject(brush);
        EndPaint(window, &paint);
        return 0;
    }
    return DefWindowProc(window, message, wParam, lParam);
}

class Windows : public ::testing::Test
{
protected:
    Windows()
    {
        // The logbook is global and outlives a test. Without this, a new window could find the
        // name or colour of an earlier one with the same handle.
        logbook = {};
        WNDCLASS windowClass;
        windowClass.style = CS_DBLCLKS;
        windowClass.lpfnWndProc = Procedure;
        windowClass.lpszClassName = u"logging";
        RegisterClass(&windowClass);
    }

    // The lambdas in react capture locals of the test by reference. Those are gone by now, so
    // react must be empty before the stage is taken down.
    ~Windows() override { logbook.react = nullptr; }

    // The rectangle holds edges, in the parent's client area or on the screen without a parent:
    // {10, 10, 50, 50} makes a window of 40 by 40.
    HWND Make(const char16_t* name, HWND parent, const RECT& rect, DWORD style = 0, COLORREF colour = 0xFFFFFF)
    {
        const HWND window = CreateWindow(u"logging", name, (parent ? WS_CHILD : WS_POPUP) | WS_VISIBLE | style, rect.left,
                                         rect.top, rect.right - rect.left, rect.bottom - rect.top, parent, 0, 0, nullptr);
        logbook.colours[window] = colour;
        return window;
    }

    static std::vector<std::string> Take()
    {
        return std::exchange(logbook.lines, {});
    }

    TestStage mStage;
};

using Lines = std::vector<std::string>;

TEST_F(Windows, TellTheirLifeInOrder)
{
    const HWND parent = Make(u"P", 0, {100, 100, 300, 300});
    Take();
    const HWND child = Make(u"C", parent, {10, 10, 50, 50});
    EXPECT_EQ(Take(), (Lines{"C calcsize", "C create", "C size", "C move", "C show", "C changing", "C changed"}));
    const HWND grandchild = Make(u"G", child, {0, 0, 10, 10});
    Take();
    // The left edge goes from 10 to 20 and the height from 40 to 60, so both a move and a size are
    // due.
    MoveWindow(child, 20, 10, 40, 60, TRUE);
    EXPECT_EQ(Take(), (Lines{"C changing", "C calcsize", "C changed", "C move", "C size"}));
    MoveWindow(child, 20, 10, 40, 60, TRUE);
    EXPECT_EQ(Take(), (Lines{"C changing"}));

    // Destroyed from inside its own mouse-up.
    logbook.react = [&](HWND window, UINT message, WPARAM, LPARAM) {
        if (window == child && message == WM_LBUTTONUP)
            DestroyWindow(child);
    };
    SetCapture(child);
    Screen().Run();
    Take();
    // C now covers 120 to 160 by 110 to 170 on the screen, and G only its corner up to 130, 120,
    // so the click lands in C itself.
    Screen().Click(POINT{130, 150});
    const Lines lines = Take();
    const Lines end(std::find(lines.begin(), lines.end(), "C up"), lines.end());
    // The window is hidden first, then destroy goes from parent to child and gone from child to
    // parent. Hiding is logged as show too, since NameOf doesn't look at wParam.
    EXPECT_EQ(end, (Lines{"C up", "C show", "C changing", "C changed", "C destroy", "G destroy", "G gone", "C gone", "P paint"}));
    // So many new windows give the old handles every chance to be used again, and still they must
    // not name a window.
    for (int i = 0; i < 100000; ++i)
        DestroyWindow(CreateWindow(nullptr, u"", WS_POPUP, 0, 0, 1, 1, 0, 0, 0, nullptr));
    EXPECT_FALSE(IsWindow(child));
    EXPECT_FALSE(IsWindow(grandchild));
    EXPECT_EQ(GetWindow(parent, GW_CHILD), 0u);
}

TEST_F(Windows, PaintParentsFirstAndOnlyWhatIsDue)
{
    const HWND parent = Make(u"P", 0, {0, 0, 100, 100}, WS_CLIPCHILDREN, RGB(255, 0, 0));
    const HWND lower = Make(u"L", parent, {10, 10, 50, 50}, WS_CLIPSIBLINGS, RGB(0, 255, 0));
    const HWND upper = Make(u"U", parent, {30, 30, 70, 70}, WS_CLIPSIBLINGS, RGB(0, 0, 255));
    // New children go below their siblings, so U has to be raised to lie over L in the square from
    // 30 to 50 that they share.
    SetWindowPos(upper, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    Take();
    Screen().Run();
    EXPECT_EQ(Take(), (Lines{"P paint", "L paint", "U paint"}));
    EXPECT_EQ(Screen().Pixel({5, 5}), RGB(255, 0, 0));
    EXPECT_EQ(Screen().Pixel({20, 20}), RGB(0, 255, 0));
    EXPECT_EQ(Screen().Pixel({40, 40}), RGB(0, 0, 255));

    // Only the window that changed is painted, and only its pixels are presented.
    mStage.TakeDisplayRecord();
    InvalidateRect(lower, nullptr, TRUE);
    Screen().Run();
    EXPECT_EQ(Take(), (Lines{"L paint"}));
    // The bound is the whole of L, 1600 pixels; presenting all of P would be 10000.
    EXPECT_LE(mStage.TakeDisplayRecord().pixels, 40 * 40);
    EXPECT_EQ(Screen().Pixel({40, 40}), RGB(0, 0, 255));

    // Marks made while redraw is off are painted when it is on again.
    SendMessage(parent, WM_SETREDRAW, FALSE, 0);
    logbook.colours[lower] = RGB(9, 9, 9);
    InvalidateRect(lower, nullptr, TRUE);
    Screen().Run();
    EXPECT_TRUE(Take().empty());
    EXPECT_TRUE(IsWindowVisible(lower));
    // Redraw off is not the same as hidden: L still counts as visible, but hit tests pass over P
    // with all that is in it, and no other window lies there.
    EXPECT_EQ(WindowFromPoint({20, 20}), 0u);
    SendMessage(parent, WM_SETREDRAW, TRUE, 0);
    Screen().Run();
    EXPECT_EQ(Take(), (Lines{"L paint"}));

    // What a window leaves behind is painted by those that lie there.
    ShowWindow(upper, SW_HIDE);
    Take();
    Screen().Run();
    EXPECT_EQ(Take(), (Lines{"P paint", "L paint"}));
    EXPECT_EQ(Screen().Pixel({60, 60}), RGB(255, 0, 0));
    UpdateWindow(parent);
    EXPECT_TRUE(Take().empty());
}

TEST_F(Windows, KeepOneFocusWhenHandlersMoveIt)
{
    const HWND parent = Make(u"P", 0, {0, 0, 100, 100});
    const HWND first = Make(u"A", parent, {0, 0, 10, 10});
    const HWND second = Make(u"B", parent, {10, 0, 20, 10});
    const HWND third = Make(u"C", parent, {20, 0, 30, 10});
    SetFocus(first);
    Take();
    logbook.react = [&](HWND window, UINT message, WPARAM, LPARAM) {
        // GetFocus already names B when A hears of its loss. The focus moves on to C inside that
        // message, so the outer SetFocus must not send B a focus message afterwards.
        if (window == first && message == WM_KILLFOCUS && GetFocus() == second)
            SetFocus(third);
    };
    SetFocus(second);
    EXPECT_EQ(GetFocus(), third);
    EXPECT_EQ(Take(), (Lines{"A blur", "B blur", "C focus"}));

    logbook.react = [&](HWND window, UINT message, WPARAM, LPARAM) {
        // C dies in the middle of losing the focus, and the outer call must still end with A
        // having it.
        if (window == third && message == WM_KILLFOCUS)
            DestroyWindow(third);
    };
    SetFocus(first);
    EXPECT_EQ(GetFocus(), first);
    EXPECT_FALSE(IsWindow(third));
    EnableWindow(second, FALSE);
    EXPECT_EQ(SetFocus(second), 0u);
    EXPECT_EQ(GetFocus(), first);
}

TEST_F(Windows, GetTheMouseByTheRules)
{
    const HWND parent = Make(u"P", 0, {100, 100, 200, 200});
    const HWND lower = Make(u"L", parent, {0, 0, 50, 50});
    const HWND disabled = Make(u"D", parent, {0, 0, 50, 50}, WS_DISABLED);
    SetWindowPos(disabled, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    EXPECT_EQ(WindowFromPoint({110, 110}), lower);
    Screen().Run();
    Take();
    Screen().DoubleClick(POINT{110, 110});
    const Lines lines = Take();
    EXPECT_EQ(std::count(lines.begin(), lines.end(), "L double"), 1);
    // The first press and the double press each notify the parent.
    EXPECT_EQ(std::count(lines.begin(), lines.end(), "P notify"), 2);

    POINT seen;
    logbook.react = [&](HWND, UINT message, WPARAM, LPARAM lParam) {
        if (message == WM_MOUSEMOVE)
            seen = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    };
    SetCapture(lower);
    Screen().Move(POINT{50, 60});
    // L starts at 100, 100 on the screen, so 50, 60 becomes -50, -40. Only the capture brings L a
    // point outside its area.
    EXPECT_EQ(seen, (POINT{-50, -40}));
    ReleaseCapture();
    EXPECT_EQ(Take().back(), "L capture");

    TRACKMOUSEEVENT track;
    track.dwFlags = TME_LEAVE;
    track.hwndTrack = lower;
    Screen().Move(POINT{110, 110});
    EXPECT_TRUE(TrackMouseEvent(&track));
    Take();
    Screen().Move(POINT{190, 190}).Move(POINT{110, 110}).Move(POINT{190, 190});
    // One request gives one leave. The mouse leaves L twice, but comes back without a new request.
    EXPECT_EQ(Take(), (Lines{"L leave"}));
}

TEST_F(Windows, TakeMessagesInTheirOrder)
{
    const HWND window = Make(u"W", 0, {0, 0, 100, 100});
    SetFocus(window);
    Screen().Run();
    Take();
    SetTimer(window, 1, 50, nullptr);
    // The tick of the 50 timer is due before anything below is queued, and yet it is delivered
    // last, after input and painting.
    mStage.Clock().Advance(60);
    InvalidateRect(window, nullptr, FALSE);
    DisplayInput().OnKey('A', true, u"a", false);
    PostMessage(window, WM_USER, 0, 0);

    MSG message;
    EXPECT_TRUE(PeekMessage(&message, 0, WM_TIMER, WM_TIMER, PM_NOREMOVE));
    PostQuitMessage(7);
    // A filter without WM_QUIT neither returns the quit message nor uses it up.
    EXPECT_FALSE(PeekMessage(&message, 0, WM_LBUTTONDOWN, WM_LBUTTONUP, PM_REMOVE));
    Screen().Run();
    EXPECT_EQ(Take(), (Lines{"W user"})) << "the end of the thread comes before input";
    // Run has left the quit message in place. It has to be taken out here, or the next Run would
    // again stop before the input.
    EXPECT_TRUE(PeekMessage(&message, 0, WM_QUIT, WM_QUIT, PM_REMOVE));
    EXPECT_EQ(message.wParam, 7u);
    Screen().Run();
    EXPECT_EQ(Take(), (Lines{"W key", "W char", "W paint", "W timer"}));

    // A tick that is due already still arrives.
    mStage.Clock().Advance(60);
    EXPECT_TRUE(KillTimer(window, 1));
    EXPECT_FALSE(KillTimer(window, 1));
    Screen().Run();
    EXPECT_EQ(Take(), (Lines{"W timer"}));
    Screen().Wait(200);
    EXPECT_TRUE(Take().empty());
    EXPECT_FALSE(PostMessage(0x7FFFFFF, WM_USER, 0, 0));
}

} // namespace
} // namespace platform
