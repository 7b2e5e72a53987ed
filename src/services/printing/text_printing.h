// Prints plain text in a font of one width, on as many pages as it needs.
#pragma once

#include "services/printing/print_job.h"

#include "base/text/multi_string.h"

#include <string>
#include <vector>

namespace client {

bool PrintPlainText(S_PrintJob& job, const C_MultiString& text, HWND owner);

// The text as lines: tabs reach to the next eighth column, blanks at the ends and empty lines at the end are gone.
std::vector<std::u16string> SplitPrintLines(const C_StringU& text);

} // namespace client
