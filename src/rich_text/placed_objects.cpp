// Pictures and shapes that stand beside the text, and the text that makes room for them.
#include "rich_text/layout.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kBeside = 140; // between an object and the text

// Returns where the text begins on the page of a paragraph, as far as that is known before there are pages.
class C_PageTops
{
public:
    explicit C_PageTops(const S_LayoutContext& context)
        : mTextHeight(
              context.paper ? std::max(context.paper->pageHeight - context.paper->top - context.paper->bottom, 1) : 0)
    {
    }

    int32_t Find(const S_FlowBlock& block)
    {
        if (block.text) {
            const S_Paragraph& paragraph = *block.text->paragraph;
            if (mPageEnded || paragraph.format->pageBreakBefore)
                mTop = block.top;
            mPageEnded = (paragraph.section && paragraph.section->onNewPage) ||
                         paragraph.text.find(kPageBreak) != std::u16string::npos;
        }
        return mTextHeight ? block.top - (block.top - mTop) % mTextHeight : mTop;
    }

private:
    const int32_t mTextHeight;
    int32_t mTop = 0;
    bool mPageEnded = false;
};

// Returns the line that ends with the last page break before a place; null: there is none in this paragraph.
const S_TextLine* FindPageBreak(const S_ParagraphLayout& text, int32_t offset)
{
    const size_t pageBreak = text.paragraph->text.rfind(kPageBreak, static_cast<size_t>(offset));
    return pageBreak == std::u16string::npos ? nullptr : &text.lines[text.FindLine(static_cast<int32_t>(pageBreak))];
}

void Place(S_PlacedObject& placed, const S_LayoutContext& context, int32_t width, int32_t textTop, int32_t pageTop)
{
    const S_TextObject& object = placed.Get();
    const S_ObjectPlace& place = *object.place;
    const bool isOnPaper = place.fromX == S_ObjectPlace::Paper && context.paper;
    const int32_t left = isOnPaper ? -context.paper->left : 0;
    const int32_t room = isOnPaper ? context.paper->pageWidth : width;
    switch (place.side) {
    case S_ObjectPlace::AtX: placed.x = left + place.x; break;
    case S_ObjectPlace::Left: placed.x = left; break;
    case S_ObjectPlace::Centre: placed.x = left + (room - object.width) / 2; break;
    case S_ObjectPlace::Right: placed.x = left + room - object.width; break;
    }
    // In a header, too, "margins" are those of the text on the page.
    const S_SectionFormat* const paper = context.paper.get();
    const bool isOnPage = place.fromY != S_ObjectPlace::Text;
    int32_t top = isOnPage ? pageTop - context.pageTop : textTop;
    int32_t roomBelow = isOnPage && paper ? paper->pageHeight - object.height : 0;
    if (paper && place.fromY == S_ObjectPlace::Margins) {
        top += paper->top;
        roomBelow -= paper->top + paper->bottom;
    }
    switch (place.height) {
    case S_ObjectPlace::AtY: placed.y = top + place.y; break;
    case S_ObjectPlace::Top: placed.y = top; break;
    case S_ObjectPlace::Middle: placed.y = top + roomBelow / 2; break;
    case S_ObjectPlace::Bottom: placed.y = top + roomBelow; break;
    }
    if (!context.paper) { // without a page there are no margins in which it could stand
        placed.x = std::clamp(placed.x, 0, std::max(width - object.width, 0));
        placed.y = std::max(placed.y, 0);
    }
}

} // namespace

