// The server's requests, answered by real databases.

#include "base/builtin_texts.h"
#include "odbc/sql_requests.h"
#include "tests/odbc/databases.h"

#include <gmock/gmock.h>
#include <numeric>

#include "odbc/engine.h"

using namespace client;
using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::MatchesRegex;

namespace {

constexpr int32_t kProtocol = 900;

C_StringU Wide(const char* utf8)
{
    C_StringU text;
    C_StringU::FromUtf8(utf8, static_cast<int32_t>(strlen(utf8)), text);
    return text;
}

// Reads the answer's values back into a text: a row a line.
struct Server
{
    explicit Server(const std::string& connection, bool autocommit = true)
    {
        C_Buffer request;
        request.WriteMultiString(C_MultiString(connection.c_str()));
        for (const bool flag : {false, false, autocommit, false})
            request.WriteBoolByte(flag);
        C_Buffer answer;
        C_Buffer copy(request);
        HandleSqlConnect(copy, answer);
        C_Buffer reader(answer);
        ReadHead(reader);
        connectionId = reader.ReadInt32Or(-1);
    }
    ~Server() { Ask(HandleSqlDisconnect, connectionId); }

    void ReadHead(C_Buffer& answer)
    {
        nativeError = answer.ReadInt32Or(-99);
        C_StringU text;
        answer.ReadMultiStringU(text);
        C_StringA utf8;
        C_StringU::ToUtf8(text, utf8);
        error = utf8.GetText();
    }

    C_Buffer Ask(void (*handle)(C_Buffer&, C_Buffer&), int32_t id, const std::vector<C_MultiString>& texts = {},
                 int32_t last = 0)
    {
        C_Buffer request, answer;
        request.WriteInt32(id);
        for (const C_MultiString& text : texts)
            request.WriteMultiString(text);
        request.WriteInt32(last);
        C_Buffer copy(request);
        handle(copy, answer);
        C_Buffer reader(answer);
        ReadHead(reader);
        isDone = reader.ReadBoolOr(false);
        return reader;
    }

    // Answers the statement's number, or the rows changed as a negative number below -1.
    int32_t Exec(const C_MultiString& text, const char* options = "", int32_t rows = 50, bool late = false)
    {
        C_Buffer request, answer;
        request.WriteInt32(connectionId);
        request.WriteMultiString(text);
        request.WriteStringA(options);
        request.WriteBoolByte(false);
        request.WriteInt32(rows);
        request.WriteInt32(1);
        request.WriteInt32(0);
        request.WriteBoolByte(late);
        C_Buffer copy(request);
        HandleSqlExec(copy, answer, kProtocol);
        C_Buffer reader(answer);
        ReadHead(reader);
        isDone = reader.ReadBoolOr(false);
        const int32_t statement = reader.ReadInt32Or(-1);
        reader.ReadBoolOr(false);
        changed = reader.ReadInt32Or(-1);
        return statement;
    }

    int32_t Prepare(const C_MultiString& text)
    {
        C_Buffer request, answer;
        request.WriteInt32(connectionId);
        request.WriteMultiString(text);
        request.WriteStringA("");
        request.WriteBoolByte(false);
        C_Buffer copy(request);
        HandleSqlPrepare(copy, answer);
        C_Buffer reader(answer);
        ReadHead(reader);
        isDone = reader.ReadBoolOr(false);
        return reader.ReadInt32Or(-1);
    }

    void ExecWith(int32_t statement, std::vector<C_ODBC_Parameter> values)
    {
        C_Buffer request, answer, records;
        for (C_ODBC_Parameter& value : values)
            value.Write(records);
        request.WriteInt32(statement);
        request.WriteBlob(records);
        request.WriteInt32(static_cast<int32_t>(values.size()));
        request.WriteInt32(1);
        request.WriteBoolByte(false);
        request.WriteInt32(50);
        request.WriteInt32(1);
        request.WriteInt32(0);
        request.WriteBoolByte(false);
        C_Buffer copy(request);
        HandleSqlExecParameter(copy, answer, kProtocol);
        C_Buffer reader(answer);
        ReadHead(reader);
        isDone = reader.ReadBoolOr(false);
        changed = reader.ReadInt32Or(-1);
    }

