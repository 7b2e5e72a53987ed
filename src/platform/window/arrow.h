// Replaces this process's arrow cursor, for example to show a special mode.
#pragma once

#include "platform/system/types.h"

namespace platform {

void ReplaceArrow(HCURSOR cursor); // 0: shows the normal arrow again

} // namespace platform
