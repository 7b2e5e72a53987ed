// The writer of pages, as the files that make it up share it: `html_writer.cpp` puts the parts of a page together, the
// others write what was changed in it.
#pragma once

#include "rich_text/html_source.h"
#include "rich_text/html_styles.h"
#include "rich_text/html_words.h"
#include "rich_text/lists.h"
#include "rich_text/tables.h"

#include <map>
#include <unordered_map>
#include <utility>

namespace client {

// Paragraphs, cells and rows know the element of the page that they came from, and so do those that were made of them.
// What is unchanged is written as it came, the rest inside its elements.
class C_HtmlWriter
{
public:
    // `isOfPage`: the text goes back into the page that it came from. `isWhite`: the background is white, whatever the
    // page says.
    C_HtmlWriter(const C_TextDocument& document, bool isOfPage, bool isWhite = false);
    std::string WriteWhole();
    // Writes a part on its own, since it is unknown into which page it goes.
    std::string WritePart(const TextStory& story);

private:
    struct S_Around // the looks around the paragraphs
    {
        S_CharacterFormat character;
        S_ParagraphFormat paragraph;
    };
    struct S_Span
    {
        size_t begin = 0;
        size_t end = 0;
        explicit operator bool() const { return begin < end; }
    };
    std::string Write(const TextStory& story);
    static const S_HtmlElement* TableOf(const S_RowFormat& row);
    const S_HtmlElement* ElementOf(const S_Paragraph& paragraph) const;

    // --- Pages as they came ---

    static bool IsWhole(const S_HtmlPiece& piece, const TextStory& story, S_Span span);
    // Returns where the paragraphs of a piece, and those made of them, stand now; empty when all are gone.
    S_Span FindPiece(const S_HtmlPiece& piece, const TextStory& story, size_t from, size_t to, int16_t depth) const;
    // Returns where a table stands, with the rows that were put into it.
    S_Span FindTable(const S_HtmlPiece& table, const TextStory& story, size_t row, size_t from, size_t to,
                     int16_t depth) const;
    // Returns where the texts of pieces stand now. New texts belong to no piece, or to the box around them.
    std::vector<S_Span> FindPieces(const HtmlPieces& pieces, const TextStory& story, size_t begin, size_t end,
                                   int16_t depth) const;
    // Returns where the text behind a piece begins that comes from the page, too; `end` if there is none.
    static size_t FindNextText(const std::vector<S_Span>& spans, size_t piece, size_t end);
    void TakeAround(const S_HtmlPiece& piece);
    void Pieces(const HtmlPieces& pieces, const TextStory& story, size_t begin, size_t end, int16_t depth);
    // Returns the end of a text that the table behind it writes; 0 if the table is gone or other paragraphs stand
    // between.
    static size_t FindEndAboveTable(const HtmlPieces& pieces, const std::vector<S_Span>& spans, size_t text,
                                    const TextStory& story);
    // Finds the body's tag.
    static const S_HtmlPiece* FindBody(const HtmlPieces& pieces, const S_HtmlPiece* known);
    void WhiteBody();
    static bool HeldText(const S_HtmlPiece& piece);
    // Boxes are dropped with their texts, unless they held none or have something else to show.
    static bool IsSeenWithoutText(const S_HtmlPiece& piece);
    void Piece(const S_HtmlPiece& piece, const TextStory& story, S_Span span, int16_t depth);
    static bool IsInside(const S_HtmlElement* element, const S_HtmlElement& outer);
    // True if items can be written into the list of the page: some may be new or gone, but the others keep their
    // numbers.
    bool KeepsItems(const S_HtmlElement& list, const TextStory& story, S_Span span, int16_t depth) const;
    // Writes the paragraphs that one of the page has become.
    void PageText(const S_HtmlPiece& text, const TextStory& story, S_Span span, int16_t depth);
    // Ends the open item and begins another one in the same boxes.
    void BeginItem(const S_HtmlElement& text);

    // --- Paragraphs and lists ---

