// What elements ask and tell the table in whose cells they stand.
#pragma once

#include <cstdint>

namespace client {

class C_Client__Element;

class I_CellHost
{
public:
    virtual ~I_CellHost() = default;
    // Whether the cell that shows the element is locked. False for elements that no cell shows.
    virtual bool IsHostCellReadOnly(int32_t elementId) const = 0;
    // The content of the element has changed, and with it perhaps the height of its row.
    virtual void RemeasureHostCell(int32_t elementId) = 0;
    virtual void RemeasureRows() = 0; // an element in a cell has changed its size
    // The focus or the mouse is in that element, so the cell that shows it becomes the current one.
    virtual void ActivateHostCell(C_Client__Element& element) = 0;
};

} // namespace client
