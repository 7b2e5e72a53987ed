// From the symbol on a key to the number by which programs know the key.
#pragma once

namespace platform::x11 {

inline constexpr int kCtrlKey = 17;
inline constexpr int kAltKey = 18;
inline constexpr int kCapsLockKey = 20;
inline constexpr int kNumLockKey = 144;

int KeyNumber(unsigned long symbol); // 0: none

} // namespace platform::x11
