// Databases for tests, in folders of their own.
#pragma once

#include "tests/packages.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <signal.h>
#include <stdlib.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// The driver of MariaDB reads one byte after the end of its texts, which the sanitizer must ignore.
extern "C" __attribute__((used)) inline const char* __asan_default_suppressions()
{
    return "interceptor_via_lib:libmaodbc.so";
}

namespace client {

class TemporaryFolder
{
public:
    TemporaryFolder()
    {
        NeedPackage("libsqliteodbc");          // most tests put a database of SQLite there
        char name[] = "/tmp/databases-XXXXXX"; // short, since the addresses of sockets have a maximum length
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
class DatabaseServer
{
public:
    virtual ~DatabaseServer() { Stop(); }
    DatabaseServer(const DatabaseServer&) = delete;
    DatabaseServer& operator=(const DatabaseServer&) = delete;

    void Stop()
    {
        if (mProcess > 0 && kill(mProcess, mEndSignal) == 0)
            waitpid(mProcess, nullptr, 0);
        mProcess = -1;
    }
    void Restart()
    {
        Stop();
        Run();
    }

protected:
    explicit DatabaseServer(int endSignal)
        : mEndSignal(endSignal)
    {
        mbOwned = geteuid() != 0 || chown(mFolder.Get().c_str(), kNobody, kNobody) == 0;
    }

    virtual void Run() = 0;

    // Waits until the server is ready or has ended. On a busy machine it takes more than half a minute to start.
    template <class Condition> void WaitFor(Condition isReady) const
    {
        while (!isReady() && waitpid(mProcess, nullptr, WNOHANG) == 0)
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }

    pid_t Start(const std::string& path, std::vector<std::string> arguments) const
    {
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
        prctl(PR_SET_PDEATHSIG, mEndSignal); // the server must also end when the test crashes
        if (!freopen("/dev/null", "w", stdout) || !freopen("/dev/null", "w", stderr))
            _exit(1);
        execv(path.c_str(), texts.data());
        _exit(1);
    }

    TemporaryFolder mFolder;
    bool mbOwned = false; // true: the folder belongs to the user as whom the server runs
    pid_t mProcess = -1;

private:
    static constexpr unsigned kNobody = 65534; // the database servers refuse to run as root
    const int mEndSignal;
};

class PostgresServer : public DatabaseServer
{
public:
    PostgresServer()
        : DatabaseServer(SIGINT)
    {
        for (const char* package : {"postgresql", "odbc-postgresql"})
            NeedPackage(package);
        for (const auto& version : std::filesystem::directory_iterator("/usr/lib/postgresql"))
            mPrograms = version.path() / "bin/";
        int status = -1;
        if (mbOwned)
            waitpid(Start(mPrograms + "initdb", {"-D", mFolder.Get("data"), "-U", "tester", "-A", "trust", "-E", "UTF8",
                                                 "--locale=C", "--no-sync"}),
                    &status, 0);
        if (status == 0)
            Run();
    }

    // Stops the server's processes, as if the network connection was cut.
    void Pause(bool on) const
    {
        for (const auto& process : std::filesystem::directory_iterator("/proc")) {
            std::ifstream file(process.path() / "stat"); // "4711 (postgres) S 1 ..."
            std::string id, name, state;
            pid_t parent = 0;
            if (file >> id >> name >> state >> parent && (parent == mProcess || id == std::to_string(mProcess)))
                kill(std::stoi(id), on ? SIGSTOP : SIGCONT);
        }
    }

    std::string GetConnection(const std::string& kind = "Unicode") const
    {
        return "Driver=PostgreSQL " + kind + ";Servername=" + mFolder.Get() +
               ";Port=5432;Database=postgres;Uid=tester;Pwd=secret";
    }

private:
    void Run() override
    {
        const std::string data = mFolder.Get("data");
        mProcess = Start(mPrograms + "postgres",
                         {"-D", data, "-k", mFolder.Get(), "-c", "listen_addresses=", "-c", "fsync=off"});
        WaitFor([&] {
            std::ifstream file(data + "/postmaster.pid");
            return std::string(std::istreambuf_iterator<char>(file), {}).find("ready") != std::string::npos;
        });
    }

    std::string mPrograms;
};

class MariaServer : public DatabaseServer
{
public:
    MariaServer()
        : DatabaseServer(SIGTERM)
    {
        for (const char* package : {"mariadb-server", "odbc-mariadb"})
            NeedPackage(package);
        std::filesystem::create_directory(mFolder.Get("tests")); // each folder is a database
        if (geteuid() == 0)
            std::filesystem::permissions(mFolder.Get("tests"), std::filesystem::perms::all);
        Run();
    }

    std::string GetConnection() const
    {
        return "Driver=MariaDB Unicode;Socket=" + mFolder.Get("socket") + ";Database=tests;Uid=tester;Pwd=secret";
    }

private:
    void Run() override
    {
        mProcess =
            Start("/usr/sbin/mariadbd", {"--no-defaults", "--datadir=" + mFolder.Get(),
                                         "--socket=" + mFolder.Get("socket"), "--tmpdir=" + mFolder.Get(),
                                         "--skip-networking", "--skip-grant-tables", "--innodb-buffer-pool-size=8M",
                                         "--innodb-flush-log-at-trx-commit=0", "--character-set-server=utf8mb4",
                                         "--sql-mode=ANSI_QUOTES", "--max-recursive-iterations=4294967295"});
        WaitFor([&] { return GreetsClients(); });
    }

    // The socket's file is there some time before the server answers.
    bool GreetsClients() const
    {
        sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
        mFolder.Get("socket").copy(address.sun_path, sizeof address.sun_path - 1);
        const int client = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
        char greeting;
        const bool isGreeted = connect(client, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 &&
                               read(client, &greeting, 1) == 1;
        close(client);
        return isGreeted;
    }
};

} // namespace client
