// Reads the rows of a result one by one.
//
// Drivers return whole blocks of rows, in which each value has limited room. Longer values are read again when it is
// their row's turn. A driver that can do this only for the last row of a block is asked for single rows; the server
// still gets them in blocks.

#include "odbc/context.h"

namespace client {

bool C_ODBC_NoInt::FetchNext(int32_t id)
{
    ODBC_Context* const context = FindStatement(id);
    if (!context)
        return false;
    context->rowsInAnswer = 1;
    // An error that ended the previous block is reported now.
    if (const auto stop = std::exchange(context->stop, std::nullopt)) {
        mNativeError = stop->nativeError;
        mErrorText = stop->text;
        return false;
    }
    return FetchRow(*context);
}

bool C_ODBC_NoInt::FetchNextOfBlock(int32_t id)
{
    ODBC_Context* const context = FindOpen(id);
    if (!context || (!context->HasRowsLeft() && context->rowsInAnswer >= context->rowsPerAnswer))
        return false;
    ++context->rowsInAnswer;
    if (FetchRow(*context))
        return true;
    // The rows before the error are valid and are sent; the next request reports the error.
    context->stop = {mNativeError, mErrorText};
    ClearError();
    return false;
}

bool C_ODBC_NoInt::FetchRow(ODBC_Context& context)
{
    if (context.HasRowsLeft()) {
        ++context.currentRow;
        return CompleteRow(context);
    }
    for (const auto& value : context.values)
        value->EmptyRows();
    context.currentRow = -1;
    const C_RunningStatement running(context.statement, context.timeout);
    const SQLRETURN result = SQLFetchScroll(context.statement, SQL_FETCH_NEXT, 1);
    if (result == SQL_NO_DATA) {
        mErrorText.Clear(); // the end of the rows is no error
        return false;
    }
    if (!IsSqlSuccess(result))
        return ReportDiagnostics(&context, "SQLFetchScroll SQL_FETCH_NEXT", false);
    context.currentRow = 0;
    return CompleteRow(context);
}

// Reads the values that did not come with the block.
bool C_ODBC_NoInt::CompleteRow(ODBC_Context& context)
{
    const int32_t row = context.currentRow;
    bool isPlaced = context.rowsPerBlock <= 1;
    SQLUSMALLINT number = 0;
    for (const auto& value : context.values) {
        ++number;
        const bool isCut = value->IsCut(row);
        if (!isCut && !value->IsLate())
            continue;
        // A value that was cut off must not be sent as if it were complete.
        if (isCut && !context.driver.readsBoundAgain)
            return ReportDiagnostics(&context, "SQLFetchScroll SQL_FETCH_NEXT", false);
        if (!isPlaced && !IsSqlSuccess(SQLSetPos(context.statement, static_cast<SQLSETPOSIROW>(row + 1), SQL_POSITION,
                                                 SQL_LOCK_NO_CHANGE)))
            return ReportDiagnostics(&context, "SQLSetPos SQL_POSITION", false);
        isPlaced = true;
        if (!IsSqlSuccess(isCut ? value->ReadWhole(context.statement, number, row)
                                : value->ReadLate(context.statement, number)))
            return ReportDiagnostics(&context, "SQLGetData", false);
    }
    return true;
}

int32_t C_ODBC_NoInt::GetCurrentRow(int32_t id) const
{
    const ODBC_Context* const context = FindOpen(id);
    return context ? context->currentRow : -1;
}

bool C_ODBC_NoInt::IsCall(int32_t id) const
{
    const ODBC_Context* const context = FindOpen(id);
    return context && context->isCall;
}

void C_ODBC_NoInt::SkipOtherResults(int32_t id)
{
    if (const ODBC_Context* const context = FindOpen(id))
        while (IsSqlSuccess(SQLMoreResults(context->statement))) {
        }
}

const std::vector<std::unique_ptr<C_ODBC_Value>>* C_ODBC_NoInt::GetColumns(int32_t id)
{
    const ODBC_Context* const context = FindContext(id);
    return context ? &context->values : nullptr;
}

} // namespace client
