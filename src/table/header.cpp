// The entries of the header, and how wide they are.
#include "table/header.h"

#include "table/display_texts.h"
#include "table/grid.h"
#include "table/header_edit.h"

#include "base/text/number_texts.h"
#include "base/text/string_list.h"
#include "graphics/drawing/offscreen.h"
#include "graphics/values/image_value.h"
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
    return static_cast<int32_t>(std::clamp<int64_t>(width, 0, kWidest));
}

// The requested width -1 (all the room that is left) becomes this number when it is read from a stored text.
constexpr int32_t kReadFillWidth = INT32_MAX;

bool IsFill(const C_Gui_TabHeaderInfo& entry)
{
    return !entry.proportional && (entry.requestedWidth == -1 || entry.requestedWidth == kReadFillWidth);
}

int32_t WeightOf(const C_Gui_TabHeaderInfo& entry)
{
    return entry.requestedWidth < 1 ? kUsualWeight : LimitedWidth(entry.requestedWidth);
}

} // namespace

C_Gui_TabHeader::C_Gui_TabHeader(C_Gui_Table& table)
    : mTable(table)
{
}

C_Gui_TabHeader::~C_Gui_TabHeader() = default;

void C_Gui_TabHeader::Notify(bool changed, bool byUser, bool wasResizing)
{
    if (mListener)
        mListener->OnHeaderChanged(changed, byUser, wasResizing);
}

// --- Entries --------------------------------------------------------------------------------------------------------

C_Gui_TabHeaderInfo& C_Gui_TabHeader::AddEntry(const C_StringU& caption, int32_t width, bool fixed, int32_t position)
{
    if (position < 0 || position > GetEntryCount())
        position = GetEntryCount();
    auto entry = std::make_unique<C_Gui_TabHeaderInfo>();
    entry->requestedWidth = entry->actualWidth = width;
    entry->isFixed = fixed;
    entry->lines.resize(static_cast<size_t>(mLineCount));
    C_Gui_TabHeaderInfo& added = *entry;
    mEntries.insert(mEntries.begin() + position, std::move(entry));
    for (int32_t* index : {&sortEntry, &previousSortEntry})
        *index += *index >= position;
    SetCaption(position, 0, caption);
    return added;
}

void C_Gui_TabHeader::RemoveEntry(int32_t entry)
{
    if (!GetEntry(entry))
        return;
    for (int32_t* index : {&sortEntry, &previousSortEntry}) {
        if (*index == entry)
            *index = -1;
        else if (*index > entry)
            --*index;
    }
    mEntries.erase(mEntries.begin() + entry);
    mTable.UpdateLayout();
}

void C_Gui_TabHeader::Reorder(const std::vector<C_Gui_TabHeaderInfo*>& order)
{
    const C_Gui_TabHeaderInfo* sorted = GetEntry(sortEntry);
    const C_Gui_TabHeaderInfo* previous = GetEntry(previousSortEntry);
    std::vector<std::unique_ptr<C_Gui_TabHeaderInfo>> former = std::move(mEntries);
    mEntries.clear();
    for (C_Gui_TabHeaderInfo* wanted : order) {
        const auto found =
            std::find_if(former.begin(), former.end(), [&](const auto& entry) { return entry.get() == wanted; });
        if (wanted == sorted)
            sortEntry = GetEntryCount();
        if (wanted == previous)
            previousSortEntry = GetEntryCount();
        mEntries.push_back(std::move(*found));
    }
    mLaidOutWidth = -1;
    if (mbResizing || mbMoving) // the dragged column may stand elsewhere now, or may be gone
        StopDrag();
    FollowEditedCaption();
}

void C_Gui_TabHeader::SetLineCount(int32_t count)
{
    mLineCount = std::max(count, 1);
    for (const auto& entry : mEntries)
        entry->lines.resize(static_cast<size_t>(mLineCount));
    FollowEditedCaption();
    mTable.UpdateLayout();
}

