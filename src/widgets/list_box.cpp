/*
 * Shows the server's list in a Windows list box and reports what the user chooses. mItems holds
 * the entries and the choice as last agreed or sent, while the window holds what is selected on
 * the screen. Mouse, keyboard and replayed steps lead to OnSelectionChanged, which copies the
 * window's selection into mItems and sends it. In the other direction ReadGroups refills the
 * window and decides whether the server's choice or the user's newer one is to stand.
 * mUnsentChoice and mbHasMoved carry that decision from one update or event to the next.
 */
#include "widgets/list_box.h"

#include "forms/layout/geometry.h"

#include "base/packing/digests.h"
#include "base/process/input_state.h"
#include "base/xml/xml_string.h"
#include "comm/commands.h"
#include "graphics/drawing/fonts.h"
#include "gui/lengths.h"

#include "platform/controls/controls.h"
#include "platform/controls/list_box.h"
#include "platform/system/system_values.h"
#include "platform/window/key_use.h"

#include <algorithm>

namespace client {

namespace {

// Covers both kSelectionGroup (0x20000000) and kItemGroup (0x10000000) of C_Fe__Listbase.
constexpr uint32_t kItemGroups = 0x30000000;
constexpr uint32_t kMultipleSelection = 0x1000;
constexpr uint32_t kWaitsForDoubleClick = 0x8; // a choice waits for the double click that may follow

} // namespace

C_Feme_Listbox::C_Feme_Listbox(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, true)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
    , C_Fe_DelayedRenderDrag(static_cast<C_Client__Element&>(*this))
{
    SetDefaultColours(COLOR_WINDOWTEXT, COLOR_WINDOW);
}

void C_Feme_Listbox::CreateElementWindow()
{
    // Windows does not let LBS_MULTIPLESEL change on an existing list box, so the flag records how
    // the window was made. ApplyStyles compares it with the attributes and makes the window again
    // if they differ.
    mbMultiple = mAttributeWord & kMultipleSelection;
    CreateWindowOfClass(WC_LISTBOX, WS_VSCROLL | LBS_HASSTRINGS | LBS_NOTIFY | (mbMultiple ? LBS_MULTIPLESEL : 0),
                        GetId());
}

// --- Entries --------------------------------------------------------------------------------------------------------

void C_Feme_Listbox::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    // All that describes the former state is taken before ReadList overwrites the entries and Fill
    // empties the window.
    const C_IntDifferenceArray chosen = mItems.GetChosen();
    const std::vector<int32_t> known = GetKnown();
    std::vector<int32_t> selected = GetSelected();
    const int32_t top = GetTopIndex(), caret = GetCaretIndex();
    C_MovedRows rows(GetRows());
    mItems.ReadList(reader, groups);
    // The user has chosen something since, so the server's choice in this update is out of date.
    // The entries themselves are still taken over.
    if (mUnsentChoice.IsThere())
        mItems.GetChosen() = chosen;
    if (!(groups & kItemGroups))
        return;
    GetController()->RegisterNewElement(this);
    rows.Follow(GetRows());
    Fill();
    // The list box has the capture while the mouse button is down on it.
    bool isPressed = GetCapture() == this;
    if (isPressed && !selected.empty() && rows.FindAll(selected).empty()) {
        isPressed = false;
        selected = known; // what the user presses is gone, so he has chosen nothing else
        ForgetDrag();     // he would drag the known ones
        ModifyStyle(LBS_NOTIFY, 0);
        ReleaseCapture(); // would report the end of the press as a choice
        ModifyStyle(0, LBS_NOTIFY);
    }
    // Where the formerly selected entries are now. If the selected entry was in row 1 and one was
    // inserted above it, this holds 2 and differs from selected, which sets mbHasMoved below if
    // the user's choice stands.
    const std::vector<int32_t> now = rows.FindAll(selected);
    mbHasServerChosen |= C_Fe__Listbase::IsSelectionIn(groups);
    const bool isNewer = isPressed || mUnsentChoice.IsThere();
    const bool isNone = selected.empty() && !mbHasMoved; // or the server has chosen an entry that comes only now
    // A read-only list takes the server's choice in any case. Otherwise a press under way or an
    // unsent choice wins; failing these, the server's stands if it has chosen since the last
    // OnCreated or if nothing was selected.
    const bool isServers = IsInsideReadOnly() || (!isNewer && (mbHasServerChosen || isNone));
    mbHasMoved = !isServers && (mbHasMoved || now != selected);
    // Fill has selected what mItems knows, so the user's choice is put back over it.
    if (!isServers)
        Select(now);
    if (isPressed && mbHasMoved)
        ReleaseCapture(); // the mouse is over another entry now
    // The list scrolls back unless the server has chosen something else, which should then stay in
    // view. A caret whose entry is gone moves to row 0.
    if (!isServers || GetSelected() == selected) {
        SetTopIndex(top);
        if (mbMultiple)
            SetCaretIndex(std::max(rows.Find(caret), 0), FALSE);
    }
    rows.MoveClicks(m_hWnd, static_cast<int32_t>(SendMessage(LB_GETITEMHEIGHT)), top, GetTopIndex());
}

