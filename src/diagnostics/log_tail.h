// The latest commands and log lines of all threads, for the crash report. They are kept in static memory, because the
// heap may be broken then.
#pragma once

#include "diagnostics/report_text.h"

namespace client {

// Called for each command of the server, so it must be fast.
void NoteCommand(int32_t command);
// Returns the name of a command without using the heap, or null.
using CommandNames = const char* (*)(int32_t command);
void SetCommandNames(CommandNames names);

void NoteLogLine(std::string_view line);

void AppendLastCommands(C_ReportText& text); // the latest command comes first
void AppendLogTail(C_ReportText& text);

} // namespace client
