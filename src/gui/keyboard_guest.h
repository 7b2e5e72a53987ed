// A bar that takes the keyboard when the user presses Alt, and gives it back to the window that had it.
#pragma once

#include "base/client.h"

#include "platform/window/window.h"

namespace client {

class I_KeyboardGuest
{
public:
    virtual ~I_KeyboardGuest() = default;

    virtual void EnterKeyboardMode() = 0;
    virtual void LeaveKeyboardMode() = 0;
    virtual bool IsInKeyboardMode() const = 0;
    virtual bool OpenByLetter(char16_t letter) = 0; // an underlined one; false: no entry has it
};

} // namespace client
