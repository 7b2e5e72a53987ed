// A control lists its stored properties in one function, which is used for loading, saving and resetting them.
#pragma once

#include "platform/com/variant.h"

#include <string>

namespace platform {

class CPropExchange
{
public:
    virtual ~CPropExchange() = default;
    bool IsLoading() const { return mLoading; }
    DWORD GetVersion() const { return mVersion; }

    // While loading, returns false when the name is unknown or the value cannot be read as its type; `value` is left
    // alone then.
    virtual bool Exchange(const WCHAR* name, Variant& value) = 0;

protected:
    explicit CPropExchange(bool loading)
        : mLoading(loading)
    {
    }

private:
    friend class COleControl;
    const bool mLoading;
    DWORD mVersion = 0;
};

// Loading gives the default when the property is missing.
bool PX_String(CPropExchange* exchange, const WCHAR* name, std::u16string& value, const std::u16string& standard = {});
bool PX_Long(CPropExchange* exchange, const WCHAR* name, LONG& value, LONG standard = 0);

} // namespace platform
