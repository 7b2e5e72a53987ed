// A test tool in one file: it starts the client, records what the user does there, and replays it.
//
//     recorder record visit.steps deskfront -host=127.0.0.1 -port=4711
//     recorder replay visit.steps deskfront -host=127.0.0.1 -port=4712
//
// A replay ends with exit code 0 when each step had the same result as in the recording: the same events and forms.

#include "base/packing/zip_reader.h"
#include "base/records/buffer.h"
#include "base/text/base64.h"
#include "comm/recorder_action.h"
#include "forms/recorded_action.h"

#include "platform/system/text.h"

#include <algorithm>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <map>
#include <sstream>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

using namespace client;

namespace {

constexpr int kPatience = 30000; // milliseconds until the client must have connected

// The client's process, which connects back to this tool.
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

// Each step has its forms and its events. Whoever cuts a file off loses some of them.
bool IsComplete(const S_RecorderAction& recorded)
{
    const auto& [sessions, dataShots, packages] = recorded.lists;
    return !packages.IsEmpty() && sessions.GetCount() == packages.GetCount() &&
           dataShots.GetCount() == packages.GetCount();
}

std::string FindBetween(const std::string& text, const std::string& start, const std::string& end)
{
    const size_t place = text.find(start);
    return place == std::string::npos
               ? std::string()
               : text.substr(place + start.size(), text.find(end, place + start.size()) - place - start.size());
}

// An element as it is after a step, with one line for each of its properties.
struct S_Element
{
    std::string id;    // its id in the recording; -1 for a new element
    std::string ownId; // its id in this session
    std::string focus; // of a form: the element with the keyboard focus
    std::vector<std::string> lines;

