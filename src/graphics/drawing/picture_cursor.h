// Cursors that carry a picture: what is being dragged.
#pragma once

#include "base/client.h"

#include "platform/system/types.h"

namespace client {

inline constexpr COLORREF kCursorKey = 0xFDFEFF; // transparent in such pictures

// The cursor that was made before on this thread goes. 0 without memory.
HCURSOR SetGlobalBitmapCursor(HBITMAP picture, int32_t hotX, int32_t hotY);

} // namespace client
