/*
 * Shows appointments on a day, a week or a month page, three child windows of which one is
 * visible. ReadGroups takes the server's values and ends in SelectPage, which picks the page by
 * the length of the date range. Choices go to the server through SelectAppointment,
 * SetCurrentDateTime and SetDateRange: each can write an event, call Note on the matching mUnsent
 * object and change the local state. Positions of appointments count from 1 in the server's list,
 * and -1 means none. Recorded steps run through the same methods in RunShortcutAction.
 */
#include "views/appointments/calendar.h"

#include "forms/shortcuts.h"
#include "forms/window_owners.h"

#include "base/packing/digests.h"
#include "base/records/buffer.h"
#include "base/xml/xml_string.h"
#include "comm/commands.h"
#include "graphics/drawing/focus_line.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

// Each bit tells that its value is present in the record. ReadGroups must take them in this order,
// from the lowest bit up, as each read continues where the one before ended.
enum CalendarGroup : uint32_t {
    kSelectionGroup = 0x10000,
    kSendSelectionGroup = 0x20000,
    kCurrentGroup = 0x40000,
    kSendCurrentGroup = 0x80000,
    kNavigationGroup = 0x100000,
    kStartGroup = 0x200000,
    kEndGroup = 0x400000,
    kAppointmentGroup = 0x800000,
};
// CreateElementWindow counts these up while it goes through GetPages, so both need the same order.
enum PageId : int { kDayPage = 1, kWeekPage = 2, kMonthPage = 3 };

constexpr uint32_t kReportsDoubleClick = 0x8;

} // namespace

// --- Creation and records -------------------------------------------------------------------------------------------

C_Feme_Termine::C_Feme_Termine(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, true)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
    , C_Fe_DelayedRenderDrag(static_cast<C_Client__Element&>(*this))
    , C_Fe_DelayedRenderDrop(static_cast<C_Client__Element&>(*this))
{
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
    GetController()->RegisterNewElement(this);
}

C_Feme_Termine::~C_Feme_Termine() = default;

void C_Feme_Termine::CreateElementWindow()
{
    // The pages are children of this window, so it has to exist first. WS_CLIPCHILDREN keeps its
    // own painting off them.
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
    const CRect area = ClientRect();
    int id = kDayPage;
    for (C_AppointmentPage* page : GetPages()) {
        CheckCreated(page->CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VSCROLL, area, this, id++));
        RegisterElementWindow(page->m_hWnd, this);
    }
}

void C_Feme_Termine::OnDestroy()
{
    // Windows sends WM_DESTROY to the parent before its children, so the pages still have their
    // handles here.
    for (const C_AppointmentPage* page : GetPages())
        UnregisterElementWindow(page->m_hWnd);
    T_WindowElement::OnDestroy();
}

void C_Feme_Termine::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const auto readNested = [&reader](auto& value) { value.ReadNested(reader); };
    // The content of the user's choice is taken now, because reading the list below may delete the
    // selected object.
    const C_Fe__Termin* const selected = mUnsentSelection.IsThere() ? GetSelectedAppointment() : nullptr;
    const std::optional<S_Content> chosen = selected ? std::optional<S_Content>(*selected) : std::nullopt;
    mUnsentSelection.Read(mSelectedPosition, groups, kSelectionGroup,
                          [&reader](int32_t& position) { reader.ReadInt32(position); });
    if (groups & kSendSelectionGroup)
        reader.ReadBool(mbSendSelection);
    mUnsentCurrent.Read(mCurrent, groups, kCurrentGroup, readNested);
    if (groups & kSendCurrentGroup)
        reader.ReadBool(mbSendDateTime);
    if (groups & kNavigationGroup)
        reader.ReadBool(mbNavigationAllowed);
    mUnsentRange.Read(mRangeStart, groups, kStartGroup, readNested);
    // The server knows this start already, so FlushPendingRange must not send it back.
    if (groups & kStartGroup)
        mReportedStart = mRangeStart;
    mUnsentRange.Read(mRangeEnd, groups, kEndGroup, readNested);
    if (groups & kAppointmentGroup) {
        mAppointments.ReadNested(reader);
        mSorted.Rebuild(mAppointments);
        // If the appointment moved from position 3 to 4, this sends 4. If it is gone, FindPosition
        // gives -1 and the choice is dropped.
        if (chosen) // the selection event that still waits holds a position in the former list
            SelectAppointment(FindPosition(*chosen));
    }
    SelectPage();
}

