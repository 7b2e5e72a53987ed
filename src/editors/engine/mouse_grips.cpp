/*
 * Turns a press of the mouse into one grip on the document and carries the drag to its end. Find
 * tests the selected object's corner, placed objects, column edges and selected text, in that
 * order, and the first that fits wins. DragTo hands OnDragged the whole distance from the starting
 * point, so grips work from what they kept at the start and add up no steps. Objects and columns
 * change during the drag, while text moves only in Drop. The count of changes tells whether
 * something else has touched the document.
 */
#include "editors/engine/mouse_grips.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/scaled.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>

namespace client {

namespace {

// Moves a picture or shape beside the text.
class C_PlacedObjectGrip : public C_MouseGrip
{
public:
    C_PlacedObjectGrip(C_RichTextEngine& engine, S_Point from, TextPlace place)
        : C_MouseGrip(engine, from)
        , mPlace(place)
        , mBefore(*engine.GetObject(place)->place)
    {
        // A side such as Centre or Right cannot take an offset, so it becomes the distance it
        // stands for. In a column 9000 wide, an object 3000 wide has 6000 of room: Centre gives x
        // 3000, Right 6000.
        const auto [left, right] = engine.GetLayout().GetColumn(place);
        const int32_t room = (mBefore.fromX == S_ObjectPlace::Paper ? engine.GetSection().pageWidth : right - left) -
                             engine.GetObject(place)->width;
        switch (mBefore.side) {
        case S_ObjectPlace::AtX: break;
        case S_ObjectPlace::Left: mBefore.x = 0; break;
        case S_ObjectPlace::Centre: mBefore.x = room / 2; break;
        case S_ObjectPlace::Right: mBefore.x = room; break;
        }
        mBefore.side = S_ObjectPlace::AtX;
        // The height too becomes an offset, taken from where the layout shows the object now, so
        // that the first move starts there and does not jump.
        if (mBefore.height != S_ObjectPlace::AtY) {
            C_DocumentLayout& layout = engine.GetLayout();
            mBefore.fromY = S_ObjectPlace::Text;
            const C_TextDocument& document = engine.GetDocument();
            // The height counts from above the space before the paragraph.
            mBefore.y = layout.GetObjectBox(place).y - layout.GetCaret(engine.GetParagraphRange(place).begin).y +
                        document.GetParagraph(document.FindParagraph(place)).format->before;
            mBefore.height = S_ObjectPlace::AtY;
        }
    }

    uint32_t GetCursor() const override { return IDC_SIZEALL; }

private:
    // Each call starts from mBefore, since dx and dy count from the start of the drag; adding them
    // to the current place would count them again.
    void OnDragged(int32_t dx, int32_t dy) override
    {
        S_TextObject moved = *mEngine.GetObject(mPlace);
        moved.place = mBefore;
        moved.place->x += dx;
        moved.place->y += dy;
        if (!(moved == *mEngine.GetObject(mPlace)))
            mEngine.ReplaceObject(mPlace, moved);
    }

    const TextPlace mPlace;
    S_ObjectPlace mBefore;
};

// Resizes an object from the size it had when it was taken. That size is kept as at least 1,
// because OnDragged divides by it.
class C_ObjectCornerGrip : public C_MouseGrip
{
public:
    C_ObjectCornerGrip(C_RichTextEngine& engine, S_Point from, TextPlace place)
        : C_MouseGrip(engine, from)
        , mPlace(place)
        , mWidth(std::max(engine.GetObject(place)->width, 1))
        , mHeight(std::max(engine.GetObject(place)->height, 1))
        , mKeepsRatio(engine.GetObject(place)->kind == S_TextObject::Picture)
    {
    }

