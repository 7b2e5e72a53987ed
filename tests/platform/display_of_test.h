// An X server for one test, which is skipped without it, or without the tools of other programs.
#pragma once

#include "display_server.h"
#include "tests/packages.h"

namespace platform {

class DisplayOfTest : public VirtualServer
{
public:
    explicit DisplayOfTest(const std::vector<std::string>& options = {})
        : VirtualServer("1024x768x24", options)
    {
        for (const char* const package : {"imagemagick", "x11-utils", "x11-xserver-utils", "xclip", "xdotool"})
            NeedPackage(package);
        if (!IsRunning())
            SkipTest("no X server can be started here: Xvfb is missing or fails");
    }
};

} // namespace platform
