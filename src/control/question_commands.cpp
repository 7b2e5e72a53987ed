// What the server puts in front of the user: message boxes and beeps. Boxes answer later, when the user is done.

#include "control/command_tables.h"
#include "control/controller.h"

#include "widgets/message_box.h"

#include "platform/dialog/message_box.h"

namespace client {

// --- Answers that come later ----------------------------------------------------------------------------------------

void C_DeskFrontController::ShowMessageBox(const C_Fe__MessageBox::S_Request& request, int32_t answerId,
                                           std::optional<int32_t> fixedAnswer)
{
    mPreferredWindow = GetActiveWindow();
    DisableFormInputExcept(-1);
    GetMainFrame()->SetClientName(request.caption);
    mMessageBox = C_Fe__MessageBox::Show(*this, request, [this, answerId, fixedAnswer](int32_t result) {
        AnswerMessageBox(fixedAnswer.value_or(result), answerId);
    });
}

void C_DeskFrontController::AnswerMessageBox(int32_t value, int32_t answerId)
{
    if (!GetMainFrame()->HasWindow())
        return;
    GetMainFrame()->StopHeartbeatTimer();
    GetMainFrame()->ClearClientName();
    if (!std::exchange(mMessageBox, nullptr))
        return;
    for (C_Client__Form* form : GetForms())
        form->SetTakesInput(true);
    ActivateCurrentDialog();
    ActivateFormWindow();
    DropUnsentEvents(); // of a time when the server waited for this answer only
    BeginWait(GetRules().mbMustSendOOBAnswer, true);
    SendOOBReturnInt(value, answerId);
    RunAnswerLoop();
}

void C_DeskFrontController::ShowPopupMenu(C_Buffer& record, int32_t answerId)
{
    const C_Client__Form* form = GetCurrentForm();
    const CWnd* window = form ? form->GetFormWindow() : nullptr;
    if (window && window->m_hWnd && GetForegroundWindow() != GetAncestor(window->m_hWnd, GA_ROOT))
        SetForegroundWindow(window->m_hWnd);
    mPopupMenu.Show(record, GetProtocolVersion(), GetMainFrame()->GetWindow(),
                    [this, answerId](int32_t item) { AnswerPopupMenu(item, answerId); });
}

void C_DeskFrontController::AnswerPopupMenu(int32_t item, int32_t answerId)
{
    if (!GetMainFrame()->HasWindow())
        return;
    GetMainFrame()->StopHeartbeatTimer();
    BeginWait(GetRules().mbMustSendOOBAnswer, true);
    SendOOBReturnInt(item, answerId);
    RunAnswerLoop();
}

bool C_DeskFrontController::IsSpecialDialogShown() const
{
    return (mMessageBox && mMessageBox->m_hWnd) || GetMainFrame()->IsBreakdownDialogShown();
}

bool C_DeskFrontController::BringSpecialDialogToTop()
{
    if (!mMessageBox || !mMessageBox->m_hWnd || mMessageBox->HasEnded())
        return false;
    BringWindowToTop(mMessageBox->m_hWnd);
    mMessageBox->SetFocus();
    return true;
}

// --- Commands -------------------------------------------------------------------------------------------------------

namespace {

constexpr int32_t kFirstWithLanguage = 111;
constexpr int32_t kFirstWithDefaultButton = 608;

void ReadLanguageAndFont(C_ServerCommand& command, C_Fe__MessageBox::S_Request& request)
{
    const int16_t language = command.GetProtocol() >= kFirstWithLanguage ? command.reader.ReadInt16Or(0) : int16_t{0};
    if (language)
        SetThreadUILanguage(command.controller.GetStartParameters(), language);
    const int16_t fontId = command.reader.ReadInt16Or(-1);
    request.font = fontId == -1 ? GetMessageFont() : command.controller.GetFontCache().GetFont(static_cast<uint16_t>(fontId));
}

void OnMessageBox(C_ServerCommand& command)
{
    C_Fe__MessageBox::S_Request request;
    ReadLanguageAndFont(command, request);
    command.reader.ReadMultiStringU(request.text);
    command.reader.ReadMultiStringU(request.caption);
    request.style = static_cast<uint32_t>(command.reader.ReadInt32Or(0));
    if (command.code == COM_OOB_CreateWindowsMessageBox3) {
        command.reader.ReadSubBuffer(request.looks);
        if (command.GetProtocol() >= kFirstWithDefaultButton)
            request.defaultResult = command.reader.ReadInt32Or(0);
    }
    command.AnswerLater();
    static_cast<C_DeskFrontController&>(command.controller).ShowMessageBox(request, command.answerId);
}

void OnPopupMenu(C_ServerCommand& command)
{
    command.AnswerLater();
    static_cast<C_DeskFrontController&>(command.controller).ShowPopupMenu(command.reader, command.answerId);
}

// The application on the server has failed and ends. The comment and the mail of a full report need editors.
void OnErrorDialog(C_ServerCommand& command)
{
    constexpr int32_t kClosed = 0;
    C_Fe__MessageBox::S_Request request;
    request.font = GetMessageFont();
    request.style = MB_ICONERROR;
    command.reader.ReadMultiStringU(request.caption);
    command.reader.ReadMultiStringU(request.text);
    command.AnswerLater();
    static_cast<C_DeskFrontController&>(command.controller).ShowMessageBox(request, command.answerId, kClosed);
}

void OnBeep(C_ServerCommand& command)
{
    command.reader.ReadInt32Or(0); // frequency
    command.reader.ReadInt32Or(0); // duration
    MessageBeep(0);
    command.Answer(1);
}

constexpr S_CommandEntry kCommands[] = {
    {COM_OOB_CreateWindowsMessageBox, COM_OOB_CreateWindowsMessageBox, S_CommandEntry::kRequest,
     S_CommandEntry::kChangesUi | S_CommandEntry::kCompletesStep, OnMessageBox},
    {COM_OOB_CreateWindowsMessageBox3, COM_OOB_CreateWindowsMessageBox3, S_CommandEntry::kRequest,
     S_CommandEntry::kChangesUi | S_CommandEntry::kCompletesStep, OnMessageBox},
    {COM_OOB_PopupContextMenu, COM_OOB_PopupContextMenu, S_CommandEntry::kRequest, S_CommandEntry::kChangesUi, OnPopupMenu},
    {COM_OOB_CreateErrorDlg, COM_OOB_CreateErrorDlg, S_CommandEntry::kRequest, S_CommandEntry::kChangesUi, OnErrorDialog},
    {COM_OOB_Beep, COM_OOB_Beep, S_CommandEntry::kRequest, S_CommandEntry::kNone, OnBeep},
};

} // namespace

std::span<const S_CommandEntry> GetQuestionCommands()
{
    return kCommands;
}

} // namespace client
