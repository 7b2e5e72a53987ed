#include "odbc/driver_texts.h"

#include <iterator>

namespace client {

namespace {

constexpr SQLSMALLINT kRoom = 2048;

// Converts a text to UTF-8 for one call. An empty text is passed as null.
class C_Utf8
{
public:
    explicit C_Utf8(const C_StringU& text) { C_StringU::ToUtf8(text, mText); }
    operator SQLCHAR*() const
    {
        return mText.IsEmpty() ? nullptr : reinterpret_cast<SQLCHAR*>(const_cast<char*>(mText.GetText()));
    }
    SQLSMALLINT GetLength() const { return mText.IsEmpty() ? 0 : SQL_NTS; }

private:
    C_StringA mText;
};

SQLWCHAR* WideOrNone(const C_StringU& text)
{
    return text.IsEmpty() ? nullptr : SqlText(text.GetText());
}
SQLSMALLINT LengthOrNone(const C_StringU& text)
{
    return text.IsEmpty() ? 0 : SQL_NTS;
}

C_StringU FromUtf8(const SQLCHAR* bytes)
{
    C_StringU text;
    const auto* const characters = reinterpret_cast<const char*>(bytes);
    C_StringU::FromUtf8(characters, static_cast<int32_t>(std::char_traits<char>::length(characters)), text);
    return text;
}

// Tests whether characters outside Latin-1 reach the driver and come back unchanged. Some drivers fail only with
// characters of two UTF-16 units, and then damage the rest of the text too.
bool TakesWideTexts(SQLHDBC connection)
{
    // The statement is padded with zeros to the length of the answer's buffer, because one driver writes the answer's
    // terminator into the statement.
    constexpr std::u16string_view kForeign = u"\u03A9\U0001F389";
    constexpr char16_t kStatement[100] = u"select '\u03A9\U0001F389'";
    constexpr auto kLength = static_cast<SQLINTEGER>(std::size(kStatement));
    char16_t answer[kLength + 1] = {};
    SQLINTEGER length = 0;
    const SQLRETURN result = SQLNativeSqlW(connection, SqlText(kStatement), kLength, SqlText(answer), kLength, &length);
    return !IsSqlSuccess(result) || std::u16string_view(answer).find(kForeign) != std::u16string_view::npos;
}

bool IsSqlite(SQLHDBC connection)
{
    char16_t name[32] = {};
    SQLSMALLINT length = 0;
    return IsSqlSuccess(SQLGetInfoW(connection, SQL_DBMS_NAME, name, sizeof name, &length)) &&
           std::u16string_view(name) == u"SQLite";
}

bool IsAscii(const C_StringU& text)
{
    return std::ranges::all_of(text.GetView(), [](char16_t character) { return character < 0x80; });
}

} // namespace

SQLRETURN C_DriverTexts::Connect(SQLHDBC connection, const C_StringU& text)
{
    // Release 2.3.12 of the driver manager reads beyond the end of an empty text. A single semicolon has the same
    // meaning.
    const char16_t* const given = text.IsEmpty() ? u";" : text.GetText();
    char16_t completed[kRoom];
    SQLSMALLINT length = 0;
    const SQLRETURN result = SQLDriverConnectW(connection, nullptr, SqlText(given), SQL_NTS, SqlText(completed), kRoom,
                                               &length, SQL_DRIVER_NOPROMPT);
    if (!IsSqlSuccess(result))
        return result;
    mbWide = TakesWideTexts(connection);
    mbLosesLineBreaks = IsSqlite(connection);
    if (mbWide || IsAscii(text))
        return result;
    // The first connection used a misread text, perhaps another name or password, so it is made again in UTF-8.
    SQLDisconnect(connection);
    SQLCHAR unused[kRoom];
    return SQLDriverConnect(connection, nullptr, C_Utf8(text), SQL_NTS, unused, kRoom, &length, SQL_DRIVER_NOPROMPT);
}

// Release 0.99991 of the driver for SQLite drops the line break that ends a comment. The next line would belong to the
// comment, and a "delete" without its condition empties the table. So each of these line breaks is sent twice.
C_StringU C_DriverTexts::Complete(const C_StringU& statement) const
{
    const std::u16string_view text = statement.GetView();
    if (!mbLosesLineBreaks || text.find(u"--") == text.npos)
        return statement;
    const auto after = [&](std::u16string_view mark, size_t from) {
        const size_t at = text.find(mark, from);
        return at == text.npos ? text.size() : at + mark.size();
    };
    std::u16string complete;
    for (size_t at = 0, end; at < text.size(); at = end) {
        const std::u16string_view rest = text.substr(at);
        const bool isComment = rest.starts_with(u"--");
        if (isComment)
            end = after(u"\n", at);
        else if (rest.starts_with(u"/*"))
            end = after(u"*/", at + 2);
        else if (rest[0] == u'\'' || rest[0] == u'"')
            end = after(rest.substr(0, 1), at + 1);
        else
            end = at + 1;
        complete += text.substr(at, end - at);
        if (isComment)
            complete += u'\n';
    }
    return C_StringU(complete);
}

SQLRETURN C_DriverTexts::Execute(SQLHSTMT statement, const C_StringU& text) const
{
    const C_StringU complete = Complete(text);
    return mbWide ? SQLExecDirectW(statement, SqlText(complete.GetText()), SQL_NTS)
                  : SQLExecDirect(statement, C_Utf8(complete), SQL_NTS);
}

SQLRETURN C_DriverTexts::Prepare(SQLHSTMT statement, const C_StringU& text) const
{
    const C_StringU complete = Complete(text);
    return mbWide ? SQLPrepareW(statement, SqlText(complete.GetText()), SQL_NTS)
                  : SQLPrepare(statement, C_Utf8(complete), SQL_NTS);
}

SQLRETURN C_DriverTexts::DescribeColumn(SQLHSTMT statement, int32_t number, C_StringU& name, int16_t& type,
                                        SQLULEN& size) const
{
    SQLSMALLINT length = 0, digits = 0, nullable = 0;
    const auto column = static_cast<SQLUSMALLINT>(number);
    if (!mbWide) {
        SQLCHAR bytes[kRoom] = {};
        const SQLRETURN result =
            SQLDescribeCol(statement, column, bytes, kRoom, &length, &type, &size, &digits, &nullable);
        name = FromUtf8(bytes);
        return result;
    }
    char16_t characters[kRoom] = {};
    const SQLRETURN result =
        SQLDescribeColW(statement, column, SqlText(characters), kRoom, &length, &type, &size, &digits, &nullable);
    name = characters;
    return result;
}

SQLRETURN C_DriverTexts::ListColumns(SQLHSTMT statement, const C_StringU& schema, const C_StringU& table) const
{
    if (mbWide)
        return SQLColumnsW(statement, nullptr, 0, WideOrNone(schema), LengthOrNone(schema), WideOrNone(table),
                           LengthOrNone(table), nullptr, 0);
    const C_Utf8 narrowSchema(schema), narrowTable(table);
    return SQLColumns(statement, nullptr, 0, narrowSchema, narrowSchema.GetLength(), narrowTable,
                      narrowTable.GetLength(), nullptr, 0);
}

SQLRETURN C_DriverTexts::ListTables(SQLHSTMT statement, const C_StringU& schema) const
{
    if (mbWide)
        return SQLTablesW(statement, nullptr, 0, WideOrNone(schema), LengthOrNone(schema), nullptr, 0, nullptr, 0);
    const C_Utf8 narrow(schema);
    return SQLTables(statement, nullptr, 0, narrow, narrow.GetLength(), nullptr, 0, nullptr, 0);
}

SQLRETURN C_DriverTexts::GetInfo(SQLHDBC connection, SQLUSMALLINT type, C_StringU& text) const
{
    if (!mbWide) {
        SQLCHAR bytes[kRoom] = {};
        const SQLRETURN result = SQLGetInfo(connection, type, bytes, sizeof bytes, nullptr);
        text = FromUtf8(bytes);
        return result;
    }
    char16_t characters[kRoom] = {};
    const SQLRETURN result = SQLGetInfoW(connection, type, characters, sizeof characters, nullptr);
    text = characters;
    return result;
}

bool C_DriverTexts::ReadDiagnostic(SQLSMALLINT handleType, SQLHANDLE handle, SQLSMALLINT number,
                                   S_Diagnostic& diagnostic) const
{
    SQLSMALLINT length = 0;
    if (!mbWide) {
        SQLCHAR state[SQL_SQLSTATE_SIZE + 1] = {}, message[kRoom] = {};
        const SQLRETURN result =
            SQLGetDiagRec(handleType, handle, number, state, &diagnostic.nativeError, message, kRoom, &length);
        diagnostic.state = FromUtf8(state);
        diagnostic.message = FromUtf8(message);
        return IsSqlSuccess(result);
    }
    char16_t state[SQL_SQLSTATE_SIZEW] = {}, message[kRoom] = {};
    const SQLRETURN result = SQLGetDiagRecW(handleType, handle, number, SqlText(state), &diagnostic.nativeError,
                                            SqlText(message), kRoom, &length);
    diagnostic.state = state;
    diagnostic.message = message;
    return IsSqlSuccess(result);
}

} // namespace client
