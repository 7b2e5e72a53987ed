// Clicks, types and drags at random, in all windows and in the loops of menus and dialogs. The same number always does
// the same, as long as the screen looks the same.
//
//     RandomUser user(7, [&] { return DigestOfScreen(); });
//     const std::string story = user.Work(); // a line for each step: "click 30 40: " and what the function returned
#pragma once

#include <cstdint>
#include <functional>
#include <random>
#include <string>

namespace platform {

class RandomUser
{
public:
    // The function says what there is to see, or to hear, after a step. Without a screen of this size set by
    // SetMonitors, the user acts only in this part.
    RandomUser(uint32_t seed, std::function<std::string()> see, int steps = 40);
    std::string Work();

private:
    void GoOnInLoops();
    void GoOn();
    std::string ChoosePlace();
    std::string ChooseStep();
    int UpTo(size_t limit) { return static_cast<int>(mRandom() % limit); }

    const std::string mName; // of his pictures
    std::mt19937 mRandom;
    const std::function<std::string()> mSee;
    int mLeft; // below 0 when he has finished
    std::string mStory;
};

} // namespace platform
