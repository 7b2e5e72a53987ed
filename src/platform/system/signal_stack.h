// A stack for signal handlers. A thread that has used up its own stack could not even report that.
#pragma once

#include "platform/system/types.h"

#include <csignal>

namespace platform {

// It belongs to the thread that creates it, and takes memory only when a signal comes.
class SignalStack
{
public:
    SignalStack();
    ~SignalStack();
    SignalStack(const SignalStack&) = delete;
    SignalStack& operator=(const SignalStack&) = delete;

private:
    static constexpr size_t kSize = 512 * 1024;

    void* mMemory;
    stack_t mBefore{};
};

} // namespace platform
