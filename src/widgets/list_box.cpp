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
#include "platform/window/typed_ahead.h"

#include <algorithm>

namespace client {

namespace {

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
    mbMultiple = mAttributeWord & kMultipleSelection;
    CreateWindowOfClass(WC_LISTBOX, WS_VSCROLL | LBS_HASSTRINGS | LBS_NOTIFY | (mbMultiple ? LBS_MULTIPLESEL : 0),
                        GetId());
}

// --- Entries --------------------------------------------------------------------------------------------------------

void C_Feme_Listbox::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const C_IntDifferenceArray chosen = mItems.GetChosen();
    const int32_t top = GetTopIndex(), pressed = GetCapture() == this && !mbMultiple ? GetCurSel() : -1;
    mItems.ReadList(reader, groups);
    if (mUnsentChoice.IsThere())
        mItems.GetChosen() = chosen;
    if (groups & kItemGroups)
        Fill();
    if (!C_Fe__Listbase::AreItemsIn(groups))
        return;
    const auto textOf = [this](int32_t index) { return mItems.GetItem(index); };
    const auto height = static_cast<int32_t>(SendMessage(LB_GETITEMHEIGHT));
    const std::vector<int32_t> itemsNow = mSeen.Take(mItems.GetItemCount(), textOf, top, height);
    if (pressed >= 0) { // the choice is reported when the button comes up
        const int32_t now = itemsNow[static_cast<size_t>(pressed)];
        SetCurSel(now);
        mPressShift += (now - GetTopIndex() - pressed + top) * height;
    }
}

// Entries to which the user has scrolled stay in sight when the server changes other things.
void C_Feme_Listbox::Fill()
{
    const int32_t top = GetTopIndex();
    const int32_t caret = GetCaretIndex();
    const std::u16string topText = CListBox::GetText(top);
    const std::vector<int32_t> formerlySelected = GetSelected();
    SetRedraw(FALSE);
    ResetContent();
    for (int32_t i = 0; i < mItems.GetItemCount(); ++i)
        AddString(mItems.GetItem(i).GetText());
    const C_IntDifferenceArray& chosen = mItems.GetChosen();
    for (int32_t i = 0; mbMultiple && i < chosen.GetCount(); ++i)
        SetSel(chosen[i]);
    if (!mbMultiple)
        SetCurSel(mItems.GetFirstChosen());
    if (top < mItems.GetItemCount() && CListBox::GetText(top) == topText && GetSelected() == formerlySelected) {
        if (mbMultiple)
            SetCaretIndex(caret, FALSE);
        SetTopIndex(top);
    }
    SetRedraw(TRUE);
    Invalidate(FALSE);
}

std::vector<int32_t> C_Feme_Listbox::GetSelected() const
{
    std::vector<int32_t> selected(static_cast<size_t>(mbMultiple ? std::max(GetSelCount(), 0) : 1));
    if (mbMultiple)
        SendMessage(LB_GETSELITEMS, selected.size(), reinterpret_cast<LPARAM>(selected.data()));
    else if (GetCurSel() >= 0)
        selected[0] = GetCurSel();
    else
        selected.clear();
    return selected;
}

bool C_Feme_Listbox::GetDragText(C_StringU& text) const
{
    text.Clear();
    for (const int32_t index : GetSelected()) {
        text.Append(mItems.GetItem(index));
        text.AppendChar(u'\n');
    }
    return !text.IsEmpty();
}

void C_Feme_Listbox::WriteXmlContent(C_XmlString& xml) const
{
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
    if (!evenIfSame && !chosen.IsChanged())
        return;
    const int32_t delay = Reports(kWaitsForDoubleClick) ? static_cast<int32_t>(GetDoubleClickTime()) : -1;
    if (C_Buffer* event = BeginEvent(COM_LB_SelectionChanged, delay)) {
        chosen.Write(*event);
        mUnsentChoice.Note();
        if (C_EventRecorder* recorder = GetController()->GetRecorder())
            recorder->RecordTestEventXY(*event, *this, GetCurSel(), mItems.GetItem(GetCurSel()));
    }
}

void C_Feme_Listbox::ChooseOnly(int32_t index)
{
    if (mbMultiple) {
        SetSel(-1, FALSE);
        if (index >= 0)
            SetSel(index);
    } else {
        SetCurSel(index);
    }
    OnSelectionChanged();
}

BOOL C_Feme_Listbox::OnReflectedCommand(UINT code)
{
    if (code == LBN_SELCHANGE)
        OnSelectionChanged();
    else if (C_Buffer* event = code == LBN_DBLCLK ? BeginEvent(COM_LB_DblClick) : nullptr) {
        event->WriteInt32(GetCurSel());
        if (C_EventRecorder* recorder = GetController()->GetRecorder())
            recorder->RecordTestEvent3(*event, *this, -1, -1);
    }
    return TRUE;
}

