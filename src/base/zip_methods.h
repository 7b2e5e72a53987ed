// The compression methods of archives.
#pragma once

#include "base/string_a.h"

#include <optional>
#include <span>

namespace client {

bool IsZipMethodKnown(uint32_t method);

// Exactly `size` bytes, or nothing. Room grows with what really comes out.
std::optional<C_StringA> UnpackZipMember(uint32_t method, uint32_t flags, std::span<const uint8_t> packed, uint32_t size);

// From the console's code page (850) to Windows-1252.
C_StringA ConsoleToAnsi(const C_StringA& text);

} // namespace client
