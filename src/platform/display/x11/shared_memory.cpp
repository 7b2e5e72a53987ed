#include "platform/display/x11/shared_memory.h"

#include <algorithm>
#include <cstdlib>
#include <sys/ipc.h>
#include <sys/mman.h>
#include <sys/shm.h>

namespace platform::x11 {

XImage ImageOf(const TopWindow& window, const RECT& area, std::byte* pixels)
{
    XImage image{};
    image.width = area.right - area.left;
    image.height = area.bottom - area.top;
    image.format = ZPixmap;
    image.data = reinterpret_cast<char*>(pixels);
    image.byte_order = LSBFirst;
    image.bitmap_unit = 32;
    image.bitmap_bit_order = LSBFirst;
    image.bitmap_pad = 32;
    image.depth = window.Format().depth;
    image.bits_per_pixel = 32;
    image.bytes_per_line = image.width * 4;
    XInitImage(&image);
    return image;
}

SharedMemory::SharedMemory(Server& server)
    : mDisplay(server.display)
    , mSize(kUnreported + std::max(kLeast, static_cast<size_t>(DisplayWidth(server.display, server.screen)) *
                                               static_cast<size_t>(DisplayHeight(server.display, server.screen)) * 4))
    , mReadEvent(XShmGetEventBase(server.display) + ShmCompletion)
{
    if (getenv("PLATFORM_X11_NO_SHM") || !XShmQueryExtension(mDisplay))
        return;
    mSegment.shmid = shmget(IPC_PRIVATE, mSize, IPC_CREAT | 0600);
    if (mSegment.shmid < 0)
        return;
    mSegment.shmaddr = static_cast<char*>(shmat(mSegment.shmid, nullptr, 0));
    mSegment.readOnly = True;
    if (mSegment.shmaddr != reinterpret_cast<char*>(-1)) {
        ErrorWatch errors(mDisplay);
        mIsShared = XShmAttach(mDisplay, &mSegment) && !errors.SawError();
        if (!mIsShared)
            shmdt(mSegment.shmaddr);
    }
    shmctl(mSegment.shmid, IPC_RMID, nullptr); // the memory is freed when both sides have detached it
}

SharedMemory::~SharedMemory()
{
    if (mIsShared) {
        XShmDetach(mDisplay, &mSegment);
        shmdt(mSegment.shmaddr);
    }
}

// Memory is only reused when the server has read all pictures, which happens many times a second.
std::byte* SharedMemory::Reserve(size_t size, int pictures, size_t most)
{
    const std::lock_guard guard(mLock);
    if (mCount == 0)
        mUsed = 0;
    if (mUsed + size > std::min(mSize, most))
        return nullptr;
    auto* const begin = reinterpret_cast<std::byte*>(mSegment.shmaddr);
    std::byte* const room = begin + mUsed;
    mUsed += size;
    mCount += pictures;
    if (mUsed > mReady) {
        // Allocating many pages at once takes a tenth of the time that they need one by one, when they are first used.
        constexpr size_t kStep = 256 << 10;
        const size_t end = std::min((mUsed + kStep - 1) / kStep * kStep, mSize);
        // Older kernels do not know this and return an error.
        madvise(begin + mReady, end - mReady, MADV_POPULATE_WRITE);
        mReady = end;
    }
    return room;
}

void SharedMemory::Release()
{
    const std::lock_guard guard(mLock);
    --mCount;
}

void SharedMemory::Show(const TopWindow& window, const RECT& area, std::byte* pixels)
{
    XImage image = ImageOf(window, area, pixels);
    // Each report wakes the display's thread, so small pictures do without while little memory is in use. The server
    // reads pictures one after another, and a later report is a report on them, too.
    const std::byte* const end = pixels + ptrdiff_t{image.bytes_per_line} * image.height;
    const bool reports = end > reinterpret_cast<std::byte*>(mSegment.shmaddr) + kUnreported;
    mUnread.push_back(NextRequest(mDisplay));
    image.obdata = reinterpret_cast<char*>(&mSegment);
    XShmPutImage(mDisplay, window.Id(), window.Context(), &image, 0, 0, area.left, area.top,
                 static_cast<unsigned>(image.width), static_cast<unsigned>(image.height), reports);
}

bool SharedMemory::Handle(const XEvent& event)
{
    if (event.type != mReadEvent)
        return false;
    for (; !mUnread.empty() && mUnread.front() <= event.xany.serial; mUnread.pop_front())
        Release();
    return true;
}

void SharedMemory::Wait()
{
    XSync(mDisplay, False);
    XEvent event;
    while (XCheckTypedEvent(mDisplay, mReadEvent, &event)) {
    }
    for (; !mUnread.empty(); mUnread.pop_front())
        Release();
}

} // namespace platform::x11
