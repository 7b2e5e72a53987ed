#include "table_elements/table.h"

#include "platform/system/system_values.h"

namespace client {

C_Feme_Tabelle::C_Feme_Tabelle(C_Buffer& reader, C_Client__Form* form)
    : C_StandInContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
{
}

// A table has none of the fields with which panels lay out what they hold.
uint32_t C_Feme_Tabelle::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kOwnGroups)
        ReadGroups(reader, groups);
    return groups;
}

void C_Feme_Tabelle::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    // Later, the record that all elements begin with has the style word.
    if (GetProtocol() >= 157 && GetProtocol() < 193 && groups & kStyleWordGroup)
        reader.ReadUInt32(mStyleWord);
    ReadTableGroups(reader, groups, GetProtocol());
}

} // namespace client
