/*
 * Lays up to two child windows over a table that scrolls by pixels, one for the fixed columns and
 * one for the header, and has the table's painter draw in them. Update works out their sizes, and
 * Place creates, resizes or removes them. Child windows of the table that stand over the captions
 * move into the header strip, and return to the table before the strip goes.
 */
#include "table/fixed_areas.h"

#include "table/grid.h"

namespace client {

void C_Gui_TableWnd::OnPaint()
{
    CPaintDC dc(this);
    mTable.GetPainter().PaintParts(dc);
}

LRESULT C_Gui_TableWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // The positions in the message can stay unchanged, because both windows have the same origin.
    if (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST)
        return mTable.SendMessage(message, wParam, lParam);
    return CWnd::WindowProc(message, wParam, lParam);
}

void S_TabFixedWindows::Update(bool needed)
{
    const C_Gui_TabHeader& header = mTable.GetHeader();
    const CRect& data = mTable.GetDataRect();
    const int32_t fixedWidth = std::min<int32_t>(header.GetFixedWidth(), data.right);
    Place(mFixedColumns, needed && mTable.options.scrollsByPixels[0] ? fixedWidth : 0, data.bottom);
    Place(mHeaderStrip, needed && mTable.options.scrollsByPixels[1] ? mTable.ClientRect().right : 0, data.top);
    if (mHeaderStrip && mTable.GetTopBand() > 0)
        DistributeChildren();
}

void S_TabFixedWindows::DistributeChildren()
{
    const CRect band(0, 0, mTable.ClientRect().right, mTable.GetTopBand());
    HWND next = platform::GetWindow(mTable.m_hWnd, GW_CHILD);
    while (const HWND child = next) {
        // The next sibling is fetched before the child moves, because SetParent takes the child
        // out of the table's chain.
        next = platform::GetWindow(child, GW_HWNDNEXT);
        CRect place;
        platform::GetWindowRect(child, &place);
        mTable.ScreenToClient(&place);
        CRect common;
        // Only a child that lies wholly in the band moves. If the band is 20 high, a child from 5
        // to 25 stays with the table.
        if (!place.IsRectEmpty() && common.IntersectRect(place, band) && common == place)
            platform::SetParent(child, mHeaderStrip->m_hWnd);
    }
}

void S_TabFixedWindows::Place(std::unique_ptr<C_Gui_TableWnd>& window, int32_t width, int32_t height)
{
    if (width <= 0 || height <= 0) {
        // The children must leave first, because destroying a window destroys its children, too.
        if (window)
            ReturnChildren(*window);
        window.reset();
        return;
    }
    if (!window) {
        window = std::make_unique<C_Gui_TableWnd>(mTable);
        window->CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_CLIPSIBLINGS, 0, 0, 0, 0,
                         mTable.m_hWnd, 0);
    }
    if (window->ClientRect().Size() != CSize(width, height))
        window->SetWindowPos(HWND_TOP, 0, 0, width, height, SWP_NOACTIVATE);
}

void S_TabFixedWindows::ReturnChildren(C_Gui_TableWnd& window)
{
    // Each SetParent removes the first child, so the loop ends when none is left.
    while (const HWND child = platform::GetWindow(window.m_hWnd, GW_CHILD))
        platform::SetParent(child, mTable.m_hWnd);
}

void S_TabFixedWindows::RedrawAll()
{
    for (const auto* window : {&mHeaderStrip, &mFixedColumns}) {
        if (*window)
            (*window)->Invalidate(FALSE);
    }
}

HWND S_TabFixedWindows::GetParentFor(int32_t column) const
{
    const bool stays = column <= mTable.GetHeader().GetLastFixedColumn();
    return mFixedColumns && stays ? mFixedColumns->m_hWnd : mTable.m_hWnd;
}

} // namespace client
