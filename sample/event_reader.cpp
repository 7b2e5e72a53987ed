#include "sample/event_reader.h"

#include "sample/documents.h"
#include "sample/element.h"
#include "sample/menu.h"
#include "sample/services/answers.h"
#include "sample/values.h"

#include "comm/commands.h"

#include <algorithm>

namespace sample {

using namespace client;

namespace {

using H = Happening;

constexpr S_EventFields kEveryKind[] = {
    {COM_RequestCloseDialog, "i"},
    {COM_SetFocus, "ii"},
    {COM_UpdateDelayedData, "x:i y:i width:i height:i", H::Place},
    {COM_RequestContextMenu, ""},
    {COM_Msk_UpdatePosSize, "bb x:i y:i width:i height:i iiiib", H::Place}, // the place of the form's content
    {COM_OOB_Returns_int, "ii"},
    {COM_OOB_Returns_long, "ii"},
    {COM_OOB_Returns_C_Buffer, "iB"},
    {COM_OutTrigger, "next:i bb", H::Leaving},
    {COM_SelectTrigger, "i", H::Click},
    {COM_RB_Clicked, "i value:i", H::Click},
    {COM_PB_Clicked, "i", H::Click},
    {COM_MenuItemSelected, "item:i"},
    {COM_DoubleClick, "x:i y:i", H::DoubleClick},
    {COM_DAD_BeginDrag, ""},
    {259, ""}, // the client drags something over the element
    {COM_TimerExpired, "i"},
    {243, "ii"},
    {COM_DoShortcut, "iiiiiii"},
    {COM_TooltipTrigger, "i"},
    {COM_FileUploadTrigger, "ipB", H::File},
    {COM_Form_Activated, ""},
    {COM_Form_Deactivated, ""},
    {550, ""},
    {COM_DebuggerCollectProfileData, "bb"},
    {558, "b"},
    {COM_RequestHideElement, ""},
    {COM_MPFProcess_Call, "B"},
    {COM_MPFProcess_OnEndProcess, "ia"},
    {COM_MPFProcess_KillNotify, ""},
    {COM_MPFOnBeforeCloseProcess, "i"},
    {COM_NOTHING__, ""},
    {COM_TD_SetEventElement, "i"},
    {COM_WebChatMessageReceived, "a"}, // a narrow text, without the byte for its kind
    {663, ""},
    {COM_AX_OLE_ShowWindowN, "b"},
    {COM_AX_OLE_ShowObjectR, ""},
    {COM_AX_OLE_SaveObjectR, "b", H::Value},
    {COM_AX_OLE_ViewChangeN, "ii"},
    {COM_AX_OLE_CloseN, "", H::Closing},
    {COM_AX_Event_Notify, "biVa"},
};

// Returns null for unknown events.
const S_EventFields* FindFields(int32_t code, EventFields ofElement)
{
    for (const EventFields table : {ofElement, EventFields(kEveryKind)})
        for (const S_EventFields& row : table)
            if (row.code == code)
                return &row;
    return nullptr;
}

std::vector<int32_t> ReadList(C_Buffer& reader)
{
    std::vector<int32_t> list(static_cast<size_t>(reader.ReadCount(4)));
    for (int32_t& number : list)
        number = reader.ReadInt32Or(-1);
    return list;
}

} // namespace

// Returns the value for the field's name: the number itself, the index of a text, or the first entry of a selection.
int64_t EventReader::ReadField(char kind, C_Buffer& reader, S_Event& event)
{
    const auto add = [&event](int64_t number) { return event.numbers.emplace_back(number); };
    const auto addText = [&event](std::string text) {
        event.texts.push_back(std::move(text));
        return std::ssize(event.texts) - 1;
    };
    const auto addList = [&](const std::vector<int32_t>& list) {
        add(std::ssize(list));
        event.numbers.insert(event.numbers.end(), list.begin(), list.end());
    };
    S_Known& known = mElements[event.element];
    C_IntDifferenceArray& selection = known.selection;
    switch (kind) {
    case 'i': return add(reader.ReadInt32Or(-1));
    case 'k': return std::max<int64_t>(add(reader.ReadInt32Or(0)) - 1, -1);
    case 'w': {
        const int32_t row = reader.ReadInt32Or(-1);
        add(row);
        return row < 0 ? row : row + known.firstRecord;
    }
    case 'r': TakeSelection(selection, {reader.ReadInt32Or(-1)}); return add(selection[0]);
    case 'b': return add(reader.ReadInt16Or(-1));
    case 'c': return add(reader.ReadInt8Or(-1));
    case 'v': addList(ReadList(reader)); return -1;
    case 's': { // behind the process of the source; tables name their dragged rows, too
        if (event.numbers.front() == 0)
            return -1;
        const int32_t source = reader.ReadInt32Or(-1);
        add(source);
        if (!mElements[source].columns.empty())
            addList(ReadList(reader));
        return source;
    }
    case 'l':
    case 'L': {
        kind == 'l' ? selection.ReadNested(reader) : selection.Read(reader);
        add(selection.GetCount());
        return selection.GetCount() > 0 ? selection[0] : -1;
    }
    case 'S': {
        const bool isNew = add(reader.ReadInt16Or(0)) != 0;
        const std::vector<int32_t> added = ReadList(reader), removed = ReadList(reader);
        addList(added);
        addList(removed);
        std::set<int32_t> records;
        for (int32_t i = 0; i < selection.GetCount() && !isNew; ++i)
            records.insert(selection[i]);
        for (const int32_t record : removed)
            records.erase(record);
        records.insert(added.begin(), added.end());
        TakeSelection(selection, {records.begin(), records.end()});
        return added.empty() ? -1 : added.back();
    }
    case 'd': {
        double value = 0;
        reader.ReadDouble(value);
        return addText(TextOf(value));
    }
    case 'a': {
        C_StringA text;
        reader.ReadStringA(text);
        return addText(std::string(text.GetView()));
    }
    case 'V':
        for (int32_t left = reader.ReadCount(4); left > 0; --left)
            addText(ReadValue(reader).Text());
        return -1;
    case 't': return addText(ReadText(reader));
    case 'p': { // the client calls the root folder "C:"
        std::string path = ReadText(reader);
        if (path.starts_with("C:\\")) {
            path.erase(0, 2);
            std::ranges::replace(path, '\\', '/');
        }
        return addText(path);
    }
    case 'R': add(ReadDocument(reader, known.document)); return addText(known.document);
    case 'B': return addText(ReadBytes(reader));
    case 'N': {
        const std::string bytes = ReadBytes(reader);
        addText(bytes);
        C_Buffer list = C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size()));
        std::vector<int32_t> nodes;
        for (int32_t node = list.ReadInt32Or(-1); node != -1; node = list.ReadInt32Or(-1))
            nodes.push_back(node);
        TakeSelection(selection, nodes);
        return nodes.empty() ? -1 : nodes.front();
    }
    case 'D': {
        C_Date date;
        date.ReadNested(reader);
        return add(date.ToPacked());
    }
    case 'T': {
        C_DateTime date;
        date.ReadNested(reader);
        add(date.ToPacked());
        event.named.emplace_back("time", add(date.ToPackedTime()));
        return date.ToPacked();
    }
    case 'P': {
        const auto parts = add(reader.ReadInt8Or(0)); // 4: the place, 8: the size
        for (int i = 0; i < (parts == 12 ? 6 : 3); ++i)
            ReadField('d', reader, event);
        return parts;
    }
    default: return -1;
    }
}

