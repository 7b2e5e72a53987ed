// Where threads are: the return addresses on their stacks, taken without heap or locks.
#pragma once

#include "base/client.h"

#include <array>
#include <sys/types.h>

namespace client {

struct S_Frame
{
    uintptr_t address = 0;      // where the function goes on
    uintptr_t stackPointer = 0; // of its caller
    bool isExact = false;       // the address itself was running, not the call before it
};

// The innermost and the outermost frames; an endless recursion has too many between them.
struct S_Frames
{
    static constexpr size_t kFirst = 160;
    static constexpr size_t kLast = 64;

    void Add(const S_Frame& frame);
    size_t GetStored() const { return count < frames.size() ? count : frames.size(); }
    size_t GetLeftOut() const { return count - GetStored(); }
    const S_Frame& Get(size_t index) const; // of the stored ones, innermost first

    std::array<S_Frame, kFirst + kLast> frames;
    size_t count = 0;
};

// Where a thread stands: frames further in belong to the signal handler or the report.
struct S_StackStart
{
    static S_StackStart FromContext(const void* context); // a ucontext_t, as signal handlers get it

    uintptr_t address = 0;
    uintptr_t stackPointer = 0; // 0 when the address is one that a function goes on at
};

// The calling thread. Without a start, everything from the caller on.
void CaptureFrames(S_Frames& frames, const S_StackStart& start = {});

// After a jump to where no code is, makes a signal's registers stand at the caller, so that the walk finds its way.
// False when that is lost as well.
bool StepBackToCode(const void* context);

// Another thread, by the kernel's number. It is interrupted for it. False when it does not answer in time.
bool CaptureFramesOf(pid_t thread, S_Frames& frames);
void PrepareFrameCapture(); // once, early

} // namespace client
