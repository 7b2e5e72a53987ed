// The return addresses on the stacks of threads, found without heap or locks.
#pragma once

#include "base/client.h"

#include <array>
#include <sys/types.h>

namespace client {

struct S_Frame
{
    uintptr_t address = 0;      // where the function continues
    uintptr_t stackPointer = 0; // of the caller
    bool isExact = false;       // the thread was executing this very address; otherwise it is behind a call
};

// Stores the innermost and the outermost frames. Those between them are only counted, because an endless recursion has
// too many.
struct S_Frames
{
    static constexpr size_t kFirst = 160;
    static constexpr size_t kLast = 64;

    void Add(const S_Frame& frame);
    size_t GetStored() const { return count < frames.size() ? count : frames.size(); }
    size_t GetLeftOut() const { return count - GetStored(); }
    const S_Frame& Get(size_t index) const; // among the stored frames; 0 is the innermost

    std::array<S_Frame, kFirst + kLast> frames;
    size_t count = 0;
};

// The frame with which a walk begins. Frames below it belong to the signal handler or to the report itself.
struct S_StackStart
{
    static S_StackStart FromContext(const void* context); // context: the ucontext_t that a signal handler gets

    uintptr_t address = 0;
    uintptr_t stackPointer = 0; // 0: the address is a return address
};

// Captures the calling thread. Without a start, it begins with the caller.
void CaptureFrames(S_Frames& frames, const S_StackStart& start = {});

// After a jump to an address without code, the stack cannot be walked from there. This changes the registers in the
// context to those of the caller. Returns false when the caller cannot be found either.
bool StepBackToCode(const void* context);

// Captures another thread, which is given by the kernel's number and interrupted by a signal. Returns false when it
// does not answer in time.
bool CaptureFramesOf(pid_t thread, S_Frames& frames);
void PrepareFrameCapture(); // must be called once, before something fails

} // namespace client
