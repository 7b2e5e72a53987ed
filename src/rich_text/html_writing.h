// How pages are written, for the files that do it: `html_writer.cpp` puts the parts of a page together, the others
// write what was changed in it.
#pragma once

#include "rich_text/html_source.h"
#include "rich_text/html_styles.h"
#include "rich_text/html_words.h"
#include "rich_text/lists.h"
#include "rich_text/tables.h"

#include <unordered_map>

namespace client {

// A page belongs to its elements: paragraphs, cells and rows know the one that they came from, and so do those that
// were made of them. What nobody has changed is written as it came, and the rest in its elements.
class C_HtmlWriter
{
public:
    // `isOfPage`: the text goes back into the page that it came from. `isWhite`: whatever the page says.
    C_HtmlWriter(const C_TextDocument& document, bool isOfPage, bool isWhite = false);
    std::string WriteWhole();
    // Nobody knows where it goes.
    std::string WritePart(const TextStory& story);

private:
    struct S_Around // of what holds the paragraphs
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
    // Where its paragraphs stand now, and those that were made of them; empty when all are gone.
    S_Span FindPiece(const S_HtmlPiece& piece, const TextStory& story, size_t from, size_t to, int16_t depth) const;
    // With the rows that were put into it.
    S_Span FindTable(const S_HtmlPiece& table, const TextStory& story, size_t row, size_t from, size_t to,
                     int16_t depth) const;
    void Pieces(const HtmlPieces& pieces, const TextStory& story, size_t begin, size_t end, int16_t depth);
    // Of a text that the table behind it writes; 0: the table is gone, or others stand between them.
    static size_t FindEndAboveTable(const HtmlPieces& pieces, const std::vector<S_Span>& spans, size_t text,
                                    const TextStory& story);
    // Its tag.
    static const S_HtmlPiece* FindBody(const HtmlPieces& pieces, const S_HtmlPiece* known);
    void WhiteBody();
    static bool HeldText(const S_HtmlPiece& piece);
    // Boxes go with their texts, unless they held none, or have something else to show.
    static bool IsSeenWithoutText(const S_HtmlPiece& piece);
    void Piece(const S_HtmlPiece& piece, const TextStory& story, S_Span span, int16_t depth);
    static bool IsInside(const S_HtmlElement* element, const S_HtmlElement& outer);
    // Items may be new or gone, but those that are there have the numbers that the page gives them.
    bool KeepsItems(const S_HtmlElement& list, const TextStory& story, S_Span span, int16_t depth) const;
    // The paragraphs that one of the page has become.
    void PageText(const S_HtmlElement* element, const TextStory& story, S_Span span, int16_t depth);
    // In the boxes that the one before it had.
    void BeginItem(const S_HtmlElement& text);

    // --- Paragraphs and lists ---

    // What an element without a style does, as readers of pages know it.
    static void TakeUsualLook(std::string_view name, int32_t usualSize, S_Around& look);
    // In an element of this name, or in none. Items stay open. `outer`: the edge of the list around it.
    void Paragraph(const S_Paragraph& paragraph, std::string name, int32_t outer = 0);
    void Paragraphs(const TextStory& story, size_t begin, size_t end, int16_t depth);
    int32_t EdgeOfItems(int32_t depth) const { return mAround.paragraph.left + GetListIndent(depth); }
    // Texts and tables between the items end a list in a page; behind them it goes on with the next number.
    const std::array<int32_t, 9>& CountLists(const TextStory& story, size_t last);
    // The page's own one, so many lists around the item. Answers its end.
    std::string OpenList(const S_ListLevel& level, int32_t number, const S_HtmlElement* item, size_t around);
    void Rule(const S_Border& line);
    // What differs from `usual`. `outer`: the left edge of what it stands in.
    std::string ParagraphStyle(const S_ParagraphFormat& format, const S_ParagraphFormat& usual, bool isItem,
                               int32_t outer);
    static void Fill(std::string& style, const S_Shading& shading, const S_Shading& usual);
    static void Borders(std::string& style, const S_Borders& borders, const S_Borders& usual);

    // --- Tables ---

    // One of the page. As long as its rows and columns are those that it had, everything between its cells stays.
    void PageTable(const S_HtmlPiece& table, const TextStory& story, S_Span span, int16_t depth);
    // What stands between the cells, also texts that stand above the table here.
    void TableMarkup(const S_HtmlPiece& part, const TextStory& story);
    // Answers the paragraph behind it, or the end.
    size_t NewTable(const TextStory& story, size_t begin, size_t until, int16_t depth);
    void OpenTable(const S_HtmlPiece* table, const TextStory& story, const std::vector<S_TableRow>& rows,
                   bool hasOtherWidths);
    // The text of a cell as the page has it; of several that were made of it the one with something of that text.
    const S_HtmlPiece* FindCell(const S_HtmlPiece* table, const S_CellFormat& cell, S_Span span, bool isOnly) const;
    // From its rows: those of a page keep their elements, and so do others that were made of them.
    void Table(const S_HtmlPiece* table, const TextStory& story, const std::vector<S_TableRow>& rows, int16_t depth);
    static bool ReachesDown(const S_RowFormat& below, int32_t right);
    S_HtmlTag CellTag(const S_HtmlElement* element, const S_RowFormat& row, const S_CellFormat& cell);

    const C_TextDocument& mDocument;
    const bool mIsOfPage;
    const bool mIsWhite;
    std::unordered_map<const S_Paragraph*, size_t> mPlaces; // in the text, when there is a page that it came from
    std::unordered_map<const S_HtmlElement*, std::vector<size_t>>
        mOrigins;                                                    // of paragraphs, and of tables by their rows
    std::unordered_map<const S_HtmlElement*, S_Span> mTextsOfTables; // which stand above the next one
    const S_HtmlPiece* mBody = nullptr;                              // the tag, when the page has to be white
    std::string mHtml;
    C_HtmlWords mWords{mHtml, mDocument, mIsOfPage};
    S_Around mAround;
    bool mIsBehindBare = false;    // a text without an element, which would go on
    bool mIsSomethingGone = false; // that ended it
    C_ListCounter mCounter{mDocument};
    size_t mCounted = 0; // paragraphs
};

} // namespace client
