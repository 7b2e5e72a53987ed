// How a test's person works. Usually he waits for all that his deeds bring, and looks at it before he goes on, though
// the clock stands still meanwhile.
#pragma once

namespace platform {

// Until the end of its scope he goes on at once, and only the clock says what he can have noticed.
class HurryScope
{
public:
    HurryScope();
    ~HurryScope();
    HurryScope(const HurryScope&) = delete;
    HurryScope& operator=(const HurryScope&) = delete;
};

} // namespace platform