// The client numbers the nodes of a tree from the top; the application knows them by their keys.
void EventReader::NameNodes(S_Event& event)
{
    const S_Known& known = mElements[event.element];
    const std::vector<int32_t>& nodes = known.table ? mElements[known.table].nodes : known.nodes;
    const auto name = [&nodes](auto& row) {
        if (row >= 0 && static_cast<size_t>(row) < nodes.size())
            row = nodes[static_cast<size_t>(row)];
    };
    std::ranges::for_each(event.selected, name);
    for (auto& [field, value] : event.named)
        if (field == "row" && event.happening != H::Drop) // events about dropped nodes have the key already
            name(value);
}

void EventReader::ReadFields(const char* fields, C_Buffer& reader, S_Event& event)
{
    const S_Known& known = mElements[event.element];
    const auto getSelected = [&known] {
        std::vector<int32_t> selected;
        for (int32_t i = 0; i < known.selection.GetCount(); ++i)
            selected.push_back(known.selection[i]);
        return selected;
    };
    const std::vector<int32_t> before = getSelected();
    for (std::string_view rest = fields; !rest.empty();) {
        const std::string_view word = rest.substr(0, rest.find(' '));
        rest.remove_prefix(std::min(word.size() + 1, rest.size()));
        if (const size_t colon = word.find(':'); colon != word.npos)
            event.named.emplace_back(word.substr(0, colon), ReadField(word.back(), reader, event));
        else
            for (const char kind : word)
                ReadField(kind, reader, event);
    }
    event.selected = getSelected();
    for (auto& [name, value] : event.named) {
        const auto place = static_cast<size_t>(value);
        if (name == "column") // replaces the column's number by its element
            value = place < known.columns.size() ? known.columns[place] : -1;
        else if (name == "entry" && place < known.entries.size())
            event.entry = known.entries[place];
    }
    // The client names the row of the current cell even when that row is no longer selected.
    for (auto& [name, value] : event.named)
        if (name == "row" && event.happening == H::Selection && !std::ranges::count(event.selected, value))
            value = event.selected.empty() ? -1 : event.selected.front();
    constexpr int32_t kNodeToggled = 4;
    const bool isSame = event.selected == before;
    if (event.GetNamed("chosen") == 0 || (event.GetNamed("cause") == kNodeToggled && isSame))
        event.happening = H::Other; // the user only passed an entry with the arrow keys, or opened a node
    NameNodes(event);
    if (event.happening == H::Opening)
        mElements[event.element].closedNodes.erase(event.GetRow());
    if (event.happening == H::Closing)
        mElements[event.element].closedNodes.insert(event.GetRow());
    if (event.happening == H::Order)
        mElements[event.element].order = event.GetColumns();
    if (event.happening == H::Widths)
        event.columns = known.order;
    WriteBack(event);
}

