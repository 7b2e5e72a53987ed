// What happened last, for the crash report: the latest commands and log lines of all threads, in memory that is always
// there.
#pragma once

#include "diagnostics/report_text.h"

namespace client {

// For the loop that carries out the server's commands. Cheap enough for each of them.
void NoteCommand(int32_t command);
// Who knows the names of commands, without heap. Null for no name.
using CommandNames = const char* (*)(int32_t command);
void SetCommandNames(CommandNames names);

void NoteLogLine(std::string_view line);

void AppendLastCommands(C_ReportText& text); // the latest one first
void AppendLogTail(C_ReportText& text);

} // namespace client
