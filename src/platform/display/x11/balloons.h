// Messages that the desktop shows beside the user's work for a while. The service for them has the same interface on
// all desktops: org.freedesktop.Notifications on the session bus.
#pragma once

#include "platform/display/display.h"

#include <chrono>
#include <memory>
#include <mutex>

namespace platform::x11 {

class Balloons
{
public:
    Balloons();
    ~Balloons();
    Balloons(const Balloons&) = delete;
    Balloons& operator=(const Balloons&) = delete;

    // Replaces the message of the same icon. Returns false when the desktop does not show it.
    bool Show(HWND window, UINT icon, const Balloon& balloon);

private:
    class Service;
    std::mutex mLock;
    std::unique_ptr<Service> mService;              // connected with the first message
    std::chrono::steady_clock::time_point mNextTry; // after the service has given no answer
};

} // namespace platform::x11
