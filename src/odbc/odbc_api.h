// The headers of the driver manager, without the macros that would disturb other headers. Include this file last.
#pragma once

#define HWND SqlWindow // a name that the platform has, too
#include <sql.h>
#include <sqlext.h>
#include <sqlucode.h>

#undef BOOL
#undef CALLBACK
#undef FAR
#undef HWND

namespace client {

inline bool IsSqlSuccess(SQLRETURN result)
{
    return result == SQL_SUCCESS || result == SQL_SUCCESS_WITH_INFO;
}

inline SQLWCHAR* SqlText(const char16_t* text)
{
    return reinterpret_cast<SQLWCHAR*>(const_cast<char16_t*>(text)); // the interface has no const
}

template <class Number> SQLPOINTER SqlNumber(Number value)
{
    return reinterpret_cast<SQLPOINTER>(static_cast<intptr_t>(value)); // the interface passes numbers as pointers
}

} // namespace client
