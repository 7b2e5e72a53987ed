/*
 * Keeps a toolbar as a vector of button records and turns them into rectangles, from which both
 * hit tests and painting work. The bar messages change records, sizes or styles and call LayOut
 * where places can change, because nothing else refreshes the rectangles. Mouse messages move two
 * indexes, the hot and the pressed button. A press on a plain button captures the mouse, and a
 * release over the same button sends WM_COMMAND to the parent. A press on an arrow sends
 * TBN_DROPDOWN at once and takes no capture.
 */
#include "platform/controls/toolbar.h"

#include "platform/controls/image_list.h"
#include "platform/controls/toolbar_control.h"
#include "platform/draw/scaled.h"
#include "platform/system/system_values.h"
#include "platform/window/glyphs.h"
#include "platform/window/look.h"

#include <algorithm>

namespace platform {

namespace {

// LayOut adds this strip, OnPress tests against it and DrawButton cuts it off again, so the three
// must share one value.
constexpr ScreenLength kArrowWidth{12};

SIZE SizeFrom(LPARAM word)
{
    return {GET_X_LPARAM(word), GET_Y_LPARAM(word)};
}

} // namespace

LRESULT ToolBarControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    const POINT point = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_SIZE:
    case WM_SETFONT:
        // The base class goes first, because LayOut measures with the current font and the client
        // width.
        Control::OnMessage(message, wParam, lParam);
        LayOut();
        return 0;
    case WM_MOUSEMOVE: SetHot(HitTest(point)); return 0;
    case WM_MOUSELEAVE: SetHot(-1); return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: OnPress(point); return 0;
    case WM_LBUTTONUP: OnRelease(point); return 0;
    case WM_CAPTURECHANGED:
        // Also runs when another window takes the capture, so that no button stays drawn as
        // pressed.
        mPressed = -1;
        Invalidate();
        return 0;
    default:
        // The bounds are the lowest and highest TB_ numbers in the header. A new message outside
        // them would go to the base class until this test is widened.
        if (message >= TB_ADDBUTTONS && message <= TB_SETBUTTONINFO)
            return OnBarMessage(message, wParam, lParam);
    }
    return Control::OnMessage(message, wParam, lParam);
}

