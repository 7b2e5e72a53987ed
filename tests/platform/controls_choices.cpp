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
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"

#include <gtest/gtest.h>

#include <functional>

namespace platform {
namespace {

std::string heardChoices;
DRAWITEMSTRUCT lastDraw;

bool killing = false;

LRESULT ChoiceParentProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (killing && (message == WM_COMMAND || message == WM_NOTIFY || message == WM_VSCROLL || message == WM_DRAWITEM))
        DestroyWindow(GetWindow(window, GW_CHILD));
    switch (message) {
    case WM_COMMAND: heardChoices += "command " + std::to_string(HIWORD(wParam)) + "; "; return 0;
    case WM_NOTIFY: {
        const auto& header = *reinterpret_cast<const NMHDR*>(lParam);
        if (header.code == DTN_FORMAT)
            reinterpret_cast<NMDATETIMEFORMAT*>(lParam)->text = u"day";
        else
            heardChoices += "notify " + std::to_string(static_cast<int>(header.code)) + "; ";
        return 0;
    }
    case WM_VSCROLL:
    case WM_HSCROLL:
        heardChoices += "scroll " + std::to_string(LOWORD(wParam)) + " " + std::to_string(HIWORD(wParam)) + "; ";
        return 0;
    case WM_DRAWITEM: lastDraw = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam); return TRUE;
    default: return DefWindowProc(window, message, wParam, lParam);
    }
}

class Controls : public ::testing::Test
{
protected:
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

    HWND Make(const WCHAR* className, const char16_t* text, DWORD style, const RECT& rect)
    {
        return CreateWindow(className, text, WS_CHILD | WS_VISIBLE | style, rect.left, rect.top, rect.right - rect.left,
                            rect.bottom - rect.top, mParent, 5, 0, nullptr);
    }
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
    const HWND button = Make(WC_BUTTON, u"Go", BS_OWNERDRAW, {0, 0, 100, 20});
    Screen().Move(POINT{50, 10}).Press();
    EXPECT_EQ(lastDraw.itemState, ODS_SELECTED | ODS_FOCUS);
    Screen().Move(POINT{50, 100});
    EXPECT_EQ(lastDraw.itemState, ODS_FOCUS);
    Screen().Release();
    EXPECT_EQ(Heard(), "");
    Screen().Click(button);
    Screen().Key(VK_SPACE);
    EXPECT_EQ(Heard(), "command 0; command 0; ");
    EnableWindow(button, FALSE);
    Screen().Run();
    EXPECT_TRUE(lastDraw.itemState & ODS_DISABLED);

    // Radio buttons of one group; a check box with three states.
    const HWND radios[] = {Make(WC_BUTTON, u"A", BS_AUTORADIOBUTTON | WS_GROUP, {0, 30, 50, 50}),
                           Make(WC_BUTTON, u"B", BS_AUTORADIOBUTTON, {0, 50, 50, 70}),
                           Make(WC_BUTTON, u"C", BS_AUTO3STATE | WS_GROUP, {0, 70, 50, 90})};
    Screen().Click("A").Click("B").Click("C").Click("C");
    EXPECT_EQ(Tell(radios[0], BM_GETCHECK), LRESULT{BST_UNCHECKED});
    EXPECT_EQ(Tell(radios[1], BM_GETCHECK), LRESULT{BST_CHECKED});
    EXPECT_EQ(Tell(radios[2], BM_GETCHECK), LRESULT{BST_INDETERMINATE});
}

