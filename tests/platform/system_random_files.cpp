// Random operations on the files of a small disk, and on the registry. What they return, the errors they leave and what
// is stored in the end are the same as in an earlier run.
#include "chance.h"

#include "platform/system/clock.h"
#include "platform/system/files.h"
#include "platform/system/registry.h"
#include "platform/system/shared_memory.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"
#include "platform/system/whole_file.h"
#include "tests/outcomes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <map>
#include <sstream>
#include <sys/stat.h>

namespace platform {
namespace {

constexpr const char* kFile = "platform/system_outcomes.txt";

// --- Files ----------------------------------------------------------------------------------------------------------

constexpr const char16_t* kPaths[] = {
    u"X:\\a.txt",     u"x:\\A.TXT",          u"X:\\b.bin",   u"X:\\Sub",      u"X:\\sub\\c.txt", u"X:\\SUB/c2",
    u"X:\\Sub\\Deep", u"X:\\sub\\deep\\d",   u"X:\\none\\e", u"X:\\a.txt\\f", u"X:\\Übung",      u"X:\\übung",
    u"Q:\\a",         u"X:\\sub\\..\\a.txt", u"X:\\b.BIN",
};
constexpr const char16_t* kPatterns[] = {u"X:\\*",       u"X:\\*.t?t",   u"X:\\sub\\*.*",
                                         u"X:\\SUB\\C*", u"X:\\none\\*", u"X:\\a.txt"};
constexpr DWORD kAccess[] = {0, GENERIC_READ, GENERIC_WRITE, GENERIC_READ | GENERIC_WRITE};

class Disk
{
public:
    explicit Disk(uint32_t seed)
        : mDice(seed)
    {
        std::string pattern = "/tmp/random-files-XXXXXX";
        mRoot = mkdtemp(pattern.data());
        SetDrive('X', mRoot);
    }
    ~Disk()
    {
        SetDrive('X', "");
        std::filesystem::remove_all(mRoot);
    }
    Disk(const Disk&) = delete;
    Disk& operator=(const Disk&) = delete;

    std::string Run(int steps)
    {
        static constexpr void (Disk::*kOperations[])() = {
            &Disk::Open,       &Disk::Open,         &Disk::Open,   &Disk::Open, &Disk::Read,   &Disk::Read,
            &Disk::Write,      &Disk::Write,        &Disk::Write,  &Disk::Seek, &Disk::Seek,   &Disk::Cut,
            &Disk::Close,      &Disk::Close,        &Disk::Copy,   &Disk::Move, &Disk::Delete, &Disk::MakeFolder,
            &Disk::MakeFolder, &Disk::RemoveFolder, &Disk::Ask,    &Disk::Find, &Disk::Stream, &Disk::Stream,
            &Disk::Name,       &Disk::Map,          &Disk::Replace};
        for (int i = 0; i < steps; ++i) {
            SetLastError(0);
            (this->*mDice.Pick(kOperations))();
            mStory << " error " << GetLastError() << '\n';
        }
        for (const HANDLE file : mOpen)
            CloseHandle(file);
        TellContent();
        return mStory.str();
    }

private:
    const WCHAR* Path()
    {
        const WCHAR* const path = mDice.Pick(kPaths);
        mStory << ' ' << Utf8FromWide(path);
        return path;
    }
    HANDLE File() { return mOpen.empty() || mDice.OneIn(20) ? 0 : mDice.Pick(mOpen); }
    std::string Bytes()
    {
        std::string bytes;
        for (int i = mDice.UpTo(12); i > 0; --i)
            bytes += mDice.Pick({'a', 'b', '\n', '\r', '\xFC'});
        return bytes;
    }
    void Tell(const char* what, int64_t result) { mStory << ' ' << what << ' ' << result; }
    void TellBytes(std::string_view bytes)
    {
        for (const char byte : bytes)
            mStory << Format("%02hhx", byte);
    }

