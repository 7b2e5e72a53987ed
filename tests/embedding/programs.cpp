// Programs that the server starts. Marks at the end of the command say how.

#include "tests/control/asking.h"

#include "base/text/string_a.h"
#include "comm/timed_log.h"
#include "embedding/program_start.h"

#include "platform/system/errors.h"
#include "platform/system/process.h"
#include "platform/testing/stage.h"
#include "platform/window/window.h"

#include <gtest/gtest.h>

using namespace client;

namespace programs_test {

TEST(StartedPrograms, FollowTheMarksOfTheirCommand)
{
    const struct
    {
        const char16_t* command;
        int show;
        bool isWaitedFor;
    } cases[] = {
        {u"true", SW_SHOW, true},       {u"true  ", SW_SHOW, true},     {u"true $", SW_HIDE, true},
        {u"true&", SW_MINIMIZE, false}, {u"true $ & ", SW_HIDE, false}, {u"true & $", SW_HIDE, false},
    };
    for (const auto& [command, show, isWaitedFor] : cases) {
        C_StringU error;
        {
            const platform::TestStage stage;
            EXPECT_EQ(StartProcessAndWait(command, error), kStarted);
            ASSERT_EQ(stage.Programs().size(), 1u);
            EXPECT_EQ(stage.Programs()[0].show, show) << C_StringU(command).ToStringA().GetText();
            EXPECT_EQ(stage.Programs()[0].program, u"true");
        }
        DWORD process = 0; // is told only when nobody waits for its end
        EXPECT_EQ(StartProcessAndWait(command, error, &process), kStarted);
        EXPECT_EQ(process == 0, isWaitedFor) << C_StringU(command).ToStringA().GetText();
        EXPECT_TRUE(error.IsEmpty());
    }
    C_StringU error;
    EXPECT_EQ(StartProcessAndWait(u"no-such-program", error), kNotStarted);
    EXPECT_EQ(error.GetView(), u"WinExec failed: 2");
}

TEST(StartedPrograms, GetThePathsThatVariablesName)
{
    const platform::TestStage stage;
    setenv("ORDERS", "/tmp/my orders", 1);
    C_StringU error;
    StartProcessAndWait(u"%ORDERS%/print %ORDERS%/5.pdf \"%ORDERS% all\" 50%", error);
    unsetenv("ORDERS");
    ASSERT_EQ(stage.Programs().size(), 1u);
    EXPECT_EQ(stage.Programs()[0].program, u"/tmp/my orders/print");
    EXPECT_EQ(stage.Programs()[0].arguments,
              (std::vector<std::u16string>{u"/tmp/my orders/5.pdf", u"/tmp/my orders all", u"50%"}));
}

TEST(StartedPrograms, LeaveTheClientAtWorkWhileItWaits)
{
    CWnd window;
    window.CreateEx(0, nullptr, u"", WS_POPUP, 0, 0, 10, 10, 0, 0);
    PostMessage(window.m_hWnd, WM_CLOSE, 0, 0);
    C_StringU error;
    EXPECT_EQ(StartProcessAndWait(u"sleep 0.1", error), kStarted);
    EXPECT_FALSE(IsWindow(window.m_hWnd));
}

using StartedByServer = Asking;

TEST_F(StartedByServer, OutsideObjectsMayBeMissing)
{
    EXPECT_EQ(AskFor(COM_OOB_AXServer_TriggerAX, 5, u"Tea"), Shown(Record(1)));
}

TEST_F(StartedByServer, ObjectsThatItMissesAreInTheLog)
{
    std::FILE* const file = std::tmpfile(); // the log keeps it
    g_ActiveXLog.Open(file);
    AskFor(COM_AX_OOB_Release, 4711);
    char text[1000] = {};
    std::rewind(file);
    std::fread(text, 1, sizeof text - 1, file);
    EXPECT_NE(std::string(text).find("4711"), std::string::npos) << text;
}

TEST_F(StartedByServer, ScriptsOfPagesAreNoPrograms)
{
    for (const char16_t* command : {u"[JAVASCRIPT:202]print()", u"[javascript:202]print()"})
        EXPECT_EQ(AskFor(COM_OOB_Call, command).substr(0, 16), Shown(Record(0))) << "there is no such page";
    EXPECT_TRUE(mStage.Programs().empty());
    AskFor(COM_OOB_Call, u"print");
    EXPECT_EQ(mStage.Programs().size(), 1u);
}

TEST_F(StartedByServer, ItHearsWhyOneDidNotStart)
{
    const auto before = platform::SetProgramStarter([](const platform::ProgramStart&) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return false;
    });
    C_Buffer answer = Ask(COM_OOB_Call, Record(u"no-such-program"));
    C_StringU reason;
    EXPECT_EQ(answer.ReadInt32Or(-1), kNotStarted);
    answer.ReadMultiStringU(reason);
    EXPECT_EQ(reason, u"WinExec failed: 2");
    platform::SetProgramStarter(before);
}

} // namespace programs_test
