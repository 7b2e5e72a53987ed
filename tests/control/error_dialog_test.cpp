// The application on the server has failed; the user says what he did.

#include "tests/control/client_run.h"

#include "platform/system/paths.h"
#include "platform/testing/answers.h"

#include <gtest/gtest.h>

#include <filesystem>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;
using sample::Server;

namespace {

class ErrorDialog : public testing::Test
{
protected:
    HWND Show(int32_t request, bool showsText)
    {
        C_Buffer fields;
        fields.WriteStringKindA("Orders");
        fields.WriteStringKindA("Error in line 5:\nIF item = 0 THEN # no such item\n  \"stop\"\nENDIF");
        fields.WriteStringA("orders");
        fields.WriteBoolByte(showsText);
        fields.WriteStringA("IF THEN ENDIF");
        fields.WriteStringA("support@example.org");
        fields.WriteInt32(0);
        mServer.Send(Commands().Ask(COM_OOB_CreateErrorDlg, request, fields));
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        return GetActiveWindow();
    }
    std::vector<int64_t> NextAnswer()
    {
        S_Event event;
        do
            event = mServer.NextEvent(300);
        while (event.code != -1 && event.code != COM_OOB_Returns_int);
        return event.numbers;
    }

    TestStage mStage;
    Server mServer{Commands().Fonts({"Arial 8"}).Show(Form(100, "Order").Size(300, 200))};
    ClientRun mRun{mServer};
};

TEST_F(ErrorDialog, KeepsWhatTheUserWroteUntilItIsSaved)
{
    const std::filesystem::path file = std::filesystem::temp_directory_path() / "error_dialog.cie";
    std::filesystem::remove(file);
    const HWND dialog = Show(9, true);
    Screen().Type(u"I pressed Save").Key(VK_RETURN).Type(u"twice");
    if (const char* pictures = std::getenv("PICTURES"))
        Screen().Picture(std::string(pictures) + "/error.png", dialog);
    Answers().Box(IDNO);
    Screen().Key(VK_ESCAPE);
    ASSERT_TRUE(IsWindow(dialog));
    EXPECT_FALSE(mRun.Controller().FindForm(100)->TakesInput());

    constexpr WPARAM kSave = 236;
    Answers().File(UnmapPath(file.string()));
    SendMessage(dialog, WM_COMMAND, kSave, 0);
    EXPECT_GT(std::filesystem::file_size(file), 100u);
    Screen().Key(VK_ESCAPE);
    EXPECT_FALSE(IsWindow(dialog));
    EXPECT_EQ(NextAnswer(), (std::vector<int64_t>{9, 0}));
    EXPECT_TRUE(mRun.Controller().FindForm(100)->TakesInput());
}

TEST_F(ErrorDialog, EndsTheApplicationAtOnce)
{
    constexpr WPARAM kEnd = 238;
    const HWND dialog = Show(9, false);
    if (const char* pictures = std::getenv("PICTURES"))
        Screen().Picture(std::string(pictures) + "/error-notice.png", dialog);
    SendMessage(dialog, WM_COMMAND, kEnd, 0);
    EXPECT_FALSE(IsWindow(dialog));
    EXPECT_EQ(NextAnswer(), (std::vector<int64_t>{9, 4}));
}

} // namespace
