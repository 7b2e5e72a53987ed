// Databases for tests, in folders of their own.
#pragma once

#include <chrono>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <signal.h>
#include <stdlib.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace client {

class TemporaryFolder
{
public:
    TemporaryFolder()
    {
        char name[] = "/tmp/databases-XXXXXX"; // short, since addresses of sockets are
        mPath = mkdtemp(name);
    }
    ~TemporaryFolder()
    {
        std::error_code ignored;
        std::filesystem::remove_all(mPath, ignored);
    }
    std::string Get(const char* file = "") const { return (mPath / file).string(); }

private:
    std::filesystem::path mPath;
};

// A database server that listens on a socket in its folder, and ends with this object.
class PostgresServer
{
public:
    PostgresServer()
    {
        const std::string data = mFolder.Get("data");
        if (geteuid() == 0 && chown(mFolder.Get().c_str(), kNobody, kNobody) != 0)
            return;
        int status = -1;
        waitpid(Start("initdb", {"-D", data, "-U", "tester", "-A", "trust", "-E", "UTF8", "--locale=C", "--no-sync"}),
                &status, 0);
        if (status != 0)
            return;
        mProcess = Start("postgres", {"-D", data, "-k", mFolder.Get(), "-c", "listen_addresses=", "-c", "fsync=off"});
        constexpr int kPatience = 600;
        for (int i = 0; i < kPatience && !IsReady(data + "/postmaster.pid"); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    ~PostgresServer() { Stop(); }

    void Stop()
    {
        if (mProcess > 0 && kill(mProcess, SIGINT) == 0)
            waitpid(mProcess, nullptr, 0);
        mProcess = -1;
    }

    std::string GetConnection() const
    {
        return "Driver=PostgreSQL Unicode;Servername=" + mFolder.Get() +
               ";Port=5432;Database=postgres;Uid=tester;Pwd=secret";
    }

private:
    static constexpr unsigned kNobody = 65534; // it refuses to run as root

    static bool IsReady(const std::string& stateFile)
    {
        std::ifstream file(stateFile);
        return std::string(std::istreambuf_iterator<char>(file), {}).find("ready") != std::string::npos;
    }

    static pid_t Start(const std::string& program, std::vector<std::string> arguments)
    {
        std::string path = program;
        for (const auto& version : std::filesystem::directory_iterator("/usr/lib/postgresql"))
            path = version.path() / "bin" / program;
        arguments.insert(arguments.begin(), path);
        std::vector<char*> texts;
        for (std::string& argument : arguments)
            texts.push_back(argument.data());
        texts.push_back(nullptr);
        const pid_t process = fork();
        if (process != 0)
            return process;
        if (geteuid() == 0 && (setgid(kNobody) != 0 || setuid(kNobody) != 0 || chdir("/") != 0))
            _exit(1);
        prctl(PR_SET_PDEATHSIG, SIGINT); // a test that fails badly leaves no server behind
        if (!freopen("/dev/null", "w", stdout) || !freopen("/dev/null", "w", stderr))
            _exit(1);
        execv(path.c_str(), texts.data());
        _exit(1);
    }

    TemporaryFolder mFolder;
    pid_t mProcess = -1;
};

} // namespace client
