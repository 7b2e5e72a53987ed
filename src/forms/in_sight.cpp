/*
 * Scrolls the panels around an element, from the innermost outwards, until the wanted part is
 * seen. The other ways in pass the whole window as that part.
 */
#include "forms/in_sight.h"

#include "forms/panel_base.h"

namespace client {

void Reveal(const C_Client__Element& element)
{
    RECT rect;
    if (GetWindowRect(element.GetHwnd(), &rect))
        Reveal(element, {0, 0, rect.right - rect.left, rect.bottom - rect.top});
}

void Reveal(const C_Client__Element& element, const RECT& part)
{
    // The window's place is taken anew for each panel, because scrolling an inner one moves the
    // element.
    for (C_Client__PanelBase* panel = element.GetParentElement(); panel; panel = panel->GetParentElement()) {
        const I_Client__PanelWndAccessor* view = panel->GetAccessor();
        RECT now;
        if (!view || !GetWindowRect(element.GetHwnd(), &now))
            continue;
        RECT rect = part;
        OffsetRect(&rect, now.left, now.top);
        MapWindowPoints(0, view->GetPanelWindow(), &rect);
        const SIZE size = view->GetPanelClientSize();
        // With a client width of 100, a part from 120 to 150 scrolls by 50, and one from 10 to 200
        // by 10, to its beginning.
        const int x = std::min<int>(std::max<int>(rect.right - size.cx, 0), rect.left);
        const int y = std::min<int>(std::max<int>(rect.bottom - size.cy, 0), rect.top);
        const POINT position = view->GetPanelScrollPosition();
        if (x || y)
            panel->ScrollTo(position.x + x, position.y + y);
    }
}

void RevealAfterBar(HWND next)
{
    const C_Client__Element* element = FindElementAround(next);
    if (element && GetKeyState(VK_LBUTTON) >= 0)
        Reveal(*element);
}

} // namespace client
