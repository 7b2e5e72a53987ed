// The dialogs that choose a file or a folder.
#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/controls/list_box.h"
#include "platform/controls/static.h"
#include "platform/dialog/choice_hooks.h"
#include "platform/dialog/choices.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/dialog_texts.h"
#include "platform/dialog/message_box.h"
#include "platform/draw/scaled.h"
#include "platform/system/files.h"
#include "platform/system/letters.h"
#include "platform/system/paths.h"
#include "platform/system/text.h"
#include "platform/window/input.h"
#include "platform/window/queue.h"

#include <algorithm>
#include <fstream>

namespace platform {

namespace {

// Runs one dialog for two purposes, choosing a file or a folder, and writes the answer into the
// caller's question. A hook may answer first; otherwise FileDialog::Run opens the dialog, whose
// messages come back to OnMessage. Begin fills the controls, and GoTo lists a folder each time the
// dialog moves to another one. OnCommand turns clicks into GoTo, or on OK into OnName, which
// checks the typed name, and Accept, which stores the result. The dialog works with backslash
// paths and converts them with MapPath and UnmapPath where it needs real ones.
enum FileItem { kFolder = 100, kUpwards, kList, kNameLabel, kName, kTypeLabel, kType, kPlaces };

// Neither list has LBS_SORT, so lines stay in the order in which they are added. The code relies
// on this: a line number in kPlaces is an index into mPlaces, and one in kList an index into
// mEntries.
const DialogItem kFileItems[] = {
    {kFolder, WC_STATIC, SS_CENTERIMAGE | SS_ENDELLIPSIS | SS_NOPREFIX, 84, 6, 196, 14},
    {kUpwards, WC_BUTTON, kTab, 288, 6, 45, 14, texts::kFolderUp},
    {kPlaces, WC_LISTBOX, kTab | WS_BORDER | LBS_NOTIFY | LBS_HASSTRINGS | LBS_NOINTEGRALHEIGHT, 7, 25, 70, 130},
    {kList, WC_LISTBOX, kTab | WS_BORDER | WS_VSCROLL | LBS_NOTIFY | LBS_HASSTRINGS | LBS_NOINTEGRALHEIGHT, 84, 25, 249,
     130},
    {kNameLabel, WC_STATIC, SS_CENTERIMAGE, 7, 162, 70, 14, texts::kNameLabel},
    {kName, WC_EDIT, kTab | WS_BORDER | ES_AUTOHSCROLL, 84, 162, 192, 14},
    {kTypeLabel, WC_STATIC, SS_CENTERIMAGE, 7, 181, 70, 14, texts::kTypeLabel},
    {kType, WC_COMBOBOX, kTab | CBS_DROPDOWNLIST, 84, 181, 192, 90},
    {IDOK, WC_BUTTON, kTab | BS_DEFPUSHBUTTON, 283, 162, 50, 14, texts::kOk},
    {IDCANCEL, WC_BUTTON, kTab, 283, 181, 50, 14, texts::kCancel},
};

// A line in the list of places. GoTo finds the line to select by comparing `folder` with the
// mapped path as plain text, so both must be spelled alike.
struct NamedFolder
{
    std::u16string name;
    std::string folder; // a path of the real file system
};

// Returns the user's standard folders. The desktop environment stores them in a file, and their names are in the user's
// language.
std::vector<NamedFolder> FindPlaces()
{
    const std::string home = HomeFolder();
    std::vector<NamedFolder> places{{texts::kHome.ForThread(), home}};
    std::ifstream file(UserFolder("XDG_CONFIG_HOME", ".config") + "/user-dirs.dirs");
    std::vector<std::string> folders;
    for (std::string line; std::getline(file, line);) {
        // A line looks like XDG_DESKTOP_DIR="$HOME/Desktop". `start` is at the equals sign and
        // `end` at the last quotation mark.
        const size_t start = line.find("=\""), end = line.rfind('"');
        const bool isWanted = line.starts_with("XDG_DESKTOP") || line.starts_with("XDG_DOCUMENTS") ||
                              line.starts_with("XDG_DOWNLOAD") || line.starts_with("XDG_PICTURES");
        // If the opening quotation mark is the only one, `end` is start + 1, and the length
        // computed below would wrap around to a huge number.
        if (!isWanted || start == line.npos || end < start + 2)
            continue;
        std::string folder = line.substr(start + 2, end - start - 2);
        if (folder.starts_with("$HOME"))
            folder.replace(0, 5, home);
        folders.push_back(folder);
    }
    // Used when the file is missing or names none of the four folders. Folders that do not exist
    // are dropped below, so these guesses do no harm.
    if (folders.empty())
        folders = {home + "/Desktop", home + "/Documents", home + "/Downloads", home + "/Pictures"};
    for (const std::string& folder : folders) {
        // The result is -1 for a path that does not exist. The home folder is skipped because it
        // already is the first line.
        const DWORD attributes = GetFileAttributes(UnmapPath(folder).c_str());
        if (folder != home && attributes != static_cast<DWORD>(-1))
            places.push_back({WideFromUtf8(folder.substr(folder.rfind('/') + 1)), folder});
    }
    places.push_back({texts::kComputer.ForThread(), "/"});
    return places;
}

// Returns the path as the user knows it, for example "~/Documents".
std::u16string ShownPath(const std::u16string& path)
{
    std::string real = MapPath(path);
    const std::string home = HomeFolder();
    // The character after the home folder must be a slash or the end, or else "/home/ab" would
    // turn into "~b" for the home folder "/home/a". With "/" as home, the root itself would be
    // shown as "~".
    if (home != "/" && real.starts_with(home) && (real.size() == home.size() || real[home.size()] == '/'))
        real.replace(0, home.size(), "~");
    return WideFromUtf8(real);
}

// Makes a folder ready for a name to be appended. Roots such as "C:\" already end with a backslash
// and stay as they are.
std::u16string WithBackslash(std::u16string folder)
{
    if (folder.empty() || folder.back() != u'\\')
        folder += u'\\';
    return folder;
}

// GetFullPathName returns 0 on failure, and the needed size when the buffer is too small. In both
// cases the path comes back unchanged.
std::u16string FullPathOf(const std::u16string& path)
{
    WCHAR buffer[4096];
    const DWORD length = GetFullPathName(path.c_str(), std::size(buffer), buffer, nullptr);
    return length && length < std::size(buffer) ? std::u16string(buffer, length) : path;
}

// The value -1 has all bits set, the folder bit too, so it must be ruled out first. Otherwise a
// missing path would count as a folder.
bool IsFolder(const std::u16string& path)
{
    const DWORD attributes = GetFileAttributes(path.c_str());
    return attributes != static_cast<DWORD>(-1) && attributes & FILE_ATTRIBUTE_DIRECTORY;
}

// True for folders as well as files.
bool PathExists(const std::u16string& path)
{
    return GetFileAttributes(path.c_str()) != static_cast<DWORD>(-1);
}

// Splits a filter such as "text|pattern|text|pattern||".
std::vector<std::u16string> SplitFilter(const std::u16string& filter)
{
    // Texts are at even indexes and their patterns at the odd index after them. "a|*.x||" gives
    // "a" and "*.x"; the third part would start at 6, where the next bar is, so the loop ends.
    std::vector<std::u16string> parts;
    for (size_t start = 0; start < filter.size();) {
        // The last part may lack its bar; npos then becomes the end of the text.
        const size_t end = std::min(filter.find(u'|', start), filter.size());
        if (end == start)
            break;
        parts.push_back(filter.substr(start, end - start));
        start = end + 1;
    }
    // Drops a text without a pattern, so that every entry of the type list has one.
    if (parts.size() % 2)
        parts.pop_back();
    return parts;
}

// Stands for all files, even those without a dot. Callers compare a whole pattern list with it
// before they use FitsOneOf.
constexpr std::u16string_view kAnyFile = u"*.*";

// True if the name matches one of the patterns between semicolons. "*.*" is passed over, because
// HasKnownEnding also calls this with a mere ending, and with "*.*" every ending would count as
// known.
bool FitsOneOf(std::u16string_view name, std::u16string_view patterns)
{
    // For "*.jpg;*.png" the parts start at 0 and 6; the next start is 12, beyond the size of 11,
    // which ends the loop.
    for (size_t start = 0; start <= patterns.size();) {
        const size_t end = std::min(patterns.find(u';', start), patterns.size());
        const std::u16string_view pattern = patterns.substr(start, end - start);
        if (pattern != kAnyFile && MatchesPattern(name, pattern))
            return true;
        start = end + 1;
    }
    return false;
}

// Each thread has its own, so a choice in one thread does not move the dialogs of another.
thread_local std::u16string gLastFolder; // the folder of the user's last choice

// Serves for one run of the dialog. The question is held by reference and changed only in Accept,
// so after a cancel it is as the caller left it.
class FileDialog
{
public:
    FileDialog(FileQuestion& question, bool foldersOnly)
        : mQuestion(question)
        , mbFoldersOnly(foldersOnly)
        , mFilter(SplitFilter(question.filter))
    {
    }

