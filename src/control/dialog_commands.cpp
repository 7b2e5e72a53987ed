// Commands that create, change and close forms.

#include "control/command_tables.h"
#include "control/controller.h"
#include "control/processes/registry.h"
#include "control/test_recording.h"

#include "comm/commands.h"
#include "comm/start_parameters.h"
#include "diagnostics/command_trace.h"
#include "forms/containers/panel_effect.h"
#include "forms/element_kinds.h"
#include "forms/in_sight.h"
#include "forms/windows/docking_form.h"
#include "forms/windows/form_record.h"
#include "forms/windows/frame_form.h"
#include "forms/windows/inner_form.h"
#include "forms/windows/process_form.h"
#include "resources/pictures.h"

#include "platform/dialog/dialog.h"
#include "platform/draw/bitmap.h"
#include "platform/system/clock.h"
#include "platform/window/arrow.h"

namespace client {

// --- Functions of the controller ------------------------------------------------------------------------------------

namespace {

constexpr S_ElementType kFormType{.typeCode = COM_CreateDialog,
                                  .name = "Form",
                                  .frame = WindowFrame::Untouched,
                                  .commands = &C_Client__Form::kCommands};
constexpr S_ElementType kDockableFormType{.typeCode = COM_CreateDockableFrame,
                                          .name = "DockableForm",
                                          .frame = WindowFrame::Untouched,
                                          .commands = &C_Client__Form::kCommands};
constexpr S_ElementType kSubFormType{
    .typeCode = COM_CreateMPFSubFormDialog, .frame = WindowFrame::Untouched, .commands = &C_Client__Form::kCommands};

// Skips a part of the record that is not used.
void SkipEntries(C_Buffer& reader, int32_t protocol)
{
    if (protocol >= since::kFormEntries) {
        reader.ReadList(5, [&] {
            reader.ReadInt32Or(0);
            C_StringA unused;
            reader.ReadStringA(unused);
        });
    }
    reader.ReadInt32Or(0);
}

// Reads the form's flags ahead, since the class of the form depends on them. The form reads them again.
uint32_t PeekFormFlags(const C_Buffer& reader, int32_t protocol)
{
    C_Buffer ahead = reader;
    ahead.ReadInt32Or(0);
    ahead.ReadInt32Or(0);
    if (protocol >= since::kWideMasks)
        ahead.ReadInt32Or(0);
    else
        ahead.ReadInt16Or(0);
    return static_cast<uint32_t>(ahead.ReadInt32Or(0));
}

} // namespace

C_Client__Form* C_DeskFrontController::CreateDialog(C_Buffer& reader)
{
    if (reader.IsRecordUsedUp())
        return nullptr; // neither the server nor the user could close a form from a broken record
    // A form that is sent again replaces the former one, also inside the control.
    if (C_Client__Form* former = FindForm(C_Buffer(reader).ReadInt32Or(0)))
        former->DestroyFormWindow();
    C_Client__Form* created;
    const bool mayFill = !(PeekFormFlags(reader, GetProtocolVersion()) & kWorkForm);
    if (mayFill && GetMPFId() != 0 && !platform::GetWindow(GetParentWindow(), GW_CHILD)) {
        auto* form = new C_Fe_MPFForm(*this);
        form->CreateFromDialogRecord(reader, GetParentWindow());
        created = form;
    } else if (mayFill && GetMPFId() == 0 && mControlWindow && !C_Fe_OCXForm::GetCurrentWindow()) {
        auto* form = new C_Fe_OCXForm(*this);
        form->CreateFromDialogRecord(reader, mControlWindow);
        created = form;
    } else {
        auto* form = new C_Fe_Maske(*this);
        form->CreateFromDialogRecord(reader);
        form->SetBreakpointOverlay(GetRules().mbIsOnBreakpoint, mSettings.debuggerBlinkDelay);
        UpdateModalFadeOverlays(); // another form may be waiting for an answer and fade this one
        created = form;
    }
    created->SetType(kFormType);
    ReadDialogContent(reader, created);
    return created;
}

C_Client__Form* C_DeskFrontController::CreateDockableFrame(C_Buffer& reader)
{
    C_Buffer ahead = reader;
    const int32_t id = ahead.ReadInt32Or(-1);
    auto* owner = dynamic_cast<C_Fe_Maske*>(FindForm(ahead.ReadInt32Or(-1)));
    if (!owner || !owner->m_hWnd || owner->GetId() == id) // the last test: that form is closed below
        return CreateDialog(reader);                      // there is no form to dock to
    if (C_Client__Form* former = FindForm(id))
        former->DestroyFormWindow();
    auto* form = new C_Fe_DockingForm(*this);
    form->ReadCreateRecord(reader, *owner);
    form->SetType(kDockableFormType);
    ReadDialogContent(reader, form);
    form->SetActiveForm();
    return form;
}

C_Client__Form* C_DeskFrontController::CreateMPFSubFormDialog(C_Buffer& reader)
{
    const auto trace = [this](int32_t indent, const char* format, auto... values) {
        WriteHtmlTraceRow(GetMPFId(), indent, kInputIdleRow, format, values...);
    };
    trace(0,
          "Receiving content for new MPFSubform. (This is not the subform's frame, but it's content. The frame comes "
          "from another MPFID. Searching for that frame MPFID...)");
    if (reader.IsRecordUsedUp())
        return nullptr;
    C_Buffer ahead = reader;
    ahead.ReadInt32Or(-1);
    const int32_t elementId = ahead.ReadInt32Or(-1);
    auto* form = new C_Fe_MPFForm(*this);
    form->CreateFromDialogRecord(reader, GetParentWindow());
    form->SetType(kSubFormType);
    const C_StringA& process = form->SetParentElement(elementId);
    if (const auto connection = FindConnectionByName(process))
        trace(1, "...succeeded. The content will be shown in a frame created by MPFID %d.\n", connection->GetMPFId());
    else
        trace(1,
              "...failed. Cannot move new subform data to parent element %d! Cannot find a valid process with MPFSID "
              "%s\n",
              elementId, process.GetText());
    trace(0, "Scheduling delayed move of subform content to parent element %d in foreign MPFID.\n", elementId);
    ReadDialogContent(reader, form);
    trace(0, "Creation of element tree for subform content completed.\n");
    form->ExecuteDelayedContentMove();
    return form;
}

// Reads the part of the record that all kinds of forms have.
void C_DeskFrontController::ReadDialogContent(C_Buffer& reader, C_Client__Form* form)
{
    SkipEntries(reader, GetProtocolVersion());
    ReadElementList(reader, form);
}

void C_DeskFrontController::ReadElementList(C_Buffer& reader, C_Client__Form* form)
{
    constexpr int32_t kSmallestEntry = 4;
    mbReadingElementList = true;
    const int32_t count = reader.ReadCount(kSmallestEntry);
    int32_t id = -1;
    for (int32_t i = 0; i < count && !reader.IsRecordUsedUp(); ++i) {
        reader.ReadInt32(id);
        if (C_Client__Element* element = FindElement(id)) {
            element->ApplyServerUpdate(reader);
            element->ExecuteQueued();
        } else if (!CreateFormElement(reader, reader.ReadUInt16Or(0), form)) {
            // An entry has no length, so the list can't be read further after an unknown kind.
            break;
        }
    }
    mbReadingElementList = false;
}

void C_DeskFrontController::UpdateDialog(C_Buffer& reader)
{
    C_Client__Form* form = FindForm(reader.ReadInt32Or(0));
    if (!form)
        return;
    form->SuspendRedrawForUpdate(form->GetFormFlags());
    form->ApplyDialogUpdate(reader);
    if (GetProtocolVersion() >= since::kFormEntries) {
        // The effects with which panels change.
        reader.ReadList(5, [&] {
            C_Client__Element* panel = FindElement(reader.ReadInt32Or(0));
            C_StringA effect;
            reader.ReadStringA(effect);
            if (panel)
                C_Client__PanelEffect::CreateByStyleName(*panel, effect);
        });
    }
    reader.ReadList(4, [&] {
        const int32_t id = reader.ReadInt32Or(-1);
        C_Client__Element* element = FindElement(id);
        form->InvalidateLayoutFrom(element && element->GetForm() == form ? element : nullptr);
        RemoveElement(id);
    });
    ReadElementList(reader, form);
}

void C_DeskFrontController::RemoveElement(int32_t id)
{
    C_Client__Element* element = FindElement(id);
    if (!element || element->Is(kStaysWithPanel))
        return;
    // A form and its root panel are closed with the form, not removed.
    const C_Client__Form* form = element->GetForm();
    if (element == form || (form && element == form->GetRootPanel()))
        return;
    // When the focus is inside the element, it moves to the surrounding panel.
    const C_Client__Element* focused = FindElementAround(GetFocus());
    if (focused && focused->IsAncestorId(id) && element->GetParentElement()) {
        platform::SetFocus(element->GetParentElement()->FindNearestWindow());
    }
    const HWND window = element->Is(kColumn) ? 0 : element->GetHwnd();
    if (window)
        DestroyWindow(window); // also deletes the element
    else
        delete element;
}

int32_t C_DeskFrontController::GetCurrentDialogId() const
{
    return mModalForms.GetCount() ? mModalForms[mModalForms.GetCount() - 1] : -1;
}

void C_DeskFrontController::AddModalForm(int32_t formId)
{
    mModalForms.AppendInt32(formId);
}

void C_DeskFrontController::RemoveModalForm(int32_t formId)
{
    if (const int32_t index = mModalForms.IndexOf(formId); index >= 0)
        mModalForms.RemoveAt(index);
}

void C_DeskFrontController::UpdateModalFadeOverlays()
{
    const int32_t dialog = GetCurrentDialogId();
    for (C_Client__Form* form : GetForms()) {
        if (auto* frame = dynamic_cast<C_Fe_Maske*>(form))
            frame->SetModalFadeOverlay(dialog != -1 && dialog != form->GetId());
    }
}

void C_DeskFrontController::ShowCaptionStrips(bool shown)
{
    for (C_Client__Form* form : GetForms()) {
        auto* frame = form->GetFormFlags() & kFrameless ? dynamic_cast<C_Fe_Maske*>(form) : nullptr;
        if (frame)
            frame->ShowCaptionStrip(shown);
    }
}

void C_DeskFrontController::UpdateArrow()
{
    const bool isRecorded = C_TestRecording::Of(*this) && GetRecorderShare().mode == RecorderMode::Record;
    UINT arrow = 0;
    if (GetRules().mbIsOnBreakpoint)
        arrow = kDebuggerArrow;
    else if (isRecorded) // so that the user knows of the recording
        arrow = kRecordedArrow;
    else if (GetStartParameters().profile)
        arrow = kProfilingArrow;
    platform::ReplaceArrow(arrow ? LoadCursor(0, arrow) : 0);
}

void C_DeskFrontController::SetOnBreakpoint(bool onBreakpoint)
{
    C_Client__Communicator::SetOnBreakpoint(onBreakpoint);
    UpdateArrow();
    for (C_Client__Form* form : GetForms()) {
        if (auto* frame = dynamic_cast<C_Fe_Maske*>(form))
            frame->SetBreakpointOverlay(onBreakpoint, mSettings.debuggerBlinkDelay);
    }
}

void C_DeskFrontController::UnregisterForm(C_Client__Form* form)
{
    C_Client__Controller::UnregisterForm(form);
    RemoveModalForm(form->GetId());
}

void C_DeskFrontController::DisableFormInputExcept(int32_t formId)
{
    for (C_Client__Form* form : GetForms())
        form->SetTakesInput(formId == form->GetTopId() || formId == form->GetId());
}

int32_t C_DeskFrontController::ActivateCurrentDialog()
{
    const int32_t id = GetCurrentDialogId();
    if (mbActivating)
        return id;
    const I_MainFrame* frame = GetMainFrame();
    if (!frame || !frame->HasWindow() || !frame->GetClientName().IsEmpty() || IsSpecialDialogShown() || ModalDialog()) {
        // A dialog of the client is open and must stay in front of all forms, including new ones.
        const bool isChoosing = ModalDialog() && !IsSpecialDialogShown(); // such as a file dialog
        if (!mMessageBoxes.empty() || mErrorDialog || isChoosing)
            DisableFormInputExcept(-1);
        RestoreFormZOrder();
        BringSpecialDialogToTop();
        return id;
    }
    mbActivating = true;
    C_Client__Form* dialog = nullptr;
    if (id == -1) {
        for (C_Client__Form* form : GetForms())
            form->SetTakesInput(true);
    } else {
        DisableFormInputExcept(id);
        RestoreFormZOrder();
        dialog = FindForm(id);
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

void C_DeskFrontController::RestoreFormZOrder()
{
    for (const int32_t id : mModalForms) {
        const C_Client__Form* form = FindForm(id);
        const CWnd* window = form ? form->GetFormWindow() : nullptr;
        if (window && window->m_hWnd && IsWindowVisible(window->m_hWnd))
            SetWindowPos(window->m_hWnd, HWND_TOP, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE);
    }
    if (mModalForms.GetCount())
        BringSpecialDialogToTop();
}

void C_DeskFrontController::ActivateFormWindow()
{
    if (IsSpecialDialogShown() || ModalDialog()) {
        BringSpecialDialogToTop();
        return;
    }
    if (GetCurrentDialogId() != -1)
        return;
    const C_Client__Form* form = GetCurrentForm();
    const CWnd* frame = form ? form->GetFormWindow() : nullptr;
    const HWND window = IsWindowVisible(mPreferredWindow) ? mPreferredWindow : frame ? frame->m_hWnd : 0;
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
    C_Client__Element* element = FindElement(wantedId);
    const bool isInFront = element && GetAncestor(element->GetHwnd(), GA_ROOT) == platform::GetActiveWindow();
    if (isInFront && IsInSight(*element) && element->IsInsideEnabled() &&
        element->GetForm()->GetFocusElement() != element)
        element->SetFocus(false);
}

// --- Commands -------------------------------------------------------------------------------------------------------

namespace {

void OnCreateDockableFrame(C_ServerCommand& command)
{
    C_Buffer content;
    command.reader.ReadSubBuffer(content);
    C_DeskFrontController& controller = ControllerOf(command);
    command.mNewForm = controller.CreateDockableFrame(content);
    controller.ActivateCurrentDialog();
}

void OnCreateDialog(C_ServerCommand& command)
{
    C_Buffer content;
    command.reader.ReadSubBuffer(content);
    C_DeskFrontController& controller = ControllerOf(command);
    constexpr DWORD kDebuggerFirst = 250; // in ms; the debugger's window must open first, so that it lies below
    if (controller.GetStartParameters().debug && controller.GetForms().IsEmpty())
        Sleep(kDebuggerFirst);
    command.mNewForm = controller.CreateDialog(content);
    controller.ActivateCurrentDialog();
}

void OnUpdateDialog(C_ServerCommand& command)
{
    C_Buffer content;
    command.reader.ReadSubBuffer(content);
    ControllerOf(command).UpdateDialog(content);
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
    C_DeskFrontController& controller = ControllerOf(command);
    if (C_Client__Form* form = controller.FindForm(command.reader.ReadInt32Or(-1))) {
        const bool activatesAnother =
            !(form->GetFormFlags() & kWorkForm) && form->GetTypeCode() != COM_CreateMPFSubFormDialog;
        form->DestroyFormWindow();
        if (activatesAnother) {
            // The form inside the control is activated with its host.
            const auto* next = dynamic_cast<C_Fe_Maske*>(controller.GetCurrentForm());
            if (!next)
                controller.ActivateFormWindow();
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
    ControllerOf(command).SetEnsureVisible(std::move(record));
}

void OnSetSplitPositions(C_ServerCommand& command)
{
    C_Buffer pairs;
    command.reader.ReadSubBuffer(pairs);
    ControllerOf(command).AddSplitPositions(std::move(pairs));
}

void OnSetSplitterTreeLayout(C_ServerCommand& command)
{
    C_StringListA texts;
    command.reader.ReadStringArrayA(texts);
    for (const C_StringA& text : texts)
        ControllerOf(command).AddSplitterTreeLayout(text);
}

void OnUpdateWindow(C_ServerCommand& command)
{
    C_DeskFrontController& controller = ControllerOf(command);
    const int32_t id = command.reader.ReadInt32Or(-1);
    C_Client__Form* form = controller.FindForm(id);
    TraceCommand("   Handle: %d, HWND: %08x", id, form ? form->GetHwnd() : 0);
    if (form && form->IsLayoutPending())
        form->SetPendingGeometry();
    controller.ApplyPendingSplitters();
    controller.ApplyEnsureVisible();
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
    {COM_CreateDialog, COM_CreateDialog, E::kOrder, E::kChangesUi, OnCreateDialog},
    {COM_DeleteElement, COM_DeleteElement, E::kSide, E::kNone, [](C_ServerCommand&) {}},
    {COM_UpdateDialog, COM_UpdateDialog, E::kOrder, E::kChangesUi, OnUpdateDialog},
    {COM_SetFocus, COM_SetFocus, E::kOrder, E::kNone, OnSetFocus},
    {COM_Msk_OOB_FWinToTop, COM_Msk_OOB_FWinToTop, E::kRequest, E::kChangesUi, OnFormToTop},
    {COM_UpdateDialogEnds, COM_UpdateDialogEnds, E::kOrder, E::kChangesUi, OnUpdateDialogEnds},
    {COM_OOB_CloseDialog, COM_OOB_CloseDialog, E::kRequest, E::kChangesUi, OnCloseDialog},
    {COM_CreateDockableFrame, COM_CreateDockableFrame, E::kOrder, E::kChangesUi, OnCreateDockableFrame},
    {COM_WinUpdate, COM_WinUpdate, E::kSide, E::kNone, OnUpdateWindow},
    {COM_SetSplitPosAbsolute, COM_SetSplitPosAbsolute, E::kOrder, E::kChangesUi, OnSetSplitPositions},
    {COM_SetSplitterTreeLayout, COM_SetSplitterTreeLayout, E::kOrder, E::kChangesUi, OnSetSplitterTreeLayout},
    {COM_EnsureVisible, COM_EnsureVisible, E::kOrder, E::kChangesUi, OnEnsureVisible},
    {COM_WinGeoRecalc, COM_WinGeoRecalc, E::kSide, E::kNone, OnUpdateWindow},
};

} // namespace

std::span<const S_CommandEntry> GetDialogCommands()
{
    return kDialogCommands;
}

} // namespace client
