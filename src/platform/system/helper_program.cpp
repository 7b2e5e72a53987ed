/*
 * Starts a helper process and exchanges length-prefixed messages with it over a socket pair. One
 * thread per object runs the poll loop: it writes what Send has queued, cuts received bytes into
 * messages for the listener, and calls onEnd last. Send and the destructor talk to that thread
 * through mWaiting and mbEnds, both guarded by mLock, and wake it through an eventfd. The
 * destructor stops the thread before it closes the socket and waits for the process.
 */
#include "platform/system/helper_program.h"

#include "platform/system/spawn_attributes.h"
#include "platform/system/threads.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <poll.h>
#include <spawn.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>
#include <vector>

namespace platform {

HelperProgram::HelperProgram(const std::string& path, const std::map<std::string, std::string>& variables,
                             Listener listener)
    : mListener(std::move(listener))
    , mOwner(getpid())
    , mWakeUp(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))
{
    const bool started = Start(path, variables);
    // The thread also starts after a failure, so that onEnd comes from the same thread in either
    // case and not from inside the constructor.
    mThread = std::thread([this, started] {
        SetThreadName("helper");
        if (started)
            Run();
        mListener.onEnd();
    });
}

HelperProgram::~HelperProgram()
{
    // Destroying a std::thread that is still joinable ends the program, so it is moved to an
    // object that is not deleted. The copy returns before it could wait for or kill the helper.
    if (mOwner != getpid()) {
        // The thread does not exist in a forked copy, so its object is leaked, not joined.
        new std::thread(std::move(mThread));
        return;
    }
    {
        const std::lock_guard guard(mLock);
        mbEnds = true;
    }
    eventfd_write(mWakeUp, 1);
    // After the join nothing else uses the socket or the eventfd, so both can be closed.
    mThread.join();
    if (mSocket >= 0)
        close(mSocket); // tells the helper to end
    WaitForEnd();
    close(mWakeUp);
}

// Returns this program's environment with these variables, which replace those of the same name.
static std::vector<std::string> EnvironmentWith(const std::map<std::string, std::string>& variables)
{
    std::vector<std::string> environment;
    // Compares whole names up to the "=": a new LANG replaces "LANG=de" but keeps "LANGUAGE=de".
    for (char** entry = environ; *entry; ++entry)
        if (!variables.contains(std::string(*entry, strcspn(*entry, "="))))
            environment.emplace_back(*entry);
    for (const auto& [name, value] : variables)
        environment.push_back(name + "=" + value);
    return environment;
}

bool HelperProgram::Start(const std::string& path, const std::map<std::string, std::string>& variables)
{
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, sockets) != 0)
        return false;
    mSocket = sockets[0];
    // Makes only this end non-blocking. WriteWhatFits sends while holding mLock, so a blocking
    // send would also hold up callers of Send.
    fcntl(mSocket, F_SETFL, O_NONBLOCK);

    std::vector<std::string> environment = EnvironmentWith(variables);
    // These pointers lead into the strings of environment, which must stay unchanged until
    // posix_spawn returns.
    std::vector<char*> list;
    for (std::string& entry : environment)
        list.push_back(entry.data());
    list.push_back(nullptr);

    // The child carries out these actions in order. The socket is put in place first, stdout is
    // copied from stderr only after stderr has its target, and everything above the socket is
    // closed last.
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, sockets[1], kHelperSocket);
    posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    if (!getenv("PLATFORM_HELPER_OUTPUT"))
        posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_adddup2(&actions, STDERR_FILENO, STDOUT_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&actions, kHelperSocket + 1);
    const SpawnAttributes attributes(true);
    char* const arguments[] = {const_cast<char*>(path.c_str()), nullptr};
    const int error = posix_spawn(&mProcess, path.c_str(), &actions, attributes.Get(), arguments, list.data());
    posix_spawn_file_actions_destroy(&actions);
    // Were this copy of the helper's end left open, recv would not report the end when the helper
    // exits.
    close(sockets[1]);
    // Keeps WaitForEnd from waiting for or killing a process that was not started.
    if (error != 0)
        mProcess = 0;
    return error == 0;
}

