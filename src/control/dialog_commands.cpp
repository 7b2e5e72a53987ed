// Commands that create, change and close forms.

#include "control/command_tables.h"
#include "control/controller.h"

#include "comm/commands.h"
#include "comm/start_parameters.h"
#include "diagnostics/command_trace.h"
#include "forms/windows/form_reader.h"
#include "forms/windows/form_record.h"
#include "forms/windows/frame_form.h"
#include "forms/windows/inner_form.h"

#include "platform/system/clock.h"

namespace client {

namespace {

void OnCreateDockableFrame(C_ServerCommand& command)
{
    C_Buffer content;
    command.reader.ReadSubBuffer(content);
    C_Client__Controller& controller = command.controller;
    command.mNewForm = CreateDockableFrame(controller, content);
    controller.GetOpenDialogs().ActivateCurrentDialog();
}

void OnCreateDialog(C_ServerCommand& command)
{
    C_Buffer content;
    command.reader.ReadSubBuffer(content);
    C_Client__Controller& controller = command.controller;
    constexpr DWORD kDebuggerFirst = 250; // in ms; the debugger's window must open first, so that it lies below
    if (controller.GetConnection().GetStartParameters().debug && controller.GetForms().IsEmpty())
        Sleep(kDebuggerFirst);
    command.mNewForm = CreateDialog(controller, content);
    controller.GetOpenDialogs().ActivateCurrentDialog();
}

void OnUpdateDialog(C_ServerCommand& command)
{
    C_Buffer content;
    command.reader.ReadSubBuffer(content);
    UpdateDialog(command.controller, content);
}

void OnUpdateDialogEnds(C_ServerCommand& command)
{
    command.reader.NextRecord();
}

// False for a disabled window.
bool BringFormWindowToTop(HWND window)
{
    if (!IsWindowEnabled(window))
        return false;
    if (!IsZoomed(window))
        ShowWindow(window, SW_RESTORE);
    BringWindowToTop(window);
    platform::SetFocus(window);
    SetForegroundWindow(window);
    return true;
}

void OnCloseDialog(C_ServerCommand& command)
{
    C_Client__Controller& controller = command.controller;
    if (C_Client__Form* form = controller.FindForm(command.reader.ReadInt32Or(-1))) {
        // The window around the control stays where it is: the next form for it may be on its way. If none comes, that
        // window hides, and so activates another.
        const bool activatesAnother = !(form->GetFormFlags() & kWorkForm) &&
                                      form->GetTypeCode() != COM_CreateMPFSubFormDialog &&
                                      !dynamic_cast<const C_Fe_OCXForm*>(form);
        // When the window closes, some other one becomes active. So the form in which the user was before is looked up
        // first.
        C_Client__Form* const former = controller.GetCurrentForm(form);
        form->DestroyFormWindow();
        if (activatesAnother) {
            // The form inside the control is activated with its host.
            const auto* next = dynamic_cast<C_Fe_Maske*>(former);
            if (!next)
                controller.GetOpenDialogs().ActivateFormWindow(former);
            else if (next->m_hWnd != platform::GetActiveWindow())
                BringFormWindowToTop(next->m_hWnd);
        }
    }
    command.Answer(1);
}

void OnSetFocus(C_ServerCommand& command)
{
    const C_Client__Element* element = command.controller.FindElement(command.reader.ReadInt32Or(-1));
    if (element && IsWindow(element->GetHwnd()))
        command.controller.ForgetWanted();
}

void OnFormToTop(C_ServerCommand& command)
{
    const auto* form = dynamic_cast<C_Fe_Maske*>(command.controller.FindForm(command.reader.ReadInt32Or(-1)));
    command.Answer(form && BringFormWindowToTop(form->m_hWnd));
}

void OnEnsureVisible(C_ServerCommand& command)
{
    C_Buffer record;
    command.reader.ReadSubBuffer(record);
    ControllerOf(command).GetPendingView().ensureVisible = std::move(record);
}

void OnSetSplitPositions(C_ServerCommand& command)
{
    C_Buffer pairs;
    command.reader.ReadSubBuffer(pairs);
    ControllerOf(command).GetPendingView().splitPositions.push_back(std::move(pairs));
}

void OnSetSplitterTreeLayout(C_ServerCommand& command)
{
    C_StringListA texts;
    command.reader.ReadStringArrayA(texts);
    for (const C_StringA& text : texts)
        ControllerOf(command).GetPendingView().splitterTreeLayouts.Add(text);
}

void OnUpdateWindow(C_ServerCommand& command)
{
    C_DeskFrontController& controller = ControllerOf(command);
    const int32_t id = command.reader.ReadInt32Or(-1);
    C_Client__Form* form = controller.FindForm(id);
    TraceCommand("   Handle: %d, HWND: %08x", id, form ? form->GetHwnd() : 0);
    if (form && form->IsLayoutPending())
        form->SetPendingGeometry();
    controller.GetPendingView().Apply(controller);
    if (form && command.code == COM_WinUpdate)
        controller.FlushNewElementsAndPump(form->GetId());
    if (form)
        form->ResumeRedraw(true, true);
    controller.FlushUpdates();
    controller.PumpFramePaint();
    if (form && command.code == COM_WinGeoRecalc)
        form->InvalidateLayoutFrom(nullptr);
}

using E = S_CommandEntry;
constexpr E kDialogCommands[] = {
    {COM_CreateDialog, E::kOrder, OnCreateDialog, E::kChangesUi},
    {COM_DeleteElement, E::kSide, [](C_ServerCommand&) {}},
    {COM_UpdateDialog, E::kOrder, OnUpdateDialog, E::kChangesUi},
    {COM_SetFocus, E::kOrder, OnSetFocus},
    {COM_Msk_OOB_FWinToTop, E::kRequest, OnFormToTop, E::kChangesUi},
    {COM_UpdateDialogEnds, E::kOrder, OnUpdateDialogEnds, E::kChangesUi},
    {COM_OOB_CloseDialog, E::kRequest, OnCloseDialog, E::kChangesUi},
    {COM_CreateDockableFrame, E::kOrder, OnCreateDockableFrame, E::kChangesUi},
    {COM_WinUpdate, E::kSide, OnUpdateWindow},
    {COM_SetSplitPosAbsolute, E::kOrder, OnSetSplitPositions, E::kChangesUi},
    {COM_SetSplitterTreeLayout, E::kOrder, OnSetSplitterTreeLayout, E::kChangesUi},
    {COM_EnsureVisible, E::kOrder, OnEnsureVisible, E::kChangesUi},
    {COM_WinGeoRecalc, E::kSide, OnUpdateWindow},
};

} // namespace

std::span<const S_CommandEntry> GetDialogCommands()
{
    return kDialogCommands;
}

} // namespace client
