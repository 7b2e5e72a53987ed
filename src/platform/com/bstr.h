// Texts that objects pass to each other. Their length is stored before them, so they may contain 0. Null is an empty
// text.
#pragma once

#include "platform/system/types.h"

#include <string>
#include <string_view>

namespace platform {

using BSTR = WCHAR*;

BSTR SysAllocString(const WCHAR* text); // null for null
// Without a text or bytes, the new text is filled with 0.
BSTR SysAllocStringLen(const WCHAR* text, UINT length);
BSTR SysAllocStringByteLen(const char* bytes, UINT length);
void SysFreeString(BSTR text);
UINT SysStringLen(BSTR text);
UINT SysStringByteLen(BSTR text);

inline BSTR MakeBstr(std::u16string_view text)
{
    return SysAllocStringLen(text.data(), static_cast<UINT>(text.size()));
}

inline std::u16string_view BstrView(BSTR text)
{
    return text ? std::u16string_view(text, SysStringLen(text)) : std::u16string_view();
}

} // namespace platform
