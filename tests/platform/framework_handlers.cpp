// An object on a window has a handler for each message. All are called with the arguments of the message, and return
// its result, as in an earlier run.
#include "platform/framework/frame.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"
#include "tests/outcomes.h"

#include <gtest/gtest.h>

#include <sstream>

namespace platform {
namespace {

// Tells each handler and its arguments. Windows are told by their captions.
class TellingObject : public CWnd
{
public:
    static inline std::ostringstream sStory;

    template <class... Values> void Tell(const char* name, const Values&... values)
    {
        sStory << name;
        ((sStory << ' ' << Plain(values)), ...);
        sStory << '\n';
    }

private:
    template <class Value> static auto Plain(const Value& value)
    {
        if constexpr (std::is_convertible_v<Value, const CWnd*>)
            return value ? Utf8FromWide(value->GetWindowText()) : std::string("none");
        else if constexpr (std::is_same_v<Value, CPoint>)
            return std::to_string(value.x) + '/' + std::to_string(value.y);
        else if constexpr (std::is_pointer_v<Value>)
            return value != nullptr;
        else
            return value;
    }

protected:
    void OnClose() override { Tell("close"); }
    void OnMove(int x, int y) override { Tell("move", x, y); }
    void OnSize(UINT type, int cx, int cy) override { Tell("size", type, cx, cy); }
    void OnShowWindow(BOOL show, UINT status) override { Tell("show", show, status); }
    void OnGetMinMaxInfo(MINMAXINFO* info) override { Tell("limits", info); }
    void OnWindowPosChanged(WINDOWPOS* position) override { Tell("position", position->cx); }
    void OnNcCalcSize(BOOL whole, NCCALCSIZE_PARAMS* sizes) override { Tell("client", whole, sizes); }
    void OnSizing(UINT side, RECT* rect) override { Tell("sizing", side, rect->left); }
    void OnExitSizeMove() override { Tell("sized"); }
    void OnStyleChanged(int index, LPARAM styles) override { Tell("style", index, styles); }
    void OnPaint() override { Tell("paint"); }
    BOOL OnEraseBkgnd(CDC* dc) override
    {
        Tell("erase", dc);
        return TRUE;
    }
    void OnNcPaint() override { Tell("frame"); }
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind) override
    {
        Tell("colour", dc, control, kind);
        return 7;
    }
    void OnDrawItem(int id, DRAWITEMSTRUCT* item) override { Tell("item", id, item); }
    void OnSetFocus(CWnd* former) override { Tell("focus", former); }
    void OnKillFocus(CWnd* next) override { Tell("blur", next); }
    void OnActivate(UINT state, CWnd* other, BOOL minimized) override { Tell("activate", state, other, minimized); }
    void OnActivateApp(BOOL active, DWORD thread) override { Tell("program", active, thread); }
    int OnMouseActivate(CWnd* top, UINT hit, UINT message) override
    {
        Tell("mouse activate", top, hit, message);
        return 3;
    }
    void OnCaptureChanged(CWnd* next) override { Tell("capture", next); }
    UINT OnGetDlgCode() override
    {
        Tell("code");
        return 4;
    }
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override { Tell("key", key, repeat, flags); }
    void OnKeyUp(UINT key, UINT repeat, UINT flags) override { Tell("key up", key, repeat, flags); }
    void OnChar(UINT character, UINT repeat, UINT flags) override { Tell("char", character, repeat, flags); }
    void OnSysKeyDown(UINT key, UINT repeat, UINT flags) override { Tell("system key", key, repeat, flags); }
    void OnMouseMove(UINT flags, CPoint point) override { Tell("mouse", flags, point); }
    void OnLButtonDown(UINT flags, CPoint point) override { Tell("left", flags, point); }
    void OnLButtonUp(UINT flags, CPoint point) override { Tell("left up", flags, point); }
    void OnLButtonDblClk(UINT flags, CPoint point) override { Tell("double", flags, point); }
    void OnRButtonDown(UINT flags, CPoint point) override { Tell("right", flags, point); }
    void OnRButtonUp(UINT flags, CPoint point) override { Tell("right up", flags, point); }
    void OnMButtonDown(UINT flags, CPoint point) override { Tell("middle", flags, point); }
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override
    {
        Tell("wheel", flags, delta, point);
        return 5;
    }
    void OnMouseLeave() override { Tell("leave"); }
    BOOL OnSetCursor(CWnd* window, UINT hit, UINT message) override
    {
        Tell("cursor", window, hit, message);
        return TRUE;
    }
    void OnContextMenu(CWnd* window, CPoint point) override { Tell("menu", window, point); }
    LRESULT OnNcHitTest(CPoint point) override
    {
        Tell("hit", point);
        return 6;
    }
    void OnNcLButtonDown(UINT hit, CPoint point) override { Tell("frame left", hit, point); }
    void OnNcLButtonDblClk(UINT hit, CPoint point) override { Tell("frame double", hit, point); }
    void OnParentNotify(UINT message, LPARAM lParam) override { Tell("notify", message, lParam); }
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override
    {
        Tell("command", wParam, lParam == 0 || lParam == MAKELPARAM(-4, 500)); // a window's handle varies
        return CWnd::OnCommand(wParam, lParam);
    }
    BOOL OnNotify(WPARAM id, LPARAM header, LRESULT* result) override
    {
        Tell("notified", id, header != 0);
        *result = 8;
        return TRUE;
    }
    void OnSysCommand(UINT id, LPARAM lParam) override { Tell("system", id, lParam); }
    void OnTimer(UINT_PTR id) override { Tell("timer", id); }
    void OnHScroll(UINT code, UINT position, CWnd* bar) override { Tell("right", code, position, bar); }
    void OnVScroll(UINT code, UINT position, CWnd* bar) override { Tell("down", code, position, bar); }
    void OnInitMenuPopup(HMENU menu, UINT index, BOOL system) override { Tell("popup", menu, index, system); }
    void OnMenuSelect(UINT id, UINT flags, HMENU menu) override { Tell("select", id, flags, menu); }
    LRESULT OnMenuChar(UINT character, UINT flags, HMENU menu) override
    {
        Tell("menu char", character, flags, menu);
        return 9;
    }
    void OnEnterMenuLoop(BOOL popup) override { Tell("menu loop", popup); }