LRESULT ToolBarControl::OnBarMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    // A count, an index or a command, depending on the message.
    const int number = static_cast<int>(wParam);
    // Returns the former list and does not destroy it. The picture size is always read from
    // mImages, even when the disabled list is swapped; if it can't be read, the last size stays.
    const auto swapList = [&](HIMAGELIST& list) {
        const HIMAGELIST former = std::exchange(list, static_cast<HIMAGELIST>(lParam));
        int width = 0;
        int height = 0;
        if (ImageList_GetIconSize(mImages, &width, &height))
            mImageSize = {width, height};
        LayOut();
        return static_cast<LRESULT>(former);
    };
    // A hidden button counts as missing: the result is FALSE and the caller's RECT stays as it
    // was.
    const auto rectOf = [&](int index) {
        const Button* button = At(index);
        if (!button || button->Is(TBSTATE_HIDDEN) || !lParam)
            return FALSE;
        *reinterpret_cast<RECT*>(lParam) = button->rect;
        return TRUE;
    };
    switch (message) {
    case TB_ADDBUTTONS:
        return Insert(static_cast<int>(mButtons.size()), reinterpret_cast<const TBBUTTON*>(lParam), number);
    case TB_DELETEBUTTON:
        if (!At(number))
            return FALSE;
        mButtons.erase(mButtons.begin() + number);
        // Indexes behind the erased button shift, so both are dropped. A release that follows then
        // finds no pressed button and sends no command.
        mHot = mPressed = -1;
        LayOut();
        return TRUE;
    case TB_BUTTONCOUNT: return static_cast<LRESULT>(mButtons.size());
    case TB_GETBUTTON:
        if (!At(number) || !lParam)
            return FALSE;
        *reinterpret_cast<TBBUTTON*>(lParam) = At(number)->record;
        return TRUE;
    case TB_SETBUTTONINFO: {
        Button* button = At(number);
        if (!button || !lParam)
            return FALSE;
        // Replaces the whole record, state and command included. The text is replaced only if a
        // string is given: null keeps the old one, an empty string removes it.
        button->record = *reinterpret_cast<const TBBUTTON*>(lParam);
        if (const WCHAR* text = std::exchange(button->record.iString, nullptr))
            button->text = text;
        LayOut();
        return TRUE;
    }
    case TB_GETITEMRECT: return rectOf(number);
    case TB_GETRECT: return rectOf(IndexOf(number));
    case TB_GETSTATE: {
        const Button* button = At(IndexOf(number));
        return button ? button->record.fsState : -1;
    }
    case TB_SETSTATE: {
        Button* button = At(IndexOf(number));
        if (!button)
            return FALSE;
        const auto state = static_cast<BYTE>(lParam);
        // Only a change of the hidden bit moves other buttons. From state 4 to 12, the XOR gives
        // 8, so the bar is laid out anew; from 4 to 5 it gives 1, and repainting the button is
        // enough.
        const bool moves = (button->record.fsState ^ state) & TBSTATE_HIDDEN;
        if (std::exchange(button->record.fsState, state) != state)
            Invalidate(&button->rect);
        if (moves)
            LayOut();
        return TRUE;
    }
    case TB_CHECKBUTTON: return SetState(number, TBSTATE_CHECKED, LOWORD(lParam));
    case TB_SETBUTTONSIZE:
        mButtonSize = SizeFrom(lParam);
        LayOut();
        return TRUE;
    case TB_SETBITMAPSIZE:
        mImageSize = SizeFrom(lParam);
        LayOut();
        return TRUE;
    case TB_SETIMAGELIST: return swapList(mImages);
    case TB_SETDISABLEDIMAGELIST: return swapList(mDisabledImages);
    case TB_SETEXTENDEDSTYLE: {
        // The wParam says which bits are changed; 0 means all.
        const DWORD former = mExtendedStyle;
        const DWORD mask = wParam ? static_cast<DWORD>(wParam) : ~DWORD{0};
        // Bits outside the mask survive: former 1, mask 2 and lParam 2 give 3.
        mExtendedStyle = (former & ~mask) | (static_cast<DWORD>(lParam) & mask);
        LayOut();
        return former;
    }
    case TB_HITTEST: return lParam ? HitTest(*reinterpret_cast<const POINT*>(lParam)) : -1;
    case TB_GETMAXSIZE: {
        if (!lParam)
            return FALSE;
        // The right and bottom edges grow with the layout, so their maxima span all rows. Without
        // visible buttons, the width is 0 and the height that of one button.
        SIZE size = {0, mButtonSize.cy};
        for (const Button& button : mButtons)
            if (!button.Is(TBSTATE_HIDDEN)) {
                size.cx = std::max(size.cx, button.rect.right);
                size.cy = std::max(size.cy, button.rect.bottom);
            }
        *reinterpret_cast<SIZE*>(lParam) = size;
        return TRUE;
    }
    default: return 0;
    }
}

BOOL ToolBarControl::Insert(int index, const TBBUTTON* buttons, int count)
{
    // An index equal to the size is valid and appends. A count of 0 inserts nothing and still
    // succeeds.
    if (!buttons || index < 0 || index > static_cast<int>(mButtons.size()))
        return FALSE;
    for (int i = 0; i < count; ++i) {
        Button button{buttons[i], buttons[i].iString ? buttons[i].iString : u"", {}};
        // The text now lives in the button's own string. Keeping the pointer would tie the record
        // to the caller's memory, and TB_GETBUTTON would hand it out.
        button.record.iString = nullptr;
        mButtons.insert(mButtons.begin() + index + i, std::move(button));
    }
    LayOut();
    return TRUE;
}

// Separators are skipped, since their command may equal that of a real button, such as the default
// 0. Of several buttons with one command, the first is found.
int ToolBarControl::IndexOf(int command) const
{
    const auto found = std::find_if(mButtons.begin(), mButtons.end(), [&](const Button& button) {
        return button.record.idCommand == command && !button.IsSeparator();
    });
    return found == mButtons.end() ? -1 : static_cast<int>(found - mButtons.begin());
}

// Gives null for -1 and other bad indexes, so results of IndexOf and HitTest can be passed on
// unchecked. The pointer holds until buttons are inserted or erased.
ToolBarControl::Button* ToolBarControl::At(int index)
{
    return index >= 0 && index < static_cast<int>(mButtons.size()) ? &mButtons[static_cast<size_t>(index)] : nullptr;
}

// Goes through TB_SETSTATE, which repaints and lays out as needed. With state 4 and mask 1, on
// gives 5 and off gives 4.
BOOL ToolBarControl::SetState(int command, BYTE mask, bool on)
{
    const Button* button = At(IndexOf(command));
    if (!button)
        return FALSE;
    const int state = on ? button->record.fsState | mask : button->record.fsState & ~mask;
    return static_cast<BOOL>(OnBarMessage(TB_SETSTATE, static_cast<WPARAM>(command), state));
}

