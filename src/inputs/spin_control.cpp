#include "inputs/spin_control.h"

#include "inputs/field_element.h"

#include "forms/layout/changes.h"
#include "forms/layout/geometry.h"

#include "base/packing/digests.h"
#include "base/text/number_texts.h"
#include "base/text/written_numbers.h"
#include "base/xml/xml_string.h"
#include "comm/commands.h"
#include "graphics/drawing/fonts.h"
#include "gui/lengths.h"

#include "platform/controls/edit.h"
#include "platform/controls/up_down.h"
#include "platform/draw/scaled.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/formatting.h"
#include "platform/system/system_values.h"
#include "platform/window/key_use.h"

#include <algorithm>
#include <functional>

namespace client {

namespace {

int32_t ButtonWidth() // one pixel of it lies under the edge of the number
{
    return Scaled(18);
}

int32_t BesideNumber() // the room between the number and the edge around it
{
    return Scaled(3);
}

} // namespace

C_Feme_Spincontrol::C_Feme_Spincontrol(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, true)
{
    SetDefaultColours(COLOR_WINDOWTEXT, COLOR_WINDOW);
}

void C_Feme_Spincontrol::CreateElementWindow()
{
    constexpr int kEditId = 1, kButtonId = 2;
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
    CheckCreated(mEdit.CreateEx(WS_EX_CLIENTEDGE, u"EDIT", nullptr, WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, 0, 0, 0, 0,
                                m_hWnd, kEditId));
    constexpr DWORD kStyle = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | UDS_SETBUDDYINT | UDS_NOTHOUSANDS;
    CheckCreated(mButton.Create(kStyle, {}, this, kButtonId));
    mButton.SetBuddy(&mEdit);
    RegisterElementWindow(mEdit.m_hWnd, this, WindowRole::Inner);
    OnSize(SIZE_RESTORED, ClientRect().Width(), ClientRect().Height());
}

void C_Feme_Spincontrol::OnDestroy()
{
    UnregisterElementWindow(mEdit.m_hWnd, WindowRole::Inner);
    T_WindowElement::OnDestroy();
}

bool C_Feme_Spincontrol::IsOwnWindow(HWND window) const
{
    return window && (window == m_hWnd || platform::GetParent(window) == m_hWnd);
}

// --- Bounds and position --------------------------------------------------------------------------------------------

void C_Feme_Spincontrol::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kMinimumGroup = 0x10000, kMaximumGroup = 0x20000, kPositionGroup = 0x40000;
    int32_t minimum, maximum;
    mButton.GetRange32(minimum, maximum);
    if (groups & kMinimumGroup)
        reader.ReadInt32(minimum);
    if (groups & kMaximumGroup)
        reader.ReadInt32(maximum);
    if (groups & (kMinimumGroup | kMaximumGroup))
        SetRange(minimum, maximum);
    int32_t position = mLastPosition;
    mUnsentChoice.Read(position, groups, kPositionGroup, [&reader](int32_t& value) { reader.ReadInt32(value); });
    if (groups & kPositionGroup)
        SetPositionClamped(position);
}

void C_Feme_Spincontrol::SetRange(int32_t minimum, int32_t maximum)
{
    mButton.SetRange32(minimum, maximum);
    const int64_t farthest = std::max(std::abs(int64_t{minimum}), std::abs(int64_t{maximum}));
    mEdit.LimitText(static_cast<int>(std::to_string(farthest).size())); // signs cannot be typed
}

void C_Feme_Spincontrol::SetPositionClamped(int32_t position)
{
    int32_t minimum, maximum;
    mButton.GetRange32(minimum, maximum);
    const std::u16string shown = mEdit.GetWindowText();
    const bool isTyped = !shown.empty() && (mbTyped || shown != platform::Format(u"%d", mLastPosition));
    mLastPosition = std::min(std::max(position, minimum), maximum);
    int start, end;
    mEdit.GetSel(start, end);
    const bool wasSelected = start == 0 && end == static_cast<int>(shown.size());
    mButton.SetPos32(mLastPosition);
    if (isTyped) { // what the server has not heard is newer
        mEdit.SetWindowText(shown.c_str());
        mEdit.SetSel(start, end);
    } else if ((wasSelected || mEdit.GetWindowText() != shown) && platform::GetFocus() == mEdit.m_hWnd) {
        mEdit.SetSel(0, -1); // the next digit begins another number
    }
}

