// One appointment as the server knows it, and the list of them.
#pragma once

#include "base/date.h"
#include "base/graphic_id.h"
#include "base/multi_string.h"

namespace client {

// Closes a record of its own.
class C_FLib__Termin : public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    C_DateTime start;
    C_DateTime end;
    C_FLib__GrafikID graphic = C_FLib__GrafikID::GetDefault(); // the default stands for none
    C_MultiString text;
};

class C_Fe__Termin : public C_FLib__Termin, public C_LibID
{
public:
    C_Fe__Termin(); // takes the next running number; the server does not know it
};

// In the order of the server, which sends only what has changed.
class C_AppointmentList : public T_D_PtrArray<C_Fe__Termin>
{
public:
    void ReadNested(C_Buffer& buffer);

private:
    void ReadChanges(C_Buffer& buffer);
};

} // namespace client
