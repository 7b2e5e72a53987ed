// Private to this folder: the message that a handler works on. Each call of a window's procedure adds a Handling; the
// innermost one holds the current message.
#pragma once

#include "platform/window/messages.h"

#include <utility>

namespace platform {

class CWnd;

class Handling
{
public:
    Handling(CWnd* wnd, HWND window, UINT message, WPARAM wParam, LPARAM lParam)
        : message{window, message, wParam, lParam}
        , wnd(wnd)
        , outer(sInnermost)
    {
        sInnermost = this;
    }
    ~Handling() { sInnermost = outer; }
    Handling(const Handling&) = delete;
    Handling& operator=(const Handling&) = delete;

    static Handling* Current() { return sInnermost; }
    // Called when an object is destroyed, while its handlers may still be running.
    static void Forget(const CWnd* wnd)
    {
        for (Handling* handling = sInnermost; handling; handling = handling->outer)
            if (handling->wnd == wnd)
                handling->wnd = nullptr;
    }

    MSG message;
    CWnd* wnd; // null when the object was destroyed in its own handler

private:
    Handling* const outer;
    static thread_local constinit Handling* sInnermost;
};

inline thread_local constinit Handling* Handling::sInnermost = nullptr;

// The queued message that was last passed to PreTranslateMessage. A hook may do that already while a loop takes the
// message from the queue; the loop must not do it again then.
class FilteredMessage
{
public:
    static void Note(const MSG& message) { sLast = message; }
    static bool Take(const MSG& message)
    {
        const MSG last = std::exchange(sLast, MSG());
        return last.message && last.hwnd == message.hwnd && last.message == message.message &&
               last.wParam == message.wParam && last.lParam == message.lParam && last.time == message.time;
    }

private:
    static inline thread_local MSG sLast;
};

// Tells, after a handler has run, whether its object is still there.
class DeletionWatch
{
public:
    explicit DeletionWatch(const CWnd* wnd)
        : mHandling(Handling::Current())
        , mWatches(mHandling && mHandling->wnd == wnd)
    {
    }
    bool IsGone() const { return mWatches && !mHandling->wnd; }

private:
    const Handling* const mHandling;
    const bool mWatches;
};

} // namespace platform