    // One answer: "7 | text | <3 bytes>".
    std::string Next(int32_t statement)
    {
        C_Buffer request, answer;
        request.WriteInt32(statement);
        C_Buffer copy(request);
        HandleSqlNext(copy, answer, kProtocol);
        C_Buffer reader(answer);
        const int32_t columns = reader.ReadInt32Or(-99);
        if (columns == -1) {
            ReadHead(reader);
            return "end";
        }
        std::string rows;
        const int32_t count = reader.ReadInt32Or(-1);
        std::vector<int16_t> types(static_cast<size_t>(columns));
        for (int32_t row = 0; row < count; ++row) {
            for (int32_t i = 0; i < columns; ++i) {
                ReadHead(reader);
                int16_t& type = types[static_cast<size_t>(i)];
                if (row == 0)
                    reader.ReadInt16(type);
                rows += (i ? " | " : "") + ReadValue(reader, type);
            }
            rows += "\n";
        }
        ReadHead(reader);
        EXPECT_TRUE(reader.ReadBoolOr(false));
        EXPECT_EQ(reader.GetBytesLeft(), 0);
        return rows;
    }

    static std::string ReadValue(C_Buffer& reader, int16_t type)
    {
        const auto number = [&reader] { return std::to_string(reader.ReadInt32Or(-99)); };
        switch (GetColumnForm(type)) {
        case ColumnForm::Date: return number();
        case ColumnForm::Timestamp: {
            const std::string date = number();
            return date + "," + number();
        }
        case ColumnForm::Binary: {
            C_StringA bytes;
            reader.ReadBlobA(bytes);
            const size_t sum = std::accumulate(bytes.GetBytes().begin(), bytes.GetBytes().end(), size_t{0});
            return "<" + std::to_string(bytes.GetByteLength()) + " bytes, " + std::to_string(sum) + ">";
        }
        case ColumnForm::Text: {
            C_StringU text;
            reader.ReadMultiStringU(text);
            C_StringA utf8;
            C_StringU::ToUtf8(text, utf8);
            return utf8.GetLength() < 100 ? utf8.GetText() : "<" + std::to_string(text.GetLength()) + " characters>";
        }
        default: {
            double value = 0;
            reader.ReadDouble(value);
            char shown[40];
            snprintf(shown, sizeof shown, "%.16g", value);
            return shown;
        }
        }
    }

    // Of a list; goes on behind it.
    static std::vector<std::string> ReadNames(C_Buffer&& reader) { return ReadNames(reader); }
    static std::vector<std::string> ReadNames(C_Buffer& reader)
    {
        std::vector<std::string> names;
        for (int32_t left = reader.ReadInt32Or(0); left > 0; --left)
            names.push_back(ReadValue(reader, SQL_VARCHAR));
        return names;
    }

    int32_t connectionId = -1;
    int32_t nativeError = 0;
    std::string error;
    bool isDone = false;
    int32_t changed = 0;
};

C_ODBC_Parameter Number(double value)
{
    C_ODBC_Parameter parameter;
    parameter.mKinds = 1;
    parameter.mNumber = value;
    return parameter;
}
C_ODBC_Parameter Time(const SQL_TIMESTAMP_STRUCT& value)
{
    C_ODBC_Parameter parameter;
    parameter.mKinds = 2;
    parameter.mTimestamp = value;
    return parameter;
}
C_ODBC_Parameter Date(const SQL_DATE_STRUCT& value)
{
    C_ODBC_Parameter parameter;
    parameter.mKinds = 4;
    parameter.mDate = value;
    return parameter;
}
C_ODBC_Parameter Text(const C_MultiString& value, bool keepsEmpty = false)
{
    C_ODBC_Parameter parameter;
    parameter.mKinds = 8;
    parameter.mText = value;
    parameter.mbKeepsEmptyText = keepsEmpty;
    return parameter;
}
C_ODBC_Parameter Binary(int32_t length)
{
    C_ODBC_Parameter parameter;
    parameter.mKinds = 16;
    parameter.mBytes = C_StringA::FromBytes(std::string(static_cast<size_t>(length), '\1').data(), length);
    return parameter;
}

constexpr const char* kDrivers[] = {"SQLite", "PostgreSQL"};

class Databases : public ::testing::TestWithParam<int>
{
protected:
    static void SetUpTestSuite() { g_TextLanguage = 1; }
    static void TearDownTestSuite() { s_Postgres.reset(); }