    // Returns true only after EndDialog with IDOK, which Accept calls. The address of this object
    // travels through the dialog's parameter to ForwardToOwner, so the object must stay in place
    // until RunDialog returns.
    bool Run()
    {
        DialogTemplate dialog{texts::kOpen, 0, 340, 202, kFileItems};
        dialog.title = !mQuestion.title.empty() ? UiText{mQuestion.title.c_str()}
                       : mbFoldersOnly          ? texts::kChooseFolder
                       : mQuestion.save         ? texts::kSaveAs
                                                : texts::kOpen;
        return RunDialog(dialog, {mQuestion.owner, ForwardToOwner<FileDialog>, reinterpret_cast<LPARAM>(this)}) == IDOK;
    }

    LRESULT OnMessage(HWND window, UINT message, WPARAM wParam, LPARAM)
    {
        if (message == WM_INITDIALOG)
            Begin(window); // also sets the focus, so the result is FALSE
        if (message != WM_COMMAND)
            return FALSE;
        OnCommand(LOWORD(wParam), HIWORD(wParam));
        return TRUE;
    }

private:
    // Fills the controls once. The file types have to be in place and selected before GoTo,
    // because GoTo filters the files by the selected type.
    void Begin(HWND window)
    {
        mWindow = window;
        for (size_t i = 0; i < mFilter.size(); i += 2)
            SendDlgItemMessage(window, kType, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(mFilter[i].c_str()));
        // The question counts types from 1 and the combo box from 0; a filterIndex of 0 or less
        // selects the first type.
        SendDlgItemMessage(window, kType, CB_SETCURSEL, static_cast<WPARAM>(std::max(mQuestion.filterIndex - 1, 0)), 0);
        // The comparison relies on the order of the enum: kTypeLabel and kType follow the name's
        // controls. Without a filter only these two are hidden, while a choice of folders hides
        // all four.
        for (const int unused : {kNameLabel, kName, kTypeLabel, kType})
            if (mbFoldersOnly || (mFilter.empty() && unused >= kTypeLabel))
                ShowWindow(GetDlgItem(window, unused), SW_HIDE);
        // "C:\a\b.txt" is cut at 4 into the folder "C:\a\" and the name "b.txt". Without a
        // backslash `cut` is npos, and cut + 1 wraps around to 0, so the whole path becomes the
        // name.
        const size_t cut = mbFoldersOnly ? mQuestion.path.npos : mQuestion.path.find_last_of(u'\\');
        const std::u16string folder = mbFoldersOnly                ? mQuestion.path
                                      : cut != mQuestion.path.npos ? mQuestion.path.substr(0, cut + 1)
                                                                   : mQuestion.folder;
        for (const int list : {kPlaces, kList}) {
            const LRESULT line = SendDlgItemMessage(window, list, LB_GETITEMHEIGHT, 0, 0);
            SendDlgItemMessage(window, list, LB_SETITEMHEIGHT, 0, line + Scaled(6));
        }
        for (const NamedFolder& place : mPlaces)
            SendDlgItemMessage(window, kPlaces, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(place.name.c_str()));
        SetDlgItemText(window, kName, mQuestion.path.substr(cut + 1).c_str());
        // Where to begin if the question gives no existing folder. The last folder may have been
        // deleted since, so it is checked too.
        const std::u16string usual = IsFolder(gLastFolder) ? gLastFolder : UnmapPath(HomeFolder());
        GoTo(IsFolder(folder) ? folder : usual);
        SetFocus(GetDlgItem(window, mbFoldersOnly ? kList : kName));
    }

