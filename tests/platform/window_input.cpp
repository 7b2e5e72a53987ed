// Focus, mouse and keys, also when message handlers change the focus or destroy windows.
#include "window_log.h"

#include "platform/controls/controls.h"
#include "platform/display/memory.h"
#include "platform/window/arrow.h"
#include "platform/window/typed_ahead.h"

namespace platform {
namespace {

// Checks where focus, activation, mouse and keys end up, mostly by comparing the log of messages
// that the windows heard with the expected lines. A test sets the focus or feeds events through
// DisplayInput(), lets Screen().Run() handle what waits, and reads the log with Take(). Events
// given to DisplayInput() wait until then, so whatever a test does before Run() happens while the
// program counts as busy. A bare Take() or TakeMemoryRecord() drops what the preparations left
// behind. Handlers set in mReact run inside the message and may change the focus or destroy
// windows there, which mAnswers complements with return values.
class WindowInput : public LoggingWindows
{
protected:
    // The parent begins at 100,100 on the screen, and the fields fill the upper left of it in a
    // row, each 50 wide. So the screen point 110,110 is 10,10 in A, 290,290 is bare parent, and
    // 50,60 is outside of all of them. Most expected lines rest on these numbers.
    const HWND mParent = Make(u"P", 0, {100, 100, 300, 300});
    const HWND mFirst = Make(u"A", mParent, {0, 0, 50, 50});
    const HWND mSecond = Make(u"B", mParent, {50, 0, 100, 50});
    const HWND mThird = Make(u"C", mParent, {100, 0, 150, 50});
};

// The focus ends in another top-level window, so that the form merely remembers its field. When
// that field is destroyed, the memory passes to the panel around it and not to the field A that
// had the focus earlier.
TEST_F(WindowInput, APanelIsNextAfterItsFieldHasGone)
{
    const HWND form = Make(u"F", 0, {0, 0, 200, 100});
    const HWND first = Make(u"A", form, {0, 0, 50, 50});
    const HWND panel = Make(u"P", form, {50, 0, 200, 100});
    const HWND field = Make(u"B", panel, {0, 0, 50, 50});
    for (const HWND window : {first, field, Make(u"O", 0, {300, 0, 400, 100})})
        SetFocus(window);
    DestroyWindow(field);
    EXPECT_EQ(GetFormerFocus(form), panel);
}

TEST_F(WindowInput, HandlersThatMoveTheFocusLeaveOneFocus)
{
    SetFocus(mFirst);
    Take();
    // The handler moves the focus again. That change is completed, and the outer one is no longer reported.
    mReact = [&](HWND window, UINT message, WPARAM, LPARAM) {
        // The focus has already moved when WM_KILLFOCUS arrives, so GetFocus() names the new
        // window here. The check also keeps the handler from reacting to any other change.
        if (window == mFirst && message == WM_KILLFOCUS && GetFocus() == mSecond)
            SetFocus(mThird);
    };
    // The result is still the window that had the focus before the outer call, although the focus
    // ends up in the third window. B hears a blur without ever having heard a focus.
    EXPECT_EQ(SetFocus(mSecond), mFirst);
    EXPECT_EQ(GetFocus(), mThird);
    EXPECT_EQ(Take(), (Lines{"A blur B", "B blur C", "C focus B"}));

    // The handler destroys its own window, and then the one that is about to get the focus.
    mReact = [&](HWND window, UINT message, WPARAM, LPARAM) {
        if (window == mThird && message == WM_KILLFOCUS)
            DestroyWindow(mThird);
    };
    SetFocus(mSecond);
    // C no longer exists when B is told about its focus, so B gets no former window: the dash
    // stands for a zero handle.
    EXPECT_EQ(Take({"blur", "focus"}), (Lines{"C blur B", "B focus -"}));
    mReact = [&](HWND window, UINT message, WPARAM, LPARAM) {
        if (window == mSecond && message == WM_KILLFOCUS)
            DestroyWindow(mFirst);
    };
    SetFocus(mFirst);
    EXPECT_EQ(Take({"blur", "focus"}), (Lines{"B blur A"}));
    // A was destroyed between the blur of B and its own focus message. The focus then belongs to
    // nobody and does not fall back to B.
    EXPECT_EQ(GetFocus(), 0u);

    // Disabling a window does not take the focus from it, but a disabled window can't get the focus.
    mReact = nullptr;
    SetFocus(mSecond);
    EnableWindow(mSecond, FALSE);
    EXPECT_EQ(GetFocus(), mSecond);
    SetFocus(mParent);
    // The refused call returns zero and leaves the focus where it was, with the parent.
    EXPECT_EQ(SetFocus(mSecond), 0u);
    EXPECT_EQ(GetFocus(), mParent);
}

TEST_F(WindowInput, ActivatesWithTheFocus)
{
    const HWND other = Make(u"O", 0, {400, 100, 500, 200});
    const HWND field = Make(u"F", other, {0, 0, 50, 50});
    SetFocus(mFirst);
    Take();
    SetFocus(field);
    // The activation comes first and takes the focus to the top-level window O. Only then does it
    // go on to the field, so O hears both a focus and a blur.
    EXPECT_EQ(Take({"activate", "blur", "focus"}),
              (Lines{"P activate 0", "O activate 1", "A blur O", "O focus A", "O blur F", "F focus O"}));
    Screen().Click(mFirst);
    // The 2 tells that a click has activated the window, where SetFocus above gave 1.
    EXPECT_EQ(Take({"activate"}), (Lines{"O activate 0", "P activate 2"}));

    // Another program comes to the front, and then goes back.
    SetFocus(mSecond);
    Take();
    // Zero means that no window of this program has the keyboard any more. Both top-level windows
    // are told about it, not only the one that was active.
    DisplayInput().OnFocusChanged(0);
    Screen().Run();
    EXPECT_EQ(Take({"activate", "program", "blur", "focus"}),
              (Lines{"P activate 0", "B blur -", "P program 0", "O program 0"}));
    EXPECT_EQ(GetForegroundWindow(), 0u);
    DisplayInput().OnFocusChanged(mParent);
    Screen().Run();
    EXPECT_EQ(GetActiveWindow(), mParent);
    // The display names only the top-level window. Which field inside gets the focus comes from
    // what the parent remembers.
    EXPECT_EQ(GetFocus(), mSecond) << "where it was before";
}

TEST_F(WindowInput, TheFocusGoesBackToWhereItWas)
{
    for (const HWND window : {mFirst, mSecond, mThird})
        SetFocus(window);
    // The focus went from A to B to C, so B is the one to get it back.
    GiveFocusBack(mThird);
    EXPECT_EQ(GetFocus(), mSecond);
    SetFocus(mThird);
    EnableWindow(mSecond, FALSE);
    GiveFocusBack(mThird);
    // A is older in the history and still enabled, but it is not chosen in place of the disabled
    // B.
    EXPECT_EQ(GetFocus(), mParent) << "the window around it; what the user types now must not go to another field";
    SetFocus(mFirst);
    SetFocus(mThird);
    const HWND other = Make(u"O", 0, {400, 100, 500, 200});
    SetFocus(other);
    // The call does not move the focus, as O has it, but it still counts: the parent forgets C as
    // its last field. That is why activating the parent below leads to A, which had the focus
    // before C.
    GiveFocusBack(mThird);
    EXPECT_EQ(GetFocus(), other) << "only the window with the focus can give it back";
    SetActiveWindow(mParent);
    EXPECT_EQ(GetFocus(), mFirst) << "the third window needed it only for a while";
}

TEST_F(WindowInput, ALateFocusEventDoesNotUndoTheLastClick)
{
    const HWND other = Make(u"O", 0, {400, 100, 500, 200});
    SetFocus(other);
    mReact = [&](HWND window, UINT message, WPARAM, LPARAM) {
        if (message == WM_LBUTTONDOWN)
            SetFocus(window);
    };
    // Plays what a display reports for one click: the move, the press, the release, and at last
    // the news which window is in front. That news comes after the click that caused it, and so it
    // may be out of date once it is handled.
    const auto click = [](POINT point, HWND front) {
        DisplayInput().OnMouseMove(point);
        DisplayInput().OnMouseButton(MouseButton::Left, true, point);
        DisplayInput().OnMouseButton(MouseButton::Left, false, point);
        DisplayInput().OnFocusChanged(front);
    };
    // Both clicks come while the program is busy.
    click({110, 110}, mParent);
    click({450, 150}, other);
    TakeMemoryRecord();
    Take();
    Screen().Run();
    // Each click activates its window once. The news about the parent, which the display sent
    // between the clicks, adds no further change.
    EXPECT_EQ(Take({"activate"}), (Lines{"O activate 0", "P activate 2", "P activate 0", "O activate 2"}));
    EXPECT_EQ(TakeMemoryRecord().activated, 0u) << "the display has the right one in front already";
    EXPECT_EQ(GetFocus(), other);
    SetActiveWindow(mParent);
    // An activation by the program itself, unlike one that follows a click, does have to be asked
    // of the display.
    EXPECT_EQ(TakeMemoryRecord().activated, mParent);
}

TEST_F(WindowInput, TakesTheFocusOfTheDisplayWithoutAskingForIt)
{
    const HWND other = Make(u"O", 0, {400, 100, 500, 200});
    SetFocus(mFirst);
    DisplayInput().OnFocusChanged(0);
    Screen().Run();
    // The program activates a window while it has no keyboard, so its own choice differs from the
    // window that the display names next.
    SetActiveWindow(other);
    // The display moves on while the program still handles its former news.
    mReact = [&](HWND window, UINT message, WPARAM, LPARAM) {
        if (window == mParent && message == WM_ACTIVATEAPP)
            DisplayInput().OnFocusChanged(other);
    };
    DisplayInput().OnFocusChanged(mParent);
    // Drops the requests recorded so far, so that the check at the end sees only what handling the
    // news has caused.
    TakeMemoryRecord();
    Screen().Run();
    EXPECT_EQ(GetForegroundWindow(), other);
    EXPECT_EQ(TakeMemoryRecord().activated, 0u);
}

TEST_F(WindowInput, LosesTheKeyboardAlsoWhenItHasJustActivatedAnotherWindow)
{
    const HWND other = Make(u"O", 0, {400, 100, 500, 200});
    SetFocus(mFirst);
    DisplayInput().OnFocusChanged(0);
    // The loss of the keyboard is still waiting at this moment. It must win although the
    // activation is the later call, and so no window is active after Run().
    SetActiveWindow(other);
    Screen().Run();
    EXPECT_EQ(GetActiveWindow(), 0u);
}

TEST_F(WindowInput, FindsTheWindowUnderTheMouse)
{
    // D has the same place as A and is raised above it, so each hit test at 110,110 meets D first.
    const HWND disabled = Make(u"D", mParent, {0, 0, 50, 50}, WS_DISABLED);
    SetWindowPos(disabled, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    EXPECT_EQ(WindowFromPoint({110, 110}), mFirst) << "passed over to what lies beneath";
    EnableWindow(mFirst, FALSE);
    EXPECT_EQ(WindowFromPoint({110, 110}), mParent) << "at last the parent";
    EnableWindow(mFirst, TRUE);
    EnableWindow(mParent, FALSE);
    // A disabled child lets the point through to what is below, but for a disabled top-level
    // window the result is zero.
    EXPECT_EQ(WindowFromPoint({110, 110}), 0u);
    // Handles what the changes above have caused, so that the log then shows the click alone.
    Screen().Run();
    Take();
    Screen().Click(POINT{110, 110});
    EXPECT_EQ(Take(), Lines()) << "a disabled top-level window takes the click and drops it";
    EnableWindow(mParent, TRUE);

    Screen().DoubleClick(POINT{110, 110});
    EXPECT_EQ(Take({"down", "up", "double"}), (Lines{"A down 10 10", "A up 10 10", "A double 10 10", "A up 10 10"}));
    Screen().Click(POINT{110, 110});
    EXPECT_EQ(Take({"down", "double"}), (Lines{"A down 10 10"})) << "a third press begins anew";

    // The parent may answer for its children: then the click is dropped and the active window stays.
    const HWND other = Make(u"O", 0, {400, 100, 500, 200});
    mReact = [&](HWND window, UINT message, WPARAM, LPARAM) {
        // A passes the question on to its parent, and only there is the answer set. An entry in
        // mAnswers holds for a kind of message and not for one window, so it has to be cleared
        // afterwards, or else A itself would answer the next time.
        if (message == WM_MOUSEACTIVATE && window == mParent)
            mAnswers[message] = MA_NOACTIVATEANDEAT;
    };
    Take();
    Screen().Click(POINT{110, 110});
    EXPECT_EQ(Take({"mouseactivate", "down", "activate"}), (Lines{"A mouseactivate", "P mouseactivate"}));
    EXPECT_EQ(GetActiveWindow(), other);
    mReact = nullptr;
    mAnswers.clear();

    // With the mouse captured, no hit tests are sent, and points may lie outside of the window.
    SetCapture(mFirst);
    Screen().Run();
    Take();
    Screen().Move(POINT{50, 60}).Press();
    // A begins at 100,100 on the screen, so 50,60 becomes -50,-40.
    EXPECT_EQ(Take(), (Lines{"A over -50 -40", "A down -50 -40"}));
    SetCapture(mSecond);
    ReleaseCapture();
    EXPECT_EQ(Take({"capture"}), (Lines{"A capture B", "B capture -"}));
    Screen().Release();

    TRACKMOUSEEVENT track;
    track.dwFlags = TME_LEAVE;
    track.hwndTrack = mFirst;
    Screen().Move(POINT{110, 110});
    EXPECT_TRUE(TrackMouseEvent(&track));
    Take();
    Screen().Move(POINT{290, 290}).Move(POINT{110, 110}).Move(POINT{290, 290});
    // The mouse leaves A twice, but the request is used up by the first time.
    EXPECT_EQ(Take({"leave"}), (Lines{"A leave"})) << "one for a request";
    Screen().Move(POINT{110, 110});
    AwaitMouseLeave(mFirst);
    // The mouse is over A and not over B when this is asked for. B must get its message
    // nevertheless, or it would wait for a leave that never comes.
    AwaitMouseLeave(mSecond); // as for a move that a busy thread handles late
    Screen().Run();
    EXPECT_EQ(Take({"leave"}), (Lines{"A leave", "B leave"}));

    SetFocus(mSecond);
    Take();
    Screen().Move(POINT{110, 110}).Wheel(-2);
    // Two steps back give -2 * 120 = -240. B has the focus but hears nothing, because the mouse is
    // over A.
    EXPECT_EQ(Take({"wheel"}), (Lines{"A wheel -240", "P wheel -240"})) << "to what lies there, then up";
    SetCapture(mFirst);
    Screen().Wheel(1);
    EXPECT_EQ(Take({"wheel"}), (Lines{"B wheel 120", "P wheel 120"})) << "to the focus, then up";
    ReleaseCapture();
    Screen().Click(POINT{110, 110}, VK_RBUTTON).Key(VK_APPS);
    // The click reports its place on the screen and begins at the window beneath the mouse. The
    // key begins at the window with the focus and has no place, hence -1 -1.
    EXPECT_EQ(Take({"menu"}), (Lines{"A menu 110 110", "P menu 110 110", "B menu -1 -1", "P menu -1 -1"}));
}

TEST_F(WindowInput, AReleaseOutsideAllWindowsEndsThePress)
{
    // The capture begins only when the press is handled, which is after both events have arrived.
    // The release must therefore find its window when its turn comes, and not when the display
    // reports it.
    mReact = [&](HWND window, UINT message, WPARAM, LPARAM) {
        if (message == WM_LBUTTONDOWN)
            SetCapture(window);
        else if (message == WM_LBUTTONUP)
            ReleaseCapture();
    };
    DisplayInput().OnMouseButton(MouseButton::Left, true, {110, 110});
    // The button is released before the window has handled the press.
    DisplayInput().OnMouseButton(MouseButton::Left, false, {50, 60});
    Screen().Run();
    EXPECT_EQ(Take({"down", "up"}), (Lines{"A down 10 10", "A up -50 -40"}));
    EXPECT_EQ(GetCapture(), 0u);
}

TEST_F(WindowInput, ClicksGoToTheWindowInWhichTheyWereMade)
{
    // Puts a new child exactly over the place of A. Raising it makes sure that it is the one found
    // at 110,110.
    const auto makeOnTop = [&](const char16_t* name) {
        SetWindowPos(Make(name, mParent, {0, 0, 50, 50}), HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    };
    // A click that waits goes to what is there now if its own window is hidden or destroyed. If
    // that window still shows but has moved away or is covered, the click is dropped, because the
    // user did not mean the newcomer.
    const struct
    {
        const char* what;
        std::function<void()> meanwhile;
        Lines heard;
    } cases[] = {
        {"nothing", [] {}, {"A down 10 10", "A up 10 10"}},
        {"it goes away", [&] { ShowWindow(mFirst, SW_HIDE); }, {"P down 10 10", "P up 10 10"}},
        {"another one takes its place",
         [&] {
             SetWindowPos(mFirst, 0, 150, 0, 50, 50, SWP_NOZORDER);
             SetWindowPos(mSecond, 0, 0, 0, 50, 50, SWP_NOZORDER);
         },
         {}},
        {"a new one covers it", [&] { makeOnTop(u"N"); }, {}},
        {"it is made anew",
         [&] {
             // The cases build on one another: B lies at this point since it took the place of A,
             // and N covers it since the case before. So it is N that was clicked and is destroyed
             // here, and M replaces it.
             DestroyWindow(WindowFromPoint({110, 110}));
             makeOnTop(u"M");
         },
         {"M down 10 10", "M up 10 10"}},
    };
    for (const auto& c : cases) {
        // Undoes the case that hides A. The moves and the new windows of other cases stay.
        ShowWindow(mFirst, SW_SHOW);
        Screen().Move(POINT{110, 110});
        Take();
        for (const bool down : {true, false})
            DisplayInput().OnMouseButton(MouseButton::Left, down, {110, 110});
        // Runs between the arrival of the click and its handling, which is the moment that this
        // test is about.
        c.meanwhile();
        Screen().Run();
        EXPECT_EQ(Take({"down", "up"}), c.heard) << c.what;
    }
}

TEST_F(WindowInput, AWaitingClickGoesAlongWithWhatItIsOn)
{
    const Lines stays{"A down 10 10", "A up 10 10"}, moves{"A down 10 30", "A up 10 30"};
    // The way is how far the content moves down: 20 turns the 10 of the click into 30, while 60
    // gives 70, which is below the window of height 50. No value means that what was clicked is
    // gone. While the button is held, a press whose target moves is dropped along with its
    // release, but one whose target stays is kept.
    const struct
    {
        std::optional<LONG> way;
        bool isHeld;
        Lines heard;
    } cases[] = {{0, false, stays}, {20, false, moves}, {60, false, {}},
                 {{}, false, {}},   {0, true, stays},   {20, true, {}}};
    for (const auto& c : cases) {
        // The pause keeps this press from being taken as the second one of a double click with the
        // case before.
        Screen().Move(POINT{110, 110}).Wait(1000);
        Take();
        DisplayInput().OnMouseButton(MouseButton::Left, true, {110, 110});
        if (!c.isHeld)
            DisplayInput().OnMouseButton(MouseButton::Left, false, {110, 110});
        // For a held button this comes between press and release, otherwise after both.
        MoveWaitingClicks(mFirst, [&](POINT) { return c.way; });
        if (c.isHeld)
            DisplayInput().OnMouseButton(MouseButton::Left, false, {110, 110});
        Screen().Run();
        EXPECT_EQ(Take({"down", "up"}), c.heard) << c.way.value_or(-1) << c.isHeld;
    }

    // The user's hand trembles, at the border to something that goes elsewhere.
    Screen().Move(POINT{110, 110}).Wait(1000);
    Take();
    DisplayInput().OnMouseButton(MouseButton::Left, true, {110, 110});
    DisplayInput().OnMouseMove({110, 111});
    DisplayInput().OnMouseButton(MouseButton::Left, false, {110, 111});
    // The press at y 10 gets a way of 20, and for the release at y 11 alone the answer would be 0.
    // The way of the press holds for the whole click: 10 + 20 = 30 and 11 + 20 = 31. Otherwise
    // press and release would end up in different places.
    MoveWaitingClicks(mFirst, [&](POINT point) { return point.y == 10 ? 20 : 0; });
    Screen().Run();
    EXPECT_EQ(Take({"down", "over", "up"}), (Lines{"A down 10 30", "A over 10 31", "A up 10 31"}));
}

TEST_F(WindowInput, AQuestionTakesNothingFromAUserWhoTypesOn)
{
    // Types one letter after a pause and returns the characters that were heard. An empty result
    // means that the key was dropped.
    const auto type = [this](uint32_t pause) {
        Screen().Wait(pause);
        for (const bool down : {true, false})
            DisplayInput().OnKey('A', down, down ? u"a" : u"", false);
        Screen().Run();
        return Take({"char"});
    };
    SetFocus(mFirst);
    NoteQuestion(mSecond);
    EXPECT_EQ(type(50), Lines{"A char 97"}) << "other windows take it";
    SetFocus(mSecond);
    EXPECT_EQ(type(100), Lines());
    // By now 50 + 100 + 250 = 400 have passed since the question was noted, more than the 350 that
    // suffice below. So it is the pause since the last key that counts, also when that key was
    // dropped, and not the age of the question.
    EXPECT_EQ(type(250), Lines());
    EXPECT_EQ(type(350), Lines{"B char 97"});
}

TEST_F(WindowInput, ACloseWaitsForTextTypedBefore)
{
    SetFocus(mFirst);
    Take();
    DisplayInput().OnKey('A', true, u"a", false);
    // The request comes between two keys and keeps its place among them: the a is heard before the
    // command, and the b after it is not heard at all.
    DisplayInput().OnCloseRequest(mParent);
    DisplayInput().OnKey('B', true, u"b", false);
    Screen().Run();
    EXPECT_EQ(Take({"char", "command"}), (Lines{"A char 97", "P command 61536 0"}));
}

TEST_F(WindowInput, AWindowThatAppearsUnderTheMouseGetsAMouseMove)
{
    // No mouse move was reported before, so the wheel event is the first to tell where the mouse
    // is.
    DisplayInput().OnMouseWheel(WHEEL_DELTA, {110, 110});
    Screen().Run();
    EXPECT_EQ(Take({"over"}), (Lines{"A over 10 10"})) << "the mouse came there before the program began";
    SetWindowPos(Make(u"D", mParent, {0, 0, 50, 50}), HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    Screen().Run();
    Take();
    SetWindowPos(mFirst, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    Screen().Run();
    EXPECT_EQ(Take({"over"}), (Lines{"D over 10 10"})) << "it was below";
    // This is D. Once it has gone, A at the bottom is under the mouse again.
    DestroyWindow(WindowFromPoint({110, 110}));
    Screen().Run();
    Take();
    SetWindowPos(mFirst, 0, 200, 0, 50, 50, SWP_NOZORDER);
    Screen().Run();
    EXPECT_EQ(Take({"over"}), (Lines{"P over 10 10"}));
    SetWindowPos(mThird, 0, 200, 100, 50, 50, SWP_NOZORDER);
    Screen().Run();
    EXPECT_EQ(Take({"over"}), Lines()) << "moved elsewhere";
    // Scrolling moves the children along: B goes from 50 to 0 and so comes under a mouse that
    // stands still.
    ScrollWindow(mParent, -50, 0, nullptr, nullptr);
    Screen().Run();
    EXPECT_EQ(Take({"over"}), (Lines{"B over 10 10"}));
    SetCapture(mThird);
    DestroyWindow(mSecond);
    Screen().Run();
    EXPECT_EQ(Take({"over"}), Lines()) << "the mouse belongs to another one";
    ReleaseCapture();
    Screen().Run();
    // The move that was held back during the capture is made up for when it ends.
    EXPECT_EQ(Take({"over"}), (Lines{"P over 10 10"}));
}

TEST_F(WindowInput, TheKeyStateIsThatOfTheMessage)
{
    SetFocus(mFirst);
    Take();
    std::string states;
    mReact = [&](HWND, UINT message, WPARAM, LPARAM) {
        // One letter for each press, with Shift checked before the mouse button: S for Shift, L
        // for the left button alone.
        if (message == WM_KEYDOWN || message == WM_LBUTTONDOWN)
            states += GetKeyState(VK_SHIFT) < 0 ? 'S' : GetKeyState(VK_LBUTTON) < 0 ? 'L' : '-';
    };
    DisplayInput().OnKey(VK_SHIFT, true, {}, false);
    DisplayInput().OnKey('A', true, u"A", false);
    DisplayInput().OnKey('A', true, u"A", true);
    DisplayInput().OnKey('A', false, {}, false);
    DisplayInput().OnKey(VK_SHIFT, false, {}, false);
    DisplayInput().OnMouseButton(MouseButton::Left, true, {110, 110});
    DisplayInput().OnMouseButton(MouseButton::Left, false, {110, 110});
    // All events have arrived, but none is handled yet, so the state is still the one from before
    // them.
    EXPECT_GE(GetKeyState(VK_SHIFT), 0);
    Screen().Run();
    // Shift counts as down for its own press and for both of the A, and as up again for the click,
    // although it was released before the first of these was handled.
    EXPECT_EQ(states, "SSSL");
    EXPECT_EQ(Take({"key", "char"}), (Lines{"A key 16", "A key 65", "A char 65", "A key 65", "A char 65"}));
    EXPECT_GE(GetAsyncKeyState(VK_SHIFT), 0);

    // A key-down comes before every character, even if the text was not typed with keys.
    DisplayInput().OnKey(0, true, u"\u6F22x", false);
    Screen().Run();
    // The text came with the key code 0 and is reported as key 231, once for each character. 28450
    // is 0x6F22, and 120 is the x.
    EXPECT_EQ(Take({"key", "char"}), (Lines{"A key 231", "A char 28450", "A key 231", "A char 120"}));

    Screen().Key('C', {VK_CONTROL});
    // Ctrl turns the letter into a control character: 67 - 64 = 3.
    EXPECT_EQ(Take({"key", "char"}), (Lines{"A key 17", "A key 67", "A char 3"}));
    Screen().Key('C', {VK_CONTROL, VK_MENU});
    EXPECT_EQ(Take({"key", "char"}), (Lines{"A key 17", "A key 18", "A key 67"})) << "types nothing on most keyboards";
    Screen().Key(VK_F1).Key(VK_F10).Key('X', {VK_MENU});
    EXPECT_EQ(Take({"help", "syskey"}), (Lines{"A help", "P help", "A syskey 121", "A syskey 18", "A syskey 88"}));
    Screen().Key(VK_MENU).Key('D', {VK_MENU});
    // Alt pressed and released alone gives 0, and Alt with a letter gives the letter: 100 is a
    // small d.
    EXPECT_EQ(Take({"command"}), (Lines{"P command 61696 0", "P command 61696 100"})) << "the ways to the menus";
    Screen().Key(VK_F4, {VK_MENU});
    EXPECT_FALSE(IsWindow(mParent));
}

TEST_F(WindowInput, ABusyProgramShowsItsPointerAtOnce)
{
    SetCursor(LoadCursor(0, IDC_ARROW));
    TakeMemoryRecord();
    ReplaceArrow(LoadCursor(0, IDC_WAIT));
    ReplaceArrow(0);
    // Nothing calls Run() here. The display must be told within each call, since a busy program
    // would not get to it later, and a zero handle brings the arrow back.
    EXPECT_EQ(TakeMemoryRecord().cursors, (std::vector{LoadCursor(0, IDC_WAIT), LoadCursor(0, IDC_ARROW)}));
}

TEST_F(WindowInput, ReleasingAKeyEndsItsRepetition)
{
    SetFocus(mFirst);
    Take();
    for (int i = 0; i < 30; ++i) // these keys arrive while the program is busy
        DisplayInput().OnKey(VK_NEXT, true, {}, i > 0);
    DisplayInput().OnKey(VK_NEXT, false, {}, false);
    Screen().Run();
    // Of one press and 29 repetitions, only the press and a single repetition are left. Without
    // that, a list would scroll on long after the user has let go.
    EXPECT_EQ(Take({"key"}), (Lines{"A key 34", "A key 34"}));
}

TEST_F(WindowInput, TheWheelWithAltOpensNoMenu)
{
    SetFocus(mFirst);
    Take();
    // Alt pressed and released alone would send the command for the menu. The wheel in between
    // makes it a modifier.
    Screen().Move(POINT{110, 110}).HoldKey(VK_MENU).Wheel(1).LetKeyGo(VK_MENU);
    EXPECT_EQ(Take({"wheel", "command"}), (Lines{"A wheel 120", "P wheel 120"}));
}

TEST_F(WindowInput, ADisabledFormLeavesTheKeyboardToItsVisibleQuestion)
{
    const auto ask = [&](DWORD style) {
        return CreateWindowEx(0, u"logging", u"Q", WS_POPUP | style, 0, 0, 50, 50, mParent, 0, 0, nullptr);
    };
    const HWND question = ask(WS_VISIBLE);
    // A newer window with the same owner, but a hidden one: it must not be taken for the question.
    ask(0); // prepared for later
    EnableWindow(mParent, FALSE);
    // The keyboard goes away and comes back to the form, which can't take it while it is disabled.
    for (const HWND front : {HWND{0}, mParent})
        DisplayInput().OnFocusChanged(front);
    Screen().Run();
    EXPECT_EQ(GetFocus(), question);
}

TEST_F(WindowInput, ABusyProgramShowsThatItHasLostTheKeyboard)
{
    const HWND form =
        CreateWindowEx(0, u"logging", u"F", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 300, 100, 0, 0, 0, nullptr);
    // Returns the pixels of the topmost 20 rows, where the title is. Two such copies differ if the
    // title was drawn differently.
    const auto title = [=] {
        UpdateWindow(form); // handles no input
        const std::unique_ptr<Surface> picture = TakeWindowPicture(form, {0, 0, 300, 20});
        std::vector<uint32_t> pixels;
        for (int y = 0; y < 20; ++y)
            pixels.insert(pixels.end(), picture->Pixels(y), picture->Pixels(y) + 300);
        return pixels;
    };
    DisplayInput().OnFocusChanged(form);
    Screen().Run();
    const std::vector<uint32_t> before = title();
    // There is no Run() after this, so the news still waits as input, and yet the next painting
    // must show it.
    DisplayInput().OnFocusChanged(0);
    EXPECT_NE(title(), before);
}

TEST_F(WindowInput, ReachesATextField)
{
    RegisterControls();
    const HWND edit = CreateWindow(u"EDIT", u"", WS_CHILD | WS_VISIBLE, 0, 100, 100, 20, mParent, 5, 0, nullptr);
    // The field begins at 0,100 in the parent, thus at 100,200 on the screen, and is 100 by 20
    // large.
    EXPECT_EQ(WindowFromPoint({150, 210}), edit);
    Screen().Click(edit).Type(u"a\u00DFB@");
    EXPECT_EQ(GetFocus(), edit);
    EXPECT_EQ(WindowText(edit), u"a\u00DFB@");
    // Shift with Home selects from the end back to the start, so the x replaces the whole text.
    Screen().Key(VK_HOME, {VK_SHIFT}).Type(u"x");
    EXPECT_EQ(WindowText(edit), u"x");
}

} // namespace
} // namespace platform
