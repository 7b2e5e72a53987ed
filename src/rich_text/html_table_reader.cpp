/*
 * Turns a table of the page into a run of paragraphs in mStory, in which a cell ends with a
 * paragraph marked Cell and a row with one marked Row that carries the format. Table leads the
 * way: it measures the columns, reads captions and loose texts first so that they stand above, and
 * then goes through Row, Cell and CellText. These change the reader's mLook, mWidth, mTableDepth
 * and mPieces, which Table puts back at the end, so that tables may stand in cells. If mPieces is
 * set, the markup is kept along the way.
 */
#include "rich_text/html_parsing.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <utility>

namespace client {

void C_HtmlReader::TextOfTable(const S_HtmlBetween& text, TextAlignment captionPlace)
{
    const bool isCaption = NameOf(*text.first) == "caption";
    if (mPieces) {
        // The text gets one piece without a place of its own, as it is shown away from where the
        // page has it. mPieces is null while the content is read, so that no further pieces arise.
        BeginText(isCaption ? text.first : nullptr, S_HtmlPiece::kJoined);
        mPieces->back().standsInTable = true;
    }
    HtmlPieces* const pieces = std::exchange(mPieces, nullptr);
    const S_HtmlLook outer = mLook;
    if (isCaption)
        mLook.paragraph.alignment = captionPlace;
    mLook.paragraph.keepWithNext = true;
    for (const xmlNode* part = text.first; part != text.behind; part = part->next)
        isCaption ? Content(part) : Node(part);
    EndParagraph();
    mLook = outer;
    mPieces = pieces;
}

// A table that is being read.
struct C_HtmlReader::S_Table
{
    const xmlNode& node;
    const std::vector<S_HtmlRow>& rows;
    int32_t padding = 0;
    std::vector<int32_t> edges; // the right ones of the columns
    bool hasBorder = false;     // around each cell
    S_Borders frame;            // around the whole table
    COLORREF fill = kAutomaticColour;
    TextAlignment place = TextAlignment::Left;
    HtmlElementPtr element;
    S_HtmlLook outer; // the look around the table
};

C_HtmlReader::S_Table C_HtmlReader::DescribeTable(const xmlNode& node, const std::vector<S_HtmlRow>& rows) const
{
    S_Table table{node, rows};
    table.padding = ParseLength(AttributeOf(node, "cellpadding"), 0, 0).value_or(kPixelTwips);
    table.edges = FindColumnEdges(node, rows, mWidth, table.padding, mLook.character.size,
                                  [this](const xmlNode& cell) { return StyleOf(cell); });
    const std::string border = AttributeOf(node, "border");
    // The attribute gives lines to the cells, while a border in the style goes around the table
    // alone and is kept in frame.
    table.hasBorder = !border.empty() && border != "0";
    ForEachStyle(StyleOf(node),
                 [&](const std::string& name, std::string_view value) { TakeBorders(name, value, table.frame); });
    table.fill = FillOf(node, kAutomaticColour);
    table.place = PlaceOf(node);
    table.element = Hold(node, mLook.box, table.edges.empty() ? 0 : table.edges.back());
    table.outer = mLook;
    return table;
}

// Keeps what stands between the cells of a table in the page: its markup, and texts that the document shows above it.
class C_HtmlReader::C_BetweenCells
{
public:
    C_BetweenCells(C_HtmlReader& reader, const S_Table& table, std::vector<S_HtmlPiece> texts)
        : mReader(reader)
        , mTable(table)
        , mTexts(std::move(texts))
    {
    }

    void KeepTexts(size_t end)
    {
        if (!mReader.mPieces || end == S_HtmlPiece::kJoined)
            return;
        // mKept only moves forward, so a text is put down once, before the first markup behind it.
        // This relies on mTexts standing in the order of the page.
        for (; mKept < mTexts.size() && mTexts[mKept].place < end; ++mKept)
            mReader.mPieces->push_back(mTexts[mKept]);
    }
    void Keep(size_t end)
    {
        KeepTexts(end);
        mReader.KeepMarkup(end);
    }

