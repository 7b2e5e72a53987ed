// Reads the options that the server sends with a statement.

#include <charconv>

#include "odbc/context.h"

namespace client {

namespace {

struct S_Keyword
{
    const char* name;
    SQLULEN cursorType;
};
constexpr S_Keyword kCursors[] = {
    {"CURSOR_FORWARD_ONLY", SQL_CURSOR_FORWARD_ONLY},
    {"CURSOR_STATIC", SQL_CURSOR_STATIC},
    {"CURSOR_KEYSET_DRIVEN", SQL_CURSOR_KEYSET_DRIVEN},
    {"CURSOR_DYNAMIC", SQL_CURSOR_DYNAMIC},
};

// Example: "QUERY_TIMEOUT = 30"
bool ReadTimeout(const C_StringA& option, int32_t& timeout)
{
    constexpr std::string_view kKeyword = "QUERY_TIMEOUT";
    if (!option.StartsWith(C_StringA(kKeyword)))
        return false;
    std::string_view rest = option.GetView().substr(kKeyword.size());
    // When only blanks are left, find_first_not_of returns npos; the minimum turns that into the
    // remaining length, since remove_prefix must not remove more than there is.
    const auto skipBlanks = [&rest] { rest.remove_prefix(std::min(rest.find_first_not_of(' '), rest.size())); };
    skipBlanks();
    if (!rest.starts_with('='))
        return false;
    rest.remove_prefix(1);
    skipBlanks();
    // from_chars would accept a minus sign, so negative times are refused here. The test for empty
    // must come first, because front needs a character.
    if (rest.empty() || rest.front() == '-')
        return false;
    int32_t value = 0;
    const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), value);
    // The whole rest must be a number: "30s" stops at the s and is refused, as is a value too
    // large for 32 bits. The timeout is set only on success.
    if (error != std::errc() || end != rest.data() + rest.size())
        return false;
    timeout = value;
    return true;
}

SQLULEN GetDefaultCursor(const C_StringA& dbms)
{
    const bool isForwardOnly = dbms.StartsWith("ORACLE8") || dbms == "Oracle" || dbms.StartsWith("PROGRESS");
    return isForwardOnly ? SQL_CURSOR_FORWARD_ONLY : SQL_CURSOR_KEYSET_DRIVEN;
}

} // namespace

// Without a database name the default is the forward-only cursor.
bool C_ODBC_NoInt::ParseStatementOptions(const C_StringA& text, const C_StringA* dbmsForDefault,
                                         S_StatementOptions& options, C_StringA& error)
{
    options = {};
    int32_t cursors = 0;
    int32_t lateOptions = 0;
    std::string_view rest = text.GetView();
    // An empty text has no options and is valid. An empty option is not: "CURSOR_STATIC," leaves
    // an empty rest after the comma, which ends as an unknown option.
    while (!text.IsEmpty()) {
        const size_t comma = rest.find(',');
        C_StringA option(rest.substr(0, comma));
        option.TrimLeftSpaces();
        option.TrimRightSpaces();
        const auto cursor = std::ranges::find_if(
            kCursors, [&option](const S_Keyword& keyword) { return option.CompareNoCase(keyword.name) == 0; });
        if (cursor != std::end(kCursors)) {
            options.cursorType = cursor->cursorType;
            ++cursors;
        } else if (option.CompareNoCase("LATE_BINDING") == 0) {
            options.isLate = true;
            ++lateOptions;
        } else if (option.CompareNoCase("LATE_BINDING_LAZY") == 0) {
            options.isLateLazy = true;
            ++lateOptions;
        } else if (!ReadTimeout(option, options.timeout)) {
            error = C_StringA("Unknown option ") + option;
            return false;
        }
        if (comma == std::string_view::npos)
            break;
        rest.remove_prefix(comma + 1);
    }
    // Repeating the same option counts as well, so "CURSOR_STATIC,CURSOR_STATIC" is refused. A
    // repeated QUERY_TIMEOUT is not counted; the last one applies.
    if (lateOptions > 1 || cursors > 1) {
        error = lateOptions > 1 ? "More than one late binding option" : "More than one cursor type option";
        return false;
    }
    if (cursors == 0 && dbmsForDefault)
        options.cursorType = GetDefaultCursor(*dbmsForDefault);
    return true;
}

} // namespace client
