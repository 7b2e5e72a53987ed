// A property of a window, such as its place, that the program asks the window manager for. The manager may answer late
// or with another value, or change it unasked. When the program asks repeatedly, answers to earlier requests still
// arrive.
#pragma once

#include <chrono>
#include <optional>

namespace platform::x11 {

using RealTime = std::chrono::steady_clock::time_point;

template <class Value> class ManagedValue
{
public:
    ManagedValue() = default;
    explicit ManagedValue(const Value& value)
        : mWanted(value)
        , mSeen(value)
    {
    }

    // The program asks for this value.
    void Ask(const Value& value)
    {
        mWanted = value;
        if (mSeen != value || mUntil)
            mUntil = std::chrono::steady_clock::now() + std::chrono::milliseconds(300);
    }
    // This is the current value according to the server.
    void See(const Value& value) { mSeen = value; }

    const Value& Wanted() const { return mWanted; }
    const Value& Seen() const { return mSeen; }

    // Returns a value that the program does not know yet. While answers may still come, it returns nothing.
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
