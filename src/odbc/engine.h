// The client's access to databases. The object keeps every open connection and statement under the id that the server
// uses, and the text of the last error. Each object is used by one thread only.
//
// An operation that fails returns false (or -1) and leaves nothing half-open; GetErrorText tells the reason.
#pragma once

#include "base/records/containers.h"
#include "odbc/parameter.h"

#include "odbc/column_value.h"

#include "platform/system/ui_text.h"

namespace client {

// The databases that need special treatment.
enum class DbmsKind : int32_t { Other = -1, Oracle = 0, Access = 1, Db2 = 2, OracleLite = 3, SqlServer = 4 };
DbmsKind ClassifyDbms(const C_StringA& name);

struct S_StatementOptions
{
    SQLULEN cursorType = SQL_CURSOR_FORWARD_ONLY;
    int32_t timeout = 0; // in s; 0: no limit
    bool isLate = false;
    bool isLateLazy = false;
};

class C_ODBC_NoInt
{
public:
    struct ODBC_Context;

    C_ODBC_NoInt();
    virtual ~C_ODBC_NoInt();
    C_ODBC_NoInt(const C_ODBC_NoInt&) = delete;
    C_ODBC_NoInt& operator=(const C_ODBC_NoInt&) = delete;

    // --- Errors ---

    const C_MultiString& GetErrorText() const { return mErrorText; }
    int32_t GetNativeError() const { return mNativeError; }
    void ClearError();
    // The errors that the server wants shown to the user.
    std::vector<C_StringU> TakeMessages() { return std::exchange(mMessages, {}); }
    // Sets the error text for ids that are unknown here.
    void SayWhenMissing(const UiText& text) { mTextWhenMissing = &text; }

    std::vector<int32_t> GetIds() const; // of all open connections and statements

    // --- Connections ---

    int32_t Connect(const C_MultiString& connection, bool readOnly, bool shared, bool autocommit, bool showErrors);
    bool Disconnect(int32_t id);
    bool Commit(int32_t id, bool showErrors);
    bool Rollback(int32_t id, bool showErrors);
    const C_StringA* GetDbmsName(int32_t id); // null: there is no such connection
    bool GetInfoXml(int32_t id, C_StringU& text);

    // --- Statements ---

    struct S_BlockSettings
    {
        int32_t rows = 50;
        bool hasRows = false;
        int32_t bytes = 0;
        bool hasBytes = false;
        bool longColumnsLate = false;
    };
    S_BlockSettings mBlocks; // applies to all statements opened later

    bool ExecDirect(int32_t connection, const C_MultiString& text, int32_t& statement, int32_t& rowCount,
                    bool showErrors, const C_StringA& options);
    bool Prepare(int32_t connection, const C_MultiString& text, int32_t& statement, bool showErrors,
                 const C_StringA& options);
    // The values are passed to the driver separately, never in the text of the statement.
    bool ExecWithParameters(int32_t statement, std::vector<C_ODBC_Parameter>& values, int32_t count, int32_t& rowCount,
                            bool showErrors);
    bool CloseStatement(int32_t id);
    bool HasStatement(int32_t id) const;

    // Both return one row at a time, although the driver returns them in blocks. FetchNextOfBlock returns false at the
    // end of the rows that fit into one answer to the server.
    bool FetchNext(int32_t statement);
    bool FetchNextOfBlock(int32_t statement);
    int32_t GetCurrentRow(int32_t statement) const; // its index within the columns' values
    // A procedure may have several results, of which only the first is used. Some databases accept no other statement
    // until all of them were read.
    bool IsCall(int32_t statement) const;
    void SkipOtherResults(int32_t statement);
    // Null when there is no such id.
    const std::vector<std::unique_ptr<C_ODBC_Value>>* GetColumns(int32_t id);

    // --- The catalogue, and single binary values ---

    struct S_CatalogueColumn
    {
        C_StringU name;
        int16_t sqlType = 0;
        int32_t size = 0;
        int32_t bufferLength = 0;
    };
    bool ReadColumns(int32_t connection, const C_MultiString& table, std::vector<S_CatalogueColumn>& columns,
                     bool reportsFailure);
    bool Tables(int32_t connection, const C_MultiString& schema, C_StringList& names, bool typesOnly);
    bool ReadBlob(int32_t connection, const C_MultiString& table, const C_MultiString& column,
                  const C_MultiString& condition, C_StringA& bytes, bool showErrors);
    bool WriteBlob(int32_t connection, const C_MultiString& table, const C_MultiString& column,
                   const C_MultiString& condition, const C_StringA& bytes, bool showErrors);

    static bool ParseStatementOptions(const C_StringA& text, const C_StringA* dbmsForDefault,
                                      S_StatementOptions& options, C_StringA& error);
    int32_t RowsPerBlock(int64_t rowBytes, int32_t rowCountHint) const;

private:
    class C_TemporaryStatement;

    int32_t NextContextId();
    ODBC_Context* FindContext(int32_t id);
    ODBC_Context* FindOpen(int32_t id) const;
    ODBC_Context* FindConnection(int32_t id, const UiText& errorText);
    ODBC_Context* FindStatement(int32_t id);
    void CloseContext(const ODBC_Context& context);

    // Always returns false, so that callers can report and fail in one line.
    bool ReportDiagnostics(const ODBC_Context* context, const char* call, bool showErrors,
                           SQLHSTMT statement = nullptr);
    bool Fail(const C_MultiString& text, bool showsBox = false);
    bool Fail(const UiText& text, bool showsBox = false);

    bool OpenConnection(ODBC_Context& context, const C_MultiString& connection, bool showErrors);
    static bool IsLost(const ODBC_Context& connection);
    static bool LosesLetters(const ODBC_Context& connection);
    static bool CountsTexts(const ODBC_Context& connection, SQLSMALLINT textType);
    static bool ReadsRowsOfBlocks(const ODBC_Context& connection);
    std::unique_ptr<ODBC_Context> NewStatement(const ODBC_Context& connection, const S_StatementOptions& options,
                                               bool showErrors);
    bool DescribeParameters(ODBC_Context& context, bool showErrors);
    bool SetUpColumns(ODBC_Context& context, int32_t columnCount, int32_t rowCount, bool showErrors);
    bool DescribeColumns(ODBC_Context& context, int32_t count, std::vector<S_ColumnDescription>& columns,
                         bool showErrors);
    bool FetchRow(ODBC_Context& context);
    bool CompleteRow(ODBC_Context& context);
    bool CheckLiterals(const ODBC_Context& connection, const C_StringU& text);
    bool ExecuteWith(ODBC_Context& context, std::vector<C_ODBC_Parameter>& values, bool showErrors, bool& hasRows);
    bool EmptyBlob(const ODBC_Context& connection, const C_StringU& target, const C_StringU& condition,
                   bool showErrors);
    template <class TakeRow> bool FetchCatalogue(const ODBC_Context& connection, SQLHSTMT statement, TakeRow takeRow);

    SQLHENV mEnvironment = SQL_NULL_HENV;
    C_MultiString mErrorText;
    int32_t mNativeError = 0;
    std::vector<C_StringU> mMessages;
    const UiText* mTextWhenMissing;
    std::vector<std::unique_ptr<ODBC_Context>> mContexts; // in the order of opening
};

} // namespace client
