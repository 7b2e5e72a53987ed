// Fixed-rule text tools: what kind of document a text is, and cutting it into lines.
#pragma once

#include "base/client.h"

#include <string>
#include <string_view>

namespace client {

bool LooksLikeHtmlA(const char* text);
bool LooksLikeHtmlW(const char16_t* text);
bool StartsWithXmlDeclA(const char* text);

// True for an empty text and for a rich-text document that shows nothing. With headers count set, text in a header or
// footer is content too.
bool IsRtfWithoutContent(const char* text, bool headersCount);
bool ScanRtfForContent(const char* text, bool headersCount);

// The text of a plain file: UTF-8 where all of it is, or UTF-16 with its mark, else code page 1252.
std::u16string DecodePlainText(std::string_view bytes);
// For files that get texts of both kinds.
std::string AsUtf8(std::string_view bytes);

// Cut a text at its line feeds, in place: the text starts a scan, null goes on with it, null comes back at the end. Two
// line feeds in a row give an empty piece. One scan at a time in a thread.
char* NextLineA(char* text);
char16_t* NextLineW(char16_t* text);

} // namespace client