void C_Gui_TabHeader::SetCaption(int32_t entry, int32_t line, const C_StringU& caption, const C_StringU& hint,
                                 bool editable, bool sunken, int32_t drawFlags)
{
    C_Gui_TabHeaderInfo* info = GetEntry(entry);
    if (!info || line < 0 || line >= static_cast<int32_t>(info->lines.size()))
        return;
    Line& changed = info->lines[static_cast<size_t>(line)];
    changed.caption = MakeDisplayText(caption);
    if (!mTable.options.hasMultiLineCaptions) {
        for (int32_t i = 0; i < changed.caption.GetLength(); ++i) {
            if (changed.caption[i] < u' ')
                changed.caption.SetAt(i, u' ');
        }
    }
    changed.hint = MakeDisplayText(hint);
    changed.isEditable = editable;
    changed.isSunken = sunken;
    changed.wasSet = true;
    if (drawFlags != -1)
        changed.drawFlags = drawFlags;
    mbEditableCaptions = std::any_of(mEntries.begin(), mEntries.end(), [](const auto& candidate) {
        return std::any_of(candidate->lines.begin(), candidate->lines.end(),
                           [](const Line& each) { return each.isEditable; });
    });
    mTable.UpdateLayout();
}

void C_Gui_TabHeader::SetRequestedWidth(int32_t entry, int32_t width)
{
    C_Gui_TabHeaderInfo* info = GetEntry(entry);
    if (!info || info->requestedWidth == width)
        return;
    info->requestedWidth = width;
    mTable.UpdateLayout();
}

bool C_Gui_TabHeader::SetColumnHidden(int32_t entry, bool hidden)
{
    C_Gui_TabHeaderInfo* info = GetEntry(entry);
    if (!info || info->isHidden == hidden)
        return false;
    if (hidden) { // an edit ends when its column is hidden
        if (mTable.GetEdit().GetCell() && mTable.GetEdit().GetCell()->GetColumn() == entry)
            mTable.GetEdit().End(EditEnd::CellHidden);
        mTable.GetSelection().ForgetColumn(entry);
    }
    info->isHidden = hidden;
    mTable.UpdateLayout();
    return true;
}

void C_Gui_TabHeader::SetShown(bool shown)
{
    if (std::exchange(mbShown, shown) != shown)
        mTable.UpdateLayout();
}

void C_Gui_TabHeader::SetFontId(uint16_t id)
{
    if (std::exchange(mFontId, id) != id)
        mTable.UpdateLayout();
}

// --- The layout as a text -------------------------------------------------------------------------------------------

C_StringU C_Gui_TabHeader::GetLayoutString() const
{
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
    const double value = ParseDoubleW(text.GetText());
    return static_cast<int32_t>(std::clamp<double>(value, INT32_MIN, INT32_MAX));
}

} // namespace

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

// --- Widths ---------------------------------------------------------------------------------------------------------

int32_t C_Gui_TabHeader::GetSeparator() const
{
    return mTable.options.hasColumnLines ? 1 : 0;
}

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
    mFirstVisible = std::max(mFirstScrolling, std::min(mFirstVisible, GetEntryCount() - 1));
}

void C_Gui_TabHeader::MarkMergedFollowers()
{
    for (const auto& entry : mEntries)
        entry->isMergedFollower = false;
    for (size_t i = 1; i + 1 < mEntries.size(); ++i) {
        if (mEntries[i]->joinMode == C_Gui_TabHeaderInfo::Join::WithCaption)
            mEntries[i + 1]->isMergedFollower = true;
    }
}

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
        if (entry->TakesRoom() && (entry->GetWidth() > 0 || !entry->autoSize))
            total += entry->GetWidth() + GetSeparator();
    }
    mTotalWidth = static_cast<int32_t>(std::clamp<int64_t>(total - GetSeparator(), 0, INT32_MAX));
}

// While a border is dragged the columns up to it keep their widths, and those behind share what is left.
bool C_Gui_TabHeader::CountsAsProportional(int32_t entry) const
{
    return GetEntry(entry)->proportional && entry != mFittedEntry && !(mbKeepsFitted && GetEntry(entry)->isFitted) &&
           !(mbResizing && entry <= mResizeCandidate);
}

// Columns of no width have a line behind them all the same, except for those that can never be seen.
static bool HasPlace(const C_Gui_TabHeaderInfo& entry)
{
    return entry.TakesRoom() && (entry.requestedWidth != 0 || entry.proportional || entry.resizable);
}

