/*
 * Feeds a Focus with the gains and losses that an X server would report, without any server. Gain,
 * Lose and Ask change its state, Keep names the window that should have the focus, and TakeNews
 * gives a change to report once, or nothing. Times are passed in, so no test has to sleep.
 */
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
    // A second later there is still nothing to tell, because the chosen window has the focus
    // again.
    EXPECT_EQ(news(1), std::nullopt);
    focus.Lose(kChosen, true);
    focus.Gain(kFirst);
    EXPECT_EQ(news(0), kFirst) << "the user chooses another one later";
}

TEST(Focus, IsReportedAgainWhenTheManagerRefusesToMoveIt)
{
    constexpr HWND kOwner = 1, kWanted = 2, kFormer = 3;
    Focus focus;
    const RealTime now = RealTime::clock::now();
    focus.Gain(kOwner);
    EXPECT_EQ(focus.TakeNews(now), kOwner);
    // After a wish, a window that gains the focus may be a late answer to an older one, so news is
    // held back for a while.
    focus.Ask(kWanted);
    EXPECT_EQ(focus.TakeNews(now), std::nullopt) << "it may still come";
    focus.Gain(kFormer);
    EXPECT_EQ(focus.TakeNews(now), std::nullopt) << "this is the answer to an earlier wish";
    focus.Gain(kOwner);
    // The wanted window never came. Long after the wish, the owner is reported although it was the
    // last one reported too.
    EXPECT_EQ(focus.TakeNews(now + std::chrono::seconds(100)), kOwner) << "the program believes that it has moved";
    EXPECT_EQ(focus.TakeNews(now + std::chrono::seconds(100)), std::nullopt);
}

} // namespace platform::x11
