// A program of ours that runs in a process of its own. It exchanges messages with this one over a pair of sockets, and
// gets no other open file or connection of this process. When it crashes, this program continues.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <sys/types.h>
#include <thread>

namespace platform {

// The socket on which the helper exchanges messages with this program.
inline constexpr int kHelperSocket = 3;
// Each message follows its length, a uint32 in the machine's order.
inline constexpr uint32_t kLongestHelperMessage = 1u << 28;

class HelperProgram
{
public:
    // Called on a thread of its own, message by message.
    struct Listener
    {
        std::function<void(std::string message)> onMessage;
        std::function<void()> onEnd; // once, also when the program could not be started
    };
    // The variables are added to those of this process.
    HelperProgram(const std::string& path, const std::map<std::string, std::string>& variables, Listener listener);
    ~HelperProgram(); // ends the helper
    HelperProgram(const HelperProgram&) = delete;
    HelperProgram& operator=(const HelperProgram&) = delete;

    // Never waits: messages that the helper has not read yet are kept.
    void Send(const std::string& message);

private:
    bool Start(const std::string& path, const std::map<std::string, std::string>& variables);
    void Run();
    bool TakeWhatIsThere();
    bool WriteWhatFits();
    void WaitForEnd();

    const Listener mListener;
    const pid_t mOwner; // the process that started the helper; copies made by fork must leave it alone
    pid_t mProcess = 0;
    int mSocket = -1;
    int mWakeUp = -1;
    std::string mReceived;

    std::mutex mLock;
    std::string mWaiting; // to be written
    bool mbEnds = false;

    std::thread mThread;
};

// The path of a program in the same folder as this one, in UTF-8.
std::string PathBesideProgram(const std::string& name);

} // namespace platform