int32_t C_Feme_Termine::FindPosition(const S_Content& content) const
{
    for (int32_t i = 0; i < mAppointments.GetCount(); ++i) {
        if (S_Content(*mAppointments[i]) == content)
            return i + 1;
    }
    return -1;
}

bool C_Feme_Termine::UpdateFont()
{
    const C_FontDescription own(GetController()->GetFontCache().GetFontText(GetStyleId()).GetA());
    const C_MultiString face = own.face.IsEmpty() ? C_MultiString("Arial") : own.face;
    mSmallFont = C_Font(face, 8, own.style);
    mLargeFont = C_Font(face, 9, own.style);
    if (m_hWnd)
        ApplyFont(C_Client__Element::GetFont(), nullptr);
    QueueRedraw();
    return false;
}

void C_Feme_Termine::WriteXmlContent(C_XmlString& xml) const
{
    C_Buffer content;
    // Only a digest of the appointments in list order goes into the XML, not the appointments
    // themselves. Write leaves out the running number, so the digest does not depend on it.
    for (C_Fe__Termin* appointment : mAppointments)
        appointment->WriteNested(content);
    xml.WriteElementA(u"D", ComputeContentDigest(content));
}

const C_LaenderCache_Eintrag& C_Feme_Termine::GetCountryEntry() const
{
    return GetController()->GetCountryEntry(GetFormatId());
}

int32_t C_Feme_Termine::GetWeekNumber(const C_Date& day) const
{
    return day.GetWeekNumber(GetController()->BeginsWeekWithSunday(GetFormatId()));
}

C_MultiString C_Feme_Termine::GetShortDatePattern() const
{
    const C_MultiString& pattern = GetCountryEntry().shortDatePattern;
    return pattern.IsEmpty() ? C_MultiString("TT.MM.YY") : pattern;
}

C_MultiString C_Feme_Termine::GetLongDatePattern() const
{
    const C_MultiString& pattern = GetCountryEntry().longDatePattern;
    // With both patterns missing this gives "dddd, TT.MM.YY".
    return pattern.IsEmpty() ? C_MultiString(C_StringU(u"dddd, ").Concat(GetShortDatePattern().GetU())) : pattern;
}

// --- Which page is seen ---------------------------------------------------------------------------------------------

std::array<C_AppointmentPage*, 3> C_Feme_Termine::GetPages() const
{
    return {&mDayPage, &mWeekPage, &mMonthPage};
}

// The length of the range decides which page is seen. Pages show whole weeks, so the range grows to them.
void C_Feme_Termine::SelectPage(bool record)
{
    if (!mDayPage.m_hWnd)
        return;
    mWeekPage.ShowScrollBar(SB_VERT, mbNavigationAllowed);
    mMonthPage.ShowScrollBar(SB_VERT, mbNavigationAllowed);
    // The hidden pages are marked too, so that they do not show old appointments later.
    for (C_AppointmentPage* page : GetPages()) {
        page->MarkForRebuild();
        page->Invalidate(FALSE);
    }
    if (mRangeStart == mRangeEnd)
        return ShowPage(mDayPage);
    const C_Date monday = mRangeStart.GetMondayOfWeek();
    C_Date start = mRangeStart;
    C_Date end;
    // For Wednesday the 10th, `monday` is the 8th. An end up to the 15th gives the week page from
    // the 8th on. A later end gives the month page, which keeps the 10th as its start and moves
    // only the end.
    if (!mRangeEnd.IsAfter(monday.PlusDays(7))) {
        start = monday;
        end = monday.PlusDays(kWeekDays - 1);
        ShowPage(mWeekPage);
    } else {
        end = start.PlusDays(kMonthDays - 1);
        ShowPage(mMonthPage);
    }
    if (start == mRangeStart && end == mRangeEnd)
        return;
    // Set here as well, because SetDateRange returns at once where navigation is not allowed.
    mRangeStart = start;
    mRangeEnd = end;
    SetDateRange(start, end, true, record);
}

