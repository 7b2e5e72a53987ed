// How the system's tabs look in forms: in the colours of their pages, with icons, and with a box that closes the page.

#include "forms/containers/tab_control.h"

#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/drawing/offscreen.h"
#include "graphics/gdi/snapshot_flag.h"
#include "gui/lengths.h"

#include "platform/controls/tab.h"
#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr int32_t kRise = 2; // the current tab stands higher than the others

constexpr WidgetLength kCloseWidth{14};

} // namespace

void C_Feme_Register::GetStripColours(COLORREF& background, COLORREF& frame) const
{
    background = GetParentElement() ? GetParentElement()->GetBackColor() : GetBackColor();
    frame = GetFrameColor();
}

// Without a frame both edges have the colour that PaintTabs puts behind the tabs, so they can't be
// seen. A frame without a colour of its own gets white and grey for a raised look, and a given
// colour is used for both edges.
std::pair<COLORREF, COLORREF> C_Feme_Register::GetEdgeColours() const
{
    if (!HasFrameStyle())
        return {GetParentElement()->GetBackColor(), GetParentElement()->GetBackColor()};
    if (GetFrameColor() == kNoColourWord)
        return {0xFFFFFF, 0x808080};
    return {GetFrameColor(), GetFrameColor()};
}

void C_Feme_Register::OnPaint()
{
    // Must come before the painting: it stores the place of the arrows, and DrawTab cuts the tabs
    // off there. In the system's look it removes the client's bar, so that the arrows serve again.
    if (!mStrip)
        PlaceScrollBar(!HasSystemLook());
    if (HasSystemLook()) {
        if (t_SnapshotRendering) // pictures show no tab under the mouse
            DefWindowProc(WM_MOUSELEAVE, 0, 0);
        return C_Fe_TabCtrl::OnPaint();
    }
    CPaintDC dc(this);
    const RECT client = ClientRect();
    // Everything is drawn on the surface first and copied in one go. As OnEraseBkgnd erases
    // nothing, the drawing has to cover the whole client area.
    const C_OffscreenDC& surface = GetThreadOffscreenDC(m_hWnd, GetStateBackColor(kGenericColours));
    if (mStrip)
        mStrip->Paint(surface.m_hDC);
    else
        PaintTabs(surface.m_hDC);
    BlitThreadSurface(dc.m_hDC, client.right, client.bottom);
}

void C_Feme_Register::PaintTabs(HDC dc)
{
    const RECT client = ClientRect();
    const COLORREF around = GetParentElement()->GetBackColor();
    FillSolid(dc, client, around);
    if (mTabs.empty())
        return;
    const RECT area = GetPageArea(client);
    FillSolid(dc, area, mCurrentPage ? mCurrentPage->GetBackColor() : around);
    DrawPageFrame(dc, area);
    const int32_t current = GetCurSel();
    // Tabs are drawn from the last to the first, and the current one at the end. It reaches over
    // the page's frame, and its shadow darkens pixels of its neighbour, which must be there by
    // then.
    for (int32_t tab = GetItemCount(); tab-- > 0;) {
        if (tab != current)
            DrawTab(dc, tab);
    }
    if (current >= 0)
        DrawTab(dc, current);
}

// Two pixels around the page. A side that blends into the form has no line.
void C_Feme_Register::DrawPageFrame(HDC dc, const RECT& area) const
{
    const COLORREF face = GetSysColor(COLOR_BTNFACE);
    const auto [light, dark] = GetEdgeColours();
    const auto colour = [&](uint32_t side, COLORREF line) { return HasExStyle(side) ? face : line; };
    // A page area from 10,30 to 110,130 gives a frame from 8,28 to 112,132. The inner ring is
    // always in the face colour; the outer one is light at the left and top and dark at the right
    // and bottom. Lines drawn later win the corners, so the one at the top right is dark.
    const RECT frame{area.left - 2, area.top - 2, area.right + 2, area.bottom + 2};
    DrawRectFrame(dc, frame.left + 1, frame.top + 1, frame.right - frame.left - 2, frame.bottom - frame.top - 2, face);
    FillSolid(dc, {frame.left, frame.top, frame.left + 1, frame.bottom}, colour(kLeftBlends, light));
    FillSolid(dc, {frame.left, frame.top, frame.right, frame.top + 1}, colour(kTopBlends, light));
    FillSolid(dc, {frame.right - 1, frame.top, frame.right, frame.bottom}, colour(kRightBlends, dark));
    FillSolid(dc, {frame.left, frame.bottom - 1, frame.right, frame.bottom}, colour(kBottomBlends, dark));
}

