#include "table/drop_down.h"

#include "graphics/drawing/fonts.h"

#include "platform/controls/list_box.h"
#include "platform/system/clock.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

// --- The list -------------------------------------------------------------------------------------------------------

int C_Gui_TabWgtComboDlgListbox::FindItem(CPoint point) const
{
    BOOL outside = FALSE;
    const UINT item = ItemFromPoint(point, outside);
    return outside || !ClientRect().PtInRect(point) ? -1 : static_cast<int>(item);
}

void C_Gui_TabWgtComboDlgListbox::OnMouseMove(UINT, CPoint point)
{
    const int item = FindItem(point);
    if (item >= 0 && item != GetCurSel())
        SetCurSel(item);
}

void C_Gui_TabWgtComboDlgListbox::OnLButtonDown(UINT flags, CPoint point)
{
    CRect window = WindowRect();
    ScreenToClient(&window);
    if (!window.PtInRect(point))
        mOwner.Choose(-1);
    else if (!ClientRect().PtInRect(point))
        CListBox::OnLButtonDown(flags, point);
}

void C_Gui_TabWgtComboDlgListbox::OnLButtonUp(UINT, CPoint point)
{
    if (const int item = FindItem(point); item >= 0)
        mOwner.Choose(item);
}

HBRUSH C_Gui_TabWgtComboDlgListbox::OnReflectedCtlColor(CDC* dc, UINT)
{
    SetTextColor(*dc, mOwner.GetTextColour());
    SetBkColor(*dc, mOwner.GetBackColour());
    return mBrush.Get(mOwner.GetBackColour());
}

// --- The frame around it --------------------------------------------------------------------------------------------

constexpr size_t kWholeFits = 2; // the others look at the beginning only
constexpr bool (*kFits[])(const C_StringU& entry, const C_StringU& text) = {
    [](const C_StringU& entry, const C_StringU& text) { return entry == text; },
    [](const C_StringU& entry, const C_StringU& text) { return entry.CompareNoCase(text) == 0; },
    [](const C_StringU& entry, const C_StringU& text) { return entry.HasPrefix(text); },
    [](const C_StringU& entry, const C_StringU& text) { return entry.StartsWith(text); },
};

void C_Gui_TabWgtComboDlg::Open(C_Gui_TabField& cell, const C_StringList& entries, const C_StringU& chosen,
                                int32_t visibleRows)
{
    constexpr int32_t kInset = 8;
    const bool wasOpen = IsOpen(); // it has other entries now
    const C_StringU highlighted = wasOpen && mList.GetCurSel() >= 0 ? mEntries[mList.GetCurSel()] : chosen;
    Close();
    // The press on the button that has closed the list opens it no more.
    const std::pair place{cell.GetColumn(), cell.GetRow()};
    const bool isSamePlace = std::exchange(mPlace, place) == place;
    if (!wasOpen && isSamePlace && GetKeyState(VK_LBUTTON) < 0 && !C_Gui__FrameDialog::MayOpen(*this))
        return;
    mEntries = entries;
    mTable.GetCellColors(&cell.GetStamp()->GetStampForField(&cell), &cell, mTextColour, mBackColour);
    mFont = mTable.GetFont(mTable.GetCellFontId(cell, true, true));
    mAnchor = mTable.GetCellRect(cell.GetColumn(), cell.GetRow());
    mTable.ClientToScreen(&mAnchor);
    int32_t widest = 0;
    for (const C_StringU& entry : mEntries)
        widest = std::max(widest, MeasureTextWidth(entry, mFont));
    const int32_t rows = std::clamp(mEntries.GetCount(), 1, std::max(visibleRows, 1));
    const int32_t bar = mEntries.GetCount() > rows ? GetSystemMetrics(SM_CXVSCROLL) : 0;
    mSize = CSize(std::max(mAnchor.Width() - 1, widest + kInset + bar), rows * client::GetFontHeight(mFont));
    mFrame = std::make_unique<C_Gui__FrameDialog>(*this, *this);
    mFrame->CreateDropDownWindow();
    mList.SetCurSel(FindEntry(highlighted, std::span(kFits).first(kWholeFits)));
}

