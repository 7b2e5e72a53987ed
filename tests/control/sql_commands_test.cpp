// The server uses a database on the client's machine. A statement must end when no server waits for its result any
// more.

#include "sample/applications/stock/stock.h"
#include "tests/control/asking.h"
#include "tests/odbc/databases.h"

#include "base/process/message_box.h"
#include "platform/dialog/message_box.h"
#include "platform/system/code_pages.h"

#include <chrono>
#include <gmock/gmock.h>

using namespace client;
using ::testing::HasSubstr;
using ::testing::MatchesRegex;

namespace sql_commands_test {

// Lets the server run SQL statements on the client through an ODBC driver for SQLite, with a
// database in a temporary folder. A test first calls Connect and passes the number it returns to
// the later requests, and a statement that was executed has a number of its own for fetching rows.
// Message boxes are not displayed but collected as text. Two tests start a statement without end
// and measure how soon the client gives it up, once when the client closes and once when the
// server hangs up. The last test does without this fixture and runs a whole sample application.
struct SqlCommands : Asking
{
    // Installing the handler returns the one before it, which is kept for the destructor. The
    // handler writes to mShown, which is declared before mFormer and so exists already. IDOK
    // answers each box as if the user had confirmed it.
    SqlCommands()
        : mFormer(SetMessageHandler([this](HWND, const C_StringU& text, const C_StringU& caption, UINT) {
            mShown += Utf8FromWide((caption + C_StringU(u": ") + text).GetView());
            return IDOK;
        }))
    {
    }
    // The handler holds a pointer to this object, so it must not stay installed any longer than
    // the object lives.
    ~SqlCommands() override { SetMessageHandler(mFormer); }

    // Reads the number after the error, which must be empty. If there is a result, the flag for success must be set.
    static int32_t ReadNumber(C_Buffer answer, bool hasResult)
    {
        EXPECT_EQ(answer.ReadInt32Or(-1), 0);
        C_StringA error;
        answer.ReadMultiStringA(error);
        EXPECT_STREQ(error.GetText(), "");
        // The flag is read only if there is a result. Otherwise the number follows the error
        // directly, and reading a flag would shift it.
        EXPECT_TRUE(!hasResult || answer.ReadBoolOr(false));
        return answer.ReadInt32Or(-1);
    }

    int32_t Connect()
    {
        const std::string text = "Driver=SQLite3;Database=" + mFolder.Get("test.db");
        const std::u16string place(text.begin(), text.end());
        return ReadNumber(Ask(COM_OOB_SQL_Connect, Record(place.c_str(), false, false, true, false)), false);
    }

    // The time in milliseconds until the client stops a statement that would never end.
    int64_t TimeOfEndless(int32_t connection)
    {
        // The recursion has no limit, and max needs all rows before it can give the first one, so
        // the statement returns nothing until it is stopped.
        const C_Buffer fields =
            Record(connection, u"with recursive k(i) as (select 1 union all select i + 1 from k) select max(i) from k",
                   "", false, 50, 1, 0, false);
        sample::Commands commands;
        commands.Ask(COM_OOB_SQL_Exec, 1, [&](C_Buffer& buffer) { sample::Append(buffer, fields); });
        // The request is only queued here, because waiting for its answer would block the test.
        // The client gets it in reply to the package that the timer event causes, and the clock
        // starts just before that.
        mServer.Send(std::move(commands));
        const auto start = std::chrono::steady_clock::now();
        mRun.Controller().OnServerTimer(1, {}, {.repeats = true}); // an event that makes the client send a package
        Screen().Run();
        return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - start).count();
    }

    TemporaryFolder mFolder;
    std::string mShown; // the texts of message boxes
    const MessageHandler mFormer;
};

TEST_F(SqlCommands, RowsComeToTheServer)
{
    const int32_t connection = Connect();
    const int32_t statement = ReadNumber(
        Ask(COM_OOB_SQL_Exec, Record(connection, u"select 'Coffee' as text", "", false, 50, 1, 0, false)), true);
    EXPECT_THAT(AskFor(COM_OOB_SQL_Next, statement), HasSubstr("Coffee"));
    const std::string query = "_privateSQLGetInfo:" + std::to_string(connection);
    // The text comes as UTF-16, so each letter of DBMS_NAME is followed by a zero byte.
    EXPECT_THAT(AskFor(COM_OOB_SystemGetStringU, std::u16string(query.begin(), query.end()).c_str()),
                HasSubstr("D<00>B<00>M<00>S<00>_<00>N<00>A<00>M<00>E<00>"));
    ReadNumber(Ask(COM_OOB_SQL_Disconnect, Record(connection, false)), true);
    // The connection has taken the statement with it, so its old number now leads to an error
    // instead of a row.
    EXPECT_THAT(AskFor(COM_OOB_SQL_Next, statement), HasSubstr("ODBC"));
}

TEST_F(SqlCommands, ErrorsAreShownOnRequestInTheLanguageOfTheUser)
{
    SetThreadUILanguage(LANG_FRENCH);
    const int32_t connection = Connect();
    // The answer names the missing table both times, and the last argument decides whether the
    // user sees a box as well.
    for (const bool isShown : {false, true})
        EXPECT_THAT(AskFor(COM_OOB_SQL_Exec, connection, u"select * from nothing", "", isShown), HasSubstr("nothing"));
    EXPECT_THAT(mShown, MatchesRegex("Erreur ODBC: .* S1000 dans SQLExecDirect :\n.*\n.*nothing.*\n.*: 1"));
}

TEST_F(SqlCommands, AStatementEndsWithTheClient)
{
    const int32_t connection = Connect();
    // The main thread is busy with the statement, so the closing has to come from another one. The
    // half second lets the statement begin first.
    std::thread user([this] {
        std::this_thread::sleep_for(std::chrono::milliseconds(500));
        mRun.Frame().SetClosing(true);
    });
    EXPECT_LT(TimeOfEndless(connection), 4000);
    // The thread has to end before the flag is reset, or it could set it again. A std::thread that
    // is destroyed without join would also end the whole program.
    user.join();
    mRun.Frame().SetClosing(false);
}

TEST_F(SqlCommands, AStatementEndsWithItsServer)
{
    // Otherwise the client might reconnect before the statement ends.
    mRun.Controller().GetStartParameters().noRestart = true;
    const int32_t connection = Connect();
    // This comes after Connect, which still needs a server that answers.
    mServer.Next(sample::Fault::HangUpAfter);
    EXPECT_LT(TimeOfEndless(connection), 4000);
}

TEST(StockApplication, ShowsWhatTheDatabaseHas)
{
    NeedPackage("libsqliteodbc");
    const TestStage stage;
    // Declared before the server, whose callback refers to it, so that it lives longer.
    sample::Stock stock;
    const sample::Server server(stock.Start(), [&stock](const sample::S_Event& event, sample::Commands& commands) {
        stock.Answer(event, commands);
    });
    const ClientRun run(server, 460, 260);
    EXPECT_TRUE(Screen().Find(u"5 rows found"));
}

} // namespace sql_commands_test
