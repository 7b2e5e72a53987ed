// Each state of a window has a picture of its own, and what has changed is painted at once.
#pragma once

#include "platform/testing/screen.h"
#include "platform/window/painting.h"

#include <gtest/gtest.h>

#include <map>

class DifferentPictures
{
public:
    void Take(const std::string& what, platform::HWND window)
    {
        const std::vector<uint32_t> picture = platform::Screen().Pixels(window);
        const auto [same, isNew] = mKnown.try_emplace(picture, what);
        EXPECT_TRUE(isNew) << what << " looks like " << same->second;
        platform::RedrawWindow(platform::GetAncestor(window, platform::GA_ROOT), nullptr, 0,
                               platform::RDW_INVALIDATE | platform::RDW_ERASE | platform::RDW_FRAME |
                                   platform::RDW_ALLCHILDREN);
        EXPECT_TRUE(picture == platform::Screen().Pixels(window)) << what << " is not painted as a whole";
    }

private:
    std::map<std::vector<uint32_t>, std::string> mKnown;
};
