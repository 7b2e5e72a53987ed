/*
 * Runs a pair of arrows that step a number within a range and can show it in a buddy window. A
 * press, and then a timer while the button is held, call Step, which reads the position, moves it,
 * writes it back and tells the parent by a scroll message. With UDS_SETBUDDYINT, a valid number in
 * the buddy's text takes precedence over the stored position. Every press ends in
 * WM_CAPTURECHANGED, where the timer is stopped.
 */
#include "platform/controls/up_down.h"

#include "platform/controls/up_down_control.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/window/glyphs.h"
#include "platform/window/look.h"
#include "platform/window/scrolling.h"

#include <algorithm>
#include <climits>

namespace platform {

namespace {

constexpr ULONG_PTR kRepeat = 1;
// Longer than the later delays, so that a short click makes one step only.
constexpr UINT kFirstRepeat = 400; // in milliseconds
constexpr UINT kNextRepeats = 50;

// Reads a text that consists of one number and blanks around it.
bool ParseWhole(std::u16string_view text, int64_t& number)
{
    while (!text.empty() && text.front() == u' ')
        text.remove_prefix(1);
    while (!text.empty() && text.back() == u' ')
        text.remove_suffix(1);
    const bool negative = !text.empty() && text.front() == u'-';
    if (negative)
        text.remove_prefix(1);
    // Twelve digits fit easily into 64 bits, so the sum below can't overflow, and the caller can
    // compare even too large a number with its range.
    if (text.empty() || text.size() > 12)
        return false;
    number = 0;
    for (const char16_t digit : text) {
        if (digit < u'0' || digit > u'9')
            return false;
        number = number * 10 + (digit - u'0');
    }
    number = negative ? -number : number;
    return true;
}

} // namespace

LRESULT UpDownControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    const POINT point = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_CREATE:
        // The buddy is the previous sibling, which was created before this control.
        if (Style() & UDS_AUTOBUDDY)
            TakeBuddy(GetWindow(mWindow, GW_HWNDPREV));
        return 0;

    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        mPressed = HalfAt(point);
        mSteps = 0;
        SetCapture(mWindow);
        if (mBuddy && IsWindowEnabled(mBuddy))
            SetFocus(mBuddy);
        // SetFocus runs handlers of other windows, which may destroy this control.
        if (IsGone())
            return 0;
        SetTimer(mWindow, kRepeat, kFirstRepeat, nullptr);
        Step();
        return 0;
    case WM_TIMER: {
        if (wParam != kRepeat)
            break;
        // The same timer id replaces the first, longer delay.
        SetTimer(mWindow, kRepeat, kNextRepeats, nullptr);
        POINT now;
        GetCursorPos(&now);
        ScreenToClient(mWindow, &now);
        // Off the pressed half, the steps pause but the timer goes on, so they resume when the
        // mouse returns.
        if (HalfAt(now) == mPressed)
            Step();
        return 0;
    }
    case WM_LBUTTONUP:
        // The rest of the work is done in WM_CAPTURECHANGED, which this call causes.
        if (GetCapture() == mWindow)
            ReleaseCapture();
        return 0;
    case WM_CAPTURECHANGED:
        KillTimer(mWindow, kRepeat);
        // Cleared before the notice goes out, so that a nested capture change can't send a second
        // one.
        if (std::exchange(mPressed, 0))
            NotifyOwner(SB_ENDSCROLL);
        Invalidate();
        return 0;

    case UDM_SETBUDDY: {
        const HWND former = mBuddy;
        TakeBuddy(static_cast<HWND>(wParam));
        return former;
    }
    case UDM_SETRANGE32:
        // The lower bound may be the greater one, which reverses the arrows. The position is not
        // fitted to the new range until it is next set.
        mLower = static_cast<int>(wParam);
        mUpper = static_cast<int>(lParam);
        Invalidate();
        return 0;
    case UDM_GETRANGE32:
        if (wParam)
            *reinterpret_cast<int*>(wParam) = mLower;
        if (lParam)
            *reinterpret_cast<int*>(lParam) = mUpper;
        return 0;
    case UDM_SETPOS32: {
        const int former = mPosition;
        SetPosition(static_cast<int>(lParam));
        return former;
    }
    case UDM_GETPOS32: {
        // Must start as false, since ReadPosition leaves it alone when no buddy text is read.
        bool failed = false;
        const int position = ReadPosition(&failed);
        if (lParam)
            *reinterpret_cast<BOOL*>(lParam) = failed;
        return position;
    }
    default: break;
    }
    return Control::OnMessage(message, wParam, lParam);
}

