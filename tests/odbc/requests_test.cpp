// The server's requests, answered by real databases.

#include "tests/odbc/databases.h"
#include "tests/odbc/requests.h"

#include "odbc/running_statement.h"

#include <ctime>
#include <gmock/gmock.h>

using namespace client;
using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::MatchesRegex;

namespace {

// Sends the requests to live databases and checks values, errors and timing. The tests of
// Databases run once for each driver, whose place in this list is the test's parameter and must
// agree with IsPostgres and IsMaria. PostgreSQL and MariaDB start when first needed and serve the
// whole suite, so tables outlast a test and each test needs names of its own; SQLite gets a new
// file each time. Most tests talk through Server, while those about sharing, restarts and lost
// databases use S_Asker, which goes through AnswerSqlRequest. Tests that change settings of the
// process run in a child process.
constexpr const char* kDrivers[] = {"SQLite", "PostgreSQL", "MariaDB"};

class Databases : public ::testing::TestWithParam<int>
{
protected:
    // Ends the servers with the suite and not with the static objects at the end of the process.
    static void TearDownTestSuite()
    {
        s_Postgres.reset();
        s_Maria.reset();
    }

    bool IsPostgres() const { return GetParam() == 1; }
    bool IsMaria() const { return GetParam() == 2; }
    // Within one test, repeated calls lead to the same database, on which the tests with several
    // connections rely.
    std::string GetConnection()
    {
        if (IsPostgres())
            return StartOnce(s_Postgres).GetConnection();
        if (IsMaria())
            return StartOnce(s_Maria).GetConnection();
        return "Driver=SQLite3;Database=" + mFolder.Get("test.db");
    }
    // The type for binary values of any length.
    const char* GetBytesType() const { return IsPostgres() ? "bytea" : IsMaria() ? "longblob" : "blob"; }