void C_Feme_Register::DrawTab(HDC dc, int32_t tab)
{
    RECT rect;
    GetItemRect(tab, &rect);
    // With the limit at 180, a tab from 150 to 230 is cut to 150 to 180, and one that starts at
    // 190 is left out.
    rect.right = std::min<LONG>(rect.right, GetTabsEnd());
    if (rect.right <= rect.left)
        return;
    const bool atBottom = mAttributeWord & kTabsAtBottom;
    const bool current = tab == GetCurSel();
    C_Feme_Registerseite& page = *mTabs[static_cast<size_t>(tab)];
    // Leaves a column free between neighbours. As for the heights, with tabs at the top and a rect
    // from 4 to 24, the current tab covers 4 to 26 and the others 6 to 24. At the bottom, 100 to
    // 120 becomes 98 to 120 and 100 to 118.
    --rect.right;
    // The current tab reaches over the frame of the page, and the others are lower than it.
    if (atBottom)
        (current ? rect.top : rect.bottom) -= kRise;
    else
        (current ? rect.bottom : rect.top) += kRise;

    if (current && !atBottom)
        DrawTabShadow(dc, rect);
    const COLORREF colour = page.GetTabColour(current);
    // The half that is next to the page gets the shaded colour: the lower one for tabs at the top,
    // the upper one for tabs at the bottom.
    const LONG middle = (rect.top + rect.bottom) / 2;
    FillSolid(dc, {rect.left, rect.top, rect.right, middle}, atBottom ? ShadeColor(colour, -6) : colour);
    FillSolid(dc, {rect.left, middle, rect.right, rect.bottom}, atBottom ? colour : ShadeColor(colour, -6));
    const auto [light, dark] = GetEdgeColours();
    // The edge away from the page. The edge towards the page gets no line, so the current tab runs
    // into its page.
    const LONG far = atBottom ? rect.bottom - 1 : rect.top;
    FillSolid(dc, {rect.left, rect.top, rect.left + 1, rect.bottom}, light);
    FillSolid(dc, {rect.left + 1, far, rect.right - 1, far + 1}, atBottom ? dark : light);
    FillSolid(dc, {rect.right - 1, rect.top, rect.right, rect.bottom}, dark);
    DrawTabLabel(dc, page, rect);
}

// The current tab throws a shadow on the one at its right.
void C_Feme_Register::DrawTabShadow(HDC dc, const RECT& rect) const
{
    constexpr int32_t kWidth = 5;
    constexpr int32_t kFirstRow = 4;
    constexpr int32_t kFullRow = 8;
    const int32_t lower = mAttributeWord & kSeveralRows ? 2 : 0;
    for (int32_t i = 1; i <= kWidth; ++i) {
        const int32_t x = rect.right + kWidth - i;
        // DrawTab has lengthened the rect by kRise, which is taken off here, so that the shadow
        // ends before the frame of the page.
        for (int32_t row = kFirstRow; rect.top + lower + row < rect.bottom - kRise; ++row) {
            // The share of the colour that remains, out of 255. It falls with each row down to
            // kFullRow and with each column nearer to the tab. Beside the tab (i = 5) it is 225 in
            // row 4 and 105 from row 8 on, so a value of 200 becomes 82. In the outermost column
            // (i = 1) it is still 225 at full depth.
            const int32_t part = 255 + std::max(3 - row, 3 - kFullRow) * 6 * i;
            const int32_t y = rect.top + lower + row;
            const COLORREF below = GetPixel(dc, x, y);
            const auto darken = [part](BYTE value) { return static_cast<BYTE>(value * part / 255); };
            SetPixelOpaque(dc, x, y, RGB(darken(GetRValue(below)), darken(GetGValue(below)), darken(GetBValue(below))));
        }
    }
}

