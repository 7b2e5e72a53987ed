// The file of a crash report. Everything is ready before: the folder's name, and a place in the table of open files.
// Written piece by piece, so that what was known remains when the process can't go on.
#pragma once

#include "diagnostics/report_text.h"

namespace client {

class C_ReportFile
{
public:
    void Prepare();

    void Append(std::string_view text);           // line feeds become CR LF; makes the file on first use
    const char* GetPath() const { return mPath; } // empty when there is no file

private:
    bool Open();

    char mFolder[512] = {};
    char mPath[560] = {};
    int mReserved = -1;
    int mFile = -1;
};

} // namespace client
