// The reader of pages, as the files that make it up share it: `html_reader.cpp` goes through the elements, the others
// know what these mean.
#pragma once

#include "rich_text/charsets.h"
#include "rich_text/html_nodes.h"
#include "rich_text/html_reader.h"
#include "rich_text/html_source.h"
#include "rich_text/html_styles.h"
#include "rich_text/html_tables.h"
#include "rich_text/html_tree.h"

#include <optional>

namespace client {

// The look of what is read next.
struct S_HtmlLook
{
    S_CharacterFormat character;
    S_ParagraphFormat paragraph;
    bool keepsBlanks = false;
    int32_t list = 0; // the key of the open list in the document
    int32_t listDepth = -1;
    int32_t listLeft = 0; // left edge of the text around the outermost list
    HtmlElementPtr box;   // the element around the paragraphs
};

class C_HtmlReader
{
public:
    C_HtmlReader(C_TextDocument& document, const S_PageOrigin& origin, const C_HtmlTree& tree);
    // Returns the pieces of the page, each with its place in it and in the story.
    std::pair<HtmlPieces, TextStory> Read(bool isXml);

private:
    // --- The page as it came ---

    void KeepMarkup(size_t place);
    // Reads an element that holds paragraphs. The markup of each part is kept with the paragraphs that it makes.
    void Parts(const xmlNode* parent);
    // Ends a text before the next element. The number of an item stands before its first text, or by itself where a
    // list or table begins the item.
    void EndText(const xmlNode& next);
    // Begins the text of one paragraph. `block` is its element, unless that holds further paragraphs.
    void BeginText(const xmlNode* block, size_t place);
    // Returns a shared format, since elements in a row often look the same.
    CharacterFormatPtr Share(const S_CharacterFormat& look);
    void Head(const xmlNode* head);
    void TakeRules(const xmlNode& node);
    // Returns the element's own style, behind what the page's rules say about elements of its kind.
    std::string StyleOf(const xmlNode& node) const;
    std::string SizeOf(const xmlNode& node, const char* name) const
    {
        return client::SizeOf(node, name, [this](const xmlNode& element) { return StyleOf(element); });
    }
    static bool IsOfKind(const xmlNode& node, const S_StyleKind& kind);
    static bool StandsIn(const xmlNode& node, const std::vector<S_StyleKind>& around);
    // Gives each piece the paragraphs from its beginning to that of the next piece.
    void FinishPieces(HtmlPieces& pieces, size_t& end);

    // --- Elements ---

    void Children(const xmlNode* node);
    // Reads the content of an element that may hold paragraphs.
    void Content(const xmlNode* node);
    // Reads an element in a paragraph, or the paragraph itself.
    void Words(const xmlNode* node);
    // Marks a place to which links lead.
    void NamePlace(const xmlNode& node, const HtmlElementPtr& element);
    // Makes an element the innermost one, in which the text that follows stands.
    HtmlElementPtr Enter(const xmlNode& node);
    void Node(const xmlNode* node);
    void Keep(const xmlNode* node);
    void Element(const xmlNode* node, const std::string& name);
    void ContentOf(const xmlNode* node, const std::string& name); // reads it as elements of this name need

    // --- Looks ---

    void TakeDefaults(const std::string& name);
    // Text that runs to the left also begins at the right.
    void TakeDirection(std::string_view text);
    void TakeAlignment(std::string_view text);
    void TakeStyle(std::string_view style, bool isBlock);
    void TakeFaces(std::string_view faces); // such as "Verdana, Arial, sans-serif"
    // Takes a value such as "bold 12px/1.5 Arial, sans-serif".
    void FontShorthand(std::string_view value);
    void TakeBlockStyle(const std::string& name, std::string_view value, std::optional<int32_t> length);
    void Font(const xmlNode* node);

    // --- Text ---

    S_Paragraph& Current();
    void Put(std::u16string_view text);
    // Several blanks become one, and none stands at the beginning.
    void Text(std::u16string text);
    void EndParagraph();
    static void DropLast(S_Paragraph& paragraph);
    void AddParagraph(ParagraphEnd end);

