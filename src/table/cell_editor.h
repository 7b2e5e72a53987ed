// What all editors over cells share: the colours of the cell, the keys that end an edit, and that the focus went
// elsewhere.
#pragma once

#include "table/grid.h"

#include "graphics/drawing/shared_objects.h"

namespace client {

template <class Control> class T_CellEditor : public Control
{
public:
    explicit T_CellEditor(C_Gui_Table& table)
        : mTable(table)
    {
    }

    // Keys may still be on their way when an edit ends.
    bool IsInUse() const { return mTable.GetEditorWindow() == this; }

protected:
    void BeginUse(C_Gui_TabStamp& stamp, const C_Gui_TabField& cell)
    {
        mStamp = &stamp;
        mTable.GetEdit().SetWindow(this); // the table knows it when the focus comes
        mTable.GetCellColors(&stamp, &cell, mTextColour, mBackColour);
        mbKeyTaken = false;
    }

    // False: the value was refused, and the edit goes on.
    bool End(bool apply)
    {
        if (!mTable.EndCellEdit(apply, mTable.m_hWnd))
            return false;
        mTable.SetFocus();
        return true;
    }

    bool EndByCharacter(UINT character)
    {
        if (character != VK_TAB && character != VK_RETURN && character != VK_ESCAPE)
            return false;
        if (End(character != VK_ESCAPE) && character == VK_TAB)
            mTable.MoveByKey(VK_TAB);
        return true;
    }

    void OnKillFocus(CWnd* next) override
    {
        Control::OnKillFocus(next);
        if (next != &mTable)
            mTable.GetEdit().OnKillFocus(next ? next->m_hWnd : 0);
    }

    HBRUSH OnReflectedCtlColor(CDC* dc, UINT) override
    {
        SetTextColor(*dc, mTextColour);
        SetBkColor(*dc, mBackColour);
        return mBrush.Get(mBackColour);
    }

    C_Gui_Table& mTable;
    C_Gui_TabStamp* mStamp = nullptr;
    bool mbKeyTaken = false; // by a list or calendar, with the character that follows

private:
    COLORREF mTextColour = 0;
    COLORREF mBackColour = 0xFFFFFF;
    SharedBrush mBrush;
};

} // namespace client
