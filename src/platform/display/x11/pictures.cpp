/*
 * Carries window pixels to the server in two ways. Drawing threads call Take, which copies
 * finished areas into shared memory, and the display's thread later passes those copies to the
 * first Show. The second Show draws whatever is still marked as damage, piece by piece through
 * Put, and falls back to Send over the connection when no memory is shared. Both threads meet in
 * mShown, guarded by mLock: a window enters it once all its damage is drawn, and Take refuses
 * windows that are not in it.
 */
#include "platform/display/x11/pictures.h"

#include <X11/extensions/shape.h>

#include <algorithm>
#include <utility>

namespace platform::x11 {

namespace {

// The size of a quarter of a picture of 1920 x 1080 pixels. Larger pieces would touch more new memory, which takes
// program and server longer than waiting for the first pieces.
constexpr size_t kSharedPiece = SharedMemory::kLeast / 2;

size_t ByteCount(const RECT& area)
{
    return static_cast<size_t>(area.right - area.left) * static_cast<size_t>(area.bottom - area.top) * 4;
}

bool HasAlpha(const TopWindow& window, DisplayListener& listener)
{
    if (window.kind != DisplayWindowKind::Layered)
        return false;
    const std::vector<ShownWindow> shown = listener.ShownWindows();
    const auto found =
        std::find_if(shown.begin(), shown.end(), [&](const ShownWindow& one) { return one.window == window.handle; });
    return found != shown.end() && found->hasAlpha;
}

// Without a compositor, pixels with premultiplied alpha would look too dark.
void MakeOpaque(uint32_t& pixel)
{
    // Treating alpha 0 as 1 avoids a division by zero. Dividing by alpha undoes the
    // premultiplication: a channel of 64 with alpha 128 becomes 64 * 255 / 128 = 127. The result
    // is capped at 255, so that it cannot spill into the next channel.
    const uint32_t alpha = std::max(pixel >> 24, 1u);
    const auto channel = [&](int shift) { return std::min((pixel >> shift & 255) * 255 / alpha, 255u) << shift; };
    pixel = channel(16) | channel(8) | channel(0);
}

} // namespace

Pictures::Pictures(Server& server)
    : mServer(server)
    , mShared(server)
{
}

std::vector<Pictures::Copy> Pictures::Take(HWND window, const Region& area, DisplayListener& listener)
{
    {
        // The lock covers only the lookup. The window may leave the screen while its pixels are
        // being copied, which is why Show checks IsOnScreen again.
        const std::lock_guard guard(mLock);
        if (!mShown.contains(window))
            return {};
    }
    std::vector<Copy> copies;
    size_t size = 0;
    for (const RECT rect : area) {
        copies.push_back({rect, nullptr, 0});
        size += ByteCount(rect);
    }
    // One reservation covers all rectangles but is made for as many pieces as there are copies.
    // Show then accounts for each piece separately, either by showing or by releasing it.
    std::byte* room = mShared.Reserve(size, static_cast<int>(copies.size()));
    if (!room)
        return {};
    for (Copy& copy : copies) {
        // The copy gets the current position, and room advances to the bytes for the next one.
        copy.pixels = std::exchange(room, room + ByteCount(copy.area));
        listener.ReadPicture(window, copy.area, reinterpret_cast<uint32_t*>(copy.pixels),
                             (copy.area.right - copy.area.left) * ptrdiff_t{4}, true);
        // The moves are counted after the pixels are read. A move in between makes the count too
        // high rather than too low, and NoteDrawn allows for a picture that is older than its
        // count.
        copy.moves = listener.CountMoves(window);
    }
    return copies;
}

void Pictures::Show(TopWindow* window, std::span<const Copy> copies)
{
    for (const Copy& copy : copies) {
        if (window && window->IsOnScreen()) {
            mShared.Show(*window, copy.area, copy.pixels);
            window->NoteDrawn(copy.area, copy.moves);
            window->damage.Subtract(copy.area);
        } else {
            // A piece that is not shown must still be given back. Its area becomes damage, so that
            // it is drawn once the window is on the screen.
            mShared.Release();
            if (window)
                window->damage.Unite(copy.area);
        }
    }
    // From now on Take returns nothing for this window, until the other Show has drawn it
    // completely again.
    if (window && !window->IsOnScreen())
        Forget(window->handle);
}

void Pictures::Forget(HWND window)
{
    const std::lock_guard guard(mLock);
    mShown.erase(window);
}

void Pictures::Show(TopWindow& window, DisplayListener& listener)
{
    // The damage is emptied first, so that whatever it contains after the loop is exactly what
    // could not be drawn.
    Region area = std::exchange(window.damage, {});
    const RECT& place = window.Rect();
    // Damage may reach beyond the window, for example after it has shrunk.
    area.Intersect(RECT{0, 0, place.right - place.left, place.bottom - place.top});
    const bool hasAlpha = HasAlpha(window, listener);
    for (const RECT rect : area) {
        // As many rows as fit into a piece are sent at a time.
        const LONG rows = std::max<LONG>(static_cast<LONG>(kSharedPiece / 4) / (rect.right - rect.left), 1);
        // For 1920 pixels in a row, a quarter of a 1920 x 1080 picture is 270 rows. A very wide
        // rectangle still advances by at least one row.
        for (LONG top = rect.top; top < rect.bottom; top += rows) {
            const RECT piece = {rect.left, top, rect.right, std::min(top + rows, rect.bottom)};
            if (!Put(window, listener, piece, hasAlpha))
                window.damage.Unite(piece);
        }
    }
    // With damage left over, the window stays marked as uncovered and out of mShown, and a later
    // call continues.
    if (!window.damage.IsEmpty())
        return;
    window.uncovered = false;
    if (hasAlpha && !window.Format().hasAlpha)
        ShapeByAlpha(window, listener);
    // Layered windows stay out, because Put may have to change their pixels after reading them,
    // and Take hands them on unchanged.
    if (mShared && window.kind != DisplayWindowKind::Layered) {
        const std::lock_guard guard(mLock);
        mShown.insert(window.handle);
    }
}

// Returns false when there is no free memory until more tasks are done.
bool Pictures::Put(TopWindow& window, DisplayListener& listener, const RECT& area, bool hasAlpha)
{
    const int width = area.right - area.left;
    const size_t size = ByteCount(area);
    std::byte* room = nullptr;
    if (mShared) {
        // The thread waits for the server to read the earlier pictures only if this first attempt
        // fails, and then tries again without the last argument.
        room = mShared.Reserve(size, 1, 2 * kSharedPiece);
        if (!room) {
            mShared.Wait();
            room = mShared.Reserve(size, 1);
        }
        if (!room)
            return false;
    } else {
        // The buffer only grows, so later pieces of the same size need no new allocation.
        mOwn.resize(std::max(mOwn.size(), size));
        room = mOwn.data();
    }
    auto* const pixels = reinterpret_cast<uint32_t*>(room);
    const size_t count = size / 4;
    // The server may show more of a window than the program has drawn so far.
    if (window.uncovered)
        std::fill_n(pixels, count, window.Background());
    // Without a picture there is nothing to send. The reserved piece is returned, and the result
    // is true because trying this area again as damage would not help.
    if (!listener.ReadPicture(window.handle, area, pixels, width * ptrdiff_t{4}, true)) {
        if (mShared)
            mShared.Release();
        return true;
    }
    window.NoteDrawn(area, listener.CountMoves(window.handle));
    // The window's format has an alpha channel that its content does not use, so each pixel is
    // made fully opaque.
    if (window.Format().hasAlpha && !hasAlpha)
        std::for_each(pixels, pixels + count, [](uint32_t& pixel) { pixel |= 0xFF000000; });
    if (hasAlpha && !window.Format().hasAlpha)
        std::for_each(pixels, pixels + count, MakeOpaque);

    if (mShared) {
        mShared.Show(window, area, room);
    } else {
        Send(window, area, room);
    }
    return true;
}

// Sends only the pixels that the server does not have, because the connection may be slow.
void Pictures::Send(TopWindow& window, const RECT& area, std::byte* pixels)
{
    XImage image = ImageOf(window, area, pixels);
    const RECT& place = window.Rect();
    window.sent.Resize(place.right - place.left, place.bottom - place.top);
    // Each part comes either with a colour, when a filled rectangle is enough, or without one,
    // when its pixels must be transferred.
    for (const auto& [part, colour] : window.sent.Update(area, reinterpret_cast<const uint32_t*>(pixels))) {
        const auto width = static_cast<unsigned>(part.right - part.left);
        const auto height = static_cast<unsigned>(part.bottom - part.top);
        if (colour) {
            XSetForeground(mServer.display, window.Context(), *colour);
            XFillRectangle(mServer.display, window.Id(), window.Context(), part.left, part.top, width, height);
        } else {
            // The image starts at the corner of the area, while the target position counts from
            // the corner of the window. Hence the source position is the difference of the two.
            XPutImage(mServer.display, window.Id(), window.Context(), &image, part.left - area.left,
                      part.top - area.top, part.left, part.top, width, height);
        }
    }
}

// Without a compositor, pixels that are more than half transparent are cut out of the window's shape.
void Pictures::ShapeByAlpha(TopWindow& window, DisplayListener& listener)
{
    const int width = window.Rect().right - window.Rect().left;
    const int height = window.Rect().bottom - window.Rect().top;
    std::vector<uint32_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height));
    listener.ReadPicture(window.handle, {0, 0, width, height}, pixels.data(), width * ptrdiff_t{4}, false);
    // Each row of the bitmap starts at a new byte: 10 pixels take 2 bytes.
    const size_t rowSize = (static_cast<size_t>(width) + 7) / 8;
    std::vector<char> bits(rowSize * static_cast<size_t>(height));
    for (size_t i = 0; i < pixels.size(); ++i) {
        const size_t x = i % static_cast<size_t>(width);
        // The top bit of the pixel is set from alpha 128 upwards. Within a byte, the lowest bit is
        // the leftmost pixel, as XCreateBitmapFromData expects: x = 10 is bit 2 of byte 1.
        if (pixels[i] >> 31)
            bits[i / static_cast<size_t>(width) * rowSize + x / 8] |= static_cast<char>(1 << x % 8);
    }
    const Pixmap mask = XCreateBitmapFromData(mServer.display, window.Id(), bits.data(), static_cast<unsigned>(width),
                                              static_cast<unsigned>(height));
    XShapeCombineMask(mServer.display, window.Id(), ShapeBounding, 0, 0, mask, ShapeSet);
    // The server has applied the mask to the shape by then, since it handles requests in order, so
    // the pixmap is no longer needed.
    XFreePixmap(mServer.display, mask);
}

} // namespace platform::x11
