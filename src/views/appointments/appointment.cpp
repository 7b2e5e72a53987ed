#include "views/appointments/appointment.h"

#include "base/difference_arrays.h"

#include <atomic>

namespace client {

// --- One ------------------------------------------------------------------------------------------------------------

bool C_FLib__Termin::Write(C_Buffer& buffer)
{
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

C_Fe__Termin::C_Fe__Termin()
{
    static std::atomic<int32_t> lastNumber{0};
    SetLibId(++lastNumber);
}

// --- The list -------------------------------------------------------------------------------------------------------

void C_AppointmentList::ReadNested(C_Buffer& buffer)
{
    const C_NestedLevel deeper(buffer);
    ReadChanges(buffer);
    if (buffer.IsRecordUsedUp())
        buffer.NextRecord(); // of a list that closes a record of its own
}

void C_AppointmentList::ReadChanges(C_Buffer& buffer)
{
    if (!buffer.ReadBoolOr(false))
        return;
    const int32_t count = ReadDifferenceCount(buffer);
    C_ChangeBits changed;
    if (count > 0)
        changed.Read(buffer, count / 32 + 1);
    while (GetCount() > count)
        DeleteAt(GetCount() - 1);
    while (GetCount() < count)
        Add(new C_Fe__Termin);
    for (int32_t i = 0; i < count; ++i) {
        if (!changed.Test(i))
            continue;
        if (buffer.IsRecordUsedUp())
            return;
        auto entry = std::make_unique<C_Fe__Termin>();
        entry->ReadNested(buffer);
        delete (*this)[i];
        SetAt(i, entry.release());
    }
}

} // namespace client
