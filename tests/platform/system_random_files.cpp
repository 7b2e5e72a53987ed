// Random operations on the files of a small disk. What they return, the errors they leave and what is stored in the end
// are the same as in an earlier run.
#include "chance.h"

#include "platform/system/clock.h"
#include "platform/system/files.h"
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

// Several entries reach one file by different spellings: X:\a.txt, x:\A.TXT and X:\sub\..\a.txt,
// or b.bin and b.BIN. Others should run into errors: X:\a.txt\f lies below a file, no operation
// names X:\none to create it, and Disk sets no drive Q.
constexpr const char16_t* kPaths[] = {
    u"X:\\a.txt",     u"x:\\A.TXT",          u"X:\\b.bin",   u"X:\\Sub",      u"X:\\sub\\c.txt", u"X:\\SUB/c2",
    u"X:\\Sub\\Deep", u"X:\\sub\\deep\\d",   u"X:\\none\\e", u"X:\\a.txt\\f", u"X:\\Übung",      u"X:\\übung",
    u"Q:\\a",         u"X:\\sub\\..\\a.txt", u"X:\\b.BIN",
};
constexpr const char16_t* kPatterns[] = {u"X:\\*",       u"X:\\*.t?t",   u"X:\\sub\\*.*",
                                         u"X:\\SUB\\C*", u"X:\\none\\*", u"X:\\a.txt"};
constexpr DWORD kAccess[] = {0, GENERIC_READ, GENERIC_WRITE, GENERIC_READ | GENERIC_WRITE};

// A seed decides the whole run: the operations draw their arguments from mDice and write what came
// back to mStory. An added, dropped or reordered draw therefore changes what follows it, and the
// stored outcomes no longer match.
class Disk
{
public:
    // mkdtemp replaces the X's in pattern itself, which is why pattern is a writable string. mRoot
    // takes a copy, so the path outlives the constructor.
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
    // A copy would delete the same folder a second time in its destructor.
    Disk(const Disk&) = delete;
    Disk& operator=(const Disk&) = delete;

