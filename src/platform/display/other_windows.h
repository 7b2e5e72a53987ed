// Windows of other programs on the same screen.
#pragma once

#include <string_view>
#include <vector>

namespace platform {

// Asks each window with these words in its title to close, as its close button would. Returns the number of such
// windows. It is 0 without a screen, or without a window manager that lists the windows.
int CloseOtherWindows(std::string_view wordsInTitle);
// The processes that show windows with these words in their titles; 0 for those that don't tell their number.
std::vector<int> FindOtherWindows(std::string_view wordsInTitle);

} // namespace platform
