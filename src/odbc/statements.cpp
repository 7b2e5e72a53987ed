// Executes statements, and prepares them for later execution.

#include "base/process/message_box.h"

#include "odbc/context.h"
#include "resources/texts/databases.h"

namespace client {

namespace {

// The largest size that is believed. It is also assumed for columns of unlimited size, for which drivers report 0.
constexpr int32_t kLongestColumn = 65535;

// Skips white space only, so a text that starts with a comment matches no word. For a blank text
// find_first_not_of gives npos, which min cuts to the size, since remove_prefix must not get more
// than that.
bool BeginsWith(const C_MultiString& text, const char16_t* word)
{
    std::u16string_view statement = text.GetU().GetView();
    statement.remove_prefix(std::min(statement.find_first_not_of(u"\t\n\r "), statement.size()));
    return C_StringU(statement).StartsWith(word);
}

// Some databases execute several statements in one text, so a read-only connection must accept only one.
bool IsOneStatement(std::u16string_view text)
{
    // Each stop is at a character that may open a quotation or comment, or end the statement. What
    // is opened there is skipped by moving at to its end, and ++at goes on behind it. In "SELECT
    // ';' ;" the first quote leads to the second, and the only semicolon that counts is the last.
    // A doubled quote inside a literal reads as two literals in a row, with the same result.
    for (size_t at = 0; (at = text.find_first_of(u"'\"-/;", at)) != text.npos; ++at) {
        const std::u16string_view rest = text.substr(at);
        // Blanks and further semicolons may follow the first one: "SELECT 1; ;" is one statement,
        // "SELECT 1; DELETE" is not.
        if (rest[0] == u';')
            return rest.find_first_not_of(u"\t\n\r ;") == rest.npos;
        // A line comment may end with the text. The size stands for that end, because npos would
        // mean an unclosed quotation below.
        if (rest.starts_with(u"--"))
            at = std::min(text.find_first_of(u"\r\n", at), text.size());
        else if (rest.starts_with(u"/*"))
            at = text.find(u"*/", at + 2);
        else if (rest[0] == u'\'' || rest[0] == u'"')
            at = text.find(rest[0], at + 1);
        if (at == text.npos) // the quotation may end differently in this database's syntax
            return rest.find(u';') == rest.npos;
    }
    return true;
}

// What a read-only connection accepts, in ExecDirect and in Prepare. The first word decides, so a
// query that starts with WITH or with a comment is refused, too.
bool OnlyReads(const C_MultiString& text)
{
    return BeginsWith(text, u"SELECT") && IsOneStatement(text.GetU().GetView());
}

// The second form is ODBC's escape sequence for procedure calls, which the driver translates.
bool CallsProcedure(const C_MultiString& text)
{
    return BeginsWith(text, u"CALL") || BeginsWith(text, u"{CALL");
}

// Of several statements in one text, the last ones end what the first one begins.
bool BeginsTransaction(const C_MultiString& text)
{
    // "BEGIN; INSERT ...; COMMIT" does not count, as no transaction is left open after it.
    return (BeginsWith(text, u"BEGIN") || BeginsWith(text, u"START TRANSACTION")) &&
           IsOneStatement(text.GetU().GetView());
}

// Some databases, such as PostgreSQL and SQLite, take END for COMMIT.
bool EndsTransaction(const C_MultiString& text)
{
    return BeginsWith(text, u"COMMIT") || BeginsWith(text, u"END") || BeginsWith(text, u"ROLLBACK");
}

// The whole transaction, not only what follows a savepoint.
bool TakesTransactionBack(const C_MultiString& text)
{
    // Counts the characters that are neither blanks nor semicolons. "ROLLBACK ;" has the 8 of the
    // word itself and matches; "ROLLBACK TO a" has 11 and does not.
    constexpr std::u16string_view kWord = u"ROLLBACK", kAround = u"\t\n\r ;";
    const auto isPart = [kAround](char16_t letter) { return kAround.find(letter) == kAround.npos; };
    return BeginsWith(text, kWord.data()) && std::ranges::count_if(text.GetU().GetView(), isPart) == std::ssize(kWord);
}

// Values of these forms may outgrow their buffer and need a second read, which is why SetUpColumns
// asks for them when it chooses the block size.
bool IsOfAnyLength(const S_ColumnDescription& column)
{
    const ColumnForm form = GetColumnForm(column.sqlType);
    return form == ColumnForm::Text || form == ColumnForm::Binary;
}

// Counts UTF-16 units between single quotes, with a doubled quote as one: 'it''s' gives 4. A
// literal that is never closed counts up to the end of the text.
size_t GetLongestLiteral(std::u16string_view text)
{
    size_t longest = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != u'\'')
            continue;
        size_t length = 0;
        for (++i; i < text.size(); ++i, ++length) {
            if (text[i] != u'\'')
                continue;
            // A quote followed by another is a character of the literal, and the second one is
            // skipped. Otherwise the literal ends, and i stays on its closing quote, so that the
            // outer loop goes on behind it.
            if (i + 1 >= text.size() || text[i + 1] != u'\'')
                break;
            ++i;
        }
        longest = std::max(longest, length);
    }
    return longest;
}

} // namespace

