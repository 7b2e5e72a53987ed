// Windows of all kinds that write down what they are told. An outcome (see ../outcomes.h) can hold their messages, what
// operations on them return, and how the tree looks afterwards.
#pragma once

#include "chance.h"

#include "platform/controls/controls.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/draw/region.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/scrolling.h"
#include "tests/outcomes.h"

#include <cstdlib>
#include <map>
#include <sstream>

namespace platform {

inline std::ostream& operator<<(std::ostream& out, const POINT& point)
{
    return out << '(' << point.x << ' ' << point.y << ')';
}

// Numbers come out in the base that the stream has at the moment, so callers go back to std::dec
// before they write a rectangle or point.
inline std::ostream& operator<<(std::ostream& out, const RECT& rect)
{
    return out << '[' << rect.left << ' ' << rect.top << ' ' << rect.right << ' ' << rect.bottom << ']';
}

// A window's id may be the handle of its menu, which is not the same in each run.
inline LONG_PTR WithoutHandle(LONG_PTR id)
{
    // An id of 1001 stays, while 0x10000 and above become -1. Negative ids stay as they are.
    return id < 0x10000 ? id : -1;
}

// --- What random windows and users choose from ---

inline constexpr DWORD kStyles[] = {WS_VISIBLE,      WS_VISIBLE,  WS_VISIBLE,         WS_DISABLED, WS_CLIPSIBLINGS,
                                    WS_CLIPCHILDREN, WS_CAPTION,  WS_BORDER,          WS_DLGFRAME, WS_VSCROLL,
                                    WS_HSCROLL,      WS_SYSMENU,  WS_THICKFRAME,      WS_GROUP,    WS_TABSTOP,
                                    WS_MINIMIZE,     WS_MAXIMIZE, WS_OVERLAPPEDWINDOW};
// Which entry a seed leads to depends on the order and length of such a table. A change to one can
// therefore change the outcomes of existing cases.
inline constexpr DWORD kExStyles[] = {WS_EX_DLGMODALFRAME, WS_EX_TOPMOST,       WS_EX_TRANSPARENT, WS_EX_TOOLWINDOW,
                                      WS_EX_CLIENTEDGE,    WS_EX_CONTROLPARENT, WS_EX_NOACTIVATE};
inline constexpr UINT kPositionFlags[] = {SWP_NOSIZE,     SWP_NOMOVE,        SWP_NOZORDER,      SWP_NOREDRAW,
                                          SWP_NOACTIVATE, SWP_FRAMECHANGED,  SWP_SHOWWINDOW,    SWP_HIDEWINDOW,
                                          SWP_NOCOPYBITS, SWP_NOOWNERZORDER, SWP_NOSENDCHANGING};
inline constexpr UINT kRedrawFlags[] = {
    RDW_INVALIDATE, RDW_INVALIDATE,  RDW_INTERNALPAINT, RDW_ERASE,    RDW_VALIDATE, RDW_NOINTERNALPAINT, RDW_NOERASE,
    RDW_NOCHILDREN, RDW_ALLCHILDREN, RDW_UPDATENOW,     RDW_ERASENOW, RDW_FRAME,    RDW_NOFRAME};
inline constexpr int kKeys[] = {VK_TAB,  VK_RETURN, VK_ESCAPE, VK_SPACE,   VK_F1,    VK_F4,  VK_F10,
                                VK_APPS, VK_MENU,   VK_LEFT,   VK_DOWN,    VK_PRIOR, VK_END, VK_SHIFT,
                                'A',     '5',       VK_ADD,    VK_NUMPAD0, VK_DELETE};
inline constexpr int kHeld[] = {VK_SHIFT, VK_CONTROL, VK_MENU};
// The left button stands here twice, so an even choice takes it in two of six cases.
inline constexpr int kButtons[] = {VK_LBUTTON, VK_LBUTTON, VK_RBUTTON, VK_MBUTTON, VK_XBUTTON1, VK_XBUTTON2};
// An empty text, a plain one, one with a mnemonic, one with letters beyond ASCII, and one that has
// to be cut.
inline constexpr const char16_t* kTexts[] = {u"", u"Order", u"&Save", u"Größe € 漢",
                                             u"A long text that no title bar can hold"};

// Registers the window classes "telling" and "telling double". Windows of these classes send their
// messages to Procedure, which gives each window a name, writes the message into `story` and then
// answers it. TellTree and TellPicture add the state afterwards. Handles are replaced by names, or
// by "some" and "none", so that the story can be compared between runs.
class TellingWindows
{
public:
    TellingWindows()
    {
        // Set before windows can exist, because Procedure finds the object through it.
        sCurrent = this;
        RegisterControls(); // brings the menus, too
        // The first class has neither background brush nor cursor, so the default handling has
        // nothing to erase with. The second gets double clicks, the colour of buttons and a cross
        // as cursor.
        for (const auto& [name, style, brush] :
             {std::tuple{u"telling", 0u, 0}, {u"telling double", CS_DBLCLKS, COLOR_BTNFACE + 1}}) {
            WNDCLASS windowClass;
            windowClass.style = style;
            windowClass.lpfnWndProc = Procedure;
            windowClass.lpszClassName = name;
            windowClass.hbrBackground = static_cast<HBRUSH>(brush);
            windowClass.hCursor = brush ? LoadCursor(0, IDC_CROSS) : 0;
            RegisterClass(&windowClass);
        }
    }
    // Windows may outlive this object. Their messages then go to the default handling and are no
    // longer told.
    ~TellingWindows() { sCurrent = nullptr; }
    // A copy would not be the one that sCurrent points to, so it would hear nothing.
    TellingWindows(const TellingWindows&) = delete;
    TellingWindows& operator=(const TellingWindows&) = delete;