void EventReader::WriteBack(const S_Event& event)
{
    const auto write = [&](int32_t column) {
        if (const auto& writesBack = mElements[column].writesBack; writesBack && event.GetRow() >= 0)
            mChoices.push_back({event.form, column, writesBack(event.GetRow(), event.entry)});
    };
    if (event.code == COM_CB_SelectionChanged && event.happening == H::Cell)
        write(event.element);
    if (event.code == COM_KonfigBox_SelectionChanged && event.happening == H::Selection)
        for (const int32_t column : std::vector(mElements[event.element].columns))
            write(column);
}

std::vector<S_Event> EventReader::ReadRecords(C_Buffer& reader)
{
    std::vector<S_Event> events;
    int32_t form;
    while (reader.ReadInt32(form)) {
        S_Event event{.form = form, .element = reader.ReadInt32Or(0), .code = reader.ReadUInt16Or(0)};
        const S_EventFields* row = FindFields(event.code, mElements[event.element].events);
        if (row) {
            event.happening = row->happening;
            ReadFields(row->fields, reader, event);
            // Replays name a menu item by its captions; the application gets the event of a chosen item.
        } else if (event.code == COM_TD_MenuItemSelected) {
            ReadFields(event.element == 0 ? "a" : "aii", reader, event);
            const int32_t item = FindMenuItem(event.GetText(0));
            if (item != kNone)
                event.texts.clear();
            event = {event.form, event.element, COM_MenuItemSelected, {item}, event.texts};
            event.named.emplace_back("item", item);
        }
        events.push_back(event);
        if (!row && event.code != COM_MenuItemSelected)
            break;
    }
    return events;
}

// True: at this event the user has left the field, or wants to use what is in it.
static bool IsDoneWith(const S_Event& value, const S_Event& event)
{
    constexpr H kElsewhere[] = {H::Click, H::DoubleClick, H::Value, H::Cell, H::Selection, H::Page, H::File};
    if (event.form != value.form)
        return false;
    if (event.code == COM_DoShortcut || event.code == COM_MenuItemSelected)
        return true;
    return event.element == value.element ? event.happening == H::Leaving
                                          : std::ranges::count(kElsewhere, event.happening) > 0;
}

// Sends a refused value again when the user goes on without changing it.
std::vector<S_Event> EventReader::Repeat(std::vector<S_Event> events)
{
    if (std::ranges::any_of(events, [](const S_Event& event) { return event.happening != H::Other; }))
        mValues.clear(); // answers to questions keep the values, as a question may be about one of them
    for (size_t i = 0; i < events.size(); ++i) {
        const auto refused =
            std::ranges::find_if(mRefused, [&](const auto& one) { return IsDoneWith(one.second, events[i]); });
        if (refused != mRefused.end())
            events.insert(events.begin() + static_cast<ptrdiff_t>(i), refused->second);
        if (events[i].happening != H::Value && events[i].happening != H::Selection)
            continue;
        mValues.erase(events[i].element); // a click in a calendar brings a day, and then the appointment there
        mRefused.erase(events[i].element);
        if (events[i].happening == H::Value)
            mValues[events[i].element] = events[i];
    }
    return events;
}

std::vector<S_Event> EventReader::Read(const C_Buffer& body)
{
    constexpr uint8_t kWrapper = 0;
    C_Buffer reader = body;
    uint8_t marker = 0;
    if (!reader.ReadUInt8(marker))
        return {};
    if (marker != kWrapper)
        return Repeat(ReadRecords(reader));
    C_Buffer cached, inner;
    reader.ReadSubBuffer(cached);
    reader.ReadSubBuffer(inner);
    inner.ReadUInt8(marker);
    return Repeat(ReadRecords(inner));
}

int32_t ReadInputState(const C_Buffer& body, int32_t before)
{
    constexpr int32_t kPlace = 0, kInputState = 1;
    C_Buffer reader = body, entries;
    uint8_t marker = 0;
    if (!reader.ReadUInt8(marker) || marker != 0 || !reader.ReadSubBuffer(entries))
        return before;
    entries.ReadInt32Or(0); // the form: none
    entries.ReadInt32Or(0); // the element: none
    if (entries.ReadUInt16Or(0) != COM_UpdateFPCCacheData)
        return before;
    int32_t kind = entries.ReadInt32Or(-1);
    for (; kind == kPlace; kind = entries.ReadInt32Or(-1)) {
        for (int i = 0; i < 7; ++i)
            entries.ReadInt32Or(0);
    }
    entries.ReadInt32Or(0);
    return kind == kInputState ? entries.ReadInt32Or(0) : before;
}

} // namespace sample
