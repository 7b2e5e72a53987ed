// Calls the driver's functions that take or return texts, in the encoding that the driver understands.
//
// Some drivers only take 8-bit texts and expect UTF-8 in them. The driver manager would convert to Latin-1, which loses
// characters, so these drivers are called directly with UTF-8.
#pragma once

#include "base/text/strings.h"

#include "odbc/odbc_api.h"

namespace client {

class C_DriverTexts
{
public:
    // Connects and finds out which encoding the driver takes.
    SQLRETURN Connect(SQLHDBC connection, const C_StringU& text);
    bool IsWide() const { return mbWide; } // otherwise the driver takes UTF-8

    SQLRETURN Execute(SQLHSTMT statement, const C_StringU& text) const;
    SQLRETURN Prepare(SQLHSTMT statement, const C_StringU& text) const;
    SQLRETURN DescribeColumn(SQLHSTMT statement, int32_t number, C_StringU& name, int16_t& type, SQLULEN& size) const;
    // An empty text stands for any name.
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
    C_StringU Complete(const C_StringU& statement) const;

    bool mbWide = true;
    bool mbLosesLineBreaks = false;
};

} // namespace client
