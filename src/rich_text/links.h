// The instructions of fields that are links.
#pragma once

#include <string>
#include <string_view>

namespace client {

std::u16string MakeLinkInstruction(std::u16string_view target);

} // namespace client
