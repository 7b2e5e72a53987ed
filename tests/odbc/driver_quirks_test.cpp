// Some vendors' databases need special treatment. Here SQLite reports another vendor's name, and the test records the
// calls to its driver.

#include "tests/odbc/databases.h"
#include "tests/odbc/requests.h"
#include "tests/odbc/vendor.h"

#include <clocale>
#include <dlfcn.h>
#include <gmock/gmock.h>

using namespace client;
using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;

std::string g_Vendor; // declared in vendor.h
std::optional<int> g_Ability;
int g_CallsUntilFailure = -1;

namespace {

std::vector<std::string> g_Asked; // one line for each call
SQLULEN g_TimeSize = 0;           // of the columns for times; 0: the driver describes them itself
bool g_DescribesParameters = true;
bool g_SwitchesToComma = false; // true: connecting gives the whole program a decimal comma
bool g_HasComma = false;

template <class Function> Function* Real(const char* name)
{
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

std::string SqlToText(const SQLCHAR* text)
{
    return text ? reinterpret_cast<const char*>(text) : "any";
}

} // namespace

// These functions replace those of the driver manager.
extern "C" {

#define MAY_FAIL(name, parameters, arguments)                                                                          \
    SQLRETURN name parameters                                                                                          \
    {                                                                                                                  \
        if (g_CallsUntilFailure >= 0 && g_CallsUntilFailure-- == 0)                                                    \
            return SQL_ERROR;                                                                                          \
        return Real<decltype(name)>(#name) arguments;                                                                  \
    }
lconv* localeconv() noexcept
{
    lconv* const all = Real<decltype(localeconv)>("localeconv")();
    if (g_HasComma)
        all->decimal_point = const_cast<char*>(",");
    return all;
}
char* setlocale(int kind, const char* name) noexcept
{
    g_HasComma = g_HasComma && !(kind == LC_NUMERIC && name);
    return Real<decltype(setlocale)>("setlocale")(kind, name);
}
SQLRETURN SQLDriverConnectW(SQLHDBC connection, SQLHWND window, SQLWCHAR* text, SQLSMALLINT length, SQLWCHAR* completed,
                            SQLSMALLINT room, SQLSMALLINT* needed, SQLUSMALLINT asks)
{
    g_HasComma = g_SwitchesToComma;
    return Real<decltype(SQLDriverConnectW)>("SQLDriverConnectW")(connection, window, text, length, completed, room,
                                                                  needed, asks);
}

MAY_FAIL(SQLAllocHandle, (SQLSMALLINT type, SQLHANDLE owner, SQLHANDLE* made), (type, owner, made))
MAY_FAIL(SQLSetStmtAttrW, (SQLHSTMT statement, SQLINTEGER name, SQLPOINTER value, SQLINTEGER size),
         (statement, name, value, size))
MAY_FAIL(SQLFreeStmt, (SQLHSTMT statement, SQLUSMALLINT what), (statement, what))
MAY_FAIL(SQLBindCol,
         (SQLHSTMT statement, SQLUSMALLINT column, SQLSMALLINT type, SQLPOINTER value, SQLLEN size, SQLLEN* length),
         (statement, column, type, value, size, length))
MAY_FAIL(SQLFetchScroll, (SQLHSTMT statement, SQLSMALLINT where, SQLLEN row), (statement, where, row))
MAY_FAIL(SQLFetch, (SQLHSTMT statement), (statement))
MAY_FAIL(SQLNumResultCols, (SQLHSTMT statement, SQLSMALLINT* count), (statement, count))
MAY_FAIL(SQLNumParams, (SQLHSTMT statement, SQLSMALLINT* count), (statement, count))
MAY_FAIL(SQLExecute, (SQLHSTMT statement), (statement))
MAY_FAIL(SQLParamData, (SQLHSTMT statement, SQLPOINTER* value), (statement, value))
MAY_FAIL(SQLGetData,
         (SQLHSTMT statement, SQLUSMALLINT column, SQLSMALLINT type, SQLPOINTER value, SQLLEN size, SQLLEN* length),
         (statement, column, type, value, size, length))
MAY_FAIL(SQLRowCount, (SQLHSTMT statement, SQLLEN* count), (statement, count))
MAY_FAIL(SQLEndTran, (SQLSMALLINT type, SQLHANDLE handle, SQLSMALLINT how), (type, handle, how))
#undef MAY_FAIL

SQLRETURN SQLGetInfo(SQLHDBC connection, SQLUSMALLINT type, SQLPOINTER value, SQLSMALLINT size, SQLSMALLINT* length)
{
    if (type != SQL_DBMS_NAME || g_Vendor.empty())
        return Real<decltype(SQLGetInfo)>("SQLGetInfo")(connection, type, value, size, length);
    snprintf(static_cast<char*>(value), static_cast<size_t>(size), "%s", g_Vendor.c_str());
    return SQL_SUCCESS;
}

SQLRETURN SQLGetInfoW(SQLHDBC connection, SQLUSMALLINT type, SQLPOINTER value, SQLSMALLINT size, SQLSMALLINT* length)
{
    if (!g_Ability || (size != 2 && size != 4)) {
        const SQLRETURN result = Real<decltype(SQLGetInfoW)>("SQLGetInfoW")(connection, type, value, size, length);
        auto* const name = static_cast<char16_t*>(value);
        if (type == SQL_DBMS_NAME && !g_Vendor.empty() && name != std::u16string_view(u"SQLite"))
            *std::copy(g_Vendor.begin(), g_Vendor.end(), name) = 0;
        return result;
    }
    memcpy(value, &*g_Ability, static_cast<size_t>(size));
    return SQL_SUCCESS;
}

SQLRETURN SQLBindParameter(SQLHSTMT statement, SQLUSMALLINT number, SQLSMALLINT use, SQLSMALLINT cType,
                           SQLSMALLINT sqlType, SQLULEN size, SQLSMALLINT digits, SQLPOINTER value, SQLLEN room,
                           SQLLEN* indicator)
{
    g_Asked.push_back("bind " + std::to_string(sqlType) + " size " + std::to_string(size) + " length " +
                      std::to_string(*indicator));
    return Real<decltype(SQLBindParameter)>("SQLBindParameter")(statement, number, use, cType, sqlType, size, digits,
                                                                value, room, indicator);
}

SQLRETURN SQLDescribeParam(SQLHSTMT statement, SQLUSMALLINT number, SQLSMALLINT* type, SQLULEN* size,
                           SQLSMALLINT* digits, SQLSMALLINT* nullable)
{
    if (!g_DescribesParameters)
        return SQL_ERROR;
    const SQLRETURN result =
        Real<decltype(SQLDescribeParam)>("SQLDescribeParam")(statement, number, type, size, digits, nullable);
    if (!g_TimeSize)
        return result;
    *type = SQL_TYPE_TIMESTAMP;
    *size = g_TimeSize;
    *digits = 0;
    *nullable = SQL_NULLABLE;
    return SQL_SUCCESS;
}

SQLRETURN SQLGetDiagField(SQLSMALLINT type, SQLHANDLE handle, SQLSMALLINT record, SQLSMALLINT field, SQLPOINTER value,
                          SQLSMALLINT size, SQLSMALLINT* length)
{
    if (g_DescribesParameters)
        return Real<decltype(SQLGetDiagField)>("SQLGetDiagField")(type, handle, record, field, value, size, length);
    snprintf(static_cast<char*>(value), static_cast<size_t>(size), "IM001"); // the driver has no such function
    return SQL_SUCCESS;
}

SQLRETURN SQLPutData(SQLHSTMT statement, SQLPOINTER bytes, SQLLEN size)
{
    g_Asked.push_back("put " + std::to_string(size));
    return Real<decltype(SQLPutData)>("SQLPutData")(statement, bytes, size);
}

SQLRETURN SQLColumns(SQLHSTMT statement, SQLCHAR* catalogue, SQLSMALLINT catalogueSize, SQLCHAR* schema,
                     SQLSMALLINT schemaSize, SQLCHAR* table, SQLSMALLINT tableSize, SQLCHAR* column,
                     SQLSMALLINT columnSize)
{
    g_Asked.push_back("columns of " + SqlToText(schema) + ", " + SqlToText(table));
    return Real<decltype(SQLColumns)>("SQLColumns")(statement, catalogue, catalogueSize, schema, schemaSize, table,
                                                    tableSize, column, columnSize);
}

} // extern "C"

namespace {

class DriverQuirks : public ::testing::Test
{
protected:
    DriverQuirks()
    {
        Server server(GetConnection());
        server.Exec("create table m (id integer, data blob, name varchar(10))");
        server.Exec("insert into m values (1, null, null)");
    }
    ~DriverQuirks() override { g_Vendor.clear(); }

    std::string GetConnection() const { return mConnection; }

    // Returns the driver calls for writing a value of the given size into a row.
    std::vector<std::string> WriteBinary(const char* maker, int32_t size)
    {
        g_Vendor = maker;
        Server server(GetConnection());
        g_Asked.clear();
        C_Buffer request, answer;
        request.WriteInt32(server.connectionId);
        for (const char* text : {"m", "data", "id = 1"})
            request.WriteMultiString(text);
        request.WriteInt32(size);
        request.WriteBytes(std::string(static_cast<size_t>(size), 'x').data(), size);
        C_Buffer copy(request);
        HandleSqlWriteBin(copy, answer);
        C_Buffer reader(answer);
        server.ReadHead(reader);
        mbWritten = reader.ReadBoolOr(false);
        mError = server.error;
        return g_Asked;
    }
    // The same for a prepared statement.
    std::vector<std::string> Execute(const char* maker, const C_ODBC_Parameter& value)
    {
        g_Vendor = maker;
        Server server(GetConnection());
        const int32_t statement = server.Prepare("update m set data = ?");
        g_Asked.clear();
        server.ExecWith(statement, {value});
        EXPECT_TRUE(server.isDone) << server.error;
        return g_Asked;
    }

    const TemporaryFolder mFolder;
    std::string mConnection = "Driver=SQLite3;Database=" + mFolder.Get("makers.db");
    bool mbWritten = false;
    std::string mError;
};

TEST_F(DriverQuirks, SomeMustNotBeToldTheLengthOfAValue)
{
    const std::vector<std::string> usual = WriteBinary("SQLite", 500000);
    EXPECT_TRUE(mbWritten) << mError;
    ASSERT_EQ(usual.size(), 51u);
    EXPECT_EQ(usual[0], "bind -4 size 2000000000 length -500100");
    EXPECT_EQ(usual[50], "put 10000");
    // SQLite itself does not accept this size.
    EXPECT_EQ(WriteBinary("Microsoft SQL Server", 500000)[0], "bind -4 size 2000000000 length -100");
    EXPECT_EQ(WriteBinary("Microsoft SQL Server", 409599)[0], "bind -4 size 2000000000 length -409699");
    EXPECT_EQ(WriteBinary("DB2/LINUX", 10)[0], "bind -4 size 0 length -110");
}

TEST_F(DriverQuirks, SomeTakeBytesOnlyIntoAnEmptyValue)
{
    EXPECT_THAT(WriteBinary("Oracle9i Lite", 10), ElementsAre());
    EXPECT_THAT(mError, HasSubstr("SQLExecDirect Empty_Blob()"));
    EXPECT_THAT(mError, HasSubstr("EMPTY_BLOB"));

    const PostgresServer postgres;
    mConnection = postgres.GetConnection();
    g_Vendor.clear();
    Server server(mConnection);
    server.Exec("create function empty_blob() returns bytea language sql as $$ select ''::bytea $$");
    server.Exec("create table m (id integer, data bytea)");
    server.Exec("insert into m values (1, null)");
    WriteBinary("Oracle9i Lite", 10);
    EXPECT_TRUE(mbWritten) << mError;
    EXPECT_EQ(server.Next(server.Exec("select data from m")), "<10 bytes, 1200>\n") << server.error;
}

TEST_F(DriverQuirks, SomeTakeAllBytesLater)
{
    EXPECT_THAT(Execute("SQLite", Binary(10)), ElementsAre(HasSubstr(" length 10")));
    EXPECT_THAT(Execute("SQLite", Binary(251)), ElementsAre(HasSubstr(" length -351"), "put 251"));
    EXPECT_THAT(Execute("Oracle", Binary(10)), ElementsAre(HasSubstr(" length -110"), "put 10"));
    const C_StringU text(std::u16string(251, u'x').c_str());
    EXPECT_THAT(Execute("SQLite", client::Text(text.Left(250))), ElementsAre(HasSubstr(" length -3")));
    EXPECT_THAT(Execute("SQLite", client::Text(text)), ElementsAre(HasSubstr(" length -351"), "put 251"));
}

TEST_F(DriverQuirks, SomeRefuseTimesThatAreMorePreciseThanTheirColumn)
{
    Server server(GetConnection());
    for (const auto& [size, stored] :
         {std::pair(16, "13:05:00.000"), std::pair(19, "13:05:07.000"), std::pair(21, "13:05:07.200"),
          std::pair(22, "13:05:07.250"), std::pair(23, "13:05:07.256")}) {
        g_TimeSize = static_cast<SQLULEN>(size); // as many characters as the column shows
        const int32_t statement = server.Prepare("update m set data = ?");
        g_TimeSize = 0;
        server.ExecWith(statement, {Time({2020, 2, 1, 13, 5, 7, 256000000})});
        EXPECT_EQ(server.Next(server.Exec("select cast(data as text) from m")),
                  "2020-02-01 " + std::string(stored) + "\n")
            << server.error;
    }
}

TEST_F(DriverQuirks, SomeDescribeNoParameters)
{
    g_DescribesParameters = false;
    EXPECT_THAT(Execute("Microsoft SQL Server", Binary(409600)), Contains(HasSubstr(" length -100")));
    for (const auto& [value, bound] :
         {std::pair(Number(7), "bind 8 size 15 "), std::pair(Time({2020, 2, 1, 13, 5, 7, 0}), "bind 11 size 23 "),
          std::pair(Date({2020, 2, 1}), "bind 9 size 10 "), std::pair(Binary(10), "bind -4 size 2000000000 "),
          std::pair(client::Text("Tea"), "bind -10 size 2000000000 ")})
        EXPECT_THAT(Execute("SQLite", value), ElementsAre(HasSubstr(bound)));
    g_DescribesParameters = true;
    Server server(GetConnection());
    EXPECT_EQ(server.Next(server.Exec("select cast(data as text) from m")), "Tea\n");
}

TEST_F(DriverQuirks, SomeRefuseLongTextsInStatements)
{
    g_Vendor = "Oracle";
    Server server(GetConnection());
    const auto select = [&](size_t length, int count) {
        std::string text = "select 1";
        for (int i = 0; i < count; ++i)
            text += ", '" + std::string(length, 'x') + "'";
        server.Exec(text.c_str());
        return server.error;
    };
    EXPECT_EQ(select(100000, 1), "Character literal is too long");
    EXPECT_EQ(select(200, 2), "");
    g_Vendor = "SQLite";
    Server other(GetConnection());
    other.Exec(("select '" + std::string(100000, 'x') + "'").c_str());
    EXPECT_EQ(other.error, "");
}

// The rows before the error arrive; then the server hears of it.
TEST_F(DriverQuirks, AnErrorBetweenTwoRowsIsToldOnce)
{
    Server server(GetConnection());
    server.Exec("insert into m values (2, null, 'Ben'), (3, null, 'Cleo')");
    const int32_t statement = server.Prepare("select id, name from m order by id");
    const auto execute = [&](int rowsUntilError) {
        server.ExecWith(statement, {});
        g_CallsUntilFailure = rowsUntilError;
        const std::string rows = server.Next(statement);
        g_CallsUntilFailure = -1;
        return rows;
    };
    const std::string all = execute(-1);
    EXPECT_EQ(std::ranges::count(all, '\n'), 3) << all;
    const std::string begin = execute(2);
    EXPECT_EQ(std::ranges::count(begin, '\n'), 2) << begin;
    EXPECT_EQ(server.Next(statement), "end");
    EXPECT_NE(server.error, "");
    EXPECT_EQ(begin + server.Next(statement), all);

    EXPECT_EQ(execute(2), begin);
    EXPECT_EQ(execute(-1), all) << "the error belongs to the former rows";
}

TEST_F(DriverQuirks, SomeSwitchTheProgramToADecimalComma)
{
    g_SwitchesToComma = true;
    const Server server(GetConnection());
    g_SwitchesToComma = false;
    EXPECT_STREQ(localeconv()->decimal_point, ".");
}

TEST_F(DriverQuirks, SomeHaveNoSchemas)
{
    for (const auto& [maker, asked] :
         {std::pair("ACCESS", "columns of any, m"), std::pair("SQLite", "columns of s, m")}) {
        g_Vendor = maker;
        Server server(GetConnection());
        g_Asked.clear();
        server.Ask(HandleSqlColumnsA, server.connectionId, {"s.m"});
        EXPECT_THAT(g_Asked, Contains(asked)) << maker;
    }
}

} // namespace
