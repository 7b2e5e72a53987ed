// The commands that the controller carries out itself, by what they are about.
#pragma once

#include "forms/server_command.h"

#include "base/voice.h"

namespace client {

std::span<const S_CommandEntry> GetLifecycleCommands();
std::span<const S_CommandEntry> GetDialogCommands();
std::span<const S_CommandEntry> GetWindowCommands();
std::span<const S_CommandEntry> GetCacheCommands();
std::span<const S_CommandEntry> GetQuestionCommands();

void RegisterClientTexts();

} // namespace client
