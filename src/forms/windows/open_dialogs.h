// Which window the user can work in: any form, or only the last modal one, or a question of the server, which lies
// above all forms.
#pragma once

#include "base/text/string_u.h"
#include "platform/framework/wnd.h"

#include <functional>
#include <vector>

namespace client {

class C_Client__Controller;
class C_Client__Form;

// A question of the server that is no form: a message box, or the error dialog.
class C_Client__SpecialDialog : public CWnd
{
public:
    virtual void EndWithResult(int32_t result) = 0; // as if the user had answered
    virtual bool HasEnded() const = 0;
    virtual const C_StringU& GetText() const = 0;
    virtual bool IsMessageBox() const { return false; }
};

class C_OpenDialogs
{
public:
    explicit C_OpenDialogs(C_Client__Controller& controller)
        : mController(controller)
    {
    }

    // --- Forms ---

    int32_t GetCurrentDialogId() const { return mModalForms.empty() ? -1 : mModalForms.back(); }
    // Lets the user work in the current dialog only, or in all forms when there is none.
    int32_t ActivateCurrentDialog();
    void AddModalForm(int32_t formId) { mModalForms.push_back(formId); }
    void RemoveModalForm(int32_t formId);
    void RestoreFormZOrder(); // modal forms lie over each other as they were opened
    void UpdateModalFadeOverlays();
    void ActivateFormWindow(const C_Client__Form* form);

    // --- Questions ---

    // `show` makes the window; when it can't, it returns null, and so does this function. `former` is activated again
    // after the answer.
    C_Client__SpecialDialog* ShowSpecialDialog(const C_StringU& name, HWND former,
                                               const std::function<C_Client__SpecialDialog*()>& show);
    // Hides the one that the user has answered. False: nothing was asked.
    bool HideEndedDialog();
    C_Client__SpecialDialog* GetSpecialDialog() const
    {
        return mSpecialDialogs.empty() ? nullptr : mSpecialDialogs.back();
    }
    bool IsSpecialDialogShown() const; // also when the client asks what to do without a connection
    const std::vector<C_Client__SpecialDialog*>& GetSpecialDialogs() const { return mSpecialDialogs; }
    void CloseSpecialDialogs(); // without an answer

private:
    void DisableFormInputExcept(int32_t formId);
    void BringSpecialDialogToTop();
    void ReturnFromSpecialDialog();

    C_Client__Controller& mController;
    std::vector<int32_t> mModalForms;
    std::vector<C_Client__SpecialDialog*> mSpecialDialogs; // the newest last; they delete themselves
    HWND mPreferredWindow = 0;                             // was active before the last question
    bool mbActivating = false;
};

} // namespace client
