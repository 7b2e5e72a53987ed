// Bytes as text: Base64 with the usual alphabet, "=" at the end and no line breaks.
#pragma once

#include "base/text/strings.h"

namespace client {

// Appends to the target; always true.
bool Base64Encode(int32_t length, const void* bytes, C_StringA& target);
bool Base64EncodeToStringA(int32_t length, const void* bytes, C_StringA& target);

// Appends the bytes of one line to the target and goes on over line breaks between groups of four characters. False for
// an empty line and at the first wrong character; the groups before it stay. A line may begin with "+ ".
bool Base64DecodeLine(std::string_view text, C_StringA& target);

// The bytes are UTF-16 text.
C_StringU Base64DecodeToStringU(const C_StringA& text);

} // namespace client
