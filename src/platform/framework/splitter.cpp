// Panes and the bars between them.
//
// Along each direction stand: the frame, a pane, a gap, a pane, ..., the frame. The bar fills its gap; the edges of the
// panes are drawn over it.
#include "platform/framework/splitter.h"

#include "platform/framework/frame.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace platform {

namespace {

int LengthBefore(const auto& parts, int index, int gap)
{
    int length = 0;
    for (int i = 0; i < index; ++i)
        length += parts[static_cast<size_t>(i)].current + gap;
    return length;
}

} // namespace

BOOL CSplitterWnd::CreateStatic(CWnd* parent, int rows, int columns, DWORD style, int id)
{
    if (!parent || rows < 1 || columns < 1 || rows > 16 || columns > 16)
        return FALSE;
    mRows.assign(static_cast<size_t>(rows), {});
    mColumns.assign(static_cast<size_t>(columns), {});
    // The panes have edges of their own.
    parent->ModifyStyleEx(WS_EX_CLIENTEDGE, 0, SWP_FRAMECHANGED);
    return Create(nullptr, nullptr, style & ~(WS_HSCROLL | WS_VSCROLL), {}, parent, id);
}

BOOL CSplitterWnd::CreateView(int row, int column, CView* view, CSize size)
{
    if (row < 0 || row >= GetRowCount() || column < 0 || column >= GetColumnCount() || GetPane(row, column))
        return FALSE;
    Part& rowPart = mRows[static_cast<size_t>(row)];
    Part& columnPart = mColumns[static_cast<size_t>(column)];
    if (!rowPart.ideal)
        rowPart.ideal = size.cy;
    if (!columnPart.ideal)
        columnPart.ideal = size.cx;
    return view->Create(nullptr, nullptr, WS_VISIBLE, CRect({}, size), this, IdFromRowCol(row, column));
}

CWnd* CSplitterWnd::GetPane(int row, int column) const
{
    return GetDlgItem(IdFromRowCol(row, column));
}

BOOL CSplitterWnd::IsChildPane(const CWnd* window, int* row, int* column) const
{
    HWND pane = window ? window->m_hWnd : 0;
    while (pane && GetAncestor(pane, GA_PARENT) != m_hWnd)
        pane = GetAncestor(pane, GA_PARENT);
    const int place = pane ? platform::GetDlgCtrlID(pane) - kFirstPane : -1;
    if (place < 0 || place / 16 >= GetRowCount() || place % 16 >= GetColumnCount())
        return FALSE;
    if (row)
        *row = place / 16;
    if (column)
        *column = place % 16;
    return TRUE;
}

// --- Sizes ----------------------------------------------------------------------------------------------------------

void CSplitterWnd::GetRowInfo(int row, int& current, int& minimum) const
{
    const Part& part = mRows.at(static_cast<size_t>(row));
    current = part.current;
    minimum = part.minimum;
}

void CSplitterWnd::GetColumnInfo(int column, int& current, int& minimum) const
{
    const Part& part = mColumns.at(static_cast<size_t>(column));
    current = part.current;
    minimum = part.minimum;
}

void CSplitterWnd::SetRowInfo(int row, int ideal, int minimum)
{
    Part& part = mRows.at(static_cast<size_t>(row));
    part.ideal = std::max(ideal, 0);
    part.minimum = std::max(minimum, 0);
}

void CSplitterWnd::SetColumnInfo(int column, int ideal, int minimum)
{
    Part& part = mColumns.at(static_cast<size_t>(column));
    part.ideal = std::max(ideal, 0);
    part.minimum = std::max(minimum, 0);
}

// Each part gets what it wants as long as there is room, the last one the rest.
void CSplitterWnd::Divide(std::vector<Part>& parts, int length, int gap)
{
    int rest = std::max(length - gap * (static_cast<int>(parts.size()) - 1), 0);
    for (Part& part : parts) {
        part.current = &part == &parts.back() ? rest : std::min(part.ideal, rest);
        if (part.current < part.minimum)
            part.current = 0;
        rest -= part.current;
    }
}

CRect CSplitterWnd::PaneRect(int row, int column) const
{
    return {{m_cxBorder + LengthBefore(mColumns, column, m_cxSplitterGap),
             m_cyBorder + LengthBefore(mRows, row, m_cySplitterGap)},
            CSize(mColumns[static_cast<size_t>(column)].current, mRows[static_cast<size_t>(row)].current)};
}