    uint32_t GetCursor() const override { return IDC_SIZENWSE; }

private:
    void OnDragged(int32_t dx, int32_t dy) override
    {
        double wider = static_cast<double>(dx) / mWidth;
        double higher = static_cast<double>(dy) / mHeight;
        // A picture takes the greater of the two relative changes for both sides. For 3000 by 2000
        // dragged by 300 and 100, wider is 0.1 and higher 0.05, so it becomes 3300 by 2200.
        if (mKeepsRatio)
            wider = higher = std::abs(wider) > std::abs(higher) ? wider : higher;
        // An object already smaller than 150 has its own length as the lower limit, so that taking
        // hold of it does not make it jump to 150.
        const auto Scaled = [](int32_t length, double change) {
            constexpr double kLeast = 150, kMost = 31680; // 22 inches
            return static_cast<int32_t>(
                std::clamp(std::round(length * (1 + change)), std::min<double>(length, kLeast), kMost));
        };
        mEngine.ResizeObject(mPlace, Scaled(mWidth, wider), Scaled(mHeight, higher));
    }

    const TextPlace mPlace;
    const int32_t mWidth;
    const int32_t mHeight;
    const bool mKeepsRatio;
};

// A negative padding in the cell means that the row's applies; 0 is a padding of its own.
int32_t PaddingLeft(const S_RowFormat& row, size_t column)
{
    return row.cells[column].paddingLeft >= 0 ? row.cells[column].paddingLeft : row.paddingLeft;
}

int32_t PaddingRight(const S_RowFormat& row, size_t column)
{
    return row.cells[column].paddingRight >= 0 ? row.cells[column].paddingRight : row.paddingRight;
}

// Moves the right edge of a column, in all rows that have an edge there.
class C_ColumnEdgeGrip : public C_MouseGrip
{
public:
    C_ColumnEdgeGrip(C_RichTextEngine& engine, S_Point from, const S_CellPlace& cell, int32_t column)
        : C_MouseGrip(engine, from)
        , mCell(cell)
        , mColumn(static_cast<size_t>(column))
    {
    }

    uint32_t GetCursor() const override { return IDC_SIZEWE; }

private:
    static constexpr int32_t kSameEdge = 20;

    void OnDragged(int32_t dx, int32_t) override
    {
        if (mRows.empty())
            Begin();
        // std::clamp needs a lower limit that is not above the upper one. Where the columns are
        // too narrow for both limits, mLeast wins.
        const int32_t moved = std::clamp(mEdge + dx, mLeast, std::max(mMost, mLeast));
        size_t row = 0;
        // Each move starts again from the copies in mRows, so cell.right is still the former edge
        // when it is compared with mEdge. This relies on ChangeRows visiting the rows in the order
        // of GetRowFormats.
        mEngine.ChangeRows(true, [&](S_RowFormat& format) {
            format = mRows[row++];
            for (S_CellFormat& cell : format.cells) {
                if (std::abs(cell.right - mEdge) <= kSameEdge)
                    cell.right = moved;
            }
        });
    }

    // Gives all columns fixed widths, as they are shown now. From here on they no longer follow their texts.
    void Begin()
    {
        mEngine.SetCaret(mEngine.GetCellRange(mCell).end); // the cell may begin with a table of its own
        std::map<int32_t, int32_t> shown;                  // edges on the screen, by those in the document
        S_CellPlace cell = mCell;
        cell.row = 0;
        for (const RowFormatPtr& row : mEngine.GetRowFormats(mCell)) {
            mRows.push_back(*row);
            for (cell.column = 0; cell.column < static_cast<int32_t>(row->cells.size()); ++cell.column) {
                const auto column = static_cast<size_t>(cell.column);
                const S_CellFormat& format = row->cells[column];
                if (!format.fitsText || format.down == CellMerge::Continued)
                    continue;
                // The shown edge is the shown left edge plus the text column and both paddings.
                // With a left edge at 0, 1284 of text and 108 on each side, an edge stored as 2000
                // is shown at 1500; a next cell that begins at 2000 then counts on from 1500.
                const auto before = shown.find(row->GetCellLeft(column));
                const auto [left, right] = mEngine.GetLayout().GetColumn(mEngine.GetCellRange(cell).begin);
                shown[format.right] = (before == shown.end() ? row->GetCellLeft(column) : before->second) + right -
                                      left + PaddingLeft(*row, column) + PaddingRight(*row, column);
            }
            ++cell.row;
        }
        for (S_RowFormat& row : mRows) {
            for (S_CellFormat& format : row.cells) {
                const auto edge = shown.find(format.right);
                format.right = edge == shown.end() ? format.right : edge->second;
                format.fitsText = false;
            }
        }
        // Read after the loop above, so that mEdge is the edge on the screen, the one that the
        // mouse holds.
        mEdge = mRows[static_cast<size_t>(mCell.row)].cells[mColumn].right;
        // The strictest row sets the limits. With edges at 3000 and 6000 in a row that begins at
        // 0, the first may go from 300 to 5700.
        for (const S_RowFormat& row : mRows) {
            for (size_t column = 0; column < row.cells.size(); ++column) {
                if (std::abs(row.cells[column].right - mEdge) > kSameEdge)
                    continue;
                constexpr int32_t kNarrowest = 300;
                mLeast = std::max(mLeast, row.GetCellLeft(column) + kNarrowest);
                if (column + 1 < row.cells.size())
                    mMost = std::min(mMost, row.cells[column + 1].right - kNarrowest);
            }
        }
    }

