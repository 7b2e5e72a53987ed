// Keys of shortcuts: Key::Enter, Ctrl + Key::S, Ctrl + Shift + Key::F4. Other letters, such as Key(U'Ö'),
// only work with Alt.
#pragma once

#include <cstdint>

namespace sample {

// Letters and digits only work as shortcuts together with Ctrl or Alt; the other keys also work alone.
enum class Key : int32_t {
    // clang-format off
    A = 'A', B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Digit0 = '0', Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    Backspace = 0x80008, Enter = 0x8000D, Escape = 0x8001B,
    Left = 0x80025, Up, Right, Down,
    Insert = 0x8002D, Delete = 0x8002E,
    F1 = 0x80070, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    // clang-format on
};

enum class Modifier : int32_t { Ctrl = 0x10000, Alt = 0x20000, Shift = 0x40000 };
inline constexpr Modifier Ctrl = Modifier::Ctrl, Alt = Modifier::Alt, Shift = Modifier::Shift;

constexpr Modifier operator+(Modifier a, Modifier b)
{
    return static_cast<Modifier>(static_cast<int32_t>(a) | static_cast<int32_t>(b));
}
constexpr Key operator+(Modifier modifier, Key key)
{
    return static_cast<Key>(static_cast<int32_t>(modifier) | static_cast<int32_t>(key));
}

} // namespace sample
