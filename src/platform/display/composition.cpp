// Composes the desktop from the pictures of all windows, for every back end.
#include "platform/display/memory.h"
#include "platform/draw/blending.h"
#include "platform/draw/surface.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace platform {

namespace {

// The listener is kept beside the back end so that a back end set later still gets it. `backEnd`
// stays null until SetDisplay or SetDisplayListener has run, and GetDisplay dereferences it
// unchecked, so one of them must come first.
struct Display
{
    std::shared_ptr<DisplayBackEnd> backEnd;
    DisplayListener* listener = nullptr;
};

Display& Current()
{
    static Display* display = new Display; // never deleted, because threads may outlive static objects
    return *display;
}

uint32_t PixelOf(COLORREF colour)
{
    // A COLORREF has red in its lowest byte, but a pixel has it in bits 16 to 23: 0x000000FF
    // becomes 0x00FF0000.
    return uint32_t{GetRValue(colour)} << 16 | uint32_t{GetGValue(colour)} << 8 | GetBValue(colour);
}

void Blend(DisplayListener& listener, const ShownWindow& shown, const RECT& part, uint32_t* target, ptrdiff_t stride,
           bool withCaret)
{
    const int width = part.right - part.left;
    const int height = part.bottom - part.top;
    // The buffer starts as zeros, which is fully transparent. Pixels that ReadPicture leaves alone
    // therefore don't show up as garbage.
    std::vector<uint32_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height));
    listener.ReadPicture(shown.window, part, pixels.data(), width * ptrdiff_t{4}, withCaret);
    const uint32_t* source = pixels.data();
    for (int y = 0; y < height; ++y) {
        // The stride counts bytes and the pointer counts pixels: with a stride of 400, row 2
        // starts 200 pixels on.
        uint32_t* const row = target + y * stride / 4;
        for (int x = 0; x < width; ++x)
            row[x] = Over(row[x], *source++) & kRgb;
    }
}

} // namespace

void SetDisplay(std::shared_ptr<DisplayBackEnd> backEnd)
{
    Display& display = Current();
    display.backEnd = backEnd ? std::move(backEnd) : CreateMemoryDisplay();
    display.backEnd->SetListener(display.listener);
}

DisplayBackEnd& GetDisplay()
{
    return *Current().backEnd;
}

void SetDisplayListener(DisplayListener* listener)
{
    Current().listener = listener;
    // Setting the same back end again hands it the new listener, or creates the memory display if
    // there is none yet.
    SetDisplay(Current().backEnd);
    SetScreenComposer([](Surface& target, const RECT& area) { ComposeDesktop(target, area, false); });
}

void ComposeDesktop(Surface& target, const RECT& area, bool withCaret)
{
    const std::lock_guard guard(target.Lock());
    // This comes before the check for a listener, so without one the target is still a plain
    // desktop and not left with old pixels.
    for (int y = 0; y < target.Height(); ++y)
        std::fill_n(target.Pixels(y), target.Width(), PixelOf(GetSysColor(COLOR_DESKTOP)));
    DisplayListener* const listener = Current().listener;
    if (!listener)
        return;
    for (const ShownWindow& shown : listener->ShownWindows()) {
        for (const RECT piece : shown.shape) {
            // The shape is in window coordinates, so the area is moved there. For a window at x =
            // 100 and an area from x = 30, the area starts at -70, and a piece from 0 is cut at 0.
            // The corner below is then 0 + 100 - 30 = 70 in the target.
            const RECT part = Intersection(piece, Moved(area, -shown.rect.left, -shown.rect.top));
            if (IsRectEmpty(part))
                continue;
            uint32_t* const corner =
                target.Pixels(part.top + shown.rect.top - area.top) + part.left + shown.rect.left - area.left;
            // An opaque window may overwrite what lies below it, so it is read straight into the
            // target without a buffer.
            if (shown.hasAlpha)
                Blend(*listener, shown, part, corner, target.Stride(), withCaret);
            else
                listener->ReadPicture(shown.window, part, corner, target.Stride(), withCaret);
        }
    }
}

std::unique_ptr<Surface> TakeWindowPicture(HWND topLevel, const RECT& part)
{
    DisplayListener* const listener = Current().listener;
    if (IsRectEmpty(part) || !listener)
        return nullptr;
    auto picture = std::make_unique<Surface>(part.right - part.left, part.bottom - part.top);
    const bool isThere = listener->ReadPicture(topLevel, part, picture->Pixels(0), picture->Stride(), true);
    return isThere ? std::move(picture) : nullptr;
}

} // namespace platform
