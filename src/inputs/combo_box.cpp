/*
 * Handles what fields with a drop-down list share: it applies what the server sends, lets keys,
 * wheel and typing steer the list, and sends the chosen or typed value back. mCurrentIndex ties
 * the shown value to a list entry and falls to -1 once the value no longer comes from one.
 * mUnsentChoice keeps an update from overriding a choice the user has just made. Entries picked in
 * the list, by typing ahead or by a shortcut go through SelectItem, while typed values leave
 * through SendChangedValue. C_LineCombobox adds the single edit line with its alignment and caret.
 */
#include "inputs/combo_box.h"

#include "forms/element_commands.h"
#include "forms/layout/changes.h"
#include "forms/layout/geometry.h"
#include "forms/windows/form_tooltip.h"

#include "base/packing/digests.h"
#include "base/process/client_settings.h"
#include "base/process/input_state.h"
#include "base/text/base64.h"
#include "base/xml/xml_string.h"
#include "comm/commands.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "gui/lengths.h"
#include "gui/number_text.h"
#include "gui/tip_reader.h"

#include "platform/controls/button.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

// Masks for bits of mAttributeWord. If both bits of a pair are set, centred wins over right, and
// vertically centred wins over bottom.
enum ComboAttribute : uint32_t {
    kTextCentred = 0x40,
    kTextRight = 0x80,
    kListOnly = 0x1000,
    kServerMenu = 0x2000,
    kVerticallyCentred = 0x40000,
    kAtBottom = 0x80000,
};

DWORD ComboAlignment(uint32_t attributes)
{
    // 0x40 gives ES_CENTER, 0x80 gives ES_RIGHT, and 0xC0 gives ES_CENTER again, because the
    // centre bit is tested first.
    return attributes & kTextCentred ? ES_CENTER : attributes & kTextRight ? ES_RIGHT : ES_LEFT;
}

constexpr S_WidgetCommand kComboCommands[] = {
    Order<&C_LineCombobox::SetHorizontalAlignment>(16),
};

} // namespace

constinit const S_WidgetCommands C_LineCombobox::kCommands{kComboCommands};

// --- From the server ------------------------------------------------------------------------------------------------

int32_t C_Feme_BaseCombobox::GetVerticalPlacement() const
{
    return mAttributeWord & kVerticallyCentred ? C_Gui_EditLineBase::kCentre
           : mAttributeWord & kAtBottom        ? C_Gui_EditLineBase::kBottom
                                               : C_Gui_EditLineBase::kTop;
}

void C_Feme_BaseCombobox::ReadSizes(C_Buffer& reader)
{
    // The count may be read only from servers that send it, since one read too many would shift
    // all fields that follow in the record. For older servers the bottom value of the field's
    // rectangle serves as the number of rows.
    if (GetProtocol() >= since::kVisibleRows)
        reader.ReadInt32(mVisibleRows);
    else
        mVisibleRows = GetServerRect()[kBottom];
    if (ReadInsets(reader, since::kFieldInsets))
        UpdateFont();
}

uint32_t C_Feme_BaseCombobox::ApplyServerUpdate(C_Buffer& reader)
{
    // Must come before the update is read. If the index of an entry that the user has typed over
    // were still set, a change to that entry would make TakeChoice return it, and the typed text
    // would be lost.
    ForgetChangedItem();
    const uint32_t groups = C_DropField::ApplyServerUpdate(reader);
    if (C_Fe__Listbase::AreItemsIn(groups) && mList.IsOpen() && !mList.ShowNewItems())
        HighlightCurrent();
    return groups;
}

// A selection counts if the update contains one, or if the chosen entry is the shown one and its
// content has changed. Example: entry 2 is shown and the update rewrites it without sending a
// selection; chosen is 2, isItemNew is true, and 2 is returned so that the new content appears.
// While a choice of the user is still noted as unsent, chosen is -1 and the value stays.
int32_t C_Feme_BaseCombobox::TakeChoice(const C_Fe__Listbase& items, uint32_t groups, bool isItemNew)
{
    const int32_t chosen = mUnsentChoice.IsThere() ? -1 : items.GetFirstChosen();
    const bool isMeant = C_Fe__Listbase::IsSelectionIn(groups) || (isItemNew && chosen == mCurrentIndex);
    // The index is dropped even if nothing is returned below, because the entry there no longer
    // holds the value that is shown.
    if (isItemNew)
        mCurrentIndex = -1;
    if (!isMeant || chosen < 0)
        return -1;
    mCurrentIndex = chosen; // the entry may follow in a later update
    // With 3 items and a chosen index of 5, mCurrentIndex becomes 5 but the result is -1, as there
    // is nothing to show yet.
    return chosen < items.GetItemCount() ? chosen : -1;
}

