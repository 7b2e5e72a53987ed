// The application on the server has failed, and the user describes what happened.

#include "control/command_tables.h"
#include "tests/client_run.h"

#include "platform/exchange/clipboard.h"
#include "platform/system/paths.h"
#include "platform/system/text.h"
#include "platform/testing/answers.h"
#include "platform/window/tree.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <set>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;
using sample::Server;

namespace error_dialog_test {

// Lets the server ask for the error dialog, uses it as a person would and checks what the server
// gets back. Show sends the request and returns the dialog's window, and NextAnswer reads the
// reply, which starts with the number of the request. Answers to message boxes, menus and file
// dialogs must be prepared before the step that opens them. A comment that was neither saved nor
// mailed makes the dialog ask before it closes.
class ErrorDialog : public testing::Test
{
protected:
    HWND Show(int32_t request, bool showsText, const char* recipients = "support@example.org")
    {
        // The fields have no names on the wire, so their order and kinds must be those that the
        // client reads.
        C_Buffer fields;
        fields.WriteStringKindA("Orders");
        fields.WriteStringKindA("Error in line 5:\nIF item = 0 THEN # no such item\n  \"stop\"\nENDIF");
        fields.WriteStringA("orders");
        fields.WriteBoolByte(showsText);
        fields.WriteStringA("IF THEN ENDIF");
        fields.WriteStringA(recipients);
        fields.WriteInt32(0);
        mServer.Send(Commands().Ask(COM_OOB_CreateErrorDlg, request, fields));
        // The request is only waiting at the server until here. The heartbeat and the run of the
        // screen come before the active window is read, because by then that has to be the dialog.
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        return GetActiveWindow();
    }
    std::vector<int64_t> NextAnswer()
    {
        S_Event event;
        // Skips other events that the client sent in between. A code of -1 ends the search as
        // well, so a missing answer leads to a failed comparison and not to an endless loop.
        do
            event = mServer.NextEvent(300);
        while (event.code != -1 && event.code != COM_OOB_Returns_int);
        return event.numbers;
    }

