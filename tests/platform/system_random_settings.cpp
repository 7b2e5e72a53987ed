// Random operations on the registry, in memory and in a file, and files that were damaged. What is stored and read is
// the same as in an earlier run.
#include "chance.h"

#include "platform/system/registry.h"
#include "platform/system/text.h"
#include "platform/system/whole_file.h"
#include "tests/outcomes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <unistd.h>

namespace platform {
namespace {

constexpr const char* kSettingsOutcomes = "platform/system_outcomes.txt";

// The operations must draw the same dice with a file as without one, because the two stories are
// compared. So neither the file's name nor its use may reach mDice or mStory. Keys are drawn from
// mOpen, which makes the results of earlier calls steer the later ones.
class Settings
{
public:
    // With a file, the registry is read anew now and then.
    Settings(uint32_t seed, std::string file)
        : mDice(seed)
        , mFile(std::move(file))
    {
        SetRegistryFile(mFile);
    }
    ~Settings()
    {
        for (const HKEY key : mOpen)
            RegCloseKey(key);
        SetRegistryFile("");
    }
    Settings(const Settings&) = delete;
    Settings& operator=(const Settings&) = delete;

    std::string Run(int steps)
    {
        // Repeated entries are weights: Set has three of the 13, Make and Ask have two each.
        static constexpr void (Settings::*kOperations[])() = {
            &Settings::Make,  &Settings::Make, &Settings::Open,   &Settings::Set,  &Settings::Set,
            &Settings::Set,   &Settings::Ask,  &Settings::Ask,    &Settings::List, &Settings::Delete,
            &Settings::Close, &Settings::Read, &Settings::Protect};
        for (int i = 0; i < steps; ++i) {
            (this->*mDice.Pick(kOperations))();
            mStory << '\n';
            // Happens after steps 0, 10, 20 and so on, ten times in 100 steps. The handles in
            // mOpen are used on afterwards, so they have to survive it.
            if (i % 10 == 0 && !mFile.empty())
                SetRegistryFile(mFile);
        }
        // Protect may have left this key read-only, which would spoil the run of the next Settings
        // in this process.
        SetRegistryReadOnly(HKEY_CURRENT_USER, u"Software\\One", false);
        return mStory.str();
    }

private:
    HKEY Key()
    {
        if (!mOpen.empty() && !mDice.OneIn(3))
            return mDice.Pick(mOpen);
        // HKEY{5} is a bare number that no call returned, to see how a wrong handle is answered.
        return mDice.Pick({HKEY_CURRENT_USER, HKEY_LOCAL_MACHINE, HKEY_CLASSES_ROOT, HKEY{5}});
    }
    const WCHAR* Path()
    {
        // The same keys come in different case and with extra backslashes. A line break and
        // letters beyond ASCII test what the file has to keep.
        return mDice.Pick({u"Software", u"SOFTWARE\\One", u"software\\two", u"\\One\\\\", u"two\\Größe", u"", u"a\nb",
                           u"Software\\Wow6432Node"});
    }
    const WCHAR* Name() { return mDice.Pick({u"Size", u"SIZE", u"Place \"quoted\"\\", u"", u"ü\r\n"}); }
    DWORD Access() { return mDice.Pick({KEY_READ, KEY_WRITE, KEY_ALL_ACCESS | KEY_WOW64_32KEY}); }
    void Keep(LONG error, HKEY key)
    {
        mStory << error << ' ' << (key != 0);
        // A failed call adds nothing to mOpen, so Key() gives out only what was opened, or one of
        // its fixed values.
        if (error == 0)
            mOpen.push_back(key);
    }

