// Everything above the platform layer lives in the namespace client and speaks the platform's operations plainly.
#pragma once

#include "platform/system/types.h"

namespace client {

using namespace platform;

} // namespace client
