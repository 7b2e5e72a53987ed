#include "inputs/edit_element.h"

#include "forms/element_commands.h"
#include "forms/layout/changes.h"
#include "forms/layout/geometry.h"

#include "base/packing/digests.h"
#include "base/process/client_settings.h"
#include "base/process/input_state.h"
#include "base/xml/xml_string.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/values/colours.h"
#include "gui/lengths.h"
#include "platform/system/system_values.h"
#include "platform/window/key_use.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kHintIsLighter = 135; // how much lighter than the text the hint is

DWORD EditAlignment(uint32_t attributes)
{
    if (attributes & kEditCentred)
        return ES_CENTER;
    return attributes & kEditRight ? ES_RIGHT : ES_LEFT;
}

int32_t VerticalPlacement(uint32_t attributes)
{
    if (attributes & kEditVerticallyCentred)
        return C_Gui_EditLineBase::kCentre;
    return attributes & kEditAtBottom ? C_Gui_EditLineBase::kBottom : C_Gui_EditLineBase::kTop;
}

template <class EditLine>
constexpr S_WidgetCommand kEditCommands[] = {Order<&T_EditElement<EditLine>::SetHorizontalAlignment>(16)};

} // namespace

template <class EditLine> constinit const S_WidgetCommands T_EditElement<EditLine>::kCommands{kEditCommands<EditLine>};

// --- Creation and destruction ---------------------------------------------------------------------------------------

template <class EditLine>
T_EditElement<EditLine>::T_EditElement(C_Buffer& reader, C_Client__Form* form)
    : T_HoverElement<T_ShortcutFirst<EditLine>>(reader, form, true)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
    , C_TextDragDrop(static_cast<C_Client__Element&>(*this), static_cast<C_Gui_EditLineBase&>(*this))
{
    this->SetDefaultColours(COLOR_WINDOWTEXT, COLOR_WINDOW);
    this->SetVerticalPlacement(VerticalPlacement(this->mAttributeWord));
    // The insets stand first among the field's own values, and the window is created with them.
    this->ReadInsets(reader, since::kFieldInsets);
}

template <class EditLine> void T_EditElement<EditLine>::CreateElementWindow()
{
    this->CreateWindowOfClass(u"EDIT", ES_AUTOHSCROLL | EditAlignment(this->mAttributeWord), this->GetId());
    SetDropWindow(this);
}

template <class EditLine> uint32_t T_EditElement<EditLine>::ApplyServerUpdate(C_Buffer& reader)
{
    const auto place = this->GetPlace();
    const uint32_t groups = UpdateBehindTyping(*this, reader);
    if (groups & kOwnGroups)
        this->GoTo(place);
    return groups;
}

template <class EditLine> void T_EditElement<EditLine>::ReadPlaceholder(C_Buffer& reader)
{
    reader.ReadMultiStringU(mPlaceholder);
    this->QueueRedraw();
}

template <class EditLine> void T_EditElement<EditLine>::ApplyStyles(uint32_t oldAttributes)
{
    const DWORD before = EditLine::GetStyle();
    this->mExtraWindowStyle = (this->mExtraWindowStyle & ~ES_READONLY) | (this->IsInsideReadOnly() ? ES_READONLY : 0);
    C_Client__Element::ApplyStyles(oldAttributes);
    const uint32_t changed = oldAttributes ? oldAttributes ^ this->mAttributeWord : 0;
    if (changed & (kEditCentred | kEditRight))
        SetAlignmentStyle(EditAlignment(this->mAttributeWord));
    if (changed & (kEditVerticallyCentred | kEditAtBottom)) {
        this->SetVerticalPlacement(VerticalPlacement(this->mAttributeWord));
        this->SetWindowPos(0, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
    }
    if ((EditLine::GetStyle() ^ before) & (ES_READONLY | WS_DISABLED))
        this->Invalidate(FALSE);
}

template <class EditLine> void T_EditElement<EditLine>::SetHorizontalAlignment(int32_t alignment)
{
    switch (alignment) {
    case 1: SetAlignmentStyle(ES_CENTER); break;
    case 2: SetAlignmentStyle(ES_RIGHT); break;
    default: SetAlignmentStyle(ES_LEFT); break;
    }
}

template <class EditLine> void T_EditElement<EditLine>::SetAlignmentStyle(DWORD style)
{
    this->mExtraWindowStyle = (this->mExtraWindowStyle & ~(ES_CENTER | ES_RIGHT)) | style;
    this->SetHorizontalPlacement(style);
}

// --- Value ----------------------------------------------------------------------------------------------------------

template <class EditLine> bool T_EditElement<EditLine>::SendChangedValue(C_Client__Element* cause, ValueTime time)
{
    return SendFieldValue(*this, cause, time, [this, time](C_Buffer& buffer) {
        const bool changed = WriteChangedValue(buffer, time == ValueTime::NowWithBlanks);
        this->ForgetTyping();
        if (changed) {
            mUnsentChoice.Note();
            FollowContent(*this);
        }
        return changed;
    });
}

template <class EditLine> bool T_EditElement<EditLine>::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action != ShortcutAction::SetValue)
        return false;
    TakeFocusForAction(*this);
    ShowActionValue(entry.text);
    SendChangedValue(this, entry.text.GetView().ends_with(u' ') ? ValueTime::NowWithBlanks : ValueTime::Now);
    return true;
}