    // Shows another folder: its path, the matching place and its entries. It refills mEntries and
    // the list box together, because OnCommand uses the selected line as an index into mEntries.
    void GoTo(const std::u16string& folder)
    {
        mFolder = FullPathOf(folder);
        SetDlgItemText(mWindow, kFolder, ShownPath(mFolder).c_str());
        // A folder that is not one of the places gives -1, which removes the selection.
        const auto place = std::ranges::find(mPlaces, MapPath(mFolder), &NamedFolder::folder);
        SendDlgItemMessage(
            mWindow, kPlaces, LB_SETCURSEL,
            place == mPlaces.end() ? static_cast<WPARAM>(-1) : static_cast<WPARAM>(place - mPlaces.begin()), 0);
        const HWND list = GetDlgItem(mWindow, kList);
        // Keeps the list from repainting after every added line; it is switched on again at the
        // end.
        SendMessage(list, WM_SETREDRAW, FALSE, 0);
        SendMessage(list, LB_RESETCONTENT, 0, 0);
        mEntries.clear();
        FIND_DATA data;
        // Files wait here so that all folders come before them. Within each group the order is
        // that of the search.
        std::vector<std::u16string> files;
        const HANDLE search = FindFirstFile((WithBackslash(mFolder) + u"*").c_str(), &data);
        for (BOOL more = search != INVALID_HANDLE_VALUE; more; more = FindNextFile(search, &data)) {
            const std::u16string name = data.cFileName;
            if (name.front() == u'.')
                continue; // skips the folder itself, its parent and hidden files
            // A file name cannot contain a slash, so a final one marks a folder beyond doubt.
            if (data.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY)
                mEntries.push_back(name + u"/");
            else if (!mbFoldersOnly && Fits(name))
                files.push_back(name);
        }
        FindClose(search);
        mEntries.insert(mEntries.end(), files.begin(), files.end());
        for (const std::u16string& entry : mEntries)
            SendMessage(list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(entry.c_str()));
        SendMessage(list, WM_SETREDRAW, TRUE, 0);
    }

