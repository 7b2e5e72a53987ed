#include "forms/screen_update.h"

#include "forms/form.h"

namespace client {

void C_Client__ScreenUpdate::FlushUpdates()
{
    while (!mShows.empty()) {
        const S_Show show = mShows.front();
        mShows.pop_front();
        C_Client__Form* form = GetItems().LookupById(show.formId);
        if (!form)
            continue;
        form->ShowFormWindow(show.command);
        // A form that only works takes the keyboard from nobody.
        if (show.command != SW_SHOWNOACTIVATE)
            SetForegroundWindow(form->GetFormWindow()->m_hWnd);
    }
}

void C_Client__ScreenUpdate::ForgetRedraw(C_Client__Element* element)
{
    if (mRedraws.LookupById(element->GetId()) == element)
        mRedraws.TakeById(element->GetId());
}

void C_Client__ScreenUpdate::NotifyAll(bool force)
{
    for (int32_t i = 0; i < GetItems().GetCount(); ++i)
        GetItems()[i]->ResumeRedraw(force, true);
    const T_IdList<C_Client__Element> due = std::exchange(mRedraws, {});
    for (C_Client__Element* element : due)
        element->Redraw();
}

void C_Client__ScreenUpdate::UnlockItem(C_Client__Element& element)
{
    const HWND window = element.GetHwnd();
    if (!window || element.Is(kColumn))
        return;
    RECT rect;
    platform::GetWindowRect(window, &rect);
    const HWND parent = platform::GetParent(window);
    MapWindowPoints(0, parent ? parent : window, &rect);
    platform::InvalidateRect(parent ? parent : window, &rect, TRUE);
    platform::RedrawWindow(window, nullptr, 0,
                           RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN | RDW_UPDATENOW | RDW_FRAME);
}

} // namespace client
