// How high the rows are, which scroll bars there are, and where everything stands.
//
// Rows are measured when something about them has changed. As long as no cell is special, one measure holds for all.
#include "table/grid.h"
#include "table/tree_stamp.h"

#include "forms/form.h"
#include "table/display_texts.h"

#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

int32_t GetBarWidth()
{
    return GetSystemMetrics(SM_CXVSCROLL);
}

} // namespace

void C_Gui_Table::SetRedraw(bool enable)
{
    if (std::exchange(mbRedraw, enable) != enable && enable)
        Invalidate();
}

void C_Gui_Table::Invalidate(bool erase)
{
    if (!mbRedraw || !m_hWnd)
        return;
    CWnd::Invalidate(erase);
    mbAllIsDue = true;
    mFixedAreas.RedrawAll();
}

void C_Gui_Table::InvalidateCell(int32_t column, int32_t row)
{
    if (!mbRedraw || !m_hWnd || !mbLayoutValid || mFilling > 0)
        return;
    const CRect rect = GetCellRect(column, row);
    if (rect.IsRectEmpty())
        return;
    InvalidateRect(&rect, FALSE);
    mFixedAreas.RedrawAll();
}

void C_Gui_Table::InvalidateRow(int32_t row)
{
    if (!mbRedraw || !m_hWnd || !IsRow(row))
        return;
    if (!mbLayoutValid) {
        Invalidate();
        return;
    }
    const int32_t shift = row <= mLastFixedRow ? 0 : GetScrollY();
    const int32_t top = mDataRect.top + mPositions.GetPosition(row) - shift;
    const CRect line(0, top - 1, mDataRect.right, top + mPositions.GetPitch(row)); // includes the line above the row
    CRect visible;
    if (visible.IntersectRect(line, mDataRect)) {
        InvalidateRect(&visible, FALSE);
        mFixedAreas.RedrawAll();
    }
}

void C_Gui_Table::UpdateLayout(bool now)
{
    mbMeasureAll = true;
    mbLayoutValid = false;
    mFontHeights.clear();
    mHeader.ForceLayout();
    if (now)
        RecalcLayout();
    Invalidate();
}

void C_Gui_Table::SetTopBand(int32_t height)
{
    if (std::exchange(mTopBand, height) != height)
        UpdateLayout();
}

// --- Rows -----------------------------------------------------------------------------------------------------------

void C_Gui_Table::MeasureRowAgain(int32_t row)
{
    if (mbMeasureAll || !IsRow(row))
        return;
    // With more rows than this it is quicker to measure all of them.
    constexpr size_t kMost = 1000;
    if (mRowsToMeasure.size() >= kMost)
        mbMeasureAll = true;
    else if (mRowsToMeasure.empty() || mRowsToMeasure.back() != row)
        mRowsToMeasure.push_back(row);
    mbLayoutValid = false;
    Invalidate();
}

bool C_Gui_Table::ChangesHeight(uint16_t fontId) const
{
    const int32_t height = GetStandardFontHeight(fontId);
    return std::ranges::any_of(mColumns, [&](const auto& column) {
        const uint16_t usual = column->GetStamp().fontId;
        return GetStandardFontHeight(usual == kNoTableFont ? mDefaultStyle.fontId : usual) != height;
    });
}

void C_Gui_Table::MeasureRowAlone(int32_t row)
{
    if (!IsRow(row))
        return;
    mRows[static_cast<size_t>(row)].SetFlag(C_Gui_TabRow::kMeasuredAlone, true);
    MeasureRowAgain(row);
}

void C_Gui_Table::RowShownChanged(int32_t row)
{
    const bool shown = mRows[static_cast<size_t>(row)].IsShown();
    mPositions.SetPitch(row, shown ? mStandardHeight + GetLineHeight() : 0);
    if (shown)
        MeasureRowAgain(row);
    mbLayoutValid = false;
    Invalidate();
}

bool C_Gui_Table::HasVariableHeights() const
{
    return std::ranges::any_of(
        mColumns, [this](const auto& column) { return column->GetEntry().TakesRoom() && DiffersInHeight(*column); });
}

int32_t C_Gui_Table::GetUsualHeight(const C_Gui_TabColumn& column, int32_t row) const
{
    return column.GetEntry().isGroupStart ? GetGroupHeight(column.GetIndex(), row)
                                          : column.GetStamp().GetStandardHeight();
}

