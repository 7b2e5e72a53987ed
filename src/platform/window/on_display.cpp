// Informs the display about everything of a top-level window except its pixels.
#include "platform/window/keep_with.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

namespace platform {

namespace {

DisplayWindowKind DisplayKind(const Window& window)
{
    if (window.exStyle & WS_EX_LAYERED)
        return DisplayWindowKind::Layered;
    return IsPassive(&window) ? DisplayWindowKind::Popup : DisplayWindowKind::Normal;
}

const Window* OwnerOnDisplay(const Window& window)
{
    return FindWindowObject(window.owner ? window.owner : window.top->keptWith);
}

WindowTraits TraitsOf(const Window& window)
{
    WindowTraits traits;
    traits.topmost = window.exStyle & WS_EX_TOPMOST;
    traits.tool = window.exStyle & WS_EX_TOOLWINDOW;
    traits.sizable = window.style & WS_THICKFRAME;
    traits.passive = IsPassive(&window);
    traits.group = window.queue->threadId;
    traits.modal = window.top->keptWith != 0;
    const Window* const owner = OwnerOnDisplay(window);
    // All windows of the thread wait for the first modal one, and that one waits for the next.
    traits.modalForGroup =
        traits.modal && owner && owner->queue == window.queue && !(owner->top && owner->top->keptWith);
    // What lies above a modal window belongs to that one alone. Managers would otherwise take the two for modal above
    // each other, and lead back from the upper one.
    for (const Window* next = owner; next && next->top; next = OwnerOnDisplay(*next))
        if (next->top->keptWith)
            traits.group = 0;
    traits.letsMouseThrough = LetsMouseThrough(&window);
    return traits;
}

} // namespace

ShownState StateOf(const Window* window)
{
    return window->style & WS_MINIMIZE   ? ShownState::Minimised
           : window->style & WS_MAXIMIZE ? ShownState::Maximised
                                         : ShownState::Normal;
}

// All that the display needs is copied first, since the lock is never held over a call to it.
void CreateOnDisplay(HWND handle)
{
    DisplayWindowKind kind;
    WindowTraits traits;
    HWND owner = 0;
    HWND above = 0;
    RECT place;
    std::u16string title;
    HICON icon = 0;
    bool visible = false;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window || !window->IsTopLevel())
            return;
        window->top->shownPlace = window->rect;
        kind = DisplayKind(*window);
        traits = TraitsOf(*window);
        owner = window->owner ? window->owner : window->top->keptWith;
        above = window->higher ? window->higher->handle : 0;
        place = window->rect;
        title = window->text;
        icon = window->top->bigIcon ? window->top->bigIcon : window->windowClass->icon;
        visible = window->IsVisible();
    }
    DisplayBackEnd& display = GetDisplay();
    display.Create(handle, kind, owner, place);
    display.SetTraits(handle, traits);
    if (above)
        display.Restack(handle, above);
    if (!title.empty())
        display.SetTitle(handle, title);
    if (icon)
        display.SetIcon(handle, icon);
    ReportState(handle);
    if (visible)
        display.Show(handle, true);
}

void KeepWith(HWND dialog, HWND other)
{
    HWND owner = other;
    {
        const TreeLock lock;
        Window* const window = FindWindowObject(dialog);
        if (!window || !window->top || window->top->keptWith == other)
            return;
        // In a circle, no window could be the lowest.
        for (const Window* next = FindWindowObject(other); next; next = OwnerOnDisplay(*next))
            if (next == window || !next->top)
                return;
        window->top->keptWith = other;
        if (window->owner)
            owner = window->owner;
    }
    GetDisplay().SetOwner(dialog, owner);
    UpdateTraits(dialog);
}

void UpdateTraits(HWND handle)
{
    WindowTraits traits;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window || !window->IsTopLevel())
            return;
        traits = TraitsOf(*window);
    }
    GetDisplay().SetTraits(handle, traits);
}

void ReportPlace(HWND handle)
{
    RECT place;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window || !window->top || window->rect == window->top->shownPlace)
            return;
        place = window->top->shownPlace = window->rect;
        window->top->followsPlace = false;
    }
    GetDisplay().Place(handle, place);
}

void ReportState(HWND handle)
{
    ShownState state;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window || !window->top || StateOf(window) == window->top->shownState)
            return;
        state = window->top->shownState = StateOf(window);
        window->top->followsState = false;
    }
    GetDisplay().SetState(handle, state);
}

} // namespace platform
