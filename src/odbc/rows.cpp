// The rows of a result, one after the other.

#include "odbc/context.h"
#include "odbc/statement_timer.h"

namespace client {

bool C_ODBC_NoInt::FetchNext(int32_t id)
{
    ODBC_Context* const context = FindStatement(id);
    if (!context)
        return false;
    if (context->currentRow >= 0 && static_cast<SQLULEN>(context->currentRow) + 1 < context->rowsFetched) {
        ++context->currentRow;
        return true;
    }
    for (const auto& value : context->values)
        value->EmptyRows();
    context->currentRow = -1;
    const C_StatementTimer timer(context->statement, context->timeout);
    const SQLRETURN result = SQLFetchScroll(context->statement, SQL_FETCH_NEXT, 1);
    if (result == SQL_NO_DATA) {
        mErrorText.Clear(); // the end is no error
        return false;
    }
    if (!IsSqlSuccess(result))
        return ReportDiagnostics(context, "SQLFetchScroll SQL_FETCH_NEXT", false);
    context->currentRow = 0;
    return FetchLateColumns(*context);
}

bool C_ODBC_NoInt::FetchLateColumns(ODBC_Context& context)
{
    SQLUSMALLINT number = 0;
    for (const auto& value : context.values) {
        ++number;
        if (value->IsLate() && !IsSqlSuccess(value->ReadLate(context.statement, number)))
            return ReportDiagnostics(&context, "SQLGetData", false);
    }
    return true;
}

int32_t C_ODBC_NoInt::GetRowsInBlock(int32_t id) const
{
    const ODBC_Context* const context = FindOpen(id);
    return context ? static_cast<int32_t>(context->rowsFetched) : 0;
}

int32_t C_ODBC_NoInt::GetCurrentRow(int32_t id) const
{
    const ODBC_Context* const context = FindOpen(id);
    return context ? context->currentRow : -1;
}

const std::vector<std::unique_ptr<C_ODBC_Value>>* C_ODBC_NoInt::GetColumns(int32_t id)
{
    const ODBC_Context* const context = FindContext(id);
    return context ? &context->values : nullptr;
}

} // namespace client
