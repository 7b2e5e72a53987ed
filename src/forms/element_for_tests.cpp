#include "forms/element_for_tests.h"

#include "forms/form.h"
#include "forms/table_keys.h"
#include "forms/windows/form_base.h"

#include "base/process/input_state.h"
#include "base/records/buffer.h"
#include "base/text/base64.h"
#include "comm/commands.h"

namespace client {

// The item is sent by its captions: the server knows its menus, also those that the client has not seen.
static void SendRecordedMenuSelection(C_Client__Element& element, const S_ShortcutEntry& entry)
{
    if (!element.CanHaveItemAt(entry.narrowText)) {
        const std::string_view path = entry.narrowText.GetView();
        C_StringU error;
        error.Format(u"Cannot find menu item '%s'.",
                     Base64DecodeToStringU(C_StringA(path.substr(path.rfind('|') + 1))).GetText());
        return entry.ReportError(error);
    }
    C_Client__Form& form = *element.GetForm();
    C_Client__Controller& controller = form.GetOwnerController();
    C_Buffer* buffer = controller.GetConnection().GetComBuffer();
    if (!buffer)
        return;
    form.CommitFocusedValue(ValueTime::NowWithBlanks);
    element.WriteEventHead(*buffer, COM_TD_MenuItemSelected);
    buffer->WriteStringA(entry.narrowText);
    if (&element != &form) {
        buffer->WriteInt32(entry.GetNumber(0));
        buffer->WriteInt32(entry.GetNumber(1));
    }
    if (C_EventRecorder* recorder = controller.GetRecorder()) {
        recorder->SetElementEventValues(entry.GetNumber(0), entry.GetNumber(1));
        recorder->RecordElementEvent(*buffer, element.GetId(), entry.narrowText);
    }
}

// Table cells have no windows, so their table takes the focus for them.
static void FocusWindowOf(const C_Client__Element& element)
{
    if (I_TableKeys* table = element.Is(kColumn) ? TableKeysOf(element.GetParentElement()) : nullptr)
        table->TakeFocusFor(element);
    else
        platform::SetFocus(element.GetHwnd());
}

// Most moves of the focus are reported through the window. If the user had left the element and come back, the server
// was told the same element again, and that is repeated here.
static void RepeatFocus(C_Client__Element& element, C_Client__Element* previous, const S_ShortcutEntry& entry,
                        C_Buffer& buffer)
{
    C_Client__Form& form = *element.GetForm();
    FocusWindowOf(element);
    if (form.GetFocusElement() != &element)
        form.SetFocusElement(&element, previous, true);
    if (form.SendFocusChange(buffer, entry.cause))
        return;
    C_EventRecorder* recorder = form.GetOwnerController().GetRecorder();
    if (recorder && recorder->HasToldFocusOf(element))
        return recorder->RecordTextChange(buffer, element, 0, previous ? previous->GetId() : -1, entry.cause);
    form.SetFocusElement(&element, previous, true);
    form.SendFocusChange(buffer, entry.cause);
}

void ExecuteShortcutAction(C_Client__Element& element, const S_ShortcutEntry& entry)
{
    if (element.RunShortcutAction(entry))
        return;
    if (entry.action == ShortcutAction::ChooseInMenu || entry.action == ShortcutAction::ChooseInFormMenu)
        return SendRecordedMenuSelection(element, entry);
    C_Client__Controller& controller = *element.GetController();
    C_Buffer* const buffer = controller.GetConnection().GetComBuffer();
    C_Client__Element* target = controller.FindElement(entry.targetId);
    if (!target)
        target = controller.FindForm(entry.targetId);
    if (!buffer)
        return;
    switch (entry.action) {
    case ShortcutAction::Rest:
        TakeFocusForAction(element);
        element.SendChangedValue(&element, ValueTime::NowWithBlanks);
        if (C_Buffer* event = element.BeginEvent(kRestEvent); event && controller.GetRecorder())
            controller.GetRecorder()->RecordAction(*event, element, ShortcutAction::Rest, "%s", "");
        break;
    case ShortcutAction::Press:
        TakeFocusForAction(element);
        element.SendSelectTrigger() || element.SendSelectTrigger(kReportsClick);
        break;
    case ShortcutAction::Focus: RepeatFocus(element, target, entry, *buffer); break;
    case ShortcutAction::Shortcut:
        static_cast<C_Fe_FormBase*>(element.GetForm())->RepeatShortcut(element, entry);
        break;
    case ShortcutAction::LeaveToTarget:
        if (!target)
            break;
        controller.ReportMove([&] { element.SendOutTrigger(buffer, target, entry.flags & 1, entry.flags & 2); });
        if (target != target->GetForm()) // a form closes, or leaves the focus where it is
            FocusWindowOf(*target);
        break;
    default: break; // actions of other kinds of elements, or of a form that has closed since
    }
}

void TakeFocusForAction(C_Client__Element& element)
{
    C_Client__Form& form = *element.GetForm();
    // The step before may have led to an element that can't have the focus. Then this window has kept it and reports no
    // change.
    const bool hadKeyboard = platform::GetFocus() == element.GetHwnd() && !element.AsPanel() && !element.Is(kColumn);
    const bool isWhereServerPutIt = form.GetFocusElement() == &element && form.GetUntoldFocusElement() != &element;
    FocusWindowOf(element);
    if (isWhereServerPutIt)
        return;
    if (hadKeyboard && form.GetFocusElement() != &element)
        element.OnFocusChange(nullptr);
    if (C_Buffer* buffer = form.GetOwnerController().GetConnection().GetComBuffer())
        form.SendFocusChange(*buffer, COM_SetFocus);
}

bool IsInTableCell(const C_Client__Element& element, bool& isSeen)
{
    const C_Client__PanelBase* const parent = element.GetParentElement();
    if (!element.AsPanel() || !element.HasStyle(kTableCellHost) || !parent ||
        parent->GetContainerKind() != ContainerKind::Table)
        return false;
    isSeen = element.GetHwnd() && GetWindowLong(element.GetHwnd(), GWL_STYLE) & WS_VISIBLE;
    return true;
}

} // namespace client
