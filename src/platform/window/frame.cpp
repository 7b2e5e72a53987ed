// The part of a window around its client area: its sizes, its drawing and its reactions to the mouse.
#include "platform/window/frame.h"
#include "platform/draw/scaled.h"

#include "platform/display/display.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/surface.h"
#include "platform/draw/text.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/input_state.h"
#include "platform/window/look.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

#include <algorithm>
#include <cstdlib>

namespace platform {

namespace {

// An upper limit: CaptionButtons gives each button a quarter of the window's width if that is
// less, so three buttons take at most three quarters of a narrow window.
constexpr ScreenLength kButtonWidth{45};

// Thicknesses in pixels, where 0 means that the part is absent. The border and the edge go around
// all four sides, while the caption and the menu only take height at the top.
struct FrameSizes
{
    int border = 0;
    int caption = 0;
    // Filled only by the overload that takes a FrameState, because the styles don't tell whether a
    // window has a menu row.
    int menu = 0;
    int edge = 0;

    int Top() const { return border + caption + menu; } // height above the edge
};

// The object is created on the first call with the default functions of FrameMenu, which do
// nothing. Painting and hit tests can therefore call its members even when SetFrameMenu has not
// run yet.
FrameMenu& MenuOfFrames()
{
    static FrameMenu menus;
    return menus;
}

// Works from the styles alone, so that AdjustWindowRectEx can use it before there is a window. A
// window that is not top-level gets at most a thin border and the edge, and its other style bits
// are ignored here.
FrameSizes SizesOf(DWORD style, DWORD exStyle, bool topLevel)
{
    FrameSizes sizes;
    sizes.edge = exStyle & WS_EX_CLIENTEDGE ? GetSystemMetrics(SM_CXEDGE) : 0;
    if (!topLevel) {
        sizes.border = style & WS_BORDER ? GetSystemMetrics(SM_CXBORDER) : 0;
        return sizes;
    }
    // WS_CAPTION consists of two bits, WS_BORDER and WS_DLGFRAME. A plain test for non-zero would
    // give a caption to a window that only has a border.
    const bool captioned = (style & WS_CAPTION) == WS_CAPTION;
    sizes.caption = !captioned                   ? 0
                    : exStyle & WS_EX_TOOLWINDOW ? GetSystemMetrics(SM_CYSMCAPTION)
                                                 : GetSystemMetrics(SM_CYCAPTION);
    // A maximised window needs no border for resizing, so the corner of the screen belongs to the close button.
    sizes.border = style & WS_THICKFRAME && style & WS_MAXIMIZE ? 0
                   : style & WS_THICKFRAME                      ? GetSystemMetrics(SM_CXFRAME)
                   : captioned || exStyle & WS_EX_DLGMODALFRAME ? GetSystemMetrics(SM_CXDLGFRAME)
                   : style & (WS_BORDER | WS_DLGFRAME)          ? GetSystemMetrics(SM_CXBORDER)
                                                                : 0;
    return sizes;
}

// A snapshot of one window. ReadState copies it under the tree lock, so that drawing and hit tests
// can go on without holding that lock or a pointer to the window.
struct FrameState
{
    HWND window = 0;
    DWORD style = 0;
    DWORD exStyle = 0;
    bool topLevel = false;
    bool active = false;
    bool hasFocus = false;
    int hotPart = 0;  // the part under the mouse
    int heldPart = 0; // the part that is pressed
    int width = 0;
    int height = 0;
    // Relative to the window's corner, like the rectangles computed from the sizes. HitFrame and
    // WindowBarRect rely on this.
    RECT client;
    std::u16string text;
    HICON icon = 0;
};

// Returns false and leaves the state alone when the handle belongs to no window. The title, the
// icon and the active flag are only filled for windows that have a top part; for others they keep
// their defaults.
bool ReadState(HWND handle, FrameState& state)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    if (!window)
        return false;
    state.window = handle;
    state.style = window->style;
    state.exStyle = window->exStyle;
    state.topLevel = window->IsTopLevel();
    state.width = window->Width();
    state.height = window->Height();
    state.client = window->client;
    const bool isPicture = window->printTarget; // pictures show neither the focus nor the mouse
    state.hasFocus = Input().focus == handle && !isPicture;
    state.hotPart = Input().hotFrame == handle && !isPicture ? Input().hotPart : 0;
    // A part counts as pressed only while it is also the hot part. When the highlight leaves a
    // button during a press, the button loses its pressed look although the window still has the
    // capture.
    state.heldPart = state.hotPart && Input().capture == handle ? state.hotPart : 0;
    if (!window->top)
        return true;
    // The active window may be one without a title that has dropped down from this one.
    // FindTitledWindow leads from it back to its owner, whose title then stays drawn as active.
    state.active = Input().inFront && FindTitledWindow(GetActiveWindow()) == handle;
    state.text = window->text;
    state.icon = window->top->smallIcon ? window->top->smallIcon : window->windowClass->icon;
    return true;
}

// Adds the menu row to the sizes that follow from the styles. The registered hasRow function
// decides, and it is asked only for top-level windows.
FrameSizes SizesOf(const FrameState& state)
{
    FrameSizes sizes = SizesOf(state.style, state.exStyle, state.topLevel);
    sizes.menu = state.topLevel && MenuOfFrames().hasRow(state.window) ? GetSystemMetrics(SM_CYMENU) : 0;
    return sizes;
}

// Without a menu the row has no height, so PtInRect in HitFrame cannot match it.
RECT MenuRow(const FrameState& state, const FrameSizes& sizes)
{
    const int top = sizes.border + sizes.caption;
    return {sizes.border, top, state.width - sizes.border, top + sizes.menu};
}

// Returns the rectangle of the icon in the caption. Clicking it opens the system menu.
RECT IconRect(const FrameState& state, const FrameSizes& sizes)
{
    // The empty rectangle stands for "no icon": DrawCaption tests for it, and no point lies inside
    // it in HitFrame.
    if (!state.icon || !(state.style & WS_SYSMENU) || state.exStyle & WS_EX_TOOLWINDOW)
        return {};
    const int size = GetSystemMetrics(SM_CXSMICON);
    const int left = sizes.border + Scaled(6);
    // Centres the icon in the caption. With a border of 4, a caption of 31 and an icon of 16, the
    // top is 4 + 15 / 2 = 11.
    const int top = sizes.border + (sizes.caption - size) / 2;
    return {left, top, left + size, top + size};
}

// Returns the buttons of the caption from the right: close, maximise, minimise. The numbers are hit codes.
std::vector<std::pair<int, RECT>> CaptionButtons(const FrameState& state, const FrameSizes& sizes)
{
    std::vector<std::pair<int, RECT>> buttons;
    // Without WS_SYSMENU there are no buttons at all, even if the styles for maximising or
    // minimising are set.
    if (!sizes.caption || !(state.style & WS_SYSMENU))
        return buttons;
    const int width = state.exStyle & WS_EX_TOOLWINDOW ? sizes.caption : std::min<int>(kButtonWidth, state.width / 4);
    int right = state.width - sizes.border;
    // Each call puts a button directly to the left of the one before. In a window 400 wide with a
    // border of 4 and buttons of 45, close covers 351 to 396 and the next button 306 to 351. The
    // order of the calls is thus the order on the screen.
    const auto add = [&](int hit) {
        buttons.push_back({hit, {right - width, sizes.border, right, sizes.border + sizes.caption}});
        right -= width;
    };
    add(HTCLOSE);
    if (state.style & WS_MAXIMIZEBOX)
        add(HTMAXBUTTON);
    if (state.style & WS_MINIMIZEBOX)
        add(HTMINBUTTON);
    return buttons;
}

// Draws only the sign, centred in the rectangle. DrawButtonGround must have run before, because
// its fill would cover the sign.
void DrawCaptionButton(HDC dc, int hit, const RECT& rect, COLORREF colour, bool maximised)
{
    const int size = Scaled(10);
    const int small = Scaled(2);
    const int x = (rect.left + rect.right) / 2 - size / 2;
    const int y = (rect.top + rect.bottom) / 2 - size / 2;
    const HPEN pen = CreatePen(PS_SOLID, std::max(Scaled(1), 1), colour);
    const HGDIOBJ formerPen = SelectObject(dc, pen);
    // Rectangle also fills its inside with the current brush. The null brush keeps the ground
    // visible within the signs for maximising and restoring.
    const HGDIOBJ formerBrush = SelectObject(dc, GetStockObject(NULL_BRUSH));
    if (hit == HTCLOSE) {
        MoveToEx(dc, x, y, nullptr);
        LineTo(dc, x + size, y + size);
        // LineTo leaves out its end point. With a size of 10, the first line covers (0,0) to (9,9)
        // and this one (0,9) to (9,0), so both strokes of the cross have the same length.
        MoveToEx(dc, x, y + size - 1, nullptr);
        LineTo(dc, x + size, y - 1);
    } else if (hit == HTMINBUTTON) {
        MoveToEx(dc, x, y + size / 2, nullptr);
        LineTo(dc, x + size, y + size / 2);
    } else if (maximised) {
        // The sign for restoring shows two windows: a complete one in front at the lower left, and
        // behind it the visible part of the outline of another, shifted up and to the right by the
        // small distance.
        Rectangle(dc, x, y + small, x + size - small, y + size);
        MoveToEx(dc, x + small, y + small - 1, nullptr);
        LineTo(dc, x + small, y);
        LineTo(dc, x + size - 1, y);
        LineTo(dc, x + size - 1, y + size - small - 1);
        LineTo(dc, x + size - small - 1, y + size - small - 1);
    } else {
        Rectangle(dc, x, y, x + size, y + size);
    }
    // The former objects go back first, since a pen must not be deleted while it is selected into
    // a context.
    SelectObject(dc, formerPen);
    SelectObject(dc, formerBrush);
    DeleteObject(pen);
}

// Returns the colour for the sign on the button.
COLORREF DrawButtonGround(HDC dc, const FrameState& state, int hit, const RECT& rect, COLORREF colour)
{
    constexpr COLORREF kClose = RGB(0xD0, 0x45, 0x40), kHeldClose = RGB(0xB0, 0x35, 0x32);
    constexpr COLORREF kOther = RGB(0xC4, 0xD0, 0xDC), kHeldOther = RGB(0xAD, 0xBD, 0xCC);
    // A button that is not under the mouse has no ground of its own; the colour of the caption
    // shows through.
    if (state.hotPart != hit)
        return colour;
    const bool isHeld = state.heldPart == hit;
    const bool closes = hit == HTCLOSE;
    const COLORREF held = closes ? kHeldClose : kHeldOther;
    const COLORREF hot = closes ? kClose : kOther;
    look::FillColour(dc, rect, isHeld ? held : hot);
    return closes ? RGB(0xFF, 0xFF, 0xFF) : colour;
}

// The caption is drawn up to the line around the window.
void DrawCaption(HDC dc, const FrameState& state, const FrameSizes& sizes)
{
    const RECT bar = {sizes.border, sizes.border, state.width - sizes.border, sizes.border + sizes.caption};
    // The outermost pixel of the border stays visible, if there is a border. With a border of 4,
    // the fill begins at 1 and covers the inner rings that PaintFrame has drawn there, so the
    // border has to be drawn before the caption.
    const int line = std::min(sizes.border, 1);
    look::FillColour(dc, {line, line, state.width - line, bar.bottom},
                     state.active ? look::kTitle : look::kInactiveTitle);
    const COLORREF colour = state.active ? GetSysColor(COLOR_CAPTIONTEXT) : look::kInactiveTitleText;
    // Ends up at the left side of the last button, so that the title never runs beneath the
    // buttons.
    int right = bar.right;
    for (const auto& [hit, rect] : CaptionButtons(state, sizes)) {
        // The ground reaches up over the border to the line, but the sign is centred in the
        // button's own rectangle. Both therefore need different rectangles.
        const COLORREF mark = DrawButtonGround(dc, state, hit, {rect.left, line, rect.right, rect.bottom}, colour);
        DrawCaptionButton(dc, hit, rect, mark, state.style & WS_MAXIMIZE);
        right = rect.left;
    }
    RECT text = {bar.left + Scaled(6), bar.top, right - Scaled(4), bar.bottom};
    if (const RECT icon = IconRect(state, sizes); !IsRectEmpty(icon)) {
        const int size = icon.right - icon.left;
        DrawIconEx(dc, icon.left, icon.top, state.icon, size, size, 0, 0, DI_NORMAL);
        text.left = icon.right + Scaled(5);
    }
    NONCLIENTMETRICS metrics;
    SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
    const HFONT font = CreateFontIndirect(&metrics.lfCaptionFont);
    const HGDIOBJ formerFont = SelectObject(dc, font);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, colour);
    // DT_NOPREFIX draws an ampersand as it is instead of underlining the next letter. A title that
    // is too long ends in an ellipsis.
    DrawText(dc, state.text.c_str(), -1, &text, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    SelectObject(dc, formerFont);
    DeleteObject(font);
}

// Restores a maximised window that the user drags by its title, and places it so that the mouse stays over the same
// part of the title.
RECT RestoreUnderMouse(HWND handle, POINT mouse)
{
    // The maximised rectangle must be read before ShowWindow changes it, as the position of the
    // mouse is measured in it.
    RECT large;
    GetWindowRect(handle, &large);
    ShowWindow(handle, SW_RESTORE);
    RECT normal;
    GetWindowRect(handle, &normal);
    const int width = normal.right - normal.left;
    // Keeps the mouse at the same fraction of the width. With a maximised window from 0 to 1920,
    // the mouse at 1440 and a restored width of 800, left is 1440 - 1440 * 800 / 1920 = 840, so
    // the mouse is again at three quarters. The maximum prevents a division by zero.
    const int left = mouse.x - (mouse.x - large.left) * width / std::max<int>(large.right - large.left, 1);
    normal = Moved(normal, left - normal.left, large.top - normal.top);
    MoveWindow(handle, normal.left, normal.top, width, normal.bottom - normal.top, TRUE);
    // DragFrame takes this as its new starting rectangle, to which it adds the way of the mouse.
    return normal;
}

// Moves or sizes a window with the mouse until the button is released.
void DragFrame(HWND handle, int hit)
{
    // Every step is computed from this rectangle and the whole distance since the press, not from
    // the last position. Limits and changes made by the window during the drag therefore don't add
    // up.
    RECT start;
    GetWindowRect(handle, &start);
    // A maximised window can be dragged by its title, which restores it, but it cannot be sized.
    // Nothing has been captured or announced yet, so returning here leaves nothing to undo.
    if (IsZoomed(handle) && hit != HTCAPTION)
        return;
    const POINT from = ThreadQueue::Current().messagePoint; // the mouse may have moved on since then
    SetCapture(handle);
    SendMessage(handle, WM_ENTERSIZEMOVE, 0, 0);
    MINMAXINFO limits;
    limits.ptMinTrackSize = {GetSystemMetrics(SM_CXMINTRACK), GetSystemMetrics(SM_CYMINTRACK)};
    limits.ptMaxTrackSize = {32767, 32767};
    // The window may change the limits set above. They are asked for once and hold for the whole
    // drag.
    SendMessage(handle, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&limits));
    MSG message;
    bool isMovedByDesktop = false;
    // Ends as well when something else takes the capture or when no more messages come, so a lost
    // release does not keep the loop alive in those cases.
    while (GetCapture() == handle && GetInnerMessage(&message)) {
        const bool cancelled = message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE;
        if (message.message == WM_LBUTTONUP || cancelled) {
            // Escape puts the window back to the starting rectangle, while a release keeps the
            // last position. For a window that was maximised, the start is by now the restored
            // rectangle.
            if (cancelled)
                MoveWindow(handle, start.left, start.top, start.right - start.left, start.bottom - start.top, TRUE);
            break;
        }
        // Other messages are still delivered, so the program goes on working while this loop runs
        // inside of its call.
        if (message.message != WM_MOUSEMOVE) {
            TranslateMessage(&message);
            DispatchMessage(&message);
            continue;
        }
        // The desktop now places the window. The loop only waits for the end and must not move the
        // window a second time.
        if (isMovedByDesktop)
            continue;
        const int dx = message.pt.x - from.x;
        const int dy = message.pt.y - from.y;
        // A small movement during a click must not restore a maximised window or start a move by
        // the desktop. An ordinary window follows the mouse from the first pixel in the loop
        // below.
        const bool isPulled = std::max(std::abs(dx), std::abs(dy)) >= GetSystemMetrics(SM_CXDRAG);
        if (IsZoomed(handle)) {
            if (!isPulled)
                continue;
            start = RestoreUnderMouse(handle, from);
        }
        // When the user is faster than the program, the release is already waiting, and the loop would end before the
        // desktop has moved the window.
        const bool isHeld = GetAsyncKeyState(VK_LBUTTON) < 0;
        // LetUserMove starts something and is not just a question, so it has to come last in the
        // condition. If it returns false, the window is moved by the code below, and the next
        // movement tries again.
        isMovedByDesktop = hit == HTCAPTION && isPulled && isHeld && GetDisplay().LetUserMove(handle, from);
        if (isMovedByDesktop)
            continue;
        RECT rect = start;
        if (hit == HTCAPTION) {
            rect = Moved(start, dx, dy);
            // The window gets a pointer to the rectangle and may change it, for example to snap to
            // something. That is why MoveWindow comes afterwards and uses the same variable.
            SendMessage(handle, WM_MOVING, 0, reinterpret_cast<LPARAM>(&rect));
        } else {
            const bool left = hit == HTLEFT || hit == HTTOPLEFT || hit == HTBOTTOMLEFT;
            const bool right = hit == HTRIGHT || hit == HTTOPRIGHT || hit == HTBOTTOMRIGHT;
            const bool top = hit == HTTOP || hit == HTTOPLEFT || hit == HTTOPRIGHT;
            const bool bottom = hit == HTBOTTOM || hit == HTBOTTOMLEFT || hit == HTBOTTOMRIGHT;
            // The difference of the two flags is 1, 0 or -1. Pulling the left border by 20 to the
            // left gives dx = -20 and so wider = 20; for the top or bottom border alone it is 0.
            const int wider = (right - left) * dx; // the window grows where its border is pulled outwards
            const int higher = (bottom - top) * dy;
            // std::clamp requires that the upper limit is not below the lower one. The inner
            // maximum ensures this for whatever limits the window has set, and the minimum wins.
            const int width = std::clamp<int>(start.right - start.left + wider, limits.ptMinTrackSize.x,
                                              std::max(limits.ptMinTrackSize.x, limits.ptMaxTrackSize.x));
            const int height = std::clamp<int>(start.bottom - start.top + higher, limits.ptMinTrackSize.y,
                                               std::max(limits.ptMinTrackSize.y, limits.ptMaxTrackSize.y));
            // The side opposite to the pulled one stays where it is. If the width stops at a
            // limit, the window stops growing or shrinking instead of being pushed along.
            if (left)
                rect.left = rect.right - width;
            else
                rect.right = rect.left + width;
            if (top)
                rect.top = rect.bottom - height;
            else
                rect.bottom = rect.top + height;
            // The numbers 1 to 8 stand for left, right, top, top-left and so on, in the order of the hit codes.
            SendMessage(handle, WM_SIZING, static_cast<WPARAM>(hit - HTLEFT + 1), reinterpret_cast<LPARAM>(&rect));
        }
        MoveWindow(handle, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top, TRUE);
    }
    ReleaseCapture();
    // Matches WM_ENTERSIZEMOVE and is reached from every way out of the loop.
    SendMessage(handle, WM_EXITSIZEMOVE, 0, 0);
}

