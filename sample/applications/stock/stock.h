// The stock of a shop lies in a database on the client's machine. The server queries it and shows the result.
#pragma once

#include "sample/commands.h"
#include "sample/events.h"

#include <string>
#include <vector>

namespace sample {

class Stock
{
public:
    // The connection text for the ODBC driver on the client's machine.
    explicit Stock(std::string connection = "Driver=SQLite3;Database=:memory:");

    Commands Start() const;
    void Answer(const S_Event& event, Commands& commands);

private:
    void ShowFound(const S_Found& found, Update& update);

    const std::string mConnection;
    std::string mQuery;
    int32_t mColumns = 0; // the number of columns that the table has now
};

} // namespace sample
