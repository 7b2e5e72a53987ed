// Cuts a flow into pages: between lines and rows, at breaks, and where paragraphs allow it.
#include "rich_text/layout.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace client {

namespace {

// A piece of the flow that is never cut.
struct S_Piece
{
    // Both edges are measured from the top of the flow, not of a page.
    int32_t top = 0;
    int32_t bottom = 0;
    size_t paragraph = 0;
    // A wish rather than a rule: FindCut gives it up when everything in a column is tied together.
    bool keepsWithPrevious = false;
    bool beginsPage = false;
    bool beginsColumn = false;
    // In the order in which they are numbered. The objects belong to the document, which must
    // outlive the pieces.
    std::vector<const S_TextObject*> notes;
};

void AddNotes(const S_ParagraphLayout& text, const S_TextLine& line, std::vector<const S_TextObject*>& notes)
{
    if (!text.hasNotes)
        return;
    const S_Paragraph& paragraph = *text.paragraph;
    // Starts with the run at the beginning of the line and goes on while the run before ends
    // inside the line, so each run that the line touches is seen.
    for (size_t run = paragraph.FindRun(line.begin);
         run < paragraph.runs.size() && (run == 0 || paragraph.runs[run - 1].end < line.end); ++run) {
        const S_TextObject* object = paragraph.runs[run].format->object.get();
        if (object && object->kind == S_TextObject::Footnote)
            notes.push_back(object);
    }
}

// Collects the notes of a whole cell at once, tables inside it included, for cells that can't be
// cut between their lines.
void AddCellNotes(const C_FlowLayout& flow, std::vector<const S_TextObject*>& notes)
{
    for (const S_FlowBlock& block : flow.GetBlocks()) {
        if (block.text) {
            for (const S_TextLine& line : block.text->lines)
                AddNotes(*block.text, line, notes);
        }
        for (const S_RowLayout& row : block.rows) {
            for (const S_CellLayout& cell : row.cells)
                AddCellNotes(*cell.content, notes);
        }
    }
}

bool KeepsWithPrevious(const S_ParagraphLayout& text, size_t line)
{
    const S_ParagraphFormat& format = *text.paragraph->format;
    // Widow control ties the second line to the first and the last to the one before it. Of five
    // lines, those with index 1 and 4 are tied, so cuts remain possible before 2 and 3. The first
    // line is left to keepWithNext of the paragraph above.
    return line > 0 && (format.keepLines || (format.widowControl && (line == 1 || line + 1 == text.lines.size())));
}

// A line of a cell, or all of a cell whose text is upright.
struct S_CellLine
{
    int32_t top = 0;
    int32_t bottom = 0;
    bool keepsWithPrevious = false;
    std::vector<const S_TextObject*> notes;
};

// Lists the lines cell after cell and goes into inner tables. So the result isn't ordered by
// height, and AddRow has to sort it.
void FindCellLines(const S_RowLayout& row, int32_t y, std::vector<S_CellLine>& lines)
{
    for (const S_CellLayout& cell : row.cells) {
        if (cell.isHidden)
            continue;
        if (cell.origin.direction != S_TextObject::Across) {
            // Lines of upright text run across every possible cut, so the cell counts as one line
            // as high as the row.
            AddCellNotes(*cell.content, lines.emplace_back(S_CellLine{y, y + row.height}).notes);
            continue;
        }
        for (const S_FlowBlock& block : cell.content->GetBlocks()) {
            const int32_t top = y + cell.origin.y + block.top;
            for (const S_RowLayout& inner : block.rows)
                FindCellLines(inner, top + inner.top, lines);
            for (size_t index = 0; block.text && index < block.text->lines.size(); ++index) {
                const S_TextLine& line = block.text->lines[index];
                const int32_t lineTop = top + block.textTop + line.top;
                lines.push_back({lineTop, lineTop + line.height, KeepsWithPrevious(*block.text, index)});
                AddNotes(*block.text, line, lines.back().notes);
            }
        }
    }
}

// A row is only cut where that crosses no line in any of its cells.
void AddRow(const S_FlowBlock& block, const S_RowLayout& row, bool keepsWithPrevious, std::vector<S_Piece>& pieces)
{
    const int32_t top = block.top + row.top;
    const int32_t bottom = top + row.height;
    std::vector<S_CellLine> lines;
    FindCellLines(row, top, lines);
    // A stable sort keeps the order of the cells among lines of equal height, and with it the
    // order of their notes.
    std::ranges::stable_sort(lines, {}, &S_CellLine::top);
    S_Piece piece{top, bottom, block.first + row.end, keepsWithPrevious};
    // The lowest edge of the lines seen so far. A cut is possible where the next line begins at or
    // below it.
    int32_t reached = lines.empty() ? bottom : lines.front().bottom;
    for (const S_CellLine& line : lines) {
        // With lines from 0 to 240 and 240 to 480 in one cell and from 0 to 300 in another, there
        // is no cut at 240, because 300 has been reached by then.
        if (line.top >= reached && line.top < bottom) {
            piece.bottom = line.top;
            pieces.push_back(std::move(piece));
            // Rows that should stay whole are still divided into pieces, but tied ones, so they
            // are cut only if they don't fit otherwise.
            piece = {line.top, bottom, block.first + row.end, row.format->keepTogether || row.format->isHeader};
        }
        // For the first piece of the row the caller has decided, so the lines' own wishes count
        // from the second piece on.
        piece.keepsWithPrevious |= line.keepsWithPrevious && piece.top > top;
        piece.notes.insert(piece.notes.end(), line.notes.begin(), line.notes.end());
        reached = std::max(reached, line.bottom);
    }
    pieces.push_back(std::move(piece));
}

// Extends a line up to an object that stands above it, such as a letterhead, so that both are on one page.
void AddWhatStandsAbove(const C_FlowLayout& flow, std::vector<S_Piece>& pieces)
{
    for (const S_PlacedObject& placed : flow.GetPlacedObjects()) {
        // The binary search needs the pieces in the order of their paragraphs, as FindPieces makes
        // them. The loop then goes on to the first piece that isn't above the anchor.
        auto piece = std::ranges::lower_bound(pieces, placed.paragraph, {}, &S_Piece::paragraph);
        while (piece != pieces.end() && piece->top < placed.anchor)
            ++piece;
        if (piece == pieces.end() || piece->paragraph != placed.paragraph || piece->top <= placed.y ||
            placed.Get().place->around == S_ObjectPlace::Through)
            continue;
        // The piece grows upward to the anchor at most, and never into the piece before it.
        piece->top = std::max(placed.anchor, piece == pieces.begin() ? 0 : (piece - 1)->bottom);
    }
}

bool BeginsPage(const S_RowLayout& row)
{
    // The first paragraph of the first cell decides for the row. A row without cells, or one whose
    // first cell begins with an inner table, does not begin a page by itself.
    const C_FlowLayout* const first = row.cells.empty() ? nullptr : row.cells.front().content.get();
    const S_ParagraphLayout* const text =
        first && !first->GetBlocks().empty() ? first->GetBlocks().front().text.get() : nullptr;
    return text && text->paragraph->format->pageBreakBefore;
}

// Where the document or the user begins a page or column, the first piece has the space above its paragraph. Where the
// one before is full, that space is left out.
std::vector<S_Piece> FindPieces(const C_TextDocument& document, const C_FlowLayout& flow)
{
    std::vector<S_Piece> pieces;
    size_t count = 0;
    for (const S_FlowBlock& block : flow.GetBlocks())
        count += block.text ? block.text->lines.size() : block.rows.size();
    pieces.reserve(count);
    bool keepsWithNext = false;
    for (const S_FlowBlock& block : flow.GetBlocks()) {
        // Sections that go on on the same page aren't marked here; the paginator finds them
        // itself.
        const bool beginsSection = block.first > 0 && document.GetParagraph(block.first - 1).section &&
                                   document.GetSection(block.first)->onNewPage;
        if (!block.text) {
            for (const S_RowLayout& row : block.rows) {
                // AddRow may add several pieces for one row, and a page begins only with the first
                // of them.
                const size_t first = pieces.size();
                const bool isFirst = &row == &block.rows.front();
                // A paragraph above the table that keeps with the next one holds on to the first
                // row alone.
                AddRow(block, row, isFirst && keepsWithNext, pieces);
                pieces[first].beginsPage = (isFirst && beginsSection) || BeginsPage(row);
            }
            keepsWithNext = false;
            continue;
        }
        const S_ParagraphLayout& text = *block.text;
        const S_ParagraphFormat& format = *text.paragraph->format;
        for (size_t index = 0; index < text.lines.size(); ++index) {
            const S_TextLine& line = text.lines[index];
            const int32_t top = block.top + block.textTop + line.top;
            S_Piece piece{top, top + line.height, block.first};
            // The last line takes the room of the lower border with it, so that the border isn't
            // cut off, but nothing beyond the block.
            if (index + 1 == text.lines.size())
                piece.bottom = std::min(piece.bottom + format.borders.bottom.GetRoom(), block.top + block.height);
            if (index == 0) {
                piece.beginsPage = beginsSection || format.pageBreakBefore;
                piece.top = piece.beginsPage || pieces.empty()
                                ? block.top
                                : std::max(piece.top - format.borders.top.GetRoom(), block.top);
                piece.keepsWithPrevious = keepsWithNext;
            } else {
                // A break is the last character of the line before. There is one, because this is
                // not the first line of the paragraph.
                const char16_t last =
                    text.hasBreaks ? text.paragraph->text[static_cast<size_t>(line.begin) - 1] : u'\0';
                piece.keepsWithPrevious = KeepsWithPrevious(text, index);
                piece.beginsPage = last == kPageBreak;
                piece.beginsColumn = last == kColumnBreak;
                if (piece.beginsPage || piece.beginsColumn)
                    piece.top = pieces.back().bottom;
            }
            AddNotes(text, line, piece.notes);
            pieces.push_back(std::move(piece));
        }
        keepsWithNext = format.keepWithNext;
    }
    // This comes after all pieces are made, as it needs the final lower edge of each neighbour.
    AddWhatStandsAbove(flow, pieces);
    return pieces;
}

// Fills columns with pieces, one after another. A part is the run of pieces in one column, and a
// band is the set of columns that a section has on a page. Run moves on piece by piece, and when
// one doesn't fit it ends the part and looks again at the pieces from the cut on. Because notes
// are found only on the way, a whole band may be undone and filled anew.
class C_Paginator
{
public:
    C_Paginator(const C_TextDocument& document, const C_FlowLayout& flow)
        : mDocument(document)
        , mFlow(flow)
        , mPieces(FindPieces(document, flow))
    {
    }