void ReportScroll(HWND handle, int bar, int code, int position)
{
    {
        // The inner block ends the lock before SendMessage runs the window's own code.
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (window && window->bars)
            window->bars[bar].nTrackPos = position;
    }
    // The message only has room for the low 16 bits of the position: 70000 arrives as 4464. The
    // full number is in nTrackPos, which therefore has to be stored before the message is sent.
    const WPARAM word = MAKEWPARAM(code, position);
    SendMessage(handle, bar == SB_VERT ? WM_VSCROLL : WM_HSCROLL, word, 0);
}

} // namespace

// --- Sizes ----------------------------------------------------------------------------------------------------------

BOOL AdjustWindowRectEx(RECT* rect, DWORD style, BOOL menu, DWORD exStyle)
{
    if (!rect)
        return FALSE;
    // There is no window to ask here, so a missing WS_CHILD stands for top-level, and the caller's
    // flag stands for the menu. Scroll bars are not included.
    const FrameSizes sizes = SizesOf(style, exStyle, !(style & WS_CHILD));
    const int around = sizes.border + sizes.edge;
    rect->left -= around;
    rect->top -= around + sizes.caption + (menu ? GetSystemMetrics(SM_CYMENU) : 0);
    rect->right += around;
    rect->bottom += around;
    return TRUE;
}

