/*
 * Turns the server's database requests into calls on an ODBC engine and writes each outcome as an
 * answer. AnswerSqlRequest finds or creates the thread that owns a connection or statement id,
 * queues the handler there and waits. The handler works with that thread's own engine, g_Sql;
 * afterwards the thread's list of ids is renewed, by which later requests find it. Most answers
 * begin with an error number, a text and a success byte, and the other fields follow only on
 * success. Rows of procedure calls are stored during execution, and HandleSqlNext hands them out
 * later.
 */
#include "odbc/sql_requests.h"

#include "base/process/message_box.h"
#include "base/records/since.h"
#include "odbc/database_thread.h"
#include "resources/texts/databases.h"

#include "platform/dialog/message_box.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <map>
#include <mutex>

#include "odbc/engine.h"

namespace client {

namespace {

// The engine with a record of the connections that the server has opened.
class C_Fe__SQL : public C_ODBC_NoInt
{
public:
    // One entry for each connection id. When the engine returns the same id again, the count rises
    // instead of a second entry being added: three connects with one id leave openCount at 2, and
    // the third disconnect removes the entry.
    struct C_Fe__SQLHandle : C_LibID
    {
        using C_LibID::C_LibID;
        int32_t openCount = 0; // beyond the first
    };

    // The engine's base class still exists while this body runs, so its connections can still be
    // closed here. The id is taken from the entry before the entry is deleted.
    ~C_Fe__SQL() override
    {
        while (C_Fe__SQLHandle* const last = mOpened.GetLast()) {
            Disconnect(last->GetId());
            mOpened.DeleteAt(mOpened.GetCount() - 1);
        }
    }

    void NoteOpened(int32_t id)
    {
        if (C_Fe__SQLHandle* const handle = mOpened.LookupById(id))
            ++handle->openCount;
        else
            mOpened.InsertSorted(new C_Fe__SQLHandle(id));
    }

    // TakeById hands the entry over, so it is deleted here.
    void NoteClosed(int32_t id)
    {
        C_Fe__SQLHandle* const handle = mOpened.LookupById(id);
        if (handle && handle->openCount > 0)
            --handle->openCount;
        else
            delete mOpened.TakeById(id);
    }