void C_Gui_TabHeader::LayoutColumns(int32_t width)
{
    if (mbLiteralWidths) {
        PlaceColumns();
        Notify(true, false, false);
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
                weights += separator + WeightOf(entry);
                ++sharing;
            } else {
                fixedSum += separator + entry.actualWidth;
            }
        }
    }
    const int64_t total = fixedSum + weights;
    if (!fill) {
        const bool isTooNarrow = sharing > 0 && fixedSum + kNarrowestShare * sharing > width;
        mbTooNarrow |= isTooNarrow;
        if (sharing == 0 || isTooNarrow) {
            PlaceColumns();
            Notify(GetActualWidths() != former, false, false);
            return;
        }
    }
    // Widths that the user chose while there was too little room stay until there is enough for them.
    if (mbUserResized && mbTooNarrow && width < total) {
        PlaceColumns();
        return;
    }
    mbTooNarrow = false;
    if (fill)
        fill->requestedWidth = fill->actualWidth = width - total < 1 ? kUsualWeight : LimitedWidth(width - total);

    // The end of each column is rounded, not its width, so that the columns fill the room exactly.
    const int64_t free = width - (total - weights);
    int64_t weight = 0;
    int64_t end = 0;
    for (int32_t i = 0; i < GetEntryCount(); ++i) {
        C_Gui_TabHeaderInfo& entry = *GetEntry(i);
        if (!entry.TakesRoom() || !CountsAsProportional(i))
            continue;
        weight += separator + WeightOf(entry);
        const int64_t begin = std::exchange(end, weights > 0 ? weight * free / weights : 0);
        entry.actualWidth = LimitedWidth(end - separator - begin);
    }
    PlaceColumns();
    Notify(GetActualWidths() != former, false, false);
}

void C_Gui_TabHeader::PlaceColumns()
{
    int64_t x = 0;
    for (const auto& entry : mEntries) {
        entry->layoutX = static_cast<int32_t>(std::min<int64_t>(x, INT32_MAX));
        if (mbLiteralWidths ? entry->TakesRoom() : HasPlace(*entry))
            x += entry->GetWidth() + GetSeparator();
    }
}

// --- Heights --------------------------------------------------------------------------------------------------------

int32_t C_Gui_TabHeader::GetImageRoom()
{
    return ScaleWidgetSize(18);
}

// Measures the captions in the room that painting gives them.
void C_Gui_TabHeader::MeasureLines(int32_t index, HDC dc) const
{
    C_Gui_TabHeaderInfo& entry = *GetEntry(index);
    const int32_t last = GetGroupEnd(index);
    int32_t room = entry.GetWidth() - 2 * kBesideLines - FindSortMark(index).GetRoom();
    for (int32_t next = index + 1; next <= last; ++next)
        room += GetEntry(next)->GetWidth() + GetSeparator();
    if (const C_Gui_TabColumn* column = mTable.GetColumn(last)) {
        const S_CellMargins margins = column->GetStamp().GetMargins();
        room -= margins.left + margins.right;
    }
    for (Line& line : entry.lines) {
        line.width = line.height = 0;
        const int32_t width =
            room - (line.leftImage > 0 ? GetImageRoom() : 0) - (line.rightImage > 0 ? GetImageRoom() : 0);
        if (entry.isMergedFollower || width <= 0)
            continue;
        if (const C_ImageValueRepresentation* image = mTable.GetImage(line.centreImage)) {
            line.width = std::min(width, image->GetWidth());
            line.height =
                image->GetWidth() > 0 ? image->GetHeight() * line.width / image->GetWidth() : ScaleWidgetSize(16);
            continue;
        }
        CRect rect(0, 0, width, 0xFFFF);
        const std::u16string_view text = line.caption.IsEmpty() ? std::u16string_view(u"X") : line.caption.GetView();
        DrawText(dc, text.data(), static_cast<int>(text.size()), &rect,
                 (mTable.options.hasMultiLineCaptions ? DT_WORDBREAK : DT_SINGLELINE) | DT_CALCRECT |
                     static_cast<UINT>(line.drawFlags) | DT_NOPREFIX);
        line.width = rect.Width();
        line.height = rect.Height() + (line.isEditable ? ScaleWidgetSize(2) : 0);
    }
}

void C_Gui_TabHeader::MeasureHeight()
{
    mHeight = 0;
    if (!mbShown || mEntries.empty())
        return;
    const HDC dc = GetThreadScreenDC();
    const HGDIOBJ former = SelectObject(dc, mTable.GetFont(mFontId));
    for (int32_t entry = 0; entry < GetEntryCount(); ++entry)
        MeasureLines(entry, dc);
    SelectObject(dc, former);
    mHeight = 2 * kAboveLines;
    for (size_t i = 0; i < static_cast<size_t>(mLineCount); ++i) {
        int32_t highest = 0;
        for (int32_t entry = 0; entry < GetEntryCount(); ++entry) {
            int32_t height = mEntries[static_cast<size_t>(entry)]->lines[i].height;
            if (const C_Gui_TabColumn* column = mTable.GetColumn(entry); column && i == 0) {
                const S_CellMargins margins = column->GetStamp().GetMargins();
                height += margins.top + margins.bottom;
            }
            highest = std::max(highest, height);
        }
        for (const auto& entry : mEntries)
            entry->lines[i].height = highest;
        mHeight += highest + kBelowLine;
    }
}

