#include "sample/applications/recorder/comparison.h"

#include "base/packing/zip_reader.h"
#include "base/text/base64.h"
#include "forms/recorded_action.h"

#include "platform/system/text.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <ostream>
#include <sstream>
#include <string>
#include <vector>

using namespace client;

namespace recorder {

namespace {

std::string FindBetween(const std::string& text, const std::string& start, const std::string& end)
{
    const size_t place = text.find(start);
    return place == std::string::npos
               ? std::string()
               : text.substr(place + start.size(), text.find(end, place + start.size()) - place - start.size());
}

std::vector<std::string> Split(const std::string& text, char separator)
{
    std::vector<std::string> pieces;
    std::istringstream stream(text);
    for (std::string piece; std::getline(stream, piece, separator);)
        pieces.push_back(piece);
    return pieces;
}

// --- What the forms looked like -------------------------------------------------------------------------------------

// An element as it is after a step, with one line for each of its properties.
struct S_Element
{
    std::string id;    // its id in the recording; -1 for a new element
    std::string ownId; // its id in this session
    std::string focus; // of a form: the element with the keyboard focus
    std::string name;  // as a tester would call it
    std::vector<std::string> lines;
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
    std::string label; // the last text before the element
    bool isForm = false;
    for (std::string line; std::getline(text, line);) {
        if (line.starts_with("<FE ")) {
            isForm = line.starts_with("<FE T=\"Form\"");
            const std::string id = FindBetween(line, " H=\"", "\"");
            elements.push_back({isReplay ? FindBetween(line, " R=\"", "\"") : id,
                                id,
                                FindBetween(line, " F=\"", "\""),
                                label.empty() ? "an element without a text" : "the element behind " + label,
                                {}});
            recorded[id] = elements.back().id;
            continue;
        }
        if (line.starts_with("<L>") && !elements.empty()) {
            constexpr std::string_view kMnemonic = "&#38;";
            label = '"' + FindBetween(line, "<L>", "<") + '"';
            if (const size_t mark = label.find(kMnemonic); mark != std::string::npos)
                label.erase(mark, kMnemonic.size());
            elements.back().name = isForm ? "the form " + label : label;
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
            found.push_back("new: " + now.name);
            continue;
        }
        const std::vector<std::string>& lines = was->second.lines;
        for (size_t i = 0; i < std::max(lines.size(), now.lines.size()); ++i) {
            const std::string line = i < lines.size() ? lines[i] : "", other = i < now.lines.size() ? now.lines[i] : "";
            if (line != other)
                found.push_back(was->second.name + ": was " + line + ", is " + other);
        }
        old.erase(was);
    }
    for (const auto& [id, element] : old)
        found.push_back("missing: " + element.name);
    return found;
}

// --- What the server heard ------------------------------------------------------------------------------------------

const char* Describe(int action)
{
    static const std::map<ShortcutAction, const char*> kActions = {
        {ShortcutAction::SetValue, "was changed"},
        {ShortcutAction::LeaveToTarget, "was left"},
        {ShortcutAction::ChooseInMenu, "had a menu item chosen"},
        {ShortcutAction::Click, "was clicked"},
        {ShortcutAction::ChooseEntry, "had an entry chosen"},
        {ShortcutAction::Close, "was closed"},
        {ShortcutAction::AnswerDialog, "was answered"},
        {ShortcutAction::ChooseInCell, "had an entry chosen"},
        {ShortcutAction::ChooseCell, "had a cell chosen"},
        {ShortcutAction::ChooseInFormMenu, "had a menu item chosen"},
        {ShortcutAction::UnfoldNode, "had a node opened"},
        {ShortcutAction::FoldNode, "had a node closed"},
        {ShortcutAction::ExpireTimer, "ran out"},
        {ShortcutAction::Press, "was pressed"},
        {ShortcutAction::ChooseNode, "had a node chosen"},
        {ShortcutAction::Shortcut, "got a key"},
        {ShortcutAction::DoubleClick, "was double-clicked"},
        {ShortcutAction::ToTop, "came to the front"},
        {ShortcutAction::MoveAndSize, "was moved or got another size"},
        {ShortcutAction::Focus, "got the keyboard"},
        {ShortcutAction::LeaveCell, "had a cell left"},
        {ShortcutAction::TurnPages, "had a page chosen"},
        {ShortcutAction::IdleClick, "was clicked"},
    };
    const auto known = kActions.find(static_cast<ShortcutAction>(action));
    return known == kActions.end() ? "was used" : known->second;
}

struct S_StepEvent
{
    std::string id; // of the element, in its own session
    std::string sentence;
};

// Times and places are left out. The events come as lists with one entry for each of them: what happened where, and the
// texts that belong to it.
std::vector<S_StepEvent> ReadEvents(const C_StringU& package, const C_StringU& session, bool isReplay)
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
    std::map<std::string, std::string> names{{"0", "a menu or question of the server"}};
    for (const S_Element& element : Unpack(session, isReplay))
        names[element.ownId] = element.name;
    const std::vector<std::string> keys = list("EVTID"), values = list("CONTENT"), narrow = list("SBCCONTENT");
    std::vector<S_StepEvent> events;
    for (size_t i = 0; i < keys.size(); ++i) {
        const std::vector<std::string> pieces = Split(keys[i], '~');
        const std::string id = keys[i].substr(1, keys[i].find_first_of(".^") - 1);
        const auto name = names.find(id);
        std::string sentence = (name == names.end() ? "an element that is closed now" : name->second) + ' ' +
                               Describe(pieces.size() > 1 ? std::atoi(pieces[1].c_str()) : -1);
        for (const auto* texts : {&values, &narrow}) {
            for (const std::string& piece : Split(i < texts->size() ? (*texts)[i] : "", '|')) {
                const C_StringU value = Base64DecodeToStringU(C_StringA(piece));
                sentence += value.IsEmpty() ? "" : " \"" + platform::Utf8FromWide(value.GetView()) + '"';
            }
        }
        events.push_back({id, sentence});
    }
    return events;
}

void CompareEvents(const std::vector<S_StepEvent>& before, const std::vector<S_StepEvent>& now,
                   std::vector<std::string>& found)
{
    for (size_t i = 0; i < std::max(before.size(), now.size()); ++i) {
        const std::string was = i < before.size() ? before[i].sentence : "nothing more";
        const std::string is = i < now.size() ? now[i].sentence : "nothing more";
        if (was != is) {
            found.push_back("the server heard before: " + was + "; and now: " + is);
            return; // the events behind it are others in any case
        }
    }
}

// --- Why a replay ended ---------------------------------------------------------------------------------------------

// The client gives four lines for each error: its number, the path to the element, the reason, and an empty one. Its
// reasons speak of numbers and trees, so those that a change of a form can have are said again here.
std::string FindReason(const C_StringList& errors, const std::vector<S_StepEvent>& events)
{
    static const std::map<int, const char*> kReasons = {
        {1, "no question is open"},
        {2, "it stands elsewhere in the form"},
        {3, "it stands elsewhere in the form, or others were added before it"},
        {4, "it stands elsewhere in the form"},
        {5, "it stands elsewhere in the form"},
        {6, "it is missing, or has another name"},
        {7, "it has another name, and several elements could be meant"},
        {9, "a question is open"},
        {10, "it is missing"},
        {13, "it is missing"},
        {14, "another dialog is open"},
        {19, "its row is missing"},
    };
    constexpr int32_t kPath = 1, kReason = 2;
    if (errors.GetCount() <= kReason)
        return "the client gave no reason";
    const auto line = [&](int32_t index) { return platform::Utf8FromWide(errors[index].GetView()); };
    const std::string id = FindBetween(line(kPath), " : ", ":");
    const auto event = std::ranges::find(events, id, &S_StepEvent::id);
    const auto known = kReasons.find(std::atoi(FindBetween(line(0), " : ", " ").c_str()));
    const std::string quoted = FindBetween(line(kReason), "error occured: '", "\n");
    const std::string reason = known != kReasons.end() ? known->second
                               : quoted.empty()        ? line(kReason)
                                                       : quoted.substr(0, quoted.size() - 1);
    return event == events.end() ? reason : "before, " + event->sentence + ", but now: " + reason;
}

} // namespace

