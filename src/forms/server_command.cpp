#include "forms/server_command.h"

#include <array>

namespace client {

namespace {

constexpr size_t kCodes = 703;
std::array<const S_CommandEntry*, kCodes> table{};

} // namespace

void C_ServerCommand::Answer(int32_t value)
{
    mbAnswered = controller.GetConnection().SendOOBReturnInt(value, answerId);
}

void C_ServerCommand::AnswerLong(int32_t value)
{
    mbAnswered = controller.GetConnection().SendOOBReturnLong(value, answerId);
}

void C_ServerCommand::Answer(const C_Buffer& value)
{
    mbAnswered = controller.GetConnection().SendOOBReturnBuffer(value, answerId);
}

void RegisterCommands(std::span<const S_CommandEntry> entries)
{
    for (const S_CommandEntry& entry : entries) {
        for (size_t code = entry.first; code <= entry.last && code < kCodes; ++code)
            table[code] = &entry;
    }
}

const S_CommandEntry* FindCommand(uint16_t code)
{
    return code < kCodes ? table[code] : nullptr;
}

} // namespace client
