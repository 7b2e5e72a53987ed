#include "rich_text/html_writing.h"

#include <algorithm>

namespace client {

void C_HtmlWriter::PageTable(const S_HtmlPiece& table, const TextStory& story, S_Span span, int16_t depth)
{
    std::vector<S_TableRow> rows = FindRows(story, span.begin, depth);
    std::erase_if(rows, [&](const S_TableRow& row) { return row.end >= span.end; });
    const auto IsRowEnd = [](const S_HtmlPiece& part) { return part.kind == S_HtmlPiece::RowEnd; };
    size_t known = 0;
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
            const size_t from = cell ? rows[row].cellEnds[cell - 1] + 1 : rows[row].begin;
            mIsBehindBare = false;
            if (!part.parts.empty()) // without parts it lies under another cell
                Pieces(part.parts, story, from, rows[row].cellEnds[cell] + 1, depth);
            ++cell;
        }
    }
}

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

size_t C_HtmlWriter::NewTable(const TextStory& story, size_t begin, size_t until, int16_t depth)
{
    std::vector<S_TableRow> rows = FindRows(story, begin, depth);
    std::erase_if(rows, [until](const S_TableRow& row) { return row.end >= until; });
    if (rows.empty())
        return until;
    const auto beginsTable = [&story](const S_TableRow& row) { return story[row.end]->row->beginsTable; };
    rows.erase(std::find_if(rows.begin() + 1, rows.end(), beginsTable), rows.end());
    const S_Around outer = mAround;
    mAround.paragraph = {}; // cells inherit no paragraph format
    Table(nullptr, story, rows, depth);
    mAround = outer;
    return rows.back().end + 1;
}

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
    if (std::abs(width - table->element->width) > kSameEdge) {
        tag.Set("width", std::to_string(width / kPixelTwips));
        if (!tag.Get("style").empty())
            tag.AddStyle("width:" + std::to_string(width / kPixelTwips) + "px;");
    }
    mWords.Put(tag);
    for (const S_HtmlPiece& part : table->parts) {
        const std::string start = Lower(Trimmed(part.html).substr(0, 8));
        if (start == "<caption" || (start.starts_with("<col") && !hasOtherWidths))
            TableMarkup(part, story);
    }
}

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

