// The operations that carry texts, in the form that a driver understands.
//
// Some drivers only take 8-bit texts, and mean UTF-8 by them. The driver manager would give them Latin-1, which loses
// or spoils characters, so they are called with 8-bit texts here.
#pragma once

#include "base/text/strings.h"

#include "odbc/odbc_api.h"

namespace client {

class C_DriverTexts
{
public:
    // Connects, and finds out which texts the driver takes.
    SQLRETURN Connect(SQLHDBC connection, const C_StringU& text);

    SQLRETURN Execute(SQLHSTMT statement, const C_StringU& text) const;
    SQLRETURN Prepare(SQLHSTMT statement, const C_StringU& text) const;
    SQLRETURN DescribeColumn(SQLHSTMT statement, int32_t number, C_StringU& name, int16_t& type, SQLULEN& size) const;
    // Empty texts stand for any.
    SQLRETURN ListColumns(SQLHSTMT statement, const C_StringU& schema, const C_StringU& table) const;
    SQLRETURN ListTables(SQLHSTMT statement, const C_StringU& schema) const;
    SQLRETURN GetInfo(SQLHDBC connection, SQLUSMALLINT type, C_StringU& text) const;

    struct S_Diagnostic
    {
        C_StringU state;
        C_StringU message;
        SQLINTEGER nativeError = 0;
    };
    bool ReadDiagnostic(SQLSMALLINT handleType, SQLHANDLE handle, SQLSMALLINT number, S_Diagnostic& diagnostic) const;

private:
    bool mbWide = true;
};

} // namespace client