    // Members are made in this order, and the client needs the server that stands before it.
    TestStage mStage;
    Server mServer{Commands().Show(Form(100, "Order").Size(300, 200))};
    ClientRun mRun{mServer};
};

TEST_F(ErrorDialog, KeepsWhatTheUserWroteUntilItIsSaved)
{
    const std::filesystem::path file = std::filesystem::temp_directory_path() / "error_dialog.cie";
    // A file left by an earlier run would satisfy the check of the size below.
    std::filesystem::remove(file);
    const HWND dialog = Show(9, true);
    Screen().Type(u"I pressed Save").Key(VK_RETURN).Type(u"twice");
    if (const char* pictures = std::getenv("PICTURES"))
        Screen().Picture(std::string(pictures) + "/error.png", dialog);
    // Answers No to the question that Escape raises, so the dialog and the comment stay.
    Answers().Box(IDNO);
    Screen().Key(VK_ESCAPE);
    ASSERT_TRUE(IsWindow(dialog));
    EXPECT_FALSE(mRun.Controller().FindForm(100)->TakesInput());

    constexpr WPARAM kSave = 236;
    Answers().File(UnmapPath(file.string()));
    SendMessage(dialog, WM_COMMAND, kSave, 0);
    EXPECT_EQ(Answers().Files()[0].owner, dialog);
    EXPECT_GT(std::filesystem::file_size(file), 100u);
    // No answer is prepared this time: after saving, the dialog closes without a question.
    Screen().Key(VK_ESCAPE);
    EXPECT_FALSE(IsWindow(dialog));
    EXPECT_EQ(NextAnswer(), (std::vector<int64_t>{9, 0}));
    EXPECT_TRUE(mRun.Controller().FindForm(100)->TakesInput());
}

TEST_F(ErrorDialog, ItsContextMenuCopiesTheText)
{
    RECT place;
    GetWindowRect(Show(9, true), &place);
    // The order matters, as Copy takes only what Select All has marked. Each command is prepared
    // before the right click that opens its menu.
    for (const char* command : {"Select All", "Copy"}) {
        Answers().Menu(command);
        Screen().Click(POINT{place.left + 50, place.top + 90}, VK_RBUTTON);
    }
    std::u16string copied;
    EXPECT_TRUE(GetClipboardText(copied));
    EXPECT_TRUE(copied.starts_with(u"Error in line 5")) << Utf8FromWide(copied);
    Screen().Key(VK_ESCAPE);
}

TEST_F(ErrorDialog, ClosesByItsButtons)
{
    constexpr WPARAM kClose = 233;
    // The button and the window's own close command must end alike, with 0 as the result for
    // request 9.
    for (const auto& [message, command] : {std::pair<UINT, WPARAM>{WM_COMMAND, kClose}, {WM_CLOSE, 0}}) {
        const HWND dialog = Show(9, true);
        SendMessage(dialog, message, command, 0);
        EXPECT_FALSE(IsWindow(dialog)) << message;
        EXPECT_EQ(NextAnswer(), (std::vector<int64_t>{9, 0}));
    }
}

TEST_F(ErrorDialog, ItsButtonsTellWhatTheyDo)
{
    // Tips are told apart by their width. Three buttons have the same tip in both rounds and one
    // changes with the recipients, which makes 3 + 2 = 5.
    std::set<LONG> widths; // each text has another
    for (const char* recipients : {"support@example.org", ""}) {
        const HWND dialog = Show(9, true, recipients);
        POINT origin{};
        ClientToScreen(dialog, &origin);
        // Windows that were there before do not count, so what appears later is taken for a tip.
        const std::vector<HWND> before = platform::TopLevelHandles();
        // Steps of 8 are narrower than a button, so none is missed, and a button met twice adds
        // nothing to the set.
        for (LONG x = 12; x < 140; x += 8) {
            Screen().Move(POINT{origin.x + x, origin.y + 12}).Wait(1500);
            for (const HWND window : platform::TopLevelHandles())
                if (std::ranges::find(before, window) == before.end() && IsWindowVisible(window)) {
                    RECT tip;
                    GetWindowRect(window, &tip);
                    widths.insert(tip.right - tip.left);
                }
        }
        Screen().Key(VK_ESCAPE);
    }
    EXPECT_EQ(widths.size(), 5u) << "four buttons, of which one has two tips";
}

TEST_F(ErrorDialog, ComesBackWhereTheUserPutIt)
{
    const auto placeNow = [&] {
        RECT place;
        GetWindowRect(GetActiveWindow(), &place);
        return place;
    };
    for (const bool isInSight : {true, false}) {
        // Both places are 530 by 360, the size given to MoveWindow. The second lies far to the
        // right of the screen, and from there the dialog must come back to a visible place.
        const RECT chosen = isInSight ? RECT{30, 40, 560, 400} : RECT{5000, 40, 5530, 400};
        MoveWindow(Show(9, true), chosen.left, chosen.top, 530, 360, TRUE);
        Screen().Key(VK_ESCAPE);
        Show(9, true);
        EXPECT_EQ(placeNow().left == chosen.left && placeNow().bottom == chosen.bottom, isInSight);
        EXPECT_LT(placeNow().left, 5000);
        Screen().Key(VK_ESCAPE);
    }
}

constexpr WPARAM kMail = 235;

TEST_F(ErrorDialog, MailsWhatHappened)
{
    const HWND dialog = Show(9, true);
    Screen().Type(u"I pressed Save");
    const std::u16string record(BuildSessionXml(mRun.Controller(), true, false).GetView());
    EXPECT_NE(record.find(u"<MSG>Error in line 5"), std::u16string::npos) << "recorded tests know it, too";
    EXPECT_NE(record.find(u"<SSS>"), std::u16string::npos);

    SendMessage(dialog, WM_COMMAND, kMail, 0);
    ASSERT_EQ(mStage.Programs().size(), 1u);
    const auto& mail = mStage.Programs()[0];
    // Program and arguments are joined, so the checks do not depend on which argument holds a
    // part. The parts are percent-encoded: %5Borders%5D is [orders].
    std::u16string text = mail.program;
    for (const std::u16string& argument : mail.arguments)
        text += u' ' + argument;
    for (const char16_t* part : {u"xdg-email", u"%5Borders%5D", u"I%20pressed%20Save", u"Error%20in%20line%205",
                                 u".cie", u"support@example.org"})
        EXPECT_NE(text.find(part), std::u16string::npos) << C_StringU(part).ToStringA().GetText();
    SendMessage(dialog, WM_COMMAND, kMail, 0);
    EXPECT_EQ(mStage.Programs().size(), 1u) << "once is enough";
    Screen().Key('A', {VK_CONTROL}).Key('C', {VK_CONTROL});
    std::u16string copied;
    EXPECT_TRUE(GetClipboardText(copied));
    EXPECT_NE(copied.find(u"PeakWorkingSetSize"), std::u16string::npos) << "the user sees what else is sent";
    // Mailing counts like saving, so Escape asks nothing although there is a comment.
    Screen().Key(VK_ESCAPE);
    EXPECT_FALSE(IsWindow(dialog)) << "nothing is lost";
}

TEST_F(ErrorDialog, KeepsTheCommentWhenNoMailCanBeSent)
{
    // With such recipients no program is started and a message comes up instead. The attempt does
    // not count as mailed, so Escape still asks about the comment.
    const HWND dialog = Show(9, true, "--attach");
    Answers().Box(IDOK); // the message that the mail could not be sent
    SendMessage(dialog, WM_COMMAND, kMail, 0);
    EXPECT_TRUE(mStage.Programs().empty());
    Screen().Type(u"I pressed Save");
    Answers().Box(IDNO); // the question whether to drop the comment
    Screen().Key(VK_ESCAPE);
    ASSERT_TRUE(IsWindow(dialog));
    Answers().Box(IDYES);
    Screen().Key(VK_ESCAPE);
    EXPECT_FALSE(IsWindow(dialog));
}

TEST_F(ErrorDialog, EndsTheApplicationAtOnce)
{
    constexpr WPARAM kEnd = 238;
    const HWND dialog = Show(9, false);
    if (const char* pictures = std::getenv("PICTURES"))
        Screen().Picture(std::string(pictures) + "/error-notice.png", dialog);
    SendMessage(dialog, WM_COMMAND, kEnd, 0);
    EXPECT_FALSE(IsWindow(dialog));
    // The second number is 4 here, where closing the dialog gives 0, and so the server can tell
    // the two apart.
    EXPECT_EQ(NextAnswer(), (std::vector<int64_t>{9, 4}));
}

} // namespace error_dialog_test
