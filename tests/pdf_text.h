// Reads the PDF files in which a client's printed pages are.
#pragma once

#include "tests/packages.h"

#include <cstdio>
#include <string>

inline std::string OutputOf(const std::string& command)
{
    NeedPackage("poppler-utils");
    std::string text;
    std::FILE* const output = popen(command.c_str(), "r");
    for (int c = fgetc(output); c != EOF; c = fgetc(output))
        text += static_cast<char>(c);
    pclose(output);
    return text;
}

// The lines of each page.
inline std::string ReadPdf(const std::string& path, const std::string& options = "-layout")
{
    return OutputOf("pdftotext " + options + " '" + path + "' -");
}
