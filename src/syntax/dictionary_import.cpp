// Dictionaries that somebody has in a folder become the client's. Asks for the folder, and for a name for each of them.
#include "syntax/dictionaries.h"

#include "gui/dialogs/input_string_dialog.h"
#include "base/process/registry_access.h"
#include "diagnostics/log_file.h"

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
constexpr char16_t kDefaultSetting[] = u"Dictionaries\\DefaultLanguage";

constexpr DialogText kSourceTitle{u"Choose source", u"Quelle wählen", u"Choisir la source", u"Scegliere l'origine",
                                  u"Elegir el origen"};
constexpr DialogText kSourcePrompt{u"Please choose a folder for importing dictionaries.",
                                   u"Bitte wählen Sie den Ordner, aus dem Wörterbücher importiert werden.",
                                   u"Veuillez choisir le dossier des dictionnaires à importer.",
                                   u"Scegliere la cartella da cui importare i dizionari.",
                                   u"Elija la carpeta de la que se importan los diccionarios."};
constexpr DialogText kTargetTitle{u"Choose target", u"Ziel wählen", u"Choisir la destination",
                                  u"Scegliere la destinazione", u"Elegir el destino"};
constexpr DialogText kTargetPrompt{
    u"Please choose a folder for storing dictionaries to be used in Quarn.Kelvane.",
    u"Bitte wählen Sie den Ordner, in dem die Wörterbücher für Quarn.Kelvane liegen sollen.",
    u"Veuillez choisir le dossier où conserver les dictionnaires de Quarn.Kelvane.",
    u"Scegliere la cartella in cui conservare i dizionari per Quarn.Kelvane.",
    u"Elija la carpeta en la que se guardan los diccionarios de Quarn.Kelvane."};
constexpr DialogText kNothingNew{u"The specified folder doesn't contain dictionaries to be imported. ",
                                 u"Der Ordner enthält keine Wörterbücher, die importiert werden können.",
                                 u"Le dossier ne contient aucun dictionnaire à importer.",
                                 u"La cartella non contiene dizionari da importare.",
                                 u"La carpeta no contiene diccionarios que importar."};
constexpr DialogText kExists{u"A dictionary with this name already exists. Do you want to overwrite it.",
                             u"Es gibt schon ein Wörterbuch mit diesem Namen. Möchten Sie es überschreiben?",
                             u"Un dictionnaire de ce nom existe déjà. Voulez-vous le remplacer ?",
                             u"Esiste già un dizionario con questo nome. Sovrascriverlo?",
                             u"Ya existe un diccionario con este nombre. ¿Desea sobrescribirlo?"};
constexpr DialogText kAskDefault{
    u"Do you want you use this dictionary as the default dictionary?",
    u"Möchten Sie dieses Wörterbuch als Standard verwenden?", u"Voulez-vous utiliser ce dictionnaire par défaut ?",
    u"Usare questo dizionario come predefinito?", u"¿Desea usar este diccionario como predeterminado?"};
constexpr DialogText kNamePrompt{
    u"Please specify a name for the dictionary %s. This name will be used to identify it in the list of available "
    u"dictionaries.",
    u"Bitte geben Sie dem Wörterbuch %s einen Namen. Unter ihm steht es in der Liste der Wörterbücher.",
    u"Veuillez nommer le dictionnaire %s. Ce nom le désignera dans la liste des dictionnaires.",
    u"Assegnare un nome al dizionario %s. Con questo nome apparirà nell'elenco dei dizionari.",
    u"Dé un nombre al diccionario %s. Con él aparecerá en la lista de diccionarios."};
constexpr DialogText kNameTitle{u"Dictionary %s :", u"Wörterbuch %s :", u"Dictionnaire %s :", u"Dizionario %s :",
                                u"Diccionario %s :"};
constexpr DialogText kDefaultTitle{u"Dictionary %s (%s) :", u"Wörterbuch %s (%s) :", u"Dictionnaire %s (%s) :",
                                   u"Dizionario %s (%s) :", u"Diccionario %s (%s) :"};

std::optional<C_StringU> AskFolder(const DialogText& title, const DialogText& prompt, const C_StringU& start)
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