    const S_CellPlace mCell;
    const size_t mColumn;
    std::vector<S_RowFormat> mRows; // the rows before the drag
    int32_t mEdge = 0;
    int32_t mLeast = 0;
    int32_t mMost = 31680;
};

class C_SelectedTextGrip : public C_MouseGrip
{
public:
    C_SelectedTextGrip(C_RichTextEngine& engine, S_Point from)
        : C_MouseGrip(engine, from)
    {
    }

    uint32_t GetCursor() const override { return IDC_ARROW; }
    bool IsText() const override { return true; }
    std::optional<TextPlace> GetTarget() const override { return mTarget; }

private:
    void OnDropped(bool copies) override
    {
        const S_TextRange text = mEngine.GetSelection();
        if (!mTarget) { // without a target it was only a click
            if (text.end > text.begin + 1 || !mEngine.GetObject(text.begin))
                mEngine.SetCaret(mEngine.GetLayout().FindPlace(mFrom.x, mFrom.y));
            return;
        }
        const TextPlace target = *mTarget;
        if ((target >= text.begin && target <= text.end) || (!copies && !mEngine.MayChange(text)))
            return;
        const auto BeginsAt = [this](TextPlace place) { return mEngine.FindWord(place).begin == place; };
        const bool areWords = BeginsAt(text.begin) && BeginsAt(text.end); // else letters of a word go to another place
        const std::string rtf = mEngine.GetRtfText(text);
        const C_EditStep step(mEngine.GetEditor(), mEngine.GetCaret());
        const TextPlace length = mEngine.GetLastPlace();
        mEngine.SetCaret(target);
        if (!mEngine.PasteRtf(rtf)) {
            mEngine.Select(text.begin, text.end);
            return;
        }
        // The growth of the document tells how long the pasted text is. If 10 to 15 goes to 50 in
        // a text of 100, added is 5; if the erasing takes a blank too, the last place is 99, and
        // begin falls from 50 to 44.
        const TextPlace added = mEngine.GetLastPlace() - length;
        TextPlace begin = target;
        if (!copies) {
            // Text pasted before the selection has pushed it back by its own length.
            const TextPlace former = text.begin + (target < text.begin ? added : 0);
            mEngine.Erase(mEngine.WithBlank({former, former + text.end - text.begin}));
            if (target > text.begin)
                begin -= length + added - mEngine.GetLastPlace();
        }
        mEngine.Select(begin, begin + added);
        if (areWords)
            mEngine.PartWords();
    }

    void OnDragged(int32_t dx, int32_t dy) override
    {
        mTarget = mEngine.GetLayout().FindPlace(mFrom.x + dx, mFrom.y + dy);
    }

