// Traces for developers who watch the windows of a running program. The environment variable PLATFORM_TRACE lists them,
// as in PLATFORM_TRACE=messages,focus. The lines are written to the error output.
#pragma once

#include "platform/window/messages.h"

namespace platform {

enum TraceSwitch : unsigned {
    kTraceMessages = 1, // each message that reaches a window procedure, indented by nesting
    kTraceFocus = 2,    // changes of the focus and the active window
    kTracePainting = 4  // which windows paint, and which areas are shown
};
extern const unsigned gTraced; // the switches that are on

// Traces a message while the object exists.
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