    std::vector<S_Page> Run()
    {
        // The first page must exist before the loop, which reads the notes of the last page for
        // every piece.
        BeginPage(mDocument.GetSection(0));
        EvenColumns(0);
        size_t first = 0; // the first piece of the part
        for (size_t index = 0; index < mPieces.size(); ++index) {
            const S_Piece& piece = mPieces[index];
            const bool newSection = index > 0 && piece.paragraph != mPieces[index - 1].paragraph &&
                                    mDocument.GetParagraph(mPieces[index - 1].paragraph).section;
            const int32_t notes = MeasureNotes(piece);
            // The height of the part if this piece joined it, with the head rows that are repeated
            // above.
            const int32_t height = piece.bottom - mPieces[first].top + mHeadHeight;
            // There are two limits: columns may be shortened below the room, and text and notes
            // share the room. With a room of 12000 and notes of 900, the text must end by 11100.
            const bool isFull = height > mColumnHeight || height + mPages.back().notesHeight + notes > mRoom;
            // The new section goes on below on the same page. If both have one column, the part
            // simply continues under the new format; otherwise a new band begins.
            if (newSection && !piece.beginsPage && index > first) {
                const SectionFormatPtr& next = mDocument.GetSection(piece.paragraph);
                const bool hasOtherColumns = mSection->columns > 1 || next->columns > 1;
                // The part is ended while mSection is still the old one, as EndPart takes the
                // margins and the dividing line from it.
                if (hasOtherColumns)
                    EndPart(first, index);
                mSection = next;
                if (hasOtherColumns) {
                    BeginBand(index);
                    // The loop's step returns to the same piece, now as the first of its part, so
                    // this branch isn't entered for it again.
                    first = index--;
                    continue;
                }
            }
            // The first piece of a part is accepted even if it is too high. Otherwise a piece
            // larger than a page would open new pages without end.
            if (index > first && (piece.beginsPage || piece.beginsColumn || isFull)) {
                // A break set by the document cuts exactly here, while a full column may have to
                // be cut earlier to keep pieces together.
                const size_t cut = piece.beginsPage || piece.beginsColumn ? index : FindCut(first, index);
                for (size_t moved = cut; moved < index; ++moved) { // the notes of these pieces go with them
                    mNotes -= static_cast<int32_t>(mPieces[moved].notes.size());
                    // The notes were added in the order of the pieces, so those of the moved
                    // pieces are the last on the page.
                    mPages.back().notes.resize(mPages.back().notes.size() - mPieces[moved].notes.size());
                }
                EndPart(first, cut);
                if (piece.beginsPage || mColumn + 1 >= mColumns.size()) {
                    BeginPage(newSection ? mDocument.GetSection(piece.paragraph) : mSection);
                    EvenColumns(cut);
                } else {
                    ++mColumn;
                }
                // Comes after the new page or column is in place, because the head rows are put at
                // its left edge and top.
                RepeatHeads(cut);
                first = cut;
                index = cut - 1;
                continue;
            }
            if (notes > 0 && ShortenColumns(notes)) {
                first = mBand.first;
                // If first is 0 this wraps around, and the loop's step brings it back to 0.
                index = first - 1;
                continue;
            }
            // Notes get their numbers only when their piece has been accepted for the page.
            for (const S_TextObject* note : piece.notes)
                mPages.back().notes.emplace_back(++mNotes, note);
            mPages.back().notesHeight += notes;
        }
        // Ends the last part. A flow without pieces still gets its one page with an empty part.
        EndPart(first, mPieces.size());
        return std::move(mPages);
    }

private:
    void LeaveBlankPage(const S_SectionFormat& next)
    {
        const S_Page& last = mPages.back();
        // A section that must begin on this side of the sheet needs a blank page before it.
        const char* side = last.number % 2 ? "\\sbkodd" : "\\sbkeven";
        if (!next.onNewPage || next.others.find(side) == std::string::npos)
            return;
        S_Page page;
        page.section = page.paper = last.section;
        page.sectionPage = last.sectionPage + 1;
        page.number = last.number + 1;
        page.top = last.top + last.section->pageHeight + C_DocumentLayout::kPageGap;
        page.parts = {last.parts.back()};
        // The copied part keeps its place on the page but covers nothing of the flow.
        page.parts[0].from = page.parts[0].to;
        page.isBlank = true;
        mPages.push_back(std::move(page));
    }

