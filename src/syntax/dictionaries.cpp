/*
 * Finds Hunspell dictionaries, loads the chosen one when it is first needed, and tells whether
 * words are spelled correctly. ScanDictionaries fills the list and picks the default,
 * LoadSpellChecker opens that dictionary and reads the user's own words, and IsWordCorrect,
 * SuggestWords and AddUserWord work on the result. UnloadSpellChecker saves the words and drops
 * the checker, so that the next question loads it again. All of this state is in g_State and
 * guarded by g_Lock. Changes of folder or language must unload first, while the old names still
 * lead to the old word file.
 */
#include "syntax/dictionaries.h"

#include "base/process/registry_access.h"
#include "diagnostics/log_file.h"
#include "resources/texts/dictionaries.h"

#include "platform/dialog/message_box.h"
#include "platform/draw/bitmap.h"
#include "platform/system/code_pages.h"
#include "platform/system/loaded_library.h"
#include "platform/system/paths.h"
#include "platform/system/whole_file.h"
#include "platform/window/input.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iconv.h>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <unordered_map>

#include <unistd.h>

namespace client {

namespace {

namespace fs = std::filesystem;

constexpr char kSystemFolder[] = "/usr/share/hunspell";

// Stays incomplete, because the handle is just passed back to the library.
struct Hunhandle;

// Binds the library's C functions at run time, so the program also starts without it.
// LoadSpellChecker asks IsThere before it creates a C_QuarnSpell, and nothing else calls through
// these pointers.
class C_SpellLibrary : public LoadedLibrary
{
public:
    C_SpellLibrary()
        : LoadedLibrary("libhunspell-1.7.so.0")
    {
    }
    static const C_SpellLibrary& Get()
    {
        // Loaded at the first call and kept until the program ends.
        static const C_SpellLibrary library;
        return library;
    }