    void Open()
    {
        const WCHAR* const path = Path();
        const DWORD access = mDice.Pick(kAccess), share = static_cast<DWORD>(mDice.OneIn(2) ? 7 : mDice.UpTo(8));
        const auto disposition = static_cast<DWORD>(mDice.Between(0, 6));
        const DWORD attributes = mDice.Pick(
            {FILE_ATTRIBUTE_NORMAL, FILE_ATTRIBUTE_NORMAL, FILE_ATTRIBUTE_READONLY, FILE_FLAG_DELETE_ON_CLOSE});
        const HANDLE file = CreateFile(path, access, share, nullptr, disposition, attributes);
        mStory << std::hex << ' ' << access << std::dec << ' ' << share << ' ' << disposition;
        Tell("open", file != INVALID_HANDLE_VALUE);
        if (file != INVALID_HANDLE_VALUE)
            mOpen.push_back(file);
    }
    void Close()
    {
        if (mOpen.empty())
            return;
        const auto file = mOpen.begin() + mDice.UpTo(static_cast<int>(mOpen.size()));
        Tell("close", CloseHandle(*file));
        mOpen.erase(file);
    }
    void Read()
    {
        char buffer[20] = {};
        DWORD done = 99;
        OVERLAPPED place;
        place.Offset = static_cast<DWORD>(mDice.UpTo(20));
        const HANDLE file = File();
        const auto size = static_cast<DWORD>(mDice.UpTo(20));
        Tell("read", ReadFile(file, buffer, size, &done, mDice.OneIn(3) ? &place : nullptr));
        Tell("bytes", done);
        TellBytes({buffer, 20});
    }
    void Write()
    {
        DWORD done = 99;
        OVERLAPPED place;
        place.Offset = static_cast<DWORD>(mDice.UpTo(20));
        const HANDLE file = File();
        const std::string bytes = Bytes();
        Tell("write",
             WriteFile(file, bytes.data(), static_cast<DWORD>(bytes.size()), &done, mDice.OneIn(3) ? &place : nullptr));
        Tell("bytes", done);
    }
    void Seek()
    {
        LONGLONG position = -9, size = -9;
        const HANDLE file = File();
        const int distance = mDice.Between(-6, 12);
        Tell("seek", SetFilePointerEx(file, distance, &position, static_cast<DWORD>(mDice.UpTo(4))));
        Tell("to", position);
        Tell("size", GetFileSizeEx(file, &size));
        Tell("=", size);
    }
    void Cut()
    {
        const HANDLE file = File();
        Tell("cut", SetEndOfFile(file));
        Tell("flush", FlushFileBuffers(file));
    }
    void Copy()
    {
        const WCHAR *const from = Path(), *const to = Path();
        Tell("copy", CopyFile(from, to, mDice.OneIn(2)));
    }
    void Move()
    {
        const WCHAR *const from = Path(), *const to = Path();
        Tell("move", MoveFile(from, to));
    }
    void Delete() { Tell("delete", DeleteFile(Path())); }
    void MakeFolder() { Tell("make", CreateDirectory(Path())); }
    void RemoveFolder() { Tell("remove", RemoveDirectory(Path())); }
    void Ask()
    {
        const WCHAR* const path = Path();
        FILE_ATTRIBUTE_DATA data;
        Tell("attributes", GetFileAttributes(path));
        Tell("data", GetFileAttributesEx(path, 0, &data));
        Tell("size", data.nFileSizeLow);
    }
    void Find()
    {
        FIND_DATA data;
        const WCHAR* const pattern = mDice.Pick(kPatterns);
        const HANDLE search = FindFirstFile(pattern, &data);
        mStory << " find " << Utf8FromWide(pattern);
        if (search == INVALID_HANDLE_VALUE)
            return;
        do {
            mStory << ' ' << Utf8FromWide(data.cFileName);
            Tell("", data.dwFileAttributes);
            Tell("", data.nFileSizeLow);
        } while (FindNextFile(search, &data));
        Tell("end", FindClose(search));
    }
    void Stream()
    {
        const char* const mode = mDice.Pick({"r", "w", "a", "rb", "wb", "ab", "r+", "w+", "a+", "rt", "r+b", "x", ""});
        std::FILE* const file = OpenStream(Path(), mode);
        Tell(mode, file != nullptr);
        if (!file)
            return;
        char buffer[8] = {};
        for (int i = mDice.UpTo(6); i > 0; --i) {
            if (mDice.OneIn(2)) {
                Tell("got", static_cast<int64_t>(fread(buffer, 1, static_cast<size_t>(mDice.Between(1, 8)), file)));
                TellBytes({buffer, 8});
                fseek(file, 0, SEEK_CUR); // the standard asks for it between reading and writing
            } else {
                Tell("put", fputs(Bytes().c_str(), file) >= 0);
                fseek(file, 0, mDice.OneIn(2) ? SEEK_SET : SEEK_END);
            }
        }
        Tell("closed", fclose(file));
    }
    // Names are told without the folder of this test.
    void TellName(std::string name)
    {
        if (const size_t place = name.find(mRoot); place != name.npos)
            name.replace(place, mRoot.size(), "ROOT");
        mStory << ' ' << name;
    }
    void Name()
    {
        static constexpr const char16_t* kParts[] = {u"X:",  u"\\",  u"/",     u"..",  u".",
                                                     u"sub", u"SUB", u"a.txt", u"\\\\"};
        std::u16string path = u"X:";
        for (int i = mDice.UpTo(7); i > 0; --i)
            path += mDice.Pick(kParts);
        mStory << Utf8FromWide(path);
        TellName(MapPath(path));
        TellName(MapNewPath(path));
        mStory << ' ' << Utf8FromWide(UnmapPath(MapPath(path)));
        WCHAR full[MAX_PATH] = {};
        WCHAR* part = nullptr;
        Tell("full", GetFullPathName(path.c_str(), static_cast<DWORD>(mDice.Between(3, 30)), full, &part));
        mStory << Utf8FromWide(full) << '|' << (part ? Utf8FromWide(part) : "none");
        for (const std::string& one : SplitPath(path, mDice.OneIn(2)))
            mStory << '|' << one;
        Tell("drive", GetDriveType(path.c_str()));
    }
    void Map()
    {
        const HANDLE file = File();
        const DWORD protection = mDice.Pick({PAGE_READONLY, PAGE_READWRITE});
        const HANDLE mapping =
            CreateFileMapping(file, nullptr, protection, 0, static_cast<DWORD>(mDice.UpTo(2) * 30), nullptr);
        Tell("mapping", mapping != 0);
        LONGLONG size = 0;
        GetFileSizeEx(file, &size);
        void* const view =
            MapViewOfFile(mapping, protection == PAGE_READONLY ? FILE_MAP_READ : FILE_MAP_WRITE, 0, 0, 0);
        Tell("view", view != nullptr);
        if (view && size > 0)
            TellBytes({static_cast<char*>(view), static_cast<size_t>(size)});
        if (view && size > 0 && protection == PAGE_READWRITE)
            *static_cast<char*>(view) = 'm';
        Tell("unmap", UnmapViewOfFile(view));
        CloseHandle(mapping);
    }
    void Replace()
    {
        const std::string path = MapPath(Path());
        std::string content = "before";
        Tell("whole", WriteRealFile(path, Bytes(), 0640));
        Tell("again", ReadRealFile(path, content));
        TellBytes(content);
    }

