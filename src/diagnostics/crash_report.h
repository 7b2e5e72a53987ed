// What remains of a process that failed: a text with the error, the registers, the stacks of all threads, the last
// commands and log lines, the machine and the modules. It is written by the failing process itself, without heap or
// locks, into a file that only its owner can read.
#pragma once

#include "diagnostics/report_text.h"

#include "platform/system/process.h"

#include <atomic>
#include <string>

namespace client {

// Once, at the start of main: makes ready what a report needs, and leads fatal signals, std::terminate and fatal ends
// to it.
void InstallCrashReport(const std::string& productVersion);

// Off during test replays: nobody is there to answer questions.
inline std::atomic<bool> g_ReportInteractive{true};

// Who gets the report by mail: a setting, which the server may change.
void SetErrorMailRecipients(std::string_view recipients);

// A program that shows the report afterwards, with this first argument. The further ones are those of ShowCrashReport.
void SetCrashReportViewer(const std::string& realPath, const std::string& firstArgument);

// --- The parts of a report ------------------------------------------------------------------------------------------

struct S_ExceptionRecord
{
    static constexpr size_t kTextSize = 256;

    uint32_t code = 0;
    char text[kTextSize] = {}; // for codes without a name
    uint32_t flags = 0;
    uintptr_t address = 0;
    int parameterCount = 0;
    int64_t parameters[2] = {};
    const S_ExceptionRecord* nested = nullptr;
};

// Without a record: only what is known about the process.
void FormatExceptionReportHead(C_ReportText& text, const S_ExceptionRecord* record, const void* context);
void FormatExceptionCode(C_ReportText& text, const S_ExceptionRecord& record, int depth);

void AppendSystemReport(C_ReportText& text);   // system, memory, objects, times
void AppendDebugDirectory(C_ReportText& text); // how to find the program's debug information
void AppendLoadedModules(C_ReportText& text);

// For the top of a log. Heads of earlier logs stay in the text.
std::string AppendHeadToReport();

// Which of the maker's programs this is, by its path: "PE", "SE", "DB", "DF" or nothing.
const char* GetApplicationKind();
const char* GetProductVersion();

// Ends the process with the report when one is installed, else comes back.
void ReportFatalEnd();

} // namespace client
