/*
 * Checks how a flat list of item numbers becomes toolbar buttons, each with an optional drop-down
 * arrow.
 */
#include "forms/windows/form_toolbar.h"

#include <gtest/gtest.h>

using namespace client;

namespace {

TEST(Toolbar, ArrowsBelongToTheButtonBeforeThem)
{
    constexpr int32_t kGap = S_ToolbarButton::kSeparator;
    // An arrow is its item number with the top bit set: 25 becomes 0x80000019, a negative number.
    const auto arrow = [](int32_t item) { return static_cast<int32_t>(0x80000000u | static_cast<uint32_t>(item)); };
    using Buttons = std::vector<S_ToolbarButton>;
    // An arrow skips a separator to reach its button, which keeps the first arrow it gets. Without
    // a button before it, the arrow is dropped.
    const struct
    {
        std::vector<int32_t> description;
        Buttons buttons;
    } cases[] = {
        {{10, kGap, arrow(25)}, {{10, 25}}},
        {{10, arrow(25), 20, arrow(30)}, {{10, 25}, {20, 30}}},
        {{kGap, arrow(25), 10, arrow(30)}, {{kGap}, {10, 30}}},
        {{10, arrow(25), arrow(30)}, {{10, 25}}},
        {{10, kGap, 20}, {{10}, {kGap}, {20}}},
        {{10, -1, 20, arrow(0), 30, -1, arrow(25)}, {{10}, {20}, {30, 25}}},
    };
    for (const auto& [description, buttons] : cases)
        EXPECT_TRUE(ArrangeToolbar(description) == buttons) << ::testing::PrintToString(description);
}

} // namespace
