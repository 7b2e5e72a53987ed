// The registry, resources, colours, metrics and monitors.
#include "platform/menu/menu.h"
#include "platform/system/errors.h"
#include "platform/system/registry.h"
#include "platform/system/resources.h"
#include "platform/system/system_values.h"
#include "platform/system/ui_text.h"

#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <map>
#include <unistd.h>

using namespace platform;

namespace {

// Each test runs with the registry in memory, and in a file.
class Registry : public testing::TestWithParam<bool>
{
protected:
    void SetUp() override
    {
        // The process number keeps test runs at the same time apart. Nothing here creates the
        // folder or the one below it; that is left to the registry.
        folder = "/tmp/registry-" + std::to_string(getpid());
        SetRegistryFile(GetParam() ? folder + "/below/registry" : "");
    }

    void TearDown() override
    {
        // The registry is shared by the whole process, so the next test would otherwise go on with
        // this file.
        SetRegistryFile("");
        std::filesystem::remove_all(folder);
    }

    std::string folder;
};

LONG SetText(HKEY key, const char16_t* name, const std::u16string& text)
{
    // The size counts bytes and includes the closing zero: "32" has 2 * 2 + 2 = 6.
    return RegSetValueEx(key, name, 0, REG_SZ, reinterpret_cast<const BYTE*>(text.c_str()),
                         static_cast<DWORD>(text.size() * 2 + 2));
}

// The caller has to close the key. A failure is reported here, so callers don't check again.
HKEY Make(HKEY key, const char16_t* path, DWORD access = KEY_WRITE)
{
    HKEY made = 0;
    EXPECT_EQ(RegCreateKeyEx(key, path, 0, nullptr, 0, access, nullptr, &made, nullptr), 0);
    return made;
}

} // namespace

TEST_P(Registry, KeysAndValues)
{
    const HKEY key = Make(HKEY_CURRENT_USER, u"Software\\Maker\\Product");
    // Quotes, a backslash, a line break and an umlaut are what a text file could most easily
    // spoil.
    EXPECT_EQ(SetText(key, u"Dir", u"C:\\Pröduct \"quoted\"\nline"), 0);
    EXPECT_EQ(SetText(key, nullptr, u"default"), 0);
    // The highest bit is set, so the number would come back wrong if it went through a signed
    // type.
    const DWORD number = 0xA0B0C0D0;
    EXPECT_EQ(RegSetValueEx(key, u"Count", 0, REG_DWORD, reinterpret_cast<const BYTE*>(&number), 4), 0);
    // key was opened before this and is used again below, so handles must stay valid when the file
    // is read anew.
    if (GetParam())
        SetRegistryFile(folder + "/below/registry"); // the file is read again

    // Neither case nor a backslash in front matters for finding a key or a value.
    EXPECT_EQ(RegistryText(HKEY_CURRENT_USER, u"\\software\\MAKER\\product", u"DIR"), u"C:\\Pröduct \"quoted\"\nline");
    EXPECT_EQ(RegistryText(HKEY_CURRENT_USER, u"Software\\Maker\\Product", u""), u"default");
    EXPECT_EQ(RegistryText(HKEY_CURRENT_USER, u"Software\\None", u"x", u"otherwise"), u"otherwise");
    EXPECT_EQ(RegistryNumber(HKEY_CURRENT_USER, u"Software\\Maker\\Product", u"Count", 5), number);
    // The value exists but holds text, so the fallback 5 is returned.
    EXPECT_EQ(RegistryNumber(HKEY_CURRENT_USER, u"Software\\Maker\\Product", u"Dir", 5), 5u);

    DWORD type = 0, size = 0;
    BYTE data[4];
    EXPECT_EQ(RegQueryValueEx(key, u"count", nullptr, &type, nullptr, &size), 0);
    // Both at once: REG_DWORD is 4 and the value has 4 bytes, so 4 * 10 + 4 = 44.
    EXPECT_EQ(type * 10 + size, 44u);
    // One byte too few. The call fails but leaves the size that is needed, so a caller can try
    // again.
    size = 3;
    EXPECT_EQ(RegQueryValueEx(key, u"Count", nullptr, nullptr, data, &size), static_cast<LONG>(ERROR_MORE_DATA));
    EXPECT_EQ(size, 4u);

    char16_t name[6];
    // "Dir" needs 4 characters with its closing zero, so 3 fail and 4 suffice. The length that
    // comes back is 3, without the zero.
    DWORD nameSize = 3;
    EXPECT_EQ(RegEnumValue(key, 0, name, &nameSize, nullptr, nullptr, nullptr, nullptr),
              static_cast<LONG>(ERROR_MORE_DATA));
    nameSize = 4;
    EXPECT_EQ(RegEnumValue(key, 0, name, &nameSize, nullptr, nullptr, nullptr, nullptr), 0);
    EXPECT_EQ(std::u16string(name, nameSize), u"Dir");
    // Dir, the default value and Count have the indexes 0 to 2, so 3 is the first one behind the
    // end.
    EXPECT_EQ(RegEnumValue(key, 3, name, &nameSize, nullptr, nullptr, nullptr, nullptr),
              static_cast<LONG>(ERROR_NO_MORE_ITEMS));
    EXPECT_EQ(RegDeleteValue(key, u"dir"), 0);
    EXPECT_EQ(RegDeleteValue(key, u"dir"), static_cast<LONG>(ERROR_FILE_NOT_FOUND));

    // A key with keys below it can't be deleted; Product has to go first.
    EXPECT_EQ(RegDeleteKey(HKEY_CURRENT_USER, u"Software\\Maker"), static_cast<LONG>(ERROR_ACCESS_DENIED));
    EXPECT_EQ(RegDeleteKey(HKEY_CURRENT_USER, u"Software\\Maker\\Product"), 0);
    // The handle is still open, but its key was deleted.
    EXPECT_EQ(SetText(key, u"x", u""), static_cast<LONG>(ERROR_FILE_NOT_FOUND));
    // Closing works even for a deleted key, but only once for each handle.
    EXPECT_EQ(RegCloseKey(key), 0);
    EXPECT_EQ(RegCloseKey(key), static_cast<LONG>(ERROR_INVALID_HANDLE));
}

