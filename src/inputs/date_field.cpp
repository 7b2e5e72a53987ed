#include "inputs/date_field.h"

#include "forms/format_cache.h"
#include "forms/layout/geometry.h"

#include "base/packing/digests.h"
#include "base/xml/xml_string.h"
#include "graphics/drawing/fonts.h"

#include "platform/controls/button.h"
#include "platform/system/formatting.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

constexpr uint32_t kDateFieldValue = 0x10000;
constexpr uint32_t kDateFieldFormat = 0x20000;
constexpr uint32_t kArrows = 0x2000;
constexpr uint32_t kWeekNumbersAndMenu = 0x4000;
constexpr const char* kRecordedPattern = "dd.MM.yyyy HH:mm:ss.fff";

C_DateTime FromPackedValue(const std::pair<int32_t, int32_t>& packed)
{
    C_Date day;
    day.SetPacked(packed.first);
    C_DateTime value(day);
    value.SetPackedTime(packed.second == -1 ? 0 : packed.second);
    return value;
}

} // namespace

// --- The edit line in an element ------------------------------------------------------------------------------------

const C_LaenderCache_Eintrag& C_Fe__DateEdit::GetDateCountry() const
{
    const C_Client__Element& element = mOwner.GetElement();
    return element.GetController()->GetCountryEntry(element.GetFormatId());
}

void C_Fe__DateEdit::TakeFormat(int32_t formatRef)
{
    const C_StringU pattern = mOwner.GetElement().GetController()->GetFormatCache().GetFormatText(formatRef);
    if (!pattern.IsEmpty())
        SetFormat(GetDateCountry().ResolveDatePattern(pattern));
    else if (GetPattern().IsEmpty())
        SetFormat(u"dd.MM.yyyy");
}

bool C_Fe__DateEdit::SaveRestoreValue(const C_DateTime& known, bool restore, S_UnsentValue& value)
{
    if (restore) {
        unsigned date = 0, time = 0;
        if (platform::Scan(value.text.GetText(), u"%08x,%08x", &date, &time) == 2)
            SetValue(FromPackedValue({static_cast<int32_t>(date), static_cast<int32_t>(time)}));
        GoOnTyping();
        return true;
    }
    NoteTyping();
    const C_DateTime former = GetFormerValue();
    SetValue(known);
    if (GetFormerValue() != former)
        value.text.Format(u"%08x,%08x", former.ToPacked(), former.ToPackedTime());
    return true;
}

void C_Fe__DateEdit::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (key == VK_RETURN) // ends the typing of a part: the next digit begins it anew
        C_Gui__DateTimePickerEditline::OnKeyDown(key, repeat, flags);
    if (!mOwner.HandleKey(key))
        C_Gui__DateTimePickerEditline::OnKeyDown(key, repeat, flags);
}

void C_Fe__DateEdit::OnSysKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (key != VK_DOWN || !mOwner.HandleKey(VK_F4))
        C_Gui__DateTimePickerEditline::OnSysKeyDown(key, repeat, flags);
}

void C_Fe__DateEdit::OnChar(UINT character, UINT repeat, UINT flags)
{
    if (HandleClipboardCharacter(character) || mOwner.HandleCharacter(character))
        return;
    C_Gui__DateTimePickerEditline::OnChar(character, repeat, flags);
}

void C_Fe__DateEdit::OnLButtonDown(UINT flags, CPoint point)
{
    if (mOwner.HandleClick())
        return;
    C_Gui__DateTimePickerEditline::OnLButtonDown(flags, point);
    mOwner.NotePress(point);
}

void C_Fe__DateEdit::OnMouseMove(UINT flags, CPoint point)
{
    if (!mOwner.TrackPress(flags, point))
        C_Gui__DateTimePickerEditline::OnMouseMove(flags, point);
}

void C_Fe__DateEdit::OnLButtonUp(UINT flags, CPoint point)
{
    mOwner.ForgetPress();
    C_Gui__DateTimePickerEditline::OnLButtonUp(flags, point);
}

void C_Fe__DateEdit::OnSetFocus(CWnd* former)
{
    C_Gui__DateTimePickerEditline::OnSetFocus(former);
    mOwner.OnEditFocus(true, former ? former->m_hWnd : 0);
}

void C_Fe__DateEdit::OnKillFocus(CWnd* next)
{
    C_Gui__DateTimePickerEditline::OnKillFocus(next);
    mOwner.ForgetPress();
    mOwner.OnEditFocus(false, next ? next->m_hWnd : 0);
}

