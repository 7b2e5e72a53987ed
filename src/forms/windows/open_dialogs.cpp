#include "forms/windows/open_dialogs.h"

#include "forms/controller.h"
#include "forms/form.h"
#include "forms/in_sight.h"
#include "forms/windows/frame_form.h"

#include "platform/dialog/dialog.h"

#include <algorithm>

namespace client {

// --- Forms ----------------------------------------------------------------------------------------------------------

void C_OpenDialogs::RemoveModalForm(int32_t formId)
{
    std::erase(mModalForms, formId);
}

void C_OpenDialogs::UpdateModalFadeOverlays()
{
    const int32_t dialog = GetCurrentDialogId();
    for (C_Client__Form* form : mController.GetForms()) {
        if (auto* frame = dynamic_cast<C_Fe_Maske*>(form))
            frame->SetModalFadeOverlay(dialog != -1 && dialog != form->GetId());
    }
}

void C_OpenDialogs::DisableFormInputExcept(int32_t formId)
{
    for (C_Client__Form* form : mController.GetForms())
        form->SetTakesInput(formId == form->GetTopId() || formId == form->GetId());
}

int32_t C_OpenDialogs::ActivateCurrentDialog()
{
    const int32_t id = GetCurrentDialogId();
    if (mbActivating)
        return id;
    const I_MainFrame* frame = mController.GetMainFrame();
    if (!frame || !frame->HasWindow() || !frame->GetClientName().IsEmpty() || IsSpecialDialogShown() || ModalDialog()) {
        // A dialog of the client is open and must stay in front of all forms, including new ones. The one of a lost
        // connection lets the user go on in them, so it must not take the keyboard from the form to which he returns.
        const bool isChoosing = ModalDialog() && !IsSpecialDialogShown(); // such as a file dialog
        const bool formsWait = GetSpecialDialog() || isChoosing;
        if (formsWait)
            DisableFormInputExcept(-1);
        RestoreFormZOrder();
        if (formsWait)
            BringSpecialDialogToTop();
        return id;
    }
    mbActivating = true;
    C_Client__Form* dialog = nullptr;
    if (id == -1) {
        for (C_Client__Form* form : mController.GetForms())
            form->SetTakesInput(true);
    } else {
        DisableFormInputExcept(id);
        RestoreFormZOrder();
        dialog = mController.FindForm(id);
    }
    const CWnd* window = dialog ? dialog->GetFormWindow() : nullptr;
    const bool isInTool = window && platform::GetWindow(GetActiveWindow(), GW_OWNER) == window->m_hWnd;
    if (window && window->m_hWnd && window->IsIconic())
        dialog->ShowFormWindow(SW_RESTORE); // this is the only form that can be used, so the user must see it
    else if (window && window->m_hWnd && !isInTool)
        SetActiveWindow(window->m_hWnd);
    mbActivating = false;
    return id != -1 && !dialog ? -1 : id;
}

void C_OpenDialogs::RestoreFormZOrder()
{
    for (const int32_t id : mModalForms) {
        const C_Client__Form* form = mController.FindForm(id);
        const CWnd* window = form ? form->GetFormWindow() : nullptr;
        if (window && window->m_hWnd && IsWindowVisible(window->m_hWnd))
            SetWindowPos(window->m_hWnd, HWND_TOP, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE);
    }
    if (!mModalForms.empty())
        BringSpecialDialogToTop();
}

void C_OpenDialogs::ActivateFormWindow(const C_Client__Form* form)
{
    if (IsSpecialDialogShown() || ModalDialog()) {
        BringSpecialDialogToTop();
        return;
    }
    if (GetCurrentDialogId() != -1)
        return;
    const CWnd* frame = form ? form->GetFormWindow() : nullptr;
    const HWND latest = frame ? frame->m_hWnd : 0;
    const HWND window = IsWindowVisible(mPreferredWindow) ? mPreferredWindow : latest;
    if (!window || !IsWindowVisible(window))
        return;
    const C_Client__Element* wanted = form ? form->GetFocusElement() : nullptr;
    const int32_t wantedId = wanted ? wanted->GetId() : -1;
    EnableWindow(window, TRUE);
    if (platform::GetActiveWindow() != GetAncestor(window, GA_ROOT)) {
        SetActiveWindow(window);
        SetForegroundWindow(window);
        BringWindowToTop(window);
    }
    // The window around the control gives the focus to the element that had it before, although the server may have
    // chosen another one meanwhile.
    C_Client__Element* element = mController.FindElement(wantedId);
    const bool isInFront = element && GetAncestor(element->GetHwnd(), GA_ROOT) == platform::GetActiveWindow();
    if (isInFront && IsInSight(*element) && element->IsInsideEnabled() &&
        element->GetForm()->GetFocusElement() != element)
        element->SetFocus(false);
}

// --- Questions ------------------------------------------------------------------------------------------------------

C_Client__SpecialDialog* C_OpenDialogs::ShowSpecialDialog(const C_StringU& name, HWND former,
                                                          const std::function<C_Client__SpecialDialog*()>& show)
{
    mPreferredWindow = former;
    DisableFormInputExcept(-1);
    mController.GetMainFrame()->SetClientName(name);
    C_Client__SpecialDialog* dialog = show();
    if (dialog) // a message box lies above the error dialog
        mSpecialDialogs.insert(dialog->IsMessageBox() ? mSpecialDialogs.end() : mSpecialDialogs.begin(), dialog);
    else
        ReturnFromSpecialDialog();
    return dialog;
}

bool C_OpenDialogs::HideEndedDialog()
{
    const auto place = std::ranges::find_if(mSpecialDialogs, &C_Client__SpecialDialog::HasEnded);
    if (place == mSpecialDialogs.end())
        return false;
    C_Client__SpecialDialog* dialog = *place;
    mSpecialDialogs.erase(place);
    ReturnFromSpecialDialog();
    dialog->ShowWindow(SW_HIDE); // hidden only now; before, the focus would go to a form that is still disabled
    return true;
}

// Activates the forms again, or the question that was open before.
void C_OpenDialogs::ReturnFromSpecialDialog()
{
    mController.GetMainFrame()->ClearClientName();
    if (mSpecialDialogs.empty()) {
        for (C_Client__Form* form : mController.GetForms())
            form->SetTakesInput(true);
        ActivateCurrentDialog();
        ActivateFormWindow(mController.GetCurrentForm());
    } else {
        DisableFormInputExcept(-1);
        BringSpecialDialogToTop();
    }
    mPreferredWindow = 0; // from now on a closing form activates the window that the user had last
}

void C_OpenDialogs::CloseSpecialDialogs()
{
    for (C_Client__SpecialDialog* dialog : std::exchange(mSpecialDialogs, {}))
        dialog->DestroyWindow();
}

bool C_OpenDialogs::IsSpecialDialogShown() const
{
    const CWnd* breakdown = mController.GetMainFrame()->GetBreakdownDialog();
    return GetSpecialDialog() || (breakdown && breakdown->m_hWnd);
}

void C_OpenDialogs::BringSpecialDialogToTop()
{
    C_Client__SpecialDialog* const question = GetSpecialDialog();
    if (const HWND own = question ? 0 : ModalDialog()) { // such as a file dialog
        BringWindowToTop(own);
        if (!IsChild(own, platform::GetFocus()))
            platform::SetFocus(own);
        return;
    }
    CWnd* dialog = question ? static_cast<CWnd*>(question) : mController.GetMainFrame()->GetBreakdownDialog();
    if (!dialog || !IsWindowVisible(dialog->m_hWnd) || (question && question->HasEnded()))
        return;
    BringWindowToTop(dialog->m_hWnd);
    dialog->SetFocus();
}

} // namespace client