void C_HtmlWriter::Table(const S_HtmlPiece* table, const TextStory& story, const std::vector<S_TableRow>& rows,
                         int16_t depth)
{
    std::vector<int32_t> edges;
    std::unordered_map<const S_HtmlElement*, int> counts; // how many cells were made of each element
    bool hasOtherWidths = !table;
    for (const S_TableRow& row : rows) {
        const S_RowFormat& format = *story[row.end]->row;
        for (size_t cell = 0; cell < format.cells.size(); ++cell) {
            const S_CellFormat& own = format.cells[cell];
            edges.push_back(own.right);
            ++counts[own.element.get()];
            hasOtherWidths = hasOtherWidths || !own.element ||
                             std::abs(own.right - format.GetCellLeft(cell) - own.element->width) > kSameEdge;
        }
    }
    std::ranges::sort(edges);
    edges.erase(std::unique(edges.begin(), edges.end(), [](int32_t a, int32_t b) { return b - a < 20; }), edges.end());
    const auto Column = [&](int32_t edge) { return std::ranges::upper_bound(edges, edge + 19) - edges.begin(); };

    OpenTable(table, story, rows, hasOtherWidths);
    const S_HtmlElement* section = nullptr;
    const auto EnterSection = [&](const S_HtmlElement* next) {
        if (section == next)
            return;
        if (section)
            mHtml += section->WriteEnd();
        if (next)
            mHtml += mWords.Open(*next).Write();
        section = next;
    };
    size_t between = 0;                                       // how many texts between the rows were written
    const auto WriteBetween = [&](const S_HtmlElement* row) { // null: behind the last one
        const auto IsRow = [row](const S_HtmlPiece& part) {
            return part.kind == S_HtmlPiece::RowEnd && part.paragraphs[0]->row->element.get() == row;
        };
        const size_t count = table ? table->parts.size() : 0;
        size_t end = between;
        while (end < count && !IsRow(table->parts[end]))
            ++end;
        for (; (end < count || !row) && between < end; ++between) {
            if (const S_HtmlPiece& part = table->parts[between];
                part.element && !part.paragraphs.empty() && part.element->name != "caption")
                TableMarkup(part, story);
        }
    };
    for (size_t index = 0; index < rows.size(); ++index) {
        const S_RowFormat& row = *story[rows[index].end]->row;
        if (row.element)
            WriteBetween(row.element.get());
        if (table && row.element)
            EnterSection(row.element->outer == table->element ? nullptr : row.element->outer.get());
        mHtml += table && row.element ? mWords.Open(*row.element).Write() : "<tr>";
        size_t from = rows[index].begin;
        for (size_t cell = 0; cell < row.cells.size(); ++cell) {
            const S_CellFormat& format = row.cells[cell];
            const size_t end = rows[index].cellEnds[cell] + 1;
            // Rows above may have been deleted. Then a merged cell is shown in the first row that is left.
            const bool isShown = format.down != CellMerge::Continued || index == 0;
            if (isShown && format.across != CellMerge::Continued) {
                int32_t right = format.right;
                for (size_t next = cell + 1; format.across == CellMerge::First && next < row.cells.size() &&
                                             row.cells[next].across == CellMerge::Continued;
                     ++next)
                    right = row.cells[next].right;
                const auto columns = Column(right) - (cell ? Column(row.cells[cell - 1].right) : 0);
                size_t last = index;
                while (format.down != CellMerge::None && last + 1 < rows.size() &&
                       ReachesDown(*story[rows[last + 1].end]->row, format.right))
                    ++last;
                S_HtmlTag tag = CellTag(table ? format.element.get() : nullptr, row, format);
                if (columns > 1)
                    tag.Set("colspan", std::to_string(columns));
                if (last > index)
                    tag.Set("rowspan", std::to_string(last - index + 1));
                if (hasOtherWidths) {
                    const int32_t own = right - row.GetCellLeft(cell);
                    const int32_t whole = std::max(row.cells.back().right - row.left, 1);
                    const std::string width = tag.Get("width").ends_with('%')
                                                  ? std::to_string((own * 100 + whole / 2) / whole) + "%"
                                                  : std::to_string(own / kPixelTwips);
                    tag.Set("width", width);
                    if (tag.Get("style").find("width") != std::string_view::npos)
                        tag.AddStyle("width:" + width + (width.ends_with('%') ? ";" : "px;"));
                }
                mWords.Put(tag);
                mIsBehindBare = false;
                if (table && format.element && format.element->around)
                    mAround = {*format.element->around, *format.element->outerParagraph};
                if (const S_HtmlPiece* piece = FindCell(table, format, {from, end}, counts[format.element.get()] == 1))
                    Pieces(piece->parts, story, from, end, depth);
                else
                    Paragraphs(story, from, end, depth);
                mHtml += tag.WriteEnd();
            }
            from = end;
        }
        mHtml += "</tr>\n";
    }
    WriteBetween(nullptr);
    EnterSection(nullptr);
    mHtml += "</table>\n";
}

bool C_HtmlWriter::ReachesDown(const S_RowFormat& below, int32_t right)
{
    const auto same = std::ranges::find(below.cells, right, &S_CellFormat::right);
    return same != below.cells.end() && same->down == CellMerge::Continued;
}

S_HtmlTag C_HtmlWriter::CellTag(const S_HtmlElement* element, const S_RowFormat& row, const S_CellFormat& cell)
{
    S_HtmlTag tag = element ? mWords.Open(*element) : S_HtmlTag{"td", {}};
    tag.Remove("colspan");
    tag.Remove("rowspan");
    const S_CellFormat usual = element && element->cell ? *element->cell : S_CellFormat();
    std::string style;
    Borders(style, cell.borders, usual.borders);
    Fill(style, cell.shading, usual.shading);
    if (!element || cell.vertical != usual.vertical)
        style += cell.vertical == S_CellFormat::Middle   ? "vertical-align:middle;"
                 : cell.vertical == S_CellFormat::Bottom ? "vertical-align:bottom;"
                                                         : "vertical-align:top;";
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
