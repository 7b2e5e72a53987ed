// A dialog in which the user chooses the name of a file on the client's machine.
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
    // For a new file that already exists, the user is asked whether to replace it.
    enum class Wants { NewFile, ExistingFile };

    // The dialog uses 20 numbers for its form, elements and requests, from this one on.
    FileDialog(int32_t firstId, std::string_view title, Wants wants = Wants::NewFile)
        : mId(firstId)
        , mTitle(title)
        , mWants(wants)
    {
    }

    void Open(Commands& commands, std::string_view folder, std::string_view name = {});
    bool Takes(const S_Event& event, Commands& commands); // returns true for all events of the dialog
    bool IsChosen() const { return mbChosen; }            // true after the event in which the user chose a file
    std::string GetPath() const { return mFolder + "/" + mName; }

private:
    void List(Commands& commands);
    void GoUp(Commands& commands);
    void TakeNames(const S_Event& answer, Commands& commands);
    void Choose(const std::string& entry, Commands& commands);
    void OpenChosen(Commands& commands);
    void TakeFound(bool isThere, Commands& commands);
    void Close(bool isChosen, Commands& commands);

    int32_t mId;
    std::string mTitle;
    Wants mWants;
    std::string mFolder;
    std::string mName;
    std::string mChosenFolder;         // selected in the list; "Save" and "Open" lead there
    std::vector<std::string> mEntries; // the names of folders end with a slash
    bool mbChosen = false;
};

} // namespace sample
