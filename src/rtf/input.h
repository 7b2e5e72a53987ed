// A document's text while it is read: where the reader is, and what was wrong.
#pragma once

#include "base/text/multi_string.h"

#include <algorithm>
#include <string_view>

namespace client {

class C_RtfInput
{
public:
    explicit C_RtfInput(std::string_view source)
        : text(source)
    {
    }

    bool IsAtEnd() const { return place >= text.size(); }
    char Peek(size_t ahead = 0) const { return place + ahead < text.size() ? text[place + ahead] : '\0'; }
    std::string_view GetRest() const { return text.substr(std::min(place, text.size())); }
    bool Skip(std::string_view expected) // false if something else stands here; then nothing is skipped
    {
        if (!GetRest().starts_with(expected))
            return false;
        place += expected.size();
        return true;
    }

    // Readers set `isOk` when they begin, so that reading can go on behind an error. The message stays.
    bool Fail(const char16_t* why)
    {
        message = C_MultiString(why);
        return isOk = false;
    }
    bool FailAtEnd() { return Fail(u"Invalid RTF string: Expected '}'"); }

    const std::string_view text;
    size_t place = 0;
    bool isOk = true;
    C_MultiString message;
    int32_t depth = 0; // how many braces are open
};

// Called at a backslash. True if it begins a character of the text: \'hh, \uN, \~, \\, \{ or \}.
bool IsTextEscape(C_RtfInput& input);

// Reads raw text up to the next brace or word; there may be none. Line ends around it are skipped.
std::string_view ReadRawText(C_RtfInput& input);

} // namespace client
