// Prints documents of rich text as they were laid out by whoever wrote them.
#pragma once

#include "services/printing/print_job.h"

#include "base/string_list.h"

namespace client {

bool PrintRichText(S_PrintJob& job, const C_StringA& rtf, HWND owner);

// One PDF file of all of them; no bytes when that fails.
C_StringA ConvertToPdf(const C_StringListA& documents);

} // namespace client
