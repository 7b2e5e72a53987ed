// A page of the web as it came, in pieces that belong to its paragraphs. Where those are still there, the page is
// written back with all that it held, including what the reader does not understand.
#pragma once

#include "rich_text/document.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct _xmlNode;

namespace client {

// A tag such as "<p class="x">".
struct S_HtmlTag
{
    std::string name;
    std::vector<std::pair<std::string, std::string>> attributes; // names and values, as they stand between the quotes

    std::string Write(bool isXml = false) const;
    std::string WriteEnd() const; // empty for elements that have none
    void Set(std::string_view attribute, std::string value);
    void Remove(std::string_view attribute);
    std::string_view Get(std::string_view attribute) const;
    // Adds "name:value;..." to the style, in place of what it says about the same names.
    void AddStyle(std::string_view style);

    bool operator==(const S_HtmlTag&) const = default;
};

// Text in an element looks as the page says; only differences are written as styles.
struct S_HtmlElement : S_HtmlTag // an element without a name is text directly among blocks
{
    HtmlElementPtr outer;      // for words: the element around them in the same paragraph
    CharacterFormatPtr around; // how text would look without the element; of a cell: in it
    CharacterFormatPtr inside;
    ParagraphFormatPtr outerParagraph;
    ParagraphFormatPtr paragraph;
    std::shared_ptr<const S_CellFormat> cell; // null: the element is no cell
    int32_t width = 0;                        // of a cell or table
    int32_t itemEdge = 0;                     // left edge that the list gives to an item's first text
    bool keepsBlanks = false;
    // True if the element ends with a blank, which shows only where a style sheet puts something behind it. The blank
    // stands in lastBlank.
    bool endsWithBlank = false;
    HtmlElementPtr lastBlank;

    bool operator==(const S_HtmlElement&) const = default;
};

struct S_HtmlPiece
{
    enum Kind : uint8_t {
        Markup, // stands between paragraphs
        Text,   // holds some paragraphs
        Box,    // an element with paragraphs: its tags are the first and the last part
        List,   // if lists stand in each other: the outermost one
        Table,  // holds markup, cells and the ends of rows
        Cell,
        RowEnd,
    };
    Kind kind = Markup;
    bool isXml = false;         // in the first piece: the whole page is XML
    bool standsInTable = false; // the page has it in a table, but it is shown above that, as in browsers
    std::string_view html;      // a part of the page, which the document keeps
    HtmlElementPtr element;     // the element of the page to which the paragraphs refer
    // The paragraphs as they were read; for a table's markup the caption, which is shown above the table. The document
    // keeps them, too.
    std::span<const ParagraphPtr> paragraphs;
    std::vector<S_HtmlPiece> parts;
    size_t place = kJoined; // where the piece begins in the page
    size_t begin = 0;       // its first paragraph, in the page as it was read
    size_t end = 0;

    static constexpr size_t kJoined = static_cast<size_t>(-1); // the piece has no text of its own in the page
};
using HtmlPieces = std::vector<S_HtmlPiece>;

// A page that was changed for the parser, which would take the markup of word processors for text and drop the part of
// a name before a colon. Functions that write the tree undo the change of names.
struct S_PreparedPage
{
    std::string html;
    // Places in the changed page and in the original one, from which on both are the same.
    std::vector<std::pair<size_t, size_t>> moved;

    size_t FindInPage(size_t place) const;
};
S_PreparedPage PrepareHtml(std::string_view page);

// Returns the look for text that the user writes into hidden text, with which many pages begin.
S_CharacterFormat FindSeenLook(const S_Paragraph& paragraph, const S_CharacterFormat& unseen);
// Returns the look around a text that is a link; empty when the page has none there.
std::optional<S_CharacterFormat> FindLookAroundLink(const S_CharacterFormat& link);

bool IsBlock(std::string_view name); // an element that begins on a line of its own
// True for elements that have no text to read, or nothing that a text document could show. They are written back as
// they came.
bool IsForeign(std::string_view name);

// True for pages in XML, which need the end of each element.
bool IsXml(std::string_view page);

// These write plain ASCII, which every reader understands, except in scripts and style sheets.
std::string WriteMarkup(const _xmlNode& node, bool isXml = false); // with its content
S_HtmlTag ReadTag(const _xmlNode& element);
std::string WriteAttributes(const _xmlNode& element,
                            std::initializer_list<std::string_view> without); // returns each with a blank before it

} // namespace client
