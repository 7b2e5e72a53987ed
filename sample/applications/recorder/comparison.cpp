#include "sample/applications/recorder/comparison.h"

#include "base/packing/zip_reader.h"
#include "base/text/base64.h"
#include "comm/recorded_passwords.h"
#include "forms/recorded_action.h"
#include "forms/style_words.h"

#include "platform/system/text.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <ostream>
#include <set>
#include <sstream>
#include <string>
#include <vector>

using namespace client;
using namespace std::string_literals;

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

// An element as it is after a step.
struct S_Element
{
    std::string id;        // its id in the recording; -1 for a new element
    std::string ownId;     // its id in this session
    std::string form;      // the id of its form in this session
    std::string name;      // as a tester would call it
    std::string focus;     // of a form: the id of the element with the keyboard focus, in the recording
    std::string focusName; // of the same element
    std::map<std::string, std::string> properties;
};

// The client writes some characters as "&#38;".
std::string PlainText(const std::string& xml)
{
    std::string text;
    for (size_t at = 0; at < xml.size(); ++at) {
        const size_t end = xml.compare(at, 2, "&#") == 0 ? xml.find(';', at) : std::string::npos;
        text += end == std::string::npos ? xml[at] : static_cast<char>(std::atoi(xml.c_str() + at + 2));
        at = end == std::string::npos ? at : end;
    }
    return text;
}

// As a tester sees it, without the mark of the access key.
std::string WithoutMark(std::string caption)
{
    if (const size_t mark = caption.find('&'); mark != std::string::npos)
        caption.erase(mark, 1);
    return caption;
}

std::string Quoted(const std::string& caption)
{
    return '"' + WithoutMark(caption) + '"';
}

// Returns the caption of an element that has one. The path to it says it behind three numbers; the text that an element
// shows may be what the user has typed.
std::string FindCaption(const std::string& line)
{
    const std::string path = PlainText(FindBetween(line, " U=\"", "\""));
    const size_t start = path.find('/') + 1, quote = path.find(",\"", start);
    return quote < path.find('/', start) ? path.substr(quote + 2, path.find('"', quote + 2) - quote - 2) : "";
}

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
    std::string label, form; // the last caption, and the id of the form
    bool isForm = false;
    for (std::string line; std::getline(text, line);) {
        if (line.starts_with("<FE ")) {
            isForm = line.starts_with("<FE T=\"Form\"");
            const std::string id = FindBetween(line, " H=\"", "\""), caption = FindCaption(line);
            form = isForm ? id : form;
            label = caption.empty() ? label : Quoted(caption);
            elements.push_back({isReplay ? FindBetween(line, " R=\"", "\"") : id,
                                id,
                                form,
                                !caption.empty() ? label
                                : label.empty()  ? "an element without a text"
                                                 : "the element behind " + label,
                                FindBetween(line, " F=\"", "\""),
                                "nothing",
                                {}});
            continue;
        }
        const std::string tag = FindBetween(line, "<", ">"), value = PlainText(FindBetween(line, ">", "</"));
        if (elements.empty() || tag.starts_with('/'))
            continue;
        S_Element& element = elements.back();
        if (isForm && tag == "L")
            element.name = "the form " + (label = Quoted(value));
        if (tag == "MSG")
            element.name = "the question " + (label = Quoted(value));
        // The place of a form on the screen is left out: the window manager chooses it.
        if (!isForm || tag != "G")
            element.properties[tag] += value;
    }
    for (S_Element& form : elements) {
        const auto focused = std::ranges::find(elements, form.focus, &S_Element::ownId);
        if (!form.focus.empty() && focused != elements.end()) {
            form.focus = focused->id;
            form.focusName = focused->name;
        }
    }
    return elements;
}

// Pictures also show what belongs to no step, such as the caret, so this alone is no difference.
constexpr char kOtherPicture[] = "shows the same, but has another picture";

