/*
 * Makes, measures and frees texts that carry their size: one block holds the byte count, the
 * characters and a final 0, and callers get a pointer just behind the count. Freeing and measuring
 * step back to the count, so they accept only null or pointers made here.
 */
#include "platform/com/bstr.h"

#include <cstdlib>
#include <cstring>

namespace platform {

namespace {

constexpr size_t kHead = sizeof(UINT);

} // namespace

BSTR SysAllocStringByteLen(const char* bytes, UINT length)
{
    // 3 bytes get 4 + 3 + 2 + 1, so that a whole 0 character follows even an odd length.
    auto* memory = static_cast<char*>(std::calloc(1, kHead + length + sizeof(WCHAR) + (length & 1)));
    if (!memory)
        return nullptr;
    std::memcpy(memory, &length, kHead);
    if (bytes)
        std::memcpy(memory + kHead, bytes, length);
    return reinterpret_cast<BSTR>(memory + kHead);
}

BSTR SysAllocStringLen(const WCHAR* text, UINT length)
{
    // Keeps the byte count from overflowing.
    if (length > 0x7FFFFFF0 / sizeof(WCHAR))
        return nullptr;
    return SysAllocStringByteLen(reinterpret_cast<const char*>(text), length * static_cast<UINT>(sizeof(WCHAR)));
}

BSTR SysAllocString(const WCHAR* text)
{
    return text ? MakeBstr(text) : nullptr;
}

void SysFreeString(BSTR text)
{
    if (text)
        std::free(reinterpret_cast<char*>(text) - kHead);
}

UINT SysStringByteLen(BSTR text)
{
    UINT length = 0;
    if (text)
        std::memcpy(&length, reinterpret_cast<const char*>(text) - kHead, kHead);
    return length;
}

UINT SysStringLen(BSTR text)
{
    return SysStringByteLen(text) / sizeof(WCHAR);
}

} // namespace platform
