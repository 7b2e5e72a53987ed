#include "platform/display/x11/focus.h"

#include <gtest/gtest.h>

namespace platform::x11 {

// Window managers give the focus to each window that comes back, and it returns to the chosen one a moment later.
TEST(Focus, StaysWithTheChosenWindowWhileOthersComeBack)
{
    constexpr HWND kChosen = 1, kFirst = 2, kSecond = 3;
    Focus focus;
    const auto news = [&](int seconds) {
        return focus.TakeNews(RealTime::clock::now() + std::chrono::seconds(seconds));
    };
    focus.Gain(kChosen);
    EXPECT_EQ(news(0), kChosen);
    for (const HWND back : {kFirst, kSecond}) {
        EXPECT_EQ(focus.Keep(), kChosen);
        focus.Lose(kChosen, true);
        EXPECT_EQ(focus.Keep(), kChosen) << "also while no window has it";
        focus.Gain(back);
        EXPECT_EQ(focus.Keep(), kChosen);
        EXPECT_EQ(news(0), std::nullopt);
        focus.Lose(back, true);
        focus.Gain(kChosen);
    }
    EXPECT_EQ(news(1), std::nullopt);
    focus.Lose(kChosen, true);
    focus.Gain(kFirst);
    EXPECT_EQ(news(0), kFirst) << "the user chooses another one later";
}

} // namespace platform::x11
