#include "forms/windows/form_reader.h"

#include "forms/containers/panel_effect.h"
#include "forms/element_kinds.h"
#include "forms/layout/changes.h"
#include "forms/windows/docking_form.h"
#include "forms/windows/form_record.h"
#include "forms/windows/frame_form.h"
#include "forms/windows/inner_form.h"
#include "forms/windows/process_form.h"

#include "base/records/buffer.h"
#include "comm/commands.h"

namespace client {

namespace {

constexpr S_ElementType kFormType{.typeCode = COM_CreateDialog,
                                  .name = "Form",
                                  .frame = WindowFrame::Untouched,
                                  .commands = &C_Client__Form::kCommands};
constexpr S_ElementType kDockableFormType{.typeCode = COM_CreateDockableFrame,
                                          .name = "DockableForm",
                                          .frame = WindowFrame::Untouched,
                                          .commands = &C_Client__Form::kCommands};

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

void RemoveElement(C_Client__Controller& controller, int32_t id)
{
    C_Client__Element* element = controller.FindElement(id);
    if (!element || element->Is(kStaysWithPanel))
        return;
    // A form and its root panel are closed with the form, not removed.
    const C_Client__Form* form = element->GetForm();
    if (element == form || (form && element == form->GetRootPanel()))
        return;
    // When the focus is inside the element, it moves to the surrounding panel. What has dropped down from the element
    // closes first: while it is open, the form leads the focus back there.
    const C_Client__Element* focused = FindElementAround(GetFocus());
    if (focused && focused->IsAncestorId(id) && element->GetParentElement()) {
        const HWND panel = element->GetParentElement()->FindNearestWindow();
        const HWND home = GetAncestor(panel, GA_ROOT);
        for (HWND open = GetAncestor(GetFocus(), GA_ROOT); open && open != home && DestroyWindow(open);)
            open = GetAncestor(GetFocus(), GA_ROOT);
        platform::SetFocus(panel);
    }
    const HWND window = element->Is(kColumn) ? 0 : element->GetHwnd();
    if (window)
        DestroyWindow(window); // also deletes the element
    else
        delete element;
}

void ReadElementList(C_Client__Controller& controller, C_Buffer& reader, C_Client__Form* form)
{
    constexpr int32_t kSmallestEntry = 4;
    controller.SetReadingElementList(true);
    const int32_t count = reader.ReadCount(kSmallestEntry);
    int32_t id = -1;
    for (int32_t i = 0; i < count && !reader.IsRecordUsedUp(); ++i) {
        reader.ReadInt32(id);
        if (C_Client__Element* element = controller.FindElement(id)) {
            element->ApplyServerUpdate(reader);
            element->ExecuteQueued();
            FollowContent(*element);
        } else if (!CreateFormElement(reader, reader.ReadUInt16Or(0), form)) {
            // An entry has no length, so the list can't be read further after an unknown kind.
            break;
        }
    }
    controller.SetReadingElementList(false);
}

} // namespace

C_Client__Form* CreateDialog(C_Client__Controller& controller, C_Buffer& reader)
{
    if (reader.IsRecordUsedUp())
        return nullptr; // neither the server nor the user could close a form from a broken record
    // A form that is sent again replaces the former one, also inside the control.
    if (C_Client__Form* former = controller.FindForm(C_Buffer(reader).ReadInt32Or(0)))
        former->DestroyFormWindow();
    C_Client__Form* created;
    C_Connection& connection = controller.GetConnection();
    const bool mayFill = !(PeekFormFlags(reader, connection.GetProtocolVersion()) & kWorkForm);
    if (mayFill && connection.GetMPFId() != 0 && !platform::GetWindow(controller.GetParentWindow(), GW_CHILD)) {
        auto* form = new C_Fe_MPFForm(controller);
        form->CreateFromDialogRecord(reader, controller.GetParentWindow());
        created = form;
    } else if (mayFill && connection.GetMPFId() == 0 && controller.GetControlWindow() &&
               !C_Fe_OCXForm::GetCurrentWindow()) {
        auto* form = new C_Fe_OCXForm(controller);
        form->CreateFromDialogRecord(reader, controller.GetControlWindow());
        created = form;
    } else {
        auto* form = new C_Fe_Maske(controller);
        form->CreateFromDialogRecord(reader);
        form->SetBreakpointOverlay(connection.GetRules().mbIsOnBreakpoint, controller.GetSettings().debuggerBlinkDelay);
        // Another form may be waiting for an answer and fade this one.
        controller.GetOpenDialogs().UpdateModalFadeOverlays();
        created = form;
    }
    created->SetType(kFormType);
    ReadDialogContent(controller, reader, created);
    return created;
}

C_Client__Form* CreateDockableFrame(C_Client__Controller& controller, C_Buffer& reader)
{
    C_Buffer ahead = reader;
    const int32_t id = ahead.ReadInt32Or(-1);
    auto* owner = dynamic_cast<C_Fe_Maske*>(controller.FindForm(ahead.ReadInt32Or(-1)));
    if (!owner || !owner->m_hWnd || owner->GetId() == id) // the last test: that form is closed below
        return CreateDialog(controller, reader);          // there is no form to dock to
    if (C_Client__Form* former = controller.FindForm(id))
        former->DestroyFormWindow();
    auto* form = new C_Fe_DockingForm(controller);
    form->ReadCreateRecord(reader, *owner);
    form->SetType(kDockableFormType);
    ReadDialogContent(controller, reader, form);
    form->SetActiveForm();
    return form;
}

void ReadDialogContent(C_Client__Controller& controller, C_Buffer& reader, C_Client__Form* form)
{
    SkipEntries(reader, controller.GetConnection().GetProtocolVersion());
    ReadElementList(controller, reader, form);
}

void UpdateDialog(C_Client__Controller& controller, C_Buffer& reader)
{
    C_Client__Form* form = controller.FindForm(reader.ReadInt32Or(0));
    if (!form)
        return;
    form->SuspendRedrawForUpdate(form->GetFormFlags());
    form->ApplyDialogUpdate(reader);
    if (controller.GetConnection().GetProtocolVersion() >= since::kFormEntries) {
        // The effects with which panels change.
        reader.ReadList(5, [&] {
            C_Client__Element* panel = controller.FindElement(reader.ReadInt32Or(0));
            C_StringA effect;
            reader.ReadStringA(effect);
            if (panel)
                C_Client__PanelEffect::CreateByStyleName(*panel, effect);
        });
    }
    reader.ReadList(4, [&] {
        const int32_t id = reader.ReadInt32Or(-1);
        C_Client__Element* element = controller.FindElement(id);
        form->InvalidateLayoutFrom(element && element->GetForm() == form ? element : nullptr);
        RemoveElement(controller, id);
    });
    ReadElementList(controller, reader, form);
}

} // namespace client
