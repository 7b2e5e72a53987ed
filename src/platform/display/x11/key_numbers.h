// Converts X key symbols to the virtual key codes that programs use.
#pragma once

namespace platform::x11 {

inline constexpr int kCtrlKey = 17;
inline constexpr int kAltKey = 18;
inline constexpr int kCapsLockKey = 20;
inline constexpr int kNumLockKey = 144;

int KeyNumber(unsigned long symbol); // 0: none

} // namespace platform::x11
