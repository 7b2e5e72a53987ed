// Internal: lists. `list_box.cpp` has the messages and the items, `list_box_input.cpp` the input and the drawing.
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/list_box.h"

#include <vector>

namespace platform {

class ListBoxControl : public Control
{
public:
    explicit ListBoxControl(HWND window);

private:
    struct Item
    {
        std::u16string text;
        LPARAM data = 0;
        bool selected = false;
        int height = 0; // only for lists with items of different heights
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT OnListMessage(UINT message, WPARAM wParam, LPARAM lParam);

    bool IsMultiple() const { return Style() & (LBS_MULTIPLESEL | LBS_EXTENDEDSEL); }
    int Count() const { return static_cast<int>(mItems.size()); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    int Insert(int index, LPARAM text);
    int PlaceInOrder(const Item& item) const;
    void AskForHeight(int index);
    int Find(int after, LPARAM text, bool whole) const;
    void SetCurrent(int index);
    void SelectRange(int first, int last, bool select);
    bool HoldsTexts() const;

    int HeightOf(int index) const;
    RECT ItemRect(int index) const;
    int ItemAt(int y) const; // returns the nearest item; -1: the list is empty
    int LastTop() const;     // the largest top index that still shows the last item at the bottom
    void SetTop(int index);
    void Show(int index); // scrolls only as far as needed
    void UpdateBar();
    void InvalidateItem(int index) const;

    // These handle the user's input.
    bool OnPress(POINT point, bool shift, bool control); // false: there is no item
    void OnDoubleClick(POINT point, bool shift, bool control);
    void OnDrag(POINT point);
    void OnKey(int key);
    void OnCharacter(char16_t character);
    void OnScroll(int code, int position);
    void MoveTo(int index, bool shift);
    void NotifyOwner(UINT code);

    void Draw(HDC dc, const RECT& client) override;
    void DrawItem(HDC dc, const RECT& rect, int index, HBRUSH background) const;

    std::vector<Item> mItems;
    int mCurrent = -1; // the selected item, for lists with single selection
    int mCaret = 0;
    int mAnchor = 0;
    int mTop = 0;
    int mItemHeight = 0; // 0: the height that the font needs
    bool mbBar = false;  // the list was created with a scroll bar, which is hidden while it is not needed
    bool mbHolding = false;
    std::u16string mLetters; // typed to find an item
    DWORD mLastLetter = 0;   // when the last one was typed, by GetMessageTime
};

} // namespace platform
