#include "editors/engine/shown_blocks.h"

#include <algorithm>
#include <limits>

namespace client {

namespace {

// False if the document has notes, or pictures beside the text, which move in ways of their own, or rows of an exact
// height, out of which their texts may run.
bool ShowsBlocksAlone(C_DocumentLayout& layout)
{
    const bool hasPages = layout.GetView() == C_DocumentLayout::View::Pages;
    const auto HasExactRow = [](const S_FlowBlock& block) {
        return std::ranges::any_of(block.rows, [](const S_RowLayout& row) { return row.format->height < 0; });
    };
    return layout.GetFlow().GetPlacedObjects().empty() && layout.GetContext().notes.empty() &&
           (hasPages || (!layout.GetOuterStory(false) && !layout.GetOuterStory(true))) &&
           std::ranges::none_of(layout.GetFlow().GetBlocks(), HasExactRow);
}

// False if a block may paint outside of itself: neighbours join their frames, and letters reach out of low lines.
bool PaintsInside(const S_FlowBlock& block)
{
    if (!block.text)
        return true;
    const S_ParagraphFormat& format = *block.text->paragraph->format;
    return !format.MayHaveLowLines() && !format.borders;
}

// A selected picture or shape also shows a corner to drag, which stands out of it.
bool IsObjectSelected(const C_RichTextEngine& engine)
{
    const S_TextRange selection = engine.GetSelection();
    return selection.end == selection.begin + 1 && engine.GetObject(selection.begin);
}

} // namespace

// Adds the blocks of the flow between two heights. `moved` leads from the flow to where they are shown.
void C_ShownBlocks::AddBlocks(std::vector<S_Block>& found, C_RichTextEngine& engine, int32_t from, int32_t to,
                              int32_t moved)
{
    const C_FlowLayout& flow = engine.GetLayout().GetFlow();
    const C_TextDocument& document = engine.GetDocument();
    const bool hasCells = engine.HasSelectedCells();
    S_TextRange selection = engine.GetSelection();
    if (!hasCells && !selection.IsEmpty())
        selection = engine.GetSelectedParts().front(); // the selection may include the end of the text
    const std::vector<S_FlowBlock>& blocks = flow.GetBlocks();
    for (size_t index = flow.FindBlockAt(from); index < blocks.size() && blocks[index].top < to; ++index) {
        const S_FlowBlock& block = blocks[index];
        const TextPlace start = document.GetStart(block.first);
        const TextPlace end = document.GetStart(block.first + block.count);
        S_Block shown;
        shown.layout = block.text ? std::shared_ptr<const void>(block.text) : block.table;
        shown.inFlow = block.top;
        shown.top = std::max(block.top, from) + moved;
        shown.height = std::min(block.top + block.height, to) + moved - shown.top;
        shown.isInside = PaintsInside(block);
        if (selection.begin < end && selection.end > start && !selection.IsEmpty())
            shown.selection = {std::max(selection.begin, start) - start, std::min(selection.end, end) - start};
        shown.hasCells = hasCells;
        if (const TextPlace caret = engine.GetCaret(); caret >= start && caret < end) {
            shown.caret = caret - start;
            shown.isTyped = engine.IsTyping();
        }
        found.push_back(std::move(shown));
    }
}

C_ShownBlocks::S_Shown C_ShownBlocks::Find(C_RichTextEngine& engine, int32_t top, int32_t bottom)
{
    S_Shown shown;
    C_DocumentLayout& layout = engine.GetLayout();
    if (!ShowsBlocksAlone(layout) || IsObjectSelected(engine))
        return shown;
    if (layout.GetView() != C_DocumentLayout::View::Pages) {
        AddBlocks(shown.blocks, engine, top, bottom, 0);
        return shown;
    }
    const std::vector<S_Page>& pages = layout.GetPages();
    for (const S_Page& page : pages) {
        if (page.top + page.section->pageHeight <= top || page.top >= bottom)
            continue;
        if (page.parts.size() != 1 || !page.repeatedRows.empty()) // several columns stand side by side
            return {};
        const S_PagePart& part = page.parts.front();
        AddBlocks(shown.blocks, engine, part.from, part.to, page.top + part.top - part.from);
        shown.papers.push_back({page.section, page.top, page.number, pages.size()});
    }
    return shown;
}

std::optional<C_ShownBlocks::S_Stripe> C_ShownBlocks::Update(C_RichTextEngine& engine, int32_t top, int32_t bottom,
                                                             POINT scroll)
{
    const auto [former, formerPapers] = std::exchange(mShown, Find(engine, top, bottom));
    const std::vector<S_Block>& now = mShown.blocks;
    const POINT formerScroll = std::exchange(mScroll, scroll);
    if (former.empty() || now.empty() || formerPapers != mShown.papers || formerScroll.x != scroll.x ||
        formerScroll.y != scroll.y)
        return std::nullopt;

    const auto IsSame = [](const S_Block& one, const S_Block& other) { return one.IsSame(other); };
    const size_t common = std::min(former.size(), now.size());
    auto above = static_cast<size_t>(std::ranges::mismatch(former, now, IsSame).in1 - former.begin());
    if (above == former.size() && above == now.size())
        return S_Stripe();
    size_t below = 0;
    while (below < common - above && IsSame(former[former.size() - 1 - below], now[now.size() - 1 - below]))
        ++below;

    // A neighbour is painted as well if a block paints beyond its own area.
    const auto IsEdge = [](const std::vector<S_Block>& blocks, size_t index) {
        return index == 0 || index >= blocks.size() || (blocks[index - 1].isInside && blocks[index].isInside);
    };
    while (above > 0 && !(IsEdge(former, above) && IsEdge(now, above)))
        --above;
    while (below > 0 && !(IsEdge(former, former.size() - below) && IsEdge(now, now.size() - below)))
        --below;
    const auto TopOf = [](const std::vector<S_Block>& blocks, size_t index) {
        return index < blocks.size() ? blocks[index].top : blocks.back().top + blocks.back().height;
    };
    return S_Stripe{std::min(TopOf(former, above), TopOf(now, above)),
                    below ? now[now.size() - below].top : std::numeric_limits<int32_t>::max()};
}

} // namespace client
