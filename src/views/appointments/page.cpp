/*
 * Holds what the calendar pages share: painting through an offscreen surface, passing mouse and
 * focus events on to the owner, and helpers for keys, the wheel and selection. Derived pages
 * supply Paint and OnClick. A paint message and a snapshot both end in the same Paint, so it must
 * work with whatever device context it is given. A date chosen by keys waits in mPendingKeyDate
 * until SendKeyDate is called at the release of the key.
 */
#include "views/appointments/page.h"

#include "views/appointments/calendar.h"

#include "graphics/drawing/frames.h"
#include "gui/lengths.h"

namespace client {

// --- Painting -------------------------------------------------------------------------------------------------------

void C_AppointmentPage::OnPaint()
{
    CPaintDC dc(this);
    const CRect area = ClientRect();
    // OnEraseBkgnd draws nothing, so the whole page is put together on this surface and reaches
    // the screen in one copy.
    C_OffscreenDC& surface = GetThreadOffscreenDC(m_hWnd, mOwner.GetStateBackColor(kGenericColours));
    Paint(surface.m_hDC);
    BlitThreadSurface(dc.m_hDC, area.right, area.bottom);
}

bool C_AppointmentPage::PaintIntoSnapshot(HDC dc)
{
    Paint(dc);
    return true;
}

COLORREF C_AppointmentPage::GetSnapshotBackColor() const
{
    return mOwner.GetBackColor();
}

void C_AppointmentPage::RedrawNow()
{
    Invalidate(FALSE);
    UpdateWindow();
}

void C_AppointmentPage::OnSize(UINT type, int cx, int cy)
{
    CWnd::OnSize(type, cx, cy);
    // A new size moves the cells but leaves the appointments in them, so mbRebuild stays as it is.
    mbRelayout = true;
    Invalidate(FALSE);
}

// The full frame is drawn first. An end on this day is then covered with a black block, and an
// open end with the bar's colour, which removes the side line so that the bar seems to go on.
// Unscaled, a bar from 10 to 100 that starts on this day and ends later has its text from 15 to
// 98.
RECT DrawAppointmentBar(HDC dc, const RECT& rect, const C_Fe__Termin& appointment, const C_Date& day, bool selected)
{
    constexpr WidgetLength kEnd{4}, kBeside{2};
    const COLORREF colour = selected ? RGB(255, 255, 255) : kBarColour;
    const auto height = rect.bottom - rect.top;
    FillSolid(dc, rect, colour);
    DrawRectFrameFromRect(dc, rect, GetLineColour());
    RECT text{rect.left, rect.top + 1, rect.right, rect.bottom};
    if (static_cast<const C_Date&>(appointment.start) == day) {
        FillSolid(dc, rect.left, rect.top, kEnd, height, 0);
        text.left += kEnd + 1;
    } else {
        FillSolid(dc, rect.left, rect.top + 1, 1, height - 2, colour);
        text.left += kBeside;
    }
    if (static_cast<const C_Date&>(appointment.end) == day) {
        FillSolid(dc, rect.right - kEnd, rect.top, kEnd, height, 0);
        text.right -= kEnd + 1;
    } else {
        FillSolid(dc, rect.right - 1, rect.top + 1, 1, height - 2, colour);
        text.right -= kBeside;
    }
    return text;
}

void DrawLineOfText(HDC dc, const C_StringU& text, const RECT& rect, UINT format)
{
    RECT area = rect;
    DrawText(dc, text.GetText(), text.GetLength(), &area, format | DT_SINGLELINE | DT_END_ELLIPSIS);
}

// --- Mouse and keys -------------------------------------------------------------------------------------------------

void C_AppointmentPage::OnSetFocus(CWnd* former)
{
    CWnd::OnSetFocus(former);
    mOwner.UpdateFocusMark();
    if (mOwner.GetController()->AreFocusReportsOn())
        mOwner.OnFocusChange(nullptr);
}

void C_AppointmentPage::OnKillFocus(CWnd* next)
{
    CWnd::OnKillFocus(next);
    mOwner.UpdateFocusMark();
}

void C_AppointmentPage::OnLButtonDown(UINT flags, CPoint point)
{
    SetFocus();
    CWnd::OnLButtonDown(flags, point);
    // A press that hits no appointment prepares no drag. OnRButtonDown ignores the result, so the
    // right button just selects.
    if (OnClick(point))
        mOwner.PrepareDrag(point);
}

void C_AppointmentPage::OnMouseMove(UINT flags, CPoint point)
{
    CWnd::OnMouseMove(flags, point);
    mOwner.TrackDrag(flags, point);
}

void C_AppointmentPage::OnLButtonUp(UINT flags, CPoint point)
{
    CWnd::OnLButtonUp(flags, point);
    mOwner.ForgetDrag();
}

void C_AppointmentPage::OnRButtonDown(UINT flags, CPoint point)
{
    SetFocus();
    CWnd::OnRButtonDown(flags, point);
    OnClick(point);
}

C_Date C_AppointmentPage::TakeKeyDate()
{
    if (!mOwner.HasCurrentDate()) {
        mPendingKeyDate = mOwner.GetRangeStart();
        mOwner.SetCurrentDateTime(C_DateTime(mPendingKeyDate), false);
        return mPendingKeyDate;
    }
    return mOwner.GetCurrentDateTime();
}

void C_AppointmentPage::SendKeyDate()
{
    // Clearing the date first makes a release without a chosen date do nothing. A held key thus
    // sends one date, the last.
    const C_Date date = std::exchange(mPendingKeyDate, C_Date::Empty());
    if (!date.IsValid())
        return;
    mOwner.SetCurrentDateTime(C_DateTime(date), true);
    mOwner.RecordChoice(C_DateTime(date), -1);
}

int32_t C_AppointmentPage::TakeWheelSteps(SHORT delta)
{
    mWheelRest += delta;
    const int32_t steps = mWheelRest / WHEEL_DELTA;
    // With a WHEEL_DELTA of 120, three turns of 50 give 0, 0 and 1 steps and leave 30. The
    // remainder keeps its sign, so turning back works the same way.
    mWheelRest %= WHEEL_DELTA;
    return steps;
}

int32_t C_AppointmentPage::SelectForEvent(const S_Hit& hit)
{
    if (!hit.appointment)
        return -1;
    // Positions in events start at 1, hence the + 1.
    const int32_t place = mOwner.GetAppointments().IndexOf(hit.appointment) + 1;
    mOwner.SelectAppointment(place);
    return place;
}

} // namespace client
