// What the server says about the countries in whose way values are written.
#pragma once

#include "base/country_entry.h"

namespace client {

class C_LaenderCache
{
public:
    // An entry that is there stays.
    void Read(C_Buffer& reader);
    // Changes single separators. False when the record says nothing.
    bool Modify(C_Buffer& reader);
    const C_LaenderCache_Eintrag& Get(uint16_t id) const; // the built-in entry for an unknown id

private:
    T_D_IdList<C_LaenderCache_Eintrag> mEntries;
};

} // namespace client
