// The driver manager's own headers, without the macros that would reach into everything behind them. Include it last.
#pragma once

#include <sql.h>
#include <sqlext.h>
#include <sqlucode.h>

#undef BOOL
#undef CALLBACK
#undef FAR

namespace client {

inline bool IsSqlSuccess(SQLRETURN result)
{
    return result == SQL_SUCCESS || result == SQL_SUCCESS_WITH_INFO;
}

inline SQLWCHAR* SqlText(const char16_t* text)
{
    return reinterpret_cast<SQLWCHAR*>(const_cast<char16_t*>(text)); // the interface knows no const
}

template <class Number> SQLPOINTER SqlNumber(Number value)
{
    return reinterpret_cast<SQLPOINTER>(static_cast<intptr_t>(value)); // attributes travel as pointers
}

} // namespace client
