// The entries of a document's tables look alike: words, groups and perhaps a name, between braces.
#pragma once

#include "rtf/elements.h"

#include <functional>

namespace client {

// What is done with the pieces of an entry. Words and groups that these functions do not take are kept in their order.
struct S_RtfEntryParts
{
    std::function<bool(const C_RtfControl& word)> takeWord = [](const C_RtfControl&) { return false; };
    std::function<bool()> takeGroup = [] { return false; }; // called when the input stands at a group's brace
    std::function<void(std::string_view raw)> takeText;     // also called for blanks alone
    const char16_t* unexpectedEnd = u"Invalid RTF string: Expected '}'";
};

// Reads from behind the opening brace, or behind the entry's keyword, to behind the closing brace. Returns false when
// the text ended before, or when `takeText` complained about the last piece.
bool ReadRtfEntry(C_RtfInput& input, RtfElements& kept, const S_RtfEntryParts& parts);

// In the file, names end with a semicolon. The first function removes it, the second one adds it.
void AppendRtfName(C_StringU& name, std::string_view raw);
void EmitRtfName(C_RtfSink& sink, const C_StringU& name);

} // namespace client
