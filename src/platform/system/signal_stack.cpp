/*
 * Maps a private block of memory and makes it the calling thread's alternate signal stack, until
 * the destructor brings the earlier setting back.
 */
#include "platform/system/signal_stack.h"

#include <sys/mman.h>

namespace platform {

SignalStack::SignalStack()
    : mMemory(
          mmap(nullptr, kSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_STACK, -1, 0))
{
    if (mMemory == MAP_FAILED)
        return;
    stack_t description{};
    description.ss_sp = mMemory;
    description.ss_size = kSize;
    sigaltstack(&description, &mBefore);
}

SignalStack::~SignalStack()
{
    if (mMemory == MAP_FAILED)
        return;
    // The thread must be off this stack before its memory is unmapped.
    sigaltstack(&mBefore, nullptr);
    munmap(mMemory, kSize);
}

} // namespace platform