template <class EditLine> void T_EditElement<EditLine>::WriteXmlContent(C_XmlString& xml) const
{
    const bool isSecret = this->IsPassword();
    const C_StringU text = isSecret ? C_StringU() : C_StringU(std::u16string_view(this->GetWindowText()));
    xml.WriteElementU(u"L", text);
    C_Buffer content;
    content.WriteStringU(text);
    content.WriteStringU(isSecret ? C_StringU() : mPlaceholder);
    xml.WriteElementA(u"D", ComputeContentDigest(content));
    if (isSecret)
        xml.WriteElementU(u"S0", u"password");
}

// --- Size -----------------------------------------------------------------------------------------------------------

template <class EditLine> std::optional<RECT> T_EditElement<EditLine>::GetNonClientInsets() const
{
    const S_Rect4* insets = this->GetInsets();
    return insets ? std::optional(RECT{insets->left, insets->top, insets->right, insets->bottom}) : std::nullopt;
}

template <class EditLine> bool T_EditElement<EditLine>::UpdateFont()
{
    const bool changed = FollowFont(*this, this->HasFrameStyle() ? kFieldFrame : 0, mContentHeight);
    if (this->m_hWnd)
        this->ApplyFont(C_Client__Element::GetFont(), this->IsPlacedByFont() ? this : nullptr);
    this->QueueRedraw();
    return changed;
}

template <class EditLine>
bool T_EditElement<EditLine>::MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    width = 0;
    height = mContentHeight;
    if (asked.horizontal) {
        constexpr WidgetLength kRoomForCaret{4}; // so that the user still sees an empty field
        const S_Rect4* insets = this->GetInsets();
        width = this->MeasureText(C_StringU(std::u16string_view(this->GetWindowText())), true, 0, false).cx +
                kRoomForCaret + (insets ? insets->left + insets->right : 0) + (this->HasFrameStyle() ? kFieldFrame : 0);
    }
    ClampContentSize(*this, width, height);
    return true;
}

// --- Keys -----------------------------------------------------------------------------------------------------------

template <class EditLine> LRESULT T_EditElement<EditLine>::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // Commands that change the text without a character count as typing, too.
    const bool changesText = message == WM_PASTE || message == WM_CUT || message == WM_CLEAR || message == WM_UNDO ||
                             (message == WM_KEYDOWN && (wParam == VK_DELETE || (wParam == 'Z' && IsCtrlDown())));
    if (changesText && !(CWnd::GetStyle() & ES_READONLY))
        this->StartHoverTimer();
    return T_HoverElement<T_ShortcutFirst<EditLine>>::WindowProc(message, wParam, lParam);
}

template <class EditLine> void T_EditElement<EditLine>::OnChar(UINT character, UINT repeat, UINT flags)
{
    constexpr UINT kCtrlZ = 26;
    const uint32_t attributes = this->mAttributeWord;
    if ((character == VK_RETURN && attributes & kEditReturnIsTab) ||
        (character == VK_ESCAPE && attributes & kEditEscapeReverts))
        platform::UseKey();
    if (character == VK_TAB || (character == VK_RETURN && attributes & kEditReturnIsTab)) {
        PassTabOn(*this);
    } else if (character == kCtrlZ && IsCtrlDown()) {
        TakeBack();
    } else if (character == VK_ESCAPE && attributes & kEditEscapeReverts) {
        this->StartHoverTimer();
        TakeBack();
        this->PlaceCaretOnFocus();
    } else {
        this->StartHoverTimer();
        EditLine::OnChar(character, repeat, flags);
    }
}

template <class EditLine> void T_EditElement<EditLine>::OnSetFocus(CWnd* former)
{
    EditLine::OnSetFocus(former);
    this->RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME);
}

template <class EditLine> void T_EditElement<EditLine>::OnKillFocus(CWnd* next)
{
    EditLine::OnKillFocus(next);
    ForgetDrag();
    this->RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME);
}

