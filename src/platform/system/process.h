// How this process ends, the programs that it starts, and its environment and command line.
#pragma once

#include "platform/system/types.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// --- The end --------------------------------------------------------------------------------------------------------

// The only way to end the process. The hook gets the full code, the file named by the variable PLATFORM_EXIT_FILE gets
// it in decimal, and the process ends at once with the low byte (255 when that is 0 but the code is not). Nothing is
// cleaned up.
[[noreturn]] void EndProcess(DWORD exitCode);

[[noreturn]] inline void ExitProcess(DWORD exitCode)
{
    EndProcess(exitCode);
}

// A hook may throw to keep the process alive, as tests do. Returns the former hook.
using ProcessEndHook = std::function<void(DWORD exitCode)>;
ProcessEndHook SetProcessEndHook(ProcessEndHook hook);

// Ends the process without the hook, and without any lock or heap, because a broken process may not be able to use
// them.
[[noreturn]] void EndBrokenProcess(DWORD exitCode);

// After a fatal signal or std::terminate the filter runs on the thread that failed. It may write a report; when it
// returns, the process dies of the signal. Heap and locks may be broken, so the filter must not use them. It is called
// again when it fails itself, or when another thread fails meanwhile.
struct FatalError
{
    int signal = 0;                // 0 for std::terminate
    int code = 0;                  // what the kernel says about the signal
    void* address = nullptr;       // the address of a bad access
    std::string_view what;         // text of the exception or name of the signal
    const void* context = nullptr; // ucontext_t: the registers at that moment; null for std::terminate
};
using UnhandledExceptionFilter = void (*)(const FatalError&);
UnhandledExceptionFilter SetUnhandledExceptionFilter(UnhandledExceptionFilter filter);

// --- Other processes ------------------------------------------------------------------------------------------------

inline constexpr DWORD STARTF_USESHOWWINDOW = 1;

struct STARTUPINFO
{
    DWORD cb = sizeof(STARTUPINFO);
    DWORD dwFlags = 0;
    WORD wShowWindow = 0;
};

struct PROCESS_INFORMATION
{
    HANDLE hProcess = 0;
    HANDLE hThread = 0; // always 0
    DWORD dwProcessId = 0;
    DWORD dwThreadId = 0;
};

// Splits the command line as CommandLineArguments does, looks for the program in PATH and never uses a shell. With a
// program given, the first word of the command line is only its name. The environment is this process's own.
BOOL CreateProcess(const WCHAR* program, const WCHAR* commandLine, void* processSecurity, void* threadSecurity,
                   BOOL inherit, DWORD flags, void* environment, const WCHAR* directory, const STARTUPINFO* startup,
                   PROCESS_INFORMATION* information);
BOOL GetExitCodeProcess(HANDLE process, DWORD* exitCode); // 259 while it runs
DWORD GetCurrentProcessId();
HANDLE GetCurrentProcess();

// Opens a document, folder or program with its arguments, each one text. Returns more than 32 for success, else an
// error number. Control characters and a file that begins with "-" are refused.
int ShellExecute(HWND owner, const WCHAR* verb, const WCHAR* file, const std::vector<std::u16string>& arguments = {},
                 const WCHAR* directory = nullptr, int show = 1);
// Opens an address ("https:", "mailto:", "tel:" and any other) in the program that the user chose for its kind.
bool OpenUrl(std::u16string_view address);

// What a caller wants to start. A test can set a starter that answers in place of the real one.
struct ProgramStart
{
    enum Kind { Process, Document, Url } kind = Process;
    std::u16string program; // or document, or address
    std::vector<std::u16string> arguments;
    std::u16string verb;
    std::u16string directory;
    int show = 1;
};
using ProgramStarter = std::function<bool(const ProgramStart&)>;
ProgramStarter SetProgramStarter(ProgramStarter starter); // an empty one restores the real one

// --- Command line and environment -----------------------------------------------------------------------------------

// The program's main passes its arguments here; otherwise they are read from the kernel.
void SetCommandLine(int count, char** arguments);
// The arguments joined to one text, quoted where needed. The pointer stays good.
const WCHAR* GetCommandLine();
// Blanks separate arguments, quotes hold one with blanks together, \" is a quote, and two backslashes stand for one
// only before a quote.
std::vector<std::u16string> CommandLineArguments(std::u16string_view commandLine);
std::u16string QuoteArgument(std::u16string_view argument);

std::u16string EnvironmentVariable(std::u16string_view name); // ignores letter case
// Fills in %NAME%; unknown names stay.
std::u16string ExpandEnvironmentStrings(std::u16string_view text);

} // namespace platform
