// Questions about tables from tests that drive the client from outside.
#pragma once

#include "base/records/containers.h"
#include "base/text/strings.h"

#include <utility>

namespace client {

enum class TableProperty : int32_t {
    ColumnIds = 7,
    ColumnWidths = 8,
    Heights = 9,    // of the header, then of all rows
    RowPlaces = 10, // of trees: those of the buttons of their nodes
    NodeStates = 11,
    NodeImagePlaces = 12,
    ScrollPosition = 14,
    RowPositions = 15, // of trees: the depths of their nodes
    NodeImageNames = 16,
};

class C_Client__Element;

class I_TableQueries
{
public:
    virtual ~I_TableQueries() = default;
    virtual C_StringU QueryTableProperty(TableProperty property) const = 0; // empty for an unknown one
    // About a cell, a row, a column or the captions: "data-qtdcol" and "data-qtdrow" say which. Rows count from 1.
    virtual C_StringU QueryByAttributes(const C_StringPairList& attributes) const = 0;
    // The element that a cell shows; null: none. `rowTexts` finds the row if it has moved; row -1: the current cell.
    virtual C_Client__Element* GetCellElement(int32_t columnId, int32_t row, const C_StringA& rowTexts) const = 0;
};

// Columns have no window; they stand in a part of that of their table.
class I_ColumnPlace
{
public:
    virtual ~I_ColumnPlace() = default;
    virtual std::pair<int32_t, int32_t> GetColumnRange() const = 0; // left and right in the table's window
    virtual int32_t GetRowHeight() const = 0;
};

} // namespace client