    // Returns the patterns of the chosen file type, or null when the program has set no types.
    const std::u16string* FindPatterns() const
    {
        // With no selection the combo box returns -1, which is taken as the first type. Type 1 has
        // its patterns at index 3.
        const auto type =
            static_cast<size_t>(std::max<LRESULT>(SendDlgItemMessage(mWindow, kType, CB_GETCURSEL, 0, 0), 0));
        return 2 * type + 1 < mFilter.size() ? &mFilter[2 * type + 1] : nullptr;
    }

    // Patterns typed as a name come before those of the chosen type. Without any patterns every
    // file fits.
    bool Fits(const std::u16string& name) const
    {
        const std::u16string* const patterns = mTypedPatterns.empty() ? FindPatterns() : &mTypedPatterns;
        return !patterns || *patterns == kAnyFile || FitsOneOf(name, *patterns);
    }

    // Handles the commands of all controls. The order of the branches matters: a folder that is to
    // be opened must be caught before the general branch for OK and double clicks, which would end
    // the dialog or check the name.
    void OnCommand(int id, UINT code)
    {
        const LRESULT chosen = SendDlgItemMessage(mWindow, kList, LB_GETCURSEL, 0, 0);
        const std::u16string entry = chosen >= 0 ? mEntries[static_cast<size_t>(chosen)] : std::u16string();
        const bool isFolder = !entry.empty() && entry.back() == u'/';
        if (id == kUpwards) {
            // Starting at size - 2 skips a final backslash: "C:\a\b\" gives "C:\a\". At "C:\" none
            // is found, npos + 1 is 0, and the empty parent means staying here.
            const std::u16string parent = mFolder.substr(0, mFolder.find_last_of(u'\\', mFolder.size() - 2) + 1);
            GoTo(parent.empty() ? mFolder : parent);
        } else if (id == kPlaces && code == LBN_SELCHANGE) {
            const LRESULT place = SendDlgItemMessage(mWindow, kPlaces, LB_GETCURSEL, 0, 0);
            if (place >= 0)
                GoTo(UnmapPath(mPlaces[static_cast<size_t>(place)].folder));
        } else if (id == kType && code == CBN_SELCHANGE) {
            // Choosing a type ends the use of a typed pattern, which would otherwise still win in
            // Fits.
            mTypedPatterns.clear();
            GoTo(mFolder);
        } else if (id == kList && code == LBN_SELCHANGE && !entry.empty() && !isFolder) {
            // Only files are copied into the name field, so a typed name survives while the user
            // looks through folders.
            SetDlgItemText(mWindow, kName, entry.c_str());
        } else if (isFolder && ((id == kList && code == LBN_DBLCLK) ||
                                (id == IDOK && !mbFoldersOnly && GetFocus() == GetDlgItem(mWindow, kList)))) {
            // Opens the folder, without the slash that marks it. Enter does this only when files
            // are chosen and the list has the focus; when a folder is chosen, OK accepts the
            // selected one.
            GoTo(WithBackslash(mFolder) + entry.substr(0, entry.size() - 1));
        } else if ((id == kList && code == LBN_DBLCLK) || id == IDOK) {
            // With nothing selected, the folder that is being shown is the answer.
            if (mbFoldersOnly)
                Accept(isFolder ? WithBackslash(mFolder) + entry.substr(0, entry.size() - 1) : mFolder);
            else
                OnName(DlgItemText(mWindow, kName));
        } else if (id == IDCANCEL) {
            EndDialog(mWindow, IDCANCEL);
        }
    }

