// The entries of the header, their heights, and how they scroll.
#include "table/header.h"

#include "table/display_texts.h"
#include "table/grid.h"
#include "table/header_edit.h"

#include "graphics/drawing/offscreen.h"
#include "graphics/values/image_value.h"
#include "gui/thread_resources.h"

#include <algorithm>
#include <numeric>

namespace client {

C_Gui_TabHeader::C_Gui_TabHeader(C_Gui_Table& table)
    : mTable(table)
{
}

C_Gui_TabHeader::~C_Gui_TabHeader() = default;

void C_Gui_TabHeader::Notify(const S_HeaderChange& change)
{
    if (mListener)
        mListener->OnHeaderChanged(change);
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
    FindFirstScrollingEntry(); // the user may scroll on before the next layout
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

// The next entry with room, or the same one if there is none.
int32_t C_Gui_TabHeader::FindRightOf(int32_t entry) const
{
    int32_t next = entry + 1;
    while (GetEntry(next) && !GetEntry(next)->TakesRoom())
        ++next;
    return GetEntry(next) ? next : entry;
}

void C_Gui_TabHeader::ScrollLeftOneColumn()
{
    if (mFirstScrolling < 0)
        return;
    mScrollOffset = 0;
    do // the first ones may be hidden
        mFirstVisible = std::max(mFirstVisible - 1, mFirstScrolling);
    while (mFirstVisible > mFirstScrolling && !GetEntry(mFirstVisible)->TakesRoom());
}

void C_Gui_TabHeader::ScrollRightOneColumn()
{
    if (!mbMoreToTheRight)
        return;
    mScrollOffset = 0;
    mFirstVisible = FindRightOf(mFirstVisible);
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
    while (mFirstVisible < entry && info->layoutX - GetScrollX() + info->GetWidth() > mLaidOutWidth) {
        mFirstVisible = FindRightOf(mFirstVisible);
        mScrollOffset = 0;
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
