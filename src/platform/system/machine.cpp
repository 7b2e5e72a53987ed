/*
 * Answers Windows-style questions about the computer, its user and this process from Linux sources
 * such as /proc, sysconf and the account data, and creates, writes and reads GUIDs. The memory
 * calls take a snapshot of a kernel file with FigureFile and pick figures from it by name. The
 * calls that return a name share one routine for the buffer rules. Two further functions tune how
 * the C library's heap keeps or returns freed memory.
 */
#include "platform/system/machine.h"

#include "platform/system/errors.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/text.h"

#include <algorithm>
#include <cstring>
#include <fcntl.h>
#include <malloc.h>
#include <random>
#include <sys/random.h>
#include <sys/resource.h>
#include <unistd.h>

namespace platform {

namespace {

// A file of the kernel with figures by name ("MemTotal:  16316412 kB"). It uses no heap, because crash reports read
// such files, too.
class FigureFile
{
public:
    // Reads once, at most 8191 bytes, and closes the file again, so all figures of one object come
    // from the same moment. If the file can't be opened, the text is empty and every figure is 0.
    explicit FigureFile(const char* path)
    {
        const int file = open(path, O_RDONLY | O_CLOEXEC);
        const ssize_t size = file < 0 ? 0 : read(file, mText, sizeof mText - 1);
        // A failed read returns -1, which must not become an index.
        mText[std::max<ssize_t>(size, 0)] = 0;
        if (file >= 0)
            close(file);
    }

    // The kernel gives kB, so "MemTotal:  16316412 kB" yields 16316412 * 1024 = 16708005888. A
    // name that is not there yields 0.
    ULONGLONG Bytes(std::string_view name) const
    {
        for (const char* line = mText; line; line = strchr(line, '\n')) {
            // From the second round on, line points at the newline that strchr found; the name
            // starts after it.
            line += *line == '\n';
            // The colon keeps a name from matching a longer one that begins with it.
            if (strncmp(line, name.data(), name.size()) == 0 && line[name.size()] == ':')
                return strtoull(line + name.size() + 1, nullptr, 10) * 1024;
        }
        return 0;
    }

private:
    char mText[8192];
};

std::u16string UserName()
{
    return WideFromUtf8(ReadAccount().name);
}

// Cuts the name at its first dot: "pc.example.org" becomes "pc". Without a dot the whole name is
// kept.
std::u16string HostName()
{
    char name[256] = {};
    // One byte is held back as terminator, because a name that gets cut off may arrive without
    // one.
    gethostname(name, sizeof name - 1);
    return WideFromUtf8(std::string(name).substr(0, std::string(name).find('.')));
}

// On entry size holds the room in the buffer, in characters. If that is too small or the buffer is
// null, size receives the room needed with the terminator, so a caller can ask first and call
// again. On success it receives sizeOnSuccess, because the two callers count differently.
BOOL CopyMachineName(const std::u16string& name, WCHAR* buffer, DWORD* size, DWORD sizeOnSuccess)
{
    if (!size)
        return Fail(ERROR_INVALID_PARAMETER);
    const DWORD needed = static_cast<DWORD>(name.size()) + 1;
    if (!buffer || *size < needed) {
        *size = needed;
        return Fail(ERROR_INSUFFICIENT_BUFFER);
    }
    std::copy_n(name.c_str(), needed, buffer);
    *size = sizeOnSuccess;
    return TRUE;
}

} // namespace

HRESULT CoCreateGuid(GUID* guid)
{
    if (!guid)
        return static_cast<HRESULT>(0x80070057); // bad argument
    // If the kernel does not deliver all 16 bytes, they are drawn from the C++ library's random
    // device instead.
    if (getrandom(guid, sizeof *guid, 0) != sizeof *guid) {
        std::random_device random;
        uint32_t words[4] = {random(), random(), random(), random()};
        memcpy(guid, words, sizeof *guid);
    }
    // These bits mark a random GUID (version 4) and its standard variant; the other 122 stay
    // random. Data3 of 0xABCD becomes 0x4BCD, and a first byte of 0xFF in Data4 becomes 0xBF.
    guid->Data3 = static_cast<uint16_t>((guid->Data3 & 0x0FFF) | 0x4000);
    guid->Data4[0] = static_cast<uint8_t>((guid->Data4[0] & 0x3F) | 0x80);
    return 0;
}

std::u16string GuidText(const GUID& guid)
{
    const uint8_t* d = guid.Data4;
    return Format(u"{%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X}", guid.Data1, guid.Data2, guid.Data3, d[0], d[1],
                  d[2], d[3], d[4], d[5], d[6], d[7]);
}

// The result is written only after the whole text has proved valid, so a failure leaves guid as it
// was.
bool GuidFromText(std::u16string_view text, GUID& guid)
{
    if (text.size() == 38 && text.front() == '{' && text.back() == '}')
        text = text.substr(1, 36);
    uint8_t bytes[16];
    size_t count = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        const bool dash = i == 8 || i == 13 || i == 18 || i == 23;
        // Dashes must stand at these four places and nowhere else where a pair begins. Any length
        // but 36 fails in the first round.
        if (text.size() != 36 || dash != (text[i] == '-'))
            return false;
        if (dash)
            continue;
        const WCHAR pair[] = {text[i], i + 1 < text.size() ? text[i + 1] : u'\0', 0};
        unsigned value = 0;
        int used = 0;
        // The scan alone would accept a sign or a leading space as part of the two characters, so
        // these are refused by hand. The count in used catches pairs like "7G", of which only one
        // character is read.
        if (Scan(pair, u"%2x%n", &value, &used) != 1 || used != 2 || pair[0] == '-' || pair[0] == '+' || pair[0] == ' ')
            return false;
        bytes[count++] = static_cast<uint8_t>(value);
        // Steps over the second digit of the pair.
        ++i;
    }
    // Only an empty text gets here without 16 bytes, because the loop never ran for it.
    if (count != 16)
        return false;
    // The text has the highest byte of each number first, so the shifts give the right value
    // whatever the byte order of the processor.
    guid.Data1 = (uint32_t{bytes[0]} << 24) | (uint32_t{bytes[1]} << 16) | (uint32_t{bytes[2]} << 8) | bytes[3];
    guid.Data2 = static_cast<uint16_t>((bytes[4] << 8) | bytes[5]);
    guid.Data3 = static_cast<uint16_t>((bytes[6] << 8) | bytes[7]);
    std::copy_n(bytes + 8, 8, guid.Data4);
    return true;
}

