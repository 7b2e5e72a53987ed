// Files on the client's machine. Paths may begin with an environment variable of the client: "%HOME%/people.csv". The
// client finds Documents, Downloads and Pictures below it also when the user's folders have other names.
//
//     commands.SaveFile(kSaved, "%HOME%/Documents/people.csv", text);
//     ...
//     if (event.HasFailed(kSaved))
//         commands.Message(kSaid, "Export", event.GetText(), MessageKind::Error);
//
// FileDialog lets the user choose a name, and a FileButton sends a file that the user has chosen.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace sample {

class Commands;

// If one of these fails, GetText is the reason.
class FileService
{
public:
    Commands& ReadFile(int32_t requestId, std::string_view path); // GetText is the content
    // A file that exists is replaced, with its permissions, when the new one is complete.
    Commands& SaveFile(int32_t requestId, std::string_view path, std::string content);
    // Also for folders; GetText is the time of the last change in UTC.
    Commands& FindFile(int32_t requestId, std::string_view path);
    Commands& CopyFile(int32_t requestId, std::string_view from, std::string_view to);   // replaces a file that exists
    Commands& RenameFile(int32_t requestId, std::string_view from, std::string_view to); // also moves; also for folders
    Commands& DeleteFile(int32_t requestId, std::string_view path);
};

} // namespace sample
