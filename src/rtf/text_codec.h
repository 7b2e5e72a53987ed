// Converts texts to the raw text of RTF and back. A document's tree only holds raw text.
#pragma once

#include "base/text/strings.h"

namespace client {

// `replacements` is the number of characters that stand behind each \u for readers that don't know it.
C_StringA RtfEncodeText(const C_StringU& text, int32_t replacements = 1);
C_StringU RtfDecodeText(std::string_view text, int32_t replacements = 1);

} // namespace client
