// Windows of other programs on the same screen.
#pragma once

#include <string_view>

namespace platform {

// Asks each window with these words in its title to close, as its close button does. Answers how many there are; none
// without a screen or a window manager that knows them.
int CloseOtherWindows(std::string_view wordsInTitle);

} // namespace platform
