// Messages that the desktop shows beside the user's work for a while. The service for them has the same interface on
// all desktops: org.freedesktop.Notifications on the session bus.
#pragma once

#include "platform/display/display.h"

#include <memory>

namespace platform::x11 {

class Balloons
{
public:
    Balloons();
    ~Balloons();
    Balloons(const Balloons&) = delete;
    Balloons& operator=(const Balloons&) = delete;

    // Replaces the message of the same icon. The user need not wait until the service answers; a message that is not
    // shown counts as closed.
    void Show(HWND window, UINT icon, const Balloon& balloon);

private:
    class Service;
    const std::unique_ptr<Service> mService;
};

} // namespace platform::x11
