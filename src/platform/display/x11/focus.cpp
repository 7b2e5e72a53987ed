#include "platform/display/x11/focus.h"

#include <algorithm>

namespace platform::x11 {

namespace {

// A focus that goes from window to window is for a moment nowhere.
constexpr std::chrono::milliseconds kPause{50};
// Until a focus that was asked for has come, others that come are answers to what was asked before.
constexpr std::chrono::milliseconds kPatience{300};

} // namespace

void Focus::Ask(HWND window)
{
    mAsked = window;
    if (mOwner != window || mAnswer)
        mAnswer = std::chrono::steady_clock::now() + kPatience;
}

void Focus::Gain(HWND window)
{
    mOwner = window;
    mNowhere.reset();
    if (mOwner == mAsked)
        mAnswer.reset();
}

bool Focus::Lose(HWND window)
{
    if (mOwner != window)
        return false;
    mOwner = 0;
    mNowhere = std::chrono::steady_clock::now() + kPause;
    return true;
}

std::optional<HWND> Focus::TakeNews(RealTime now)
{
    if (mNowhere && now >= *mNowhere)
        mNowhere.reset();
    const bool isLate = mAnswer && now >= *mAnswer;
    const bool isRefused = isLate && mOwner && mOwner != mAsked;
    if (isLate)
        mAnswer.reset();
    if ((mOwner == mKnown && !isRefused) || mNowhere || mAnswer)
        return {};
    mKnown = mOwner;
    return mOwner;
}

std::optional<RealTime> Focus::NextNews() const
{
    return mNowhere && mAnswer ? std::min(mNowhere, mAnswer) : mNowhere ? mNowhere : mAnswer;
}

} // namespace platform::x11
