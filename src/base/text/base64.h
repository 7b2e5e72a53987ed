// Bytes as text: Base64 with the usual alphabet, "=" at the end and no line breaks.
#pragma once

#include "base/text/strings.h"

namespace client {

// Both append to the target and always return true.
bool Base64Encode(int32_t length, const void* bytes, C_StringA& target);
bool Base64EncodeToStringA(int32_t length, const void* bytes, C_StringA& target);

// Appends the decoded bytes to the target. Line breaks between groups of four characters are skipped. Returns false for
// an empty text and at the first wrong character; the groups before it stay in the target. The text may begin with "+
// ".
bool Base64DecodeLine(std::string_view text, C_StringA& target);

// The decoded bytes are UTF-16 text.
C_StringU Base64DecodeToStringU(const C_StringA& text);

} // namespace client
