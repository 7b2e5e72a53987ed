#include "gui/tab_strip.h"

#include "gui/bitmap_menu.h"
#include "gui/lengths.h"

#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/gdi/snapshot_flag.h"

#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

constexpr WidgetLength kStart{2}; // before the first tab
constexpr WidgetLength kCloseWidth{10};
constexpr WidgetLength kBesideClose{2};
constexpr COLORREF kDisabledTabText = 0xC0C0C0;

int32_t GetIconRoom() // with the space behind it
{
    return GetMenuIconSize() + ScaleWidgetSize(3);
}

} // namespace

// --- Tabs and look --------------------------------------------------------------------------------------------------

void C_Gui_TabControl::SetLook(const S_Look& look)
{
    mLook = look;
    Refresh();
}

void C_Gui_TabControl::SetTabWidths(int32_t minimum, int32_t maximum)
{
    mMinimumWidth = minimum;
    mMaximumWidth = maximum;
    Refresh();
}

void C_Gui_TabControl::SetPages(std::vector<C_Gui_TabPage*> pages)
{
    mTabs.clear();
    for (C_Gui_TabPage* page : pages)
        mTabs.push_back({page});
    mHot = -1;
    if (mCurrent >= Count())
        mCurrent = -1;
    Refresh();
}

void C_Gui_TabControl::SetCurrentTab(int32_t tab)
{
    mCurrent = tab;
    if (tab >= 0 && tab < Count() && (tab < mFirst || IsRectEmpty(&mTabs[static_cast<size_t>(tab)].rect)))
        mFirst = tab;
    Refresh();
    while (mFirst < tab && tab == mCutTab) // scrolls until the whole tab is seen
        SetFirstVisible(mFirst + 1);
}

void C_Gui_TabControl::SetFirstVisible(int32_t tab)
{
    if (tab < 0 || tab >= Count())
        return;
    mFirst = tab;
    LayOut();
    mWindow.Invalidate(FALSE);
}

void C_Gui_TabControl::Refresh()
{
    mHeight = mTabs.empty() ? 0 : GetMenuIconSize();
    for (const S_Tab& tab : mTabs) {
        for (const bool selected : {false, true}) {
            const C_GDIImage* image = tab.page->GetTabImage(selected, C_Gui_TabPage::Part::Middle);
            const S_Rect4 margins = tab.page->GetTabMargins(selected);
            const int32_t plain = GetFontHeight(tab.page->GetTabFont(selected)) + margins.top + margins.bottom;
            mHeight = std::max(mHeight, image ? image->GetHeight() : plain);
        }
    }
    EnsureVisible(mWindow.ClientRect().Width());
    LayOut();
    mWindow.Invalidate(FALSE);
}

RECT C_Gui_TabControl::GetPageArea(const RECT& client) const
{
    constexpr int32_t kFrame = 2;
    RECT area = client;
    if (mLook.framed)
        InflateRect(&area, -kFrame, -kFrame);
    if (mLook.atBottom) // the tabs stand where the frame would be
        area.bottom = client.bottom - mHeight;
    else
        area.top = client.top + mHeight;
    area.right = std::max(area.left, area.right);
    area.bottom = std::max(area.top, area.bottom);
    return area;
}

// --- Where tabs stand -----------------------------------------------------------------------------------------------

int32_t C_Gui_TabControl::MeasureTab(int32_t tab) const
{
    const C_Gui_TabPage& page = *mTabs[static_cast<size_t>(tab)].page;
    const bool selected = tab == mCurrent;
    const S_Rect4 margins = page.GetTabMargins(selected);
    int32_t width = MeasureTextWidth(page.GetTabCaption(), page.GetTabFont(selected)) + margins.left + margins.right;
    width += page.HasTabIcon() ? GetIconRoom() : 0;
    width = std::max(width, mMinimumWidth);
    return mMaximumWidth == -1 ? width : std::min(width, mMaximumWidth);
}

int32_t C_Gui_TabControl::GetButtonWidth() const
{
    const S_Rect4 margins = mTabs.front().page->GetTabMargins(false);
    return margins.left + margins.right + GetIconRoom();
}

