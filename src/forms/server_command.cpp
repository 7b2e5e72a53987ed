#include "forms/server_command.h"

#include "base/records/buffer.h"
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

const S_CommandEntry& FindCommandOrSubstitute(uint16_t code)
{
    using E = S_CommandEntry;
    if (const E* entry = FindCommand(code))
        return *entry;
    static constexpr E kQuestion{COM_NOTHING__, E::kRequest,
                                 [](C_ServerCommand& command) { command.Answer(C_Buffer()); }};
    // Ends the exchange: the server may have nothing more to send, and a client that waited for it would wait for ever.
    static constexpr E kOrder{COM_NOTHING__, E::kOrder, [](C_ServerCommand& command) { command.reader.NextRecord(); }};
    const std::string name = GetComCommandName(code).GetText();
    LogProtocolFault("Nobody carries out command " + std::to_string(code) + " (" + name + ").");
    return name.starts_with("COM_OOB_") ? kQuestion : kOrder;
}

void RunQuestion(const S_CommandEntry& entry, C_ServerCommand& command)
{
    const S_SendRules& rules = command.controller.GetConnection().GetRules();
    const int32_t open = rules.mOpenQuestions;
    entry.handle(command);
    if (command.IsLater() || rules.mOpenQuestions < open)
        return;
    LogProtocolFault("Command " + std::to_string(command.code) + " was left without an answer");
    command.Answer(C_Buffer());
}

void LogProtocolFault(const std::string& text)
{
    DebugLogLine(text);
    std::fprintf(stderr, "%s\n", text.c_str());
}

} // namespace client