BOOL C_Fe__DateEdit::OnReflectedNotify(NMHDR* header, LRESULT* result)
{
    if (header->code != DTN_DATETIMECHANGE)
        return C_Gui__DateTimePickerEditline::OnReflectedNotify(header, result);
    mOwner.OnDateTyped();
    return TRUE;
}

void C_Fe__DateEdit::OnPaint()
{
    CPaintDC dc(this);
    DefWindowProc(WM_PAINT, dc.m_hDC, 0);
    PaintFocusCorner(dc.m_hDC, m_hWnd, mOwner.GetElement());
}

HBRUSH C_Fe__DateEdit::OnReflectedCtlColor(CDC* dc, UINT kind)
{
    return mOwner.GetElement().PaintBackground(kEditorColours, *dc, kind);
}

// --- Creation and destruction ---------------------------------------------------------------------------------------

C_Feme_Datum::C_Feme_Datum(C_Buffer& reader, C_Client__Form* form)
    : C_DropField(reader, form)
    , C_Fe_DelayedRenderDrag(static_cast<C_Client__Element&>(*this))
{
    GetButton().KeepArrow();
}

bool C_Feme_Datum::CreateEdit()
{
    constexpr int kEditId = 1;
    return mEdit.CreateLine(*this, kEditId, mAttributeWord & kArrows);
}

void C_Feme_Datum::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    if (groups == kAllGroups && ReadInsets(reader, since::kTextInsets))
        UpdateFont();
    std::pair<int32_t, int32_t> value{mLastDate, mLastTime};
    mUnsentChoice.Read(value, groups, kDateFieldValue, [this, &reader](auto& sent) {
        sent.first = reader.ReadInt32Or(-1);
        if (sent.first == C_DateTime::Zero().ToPacked()) // servers send an empty date like this
            sent.first = -1;
        if (GetProtocol() >= since::kDatesWithTime)
            reader.ReadInt32(sent.second);
    });
    if (groups & kDateFieldFormat) {
        reader.ReadInt32(mFormatRef);
        ApplyFormat2();
    }
    if (groups & kDateFieldValue) {
        if (value != std::pair(mLastDate, mLastTime)) // otherwise the server confirms what the user is still typing
            mEnteredValue = value;
        std::tie(mLastDate, mLastTime) = mLeftValue = value;
        mEdit.SetValue(FromPackedValue(value));
    }
}

// A pattern without a date has no calendar and no button, so the parts are laid out again.
void C_Feme_Datum::ApplyFormat2()
{
    mEdit.TakeFormat(mFormatRef);
    mEdit.ShowUpDown(HasButton());
    LayOut();
    if (HasContentEdge())
        InvalidateLayout();
}

// --- Value ----------------------------------------------------------------------------------------------------------

std::pair<int32_t, int32_t> C_Feme_Datum::GetValueFromControl() const
{
    const C_DateTime value = mEdit.GetValue();
    if (!mEdit.HasTimeFields())
        return {value.ToPacked(), mLastTime};
    if (!value.IsValid())
        return {-1, mLastDate == -1 ? mLastTime : -1};
    return {value.ToPacked(), value.ToPackedTime()};
}

bool C_Feme_Datum::WriteChangedValue(C_Buffer& buffer)
{
    const auto [date, time] = GetValueFromControl();
    mEdit.ForgetTyping();
    if (date == mLastDate && time == mLastTime)
        return false;
    WriteUpdateElementRecord(buffer);
    buffer.WriteInt32(date);
    if (GetProtocol() >= since::kDatesWithTime)
        buffer.WriteInt32(time);
    mLastDate = date;
    mLastTime = time;
    mUnsentChoice.Note();
    if (date != -1)
        mEdit.SetValue(mEdit.GetValue()); // a year typed as "12" is shown in full
    GetController()->RecordValue(buffer, *this,
                                 mEdit.GetValue().Format(&GetCalendarCountry(), kRecordedPattern).GetU());
    return true;
}

void C_Feme_Datum::CommitValue()
{
    SendFieldValue(*this, this, ValueTime::Now, [this](C_Buffer& buffer) { return WriteChangedValue(buffer); });
}

bool C_Feme_Datum::SendChangedValue(C_Client__Element* cause, ValueTime time)
{
    return SendFieldValue(*this, cause, time, [this](C_Buffer& buffer) {
        WriteChangedValue(buffer);
        // A day chosen in the calendar has been sent already. It still counts as a change when the focus leaves the
        // field.
        const auto [date, time] = mLeftValue;
        if (!GetController()->GetConnection().GetRules().mbInPassing) // otherwise the user is still typing
            mLeftValue = mEnteredValue = {mLastDate, mLastTime};
        return mLastDate != date || (mLastDate != -1 && mLastTime != time);
    });
}

