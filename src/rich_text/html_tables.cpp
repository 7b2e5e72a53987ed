/*
 * Turns a table of a parsed HTML page into a grid of cells and works out where its columns end.
 * ReadHtmlRows gives each row one slot per column, also for columns covered by spans, and
 * FindColumnEdges takes these rows, measures the cells and shares the table's width out among the
 * columns. FindBetweenCells separately collects captions, column elements and texts that stand
 * outside cells. The page's nodes are only read and are referred to by pointer, so the document
 * must outlive the results.
 */
#include "rich_text/html_tables.h"

#include "rich_text/html_source.h"
#include "rich_text/html_styles.h"

#include "base/text/number_texts.h"

#include <algorithm>
#include <span>

namespace client {

// Styles are looked at after the attribute and in order, so a style wins over the attribute and a
// later style over an earlier one.
std::string SizeOf(const xmlNode& node, const char* name, const HtmlStyleSource& styleOf)
{
    std::string size = AttributeOf(node, name);
    ForEachStyle(styleOf(node), [&](const std::string& style, std::string_view value) {
        if (style == name)
            size = value;
    });
    return size;
}

namespace {

// Bounds a single colspan or rowspan, and ends the reading of a row once that many slots are
// filled, so that absurd spans cannot blow up the grid.
constexpr size_t kMostColumns = 60;

bool IsCell(const xmlNode& node)
{
    return NameOf(node) == "td" || NameOf(node) == "th";
}

// Makes a row for cells that stand in none. They go on to the next row.
S_HtmlRow MakeRow(const xmlNode& firstCell)
{
    // The made node only points at the first cell and leaves the page's tree unchanged: the cell's
    // parent does not know it. The shared pointer in the result keeps it alive while the row is in
    // use.
    auto row = std::make_shared<xmlNode>();
    row->type = XML_ELEMENT_NODE;
    row->name = reinterpret_cast<const xmlChar*>("tr");
    row->parent = firstCell.parent;
    row->children = const_cast<xmlNode*>(&firstCell);
    return {row.get(), {}, row};
}

void CollectRows(const xmlNode& parent, std::vector<S_HtmlRow>& rows)
{
    // Neighbouring loose cells share one made row. Nodes without a name, such as the blanks
    // between tags, do not end it; an element that is no cell does, so the next loose cell starts
    // a new row.
    bool isInRow = false;
    for (const xmlNode* child = parent.children; child; child = child->next) {
        const std::string_view name = NameOf(*child);
        const bool isCell = IsCell(*child);
        if (name == "tr")
            rows.push_back({child, {}, nullptr});
        else if (isCell && !isInRow)
            rows.push_back(MakeRow(*child));
        else if (!name.empty() && name != "caption" && name != "colgroup" && name != "col")
            CollectRows(*child, rows); // forms and other elements may stand around rows in old pages
        isInRow = isCell || (isInRow && name.empty());
    }
}

// True for a cell, a row, or an element with one of them at any depth. A tbody without rows gives
// false and so counts as ordinary content.
bool HoldsCells(const xmlNode& node)
{
    const std::string_view name = NameOf(node);
    if (name.empty() || name == "caption")
        return false;
    for (const xmlNode* child = IsCell(node) ? nullptr : node.children; child; child = child->next) {
        if (HoldsCells(*child))
            return true;
    }
    return IsCell(node) || name == "tr";
}

// Blank text does not count, nor does anything within foreign elements or nodes without a name. An
// element with only a picture has no text either.
bool HasText(const xmlNode& node)
{
    if (node.type == XML_TEXT_NODE)
        return !Trimmed(reinterpret_cast<const char*>(node.content)).empty();
    const xmlNode* child = NameOf(node).empty() || IsForeign(NameOf(node)) ? nullptr : node.children;
    while (child && !HasText(*child))
        child = child->next;
    return child;
}

// Collects runs of siblings as a first node and the node behind the last, where null means up to
// the end of the parent. Captions and column elements each get an entry of their own, even when
// empty. Cells end a run but are not entered, while rows and sections are searched in turn.
void CollectBetween(const xmlNode& parent, std::vector<S_HtmlBetween>& found)
{
    S_HtmlBetween text;
    const auto EndText = [&](const xmlNode* behind) {
        if (text.first)
            found.push_back({text.first, behind});
        text = {};
    };
    for (const xmlNode* child = parent.children; child; child = child->next) {
        const std::string_view name = NameOf(*child);
        const bool holdsCells = HoldsCells(*child);
        if (!holdsCells && name != "caption" && name != "colgroup" && name != "col") {
            // A run begins at the first node with text, so blanks before it are left out. Later
            // nodes belong to it whether they hold text or not.
            text.first = text.first || !HasText(*child) ? text.first : child;
            continue;
        }
        EndText(child);
        if (!holdsCells)
            found.push_back({child, child->next});
        else if (!IsCell(*child))
            CollectBetween(*child, found);
    }
    EndText(nullptr);
}

// A missing span counts as 1, and values are forced into 1 to 60: "0" gives 1 and "500" gives 60.
int SpanOf(const xmlNode& cell, const char* attribute)
{
    return std::clamp<int>(ParseInt(AttributeOf(cell, attribute), 1), 1, kMostColumns);
}

// --- What is in a cell ----------------------------------------------------------------------------------------------

struct S_Extent
{
    int32_t least = 0; // width of the longest word
    int32_t most = 0;  // width of the longest line
};

// Measures with the usual widths of letters, which is enough to share room between columns.
class C_ContentMeasure
{
public:
    // Each call has its own measure, so nested boxes do not disturb the line of the content around
    // them. The last line has no break behind it and is counted by the closing EndLine.
    static S_Extent Measure(const xmlNode& node, int32_t fontSize, int depth, const HtmlStyleSource& styleOf)
    {
        C_ContentMeasure measure(styleOf);
        measure.Children(node, fontSize, depth);
        measure.EndLine();
        return measure.mExtent;
    }

private:
    explicit C_ContentMeasure(const HtmlStyleSource& styleOf)
        : mStyleOf(styleOf)
    {
    }

