// The layout of a whole document, and the way from places in it to places on the screen and back.
#include "rich_text/layout.h"

#include <algorithm>
#include <limits>
#include <tuple>

namespace client {

// Along counts in the direction of writing, below across the lines. With Up, writing runs towards
// smaller y and further lines stack to the right; with Down, it runs towards larger y and they
// stack to the left. For an origin at 100, 500 with Up, along 30 and below 10 give 110, 470.
std::pair<int32_t, int32_t> S_TextOrigin::ToOutside(int32_t along, int32_t below) const
{
    switch (direction) {
    case S_TextObject::Up: return {x + below, y - along};
    case S_TextObject::Down: return {x - below, y + along};
    case S_TextObject::Across: break;
    }
    return {x + along, y + below};
}

// The exact inverse of ToOutside, so the two switches must be changed together: with the same
// origin at 100, 500 and Up, the place 110, 470 gives 30, 10 again.
std::pair<int32_t, int32_t> S_TextOrigin::ToInside(int32_t outerX, int32_t outerY) const
{
    switch (direction) {
    case S_TextObject::Up: return {y - outerY, outerX - x};
    case S_TextObject::Down: return {outerY - y, x - outerX};
    case S_TextObject::Across: break;
    }
    return {outerX - x, outerY - y};
}

namespace {

// Converts a place found in a cell into one of the text around the table.
S_PlacedText FromOutside(S_PlacedText found, const S_CellLayout& cell, int32_t rowTop)
{
    // The origin of a cell counts from the top of its row, so a copy is moved down by the row
    // before it is used.
    S_TextOrigin outer = cell.origin;
    outer.y += rowTop;
    std::tie(found.origin.x, found.origin.y) = outer.ToOutside(found.origin.x, found.origin.y);
    // An upright cell leaves the direction found further inside as it is, so text in a turned cell
    // of an inner table stays turned.
    if (outer.direction != S_TextObject::Across)
        found.origin.direction = outer.direction;
    return found;
}

// Walks along the lines until enough are seen, and remembers where the last one began.
struct S_LineCounter
{
    // Counts down across all levels of nested tables. If the lines run out before it reaches zero,
    // the place of the last line seen remains; if it starts at zero or below, the place stays at
    // the very beginning.
    int32_t missing;
    size_t paragraph = 0;
    int32_t begin = 0;

