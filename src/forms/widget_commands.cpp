#include "forms/widget_commands.h"

#include <algorithm>
#include <span>

namespace client {

namespace {

constexpr uint32_t kHasArguments = 0x20000000;
constexpr uint32_t kFlag = 0x40000000;
constexpr uint32_t kCodeBits = 0x1FFFFFFF;
constexpr int32_t kSetCommandSwitch = 144;

using Target = I_FLib__WidgetCommand;

// --- Reading arguments ----------------------------------------------------------------------------------------------

C_IntList ReadIntList(C_Buffer& arguments)
{
    C_IntList list;
    arguments.ReadList(4, [&] { list.AppendInt32(arguments.ReadInt32Or(0)); });
    return list;
}

C_StringA ReadNarrow(C_Buffer& arguments)
{
    C_StringA text;
    arguments.ReadStringA(text);
    return text;
}

C_MultiString ReadMulti(C_Buffer& arguments)
{
    C_MultiString text;
    arguments.ReadMultiString(text);
    return text;
}

// --- Commands with arguments ----------------------------------------------------------------------------------------

template <void (Target::*Operation)(int32_t), int32_t Missing> void Number(Target& target, C_Buffer& arguments)
{
    (target.*Operation)(arguments.ReadInt32Or(Missing));
}

// None (-1) stands for the colour that applies without one.
template <void (Target::*Operation)(int32_t)> void Colour(Target& target, C_Buffer& arguments)
{
    constexpr auto kNotSet = static_cast<int32_t>(0xFC000000);
    const int32_t colour = arguments.ReadInt32Or(-1);
    (target.*Operation)(colour == -1 ? kNotSet : colour);
}

template <void (Target::*Operation)(int32_t, int32_t), int32_t Missing> void Pair(Target& target, C_Buffer& arguments)
{
    const int32_t first = arguments.ReadInt32Or(Missing);
    (target.*Operation)(first, arguments.ReadInt32Or(Missing));
}

template <void (Target::*Operation)(const C_IntList&)> void List(Target& target, C_Buffer& arguments)
{
    (target.*Operation)(ReadIntList(arguments));
}

template <void (Target::*Operation)(const C_MultiString&)> void Text(Target& target, C_Buffer& arguments)
{
    (target.*Operation)(ReadMulti(arguments));
}

template <void (Target::*Operation)(const C_StringA&)> void Narrow(Target& target, C_Buffer& arguments)
{
    (target.*Operation)(ReadNarrow(arguments));
}

template <void (Target::*Operation)(C_Buffer&)> void Whole(Target& target, C_Buffer& arguments)
{
    (target.*Operation)(arguments);
}

template <void (Target::*Operation)(int32_t)> void EachId(Target& target, C_Buffer& arguments)
{
    int32_t id;
    while (arguments.ReadInt32(id))
        (target.*Operation)(id);
}

void TextList(Target& target, C_Buffer& arguments)
{
    C_MultiStringList list;
    arguments.ReadList(3, [&] { list.Add(ReadMulti(arguments)); });
    target.SetTextList(list);
}

void Field(Target& target, C_Buffer& arguments)
{
    const C_MultiString value = ReadMulti(arguments);
    target.RtfSetField(ReadNarrow(arguments), value);
}

void FieldEx(Target& target, C_Buffer& arguments)
{
    const C_MultiString value = ReadMulti(arguments);
    const C_StringA name = ReadNarrow(arguments);
    target.RtfSetFieldEx(name, value, arguments.ReadBoolOr(true));
}

void Find(Target& target, C_Buffer& arguments)
{
    const C_StringA text = ReadNarrow(arguments);
    target.RtfFindText(text, arguments.ReadBoolOr(true));
}

void Replace(Target& target, C_Buffer& arguments)
{
    const C_StringA search = ReadNarrow(arguments);
    const C_StringA replacement = ReadNarrow(arguments);
    target.RtfReplaceText(search, replacement, arguments.ReadBoolOr(true));
}

void SpellCheck(Target& target, C_Buffer& arguments)
{
    target.SetSpellCheck(arguments.ReadBoolOr(false));
}

void GraphicRect(Target& target, C_Buffer& arguments)
{
    int32_t values[4];
    for (int32_t& value : values)
        value = arguments.ReadInt32Or(-1);
    target.SetGraphicRect(values[0], values[1], values[2], values[3]);
}

void CompletionLists(Target& target, C_Buffer& arguments)
{
    C_StringListA lists[4];
    for (C_StringListA& list : lists)
        arguments.ReadList(1, [&] { list.Add(ReadNarrow(arguments)); });
    target.SetCompletionLists(lists);
}

void RtfOption(Target& target, C_Buffer& arguments)
{
    const int32_t option = arguments.ReadInt32Or(0);
    const bool flag = arguments.ReadBoolOr(false);
    target.RtfSetOption(option, flag, arguments.ReadInt32Or(0));
}

void DropZones(Target& target, C_Buffer& arguments)
{
    target.ApplyTableData(arguments);
}

struct S_Command
{
    int32_t code;
    void (*run)(Target&, C_Buffer&);
};

constexpr S_Command kCommands[] = {
    {4, Pair<&Target::SetSelection, 0>},
    {5, Number<&Target::SetCurrentLine, 0>},
    {6, List<&Target::SetLineListA>},
    {7, List<&Target::SetLineListF>},
    {13, Number<&Target::SetCellColorA, -1>},
    {14, Number<&Target::SetCellColorB, -1>},
    {15, Text<&Target::SetText>},
    {16, Number<&Target::SetHorizontalAlignment, 0>},
    {17, Number<&Target::SetGraphicMode, 0>},
    {25, Pair<&Target::SetTableCursor, 0>},
    {38, TextList},
    {41, EachId<&Target::SelectIds>},
    {42, EachId<&Target::DeselectIds>},
    {43, Text<&Target::InsertContent>},
    {51, Field},
    {53, FieldEx},
    {54, Find},
    {55, Replace},
    {57, SpellCheck},
    {59, Number<&Target::InsertImage, -1>},
    {64, Number<&Target::SetTableColorA, -1>},
    {74, Colour<&Target::SetTableColorB>},
    {113, Pair<&Target::SetScrollPosition, 0>},
    {126, GraphicRect},
    {133, Narrow<&Target::RtfInsertA>},
    {138, CompletionLists},
    {143, Pair<&Target::RtfSetRange, -1>},
    {145, List<&Target::SetProfilerSeriesA>},
    {146, List<&Target::SetProfilerSeriesB>},
    {147, List<&Target::SetProfilerSeriesC>},
    {151, Narrow<&Target::SetGraphicShape>},
    {152, Whole<&Target::RtfApplyBufferA>},
    {156, Number<&Target::SetVerticalAlignment, 0>},
    {158, RtfOption},
    {164, Narrow<&Target::RtfInsertB>},
    {165, DropZones},
    {174, List<&Target::SetLineListB>},
    {175, List<&Target::SetLineListC>},
    {176, List<&Target::SetLineListD>},
    {180, List<&Target::SetLineListE>},
    {187, Whole<&Target::RtfApplyBufferB>},
    {206, Whole<&Target::ApplyEditorState>},
    {208, Text<&Target::SetGraphicText>},
    {209, Colour<&Target::SetTableColorC>},
    {215, Number<&Target::RtfSetValue, 0>},
};

// --- Commands without arguments -------------------------------------------------------------------------------------

template <void (Target::*Operation)(bool)> void Switch(Target& target, bool flag)
{
    (target.*Operation)(flag);
}
template <void (Target::*Operation)()> void Action(Target& target, bool)
{
    (target.*Operation)();
}

struct S_FlagCommand
{
    int32_t code;
    void (*run)(Target&, bool);
};

constexpr S_FlagCommand kFlagCommands[] = {
    {1, Switch<&Target::SetEditorViewToggleA>}, {2, Switch<&Target::SetEditorViewToggleB>},
    {3, Switch<&Target::SetTreeOption>},        {8, Switch<&Target::SetSyntaxFlag>},
    {9, Action<&Target::SyntaxActionA>},        {10, Action<&Target::SyntaxActionB>},
    {11, Action<&Target::SyntaxActionC>},       {12, Action<&Target::SyntaxActionD>},
    {13, Switch<&Target::SetTableFlagA>},       {14, Switch<&Target::SetTableFlagB>},
    {26, Switch<&Target::SetEditorModeFlag>},   {118, Switch<&Target::SetTableFlagC>},
    {119, Switch<&Target::SetTableFlagD>},      {161, Action<&Target::TableAction>},
    {166, Switch<&Target::SetColumnFlag>},
};

// --- Queries --------------------------------------------------------------------------------------------------------

struct S_Query
{
    int32_t code;
    void (Target::*run)(C_Buffer&, C_Buffer&);
};

constexpr S_Query kQueries[] = {
    {1, &Target::QueryEditorViewToggleA}, {24, &Target::QueryTableCursor},
    {29, &Target::QuerySelectedText},     {35, &Target::QueryText},
    {56, &Target::QueryRtfContent},       {113, &Target::QueryScrollPosition},
    {135, &Target::QueryTableValue},      {136, &Target::QueryTableValue},
    {139, &Target::QueryFormInfo},        {171, &Target::QueryTableContent},
    {206, &Target::QueryEditorState},     {215, &Target::QueryRtfValue},
};

template <class Row, size_t N> const Row* FindRow(const Row (&rows)[N], int32_t code)
{
    const Row* found = std::ranges::lower_bound(rows, code, {}, &Row::code);
    return found != std::end(rows) && found->code == code ? found : nullptr;
}

} // namespace

void C_Client__WidgetCommand::ReadQueued(C_Buffer& reader)
{
    constexpr uint32_t kEnd = 0xFFFFFFFF;
    uint32_t entry;
    while (reader.ReadUInt32(entry) && entry != kEnd) {
        if (!mQueue)
            mQueue = std::make_unique<std::vector<S_Entry>>();
        S_Entry& added = mQueue->emplace_back(S_Entry{entry, C_Buffer()});
        if (entry & kHasArguments)
            reader.ReadSubBuffer(added.arguments);
    }
}

void C_Client__WidgetCommand::ExecuteQueued()
{
    // A command may make the server send more; that is another queue.
    const auto queue = std::move(mQueue);
    if (!queue)
        return;
    for (S_Entry& entry : *queue) {
        const auto code = static_cast<int32_t>(entry.code & kCodeBits);
        if (entry.code & kHasArguments)
            Dispatch(code, entry.arguments);
        else
            DispatchFlag(code, entry.code & kFlag);
    }
}

void C_Client__WidgetCommand::Dispatch(int32_t code, C_Buffer& arguments)
{
    if (const S_Command* command = FindRow(kCommands, code))
        command->run(*this, arguments);
}

void C_Client__WidgetCommand::DispatchFlag(int32_t code, bool flag)
{
    if (code == kSetCommandSwitch)
        mbCommandSwitch = flag;
    else if (const S_FlagCommand* command = FindRow(kFlagCommands, code))
        command->run(*this, flag);
}

C_Buffer C_Client__WidgetCommand::AnswerQuery(int32_t code, C_Buffer& request)
{
    C_Buffer answer;
    if (const S_Query* query = FindRow(kQueries, code))
        (this->*query->run)(request, answer);
    return answer;
}

} // namespace client