// --- By content -----------------------------------------------------------------------------------------------------

int32_t C_Gui_TabHeader::MeasureColumnContentWidth(int32_t entry, bool visibleRowsOnly)
{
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
        const int32_t aroundElement = margins.left + margins.right + kAroundContent; // an element covers this room, too
        widest =
            std::max(widest, elementWidth != -1 ? elementWidth - aroundElement : stamp.GetContentWidth(*cell) + button);
    }
    if (GetEntry(entry)->isGroupStart) {
        for (int32_t row = first; row <= last; ++row)
            widest = std::max(widest, GetGroupContentWidth(mTable, entry, row));
        return LimitedWidth(std::max(captions, widest));
    }
    const int32_t button = !isTypeless && column->GetStamp().AsButtonStamp() ? GetCellButtonWidth() : 0;
    const int32_t width = std::max(captions, widest) + button + margins.left + margins.right;
    return width > 0 ? LimitedWidth(width + kAroundContent) : 0;
}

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
        mbTooNarrow |= mTotalWidth > width;
    }
    mTable.UpdateLayout();
    Notify(GetActualWidths() != former, false, false);
    return true;
}

bool C_Gui_TabHeader::HasAutoSizeColumn() const
{
    return std::any_of(mEntries.begin(), mEntries.end(), [](const auto& entry) { return entry->autoSize; });
}

bool C_Gui_TabHeader::AutoSizeColumns()
{
    bool changed = false;
    for (int32_t i = 1; i < GetEntryCount(); ++i) {
        C_Gui_TabHeaderInfo& entry = *GetEntry(i);
        if (!entry.autoSize || !entry.TakesRoom())
            continue;
        int32_t width = MeasureColumnContentWidth(i, true);
        if (entry.minimumWidth > 0)
            width = std::max(width, entry.minimumWidth);
        if (entry.maximumWidth > 0)
            width = std::min(width, entry.maximumWidth);
        changed |= width != entry.actualWidth;
        entry.actualWidth = width;
        entry.requestedWidth = width;
    }
    if (changed) {
        const int32_t width = std::exchange(mLaidOutWidth, -1);
        Relayout(width);
        Notify(true, false, false);
    }
    return changed;
}

void C_Gui_TabHeader::SetSortMarker(int32_t column, int32_t mode)
{
    C_Gui_TabHeaderInfo* entry = GetEntry(column);
    if (!entry) {
        sortEntry = previousSortEntry = -1;
        mTable.Invalidate();
        return;
    }
    if (mode == C_Gui_Table::kToggle) {
        // A column remembers its direction while others are sorted; only another click turns it around.
        mode = entry->sortMarker == C_Gui_Table::kNotSorted ? C_Gui_Table::kAscending : entry->sortMarker;
        if (column == sortEntry && entry->sortMarker != C_Gui_Table::kNotSorted)
            mode = mode == C_Gui_Table::kAscending ? C_Gui_Table::kDescending : C_Gui_Table::kAscending;
    }
    entry->sortMarker = mode;
    if (mode != C_Gui_Table::kNotSorted && column != sortEntry)
        previousSortEntry = std::exchange(sortEntry, column);
    if (mTable.options.hasMultiLineCaptions) { // the mark takes room from its caption
        ForceLayout();
        mTable.NeedLayout();
    }
    mTable.Invalidate();
}

// --- Joined entries -------------------------------------------------------------------------------------------------

int32_t C_Gui_TabHeader::LastShownEntry() const
{
    int32_t entry = GetEntryCount() - 1;
    while (entry >= 0 && !GetEntry(entry)->TakesRoom())
        --entry;
    return entry;
}

int32_t C_Gui_TabHeader::GroupStart(int32_t entry, bool captionsOnly) const
{
    using Join = C_Gui_TabHeaderInfo::Join;
    while (entry > 0) {
        const Join join = GetEntry(entry - 1)->joinMode;
        if (join == Join::None || (captionsOnly && join != Join::WithCaption))
            break;
        --entry;
    }
    return entry;
}