    void Make()
    {
        HKEY result = 0;
        // Still 9 in the story if the call doesn't set it; the real values are 1 for a new key and
        // 2 for an existing one.
        DWORD disposition = 9;
        const HKEY key = Key();
        const WCHAR* const path = Path();
        const LONG error = RegCreateKeyEx(key, path, 0, nullptr, 0, Access(), nullptr, &result, &disposition);
        mStory << "make " << Utf8FromWide(path) << disposition << ' ';
        Keep(error, result);
    }
    void Open()
    {
        HKEY result = 0;
        const HKEY key = Key();
        const WCHAR* const path = Path();
        const LONG error = RegOpenKeyEx(key, path, 0, Access(), &result);
        mStory << "open " << Utf8FromWide(path) << ' ';
        Keep(error, result);
    }
    void Close()
    {
        if (mOpen.empty())
            return;
        // Takes the oldest handle without a draw, and removes it below so that it isn't closed a
        // second time.
        mStory << "close " << RegCloseKey(mOpen.front());
        mOpen.erase(mOpen.begin());
    }
    void Set()
    {
        // Eight units with the closing zero, so 16 bytes. A zero in the middle and a lone
        // surrogate at the end are data that careless text handling would cut or change.
        static constexpr char16_t kText[] = u"Ä\\\"\n\0x\xD800";
        const HKEY key = Key();
        const WCHAR* const name = Name();
        const DWORD type = mDice.Pick({REG_SZ, REG_SZ, REG_EXPAND_SZ, REG_BINARY, REG_DWORD, REG_QWORD});
        const DWORD size = type == REG_DWORD ? 4 : static_cast<DWORD>(mDice.UpTo(17));
        // The start moves by 0 or 1 unit, which is 2 bytes, so at most 14 bytes may be read: 2 +
        // 14 = 16, the whole of kText. The story tells the size that was drawn, which can be 16.
        // Odd sizes cut a character in half.
        mStory << "set " << type << ' ' << size << ' '
               << RegSetValueEx(key, name, 0, type, reinterpret_cast<const BYTE*>(kText + mDice.UpTo(2)),
                                std::min<DWORD>(size, 14));
    }
    void Ask()
    {
        BYTE data[20] = {};
        DWORD type = 99, size = static_cast<DWORD>(mDice.UpTo(20));
        const HKEY key = Key();
        const WCHAR* const name = Name();
        // Without a buffer, the call is a question for type and size alone.
        const bool hasRoom = !mDice.OneIn(4);
        // Operands of << are evaluated from left to right since C++17, so type and size are told
        // as the call left them.
        mStory << "ask " << RegQueryValueEx(key, name, nullptr, &type, hasRoom ? data : nullptr, &size) << ' ' << type
               << ' ' << size;
        for (const BYTE byte : data)
            mStory << ' ' << int{byte};
    }
    void List()
    {
        const HKEY key = Key();
        // Goes on to index 5 even if there are fewer items, so the errors behind the last one are
        // told too.
        for (DWORD i = 0; i < 6; ++i) {
            WCHAR name[20] = {}, value[20] = {};
            BYTE data[20] = {};
            // Lengths from 3 up make some buffers too short for the names; none is longer than the
            // 20 characters that exist.
            DWORD length = static_cast<DWORD>(mDice.Between(3, 20)), room = length, type = 99, size = 20, classSize = 5;
            FILETIME written;
            mStory << RegEnumKeyEx(key, i, name, &length, nullptr, nullptr, &classSize, &written) << Utf8FromWide(name)
                   << length << ' ' << RegEnumValue(key, i, value, &room, nullptr, &type, data, &size)
                   << Utf8FromWide(value) << room << ' ' << type << ' ' << size << int{data[0]} << '|';
        }
    }
    void Delete()
    {
        const HKEY key = Key();
        if (mDice.OneIn(2))
            mStory << "delete key " << RegDeleteKey(key, Path());
        else
            mStory << "delete value " << RegDeleteValue(key, Name());
    }
    void Read()
    {
        const WCHAR *const path = Path(), *const name = Name();
        mStory << "read " << Utf8FromWide(RegistryText(HKEY_CURRENT_USER, path, name, u"none")) << ' '
               << RegistryNumber(HKEY_CURRENT_USER, path, name, 77);
    }
    // Lifts the protection twice as often as it sets it, so that most changes can still succeed.
    void Protect() { SetRegistryReadOnly(HKEY_CURRENT_USER, u"Software\\One", mDice.OneIn(3)); }

