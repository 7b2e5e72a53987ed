// Databases on the client's machine, through its ODBC drivers. The connection may name a place that the client's
// environment knows. It stays open until the client ends.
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

// All that a query has found, as texts: numbers as "12.5", dates as "2026-12-24", and nothing for what is not known.
struct S_Found
{
    std::vector<std::string> columns; // their names
    std::vector<std::vector<std::string>> rows;
};
S_Found GetFound(const S_Event& event);

class DatabaseService
{
public:
    // One statement of SQL, with a value for each "?" in it. GetText is the reason when it has failed.
    Commands& Query(int32_t requestId, std::string_view connection, std::string_view statement,
                    std::vector<Value> values = {});
};

} // namespace sample
