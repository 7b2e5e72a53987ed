// A block of memory shared by the client and a runtime on the same machine. One side speaks at a time. A package
// travels in chunks; the reader sets the length of a chunk to 0 to ask for the next one.
#pragma once

#include "base/text/strings.h"

#include <functional>
#include <memory>
#include <span>
#include <vector>

namespace client {

class C_SharedMemoryLink
{
public:
    enum Side { kClient, kRuntime };
    static constexpr int32_t kChunk = 64 * 1024;

    // Both sides use the same name, and the first one creates the block. `partner` is the process or thread of the
    // other side, if known: when it ends, the link ends too. Null when the memory can't be had.
    static std::unique_ptr<C_SharedMemoryLink> Open(const C_StringU& name, Side side, HANDLE partner = 0);
    ~C_SharedMemoryLink();
    C_SharedMemoryLink(const C_SharedMemoryLink&) = delete;
    C_SharedMemoryLink& operator=(const C_SharedMemoryLink&) = delete;

    // Called every few milliseconds while the other side is silent; false ends the wait.
    using KeepWaiting = std::function<bool(uint32_t elapsed)>;

    // False when the other side went away or did not read the whole package.
    bool Send(std::span<const uint8_t> package, const KeepWaiting& keepWaiting);
    // Empty when no usable package came.
    std::vector<uint8_t> Receive(const KeepWaiting& keepWaiting);

    bool IsOpen() const; // false when either side is known to have gone

private:
    struct S_Block;
    C_SharedMemoryLink(S_Block* block, Side side, HANDLE partner)
        : mBlock(block)
        , mSide(side)
        , mPartner(partner)
    {
    }

    void Signal();
    bool WaitForSignal(const KeepWaiting& keepWaiting);

    S_Block* const mBlock;
    const Side mSide;
    const HANDLE mPartner;
};

} // namespace client
