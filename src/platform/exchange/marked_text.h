// Text that the user has marked in one program and can paste in another with the middle mouse button.
#pragma once

#include "platform/system/types.h"

#include <string_view>

namespace platform {

void OfferMarkedText(std::u16string_view text); // an empty text changes nothing
// Sends WM_PASTE to the window, with the marked text in place of the clipboard.
void PasteMarkedText(HWND window);
bool IsPastingMarkedText();

} // namespace platform
