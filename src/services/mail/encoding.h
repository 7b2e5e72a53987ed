// How texts and files travel in mails.
#pragma once

#include "base/text/multi_string.h"

#include <span>

namespace client {

// A header's text in words of at most 75 characters. What needs no encoding stays as it is, and so does what is encoded
// already.
C_StringA EncodeSubjectQ(const C_StringA& subject);
C_StringA EncodeSubjectB(const C_StringU& subject);

// Lines of 76 characters, each with its end, and an empty one when the last is full.
C_StringA EncodeBase64Lines(std::span<const uint8_t> bytes);
C_StringA EncodeQuotedPrintable(const C_StringA& text);

// Mail servers may refuse lines of more than 998 characters. These have to be encoded.
bool HasLongLines(const C_StringA& text);

// Every line end becomes CR LF.
C_StringA NormaliseLineEnds(const C_StringA& text);

// Control characters become blanks, so that nothing begins a line of its own.
C_StringA BlankControls(const C_StringA& text);

// Can be written in ISO 8859-1.
bool IsLatin1(const C_MultiString& text);

} // namespace client
