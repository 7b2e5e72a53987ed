// Links as documents keep them.
#pragma once

#include <string>
#include <string_view>

namespace client {

std::u16string MakeLinkInstruction(std::u16string_view target); // of a field

} // namespace client
