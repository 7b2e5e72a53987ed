// Reads the values for markers of prepared statements, and executes the statements with them.

#include <charconv>
#include <cmath>
#include <deque>

#include "odbc/context.h"

namespace client {

// --- Reading and writing records ------------------------------------------------------------------------------------

C_ODBC_Parameter::Kind C_ODBC_Parameter::GetKind() const
{
    for (const Kind kind : {kNumber, kTimestamp, kDate, kText, kBinary})
        if (mKinds & 1 << (kind - 1))
            return kind;
    return kNull;
}

bool C_ODBC_Parameter::Write(C_Buffer& buffer)
{
    buffer.WriteInt32(mKinds);
    buffer.WriteDouble(mNumber);
    for (const int32_t part : {int32_t{mTimestamp.year}, int32_t{mTimestamp.month}, int32_t{mTimestamp.day},
                               int32_t{mTimestamp.hour}, int32_t{mTimestamp.minute}, int32_t{mTimestamp.second}})
        buffer.WriteInt16(part);
    buffer.WriteInt32(static_cast<int32_t>(mTimestamp.fraction));
    for (const int32_t part : {int32_t{mDate.year}, int32_t{mDate.month}, int32_t{mDate.day}})
        buffer.WriteInt16(part);
    buffer.WriteMultiString(mText);
    buffer.WriteBlobA(mBytes);
    buffer.WriteInt16(mbKeepsEmptyText ? 2 : 0);
    buffer.EndRecord();
    return true;
}

bool C_ODBC_Parameter::Read(C_Buffer& buffer)
{
    buffer.ReadInt32(mKinds);
    buffer.ReadDouble(mNumber);
    buffer.ReadInt16(mTimestamp.year);
    for (SQLUSMALLINT* part :
         {&mTimestamp.month, &mTimestamp.day, &mTimestamp.hour, &mTimestamp.minute, &mTimestamp.second})
        buffer.ReadUInt16(*part);
    mTimestamp.fraction = static_cast<SQLUINTEGER>(buffer.ReadInt32Or(0));
    buffer.ReadInt16(mDate.year);
    buffer.ReadUInt16(mDate.month);
    buffer.ReadUInt16(mDate.day);
    buffer.ReadMultiString(mText);
    buffer.ReadBlobA(mBytes);
    mbKeepsEmptyText = buffer.ReadInt16Or(0) == 2;
    return buffer.NextRecord();
}

// --- Binding to a marker --------------------------------------------------------------------------------------------

namespace {

constexpr SQLULEN kLongestValue = 2000000000;
constexpr int32_t kLongestBoundText = 250;   // in characters
constexpr int32_t kLongestBoundBinary = 250; // in bytes

constexpr size_t kLongestNumber = 400; // the smallest double has 324 decimal places

struct S_BoundValue
{
    S_ParameterDescription target;
    SQLSMALLINT cType = SQL_C_WCHAR;
    const void* bytes = u""; // the value, even when it is sent only during execution
    SQLLEN length = 0;       // of the value, in bytes
    SQLLEN indicator = SQL_NULL_DATA;
    SQL_TIMESTAMP_STRUCT timestamp{};
    int64_t whole = 0;
    C_StringA utf8;
    char number[kLongestNumber] = {};

