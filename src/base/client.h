// Everything above the platform layer lives in the namespace client and calls the platform's operations without a
// prefix.
#pragma once

#include "platform/system/types.h"

namespace client {

using namespace platform;

} // namespace client