    // Applies what an element without a style does by itself.
    static void TakeUsualLook(std::string_view name, int32_t usualSize, S_Around& look);
    // Writes a paragraph in an element of this name, or in none. Items stay open. `outer` is the edge of the list
    // around it.
    void Paragraph(const S_Paragraph& paragraph, std::string name, int32_t outer = 0);
    void Paragraphs(const TextStory& story, size_t begin, size_t end, int16_t depth);
    class C_OpenLists;
    // False for texts in a list without numbers, as the headings of many letters are.
    bool IsItem(const S_ParagraphFormat& format) const;
    // Returns the left edge of an item's text in a page. In letters the number may stand at that edge itself.
    static int32_t GetTextEdge(const S_ParagraphFormat& item);
    void Item(const TextStory& story, size_t index, C_OpenLists& open);
    void PlainParagraph(const TextStory& story, size_t index, C_OpenLists& open);
    int32_t EdgeOfItems(int32_t depth) const { return mAround.paragraph.left + GetListIndent(depth); }
    // Returns the numbers that lists have reached. Texts and tables between the items end a list in a page, and the
    // list behind them goes on with the next number.
    const std::array<int32_t, 9>& CountLists(const TextStory& story, size_t last);
    // Opens a list, with the element that it has in the page if the item came from there. Returns its end. `around` is
    // the number of lists around it.
    std::string OpenList(const S_ListLevel& level, int32_t number, const S_HtmlElement* item, size_t around);
    void Rule(const S_Border& line);
    // Returns a style for what differs from `usual`. `outer` is the left edge of what the paragraph stands in.
    std::string ParagraphStyle(const S_ParagraphFormat& format, const S_ParagraphFormat& usual, bool isItem,
                               int32_t outer);
    static void Fill(std::string& style, const S_Shading& shading, const S_Shading& usual);
    static void Borders(std::string& style, const S_Borders& borders, const S_Borders& usual);

    // --- Tables ---

    // Writes a table of the page. As long as its rows and columns are the same, everything between its cells stays.
    void PageTable(const S_HtmlPiece& table, const TextStory& story, S_Span span, int16_t depth);
    // Writes what stands between the cells, including texts that the document shows above the table.
    void TableMarkup(const S_HtmlPiece& part, const TextStory& story);
    // Writes a table that the page did not have. Returns the paragraph behind it, or the end.
    size_t NewTable(const TextStory& story, size_t begin, size_t until, int16_t depth);
    void OpenTable(const S_HtmlPiece* table, const TextStory& story, const std::vector<S_TableRow>& rows,
                   bool hasOtherWidths);
    // Returns the text of a cell as the page has it. If several cells were made of one, that with some of its text gets
    // it.
    const S_HtmlPiece* FindCell(const S_HtmlPiece* table, const S_CellFormat& cell, S_Span span, bool isOnly) const;
    struct S_Table;
    // Writes a table by its rows. Rows of a page keep their elements, and so do rows that were made of them.
    void Table(const S_HtmlPiece* piece, const TextStory& story, const std::vector<S_TableRow>& rows, int16_t depth);
    void EnterSection(S_Table& table, const S_HtmlElement* next); // null: leaves the open one
    // Writes the texts that the page has between this row and the one above it. `row` is null behind the last one.
    void TextsAboveRow(S_Table& table, const S_HtmlElement* row);
    void Row(S_Table& table, size_t index);
    void Cell(const S_Table& table, size_t row, size_t cell, S_Span text);
    static void SetWidth(S_HtmlTag& cell, int32_t width, int32_t ofTable);
    S_HtmlTag CellTag(const S_HtmlElement* element, const S_RowFormat& row, const S_CellFormat& cell);

    const C_TextDocument& mDocument;
    const bool mIsOfPage;
    const bool mIsWhite;
    // The index of each paragraph in the text; only filled when the text came from a page.
    std::unordered_map<const S_Paragraph*, size_t> mPlaces;
    // By element and index in the page as it was read: the paragraphs that came from there. By table and 0: its rows.
    std::map<std::pair<const S_HtmlElement*, size_t>, std::vector<size_t>> mOrigins;
    // texts that stand above the table that holds them in the page
    std::unordered_map<const S_HtmlElement*, S_Span> mTextsOfTables;
    const S_HtmlPiece* mBody = nullptr; // the body's tag, when the page has to be white
    std::string mHtml;
    C_HtmlWords mWords{mHtml, mDocument, mIsOfPage};
    S_Around mAround;
    bool mIsBehindBare = false;    // the last text has no element, so the next one would join it
    bool mIsSomethingGone = false; // that separated the last text from the next one
    C_ListCounter mCounter{mDocument};
    size_t mCounted = 0;             // paragraphs whose lists have been counted
    std::set<int32_t> mWrittenLists; // those with new items; items that the page has below go on with their numbers
};

} // namespace client
