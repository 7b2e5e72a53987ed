// PDF files that archives accept: they say what they are, and which colours they mean.
#pragma once

#include <string>
#include <string_view>

namespace platform {

struct ArchivePdf
{
    int part = 0; // of the standard: 1 or 3; 0 for common files
    std::u16string title;
    std::string language; // "de"; empty when nobody knows
};

// Adds to a finished file what the standard asks for. False for a file of another make.
bool MakeArchivePdf(std::string& file, const ArchivePdf& archive);

} // namespace platform
