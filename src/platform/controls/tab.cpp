/*
 * Handles the messages of a strip of tabs and changes its tabs, the current index and the scroll
 * position. LayOut has to follow such a change, since hit tests, painting and TCM_GETITEMRECT read
 * the rectangles that it stores. A choice by mouse or key goes through Choose, which asks and
 * informs the parent, while TCM_SETCURSEL goes directly to SetCurrent.
 */
#include "platform/controls/tab.h"

#include "platform/controls/image_list.h"
#include "platform/controls/tab_control.h"
#include "platform/controls/up_down.h"
#include "platform/window/scrolling.h"

#include <algorithm>

namespace platform {

LRESULT TabControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    const POINT point = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_SIZE: {
        // Has to be asked before LayOut replaces the rectangles. A current tab that the user had
        // scrolled away stays away when the size changes.
        const bool wasInSight = Has(mCurrent) && !IsRectEmpty(&mTabs[static_cast<size_t>(mCurrent)].rect);
        LayOut();
        if (wasInSight)
            BringCurrentIntoSight();
        return 0;
    }
    case WM_SETFONT:
        // The base class handles the font first, because LayOut measures with CurrentFont().
        Control::OnMessage(message, wParam, lParam);
        LayOut();
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: {
        const int index = HitTest(point);
        const DWORD style = Style();
        // Without a focus style, only a click on the tab that is already current takes the focus;
        // mCurrent is still the old index here. TCS_FOCUSONBUTTONDOWN takes it even for a click
        // beside the tabs, and TCS_FOCUSNEVER overrules both.
        if (!(style & TCS_FOCUSNEVER) && (style & TCS_FOCUSONBUTTONDOWN || (index == mCurrent && index >= 0)))
            SetFocus(mWindow);
        if (!IsGone() && index >= 0)
            Choose(index);
        return 0;
    }
    case WM_MOUSEMOVE:
    case WM_MOUSELEAVE: {
        const int hot = message == WM_MOUSEMOVE ? HitTest(point) : -1;
        const int former = std::exchange(mHot, hot);
        if (former == hot)
            return 0;
        // Only the tab that was left and the one that was entered are repainted. Has() skips -1
        // and also an old index whose tab was deleted meanwhile.
        for (const int changed : {former, hot})
            if (Has(changed))
                Invalidate(&mTabs[static_cast<size_t>(changed)].rect);
        if (hot >= 0)
            AwaitMouseLeave(mWindow);
        return 0;
    }
    case WM_KEYDOWN:
        switch (wParam) {
        // Choose ignores an index out of range, so the arrow keys stop at both ends instead of
        // wrapping round.
        case VK_LEFT: Choose(mCurrent - 1); return 0;
        case VK_RIGHT: Choose(mCurrent + 1); return 0;
        case VK_HOME: Choose(0); return 0;
        case VK_END: Choose(Count() - 1); return 0;
        default: break;
        }
        break;
    case WM_HSCROLL: // from the arrows
        if (LOWORD(wParam) == SB_THUMBPOSITION) {
            mFirst = HIWORD(wParam);
            LayOut();
        }
        return 0;
    case WM_SETFOCUS:
    case WM_KILLFOCUS: Invalidate(); return 0;
    case WM_GETDLGCODE: return DLGC_WANTARROWS;
    default:
        if (message >= TCM_INSERTITEM && message <= TCM_SETPADDING)
            return OnTabMessage(message, wParam, lParam);
    }
    return Control::OnMessage(message, wParam, lParam);
}

LRESULT TabControl::OnTabMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    const int index = static_cast<int>(wParam);
    switch (message) {
    case TCM_INSERTITEM: {
        if (!lParam || index < 0)
            return -1;
        const int at = std::min(index, Count());
        Tab tab;
        Take(tab, *reinterpret_cast<const TCITEM*>(lParam));
        mTabs.insert(mTabs.begin() + at, std::move(tab));
        // The first tab becomes current by itself. Later the index moves along with its tab: with
        // tab 2 current, an insertion at 1 makes it 3.
        if (mCurrent < 0)
            mCurrent = 0;
        else if (at <= mCurrent)
            ++mCurrent;
        LayOut();
        return at;
    }
    case TCM_DELETEALLITEMS:
        mTabs.clear();
        mCurrent = -1;
        mFirst = 0;
        LayOut();
        return TRUE;
    case TCM_GETITEMCOUNT: return Count();
    case TCM_GETCURSEL: return mCurrent;
    case TCM_SETCURSEL: {
        const int former = mCurrent;
        SetCurrent(Has(index) ? index : -1);
        return former;
    }
    case TCM_GETITEMRECT:
        if (!Has(index) || !lParam)
            return FALSE;
        *reinterpret_cast<RECT*>(lParam) = mTabs[wParam].rect;
        return TRUE;
    case TCM_HITTEST: {
        if (!lParam)
            return -1;
        auto& info = *reinterpret_cast<TCHITTESTINFO*>(lParam);
        const int found = HitTest(info.pt);
        info.flags = found < 0 ? 1 : 6;
        return found;
    }
    case TCM_ADJUSTRECT:
        if (lParam)
            AdjustRect(*reinterpret_cast<RECT*>(lParam), wParam != 0);
        return 0;
    case TCM_SETIMAGELIST: {
        const HIMAGELIST former = std::exchange(mImages, static_cast<HIMAGELIST>(lParam));
        LayOut();
        return former;
    }
    case TCM_SETITEMSIZE:
    case TCM_SETPADDING: {
        SIZE& size = message == TCM_SETITEMSIZE ? mTabSize : mPadding;
        const SIZE former = size;
        size = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        LayOut();
        return MAKELONG(former.cx, former.cy);
    }
    default: return 0;
    }
}

// Changes only the fields named in the mask. The text is copied, so the caller's buffer is not
// needed afterwards.
void TabControl::Take(Tab& tab, const TCITEM& item)
{
    if (item.mask & TCIF_TEXT)
        tab.text = item.pszText ? item.pszText : u"";
    if (item.mask & TCIF_IMAGE)
        tab.image = item.iImage;
    if (item.mask & TCIF_PARAM)
        tab.data = item.lParam;
}

void TabControl::SetCurrent(int index)
{
    if (std::exchange(mCurrent, index) == index)
        return;
    // Needed even though the next call lays out too: that one returns early when no tab is
    // current.
    LayOut();
    BringCurrentIntoSight();
}

void TabControl::BringCurrentIntoSight()
{
    if (!Has(mCurrent))
        return;
    // Scrolls no further than necessary. If tab 7 is current and fits completely from tab 5 on, a
    // first tab of 2 becomes 5, 9 becomes 7, and 6 stays.
    mFirst = std::clamp(mFirst, FirstBeside(FontMeasure(CurrentFont()), mCurrent), mCurrent);
    LayOut();
}

void TabControl::Choose(int index)
{
    if (!Has(index) || index == mCurrent)
        return;
    NMHDR notice;
    // The parent's handler can refuse the change or destroy the control, so both are checked
    // before any member is used again.
    if (Notify(notice, TCN_SELCHANGING) || IsGone())
        return;
    SetCurrent(index);
    // Sent after the change, so that TCM_GETCURSEL already gives the new index in the parent's
    // handler.
    Notify(notice, TCN_SELCHANGE);
}

} // namespace platform