    void EndLine()
    {
        mExtent.most = std::max(mExtent.most, mLine);
        mLine = 0;
    }
    // least is the widest piece that cannot be broken, so the larger value stays; most adds to the
    // current line and counts only once EndLine runs. Both are held to 100,000 twips.
    void Add(int32_t least, int32_t most)
    {
        constexpr int32_t kWidest = 100'000;
        mExtent.least = std::min(std::max(mExtent.least, least), kWidest);
        mLine = std::min(mLine + most, kWidest);
    }

    // Content nested deeper than 40 levels is not measured. Nested boxes pass their depth on, so
    // the limit holds across them and bounds the recursion.
    void Children(const xmlNode& node, int32_t fontSize, int depth)
    {
        constexpr int kDeepest = 40;
        for (const xmlNode* child = node.children; child && depth < kDeepest; child = child->next)
            Node(*child, fontSize, depth + 1);
    }

    void Node(const xmlNode& node, int32_t fontSize, int depth)
    {
        if (node.type == XML_TEXT_NODE)
            return Text(reinterpret_cast<const char*>(node.content), fontSize);
        const std::string_view name = NameOf(node);
        if (name == "br")
            return EndLine();
        if (name.empty() || name == "style" || name == "script")
            return;
        if (name == "img") {
            // A picture cannot be broken, so its width counts as both least and most. Without a
            // readable width 48 pixels are assumed; a percentage is taken of 0 and adds nothing.
            const int32_t width = ParseLength(SizeOf(node, "width", mStyleOf), fontSize, 0).value_or(48 * kPixelTwips);
            return Add(width, width);
        }
        // Relative sizes refer to the size of the surrounding text, which is also kept if the
        // value cannot be read. The limits are 1 and 100 points, in twips.
        fontSize = std::clamp(ParseLength(SizeOf(node, "font-size", mStyleOf), fontSize, fontSize).value_or(fontSize),
                              20, 2000);
        if (name == "table" || name == "tr")
            return Boxes(node, fontSize, depth, name == "tr");
        // These continue the current line. Every other element that gets here stands on lines of
        // its own, so the line is ended before and behind it.
        static constexpr std::string_view kInline[] = {"a",  "b",     "i",   "u",    "s",  "font", "span", "strong",
                                                       "em", "small", "big", "code", "tt", "sub",  "sup",  "label"};
        const bool isInline = std::ranges::find(kInline, name) != std::end(kInline);
        if (!isInline)
            EndLine();
        Children(node, fontSize, depth);
        if (!isInline)
            EndLine();
    }