    Chance mDice;
    std::string mFile;
    std::vector<HKEY> mOpen;
    std::ostringstream mStory;
};

// Lists a key with everything below it.
void TellKey(HKEY key, std::ostream& story)
{
    WCHAR name[300];
    // The call replaces length with that of the name it found. Without the reset to 300, a longer
    // name after a short one would fail and end the loop early.
    for (DWORD i = 0, length = 300, type = 0;
         RegEnumValue(key, i, name, &length, nullptr, &type, nullptr, nullptr) == 0; ++i, length = 300) {
        // Cleared for each value because the digest covers all 40 bytes, including those behind a
        // short value.
        BYTE data[40] = {};
        DWORD size = sizeof data;
        RegQueryValueEx(key, name, nullptr, nullptr, data, &size);
        story << Utf8FromWide(name) << ' ' << type << ' ' << size << ' ' << DigestOf(data, sizeof data) << '\n';
    }
    for (DWORD i = 0; RegEnumKey(key, i, name, 300) == 0; ++i) {
        HKEY child = 0;
        RegOpenKeyEx(key, name, 0, KEY_READ, &child);
        story << '(' << Utf8FromWide(name) << '\n';
        TellKey(child, story);
        story << ")\n";
        // The child stays open until everything below it was told, as the recursion lists through
        // this handle.
        RegCloseKey(child);
    }
}

// A key or a value. Some are not as they should be.
std::string MakeLine(Chance& dice)
{
    if (dice.OneIn(4))
        return dice.Pick({"[HKEY_CURRENT_USER\\Software\\One]", "[HKEY_CURRENT_USER\\software]", "[]", "[x]",
                          "[HKEY_CURRENT_USER\\Software\\Two"});
    // Name, type and data are drawn apart, so good and broken pieces mix: "Size" 4 0a0B0c0D looks
    // whole, while "open has no closing quote.
    std::string line = dice.Pick({"\"Size\"", "\"a\\\"\\n\\r\\b\"", "\"\"", "\"open", "Size", "\"end\\"});
    line += dice.Pick({" 1 ", " 4 ", " 3 ", " 2", "1 ", " "});
    return line + dice.Pick({"\"text\"", "\"te\\", "\"\"", "", "0a0B0c0D", "12345", "xy"});
}

// The user, or a full disk, may have spoiled the file.
TEST(RandomSettings, AreReadFromDamagedFiles)
{
    const std::string file = testing::TempDir() + "damaged-registry-" + std::to_string(getpid());
    Chance dice(5);
    std::ostringstream story;
    for (int i = 0; i < 150; ++i) {
        // The first line is a good key, so that the values after it have a place to belong to.
        std::string text = "[HKEY_CURRENT_USER\\Software]\n";
        for (int count = dice.UpTo(12); count > 0; --count)
            text += MakeLine(dice) + '\n';
        // The stream is a temporary that ends with this statement, so the text is in the file
        // before the registry reads it.
        std::ofstream(file) << text;
        SetRegistryFile(file);
        story << text << "\n=\n";
        TellKey(HKEY_CURRENT_USER, story);
    }
    SetRegistryFile("");
    std::filesystem::remove(file);
    ExpectOutcome(kSettingsOutcomes, "damaged settings", story.str());
}

TEST(RandomSettings, AreTheSameInMemoryAndInAFile)
{
    std::string folder = "/tmp/random-registry-XXXXXX";
    ASSERT_TRUE(mkdtemp(folder.data()));
    for (uint32_t seed = 0; seed < 60; ++seed) {
        const std::string name = "settings " + std::to_string(seed), file = folder + "/below/" + std::to_string(seed);
        const std::string outcome = Settings(seed, "").Run(100);
        ExpectOutcome(kSettingsOutcomes, name, outcome);
        // Seeds 0, 5, 10 up to 55 run a second time, 12 of the 60.
        if (seed % 5 != 0) // files are written slowly
            continue;
        // A new Settings with the same seed draws the same steps, so a difference can only come
        // from storing and reading the file.
        EXPECT_EQ(Settings(seed, file).Run(100), outcome) << seed;
        ExpectOutcome(kSettingsOutcomes, name + " in the file", RealFileContent(file));
    }
    std::filesystem::remove_all(folder);
}

} // namespace
} // namespace platform
