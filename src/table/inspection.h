// What a table holds, as texts: keys by which server and test recorder find rows again, and digests of columns.
#pragma once

#include "base/text/string_a.h"
#include "base/text/string_u.h"

#include <span>
#include <vector>

namespace client {

class C_Gui_Table;
class C_XmlString;

// In the key of a row, this text matches any other.
inline constexpr std::u16string_view kAnyText =
    u"d\u00A0o\u00A0n\u00A0'\u00A0t\u00A0\u00A0\u00A0c\u00A0a\u00A0r\u00A0e";

// The texts of a row's cells, in the order in which the columns were made; another row with the same texts has the same
// key.
C_StringA GetRowText(const C_Gui_Table& table, int32_t row);
// Returns `likelyRow` if it matches the key, else the first row that does; -1: none. At `changedPosition` the changed
// value matches, too. Positions count from 0 for column 1.
int32_t FindRowByValues(const C_Gui_Table& table, const C_StringA& key, int32_t changedPosition = -1,
                        const C_StringU& changedValue = {}, const std::vector<int32_t>* positions = nullptr,
                        int32_t likelyRow = -1);
// Row 0: the captions. Else a cell, or all of a row or column.
C_StringU GetCellTexts(const C_Gui_Table& table, int32_t column, int32_t rowNumber);
// Returns row numbers such as "1;5". The texts stand in the order of the columns.
C_StringU FindRowsByTexts(const C_Gui_Table& table, const std::vector<C_StringU>& texts);

// Digests for the test recorder.
void WriteColumnValues(const C_Gui_Table& table, int32_t column, std::span<const int32_t> selectedRows,
                       C_XmlString& xml);
void WriteColumnStyles(const C_Gui_Table& table, int32_t column, C_XmlString& xml);
void WriteColumnTextColors(const C_Gui_Table& table, int32_t column, C_XmlString& xml);
void WriteTreeColumn(const C_Gui_Table& table, int32_t column, std::span<const int32_t> selectedRows,
                     bool withSecondImage, C_XmlString& xml);

} // namespace client
