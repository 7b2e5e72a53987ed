// Files on the client's machine. Their paths may begin with a place that its environment knows: "%HOME%/people.csv".
// Documents, Downloads and Pictures below it are the person's own, whatever they are called.
//
//     commands.SaveFile(kSaved, "%HOME%/Documents/people.csv", text);
//     ...
//     if (event.HasFailed(kSaved))
//         commands.Message(kSaid, "Export", event.GetText(), MessageKind::Error);
//
// FileDialog lets the person choose the name, a FileButton sends a file of his choice.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace sample {

class Commands;

// Of all answers, GetText is the reason when it has failed.
class FileService
{
public:
    Commands& ReadFile(int32_t requestId, std::string_view path);                      // GetText: what is in it
    Commands& SaveFile(int32_t requestId, std::string_view path, std::string content); // in the place of what was there
    Commands& FindFile(int32_t requestId, std::string_view path); // or a folder. GetText: when it was changed, UTC
    Commands& CopyFile(int32_t requestId, std::string_view from, std::string_view to);   // also over another one
    Commands& RenameFile(int32_t requestId, std::string_view from, std::string_view to); // or move it; folders, too
    Commands& DeleteFile(int32_t requestId, std::string_view path);
};

} // namespace sample
