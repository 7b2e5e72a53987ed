// The whole document as it is shown, and places in it.
#include "rich_text/layout.h"

#include <algorithm>

namespace client {

S_PlacedText FindText(const C_FlowLayout& flow, size_t paragraph)
{
    if (flow.GetBlocks().empty())
        return {};
    const S_FlowBlock& block = flow.GetBlocks()[flow.FindBlock(paragraph)];
    if (block.text)
        return {block.text.get(), block.first, 0, block.top + block.textTop};
    for (const S_RowLayout& row : block.rows) {
        if (paragraph > block.first + row.end)
            continue;
        for (const S_CellLayout& cell : row.cells) {
            const std::vector<S_FlowBlock>& blocks = cell.content->GetBlocks();
            const bool isLast = &cell == &row.cells.back();
            if (!isLast && paragraph >= blocks.back().first + blocks.back().count)
                continue;
            S_PlacedText found = FindText(*cell.content, paragraph);
            found.x += cell.left + cell.contentLeft;
            found.y += block.top + row.top + cell.contentTop;
            return found;
        }
    }
    return {};
}

S_PlacedText FindTextAt(const C_FlowLayout& flow, int32_t x, int32_t y)
{
    if (flow.GetBlocks().empty())
        return {};
    const S_FlowBlock& block = flow.GetBlocks()[flow.FindBlockAt(y)];
    if (block.text)
        return {block.text.get(), block.first, 0, block.top + block.textTop};
    const int32_t inTable = y - block.top;
    for (const S_RowLayout& row : block.rows) {
        if (inTable >= row.top + row.height && &row != &block.rows.back())
            continue;
        const S_CellLayout* nearest = nullptr;
        for (const S_CellLayout& cell : row.cells) {
            if (!cell.isHidden && (!nearest || x >= cell.left))
                nearest = &cell;
        }
        if (!nearest) // all of them reach down from above
            nearest = &row.cells.front();
        const int32_t dx = nearest->left + nearest->contentLeft;
        const int32_t dy = block.top + row.top + nearest->contentTop;
        S_PlacedText found = FindTextAt(*nearest->content, x - dx, y - dy);
        found.x += dx;
        found.y += dy;
        return found;
    }
    return {};
}

void C_DocumentLayout::SetView(View view, int32_t windowWidth, bool fitsWindow)
{
    fitsWindow = fitsWindow && view == View::Continuous;
    const bool usesWidth = view == View::Window || fitsWindow;
    if (view == mView && fitsWindow == mFitsWindow && (!usesWidth || windowWidth == mWindowWidth))
        return;
    mView = view;
    mWindowWidth = windowWidth;
    mFitsWindow = fitsWindow;
    ChangedAll();
}

void C_DocumentLayout::ChangedAll()
{
    mIsLaidOut = false;
    mPages.clear();
}

namespace {

constexpr int32_t kNarrowest = 500;

} // namespace

int32_t C_DocumentLayout::GetColumnWidth(const S_SectionFormat& section) const
{
    const int32_t text = section.pageWidth - section.left - section.right;
    const int32_t columns = std::clamp(section.columns, 1, 20);
    const int32_t width = (text - (columns - 1) * section.columnGap) / columns;
    return std::max(mFitsWindow ? std::min(width, mWindowWidth) : width, kNarrowest);
}

int32_t C_DocumentLayout::GetFlowWidth() const
{
    return mView == View::Window ? std::max(mWindowWidth, kNarrowest) : GetColumnWidth(*mDocument.GetSection(0));
}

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

void C_DocumentLayout::LayOut()
{
    if (mIsLaidOut)
        return;
    mContext.widths = FindWidths();
    mContext.CountLists(mDocument.GetParagraphs());
    mContext.CountNotes(mDocument.GetParagraphs());
    mNotesHeight = -1;
    mFlow.LayOut(mContext, mDocument.GetParagraphs(), 0, mDocument.GetParagraphs().size(), 0, GetFlowWidth());
    mIsLaidOut = true;
}

void C_DocumentLayout::Changed(size_t first, size_t removed, size_t added)
{
    if (!mIsLaidOut)
        return;
    mPages.clear();
    if (auto widths = FindWidths();
        widths.size() != mContext.widths.size() || GetFlowWidth() != mFlow.GetWidth() ||
        !std::ranges::equal(widths, mContext.widths, {}, &std::pair<size_t, int32_t>::second,
                            &std::pair<size_t, int32_t>::second)) {
        ChangedAll();
        return;
    } else {
        mContext.widths = std::move(widths);
    }
    std::vector<std::u16string> before = std::move(mContext.numbers);
    const TextStory& story = mDocument.GetParagraphs();
    mContext.CountLists(story);
    mContext.CountNotes(story);
    mNotesHeight = -1;
    mFlow.Update(mContext, story, first, removed, added);
    // Numbers behind the change may have become others.
    for (size_t index = first + added; index < story.size(); ++index) {
        if (before[index - added + removed] != mContext.numbers[index])
            mFlow.Update(mContext, story, index, 1, 1);
    }
}

const C_FlowLayout& C_DocumentLayout::GetFlow()
{
    LayOut();
    return mFlow;
}

const std::vector<S_Page>& C_DocumentLayout::GetPages()
{
    LayOut();
    if (mPages.empty())
        mPages = Paginate(mDocument, mFlow);
    return mPages;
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

int32_t C_DocumentLayout::GetHeight()
{
    if (mView != View::Pages)
        return GetFlow().GetHeight() + GetNotesHeight();
    const S_Page& last = GetPages().back();
    return last.top + last.section->pageHeight + kPageGap;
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
    place = std::clamp(place, 0, mDocument.GetLength() - 1);
    const size_t paragraph = mDocument.FindParagraph(place);
    const S_PlacedText found = FindText(mFlow, paragraph);
    if (!found.text)
        return {};
    const int32_t offset = found.paragraph == paragraph ? place - mDocument.GetStart(paragraph)
                                                        : static_cast<int32_t>(found.text->paragraph->text.size());
    const S_TextLine& line = found.text->lines[found.text->FindLine(offset)];
    S_Caret caret{found.x + found.text->GetX(line, offset), found.y + line.top, line.height};
    if (mView != View::Pages)
        return caret;
    for (const S_Page& page : GetPages()) {
        for (const S_PagePart& part : page.parts) {
            if (caret.y < part.to || (&page == &GetPages().back() && &part == &page.parts.back())) {
                caret.x += part.left + kPageGap;
                caret.y += page.top + part.top - part.from;
                return caret;
            }
        }
    }
    return caret;
}

std::pair<int32_t, int32_t> C_DocumentLayout::GetColumn(TextPlace place)
{
    LayOut();
    const S_PlacedText found = FindText(mFlow, mDocument.FindParagraph(std::clamp(place, 0, mDocument.GetLength() - 1)));
    if (!found.text)
        return {0, mFlow.GetWidth()};
    const S_TextLine& line = found.text->lines.front();
    const int32_t left =
        GetCaret(mDocument.GetStart(found.paragraph) + line.begin).x - found.text->GetX(line, line.begin);
    return {left, left + found.text->width};
}

TextPlace C_DocumentLayout::FindPlace(int32_t x, int32_t y)
{
    LayOut();
    if (mView == View::Pages) {
        const std::vector<S_Page>& pages = GetPages();
        const auto next = std::ranges::upper_bound(pages, y, {}, &S_Page::top);
        const S_Page& page = next == pages.begin() ? pages.front() : *(next - 1);
        const S_PagePart* nearest = &page.parts.front();
        for (const S_PagePart& part : page.parts) {
            if (x - kPageGap >= part.left)
                nearest = &part;
        }
        x -= nearest->left + kPageGap;
        y = std::clamp(y - page.top - nearest->top + nearest->from, nearest->from,
                       std::max(nearest->to - 1, nearest->from));
    }
    const S_PlacedText found = FindTextAt(mFlow, x, y);
    if (!found.text)
        return 0;
    const std::vector<S_TextLine>& lines = found.text->lines;
    const auto next = std::ranges::upper_bound(lines, y - found.y, {}, &S_TextLine::top);
    const S_TextLine& line = next == lines.begin() ? lines.front() : *(next - 1);
    return mDocument.GetStart(found.paragraph) + found.text->FindOffset(line, x - found.x);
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
    return {start + line.begin,
            start + (&line == &found.text->lines.back() ? line.end : std::max(line.end - 1, line.begin))};
}

size_t C_DocumentLayout::FindPage(TextPlace place)
{
    const size_t paragraph = mDocument.FindParagraph(std::clamp(place, 0, mDocument.GetLength() - 1));
    const S_PlacedText found = FindText(GetFlow(), paragraph);
    if (!found.text)
        return 0;
    const int32_t offset = found.paragraph == paragraph ? place - mDocument.GetStart(paragraph) : 0;
    const int32_t y = found.y + found.text->lines[found.text->FindLine(offset)].top;
    const std::vector<S_Page>& pages = GetPages();
    const auto page = std::ranges::find_if(pages, [y](const S_Page& page) { return y < page.parts.back().to; });
    return std::min(static_cast<size_t>(page - pages.begin()), pages.size() - 1);
}

} // namespace client
