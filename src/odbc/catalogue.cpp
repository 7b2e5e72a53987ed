// Lists tables and their columns.

#include "odbc/context.h"

#include "resources/texts/databases.h"

namespace client {

namespace {

// A text column of a catalogue result. Some drivers can't give it as wide text.
struct S_CatalogueText
{
    // In UTF-16 units, so 2048 bytes: 1023 wide characters or 2047 bytes of UTF-8, each with a
    // terminator.
    static constexpr size_t kRoom = 1024;
    const SQLSMALLINT textType; // as for values
    char16_t characters[kRoom] = {};
    SQLLEN length = SQL_NULL_DATA;

    // The driver keeps the addresses of both members and writes to them on each fetch, so the
    // object must stay in place until the last row has been read.
    bool Bind(SQLHSTMT statement, SQLUSMALLINT column)
    {
        return IsSqlSuccess(SQLBindCol(statement, column, textType, characters, sizeof characters, &length));
    }
    C_StringU Get() const
    {
        if (length == SQL_NULL_DATA)
            return {};
        if (textType == SQL_C_WCHAR)
            return C_StringU(characters);
        // The same memory holds bytes when the driver gives UTF-8. The text is measured up to its
        // terminator, because `length` may exceed the buffer when a name was cut.
        const auto* const utf8 = reinterpret_cast<const char*>(characters);
        C_StringU text;
        C_StringU::FromUtf8(utf8, static_cast<int32_t>(std::char_traits<char>::length(utf8)), text);
        return text;
    }
};

// A number column of a catalogue result, bound like S_CatalogueText and under the same condition
// that it must not move. NULL reads as 0.
template <class Number> struct T_CatalogueNumber
{
    Number value = 0;
    SQLLEN length = SQL_NULL_DATA;

    bool Bind(SQLHSTMT statement, SQLUSMALLINT column)
    {
        // Chosen by size: SQLSMALLINT has 2 bytes and is bound as SQL_C_SSHORT, SQLINTEGER has 4
        // and is bound as SQL_C_SLONG.
        constexpr SQLSMALLINT kType = sizeof(Number) == 2 ? SQL_C_SSHORT : SQL_C_SLONG;
        return IsSqlSuccess(SQLBindCol(statement, column, kType, &value, sizeof value, &length));
    }
    Number Get() const { return length == SQL_NULL_DATA ? Number{0} : value; }
};

// A driver that miscounts UTF-16 would look for another name when the code of a letter ends in these numbers.
bool IsMiscounted(char16_t letter)
{
    // Only the low byte counts, and the range is that of the upper byte of a high surrogate.
    // U+00D8 and U+01DA are hit, U+00DC is not.
    return (letter & 0xFF) >= 0xD8 && (letter & 0xFF) <= 0xDB;
}

// Drivers take names of tables and schemas as patterns, in which "_" stands for any character, so it is escaped. It
// also takes the place of letters that would be miscounted.
C_StringU AsPattern(const C_DriverTexts& texts, SQLHDBC connection, const C_StringU& name, bool countsWide)
{
    C_StringU escape;
    texts.GetInfo(connection, SQL_SEARCH_PATTERN_ESCAPE, escape); // stays empty when the driver has no patterns
    std::u16string pattern;
    for (const char16_t character : name.GetView()) {
        // With the escape "\", "my_table" becomes "my\_table" and matches only itself.
        if (character == u'_')
            pattern += escape.GetView();
        // This "_" is left unescaped on purpose, as a wildcard. "KØB" becomes "K_B", which also
        // finds "KAB", so ReadColumns compares the names afterwards.
        pattern += countsWide || !IsMiscounted(character) ? character : u'_';
    }
    return C_StringU(std::u16string_view(pattern));
}

} // namespace

// Calls `takeRow` after each successful fetch, when the bound variables hold that row. False means
// that fetching broke off; rows taken before that remain with the caller.
template <class TakeRow>
bool C_ODBC_NoInt::FetchCatalogue(const ODBC_Context& connection, SQLHSTMT statement, TakeRow takeRow)
{
    for (;;) {
        const SQLRETURN result = SQLFetch(statement);
        if (result == SQL_NO_DATA)
            return true;
        // This includes SQL_SUCCESS_WITH_INFO, for example after a cut text: it is reported, but
        // the row is still taken.
        if (result != SQL_SUCCESS)
            ReportDiagnostics(&connection, "SQLFetch", false, statement);
        if (!IsSqlSuccess(result))
            return false;
        takeRow();
    }
}

// Succeeds without columns when the table does not exist, and also when the driver fails to list them.
bool C_ODBC_NoInt::ReadColumns(int32_t id, const C_MultiString& table, std::vector<S_CatalogueColumn>& columns,
                               bool reportsFailure)
{
    const ODBC_Context* const connection = FindConnection(id, texts::kNotAConnection);
    if (!connection)
        return false;
    const C_TemporaryStatement statement(connection->connection);
    if (!statement)
        return ReportDiagnostics(connection, "SQLAllocHandle SQL_HANDLE_STMT", false);
    C_StringU name = table.GetU();
    C_StringU schema;
    // "sales.orders" is split into the schema "sales" and the name "orders". For Access the part
    // before the point is dropped and the schema stays empty.
    if (const int32_t point = name.FindChar(u'.'); point >= 0) {
        if (connection->dbms != DbmsKind::Access)
            schema = name.Left(point);
        name = name.Mid(point + 1);
    }
    const bool countsWide = connection->driver.textType == SQL_C_WCHAR;
    // True when the pattern will contain wildcards in place of letters, so that columns of other
    // tables may come back too.
    const bool findsOthers = !countsWide && std::ranges::any_of(name.GetView(), IsMiscounted);
    const auto pattern = [&](const C_StringU& text) {
        return AsPattern(connection->texts, connection->connection, text, countsWide);
    };
    if (!IsSqlSuccess(connection->texts.ListColumns(statement, pattern(schema), pattern(name)))) {
        if (reportsFailure)
            ReportDiagnostics(connection, "SQLColumns", false, statement);
        return true;
    }
    S_CatalogueText tableName{connection->driver.textType}, columnName{connection->driver.textType};
    T_CatalogueNumber<SQLSMALLINT> type;
    T_CatalogueNumber<SQLINTEGER> size, bufferLength;
    // Positions in the result of SQLColumns: table name, column name, data type, column size and
    // buffer length. They are bound after the call but before the first fetch.
    if (!tableName.Bind(statement, 3) || !columnName.Bind(statement, 4) || !type.Bind(statement, 5) ||
        !size.Bind(statement, 7) || !bufferLength.Bind(statement, 8))
        return ReportDiagnostics(connection, "SQLBindCol", false, statement);
    // The result is not used: if fetching breaks off, the columns read so far are kept and the
    // call still succeeds.
    FetchCatalogue(*connection, statement, [&] {
        // Compared without regard to case, since the driver may return the name in other letters
        // than the caller's.
        if (!findsOthers || tableName.Get().CompareNoCase(name) == 0)
            columns.push_back({columnName.Get(), type.Get(), size.Get(), bufferLength.Get()});
    });
    return true;
}

// Adds to `names` without clearing it. As in ReadColumns, a listing that breaks off still counts
// as success with the rows it gave.
bool C_ODBC_NoInt::Tables(int32_t id, const C_MultiString& schemaName, C_StringList& names, bool typesOnly)
{
    const ODBC_Context* const connection = FindConnection(id, texts::kNotAConnection);
    if (!connection)
        return false;
    const C_TemporaryStatement statement(connection->connection);
    if (!statement)
        return ReportDiagnostics(connection, "SQLAllocHandle SQL_HANDLE_STMT", false);
    const SQLSMALLINT textType = connection->driver.textType;
    const C_StringU pattern = AsPattern(connection->texts, connection->connection, schemaName.GetU(),
                                        textType == SQL_C_WCHAR);
    if (!IsSqlSuccess(connection->texts.ListTables(statement, pattern)))
        return ReportDiagnostics(connection, "SQLTables", false, statement);
    S_CatalogueText schema{textType}, name{textType}, type{textType};
    // Positions in the result of SQLTables: schema, table name and table type.
    if (!schema.Bind(statement, 2) || !name.Bind(statement, 3) || !type.Bind(statement, 4))
        return ReportDiagnostics(connection, "SQLBindCol", false, statement);
    const bool hasBareNames = connection->dbmsName == "PROGRESS";
    // A table "orders" in the schema "dbo" is added as "dbo.orders", the form that ReadColumns
    // takes apart again. Without a schema, or for the database named here, the bare name is added.
    FetchCatalogue(*connection, statement, [&] {
        if (typesOnly)
            names.Add(type.Get());
        else if (hasBareNames || schema.Get().IsEmpty())
            names.Add(name.Get());
        else
            names.Add(schema.Get() + C_StringU(u".") + name.Get());
    });
    return true;
}

} // namespace client
