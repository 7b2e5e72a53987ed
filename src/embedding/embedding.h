#pragma once

#include "forms/server_command.h"

namespace client {

std::span<const S_CommandEntry> GetComponentCommands();
void RegisterEmbedding(); // registers the elements for hosted components and web pages

} // namespace client