bool C_Feme_Datum::GetDragText(C_StringU& text) const
{
    text = mEdit.GetShownText();
    return !text.IsEmpty();
}

bool C_Feme_Datum::SaveRestoreValue(bool restore, S_UnsentValue& value)
{
    const std::pair known{mLastDate, mLastTime};
    return (restore || GetValueFromControl() != known || mEdit.IsTyped()) &&
           mEdit.SaveRestoreValue(FromPackedValue(known), restore, value);
}

bool C_Feme_Datum::RunShortcutAction(const S_ShortcutEntry& entry)
{
    C_DateTime value = C_DateTime::Zero();
    if (entry.action != ShortcutAction::SetValue)
        return false;
    TakeFocusForAction(*this);
    ParseDateText(kRecordedPattern, entry.text, value);
    mEdit.SetValue(value);
    SendChangedValue(this, ValueTime::Now);
    return true;
}

void C_Feme_Datum::WriteXmlContent(C_XmlString& xml) const
{
    const C_DateTime value = mEdit.GetValue();
    xml.WriteElementU(u"L", value.IsValid() ? value.Format(&GetCalendarCountry(), kRecordedPattern).GetU()
                                            : C_StringU(u"invalid"));
    C_Buffer content;
    content.WriteDouble(value.ToDouble(false));
    xml.WriteElementA(u"D", ComputeContentDigest(content));
}

// --- Look -----------------------------------------------------------------------------------------------------------

void C_Feme_Datum::ApplyStyles(uint32_t oldAttributes)
{
    mEdit.ShowUpDown(HasButton());
    C_DropField::ApplyStyles(oldAttributes);
}

C_StringU C_Feme_Datum::GetTextToFit()
{
    return C_DateTime(C_Date::FromYmd(2028, 9, 27)).Format(&GetCalendarCountry(), mEdit.GetPattern()).GetU();
}

CRect C_Feme_Datum::PlaceEdit(const CRect& room) const
{
    CRect place = room;
    ApplyInsets(place);
    return place;
}

// --- Calendar -------------------------------------------------------------------------------------------------------

const C_LaenderCache_Eintrag& C_Feme_Datum::GetCalendarCountry() const
{
    return GetController()->GetCountryEntry(GetFormatId());
}

void C_Feme_Datum::OpenDropDown(bool)
{
    if (!IsOpenToInput(*this) || !mEdit.HasDateFields())
        return;
    mEdit.SetFocus();
    mCalendar.GetLook().hasWeekNumbers = mAttributeWord & kWeekNumbersAndMenu;
    mCalendar.Open(WindowRect(), mEdit.GetValue(), C_Client__Element::GetFont());
}

// Only the date changes. A time that the user has just typed stays.
void C_Feme_Datum::OnDayChosen(const C_Date& date)
{
    mEdit.SetValue(FromPackedValue({date.ToPacked(), GetValueFromControl().second}));
    mEdit.SetFocus();
    CommitValue();
}

// --- Keys and focus -------------------------------------------------------------------------------------------------

bool C_Feme_Datum::HandleKey(UINT key)
{
    if (mCalendar.IsOpen() && mCalendar.HandleKey(key))
        return true;
    if (key == VK_F4)
        OpenDropDown(false);
    if (key == VK_RETURN) {
        CommitValue();
        mEnteredValue = {mLastDate, mLastTime};
    }
    return key == VK_F4 || key == VK_RETURN || key == VK_TAB || key == VK_ESCAPE;
}

bool C_Feme_Datum::HandleCharacter(UINT character)
{
    constexpr UINT kCtrlZ = 26;
    if (character == VK_TAB)
        PassTabOn(*this);
    else if (character >= u' ' || character == kCtrlZ)
        StartHoverTimer();
    if (character == kCtrlZ && IsEditable()) {
        mEdit.DropTyping();
        mEdit.SetValue(FromPackedValue(mEnteredValue));
    }
    return character < u' ';
}

void C_Feme_Datum::OnContextMenu(CWnd* window, CPoint point)
{
    DefaultPopupPosition(point); // the point is (-1, -1) when a key opened the menu
    mEdit.SetFocus();
    if (!(mAttributeWord & kWeekNumbersAndMenu) || !SendMenuRequest(point))
        C_DropField::OnContextMenu(window, point);
}

} // namespace client