    void Count(const C_FlowLayout& flow)
    {
        for (const S_FlowBlock& block : flow.GetBlocks()) {
            if (missing <= 0)
                return;
            if (block.text) {
                const std::vector<S_TextLine>& lines = block.text->lines;
                // With 5 missing, a text of 3 lines leaves 2; in a following text of 4 lines, seen
                // is 2 and begin comes from its second line. The index below needs at least one
                // line in each text.
                const int32_t seen = std::min(missing, static_cast<int32_t>(lines.size()));
                missing -= seen;
                paragraph = block.first;
                begin = lines[static_cast<size_t>(seen - 1)].begin;
            }
            for (const S_RowLayout& row : block.rows) {
                for (const S_CellLayout& cell : row.cells) {
                    // Cells are walked row by row, and hidden ones add no lines.
                    if (!cell.isHidden && missing > 0)
                        Count(*cell.content);
                }
            }
        }
    }
};

} // namespace

// Goes down through rows and cells until a block with text is reached; on the way back, each cell
// converts the origin into that of the text around it. The result names the first paragraph of the
// block, which may not be the one asked for, so callers compare the two. Without any text to
// return, the result is empty.
S_PlacedText FindText(const C_FlowLayout& flow, size_t paragraph)
{
    if (flow.GetBlocks().empty())
        return {};
    const S_FlowBlock& block = flow.GetBlocks()[flow.FindBlock(paragraph)];
    if (block.text)
        return {block.text.get(), block.first, {0, block.top + block.textTop}};
    for (const S_RowLayout& row : block.rows) {
        // The end of a row counts from the block and is still part of the row: with a block at 10
        // and an end of 4, paragraph 14 is in this row and 15 is looked for in the next.
        if (paragraph > block.first + row.end)
            continue;
        for (const S_CellLayout& cell : row.cells) {
            const std::vector<S_FlowBlock>& blocks = cell.content->GetBlocks();
            const bool isLast = &cell == &row.cells.back();
            // The last cell also takes paragraphs of the row that lie behind the content of all
            // cells, such as the one that ends the row.
            if (isLast || paragraph < blocks.back().first + blocks.back().count)
                return FromOutside(FindText(*cell.content, paragraph), cell, block.top + row.top);
        }
    }
    return {};
}

// Works like FindText, but settles for the nearest row and cell when the place is beside or below
// them. So a click outside the text still finds a paragraph.
S_PlacedText FindTextAt(const C_FlowLayout& flow, int32_t x, int32_t y)
{
    if (flow.GetBlocks().empty())
        return {};
    const S_FlowBlock& block = flow.GetBlocks()[flow.FindBlockAt(y)];
    if (block.text)
        return {block.text.get(), block.first, {0, block.top + block.textTop}};
    const int32_t inTable = y - block.top;
    for (const S_RowLayout& row : block.rows) {
        // A row from 200 with a height of 100 takes 299 but not 300. The last row takes all that
        // is below it.
        if (inTable >= row.top + row.height && &row != &block.rows.back())
            continue;
        const S_CellLayout* nearest = nullptr;
        for (const S_CellLayout& cell : row.cells) {
            // Ends with the last visible cell that begins at or left of x, or with the first
            // visible one if x is left of them all.
            if (!cell.isHidden && (!nearest || x >= cell.left))
                nearest = &cell;
        }
        if (!nearest) // a row may consist of cells that reach down from above
            nearest = &row.cells.front();
        // The cell counts from its row, so the place is made relative to that first. In a turned
        // cell, along comes from y and below from x.
        const auto [along, below] = nearest->origin.ToInside(x, inTable - row.top);
        return FromOutside(FindTextAt(*nearest->content, along, below), *nearest, block.top + row.top);
    }
    return {};
}

void C_DocumentLayout::SetView(View view, int32_t windowWidth, bool fitsWindow)
{
    // Has to be taken before the members are set, as it is compared with what they give
    // afterwards.
    const auto former = GetLineWidths();
    mView = view;
    mWindowWidth = windowWidth;
    // Fitting counts in the continuous view alone; in the others the wish is dropped, not
    // remembered.
    mFitsWindow = fitsWindow && view == View::Continuous;
    if (GetLineWidths() != former) // if nothing has changed, each line stays as long as it was
        ChangedAll();
}

// A noted change is dropped too, because the full layout that follows covers it.
void C_DocumentLayout::ChangedAll()
{
    mIsLaidOut = false;
    mChange.reset();
    mAreColumnsFitted = false;
    mPages.clear();
}

namespace {

// Lower limit for the line width in GetColumnWidth and GetFlowWidth, so that a tiny window cannot
// squeeze the text.
constexpr int32_t kNarrowestPage = 500;

} // namespace

// The widest column decides, and narrower ones are left to FitColumns. With a widest column of
// 9000, a window of 8000 gives 8000 if the text is fitted and 9000 if not; a fitted window of 300
// gives 500.
int32_t C_DocumentLayout::GetColumnWidth(const S_SectionFormat& section) const
{
    const std::vector<S_TextColumn> columns = section.GetColumns();
    const int32_t width = std::ranges::max_element(columns, {}, &S_TextColumn::width)->width;
    return std::max(mFitsWindow ? std::min(width, mWindowWidth) : width, kNarrowestPage);
}

int32_t C_DocumentLayout::GetFlowWidth() const
{
    return mView == View::Window ? std::max(mWindowWidth, kNarrowestPage) : GetColumnWidth(*mDocument.GetSection(0));
}

// A section is stored in the paragraph that ends it, so each pair holds that index and the width
// up to there. Sections ending at paragraphs 4 and 9 of 20 give entries for 4, 9 and 20, the last
// one from lastSection. A document with one section gives none and relies on GetFlowWidth.
std::vector<std::pair<size_t, int32_t>> C_DocumentLayout::FindWidths() const
{
    std::vector<std::pair<size_t, int32_t>> widths;
    if (mView == View::Window)
        return widths;
    const TextStory& story = mDocument.GetParagraphs();
    for (size_t index = 0; index < story.size(); ++index) {
        if (story[index]->section)
            widths.emplace_back(index, GetColumnWidth(*story[index]->section));
    }
    if (!widths.empty())
        widths.emplace_back(story.size(), GetColumnWidth(*mDocument.lastSection));
    return widths;
}

// Changes are only noted when they happen and are worked off here at the next query, so several of
// them in a row cost one layout.
void C_DocumentLayout::LayOut()
{
    // The change is taken out before it is worked off. LayOutChange may give up and clear
    // mIsLaidOut, and then the full layout below follows.
    if (mChange)
        LayOutChange(*std::exchange(mChange, std::nullopt));
    if (mIsLaidOut) {
        FitColumns();
        return;
    }
    mContext.columnEdges.clear();
    mContext.widths = FindWidths();
    mContext.paper = mView == View::Pages ? mDocument.GetSection(0) : nullptr;
    mContext.pageTop = mContext.paper ? mContext.paper->top : 0;
    // Lists and notes are counted before the flow is laid out, because their numbers stand in the
    // text and influence its lines.
    mContext.CountLists(mDocument.GetParagraphs());
    mContext.CountNotes(mDocument.GetParagraphs());
    // A negative height means unknown and makes GetNotesHeight measure again.
    mNotesHeight = -1;
    mFlow.LayOut(mContext, mDocument.GetParagraphs(), 0, mDocument.GetParagraphs().size(), 0, GetFlowWidth(), mEnough);
    mIsLaidOut = true;
    FitColumns();
}

// Text is laid out as wide as the widest column of its section. Where a narrower one begins is known only when those
// before it are full, so they are filled one by one.
void C_DocumentLayout::FitColumns()
{
    // The flag is set at once, so this runs once after each change, whatever the view.
    if (std::exchange(mAreColumnsFitted, true) || mView != View::Pages)
        return;
    const TextStory& story = mDocument.GetParagraphs();
    const auto HasShares = [](const SectionFormatPtr& section) { return section && !section->columnShares.empty(); };
    // Without shares, the columns of a section need no fitting, and the pages are left for
    // GetPages to make.
    if (!HasShares(mDocument.lastSection) &&
        std::ranges::none_of(story, [&](const ParagraphPtr& paragraph) { return HasShares(paragraph->section); }))
        return;
    constexpr int32_t kFar = 1'000'000;
    constexpr size_t kMostColumns = 60; // columns behind these are all as narrow as the narrowest
    std::vector<S_Gap>& edges = mContext.columnEdges;
    edges.clear();
    mFlow.FlowAround(mContext, story);
    mPages = Paginate(mDocument, mFlow);
    // Walks by index, since mPages is built anew inside the loop and may get more or fewer pages.
    // The round in which count reaches kMostColumns is the last.
    for (size_t page = 0, column = 0, count = 0; page < mPages.size() && count <= kMostColumns; ++count) {
        // A copy, because the last round changes the width, which must not reach the page.
        S_PagePart part = mPages[page].parts[column];
        const bool isLast = count == kMostColumns;
        if (isLast)
            part.width = std::ranges::min(mPages[page].section->GetColumns(), {}, &S_TextColumn::width).width;
        // The gap before this part was opened with a whole page height, as its end was unknown.
        // Now it is cut: a gap from 0 to 15000 ends at 12000 if this part begins there.
        const bool endsEdge = !edges.empty() && edges.back().bottom > part.from;
        if (endsEdge)
            edges.back().bottom = part.from;
        const bool isNarrow = part.width < GetColumnWidth(*mPages[page].section);
        // The gap closes off what lies beyond the width of the narrow column. In the last round it
        // has no end, so all the text behind gets the narrowest width.
        if (isNarrow)
            edges.push_back(
                {part.width, part.from, kFar,
                 isLast ? std::numeric_limits<int32_t>::max() : part.from + mPages[page].section->pageHeight, true});
        // A gap that was opened or cut moves the text behind it, so the next part must be read
        // from new pages.
        if (isNarrow || endsEdge) {
            mFlow.FlowAround(mContext, story);
            mPages = Paginate(mDocument, mFlow);
        }
        // The new pages may be fewer than before, so the index is tested again before it is used.
        if (page < mPages.size() && ++column >= mPages[page].parts.size()) {
            column = 0;
            ++page;
        }
    }
}

void C_DocumentLayout::Changed(size_t first, size_t removed, size_t added)
{
    // A full layout is due anyway and will see the new text.
    if (!mIsLaidOut)
        return;
    mPages.clear();
    mAreColumnsFitted = false;
    if (!mChange) {
        mChange = {first, removed, added};
        return;
    }
    // Both changes are merged into one range. If 2 paragraphs from 5 on became 3, and then 2 from
    // 7 on become 1, begin is 5 and end is 9. That gives 9 - 5 - 3 + 2 = 3 removed, counted in the
    // text last laid out, and 9 - 5 - 2 + 1 = 3 added, counted in the present one.
    const size_t begin = std::min(first, mChange->first);
    // The end of the part that has changed, as it was before this change.
    const size_t end = std::max(first + removed, mChange->first + mChange->added);
    mChange = {begin, end - begin - mChange->added + mChange->removed, end - begin - removed + added};
}

namespace {

bool HasNotes(const S_Paragraph& paragraph)
{
    return std::ranges::any_of(paragraph.runs, [](const S_TextRun& run) {
        return run.format->object && run.format->object->kind == S_TextObject::Footnote;
    });
}

} // namespace

// Lays out the changed paragraphs, then those whose numbers have changed as a result. If line
// widths differ, it hands over to the full layout through ChangedAll.
void C_DocumentLayout::LayOutChange(const S_Change& change)
{
    const auto [first, removed, added] = change;
    // Only the widths are compared, not the paragraphs where sections end, as these shift with
    // each paragraph added or removed. The new indexes are taken over below.
    if (auto widths = FindWidths();
        widths.size() != mContext.widths.size() || GetFlowWidth() != mFlow.GetWidth() ||
        !std::ranges::equal(widths, mContext.widths, {}, &std::pair<size_t, int32_t>::second,
                            &std::pair<size_t, int32_t>::second)) {
        ChangedAll();
        return;
    } else {
        mContext.widths = std::move(widths);
    }
    // Saved before CountLists fills in the new numbers, to compare the two afterwards.
    std::vector<std::u16string> before = std::move(mContext.numbers);
    const TextStory& story = mDocument.GetParagraphs();
    const auto CountNumberedNotes = [this] {
        // A note with a sign of its own takes no number, so it does not move the others.
        return std::ranges::count_if(mContext.notes, [](const S_TextObject* note) { return note->sign.empty(); });
    };
    const auto notesBefore = CountNumberedNotes();
    mContext.CountLists(story);
    mContext.CountNotes(story);
    const bool haveNotesMoved = CountNumberedNotes() != notesBefore;
    mNotesHeight = -1;
    // Comes before the second update, which relies on the flow having the same paragraphs as the
    // story.
    mFlow.Update(mContext, story, first, removed, added);
    // The numbers of lists and notes behind the change may be others now. A text that was pasted may have brought lists
    // to which paragraphs before it belong, too.
    size_t begin = 0;
    size_t end = story.size();
    const auto At = [](const std::vector<std::u16string>& numbers, size_t index) {
        return index < numbers.size() ? std::u16string_view(numbers[index]) : std::u16string_view();
    };
    // Paragraphs inside the change have just been laid out and count as the same. Those behind it
    // are compared with their former index: with 2 removed and 3 added, paragraph 10 was 9 before.
    const auto IsSame = [&, first = first, removed = removed, added = added](size_t index) {
        const bool isBehind = index >= first + added;
        return (index >= first && !isBehind) ||
               (At(before, isBehind ? index + removed - added : index) == At(mContext.numbers, index) &&
                !(haveNotesMoved && isBehind && HasNotes(*story[index])));
    };
    // Trims unchanged paragraphs from both ends. What remains is updated as one range, even if
    // some in the middle are the same.
    while (begin < end && IsSame(begin))
        ++begin;
    while (begin < end && IsSame(end - 1))
        --end;
    if (begin < end)
        mFlow.Update(mContext, story, begin, end - begin, end - begin);
}

const C_FlowLayout& C_DocumentLayout::GetFlow()
{
    LayOut();
    return mFlow;
}

const std::vector<S_Page>& C_DocumentLayout::GetPages()
{
    LayOut();
    // No pages means they are out of date; FitColumns may have made them already during LayOut.
    if (mPages.empty())
        mPages = Paginate(mDocument, mFlow);
    return mPages;
}

const TextStory* C_DocumentLayout::GetOuterStory(bool isFooter) const
{
    // In the page view, headers belong to the single pages. The other views show one header above
    // the whole text, from the first section, and one footer below it, from the last.
    if (mView == View::Pages || !mShowsHeaders)
        return nullptr;
    const S_SectionFormat& section = isFooter ? *mDocument.lastSection : *mDocument.GetSection(0);
    const HeaderKind kind = section.hasTitlePage && !isFooter ? kFirstHeader : kHeader;
    // The footer of a kind directly follows its header in the array. The pointer may be null and
    // does not own the story.
    return section.headers[kind + (isFooter ? 1 : 0)].get();
}

int32_t C_DocumentLayout::GetOuterHeight(bool isFooter) const
{
    const TextStory* story = GetOuterStory(isFooter);
    return story ? S_StoryLayout(mDocument, *story, GetFlowWidth()).flow.GetHeight() : 0;
}

int32_t C_DocumentLayout::GetWidth()
{
    if (mView != View::Pages)
        return GetFlow().GetWidth();
    int32_t widest = 0;
    for (const S_Page& page : GetPages())
        widest = std::max(widest, page.section->pageWidth);
    return widest + 2 * kPageGap;
}

int32_t C_DocumentLayout::GetTableEdge()
{
    int32_t edge = 0;
    if (mView == View::Pages)
        return edge;
    for (const S_FlowBlock& block : GetFlow().GetBlocks()) {
        // The last cell of a row reaches furthest to the right. Tables inside cells are not looked
        // at.
        for (const S_RowLayout& row : block.rows)
            edge = std::max(edge, row.cells.back().left + row.cells.back().width);
    }
    return edge;
}

int32_t C_DocumentLayout::GetHeight()
{
    if (mView != View::Pages) {
        int32_t bottom = GetFlow().GetHeight();
        // Beyond this limit the exact height is not needed, so the costlier parts below are left
        // out.
        if (bottom > mEnough)
            return bottom;
        // GetNotesHeight does not lay out by itself; it relies on GetFlow having been called
        // above.
        bottom += GetNotesHeight();
        // A placed object may reach below the text and the notes.
        for (const S_PlacedObject& placed : mFlow.GetPlacedObjects())
            bottom = std::max(bottom, placed.y + placed.Get().height);
        return bottom + GetOuterHeight(false) + GetOuterHeight(true);
    }
    const S_Page& last = GetPages().back();
    return last.top + last.section->pageHeight + kPageGap;
}

// Takes over the settings but no finished layout, so the other one is laid out at its first query.
// The limit must be set before that, as it is handed to the flow there.
C_DocumentLayout C_DocumentLayout::InWindow(int32_t windowWidth, int32_t enough) const
{
    C_DocumentLayout other(mDocument);
    other.SetHyphenator(mContext.hyphenator);
    other.SetDecimalSeparator(mContext.decimalSeparator);
    other.ShowHeaders(mShowsHeaders);
    other.SetView(mView, windowWidth, mFitsWindow);
    other.mEnough = enough;
    return other;
}

int32_t C_DocumentLayout::GetNotesHeight()
{
    if (mNotesHeight < 0) {
        mNotesHeight = mContext.notes.empty() ? 0 : kAboveNotes;
        for (const S_TextObject* note : mContext.notes)
            mNotesHeight += S_StoryLayout(mDocument, note->story, mFlow.GetWidth()).flow.GetHeight();
    }
    return mNotesHeight;
}

C_DocumentLayout::S_Caret C_DocumentLayout::GetCaret(TextPlace place)
{
    LayOut();
    // The end of the last paragraph counts as a place, so the last valid one is the length minus
    // one.
    place = std::clamp(place, 0, mDocument.GetLength() - 1);
    const size_t paragraph = mDocument.FindParagraph(place);
    const S_PlacedText found = FindText(mFlow, paragraph);
    if (!found.text)
        return {};
    // If another paragraph stands in for this one, the caret goes to the end of that text.
    const int32_t offset = found.paragraph == paragraph ? place - mDocument.GetStart(paragraph)
                                                        : static_cast<int32_t>(found.text->paragraph->text.size());
    const S_TextLine& line = found.text->lines[found.text->FindLine(offset)];
    const auto [x, y] = found.origin.ToOutside(found.text->GetX(line, offset), line.top);
    S_Caret caret{x, y, line.height};
    if (found.origin.direction != S_TextObject::Across) {
        constexpr int32_t kThickness = 15;
        // In turned text the caret lies on its side, as wide as the line is high. With Down, the
        // line extends to the left of x: at 900 with a line height of 240, the box begins at 660.
        caret = {found.origin.direction == S_TextObject::Up ? x : x - line.height, y, kThickness, line.height};
    }
    ToShown(caret.x, caret.y);
    return caret;
}

// Turns a place in the flow into one on the screen, the reverse of FindPart in the page view. For
// a part from 12000 with top 1400 on a page at 16000, a y of 12500 becomes 16000 + 1400 + 500 =
// 17900.
void C_DocumentLayout::ToShown(int32_t& x, int32_t& y)
{
    if (mView != View::Pages) {
        y += GetOuterHeight(false);
        return;
    }
    for (const S_Page& page : GetPages()) {
        for (const S_PagePart& part : page.parts) {
            // The last part of the last page takes all that lies behind it, so a place is
            // converted even there.
            if (y < part.to || (&page == &GetPages().back() && &part == &page.parts.back())) {
                x += part.left + kPageGap;
                y += page.top + part.top - part.from;
                return;
            }
        }
    }
}

C_DocumentLayout::S_Caret C_DocumentLayout::GetObjectBox(TextPlace place)
{
    LayOut();
    place = std::clamp(place, 0, mDocument.GetLength() - 1);
    const size_t paragraph = mDocument.FindParagraph(place);
    const int32_t offset = place - mDocument.GetStart(paragraph);
    const S_TextObject* object = mDocument.GetFormat(place)->object.get();
    const S_PlacedText found = FindText(mFlow, paragraph);
    if (!object || !found.text || found.paragraph != paragraph || found.origin.direction != S_TextObject::Across)
        return {};
    const S_TextLine& line = found.text->lines[found.text->FindLine(offset)];
    // An object in the line stands on the base line: with the line at 1000, an ascent of 800 and a
    // height of 600, its top is at 1200.
    S_Caret box{found.origin.x + found.text->GetX(line, offset),
                found.origin.y + line.top + line.ascent - object->height, object->height,
                found.text->GetTextWidth(offset, offset + 1)};
    if (!object->place) {
        ToShown(box.x, box.y);
        return box;
    }
    for (const S_PlacedObject& placed : mFlow.GetPlacedObjects()) {
        if (placed.paragraph == paragraph && placed.offset == offset) {
            // The object is on the page of its paragraph, even where it stands above it.
            box = {placed.x, placed.anchor, object->height, object->width};
            ToShown(box.x, box.y);
            // ToShown picked the page by the anchor, so the distance to the object is added only
            // now. An object 200 above its anchor stays on the anchor's page, even if the flow
            // there belongs to the page before.
            box.y += placed.y - placed.anchor;
            return box;
        }
    }
    return {};
}

std::pair<int32_t, int32_t> C_DocumentLayout::GetColumn(TextPlace place)
{
    LayOut();
    place = std::clamp(place, 0, mDocument.GetLength() - 1);
    const size_t paragraph = mDocument.FindParagraph(place);
    const S_PlacedText found = FindText(mFlow, paragraph);
    if (!found.text || found.origin.direction != S_TextObject::Across)
        return {0, mFlow.GetWidth()};
    const int32_t offset = found.paragraph == paragraph ? place - mDocument.GetStart(paragraph) : 0;
    const S_TextLine& line = found.text->lines[found.text->FindLine(offset)];
    // The caret is already in screen coordinates. Subtracting its distance from the edge of the
    // text leaves the edge itself: 2100 - 300 = 1800.
    const int32_t left =
        GetCaret(mDocument.GetStart(found.paragraph) + line.begin).x - found.text->GetX(line, line.begin);
    return {left, left + found.text->GetWidthAt(line.top)};
}

// Returns the part of a page that is nearest, and converts the place into one of the flow.
const S_PagePart& C_DocumentLayout::FindPart(int32_t& x, int32_t& y)
{
    const std::vector<S_Page>& pages = GetPages();
    // Finds the first page that begins below y, so the one before it is meant. A gap between pages
    // thus belongs to the page above, and a place above the first page to the first.
    const auto next = std::ranges::upper_bound(pages, y, {}, &S_Page::top);
    const S_Page& page = next == pages.begin() ? pages.front() : *(next - 1);
    const S_PagePart* nearest = &page.parts.front();
    for (const S_PagePart& part : page.parts) {
        // The last part that begins left of and above the place wins, which relies on the parts
        // being in reading order.
        if (x - kPageGap >= part.left && y - page.top >= part.top)
            nearest = &part;
    }
    x -= nearest->left + kPageGap;
    y += nearest->from - page.top - nearest->top;
    // Points into mPages, so it is valid only until the pages are made anew.
    return *nearest;
}

std::optional<TextPlace> C_DocumentLayout::FindPlacedObject(int32_t x, int32_t y)
{
    LayOut();
    // Called only to convert x and y; the part itself is not needed.
    if (mView == View::Pages)
        FindPart(x, y);
    else
        y -= GetOuterHeight(false);
    const std::vector<S_PlacedObject>& objects = mFlow.GetPlacedObjects();
    for (auto placed = objects.rbegin(); placed != objects.rend(); ++placed) { // the ones in front come first
        const S_TextObject& object = placed->Get();
        if (!object.place->isBehindText && x >= placed->x && x < placed->x + object.width && y >= placed->y &&
            y < placed->y + object.height)
            return mDocument.GetStart(placed->paragraph) + placed->offset;
    }
    return std::nullopt;
}

TextPlace C_DocumentLayout::FindPlace(int32_t x, int32_t y)
{
    LayOut();
    if (mView == View::Pages) {
        const S_PagePart& part = FindPart(x, y);
        // Keeps a click in the margin inside its column. In a part from 12000 to 24000, a y of
        // 25000 becomes 23999, since 24000 already belongs to the next part. The inner max covers
        // an empty part.
        y = std::clamp(y, part.from, std::max(part.to - 1, part.from));
    } else {
        y -= GetOuterHeight(false);
    }
    const S_PlacedText found = FindTextAt(mFlow, x, y);
    if (!found.text)
        return 0;
    const auto [along, below] = found.origin.ToInside(x, y);
    const std::vector<S_TextLine>& lines = found.text->lines;
    const auto GetBottom = [](const S_TextLine& line) { return line.top + line.height; };
    const auto next = std::ranges::upper_bound(lines, below, {}, GetBottom); // the space above a line belongs to it
    const S_TextLine& line = next == lines.end() ? lines.back() : *next;
    return mDocument.GetStart(found.paragraph) + found.text->FindOffset(line, along);
}

std::pair<TextPlace, TextPlace> C_DocumentLayout::GetLine(TextPlace place)
{
    LayOut();
    const size_t paragraph = mDocument.FindParagraph(std::clamp(place, 0, mDocument.GetLength() - 1));
    const S_PlacedText found = FindText(mFlow, paragraph);
    if (!found.text)
        return {place, place};
    const TextPlace start = mDocument.GetStart(found.paragraph);
    const S_TextLine& line = found.text->lines[found.text->FindLine(place - start)];
    // The end of a line is also the beginning of the next, so one less is returned except for the
    // last line: a line from 0 to 10 gives 9. The max keeps the end from falling before the
    // beginning.
    return {start + line.begin,
            start + (&line == &found.text->lines.back() ? line.end : std::max(line.end - 1, line.begin))};
}

// Lines are counted from 1. A number beyond the last line gives the beginning of the last one,
// zero or less the beginning of the document.
TextPlace C_DocumentLayout::FindLine(int32_t number)
{
    S_LineCounter counter{number};
    counter.Count(GetFlow());
    return mDocument.GetStart(counter.paragraph) + counter.begin;
}

size_t C_DocumentLayout::FindPage(TextPlace place)
{
    const size_t paragraph = mDocument.FindParagraph(std::clamp(place, 0, mDocument.GetLength() - 1));
    const S_PlacedText found = FindText(GetFlow(), paragraph);
    if (!found.text)
        return 0;
    const int32_t offset = found.paragraph == paragraph ? place - mDocument.GetStart(paragraph) : 0;
    const S_TextLine& line = found.text->lines[found.text->FindLine(offset)];
    const int32_t y = found.origin.ToOutside(found.text->GetX(line, offset), line.top).second;
    // GetFlow has already laid out, so this makes at most the pages, and the text found above
    // stays valid.
    const std::vector<S_Page>& pages = GetPages();
    const auto page = std::ranges::find_if(pages, [y](const S_Page& page) { return y < page.parts.back().to; });
    // A place behind the end of all pages counts as being on the last one.
    return std::min(static_cast<size_t>(page - pages.begin()), pages.size() - 1);
}

} // namespace client
