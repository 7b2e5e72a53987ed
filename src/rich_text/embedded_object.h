// Documents of other programs that are embedded in a document, as files of rich text hold them.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace client {

struct S_EmbeddedObject
{
    std::string className; // the program that made the object; "Package" for files of any kind
    std::string name;      // the file's name in a package, in code page 1252
    std::string data;      // the file in a package, or else the object as its program wrote it
};

// Reads a file's group up to its result, as S_TextField::object keeps it. Empty for links and damaged objects.
std::optional<S_EmbeddedObject> ReadEmbeddedObject(std::string_view group);
// `width` and `height` are those of the picture that shows the object, in twips.
std::string WriteEmbeddedObject(const S_EmbeddedObject& object, int32_t width, int32_t height);

} // namespace client