// Says what has changed at an element. The client gives each property a short name.
std::set<std::string> DescribeChange(const S_Element& before, const S_Element& now)
{
    static const std::map<std::string, const char*> kChanges = {
        {"A", "stands elsewhere, or has another size"},
        {"G", "stands elsewhere, or has another size"},
        {"P", "stands elsewhere, or has another size"},
        {"C", "has other colours"},
        {"F", "has another font"},
        {"I", "shows another picture"},
        {"X", "is of another kind"},
        {"S", "has another look"},
        {"S0", "has another look"},
        {"S2", "has another look"},
        {"S3", "has another look"},
        {"SSS", kOtherPicture},
    };
    std::set<std::string> changes;
    std::map<std::string, std::string> was = before.properties, is = now.properties;
    for (const auto& [name, value] : is)
        was[name];
    for (const auto& [name, old] : was) {
        const std::string& value = is[name];
        if (old == value)
            continue;
        const auto bits = [](const std::string& text) { return std::strtoul(text.c_str(), nullptr, 10); };
        const unsigned long other = name == "S" ? bits(old) ^ bits(value) : 0;
        const auto known = kChanges.find(name);
        if (other & kVisibilityBits)
            changes.insert(IsVisibleWord(static_cast<uint32_t>(bits(value))) ? "is shown now" : "is hidden now");
        else if (other & kEnabled)
            changes.insert(bits(value) & kEnabled ? "is enabled now" : "is disabled now");
        else if (other & kReadOnly)
            changes.insert(bits(value) & kReadOnly ? "can only be read now" : "can be changed now");
        else if (name == "L" || name == "MSG")
            changes.insert("says \"" + value + "\" instead of \"" + old + '"');
        else
            changes.insert(known == kChanges.end() ? "shows something else" : known->second);
    }
    if (before.focus != now.focus)
        changes.insert("has the keyboard in " + now.focusName + " instead of " + before.focusName);
    if (changes.size() > 1) // follows from the others
        changes.erase(kOtherPicture);
    return changes;
}

std::vector<std::string> FindDifferences(const C_StringU& before, const C_StringU& after)
{
    std::vector<std::string> found, pictures;
    std::map<std::string, S_Element> old;
    for (S_Element& element : Unpack(before, false))
        old.emplace(element.id, std::move(element));
    std::multiset<std::string> added;
    std::set<std::string> openForms; // what is in a new or a missing form is not listed
    for (const S_Element& now : Unpack(after, true)) {
        const auto was = old.find(now.id);
        if (was == old.end()) {
            if (now.form == now.ownId || openForms.contains(now.form))
                added.insert(now.name);
            continue;
        }
        openForms.insert(now.ownId);
        for (const std::string& change : DescribeChange(was->second, now))
            (change == kOtherPicture ? pictures : found).push_back(was->second.name + ' ' + change);
        old.erase(was);
    }
    for (const auto& [id, element] : old) {
        if (const auto same = added.find(element.name); same != added.end()) {
            added.erase(same);
            found.push_back(element.name + " stands elsewhere in the form");
        } else if (element.form == id || !old.contains(element.form)) {
            found.push_back(element.name + " is missing");
        }
    }
    for (const std::string& name : added)
        found.push_back(name + " is new");
    return found.empty() ? pictures : found; // each other change is in the picture, too
}

// --- What the server heard ------------------------------------------------------------------------------------------

const char* Describe(int action)
{
    static const std::map<ShortcutAction, const char*> kActions = {
        {ShortcutAction::SetValue, "was changed to"},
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
    std::string id;         // of the element, in its own session
    std::string recordedId; // of the same element
    std::string name;
    std::string what;       // happened to it
    std::string password{}; // that was typed there

    std::string GetSentence() const { return name + ' ' + what; }
};

// Times and places are left out. The events come as lists with one entry for each of them: what happened where, and the
// texts that belong to it. The sessions before and after the step name the elements.
std::vector<S_StepEvent> ReadEvents(const C_StringU& package, std::initializer_list<C_StringU> sessions, bool isReplay)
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
    std::map<std::string, S_Element> elements;
    for (const C_StringU& session : sessions) {
        for (const S_Element& element : Unpack(session, isReplay))
            elements[element.ownId] = element;
    }
    elements["0"].name = "a menu or question of the server";
    const std::vector<std::string> keys = list("EVTID"), values = list("CONTENT"), narrow = list("SBCCONTENT");
    std::vector<S_StepEvent> events;
    for (size_t i = 0; i < keys.size(); ++i) {
        const std::vector<std::string> pieces = Split(keys[i], '~');
        const std::string id = keys[i].substr(1, keys[i].find_first_of(".^") - 1);
        const auto element = elements.find(id);
        S_StepEvent event{id, id, "an element that is closed now",
                          Describe(pieces.size() > 1 ? std::atoi(pieces[1].c_str()) : -1)};
        if (element != elements.end())
            event = {id, element->second.id, element->second.name, event.what};
        // In tables, the texts of the row follow the value. Lists have the same text twice.
        std::set<std::string> told;
        for (const auto* texts : {&values, &narrow}) {
            const char* before =
                texts == &narrow && pieces.size() > 2 && pieces[2].starts_with('Y') ? " in the row " : " ";
            for (const std::string& piece : Split(i < texts->size() ? (*texts)[i] : "", '|')) {
                const C_StringU text = Base64DecodeToStringU(C_StringA(piece));
                const std::string value = platform::Utf8FromWide(text.GetView());
                if (const auto password = DecryptRecordedPassword(text)) {
                    event.password = platform::Utf8FromWide(password->GetView());
                    event.what += std::exchange(before, " ") + "a password"s;
                } else if (!value.empty() && told.insert(value).second) {
                    event.what += std::exchange(before, " ") + Quoted(value);
                }
            }
        }
        events.push_back(event);
    }
    return events;
}

