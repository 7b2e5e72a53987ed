// One appointment as the server knows it, the list of them, and the order in which the pages show them.
#pragma once

#include "base/records/graphic_id.h"
#include "base/text/multi_string.h"
#include "base/values/date.h"

#include <vector>

namespace client {

// Each appointment ends with a record end of its own in the buffer.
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
    C_Fe__Termin(); // takes the next running number, which the server does not know

    // An appointment that lasts for several days, or for a whole one, is shown as a bar.
    bool IsSpanning() const;
    const std::vector<C_StringU>& GetLines() const;
    // The time before the text: "09:00-10:30 ". For a bar it says only what happens on that day, as in "...-17:30  ".
    C_StringU GetTimeText(const C_Date& day, bool withEnd = true) const;
    C_StringU GetTooltipText(const C_Date& day) const; // returns markup

private:
    C_StringU GetSpanningTimeText(const C_Date& day) const;

    mutable std::vector<C_StringU> mLines; // split on first use, as the text never changes
    mutable bool mbHasLines = false;
};

// The appointments in the order of the server, which sends only the entries that have changed.
class C_AppointmentList : public T_D_PtrArray<C_Fe__Termin>
{
public:
    void ReadNested(C_Buffer& buffer);

private:
    void ReadChanges(C_Buffer& buffer);
};

// Sorts appointments by their start. On each day those shown as bars come first.
struct C_Fe__TermineSortListCompare
{
    static int Compare(const C_Fe__Termin& first, const C_Fe__Termin& second);
};

class C_Fe__TermineSortList : public T_PtrArray<C_Fe__Termin>
{
public:
    void Rebuild(const C_AppointmentList& appointments);
    // Collects for each of `days` successive days the appointments that touch it, in sorted order.
    std::vector<T_PtrArray<C_Fe__Termin>> CollectForDate(const C_Date& first, int32_t days) const;
    int32_t FindFirstOn(const C_Date& day) const; // the index of the first appointment that starts on that day or later
};

} // namespace client
