// Lengths of what the client draws in forms. They are written for 96 dots per inch and read in dots of this screen:
// constexpr WidgetLength kMargin{8}. Lines stay one dot wide.
#pragma once

#include "gui/thread_resources.h"

#include "platform/draw/scaled.h"

namespace client {

using WidgetLength = platform::T_Length<ScaleWidgetSize>;

} // namespace client
