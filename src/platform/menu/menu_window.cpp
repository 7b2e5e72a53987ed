// Measures and draws the windows of open menus.
#include "platform/draw/scaled.h"
#include "platform/draw/surface.h"
#include "platform/draw/text.h"
#include "platform/menu/menu_tracker.h"
#include "platform/system/system_values.h"
#include "platform/window/glyphs.h"
#include "platform/window/look.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/window.h"

#include <algorithm>

namespace platform {

namespace {

// WM_NCCALCSIZE takes this width off each side of the window, Measure adds it twice to both
// dimensions, and PaintMenuFrame fills it. The three have to agree, or items are cut off or a
// strip stays unpainted.
constexpr ScreenLength kFrame{3};
constexpr ScreenLength kGutter{28}; // the column with the check marks
constexpr ScreenLength kRight{24};  // the column with the arrows
constexpr ScreenLength kArrowHeight{
    16}; // of the rows above and below the items of a menu that is taller than the screen

// Splits the text of an entry at its first tab: "Open\tCtrl+O" becomes "Open" and "Ctrl+O".
struct Texts
{
    std::u16string text;
    std::u16string accelerator;
    explicit Texts(const std::u16string& whole)
        : text(whole.substr(0, whole.find(u'\t')))
    {
        // Without a tab, text is the whole string and the accelerator stays empty. The test also
        // keeps substr from starting beyond the end, which would throw.
        if (text.size() < whole.size())
            accelerator = whole.substr(text.size() + 1);
    }
};

// Expects a device context whose origin is the corner of the window, not of the client area. The
// screen rectangle is therefore moved to 0, 0 first. The outermost ring gets one colour and the
// rings inside it, up to kFrame, get that of the menu.
void PaintMenuFrame(HWND window, HDC dc)
{
    RECT rect;
    GetWindowRect(window, &rect);
    OffsetRect(&rect, -rect.left, -rect.top);
    SetDCBrushColor(dc, look::kField);
    FrameRect(dc, &rect, GetStockObject(DC_BRUSH));
    SetDCBrushColor(dc, look::kMenu);
    for (int i = 1; i < kFrame; ++i) {
        InflateRect(&rect, -1, -1);
        FrameRect(dc, &rect, GetStockObject(DC_BRUSH));
    }
}

} // namespace

// Appends one rectangle per entry to popup.rects, which must be empty before, because drawing
// finds the rectangle of an entry by the same index. The returned size includes the frame, while
// the rectangles are in client coordinates.
SIZE MenuTracker::Measure(Popup& popup) const
{
    const int row = GetSystemMetrics(SM_CYMENU) - Scaled(2); // as high as the items that the client draws itself
    const HDC screen = GetDC(0);
    const HGDIOBJ former = SelectObject(screen, mFont);
    int text = 0;
    int accelerator = 0;
    int drawn = 0;
    int y = 0;
    for (const MenuEntry& entry : popup.entries) {
        int height = entry.IsSeparator() ? Scaled(7) : row;
        if (entry.flags & MF_OWNERDRAW) {
            // The owner receives the usual height as a proposal and may overwrite it along with
            // the width. SendMessage returns only after the owner has answered, so the structure
            // can live on the stack.
            MEASUREITEMSTRUCT item{ODT_MENU, 0, entry.id, 0, static_cast<UINT>(height), entry.data};
            SendMessage(mOwner, WM_MEASUREITEM, 0, reinterpret_cast<LPARAM>(&item));
            drawn = std::max(drawn, static_cast<int>(item.itemWidth));
            height = static_cast<int>(item.itemHeight);
        } else {
            const Texts texts(entry.text);
            RECT needed;
            DrawText(screen, texts.text.c_str(), -1, &needed, DT_SINGLELINE | DT_CALCRECT);
            text = std::max<int>(text, needed.right);
            // The 24 are the gap between the text and the accelerator. They are counted only if an
            // entry has an accelerator.
            if (!texts.accelerator.empty())
                accelerator = std::max(accelerator, Scaled(24) + TextWidth(mFont, texts.accelerator));
        }
        popup.rects.push_back({0, y, 0, y + height});
        y += height;
    }
    SelectObject(screen, former);
    ReleaseDC(0, screen);
    // With texts 100 wide, accelerators 60 with their gap and no scaling, this is 28 + 100 + 60 +
    // 24 = 212, unless an item drawn by the owner is wider. A menu with only such items gets no
    // extra columns.
    const int width = std::max(drawn, text ? kGutter + text + accelerator + kRight : 0);
    // The width is known only after all entries were measured, so the right edges are set last.
    for (RECT& rect : popup.rects)
        rect.right = width;
    return {width + 2 * kFrame, y + 2 * kFrame};
}

// Needs the size and rectangles from Measure. Unscaled, a menu 1000 high with 600 allowed gets a
// view from 16 to 600 - 6 - 16 = 578. If everything fits, view.top stays 0, by which DrawArrows
// recognises a menu without arrows.
void MenuTracker::LimitHeight(Popup& popup, SIZE& size, int tallest)
{
    popup.view = {0, 0, size.cx - 2 * kFrame, size.cy - 2 * kFrame};
    if (size.cy <= tallest)
        return;
    size.cy = tallest;
    popup.view.top = kArrowHeight;
    popup.view.bottom = tallest - 2 * kFrame - kArrowHeight;
    // The first item begins below the upper arrow instead of under it.
    for (RECT& rect : popup.rects)
        OffsetRect(&rect, 0, kArrowHeight);
}

void MenuTracker::DrawArrows(HDC dc, const Popup& popup)
{
    const RECT& view = popup.view;
    // Both arrows keep their rows even at the end of the list; the one with nothing more to show
    // is only drawn in the disabled colour.
    const auto draw = [&](int top, Toward direction, bool hasMore) {
        const RECT row = {view.left, top, view.right, top + kArrowHeight};
        look::FillColour(dc, row, look::kMenu);
        DrawChevron(dc, row, direction, hasMore ? look::kMark : look::kDisabledMark);
    };
    if (view.top == 0)
        return; // all items have room
    // Scrolling moves the rectangles and not the view, so an item edge outside the view means that
    // there is more in that direction.
    draw(0, Toward::Up, popup.rects.front().top < view.top);
    draw(view.bottom, Toward::Down, popup.rects.back().bottom > view.bottom);
}

static void DrawSeparator(HDC dc, const RECT& rect)
{
    look::FillColour(dc, rect, look::kMenu);
    const int y = (rect.top + rect.bottom) / 2;
    look::FillColour(dc, {rect.left + kGutter, y, rect.right - Scaled(2), y + 1}, look::kMenuLine);
}

static void DrawTextEntry(HDC dc, const MenuEntry& entry, const RECT& rect, bool selected)
{
    const bool enabled = entry.IsEnabled();
    const auto chosen = enabled ? look::kChosenEntry : look::kChosenDisabledEntry;
    look::FillColour(dc, rect, selected ? chosen : look::kMenu);
    const COLORREF colour = GetSysColor(enabled ? COLOR_MENUTEXT : COLOR_GRAYTEXT);
    SetTextColor(dc, colour);
    const int middle = (rect.top + rect.bottom) / 2;
    // The mark is a square of 16 that begins 5 from the left, so it ends at 21, within the 28 of
    // the gutter.
    if (entry.flags & MF_CHECKED)
        DrawCheckMark(dc, {rect.left + Scaled(5), middle - Scaled(8), rect.left + Scaled(21), middle + Scaled(8)},
                      colour);
    const Texts texts(entry.text);
    RECT place = {rect.left + kGutter, rect.top, rect.right - kRight, rect.bottom};
    DrawText(dc, texts.text.c_str(), -1, &place, DT_SINGLELINE | DT_VCENTER);
    // Shares the rectangle with the text but is aligned to the right; the gap added in Measure
    // keeps the two apart. DT_NOPREFIX shows an ampersand as it is instead of underlining the next
    // letter.
    DrawText(dc, texts.accelerator.c_str(), -1, &place, DT_SINGLELINE | DT_VCENTER | DT_RIGHT | DT_NOPREFIX);
}

// Expects the origin of the device context at the corner of the client area. A window that belongs
// to none of the open menus is left unpainted.
void MenuTracker::Paint(HWND window, HDC dc) const
{
    const auto popup =
        std::find_if(mPopups.begin(), mPopups.end(), [&](const auto& entry) { return entry->window == window; });
    if (popup == mPopups.end())
        return;
    const HGDIOBJ former = SelectObject(dc, mFont);
    const int mode = SetBkMode(dc, TRANSPARENT);
    // The arrows lie outside the view, so they have to be drawn before the clipping below is set.
    DrawArrows(dc, **popup);
    const RECT& view = (*popup)->view;
    const int whole = SaveDC(dc);
    IntersectClipRect(dc, view.left, view.top, view.right, view.bottom);
    for (size_t i = 0; i < (*popup)->entries.size(); ++i)
        if (RectVisible(dc, &(*popup)->rects[i]))
            DrawEntry(dc, **popup, i);
    RestoreDC(dc, whole);
    SetBkMode(dc, mode);
    SelectObject(dc, former);
}

void MenuTracker::DrawEntry(HDC dc, const Popup& popup, size_t index) const
{
    const MenuEntry& entry = popup.entries[index];
    const RECT& rect = popup.rects[index];
    // This test comes first, so a separator with MF_OWNERDRAW is drawn by the owner, too.
    if (entry.flags & MF_OWNERDRAW)
        LetOwnerDraw(dc, popup, index);
    else if (entry.IsSeparator())
        return DrawSeparator(dc, rect);
    else
        DrawTextEntry(dc, entry, rect, static_cast<int>(index) == popup.selected);
    // Comes after the entry itself, whose background would otherwise cover the arrow. Items drawn
    // by the owner get it as well.
    if (entry.submenu)
        DrawChevron(dc, {rect.right - Scaled(18), rect.top, rect.right - Scaled(4), rect.bottom}, Toward::Right,
                    entry.IsEnabled() ? look::kMark : look::kDisabledMark);
}

void MenuTracker::LetOwnerDraw(HDC dc, const Popup& popup, size_t index) const
{
    const MenuEntry& entry = popup.entries[index];
    const bool selected = static_cast<int>(index) == popup.selected;
    DRAWITEMSTRUCT item{ODT_MENU, 0, entry.id, ODA_DRAWENTIRE, 0, popup.menu, dc, popup.rects[index], entry.data};
    item.itemState = (selected ? ODS_SELECTED : 0) | (entry.IsEnabled() ? 0 : ODS_DISABLED | ODS_GRAYED) |
                     (entry.flags & MF_CHECKED ? ODS_CHECKED : 0);
    // The owner may change the font, colours or clipping; restoring them keeps the following
    // entries unaffected.
    const int saved = SaveDC(dc);
    SendMessage(mOwner, WM_DRAWITEM, 0, reinterpret_cast<LPARAM>(&item));
    RestoreDC(dc, saved);
}

LRESULT MenuWindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    MenuTracker* const tracker = MenuTracker::Current();
    // Only meaningful for WM_PRINT and WM_PAINT; for other messages wParam is something else.
    const auto given = static_cast<HDC>(wParam);
    switch (message) {
    case WM_NCCALCSIZE: {
        if (!lParam)
            return 0;
        // With wParam set, lParam points to a larger structure whose first rectangle is the
        // window's; otherwise it points to a single rectangle. Both are shrunk in place to the
        // client area.
        RECT& rect = wParam ? reinterpret_cast<NCCALCSIZE_PARAMS*>(lParam)->rgrc[0] : *reinterpret_cast<RECT*>(lParam);
        InflateRect(&rect, -kFrame, -kFrame);
        return 0;
    }
    case WM_NCPAINT: {
        const HDC dc = GetWindowDC(window);
        PaintMenuFrame(window, dc);
        ReleaseDC(window, dc);
        return 0;
    }
    case WM_PRINT: {
        if (lParam & PRF_NONCLIENT)
            PaintMenuFrame(window, given);
        if (lParam & PRF_CLIENT && tracker) {
            // The given context starts at the corner of the window, but Paint counts from that of
            // the client area, which lies one frame width further in.
            OffsetViewportOrgEx(given, kFrame, kFrame, nullptr);
            tracker->Paint(window, given);
            OffsetViewportOrgEx(given, -kFrame, -kFrame, nullptr);
        }
        return 0;
    }
    case WM_PAINT: {
        // A sender may pass its own device context in wParam. It is painted directly, without
        // BeginPaint, which would supply another one.
        if (given) {
            if (tracker)
                tracker->Paint(window, given);
            return 0;
        }
        PAINTSTRUCT paint;
        const HDC dc = BeginPaint(window, &paint);
        if (tracker)
            tracker->Paint(window, dc);
        EndPaint(window, &paint);
        return 0;
    }
    // Claims that the background is erased, which avoids flicker, since the entries and arrows
    // fill their own.
    case WM_ERASEBKGND: return 1;
    case WM_KEYDOWN:
        if (tracker)
            tracker->OnKey(static_cast<int>(wParam));
        return 0;
    case WM_CHAR:
        if (tracker)
            tracker->OnCharacter(static_cast<char16_t>(wParam));
        return 0;
    case WM_CAPTURECHANGED: // the mouse was captured by a window of another thread, so the user has left the menu
        // lParam is the window that gets the capture, and 0 when it was merely released. A change
        // between windows of this thread does not end the menu.
        if (tracker && lParam && GetWindowThreadProcessId(static_cast<HWND>(lParam), nullptr) != GetCurrentThreadId()) {
            tracker->End();
            PostMessage(window, WM_NULL, 0, 0); // ends the loop's waiting
        }
        return 0;
    default: return DefWindowProc(window, message, wParam, lParam);
    }
}

} // namespace platform
