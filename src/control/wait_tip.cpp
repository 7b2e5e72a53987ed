#include "control/wait_tip.h"

#include "forms/form.h"
#include "forms/windows/form_tooltip.h"
#include "gui/lengths.h"

namespace client {

void C_WaitTip::Show(const C_StringU& text)
{
    constexpr WidgetLength kMargin{20};
    C_Client__Form* form = mController.GetCurrentForm();
    if ((IsShown() && text == mText) || mController.GetMainFrame()->GetBreakdownDialog() || !form ||
        !form->GetFormWindow() || !form->GetToolTip())
        return;
    mForm = form->GetId();
    mText = text;
    RECT place;
    platform::GetWindowRect(form->GetFormWindow()->m_hWnd, &place);
    form->GetToolTip()->ShowTipAt(text, {place.left + kMargin, place.top + kMargin}, true);
}

void C_WaitTip::Hide()
{
    if (C_Client__Form* form = mController.FindForm(std::exchange(mForm, -1)))
        form->GetToolTip()->Hide();
}

} // namespace client
