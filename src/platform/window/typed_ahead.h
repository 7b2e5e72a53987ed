// Input that the user makes while the program is busy. It waits in its order, and counts only for what he can have
// meant: press_rule.h judges each press when its turn comes. The program only reports what has happened.
#pragma once

#include "platform/window/messages.h"
#include "platform/window/press_rule.h"

#include <functional>

namespace platform {

constexpr uint32_t kInputPatience = 750; // in ms; input that waits longer for a server or another thread is dropped

// --- What the program reports ---------------------------------------------------------------------------------------

// The user's last press gave a command: it pressed a button, chose from a menu or answered a question. What he types
// next is for what that brings.
void ReportCommand();
// The user's last press was for something else than what has got it. What he types next is for that, too.
void ReportMiss();
// The same for a row that is gone. Until he can have seen this, no command may reach another row.
void ReportMissedRow();
// The user has typed text where none is taken, as at a button. The rest of the text must not press anything.
void ReportVainText();
// The next keys go to something that the user has not seen: a question or a menu, or another row, as his own is gone.
void ReportUnseenTarget();

// While this object exists, the program does what the server has sent. Its end finds out whether the keys now go to
// another window or field. Windows that are moved or shown meanwhile take no clicks before the user can have seen them.
class ServerWorkScope
{
public:
    explicit ServerWorkScope(bool isAwaited); // false: the user has not caused it
    ~ServerWorkScope();
    ServerWorkScope(const ServerWorkScope&) = delete;
    ServerWorkScope& operator=(const ServerWorkScope&) = delete;

private:
    News::Kind FindNews() const;
    bool IsCovered() const;

    const bool mbIsAwaited;
    HWND mActive = 0;
    HWND mField = 0;  // has the focus, and can take text
    HWND mFormer = 0; // had the focus before that
};

// --- In a long wait -------------------------------------------------------------------------------------------------

// Drops waiting input up to the first that counts, and returns true there. The release of a mouse button that was
// pressed before always counts; that of a key waits, and so does a request to close. Hooks and windows do not see what
// is dropped, so it starts nothing.
bool DropInputUntil(const std::function<bool(const MSG&)>& counts);
// Whether what the user types is dropped until he pauses.
bool IsDroppingInput();
// Finds wishes to close a window behind other input that waits, and forgets them. Returns that window, or 0.
HWND TakeCloseRequest();

// True while the user presses keys or buttons, or pauses only to see what they did.
bool IsUserActive();

} // namespace platform
