// The server's entries for countries, which say how values are written there.
#pragma once

#include "base/values/country_entry.h"

namespace client {

class C_LaenderCache
{
public:
    // Entries that are there already stay as they are.
    void Read(C_Buffer& reader);
    // Changes single separators. False: the record is empty.
    bool Modify(C_Buffer& reader);
    // The entry for `id`, else the one for the user's country `own`, else the built-in one.
    const C_LaenderCache_Eintrag& Get(uint16_t id, uint16_t own) const;

private:
    T_D_IdList<C_LaenderCache_Eintrag> mEntries;
};

} // namespace client