    std::ostringstream story;
    std::map<UINT, LRESULT> answers; // to messages, in place of the default handling

    // "-" stands for no window, and "?" for one that has sent no message through Procedure, such
    // as a control of another class.
    std::string NameOf(HWND window) const
    {
        if (window == 0 || window == GetDesktopWindow())
            return window ? "desktop" : "-";
        const auto known = mNames.find(window);
        return known == mNames.end() ? "?" : known->second;
    }
    // Windows in the order of their first message, without those that have been destroyed since.
    std::vector<HWND> All() const
    {
        std::vector<HWND> windows;
        for (const HWND window : mOrder)
            if (IsWindow(window))
                windows.push_back(window);
        return windows;
    }

    // Writes all that can be asked about all windows, from the top down.
    void TellTree()
    {
        // Starts with the topmost window and goes down, so the story also holds the order of the
        // windows.
        for (HWND top = GetTopWindow(0); top; top = GetWindow(top, GW_HWNDNEXT))
            TellWindow(top, 0);
        story << "focus " << NameOf(GetFocus()) << " active " << NameOf(GetActiveWindow()) << " front "
              << NameOf(GetForegroundWindow()) << " capture " << NameOf(GetCapture()) << '\n';
    }

    // PICTURES=/tmp/p in the environment writes the pictures into that folder.
    void TellPicture()
    {
        const std::vector<uint32_t> pixels = Screen().Pixels();
        // The pictures are numbered from 1, in the order in which this object writes them. The
        // story gets the digest alone, whether or not there is a folder.
        if (const char* const folder = std::getenv("PICTURES"))
            Screen().Picture(folder + ("/" + std::to_string(++mPictures)) + ".png");
        story << "picture " << DigestOf(pixels.data(), pixels.size() * sizeof(uint32_t)) << '\n';
    }

private:
    // Writes a line for the window and then its children, each level indented by one more space.
    void TellWindow(HWND window, int depth)
    {
        RECT place, client, update;
        GetWindowRect(window, &place);
        GetClientRect(window, &client);
        // FALSE keeps the question from erasing the background, which would send messages and
        // change what is being described. `update` is used below only if something is due.
        const BOOL due = GetUpdateRect(window, &update, FALSE);
        story << std::string(static_cast<size_t>(depth), ' ') << NameOf(window) << ' ' << place << client << std::hex
              << ' ' << static_cast<DWORD>(GetWindowLong(window, GWL_STYLE)) << ' '
              << GetWindowLong(window, GWL_EXSTYLE) << std::dec << " id " << WithoutHandle(GetDlgCtrlID(window)) << ' '
              << Utf8FromWide(WindowText(window)) << ' ' << IsWindowVisible(window) << IsWindowEnabled(window)
              << IsIconic(window) << IsZoomed(window) << " owner " << NameOf(GetWindow(window, GW_OWNER));
        if (due)
            story << " due " << update;
        // A bar whose range and page are both zero is left out.
        for (const int bar : {SB_HORZ, SB_VERT})
            if (const SCROLLINFO info = GetScrollInfo(window, bar); info.nMax || info.nPage)
                story << " bar " << info.nMin << ' ' << info.nMax << ' ' << info.nPage << ' ' << info.nPos << ' '
                      << info.nTrackPos;
        story << '\n';
        for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
            TellWindow(child, depth + 1);
    }

    // What the two parameters of a message are.
    enum Kind {
        Number,
        // Told as "some" or "none", because its value may differ from run to run.
        Handle, // of something that has no name
        WindowHandle,
        Text,
        Rect,
        // Both words are signed: 0xFFFF0005 is written as "5 -1".
        Point, // two words
        Position,
        Sizes,
        Limits,
        Creation,
        Help,
        // For values that say nothing or would differ between runs. Nothing is written for them.
        Ignored
    };

