// Registers the basic elements: captions, buttons, frames, pictures, lists.
#pragma once

namespace client {

void RegisterWidgets();

} // namespace client
