// Fixed-rule text tools: what kind of document a text is, and cutting it into lines.
#pragma once

#include "base/client.h"

namespace client {

bool LooksLikeHtmlA(const char* text);
bool LooksLikeHtmlW(const char16_t* text);
bool StartsWithXmlDeclA(const char* text);

// True for an empty text and for a rich-text document that shows nothing. With headers count set, text in a header or
// footer is content too.
bool IsRtfWithoutContent(const char* text, bool headersCount);
bool ScanRtfForContent(const char* text, bool headersCount);

// Cut a text at its line feeds, in place: the text starts a scan, null goes on with it, null comes back at the end. Two
// line feeds in a row give an empty piece. One scan at a time in a thread.
char* NextLineA(char* text);
char16_t* NextLineW(char16_t* text);

} // namespace client