    // Page breaks within a paragraph do not count, as they would move the text before them.
    bool IsBeforeText() const
    {
        return !mCurrent || mCurrent->text.find_first_not_of(kLineBreak) == std::u16string::npos;
    }

    // --- Lists, links and pictures ---

    void Rule(const xmlNode* node);
    void List(const xmlNode* node, bool isNumbered);
    // Fills the levels that the page does not have, since the user may move items there.
    void FillListLevels();
    // True if the list around this one already has another list at this depth, of another kind or right above.
    bool HasOther(const S_ListLevel& level, size_t depth) const;
    void Item(const xmlNode* node);
    void Anchor(const xmlNode* node);
    void Picture(const xmlNode* node);
    // Where the page says only one length, the picture keeps its proportions.
    static void TakeOwnSize(S_TextObject& picture);
    static int32_t MulDiv(int64_t number, int64_t by, int64_t divisor);

    // --- Tables ---

    struct S_Table;
    class C_BetweenCells;
    void Table(const xmlNode* node);
    S_Table DescribeTable(const xmlNode& node, const std::vector<S_HtmlRow>& rows) const;
    std::vector<S_HtmlPiece> TextsOfTable(const S_Table& table);
    // Puts a text that stands in a table, but in no cell, above the table. In the page it stays in the table.
    void TextOfTable(const S_HtmlBetween& text, TextAlignment captionPlace);
    static std::shared_ptr<S_HtmlElement> Hold(const xmlNode& node, HtmlElementPtr outer, int32_t width);
    S_RowFormat Row(const S_Table& table, const S_HtmlRow& row, const HtmlElementPtr& section, C_BetweenCells& between);
    void EndRow(S_RowFormat format);
    S_CellFormat Cell(const S_Table& table, const S_HtmlRow& row, size_t column, COLORREF fill, S_RowFormat& format);
    // Reads what is in a cell. `node` is null where a cell from a row above reaches down.
    void CellText(const xmlNode* node, const S_HtmlRow& row, COLORREF fill, S_CellFormat& look, S_RowFormat& format,
                  S_HtmlElement& own);
    void TakeCellLook(const xmlNode& node, const S_HtmlRow& row, COLORREF fill, S_CellFormat& look);
    COLORREF FillOf(const xmlNode& node, COLORREF outer) const;
    // Returns where a table stands among the text.
    TextAlignment PlaceOf(const xmlNode& table) const;
    // The last paragraph ends the cell. After a table in the cell there must be another one.
    void EndCell();
    void TakeCellStyle(std::string_view style, S_CellFormat& cell, std::string_view vertical) const;

    C_TextDocument& mDocument;
    const S_PageOrigin& mOrigin;
    const C_HtmlTree& mTree;
    TextStory mStory;
    S_HtmlLook mLook;
    std::shared_ptr<S_Paragraph> mCurrent;
    S_ParagraphFormat mParagraphFormat; // of the text in mCurrent
    std::vector<S_StyleRule> mRules;
    HtmlPieces* mPieces = nullptr; // collected for the page or cell; null: inside of a piece
    int32_t mWidth = 9000;         // of the text, to which percentages refer
    int32_t mOuterLeft = 0;        // edges of the text around the element
    int32_t mOuterRight = 0;
    int mDepth = 0;
    int mTableDepth = 0;
    std::shared_ptr<S_HtmlElement> mText; // the element of the text that began last
    const xmlNode* mTextNode = nullptr;   // its node; null: the text stands directly among blocks
    CharacterFormatPtr mAround;           // what text outside of the element looks like
    S_ParagraphFormat mOuterFormat;       // what paragraphs outside of it look like
    // The last formats, which later texts often share.
    T_LastFormats<S_CharacterFormat> mLooks;
    T_LastFormats<S_HtmlElement> mWords;
    T_LastFormats<S_ParagraphFormat> mParagraphLooks;
    bool mIsXml = false;
    bool mIsAfterBlank = true;
    bool mHasNumber = false;  // the next paragraph is the first one of an item
    bool mBeginsPage = false; // the next paragraph does
    int32_t mItemList = 0;
    int32_t mItemDepth = 0;
    int32_t mItemEdge = 0;
    int32_t mItemMargin = 0;
};

} // namespace client
