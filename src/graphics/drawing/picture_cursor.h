// Cursors that show a picture of what is being dragged.
#pragma once

#include "base/client.h"

#include "platform/system/types.h"

namespace client {

inline constexpr COLORREF kCursorKey = 0xFDFEFF; // this colour is transparent in such pictures

// Deletes the cursor that this thread got from the previous call. Returns 0 without memory.
HCURSOR SetGlobalBitmapCursor(HBITMAP picture, int32_t hotX, int32_t hotY);

} // namespace client
