// The list that drops down under a field. The field keeps the keyboard and passes on the keys that are meant for the
// list.
#pragma once

#include "gui/drop_window.h"
#include "gui/moved_rows.h"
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
    // Whether a press on the field that closes the list also acts there, as it does elsewhere.
    virtual bool LetsPressThrough(const POINT& /*onScreen*/) { return false; }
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
    bool opensByClick = true; // the click that closes the list does not open it again
    SIZE size{};              // 0: as large as the texts need; otherwise the user can change it
};

class C_Gui_DropList : public C_Gui_DropWindow
{
public:
    explicit C_Gui_DropList(I_Gui_DropListOwner& owner)
        : mOwner(owner)
    {
    }

    // `anchor` is the field on the screen. `pressed`: the mouse button is still down; releasing it chooses nothing.
    bool Open(const RECT& anchor, const S_DropListLook& look, bool pressed);

    // Called when the owner's items changed. The highlighted text stays highlighted if it is still there. False:
    // nothing is highlighted.
    bool ShowNewItems();

    int32_t GetHighlighted() const { return mHighlighted; }
    void Highlight(int32_t index); // -1: nothing
    void MoveHighlight(int32_t rows);
    int32_t GetPage() const { return std::max(ClientRect().Height() / mRowHeight, 1); }
    void Wheel(int32_t delta);

    // Highlights the item with this text and returns it. Without one, scrolls to the first item that shares the longest
    // beginning with the text, and returns that item if one of the two texts begins with all of the other; else -1.
    int32_t ShowText(std::u16string_view text);
    // Highlights an item that begins with the letters typed so far, and returns it; -1: there is none.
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
    void SetTop(int32_t top);
    void ScrollTo(int32_t top); // by the user's input
    void ScrollToThumb(int32_t y);
    int32_t RowAt(const POINT& point) const; // -1 beside the rows
    S_ListRows GetRows() const;

    I_Gui_DropListOwner& mOwner;
    C_Gui_TypeAhead mTypeAhead;
    S_DropListLook mLook;
    POINT mLastMouse{}; // on the screen; rows are highlighted only when the mouse itself has moved
    int32_t mRowHeight = 16;
    int32_t mTop = 0;
    int32_t mHighlighted = -1;
    C_MovedRows mItems;        // those that the user sees
    int32_t mThumbOffset = -1; // where the mouse holds the thumb, from its top; -1: it is not dragged
    int32_t mWheelRest = 0;
    bool mbIgnoresRelease = false;
    bool mbResizing = false;
};

} // namespace client
