// An X server without a screen, and the tools with which the tests act as other programs on it.
#pragma once

#include <array>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

namespace platform {

// Runs Xvfb as a child process for the lifetime of the object, with an optional window manager
// beside it. The server picks a free display number and reports it through a pipe; the name made
// of it is what later commands and the manager get as DISPLAY. If the start fails, the name stays
// empty, so IsRunning() must be asked first.
class VirtualServer
{
public:
    explicit VirtualServer(const std::string& screen = "1024x768x24", const std::vector<std::string>& options = {})
    {
        int numbers[2];
        if (pipe(numbers) != 0)
            return;
        std::vector<std::string> words = {
            "Xvfb", "-displayfd", std::to_string(numbers[1]), "-screen", "0", screen, "-nolisten", "tcp", "-noreset"};
        words.insert(words.end(), options.begin(), options.end());
        mProcess = Start(std::move(words));
        // The child has inherited this end by now. With it closed here, the read below ends with 0
        // if Xvfb can't be started, instead of waiting forever.
        close(numbers[1]);
        char digits[16] = {};
        if (read(numbers[0], digits, sizeof digits - 1) > 0)
            mName = ":" + std::to_string(atoi(digits));
        close(numbers[0]);
        if (IsRunning())
            Run("setxkbmap de");
    }
    ~VirtualServer()
    {
        End(mManager);
        End(mProcess);
    }
    VirtualServer(const VirtualServer&) = delete;
    VirtualServer& operator=(const VirtualServer&) = delete;

    bool IsRunning() const { return !mName.empty(); }
    const std::string& Name() const { return mName; }

    // Runs a shell command on this X server and returns its output.
    std::string Run(const std::string& command) const
    {
        FILE* const output = popen(("export DISPLAY=" + mName + "; exec 2>&1; " + command).c_str(), "r");
        std::string text;
        std::array<char, 4096> part;
        while (const size_t count = fread(part.data(), 1, part.size(), output))
            text.append(part.data(), count);
        pclose(output);
        return text;
    }

    void StartManager() { mManager = Start({"openbox", "--sm-disable"}); }
    void EndManager()
    {
        End(mManager);
        // Otherwise the destructor would send a signal to a process number that may belong to
        // another process by then.
        mManager = 0;
    }

private:
    pid_t Start(std::vector<std::string> words) const
    {
        const pid_t parent = getpid();
        const pid_t child = fork();
        if (child != 0)
            return child;
        prctl(PR_SET_PDEATHSIG, SIGKILL); // the server also ends when the test crashes
        // If the parent ended before prctl took effect, no signal would come any more.
        if (getppid() != parent)
            _exit(1);
        setenv("DISPLAY", mName.c_str(), 1);
        std::vector<char*> arguments;
        for (std::string& word : words)
            arguments.push_back(word.data());
        arguments.push_back(nullptr);
        if (!getenv("PLATFORM_X11_ERRORS"))
            freopen("/dev/null", "w", stderr);
        execvp(arguments[0], arguments.data());
        // Reached when execvp fails. Unlike exit, it doesn't run the exit handlers copied from the
        // test.
        _exit(127);
    }
    static void End(pid_t process)
    {
        // 0 means not started and -1 a failed fork; kill would take these for whole groups of
        // processes.
        if (process <= 0)
            return;
        kill(process, SIGTERM);
        waitpid(process, nullptr, 0);
    }

    pid_t mProcess = 0;
    pid_t mManager = 0;
    std::string mName;
};

} // namespace platform
