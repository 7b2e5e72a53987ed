// Windows of other programs on the same screen.
#pragma once

#include <string_view>

namespace platform {

// Asks each window with these words in its title to close, as its close button would. Returns the number of such
// windows. It is 0 without a screen, or without a window manager that lists the windows.
int CloseOtherWindows(std::string_view wordsInTitle);

} // namespace platform
