#include "sample/events.h"

#include "comm/commands.h"

#include "platform/system/code_pages.h"

namespace sample {

using namespace client;

namespace {

// i: 32 bits, b: 16 bits, d: double, t: text with its kind, s: narrow text, B: bytes
struct S_Fields
{
    int32_t code;
    uint16_t type; // 0: every element
    const char* fields;
};

constexpr S_Fields kFields[] = {
    {COM_RequestCloseDialog, 0, "i"},
    {COM_UpdateElement, COM_CreateMaskEdit, "t"},
    {COM_UpdateElement, COM_CreateNumFormatEdit, "d"},
    {COM_SetFocus, 0, "ii"},
    {COM_UpdateDelayedData, COM_CreateMaskEdit, "iiiiii"},
    {COM_UpdateDelayedData, 0, "iiii"},
    {COM_RequestContextMenu, 0, ""},
    {COM_Msk_UpdatePosSize, 0, "bbiiiiiiiib"},
    {COM_OOB_Returns_int, 0, "ii"},
    {COM_OOB_Returns_long, 0, "ii"},
    {COM_OOB_Returns_C_Buffer, 0, "iB"},
    {COM_OutTrigger, 0, "ibb"},
    {COM_SelectTrigger, COM_CreateGrafik, "iii"},
    {COM_SelectTrigger, 0, "i"},
    {COM_RB_Clicked, 0, "ii"},
    {COM_PB_Clicked, 0, "i"},
    {COM_MenuItemSelected, 0, "i"},
    {157, 0, "ii"},
    {COM_TimerExpired, 0, "i"},
    {243, 0, "ii"},
    {COM_DoShortcut, 0, "iiiiiii"},
    {COM_TooltipTrigger, 0, "i"},
    {COM_Form_Activated, 0, ""},
    {COM_Form_Deactivated, 0, ""},
    {550, 0, ""},
    {558, COM_CreateGrafik, "ii"},
    {558, 0, "b"},
    {COM_RequestHideElement, 0, ""},
    {663, 0, ""},
};

const char* FindFields(int32_t code, uint16_t type)
{
    for (const S_Fields& row : kFields) {
        if (row.code == code && (row.type == 0 || row.type == type))
            return row.fields;
    }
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
    case 'd': {
        double value = 0;
        reader.ReadDouble(value);
        event.texts.push_back(std::to_string(value));
        break;
    }
    case 't': event.texts.push_back(ReadText(reader)); break;
    case 'B': {
        C_StringA bytes;
        reader.ReadBlobA(bytes);
        event.texts.emplace_back(bytes.GetText(), static_cast<size_t>(bytes.GetByteLength()));
        break;
    }
    default: break;
    }
}

void ReadRecords(C_Buffer& reader, const ElementTypes& types, std::vector<S_Event>& events)
{
    S_Event event;
    while (reader.ReadInt32(event.form)) {
        reader.ReadInt32(event.element);
        event.code = reader.ReadUInt16Or(0);
        event.numbers.clear();
        event.texts.clear();
        const auto type = types.find(event.element);
        const char* fields = FindFields(event.code, type == types.end() ? uint16_t{0} : type->second);
        for (const char* field = fields; field && *field; ++field)
            ReadField(*field, reader, event);
        events.push_back(event);
        if (!fields)
            return;
    }
}

} // namespace

std::ostream& operator<<(std::ostream& out, const S_Event& event)
{
    out << GetComCommandName(event.code).GetText() << '(' << event.form << ", " << event.element;
    for (const int64_t number : event.numbers)
        out << ", " << number;
    for (const std::string& text : event.texts)
        out << ", \"" << text << '"';
    return out << ')';
}

std::vector<S_Event> ReadEvents(const C_Buffer& body, const ElementTypes& types)
{
    constexpr uint8_t kWrapper = 0;
    std::vector<S_Event> events;
    C_Buffer reader = body;
    uint8_t marker = 0;
    if (!reader.ReadUInt8(marker))
        return events;
    if (marker != kWrapper) {
        ReadRecords(reader, types, events);
        return events;
    }
    C_Buffer cached, inner;
    reader.ReadSubBuffer(cached);
    reader.ReadSubBuffer(inner);
    uint8_t innerMarker;
    inner.ReadUInt8(innerMarker);
    ReadRecords(inner, types, events);
    return events;
}

} // namespace sample
