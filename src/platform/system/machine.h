// Facts about the machine and its user, and new identifiers.
#pragma once

#include "platform/system/types.h"

#include <string>

namespace platform {

HRESULT CoCreateGuid(GUID* guid);
// "{XXXXXXXX-XXXX-XXXX-XXXX-XXXXXXXXXXXX}"; reading takes it with or without braces.
std::u16string GuidText(const GUID& guid);
bool GuidFromText(std::u16string_view text, GUID& guid);

// Name of the desktop on which the thread shows windows: that of the variable PLATFORM_DESKTOP, or "Default".
std::u16string DesktopName();

BOOL GetUserName(WCHAR* buffer, DWORD* size); // sizes count the terminator
BOOL GetComputerName(WCHAR* buffer, DWORD* size);
std::u16string AccountName(); // host\user

struct OSVERSIONINFOEX
{
    DWORD dwOSVersionInfoSize = 284;
    DWORD dwMajorVersion = 0;
    DWORD dwMinorVersion = 0;
    DWORD dwBuildNumber = 0;
    DWORD dwPlatformId = 0;
    WCHAR szCSDVersion[128] = {};
    WORD wServicePackMajor = 0;
    WORD wServicePackMinor = 0;
    WORD wSuiteMask = 0;
    BYTE wProductType = 0;
    BYTE wReserved = 0;
};
BOOL GetVersionEx(OSVERSIONINFOEX* version); // 10.0, a work station

struct MEMORYSTATUSEX
{
    DWORD dwLength = 64;
    DWORD dwMemoryLoad = 0; // per cent
    ULONGLONG ullTotalPhys = 0;
    ULONGLONG ullAvailPhys = 0;
    ULONGLONG ullTotalPageFile = 0;
    ULONGLONG ullAvailPageFile = 0;
    ULONGLONG ullTotalVirtual = 0;
    ULONGLONG ullAvailVirtual = 0;
    ULONGLONG ullAvailExtendedVirtual = 0;
};
BOOL GlobalMemoryStatusEx(MEMORYSTATUSEX* status);

struct PROCESS_MEMORY_COUNTERS
{
    DWORD cb = 72;
    DWORD PageFaultCount = 0;
    ULONGLONG PeakWorkingSetSize = 0;
    ULONGLONG WorkingSetSize = 0;
    ULONGLONG QuotaPeakPagedPoolUsage = 0;
    ULONGLONG QuotaPagedPoolUsage = 0;
    ULONGLONG QuotaPeakNonPagedPoolUsage = 0;
    ULONGLONG QuotaNonPagedPoolUsage = 0;
    ULONGLONG PagefileUsage = 0;
    ULONGLONG PeakPagefileUsage = 0;
};
BOOL GetProcessMemoryInfo(HANDLE process, PROCESS_MEMORY_COUNTERS* counters, DWORD size);
DWORD GetProcessorCount();

// From now on freed blocks of some megabytes are kept for reuse. Otherwise each new block comes from the kernel page by
// page, which takes longer than to fill it.
void KeepFreedMemory();
// Gives freed memory that is not in use back to the system.
void ReturnFreedMemory();

} // namespace platform