void HelperProgram::Send(const std::string& message)
{
    const auto length = static_cast<uint32_t>(message.size());
    {
        const std::lock_guard guard(mLock);
        // Length and text are appended under one lock, so messages from several threads can't mix.
        mWaiting.append(reinterpret_cast<const char*>(&length), sizeof length).append(message);
    }
    eventfd_write(mWakeUp, 1);
}

void HelperProgram::Run()
{
    for (;;) {
        bool writes = false;
        {
            const std::lock_guard guard(mLock);
            if (mbEnds)
                return;
            // POLLOUT is asked for only while something waits, because a writable socket would
            // otherwise end each poll at once.
            writes = !mWaiting.empty();
        }
        pollfd descriptors[] = {{mSocket, static_cast<short>(POLLIN | (writes ? POLLOUT : 0)), 0},
                                {mWakeUp, POLLIN, 0}};
        // The eventfd keeps its count, so a wake-up between the check above and this call is not
        // lost. An interrupted poll leaves revents at 0, and the loop goes round again.
        poll(descriptors, 2, -1);
        eventfd_t count = 0;
        if (descriptors[1].revents)
            eventfd_read(mWakeUp, &count);
        if (descriptors[0].revents & POLLOUT && !WriteWhatFits())
            return;
        // Includes hang-ups and errors, which recv then reports.
        if (descriptors[0].revents & ~POLLOUT && !TakeWhatIsThere())
            return;
    }
}

bool HelperProgram::WriteWhatFits()
{
    const std::lock_guard guard(mLock);
    // May send only a part, and the rest stays queued. MSG_NOSIGNAL turns a closed peer into an
    // error instead of SIGPIPE.
    const ssize_t count = send(mSocket, mWaiting.data(), mWaiting.size(), MSG_NOSIGNAL);
    if (count > 0)
        mWaiting.erase(0, static_cast<size_t>(count));
    return count >= 0 || errno == EAGAIN || errno == EINTR;
}

// Returns false when the helper is gone or sends an invalid message.
bool HelperProgram::TakeWhatIsThere()
{
    const size_t known = mReceived.size();
    constexpr size_t kPart = 1 << 18;
    mReceived.resize(known + kPart);
    const ssize_t count = recv(mSocket, mReceived.data() + known, kPart, 0);
    mReceived.resize(known + static_cast<size_t>(std::max<ssize_t>(count, 0)));
    if (count <= 0)
        return count < 0 && (errno == EAGAIN || errno == EINTR);
    size_t taken = 0;
    // Cuts off complete messages and keeps the rest for the next call. With length 5, "hello" and
    // two more bytes, taken goes from 0 to 9, and the two bytes remain as the start of the next
    // length.
    for (uint32_t length = 0; mReceived.size() - taken >= sizeof length; taken += sizeof length + length) {
        std::memcpy(&length, mReceived.data() + taken, sizeof length);
        if (length > kLongestHelperMessage)
            return false;
        if (mReceived.size() - taken - sizeof length < length)
            break;
        // mLock is not held here, so the listener may call Send.
        mListener.onMessage(mReceived.substr(taken + sizeof length, length));
    }
    mReceived.erase(0, taken);
    return true;
}

// A helper that has not ended after a second is killed, together with all that it has started.
void HelperProgram::WaitForEnd()
{
    if (mProcess <= 0)
        return;
    for (int attempt = 0; attempt < 100; ++attempt) {
        // 0 means still running; any other result ends the wait. 100 rounds of 10 ms make the
        // second.
        if (waitpid(mProcess, nullptr, WNOHANG) != 0)
            return;
        usleep(10000);
    }
    // A negative number addresses the whole process group. The waitpid that follows collects the
    // killed process, so no zombie stays.
    kill(-mProcess, SIGKILL);
    waitpid(mProcess, nullptr, 0);
}

std::string PathBesideProgram(const std::string& name)
{
    std::error_code ignored;
    // If the link can't be read, the path is empty and the result is the bare name.
    return std::filesystem::read_symlink("/proc/self/exe", ignored).replace_filename(name).string();
}

} // namespace platform
