// Writes records as rows of hexadecimal digits, which can be compared by eye.
#pragma once

#include "base/records/buffer.h"

#include <cstdio>
#include <string>

namespace client {

inline std::string Hex(std::span<const uint8_t> bytes)
{
    std::string text;
    for (size_t i = 0; i < bytes.size(); ++i) {
        char digits[4];
        std::snprintf(digits, sizeof digits, "%02X", bytes[i]);
        if (i > 0 && i % 4 == 0)
            text += ' ';
        text += digits;
    }
    return text;
}

inline std::string Hex(const C_Buffer& buffer)
{
    return Hex(buffer.GetBytes());
}

} // namespace client