// Cuts off the same parts that PaintFrame draws. The rectangle stays unchanged if the window does
// not exist.
void ShrinkToClient(HWND handle, RECT& rect)
{
    FrameState state;
    if (!ReadState(handle, state))
        return;
    // A minimised top-level window has an empty client area at its upper left corner.
    if (state.topLevel && state.style & WS_MINIMIZE) {
        rect = {rect.left, rect.top, rect.left, rect.top};
        return;
    }
    const FrameSizes sizes = SizesOf(state);
    const int around = sizes.border + sizes.edge;
    rect.left += around;
    rect.top += sizes.Top() + sizes.edge;
    rect.right -= around;
    rect.bottom -= around;
    if (state.style & WS_VSCROLL)
        rect.right -= GetSystemMetrics(SM_CXVSCROLL);
    if (state.style & WS_HSCROLL)
        rect.bottom -= GetSystemMetrics(SM_CYHSCROLL);
    // In a very small window the frame can be larger than the window. With 10 pixels left and a
    // bar of 17, right would lie 7 before left, so the area becomes empty instead of negative.
    rect.right = std::max(rect.right, rect.left);
    rect.bottom = std::max(rect.bottom, rect.top);
}

bool WindowBarRect(HWND handle, int bar, RECT& rect)
{
    FrameState state;
    if (!ReadState(handle, state) || !(state.style & (bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL)))
        return false;
    // The bars lie directly beside the client area, in the strips that ShrinkToClient takes away.
    // Starting from the client rectangle keeps them inside the border and the edge.
    rect = state.client;
    if (bar == SB_VERT) {
        rect.left = rect.right;
        rect.right += GetSystemMetrics(SM_CXVSCROLL);
    } else {
        rect.top = rect.bottom;
        rect.bottom += GetSystemMetrics(SM_CYHSCROLL);
    }
    return true;
}

