// Buttons, lists, tabs, spin buttons and dates: an action of the user is reported to the parent once, and a change by
// the program is not reported.
#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/date_picker.h"
#include "platform/controls/edit.h"
#include "platform/controls/list_box.h"
#include "platform/controls/scroll_bar.h"
#include "platform/controls/tab.h"
#include "platform/controls/toolbar.h"
#include "platform/controls/up_down.h"
#include "platform/draw/gdi.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/key_use.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <functional>

namespace platform {
namespace {

// Tests of the platform's controls, driven by simulated mouse and keyboard input and judged by
// what reaches their parent window. The fixture registers a parent class whose procedure turns
// commands, notifications and scroll messages into text in heardChoices. A test makes controls
// under that parent, acts through Screen() or sends messages directly, then compares the text that
// Heard() takes out. Since Heard() also empties the log, the order of calls matters: an extra call
// discards reports that a later check may need. Messages sent by the program stand beside input by
// the user, which shows which of them are reported.
std::string heardChoices;
// Holds a copy of the last WM_DRAWITEM, because the structure behind lParam belongs to the sender.
// It changes only when an owner-drawn control is drawn, so a test has to let drawing happen before
// it reads a new state.
DRAWITEMSTRUCT lastDraw;

// While this is set, the parent destroys its first child as soon as a report arrives, so the
// control loses its window in the middle of its own SendMessage.
bool killing = false;

LRESULT ChoiceParentProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    // This comes before the switch, so the report is still logged or answered after the child is
    // gone, and control then returns into the code of the destroyed control.
    if (killing && (message == WM_COMMAND || message == WM_NOTIFY || message == WM_VSCROLL || message == WM_DRAWITEM))
        DestroyWindow(GetWindow(window, GW_CHILD));
    switch (message) {
    case WM_COMMAND: heardChoices += "command " + std::to_string(HIWORD(wParam)) + "; "; return 0;
    case WM_NOTIFY: {
        const auto& header = *reinterpret_cast<const NMHDR*>(lParam);
        // DTN_FORMAT asks the parent for a text and tells of no change. It is answered and left
        // out of the log, so the expected strings for dates hold changes only.
        if (header.code == DTN_FORMAT)
            reinterpret_cast<NMDATETIMEFORMAT*>(lParam)->text = u"day";
        else
            heardChoices += "notify " + std::to_string(static_cast<int>(header.code)) + "; ";
        return 0;
    }
    case WM_VSCROLL:
    case WM_HSCROLL:
        // The low word is the scroll code and the high word the position. Only 16 bits of the
        // position fit: 100000 is logged as 34464, and -5 as 65531.
        heardChoices += "scroll " + std::to_string(LOWORD(wParam)) + " " + std::to_string(HIWORD(wParam)) + "; ";
        return 0;
    case WM_DRAWITEM: lastDraw = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam); return TRUE;
    default: return DefWindowProc(window, message, wParam, lParam);
    }
}

class Controls : public ::testing::Test
{
protected:
    // The stage is a member, so it exists before this body makes any window. The log is global and
    // outlives a test, so it is cleared here, after the parent has been made.
    Controls()
    {
        RegisterControls();
        WNDCLASS windowClass;
        windowClass.lpfnWndProc = ChoiceParentProcedure;
        windowClass.lpszClassName = u"control parent";
        RegisterClass(&windowClass);
        mParent = CreateWindow(u"control parent", u"", WS_POPUP | WS_VISIBLE, 0, 0, 600, 400, 0, 0, 0, nullptr);
        heardChoices.clear();
    }

    // Takes edges, while CreateWindow wants a width and a height, hence the subtractions. The
    // controls share the id 5, which does no harm because the log keeps only the high word of a
    // command.
    HWND Make(const WCHAR* className, const char16_t* text, DWORD style, const RECT& rect)
    {
        return CreateWindow(className, text, WS_CHILD | WS_VISIBLE | style, rect.left, rect.top, rect.right - rect.left,
                            rect.bottom - rect.top, mParent, 5, 0, nullptr);
    }
    // Hands out the log and leaves it empty in one step, so each check covers just what happened
    // since the call before.
    static std::string Heard() { return std::exchange(heardChoices, {}); }
    static LRESULT Tell(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0)
    {
        return SendMessage(window, message, wParam, lParam);
    }
    static LPARAM Text(const char16_t* text) { return reinterpret_cast<LPARAM>(text); }

    TestStage mStage{true};
    HWND mParent = 0;
};