bool C_Feme_BaseCombobox::ReadNumberList(C_Fe__NumListbase& items, C_Buffer& reader, uint32_t groups)
{
    // Taken before ReadList replaces the items. Comparing the same index before and after tells
    // whether the shown entry has changed, and two NaN values count as equal, which == would deny.
    const double former = items.GetItem(mCurrentIndex);
    items.ReadList(reader, groups);
    const int32_t chosen = TakeChoice(items, groups, !EqualDoubleOrBothNaN(former, items.GetItem(mCurrentIndex)));
    if (chosen >= 0)
        ApplySelection(chosen);
    return chosen >= 0;
}

// --- Look -----------------------------------------------------------------------------------------------------------

void C_Feme_BaseCombobox::ApplyStyles(uint32_t oldAttributes)
{
    // A list-only field keeps its edit line read-only even where the form allows input, because
    // letters typed there search for an entry instead of being inserted.
    GetEditWindow().SendMessage(EM_SETREADONLY, IsInsideReadOnly() || IsListOnly());
    C_DropField::ApplyStyles(oldAttributes);
}

BOOL C_Feme_BaseCombobox::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    if (!ShowsArrow())
        return C_DropField::OnSetCursor(window, hitTest, message);
    NoteMouse();
    SetCursor(LoadCursor(0, IDC_ARROW));
    // TRUE ends the handling of the message, so no other window replaces the arrow.
    return TRUE;
}

HBRUSH C_Feme_BaseCombobox::PaintEditBackground(CDC& dc, UINT kind)
{
    return PaintBackground(kEditorColours, dc, kind);
}

// --- List -----------------------------------------------------------------------------------------------------------

bool C_Feme_BaseCombobox::IsListOnly() const
{
    return mAttributeWord & kListOnly;
}

void C_Feme_BaseCombobox::OpenDropDown(bool pressed)
{
    // An open list is left as it is, so the key handlers can call this without asking first.
    if (!IsOpenToInput(*this) || mList.IsOpen())
        return;
    GetEditWindow().SetFocus();
    S_DropListLook look;
    look.font = C_Client__Element::GetFont();
    look.fore = GetStateForeColor(kEditorColours);
    look.back = GetStateBackColor(kEditorColours);
    look.frame = mAttributeWord & kColouredFrame ? GetFrameColor() : 0;
    // Values from kColourNotSet upwards are not colours, so the system's shadow colour takes their
    // place.
    if (look.frame >= kColourNotSet)
        look.frame = GetSysColor(COLOR_BTNSHADOW);
    look.rows = mVisibleRows;
    if (mList.Open(WindowRect(), look, pressed))
        HighlightCurrent();
}

// If the user has typed the beginning of an entry, that entry is highlighted, so that Enter chooses it.
void C_Feme_BaseCombobox::HighlightCurrent()
{
    ForgetChangedItem();
    const int32_t current = FindCurrentItem();
    const bool isThere = current >= 0 && current < GetItemCount();
    // The text is searched for only if the value belongs to no entry in the list. A negative
    // result leaves the highlight alone.
    if (const int32_t like = isThere ? current : mList.ShowText(GetShownText().GetView()); like >= 0)
        mList.Highlight(like);
}

void C_Feme_BaseCombobox::OnListClosed()
{
    // ShowTypedText uses the form's tip for the letters typed into the list. Without such letters
    // the tip is not touched, as it may have been shown for another reason.
    if (I_FormToolTip* tip = GetForm() && !mList.GetTypedText().IsEmpty() ? GetForm()->GetToolTip() : nullptr)
        tip->Hide();
}

// Once the value has changed, it no longer counts as that of the chosen entry.
void C_Feme_BaseCombobox::ForgetChangedItem()
{
    if (mCurrentIndex >= 0 && IsValueChanged())
        mCurrentIndex = -1;
}

// Makes an entry the field's value and reports it to the server. An index outside the list, such
// as -1, changes nothing, so callers may pass on a search result unchecked.
void C_Feme_BaseCombobox::SelectItem(int32_t index)
{
    if (index < 0 || index >= GetItemCount())
        return;
    // If entry 2 was chosen and then typed over, the index becomes -1 here, so that choosing 2
    // again differs from it and is sent.
    ForgetChangedItem();
    if (index != mCurrentIndex) {
        // Without an event neither the value nor the index changes, so the field does not show a
        // choice that the server was not told of.
        if (C_Buffer* event = BeginEvent(COM_SelectTrigger)) {
            // The input state stands before the index; servers with an older protocol get the
            // index alone.
            if (GetProtocol() >= since::kInputStates)
                event->WriteInt32(GetInputState());
            event->WriteInt32(index);
            ApplySelection(index);
            mCurrentIndex = index;
            // From now on TakeChoice ignores the server's selection while this mark is there; an
            // update that was already under way could otherwise set the field back.
            mUnsentChoice.Note();
            FollowContent(*this);
            if (C_EventRecorder* recorder = GetController()->GetRecorder())
                recorder->RecordTestEventXY(*event, *this, index, GetItemText(index));
        }
    }
    // The edit line gets the focus even if the entry was already the current one and nothing was
    // sent.
    GetEditWindow().SetFocus();
}

