#include "forms/in_sight.h"

#include "forms/form.h"
#include "forms/panel_base.h"
#include "forms/window_owners.h"

namespace client {

// Whether `window` can take keys. A window inside an element, such as that of an ActiveX component, does not know
// whether the element is disabled.
static bool TakesKeys(HWND window)
{
    const C_Client__Element* element = FindElementAround(window);
    return IsWindowVisible(window) && IsWindowEnabled(window) &&
           (!element || (element->IsInsideEnabled() && IsNodeUsable(*element)));
}

void MoveFocusWithField(const C_Client__Form* current)
{
    if (const HWND pressed = GetCapture(); pressed && !IsWindowVisible(pressed))
        ReleaseCapture(); // a hidden scroll bar would go on scrolling
    const HWND focus = GetFocus();
    const CWnd* window = current ? current->GetFormWindow() : nullptr;
    const C_Client__Element* element = FindElementAround(focus);
    // When the field or search box that had the focus is removed, the surrounding program may have no other window for
    // it.
    const bool isFree = !focus || (!element && window && IsChild(focus, window->m_hWnd));
    if (isFree && window && IsWindowVisible(window->m_hWnd) &&
        GetActiveWindow() == GetAncestor(window->m_hWnd, GA_ROOT))
        platform::SetFocus(window->m_hWnd);
    C_Client__Form* form = element ? element->GetForm() : nullptr;
    const CWnd* frame = form ? form->GetFormWindow() : nullptr;
    if (!frame || !frame->IsWindowVisible())
        return;
    const C_Client__Element* field = form->GetFocusElement();
    // A tab takes the focus itself.
    const bool waitsForField = field && !field->Is(kTabPage) && IsChild(focus, field->GetHwnd());
    HWND place = waitsForField && TakesKeys(field->GetHwnd()) ? field->GetHwnd() : focus;
    while (place && !TakesKeys(place))
        place = platform::GetParent(place);
    if (!place || place == focus)
        return;
    platform::SetFocus(place);
    form->CommitFocusedValue(true); // sends the field's value even when nothing else asks for it
    // A form of another process may have had the focus; that process learns only here that it has lost it.
    if (const C_Client__Element* now = FindElementAround(place))
        form->GetOwnerController().GetMainFrame()->OnElementFocused(now->GetId());
}

void Reveal(const C_Client__Element& element)
{
    RECT rect;
    if (GetWindowRect(element.GetHwnd(), &rect))
        Reveal(element, {0, 0, rect.right - rect.left, rect.bottom - rect.top});
}

void Reveal(const C_Client__Element& element, const RECT& part)
{
    for (C_Client__PanelBase* panel = element.GetParentElement(); panel; panel = panel->GetParentElement()) {
        const I_Client__PanelWndAccessor* view = panel->GetAccessor();
        RECT now;
        if (!view || !GetWindowRect(element.GetHwnd(), &now))
            continue;
        RECT rect = part;
        OffsetRect(&rect, now.left, now.top);
        MapWindowPoints(0, view->GetPanelWindow(), &rect);
        const SIZE size = view->GetPanelClientSize();
        const int x = std::min<int>(std::max<int>(rect.right - size.cx, 0), rect.left);
        const int y = std::min<int>(std::max<int>(rect.bottom - size.cy, 0), rect.top);
        const POINT position = view->GetPanelScrollPosition();
        if (x || y)
            panel->ScrollTo(position.x + x, position.y + y);
    }
}

// Where the server has led the user in this exchange.
static thread_local int32_t waiting = -1;

void RevealAfterLayout(const C_Client__Element& element)
{
    waiting = element.GetId();
}

void RevealWaiting(const C_Client__Controller& controller)
{
    if (const C_Client__Element* element = controller.FindElement(std::exchange(waiting, -1)))
        Reveal(*element);
}

} // namespace client