// Names of pairs of files that are not there yet, or that nobody has given a name.
std::vector<std::string> FindNewDictionaries(const fs::path& source, const fs::path& target)
{
    constexpr std::string_view kUserWords = "mydict_";
    const std::vector<C_StringU> known = ListDictionaryFiles();
    std::vector<std::string> names;
    std::error_code error;
    for (const fs::directory_entry& entry : fs::directory_iterator(source, error)) {
        const std::string name = entry.path().stem().string();
        const auto IsSameLetter = [](char one, char other) { return (one | 0x20) == (other | 0x20); };
        const bool isOfUser = name.size() >= kUserWords.size() &&
                              std::equal(kUserWords.begin(), kUserWords.end(), name.begin(), IsSameLetter);
        if (entry.path().extension() != ".dic" || isOfUser ||
            !fs::exists(fs::path(entry.path()).replace_extension(".aff"), error))
            continue;
        const C_StringU wide(WideFromUtf8(name));
        const bool isListed =
            std::ranges::any_of(known, [&wide](const C_StringU& other) { return other.CompareNoCase(wide) == 0; });
        if (!isListed || !fs::exists(target / (name + ".dic"), error) || !fs::exists(target / (name + ".aff"), error))
            names.push_back(name);
    }
    std::ranges::sort(names);
    return names;
}

// A name that becomes part of a registry value and of a file's name. Nothing: the user wants no more.
std::optional<C_StringU> AskName(const C_StringU& file)
{
    C_StringU title;
    C_StringU prompt;
    title.Format(kNameTitle.ForThread(), file.GetText());
    prompt.Format(kNamePrompt.ForThread(), file.GetText());
    while (true) {
        C_InputStringDlg dialog(title, prompt, file);
        if (dialog.DoModal() != IDOK)
            return std::nullopt;
        const C_StringU& name = dialog.GetText();
        if (name.IsEmpty() || name.GetView().find_first_of(u"/\\") != std::u16string_view::npos)
            continue;
        const C_StringU setting = C_StringU(u"Dictionaries\\Lang_").Concat(name);
        if (RegReadStringValue(kMachineSettings, setting).IsEmpty() ||
            MessageBox(0, kExists.ForThread(), u"", MB_YESNO | MB_ICONQUESTION) == IDYES)
            return name;
    }
}

bool CopyPair(const fs::path& source, const fs::path& target, const std::string& name)
{
    std::error_code error;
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

void ImportDictionaries()
{
    const C_StringU installed = RegReadStringValue(kMachineSettings, u"Dir");
    const C_StringU last = RegReadStringValue(kMachineSettings, kSourceSetting);
    const auto chosen = AskFolder(kSourceTitle, kSourcePrompt, last.IsEmpty() ? installed : last);
    if (!chosen)
        return;
    RegWriteStringValue(kSourceSetting, kMachineSettings, chosen->GetText());
    const fs::path source = MapPath(chosen->GetText());
    fs::path target = GetOwnDictionaryFolder();
    if (target.empty()) {
        const auto folder = AskFolder(kTargetTitle, kTargetPrompt, installed);
        if (!folder)
            return;
        RegWriteStringValue(kFolderSetting, kMachineSettings, folder->GetText());
        target = MapPath(folder->GetText());
    }
    const std::vector<std::string> names = FindNewDictionaries(source, target);
    if (names.empty()) {
        MessageBox(0, kNothingNew.ForThread(), u"", MB_ICONWARNING);
        return;
    }
    bool hasDefault = !RegReadStringValue(kMachineSettings, kDefaultSetting).IsEmpty();
    for (const std::string& file : names) {
        const C_StringU base(WideFromUtf8(file));
        const auto name = AskName(base);
        if (!name)
            break;
        if (!CopyPair(source, target, file))
            continue;
        RegWriteStringValue(C_StringU(u"Dictionaries\\Lang_").Concat(*name), kMachineSettings, base.GetText());
        if (hasDefault)
            continue;
        C_StringU title;
        title.Format(kDefaultTitle.ForThread(), name->GetText(), base.GetText());
        hasDefault = MessageBox(0, kAskDefault.ForThread(), title.GetText(), MB_YESNO | MB_ICONWARNING) == IDYES;
        if (hasDefault)
            RegWriteStringValue(kDefaultSetting, kMachineSettings, name->GetText());
    }
    ScanDictionaries();
}

} // namespace client