int32_t C_Gui_Table::ComputeStandardHeight(bool withVariable) const
{
    int32_t height = 1;
    for (const auto& column : mColumns) {
        if (column->GetEntry().TakesRoom() && (withVariable || !DiffersInHeight(*column)))
            height = std::max(height, GetUsualHeight(*column, -1));
    }
    return height;
}

// Only cells that may differ from the others of their column are measured, so the others need not exist.
int32_t C_Gui_Table::MeasureRow(int32_t row)
{
    C_Gui_TabRow& measured = mRows[static_cast<size_t>(row)];
    if (!measured.IsShown())
        return 0;
    if (mTreeStamp) {
        const C_Gui_TabField* node = GetField(mTreeStamp->GetColumnIndex(), row);
        bool expanded = true;
        if (node)
            node->GetExpanded(expanded);
        measured.SetFlag(C_Gui_TabRow::kExpanded, expanded);
    }
    if (measured.GetFixedHeight() >= 0)
        return measured.GetFixedHeight() + GetLineHeight();
    const bool selected = measured.Has(C_Gui_TabRow::kSelected);
    const bool isAlone = measured.Has(C_Gui_TabRow::kMeasuredAlone) || (selected && HasSelectionFonts());
    const bool focused = selected && HasSelectionFonts() && HasFocus();
    int32_t height = isAlone ? 1 : mAlikeHeight;
    for (const auto& column : mColumns) {
        const C_Gui_TabHeaderInfo& entry = column->GetEntry();
        if (!entry.TakesRoom() || (!isAlone && !DiffersInHeight(*column)))
            continue;
        if (entry.isGroupStart || column->GetIndex() == 0) {
            height = std::max(height, GetUsualHeight(*column, row));
            continue;
        }
        C_Gui_TabField* cell = column->GetField(row);
        C_Gui_TabStamp& stamp = column->GetStamp().GetStampForField(cell);
        height = std::max(height, stamp.MeasureCell(cell, entry.GetWidth(), focused, selected));
    }
    return height + GetLineHeight();
}

void C_Gui_Table::LayoutRows()
{
    const bool isVariable = HasVariableHeights();
    const auto isUsual = [&](const C_Gui_TabRow& row) {
        return row.IsShown() && !isVariable && !row.Has(C_Gui_TabRow::kMeasuredAlone) &&
               !(HasSelectionFonts() && row.Has(C_Gui_TabRow::kSelected));
    };
    // Measuring may make cells, which then ask for another measurement of their rows.
    const std::vector<int32_t> rows = std::exchange(mRowsToMeasure, {});
    if (mbMeasureAll) {
        GroupEqualValues();
        mStandardHeight = ComputeStandardHeight(true);
        mAlikeHeight = ComputeStandardHeight(false);
        mPositions.Reset(GetRowCount(), mStandardHeight + GetLineHeight());
        for (int32_t row = 0; row < GetRowCount(); ++row) {
            if (!isUsual(mRows[static_cast<size_t>(row)]))
                mPositions.SetPitch(row, MeasureRow(row));
        }
    } else {
        for (const int32_t row : rows) {
            const bool usual = isUsual(mRows[static_cast<size_t>(row)]);
            mPositions.SetPitch(row, usual ? mStandardHeight + GetLineHeight() : MeasureRow(row));
        }
    }
    mbMeasureAll = false;
    FindFixedRows();
}

void C_Gui_Table::FindFixedRows()
{
    for (int32_t row = 0; row <= mLastFixedRow && IsRow(row); ++row)
        mRows[static_cast<size_t>(row)].SetFlag(C_Gui_TabRow::kFixed, false);
    mLastFixedRow = -1;
    for (int32_t row = mPositions.NextShown(-1); row >= 0; row = mPositions.NextShown(row)) {
        const bool isFixed = mRows[static_cast<size_t>(row)].Has(C_Gui_TabRow::kMeasuredAlone) &&
                             std::any_of(mColumns.begin(), mColumns.end(), [&](const auto& column) {
                                 const C_Gui_TabField* cell = column->FindField(row);
                                 return cell && cell->Has(C_Gui_TabField::kFixedRow);
                             });
        if (!isFixed)
            break;
        mRows[static_cast<size_t>(row)].SetFlag(C_Gui_TabRow::kFixed, true);
        mLastFixedRow = row;
    }
}