// The box is as high as the tab but moved by one pixel towards the page. With a width of 14, a tab
// at the top from 10,4 to 100,24 has its box from 85,5 to 99,25.
RECT C_Feme_Register::GetCloseBox(const RECT& tab) const
{
    const int32_t lift = mAttributeWord & kTabsAtBottom ? -1 : 1;
    return {tab.right - kCloseWidth - 1, tab.top + lift, tab.right - 1, tab.bottom + lift};
}

void C_Feme_Register::DrawTabCaption(HDC dc, const C_Feme_Registerseite& page, RECT place, bool current) const
{
    constexpr UINT kFormat = DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS;
    const C_StringU caption = page.GetCaption();
    // The former font is selected again at the end, because the device context belongs to the
    // caller and is used for further tabs.
    const HGDIOBJ font = SelectObject(dc, C_Client__Element::GetFont());
    SetBkMode(dc, TRANSPARENT);
    // The white copy, a pixel lower and further right, must be drawn first. The text then lies
    // over it and looks engraved.
    if (!page.IsInsideEnabled()) {
        RECT relief{place.left + 1, place.top + 1, place.right + 1, place.bottom + 1};
        SetTextColor(dc, 0xFFFFFF);
        DrawText(dc, caption.GetText(), -1, &relief, kFormat);
    }
    SetTextColor(dc, page.GetTextColour(current));
    DrawText(dc, caption.GetText(), -1, &place, kFormat);
    SelectObject(dc, font);
}

void C_Feme_Register::DrawTabLabel(HDC dc, C_Feme_Registerseite& page, RECT rect)
{
    constexpr WidgetLength kInset{2}, kAroundIcon{4};
    const int32_t icon = GetMenuIconSize();
    const bool current = TabOf(&page) == GetCurSel();
    const bool isHot = &page == mHotPage && !t_SnapshotRendering;
    RECT text{rect.left + kInset + 1, rect.top, rect.right - kInset, rect.bottom};
    if (page.HasTabIcon()) {
        const int32_t height = rect.bottom - rect.top;
        // The icon is centred if there is room around it, and otherwise stands on the lower edge.
        // For an icon of 16 and a margin of 4, a height of 24 puts it 4 below the top, while a
        // height of 18 is too small for centring.
        const int32_t y = height >= icon + kAroundIcon ? rect.top + (height - icon) / 2 : rect.bottom - icon;
        page.DrawTabIcon(dc, text.left, y, current);
        text.left += icon + kInset;
    }
    // The caption ends before the close box, so a long one gets its dots there instead of running
    // under the picture.
    if (isHot)
        text.right = std::min<LONG>(text.right, rect.right - kCloseWidth);
    DrawTabCaption(dc, page, text, current);
    if (current && !t_SnapshotRendering && platform::GetFocus() == m_hWnd && !(mAttributeWord & kTabsHideFocus)) {
        const RECT focus{rect.left + 2, rect.top + 2, rect.right - 2, rect.bottom - 2};
        DrawFocusRect(dc, &focus);
    }
    C_GDIImage* close = isHot ? GetController()->GetPicture(WidgetPicture::TabClose) : nullptr;
    if (close)
        close->Draw(dc, rect.right - kCloseWidth + kInset, rect.top + ScaleWidgetSize(5));
}

// In the system's look the control draws the tabs, and the client what is on them.
BOOL C_Feme_Register::OnReflectedDrawItem(DRAWITEMSTRUCT* item)
{
    // The number is unsigned, so a -1 for no item is a huge value and is turned away as well.
    if (item->itemID >= mTabs.size())
        return FALSE;
    C_Feme_Registerseite& page = *mTabs[item->itemID];
    const RECT& rect = item->rcItem;
    // Painted before the label, which would be covered otherwise. The margins at the sides and the
    // bottom spare the edges that the control has drawn.
    if (item->itemState & ODS_SELECTED)
        FillSolid(item->hDC, {rect.left + 2, rect.top, rect.right - 2, rect.bottom - 2}, page.GetTabColour(true));
    DrawTabLabel(item->hDC, page, rect);
    return TRUE;
}

} // namespace client
