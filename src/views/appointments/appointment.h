// One appointment as the server knows it, the list of them, and the order in which the pages show them.
#pragma once

#include "base/records/graphic_id.h"
#include "base/text/multi_string.h"
#include "base/values/date.h"

#include <vector>

namespace client {

// Closes a record of its own.
class C_FLib__Termin : public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;
    bool HasGraphic() const { return graphic != C_FLib__GrafikID::GetDefault(); }

    C_DateTime start;
    C_DateTime end;
    C_FLib__GrafikID graphic = C_FLib__GrafikID::GetDefault();
    C_MultiString text;
};

class C_Fe__Termin : public C_FLib__Termin, public C_LibID
{
public:
    C_Fe__Termin(); // takes the next running number; the server does not know it

    // Over several days, or a whole one: shown as a bar.
    bool IsSpanning() const;
    const std::vector<C_StringU>& GetLines() const;
    // "09:00-10:30 ", and of a bar what happens on that day: "...-17:30  ".
    C_StringU GetTimeText(const C_Date& day, bool withEnd = true) const;
    C_StringU GetTooltipText(const C_Date& day) const; // markup

private:
    C_StringU GetSpanningTimeText(const C_Date& day) const;

    mutable std::vector<C_StringU> mLines; // made on first use: the text never changes
    mutable bool mbHasLines = false;
};

// In the order of the server, which sends only what has changed.
class C_AppointmentList : public T_D_PtrArray<C_Fe__Termin>
{
public:
    void ReadNested(C_Buffer& buffer);

private:
    void ReadChanges(C_Buffer& buffer);
};

// By their start; on each day the bars first.
struct C_Fe__TermineSortListCompare
{
    static int Compare(const C_Fe__Termin& first, const C_Fe__Termin& second);
};

class C_Fe__TermineSortList : public T_PtrArray<C_Fe__Termin>
{
public:
    void Rebuild(const C_AppointmentList& appointments);
    // Those that touch each of some days in a row, in their order.
    std::vector<T_PtrArray<C_Fe__Termin>> CollectForDate(const C_Date& first, int32_t days) const;
    int32_t FindFirstOn(const C_Date& day) const; // the place of the first that starts then or later
};

} // namespace client