    // Goes into the head, the body or the foot of the table, or out of them. Returns the element around the next rows.
    const HtmlElementPtr& EnterSection(const xmlNode& next)
    {
        if (mSection == &next)
            return mElement;
        // The old section is closed before the new one is opened, so that the pieces stay in page
        // order. Rows directly in the table have the table itself as their section.
        if (mSection != &mTable.node)
            Keep(mReader.mTree.FindEnd(*mSection));
        if (&next != &mTable.node)
            Keep(mReader.mTree.FindBegin(next));
        mSection = &next;
        mElement = &next == &mTable.node ? mTable.element : Hold(next, mTable.element, 0);
        return mElement;
    }

private:
    C_HtmlReader& mReader;
    const S_Table& mTable;
    const std::vector<S_HtmlPiece> mTexts;
    size_t mKept = 0;
    const xmlNode* mSection = &mTable.node;
    HtmlElementPtr mElement = mTable.element;
};

void C_HtmlReader::Table(const xmlNode* node)
{
    EndParagraph();
    const std::vector<S_HtmlRow> rows = ReadHtmlRows(*node);
    // This also holds for a table without rows, so below there is at least one cell.
    if (std::ranges::all_of(rows, [](const S_HtmlRow& row) { return row.cells.empty(); }))
        return Content(node); // a table without cells is read as text
    const S_Table table = DescribeTable(*node, rows);
    // These texts have to be read before the depth rises and piece.begin is taken, since they
    // belong to the story around the table.
    C_BetweenCells between(*this, table, TextsOfTable(table));
    const int32_t outerWidth = mWidth;
    ++mTableDepth;
    // If the last paragraph ends a row of the same depth, another table stands directly before
    // this one. The first row with cells then says that it begins a table, which keeps the two
    // apart.
    bool isBehindTable =
        !mStory.empty() && mStory.back()->end == ParagraphEnd::Row && mStory.back()->depth == mTableDepth;

    // The pieces of a cell's text are kept in the cell's own piece.
    HtmlPieces* const outerPieces = mPieces;
    S_HtmlPiece piece{.kind = S_HtmlPiece::Table, .element = table.element, .begin = mStory.size()};
    mPieces = mPieces ? &piece.parts : nullptr;
    KeepMarkup(mTree.FindBegin(*node));
    for (const S_HtmlRow& row : rows) {
        const HtmlElementPtr& section = between.EnterSection(*row.node->parent);
        between.Keep(mTree.FindBegin(*row.node));
        S_RowFormat format = Row(table, row, section, between);
        if (!format.cells.empty()) {
            format.beginsTable = std::exchange(isBehindTable, false);
            EndRow(std::move(format));
        }
        between.Keep(mTree.FindEnd(*row.node));
    }
    between.EnterSection(*node);
    // kJoined itself means no place and would return at once; one less is beyond the places of the
    // page.
    between.KeepTexts(S_HtmlPiece::kJoined - 1); // all that are left
    KeepMarkup(mTree.FindEnd(*node));
    mPieces = outerPieces;
    if (mPieces) {
        piece.end = mStory.size();
        mPieces->push_back(std::move(piece));
    }
    --mTableDepth;
    mLook = table.outer;
    mWidth = outerWidth;
}

// Reads the texts that stand in no cell. Returns their pieces of the page.
std::vector<S_HtmlPiece> C_HtmlReader::TextsOfTable(const S_Table& table)
{
    std::vector<S_HtmlPiece> pieces;
    for (const S_HtmlBetween& part : FindBetweenCells(table.node)) {
        const size_t begin = mStory.size();
        const bool isText = !NameOf(*part.first).starts_with("col");
        // A table narrower than the space gives the text its own alignment; one that fills the
        // space has its text centred.
        if (isText)
            TextOfTable(part, table.edges.back() + kSameEdge < mWidth ? table.place : TextAlignment::Centre);
        pieces.push_back({.element = isText ? mText : nullptr,
                          .place = mTree.FindBegin(*part.first),
                          .begin = begin,
                          .end = mStory.size()});
    }
    return pieces;
}

S_RowFormat C_HtmlReader::Row(const S_Table& table, const S_HtmlRow& row, const HtmlElementPtr& section,
                              C_BetweenCells& between)
{
    S_RowFormat format;
    format.element = Hold(*row.node, section, 0);
    format.alignment = table.place;
    format.isHeader = NameOf(*row.node->parent) == "thead";
    format.paddingLeft = format.paddingRight = format.paddingTop = format.paddingBottom =
        static_cast<int16_t>(std::clamp(table.padding, 0, 1000));
    // With a whole of 0 a height in percent comes to 0, the same as no height. Cells may raise it
    // later.
    format.height = std::clamp(ParseLength(SizeOf(*row.node, "height"), 240, 0).value_or(0), 0, 20'000);
    const COLORREF fill = FillOf(*row.node, table.fill);
    for (size_t column = 0; column < row.cells.size(); ++column) {
        const S_HtmlCell& cell = row.cells[column];
        // Cell looks up its right edge at column + columns - 1, so a slot with no columns has no
        // edge of its own; in column 0 the index would even wrap around.
        if (cell.columns == 0)
            continue;
        if (cell.node)
            between.KeepTexts(mTree.FindBegin(*cell.node));
        format.cells.push_back(Cell(table, row, column, fill, format));
    }
    return format;
}

void C_HtmlReader::EndRow(S_RowFormat format)
{
    AddParagraph(ParagraphEnd::Row);
    auto end = std::make_shared<S_Paragraph>(*mStory.back());
    end->row = std::make_shared<const S_RowFormat>(std::move(format));
    mStory.back() = std::move(end);
    if (mPieces)
        mPieces->push_back({.kind = S_HtmlPiece::RowEnd, .begin = mStory.size() - 1, .end = mStory.size()});
}

S_CellFormat C_HtmlReader::Cell(const S_Table& table, const S_HtmlRow& row, size_t column, COLORREF fill,
                                S_RowFormat& format)
{
    const S_HtmlCell& cell = row.cells[column];
    const int32_t left = column ? table.edges[column - 1] : 0;
    S_CellFormat look;
    // With edges 1000, 2500 and 4000, a cell in column 1 over two columns gets 4000, and its left
    // edge is 1000. A span beyond the last column stops there.
    look.right = table.edges[std::min(column + static_cast<size_t>(cell.columns), table.edges.size()) - 1];
    if (table.hasBorder) {
        const S_Border line{BorderStyle::Single, 10, 0, 0x808080};
        look.borders = {line, line, line, line};
    }
    if (!cell.node)
        look.down = CellMerge::Continued;
    else if (cell.rowsLeft > 0)
        look.down = CellMerge::First;

    // What is left for the content: from a cell of 1500 with padding 15 it is 1470. The least of
    // 300 keeps the width positive in narrow cells.
    mWidth = std::max(look.right - left - 2 * table.padding, 300);
    // Starts from the look around the table, so that nothing carries over from the cell before.
    // Clearing the paragraph also clears the direction, so it is set again. The list is left, so
    // that its numbers do not pass into the cells.
    mLook = table.outer;
    mLook.paragraph = {};
    TakeDirection(table.outer.paragraph.rightToLeft ? "rtl" : "ltr");
    TakeDirection(AttributeOf(table.node, "dir"));
    mLook.list = 0;
    mLook.listDepth = -1;
    const auto own = Hold(cell.node ? *cell.node : *row.node, format.element, look.right - left);
    mLook.box = own;
    CellText(cell.node, row, fill, look, format, *own);

    // Runs after CellText has read the cell's own borders: the frame fills just the outer sides
    // that have no line yet.
    const auto Frame = [](bool isOutside, const S_Border& line, S_Border& side) {
        if (isOutside && line && !side)
            side = line;
    };
    Frame(column == 0, table.frame.left, look.borders.left);
    Frame(look.right == table.edges.back(), table.frame.right, look.borders.right);
    // Compares addresses, so row must be an entry of table.rows itself and not a copy.
    Frame(&row == &table.rows.front(), table.frame.top, look.borders.top);
    Frame(&row == &table.rows.back(), table.frame.bottom, look.borders.bottom);
    if (cell.node) {
        // The copy is made before look.element is set. Otherwise own would hold a format that
        // points back to own, and neither would be freed.
        own->cell = std::make_shared<const S_CellFormat>(look);
        look.element = own;
    }
    return look;
}

std::shared_ptr<S_HtmlElement> C_HtmlReader::Hold(const xmlNode& node, HtmlElementPtr outer, int32_t width)
{
    auto element = std::make_shared<S_HtmlElement>();
    static_cast<S_HtmlTag&>(*element) = ReadTag(node);
    element->outer = std::move(outer);
    element->width = width;
    return element;
}

void C_HtmlReader::CellText(const xmlNode* node, const S_HtmlRow& row, COLORREF fill, S_CellFormat& look,
                            S_RowFormat& format, S_HtmlElement& own)
{
    HtmlPieces* const pieces = mPieces;
    S_HtmlPiece cell{.kind = S_HtmlPiece::Cell, .begin = mStory.size()};
    if (node) {
        KeepMarkup(mTree.FindBegin(*node));
        mPieces = pieces ? &cell.parts : nullptr;
        TakeCellLook(*node, row, fill, look);
        const int32_t height = ParseLength(SizeOf(*node, "height"), 240, 0).value_or(0);
        // Takes the greatest height so far: with 300 from the row, cells of 600 and 400 give 600.
        // The row's value is at most 20,000, so the limits stay in order, as clamp requires.
        format.height = std::clamp(height, format.height, 20'000);
        // Noted after the cell's styles and before its content, so that it says how plain text in
        // the cell looks.
        own.around = Share(mLook.character);
        own.outerParagraph = mParagraphLooks.Share(mLook.paragraph);
        const size_t begin = mStory.size();
        Parts(node);
        if (mPieces && mStory.size() == begin && (!mCurrent || mCurrent->text.empty()) && !mHasNumber)
            BeginText(nullptr, mTree.FindEnd(*node)); // so that the user can type there
    }
    EndCell();
    mPieces = pieces;
    if (!mPieces)
        return;
    size_t end = mStory.size();
    FinishPieces(cell.parts, end);
    cell.element = mLook.box;
    mPieces->push_back(std::move(cell));
    if (node)
        KeepMarkup(mTree.FindEnd(*node));
}

// Finds out what the cell looks like, and the text in it.
void C_HtmlReader::TakeCellLook(const xmlNode& node, const S_HtmlRow& row, COLORREF fill, S_CellFormat& look)
{
    // The order sets who wins: the element's defaults, the row's "align", the cell's, the row's
    // style and last the cell's style.
    TakeDefaults(std::string(NameOf(node)));
    if (NameOf(node) == "th")
        mLook.paragraph.alignment = TextAlignment::Centre;
    TakeDirection(AttributeOf(node, "dir"));
    TakeAlignment(AttributeOf(*row.node, "align"));
    TakeAlignment(AttributeOf(node, "align"));
    // The row's background becomes the fill of the cell, so it must not also stick to the
    // characters.
    const COLORREF background = mLook.character.background;
    TakeStyle(StyleOf(*row.node), false);
    mLook.character.background = background;
    const std::string style = StyleOf(node);
    mLook.paragraph = {.alignment = mLook.paragraph.alignment, .rightToLeft = mLook.paragraph.rightToLeft};
    mOuterLeft = mOuterRight = 0;
    TakeStyle(style, true);
    look.shading.fill = FillOf(node, fill);
    // Other paragraph settings in the cell's style, such as margins, belong to the cell as a box
    // and would otherwise be repeated by the paragraphs in it.
    mLook.paragraph = {.alignment = mLook.paragraph.alignment,
                       .rightToLeft = mLook.paragraph.rightToLeft,
                       .lineHeight = mLook.paragraph.lineHeight,
                       .lineMultiple = mLook.paragraph.lineMultiple};
    const std::string vertical = SizeOf(*row.node, "valign") + SizeOf(*row.node, "vertical-align");
    TakeCellStyle(style, look, SizeOf(node, "valign").empty() ? vertical : SizeOf(node, "valign"));
}

COLORREF C_HtmlReader::FillOf(const xmlNode& node, COLORREF outer) const
{
    COLORREF fill = ParseColour(AttributeOf(node, "bgcolor")).value_or(outer);
    // A style beats the attribute, and a later entry an earlier one. Values that name no colour,
    // such as a picture alone, leave the fill as it was.
    ForEachStyle(StyleOf(node), [&](const std::string& name, std::string_view value) {
        if (name == "background-color" || name == "background")
            fill = ParseColour(value).value_or(fill);
    });
    return fill;
}

TextAlignment C_HtmlReader::PlaceOf(const xmlNode& table) const
{
    const std::string place = Lower(AttributeOf(table, "align"));
    const bool areBothFree = SizeOf(table, "margin").find("auto") != std::string::npos;
    const bool isLeftFree = SizeOf(table, "margin-left") == "auto";
    if (place == "center" || areBothFree || (isLeftFree && SizeOf(table, "margin-right") == "auto"))
        return TextAlignment::Centre;
    if (place == "right" || isLeftFree)
        return TextAlignment::Right;
    // A table without an alignment of its own follows the attributes of the elements around it, but not their styles.
    const xmlNode* outer = place.empty() ? table.parent : nullptr;
    // Stops at the nearest element that decides. A table around this one ends the search and
    // centres nothing, as its alignment does not reach into its cells.
    while (outer && NameOf(*outer) != "center" && NameOf(*outer) != "table" && AttributeOf(*outer, "align").empty())
        outer = outer->parent;
    const bool isCentred = outer && (NameOf(*outer) == "center" || Lower(AttributeOf(*outer, "align")) == "center");
    return isCentred && NameOf(*outer) != "table" ? TextAlignment::Centre : TextAlignment::Left;
}

void C_HtmlReader::EndCell()
{
    const bool isNothingOpen = !mCurrent || (mCurrent->text.empty() && !mHasNumber);
    // For "<td><p>a</p></td>" the paragraph is already closed, so it becomes the end of the cell
    // and no empty one is added. The checks rule out a paragraph before the table, the cell before
    // and a table inside this cell.
    if (isNothingOpen && !mStory.empty() && mStory.back()->depth == mTableDepth &&
        mStory.back()->end == ParagraphEnd::Paragraph) {
        auto last = std::make_shared<S_Paragraph>(*mStory.back());
        // Marks of the open but empty paragraph move to the end of the last text; exchange also
        // drops that paragraph.
        for (const S_TextMark& mark : mCurrent ? std::exchange(mCurrent, nullptr)->marks : std::vector<S_TextMark>())
            last->marks.push_back({static_cast<int32_t>(last->text.size()), mark.kind, mark.name, mark.element});
        last->end = ParagraphEnd::Cell;
        mStory.back() = std::move(last);
        return;
    }
    AddParagraph(ParagraphEnd::Cell);
}

void C_HtmlReader::TakeCellStyle(std::string_view style, S_CellFormat& cell, std::string_view vertical) const
{
    if (vertical == "top")
        cell.vertical = S_CellFormat::Top;
    else if (vertical == "bottom" || vertical == "baseline")
        cell.vertical = S_CellFormat::Bottom;
    else
        cell.vertical = S_CellFormat::Middle; // browsers centre the texts of cells, too
    const auto Pad = [&](int16_t& side, std::optional<int32_t> length) {
        if (length)
            side = static_cast<int16_t>(std::clamp(*length, 0, 5000));
    };
    ForEachStyle(style, [&](const std::string& name, std::string_view value) {
        // Lengths in em refer to the font of the cell, so its style must already be in mLook.
        // Percentages come to 0 here.
        const auto length = ParseLength(value, mLook.character.size, 0);
        if (name == "vertical-align")
            cell.vertical = value == "middle"   ? S_CellFormat::Middle
                            : value == "bottom" ? S_CellFormat::Bottom
                                                : S_CellFormat::Top;
        else if (name.starts_with("border"))
            TakeBorders(name, value, cell.borders);
        else if (name == "padding") {
            // Entries apply in turn, so "padding:4px;padding-left:0" gives 60 twips on three sides
            // and 0 on the left.
            const S_HtmlSides sides = ParseSides(value, mLook.character.size);
            Pad(cell.paddingLeft, sides.left);
            Pad(cell.paddingTop, sides.top);
            Pad(cell.paddingRight, sides.right);
            Pad(cell.paddingBottom, sides.bottom);
        } else if (name == "padding-left")
            Pad(cell.paddingLeft, length);
        else if (name == "padding-top")
            Pad(cell.paddingTop, length);
        else if (name == "padding-right")
            Pad(cell.paddingRight, length);
        else if (name == "padding-bottom")
            Pad(cell.paddingBottom, length);
    });
}

} // namespace client