    // Writes one parameter with a space before it. The kind has to fit the message, because the
    // value is turned into a pointer without a check. What it points to is read at once, as it
    // need not outlast the message.
    void Tell(Kind kind, LPARAM value)
    {
        switch (kind) {
        case Number: story << ' ' << value; break;
        case Handle: story << (value ? " some" : " none"); break;
        case WindowHandle: story << ' ' << NameOf(static_cast<HWND>(value)); break;
        case Text: story << " \"" << (value ? Utf8FromWide(reinterpret_cast<const WCHAR*>(value)) : "") << '"'; break;
        case Rect: story << ' ' << *reinterpret_cast<const RECT*>(value); break;
        case Point: story << ' ' << GET_X_LPARAM(value) << ' ' << GET_Y_LPARAM(value); break;
        case Position: {
            const auto& position = *reinterpret_cast<const WINDOWPOS*>(value);
            const HWND after = position.hwndInsertAfter;
            story << ' ' << position.x << ' ' << position.y << ' ' << position.cx << ' ' << position.cy << ' '
                  << std::hex << position.flags << std::dec << " behind ";
            // The special places are no windows and are written as numbers: 1 for HWND_BOTTOM, -1
            // for HWND_TOPMOST and -2 for HWND_NOTOPMOST. A real window is written by its name.
            after == HWND_BOTTOM || after >= HWND_NOTOPMOST ? story << static_cast<int32_t>(after)
                                                            : story << NameOf(after);
            break;
        }
        // The first rectangle has a meaning for both values of wParam, the other two only if it is
        // TRUE.
        case Sizes: story << ' ' << reinterpret_cast<const NCCALCSIZE_PARAMS*>(value)->rgrc[0]; break;
        case Limits: {
            const auto& limits = *reinterpret_cast<const MINMAXINFO*>(value);
            story << ' ' << limits.ptMaxSize << limits.ptMaxPosition << limits.ptMinTrackSize << limits.ptMaxTrackSize;
            break;
        }
        case Creation: {
            const auto& creation = *reinterpret_cast<const CREATESTRUCT*>(value);
            // For a child hMenu is its id and can be told. For other windows it is the handle of a
            // menu, so 0 is written instead.
            story << ' ' << creation.x << ' ' << creation.y << ' ' << creation.cx << ' ' << creation.cy << std::hex
                  << ' ' << static_cast<DWORD>(creation.style) << ' ' << creation.dwExStyle << std::dec << " in "
                  << NameOf(creation.hwndParent) << ' '
                  << (creation.style & static_cast<LONG>(WS_CHILD) ? creation.hMenu : 0) << ' '
                  << Utf8FromWide(creation.lpszName ? creation.lpszName : u"") << ' ' << creation.lpCreateParams;
            break;
        }
        case Help: {
            const auto& help = *reinterpret_cast<const HELPINFO*>(value);
            story << ' ' << help.iCtrlId << ' ' << NameOf(help.hItemHandle) << help.MousePos;
            break;
        }
        case Ignored: break;
        }
    }

    // Writes a line with the window's name, the message in hexadecimal and its two parameters. A
    // WM_PAINT without a device context to the first window reads "  w0 f none 0".
    void TellMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
    {
        struct Row
        {
            Kind first;
            Kind second;
        };
        // Messages that are missing here are told as two numbers, those of the mouse as a number
        // and a point. One that carries a pointer or a handle needs a row, or the story gets a
        // value that changes from run to run. WM_MOUSEWHEEL has a row although it is a mouse
        // message, because its wParam is two words as well: 0xFF880000 becomes "0 -120".
        static const std::map<UINT, Row> kRows{
            {WM_NCCREATE, {Ignored, Creation}},
            {WM_CREATE, {Ignored, Creation}},
            {WM_NCCALCSIZE, {Number, Sizes}},
            {WM_WINDOWPOSCHANGING, {Ignored, Position}},
            {WM_WINDOWPOSCHANGED, {Ignored, Position}},
            {WM_GETMINMAXINFO, {Ignored, Limits}},
            {WM_SIZING, {Number, Rect}},
            {WM_MOVING, {Number, Rect}},
            {WM_SIZE, {Number, Point}},
            {WM_MOVE, {Number, Point}},
            {WM_SETTEXT, {Ignored, Text}},
            {WM_HELP, {Ignored, Help}},
            {WM_ACTIVATE, {Number, WindowHandle}},
            {WM_SETFOCUS, {WindowHandle, Number}},
            {WM_KILLFOCUS, {WindowHandle, Number}},
            {WM_CAPTURECHANGED, {Number, WindowHandle}},
            {WM_SETCURSOR, {WindowHandle, Point}},
            {WM_MOUSEACTIVATE, {WindowHandle, Point}},
            {WM_CONTEXTMENU, {WindowHandle, Point}},
            {WM_ERASEBKGND, {Handle, Number}},
            {WM_PAINT, {Handle, Number}},
            {WM_PRINT, {Handle, Number}},
            {WM_PRINTCLIENT, {Handle, Number}},
            {WM_NCPAINT, {Ignored, Ignored}},
            {WM_SETICON, {Number, Handle}},
            {WM_INITMENU, {Handle, Number}},
            {WM_INITMENUPOPUP, {Handle, Number}},
            {WM_UNINITMENUPOPUP, {Handle, Number}},
            {WM_MENUSELECT, {Point, Handle}},
            {WM_MENUCHAR, {Point, Handle}},
            {WM_HSCROLL, {Point, WindowHandle}},
            {WM_VSCROLL, {Point, WindowHandle}},
            {WM_MOUSEWHEEL, {Point, Point}},
        };
        // These leave no line in the story, but Procedure still names their window and answers
        // them.
        static constexpr UINT kSilent[] = {WM_GETTEXT, WM_GETTEXTLENGTH, WM_NCHITTEST, WM_GETDLGCODE};
        if (std::ranges::find(kSilent, message) != std::end(kSilent))
            return;
        story << "  " << NameOf(window) << ' ' << std::hex << message << std::dec;
        const auto row = kRows.find(message);
        const bool isMouse = message >= WM_MOUSEFIRST && message <= WM_MOUSELAST;
        const Row kinds = row == kRows.end() ? Row{Number, isMouse ? Point : Number} : row->second;
        Tell(kinds.first, static_cast<LPARAM>(wParam));
        Tell(kinds.second, lParam);
        story << '\n';
    }

