// What elements with a grid answer in the same way, whatever they show in it.
#pragma once

#include "forms/element.h"
#include "table/grid.h"

namespace client {

// Writes the content of a column, for tests that compare it.
void WriteColumnContent(const C_Gui_Table& grid, int32_t gridColumn, int32_t columnType,
                        std::span<const int32_t> selectedRows, bool withSecondImages, C_XmlString& xml);

// Measures the size at which everything can be seen, up to a limit. `givenWidth` below 0: any width.
void MeasureGridContent(C_Gui_Table& grid, const C_Client__Element& element, int32_t givenWidth, int32_t& width,
                        int32_t& height);

// True: Tab leaves the grid, because nothing can be edited or because the server wants it so.
bool LeavesGridWithTab(const C_Gui_Table& grid, const C_Client__Element& element);

// Finds the row of a recorded step by the texts of its cells, if the step has them. -1: there is none, and the test is
// told. In the column that the step changes, the new value matches, too.
int32_t FindRecordedRow(const C_Gui_Table& grid, const S_ShortcutEntry& entry, int32_t gridColumn);

inline constexpr uint32_t kTypedValue = 0x1; // flag of a recorded value: it came from an editor

// Enters a value as recorded steps hold it: texts as they are, everything else as a number.
void EnterRecordedValue(C_Gui_TabField& cell, const C_StringU& value, bool convertCarets = false);

} // namespace client