S_ListRows C_Feme_Listbox::GetRows() const
{
    // The function reads mItems when it is called, not a copy. Rows are told apart by a key made
    // from their text.
    return {mItems.GetItemCount(), [this](int32_t row) { return GetRowKey({mItems.GetItem(row)}); }};
}

// The server may fill the list first, and then choose among the new entries.
void C_Feme_Listbox::OnCreated(bool)
{
    mbHasServerChosen = false;
    // The flag is cleared before the call, so OnSelectionChanged sends only if the chosen entries
    // count as changed.
    if (std::exchange(mbHasMoved, false))
        OnSelectionChanged();
}

void C_Feme_Listbox::Fill()
{
    // Drawing is off while the entries are replaced, so that the list does not flash; Invalidate
    // then has it painted once. ResetContent drops the selection, too, which is why it is set
    // again.
    SetRedraw(FALSE);
    ResetContent();
    for (int32_t i = 0; i < mItems.GetItemCount(); ++i)
        AddString(mItems.GetItem(i).GetText());
    Select(GetKnown());
    SetRedraw(TRUE);
    Invalidate(FALSE);
}

// The choice that mItems holds, whereas GetSelected asks the window.
std::vector<int32_t> C_Feme_Listbox::GetKnown()
{
    std::vector<int32_t> chosen;
    for (int32_t i = 0; i < mItems.GetChosen().GetCount(); ++i)
        chosen.push_back(mItems.GetChosen()[i]);
    return chosen;
}

void C_Feme_Listbox::Select(std::span<const int32_t> entries)
{
    // To a list box, index -1 means all entries, so this clears the whole selection. For the same
    // reason the loop below skips negative numbers: -1 there would select everything.
    if (mbMultiple)
        SetSel(-1, FALSE);
    else
        SetCurSel(entries.empty() ? -1 : entries.front());
    for (const int32_t index : entries) {
        if (mbMultiple && index >= 0)
            SetSel(index);
    }
}

std::vector<int32_t> C_Feme_Listbox::GetSelected() const
{
    std::vector<int32_t> selected;
    for (int32_t index = 0; index < SendMessage(LB_GETCOUNT); ++index) {
        // The answer is positive for a selected entry, 0 for another and negative on failure.
        if (GetSel(index) > 0)
            selected.push_back(index);
    }
    return selected;
}

bool C_Feme_Listbox::GetDragText(C_StringU& text) const
{
    text.Clear();
    // Each entry ends with a line feed, so A and B give "A\nB\n". Without a selection the text
    // stays empty and the result is false.
    for (const int32_t index : GetSelected()) {
        text.Append(mItems.GetItem(index));
        text.AppendChar(u'\n');
    }
    return !text.IsEmpty();
}

void C_Feme_Listbox::WriteXmlContent(C_XmlString& xml) const
{
    // Only a digest of the texts in their order is written, so the XML shows that the list differs
    // but not how. An empty list writes nothing.
    C_Buffer content;
    for (int32_t i = 0; i < mItems.GetItemCount(); ++i)
        content.WriteStringU(mItems.GetItem(i));
    if (mItems.GetItemCount() > 0)
        xml.WriteElementA(u"D", ComputeContentDigest(content));
}

// --- Choices --------------------------------------------------------------------------------------------------------

