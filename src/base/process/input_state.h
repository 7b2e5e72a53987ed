// Mouse buttons and modifier keys as events report them. A test replay replaces the real state with the recorded one.
// For a click that is reported after the left button went up, the button still counts as pressed.
#pragma once

#include "base/client.h"

namespace client {

enum InputStateBit : int32_t {
    kLeftButtonDown = 0x1,
    kMiddleButtonDown = 0x2,
    kRightButtonDown = 0x4,
    kXButton1Down = 0x8,
    kXButton2Down = 0x10,
    kAltDown = 0x100,
    kShiftDown = 0x200,
    kCtrlDown = 0x400,
    kCapsLockDown = 0x800,
    kCapsLockOn = 0x10000,
};

// The state that a replay sets. -1: there is no replay; 0: no key or button is pressed. Parallel processes have threads
// of their own, and what one of them repeats does not happen in the others.
extern constinit thread_local int32_t g_ReplayInputState;

// Handlers of a left-button release call RememberClick, with the controller's count of skipped sends. Buttons that
// report their click immediately call ForgetClick afterwards.
void RememberClick(int32_t skippedSends = -1);
void ForgetClick();
void EndClick(); // the click's events were sent; the button counts as pressed only for a short time after it

// With the count that RememberClick got, the state belongs to that click. Without a count, only the time since the
// click decides whether the left button counts as pressed.
int32_t GetInputState(int32_t skippedSends = -1);

bool IsAltDown();
bool IsShiftDown();
bool IsCtrlDown();
bool IsRightButtonDown();

} // namespace client
