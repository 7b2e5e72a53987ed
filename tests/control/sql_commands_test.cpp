// The server works with a database of the client's machine.

#include "sample/applications/stock/stock.h"
#include "tests/control/asking.h"
#include "tests/odbc/databases.h"

#include <gmock/gmock.h>

using namespace client;
using ::testing::HasSubstr;

namespace {

struct SqlCommands : Asking
{
    // The number behind the error, which must be none; with its answer that all went well where there is one.
    static int32_t ReadNumber(C_Buffer answer, bool hasResult)
    {
        EXPECT_EQ(answer.ReadInt32Or(-1), 0);
        C_StringA error;
        answer.ReadMultiStringA(error);
        EXPECT_STREQ(error.GetText(), "");
        EXPECT_TRUE(!hasResult || answer.ReadBoolOr(false));
        return answer.ReadInt32Or(-1);
    }

    TemporaryFolder mFolder;
};

TEST_F(SqlCommands, RowsComeToTheServer)
{
    const std::string text = "Driver=SQLite3;Database=" + mFolder.Get("test.db");
    const std::u16string place(text.begin(), text.end());
    const int32_t connection =
        ReadNumber(Ask(COM_OOB_SQL_Connect, Record(place.c_str(), false, false, true, false)), false);
    const int32_t statement = ReadNumber(
        Ask(COM_OOB_SQL_Exec, Record(connection, u"select 'Coffee' as text", "", false, 50, 1, 0, false)), true);
    EXPECT_THAT(AskFor(COM_OOB_SQL_Next, statement), HasSubstr("Coffee"));
    const std::string query = "_privateSQLGetInfo:" + std::to_string(connection);
    EXPECT_THAT(AskFor(COM_OOB_SystemGetStringU, std::u16string(query.begin(), query.end()).c_str()),
                HasSubstr("D<00>B<00>M<00>S<00>_<00>N<00>A<00>M<00>E<00>"));
    ReadNumber(Ask(COM_OOB_SQL_Disconnect, Record(connection, false)), true);
    EXPECT_THAT(AskFor(COM_OOB_SQL_Next, statement), HasSubstr("ODBC"));
}

TEST(StockApplication, ShowsWhatTheDatabaseHas)
{
    const TestStage stage;
    sample::Stock stock;
    const sample::Server server(stock.Start(), [&stock](const sample::S_Event& event, sample::Commands& commands) {
        stock.Answer(event, commands);
    });
    const ClientRun run(server, 460, 260);
    EXPECT_TRUE(Screen().Find(u"5 articles found"));
}

} // namespace