// --- Keys -----------------------------------------------------------------------------------------------------------

bool C_Feme_BaseCombobox::HandleKey(UINT key)
{
    const bool isOpen = mList.IsOpen();
    switch (key) {
    case VK_TAB:
    case VK_F1: return true;
    case VK_RETURN:
    case VK_ESCAPE:
        if (isOpen) {
            // Read before the list closes, because SelectItem needs it afterwards. Escape closes
            // the list too, but leaves the value alone.
            const int32_t chosen = mList.GetHighlighted();
            mList.Close();
            if (key == VK_RETURN)
                SelectItem(chosen);
        }
        return true;
    case VK_F4: isOpen ? mList.Close() : OpenDropDown(false); return true;
    case VK_DOWN:
        if (isOpen)
            mList.MoveHighlight(1);
        else
            OpenDropDown(false);
        return true;
    // Moves by one entry like the down key, but does not call OpenDropDown for a closed list.
    case VK_NEXT: mList.MoveHighlight(1); return true;
    case VK_UP:
    case VK_PRIOR: mList.MoveHighlight(-1); return true;
    case VK_DELETE:
        // Deleting parts the text from its entry. In a list-only box the key deletes nothing, so
        // the entry stays current.
        if (!IsListOnly())
            mCurrentIndex = -1;
        [[fallthrough]];
    case VK_HOME:
    case VK_END:
    case VK_LEFT:
    case VK_RIGHT:
        // Nothing can be edited in a list-only box, so editing keys open the list. Letters arrive in HandleCharacter.
        if (IsListOnly())
            OpenDropDown(false);
        // With an editable text, false leaves the key to the edit line, which moves the caret or
        // deletes.
        return IsListOnly();
    default: return false;
    }
}

bool C_Feme_BaseCombobox::HandleCharacter(UINT character)
{
    // The key codes used in this method equal the character codes: tab 9, Enter 13, Escape 27 and
    // backspace 8.
    if (character == VK_TAB) {
        PassTabOn(*this);
        return true;
    }
    StartHoverTimer();
    if (character == VK_RETURN || character == VK_ESCAPE) {
        if (character == VK_RETURN && !IsListOnly())
            SendChangedValue(this, ValueTime::Now);
        return true;
    }
    // Control characters such as Ctrl+C, which is 3, lie below the blank and are left to the edit
    // line. Backspace is the exception and goes on to TypeAhead.
    if (!IsListOnly() || (character < u' ' && character != VK_BACK))
        return false;
    OpenDropDown(false);
    // The entry found is chosen at once, without waiting for Enter.
    SelectItem(mList.TypeAhead(static_cast<char16_t>(character)));
    ShowTypedText();
    return true;
}

void C_Feme_BaseCombobox::ShowTypedText()
{
    constexpr WidgetLength kRight{10}, kAbove{32}; // from the field's upper right corner
    I_FormToolTip* tip = GetForm()->GetToolTip();
    // The list can still be closed here, because OpenDropDown refuses a field that is not open to
    // input.
    if (!tip || !mList.IsOpen())
        return;
    const CRect window = WindowRect();
    tip->ShowTipAt(MakeTipText(mList.GetTypedText()), {window.right + kRight, window.top - kAbove}, true);
}

void C_Feme_BaseCombobox::OnTyped(const C_StringU& text)
{
    if (IsInsideReadOnly())
        return;
    StartHoverTimer();
    // Typed text does not count as an entry, even if it reads the same as one.
    mCurrentIndex = -1;
    C_StringU typed = text;
    // Only the copy used for the search loses its trailing blanks; the field keeps them.
    typed.TrimRight();
    mList.ShowText(typed.GetView());
}

BOOL C_Feme_BaseCombobox::OnMouseWheel(UINT flags, SHORT delta, CPoint point)
{
    if (!mList.IsOpen())
        return C_DropField::OnMouseWheel(flags, delta, point);
    mList.Wheel(delta);
    return TRUE;
}

// --- Focus and value ------------------------------------------------------------------------------------------------

