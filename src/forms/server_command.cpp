#include "forms/server_command.h"

#include "comm/commands.h"
#include "diagnostics/log_file.h"

#include <array>

namespace client {

namespace {

std::array<S_CommandEntry, kCommandCodes> table{};

} // namespace

void C_ServerCommand::Answer(int32_t value)
{
    controller.GetConnection().SendOOBReturnInt(value, answerId);
}

void C_ServerCommand::AnswerLong(int32_t value)
{
    controller.GetConnection().SendOOBReturnLong(value, answerId);
}

void C_ServerCommand::Answer(const C_Buffer& value)
{
    controller.GetConnection().SendOOBReturnBuffer(value, answerId);
}

void RegisterCommands(std::span<const S_CommandEntry> entries)
{
    for (const S_CommandEntry& entry : entries) {
        for (size_t code = entry.first; code <= entry.last; ++code)
            table[code] = entry;
    }
}

const S_CommandEntry* FindCommand(uint16_t code)
{
    return code < table.size() && table[code].handle ? &table[code] : nullptr;
}

void LogProtocolFault(const std::string& text)
{
    DebugLogLine(text);
    std::fprintf(stderr, "%s\n", text.c_str());
}

} // namespace client