void CSplitterWnd::RecalcLayout()
{
    const CRect client = ClientRect();
    if (client.IsRectEmpty() || mRows.empty())
        return;
    Divide(mColumns, client.Width() - 2 * m_cxBorder, m_cxSplitterGap);
    Divide(mRows, client.Height() - 2 * m_cyBorder, m_cySplitterGap);
    const HDWP moves = BeginDeferWindowPos(GetRowCount() * GetColumnCount());
    for (int row = 0; row < GetRowCount(); ++row)
        for (int column = 0; column < GetColumnCount(); ++column)
            if (const CWnd* pane = GetPane(row, column)) {
                const CRect rect = PaneRect(row, column);
                DeferWindowPos(moves, *pane, 0, rect.left, rect.top, rect.Width(), rect.Height(),
                               SWP_NOZORDER | SWP_NOACTIVATE);
            }
    EndDeferWindowPos(moves);
    DrawAllSplitBars(nullptr, client.Width(), client.Height());
}

// --- The active pane ------------------------------------------------------------------------------------------------

CWnd* CSplitterWnd::GetActivePane(int* row, int* column)
{
    const CFrameWnd* frame = GetParentFrame();
    CWnd* pane = frame ? frame->GetActiveView() : nullptr;
    if (!pane)
        pane = GetFocus();
    return IsChildPane(pane, row, column) ? pane : nullptr;
}

void CSplitterWnd::SetActivePane(int row, int column, CWnd* window)
{
    CWnd* pane = window ? window : GetPane(row, column);
    CFrameWnd* frame = GetParentFrame();
    auto* view = dynamic_cast<CView*>(pane);
    if (frame && view)
        frame->SetActiveView(view);
    if (pane)
        pane->SetFocus();
}

// --- Bars -----------------------------------------------------------------------------------------------------------

CRect CSplitterWnd::BarRect(int hit) const
{
    CRect rect = ClientRect();
    if (hit >= kHorizontalBar) {
        rect.top = m_cyBorder + LengthBefore(mRows, hit - kHorizontalBar + 1, m_cySplitterGap) - m_cySplitterGap;
        rect.bottom = rect.top + m_cySplitterGap;
    } else {
        rect.left = m_cxBorder + LengthBefore(mColumns, hit - kVerticalBar + 1, m_cxSplitterGap) - m_cxSplitterGap;
        rect.right = rect.left + m_cxSplitterGap;
    }
    return rect;
}

int CSplitterWnd::HitTest(CPoint point) const
{
    for (int column = 0; column + 1 < GetColumnCount(); ++column)
        if (BarRect(kVerticalBar + column).PtInRect(point))
            return kVerticalBar + column;
    for (int row = 0; row + 1 < GetRowCount(); ++row)
        if (BarRect(kHorizontalBar + row).PtInRect(point))
            return kHorizontalBar + row;
    return 0;
}

void CSplitterWnd::DrawAllSplitBars(CDC* dc, int, int)
{
    for (int column = 0; column + 1 < GetColumnCount(); ++column)
        OnDrawSplitter(dc, splitBar, BarRect(kVerticalBar + column));
    for (int row = 0; row + 1 < GetRowCount(); ++row)
        OnDrawSplitter(dc, splitBar, BarRect(kHorizontalBar + row));
    if (!dc || (!m_cxBorder && !m_cyBorder))
        return;
    for (int row = 0; row < GetRowCount(); ++row)
        for (int column = 0; column < GetColumnCount(); ++column) {
            CRect rect = PaneRect(row, column);
            rect.InflateRect(m_cxBorder, m_cyBorder);
            OnDrawSplitter(dc, splitBorder, rect);
        }
}

void CSplitterWnd::OnDrawSplitter(CDC* dc, ESplitType type, const CRect& rect)
{
    if (!dc) {
        InvalidateRect(rect, FALSE);
        return;
    }
    CRect edge = rect;
    if (type == splitBorder)
        dc->DrawEdge(edge, EDGE_SUNKEN, BF_RECT);
    else
        dc->FillRect(rect, GetSysColorBrush(COLOR_BTNFACE));
}

// --- Dragging -------------------------------------------------------------------------------------------------------

void CSplitterWnd::OnShowTracker(const CRect* rect)
{
    SetBand(m_hWnd, rect, BandStyle::Thick);
}

