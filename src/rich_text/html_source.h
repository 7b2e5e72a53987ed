// A page of the web as it came, in pieces that belong to its paragraphs. Where those are still there, the page is
// written back with all that it held, also what nobody here knows.
#pragma once

#include "rich_text/document.h"

#include <string>
#include <string_view>
#include <vector>

struct _xmlNode;

namespace client {

struct S_HtmlPiece
{
    enum Kind : uint8_t {
        Markup, // stands between paragraphs
        Text,   // of some paragraphs
        Table,  // its parts are markup, cells and the ends of rows
        Cell,
        RowEnd,
    };
    Kind kind = Markup;
    std::string html;
    std::vector<ParagraphPtr> paragraphs; // as they were read; of a table's markup: its caption, which stands above it
    std::vector<S_HtmlPiece> parts;
    size_t begin = 0; // of the paragraphs, while the page is read
    size_t end = 0;
};
using HtmlPieces = std::vector<S_HtmlPiece>;

// The parser takes signs of word processors for text, and drops the part of a name before a colon. Behind this it does
// not, and what is written below has the names again.
std::string PrepareHtml(std::string_view page);

// Writes in plain ASCII, which every reader takes for what it is, except in scripts and the like.
std::string WriteMarkup(const _xmlNode& node); // with all in it
std::string WriteOpeningTag(const _xmlNode& element);
std::string WriteAttributes(const _xmlNode& element,
                            std::initializer_list<std::string_view> without); // each after a blank
std::string WriteClosingTag(const _xmlNode& element);                         // empty for elements that have none

} // namespace client
