// Lets the person choose the name of a file on his machine.
//
//     FileDialog mExport{kExportDialog, "Export"};
//     ...
//     if (event.IsClick(kExport))
//         mExport.Open(commands, "%HOME%/Documents", "people.csv");
//     if (mExport.Takes(event, commands) && mExport.IsChosen())
//         commands.SaveFile(kSaved, mExport.GetPath(), csv);
#pragma once

#include "sample/commands.h"

namespace sample {

class FileDialog
{
public:
    enum class Wants { NewFile, ExistingFile }; // where there is one, the person is asked whether to replace it

    // The form, its elements and its questions take 20 numbers, from this one on.
    FileDialog(int32_t firstId, std::string_view title, Wants wants = Wants::NewFile)
        : mId(firstId)
        , mTitle(title)
        , mWants(wants)
    {
    }

    void Open(Commands& commands, std::string_view folder, std::string_view name = {});
    bool Takes(const S_Event& event, Commands& commands); // true for all that is about the dialog
    bool IsChosen() const { return mbChosen; }            // with the event that it took last
    std::string GetPath() const { return mFolder + "/" + mName; }

private:
    void List(Commands& commands);
    void GoUp(Commands& commands);
    void TakeNames(const S_Event& answer, Commands& commands);
    void Follow(const std::string& entry, Commands& commands);
    void TakeFound(bool isThere, Commands& commands);
    void Close(bool isChosen, Commands& commands);

    const int32_t mId;
    const std::string mTitle;
    const Wants mWants;
    std::string mFolder;
    std::string mName;
    std::vector<std::string> mEntries; // folders end with a stroke
    bool mbChosen = false;
};

} // namespace sample