    void BeginPage(SectionFormatPtr section)
    {
        const bool isNewSection = mPages.empty() || mPages.back().section != section;
        // The blank page goes in first, so that the number and top of the new page follow from it.
        if (isNewSection && !mPages.empty())
            LeaveBlankPage(*section);
        S_Page page;
        page.section = section;
        // Counts from 0 within the section; FindHeader knows the title page by this 0.
        page.sectionPage = isNewSection ? 0 : mPages.back().sectionPage + 1;
        page.number = mPages.empty() || (isNewSection && section->restartsPageNumbers) ? section->firstPageNumber
                                                                                       : mPages.back().number + 1;
        page.top = mPages.empty() ? C_DocumentLayout::kPageGap
                                  : mPages.back().top + mPages.back().section->pageHeight + C_DocumentLayout::kPageGap;
        page.paper = section;
        // Only the paper gets the swapped margins. The section stays the shared object, because
        // pages and sections are compared by pointer.
        if (IsMirrored(page)) {
            S_SectionFormat mirrored = *section;
            std::swap(mirrored.left, mirrored.right);
            page.paper = std::make_shared<const S_SectionFormat>(std::move(mirrored));
        }
        // The page must be in the list before HeaderReach is called, which looks at the last page.
        mPages.push_back(std::move(page));
        mSection = section;
        mColumns = section->GetColumns();
        mColumn = 0;
        mTop = std::max(section->top, HeaderReach(section->headerTop, false));
        const int32_t bottom = std::max(section->bottom, HeaderReach(section->footerBottom, true));
        constexpr int32_t kLowest = 500;
        // However long header and footer are, 500 twips remain for the text.
        mRoom = std::max(section->pageHeight - mTop - bottom, kLowest);
        mPageBottom = mTop + mRoom;
        mFirstOfBand = 0;
    }

