#pragma once

namespace client {

void RegisterEditors(); // editors of long texts

} // namespace client
