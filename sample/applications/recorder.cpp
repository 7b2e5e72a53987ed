// A test tool in one file: it starts the client, records what a person does there, and lets it happen again.
//
//     recorder record visit.steps deskfront -host=127.0.0.1 -port=4711
//     recorder replay visit.steps deskfront -host=127.0.0.1 -port=4712
//
// A replay ends with 0 when every step did what it did before: the same events and the same forms.

#include "base/packing/zip_reader.h"
#include "base/records/buffer.h"
#include "base/text/base64.h"
#include "comm/recorder_action.h"

#include "platform/system/text.h"

#include <algorithm>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <map>
#include <regex>
#include <sstream>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

using namespace client;

namespace {

constexpr int kPatience = 30000; // ms, until the client stands

// The client, which connects back to the tool.
class Client
{
public:
    explicit Client(std::vector<std::string> command)
    {
        command.push_back("-TrialDepot=" + mPath);
        std::vector<char*> arguments;
        for (std::string& argument : command)
            arguments.push_back(argument.data());
        arguments.push_back(nullptr);
        mProcess = fork();
        if (mProcess == 0) {
            execvp(arguments[0], arguments.data());
            _exit(127);
        }
        constexpr int kSlice = 200; // ms
        for (int waited = 0; waited < kPatience && !mSocket.IsOpen() && !HasEnded(); waited += kSlice)
            mSocket = mListener.Accept(kSlice);
    }
    ~Client()
    {
        if (!mbHasEnded)
            waitpid(mProcess, nullptr, 0);
    }
    void End()
    {
        if (!HasEnded())
            kill(mProcess, SIGTERM);
    }

    std::optional<S_RecorderAction> Ask(const S_RecorderAction& action)
    {
        if (!mSocket.IsOpen() || !SendRecorderAction(mSocket, action))
            return {};
        return ReceiveRecorderAction(mSocket);
    }

private:
    bool HasEnded()
    {
        mbHasEnded = mbHasEnded || waitpid(mProcess, nullptr, WNOHANG) == mProcess;
        return mbHasEnded;
    }

    const std::string mPath =
        std::filesystem::temp_directory_path() / ("recorder-" + std::to_string(getpid()) + ".socket");
    platform::LocalListener mListener{mPath};
    platform::LocalSocket mSocket;
    pid_t mProcess = -1;
    bool mbHasEnded = false;
};

int Record(const std::string& file, const std::vector<std::string>& command)
{
    const auto recorded = Client(command).Ask({u"QTD2IEP_ACTION", u"RECORD", {}});
    if (!recorded) {
        std::cerr << "The client ended without a recording.\n";
        return 1;
    }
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

void EraseAttribute(std::string& line, const std::string& start)
{
    if (const size_t place = line.find(start); place != std::string::npos)
        line.erase(place, line.find('"', place + start.size()) + 1 - place);
}

// Elements are compared by their places: "H" is the number of one, "F" that of the one with the keyboard, and paths
// ("U") hold the numbers of all on the way.
void NumberByPlace(std::vector<std::string>& lines)
{
    static const std::regex own(" H=\"([0-9]+)\""), any("( [HFU]=\"|,)([0-9]+)(?=[\":,])");
    std::map<std::string, std::string> places;
    std::smatch found;
    for (const std::string& line : lines) {
        if (line.starts_with("<FE ") && std::regex_search(line, found, own))
            places.try_emplace(found[1], std::to_string(places.size()));
    }
    for (std::string& line : lines) {
        std::string numbered;
        std::string::const_iterator rest = line.begin();
        while (line.starts_with("<FE ") && std::regex_search(rest, line.cend(), found, any)) {
            const auto place = places.find(found[2]);
            numbered +=
                found.prefix().str() + found[1].str() + (place == places.end() ? found[2].str() : place->second);
            rest = found.suffix().first;
        }
        line = numbered + std::string(rest, line.cend());
    }
}

// The forms after a step, a line for each element and each thing about it. Where a form stands on the screen is the
// desktop's matter, and "R" only says which element it was in the recording.
std::vector<std::string> Unpack(const C_StringU& session)
{
    C_StringA archive;
    C_ZipReader zip;
    if (!Base64DecodeLine(session.ToStringA().GetView(), archive) || !zip.Open(archive.GetBytes()))
        return {};
    std::u16string units(static_cast<size_t>(zip.data.GetByteLength() / 2), u'\0');
    std::memcpy(units.data(), zip.data.GetDataBytes(), units.size() * 2);
    std::istringstream text(platform::Utf8FromWide(units));
    std::vector<std::string> lines;
    bool hasBegun = false, isForm = false; // before the first form stands where and when it was
    for (std::string line; std::getline(text, line);) {
        if (line.starts_with("<FE ")) {
            hasBegun = true;
            isForm = line.starts_with("<FE T=\"Form\"");
            EraseAttribute(line, " R=\"");
        }
        if (isForm)
            EraseAttribute(line, " G=\"");
        if (hasBegun && !(isForm && line.starts_with("<G>")))
            lines.push_back(line);
    }
    NumberByPlace(lines);
    return lines;
}

void ShowDifferences(const C_StringU& before, const C_StringU& after)
{
    constexpr int kMost = 10;
    const std::vector<std::string> old = Unpack(before), now = Unpack(after);
    int shown = 0;
    for (size_t i = 0; i < std::max(old.size(), now.size()) && shown < kMost; ++i) {
        const std::string was = i < old.size() ? old[i] : "", is = i < now.size() ? now[i] : "";
        if (was == is)
            continue;
        std::cout << "  was: " << was << "\n  is:  " << is << "\n";
        ++shown;
    }
}

int Replay(const std::string& file, const std::vector<std::string>& command)
{
    S_RecorderAction recorded;
    if (!Load(file, recorded)) {
        std::cerr << file << " holds no recording.\n";
        return 1;
    }
    // The first step only starts the application. "-start=" in Base64 of UTF-16 stands for its command line. A server
    // may number its forms anew in each run: what was open after the first click says which is which.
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
        client.End(); // nobody is there to close it
        return answer;
    }();
    if (!result) {
        std::cerr << "The client ended without a result.\n";
        return 1;
    }
    for (const C_StringU& line : result->lists[1])
        std::cerr << line.ToStringA().GetText() << "\n";
    const C_StringList& steps = result->lists[0];
    int different = 0;
    for (int32_t i = 0; i < recorded.lists[0].GetCount(); ++i) {
        const bool isSame = 3 * i + 1 < steps.GetCount() && Unpack(steps[3 * i + 1]) == Unpack(recorded.lists[0][i]);
        if (!isSame) {
            std::cout << "Step " << i + 1 << " looks different.\n";
            ShowDifferences(recorded.lists[0][i], 3 * i + 1 < steps.GetCount() ? steps[3 * i + 1] : C_StringU());
        }
        different += !isSame;
    }
    std::cout << (steps.IsEmpty() ? "No result" : steps[0].ToStringA().GetText()) << "\n";
    return result->value == u"IEP2QTD_EndReplaySession" && different == 0 ? 0 : 1;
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