void C_Gui_TabControl::LayOut()
{
    for (S_Tab& tab : mTabs)
        tab.rect = {};
    std::ranges::fill(mButtons, RECT{});
    mbHasMore = false;
    mCutTab = -1;
    if (mTabs.empty())
        return;
    const RECT client = mWindow.ClientRect();
    const int32_t top = mLook.atBottom ? client.bottom - mHeight : 0;
    const int32_t menuWidth = mLook.hasMenu ? GetButtonWidth() + kStart : 0;

    std::vector<int32_t> widths;
    for (int32_t i = 0; i < Count(); ++i)
        widths.push_back(MeasureTab(i));
    if (mLook.equalWidths) {
        int32_t width = (client.right - 2 * kStart) / Count();
        if (mMaximumWidth != -1)
            width = std::min(width, mMaximumWidth);
        std::ranges::fill(widths, std::max(width, std::max(mMinimumWidth, 1)));
    }
    int32_t sum = kStart + menuWidth;
    for (int32_t i = mFirst; i < Count(); ++i)
        sum += widths[static_cast<size_t>(i)];
    const bool overflows = mFirst > 0 || sum > client.right;

    int32_t x = kStart;
    const auto place = [&](int32_t width) {
        const RECT rect{x, top, x + width, top + mHeight};
        x = rect.right;
        return rect;
    };
    if (overflows || mLook.hasMenu)
        mButtons[kMenuButton] = place(GetButtonWidth());
    if (overflows) {
        mButtons[kBackButton] = place(GetButtonWidth());
        mButtons[kMoreButton] = place(GetButtonWidth());
    }
    int32_t last = mFirst;
    for (; last < Count() && x < client.right; ++last)
        mTabs[static_cast<size_t>(last)].rect = place(widths[static_cast<size_t>(last)]);
    mbHasMore = last < Count() || x > client.right;
    if (last == mFirst)
        return; // there is no room for any tab
    // The last tab ends with the strip, so that its caption is shortened with dots.
    if (RECT& rect = mTabs[static_cast<size_t>(last - 1)].rect; rect.right > client.right) {
        rect.right = std::max(rect.left, client.right);
        mCutTab = last - 1;
    }
}

// When the strip has grown or lost tabs, those scrolled away come back as far as there is room.
void C_Gui_TabControl::EnsureVisible(int32_t width)
{
    if (mTabs.empty()) {
        mFirst = 0;
        return;
    }
    mFirst = std::clamp(mFirst, 0, Count() - 1);
    if (mFirst == 0)
        return;
    int32_t all = kStart + (mLook.hasMenu ? GetButtonWidth() : 0);
    for (int32_t i = 0; i < Count(); ++i)
        all += MeasureTab(i);
    if (all <= width) {
        mFirst = 0;
        return;
    }
    int32_t room = width - kStart - 3 * GetButtonWidth();
    for (int32_t i = mFirst; i < Count(); ++i)
        room -= MeasureTab(i);
    while (mFirst > 0 && (room -= MeasureTab(mFirst - 1)) >= 0)
        --mFirst;
}

int32_t C_Gui_TabControl::HitTest(const POINT& point) const
{
    for (int32_t i = 0; i < Count(); ++i) {
        if (PtInRect(&mTabs[static_cast<size_t>(i)].rect, point))
            return i;
    }
    return -1;
}

RECT C_Gui_TabControl::GetTabRect(int32_t tab) const
{
    return tab >= 0 && tab < Count() ? mTabs[static_cast<size_t>(tab)].rect : RECT{};
}

// --- What the user does ---------------------------------------------------------------------------------------------

void C_Gui_TabControl::ChooseTab(int32_t tab)
{
    SetCurrentTab(tab);
    mListener.OnTabClicked(tab, false);
}

void C_Gui_TabControl::OnButtonDown(const POINT& point)
{
    if (PtInRect(&mButtons[kMenuButton], point))
        return ShowMenu();
    if (PtInRect(&mButtons[kBackButton], point)) {
        if (mFirst > 0)
            SetFirstVisible(mFirst - 1);
        return;
    }
    if (PtInRect(&mButtons[kMoreButton], point)) {
        if (mbHasMore)
            SetFirstVisible(mFirst + 1);
        return;
    }
    const int32_t tab = HitTest(point);
    if (tab < 0 || !IsWindowEnabled(mTabs[static_cast<size_t>(tab)].page->GetPageWindow()))
        return;
    const bool closes = IsOverClose(point);
    mWindow.SetFocus();
    if (tab != mCurrent)
        ChooseTab(tab);
    if (closes)
        mListener.OnTabCloseClicked(tab);
}

void C_Gui_TabControl::OnRightButtonDown(const POINT& point)
{
    const int32_t tab = HitTest(point);
    if (tab >= 0 && IsWindowEnabled(mTabs[static_cast<size_t>(tab)].page->GetPageWindow()))
        mListener.OnTabClicked(tab, true);
}

bool C_Gui_TabControl::IsOverClose(const POINT& point) const
{
    return mHot >= 0 && mHot < Count() && mTabs[static_cast<size_t>(mHot)].page->IsClosable() &&
           PtInRect(&mClose, point);
}

void C_Gui_TabControl::InvalidateCloseBox(int32_t tab) const
{
    if (tab >= 0 && tab < Count() && mTabs[static_cast<size_t>(tab)].page->IsClosable())
        mWindow.InvalidateRect(&mTabs[static_cast<size_t>(tab)].rect, FALSE);
}

