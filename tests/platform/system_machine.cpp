// Names and folders that a program asks for with a buffer of its own, figures about the machine, and memory that
// processes share by its name.
#include "platform/system/errors.h"
#include "platform/system/files.h"
#include "platform/system/machine.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/shared_memory.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"

#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <unistd.h>

namespace platform {
namespace {

// The functions say differently how long a name is, and what they need.
TEST(MachineNames, FitTheirBufferOrSayWhatTheyNeed)
{
    // On success GetUserName counts the final zero and GetComputerName does not: for a name of
    // four letters they report 5 and 4. When the buffer is too small, both ask for 5.
    const struct
    {
        BOOL (*get)(WCHAR* buffer, DWORD* size);
        DWORD ending; // counts for the length that is returned
    } cases[] = {{GetUserName, 1}, {GetComputerName, 0}};
    for (const auto& c : cases) {
        WCHAR name[300] = {};
        DWORD size = 300;
        ASSERT_TRUE(c.get(name, &size));
        const auto length = static_cast<DWORD>(std::u16string(name).size());
        EXPECT_EQ(size, length + c.ending);
        EXPECT_NE(AccountName().find(name), std::u16string::npos);
        // The size goes in as the room and comes out as a length, so it is set anew before each
        // call. Room for just the letters is not enough, as the zero has no place.
        for (const DWORD room : {DWORD{0}, length, length + 1}) {
            size = room;
            const bool fits = room > length;
            EXPECT_EQ(c.get(name, &size), fits) << room;
            EXPECT_EQ(size, fits ? length + c.ending : length + 1) << room;
        }
        // size still holds the result of the last round. For GetUserName that would be room
        // enough, so the missing buffer alone makes the call fail.
        EXPECT_FALSE(c.get(nullptr, &size));
        EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
        EXPECT_FALSE(c.get(name, nullptr));
    }
}

TEST(Folders, FitTheirBufferOrSayWhatTheyNeed)
{
    // Both functions take the size first and then the buffer, so one loop covers them.
    for (const auto get : {GetTempPath, GetCurrentDirectory}) {
        WCHAR folder[MAX_PATH] = {};
        const DWORD length = get(MAX_PATH, folder);
        EXPECT_EQ(std::u16string(folder).size(), length);
        EXPECT_TRUE(std::filesystem::is_directory(MapPath(folder)));
        EXPECT_EQ(get(length + 1, folder), length);
        // One character too few, and the result is the room needed with the zero. A result that is
        // not below the size passed therefore means failure.
        EXPECT_EQ(get(length, folder), length + 1);
        EXPECT_EQ(get(0, nullptr), length + 1);
    }
    WCHAR program[MAX_PATH] = {};
    const DWORD length = GetModuleFileName(0, program, MAX_PATH);
    EXPECT_TRUE(std::u16string_view(program, length).ends_with(u"\\test_platform"));
    // Cleared first, so that the check after the next call shows that a buffer that just fits
    // raises no error.
    SetLastError(0);
    EXPECT_EQ(GetModuleFileName(0, program, length + 1), length);
    EXPECT_EQ(GetLastError(), 0u);
    // Unlike the functions above, this one cuts the name and returns the size it was given. The
    // length is the same as for a full name, so only the error code tells them apart. The zero
    // takes one place, which leaves length - 1 characters.
    EXPECT_EQ(GetModuleFileName(0, program, length), length);
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
    EXPECT_EQ(std::u16string(program).size(), length - 1);
    EXPECT_EQ(GetModuleFileName(0, program, 0), 0u);
    EXPECT_EQ(GetModuleFileName(0, nullptr, MAX_PATH), 0u);
}

TEST(Folders, MakeFullPathsFromTheCurrentOne)
{
    const std::u16string current = CurrentFolder();
    // A path that starts with one backslash takes only the drive from the current folder, the
    // first two characters. One that starts with a slash is a real path and lands on drive C. A
    // backslash at the end stays, but a final dot goes together with the backslash before it.
    const std::pair<const char16_t*, std::u16string> cases[] = {
        {u"a.txt", current + u"\\a.txt"},
        {u".\\b\\..\\c\\", current + u"\\c\\"},
        {u"\\top", current.substr(0, 2) + u"\\top"},
        {u"D:", u"D:\\"},
        {u"d:x/y/.", u"d:\\x\\y"},
        {u"\\\\host\\share\\a", u"\\\\host\\share\\a"},
        {u"/home/anna", u"C:\\home\\anna"},
    };
    for (const auto& [path, full] : cases) {
        WCHAR buffer[MAX_PATH] = {};
        EXPECT_EQ(GetFullPathName(path, MAX_PATH, buffer, nullptr), full.size());
        EXPECT_EQ(Utf8FromWide(buffer), Utf8FromWide(full)) << Utf8FromWide(path);
    }
    EXPECT_EQ(GetFullPathName(u"", 0, nullptr, nullptr), 0u);
}

TEST(Folders, HoldTemporaryFilesWithNamesOfTheirOwn)
{
    const std::u16string folder = UnmapPath(testing::TempDir());
    WCHAR name[MAX_PATH] = {}, other[MAX_PATH] = {};
    // Only the lower 16 bits of the number count, so 0x1234A becomes 0x234A, and "order" is cut to
    // "ord".
    EXPECT_EQ(GetTempFileName(folder.c_str(), u"order", 0x1234A, name), 0x234Au);
    EXPECT_TRUE(std::u16string_view(name).ends_with(u"\\ord234A.tmp"));
    EXPECT_FALSE(std::filesystem::exists(MapPath(name))) << "the caller has chosen the number";
    // With 0 the function chooses the number and creates an empty file, which keeps the name from
    // being given out twice. Without a prefix the name is just the number.
    for (WCHAR* const made : {name, other}) {
        const UINT number = GetTempFileName(folder.c_str(), nullptr, 0, made);
        EXPECT_TRUE(std::u16string_view(made).ends_with(Format(u"\\%X.tmp", number)));
        EXPECT_TRUE(std::filesystem::is_empty(MapPath(made)));
    }
    EXPECT_NE(std::u16string_view(name), std::u16string_view(other));
    for (const WCHAR* const made : {name, other})
        EXPECT_TRUE(DeleteFile(made));
    EXPECT_EQ(GetTempFileName((folder + u"none").c_str(), u"", 0, name), 0u);
    EXPECT_EQ(GetLastError(), ERROR_PATH_NOT_FOUND);
    // 250 letters, a backslash, "abc", "1" and ".tmp" make 259 characters, which with the zero
    // fill MAX_PATH exactly. One letter more is too long. The folder need not exist, because a
    // given number creates no file.
    EXPECT_EQ(GetTempFileName(std::u16string(250, u'x').c_str(), u"abc", 1, name), 256u - 255u);
    EXPECT_EQ(GetTempFileName(std::u16string(251, u'x').c_str(), u"abc", 1, name), 0u) << "longer than a path may be";
}

TEST(Machine, TellsItsMemoryInBytes)
{
    std::map<std::string, uint64_t> figures; // in kB
    std::ifstream file("/proc/meminfo");
    // The name is read with its colon, which is why the keys below have one. stoull skips the
    // blanks before the figure and stops at the unit.
    for (std::string name, line; file >> name && std::getline(file, line);)
        figures[name] = std::stoull(line);
    MEMORYSTATUSEX memory;
    ASSERT_TRUE(GlobalMemoryStatusEx(&memory));
    EXPECT_EQ(memory.ullTotalPhys, figures["MemTotal:"] * 1024);
    // The page file figure includes the memory itself, so the difference is the swap space.
    EXPECT_EQ(memory.ullTotalPageFile - memory.ullTotalPhys, figures["SwapTotal:"] * 1024);
    // The division rounds the free share down and so the load up: one third free counts as 33,
    // which gives 67.
    EXPECT_EQ(memory.dwMemoryLoad, 100 - memory.ullAvailPhys * 100 / memory.ullTotalPhys);
    EXPECT_GE(memory.ullAvailPageFile, memory.ullAvailPhys);
    EXPECT_LT(memory.ullAvailVirtual, memory.ullTotalVirtual);

    // A part of the process that a test can know: the pages of this block.
    PROCESS_MEMORY_COUNTERS before, after;
    ASSERT_TRUE(GetProcessMemoryInfo(GetCurrentProcess(), &before, sizeof before));
    constexpr size_t kSize = 40 << 20; // more than the heap keeps
    // Filling the block writes to each of its pages. Memory that is only reserved would not count
    // as part of the working set.
    const std::vector<char> block(kSize, 'x');
    ASSERT_TRUE(GetProcessMemoryInfo(GetCurrentProcess(), &after, sizeof after));
    // Half the block is enough, since other pages of the process may leave memory in the meantime.
    EXPECT_GT(after.WorkingSetSize, before.WorkingSetSize + kSize / 2);
    EXPECT_GE(after.PeakWorkingSetSize, after.WorkingSetSize);
    EXPECT_GT(after.PageFaultCount, before.PageFaultCount);
    EXPECT_EQ(GetProcessorCount(), static_cast<DWORD>(sysconf(_SC_NPROCESSORS_ONLN)));
}

// Another process finds the memory by its name, until the last user lets it go.
TEST(SharedMemory, LivesAsLongAsItsUsers)
{
    // The slash cannot stand in a Linux file name, and the ü is not ASCII, yet both have to work
    // in the name of a block.
    const std::u16string name = u"Sample/ü " + WideFromAnsi(std::to_string(getpid()));
    EXPECT_EQ(OpenFileMapping(FILE_MAP_READ, FALSE, name.c_str()), 0u);
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
    const auto create = [&](DWORD size) {
        // Any old code would do. Creating a block has to replace it even on success, because
        // callers learn from it whether the block is new.
        SetLastError(77);
        return CreateFileMapping(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, size, name.c_str());
    };
    const HANDLE first = create(5000);
    EXPECT_EQ(GetLastError(), ERROR_SUCCESS);
    // The block exists, so the size of 10 has no effect: the view at 4096 below still works.
    const HANDLE second = create(10);
    EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
    auto* const written = static_cast<char*>(MapViewOfFile(first, FILE_MAP_WRITE, 0, 0, 0));
    // 4096 + 904 is 5000, exactly the end of the block; 905 below is one byte too many.
    auto* const read = static_cast<char*>(MapViewOfFile(second, FILE_MAP_READ, 0, 4096, 904));
    ASSERT_TRUE(written && read);
    std::strcpy(written + 4096, "shared");
    EXPECT_STREQ(read, "shared");
    EXPECT_EQ(MapViewOfFile(second, FILE_MAP_READ, 0, 4096, 905), nullptr) << "behind the end";
    EXPECT_EQ(MapViewOfFile(second, FILE_MAP_READ, 0, 5000, 0), nullptr);
    EXPECT_EQ(MapViewOfFile(second, FILE_MAP_READ, 0, 8192, 1), nullptr);

    EXPECT_TRUE(CloseHandle(first));
    EXPECT_TRUE(CloseHandle(second));
    EXPECT_TRUE(UnmapViewOfFile(written));
    // The address is no longer a view, and a second call has to notice that.
    EXPECT_FALSE(UnmapViewOfFile(written));
    const HANDLE third = OpenFileMapping(FILE_MAP_READ, FALSE, name.c_str());
    EXPECT_NE(third, 0u) << "a view is left";
    // Now third alone keeps the block, and closing it makes the name vanish.
    EXPECT_TRUE(UnmapViewOfFile(read));
    EXPECT_TRUE(CloseHandle(third));
    EXPECT_EQ(OpenFileMapping(FILE_MAP_READ, FALSE, name.c_str()), 0u);
    // Without a file there is no size that 0 could stand for, so this fails.
    EXPECT_EQ(create(0), 0u);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_PARAMETER);
}

} // namespace
} // namespace platform