template <class EditLine> void T_EditElement<EditLine>::OnContextMenu(CWnd* window, CPoint point)
{
    this->DefaultPopupPosition(point); // the point is (-1, -1) when a key opened the menu
    C_Client__Element::SetFocus(false);
    if (!(this->mAttributeWord & kEditServerMenu) || !SendMenuRequest(point))
        EditLine::OnContextMenu(window, point);
}

template <class EditLine> void T_EditElement<EditLine>::ShowTracked()
{
    if (g_ClientSettings.standardPopup)
        AppendEditCommands(*this->GetPopup(), *this, GetEditMenuItems());
    C_Client__ContextMenu::ShowTracked();
}

// --- Dragged texts --------------------------------------------------------------------------------------------------

template <class EditLine> void T_EditElement<EditLine>::OnLButtonDown(UINT flags, CPoint point)
{
    if (flags & MK_SHIFT || !HoldPress(point))
        EditLine::OnLButtonDown(flags, point);
}

template <class EditLine> void T_EditElement<EditLine>::OnMouseMove(UINT flags, CPoint point)
{
    if (!TrackDrag(flags, point))
        T_HoverElement<T_ShortcutFirst<EditLine>>::OnMouseMove(flags, point);
}

template <class EditLine> void T_EditElement<EditLine>::OnLButtonUp(UINT flags, CPoint point)
{
    EndPress(flags, point);
    EditLine::OnLButtonUp(flags, point);
}

template <class EditLine> void T_EditElement<EditLine>::OnTextDropped(const C_StringU& text, const POINT& point)
{
    this->DropText(text, point);
    SendChangedValue(nullptr, ValueTime::WhenLeft);
}

// --- Painting -------------------------------------------------------------------------------------------------------

template <class EditLine> HBRUSH T_EditElement<EditLine>::OnReflectedCtlColor(CDC* dc, UINT kind)
{
    return this->PaintBackground(kEditorColours, *dc, kind);
}

template <class EditLine> void T_EditElement<EditLine>::OnPaint()
{
    CPaintDC dc(this);
    this->DefWindowProc(WM_PAINT, dc.m_hDC, 0);
    if (!mPlaceholder.IsEmpty() && this->GetWindowTextLength() == 0)
        PaintPlaceholder(dc.m_hDC);
    if (RECT insets; !this->GetTextInsets(insets))
        PaintFocusMark(dc.m_hDC, 0);
}

template <class EditLine> void T_EditElement<EditLine>::PaintFocusMark(HDC dc, int32_t place) const
{
    if (HasFocusMark())
        DrawFocusCorner(dc, place, place, this->mAttributeWord & kColouredFrame,
                        this->GetStateColors(kEditorColours).frame);
}

template <class EditLine> void T_EditElement<EditLine>::PaintPlaceholder(HDC dc) const
{
    constexpr WidgetLength kRightMargin{6};
    RECT rect;
    this->GetRect(&rect);
    rect.right = this->ClientRect().right - kRightMargin;
    const DWORD style = EditLine::GetStyle();
    UINT alignment = DT_LEFT;
    if (style & ES_RIGHT)
        alignment = DT_RIGHT;
    else if (style & ES_CENTER)
        alignment = DT_CENTER;
    const COLORREF hint = StateColoursOf(kEditorColours).information;
    const HGDIOBJ former = SelectObject(dc, C_Client__Element::GetFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, hint == kColourNotSet ? BrightenColor(this->GetForeColor(), kHintIsLighter) : hint);
    DrawText(dc, mPlaceholder.GetText(), mPlaceholder.GetLength(), &rect, alignment | DT_NOPREFIX);
    SelectObject(dc, former);
}

template <class EditLine> void T_EditElement<EditLine>::OnNcPaint()
{
    CWindowDC dc(this);
    // The margins have the same colour as the background of the text, also while the field has the focus.
    this->PaintBackground(kEditorColours, dc, CTLCOLOR_EDIT);
    const COLORREF background = GetBkColor(dc.m_hDC);
    this->PaintInsets(dc.m_hDC, background);
    if (this->HasFrameStyle()) {
        RECT frame = this->WindowRect();
        OffsetRect(&frame, -frame.left, -frame.top);
        this->DrawBorder(kEditorColours, dc.m_hDC, frame,
                         HasFocusMark() && this->mAttributeWord & kColouredFrame ? this->m_hWnd : 0, background);
        this->PaintHoverFrame(dc.m_hDC);
    }
    if (RECT insets; this->GetTextInsets(insets))
        PaintFocusMark(dc.m_hDC, this->HasFrameStyle() ? kFieldFrame / 2 : 0);
}

template class T_EditElement<C_Gui_CurrencyEditline>;
template class T_EditElement<C_Gui_MaskEditline>;
template class T_EditElement<C_Gui_NumEditline>;

} // namespace client