// --- Looks ----------------------------------------------------------------------------------------------------------

static void PaintScrollBars(HWND handle, HDC dc, const FrameState& state)
{
    for (const int bar : {SB_HORZ, SB_VERT}) {
        RECT place;
        const bool isHot = state.hotPart == (bar == SB_VERT ? HTVSCROLL : HTHSCROLL);
        if (WindowBarRect(handle, bar, place))
            DrawScrollBar(dc, place, bar == SB_VERT, GetScrollInfo(handle, bar), true, isHot ? kBarIsHot : -1);
    }
    // With both bars, a square at the lower right belongs to neither and would keep its old
    // content if it were not filled.
    if (state.style & WS_VSCROLL && state.style & WS_HSCROLL) {
        const RECT corner = {state.client.right, state.client.bottom,
                             state.client.right + GetSystemMetrics(SM_CXVSCROLL),
                             state.client.bottom + GetSystemMetrics(SM_CYHSCROLL)};
        FillRect(dc, &corner, GetSysColorBrush(COLOR_BTNFACE));
    }
}

// Each part is drawn inside the one before, from the border to the scroll bars.
void PaintFrame(HWND handle, HDC dc)
{
    FrameState state;
    if (!ReadState(handle, state))
        return;
    const FrameSizes sizes = SizesOf(state);
    RECT rect = {0, 0, state.width, state.height};
    // A disabled window shows this even if it has the focus. The colour is used for the border of
    // child windows and for the outer line of the edge.
    const COLORREF field = state.style & WS_DISABLED ? look::kDisabledField
                           : state.hasFocus          ? look::kAccent
                                                     : look::kField;
    if (sizes.border) {
        SetDCBrushColor(dc, state.topLevel ? GetSysColor(COLOR_WINDOWFRAME) : field);
        FrameRect(dc, &rect, GetStockObject(DC_BRUSH));
        // The first pixel is the line around the window, the others are filled ring by ring. A
        // border of 4 is one line and three rings, and the step after the loop brings the
        // rectangle to the inside of the border.
        for (int i = 1; i < sizes.border; ++i) {
            InflateRect(&rect, -1, -1);
            FrameRect(dc, &rect, GetSysColorBrush(COLOR_BTNFACE));
        }
        InflateRect(&rect, -1, -1);
    }
    if (sizes.caption) {
        DrawCaption(dc, state, sizes);
        rect.top += sizes.caption;
    }
    if (sizes.menu) {
        MenuOfFrames().draw(handle, dc, MenuRow(state, sizes));
        rect.top += sizes.menu;
    }
    // The edge is drawn as two lines: the outer one shows the focus, the inner one has the colour
    // of the background and looks like part of the field.
    if (sizes.edge) {
        SetDCBrushColor(dc, field);
        FrameRect(dc, &rect, GetStockObject(DC_BRUSH));
        InflateRect(&rect, -1, -1);
        FrameRect(dc, &rect, GetSysColorBrush(state.style & WS_DISABLED ? COLOR_BTNFACE : COLOR_WINDOW));
    }
    PaintScrollBars(handle, dc, state);
}