// Of several entries the one that is most like the text: whoever accepts the list as it opens changes nothing.
int C_Gui_TabWgtComboDlg::FindEntry(const C_StringU& text, std::span<const Fit> fits) const
{
    for (const Fit fit : fits) {
        for (int item = 0; item < mEntries.GetCount(); ++item) {
            if (fit(mEntries[item], text))
                return item;
        }
    }
    return -1;
}

void C_Gui_TabWgtComboDlg::OnDropAttached(C_Gui__FrameDialog& dialog)
{
    mList.Create(WS_CHILD | WS_VISIBLE | WS_VSCROLL | LBS_HASSTRINGS | LBS_NOINTEGRALHEIGHT, CRect(), &dialog, 0);
    mList.SetFont(mFont, FALSE);
    mList.SetItemHeight(0, static_cast<UINT>(client::GetFontHeight(mFont)));
    for (const C_StringU& entry : mEntries)
        mList.AddString(entry.GetText());
}

void C_Gui_TabWgtComboDlg::Close()
{
    if (!mFrame)
        return;
    // The list lives as long as the table; only its window goes.
    if (platform::GetCapture() == mList.m_hWnd)
        ReleaseCapture();
    mFrame->DestroyWindow();
    mFrame.reset();
    if (!mTyped.IsEmpty())
        mTable.GetTypeAhead().ShowText({}, {});
    mTyped.Clear();
}

bool C_Gui_TabWgtComboDlg::OwnsWindow(HWND window) const
{
    return IsOpen() && (window == mFrame->m_hWnd || platform::IsChild(mFrame->m_hWnd, window));
}

void C_Gui_TabWgtComboDlg::Choose(int32_t index)
{
    const C_StringU text = index >= 0 && index < mEntries.GetCount() ? mEntries[index] : C_StringU();
    Close();
    mTable.GetEdit().OnChoice(index, text);
}

void C_Gui_TabWgtComboDlg::Cancel()
{
    Close();
    mTable.EndCellEdit(false, mTable.m_hWnd);
    mTable.SetFocus();
}

// --- Keys -----------------------------------------------------------------------------------------------------------

bool C_Gui_TabWgtComboDlg::HandleKey(UINT key)
{
    if (!IsOpen())
        return false;
    const int last = mList.GetCount() - 1;
    const int page = std::max<int>(mSize.cy / std::max(mList.GetItemHeight(0), 1) - 1, 1);
    const int current = mList.GetCurSel();
    const auto select = [&](int item) { mList.SetCurSel(std::clamp(item, 0, std::max(last, 0))); };
    switch (key) {
    case VK_UP: select(current - 1); return true;
    case VK_DOWN: select(current + 1); return true;
    case VK_PRIOR: select(current - page); return true;
    case VK_NEXT: select(current + page); return true;
    case VK_RETURN: Choose(current); return true;
    case VK_ESCAPE: Cancel(); return true;
    default: return false;
    }
}

void C_Gui_TabWgtComboDlg::TypeAhead(char16_t character)
{
    constexpr uint64_t kTypingTime = 2500;
    if (character == VK_SPACE) {
        Choose(mList.GetCurSel());
        return;
    }
    const uint64_t now = GetTickCount64();
    if (now - std::exchange(mLastTyped, now) > kTypingTime)
        mTyped.Clear();
    if (character == VK_BACK)
        mTyped.SetLength(mTyped.GetLength() - 1, 0);
    else if (character >= VK_SPACE)
        mTyped.AppendChar(character);
    const C_Gui_TabField* cell = mTable.GetEditedCell();
    const CRect place = cell ? mTable.GetCellRect(cell->GetColumn(), cell->GetRow()) : CRect();
    mTable.GetTypeAhead().ShowText(mTyped, {place.right + 14, place.top - 30});
    const int count = mEntries.GetCount();
    // A text that grows still fits its entry; a new one looks for the next.
    const int first = mList.GetCurSel() + (mTyped.GetLength() == 1 ? 1 : 0);
    for (int i = 0; i < count && !mTyped.IsEmpty(); ++i) {
        const int item = (std::max(first, 0) + i) % count;
        if (mEntries[item].StartsWith(mTyped)) {
            mList.SetCurSel(item);
            return;
        }
    }
}

void C_Gui_TabWgtComboDlg::SelectByText(const C_StringU& text)
{
    if (const int item = FindEntry(text, kFits); item >= 0 && !text.IsEmpty())
        mList.SetCurSel(item);
}

} // namespace client
