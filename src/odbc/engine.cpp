// Connections with their transactions, and errors.

#include "base/process/registry_access.h"
#include "resources/texts/databases.h"

#include <atomic>
#include <clocale>

#include "odbc/context.h"

namespace client {

namespace {

// Some drivers switch the program to the user's decimal comma, which would break all numbers that it writes later.
void RestoreDecimalPoint()
{
    // localeconv reports the locale of the whole process. Just LC_NUMERIC goes back to "C"; dates,
    // currency and the other categories stay as they are.
    if (std::string_view(localeconv()->decimal_point) != ".")
        std::setlocale(LC_NUMERIC, "C");
}

} // namespace

// Compares the beginning of the name, because drivers may add a platform or version: "DB2/NT"
// gives Db2. The kind later decides how PlaceOfNothing completes a test query.
DbmsKind ClassifyDbms(const C_StringA& name)
{
    // The first match wins, so "ORACLE9I LITE" must stand before "ORACLE", with which it also
    // begins.
    constexpr struct
    {
        const char* start;
        DbmsKind kind;
    } kKinds[] = {
        {"DB2", DbmsKind::Db2},
        {"ACCESS", DbmsKind::Access},
        {"Microsoft SQL Server", DbmsKind::SqlServer},
        {"ORACLE9I LITE", DbmsKind::OracleLite},
        {"ORACLE", DbmsKind::Oracle},
    };
    for (const auto& entry : kKinds)
        if (name.StartsWith(entry.start))
            return entry.kind;
    return DbmsKind::Other;
}

// ODBC answers -1 when the number of rows is unknown. That becomes 0, as does a failed call, so 0
// does not prove that nothing was changed. Numbers above INT32_MAX are cut to it.
int32_t GetAffectedRows(SQLHSTMT statement)
{
    SQLLEN rows = 0;
    const bool isKnown = IsSqlSuccess(SQLRowCount(statement, &rows));
    return isKnown ? static_cast<int32_t>(std::clamp<SQLLEN>(rows, 0, INT32_MAX)) : 0;
}

// --- Environment ----------------------------------------------------------------------------------------------------

C_ODBC_NoInt::C_ODBC_NoInt()
    : mTextWhenMissing(&texts::kInvalidHandle)
{
    // Pooling is a setting of the process, hence the null handle, and it must be made before the
    // environment is allocated. A failure is recorded, but the constructor goes on.
    const bool wantsPool = RegReadDwordValue(kMachineSettings, u"ODBCConnectionPooling", 1) != 0;
    if (wantsPool &&
        !IsSqlSuccess(SQLSetEnvAttr(SQL_NULL_HENV, SQL_ATTR_CONNECTION_POOLING, SqlNumber(SQL_CP_ONE_PER_DRIVER), 0)))
        ReportDiagnostics(nullptr, "SQLSetEnvAttr SQL_ATTR_CONNECTION_POOLING", false);
    // The ODBC version must be set before a connection can be allocated. Version 2 also decides
    // the form of the error states: a lack of memory is S1001 and not HY001, and OpenConnection
    // compares with that.
    if (!IsSqlSuccess(SQLAllocHandle(SQL_HANDLE_ENV, SQL_NULL_HANDLE, &mEnvironment)))
        ReportDiagnostics(nullptr, "SQLAllocHandle SQL_HANDLE_ENV", false);
    else if (!IsSqlSuccess(SQLSetEnvAttr(mEnvironment, SQL_ATTR_ODBC_VERSION, SqlNumber(SQL_OV_ODBC2), 0)))
        ReportDiagnostics(nullptr, "SQLSetEnvAttr SQL_ATTR_ODBC_VERSION", false);
}

C_ODBC_NoInt::~C_ODBC_NoInt()
{
    // Statements go first, because disconnecting also frees the statement handles of a connection,
    // and their contexts would then free them again. The connections follow, since an environment
    // cannot be freed while it has some.
    std::erase_if(mContexts, [](const auto& context) { return !context->IsConnection(); });
    mContexts.clear();
    if (mEnvironment)
        SQLFreeHandle(SQL_HANDLE_ENV, mEnvironment);
}

C_ODBC_NoInt::ODBC_Context::~ODBC_Context()
{
    // The context of a statement also carries the handle of its connection but does not own it. It
    // must return before the code below, or closing one statement would end the connection for all
    // its users.
    if (statement) {
        SQLFreeHandle(SQL_HANDLE_STMT, statement);
        return;
    }
    if (isConnected) {
        // With manual commit, SQLDisconnect refuses while a transaction is open. Work that was not
        // committed is therefore discarded here.
        if (!isAutocommit)
            SQLEndTran(SQL_HANDLE_DBC, connection, SQL_ROLLBACK);
        SQLDisconnect(connection);
    }
    // This also covers a handle that was allocated but never connected, as after a failed
    // OpenConnection.
    if (connection)
        SQLFreeHandle(SQL_HANDLE_DBC, connection);
}

// --- Errors ---------------------------------------------------------------------------------------------------------

void C_ODBC_NoInt::ClearError()
{
    mNativeError = 0;
    mErrorText.Clear();
    mMessages.clear();
}

// The result is false in all cases, so that callers can return it directly. The error text is
// replaced, while mMessages grows until ClearError. The native error stays as it was.
bool C_ODBC_NoInt::Fail(const C_MultiString& text, bool showsBox)
{
    mErrorText = text;
    if (showsBox)
        mMessages.push_back(text.GetU());
    return false;
}

bool C_ODBC_NoInt::Fail(const UiText& text, bool showsBox)
{
    return Fail(C_StringU(text.ForThread()).ToStringA(), showsBox);
}

static C_StringU DescribeDiagnostic(C_DriverTexts::S_Diagnostic diagnostic, const char* call)
{
    // Drivers name themselves in brackets, and the message begins a new line behind them.
    if (const int32_t bracket = diagnostic.message.FindChar(u']'); bracket >= 0)
        diagnostic.message.Insert(bracket + 1, u"\n");
    C_StringU text;
    // The order of the arguments must match the placeholders of the text: state, call, message,
    // native error.
    text.Format(texts::kDatabaseStatus.ForThread(), diagnostic.state.GetText(), C_StringA(call).ToStringU().GetText(),
                diagnostic.message.GetText(), diagnostic.nativeError);
    return text;
}

// Gathers the records of the environment, the connection and the statement, in this order, into
// one error text with a line break between them. It returns false like Fail. It must run before
// the failed handle is used or freed, because the next ODBC call on a handle discards its records.
bool C_ODBC_NoInt::ReportDiagnostics(const ODBC_Context* context, const char* call, bool showErrors, SQLHSTMT statement)
{
    // Without a context no encoding has been found out yet, and the default reads wide texts.
    const C_DriverTexts texts = context ? context->texts : C_DriverTexts();
    // A statement given by the caller replaces that of the context. This serves statements that
    // have no context of their own yet.
    const struct
    {
        SQLSMALLINT type;
        SQLHANDLE handle;
    } places[] = {
        {SQL_HANDLE_ENV, mEnvironment},
        {SQL_HANDLE_DBC, context ? context->connection : SQL_NULL_HDBC},
        {SQL_HANDLE_STMT, !statement && context ? context->statement : statement},
    };
    mNativeError = 0;
    C_StringU collected;
    for (const auto& place : places) {
        if (!place.handle)
            continue;
        // Diagnostic records are numbered from 1, and the first number that cannot be read ends
        // the list.
        for (SQLSMALLINT number = 1;; ++number) {
            C_DriverTexts::S_Diagnostic diagnostic;
            if (!texts.ReadDiagnostic(place.type, place.handle, number, diagnostic))
                break;
            // The first number other than 0 is kept. It must be read before the record is moved
            // away below.
            if (mNativeError == 0)
                mNativeError = diagnostic.nativeError;
            const C_StringU shown = DescribeDiagnostic(std::move(diagnostic), call);
            if (!collected.IsEmpty())
                collected.AppendChar(u'\n');
            collected += shown;
            if (showErrors)
                mMessages.push_back(shown);
        }
    }
    // A call can fail without leaving a record. Its name is then the error text, so that the error
    // is never empty.
    if (collected.IsEmpty())
        return Fail(call, showErrors);
    // The records went into mMessages one by one above, so showErrors is not passed on; otherwise
    // they would appear twice.
    return Fail(collected.IsCp1252() ? C_MultiString(collected.ToStringA()) : C_MultiString(collected));
}

// --- Numbers --------------------------------------------------------------------------------------------------------

int32_t C_ODBC_NoInt::NextContextId()
{
    // Ids are unique across all engines of the process.
    static std::atomic<int32_t> last{-1};
    // Example: last is 4 and 5 is still open here. The exchange stores 5, but FindOpen rejects it.
    // The next turn computes 5 again, fails to exchange and loads 5 into id, and the turn after
    // that takes 6. The first id is 0, and INT32_MAX is followed by 1, so -1 stays free as the
    // failure result of Connect.
    int32_t id = last, next = 0;
    do
        next = id == INT32_MAX ? 1 : id + 1;
    while (!last.compare_exchange_weak(id, next) || FindOpen(next));
    return next;
}

// Searches from the newest context and sets no error, unlike FindContext, so it also suits mere
// questions such as HasStatement.
C_ODBC_NoInt::ODBC_Context* C_ODBC_NoInt::FindOpen(int32_t id) const
{
    for (auto context = mContexts.rbegin(); context != mContexts.rend(); ++context)
        if ((*context)->id == id)
            return context->get();
    return nullptr;
}

C_ODBC_NoInt::ODBC_Context* C_ODBC_NoInt::FindContext(int32_t id)
{
    ODBC_Context* const context = FindOpen(id);
    if (!context) {
        C_StringA text;
        text.Format(C_StringU(mTextWhenMissing->ForThread()).ToStringA().GetText(), id);
        Fail(text);
    }
    return context;
}

std::vector<int32_t> C_ODBC_NoInt::GetIds() const
{
    std::vector<int32_t> ids;
    for (const auto& context : mContexts)
        ids.push_back(context->id);
    return ids;
}

// There are two different errors: an unknown id leaves the text of FindContext, and the id of a
// statement leaves the caller's text.
C_ODBC_NoInt::ODBC_Context* C_ODBC_NoInt::FindConnection(int32_t id, const UiText& errorText)
{
    ODBC_Context* const context = FindContext(id);
    if (!context || context->IsConnection())
        return context;
    Fail(errorText);
    return nullptr;
}

C_ODBC_NoInt::ODBC_Context* C_ODBC_NoInt::FindStatement(int32_t id)
{
    ODBC_Context* const context = FindContext(id);
    if (!context || !context->IsConnection())
        return context;
    Fail(texts::kNotAStatement);
    return nullptr;
}

// Destroying the context releases its handles, so the reference and all pointers to it are invalid
// afterwards. For a connection, its statements must be closed before.
void C_ODBC_NoInt::CloseContext(const ODBC_Context& context)
{
    std::erase_if(mContexts, [&context](const auto& open) { return open.get() == &context; });
}

// --- Connections ----------------------------------------------------------------------------------------------------

int32_t C_ODBC_NoInt::Connect(const C_MultiString& connection, bool readOnly, bool shared, bool autocommit,
                              bool showErrors)
{
    // A connection is shared only if text, commit mode and access mode all agree. Those opened
    // without sharing do not store their text.
    const auto isSame = [&](const auto& open) {
        return open->IsConnection() && open->useCount >= 0 && open->connectionText.GetU() == connection.GetU() &&
               open->isAutocommit == autocommit && open->isReadOnly == readOnly;
    };
    if (const auto open = std::ranges::find_if(mContexts, isSame); shared && open != mContexts.end()) {
        if (!IsLost(**open)) {
            ++(*open)->useCount;
            return (*open)->id;
        }
        (*open)->connectionText.Clear(); // nobody else gets it
    }
    auto context = std::make_unique<ODBC_Context>();
    context->id = NextContextId();
    context->isAutocommit = autocommit;
    context->isReadOnly = readOnly;
    if (shared) {
        context->useCount = 1;
        context->connectionText = connection;
    }
    // The context joins the list only after it was opened completely. On failure it is destroyed
    // here, which also disconnects and frees what was already made.
    if (!OpenConnection(*context, connection, showErrors))
        return -1;
    mContexts.push_back(std::move(context));
    return mContexts.back()->id;
}

// Oracle and DB2 demand a table even for constants, so "select 1" becomes "select 1 from dual" for
// Oracle.
static const char16_t* PlaceOfNothing(DbmsKind dbms)
{
    switch (dbms) {
    case DbmsKind::Oracle: return u" from dual";
    case DbmsKind::Db2: return u" from sysibm.sysdummy1";
    default: return u"";
    }
}

// Asks the database whether it still knows a shared connection, because drivers notice the end of their server only
// when a statement fails. Some even say only at the next one that the connection is the reason. A connection that was
// lost in a transaction stays until the transaction is ended, and all statements fail: otherwise the second half of the
// transaction would be stored alone.
bool C_ODBC_NoInt::IsLost(const ODBC_Context& connection)
{
    const C_StringU question = C_StringU(u"select 1").Concat(PlaceOfNothing(connection.dbms));
    C_DriverTexts::S_Diagnostic reason;
    for (int attempt = 0; attempt < 2; ++attempt) {
        const C_TemporaryStatement statement(connection.connection);
        if (IsSqlSuccess(connection.texts.Execute(statement, question)))
            return false;
        // If no statement could be allocated, the reason is found at the connection instead.
        const SQLHSTMT handle = statement;
        handle ? connection.texts.ReadDiagnostic(SQL_HANDLE_STMT, handle, 1, reason)
               : connection.texts.ReadDiagnostic(SQL_HANDLE_DBC, connection.connection, 1, reason);
    }
    // States that begin with 08 concern the connection, such as 08S01. Another error, perhaps a
    // refused query, does not count as a loss. The state is that of the second attempt.
    return reason.state.StartsWith(u"08") && !connection.isInTransaction;
}

// Some drivers miscount UTF-16: characters of two units, and letters whose code ends in D8 to DB, which they take for
// halves of such characters. They store these texts wrongly, and cut them off without saying so. A test query finds
// this out. Such a driver may still do well with UTF-8.
bool C_ODBC_NoInt::CountsTexts(const ODBC_Context& connection, SQLSMALLINT textType)
{
    // Two letters of 2 bytes and two characters of 4 bytes make 12 bytes in UTF-8. In UTF-16 they
    // are 1 + 1 + 2 + 2 = 6 units, which is also 12 bytes.
    constexpr std::string_view kUtf8 = "\u00D8\u00D8\U0001F389\U0001F389";
    C_StringU question;
    question.Format(u"select '%s'%s", u"\u00D8\u00D8\U0001F389\U0001F389", PlaceOfNothing(connection.dbms));
    const C_TemporaryStatement statement(connection.connection);
    char16_t place[20] = {};
    SQLLEN length = 0;
    const bool isWide = textType == SQL_C_WCHAR;
    // If the test cannot run, wide texts are presumed to work and UTF-8 is not, so the driver
    // keeps the usual encoding.
    if (!IsSqlSuccess(connection.texts.Execute(statement, question)) ||
        !IsSqlSuccess(SQLBindCol(statement, 1, textType, place, sizeof place, &length)) ||
        !IsSqlSuccess(SQLFetchScroll(statement, SQL_FETCH_NEXT, 1)))
        return isWide;
    // The wide test compares the reported length with the units that really arrived. The UTF-8
    // test also compares the characters.
    return isWide ? length == static_cast<SQLLEN>(std::u16string_view(place).size() * 2)
                  : reinterpret_cast<const char*>(place) == kUtf8 && length == static_cast<SQLLEN>(kUtf8.size());
}

// MariaDB's driver converts all texts to the character set that the connection names. Letters that are not in it are
// replaced, and a set that the driver does not know counts as a lack of memory.
bool C_ODBC_NoInt::LosesLetters(const ODBC_Context& connection)
{
    if (!connection.dbmsName.StartsWith("MariaDB") && !connection.dbmsName.StartsWith("MySQL"))
        return false;
    // A row comes back only when the character set is another one. A failed query counts as no
    // loss, and the connection stays as it is.
    const C_TemporaryStatement statement(connection.connection);
    const C_StringU question = u"select 1 from dual where @@character_set_client <> 'utf8mb4'";
    return IsSqlSuccess(connection.texts.Execute(statement, question)) &&
           IsSqlSuccess(SQLFetchScroll(statement, SQL_FETCH_NEXT, 1));
}

// Some drivers claim that they can read a value of any row in a block again, but return that of another row. A test
// query finds this out.
bool C_ODBC_NoInt::ReadsRowsOfBlocks(const ODBC_Context& connection)
{
    constexpr SQLULEN kRows = 2;
    const char16_t* const from = PlaceOfNothing(connection.dbms);
    C_StringU question;
    question.Format(u"select 'first'%s union all select 'second'%s", from, from);
    const C_TemporaryStatement statement(connection.connection);
    struct
    {
        // One unit for the character and one for the terminator. The size of 4 bytes is also the
        // distance between the bound rows.
        char16_t text[2]; // room for the first character only
    } places[kRows] = {};
    SQLLEN lengths[kRows] = {};
    if (!IsSqlSuccess(SQLSetStmtAttrW(statement, SQL_ATTR_ROW_ARRAY_SIZE, SqlNumber(kRows), 0)) ||
        !IsSqlSuccess(connection.texts.Execute(statement, question)) ||
        !IsSqlSuccess(SQLBindCol(statement, 1, SQL_C_WCHAR, places, sizeof places[0], lengths)) ||
        !IsSqlSuccess(SQLFetchScroll(statement, SQL_FETCH_NEXT, 1)))
        return false;
    // The bound letter tells which row is meant: if it is 'f', reading again must give "first".
    // The order of the two rows does not matter, since a union does not promise one. SQLSetPos
    // counts rows from 1.
    for (SQLULEN row = 0; row < kRows; ++row) {
        char16_t whole[10] = {};
        SQLLEN length = 0;
        if (!IsSqlSuccess(
                SQLSetPos(statement, static_cast<SQLSETPOSIROW>(row + 1), SQL_POSITION, SQL_LOCK_NO_CHANGE)) ||
            !IsSqlSuccess(SQLGetData(statement, 1, SQL_C_WCHAR, whole, sizeof whole, &length)) ||
            (std::u16string_view(whole) != u"first" && std::u16string_view(whole) != u"second") ||
            whole[0] != places[row].text[0])
            return false;
    }
    return true;
}

bool C_ODBC_NoInt::OpenConnection(ODBC_Context& context, const C_MultiString& connection, bool showErrors)
{
    const auto fail = [&](const char* call) { return ReportDiagnostics(&context, call, showErrors); };
    if (!IsSqlSuccess(SQLAllocHandle(SQL_HANDLE_DBC, mEnvironment, &context.connection)))
        return fail("SQLAllocHandle SQL_HANDLE_DBC");
    const SQLHDBC handle = context.connection;
    if (context.isReadOnly &&
        !IsSqlSuccess(SQLSetConnectAttrW(handle, SQL_ATTR_ACCESS_MODE, SqlNumber(SQL_MODE_READ_ONLY), SQL_IS_UINTEGER)))
        return fail("SQLSetConnectAttr SQL_ACCESS_MODE");

    // isConnected follows the latest attempt, so the destructor does not disconnect again after a
    // failed second one. The decimal point is restored after failures too.
    const auto connect = [&](const C_StringU& text) {
        context.isConnected = IsSqlSuccess(context.texts.Connect(handle, text));
        RestoreDecimalPoint();
        return context.isConnected;
    };
    const C_StringU withAllLetters = connection.GetU().Concat(u";charset=utf8mb4"); // the last set counts
    C_DriverTexts::S_Diagnostic reason;
    // Only a reported lack of memory leads to a second attempt with the other character set. Other
    // errors are reported at once.
    if (!connect(connection.GetU()) && !(context.texts.ReadDiagnostic(SQL_HANDLE_DBC, handle, 1, reason) &&
                                         reason.state == u"S1001" && connect(withAllLetters)))
        return fail("SQLDriverConnect");
    C_StringU name;
    if (!IsSqlSuccess(context.texts.GetInfo(handle, SQL_DBMS_NAME, name)))
        return fail("SQLGetInfo SQL_DBMS_NAME");
    // The kind must be known before the tests below, because their queries need the right ending
    // from PlaceOfNothing.
    context.dbmsName = name.ToStringA();
    context.dbms = ClassifyDbms(context.dbmsName);
    if (LosesLetters(context)) {
        SQLDisconnect(handle);
        if (!connect(withAllLetters))
            return fail("SQLDriverConnect");
    }
    SQLUINTEGER abilities = 0;
    // Stays 0 when the driver does not know the question.
    SQLGetInfoW(handle, SQL_GETDATA_EXTENSIONS, &abilities, sizeof abilities, nullptr);
    const bool countsWide = CountsTexts(context, SQL_C_WCHAR);
    // Some drivers that take statements in UTF-8 return wide texts, but refuse them as parameters.
    const bool isUtf8 = !(countsWide && context.texts.IsWide()) && CountsTexts(context, SQL_C_CHAR);
    // Texts travel as UTF-8 if wide ones fail in the values or the statements and UTF-8 passes its
    // test. If both fail, the type is wide, but reading bound columns again is ruled out.
    context.driver = {isUtf8 ? SQLSMALLINT{SQL_C_CHAR} : SQLSMALLINT{SQL_C_WCHAR},
                      (abilities & SQL_GD_BOUND) != 0 && (countsWide || isUtf8),
                      (abilities & SQL_GD_BLOCK) != 0 && ReadsRowsOfBlocks(context)};

    SQLUSMALLINT transactions = SQL_TC_NONE;
    if (!IsSqlSuccess(SQLGetInfoW(handle, SQL_TXN_CAPABLE, &transactions, sizeof transactions, nullptr)))
        return fail("SQLGetInfo SQL_TXN_CAPABLE");
    if (transactions == SQL_TC_NONE && !context.isAutocommit) {
        context.isAutocommit = true; // so that closing does not try to roll back
        return Fail(texts::kNoTransactions, showErrors);
    }
    // Databases without transactions reach this point only with autocommit, and the attribute is
    // not set for them.
    const SQLULEN autocommit = context.isAutocommit ? SQL_AUTOCOMMIT_ON : SQL_AUTOCOMMIT_OFF;
    if (transactions != SQL_TC_NONE &&
        !IsSqlSuccess(SQLSetConnectAttrW(handle, SQL_ATTR_AUTOCOMMIT, SqlNumber(autocommit), SQL_IS_UINTEGER)))
        return fail("SQLSetConnectAttr SQL_AUTOCOMMIT");
    return true;
}

bool C_ODBC_NoInt::Disconnect(int32_t id)
{
    ODBC_Context* const context = FindConnection(id, texts::kNotAConnection);
    if (!context)
        return false;
    // A connection shared twice goes from 2 to 1 and stays open, with its statements. The next
    // call reaches 0 and closes it.
    if (--context->useCount > 0)
        return true;
    const SQLHDBC connection = context->connection;
    // Statements hold a copy of the connection's handle, which identifies them here. The context
    // itself stays valid while the list shrinks, because the list moves only the pointers to it.
    std::erase_if(mContexts, [&](const auto& open) { return !open->IsConnection() && open->connection == connection; });
    CloseContext(*context);
    return true;
}

// The id may also be that of a statement, but the whole connection is committed, for all who share
// it. With autocommit there is nothing left to do, which counts as success.
bool C_ODBC_NoInt::Commit(int32_t id, bool showErrors)
{
    const ODBC_Context* const context = FindContext(id);
    if (!context)
        return false;
    return context->isAutocommit || IsSqlSuccess(SQLEndTran(SQL_HANDLE_DBC, context->connection, SQL_COMMIT)) ||
           ReportDiagnostics(context, "SQLEndTran SQL_COMMIT", showErrors);
}

bool C_ODBC_NoInt::Rollback(int32_t id, bool showErrors)
{
    const ODBC_Context* const context = FindContext(id);
    if (!context)
        return false;
    // Unlike Commit, this is an error: each statement is already stored and cannot be taken back.
    if (context->isAutocommit)
        return Fail(texts::kNoRollback);
    return IsSqlSuccess(SQLEndTran(SQL_HANDLE_DBC, context->connection, SQL_ROLLBACK)) ||
           ReportDiagnostics(context, "SQLEndTran SQL_ROLLBACK", showErrors);
}

// The pointer leads into the context and is valid only until that is closed. An unknown id gives
// null and sets the error.
const C_StringA* C_ODBC_NoInt::GetDbmsName(int32_t id)
{
    const ODBC_Context* const context = FindContext(id);
    return context ? &context->dbmsName : nullptr;
}

bool C_ODBC_NoInt::CloseStatement(int32_t id)
{
    const ODBC_Context* const context = FindStatement(id);
    if (context)
        CloseContext(*context);
    return context;
}

bool C_ODBC_NoInt::HasStatement(int32_t id) const
{
    const ODBC_Context* const context = FindOpen(id);
    return context && !context->IsConnection();
}

} // namespace client