    void TellContent()
    {
        std::map<std::string, std::string> entries;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(mRoot)) {
            const std::string name = entry.path().string();
            struct stat data = {};
            lstat(name.c_str(), &data);
            entries[name.substr(mRoot.size())] = Format("%o ", data.st_mode) + RealFileContent(name);
        }
        for (const auto& [name, content] : entries) {
            mStory << name << ' ';
            TellBytes(content);
            mStory << '\n';
        }
    }

    Chance mDice;
    std::string mRoot;
    std::vector<HANDLE> mOpen;
    std::ostringstream mStory;
};

TEST(RandomFiles, HoldTheSame)
{
    const mode_t former = umask(022);
    for (uint32_t seed = 0; seed < 60; ++seed)
        ExpectOutcome(kFile, "files " + std::to_string(seed), Disk(seed).Run(80));
    umask(former);
}

// --- The registry ---------------------------------------------------------------------------------------------------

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
        static constexpr void (Settings::*kOperations[])() = {
            &Settings::Make,  &Settings::Make, &Settings::Open,   &Settings::Set,  &Settings::Set,
            &Settings::Set,   &Settings::Ask,  &Settings::Ask,    &Settings::List, &Settings::Delete,
            &Settings::Close, &Settings::Read, &Settings::Protect};
        for (int i = 0; i < steps; ++i) {
            (this->*mDice.Pick(kOperations))();
            mStory << '\n';
            if (i % 10 == 0 && !mFile.empty())
                SetRegistryFile(mFile);
        }
        SetRegistryReadOnly(HKEY_CURRENT_USER, u"Software\\One", false);
        return mStory.str();
    }

