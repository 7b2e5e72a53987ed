// Encodes texts and files for mails.
#pragma once

#include "base/text/multi_string.h"

#include <span>

namespace client {

// Encodes a header's text in words of at most 75 characters. Text that needs no encoding, or is encoded already, stays
// as it is.
C_StringA EncodeSubjectQ(const C_StringA& subject);
C_StringA EncodeSubjectB(const C_StringU& subject);

// Encodes in lines of 76 characters, each with its line end. An empty line follows when the last one is full.
C_StringA EncodeBase64Lines(std::span<const uint8_t> bytes);
C_StringA EncodeQuotedPrintable(const C_StringA& text);

// Mail servers may refuse lines of more than 998 characters, so such texts must be encoded.
bool HasLongLines(const C_StringA& text);

// Turns every line end into CR LF.
C_StringA NormaliseLineEnds(const C_StringA& text);

// Turns control characters into blanks, so that a text can't begin a new header line.
C_StringA BlankControls(const C_StringA& text);

// True when the text can be written in ISO 8859-1.
bool IsLatin1(const C_MultiString& text);

} // namespace client
