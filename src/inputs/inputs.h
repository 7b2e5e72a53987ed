// Fields for data: texts, numbers.
#pragma once

namespace client {

void RegisterInputs();

} // namespace client
