// Lays out paragraphs and tables below each other.
#include "rich_text/column_edges.h"

#include <algorithm>

namespace client {

namespace {

// Lower limit for the width of a cell's text and for the line length of upright text. A cell 150
// wide with 108 of padding on both sides would leave -66, so its text is laid out 100 wide and
// reaches over the padding.
constexpr int32_t kNarrowestFlow = 100;

// The distances between the borders of a cell and its text.
struct S_Padding
{
    // A negative padding of the cell means that it sets none, and the row's value applies. Zero is
    // a real value and is kept, except above and below upright text, where at least 60 remain.
    S_Padding(const S_RowFormat& row, const S_CellFormat& cell)
        : left(cell.paddingLeft >= 0 ? cell.paddingLeft : row.paddingLeft)
        , top(cell.paddingTop >= 0 ? cell.paddingTop : row.paddingTop)
        , right(cell.paddingRight >= 0 ? cell.paddingRight : row.paddingRight)
        , bottom(cell.paddingBottom >= 0 ? cell.paddingBottom : row.paddingBottom)
    {
        constexpr int32_t kBesideUpright = 60; // without it the first letter would touch the border
        if (cell.textUpwards || cell.textDownwards) {
            top = std::max(top, kBesideUpright);
            bottom = std::max(bottom, kBesideUpright);
        }
    }
    int32_t left, top, right, bottom;
};

// Up wins if both flags are set.
S_TextObject::TextDirection DirectionOf(const S_CellFormat& cell)
{
    if (cell.textUpwards)
        return S_TextObject::Up;
    return cell.textDownwards ? S_TextObject::Down : S_TextObject::Across;
}

// Returns how high a row must be so that each paragraph of an upright text fits into one line.
int32_t FindUprightLength(const S_LayoutContext& context, const TextStory& story, size_t begin, size_t end)
{
    // Upper limit, so that one long paragraph can't make the row endlessly high. Paragraphs longer
    // than this are broken into several lines, and an empty range gives kNarrowestFlow.
    constexpr int32_t kLongest = 7200;
    int32_t length = kNarrowestFlow;
    for (size_t index = begin; index < end; ++index)
        length = std::max(length, MeasureParagraph(context, story[index], index).most);
    return std::min(length, kLongest);
}

// Sets the point where the cell's text starts, with x counted like cell.left and y from the top of
// the row. It needs the final cell.height and contentHeight, so FinishCell calls it last.
void PlaceContent(S_CellLayout& cell, const S_Padding& padding, S_CellFormat::Vertical vertical)
{
    const bool isUpright = cell.origin.direction != S_TextObject::Across;
    // Vertical alignment works across the lines. Those of upright text are stacked along the width
    // of the cell, so that is where the spare room is. Text that is too large gets no gap instead
    // of a negative one.
    const int32_t room =
        isUpright ? cell.width - padding.left - padding.right : cell.height - padding.top - padding.bottom;
    const int32_t gap = GetRoomAbove(vertical, std::max(room - cell.contentHeight, 0));
    switch (cell.origin.direction) {
    case S_TextObject::Across:
        cell.origin.x = cell.left + padding.left;
        cell.origin.y = padding.top + gap;
        break;
    case S_TextObject::Up:
        cell.origin.x = cell.left + padding.left + gap;
        cell.origin.y = cell.height - padding.bottom;
        break;
    case S_TextObject::Down:
        // Lines that run down are stacked from right to left, so the gap is taken from the right
        // border. With left 0, width 1000, right padding 100 and gap 50, the text starts at x =
        // 850.
        cell.origin.x = cell.left + cell.width - padding.right - gap;
        cell.origin.y = padding.top;
        break;
    }
}

bool HasPlacedObjects(std::span<const S_FlowBlock> blocks)
{
    // Tables have no text of their own and count as having none, even if there are objects in
    // their cells.
    return std::ranges::any_of(blocks,
                               [](const S_FlowBlock& block) { return block.text && block.text->hasPlacedObjects; });
}

} // namespace

// Tells whether two neighbouring paragraphs are drawn in one common frame, which needs equal
// borders and the same left indent. A table never shares a frame. StackBlock uses this to drop the
// room for the borders between them.
bool ShareFrame(const S_FlowBlock& one, const S_FlowBlock& other)
{
    if (!one.text || !other.text)
        return false;
    const S_ParagraphFormat& format = *one.text->paragraph->format;
    const S_ParagraphFormat& beside = *other.text->paragraph->format;
    return format.borders && format.borders == beside.borders && format.left == beside.left;
}

// Rows can be moved but not copied, because each cell owns its content through a unique_ptr.
S_RowLayout::S_RowLayout() = default;
S_RowLayout::S_RowLayout(S_RowLayout&&) noexcept = default;
S_RowLayout& S_RowLayout::operator=(S_RowLayout&&) noexcept = default;
S_RowLayout::~S_RowLayout() = default;

// Builds all blocks anew for the paragraphs from first up to, but not including, end. The members
// are set first because MakeBlock, LayOutTable and StackBlock read them. If a block begins below
// enough, the work stops there, so mBlocks may cover fewer paragraphs than mEnd says.
void C_FlowLayout::LayOut(const S_LayoutContext& context, const TextStory& story, size_t first, size_t end,
                          int16_t depth, int32_t width, int32_t enough)
{
    mFirst = first;
    mEnd = end;
    mDepth = depth;
    mWidth = width;
    mEnough = enough;
    mSharesDistances = context.document->sharesDistances;
    mBlocks.clear();
    mPlacedObjects.clear();
    mHasPlacedObjects = false;
    for (size_t index = first; index < end; index += mBlocks.back().count) {
        mBlocks.push_back(MakeBlock(context, story, index));
        // Restacks the last two blocks: with five blocks it begins at index 3, with one or two at
        // index 0. The height of the former last block was found without a neighbour below and may
        // change now.
        Stack(std::max<size_t>(mBlocks.size(), 2) - 2); // the distance between two blocks depends on both
        mHasPlacedObjects = mHasPlacedObjects || HasPlacedObjects(std::span(&mBlocks.back(), 1));
        if (mBlocks.back().top > enough) {
            FlowAround(context, story); // beside objects, lines are broken elsewhere, and may be lower
            if (mBlocks.back().top > enough)
                return;
        }
    }
    FlowAround(context, story);
}

// Makes one block, whose top is still unset until Stack runs. Successive paragraphs deeper than
// mDepth form a single table: with depths 0, 1, 1, 2, 1, 0 and mDepth 0, the block that begins at
// index 1 has a count of 4. Deeper tables are found later, when the cells lay out their own texts.
S_FlowBlock C_FlowLayout::MakeBlock(const S_LayoutContext& context, const TextStory& story, size_t first,
                                    const S_FormerBlocks& former) const
{
    S_FlowBlock block;
    block.first = first;
    if (story[first]->depth > mDepth) {
        while (first + block.count < mEnd && story[first + block.count]->depth > mDepth)
            ++block.count;
        LayOutTable(context, story, block, former);
        // The char holds no information. It gives each newly built table a pointer of its own,
        // even if its cells were taken over from the former layout.
        block.table = std::make_shared<char>();
    } else {
        // Only the outermost flow asks the context for a width for each paragraph. Within a cell,
        // mWidth applies to all of them.
        block.text =
            LayOutParagraph(context, story[first], mDepth == 0 ? context.GetWidth(first, mWidth) : mWidth, first);
    }
    return block;
}

// Finds the former row that had the same paragraphs as the new row from begin to end, where end is
// the paragraph that closes the row. It returns null if the change touches the row or if the row
// had other limits before. The caller may move the cells out of the result.
S_RowLayout* S_FormerBlocks::FindRow(size_t begin, size_t end) const
{
    if (blocks.empty() || (begin < first + added && end >= first))
        return nullptr;
    // Turns new paragraph numbers into former ones. With first 10, removed 1 and added 3, a new
    // row from 15 to 18 was from 13 to 16. The difference may wrap below zero, but the unsigned
    // sums still come out right.
    const size_t shift = end < first ? 0 : removed - added;
    const auto next = std::ranges::upper_bound(blocks, end + shift, {}, &S_FlowBlock::first);
    if (next == blocks.begin())
        return nullptr;
    S_FlowBlock& block = next[-1];
    const auto row = std::ranges::lower_bound(block.rows, end + shift - block.first, {}, &S_RowLayout::end);
    if (row == block.rows.end() || row->end != end + shift - block.first)
        return nullptr;
    // A row begins behind the closing paragraph of the row above. An equal end isn't enough, since
    // rows may have been joined or split in front of it.
    const size_t formerBegin = block.first + (row == block.rows.begin() ? 0 : row[-1].end + 1);
    return formerBegin == begin + shift ? &*row : nullptr;
}

// Rows with cells that fit their texts, or with upright texts, are measured each time.
bool S_FormerBlocks::MayKeepRow(const S_FlowBlock& block, size_t row) const
{
    const size_t begin = block.first + (row == 0 ? 0 : block.rows[row - 1].end + 1);
    const auto IsMeasured = [](const S_CellFormat& cell) {
        return cell.fitsText || cell.textUpwards || cell.textDownwards;
    };
    return (begin > first + removed || block.first + block.rows[row].end < first) &&
           std::ranges::none_of(block.rows[row].format->cells, IsMeasured);
}

// Works in two passes. The first lays out the cells and stacks the rows, the second gives the
// cells their final heights. They can't be joined, because a cell that is merged down needs the
// heights of rows below it.
void C_FlowLayout::LayOutTable(const S_LayoutContext& context, const TextStory& story, S_FlowBlock& block,
                               const S_FormerBlocks& former) const
{
    const auto depth = static_cast<int16_t>(mDepth + 1);
    const int32_t width = mDepth == 0 ? context.GetWidth(block.first, mWidth) : mWidth;
    const std::vector<S_TableRow> rows = FindRows(story, block.first, depth);
    const C_ColumnEdges edges(context, story, rows, depth, width);
    for (const S_TableRow& source : rows) {
        S_RowLayout row;
        // Counted from the start of the block, so that Renumber only has to change block.first
        // when the table moves.
        row.end = source.end - block.first;
        row.format = story[source.end]->row;
        const S_RowFormat& format = *row.format;
        const int32_t tableWidth = format.cells.empty() ? 0 : edges(format.cells.back().right) - edges(format.left);
        int32_t moved = 0;
        if (format.alignment == TextAlignment::Centre)
            moved = (width - tableWidth) / 2 - format.left;
        else if (format.alignment == TextAlignment::Right)
            moved = width - tableWidth - format.left;
        const int32_t highest = LayOutCells(context, story, source, edges, moved, former, row);
        // A negative height is exact, others are a minimum. If the cells need 500, then -300 gives
        // 300, 400 gives 500 and 800 gives 800.
        row.height = format.height < 0 ? -format.height : std::max(highest, format.height);
        const int32_t top = mDepth == 0 ? kAboveTable : 0;
        row.top = block.rows.empty() ? top : block.rows.back().top + block.rows.back().height;
        block.rows.push_back(std::move(row));
        // Row tops count from the top of the table, whose own place isn't known yet. The loop may
        // therefore go on longer than needed, but it doesn't stop too early. The block's count
        // still covers the paragraphs of rows that were left out.
        if (block.rows.back().top > mEnough)
            break;
    }
    for (size_t row = 0; row < block.rows.size(); ++row) {
        for (size_t cell = 0; cell < block.rows[row].cells.size(); ++cell)
            FinishCell(context, story, block, row, cell);
    }
}

// Lays out the texts of a row's cells and returns the height of the highest one. Cells of the former layout are taken
// over where they are as wide as before.
int32_t C_FlowLayout::LayOutCells(const S_LayoutContext& context, const TextStory& story, const S_TableRow& source,
                                  const C_ColumnEdges& edges, int32_t moved, const S_FormerBlocks& former,
                                  S_RowLayout& row) const
{
    const S_RowFormat& format = *row.format;
    size_t begin = source.begin;
    int32_t highest = 0;
    if (S_RowLayout* known = former.FindRow(source.begin, source.end))
        row.cells = std::move(known->cells);
    // Cells beyond those taken over have no content yet and are laid out below.
    row.cells.resize(source.cellEnds.size());
    for (size_t index = 0; index < source.cellEnds.size(); ++index) {
        const size_t end = source.cellEnds[index] + 1;
        const S_CellFormat& look = format.cells[index];
        S_CellLayout& cell = row.cells[index];
        cell.left = edges(format.GetCellLeft(index)) + moved;
        const int32_t right = edges(format.GetMergedRight(index)) + moved;
        // Stores the new width and keeps the old one, which decides whether the content that was
        // taken over still fits.
        const int32_t formerWidth = std::exchange(cell.width, std::max(right - cell.left, 0));
        cell.isHidden = look.across == CellMerge::Continued;
        cell.origin.direction = DirectionOf(look);
        const bool isUpright = cell.origin.direction != S_TextObject::Across;
        const S_Padding padding(format, look);
        const int32_t length =
            isUpright ? FindUprightLength(context, story, begin, end) : cell.width - padding.left - padding.right;
        // Upright text is laid out each time, because the length of its lines depends on the text
        // and not on the width of the cell.
        if (!cell.content || cell.width != formerWidth || isUpright) {
            cell.content = std::make_unique<C_FlowLayout>();
            cell.content->LayOut(context, story, begin, end, static_cast<int16_t>(mDepth + 1),
                                 std::max(length, kNarrowestFlow));
            cell.contentHeight = cell.content->GetHeightWithObjects();
        } else if (former.added != former.removed) {
            // Content that was taken over still has its former paragraph numbers. The difference
            // is zero for rows in front of the change and may wrap for rows that moved up.
            cell.content->Renumber(0, begin - cell.content->mBlocks.front().first);
        }
        cell.height = padding.top + padding.bottom + (isUpright ? length : cell.contentHeight);
        // A cell that is merged down mustn't stretch its first row alone. FinishCell compares it
        // with all the rows it covers.
        if (!cell.isHidden && look.down == CellMerge::None)
            highest = std::max(highest, cell.height);
        begin = end;
    }
    return highest;
}

// Gives a cell its final height, and its text the place in it. A cell that is merged down reaches over the rows below,
// the last of which grows if the text needs it.
void C_FlowLayout::FinishCell(const S_LayoutContext& context, const TextStory& story, S_FlowBlock& block, size_t index,
                              size_t column) const
{
    S_RowLayout& row = block.rows[index];
    S_CellLayout& cell = row.cells[column];
    const S_CellFormat& look = row.format->cells[column];
    // In the first row there is nothing above to continue, so such a cell stays visible.
    if (look.down == CellMerge::Continued && index > 0)
        cell.isHidden = true;
    size_t last = index;
    if (look.down == CellMerge::First) {
        while (last + 1 < block.rows.size() && block.rows[last + 1].format->ContinuesCell(look.right))
            ++last;
        const int32_t bottom = block.rows[last].top + block.rows[last].height;
        // With two rows of 300 and a merged cell that needs 800, 200 are missing: the second row
        // grows to 500 and all rows below move down by 200. This also stretches a row with an
        // exact height.
        if (const int32_t missing = row.top + cell.height - bottom; missing > 0) {
            block.rows[last].height += missing;
            for (size_t below = last + 1; below < block.rows.size(); ++below)
                block.rows[below].top += missing;
        }
    }
    cell.height = block.rows[last].top + block.rows[last].height - row.top;
    const S_Padding padding(*row.format, look);
    if (cell.origin.direction != S_TextObject::Across) { // the lines are as long as the row is high
        // The range must be read before LayOut, which clears the blocks it comes from. It is laid
        // out again because the row may be higher than the text needed: a height of 2000 with
        // paddings of 60 gives lines of 1880.
        const size_t begin = cell.content->GetBlocks().front().first;
        const S_FlowBlock& end = cell.content->GetBlocks().back();
        cell.content->LayOut(context, story, begin, end.first + end.count, static_cast<int16_t>(mDepth + 1),
                             std::max(cell.height - padding.top - padding.bottom, kNarrowestFlow));
        cell.contentHeight = cell.content->GetHeightWithObjects();
    }
    PlaceContent(cell, padding, look.vertical);
}

// Must go upwards, since each block takes its top from the one before.
void C_FlowLayout::Stack(size_t from)
{
    for (size_t index = from; index < mBlocks.size(); ++index)
        StackBlock(index);
}

// Sets top, textTop and height of one block from its neighbours. The distances before and after a
// paragraph belong to the block's height, and textTop is where its text begins within it.
void C_FlowLayout::StackBlock(size_t index)
{
    S_FlowBlock& block = mBlocks[index];
    block.top = index ? mBlocks[index - 1].top + mBlocks[index - 1].height : 0;
    if (!block.text) {
        block.textTop = 0;
        block.height = block.rows.empty() ? 0 : block.rows.back().top + block.rows.back().height;
        return;
    }
    const S_ParagraphFormat& format = *block.text->paragraph->format;
    const auto GetDistance = [&](size_t own, size_t other, int32_t S_ParagraphFormat::*side) {
        const S_ParagraphFormat& look = *mBlocks[own].text->paragraph->format;
        // For the first block, index - 1 wraps to a huge number, which the comparison with the
        // size rejects like a missing block at the end.
        const bool isAlike = look.contextualSpacing && other < mBlocks.size() && mBlocks[other].text &&
                             mBlocks[other].text->paragraph->format->styleNumber == look.styleNumber;
        return isAlike ? 0 : look.*side;
    };
    const bool beginsWithBreak = block.text->paragraph->CountFirstBreaks() > 0;
    block.textTop = beginsWithBreak ? 0 : GetDistance(index, index - 1, &S_ParagraphFormat::before);
    if (mSharesDistances && index > 0 && mBlocks[index - 1].text)
        block.textTop = std::max(block.textTop - GetDistance(index - 1, index, &S_ParagraphFormat::after), 0);
    block.height = block.textTop + block.text->height + GetDistance(index, index + 1, &S_ParagraphFormat::after);

    // Borders need no room between paragraphs in one frame.
    const auto IsInside = [&](size_t other) {
        return other < mBlocks.size() && ShareFrame(block, mBlocks[other]) && !format.between;
    };
    if (IsInside(index - 1)) {
        block.textTop -= format.borders.top.GetRoom();
        block.height -= format.borders.top.GetRoom();
    }
    if (IsInside(index + 1))
        block.height -= format.borders.bottom.GetRoom();
    block.height = std::max(block.height, 0); // distances may be negative, but no block begins above the one before
}

// Replaces only the blocks touched by a change. The story must already hold the new text, while
// the blocks are still the old ones: from first on, removed paragraphs have given way to added
// ones. There must be at least one block.
void C_FlowLayout::Update(S_LayoutContext& context, const TextStory& story, size_t first, size_t removed, size_t added)
{
    // A table is one block. After the change its neighbours may be parts of the same table.
    size_t from = FindBlock(first);
    if (from > 0 && !mBlocks[from - 1].text)
        --from;
    // The block behind the last one to be replaced. If nothing was removed, the range may be
    // empty, and new blocks are just inserted.
    size_t to = removed ? FindBlock(first + removed - 1) + 1 : from;
    if (to < mBlocks.size() && !mBlocks[to].text)
        ++to;
    const size_t begin = mBlocks[from].first;
    // Must be read before mEnd is adapted, as it is still a former number. If only paragraph 5 is
    // replaced by two, begin is 5, oldEnd 6 and newEnd 7.
    const size_t oldEnd = to < mBlocks.size() ? mBlocks[to].first : mEnd;
    mEnd = mEnd - removed + added;
    const size_t newEnd = oldEnd - removed + added;

    // Points into mBlocks, so that vector mustn't change until all fresh blocks are made.
    const S_FormerBlocks former{std::span(mBlocks).subspan(from, to - from), first, removed, added};
    // Collects paragraph layouts by their paragraphs, going down into cells and nested tables. The
    // lambda gets itself as a parameter because it can't call itself by name.
    const auto Remember = [&](auto&& self, const std::vector<S_FlowBlock>& blocks, size_t first, size_t last) -> void {
        for (size_t index = first; index < last; ++index) {
            if (blocks[index].text)
                context.known[blocks[index].text->paragraph.get()] = blocks[index].text;
            for (size_t row = 0; row < blocks[index].rows.size(); ++row) {
                // Only rows of the outermost tables are taken over whole. Nested tables are
                // rebuilt without former blocks, so their paragraphs must be remembered.
                if (&blocks == &mBlocks && former.MayKeepRow(blocks[index], row))
                    continue;
                for (const S_CellLayout& cell : blocks[index].rows[row].cells)
                    self(self, cell.content->GetBlocks(), 0, cell.content->GetBlocks().size());
            }
        }
    };
    Remember(Remember, mBlocks, from, to);
    std::vector<S_FlowBlock> fresh;
    for (size_t index = begin; index < newEnd; index += fresh.back().count)
        fresh.push_back(MakeBlock(context, story, index, former));
    context.known.clear();
    // Blocks outside the range may still have objects, so the flag isn't taken back here.
    mHasPlacedObjects = mHasPlacedObjects || HasPlacedObjects(fresh);

    const auto place = mBlocks.begin() + static_cast<ptrdiff_t>(from);
    // Overwrites as many blocks as possible and then inserts or erases the rest. Three old and
    // five fresh blocks mean three moves and two insertions; three old and one fresh mean one move
    // and two erasures.
    const size_t common = std::min(to - from, fresh.size());
    const auto behind = std::move(fresh.begin(), fresh.begin() + static_cast<ptrdiff_t>(common), place);
    if (fresh.size() > common)
        mBlocks.insert(behind, std::make_move_iterator(fresh.begin() + static_cast<ptrdiff_t>(common)),
                       std::make_move_iterator(fresh.end()));
    else
        mBlocks.erase(behind, mBlocks.begin() + static_cast<ptrdiff_t>(to));
    if (added != removed)
        Renumber(from + fresh.size(), added - removed);
    // Begins one block earlier, because the height of the block above depends on its new
    // neighbour, and goes on to the end, since all tops below may move.
    Stack(from ? from - 1 : 0);
    FlowAround(context, story);
}

// Adapts paragraph numbers behind a change, also those of the texts in cells.
void C_FlowLayout::Renumber(size_t fromBlock, size_t change)
{
    for (S_PlacedObject& placed : mPlacedObjects) // in a cell; those of the whole text are placed anew
        placed.paragraph += change;
    for (S_FlowBlock& block : std::span(mBlocks).subspan(fromBlock)) {
        block.first += change;
        for (const S_RowLayout& row : block.rows) {
            for (const S_CellLayout& cell : row.cells)
                cell.content->Renumber(0, change);
        }
    }
}

// Returns the height a cell needs for its text and for the objects that may stretch it. Objects
// that text runs through, or that aren't placed vertically from the text, don't count.
int32_t C_FlowLayout::GetHeightWithObjects() const
{
    constexpr int32_t kPadding = 120; // of a usual cell, over which a picture may reach
    const int32_t ofText = GetHeight();
    int32_t height = ofText;
    for (const S_PlacedObject& placed : mPlacedObjects) {
        const S_TextObject& object = placed.Get();
        const S_ObjectPlace& place = *object.place;
        if (!place.hasRoomInCell || place.around == S_ObjectPlace::Through || place.fromY != S_ObjectPlace::Text)
            continue;
        // The object must begin beside the text and stay within the width, give or take the
        // padding. With text 300 high, an object at y = 200 that is 500 high gives 700.
        if (placed.y < ofText && placed.x >= -kPadding && placed.x + object.width <= mWidth + kPadding)
            height = std::max(height, placed.y + object.height);
    }
    return height;
}

// Returns the last block that begins at or before the paragraph. Numbers behind the end give the
// last block; 0 is also the result if there are no blocks.
size_t C_FlowLayout::FindBlock(size_t paragraph) const
{
    const auto next = std::ranges::upper_bound(mBlocks, paragraph, {}, &S_FlowBlock::first);
    return next == mBlocks.begin() ? 0 : static_cast<size_t>(next - mBlocks.begin()) - 1;
}

size_t C_FlowLayout::FindBlockAt(int32_t y) const
{
    // The search needs tops that never decrease, which is why StackBlock doesn't let heights go
    // below zero. Of several blocks with the same top, the last is found.
    const auto next = std::ranges::upper_bound(mBlocks, y, {}, &S_FlowBlock::top);
    return next == mBlocks.begin() ? 0 : static_cast<size_t>(next - mBlocks.begin()) - 1;
}

S_StoryLayout::S_StoryLayout(const C_TextDocument& document, const TextStory& text, int32_t width,
                             const S_LayoutContext* numbers)
    : story(text)
{
    context.document = &document;
    // Takes over only the listed values from the other context. The document is always the one
    // passed in, and remembered paragraphs aren't copied.
    if (numbers) {
        context.decimalSeparator = numbers->decimalSeparator;
        context.paper = numbers->paper;
        context.pageTop = numbers->pageTop;
        context.page = numbers->page;
        context.pageCount = numbers->pageCount;
        context.sectionPages = numbers->sectionPages;
        context.note = numbers->note;
    }
    // Comes before the layout, which passes this context on to each paragraph. The document must
    // be set by then too, as LayOut reads from it.
    context.CountLists(story);
    flow.LayOut(context, story, 0, story.size(), 0, width);
}

} // namespace client
