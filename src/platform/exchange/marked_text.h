// Text that somebody has marked in one program: the middle mouse button pastes it in another.
#pragma once

#include "platform/system/types.h"

#include <string_view>

namespace platform {

void OfferMarkedText(std::u16string_view text); // an empty one changes nothing
void PasteMarkedText(HWND window);              // which gets WM_PASTE, and that text in place of the clipboard
bool IsPastingMarkedText();

} // namespace platform
