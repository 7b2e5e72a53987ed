#include "platform/display/x11.h"

namespace platform {

bool UseX11Display(const char*)
{
    return false;
}

void FinishX11Drawing() {}

} // namespace platform