void C_FlowLayout::FlowAround(const S_LayoutContext& context, const TextStory& story)
{
    std::vector<S_Gap> gaps = mDepth == 0 ? context.columnEdges : std::vector<S_Gap>();
    const bool hadEdges = std::exchange(mHasColumnEdges, !gaps.empty());
    if (!mHasPlacedObjects && !mHasColumnEdges && !hadEdges)
        return;
    mPlacedObjects.clear();
    C_PageTops pageTops(context);
    for (size_t index = 0; index < mBlocks.size(); ++index) {
        StackBlock(index);
        S_FlowBlock& block = mBlocks[index];
        const int32_t pageTop = pageTops.Find(block);
        const int32_t textTop = block.top + block.textTop;
        const std::shared_ptr<const S_ParagraphLayout> former = block.text;
        if (former && former->hasPlacedObjects) {
            int32_t begin = 0;
            for (const S_TextRun& run : block.text->paragraph->runs) {
                const int32_t offset = std::exchange(begin, run.end);
                if (!run.format->object || !run.format->object->place)
                    continue;
                const S_TextLine* pageBreak = FindPageBreak(*block.text, offset);
                if (pageBreak) { // which moves down where the text before it flows around objects
                    FlowAround(context, story, block, gaps, former);
                    pageBreak = FindPageBreak(*block.text, offset);
                }
                S_PlacedObject placed{run.format, block.first, offset, textTop + (pageBreak ? pageBreak[1].top : 0)};
                // In letters, objects begin above the space before their paragraph, in pages of the web below it.
                const int32_t paragraphTop = context.document->source ? textTop : block.top;
                const int32_t top = pageBreak ? textTop + pageBreak->top + pageBreak->height : paragraphTop;
                Place(placed, context, block.text->width, top, pageBreak ? top : pageTop);
                const S_TextObject& object = placed.Get();
                if (object.place->around == S_ObjectPlace::Beside)
                    gaps.push_back(
                        {placed.x - kBeside, placed.y, placed.x + object.width + kBeside, placed.y + object.height});
                else if (object.place->around == S_ObjectPlace::Below)
                    gaps.push_back({-1'000'000, placed.y, 1'000'000, placed.y + object.height});
                mPlacedObjects.push_back(std::move(placed));
            }
        }
        FlowAround(context, story, block, gaps, former);
        StackBlock(index);
    }
    std::ranges::stable_sort(mPlacedObjects, {}, [](const S_PlacedObject& placed) { return placed.Get().order; });
}

// A table is not divided. It stands beside an object where the line has room for both, else below it.
void C_FlowLayout::MoveTable(S_FlowBlock& block, int32_t room, const std::vector<S_Gap>& gaps) const
{
    int32_t left = room;
    int32_t right = 0;
    for (const S_RowLayout& row : block.rows) {
        for (const S_CellLayout& cell : row.cells) {
            left = std::min(left, cell.left - block.tableMoved);
            right = std::max(right, cell.left + cell.width - block.tableMoved);
        }
    }
    const int32_t height = block.height - block.rows.front().top;
    int32_t top = mDepth == 0 ? kAboveTable : 0;
    int32_t moved = 0;
    const auto IsInTheWay = [&](const S_Gap& gap) {
        return !gap.endsColumn && gap.bottom > block.top + top && gap.top < block.top + top + height &&
               gap.left < right + moved && gap.right > left + moved;
    };
    for (auto gap = std::ranges::find_if(gaps, IsInTheWay); gap != gaps.end();
         gap = std::ranges::find_if(gaps, IsInTheWay)) {
        if (gap->right + right - left <= room) {
            moved = gap->right - left;
        } else {
            top = gap->bottom - block.top;
            moved = 0;
        }
    }
    const int32_t lower = top - block.rows.front().top;
    const int32_t further = moved - std::exchange(block.tableMoved, moved);
    for (S_RowLayout& row : block.rows) {
        row.top += lower;
        for (S_CellLayout& cell : row.cells) {
            cell.left += further;
            cell.origin.x += further;
        }
    }
}

void C_FlowLayout::FlowAround(const S_LayoutContext& context, const TextStory& story, S_FlowBlock& block,
                              const std::vector<S_Gap>& gaps,
                              const std::shared_ptr<const S_ParagraphLayout>& former) const
{
    if (!block.text) {
        if (!block.rows.empty())
            MoveTable(block, mDepth == 0 ? context.GetWidth(block.first, mWidth) : mWidth, gaps);
        return;
    }
    // A text that makes room for an object becomes longer, and may then reach another one. Each time, all begins with
    // the text alone, since its lines must not depend on where objects were before.
    constexpr int kMostTries = 4;
    if (block.text->gaps.empty())
        block.textAlone = block.text;
    block.text = block.textAlone;
    const int32_t textTop = block.top + block.textTop;
    for (int tries = 0; tries < kMostTries; ++tries) {
        std::vector<S_Gap> own;
        for (const S_Gap& gap : gaps) {
            if (gap.bottom > textTop && gap.top < textTop + block.text->height)
                own.push_back({gap.left, gap.top - textTop, gap.right, gap.bottom - textTop, gap.endsColumn});
        }
        if (own == block.text->gaps || own.size() < block.text->gaps.size())
            return;
        block.text = own == former->gaps
                         ? former
                         : LayOutParagraph(context, story[block.first], block.text->width, block.first, own);
    }
}

} // namespace client