    // Decides what a typed name means: a folder to open, a pattern to filter by, or a file to
    // accept. Each return before Accept leaves the dialog open, so the user can correct the name.
    void OnName(std::u16string name)
    {
        if (name.empty())
            return;
        // Only "~" alone or before a slash means the home folder; "~draft" is an ordinary name.
        // The result starts with a slash and so counts as absolute below.
        if (name == u"~" || name.starts_with(u"~/"))
            name.replace(0, 1, WideFromUtf8(HomeFolder()));
        const bool absolute = name.front() == u'\\' || name.front() == u'/' || (name.size() > 1 && name[1] == u':');
        std::u16string path = FullPathOf(absolute ? name : WithBackslash(mFolder) + name);
        if (IsFolder(path)) {
            SetDlgItemText(mWindow, kName, u"");
            GoTo(path);
            return;
        }
        // Keeps its final backslash, so folder.size() is the position where the file's name
        // begins.
        const std::u16string folder = path.substr(0, path.find_last_of(u'\\') + 1);
        if (!IsFolder(folder)) {
            Warn(ShownPath(folder), texts::kFolderIsMissing, MB_OK);
            return;
        }
        // Looks for wildcards only in the last part of the path. A file whose real name contains
        // such a character is still treated as a file.
        if (path.find_first_of(u"*?", folder.size()) != path.npos && !PathExists(path)) {
            mTypedPatterns = path.substr(folder.size()); // "*.pdf" lists all files with that ending
            GoTo(folder);
            // Selects the pattern, so that the next typed name replaces it.
            SendDlgItemMessage(mWindow, kName, EM_SETSEL, 0, -1);
            return;
        }
        // For saving, a missing ending is always added: "notes" becomes "notes.txt". For opening,
        // this happens only if "notes" does not exist and "notes.txt" does.
        if (const std::u16string extension = FindExtension();
            !extension.empty() && !HasKnownEnding(path) &&
            (mQuestion.save || (!PathExists(path) && PathExists(path + u"." + extension))))
            path += u"." + extension;
        // Taken after the extension is added, so that the messages name the file that is really
        // meant.
        const std::u16string shown = path.substr(path.find_last_of(u'\\') + 1);
        // Any answer but Yes returns to the dialog, and No is also the default button and the
        // result of closing the message.
        if (mQuestion.save && mQuestion.flags & OFN_OVERWRITEPROMPT && PathExists(path) &&
            Warn(shown, texts::kAskToReplaceFile, MB_YESNO | MB_DEFBUTTON2 | MB_CLOSEMEANSNO) != IDYES)
            return;
        if (!mQuestion.save && mQuestion.flags & OFN_FILEMUSTEXIST && !PathExists(path)) {
            Warn(shown, texts::kFileIsMissing, MB_OK);
            return;
        }
        Accept(path);
    }

    // A dot in a name is not always the beginning of an ending: "Rechnung 15.03.2024" and "Dr. Meier" have none.
    bool HasKnownEnding(const std::u16string& path) const
    {
        // Counted without the dot. With all files chosen, ".mp3" is an ending, while ".2024" is
        // not, as it has no letter.
        constexpr size_t kLongest = 5;
        const std::u16string_view name = std::u16string_view(path).substr(path.find_last_of(u'\\') + 1);
        // Without a dot, rfind gives npos, and the ending is empty.
        const std::u16string_view ending = name.substr(std::min(name.rfind(u'.'), name.size()));
        if (EqualNoCase(ending, u"." + mQuestion.defaultExtension))
            return true;
        // Looks through the patterns of all types, not only the chosen one, so "a.csv" keeps its
        // ending when another type lists "*.csv".
        for (size_t i = 1; i < mFilter.size(); i += 2)
            if (!ending.empty() && FitsOneOf(ending, mFilter[i]))
                return true;
        // With "All files", every short ending with letters is one that the user has typed on purpose.
        return IsAnyFileChosen() && ending.size() > 1 && ending.size() <= kLongest + 1 &&
               std::ranges::all_of(ending.substr(1), IsLetterOrDigit) && std::ranges::any_of(ending, IsLetter);
    }

