// Starting other programs, documents and addresses.
#include "platform/system/clock_state.h"
#include "platform/system/errors.h"
#include "platform/system/letters.h"
#include "platform/system/objects.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/spawn_attributes.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <spawn.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>

extern char** environ;

namespace platform {

namespace {

// What the handle of a process refers to. The id is 0 when a test's starter took the call and no
// real process exists.
class Process : public RunningObject
{
public:
    explicit Process(pid_t id)
        : id(id)
    {
    }

    const pid_t id;
};

std::mutex gStarterLock;
ProgramStarter gStarter;

// True when a test's starter took the call; `started` is its answer.
bool AskStarter(const ProgramStart& start, bool& started)
{
    ProgramStarter starter;
    {
        std::lock_guard lock(gStarterLock);
        // Copied under the lock but called without it, so a starter may itself start programs or
        // call SetProgramStarter without a deadlock.
        starter = gStarter;
    }
    if (starter)
        started = starter(start);
    return static_cast<bool>(starter);
}

// Each child has a thread that waits for its end, so that nothing has to poll.
void WatchChild(const std::shared_ptr<Process>& process)
{
    // Counted before the thread exists, so the child is known as soon as this function returns.
    // ChildEnded follows only after the process object has its exit code.
    ClockState::Get().ChildStarted();
    std::thread([process] {
        SetThreadName("child watch");
        int status = 0;
        // A signal can interrupt the wait, which then has to begin again. The wait also removes
        // the ended child from the system's process table, so each started child needs it, even if
        // nobody holds a handle.
        while (waitpid(process->id, &status, 0) < 0 && errno == EINTR) {
        }
        // An exit code is passed on as it is. A child killed by signal 9 gives 128 + 9 = 137, as
        // in shells.
        process->End(WIFEXITED(status) ? static_cast<DWORD>(WEXITSTATUS(status))
                                       : 128 + static_cast<DWORD>(WTERMSIG(status)));
        ClockState::Get().ChildEnded();
    }).detach();
}

// The id is valid only when the error is 0; otherwise the error is an errno value.
struct Spawned
{
    pid_t id = 0;
    int error = 0;
};

Spawned Spawn(const std::string& program, const std::vector<std::string>& arguments, const std::string& directory)
{
    std::vector<char*> list;
    // The list only points into `arguments`, which must stay unchanged until the spawn. The cast
    // is needed because posix_spawnp takes non-const pointers, though it does not write to the
    // texts.
    for (const std::string& argument : arguments)
        list.push_back(const_cast<char*>(argument.c_str()));
    list.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // Changes the folder of the child alone. The current folder of this process belongs to all its
    // threads and stays as it is.
    if (!directory.empty())
        posix_spawn_file_actions_addchdir_np(&actions, directory.c_str());

    Spawned result;
    const SpawnAttributes attributes;
    // Returns the error instead of setting errno. A program name without a slash is searched for
    // in PATH.
    result.error = posix_spawnp(&result.id, program.c_str(), &actions, attributes.Get(), list.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    return result;
}

// A bare name is looked up in PATH, everything else is a path with drive letter or backslashes. The name may end in
// .exe, even if that of the file here doesn't.
std::string ProgramPath(const std::u16string& name)
{
    const auto realName = [](const std::u16string& text) {
        if (text.find_first_of(u"\\/:") == text.npos)
            return Utf8FromWide(text);
        // The program is looked for here, not in the folder where it will run.
        return std::filesystem::absolute(MapPath(text)).string();
    };
    const std::string plain = realName(name);
    const bool isPath = plain.find('/') != plain.npos;
    // A bare "tool.exe" becomes "tool" without a look at PATH. A path loses its ending only if no
    // file has the full name.
    if (name.size() > 4 && EqualNoCase(name.substr(name.size() - 4), u".exe") &&
        (!isPath || access(plain.c_str(), F_OK) != 0))
        return realName(name.substr(0, name.size() - 4));
    return plain;
}

// Servers write file names with drive letters, which programs here don't know. So they become real paths, if the file
// exists, or at least its folder: the program may have to create the file.
std::string ArgumentText(const std::u16string& word)
{
    // "C:\a" has a drive that counts here, "C:a" and "C:" don't. The test for ASCII comes first,
    // since IsLetter might accept letters that can't name a drive.
    const bool hasDrive =
        word.size() > 2 && word[0] < 0x80 && IsLetter(word[0]) && word[1] == ':' && (word[2] == '\\' || word[2] == '/');
    if (!hasDrive)
        return Utf8FromWide(word);
    const std::filesystem::path path = std::filesystem::absolute(MapPath(word));
    // With an error code these checks don't throw; a path that can't be examined counts as
    // missing.
    std::error_code ignored;
    return std::filesystem::exists(path, ignored) || std::filesystem::exists(path.parent_path(), ignored)
               ? path.string()
               : Utf8FromWide(word);
}

bool HasControlCharacters(std::u16string_view text)
{
    return std::ranges::any_of(text, [](WCHAR character) { return character < 32 || character == 127; });
}

// Hands a document or address to the program that the user chose for it.
bool OpenWithDesktop(const std::string& target, const std::string& directory)
{
    const Spawned opener = Spawn("xdg-open", {"xdg-open", target}, directory);
    // Success means that xdg-open was started, not that it found a program for the target.
    if (opener.error == 0)
        WatchChild(std::make_shared<Process>(opener.id));
    else
        SetLastError(ErrorFromErrno(opener.error));
    return opener.error == 0;
}

bool IsProgram(const std::string& path)
{
    struct stat file = {};
    // Folders usually have the execute permission too, so the test for a regular file keeps them
    // apart from programs.
    return stat(path.c_str(), &file) == 0 && S_ISREG(file.st_mode) && access(path.c_str(), X_OK) == 0;
}

} // namespace

BOOL CreateProcess(const WCHAR* program, const WCHAR* commandLine, void*, void*, BOOL, DWORD, void*,
                   const WCHAR* directory, const STARTUPINFO* startup, PROCESS_INFORMATION* information)
{
    std::vector<std::u16string> words = CommandLineArguments(commandLine ? commandLine : u"");
    // Without a command line the program's name serves as the first argument, which programs
    // expect to be their own name.
    if (words.empty() && program)
        words.push_back(program);
    if (words.empty() || words[0].empty())
        return Fail(ERROR_INVALID_PARAMETER);
    // The file to start and the first argument may differ: `program` decides what runs, while the
    // child sees words[0].
    const std::u16string name = program ? program : words[0];
    if (information)
        *information = {};

    ProgramStart start{ProgramStart::Process,       name, {words.begin() + 1, words.end()}, {},
                       directory ? directory : u"", 1};
    if (startup && (startup->dwFlags & STARTF_USESHOWWINDOW))
        start.show = startup->wShowWindow;
    bool started = false;
    if (AskStarter(start, started)) {
        if (!started)
            return Fail(ERROR_FILE_NOT_FOUND);
        // The test's program counts as ended at once with code 0, so code that waits for the
        // handle goes on.
        const auto ended = std::make_shared<Process>(0);
        ended->End(0);
        if (information)
            information->hProcess = AddObject(ended);
        return TRUE;
    }

    std::vector<std::string> arguments{Utf8FromWide(words[0])};
    std::transform(words.begin() + 1, words.end(), std::back_inserter(arguments), ArgumentText);
    const Spawned child = Spawn(ProgramPath(name), arguments, directory && *directory ? MapPath(directory) : "");
    if (child.error != 0)
        return Fail(ErrorFromErrno(child.error));
    const auto process = std::make_shared<Process>(child.id);
    // Not tied to `information`: the watching thread holds the process object itself, so the child
    // is waited for even if the caller wants no handle.
    WatchChild(process);
    if (information) {
        information->hProcess = AddObject(process);
        information->dwProcessId = static_cast<DWORD>(child.id);
    }
    return TRUE;
}

DWORD GetCurrentProcessId()
{
    return static_cast<DWORD>(getpid());
}

HANDLE GetCurrentProcess()
{
    // Made at the first call and shared by all later ones. No thread watches it, because waitpid
    // only works for children.
    static const HANDLE self = AddObject(std::make_shared<Process>(getpid()));
    return self;
}

ProgramStarter SetProgramStarter(ProgramStarter starter)
{
    std::lock_guard lock(gStarterLock);
    // Returns the previous starter, so that a test can put it back.
    return std::exchange(gStarter, std::move(starter));
}

// Follows the convention of ShellExecute that results above 32 mean success, hence the 33. Smaller
// values are error codes.
int ShellExecute(HWND, const WCHAR* verb, const WCHAR* file, const std::vector<std::u16string>& arguments,
                 const WCHAR* directory, int show)
{
    const std::u16string target = file ? file : u"";
    // xdg-open would read a target with a leading '-' as an option.
    if (target.empty() || target[0] == '-' || HasControlCharacters(target) ||
        std::ranges::any_of(arguments, HasControlCharacters)) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return ERROR_ACCESS_DENIED;
    }
    // Two or more letters before a colon name the kind of an address, not a drive.
    const size_t colon = target.find(u':');
    // "mailto:name" has its colon at 6 and is an address. "C:\a" has it at 1, and in "folder\a:b"
    // a backslash comes first, so both are treated as files.
    if (colon != target.npos && colon > 1 && target.find_first_of(u"\\/") > colon)
        return OpenUrl(target) ? 33 : static_cast<int>(GetLastError());

