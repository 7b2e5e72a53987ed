// What all editors over cells share: the colours of the cell, the keys that end an edit or belong to its list, the
// wheel, and what happens when the focus leaves.
#pragma once

#include "table/drop_down.h"

#include "base/process/input_state.h"
#include "graphics/drawing/shared_objects.h"
#include "gui/in_place_editor.h"

#include "platform/window/key_use.h"

namespace client {

class I_CellEditor : public I_Gui_InPlaceEditor
{
public:
    virtual void CutAll() = 0;
};

template <class Control> class T_CellEditor : public Control, public I_CellEditor
{
public:
    explicit T_CellEditor(C_Gui_Table& table)
        : mTable(table)
    {
    }

    // False for keys that arrive after the edit has ended.
    bool IsInUse() const { return mTable.GetEdit().GetWindow() == this; }

protected:
    static constexpr UINT kUndo = 'Z' - '@'; // Ctrl+Z

    void BeginUse(C_Gui_TabStamp& stamp, const C_Gui_TabField& cell)
    {
        mStamp = &stamp;
        mTable.GetEdit().SetWindow(this); // must come before the focus, so that the table knows the editor as its own
        mTable.GetCellColors(&stamp, &cell, mTextColour, mBackColour);
        mbKeyTaken = false;
    }

    // False: the value was refused, and the edit goes on.
    bool End(EditEnd why) { return mTable.GetEdit().End(why); }

    C_Gui_TabWgtComboDlg& GetList() { return mTable.GetEdit().GetDropDown(); }

    // For an editor into which nothing can be typed. False: the list is closed, or has no use for the character.
    bool TypeIntoList(UINT character)
    {
        if (!GetList().IsOpen() || (character < VK_SPACE && character != VK_BACK))
            return false;
        platform::UseKey();
        GetList().TypeAhead(static_cast<char16_t>(character));
        return true;
    }

    bool EndByCharacter(UINT character)
    {
        if (character != VK_TAB && character != VK_RETURN && character != VK_ESCAPE)
            return false;
        platform::UseKey();
        if (character == VK_TAB)
            GetList().ChooseReached();
        if (End(character == VK_ESCAPE ? EditEnd::Escaped : EditEnd::Accepted) && character == VK_TAB)
            mTable.MoveByKey(VK_TAB);
        return true;
    }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        return mTable.HandleMessage(message, [&] { return Control::WindowProc(message, wParam, lParam); });
    }
    void OnSysKeyDown(UINT key, UINT repeat, UINT flags) override
    {
        if (key == VK_DOWN && IsAltDown())
            mTable.GetEdit().Begin(0, true);
        else if (key == VK_UP && IsAltDown() && GetList().IsOpen())
            GetList().HandleKey(VK_RETURN);
        else
            Control::OnSysKeyDown(key, repeat, flags);
    }

    // The wheel scrolls the table and changes no value. While a list is open, it scrolls the list.
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override
    {
        if (!GetList().IsOpen())
            return mTable.OnMouseWheel(flags, delta, point);
        GetList().Wheel(delta);
        return TRUE;
    }

    // When the user comes back from another program, the edit has ended, and the focus belongs to the table.
    void OnSetFocus(CWnd* former) override
    {
        Control::OnSetFocus(former);
        if (!IsInUse())
            mTable.SetFocus();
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
    COLORREF mBackColour = 0xFFFFFF;
    bool mbKeyTaken = false; // a list or calendar has used the key, so the character that follows is dropped

private:
    COLORREF mTextColour = 0;
    SharedBrush mBrush;
};

} // namespace client