    std::optional<TextPlace> mTarget;
};

// The left edge of a cell is the right edge of the column before it, so the first column's left
// edge cannot be taken. With text up to 2892, a padding of 108 and a reach of 45, an x from 2955
// to 3045 hits.
std::unique_ptr<C_MouseGrip> FindColumnEdge(C_RichTextEngine& engine, C_MouseGrip::S_Point point, int32_t reach)
{
    const TextPlace place = engine.GetLayout().FindPlace(point.x, point.y);
    const auto cell = engine.GetCell(place);
    if (!cell || engine.IsReadOnly())
        return nullptr;
    const RowFormatPtr row = engine.GetRowFormat(*cell);
    const auto column = static_cast<size_t>(cell->column);
    const auto [left, right] = engine.GetLayout().GetColumn(place);
    if (std::abs(right + PaddingRight(*row, column) - point.x) <= reach)
        return std::make_unique<C_ColumnEdgeGrip>(engine, point, *cell, cell->column);
    if (column > 0 && std::abs(left - PaddingLeft(*row, column) - point.x) <= reach)
        return std::make_unique<C_ColumnEdgeGrip>(engine, point, *cell, cell->column - 1);
    return nullptr;
}

bool IsOnSelectedText(C_RichTextEngine& engine, C_MouseGrip::S_Point point)
{
    const S_TextRange selection = engine.GetSelection();
    if (selection.IsEmpty() || engine.HasSelectedCells() || engine.IsReadOnly())
        return false;
    TextPlace letter = engine.GetLayout().FindPlace(point.x, point.y);
    const C_DocumentLayout::S_Caret caret = engine.GetLayout().GetCaret(letter);
    // FindPlace answers a place between letters, so a mouse left of it is over the letter before.
    if (point.x < caret.x)
        --letter;
    // The end of a paragraph is left out, because the blank space to the right of its last letter
    // leads to it too.
    return letter >= selection.begin && letter < selection.end && point.y >= caret.y &&
           point.y < caret.y + caret.height && engine.GetText({letter, letter + 1}) != u"\n";
}

} // namespace

std::unique_ptr<C_MouseGrip> C_MouseGrip::Find(C_RichTextEngine& engine, S_Point point, int32_t reach)
{
    const S_TextRange selection = engine.GetSelection();
    const S_TextObject* selected = selection.end == selection.begin + 1 ? engine.GetObject(selection.begin) : nullptr;
    if (selected && (selected->kind == S_TextObject::Picture || selected->kind == S_TextObject::Shape) &&
        engine.MayChange(selection)) {
        const C_DocumentLayout::S_Caret box = engine.GetLayout().GetObjectBox(selection.begin);
        if (box.width > 0 && std::abs(box.x + box.width - point.x) <= reach &&
            std::abs(box.y + box.height - point.y) <= reach)
            return std::make_unique<C_ObjectCornerGrip>(engine, point, selection.begin);
    }
    // Asked after the corner, which lies on the object itself and could otherwise not be reached.
    if (const auto object = engine.GetLayout().FindPlacedObject(point.x, point.y);
        object && engine.MayChange({*object, *object + 1}))
        return std::make_unique<C_PlacedObjectGrip>(engine, point, *object);
    if (auto edge = FindColumnEdge(engine, point, reach))
        return edge;
    if (IsOnSelectedText(engine, point))
        return std::make_unique<C_SelectedTextGrip>(engine, point);
    return nullptr;
}

void C_MouseGrip::DragTo(S_Point point)
{
    constexpr int32_t kClick = 45; // a mouse that moves less than three pixels has only clicked
    const int32_t dx = point.x - mFrom.x;
    const int32_t dy = point.y - mFrom.y;
    // mStep marks that the drag has begun. From then on short distances count as well, so an
    // object can be brought back to where it was.
    if (mEngine.CountChanges() != mChanges || (!mStep && std::max(std::abs(dx), std::abs(dy)) < kClick))
        return;
    if (!mStep)
        mStep = std::make_unique<C_EditStep>(mEngine.GetEditor(), mEngine.GetCaret());
    OnDragged(dx, dy);
    // Without the new count, the next call would take the grip's own change for a foreign one.
    mChanges = mEngine.CountChanges();
}

void C_MouseGrip::GiveUp()
{
    // The step must end before Undo, so that the whole drag is taken back as one.
    mStep.reset();
    // If the grip has changed nothing, Undo would take back an earlier edit.
    if (mChanges == mFormerChanges || mEngine.CountChanges() != mChanges)
        return;
    const S_TextRange selection = mEngine.GetSelection();
    mEngine.Undo();
    mEngine.Select(selection.begin, selection.end);
}

void C_MouseGrip::Drop(bool copies)
{
    if (mEngine.CountChanges() == mChanges)
        OnDropped(copies);
}

} // namespace client
