#include "sample/events.h"

#include "sample/documents.h"
#include "sample/menu.h"
#include "sample/values.h"

#include "base/records/difference_arrays.h"
#include "base/values/date.h"
#include "comm/commands.h"

#include "platform/system/code_pages.h"

namespace sample {

using namespace client;

namespace {

constexpr S_EventFields kEveryKind[] = {
    {COM_RequestCloseDialog, "i"},
    {COM_SetFocus, "ii"},
    {COM_UpdateDelayedData, "iiii"},
    {COM_RequestContextMenu, ""},
    {COM_Msk_UpdatePosSize, "bbiiiiiiiib"},
    {COM_OOB_Returns_int, "ii"},
    {COM_OOB_Returns_long, "ii"},
    {COM_OOB_Returns_C_Buffer, "iB"},
    {COM_OutTrigger, "ibb"},
    {COM_SelectTrigger, "i"},
    {COM_RB_Clicked, "ii"},
    {COM_PB_Clicked, "i"},
    {COM_MenuItemSelected, "i"},
    {157, "ii"},
    {COM_DAD_BeginDrag, ""},
    {259, ""}, // something is dragged over the element
    {COM_TimerExpired, "i"},
    {243, "ii"},
    {COM_DoShortcut, "iiiiiii"},
    {COM_TooltipTrigger, "i"},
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
    {COM_WebChatMessageReceived, "a"}, // narrow, without its kind
    {663, ""},
    {COM_AX_OLE_ShowWindowN, "b"},
    {COM_AX_OLE_ShowObjectR, ""},
    {COM_AX_OLE_SaveObjectR, "b"},
    {COM_AX_OLE_ViewChangeN, "ii"},
    {COM_AX_OLE_CloseN, ""},
    {COM_AX_Event_Notify, "biVa"},
};

// Null for what is not known.
const char* FindFields(int32_t code, EventFields ofElement)
{
    for (const EventFields table : {ofElement, EventFields(kEveryKind)})
        for (const S_EventFields& row : table)
            if (row.code == code)
                return row.fields;
    return nullptr;
}

std::string ReadText(C_Buffer& reader)
{
    C_StringU text;
    reader.ReadMultiStringU(text);
    return Utf8FromWide(text.GetView());
}

void ReadField(char kind, C_Buffer& reader, S_Event& event)
{
    switch (kind) {
    case 'i': event.numbers.push_back(reader.ReadInt32Or(-1)); break;
    case 'b': event.numbers.push_back(reader.ReadInt16Or(-1)); break;
    case 'c': event.numbers.push_back(reader.ReadInt8Or(-1)); break;
    case 'v':
        event.numbers.push_back(reader.ReadCount(4));
        for (int64_t left = event.numbers.back(); left > 0; --left)
            event.numbers.push_back(reader.ReadInt32Or(-1));
        break;
    case 'l': {
        C_IntDifferenceArray list;
        list.ReadNested(reader);
        event.numbers.push_back(list.GetCount());
        break;
    }
    case 'd': {
        double value = 0;
        reader.ReadDouble(value);
        event.texts.push_back(std::to_string(value));
        break;
    }
    case 'a': {
        C_StringA text;
        reader.ReadStringA(text);
        event.texts.emplace_back(text.GetView());
        break;
    }
    case 'V':
        for (int32_t left = reader.ReadCount(4); left > 0; --left)
            event.texts.push_back(ReadValue(reader).Text());
        break;
    case 't': event.texts.push_back(ReadText(reader)); break;
    case 'R': ReadDocument(reader, event); break;
    case 'B': {
        C_StringA bytes;
        reader.ReadBlobA(bytes);
        event.texts.emplace_back(bytes.GetText(), static_cast<size_t>(bytes.GetByteLength()));
        break;
    }
    case 'D': {
        C_Date date;
        date.ReadNested(reader);
        event.numbers.push_back(date.ToPacked());
        break;
    }
    case 'T': {
        C_DateTime time;
        time.ReadNested(reader);
        event.numbers.insert(event.numbers.end(), {time.ToPacked(), time.ToPackedTime()});
        break;
    }
    case 'P': {
        const int32_t parts = reader.ReadInt8Or(0); // 4 the place, 8 the size
        event.numbers.push_back(parts);
        for (int i = 0; i < (parts == 12 ? 6 : 3); ++i)
            ReadField('d', reader, event);
        break;
    }
    default: break;
    }
}

void ReadRecords(C_Buffer& reader, const ElementEvents& elements, std::vector<S_Event>& events)
{
    S_Event event;
    while (reader.ReadInt32(event.form)) {
        reader.ReadInt32(event.element);
        event.code = reader.ReadUInt16Or(0);
        event.numbers.clear();
        event.texts.clear();
        const auto element = elements.find(event.element);
        const char* fields = FindFields(event.code, element == elements.end() ? EventFields() : element->second);
        if (event.code == COM_TD_MenuItemSelected)
            fields = event.element == 0 ? "a" : "aii";
        for (const char* field = fields; field && *field; ++field)
            ReadField(*field, reader, event);
        if (event.code == COM_TD_MenuItemSelected) // as if somebody had chosen it in the menu
            event = {event.form, event.element, COM_MenuItemSelected, {FindMenuItem(event.GetText())}, {}};
        events.push_back(event);
        if (!fields)
            return;
    }
}

} // namespace

bool S_Event::IsClick(int32_t id) const
{
    return element == id && (code == COM_PB_Clicked || code == COM_RB_Clicked);
}
bool S_Event::IsMenuItem(int32_t item) const
{
    return code == COM_MenuItemSelected && GetNumber() == item;
}
bool S_Event::IsValueOf(int32_t id) const
{
    return element == id && code == COM_UpdateElement;
}
bool S_Event::IsCellOf(int32_t column) const
{
    return element == column && code == COM_TAB_ContentChanged;
}
bool S_Event::IsShortcut(Key key) const
{
    return code == COM_DoShortcut && GetNumber(1) == static_cast<int64_t>(key);
}
bool S_Event::IsMenuRequest() const
{
    return code == COM_RequestContextMenu || code == COM_FullEvaluateFormMenu;
}
bool S_Event::IsCloseRequest() const
{
    return code == COM_RequestCloseDialog;
}
bool S_Event::IsAnswer(int32_t request, int32_t answer) const
{
    return code == COM_OOB_Returns_int && GetNumber() == request && GetNumber(1) == answer;
}

std::ostream& operator<<(std::ostream& out, const S_Event& event)
{
    out << GetComCommandName(event.code).GetText() << '(' << event.form << ", " << event.element;
    for (const int64_t number : event.numbers)
        out << ", " << number;
    for (const std::string& text : event.texts)
        out << ", \"" << text << '"';
    return out << ')';
}

std::vector<S_Event> ReadEvents(const C_Buffer& body, const ElementEvents& elements)
{
    constexpr uint8_t kWrapper = 0;
    std::vector<S_Event> events;
    C_Buffer reader = body;
    uint8_t marker = 0;
    if (!reader.ReadUInt8(marker))
        return events;
    if (marker != kWrapper) {
        ReadRecords(reader, elements, events);
        return events;
    }
    C_Buffer cached, inner;
    reader.ReadSubBuffer(cached);
    reader.ReadSubBuffer(inner);
    uint8_t innerMarker;
    inner.ReadUInt8(innerMarker);
    ReadRecords(inner, elements, events);
    return events;
}

int32_t ReadInputState(const C_Buffer& body, int32_t before)
{
    constexpr int32_t kPlace = 0, kInputState = 1;
    C_Buffer reader = body, entries;
    uint8_t marker = 0;
    if (!reader.ReadUInt8(marker) || marker != 0 || !reader.ReadSubBuffer(entries))
        return before;
    entries.ReadInt32Or(0); // no form
    entries.ReadInt32Or(0); // and no element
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