// In columns that group equal values, a run of equal texts becomes one cell. It also ends where a run further left
// ends.
void C_Gui_Table::GroupEqualValues()
{
    using Field = C_Gui_TabField;
    std::vector<C_Gui_TabColumn*> grouping;
    for (const auto& column : mColumns) {
        if (column->GetEntry().groupsEqualValues)
            grouping.push_back(column.get());
    }
    if (grouping.empty())
        return;
    std::vector<Field*> starts(grouping.size(), nullptr);
    for (int32_t row = 0; row < GetRowCount(); ++row) {
        C_Gui_TabRow& grouped = mRows[static_cast<size_t>(row)];
        if (grouped.Has(C_Gui_TabRow::kInClosedGroup))
            grouped.SetFlag(C_Gui_TabRow::kShown, true);
        bool continues = true;
        bool isHidden = false;
        for (size_t i = 0; i < grouping.size(); ++i) {
            Field* cell = grouping[i]->GetField(row);
            if (!cell)
                continue;
            const bool wasCollapsed = cell->Has(Field::kGroupCollapsed);
            cell->SetFlag(Field::kGrouped, false);
            cell->SetFlag(Field::kGroupStart, false);
            Field* start = starts[i];
            continues = continues && start && !isHidden && start->GetText() == cell->GetText();
            if (!continues) {
                starts[i] = cell;
                cell->SetFlag(Field::kGroupCollapsed, wasCollapsed);
                continue;
            }
            start->SetFlag(Field::kGrouped, true);
            start->SetFlag(Field::kGroupStart, true);
            cell->SetFlag(Field::kGrouped, true);
            cell->SetFlag(Field::kGroupCollapsed, false);
            isHidden = start->Has(Field::kGroupCollapsed);
        }
        grouped.SetFlag(C_Gui_TabRow::kInClosedGroup, isHidden && grouped.Has(C_Gui_TabRow::kShown));
        if (isHidden)
            grouped.SetFlag(C_Gui_TabRow::kShown, false);
    }
    // A single cell is no group, so it cannot be closed.
    for (Field* start : starts) {
        if (start && !start->Has(Field::kGroupStart))
            start->SetFlag(Field::kGroupCollapsed, false);
    }
}

// --- Layout of the whole table --------------------------------------------------------------------------------------

void C_Gui_Table::RecalcLayout()
{
    const CRect client = m_hWnd ? ClientRect() : CRect();
    if (mbLayoutValid || client.IsRectEmpty())
        return;
    mbLayoutValid = true;
    for (const auto& column : mColumns)
        column->GetStamp().SyncInnerStamps();
    if (mbMeasureAll || mPositions.GetCount() != GetRowCount())
        UpdateRowNumberWidth();
    mbLayoutValid = true;

    mDataRect = client;
    const std::vector<int32_t> formerWidths = mHeader.GetActualWidths();
    mHeader.Relayout(client.Width() - (mbVerticalBar ? GetBarWidth() : 0));
    // Texts that wrap need more height when their column gets narrower.
    const auto widthsCount = [&] { return options.textMode == S_GridOptions::kWordWrap || HasVariableHeights(); };
    if (mHeader.GetActualWidths() != formerWidths && widthsCount())
        mbMeasureAll = true;
    LayoutRows();
    if (mTopRow < 0 && GetRowCount() > 0)
        mTopRow = mPositions.NextShown(-1);
    if (mHeader.HasAutoSizeColumn() && mHeader.AutoSizeColumns() && widthsCount()) {
        mbMeasureAll = true;
        LayoutRows();
    }
    if (DecideBars(client) && widthsCount()) {
        mbMeasureAll = true;
        LayoutRows();
    }
    PlaceBars();
    RepositionEditors();
    if (m_hWnd && mPositions.GetTotal() != mReportedHeight)
        SetTimer(kContentHeightTimer, 1);
}

void C_Gui_Table::RepositionEditors()
{
    mHeader.PlaceCaptionEditor();
    mEdit.Reposition();
}

