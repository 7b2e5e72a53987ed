// How much longer it takes to write rows into the server's answers than to read them in a plain loop with the same
// driver: 100,000 rows with 6 columns.
#include "odbc/sql_requests.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <cmath>
#include <filesystem>

#include "odbc/odbc_api.h"

using namespace client;

namespace {

// Compares two ways to read the same rows from an SQLite file through ODBC. The first passes
// request buffers to the handlers of the server protocol, the second calls the driver with bound
// columns. Both run the same query in each iteration and give -1 instead of a time when the number
// of rows is wrong. The result is the best time of the first divided by the best time of the
// second.
constexpr int kRows = 100000;
constexpr char16_t kQuery[] = u"select a, b, c, d, e, f from r";
// Must match the number of columns in kQuery, since it sets how many are bound.
constexpr int kColumns = 6;

using Clock = std::chrono::steady_clock;

double SecondsSince(Clock::time_point start)
{
    return std::chrono::duration<double>(Clock::now() - start).count();
}

// Executes a statement like a server does, and returns its id.
int32_t Execute(int32_t connection, const C_MultiString& text)
{
    C_Buffer request, answer;
    request.WriteInt32(connection);
    request.WriteMultiString(text);
    request.WriteStringA("");
    C_Buffer reader(request);
    HandleSqlExec(reader, answer, 900);
    C_Buffer result(answer);
    // The id comes after a number, a multi-string and a flag, which have to be read in this order
    // to reach it.
    result.ReadInt32Or(0);
    result.SkipMultiString();
    result.ReadBoolOr(false);
    return result.ReadInt32Or(-1);
}

double FetchForServer(int32_t connection)
{
    const auto start = Clock::now();
    C_Buffer request;
    request.WriteInt32(Execute(connection, kQuery));
    int32_t rows = 0;
    // The count starts at 1 only to enter the loop; it is replaced before it is added. A final 0
    // leaves the sum at 100,000, while a negative result ends the loop too and makes the sum
    // wrong, so that -1 is returned.
    for (int32_t count = 1; count > 0; rows += count) {
        C_Buffer reader(request), answer;
        count = HandleSqlNext(reader, answer, 900);
    }
    const double seconds = SecondsSince(start);
    C_Buffer reader(request), answer;
    HandleSqlCloseCursor(reader, answer);
    return rows == kRows ? seconds : -1;
}

// The usual way to read rows: bound columns, one row at a time.
double FetchPlainly(SQLHDBC connection)
{
    const auto start = Clock::now();
    SQLHSTMT statement = SQL_NULL_HSTMT;
    SQLAllocHandle(SQL_HANDLE_STMT, connection, &statement);
    SQLExecDirectW(statement, SqlText(kQuery), SQL_NTS);
    SQLINTEGER numbers[kColumns] = {};
    SQLWCHAR texts[kColumns][64] = {};
    SQLLEN lengths[kColumns] = {};
    // ODBC numbers columns from 1, hence i + 1. The first three are integers, the others texts,
    // whose buffer sizes are given in bytes and not in characters. Each fetch overwrites the same
    // buffers.
    for (SQLUSMALLINT i = 0; i < kColumns; ++i)
        if (i < 3)
            SQLBindCol(statement, i + 1, SQL_C_LONG, &numbers[i], sizeof numbers[i], &lengths[i]);
        else
            SQLBindCol(statement, i + 1, SQL_C_WCHAR, texts[i], sizeof texts[i], &lengths[i]);
    int rows = 0;
    while (IsSqlSuccess(SQLFetch(statement)))
        ++rows;
    SQLFreeHandle(SQL_HANDLE_STMT, statement);
    return rows == kRows ? SecondsSince(start) : -1;
}

void odbc_rows_vs_loop(benchmark::State& state)
{
    const std::string file = std::filesystem::temp_directory_path() / "rows-benchmark.db";
    // A file left by an interrupted run would already contain the table, and creating it would
    // fail.
    std::filesystem::remove(file);
    const C_StringU place = C_StringA(("Driver=SQLite3;Database=" + file).c_str()).ToStringU();
    C_Buffer request, answer;
    request.WriteMultiString(C_MultiString(place));
    for (const bool flag : {false, false, true, false})
        request.WriteBoolByte(flag);
    C_Buffer reader(request);
    HandleSqlConnect(reader, answer);
    C_Buffer opened(answer);
    opened.ReadInt32Or(0);
    opened.SkipMultiString();
    const int32_t connection = opened.ReadInt32Or(-1);
    Execute(connection,
            "create table r (a integer, b integer, c integer, d varchar(40), e varchar(40), f varchar(40))");
    // The recursive query counts from 1 to 100,000, a limit that must agree with kRows. Row 90,
    // for example, becomes 90, 180, 270, 'Article 90', 'Shelf 0', 'Some text'.
    Execute(connection, "insert into r with recursive k(i) as (select 1 union all select i + 1 from k where i < 100000)"
                        " select i, i * 2, i * 3, 'Article ' || i, 'Shelf ' || (i % 90), 'Some text' from k");

    SQLHENV environment = SQL_NULL_HENV;
    SQLHDBC plain = SQL_NULL_HDBC;
    SQLAllocHandle(SQL_HANDLE_ENV, SQL_NULL_HANDLE, &environment);
    // ODBC requires the version to be set before a connection is allocated from the environment.
    SQLSetEnvAttr(environment, SQL_ATTR_ODBC_VERSION, SqlNumber(SQL_OV_ODBC2), 0);
    SQLAllocHandle(SQL_HANDLE_DBC, environment, &plain);
    SQLDriverConnectW(plain, nullptr, SqlText(place.GetText()), SQL_NTS, nullptr, 0, nullptr, SQL_DRIVER_NOPROMPT);

    // The best of several runs, since other programs use the machine, too.
    double forServer = INFINITY, plainly = INFINITY;
    for (auto _ : state) {
        const double first = FetchForServer(connection), second = FetchPlainly(plain);
        if (first < 0 || second < 0) {
            state.SkipWithError("rows are missing");
            break;
        }
        forServer = std::min(forServer, first);
        plainly = std::min(plainly, second);
    }
    state.counters["value"] = forServer / plainly;
    SQLDisconnect(plain);
    SQLFreeHandle(SQL_HANDLE_DBC, plain);
    SQLFreeHandle(SQL_HANDLE_ENV, environment);
    // The handlers' connection is closed before its file is removed.
    CloseDatabases();
    std::filesystem::remove(file);
}
BENCHMARK(odbc_rows_vs_loop)->Iterations(10)->Unit(benchmark::kMillisecond);

} // namespace
