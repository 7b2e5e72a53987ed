// Commands that ask the user something: message boxes, error messages and menus. The answer is sent later, when the
// user has chosen.

#include "control/command_tables.h"
#include "control/controller.h"
#include "control/error_dialog.h"
#include "control/test_recording.h"

#include "base/text/number_texts.h"
#include "base/values/country_codes.h"
#include "comm/commands.h"
#include "editors/editor_find.h"
#include "services/drag_source.h"
#include "widgets/message_box.h"

#include "platform/dialog/dialog.h"
#include "platform/dialog/message_box.h"

namespace client {

namespace {

// --- Late answers ---------------------------------------------------------------------------------------------------

// Continues the command loop, which was left for the question.
void SendChoice(C_DeskFrontController& controller, int32_t choice, int32_t answerId)
{
    controller.BeginWait(controller.GetRules().MustSendOOBAnswer());
    controller.SendOOBReturnInt(choice, answerId);
    controller.GetRules().mbIsAwaited = true;
    controller.RunAnswerLoop();
}

void AnswerSpecialDialog(C_DeskFrontController& controller, int32_t result, int32_t answerId)
{
    if (!controller.GetMainFrame()->HasWindow())
        return;
    controller.GetMainFrame()->StopHeartbeatTimer();
    if (!controller.GetOpenDialogs().HideEndedDialog())
        return;
    if (C_EventRecorder* recorder = controller.GetRecorder())
        recorder->RecordTestStepEnd(result);
    SendChoice(controller, result, answerId);
}

void AnswerPopupMenu(C_DeskFrontController& controller, int32_t item, int32_t answerId)
{
    if (!controller.GetMainFrame()->HasWindow())
        return;
    controller.GetMainFrame()->StopHeartbeatTimer();
    if (C_EventRecorder* recorder = controller.GetRecorder()) {
        const C_StringList path = controller.GetPopupMenu().GetItemPath(item + kFirstMenuCommand);
        C_Buffer* event =
            item == C_Fe__PopupContextMenu::kNoChoice || !path.IsEmpty() ? controller.GetComBuffer() : nullptr;
        if (event)
            recorder->RecordElementEvent(*event, 0, EncodeBase64ListU(path));
    }
    SendChoice(controller, item, answerId);
}

// --- Commands -------------------------------------------------------------------------------------------------------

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
    const auto show = [&] {
        return C_Fe__MessageBox::Show(controller, request, [&controller, id = command.answerId](int32_t result) {
            AnswerSpecialDialog(controller, result, id);
        });
    };
    // A new form that is about to appear is activated itself.
    const HWND former = controller.HasWindowOperations() ? 0 : GetActiveWindow();
    if (controller.GetOpenDialogs().ShowSpecialDialog(request.caption, former, show))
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
    C_DeskFrontController& controller = ControllerOf(command);
    const auto show = [&] {
        return C_Fe__ErrorDlg::Show(
            controller, error, controller.GetSettings().errorSubject,
            [&controller, id = command.answerId](int32_t result) { AnswerSpecialDialog(controller, result, id); });
    };
    if (!controller.GetOpenDialogs().ShowSpecialDialog(application, GetActiveWindow(), show)) {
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
    if (controller.GetPopupMenu().IsPopupMenuOpen()) {
        command.Answer(C_Fe__PopupContextMenu::kNoChoice); // only one menu can be open
        return;
    }
    command.AnswerLater();
    // An open dialog keeps the focus.
    const C_Client__Form* form =
        controller.IsSpecialDialogShown() || ModalDialog() ? nullptr : controller.GetCurrentForm();
    const CWnd* window = form ? form->GetFormWindow() : nullptr;
    if (window && window->m_hWnd && GetForegroundWindow() != GetAncestor(window->m_hWnd, GA_ROOT))
        SetForegroundWindow(window->m_hWnd);
    C_DelayedRenderDrag::SuppressDrags(); // the last press was for the menu, not for a drag
    controller.GetPopupMenu().Show(
        command.reader, command.GetProtocol(), controller.GetMainFrame()->GetWindow(),
        [&controller, id = command.answerId](int32_t item) { AnswerPopupMenu(controller, item, id); });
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

using E = S_CommandEntry;
constexpr E kQuestionCommands[] = {
    {COM_OOB_CreateWindowsMessageBox, E::kRequest, OnMessageBox, E::kChangesUi | E::kCompletesStep},
    {COM_OOB_CreateWindowsMessageBox3, E::kRequest, OnMessageBox, E::kChangesUi | E::kCompletesStep},
    {COM_OOB_PopupContextMenu, E::kRequest, OnPopupMenu, E::kChangesUi},
    {COM_OOB_CreateErrorDlg, E::kRequest, OnErrorDialog, E::kChangesUi},
    {COM_OOB_WinEditorFind, E::kRequest, OnEditorFind, E::kChangesUi},
    {COM_OOB_Beep, E::kRequest, OnBeep},
};

} // namespace

std::span<const S_CommandEntry> GetQuestionCommands()
{
    return kQuestionCommands;
}

} // namespace client