    // `given` is a device context that came with the message. The sender then looks after it, so
    // there is no BeginPaint, no EndPaint and no line about the update rectangle.
    void Paint(HWND window, WPARAM given)
    {
        PAINTSTRUCT paint;
        // BeginPaint also marks the window as painted, without which WM_PAINT would come again. It
        // may send WM_ERASEBKGND first, whose line then stands before the one with "paints".
        const HDC dc = given ? static_cast<HDC>(given) : BeginPaint(window, &paint);
        if (!given)
            story << "  " << NameOf(window) << " paints " << paint.rcPaint << paint.fErase << '\n';
        RECT client;
        GetClientRect(window, &client);
        // Stripes show what was scrolled, and the colour shows whose pixels these are.
        const COLORREF colour = (DigestNumber(NameOf(window)) & 0x7F7F7F) | 0x808080;
        const HBRUSH brush = CreateHatchBrush(HS_BDIAGONAL, colour);
        // Fills the gaps between the stripes. Each part differs by 64 from that of the stripes, so
        // both can be told apart.
        SetBkColor(dc, colour ^ 0x404040);
        FillRect(dc, &client, brush);
        DeleteObject(brush);
        if (!given)
            EndPaint(window, &paint);
    }

    // Multiplies and then mixes in each letter, and lets the number overflow, which is defined for
    // unsigned ones. Names such as "w1" and "w2" differ in just the lowest bits after the loop.
    // The last multiplication carries this into higher bits, so that their colours differ clearly.
    static uint32_t DigestNumber(const std::string& text)
    {
        uint32_t number = 1;
        for (const char letter : text)
            number = number * 16777619 ^ static_cast<unsigned char>(letter);
        return number * 40503;
    }

    // The order of the steps matters. The window gets its name first, because the line about the
    // message uses it. The line is written before the message is handled, so that messages sent
    // meanwhile follow the one that caused them.
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
    {
        TellingWindows* const self = sCurrent;
        if (!self)
            return DefWindowProc(window, message, wParam, lParam);
        // The number is the count of windows known so far, so the first is "w0". For a known
        // window nothing is inserted and the old name stays.
        if (self->mNames.try_emplace(window, "w" + std::to_string(self->mNames.size())).second)
            self->mOrder.push_back(window);
        self->TellMessage(window, message, wParam, lParam);
        // Looked up before the painting below, so an answer for WM_PAINT replaces that, too.
        if (const auto answer = self->answers.find(message); answer != self->answers.end())
            return answer->second;
        if (message == WM_PAINT) {
            self->Paint(window, wParam);
            return 0;
        }
        return DefWindowProc(window, message, wParam, lParam);
    }

    // The object that hears the messages. There can be one at a time: a second would take them
    // over from the first.
    static inline TellingWindows* sCurrent = nullptr;
    // Names stay after their windows are gone. The size therefore keeps growing and no number is
    // given twice.
    std::map<HWND, std::string> mNames;
    // The map is sorted by handle, which says nothing about age, so the order is kept here.
    std::vector<HWND> mOrder;
    int mPictures = 0;
};

} // namespace platform
