#pragma once

namespace client {

void RegisterEditors(); // tells the factory how to make the editors of long texts

} // namespace client
