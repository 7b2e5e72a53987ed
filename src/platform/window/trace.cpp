#include "platform/window/trace.h"

#include "platform/system/code_pages.h"
#include "platform/window/tree.h"

#include <cstdio>
#include <cstdlib>
#include <string>

namespace platform {

namespace {

constexpr struct
{
    UINT number;
    const char* name;
} kNames[] = {
    {WM_CREATE, "CREATE"},
    {WM_DESTROY, "DESTROY"},
    {WM_MOVE, "MOVE"},
    {WM_SIZE, "SIZE"},
    {WM_ACTIVATE, "ACTIVATE"},
    {WM_SETFOCUS, "SETFOCUS"},
    {WM_KILLFOCUS, "KILLFOCUS"},
    {WM_ENABLE, "ENABLE"},
    {WM_SETREDRAW, "SETREDRAW"},
    {WM_SETTEXT, "SETTEXT"},
    {WM_GETTEXT, "GETTEXT"},
    {WM_GETTEXTLENGTH, "GETTEXTLENGTH"},
    {WM_PAINT, "PAINT"},
    {WM_CLOSE, "CLOSE"},
    {WM_QUIT, "QUIT"},
    {WM_ERASEBKGND, "ERASEBKGND"},
    {WM_SYSCOLORCHANGE, "SYSCOLORCHANGE"},
    {WM_SHOWWINDOW, "SHOWWINDOW"},
    {WM_ACTIVATEAPP, "ACTIVATEAPP"},
    {WM_CANCELMODE, "CANCELMODE"},
    {WM_SETCURSOR, "SETCURSOR"},
    {WM_MOUSEACTIVATE, "MOUSEACTIVATE"},
    {WM_GETMINMAXINFO, "GETMINMAXINFO"},
    {WM_DRAWITEM, "DRAWITEM"},
    {WM_MEASUREITEM, "MEASUREITEM"},
    {WM_DELETEITEM, "DELETEITEM"},
    {WM_SETFONT, "SETFONT"},
    {WM_GETFONT, "GETFONT"},
    {WM_WINDOWPOSCHANGING, "WINDOWPOSCHANGING"},
    {WM_WINDOWPOSCHANGED, "WINDOWPOSCHANGED"},
    {WM_COPYDATA, "COPYDATA"},
    {WM_NOTIFY, "NOTIFY"},
    {WM_HELP, "HELP"},
    {WM_CONTEXTMENU, "CONTEXTMENU"},
    {WM_STYLECHANGED, "STYLECHANGED"},
    {WM_DISPLAYCHANGE, "DISPLAYCHANGE"},
    {WM_GETICON, "GETICON"},
    {WM_SETICON, "SETICON"},
    {WM_NCCREATE, "NCCREATE"},
    {WM_NCDESTROY, "NCDESTROY"},
    {WM_NCCALCSIZE, "NCCALCSIZE"},
    {WM_NCHITTEST, "NCHITTEST"},
    {WM_NCPAINT, "NCPAINT"},
    {WM_NCACTIVATE, "NCACTIVATE"},
    {WM_GETDLGCODE, "GETDLGCODE"},
    {WM_NCMOUSEMOVE, "NCMOUSEMOVE"},
    {WM_NCLBUTTONDOWN, "NCLBUTTONDOWN"},
    {WM_NCLBUTTONUP, "NCLBUTTONUP"},
    {WM_NCLBUTTONDBLCLK, "NCLBUTTONDBLCLK"},
    {WM_NCRBUTTONDOWN, "NCRBUTTONDOWN"},
    {WM_NCRBUTTONUP, "NCRBUTTONUP"},
    {WM_NCRBUTTONDBLCLK, "NCRBUTTONDBLCLK"},
    {WM_NCMBUTTONDOWN, "NCMBUTTONDOWN"},
    {WM_NCMBUTTONUP, "NCMBUTTONUP"},
    {WM_NCMBUTTONDBLCLK, "NCMBUTTONDBLCLK"},
    {WM_NCXBUTTONDOWN, "NCXBUTTONDOWN"},
    {WM_NCXBUTTONUP, "NCXBUTTONUP"},
    {WM_NCXBUTTONDBLCLK, "NCXBUTTONDBLCLK"},
    {WM_KEYDOWN, "KEYDOWN"},
    {WM_KEYUP, "KEYUP"},
    {WM_CHAR, "CHAR"},
    {WM_DEADCHAR, "DEADCHAR"},
    {WM_SYSKEYDOWN, "SYSKEYDOWN"},
    {WM_SYSKEYUP, "SYSKEYUP"},
    {WM_SYSCHAR, "SYSCHAR"},
    {WM_SYSDEADCHAR, "SYSDEADCHAR"},
    {WM_INITDIALOG, "INITDIALOG"},
    {WM_COMMAND, "COMMAND"},
    {WM_SYSCOMMAND, "SYSCOMMAND"},
    {WM_TIMER, "TIMER"},
    {WM_HSCROLL, "HSCROLL"},
    {WM_VSCROLL, "VSCROLL"},
    {WM_INITMENU, "INITMENU"},
    {WM_INITMENUPOPUP, "INITMENUPOPUP"},
    {WM_MENUSELECT, "MENUSELECT"},
    {WM_MENUCHAR, "MENUCHAR"},
    {WM_ENTERIDLE, "ENTERIDLE"},
    {WM_UNINITMENUPOPUP, "UNINITMENUPOPUP"},
    {WM_CTLCOLORMSGBOX, "CTLCOLORMSGBOX"},
    {WM_CTLCOLOREDIT, "CTLCOLOREDIT"},
    {WM_CTLCOLORLISTBOX, "CTLCOLORLISTBOX"},
    {WM_CTLCOLORBTN, "CTLCOLORBTN"},
    {WM_CTLCOLORDLG, "CTLCOLORDLG"},
    {WM_CTLCOLORSCROLLBAR, "CTLCOLORSCROLLBAR"},
    {WM_CTLCOLORSTATIC, "CTLCOLORSTATIC"},
    {WM_MOUSEMOVE, "MOUSEMOVE"},
    {WM_LBUTTONDOWN, "LBUTTONDOWN"},
    {WM_LBUTTONUP, "LBUTTONUP"},
    {WM_LBUTTONDBLCLK, "LBUTTONDBLCLK"},
    {WM_RBUTTONDOWN, "RBUTTONDOWN"},
    {WM_RBUTTONUP, "RBUTTONUP"},
    {WM_RBUTTONDBLCLK, "RBUTTONDBLCLK"},
    {WM_MBUTTONDOWN, "MBUTTONDOWN"},
    {WM_MBUTTONUP, "MBUTTONUP"},
    {WM_MBUTTONDBLCLK, "MBUTTONDBLCLK"},
    {WM_MOUSEWHEEL, "MOUSEWHEEL"},
    {WM_XBUTTONDOWN, "XBUTTONDOWN"},
    {WM_XBUTTONUP, "XBUTTONUP"},
    {WM_XBUTTONDBLCLK, "XBUTTONDBLCLK"},
    {WM_PARENTNOTIFY, "PARENTNOTIFY"},
    {WM_ENTERMENULOOP, "ENTERMENULOOP"},
    {WM_EXITMENULOOP, "EXITMENULOOP"},
    {WM_SIZING, "SIZING"},
    {WM_CAPTURECHANGED, "CAPTURECHANGED"},
    {WM_MOVING, "MOVING"},
    {WM_ENTERSIZEMOVE, "ENTERSIZEMOVE"},
    {WM_EXITSIZEMOVE, "EXITSIZEMOVE"},
    {WM_MOUSELEAVE, "MOUSELEAVE"},
    {WM_TABLET_QUERYSYSTEMGESTURESTATUS, "TABLET_QUERYSYSTEMGESTURESTATUS"},
    {WM_CUT, "CUT"},
    {WM_COPY, "COPY"},
    {WM_PASTE, "PASTE"},
    {WM_CLEAR, "CLEAR"},
    {WM_UNDO, "UNDO"},
    {WM_PRINT, "PRINT"},
    {WM_PRINTCLIENT, "PRINTCLIENT"},
    {WM_IDLEUPDATECMDUI, "IDLEUPDATECMDUI"},
    {WM_RECALCPARENT, "RECALCPARENT"},
    {WM_USER, "USER"},
};

unsigned ReadSwitches()
{
    const char* const text = std::getenv("PLATFORM_TRACE");
    const std::string wanted = text ? text : "";
    const auto has = [&](const char* name) { return wanted.find(name) != std::string::npos; };
    return (has("messages") ? kTraceMessages : 0u) | (has("focus") ? kTraceFocus : 0u) |
           (has("painting") ? kTracePainting : 0u);
}

thread_local int depth = 0;

// Returns the number, the class and the first characters of the text.
std::string Described(HWND handle)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    char number[16];
    std::snprintf(number, sizeof number, "%08X", handle);
    return !window ? number
                   : std::string(number) + " " + Utf8FromWide(window->windowClass->name) + " \"" +
                         Utf8FromWide(std::u16string_view(window->text).substr(0, 20)) + "\"";
}

} // namespace

const unsigned gTraced = ReadSwitches();

void TracedMessage::Begin(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    char number[16];
    std::snprintf(number, sizeof number, "%X", message);
    const char* name = number;
    for (const auto& known : kNames)
        if (known.number == message)
            name = known.name;
    std::fprintf(stderr, "%*s%s %s %zX %zX\n", 2 * depth++, "", Described(window).c_str(), name,
                 static_cast<size_t>(wParam), static_cast<size_t>(lParam));
}

void TracedMessage::End()
{
    --depth;
}

void TraceFocus(const char* what, HWND window)
{
    if (gTraced & kTraceFocus)
        std::fprintf(stderr, "%s %s\n", what, window ? Described(window).c_str() : "nobody");
}

void TracePainting(const char* what, HWND window, const RECT& area)
{
    if (gTraced & kTracePainting)
        std::fprintf(stderr, "%s %s %d %d %d %d\n", what, Described(window).c_str(), area.left, area.top, area.right,
                     area.bottom);
}

} // namespace platform
