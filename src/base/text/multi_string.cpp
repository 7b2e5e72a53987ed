/*
 * Holds a text in one form and caches the other when a caller asks for it. The getters convert at
 * most once per value, and they write the cache even on a const object. Each change first settles
 * on one form, drops the other and clears the converted flag, so that no stale copy is returned.
 */
#include "base/text/multi_string.h"

#include "base/text/character_maps.h"

#include "platform/system/text.h"

namespace client {

void C_MultiString::Clear()
{
    *this = C_MultiString();
}

const C_StringA& C_MultiString::GetA() const
{
    // An object made by default has the flag set, since both forms are empty and already agree.
    if (mKind == kWide && !mbConverted)
        MakeNarrow();
    return mNarrow;
}

const C_StringU& C_MultiString::GetU() const
{
    if (mKind == kNarrow && !mbConverted)
        MakeUnicode();
    return mWide;
}

void C_MultiString::SetA(const C_StringA& text)
{
    mNarrow = text;
    mWide.Clear();
    mKind = kNarrow;
    mbConverted = false;
}

void C_MultiString::SetU(const C_StringU& text)
{
    mWide = text;
    mNarrow.Clear();
    mKind = kWide;
    mbConverted = false;
}

void C_MultiString::MakeUnicode() const
{
    C_StringA::ToStringU(mNarrow, mWide);
    mbConverted = true;
}

void C_MultiString::MakeNarrow() const
{
    C_StringU::ToStringA(mWide, mNarrow);
    mbConverted = true;
}

void C_MultiString::Append(const C_MultiString& other)
{
    if (other.mKind == kWide || mKind == kWide) {
        // The tail is taken before this text changes, because both may be the same object. One
        // wide side is enough to make the result wide.
        const C_StringU tail = other.GetU();
        BecomeWide();
        mWide.Append(tail);
    } else {
        const C_StringA tail = other.mNarrow;
        BecomeNarrow();
        mNarrow.Append(tail);
    }
}

void C_MultiString::AppendChar(char16_t character)
{
    // A wide text stays wide even for a character that would fit a byte.
    if (character < 0x100 && mKind == kNarrow) {
        BecomeNarrow();
        mNarrow.AppendChar(static_cast<char>(character));
    } else {
        BecomeWide();
        mWide.AppendChar(character);
    }
}

void C_MultiString::BecomeWide()
{
    // Fills mWide from the narrow form, so it has to run before that form is cleared.
    GetU();
    mNarrow.Clear();
    mKind = kWide;
    mbConverted = false;
}

// Call this only when the kind is already narrow, as both callers do: it drops the cached wide
// form but leaves mKind alone.
void C_MultiString::BecomeNarrow()
{
    GetA();
    mWide.Clear();
    mbConverted = false;
}

// Chooses a comparison that needs no conversion. A narrow and a wide text are equal when they hold
// the same characters.
bool C_MultiString::Equals(const C_MultiString& other) const
{
    if (other.mKind == kWide && HasWide())
        return mWide.Compare(other.mWide) == 0;
    if (other.mKind == kWide)
        return CompareAW(mNarrow.GetText(), other.mWide.GetText()) == 0;
    if (mKind == kWide)
        return CompareAW(other.mNarrow.GetText(), mWide.GetText()) == 0;
    return mNarrow.Compare(other.mNarrow) == 0;
}

bool C_MultiString::StartsWith(const C_MultiString& other) const
{
    return mKind == kNarrow ? mNarrow.StartsWith(other.GetA()) : mWide.StartsWith(other.GetU());
}

void C_MultiString::ToUtf8(C_StringA& target) const
{
    C_StringU::ToUtf8(GetU(), target);
}

void C_MultiString::FromUtf8(const void* bytes, int32_t n, C_MultiString& target)
{
    C_StringU text;
    // Whether the text fits Windows-1252 only shows after decoding, so it goes through UTF-16 in
    // each case.
    C_StringU::FromUtf8(bytes, n, text);
    if (text.IsCp1252())
        target.SetA(text.ToStringA());
    else
        target.SetU(text);
}

// Reads the bytes both ways and compares. C3 A4 is one letter as UTF-8 but two characters as
// Windows-1252, so the result is true.
bool DiffersAsUtf8(const void* bytes, int32_t n)
{
    C_MultiString decoded;
    C_MultiString::FromUtf8(bytes, n, decoded);
    if (decoded.GetKind() == C_MultiString::kWide)
        return true;
    const C_StringA plain(static_cast<const char*>(bytes), n);
    return CompareNoCaseA(decoded.GetA().GetText(), plain.GetText()) != 0;
}

} // namespace client
