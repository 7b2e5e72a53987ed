// Shows the form of one process in an element of another process's form. The two threads exchange only numbers and
// window handles.

#include "control/controller.h"

#include "forms/windows/process_form.h"

namespace client {

void C_DeskFrontController::AnswerElementSearch(const S_MPFNotification& search)
{
    const C_Client__Element* element = FindElement(search.value);
    // Ids only increase, so an element with a lower id than the last one will not be created any more. For the
    // control's connection the caller waits in any case.
    const C_Client__Element* last = GetElements().GetLast();
    const bool canStillCome = GetMPFId() == 0 || !last || search.value >= last->GetId();
    if (const auto asking = FindConnection(search.process))
        asking->Post({.kind = S_MPFNotification::kElementFound,
                      .process = GetMPFId(),
                      .value = search.value,
                      .flag = canStillCome || element,
                      .exchange = search.exchange,
                      .window = element ? element->GetHwnd() : 0});
}

void C_DeskFrontController::CommitElement(int32_t elementId)
{
    const C_Client__Element* const last = GetFocusedElement(); // unsent input may have moved the focus
    const C_Client__Element* const element = last ? last : FindElement(elementId);
    if (element && element->GetForm())
        element->GetForm()->CommitFocusedValue(true);
}

void C_DeskFrontController::OnElementFound(const S_MPFNotification& found)
{
    if (auto* form = dynamic_cast<C_Fe_MPFForm*>(FindForm(static_cast<int32_t>(found.exchange))))
        form->OnParentElementFound(found.process, found.value, found.window, found.flag);
}

} // namespace client
