#include "forms/element_commands.h"

#include "base/records/buffer.h"

namespace client {

namespace {

constexpr uint32_t kHasArguments = 0x20000000;
constexpr uint32_t kIsOn = 0x40000000;
constexpr uint32_t kCodeBits = 0x1FFFFFFF;

} // namespace

struct C_Client__WidgetCommand::S_Queue
{
    struct S_Entry
    {
        uint32_t code;
        C_Buffer arguments;
    };
    std::vector<S_Entry> entries;
};

C_Client__WidgetCommand::C_Client__WidgetCommand() = default;
C_Client__WidgetCommand::~C_Client__WidgetCommand() = default;

void C_Client__WidgetCommand::ReadQueued(C_Buffer& reader)
{
    constexpr uint32_t kEnd = 0xFFFFFFFF;
    uint32_t entry;
    while (reader.ReadUInt32(entry) && entry != kEnd) {
        if (!mQueue)
            mQueue = std::make_unique<S_Queue>();
        S_Queue::S_Entry& added = mQueue->entries.emplace_back(S_Queue::S_Entry{entry, C_Buffer()});
        if (entry & kHasArguments)
            reader.ReadSubBuffer(added.arguments);
    }
}

void C_Client__WidgetCommand::ExecuteQueued()
{
    // A command may make the server send more commands, which go into a new queue.
    const auto queue = std::move(mQueue);
    if (!queue)
        return;
    for (S_Queue::S_Entry& entry : queue->entries) {
        const auto code = static_cast<int32_t>(entry.code & kCodeBits);
        if (entry.code & kHasArguments)
            Dispatch(code, entry.arguments);
        else
            DispatchSwitch(code, entry.code & kIsOn);
    }
}

void C_Client__WidgetCommand::Run(uint8_t form, int32_t code, const S_WidgetCall& call)
{
    auto& element = static_cast<C_Client__Element&>(*this);
    if (const S_WidgetCommand* command = FindWidgetCommand(element.GetType().commands, form, code))
        command->run(element, call);
}

void C_Client__WidgetCommand::Dispatch(int32_t code, C_Buffer& arguments)
{
    Run(S_WidgetCommand::kOrder, code, {.arguments = &arguments});
}

void C_Client__WidgetCommand::DispatchSwitch(int32_t code, bool isOn)
{
    Run(S_WidgetCommand::kSwitch, code, {.isOn = isOn});
}

C_Buffer C_Client__WidgetCommand::AnswerQuery(int32_t code, C_Buffer& request)
{
    C_Buffer answer;
    Run(S_WidgetCommand::kQuery, code, {.arguments = &request, .answer = &answer});
    return answer;
}

} // namespace client
