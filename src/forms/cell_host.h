// What panels ask the table in whose cells they stand.
#pragma once

#include <cstdint>

namespace client {

class I_CellHost
{
public:
    virtual ~I_CellHost() = default;
    // Whether the cell that shows the element is locked. False for elements that no cell shows.
    virtual bool IsHostCellReadOnly(int32_t elementId) const = 0;
    // The content of the element has changed, and with it perhaps the height of its row.
    virtual void RemeasureHostCell(int32_t elementId) = 0;
};

} // namespace client
