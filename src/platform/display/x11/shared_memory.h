// Memory that the server reads, too: pictures in it need not travel over the connection.
#pragma once

#include "platform/display/x11/top_window.h"

#include <X11/extensions/XShm.h>

#include <cstddef>
#include <cstdint>
#include <mutex>

namespace platform::x11 {

// Pixels as the server takes them.
XImage ImageOf(const TopWindow& window, const RECT& area, std::byte* pixels);

class SharedMemory
{
public:
    explicit SharedMemory(Server& server); // has room for a picture of the whole screen, and for `kLeast`
    ~SharedMemory();
    SharedMemory(const SharedMemory&) = delete;
    SharedMemory& operator=(const SharedMemory&) = delete;

    explicit operator bool() const { return mIsShared; } // not when the server runs on another machine

    // --- On any thread ---

    // Room for some pictures at once; null when there is none now, or not within the first `most` bytes. Each of them
    // is shown or released later.
    std::byte* Reserve(size_t size, int pictures, size_t most = SIZE_MAX);
    void Release();

    // --- On the display's thread ---

    void Show(const TopWindow& window, const RECT& area, std::byte* pixels);
    bool Handle(const XEvent& event); // true when the server tells that it has read a picture
    void Wait();                      // until it has read all

    static constexpr size_t kLeast = 4 << 20;

private:
    Display* const mDisplay;
    const size_t mSize;
    const int mReadEvent;
    XShmSegmentInfo mSegment{};
    bool mIsShared = false;
    int mUnread = 0; // pictures that the server has yet to read

    std::mutex mLock;
    size_t mUsed = 0;
    size_t mReady = 0;
    int mCount = 0; // of pictures that are on their way
};

} // namespace platform::x11