void C_Gui_TabControl::OnMouseMove(const POINT& point)
{
    const int32_t former = std::exchange(mHot, HitTest(point));
    if (former == mHot) {
        const bool isOver = IsOverClose(point);
        if (std::exchange(mbCloseHot, isOver) != isOver)
            InvalidateCloseBox(mHot);
        return;
    }
    mbCloseHot = false;
    InvalidateCloseBox(former);
    InvalidateCloseBox(mHot);
    AwaitMouseLeave(mWindow.m_hWnd);
}

void C_Gui_TabControl::OnMouseLeave()
{
    InvalidateCloseBox(std::exchange(mHot, -1));
    mbCloseHot = false;
}

void C_Gui_TabControl::ShowMenu()
{
    C_Gui__BmpMenuItemList items;
    C_Gui__BmpMenu menu(items);
    menu.CreatePopupMenu();
    for (int32_t i = 0; i < Count() && kFirstMenuCommand + static_cast<UINT>(i) <= kLastMenuCommand; ++i) {
        const C_Gui_TabPage& page = *mTabs[static_cast<size_t>(i)].page;
        const UINT command = kFirstMenuCommand + static_cast<UINT>(i);
        auto* item = items.InsertSorted(
            new C_Gui__BmpMenuItem(static_cast<int32_t>(command), page.GetTabCaption(), nullptr, menu));
        item->graphicId = std::max(page.GetTabGraphicId(), 0);
        if (!IsWindowEnabled(page.GetPageWindow()))
            item->state |= C_Gui__BmpMenuItem::kDisabled;
        menu.AppendItem(*item, command);
    }
    POINT corner{mButtons[kMenuButton].left, mButtons[kMenuButton].bottom};
    mWindow.ClientToScreen(&corner);
    menu.Track(TPM_RIGHTBUTTON, corner, &mWindow);
}

void C_Gui_TabControl::OnMenuCommand(UINT command)
{
    const auto tab = static_cast<int32_t>(command - kFirstMenuCommand);
    if (tab < 0 || tab >= Count())
        return;
    mWindow.SetFocus();
    if (tab != mCurrent)
        ChooseTab(tab);
}

// --- Painting -------------------------------------------------------------------------------------------------------

void C_Gui_TabControl::Paint(HDC dc)
{
    COLORREF background;
    COLORREF frame;
    mListener.GetStripColours(background, frame);
    const RECT client = mWindow.ClientRect();
    FillSolid(dc, client, background);
    if (mTabs.empty())
        return;
    if (mLook.framed) {
        constexpr int32_t kOverlap = 2;
        const int32_t top = mLook.atBottom ? 0 : mHeight - kOverlap;
        Draw3DBorder(dc, 0, top, client.right, client.bottom - mHeight + kOverlap, frame, background, false,
                     mListener.GetFrameSides());
    }
    for (const Button button : {kMenuButton, kBackButton, kMoreButton})
        DrawButton(dc, button);
    for (int32_t i = mFirst; i < Count(); ++i)
        DrawTab(dc, i);
}

void C_Gui_TabControl::DrawShape(HDC dc, C_Gui_TabPage& page, const RECT& rect, bool selected) const
{
    using Part = C_Gui_TabPage::Part;
    C_GDIImage* const left = page.GetTabImage(selected, Part::Left);
    C_GDIImage* const middle = page.GetTabImage(selected, Part::Middle);
    C_GDIImage* const right = page.GetTabImage(selected, Part::Right);
    if (!middle) {
        const RECT inner{rect.left, rect.top + (selected || mLook.atBottom ? 0 : 2), rect.right - 1,
                         rect.bottom - (selected || !mLook.atBottom ? 0 : 2)};
        FillSolid(dc, inner, page.GetTabColour(selected));
        DrawRectFrameFromRect(dc, inner, GetSysColor(COLOR_BTNSHADOW));
        if (selected) {
            const int32_t edge = mLook.atBottom ? inner.top : inner.bottom - 1; // no line towards the page
            FillSolid(dc, {inner.left + 1, edge, inner.right - 1, edge + 1}, page.GetTabColour(true));
        }
        return;
    }
    const int32_t leftWidth = left ? left->GetWidth() : 0;
    const int32_t rightWidth = right ? right->GetWidth() : 0;
    const int32_t inner = rect.right - rect.left - leftWidth - rightWidth;
    if (mLook.atBottom) {
        // Upside down: a tab hangs from the page.
        if (left)
            left->DrawStretched(dc, rect.left, rect.top + left->GetHeight() - 1, leftWidth, -left->GetHeight());
        if (inner > 0)
            middle->DrawTiledMirrored(dc, rect.left + leftWidth, rect.top + middle->GetHeight(), inner,
                                      middle->GetHeight());
        if (right)
            right->DrawStretched(dc, rect.right - rightWidth, rect.top + right->GetHeight() - 1, rightWidth,
                                 -right->GetHeight());
        return;
    }
    if (left)
        left->Draw(dc, rect.left, rect.bottom - left->GetHeight());
    if (inner > 0)
        middle->DrawTiled(dc, rect.left + leftWidth, rect.bottom - middle->GetHeight(), inner, middle->GetHeight());
    if (right)
        right->Draw(dc, rect.right - rightWidth, rect.bottom - right->GetHeight());
}