    // Inside this template, Server is the type of the database server and hides the struct from
    // requests.h.
    template <class Server> static Server& StartOnce(std::unique_ptr<Server>& server)
    {
        if (!server)
            server = std::make_unique<Server>();
        return *server;
    }
    static inline std::unique_ptr<PostgresServer> s_Postgres;
    static inline std::unique_ptr<MariaServer> s_Maria;
    // New for each test, and with it the database of SQLite.
    TemporaryFolder mFolder;
};
// The names of the drivers end the names of the tests, so that one database can be chosen with a
// filter.
INSTANTIATE_TEST_SUITE_P(All, Databases, ::testing::Range(0, 3), [](const auto& info) { return kDrivers[info.param]; });

TEST_P(Databases, ParametersOfEveryTypeAreReadBack)
{
    Server server(GetConnection());
    ASSERT_GE(server.connectionId, 0) << server.error;
    const std::string number = IsPostgres() ? "double precision" : "double";
    server.Exec(("create table v (number " + number + ", at timestamp(3), day date, name varchar(400), data " +
                 GetBytesType() + ")")
                    .c_str());
    ASSERT_TRUE(server.isDone) << server.error;
    const int32_t insert = server.Prepare("insert into v values (?, ?, ?, ?, ?)");
    ASSERT_TRUE(server.isDone) << server.error;
    // A quarter of a second, which the three decimals of timestamp(3) can keep.
    const SQL_TIMESTAMP_STRUCT time = {2020, 2, 1, 13, 5, 7, 250000000};
    // The quote and the second statement would do harm if the value were pasted into the text of
    // the statement.
    const C_StringU name = Wide("Grüße, Ωmega'; drop table v; --");
    const C_StringU longName = C_StringU(std::u16string(390, u'x').c_str());
    const std::vector<C_ODBC_Parameter> rows[] = {
        {Number(123456789.25), Time(time), Date({1812, 12, 31}), Text(name), Binary(45000)},
        {Number(-0.5), Time(time), Date({1, 1, 1}), Text(longName), Binary(10)},
        {{}, {}, {}, {}, {}},
    };
    for (const auto& row : rows) {
        server.ExecWith(insert, row);
        EXPECT_TRUE(server.isDone) << server.error;
        EXPECT_EQ(server.changed, 1);
    }
    // Two values for five marks are refused, and the table keeps its three rows, as the select
    // below shows.
    server.ExecWith(insert, {Number(1), Number(2)});
    EXPECT_EQ(server.error, "wrong parameter count");

    const int32_t all = server.Exec("select * from v");
    ASSERT_TRUE(server.isDone) << server.error;
    // The refused call must leave the open statement alone: all its rows are still read
    // afterwards.
    server.ExecWith(all, {}, -1);
    EXPECT_EQ(server.error, "wrong parameter count");
    // A date is 65536 times the day of the year plus the year: February 1, 2020 gives 32 * 65536 +
    // 2020 = 2099172, and December 31, 1812 gives 366 * 65536 + 1812. In 218438738 the upper half
    // is 13 * 256 + 5 for the hour and minute, and the lower half is 7250 milliseconds. The last
    // row shows what nulls look like.
    EXPECT_EQ(server.Next(all),
              "123456789.25 | 2099172,218438738 | 23987988 | Grüße, Ωmega'; drop table v; -- | <45000 bytes, 45000>\n"
              "-0.5 | 2099172,218438738 | 65537 | <390 characters> | <10 bytes, 10>\n"
              "-nan | -1,-1 | -1 |  | <0 bytes, 0>\n");
    EXPECT_EQ(server.Next(all), "end");
    EXPECT_EQ(server.error, "");

    const int32_t find = server.Prepare("select day from v where name = ?");
    // The first round reads the row but not the end, so the second one has to execute a statement
    // whose rows are still open.
    for (int i = 0; i < 2; ++i) {
        server.ExecWith(find, {Text(name)});
        ASSERT_TRUE(server.isDone) << server.error;
        EXPECT_EQ(server.Next(find), "23987988\n");
    }
}

TEST_P(Databases, RowsTravelInBlocks)
{
    Server server(GetConnection());
    server.Exec("create table n (a integer, b smallint, c bigint)");
    // The 120 rows start at 1 - 2147483649 = -2147483648, the smallest number of 32 bits. The last
    // column has the largest of 64 bits, which would be rounded if it travelled as a double.
    server.Exec("insert into n with recursive k(i) as (select 1 union all select i + 1 from k where i < 120)"
                " select i - 2147483649, 7, 9223372036854775807 from k");
    ASSERT_TRUE(server.isDone) << server.error;
    EXPECT_EQ(server.changed, 120);
    const int32_t statement = server.Exec("select a, b, c from n order by a");
    std::vector<size_t> rows;
    for (std::string next = server.Next(statement); next != "end"; next = server.Next(statement)) {
        EXPECT_THAT(next, HasSubstr(" | 7 | 9223372036854775807\n"));
        rows.push_back(static_cast<size_t>(std::ranges::count(next, '\n')));
    }
    // Exec asks for 50 rows at a time if nothing else is said, which leaves 20 for the third
    // answer.
    EXPECT_EQ(rows, (std::vector<size_t>{50, 50, 20}));
    EXPECT_EQ(server.error, "");
    server.Ask(HandleSqlCloseCursor, statement);
    EXPECT_TRUE(server.isDone);
    // The id of a connection is a valid handle, but of the wrong kind.
    server.Ask(HandleSqlCloseCursor, server.connectionId);
    EXPECT_EQ(server.error, "Handle is not a SQL-statement handle");
}

TEST_P(Databases, EveryTextKeepsItsCharacters)
{
    Server server(GetConnection());
    server.Exec(Wide("create table \"Größe ΩØ\" (\"Länge €\" varchar(20))"));
    // Differs from the first table in its last letter only. If that letter got lost on the way,
    // the columns of both could be listed, and "Breite" would appear.
    server.Exec(Wide("create table \"Größe ΩÜ\" (\"Breite\" varchar(20))"));
    server.Exec(Wide("insert into \"Größe ΩØ\" values ('Öl, 5 €, Ω 🎉')"));
    ASSERT_TRUE(server.isDone) << server.error;
    const int32_t statement = server.Exec(Wide("select * from \"Größe ΩØ\" where \"Länge €\" like '%€%'"));
    EXPECT_EQ(server.Next(statement), "Öl, 5 €, Ω 🎉\n");
    EXPECT_THAT(server.ReadNames(server.Ask(HandleSqlStatementColumns, statement)), ElementsAre("Länge €"));
    EXPECT_THAT(server.ReadNames(server.Ask(HandleSqlColumnsA, server.connectionId, {Wide("Größe ΩØ")})),
                ElementsAre("Länge €"));
    // The name of the missing table must also survive the way back within the driver's message.
    server.Exec(Wide("select * from \"Übel\""));
    EXPECT_THAT(server.error, HasSubstr("Übel"));
}

// Some drivers miscount letters whose codes end in D8 to DB, know only the letters of the connection's character set,
// or take nothing but UTF-8.
TEST_P(Databases, AllLettersComeThrough)
{
    // 200 words of 32 letters make the 6400 characters expected below.
    constexpr int kInWord = 32, kWords = 200;
    // The ANSI driver and latin1 stand for connections whose character set lacks most of these
    // letters.
    Server server(IsPostgres() ? StartOnce(s_Postgres).GetConnection("ANSI")
                               : GetConnection() + (IsMaria() ? ";charset=latin1" : ""));
    server.Exec(IsMaria() ? "create table f (word varchar(40), whole longtext)"
                          : "create table f (word varchar(40), whole text)");
    const int32_t insert = server.Prepare("insert into f values (?, ?)");
    const int32_t find = server.Prepare("select word, whole from f where word = ?");
    // Latin, Greek, Cyrillic, Hebrew, Arabic and Chinese
    for (const auto& [first, last] :
         {std::pair(0xC0, 0x17F), {0x370, 0x3FF}, {0x400, 0x4FF}, {0x5D0, 0x5EF}, {0x620, 0x63F}, {0x5FC0, 0x60FF}})
        for (int start = first; start < last; start += kInWord) {
            std::u16string word, whole;
            // A last word can run beyond its range: the fifth one from 0x370 starts at 0x3F0 and
            // ends at 0x40F.
            for (int i = 0; i < kInWord; ++i)
                word += static_cast<char16_t>(start + i);
            for (int i = 0; i < kWords; ++i)
                whole += word;
            const C_StringU text(word);
            server.ExecWith(insert, {client::Text(text), client::Text(C_StringU(whole))});
            ASSERT_TRUE(server.isDone) << server.error;
            // The word is found again only if it is converted in the condition just as it was in
            // the insert.
            server.ExecWith(find, {client::Text(text)});
            C_StringA utf8;
            C_StringU::ToUtf8(text, utf8);
            EXPECT_EQ(server.Next(find), utf8.GetText() + std::string(" | <6400 characters>\n")) << server.error;
        }
}

TEST_P(Databases, AnEmptyTextMayBeKept)
{
    Server server(GetConnection());
    server.Exec("create table e (id integer, name varchar(9))");
    const int32_t insert = server.Prepare("insert into e values (?, ?)");
    // The first row gets an empty text, the second one a null.
    server.ExecWith(insert, {Number(1), Text("", true)});
    server.ExecWith(insert, {Number(2), {}});
    EXPECT_EQ(server.Next(server.Exec("select id from e where name is null")), "2\n") << server.error;
    // Both rows read alike, since an answer shows a null text as an empty one; only the condition
    // above tells them apart.
    EXPECT_EQ(server.Next(server.Exec("select name from e order by id")), "\n\n");
}

TEST_P(Databases, NumbersKeepTheirValue)
{
    Server server(GetConnection());
    // The second column holds 4000000000, which is too much for a signed number of 32 bits, so
    // PostgreSQL and MariaDB get an unsigned type.
    server.Exec(IsPostgres() ? "create table w (money numeric(12, 2), whole oid, name varchar(20), part real)"
                : IsMaria()  ? "create table w (money decimal(12, 2), whole int unsigned, name varchar(20), part float)"
                             : "create table w (money decimal(12, 2), whole integer, name varchar(20), part real)");
    // 19.99 has no exact binary form, yet it must arrive as these digits in the decimal column and
    // in the text. -0.75 is exact even as a float.
    server.ExecWith(server.Prepare("insert into w values (?, ?, ?, ?)"),
                    {Number(19.99), Number(4e9), Number(19.99), Number(-0.75)});
    ASSERT_TRUE(server.isDone) << server.error;
    const int32_t find = server.Prepare("select money, whole, name, part from w where money = ? and name = ?");
    // The comparison must work as well: a number that is slightly off would not find the row.
    server.ExecWith(find, {Number(19.99), Text("19.99")});
    EXPECT_EQ(server.Next(find), "19.99 | 4000000000 | 19.99 | -0.75\n") << server.error;
}

TEST_P(Databases, TrueIsOne)
{
    Server server(GetConnection());
    server.Exec("create table y (yes bit(1))");
    // Only SQLite, parameter 0, gets a plain 1; the others take a literal for bits.
    server.Exec(GetParam() == 0 ? "insert into y values (1)" : "insert into y values (b'1')");
    EXPECT_EQ(server.Next(server.Exec("select yes from y")), "1\n") << server.error;
}

// The driver counts each emoji as one character.
TEST_P(Databases, TextsFullOfEmojisComeWhole)
{
    Server server(GetConnection());
    server.Exec(IsMaria() ? "create table j (id integer, a varchar(10), b varchar(3000), c longtext)"
                          : "create table j (id integer, a varchar(10), b varchar(3000), c text)");
    const int32_t insert = server.Prepare("insert into j values (?, ?, ?, ?)");
    // Each emoji is a pair of UTF-16 units. Room that is reckoned from the driver's count of
    // characters would therefore be half of what is needed.
    const auto emojis = [](int count) {
        std::u16string text;
        while (count-- > 0)
            text += u"\U0001F389";
        return Text(C_StringU(text.c_str()));
    };
    // Two rows show that a value doesn't spill into the next row.
    for (int i = 0; i < 2; ++i)
        server.ExecWith(insert, {Number(i), emojis(10), emojis(1500), emojis(40000)});
    ASSERT_TRUE(server.isDone) << server.error;
    const std::string ten = "🎉🎉🎉🎉🎉🎉🎉🎉🎉🎉";
    // 1500 and 40000 emojis are 3000 and 80000 units. Ten are only 20 units, below the 100 from
    // which ReadValue gives just the length.
    EXPECT_EQ(server.Next(server.Exec("select * from j order by id")),
              "0 | " + ten + " | <3000 characters> | <80000 characters>\n1 | " + ten +
                  " | <3000 characters> | <80000 characters>\n")
        << server.error;
}

// Values are complete, whatever size the driver reports for the column, and wherever they are in a block of rows.
TEST_P(Databases, NoValueIsCut)
{
    Server server(GetConnection());
    // SQLite does not enforce the 5 of varchar(5), so the column holds texts of 3000 characters
    // while its declaration promises 5.
    server.Exec(IsPostgres() ? "create table l (id integer, a varchar, b text, c bytea)"
                : IsMaria()  ? "create table l (id integer, a varchar(4000), b longtext, c longblob)"
                             : "create table l (id integer, a varchar(5), b text, c blob)");
    const int32_t insert = server.Prepare("insert into l values (?, ?, ?, ?)");
    constexpr size_t kLengths[] = {3, 3000, 3, 3000, 256}; // the last text fills its room with PostgreSQL
    std::string expected;
    for (int i = 0; i < 5; ++i) {
        // Short and long rows take turns, so a block has a long value between short ones.
        const bool isLong = i % 2 == 1;
        const size_t length = kLengths[i];
        server.ExecWith(insert, {Number(i), Text(C_StringU(std::u16string(length, u'a').c_str())),
                                 Text(C_StringU(std::u16string(isLong ? 100000 : 2, u'\u00DF').c_str())),
                                 Binary(isLong ? 70000 : 7)});
        ASSERT_TRUE(server.isDone) << server.error;
        // Follows the notation of ReadValue: short texts as they are, long ones as their length,
        // and the bytes with their sum.
        expected += std::to_string(i) + " | " +
                    (length < 100 ? std::string(length, 'a') : "<" + std::to_string(length) + " characters>") +
                    (isLong ? " | <100000 characters> | <70000 bytes, 70000>\n" : " | ßß | <7 bytes, 7>\n");
    }
    // Every option is tried with and without the late flag, and the rows must be the same ten
    // times.
    for (const char* options : {"", "CURSOR_FORWARD_ONLY", "CURSOR_STATIC", "LATE_BINDING", "LATE_BINDING_LAZY"})
        for (const bool late : {false, true}) {
            const int32_t statement = server.Exec("select * from l order by id", options, 3, late);
            std::string rows;
            int answers = 0;
            for (std::string next = server.Next(statement); next != "end"; next = server.Next(statement), ++answers)
                rows += next;
            EXPECT_EQ(rows, expected) << options << late << server.error;
            // Five rows in blocks of three need two answers. With late binding, whether by option
            // or by flag, each row comes alone.
            EXPECT_EQ(answers, late || strstr(options, "LATE") ? 5 : 2) << options << late;
            server.Ask(HandleSqlCloseCursor, statement);
        }
}

// Some drivers prepare the whole text again for each part of it that is read.
TEST_P(Databases, LongTextsComeInAFewPieces)
{
    constexpr size_t kLength = 10'000'000;
    constexpr double kPatience = 10; // seconds of processor time; with small parts it took 13 without the sanitizers
    Server server(GetConnection());
    server.Exec(IsMaria() ? "create table g (a longtext)" : "create table g (a text)");
    // Counts the processor time of this process and not the waiting, so a busy machine or a slow
    // database server hardly matters.
    const std::clock_t start = std::clock();
    server.ExecWith(server.Prepare("insert into g values (?)"),
                    {Text(C_StringU(std::u16string(kLength, u'a').c_str()))});
    ASSERT_TRUE(server.isDone) << server.error;
    EXPECT_EQ(server.Next(server.Exec("select a from g")), "<10000000 characters>\n");
    EXPECT_LT(static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC, kPatience);
}

TEST_P(Databases, RollbackTakesChangesBack)
{
    Server server(GetConnection(), false);
    server.Exec("create table t (a integer)");
    // The table is committed by itself, because in some databases a rollback would take it back
    // together with the row.
    server.Ask(HandleSqlCommit, server.connectionId);
    server.Exec("insert into t values (1)");
    server.Ask(HandleSqlRollback, server.connectionId);
    EXPECT_TRUE(server.isDone) << server.error;
    EXPECT_EQ(server.Next(server.Exec("select * from t")), "end");
    // This one uses autocommit, so there is no transaction to take back and the request is
    // refused.
    Server other(GetConnection());
    other.Ask(HandleSqlRollback, other.connectionId);
    EXPECT_EQ(other.error, "SQL_Rollback is not possible because you use autocommit.");
}

TEST_P(Databases, TablesAndColumnsAreListed)
{
    Server server(GetConnection());
    server.Exec("create table c (id integer, a_name_that_is_longer_than_thirty_two_characters varchar(40))");
    // With 1 as the last number, the names are followed by the number of columns and their sizes.
    C_Buffer columns = server.Ask(HandleSqlColumnsB, server.connectionId, {"c"}, 1);
    EXPECT_THAT(server.ReadNames(columns), ElementsAre("id", "a_name_that_is_longer_than_thirty_two_characters"));
    EXPECT_EQ(columns.ReadInt32Or(0), 2);
    // Skips the size of the integer column; the next number is that of the text.
    columns.ReadInt32Or(0);
    EXPECT_EQ(columns.ReadInt32Or(0), 40);
    EXPECT_THAT(server.ReadNames(server.Ask(HandleSqlTables, server.connectionId, {""})),
                Contains(IsPostgres() ? "public.c" : "c"));
    server.Exec("create table order_items (id integer)");
    // In the catalog functions of ODBC, an underscore stands for any one character. Unless it is
    // escaped, the search for order_items finds this table too and lists "other".
    server.Exec("create table orderXitems (other integer)");
    EXPECT_THAT(server.ReadNames(server.Ask(HandleSqlColumnsA, server.connectionId, {"order_items"})),
                ElementsAre("id"));
    // A missing table is no error; the list is just empty.
    server.Ask(HandleSqlColumnsA, server.connectionId, {"no_such_table"});
    EXPECT_TRUE(server.isDone);
    if (!IsPostgres())
        return;
    server.Exec(Wide("create schema \"Übersee\""));
    server.Exec(Wide("create table \"Übersee\".häfen (id integer)"));
    for (const char* const driver : {"Unicode", "ANSI"}) {
        // s_Postgres exists by now, since GetConnection started it at the top of this test.
        Server other(s_Postgres->GetConnection(driver));
        EXPECT_THAT(other.ReadNames(other.Ask(HandleSqlTables, other.connectionId, {Wide("Übersee")})),
                    ElementsAre("Übersee.häfen"))
            << driver;
        EXPECT_THAT(other.ReadNames(other.Ask(HandleSqlColumnsA, other.connectionId, {Wide("Übersee.häfen")})),
                    ElementsAre("id"))
            << driver;
    }
}

TEST_P(Databases, SingleBinaryValuesAreWrittenAndRead)
{
    Server server(GetConnection());
    server.Exec((std::string("create table b (id integer, data ") + GetBytesType() + ")").c_str());
    server.Exec("insert into b values (1, null)");
    const std::string bytes(25000, '\2');
    // Writes a request in which the announced length can differ from the 25000 bytes that follow.
    const auto write = [&](const char* condition, int32_t length) {
        C_Buffer request, answer;
        request.WriteInt32(server.connectionId);
        for (const char* text : {"b", "data", condition})
            request.WriteMultiString(text);
        request.WriteInt32(length);
        request.WriteBytes(bytes.data(), 25000);
        C_Buffer copy(request);
        HandleSqlWriteBin(copy, answer);
        C_Buffer reader(answer);
        server.ReadHead(reader);
        return reader.ReadBoolOr(false);
    };
    // Line breaks within the condition must do no harm.
    EXPECT_TRUE(write("id\n=\n1", 25000)) << server.error;
    // No row has this id, so there is nothing to write to.
    EXPECT_FALSE(write("id = 2", 25000));
    EXPECT_FALSE(write("id = 1", 25001));
    EXPECT_FALSE(write("id = 1", -1));
    // After three refused requests, the value must still be the one from the first.
    C_Buffer read = server.Ask(HandleSqlReadBin, server.connectionId, {"b", "data", "id = 1"});
    C_StringA value;
    read.ReadBlobA(value);
    EXPECT_EQ(value.GetView(), bytes) << server.error;
}

TEST_P(Databases, AStatementEndsWhenItsTimeIsOver)
{
    Server server(GetConnection());
    const auto start = std::chrono::steady_clock::now();
    // Two thousand million steps take far longer than the limit of one second.
    server.Next(server.Exec("with recursive k(i) as (select 1 union all select i + 1 from k where i < 2000000000)"
                            " select count(*) from k",
                            "QUERY_TIMEOUT=1"));
    // Only some error is asked for, as each driver words it in its own way.
    EXPECT_NE(server.error, "");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(8));
    // The connection must survive the cancelled statement.
    EXPECT_EQ(server.Next(server.Exec("select 1 as one")), "1\n") << server.error;
    if (IsPostgres()) {
        // Sleeps for longer than the earlier limit: a limit that stayed with the connection would
        // end this statement as well.
        EXPECT_EQ(server.Next(server.Exec("select 7 from pg_sleep(2)")), "7\n") << "it has all the time it needs";
    }
}

