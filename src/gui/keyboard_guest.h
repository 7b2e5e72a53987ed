// A bar that takes the keyboard for a while, since the user pressed Alt, and gives it back to whoever had it.
#pragma once

#include "base/client.h"

#include "platform/window/window.h"

namespace client {

class I_KeyboardGuest
{
public:
    virtual ~I_KeyboardGuest() = default;

    // Afterwards the focus goes back to that window.
    virtual void EnterKeyboardMode(HWND formerFocus) = 0;
    virtual void LeaveKeyboardMode() = 0;
    virtual bool IsInKeyboardMode() const = 0;
    virtual HWND GetSavedFocus() const = 0;                           // who gets the keyboard back
    virtual bool OpenByLetter(char16_t letter, HWND formerFocus) = 0; // that is underlined there; false: there is none
};

} // namespace client
