// Switches with which a developer watches the windows of a running program. The variable PLATFORM_TRACE names them, as
// in PLATFORM_TRACE=messages,focus; the lines go to the error output.
#pragma once

#include "platform/window/messages.h"

namespace platform {

enum TraceSwitch : unsigned {
    kTraceMessages = 1, // every message as a procedure gets it, indented by its depth
    kTraceFocus = 2,    // who gets focus and activation
    kTracePainting = 4  // what windows paint, and what is shown of them
};
extern const unsigned gTraced; // the switches that are on

// For a block in which a message is handled.
class TracedMessage
{
public:
    TracedMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
    {
        if (gTraced & kTraceMessages)
            Begin(window, message, wParam, lParam);
    }
    ~TracedMessage()
    {
        if (gTraced & kTraceMessages)
            End();
    }
    TracedMessage(const TracedMessage&) = delete;
    TracedMessage& operator=(const TracedMessage&) = delete;

private:
    static void Begin(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    static void End();
};

void TraceFocus(const char* what, HWND window);
void TracePainting(const char* what, HWND window, const RECT& area);

} // namespace platform
