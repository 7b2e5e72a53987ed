// The crash report is a text with the error, the registers, the stacks of all threads, the last commands and log lines,
// the machine and the modules. The failing process writes it itself, without heap or locks, into a file that only its
// owner can read.
#pragma once

#include "diagnostics/report_text.h"

#include "platform/system/process.h"

#include <atomic>
#include <string>

namespace client {

// Must be called once, at the start of main. It prepares what a report needs, and makes fatal signals, std::terminate
// and fatal ends write one.
void InstallCrashReport(const std::string& productVersion);

// This is false during test replays, because no user is there to answer questions.
inline std::atomic<bool> g_ReportInteractive{true};

// Sets who receives the report by mail. The server may change it.
void SetErrorMailRecipients(std::string_view recipients);

// Sets the program that shows the report afterwards, and its first argument. Its other arguments are those of
// ShowCrashReport.
void SetCrashReportViewer(const std::string& realPath, const std::string& firstArgument);

// --- The parts of a report ------------------------------------------------------------------------------------------

struct S_ExceptionRecord
{
    static constexpr size_t kTextSize = 256;

    uint32_t code = 0;
    char text[kTextSize] = {}; // describes a code that has no name
    uint32_t flags = 0;
    uintptr_t address = 0;
    int parameterCount = 0;
    int64_t parameters[2] = {};
    const S_ExceptionRecord* nested = nullptr;
};

// Without a record, the head only describes the process.
void FormatExceptionReportHead(C_ReportText& text, const S_ExceptionRecord* record, const void* context);
void FormatExceptionCode(C_ReportText& text, const S_ExceptionRecord& record, int depth);

void AppendSystemReport(C_ReportText& text);   // system, memory, objects, times
void AppendDebugDirectory(C_ReportText& text); // how to find the program's debug information
void AppendLoadedModules(C_ReportText& text);

// Returns the head of a report as the first lines of a log. The heads of earlier logs stay in the report's text.
std::string AppendHeadToReport();

// Returns which of the maker's programs this is, judged by its path: "PE", "SE", "DB", "DF" or nothing.
const char* GetApplicationKind();
const char* GetProductVersion();

// Writes the report and ends the process. Without InstallCrashReport it does nothing and returns.
void ReportFatalEnd();

} // namespace client