// Other databases than these two pass without a check. With a limit of 4000, a literal of 4000
// units passes and one of 4001 is refused before the database sees the statement.
bool C_ODBC_NoInt::CheckLiterals(const ODBC_Context& connection, const C_StringU& text)
{
    constexpr SQLUINTEGER kUsualLimit = 4000;
    if (connection.dbms != DbmsKind::Oracle && connection.dbms != DbmsKind::OracleLite)
        return true;
    SQLUINTEGER limit = 0;
    // A driver answers 0 when there is no limit or it doesn't know one. Both are treated like a
    // failed question.
    if (!IsSqlSuccess(SQLGetInfoW(connection.connection, SQL_MAX_CHAR_LITERAL_LEN, &limit, sizeof limit, nullptr)) ||
        limit == 0)
        limit = kUsualLimit;
    return GetLongestLiteral(text.GetView()) <= limit || Fail(texts::kLiteralTooLong);
}

// The new context borrows the connection's handle and takes over its settings, but owns its
// statement handle. The caller owns the context until it moves it to mContexts; on any earlier
// return the context is destroyed. Null means that the failure has already been passed to
// ReportDiagnostics.
std::unique_ptr<C_ODBC_NoInt::ODBC_Context>
C_ODBC_NoInt::NewStatement(const ODBC_Context& connection, const S_StatementOptions& options, bool showErrors)
{
    auto context = std::make_unique<ODBC_Context>();
    context->id = NextContextId();
    context->connection = connection.connection;
    context->texts = connection.texts;
    context->dbms = connection.dbms;
    context->driver = connection.driver;
    context->isLate = options.isLate;
    context->isLateLazy = options.isLateLazy;
    context->timeout = options.timeout;
    // ODBC keeps diagnostics with the handle that was used: a failed allocation is described by
    // the connection, a refused attribute by the statement.
    const auto fail = [&](const char* call) {
        ReportDiagnostics(context->statement ? context.get() : &connection, call, showErrors);
        if (!context->statement)
            context->connection = SQL_NULL_HDBC; // so that the destructor does not free the connection
        return nullptr;
    };
    if (!IsSqlSuccess(SQLAllocHandle(SQL_HANDLE_STMT, context->connection, &context->statement))) {
        // The lambda above decides by this handle whose diagnostics to read and whether to let go
        // of the connection, so it must be null here whatever the driver left in it.
        context->statement = SQL_NULL_HSTMT;
        return fail("SQLAllocHandle SQL_HANDLE_STMT");
    }
    const SQLHSTMT statement = context->statement;
    // Has to precede execution, since ODBC refuses a new cursor type while a cursor is open.
    if (!IsSqlSuccess(SQLSetStmtAttrW(statement, SQL_ATTR_CURSOR_TYPE, SqlNumber(options.cursorType), 0)))
        return fail("SQLSetStmtAttr SQL_ATTR_CURSOR_TYPE");
    // 0 is ODBC's default and means no timeout. Not setting it keeps drivers that lack this
    // attribute usable.
    if (options.timeout != 0 &&
        !IsSqlSuccess(SQLSetStmtAttrW(statement, SQL_ATTR_QUERY_TIMEOUT, SqlNumber(options.timeout), 0)))
        return fail("SQLSetStmtAttr SQL_ATTR_QUERY_TIMEOUT");
    return context;
}

