/*
 * Looks up the window of a dropped press and prints its class name and text with the rule, but
 * only when the environment asks for it.
 */
#include "platform/window/trace.h"

#include "platform/system/code_pages.h"
#include "platform/window/tree.h"

#include <cstdio>
#include <cstdlib>
#include <string>

namespace platform {

void TraceDropped(HWND window, const char* rule)
{
    // Read once, at the first call; later changes of the environment have no effect.
    static const char* const wanted = std::getenv("PLATFORM_TRACE");
    if (!wanted || std::string_view(wanted).find("presses") == std::string_view::npos)
        return;
    const TreeLock lock;
    const Window* const target = FindWindowObject(window);
    const std::string name =
        target ? Utf8FromWide(target->windowClass->name) + " \"" + Utf8FromWide(target->text) + '"' : "no window";
    std::fprintf(stderr, "A press for %s was dropped: %s.\n", name.c_str(), rule);
}

} // namespace platform