int32_t C_Gui_TabHeader::GetGroupEnd(int32_t entry) const
{
    while (GetEntry(entry + 1) && GetEntry(entry + 1)->isMergedFollower)
        ++entry;
    return entry;
}

bool C_Gui_TabHeader::HasLineAlone(int32_t entry) const
{
    const C_Gui_TabHeaderInfo* info = GetEntry(entry);
    return info && info->paintedX && info->GetWidth() == 0 &&
           (info->requestedWidth != 0 || info->proportional || info->resizable);
}

bool C_Gui_TabHeader::IsResizable(int32_t entry) const
{
    if (!GetEntry(entry))
        return false;
    for (int32_t i = GroupStart(entry, false); i <= entry; ++i) {
        if (GetEntry(i)->resizable)
            return true;
    }
    return false;
}

// --- Scrolling ------------------------------------------------------------------------------------------------------

int32_t C_Gui_TabHeader::GetFixedWidth() const
{
    int32_t width = 0;
    for (const auto& entry : mEntries) {
        if (!entry->isFixed)
            break;
        if (!entry->isHidden)
            width += entry->GetWidth() + (entry->GetWidth() > 0 ? GetSeparator() : 0);
    }
    return width;
}

void C_Gui_TabHeader::SetScrollState(int32_t firstVisible, int32_t offset)
{
    if (firstVisible != -1)
        mFirstVisible = std::clamp(firstVisible, 0, std::max(GetEntryCount() - 1, 0));
    if (offset != -1)
        mScrollOffset = offset;
}

int32_t C_Gui_TabHeader::GetScrollX() const
{
    const C_Gui_TabHeaderInfo* first = GetEntry(mFirstScrolling);
    const C_Gui_TabHeaderInfo* visible = GetEntry(mFirstVisible);
    return first && visible ? std::max(visible->layoutX - first->layoutX, 0) + mScrollOffset : 0;
}

void C_Gui_TabHeader::ComputePaintPositions(int32_t width)
{
    const int32_t shift = GetScrollX();
    mbMoreToTheRight = false;
    mLastPainted = mFirstVisible;
    for (int32_t i = 0; i < GetEntryCount(); ++i) {
        C_Gui_TabHeaderInfo& entry = *GetEntry(i);
        entry.paintedX.reset();
        if (!entry.TakesRoom() || (IsScrollingColumn(i) && i < mFirstVisible))
            continue;
        const int32_t x = entry.layoutX - (IsScrollingColumn(i) ? shift : 0);
        if (x < width) {
            entry.paintedX = x;
            entry.paintedWidth = entry.GetWidth();
            mLastPainted = std::max(i, mFirstVisible);
        }
        mbMoreToTheRight |= x + entry.GetWidth() > width;
    }
}

void C_Gui_TabHeader::FillRoom(int32_t width)
{
    if (mTable.options.scrollsByPixels[0])
        ScrollToX(GetScrollX());
    ComputePaintPositions(width);
    while (!mTable.options.scrollsByPixels[0] && !mbMoreToTheRight && IsScrolledPastFixed()) {
        ScrollLeftOneColumn();
        ComputePaintPositions(width);
        if (!mbMoreToTheRight)
            continue;
        ScrollRightOneColumn();
        ComputePaintPositions(width);
        break;
    }
}

void C_Gui_TabHeader::ScrollLeftOneColumn()
{
    mScrollOffset = 0;
    do
        mFirstVisible = std::max(mFirstVisible - 1, std::max(mFirstScrolling, 0));
    while (mFirstVisible > mFirstScrolling && !GetEntry(mFirstVisible)->TakesRoom());
}

void C_Gui_TabHeader::ScrollRightOneColumn()
{
    if (!mbMoreToTheRight)
        return;
    mScrollOffset = 0;
    do
        mFirstVisible = std::min(mFirstVisible + 1, LastShownEntry());
    while (mFirstVisible < LastShownEntry() && !GetEntry(mFirstVisible)->TakesRoom());
}

void C_Gui_TabHeader::ScrollToX(int32_t x)
{
    const C_Gui_TabHeaderInfo* first = GetEntry(mFirstScrolling);
    if (!first)
        return;
    x = std::clamp(x, 0, std::max(mTotalWidth - mLaidOutWidth, 0));
    mFirstVisible = std::max(ColumnFromLayoutX(first->layoutX + x), mFirstScrolling);
    mScrollOffset = std::max(first->layoutX + x - GetEntry(mFirstVisible)->layoutX, 0);
}

