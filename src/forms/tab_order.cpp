// How the Tab key goes through containers and the elements in them.

#include "forms/form.h"
#include "forms/in_sight.h"

namespace client {

namespace {

// A tab control is a stop before the elements in its page. So is a graph before its panels, and a table before the
// buttons in its cells.
bool IsBeforeContent(const C_Client__Element& element)
{
    const ContainerKind kind = element.GetContainerKind();
    return kind == ContainerKind::TabControl || kind == ContainerKind::Table || kind == ContainerKind::Other;
}

// The panel of a graph's node can only be used while the node is selected.
bool IsInUnselectedNode(const C_Client__Element& element)
{
    return element.GetContainerKind() == ContainerKind::WindowlessPanel && !IsWindowEnabled(element.GetHwnd());
}

// Pages behind the current one have hidden windows.
bool ShowsItself(const C_Client__Element& element)
{
    return element.IsShown() && (!element.Is(kTabPage) || GetWindowLong(element.GetHwnd(), GWL_STYLE) & WS_VISIBLE);
}

// Elements that count as one stop, whatever is in them.
bool IsLeaf(const C_Client__Element& element)
{
    return !element.AsPanel() || element.Is(kOneTabStop) || element.HasStyle(kHostsWindow);
}

bool IsAccepted(const C_Client__Element& element, TabFilter filter)
{
    if (filter == TabFilter::All)
        return true;
    if (!element.IsShown())
        return false;
    if (filter == TabFilter::Visible)
        return true;
    if (!element.IsInsideEnabled() ||
        (filter == TabFilter::TabStops && (element.HasStyle(kNoTabStop) || element.Is(kColumn))))
        return false;
    return !element.Is(kNoStopReadOnly) || !element.IsInsideReadOnly();
}

// Searches the children from that place on, in either direction, and the elements inside them.
C_Client__Element* FindFrom(const C_Client__PanelBase& container, int32_t index, int32_t step, TabFilter filter)
{
    const C_Client__PanelBase::Children& children = container.GetChildren();
    for (; index >= 0 && index < children.GetCount(); index += step) {
        C_Client__Element& child = *children[index];
        if (IsLeaf(child)) {
            C_Client__Element* last = nullptr;
            const C_Client__PanelBase* panel = step < 0 && IsBeforeContent(child) ? child.AsPanel() : nullptr;
            if (panel && (filter == TabFilter::All || ShowsItself(child)))
                last = FindFrom(*panel, panel->GetChildren().GetCount() - 1, step, filter);
            if (last || IsAccepted(child, filter))
                return last ? last : &child;
        } else if (filter == TabFilter::All || (ShowsItself(child) && !IsInUnselectedNode(child))) {
            const bool isStop = IsBeforeContent(child) && IsAccepted(child, filter);
            if (isStop && step > 0)
                return &child;
            const C_Client__PanelBase& panel = *child.AsPanel();
            if (C_Client__Element* found =
                    FindFrom(panel, step > 0 ? 0 : panel.GetChildren().GetCount() - 1, step, filter))
                return found;
            if (isStop)
                return &child;
        }
    }
    return nullptr;
}

C_Client__Element* FindFromEnd(const C_Client__PanelBase& container, int32_t step, TabFilter filter)
{
    return FindFrom(container, step > 0 ? 0 : container.GetChildren().GetCount() - 1, step, filter);
}

} // namespace

bool IsInSight(const C_Client__Element& element)
{
    const C_Client__Element* seen = &element;
    while (seen && ShowsItself(*seen))
        seen = seen->GetParentElement();
    return !seen;
}

bool MayComeInSight(const C_Client__Element& element)
{
    const C_Client__Element* shown = &element;
    while (shown && shown->IsShown())
        shown = shown->GetParentElement();
    return !shown;
}

bool IsNodeUsable(const C_Client__Element& element)
{
    const C_Client__Element* around = &element;
    while (around && !IsInUnselectedNode(*around))
        around = around->GetParentElement();
    return !around;
}

C_Client__Element* C_Client__PanelBase::FindFirst(const C_Client__PanelBase& container, TabFilter filter)
{
    return FindFromEnd(container, 1, filter);
}

C_Client__Element* C_Client__PanelBase::FindLast(const C_Client__PanelBase& container, TabFilter filter)
{
    return FindFromEnd(container, -1, filter);
}

C_Client__Element* C_Client__PanelBase::FindBeside(C_Client__Element& element, int32_t step, TabFilter filter)
{
    C_Client__Element* from = &element;
    if (step < 0 && (element.Is(kTabPage) || element.Is(kColumn)) && element.GetParentElement())
        from = element.GetParentElement(); // the tab has the focus for its page, and the table for its column
    if (const C_Client__PanelBase* panel = element.AsPanel(); panel && (step > 0 || !IsBeforeContent(*from))) {
        if (C_Client__Element* inside = FindFromEnd(*panel, step, filter))
            return inside;
    }
    for (C_Client__PanelBase* container = from->GetParentElement(); container;
         container = container->GetParentElement()) {
        if (C_Client__Element* found = FindFrom(*container, container->IndexOfChild(from) + step, step, filter))
            return found;
        if (container->mbTabWraps)
            return FindFromEnd(*container, step, filter);
        if (step < 0 && IsBeforeContent(*container) && IsAccepted(*container, filter))
            return container;
        from = container;
    }
    return nullptr;
}

C_Client__Element* C_Client__PanelBase::FindNext(C_Client__Element& element, TabFilter filter)
{
    return FindBeside(element, 1, filter);
}

C_Client__Element* C_Client__PanelBase::FindPrevious(C_Client__Element& element, TabFilter filter)
{
    return FindBeside(element, -1, filter);
}

void C_Client__PanelBase::FocusFirstChild()
{
    C_Client__Element* const first = FindFirst(*this, TabFilter::Usable);
    for (C_Client__Element* element = first; element;) {
        if (element->IsFocusable() && element->GetContainerKind() != ContainerKind::Graphic) {
            element->SetFocus(false);
            return;
        }
        element = FindNext(*element, TabFilter::Usable);
        if (element == first)
            return;
    }
}

} // namespace client