// --- Hits and presses -----------------------------------------------------------------------------------------------

void HighlightFrame(HWND handle, int hit)
{
    // Only these parts look different under the mouse. Any other hit is treated like no window, so
    // moving across the title or the border removes the highlight.
    static constexpr int kParts[] = {HTCLOSE, HTMAXBUTTON, HTMINBUTTON, HTHSCROLL, HTVSCROLL};
    if (!handle || std::ranges::find(kParts, hit) == std::end(kParts))
        handle = hit = 0;
    const TreeLock lock;
    InputState& input = Input();
    // Without a change nothing is marked, which avoids drawing the frame again for movements
    // within one part.
    if (input.hotFrame == handle && input.hotPart == hit)
        return;
    const HWND former = std::exchange(input.hotFrame, handle);
    input.hotPart = hit;
    // Both the window that loses the highlight and the one that gets it need new frames. If they
    // are the same, the second entry becomes 0, so the window is not marked twice.
    for (const HWND changed : {former, former == handle ? 0 : handle})
        if (Window* window = FindWindowObject(changed))
            MarkFrame(window);
}

int HitFrame(HWND handle, POINT point)
{
    FrameState state;
    RECT place;
    if (!ReadState(handle, state) || !GetWindowRect(handle, &place))
        return HTNOWHERE;
    // The point comes in screen coordinates, but the parts are kept relative to the window.
    const POINT at = {point.x - place.left, point.y - place.top};
    if (!PtInRect(&place, point))
        return HTNOWHERE;
    if (PtInRect(&state.client, at))
        return HTCLIENT;
    RECT bar;
    if (WindowBarRect(handle, SB_VERT, bar) && PtInRect(&bar, at))
        return HTVSCROLL;
    if (WindowBarRect(handle, SB_HORZ, bar) && PtInRect(&bar, at))
        return HTHSCROLL;
    // Child windows have neither a caption nor borders for sizing, so whatever is left is border.
    if (!state.topLevel)
        return HTBORDER;
    const FrameSizes sizes = SizesOf(state);
    if (state.style & WS_THICKFRAME && !(state.style & WS_MAXIMIZE)) {
        // Near a corner, both edges can be dragged.
        const int corner = sizes.border + sizes.caption / 2;
        const bool left = at.x < sizes.border;
        const bool right = at.x >= state.width - sizes.border;
        const bool top = at.y < sizes.border;
        const bool bottom = at.y >= state.height - sizes.border;
        const bool nearLeft = at.x < corner;
        const bool nearRight = at.x >= state.width - corner;
        const bool nearTop = at.y < corner;
        const bool nearBottom = at.y >= state.height - corner;
        // The mouse must be on one border and near the other. With a border of 4 and a caption of
        // 30, near means less than 4 + 30 / 2 = 19: the point (2, 15) hits the top-left corner,
        // (2, 30) only the left side. Corners are tested before the plain sides, which would
        // otherwise take these points.
        if ((top && nearLeft) || (left && nearTop))
            return HTTOPLEFT;
        if ((top && nearRight) || (right && nearTop))
            return HTTOPRIGHT;
        if ((bottom && nearLeft) || (left && nearBottom))
            return HTBOTTOMLEFT;
        if ((bottom && nearRight) || (right && nearBottom))
            return HTBOTTOMRIGHT;
        if (left || right)
            return left ? HTLEFT : HTRIGHT;
        if (top || bottom)
            return top ? HTTOP : HTBOTTOM;
    }
    // Tested after the borders, so the sizing border wins where they meet. A maximised window
    // skips that test, and its buttons reach to the corner of the screen.
    for (const auto& [hit, rect] : CaptionButtons(state, sizes))
        if (PtInRect(&rect, at))
            return hit;
    const RECT icon = IconRect(state, sizes);
    const RECT menu = MenuRow(state, sizes);
    if (PtInRect(&icon, at))
        return HTSYSMENU;
    if (PtInRect(&menu, at))
        return HTMENU;
    return at.y >= sizes.border && at.y < sizes.border + sizes.caption ? HTCAPTION : HTBORDER;
}

