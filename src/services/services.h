// The commands that this folder handles.
#pragma once

#include "forms/server_command.h"

namespace client {

std::span<const S_CommandEntry> GetDragCommands();
std::span<const S_CommandEntry> GetRegistryCommands();

} // namespace client