void C_Feme_Listbox::OnSelectionChanged(bool evenIfSame)
{
    if (IsInsideReadOnly()) {
        Fill(); // the server locked the list during the click: the former choice is shown again
        return;
    }
    const std::vector<int32_t> selected = GetSelected();
    C_IntDifferenceArray& chosen = mItems.GetChosen();
    for (size_t i = 0; i < selected.size(); ++i)
        chosen.SetAt(static_cast<int32_t>(i), selected[i]);
    chosen.SetCount(static_cast<int32_t>(selected.size()));
    // A click that leaves the choice as it was sends nothing, except in a replay, which passes
    // evenIfSame.
    if (!evenIfSame && !chosen.IsChanged() && !mbHasMoved)
        return;
    // The server may choose others before it hears of this, also in the update that has moved the entries.
    if (mbHasMoved || GetController()->GetConnection().IsWaiting()) {
        for (size_t i = 0; i < selected.size(); ++i) {
            chosen.SetAt(static_cast<int32_t>(i), -1); // an entry is sent when it has changed
            chosen.SetAt(static_cast<int32_t>(i), selected[i]);
        }
    }
    // The event is held for the time in which a second click would make a double click; -1 stands
    // for no such wait.
    const int32_t delay = Reports(kWaitsForDoubleClick) ? static_cast<int32_t>(GetDoubleClickTime()) : -1;
    if (C_Buffer* event = BeginEvent(COM_LB_SelectionChanged, delay)) {
        chosen.Write(*event);
        // From here on ReadGroups keeps this choice against updates, as long as mUnsentChoice says
        // that it is there.
        mUnsentChoice.Note();
        // With multiple selection GetCurSel gives the entry that has the caret, which is the one
        // just clicked and not the first one selected.
        if (C_EventRecorder* recorder = GetController()->GetRecorder())
            recorder->RecordTestEventXY(*event, *this, GetCurSel(), mItems.GetItem(GetCurSel()));
    }
}

// An index of -1 clears the selection, as after a right click beside the entries of a list with
// multiple selection.
void C_Feme_Listbox::ChooseOnly(int32_t index)
{
    Select({&index, 1});
    OnSelectionChanged();
}

BOOL C_Feme_Listbox::OnReflectedCommand(UINT code)
{
    // Also called directly with LBN_DBLCLK, by a read-only list and by a replay. Other codes are
    // answered without any effect.
    if (code == LBN_SELCHANGE)
        OnSelectionChanged();
    else if (C_Buffer* event = code == LBN_DBLCLK ? BeginEvent(COM_LB_DblClick) : nullptr) {
        event->WriteInt32(GetCurSel());
        if (C_EventRecorder* recorder = GetController()->GetRecorder())
            recorder->RecordTestEvent3(*event, *this, -1, -1);
    }
    return TRUE;
}

int32_t C_Feme_Listbox::EntryAt(const CPoint& point) const
{
    BOOL isOutside = FALSE;
    // The cast turns 0xFFFF into -1, so an answer without an entry counts as none.
    const auto index = static_cast<int32_t>(static_cast<int16_t>(ItemFromPoint(point, isOutside)));
    return isOutside ? -1 : index;
}

void C_Feme_Listbox::OnLButtonDown(UINT flags, CPoint point)
{
    HoldStep(GetController(), StepHold::Press); // the choice is sent when the button comes up
    // Only the focus is taken here, since the base would let the list box choose the entry.
    if (IsInsideReadOnly())
        CListBox::SetFocus();
    else
        T_WindowElement::OnLButtonDown(flags, point);
    PrepareDrag(point);
}

// A read-only list still reports double clicks on chosen entries.
void C_Feme_Listbox::OnLButtonDblClk(UINT flags, CPoint point)
{
    if (!IsInsideReadOnly())
        T_WindowElement::OnLButtonDblClk(flags, point);
    else if (EntryAt(point) >= 0 && GetSel(EntryAt(point)) > 0)
        OnReflectedCommand(LBN_DBLCLK);
}

void C_Feme_Listbox::OnMouseMove(UINT flags, CPoint point)
{
    if (GetCapture() == this && IsDragPrepared())
        OnSelectionChanged(); // once the drag starts, the list may not report the choice that the press made
    if (!TrackDrag(flags, point))
        T_WindowElement::OnMouseMove(flags, point);
}

void C_Feme_Listbox::OnLButtonUp(UINT flags, CPoint point)
{
    ForgetDrag();
    RememberClick(GetController()->GetConnection().GetSkippedSends());
    T_WindowElement::OnLButtonUp(flags, point);
    // Comes last because the base call above makes the list report its choice, which still belongs
    // to the step held since the press.
    ReleaseStep(GetController(), StepHold::Press);
}

// A right click first chooses the entry under the mouse, then asks for the menu: the server makes the menu for the
// entry that is chosen when it is asked.
void C_Feme_Listbox::OnRButtonDown(UINT flags, CPoint point)
{
    T_WindowElement::OnRButtonDown(flags, point);
    const int32_t index = EntryAt(point);
    // An entry that is already chosen keeps the whole selection. With rows 1 and 3 chosen, a right
    // click on 3 leaves both, and one on 2 leaves only 2. Beside the entries, only a list with
    // multiple selection is cleared.
    if (!IsInsideReadOnly() && (index < 0 ? mbMultiple : !GetSel(index)))
        ChooseOnly(index);
    ClientToScreen(&point);
    SendMenuRequest(point);
}