void CSplitterWnd::StartTracking(int hit)
{
    if (!hit || mTracking)
        return;
    mTracking = hit;
    mPointer = mTaken;
    SetCapture();
    SetFocus(); // for Enter and Escape
    const CRect bar = BarRect(hit);
    OnShowTracker(&bar);
}

void CSplitterWnd::StopTracking(BOOL accept)
{
    if (!mTracking)
        return;
    const int bar = std::exchange(mTracking, 0);
    OnShowTracker(nullptr);
    if (platform::GetCapture() == m_hWnd)
        ReleaseCapture();
    if (accept) {
        const bool vertical = bar < kHorizontalBar;
        auto& parts = vertical ? mColumns : mRows;
        const auto index = static_cast<size_t>(bar - (vertical ? kVerticalBar : kHorizontalBar));
        const CSize moved = mPointer - mTaken;
        const int length = parts[index].current + (vertical ? moved.cx : moved.cy);
        // The pane behind the bar gives what the one before it takes.
        const int both = parts[index].current + parts[index + 1].current;
        parts[index].ideal = std::clamp(length, 0, both);
        parts[index + 1].ideal = both - parts[index].ideal;
        RecalcLayout();
    }
    if (CWnd* pane = GetActivePane())
        SetActivePane(-1, -1, pane);
}

void CSplitterWnd::OnLButtonDown(UINT, CPoint point)
{
    mTaken = point;
    StartTracking(HitTest(point));
}

// Two quick drags are no double click.
void CSplitterWnd::OnLButtonDblClk(UINT flags, CPoint point)
{
    OnLButtonDown(flags, point);
}

void CSplitterWnd::OnMouseMove(UINT flags, CPoint point)
{
    if (!mTracking) {
        CWnd::OnMouseMove(flags, point);
        return;
    }
    const CRect client = ClientRect();
    mPointer = {std::clamp<int>(point.x, 0, client.right), std::clamp<int>(point.y, 0, client.bottom)};
    const CSize moved = mPointer - mTaken;
    CRect bar = BarRect(mTracking);
    if (mTracking < kHorizontalBar)
        bar.OffsetRect(moved.cx, 0);
    else
        bar.OffsetRect(0, moved.cy);
    OnShowTracker(&bar);
}

void CSplitterWnd::OnLButtonUp(UINT, CPoint)
{
    StopTracking(TRUE);
}

void CSplitterWnd::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (mTracking && (key == VK_RETURN || key == VK_ESCAPE))
        StopTracking(key == VK_RETURN);
    else
        CWnd::OnKeyDown(key, repeat, flags);
}

void CSplitterWnd::OnCancelMode()
{
    StopTracking(FALSE);
    CWnd::OnCancelMode();
}

void CSplitterWnd::OnCaptureChanged(CWnd* next)
{
    if (!next || next->m_hWnd != m_hWnd)
        StopTracking(FALSE);
    CWnd::OnCaptureChanged(next);
}

BOOL CSplitterWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    const int hit = mTracking ? mTracking : HitTest(point);
    if (!hit || hitTest != HTCLIENT || !window || window->m_hWnd != m_hWnd)
        return CWnd::OnSetCursor(window, hitTest, message);
    SetCursor(LoadCursor(0, hit < kHorizontalBar ? IDC_SIZEWE : IDC_SIZENS));
    return TRUE;
}

// --- Other messages -------------------------------------------------------------------------------------------------

void CSplitterWnd::OnPaint()
{
    CPaintDC dc(this);
    const CRect client = ClientRect();
    DrawAllSplitBars(&dc, client.Width(), client.Height());
}

BOOL CSplitterWnd::OnEraseBkgnd(CDC*)
{
    return TRUE; // panes and bars cover everything
}

void CSplitterWnd::OnSize(UINT type, int cx, int cy)
{
    CWnd::OnSize(type, cx, cy);
    if (type != SIZE_MINIMIZED)
        RecalcLayout();
}

// What the panes report is meant for whoever is around the splitter.
BOOL CSplitterWnd::OnCommand(WPARAM wParam, LPARAM lParam)
{
    return CWnd::OnCommand(wParam, lParam) ||
           platform::SendMessage(GetAncestor(m_hWnd, GA_PARENT), WM_COMMAND, wParam, lParam) != 0;
}

BOOL CSplitterWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (!CWnd::OnNotify(wParam, lParam, result))
        *result = platform::SendMessage(GetAncestor(m_hWnd, GA_PARENT), WM_NOTIFY, wParam, lParam);
    return TRUE;
}

} // namespace platform
