// A test tool in one file: it starts the client, records what the user does there, and replays it.
//
//     recorder record visit.steps deskfront -host=127.0.0.1 -port=4711
//     recorder replay visit.steps deskfront -host=127.0.0.1 -port=4712
//
// A replay ends with exit code 0 when each step had the same result as in the recording: the same events and forms.

#include "sample/applications/recorder/comparison.h"

#include "base/records/buffer.h"

#include <csignal>
#include <fstream>
#include <iostream>
#include <iterator>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

using namespace client;
using namespace recorder;

namespace {

constexpr int kPatience = 30000; // milliseconds until the client must have called back

// The client's process, which connects back to this tool.
class Client
{
public:
    explicit Client(std::vector<std::string> command)
        : mName(command[0])
    {
        command.push_back("-TrialDepot=" + mPath);
        std::vector<char*> arguments;
        for (std::string& argument : command)
            arguments.push_back(argument.data());
        arguments.push_back(nullptr);
        mProcess = fork();
        if (mProcess == 0) {
            execvp(arguments[0], arguments.data());
            _exit(kNoProgram);
        }
        constexpr int kSlice = 200; // ms
        for (int waited = 0; waited < kPatience && !mSocket.IsOpen() && !HasEnded(); waited += kSlice)
            mSocket = mListener.Accept(kSlice);
    }
    ~Client()
    {
        if (!HasEnded())
            waitpid(mProcess, nullptr, 0);
    }
    void End()
    {
        if (!HasEnded())
            kill(mProcess, SIGTERM);
    }

    // Returns what the client answers when its work is done. If there is nothing, the user is told why.
    std::optional<S_RecorderAction> Ask(const S_RecorderAction& action)
    {
        std::optional<S_RecorderAction> answer;
        if (mSocket.IsOpen() && SendRecorderAction(mSocket, action))
            answer = ReceiveRecorderAction(mSocket);
        if (answer && answer->value == u"IEP2QTD_ConnectFailed") {
            std::cerr << "The client cannot connect to the server. " << FindStartFailure(*answer) << '\n';
            answer.reset();
        } else if (!answer && mSocket.IsOpen()) {
            std::cerr << "The client ended without a result.\n";
        } else if (!answer && !HasEnded()) {
            std::cerr << mName << " runs, but has not called back. Is it the client?\n";
            End();
        } else if (!answer && WEXITSTATUS(mStatus) == kNoProgram) {
            std::cerr << mName << " cannot be started. Is it the client's path?\n";
        } else if (!answer) {
            std::cerr << "The client ended before it had connected.\n";
        }
        return answer;
    }

private:
    static constexpr int kNoProgram = 127; // the exit code that shells use, too

    bool HasEnded()
    {
        mbHasEnded = mbHasEnded || waitpid(mProcess, &mStatus, WNOHANG) == mProcess;
        return mbHasEnded;
    }

    const std::string mName;
    // Short, since the addresses of sockets have a maximum length.
    const std::string mPath = "/tmp/recorder-" + std::to_string(getpid()) + ".socket";
    platform::LocalListener mListener{mPath};
    platform::LocalSocket mSocket;
    pid_t mProcess = -1;
    int mStatus = 0;
    bool mbHasEnded = false;
};

int Record(const std::string& file, const std::vector<std::string>& command)
{
    if (!std::ofstream(file, std::ios::app)) { // also keeps an older recording until there is a new one
        std::cerr << file << " cannot be written.\n";
        return 1;
    }
    const auto recorded = Client(command).Ask({u"QTD2IEP_ACTION", u"RECORD", {}});
    if (!recorded)
        return 1;
    C_Buffer buffer;
    recorded->Write(buffer);
    buffer.EndRecord();
    std::ofstream(file, std::ios::binary)
        .write(reinterpret_cast<const char*>(buffer.GetData()), buffer.GetDataLength());
    std::cout << recorded->lists[2].GetCount() << " steps recorded\n";
    return 0;
}

bool Load(const std::string& file, S_RecorderAction& recorded)
{
    std::ifstream stream(file, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(stream), {}};
    C_Buffer buffer = C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size()));
    return !bytes.empty() && recorded.Read(buffer);
}

int Replay(const std::string& file, const std::vector<std::string>& command)
{
    S_RecorderAction recorded;
    if (!Load(file, recorded)) {
        std::cerr << file << " holds no recording.\n";
        return 1;
    }
    if (!IsComplete(recorded)) {
        std::cerr << "The recording is incomplete.\n";
        return 1;
    }
    // The first step only starts the application: "-start=" in Base64 of UTF-16 stands for its command line. The forms
    // that were open after the first click are sent along, as a server may number its forms anew in each run.
    S_RecorderAction replay{u"QTD2IEP_REPLAY", u"", {}};
    replay.lists[0].Add({});
    replay.lists[1].Add(recorded.lists[0].IsEmpty() ? C_StringU() : recorded.lists[0][0]);
    replay.lists[2].Add(u"CMDCONTENT^LQBzAHQAYQByAHQAPQA=");
    for (int32_t i = 0; i < recorded.lists[2].GetCount(); ++i) {
        replay.lists[0].Add(recorded.lists[2][i]);
        replay.lists[1].Add(recorded.lists[0][i]);
        replay.lists[2].Add({});
    }
    const auto result = [&] {
        Client client(command);
        const auto answer = client.Ask(replay);
        client.End(); // nobody else closes the client
        return answer;
    }();
    if (!result)
        return 1;
    return Compare(recorded, *result, std::cout) ? 0 : 1;
}

} // namespace

int main(int count, char** arguments)
{
    const std::vector<std::string> words(arguments, arguments + count);
    if (count < 4 || (words[1] != "record" && words[1] != "replay")) {
        std::cerr << "recorder record|replay FILE CLIENT -host=... -port=...\n";
        return 2;
    }
    const std::vector<std::string> command(words.begin() + 3, words.end());
    return words[1] == "record" ? Record(words[2], command) : Replay(words[2], command);
}