// From then on, the limit holds for all statements of the process, so this test has one of its own.
TEST(RowBlocks, HaveAsManyBytesAsTheServerWants)
{
    NeedPackage("libsqliteodbc");
    // In this style the child starts the program anew and runs just this test, so it shares no
    // state with tests that ran before.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto run = [] {
        const TemporaryFolder folder;
        Server server("Driver=SQLite3;Database=" + folder.Get("blocks.db"));
        server.Exec("create table n (a integer)");
        server.Exec("insert into n values (1), (2), (3), (4), (5), (6), (7)");
        const auto countRows = [&](int32_t bytes) {
            server.blockBytes = bytes;
            // Asks for 2 rows, but the number of bytes takes precedence, as the expected 3 and 7
            // show.
            const std::string rows = server.Next(server.Exec("select a from n", "", 2));
            return std::ranges::count(rows, '\n');
        };
        // Written to the error stream, because that is what EXPECT_EXIT compares. A limit of 1
        // byte still yields one row, 30 bytes hold three, and 1000 bytes more than the seven there
        // are.
        for (const int32_t bytes : {1, 30, 1000})
            std::cerr << countRows(bytes) << " rows of " << bytes << " bytes; ";
        _exit(0);
    };
    EXPECT_EXIT(run(), ::testing::ExitedWithCode(0), "1 rows of 1 bytes; 3 rows of 30 bytes; 7 rows of 1000 bytes; ");
}