void C_Feme_BaseCombobox::OnEditContextMenu(CPoint point)
{
    DefaultPopupPosition(point); // the point is (-1, -1) when a key opened the menu
    GetEditWindow().SetFocus();
    // Once a request has gone out, the menu comes later through ShowTracked, or through
    // SkipTracked, which shows the client's own. If none goes out, the client's own menu appears
    // right away.
    if (!(mAttributeWord & kServerMenu) || !SendMenuRequest(point))
        ShowEditMenuAt(point);
}

void C_Feme_BaseCombobox::ShowTracked()
{
    if (g_ClientSettings.standardPopup)
        AppendEditMenu(*GetPopup());
    TrackPopup(GetEditWindow().m_hWnd, GetRequestedPoint());
}

bool C_Feme_BaseCombobox::SendChangedValue(C_Client__Element* cause, ValueTime time)
{
    return SendFieldValue(*this, cause, time, [this, time](C_Buffer& buffer) {
        // If the server already knows the value, nothing is written and the index stays, so
        // pressing Enter in an unchanged field does not part the value from its entry.
        const bool changed = WriteChangedValue(buffer, time == ValueTime::NowWithBlanks);
        if (changed) {
            mCurrentIndex = -1;
            mUnsentChoice.Note();
            FollowContent(*this);
        }
        return changed;
    });
}

bool C_Feme_BaseCombobox::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action == ShortcutAction::SetValue) {
        TakeFocusForAction(*this);
        ShowActionValue(entry.text);
        // A blank at the end of the recorded text is part of the value: "12 " is sent with its
        // blank kept, while "12" goes the normal way.
        SendChangedValue(this, entry.text.GetView().ends_with(u' ') ? ValueTime::NowWithBlanks : ValueTime::Now);
        return true;
    }
    if (entry.action != ShortcutAction::ChooseEntry)
        return false;
    TakeFocusForAction(*this);
    const int32_t index = FindRecordedItem(entry, GetItemCount(), [this](int32_t i) { return GetItemText(i); });
    if (index >= 0) {
        mCurrentIndex = -1; // otherwise choosing the entry that is already shown would send nothing
        SelectItem(index);
    }
    // True even if no entry matched, because the action was of a kind that this field handles.
    return true;
}

void C_Feme_BaseCombobox::WriteXmlContent(C_XmlString& xml) const
{
    const C_StringU text = GetValueText();
    xml.WriteElementU(u"L", text);
    // The digest covers the text as C_Buffer packs it, not the bare characters, so a comparison
    // must pack the text in the same way.
    C_Buffer content;
    content.WriteStringU(text);
    xml.WriteElementA(u"D", ComputeContentDigest(content));
}

// --- With an edit line ----------------------------------------------------------------------------------------------

bool C_LineCombobox::CreateEdit()
{
    constexpr DWORD kStyle = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | ES_AUTOHSCROLL;
    return GetEditWindow().CreateEx(0, u"EDIT", nullptr, kStyle | ComboAlignment(mAttributeWord), 0, 0, 0, 0, m_hWnd,
                                    kEditId);
}

// The server may send fitting entries while the user types, so the caret keeps its place.
uint32_t C_LineCombobox::ApplyServerUpdate(C_Buffer& reader)
{
    const auto place = GetEditWindow().GetPlace();
    const uint32_t groups = C_Feme_BaseCombobox::ApplyServerUpdate(reader);
    if (groups & kOwnGroups)
        GetEditWindow().GoTo(place);
    return groups;
}

void C_LineCombobox::ApplyStyles(uint32_t oldAttributes)
{
    GetEditWindow().SetVerticalPlacement(GetVerticalPlacement());
    // The exclusive or leaves the bits that differ: 0x40 before and 0x80 now give 0xC0, and the
    // text is aligned anew. If they are equal, an alignment set by SetHorizontalAlignment
    // survives. For old attributes of 0 the step is skipped; CreateEdit passes the alignment as a
    // window style.
    if (oldAttributes != 0 && (oldAttributes ^ mAttributeWord) & (kTextCentred | kTextRight))
        GetEditWindow().SetHorizontalPlacement(ComboAlignment(mAttributeWord));
    C_Feme_BaseCombobox::ApplyStyles(oldAttributes);
}

// Reached by order 16 in kComboCommands: 0 is left, 1 centre, 2 right, and other numbers are
// ignored. mAttributeWord does not change, so the next change of its alignment bits replaces this
// setting.
void C_LineCombobox::SetHorizontalAlignment(int32_t alignment)
{
    constexpr DWORD kPlacements[] = {ES_LEFT, ES_CENTER, ES_RIGHT};
    if (alignment >= 0 && alignment <= 2)
        GetEditWindow().SetHorizontalPlacement(kPlacements[alignment]);
}

} // namespace client
