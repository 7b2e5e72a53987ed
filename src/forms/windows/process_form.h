// The form that fills the frame of a parallel process, or that a process shows in an element of another process's form.
// That element may come later than this form, which waits for it out of sight.
#pragma once

#include "forms/windows/inner_form.h"

namespace client {

class C_Fe_MPFForm : public C_Fe_OCXForm
{
public:
    using C_Fe_OCXForm::C_Fe_OCXForm;

    void RequestClose(int32_t argument) override { SendCloseRequest(argument); }
    void ApplyDialogUpdate(C_Buffer& reader) override;
    void OnCreated(bool uiChanged) override; // also when it has come into a panel

    // The form will be shown in an element of the process that its caption names now. An empty caption means the
    // control's own process. Returns the name.
    const C_StringA& SetParentElement(int32_t elementId);
    void ExecuteDelayedContentMove() override;
    // `window` is the element's window; 0: there is none now, but it may come later if `canStillCome`.
    void OnParentElementFound(int32_t mpfId, int32_t elementId, HWND window, bool canStillCome);

protected:
    bool IsInControl() const override { return false; }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnTimer(UINT_PTR timer) override;
    void OnLaidOut() override;
    void TakeKeyboardFromHost() override;
    void FollowPlacement() override;
    void RedrawFrame(bool withChildren) override;

private:
    void PaintStateBorder();

    int32_t mParentElementId = 0; // the element for which the form still waits; 0: none
    C_StringA mParentProcess;
    SIZE mReportedSize{0, 0};
    HWND mReportedTo = 0;
    bool mbHasBorder = false;
};

} // namespace client
