// Memory that the server can read, so that pictures need not be sent over the connection.
#pragma once

#include "platform/display/x11/top_window.h"

#include <X11/extensions/XShm.h>

#include <cstddef>
#include <cstdint>
#include <deque>
#include <mutex>

namespace platform::x11 {

// Describes the pixels in the form that the server takes.
XImage ImageOf(const TopWindow& window, const RECT& area, std::byte* pixels);

class SharedMemory
{
public:
    explicit SharedMemory(Server& server); // as large as a picture of the whole screen, but at least `kLeast`
    ~SharedMemory();
    SharedMemory(const SharedMemory&) = delete;
    SharedMemory& operator=(const SharedMemory&) = delete;

    explicit operator bool() const { return mIsShared; } // false when the server runs on another machine

    // --- On any thread ---

    // Returns room for several pictures, or null when there is none now, or none within the first `most` bytes. For
    // each picture, Show or Release must be called later.
    std::byte* Reserve(size_t size, int pictures, size_t most = SIZE_MAX);
    void Release();

    // --- On the thread that uses the connection ---

    void Show(const TopWindow& window, const RECT& area, std::byte* pixels);
    bool Handle(const XEvent& event); // returns true when the server reports that it has read a picture
    void Wait();                      // until the server has read all pictures

    static constexpr size_t kLeast = 4 << 20;

private:
    static constexpr size_t kUnreported = 256 << 10; // so much may wait for a later report

    Display* const mDisplay;
    const size_t mSize;
    const int mReadEvent;
    XShmSegmentInfo mSegment{};
    bool mIsShared = false;
    std::deque<unsigned long> mUnread; // the requests that show pictures which the server may not have read yet

    std::mutex mLock;
    size_t mUsed = 0;
    size_t mReady = 0;
    int mCount = 0; // number of pictures that are reserved and not yet read
};

} // namespace platform::x11
