// A shop's stock stands in a database on the client's machine. The server asks it, and shows what it finds.
#pragma once

#include "sample/commands.h"
#include "sample/events.h"

#include <string>
#include <vector>

namespace sample {

class Stock
{
public:
    // How the client's machine finds its database.
    explicit Stock(std::string connection = "Driver=SQLite3;Database=:memory:");

    Commands Start() const;
    void Answer(const S_Event& event, Commands& commands);

private:
    void ShowFound(const S_Found& found, Update& update);

    const std::string mConnection;
    std::string mQuery;
    int32_t mColumns = 0; // of the table
};

} // namespace sample
