// Internal: the base class of all controls. A control is an object that handles the messages of one window.
#pragma once

#include "platform/controls/controls.h"
#include "platform/draw/gdi.h"
#include "platform/draw/objects.h"
#include "platform/draw/text.h"
#include "platform/draw/typeface.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"

#include <string>
#include <utility>

namespace platform {

// The object is created with the first message of its window and deleted after the last one. Handlers notify the
// parent, and the parent may destroy the window then. So the object stays until its outermost handler has returned, and
// operations on the destroyed window do nothing.
class Control
{
public:
    explicit Control(HWND window)
        : mWindow(window)
    {
    }
    virtual ~Control() = default;
    Control(const Control&) = delete;
    Control& operator=(const Control&) = delete;

    template <class C> static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
    {
        Control* control = Of(window);
        if (!control) {
            if (message == WM_NCDESTROY)
                return DefWindowProc(window, message, wParam, lParam);
            control = new C(window);
            Keep(control);
        }
        return control->Handle(message, wParam, lParam);
    }
    // Returns null when the window is no control, or has not received a message yet.
    static Control* Of(HWND window);

    HWND Handle() const { return mWindow; }
    // Sets the window that gets the notifications in place of the parent, for parts of larger controls.
    void ReportTo(HWND window) { mListener = window; }

protected:
    // The base handles the messages that all controls handle alike, and passes the others to the default procedure.
    virtual LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam);
    // Draws the whole client area, at the context's origin. It must change nothing but pixels, because it also draws
    // into pictures.
    virtual void Draw(HDC dc, const RECT& client) = 0;

    LRESULT Default(UINT message, WPARAM wParam, LPARAM lParam)
    {
        return DefWindowProc(mWindow, message, wParam, lParam);
    }
    bool IsGone() const { return mbGone; }

    DWORD Style() const { return static_cast<DWORD>(GetWindowLong(mWindow, GWL_STYLE)); }
    bool IsEnabled() const { return !(Style() & WS_DISABLED); }
    bool HasFocus() const { return GetFocus() == mWindow; }
    RECT ClientRect() const;
    void Invalidate(const RECT* rect = nullptr) const { InvalidateRect(mWindow, rect, FALSE); }
    HFONT CurrentFont() const { return mFont ? mFont : static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)); }

    HWND Listener() const { return mListener ? mListener : GetParent(mWindow); }
    bool IsPart() const { return mListener != 0; }

    std::u16string StoredText() const; // the text as the default procedure stores it
    // Uses grey text for a disabled control, unless its parent has chosen another colour.
    void UseStateColour(HDC dc) const;

    // Sends WM_COMMAND to the parent.
    LRESULT Notify(UINT code) const;
    // Fills in the header and sends WM_NOTIFY to the parent.
    LRESULT Notify(NMHDR& header, UINT code) const;
    // Lets the owner draw the control, or one of its items; `kind` is an ODT_ value.
    void AskOwnerToDraw(HDC dc, const RECT& rect, UINT kind, UINT state, int item = 0, LPARAM data = 0) const;
    // Asks the parent for the colours of this control and sets them in the context. Returns the brush for the
    // background.
    HBRUSH AskColours(HDC dc, UINT message) const;

    HWND mWindow;
    HFONT mFont = 0;
    HWND mListener = 0;

private:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);
    void Paint(HDC given);
    static void Keep(Control* control);

    int mDepth = 0;
    bool mbGone = false;
};

// Selects an object into a context for the lifetime of this one.
class Selected
{
public:
    Selected(HDC dc, HGDIOBJ object)
        : mDC(dc)
        , mFormer(SelectObject(dc, object))
    {
    }
    ~Selected() { SelectObject(mDC, mFormer); }
    Selected(const Selected&) = delete;
    Selected& operator=(const Selected&) = delete;

private:
    HDC mDC;
    HGDIOBJ mFormer;
};

// Measures text in a font without a drawing context. A deleted font is replaced by the default font.
class FontMeasure
{
public:
    explicit FontMeasure(HFONT font);
    int Width(std::u16string_view text) const { return mFace->Width(text); }
    int Width(char16_t character) const { return mFace->Width(character); }
    int CaretAt(std::u16string_view text, size_t place) const { return mFace->CaretAt(text, place); }
    size_t PlaceAt(std::u16string_view text, int x) const { return mFace->PlaceAt(text, x); }
    std::vector<std::pair<int, int>> Covered(std::u16string_view text, size_t from, size_t to) const
    {
        return mFace->Covered(text, from, to);
    }
    int Height() const { return mFace->Height(); }
    int Average() const { return mFace->AverageWidth(); }

private:
    std::shared_ptr<Font> mFont;
    const Typeface* mFace;
};

// Copies a text into the buffer of a message and returns its length. TextAt reads the text of a message.
LRESULT CopyText(std::u16string_view text, LPARAM buffer, size_t size);
inline std::u16string_view TextAt(LPARAM text)
{
    return text ? std::u16string_view(reinterpret_cast<const WCHAR*>(text)) : std::u16string_view();
}

} // namespace platform