// --- Places ---------------------------------------------------------------------------------------------------------

void ToolBarControl::LayOut()
{
    const FontMeasure font(CurrentFont());
    const DWORD style = Style();
    const bool beside = style & TBSTYLE_LIST;
    const int room = ClientRect().right;
    const bool anyText =
        std::any_of(mButtons.begin(), mButtons.end(), [](const Button& button) { return !button.text.empty(); });
    constexpr ScreenLength kAcross{7}, kDown{6}, kSeparator{8}, kAroundText{8}, kBesideImage{6};
    // One height serves all rows: with the default sizes and unscaled lengths, max(22, 16 + 6) =
    // 22.
    int height = std::max(mButtonSize.cy, mImageSize.cy + kDown);
    // A single text below its picture makes the whole bar taller, for instance 16 + 6 + 16 = 38
    // with a font height of 16.
    if (anyText && !beside)
        height = std::max<int>(height, mImageSize.cy + kDown + font.Height());
    int x = 0;
    int y = 0;
    for (Button& button : mButtons) {
        if (button.Is(TBSTATE_HIDDEN)) {
            // An empty rectangle contains no point, so HitTest can't find a hidden button at its
            // old place.
            button.rect = {};
            continue;
        }
        int width = std::max(mButtonSize.cx, mImageSize.cx + kAcross);
        if (button.IsSeparator()) {
            width = button.record.iBitmap > 0 ? button.record.iBitmap : kSeparator;
        } else if (!button.text.empty()) {
            const int text = font.Width(button.text) + kAroundText;
            // Beside the picture, the button is as wide as its content and ignores mButtonSize. A
            // text 30 wide takes 16 + 38 + 6 = 60 there, but max(23, 38) = 38 below the picture.
            width = beside ? mImageSize.cx + text + kBesideImage : std::max(width, text);
        }
        if (button.HasArrow() && mExtendedStyle & TBSTYLE_EX_DRAWDDARROWS)
            width += kArrowWidth;
        // With room for 100, a button of 23 at x = 92 would end at 115 and starts a new row. The
        // test x > 0 keeps a button wider than the bar from leaving an empty row above it.
        if (style & TBSTYLE_WRAPABLE && x > 0 && x + width > room) {
            x = 0;
            y += height;
        }
        button.rect = {x, y, x + width, y + height};
        x += width;
    }
    Invalidate();
}

