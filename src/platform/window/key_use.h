// A key does one thing. Whoever does something with the key that is pressed says so here, and then a form that has the
// same key as a shortcut leaves it alone.
#pragma once

#include <cstdint>

namespace platform {

// What has become of the press. It can only become more.
enum class KeyUse : uint8_t {
    None,
    Wanted, // a form has it as a shortcut, so a window that has little use for it leaves it to the form
    Used,   // the window with the focus has done something
    Kept,   // it was for something that was open and may have closed by now, so not even the window itself hears more
};

KeyUse GetKeyUse(); // of the key that was pressed or released last
void RaiseKeyUse(KeyUse use);

inline void UseKey()
{
    RaiseKeyUse(KeyUse::Used);
}
inline void KeepKey()
{
    RaiseKeyUse(KeyUse::Kept);
}

} // namespace platform
