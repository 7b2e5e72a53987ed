// Prints plain text in a fixed-width font, on as many pages as it needs.
#pragma once

#include "services/printing/print_job.h"

#include "base/text/multi_string.h"

#include <string>
#include <vector>

namespace client {

bool PrintPlainText(S_PrintJob& job, const C_MultiString& text, HWND owner);

// Splits the text into lines. Tabs reach to the next eighth column; blanks at line ends and empty lines at the end are
// removed.
std::vector<std::u16string> SplitPrintLines(const C_StringU& text);

} // namespace client