bool C_Gui_Table::DecideBars(const CRect& client)
{
    const bool hadVerticalBar = mbVerticalBar;
    const int32_t bar = GetBarWidth();
    mbVerticalBar = false;
    for (int pass = 0; pass < 2; ++pass) {
        const int32_t width = client.Width() - (mbVerticalBar ? bar : 0);
        mHeader.Relayout(width);
        mbHorizontalBar =
            options.allowsHorizontalBar && mHeader.GetFirstScrollingEntry() >= 0 && mHeader.GetTotalWidth() > width;
        mDataRect = client;
        mDataRect.right = client.left + width;
        mDataRect.bottom -= mbHorizontalBar ? bar : 0;
        mDataRect.top = std::min(mTopBand + mHeader.GetHeight(), static_cast<int32_t>(mDataRect.bottom));
        const int32_t total = mPositions.GetTotal();
        const bool isTooHigh = total > 0 && total - GetLineHeight() > mDataRect.Height();
        const bool wants = options.allowsVerticalBar && !options.suppressesVerticalBar && (HasMoreRows() || isTooHigh);
        if (!wants || mbVerticalBar)
            break;
        mbVerticalBar = true;
    }
    if (!mbHorizontalBar)
        mHeader.SetScrollState(std::max(mHeader.GetFirstScrollingEntry(), 0), 0);
    mHeader.FillRoom(mDataRect.Width());
    return mbVerticalBar != hadVerticalBar;
}

void C_Gui_Table::ShowBar(std::unique_ptr<C_Gui__SnapshotScrollbar>& bar, bool vertical, bool show, const CRect& rect,
                          const SCROLLINFO& info)
{
    if (!show) {
        if (bar && bar->GetStyle() & WS_VISIBLE) {
            bar->ShowWindow(SW_HIDE);
            SetTimer(kHiddenBarTimer, kHiddenBarLife);
        }
        return;
    }
    const bool isNew = !bar;
    if (isNew) {
        bar = std::make_unique<C_Gui__SnapshotScrollbar>(vertical);
        bar->CreateBar(m_hWnd, this);
    }
    bar->SetScrollInfo(SB_CTL, &info);
    if (isNew || bar->WindowRect().Size() != rect.Size() || !bar->IsWindowVisible())
        bar->SetWindowPos(HWND_TOP, rect.left, rect.top, rect.Width(), rect.Height(), SWP_SHOWWINDOW | SWP_NOACTIVATE);
    else
        bar->SetWindowPos(HWND_TOP, rect.left, rect.top, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE);
    if (isNew && mScrollListener)
        mScrollListener->OnScrollChanged(-1, -1, nullptr);
}

// A form may have hundreds of tables, few of which need bars for long, so hidden bars are deleted after a while.
void C_Gui_Table::FreeHiddenBars()
{
    KillTimer(kHiddenBarTimer);
    for (std::unique_ptr<C_Gui__SnapshotScrollbar>* bar : {&mHorizontalBar, &mVerticalBar}) {
        if (!*bar || (*bar)->GetStyle() & WS_VISIBLE)
            continue;
        if (platform::GetCapture() == (*bar)->m_hWnd) // the bar is in use
            SetTimer(kHiddenBarTimer, kHiddenBarLife);
        else
            bar->reset();
    }
}

// The bars begin behind the columns and rows that do not scroll.
void C_Gui_Table::PlaceBars()
{
    const int32_t bar = GetBarWidth();
    const int32_t fixedWidth = std::min(mHeader.GetFixedWidth(), mDataRect.Width());

    SCROLLINFO across;
    across.fMask = SIF_ALL;
    across.nMax = std::max(mHeader.GetTotalWidth() - fixedWidth, 0);
    across.nPage = static_cast<UINT>(std::max(mDataRect.Width() - fixedWidth, 0)) + 1;
    across.nPos = mHeader.GetScrollX();
    ShowBar(mHorizontalBar, false, mbHorizontalBar,
            CRect(mDataRect.left + fixedWidth, mDataRect.bottom, mDataRect.right, mDataRect.bottom + bar), across);

    if (!mbVerticalBar && !options.delegatesScrolling && mTopRow > 0 && mLastFixedRow < 0) {
        mTopRow = mPositions.NextShown(-1);
        mTopRowOffset = 0;
        OnTopRowChanged(mTopRow);
    } else if (!options.delegatesScrolling) {
        ClampTopRow();
    }
    SCROLLINFO down;
    down.fMask = SIF_ALL;
    down.nPage = static_cast<UINT>(std::max(GetVisibleHeight(), 1));
    down.nMax = GetLastScrollY() + static_cast<int32_t>(down.nPage) - 1;
    down.nPos = GetScrollY();
    if (options.delegatesScrolling)
        AdjustVerticalScroll(down);
    ShowBar(mVerticalBar, true, mbVerticalBar,
            CRect(mDataRect.right, mDataRect.top + GetFixedHeight(), mDataRect.right + bar, mDataRect.bottom), down);
}

