/*
 * Stands in for a screen by counting what a back end is told, and writes pictures that are
 * composed on demand. The back end stores no pixels and ignores its listener: pictures come from
 * ComposeDesktop and TakeWindowPicture, which ask the registered listener themselves. All
 * instances share one record, which TakeMemoryRecord hands out and resets.
 */
#include "platform/display/memory.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/surface.h"

#include <mutex>
#include <utility>

namespace platform {

namespace {

// Held for each access to `record`.
std::mutex recordLock;
MemoryRecord record;

class MemoryDisplay : public DisplayBackEnd
{
public:
    void SetListener(DisplayListener*) override {}
    void Create(HWND, DisplayWindowKind, HWND, const RECT&) override {}
    void Destroy(HWND) override {}
    void Place(HWND, const RECT&) override {}
    void Restack(HWND, HWND) override {}
    void Show(HWND, bool) override {}
    void SetTitle(HWND, std::u16string_view) override {}
    void SetIcon(HWND, HICON) override {}
    void SetShape(HWND, const Region*) override {}

    void Activate(HWND window) override
    {
        const std::lock_guard guard(recordLock);
        record.activated = window;
    }

    void Present(HWND, const Region& area) override
    {
        const std::lock_guard guard(recordLock);
        ++record.presents;
        // Rectangles of 10 x 5 and 2 x 3 add 56. An area that is presented twice counts twice,
        // which is how repeated drawing shows. The first factor is widened so that the product
        // can't overflow an int.
        for (const RECT rect : area)
            record.pixels += int64_t{rect.right - rect.left} * (rect.bottom - rect.top);
    }

    void SetCursor(HCURSOR cursor) override
    {
        const std::lock_guard guard(recordLock);
        record.cursors.push_back(cursor);
    }

    void Beep(int, int) override
    {
        const std::lock_guard guard(recordLock);
        ++record.beeps;
    }
};

} // namespace

std::shared_ptr<DisplayBackEnd> CreateMemoryDisplay()
{
    return std::make_shared<MemoryDisplay>();
}

MemoryRecord TakeMemoryRecord()
{
    const std::lock_guard guard(recordLock);
    // Reading and resetting happen under one lock, so a call from another thread lands either in
    // this record or in the next, never in neither.
    return std::exchange(record, {});
}

std::unique_ptr<Surface> TakeScreenPicture(const RECT& area)
{
    if (IsRectEmpty(area))
        return nullptr;
    auto picture = std::make_unique<Surface>(area.right - area.left, area.bottom - area.top);
    ComposeDesktop(*picture, area, true);
    return picture;
}

bool WriteScreenPicture(const RECT& area, const std::string& file)
{
    const std::unique_ptr<Surface> picture = TakeScreenPicture(area);
    return picture && SavePng(*picture, picture->Rect(), file);
}

bool WriteWindowPicture(HWND topLevel, const RECT& part, const std::string& file)
{
    const std::unique_ptr<Surface> picture = TakeWindowPicture(topLevel, part);
    // Without a picture, because the part is empty, the window is gone or no listener is set, this
    // returns false before any file is touched.
    return picture && SavePng(*picture, picture->Rect(), file);
}

} // namespace platform
