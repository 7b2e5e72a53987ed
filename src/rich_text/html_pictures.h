// Pictures that stand in a page itself and not in files of their own.
#pragma once

#include "rich_text/document.h"

#include <functional>
#include <string>
#include <string_view>

namespace client {

// Returns the address that holds the picture: "data:image/png;base64,..."
std::string MakeAddressOfPicture(const S_TextObject& picture);

// Puts the pictures that a page names into it. `readFile` returns the bytes of a file; what is no picture stays named.
std::string EmbedPictures(std::string_view page,
                          const std::function<std::string(const std::u16string& name)>& readFile);

} // namespace client
