#include "rich_text/html_parsing.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <utility>

namespace client {

void C_HtmlReader::TextOfTable(const S_HtmlBetween& text, TextAlignment captionPlace)
{
    const bool isCaption = NameOf(*text.first) == "caption";
    if (mPieces) {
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

void C_HtmlReader::Table(const xmlNode* node)
{
    EndParagraph();
    const std::vector<S_HtmlRow> rows = ReadHtmlRows(*node);
    if (std::ranges::all_of(rows, [](const S_HtmlRow& row) { return row.cells.empty(); }))
        return Content(node); // a table without cells is read as text
    const std::string border = AttributeOf(*node, "border");
    const bool hasBorder = !border.empty() && border != "0";
    const int32_t padding = ParseLength(AttributeOf(*node, "cellpadding"), 0, 0).value_or(kPixelTwips);
    const std::vector<int32_t> edges = FindColumnEdges(*node, rows, mWidth, padding, mLook.character.size,
                                                       [this](const xmlNode& cell) { return StyleOf(cell); });
    const COLORREF fill = FillOf(*node, kAutomaticColour);
    S_Borders frame;
    ForEachStyle(StyleOf(*node),
                 [&](const std::string& name, std::string_view value) { TakeBorders(name, value, frame); });
    const TextAlignment place = PlaceOf(*node);
    std::vector<S_HtmlPiece> between; // stands between the cells in the page
    for (const S_HtmlBetween& part : FindBetweenCells(*node)) {
        const size_t begin = mStory.size();
        const bool isText = !NameOf(*part.first).starts_with("col");
        if (isText)
            TextOfTable(part, edges.back() + kSameEdge < mWidth ? place : TextAlignment::Centre);
        between.push_back({.element = isText ? mText : nullptr,
                           .place = mTree.FindBegin(*part.first),
                           .begin = begin,
                           .end = mStory.size()});
    }
    const S_HtmlLook outer = mLook;
    const int32_t outerWidth = mWidth;
    ++mTableDepth;
    bool isBehindTable =
        !mStory.empty() && mStory.back()->end == ParagraphEnd::Row && mStory.back()->depth == mTableDepth;

    // The pieces of a cell's text are kept in the cell's own piece.
    HtmlPieces* const outerPieces = mPieces;
    S_HtmlPiece table{.kind = S_HtmlPiece::Table, .begin = mStory.size()};
    const HtmlElementPtr element = Hold(*node, outer.box, edges.empty() ? 0 : edges.back());
    table.element = element;
    mPieces = mPieces ? &table.parts : nullptr;
    KeepMarkup(mTree.FindBegin(*node));
    size_t kept = 0;
    const auto KeepBefore = [&](size_t place) {
        for (; mPieces && place != S_HtmlPiece::kJoined && kept < between.size() && between[kept].place < place; ++kept)
            mPieces->push_back(between[kept]);
        return place;
    };
    const xmlNode* section = node;
    HtmlElementPtr sectionElement = element;
    const auto EnterSection = [&](const xmlNode* next) {
        if (section != next)
            sectionElement = next == node ? element : Hold(*next, element, 0);
        if (section != node && section != next)
            KeepMarkup(KeepBefore(mTree.FindEnd(*section)));
        if (next != node && section != next)
            KeepMarkup(KeepBefore(mTree.FindBegin(*next)));
        section = next;
    };
    for (const S_HtmlRow& row : rows) {
        EnterSection(row.node->parent);
        KeepMarkup(KeepBefore(mTree.FindBegin(*row.node)));
        const COLORREF rowFill = FillOf(*row.node, fill);
        S_RowFormat format;
        format.element = Hold(*row.node, sectionElement, 0);
        format.alignment = place;
        format.isHeader = NameOf(*row.node->parent) == "thead";
        format.paddingLeft = format.paddingRight = format.paddingTop = format.paddingBottom =
            static_cast<int16_t>(std::clamp(padding, 0, 1000));
        format.height = std::clamp(ParseLength(SizeOf(*row.node, "height"), 240, 0).value_or(0), 0, 20'000);
        for (size_t column = 0; column < row.cells.size(); ++column) {
            const S_HtmlCell& cell = row.cells[column];
            if (cell.columns == 0)
                continue;
            S_CellFormat look;
            look.right = edges[std::min(column + static_cast<size_t>(cell.columns), edges.size()) - 1];
            if (hasBorder) {
                const S_Border line{BorderStyle::Single, 10, 0, 0x808080};
                look.borders = {line, line, line, line};
            }
            const CellMerge downwards = cell.rowsLeft > 0 ? CellMerge::First : CellMerge::None;
            look.down = cell.node ? downwards : CellMerge::Continued;
            mWidth = std::max(look.right - (column ? edges[column - 1] : 0) - 2 * padding, 300);
            mLook = outer;
            mLook.paragraph = {};
            TakeDirection(outer.paragraph.rightToLeft ? "rtl" : "ltr");
            TakeDirection(AttributeOf(*node, "dir"));
            mLook.list = 0;
            mLook.listDepth = -1;
            const auto own =
                Hold(cell.node ? *cell.node : *row.node, format.element, look.right - (column ? edges[column - 1] : 0));
            mLook.box = own;
            if (cell.node)
                KeepBefore(mTree.FindBegin(*cell.node));
            Cell(cell.node, row, rowFill, look, format, *own);
            const auto Frame = [](bool isOutside, const S_Border& line, S_Border& side) {
                if (isOutside && line && !side)
                    side = line;
            };
            Frame(column == 0, frame.left, look.borders.left);
            Frame(look.right == edges.back(), frame.right, look.borders.right);
            Frame(&row == &rows.front(), frame.top, look.borders.top);
            Frame(&row == &rows.back(), frame.bottom, look.borders.bottom);
            if (cell.node) {
                own->cell = std::make_shared<const S_CellFormat>(look);
                look.element = own;
            }
            format.cells.push_back(std::move(look));
        }
        if (!format.cells.empty()) {
            format.beginsTable = std::exchange(isBehindTable, false);
            AddParagraph(ParagraphEnd::Row);
            auto end = std::make_shared<S_Paragraph>(*mStory.back());
            end->row = std::make_shared<const S_RowFormat>(std::move(format));
            mStory.back() = std::move(end);
            if (mPieces)
                mPieces->push_back({.kind = S_HtmlPiece::RowEnd, .begin = mStory.size() - 1, .end = mStory.size()});
        }
        KeepMarkup(KeepBefore(mTree.FindEnd(*row.node)));
    }
    EnterSection(node);
    KeepBefore(S_HtmlPiece::kJoined - 1); // keeps all that are left
    KeepMarkup(mTree.FindEnd(*node));
    mPieces = outerPieces;
    if (mPieces) {
        table.end = mStory.size();
        mPieces->push_back(std::move(table));
    }
    --mTableDepth;
    mLook = outer;
    mWidth = outerWidth;
}

std::shared_ptr<S_HtmlElement> C_HtmlReader::Hold(const xmlNode& node, HtmlElementPtr outer, int32_t width)
{
    auto element = std::make_shared<S_HtmlElement>();
    static_cast<S_HtmlTag&>(*element) = ReadTag(node);
    element->outer = std::move(outer);
    element->width = width;
    return element;
}

void C_HtmlReader::Cell(const xmlNode* node, const S_HtmlRow& row, COLORREF fill, S_CellFormat& look,
                        S_RowFormat& format, S_HtmlElement& own)
{
    HtmlPieces* const pieces = mPieces;
    S_HtmlPiece cell{.kind = S_HtmlPiece::Cell, .begin = mStory.size()};
    if (node) {
        KeepMarkup(mTree.FindBegin(*node));
        mPieces = pieces ? &cell.parts : nullptr;
        TakeDefaults(std::string(NameOf(*node)));
        if (NameOf(*node) == "th")
            mLook.paragraph.alignment = TextAlignment::Centre;
        TakeDirection(AttributeOf(*node, "dir"));
        TakeAlignment(AttributeOf(*row.node, "align"));
        TakeAlignment(AttributeOf(*node, "align"));
        const COLORREF background = mLook.character.background;
        TakeStyle(StyleOf(*row.node), false);
        mLook.character.background = background;
        const std::string style = StyleOf(*node);
        mLook.paragraph = {.alignment = mLook.paragraph.alignment, .rightToLeft = mLook.paragraph.rightToLeft};
        mOuterLeft = mOuterRight = 0;
        TakeStyle(style, true);
        look.shading.fill = FillOf(*node, fill);
        mLook.paragraph = {.alignment = mLook.paragraph.alignment,
                           .rightToLeft = mLook.paragraph.rightToLeft,
                           .lineHeight = mLook.paragraph.lineHeight,
                           .lineMultiple = mLook.paragraph.lineMultiple};
        const std::string vertical = SizeOf(*row.node, "valign") + SizeOf(*row.node, "vertical-align");
        TakeCellStyle(style, look, SizeOf(*node, "valign").empty() ? vertical : SizeOf(*node, "valign"));
        const int32_t height = ParseLength(SizeOf(*node, "height"), 240, 0).value_or(0);
        format.height = std::clamp(height, format.height, 20'000);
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

COLORREF C_HtmlReader::FillOf(const xmlNode& node, COLORREF outer) const
{
    COLORREF fill = ParseColour(AttributeOf(node, "bgcolor")).value_or(outer);
    ForEachStyle(StyleOf(node), [&](const std::string& name, std::string_view value) {
        if (name == "background-color" || name == "background")
            fill = ParseColour(value).value_or(fill);
    });
    return fill;
}

TextAlignment C_HtmlReader::PlaceOf(const xmlNode& table) const
{
    const std::string place = Lower(AttributeOf(table, "align"));
    const std::string margin = SizeOf(table, "margin");
    if (place == "center" || margin.find("auto") != std::string::npos)
        return TextAlignment::Centre;
    if (place == "right")
        return TextAlignment::Right;
    // A table without an alignment of its own follows the attributes of the elements around it, but not their styles.
    const xmlNode* outer = place.empty() ? table.parent : nullptr;
    while (outer && NameOf(*outer) != "center" && NameOf(*outer) != "table" && AttributeOf(*outer, "align").empty())
        outer = outer->parent;
    const bool isCentred = outer && (NameOf(*outer) == "center" || Lower(AttributeOf(*outer, "align")) == "center");
    return isCentred && NameOf(*outer) != "table" ? TextAlignment::Centre : TextAlignment::Left;
}

void C_HtmlReader::EndCell()
{
    const bool isNothingOpen = !mCurrent || (mCurrent->text.empty() && !mHasNumber);
    if (isNothingOpen && !mStory.empty() && mStory.back()->depth == mTableDepth &&
        mStory.back()->end == ParagraphEnd::Paragraph) {
        auto last = std::make_shared<S_Paragraph>(*mStory.back());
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
    cell.vertical = vertical == "top"                                ? S_CellFormat::Top
                    : vertical == "bottom" || vertical == "baseline" ? S_CellFormat::Bottom
                                                                     // Browsers centre the texts of cells, too.
                                                                     : S_CellFormat::Middle;
    const auto Pad = [&](int16_t& side, std::optional<int32_t> length) {
        if (length)
            side = static_cast<int16_t>(std::clamp(*length, 0, 5000));
    };
    ForEachStyle(style, [&](const std::string& name, std::string_view value) {
        const auto length = ParseLength(value, mLook.character.size, 0);
        if (name == "vertical-align")
            cell.vertical = value == "middle"   ? S_CellFormat::Middle
                            : value == "bottom" ? S_CellFormat::Bottom
                                                : S_CellFormat::Top;
        else if (name.starts_with("border"))
            TakeBorders(name, value, cell.borders);
        else if (name == "padding") {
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
