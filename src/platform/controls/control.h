// Inside of this folder: what all controls have in common. A control is an object that gets the messages of one window.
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

// The object is made with the first message of its window and goes after the last one. Handlers tell the parent what
// happens, and the parent may destroy the window at any time: the object stays until its outermost handler returns, and
// operations on the dead window do nothing.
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
    // Null when the window is no control, or has heard nothing yet.
    static Control* Of(HWND window);

    HWND Handle() const { return mWindow; }
    // Another window than the parent hears of this control: for parts of larger controls.
    void ReportTo(HWND window) { mListener = window; }

protected:
    // The base answers what every control answers alike; the rest goes to the default procedure.
    virtual LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam);
    // The whole client area, at the context's origin. Must not change anything but pixels.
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

    std::u16string StoredText() const; // as the default procedure keeps it
    // Grey for a disabled control whose parent did not choose another colour.
    void UseStateColour(HDC dc) const;

    // WM_COMMAND to the parent.
    LRESULT Notify(UINT code) const;
    // WM_NOTIFY to the parent; fills in the header.
    LRESULT Notify(NMHDR& header, UINT code) const;
    // Asks the parent for the colours of this control, sets them in the context and answers the brush of the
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

// An object that is selected as long as this lives.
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

// What a font measures, without a context. A dead font measures like the default one.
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

// A text as a message brings it in or takes it out.
LRESULT CopyText(std::u16string_view text, LPARAM buffer, size_t size);
inline std::u16string_view TextAt(LPARAM text)
{
    return text ? std::u16string_view(reinterpret_cast<const WCHAR*>(text)) : std::u16string_view();
}

} // namespace platform