    // Asks about the chosen type alone and, unlike Fits, ignores a typed pattern. No types at all
    // count as all files.
    bool IsAnyFileChosen() const
    {
        const std::u16string* const patterns = FindPatterns();
        return !patterns || *patterns == kAnyFile;
    }

    // Returns the extension for names that have none: that of the chosen file type, or the default one.
    std::u16string FindExtension() const
    {
        const std::u16string* const chosen = FindPatterns();
        const std::u16string patterns = chosen ? *chosen : u"";
        const std::u16string first = patterns.substr(0, patterns.find(u';'));
        // "*.jpg;*.jpeg" yields "jpg". "*.*" has a wildcard after the dot, so it names no single
        // extension and the default one is used.
        const bool isOfOneKind = first.starts_with(u"*.") && first.find_first_of(u"*?", 2) == first.npos;
        // An empty default extension switches the adding off, even if the chosen type would have
        // one.
        return isOfOneKind && !mQuestion.defaultExtension.empty() ? first.substr(2) : mQuestion.defaultExtension;
    }

    // Puts the name directly before the text and returns the button that was pressed.
    int Warn(const std::u16string& name, const UiText& text, UINT buttons)
    {
        return MessageBox(mWindow, (name + text.ForThread()).c_str(), WindowText(mWindow).c_str(),
                          buttons | MB_ICONEXCLAMATION);
    }

    // The only place that writes to the question. Without file types nothing is selected in the
    // combo box, so -1 + 1 makes the filterIndex 0.
    void Accept(const std::u16string& path)
    {
        mQuestion.path = path;
        gLastFolder = mFolder;
        mQuestion.filterIndex = static_cast<int>(SendDlgItemMessage(mWindow, kType, CB_GETCURSEL, 0, 0)) + 1;
        EndDialog(mWindow, IDOK);
    }

    FileQuestion& mQuestion;
    // Leaves files out of the list, hides the fields for name and type, and makes OK answer with a
    // folder.
    const bool mbFoldersOnly;
    const std::vector<std::u16string> mFilter;
    // Searched for once per dialog.
    const std::vector<NamedFolder> mPlaces = FindPlaces();
    HWND mWindow = 0;
    // Full path of the listed folder. It may lack a final backslash, hence WithBackslash before a
    // name is added.
    std::u16string mFolder;
    std::u16string mTypedPatterns;        // used in place of the patterns of the chosen file type
    std::vector<std::u16string> mEntries; // names of folders end with a slash
};

} // namespace

// One set for all threads and without a lock, so hooks must not be changed while another thread
// opens a dialog.
ChoiceHooks& CurrentChoiceHooks()
{
    static ChoiceHooks hooks;
    return hooks;
}

// Pass the returned hooks in again to restore them, or an empty ChoiceHooks to let the user be
// asked.
ChoiceHooks SetChoiceHooks(ChoiceHooks hooks)
{
    return std::exchange(CurrentChoiceHooks(), std::move(hooks));
}

// Affects the calling thread only. Its next dialog without a valid folder begins in the home
// folder.
void ForgetChosenFolder()
{
    gLastFolder.clear();
}

bool ChooseFile(FileQuestion& question)
{
    return AnswerQuestion(CurrentChoiceHooks().file, question, [&] { return FileDialog(question, false).Run(); });
}

// The hook sees the FolderQuestion itself. For the dialog it is translated into a FileQuestion,
// and only the path is copied back, after OK. The prompt serves as the title if there is none.
bool ChooseFolder(FolderQuestion& question)
{
    return AnswerQuestion(CurrentChoiceHooks().folder, question, [&] {
        FileQuestion file;
        file.owner = question.owner;
        file.title = question.title.empty() ? question.prompt : question.title;
        file.path = question.path;
        const bool isChosen = FileDialog(file, true).Run();
        if (isChosen)
            question.path = file.path;
        return isChosen;
    });
}

} // namespace platform