TEST_F(Controls, ListsReportOnlyChoicesOfTheUser)
{
    const HWND list = Make(WC_LISTBOX, u"", LBS_NOTIFY | WS_VSCROLL, {0, 0, 100, 48});
    for (const auto* text : {u"one", u"two", u"three", u"four", u"five"})
        Tell(list, LB_ADDSTRING, 0, Text(text));
    Tell(list, LB_SETCURSEL, 4);
    EXPECT_EQ(Tell(list, LB_GETTOPINDEX), 2);
    EXPECT_EQ(Heard(), "");
    Screen().Click(POINT{10, 20});
    EXPECT_EQ(Tell(list, LB_GETCURSEL), 3);
    Screen().Type(u"t");
    EXPECT_EQ(Tell(list, LB_GETCURSEL), 1);
    EXPECT_EQ(Heard(), "command 4; command 1; command 1; ");
    EXPECT_EQ(Tell(list, LB_ITEMFROMPOINT, 0, MAKELPARAM(5, 40)), 3);
    EXPECT_EQ(HIWORD(static_cast<uint64_t>(Tell(list, LB_ITEMFROMPOINT, 0, MAKELPARAM(5, 400)))), 1);
    Screen().Type(u"h");
    EXPECT_EQ(Tell(list, LB_GETCURSEL), 2) << "begins with both letters";
    Screen().Type(u"f").Type(u"f");
    EXPECT_EQ(Tell(list, LB_GETCURSEL), 4) << "the same letter again leads to the next item";

    const HWND many = Make(WC_LISTBOX, u"", LBS_NOTIFY | LBS_MULTIPLESEL, {200, 0, 300, 48});
    for (const auto* text : {u"one", u"two", u"three"})
        Tell(many, LB_ADDSTRING, 0, Text(text));
    Tell(many, LB_SETSEL, TRUE, -1);
    Screen().Click(POINT{210, 20});
    int chosen[3] = {};
    EXPECT_EQ(Tell(many, LB_GETSELITEMS, 3, reinterpret_cast<LPARAM>(chosen)), 2);
    EXPECT_EQ(chosen[1], 2);
}

TEST_F(Controls, ComboBoxesOpenTheirList)
{
    const HWND combo = Make(WC_COMBOBOX, u"", CBS_DROPDOWN | CBS_AUTOHSCROLL, {0, 0, 100, 200});
    for (const auto* text : {u"one", u"two", u"three"})
        Tell(combo, CB_ADDSTRING, 0, Text(text));
    Tell(combo, CB_SETCURSEL, 0);
    EXPECT_EQ(WindowText(combo), u"one");
    EXPECT_EQ(Heard(), "");
    RECT closed;
    GetWindowRect(combo, &closed);
    EXPECT_EQ(closed.bottom, 24);

    Screen().Click(POINT{95, 10});
    EXPECT_TRUE(Tell(combo, CB_GETDROPPEDSTATE));
    EXPECT_EQ(Heard(), "command 3; command 7; ");
    Screen().Click(POINT{20, 24 + 1 + 20});
    EXPECT_EQ(WindowText(combo), u"two");
    EXPECT_EQ(Tell(combo, CB_GETCURSEL), 1);
    EXPECT_EQ(Heard(), "command 9; command 1; command 8; ");

    // A click elsewhere or Escape keeps the old choice.
    Screen().Key(VK_F4).Key(VK_DOWN).Click(POINT{300, 300});
    EXPECT_FALSE(Tell(combo, CB_GETDROPPEDSTATE));
    Screen().Key(VK_F4).Key(VK_DOWN).Key(VK_ESCAPE);
    EXPECT_EQ(Tell(combo, CB_GETCURSEL), 1);
    Heard();
    Screen().Key(VK_END).Type(u"!");
    EXPECT_EQ(WindowText(combo), u"two!");
    EXPECT_EQ(Heard(), "command 6; command 5; ");
    Tell(combo, CB_SETCURSEL, 1);
    Screen().Move(POINT{20, 10}).Wheel(-1);
    EXPECT_EQ(WindowText(combo), u"three");
}

