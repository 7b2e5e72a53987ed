// Questions about the parser's tree that need no function of the parser.
#pragma once

#include <functional>
#include <libxml/tree.h>
#include <string>
#include <string_view>

namespace client {

// Returns an element's name in lower case; empty for texts.
inline std::string_view NameOf(const xmlNode& node)
{
    return node.type == XML_ELEMENT_NODE && node.name ? reinterpret_cast<const char*>(node.name) : "";
}

// Returns the texts right under a node, as in a title. `firstChild` is the first of them.
inline std::string TextIn(const xmlNode* firstChild)
{
    std::string text;
    for (const xmlNode* part = firstChild; part; part = part->next)
        text += part->content ? reinterpret_cast<const char*>(part->content) : "";
    return text;
}

inline const xmlAttr* FindAttribute(const xmlNode& node, std::string_view name)
{
    const xmlAttr* attribute = node.type == XML_ELEMENT_NODE ? node.properties : nullptr;
    while (attribute && name != reinterpret_cast<const char*>(attribute->name))
        attribute = attribute->next;
    return attribute;
}

// Returns an attribute's value; empty when there is none.
inline std::string AttributeOf(const xmlNode& node, std::string_view name)
{
    const xmlAttr* const attribute = FindAttribute(node, name);
    return attribute ? TextIn(attribute->children) : std::string();
}

// Returns the style of an element: its own, behind what the page's rules say about elements of its kind.
using HtmlStyleSource = std::function<std::string(const xmlNode&)>;

// Returns the value of the element's style with this name, or else that of the attribute.
std::string SizeOf(const xmlNode& node, const char* name, const HtmlStyleSource& styleOf);

} // namespace client
