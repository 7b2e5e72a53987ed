// The commands for single elements that a server sends in updates.
#pragma once

#include "sample/record.h"

namespace game {

inline constexpr uint32_t kOrderGroup = 0x8000;
inline constexpr int32_t kOrderEnd = -1;

inline sample::S_Change Order(int32_t code, sample::Fields arguments)
{
    constexpr uint32_t kHasArguments = 0x20000000;
    return {kOrderGroup,
            [code = static_cast<uint32_t>(code) | kHasArguments, arguments](client::C_Buffer& buffer) {
                client::C_Buffer values;
                arguments(values);
                buffer.WriteInt32(static_cast<int32_t>(code));
                buffer.WriteBlob(values);
                buffer.WriteInt32(kOrderEnd);
            },
            {.isValue = true}}; // some change the text, of which the library then knows only an older one
}

inline sample::S_Change Switch(int32_t code, bool isOn = true)
{
    constexpr uint32_t kIsOn = 0x40000000;
    return {kOrderGroup, [code = static_cast<uint32_t>(code) | (isOn ? kIsOn : 0)](client::C_Buffer& buffer) {
                buffer.WriteInt32(static_cast<int32_t>(code));
                buffer.WriteInt32(kOrderEnd);
            }};
}

inline sample::S_Change OrderWithText(int32_t code, std::string_view text)
{
    return Order(code, [text = std::string(text)](client::C_Buffer& values) { sample::WriteText(values, text); });
}

} // namespace game
