/*
 * Judges each waiting press against a simulated focus, since the presses before it may not have
 * been processed yet. `IsInVain` first lets `IsOrder` judge with the receiver that the earlier
 * presses left behind, then `FollowKeyboard` moves the receiver along clicks and Tabs, and
 * `OpensMenu` looks at the result. This state carries over from press to press, so one object must
 * see the presses one by one and in their order.
 */
#include "control/impatience.h"

#include "forms/form.h"
#include "forms/table_keys.h"
#include "forms/window_owners.h"
#include "forms/windows/form_base.h"
#include "gui/menu_bar.h"

namespace client {

bool TakesTyping(HWND window)
{
    const C_Client__Element* element = FindElementAround(window);
    return element && (element->Is(kTakesText) || dynamic_cast<const I_TableKeys*>(element) ||
                       element->GetHwnd() != window); // an editor in a cell
}

C_Client__Element* FindNextTabStop(C_Client__Element* element, bool backwards)
{
    const bool hasNext = element && element != element->GetForm() && !dynamic_cast<const I_TableKeys*>(element);
    if (!hasNext)
        return nullptr;
    return backwards ? element->GetForm()->PreviousTabStop(*element) : element->GetForm()->NextTabStop(*element);
}

// Whether a click on the element may start something that cannot be undone.
static bool MayOrder(const C_Client__Element* element)
{
    // Only a leaf counts here: a container that never takes the focus is mere background, and a
    // click on it starts nothing.
    const bool isLeaf = element && element->GetContainerKind() == ContainerKind::None;
    return (isLeaf && element->Is(kNeverFocused)) || dynamic_cast<const C_Fe__Hotkey*>(element);
}

bool IsTab(const platform::DeedAhead& deed)
{
    return deed.key == VK_TAB && !deed.isCommand;
}

C_Impatience::C_Impatience()
    : mReceiver(FindElementAround(platform::GetFocus()))
    , mbIsText(TakesTyping(platform::GetFocus()))
{
}

void C_Impatience::FollowKeyboard(const platform::DeedAhead& deed)
{
    const bool isKey = deed.key != 0 && !deed.pressed;
    if (isKey && !IsTab(deed))
        return;
    mReceiver = isKey ? FindNextTabStop(mReceiver, deed.isWithShift) : FindElementAround(deed.pressed);
    // An unknown receiver counts as text from here on, so that plain keys sent to it are not taken
    // for orders.
    mbIsText = !mReceiver || TakesTyping(mReceiver->GetHwnd());
}

bool C_Impatience::IsOrder(const platform::DeedAhead& deed) const
{
    if (deed.pressed)
        return MayOrder(FindElementAround(deed.pressed));
    if (deed.key == 0 || IsTab(deed))
        return false;
    const bool pressesButton = deed.key == VK_RETURN || (deed.key == VK_SPACE && MayOrder(mReceiver));
    return deed.isCommand || (!mbIsText && (!mReceiver || pressesButton));
}

bool C_Impatience::OpensMenu(const platform::DeedAhead& deed) const
{
    if (deed.pressed)
        return deed.key == VK_RBUTTON || (mReceiver && dynamic_cast<const C_Gui__MenuBar*>(mReceiver->GetWindow()));
    C_Client__PanelBase* const panel = mReceiver ? mReceiver->GetForm()->GetRootPanel() : nullptr;
    const bool isOfButton = panel && C_Fe_FormBase::FindHotkey(static_cast<char16_t>(deed.key), *panel);
    return deed.key == VK_F10 || (deed.isWithAlt && !isOfButton);
}

bool C_Impatience::IsInVain(const platform::DeedAhead& deed)
{
    const bool isOrder = IsOrder(deed);
    // The exchange must run for taken presses too, as they may be the first of two orders. Return
    // pressed twice on a button: the first press stores true and passes, the second finds true and
    // is dropped if it is late or repeated.
    const bool isSecond = std::exchange(mbIsBehindOrder, isOrder) && isOrder;
    if (deed.isTaken)
        return false; // already processed: the focus is where this press has led
    // Must stand after `IsOrder`, which needs the receiver before this press, and before
    // `OpensMenu`, which needs the element just clicked.
    FollowKeyboard(deed);
    return (isSecond && (deed.isLate || deed.isRepeated)) || (deed.isLate && OpensMenu(deed));
}

} // namespace client
