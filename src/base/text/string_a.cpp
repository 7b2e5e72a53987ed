#include "base/text/string_a.h"

#include "base/text/character_maps.h"
#include "base/text/multi_string.h"
#include "base/text/number_texts.h"
#include "base/text/string_u.h"

#include "platform/system/text.h"

#include <bit>

namespace client {

C_StringA C_StringA::Sized(int32_t n)
{
    C_StringA result;
    if (n > 0) {
        result.mBody = S_StringData::Alloc(int64_t{n} + 1);
        result.Terminate(static_cast<size_t>(n));
    }
    return result;
}

C_StringA C_StringA::FromBytes(const void* bytes, int32_t n)
{
    C_StringA result = Sized(bytes ? n : 0);
    if (result.mBody)
        std::memcpy(result.Characters(), bytes, static_cast<size_t>(n));
    return result;
}

void C_StringA::AppendBytes(const void* bytes, int32_t n)
{
    if (n <= 0 || !bytes)
        return;
    // The bytes may belong to this string; the copy keeps them alive while it grows.
    const C_StringA keep = IsInside(static_cast<const char*>(bytes)) ? *this : C_StringA();
    std::memcpy(GrowBytes(n), bytes, static_cast<size_t>(n));
}

// Memory doubles up to 1 MB, then grows in whole megabytes.
static int64_t CapacityFor(int64_t needed)
{
    constexpr int64_t kMegabyte = 0x100000;
    if (needed <= kMegabyte)
        return static_cast<int64_t>(std::bit_ceil(static_cast<uint64_t>(needed)));
    return std::min((needed + kMegabyte - 1) / kMegabyte * kMegabyte, kLargestSize);
}

char* C_StringA::GrowBytes(int64_t n)
{
    const int32_t length = GetByteLength();
    const int64_t needed = CheckSizeFitsInt(int64_t{length} + n) + int64_t{1};
    if (!mBody || mBody->IsShared() || mBody->IsForeign() || mBody->capacity < needed)
        Detach(mBody ? CapacityFor(needed) : needed);
    Terminate(static_cast<size_t>(needed - 1));
    return Characters() + length;
}

void C_StringA::MakeUniqueBytes()
{
    if (mBody && (mBody->IsShared() || mBody->IsForeign()))
        *this = FromBytes(Characters(), GetByteLength());
}

char* C_StringA::GetBytesForWrite()
{
    MakeUniqueBytes();
    return mBody ? Characters() : nullptr;
}

char* C_StringA::GetWritePointer(int32_t offset)
{
    MakeUnique();
    mBody->length.store(0, std::memory_order_relaxed);
    return Characters() + offset;
}

int32_t C_StringA::RemoveNoCase(const char* text)
{
    const View pattern = text ? View(text) : View();
    if (pattern.empty())
        return -1;
    C_StringA result;
    View rest = GetView();
    int32_t count = 0;
    while (const char* found = FindNoCaseA(rest, pattern)) {
        const size_t before = static_cast<size_t>(found - rest.data());
        result.AppendView(rest.substr(0, before));
        rest.remove_prefix(before + pattern.size());
        ++count;
    }
    if (count) {
        result.AppendView(rest);
        *this = std::move(result);
    }
    return count;
}

void C_StringA::MakeUpper()
{
    if (!mBody || (mBody->length.load(std::memory_order_relaxed) & kUpperMark))
        return;
    const int32_t length = GetLength();
    int32_t i = 0;
    while (i < length && ToUpperA(static_cast<uint8_t>(GetText()[i])) == static_cast<uint8_t>(GetText()[i]))
        ++i;
    if (i < length) {
        MakeUnique();
        for (; i < length; ++i)
            Characters()[i] = static_cast<char>(ToUpperA(static_cast<uint8_t>(Characters()[i])));
    }
    // The mark may be set in a shared body, because it holds for everyone who shares the text.
    if (length)
        mBody->length.store(static_cast<uint32_t>(length) | kUpperMark, std::memory_order_relaxed);
}

void C_StringA::MakeLower()
{
    const int32_t length = GetLength();
    int32_t i = 0;
    while (i < length && ToLowerA(static_cast<uint8_t>(GetText()[i])) == static_cast<uint8_t>(GetText()[i]))
        ++i;
    if (i == length)
        return;
    MakeUnique();
    for (; i < length; ++i)
        Characters()[i] = static_cast<char>(ToLowerA(static_cast<uint8_t>(Characters()[i])));
    Terminate(static_cast<size_t>(length));
}

C_StringA C_StringA::LeftOfBlank() const
{
    const int32_t blank = FindChar(' ');
    return blank < 0 ? *this : C_StringA(GetText(), blank);
}

bool C_StringA::IsNumberTextPointOrComma() const
{
    C_StringA text(*this);
    text.ReplaceChar(',', '.');
    return IsNumberTextA(text.GetText());
}

C_StringU C_StringA::ToStringU() const
{
    C_StringU result;
    ToStringU(*this, result);
    return result;
}

void C_StringA::ToStringU(const C_StringA& source, C_StringU& target)
{
    C_StringU::FromAnsi(source.IsEmpty() ? View() : View(source.GetText()), target); // ends at the first zero byte
}

void C_StringA::Utf8ToMultiString(const C_StringA& source, C_MultiString& target)
{
    C_MultiString::FromUtf8(source.GetText(), source.GetLength(), target);
}

int32_t CompareStringHandlesA(const C_StringA& first, const C_StringA& second)
{
    const int order = first.GetView().compare(second.GetView());
    return order < 0 ? -1 : order > 0;
}

} // namespace client