// Without the entry that the user wanted, nothing is chosen.
bool C_Feme_Listbox::FindPressed(int32_t y)
{
    const auto height = static_cast<int32_t>(SendMessage(LB_GETITEMHEIGHT));
    const std::optional<int32_t> now = mSeen.FindNow(y, platform::GetMessageTime(), GetTopIndex(), height);
    mPressShift = now.value_or(y) - y;
    if (now)
        return true;
    platform::ReportMiss();
    if (!mbMultiple && !IsInsideReadOnly())
        ChooseOnly(-1);
    return false;
}

// The list hears of the mouse where the pressed entry is now.
LRESULT C_Feme_Listbox::DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK || (message == WM_MOUSEMOVE && wParam & MK_LBUTTON))
        lParam = MAKELPARAM(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam) + mPressShift);
    return T_WindowElement::DefWindowProc(message, wParam, lParam);
}

void C_Feme_Listbox::OnLButtonDown(UINT flags, CPoint point)
{
    if (!FindPressed(point.y))
        return;
    HoldStep(GetController(), StepHold::Press); // the choice is sent when the button comes up
    if (IsInsideReadOnly())
        CListBox::SetFocus();
    else
        T_WindowElement::OnLButtonDown(flags, point);
    PrepareDrag(point);
}

// A read-only list still reports double clicks on chosen entries.
void C_Feme_Listbox::OnLButtonDblClk(UINT flags, CPoint point)
{
    BOOL isOutside = FALSE;
    if (!FindPressed(point.y))
        return;
    if (!IsInsideReadOnly())
        T_WindowElement::OnLButtonDblClk(flags, point);
    else if (GetSel(static_cast<int>(ItemFromPoint(point, isOutside))) > 0 && !isOutside)
        OnReflectedCommand(LBN_DBLCLK);
}

void C_Feme_Listbox::OnMouseMove(UINT flags, CPoint point)
{
    if (flags & MK_LBUTTON && IsDragPrepared())
        OnSelectionChanged(); // once the drag starts, the list may not report the choice that the press made
    if (!TrackDrag(flags, point))
        T_WindowElement::OnMouseMove(flags, point);
}

void C_Feme_Listbox::OnLButtonUp(UINT flags, CPoint point)
{
    ForgetDrag();
    RememberClick(GetController()->GetConnection().GetSkippedSends());
    T_WindowElement::OnLButtonUp(flags, point);
    ReleaseStep(GetController(), StepHold::Press);
}

// A right click first chooses the entry under the mouse, then asks for the menu: the server makes the menu for the
// entry that is chosen when it is asked.
void C_Feme_Listbox::OnRButtonDown(UINT flags, CPoint point)
{
    if (!FindPressed(point.y))
        return;
    T_WindowElement::OnRButtonDown(flags, point);
    BOOL isOutside = FALSE;
    const CPoint now(point.x, point.y + mPressShift);
    const auto index = static_cast<int32_t>(static_cast<int16_t>(ItemFromPoint(now, isOutside)));
    if (isOutside || index < 0) {
        if (mbMultiple && !IsInsideReadOnly())
            ChooseOnly(-1);
    } else if (!GetSel(index) && !IsInsideReadOnly()) {
        ChooseOnly(index);
    }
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
        TakeFocusForAction();
        OnReflectedCommand(LBN_DBLCLK);
        return true;
    }
    if (entry.action != ShortcutAction::ChooseEntry)
        return false;
    const int32_t index =
        FindRecordedItem(entry, mItems.GetItemCount(), [this](int32_t i) { return mItems.GetItem(i); });
    if (index < 0)
        return true;
    if (entry.inputState & kRightButtonDown) { // a right click asks for a menu and leaves the focus where it is
        ChooseOnly(index);
        return true;
    }
    TakeFocusForAction();
    if (mbMultiple) {
        SetSel(index, !GetSel(index));
        SetCaretIndex(index);
    } else {
        SetCurSel(index);
    }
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
    Fill();
}

bool C_Feme_Listbox::UpdateFont()
{
    if (m_hWnd)
        SetFont(C_Client__Element::GetFont());
    QueueRedraw();
    return true;
}

bool C_Feme_Listbox::MeasureContentSize(bool horizontal, bool, int32_t givenWidth, int32_t, int32_t& width,
                                        int32_t& height)
{
    constexpr WidgetLength kBesideText{4};
    constexpr int32_t kFrame = 4;
    constexpr int32_t kMost = 2560;
    width = height = 0;
    for (int32_t i = 0; i < mItems.GetItemCount() && (horizontal || height < kMost); ++i) {
        const C_StringU text = mItems.GetItem(i);
        const SIZE size = MeasureText(text.IsEmpty() ? C_StringU(u" ") : text, horizontal, givenWidth, false);
        width = std::max<int32_t>(width, size.cx + kBesideText);
        height += size.cy;
    }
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
    CWindowDC dc(this);
    if (HasFrameStyle())
        DrawBorder(kEditorColours, dc.m_hDC, platform::GetFocus());
}

} // namespace client
