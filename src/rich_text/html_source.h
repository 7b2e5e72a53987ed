// A page of the web as it came, in pieces that belong to its paragraphs. Where those are still there, the page is
// written back with all that it held, also what nobody here knows.
#pragma once

#include "rich_text/document.h"

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct _xmlNode;

namespace client {

// As a page has it in "<p class="x">".
struct S_HtmlTag
{
    std::string name;
    std::vector<std::pair<std::string, std::string>> attributes; // as they stand between the quotes

    std::string Write(bool isXml = false) const;
    std::string WriteEnd() const; // empty for elements that have none
    void Set(std::string_view attribute, std::string value);
    void Remove(std::string_view attribute);
    std::string_view Get(std::string_view attribute) const;
    // "name:value;...": takes the place of what it says about the same.
    void AddStyle(std::string_view style);
};

// What is in it looks as the page says; only what looks otherwise has to say so.
struct S_HtmlElement : S_HtmlTag // without a name: text among blocks
{
    HtmlElementPtr outer;      // of words: in the same paragraph
    CharacterFormatPtr around; // how text would look without it; of a cell: in it
    CharacterFormatPtr inside;
    ParagraphFormatPtr outerParagraph;
    ParagraphFormatPtr paragraph;
    std::shared_ptr<const S_CellFormat> cell; // null: it is none
    int32_t width = 0;                        // of a cell or table
    int32_t itemEdge = 0;                     // of the text that begins an item: where the list puts it
    bool keepsBlanks = false;
    // A blank at its end, which shows only where a style sheet puts something behind it, and in what it stands.
    bool endsWithBlank = false;
    HtmlElementPtr lastBlank;
};

struct S_HtmlPiece
{
    enum Kind : uint8_t {
        Markup, // stands between paragraphs
        Text,   // of some paragraphs
        Box,    // an element with paragraphs: its tags are the first and the last part
        List,   // the outermost one
        Table,  // its parts are markup, cells and the ends of rows
        Cell,
        RowEnd,
    };
    Kind kind = Markup;
    bool isXml = false;         // of the first one: the whole page
    bool standsInTable = false; // in the page; the text stands above the table, as in browsers
    std::string html;
    HtmlElementPtr element;               // what its paragraphs know it by
    std::vector<ParagraphPtr> paragraphs; // as they were read; of a table's markup: its caption, which stands above it
    std::vector<S_HtmlPiece> parts;
    // While the page is read.
    size_t place = kJoined; // of its markup or text in the page, up to the next one
    size_t begin = 0;       // of the paragraphs
    size_t end = 0;

    static constexpr size_t kJoined = static_cast<size_t>(-1); // nothing of the page is its own
};
using HtmlPieces = std::vector<S_HtmlPiece>;

// The parser takes signs of word processors for text, and drops the part of a name before a colon. Behind this it does
// not, and what is written below has the names again.
struct S_PreparedPage
{
    std::string html;
    std::vector<std::pair<size_t, size_t>> moved; // places in it, and in the page, from which on both are the same

    size_t FindInPage(size_t place) const;
};
S_PreparedPage PrepareHtml(std::string_view page);

// Pages begin with texts that only machines read. How others look that are written there.
S_CharacterFormat FindSeenLook(const S_Paragraph& paragraph, const S_CharacterFormat& unseen);
// Around the link that a text is; empty when the page has none there.
std::optional<S_CharacterFormat> FindLookAroundLink(const S_CharacterFormat& link);

bool IsBlock(std::string_view name); // an element that begins on a line of its own
// Not for reading, or nothing that a document of text could show. Such elements come back as they were.
bool IsForeign(std::string_view name);

// Pages in XML need the end of each element.
bool IsXml(std::string_view page);

// Writes in plain ASCII, which every reader takes for what it is, except in scripts and the like.
std::string WriteMarkup(const _xmlNode& node, bool isXml = false); // with all in it
S_HtmlTag ReadTag(const _xmlNode& element);
std::string WriteAttributes(const _xmlNode& element,
                            std::initializer_list<std::string_view> without); // each after a blank

} // namespace client