TEST_F(Controls, ArrowsChangeTheNumberInTheirField)
{
    const HWND field = Make(WC_EDIT, u"", 0, {0, 0, 100, 20});
    const HWND arrows = Make(UPDOWN_CLASS, u"", UDS_SETBUDDYINT | UDS_ALIGNRIGHT | UDS_AUTOBUDDY, {0, 0, 0, 0});
    Tell(arrows, UDM_SETRANGE32, static_cast<WPARAM>(-5), 100000);
    Tell(arrows, UDM_SETPOS32, 0, 99999);
    EXPECT_EQ(WindowText(field), u"99999");
    Heard();
    Screen().Move(POINT{95, 3}).Press();
    EXPECT_EQ(WindowText(field), u"100000"); // the value already changes when the button is pressed
    Screen().Release();
    const std::string heardScroll = Heard();
    EXPECT_NE(heardScroll.find("scroll 4 34464; "), std::string::npos) << heardScroll;
    EXPECT_NE(heardScroll.find("scroll 8"), std::string::npos);
    BOOL failed = FALSE;
    SetWindowText(field, u"-6");
    EXPECT_EQ(Tell(arrows, UDM_GETPOS32, 0, reinterpret_cast<LPARAM>(&failed)), 100000);
    EXPECT_TRUE(failed);
    SetWindowText(field, u"-5");
    EXPECT_EQ(Tell(arrows, UDM_GETPOS32), -5);
    Screen().Wait(1000).Move(POINT{95, 3}).Press().Move(POINT{20, 10}).Wait(2000);
    EXPECT_EQ(WindowText(field), u"-4") << "the mouse has left the arrow";
    Screen().Release();
    Screen().Move(POINT{95, 3}).Press().Wait(6000).Release();
    const LRESULT far = Tell(arrows, UDM_GETPOS32);
    EXPECT_GT(far, 200) << "the steps grow while the button is held";
    Screen().Click(POINT{95, 3});
    EXPECT_EQ(Tell(arrows, UDM_GETPOS32), far + 1);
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
    EXPECT_EQ(Tell(bar, SBM_SETSCROLLINFO, TRUE, reinterpret_cast<LPARAM>(&info)), 0); // 0 is the last page here
    SetScrollPos(bar, SB_CTL, -10, TRUE);
    Screen().Click(POINT{8, 130}).Click(POINT{8, 100});
    EXPECT_EQ(Heard(), "scroll 1 0; scroll 8 0; scroll 3 0; scroll 8 0; ");
    Screen().Drag(POINT{8, 20}, POINT{8, 45}); // half of the range
    EXPECT_NE(Heard().find("scroll 5 65531; scroll 4 65531; scroll 8 0; "), std::string::npos);
    EXPECT_EQ(GetScrollPos(bar, SB_CTL), -10); // the bar does not move until the parent sets the position
}

TEST_F(Controls, TabsAndToolbarsAreChosenByClicks)
{
    const HWND tabs = Make(WC_TABCONTROL, u"", 0, {0, 0, 300, 200});
    TCITEM item;
    item.mask = TCIF_TEXT | TCIF_PARAM;
    for (const auto* text : {u"First", u"Second"}) {
        item.pszText = const_cast<WCHAR*>(text);
        item.lParam = text[0];
        Tell(tabs, TCM_INSERTITEM, 9, reinterpret_cast<LPARAM>(&item));
    }
    RECT second;
    Tell(tabs, TCM_GETITEMRECT, 1, reinterpret_cast<LPARAM>(&second));
    EXPECT_EQ(second.right - second.left, 6 * 8 + 12);
    Tell(tabs, TCM_SETCURSEL, 1);
    Tell(tabs, TCM_SETCURSEL, 0);
    EXPECT_EQ(Heard(), "");
    Screen().Click(POINT{second.left + 5, second.top + 5});
    EXPECT_EQ(Tell(tabs, TCM_GETCURSEL), 1);
    EXPECT_EQ(Heard(), "notify -552; notify -551; ");
    RECT page = {0, 0, 300, 200};
    Tell(tabs, TCM_ADJUSTRECT, FALSE, reinterpret_cast<LPARAM>(&page));
    Tell(tabs, TCM_ADJUSTRECT, TRUE, reinterpret_cast<LPARAM>(&page));
    EXPECT_EQ(page, (RECT{0, 0, 300, 200}));

    const HWND bar = Make(TOOLBARCLASSNAME, u"", TBSTYLE_FLAT, {0, 250, 300, 276});
    const TBBUTTON buttons[] = {{0, 40, TBSTATE_ENABLED, TBSTYLE_DROPDOWN, 0, nullptr},
                                {0, 41, TBSTATE_ENABLED, TBSTYLE_CHECK, 0, nullptr},
                                {0, 42, 0, 0, 0, nullptr}};
    Tell(bar, TB_ADDBUTTONS, 3, reinterpret_cast<LPARAM>(buttons));
    Screen().Click(POINT{10, 260}).Click(POINT{33, 260}).Click(POINT{56, 260});
    EXPECT_EQ(Heard(), "notify -710; command 0; ");
    EXPECT_TRUE(Tell(bar, TB_GETSTATE, 41) & TBSTATE_CHECKED);
}

