// Small texts that the server writes or asks for: where a registry path leads, colours, test texts.
#pragma once

#include "base/text/multi_string.h"

namespace client {

enum class RegistryView : int32_t { Default = 1, Bits32 = 2, Bits64 = 3 };

// Takes "[CLIENT]", "[SERVER:64KEY]" and their like off the front. True when the path is the client's.
bool ParseSideKeyPrefix(C_MultiString& text, RegistryView* view = nullptr);

// "#RRGGBB" or "#AARRGGBB", the alpha value being dropped.
inline constexpr COLORREF kNoColour = 0xFC000000;
COLORREF ParseHashColor(const char* text);

// A text of that length, with which the server measures the connection: random characters or the alphabet again and
// again, between "[Begin]" and "[End]".
inline constexpr int32_t kLongestTestText = 64 << 20;
void MakeTestText(int32_t length, bool random, C_StringA& target);

} // namespace client
