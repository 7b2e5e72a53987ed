// The file about an error that the server reported: the server's data, the user's comment and the test recording. The
// user saves it or sends it by mail to the developers.
#pragma once

#include "base/text/string_list.h"

#include <array>
#include <optional>

namespace client {

struct S_ErrorReport
{
    // Three lists of texts from the test recorder, if one is running.
    using RecorderLists = std::array<C_StringList, 3>;

    int32_t protocolVersion = 0; // agreed with the server
    C_StringA data;              // as the server sent it
    C_StringA comment;           // rich text; empty when the user wrote nothing
    std::optional<RecorderLists> recorderLists;
};

C_StringA BuildErrorText(const S_ErrorReport& report);

// Does not overwrite an existing file. When it cannot write the whole file, it returns false and leaves no file behind.
bool WriteErrorFile(const C_StringU& path, const S_ErrorReport& report);

// Lets the user choose where to save the file. Returns whether it was saved.
using FileChooser = std::optional<C_StringU> (*)(const C_StringU& folder, const C_StringU& name,
                                                 const char16_t* extension, const char16_t* filter);
bool SaveErrorFile(const S_ErrorReport& report, const C_StringU& applicationName, FileChooser chooseFile);

// Writes a new file for a mail; the caller deletes it. Returns an empty path when that failed.
C_StringU WriteErrorFileForMail(const S_ErrorReport& report);

} // namespace client