// Most presses become WM_SYSCOMMAND instead of being carried out here, so the window can handle or
// refuse them before RunSystemCommand acts.
void PressFrame(HWND handle, int hit, POINT point)
{
    if (hit == HTCAPTION) {
        SendMessage(handle, WM_SYSCOMMAND, SC_MOVE, PointWord(point));
    } else if (hit >= HTLEFT && hit <= HTBOTTOMRIGHT) {
        // Puts the edge into the low four bits, from 1 for HTLEFT to 8 for HTBOTTOMRIGHT.
        // RunSystemCommand turns it back: HTRIGHT becomes 2, and HTLEFT + 2 - 1 is HTRIGHT again.
        SendMessage(handle, WM_SYSCOMMAND, SC_SIZE | static_cast<WPARAM>(hit - HTLEFT + 1), PointWord(point));
    } else if (hit == HTSYSMENU || hit == HTMENU) {
        SendMessage(handle, WM_SYSCOMMAND, SC_MOUSEMENU | static_cast<WPARAM>(hit), PointWord(point));
    } else if (hit == HTVSCROLL || hit == HTHSCROLL) {
        const int bar = hit == HTVSCROLL ? SB_VERT : SB_HORZ;
        RECT rect;
        RECT place;
        // The bar is relative to the window while the point is on the screen, so the rectangle is
        // moved by the window's position before tracking.
        if (WindowBarRect(handle, bar, rect) && GetWindowRect(handle, &place))
            TrackScrollBar(handle, Moved(rect, place.left, place.top), bar == SB_VERT, point, bar,
                           [=](int code, int position) { ReportScroll(handle, bar, code, position); });
    } else if (hit == HTCLOSE || hit == HTMAXBUTTON || hit == HTMINBUTTON) {
        // The button only works when the mouse is released over it.
        SetCapture(handle);
        MSG message;
        const auto isReleased = [&message] { // the release may belong to a click that began before this one
            return message.message == WM_LBUTTONUP || message.message == WM_NCLBUTTONUP;
        };
        while (GetCapture() == handle && GetInnerMessage(&message) && !isReleased()) {
            TranslateMessage(&message);
            DispatchMessage(&message);
            // Without this check the loop would wait for a release that has already been taken out
            // of the queue.
            if (GetKeyState(VK_LBUTTON) >= 0)
                break; // the release was handled by a message loop inside of that message
        }
        ReleaseCapture();
        // Sliding off the button before releasing cancels the click, as does losing the capture.
        // The hit test is made anew because the window may have moved or changed meanwhile.
        if (!isReleased() || HitFrame(handle, message.pt) != hit)
            return;
        const WPARAM command = hit == HTCLOSE       ? SC_CLOSE
                               : hit == HTMINBUTTON ? SC_MINIMIZE
                               : IsZoomed(handle)   ? SC_RESTORE
                                                    : SC_MAXIMIZE;
        SendMessage(handle, WM_SYSCOMMAND, command, 0);
    }
}