private:
    HKEY Key()
    {
        if (!mOpen.empty() && !mDice.OneIn(3))
            return mDice.Pick(mOpen);
        return mDice.Pick({HKEY_CURRENT_USER, HKEY_LOCAL_MACHINE, HKEY_CLASSES_ROOT, HKEY{5}});
    }
    const WCHAR* Path()
    {
        return mDice.Pick({u"Software", u"SOFTWARE\\One", u"software\\two", u"\\One\\\\", u"two\\Größe", u"", u"a\nb",
                           u"Software\\Wow6432Node"});
    }
    const WCHAR* Name() { return mDice.Pick({u"Size", u"SIZE", u"Place \"quoted\"\\", u"", u"ü\r\n"}); }
    DWORD Access() { return mDice.Pick({KEY_READ, KEY_WRITE, KEY_ALL_ACCESS | KEY_WOW64_32KEY}); }
    void Keep(LONG error, HKEY key)
    {
        mStory << error << ' ' << (key != 0);
        if (error == 0)
            mOpen.push_back(key);
    }

    void Make()
    {
        HKEY result = 0;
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
        mStory << "close " << RegCloseKey(mOpen.front());
        mOpen.erase(mOpen.begin());
    }
    void Set()
    {
        static constexpr char16_t kText[] = u"Ä\\\"\n\0x\xD800";
        const HKEY key = Key();
        const WCHAR* const name = Name();
        const DWORD type = mDice.Pick({REG_SZ, REG_SZ, REG_EXPAND_SZ, REG_BINARY, REG_DWORD, REG_QWORD});
        const DWORD size = type == REG_DWORD ? 4 : static_cast<DWORD>(mDice.UpTo(17));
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
        const bool hasRoom = !mDice.OneIn(4);
        mStory << "ask " << RegQueryValueEx(key, name, nullptr, &type, hasRoom ? data : nullptr, &size) << ' ' << type
               << ' ' << size;
        for (const BYTE byte : data)
            mStory << ' ' << int{byte};
    }
    void List()
    {
        const HKEY key = Key();
        for (DWORD i = 0; i < 6; ++i) {
            WCHAR name[20] = {}, value[20] = {};
            BYTE data[20] = {};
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
    void Protect() { SetRegistryReadOnly(HKEY_CURRENT_USER, u"Software\\One", mDice.OneIn(3)); }

    Chance mDice;
    std::string mFile;
    std::vector<HKEY> mOpen;
    std::ostringstream mStory;
};

TEST(RandomSettings, AreTheSameInMemoryAndInAFile)
{
    std::string folder = "/tmp/random-registry-XXXXXX";
    ASSERT_TRUE(mkdtemp(folder.data()));
    for (uint32_t seed = 0; seed < 60; ++seed) {
        const std::string name = "settings " + std::to_string(seed), file = folder + "/below/" + std::to_string(seed);
        const std::string outcome = Settings(seed, "").Run(100);
        ExpectOutcome(kFile, name, outcome);
        if (seed % 5 != 0) // files are written slowly
            continue;
        EXPECT_EQ(Settings(seed, file).Run(100), outcome) << seed;
        ExpectOutcome(kFile, name + " in the file", RealFileContent(file));
    }
    std::filesystem::remove_all(folder);
}

} // namespace
} // namespace platform