    // Begins the columns of a section that starts below another one on the same page.
    void BeginBand(size_t piece)
    {
        const S_Page& page = mPages.back();
        int32_t bottom = mTop;
        // The new band begins below the longest column of the one above, not below the last.
        for (size_t part = mFirstOfBand; part < page.parts.size(); ++part)
            bottom = std::max(bottom, page.parts[part].top + page.parts[part].to - page.parts[part].from);
        bottom += std::max(mPieces[piece].top - mPieces[piece - 1].bottom, 0); // the gap between the two paragraphs
        mRoom = std::max(mPageBottom - bottom, 0);
        mTop = bottom;
        mFirstOfBand = page.parts.size();
        // If not even the first piece fits with its notes, the band moves to a new page, which
        // sets top and room anew.
        if (mPieces[piece].bottom - mPieces[piece].top + page.notesHeight + MeasureNotes(mPieces[piece]) > mRoom)
            BeginPage(mSection);
        mColumns = mSection->GetColumns();
        mColumn = 0;
        EvenColumns(piece);
    }

    // The notes stand below all columns. If they would cover an earlier one, the columns begin anew and end above them.
    bool ShortenColumns(int32_t notes)
    {
        const S_Page& page = mPages.back();
        int32_t reached = 0;
        for (size_t part = mFirstOfBand; part < page.parts.size(); ++part)
            reached = std::max(reached, page.parts[part].top + page.parts[part].to - page.parts[part].from - mTop);
        // With a room of 10000 and new notes of 800, the text may reach 9200. If an earlier column
        // goes down to 9900, the band starts again with that height.
        const int32_t height = mRoom - page.notesHeight - notes;
        // Each new start needs a height smaller than the last one, so Run can't repeat it forever.
        if (reached <= height || height <= 0 || height >= mColumnHeight)
            return false;
        // The copy brings back the parts and notes as they were when the band began. The head rows
        // were added after it was made, so they have to be repeated again.
        mPages.back() = mBand.page;
        mNotes = mBand.notes;
        mColumn = 0;
        mColumnHeight = height;
        RepeatHeads(mBand.first);
        return true;
    }