bool C_Gui_Table::NeedsHorizontalBarAt(int32_t width)
{
    const int32_t barWidth = mbVerticalBar ? GetBarWidth() : 0;
    mHeader.Relayout(width - barWidth);
    const bool needs = options.allowsHorizontalBar && mHeader.GetFirstScrollingEntry() >= 0 && width > barWidth &&
                       mHeader.GetTotalWidth() > width - barWidth;
    // The user may be dragging a column, so all columns get their real widths again at once.
    mHeader.ForceLayout();
    mbLayoutValid = false;
    RecalcLayout();
    Invalidate();
    return needs;
}

void C_Gui_Table::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    if (width <= 0 || height <= 0)
        return;
    int32_t column, row;
    const bool wasVisible = GetCurrentCell(column, row) && mbLayoutValid && GetRowScreenPosition(row) >= 0;
    mbLayoutValid = false;
    mHeader.ForceLayout();
    RecalcLayout();
    // While a field grows with the text that the user types, the tables around it do not scroll.
    if (wasVisible && !C_Client__Form::IsTablePositionKept())
        EnsureCellVisible(column, row);
    Invalidate();
}

// --- Positions ------------------------------------------------------------------------------------------------------

int32_t C_Gui_Table::GetFirstScrolledRow() const
{
    if (mLastFixedRow < 0)
        return mTopRow;
    const int32_t row = std::max(mTopRow, 0) + mLastFixedRow + 1;
    return IsRow(row) ? row : -1;
}

int32_t C_Gui_Table::GetScrollY() const
{
    const int32_t first = GetFirstScrolledRow();
    return first < 0 ? 0 : mPositions.GetPosition(first) - GetFixedHeight() + mTopRowOffset;
}

// Rows that scroll by whole ones end at the border of a row, which may leave less than a row empty below the last one.
int32_t C_Gui_Table::GetLastScrollY() const
{
    const int32_t last = options.scrollsByPixels[1]
                             ? mPositions.GetTotal() - mDataRect.Height()
                             : mPositions.GetPosition(TopRowForLastRow(GetRowCount() - 1)) - GetFixedHeight();
    return std::max(last, 0);
}

int32_t C_Gui_Table::GetRowScreenPosition(int32_t row) const
{
    return FindRowY(row).value_or(-1);
}

std::optional<int32_t> C_Gui_Table::FindRowY(int32_t row) const
{
    if (!IsRow(row) || mPositions.GetCount() <= row || mPositions.GetPitch(row) == 0)
        return std::nullopt;
    const int32_t y = mPositions.GetPosition(row);
    if (row <= mLastFixedRow)
        return mDataRect.top + y;
    const int32_t onScreen = y - GetScrollY();
    const bool isVisible = onScreen + mPositions.GetPitch(row) > GetFixedHeight() && onScreen < mDataRect.Height();
    return isVisible ? std::optional(mDataRect.top + onScreen) : std::nullopt;
}

CRect C_Gui_Table::GetColumnRect(int32_t column) const
{
    const C_Gui_TabHeaderInfo* entry = mHeader.GetEntry(FindGroupStart(column));
    if (!entry || !entry->paintedX)
        return {};
    return CRect(*entry->paintedX, mDataRect.top, *entry->paintedX + entry->GetWidth(), mDataRect.bottom);
}

CRect C_Gui_Table::GetCellRect(int32_t column, int32_t row) const
{
    CRect rect = GetColumnRect(column);
    const std::optional<int32_t> y = FindRowY(row);
    if (rect.IsRectEmpty() || !y)
        return {};
    rect.top = *y;
    rect.bottom = *y + mPositions.GetPitch(row) - GetLineHeight();
    return IsInGroup(column) ? PlaceInGroup(column, row, rect) : rect;
}

POINT C_Gui_Table::GetCellPosition(int32_t column, int32_t row) const
{
    const C_Gui_TabHeaderInfo* entry = mHeader.GetEntry(column);
    return {entry ? entry->paintedX.value_or(-1) : -1, GetRowScreenPosition(row)};
}

int32_t C_Gui_Table::RowFromY(int32_t y, int32_t* percent) const
{
    y -= mDataRect.top;
    if (y >= GetFixedHeight())
        y += GetScrollY();
    const int32_t row = mPositions.RowAt(y);
    if (percent) {
        const int32_t height = row < 0 ? 0 : mPositions.GetPitch(row);
        *percent = row < 0 ? -100 : (y - mPositions.GetPosition(row)) * 100 / std::max(height, 1);
    }
    return row;
}

} // namespace client
