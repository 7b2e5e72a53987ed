/*
 * Keeps a band of buttons placed, lit and pressed for derived classes, which supply the buttons
 * and their painting. LayOut has the buttons placed, marks those without room and may set aside a
 * strip at the right edge for the button that opens the rest; hit testing relies on the rectangles
 * it leaves. A mouse move goes through HitTest to Light, and a timer puts the lights out later. A
 * press is remembered until a release on the same button reports it, while buttons with a menu act
 * on the press itself.
 */
#include "gui/button_band.h"

#include "gui/thread_resources.h"

#include "graphics/drawing/frames.h"
#include "graphics/gdi/snapshot_flag.h"

#include "platform/system/clock.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"

#include <algorithm>

namespace client {

namespace {

constexpr UINT_PTR kFadeTimer = 6;
constexpr DWORD kShortestLight = 100; // ms, so that nothing flickers under a mouse that passes by

int32_t GetMoreWidth()
{
    return ScaleWidgetSize(12);
}

} // namespace

// Each row is two pixels shorter than the one above: three rows are 5, 3 and 1 pixels wide. The
// odd widths keep the tip on `middle`.
void DrawDownArrow(HDC dc, const RECT& rect, COLORREF colour)
{
    const int32_t rows = ScaleWidgetSize(3);
    const int32_t middle = (rect.left + rect.right) / 2;
    const int32_t top = (rect.top + rect.bottom - rows) / 2;
    for (int32_t row = 0; row < rows; ++row) {
        const int32_t half = rows - 1 - row;
        FillSolid(dc, middle - half, top + row, 2 * half + 1, 1, colour);
    }
}

// --- Places ---------------------------------------------------------------------------------------------------------

const S_BandButton& C_Gui_ButtonBand::At(int32_t index) const
{
    return const_cast<C_Gui_ButtonBand*>(this)->At(index);
}

void C_Gui_ButtonBand::LayOut()
{
    if (!m_hWnd)
        return;
    if (mPressed >= 0) { // the server may send the buttons anew while the mouse button is down
        // The press follows the id, not the index. The search runs from the end and stops one past
        // the match, so 0 means that the button is gone. With ids 7, 8, 9 and mPressedId 8 it
        // stops at 2, which gives index 1.
        mPressed = GetButtonCount();
        while (mPressed > 0 && GetButtonId(mPressed - 1) != mPressedId)
            --mPressed;
        mPressed = mPressed > 0 ? mPressed - 1 : int32_t{kNoButton};
    }
    const SIZE client = ClientRect().Size();
    mMore.rect = {};
    PlaceButtons(client);
    LeaveOut(client);
    // Only usable buttons count: a separator or a disabled button without room does not bring up
    // the strip.
    bool isFull = false;
    for (int32_t i = 0; i < GetButtonCount(); ++i)
        isFull |= At(i).isLeftOut && IsUsable(i);
    // The second placement has less width, so buttons that fitted before may now be left out too.
    // A band no wider than the strip keeps the first placement.
    if (isFull && client.cx > GetMoreWidth()) {
        const SIZE rest{client.cx - GetMoreWidth(), client.cy};
        PlaceButtons(rest);
        LeaveOut(rest);
        mMore.rect = {rest.cx, 0, client.cx, client.cy};
    }
    Invalidate(FALSE);
}

void C_Gui_ButtonBand::LeaveOut(SIZE client)
{
    for (int32_t i = 0; i < GetButtonCount(); ++i) {
        S_BandButton& button = At(i);
        // The first row stays however low the band is. Buttons in other rows may lack an eighth of their height.
        const LONG height = button.rect.bottom - button.rect.top;
        // For a button from 24 to 48 the limit is 3 pixels: it stays in a band 45 high and is left
        // out at 44.
        const bool isBelow = button.rect.top >= height / 2 && button.rect.bottom > client.cy + height / 8;
        button.isLeftOut = !IsRectEmpty(&button.rect) && (button.rect.right > client.cx || isBelow);
    }
}

bool C_Gui_ButtonBand::IsInSight(int32_t index) const
{
    // kMoreButton passes the first two tests as well and is then judged by the rectangle of mMore.
    return index != kNoButton && index < GetButtonCount() && !At(index).isLeftOut && !IsRectEmpty(&At(index).rect);
}

int32_t C_Gui_ButtonBand::HitTest(POINT point) const
{
    if (PtInRect(&mMore.rect, point))
        return kMoreButton;
    for (int32_t i = 0; i < GetButtonCount(); ++i) {
        if (IsInSight(i) && PtInRect(&At(i).rect, point))
            return i;
    }
    return kNoButton;
}

RECT C_Gui_ButtonBand::GetButtonScreenRect(int32_t index) const
{
    RECT rect{};
    if (IsInSight(index)) {
        rect = At(index).rect;
        ClientToScreen(&rect);
    }
    return rect;
}

void C_Gui_ButtonBand::OnSize(UINT type, int cx, int cy)
{
    CWnd::OnSize(type, cx, cy);
    LayOut();
}

void C_Gui_ButtonBand::OnPaint()
{
    CPaintDC dc(this);
    PaintBand(dc.m_hDC);
    if (!IsRectEmpty(&mMore.rect))
        PaintMoreButton(dc.m_hDC, mMore.rect);
    if (t_SnapshotRendering)
        mLastPressed = kNoButton;
}

// --- Highlight ------------------------------------------------------------------------------------------------------

// A picture of the form shows which button was pressed for it, not where the mouse is now.
bool C_Gui_ButtonBand::IsLit(int32_t index) const
{
    if (t_SnapshotRendering)
        return index == mLastPressed;
    return At(index).litSince != 0;
}

bool C_Gui_ButtonBand::IsUnderMouse(int32_t index) const
{
    POINT cursor;
    // Another window may cover the band at this point, so lying inside the rectangle is not
    // enough.
    if (!GetCursorPos(&cursor) || WindowFromPoint(cursor) != m_hWnd)
        return false;
    ScreenToClient(&cursor);
    const int32_t hit = HitTest(cursor);
    return hit == index || (hit >= 0 && GetPartner(hit) == index);
}

void C_Gui_ButtonBand::Light(int32_t index)
{
    if (!CanPress(index))
        return;
    for (const int32_t lit : {index, index == kMoreButton ? kNoButton : GetPartner(index)}) {
        if (lit != kNoButton && At(lit).litSince == 0) {
            // 0 means unlit, so a tick count of 0 is stored as 1.
            At(lit).litSince = std::max<DWORD>(GetTickCount(), 1);
            SetTimer(kFadeTimer, kShortestLight);
            Invalidate(FALSE);
        }
    }
}

void C_Gui_ButtonBand::FadeLights()
{
    bool isAnyLit = false;
    // Starts at -2 to include the more button; -1 is no button and must not reach At.
    for (int32_t i = kMoreButton; i < GetButtonCount(); ++i) {
        if (i == kNoButton || At(i).litSince == 0)
            continue;
        // The unsigned difference stays right when the tick count wraps around.
        if (GetTickCount() - At(i).litSince < kShortestLight || IsUnderMouse(i)) {
            isAnyLit = true;
            continue;
        }
        At(i).litSince = 0;
        Invalidate(FALSE);
    }
    if (!isAnyLit)
        KillTimer(kFadeTimer);
}

void C_Gui_ButtonBand::OnTimer(UINT_PTR id)
{
    if (id == kFadeTimer)
        FadeLights();
    else
        CWnd::OnTimer(id);
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

// Called when the mouse leaves the pressed button: releasing the mouse button then does nothing.
void C_Gui_ButtonBand::ForgetPress()
{
    if (std::exchange(mPressed, kNoButton) != kNoButton)
        Invalidate(FALSE);
}

void C_Gui_ButtonBand::OnMouseMove(UINT flags, CPoint point)
{
    const int32_t hit = HitTest(point);
    if (hit != mPressed)
        ForgetPress();
    Light(hit);
    FadeLights();
    AwaitMouseLeave(m_hWnd);
    CWnd::OnMouseMove(flags, point);
}

void C_Gui_ButtonBand::OnMouseLeave()
{
    ForgetPress();
    FadeLights();
}

void C_Gui_ButtonBand::OnLButtonDown(UINT, CPoint point)
{
    mPressed = mLastPressed = HitTest(point);
    mPressedId = mPressed >= 0 ? GetButtonId(mPressed) : 0;
    Light(mPressed);
    Invalidate(FALSE);
    // mPressed is cleared before the menu is asked for, so a later release does not press the
    // button as well.
    if (CanPress(mPressed) && (mPressed == kMoreButton || OpensMenu(mPressed)))
        OnMenuWanted(std::exchange(mPressed, kNoButton));
}

void C_Gui_ButtonBand::OnLButtonUp(UINT, CPoint point)
{
    const int32_t pressed = std::exchange(mPressed, kNoButton);
    Invalidate(FALSE);
    // Tested again, because the button may have moved or been disabled since the press.
    if (pressed != kNoButton && pressed == HitTest(point) && CanPress(pressed))
        OnButtonPressed(pressed);
}

void C_Gui_ButtonBand::DropPressOn(const RECT& onScreen)
{
    MSG press;
    // Looks without removing first, so that a press elsewhere stays in the queue. `pt` is in
    // screen coordinates, like the rectangle.
    if (PeekMessage(&press, m_hWnd, WM_LBUTTONDOWN, WM_LBUTTONDOWN, PM_NOREMOVE) && PtInRect(&onScreen, press.pt))
        PeekMessage(&press, m_hWnd, WM_LBUTTONDOWN, WM_LBUTTONDOWN, PM_REMOVE);
}

} // namespace client