void CompareEvents(const std::vector<S_StepEvent>& before, const std::vector<S_StepEvent>& now,
                   std::vector<std::string>& found)
{
    for (size_t i = 0; i < std::max(before.size(), now.size()); ++i) {
        const bool isBoth = i < before.size() && i < now.size();
        const bool isSame = isBoth && before[i].recordedId == now[i].recordedId && before[i].what == now[i].what;
        if (isSame && before[i].password == now[i].password)
            continue;
        found.push_back("recorded: " + (i < before.size() ? before[i].GetSentence() : "nothing more") + "; now: " +
                        (i < now.size() ? now[i].GetSentence() : "nothing more") + (isSame ? ", but another one" : ""));
        return; // the events behind it are others in any case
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
        {3, "it stands elsewhere in the form, or elements before it are new or missing"},
        {4, "it stands elsewhere in the form"},
        {5, "its form is not open"},
        {6, "it is missing, or has another name"},
        {7, "it is missing, or several elements could be meant"},
        {9, "a question is open"},
        {10, "it is missing"},
        {11, "the server has not started its parallel process"},
        {12, "the server has changed nothing for three minutes"},
        {13, "it is missing"},
        {14, "another dialog is open"},
        {15, "the server has ended"},
        {16, "the server needs too long"},
        {19, "its row is missing"},
    };
    constexpr int32_t kPath = 1, kReason = 2;
    if (errors.GetCount() <= kReason)
        return "the client gave no reason";
    const auto line = [&](int32_t index) { return platform::Utf8FromWide(errors[index].GetView()); };
    const std::string id = FindBetween(line(kPath), " : ", ":");
    const auto event = std::ranges::find(events, id, &S_StepEvent::id);
    const auto known = kReasons.find(std::atoi(FindBetween(line(0), " : ", " ").c_str()));
    std::string reason = known != kReasons.end() ? known->second : FindBetween(line(kReason), ": '", ".'");
    if (reason.empty())
        reason = line(kReason);
    // What elements say themselves, such as "The element is disabled".
    constexpr std::pair<std::string_view, const char*> kStarts[] = {{"The element ", "it "},
                                                                    {"Cannot find ", "there is no "}};
    for (const auto& [start, plain] : kStarts) {
        if (reason.starts_with(start))
            reason = plain + WithoutMark(reason.substr(start.size()));
    }
    return event == events.end() ? reason : event->GetSentence() + " in the recording, but now " + reason;
}

} // namespace

std::string FindStartFailure(const S_RecorderAction& answer)
{
    constexpr int32_t kReason = 6; // the first error only says that there is another one
    const C_StringList& errors = answer.lists[1];
    std::istringstream words(errors.GetCount() > kReason ? platform::Utf8FromWide(errors[kReason].GetView()) : "");
    std::string text;
    for (std::string word; words >> word;)
        text += (text.empty() ? "" : " ") + word;
    // The client tries a second way, and then begins with the same sentence again.
    return text.substr(0, text.find(' ' + text.substr(0, text.find(". "))));
}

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
    const auto sessionAt = [](const C_StringList& list, int32_t index) {
        return index < 0 ? C_StringU() : list[index];
    };
    std::set<std::string> told; // most changes are still there in the next steps
    for (int32_t i = 0; i < done; ++i) {
        constexpr size_t kMost = 10;
        const C_StringU& now = steps[3 * i + 1];
        std::vector<std::string> found = FindDifferences(sessions[i], now);
        CompareEvents(ReadEvents(packages[i], {sessionAt(sessions, i - 1), sessions[i]}, false),
                      ReadEvents(steps[3 * i + 3], {sessionAt(steps, 3 * i - 2), now}, true), found);
        const bool isOtherPicture =
            std::ranges::all_of(found, [](const std::string& line) { return line.ends_with(kOtherPicture); });
        different += !isOtherPicture;
        std::erase_if(found, [&told](const std::string& line) { return !told.insert(line).second; });
        if (found.empty())
            continue;
        report << "Step " << i + 1 << (isOtherPicture ? ":\n" : " is different.\n");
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
               << FindReason(replayed.lists[1],
                             ReadEvents(packages[end], {sessionAt(sessions, end - 1), sessions[end]}, false))
               << ".\n";
        return false;
    }
    if (different)
        report << "FAILED: " << different << " of " << count << " steps are different\n";
    else
        report << "SUCCEEDED: " << count << " steps\n";
    return different == 0;
}

} // namespace recorder
