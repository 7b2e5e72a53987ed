// Mouse buttons and modifier keys as events report them. A test replay puts the recorded state in place of the real
// one, and the left button counts as down for a click that is reported after it went up.
#pragma once

#include "base/client.h"

#include <atomic>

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

// The state that a replay injects; -1 for none, 0 for "no key and no button".
extern std::atomic<int32_t> g_ReplayInputState;

// Set by tables after every character that reaches them or an editor in their cells, and by forms for a key that an
// open list has: it is no shortcut any more when its key comes up.
extern std::atomic<bool> g_TableCharConsumed;

// For handlers of a left-button release, with the controller's count of skipped sends. Buttons that report their click
// at once forget the release afterwards.
void RememberClick(int32_t skippedSends = -1);
void ForgetClick();
void EndClick(); // its events have gone to the server; only the moment decides from now on

// A state asked for with the count of the release belongs to that click. Without a count only the moment decides.
int32_t GetInputState(int32_t skippedSends = -1);

bool IsAltDown();
bool IsShiftDown();
bool IsCtrlDown();
bool IsRightButtonDown();

} // namespace client
