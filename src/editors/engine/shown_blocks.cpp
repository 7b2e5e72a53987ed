#include "editors/engine/shown_blocks.h"

#include <algorithm>
#include <limits>

namespace client {

namespace {

// Pages, notes and pictures beside the text move in ways of their own.
bool ShowsBlocksAlone(C_DocumentLayout& layout)
{
    return layout.GetView() != C_DocumentLayout::View::Pages && layout.GetFlow().GetPlacedObjects().empty() &&
           layout.GetContext().notes.empty() && !layout.GetOuterStory(false) && !layout.GetOuterStory(true);
}

// Letters reach out of lines that are lower than they are, and neighbours join their frames.
bool PaintsInside(const S_FlowBlock& block)
{
    constexpr int32_t kWholeLine = 240;
    if (!block.text)
        return true;
    const S_ParagraphFormat& format = *block.text->paragraph->format;
    return format.lineHeight >= 0 && (format.lineMultiple == 0 || format.lineMultiple >= kWholeLine) && !format.borders;
}

// With a selected picture or shape comes a corner to drag, which stands out of it.
bool IsObjectSelected(const C_RichTextEngine& engine)
{
    const S_TextRange selection = engine.GetSelection();
    return selection.end == selection.begin + 1 && engine.GetObject(selection.begin);
}

} // namespace

std::vector<C_ShownBlocks::S_Block> C_ShownBlocks::FindBlocks(C_RichTextEngine& engine, int32_t top, int32_t bottom)
{
    std::vector<S_Block> found;
    if (!ShowsBlocksAlone(engine.GetLayout()) || IsObjectSelected(engine))
        return found;
    const C_FlowLayout& flow = engine.GetLayout().GetFlow();
    const C_TextDocument& document = engine.GetDocument();
    const S_TextRange selection = engine.GetSelection();
    const std::vector<S_FlowBlock>& blocks = flow.GetBlocks();
    for (size_t index = flow.FindBlockAt(top); index < blocks.size() && blocks[index].top < bottom; ++index) {
        const S_FlowBlock& block = blocks[index];
        const TextPlace start = document.GetStart(block.first);
        const TextPlace end = document.GetStart(block.first + block.count);
        S_Block shown;
        shown.layout = block.text ? std::shared_ptr<const void>(block.text) : block.table;
        shown.top = block.top;
        shown.height = block.height;
        shown.isInside = PaintsInside(block);
        if (selection.begin < end && selection.end > start && !selection.IsEmpty())
            shown.selection = {std::max(selection.begin, start) - start, std::min(selection.end, end) - start};
        if (const TextPlace caret = engine.GetCaret(); caret >= start && caret < end)
            shown.caret = caret - start;
        found.push_back(std::move(shown));
    }
    return found;
}

std::optional<C_ShownBlocks::S_Stripe> C_ShownBlocks::Update(C_RichTextEngine& engine, int32_t top, int32_t bottom,
                                                             POINT scroll)
{
    const std::vector<S_Block> former = std::exchange(mBlocks, FindBlocks(engine, top, bottom));
    const POINT formerScroll = std::exchange(mScroll, scroll);
    if (former.empty() || mBlocks.empty() || formerScroll.x != scroll.x || formerScroll.y != scroll.y)
        return std::nullopt;

    const auto IsSame = [](const S_Block& one, const S_Block& other) { return one.IsSame(other); };
    const size_t common = std::min(former.size(), mBlocks.size());
    auto above = static_cast<size_t>(std::ranges::mismatch(former, mBlocks, IsSame).in1 - former.begin());
    if (above == former.size() && above == mBlocks.size())
        return S_Stripe();
    size_t below = 0;
    while (below < common - above && IsSame(former[former.size() - 1 - below], mBlocks[mBlocks.size() - 1 - below]))
        ++below;

    // Where a block paints beyond itself, its neighbour is painted as well.
    const auto IsEdge = [](const std::vector<S_Block>& blocks, size_t index) { // between this block and the one before
        return index == 0 || index >= blocks.size() || (blocks[index - 1].isInside && blocks[index].isInside);
    };
    while (above > 0 && !(IsEdge(former, above) && IsEdge(mBlocks, above)))
        --above;
    while (below > 0 && !(IsEdge(former, former.size() - below) && IsEdge(mBlocks, mBlocks.size() - below)))
        --below;
    const auto TopOf = [](const std::vector<S_Block>& blocks, size_t index) {
        return index < blocks.size() ? blocks[index].top : blocks.back().top + blocks.back().height;
    };
    return S_Stripe{std::min(TopOf(former, above), TopOf(mBlocks, above)),
                    below ? mBlocks[mBlocks.size() - below].top : std::numeric_limits<int32_t>::max()};
}

} // namespace client