    BOOL OnReflectedCommand(UINT code) override
    {
        Tell("own command", code);
        return code == 3;
    }
    BOOL OnReflectedNotify(NMHDR* header, LRESULT* result) override
    {
        Tell("own notification", header->code);
        *result = 10;
        return header->code == 3;
    }
    HBRUSH OnReflectedCtlColor(CDC*, UINT kind) override
    {
        Tell("own colour", kind);
        return kind == CTLCOLOR_EDIT ? 11 : 0;
    }
    BOOL OnReflectedDrawItem(DRAWITEMSTRUCT* item) override
    {
        Tell("own item", item->CtlID);
        return FALSE;
    }
    BOOL OnReflectedMeasureItem(MEASUREITEMSTRUCT* item) override
    {
        Tell("own size", item->CtlID);
        return TRUE;
    }
    BOOL OnExecuteCommand(UINT id) override
    {
        Tell("execute", id);
        return FALSE;
    }
    BOOL OnControlCommand(UINT id, int code) override
    {
        Tell("child's command", id, code);
        return TRUE;
    }
};

constexpr UINT kMessages[] = {WM_MOVE,
                              WM_SIZE,
                              WM_ACTIVATE,
                              WM_SETFOCUS,
                              WM_KILLFOCUS,
                              WM_PAINT,
                              WM_CLOSE,
                              WM_ERASEBKGND,
                              WM_SHOWWINDOW,
                              WM_ACTIVATEAPP,
                              WM_SETCURSOR,
                              WM_MOUSEACTIVATE,
                              WM_CONTEXTMENU,
                              WM_STYLECHANGED,
                              WM_NCHITTEST,
                              WM_NCPAINT,
                              WM_GETDLGCODE,
                              WM_NCLBUTTONDOWN,
                              WM_NCLBUTTONDBLCLK,
                              WM_KEYDOWN,
                              WM_KEYUP,
                              WM_CHAR,
                              WM_SYSKEYDOWN,
                              WM_COMMAND,
                              WM_SYSCOMMAND,
                              WM_TIMER,
                              WM_HSCROLL,
                              WM_VSCROLL,
                              WM_INITMENUPOPUP,
                              WM_MENUSELECT,
                              WM_MENUCHAR,
                              WM_CTLCOLORMSGBOX,
                              WM_CTLCOLOREDIT,
                              WM_CTLCOLORLISTBOX,
                              WM_CTLCOLORBTN,
                              WM_CTLCOLORDLG,
                              WM_CTLCOLORSCROLLBAR,
                              WM_CTLCOLORSTATIC,
                              WM_MOUSEMOVE,
                              WM_LBUTTONDOWN,
                              WM_LBUTTONUP,
                              WM_LBUTTONDBLCLK,
                              WM_RBUTTONDOWN,
                              WM_RBUTTONUP,
                              WM_MBUTTONDOWN,
                              WM_MOUSEWHEEL,
                              WM_PARENTNOTIFY,
                              WM_ENTERMENULOOP,
                              WM_CAPTURECHANGED,
                              WM_EXITSIZEMOVE,
                              WM_MOUSELEAVE};
// Messages with a window as their first or second argument.
constexpr UINT kWindowFirst[] = {WM_SETFOCUS, WM_KILLFOCUS, WM_SETCURSOR, WM_MOUSEACTIVATE, WM_CONTEXTMENU};
constexpr UINT kWindowSecond[] = {WM_ACTIVATE,       WM_CAPTURECHANGED,    WM_HSCROLL,         WM_VSCROLL,
                                  WM_CTLCOLORMSGBOX, WM_CTLCOLOREDIT,      WM_CTLCOLORLISTBOX, WM_CTLCOLORBTN,
                                  WM_CTLCOLORDLG,    WM_CTLCOLORSCROLLBAR, WM_CTLCOLORSTATIC};

class FrameworkObjects : public testing::Test
{
protected:
    void SetUp() override
    {
        mWindow.CreateEx(0, nullptr, u"window", WS_POPUP, {10, 10, 110, 90}, nullptr, 0);
        mChild.Create(nullptr, u"child", 0, {0, 0, 20, 20}, &mWindow, 12);
        TellingObject::sStory = {};
    }
    void Send(UINT message, WPARAM wParam, LPARAM lParam)
    {
        const LRESULT result = mWindow.SendMessage(message, wParam, lParam);
        TellingObject::sStory << message << " = " << result << '\n';
    }