// Line breaks end comments and can be part of values, so statements must keep them.
TEST_P(Databases, StatementsArriveAsTheyWereWritten)
{
    Server server(GetConnection());
    server.Exec("create table k (id integer, name varchar(20))");
    server.Exec("insert into k values (1, 'a'), (2, 'b'), (3, 'c')");
    // Without the line break, the condition would belong to the comment and all three rows would
    // be deleted.
    server.Exec("delete from k -- old customer\r\nwhere id = 1");
    EXPECT_EQ(server.changed, 1) << server.error;
    // Each database has its own way to quote and comment: dollar signs in PostgreSQL, # and
    // backslashes in MariaDB, doubled quotes and a block comment with a stray quote in SQLite. All
    // three store the same value, which itself looks like the start of a comment.
    const char* const own = IsPostgres() ? "update k set name = $$it's --\nb$$\r\nwhere id = 2"
                            : IsMaria()  ? "update k # all\nset name = 'it\\'s --\nb'\r\nwhere id = 2"
                                         : "update k set name = 'it''s --\nb' /*\n'*/ where id = 2";
    server.Exec(own);
    EXPECT_EQ(server.Next(server.Exec("select name\nfrom k\norder by id")), "it's --\nb\nc\n") << server.error;
}

TEST_P(Databases, ErrorsSayWhereTheyComeFrom)
{
    Server server(GetConnection());
    server.Exec("select * from nothing_there");
    // The pattern must match the whole text: the state, the ODBC function that failed, the
    // driver's message with the name of the table, and the code of the database.
    EXPECT_THAT(server.error,
                MatchesRegex("ODBC Status [0-9A-Z]* at SQLExecDirect:\n.*nothing_there.*\n.*Code: [0-9]*"));
}

