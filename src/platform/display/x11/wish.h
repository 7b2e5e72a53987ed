// Something that a program asks of the window manager, such as a place. The manager may answer late, with something
// else, or change it without being asked; and while the program asks again and again, the answers to what it asked
// before still arrive.
#pragma once

#include <chrono>
#include <optional>

namespace platform::x11 {

using RealTime = std::chrono::steady_clock::time_point;

template <class Value> class Wish
{
public:
    Wish() = default;
    explicit Wish(const Value& value)
        : mWanted(value)
        , mSeen(value)
    {
    }

    // The program wants it.
    void Ask(const Value& value)
    {
        mWanted = value;
        if (mSeen != value || mUntil)
            mUntil = std::chrono::steady_clock::now() + std::chrono::milliseconds(300);
    }
    // It is like that now.
    void See(const Value& value) { mSeen = value; }

    const Value& Wanted() const { return mWanted; }
    const Value& Seen() const { return mSeen; }

    // What the program does not know yet. Nothing while answers may still come.
    std::optional<Value> TakeNews(RealTime now)
    {
        if (mUntil && now < *mUntil)
            return {};
        mUntil.reset();
        if (mSeen == mWanted)
            return {};
        mWanted = mSeen;
        return mSeen;
    }
    std::optional<RealTime> Due() const { return mUntil; }

private:
    Value mWanted{};
    Value mSeen{};
    std::optional<RealTime> mUntil;
};

} // namespace platform::x11
