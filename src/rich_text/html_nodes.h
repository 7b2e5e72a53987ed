// What the readers of pages ask the parser's tree. No function of the parser is needed for it.
#pragma once

#include <libxml/tree.h>
#include <string>
#include <string_view>

namespace client {

// In lower case; empty for texts.
inline std::string_view NameOf(const xmlNode& node)
{
    return node.type == XML_ELEMENT_NODE && node.name ? reinterpret_cast<const char*>(node.name) : "";
}

// The texts right in it, as in a title.
inline std::string TextIn(const xmlNode* firstChild)
{
    std::string text;
    for (const xmlNode* part = firstChild; part; part = part->next)
        text += part->content ? reinterpret_cast<const char*>(part->content) : "";
    return text;
}

// Empty when there is none.
inline std::string AttributeOf(const xmlNode& node, std::string_view name)
{
    for (const xmlAttr* attribute = node.type == XML_ELEMENT_NODE ? node.properties : nullptr; attribute;
         attribute = attribute->next) {
        if (name == reinterpret_cast<const char*>(attribute->name))
            return TextIn(attribute->children);
    }
    return {};
}

// Of an attribute of this name, else of a style.
std::string SizeOf(const xmlNode& node, const char* name);

} // namespace client
