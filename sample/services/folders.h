// Folders on the client's machine. RenameFile also renames folders.
//
//     commands.ListFolder(kListed, "%HOME%/Pictures", "jpg");
//     ...
//     if (event.IsDone(kListed))
//         update.Set(kNames, ListBox::Entries(event.texts));
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace sample {

class Commands;

class FolderService
{
public:
    enum class Listed { Files, Folders, Drives }; // for Drives, the path is ignored

    // The texts of the answer are the names. With an extension, only files that have it are listed.
    Commands& ListFolder(int32_t requestId, std::string_view path, std::string_view extension = {},
                         Listed what = Listed::Files);
    Commands& MakeFolder(int32_t requestId, std::string_view path);
    Commands& DeleteFolder(int32_t requestId, std::string_view path); // the folder must be empty
};

} // namespace sample
