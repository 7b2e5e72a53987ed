// How wide the columns are: as stored, as they share the room, and as their content needs.
#include "table/header.h"

#include "table/column_groups.h"
#include "table/grid.h"

#include "base/text/number_texts.h"
#include "base/text/string_list.h"
#include "graphics/drawing/offscreen.h"
#include "gui/thread_resources.h"

#include <algorithm>
#include <numeric>

namespace client {

namespace {

constexpr int32_t kWidest = 32767;
constexpr WidgetLength kUsualWeight{100};
// Smallest width for each proportional column; with less room, they keep their requested widths.
constexpr WidgetLength kNarrowestShare{10};

constexpr int32_t LimitedWidth(int64_t width)
{
    // The sum comes in as 64 bits, so that it is limited before it is narrowed: -1 becomes 0 and
    // 40000 becomes 32767.
    return static_cast<int32_t>(std::clamp<int64_t>(width, 0, kWidest));
}

// The requested width -1 (all the room that is left) becomes this number when it is read from a stored text.
constexpr int32_t kReadFillWidth = INT32_MAX;

bool IsFill(const C_Gui_TabHeaderInfo& entry)
{
    // For a proportional column -1 does not mean the remaining room; WeightOf gives it the usual
    // weight instead.
    return !entry.proportional && (entry.requestedWidth == -1 || entry.requestedWidth == kReadFillWidth);
}

int32_t WeightOf(const C_Gui_TabHeaderInfo& entry)
{
    return entry.requestedWidth < 1 ? kUsualWeight : LimitedWidth(entry.requestedWidth);
}

} // namespace

// --- Widths ---------------------------------------------------------------------------------------------------------

int32_t C_Gui_TabHeader::GetSeparator() const
{
    return mTable.options.hasColumnLines ? 1 : 0;
}

// A snapshot taken before a change and compared afterwards, to tell Notify whether any width is
// new.
std::vector<int32_t> C_Gui_TabHeader::GetActualWidths() const
{
    std::vector<int32_t> widths;
    for (const auto& entry : mEntries)
        widths.push_back(entry->actualWidth);
    return widths;
}

void C_Gui_TabHeader::FindFirstScrollingEntry()
{
    const auto found =
        std::find_if(mEntries.begin(), mEntries.end(), [](const auto& entry) { return !entry->isFixed; });
    mFirstScrolling = found == mEntries.end() ? -1 : static_cast<int32_t>(found - mEntries.begin());
    // Keeps the first visible entry among the scrolling ones. With 5 entries, of which the first
    // is fixed, 7 becomes 4 and 0 becomes 1.
    mFirstVisible = std::max(mFirstScrolling, std::min(mFirstVisible, GetEntryCount() - 1));
}

void C_Gui_TabHeader::MarkMergedFollowers()
{
    for (const auto& entry : mEntries)
        entry->isMergedFollower = false;
    // Entry 0 never merges with its neighbour, and the last has none to merge with. Several
    // entries in a row with this mode form one longer group.
    for (size_t i = 1; i + 1 < mEntries.size(); ++i) {
        if (mEntries[i]->joinMode == C_Gui_TabHeaderInfo::Join::WithCaption)
            mEntries[i + 1]->isMergedFollower = true;
    }
}

// Columns of no width have a line behind them all the same, except for those that can never be seen.
static bool HasPlace(const C_Gui_TabHeaderInfo& entry)
{
    return entry.TakesRoom() && (entry.requestedWidth != 0 || entry.proportional || entry.resizable);
}

// Does nothing if the width is the one laid out last. To force a new layout after other changes,
// callers first set mLaidOutWidth to -1. Merging is marked before the columns are laid out, and
// the height is measured once their widths are known.
void C_Gui_TabHeader::Relayout(int32_t width)
{
    if (width == mLaidOutWidth)
        return;
    mLaidOutWidth = width;
    MarkMergedFollowers();
    LayoutColumns(width);
    MeasureHeight();
    FindFirstScrollingEntry();
    int64_t total = 0;
    for (const auto& entry : mEntries) {
        if (entry->TakesRoom() && (entry->GetWidth() > 0 || (HasPlace(*entry) && !entry->autoSize)))
            total += entry->GetWidth() + GetSeparator();
    }
    // The last column has no separator counted behind it: 100 and 50 with a separator of 1 give
    // 101 + 51 - 1 = 151. Without any column the sum would be negative, hence the lower limit.
    mTotalWidth = static_cast<int32_t>(std::clamp<int64_t>(total - GetSeparator(), 0, INT32_MAX));
}

// While a border is dragged the columns up to it keep their widths, and those behind share what is left.
bool C_Gui_TabHeader::CountsAsProportional(int32_t entry) const
{
    // AutoSizeColumn sets mFittedEntry and mbKeepsFitted for the time of its own layouts, to hold
    // fitted columns out of the sharing.
    return GetEntry(entry)->proportional && entry != mFittedEntry && !(mbKeepsFitted && GetEntry(entry)->isFitted) &&
           !(mbResizing && entry <= mResizeCandidate);
}

// The first loop gives each column its requested width and adds up what is fixed and what is
// shared. The second replaces the widths of the sharing columns. Each return in between therefore
// leaves the requested widths standing.
void C_Gui_TabHeader::LayoutColumns(int32_t width)
{
    // Widths read from a stored text are kept as they are; only the positions are worked out.
    if (mbLiteralWidths) {
        PlaceColumns();
        Notify({.areWidthsNew = true});
        return;
    }

    const int32_t separator = GetSeparator();
    const std::vector<int32_t> former = GetActualWidths();
    C_Gui_TabHeaderInfo* fill = nullptr;
    int64_t fixedSum = 0;
    int64_t weights = 0;
    int32_t sharing = 0;
    for (int32_t i = 0; i < GetEntryCount(); ++i) {
        C_Gui_TabHeaderInfo& entry = *GetEntry(i);
        if (!HasPlace(entry)) {
            entry.actualWidth = 0;
        } else if (IsFill(entry)) {
            fill = &entry;
        } else {
            entry.actualWidth = LimitedWidth(entry.requestedWidth);
            if (CountsAsProportional(i)) {
                // The separator is part of the weight, so that a column's share also pays for the
                // line behind it.
                weights += separator + WeightOf(entry);
                ++sharing;
            } else {
                fixedSum += separator + entry.actualWidth;
            }
        }
    }
    const int64_t total = fixedSum + weights;
    if (!fill) {
        // Three sharing columns beside a fixed sum of 300 need 300 + 3 * 10 = 330 at the usual
        // scale. In a room of 320 they are not shrunk but keep their requested widths, and the
        // table becomes wider than the room.
        const bool isTooNarrow = sharing > 0 && fixedSum + kNarrowestShare * sharing > width;
        mbTooNarrow |= isTooNarrow;
        if (sharing == 0 || isTooNarrow) {
            PlaceColumns();
            Notify({.areWidthsNew = GetActualWidths() != former});
            return;
        }
    }
    // Widths that the user chose while there was too little room stay until there is enough for them.
    if (mbUserResized && mbTooNarrow && width < total) {
        PlaceColumns();
        return;
    }
    mbTooNarrow = false;
    // The result also replaces the requested width, so from the next layout on this is a column
    // with an ordinary width. If nothing is left it gets 100 rather than disappearing.
    if (fill)
        fill->requestedWidth = fill->actualWidth = width - total < 1 ? kUsualWeight : LimitedWidth(width - total);

    // The end of each column is rounded, not its width, so that the columns fill the room exactly.
    const int64_t free = width - (total - weights);
    int64_t weight = 0;
    int64_t end = 0;
    for (int32_t i = 0; i < GetEntryCount(); ++i) {
        C_Gui_TabHeaderInfo& entry = *GetEntry(i);
        // A proportional entry that takes room also has a place, so these are the same entries
        // whose weights were added up above.
        if (!entry.TakesRoom() || !CountsAsProportional(i))
            continue;
        weight += separator + WeightOf(entry);
        // The new end is computed from the running sum of weights, and the old end becomes this
        // column's beginning. Three equal weights in a free room of 100 end at 33, 66 and 100, so
        // without separators the widths are 33, 33 and 34.
        const int64_t begin = std::exchange(end, weights > 0 ? weight * free / weights : 0);
        entry.actualWidth = LimitedWidth(end - separator - begin);
    }
    PlaceColumns();
    Notify({.areWidthsNew = GetActualWidths() != former});
}

void C_Gui_TabHeader::PlaceColumns()
{
    int64_t x = 0;
    for (const auto& entry : mEntries) {
        // Summed in 64 bits and cut only when stored, so that many wide columns cannot overflow.
        // An entry without a place gets the position at which the next one starts.
        entry->layoutX = static_cast<int32_t>(std::min<int64_t>(x, INT32_MAX));
        if (mbLiteralWidths ? entry->TakesRoom() : HasPlace(*entry))
            x += entry->GetWidth() + GetSeparator();
    }
}

// --- By content -----------------------------------------------------------------------------------------------------

int32_t C_Gui_TabHeader::MeasureColumnContentWidth(int32_t entry, bool visibleRowsOnly)
{
    // The result is the larger of the captions' width and the widest cell, plus margins and
    // padding. Hidden rows and missing cells do not count.
    C_Gui_TabColumn* column = mTable.GetColumn(entry);
    if (!column)
        return 0;
    constexpr WidgetLength kAroundContent{4};
    const HFONT font = mTable.GetFont(mFontId);
    int32_t captions = 0;
    for (const Line& line : GetEntry(entry)->lines) {
        const int32_t images = (line.leftImage > 0 ? GetImageRoom() : 0) + (line.rightImage > 0 ? GetImageRoom() : 0);
        const int32_t text = TextWidth(font, line.caption.GetView());
        captions = std::max(captions, (text > 0 ? text + kAroundContent : 0) + images);
    }
    // The mark must not hide the end of a caption when the user sorts by this column.
    if (captions > 0 && GetEntry(entry)->lines.front().rightImage <= 0)
        captions += MakeSortMark(true, true).GetRoom();
    const int32_t first = visibleRowsOnly ? std::max(mTable.GetScroll().GetTopRow(), 0) : 0;
    const int32_t last = visibleRowsOnly ? mTable.GetScroll().GetLastVisibleRow() : mTable.GetRowCount() - 1;
    const S_CellMargins margins = column->GetStamp().GetMargins();
    // In a typeless column the cells may differ in their stamps, so the button is added cell by
    // cell. Otherwise it is added once for the whole column at the end.
    const bool isTypeless = column->GetStamp().IsTypeless();
    int32_t widest = 0;
    for (int32_t row = first; row <= last; ++row) {
        C_Gui_TabField* cell = mTable.GetRow(row)->IsShown() ? column->GetField(row) : nullptr;
        if (!cell)
            continue;
        C_Gui_TabStamp& stamp = column->GetStamp().GetStampForField(cell);
        const int32_t element = cell->GetStateElementId();
        const int32_t elementWidth = element > 0 ? mTable.GetHostedElements().MeasureEmbeddedElement(element) : -1;
        const int32_t button = isTypeless && stamp.AsButtonStamp() ? GetCellButtonWidth() : 0;
        // Subtracted here because margins and padding are added to the widest cell at the end.
        // With margins of 2 and 2 and a padding of 4, an element of 80 counts as 72 and the column
        // gets 80 again.
        const int32_t aroundElement = margins.left + margins.right + kAroundContent; // an element covers this room, too
        widest =
            std::max(widest, elementWidth != -1 ? elementWidth - aroundElement : stamp.GetContentWidth(*cell) + button);
    }
    // The start of a group also has to hold the content of the group, and returns without the
    // margins and padding added below.
    if (GetEntry(entry)->isGroupStart) {
        for (int32_t row = first; row <= last; ++row)
            widest = std::max(widest, GetGroupContentWidth(mTable, entry, row));
        return LimitedWidth(std::max(captions, widest));
    }
    const int32_t button = !isTypeless && column->GetStamp().AsButtonStamp() ? GetCellButtonWidth() : 0;
    const int32_t width = std::max(captions, widest) + button + margins.left + margins.right;
    return width > 0 ? LimitedWidth(width + kAroundContent) : 0;
}

// Sets the column to the width of its content and, if it is proportional, lays out the others
// around it. The override is cleared so that it does not hide the new width.
bool C_Gui_TabHeader::AutoSizeColumn(int32_t entry, bool visibleRowsOnly)
{
    C_Gui_TabHeaderInfo* info = GetEntry(entry);
    if (!info)
        return false;
    const std::vector<int32_t> former = GetActualWidths();
    info->actualWidth = MeasureColumnContentWidth(entry, visibleRowsOnly);
    info->widthOverride.reset();
    info->requestedWidth = info->actualWidth;
    if (const int32_t width = mLaidOutWidth; width > 0 && info->proportional && !mbLiteralWidths) {
        // The columns that were never fitted share what is left. If there are none, the others may only get wider. Then
        // all keep these widths, as after a drag.
        mFittedEntry = entry;
        // In the first pass the columns fitted earlier keep their widths. The second pass lets
        // them share too, but runs only if the first left room unused. Setting mLaidOutWidth to -1
        // makes Relayout work although the width is the same.
        for (const bool keepsFitted : {true, false}) {
            if (!keepsFitted && mTotalWidth + GetSeparator() >= width)
                break;
            mbKeepsFitted = keepsFitted;
            mLaidOutWidth = -1;
            Relayout(width);
        }
        mFittedEntry = -1;
        mbKeepsFitted = false;
        info->isFitted = true;
        KeepWidths();
        // Remembers that the columns exceed the room, which LayoutColumns checks before it shares
        // the room anew.
        mbTooNarrow |= mTotalWidth > width;
    }
    mTable.UpdateLayout();
    Notify({.areWidthsNew = GetActualWidths() != former});
    return true;
}

bool C_Gui_TabHeader::HasAutoSizeColumn() const
{
    return std::any_of(mEntries.begin(), mEntries.end(), [](const auto& entry) { return entry->autoSize; });
}

bool C_Gui_TabHeader::AutoSizeColumns()
{
    bool changed = false;
    // Entry 0 is never sized by its content.
    for (int32_t i = 1; i < GetEntryCount(); ++i) {
        C_Gui_TabHeaderInfo& entry = *GetEntry(i);
        if (!entry.autoSize || !entry.TakesRoom())
            continue;
        int32_t width = MeasureColumnContentWidth(i, true);
        if (entry.minimumWidth > 0)
            width = std::max(width, entry.minimumWidth);
        // The maximum is applied last and so wins over a larger minimum: a content of 40 with a
        // minimum of 60 and a maximum of 50 gives 50. A limit of 0 or less does not apply.
        if (entry.maximumWidth > 0)
            width = std::min(width, entry.maximumWidth);
        changed |= width != entry.actualWidth;
        entry.actualWidth = width;
        entry.requestedWidth = width;
    }
    if (changed) {
        // Exchanging in -1 makes Relayout run again for the same width.
        const int32_t width = std::exchange(mLaidOutWidth, -1);
        Relayout(width);
        Notify({.areWidthsNew = true});
    }
    return changed;
}

// --- The layout as a text -------------------------------------------------------------------------------------------

C_StringU C_Gui_TabHeader::GetLayoutString() const
{
    // Writes a requested and an actual width for each entry, such as V1:120x120;80x95; for two.
    // Being written without a sign, a requested -1 appears as 4294967295.
    C_StringU text(u"V1:");
    for (const auto& entry : mEntries)
        text.AppendFormat(u"%ux%u;", static_cast<uint32_t>(entry->requestedWidth),
                          static_cast<uint32_t>(entry->actualWidth));
    return text;
}

namespace {

// Stops at the first character that is no digit; numbers beyond the range become the largest.
int32_t ReadWidth(const C_StringU& text)
{
    // Read as a double, because 4294967295 does not fit into 32 bits with a sign. The limit turns
    // it into INT32_MAX, which IsFill recognises.
    const double value = ParseDoubleW(text.GetText());
    return static_cast<int32_t>(std::clamp<double>(value, INT32_MIN, INT32_MAX));
}

} // namespace

// Pieces belong to entries by their position. A piece that is not a pair leaves its entry
// unchanged, and surplus pieces or entries are ignored. The flag must be set before the update, so
// that LayoutColumns does not share out the room over the widths just read.
void C_Gui_TabHeader::SetLayoutString(const C_StringU& text)
{
    C_StringList pieces;
    pieces.SplitTokensU(text.HasPrefix(u"V1:") ? text.Mid(3) : text, u";");
    for (int32_t i = 0; i < pieces.GetCount() && GetEntry(i); ++i) {
        C_StringList numbers;
        numbers.SplitTokensU(pieces[i], u"x");
        if (numbers.GetCount() != 2)
            continue;
        GetEntry(i)->requestedWidth = ReadWidth(numbers[0]);
        GetEntry(i)->actualWidth = LimitedWidth(ReadWidth(numbers[1]));
    }
    mbLiteralWidths = true;
    mTable.UpdateLayout();
}

} // namespace client
