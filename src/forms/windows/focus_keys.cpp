// Keys that lead the user through a form: underlined letters, Tab and the arrows.
#include "forms/containers/process_panel.h"
#include "forms/hosted_tab.h"
#include "forms/in_sight.h"
#include "forms/tab_handling.h"
#include "forms/window_owners.h"
#include "forms/windows/form_base.h"

#include "base/process/input_state.h"
#include "base/text/character_maps.h"
#include "gui/menu_bar.h"

#include "platform/window/key_use.h"
#include "platform/window/underlined.h"

namespace client {

// --- Underlined letters ---------------------------------------------------------------------------------------------

// Finds the first element of the panel, or else of those in it, that fits and that the user can reach.
template <class Fits> static C_Client__Element* FindReachable(const C_Client__PanelBase& panel, Fits fits)
{
    for (C_Client__Element* child : panel.GetChildren()) {
        if (fits(*child) && child->IsInsideEnabled() && IsWindowVisible(child->GetHwnd()))
            return child;
    }
    for (C_Client__Element* child : panel.GetChildren()) {
        const C_Client__PanelBase* const inner = child->AsPanel();
        if (C_Client__Element* found = inner ? FindReachable(*inner, fits) : nullptr)
            return found;
    }
    return nullptr;
}

C_Fe__Hotkey* C_Fe_FormBase::FindHotkey(char16_t key, const C_Client__PanelBase& panel)
{
    return dynamic_cast<C_Fe__Hotkey*>(FindReachable(panel, [key](C_Client__Element& element) {
        const auto* hotkey = dynamic_cast<const C_Fe__Hotkey*>(&element);
        return hotkey && hotkey->GetKey() == key;
    }));
}

// Keys also lead to what is out of sight.
static bool LeadTo(C_Client__Element& element)
{
    Reveal(element);
    return element.SetFocus(false);
}

bool C_Fe_FormBase::ArmHotkey(char16_t key, C_Client__PanelBase* panel)
{
    if (mPendingShortcut || !GetRootPanel())
        return false;
    C_Fe__Hotkey* hotkey = panel ? FindHotkey(key, *panel) : nullptr;
    if (!hotkey)
        hotkey = FindHotkey(key, *GetRootPanel());
    if (!hotkey)
        return false;
    C_Client__Element& element = hotkey->GetHotkeyElement();
    mPendingHotkeyId = element.GetId();
    if (!element.IsFocusable())
        return false;
    LeadTo(element);
    if (platform::GetFocus() != element.GetHwnd())
        element.SetFocus(false);
    return true;
}

bool C_Fe_FormBase::ExecutePendingHotkey()
{
    const int32_t id = std::exchange(mPendingHotkeyId, -1);
    auto* hotkey = dynamic_cast<C_Fe__Hotkey*>(id == -1 ? nullptr : GetOwnerController().FindElement(id));
    if (hotkey)
        hotkey->Execute();
    return hotkey;
}

// Alt with an underlined letter.
bool C_Fe_FormBase::HandleHotkey(const MSG& message)
{
    if (message.message == WM_KEYUP || message.message == WM_SYSKEYUP) {
        ExecutePendingHotkey();
        return false;
    }
    if (message.message != WM_SYSCHAR || IsCtrlDown() || !GetRootPanel())
        return false;
    for (const char16_t letter : platform::LettersOf(message)) {
        const char16_t key = ToUpperW(letter);
        ArmHotkey(key, GetFocusElement() ? GetFocusElement()->GetParentElement() : nullptr);
        if (mPendingHotkeyId != -1)
            return true;
        // Menus go before toolbars and labels. The window opens its own menu itself.
        if (HasWindowMenu() && std::ranges::any_of(GetMenuItems(), [key](const auto& item) {
                return platform::UnderlinedLetter(item->caption.GetView()) == key;
            }))
            return false;
        if (!HasWindowMenu() &&
            std::ranges::any_of(FindMenuBars(), [=](auto* bar) { return bar->OpenByLetter(letter); }))
            return true;
        if (ArmBand(key) || FollowLabel(key))
            return true;
    }
    return false;
}

// A button in a toolbar or ribbon.
bool C_Fe_FormBase::ArmBand(char16_t key)
{
    const C_Client__Element* const band = FindReachable(*GetRootPanel(), [key](C_Client__Element& element) {
        auto* hotkey = dynamic_cast<C_Fe__Hotkey*>(&element);
        return hotkey && hotkey->TakesKey(key);
    });
    mPendingHotkeyId = band && !mPendingShortcut ? band->GetId() : -1;
    return mPendingHotkeyId != -1;
}

// The underlined letter of a label leads to the element behind it.
bool C_Fe_FormBase::FollowLabel(char16_t key)
{
    C_Client__Element* const label = FindReachable(*GetRootPanel(), [key](const C_Client__Element& element) {
        return platform::UnderlinedLetter(element.GetLabelText().GetView()) == key;
    });
    C_Client__Element* const next = label ? NextTabStop(*label) : nullptr;
    return next && LeadTo(*next);
}

// --- Tab and arrows -------------------------------------------------------------------------------------------------

bool C_Fe_FormBase::HandleTabKey(HWND window, bool send)
{
    const C_Client__Element* element = FindOwnerOfWindow(window);
    if (element && element->Is(kEditsText) && !IsCtrlDown())
        return false;
    // An editor in a table is no element, so its window is asked first.
    const auto* keeper = dynamic_cast<const C_Fe__GetHandleTab*>(CWnd::FromHandlePermanent(window));
    if (!keeper)
        keeper =
            dynamic_cast<const C_Fe__GetHandleTab*>(element ? element : FindOwnerOfWindow(platform::GetParent(window)));
    if (keeper && (IsCtrlDown() ? keeper->KeepsCtrlTab() : !keeper->LeavesWithTab()))
        return false;
    const CWnd* frame = GetFormWindow();
    if (send && frame)
        frame->SendMessage(WM_CHAR, VK_TAB, 0);
    return true;
}

static bool LiesBehind(const C_Client__Element& next, C_Client__Element& from, bool backwards)
{
    return C_Client__PanelBase::FindBySteps(
        from,
        [backwards](C_Client__Element& step) {
            return backwards ? C_Client__PanelBase::FindPrevious(step, TabFilter::TabStops)
                             : C_Client__PanelBase::FindNext(step, TabFilter::TabStops);
        },
        [&](const C_Client__Element& element) { return &element == &next || &element == &from; });
}

// Moves the focus out of a form that a panel of another process shows, behind that panel. False: there is no such
// panel.
static bool LeaveForm(HWND window, bool backwards)
{
    while (window && GetWindowThreadProcessId(window, nullptr) == GetCurrentThreadId())
        window = GetWindowLong(window, GWL_STYLE) & WS_CHILD ? platform::GetParent(window) : 0;
    return window && platform::PostMessage(window, kTabLeavesMessage, backwards, 0);
}

// Moves the focus into the form of another process that the element shows. False: it shows none.
static bool EnterForm(C_Client__Element& element, bool backwards)
{
    const bool hosts = element.HasStyle(kHostsWindow) || dynamic_cast<C_Feme_MPFPanel*>(&element);
    const HWND hosted = element.AsPanel() && hosts ? platform::GetWindow(element.GetHwnd(), GW_CHILD) : 0;
    if (!hosted || GetWindowThreadProcessId(hosted, nullptr) == GetCurrentThreadId())
        return false;
    element.OnFocusChange(nullptr);
    platform::SetFocus(hosted); // otherwise the next letters would go to the field that was left
    return platform::PostMessage(hosted, kTabEntersMessage, backwards, 0);
}

void C_Fe_FormBase::MoveFocusByTab(bool backwards)
{
    C_Client__Element* from = GetFocusElement();
    if (!from)
        from = GetRootPanel();
    if (!from)
        return;
    C_Client__Element* next = backwards ? PreviousTabStop(*from) : NextTabStop(*from);
    if ((!next || !LiesBehind(*next, *from, backwards)) && LeaveForm(GetFormWindow()->m_hWnd, backwards))
        return;
    if (!next)
        return;
    Reveal(*next);
    if (!EnterForm(*next, backwards))
        next->SetFocus(false);
}

bool C_Fe_FormBase::MoveFocusInRadioGroup(UINT key)
{
    C_Client__Element* radio = GetFocusElement();
    if (!radio || !radio->Is(kRadioButton) || key < VK_LEFT || key > VK_DOWN)
        return false;
    const bool backwards = key == VK_LEFT || key == VK_UP;
    C_Client__Element* next = backwards ? PreviousInRadioGroup(*radio) : NextInRadioGroup(*radio);
    if (!next || next == radio)
        return false;
    platform::UseKey();
    return LeadTo(*next);
}

} // namespace client
