// Copies dictionaries from a folder to the client's own. Asks for the folder, and for a name for each dictionary.
#include "syntax/dictionaries.h"

#include "base/process/registry_access.h"
#include "diagnostics/log_file.h"
#include "gui/dialogs/input_string_dialog.h"
#include "resources/texts/dictionaries.h"

#include "platform/dialog/choices.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/message_box.h"
#include "platform/system/code_pages.h"
#include "platform/system/paths.h"

#include <algorithm>
#include <filesystem>
#include <optional>

namespace client {

namespace {

namespace fs = std::filesystem;

constexpr char16_t kSourceSetting[] = u"Dictionaries\\SourceFolder";
constexpr char16_t kFolderSetting[] = u"Dictionaries\\";
constexpr char16_t kFileSetting[] = u"Dictionaries\\Lang_"; // the name of the dictionary follows

std::optional<C_StringU> AskFolder(const UiText& title, const UiText& prompt, const C_StringU& start)
{
    FolderQuestion question;
    question.title = title.ForThread();
    question.prompt = prompt.ForThread();
    question.path = start.GetText();
    if (!ChooseFolder(question) || question.path.empty())
        return std::nullopt;
    C_StringU folder(question.path.c_str());
    if (!folder.GetView().ends_with(u'\\'))
        folder += u"\\";
    return folder;
}

// Returns the names of pairs of files that the client does not have yet, or that have no name for the user.
std::vector<std::string> FindNewDictionaries(const fs::path& source, const fs::path& target)
{
    constexpr std::string_view kUserWords = "mydict_";
    const std::vector<C_StringU> known = ListDictionaryFiles();
    std::vector<std::string> names;
    std::error_code error;
    // With an error code given, a folder that cannot be opened yields no entries instead of an
    // exception, and ImportDictionaries() then says that there is nothing to import.
    for (const fs::directory_entry& entry : fs::directory_iterator(source, error)) {
        const std::string name = entry.path().stem().string();
        // The bit 0x20 is all that tells capital from small ASCII letters: M is 0x4D and m is
        // 0x6D. So MyDict_en is left out just like mydict_en.
        const auto IsSameLetter = [](char one, char other) { return (one | 0x20) == (other | 0x20); };
        const bool isOfUser = name.size() >= kUserWords.size() &&
                              std::equal(kUserWords.begin(), kUserWords.end(), name.begin(), IsSameLetter);
        // Only the .dic file stands for its pair, so a pair is not offered twice. A .dic file
        // without its .aff file is passed over.
        if (entry.path().extension() != ".dic" || isOfUser ||
            !fs::exists(fs::path(entry.path()).replace_extension(".aff"), error))
            continue;
        const C_StringU wide(WideFromUtf8(name));
        const bool isListed =
            std::ranges::any_of(known, [&wide](const C_StringU& other) { return other.CompareNoCase(wide) == 0; });
        // A listed dictionary is offered again if either of its files is missing in the target, so
        // an import can also complete a broken pair.
        if (!isListed || !fs::exists(target / (name + ".dic"), error) || !fs::exists(target / (name + ".aff"), error))
            names.push_back(name);
    }
    // A directory is read in no certain order. Sorting makes the questions come by name.
    std::ranges::sort(names);
    return names;
}

// Asks for a name that can be a part of a registry value and of a file's name. Returns nothing if the user cancels.
std::optional<C_StringU> AskName(const C_StringU& file)
{
    C_StringU title;
    C_StringU prompt;
    title.Format(texts::kDictionaryTitle.ForThread(), file.GetText());
    prompt.Format(texts::kAskForDictionaryName.ForThread(), file.GetText());
    while (true) {
        C_InputStringDlg dialog(title, prompt, file);
        if (dialog.DoModal() != IDOK)
            return std::nullopt;
        const C_StringU& name = dialog.GetText();
        if (name.IsEmpty() || name.GetView().find_first_of(u"/\\") != std::u16string_view::npos)
            continue;
        // A name without a registry value is taken at once. For one in use, No leads back to the
        // input, so the user can choose another name without giving up the import.
        if (RegReadStringValue(kMachineSettings, C_StringU(kFileSetting).Concat(name)).IsEmpty() ||
            MessageBox(0, texts::kAskToReplaceDictionary.ForThread(), u"",
                       MB_YESNO | MB_DEFBUTTON2 | MB_CLOSEMEANSNO | MB_ICONQUESTION) == IDYES)
            return name;
    }
}

bool CopyPair(const fs::path& source, const fs::path& target, const std::string& name)
{
    std::error_code error;
    // If both folders are the same one, the files are already in place, and copying a file onto
    // itself would fail. The result is true, so that the caller still registers the name.
    if (fs::equivalent(source, target, error))
        return true;
    for (const char* extension : {".dic", ".aff"}) {
        fs::copy_file(source / (name + extension), target / (name + extension), fs::copy_options::overwrite_existing,
                      error);
        if (error) {
            DebugLogLine("The dictionary " + name + " could not be copied: " + error.message());
            return false;
        }
    }
    return true;
}

} // namespace

// Cancelling a question about a folder ends the import with nothing copied. Cancelling a name only
// ends the loop: the pairs before it stay imported, and the scan at the end still runs.
void ImportDictionaries()
{
    const C_StringU installed = RegReadStringValue(kMachineSettings, u"Dir");
    const C_StringU last = RegReadStringValue(kMachineSettings, kSourceSetting);
    const auto chosen = AskFolder(texts::kChooseSource, texts::kAskForSource, last.IsEmpty() ? installed : last);
    if (!chosen)
        return;
    RegWriteStringValue(kSourceSetting, kMachineSettings, chosen->GetText());
    const fs::path source = MapPath(chosen->GetText());
    fs::path target = GetOwnDictionaryFolder();
    if (target.empty()) {
        const auto folder = AskFolder(texts::kChooseTarget, texts::kAskForTarget, installed);
        if (!folder)
            return;
        RegWriteStringValue(kFolderSetting, kMachineSettings, folder->GetText());
        target = MapPath(folder->GetText());
    }
    const std::vector<std::string> names = FindNewDictionaries(source, target);
    if (names.empty()) {
        MessageBox(0, texts::kNothingToImport.ForThread(), u"", MB_ICONWARNING);
        return;
    }
    // Once there is a default, the question is not asked again. If three dictionaries are imported
    // and the user agrees at the second, the third raises no question.
    bool hasDefault = !RegReadStringValue(kMachineSettings, kDefaultSetting).IsEmpty();
    for (const std::string& file : names) {
        const C_StringU base(WideFromUtf8(file));
        const auto name = AskName(base);
        if (!name)
            break;
        if (!CopyPair(source, target, file))
            continue;
        // Written only after both files are in place. The value's name carries the user's name and
        // its content the file's: English for en_GB gives Lang_English with en_GB.
        RegWriteStringValue(C_StringU(kFileSetting).Concat(*name), kMachineSettings, base.GetText());
        if (hasDefault)
            continue;
        C_StringU title;
        title.Format(texts::kDictionaryOfLanguageTitle.ForThread(), name->GetText(), base.GetText());
        hasDefault = MessageBox(0, texts::kAskForDefaultDictionary.ForThread(), title.GetText(),
                                MB_YESNO | MB_CLOSEMEANSNO | MB_ICONWARNING) == IDYES;
        if (hasDefault)
            RegWriteStringValue(kDefaultSetting, kMachineSettings, name->GetText());
    }
    ScanDictionaries();
}

} // namespace client