    // A little too wide, since too narrow a column costs a line.
    static int32_t WidthOf(char byte, int32_t fontSize)
    {
        constexpr std::string_view kWide = "mwMW@%";
        if ((byte & 0xC0) == 0x80)
            return 0; // the first byte of this character has counted already
        // Tenths of the font size. At 240 twips an "a" takes 144, an "A" 192 and an "m" 240.
        const int32_t usual = byte >= 'A' && byte <= 'Z' ? 8 : 6;
        return fontSize * (kWide.find(byte) != kWide.npos ? 10 : usual) / 10;
    }
    // Blanks in a row count once, as three tenths of the font size, since the word is already 0 at
    // the second one. At 240 twips "ab cd" has a least width of 288 and a line of 288 + 72 + 288 =
    // 648.
    void Text(std::string_view text, int32_t fontSize)
    {
        int32_t word = 0;
        for (const char byte : text) {
            const bool isBlank = byte == ' ' || byte == '\n' || byte == '\t' || byte == '\r';
            if (isBlank && word > 0)
                Add(0, fontSize * 3 / 10);
            const int32_t width = isBlank ? 0 : WidthOf(byte, fontSize);
            word = isBlank ? 0 : word + width;
            Add(word, width);
        }
    }

    // Measures boxes: rows stand below each other, cells beside each other.
    void Boxes(const xmlNode& node, int32_t fontSize, int depth, bool isRow)
    {
        EndLine();
        S_Extent whole;
        for (const xmlNode* child = node.children; child; child = child->next) {
            const S_Extent part = NameOf(*child).empty() ? S_Extent() : Measure(*child, fontSize, depth + 1, mStyleOf);
            whole.least = isRow ? whole.least + part.least : std::max(whole.least, part.least);
            whole.most = isRow ? whole.most + part.most : std::max(whole.most, part.most);
        }
        const std::string width = SizeOf(node, "width", mStyleOf);
        // A width the page states replaces what was measured, even if the content is wider.
        // Percentages come out as 0 here and are ignored, since the width they refer to is not
        // known yet.
        if (const auto given = ParseLength(width, fontSize, 0); given && *given > 0)
            whole = {*given, *given};
        Add(whole.least, whole.most);
        EndLine();
    }

    const HtmlStyleSource& mStyleOf;
    S_Extent mExtent;
    int32_t mLine = 0;
};

struct S_Column
{
    S_Extent content;
    int32_t fixed = 0;   // in twips, as the page says
    int32_t percent = 0; // of the table's width, as the page says
    int32_t width = 0;