void UpDownControl::TakeBuddy(HWND buddy)
{
    mBuddy = buddy;
    const DWORD style = Style();
    RECT place;
    if (!buddy || !(style & (UDS_ALIGNRIGHT | UDS_ALIGNLEFT)) || !GetWindowRect(buddy, &place))
        return;
    // MoveWindow expects coordinates of the parent, but GetWindowRect gives those of the screen.
    MapWindowPoints(0, GetParent(mWindow), &place);
    const RECT own = ClientRect();
    const int width = own.right ? static_cast<int>(own.right) : GetSystemMetrics(SM_CXVSCROLL);
    if (place.right - place.left <= width)
        return; // the program sets the positions later
    const bool right = style & UDS_ALIGNRIGHT;
    // The control takes its width from the buddy's side: with a buddy from 100 to 200 and a width
    // of 16, it goes to 184 and the buddy keeps 84.
    const int x = right ? place.right - width : place.left;
    MoveWindow(mWindow, x, place.top, width, place.bottom - place.top, TRUE);
    MoveWindow(buddy, right ? place.left : place.left + width, place.top, place.right - place.left - width,
               place.bottom - place.top, TRUE);
}

// Takes over the number in the buddy's text if it lies in the range. Otherwise the last good
// position stays and is returned.
int UpDownControl::ReadPosition(bool* failed)
{
    if (!mBuddy || !(Style() & UDS_SETBUDDYINT))
        return mPosition;
    int64_t number = 0;
    const bool good = ParseWhole(WindowText(mBuddy), number) && number >= std::min(mLower, mUpper) &&
                      number <= std::max(mLower, mUpper);
    if (good)
        mPosition = static_cast<int>(number);
    if (failed)
        *failed = !good;
    return mPosition;
}

// Takes 64 bits, so that a step past the limits of int arrives intact and is clamped here.
void UpDownControl::SetPosition(int64_t position)
{
    mPosition = static_cast<int>(std::clamp<int64_t>(position, std::min(mLower, mUpper), std::max(mLower, mUpper)));
    WriteBuddy();
}

void UpDownControl::WriteBuddy() const
{
    if (!mBuddy || !(Style() & UDS_SETBUDDYINT))
        return;
    const std::u16string text = Format(u"%d", mPosition);
    // Setting an equal text would disturb the buddy for nothing.
    if (WindowText(mBuddy) != text)
        SetWindowText(mBuddy, text.c_str());
}

// Gives 1 for the upper or right half, -1 for the other and 0 outside. The middle is computed as
// in Draw, so clicks match the picture.
int UpDownControl::HalfAt(POINT point) const
{
    const RECT client = ClientRect();
    if (!PtInRect(&client, point))
        return 0;
    const bool isMore = Style() & UDS_HORZ ? point.x >= client.right / 2 : point.y < client.bottom / 2;
    return isMore ? 1 : -1;
}

void UpDownControl::Step()
{
    // The steps get larger while the user holds the button.
    ++mSteps;
    // With the delays above, steps of 5 begin after about 2.3 seconds and steps of 20 after about
    // 5.3.
    int64_t size = 1;
    if (mSteps >= 100)
        size = 20;
    else if (mSteps >= 40)
        size = 5;
    const int64_t former = ReadPosition(nullptr);
    // Up always leads towards mUpper: in a range from 100 to 0, it goes from 50 to 49.
    const int64_t way = mUpper >= mLower ? mPressed : -mPressed;
    int64_t next = former + way * size;
    const int low = std::min(mLower, mUpper);
    const int high = std::max(mLower, mUpper);
    // Wrapping lands on the opposite end, however far the step overshoots: in 0 to 100, 98 + 5
    // gives 0. Without it, SetPosition stops at 100.
    if (Style() & UDS_WRAP && (next < low || next > high))
        next = next < low ? high : low;
    SetPosition(next);
    Invalidate();
    // Writing the buddy's text can run code of the program that destroys this control.
    if (!IsGone())
        NotifyOwner(SB_THUMBPOSITION);
}

void UpDownControl::NotifyOwner(int code) const
{
    // Beside the code, only the low 16 bits of the position fit; UDM_GETPOS32 gives all of it.
    SendMessage(GetParent(mWindow), Style() & UDS_HORZ ? WM_HSCROLL : WM_VSCROLL, MAKEWPARAM(code, mPosition), mWindow);
}

void UpDownControl::Draw(HDC dc, const RECT& client)
{
    const bool across = Style() & UDS_HORZ;
    const int middle = (across ? client.right : client.bottom) / 2;
    const RECT first = across ? RECT{0, 0, middle, client.bottom} : RECT{0, 0, client.right, middle};
    const RECT second =
        across ? RECT{middle, 0, client.right, client.bottom} : RECT{0, middle, client.right, client.bottom};
    // A range of a single value leaves nothing to step to, so it is drawn as disabled.
    const bool enabled = IsEnabled() && mLower != mUpper;
    const auto draw = [&](const RECT& rect, int half, Toward direction) {
        look::DrawSurface(dc, rect,
                          !enabled           ? look::kDisabledButton
                          : mPressed == half ? look::kPressedButton
                                             : look::kButton);
        DrawChevron(dc, rect, direction, enabled ? look::kMark : look::kDisabledMark);
    };
    // The numbers of the halves must match those of HalfAt, or the wrong arrow would look pressed.
    draw(first, across ? -1 : 1, across ? Toward::Left : Toward::Up);
    draw(second, across ? 1 : -1, across ? Toward::Right : Toward::Down);
}

} // namespace platform
