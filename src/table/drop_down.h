// The list that drops down under a cell. The editor of the cell keeps the focus and hands on the keys; the list has the
// mouse, so that a click elsewhere closes it.
#pragma once

#include "table/grid.h"

#include "base/text/string_list.h"
#include "graphics/drawing/shared_objects.h"
#include "gui/drop_frame.h"

#include "platform/framework/controls.h"

namespace client {

class C_Gui_TabWgtComboDlgListbox : public CListBox
{
public:
    explicit C_Gui_TabWgtComboDlgListbox(C_Gui_TabWgtComboDlg& owner)
        : mOwner(owner)
    {
    }

protected:
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    int OnMouseActivate(CWnd*, UINT, UINT) override { return MA_NOACTIVATE; }
    HBRUSH OnReflectedCtlColor(CDC* dc, UINT kind) override; // those of the cell

private:
    int FindItem(CPoint point) const; // -1: none

    C_Gui_TabWgtComboDlg& mOwner;
    SharedBrush mBrush;
};

class C_Gui_TabWgtComboDlg : public I_Gui__FrameDialogOwner, public I_Gui__FrameDialogChild
{
public:
    explicit C_Gui_TabWgtComboDlg(C_Gui_Table& table)
        : mTable(table)
        , mList(*this)
    {
    }
    ~C_Gui_TabWgtComboDlg() override { Close(); }

    void Open(C_Gui_TabField& cell, const C_StringList& entries, const C_StringU& chosen, int32_t visibleRows);
    void Close(); // without a choice
    bool IsOpen() const { return mFrame && mFrame->m_hWnd; }
    bool OwnsWindow(HWND window) const;
    void Choose(int32_t index); // closes the list; -1: nothing, and what was typed stays
    void Cancel();              // with what was typed

    // Keys of the editor. True: the list took it.
    bool HandleKey(UINT key);
    void TypeAhead(char16_t character);       // of editors into which nothing can be typed; a blank chooses
    void SelectByText(const C_StringU& text); // an entry that begins so
    COLORREF GetTextColour() const { return mTextColour; }
    COLORREF GetBackColour() const { return mBackColour; }

private:
    using Fit = bool (*)(const C_StringU& entry, const C_StringU& text);
    int FindEntry(const C_StringU& text, std::span<const Fit> fits) const; // -1: none

    RECT GetDropAnchor() const override { return mAnchor; }
    SIZE GetDropSize() const override { return mSize; }
    void OnDropAttached(C_Gui__FrameDialog& dialog) override;
    void OnDropClosed() override {}
    COLORREF GetDropFrameColour() const override { return 0; }
    COLORREF GetDropBackColour() const override { return mBackColour; }
    HWND GetChildWindow() const override { return mList.m_hWnd; }

    C_Gui_Table& mTable;
    C_Gui_TabWgtComboDlgListbox mList;
    std::unique_ptr<C_Gui__FrameDialog> mFrame;
    C_StringList mEntries;
    std::pair<int32_t, int32_t> mPlace{-1, -1}; // of the cell for which it opened last
    HFONT mFont = 0;
    COLORREF mTextColour = 0;
    COLORREF mBackColour = 0xFFFFFF;
    CRect mAnchor;
    CSize mSize;
    C_StringU mTyped;
    uint64_t mLastTyped = 0;
};

} // namespace client
