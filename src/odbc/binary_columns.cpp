// Reads and writes single binary values.

#include "odbc/context.h"

#include "resources/texts/databases.h"

namespace client {

namespace {

// The server's names and condition are inserted unchanged, since they may contain schemas, quoted names and any
// expression.
C_StringU WithCondition(const C_StringU& statement, const C_StringU& condition)
{
    // Without a condition no WHERE is added: an update then reaches every row of the table, and a
    // read starts from whichever row the driver returns first.
    return condition.IsEmpty() ? statement : statement + C_StringU(u" WHERE ") + condition;
}

} // namespace

// The value is appended to `bytes`, which is not cleared here. With no matching row, a NULL or an
// empty value, `bytes` stays as it was and the result is still true, so the caller can't tell
// these cases apart.
bool C_ODBC_NoInt::ReadBlob(int32_t id, const C_MultiString& table, const C_MultiString& column,
                            const C_MultiString& condition, C_StringA& bytes, bool showErrors)
{
    const ODBC_Context* const connection = FindConnection(id, texts::kNotAConnection);
    if (!connection)
        return false;
    // Declared before `fail`, which reads its diagnostics, and freed on each return path.
    const C_TemporaryStatement statement(connection->connection);
    const auto fail = [&](const char* call) { return ReportDiagnostics(connection, call, showErrors, statement); };
    if (!statement)
        return fail("SQLAllocHandle SQL_HANDLE_STMT");
    const C_StringU text =
        WithCondition(C_StringU(u"SELECT ") + column.GetU() + C_StringU(u" FROM ") + table.GetU(), condition.GetU());
    // This database gets the statement in two steps, as in WriteBlob; the others run it directly.
    if (connection->dbms == DbmsKind::OracleLite) {
        if (!IsSqlSuccess(connection->texts.Prepare(statement, text)))
            return fail("SQLPrepare");
        if (!IsSqlSuccess(SQLExecute(statement)))
            return fail("SQLExecute");
    } else if (!IsSqlSuccess(connection->texts.Execute(statement, text)))
        return fail("SQLExecDirect");
    SQLSMALLINT columns = 0;
    if (!IsSqlSuccess(SQLNumResultCols(statement, &columns)))
        return fail("SQLNumResultCols");
    // SQLFetch needs a result set, so a statement that produced none ends here.
    if (columns == 0)
        return Fail(texts::kNoColumn);
    // One fetch only: when the condition matches several rows, the first one returned supplies the
    // value.
    const SQLRETURN result = SQLFetch(statement);
    if (result == SQL_NO_DATA)
        return true;
    if (!IsSqlSuccess(result))
        return fail("SQLFetch");
    // ReadLongBytes needs a place for the length, but a NULL reported there is not passed on.
    SQLLEN length = 0;
    return IsSqlSuccess(ReadLongBytes(statement, 1, bytes, length)) || fail("SQLGetData");
}

// Some databases can write the bytes only into a value that exists already, so an empty one is stored first.
bool C_ODBC_NoInt::EmptyBlob(const ODBC_Context& connection, const C_StringU& target, const C_StringU& condition,
                             bool showErrors)
{
    // A statement of its own, freed on return, before WriteBlob allocates the one that carries the
    // bytes.
    const C_TemporaryStatement statement(connection.connection);
    const auto fail = [&](const char* call) { return ReportDiagnostics(&connection, call, showErrors, statement); };
    if (!statement)
        return fail("SQLAllocHandle SQL_HANDLE_STMT Empty_Blob()");
    if (!IsSqlSuccess(SQLSetStmtAttrW(statement, SQL_ATTR_CURSOR_TYPE, SqlNumber(SQL_CURSOR_FORWARD_ONLY), 0)))
        return fail("SQLSetStmtAttr SQL_ATTR_CURSOR_TYPE Empty_Blob()");
    // `target` already ends in "=", so this gives for example "UPDATE files SET data=EMPTY_BLOB()
    // WHERE id=5".
    const C_StringU text = WithCondition(target + C_StringU(u"EMPTY_BLOB()"), condition);
    const SQLRETURN result = connection.texts.Execute(statement, text);
    // SQL_NO_DATA means that the update matched no row. That is no error here; WriteBlob finds it
    // out again from its own update.
    return IsSqlSuccess(result) || result == SQL_NO_DATA || fail("SQLExecDirect Empty_Blob()");
}

// An empty value is sent as well, since the driver waits for it.
static bool PutInPieces(SQLHSTMT statement, const C_StringA& bytes)
{
    constexpr int32_t kPiece = 10000;
    const int32_t length = bytes.GetByteLength();
    int32_t sent = 0;
    // The body runs before the test, so an empty value still makes one SQLPutData call with the
    // count 0. A value of 25000 bytes goes out as 10000, 10000 and 5000.
    do {
        const int32_t count = std::min(kPiece, length - sent);
        // For an empty value the driver gets the address of a literal rather than whatever pointer
        // an empty string would give.
        const void* const piece = length ? static_cast<const void*>(bytes.GetDataBytes() + sent) : u"";
        // The cast is only for the signature: SQLPutData takes a mutable pointer, although the
        // data is input.
        if (!IsSqlSuccess(SQLPutData(statement, const_cast<void*>(piece), count)))
            return false;
        sent += count;
    } while (sent < length);
    return true;
}

// Sends the bytes while the statement executes: the parameter is bound without data, execution
// stops with SQL_NEED_DATA, PutInPieces delivers the value, and a last SQLParamData completes the
// update. False without diagnostics can mean that no row matched.
bool C_ODBC_NoInt::WriteBlob(int32_t id, const C_MultiString& table, const C_MultiString& column,
                             const C_MultiString& condition, const C_StringA& bytes, bool showErrors)
{
    constexpr SQLULEN kLongestValue = 2000000000;
    constexpr int32_t kLongForSqlServer = 409599;
    const ODBC_Context* const connection = FindConnection(id, texts::kNotAConnection);
    if (!connection)
        return false;
    // Checked before EmptyBlob, which already changes the row.
    if (connection->isReadOnly)
        return Fail(texts::kNotUpdateable);
    const DbmsKind dbms = connection->dbms;
    const C_StringU target =
        C_StringU(u"UPDATE ") + table.GetU() + C_StringU(u" SET ") + column.GetU() + C_StringU(u"=");
    const C_StringU& where = condition.GetU();
    if (dbms == DbmsKind::OracleLite && !EmptyBlob(*connection, target, where, showErrors))
        return false;

    const C_TemporaryStatement statement(connection->connection);
    const auto fail = [&](const char* call) { return ReportDiagnostics(connection, call, showErrors, statement); };
    if (!statement)
        return fail("SQLAllocHandle SQL_HANDLE_STMT");
    const C_StringU text = WithCondition(target + C_StringU(u"?"), where);
    const bool isPrepared = dbms == DbmsKind::OracleLite;
    if (isPrepared && !IsSqlSuccess(connection->texts.Prepare(statement, text)))
        return fail("SQLPrepare");
    const int32_t length = bytes.GetByteLength();
    // With SQL Server, 409599 bytes are still announced with their length, while 409600 bytes are
    // sent with the length left open.
    const bool isLengthOpen =
        dbms == DbmsKind::OracleLite || (dbms == DbmsKind::SqlServer && length > kLongForSqlServer);
    // The macro codes the length as a negative number: 5 bytes become -105, an open length -100.
    // The driver reads this variable during execution, so it must live until then.
    SQLLEN indicator = SQL_LEN_DATA_AT_EXEC(isLengthOpen ? 0 : length);
    const SQLULEN size = dbms == DbmsKind::Db2 || dbms == DbmsKind::OracleLite ? 0 : kLongestValue;
    // The address of the indicator also stands in for the value pointer. With data sent at
    // execution it is only a token that SQLParamData hands back, not the place of the bytes.
    if (!IsSqlSuccess(SQLBindParameter(statement, 1, SQL_PARAM_INPUT, SQL_C_BINARY, SQL_LONGVARBINARY, size, 0,
                                       &indicator, 0, &indicator)))
        return fail("SQLBindParameter");

    SQLRETURN result = isPrepared ? SQLExecute(statement) : connection->texts.Execute(statement, text);
    // Follows the latest ODBC call, so that the shared error exit below names the right one.
    const char* call = isPrepared ? "SQLExecute" : "SQLExecDirect";
    if (result == SQL_NEED_DATA) {
        call = "SQLParamData";
        SQLPOINTER token = nullptr;
        // The first call asks which parameter is wanted. There is only one, so the token is not
        // looked at.
        result = SQLParamData(statement, &token);
        if (result == SQL_NEED_DATA) {
            if (!PutInPieces(statement, bytes)) {
                // The diagnostics are read before SQLCancel, because a further call on the
                // statement replaces them. The cancel then ends the wait for data.
                fail("SQLPutData");
                SQLCancel(statement);
                return false;
            }
            // The second call tells the driver that the value is complete; its result is that of
            // the update itself.
            result = SQLParamData(statement, &token);
        }
    }
    if (!IsSqlSuccess(result) && result != SQL_NO_DATA)
        return fail(call);
    SQLLEN rows = 0;
    if (!IsSqlSuccess(SQLRowCount(statement, &rows)))
        return fail("SQLRowCount");
    // A count of 0 means that the condition matched nothing. A driver that does not know the count
    // gives -1, which passes as success.
    return rows != 0;
}

} // namespace client