    const TestStage mStage{true};
    TellingObject mWindow, mChild;
};

TEST_F(FrameworkObjects, HearTheArgumentsOfEachMessage)
{
    for (const UINT message : kMessages) {
        Send(message, 0, 0);
        Send(message, MAKEWPARAM(3, 0xFFF0), MAKELPARAM(-4, 500));
    }
    for (const UINT message : kWindowFirst)
        Send(message, mChild.m_hWnd, 0);
    for (const UINT message : kWindowSecond)
        Send(message, MAKEWPARAM(1, 2), mChild.m_hWnd);
    ExpectOutcome("platform/framework_outcomes.txt", "handlers", TellingObject::sStory.str());
}

TEST_F(FrameworkObjects, HearOfRecordsAndChildren)
{
    NMHDR header{mChild.m_hWnd, 12, 3};
    MEASUREITEMSTRUCT size;
    DRAWITEMSTRUCT item;
    size.CtlID = item.CtlID = 12;
    item.hwndItem = mChild.m_hWnd;
    RECT rect{1, 2, 3, 4};
    MINMAXINFO limits;
    WINDOWPOS position;
    NCCALCSIZE_PARAMS sizes;
    const std::pair<UINT, void*> records[] = {
        {WM_NOTIFY, &header},        {WM_MEASUREITEM, &size},          {WM_DRAWITEM, &item},   {WM_SIZING, &rect},
        {WM_GETMINMAXINFO, &limits}, {WM_WINDOWPOSCHANGED, &position}, {WM_NCCALCSIZE, &sizes}};
    for (const auto& [message, record] : records) {
        Send(message, 12, reinterpret_cast<LPARAM>(record));
        Send(message, 12, 0);
    }
    header.code = 4;
    Send(WM_NOTIFY, 12, reinterpret_cast<LPARAM>(&header));
    for (const int code : {3, 4})
        Send(WM_COMMAND, MAKEWPARAM(12, code), mChild.m_hWnd);
    ExpectOutcome("platform/framework_outcomes.txt", "records", TellingObject::sStory.str());
}

} // namespace
} // namespace platform
