// Small texts that the server sends or asks for: prefixes of registry paths, colours, test texts.
#pragma once

#include "base/text/multi_string.h"

namespace client {

enum class RegistryView : int32_t { Default = 1, Bits32 = 2, Bits64 = 3 };

// Removes "[CLIENT]", "[SERVER:64KEY]" and similar prefixes. Returns true when the path belongs to the client.
bool ParseSideKeyPrefix(C_MultiString& text, RegistryView* view = nullptr);

// Reads "#RRGGBB" or "#AARRGGBB"; the alpha value is ignored.
inline constexpr COLORREF kNoColour = 0xFC000000;
COLORREF ParseHashColor(const char* text);

// Makes a text of that length, with which the server measures the connection. Between "[Begin]" and "[End]" it holds
// random characters or the repeated alphabet.
inline constexpr int32_t kLongestTestText = 64 << 20;
void MakeTestText(int32_t length, bool random, C_StringA& target);

} // namespace client
