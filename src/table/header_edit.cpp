#include "table/header_edit.h"

#include "table/grid.h"

#include "base/process/input_state.h"

#include "platform/controls/edit.h"
#include "platform/window/key_use.h"

namespace client {

void C_Gui_TabHeaderEditline::Begin(const C_StringU& caption)
{
    SetWindowText(caption.GetText());
    mbHasNews = false;
}

bool C_Gui_TabHeaderEditline::Commit()
{
    C_StringU text(GetWindowText());
    text.TrimRight();
    if (!mTable.OnEditorCommand(mEntry, mLine, text))
        return false;
    mbHasNews = false;
    mTable.OnEditorCommand2(mEntry, mLine, text);
    return true;
}

void C_Gui_TabHeaderEditline::GoToCells()
{
    const int32_t entry = mEntry;
    C_Gui_Table& table = mTable;
    if (const int32_t row = table.GetSelection().GetPlace().row; row >= 0)
        table.GetSelection().SetCurrent(entry, row, {.makeVisible = false});
    table.SetFocus();
}

void C_Gui_TabHeaderEditline::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    C_Gui_TabHeader& header = mTable.GetHeader();
    const bool sideways = key == VK_LEFT || key == VK_RIGHT;
    if ((sideways && (IsCtrlDown() || IsAltDown())) || key == VK_UP || key == VK_DOWN) {
        platform::UseKey();
        const int32_t entry = mEntry;
        const int32_t line = mLine;
        if (!Commit())
            return;
        if (sideways) {
            header.EditNextCaption(key == VK_RIGHT);
            return;
        }
        GoToCells();
        if (key == VK_UP || line + 1 < header.GetLineCount())
            header.BeginCaptionEdit(entry, std::max(line + (key == VK_UP ? -1 : 1), 0), key == VK_DOWN);
        return;
    }
    CEdit::OnKeyDown(key, repeat, flags);
    mbHasNews |= key == VK_DELETE;
}

void C_Gui_TabHeaderEditline::OnChar(UINT character, UINT repeat, UINT flags)
{
    if (character == VK_RETURN || character == VK_ESCAPE)
        platform::UseKey();
    switch (character) {
    case VK_TAB:
        if (Commit())
            mTable.GetHeader().EditNextCaption(!IsShiftDown());
        return;
    case VK_RETURN:
        if (IsShiftDown() || IsCtrlDown())
            break;
        if (Commit())
            mTable.SetFocus();
        return;
    case VK_ESCAPE:
        mbHasNews = false;
        GoToCells();
        return;
    default: break;
    }
    CEdit::OnChar(character, repeat, flags);
    mbHasNews = true;
}

void C_Gui_TabHeaderEditline::OnKillFocus(CWnd* next)
{
    CEdit::OnKillFocus(next);
    const C_Gui_TabHeaderInfo* entry = mTable.GetHeader().GetEntry(mEntry);
    if (mbHasNews && entry && entry->editedLine == mLine &&
        entry->lines[static_cast<size_t>(mLine)].caption.GetView() != GetWindowText())
        Commit(); // a click elsewhere accepts the text, as in cells
    ShowWindow(SW_HIDE);
    mTable.GetHeader().ClearCaptionEditMarks();
    mTable.Invalidate();
}

// --- The editor as the header uses it -------------------------------------------------------------------------------

void C_Gui_TabHeader::ClearCaptionEditMarks()
{
    for (const auto& entry : mEntries)
        entry->editedLine = -1;
}

CRect C_Gui_TabHeader::GetLineRect(const C_Gui_TabHeaderInfo& entry, int32_t line) const
{
    CRect rect(entry.paintedX.value_or(0), mTable.GetTopBand() + kAboveLines, 0, 0);
    for (int32_t i = 0; i < line; ++i)
        rect.top += entry.lines[static_cast<size_t>(i)].height + kBelowLine;
    rect.right = rect.left + entry.GetWidth();
    rect.bottom = rect.top + entry.lines[static_cast<size_t>(line)].height + kBelowLine;
    return rect;
}

