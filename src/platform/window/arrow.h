// The arrow of this process may look different, to say that something special goes on.
#pragma once

#include "platform/system/types.h"

namespace platform {

void ReplaceArrow(HCURSOR cursor); // 0: the arrow itself

} // namespace platform