    // Makes the columns from here on equally long, if they end on this page and something else follows there.
    void EvenColumns(size_t begin)
    {
        // This is stored for a single column too, before anything of the band is on the page.
        // ShortenColumns returns to it.
        mBand = {begin, mPages.back(), mNotes};
        mColumnHeight = mRoom;
        const auto count = static_cast<int32_t>(mColumns.size());
        size_t end = begin;
        while (count > 1 && end < mPieces.size() && mDocument.GetSection(mPieces[end].paragraph) == mSection)
            ++end;
        // At the end of the document, or before a section on a new page, the columns are filled
        // one after the other to their full height.
        if (end == begin || end == mPieces.size() || mDocument.GetSection(mPieces[end].paragraph)->onNewPage)
            return;
        constexpr int32_t kStep = 60;
        // Starts from the average, as 9000 in three columns can't need less than 3000 each, and
        // grows in small steps until the pieces fit.
        int32_t height = (mPieces[end - 1].bottom - mPieces[begin].top) / count;
        while (height < mRoom && CountColumns(begin, end, height) > count)
            height += kStep;
        mColumnHeight = height;
    }

    // Goes through the pieces as Run does, but without notes and repeated head rows. A page break
    // inside can't be evened out, so it counts as endlessly many columns.
    int32_t CountColumns(size_t begin, size_t end, int32_t height) const
    {
        int32_t count = 1;
        for (size_t index = begin + 1; index < end; ++index) {
            if (mPieces[index].beginsPage)
                return std::numeric_limits<int32_t>::max();
            if (!mPieces[index].beginsColumn && mPieces[index].bottom - mPieces[begin].top <= height)
                continue;
            begin = mPieces[index].beginsColumn ? index : FindCut(begin, index);
            // The count goes on from the cut, which lies behind the old beginning, so the loop
            // comes to an end.
            index = begin;
            ++count;
        }
        return count;
    }

