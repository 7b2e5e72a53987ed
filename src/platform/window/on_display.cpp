// What the display hears of a top-level window besides its pixels.
#include "platform/window/tree.h"

namespace platform {

namespace {

// What this thread is making good; the display has done it.
struct Ahead
{
    HWND window = 0;
    std::optional<RECT> place;
};
thread_local Ahead gAhead;

DisplayWindowKind KindOf(const Window& window)
{
    if (window.exStyle & WS_EX_LAYERED)
        return DisplayWindowKind::Layered;
    return IsPassive(&window) ? DisplayWindowKind::Popup : DisplayWindowKind::Normal;
}

WindowManners MannersOf(const Window& window)
{
    constexpr DWORD kClickThrough = WS_EX_LAYERED | WS_EX_TRANSPARENT;
    WindowManners manners;
    manners.topmost = window.exStyle & WS_EX_TOPMOST;
    manners.tool = window.exStyle & WS_EX_TOOLWINDOW;
    manners.sizable = window.style & WS_THICKFRAME;
    manners.passive = IsPassive(&window);
    manners.letsMouseThrough = (window.exStyle & kClickThrough) == kClickThrough;
    return manners;
}

ShownState StateOf(DWORD style)
{
    return style & WS_MINIMIZE   ? ShownState::Minimised
           : style & WS_MAXIMIZE ? ShownState::Maximised
                                 : ShownState::Normal;
}

} // namespace

void IntroduceToDisplay(HWND handle)
{
    DisplayWindowKind kind;
    WindowManners manners;
    HWND owner = 0;
    HWND above = 0;
    RECT place;
    std::u16string title;
    HICON icon = 0;
    bool visible = false;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window || !window->IsTopLevel())
            return;
        kind = KindOf(*window);
        manners = MannersOf(*window);
        owner = window->owner;
        above = window->higher ? window->higher->handle : 0;
        place = window->rect;
        title = window->text;
        icon = window->top->bigIcon ? window->top->bigIcon : window->windowClass->icon;
        visible = window->IsVisible();
    }
    DisplayBackEnd& display = GetDisplay();
    display.Create(handle, kind, owner, place);
    display.SetManners(handle, manners);
    if (above)
        display.Restack(handle, above);
    if (!title.empty())
        display.SetTitle(handle, title);
    if (icon)
        display.SetIcon(handle, icon);
    if (visible)
        display.Show(handle, true);
}

void TellManners(HWND handle)
{
    WindowManners manners;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window || !window->IsTopLevel())
            return;
        manners = MannersOf(*window);
    }
    GetDisplay().SetManners(handle, manners);
}

void TellPlace(HWND handle, const RECT& place)
{
    if (gAhead.window != handle || (gAhead.place && *gAhead.place != place))
        GetDisplay().Place(handle, place);
}

void TellState(HWND handle, DWORD state)
{
    if (gAhead.window != handle)
        GetDisplay().SetState(handle, StateOf(state));
}

DisplayIsAhead::DisplayIsAhead(HWND window, const RECT* place)
{
    gAhead.window = window;
    if (place)
        gAhead.place = *place;
}

DisplayIsAhead::~DisplayIsAhead()
{
    gAhead = {};
}

} // namespace platform
