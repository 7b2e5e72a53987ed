// Takes the text of a tooltip apart: runs of plain text, and tags such as <ct=0x0000b0> or <dimg=7 cx=16 cy=16>.
#pragma once

#include "base/text/string_u.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace client {

// Reads a number up to the first character that is no digit: hexadecimal after 0x, octal after 0, else decimal. Too
// large numbers count as the largest.
uint32_t ParseTipNumber(std::u16string_view text);

struct S_TipTag
{
    std::u16string name; // in small letters
    bool isClosing = false;
    std::u16string value;
    std::vector<std::pair<std::u16string, std::u16string>> attributes;

    uint32_t GetNumber(uint32_t fallback) const { return value.empty() ? fallback : ParseTipNumber(value); }
    uint32_t GetAttribute(std::u16string_view attribute) const; // 0 when it is missing
};

// Makes a text from the user, a document or a caption show as it is: nothing in it is taken for a tag.
C_StringU MakeTipText(C_StringU text);

class C_TipReader
{
public:
    explicit C_TipReader(std::u16string_view text)
        : mRest(text)
    {
    }

    bool IsAtEnd() const { return mRest.empty(); }
    std::u16string ReadRun(); // up to the next tag; empty in front of one
    // What looks like a tag but has no known name comes back as `text`.
    std::optional<S_TipTag> ReadTag(bool (*isKnown)(std::u16string_view name), std::u16string& text);

private:
    std::u16string ReadValue();
    void ReadAttributes(S_TipTag& tag);

    std::u16string_view mRest;
};

} // namespace client
