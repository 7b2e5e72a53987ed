// The list that drops down under a cell. The editor of the cell keeps the focus and hands on the keys.
#pragma once

#include "table/grid.h"

#include "base/text/string_list.h"
#include "gui/drop_list.h"

namespace client {

class C_Gui_TabWgtComboDlg : private I_Gui_DropListOwner
{
public:
    explicit C_Gui_TabWgtComboDlg(C_Gui_Table& table)
        : mTable(table)
    {
    }

    // A list that is open already only gets the new entries.
    void Open(C_Gui_TabField& cell, const C_StringList& entries, const C_StringU& chosen, int32_t visibleRows);
    void Close() { mList.Close(); } // closes the list without a choice
    bool IsOpen() const { return mList.IsOpen(); }
    void Follow(const C_Gui_TabField& cell) { mList.Follow(GetAnchor(cell)); } // called after the cell has moved
    bool OwnsWindow(HWND window) const;

    // Keys of the editor. True: the list took it.
    bool HandleKey(UINT key);
    void Wheel(int32_t delta) { mList.Wheel(delta); }
    void TypeAhead(char16_t character);          // search by letters in a list-only cell; a blank chooses
    void SelectByText(const C_StringU& text);    // highlights an entry that begins so
    void FollowTyping(std::u16string_view text); // the user types a value: Return keeps it, and chooses no entry
    void ChooseReached();                        // chooses the entry that the user has reached with keys, if any

private:
    using Fit = bool (*)(const C_StringU& entry, const C_StringU& text);
    int FindEntry(const C_StringU& text, std::span<const Fit> fits) const; // -1 if no entry fits
    bool IsListOnly() const;
    CRect GetAnchor(const C_Gui_TabField& cell) const; // the place of the cell on the screen
    void Choose(int32_t index);                        // closes the list; -1: no entry, and the typed text stays

    int32_t GetItemCount() const override { return mEntries.GetCount(); }
    C_StringU GetItemText(int32_t index) const override { return mEntries[index]; }
    void OnItemChosen(int32_t index) override { Choose(index); }
    void OnListClosed() override;
    bool LetsPressThrough(const POINT& onScreen) override;

    C_Gui_Table& mTable;
    C_Gui_DropList mList{*this};
    C_StringList mEntries;
    std::pair<int32_t, int32_t> mPlace{-1, -1}; // column and row of the cell for which the list opened last
    int32_t mReached = -1;                      // the entry that the user has reached with keys
    bool mbTyped = false;                       // the user has typed since the list opened or a key led to an entry
};

} // namespace client
