/*
 * Keeps display formats under the server's numbers and turns them into format objects on request.
 * ReadFormats fills the list; the getters go through Find, which splits a stored text into its
 * kind and one or two parts, and use the parts only if the kind suits them. A text is taken apart
 * again on each request, so a bad one shows up there and not while reading.
 */
#include "forms/format_cache.h"

#include "forms/form.h"

#include "base/records/buffer.h"
#include "base/text/number_texts.h"
#include "base/values/country_entry.h"

#include "platform/system/formatting.h"

namespace client {

void C_Client__FormatCache::ReadFormats(C_Buffer& reader)
{
    constexpr int32_t kSmallestEntry = 3;
    int32_t id = 0;
    reader.ReadList(kSmallestEntry, [&] {
        C_StringU text;
        reader.ReadMultiStringU(text);
        reader.ReadInt32(id);
        auto entry = std::make_unique<C_Client__FormatCacheEntry>(id);
        entry->text = text;
        // The list owns the entry only if it was inserted; otherwise the unique_ptr keeps it and
        // deletes it.
        if (mEntries.InsertSorted(entry.get()))
            entry.release();
    });
}

C_Client__FormatCache::S_Parts C_Client__FormatCache::Find(int32_t formatRef) const
{
    constexpr char16_t kSeparator = 1;
    const C_Client__FormatCacheEntry* entry = mEntries.LookupById(formatRef);
    if (!entry || entry->text.IsEmpty())
        return {};
    S_Parts parts;
    // The kind comes as a control character or as a digit.
    parts.kind = entry->text[0] >= u'0' ? entry->text[0] - u'0' : entry->text[0];
    // The kind is cut off before the search, because kind 1 as a control character equals the
    // separator.
    const std::u16string_view rest = entry->text.GetView().substr(1);
    const size_t end = rest.find(kSeparator);
    parts.first = C_StringU(rest.substr(0, end));
    if (end != rest.npos)
        parts.second = C_StringU(rest.substr(end + 1));
    return parts;
}

C_StringU C_Client__FormatCache::GetFormatText(int32_t formatRef) const
{
    const S_Parts parts = Find(formatRef);
    return parts.kind == kPlainText || parts.kind == kPlainText2 ? parts.first : C_StringU();
}

C_Format C_Client__FormatCache::GetFormat(int32_t formatRef, const C_LaenderCache_Eintrag& country) const
{
    C_Format format;
    const S_Parts parts = Find(formatRef);
    if (formatRef == 0)
        format.Set(u"#().", C_MultiString(), &country);
    else if (parts.kind == kPattern)
        format.Set(parts.first, parts.second, &country);
    return format;
}

C_CurrencyFormat C_Client__FormatCache::GetCurrencyFormat(int32_t formatRef, C_Client__Controller& controller) const
{
    C_CurrencyFormat format;
    const S_Parts parts = Find(formatRef);
    if (parts.kind == kCurrencyXml) {
        format.InitializeFromXML(parts.first);
    } else if (parts.kind == kCurrency && parts.second.IsEmpty()) {
        const auto country = static_cast<uint16_t>(ParseInt(parts.first.GetView()));
        format.LoadFromLocaleTable(controller.GetCountryEntry(country), mbCurrencyCodes);
    } else if (parts.kind == kCurrency) {
        unsigned unused = 0, decimals = 0;
        // As long as the whole part plus a terminator, so that %s cannot write past the end. "00
        // kr 02" gives the symbol kr and 2 decimals; unless all three fields are read, the
        // decimals keep their default.
        std::u16string symbol(static_cast<size_t>(parts.second.GetLength()) + 1, u'\0');
        if (platform::Scan(parts.second.GetText(), u"%02x %s %02x", &unused, symbol.data(), &decimals) == 3)
            format.decimals = static_cast<int32_t>(std::min(decimals, 15u));
        format.symbol = C_StringU(symbol.c_str());
    }
    return format;
}

} // namespace client
