// Characters that pages of the web name, such as "&check;".
#pragma once

#include <string_view>

namespace client {

// Returns the one or two characters that a name such as "check" stands for (without "&" and ";"); empty for unknown
// names.
std::u32string_view FindNamedCharacters(std::string_view name);

} // namespace client
