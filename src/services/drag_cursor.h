// Builds the cursor of a drag, with the picture that the server wants beside it.
#pragma once

#include "base/text/strings.h"

namespace client {

class C_Fe__GrafikCache;

// Returns `cursor` itself when there is no such picture. The result is valid until the next call.
HCURSOR BuildDragCursor(HCURSOR cursor, const C_Fe__GrafikCache& graphics, const C_StringA& imageName);

} // namespace client