TEST_F(Controls, EachTabCanBeBroughtIntoView)
{
    constexpr int kWidth = 250;
    const HWND tabs = Make(WC_TABCONTROL, u"", 0, {0, 0, kWidth, 200});
    TCITEM item;
    item.mask = TCIF_TEXT;
    for (WCHAR letter = u'A'; letter <= u'Z'; ++letter) {
        WCHAR text[] = {letter, 0};
        item.pszText = text;
        Tell(tabs, TCM_INSERTITEM, 99, reinterpret_cast<LPARAM>(&item));
    }
    for (const WPARAM tab : {25, 0, 13, 12, 14, 25, 24, 1}) {
        Tell(tabs, TCM_SETCURSEL, tab);
        RECT rect;
        Tell(tabs, TCM_GETITEMRECT, tab, reinterpret_cast<LPARAM>(&rect));
        EXPECT_TRUE(!IsRectEmpty(&rect) && rect.right <= kWidth - 2 * GetSystemMetrics(SM_CXHSCROLL)) << tab;
    }
}

TEST_F(Controls, DatesReportEachChange)
{
    const HWND picker = Make(DATETIMEPICK_CLASS, u"", DTS_UPDOWN, {0, 0, 200, 20});
    Tell(picker, DTM_SETFORMAT, 0, Text(u"dddd dd.MM.yyyy 'at' HH:mm"));
    SYSTEMTIME date{2024, 1, 0, 30, 9, 5, 0, 0};
    Tell(picker, DTM_SETSYSTEMTIME, GDT_VALID, reinterpret_cast<LPARAM>(&date));
    SetFocus(picker);
    EXPECT_EQ(Heard(), "");
    const char* const kChanged = "notify -759; ";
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
        const HWND control = Make(className, u"text", style, {0, 0, 100, 60});
        TCITEM tab;
        tab.mask = TCIF_TEXT;
        tab.pszText = const_cast<WCHAR*>(u"tab");
        const TBBUTTON button{0, 1, TBSTATE_ENABLED, 0, 0, nullptr};
        for (int i = 0; i < 2; ++i) {
            Tell(control, LB_ADDSTRING, 0, Text(u"item"));
            Tell(control, CB_ADDSTRING, 0, Text(u"item"));
            Tell(control, TCM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&tab));
            Tell(control, TB_ADDBUTTONS, 1, reinterpret_cast<LPARAM>(&button));
        }
        killing = true;
        Screen().Click(POINT{35, 10}).DoubleClick(POINT{95, 10}).Type(u"i12").Key(VK_DOWN).Key(VK_SPACE);
        killing = false;
        DestroyWindow(control);
    }
}

} // namespace
} // namespace platform