void C_Feme_Termine::WriteDropTarget(C_Buffer& buffer, const POINT& point, S_Place&)
{
    buffer.WriteDouble(mPage ? mPage->GetMomentAt(point) : -1);
}

void C_Feme_Termine::ScrollUnderDrag(const POINT& point, bool hasJustCome)
{
    if (mPage)
        mPage->AutoScrollAtPoint(point, hasJustCome);
}

// While something is dragged over it, the month page draws lines where it begins to scroll.
void C_Feme_Termine::OnDropFeedback()
{
    if (mPage)
        mPage->Invalidate(FALSE);
}

void C_Feme_Termine::ShowPage(C_AppointmentPage& shown)
{
    const bool hasFocus = mPage && platform::GetFocus() == mPage->m_hWnd;
    mPage = &shown;
    SetDropWindow(&shown);
    // The new page appears and takes the focus before the old one is hidden, so a hidden page does
    // not keep the focus.
    shown.ShowWindow(SW_SHOWNA);
    if (hasFocus)
        shown.SetFocus();
    for (C_AppointmentPage* page : GetPages()) {
        if (page != &shown)
            page->ShowWindow(SW_HIDE);
    }
}

void C_Feme_Termine::Redraw()
{
    T_WindowElement::Redraw();
    if (mPage)
        mPage->Invalidate(FALSE);
}

void C_Feme_Termine::OnSize(UINT type, int cx, int cy)
{
    T_WindowElement::OnSize(type, cx, cy);
    for (C_AppointmentPage* page : GetPages()) {
        if (page->m_hWnd)
            page->MoveWindow(0, 0, cx, cy);
    }
}

void C_Feme_Termine::OnNcPaint()
{
    Default();
    if (!HasFrameStyle())
        return;
    CWindowDC dc(this);
    // The frame is wider than the non-client area of this window. The part where the page lies is left out.
    CRect window, page;
    CWnd::GetWindowRect(&window);
    CWnd::GetClientRect(&page);
    CWnd::ClientToScreen(&page);
    // A window DC counts from the corner of the window. If the window begins at x = 100 on the
    // screen and its client area at 102, the page is excluded from 2 on.
    page.OffsetRect(-window.left, -window.top);
    dc.ExcludeClipRect(page);
    DrawBorder(kGenericColours, dc.m_hDC);
    DrawFocusLine(dc.m_hDC, m_hWnd);
}

// --- What the user does ---------------------------------------------------------------------------------------------

// Where the server wants double clicks, other events wait for the double click time, as a second click may follow.
int32_t C_Feme_Termine::GetEventDelay() const
{
    return Reports(kReportsDoubleClick) ? static_cast<int32_t>(GetDoubleClickTime()) : 0;
}

void C_Feme_Termine::SelectAppointment(int32_t position)
{
    if (!mbSendSelection || position == mSelectedPosition)
        return;
    C_Buffer* event = BeginEvent(COM_SelectionChanged, GetEventDelay());
    // Without an event nothing changes here either, so the client does not show a choice of which
    // the server never hears.
    if (!event)
        return;
    event->WriteInt32(position);
    mUnsentSelection.Note();
    mSelectedPosition = position;
    for (C_AppointmentPage* page : GetPages())
        page->OnChoiceChanged();
}

