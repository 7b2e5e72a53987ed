// Calculates the positions of tabs and draws them.
#include "platform/controls/tab_control.h"

#include "platform/controls/image_list.h"
#include "platform/controls/up_down.h"
#include "platform/system/system_values.h"
#include "platform/window/look.h"

#include <algorithm>

namespace platform {

namespace {

constexpr int kRise = 2;       // around the tabs
constexpr int kPageMargin = 4; // around a page
constexpr ScreenLength kImageGap{4};
constexpr COLORREF kHotTab = RGB(0xD8, 0xEA, 0xF9);

int WidthOfArrows()
{
    return 2 * GetSystemMetrics(SM_CXHSCROLL);
}

} // namespace

int TabControl::TabHeight() const
{
    int width = 0;
    int height = 0;
    ImageList_GetIconSize(mImages, &width, &height);
    // A fixed height wins. Otherwise the taller of text and picture counts: a font of 16, a
    // picture of 20 and a padding of 3 give 20 + 2 * 3 = 26.
    return mTabSize.cy ? mTabSize.cy : std::max(FontMeasure(CurrentFont()).Height(), height) + 2 * mPadding.cy;
}

int TabControl::WidthOf(const FontMeasure& font, const Tab& tab) const
{
    if (mTabSize.cx)
        return mTabSize.cx;
    int width = 0;
    int height = 0;
    // The gap is added only when there is a picture. With a picture of 16, a gap of 4, a text of
    // 50 and a padding of 6, the width is 16 + 4 + 50 + 12 = 82.
    if (tab.image >= 0 && ImageList_GetIconSize(mImages, &width, &height))
        width += kImageGap;
    return width + font.Width(tab.text) + 2 * mPadding.cx;
}

void TabControl::LayOut()
{
    const FontMeasure font(CurrentFont());
    const int room = ClientRect().right - 2 * kRise;
    // The reset matters for a single row: tabs that LayOutRow does not reach keep an empty
    // rectangle, by which HitTest and DrawTab skip them.
    for (Tab& tab : mTabs) {
        tab.rect = {};
        tab.row = 0;
        tab.isCut = false;
    }
    mRows = 1;
    if (Style() & TCS_MULTILINE) {
        LayOutRows(font, room);
        // Removes arrows that may be left from a layout in a single row.
        ShowArrows(0, 0);
    } else {
        LayOutRow(font, room);
    }
    Invalidate();
}

void TabControl::LayOutRows(const FontMeasure& font, int room)
{
    int x = 0;
    int row = 0;
    for (Tab& tab : mTabs) {
        const int width = WidthOf(font, tab);
        // With a room of 200, the third of three tabs of 80 starts a new row, as 160 + 80 exceeds
        // 200. The test of x keeps a tab wider than the room from leaving an empty row before it.
        if (x > 0 && x + width > room) {
            x = 0;
            ++row;
        }
        tab.row = row;
        tab.rect = {x + kRise, 0, x + kRise + width, 0};
        x += width;
    }
    mRows = row + 1;
    // The rows are rotated so that the row with the current tab is next to the page.
    const int shift = Has(mCurrent) ? row - mTabs[static_cast<size_t>(mCurrent)].row : 0;
    const int height = TabHeight();
    const RECT client = ClientRect();
    for (Tab& tab : mTabs) {
        // With three rows and the current tab in row 0, the shift is 2 and rows 0, 1, 2 become 2,
        // 0, 1. This needs a second pass, because the number of rows is known only after the
        // first.
        tab.row = (tab.row + shift) % mRows;
        const int fromEdge = kRise + tab.row * height; // row 0 is farthest from the page
        tab.rect.top = Style() & TCS_BOTTOM ? client.bottom - fromEdge - height : fromEdge;
        tab.rect.bottom = tab.rect.top + height;
    }
}

// Goes backwards from `last`, which must be a valid index, and takes in tabs while they fit beside
// the arrows. With 300 pixels between the margins, arrows of 34 and tabs of 100, `last` = 4 leaves
// 166: tab 3 fits, tab 2 does not fit into the remaining 66, and the result is 3. A tab too wide
// for the room gives `last` itself.
int TabControl::FirstBeside(const FontMeasure& font, int last) const
{
    const auto widthOf = [&](int index) { return WidthOf(font, mTabs[static_cast<size_t>(index)]); };
    int room = ClientRect().right - 2 * kRise - WidthOfArrows() - widthOf(last);
    int first = last;
    while (first > 0 && widthOf(first - 1) <= room)
        room -= widthOf(--first);
    return first;
}

void TabControl::LayOutRow(const FontMeasure& font, int room)
{
    int total = 0;
    for (const Tab& tab : mTabs)
        total += WidthOf(font, tab);
    // An empty strip counts as fitting even when a tiny window makes the room negative; otherwise
    // FirstBeside would be called with index -1.
    const bool fits = mTabs.empty() || total <= room;
    const int lastFirst = fits ? 0 : FirstBeside(font, Count() - 1);
    // Scrolling ends where the last tab is completely visible. When the window grows or tabs
    // vanish, this also moves mFirst back.
    mFirst = std::clamp(mFirst, 0, lastFirst);
    const int height = TabHeight();
    const int top = Style() & TCS_BOTTOM ? ClientRect().bottom - kRise - height : kRise;
    constexpr ScreenLength kLeastSeen{40}; // the least width of a tab that is not shown completely
    const int end = kRise + room - (fits ? 0 : WidthOfArrows());
    int x = kRise;
    for (int i = mFirst; i < Count(); ++i) {
        Tab& tab = mTabs[static_cast<size_t>(i)];
        const int width = WidthOf(font, tab);
        // The first tab is placed in any case, a later one only if enough of it can be seen. With
        // an end of 300 and a least width of 40, a tab of 100 is left out at x = 270, but at x =
        // 250 it is shown cut to 50 pixels.
        if (i > mFirst && x + std::min<int>(width, kLeastSeen) > end)
            break;
        tab.isCut = x + width > end;
        tab.rect = {x, top, i > mFirst ? std::min(x + width, end) : x + width, top + height};
        x += width;
    }
    ShowArrows(fits ? 0 : room, lastFirst);
}

// A room of 0 means that no arrows are needed; other values serve only as a sign that they are.
void TabControl::ShowArrows(int room, int lastFirst)
{
    if (!room) {
        if (mArrows)
            DestroyWindow(std::exchange(mArrows, 0));
        return;
    }
    if (!mArrows)
        mArrows = CreateWindow(UPDOWN_CLASS, u"", WS_CHILD | WS_VISIBLE | UDS_HORZ, 0, 0, 0, 0, mWindow, 1, 0, nullptr);
    const int width = WidthOfArrows();
    const int height = std::min(TabHeight(), GetSystemMetrics(SM_CYHSCROLL) + 3);
    const RECT client = ClientRect();
    const int top = Style() & TCS_BOTTOM ? client.bottom - kRise - height : kRise;
    // The range equals the possible values of mFirst, so the position that comes back with
    // WM_HSCROLL can be stored directly. It is set before the position, which has to lie within
    // it.
    SendMessage(mArrows, UDM_SETRANGE32, 0, lastFirst);
    SendMessage(mArrows, UDM_SETPOS32, 0, mFirst);
    MoveWindow(mArrows, client.right - width, top, width, height, TRUE);
}

// The distances are fixed, because programs rely on them.
void TabControl::AdjustRect(RECT& rect, bool fromPage) const
{
    // One row of 24 pixels gives 2 + 24 + 4 - 2 = 28, so a control of 200 by 150 has its page at
    // (4, 28, 196, 146). The opposite sign restores the control's rectangle exactly.
    const int strip = kRise + mRows * TabHeight() + kPageMargin - 2;
    const int sign = fromPage ? -1 : 1;
    const bool bottom = Style() & TCS_BOTTOM;
    rect.left += sign * kPageMargin;
    rect.right -= sign * kPageMargin;
    rect.top += sign * (bottom ? kPageMargin : strip);
    rect.bottom -= sign * (bottom ? strip : kPageMargin);
}

int TabControl::HitTest(POINT point) const
{
    for (int i = 0; i < Count(); ++i)
        if (PtInRect(&mTabs[static_cast<size_t>(i)].rect, point))
            return i;
    return -1;
}

// --- Painting -------------------------------------------------------------------------------------------------------

void TabControl::Draw(HDC dc, const RECT& client)
{
    FillRect(dc, &client, AskColours(dc, WM_CTLCOLORSTATIC));
    const int strip = kRise + mRows * TabHeight();
    const LONG edge = Style() & TCS_BOTTOM ? client.bottom - strip - 1 : client.top + strip;
    look::FillColour(dc, {client.left, edge, client.right, edge + 1}, look::kGroup);
    const Selected font(dc, CurrentFont());
    SetBkMode(dc, TRANSPARENT);
    // The tabs follow the line, because the mark of the current tab has to be painted over it.
    for (int i = 0; i < Count(); ++i)
        DrawTab(dc, i);
}

void TabControl::DrawTab(HDC dc, int index) const
{
    const Tab& tab = mTabs[static_cast<size_t>(index)];
    if (IsRectEmpty(&tab.rect))
        return;
    const bool current = index == mCurrent;
    if (index == mHot && !current)
        look::FillColour(dc, tab.rect, kHotTab);
    DrawLabel(dc, index);
    if (!current)
        return;
    // The mark of the current tab covers the line beside the page.
    const int thickness = Scaled(2);
    // For a tab that ends at 26 and a thickness of 2, the mark covers rows 25 and 26; the line of
    // the page is in row 26.
    const LONG top = Style() & TCS_BOTTOM ? tab.rect.top - 1 : tab.rect.bottom + 1 - thickness;
    look::FillColour(dc, {tab.rect.left, top, tab.rect.right, top + thickness}, look::kAccent);
}

void TabControl::DrawLabel(HDC dc, int index) const
{
    const Tab& tab = mTabs[static_cast<size_t>(index)];
    const DWORD style = Style();
    const bool current = index == mCurrent;
    if (style & TCS_OWNERDRAWFIXED) {
        RECT label = tab.rect;
        label.left += mPadding.cx / 2; // owner-drawn text begins at the left
        AskOwnerToDraw(dc, label, ODT_TAB, current ? ODS_SELECTED : 0, index, tab.data);
        return;
    }
    SetTextColor(dc, GetSysColor(style & WS_DISABLED ? COLOR_GRAYTEXT : COLOR_BTNTEXT));
    int width = 0;
    int height = 0;
    RECT text = tab.rect;
    if (tab.image >= 0 && ImageList_GetIconSize(mImages, &width, &height)) {
        ImageList_Draw(mImages, tab.image, dc, text.left + mPadding.cx, (text.top + text.bottom - height) / 2,
                       ILD_TRANSPARENT);
        text.left += width + kImageGap;
    }
    // A cut text starts at the left and ends in an ellipsis, so that its beginning stays readable;
    // a complete one is centred in the space beside the picture.
    DrawText(dc, tab.text.c_str(), static_cast<int>(tab.text.size()), &text,
             DT_SINGLELINE | DT_VCENTER | (tab.isCut ? DT_END_ELLIPSIS : DT_CENTER));
    if (current && HasFocus()) {
        RECT focus = tab.rect;
        InflateRect(&focus, -Scaled(3), -Scaled(3));
        DrawFocusRect(dc, &focus);
    }
}

} // namespace platform
