/*
 * Writes the tables of a story as HTML and keeps as much of the markup of the page they came from
 * as still fits. PageTable copies a page's table piece by piece while its rows are unchanged;
 * otherwise it hands over to Table, which NewTable also uses for rows without a table in the page.
 * Table measures the cells, opens the tag, then writes the rows in order, each through Row and
 * Cell. These steps share an S_Table, whose section and place among the page's parts move on with
 * each row, so rows must be written from top to bottom.
 */
#include "rich_text/html_writing.h"

#include <algorithm>

namespace client {

// Copies the table when the row ends in the story are the very paragraphs that the page's row ends
// stand for, in the same order. Only the cell contents then go through Pieces again. Rows that end
// at or behind span.end are left out of the comparison.
void C_HtmlWriter::PageTable(const S_HtmlPiece& table, const TextStory& story, S_Span span, int16_t depth)
{
    std::vector<S_TableRow> rows = FindRows(story, span.begin, depth);
    std::erase_if(rows, [&](const S_TableRow& row) { return row.end >= span.end; });
    const auto IsRowEnd = [](const S_HtmlPiece& part) { return part.kind == S_HtmlPiece::RowEnd; };
    size_t known = 0;
    // Row ends are compared by paragraph pointer, so an equal but new row counts as a change. This
    // loop finds missing or moved rows; the check of known afterwards finds rows that the story
    // has beyond those of the page.
    const bool isSame = std::ranges::all_of(table.parts, [&](const S_HtmlPiece& part) {
        return !IsRowEnd(part) || (known < rows.size() && story[rows[known++].end] == part.paragraphs[0]);
    });
    if (!isSame || known != rows.size()) {
        Table(&table, story, rows, depth);
        return;
    }
    size_t row = 0;
    size_t cell = 0;
    for (const S_HtmlPiece& part : table.parts) {
        if (part.kind == S_HtmlPiece::Markup) {
            TableMarkup(part, story);
        } else if (IsRowEnd(part)) {
            ++row;
            cell = 0;
        } else {
            // cellEnds holds the index of each cell's last paragraph, so a cell begins one behind
            // the end of the cell before. With begin 5 and cellEnds {6, 9} the cells span 5 to 7
            // and 7 to 10, the second number being exclusive.
            const size_t from = cell ? rows[row].cellEnds[cell - 1] + 1 : rows[row].begin;
            mIsBehindBare = false;
            if (!part.parts.empty()) // without parts it lies under another cell
                Pieces(part.parts, story, from, rows[row].cellEnds[cell] + 1, depth);
            ++cell;
        }
    }
}

// Writes markup between cells, such as a caption. Markup without paragraphs, or with its text
// whole, is copied as it is. If the story holds no text for the element any more, nothing is
// written; otherwise the element is built anew around the present paragraphs.
void C_HtmlWriter::TableMarkup(const S_HtmlPiece& part, const TextStory& story)
{
    const auto text = mTextsOfTables.find(part.element.get());
    const bool isThere = text != mTextsOfTables.end();
    if (part.paragraphs.empty() || (isThere && IsWhole(part, story, text->second))) {
        mHtml += part.html;
        return;
    }
    if (!isThere)
        return;
    constexpr std::string_view kBlanks = " \t\r\n";
    // The blanks before and behind the element are kept, so that the layout of the source stays
    // the same around the new text.
    mHtml += part.html.substr(0, part.html.find_first_not_of(kBlanks));
    if (!part.element->name.empty())
        mWords.Put(mWords.Open(*part.element));
    for (size_t index = text->second.begin; index < text->second.end; ++index) {
        if (index != text->second.begin)
            mWords.PutBreak();
        mWords.Write(*story[index], *part.element->inside);
    }
    if (!part.element->name.empty())
        mHtml += part.element->WriteEnd();
    mHtml += part.html.substr(part.html.find_last_not_of(kBlanks) + 1);
}

// Writes the rows from begin on as one table and returns the index behind its last row end, where
// the caller can go on. Without a complete row before until it writes nothing and returns until.
size_t C_HtmlWriter::NewTable(const TextStory& story, size_t begin, size_t until, int16_t depth)
{
    std::vector<S_TableRow> rows = FindRows(story, begin, depth);
    std::erase_if(rows, [until](const S_TableRow& row) { return row.end >= until; });
    if (rows.empty())
        return until;
    const auto beginsTable = [&story](const S_TableRow& row) { return story[row.end]->row->beginsTable; };
    // A row that begins a table ends this one, so two tables that touch stay apart. The search
    // starts at the second row, since the first may carry the mark itself.
    rows.erase(std::find_if(rows.begin() + 1, rows.end(), beginsTable), rows.end());
    const S_Around outer = mAround;
    mAround.paragraph = {}; // cells inherit no paragraph format
    Table(nullptr, story, rows, depth);
    mAround = outer;
    return rows.back().end + 1;
}

// Writes the opening tag, and for a table of the page also its captions and columns. The width is
// the right edge of the first row's last cell less the row's left edge, so rows must not be empty.
void C_HtmlWriter::OpenTable(const S_HtmlPiece* table, const TextStory& story, const std::vector<S_TableRow>& rows,
                             bool hasOtherWidths)
{
    const S_RowFormat& first = *story[rows.front().end]->row;
    const int32_t width = first.cells.back().right - first.left;
    if (!table) {
        S_HtmlTag tag{"table", {}};
        std::string look = "border-collapse:collapse;";
        AddPoints(look, "width", width);
        if (first.alignment == TextAlignment::Centre)
            look += "margin-left:auto;margin-right:auto;";
        else if (first.alignment == TextAlignment::Right)
            look += "margin-left:auto;";
        tag.AddStyle(look);
        mHtml += tag.Write() + "\n";
        return;
    }
    S_HtmlTag tag = *table->element;
    // Small differences within kSameEdge keep the page's own width. A style is given the new width
    // too, since a width in it would win over the attribute.
    if (std::abs(width - table->element->width) > kSameEdge) {
        tag.Set("width", std::to_string(width / kPixelTwips));
        if (!tag.Get("style").empty())
            tag.AddStyle("width:" + std::to_string(width / kPixelTwips) + "px;");
    }
    mWords.Put(tag);
    for (const S_HtmlPiece& part : table->parts) {
        const std::string start = Lower(Trimmed(part.html).substr(0, 8));
        // "<col" matches both col and colgroup. They are dropped when cells have other widths, as
        // the old column widths would contradict those that Cell writes.
        if (start == "<caption" || (start.starts_with("<col") && !hasOtherWidths))
            TableMarkup(part, story);
    }
}

// Finds the page's markup for a cell by its element. Several cells may share one element; then the
// piece is given only to a cell whose span holds one of its paragraphs, at whatever depth. Null
// tells Cell to write plain paragraphs instead.
const S_HtmlPiece* C_HtmlWriter::FindCell(const S_HtmlPiece* table, const S_CellFormat& cell, S_Span span,
                                          bool isOnly) const
{
    if (!table || !cell.element)
        return nullptr;
    const auto piece = std::ranges::find_if(table->parts, [&](const S_HtmlPiece& part) {
        return part.kind == S_HtmlPiece::Cell && part.element == cell.element;
    });
    if (piece == table->parts.end())
        return nullptr;
    const auto IsThere = [&](const auto& self, const S_HtmlPiece& part) -> bool {
        return std::ranges::any_of(part.paragraphs,
                                   [&](const ParagraphPtr& paragraph) {
                                       const auto place = mPlaces.find(paragraph.get());
                                       return place != mPlaces.end() && place->second >= span.begin &&
                                              place->second < span.end;
                                   }) ||
               std::ranges::any_of(part.parts, [&](const S_HtmlPiece& inner) { return self(self, inner); });
    };
    return isOnly || IsThere(IsThere, *piece) ? &*piece : nullptr;
}

// A table whose rows are being written.
struct C_HtmlWriter::S_Table
{
    const S_HtmlPiece* const piece; // the table of the page; null: it has none
    const TextStory& story;
    const std::vector<S_TableRow>& rows;
    const int16_t depth;
    // Sorted by MeasureCells, with edges that nearly coincide merged into one; CountColumns relies
    // on both.
    std::vector<int32_t> edges = {};                           // the right ones of all cells
    std::unordered_map<const S_HtmlElement*, int> counts = {}; // how many cells were made of each element
    bool hasOtherWidths = !piece;                              // than the page had
    const S_HtmlElement* section = nullptr;                    // the open one
    // It only grows, so no text between rows is written twice.
    size_t passed = 0;                                         // parts of the table that are written or gone

