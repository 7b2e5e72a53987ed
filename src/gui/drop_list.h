// The list that drops down under a field, which hands over the keys that are meant for it. Only the rows that are seen
// are asked for their texts.
#pragma once

#include "gui/drop_window.h"
#include "gui/type_ahead.h"

#include "platform/system/system_values.h"

namespace client {

class I_Gui_DropListOwner
{
public:
    virtual ~I_Gui_DropListOwner() = default;

    virtual int32_t GetItemCount() const = 0;
    virtual C_StringU GetItemText(int32_t index) const = 0;
    virtual void OnItemChosen(int32_t index) = 0; // the list has closed
    virtual void OnListClosed() {}
    virtual bool LetsPressThrough(const POINT& /*onScreen*/) { return false; } // one that has closed the list
    virtual void DrawItemPicture(HDC /*dc*/, int32_t /*index*/, const POINT& /*place*/) const {}
    virtual void OnListResized(const SIZE& /*size*/) {} // by the user
};

struct S_DropListLook
{
    HFONT font = 0;
    COLORREF fore = 0;
    COLORREF back = 0xFFFFFF;
    COLORREF frame = 0;
    int32_t rows = 7; // seen at once
    COLORREF chosen = GetSysColor(COLOR_HIGHLIGHT);
    COLORREF chosenText = GetSysColor(COLOR_HIGHLIGHTTEXT);
    int32_t pictureWidth = 0; // beside the texts
    bool opensByClick = true; // the one that closes it does not open it again
    SIZE size{};              // given: the user may change it; else as the texts need
};

class C_Gui_DropList : public C_Gui_DropWindow
{
public:
    explicit C_Gui_DropList(I_Gui_DropListOwner& owner)
        : mOwner(owner)
    {
    }

    // Below that place on the screen. `pressed`: the mouse button is still down, and chooses nothing when it comes up.
    bool Open(const RECT& anchor, const S_DropListLook& look, bool pressed);

    // The owner has others now. What was highlighted stays so when it is among them; false: nothing is.
    bool ShowNewItems();

    int32_t GetHighlighted() const { return mHighlighted; }
    void Highlight(int32_t index); // -1: nothing
    void MoveHighlight(int32_t rows);
    int32_t GetPage() const { return std::max(ClientRect().Height() / mRowHeight, 1); }
    void Wheel(int32_t delta);

    // The entry with this text is highlighted, else the first one that begins like it as far as possible is brought
    // into view. Answers that when the one begins with all of the other; -1 otherwise.
    int32_t ShowText(std::u16string_view text);
    // Highlights what begins with the letters typed so far, and answers it; -1 without one.
    int32_t TypeAhead(char16_t character);
    const C_StringU& GetTypedText() const { return mTypeAhead.GetText(); }

protected:
    void OnPaint() override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override;

private:
    SIZE GetDropSize() const override;
    bool IsOnGrip(const POINT& point) const;
    void ResizeTo(const POINT& corner);
    void OnClosed() override { mOwner.OnListClosed(); }
    bool LetsPressThrough(const POINT& onScreen) override { return mOwner.LetsPressThrough(onScreen); }

    int32_t MeasureWidth() const;
    bool HasBar() const { return mOwner.GetItemCount() > (mLook.size.cx ? GetPage() : mLook.rows); }
    RECT GetThumb() const; // empty without a scroll bar
    void ScrollTo(int32_t top);
    void ScrollToThumb(int32_t y);
    int32_t RowAt(const POINT& point) const; // -1 beside the rows

    I_Gui_DropListOwner& mOwner;
    C_Gui_TypeAhead mTypeAhead;
    S_DropListLook mLook;
    POINT mLastMouse{}; // on the screen; a list that moves under the mouse changes nothing
    int32_t mRowHeight = 16;
    int32_t mTop = 0;
    int32_t mHighlighted = -1;
    C_StringU mHighlightedText;
    int32_t mThumbOffset = -1; // while the thumb is dragged
    int32_t mWheelRest = 0;
    bool mbIgnoresRelease = false;
    bool mbResizing = false;
};

} // namespace client
