#include "platform/display/x11/pictures.h"

#include <X11/extensions/shape.h>

#include <algorithm>
#include <cstring>
#include <sys/ipc.h>
#include <sys/shm.h>
#include <utility>

namespace platform::x11 {

namespace {

// Half a picture of 1920 x 1080 pixels. Memory that both sides touch for the first time costs them more than the wait
// for the first half.
constexpr size_t kRoom = 4 << 20;

bool HasAlpha(const TopWindow& window, DisplayListener& listener)
{
    if (window.kind != DisplayWindowKind::Layered)
        return false;
    const std::vector<ShownWindow> shown = listener.ShownWindows();
    const auto found =
        std::find_if(shown.begin(), shown.end(), [&](const ShownWindow& one) { return one.window == window.handle; });
    return found != shown.end() && found->hasAlpha;
}

// Premultiplied pixels would be too dark where nobody mixes them.
void MakeOpaque(uint32_t& pixel)
{
    const uint32_t alpha = std::max(pixel >> 24, 1u);
    const auto channel = [&](int shift) { return std::min((pixel >> shift & 255) * 255 / alpha, 255u) << shift; };
    pixel = channel(16) | channel(8) | channel(0);
}

} // namespace

Pictures::Pictures(Server& server)
    : mServer(server)
{
    mImage = XCreateImage(server.display, server.plain.visual, 24, ZPixmap, 0, nullptr, 1, 1, 32, 0);
    mImage->byte_order = LSBFirst;
    mIsShared = ShareMemory();
}

Pictures::~Pictures()
{
    if (mIsShared) {
        XShmDetach(mServer.display, &mShared);
        shmdt(mShared.shmaddr);
    }
    XFree(mImage);
}

// Fails when the server runs on another machine.
bool Pictures::ShareMemory()
{
    if (getenv("PLATFORM_X11_NO_SHM") || !XShmQueryExtension(mServer.display))
        return false;
    mShared.shmid = shmget(IPC_PRIVATE, kRoom, IPC_CREAT | 0600);
    if (mShared.shmid < 0)
        return false;
    mShared.shmaddr = static_cast<char*>(shmat(mShared.shmid, nullptr, 0));
    mShared.readOnly = True;
    bool attached = mShared.shmaddr != reinterpret_cast<char*>(-1);
    if (attached) {
        ErrorWatch errors(mServer.display);
        attached = XShmAttach(mServer.display, &mShared) && !errors.SawError();
        if (!attached)
            shmdt(mShared.shmaddr);
    }
    shmctl(mShared.shmid, IPC_RMID, nullptr); // it goes with its last user
    if (attached)
        mImage->obdata = reinterpret_cast<char*>(&mShared);
    return attached;
}

// Room that the server does not read any more.
std::byte* Pictures::Reserve(size_t size)
{
    if (!mIsShared) {
        mOwn.resize(std::max(mOwn.size(), size));
        return mOwn.data();
    }
    const bool isIdle = LastKnownRequestProcessed(mServer.display) >= mLastPut;
    if (isIdle || mUsed + size > kRoom) {
        if (!isIdle)
            XSync(mServer.display, False);
        mUsed = 0;
    }
    std::byte* const room = reinterpret_cast<std::byte*>(mShared.shmaddr) + mUsed;
    mUsed += size;
    return room;
}

void Pictures::Show(TopWindow& window, DisplayListener& listener)
{
    Region area = std::exchange(window.damage, {});
    const RECT& place = window.Rect();
    area.Intersect(RECT{0, 0, place.right - place.left, place.bottom - place.top});
    const bool hasAlpha = HasAlpha(window, listener);
    for (const RECT rect : area) {
        // As many rows at a time as there is room for.
        const LONG rows = std::max<LONG>(static_cast<LONG>(kRoom / 2 / 4) / (rect.right - rect.left), 1);
        for (LONG top = rect.top; top < rect.bottom; top += rows)
            Put(window, listener, {rect.left, top, rect.right, std::min(top + rows, rect.bottom)}, hasAlpha);
    }
    window.uncovered = false;
    if (hasAlpha && !window.Format().hasAlpha)
        ShapeByAlpha(window, listener);
}

void Pictures::Put(TopWindow& window, DisplayListener& listener, const RECT& area, bool hasAlpha)
{
    const int width = area.right - area.left;
    const int height = area.bottom - area.top;
    const size_t count = static_cast<size_t>(width) * static_cast<size_t>(height);
    auto* const pixels = reinterpret_cast<uint32_t*>(Reserve(count * 4));
    // The server may show more of a window than the program has drawn so far.
    if (window.uncovered)
        std::fill_n(pixels, count, window.Background());
    if (!listener.ReadPicture(window.handle, area, pixels, width * ptrdiff_t{4}, true))
        return;
    window.NoteDrawn(area, listener.CountMoves(window.handle));
    if (window.Format().hasAlpha && !hasAlpha)
        std::for_each(pixels, pixels + count, [](uint32_t& pixel) { pixel |= 0xFF000000; });
    if (hasAlpha && !window.Format().hasAlpha)
        std::for_each(pixels, pixels + count, MakeOpaque);

    mImage->depth = window.Format().depth;
    mImage->width = width;
    mImage->height = height;
    mImage->bytes_per_line = width * 4;
    mImage->data = reinterpret_cast<char*>(pixels);
    const auto [columns, rows] = std::pair(static_cast<unsigned>(width), static_cast<unsigned>(height));
    if (mIsShared) {
        mLastPut = NextRequest(mServer.display);
        XShmPutImage(mServer.display, window.Id(), window.Context(), mImage, 0, 0, area.left, area.top, columns, rows,
                     False);
    } else {
        XPutImage(mServer.display, window.Id(), window.Context(), mImage, 0, 0, area.left, area.top, columns, rows);
    }
}

// Where nobody mixes windows, what is more than half transparent is left out.
void Pictures::ShapeByAlpha(TopWindow& window, DisplayListener& listener)
{
    const int width = window.Rect().right - window.Rect().left;
    const int height = window.Rect().bottom - window.Rect().top;
    std::vector<uint32_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height));
    listener.ReadPicture(window.handle, {0, 0, width, height}, pixels.data(), width * ptrdiff_t{4}, false);
    const size_t rowSize = (static_cast<size_t>(width) + 7) / 8;
    std::vector<char> bits(rowSize * static_cast<size_t>(height));
    for (size_t i = 0; i < pixels.size(); ++i) {
        const size_t x = i % static_cast<size_t>(width);
        if (pixels[i] >> 31)
            bits[i / static_cast<size_t>(width) * rowSize + x / 8] |= static_cast<char>(1 << x % 8);
    }
    const Pixmap mask = XCreateBitmapFromData(mServer.display, window.Id(), bits.data(), static_cast<unsigned>(width),
                                              static_cast<unsigned>(height));
    XShapeCombineMask(mServer.display, window.Id(), ShapeBounding, 0, 0, mask, ShapeSet);
    XFreePixmap(mServer.display, mask);
}

} // namespace platform::x11
