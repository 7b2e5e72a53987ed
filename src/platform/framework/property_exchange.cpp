// Exchanging properties of several types.
#include "platform/framework/property_exchange.h"

namespace platform {

namespace {

// While saving, stores the value; while loading, replaces it by the stored one. The value gets the given type.
bool ExchangeAs(CPropExchange* exchange, const WCHAR* name, VARTYPE type, Variant& value)
{
    return exchange->Exchange(name, value) && SUCCEEDED(VariantChangeType(&value, &value, 0, type));
}

} // namespace

bool PX_String(CPropExchange* exchange, const WCHAR* name, std::u16string& value, const std::u16string& standard)
{
    Variant text(exchange->IsLoading() ? std::u16string_view() : std::u16string_view(value));
    const bool done = ExchangeAs(exchange, name, VT_BSTR, text);
    if (exchange->IsLoading())
        value = done ? text.Text() : standard;
    return done;
}

bool PX_Long(CPropExchange* exchange, const WCHAR* name, LONG& value, LONG standard)
{
    Variant number(value);
    const bool done = ExchangeAs(exchange, name, VT_I4, number);
    if (exchange->IsLoading())
        value = done ? number.lVal : standard;
    return done;
}

} // namespace platform
