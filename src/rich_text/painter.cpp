/*
 * Draws a laid-out rich text document onto a Windows device context, either as one continuous flow
 * or as sheets of paper with headers, footers, borders and notes. Layout positions are in twips,
 * while the origin mX, mY and the clip rectangle are in pixels. Paint picks the view, and the
 * visible stretch of the flow ends up in PaintFlow or PaintPart, which paint placed objects behind
 * the text, then the blocks, then the objects in front. The origin, mIsBody and mNumbers are
 * shared state that nested calls overwrite, so callers set them again after painting a header or
 * footer.
 */
#include "rich_text/painter.h"

#include "base/process/client_settings.h"
#include "platform/draw/text.h"

#include <algorithm>
#include <cmath>

namespace client {

// A client setting wins where there is one; kNoColour and -1 mean there is none. Otherwise a
// document that is not a web page gets underlined blue links (a COLORREF keeps blue in its high
// byte, so 0xFF0000 is blue), and a web page keeps the values already in the options. Colour and
// style are decided separately.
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

// An inch has 1440 twips, so mScale is pixels per twip: at 96 dpi it is 1/15, and 720 twips become
// 48 pixels.
C_DocumentPainter::C_DocumentPainter(HDC dc, double dpi, const S_PaintOptions& options)
    : mDC(dc)
    , mScale(dpi / 1440)
    , mOptions(options)
{
    SaveDC(dc);
    SetBkMode(dc, TRANSPARENT);
    // With TA_BASELINE, the y passed when drawing text is that of the baseline, not of the top of
    // the letters.
    SetTextAlign(dc, TA_LEFT | TA_BASELINE);
}

C_DocumentPainter::~C_DocumentPainter()
{
    // -1 restores the state saved last, so each SaveDC made while painting needs its own
    // RestoreDC, or the caller would not get back the state saved in the constructor.
    RestoreDC(mDC, -1);
}

int32_t C_DocumentPainter::Pixels(int32_t twips) const
{
    // Sums must be rounded once if they are to match: at 96 dpi 22 twips give 1 pixel, so two of
    // them give 2, but 44 twips give 3.
    return static_cast<int32_t>(std::lround(twips * mScale));
}

void C_DocumentPainter::Fill(int32_t left, int32_t top, int32_t right, int32_t bottom, COLORREF colour)
{
    // The edges are rounded, not the width and height, so two rectangles that share an edge in
    // twips meet without a gap or an overlap.
    RECT rect = {mX + Pixels(left), mY + Pixels(top), mX + Pixels(right), mY + Pixels(bottom)};
    rect.left = std::max(rect.left, mClip.left);
    rect.top = std::max(rect.top, mClip.top);
    rect.right = std::min(rect.right, mClip.right);
    rect.bottom = std::min(rect.bottom, mClip.bottom);
    if (rect.left >= rect.right || rect.top >= rect.bottom)
        return;
    // The mask clears the byte above the three colour channels. The stock brush takes its colour
    // from the device context, so no brush has to be created or deleted.
    SetDCBrushColor(mDC, colour & 0xFFFFFF);
    FillRect(mDC, &rect, static_cast<HBRUSH>(GetStockObject(DC_BRUSH)));
}

// --- Whole documents ------------------------------------------------------------------------------------------------

namespace {

// Returns how far letters around a part of the text may reach into it.
int32_t FindReach(const C_FlowLayout& flow, int32_t from, int32_t to)
{
    constexpr int32_t kUsual = 20, kHighest = 1440;
    const std::vector<S_FlowBlock>& blocks = flow.GetBlocks();
    // The search covers an inch more on both sides, because a paragraph that lies outside the
    // range may be the one whose letters reach into it. One such paragraph is enough to widen the
    // whole range to be painted.
    for (size_t index = flow.FindBlockAt(from - kHighest); index < blocks.size() && blocks[index].top < to + kHighest;
         ++index)
        if (blocks[index].text && blocks[index].text->paragraph->format->MayHaveLowLines())
            return kHighest;
    return kUsual;
}

} // namespace

void C_DocumentPainter::Paint(C_DocumentLayout& layout, int32_t x, int32_t y, const RECT& clip)
{
    mClip = clip;
    mDocument = &layout.GetDocument();
    if (layout.GetView() == C_DocumentLayout::View::Pages)
        PaintPages(layout, x, y);
    else
        PaintWithoutPages(layout, x, y);
}

void C_DocumentPainter::PaintWithoutPages(C_DocumentLayout& layout, int32_t x, int32_t y)
{
    const int32_t width = layout.GetFlow().GetWidth();
    if (const TextStory* header = layout.GetOuterStory(false)) {
        PaintStory(*mDocument, *header, width, x, y, &layout.GetContext());
        y += Pixels(layout.GetOuterHeight(false));
    }
    if (const TextStory* footer = layout.GetOuterStory(true)) {
        // y has already moved down past the header, so the header's height is taken off as well.
        // With a total of 10000, a header of 600 and a footer of 400, top is 9000 below the new y,
        // which is 9600 from the start of the document.
        const int32_t top = layout.GetHeight() - layout.GetOuterHeight(false) - layout.GetOuterHeight(true);
        PaintStory(*mDocument, *footer, width, x, y + Pixels(top), &layout.GetContext());
    }
    // PaintStory has moved the origin and cleared mIsBody, so these are set only after the header
    // and footer.
    mX = x;
    mY = y;
    mIsBody = true;
    mNumbers = &layout.GetContext();
    // The clip is turned back from pixels into twips of the flow, to choose the blocks to paint;
    // the reach then widens that range.
    const auto from = static_cast<int32_t>((mClip.top - y) / mScale);
    const auto to = static_cast<int32_t>((mClip.bottom - y) / mScale);
    const int32_t reach = FindReach(layout.GetFlow(), from, to);
    PaintFlow(layout.GetFlow(), 0, 0, from - reach, to + reach);
    const int32_t height = layout.GetFlow().GetHeight();
    if (const auto& notes = layout.GetContext().notes; !notes.empty() && to > height)
        PaintNotes(layout, notes, x, y + Pixels(height), {});
    mNumbers = nullptr;
}

// --- Pages ----------------------------------------------------------------------------------------------------------

void C_DocumentPainter::PaintPages(C_DocumentLayout& layout, int32_t x, int32_t y)
{
    const std::vector<S_Page>& pages = layout.GetPages();
    const int32_t widest = layout.GetWidth();
    const int32_t gap = Pixels(C_DocumentLayout::kPageGap);
    for (size_t index = 0; index < pages.size(); ++index) {
        const S_Page& page = pages[index];
        const int32_t top = y + Pixels(page.top);
        const int32_t bottom = top + Pixels(page.section->pageHeight);
        // The gap counts as part of the page here, since the strips above and below it are painted
        // along with it.
        if (bottom + gap < mClip.top || top - gap > mClip.bottom)
            continue;
        // PaintPage moves the origin to the corner of its page, but PaintAroundPage measures from
        // the corner of the whole document, so the origin is set again for each page.
        mX = x;
        mY = y;
        PaintAroundPage(page, widest);
        PaintPage(layout, index, x + Pixels(C_DocumentLayout::kPageGap), top);
    }
}

void C_DocumentPainter::PaintAroundPage(const S_Page& page, int32_t widest)
{
    const int32_t left = C_DocumentLayout::kPageGap;
    const int32_t right = left + page.section->pageWidth;
    const int32_t lower = page.top + page.section->pageHeight;
    Fill(0, page.top - C_DocumentLayout::kPageGap, widest, page.top, mOptions.gapColour);
    Fill(0, page.top, left, lower, mOptions.gapColour);
    Fill(right, page.top, widest, lower, mOptions.gapColour);
    Fill(0, lower, widest, lower + C_DocumentLayout::kPageGap, mOptions.gapColour);
    if (mOptions.paperBorder == kAutomaticColour)
        return;
    SetDCBrushColor(mDC, mOptions.paperBorder);
    // FrameRect draws inside its rectangle, so one more pixel on each side puts the line just
    // outside the paper. It comes after the strips, which would otherwise cover it.
    const int32_t top = mY + Pixels(page.top);
    const RECT paper = {mX + Pixels(left) - 1, top - 1, mX + Pixels(right) + 1,
                        top + Pixels(page.section->pageHeight) + 1};
    FrameRect(mDC, &paper, static_cast<HBRUSH>(GetStockObject(DC_BRUSH)));
}

void C_DocumentPainter::PaintPage(C_DocumentLayout& layout, size_t index, int32_t x, int32_t y)
{
    const RECT clip = mClip;
    mDocument = &layout.GetDocument();
    const S_Page& page = layout.GetPages()[index];
    const S_SectionFormat& section = *page.paper;
    // A clip without width stands for the whole page. The old clip is put back at the end, so that
    // a later page is not limited to the area of this one.
    if (mClip.left >= mClip.right)
        mClip = {x, y, x + Pixels(section.pageWidth), y + Pixels(section.pageHeight)};
    mX = x;
    mY = y;
    if (mDocument->pageColour != kAutomaticColour)
        Fill(0, 0, section.pageWidth, section.pageHeight, mDocument->pageColour);
    // A blank page still gets its colour, but no headers, borders or text.
    if (!page.isBlank)
        PaintPageContent(layout, page, x, y);
    mClip = clip;
}

void C_DocumentPainter::PaintPageContent(C_DocumentLayout& layout, const S_Page& page, int32_t x, int32_t y)
{
    const S_SectionFormat& section = *page.paper;
    S_LayoutContext numbers;
    numbers.notes = layout.GetContext().notes;
    numbers.page = page.number;
    numbers.pageCount = static_cast<int32_t>(layout.GetPages().size());
    numbers.sectionPages = static_cast<int32_t>(std::ranges::count(layout.GetPages(), page.section, &S_Page::section));

    // Headers, footers and borders are painted first, so that they lie behind the text, as a watermark does.
    PaintHeaders(page, x, y, numbers);
    // This must follow PaintHeaders, which leaves mNumbers pointing to its own copy, gone once it
    // returns.
    mNumbers = &numbers;
    mX = x;
    mY = y;
    PaintPageBorders(section);
    PaintLinesBetweenColumns(page);

    mIsBody = true;
    for (const S_PagePart& part : page.parts)
        PaintPart(layout.GetFlow(), part, section.pageWidth, x, y);
    // Repeated rows show text that has its place elsewhere in the flow, so selected objects in
    // them get no frame.
    mIsBody = false;
    for (const S_PagePart& part : page.repeatedRows)
        PaintPart(layout.GetFlow(), part, section.pageWidth, x, y);

    numbers.paper = page.paper;
    if (!page.notes.empty()) {
        std::vector<const S_TextObject*> notes;
        for (const auto& note : page.notes)
            notes.push_back(note.second);
        // Notes end at the bottom margin: with a page height of 15840, a margin of 1440 and notes
        // 600 high, they start at 13800.
        PaintNotes(layout, notes, x + Pixels(section.left),
                   y + Pixels(section.pageHeight - section.bottom - page.notesHeight), numbers);
    }
    // numbers is local, so the pointer must not outlive this call.
    mNumbers = nullptr;
}

// numbers is taken by value, so the paper and top set here do not reach the caller's context.
void C_DocumentPainter::PaintHeaders(const S_Page& page, int32_t x, int32_t y, S_LayoutContext numbers)
{
    const S_SectionFormat& section = *page.paper;
    const int32_t width = section.pageWidth - section.left - section.right;
    numbers.paper = page.paper;
    mNumbers = &numbers;
    const auto PaintAt = [&](const TextStory& story, int32_t top) {
        numbers.pageTop = top;
        PaintStory(*mDocument, story, width, x + Pixels(section.left), y + Pixels(top), &numbers);
    };
    numbers.pageTop = section.headerTop;
    if (const TextStory* header = FindHeader(*mDocument, page, false))
        PaintAt(*header, section.headerTop);
    if (const TextStory* footer = FindHeader(*mDocument, page, true)) {
        // The footer is placed by its lower edge, so it is laid out once to learn its height and
        // again by PaintStory. With a height of 300 and a distance of 720 on a page of 15840, it
        // starts at 14820.
        const int32_t height = S_StoryLayout(*mDocument, *footer, width, &numbers).flow.GetHeight();
        PaintAt(*footer, section.pageHeight - section.footerBottom - height);
    }
}

void C_DocumentPainter::PaintPageBorders(const S_SectionFormat& section)
{
    const S_Borders& borders = section.pageBorders;
    // The distance is that from the edge of the paper, or from the text.
    const auto At = [&](const S_Border& border, int32_t margin) {
        // This gives the outer edge of the border. With a margin of 1440, a distance of 480 and a
        // width of 30, it is 930, so the inner edge at 960 is 480 from the text. A border that
        // would leave the paper is held at its edge.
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

void C_DocumentPainter::PaintLinesBetweenColumns(const S_Page& page)
{
    const auto BottomOf = [](const S_PagePart& part) { return part.top + part.to - part.from; };
    // Starts at 1, as each part is compared with the one before it. The line stands in the middle
    // of the gap, reaches down to the lower end of the two, and is at least one pixel wide: 15
    // twips at 96 dpi.
    for (size_t part = 1; part < page.parts.size(); ++part) {
        const S_PagePart& column = page.parts[part];
        const int32_t line = column.left - column.gapBefore / 2;
        if (column.hasLineBefore)
            Fill(line, column.top, line + static_cast<int32_t>(std::ceil(1 / mScale)),
                 std::max(BottomOf(column), BottomOf(page.parts[part - 1])), 0);
    }
}

// Paints a part of the text where it stands on the page, whose corner is at x, y.
void C_DocumentPainter::PaintPart(const C_FlowLayout& flow, const S_PagePart& part, int32_t pageWidth, int32_t x,
                                  int32_t y)
{
    mX = x + Pixels(part.left);
    // The origin is moved up so that flow position part.from lands at part.top. At 96 dpi, a part
    // from 14400 with its top at 1440 gives y + 96 - 960, and a block at 14400 is then drawn at y
    // + 96.
    mY = y + Pixels(part.top) - Pixels(part.from);
    // Placed objects are painted outside the clip region set below, so they may extend beyond the
    // part that holds their anchor.
    PaintPlacedObjects(flow, 0, 0, part.from, part.to, true);
    SaveDC(mDC);
    // Letters may reach a little beyond their line, but a row that is cut must end exactly there.
    IntersectClipRect(mDC, x, mY + Pixels(part.from) - 1, x + Pixels(pageWidth), mY + Pixels(part.to) + 2);
    PaintBlocks(flow, 0, 0, part.from, part.to);
    RestoreDC(mDC, -1);
    PaintPlacedObjects(flow, 0, 0, part.from, part.to, false);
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
        // The number is set before the note is laid out, so layout and painting work with the same
        // context.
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
    // The story is laid out anew on each call. The origin and mIsBody are not put back afterwards.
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
    // An object may stand far from its anchor, so the anchor is not limited here; the clip test
    // leaves out what is not visible.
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
        // The range is half-open, so an object anchored exactly where one part ends and the next
        // begins is painted with the next one only.
        if (object.place->isBehindText != isBehindText || placed.anchor < from || placed.anchor >= to ||
            mY + Pixels(top) >= mClip.bottom || mY + Pixels(bottom) <= mClip.top)
            continue;
        PaintObject(object, *placed.format, left, bottom, object.width);
        if (!mIsBody)
            continue;
        // An object takes up one place in the text, so it counts as selected when that place is.
        const TextPlace place = mDocument->GetStart(placed.paragraph) + placed.offset;
        if (!FindSelected(place, place + 1).IsEmpty())
            FrameSelected(left, top, right, bottom);
    }
}

void C_DocumentPainter::PaintBlocks(const C_FlowLayout& flow, int32_t x, int32_t y, int32_t from, int32_t to)
{
    const std::vector<S_FlowBlock>& blocks = flow.GetBlocks();
    // FindBlockAt takes a position within the flow, so y is taken off first. The loop relies on
    // blocks being ordered by their top.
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

// Returns the first selected stretch between begin and end, or an empty range. The selection must
// be sorted and must not overlap. With 5-10 and 20-30 selected, asking for 8-25 gives 8-10; asking
// again from 10 gives 20-25. For 12-15 the range found is 20-30, which is clamped to the empty
// 15-15.
S_TextRange C_DocumentPainter::FindSelected(TextPlace begin, TextPlace end) const
{
    const auto part = std::ranges::upper_bound(mOptions.selection, begin, {}, &S_TextRange::end);
    if (part == mOptions.selection.end())
        return {begin, begin};
    return {std::clamp(part->begin, begin, end), std::clamp(part->end, begin, end)};
}

void C_DocumentPainter::FrameSelected(int32_t left, int32_t top, int32_t right, int32_t bottom)
{
    // Two pixels in twips, rounded up: 30 at 96 dpi. The frame lies outside the object, and the
    // upper and lower strips include the corners.
    const auto frame = static_cast<int32_t>(std::ceil(2 / mScale));
    Fill(left - frame, top - frame, right + frame, top, mOptions.selectionColour);
    Fill(left - frame, bottom, right + frame, bottom + frame, mOptions.selectionColour);
    Fill(left - frame, top, left, bottom, mOptions.selectionColour);
    Fill(right, top, right + frame, bottom, mOptions.selectionColour);
}

} // namespace client