    bool IsFree() const { return fixed == 0 && percent == 0; }
    // Percentages are read as parts of 100, so "35%" gives percent 35, while other lengths go to
    // fixed. Unreadable values and those of 0 or less leave the column as it was; a later width
    // replaces an earlier one of its kind.
    void TakeWidth(const std::string& text)
    {
        const auto value = ParseLength(text, 240, 100);
        if (value && *value > 0)
            (text.find('%') == std::string::npos ? fixed : percent) = *value;
    }
};

// The column index is shared with the calls for nested colgroups, so counting goes on across
// groups. A col with a span gives its width to that many columns, and those beyond the grid are
// ignored.
void ReadColumnWidths(const xmlNode& parent, std::vector<S_Column>& columns, size_t& column,
                      const HtmlStyleSource& styleOf)
{
    for (const xmlNode* child = parent.children; child; child = child->next) {
        if (NameOf(*child) == "colgroup")
            ReadColumnWidths(*child, columns, column, styleOf);
        if (NameOf(*child) != "col")
            continue;
        for (int span = SpanOf(*child, "span"); span > 0 && column < columns.size(); --span)
            columns[column++].TakeWidth(SizeOf(*child, "width", styleOf));
    }
}

// Widens columns in equal parts by what a cell over all of them needs beyond their widths.
void Widen(std::span<S_Column> columns, S_Extent need)
{
    // Least and most are widened separately. If a cell needs 900 over three columns that have 200
    // each, every column gets (900 - 600) / 3 = 100 more. Columns that already suffice are not
    // made narrower.
    for (const auto member : {&S_Extent::least, &S_Extent::most}) {
        int32_t has = 0;
        for (const S_Column& column : columns)
            has += std::max(column.content.*member, column.fixed);
        const int32_t more = (need.*member - has) / static_cast<int32_t>(columns.size());
        for (S_Column& column : columns)
            column.content.*member += std::max(more, 0);
    }
}

// Gives each column its part of a length, by its weight.
template <class Weight> void Share(std::vector<S_Column>& columns, int64_t length, Weight weight)
{
    int64_t all = 0;
    for (const S_Column& column : columns)
        all += weight(column);
    // Taking each part off the length and the weights lets later columns absorb the rounding, so
    // the parts add up exactly. A length of 100 with three equal weights gives 33, 33 and 34. A
    // negative length narrows the columns.
    for (S_Column& column : columns) {
        const int64_t own = weight(column);
        const int64_t part = all > 0 ? length * own / all : 0;
        column.width += static_cast<int32_t>(part);
        length -= part;
        all -= own;
    }
}

// Columns for which the page states no width share what is left: first as much as their texts need.
void ShareOut(std::vector<S_Column>& columns, int32_t width)
{
    int64_t rest = width;
    int64_t wishes = 0;
    const auto Wish = [](const S_Column& column) {
        return column.IsFree() ? int64_t{std::max(column.content.most - column.content.least, 0)} : 0;
    };
    // Every column starts with what it must have: its percentage, else its fixed width, else its
    // longest word. A percentage wins if the page gave both.
    for (S_Column& column : columns) {
        if (column.percent)
            column.width = width * column.percent / 100;
        else
            column.width = column.fixed ? column.fixed : column.content.least;
        rest -= column.width;
        wishes += Wish(column);
    }
    if (rest > 0) {
        // Brings free columns toward their longest lines, but not beyond. With a width of 3000 and
        // columns of 300 to 500 and 400 to 1000, 2300 are left and 800 wished for, so they reach
        // 500 and 1000.
        const int64_t wished = std::min(rest, wishes);
        Share(columns, wished, Wish);
        rest -= wished;
    }
    const bool hasFree = std::ranges::any_of(columns, &S_Column::IsFree);
    // What still remains goes to the free columns by their longest lines; in the example above the
    // 1500 split into 500 and 1000. If too much was given out, or no column is free, all columns
    // change in proportion to their widths. Adding 1 keeps the sum of weights above 0. Share works
    // on a copy of rest, so the condition stays the same throughout.
    Share(columns, rest, [&](const S_Column& column) {
        if (rest <= 0 || !hasFree)
            return int64_t{column.width} + 1;
        return column.IsFree() ? int64_t{column.content.most} + 1 : 0;
    });
}

} // namespace

// Slot n of a row is column n of the grid. Only the slot where a cell begins has its node; covered
// slots have null, so that later cells land in the right column.
std::vector<S_HtmlRow> ReadHtmlRows(const xmlNode& table)
{
    std::vector<S_HtmlRow> rows;
    CollectRows(table, rows);
    const S_HtmlRow* above = nullptr;
    for (S_HtmlRow& row : rows) {
        const auto TakeReaching = [&] {
            // Fills slots that a cell above still reaches into. Under a first cell with colspan 2
            // and rowspan 2, slots 0 and 1 are taken with rowsLeft 0, and the next cell of this
            // row goes to slot 2.
            while (above && row.cells.size() < above->cells.size() && above->cells[row.cells.size()].rowsLeft > 0) {
                const S_HtmlCell cell = above->cells[row.cells.size()];
                row.cells.push_back({nullptr, cell.columns, cell.rowsLeft - 1});
            }
        };
        for (const xmlNode* cell = row.node->children; cell && row.cells.size() < kMostColumns; cell = cell->next) {
            if (NameOf(*cell) == "tr" || NameOf(*cell) == "tbody") // they end cells that stand in no row
                break;
            if (!IsCell(*cell))
                continue;
            TakeReaching();
            const int across = SpanOf(*cell, "colspan");
            const int down = SpanOf(*cell, "rowspan");
            row.cells.push_back({cell, across, down - 1});
            // The other columns of a wide cell get 0 columns but the same rowsLeft, so the rows
            // below leave all of them free.
            row.cells.insert(row.cells.end(), static_cast<size_t>(across - 1), {nullptr, 0, down - 1});
        }
        TakeReaching();
        // The pointer stays valid because the vector no longer grows in this loop.
        above = &row;
    }
    return rows;
}

std::vector<S_HtmlBetween> FindBetweenCells(const xmlNode& table)
{
    std::vector<S_HtmlBetween> found;
    CollectBetween(table, found);
    return found;
}

// How much room the content of a cell needs, and how much it would take.
static S_Extent MeasureCell(const xmlNode& cell, int32_t padding, int32_t fontSize, const HtmlStyleSource& styleOf)
{
    constexpr int32_t kUsualSize = 240;
    S_HtmlSides own;
    int32_t size = fontSize;
    // The attribute is only the starting value; a white-space style can switch it on or off.
    bool isInOneLine = FindAttribute(cell, "nowrap") != nullptr;
    ForEachStyle(styleOf(cell), [&](const std::string& name, std::string_view value) {
        if (name == "font-size")
            size = ParseLength(value, fontSize, fontSize).value_or(fontSize);
        else if (name == "white-space")
            isInOneLine = value == "nowrap";
        else if (name == "padding")
            own = ParseSides(value, 240);
        else if (name == "padding-left")
            own.left = ParseLength(value, 240, 0);
        else if (name == "padding-right")
            own.right = ParseLength(value, 240, 0);
    });
    const int32_t beside = own.left.value_or(padding) + own.right.value_or(padding);
    // Text below 12 points is measured as if it had 12, which leaves a column of small print some
    // room to spare. A cell that must stay in one line needs its longest line as its least width.
    const S_Extent content = C_ContentMeasure::Measure(cell, std::max(size, kUsualSize), 0, styleOf);
    return {(isInOneLine ? content.most : content.least) + beside, content.most + beside};
}

// Returns the right edge of each column in twips, counted from the left of the table. available is
// used for percentages and as the limit for tables without a width of their own.
std::vector<int32_t> FindColumnEdges(const xmlNode& table, const std::vector<S_HtmlRow>& rows, int32_t available,
                                     int32_t padding, int32_t fontSize, const HtmlStyleSource& styleOf)
{
    // Starts at 1 so that even a table without rows has a column and yields an edge.
    size_t count = 1;
    for (const S_HtmlRow& row : rows)
        count = std::max(count, row.cells.size());
    std::vector<S_Column> columns(count);
    size_t first = 0;
    ReadColumnWidths(table, columns, first, styleOf);
    // Widen compares a wide cell with what its columns already hold, so these must have been
    // measured first; otherwise it would add room that is not needed.
    for (const bool isWide : {false, true}) { // cells of one column count before wider ones
        for (const S_HtmlRow& row : rows) {
            for (size_t column = 0; column < row.cells.size(); ++column) {
                const S_HtmlCell& cell = row.cells[column];
                if (!cell.node || isWide != (cell.columns > 1))
                    continue;
                const S_Extent need = MeasureCell(*cell.node, padding, fontSize, styleOf);
                if (isWide) {
                    const size_t reach = std::min(static_cast<size_t>(cell.columns), count - column);
                    Widen(std::span(columns).subspan(column, reach), need);
                } else {
                    S_Extent& content = columns[column].content;
                    content = {std::max(content.least, need.least), std::max(content.most, need.most)};
                    // Read after the col elements, so a cell's width replaces theirs, and that of
                    // a lower row replaces one above. Widths of cells over several columns are not
                    // used.
                    columns[column].TakeWidth(SizeOf(*cell.node, "width", styleOf));
                }
            }
        }
    }
    constexpr int32_t kWidest = 20'000, kNarrowest = 60;
    int32_t width = ParseLength(SizeOf(table, "width", styleOf), 240, available).value_or(0);
    // Without a usable width the table takes as much as its longest lines or fixed columns ask
    // for, up to what is available. A width the page states is not cut to that, only to 20,000
    // twips below.
    if (width <= 0) {
        for (const S_Column& column : columns)
            width += std::min(std::max(column.content.most, column.fixed), kWidest);
        width = std::min(width, available);
    }
    ShareOut(columns, std::clamp<int32_t>(width, kNarrowest * static_cast<int32_t>(count), kWidest));
    std::vector<int32_t> edges;
    int32_t edge = 0;
    // Each column is at least 60 twips wide, so the edges strictly rise. Widths of 500, 20 and 900
    // give 500, 560 and 1460, which may take the last edge beyond the table's width.
    for (const S_Column& column : columns)
        edges.push_back(edge += std::max(column.width, kNarrowest));
    return edges;
}

} // namespace client