void C_Gui_TabHeader::ScrollToColumnAtX(int32_t x)
{
    const C_Gui_TabHeaderInfo* first = GetEntry(mFirstScrolling);
    if (!first)
        return;
    x = std::max(x, 0) + first->layoutX;
    mFirstVisible = std::max(ColumnFromLayoutX(x), mFirstScrolling);
    if (GetEntry(mFirstVisible)->layoutX < x && mFirstVisible < LastShownEntry())
        ++mFirstVisible;
    mScrollOffset = 0;
}

bool C_Gui_TabHeader::EnsureColumnVisible(int32_t entry)
{
    const C_Gui_TabHeaderInfo* info = GetEntry(entry);
    if (!info || !info->TakesRoom() || !IsScrollingColumn(entry) || mLaidOutWidth < 0)
        return false;
    const int32_t formerFirst = mFirstVisible;
    const int32_t formerOffset = mScrollOffset;
    if (entry <= mFirstVisible) {
        mFirstVisible = entry;
        mScrollOffset = 0;
    }
    // Scrolls as far as needed, but not past the column's own beginning.
    while (mFirstVisible < entry) {
        ComputePaintPositions(mLaidOutWidth);
        if (info->paintedX && *info->paintedX + info->GetWidth() <= mLaidOutWidth)
            break;
        ScrollRightOneColumn();
    }
    return mFirstVisible != formerFirst || mScrollOffset != formerOffset;
}

// --- Hit tests ------------------------------------------------------------------------------------------------------

int32_t C_Gui_TabHeader::ColumnFromX(int32_t x, int32_t* percent) const
{
    // Fixed columns cover those that scroll, and they come first.
    for (int32_t i = 0; i < GetEntryCount(); ++i) {
        const C_Gui_TabHeaderInfo& entry = *GetEntry(i);
        if (!entry.paintedX || entry.actualWidth == 0 || x < *entry.paintedX || x > *entry.paintedX + entry.GetWidth())
            continue;
        if (percent)
            *percent = (x - *entry.paintedX) * 100 / std::max(entry.GetWidth(), 1);
        return i;
    }
    return -1;
}

int32_t C_Gui_TabHeader::ColumnFromLayoutX(int32_t x) const
{
    for (int32_t i = 0; i < GetEntryCount(); ++i) {
        const C_Gui_TabHeaderInfo& entry = *GetEntry(i);
        if (entry.TakesRoom() && x >= entry.layoutX && x <= entry.layoutX + entry.GetWidth())
            return i;
    }
    return -1;
}

int32_t C_Gui_TabHeader::LineFromY(int32_t y) const
{
    int32_t top = mTable.GetTopBand() + kAboveLines;
    if (mEntries.empty())
        return -1;
    for (size_t i = 0; i < mEntries.front()->lines.size(); ++i) {
        const int32_t height = mEntries.front()->lines[i].height;
        if (y >= top && y <= top + height)
            return static_cast<int32_t>(i);
        top += height + kBelowLine;
    }
    return -1;
}

int32_t C_Gui_TabHeader::ResizeGripFromPoint(int32_t x, int32_t y) const
{
    constexpr WidgetLength kReach{5};
    const int32_t row = y < mTable.GetDataRect().top ? -1 : mTable.RowFromY(y);
    for (int32_t i = GetEntryCount() - 1; i >= 0; --i) {
        const C_Gui_TabHeaderInfo& entry = *GetEntry(i);
        if (!entry.paintedX || !IsResizable(i))
            continue;
        // Without a header, the grip must not cover the buttons at the right end of the cells.
        const C_Gui_TabColumn* column = mTable.GetColumn(i);
        const bool hasButtons = !mbShown && column && column->GetStamp().AsButtonStamp();
        const int32_t right = std::min(*entry.paintedX + entry.GetWidth(), std::max(mLaidOutWidth, 0));
        // The grip must not cover the buttons of groups at the left end of the next column either.
        const C_Gui_TabColumn* next = mTable.GetColumn(i + 1);
        const C_Gui_TabField* beside = next && row >= 0 ? next->FindField(row) : nullptr;
        const int32_t reach = beside && beside->Has(C_Gui_TabField::kGroupStart) ? 1 : kReach;
        if (x >= right - (hasButtons ? 0 : std::min<int32_t>(entry.GetWidth(), kReach)) && x <= right + reach)
            return i;
    }
    return -1;
}

} // namespace client