    // These initialisers run after the base class has been constructed, so Find can already search
    // the library.
    Hunhandle* (*const create)(const char* affixes, const char* words) = Find("Hunspell_create");
    void (*const destroy)(Hunhandle*) = Find("Hunspell_destroy");
    int (*const spell)(Hunhandle*, const char* word) = Find("Hunspell_spell");
    int (*const suggest)(Hunhandle*, char*** list, const char* word) = Find("Hunspell_suggest");
    void (*const freeList)(Hunhandle*, char*** list, int count) = Find("Hunspell_free_list");
    const char* (*const getEncoding)(Hunhandle*) = Find("Hunspell_get_dic_encoding");
};

// Converts a text between character sets. Returns nothing if the other set lacks one of its letters.
std::optional<std::string> Convert(std::string_view text, const std::string& from, const std::string& to)
{
    const iconv_t converter = iconv_open(to.c_str(), from.c_str());
    if (converter == reinterpret_cast<iconv_t>(-1))
        return std::nullopt;
    std::string source(text);
    // Four bytes for each byte of input, plus four: a text of 5 bytes gets 24. Too little room
    // would make iconv fail.
    std::string converted(text.size() * 4 + 4, '\0');
    char* in = source.data();
    char* out = converted.data();
    size_t inLeft = source.size();
    size_t outLeft = converted.size();
    // iconv returns -1 on failure and otherwise the number of letters it could only replace by
    // similar ones, so 0 alone means an exact conversion.
    const bool isWhole = iconv(converter, &in, &inLeft, &out, &outLeft) == 0;
    iconv_close(converter);
    // Cuts off the unused end. A letter of 2 bytes in UTF-8 that needs 1 byte in the other set has
    // 12 bytes of room, leaves 11, and 1 is kept.
    converted.resize(converted.size() - outLeft);
    return isWhole ? std::optional(std::move(converted)) : std::nullopt;
}

// Returns a number for a letter's script; 0 for characters that stand in words of any script.
int ScriptOf(char16_t letter)
{
    // Each pair holds the first character behind a range and the number for that range, in
    // ascending order, so the first end above the letter decides. u'b' (0x62) is not below u'A'
    // but below 0x250 and gives 1; 0x416 gives 3. Digits and the apostrophe come before u'A' and
    // give 0. Scripts with several ranges repeat their number.
    constexpr std::pair<char16_t, int> kEnds[] = {
        {u'A', 0},    {0x250, 1},   {0x370, 0},   {0x400, 2},   {0x530, 3},   {0x590, 4},   {0x600, 5},   {0x780, 6},
        {0x900, 7},   {0x980, 8},   {0xA00, 9},   {0xA80, 10},  {0xB00, 11},  {0xB80, 12},  {0xC00, 13},  {0xC80, 14},
        {0xD00, 15},  {0xD80, 16},  {0xE00, 17},  {0xE80, 18},  {0xF00, 19},  {0x1000, 20}, {0x10A0, 21}, {0x1100, 22},
        {0x1200, 23}, {0x1380, 24}, {0x1780, 25}, {0x1800, 26}, {0x1E00, 27}, {0x1F00, 1},  {0x2000, 2},  {0x2070, 0},
    };
    for (const auto& [end, script] : kEnds)
        if (letter < end)
            return script;
    return 28; // symbols, and scripts without blanks between their words
}

// Owns one Hunspell handle and translates between UTF-16 and the character set of the dictionary.
// It can't be copied, since two owners would destroy the same handle.
class C_QuarnSpell
{
public:
    C_QuarnSpell(const std::string& affixes, const std::string& words)
        : mHandle(C_SpellLibrary::Get().create(affixes.c_str(), words.c_str()))
        , mEncoding(C_SpellLibrary::Get().getEncoding(mHandle))
    {
        // iconv gets the bare name of the set, so "microsoft-cp1251" becomes "cp1251". This must
        // happen before FindScripts, which already converts with it.
        constexpr std::string_view kMaker = "microsoft-";
        if (mEncoding.starts_with(kMaker))
            mEncoding.erase(0, kMaker.size());
        FindScripts(words);
    }
    ~C_QuarnSpell() { C_SpellLibrary::Get().destroy(mHandle); }
    C_QuarnSpell(const C_QuarnSpell&) = delete;
    C_QuarnSpell& operator=(const C_QuarnSpell&) = delete;

    // Words in other scripts, and emoji, never count as mistakes.
    bool Check(std::u16string_view word) const
    {
        // A word that can't be written in the dictionary's character set counts as correct. The
        // tests below run in this order, so own is not read when it is empty.
        const std::optional<std::string> own = ToOwn(word);
        return !own ||
               std::ranges::any_of(word, [this](char16_t letter) { return !mScripts.contains(ScriptOf(letter)); }) ||
               C_SpellLibrary::Get().spell(mHandle, own->c_str()) > 0;
    }
    std::vector<std::u16string> Suggest(std::u16string_view word) const
    {
        // The library allocates the list, so it must go back through freeList, after its words
        // have been copied.
        char** list = nullptr;
        // SuggestWords passes on only words that Check has refused, so their conversion has
        // already worked once.
        const int count = C_SpellLibrary::Get().suggest(mHandle, &list, ToOwn(word).value_or("").c_str());
        std::vector<std::u16string> words;
        for (int index = 0; index < count; ++index)
            words.push_back(WideFromUtf8(Convert(list[index], mEncoding, "UTF-8").value_or("")));
        C_SpellLibrary::Get().freeList(mHandle, &list, count);
        return words;
    }

private:
    std::optional<std::string> ToOwn(std::u16string_view word) const
    {
        return Convert(Utf8FromWide(word), "UTF-8", mEncoding);
    }

