// Columns whose cells stand below each other in one row. Each column of a group begins a new line, except those that
// stand beside the one before them, as wide as they need to be.
#pragma once

#include "base/client.h"

#include "platform/framework/geometry.h"

namespace client {

class C_Gui_TabColumn;
class C_Gui_Table;

int32_t FindGroupStart(const C_Gui_Table& table, int32_t column); // returns the column itself if it is in no group
// For the first column of a group, this is the height of the whole group; row -1: in a row in which no cell is special.
int32_t GetUsualHeight(const C_Gui_Table& table, const C_Gui_TabColumn& column, int32_t row);
// True: cells of the column, or of its group, differ in height from row to row.
bool DiffersInHeight(const C_Gui_Table& table, const C_Gui_TabColumn& column);
int32_t GetGroupContentWidth(const C_Gui_Table& table, int32_t start, int32_t row);
// Returns the part of the group's cell that a column has in that row.
CRect PlaceInGroup(const C_Gui_Table& table, int32_t column, int32_t row, const CRect& whole);

} // namespace client
