// A block of memory between the client and a runtime on this machine. One side speaks at a time. A package travels in
// chunks; whoever reads clears the length of a chunk as a sign that the next one may come.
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

    // Both sides name the same block; whoever comes first makes it. The partner is its process or thread, where that is
    // known: when it ends, so does the link. Null when there is no such memory.
    static std::unique_ptr<C_SharedMemoryLink> Open(const C_StringU& name, Side side, HANDLE partner = 0);
    ~C_SharedMemoryLink();
    C_SharedMemoryLink(const C_SharedMemoryLink&) = delete;
    C_SharedMemoryLink& operator=(const C_SharedMemoryLink&) = delete;

    // Asked every few milliseconds while the other side is silent; false gives the wait up.
    using KeepWaiting = std::function<bool(uint32_t elapsed)>;

    // False when the other side went away or did not take all of it.
    bool Send(std::span<const uint8_t> package, const KeepWaiting& keepWaiting);
    // Empty when nothing usable came.
    std::vector<uint8_t> Receive(const KeepWaiting& keepWaiting);

    bool IsOpen() const; // both sides are there, as far as is known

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