// Disabled buttons are found too; OnPress rejects them itself.
int ToolBarControl::HitTest(POINT point) const
{
    for (size_t i = 0; i < mButtons.size(); ++i)
        if (!mButtons[i].IsSeparator() && PtInRect(&mButtons[i].rect, point))
            return static_cast<int>(i);
    return -1;
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

void ToolBarControl::SetHot(int index)
{
    // Mouse moves within one button end here and cause no repainting.
    if (mHot == index)
        return;
    for (const int changed : {mHot, index})
        if (const Button* button = At(changed))
            Invalidate(&button->rect);
    // Needed only on the way from no button to a button; while one is hot, the notice has been
    // asked for already.
    if (mHot < 0)
        AwaitMouseLeave(mWindow);
    mHot = index;
}

void ToolBarControl::OnPress(POINT point)
{
    const int index = HitTest(point);
    const Button* button = At(index);
    if (!button || !button->Is(TBSTATE_ENABLED))
        return;
    mPressed = index;
    Invalidate(&button->rect);
    // Without the extended style, the whole button drops down. With it, only the strip does: for a
    // right edge of 60 and a strip of 12, from x = 48 on.
    if (button->HasArrow() &&
        (!(mExtendedStyle & TBSTYLE_EX_DRAWDDARROWS) || point.x >= button->rect.right - kArrowWidth)) {
        DropDown(index);
        return;
    }
    // With the capture, the release arrives here even if the mouse has left the bar.
    SetCapture(mWindow);
}

void ToolBarControl::DropDown(int index)
{
    // The index must be valid. The reference is not used after Notify, since the program may
    // change the buttons during the call.
    const Button& button = *At(index);
    NMTOOLBAR notice;
    notice.iItem = button.record.idCommand;
    notice.tbButton = button.record;
    notice.rcButton = button.rect;
    Notify(notice.hdr, TBN_DROPDOWN); // the program usually shows a menu before this returns
    // Cleared only now, so that the button looks pressed while the menu is open.
    mPressed = -1;
    Invalidate();
}

void ToolBarControl::OnRelease(POINT point)
{
    // Copied first, because ReleaseCapture sends WM_CAPTURECHANGED before it returns, and that
    // resets mPressed.
    const int pressed = mPressed;
    if (GetCapture() == mWindow)
        ReleaseCapture();
    const Button* button = At(pressed);
    // Releasing elsewhere cancels the click.
    if (!button || HitTest(point) != pressed)
        return;
    const int command = button->record.idCommand;
    const BYTE style = button->record.fsStyle;
    if (style & TBSTYLE_CHECK) {
        const bool group = style & TBSTYLE_GROUP;
        // A group is an unbroken run of buttons with TBSTYLE_GROUP. If 3 to 5 form one and 4 is
        // pressed, this loop clears 3 and the next clears 5.
        for (int i = pressed; group && --i >= 0 && At(i)->record.fsStyle & TBSTYLE_GROUP;)
            SetState(At(i)->record.idCommand, TBSTATE_CHECKED, false);
        for (int i = pressed; group && At(++i) && At(i)->record.fsStyle & TBSTYLE_GROUP;)
            SetState(At(i)->record.idCommand, TBSTATE_CHECKED, false);
        // A group button ends up checked even if it was so before; a lone check button toggles.
        SetState(command, TBSTATE_CHECKED, group || !button->Is(TBSTATE_CHECKED));
    }
    // Comes last, so that a program that asks for the state in its handler gets the new one.
    SendMessage(GetParent(mWindow), WM_COMMAND, LOWORD(command), mWindow);
}

// --- Painting -------------------------------------------------------------------------------------------------------

void ToolBarControl::Draw(HDC dc, const RECT& client)
{
    FillRect(dc, &client, GetSysColorBrush(COLOR_BTNFACE));
    const Selected font(dc, CurrentFont());
    SetBkMode(dc, TRANSPARENT);
    for (size_t i = 0; i < mButtons.size(); ++i)
        if (RectVisible(dc, &mButtons[i].rect))
            DrawButton(dc, mButtons[i], static_cast<int>(i) == mHot, static_cast<int>(i) == mPressed);
}

void ToolBarControl::DrawButton(HDC dc, const Button& button, bool hot, bool pressed) const
{
    constexpr ScreenLength kInset{3}, kBesideImage{4};
    RECT rect = button.rect;
    if (button.IsSeparator()) {
        const int x = (rect.left + rect.right) / 2;
        look::FillColour(dc, {x, rect.top + kInset, x + 1, rect.bottom - kInset}, look::kButton.line);
        return;
    }
    const bool enabled = button.Is(TBSTATE_ENABLED) && IsEnabled();
    // The mouse and the program can each hold a button down.
    const bool down = pressed || button.Is(TBSTATE_PRESSED) || button.Is(TBSTATE_CHECKED);
    // A flat button gets a surface only while it is enabled and hot or down; otherwise the bar's
    // background shows.
    if (enabled && (down || hot))
        look::DrawSurface(dc, rect, down ? look::kPressedButton : look::kHotButton);
    else if (!(Style() & TBSTYLE_FLAT))
        look::DrawSurface(dc, rect, enabled ? look::kButton : look::kDisabledButton);

    if (button.HasArrow() && mExtendedStyle & TBSTYLE_EX_DRAWDDARROWS) {
        // Picture and text are then placed in what is left beside the arrow.
        rect.right -= kArrowWidth;
        DrawChevron(dc, {rect.right - 1, rect.top, rect.right + kArrowWidth - kInset, rect.bottom}, Toward::Down,
                    enabled ? look::kMark : look::kDisabledMark);
    }
    const bool beside = Style() & TBSTYLE_LIST;
    const bool hasText = !button.text.empty();
    const int x = beside && hasText ? rect.left + kInset : (rect.left + rect.right - mImageSize.cx) / 2;
    const int y = hasText && !beside ? rect.top + kInset : (rect.top + rect.bottom - mImageSize.cy) / 2;
    // Without a list for disabled buttons, the normal picture is drawn with ILD_DISABLED instead.
    ImageList_Draw(!enabled && mDisabledImages ? mDisabledImages : mImages, button.record.iBitmap, dc, x, y,
                   !enabled && !mDisabledImages ? ILD_DISABLED : ILD_TRANSPARENT);
    if (!hasText)
        return;
    if (beside)
        rect.left = x + mImageSize.cx + kBesideImage;
    else
        rect.top = y + mImageSize.cy;
    SetTextColor(dc, GetSysColor(enabled ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    DrawText(dc, button.text.c_str(), static_cast<int>(button.text.size()), &rect,
             DT_SINGLELINE | DT_VCENTER | (beside ? DT_LEFT : DT_CENTER));
}

} // namespace platform