// A typed number beyond the bounds is replaced by the one that stood there before.
void C_Feme_Spincontrol::SendPosition()
{
    mbTyped = false;
    mButton.SetPos32(mButton.GetPos32());
    const int32_t position = mButton.GetPos32();
    if (IsDetached() || position == mLastPosition)
        return;
    if (C_Buffer* event = BeginEvent(COM_UpdateElement)) {
        event->WriteInt32(position);
        mLastPosition = position;
        mUnsentChoice.Note();
        FollowContent(*this);
        GetController()->RecordNumber(*event, *this, position);
    }
}

// Called before a shortcut runs or the form closes. If the focus leaves the number, OnKillFocus has sent it already.
bool C_Feme_Spincontrol::SendChangedValue(C_Client__Element*, ValueTime time)
{
    SendPosition();
    return time != ValueTime::WhenLeft;
}

bool C_Feme_Spincontrol::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action != ShortcutAction::SetValue)
        return false;
    TakeFocusForAction(*this);
    int32_t minimum, maximum;
    mButton.GetRange32(minimum, maximum);
    const double number = ParseDoubleW(entry.text.GetText());
    mButton.SetPos32(static_cast<int32_t>(std::min<double>(std::max<double>(number, minimum), maximum)));
    SendPosition();
    return true;
}

void C_Feme_Spincontrol::WriteXmlContent(C_XmlString& xml) const
{
    xml.WriteElementInt(u"L", mLastPosition);
    C_Buffer content;
    content.WriteInt32(mLastPosition);
    xml.WriteElementA(u"D", ComputeContentDigest(content));
}

// --- Look -----------------------------------------------------------------------------------------------------------

void C_Feme_Spincontrol::ApplyStyles(uint32_t oldAttributes)
{
    const bool isEnabled = IsInsideEnabled();
    if (!isEnabled && IsOwnWindow(platform::GetFocus()))
        platform::SetFocus(platform::GetParent(m_hWnd));
    mEdit.EnableWindow(isEnabled);
    mEdit.SetReadOnly(IsInsideReadOnly());
    mButton.EnableWindow(isEnabled && !IsInsideReadOnly());
    C_Client__Element::ApplyStyles(oldAttributes);
}

void C_Feme_Spincontrol::Redraw()
{
    C_Client__Element::Redraw();
    mEdit.RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME);
}

bool C_Feme_Spincontrol::UpdateFont()
{
    if (m_hWnd) {
        mEdit.SetFont(C_Client__Element::GetFont());
        CentreNumber();
    }
    QueueRedraw();
    return true;
}

bool C_Feme_Spincontrol::MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    constexpr WidgetLength kAround{7}; // frame and room above and below the number
    height = GetFontHeight(C_Client__Element::GetFont()) + kAround;
    if (asked.horizontal) // the pixel that the button covers makes room for the caret
        width = MeasureTextWidth(C_StringU(std::u16string_view(mEdit.GetWindowText())), C_Client__Element::GetFont()) +
                2 * (BesideNumber() + GetSystemMetrics(SM_CXEDGE)) + ButtonWidth();
    ClampContentSize(*this, width, height);
    return true;
}

void C_Feme_Spincontrol::OnSize(UINT type, int cx, int cy)
{
    T_WindowElement::OnSize(type, cx, cy);
    if (!mEdit.m_hWnd || !mButton.m_hWnd)
        return;
    mEdit.MoveWindow(0, 0, cx - ButtonWidth() + 1, cy);
    mButton.MoveWindow(cx - ButtonWidth(), 0, ButtonWidth(), cy);
    CentreNumber();
}

// Centres the number vertically, so that it is level with the texts of fields beside it.
void C_Feme_Spincontrol::CentreNumber()
{
    RECT area;
    mEdit.GetClientRect(&area);
    InflateRect(&area, -BesideNumber(), 0);
    area.top = std::max(0, (area.bottom - GetFontHeight(C_Client__Element::GetFont())) / 2);
    mEdit.SetRect(&area);
}

HBRUSH C_Feme_Spincontrol::OnCtlColor(CDC* dc, CWnd*, UINT kind)
{
    return PaintBackground(kEditorColours, *dc, kind);
}

// --- Focus ----------------------------------------------------------------------------------------------------------

void C_Feme_Spincontrol::C_Fe__SpinEdit::OnSetFocus(CWnd* former)
{
    CEdit::OnSetFocus(former);
    SetSel(0, -1);
    mWayBack.Return(*this, former);
    if (mOwner.GetController()->AreFocusReportsOn())
        mOwner.OnFocusChange(nullptr);
}

