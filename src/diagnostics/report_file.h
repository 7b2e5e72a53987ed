// The file of a crash report. Prepare finds its folder and reserves a file descriptor. The text is written piece by
// piece, so that the finished parts remain when the process cannot continue.
#pragma once

#include "diagnostics/report_text.h"

namespace client {

class C_ReportFile
{
public:
    void Prepare();

    void Append(std::string_view text);           // line feeds become CR LF; the first call creates the file
    const char* GetPath() const { return mPath; } // empty when there is no file

private:
    bool Open();

    char mFolder[512] = {};
    char mPath[560] = {};
    int mReserved = -1;
    int mFile = -1;
};

} // namespace client