TEST_F(Controls, ButtonsClickOnReleaseInsideAndOnSpace)
{
    // The owner-drawn style makes the pressed look testable: the state arrives in lastDraw instead
    // of having to be read from pixels.
    const HWND button = Make(WC_BUTTON, u"Go", BS_OWNERDRAW, {0, 0, 100, 20});
    Screen().Move(POINT{50, 10}).Press();
    EXPECT_EQ(lastDraw.itemState, ODS_SELECTED | ODS_FOCUS);
    // The button is 20 high, so y 100 is outside while the mouse is still held. The pressed look
    // goes, the focus stays, and letting go there reports nothing.
    Screen().Move(POINT{50, 100});
    EXPECT_EQ(lastDraw.itemState, ODS_FOCUS);
    Screen().Release();
    EXPECT_EQ(Heard(), "");
    Screen().Click(button);
    Screen().Key(VK_SPACE);
    // One 0, BN_CLICKED, comes from the mouse and one from the space key.
    EXPECT_EQ(Heard(), "command 0; command 0; ");
    EnableWindow(button, FALSE);
    Screen().Run();
    EXPECT_TRUE(lastDraw.itemState & ODS_DISABLED);

    // Radio buttons of one group; a check box with three states.
    const HWND radios[] = {Make(WC_BUTTON, u"A", BS_AUTORADIOBUTTON | WS_GROUP, {0, 30, 50, 50}),
                           Make(WC_BUTTON, u"B", BS_AUTORADIOBUTTON, {0, 50, 50, 70}),
                           Make(WC_BUTTON, u"C", BS_AUTO3STATE | WS_GROUP, {0, 70, 50, 90})};
    // WS_GROUP on A begins a group that ends before C, which has the style itself. Clicking B
    // therefore clears A but clicking C leaves B alone. C goes from unchecked to checked and, with
    // the second click, to indeterminate; a third one brings it back to unchecked.
    Screen().Click("A").Click("B").Click("C").Click("C");
    EXPECT_EQ(Tell(radios[0], BM_GETCHECK), LRESULT{BST_UNCHECKED});
    EXPECT_EQ(Tell(radios[1], BM_GETCHECK), LRESULT{BST_CHECKED});
    EXPECT_EQ(Tell(radios[2], BM_GETCHECK), LRESULT{BST_INDETERMINATE});
    Screen().Click("C");
    EXPECT_EQ(Tell(radios[2], BM_GETCHECK), LRESULT{BST_UNCHECKED});
    EXPECT_EQ(GetWindowLong(radios[1], GWL_STYLE) & WS_TABSTOP, LONG_PTR{WS_TABSTOP}) << "Tab leads to the choice";
    EXPECT_FALSE(GetWindowLong(radios[0], GWL_STYLE) & WS_TABSTOP);

    // Who leaves the button before he lets the key or the mouse go has not clicked. BS_NOTIFY reports everything.
    const HWND told = Make(WC_BUTTON, u"D", BS_AUTOCHECKBOX | BS_NOTIFY, {0, 90, 50, 110});
    Heard();
    Screen().DoubleClick("D");
    // The codes are 6 for focus gained, 0 for a click, 5 for a double click and 7 for focus lost.
    // The second press reports 5 and its release one more 0, so the box is toggled twice and ends
    // unchecked.
    EXPECT_EQ(Heard(), "command 6; command 0; command 5; command 0; ");
    Screen().HoldKey(VK_SPACE);
    // Focus moves while the key is down. Only the loss, 7, is heard: D no longer clicks when the
    // key comes up, and A lacks BS_NOTIFY, so it does not report the focus it gains.
    SetFocus(radios[0]);
    Screen().LetKeyGo(VK_SPACE);
    EXPECT_EQ(Heard(), "command 7; ");
    Screen().Move("D").Press();
    SetFocus(radios[0]);
    Screen().Release();
    EXPECT_EQ(Heard(), "command 6; command 7; ");
    // The double click left the box unchecked, so this shows that neither the abandoned key nor
    // the abandoned press toggled it.
    EXPECT_EQ(Tell(told, BM_GETCHECK), LRESULT{BST_UNCHECKED});

    // A frame around other buttons takes no clicks from them.
    Make(WC_BUTTON, u"Group", BS_GROUPBOX, {100, 30, 200, 100});
    Make(WC_BUTTON, u"Inside", 0, {110, 50, 150, 70});
    // Puts the frame above the inner button, so that the point 120, 60 lies within both and the
    // frame is the first candidate for the click.
    SetWindowPos(Screen().Find(u"Group"), HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    Screen().Click(POINT{120, 60});
    EXPECT_EQ(Heard(), "command 0; ");
}

TEST_F(Controls, ListsReportOnlyChoicesOfTheUser)
{
    // Items are 16 high, so 48 pixels show three of them.
    const HWND list = Make(WC_LISTBOX, u"", LBS_NOTIFY | WS_VSCROLL, {0, 0, 100, 48});
    for (const auto* text : {u"one", u"two", u"three", u"four", u"five"})
        Tell(list, LB_ADDSTRING, 0, Text(text));
    Tell(list, LB_SETCURSEL, 4);
    // Choosing item 4 scrolls just far enough to show it as the last of three, so the top is 2.
    // The click at y 20 below then hits the second row, item 2 + 1 = 3.
    EXPECT_EQ(Tell(list, LB_GETTOPINDEX), 2);
    EXPECT_EQ(Heard(), "");
    Screen().Click(POINT{10, 20});
    EXPECT_EQ(Tell(list, LB_GETCURSEL), 3);
    Screen().Type(u"t");
    // The search starts behind the current item and goes round: from 3 it passes five and one and
    // finds two at 1.
    EXPECT_EQ(Tell(list, LB_GETCURSEL), 1);
    // 4 is the focus gained with the click; the two 1s are the choices by mouse and by letter.
    EXPECT_EQ(Heard(), "command 4; command 1; command 1; ");
    // The letter has scrolled the list so that item 1 is on top. y 40 is the third row, hence 1 +
    // 2 = 3. Below the items, the high word of the result is 1 instead.
    EXPECT_EQ(Tell(list, LB_ITEMFROMPOINT, 0, MAKELPARAM(5, 40)), 3);
    EXPECT_EQ(HIWORD(static_cast<uint64_t>(Tell(list, LB_ITEMFROMPOINT, 0, MAKELPARAM(5, 400)))), 1);
    Screen().Type(u"h");
    EXPECT_EQ(Tell(list, LB_GETCURSEL), 2) << "begins with both letters";
    // From three, the first f leads to four and the second to five, so neither is taken as a
    // continuation of the "th" typed before.
    Screen().Type(u"f").Type(u"f");
    EXPECT_EQ(Tell(list, LB_GETCURSEL), 4) << "the same letter again leads to the next item";
    // Had the two letters been joined, they would have led to three at 2. Alone, the h matches no
    // item and leaves the choice at two.
    Screen().Type(u"t").Wait(3000).Type(u"h");
    EXPECT_EQ(Tell(list, LB_GETCURSEL), 1) << "after a pause, another word begins";

    Tell(list, LB_SETTOPINDEX, 0);
    Heard();
    Screen().Move(POINT{10, 5}).Press();
    // Taking the capture away ends the press inside the list. The choice is reported at that
    // moment, and the later release must not report it again.
    SetCapture(GetParent(list));
    EXPECT_EQ(Heard(), "command 1; ") << "another window has taken the mouse, and the choice stays";
    Screen().Release();
    ReleaseCapture();
    EXPECT_EQ(Heard(), "");

    // The pause keeps this click from forming a double click with the press before it. The next
    // click follows without a pause on purpose.
    Screen().Wait(1000).Click(POINT{10, 5});
    Tell(list, LB_SETCURSEL, 1);
    Heard();
    Screen().Click(POINT{10, 5});
    // The second click finds item 1 chosen by the program, so it has to report the change to item
    // 0 as well as the double click, in this order.
    EXPECT_EQ(Heard(), "command 1; command 2; ") << "the program has changed the choice between two quick clicks";

    const HWND many = Make(WC_LISTBOX, u"", LBS_NOTIFY | LBS_MULTIPLESEL, {200, 0, 300, 48});
    for (const auto* text : {u"one", u"two", u"three"})
        Tell(many, LB_ADDSTRING, 0, Text(text));
    // With -1 as the index the whole list is selected. The click at y 20 then takes item 1 off
    // again, which leaves 0 and 2.
    Tell(many, LB_SETSEL, TRUE, -1);
    Screen().Click(POINT{210, 20});
    int chosen[3] = {};
    EXPECT_EQ(Tell(many, LB_GETSELITEMS, 3, reinterpret_cast<LPARAM>(chosen)), 2);
    EXPECT_EQ(chosen[1], 2);
}

TEST_F(Controls, ListsAreWalkedByKeysAndScrolled)
{
    // The strings are added out of order and sorted by the list, so that afterwards the text of an
    // item equals its index.
    const HWND list = Make(WC_LISTBOX, u"", LBS_NOTIFY | LBS_SORT | WS_VSCROLL, {0, 0, 100, 48}); // shows three items
    for (const auto* text : {u"7", u"2", u"6", u"1", u"3", u"5", u"4", u"0"})
        Tell(list, LB_ADDSTRING, 0, Text(text));
    SetFocus(list);
    Heard();
    // Returns a step to be run later, so the key is captured by value; the parameter no longer
    // exists when the step runs.
    const auto key = [](int key) { return [=] { Screen().Key(key); }; };
    const auto scroll = [&](int code, int position = 0) {
        return [=] { Tell(list, WM_VSCROLL, MAKEWPARAM(code, position)); };
    };
    // The steps build on each other: each starts from the choice and the top that the one before
    // left. One that is added, moved or removed changes what the later ones must expect. With
    // eight items and three shown, the top can be 5 at most, and a page moves by two, so one line
    // of the old page stays in view.
    const struct
    {
        const char* what;
        std::function<void()> step;
        int chosen;
        int top;
        // The exact reports for this step; an empty string demands that nothing was sent, as for
        // scrolling or for changes made by messages.
        const char* heard;
    } steps[] = {
        {"the first key chooses the first item", key(VK_DOWN), 0, 0, "command 1; "},
        {"the next one goes on", key(VK_DOWN), 1, 0, "command 1; "},
        {"a page", key(VK_NEXT), 3, 1, "command 1; "},
        {"the end", key(VK_END), 7, 5, "command 1; "},
        {"nothing behind it", key(VK_DOWN), 7, 5, ""},
        {"a page back", key(VK_PRIOR), 5, 5, "command 1; "},
        {"up", key(VK_UP), 4, 4, "command 1; "},
        {"a letter", [] { Screen().Type(u"6"); }, 6, 4, "command 1; "},
        {"that nobody has", [] { Screen().Type(u"x"); }, 6, 4, ""},
        {"the start", key(VK_HOME), 0, 0, "command 1; "},
        {"the wheel leaves the choice",
         [] {
             // One notch of the wheel scrolls three lines, from 0 to 3, and the chosen item 0 goes
             // out of view without changing.
             Screen().Move(POINT{5, 5}).Wheel(-1);
         },
         0, 3, ""},
        {"a line down", scroll(SB_LINEDOWN), 0, 4, ""},
        {"a line up", scroll(SB_LINEUP), 0, 3, ""},
        {"a page of the bar", scroll(SB_PAGEDOWN), 0, 5, ""},
        {"and back", scroll(SB_PAGEUP), 0, 3, ""},
        {"its thumb", scroll(SB_THUMBPOSITION, 1), 0, 1, ""},
        {"its end", scroll(SB_BOTTOM), 0, 5, ""},
        {"its start", scroll(SB_TOP), 0, 0, ""},
        {"a drag scrolls along",
         [] {
             // The list ends at y 48, so 53 is one row below it. The drag begins on item 0,
             // scrolls one line and ends on item 3, with a single report for the whole drag.
             Screen().Drag(POINT{5, 5}, POINT{5, 53});
         },
         3, 1, "command 1; "},
        {"an item less above", [&] { Tell(list, LB_DELETESTRING, 0); }, 2, 1, ""},
        {"one more", [&] { Tell(list, LB_INSERTSTRING, 0, Text(u"x")); }, 3, 1, ""},
        {"one more behind", [&] { Tell(list, LB_INSERTSTRING, 4, Text(u"y")); }, 3, 1, ""},
        {"a double click",
         [] {
             // The pause separates this from the press of the drag. y 20 is the second row and the
             // top is 1, so item 2 is hit.
             Screen().Wait(1000).DoubleClick(POINT{5, 20});
         },
         2, 1, "command 1; command 2; "},
        {"the chosen item goes", [&] { Tell(list, LB_DELETESTRING, 2); }, -1, 1, ""},
        {"its place is kept", key(VK_DOWN), 2, 1, "command 1; "},
        {"less than is shown",
         [&] {
             // Eight items exist here: eight at first, one deleted, two inserted, one deleted.
             // Deleting index 3 five times leaves 0 to 2, which fit without scrolling, so the top
             // falls from 1 to 0.
             for (int i = 0; i < 5; ++i)
                 Tell(list, LB_DELETESTRING, 3);
         },
         2, 0, ""},
        {"nothing", [&] { Tell(list, LB_RESETCONTENT); }, -1, 0, ""},
        {"nothing to choose", key(VK_DOWN), -1, 0, ""},
    };
    for (const auto& step : steps) {
        step.step();
        EXPECT_EQ(Tell(list, LB_GETCURSEL), step.chosen) << step.what;
        EXPECT_EQ(Tell(list, LB_GETTOPINDEX), step.top) << step.what;
        EXPECT_EQ(Heard(), step.heard) << step.what;
    }
}

TEST_F(Controls, SeveralItemsAreChosenWithShiftAndCtrl)
{
    // Seven items of 16 need 112 pixels of the 160, so nothing scrolls and the row of an item can
    // be computed from its index.
    const HWND list = Make(WC_LISTBOX, u"", LBS_NOTIFY | LBS_EXTENDEDSEL, {0, 0, 100, 160});
    for (const auto* text : {u"0", u"1", u"2", u"3", u"4", u"5", u"6"})
        Tell(list, LB_ADDSTRING, 0, Text(text));
    const auto click = [](int item, int held = 0) {
        return [=] {
            if (held)
                Screen().HoldKey(held);
            // 16 * item + 5 is a point inside the row of the item. The pause keeps successive
            // clicks from counting as double clicks.
            Screen().Wait(1000).Click(POINT{5, 16 * item + 5});
            if (held)
                Screen().LetKeyGo(held);
        };
    };
    const auto key = [](int key, std::initializer_list<int> held = {}) {
        // Only whether the list has an entry counts, and any entry means Shift. This is evaluated
        // when the step is made, since the array behind an initializer_list does not last until
        // the step runs.
        return [=, isHeld = held.size() > 0] { isHeld ? Screen().Key(key, {VK_SHIFT}) : Screen().Key(key); };
    };
    // A plain click sets the anchor and Shift keeps it: after a click on 1, Shift with 3 gives 1
    // to 3, and Shift with 0 gives 0 to 1. Ctrl toggles one item and leaves the others. Here too,
    // each step continues from the selection before it.
    const struct
    {
        const char* what;
        std::function<void()> step;
        const char* chosen;
    } steps[] = {
        {"a click", click(1), "1"},
        {"up to here", click(3, VK_SHIFT), "123"},
        {"the other way", click(0, VK_SHIFT), "01"},
        {"one more", click(5, VK_CONTROL), "015"},
        {"one less", click(0, VK_CONTROL), "15"},
        {"only this", click(2), "2"},
        {"a drag",
         [] {
             // Dragging upwards from item 4 to item 2 selects the same range as dragging down
             // would.
             Screen().Drag(POINT{5, 16 * 4 + 5}, POINT{5, 16 * 2 + 5});
         },
         "234"},
        {"down", key(VK_DOWN), "3"},
        {"and on", key(VK_DOWN, {VK_SHIFT}), "34"},
        {"to the end", key(VK_END, {VK_SHIFT}), "3456"},
        {"the blank takes it off", key(VK_SPACE), "345"}, // also where a form has it as a shortcut
    };
    for (const auto& step : steps) {
        step.step();
        std::string chosen;
        int items[7];
        const auto count = Tell(list, LB_GETSELITEMS, 7, reinterpret_cast<LPARAM>(items));
        for (int i = 0; i < count; ++i)
            chosen += std::to_string(items[i]);
        EXPECT_EQ(chosen, step.chosen) << step.what;
        EXPECT_EQ(Tell(list, LB_GETSELCOUNT), count) << step.what;
        // Only the end is compared, because the first click also reports the focus.
        EXPECT_TRUE(Heard().ends_with("command 1; ")) << step.what;
    }
    // The last step pressed the space key. The list must mark it as used, so that a shortcut of
    // the form does not act on it as well.
    EXPECT_EQ(GetKeyUse(), KeyUse::Used);
}

TEST_F(Controls, ComboBoxesOpenTheirList)
{
    // The height of 200 includes the open list; closed, the window is only 24 high, as checked
    // below.
    const HWND combo = Make(WC_COMBOBOX, u"", CBS_DROPDOWN | CBS_AUTOHSCROLL, {0, 0, 100, 200});
    for (const auto* text : {u"one", u"two", u"three"})
        Tell(combo, CB_ADDSTRING, 0, Text(text));
    Tell(combo, CB_SETCURSEL, 0);
    EXPECT_EQ(WindowText(combo), u"one");
    EXPECT_EQ(Heard(), "");
    Tell(combo, WM_COPY);
    std::u16string copied;
    GetClipboardText(copied);
    EXPECT_EQ(copied, u"one");
    RECT closed;
    GetWindowRect(combo, &closed);
    EXPECT_EQ(closed.bottom, 24);

    Screen().Click(POINT{95, 10});
    EXPECT_TRUE(Tell(combo, CB_GETDROPPEDSTATE));
    EXPECT_EQ(Heard(), "command 3; command 7; ");
    // 24 is the closed height, 1 the border of the list, and 20 lies in the second row, so this is
    // the item "two".
    Screen().Click(POINT{20, 24 + 1 + 20});
    EXPECT_EQ(WindowText(combo), u"two");
    EXPECT_EQ(Tell(combo, CB_GETCURSEL), 1);
    // Accepting an item gives 9, the choice is accepted, then 1, it has changed, then 8, the list
    // has closed.
    EXPECT_EQ(Heard(), "command 9; command 1; command 8; ");

    // So does a press that another window takes over.
    Screen().Key(VK_F4).Move(POINT{20, 24 + 1 + 5}).Press();
    // The press was on the first row. Losing the mouse there must not accept "one", so the choice
    // is still 1 after Escape.
    SetCapture(mParent);
    ReleaseCapture();
    Screen().Release().Key(VK_ESCAPE);
    EXPECT_EQ(Tell(combo, CB_GETCURSEL), 1);

    // A click elsewhere or Escape keeps the old choice.
    Screen().Key(VK_F4).Key(VK_DOWN).Click(POINT{300, 300});
    EXPECT_FALSE(Tell(combo, CB_GETDROPPEDSTATE));
    // Down moves the mark in the open list to "three", and Escape discards it.
    Screen().Key(VK_F4).Key(VK_DOWN).Key(VK_ESCAPE);
    EXPECT_EQ(Tell(combo, CB_GETCURSEL), 1);
    Heard();
    // End puts the caret behind the text, so the character is appended. Typing reports 6 before
    // the changed text is shown and 5 after it.
    Screen().Key(VK_END).Type(u"!");
    EXPECT_EQ(WindowText(combo), u"two!");
    EXPECT_EQ(Heard(), "command 6; command 5; ");
    // Brings the text back from "two!" to the item, so the wheel has a defined place to start from
    // and leads to "three".
    Tell(combo, CB_SETCURSEL, 1);
    Screen().Move(POINT{20, 10}).Wheel(-1);
    EXPECT_EQ(WindowText(combo), u"three");
    Screen().Key(VK_UP, {VK_MENU});
    EXPECT_TRUE(Tell(combo, CB_GETDROPPEDSTATE));
    Screen().Key(VK_UP).Key(VK_RETURN);
    EXPECT_FALSE(Tell(combo, CB_GETDROPPEDSTATE));
    EXPECT_EQ(WindowText(combo), u"two");
    SetFocus(Make(WC_BUTTON, u"Other", 0, {200, 0, 250, 20}));
    // The mouse is still over the combo box, but the focus is elsewhere, and the wheel must then
    // leave the choice alone.
    Screen().Wheel(-1);
    EXPECT_EQ(WindowText(combo), u"two") << "the user scrolls the page";
    EnableWindow(combo, FALSE);
    Screen().Run();
    EXPECT_EQ(Screen().Pixel({60, 12}), GetSysColor(COLOR_BTNFACE)) << "its text field is disabled, too";
}

TEST_F(Controls, ComboBoxesWithoutATextFieldShowTheirChoice)
{
    // Closed 24, then 42 for the list. Two whole items and the border need 2 * 16 + 2 = 34, and
    // the remaining 8 pixels are not used.
    const HWND combo = Make(WC_COMBOBOX, u"", CBS_DROPDOWNLIST, {0, 0, 100, 24 + 2 * 16 + 10});
    for (const auto* text : {u"one", u"two", u"three", u"four"})
        Tell(combo, CB_ADDSTRING, 0, Text(text));
    EXPECT_EQ(WindowText(combo), u"");
    SetFocus(combo);
    Screen().Type(u"t");
    EXPECT_EQ(WindowText(combo), u"two");
    EXPECT_EQ(Heard(), "command 3; command 1; ");
    Screen().Type(u"h");
    EXPECT_EQ(WindowText(combo), u"three");
    Heard();

    // The list is as high as the program said, with whole items, and opens where there is room.
    const auto listAt = [](int y) {
        RECT place;
        GetWindowRect(WindowFromPoint({20, y}), &place);
        return place;
    };
    Screen().Key(VK_F4);
    EXPECT_EQ(listAt(24 + 5), (RECT{0, 24, 100, 24 + 2 * 16 + 2}));
    Screen().Key(VK_F4);
    RECT work;
    SystemParametersInfo(SPI_GETWORKAREA, 0, &work, 0);
    // Leaves 30 pixels down to the end of the work area. The closed box takes 24 of them, and the
    // list of 34 does not fit into the other 6, so it has to open upwards.
    const int top = work.bottom - 30;
    SetWindowPos(mParent, 0, 0, top, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    Heard();
    Screen().Key(VK_F4);
    EXPECT_EQ(listAt(top - 5), (RECT{0, top - (2 * 16 + 2), 100, top}));
    SetFocus(Make(WC_BUTTON, u"Other", 0, {200, 0, 250, 20}));
    EXPECT_FALSE(Tell(combo, CB_GETDROPPEDSTATE));
    // 7 is from opening. Losing the focus cancels the choice, 10, closes the list, 8, and is
    // reported last, 4.
    EXPECT_EQ(Heard(), "command 7; command 10; command 8; command 4; ");
    SetFocus(0);
    Screen().Click(combo);
    EXPECT_EQ(GetFocus(), combo);
}

TEST_F(Controls, ArrowsChangeTheNumberInTheirField)
{
    const HWND field = Make(WC_EDIT, u"", 0, {0, 0, 100, 20});
    // UDS_AUTOBUDDY takes the window made before as the field, so the order of these two lines
    // matters. The arrows then stand at the right end of the field, where x 95 hits them.
    const HWND arrows = Make(UPDOWN_CLASS, u"", UDS_SETBUDDYINT | UDS_ALIGNRIGHT | UDS_AUTOBUDDY, {0, 0, 0, 0});
    Tell(arrows, UDM_SETRANGE32, static_cast<WPARAM>(-5), 100000);
    Tell(arrows, UDM_SETPOS32, 0, 99999);
    EXPECT_EQ(WindowText(field), u"99999");
    Heard();
    Screen().Move(POINT{95, 3}).Press();
    EXPECT_EQ(WindowText(field), u"100000"); // the value already changes when the button is pressed
    Screen().Release();
    const std::string heardScroll = Heard();
    // 100000 - 65536 = 34464 is what fits into the high word. The log is searched rather than
    // compared, as the field may report its own changes in between.
    EXPECT_NE(heardScroll.find("scroll 4 34464; "), std::string::npos) << heardScroll;
    EXPECT_NE(heardScroll.find("scroll 8"), std::string::npos);
    BOOL failed = FALSE;
    SetWindowText(field, u"-6");
    // -6 is below the minimum of -5. The last valid number is returned and the flag is set, while
    // -5 itself is accepted.
    EXPECT_EQ(Tell(arrows, UDM_GETPOS32, 0, reinterpret_cast<LPARAM>(&failed)), 100000);
    EXPECT_TRUE(failed);
    SetWindowText(field, u"-5");
    EXPECT_EQ(Tell(arrows, UDM_GETPOS32), -5);
    // The press makes one step, from -5 to -4. After the mouse has moved off the arrow, two
    // seconds of holding add nothing.
    Screen().Wait(1000).Move(POINT{95, 3}).Press().Move(POINT{20, 10}).Wait(2000);
    EXPECT_EQ(WindowText(field), u"-4") << "the mouse has left the arrow";
    Screen().Release();
    Screen().Move(POINT{95, 3}).Press().Wait(6000).Release();
    const LRESULT far = Tell(arrows, UDM_GETPOS32);
    EXPECT_GT(far, 200) << "the steps grow while the button is held";
    Screen().Click(POINT{95, 3});
    // The growth of the steps ends with the release: the next click counts one again.
    EXPECT_EQ(Tell(arrows, UDM_GETPOS32), far + 1);
    for (const auto* text : {u" 7 ", u"7x", u"", u"-", u"1234567890123"}) { // all but the first are no numbers
        // Sets a known number first, so that a text that is refused shows by giving back 5.
        Tell(arrows, UDM_SETPOS32, 0, 5);
        SetWindowText(field, text);
        EXPECT_EQ(Tell(arrows, UDM_GETPOS32), text[0] == u' ' ? 7 : 5) << Utf8FromWide(text);
    }

    // At the end the number stays or goes round. Arrows side by side grow to the right.
    const HWND round = Make(UPDOWN_CLASS, u"", UDS_HORZ | UDS_WRAP, {0, 40, 40, 60});
    Tell(round, UDM_SETRANGE32, 1, 3);
    Heard();
    // The first two clicks follow without a pause and still count as two steps. x 30 is the right
    // half and counts up, x 10 the left half and counts down.
    Screen().Click(POINT{30, 50}).Click(POINT{30, 50}).Wait(1000).Click(POINT{30, 50}).Wait(1000).Click(POINT{10, 50});
    EXPECT_EQ(Heard(),
              "scroll 4 1; scroll 8 1; scroll 4 2; scroll 8 2; scroll 4 3; scroll 8 3; scroll 4 2; scroll 8 2; ");
    Tell(round, UDM_SETPOS32, 0, 3);
    Screen().Wait(1000).Click(POINT{30, 50});
    EXPECT_EQ(Tell(round, UDM_GETPOS32), 1);
    Screen().Wait(1000).Click(POINT{10, 50});
    EXPECT_EQ(Tell(round, UDM_GETPOS32), 3);
    // Without UDS_WRAP the same click at the maximum of 3 has no effect.
    SetWindowLong(round, GWL_STYLE, WS_CHILD | WS_VISIBLE | UDS_HORZ);
    Screen().Wait(1000).Click(POINT{30, 50});
    EXPECT_EQ(Tell(round, UDM_GETPOS32), 3);
}

TEST_F(Controls, ScrollBarsReportEveryStep)
{
    const HWND bar = Make(WC_SCROLLBAR, u"", SBS_VERT, {0, 0, 17, 134});
    SCROLLINFO info;
    info.fMask = SIF_RANGE | SIF_PAGE | SIF_POS;
    info.nMin = -10;
    info.nMax = 9;
    info.nPage = 10;
    info.nPos = 50;
    // The range has 20 positions and a page 10 of them, so the highest position is 9 - 10 + 1 = 0,
    // and 50 is cut to that.
    EXPECT_EQ(Tell(bar, SBM_SETSCROLLINFO, TRUE, reinterpret_cast<LPARAM>(&info)), 0); // 0 is the last page here
    SetScrollPos(bar, SB_CTL, -10, TRUE);
    // y 130 is the arrow at the end, a line; y 100 is the free part behind the thumb, a page. Each
    // is followed by 8, the end of the action.
    Screen().Click(POINT{8, 130}).Click(POINT{8, 100});
    EXPECT_EQ(Heard(), "scroll 1 0; scroll 8 0; scroll 3 0; scroll 8 0; ");
    Screen().Drag(POINT{8, 20}, POINT{8, 45}); // half of the range
    // Between arrows of 17, 100 pixels remain. The thumb takes half, so it can travel 50 pixels
    // for 10 positions. A drag of 25 is 5 positions, from -10 to -5, and -5 is 65531 in 16 bits.
    EXPECT_NE(Heard().find("scroll 5 65531; scroll 4 65531; scroll 8 0; "), std::string::npos);
    EXPECT_EQ(GetScrollPos(bar, SB_CTL), -10); // the bar does not move until the parent sets the position
    // With the position at -10, y 20 is on the thumb and y 100 is on the free part.
    const auto looksOf = [] { return std::pair(Screen().Pixel({8, 20}), Screen().Pixel({8, 100})); };
    const auto [thumb, free] = looksOf();
    // Both actions are queued before the press, as they have to run while the thumb is held. After
    // the move by 45 pixels the thumb has left y 20 and covers y 100.
    Screen().Later([] { DisplayInput().OnMouseMove({8, 70}); });
    Screen().Later([&, free = free] {
        const auto [former, now] = looksOf();
        EXPECT_TRUE(former == free && now != free) << "but its thumb follows the mouse";
        DisplayInput().OnMouseButton(MouseButton::Left, false, {8, 70});
    });
    Screen().Move(POINT{8, 25}).Press();
    // The parent has not set a position, so after the release the thumb is drawn at its old place
    // again.
    EXPECT_EQ(looksOf().first, thumb);
    Heard();
    SetFocus(bar);
    Screen().Key(VK_DOWN).Key(VK_PRIOR).Key(VK_HOME);
    EXPECT_EQ(Heard(), "scroll 1 0; scroll 8 0; scroll 2 0; scroll 8 0; scroll 6 0; scroll 8 0; ");
    // A page of 20 covers the whole range, so the bar has nowhere to go and clicks on it are
    // silent.
    info.nPage = 20;
    Tell(bar, SBM_SETSCROLLINFO, TRUE, reinterpret_cast<LPARAM>(&info));
    Screen().Click(POINT{8, 130});
    EXPECT_EQ(Heard(), "") << "all is shown";
}

TEST_F(Controls, TabsAndToolbarsAreChosenByClicks)
{
    const HWND tabs = Make(WC_TABCONTROL, u"", 0, {0, 0, 300, 200});
    TCITEM item;
    item.mask = TCIF_TEXT | TCIF_PARAM;
    for (const auto* text : {u"First", u"Second"}) {
        item.pszText = const_cast<WCHAR*>(text);
        item.lParam = text[0];
        // The index 9 is beyond the end, so each tab is appended and the order of the loop is
        // kept.
        Tell(tabs, TCM_INSERTITEM, 9, reinterpret_cast<LPARAM>(&item));
    }
    RECT second;
    Tell(tabs, TCM_GETITEMRECT, 1, reinterpret_cast<LPARAM>(&second));
    // Six letters of 8 pixels and 12 for the space around them.
    EXPECT_EQ(second.right - second.left, 6 * 8 + 12);
    Tell(tabs, TCM_SETCURSEL, 1);
    Tell(tabs, TCM_SETCURSEL, 0);
    EXPECT_EQ(Heard(), "");
    Screen().Click(POINT{second.left + 5, second.top + 5});
    EXPECT_EQ(Tell(tabs, TCM_GETCURSEL), 1);
    // -552 comes before the change and -551 after it.
    EXPECT_EQ(Heard(), "notify -552; notify -551; ");
    RECT page = {0, 0, 300, 200};
    Tell(tabs, TCM_ADJUSTRECT, FALSE, reinterpret_cast<LPARAM>(&page));
    // The first call turns the window's rectangle into that of the page, the second goes the other
    // way; together they must give back the start.
    Tell(tabs, TCM_ADJUSTRECT, TRUE, reinterpret_cast<LPARAM>(&page));
    EXPECT_EQ(page, (RECT{0, 0, 300, 200}));

    const HWND bar = Make(TOOLBARCLASSNAME, u"", TBSTYLE_FLAT, {0, 250, 300, 276});
    // The third button has no TBSTATE_ENABLED, so a click on it is silent. The first reports its
    // drop-down as a notification, -710, and sends no command.
    const TBBUTTON buttons[] = {{0, 40, TBSTATE_ENABLED, TBSTYLE_DROPDOWN, 0, nullptr},
                                {0, 41, TBSTATE_ENABLED, TBSTYLE_CHECK, 0, nullptr},
                                {0, 42, 0, 0, 0, nullptr}};
    Tell(bar, TB_ADDBUTTONS, 3, reinterpret_cast<LPARAM>(buttons));
    Screen().Click(POINT{10, 260}).Click(POINT{33, 260}).Click(POINT{56, 260});
    EXPECT_EQ(Heard(), "notify -710; command 0; ");
    EXPECT_TRUE(Tell(bar, TB_GETSTATE, 41) & TBSTATE_CHECKED);
    Screen().Click(POINT{33, 260}).Drag(POINT{33, 260}, POINT{33, 300});
    EXPECT_EQ(Heard(), "command 0; ") << "who lets the button go elsewhere has not clicked";
    EXPECT_FALSE(Tell(bar, TB_GETSTATE, 41) & TBSTATE_CHECKED);
}

TEST_F(Controls, ToolbarsKeepTheirButtonsInOrder)
{
    const HWND bar = Make(TOOLBARCLASSNAME, u"", TBSTYLE_WRAPABLE, {0, 0, 100, 60});
    constexpr BYTE kOneOf = TBSTYLE_CHECK | TBSTYLE_GROUP;
    // The separator splits the buttons into two groups, 40 with 41 and 42 with 43, so one of each
    // pair can be checked at the same time.
    const TBBUTTON buttons[] = {{0, 40, TBSTATE_ENABLED, kOneOf, 0, nullptr},
                                {0, 41, TBSTATE_ENABLED | TBSTATE_CHECKED, kOneOf, 0, nullptr},
                                {10, 0, 0, TBSTYLE_SEP, 0, nullptr},
                                {0, 42, TBSTATE_ENABLED, kOneOf, 0, nullptr},
                                {0, 43, TBSTATE_ENABLED | TBSTATE_CHECKED, kOneOf, 0, nullptr}};
    Tell(bar, TB_ADDBUTTONS, 5, reinterpret_cast<LPARAM>(buttons));
    Tell(bar, TB_SETBUTTONSIZE, 0, MAKELPARAM(24, 22));
    const auto places = [&] {
        std::string text;
        for (const int command : {40, 41, 42, 43}) {
            // TB_GETRECT leaves the rectangle alone for a hidden or deleted button, so -1,-1 in
            // the text means that it has no place.
            RECT rect = {-1, -1, 0, 0};
            Tell(bar, TB_GETRECT, static_cast<WPARAM>(command), reinterpret_cast<LPARAM>(&rect));
            const LRESULT state = Tell(bar, TB_GETSTATE, static_cast<WPARAM>(command));
            // A missing button gives the state -1, in which the bit for checked is set as well;
            // hence the test for more than 0.
            text += Format("%d,%d%s ", rect.left, rect.top, state > 0 && state & TBSTATE_CHECKED ? "*" : "");
        }
        return text;
    };
    // Two buttons of 24 and the separator of 10 put 42 at 58. It ends at 82, and 82 + 24 is more
    // than 100, so 43 begins a second row at y 22.
    EXPECT_EQ(places(), "0,0 24,0* 58,0 0,22* ") << "the last one has no room in the first row";
    Screen().Click(POINT{5, 5});
    EXPECT_EQ(places(), "0,0* 24,0 58,0 0,22* ") << "only one of a group is chosen";
    // Clicking the checked button of a group again does not clear it.
    Screen().Click(POINT{5, 5}).Click(POINT{60, 5});
    EXPECT_EQ(places(), "0,0* 24,0 58,0* 0,22 ");
    Tell(bar, TB_SETSTATE, 41, TBSTATE_HIDDEN);
    // Without 41 the separator begins at 24 and 42 at 34, and 43 now ends at 82 and fits into the
    // first row.
    EXPECT_EQ(places(), "0,0* -1,-1 34,0* 58,0 ");
    SIZE size;
    Tell(bar, TB_GETMAXSIZE, 0, reinterpret_cast<LPARAM>(&size));
    EXPECT_EQ(size, (SIZE{82, 22}));
    Tell(bar, TB_DELETEBUTTON, 0);
    EXPECT_EQ(places(), "-1,-1 -1,-1 10,0* 34,0 ");
    Heard();
    Screen().Click(POINT{5, 5});
    EXPECT_EQ(Heard(), "") << "there is the line between the groups";
    Screen().Move(POINT{15, 5}).Press();
    // Index 2 is button 42, behind the hidden 41 and the separator. 43 moves to x 10, under the
    // mouse, and must not take the release for a click.
    Tell(bar, TB_DELETEBUTTON, 2);
    Screen().Release();
    EXPECT_EQ(Heard(), "") << "another button has come under the mouse since it was pressed";
}

TEST_F(Controls, EachTabCanBeBroughtIntoView)
{
    constexpr int kWidth = 250;
    const HWND tabs = Make(WC_TABCONTROL, u"", 0, {0, 0, kWidth, 200});
    TCITEM item;
    item.mask = TCIF_TEXT;
    // Each tab is 8 + 12 = 20 wide, so 26 of them need 520 pixels, more than the 250 there are,
    // and the control has to scroll.
    for (WCHAR letter = u'A'; letter <= u'Z'; ++letter) {
        WCHAR text[] = {letter, 0};
        item.pszText = text;
        Tell(tabs, TCM_INSERTITEM, 99, reinterpret_cast<LPARAM>(&item));
    }
    // The order mixes long jumps in both directions with steps to a neighbour, so the view has to
    // move both ways. A tab counts as visible if it ends before the two arrows.
    for (const WPARAM tab : {25, 0, 13, 12, 14, 25, 24, 1}) {
        Tell(tabs, TCM_SETCURSEL, tab);
        RECT rect;
        Tell(tabs, TCM_GETITEMRECT, tab, reinterpret_cast<LPARAM>(&rect));
        EXPECT_TRUE(!IsRectEmpty(&rect) && rect.right <= kWidth - 2 * GetSystemMetrics(SM_CXHSCROLL)) << tab;
    }

    // The current tab also stays in view when the window becomes narrower.
    Tell(tabs, TCM_SETCURSEL, 0);
    const int arrows = 2 * GetSystemMetrics(SM_CXHSCROLL);
    TCHITTESTINFO end;
    // A point 20 pixels before the arrows finds a tab near the end of the visible ones, which the
    // narrower window would cut off without scrolling.
    end.pt = {kWidth - arrows - 20, 10};
    const auto last = static_cast<WPARAM>(Tell(tabs, TCM_HITTEST, 0, reinterpret_cast<LPARAM>(&end)));
    Tell(tabs, TCM_SETCURSEL, last);
    SetWindowPos(tabs, 0, 0, 0, 150, 200, SWP_NOMOVE | SWP_NOZORDER);
    RECT narrow;
    Tell(tabs, TCM_GETITEMRECT, last, reinterpret_cast<LPARAM>(&narrow));
    EXPECT_TRUE(!IsRectEmpty(&narrow) && narrow.right <= 150 - arrows);

    // In several rows, the one of the current tab is beside the page, also when that is above.
    const auto topOf = [&](WPARAM tab) {
        RECT rect;
        Tell(tabs, TCM_GETITEMRECT, tab, reinterpret_cast<LPARAM>(&rect));
        return rect.top;
    };
    SetWindowLong(tabs, GWL_STYLE, WS_CHILD | WS_VISIBLE | TCS_MULTILINE);
    SetWindowPos(tabs, 0, 0, 0, kWidth, 201, SWP_NOMOVE | SWP_NOZORDER);
    EXPECT_GT(topOf(1), topOf(25));
    Tell(tabs, TCM_SETCURSEL, 25);
    EXPECT_LT(topOf(1), topOf(25));
    RECT page = {0, 0, kWidth, 200};
    Tell(tabs, TCM_ADJUSTRECT, FALSE, reinterpret_cast<LPARAM>(&page));
    EXPECT_GT(page.top, topOf(25));
    SetWindowLong(tabs, GWL_STYLE, WS_CHILD | WS_VISIBLE | TCS_MULTILINE | TCS_BOTTOM);
    // Only the height differs, 200 after 201, so that the control gets a real change of size after
    // its style was changed.
    SetWindowPos(tabs, 0, 0, 0, kWidth, 200, SWP_NOMOVE | SWP_NOZORDER);
    // With the tabs below, the page is above them, so the row of the current tab is now the upper
    // one.
    EXPECT_GT(topOf(1), topOf(25));
    page = {0, 0, kWidth, 200};
    Tell(tabs, TCM_ADJUSTRECT, FALSE, reinterpret_cast<LPARAM>(&page));
    EXPECT_LT(page.bottom, topOf(25));

    // The keys walk from tab to tab.
    SetFocus(tabs);
    Heard();
    // Tab 25 is the last, so Right does nothing and two times Left leads to 23. Later, Left at the
    // first tab does nothing either. Four moves remain, each with its two notifications.
    Screen().Key(VK_RIGHT).Key(VK_LEFT).Key(VK_LEFT);
    EXPECT_EQ(Tell(tabs, TCM_GETCURSEL), 23);
    Screen().Key(VK_HOME).Key(VK_LEFT).Key(VK_RIGHT);
    EXPECT_EQ(Tell(tabs, TCM_GETCURSEL), 1);
    EXPECT_EQ(
        Heard(),
        "notify -552; notify -551; notify -552; notify -551; notify -552; notify -551; notify -552; notify -551; ");
}

TEST_F(Controls, DatesReportEachChange)
{
    const HWND picker = Make(DATETIMEPICK_CLASS, u"", DTS_UPDOWN, {0, 0, 200, 20});
    Tell(picker, DTM_SETFORMAT, 0, Text(u"dddd dd.MM.yyyy 'at' HH:mm"));
    // The fields are year, month, day of the week, day, hour and minute: 30 January 2024, 9:05.
    SYSTEMTIME date{2024, 1, 0, 30, 9, 5, 0, 0};
    Tell(picker, DTM_SETSYSTEMTIME, GDT_VALID, reinterpret_cast<LPARAM>(&date));
    SetFocus(picker);
    EXPECT_EQ(Heard(), "");
    const char* const kChanged = "notify -759; ";
    // Each step continues from the date and the field before it. The day 31 is remembered:
    // February 2024 shows 29, and March has 31 again. A single digit of the year is not reported;
    // with the second one, 25 becomes 2025. Home and Down go from March to January and round to
    // December without touching the year.
    struct
    {
        const char* what;
        std::function<void()> step;
        const char* heard;
        const char* date;
    } steps[] = {
        {"a digit is a day", [] { Screen().Type(u"3"); }, kChanged, "3.1.2024 9:05"},
        {"so are two", [] { Screen().Type(u"1"); }, kChanged, "31.1.2024 9:05"},
        {"a shorter month", [] { Screen().Key(VK_RETURN).Key(VK_RIGHT).Key(VK_UP); }, kChanged, "29.2.2024 9:05"},
        {"the day comes back", [] { Screen().Key(VK_UP); }, kChanged, "31.3.2024 9:05"},
        {"no year yet", [] { Screen().Key(VK_RIGHT).Type(u"2"); }, "", "31.3.2024 9:05"},
        {"two digits", [] { Screen().Type(u"5"); }, kChanged, "31.3.2025 9:05"},
        {"down goes round", [] { Screen().Key(VK_LEFT).Key(VK_HOME).Key(VK_DOWN); }, "notify -759; notify -759; ",
         "31.12.2025 9:05"},
        {"a click chooses",
         [] {
             // The click selects the hour, as End then sets it to 23.
             Screen().Click(POINT{1 + 24 + 8 * 16, 5}).Key(VK_END);
         },
         kChanged, "31.12.2025 23:05"},
        {"so do the arrows",
         [] {
             Screen().Click(POINT{195, 15});
         },
         kChanged, "31.12.2025 22:05"},
        {"no such day", [] { Screen().Key(VK_HOME).Key(VK_RIGHT).Key(VK_RIGHT).Type(u"00"); }, kChanged,
         "31.12.2025 0:05"},
        {"a pasted moment", [&] { Tell(picker, DTM_ENTERTEXT, 0, Text(u"2025-11-24T14:30:00.000+01:00")); }, kChanged,
         "24.11.2025 14:30"},
        {"no date is pasted", [&] { Tell(picker, DTM_ENTERTEXT, 0, Text(u"tomorrow")); }, "", "24.11.2025 14:30"},
        {"nor a part of a span", [&] { Tell(picker, DTM_ENTERTEXT, 0, Text(u"2026-01-02T10:00 - 11:00")); }, "",
         "24.11.2025 14:30"},
    };
    for (const auto& step : steps) {
        step.step();
        SYSTEMTIME now;
        EXPECT_EQ(Tell(picker, DTM_GETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&now)), LRESULT{GDT_VALID});
        EXPECT_EQ(Heard(), step.heard) << step.what;
        EXPECT_EQ(Format("%d.%d.%d %d:%02d", now.wDay, now.wMonth, now.wYear, now.wHour, now.wMinute), step.date)
            << step.what;
    }
    Tell(picker, DTM_SETSYSTEMTIME, GDT_NONE, 0);
    EXPECT_EQ(Tell(picker, DTM_GETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&date)), LRESULT{GDT_NONE});
    // For an empty picker only the return value tells the result; the structure keeps what the
    // test put into it at the start.
    EXPECT_EQ(date.wYear, 2024);
}

