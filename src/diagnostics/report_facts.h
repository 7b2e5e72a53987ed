// Facts about process and machine for the crash report, gathered at the start because a failed process may not be able
// to.
#pragma once

#include "base/client.h"

#include <string>

namespace client {

struct S_ReportFacts
{
    char productVersion[64];
    char systemName[128];
    char computerName[256];
    char applicationKind[4]; // see GetApplicationKind
    SYSTEMTIME processStart;
};

const S_ReportFacts& GetReportFacts(); // gathers them if that has not happened yet
void GatherReportFacts(const std::string& productVersion);

// Copies a text into an array and cuts what does not fit.
template <size_t size> void KeepText(char (&target)[size], std::string_view text)
{
    const size_t length = text.copy(target, size - 1);
    target[length] = 0;
}

} // namespace client
