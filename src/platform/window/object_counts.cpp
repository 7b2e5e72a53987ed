/*
 * Counts drawing objects for GR_GDIOBJECTS and windows for any other kind, ignoring the process
 * handle.
 */
#include "platform/window/object_counts.h"

#include "platform/draw/objects.h"
#include "platform/window/tree.h"

namespace platform {

DWORD GetGuiResources(HANDLE, DWORD kind)
{
    return static_cast<DWORD>(kind == GR_GDIOBJECTS ? CountGdiObjects() : WindowTable().Count());
}

} // namespace platform
