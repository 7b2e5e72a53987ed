// A bar at the lower edge of the screen, which represents a minimised window when there is no window manager.
#pragma once

#include "platform/display/x11/label.h"

#include <memory>
#include <string_view>

namespace platform::x11 {

class MinimisedBar
{
public:
    MinimisedBar(Server& server, std::u16string_view title);
    ~MinimisedBar();
    MinimisedBar(const MinimisedBar&) = delete;
    MinimisedBar& operator=(const MinimisedBar&) = delete;

    Window Id() const { return mLabel->Id(); }

private:
    const int mSlot;
    std::unique_ptr<Label> mLabel;
};

} // namespace platform::x11