TEST_P(Databases, DriversReportTheirAbilities)
{
    Server server(GetConnection());
    C_Buffer request, answer;
    request.WriteInt32(server.connectionId);
    C_Buffer copy(request);
    HandleDriverInfo(copy, answer);
    C_StringU text;
    C_Buffer(answer).ReadStringU(text);
    C_StringA xml;
    C_StringU::ToUtf8(text, xml);
    // MariaDB commits by itself when a statement changes the structure of the database; the other
    // two can take such changes back.
    EXPECT_THAT(
        xml.GetText(),
        HasSubstr(IsMaria()
                      ? "<Info Name=\"TXN_CAPABLE\" Type=\"Numeric\"><Value>3</Value><Text>TC_DDL_COMMIT</Text></Info>"
                      : "<Info Name=\"TXN_CAPABLE\" Type=\"Numeric\"><Value>2</Value><Text>TC_ALL</Text></Info>"));
    // The expected part stops right after the name, so whatever a driver adds to it is ignored.
    EXPECT_THAT(xml.GetText(),
                HasSubstr("<Info Name=\"DBMS_NAME\" Type=\"String\"><Value>" + std::string(kDrivers[GetParam()])));
}

TEST_P(Databases, OlderProtocolsHaveFewerFields)
{
    Server server(GetConnection());
    server.Exec("create table o (a integer)");
    server.Exec("insert into o values (1), (2), (3)");
    // The numbers come in pairs on both sides of each change of the request: 220, 227, 518 and
    // 803.
    for (const int32_t protocol : {219, 220, 226, 227, 517, 518, 802, 803}) {
        server.protocol = protocol;
        const int32_t statement = server.Exec("select a from o order by a", "CURSOR_DYNAMIC", 2);
        EXPECT_TRUE(server.isDone) << protocol << server.error;
        // Two rows are asked for, but before protocol 220 neither the request nor the answer has a
        // place for their number, so one comes.
        EXPECT_EQ(server.Next(statement), protocol < 220 ? "1\n" : "1\n2\n") << protocol;
        const int32_t prepared = server.Prepare("select a from o where a > ? order by a");
        // Here up to 50 rows are asked for, so both that fit come at once, except with protocol
        // 219.
        server.ExecWith(prepared, {Number(1)});
        EXPECT_EQ(server.Next(prepared), protocol < 220 ? "2\n" : "2\n3\n") << protocol << server.error;
        server.Ask(HandleSqlCloseCursor, statement);
        server.Ask(HandleSqlCloseCursor, prepared);
    }
}