TEST_P(Registry, ViewsOrderAndClosedKeys)
{
    // KEY_WOW64_32KEY leads to the 32-bit view, which lies below Wow6432Node. The key is therefore
    // found there by its full path, while opening Software\Maker without the flag finds nothing.
    const HKEY narrow = Make(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Maker", KEY_WRITE | KEY_WOW64_32KEY);
    SetText(narrow, u"Bits", u"32");
    EXPECT_EQ(RegistryText(HKEY_LOCAL_MACHINE, u"Software\\Wow6432Node\\Maker", u"Bits"), u"32");
    HKEY opened = 0;
    EXPECT_EQ(RegOpenKeyEx(HKEY_LOCAL_MACHINE, u"Software\\Maker", 0, KEY_READ, &opened),
              static_cast<LONG>(ERROR_FILE_NOT_FOUND));
    EXPECT_EQ(RegOpenKeyEx(HKEY_LOCAL_MACHINE, u"Software\\Maker", 0, KEY_READ | KEY_WOW64_32KEY, &opened), 0);
    RegCloseKey(opened);
    RegCloseKey(narrow);

    const HKEY parent = Make(HKEY_CLASSES_ROOT, u"Order");
    // These names are in no alphabetical order, so the check below shows that keys are listed as
    // they were created.
    for (const char16_t* name : {u"zeta", u"Alpha", u"mid"})
        RegCloseKey(Make(parent, name));
    std::u16string names;
    char16_t name[20];
    for (DWORD i = 0; RegEnumKey(parent, i, name, 20) == 0; ++i)
        names += std::u16string(name) + u" ";
    EXPECT_EQ(names, u"zeta Alpha mid ");
    RegCloseKey(parent);

    // The protection also covers what is below Order: no key can be made or deleted there.
    SetRegistryReadOnly(HKEY_CLASSES_ROOT, u"Order", true);
    EXPECT_EQ(RegCreateKeyEx(HKEY_CLASSES_ROOT, u"Order\\new", 0, nullptr, 0, KEY_WRITE, nullptr, &opened, nullptr),
              static_cast<LONG>(ERROR_ACCESS_DENIED));
    EXPECT_EQ(RegDeleteKey(HKEY_CLASSES_ROOT, u"Order\\mid"), static_cast<LONG>(ERROR_ACCESS_DENIED));
    // Creating a key that exists only opens it, and with KEY_READ that is allowed while the key is
    // protected.
    RegCloseKey(Make(HKEY_CLASSES_ROOT, u"Order\\mid", KEY_READ));
    // Must be lifted here, since the deletion below has to succeed.
    SetRegistryReadOnly(HKEY_CLASSES_ROOT, u"Order", false);
    EXPECT_EQ(RegDeleteKey(HKEY_CLASSES_ROOT, u"Order\\mid"), 0);
}

TEST_P(Registry, LimitsTheDepthOfKeys)
{
    std::u16string path = u"Software";
    // Gives 100,000 levels in a path of 200,008 characters. Code that walks the keys by recursion
    // could run out of stack at such a depth. The test asks for a refusal, not for a certain
    // error.
    for (int i = 0; i < 100'000; ++i)
        path += u"\\a";
    HKEY key = 0;
    EXPECT_NE(RegCreateKeyEx(HKEY_CURRENT_USER, path.c_str(), 0, nullptr, 0, KEY_WRITE, nullptr, &key, nullptr), 0);
}

// The place is found once, so the test runs in a process that has not looked for it yet.
TEST(RegistryFile, IsInTheFolderForTheUsersSettings)
{
    // This style starts the test program anew for the child instead of only forking it, so the
    // child has not inherited a place that was found before.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const std::string folder = testing::TempDir() + "settings-" + std::to_string(getpid());
    const auto write = [&] {
        // Set in the child only, so the environment of the other tests stays as it was.
        setenv("XDG_CONFIG_HOME", folder.c_str(), 1);
        RegCloseKey(Make(HKEY_CURRENT_USER, u"Software"));
        const bool isThere = std::filesystem::exists(folder + "/platform/registry");
        std::filesystem::remove_all(folder);
        // _exit ends the child at once, without exit handlers. The exit code is the way the result
        // gets back to the parent.
        _exit(isThere ? 0 : 1);
    };
    EXPECT_EXIT(write(), testing::ExitedWithCode(0), "");
}

// If the file can't be read, because of missing rights or a bad disk, it must not be overwritten: the user would lose
// all settings.
TEST(RegistryFile, IsNotReplacedWhileItCannotBeRead)
{
    const std::string file = "/tmp/registry-" + std::to_string(getpid());
    std::filesystem::create_symlink("/proc/self/mem", file); // opens, and fails to read
    SetRegistryFile(file);
    EXPECT_EQ(RegistryText(HKEY_CURRENT_USER, u"Software", u"Dir", u"otherwise"), u"otherwise");
    HKEY key = 0;
    // The key must not be created in an empty registry instead, as storing that would replace the
    // file.
    EXPECT_NE(RegCreateKeyEx(HKEY_CURRENT_USER, u"Software", 0, nullptr, 0, KEY_WRITE, nullptr, &key, nullptr), 0);
    EXPECT_TRUE(std::filesystem::is_symlink(file));
    // A file that is missing is a different case from one that can't be read: now a new one may be
    // written, without another call of SetRegistryFile.
    std::filesystem::remove(file);
    RegCloseKey(Make(HKEY_CURRENT_USER, u"Software"));
    EXPECT_TRUE(std::filesystem::is_regular_file(file));
    SetRegistryFile("");
    std::filesystem::remove(file);
}

// Runs each TEST_P twice and names the runs, as in Store/Registry.KeysAndValues/InAFile.
INSTANTIATE_TEST_SUITE_P(Store, Registry, testing::Bool(),
                         [](const auto& info) { return info.param ? "InAFile" : "InMemory"; });

TEST(Resources, TheThreadsLanguageChoosesTheText)
{
    constexpr UiText kFile{u"File", u"Datei", u"Fichier", u"File", u"Archivo"};
    const struct
    {
        LANGID language;
        const char16_t* text;
        // The shortcut as it should appear in the menu, translated from Ctrl+Del.
        const char16_t* key;
    } kLanguages[] = {{0x807, u"Datei", u"Strg+Entf"},
                      {LANG_FRENCH, u"Fichier", u"Ctrl+Suppr"},
                      {LANG_SPANISH, u"Archivo", u"Ctrl+Supr"},
                      {0x13, u"File", u"Ctrl+Del"},
                      {LANG_ENGLISH, u"File", u"Ctrl+Del"}};
    for (const auto& [language, text, key] : kLanguages) {
        // The low ten bits of a LANGID are the language and the rest is the country: 0x807 & 0x3FF
        // = 7, which is German.
        SetThreadUILanguage(language);
        EXPECT_EQ(std::u16string(kFile.ForThread()), text) << "0x807 has a country, 0x13 no texts";
        EXPECT_EQ(MenuCaption(kFile, u"Ctrl+Del"), std::u16string(text) + u"\t" + key) << "as on the keyboard";
    }
    for (const auto& [locale, language] :
         std::initializer_list<std::pair<const char*, LANGID>>{{"de_AT.UTF-8", LANG_GERMAN},
                                                               {"en_US.UTF-8", 0x409},
                                                               {"en_GB", LANG_ENGLISH},
                                                               {"C", LANG_ENGLISH},
                                                               {"fr", LANG_FRENCH},
                                                               {"pl_PL.UTF-8", LANG_NEUTRAL}})
        EXPECT_EQ(GetLocaleLanguage(locale), language) << locale;
    const char* const names[] = {"LANG", "LC_MESSAGES", "LC_ALL"}; // the later ones decide
    // Holds only the variables that were set, so that the others are unset again at the end
    // instead of becoming empty.
    std::map<std::string, std::string> former;
    for (const char* name : names)
        if (const char* value = getenv(name))
            former[name] = value;
    for (const char* name : names)
        unsetenv(name);
    constexpr std::pair<const char*, LANGID> kSet[] = {
        {"de_DE", LANG_GERMAN}, {"fr_FR", LANG_FRENCH}, {"it", LANG_ITALIAN}};
    // The variables set in earlier rounds stay, so each round shows that the new one wins over
    // those before it.
    for (size_t i = 0; i < 3; ++i) {
        setenv(names[i], kSet[i].first, 1);
        EXPECT_EQ(GetLocaleLanguage({}), kSet[i].second) << names[i];
    }
    for (const char* name : names)
        former.contains(name) ? setenv(name, former[name].c_str(), 1) : unsetenv(name);

    ClearResources();
    // Static, as the registered resource refers to this very array: the check below compares
    // addresses, not content.
    static constexpr std::byte icon[] = {std::byte{1}};
    RegisterResource(ResourceKind::Icon, 7, icon);
    EXPECT_EQ(FindResource(ResourceKind::Icon, 7).data(), icon);
    // Kind and number together name a resource, so the icon 7 is not found as a cursor.
    EXPECT_TRUE(FindResource(ResourceKind::Cursor, 7).empty());
    ClearResources();
}

TEST(SystemValues, FixedAndSettable)
{
    // Colours and monitors are shared by the process, so the test starts from the fixed values and
    // restores them at the end.
    ResetSystemValues();
    EXPECT_EQ(GetSysColor(COLOR_ACTIVECAPTION), RGB(0x3F, 0x76, 0xAE));
    EXPECT_EQ(GetSysColor(13), RGB(0x2B, 0x76, 0xC4));
    // Unknown indexes give 0 instead of an error; the metric 4711 below does the same.
    EXPECT_EQ(GetSysColor(1000), 0u);
    // Width and height in one number: 1920 * 10,000 + 1080 = 19,201,080.
    EXPECT_EQ(GetSystemMetrics(0) * 10'000 + GetSystemMetrics(1), 19'201'080);
    EXPECT_EQ(GetSystemMetrics(SM_CXVSCROLL), 17);
    EXPECT_EQ(GetSystemMetrics(4711), 0);

    NONCLIENTMETRICS metrics;
    EXPECT_TRUE(SystemParametersInfo(SPI_GETNONCLIENTMETRICS, 504, &metrics, 0));
    EXPECT_EQ(std::u16string(metrics.lfMessageFont.lfFaceName), u"Tahoma");
    // A negative height is that of the characters, without the space above them.
    EXPECT_EQ(metrics.lfMessageFont.lfHeight, -12);
    RECT work;
    SystemParametersInfo(SPI_GETWORKAREA, 0, &work, 0);
    EXPECT_EQ(work, (RECT{0, 0, 1920, 1040}));

    // The second monitor is to the left of the first, so its x runs from -1280 to 0 and the
    // virtual screen starts at -1280.
    SetMonitors({{{0, 0, 1920, 1080}, {0, 0, 1920, 1040}}, {{-1280, 0, 0, 1024}, {-1280, 0, 0, 1000}}});
    EXPECT_EQ(GetSystemMetrics(SM_CMONITORS), 2);
    EXPECT_EQ(GetSystemMetrics(SM_XVIRTUALSCREEN), -1280);
    const HMONITOR left = MonitorFromPoint({-5, 5}, MONITOR_DEFAULTTONULL);
    MONITORINFO information;
    EXPECT_TRUE(GetMonitorInfo(left, &information));
    EXPECT_EQ(information.rcWork, (RECT{-1280, 0, 0, 1000}));
    // The point is on neither monitor. It is 720 to the side of the left one and about 3976 below
    // it, but 2000 and 3920 from the other, so the left one is nearer.
    EXPECT_EQ(MonitorFromPoint({-2000, 5000}, MONITOR_DEFAULTTONEAREST), left);
    EXPECT_EQ(MonitorFromPoint({-2000, 5000}, MONITOR_DEFAULTTONULL), 0u);
    ResetSystemValues();
}
