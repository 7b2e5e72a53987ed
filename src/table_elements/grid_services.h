// What elements with a grid answer in the same way, whatever they show in it.
#pragma once

#include "forms/element.h"
#include "table/grid.h"

namespace client {

// For tests that compare what a column holds.
void WriteColumnContent(const C_Gui_Table& grid, int32_t gridColumn, int32_t columnType,
                        std::span<const int32_t> selectedRows, bool withSecondImages, C_XmlString& xml);

// The size at which everything can be seen, as far as that is sensible. A negative width: any.
void MeasureGridContent(C_Gui_Table& grid, const C_Client__Element& element, int32_t givenWidth, int32_t& width,
                        int32_t& height);

// There is nothing to edit, or the server wants it so.
bool LeavesGridWithTab(const C_Gui_Table& grid, const C_Client__Element& element);

// Where the row of a recorded step stands now: by the texts of its cells, if the step has them. -1, which the test
// hears, when there is none. The text of the step's own column may be the one that it brings.
int32_t FindRecordedRow(const C_Gui_Table& grid, const S_ShortcutEntry& entry, int32_t gridColumn);

inline constexpr uint32_t kTypedValue = 0x1; // flag of a recorded value: it came from an editor

// As a recorded step says it: texts as they are, everything else as a number.
void EnterRecordedValue(C_Gui_TabField& cell, const C_StringU& value, bool convertCarets = false);

} // namespace client
