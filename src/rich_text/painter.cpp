#include "rich_text/painter.h"

#include "base/process/client_settings.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/text.h"
#include "platform/system/letters.h"
#include "rich_text/measures.h"
#include "rich_text/pictures.h"
#include "rich_text/shape_outline.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <numeric>
#include <span>

namespace client {

namespace {

constexpr COLORREF kGridColour = 0xC8C8C8;
constexpr COLORREF kMistakeColour = 0x0000FF;
constexpr COLORREF kChangeColour = 0x2020C0; // of changes that are not accepted yet

int32_t BorderWidth(const S_Border& border)
{
    const int32_t width = std::max<int32_t>(border.width, 5);
    return border.style == BorderStyle::Double ? width * 3 : border.style == BorderStyle::Thick ? width * 2 : width;
}

// Returns the signs in the order in which they are seen from the left. Brackets are exchanged, so that they still open
// towards their text.
std::u16string SignsFromRight(std::u16string_view signs)
{
    constexpr std::u16string_view kPairs = u"()[]{}<>\u00AB\u00BB";
    std::u16string seen;
    for (auto sign = signs.rbegin(); sign != signs.rend(); ++sign) {
        const size_t pair = kPairs.find(*sign);
        seen += pair == std::u16string_view::npos ? *sign : kPairs[pair ^ 1];
    }
    return seen;
}

// In text that runs to the left, the point of "1." stands at the left of the number.
std::u16string NumberFromRight(std::u16string_view number)
{
    const auto IsSign = [](char16_t character) { return character < 0x80 && !IsLetterOrDigit(character); };
    const auto begin = std::ranges::find_if_not(number, IsSign);
    const auto end = std::find_if_not(number.rbegin(), std::make_reverse_iterator(begin), IsSign).base();
    return SignsFromRight({end, number.end()}) + std::u16string(begin, end) + SignsFromRight({number.begin(), begin});
}

bool HasOwnUnderline(const S_CharacterFormat& format)
{
    return format.style & kDoubleUnderlined ||
           (format.style & kUnderlined &&
            (format.underline != UnderlineStyle::Plain || format.underlineColour != kAutomaticColour));
}

// Returns how far letters around a part of the text may reach into it.
int32_t FindReach(const C_FlowLayout& flow, int32_t from, int32_t to)
{
    constexpr int32_t kUsual = 20, kHighest = 1440;
    const std::vector<S_FlowBlock>& blocks = flow.GetBlocks();
    for (size_t index = flow.FindBlockAt(from - kHighest); index < blocks.size() && blocks[index].top < to + kHighest;
         ++index)
        if (blocks[index].text && blocks[index].text->paragraph->format->MayHaveLowLines())
            return kHighest;
    return kUsual;
}

} // namespace

void S_PaintOptions::SetLinkLook(bool isWebPage)
{
    const S_ClientSettings& settings = g_ClientSettings;
    if (settings.rtfLinkColour != S_ClientSettings::kNoColour)
        linkColour = static_cast<COLORREF>(settings.rtfLinkColour);
    else if (!isWebPage)
        linkColour = 0xFF0000;
    if (settings.rtfLinkStyle != -1)
        linkStyle = static_cast<int32_t>(settings.rtfLinkStyle);
    else if (!isWebPage)
        linkStyle = kUnderlined;
}

C_DocumentPainter::C_DocumentPainter(HDC dc, double dpi, const S_PaintOptions& options)
    : mDC(dc)
    , mScale(dpi / 1440)
    , mOptions(options)
{
    SaveDC(dc);
    SetBkMode(dc, TRANSPARENT);
    SetTextAlign(dc, TA_LEFT | TA_BASELINE);
}

C_DocumentPainter::~C_DocumentPainter()
{
    RestoreDC(mDC, -1);
}

int32_t C_DocumentPainter::Pixels(int32_t twips) const
{
    return static_cast<int32_t>(std::lround(twips * mScale));
}

void C_DocumentPainter::Fill(int32_t left, int32_t top, int32_t right, int32_t bottom, COLORREF colour)
{
    RECT rect = {mX + Pixels(left), mY + Pixels(top), mX + Pixels(right), mY + Pixels(bottom)};
    rect.left = std::max(rect.left, mClip.left);
    rect.top = std::max(rect.top, mClip.top);
    rect.right = std::min(rect.right, mClip.right);
    rect.bottom = std::min(rect.bottom, mClip.bottom);
    if (rect.left >= rect.right || rect.top >= rect.bottom)
        return;
    SetDCBrushColor(mDC, colour & 0xFFFFFF);
    FillRect(mDC, &rect, static_cast<HBRUSH>(GetStockObject(DC_BRUSH)));
}

// --- Whole documents ------------------------------------------------------------------------------------------------

void C_DocumentPainter::Paint(C_DocumentLayout& layout, int32_t x, int32_t y, const RECT& clip)
{
    mClip = clip;
    mDocument = &layout.GetDocument();
    const auto Twips = [&](int32_t pixels) { return static_cast<int32_t>(pixels / mScale); };
    if (layout.GetView() != C_DocumentLayout::View::Pages) {
        const int32_t width = layout.GetFlow().GetWidth();
        if (const TextStory* header = layout.GetOuterStory(false)) {
            PaintStory(*mDocument, *header, width, x, y, &layout.GetContext());
            y += Pixels(layout.GetOuterHeight(false));
        }
        if (const TextStory* footer = layout.GetOuterStory(true)) {
            const int32_t top = layout.GetHeight() - layout.GetOuterHeight(false) - layout.GetOuterHeight(true);
            PaintStory(*mDocument, *footer, width, x, y + Pixels(top), &layout.GetContext());
        }
        mX = x;
        mY = y;
        mIsBody = true;
        const int32_t height = layout.GetFlow().GetHeight();
        mNumbers = &layout.GetContext();
        const int32_t from = Twips(clip.top - y);
        const int32_t to = Twips(clip.bottom - y);
        const int32_t reach = FindReach(layout.GetFlow(), from, to);
        PaintFlow(layout.GetFlow(), 0, 0, from - reach, to + reach);
        if (const auto& notes = layout.GetContext().notes; !notes.empty() && Twips(clip.bottom - y) > height)
            PaintNotes(layout, notes, x, y + Pixels(height), {});
        mNumbers = nullptr;
        return;
    }
    const std::vector<S_Page>& pages = layout.GetPages();
    const int32_t widest = layout.GetWidth();
    for (size_t index = 0; index < pages.size(); ++index) {
        const S_Page& page = pages[index];
        const int32_t top = y + Pixels(page.top);
        const int32_t bottom = top + Pixels(page.section->pageHeight);
        if (bottom + Pixels(C_DocumentLayout::kPageGap) < clip.top ||
            top - Pixels(C_DocumentLayout::kPageGap) > clip.bottom)
            continue;
        mX = x;
        mY = y;
        mClip = clip;
        const int32_t left = C_DocumentLayout::kPageGap;
        const int32_t right = left + page.section->pageWidth;
        const int32_t lower = page.top + page.section->pageHeight;
        Fill(0, page.top - C_DocumentLayout::kPageGap, widest, page.top, mOptions.gapColour);
        Fill(0, page.top, left, lower, mOptions.gapColour);
        Fill(right, page.top, widest, lower, mOptions.gapColour);
        Fill(0, lower, widest, lower + C_DocumentLayout::kPageGap, mOptions.gapColour);
        if (mOptions.paperBorder != kAutomaticColour) {
            SetDCBrushColor(mDC, mOptions.paperBorder);
            const RECT paper = {x + Pixels(left) - 1, top - 1, x + Pixels(right) + 1, bottom + 1};
            FrameRect(mDC, &paper, static_cast<HBRUSH>(GetStockObject(DC_BRUSH)));
        }
        PaintPage(layout, index, x + Pixels(left), top);
    }
}

void C_DocumentPainter::PaintPage(C_DocumentLayout& layout, size_t index, int32_t x, int32_t y)
{
    const RECT clip = mClip;
    mDocument = &layout.GetDocument();
    const S_Page& page = layout.GetPages()[index];
    const S_SectionFormat& section = *page.paper;
    if (mClip.left >= mClip.right)
        mClip = {x, y, x + Pixels(section.pageWidth), y + Pixels(section.pageHeight)};

    mX = x;
    mY = y;
    if (mDocument->pageColour != kAutomaticColour)
        Fill(0, 0, section.pageWidth, section.pageHeight, mDocument->pageColour);
    if (page.isBlank) {
        mClip = clip;
        return;
    }

    S_LayoutContext numbers;
    numbers.notes = layout.GetContext().notes;
    numbers.page = page.number;
    numbers.pageCount = static_cast<int32_t>(layout.GetPages().size());
    numbers.sectionPages = static_cast<int32_t>(std::ranges::count(layout.GetPages(), page.section, &S_Page::section));
    mNumbers = &numbers;

    const C_FlowLayout& flow = layout.GetFlow();
    const auto PaintPart = [&](const S_PagePart& part) {
        mX = x + Pixels(part.left);
        mY = y + Pixels(part.top) - Pixels(part.from);
        PaintPlacedObjects(flow, 0, 0, part.from, part.to, true);
        SaveDC(mDC);
        // Letters may reach a little beyond their line, but a row that is cut must end exactly there.
        IntersectClipRect(mDC, x, mY + Pixels(part.from) - 1, x + Pixels(section.pageWidth), mY + Pixels(part.to) + 2);
        PaintBlocks(flow, 0, 0, part.from, part.to);
        RestoreDC(mDC, -1);
        PaintPlacedObjects(flow, 0, 0, part.from, part.to, false);
    };
    // Headers, footers and borders are painted first, so that they lie behind the text, as a watermark does.
    const int32_t width = section.pageWidth - section.left - section.right;
    {
        S_LayoutContext around = numbers;
        around.paper = page.paper;
        around.pageTop = section.headerTop;
        mNumbers = &around;
        if (const TextStory* header = FindHeader(*mDocument, page, false))
            PaintStory(*mDocument, *header, width, x + Pixels(section.left), y + Pixels(section.headerTop), &around);
        if (const TextStory* footer = FindHeader(*mDocument, page, true)) {
            const int32_t height = S_StoryLayout(*mDocument, *footer, width, &around).flow.GetHeight();
            around.pageTop = section.pageHeight - section.footerBottom - height;
            PaintStory(*mDocument, *footer, width, x + Pixels(section.left),
                       y + Pixels(section.pageHeight - section.footerBottom - height), &around);
        }
    }
    mNumbers = &numbers;
    mX = x;
    mY = y;
    PaintPageBorders(section);
    const auto BottomOf = [](const S_PagePart& part) { return part.top + part.to - part.from; };
    for (size_t part = 1; part < page.parts.size(); ++part) {
        const S_PagePart& column = page.parts[part];
        const int32_t line = column.left - column.gapBefore / 2;
        if (column.hasLineBefore)
            Fill(line, column.top, line + static_cast<int32_t>(std::ceil(1 / mScale)),
                 std::max(BottomOf(column), BottomOf(page.parts[part - 1])), 0);
    }
    mIsBody = true;
    std::ranges::for_each(page.parts, PaintPart);
    mIsBody = false;
    std::ranges::for_each(page.repeatedRows, PaintPart);

    numbers.paper = page.paper;
    if (!page.notes.empty()) {
        std::vector<const S_TextObject*> notes;
        for (const auto& note : page.notes)
            notes.push_back(note.second);
        PaintNotes(layout, notes, x + Pixels(section.left),
                   y + Pixels(section.pageHeight - section.bottom - page.notesHeight), numbers);
    }
    mNumbers = nullptr;
    mClip = clip;
}

void C_DocumentPainter::PaintPageBorders(const S_SectionFormat& section)
{
    const S_Borders& borders = section.pageBorders;
    // The distance is that from the edge of the paper, or from the text.
    const auto At = [&](const S_Border& border, int32_t margin) {
        return section.bordersFromPaper ? border.distance : std::max(margin - border.distance - BorderWidth(border), 0);
    };
    const int32_t left = At(borders.left, section.left);
    const int32_t top = At(borders.top, section.top);
    const int32_t right = section.pageWidth - At(borders.right, section.right);
    const int32_t bottom = section.pageHeight - At(borders.bottom, section.bottom);
    PaintBorder(borders.left, left, top, left + BorderWidth(borders.left), bottom);
    PaintBorder(borders.top, left, top, right, top + BorderWidth(borders.top));
    PaintBorder(borders.right, right - BorderWidth(borders.right), top, right, bottom);
    PaintBorder(borders.bottom, left, bottom - BorderWidth(borders.bottom), right, bottom);
}

// Paints notes below a line, each with its number.
void C_DocumentPainter::PaintNotes(C_DocumentLayout& layout, std::span<const S_TextObject* const> notes, int32_t x,
                                   int32_t y, const S_LayoutContext& numbers)
{
    constexpr int32_t kLineWidth = 2880;
    mX = x;
    mY = y;
    Fill(0, 50, kLineWidth, 65, 0);
    int32_t top = kAboveNotes;
    S_LayoutContext context = numbers;
    for (const S_TextObject* note : notes) {
        context.note = layout.GetContext().GetNoteNumber(*note);
        const S_StoryLayout story(*mDocument, note->story, layout.GetFlow().GetWidth(), &context);
        mIsBody = false;
        mNumbers = &context;
        mX = x;
        mY = y + Pixels(top);
        PaintFlow(story.flow, 0, 0, 0, story.flow.GetHeight());
        top += story.flow.GetHeight();
    }
    mNumbers = nullptr;
}

void C_DocumentPainter::PaintStory(const C_TextDocument& document, const TextStory& story, int32_t width, int32_t x,
                                   int32_t y, const S_LayoutContext* numbers)
{
    const S_StoryLayout layout(document, story, width, numbers);
    mIsBody = false;
    mX = x;
    mY = y;
    PaintFlow(layout.flow, 0, 0, 0, layout.flow.GetHeight());
}

// --- Blocks ---------------------------------------------------------------------------------------------------------

void C_DocumentPainter::PaintFlow(const C_FlowLayout& flow, int32_t x, int32_t y, int32_t from, int32_t to)
{
    constexpr int32_t kAnywhere = 1 << 30;
    PaintPlacedObjects(flow, x, y, -kAnywhere, kAnywhere, true);
    PaintBlocks(flow, x, y, from, to);
    PaintPlacedObjects(flow, x, y, -kAnywhere, kAnywhere, false);
}

void C_DocumentPainter::PaintPlacedObjects(const C_FlowLayout& flow, int32_t x, int32_t y, int32_t from, int32_t to,
                                           bool isBehindText)
{
    for (const S_PlacedObject& placed : flow.GetPlacedObjects()) {
        const S_TextObject& object = placed.Get();
        const int32_t left = x + placed.x;
        const int32_t top = y + placed.y;
        const int32_t right = left + object.width;
        const int32_t bottom = top + object.height;
        if (object.place->isBehindText != isBehindText || placed.anchor < from || placed.anchor >= to ||
            mY + Pixels(top) >= mClip.bottom || mY + Pixels(bottom) <= mClip.top)
            continue;
        PaintObject(object, *placed.format, left, bottom, object.width);
        if (!mIsBody)
            continue;
        const TextPlace place = mDocument->GetStart(placed.paragraph) + placed.offset;
        if (!FindSelected(place, place + 1).IsEmpty())
            FrameSelected(left, top, right, bottom);
    }
}

S_TextRange C_DocumentPainter::FindSelected(TextPlace begin, TextPlace end) const
{
    const auto part = std::ranges::upper_bound(mOptions.selection, begin, {}, &S_TextRange::end);
    if (part == mOptions.selection.end())
        return {begin, begin};
    return {std::clamp(part->begin, begin, end), std::clamp(part->end, begin, end)};
}

void C_DocumentPainter::FrameSelected(int32_t left, int32_t top, int32_t right, int32_t bottom)
{
    const auto frame = static_cast<int32_t>(std::ceil(2 / mScale));
    Fill(left - frame, top - frame, right + frame, top, mOptions.selectionColour);
    Fill(left - frame, bottom, right + frame, bottom + frame, mOptions.selectionColour);
    Fill(left - frame, top, left, bottom, mOptions.selectionColour);
    Fill(right, top, right + frame, bottom, mOptions.selectionColour);
}

void C_DocumentPainter::PaintBlocks(const C_FlowLayout& flow, int32_t x, int32_t y, int32_t from, int32_t to)
{
    const std::vector<S_FlowBlock>& blocks = flow.GetBlocks();
    for (size_t index = flow.FindBlockAt(from - y); index < blocks.size() && blocks[index].top + y < to; ++index) {
        const S_FlowBlock& block = blocks[index];
        if (!block.text)
            PaintTable(block, x, y + block.top, from, to);
        else
            PaintParagraph(block, index ? &blocks[index - 1] : nullptr,
                           index + 1 < blocks.size() ? &blocks[index + 1] : nullptr, x, y + block.top + block.textTop,
                           from, to);
    }
}

void C_DocumentPainter::PaintTable(const S_FlowBlock& block, int32_t x, int32_t y, int32_t from, int32_t to)
{
    for (const S_RowLayout& row : block.rows) { // the backgrounds come first, since borders reach into the next cells
        if (y + row.top >= to)
            break;
        for (size_t index = 0; index < row.cells.size(); ++index) {
            const S_CellLayout& cell = row.cells[index];
            const COLORREF colour = row.format->cells[index].shading.GetColour();
            if (!cell.isHidden && colour != kAutomaticColour && y + row.top + cell.height > from)
                Fill(x + cell.left, y + row.top, x + cell.left + cell.width, y + row.top + cell.height, colour);
        }
    }
    for (const S_RowLayout& row : block.rows) {
        if (y + row.top >= to)
            break;
        const bool isSeen =
            std::ranges::any_of(row.cells, [&](const S_CellLayout& cell) { return y + row.top + cell.height > from; });
        if (!isSeen)
            continue;
        for (size_t index = 0; index < row.cells.size(); ++index) {
            const S_CellLayout& cell = row.cells[index];
            if (cell.isHidden)
                continue;
            if (mOptions.showsGrid)
                PaintGrid(block, row, index, x, y);
            PaintBorders(row, index, x, y + row.top);
            if (cell.origin.direction == S_TextObject::Across) {
                PaintFlow(*cell.content, x + cell.origin.x, y + row.top + cell.origin.y, from, to);
                continue;
            }
            const int32_t left = x + cell.left;
            const int32_t top = y + row.top;
            PaintTurned(cell.origin.direction, left, top, left + cell.width, top + cell.height,
                        [&](C_DocumentPainter& painter) {
                            const auto [along, below] = cell.origin.ToInside(
                                cell.origin.direction == S_TextObject::Up ? cell.left : cell.left + cell.width,
                                cell.origin.direction == S_TextObject::Up ? cell.height : 0);
                            painter.PaintFlow(*cell.content, -along, -below, 0, cell.width);
                        });
        }
    }
}

// Paints the edges of a cell at which neither it nor a neighbour has a border.
void C_DocumentPainter::PaintGrid(const S_FlowBlock& table, const S_RowLayout& row, size_t index, int32_t x, int32_t y)
{
    const S_CellLayout& cell = row.cells[index];
    const S_Borders& own = row.format->cells[index].borders;
    const int32_t right = cell.left + cell.width;
    const int32_t bottom = row.top + cell.height;
    const auto HasBorder = [&](const S_RowLayout& beside, S_Border S_Borders::*side) {
        for (size_t other = 0; other < beside.cells.size(); ++other) {
            const S_CellLayout& neighbour = beside.cells[other];
            if (beside.format->cells[other].borders.*side && neighbour.left + kSameEdge < right &&
                neighbour.left + neighbour.width - kSameEdge > cell.left)
                return true;
        }
        return false;
    };
    const std::span rows(&row, table.rows.data() + table.rows.size());
    const auto below = std::ranges::find_if(rows, [&](const S_RowLayout& next) { return next.top >= bottom; });
    const auto pixel = static_cast<int32_t>(std::ceil(1 / mScale));
    if (!own.top && (&row == &table.rows.front() || !HasBorder(*(&row - 1), &S_Borders::bottom)))
        Fill(x + cell.left, y + row.top, x + right, y + row.top + pixel, kGridColour);
    if (!own.bottom && (below == rows.end() || !HasBorder(*below, &S_Borders::top)))
        Fill(x + cell.left, y + bottom, x + right, y + bottom + pixel, kGridColour);
    if (!own.left && (index == 0 || !row.format->cells[index - 1].borders.right))
        Fill(x + cell.left, y + row.top, x + cell.left + pixel, y + bottom, kGridColour);
    if (!own.right && (index + 1 == row.cells.size() || !row.format->cells[index + 1].borders.left))
        Fill(x + right, y + row.top, x + right + pixel, y + bottom, kGridColour);
}

void C_DocumentPainter::PaintBorders(const S_RowLayout& row, size_t index, int32_t x, int32_t y)
{
    const S_CellLayout& cell = row.cells[index];
    const S_CellFormat& format = row.format->cells[index];
    const int32_t left = x + cell.left;
    const int32_t right = left + cell.width;
    const int32_t bottom = y + cell.height;
    const auto Around = [](const S_Border& border) { return BorderWidth(border) / 2; };
    PaintBorder(format.borders.top, left, y - Around(format.borders.top), right, y + Around(format.borders.top));
    PaintBorder(format.borders.bottom, left, bottom - Around(format.borders.bottom), right,
                bottom + Around(format.borders.bottom));
    PaintBorder(format.borders.left, left - Around(format.borders.left), y, left + Around(format.borders.left), bottom);
    PaintBorder(format.borders.right, right - Around(format.borders.right), y, right + Around(format.borders.right),
                bottom);
}

// Paints a border into the rectangle, which is as thick as the border. No border is thinner than a pixel.
void C_DocumentPainter::PaintBorder(const S_Border& border, int32_t left, int32_t top, int32_t right, int32_t bottom)
{
    if (!border)
        return;
    const COLORREF colour = border.colour == kAutomaticColour ? 0 : border.colour;
    const bool isFlat = right - left > bottom - top;
    const auto pixel = static_cast<int32_t>(std::ceil(1 / mScale));
    if (isFlat)
        bottom = std::max(bottom, top + pixel);
    else
        right = std::max(right, left + pixel);
    const auto Part = [&](int32_t from, int32_t to) {
        if (isFlat)
            Fill(from, top, to, bottom, colour);
        else
            Fill(left, from, right, to, colour);
    };
    const int32_t begin = isFlat ? left : top;
    const int32_t end = isFlat ? right : bottom;
    switch (border.style) {
    case BorderStyle::Dotted:
    case BorderStyle::Dashed: {
        const int32_t dash = std::max<int32_t>(border.width, pixel) * (border.style == BorderStyle::Dotted ? 1 : 4);
        for (int32_t place = begin; place < end; place += 2 * dash)
            Part(place, std::min(place + dash, end));
        break;
    }
    case BorderStyle::Double: {
        const int32_t third = std::max((isFlat ? bottom - top : right - left) / 3, pixel);
        if (isFlat) {
            Fill(left, top, right, top + third, colour);
            Fill(left, top + 2 * third, right, top + 3 * third, colour);
        } else {
            Fill(left, top, left + third, bottom, colour);
            Fill(left + 2 * third, top, left + 3 * third, bottom, colour);
        }
        break;
    }
    default: Part(begin, end);
    }
}

void C_DocumentPainter::PaintParagraph(const S_FlowBlock& block, const S_FlowBlock* before, const S_FlowBlock* after,
                                       int32_t x, int32_t y, int32_t from, int32_t to)
{
    mParagraph = block.first;
    const S_ParagraphLayout& text = *block.text;
    const S_ParagraphFormat& format = *text.paragraph->format;
    if (mOptions.onParagraph)
        mOptions.onParagraph(*text.paragraph);
    if (format.borders || format.shading.GetColour() != kAutomaticColour) {
        const bool joinsAbove = before && ShareFrame(block, *before);
        const bool joinsBelow = after && ShareFrame(block, *after);
        const int32_t left = x + std::min(format.left, format.left + format.first) - format.borders.left.distance;
        const int32_t right = x + text.GetWidthAt(std::max(from - y, 0)) - format.right + format.borders.right.distance;
        const int32_t top = joinsAbove ? y - block.textTop : y;
        const int32_t bottom = joinsBelow ? y - block.textTop + block.height : y + text.height;
        if (const COLORREF colour = format.shading.GetColour(); colour != kAutomaticColour)
            Fill(left, top, right, bottom, colour);
        if (!joinsAbove)
            PaintBorder(format.borders.top, left, top, right, top + BorderWidth(format.borders.top));
        else if (format.between)
            PaintBorder(format.between, left, top, right, top + BorderWidth(format.between));
        if (!joinsBelow)
            PaintBorder(format.borders.bottom, left, bottom - BorderWidth(format.borders.bottom), right, bottom);
        PaintBorder(format.borders.left, left - BorderWidth(format.borders.left), top, left, bottom);
        PaintBorder(format.borders.right, right, top, right + BorderWidth(format.borders.right), bottom);
    }
    for (const S_TextLine& line : text.lines) {
        if (y + line.top >= to)
            break;
        if (y + line.top + line.height <= from)
            continue;
        if (&line == &text.lines.front() && !text.number.empty()) {
            SelectObject(mDC, FindFont(*text.numberFormat));
            SetTextColor(mDC, text.numberFormat->colour == kAutomaticColour ? mOptions.textColour
                                                                            : text.numberFormat->colour);
            std::u16string number = GetShownText(text.number, *text.numberFormat);
            if (text.paragraph->format->rightToLeft)
                number = NumberFromRight(number);
            TextOut(mDC, mX + Pixels(x + text.numberLeft), mY + Pixels(y + line.top + line.ascent), number.data(),
                    static_cast<int>(number.size()));
        }
        PaintLine(text, line, x, y + line.top);
    }
}

// --- Lines ----------------------------------------------------------------------------------------------------------

void C_DocumentPainter::PaintLine(const S_ParagraphLayout& text, const S_TextLine& line, int32_t x, int32_t y)
{
    const S_Paragraph& paragraph = *text.paragraph;
    // The selected part, as offsets in the paragraph.
    int32_t selectedFrom = 0;
    int32_t selectedTo = 0;
    if (mIsBody && !mOptions.selection.empty()) {
        const TextPlace start = mDocument->GetStart(mParagraph);
        const S_TextRange selected = FindSelected(start, start + paragraph.GetLength());
        selectedFrom = selected.begin - start;
        selectedTo = selected.end - start;
    }
    const int32_t baseline = y + line.ascent;
    const auto PaintStretch = [&](const S_TextStretch& stretch) {
        int32_t left = x + stretch.left;
        if (stretch.runsLeft) {
            PaintLeftwards(text, line, stretch, left, y, std::max(selectedFrom, stretch.begin),
                           std::min(selectedTo, stretch.end));
            return;
        }
        for (int32_t begin = stretch.begin; begin < stretch.end;) {
            const size_t run = paragraph.FindRun(begin);
            const S_CharacterFormat& format = *paragraph.runs[run].format;
            int32_t end = std::min(paragraph.runs[run].end, stretch.end);
            const bool isSelected = begin >= selectedFrom && begin < selectedTo;
            if (begin < selectedFrom)
                end = std::min(end, std::max(selectedFrom, begin + 1));
            else if (isSelected)
                end = std::min(end, selectedTo);
            const int32_t width = text.GetTextWidth(begin, end);
            const COLORREF background = isSelected ? mOptions.selectionColour : BackgroundOf(format);
            if (background != kAutomaticColour)
                Fill(left, y, left + width, y + line.height, background);
            if (format.object && !format.object->place) {
                PaintObject(*format.object, format, left, baseline, width);
                if (isSelected && format.object->height > 0)
                    FrameSelected(left, baseline - format.object->height, left + width, baseline);
            } else if (!format.object && !(format.style & kHiddenText)) {
                PaintText(text, line, begin, end, format, left, baseline, isSelected);
            }
            if (format.border)
                PaintFrame(text, line, begin, end, left, left + width, baseline);
            left += width;
            begin = end;
        }
    };
    if (text.stretches.empty())
        PaintStretch({line.begin, line.end, line.left});
    else
        std::ranges::for_each(text.GetStretches(line), PaintStretch);
    const bool runsLeft = !text.stretches.empty() && paragraph.format->rightToLeft;
    constexpr int32_t kEndWidth = 80;
    const int32_t left = x + text.GetX(line, line.end) - (runsLeft ? kEndWidth : 0);
    const bool isLast = &line == &text.lines.back();
    if (isLast && selectedTo == paragraph.GetLength() && selectedFrom < selectedTo)
        Fill(left, y, left + kEndWidth, y + line.height, mOptions.selectionColour);
    if (mOptions.showsMarks && isLast && mIsBody) {
        SelectObject(mDC, FindFont(*paragraph.endFormat));
        SetTextColor(mDC, 0xA08060);
        const char16_t* mark = paragraph.end == ParagraphEnd::Cell ? u"\u00A4" : u"\u00B6";
        TextOut(mDC, mX + Pixels(left), mY + Pixels(baseline), mark, 1);
    }
    if (mOptions.findMistakes && mIsBody) {
        for (const auto& [from, to] : mOptions.findMistakes(paragraph)) {
            if (to <= line.begin || from >= line.end)
                continue;
            const auto first = text.GetEdges(line, std::max(from, line.begin));
            const auto last = text.GetEdges(line, std::min(to, line.end) - 1);
            const int32_t begin = mX + Pixels(x + std::min(first.first, last.first));
            const int32_t end = mX + Pixels(x + std::max(first.second, last.second));
            const int32_t top = mY + Pixels(baseline) + 1;
            for (int32_t pixel = begin; pixel < end; ++pixel)
                SetPixelV(mDC, pixel, top + std::abs((pixel & 3) - 2), kMistakeColour);
        }
    }
}

COLORREF C_DocumentPainter::BackgroundOf(const S_CharacterFormat& format) const
{
    const bool isMarked = format.style & kProtectedText && mOptions.protectedBackground != kAutomaticColour;
    return isMarked ? mOptions.protectedBackground : format.background;
}

// Joined letters keep their shape and place when only some are selected: the whole text is painted again, clipped to
// the selected part.
void C_DocumentPainter::PaintLeftwards(const S_ParagraphLayout& text, const S_TextLine& line,
                                       const S_TextStretch& stretch, int32_t x, int32_t y, int32_t selectedFrom,
                                       int32_t selectedTo)
{
    const S_CharacterFormat& format = *text.paragraph->GetFormat(stretch.begin);
    const int32_t right = x + stretch.width;
    if (const COLORREF background = BackgroundOf(format); background != kAutomaticColour)
        Fill(x, y, right, y + line.height, background);
    const std::u16string_view letters =
        std::u16string_view(text.paragraph->text)
            .substr(static_cast<size_t>(stretch.begin), static_cast<size_t>(stretch.end - stretch.begin));
    const bool hasOnlySigns = std::ranges::none_of(letters, [](char16_t letter) { return letter >= 0x590; });
    const auto Paint = [&](bool isSelected) {
        if (format.style & kHiddenText)
            return;
        if (hasOnlySigns) // signs alone would be drawn from left to right
            PaintSignsLeftwards(text, stretch, format, x, y + line.ascent, isSelected);
        else
            PaintText(text, line, stretch.begin, stretch.end, format, x, y + line.ascent, isSelected);
    };
    Paint(false);
    if (selectedFrom >= selectedTo)
        return;
    const auto PlaceOf = [&](int32_t offset) { return right - text.GetTextWidth(stretch.begin, offset); };
    const int32_t first = PlaceOf(selectedTo);
    const int32_t last = PlaceOf(selectedFrom);
    Fill(first, y, last, y + line.height, mOptions.selectionColour);
    SaveDC(mDC);
    IntersectClipRect(mDC, mX + Pixels(first), mY + Pixels(y), mX + Pixels(last), mY + Pixels(y + line.height));
    Paint(true);
    RestoreDC(mDC, -1);
}

void C_DocumentPainter::PaintSignsLeftwards(const S_ParagraphLayout& text, const S_TextStretch& stretch,
                                            const S_CharacterFormat& format, int32_t x, int32_t baseline,
                                            bool isSelected)
{
    const std::u16string signs = SignsFromRight(
        std::u16string_view(text.paragraph->text)
            .substr(static_cast<size_t>(stretch.begin), static_cast<size_t>(stretch.end - stretch.begin)));
    const AdvancesPtr widths = text.GetAdvances();
    std::vector<int> advances;
    int32_t reached = x;
    for (int32_t place = stretch.end; place-- > stretch.begin;) {
        const int32_t next = reached + (*widths)[static_cast<size_t>(place)];
        advances.push_back(Pixels(next) - Pixels(reached));
        reached = next;
    }
    SelectObject(mDC, FindFont(format));
    SetTextColor(mDC, ColourOf(format, isSelected));
    ExtTextOut(mDC, mX + Pixels(x), mY + Pixels(baseline - MeasureFont(format).raised), 0, nullptr, signs.data(),
               static_cast<UINT>(signs.size()), advances.data());
}

void C_DocumentPainter::PaintText(const S_ParagraphLayout& text, const S_TextLine& line, int32_t begin, int32_t end,
                                  const S_CharacterFormat& format, int32_t x, int32_t baseline, bool isSelected)
{
    const auto IsLow = [&](char16_t character) { return IsLowCapital(character, format); };
    if (std::ranges::any_of(std::u16string_view(text.paragraph->text)
                                .substr(static_cast<size_t>(begin), static_cast<size_t>(end - begin)),
                            IsLow))
        return PaintSmallCapitals(text, line, begin, end, format, x, baseline, isSelected);
    const S_FontMeasures font = MeasureFont(format);
    SelectObject(mDC, FindFont(format));
    const COLORREF colour = ColourOf(format, isSelected);
    SetTextColor(mDC, colour);
    const int32_t y = mY + Pixels(baseline - font.raised);

    std::u16string shown = GetShownText(
        std::u16string_view(text.paragraph->text).substr(static_cast<size_t>(begin), static_cast<size_t>(end - begin)),
        format);
    if (end == line.end && !shown.empty() && text.paragraph->text[static_cast<size_t>(end) - 1] == 0xAD)
        shown.back() = u'-';
    if (end == line.end && line.hyphenWidth > 0)
        TextOut(mDC, mX + Pixels(x + text.GetTextWidth(begin, end)), y, u"-", 1);
    // The text is painted in parts that end with a tab, so that each part begins exactly where the tab leads.
    const AdvancesPtr widths = text.GetAdvances();
    const auto own = std::span(*widths).subspan(static_cast<size_t>(begin), static_cast<size_t>(end - begin));
    std::vector<int> advances;
    int32_t left = x;
    for (size_t place = 0; place < shown.size();) {
        const size_t stop = std::min(shown.find_first_of(u"\t\u000B\u000C\u000E", place), shown.size());
        if (stop > place) {
            const auto part = std::u16string_view(shown).substr(place, stop - place);
            advances.clear();
            int32_t reached = left;
            for (size_t index = place; index < stop; ++index) {
                const int32_t next = reached + own[index];
                advances.push_back(Pixels(next) - Pixels(reached));
                reached = next;
            }
            const bool isShaped = InUse(font.typeface).Shape(part) != nullptr;
            ExtTextOut(mDC, mX + Pixels(left), y, 0, nullptr, part.data(), static_cast<UINT>(part.size()),
                       isShaped ? nullptr : advances.data());
            if (HasOwnUnderline(format)) {
                int32_t wordLeft = left;
                int32_t letter = left;
                for (size_t index = place; index < stop; ++index) {
                    if (format.underline == UnderlineStyle::Words && part[index - place] == u' ') {
                        PaintUnderline(format, wordLeft, letter, baseline, colour);
                        wordLeft = letter + own[index];
                    }
                    letter += own[index];
                }
                PaintUnderline(format, wordLeft, reached, baseline, colour);
            }
            left = reached;
        }
        if (stop < shown.size()) {
            const int32_t width = own[stop];
            if (shown[stop] == u'\t') {
                const uint32_t style = StyleOf(format);
                const int whole = Pixels(left + width) - Pixels(left);
                if (HasOwnUnderline(format) && format.underline != UnderlineStyle::Words)
                    PaintUnderline(format, left, left + width, baseline, colour);
                else if (style & (kUnderlined | kStruckOut)) // an underlined tab is a line to write on
                    ExtTextOut(mDC, mX + Pixels(left), y, 0, nullptr, u" ", 1, &whole);
                const int32_t place = left - x + text.GetX(line, begin); // from the edge of the text
                const auto tab = std::ranges::find_if(text.paragraph->format->tabs, [=](const S_TabStop& stop) {
                    return stop.place > place && stop.kind != S_TabStop::Bar;
                });
                if (tab != text.paragraph->format->tabs.end() && tab->leader) {
                    const int32_t step = std::max(InUse(font.typeface).Width(tab->leader) * font.size / 1000, 20);
                    for (int32_t dot = (left / step + 1) * step; dot + step <= left + width; dot += step)
                        TextOut(mDC, mX + Pixels(dot), y, &tab->leader, 1);
                }
                if (mOptions.showsMarks)
                    TextOut(mDC, mX + Pixels(left + width / 3), y, u"\u2192", 1);
            }
            left += width;
        }
        place = stop + 1;
    }
}

COLORREF C_DocumentPainter::ColourOf(const S_CharacterFormat& format, bool isSelected) const
{
    if (isSelected)
        return mOptions.selectedTextColour;
    if (format.inserted || format.deleted)
        return kChangeColour;
    if (format.field && !format.field->GetLinkTarget().empty() && mOptions.linkColour != kAutomaticColour)
        return mOptions.linkColour;
    return format.colour == kAutomaticColour ? mOptions.textColour : format.colour;
}

// Paints small capitals: letters of two heights above one underline.
void C_DocumentPainter::PaintSmallCapitals(const S_ParagraphLayout& text, const S_TextLine& line, int32_t begin,
                                           int32_t end, const S_CharacterFormat& format, int32_t x, int32_t baseline,
                                           bool isSelected)
{
    S_CharacterFormat high = format;
    high.style = (format.style & ~(kSmallCapitals | kUnderlined | kDoubleUnderlined)) | kCapitals;
    high.inserted = nullptr;
    S_CharacterFormat low = high;
    low.size = format.size * kLowCapitals / 100;
    high.colour = low.colour = ColourOf(format, false);
    const std::u16string& characters = text.paragraph->text;
    const int32_t left = x;
    while (begin < end) {
        const bool isLow = IsLowCapital(characters[static_cast<size_t>(begin)], format);
        int32_t next = begin;
        while (next < end && IsLowCapital(characters[static_cast<size_t>(next)], format) == isLow)
            ++next;
        const int32_t width = text.GetTextWidth(begin, next);
        PaintText(text, line, begin, next, isLow ? low : high, x, baseline, isSelected);
        x += width;
        begin = next;
    }
    if (format.GetSeenStyle() & (kUnderlined | kDoubleUnderlined))
        PaintUnderline(format, left, x, baseline, ColourOf(format, isSelected));
}

void C_DocumentPainter::PaintUnderline(const S_CharacterFormat& format, int32_t left, int32_t right, int32_t baseline,
                                       COLORREF colour)
{
    // The lengths of lines and gaps, in thicknesses of the line.
    static constexpr std::array<int32_t, 6> kPatterns[] = {{},    {}, {1, 1}, {4, 2}, {4, 2, 1, 2}, {4, 2, 1, 2, 1, 2},
                                                           {8, 3}};
    constexpr int kThickOnes = static_cast<int>(UnderlineStyle::Thick);
    const int32_t size = MeasureFont(format).size;
    int style = static_cast<int>(format.underline);
    const bool isThick = style >= kThickOnes;
    const int32_t thick = std::max({size / (isThick ? 10 : 20), 10, static_cast<int32_t>(std::ceil(1 / mScale))});
    const int32_t top = baseline + size / 12;
    if (format.underlineColour != kAutomaticColour)
        colour = format.underlineColour;
    if (format.style & kDoubleUnderlined) {
        Fill(left, top, right, top + thick, colour);
        Fill(left, top + 2 * thick, right, top + 3 * thick, colour);
        return;
    }
    if (isThick) // the thick styles repeat the patterns of some thin ones
        style = std::array{0, 2, 3, static_cast<int>(UnderlineStyle::Wavy)}[static_cast<size_t>(style - kThickOnes)];
    if (style == static_cast<int>(UnderlineStyle::Wavy) || style == static_cast<int>(UnderlineStyle::DoubleWavy)) {
        PaintWave(left, right, top, thick, colour);
        if (style == static_cast<int>(UnderlineStyle::DoubleWavy))
            PaintWave(left, right, top + 2 * thick, thick, colour);
        return;
    }
    const std::array<int32_t, 6>& pattern = kPatterns[style];
    if (pattern[0] == 0)
        return Fill(left, top, right, top + thick, colour);
    for (size_t part = 0; left < right; part = part + 2 < pattern.size() && pattern[part + 2] ? part + 2 : 0) {
        Fill(left, top, std::min(left + pattern[part] * thick, right), top + thick, colour);
        left += (pattern[part] + pattern[part + 1]) * thick;
    }
}

void C_DocumentPainter::PaintWave(int32_t left, int32_t right, int32_t top, int32_t thick, COLORREF colour)
{
    const auto pixel = std::max(static_cast<int32_t>(1 / mScale), 1);
    const int32_t height = std::max(2 * thick, 2 * pixel);
    for (int32_t x = left; x < right; x += pixel) {
        const int32_t y = top + std::abs(x % (2 * height) - height);
        Fill(x, y, x + pixel, y + thick, colour);
    }
}

// Paints the border around letters. Neighbours with the same border stand in one frame, even if they look different
// otherwise.
void C_DocumentPainter::PaintFrame(const S_ParagraphLayout& text, const S_TextLine& line, int32_t begin, int32_t end,
                                   int32_t left, int32_t right, int32_t baseline)
{
    const S_CharacterFormat& format = *text.paragraph->GetFormat(begin);
    const S_FontMeasures font = MeasureFont(format);
    const int32_t width = BorderWidth(format.border);
    const int32_t top = baseline - font.ascent - font.raised;
    const int32_t bottom = baseline + font.descent - font.raised;
    PaintBorder(format.border, left, top, right, top + width);
    PaintBorder(format.border, left, bottom - width, right, bottom);
    if (begin == line.begin || text.paragraph->GetFormat(begin - 1)->border != format.border)
        PaintBorder(format.border, left, top, left + width, bottom);
    if (end == line.end || text.paragraph->GetFormat(end)->border != format.border)
        PaintBorder(format.border, right - width, top, right, bottom);
}

uint32_t C_DocumentPainter::StyleOf(const S_CharacterFormat& format) const
{
    if (mOptions.linkStyle < 0 || !format.field || format.field->GetLinkTarget().empty())
        return format.GetSeenStyle();
    constexpr uint32_t kOfLinks = kUnderlined | kBold | kItalic | kStruckOut;
    return (format.style & ~uint32_t{kUnderlined}) | (static_cast<uint32_t>(mOptions.linkStyle) & kOfLinks);
}

LOGFONT C_DocumentPainter::DescribeFont(const S_CharacterFormat& format) const
{
    LOGFONT description;
    const S_FontMeasures font = MeasureFont(format);
    description.lfHeight = -std::max(Pixels(font.size), 1);
    if (format.scale != 100)
        description.lfWidth = std::max(Pixels(font.letterWidth * format.scale / 100), 1);
    const uint32_t style = StyleOf(format);
    description.lfWeight = style & kBold ? FW_BOLD : FW_NORMAL;
    description.lfItalic = (style & kItalic) != 0;
    description.lfUnderline = (style & kUnderlined) != 0 && !HasOwnUnderline(format);
    description.lfStrikeOut = (style & kStruckOut) != 0;
    std::copy_n(format.face.begin(), std::min(format.face.size(), std::size(description.lfFaceName) - 1),
                description.lfFaceName);
    return description;
}

HFONT C_DocumentPainter::FindFont(const S_CharacterFormat& format)
{
    // The key is an address, which a temporary format may share with an earlier one, so the formats are compared as
    // well.
    std::pair<CharacterFormatPtr, GdiObjectOwner>& font = mFonts[&format];
    if (!font.second || (font.first && !(*font.first == format))) {
        const LOGFONT description = DescribeFont(format);
        font.second = GdiObjectOwner(CreateFontIndirect(&description));
        font.first = std::make_shared<const S_CharacterFormat>(format);
    }
    return static_cast<HFONT>(font.second.Get());
}

// --- Shapes ---------------------------------------------------------------------------------------------------------

namespace {

GdiObjectOwner PenOf(const S_TextObject& shape, int32_t width)
{
    const int style = shape.lineStyle == S_TextObject::NoLine   ? PS_NULL
                      : shape.lineStyle == S_TextObject::Dotted ? PS_DOT
                                                                : PS_SOLID;
    return GdiObjectOwner(
        CreatePen(style, std::max(width, 1), shape.lineColour == kAutomaticColour ? 0 : shape.lineColour & 0xFFFFFF));
}

GdiObjectOwner BrushOf(COLORREF colour)
{
    return GdiObjectOwner(colour == kAutomaticColour ? GetStockObject(NULL_BRUSH)
                                                     : CreateSolidBrush(colour & 0xFFFFFF));
}

} // namespace

void C_DocumentPainter::PaintShape(const S_TextObject& shape, int32_t left, int32_t top, int32_t right, int32_t bottom)
{
    if (shape.outline || shape.shape == S_TextObject::Ellipse)
        PaintOutline(shape, left, top, right, bottom);
    else if (shape.fill != kAutomaticColour && shape.shape != S_TextObject::Line)
        Fill(left, top, right, bottom, shape.fill);
    if (shape.outline && IsStretchedText(shape.outline->type) && shape.outline->degrees != 0)
        PaintTurnedCaption(shape, left, top, right, bottom);
    else if (!shape.story.empty())
        PaintBoxText(shape, left, top, right, bottom);
    if (shape.lineStyle == S_TextObject::NoLine || shape.outline || shape.shape == S_TextObject::Ellipse)
        return;
    const auto pixel = static_cast<int32_t>(std::ceil(1 / mScale));
    const int32_t width = std::max(shape.lineWidth, pixel);
    S_Border border;
    border.style = shape.lineStyle == S_TextObject::Dotted ? BorderStyle::Dotted : BorderStyle::Single;
    border.width = static_cast<int16_t>(std::min(width, 10000));
    border.colour = shape.lineColour;
    if (shape.shape != S_TextObject::Line) {
        PaintBorder(border, left, top, right, top + width);
        PaintBorder(border, left, bottom - width, right, bottom);
        PaintBorder(border, left, top, left + width, bottom);
        PaintBorder(border, right - width, top, right, bottom);
    } else if (bottom - top <= 2 * width) {
        PaintBorder(border, left, bottom - width, right, bottom);
    } else if (right - left <= 2 * width) {
        PaintBorder(border, left, top, left + width, bottom);
    } else {
        PaintOutline(shape, left, top, right, bottom);
    }
}

void C_DocumentPainter::PaintOutline(const S_TextObject& shape, int32_t left, int32_t top, int32_t right,
                                     int32_t bottom)
{
    S_ShapeOutline simple;
    constexpr int32_t kEllipse = 3, kLine = 20;
    simple.type = shape.shape == S_TextObject::Ellipse ? kEllipse : kLine;
    const GdiObjectOwner pen = PenOf(shape, Pixels(shape.lineWidth));
    const GdiObjectOwner headPen = PenOf(shape, 1);
    const GdiObjectOwner brush = BrushOf(shape.fill);
    const GdiObjectOwner headBrush = BrushOf(shape.lineColour == kAutomaticColour ? 0 : shape.lineColour);
    SaveDC(mDC);
    for (const S_OutlinePart& part :
         FindOutline(shape.outline ? *shape.outline : simple, right - left, bottom - top, shape.lineWidth)) {
        std::vector<POINT> points;
        for (const S_OutlinePoint& point : part.points)
            points.push_back({mX + static_cast<int32_t>(std::lround((left + point.x) * mScale)),
                              mY + static_cast<int32_t>(std::lround((top + point.y) * mScale))});
        SelectObject(mDC, part.isArrowHead ? headPen.Get() : pen.Get());
        SelectObject(mDC, part.isArrowHead ? headBrush.Get() : brush.Get());
        if (part.isClosed)
            Polygon(mDC, points.data(), static_cast<int>(points.size()));
        else
            Polyline(mDC, points.data(), static_cast<int>(points.size()));
    }
    RestoreDC(mDC, -1);
}

// Paints the lines of a caption, turned around the middle of the shape.
void C_DocumentPainter::PaintTurnedCaption(const S_TextObject& shape, int32_t left, int32_t top, int32_t right,
                                           int32_t bottom)
{
    if (shape.story.empty() || shape.story[0]->text.empty())
        return;
    const std::u16string& text = shape.story[0]->text;
    const S_CharacterFormat& look = *shape.story[0]->GetFormat(0);
    const S_FontMeasures font = MeasureFont(look);
    LOGFONT description = DescribeFont(look);
    description.lfEscapement = description.lfOrientation =
        static_cast<LONG>(std::lround(-shape.outline->degrees * 10)) % 3600;
    const GdiObjectOwner turned(CreateFontIndirect(&description));
    SaveDC(mDC);
    SelectObject(mDC, turned.Get());
    SetTextColor(mDC, ColourOf(look, false));
    const double angle = shape.outline->degrees * std::numbers::pi / 180;
    const int32_t height = font.ascent + font.descent;
    int32_t below = font.ascent - height * (1 + static_cast<int32_t>(std::ranges::count(text, kLineBreak))) / 2;
    for (size_t begin = 0; begin <= text.size(); below += height) {
        const size_t end = std::min(text.find(kLineBreak, begin), text.size());
        const std::u16string line = GetShownText(std::u16string_view(text).substr(begin, end - begin), look);
        std::vector<int32_t> advances(line.size());
        MeasureAdvances(line, look, font, advances.data());
        const int32_t along = -std::accumulate(advances.begin(), advances.end(), 0) / 2;
        const double x = (left + right) / 2 + along * std::cos(angle) - below * std::sin(angle);
        const double y = (top + bottom) / 2 + along * std::sin(angle) + below * std::cos(angle);
        TextOut(mDC, mX + static_cast<int32_t>(std::lround(x * mScale)),
                mY + static_cast<int32_t>(std::lround(y * mScale)), line.data(), static_cast<int>(line.size()));
        begin = end + 1;
    }
    RestoreDC(mDC, -1);
}

namespace {

// Returns the distance between a box's text and one of its borders, which a file may state.
int32_t FindDistance(const S_TextObject& box, const std::string& property, int32_t usual)
{
    constexpr int32_t kEmuOfTwip = 635, kMost = 7200;
    const std::string begin = "{\\sn " + property + "}{\\sv ";
    const size_t place = box.properties.find(begin);
    return place == std::string::npos
               ? usual
               : std::clamp(std::atoi(box.properties.c_str() + place + begin.size()) / kEmuOfTwip, 0, kMost);
}

} // namespace

void C_DocumentPainter::PaintBoxText(const S_TextObject& box, int32_t left, int32_t top, int32_t right, int32_t bottom)
{
    const bool isUpright = box.direction != S_TextObject::Across;
    int32_t beside = FindDistance(box, "dxTextLeft", kBesideBoxText);
    int32_t behind = FindDistance(box, "dxTextRight", kBesideBoxText);
    int32_t above = FindDistance(box, "dyTextTop", kBesideBoxText / 2);
    int32_t below = FindDistance(box, "dyTextBottom", kBesideBoxText / 2);
    const auto LayOut = [&] {
        const int32_t length = isUpright ? bottom - top : right - left;
        return std::make_unique<S_StoryLayout>(*mDocument, box.story, std::max(length - beside - behind, 100));
    };
    std::unique_ptr<S_StoryLayout> inner;
    // Such a shape has no room for letters in its corners.
    if (box.outline && !isUpright && !IsStretchedText(box.outline->type)) {
        beside += (right - left) / 7;
        behind += (right - left) / 7;
        above += (bottom - top) / 7;
        below += (bottom - top) / 7;
        inner = LayOut();
        if (inner->flow.GetHeight() > bottom - top - above - below) { // a small shape needs all of its room
            beside = behind = above = below = 0;
            inner.reset();
        }
    }
    if (!inner)
        inner = LayOut();
    const bool wasBody = std::exchange(mIsBody, false);
    if (isUpright) {
        PaintTurned(box.direction, left, top, right, bottom, [&](C_DocumentPainter& painter) {
            painter.PaintFlow(inner->flow, beside, above, 0, right - left);
        });
    } else {
        const int32_t rest = std::max(bottom - top - above - below - inner->flow.GetHeight(), 0);
        const int32_t gap = box.textPlace == S_CellFormat::Top      ? 0
                            : box.textPlace == S_CellFormat::Middle ? rest / 2
                                                                    : rest;
        PaintFlow(inner->flow, left + beside, top + above + gap, top, bottom);
    }
    mIsBody = wasBody;
}

// Upright text is painted like other text, onto a copy of the background that is turned before and turned back after.
void C_DocumentPainter::PaintTurned(S_TextObject::TextDirection direction, int32_t left, int32_t top, int32_t right,
                                    int32_t bottom, const std::function<void(C_DocumentPainter&)>& paint)
{
    const int32_t width = Pixels(bottom) - Pixels(top);
    const int32_t height = Pixels(right) - Pixels(left);
    const RECT place = {mX + Pixels(left), mY + Pixels(top), mX + Pixels(right), mY + Pixels(bottom)};
    constexpr int32_t kMost = 4000;
    if (width <= 0 || height <= 0 || width > kMost || height > kMost || place.left >= mClip.right ||
        place.top >= mClip.bottom || place.right <= mClip.left || place.bottom <= mClip.top)
        return;
    const PixelBitmap upright(height, width);
    const PixelBitmap level(width, height);
    if (!level.pixels || !upright.pixels)
        return;
    const bool isDown = direction == S_TextObject::Down;
    const auto ForEachPixel = [&](const auto& copy) {
        for (int32_t y = 0; y < height; ++y) {
            for (int32_t x = 0; x < width; ++x) {
                const int32_t column = isDown ? height - 1 - y : y;
                const int32_t row = isDown ? x : width - 1 - x;
                copy(level.pixels[y * width + x], upright.pixels[row * height + column]);
            }
        }
    };
    const BitmapDC uprightDC(upright.Get());
    BitBlt(uprightDC.Get(), 0, 0, height, width, mDC, place.left, place.top, SRCCOPY);
    ForEachPixel([](uint32_t& own, uint32_t turned) { own = turned; });
    {
        const BitmapDC dc(level.Get());
        C_DocumentPainter painter(dc.Get(), mScale * 1440, mOptions);
        painter.mClip = {0, 0, width, height};
        painter.mDocument = mDocument;
        painter.mNumbers = mNumbers;
        painter.mIsBody = mIsBody;
        paint(painter);
    }
    ForEachPixel([](uint32_t own, uint32_t& turned) { turned = own; });
    BitBlt(mDC, place.left, place.top, height, width, uprightDC.Get(), 0, 0, SRCCOPY);
}

// --- Objects --------------------------------------------------------------------------------------------------------

void C_DocumentPainter::PaintObject(const S_TextObject& object, const S_CharacterFormat& format, int32_t x,
                                    int32_t baseline, int32_t width)
{
    S_LayoutContext none;
    none.document = mDocument;
    const std::u16string shown = (mNumbers ? *mNumbers : none).GetObjectText(object);
    if (!shown.empty()) {
        SelectObject(mDC, FindFont(format));
        SetTextColor(mDC, format.colour == kAutomaticColour ? mOptions.textColour : format.colour);
        TextOut(mDC, mX + Pixels(x), mY + Pixels(baseline - MeasureFont(format).raised), shown.data(),
                static_cast<int>(shown.size()));
        return;
    }
    if (!object.place) {
        const S_FontMeasures font = MeasureFont(format);
        baseline += object.GetDepth(font.ascent) - font.raised;
    }
    const int32_t top = baseline - object.height;
    const RECT rect = {mX + Pixels(x), mY + Pixels(top), mX + Pixels(x + width), mY + Pixels(baseline)};
    if (object.kind == S_TextObject::Shape) {
        PaintShape(object, x, top, x + width, baseline);
        return;
    }
    RECT seen;
    if (!IntersectRect(&seen, &rect, &mClip) || DrawPicture(mDC, rect, object))
        return;
    // A picture that can't be drawn is shown as a frame with its description.
    FrameRect(mDC, &rect, static_cast<HBRUSH>(GetStockObject(GRAY_BRUSH)));
    if (object.description.empty())
        return;
    SelectObject(mDC, FindFont(format));
    SetTextColor(mDC, 0x808080);
    const UINT alignment = SetTextAlign(mDC, TA_LEFT | TA_TOP);
    RECT inner = {rect.left + 2, rect.top + 1, rect.right - 2, rect.bottom - 1};
    DrawText(mDC, object.description.data(), static_cast<int>(object.description.size()), &inner,
             DT_WORDBREAK | DT_NOPREFIX);
    SetTextAlign(mDC, alignment);
}

} // namespace client
