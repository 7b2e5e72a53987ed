// How fast the user of a test works. Usually the user waits for all results of an action and looks at them before
// continuing, although the test clock stands still meanwhile.
#pragma once

namespace platform {

// The user pauses until he has noticed what is on the screen.
void LookAtScreen();

// While this object exists, the user continues at once. Only the test clock then decides what the user can have
// noticed. Before, he looks at the screen.
class FastUserScope
{
public:
    FastUserScope();
    ~FastUserScope();
    FastUserScope(const FastUserScope&) = delete;
    FastUserScope& operator=(const FastUserScope&) = delete;
};

} // namespace platform
