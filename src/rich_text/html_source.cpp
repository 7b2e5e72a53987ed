#include "rich_text/html_source.h"

#include "platform/system/code_pages.h"

#include <algorithm>
#include <libxml/HTMLparser.h>
#include <string_view>

namespace client {

namespace {

std::string_view TextOf(const xmlChar* text)
{
    return text ? reinterpret_cast<const char*>(text) : "";
}

std::string Escaped(std::string_view utf8, bool isAttribute)
{
    std::string html;
    const std::u16string text = WideFromUtf8(utf8);
    for (size_t place = 0; place < text.size(); ++place) {
        uint32_t character = text[place];
        if (character >= 0xD800 && character < 0xDC00 && place + 1 < text.size())
            character = 0x10000 + ((character & 0x3FF) << 10 | (text[++place] & 0x3FF));
        if (character == '&')
            html += "&amp;";
        else if (character == '<')
            html += "&lt;";
        else if (character == '>')
            html += "&gt;";
        else if (character == '"' && isAttribute)
            html += "&quot;";
        else if (character == 0xA0)
            html += "&nbsp;";
        else if (character < 0x80)
            html += static_cast<char>(character);
        else
            html += "&#" + std::to_string(character) + ";";
    }
    return html;
}

// What is in them is no text of the page.
bool IsRaw(const xmlNode* element)
{
    const std::string_view name = element ? TextOf(element->name) : "";
    return name == "script" || name == "style";
}

void Write(const xmlNode& node, std::string& html)
{
    switch (node.type) {
    case XML_TEXT_NODE:
        html += IsRaw(node.parent) ? std::string(TextOf(node.content)) : Escaped(TextOf(node.content), false);
        break;
    case XML_CDATA_SECTION_NODE: html += TextOf(node.content); break;
    case XML_COMMENT_NODE: html.append("<!--").append(TextOf(node.content)).append("-->"); break;
    case XML_PI_NODE:
        html.append("<?").append(TextOf(node.name)).append(" ").append(TextOf(node.content)).append(">");
        break;
    case XML_DTD_NODE: {
        const auto& type = reinterpret_cast<const xmlDtd&>(node);
        html.append("<!DOCTYPE ").append(TextOf(type.name));
        if (type.ExternalID)
            html.append(" PUBLIC \"").append(TextOf(type.ExternalID)).append("\"");
        if (type.SystemID)
            html.append(type.ExternalID ? " \"" : " SYSTEM \"").append(TextOf(type.SystemID)).append("\"");
        html += ">\n";
        break;
    }
    case XML_ELEMENT_NODE:
        html += WriteOpeningTag(node);
        for (const xmlNode* child = node.children; child; child = child->next)
            Write(*child, html);
        html += WriteClosingTag(node);
        break;
    default: break;
    }
}

} // namespace

std::string WriteMarkup(const xmlNode& node)
{
    std::string html;
    Write(node, html);
    return html;
}

std::string WriteOpeningTag(const xmlNode& element)
{
    return "<" + std::string(TextOf(element.name)) + WriteAttributes(element, {}) + ">";
}

std::string WriteAttributes(const xmlNode& element, std::initializer_list<std::string_view> without)
{
    std::string html;
    for (const xmlAttr* attribute = element.properties; attribute; attribute = attribute->next) {
        if (std::ranges::find(without, TextOf(attribute->name)) != without.end())
            continue;
        html.append(" ").append(TextOf(attribute->name));
        if (!attribute->children)
            continue;
        html += "=\"";
        for (const xmlNode* part = attribute->children; part; part = part->next)
            html += part->type == XML_ENTITY_REF_NODE ? "&" + std::string(TextOf(part->name)) + ";"
                                                      : Escaped(TextOf(part->content), true);
        html += "\"";
    }
    return html;
}

std::string WriteClosingTag(const xmlNode& element)
{
    static constexpr std::string_view kEmpty[] = {"area",  "base", "br",   "col",   "embed",  "hr",    "img",
                                                  "input", "link", "meta", "param", "source", "track", "wbr"};
    const std::string_view name = TextOf(element.name);
    return std::ranges::find(kEmpty, name) == std::end(kEmpty) ? "</" + std::string(name) + ">" : std::string();
}

} // namespace client
