/*
 * Connects windows with their control objects and does the work that controls share: painting,
 * notifying the parent and asking it for colours. A message reaches Handle, which passes it to the
 * virtual OnMessage; WM_PAINT goes on through Paint to Draw. Handle also decides when the object
 * dies. The link from window to object is read and changed under the tree lock.
 */
#include "platform/controls/control.h"

#include "platform/system/system_values.h"
#include "platform/window/tree.h"

namespace platform {

// The lock covers the lookup and the reading of the pointer, not what the caller does with the
// object later.
Control* Control::Of(HWND window)
{
    const TreeLock lock;
    const Window* found = FindWindowObject(window);
    return found ? static_cast<Control*>(found->control) : nullptr;
}

// If the window has already gone, the new object is marked so that Handle deletes it after this
// first message.
void Control::Keep(Control* control)
{
    const TreeLock lock;
    if (Window* window = FindWindowObject(control->mWindow))
        window->control = control;
    else
        control->mbGone = true;
}

// Counts nested calls. If a handler at depth 1 notifies the parent and the parent destroys the
// window, WM_NCDESTROY runs at depth 2 and only sets the mark. The object is deleted when the
// count is back at 0.
LRESULT Control::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    ++mDepth;
    const LRESULT result = OnMessage(message, wParam, lParam);
    // The link is cut after OnMessage, so the control can still clean up in this message.
    if (message == WM_NCDESTROY) {
        const TreeLock lock;
        if (Window* window = FindWindowObject(mWindow))
            window->control = nullptr;
        mbGone = true;
    }
    // From here on no member may be touched; the result is a local variable for that reason.
    if (--mDepth == 0 && mbGone)
        delete this;
    return result;
}

LRESULT Control::OnMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_PAINT: Paint(static_cast<HDC>(wParam)); return 0;
    case WM_ERASEBKGND: return 1; // the whole area is painted anyway
    case WM_SETFONT:
        mFont = static_cast<HFONT>(wParam);
        if (lParam)
            Invalidate();
        return 0;
    case WM_GETFONT: return mFont;
    case WM_SETTEXT: {
        const LRESULT result = Default(message, wParam, lParam);
        Invalidate();
        return result;
    }
    default: return Default(message, wParam, lParam);
    }
}

void Control::Paint(HDC given)
{
    // A caller's context gets the whole client area and its state back afterwards. The update
    // region stays as it is, since BeginPaint is not called.
    if (given) {
        const int saved = SaveDC(given);
        Draw(given, ClientRect());
        RestoreDC(given, saved);
        return;
    }
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(mWindow, &paint);
    if (dc && !IsRectEmpty(&paint.rcPaint))
        Draw(dc, ClientRect());
    EndPaint(mWindow, &paint);
}

RECT Control::ClientRect() const
{
    RECT client;
    GetClientRect(mWindow, &client);
    return client;
}

std::u16string Control::StoredText() const
{
    const TreeLock lock;
    const Window* window = FindWindowObject(mWindow);
    return window ? window->text : std::u16string();
}

void Control::UseStateColour(HDC dc) const
{
    // A colour other than the system's window text must have been chosen by the parent, and is
    // kept.
    if (!IsEnabled() && GetTextColor(dc) == GetSysColor(COLOR_WINDOWTEXT))
        SetTextColor(dc, GetSysColor(COLOR_GRAYTEXT));
}

LRESULT Control::Notify(UINT code) const
{
    const WPARAM id = LOWORD(GetDlgCtrlID(mWindow));
    // The id is in the low word and the code in the high word: id 5 with code 9 gives 0x90005.
    return SendMessage(Listener(), WM_COMMAND, id | WPARAM{code} << 16, mWindow);
}

LRESULT Control::Notify(NMHDR& header, UINT code) const
{
    header.hwndFrom = mWindow;
    header.idFrom = static_cast<ULONG_PTR>(GetDlgCtrlID(mWindow));
    header.code = code;
    return SendMessage(Listener(), WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}

void Control::AskOwnerToDraw(HDC dc, const RECT& rect, UINT kind, UINT state, int item, LPARAM data) const
{
    DRAWITEMSTRUCT request;
    request.CtlType = kind;
    request.CtlID = static_cast<UINT>(GetDlgCtrlID(mWindow));
    // An item of -1, for no item, arrives at the owner as the highest UINT.
    request.itemID = static_cast<UINT>(item);
    request.itemAction = ODA_DRAWENTIRE;
    request.itemState = state | (IsEnabled() ? 0 : ODS_DISABLED);
    request.hwndItem = mWindow;
    request.hDC = dc;
    request.rcItem = rect;
    request.itemData = static_cast<ULONG_PTR>(data);
    SendMessage(Listener(), WM_DRAWITEM, request.CtlID, reinterpret_cast<LPARAM>(&request));
}

HBRUSH Control::AskColours(HDC dc, UINT message) const
{
    const HWND parent = Listener();
    // A parent that returns no brush leaves the choice to the default procedure, which sets the
    // usual colours.
    LRESULT brush = SendMessage(parent, message, dc, mWindow);
    if (!brush)
        brush = DefWindowProc(parent, message, dc, mWindow);
    return static_cast<HBRUSH>(brush);
}

FontMeasure::FontMeasure(HFONT font)
    : mFont(FindGdiObject<Font>(font))
{
    if (!mFont)
        mFont = FindGdiObject<Font>(GetStockObject(DEFAULT_GUI_FONT));
    mFace = &InUse(mFont->typeface);
}

LRESULT CopyText(std::u16string_view text, LPARAM buffer, size_t size)
{
    auto* target = reinterpret_cast<WCHAR*>(buffer);
    if (!target || size == 0)
        return 0;
    // The size includes the final zero: "Hello" with a size of 4 is stored as "Hel", and the
    // result is 3.
    const size_t count = text.copy(target, size - 1);
    target[count] = 0;
    return static_cast<LRESULT>(count);
}

} // namespace platform