TEST_P(Databases, SharedConnectionsEndWithTheirLastUser)
{
    // Optional, so that the last user can leave before the test is over.
    std::optional<Server> first(std::in_place, GetConnection(), true, false, true);
    {
        // All of these ask to share, but only the first has the same settings as the existing
        // connection. The second differs in autocommit and the third may only read.
        const Server second(GetConnection(), true, false, true), other(GetConnection(), false, false, true),
            reader(GetConnection(), true, true, true);
        EXPECT_EQ(second.connectionId, first->connectionId);
        EXPECT_NE(other.connectionId, first->connectionId);
        EXPECT_NE(reader.connectionId, first->connectionId) << "which may write";
    }
    // Three users have left by now, one of them from this very connection, and it still works.
    EXPECT_EQ(first->Next(first->Exec("select 1")), "1\n");
    const int32_t id = first->connectionId;
    first.reset();
    Server later(GetConnection());
    // Another connection asks with the old id, which must be gone with its last user.
    later.Ask(HandleSqlDBMSName, id);
    EXPECT_EQ(later.error, "ODBC: Invalid handle " + std::to_string(id));
}

TEST_P(Databases, ReadOnlyConnectionsOnlyRead)
{
    // This temporary connection may write; it ends with the statement, before the reader connects.
    Server(GetConnection()).Exec("create table r (a integer, b varchar(10))");
    Server reader(GetConnection(), true, true);
    // Blanks and line breaks before the select must not make it look like something else.
    EXPECT_EQ(reader.Next(reader.Exec(" \r\n\tselect 1 from r")), "end");
    EXPECT_EQ(reader.error, "");
    // A semicolon in a text or a quoted name ends no statement, and a quote in a comment opens no
    // text.
    EXPECT_EQ(reader.Next(reader.Exec("select ';' as a /* ' */")), ";\n") << reader.error;
    EXPECT_EQ(reader.Next(reader.Exec("select 1 as \"a;b\"")), "1\n") << reader.error;
    // Most of these hide a second statement. In E'\'' the backslash keeps the text open for one
    // more quote; a check that ignores it takes the second statement for a part of the text.
    // Likewise, the quotes inside comments must not swallow what lies between them.
    for (const char* text :
         {"insert into r values (1, 'a')", "drop table r", "select 1; drop table r", "select 1 -- one\n; drop table r",
          "select 1 as \"a\"; drop table r", "select E'\\''; drop table r", "select /*'*/ 1 /**/; drop table r -- '"}) {
        reader.Exec(text);
        EXPECT_EQ(reader.error, "Handle is not updateable");
        // Preparing is refused too, or the statement could be executed later.
        reader.Prepare(text);
        EXPECT_EQ(reader.error, "Handle is not updateable");
    }
    reader.Ask(HandleSqlWriteBin, reader.connectionId, {"r", "b", ""});
    EXPECT_EQ(reader.error, "Handle is not updateable");
}

// The database sends all results of a procedure before it accepts the next statement.
TEST(MariaDB, WorksOnWhileTheRowsOfAProcedureAreRead)
{
    // A server of its own, because the test adds system tables that other tests don't expect.
    const MariaServer maria;
    Server server(maria.GetConnection());
    // A database that was set up normally has the table of procedures.
    server.Exec("create database mysql");
    server.Exec("use mysql");
    // Debian 12 has the first file, Debian 13 the second one.
    for (const char* path :
         {"/usr/share/mysql/mysql_system_tables.sql", "/usr/share/mariadb/mariadb_system_tables.sql"}) {
        std::ifstream file(path);
        for (std::string line; std::getline(file, line);)
            if (line.starts_with("CREATE TABLE IF NOT EXISTS proc "))
                server.Exec(line.c_str());
    }
    // Back to the database of the connection, where the procedure is made.
    server.Exec("use tests");
    // Gives two results: n and 2 as the rows of the first, and 3 as the second.
    server.Exec("create procedure p(n integer) begin select n union select 2; select 3; end");
    ASSERT_TRUE(server.isDone) << server.error;
    const int32_t prepared = server.Prepare("call p(?)");
    for (int i = 0; i < 2; ++i) {
        // Blocks of one row leave the second row and the second result waiting while the next
        // statements run on the same connection.
        const int32_t direct = server.Exec("call p(1)", "", 1);
        server.ExecWith(prepared, {Number(7)});
        EXPECT_EQ(server.Next(direct), "1\n") << server.error;
        EXPECT_EQ(server.Next(server.Exec("select 5")), "5\n") << server.error;
        EXPECT_EQ(server.Next(direct), "2\n");
        // The 3 of the second result is not delivered, and a further request after the end gets
        // the same answer.
        EXPECT_EQ(server.Next(direct), "end");
        EXPECT_EQ(server.Next(direct), "end");
        // Both rows fit in one block. The call was made before the select and the rest of the
        // direct call, and its rows are still there.
        EXPECT_EQ(server.Next(prepared), "7\n2\n");
        server.Ask(HandleSqlCloseCursor, direct);
    }
}

