/*
 * Reads appointments from the server's buffer, builds their display texts and sorts them for the
 * pages. C_AppointmentList applies the received changes to its entries and keeps their positions,
 * by which the server knows them. C_Fe__TermineSortList then copies the pointers and orders them,
 * and CollectForDate spreads them over the days of a page. It must be rebuilt after each read of
 * the list, since a read can delete entries to which it still points.
 */
#include "views/appointments/appointment.h"

#include "base/records/buffer.h"
#include "base/records/difference_arrays.h"

#include <algorithm>
#include <atomic>

namespace client {

// --- Records --------------------------------------------------------------------------------------------------------

bool C_FLib__Termin::Write(C_Buffer& buffer)
{
    // Read takes the fields in this same order, so both have to change together.
    start.WriteNested(buffer);
    end.WriteNested(buffer);
    buffer.WriteInt32(graphic.GetId());
    buffer.WriteMultiString(text);
    buffer.EndRecord();
    return true;
}

bool C_FLib__Termin::Read(C_Buffer& buffer)
{
    start.ReadNested(buffer);
    end.ReadNested(buffer);
    graphic.SetId(buffer.ReadInt32Or(-1));
    text.Clear();
    buffer.ReadMultiString(text);
    return buffer.NextRecord();
}

void C_AppointmentList::ReadNested(C_Buffer& buffer)
{
    const C_NestedLevel deeper(buffer);
    ReadChanges(buffer);
    if (buffer.IsRecordUsedUp())
        buffer.NextRecord(); // some servers end the list with a record end of its own
}

void C_AppointmentList::ReadChanges(C_Buffer& buffer)
{
    if (!buffer.ReadBoolOr(false))
        return;
    const int32_t count = ReadDifferenceCount(buffer);
    C_ChangeBits changed;
    // The size is 1 for 1 to 31 entries and already 2 for 32, and must match what the server
    // writes.
    if (count > 0)
        changed.Read(buffer, count / 32 + 1);
    while (GetCount() > count)
        DeleteAt(GetCount() - 1);
    for (int32_t i = 0; i < count; ++i) {
        if (changed.Test(i) && !buffer.IsRecordUsedUp()) {
            // A changed entry is read into a new object, not into the old one, whose lines may
            // have been split already and would stay as they were.
            auto entry = std::make_unique<C_Fe__Termin>();
            entry->ReadNested(buffer);
            if (i < GetCount()) {
                delete (*this)[i];
                SetAt(i, entry.release());
            } else {
                Add(entry.release());
            }
        } else if (i >= GetCount()) {
            // An entry without data still gets an empty appointment, so that later ones keep the
            // server's positions.
            Add(new C_Fe__Termin);
        }
    }
}

// --- Texts ----------------------------------------------------------------------------------------------------------

static bool IsSameTime(const C_DateTime& one, const C_DateTime& two)
{
    return one.GetHour() == two.GetHour() && one.GetMinute() == two.GetMinute() &&
           one.GetMilliseconds() == two.GetMilliseconds();
}

static bool IsAt(const C_DateTime& time, int32_t hour, int32_t minute)
{
    return time.GetHour() == hour && time.GetMinute() == minute;
}

static bool IsSameDay(const C_Date& one, const C_Date& two)
{
    return one == two;
}

C_Fe__Termin::C_Fe__Termin()
{
    static std::atomic<int32_t> lastNumber{0};
    SetLibId(++lastNumber);
}

bool C_Fe__Termin::IsSpanning() const
{
    // 22:00 to 01:00 of the next day counts as a bar too, and so does 00:00 to 23:59 of one day.
    return !IsSameDay(start, end) || (IsAt(start, 0, 0) && IsAt(end, 23, 59));
}

const std::vector<C_StringU>& C_Fe__Termin::GetLines() const
{
    if (mbHasLines)
        return mLines;
    mbHasLines = true;
    const C_StringU whole = text.GetU().CaretUnescape();
    std::u16string_view rest = whole.GetView();
    while (!rest.empty()) {
        const std::u16string_view line = rest.substr(0, rest.find(u'\n'));
        if (!line.empty())
            mLines.push_back(C_StringU(line));
        // The last line may have no line break after it, so the step is limited to what is left.
        // Empty lines are dropped: two line breaks between "a" and "b" still give two lines.
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
    }
    return mLines;
}

C_StringU C_Fe__Termin::GetTimeText(const C_Date& day, bool withEnd) const
{
    if (IsSpanning())
        return GetSpanningTimeText(day);
    C_StringU result;
    if (withEnd && !IsSameTime(start, end))
        result.Format(u"%02d:%02d-%02d:%02d ", start.GetHour(), start.GetMinute(), end.GetHour(), end.GetMinute());
    else
        result.Format(u"%02d:%02d ", start.GetHour(), start.GetMinute());
    return result;
}

C_StringU C_Fe__Termin::GetSpanningTimeText(const C_Date& day) const
{
    // Monday 14:00 to Wednesday 17:30 gives "14:00-...  " on Monday, nothing on Tuesday and
    // "...-17:30  " on Wednesday. Times at the edge of a day are left out, so a whole day has no
    // time text.
    const bool startsNow = IsSameDay(start, day) && !IsAt(start, 0, 0);
    const bool endsNow = IsSameDay(end, day) && !IsAt(end, 0, 0) && !IsAt(end, 23, 59);
    C_StringU result;
    if (startsNow)
        result.Format(u"%02d:%02d-", start.GetHour(), start.GetMinute());
    else if (endsNow)
        result = u"...-";
    if (endsNow)
        result.AppendFormat(u"%02d:%02d  ", end.GetHour(), end.GetMinute());
    else if (startsNow)
        result.AppendText(u"...  ");
    return result;
}

C_StringU C_Fe__Termin::GetTooltipText(const C_Date& day) const
{
    C_StringU result;
    if (HasGraphic())
        result.Format(u"<dimg=%i cx=16 cy=16>  ", graphic.GetId());
    if (const C_StringU time = GetTimeText(day); !time.IsEmpty()) {
        result.AppendText(u"<B>");
        result.Append(time);
        result.AppendText(u"</B><BR><HR=100%><BR>");
    }
    for (size_t i = 0; i < GetLines().size(); ++i) {
        if (i > 0)
            result.AppendChar(u'\n');
        result.Append(mLines[i]);
    }
    result.ReplaceText(u"&&", u"&");
    return result;
}

// --- Sorting --------------------------------------------------------------------------------------------------------

int C_Fe__TermineSortListCompare::Compare(const C_Fe__Termin& first, const C_Fe__Termin& second)
{
    const auto compare = [](int32_t one, int32_t two) { return one < two ? -1 : one > two; };
    const C_DateTime& one = first.start;
    const C_DateTime& two = second.start;
    if (const int order = compare(one.GetYear(), two.GetYear()))
        return order;
    if (const int order = compare(one.GetDayOfYear(), two.GetDayOfYear()))
        return order;
    // This comes after the day and before the hour, so a bar that starts at 15:00 precedes an
    // appointment at 09:00 of the same day.
    if (first.IsSpanning() != second.IsSpanning())
        return first.IsSpanning() ? -1 : 1;
    if (const int order = compare(one.GetHour(), two.GetHour()))
        return order;
    if (const int order = compare(one.GetMinute(), two.GetMinute()))
        return order;
    if (const int order = compare(one.GetMilliseconds(), two.GetMilliseconds()))
        return order;
    // The running number makes the order of equal starts definite, which std::ranges::sort alone
    // does not.
    return compare(first.GetId(), second.GetId());
}

void C_Fe__TermineSortList::Rebuild(const C_AppointmentList& appointments)
{
    mElements.assign(appointments.begin(), appointments.end());
    std::ranges::sort(mElements, [](const C_Fe__Termin* first, const C_Fe__Termin* second) {
        return C_Fe__TermineSortListCompare::Compare(*first, *second) < 0;
    });
}

int32_t C_Fe__TermineSortList::FindFirstOn(const C_Date& day) const
{
    // The binary search relies on the start day being the first thing that Compare looks at.
    const auto found = std::ranges::partition_point(
        mElements, [&day](const C_Fe__Termin* appointment) { return appointment->start.IsBefore(day); });
    return static_cast<int32_t>(found - mElements.begin());
}

std::vector<T_PtrArray<C_Fe__Termin>> C_Fe__TermineSortList::CollectForDate(const C_Date& first, int32_t days) const
{
    std::vector<T_PtrArray<C_Fe__Termin>> result(static_cast<size_t>(days));
    const int32_t firstDay = first.GetJulianDay();
    // Appointments from this index on start after the range. The loop still begins at 0, as an
    // early one may last into the range.
    const int32_t end = FindFirstOn(first.PlusDays(days));
    for (int32_t i = 0; i < end; ++i) {
        C_Fe__Termin* appointment = mElements[static_cast<size_t>(i)];
        if (appointment->end.IsBefore(first))
            continue;
        const bool startsEarlier = appointment->start.IsBefore(first);
        const int32_t from = startsEarlier ? 0 : appointment->start.GetJulianDay() - firstDay;
        // With 7 days from day 100, an appointment from day 98 to 102 goes to the slots 0 to 2,
        // and one from 105 to 110 to the slots 5 and 6. The last day counts even if the end is at
        // 00:00.
        const int32_t to = std::min(days - 1, appointment->end.GetJulianDay() - firstDay);
        for (int32_t day = from; day <= to; ++day)
            result[static_cast<size_t>(day)].Add(appointment);
    }
    return result;
}

} // namespace client
