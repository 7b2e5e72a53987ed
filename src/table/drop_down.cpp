#include "table/drop_down.h"

#include "table/button_stamps.h"

#include "gui/lengths.h"

namespace client {

constexpr size_t kWholeFits = 2; // of kFits: these compare whole texts, the others only beginnings
constexpr bool (*kFits[])(const C_StringU& entry, const C_StringU& text) = {
    [](const C_StringU& entry, const C_StringU& text) { return entry == text; },
    [](const C_StringU& entry, const C_StringU& text) { return entry.CompareNoCase(text) == 0; },
    [](const C_StringU& entry, const C_StringU& text) { return entry.HasPrefix(text); },
    [](const C_StringU& entry, const C_StringU& text) { return entry.StartsWith(text); },
};

void C_Gui_TabWgtComboDlg::Open(C_Gui_TabField& cell, const C_StringList& entries, const C_StringU& chosen,
                                int32_t visibleRows)
{
    mEntries = entries;
    if (mList.IsOpen()) {
        if (!mList.ShowNewItems())
            mList.Highlight(FindEntry(chosen, std::span(kFits).first(kWholeFits)));
        return;
    }
    mReached = -1;
    mbTyped = false;
    S_DropListLook look;
    mTable.GetCellColors(&cell.GetStamp()->GetStampForField(&cell), &cell, look.fore, look.back);
    look.font = mTable.GetFont(mTable.GetEditFontId(cell));
    look.rows = visibleRows;
    // If the press on the button has just closed the list, it must not open it again.
    const std::pair place{cell.GetColumn(), cell.GetRow()};
    look.opensByClick = std::exchange(mPlace, place) == place && GetKeyState(VK_LBUTTON) < 0;
    if (mList.Open(GetAnchor(cell), look, false))
        mList.Highlight(FindEntry(chosen, std::span(kFits).first(kWholeFits)));
}

CRect C_Gui_TabWgtComboDlg::GetAnchor(const C_Gui_TabField& cell) const
{
    CRect anchor = mTable.GetCellRect(cell.GetColumn(), cell.GetRow());
    mTable.ClientToScreen(&anchor);
    return anchor;
}

// Finds the entry that is most like the text, so that a user who accepts the list as it opens changes nothing.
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

void C_Gui_TabWgtComboDlg::SelectByText(const C_StringU& text)
{
    if (const int item = FindEntry(text, kFits); item >= 0 && !text.IsEmpty())
        mList.Highlight(item);
}

void C_Gui_TabWgtComboDlg::FollowTyping(std::u16string_view text)
{
    mReached = -1;
    mbTyped = true;
    mList.ShowText(text);
}

void C_Gui_TabWgtComboDlg::OnListClosed()
{
    mTable.GetEdit().ReleaseButton();
    if (!mList.GetTypedText().IsEmpty())
        mTable.GetTypeAhead().ShowText({}, {});
}

bool C_Gui_TabWgtComboDlg::OwnsWindow(HWND window) const
{
    return IsOpen() && (window == mList.m_hWnd || platform::IsChild(window, mList.m_hWnd));
}

bool C_Gui_TabWgtComboDlg::IsListOnly() const
{
    C_Gui_TabStamp* stamp = mTable.GetEdit().GetStamp();
    return stamp && stamp->AsButtonStamp() && stamp->AsButtonStamp()->isListOnly;
}

void C_Gui_TabWgtComboDlg::Choose(int32_t index)
{
    const C_StringU text = index >= 0 && index < mEntries.GetCount() ? mEntries[index] : C_StringU();
    Close();
    mTable.GetEdit().OnChoice(index, text);
}

// A click outside the list ends the edit and works where it lands. In a list-only cell, a click on the cell itself only
// closes the list.
bool C_Gui_TabWgtComboDlg::LetsPressThrough(const POINT& onScreen)
{
    if (!IsListOnly())
        return true;
    const CRect own = GetAnchor(*mTable.GetEdit().GetCell());
    mTable.GetEdit().End(EditEnd::Chosen);
    return !own.PtInRect(onScreen);
}

// --- Keys -----------------------------------------------------------------------------------------------------------

bool C_Gui_TabWgtComboDlg::HandleKey(UINT key)
{
    if (!IsOpen())
        return false;
    switch (key) {
    case VK_UP: mList.MoveHighlight(-1); break;
    case VK_DOWN: mList.MoveHighlight(1); break;
    case VK_PRIOR: mList.MoveHighlight(-mList.GetPage()); break;
    case VK_NEXT: mList.MoveHighlight(mList.GetPage()); break;
    case VK_HOME:
    case VK_END:
        if (!IsListOnly())
            return false; // these keys move the caret in the text
        mList.Highlight(key == VK_HOME ? std::min(mEntries.GetCount() - 1, 0) : mEntries.GetCount() - 1);
        break;
    case VK_RETURN: Choose(mbTyped ? -1 : mList.GetHighlighted()); return true;
    case VK_ESCAPE: // drops what was typed, too
        Close();
        mTable.GetEdit().End(EditEnd::Escaped);
        return true;
    default: return false;
    }
    mReached = mList.GetHighlighted();
    mbTyped = false;
    return true;
}

void C_Gui_TabWgtComboDlg::TypeAhead(char16_t character)
{
    constexpr WidgetLength kTipRight{14}, kTipAbove{30}; // from the cell's upper right corner
    if (character == VK_SPACE)
        return Choose(mList.GetHighlighted());
    if (mList.TypeAhead(character) >= 0)
        mReached = mList.GetHighlighted();
    if (const C_Gui_TabField* cell = mTable.GetEdit().GetCell()) {
        const CRect place = mTable.GetCellRect(cell->GetColumn(), cell->GetRow());
        mTable.GetTypeAhead().ShowText(mList.GetTypedText(), CPoint(place.right + kTipRight, place.top - kTipAbove));
    }
}

// If the mouse has highlighted another entry since, nothing is chosen.
void C_Gui_TabWgtComboDlg::ChooseReached()
{
    if (IsOpen() && mReached >= 0 && mReached == mList.GetHighlighted())
        Choose(mReached);
}

} // namespace client
