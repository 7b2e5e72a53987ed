/*
 * Builds, changes and converts UTF-16 text. The conversions produce a complete new text and assign
 * it at the end, while upper-casing writes the characters in place and so has to detach from other
 * strings first. Narrow text is converted to UTF-16 before it is appended. The static converters
 * clear the target when the input is empty.
 */
#include "base/text/string_u.h"

#include "base/text/character_maps.h"
#include "base/text/string_a.h"

#include "platform/system/process.h"
#include "platform/system/text.h"

#include <algorithm>

namespace client {

C_StringU::C_StringU(const char16_t* characters, int32_t count)
{
    // Null or a count below 1 gives an empty text. Without a zero character, find returns npos and
    // substr keeps everything.
    const View text(characters, static_cast<size_t>(characters && count > 0 ? count : 0));
    AssignView(text.substr(0, text.find(u'\0')));
}

bool C_StringU::IsCp1252() const
{
    const View text = GetView();
    return std::all_of(text.begin(), text.end(), HasAnsi);
}

C_StringU C_StringU::ConcatA(const C_StringA& other) const
{
    return Concat(other.ToStringU());
}

C_StringU C_StringU::ConcatChar(char16_t character) const
{
    C_StringU result = *this;
    result.AppendChar(character);
    return result;
}

void C_StringU::AppendA(const C_StringA& other)
{
    AppendView(other.ToStringU().GetView());
}

void C_StringU::MakeUpper()
{
    if (IsEmpty())
        return;
    // Copies share one body, so writing without this step would change the other strings as well.
    MakeUnique();
    std::transform(Characters(), Characters() + GetLength(), Characters(), ToUpperW);
}

void C_StringU::RemoveTrailingBackslashes()
{
    // For an "a" with two backslashes behind it, the length goes from 3 to 1. Backslashes alone
    // leave 0.
    int32_t length = GetLength();
    while (length > 0 && GetText()[length - 1] == u'\\')
        --length;
    if (length != GetLength())
        SetLength(length, 0);
}

C_StringU C_StringU::LeftOfChar(char16_t character) const
{
    const int32_t found = FindChar(character);
    return found < 0 ? *this : C_StringU(GetView().substr(0, static_cast<size_t>(found)));
}

bool C_StringU::ExpandEnvironmentStrings()
{
    const std::u16string expanded = platform::ExpandEnvironmentStrings(GetView());
    // An empty result counts as a failure and leaves the text as it was.
    if (expanded.empty())
        return false;
    AssignView(expanded);
    return true;
}

C_StringA C_StringU::ToStringA() const
{
    C_StringA result;
    ToStringA(*this, result);
    return result;
}

void C_StringU::ToStringA(const C_StringU& source, C_StringA& target)
{
    if (source.IsEmpty())
        target.Clear();
    else
        target = C_StringA(platform::AnsiFromWide(source.GetView()));
}

// The target then holds UTF-8, while ToStringA fills the same class with ANSI bytes, so the caller
// has to keep track of the encoding.
void C_StringU::ToUtf8(const C_StringU& source, C_StringA& target)
{
    if (source.IsEmpty())
        target.Clear();
    else
        target = C_StringA(platform::Utf8FromWide(source.GetView()));
}

void C_StringU::FromAnsi(std::string_view text, C_StringU& target)
{
    if (text.empty()) {
        target.Clear();
        return;
    }
    C_StringU result; // `text` may belong to the target
    // Each byte gives exactly one character, so the byte count is also the size of the buffer.
    std::ranges::transform(text, result.GetFillBuffer(static_cast<int32_t>(text.size())),
                           [](char byte) { return platform::WideFromAnsi(byte); });
    target = std::move(result);
}

void C_StringU::FromUtf8(const void* bytes, int32_t n, C_StringU& target)
{
    std::u16string text;
    if (bytes && n > 0)
        text = platform::WideFromUtf8({static_cast<const char*>(bytes), static_cast<size_t>(n)});
    text.resize(std::min(text.find(u'\0'), text.size())); // ends at the first zero character
    if (text.empty())
        target.Clear();
    else
        target = C_StringU(std::u16string_view(text));
}

} // namespace client