void C_Gui_TabControl::DrawTab(HDC dc, int32_t tab)
{
    const RECT& rect = mTabs[static_cast<size_t>(tab)].rect;
    if (IsRectEmpty(&rect))
        return;
    C_Gui_TabPage& page = *mTabs[static_cast<size_t>(tab)].page;
    const bool selected = tab == mCurrent;
    DrawShape(dc, page, rect, selected);

    const S_Rect4 margins = page.GetTabMargins(selected);
    RECT text{rect.left + margins.left, rect.top + margins.top, rect.right - margins.right,
              rect.bottom - margins.bottom};
    if (page.HasTabIcon()) {
        page.DrawTabIcon(dc, text.left, (text.top + text.bottom - GetMenuIconSize()) / 2, selected);
        text.left += GetIconRoom();
    }
    const bool isClosable = tab == mHot && page.IsClosable() && !t_SnapshotRendering;
    if (isClosable)
        text.right = std::min(text.right, rect.right - kCloseWidth - 2 * kBesideClose);
    const HGDIOBJ font = SelectObject(dc, page.GetTabFont(selected));
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, IsWindowEnabled(page.GetPageWindow()) ? page.GetTextColour(selected) : kDisabledTabText);
    if (text.right > text.left) {
        DrawText(dc, page.GetTabCaption().GetText(), -1, &text,
                 DT_SINGLELINE | DT_VCENTER | DT_EXPANDTABS | DT_END_ELLIPSIS);
    }
    if (selected && !t_SnapshotRendering && !mLook.hidesFocus && platform::GetFocus() == mWindow.m_hWnd)
        DrawFocusMark(dc, rect, text, page.GetTabCaption());
    SelectObject(dc, font);
    if (isClosable)
        DrawCloseBox(dc, rect);
}

void C_Gui_TabControl::DrawFocusMark(HDC dc, const RECT& tab, const RECT& text, const C_StringU& caption) const
{
    constexpr WidgetLength kBeside{2}, kAbove{3};
    const int32_t width = std::min(MeasureTextExtent(caption, dc), int32_t{text.right - text.left});
    if (width > 2 * kBeside)
        DrawTwoPenFrame(dc, text.left - kBeside, tab.top + kAbove, width + 2 * kBeside,
                        tab.bottom - tab.top - kAbove - kBeside);
}

void C_Gui_TabControl::DrawCloseBox(HDC dc, const RECT& tab)
{
    mClose = {tab.right - kCloseWidth - kBesideClose, tab.top, tab.right - kBesideClose, tab.bottom};
    C_Gui__ThreadIcons* icons = C_Gui__ThreadIcons::GetCurrent();
    const auto picture = mbCloseHot ? WidgetPicture::TabCloseHot : WidgetPicture::TabClose;
    if (C_GDIImage* image = icons ? icons->GetPicture(picture) : nullptr)
        image->Draw(dc, mClose.left, (tab.top + tab.bottom - image->GetHeight()) / 2);
}

WidgetPicture C_Gui_TabControl::GetPictureOf(Button button) const
{
    switch (button) {
    case kMenuButton: return WidgetPicture::AllTabs;
    case kBackButton: return mFirst > 0 ? WidgetPicture::TabsLeft : WidgetPicture::NoTabsLeft;
    default: return mbHasMore ? WidgetPicture::TabsRight : WidgetPicture::NoTabsRight;
    }
}

void C_Gui_TabControl::DrawButton(HDC dc, Button button) const
{
    const RECT& rect = mButtons[button];
    if (IsRectEmpty(&rect))
        return;
    C_Gui_TabPage& page = *mTabs.front().page;
    DrawShape(dc, page, rect, false);
    C_Gui__ThreadIcons* icons = C_Gui__ThreadIcons::GetCurrent();
    if (C_GDIImage* image = icons ? icons->GetPicture(GetPictureOf(button)) : nullptr)
        image->Draw(dc, (rect.left + rect.right - GetMenuIconSize()) / 2,
                    (rect.top + rect.bottom - GetMenuIconSize()) / 2);
}

} // namespace client
