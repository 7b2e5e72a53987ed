// The options that are sent with a statement.

#include <gtest/gtest.h>

#include "odbc/engine.h"

using namespace client;

namespace {

// Each row is parsed on its own, and its expected error decides what else is compared. The last
// five rows name no cursor type, so theirs follows from the name of the database: "Oracle" and
// "Oracle8i" give a forward-only cursor but "ORACLE" a keyset-driven one, so case matters and a
// longer name still matches.
TEST(StatementOptions, AreKeywordsBetweenCommas)
{
    constexpr struct
    {
        const char* text;
        const char* dbms;
        SQLULEN cursor;
        int32_t timeout;
        const char* error;
    } cases[] = {
        {"cursor_static , QUERY_TIMEOUT = 30", "", SQL_CURSOR_STATIC, 30, ""},
        {"LATE_BINDING,LATE_BINDING_LAZY,CURSOR_STATIC,CURSOR_DYNAMIC", "", 0, 0, "More than one late binding option"},
        {"CURSOR_STATIC,CURSOR_DYNAMIC", "", 0, 0, "More than one cursor type option"},
        {" QUERY_TIMEOUT=30s ", "", 0, 0, "Unknown option QUERY_TIMEOUT=30s"},
        {"", "Oracle", SQL_CURSOR_FORWARD_ONLY, 0, ""},
        {"", "ORACLE", SQL_CURSOR_KEYSET_DRIVEN, 0, ""},
        {"", "Oracle8i", SQL_CURSOR_FORWARD_ONLY, 0, ""},
        {"LATE_BINDING", "Informix", SQL_CURSOR_KEYSET_DRIVEN, 0, ""},
        {"", nullptr, SQL_CURSOR_FORWARD_ONLY, 0, ""},
    };
    for (const auto& entry : cases) {
        const C_StringA dbms = entry.dbms;
        S_StatementOptions options;
        C_StringA error;
        // A row with a null name passes no string at all, which differs from passing an empty one.
        const bool isValid =
            C_ODBC_NoInt::ParseStatementOptions(entry.text, entry.dbms ? &dbms : nullptr, options, error);
        EXPECT_STREQ(error.GetText(), entry.error);
        EXPECT_EQ(isValid, error.IsEmpty());
        // Rows that fail have only zeros for cursor and timeout, so these are not compared.
        if (isValid) {
            EXPECT_EQ(options.cursorType, entry.cursor) << entry.text;
            EXPECT_EQ(options.timeout, entry.timeout);
        }
    }
}

} // namespace
