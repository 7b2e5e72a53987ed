// Marks work for which the user has not asked, such as news of the server.
#pragma once

namespace platform {

// A window that comes to the front while this object exists surprises the user. What he presses before he can have seen
// the window is dropped (see typed_ahead.h).
class UnaskedWorkScope
{
public:
    UnaskedWorkScope();
    ~UnaskedWorkScope();
    UnaskedWorkScope(const UnaskedWorkScope&) = delete;
    UnaskedWorkScope& operator=(const UnaskedWorkScope&) = delete;

private:
    const bool mFormer;
};

} // namespace platform