    // Finds out in which scripts the dictionary's first words are written.
    void FindScripts(const std::string& words)
    {
        constexpr int kEnough = 2000;
        std::ifstream file(words);
        std::string line;
        for (int count = 0; count < kEnough && std::getline(file, line); ++count) {
            // A line that can't be converted adds nothing. If the file can't be opened, the set
            // keeps its 0 alone and Check accepts every word that has a letter of some script.
            for (const char16_t letter : WideFromUtf8(Convert(line, mEncoding, "UTF-8").value_or("")))
                mScripts.insert(ScriptOf(letter));
        }
    }

    // Must stay declared above mEncoding, because members are initialised in this order and the
    // encoding is asked from the handle.
    Hunhandle* const mHandle;
    std::string mEncoding;
    // Starts with 0, so that digits and apostrophes don't make a word foreign.
    std::set<int> mScripts = {0};
};

struct S_Dictionary
{
    // The name shown to the user, which the settings may replace; otherwise the file's name.
    C_StringU name;
    fs::path files; // the path of both files, without their endings
};

// Holds two layers: the result of a scan, and the loaded checker with its words.
// UnloadSpellChecker empties the second and leaves the first.
struct S_State
{
    std::optional<std::vector<std::string>> folders; // set by tests
    bool isScanned = false;
    fs::path ownFolder; // empty: the user's words can't be saved
    std::vector<S_Dictionary> dictionaries;
    C_StringU defaultName;
    // Keeps a failed load from being repeated for each word; UnloadSpellChecker allows a new try.
    bool isLoadTried = false;
    std::unique_ptr<C_QuarnSpell> speller;
    // std::less<> allows a search with a string view, without building a string.
    std::set<std::u16string, std::less<>> userWords;
    bool areUserWordsKnown = false;                 // the words in the file have been read
    std::unordered_map<std::u16string, bool> known; // the results for words that were checked before
};
S_State g_State;
// Recursive, because public functions call each other while they hold it, as IsWordCorrect calls
// HasSpellChecker.
std::recursive_mutex g_Lock; // all connections share the dictionary

using Guard = std::scoped_lock<std::recursive_mutex>;

// Returns the word as dictionaries write it: without blanks around it, and with plain apostrophes.
std::u16string ToPlainWord(std::u16string_view word)
{
    // Control characters count as blanks too, so a carriage return at the end of a line in the
    // word file disappears.
    while (!word.empty() && word.front() <= u' ')
        word.remove_prefix(1);
    while (!word.empty() && word.back() <= u' ')
        word.remove_suffix(1);
    std::u16string plain(word);
    std::ranges::replace(plain, u'\u2019', u'\'');
    return plain;
}

bool IsSame(const C_StringU& first, const C_StringU& second)
{
    return first.CompareNoCase(second) == 0;
}

// Tries it with a new file, whose name no other file has.
bool IsFolderWritable(const fs::path& folder)
{
    // mkstemp writes the final name over the six X, so the string must be changeable, and unlink
    // below needs the changed name.
    std::string name = (folder / "testXXXXXX").string();
    const int file = mkstemp(name.data());
    if (file < 0)
        return false;
    close(file);
    unlink(name.c_str());
    return true;
}

// Takes the first folder that can be written to: the user's setting, the machine's setting, the
// installation, then a folder beside the settings that is created if needed. An empty path means
// that none was found.
fs::path ResolveDictionaryFolder()
{
    // SetDictionaryFolders turns an empty list into nullopt, so there is a first element.
    if (g_State.folders)
        return g_State.folders->front();
    for (const int32_t root : {kUserSettings, kMachineSettings}) {
        const C_StringU folder = RegReadStringValue(root, u"Dictionaries\\");
        if (!folder.IsEmpty() && IsFolderWritable(MapPath(folder.GetText())))
            return MapPath(folder.GetText());
    }
    const C_StringU installed = RegReadStringValue(kMachineSettings, u"Dir");
    if (!installed.IsEmpty()) {
        const fs::path folder = MapPath(installed.Concat(u"\\Dictionaries").GetText());
        if (IsFolderWritable(folder))
            return folder;
    }
    const fs::path own = fs::path(SettingsFolder()) / "Dictionaries";
    std::error_code error;
    fs::create_directories(own, error);
    return IsFolderWritable(own) ? own : fs::path();
}

// Returns the dictionary that the settings name, else that of the user's language, else any.
C_StringU ChooseDefault()
{
    C_StringU name = RegReadStringValue(kUserSettings, kDefaultSetting);
    if (name.IsEmpty())
        name = RegReadStringValue(kMachineSettings, kDefaultSetting);
    const char* language = std::getenv("LANG");
    // Keeps language and country: "de_DE.UTF-8" becomes "de_DE". Without the variable the text is
    // empty, and the loop below skips it.
    const std::string_view locale = language ? std::string_view(language).substr(0, 5) : std::string_view();
    const C_StringU wanted[] = {name, C_StringU(WideFromUtf8(locale)), u"en_US"};
    // The wishes form the outer loop, so a better wish wins over an earlier place in the list.
    for (const C_StringU& candidate : wanted) {
        for (const S_Dictionary& dictionary : g_State.dictionaries) {
            if (!candidate.IsEmpty() && IsSame(dictionary.name, candidate))
                return dictionary.name;
        }
    }
    return g_State.dictionaries.empty() ? C_StringU() : g_State.dictionaries.front().name;
}

void ScanOnce()
{
    if (!g_State.isScanned)
        ScanDictionaries();
}

// This mark stands in front of words with letters that the file's usual character set lacks.
const std::string kUtf8Mark = "\xEF\xBB\xBF";

// A dictionary's name becomes part of a file's name.
fs::path GetUserWordFile()
{
    const std::string name = Utf8FromWide(g_State.defaultName.GetView());
    // An empty path tells the callers that there is no file. A slash in the name would lead into
    // another folder.
    if (g_State.ownFolder.empty() || name.empty() || name.find_first_of("/\\") != std::string::npos)
        return {};
    return g_State.ownFolder / ("mydict_" + name + ".dic");
}

void LoadSpellChecker()
{
    // Must come before isLoadTried is set, since a scan unloads the checker and thereby resets
    // that flag.
    ScanOnce();
    if (std::exchange(g_State.isLoadTried, true) || !C_SpellLibrary::Get().IsThere())
        return;
    const auto found = std::ranges::find_if(
        g_State.dictionaries, [](const S_Dictionary& entry) { return IsSame(entry.name, g_State.defaultName); });
    if (found == g_State.dictionaries.end())
        return;
    const HCURSOR pointer = SetCursor(LoadCursor(0, IDC_WAIT));
    // The endings are appended as text, so a dot within the dictionary's name does no harm.
    g_State.speller = std::make_unique<C_QuarnSpell>(found->files.string() + ".aff", found->files.string() + ".dic");
    SetCursor(pointer);
    const fs::path file = GetUserWordFile();
    std::ifstream words(file);
    for (std::string line; std::getline(words, line);)
        g_State.userWords.insert(ToPlainWord(line.starts_with(kUtf8Mark) ? WideFromUtf8(line.substr(kUtf8Mark.size()))
                                                                         : WideFromAnsi(line)));
    std::error_code error;
    // The words also count as known if there is certainly no file yet. A file that exists but
    // can't be opened or read gives false, and SaveUserWords then leaves it alone.
    g_State.areUserWordsKnown = words.is_open() ? !words.bad() : !fs::exists(file, error) && !error;
}

// Few dictionaries list all words that an apostrophe joins, such as "geht's", so their parts may also be known.
bool IsKnown(std::u16string_view word)
{
    // Needs a loaded speller and a word from ToPlainWord, since just the plain apostrophe is
    // looked for below.
    if (g_State.userWords.contains(word) || g_State.speller->Check(word))
        return true;
    const size_t apostrophe = word.find(u'\'');
    // "geht's" is split into "geht" and "s"; a part of fewer than two letters passes. Further
    // apostrophes are handled by the recursion, which ends because the parts get shorter.
    const auto IsPartKnown = [](std::u16string_view part) { return part.size() < 2 || IsKnown(part); };
    return apostrophe != word.npos && IsPartKnown(word.substr(0, apostrophe)) &&
           IsPartKnown(word.substr(apostrophe + 1));
}

void SaveUserWords()
{
    const fs::path file = GetUserWordFile();
    if (file.empty() || g_State.userWords.empty())
        return;
    if (!g_State.areUserWordsKnown) // a new file would replace the words in the old one
        return DebugLogLine("The user's words could not be read: " + file.string());
    std::string words;
    // Rewrites the whole file, one word on each line. LoadSpellChecker tells the two encodings
    // apart by the mark, line by line.
    for (const std::u16string& word : g_State.userWords)
        words += (std::ranges::all_of(word, HasAnsi) ? AnsiFromWide(word) : kUtf8Mark + Utf8FromWide(word)) + '\n';
    if (!WriteRealFile(file.string(), words))
        DebugLogLine("The user's words could not be written: " + file.string());
}

} // namespace

void SetDictionaryFolders(std::vector<std::string> folders)
{
    const Guard guard(g_Lock);
    // Saves the user's words while ownFolder still names the former folder.
    UnloadSpellChecker();
    g_State.folders = folders.empty() ? std::nullopt : std::optional(std::move(folders));
    g_State.isScanned = false;
}

void ScanDictionaries()
{
    const Guard guard(g_Lock);
    // Has to come before ownFolder and defaultName change, because both make up the path under
    // which the words are saved.
    UnloadSpellChecker();
    g_State.isScanned = true;
    g_State.dictionaries.clear();
    g_State.ownFolder = ResolveDictionaryFolder();

    // The settings may give a file another name for the user.
    std::vector<std::pair<C_StringU, C_StringU>> names;
    for (const C_StringU& value : RegEnumProductValueNames(u"Dictionaries\\")) {
        constexpr std::u16string_view kPrefix = u"Lang_";
        // A value "Lang_Deutsch" with the content "de_DE" gives the pair "de_DE", "Deutsch". The
        // value must be longer than the prefix, or the name would be empty.
        if (value.GetLength() > static_cast<int32_t>(kPrefix.size()) && value.StartsWith(kPrefix.data()))
            names.emplace_back(RegReadStringValue(kMachineSettings, C_StringU(u"Dictionaries\\").Concat(value)),
                               C_StringU(value.GetView().substr(kPrefix.size())));
    }
    // The own folder comes first, so its dictionary is found before one of the same name in the
    // system's folder.
    std::vector<std::string> folders = {g_State.ownFolder.string(), kSystemFolder};
    if (g_State.folders)
        folders = *g_State.folders;
    for (const std::string& folder : folders) {
        std::error_code error;
        std::vector<fs::path> files;
        // With an error code, a folder that can't be opened has no entries instead of throwing.
        for (const fs::directory_entry& entry : fs::directory_iterator(folder, error)) {
            if (entry.path().extension() == ".aff" &&
                fs::exists(fs::path(entry.path()).replace_extension(".dic"), error))
                files.push_back(fs::path(entry.path()).replace_extension());
        }
        // A folder lists its files in no fixed order; sorting keeps the list, and the fallback to
        // its first entry, the same each time.
        std::ranges::sort(files);
        for (const fs::path& file : files) {
            const C_StringU base(WideFromUtf8(file.filename().string()));
            const auto named =
                std::ranges::find_if(names, [&](const auto& entry) { return IsSame(entry.first, base); });
            g_State.dictionaries.push_back({named == names.end() ? base : named->second, file});
        }
    }
    // Searches the list, so it must be complete by now.
    g_State.defaultName = ChooseDefault();
}

std::vector<C_StringU> ListDictionaryNames()
{
    const Guard guard(g_Lock);
    ScanOnce();
    std::vector<C_StringU> names;
    for (const S_Dictionary& dictionary : g_State.dictionaries)
        names.push_back(dictionary.name);
    return names;
}

// Has the same order as ListDictionaryNames, so equal indexes mean the same dictionary as long as
// no scan happens between the calls.
std::vector<C_StringU> ListDictionaryFiles()
{
    const Guard guard(g_Lock);
    ScanOnce();
    std::vector<C_StringU> names;
    for (const S_Dictionary& dictionary : g_State.dictionaries)
        names.emplace_back(WideFromUtf8(dictionary.files.filename().string()));
    return names;
}

std::string GetOwnDictionaryFolder()
{
    const Guard guard(g_Lock);
    ScanOnce();
    return g_State.ownFolder.string();
}

// The reference stays valid for the life of the thread, but its next call here overwrites the
// text.
const C_StringU& GetDefaultDictionary()
{
    thread_local C_StringU name; // a copy, since other threads may choose another dictionary meanwhile
    const Guard guard(g_Lock);
    ScanOnce();
    return name = g_State.defaultName;
}

bool SetDefaultDictionary(const C_StringU& name)
{
    const Guard guard(g_Lock);
    ScanOnce();
    // Keeps the loaded checker and writes no setting.
    if (IsSame(name, g_State.defaultName))
        return true;
    const auto found =
        std::ranges::find_if(g_State.dictionaries, [&](const S_Dictionary& entry) { return IsSame(entry.name, name); });
    if (found == g_State.dictionaries.end())
        return false;
    // The name may change only after this, since the words are saved in a file named after the
    // dictionary. The list stays untouched, so found remains valid.
    UnloadSpellChecker(); // the loaded checker has the words of the former language
    g_State.defaultName = found->name;
    RegWriteStringValue(kDefaultSetting, kUserSettings, found->name.GetText());
    return true;
}

void ShowNoDictionariesMessage()
{
    MessageBox(0, texts::kNoDictionaries.ForThread(), u"", MB_ICONERROR);
}

bool HasSpellChecker()
{
    const Guard guard(g_Lock);
    LoadSpellChecker();
    return g_State.speller != nullptr;
}

void UnloadSpellChecker()
{
    const Guard guard(g_Lock);
    // SaveUserWords needs the word set, so it runs before the sets are cleared.
    if (g_State.speller)
        SaveUserWords();
    g_State.userWords.clear();
    g_State.known.clear();
    g_State.speller.reset();
    g_State.isLoadTried = false;
}

bool IsWordCorrect(std::u16string_view word)
{
    constexpr size_t kMostKnown = 4096;
    const Guard guard(g_Lock);
    // Without a checker every word passes, so nothing is marked as a mistake.
    if (word.empty() || !HasSpellChecker())
        return true;
    // Starts afresh once more than 4096 results are stored, which keeps the memory bounded. This
    // must precede try_emplace, whose entry it would destroy.
    if (g_State.known.size() > kMostKnown)
        g_State.known.clear();
    // Looks up and inserts in one step; true is a placeholder until IsKnown has answered. IsKnown
    // doesn't touch this map, so the entry stays valid. The key is the word as given, which spares
    // known words the conversion.
    const auto [entry, isNew] = g_State.known.try_emplace(std::u16string(word), true);
    if (isNew)
        entry->second = IsKnown(ToPlainWord(word));
    return entry->second;
}

std::vector<std::u16string> SuggestWords(std::u16string_view word)
{
    const Guard guard(g_Lock);
    // IsWordCorrect also returns true without a checker, so speller is not null in the second
    // case.
    return IsWordCorrect(word) ? std::vector<std::u16string>() : g_State.speller->Suggest(ToPlainWord(word));
}

void AddUserWord(std::u16string_view word)
{
    const Guard guard(g_Lock);
    LoadSpellChecker(); // reads the words that were saved before
    g_State.userWords.insert(ToPlainWord(word));
    g_State.known.clear(); // other words may contain it
    SaveUserWords();       // at once, since the program may end without notice
}

} // namespace client