    // Returns where to cut the text. `index` is the first piece that no longer fits.
    size_t FindCut(size_t first, size_t index) const
    {
        size_t cut = index;
        while (cut > first && mPieces[cut].keepsWithPrevious)
            --cut;
        // If 9 doesn't fit and 9 and 8 are tied to what precedes them, the cut is before 7. If the
        // ties reach back to first, they are ignored, since a cut there would leave an empty part.
        return cut == first ? index : cut;
    }

    // Returns how far a header or footer reaches from the edge of the paper. Long ones push the text away.
    int32_t HeaderReach(int32_t margin, bool isFooter)
    {
        const S_Page& page = mPages.back();
        const TextStory* story = FindHeader(mDocument, page, isFooter);
        if (!story)
            return 0;
        // Heights are kept by story, without the margin, and 0 stands for not measured yet.
        int32_t& height = mHeaderHeights[story];
        if (height == 0) {
            S_LayoutContext onPaper;
            onPaper.paper = page.section;
            onPaper.pageTop = margin;
            const S_StoryLayout header(mDocument, *story, page.section->GetTextWidth(), &onPaper);
            height = header.flow.GetHeight();
            // Objects placed in a footer don't push the text away, only the footer's own height
            // does.
            for (const S_PlacedObject& placed : header.flow.GetPlacedObjects())
                height = std::max(height, isFooter ? 0 : ReachIntoText(placed, *page.section));
        }
        return margin + height;
    }

    // Returns how far an object in a header, such as a logo, reaches down. If text flows around it, the page's text
    // begins below.
    static int32_t ReachIntoText(const S_PlacedObject& logo, const S_SectionFormat& section)
    {
        const S_TextObject& object = logo.Get();
        const int32_t bottom = logo.y + object.height;
        const bool isAside = logo.x >= section.GetTextWidth() || logo.x + object.width <= 0;
        const bool isAround = object.place->around != S_ObjectPlace::Through && !object.place->isBehindText;
        // An object that ends in the lower half of the page is ignored, because it would leave
        // hardly any room for text.
        return isAround && !isAside && bottom < section.pageHeight / 2 ? bottom : 0;
    }

    int32_t MeasureNotes(const S_Piece& piece)
    {
        // The space above the notes is counted once per page, with the first note. So the result
        // depends on the current page and holds only as long as that page has the same notes.
        int32_t height = piece.notes.empty() || mPages.back().notesHeight ? 0 : kAboveNotes;
        for (const S_TextObject* note : piece.notes)
            height += S_StoryLayout(mDocument, note->story, mFlow.GetWidth()).flow.GetHeight();
        return height;
    }

    bool IsMirrored(const S_Page& page) const { return mIsMirrored && page.number % 2 == 0; }
    int32_t GetColumnLeft() const
    {
        // On even pages of a mirrored document the right margin lies on the left.
        return (IsMirrored(mPages.back()) ? mSection->right : mSection->left) + mColumns[mColumn].left;
    }

