/*
 * Fills a sorted list of country entries from server records and hands them out by id. Read adds
 * whole entries; Modify overwrites single separators in entries that are already there, so a
 * change for an id not yet read is dropped. Get falls back twice and so has an entry to return in
 * every case.
 */
#include "forms/country_cache.h"

#include "base/records/buffer.h"

namespace client {

void C_LaenderCache::Read(C_Buffer& reader)
{
    constexpr int32_t kSmallestEntry = 4;
    reader.ReadList(kSmallestEntry, [&] {
        auto entry = std::make_unique<C_LaenderCache_Eintrag>();
        entry->ReadNested(reader);
        // The list owns the entry once InsertSorted returns true. Otherwise the unique_ptr still
        // holds it and deletes it here.
        if (mEntries.InsertSorted(entry.get()))
            entry.release();
    });
}

bool C_LaenderCache::Modify(C_Buffer& reader)
{
    struct Key
    {
        const char* name;
        uint8_t C_LaenderCache_Eintrag::*separator;
    };
    static constexpr Key kKeys[] = {
        {"NDS", &C_LaenderCache_Eintrag::decimalSeparator},
        {"NTS", &C_LaenderCache_Eintrag::groupSeparator},
        {"CDS", &C_LaenderCache_Eintrag::currencyDecimalSeparator},
        {"CTS", &C_LaenderCache_Eintrag::currencyGroupSeparator},
    };
    if (reader.IsRecordUsedUp())
        return false;
    constexpr int32_t kSmallestChange = 5;
    reader.ReadList(kSmallestChange, [&] {
        // The three fields are read even if no entry has the id, or the next change would start in
        // the middle of this one.
        C_StringA name;
        reader.ReadStringA(name);
        C_LaenderCache_Eintrag* entry = mEntries.LookupById(reader.ReadInt16Or(-1));
        C_StringU value;
        reader.ReadStringU(value);
        for (const Key& key : kKeys) {
            if (entry && name.CompareNoCase(key.name) == 0)
                entry->*key.separator = static_cast<uint8_t>(value.ToStringA().GetText()[0]);
        }
    });
    return true;
}

const C_LaenderCache_Eintrag& C_LaenderCache::Get(uint16_t id, uint16_t own) const
{
    const C_LaenderCache_Eintrag* entry = mEntries.FindByShortId(id);
    if (!entry)
        entry = mEntries.FindByShortId(own);
    return entry ? *entry : C_LaenderCache_Eintrag::GetBuiltin();
}

} // namespace client
