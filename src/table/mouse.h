// What the mouse does to a table: which cell is under it, what a press and its release do there, and how the cursor
// looks. Over the captions, the header does that.
#pragma once

#include "table/selection.h"

#include "platform/framework/wnd.h"

namespace client {

class C_Gui_TabMouse
{
public:
    explicit C_Gui_TabMouse(C_Gui_Table& table)
        : mTable(table)
    {
    }

    CPoint GetPoint() const;                               // where the mouse is, in coordinates of the table
    const S_GridPlace& GetHotCell() const { return mHot; } // the cell under the mouse
    void UpdateHotCell();

    void OnMove(UINT flags, const CPoint& point);
    void OnLeftDown(UINT flags, const CPoint& point);
    void OnLeftUp(UINT flags, const CPoint& point);
    void OnDoubleClick(UINT flags, const CPoint& point);
    void OnRightDown(const CPoint& point);
    void ForgetPress() { mbPressed = false; } // its release does nothing
    // The first of two quick clicks may open an editor, which gets only the second one.
    bool IsSecondClick(const CPoint& point) const;
    void OnTimer(UINT_PTR id);

    void SetTableCursor(HCURSOR cursor); // shown while the mouse is over the table; 0: the usual one
    void SetCursorShape(UINT id);        // `id` names a cursor of the system
    void HoldCursor(); // the mouse may leave without another message, so the cursor stays only a while
    bool ShowCursor(CWnd* window) const; // false: the usual one

private:
    bool IsInHeader(const CPoint& point) const;
    int32_t ColumnAt(const CPoint& point) const;
    bool IsOnCellButton(const C_Gui_TabField* cell, const CPoint& point) const;
    // Handles the button of the current cell. Returns true while it is pressed.
    bool TrackCellButton(const CPoint& point, bool keep, bool release);
    bool PressCell(const CPoint& point); // true: it takes the mouse until the button comes up
    void ReleaseCell();
    bool IsOnGroupMarker(const C_Gui_TabField* cell, const CPoint& point) const;
    int32_t FindClickedRow(const CPoint& point) const;

    C_Gui_Table& mTable;
    S_GridPlace mHot;
    CPoint mPressPoint;
    DWORD mPressTime = 0;
    HCURSOR mCursor = 0;
    bool mbPressed = false;     // the mouse button was pressed in the table
    bool mbEditByClick = false; // the press has begun an edit, or begins none
    bool mbCellPressed = false;
};

} // namespace client
