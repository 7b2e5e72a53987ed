/*
 * Lets the user walk through the client's folders and choose or type a file name. Open shows the
 * form and asks for the first listing; from then on the events must pass through Takes, which
 * hands each to its step. A listing is two requests, for folders and for files, gathered in
 * mEntries. Before a name is accepted, the client is asked whether the file exists, and the answer
 * closes the form or brings up a message. Form, elements and requests are numbered from mId.
 */
#include "sample/services/file_dialog.h"

#include "sample/elements/label.h"
#include "sample/elements/list_box.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/push_button.h"
#include "sample/services/answers.h"

#include "platform/system/code_pages.h"

namespace sample {

namespace {

// These are added to the dialog's first number. kRoot is the form's root panel, whose number follows that of the form.
enum : int32_t { kForm, kRoot, kFolderName, kUp, kList, kCaption, kName, kTake, kGiveUp };
// They begin at 10 to stay clear of the element numbers above, and must stay below 20, the range
// that the dialog claims.
enum : int32_t { kFolders = 10, kFiles, kFound, kReplace, kMissing }; // ids of requests

// The server does not know the folder above %HOME% by name, so that one is written with "..".
std::string GetParent(const std::string& folder)
{
    // "%HOME%/Documents" becomes "%HOME%", which becomes "%HOME%/.." and then "%HOME%/../..".
    // Cutting off a ".." would lead back down instead of up.
    const size_t end = folder.rfind('/');
    const bool isKnown = end != folder.npos && !folder.ends_with("..");
    return isKnown ? folder.substr(0, end) : folder + "/..";
}

// In the client's language, which the server's thread has, too.
std::string Say(const platform::UiText& text)
{
    return platform::Utf8FromWide(text.ForThread());
}

// Only for display: "%HOME%/Documents" is shown as "~/Documents", while mFolder keeps the form
// that the client is asked with.
std::string GetShown(const std::string& folder)
{
    constexpr std::string_view kHome = "%HOME%";
    return folder.starts_with(kHome) ? "~" + folder.substr(kHome.size()) : folder;
}

} // namespace

void FileDialog::Open(Commands& commands, std::string_view folder, std::string_view name)
{
    mFolder = folder;
    mName = name;
    const Anchor moves = Anchor::MovesAlong;
    commands.Show(
        Form(mId + kForm, mTitle)
            .Size(420, 320)
            .Modal()
            .With(Form::kCentred)
            .Shortcut(Key::Enter)
            .Shortcut(Key::Escape)
            .Add(Label(mId + kFolderName, "").At(12, 12, 310, 21).With(Label::kVerticallyCentred))
            .Add(PushButton(mId + kUp, Say(texts::kFolderUp)).At(328, 10, 80, 25).MovesRight())
            .Add(ListBox(mId + kList, {}).At(12, 42, 396, 202).Framed().Grows())
            .Add(Label(mId + kCaption, Say(texts::kNameLabel))
                     .At(12, 254, 50, 21)
                     .MovesDown()
                     .With(Label::kVerticallyCentred))
            .Add(MaskEdit(mId + kName, mName)
                     .At(64, 254, 344, 21)
                     .Framed()
                     .With(MaskEdit::kVerticallyCentred)
                     .Anchored({.top = moves, .right = moves, .bottom = moves})
                     .Reports(MaskEdit::kLeaving))
            .Add(PushButton(mId + kTake, Say(mWants == Wants::NewFile ? texts::kSaveFile : texts::kOpenFile))
                     .At(234, 284, 84, 26)
                     .MovesDown()
                     .MovesRight())
            .Add(PushButton(mId + kGiveUp, Say(texts::kCancel)).At(324, 284, 84, 26).MovesDown().MovesRight()));
    commands.Change(Update(mId).Focus(mId + kName));
    List(commands);
}

void FileDialog::List(Commands& commands)
{
    // Entries and chosen folder belong to the old listing. A chosen folder that stayed would be
    // appended to the new path by the next OpenChosen.
    mEntries.clear();
    mChosenFolder.clear();
    commands.Change(Update(mId).Caption(mId + kFolderName, GetShown(mFolder)))
        .ListFolder(mId + kFolders, mFolder, {}, FolderService::Listed::Folders)
        .ListFolder(mId + kFiles, mFolder);
}

void FileDialog::GoUp(Commands& commands)
{
    mFolder = GetParent(mFolder);
    List(commands);
}

// Relies on the answer for the folders coming first: it only gathers names, and the answer for the
// files then fills the list, even if that request has failed. If "%HOME%/a/b" can't be listed,
// "%HOME%/a" is tried and then "%HOME%", where the missing slash ends the climb.
void FileDialog::TakeNames(const S_Event& answer, Commands& commands)
{
    const bool isOfFolders = answer.IsAnswerTo(mId + kFolders);
    if (isOfFolders && answer.HasFailed(mId + kFolders) && mFolder.find('/') != mFolder.npos)
        return GoUp(commands); // the folder does not exist on every machine
    if (answer.IsDone(mId + kFolders) || answer.IsDone(mId + kFiles))
        for (const std::string& name : answer.texts)
            if (!name.starts_with('.'))
                mEntries.push_back(isOfFolders ? name + "/" : name);
    if (!isOfFolders)
        commands.Change(
            Update(mId).Set(mId + kList, ListBox::Entries(mEntries)).Set(mId + kList, ListBox::Selected({})));
}

// A chosen folder is not opened yet: the user may be on his way through the list, or in the middle of a double click.
void FileDialog::Choose(const std::string& entry, Commands& commands)
{
    // The slash from TakeNames tells folders from files. "letters/" sets the chosen folder to
    // "letters" and leaves the name alone, so a name for a new file survives the way through the
    // folders.
    mChosenFolder = entry.ends_with('/') ? entry.substr(0, entry.size() - 1) : "";
    if (!mChosenFolder.empty())
        return;
    mName = entry;
    commands.Change(Update(mId).Set(mId + kName, MaskEdit::Value(mName)));
}

void FileDialog::OpenChosen(Commands& commands)
{
    // A chosen folder goes before the name. List clears it, so the next click on the button acts
    // on the name. With neither, nothing happens.
    if (!mChosenFolder.empty()) {
        mFolder += "/" + mChosenFolder;
        List(commands);
    } else if (!mName.empty()) {
        commands.FindFile(mId + kFound, GetPath());
    }
}

void FileDialog::TakeFound(bool isThere, Commands& commands)
{
    // The two sides are equal when a new file is not there yet or an existing one is found, and
    // the choice stands. Otherwise a file that is there means a new file would replace it, and one
    // that is not there is missing.
    if (isThere == (mWants == Wants::ExistingFile))
        Close(true, commands);
    else if (isThere)
        commands.Message(mId + kReplace, mTitle, mName + Say(texts::kAskToReplaceFile), MessageKind::Question);
    else
        commands.Message(mId + kMissing, mTitle, mName + Say(texts::kFileIsMissing), MessageKind::Error);
}

void FileDialog::Close(bool isChosen, Commands& commands)
{
    mbChosen = isChosen;
    commands.CloseForm(mId);
}

// Answers are tested before the form's number, so they are handled whatever form they carry. Any
// answer but yes to the question about replacing leaves the dialog open. Events of the form that
// no branch handles still return true, so that the caller leaves them alone.
bool FileDialog::Takes(const S_Event& event, Commands& commands)
{
    mbChosen = false; // IsChosen is only true for one event
    if (event.IsAnswerTo(mId + kFolders) || event.IsAnswerTo(mId + kFiles))
        TakeNames(event, commands);
    else if (event.IsAnswerTo(mId + kFound))
        TakeFound(event.IsDone(mId + kFound), commands);
    else if (event.IsAnswer(mId + kReplace, kYes))
        Close(true, commands);
    else if (event.form != mId)
        return event.IsAnswerTo(mId + kReplace) || event.IsAnswerTo(mId + kMissing);
    else if (event.IsValueOf(mId + kName)) {
        mName = event.GetText();
        // A name that was typed after a folder was selected counts as the newer choice, so Enter
        // looks for the file.
        mChosenFolder.clear();
    } else if (event.IsSelectionOf(mId + kList) && event.GetEntry() >= 0 && event.GetEntry() < std::ssize(mEntries))
        Choose(mEntries.at(static_cast<size_t>(event.GetEntry())), commands);
    else if (event.IsClick(mId + kUp))
        GoUp(commands);
    else if (event.IsDoubleClick(mId + kList) || event.IsClick(mId + kTake) || event.IsShortcut(Key::Enter))
        OpenChosen(commands);
    else if (event.IsClick(mId + kGiveUp) || event.IsShortcut(Key::Escape) || event.IsCloseRequest())
        Close(false, commands);
    return true;
}

} // namespace sample
