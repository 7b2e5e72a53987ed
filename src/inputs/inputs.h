// Registers the fields in which the user enters data.
#pragma once

namespace client {

void RegisterInputs();

} // namespace client
