/*
 * Writes a recorded step as text and turns such text back into events that can be replayed.
 * BuildStepPackage puts the named parts into one Base64 line below a short header, and
 * DecodeStepPackageText undoes that for two versions of the format. C_QTDPackage keeps the decoded
 * lines and looks its parts up by name on demand. Its events exist only after BuildEvents, which
 * combines the parts position by position with the changes in an S_Modification. FindNext and
 * FindRowChoice then work on those stored events.
 */
#include "testlink/step_package.h"

#include "base/packing/zip_reader.h"
#include "base/process/clock.h"
#include "base/text/base64.h"

#include <cmath>
#include <ctime>

namespace client {

namespace {

constexpr char kBoundary[] = "-----------------------------7da9b3028b3c8e";
// In a package of version 1, a line names a part only if it starts with this text; version 2 does
// without it.
constexpr char kDisposition[] = "Content-Disposition: form-data; ";

// Lets callers read optional trailing fields without checking the length first. The index must not
// be negative.
int32_t NumberAt(const C_StringListA& list, int32_t index, int32_t missing = 0)
{
    return index < list.GetCount() ? ParseInt(list[index].GetView(), missing) : missing;
}

C_StringA TextAt(const C_StringListA& list, int32_t index)
{
    return index < list.GetCount() ? list[index] : C_StringA();
}

C_StringListA Tokens(const C_StringA& text, const char* separator)
{
    C_StringListA list;
    list.SplitTokensA(text, separator);
    return list;
}

// The result points into the text of the argument, which must outlive it. Carriage returns are
// removed only at the end, blanks at both ends.
std::string_view Trimmed(std::string_view line)
{
    while (!line.empty() && (line.back() == ' ' || line.back() == '\r'))
        line.remove_suffix(1);
    while (!line.empty() && line.front() == ' ')
        line.remove_prefix(1);
    return line;
}

} // namespace

// --- Writing --------------------------------------------------------------------------------------------------------

C_StringA BuildStepPackage(const C_RecordedStep& step, const S_PackageHead& head, const S_QTDPointerData& pointer)
{
    C_StringA parts;
    // Each part is a line with its name, an empty line and the value. The events follow directly,
    // as the value of EVTID, so nothing may be added in between.
    parts.Format("Content-Type: multipart/form-data; boundary=%s\r\n%s\r\nname=\"MPFID\"\r\n\r\n%d\r\n%s\r\n"
                 "name=\"EVTID\"\r\n\r\n",
                 kBoundary, kBoundary, head.process, kBoundary);
    parts += step.GetEvents();
    const std::pair<const char*, const C_StringA&> lists[] = {{"SBCCONTENT", step.GetNarrowValues()},
                                                              {"SBCENABLED", step.GetFlags()},
                                                              {"CONTENT", step.GetValues()},
                                                              {"QTDGUID", step.GetPaths()}};
    for (const auto& [name, list] : lists) {
        // An empty list is left out altogether; for the reader, a missing part and an empty one
        // give the same empty text.
        if (list.IsEmpty())
            continue;
        parts.AppendFormat("\r\nname=\"%s\"\r\n\r\n", name);
        parts += list;
    }
    // ParsePointerData reads these fields in the same order, so both must change together. The
    // braces turn each coordinate into the int that %d expects.
    parts.AppendFormat("\r\nname=\"QTDPRIVDATA\"\r\n\r\nV4:%dx%dx%d;%dx%d;%u\r\n%s--", int{pointer.position.x},
                       int{pointer.position.y}, pointer.inputState, int{pointer.otherPosition.x},
                       int{pointer.otherPosition.y}, head.extraValue, kBoundary);
    C_StringA package;
    package.Format("Version 2\r\n%d\r\n%.3f\r\n\r\n\r\n", head.stepCount, static_cast<double>(GetClockMicros()) / 1000);
    Base64Encode(parts.GetByteLength(), parts.GetText(), package);
    return package;
}

// --- Reading --------------------------------------------------------------------------------------------------------

C_StringU DecodeStepPackageText(const C_StringA& package, int32_t& version)
{
    C_StringListA lines;
    lines.SplitLinesA(package);
    const std::string_view first = lines.IsEmpty() ? std::string_view() : Trimmed(lines[0].GetView());
    // The version is set to 1 or 2 only after the block has been decoded, so -1 also covers a
    // package with a valid first line but a missing or broken block.
    version = -1;
    if (first != "Version 1" && first != "Version 2")
        return {};
    const bool isOld = first == "Version 1";
    // The header of version 1 is one line longer, which moves the block from index 5 to 6.
    const int32_t line = isOld ? 6 : 5;
    C_StringA text;
    if (line >= lines.GetCount() || !Base64DecodeLine(Trimmed(lines[line].GetView()), text))
        return {};
    version = isOld ? 1 : 2;
    return text.ToStringU();
}

S_ReplayedPointer ParsePointerData(const C_StringA& text)
{
    S_ReplayedPointer pointer;
    S_QTDPointerData& data = pointer.data;
    // sscanf leaves a variable untouched if the text ends before its field, so these initial
    // values are the defaults. The text "10x20x1;" gives position 10, 20 and state 1, while the
    // other position stays unset and the extra value 0.
    int x = S_QTDPointerData::kUnset, y = S_QTDPointerData::kUnset, state = 0;
    int otherX = S_QTDPointerData::kUnset, otherY = S_QTDPointerData::kUnset;
    const char* characters = text.GetText();
    if (text.GetView().starts_with("V4:"))
        std::sscanf(characters, "V4:%dx%dx%d;%dx%d;%u", &x, &y, &state, &otherX, &otherY, &pointer.extraValue);
    else if (text.GetView().starts_with("V3:"))
        std::sscanf(characters, "V3:%dx%dx%d;%u", &x, &y, &state, &pointer.extraValue);
    else
        std::sscanf(characters, "%dx%dx%d;", &x, &y, &state);
    data.position = {x, y};
    data.inputState = state;
    data.otherPosition = {otherX, otherY};
    return pointer;
}

// Recorded names and the captions of current elements both pass through here before they are
// compared, so a change affects both sides. Quotation marks enclose names in a path and semicolons
// separate paths, so neither may remain in a name.
C_StringA GetNameInPath(const C_StringA& caption)
{
    std::string name;
    const std::string_view text = caption.GetView();
    for (size_t i = 0; i < text.size(); ++i) {
        const char character = text[i];
        // The carriage return is dropped and the line feed after it becomes a blank, so a line
        // break counts once: "a\r\nb" gives "a b".
        if (character == '\r' && text.substr(i + 1).starts_with('\n'))
            continue;
        switch (character) {
        case '"': name += '\''; break;
        case ';': name += ','; break;
        // Where char is signed, the bytes of characters beyond ASCII are negative; the first test
        // keeps them from being taken for control characters.
        default: name += character >= 0 && character < ' ' ? ' ' : character; break;
        }
    }
    return C_StringA(name);
}

C_StringU DecodeReplayXmlText(const C_StringA& text)
{
    C_StringA archive;
    C_ZipReader zip;
    // The name of the packed file tells its encoding: "a.txt" holds narrow text, "a.utx" UTF-16.
    // Any other name gives an empty text, as does a failure to decode or unpack.
    if (!Base64DecodeLine(text.GetView(), archive) || !zip.Open(archive.GetBytes()))
        return {};
    if (zip.name == "a.txt")
        return zip.data.ToStringU();
    if (zip.name != "a.utx")
        return {};
    // Two bytes make one unit, and an odd last byte is dropped, so 7 bytes give 3 units. Copying
    // avoids reading the bytes through a pointer that may not be aligned for 16-bit units.
    std::u16string units(static_cast<size_t>(zip.data.GetByteLength() / 2), u'\0');
    std::memcpy(units.data(), zip.data.GetDataBytes(), units.size() * 2);
    return C_StringU(std::u16string_view(units));
}

// The steps run from the element up to its form. The path 12/5,12,3,"Name"/-10,1,0 gives two: uid
// 5, id 12, guid 3 with the name, then the form with uid -10. A path that consists of the leading
// id alone gives none, which BuildEvents takes as no path.
std::vector<C_Client__qTDGUID> ParseUidPath(const C_StringA& path)
{
    std::vector<C_Client__qTDGUID> steps;
    std::string_view rest = path.GetView();
    // A path separates its levels by "/", but captions in quotation marks may contain that character as well.
    const auto nextPart = [&rest] {
        bool isQuoted = false;
        size_t end = 0;
        // Each quotation mark switches the state, so the "/" inside "a/b" does not end the part.
        for (; end < rest.size() && (isQuoted || rest[end] != '/'); ++end)
            isQuoted ^= rest[end] == '"';
        const C_StringA part(rest.substr(0, end));
        // Removes the separator too; the last part has none, hence the limit.
        rest.remove_prefix(std::min(end + 1, rest.size()));
        return part;
    };
    nextPart(); // skips the id of the element
    while (!rest.empty()) {
        const C_StringA part = nextPart();
        C_Client__qTDGUID step;
        // The three numbers are read only if all of them were found. Otherwise `used` is still 0
        // and the step keeps its -1 values, but it is added all the same, so that later levels
        // keep their index.
        int uid, id, guid, used = 0;
        if (std::sscanf(part.GetText(), "%d,%d,%d%n", &uid, &id, &guid, &used) == 3)
            step = {uid, id, guid, {}};
        std::string_view name = part.GetView().substr(static_cast<size_t>(used));
        if (name.size() > 2 && name.starts_with(",\"")) {
            name.remove_prefix(2);
            step.name = GetNameInPath(C_StringA(name.substr(0, name.size() - name.ends_with('"'))));
        }
        steps.push_back(step);
    }
    return steps;
}

// --- Events ---------------------------------------------------------------------------------------------------------

int32_t C_Client__qTDEvent::GetNumber(int32_t parameter) const
{
    return NumberAt(parameters, parameter);
}

// The place of the input state among the parameters depends on the action. The parameters are
// counted without the action and the cell, which BuildEvents takes out first.
int32_t C_Client__qTDEvent::GetRecordedInputState() const
{
    switch (action) {
    case ShortcutAction::LeaveToTarget:
    case ShortcutAction::Click:
    case ShortcutAction::Shortcut:
    case ShortcutAction::DoubleClick:
    case ShortcutAction::LeaveCell: return GetNumber(2);
    case ShortcutAction::ChooseEntry:
    case ShortcutAction::ChooseCell:
    case ShortcutAction::UnfoldNode:
    case ShortcutAction::FoldNode:
    case ShortcutAction::Press:
    case ShortcutAction::ChooseNode:
    case ShortcutAction::ChooseInGraph:
    case ShortcutAction::ClickInGraph: return GetNumber(1);
    case ShortcutAction::MoveInGraph: return GetNumber(3);
    default: return 0;
    }
}

double C_Client__qTDEvent::GetDoubleValue() const
{
    return ParseRecordedDouble(value);
}

// Each list keeps the order of the events: entry i belongs to key i of the recorded step. Unknown
// names are ignored, a repeated name replaces the earlier list, and a list that is not mentioned
// stays empty.
S_Modification::S_Modification(const C_StringA& text)
{
    const std::pair<const char*, C_StringListA&> names[] = {{"CMDCONTENT", commandLine},
                                                            {"UMSBCONTENT", narrowFlags},
                                                            {"UMTARGET", targets},
                                                            {"UMCONTENT", values},
                                                            {"CRTSTMP", delays}};
    for (const C_StringA& item : Tokens(text, ";")) {
        C_StringListA pieces = Tokens(item + "^", "^");
        for (const auto& [name, list] : names) {
            if (pieces.IsEmpty() || pieces[0] != name)
                continue;
            // Without the name, the first value moves to index 0, as the lists are read by the
            // index of the event.
            pieces.RemoveAt(0);
            list = pieces;
            break;
        }
    }
}

C_QTDPackage::C_QTDPackage(const C_StringA& package)
{
    C_StringListA lines;
    // Decoding sets mVersion, on which FindPart depends. For an unreadable package it stays -1 and
    // no part is found.
    lines.SplitLinesA(DecodeStepPackageText(package, mVersion).ToStringA());
    for (const C_StringA& line : lines)
        mLines.Add(C_StringA(Trimmed(line.GetView())));
}

int32_t C_QTDPackage::FindPart(const char* name) const
{
    C_StringA mark;
    mark.Format("name=\"%s\"", name);
    for (int32_t i = 0; i < mLines.GetCount(); ++i) {
        const std::string_view line = mLines[i].GetView();
        if (mVersion == 1 && !line.starts_with(kDisposition))
            continue;
        if (line.find(mark.GetView()) == std::string_view::npos)
            continue;
        const bool skips = mVersion == 1 || (i + 1 < mLines.GetCount() && mLines[i + 1].IsEmpty());
        const int32_t value = i + (skips ? 2 : 1);
        return value < mLines.GetCount() ? value : -1;
    }
    return -1;
}

C_StringA C_QTDPackage::GetPart(const char* name) const
{
    const int32_t line = FindPart(name);
    return line < 0 ? C_StringA() : mLines[line];
}

int32_t C_QTDPackage::GetProcess() const
{
    return ParseInt(GetPart("MPFID").GetView());
}

// A replaced command line takes precedence over the recorded one. Version 2 has a named part for
// it, version 1 a line of its own.
C_StringU C_QTDPackage::GetCommandLine(const S_Modification& modification) const
{
    if (!modification.commandLine.IsEmpty())
        return Base64DecodeToStringU(modification.commandLine[0]);
    constexpr std::string_view kOldMark = "CMDLN";
    if (mVersion != 1)
        return GetPart("CMDLN").ToStringU();
    for (const C_StringA& line : mLines) {
        if (!line.GetView().starts_with(kOldMark) || line.GetView().size() <= kOldMark.size())
            continue;
        // Skips the mark and the one character after it. Then "CMDLN=a+b%3Dc" becomes "a b=c";
        // other escapes stay as they are.
        std::string text(line.GetView().substr(kOldMark.size() + 1));
        std::replace(text.begin(), text.end(), '+', ' ');
        for (size_t at = 0; (at = text.find("%3D", at)) != std::string::npos; ++at)
            text.replace(at, 3, "=");
        return C_StringA(text).ToStringU();
    }
    return {};
}

S_ReplayedPointer C_QTDPackage::GetPointerData() const
{
    if (FindPart("QTDPRIVDATA") >= 0)
        return ParsePointerData(GetPart("QTDPRIVDATA"));
    // A package without pointer data gets an unset second position and the current time as its
    // extra value.
    S_ReplayedPointer pointer;
    pointer.data.otherPosition = {S_QTDPointerData::kUnset, S_QTDPointerData::kUnset};
    pointer.extraValue = static_cast<uint32_t>(std::time(nullptr));
    return pointer;
}

// Appends to mEvents without emptying it, so it is meant to run once per package. Growing the
// vector invalidates pointers that FindNext or FindRowChoice returned.
void C_QTDPackage::BuildEvents(const S_Modification& modification)
{
    const C_StringListA paths = Tokens(GetPart("QTDGUID"), ";");
    const C_StringListA narrowValues = Tokens(GetPart("SBCCONTENT"), ";");
    const C_StringListA values = Tokens(GetPart("CONTENT"), ";");
    const C_StringListA keys = Tokens(GetPart("EVTID"), ";");
    for (int32_t i = 0; i < keys.GetCount(); ++i) {
        // The key "e17~3~Y5#2#1~8" means element 17, action 3, a cell with element 5 in row 2 with
        // its flag set, and 8 as parameter 0.
        const C_StringListA pieces = Tokens(keys[i] + "~", "~");
        const char who = keys[i].IsEmpty() ? '\0' : keys[i][0];
        // A skipped key still uses up its index i, so the other lists stay aligned with the keys.
        if (who != 'e' && who != 'i')
            continue;
        C_Client__qTDEvent event;
        event.isInternal = who == 'i';
        event.elementId = ParseInt(pieces[0].GetView().substr(1));
        event.action = static_cast<ShortcutAction>(NumberAt(pieces, 1));
        int32_t next = 2;
        if (TextAt(pieces, next).GetView().starts_with('Y')) {
            const C_StringListA cell = Tokens(pieces[next] + "#", "#");
            event.hasCell = true;
            event.cellId = ParseInt(cell[0].GetView().substr(1));
            event.row = NumberAt(cell, 1, -1);
            event.rowFlag = NumberAt(cell, 2) != 0;
            ++next;
        }
        for (; next < pieces.GetCount(); ++next)
            event.parameters.Add(pieces[next]);
        event.delay = NumberAt(modification.delays, i);

        // There are three cases: without a flag the recorded text is used, "0" drops it, and any
        // other flag keeps it and marks the event as replaced.
        const C_StringA flag = TextAt(modification.narrowFlags, i);
        event.isReplaced = !flag.IsEmpty() && flag != "0";
        if (flag != "0")
            event.narrowValue = TextAt(narrowValues, i);
        // Here both an empty entry and "0" mean that the recorded value stays.
        const C_StringA replacement = TextAt(modification.values, i);
        event.value = DecodeBase64TextU(replacement.IsEmpty() || replacement == "0" ? TextAt(values, i) : replacement);
        event.path = TextAt(paths, i);
        // A path starts with the id of its element, so path and id are exchanged together. An
        // entry such as "0" has no levels and changes nothing.
        if (const C_StringA target = TextAt(modification.targets, i); !ParseUidPath(target).empty()) {
            event.path = target;
            event.elementId = ParseInt(target.GetView());
        }
        event.steps = ParseUidPath(event.path);
        // An action in a row that was selected earlier may lack the texts of the row, which the selection contains.
        if (event.isReplaced && event.hasCell && event.narrowValue.IsEmpty()) {
            // Searches backwards, so the latest earlier event of the same element supplies the
            // texts.
            const auto before = std::find_if(mEvents.rbegin(), mEvents.rend(), [&event](const auto& other) {
                return other.elementId == event.elementId && !other.narrowValue.IsEmpty();
            });
            if (before != mEvents.rend())
                event.narrowValue = before->narrowValue;
        }
        mEvents.push_back(std::move(event));
    }
}

// The event must be the one stored in mEvents, not a copy, as its address gives the position.
const C_Client__qTDEvent* C_QTDPackage::FindNext(const C_Client__qTDEvent& event) const
{
    const C_Client__qTDEvent* const next = &event + 1;
    return next == mEvents.data() + mEvents.size() ? nullptr : next;
}

const C_Client__qTDEvent* C_QTDPackage::FindRowChoice(const C_Client__qTDEvent& event, int32_t tableId) const
{
    const auto isChoice = [tableId](const C_Client__qTDEvent& other) {
        return other.elementId == tableId &&
               (other.action == ShortcutAction::ChooseCell || other.action == ShortcutAction::ChooseNode);
    };
    // As in FindNext, the position comes from the address. The search goes forward from the event
    // itself and only then backwards: for event 2 of 0 to 3, the order is 2, 3, 1, 0.
    const auto place = mEvents.begin() + (&event - mEvents.data());
    if (const auto later = std::find_if(place, mEvents.end(), isChoice); later != mEvents.end())
        return &*later;
    const auto before = std::find_if(std::reverse_iterator(place), mEvents.rend(), isChoice);
    return before == mEvents.rend() ? nullptr : &*before;
}

} // namespace client