// Success has two forms. A statement without columns, such as INSERT, leaves statement at -1, and
// its context is destroyed on return. One with columns gets its buffers bound, is kept in
// mContexts, and is known to the caller by its id.
bool C_ODBC_NoInt::ExecDirect(int32_t connectionId, const C_MultiString& text, int32_t& statement, int32_t& rowCount,
                              bool showErrors, const C_StringA& optionText)
{
    statement = -1;
    rowCount = 0;
    ODBC_Context* const connection = FindConnection(connectionId, texts::kNotAConnectHandle);
    if (!connection)
        return false;
    if (connection->isReadOnly && !OnlyReads(text))
        return Fail(texts::kNotUpdateable);
    if (!CheckLiterals(*connection, text.GetU()))
        return false;
    S_StatementOptions options;
    C_StringA error;
    if (!ParseStatementOptions(optionText, &connection->dbmsName, options, error))
        return Fail(error, showErrors);
    // A transaction whose connection was lost ends here, too, although the statement fails.
    const bool begins = BeginsTransaction(text);
    // Even a BEGIN clears the flag first; it is set again below only after success. So a BEGIN
    // that fails leaves it false, while an INSERT keeps it as it was.
    connection->isInTransaction = connection->isInTransaction && !begins && !EndsTransaction(text);
    std::unique_ptr<ODBC_Context> context = NewStatement(*connection, options, showErrors);
    if (!context)
        return false;

    // The lambda limits the life of running to the execution itself: it is gone before diagnostics
    // are read or columns are set up.
    const SQLRETURN result = [&] {
        const C_RunningStatement running(context->statement, options.timeout);
        // If there is nothing to take back, PostgreSQL's driver no longer deletes its plans, and soon refuses every
        // statement with values. Inside a transaction, "begin" does nothing.
        if (TakesTransactionBack(text) && connection->dbmsName.StartsWith("PostgreSQL"))
            context->texts.Execute(context->statement, u"begin");
        // Only this result counts; that of the "begin" above is dropped.
        return context->texts.Execute(context->statement, text.GetU());
    }();
    // ODBC's answer to an UPDATE or DELETE that met no rows. It is no failure: rowCount stays 0
    // and there are no columns to set up.
    if (result == SQL_NO_DATA)
        return true;
    if (!IsSqlSuccess(result))
        return ReportDiagnostics(context.get(), "SQLExecDirect", showErrors);
    connection->isInTransaction |= begins;
    rowCount = GetAffectedRows(context->statement);
    SQLSMALLINT columns = 0;
    if (!IsSqlSuccess(SQLNumResultCols(context->statement, &columns)))
        return ReportDiagnostics(context.get(), "SQLNumResultCols", showErrors);
    if (columns == 0)
        return true;
    // The row count serves as a hint for the block size. On failure the context, still owned here,
    // is destroyed with its statement.
    if (!SetUpColumns(*context, columns, rowCount, showErrors))
        return false;
    context->isCall = CallsProcedure(text);
    // Must be read before the move, which leaves context null.
    statement = context->id;
    mContexts.push_back(std::move(context));
    return true;
}

// Describes the parameters but sets up no columns, unlike ExecDirect. The context is kept in
// mContexts for later execution under the returned id.
bool C_ODBC_NoInt::Prepare(int32_t connectionId, const C_MultiString& text, int32_t& statement, bool showErrors,
                           const C_StringA& optionText)
{
    statement = -1;
    const ODBC_Context* const connection = FindConnection(connectionId, texts::kNotAConnectHandle);
    if (!connection)
        return false;
    if (connection->isReadOnly && !OnlyReads(text))
        return Fail(texts::kNotUpdateable);
    S_StatementOptions options;
    C_StringA error;
    if (!ParseStatementOptions(optionText, nullptr, options, error))
        return Fail(error, showErrors);
    std::unique_ptr<ODBC_Context> context = NewStatement(*connection, options, showErrors);
    if (!context)
        return false;
    // Some drivers ask the database while they prepare.
    const C_RunningStatement running(context->statement, options.timeout);
    // running lasts until the method returns, so it also covers the questions of
    // DescribeParameters. Being declared after context, it ends before a failed context is
    // destroyed.
    if (!IsSqlSuccess(context->texts.Prepare(context->statement, text.GetU())))
        return ReportDiagnostics(context.get(), "SQLPrepare", showErrors);
    if (!DescribeParameters(*context, showErrors))
        return false;
    context->isCall = CallsProcedure(text);
    statement = context->id;
    mContexts.push_back(std::move(context));
    return true;
}

