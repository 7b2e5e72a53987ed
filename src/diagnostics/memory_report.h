// The memory, objects and time that machine and process use, as lines for reports.
#pragma once

#include "diagnostics/report_text.h"

namespace client {

// "1,50 KB" or "117,73 MB", always with a comma; up to 1000 it is "1000 bytes".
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
