// An open connection, or a statement on it.
#pragma once

#include <optional>

#include "odbc/driver_texts.h"
#include "odbc/engine.h"
#include "odbc/running_statement.h"

namespace client {

struct S_ParameterDescription
{
    SQLSMALLINT sqlType = 0;
    SQLSMALLINT digits = 0;
    SQLSMALLINT nullable = SQL_NULLABLE;
    SQLULEN size = 0;
};

struct S_DriverAbilities
{
    SQLSMALLINT textType = SQL_C_WCHAR; // of values; SQL_C_CHAR stands for UTF-8
    bool readsBoundAgain = false;       // can read a value again that was cut off, because it did not fit its place
    bool readsInBlocks = false;         // can do so for every row of a block, not only for the last
};

struct C_ODBC_NoInt::ODBC_Context
{
    ODBC_Context() = default;
    ODBC_Context(const ODBC_Context&) = delete;
    ODBC_Context& operator=(const ODBC_Context&) = delete;
    ~ODBC_Context();

    bool IsConnection() const { return !statement; }
    bool HasRowsLeft() const { return currentRow >= 0 && static_cast<SQLULEN>(currentRow) + 1 < rowsFetched; }

    int32_t id = -1;
    SQLHDBC connection = SQL_NULL_HDBC; // for a statement, that of its connection
    C_DriverTexts texts;
    DbmsKind dbms = DbmsKind::Other;
    S_DriverAbilities driver;

    // --- For connections ---
    bool isConnected = false;
    bool isAutocommit = true;
    bool isReadOnly = false;
    bool isInTransaction = false; // which a statement has begun
    int32_t useCount = -1;        // of a shared connection; otherwise -1
    C_MultiString connectionText; // of a shared connection; it may contain a password
    C_StringA dbmsName;

    // --- For statements ---
    SQLHSTMT statement = SQL_NULL_HSTMT;
    bool isCall = false; // calls a procedure, which may have several results
    bool isLate = false;
    bool isLateLazy = false;
    int32_t timeout = 0; // in s
    std::vector<std::unique_ptr<C_ODBC_Value>> values;
    int32_t currentRow = -1;
    int32_t rowsPerBlock = -1; // rows that the driver returns at once
    SQLULEN rowsFetched = 0;   // the driver writes it
    int32_t rowsPerAnswer = 1; // rows that are sent to the server at once
    int32_t rowsInAnswer = 0;
    struct S_Stop
    {
        int32_t nativeError;
        C_MultiString text;
    };
    std::optional<S_Stop> stop; // the error that ended the rows before the answer was full
    int32_t parameterCount = -1;
    std::vector<S_ParameterDescription> parameters; // empty when the driver can't describe them
};

// A statement that exists for one operation only.
class C_ODBC_NoInt::C_TemporaryStatement
{
public:
    explicit C_TemporaryStatement(SQLHDBC connection)
    {
        if (!IsSqlSuccess(SQLAllocHandle(SQL_HANDLE_STMT, connection, &mHandle)))
            mHandle = SQL_NULL_HSTMT;
        mRunning.emplace(mHandle, 0);
    }
    ~C_TemporaryStatement()
    {
        mRunning.reset();
        if (mHandle)
            SQLFreeHandle(SQL_HANDLE_STMT, mHandle);
    }
    C_TemporaryStatement(const C_TemporaryStatement&) = delete;
    C_TemporaryStatement& operator=(const C_TemporaryStatement&) = delete;

    operator SQLHSTMT() const { return mHandle; }

private:
    SQLHSTMT mHandle = SQL_NULL_HSTMT;
    std::optional<C_RunningStatement> mRunning;
};

// The number of rows that the statement changed; 0 when the driver does not know it.
int32_t GetAffectedRows(SQLHSTMT statement);

} // namespace client
