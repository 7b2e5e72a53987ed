// The characters that have names in pages of the web: "&check;".
#pragma once

#include <string_view>

namespace client {

// One or two; empty for unknown names. The name stands without its signs.
std::u32string_view FindNamedCharacters(std::string_view name);

} // namespace client