    // Meant to be called once for a Disk, because mOpen still lists the handles after they were
    // closed here.
    std::string Run(int steps)
    {
        // Repeated entries are weights: of the 27, four are Open and three are Write, but only one
        // is Move.
        static constexpr void (Disk::*kOperations[])() = {
            &Disk::Open,       &Disk::Open,         &Disk::Open,   &Disk::Open, &Disk::Read,   &Disk::Read,
            &Disk::Write,      &Disk::Write,        &Disk::Write,  &Disk::Seek, &Disk::Seek,   &Disk::Cut,
            &Disk::Close,      &Disk::Close,        &Disk::Copy,   &Disk::Move, &Disk::Delete, &Disk::MakeFolder,
            &Disk::MakeFolder, &Disk::RemoveFolder, &Disk::Ask,    &Disk::Find, &Disk::Stream, &Disk::Stream,
            &Disk::Name,       &Disk::Map,          &Disk::Replace};
        for (int i = 0; i < steps; ++i) {
            // The error is cleared first, so that the number told below belongs to this step and
            // isn't left over from an earlier one.
            SetLastError(0);
            (this->*mDice.Pick(kOperations))();
            mStory << " error " << GetLastError() << '\n';
        }
        // Files opened with FILE_FLAG_DELETE_ON_CLOSE go away only when they are closed, so this
        // has to come before the listing of what is stored.
        for (const HANDLE file : mOpen)
            CloseHandle(file);
        TellContent();
        return mStory.str();
    }

private:
    // Also writes the path to the story, so callers fix the order of the story by the order in
    // which they call this.
    const WCHAR* Path()
    {
        const WCHAR* const path = mDice.Pick(kPaths);
        mStory << ' ' << Utf8FromWide(path);
        return path;
    }
    // Gives 0 now and then so that operations also meet a handle that is not open. With no file
    // open, the draw is skipped.
    HANDLE File() { return mOpen.empty() || mDice.OneIn(20) ? 0 : mDice.Pick(mOpen); }
    // Gives 0 to 11 bytes. Line ends and a byte that is not valid UTF-8 would show a conversion of
    // text on the way. No zero byte is among them, so Stream can pass the result to fputs without
    // losing the end.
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
        // Hex keeps line ends and odd bytes out of the story. The hh stops a negative char from
        // growing: '\xFC' gives fc, not fffffffc.
        for (const char byte : bytes)
            mStory << Format("%02hhx", byte);
    }

    void Open()
    {
        const WCHAR* const path = Path();
        // 7 allows others to read, write and delete. Half of the opens take it, as otherwise most
        // would be refused while another handle has the same file.
        const DWORD access = mDice.Pick(kAccess), share = static_cast<DWORD>(mDice.OneIn(2) ? 7 : mDice.UpTo(8));
        // The valid dispositions are 1 to 5, so 0 tests a value that means nothing.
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
        // UpTo stays below its argument, so the iterator points at an element. The return above
        // keeps an empty list from getting here.
        const auto file = mOpen.begin() + mDice.UpTo(static_cast<int>(mOpen.size()));
        Tell("close", CloseHandle(*file));
        mOpen.erase(file);
    }
    void Read()
    {
        char buffer[20] = {};
        // A count that the call leaves alone shows up as 99.
        DWORD done = 99;
        OVERLAPPED place;
        place.Offset = static_cast<DWORD>(mDice.UpTo(20));
        const HANDLE file = File();
        const auto size = static_cast<DWORD>(mDice.UpTo(20));
        Tell("read", ReadFile(file, buffer, size, &done, mDice.OneIn(3) ? &place : nullptr));
        Tell("bytes", done);
        // All 20 bytes are told, not just the count in done, so bytes written behind the end of
        // the data would show as well.
        TellBytes({buffer, 20});
    }
    void Write()
    {
        DWORD done = 99;
        OVERLAPPED place;
        place.Offset = static_cast<DWORD>(mDice.UpTo(20));
        const HANDLE file = File();
        // Kept in a variable because the call needs both the address and the size of the same
        // bytes.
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
        // Methods 0 to 2 count from the start, the current place and the end; 3 is none of them. A
        // negative distance can also aim before the start of the file.
        Tell("seek", SetFilePointerEx(file, distance, &position, static_cast<DWORD>(mDice.UpTo(4))));
        Tell("to", position);
        Tell("size", GetFileSizeEx(file, &size));
        Tell("=", size);
    }
    void Cut()
    {
        // The file ends where earlier reads, writes and seeks left the position of this handle, so
        // it can shrink or grow.
        const HANDLE file = File();
        Tell("cut", SetEndOfFile(file));
        Tell("flush", FlushFileBuffers(file));
    }
    void Copy()
    {
        // Declared one after the other, since the order of two Path() calls among the arguments of
        // one call would not be fixed.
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
        // FindFirstFile has already filled data with the first match, so it is told before the
        // next one is fetched.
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
        // Not cleared between reads: after 8 bytes and then 2, the story shows the 2 new ones
        // followed by 6 old ones.
        char buffer[8] = {};
        for (int i = mDice.UpTo(6); i > 0; --i) {
            if (mDice.OneIn(2)) {
                Tell("got", static_cast<int64_t>(fread(buffer, 1, static_cast<size_t>(mDice.Between(1, 8)), file)));
                TellBytes({buffer, 8});
                fseek(file, 0, SEEK_CUR); // the standard asks for it between reading and writing
            } else {
                Tell("put", fputs(Bytes().c_str(), file) >= 0);
                // A read that follows a write needs a seek too. This one also moves the next step
                // to the start or the end.
                fseek(file, 0, mDice.OneIn(2) ? SEEK_SET : SEEK_END);
            }
        }
        Tell("closed", fclose(file));
    }
    // Names are told without the folder of this test.
    void TellName(std::string name)
    {
        // mkdtemp picks a new name in each run, so /tmp/random-files-Ab12Cd/sub is told as
        // ROOT/sub to stay comparable.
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
        // The size passed is often too short for the path, while the real buffer has MAX_PATH
        // characters.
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
        // Asked after the mapping was made, which may have enlarged the file to 30 bytes. If it
        // fails, size stays 0 and the view is not touched.
        GetFileSizeEx(file, &size);
        void* const view =
            MapViewOfFile(mapping, protection == PAGE_READONLY ? FILE_MAP_READ : FILE_MAP_WRITE, 0, 0, 0);
        Tell("view", view != nullptr);
        if (view && size > 0)
            TellBytes({static_cast<char*>(view), static_cast<size_t>(size)});
        // Only a view that was mapped for writing may be changed; a write to a read-only one would
        // end the process. The byte lands in the file, where later steps can read it.
        if (view && size > 0 && protection == PAGE_READWRITE)
            *static_cast<char*>(view) = 'm';
        Tell("unmap", UnmapViewOfFile(view));
        CloseHandle(mapping);
    }
    void Replace()
    {
        const std::string path = MapPath(Path());
        // If the read fails, the story shows what it left of this text.
        std::string content = "before";
        Tell("whole", WriteRealFile(path, Bytes(), 0640));
        Tell("again", ReadRealFile(path, content));
        TellBytes(content);
    }

    void TellContent()
    {
        // The iterator gives entries in no fixed order, so the map sorts them by name.
        std::map<std::string, std::string> entries;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(mRoot)) {
            const std::string name = entry.path().string();
            struct stat data = {};
            lstat(name.c_str(), &data);
            // The mode stands before the content and is told in hex with it: a file with mode
            // 100644 starts with 313030.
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
    // New files get their mode through the umask, and modes are part of the outcome. With 022,
    // 0666 becomes 0644 whatever the caller's shell had set. The umask belongs to the process, so
    // it is put back at the end.
    const mode_t former = umask(022);
    for (uint32_t seed = 0; seed < 60; ++seed)
        ExpectOutcome("platform/system_outcomes.txt", "files " + std::to_string(seed), Disk(seed).Run(80));
    umask(former);
}

} // namespace
} // namespace platform
