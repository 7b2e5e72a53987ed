// Tools that examine a text: what kind of document it is, whether it has content, and where its lines end.
#pragma once

#include "base/client.h"

#include <string>
#include <string_view>

namespace client {

bool LooksLikeHtmlA(const char* text);
bool LooksLikeHtmlW(const char16_t* text);
bool StartsWithXmlDeclA(const char* text);

// True for an empty text and for a rich-text document that shows nothing. With headersCount, text in headers and
// footers is content, too.
bool IsRtfWithoutContent(const char* text, bool headersCount);
bool ScanRtfForContent(const char* text, bool headersCount);

// Decodes the text of a plain file: UTF-16 with a byte-order mark, UTF-8 when all of it is valid, else Windows-1252.
std::u16string DecodePlainText(std::string_view bytes);
// Like DecodePlainText, but returns UTF-8.
std::string AsUtf8(std::string_view bytes);

// These cut a text at its line feeds, in place. Passing the text starts a scan and passing null continues it; null is
// returned at the end. Two successive line feeds give an empty line. Each thread can run one scan at a time.
char* NextLineA(char* text);
char16_t* NextLineW(char16_t* text);

} // namespace client
