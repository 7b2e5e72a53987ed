// The file with what the server said about an error, the user's comment and the test recording. It goes to whoever
// looks into the error, saved to disk or attached to a mail.
#pragma once

#include "base/text/string_list.h"

#include <array>
#include <optional>

namespace client {

struct S_ErrorReport
{
    // What the test recorder adds, when one is at work: three lists of texts.
    using RecorderLists = std::array<C_StringList, 3>;

    int32_t protocolVersion = 0; // agreed with the server
    C_StringA data;              // as the server sent it
    C_StringA comment;           // rich text; empty when it says nothing
    std::optional<RecorderLists> recorderLists;
};

C_StringA BuildErrorText(const S_ErrorReport& report);

// Never over an existing file. False, and no file, when it could not be written whole.
bool WriteErrorFile(const C_StringU& path, const S_ErrorReport& report);

// Lets the user choose the place; answers whether the file was saved.
using FileChooser = std::optional<C_StringU> (*)(const C_StringU& folder, const C_StringU& name,
                                                 const char16_t* extension, const char16_t* filter);
bool SaveErrorFile(const S_ErrorReport& report, const C_StringU& applicationName, FileChooser chooseFile);

// A new file for a mail, which the caller deletes; empty when that failed.
C_StringU WriteErrorFileForMail(const S_ErrorReport& report);

} // namespace client