    bool IsSentLater() const { return indicator <= SQL_LEN_DATA_AT_EXEC_OFFSET; }
};

S_ParameterDescription GetUsualTarget(C_ODBC_Parameter::Kind kind, DbmsKind dbms)
{
    const SQLULEN longest = dbms == DbmsKind::Db2 ? 0 : kLongestValue;
    switch (kind) {
    case C_ODBC_Parameter::kNumber: return {SQL_DOUBLE, 0, SQL_NULLABLE, 15};
    case C_ODBC_Parameter::kTimestamp: return {SQL_TIMESTAMP, 0, SQL_NULLABLE, 23};
    case C_ODBC_Parameter::kDate: return {SQL_DATE, 0, SQL_NULLABLE, 10};
    case C_ODBC_Parameter::kBinary: return {SQL_LONGVARBINARY, 0, SQL_NULLABLE, longest};
    default: return {SQL_WLONGVARCHAR, 0, SQL_NULLABLE, longest};
    }
}

// Databases refuse a time that is more precise than its column. The size counts the characters of the whole time, such
// as 21 for one decimal; the fraction is in billionths of a second.
void RoundTo(const S_ParameterDescription& target, SQL_TIMESTAMP_STRUCT& time)
{
    if (target.sqlType != SQL_TIMESTAMP && target.sqlType != SQL_TYPE_TIMESTAMP)
        return;
    if (target.size == 16)
        time.second = 0;
    if (target.size == 16 || target.size == 19)
        time.fraction = 0;
    else if (target.size == 21)
        time.fraction -= time.fraction % 100'000'000;
    else if (target.size == 22)
        time.fraction -= time.fraction % 10'000'000;
}

bool CountsEmptyTextAsNull(const S_ParameterDescription& target)
{
    switch (target.sqlType) {
    case SQL_WLONGVARCHAR:
    case SQL_WVARCHAR:
    case SQL_WCHAR:
    case SQL_BIGINT:
    case SQL_LONGVARCHAR:
    case SQL_CHAR:
    case SQL_TIME:
    case SQL_VARCHAR:
    case SQL_TYPE_TIME: return target.nullable == SQL_NULLABLE;
    default: return true;
    }
}

// The driver does not know the type of the marker, and describes it as a text of any length.
bool MayBeAnything(const S_ParameterDescription& target)
{
    constexpr SQLULEN kAnySize = 65535;
    switch (target.sqlType) {
    case SQL_CHAR:
    case SQL_VARCHAR:
    case SQL_LONGVARCHAR:
    case SQL_WCHAR:
    case SQL_WVARCHAR:
    case SQL_WLONGVARCHAR: return target.size >= kAnySize;
    default: return false;
    }
}

// Numbers are sent as decimal text where possible, because drivers write all digits of a double: 19.99 became
// 19.989999999999998 in a currency column.
bool WantsDecimals(const S_ParameterDescription& target, DbmsKind dbms)
{
    const bool isDouble = target.sqlType == SQL_FLOAT || target.sqlType == SQL_REAL || target.sqlType == SQL_DOUBLE;
    // These databases may expect a decimal comma.
    const bool isOracle = dbms == DbmsKind::Oracle || dbms == DbmsKind::OracleLite;
    return !isDouble && !isOracle && !MayBeAnything(target);
}

// A server that means a whole number also gives its text. Databases in which each value has a type of its own get it as
// such, since a column of texts would make "17.0" of the number 17.
bool IsWhole(const C_ODBC_Parameter& value)
{
    constexpr double kLargest = 1LL << 53;
    return !value.mText.IsEmpty() && std::trunc(value.mNumber) == value.mNumber && std::abs(value.mNumber) <= kLargest;
}

SQLLEN GetLaterIndicator(const S_BoundValue& value, DbmsKind dbms)
{
    constexpr SQLLEN kLong = 409600;
    const bool isLongTarget = value.target.sqlType == SQL_LONGVARCHAR || value.target.sqlType == SQL_LONGVARBINARY;
    if (dbms == DbmsKind::SqlServer && isLongTarget && value.target.size >= kLongestValue && value.length >= kLong)
        return SQL_LEN_DATA_AT_EXEC(0);
    return SQL_LEN_DATA_AT_EXEC(value.length);
}

void Take(S_BoundValue& bound, const C_ODBC_Parameter& value, DbmsKind dbms, SQLSMALLINT textType)
{
    const auto set = [&bound](SQLSMALLINT cType, const void* bytes, int64_t length, SQLLEN indicator) {
        bound.cType = cType;
        bound.bytes = bytes;
        bound.length = length;
        bound.indicator = indicator;
    };
    switch (value.GetKind()) {
    case C_ODBC_Parameter::kNull: return;
    case C_ODBC_Parameter::kNumber: {
        if (MayBeAnything(bound.target) && IsWhole(value)) {
            bound.whole = static_cast<int64_t>(value.mNumber);
            return set(SQL_C_SBIGINT, &bound.whole, sizeof bound.whole, 0);
        }
        if (!std::isfinite(value.mNumber) || !WantsDecimals(bound.target, dbms))
            return set(SQL_C_DOUBLE, &value.mNumber, sizeof value.mNumber, 0);
        const char* const end =
            std::to_chars(std::begin(bound.number), std::end(bound.number), value.mNumber, std::chars_format::fixed)
                .ptr;
        return set(SQL_C_CHAR, bound.number, end - bound.number, end - bound.number);
    }
    case C_ODBC_Parameter::kTimestamp:
        bound.timestamp = value.mTimestamp;
        RoundTo(bound.target, bound.timestamp);
        return set(SQL_C_TIMESTAMP, &bound.timestamp, sizeof bound.timestamp, 0);
    case C_ODBC_Parameter::kDate: return set(SQL_C_DATE, &value.mDate, sizeof value.mDate, 0);
    case C_ODBC_Parameter::kText: {
        const C_StringU& text = value.mText.GetU();
        if (text.IsEmpty() && !value.mbKeepsEmptyText && CountsEmptyTextAsNull(bound.target))
            return;
        if (textType == SQL_C_WCHAR) {
            set(textType, text.GetText(), int64_t{text.GetLength()} * 2, SQL_NTS);
        } else {
            C_StringU::ToUtf8(text, bound.utf8);
            set(textType, bound.utf8.GetText(), bound.utf8.GetLength(), SQL_NTS);
        }
        if (text.GetLength() > kLongestBoundText)
            bound.indicator = GetLaterIndicator(bound, dbms);
        return;
    }
    case C_ODBC_Parameter::kBinary: {
        const int32_t length = value.mBytes.GetByteLength();
        set(SQL_C_BINARY, length ? static_cast<const void*>(value.mBytes.GetDataBytes()) : u"", length, length);
        if (dbms == DbmsKind::Oracle || length > kLongestBoundBinary)
            bound.indicator = GetLaterIndicator(bound, dbms);
        return;
    }
    }
}

SQLRETURN Bind(SQLHSTMT statement, SQLUSMALLINT number, S_BoundValue& value)
{
    const void* const place = value.IsSentLater() ? &value : value.bytes;
    return SQLBindParameter(statement, number, SQL_PARAM_INPUT, value.cType, value.target.sqlType, value.target.size,
                            value.target.digits, const_cast<void*>(place), value.length, &value.indicator);
}

} // namespace

bool C_ODBC_NoInt::ExecWithParameters(int32_t id, std::vector<C_ODBC_Parameter>& values, int32_t count,
                                      int32_t& rowCount, bool showErrors)
{
    rowCount = 0;
    ODBC_Context* const context = FindStatement(id);
    if (!context)
        return false;
    if (count < 0 || context->parameterCount != count) {
        mNativeError = 0;
        return Fail("wrong parameter count");
    }
    const SQLHSTMT statement = context->statement;
    if (!IsSqlSuccess(SQLFreeStmt(statement, SQL_CLOSE)))
        return ReportDiagnostics(context, "SQLFreeStmt SQL_CLOSE", showErrors);
    context->currentRow = -1;
    context->stop.reset();
    if (!IsSqlSuccess(SQLFreeStmt(statement, SQL_RESET_PARAMS)))
        return ReportDiagnostics(context, "SQLFreeStmt SQL_RESET_PARAMS", showErrors);

    values.resize(static_cast<size_t>(count));
    bool hasRows = false;
    const bool isDone = ExecuteWith(*context, values, showErrors, hasRows);
    SQLFreeStmt(statement, SQL_RESET_PARAMS);
    if (!isDone || !hasRows) {
        SQLFreeStmt(statement, SQL_CLOSE);
        return isDone;
    }
    rowCount = GetAffectedRows(statement);
    SQLSMALLINT columns = 0;
    if (!IsSqlSuccess(SQLNumResultCols(statement, &columns)))
        return ReportDiagnostics(context, "SQLNumResultCols", showErrors);
    if (columns == 0) {
        SQLFreeStmt(statement, SQL_CLOSE);
        return true;
    }
    return !context->values.empty() || SetUpColumns(*context, columns, rowCount, showErrors);
}

// `hasRows` becomes false when the statement found nothing to change.
bool C_ODBC_NoInt::ExecuteWith(ODBC_Context& context, std::vector<C_ODBC_Parameter>& values, bool showErrors,
                               bool& hasRows)
{
    const SQLHSTMT statement = context.statement;
    std::deque<S_BoundValue> bound; // a deque, because the driver keeps the addresses of its elements
    for (const C_ODBC_Parameter& value : values) {
        S_BoundValue& next = bound.emplace_back();
        next.target = context.parameters.empty() ? GetUsualTarget(value.GetKind(), context.dbms)
                                                 : context.parameters[bound.size() - 1];
        Take(next, value, context.dbms, context.driver.textType);
        if (!IsSqlSuccess(Bind(statement, static_cast<SQLUSMALLINT>(bound.size()), next)))
            return ReportDiagnostics(&context, "SQLBindParameter", showErrors);
    }
    const C_RunningStatement running(statement, context.timeout);
    SQLRETURN result = SQLExecute(statement);
    const char* call = "SQLExecute";
    if (result == SQL_NEED_DATA) {
        call = "SQLParamData";
        SQLPOINTER token = nullptr;
        while ((result = SQLParamData(statement, &token)) == SQL_NEED_DATA) {
            const auto& value = *static_cast<const S_BoundValue*>(token);
            if (IsSqlSuccess(SQLPutData(statement, const_cast<void*>(value.bytes), value.length)))
                continue;
            ReportDiagnostics(&context, "SQLPutData", showErrors);
            SQLCancel(statement);
            return false;
        }
    }
    hasRows = IsSqlSuccess(result);
    return hasRows || result == SQL_NO_DATA || ReportDiagnostics(&context, call, showErrors);
}

} // namespace client