// Sends requests like the client, and returns the error text.
struct S_Asker
{
    // Returns the answer positioned behind its head. The number of the error is dropped and only
    // the text is kept. Unlike Server, nothing here disconnects by itself, so the tests end with
    // CloseDatabases.
    template <class Handler> C_Buffer Ask(Handler handle, const C_Buffer& request)
    {
        C_Buffer answer = AnswerSqlRequest(handle, C_Buffer(request), [](uint32_t) { return true; });
        answer = C_Buffer(answer);
        answer.ReadInt32Or(0);
        C_MultiString text;
        answer.ReadMultiString(text);
        error = text.GetA().GetText();
        return answer;
    }
    int32_t Connect(const std::string& connection, bool isShared = false, bool commits = false)
    {
        C_Buffer request;
        request.WriteMultiString(C_MultiString(connection.c_str()));
        // In the order of the request: not read-only, shared or not, autocommit or not. By default
        // a transaction stays open until a commit or rollback.
        for (const bool flag : {false, isShared, commits, false})
            request.WriteBoolByte(flag);
        return Ask(HandleSqlConnect, request).ReadInt32Or(-1);
    }
    // Every statement gets a limit of one second, on which the tests of lost databases rely. The
    // request ends with the options.
    std::string Exec(int32_t connection, const char* text)
    {
        C_Buffer request;
        request.WriteInt32(connection);
        request.WriteMultiString(text);
        request.WriteStringA("QUERY_TIMEOUT=1");
        Ask([](C_Buffer& reader, C_Buffer& answer) { HandleSqlExec(reader, answer, 900); }, request);
        return error;
    }
    std::string Ask(void (*handle)(C_Buffer&, C_Buffer&), int32_t connection)
    {
        C_Buffer request;
        request.WriteInt32(connection);
        Ask(handle, request);
        return error;
    }

    std::string error;
};

TEST(SharedConnection, IsReusedForTheSameDatabase)
{
    const TemporaryFolder folder;
    const std::string connection = "Driver=SQLite3;Database=" + folder.Get("shared.db");
    S_Asker server;
    // Two connections to the same file; only the first one may be shared.
    const int32_t first = server.Connect(connection, true), own = server.Connect(connection);
    // Now the shared connection has two users, so the first disconnect below leaves it open and
    // the second one ends it.
    EXPECT_EQ(server.Connect(connection, true), first);
    EXPECT_NE(own, first);
    EXPECT_EQ(server.Ask(HandleSqlDisconnect, first), "");
    EXPECT_EQ(server.Exec(first, "select 1"), "");
    EXPECT_EQ(server.Ask(HandleSqlDisconnect, first), "");
    EXPECT_EQ(server.Exec(first, "select 1"), "ODBC: Invalid handle " + std::to_string(first));
    CloseDatabases();
}

// Who connects after a restart of the database gets a new connection in place of the shared one, except in the middle
// of a transaction: its second half must not be stored alone.
TEST(SharedConnection, IsOpenedAnewAfterARestartOfTheDatabase)
{
    // Servers of their own, because a restart would cut the connections of other tests.
    PostgresServer postgres;
    MariaServer maria;
    const std::pair<DatabaseServer*, std::string> databases[] = {{&postgres, postgres.GetConnection()},
                                                                 {&maria, maria.GetConnection()}};
    for (const auto& [database, connection] : databases) {
        S_Asker server;
        // Connects before each statement, as a new user would, and gets the shared connection or
        // its replacement. An error while connecting is returned like one of the statement.
        const auto exec = [&](const char* text) {
            const int32_t shared = server.Connect(connection, true, true);
            return shared < 0 ? server.error : server.Exec(shared, text);
        };
        EXPECT_EQ(exec("create table a (b integer)"), "");
        database->Restart();
        // No transaction was open, so the lost connection is replaced and nobody notices the
        // restart.
        EXPECT_EQ(exec("insert into a values (1)"), "") << connection;
        for (const char* end : {"commit", "rollback"}) {
            EXPECT_EQ(exec("begin"), "");
            database->Restart();
            // Both inserts must fail, and so must the end of the transaction: a commit that seemed
            // to succeed would hide that its first half is lost.
            for (const char* text : {"insert into a values (2)", "insert into a values (3)", end})
                EXPECT_NE(exec(text), "") << text << connection;
            // Once the broken transaction has been ended by its user, the replacement is allowed.
            EXPECT_EQ(exec("insert into a values (4)"), "") << end << connection;
        }
    }
    CloseDatabases();
}

