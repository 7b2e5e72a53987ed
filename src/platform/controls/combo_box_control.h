// Internal: a field with a drop-down list. The list is a child window that holds the items. While it is open, it
// becomes a top-level window. `combo_box.cpp` has the messages; `combo_box_list.cpp` opens and closes the list and
// draws the field.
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
    HWND mEdit = 0;      // 0 without a text field
    int mDropHeight = 0; // the height that the program asked for; it includes the field
    int mBefore = -1;    // the selected item when the list opened
    std::u16string mTextBefore;
    bool mbOpen = false;
    bool mbSizing = false;
    bool mbKeying = false;
    bool mbFilling = false;
    bool mbHot = false;
    HHOOK mHook = 0;
};

} // namespace platform
