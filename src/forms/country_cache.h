// What the server says about the countries in whose way values are written.
#pragma once

#include "base/values/country_entry.h"

namespace client {

class C_LaenderCache
{
public:
    // An entry that is there stays.
    void Read(C_Buffer& reader);
    // Changes single separators. False when the record says nothing.
    bool Modify(C_Buffer& reader);
    // For an unknown id the user's own country; the built-in entry where that is unknown, too.
    const C_LaenderCache_Eintrag& Get(uint16_t id, uint16_t own) const;

private:
    T_D_IdList<C_LaenderCache_Eintrag> mEntries;
};

} // namespace client