    bool IsPostgres() const { return GetParam() == 1; }
    std::string GetConnection()
    {
        if (!IsPostgres())
            return "Driver=SQLite3;Database=" + mFolder.Get("test.db");
        if (!s_Postgres)
            s_Postgres = std::make_unique<PostgresServer>();
        return s_Postgres->GetConnection();
    }

    static inline std::unique_ptr<PostgresServer> s_Postgres;
    TemporaryFolder mFolder;
};
INSTANTIATE_TEST_SUITE_P(All, Databases, ::testing::Range(0, 2), [](const auto& info) { return kDrivers[info.param]; });

TEST_P(Databases, ParametersOfEveryTypeComeBack)
{
    Server server(GetConnection());
    ASSERT_GE(server.connectionId, 0) << server.error;
    const std::string number = IsPostgres() ? "double precision" : "double", data = IsPostgres() ? "bytea" : "blob";
    server.Exec(("create table v (number " + number + ", at timestamp, day date, name varchar(400), data " + data + ")")
                    .c_str());
    ASSERT_TRUE(server.isDone) << server.error;
    const int32_t insert = server.Prepare("insert into v values (?, ?, ?, ?, ?)");
    ASSERT_TRUE(server.isDone) << server.error;
    const SQL_TIMESTAMP_STRUCT time = {2020, 2, 1, 13, 5, 7, 250000000};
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
    server.ExecWith(insert, {Number(1), Number(2)});
    EXPECT_EQ(server.error, "wrong parameter count");

    const int32_t all = server.Exec("select * from v");
    ASSERT_TRUE(server.isDone) << server.error;
    std::string shown;
    for (size_t i = 0; i < std::size(rows); ++i)
        shown += server.Next(all);
    EXPECT_EQ(shown,
              "123456789.25 | 2099172,218438738 | 23987988 | Grüße, Ωmega'; drop table v; -- | <45000 bytes, 45000>\n"
              "-0.5 | 2099172,218438738 | 65537 | <390 characters> | <10 bytes, 10>\n"
              "-nan | -1,-1 | -1 |  | <0 bytes, 0>\n");
    EXPECT_EQ(server.Next(all), "end");
    EXPECT_EQ(server.error, "");

    const int32_t find = server.Prepare("select day from v where name = ?");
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
    EXPECT_EQ(rows, (std::vector<size_t>{50, 50, 20}));
    EXPECT_EQ(server.error, "");
    server.Ask(HandleSqlCloseCursor, statement);
    EXPECT_TRUE(server.isDone);
    server.Ask(HandleSqlCloseCursor, server.connectionId);
    EXPECT_EQ(server.error, "Handle is not a SQL-statement handle");
}

TEST_P(Databases, EveryTextKeepsItsCharacters)
{
    Server server(GetConnection());
    server.Exec(Wide("create table \"Größe Ω\" (\"Länge €\" varchar(20))"));
    server.Exec(Wide("insert into \"Größe Ω\" values ('Öl, 5 €, Ω')"));
    ASSERT_TRUE(server.isDone) << server.error;
    const int32_t statement = server.Exec(Wide("select * from \"Größe Ω\" where \"Länge €\" like '%€%'"));
    EXPECT_EQ(server.Next(statement), "Öl, 5 €, Ω\n");
    EXPECT_THAT(server.ReadNames(server.Ask(HandleSqlStatementColumns, statement)), ElementsAre("Länge €"));
    EXPECT_THAT(server.ReadNames(server.Ask(HandleSqlColumnsA, server.connectionId, {Wide("Größe Ω")})),
                ElementsAre("Länge €"));
    server.Exec(Wide("select * from \"Übel\""));
    EXPECT_THAT(server.error, HasSubstr("Übel"));
}

TEST_P(Databases, LongValuesAreReadWhole)
{
    Server server(GetConnection());
    server.Exec("create table l (a text)");
    const int32_t insert = server.Prepare("insert into l values (?)");
    server.ExecWith(insert, {Text(C_StringU(std::u16string(100000, u'ß').c_str()))});
    ASSERT_TRUE(server.isDone) << server.error;
    EXPECT_EQ(server.Next(server.Exec("select a from l", "", 50, true)), "<100000 characters>\n") << server.error;
    EXPECT_EQ(server.Next(server.Exec("select a from l", "LATE_BINDING")), "<100000 characters>\n") << server.error;
}

TEST_P(Databases, RollbackTakesChangesBack)
{
    Server server(GetConnection(), false);
    server.Exec("create table t (a integer)");
    server.Ask(HandleSqlCommit, server.connectionId);
    server.Exec("insert into t values (1)");
    server.Ask(HandleSqlRollback, server.connectionId);
    EXPECT_TRUE(server.isDone) << server.error;
    EXPECT_EQ(server.Next(server.Exec("select * from t")), "end");
    Server other(GetConnection());
    other.Ask(HandleSqlRollback, other.connectionId);
    EXPECT_EQ(other.error, "SQL_Rollback is not possible because you use autocommit.");
}

TEST_P(Databases, TablesAndColumnsAreListed)
{
    Server server(GetConnection());
    server.Exec("create table c (id integer, a_name_that_is_longer_than_thirty_two_characters varchar(40))");
    C_Buffer columns = server.Ask(HandleSqlColumnsB, server.connectionId, {"c"}, 1);
    EXPECT_THAT(server.ReadNames(columns), ElementsAre("id", "a_name_that_is_longer_than_thirty_two_characters"));
    EXPECT_EQ(columns.ReadInt32Or(0), 2);
    columns.ReadInt32Or(0);
    EXPECT_EQ(columns.ReadInt32Or(0), 40);
    EXPECT_THAT(server.ReadNames(server.Ask(HandleSqlTables, server.connectionId, {""})),
                Contains(IsPostgres() ? "public.c" : "c"));
    server.Ask(HandleSqlColumnsA, server.connectionId, {"no_such_table"});
    EXPECT_TRUE(server.isDone);
}

TEST_P(Databases, SingleBinaryValuesAreWrittenAndRead)
{
    Server server(GetConnection());
    server.Exec(IsPostgres() ? "create table b (id integer, data bytea)" : "create table b (id integer, data blob)");
    server.Exec("insert into b values (1, null)");
    const std::string bytes(25000, '\2');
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
    EXPECT_TRUE(write("id\n=\n1", 25000)) << server.error;
    EXPECT_FALSE(write("id = 2", 25000));
    EXPECT_FALSE(write("id = 1", 25001));
    EXPECT_FALSE(write("id = 1", -1));
    C_Buffer read = server.Ask(HandleSqlReadBin, server.connectionId, {"b", "data", "id = 1"});
    C_StringA value;
    read.ReadBlobA(value);
    EXPECT_EQ(value.GetView(), bytes) << server.error;
}

TEST_P(Databases, AStatementEndsWhenItsTimeIsOver)
{
    Server server(GetConnection());
    const auto start = std::chrono::steady_clock::now();
    server.Next(server.Exec("with recursive k(i) as (select 1 union all select i + 1 from k where i < 2000000000)"
                            " select count(*) from k",
                            "QUERY_TIMEOUT=1"));
    EXPECT_NE(server.error, "");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(8));
    EXPECT_EQ(server.Next(server.Exec("select 1 as one")), "1\n") << server.error;
}