void C_Gui_TabHeader::BeginCaptionEdit(int32_t entry, int32_t line, bool forward)
{
    C_Gui_TabHeaderInfo* info = GetEntry(entry);
    if (!info || !mbEditableCaptions)
        return;
    const auto isLine = [&] { return line >= 0 && line < mLineCount; };
    while (isLine() && !info->lines[static_cast<size_t>(line)].isEditable)
        line += forward ? 1 : -1;
    if (!isLine())
        return;
    mTable.EnsureCellVisible(entry, -1);
    if (!mCaptionEditor) {
        mCaptionEditor = std::make_unique<C_Gui_TabHeaderEditline>(mTable, entry, line);
        const DWORD lines = mTable.options.hasMultiLineCaptions ? ES_MULTILINE : 0;
        mCaptionEditor->CreateEx(0, u"EDIT", u"", WS_CHILD | ES_AUTOHSCROLL | ES_AUTOVSCROLL | lines, 0, 0, 0, 0,
                                 mTable.m_hWnd, 2);
    }
    mCaptionEditor->SetPlace(entry, line);
    mCaptionEditor->SetFont(mTable.GetFont(mFontId), FALSE);
    mCaptionEditor->Begin(info->lines[static_cast<size_t>(line)].caption);
    ClearCaptionEditMarks();
    info->editedLine = line;
    PlaceCaptionEditor();
    mCaptionEditor->ShowWindow(SW_SHOW);
    mCaptionEditor->SetFocus();
    mCaptionEditor->SetSel(0, -1);
    mTable.Invalidate();
}

void C_Gui_TabHeader::PlaceCaptionEditor()
{
    const C_Gui_TabHeaderInfo* edited = mCaptionEditor ? GetEntry(mCaptionEditor->GetEntry()) : nullptr;
    if (!edited || edited->editedLine < 0)
        return;
    CRect place; // empty while the column is out of sight
    if (edited->paintedX) {
        place = GetLineRect(*edited, edited->editedLine);
        place.DeflateRect(1, 1); // the editor has a frame around it
    }
    mCaptionEditor->SetWindowPos(HWND_TOP, place.left, place.top, place.Width(), place.Height(), SWP_NOACTIVATE);
}

// Called after columns or lines have changed. If the edited caption is gone, its editor closes.
void C_Gui_TabHeader::FollowEditedCaption()
{
    if (!mCaptionEditor)
        return;
    for (int32_t entry = 0; entry < GetEntryCount(); ++entry) {
        const int32_t line = GetEntry(entry)->editedLine;
        if (line < 0 || line >= mLineCount)
            continue;
        mCaptionEditor->SetPlace(entry, line);
        return;
    }
    ClearCaptionEditMarks();
    if (platform::GetFocus() == mCaptionEditor->m_hWnd)
        mTable.SetFocus(); // the editor hides when it loses the focus
}

bool C_Gui_TabHeader::EditNextCaption(bool forward)
{
    const int32_t columns = GetEntryCount();
    if (columns < 2)
        return false;
    int32_t entry = mCaptionEditor ? mCaptionEditor->GetEntry() : 0;
    int32_t line = mCaptionEditor ? mCaptionEditor->GetLine() : 0;
    for (int32_t tried = 1; tried < columns * mLineCount; ++tried) {
        entry += forward ? 1 : -1;
        if (entry >= columns || entry < 1) {
            entry = forward ? 1 : columns - 1;
            line = (line + (forward ? 1 : mLineCount - 1)) % mLineCount;
        }
        if (GetEntry(entry)->isHidden || !GetEntry(entry)->lines[static_cast<size_t>(line)].isEditable)
            continue;
        mTable.SetFocus();
        BeginCaptionEdit(entry, line, forward);
        return true;
    }
    return false;
}

} // namespace client
