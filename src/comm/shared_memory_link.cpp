#include "comm/shared_memory_link.h"

#include "comm/package_decoder.h"

#include "platform/system/clock.h"
#include "platform/system/shared_memory.h"
#include "platform/system/threads.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <ctime>

#include <linux/futex.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace client {

struct C_SharedMemoryLink::S_Block
{
    // Each side's word is set when a chunk, or the request for the next one, is there for it.
    std::atomic<uint32_t> signals[2];
    std::atomic<uint32_t> isClosed;

    std::atomic<int32_t> length; // of the chunk; 0 once the reader has taken it
    uint8_t bytes[kChunk];       // the first chunk begins with the length of the package
};

namespace {

constexpr long kPollStep = 10; // ms

// The events of the platform layer work only inside one process, so the shared words are waited for by futex.
void WaitForWord(std::atomic<uint32_t>& word)
{
    const timespec step{0, kPollStep * 1'000'000};
    syscall(SYS_futex, &word, FUTEX_WAIT, 0, &step, nullptr, 0);
}

void WakeForWord(std::atomic<uint32_t>& word)
{
    syscall(SYS_futex, &word, FUTEX_WAKE, 1, nullptr, nullptr, 0);
}

} // namespace

std::unique_ptr<C_SharedMemoryLink> C_SharedMemoryLink::Open(const C_StringU& name, Side side, HANDLE partner)
{
    const HANDLE mapping =
        CreateFileMapping(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, sizeof(S_Block), name.GetText());
    if (!mapping)
        return nullptr;
    void* const view = MapViewOfFile(mapping, FILE_MAP_ALL_ACCESS, 0, 0, sizeof(S_Block));
    CloseHandle(mapping);
    // New memory is all zeros, which is the right initial state, so the block is not initialised.
    if (!view)
        return nullptr;
    return std::unique_ptr<C_SharedMemoryLink>(new C_SharedMemoryLink(static_cast<S_Block*>(view), side, partner));
}

C_SharedMemoryLink::~C_SharedMemoryLink()
{
    mBlock->isClosed = 1;
    Signal();
    UnmapViewOfFile(mBlock);
}

bool C_SharedMemoryLink::IsOpen() const
{
    return !mBlock->isClosed && (!mPartner || WaitForSingleObject(mPartner, 0) == WAIT_TIMEOUT);
}

void C_SharedMemoryLink::Signal()
{
    std::atomic<uint32_t>& word = mBlock->signals[1 - mSide];
    word = 1;
    WakeForWord(word);
}

bool C_SharedMemoryLink::WaitForSignal(const KeepWaiting& keepWaiting)
{
    std::atomic<uint32_t>& word = mBlock->signals[mSide];
    const DWORD start = GetTickCount();
    while (!word.exchange(0)) {
        WaitForWord(word);
        if (word)
            continue;
        if (!IsOpen() || (keepWaiting && !keepWaiting(GetTickCount() - start)))
            return false;
    }
    // A package that was written before the other side closed is still read.
    return !mBlock->isClosed || mBlock->length > 0;
}

bool C_SharedMemoryLink::Send(std::span<const uint8_t> package, const KeepWaiting& keepWaiting)
{
    if (!IsOpen())
        return false;
    const auto total = static_cast<int32_t>(package.size());
    std::memcpy(mBlock->bytes, &total, sizeof total);
    size_t head = sizeof total;
    while (true) {
        const size_t count = std::min(package.size(), kChunk - head);
        std::copy_n(package.data(), count, mBlock->bytes + head);
        package = package.subspan(count);
        mBlock->length = static_cast<int32_t>(head + count);
        Signal();
        if (package.empty())
            return true;
        // A length that is not 0 means that the other side has not read the chunk.
        if (!WaitForSignal(keepWaiting) || mBlock->length != 0)
            return false;
        head = 0;
    }
}

std::vector<uint8_t> C_SharedMemoryLink::Receive(const KeepWaiting& keepWaiting)
{
    std::vector<uint8_t> package;
    int32_t total = 0;
    size_t head = sizeof total;
    while (true) {
        if (!WaitForSignal(keepWaiting))
            return {};
        const int32_t length = mBlock->length;
        if (length < static_cast<int32_t>(head) || length > kChunk)
            return {};
        if (head)
            std::memcpy(&total, mBlock->bytes, sizeof total);
        const size_t count = static_cast<size_t>(length) - head;
        if (total <= 0 || total > kLargestPackage || count > static_cast<size_t>(total) - package.size())
            return {};
        package.insert(package.end(), mBlock->bytes + head, mBlock->bytes + length);
        mBlock->length = 0;
        if (package.size() == static_cast<size_t>(total))
            return package;
        if (count == 0)
            return {};
        Signal();
        head = 0;
    }
}

} // namespace client