    std::string GetName() const
    {
        for (const std::string& line : lines) {
            if (line.starts_with("<L>"))
                return '"' + FindBetween(line, "<L>", "<") + '"';
        }
        return id == "-1" ? "an element without a text" : "element " + id;
    }
};

// In a replay the attribute "R" holds the id that the element has in the recording.
std::vector<S_Element> Unpack(const C_StringU& session, bool isReplay)
{
    C_StringA archive;
    C_ZipReader zip;
    if (!Base64DecodeLine(session.ToStringA().GetView(), archive) || !zip.Open(archive.GetBytes()))
        return {};
    std::u16string units(static_cast<size_t>(zip.data.GetByteLength() / 2), u'\0');
    std::memcpy(units.data(), zip.data.GetDataBytes(), units.size() * 2);
    std::istringstream text(platform::Utf8FromWide(units));
    std::vector<S_Element> elements;
    std::map<std::string, std::string> recorded;
    bool isForm = false;
    for (std::string line; std::getline(text, line);) {
        if (line.starts_with("<FE ")) {
            isForm = line.starts_with("<FE T=\"Form\"");
            const std::string id = FindBetween(line, " H=\"", "\"");
            elements.push_back(
                {isReplay ? FindBetween(line, " R=\"", "\"") : id, id, FindBetween(line, " F=\"", "\""), {}});
            recorded[id] = elements.back().id;
            continue;
        }
        // The place of a form on the screen is left out: the window manager chooses it.
        if (!elements.empty() && !line.starts_with("</FE>") && !(isForm && line.starts_with("<G>")))
            elements.back().lines.push_back(line);
    }
    for (S_Element& element : elements) {
        if (!element.focus.empty())
            element.lines.push_back("keyboard in " + recorded[element.focus]);
    }
    return elements;
}

std::vector<std::string> FindDifferences(const C_StringU& before, const C_StringU& after)
{
    std::vector<std::string> found;
    std::map<std::string, S_Element> old;
    for (S_Element& element : Unpack(before, false))
        old.emplace(element.id, std::move(element));
    for (const S_Element& now : Unpack(after, true)) {
        const auto was = old.find(now.id);
        if (was == old.end()) {
            found.push_back("new: " + now.GetName());
            continue;
        }
        const std::vector<std::string>& lines = was->second.lines;
        for (size_t i = 0; i < std::max(lines.size(), now.lines.size()); ++i) {
            const std::string line = i < lines.size() ? lines[i] : "", other = i < now.lines.size() ? now.lines[i] : "";
            if (line != other)
                found.push_back(was->second.GetName() + ": was " + line + ", is " + other);
        }
        old.erase(was);
    }
    for (const auto& [id, element] : old)
        found.push_back("missing: " + element.GetName());
    return found;
}

// --- What the server heard ------------------------------------------------------------------------------------------

std::vector<std::string> Split(const std::string& text, char separator)
{
    std::vector<std::string> pieces;
    std::istringstream stream(text);
    for (std::string piece; std::getline(stream, piece, separator);)
        pieces.push_back(piece);
    return pieces;
}

// What the user did, by the number of the action.
std::string Describe(int action)
{
    static const std::map<ShortcutAction, const char*> kActions = {
        {ShortcutAction::SetValue, "was changed"},
        {ShortcutAction::LeaveToTarget, "was left"},
        {ShortcutAction::ChooseInMenu, "opened a menu"},
        {ShortcutAction::Click, "was clicked"},
        {ShortcutAction::ChooseEntry, "got an entry"},
        {ShortcutAction::Close, "was closed"},
        {ShortcutAction::AnswerDialog, "was answered"},
        {ShortcutAction::ChooseCell, "got another cell"},
        {ShortcutAction::ChooseInFormMenu, "had an item of its menu chosen"},
        {ShortcutAction::Press, "was pressed"},
        {ShortcutAction::Shortcut, "got a key"},
        {ShortcutAction::DoubleClick, "was double-clicked"},
        {ShortcutAction::ToTop, "came to the front"},
        {ShortcutAction::Focus, "got the keyboard"},
        {ShortcutAction::LeaveCell, "had a cell left"},
    };
    const auto known = kActions.find(static_cast<ShortcutAction>(action));
    return known == kActions.end() ? "did action " + std::to_string(action) : known->second;
}

// The events of a step, one sentence each, without times and places. They come as lists with one entry for each event:
// what happened where, and the texts that belong to it.
std::vector<std::string> ReadEvents(const C_StringU& package, const C_StringU& session, bool isReplay)
{
    constexpr size_t kContent = 5; // the line behind the header
    const std::vector<std::string> lines = Split(package.ToStringA().GetText(), '\n');
    C_StringA decoded;
    if (lines.size() <= kContent || !Base64DecodeLine(lines[kContent], decoded))
        return {};
    const std::string text(decoded.GetView());
    const auto list = [&](const char* name) {
        return Split(FindBetween(text, "name=\"" + std::string(name) + "\"\r\n\r\n", "\r\n"), ';');
    };
    std::map<std::string, std::string> names;
    for (const S_Element& element : Unpack(session, isReplay))
        names[element.ownId] = element.GetName();
    const std::vector<std::string> keys = list("EVTID"), values = list("CONTENT"), narrow = list("SBCCONTENT");
    std::vector<std::string> events;
    for (size_t i = 0; i < keys.size(); ++i) {
        const std::vector<std::string> pieces = Split(keys[i], '~');
        const std::string id = keys[i].substr(1, keys[i].find_first_of(".^") - 1);
        std::string event = names.contains(id) ? names[id] : id == "0" ? "the server's menu" : "a closed element";
        event += " " + Describe(pieces.size() > 1 ? std::atoi(pieces[1].c_str()) : -1);
        for (const auto* texts : {&values, &narrow}) {
            for (const std::string& piece : Split(i < texts->size() ? (*texts)[i] : "", '|')) {
                C_StringU value = Base64DecodeToStringU(C_StringA(piece));
                event += value.IsEmpty() ? "" : " \"" + platform::Utf8FromWide(value.GetView()) + '"';
            }
        }
        events.push_back(event);
    }
    return events;
}

void CompareEvents(const std::vector<std::string>& before, const std::vector<std::string>& now,
                   std::vector<std::string>& found)
{
    for (size_t i = 0; i < std::max(before.size(), now.size()); ++i) {
        const std::string was = i < before.size() ? before[i] : "nothing", is = i < now.size() ? now[i] : "nothing";
        if (was != is) {
            found.push_back("the server heard before: " + was + "; and now: " + is);
            return; // the events behind it are others in any case
        }
    }
}

// The client gives four lines for each error: its number, the path to the element, the reason, and an empty one.
std::string FindReason(const C_StringList& errors)
{
    constexpr int32_t kReason = 2;
    return errors.GetCount() > kReason ? errors[kReason].ToStringA().GetText() : "The client gave no reason.";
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
    if (!result) {
        std::cerr << "The client ended without a result.\n";
        return 1;
    }
    const C_StringList& steps = result->lists[0]; // a line about the end, and three texts for each step
    const int32_t count = recorded.lists[2].GetCount(), done = std::min(steps.GetCount() / 3, count);
    int different = 0;
    for (int32_t i = 0; i < done; ++i) {
        constexpr size_t kMost = 10;
        const C_StringU &before = recorded.lists[0][i], &now = steps[3 * i + 1];
        std::vector<std::string> found = FindDifferences(before, now);
        CompareEvents(ReadEvents(recorded.lists[2][i], before, false), ReadEvents(steps[3 * i + 3], now, true), found);
        if (found.empty())
            continue;
        ++different;
        std::cout << "Step " << i + 1 << " is different.\n";
        if (found.size() > kMost) {
            found.resize(kMost);
            found.push_back("and more");
        }
        for (const std::string& line : found)
            std::cout << "  " << line << "\n";
    }
    if (result->value != u"IEP2QTD_EndReplaySession" || done < count) {
        std::cout << "The replay ended at step " << std::min(done + 1, count) << ": " << FindReason(result->lists[1])
                  << "\n";
        return 1;
    }
    std::cout << (different ? "FAILED: " + std::to_string(different) + " of " : "SUCCEEDED: ") << count << " steps\n";
    return different != 0;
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
