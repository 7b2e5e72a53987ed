/*
 * Starts the programs that pages depend on and inspects the running page processes through /proc.
 * The constructors fork a child and return without waiting for its result, so slow starts can
 * overlap; Enter and Succeeds do the waiting. Enter changes the environment of this process, so it
 * has to run before the programs that shall inherit the new display. ArePagesSandboxed judges
 * processes that already exist, so it belongs after the start of a page process.
 */
#include "embedding/web/page_helper/sandbox.h"

#include <csignal>
#include <cstdlib>
#include <cstring>
#include <dirent.h>
#include <fcntl.h>
#include <fstream>
#include <map>
#include <sstream>
#include <sys/prctl.h>
#include <sys/random.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

namespace pages {

namespace {

// Starts a program that ends with this one. `kept` is a file descriptor that it inherits.
pid_t Start(std::vector<std::string> words, int kept = -1)
{
    const pid_t parent = getpid();
    const pid_t child = fork();
    if (child != 0)
        return child;
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    // If the parent died before prctl took effect, no signal would come; a changed parent id
    // reveals that.
    if (getppid() != parent)
        _exit(1);
    // The pipe is created to close on exec; clearing the flag in the child lets just this program
    // inherit it.
    if (kept >= 0)
        fcntl(kept, F_SETFD, 0);
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    execvp(arguments[0], arguments.data());
    // Reached only when execvp fails. The nonzero code makes SandboxTest::Succeeds return false
    // when bwrap is missing.
    _exit(127);
}

// The key prevents other users of this machine from watching the pages. The entry in the key file is valid for every
// display number.
std::string keyFile;

bool WriteKeyFile()
{
    const char* const folder = getenv("TMPDIR");
    keyFile = std::string(folder ? folder : "/tmp") + "/pages-XXXXXX";
    // mkstemp replaces the X's in keyFile itself, so the string then holds the real name that the
    // server and Enter are given.
    const int file = mkstemp(keyFile.data());
    if (file < 0)
        return false;
    at_quick_exit([] { unlink(keyFile.c_str()); });
    char key[16];
    if (getrandom(key, sizeof key, 0) != sizeof key)
        return false;
    // Puts the length before the text in two bytes, high byte first: the 18 characters of the
    // protocol name give 00 12 in hexadecimal.
    const auto part = [](std::string_view text) {
        const char length[] = {static_cast<char>(text.size() >> 8), static_cast<char>(text.size())};
        return std::string(length, 2).append(text);
    };
    const std::string entry = "\xFF\xFF" + part("") + part("") + part("MIT-MAGIC-COOKIE-1") + part({key, sizeof key});
    const bool written = write(file, entry.data(), entry.size()) == static_cast<ssize_t>(entry.size());
    close(file);
    return written;
}

} // namespace

PrivateDisplay::PrivateDisplay()
{
    int numbers[2];
    // After a failure here mNumber stays -1, which Enter reports as false.
    if (!WriteKeyFile() || pipe2(numbers, O_CLOEXEC) != 0)
        return;
    // Without GLX the server loads no graphics drivers, which take most of its start time.
    Start({"Xvfb", "-displayfd", std::to_string(numbers[1]), "-screen", "0", "1280x1024x24", "-extension", "GLX",
           "-nolisten", "tcp", "-auth", keyFile},
          numbers[1]);
    // Only the server's side may keep the writing end. Otherwise the read in Enter would block
    // forever if the server ended without sending a number.
    close(numbers[1]);
    mNumber = numbers[0];
}

bool PrivateDisplay::Enter()
{
    // The last byte stays zero and ends the text: "5" with a line break becomes display ":5".
    char digits[16] = {};
    const bool runs = mNumber >= 0 && read(mNumber, digits, sizeof digits - 1) > 0;
    setenv("DISPLAY", (":" + std::to_string(atoi(digits))).c_str(), 1);
    setenv("XAUTHORITY", keyFile.c_str(), 1);
    unsetenv("WAYLAND_DISPLAY");
    return runs;
}

SandboxTest::SandboxTest()
    : mProcess(Start({"bwrap", "--unshare-pid", "--unshare-net", "--ro-bind", "/", "/", "--proc", "/proc", "--dev",
                      "/dev", "true"}))
{
}

bool SandboxTest::Succeeds()
{
    // If fork failed, mProcess is -1 and waitpid may return -1 too; the untouched status then
    // still gives false.
    int status = -1;
    return waitpid(mProcess, &status, 0) == mProcess && status == 0;
}

bool ArePagesSandboxed()
{
    struct Process
    {
        int parent = 0;
        bool runsPages = false;
        bool isInSandbox = false;
    };
    std::map<int, Process> processes;
    DIR* const folder = opendir("/proc");
    while (const dirent* const entry = folder ? readdir(folder) : nullptr) {
        const int id = atoi(entry->d_name);
        std::ifstream status("/proc/" + std::string(entry->d_name) + "/status");
        if (id <= 0 || !status)
            continue;
        Process& process = processes[id];
        bool isFiltered = false;
        bool isApart = false;
        for (std::string line; std::getline(status, line);) {
            std::istringstream words(line);
            std::string name, value, next;
            words >> name >> value >> next;
            // The kernel cuts this name to 15 characters, one less than WebKitWebProcess has, so
            // only its start is compared.
            if (name == "Name:")
                process.runsPages = value.starts_with("WebKitWebProc");
            else if (name == "PPid:")
                process.parent = atoi(value.c_str());
            else if (name == "Seccomp:")
                isFiltered = value == "2";
            else if (name == "NSpid:")
                isApart = !next.empty(); // it has another process id in a namespace of its own
        }
        // Seccomp mode 2 means that a filter is active, and "NSpid: 812 3" leaves 3 in `next`. One
        // sign without the other is not enough.
        process.isInSandbox = isFiltered && isApart;
    }
    if (folder)
        closedir(folder);

    // Follows the parents up to this process, so that pages of other programs do not count. A
    // parent that is not in the map is inserted with parent 0, which ends the walk.
    const auto isOurs = [&](int id) {
        for (int steps = 0; id > 1 && steps < 20; ++steps, id = processes[id].parent)
            if (id == getpid())
                return true;
        return false;
    };
    bool found = false;
    // Loops over a copy because isOurs may insert into the map.
    for (const auto& [id, process] : std::map(processes)) {
        if (!process.runsPages || !isOurs(id))
            continue;
        found = true;
        if (!process.isInSandbox)
            return false;
    }
    return found;
}

} // namespace pages
