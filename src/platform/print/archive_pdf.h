// PDF files that archives accept: they say what they are, and which colours they mean.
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

// Adds to a finished file what the standard asks for. False for a file that is not written as cairo writes it.
bool MakeArchivePdf(std::string& file, const ArchivePdf& archive);

} // namespace platform
