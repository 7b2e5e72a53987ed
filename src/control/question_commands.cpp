// Commands that ask the user something: message boxes, error messages and menus. The answer is sent later, when the
// user has chosen.

#include "control/command_tables.h"
#include "control/controller.h"
#include "control/error_dialog.h"
#include "control/processes/registry.h"
#include "control/test_recording.h"
#include "testlink/element_spy.h"
#include "testlink/scene_window.h"

#include "base/text/number_texts.h"
#include "base/values/country_codes.h"
#include "comm/commands.h"
#include "editors/editor_find.h"
#include "services/drag_source.h"
#include "syntax/dictionaries.h"
#include "widgets/message_box.h"

#include "platform/dialog/dialog.h"
#include "platform/dialog/message_box.h"
#include "platform/window/thread_calls.h"
#include "platform/window/typed_ahead.h"

namespace client {

// --- Late answers ---------------------------------------------------------------------------------------------------

bool C_DeskFrontController::ShowMessageBox(const C_Fe__MessageBox::S_Request& request, C_Fe__MessageBox::Answer answer)
{
    mPreferredWindow = HasWindowOperations() ? 0 : GetActiveWindow(); // 0: the new form that is about to appear
    DisableFormInputExcept(-1);
    GetMainFrame()->SetClientName(request.caption);
    C_Fe__MessageBox* box = C_Fe__MessageBox::Show(*this, request, std::move(answer));
    if (box)
        mMessageBoxes.push_back(box);
    else
        ReturnFromSpecialDialog();
    return box;
}

// Activates the forms again, or the question that was open before.
void C_DeskFrontController::ReturnFromSpecialDialog()
{
    GetMainFrame()->ClearClientName();
    if (mMessageBoxes.empty() && !mErrorDialog) {
        for (C_Client__Form* form : GetForms())
            form->SetTakesInput(true);
        ActivateCurrentDialog();
        ActivateFormWindow();
    } else {
        DisableFormInputExcept(-1);
        BringSpecialDialogToTop();
    }
    mPreferredWindow = 0; // from now on a closing form activates the window that the user had last
}

void C_DeskFrontController::AnswerMessageBox(int32_t value, int32_t answerId)
{
    if (!GetMainFrame()->HasWindow())
        return;
    GetMainFrame()->StopHeartbeatTimer();
    const auto place = std::ranges::find_if(mMessageBoxes, &C_Fe__MessageBox::HasEnded);
    if (place == mMessageBoxes.end())
        return;
    C_Fe__MessageBox* box = *place;
    mMessageBoxes.erase(place);
    ReturnFromSpecialDialog();
    box->ShowWindow(SW_HIDE); // hidden only now; before, the focus would go to a form that is still disabled
    if (C_EventRecorder* recorder = GetRecorder())
        recorder->RecordTestStepEnd(value);
    BeginWait(GetRules().MustSendOOBAnswer(), true);
    SendOOBReturnInt(value, answerId);
    RunAnswerLoop();
}

bool C_DeskFrontController::ShowErrorDialog(const S_ServerError& error, const C_StringU& application, int32_t answerId)
{
    mPreferredWindow = GetActiveWindow();
    DisableFormInputExcept(-1);
    GetMainFrame()->SetClientName(application);
    const auto answer = [this, answerId](int32_t result) { AnswerErrorDialog(result, answerId); };
    mErrorDialog = C_Fe__ErrorDlg::Show(*this, error, GetSettings().errorSubject, answer);
    if (!mErrorDialog)
        ReturnFromSpecialDialog();
    return mErrorDialog;
}

void C_DeskFrontController::AnswerErrorDialog(int32_t value, int32_t answerId)
{
    C_Fe__ErrorDlg* dialog = std::exchange(mErrorDialog, nullptr);
    if (!GetMainFrame()->HasWindow() || !dialog)
        return;
    GetMainFrame()->StopHeartbeatTimer();
    ReturnFromSpecialDialog();
    dialog->ShowWindow(SW_HIDE); // for the same reason as message boxes
    if (C_EventRecorder* recorder = GetRecorder())
        recorder->RecordTestStepEnd(value);
    BeginWait(GetRules().MustSendOOBAnswer(), true);
    SendOOBReturnInt(value, answerId);
    RunAnswerLoop();
}

void C_DeskFrontController::ShowPopupMenu(C_Buffer& record, int32_t answerId)
{
    // An open dialog keeps the focus.
    const C_Client__Form* form = IsSpecialDialogShown() || ModalDialog() ? nullptr : GetCurrentForm();
    const CWnd* window = form ? form->GetFormWindow() : nullptr;
    if (window && window->m_hWnd && GetForegroundWindow() != GetAncestor(window->m_hWnd, GA_ROOT))
        SetForegroundWindow(window->m_hWnd);
    C_DelayedRenderDrag::SuppressDrags(); // the last press was for the menu, not for a drag
    platform::DropTyping(); // otherwise an earlier letter might choose an item that the user has not read yet
    mPopupMenu.Show(record, GetProtocolVersion(), GetMainFrame()->GetWindow(),
                    [this, answerId](int32_t item) { AnswerPopupMenu(item, answerId); });
}

void C_DeskFrontController::AnswerPopupMenu(int32_t item, int32_t answerId)
{
    if (!GetMainFrame()->HasWindow())
        return;
    GetMainFrame()->StopHeartbeatTimer();
    if (C_EventRecorder* recorder = GetRecorder()) {
        const C_StringList path = mPopupMenu.GetItemPath(item + kFirstMenuCommand);
        C_Buffer* event =
            item == C_Fe__PopupContextMenu::kNoChoice || !path.IsEmpty() ? GetComBuffer(true, -1) : nullptr;
        if (event)
            recorder->RecordElementEvent(*event, 0, EncodeBase64ListU(path));
    }
    BeginWait(GetRules().MustSendOOBAnswer(), true);
    SendOOBReturnInt(item, answerId);
    RunAnswerLoop();
}

HWND C_DeskFrontController::GetSpecialDialog() const
{
    return !mMessageBoxes.empty() ? mMessageBoxes.back()->m_hWnd : mErrorDialog ? mErrorDialog->m_hWnd : 0;
}

bool C_DeskFrontController::EndSpecialDialog(int32_t result)
{
    if (!mMessageBoxes.empty())
        mMessageBoxes.back()->EndWithResult(result);
    else if (mErrorDialog)
        mErrorDialog->EndWithResult(result);
    else
        return false;
    return true;
}

bool C_DeskFrontController::IsSpecialDialogShown() const
{
    const CWnd* breakdown = GetMainFrame()->GetBreakdownDialog();
    return !mMessageBoxes.empty() || mErrorDialog || (breakdown && breakdown->m_hWnd);
}

void C_DeskFrontController::BringSpecialDialogToTop()
{
    const bool hasBox = !mMessageBoxes.empty();
    if (const HWND own = hasBox || mErrorDialog ? 0 : ModalDialog()) { // such as a file dialog
        BringWindowToTop(own);
        if (!IsChild(own, platform::GetFocus()))
            platform::SetFocus(own);
        return;
    }
    CWnd* dialog = hasBox         ? static_cast<CWnd*>(mMessageBoxes.back())
                   : mErrorDialog ? mErrorDialog
                                  : GetMainFrame()->GetBreakdownDialog();
    if (!dialog || !IsWindowVisible(dialog->m_hWnd) || (hasBox && mMessageBoxes.back()->HasEnded()))
        return;
    BringWindowToTop(dialog->m_hWnd);
    dialog->SetFocus();
}

void C_DeskFrontController::ImportDictionaries()
{
    client::ImportDictionaries();
}

namespace {

// Tool windows that inspect forms run on the control's thread, so that they stay open when the process of a form ends.
DWORD GetToolThread()
{
    const auto control = FindConnection(0);
    const HWND window = control ? control->GetWindow() : 0;
    return window ? GetWindowThreadProcessId(window, nullptr) : GetCurrentThreadId();
}

} // namespace

void C_DeskFrontController::ToggleUISpyWindow()
{
    platform::RunOnThread(GetToolThread(), C_UISpyWnd::Toggle, 0);
}

void C_DeskFrontController::ShowScene(const C_Client__Element& element, const C_StringU& title)
{
    C_UIX3DWnd::ShowElement(element, title, GetToolThread());
}

// --- Commands -------------------------------------------------------------------------------------------------------

namespace {

// A server that refuses this client sends its message before a protocol version is agreed on. The form of the record
// then tells whether it contains a language.
bool HasLanguage(C_ServerCommand& command)
{
    if (command.GetProtocol() >= since::kMessageLanguages)
        return true;
    C_Buffer ahead = command.reader;
    int16_t number;
    return ahead.ReadInt16(number) && ahead.ReadInt16(number) && ahead.SkipMultiString() && ahead.SkipMultiString();
}

void ReadLanguageAndFont(C_ServerCommand& command, C_Fe__MessageBox::S_Request& request)
{
    if (HasLanguage(command))
        command.controller.SetLanguage(
            command.reader.ReadInt16Or(static_cast<int16_t>(command.controller.GetLanguage())));
    const int16_t fontId = command.reader.ReadInt16Or(-1);
    command.controller.SetDefaultFontId(static_cast<uint16_t>(fontId));
    request.font =
        fontId == -1 ? GetMessageFont() : command.controller.GetFontCache().GetFont(static_cast<uint16_t>(fontId));
}

// The server's refusal names the versions. A line with the server's internal version number is removed, since it means
// nothing to the user.
C_StringU WithoutInnerVersion(const C_StringU& text)
{
    constexpr std::u16string_view kRefusals[] = {u"ist nicht kompatibel.\n", u"is not compatible!\n"};
    constexpr std::u16string_view kVersion = u"Quarn.Mendro Version: ";
    constexpr int kInnerLine = 1, kLargestInner = 99;
    const std::u16string_view view = text.GetView();
    if (std::ranges::none_of(kRefusals,
                             [view](std::u16string_view refusal) { return view.find(refusal) != view.npos; }))
        return text;
    C_StringList lines;
    lines.SplitAllU(text, u"\n");
    for (const C_StringU& line : lines) {
        const int32_t dash = line.GetView().find(kVersion) == view.npos ? -1 : line.FindChar(u'-');
        const int inner = dash < 0 ? 0 : ParseInt(line.GetView().substr(static_cast<size_t>(dash) + 1));
        if (inner < 1 || inner > kLargestInner || lines.GetCount() < 2)
            continue;
        lines.RemoveAt(kInnerLine);
        return lines.JoinLinesU();
    }
    return text;
}

void OnMessageBox(C_ServerCommand& command)
{
    C_Fe__MessageBox::S_Request request;
    ReadLanguageAndFont(command, request);
    command.reader.ReadMultiStringU(request.text);
    command.reader.ReadMultiStringU(request.caption);
    if (command.GetProtocol() == C_ProtokollVersion::kUnknown) {
        request.text = WithoutInnerVersion(request.text);
        // The process that started this one need not wait for the answer.
        command.controller.GetMainFrame()->OnStartDone();
    }
    request.style = static_cast<uint32_t>(command.reader.ReadInt32Or(0));
    if (command.code == COM_OOB_CreateWindowsMessageBox3) {
        command.reader.ReadSubBuffer(request.looks);
        if (command.GetProtocol() >= since::kDefaultButtons)
            request.defaultResult = command.reader.ReadInt32Or(0);
    }
    auto& controller = ControllerOf(command);
    // The server tells why it does not start. During a replay there is no user to read it.
    if (C_QTDRecorder* recorder = C_TestRecording::Of(controller); recorder && controller.IsReplayAhead()) {
        recorder->ReportInterpreterStartFailure(request.text);
        command.Answer(IDOK);
        return;
    }
    const auto answer = [&controller, id = command.answerId](int32_t result) {
        controller.AnswerMessageBox(result, id);
    };
    if (controller.ShowMessageBox(request, answer))
        command.AnswerLater();
    else
        command.Answer(C_Fe__MessageBox::GetDismissal(request.style));
}

// Shows an error of the application on the server.
void OnErrorDialog(C_ServerCommand& command)
{
    C_Buffer& reader = command.reader;
    C_StringU application;
    S_ServerError error;
    reader.ReadMultiStringU(application);
    reader.ReadMultiStringU(error.text);
    reader.ReadStringA(error.subjectTag);
    error.showsText = reader.ReadBoolOr(false);
    reader.ReadStringA(error.keywords);
    reader.ReadStringA(error.recipients);
    if (command.GetProtocol() >= since::kPatientErrors)
        error.patience = reader.ReadInt32Or(0);
    if (command.GetProtocol() >= since::kErrorData) {
        reader.ReadBlobA(error.data);
        reader.ReadStringA(error.serverInformation);
        error.serverInformation.TrimLeft();
        error.serverInformation.TrimRight();
    }
    if (!ControllerOf(command).ShowErrorDialog(error, application, command.answerId)) {
        command.Answer(0);
        return;
    }
    command.AnswerLater();
    if (C_QTDRecorder* recorder = C_TestRecording::Of(command.controller); recorder && recorder->AwaitsStepEnd())
        recorder->CompleteRecordedStep();
}

void OnPopupMenu(C_ServerCommand& command)
{
    auto& controller = ControllerOf(command);
    // During a replay no user can choose. The recorded step contains the captions of the item that was chosen.
    if (C_QTDRecorder* recorder = controller.IsRecorderReplaying() ? C_TestRecording::Of(controller) : nullptr) {
        const C_StringA choice = recorder->GetRecordedMenuChoice();
        C_Buffer unused, answer;
        recorder->RecordElementEvent(unused, 0, choice);
        answer.WriteStringA(choice);
        command.Answer(answer);
        return;
    }
    if (controller.IsPopupMenuOpen()) {
        command.Answer(C_Fe__PopupContextMenu::kNoChoice); // only one menu can be open
        return;
    }
    command.AnswerLater();
    controller.ShowPopupMenu(command.reader, command.answerId);
}

void OnBeep(C_ServerCommand& command)
{
    const int32_t frequency = command.reader.ReadInt32Or(0);
    const int32_t duration = command.reader.ReadInt32Or(0);
    Beep(static_cast<DWORD>(frequency), static_cast<DWORD>(duration));
    command.Answer(1);
}

// Searches for a text in an editor; the answer is 1 when it was found.
void OnEditorFind(C_ServerCommand& command)
{
    enum { kMatchesCase = 1, kIsWholeWord = 2 };
    C_Buffer& reader = command.reader;
    auto* editor = dynamic_cast<C_Fe__WinEditorFind*>(command.controller.FindElement(reader.ReadInt32Or(-1)));
    C_SyntaxEditor::S_Search search;
    reader.ReadMultiStringU(search.text);
    if (command.GetProtocol() >= since::kSearchOptions) {
        const int32_t options = reader.ReadInt32Or(0);
        search.matchesCase = options & kMatchesCase;
        search.isWholeWord = options & kIsWholeWord;
        reader.SkipMultiString(); // a replacement text, which is not used
    }
    const int32_t start = command.GetProtocol() >= since::kSearchStarts ? reader.ReadInt32Or(-1) : -1;
    command.Answer(editor && editor->FindText(search, start));
}

constexpr S_CommandEntry kQuestionCommands[] = {
    {COM_OOB_CreateWindowsMessageBox, COM_OOB_CreateWindowsMessageBox, S_CommandEntry::kRequest,
     S_CommandEntry::kChangesUi | S_CommandEntry::kCompletesStep, OnMessageBox},
    {COM_OOB_CreateWindowsMessageBox3, COM_OOB_CreateWindowsMessageBox3, S_CommandEntry::kRequest,
     S_CommandEntry::kChangesUi | S_CommandEntry::kCompletesStep, OnMessageBox},
    {COM_OOB_PopupContextMenu, COM_OOB_PopupContextMenu, S_CommandEntry::kRequest, S_CommandEntry::kChangesUi,
     OnPopupMenu},
    {COM_OOB_CreateErrorDlg, COM_OOB_CreateErrorDlg, S_CommandEntry::kRequest, S_CommandEntry::kChangesUi,
     OnErrorDialog},
    {COM_OOB_WinEditorFind, COM_OOB_WinEditorFind, S_CommandEntry::kRequest, S_CommandEntry::kChangesUi, OnEditorFind},
    {COM_OOB_Beep, COM_OOB_Beep, S_CommandEntry::kRequest, S_CommandEntry::kNone, OnBeep},
};

} // namespace

std::span<const S_CommandEntry> GetQuestionCommands()
{
    return kQuestionCommands;
}

} // namespace client