// Afterwards parameters holds either one entry per marker, in their order, or none if the driver
// can't describe them. With three markers and such a driver, parameterCount is 3, parameters is
// empty and the result is true, so users must not index parameters by parameterCount alone.
bool C_ODBC_NoInt::DescribeParameters(ODBC_Context& context, bool showErrors)
{
    SQLSMALLINT count = 0;
    if (!IsSqlSuccess(SQLNumParams(context.statement, &count)))
        return ReportDiagnostics(&context, "SQLNumParams", showErrors);
    context.parameterCount = count;
    for (SQLSMALLINT i = 0; i < count; ++i) {
        S_ParameterDescription parameter;
        const SQLRETURN result =
            SQLDescribeParam(context.statement, static_cast<SQLUSMALLINT>(i + 1), &parameter.sqlType, &parameter.size,
                             &parameter.digits, &parameter.nullable);
        if (!IsSqlSuccess(result)) {
            // Five characters and a 0. The array starts out empty, so if no state can be read, the
            // comparison fails and the error is reported.
            char state[SQL_SQLSTATE_SIZE + 1] = {};
            SQLSMALLINT length = 0;
            SQLGetDiagField(SQL_HANDLE_STMT, context.statement, 1, SQL_DIAG_SQLSTATE, state, sizeof state, &length);
            // Drops the entries of earlier parameters, so that no half-filled list remains.
            context.parameters.clear();
            // IM001 is the state for a function that the driver does not support. The statement
            // can still be executed then, so this is no failure.
            const bool isUnknownToDriver = result == SQL_ERROR && std::string_view(state) == "IM001";
            return isUnknownToDriver || ReportDiagnostics(&context, "SQLDescribeParam", showErrors);
        }
        context.parameters.push_back(parameter);
    }
    return true;
}

// --- Columns --------------------------------------------------------------------------------------------------------

int32_t C_ODBC_NoInt::RowsPerBlock(int64_t rowBytes, int32_t rowCountHint) const
{
    constexpr int32_t kUsualBytes = 10485760;
    constexpr int32_t kMostRows = 1000;
    constexpr int64_t kMostBytes = 256 << 20; // in bytes; limits the number of rows that a server may ask for
    // A number of rows is obeyed only up to 256 MB: 100000 rows of 4096 bytes become 65536. The
    // inner max calls guard against division by 0 and keep the upper bound at 1 or more for huge
    // rows, as clamp needs bounds in order.
    if (!mBlocks.hasBytes && mBlocks.hasRows)
        return static_cast<int32_t>(
            std::clamp<int64_t>(mBlocks.rows, 1, std::max<int64_t>(kMostBytes / std::max<int64_t>(rowBytes, 1), 1)));
    // Without settings, rows of 4096 bytes would fit 2560 times, and are cut to 1000. A hint of 20
    // rows gives 21, so the expected rows don't fill the block. A result below 1, as for a row
    // larger than the block, becomes 1.
    const int64_t blockBytes = mBlocks.hasBytes ? mBlocks.bytes : kUsualBytes;
    const int64_t fitting = rowBytes == 0 ? 1 : blockBytes / rowBytes;
    const int64_t most = rowCountHint != 0 ? int64_t{rowCountHint} + 1 : kMostRows;
    return static_cast<int32_t>(std::max<int64_t>(std::min(fitting, most), 1));
}

// Appends a description of each column and decides which ones are late, that is, not bound but
// read after the fetch. May also set context.isLate, which SetUpColumns reads afterwards.
bool C_ODBC_NoInt::DescribeColumns(ODBC_Context& context, int32_t count, std::vector<S_ColumnDescription>& columns,
                                   bool showErrors)
{
    bool isLate = false;
    for (int32_t i = 0; i < count; ++i) {
        C_StringU name;
        SQLULEN size = 0;
        S_ColumnDescription column;
        if (!IsSqlSuccess(context.texts.DescribeColumn(context.statement, i + 1, name, column.sqlType, size)))
            return ReportDiagnostics(&context, "SQLDescribeCol", showErrors);
        column.name.SetU(name);
        const bool isLong = size == 0 || size > kLongestColumn;
        if (isLong)
            size = kLongestColumn;
        // Db2 has its own numbers for these types. They are replaced before the type is examined
        // below, so that the rest handles them like the standard long types.
        constexpr int16_t kDb2LongText = -99, kDb2LongBinary = -98;
        if (context.dbms == DbmsKind::Db2 && column.sqlType == kDb2LongText)
            column.sqlType = SQL_WLONGVARCHAR;
        else if (context.dbms == DbmsKind::Db2 && column.sqlType == kDb2LongBinary)
            column.sqlType = SQL_LONGVARBINARY;
        const bool isBinary = GetColumnForm(column.sqlType) == ColumnForm::Binary;
        // Drivers report too small a size for long texts.
        const bool mayBeCut =
            isLong || isBinary || column.sqlType == SQL_LONGVARCHAR || column.sqlType == SQL_WLONGVARCHAR;
        // The first case makes the whole result late. The second makes only this column and those
        // behind it late: of a number, a picture and a short text, the number stays bound.
        if ((isLong || isBinary) && mBlocks.longColumnsLate)
            context.isLate = true;
        else if (((isLong || isBinary) && context.isLateLazy) || (mayBeCut && !context.driver.readsBoundAgain))
            // Also applies to all later columns, since many drivers read late columns only after the last bound one.
            isLate = true;
        column.isReadAgain = context.driver.readsBoundAgain;
        column.textType = context.driver.textType;
        column.isLate = isLate;
        // The size counts characters, some of which need two UTF-16 units. Values that don't fit can't be read again
        // here.
        if (!column.isReadAgain && !isBinary)
            size *= 2;
        column.bufferBytes = ValueBufferBytes(column.sqlType, static_cast<int32_t>(size)) + 2;
        columns.push_back(std::move(column));
    }
    // Done after the loop, because a long column may set isLate when earlier columns are already
    // in the list.
    if (context.isLate)
        for (S_ColumnDescription& column : columns)
            column.isLate = true;
    return true;
}