// In a read-only list these keys scroll instead of choosing.
void C_Feme_Listbox::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    static constexpr std::pair<UINT, WPARAM> kScrolls[] = {{VK_UP, SB_LINEUP},    {VK_DOWN, SB_LINEDOWN},
                                                           {VK_PRIOR, SB_PAGEUP}, {VK_NEXT, SB_PAGEDOWN},
                                                           {VK_HOME, SB_TOP},     {VK_END, SB_BOTTOM}};
    if (!IsInsideReadOnly())
        return T_WindowElement::OnKeyDown(key, repeat, flags);
    // Keys that are not in the table are dropped, because the base could choose an entry with
    // them.
    for (const auto& [scrollKey, scroll] : kScrolls) {
        if (scrollKey != key)
            continue;
        platform::UseKey();
        SendMessage(WM_VSCROLL, scroll);
    }
}

void C_Feme_Listbox::OnChar(UINT character, UINT repeat, UINT flags)
{
    const CWnd* form = GetForm()->GetFormWindow();
    if (character == VK_TAB && form)
        form->SendMessage(WM_CHAR, VK_TAB);
    else if (!IsInsideReadOnly()) // the letter would choose what begins with it
        T_WindowElement::OnChar(character, repeat, flags);
}

bool C_Feme_Listbox::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action == ShortcutAction::DoubleClick) {
        TakeFocusForAction(*this);
        OnReflectedCommand(LBN_DBLCLK);
        return true;
    }
    if (entry.action != ShortcutAction::ChooseEntry)
        return false;
    const int32_t index =
        FindRecordedItem(entry, mItems.GetItemCount(), [this](int32_t i) { return mItems.GetItem(i); });
    // FindRecordedItem has reported the missing entry. The action was meant for this list all the
    // same, so the result is true.
    if (index < 0)
        return true;
    if (entry.inputState & kRightButtonDown) { // a right click asks for a menu and leaves the focus where it is
        ChooseOnly(index);
        return true;
    }
    TakeFocusForAction(*this);
    if (mbMultiple) {
        // A click in such a list switches one entry over and leaves the others, so the replay does
        // the same.
        SetSel(index, !GetSel(index));
        SetCaretIndex(index);
    } else {
        SetCurSel(index);
    }
    // Sends even if the entry was chosen already, as the recorded step had an event, too.
    OnSelectionChanged(true);
    return true;
}

// --- Look -----------------------------------------------------------------------------------------------------------

void C_Feme_Listbox::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__Element::ApplyStyles(oldAttributes);
    if (mbMultiple == static_cast<bool>(mAttributeWord & kMultipleSelection))
        return;
    MakeWindowAgain();
    // The new window is empty, so entries and selection have to be put back.
    Fill();
}

bool C_Feme_Listbox::UpdateFont()
{
    if (m_hWnd)
        SetFont(C_Client__Element::GetFont());
    QueueRedraw();
    return true;
}

bool C_Feme_Listbox::MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    constexpr WidgetLength kBesideText{4};
    constexpr int32_t kFrame = 4;
    constexpr int32_t kMost = 2560;
    width = height = 0;
    // If only the height is asked for, counting stops at kMost, where it would be cut anyway. For
    // the width all entries count, as the widest may be the last.
    for (int32_t i = 0; i < mItems.GetItemCount() && (asked.horizontal || height < kMost); ++i) {
        const C_StringU text = mItems.GetItem(i);
        // An empty entry is measured as a space, so that it still adds the height of a line.
        const SIZE size =
            MeasureText(text.IsEmpty() ? C_StringU(u" ") : text, asked.horizontal, asked.givenWidth, false);
        width = std::max<int32_t>(width, size.cx + kBesideText);
        height += size.cy;
    }
    // Three entries of 16 give a height of 48, and 52 with a frame. A list without entries stays
    // at 0 and gets no frame added.
    if (HasFrameStyle() && width > 0) {
        width += kFrame;
        height += kFrame;
    }
    width = std::min(width, kMost);
    height = std::min(height, kMost);
    ClampContentSize(*this, kHorizontal, width, height);
    ClampContentSize(*this, kVertical, height, width);
    return true;
}

HBRUSH C_Feme_Listbox::OnReflectedCtlColor(CDC* dc, UINT kind)
{
    return PaintBackground(kEditorColours, *dc, kind);
}

void C_Feme_Listbox::OnNcPaint()
{
    T_WindowElement::OnNcPaint(); // paints the scroll bar
    // Comes after the base, whose standard painting would otherwise cover this frame.
    PaintFrame(kEditorColours, platform::GetFocus());
}

} // namespace client