// If connections are pooled, a reused connection must have no state of its former user. The driver manager reads that
// setting only once, so this test has a process of its own.
TEST(PooledConnection, HasNoStateOfItsFormerUser)
{
    for (const char* package : {"libsqliteodbc", "postgresql", "odbc-postgresql"})
        NeedPackage(package);
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto run = [] {
        const TemporaryFolder folder;
        // Pooling is off by default in the driver manager, so the test brings a configuration that
        // turns it on for this driver.
        std::ofstream(folder.Get("odbcinst.ini")) << "[ODBC]\nPooling=Yes\n[PostgreSQL Unicode]\n"
                                                     "Driver=psqlodbcw.so\nCPTimeout=600\n";
        // Must come before the first connection, after which the driver manager no longer looks at
        // it.
        setenv("ODBCSYSINI", folder.Get().c_str(), 1);
        const PostgresServer postgres;
        // Each call has a Server of its own, whose end gives the connection back to the pool for
        // the next call.
        const auto ask = [&](const char* text, bool autocommit = true, bool isReadOnly = false) {
            Server server(postgres.GetConnection(), autocommit, isReadOnly);
            const int32_t statement = server.Exec(text);
            return statement < 0 ? server.error : server.Next(statement);
        };
        // The same process of the database twice proves that the connection is reused; otherwise
        // the checks below would show nothing.
        const std::string process = ask("select pg_backend_pid()");
        EXPECT_EQ(ask("select pg_backend_pid()"), process) << "it is kept";
        // Leaves without a commit, so the table must be gone before the next user comes.
        EXPECT_EQ(ask("create table p (a integer)", false), "");
        EXPECT_THAT(ask("select * from p"), HasSubstr("\"p\"")) << "was never committed";
        // Leaves a connection that may only read, to see whether the next user can write.
        EXPECT_EQ(ask("select 1", true, true), "1\n");
        EXPECT_EQ(ask("create table p (a integer)"), "") << "may write again";
        EXPECT_EQ(ask("select * from p"), "end");
        // Failed expectations in the child don't reach the parent, so they are passed on as the
        // exit code: 0 only if there were none.
        return ::testing::Test::HasFailure();
    };
    EXPECT_EXIT(_exit(run()), ::testing::ExitedWithCode(0), "");
}

// The database answers neither the statement nor the request to cancel it.
TEST(LostDatabase, AStatementEndsAtTheTimeLimit)
{
    PostgresServer postgres;
    S_Asker server;
    const int32_t connection = server.Connect(postgres.GetConnection());
    ASSERT_GE(connection, 0) << server.error;
    EXPECT_EQ(server.Exec(connection, "select 1"), "");
    // Holds for the whole process, so the old value is kept and put back below.
    const auto usual = std::exchange(gDriverPatience, std::chrono::seconds(2));
    postgres.Pause(true);
    const auto start = std::chrono::steady_clock::now();
    // The limit of 1 second and the patience of 2 seconds together stay well below the 6 seconds
    // allowed.
    EXPECT_EQ(server.Exec(connection, "rollback"), "ODBC: The database did not answer in time.");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(6));
    EXPECT_EQ(server.Ask(HandleSqlCommit, connection), "ODBC: Invalid handle " + std::to_string(connection))
        << "it is given up";
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(15));
    gDriverPatience = usual;
    // The database runs again before the remaining connections are closed.
    postgres.Pause(false);
    CloseDatabases();
}

// SQLite waits for locks and can't be interrupted.
TEST(LostDatabase, DoesNotBlockOtherConnections)
{
    const TemporaryFolder folder;
    // The driver waits for a lock for 8000 milliseconds, much longer than the limit of one second
    // for the statement.
    const std::string locked = "Driver=SQLite3;Timeout=8000;Database=" + folder.Get("locked.db");
    S_Asker server;
    const int32_t other = server.Connect("Driver=SQLite3;Database=" + folder.Get("other.db"));
    EXPECT_EQ(server.Exec(other, "create table a (b integer)"), "");
    const int32_t first = server.Connect(locked);
    EXPECT_EQ(server.Exec(first, "create table a (b integer)"), "");
    // Commits the table first, so that the second connection can see it.
    EXPECT_EQ(server.Ask(HandleSqlCommit, first), "");
    // Begins a transaction and thereby holds the lock on the file until the commit near the end.
    EXPECT_EQ(server.Exec(first, "insert into a values (0)"), "");
    const int32_t second = server.Connect(locked);
    // The error comes after the limit, although the driver may still be waiting for the lock.
    EXPECT_EQ(server.Exec(second, "insert into a values (1)"), "ODBC: The database did not answer in time.");
    const auto start = std::chrono::steady_clock::now();
    // Neither this connection nor the one to the other file may wait for that lock; both must
    // answer within a second.
    EXPECT_EQ(server.Ask(HandleSqlRollback, second), "");
    EXPECT_EQ(server.Exec(other, "insert into a values (1)"), "");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
    EXPECT_EQ(server.Ask(HandleSqlCommit, other), "");
    EXPECT_EQ(server.Ask(HandleSqlCommit, first), "");
    // The lock is free since the commit above, and the connection that ran out of time is usable
    // again.
    EXPECT_EQ(server.Exec(second, "insert into a values (1)"), "") << "it goes on when it can";
    CloseDatabases();
}

TEST(LostDatabase, ReturnsAnError)
{
    PostgresServer postgres;
    Server server(postgres.GetConnection());
    ASSERT_GE(server.connectionId, 0) << server.error;
    // Prepared while the database still runs, so that executing it later meets the loss at another
    // point than a direct statement does.
    const int32_t prepared = server.Prepare("select 1");
    postgres.Stop();
    server.Exec("select 1");
    EXPECT_FALSE(server.isDone);
    EXPECT_NE(server.error, "");
    server.ExecWith(prepared, {});
    EXPECT_FALSE(server.isDone);
    // A new connection fails as well and gets no id.
    EXPECT_EQ(Server(postgres.GetConnection()).connectionId, -1);
}

} // namespace