    const S_RowFormat& GetRow(size_t row) const { return *story[rows[row].end]->row; }
    // Tells how many columns end at or before an edge, allowing 19 twips of difference. With edges
    // 1000 and 2000, an edge of 1012 gives 1 and 2010 gives 2.
    auto CountColumns(int32_t edge) const { return std::ranges::upper_bound(edges, edge + 19) - edges.begin(); }
    void MeasureCells();
};

// Must run before OpenTable and Cell, which need to know whether widths have changed and how many
// cells share an element. Cells without an element are counted under null, so the lookup in Cell
// finds them as well.
void C_HtmlWriter::S_Table::MeasureCells()
{
    for (size_t row = 0; row < rows.size(); ++row) {
        const S_RowFormat& format = GetRow(row);
        for (size_t cell = 0; cell < format.cells.size(); ++cell) {
            const S_CellFormat& own = format.cells[cell];
            edges.push_back(own.right);
            ++counts[own.element.get()];
            hasOtherWidths = hasOtherWidths || !own.element ||
                             std::abs(own.right - format.GetCellLeft(cell) - own.element->width) > kSameEdge;
        }
    }
    std::ranges::sort(edges);
    // Edges less than 20 twips behind the last one kept are dropped: 1000, 1012 and 2000 become
    // 1000 and 2000. Otherwise tiny differences between rows would make columns of their own and
    // raise colspans.
    edges.erase(std::unique(edges.begin(), edges.end(), [](int32_t a, int32_t b) { return b - a < 20; }), edges.end());
}

void C_HtmlWriter::Table(const S_HtmlPiece* piece, const TextStory& story, const std::vector<S_TableRow>& rows,
                         int16_t depth)
{
    S_Table table{piece, story, rows, depth};
    table.MeasureCells();
    OpenTable(piece, story, rows, table.hasOtherWidths);
    for (size_t row = 0; row < rows.size(); ++row)
        Row(table, row);
    // Null stands for the end of the table: texts below the last row are written first, then the
    // open section is closed around them.
    TextsAboveRow(table, nullptr);
    EnterSection(table, nullptr);
    mHtml += "</table>\n";
}

// Closes the open section, such as a tbody, and opens the next one. Null only closes, for rows
// that stand directly in the table.
void C_HtmlWriter::EnterSection(S_Table& table, const S_HtmlElement* next)
{
    if (table.section == next)
        return;
    if (table.section)
        mHtml += table.section->WriteEnd();
    if (next)
        mHtml += mWords.Open(*next).Write();
    table.section = next;
}

// Writes the texts the page has between the last row passed and the given one. Page rows that were
// deleted are stepped over, so texts above them still come out, before the next row that is left.
void C_HtmlWriter::TextsAboveRow(S_Table& table, const S_HtmlElement* row)
{
    const auto IsRow = [row](const S_HtmlPiece& part) {
        return part.kind == S_HtmlPiece::RowEnd && part.paragraphs[0]->row->element.get() == row;
    };
    const size_t count = table.piece ? table.piece->parts.size() : 0;
    size_t end = table.passed;
    while (end < count && !IsRow(table.piece->parts[end]))
        ++end;
    // Leaving passed as it was keeps the remaining texts for later rows. Going on here would write
    // them all above a row that was moved or came from elsewhere.
    if (end == count && row)
        return; // the row stands elsewhere in the page
    for (; table.passed < end; ++table.passed) {
        const S_HtmlPiece& part = table.piece->parts[table.passed];
        // Captions were written by OpenTable. Markup without paragraphs is dropped, since Row and
        // EnterSection write the tags anew.
        if (part.element && !part.paragraphs.empty() && part.element->name != "caption")
            TableMarkup(part, table.story);
    }
}

void C_HtmlWriter::Row(S_Table& table, size_t index)
{
    const S_RowFormat& row = table.GetRow(index);
    const bool isOfPage = table.piece && row.element;
    // Comes before EnterSection, so that texts below the previous row stay in the section that is
    // still open.
    if (row.element)
        TextsAboveRow(table, row.element.get());
    // A row without an element changes no section and so joins the one that its neighbour above
    // stands in.
    if (isOfPage)
        EnterSection(table, row.element->outer == table.piece->element ? nullptr : row.element->outer.get());
    mHtml += isOfPage ? mWords.Open(*row.element).Write() : "<tr>";
    size_t from = table.rows[index].begin;
    for (size_t cell = 0; cell < row.cells.size(); ++cell) {
        const size_t end = table.rows[index].cellEnds[cell] + 1;
        // Rows above may have been deleted. Then a merged cell is shown in the first row that is left.
        const bool isShown = row.cells[cell].down != CellMerge::Continued || index == 0;
        if (isShown && row.cells[cell].across != CellMerge::Continued)
            Cell(table, index, cell, {from, end});
        // Cells that are not shown must move this on too, or the next cell would take their
        // paragraphs.
        from = end;
    }
    mHtml += "</tr>\n";
}

void C_HtmlWriter::Cell(const S_Table& table, size_t row, size_t cell, S_Span text)
{
    const S_RowFormat& rowFormat = table.GetRow(row);
    const S_CellFormat& format = rowFormat.cells[cell];
    S_HtmlTag tag = CellTag(table.piece ? format.element.get() : nullptr, rowFormat, format);
    const int32_t right = rowFormat.GetMergedRight(cell);
    // Columns up to the cell's right edge less those up to the cell before. With edges 1000, 2000
    // and 3000, a first cell that ends at 2000 gets 2 - 0, so colspan 2.
    const auto columns = table.CountColumns(right) - (cell ? table.CountColumns(rowFormat.cells[cell - 1].right) : 0);
    if (columns > 1)
        tag.Set("colspan", std::to_string(columns));
    size_t last = row;
    // Counts the rows directly below that continue this cell at the same right edge. A cell in row
    // 1 that rows 2 and 3 continue ends with last at 3, so rowspan 3.
    while (format.down != CellMerge::None && last + 1 < table.rows.size() &&
           table.GetRow(last + 1).ContinuesCell(format.right))
        ++last;
    if (last > row)
        tag.Set("rowspan", std::to_string(last - row + 1));
    if (table.hasOtherWidths)
        SetWidth(tag, right - rowFormat.GetCellLeft(cell), rowFormat.cells.back().right - rowFormat.left);
    mWords.Put(tag);
    mIsBehindBare = false;
    // The contents are written against the formats that the page's cell passes on to them, so this
    // must be set before Pieces or Paragraphs runs.
    if (table.piece && format.element && format.element->around)
        mAround = {*format.element->around, *format.element->outerParagraph};
    const bool isOnly = table.counts.at(format.element.get()) == 1; // that was made of this element
    if (const S_HtmlPiece* piece = FindCell(table.piece, format, text, isOnly))
        Pieces(piece->parts, table.story, text.begin, text.end, table.depth);
    else
        Paragraphs(table.story, text.begin, text.end, table.depth);
    mHtml += tag.WriteEnd();
}

// A width that was a part of the table's stays one.
void C_HtmlWriter::SetWidth(S_HtmlTag& cell, int32_t width, int32_t ofTable)
{
    const int32_t whole = std::max(ofTable, 1);
    const bool isPart = cell.Get("width").ends_with('%');
    // Percentages are rounded to the nearest whole: 6000 of 9000 gives (600000 + 4500) / 9000,
    // which is 67%.
    const std::string text =
        isPart ? std::to_string((width * 100 + whole / 2) / whole) + "%" : std::to_string(width / kPixelTwips);
    cell.Set("width", text);
    if (cell.Get("style").find("width") != std::string_view::npos)
        cell.AddStyle("width:" + text + (isPart ? ";" : "px;"));
}

// Starts from the page's tag, if there is one, and adds style only where the cell differs from
// what its element gave. A cell without an element gets its vertical place and all paddings
// spelled out.
S_HtmlTag C_HtmlWriter::CellTag(const S_HtmlElement* element, const S_RowFormat& row, const S_CellFormat& cell)
{
    static constexpr std::string_view kPlaces[] = {"vertical-align:top;", "vertical-align:middle;",
                                                   "vertical-align:bottom;"};
    S_HtmlTag tag = element ? mWords.Open(*element) : S_HtmlTag{"td", {}};
    // Merges may have changed since the page was read; Cell sets both again where more than one
    // column or row is covered.
    tag.Remove("colspan");
    tag.Remove("rowspan");
    const S_CellFormat usual = element && element->cell ? *element->cell : S_CellFormat();
    std::string style;
    Borders(style, cell.borders, usual.borders);
    Fill(style, cell.shading, usual.shading);
    if (!element || cell.vertical != usual.vertical)
        style += kPlaces[cell.vertical];
    // A negative padding of the cell means that the padding of the row applies.
    const auto Pad = [&](const char* side, int16_t S_CellFormat::*own, int16_t S_RowFormat::*ofRow) {
        if (!element || cell.*own != usual.*own)
            AddPoints(style, side, cell.*own >= 0 ? cell.*own : row.*ofRow);
    };
    Pad("padding-left", &S_CellFormat::paddingLeft, &S_RowFormat::paddingLeft);
    Pad("padding-top", &S_CellFormat::paddingTop, &S_RowFormat::paddingTop);
    Pad("padding-right", &S_CellFormat::paddingRight, &S_RowFormat::paddingRight);
    Pad("padding-bottom", &S_CellFormat::paddingBottom, &S_RowFormat::paddingBottom);
    tag.AddStyle(style);
    return tag;
}

} // namespace client
