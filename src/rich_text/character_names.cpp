/*
 * Finds the characters for a name by binary search in a constant table; an unknown name gives an
 * empty view.
 */
#include "rich_text/character_names.h"

#include <algorithm>
#include <iterator>

namespace client {

namespace {

struct S_NamedCharacters
{
    char name[32];
    // Room for two characters and the closing zero, where the returned view ends.
    char32_t characters[3];
};

constexpr S_NamedCharacters kNamed[] = {
#include "named_characters.inc"
};

} // namespace

std::u32string_view FindNamedCharacters(std::string_view name)
{
    // Needs kNamed sorted by name in byte order, or existing names are missed.
    const auto found = std::ranges::lower_bound(kNamed, name, {}, &S_NamedCharacters::name);
    return found != std::end(kNamed) && found->name == name ? found->characters : std::u32string_view();
}

} // namespace client
