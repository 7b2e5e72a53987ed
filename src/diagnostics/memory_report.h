// What machine and process use, as lines for reports: memory, drawing objects and windows, time.
#pragma once

#include "diagnostics/report_text.h"

namespace client {

// "1,50 KB", "117,73 MB": always a comma. Counts up to 1000 are "1000 bytes".
struct S_ByteSizeText
{
    char text[40];
};
S_ByteSizeText FormatByteSize(int64_t bytes);

// Each line begins with the prefix.
void AppendMemoryStatusText(C_ReportText& text, const char* prefix = "");
void AppendProcessMemoryText(C_ReportText& text, const char* prefix = "");
void AppendObjectCountsText(C_ReportText& text, const char* prefix = "");
void AppendProcessTimesText(C_ReportText& text, const char* prefix = "");

} // namespace client