// As in other fields, the click that brings the focus selects the number, and what is typed replaces it.
void C_Feme_Spincontrol::C_Fe__SpinEdit::OnLButtonDown(UINT flags, CPoint point)
{
    if (platform::GetFocus() == m_hWnd)
        CEdit::OnLButtonDown(flags, point);
    else
        SetFocus();
}

void C_Feme_Spincontrol::C_Fe__SpinEdit::OnLButtonDblClk(UINT flags, CPoint point)
{
    CEdit::OnLButtonDblClk(flags, point);
    ReleaseCapture(); // else the smallest move of the mouse would select something else
    SetSel(0, -1);    // also the minus
}

void C_Feme_Spincontrol::C_Fe__SpinEdit::OnKillFocus(CWnd* next)
{
    mWayBack.Leave(*this, next, [this, text = GetText(), selection = GetSelection()] {
        if (GetText() == text)
            SetSel(selection.start, selection.end);
    });
    mOwner.SendPosition();
    CEdit::OnKillFocus(next);
}

// --- Number ---------------------------------------------------------------------------------------------------------

S_Selection C_Feme_Spincontrol::C_Fe__SpinEdit::GetSelection() const
{
    S_Selection selection;
    GetSel(selection.start, selection.end);
    return selection;
}

bool C_Feme_Spincontrol::C_Fe__SpinEdit::IsNumberSelected() const
{
    return GetSelection().start == 0 && GetSelection().end == GetText().GetLength();
}

std::optional<std::u16string> C_Feme_Spincontrol::C_Fe__SpinEdit::Read(std::u16string_view text) const
{
    const char16_t point = mOwner.GetController()->GetCountryEntry(mOwner.GetFormatId()).decimalSeparator;
    std::optional<std::u16string> number = ReadNumber(text, point, 0);
    if (number)
        std::erase(*number, u'-'); // there are only arrows to numbers below zero
    return number;
}

void C_Feme_Spincontrol::C_Fe__SpinEdit::Enter(std::u16string_view number)
{
    number = number.substr(0, number.find_first_not_of(kDigits)); // decimals have no place
    // Digits that are there already stay, so that Ctrl+Z takes back all that was typed.
    const std::u16string shown = GetWindowText();
    const auto kept = IsNumberSelected() ? 0 : std::ranges::mismatch(shown, number).in1 - shown.begin();
    SetSel(static_cast<int>(kept), -1);
    ReplaceSel(std::u16string(number.substr(static_cast<size_t>(kept))).c_str(), TRUE);
}

void C_Feme_Spincontrol::C_Fe__SpinEdit::Type(char16_t key)
{
    if (IsLatinDigit(key))
        CEdit::OnChar(key, 1, 0);
}

void C_Feme_Spincontrol::C_Fe__SpinEdit::OnChar(UINT character, UINT repeat, UINT flags)
{
    const CWnd* form = mOwner.GetForm()->GetFormWindow();
    if (character == VK_TAB && form)
        return form->PostMessage(WM_CHAR, VK_TAB), void();
    if (character < u' ' && character != VK_BACK) // a command, which enters no character
        return CEdit::OnChar(character, repeat, flags);
    if (GetStyle() & ES_READONLY)
        return;
    mTyped.Type(*this, static_cast<char16_t>(character));
    mOwner.mbTyped |= IsLatinDigit(static_cast<char16_t>(character));
}

BOOL C_Feme_Spincontrol::C_Fe__SpinEdit::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message != WM_PASTE || GetStyle() & ES_READONLY)
        return CEdit::OnWndMsg(message, wParam, lParam, result);
    platform::UseKey();
    std::u16string text;
    GetClipboardText(text);
    if (const auto number = FindNumber(text, [this](auto part) { return Read(part); }))
        text = number->substr(0, number->find_first_not_of(kDigits));
    std::erase_if(text, std::not_fn(IsLatinDigit));
    if (!text.empty())
        ReplaceSel(text.c_str(), TRUE);
    return TRUE;
}

void C_Feme_Spincontrol::C_Fe__SpinEdit::OnNcPaint()
{
    CWindowDC dc(this);
    CRect frame = WindowRect();
    OffsetRect(&frame, -frame.left, -frame.top);
    mOwner.DrawBorder(kEditorColours, dc.m_hDC, frame);
}

void C_Feme_Spincontrol::C_Fe__SpinButton::OnLButtonUp(UINT flags, CPoint point)
{
    CSpinButtonCtrl::OnLButtonUp(flags, point);
    mOwner.SendPosition();
    mOwner.mEdit.SetSel(0, -1); // the next digit begins another number
}

} // namespace client
