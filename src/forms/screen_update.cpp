#include "forms/screen_update.h"

#include "forms/form.h"

#include <algorithm>

namespace client {

void C_Client__ScreenUpdate::FlushUpdates()
{
    // A form that comes unasked behind the dialog in which the user is does not count: he goes on where he was before
    // that. With a dialog that comes together with it, he has to do with both.
    const auto countsAsVisited = [together = mShows](const C_Client__Form& form) {
        const C_Client__Controller& controller = form.GetOwnerController();
        const int32_t dialog = controller.GetOpenDialogs().GetCurrentDialogId();
        return dialog == -1 || dialog == form.GetId() || controller.GetConnection().GetRules().mbIsAwaited ||
               std::ranges::count(together, dialog, &S_Show::formId) > 0;
    };
    while (!mShows.empty()) {
        const S_Show show = mShows.front();
        mShows.pop_front();
        C_Client__Form* form = GetItems().LookupById(show.formId);
        if (!form)
            continue;
        form->ShowFormWindow(show.command);
        // A form that is shown without activation, or minimised, must not take the focus.
        if (show.command == SW_SHOWNOACTIVATE || show.command == SW_SHOWMINNOACTIVE)
            continue;
        if (countsAsVisited(*form))
            form->NoteVisit();
        SetForegroundWindow(form->GetFormWindow()->m_hWnd);
    }
}

void C_Client__ScreenUpdate::QueueRedraw(int32_t elementId)
{
    // A new form adds its elements in ascending order, each several times, so the end is looked at first.
    if (mRedraws.empty() || mRedraws.back() < elementId)
        mRedraws.push_back(elementId);
    else if (mRedraws.back() != elementId)
        if (const auto place = std::ranges::lower_bound(mRedraws, elementId); *place != elementId)
            mRedraws.insert(place, elementId);
}

void C_Client__ScreenUpdate::NotifyAll(bool force)
{
    for (int32_t i = 0; i < GetItems().GetCount(); ++i)
        GetItems()[i]->ResumeRedraw(force, true);
    for (const int32_t id : std::exchange(mRedraws, {})) {
        if (C_Client__Element* element = FindItem(id); element && !element->IsDetached())
            element->Redraw();
    }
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
