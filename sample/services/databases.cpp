/*
 * Runs one SQL statement on the client as a chain of questions, in which the handler of each
 * answer asks the next one. The chain replaces places in the connection text, connects, executes
 * the statement, asks for its columns, fetches rows until there are no more, and closes the
 * cursor. All steps use the caller's request number and share one S_Query, which lives as long as
 * a waiting handler holds its pointer. The last answer becomes the result, with the column names
 * and cells in one flat list that GetFound cuts into rows.
 */
#include "sample/services/databases.h"

#include "sample/commands.h"
#include "sample/services/answers.h"

#include "base/values/date.h"
#include "platform/system/code_pages.h"

#include <cmath>
#include <cstdio>
#include <memory>

namespace sample {

using namespace client;

namespace {

struct S_Query
{
    int32_t request;
    std::string connection;
    std::string statement;
    std::vector<Value> values;
    int32_t id = kNone; // of the statement, while it is open
    int32_t columns = 0;
    std::vector<std::string> found; // the names of the columns, then the cells row by row
    std::vector<int16_t> types;
};
using Query = std::shared_ptr<S_Query>;
using GoOn = void (*)(const Query& query, S_Event& answer, C_Buffer& reader, Commands& next);

// Every answer begins with an error. Its text is empty when there was none.
std::string ReadError(C_Buffer& answer)
{
    answer.ReadInt32Or(0); // the database's own error number
    return ReadText(answer);
}

// Succeed replaces the numbers, so the column count has to be added after it. It then stands at
// index 2, where GetFound looks for it. The cells are moved out, so this must be the last use of
// the query.
void SucceedWithRows(S_Event& answer, const Query& query)
{
    Succeed(answer, std::move(query->found));
    answer.numbers.push_back(query->columns);
}

void Finish(const Query& query, Commands& next, const std::string& error)
{
    // The result is held back until the client has answered the closing. That answer's own content
    // is not read; only the error passed in decides between success and failure.
    next.Ask(
        COM_OOB_SQL_CloseCursor, query->request,
        [query](C_Buffer& fields) {
            fields.WriteInt32(query->id);
            fields.WriteBoolByte(false);
        },
        [query, error](S_Event& answer, Commands&) {
            error.empty() ? SucceedWithRows(answer, query) : Fail(answer, error);
        });
}

// Asks the next question if the last answer has no error. Otherwise the query has failed.
void Ask(const Query& query, Commands& commands, int32_t code, const Fields& fields, GoOn goOn)
{
    commands.Ask(code, query->request, fields, [query, goOn](S_Event& answer, Commands& next) {
        // The flag after the error decides, not the error text, and goOn gets the reader just
        // behind that flag. After a failure the id tells what to clean up: a failed prepare has
        // left it at kNone and fails at once, while a failed execution of a prepared statement
        // closes that statement first.
        C_Buffer reader = answer.GetAnswerRecord();
        const std::string error = ReadError(reader);
        if (reader.ReadBoolOr(false))
            goOn(query, answer, reader, next);
        else if (query->id == kNone)
            Fail(answer, error);
        else
            Finish(query, next, error);
    });
}

std::string WriteDay(int32_t packed)
{
    C_Date date;
    date.SetPacked(packed);
    char text[32] = "";
    if (packed != kNone)
        std::snprintf(text, sizeof text, "%04d-%02d-%02d", date.GetYear(), date.GetMonth(), date.GetDay());
    return text;
}

// The types are the numbers that ODBC uses.
std::string ReadCell(C_Buffer& reader, int16_t type)
{
    constexpr int16_t kDate = 9, kDay = 91, kTimestamp = 11, kMoment = 93;
    const auto isOneOf = [type](std::initializer_list<int16_t> types) {
        return std::ranges::find(types, type) != types.end();
    };
    if (isOneOf({2, 3, 4, 5, 6, 7, 8, -6, -7})) {
        // Starting with NAN lets a cell without a number become an empty text instead of 0.
        double number = NAN;
        reader.ReadDouble(number);
        return std::isnan(number) ? "" : TextOf(number);
    }
    if (isOneOf({-2, -3, -4})) // binary types
        return ReadBytes(reader);
    if (!isOneOf({kDate, kDay, kTimestamp, kMoment}))
        return ReadText(reader);
    const std::string day = WriteDay(reader.ReadInt32Or(kNone));
    if (isOneOf({kDate, kDay}))
        return day;
    // The time is read even if the day is empty, because the reader must stand at the next cell
    // afterwards. The hour is in the top byte, the minute in the next one and the milliseconds in
    // the low 16 bits: 13, 5 and 42000 give " 13:05:42". Fractions of a second are dropped.
    const int32_t time = reader.ReadInt32Or(kNone); // hour, minute, milliseconds
    char text[32] = "";
    if (!day.empty())
        std::snprintf(text, sizeof text, " %02d:%02d:%02d", time >> 24, time >> 16 & 0xFF, (time & 0xFFFF) / 1000);
    return day + text;
}

// Before each cell stands an error, and in the first row also the type of the cell.
void ReadRows(const Query& query, Commands& commands)
{
    const Fields fields = [query](C_Buffer& buffer) { buffer.WriteInt32(query->id); };
    // Each answer brings a block of rows, and ReadRows asks again until one begins with kNone.
    // With blocks of 500, 1200 rows take three answers and a fourth that ends the query. The error
    // in that last one is empty if the rows simply ran out, and Finish then succeeds.
    commands.Ask(COM_OOB_SQL_Next, query->request, fields, [query](S_Event& answer, Commands& next) {
        C_Buffer reader = answer.GetAnswerRecord();
        if (reader.ReadInt32Or(kNone) == kNone)
            return Finish(query, next, ReadError(reader));
        constexpr int16_t kUnreadable = static_cast<int16_t>(0xDEAD);
        const int32_t rows = reader.ReadInt32Or(0);
        query->types.resize(static_cast<size_t>(query->columns));
        for (int32_t row = 0; row < rows; ++row)
            for (int16_t& type : query->types) {
                // The error stands before good cells, too, so it must be read to reach the type
                // and the value. The types from row 0 then apply to the other rows of the same
                // answer.
                const std::string error = ReadError(reader);
                if (row == 0)
                    type = reader.ReadInt16Or(kUnreadable);
                if (type == kUnreadable)
                    return Finish(query, next, error);
                query->found.push_back(ReadCell(reader, type));
            }
        ReadRows(query, next);
    });
}

void ReadColumns(const Query& query, S_Event&, C_Buffer& reader, Commands& next)
{
    // The names go into the list before any cell, which makes them the first row for GetFound: 2
    // columns and 3 rows give 8 texts. Without columns there is nothing to fetch, and the
    // statement is closed at once.
    query->columns = reader.ReadInt32Or(0);
    for (int32_t i = 0; i < query->columns; ++i)
        query->found.push_back(ReadText(reader));
    query->columns ? ReadRows(query, next) : Finish(query, next, {});
}

void AskForColumns(const Query& query, Commands& next)
{
    const Fields statement = [query](C_Buffer& buffer) { buffer.WriteInt32(query->id); };
    Ask(query, next, COM_OOB_SQL_StatemenColumns, statement, ReadColumns);
}

// Writes the same fields in the same order for every kind of value, and leaves those that don't
// apply empty; skipping one would shift all that follow. A whole number goes both as a double and
// as text, since a double is exact only up to 2^53. A value that is neither number, text nor bytes
// is sent as null.
void WriteParameter(C_Buffer& buffer, const Value& value)
{
    enum { kNull = 0, kNumber = 1, kText = 8, kBytes = 16 };
    const auto* const bytes = std::get_if<Bytes>(&value.content);
    const bool isWhole = std::holds_alternative<int64_t>(value.content); // such a number comes with its text
    const bool isText = std::holds_alternative<std::string>(value.content);
    const bool isNumber = isWhole || std::holds_alternative<double>(value.content);
    buffer.WriteInt32(isNumber ? kNumber : isText ? kText : bytes ? kBytes : kNull);
    buffer.WriteDouble(value.Number());
    constexpr char kNoDates[22] = "";
    buffer.WriteBytes(kNoDates, sizeof kNoDates);
    WriteText(buffer, isWhole || isText ? value.Text() : "");
    const std::string_view content = bytes ? std::string_view(bytes->content) : std::string_view();
    buffer.WriteInt32(static_cast<int32_t>(content.size()));
    buffer.WriteBytes(content.data(), static_cast<int64_t>(content.size()));
    constexpr int16_t kKeepsEmptyText = 2;
    buffer.WriteInt16(kKeepsEmptyText);
    buffer.EndRecord();
}

// What the answer to a statement may bring; these fields are the last ones.
void WriteAnswerSettings(C_Buffer& buffer)
{
    constexpr int32_t kRowsInAnAnswer = 500;
    buffer.WriteBoolByte(false); // no message boxes
    WriteInt32s(buffer, {kRowsInAnAnswer, 1, 0});
    buffer.WriteBoolByte(false); // long values don't need an answer for each row
}

void ExecutePrepared(const Query& query, S_Event&, C_Buffer& reader, Commands& next)
{
    // The id must be stored before the next question: its fields write it, and a failure needs it
    // to close the statement.
    query->id = reader.ReadInt32Or(kNone);
    const Fields fields = [query](C_Buffer& buffer) {
        C_Buffer values;
        for (const Value& value : query->values)
            WriteParameter(values, value);
        buffer.WriteInt32(query->id);
        buffer.WriteBlob(values);
        WriteInt32s(buffer, {static_cast<int32_t>(query->values.size()), 1});
        WriteAnswerSettings(buffer);
    };
    Ask(query, next, COM_OOB_SQL_ExecParameter, fields,
        [](const Query& executed, S_Event&, C_Buffer&, Commands& after) { AskForColumns(executed, after); });
}

// Only statements with values are prepared: a driver may commit after each prepared one, even after "begin".
void Execute(const Query& query, Commands& commands, int32_t connection)
{
    const bool isPrepared = !query->values.empty();
    // The answer settings go with the question that executes. For a prepared statement that is the
    // later one in ExecutePrepared, so they are left out here.
    const Fields fields = [=](C_Buffer& buffer) {
        buffer.WriteInt32(connection);
        WriteText(buffer, query->statement);
        buffer.WriteStringA({}); // no options
        if (isPrepared)
            buffer.WriteBoolByte(false); // no message boxes
        else
            WriteAnswerSettings(buffer);
    };
    if (isPrepared)
        return Ask(query, commands, COM_OOB_SQL_Prepare, fields, ExecutePrepared);
    Ask(query, commands, COM_OOB_SQL_Exec, fields,
        [](const Query& executed, S_Event& answer, C_Buffer& reader, Commands& next) {
            // Without an id nothing is open, so the query is done with no columns and nothing
            // needs closing.
            executed->id = reader.ReadInt32Or(kNone);
            executed->id == kNone ? SucceedWithRows(answer, executed) : AskForColumns(executed, next);
        });
}

void Connect(const Query& query, Commands& commands)
{
    const Fields fields = [query](C_Buffer& buffer) {
        WriteText(buffer, query->connection);
        for (const bool flag : {false, true, true, false}) // not read-only, shared, commits each change, no messages
            buffer.WriteBoolByte(flag);
    };
    // This answer has no flag between the error and the connection, so it can't go through Ask. An
    // error text that comes along with a valid connection is ignored.
    commands.Ask(COM_OOB_SQL_Connect, query->request, fields, [query](S_Event& answer, Commands& next) {
        C_Buffer reader = answer.GetAnswerRecord();
        const std::string error = ReadError(reader);
        const int32_t connection = reader.ReadInt32Or(kNone);
        if (connection == kNone)
            return Fail(answer, error);
        Execute(query, next, connection);
    });
}

// Drivers don't know places such as %HOME%. The client is asked for each of them, one after the other.
void FindPlaces(const Query& query, Commands& commands)
{
    // In "Database=%HOME%/stock.db" begin is 9 and end is 14, so the name is the 6 characters
    // "%HOME%", with both signs. Without any "%", begin + 1 wraps around to 0 and the second
    // search finds nothing either. A single "%" stays in the text as it is.
    const size_t begin = query->connection.find('%'), end = query->connection.find('%', begin + 1);
    if (begin == std::string::npos || end == std::string::npos)
        return Connect(query, commands);
    const std::string name = query->connection.substr(begin, end + 1 - begin);
    const Fields fields = [name](C_Buffer& buffer) { buffer.WriteStringA(name.c_str()); };
    commands.Ask(COM_OOB_SystemGetString, query->request, fields, [=](S_Event& answer, Commands& next) {
        C_Buffer reader = answer.GetAnswerRecord();
        C_StringA place;
        reader.ReadStringA(place);
        if (place.IsEmpty()) {
            C_StringU reason;
            reason.Format(texts::kUnknownPlace.ForThread(), Text(name).GetText());
            return Fail(answer, Utf8FromWide(reason.GetView()));
        }
        // The position is still right, because nothing changes the connection text while the
        // question is open.
        query->connection.replace(begin, name.size(), place.GetText());
        FindPlaces(query, next);
    });
}

} // namespace

Commands& DatabaseService::Query(int32_t requestId, std::string_view connection, std::string_view statement,
                                 std::vector<Value> values)
{
    auto& commands = static_cast<Commands&>(*this);
    // The views are copied, since the caller's texts may be gone when the answers come.
    FindPlaces(std::make_shared<S_Query>(
                   S_Query{requestId, std::string(connection), std::string(statement), std::move(values)}),
               commands);
    return commands;
}

// Cuts the flat list into rows: with 2 columns, 6 texts give the names and two rows. An incomplete
// last row is left out. A count of zero or less gives an empty result; without that test the loop
// would not move on.
S_Found GetFound(const S_Event& event)
{
    S_Found found;
    const auto columns = static_cast<size_t>(std::max<int64_t>(event.GetNumber(2), 0));
    for (size_t i = 0; columns > 0 && i + columns <= event.texts.size(); i += columns) {
        const auto first = event.texts.begin() + static_cast<ptrdiff_t>(i);
        const std::vector<std::string> row(first, first + static_cast<ptrdiff_t>(columns));
        i == 0 ? found.columns = row : found.rows.emplace_back(row);
    }
    return found;
}

} // namespace sample