    bool started = false;
    if (AskStarter({ProgramStart::Document, target, arguments, verb ? verb : u"", directory ? directory : u"", show},
                   started))
        return started ? 33 : ERROR_FILE_NOT_FOUND;

    const std::string folder = directory && *directory ? MapPath(directory) : "";
    const std::string program = ProgramPath(target);
    const bool isPath = program.find('/') != program.npos;
    // An existing file that can't be executed is a document and goes to the desktop. A bare name
    // skips this, because only the spawn searches PATH for it.
    if (isPath && !IsProgram(program)) {
        if (access(program.c_str(), F_OK) != 0) {
            SetLastError(ERROR_FILE_NOT_FOUND);
            return ERROR_FILE_NOT_FOUND;
        }
        return OpenWithDesktop(program, folder) ? 33 : static_cast<int>(GetLastError());
    }
    std::vector<std::string> words{program};
    std::ranges::transform(arguments, std::back_inserter(words), ArgumentText);
    const Spawned child = Spawn(program, words, folder);
    if (child.error != 0) {
        SetLastError(ErrorFromErrno(child.error));
        return static_cast<int>(GetLastError());
    }
    WatchChild(std::make_shared<Process>(child.id));
    return 33;
}

bool OpenUrl(std::u16string_view address)
{
    // The colon must come before any of the other signs, so "a/b:c" has no scheme. An empty
    // address ends at the test for npos, before its first character is read.
    const size_t schemeEnd = address.find_first_of(u":/?#");
    if (schemeEnd == address.npos || address[schemeEnd] != u':' || !IsLetter(address[0]) ||
        HasControlCharacters(address))
        return Fail(ERROR_INVALID_PARAMETER);
    bool started = false;
    if (AskStarter({ProgramStart::Url, std::u16string(address), {}, {}, {}, 1}, started))
        return started;
    return OpenWithDesktop(Utf8FromWide(address), "");
}

} // namespace platform