    void EndPart(size_t first, size_t end)
    {
        S_Page& page = mPages.back();
        S_PagePart part;
        // The list of pieces may be empty, and then the part covers nothing.
        part.from = first < mPieces.size() ? mPieces[first].top : 0;
        part.to = end > first ? mPieces[end - 1].bottom : part.from;
        part.left = GetColumnLeft();
        part.width = mColumns[mColumn].width;
        // From the right edge of the column before: 4700 - 0 - 4000 = 700 for columns at 0 and
        // 4700 that are 4000 wide.
        part.gapBefore =
            mColumn > 0 ? mColumns[mColumn].left - mColumns[mColumn - 1].left - mColumns[mColumn - 1].width : 0;
        // The text starts below the repeated head rows. Their height is set to 0 at once, so that
        // the next part doesn't count them again.
        part.top = mTop + std::exchange(mHeadHeight, 0);
        part.hasLineBefore = mColumn > 0 && mSection->lineBetweenColumns;
        page.parts.push_back(part);
    }

    // A table that goes on on a new page begins with its head rows again.
    void RepeatHeads(size_t index)
    {
        const S_FlowBlock& block = mFlow.GetBlocks()[mFlow.FindBlock(mPieces[index].paragraph)];
        mHeadHeight = 0;
        // Paragraphs have no head rows, and a table that begins right here shows its own.
        if (block.text || block.rows.empty() || mPieces[index].top == block.top)
            return;
        size_t heads = 0;
        while (heads < block.rows.size() && block.rows[heads].format->isHeader)
            ++heads;
        // Nothing is repeated if the table consists of head rows alone or if the cut lies within
        // them, since the rest of them follows anyway.
        if (heads == 0 || heads == block.rows.size() || mPieces[index].top < block.top + block.rows[heads].top)
            return;
        // The top of the first ordinary row, counted from the top of the table, is the height of
        // all head rows.
        const int32_t height = block.rows[heads].top;
        // Higher head rows would leave too little of the column for the rows that follow.
        if (height > mRoom / 2)
            return;
        S_Page& page = mPages.back();
        page.repeatedRows.push_back({block.top, block.top + height, GetColumnLeft(), mTop});
        mHeadHeight = height;
    }

    const C_TextDocument& mDocument;
    const C_FlowLayout& mFlow;
    const std::vector<S_Piece> mPieces;
    // Reads mDocument, so it has to stay declared after it.
    const bool mIsMirrored = mDocument.others.find("\\margmirror") != std::string::npos;
    std::vector<S_Page> mPages;
    std::map<const TextStory*, int32_t> mHeaderHeights;
    SectionFormatPtr mSection; // the section whose columns are being filled
    size_t mFirstOfBand = 0;   // the first of these columns among the parts of the page
    struct
    {
        size_t first = 0; // piece
        S_Page page;
        int32_t notes = 0;
    } mBand; // how these columns began
    int32_t mTop = 0;
    int32_t mRoom = 0;         // for the text of a column and the notes of the page
    int32_t mColumnHeight = 0; // of the text alone
    // Stays the same for the whole page, while mTop and mRoom change with each band.
    int32_t mPageBottom = 0;
    std::vector<S_TextColumn> mColumns;
    size_t mColumn = 0;
    // The height of the head rows repeated above the current part, 0 if there are none.
    int32_t mHeadHeight = 0;
    // The number of the last note so far; it runs on over all pages.
    int32_t mNotes = 0;
};

} // namespace

const TextStory* FindHeader(const C_TextDocument& document, const S_Page& page, bool isFooter)
{
    // Each kind of footer must directly follow its header in HeaderKind.
    const auto Get = [&](HeaderKind kind) { return page.section->headers[kind + (isFooter ? 1 : 0)].get(); };
    // A title page without a header of its own has none; it does not fall back to the usual one,
    // as a left page does. The result can be null.
    if (page.section->hasTitlePage && page.sectionPage == 0)
        return Get(kFirstHeader);
    if (document.hasFacingPages && page.number % 2 == 0 && Get(kLeftHeader))
        return Get(kLeftHeader);
    return Get(kHeader);
}

std::vector<S_Page> Paginate(const C_TextDocument& document, const C_FlowLayout& flow)
{
    return C_Paginator(document, flow).Run();
}

} // namespace client