// Each step has its forms and its events. Whoever cuts a file off loses some of them.
bool IsComplete(const S_RecorderAction& recorded)
{
    const auto& [sessions, dataShots, packages] = recorded.lists;
    return !packages.IsEmpty() && sessions.GetCount() == packages.GetCount() &&
           dataShots.GetCount() == packages.GetCount();
}

bool Compare(const S_RecorderAction& recorded, const S_RecorderAction& replayed, std::ostream& report)
{
    const auto& [sessions, dataShots, packages] = recorded.lists;
    const C_StringList& steps = replayed.lists[0]; // a line about the end, and three texts for each step
    const int32_t count = packages.GetCount(), done = std::min(steps.GetCount() / 3, count);
    int different = 0;
    for (int32_t i = 0; i < done; ++i) {
        constexpr size_t kMost = 10;
        const C_StringU& now = steps[3 * i + 1];
        std::vector<std::string> found = FindDifferences(sessions[i], now);
        CompareEvents(ReadEvents(packages[i], sessions[i], false), ReadEvents(steps[3 * i + 3], now, true), found);
        if (found.empty())
            continue;
        ++different;
        report << "Step " << i + 1 << " is different.\n";
        if (found.size() > kMost) {
            found.resize(kMost);
            found.push_back("and more");
        }
        for (const std::string& line : found)
            report << "  " << line << "\n";
    }
    if (replayed.value != u"IEP2QTD_EndReplaySession" || done < count) {
        const int32_t end = std::min(done, count - 1);
        report << "The replay ended at step " << end + 1 << ": "
               << FindReason(replayed.lists[1], ReadEvents(packages[end], sessions[end], false)) << ".\n";
        return false;
    }
    if (different)
        report << "FAILED: " << different << " of " << count << " steps are different\n";
    else
        report << "SUCCEEDED: " << count << " steps\n";
    return different == 0;
}

} // namespace recorder
