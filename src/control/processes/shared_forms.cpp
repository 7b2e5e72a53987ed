// Shows the form of one process in an element of another process's form. The two threads exchange only numbers and
// window handles.

#include "control/controller.h"

#include "forms/windows/process_form.h"

namespace client {

void C_ProcessCalls::AnswerElementSearch(const S_MPFNotification& search)
{
    const C_Client__Element* element = mController.FindElement(search.value);
    // Ids only increase, so an element with a lower id than the last one will not be created any more. For the
    // control's connection the caller waits in any case.
    const C_Client__Element* last = mController.GetElements().GetLast();
    const bool canStillCome = mController.GetMPFId() == 0 || !last || search.value >= last->GetId();
    if (const auto asking = FindConnection(search.process))
        asking->Post({.kind = S_MPFNotification::kElementFound,
                      .process = mController.GetMPFId(),
                      .value = search.value,
                      .flag = canStillCome || element,
                      .exchange = search.exchange,
                      .window = element ? element->GetHwnd() : 0});
}

void C_ProcessCalls::CommitElement(int32_t elementId)
{
    const C_Client__Element* const last = mController.GetFocusedElement(); // unsent input may have moved the focus
    const C_Client__Element* const element = last ? last : mController.FindElement(elementId);
    if (element && element->GetForm())
        element->GetForm()->CommitFocusedValue();
    // The panel around the other process's form is the field that the user is in, and to which he comes back. Recorded
    // steps belong to one process each, and have no event for that.
    if (mController.GetRecorder())
        return;
    ForEachMPFProcess([&](const C_MPFProcess& process) {
        C_Client__Element* const panel = mController.FindElement(process.GetHostElement());
        if (panel && mController.GetFocusedElement() != panel &&
            platform::IsChild(panel->GetHwnd(), platform::GetFocus()))
            panel->OnFocusChange(nullptr);
    });
}

void C_ProcessCalls::OnElementFound(const S_MPFNotification& found)
{
    if (auto* form = dynamic_cast<C_Fe_MPFForm*>(mController.FindForm(static_cast<int32_t>(found.exchange))))
        form->OnParentElementFound(found.process, found.value, found.window, found.flag);
}

} // namespace client
