// Databases on the client's machine, through its ODBC drivers. The connection text may contain environment variables of
// the client, such as %HOME%. A connection stays open until the client ends.
//
//     constexpr char kStock[] = "Driver=SQLite3;Database=%HOME%/stock.db";
//     commands.Query(kFound, kStock, "select article, pieces from stock where place = ?", {"Cellar"});
//     ...
//     if (event.IsDone(kFound))
//         for (const std::vector<std::string>& row : GetFound(event).rows)
#pragma once

#include "sample/values.h"

#include <string>
#include <vector>

namespace sample {

class Commands;
struct S_Event;

// The result of a query, as texts: numbers as "12.5", dates as "2026-12-24", and empty texts for null. Bytes, such as
// those of a picture, are unchanged.
struct S_Found
{
    std::vector<std::string> columns; // the names of the columns
    std::vector<std::vector<std::string>> rows;
};
S_Found GetFound(const S_Event& event);

class DatabaseService
{
public:
    // Runs one SQL statement, with a value for each "?" in it: a number, a text, Bytes{photo}, or {} for null. If it
    // fails, GetText is the reason.
    Commands& Query(int32_t requestId, std::string_view connection, std::string_view statement,
                    std::vector<Value> values = {});
};

} // namespace sample
