// PDF files for long-term archives. They describe themselves and their colours.
#pragma once

#include <string>
#include <string_view>

namespace platform {

struct ArchivePdf
{
    int part = 0; // part of the standard, 1 or 3; 0 for an ordinary file
    std::u16string title;
    std::string language; // "de"; empty when unknown
};

// Adds what the standard requires to a finished file. Returns false for a file that cairo has not written.
bool MakeArchivePdf(std::string& file, const ArchivePdf& archive);

} // namespace platform
