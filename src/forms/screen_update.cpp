#include "forms/screen_update.h"

#include "forms/form.h"

namespace client {

void C_Client__ScreenUpdate::QueueWindowOperation(Operation operation, int32_t formId, int32_t argument)
{
    mQueue.push_back({operation, formId, argument});
}

void C_Client__ScreenUpdate::LockNewItems()
{
    for (C_Client__Form* form : GetItems()) {
        if (form->IsLocked())
            continue;
        form->SetLocked(true);
        QueueWindowOperation(Operation::Unlock, form->GetId());
    }
}

void C_Client__ScreenUpdate::FlushUpdates()
{
    while (!mQueue.empty()) {
        const S_Update update = mQueue.front();
        mQueue.pop_front();
        Run(update);
    }
}

void C_Client__ScreenUpdate::Run(const S_Update& update)
{
    if (update.operation == Operation::LayOutPanel) {
        if (auto* panel = dynamic_cast<C_Client__PanelBase*>(FindItemElement(update.argument)))
            panel->Relayout(false);
        return;
    }
    C_Client__Form* form = GetItems().LookupById(update.formId);
    if (!form)
        return;
    const CWnd* frame = form->GetFormWindow();
    const HWND window = frame ? frame->m_hWnd : 0;
    switch (update.operation) {
    case Operation::Show:
        form->ShowFormWindow(update.argument);
        // Whatever is seen now is painted now; a form that was hidden or minimised may wait.
        if (const int command = update.argument; command == SW_SHOWNORMAL ||
                                                 (command >= SW_SHOWMAXIMIZED && command <= SW_SHOW) ||
                                                 (command >= SW_SHOWNA && command <= SW_SHOWDEFAULT))
            Unlock(*form);
        SetForegroundWindow(window);
        break;
    case Operation::Foreground: SetForegroundWindow(window); break;
    case Operation::Unlock: Unlock(*form); break;
    case Operation::ToTop: BringWindowToTop(window); break;
    case Operation::LayOutPanel: break;
    }
}

void C_Client__ScreenUpdate::Unlock(C_Client__Form& form)
{
    form.SetLocked(false);
}

void C_Client__ScreenUpdate::ReleaseAll()
{
    FlushUpdates();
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

void C_Client__ScreenUpdate::RefreshAll()
{
    for (C_Client__Form* form : GetItems())
        form->SuspendRedrawForUpdate(form->GetFormFlags());
}

void C_Client__ScreenUpdate::UnlockItem(C_Client__Element& element)
{
    const int32_t type = element.GetTypeCode();
    const HWND window = element.GetHwnd();
    if (!window || type == COM_CreateSpalte || type == COM_CreateDBSpalte)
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
