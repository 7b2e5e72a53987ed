// What a test that drives the client from outside asks of tables only.
#pragma once

#include "base/strings.h"

namespace client {

enum class TableProperty : int32_t {
    ColumnIds = 7,
    ColumnWidths = 8,
    Heights = 9, // of the header, then of all rows
    RowPlaces = 10, // of trees: those of the buttons of their nodes
    NodeStates = 11,
    NodeImagePlaces = 12,
    ScrollPosition = 14,
    RowPositions = 15, // of trees: the depths of their nodes
    NodeImageNames = 16,
};

class I_TableQueries
{
public:
    virtual ~I_TableQueries() = default;
    virtual C_StringU QueryTableProperty(TableProperty property) const = 0; // empty for what it does not know
};

} // namespace client
