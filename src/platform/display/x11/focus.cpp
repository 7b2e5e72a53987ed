#include "platform/display/x11/focus.h"

#include <algorithm>

namespace platform::x11 {

namespace {

// When the focus moves between two windows, no window has it for a moment.
constexpr std::chrono::milliseconds kFocusPause{50};
// While the program waits for a focus that it asked for, other changes are results of earlier requests.
constexpr std::chrono::milliseconds kFocusTimeout{300};

constexpr std::chrono::milliseconds kInvitation{1000};

} // namespace

void Focus::Invite()
{
    mInvitedUntil = std::chrono::steady_clock::now() + kInvitation;
}

void Focus::Ask(HWND window)
{
    mAsked = window;
    mKept.reset();
    if (mOwner != window || mAnswer)
        mAnswer = std::chrono::steady_clock::now() + kFocusTimeout;
}

HWND Focus::Keep()
{
    if (!mAnswer && !mKept)
        mAsked = mOwner;
    mKept = std::chrono::steady_clock::now() + kFocusTimeout;
    return mAsked;
}

void Focus::Gain(HWND window)
{
    mOwner = window;
    mbWasHere = true;
    mNowhere.reset();
    if (mOwner == mAsked)
        mAnswer.reset();
    else if (mKept)
        Keep(); // the manager is still busy with the windows that come back
}

bool Focus::Lose(HWND window, bool isTaken)
{
    if (mOwner != window)
        return false;
    mOwner = 0;
    mbWasTaken = isTaken;
    if (isTaken)
        mInvitedUntil = {};
    mNowhere = std::chrono::steady_clock::now() + kFocusPause;
    return true;
}

std::optional<HWND> Focus::TakeNews(RealTime now)
{
    for (std::optional<RealTime>* const pause : {&mNowhere, &mKept})
        if (*pause && now >= **pause)
            pause->reset();
    const bool isLate = mAnswer && now >= *mAnswer;
    const bool isRefused = isLate && mOwner && mOwner != mAsked;
    if (isLate)
        mAnswer.reset();
    if ((mOwner == mKnown && !isRefused) || mNowhere || mKept || mAnswer)
        return {};
    mKnown = mOwner;
    return mOwner;
}

std::optional<RealTime> Focus::NextNews() const
{
    std::optional<RealTime> next;
    for (const std::optional<RealTime>& pause : {mNowhere, mKept, mAnswer})
        if (pause && (!next || *pause < *next))
            next = pause;
    return next;
}

} // namespace platform::x11