void C_Feme_Termine::SetCurrentDateTime(const C_DateTime& dateTime, bool send)
{
    if (!mbSendDateTime)
        return;
    mCurrent = dateTime;
    if (send) {
        C_Buffer* event = BeginEvent(COM_DateTimeChanged, GetEventDelay());
        if (!event)
            return;
        mCurrent.WriteNested(*event);
        mUnsentCurrent.Note();
        // Choosing a time gives up the chosen appointment. No selection event is sent for it, and
        // a caller that wants both must select the appointment afterwards.
        mSelectedPosition = -1;
    }
    for (C_AppointmentPage* page : GetPages())
        page->OnChoiceChanged();
}

void C_Feme_Termine::RecordChoice(const C_DateTime& dateTime, int32_t position)
{
    C_EventRecorder* recorder = GetController()->GetRecorder();
    if (C_Buffer* message = recorder ? GetController()->GetConnection().GetComBuffer(GetEventDelay()) : nullptr)
        recorder->RecordTestEventDate(*message, *this, dateTime, position);
}

void C_Feme_Termine::SetDateRange(const C_Date& start, const C_Date& end, bool send, bool record)
{
    if (!mbNavigationAllowed)
        return;
    mRangeStart = start;
    mRangeEnd = end;
    if (send) {
        C_Buffer* event = BeginEvent(COM_NewDateRange, GetEventDelay());
        if (!event)
            return;
        mRangeStart.WriteNested(*event);
        mRangeEnd.WriteNested(*event);
        mUnsentRange.Note();
        // With `send` false this is left behind, and FlushPendingRange later sees by the different
        // start that the range is still to be sent.
        mReportedStart = mRangeStart;
        if (C_EventRecorder* recorder = record ? GetController()->GetRecorder() : nullptr)
            recorder->RecordDateRangeEvent(*event, *this, C_DateTime(start), C_DateTime(end));
    }
    // A single day leads straight to the day page, where SelectPage returns before it could call
    // this method again. For longer ranges the caller has to call SelectPage.
    if (mRangeStart == mRangeEnd)
        SelectPage(record);
}

void C_Feme_Termine::FlushPendingRange()
{
    if (mRangeStart != mReportedStart)
        SetDateRange(C_Date(mRangeStart), C_Date(mRangeEnd), true);
}

void C_Feme_Termine::SendDoubleClick(const C_Date& day, int32_t position, int32_t minute)
{
    C_Buffer* event = BeginEvent(COM_DoubleClick);
    if (!event)
        return;
    C_Date(day).WriteNested(*event);
    event->WriteInt32(position);
    event->WriteInt16(minute);
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordTestEventDate2(
            *event, *this, C_DateTime(day, std::max(minute, 0) / 60, std::max(minute, 0) % 60, 0), position);
}

void C_Feme_Termine::RequestMenu(const POINT& point, const C_Date& day, int32_t position, int32_t minute)
{
    SendMenuRequest(point, [&](C_Buffer& request) {
        C_Date(day).WriteNested(request);
        request.WriteInt32(position);
        request.WriteInt16(minute);
    });
}

// --- For the form ---------------------------------------------------------------------------------------------------

bool C_Feme_Termine::IsOwnWindow(HWND window) const
{
    for (const C_AppointmentPage* page : GetPages()) {
        // Pages that are not created have a null handle, which a null window would match.
        if (window && page->m_hWnd == window)
            return true;
    }
    return T_WindowElement::IsOwnWindow(window);
}

C_StringU C_Feme_Termine::GetTooltipText() const
{
    if (mPage && mPage->m_hWnd) {
        POINT point;
        GetCursorPos(&point);
        mPage->ScreenToClient(&point);
        // The day under the cursor is passed on, as the time text of a bar differs between its
        // first and its last day.
        if (const auto hit = mPage->HitTest(point); hit.appointment)
            return hit.appointment->GetTooltipText(hit.day);
    }
    return C_Client__Element::GetTooltipText();
}