    // For statements whose rows were all read at once: the prepared answers, each with the number of its rows.
    std::map<int32_t, std::deque<std::pair<C_Buffer, int32_t>>> mReadAhead;

private:
    T_D_IdList<C_Fe__SQLHandle> mOpened;
};

// Each database thread has its own engine.
thread_local std::unique_ptr<C_Fe__SQL> g_Sql;

// Returns the engine, which the first request creates, without the previous request's errors.
C_Fe__SQL& Begin()
{
    if (!g_Sql)
        g_Sql = std::make_unique<C_Fe__SQL>();
    // The answer's head reports whatever error the engine holds, so an old one would appear in the
    // answer to a request that succeeded.
    g_Sql->ClearError();
    return *g_Sql;
}

void WriteSqlAnswerHead(const C_Fe__SQL& sql, C_Buffer& answer)
{
    // The seven zero bytes must equal what the two calls at the end write for the number 0 and an
    // empty text: four for the number, three for the text. If that form changes, this shortcut
    // must change too. An error text with the number 0 still takes the long way.
    constexpr uint8_t kNoError[7] = {}; // written directly, since every value of every row has it
    if (sql.GetNativeError() == 0 && sql.GetErrorText().IsEmpty()) {
        answer.WriteBytes(kNoError, sizeof kNoError);
        return;
    }
    answer.WriteInt32(sql.GetNativeError());
    answer.WriteMultiString(sql.GetErrorText());
}

// Writes and returns whether the request succeeded; more fields follow only then.
bool WriteResult(const C_Fe__SQL& sql, C_Buffer& answer, bool isDone)
{
    WriteSqlAnswerHead(sql, answer);
    answer.WriteBoolByte(isDone);
    return isDone;
}

// Moves the request's position past the text, so calls must follow the order of the fields.
C_MultiString ReadText(C_Buffer& request)
{
    C_MultiString text;
    request.ReadMultiString(text);
    return text;
}

// Reads how many rows are sent at once, as newer servers tell, and whether long columns are read late. The settings
// apply to all databases until the server changes them.
void ReadBlockSettings(C_Buffer& request, int32_t protocol, bool saysLate, C_Fe__SQL& sql)
{
    // One request may bring only some of the settings; the others keep the values of earlier
    // requests, perhaps from another database's thread. That is why they are static and need the
    // lock.
    static std::mutex lock;
    static C_ODBC_NoInt::S_BlockSettings blocks;
    const std::scoped_lock guard(lock);
    constexpr int32_t kRows = 1, kBytes = 2;
    constexpr int32_t kUsualRows = 50, kUsualBytes = 10485760;
    const int32_t rows = protocol >= since::kRowBlocks ? request.ReadInt32Or(kUsualRows) : kUsualRows;
    int32_t flags = kRows;
    int32_t bytes = kUsualBytes;
    // Here the flags say which of the two limits counts. With flags 2, the row count that was read
    // is ignored and only the byte limit is stored. Older servers send no flags, so only the row
    // limit is set. Both fields are read whatever the flags say, because more fields may follow
    // them.
    if (protocol >= since::kSqlBytes) {
        flags = request.ReadInt32Or(kRows);
        bytes = request.ReadInt32Or(kUsualBytes);
    }
    if (flags & kRows) {
        blocks.rows = rows;
        blocks.hasRows = true;
    }
    if (flags & kBytes) {
        blocks.bytes = bytes;
        blocks.hasBytes = true;
    }
    // Without this field in the request, the earlier choice stays in force.
    if (saysLate)
        blocks.longColumnsLate = request.ReadBoolOr(false);
    // Only this thread's engine gets the new settings now. The engines of other threads take them
    // over at their next execution.
    sql.mBlocks = blocks;
}

void WriteNames(C_Buffer& answer, const std::vector<C_ODBC_NoInt::S_CatalogueColumn>& columns)
{
    answer.WriteInt32(static_cast<int32_t>(columns.size()));
    for (const auto& column : columns)
        answer.WriteStringAutoU(column.name, false);
}

} // namespace

// --- Connections ----------------------------------------------------------------------------------------------------

void HandleSqlConnect(C_Buffer& request, C_Buffer& answer)
{
    C_Fe__SQL& sql = Begin();
    // ReadSharedName reads the same fields in the same order; a change here must be made there
    // too.
    const C_MultiString connection = ReadText(request);
    const bool isReadOnly = request.ReadBoolOr(false);
    const bool isShared = request.ReadBoolOr(false);
    const bool isAutocommit = request.ReadBoolOr(false);
    const bool showsErrors = request.ReadBoolOr(false);
    const int32_t id = sql.Connect(connection, isReadOnly, isShared, isAutocommit, showsErrors);
    WriteSqlAnswerHead(sql, answer);
    // This answer has no success byte: after a failure it ends with the error, otherwise the id
    // follows. Only a successful connection is recorded, for the destructor to close.
    if (id < 0)
        return;
    answer.WriteInt32(id);
    sql.NoteOpened(id);
}

void HandleSqlDisconnect(C_Buffer& request, C_Buffer& answer)
{
    C_Fe__SQL& sql = Begin();
    const int32_t id = request.ReadInt32Or(-1);
    // A connection that could not be closed stays recorded, so the engine's destructor tries it
    // again.
    if (WriteResult(sql, answer, sql.Disconnect(id)))
        sql.NoteClosed(id);
}

void HandleSqlCommit(C_Buffer& request, C_Buffer& answer)
{
    C_Fe__SQL& sql = Begin();
    // Read in a statement of its own, because C++ does not fix the order in which the arguments of
    // a call are evaluated. Only one read may stand inside the call below.
    const int32_t id = request.ReadInt32Or(-1);
    WriteResult(sql, answer, sql.Commit(id, request.ReadBoolOr(false)));
}

void HandleSqlRollback(C_Buffer& request, C_Buffer& answer)
{
    C_Fe__SQL& sql = Begin();
    const int32_t id = request.ReadInt32Or(-1);
    WriteResult(sql, answer, sql.Rollback(id, request.ReadBoolOr(false)));
}

void HandleSqlDBMSName(C_Buffer& request, C_Buffer& answer)
{
    C_Fe__SQL& sql = Begin();
    // A null pointer becomes false in WriteResult, so the name is used only when there is one.
    const C_StringA* const name = sql.GetDbmsName(request.ReadInt32Or(-1));
    if (WriteResult(sql, answer, name))
        answer.WriteStringA(*name);
}

// --- Statements -----------------------------------------------------------------------------------------------------

namespace {

// Returns the number of rows.
int32_t WriteRows(C_Fe__SQL& sql, int32_t statement, C_Buffer& answer, int32_t protocol)
{
    constexpr int32_t kNothing = -1;
    constexpr int32_t kFullAnswer = 10485760; // in bytes; long values fill the answer early
    // The -1 stands where the number of columns stands otherwise, which tells the reader that no
    // row follows but only the error.
    if (!sql.FetchNext(statement)) {
        answer.WriteInt32(kNothing);
        WriteSqlAnswerHead(sql, answer);
        return 0;
    }
    const auto& columns = *sql.GetColumns(statement);
    const bool hasBlocks = protocol >= since::kRowBlocks;
    // The values are collected apart, because the number of rows precedes them in the answer and
    // is known only after the loop.
    C_Buffer values;
    int32_t rows = 0;
    do {
        const int32_t row = sql.GetCurrentRow(statement);
        for (const auto& column : columns) {
            WriteSqlAnswerHead(sql, values);
            // The types are the same for all rows, so only the first row carries them: 3 columns
            // and 2 rows give six values, of which the first three have a type.
            if (rows == 0)
                values.WriteInt16(column->GetSqlType());
            column->WriteTo(values, row);
        }
        // The size is checked after a whole row and before the next fetch, so no fetched row is
        // dropped, but the answer may exceed the limit by up to one row. At 10,000,000 bytes
        // another row is fetched; at 10,600,000 the block ends. Older servers get one row at a
        // time.
        ++rows;
    } while (hasBlocks && values.GetDataLength() < kFullAnswer && sql.FetchNextOfBlock(statement));

    answer.WriteInt32(static_cast<int32_t>(columns.size()));
    if (hasBlocks)
        answer.WriteInt32(rows);
    // The collecting buffer has a header of its own, which must not get into the middle of the
    // answer.
    const std::span<const uint8_t> bytes = values.GetBytes().subspan(C_Buffer::kHeader);
    answer.WriteBytes(bytes.data(), static_cast<int64_t>(bytes.size()));
    WriteResult(sql, answer, true);
    return rows;
}

// Reads all rows of a procedure at once, because its other results must be read before the next statement.
void ReadAhead(C_Fe__SQL& sql, int32_t statement, int32_t protocol)
{
    // A prepared statement can be executed again under the same id; answers left from the last
    // time must go.
    auto& answers = sql.mReadAhead[statement];
    answers.clear();
    // The answer without rows is stored too and ends the loop, so the queue holds at least one
    // entry, on which HandleSqlNext relies. If 120 rows come as 50, 50 and 20, a fourth answer
    // with 0 rows follows.
    int32_t rows = 0;
    do {
        C_Buffer answer;
        rows = WriteRows(sql, statement, answer, protocol);
        answers.emplace_back(answer, rows);
    } while (rows > 0);
    // Must come after the loop, since the rows have to be stored before the statement moves on to
    // its other results.
    sql.SkipOtherResults(statement);
    sql.ClearError();
}

} // namespace

void HandleSqlExec(C_Buffer& request, C_Buffer& answer, int32_t protocol)
{
    C_Fe__SQL& sql = Begin();
    const int32_t connection = request.ReadInt32Or(-1);
    const C_MultiString text = ReadText(request);
    C_StringA options;
    // Older servers send a single flag in this place, which asks for a dynamic cursor. It is
    // turned into the option's text, so that the engine needs to know only one form.
    if (protocol >= since::kSqlOptions)
        request.ReadStringA(options);
    else if (request.ReadBoolOr(false))
        options = "CURSOR_DYNAMIC";
    const bool showsErrors = request.ReadBoolOr(false);
    ReadBlockSettings(request, protocol, protocol >= since::kLateColumns, sql);

    int32_t statement = -1;
    int32_t rowCount = 0;
    if (!WriteResult(sql, answer, sql.ExecDirect(connection, text, statement, rowCount, showsErrors, options)))
        return;
    answer.WriteInt32(statement);
    answer.WriteBoolByte(sql.HasStatement(statement));
    answer.WriteInt32(rowCount);
    // Reading ahead fills buffers of its own. The head of this answer is already written, so
    // errors met while reading rows appear in the stored answers and not here.
    if (sql.IsCall(statement))
        ReadAhead(sql, statement, protocol);
}

// Nothing is executed yet, so no block settings are read; they come with HandleSqlExecParameter.
void HandleSqlPrepare(C_Buffer& request, C_Buffer& answer)
{
    C_Fe__SQL& sql = Begin();
    const int32_t connection = request.ReadInt32Or(-1);
    const C_MultiString text = ReadText(request);
    C_StringA options;
    request.ReadStringA(options);
    int32_t statement = -1;
    if (WriteResult(sql, answer, sql.Prepare(connection, text, statement, request.ReadBoolOr(false), options)))
        answer.WriteInt32(statement);
}

void HandleSqlExecParameter(C_Buffer& request, C_Buffer& answer, int32_t protocol)
{
    C_Fe__SQL& sql = Begin();
    const int32_t statement = request.ReadInt32Or(-1);
    C_Buffer records;
    request.ReadSubBuffer(records);
    const int32_t count = request.ReadInt32Or(0);
    request.ReadInt32Or(0); // the number of value sets; only one is carried out
    const bool showsErrors = request.ReadBoolOr(false);
    ReadBlockSettings(request, protocol, true, sql);

    std::vector<C_ODBC_Parameter> values;
    // Ends when the records are used up, when Read returns false or when count values are there. A
    // count of 0 or less reads nothing. With a count of 3 and only two records, the engine gets
    // two values together with the count 3. The element for which Read returned false stays in the
    // list.
    for (bool isMore = !records.IsRecordUsedUp(); isMore && static_cast<int64_t>(values.size()) < count;)
        isMore = values.emplace_back().Read(records);
    int32_t rowCount = 0;
    if (!WriteResult(sql, answer, sql.ExecWithParameters(statement, values, count, rowCount, showsErrors)))
        return;
    answer.WriteInt32(rowCount);
    if (sql.IsCall(statement))
        ReadAhead(sql, statement, protocol);
}

void HandleSqlCloseCursor(C_Buffer& request, C_Buffer& answer)
{
    C_Fe__SQL& sql = Begin();
    const int32_t statement = request.ReadInt32Or(-1);
    WriteResult(sql, answer, sql.CloseStatement(statement));
    // Done even when closing failed. Otherwise HandleSqlNext would go on handing out the stored
    // rows for this id.
    sql.mReadAhead.erase(statement);
}

void HandleSqlStatementColumns(C_Buffer& request, C_Buffer& answer)
{
    C_Fe__SQL& sql = Begin();
    const auto* const columns = sql.GetColumns(request.ReadInt32Or(-1));
    if (!WriteResult(sql, answer, columns))
        return;
    answer.WriteInt32(static_cast<int32_t>(columns->size()));
    for (const auto& column : *columns)
        answer.WriteStringAutoU(column->GetName().GetU(), false);
}

int32_t HandleSqlNext(C_Buffer& request, C_Buffer& answer, int32_t protocol)
{
    C_Fe__SQL& sql = Begin();
    const int32_t statement = request.ReadInt32Or(-1);
    // Only procedure calls have stored answers; all other statements fetch from the driver now.
    const auto ahead = sql.mReadAhead.find(statement);
    if (ahead == sql.mReadAhead.end())
        return WriteRows(sql, statement, answer, protocol);
    // A copy, because pop_front destroys the entry. The stored answer is complete with its errors,
    // so it replaces the buffer's content instead of being added to it. Once the answer with 0
    // rows is reached, each further request gets it again.
    const auto [next, rows] = ahead->second.front();
    answer = next;
    if (rows > 0)
        ahead->second.pop_front(); // the last answer says that there are no more rows; it is kept
    return rows;
}

// --- The catalogue, and single binary values ------------------------------------------------------------------------

void HandleSqlColumnsA(C_Buffer& request, C_Buffer& answer)
{
    C_Fe__SQL& sql = Begin();
    const int32_t connection = request.ReadInt32Or(-1);
    const C_MultiString table = ReadText(request);
    std::vector<C_ODBC_NoInt::S_CatalogueColumn> columns;
    if (!WriteResult(sql, answer, sql.ReadColumns(connection, table, columns, false)))
        return;
    WriteNames(answer, columns);
    // The last flag asks for the SQL types as well. They follow as a second list with its own
    // count, in the order of the names.
    if (!request.ReadBoolOr(false))
        return;
    answer.WriteInt32(static_cast<int32_t>(columns.size()));
    for (const auto& column : columns)
        answer.WriteInt16(column.sqlType);
}

void HandleSqlColumnsB(C_Buffer& request, C_Buffer& answer)
{
    C_Fe__SQL& sql = Begin();
    const int32_t connection = request.ReadInt32Or(-1);
    const C_MultiString table = ReadText(request);
    // Unlike in HandleSqlColumnsA, the second list is always sent; this only chooses which of the
    // two lengths it holds.
    const bool wantsSize = request.ReadInt32Or(0) != 0;
    std::vector<C_ODBC_NoInt::S_CatalogueColumn> columns;
    if (!WriteResult(sql, answer, sql.ReadColumns(connection, table, columns, true)))
        return;
    WriteNames(answer, columns);
    answer.WriteInt32(static_cast<int32_t>(columns.size()));
    for (const auto& column : columns)
        answer.WriteInt32(wantsSize ? column.size : column.bufferLength);
}

void HandleSqlTables(C_Buffer& request, C_Buffer& answer)
{
    C_Fe__SQL& sql = Begin();
    const int32_t connection = request.ReadInt32Or(-1);
    const C_MultiString schema = ReadText(request);
    C_StringList names;
    if (!WriteResult(sql, answer, sql.Tables(connection, schema, names, request.ReadBoolOr(false))))
        return;
    answer.WriteInt32(names.GetCount());
    for (const C_StringU& name : names)
        answer.WriteStringAutoU(name, true);
}

void HandleSqlReadBin(C_Buffer& request, C_Buffer& answer)
{
    C_Fe__SQL& sql = Begin();
    const int32_t connection = request.ReadInt32Or(-1);
    // Three separate statements, since as arguments of one call the texts could be read in any
    // order.
    const C_MultiString table = ReadText(request);
    const C_MultiString column = ReadText(request);
    const C_MultiString condition = ReadText(request);
    C_StringA bytes;
    if (WriteResult(sql, answer, sql.ReadBlob(connection, table, column, condition, bytes, request.ReadBoolOr(false))))
        answer.WriteBlobA(bytes);
}

void HandleSqlWriteBin(C_Buffer& request, C_Buffer& answer)
{
    C_Fe__SQL& sql = Begin();
    const int32_t connection = request.ReadInt32Or(-1);
    const C_MultiString table = ReadText(request);
    const C_MultiString column = ReadText(request);
    const C_MultiString condition = ReadText(request);
    const int32_t length = request.ReadInt32Or(0);
    bool isDone = false;
    // Checked before memory is reserved for the value. With a length of 1000 and 400 bytes left,
    // nothing is read or stored, and the answer reports failure without an error text.
    if (length >= 0 && length <= request.GetBytesLeft()) { // an incomplete value is not stored
        C_StringA bytes = C_StringA::Sized(length);
        request.ReadBytes(bytes.GetBytesForWrite(), length);
        isDone = sql.WriteBlob(connection, table, column, condition, bytes, request.ReadBoolOr(false));
    }
    WriteResult(sql, answer, isDone);
}

void HandleDriverInfo(C_Buffer& request, C_Buffer& answer)
{
    C_StringU text;
    Begin().GetInfoXml(request.ReadInt32Or(-1), text);
    // The text is the whole answer, without the error and the success byte that other answers
    // begin with.
    answer.WriteStringU(text);
}

// --- Work on the databases' threads ---------------------------------------------------------------------------------

namespace {

// A thread with one connection, or with all connections that the server opened as shared with the same text.
struct S_Database : C_DatabaseThread
{
    std::string sharedAs;     // the connection's text and options; empty when it is not shared
    // Renewed after each request from the thread's engine, under g_DatabasesLock. Still empty
    // while the first connection is being opened.
    std::vector<int32_t> ids; // of the connection and its statements
};
// Guards the list and the ids of its entries. Handlers run without it, so a slow driver does not
// hold up the requests for other databases.
std::mutex g_DatabasesLock;
std::vector<std::shared_ptr<S_Database>> g_Databases;

// Recognises only a plain function with exactly this signature. If HandleSqlConnect were passed
// inside a lambda, target would return null and the request would not be treated as a new
// connection. The same holds for rollback and disconnect.
bool IsFor(const SqlHandler& handle, void (*other)(C_Buffer&, C_Buffer&))
{
    const auto* const function = handle.target<void (*)(C_Buffer&, C_Buffer&)>();
    return function && *function == other;
}

// The text and options of a shared connection; empty for any other.
std::string ReadSharedName(C_Buffer request)
{
    // The name is the request's raw bytes from the text up to the autocommit flag. Connections
    // that differ in read-only or autocommit therefore get separate threads, while the last flag,
    // showsErrors, makes no difference. The request is a copy, so the caller's position does not
    // move.
    const uint32_t start = request.GetPosition();
    ReadText(request);
    request.ReadBoolOr(false); // read-only
    const bool isShared = request.ReadBoolOr(false);
    request.ReadBoolOr(false); // autocommit
    return isShared
               ? std::string(reinterpret_cast<const char*>(request.GetData()) + start, request.GetPosition() - start)
               : std::string();
}

// The caller must hold g_DatabasesLock. The first thread that has the id is taken, so ids must not
// repeat between the engines.
std::shared_ptr<S_Database> FindDatabase(const SqlHandler& handle, int32_t id, const C_Buffer& request)
{
    const bool isNew = IsFor(handle, HandleSqlConnect);
    const std::string sharedAs = isNew ? ReadSharedName(request) : std::string();
    const auto isWanted = [&](const S_Database& database) {
        return isNew ? !sharedAs.empty() && database.sharedAs == sharedAs && !database.IsOverdue()
                     : std::ranges::count(database.ids, id) > 0;
    };
    for (const auto& database : g_Databases)
        if (isWanted(*database))
            return database;
    // Reached by a connection that can't join a shared one, and also by an unknown id. In that
    // case the new thread's empty engine answers that there is no such id, and
    // ForgetClosedDatabases removes the thread when it is idle.
    const auto database = std::make_shared<S_Database>();
    database->sharedAs = sharedAs;
    g_Databases.push_back(database);
    return database;
}

// Having no ids is not enough for removal: a thread that is just opening its first connection has
// none either, but it is not idle.
void ForgetClosedDatabases()
{
    const std::scoped_lock guard(g_DatabasesLock);
    std::erase_if(g_Databases, [](const auto& database) {
        return database->IsLeft() || (database->ids.empty() && database->IsIdle());
    });
}

// Lets an empty engine write the answer, so that it has the right form and says that there is no such id.
C_Buffer AnswerWithoutDatabase(const SqlHandler& handle, int32_t id, bool isLate)
{
    // Handlers use the g_Sql of the thread they run on, here the caller's. It is put aside for
    // this one call and put back afterwards.
    auto own = std::exchange(g_Sql, std::make_unique<C_Fe__SQL>());
    if (isLate)
        g_Sql->SayWhenMissing(texts::kDatabaseTooSlow);
    // The request holds nothing but the id; the handler's further reads find no data and fall back
    // to their defaults.
    C_Buffer search, answer;
    search.WriteInt32(id);
    C_Buffer reader(search);
    handle(reader, answer);
    g_Sql = std::move(own);
    return answer;
}

} // namespace

C_Buffer AnswerSqlRequest(SqlHandler handle, C_Buffer request, const std::function<bool(uint32_t)>& keepWaiting)
{
    // Shared with the work, because the database's thread may still be using it after this
    // function has stopped waiting and returned.
    struct S_Exchange
    {
        C_Buffer request;
        C_Buffer answer;
        std::vector<C_StringU> messages;
    };
    // Read from a copy, so that the handler still finds the id. In a connection request these
    // bytes belong to the text, and FindDatabase ignores the number.
    const int32_t id =
        C_Buffer(request).ReadInt32Or(-1); // of a connection or statement, with which most requests begin
    const auto exchange = std::make_shared<S_Exchange>();
    std::shared_ptr<S_Database> database;
    std::shared_ptr<C_DatabaseThread::S_Work> work;
    {
        // Finding the thread and giving it work happen under one lock. Otherwise another caller's
        // ForgetClosedDatabases could remove a new thread in between, as it has no ids and is
        // idle.
        const std::scoped_lock guard(g_DatabasesLock);
        database = FindDatabase(handle, id, request);
        exchange->request = std::move(request);
        // The messages are taken here because g_Sql means the engine of the thread that runs this.
        // The ids are renewed as part of the work, so that a request with a new id, sent after
        // this answer, finds its thread. The plain pointer keeps the work from holding its own
        // database alive.
        work = database->Begin([exchange, handle, place = database.get()] {
            handle(exchange->request, exchange->answer);
            exchange->messages = g_Sql->TakeMessages();
            const std::scoped_lock lock(g_DatabasesLock);
            place->ids = g_Sql->GetIds();
        });
    }
    // The driver is still busy with an overdue statement. Rollback and disconnect are queued before all later requests,
    // so their success is reported at once.
    if (database->IsOverdue() && (IsFor(handle, HandleSqlRollback) || IsFor(handle, HandleSqlDisconnect))) {
        // The same fields that WriteResult writes for a success without an error.
        C_Buffer answer;
        answer.WriteInt32(0);
        answer.WriteStringKindA({});
        answer.WriteBoolByte(true);
        return answer;
    }
    const C_DatabaseThread::Outcome outcome = database->Wait(work, keepWaiting);
    // Given up first, so that the clean-up can end the thread when only the list still refers to
    // it.
    database.reset();
    ForgetClosedDatabases();
    // The exchange must not be touched now, since the handler may still be writing to it.
    // keepWaiting(0) asks whether the caller still wants an answer: after a late driver it gets
    // one that says so, after its own cancelling an empty buffer.
    if (outcome != C_DatabaseThread::Outcome::Done)
        return keepWaiting(0) ? AnswerWithoutDatabase(handle, id, outcome == C_DatabaseThread::Outcome::Late)
                              : C_Buffer();
    for (const C_StringU& message : exchange->messages)
        ShowMessage(0, message, texts::kDatabaseError.ForThread(), MB_ICONERROR);
    return std::move(exchange->answer);
}

void CloseDatabases()
{
    std::vector<std::shared_ptr<S_Database>> databases;
    {
        const std::scoped_lock guard(g_DatabasesLock);
        // Taken out of the list first, so that the threads end without the lock held. Work that is
        // still running needs the lock for its last step, and waiting for it here would never end.
        databases.swap(g_Databases);
    }
    for (const auto& database : databases)
        if (database->IsOverdue())
            database->Leave();
    databases.clear();
    // Only the calling thread's engine; the others belong to their own threads.
    g_Sql.reset();
}

} // namespace client
