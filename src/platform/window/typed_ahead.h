// Input that the user makes while the program is busy. It waits in its order, and counts only for what he can have
// meant: press_rule.h judges each press when its turn comes. The program only reports what has happened.
#pragma once

#include "platform/window/messages.h"
#include "platform/window/press_rule.h"
#include "platform/window/presses.h"

#include <functional>

namespace platform {

constexpr uint32_t kInputPatience = 750; // in ms; input that waits longer for a server or another thread is dropped

// Something has happened without the user's knowledge, such as a menu that opens, or a press on a row that is gone.
void Report(News::Kind what);

// While this object exists, the program does what the server has sent. Its end finds out whether the keys now go to
// another window or field. Windows that are moved or shown meanwhile take no clicks before the user can have seen them.
class ServerWorkScope
{
public:
    // isAwaited: the user has caused it. command: when he gave the command that led to it; 0: he gave none.
    ServerWorkScope(bool isAwaited, uint64_t command);
    ~ServerWorkScope();
    ServerWorkScope(const ServerWorkScope&) = delete;
    ServerWorkScope& operator=(const ServerWorkScope&) = delete;

private:
    const bool mbIsAwaited;
    const uint64_t mCommand;
    HWND mActive = 0;
    HWND mField = 0;  // has the focus, and can take text
    HWND mFormer = 0; // had the focus before that
};

// What becomes of input when its turn comes.
enum class Fate {
    Blocks, // it waits, and so does all later input
    Waits,
    Dropped,
    Counts
};
// Takes the next message in a long wait, where `judge` decides about the input. A wish to close a window is WM_CLOSE.
// Hooks and windows do not see what is dropped, so it starts nothing.
bool TakeInWait(MSG& message, const std::function<Fate(const MSG&)>& judge);
// Whether what the user types is dropped until he pauses.
bool IsDroppingInput();

} // namespace platform
