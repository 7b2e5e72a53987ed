/*
 * Ties the calendar pages of the widget base to a form element that the server controls.
 * ReadGroups brings in the date, the marked days and the colours; a day chosen by key or replay
 * leaves through OnDateSelected, which writes the event and records it. The two directions meet in
 * mUnsentChoice: a choice noted there makes ReadGroups ignore a date from the server. Painting and
 * hit testing belong to the widget base, so the window handlers mostly pass on sizes, points and
 * colours.
 */
#include "widgets/calendar.h"

#include "base/packing/digests.h"
#include "base/values/country_entry.h"
#include "base/xml/xml_string.h"
#include "comm/commands.h"
#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/focus_line.h"
#include "gui/menu_bar.h"

#include "platform/system/system_values.h"
#include "platform/window/key_use.h"

namespace client {

namespace {

// Bits of the group word: each set bit says that the buffer holds that group, and ReadGroups must
// consume the groups in the sender's order.
constexpr uint32_t kDateGroup = 0x10000;
constexpr uint32_t kMarkedDaysGroup = 0x20000;
constexpr uint32_t kCalendarColourGroup = 0x40000;
constexpr uint32_t kWeekNumbers = 0x1000;
// Recording, replay and the XML content share this pattern. RunShortcutAction parses what
// OnDateSelected and OnDateShown recorded, so a change here makes existing recordings unreadable.
constexpr const char* kRecordedPattern = "dd.MM.yyyy";

} // namespace

C_Feme_Kalender::C_Feme_Kalender(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, true)
{
    SetDefaultColours(COLOR_WINDOWTEXT, COLOR_WINDOW);
    SetFirstMonth(C_Date());
    GetController()->RegisterFormatElement(this);
}

void C_Feme_Kalender::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    // The colours come first at the creation, and last in updates.
    if (groups == kAllGroups && GetProtocol() >= since::kCalendarColours) {
        ReadColours(reader);
        // Without clearing the bit, the check at the end could read the colours a second time,
        // from bytes that are not colours.
        groups &= ~kCalendarColourGroup;
    }
    if (groups & kDateGroup) {
        // The date is read even if it is then dropped, so that the buffer stands at the marked
        // days afterwards.
        C_Date date;
        date.SetPacked(reader.ReadInt32Or(-1));
        if (!mUnsentChoice.IsThere()) { // otherwise it is older than the user's choice
            SetFirstMonth(date);
            SelectDate(date);
        }
    }
    if (groups & kMarkedDaysGroup)
        mMarkedDays.ReadNested(reader);
    if (groups & kCalendarColourGroup && GetProtocol() >= since::kCalendarColourChanges)
        ReadColours(reader);
    Invalidate(FALSE);
}

// Takes four values from the buffer. The three colours in use fall back to those of a fresh
// S_CalendarLook when the server names none.
void C_Feme_Kalender::ReadColours(C_Buffer& reader)
{
    const S_CalendarLook usual;
    const auto read = [&reader](COLORREF& colour, COLORREF otherwise) {
        // Starting with kColourNotSet makes a word that was not filled in count as no colour.
        COLORREF word = kColourNotSet;
        reader.ReadUInt32(word);
        colour =
            word == kNoColourWord || word == kColourNotSet ? otherwise : ResolveColorWord(word, kNoColourWord, true);
    };
    read(GetLook().caption, usual.caption);
    read(GetLook().captionBack, usual.captionBack);
    read(GetLook().sunday, usual.sunday);
    // Still has to be consumed, because at the creation the date follows directly.
    reader.ReadInt32Or(0); // the fourth colour is not used
}

// --- Settings for the pages -----------------------------------------------------------------------------------------

const C_LaenderCache_Eintrag& C_Feme_Kalender::GetCalendarCountry() const
{
    return GetController()->GetCountryEntry(GetFormatId());
}

bool C_Feme_Kalender::IsMarked(int32_t packedDate) const
{
    for (int32_t i = 0; i < mMarkedDays.GetCount(); ++i) {
        if (mMarkedDays[i] == packedDate)
            return true;
    }
    return false;
}

void C_Feme_Kalender::OnDateSelected(const C_Date& date)
{
    // Without an event nothing is noted or recorded, and dates from the server continue to be
    // adopted.
    if (C_Buffer* event = BeginEvent(COM_UpdateElement)) {
        event->WriteInt32(date.ToPacked());
        // From here on ReadGroups discards dates from the server for as long as the choice is
        // unsent.
        mUnsentChoice.Note();
        GetController()->RecordValue(*event, *this, date.Format(&GetCalendarCountry(), kRecordedPattern).GetU());
    }
}

// The server does not hear of turned pages, but a replay needs them: the days clicked next depend on the month shown.
void C_Feme_Kalender::OnDateShown()
{
    C_EventRecorder* recorder = GetController()->GetRecorder();
    // Without a recorder the connection is not even asked for its buffer, and the turned page goes
    // unrecorded.
    if (C_Buffer* message = recorder ? GetController()->GetConnection().GetComBuffer() : nullptr)
        recorder->RecordAction(*message, *this, ShortcutAction::TurnPages, "%s",
                               GetFirstMonth().Format(&GetCalendarCountry(), kRecordedPattern).GetA().GetText());
}

