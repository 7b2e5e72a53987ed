// Draws the frames of an animation.
#include "graphics/decoders/animation.h"
#include "graphics/gdi/owned.h"
#include "graphics/gdi/snapshot_flag.h"

#include "platform/draw/bitmap.h"
#include "platform/system/clock.h"

#include <algorithm>
#include <utility>

namespace client {

namespace {

// Creates the bitmap and frees the pixels, which are not needed any more.
HBITMAP EnsureBitmap(C_Image& frame, HDC dc)
{
    // A damaged only frame has neither bitmap nor pixels; the result is then null, and Step draws
    // nothing.
    if (!frame.bitmap && frame.pixels) {
        BITMAPINFO info;
        info.bmiHeader.biWidth = frame.width;
        info.bmiHeader.biHeight = -frame.height; // rows from the top
        info.bmiHeader.biBitCount = 24;
        frame.bitmap = CreateDIBitmap(dc, &info.bmiHeader, CBM_INIT, frame.pixels.data(), &info, DIB_RGB_COLORS);
        frame.pixels = {};
    }
    return frame.bitmap;
}

} // namespace

C_Image::~C_Image()
{
    DropBitmap();
}

void C_Image::DropBitmap()
{
    // The handle is zeroed as it is passed on, so a second call, such as the one from the
    // destructor, does nothing.
    if (bitmap)
        DeleteObject(std::exchange(bitmap, 0));
}

void S_AnimationHolder::Step(HDC dc, int32_t x, int32_t y)
{
    if (!playing || !frames || frames->frames.empty())
        return;
    const int32_t count = static_cast<int32_t>(frames->frames.size());
    // Load may have brought a shorter animation, and Decode may have removed frames since the last
    // step.
    index = std::clamp(index, 0, count - 1);
    const int32_t delay = frames->frames[index]->delay;
    const DWORD now = GetTickCount();
    // Unsigned subtraction survives the wrap of the tick count: from 4294967290 to 20 it gives 26
    // ms. After a long pause, a call still advances by one frame only.
    if (now - lastChange >= static_cast<DWORD>(delay ? delay : 100)) {
        lastChange = now;
        if (++index == count) {
            index = 0;
            ++loops;
        }
    }
    // A snapshot shows the first frame, but the index moves on as usual.
    C_Image& frame = frames->Decode(t_SnapshotRendering ? 0 : index);
    if (const HBITMAP bitmap = EnsureBitmap(frame, dc))
        BitBlt(dc, x, y, frame.width, frame.height, BitmapDC(bitmap).Get(), 0, 0, SRCCOPY);
    // Must follow the drawing, because it may delete bitmaps.
    frames->KeepOnly(index);
}

} // namespace client