TEST_P(Databases, ErrorsSayWhereTheyComeFrom)
{
    Server server(GetConnection());
    server.Exec("select * from nothing_there");
    EXPECT_THAT(server.error,
                MatchesRegex("ODBC Status [0-9A-Z]* at SQLExecDirect:\n.*nothing_there.*\n.*Code: [0-9]*"));
}

TEST_P(Databases, DriversTellWhatTheyCan)
{
    Server server(GetConnection());
    C_StringA xml;
    C_StringU::ToUtf8(GetDriverInfoXml(server.connectionId), xml);
    EXPECT_THAT(xml.GetText(),
                HasSubstr("<Info Name=\"TXN_CAPABLE\" Type=\"Numeric\"><Value>2</Value><Text>TC_ALL</Text></Info>"));
    EXPECT_THAT(xml.GetText(),
                HasSubstr("<Info Name=\"DBMS_NAME\" Type=\"String\"><Value>" + std::string(kDrivers[GetParam()])));
}

TEST(LostDatabase, GivesAnErrorAndNothingMore)
{
    PostgresServer postgres;
    Server server(postgres.GetConnection());
    ASSERT_GE(server.connectionId, 0) << server.error;
    const int32_t prepared = server.Prepare("select 1");
    postgres.Stop();
    server.Exec("select 1");
    EXPECT_FALSE(server.isDone);
    EXPECT_NE(server.error, "");
    server.ExecWith(prepared, {});
    EXPECT_FALSE(server.isDone);
    EXPECT_EQ(Server(postgres.GetConnection()).connectionId, -1);
}

} // namespace