// Replays a chosen day or a turned page. Other actions and unreadable dates return false before
// the focus moves or anything changes.
bool C_Feme_Kalender::RunShortcutAction(const S_ShortcutEntry& entry)
{
    const bool turnsPages = entry.action == ShortcutAction::TurnPages;
    // A turned page carries its date as the first parameter, as OnDateShown records it; a set
    // value, or a page without parameters, uses the text of the entry.
    const C_StringU& text = turnsPages && entry.parameters.GetCount() > 0 ? entry.parameters[0] : entry.text;
    C_DateTime date;
    if ((entry.action != ShortcutAction::SetValue && !turnsPages) || !ParseDateText(kRecordedPattern, text, date))
        return false;
    TakeFocusForAction(*this);
    if (turnsPages) {
        SetFirstMonth(date);
        OnDateShown();
        return true;
    }
    // Selecting and reporting are separate steps, as in OnKeyDown. ReadGroups does only the first,
    // since its date comes from the server.
    SelectDate(date);
    OnDateSelected(date);
    return true;
}

void C_Feme_Kalender::WriteXmlContent(C_XmlString& xml) const
{
    xml.WriteElementU(u"L", GetSelectedDate().Format(&GetCalendarCountry(), kRecordedPattern).GetU());
    // The digest covers the packed selected date followed by the marked days in array order, so
    // marked days count as content although they are not written out.
    C_Buffer content;
    content.WriteInt32(GetSelectedDate().ToPacked());
    for (int32_t i = 0; i < mMarkedDays.GetCount(); ++i)
        content.WriteInt32(mMarkedDays[i]);
    xml.WriteElementA(u"D", ComputeContentDigest(content));
}

// --- Look -----------------------------------------------------------------------------------------------------------

void C_Feme_Kalender::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__Element::ApplyStyles(oldAttributes);
    GetLook().hasWeekNumbers = mAttributeWord & kWeekNumbers;
    // The pages are laid out again because week numbers take up room beside the days.
    Layout(ClientRect().Width(), ClientRect().Height());
}

void C_Feme_Kalender::QueueRedraw()
{
    // The widget base paints from its own look, so the element's text colour is copied there
    // before the redraw.
    GetLook().days = GetForeColor();
    T_WindowElement::QueueRedraw();
}

bool C_Feme_Kalender::UpdateFont()
{
    C_Gui__KalenderWidget::SetFont(C_Client__Element::GetFont());
    // A new font changes the room that a month needs, and so what fits into the window.
    Layout(ClientRect().Width(), ClientRect().Height());
    return false;
}

void C_Feme_Kalender::OnSize(UINT type, int cx, int cy)
{
    T_WindowElement::OnSize(type, cx, cy);
    // A minimized window reports an empty client area, for which no layout is worth computing.
    if (type != SIZE_MINIMIZED)
        Layout(cx, cy);
}

void C_Feme_Kalender::OnPaint()
{
    CPaintDC dc(this);
    const COLORREF back = IsWindowEnabled() ? GetStateBackColor(kGenericColours) : GetSysColor(COLOR_INACTIVEBORDER);
    Paint(dc.m_hDC, back, back);
}

void C_Feme_Kalender::OnNcPaint()
{
    if (!HasFrameStyle())
        return;
    // The frame lies outside the client area, so it needs a DC for the whole window.
    CWindowDC dc(this);
    DrawBorder(kGenericColours, dc.m_hDC);
    DrawFocusLine(dc.m_hDC, m_hWnd);
}

// --- Input ----------------------------------------------------------------------------------------------------------

BOOL C_Feme_Kalender::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    return HandleBmpMenuMessage(message, wParam, lParam, *result) ||
           T_WindowElement::OnWndMsg(message, wParam, lParam, result);
}

BOOL C_Feme_Kalender::OnCommand(WPARAM wParam, LPARAM lParam)
{
    return OnMenuCommand(LOWORD(wParam)) || T_WindowElement::OnCommand(wParam, lParam);
}

void C_Feme_Kalender::OnMouseMove(UINT flags, CPoint point)
{
    // Windows reports the leaving mouse only on request and once per request, so each move asks
    // again.
    AwaitMouseLeave(m_hWnd);
    OnMouseMoved(point);
    T_WindowElement::OnMouseMove(flags, point);
}

void C_Feme_Kalender::OnLButtonDown(UINT, CPoint point)
{
    platform::SetFocus(m_hWnd);
    OnMousePressed(point, *this);
}

void C_Feme_Kalender::OnLButtonUp(UINT, CPoint point)
{
    OnMouseReleased(point);
}

void C_Feme_Kalender::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    const C_Date day = FindDayByKey(key);
    // Keys that lead to no day stay with the base class, for its usual handling.
    if (!day.IsValid())
        return T_WindowElement::OnKeyDown(key, repeat, flags);
    platform::UseKey();
    SelectDate(day);
    OnDateSelected(day);
}

void C_Feme_Kalender::OnChar(UINT character, UINT repeat, UINT flags)
{
    const CWnd* form = GetForm()->GetFormWindow();
    // Tab is handed to the form's window instead of being treated as input here; without a form
    // window it goes the usual way.
    if (character == VK_TAB && form)
        form->SendMessage(WM_CHAR, VK_TAB);
    else
        T_WindowElement::OnChar(character, repeat, flags);
}

} // namespace client