void C_Feme_Termine::RestoreScrollState(std::span<const int32_t> state)
{
    if (!mPage)
        return;
    // GetScrollStateString writes "0;18" for the position 18, so the second number counts, and the
    // state must have at least two.
    mPage->SetScrollPos(state[1]);
    mPage->Invalidate(FALSE);
}

C_StringA C_Feme_Termine::GetScrollStateString() const
{
    C_StringA text;
    text.Format("%d;%d", 0, mPage ? mPage->GetScrollPos() : 0);
    return text;
}

// A recording names an appointment by its position in the server's list and by the time that was clicked. If the list
// has changed since then, the appointment is found only if no other one takes place at that time.
int32_t C_Feme_Termine::FindRecordedAppointment(int32_t position, const C_DateTime& time) const
{
    constexpr int32_t kNone = 0;
    const auto isThen = [&time](const C_Fe__Termin& appointment) {
        return !time.IsBefore(appointment.start) && !time.IsAfter(appointment.end);
    };
    const int32_t count = mAppointments.GetCount();
    // The position must be at least 1. Both ends of an appointment count, so 10:00 fits
    // 09:00-10:00 and also 10:00-11:00. If the recorded position does not fit, such a time is
    // ambiguous and the result is 0.
    if (position <= count && isThen(*mAppointments[position - 1]))
        return position;
    int32_t found = kNone;
    for (int32_t i = 0; i < count; ++i) {
        if (!isThen(*mAppointments[i]))
            continue;
        if (found != kNone)
            return kNone;
        found = i + 1;
    }
    return found;
}

bool C_Feme_Termine::RunShortcutAction(const S_ShortcutEntry& entry)
{
    const auto read = [&entry](int32_t index) {
        const C_DateTime date =
            index < entry.parameters.GetCount() ? ParseRecordedDateTime(entry.parameters[index]) : C_DateTime::Zero();
        return date.GetYear() > 0 ? date : C_DateTime(); // an entry without a date means now
    };
    // The last parameter is the position of the appointment: negative for none, and 0 if it cannot
    // be found.
    int32_t last = entry.GetNumber(entry.parameters.GetCount() - 1);
    switch (entry.action) {
    case ShortcutAction::ChooseDate: {
        if (last > 0)
            last = FindRecordedAppointment(last, read(0));
        if (last == 0) {
            entry.ReportMissingRow();
            return true;
        }
        TakeFocusForAction(*this);
        // On the page of a single day the user chooses either an hour without an appointment or an appointment alone.
        // The keys choose a whole day there.
        const bool isHour = mRangeStart == mRangeEnd && (last > 0 || read(0).ToPackedTime() != 0);
        // On the day page, position 3 only selects that appointment, while 09:30 with -1 drops the
        // selection and sets the time. In the other cases the date is set first and the
        // appointment selected after it, as SetCurrentDateTime clears the selection.
        if (isHour)
            SelectAppointment(last);
        if (!isHour || last <= 0)
            SetCurrentDateTime(read(0), true);
        if (!isHour && last > 0)
            SelectAppointment(last);
        RecordChoice(read(0), last);
        return true;
    }
    case ShortcutAction::ChooseRange: // turns the pages, and leaves the keyboard focus where it is
        SetDateRange(read(0), read(1), true);
        // Needed for ranges of more than one day, for which SetDateRange does not change the page.
        SelectPage();
        return true;
    case ShortcutAction::DoubleClickDate: {
        platform::SetFocus(m_hWnd);
        const C_DateTime date = read(0);
        // The half hour that was double-clicked on the page of a day.
        const int32_t minute = date.GetHour() * 60 + date.GetMinute();
        // 09:30 without an appointment gives 570. With one, or at 00:00, it is -1, which means no
        // time.
        SendDoubleClick(date, last, last < 0 && minute > 0 ? minute : -1);
        return true;
    }
    default: return false;
    }
}

} // namespace client
