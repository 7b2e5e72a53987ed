// The client must know every command. A question without an answer would block the server for ever, and a command that
// is not read to its end would make the rest of the package unreadable.

#include "tests/client_run.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::S_Event;

namespace every_command_test {

// clang-format off
// These have names like questions, but are none: answers of the client and the server, also during drags, and two that
// the client does not support.
constexpr Command kNoQuestions[] = {
    COM_OOB_Returns_int, COM_OOB_Returns_long, COM_OOB_Returns_C_Buffer, COM_OOB_DAD_S2F_ReturnOOBID,
    COM_OOB_DAD_S2F_SwitchToDragSource, COM_OOB_DAD_S2F_DropPossible, COM_OOB_DAD_S2F_RenderStringA,
    COM_OOB_DAD_S2F_RenderStringU, COM_OOB_DAD_S2F_RenderRTF, COM_OOB_DAD_S2F_RenderGraphic,
    COM_OOB_DAD_S2F_RenderEMF, COM_OOB_DAD_S2F_RenderBlob, COM_OOB_DAD_S2F_DragLeave, COM_OOB_DAD_OnDropAbort,
    COM_OOB_DAD_RenderAbort, COM_OOB_DAD_OnDropFinish, COM_OOB_SetAbsolutSize, COM_OOB_SetAbsolutPos};

// The commands without an answer that servers of all versions send. New commands need not be added here.
constexpr Command kOrders[] = {
    COM_NOTHING__, COM_DebuggerBreak, COM_DebuggerRun, COM_CreateDialog, COM_CloseFrontend, COM_DeleteElement,
    COM_UpdateDialog, COM_SetFocus, COM_FrontendStarted, COM_CreateLabel, COM_CreateRTFEdit, COM_CreateHTMLEdit,
    COM_CreateGroupBox, COM_CreateDatum, COM_CreateGrafik, COM_CreatePanel, COM_CreateSpinControl,
    COM_CreateCurrencyEdit, COM_CreateMaskEdit, COM_CreateRegister, COM_CreateRegisterSeite, COM_CreateRadioButton,
    COM_CreatePushButton, COM_CreateListBox, COM_CreateCurrencyComboBox, COM_CreateTabelle, COM_CreateSpalte,
    COM_CreateSplitter, COM_CreateTableTree, COM_CreateVRML, COM_CreateKalender, COM_CreateAX_Control,
    COM_UpdateDialogEnds, COM_UpdateGrafikCache2, COM_CreateRTFErgebnis, COM_CreateHTMLErgebnis,
    COM_CreatePixelGraphicViewer, COM_CreateDBTabelle, COM_CreateDBSpalte, COM_CreateTermine, COM_UpdateDlgSprache,
    COM_CreateNumFormatEdit, COM_CreateNumEditComboBox, COM_CreateMaskEditComboBox, COM_ReNeedSendToken,
    COM_WinUpdate, COM_AXServer_RequestValue, COM_CreateWindowlessPanel, COM_UpdateFontCache, COM_CreateTreeTree,
    COM_CreateTreeColumn, COM_CreateDockableFrame, COM_UpdateFormatCache, COM_AbortFrontend,
    COM_ChangeValiditySymbols, COM_UpdateCurrencyMode, COM_UpdateDefaultFormIcon, COM_UpdateTimerDelay,
    COM_CreateUploadWidget, COM_UpdateTooltipDelay, COM_UpdateHeartbeatDelay, COM_ElementSnapshot,
    COM_CreateWebBrowser, COM_SetSplitPosAbsolute, COM_TD_DataShotData, COM_CreateMPFSubFormDialog, COM_InputIdle,
    COM_TD_DataShotData_DF, COM_ModifyLaenderCache, COM_SetSplitterTreeLayout, COM_EnsureVisible,
    COM_UpdateDefaultComboboxIcon, COM_WinGeoRecalc};
// clang-format on

constexpr struct
{
    Command code;
    // The spelling of the constant, made by #name, while code holds its value. GetQuestions sorts
    // the commands by this text.
    std::string_view name;
} kCommands[] = {
#define COMMAND(code, name) {name, #name},
#include "comm/command_list.inc"
#undef COMMAND
};

// A command is a question if its name contains "_OOB_" and kNoQuestions does not list it. A
// question added to the command list is thus tested without a change here, but an answer with such
// a name must be entered in kNoQuestions, or the tests demand a reply to it.
std::vector<Command> GetQuestions()
{
    std::vector<Command> questions;
    for (const auto& [code, name] : kCommands)
        if (name.find("_OOB_") != name.npos && !std::ranges::count(kNoQuestions, code))
            questions.push_back(code);
    return questions;
}

TEST(EveryCommand, IsCarriedOutOrAnswered)
{
    RegisterAll();
    const std::vector<Command> questions = GetQuestions();
    for (const auto& [code, name] : kCommands) {
        const S_CommandEntry* entry = FindCommand(code);
        // Both sides must agree: a question needs an entry of kind kRequest, and another command
        // must not have one. A command that is no question also passes here without an entry,
        // which is why kOrders is looked up separately. A question that stands twice in the list
        // would give a count of 2 and fail.
        EXPECT_EQ(entry && entry->kind == S_CommandEntry::kRequest, std::ranges::count(questions, code) == 1) << name;
    }
    for (const Command code : kOrders)
        EXPECT_TRUE(FindCommand(code)) << GetComCommandName(code).GetText();
}

// Sends each question with only its request number. Left out are questions that end the connection or wait for the
// user.
TEST(EveryCommand, QuestionsWithoutFieldsAreAnsweredOnce)
{
    constexpr Command kExcept[] = {COM_OOB_CreateWindowsMessageBox, COM_OOB_CreateErrorDlg, COM_OOB_SetProtokollVersion,
                                   COM_OOB_PopupContextMenu, COM_OOB_CreateWindowsMessageBox3};
    TestStage stage;
    sample::Server server;
    ClientRun run(server);
    for (const Command code : GetQuestions()) {
        if (std::ranges::count(kExcept, code))
            continue;
        // Each question gets a number of its own, such as 1012 for code 12, so that a late answer
        // to an earlier question is not taken for the answer to this one.
        const int32_t number = 1000 + code;
        server.Send(Commands().Ask(code, number));
        run.Controller().SendHeartbeat(true);
        const S_Event answer = server.NextEvent(1000);
        EXPECT_TRUE(answer.code >= COM_OOB_Returns_int && answer.code <= COM_OOB_Returns_C_Buffer)
            << code << ": " << answer;
        // An answer without numbers is compared as 0, so that the test reports it and does not
        // read past the end of an empty list.
        EXPECT_EQ(answer.numbers.empty() ? 0 : answer.numbers[0], number) << code;
        // The code -1 stands for "no further event", so a second answer to the same question fails
        // here.
        EXPECT_EQ(server.NextEvent().code, -1) << code;
    }
}

// These commands are for missing elements. The command after each of them must still be carried out.
TEST(EveryCommand, CommandsForMissingElementsKeepTheNextOneReadable)
{
    const auto nested = [](C_Buffer& buffer) {
        C_Buffer content;
        content.WriteInt32(1);
        buffer.WriteBlob(content);
    };
    const struct
    {
        int32_t code;
        // Empty for a command without fields. It must be tested before the call, since calling an
        // empty std::function throws.
        std::function<void(C_Buffer&)> fields;
    } cases[] = {
        {COM_SetSplitPosAbsolute, nested},
        {COM_CreateMPFSubFormDialog, nested},
        {COM_TD_DataShotData, [](C_Buffer& buffer) { buffer.WriteBlobA("zip"); }},
        {COM_InputIdle, {}},
        {COM_UpdateDefaultComboboxIcon, [](C_Buffer& buffer) { buffer.WriteInt32(5); }},
        {COM_SetSplitterTreeLayout,
         [](C_Buffer& buffer) {
             C_StringListA list;
             list.Add("100=T:1x2x3");
             buffer.WriteStringArrayA(list);
         }},
        {COM_AXServer_RequestValue,
         [](C_Buffer& buffer) {
             buffer.WriteInt32(1);
             buffer.WriteInt32(7);
             buffer.WriteInt32(8);
             buffer.WriteStringU(u"nine");
         }},
    };
    TestStage stage;
    sample::Server server;
    ClientRun run(server);
    // Raised before each use, so the seven cases expect 101 to 107. A value left over from the
    // case before cannot make a case pass.
    int32_t delay = 100;
    for (const auto& [code, fields] : cases) {
        C_Buffer record, after;
        if (fields)
            fields(record);
        after.WriteInt32(++delay);
        // Both commands go out in one Send. If the client read too few or too many bytes of the
        // first, it would look for the second in the wrong place, and the icon would keep its
        // former value.
        server.Send(Commands().Raw(code, record).Raw(COM_UpdateDefaultFormIcon, after));
        run.Controller().SendHeartbeat(true);
        EXPECT_EQ(run.Controller().GetDefaultFormIcon(), delay) << code;
    }
}

// A newer server may send commands that this client does not know. The server must still get its answers.
TEST(EveryCommand, UnknownRequestsAreAnswered)
{
    constexpr int kNewOrder = 998, kNewQuestion = COM_OOB_SetAbsolutPos, kForgotten = COM_CreateLamp;
    // The handler does nothing although the entry is a request, so the answer that is expected
    // below cannot come from the handler. The entry is static and thus outlives its registration
    // in this test.
    static constexpr S_CommandEntry kSilent{COM_CreateLamp, S_CommandEntry::kRequest, [](C_ServerCommand&) {}};
    TestStage stage;
    int32_t clicks = 0;
    sample::Server server(
        Commands().Show(sample::Form(100, "Order").Add(sample::PushButton(201, "Save").At(10, 10, 80, 24))),
        [&](const S_Event& event, Commands& commands) {
            if (event.IsClick(201) && ++clicks)
                commands.Raw(kNewOrder);
        });
    ClientRun run(server);
    // The server answers the first click with the unknown order. The second click is counted only
    // if the client still works after reading it.
    Screen().Click("Save").Click("Save");
    EXPECT_EQ(clicks, 2);

    RegisterCommands({&kSilent, 1});
    for (const int code : {kNewQuestion, kForgotten}) {
        server.Send(Commands().Ask(code, 7));
        run.Controller().SendHeartbeat(true);
        S_Event answer;
        // Events from the clicks may still be waiting before the answer, so other codes are
        // skipped. The code -1 ends the loop when nothing more comes.
        while (answer.code != COM_OOB_Returns_C_Buffer && (answer = server.NextEvent(1000)).code != -1) {
        }
        EXPECT_EQ(answer.GetNumber(), 7) << code;
    }
}

TEST(EveryCommand, FieldsOfUnknownOrdersAreNoCommands)
{
    constexpr int kNewOrder = 998;
    TestStage stage;
    sample::Server server;
    ClientRun run(server);
    const int32_t icon = run.Controller().GetDefaultFormIcon();
    C_Buffer fields;
    // The fields look like a command themselves: the number of a known one, then its value. A
    // client that skipped just the unknown number and read on would carry them out and set the
    // icon to icon + 1, which differs from the value read before.
    fields.WriteInt16(COM_UpdateDefaultFormIcon);
    fields.WriteInt32(icon + 1);
    server.Send(Commands().Raw(kNewOrder, fields));
    run.Controller().SendHeartbeat(true);
    EXPECT_EQ(run.Controller().GetDefaultFormIcon(), icon);
}

} // namespace every_command_test
