// What this folder serves: the registry, files, mail, printers and facts about this machine.
#pragma once

#include "forms/server_command.h"

namespace client {

std::span<const S_CommandEntry> GetRegistryCommands();

} // namespace client