// Follows the owners upwards and returns 0 if neither the window nor any owner has a full caption.
HWND FindTitledWindow(HWND handle)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    while (window && (window->style & WS_CAPTION) != WS_CAPTION)
        window = FindWindowObject(window->owner);
    return window ? window->handle : 0;
}

void SetFrameMenu(const FrameMenu& menu)
{
    // Replaces all three functions at once. Those that the other module has not set keep their
    // defaults, which do nothing.
    MenuOfFrames() = menu;
}

void RunSystemCommand(HWND handle, WPARAM command, LPARAM lParam)
{
    // The low four bits contain the edge.
    const int extra = static_cast<int>(command & 0xF);
    // Splits the command into its kind and its extra bits. SC_SIZE with 6 is 0xF006: the kind is
    // 0xF000 and the edge 6, which gives HTLEFT + 5, the bottom border.
    switch (command & 0xFFF0) {
    case SC_CLOSE: SendMessage(handle, WM_CLOSE, 0, 0); break;
    case SC_MINIMIZE: ShowWindow(handle, SW_MINIMIZE); break;
    case SC_MAXIMIZE: ShowWindow(handle, SW_SHOWMAXIMIZED); break;
    case SC_RESTORE: ShowWindow(handle, SW_RESTORE); break;
    case SC_MOVE: DragFrame(handle, HTCAPTION); break;
    case SC_SIZE:
        // SC_SIZE without a valid edge is ignored, as there would be no border to drag.
        if (extra >= 1 && extra <= 8)
            DragFrame(handle, HTLEFT + extra - 1);
        break;
    case SC_MOUSEMENU:
    // The command is passed on whole, because its low bits still tell which part was pressed.
    case SC_KEYMENU: MenuOfFrames().open(handle, command, lParam); break;
    default: break;
    }
}

} // namespace platform
