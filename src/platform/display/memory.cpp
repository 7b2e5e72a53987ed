#include "platform/display/memory.h"

#include "platform/draw/bitmap.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/tree.h"

#include <map>
#include <mutex>

namespace platform {

namespace {

std::mutex countLock;
PresentCount presented;

class MemoryDisplay : public DisplayBackEnd
{
public:
    void SetListener(DisplayListener*) override {}
    void Create(HWND, DisplayWindowKind, HWND, const RECT&) override {}
    void Destroy(HWND) override {}
    void Place(HWND, const RECT&) override {}
    void Restack(HWND, HWND) override {}
    void Show(HWND, bool) override {}
    void Activate(HWND) override {}
    void SetTitle(HWND, std::u16string_view) override {}
    void SetIcon(HWND, HICON) override {}
    void SetShape(HWND, const Region*) override {}

    void Present(HWND, const Region& area) override
    {
        const std::lock_guard guard(countLock);
        ++presented.presents;
        for (const RECT rect : area)
            presented.pixels += int64_t{rect.right - rect.left} * (rect.bottom - rect.top);
    }

    void SetCursor(HCURSOR) override {}
    void SetPointer(POINT) override {}
    POINT GetPointer() override
    {
        POINT point;
        GetCursorPos(&point);
        return point;
    }
    void Beep() override {}
};

std::shared_ptr<DisplayBackEnd>& Current()
{
    static std::shared_ptr<DisplayBackEnd> display = CreateMemoryDisplay();
    return display;
}

// The windows of the desktop from the bottom up, with their pixels. The area's corner comes to (0, 0) of the target.
void Compose(Surface& target, const RECT& area)
{
    std::vector<std::pair<HWND, RECT>> windows;
    {
        const TreeLock lock;
        for (const Window* window = TopLevels().bottom; window; window = window->higher)
            if (window->IsVisible() && !(window->style & WS_MINIMIZE))
                windows.emplace_back(window->handle, window->rect);
    }
    const std::lock_guard guard(target.Lock());
    const COLORREF desktop = GetSysColor(COLOR_DESKTOP);
    const uint32_t background = GetRValue(desktop) << 16 | GetGValue(desktop) << 8 | GetBValue(desktop);
    for (int y = 0; y < target.Height(); ++y)
        std::fill_n(target.Pixels(y), target.Width(), background);
    for (const auto& [window, rect] : windows) {
        const RECT visible = Intersection(rect, area);
        if (!IsRectEmpty(visible))
            ReadWindowPicture(window, Moved(visible, -rect.left, -rect.top), target.Pixels(visible.top - area.top) + visible.left - area.left,
                              target.Stride());
    }
}

} // namespace

std::shared_ptr<DisplayBackEnd> CreateMemoryDisplay()
{
    SetScreenComposer(Compose);
    return std::make_shared<MemoryDisplay>();
}

void SetDisplay(std::shared_ptr<DisplayBackEnd> display)
{
    Current() = display ? std::move(display) : CreateMemoryDisplay();
}

DisplayBackEnd& GetDisplay()
{
    return *Current();
}

bool Screenshot(HWND handle, const std::string& file)
{
    RECT rect = {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
    if (handle && !GetWindowRect(handle, &rect))
        return false;
    Surface picture(rect.right - rect.left, rect.bottom - rect.top);
    if (!handle) {
        Compose(picture, picture.Rect());
        return SavePng(picture, picture.Rect(), file);
    }
    const HWND root = GetAncestor(handle, GA_ROOT);
    RECT corner;
    GetWindowRect(root, &corner);
    const RECT inside = Intersection(Moved(rect, -corner.left, -corner.top),
                                     {0, 0, corner.right - corner.left, corner.bottom - corner.top});
    if (IsRectEmpty(inside))
        return false;
    const RECT place = Moved(inside, corner.left - rect.left, corner.top - rect.top);
    ReadWindowPicture(root, inside, picture.Pixels(place.top) + place.left, picture.Stride());
    return SavePng(picture, picture.Rect(), file);
}

PresentCount TakePresentCount()
{
    const std::lock_guard guard(countLock);
    return std::exchange(presented, {});
}

} // namespace platform
