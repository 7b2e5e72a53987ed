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

void C_Client__WidgetCommand::ExecuteQueued(C_Client__Element& element)
{
    // A command may make the server send more commands, which go into a new queue.
    const auto queue = std::move(mQueue);
    if (!queue)
        return;
    for (S_Queue::S_Entry& entry : queue->entries) {
        const auto code = static_cast<int32_t>(entry.code & kCodeBits);
        if (entry.code & kHasArguments)
            Dispatch(element, code, entry.arguments);
        else
            DispatchSwitch(element, code, entry.code & kIsOn);
    }
}

} // namespace client
