// The table: rows and columns whose content the server owns.
#pragma once

#include "forms/stand_in.h"
#include "table_elements/table_base.h"

namespace client {

class C_Feme_Tabelle : public C_StandInContainer, public C_Feme_TabelleBase
{
public:
    C_Feme_Tabelle(C_Buffer& reader, C_Client__Form* form);

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
};

} // namespace client