// Needs at least one column, since it looks at the last one; ExecDirect returns before this for
// none. Describes the columns, settles how many rows are fetched at once, and only then makes and
// binds the buffers, whose size depends on that number.
bool C_ODBC_NoInt::SetUpColumns(ODBC_Context& context, int32_t columnCount, int32_t rowCount, bool showErrors)
{
    // The order matters: the next call on the handle would discard its diagnostics, and the driver
    // must forget the buffers before they are freed.
    const auto fail = [&](const char* call) {
        ReportDiagnostics(&context, call, showErrors);
        SQLFreeStmt(context.statement, SQL_UNBIND);
        // The next attempt may bind single rows.
        SQLSetStmtAttrW(context.statement, SQL_ATTR_ROW_ARRAY_SIZE, SqlNumber(1), 0);
        context.values.clear();
        return false;
    };
    std::vector<S_ColumnDescription> columns;
    if (!DescribeColumns(context, columnCount, columns, showErrors))
        return false;
    int64_t rowBytes = 0;
    for (const S_ColumnDescription& column : columns)
        rowBytes += column.bufferBytes;
    // A server that asks for late columns gets single rows.
    const bool wantsSingleRows = context.isLate || (context.isLateLazy && columns.back().isLate);
    context.rowsPerAnswer = wantsSingleRows ? 1 : RowsPerBlock(rowBytes, rowCount);
    // Late columns are the last ones, and can be read only for one row at a time.
    const bool mayReadAgain = context.driver.readsBoundAgain && std::ranges::any_of(columns, IsOfAnyLength);
    // The two row numbers can differ. With short texts and a driver that reads again but not in
    // blocks, rowsPerBlock is 1 while rowsPerAnswer may still be 1000.
    const bool needsSingleRows = columns.back().isLate || (mayReadAgain && !context.driver.readsInBlocks);
    context.rowsPerBlock = needsSingleRows ? 1 : context.rowsPerAnswer;
    // Remains right for single rows, where the driver is given no place to write the count.
    context.rowsFetched = 1;
    if (context.rowsPerBlock > 1) {
        const SQLHSTMT statement = context.statement;
        if (!IsSqlSuccess(SQLSetStmtAttrW(statement, SQL_ATTR_ROW_ARRAY_SIZE, SqlNumber(context.rowsPerBlock), 0)))
            return fail("SQLSetStmtAttr SQL_ATTR_ROW_ARRAY_SIZE");
        // The driver keeps this address and writes to it at every fetch, so the context must not
        // move. ExecDirect moves only the pointer to it.
        if (!IsSqlSuccess(SQLSetStmtAttrW(statement, SQL_ATTR_ROWS_FETCHED_PTR, &context.rowsFetched, 0)))
            return fail("SQLSetStmtAttr SQL_ATTR_ROWS_FETCHED_PTR");
    }
    SQLUSMALLINT number = 0;
    for (const S_ColumnDescription& column : columns) {
        // Late columns get a value, too, so that the place in values always matches the column
        // number less 1.
        context.values.push_back(std::make_unique<C_ODBC_Value>(column, context.rowsPerBlock));
        ++number;
        if (!column.isLate && !IsSqlSuccess(context.values.back()->Bind(context.statement, number)))
            return fail("SQLBindCol");
    }
    return true;
}

} // namespace client
