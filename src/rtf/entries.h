// The entries of a document's tables look alike: words, groups and perhaps a name, between braces.
#pragma once

#include "rtf/elements.h"

#include <functional>

namespace client {

// What becomes of the pieces of an entry. Words and groups that nobody takes are kept in their order.
struct S_RtfEntryParts
{
    std::function<bool(const C_RtfControl& word)> takeWord = [](const C_RtfControl&) { return false; };
    std::function<bool()> takeGroup = [] { return false; }; // the input stands on its brace
    std::function<void(std::string_view raw)> takeText;     // blanks alone come here as well
    const char16_t* unexpectedEnd = u"Invalid RTF string: Expected '}'";
};

// Begins behind the opening brace or the entry's keyword and ends behind the closing brace. False when the text ended
// before, or when `takeText` complained about the last piece.
bool ReadRtfEntry(C_RtfInput& input, RtfElements& kept, const S_RtfEntryParts& parts);

// Names end with a semicolon, which belongs to the file.
void AppendRtfName(C_StringU& name, std::string_view raw);
void EmitRtfName(C_RtfSink& sink, const C_StringU& name);

} // namespace client
