// What a crash report says about its process and machine, gathered while everything still works.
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

const S_ReportFacts& GetReportFacts(); // gathers them when nobody did
void GatherReportFacts(const std::string& productVersion);

// Keeps a text in a fixed place; what is too long is cut.
template <size_t size> void KeepText(char (&target)[size], std::string_view text)
{
    const size_t length = text.copy(target, size - 1);
    target[length] = 0;
}

} // namespace client
