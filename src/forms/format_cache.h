// Display formats by the numbers under which the server names them: patterns for numbers, dates, masks and currencies.
#pragma once

#include "base/records/containers.h"
#include "base/values/currency_format.h"
#include "base/values/display_format.h"

namespace client {

class C_Client__Controller;
class C_LaenderCache_Eintrag;

class C_Client__FormatCache
{
public:
    // Numbers that are known already keep their text.
    void ReadFormats(C_Buffer& reader);

    // Empty for an unknown number and for texts of another kind. 0 is the default number format.
    C_Format GetFormat(int32_t formatRef, const C_LaenderCache_Eintrag& country) const;
    // The usual format for unknown numbers and for texts of another kind.
    C_CurrencyFormat GetCurrencyFormat(int32_t formatRef, C_Client__Controller& controller) const;
    // Formats of a country then show a code like "EUR" in place of the currency's sign. True: this is a change.
    bool UseCurrencyCodes(bool on) { return std::exchange(mbCurrencyCodes, on) != on; }
    // The text of a mask or a date pattern; empty for other formats.
    C_StringU GetFormatText(int32_t formatRef) const;

private:
    enum Kind : char16_t { kPlainText = 1, kPattern = 2, kPlainText2 = 3, kCurrency = 4, kCurrencyXml = 5 };

    struct C_Client__FormatCacheEntry : public C_LibID
    {
        using C_LibID::C_LibID;
        C_StringU text; // the kind's character, then one or two parts
    };
    // The parts of a format; kind 0 if the format is unknown.
    struct S_Parts
    {
        char16_t kind = 0;
        C_StringU first;
        C_StringU second;
    };
    S_Parts Find(int32_t formatRef) const;

    T_D_IdList<C_Client__FormatCacheEntry> mEntries;
    bool mbCurrencyCodes = false;
};

} // namespace client
