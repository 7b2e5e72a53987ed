// Inside of this folder: a field with a list. The list is a child that becomes a window of its own while it is down; it
// keeps the items. `combo_box.cpp` has messages, `combo_box_list.cpp` the list's ups and downs and how the field looks.
#pragma once

#include "platform/controls/combo_box.h"
#include "platform/controls/control.h"

namespace platform {

class ComboBoxControl : public Control
{
public:
    explicit ComboBoxControl(HWND window);

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT OnComboMessage(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT OnPartMessage(UINT message, WPARAM wParam, LPARAM lParam); // from the list or the text field

    DWORD Kind() const { return Style() & CBS_DROPDOWNLIST; }
    LRESULT List(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const
    {
        return SendMessage(mList, message, wParam, lParam);
    }
    int Current() const;
    std::u16string ItemText(int index) const;
    void ShowText(const std::u16string& text); // in the field
    void ShowCurrent() { ShowText(ItemText(Current())); }
    void OnKey(int key, bool alt);
    void OnListChoice();
    bool OwnsFocus() const;

    void MakeParts();
    int ClosedHeight() const;
    RECT FieldRect() const;
    void LayOut();
    void Open();
    void Close(bool chosen);
    static LRESULT WatchPresses(int code, WPARAM removed, LPARAM message);

    void Draw(HDC dc, const RECT& client) override;
    void DrawItemInField(HDC dc, const RECT& rect, bool focus) const;

    HWND mList = 0;
    HWND mEdit = 0;       // 0 without a text field
    int mFieldHeight = 0; // 0: as the font needs
    int mDropHeight = 0;  // that the program asked for, with the field
    int mDropWidth = 0;
    int mBefore = -1; // what was chosen when the list opened
    std::u16string mTextBefore;
    bool mbOpen = false;
    bool mbSizing = false;
    bool mbKeying = false;
    bool mbFilling = false;
    bool mbHot = false;
    HHOOK mHook = 0;
};

} // namespace platform