std::u16string DesktopName()
{
    const std::u16string name = EnvironmentVariable(u"PLATFORM_DESKTOP");
    return name.empty() ? u"Default" : name;
}

BOOL GetUserName(WCHAR* buffer, DWORD* size)
{
    const std::u16string name = UserName();
    return CopyMachineName(name, buffer, size, static_cast<DWORD>(name.size()) + 1);
}

BOOL GetComputerName(WCHAR* buffer, DWORD* size)
{
    const std::u16string name = ToUpper(HostName());
    // Unlike GetUserName, success reports the length without the terminator: "PC1" needs room for
    // 4 characters but returns 3.
    return CopyMachineName(name, buffer, size, static_cast<DWORD>(name.size()));
}

std::u16string AccountName()
{
    return ToUpper(HostName()) + u"\\" + UserName();
}

// The answer is fixed. The size that the caller entered is not checked, and the reset replaces it
// with the default.
BOOL GetVersionEx(OSVERSIONINFOEX* version)
{
    if (!version)
        return Fail(ERROR_INVALID_PARAMETER);
    *version = {};
    version->dwMajorVersion = 10;
    version->dwBuildNumber = 19045;
    version->dwPlatformId = 2;
    version->wProductType = 1;
    return TRUE;
}

BOOL GlobalMemoryStatusEx(MEMORYSTATUSEX* status)
{
    if (!status)
        return Fail(ERROR_INVALID_PARAMETER);
    const FigureFile memory("/proc/meminfo");
    *status = {};
    status->ullTotalPhys = memory.Bytes("MemTotal");
    status->ullAvailPhys = memory.Bytes("MemAvailable");
    // The page file figures are physical memory and swap together.
    status->ullTotalPageFile = status->ullTotalPhys + memory.Bytes("SwapTotal");
    status->ullAvailPageFile = status->ullAvailPhys + memory.Bytes("SwapFree");
    status->ullTotalVirtual = (1ULL << 47) - 65536;
    const ULONGLONG used = FigureFile("/proc/self/status").Bytes("VmSize");
    // The values are unsigned, so a plain subtraction could wrap round to a huge number.
    status->ullAvailVirtual = status->ullTotalVirtual > used ? status->ullTotalVirtual - used : 0;
    // A total of 0 means that the figures could not be read. It must also not reach the division
    // below.
    if (status->ullTotalPhys == 0)
        return Fail(ERROR_ACCESS_DENIED);
    // With 4 of 16 GB available this is 100 - 25 = 75 per cent.
    status->dwMemoryLoad = static_cast<DWORD>(100 - status->ullAvailPhys * 100 / status->ullTotalPhys);
    return TRUE;
}

// The handle is ignored: the answer is always about this process.
BOOL GetProcessMemoryInfo(HANDLE, PROCESS_MEMORY_COUNTERS* counters, DWORD)
{
    if (!counters)
        return Fail(ERROR_INVALID_PARAMETER);
    const FigureFile process("/proc/self/status");
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    *counters = {};
    counters->PageFaultCount = static_cast<DWORD>(usage.ru_minflt + usage.ru_majflt);
    counters->WorkingSetSize = process.Bytes("VmRSS");
    counters->PeakWorkingSetSize = process.Bytes("VmHWM");
    // One figure serves for both, so the peak reported here is the present value.
    counters->PagefileUsage = counters->PeakPagefileUsage = process.Bytes("VmData");
    return TRUE;
}

void KeepFreedMemory()
{
    // Blocks below 32 MiB now usually come from the heap rather than from a mapping of their own,
    // which would go back to the kernel as soon as it is freed.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    // The free end of the heap may grow to 128 MiB before free() gives it back.
    mallopt(M_TRIM_THRESHOLD, 128 << 20);
}

void ReturnFreedMemory()
{
    constexpr size_t kWorthIt = 8 << 20;
    // The first call may set up the heap, which two threads must not do at once.
    [[maybe_unused]] static const auto first = mallinfo2();
    // keepcost is the free space at the top of the heap. Trimming is skipped unless that exceeds 8
    // MiB.
    if (mallinfo2().keepcost > kWorthIt)
        malloc_trim(0);
}

DWORD GetProcessorCount()
{
    const long count = sysconf(_SC_NPROCESSORS_ONLN);
    // sysconf returns -1 on failure; callers get at least 1.
    return count > 0 ? static_cast<DWORD>(count) : 1;
}

} // namespace platform