// Servers can send messages by their number, so controls must survive them without valid parameters.
TEST_F(Controls, SurviveMessagesWithoutParameters)
{
    for (const WCHAR* name : {WC_BUTTON, WC_STATIC, WC_EDIT, WC_LISTBOX, WC_COMBOBOX, WC_SCROLLBAR, UPDOWN_CLASS,
                              WC_TABCONTROL, TOOLBARCLASSNAME, DATETIMEPICK_CLASS, static_cast<const WCHAR*>(nullptr)})
        for (UINT message = 0; message < WM_USER + 0x80; ++message) {
            if (message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK)
                continue; // these begin an action that only a release of the button ends
            // A new control is made for each message, because a message such as WM_CLOSE can end
            // it or leave it in a changed state for the next one.
            const HWND control = CreateWindow(name, u"text", WS_POPUP, 0, 0, 100, 40, 0, 0, 0, nullptr);
            SendMessage(control, message, 0, 0);
            DestroyWindow(control);
            EXPECT_FALSE(IsWindow(control)) << message;
        }
}

TEST_F(Controls, CanBeDestroyedByTheirOwnNotifications)
{
    const std::pair<const WCHAR*, DWORD> kinds[] = {
        {WC_EDIT, ES_AUTOHSCROLL},
        {WC_BUTTON, BS_AUTOCHECKBOX | BS_NOTIFY},
        {WC_BUTTON, BS_OWNERDRAW},
        {WC_LISTBOX, LBS_NOTIFY},
        {WC_COMBOBOX, CBS_DROPDOWN},
        {WC_COMBOBOX, CBS_DROPDOWNLIST},
        {WC_SCROLLBAR, SBS_VERT},
        {UPDOWN_CLASS, 0},
        {WC_TABCONTROL, 0},
        {TOOLBARCLASSNAME, 0},
        {DATETIMEPICK_CLASS, DTS_UPDOWN},
        {WC_STATIC, 0x100},
    };
    for (const auto& [className, style] : kinds) {
        // The control of the round before was destroyed, so this one is the first child of the
        // parent, which is the window that the parent's procedure destroys.
        const HWND control = Make(className, u"text", style, {0, 0, 100, 60});
        TCITEM tab;
        tab.mask = TCIF_TEXT;
        tab.pszText = const_cast<WCHAR*>(u"tab");
        const TBBUTTON button{0, 1, TBSTATE_ENABLED, 0, 0, nullptr};
        // The messages for filling go to each kind of control without a choice by class, so a
        // control also has to cope with those meant for another kind.
        for (int i = 0; i < 2; ++i) {
            Tell(control, LB_ADDSTRING, 0, Text(u"item"));
            Tell(control, CB_ADDSTRING, 0, Text(u"item"));
            Tell(control, TCM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&tab));
            Tell(control, TB_ADDBUTTONS, 1, reinterpret_cast<LPARAM>(&button));
        }
        // Set only after the control is filled, so that it dies from a report caused by the input
        // below and not while it is prepared.
        killing = true;
        Screen().Click(POINT{35, 10}).DoubleClick(POINT{95, 10}).Type(u"i12").Key(VK_DOWN).Key(VK_SPACE);
        // The flag is global and has to be reset, or the controls of the next round would be
        // destroyed by their first report.
        killing = false;
        DestroyWindow(control);
    }
}

} // namespace
} // namespace platform
