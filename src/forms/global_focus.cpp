#include "forms/global_focus.h"

#include "forms/element_factory.h"
#include "forms/form.h"
#include "forms/in_sight.h"
#include "forms/table_keys.h"
#include "forms/window_owners.h"

namespace client {

void C_Client__GlobalFocus::EditWanted()
{
    const auto [id, selection] = std::exchange(mWanted, {});
    I_TableKeys* const table = TableKeysOf(mFactory.FindElement(id));
    if (table && selection.table == id)
        table->ApplyPendingFocus(selection.start, selection.end);
    else if (table)
        table->ApplyPendingFocus(-1, -1);
}

void C_Client__GlobalFocus::OnInput(const MSG& message)
{
    const C_Client__Element* const table = mFactory.FindElement(mWanted.table);
    if (message.message == WM_KEYDOWN ? message.wParam == VK_TAB : table && !IsInside(message.hwnd, *table))
        ForgetWanted();
}

void C_Client__GlobalFocus::RevealWanted()
{
    if (const C_Client__Element* element = mFactory.FindElement(std::exchange(mRevealed, -1)))
        Reveal(*element);
}

// --- Fields that are hidden or disabled -----------------------------------------------------------------------------

// Whether `window` can take keys. A window inside an element, such as that of an ActiveX component, does not know
// whether the element is disabled.
static bool TakesKeys(HWND window)
{
    const C_Client__Element* element = FindElementAround(window);
    return IsWindowVisible(window) && IsWindowEnabled(window) &&
           (!element || (element->IsInsideEnabled() && IsNodeUsable(*element)));
}

void C_Client__GlobalFocus::MoveWithField(const C_Client__Form* current)
{
    if (const HWND pressed = GetCapture(); pressed && !IsWindowVisible(pressed))
        ReleaseCapture(); // a hidden scroll bar would go on scrolling
    const HWND focus = GetFocus();
    const CWnd* window = current ? current->GetFormWindow() : nullptr;
    const C_Client__Element* element = FindElementAround(focus);
    // When the field or search box that had the focus is removed, the surrounding program may have no other window for
    // it. A form that waits for a dialog gets the focus later, and then gives it to its field.
    const bool isFree = !focus || (!element && window && IsChild(focus, window->m_hWnd));
    if (isFree && window && current->TakesInput() && IsWindowVisible(window->m_hWnd) &&
        GetActiveWindow() == GetAncestor(window->m_hWnd, GA_ROOT))
        platform::SetFocus(window->m_hWnd);
    C_Client__Form* form = element ? element->GetForm() : nullptr;
    const CWnd* frame = form ? form->GetFormWindow() : nullptr;
    if (!frame || !frame->IsWindowVisible())
        return;
    const C_Client__Element* field = form->GetFocusElement();
    // The field also follows a menu bar that was locked while it had the keyboard. A tab takes the focus itself, and so
    // does a bar while the user drags it.
    const bool isField = field && !field->Is(kTabPage) && TakesKeys(field->GetHwnd());
    const bool isInside = isField && IsChild(focus, field->GetHwnd()) && GetCapture() != focus;
    HWND place = isField && (isInside || !TakesKeys(focus)) ? field->GetHwnd() : focus;
    while (place && !TakesKeys(place))
        place = platform::GetParent(place);
    if (!place || place == focus)
        return;
    platform::SetFocus(place);
    form->CommitFocusedValue(); // sends the field's value even when nothing else asks for it
    // A form of another process may have had the focus; that process learns only here that it has lost it.
    if (const C_Client__Element* now = FindElementAround(place))
        form->GetOwnerController().GetMainFrame()->OnElementFocused(now->GetId());
}

} // namespace client
