/*
 * Joins the calendar widget to a drop-down window: window messages are passed on to the widget,
 * and the widget's requests to repaint or to report a day come back through overrides. The owner
 * supplies the country and the first day of the week, and hears of a chosen day only after the
 * window has closed.
 */
#include "gui/drop_calendar.h"

#include "gui/lengths.h"
#include "gui/menu_bar.h"
#include "gui/thread_resources.h"

#include "platform/system/system_values.h"

namespace client {

bool C_Gui__DateTimeKalenderControl::Open(const RECT& anchor, const C_Date& date, HFONT font)
{
    // Font, month and selection are set before the window drops down, so it opens with the right
    // contents.
    C_Gui__KalenderWidget::SetFont(font);
    SetFirstMonth(date.IsValid() ? date : C_Date());
    SelectDate(date);
    return Drop(anchor, GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_WINDOW));
}

// The size of one page with some room around it.
SIZE C_Gui__DateTimeKalenderControl::GetDropSize() const
{
    constexpr WidgetLength kWidth{135}, kWidthWithWeeks{154}, kHeight{120};
    return {GetLook().hasWeekNumbers ? kWidthWithWeeks : kWidth, kHeight};
}

void C_Gui__DateTimeKalenderControl::InvalidateCalendar(const RECT* part)
{
    // The widget can ask for a repaint while no window exists, as when Open sets the date first.
    if (m_hWnd)
        InvalidateRect(part, FALSE);
}

void C_Gui__DateTimeKalenderControl::OnDateSelected(const C_Date& date)
{
    // Copied because the reference may point to a value that changes while the calendar closes.
    const C_Date chosen = date;
    Close();
    mOwner.OnDayChosen(chosen);
}

bool C_Gui__DateTimeKalenderControl::HandleKey(UINT key)
{
    // F4 and Escape close without reporting a day; Return without a valid selection reports an
    // empty date.
    if (key == VK_F4 || key == VK_ESCAPE)
        Close();
    else if (key == VK_RETURN)
        OnDateSelected(GetSelectedDate().IsValid() ? GetSelectedDate() : C_Date());
    else if (const C_Date day = FindDayByKey(key); day.IsValid())
        SelectDate(day);
    else
        return false;
    return true;
}

BOOL C_Gui__DateTimeKalenderControl::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    return HandleBmpMenuMessage(message, wParam, lParam, *result) ||
           C_Gui_DropWindow::OnWndMsg(message, wParam, lParam, result);
}

void C_Gui__DateTimeKalenderControl::OnSize(UINT type, int cx, int cy)
{
    C_Gui_DropWindow::OnSize(type, cx, cy);
    Layout(cx, cy);
}

void C_Gui__DateTimeKalenderControl::OnPaint()
{
    CPaintDC dc(this);
    Paint(dc.m_hDC, GetSysColor(COLOR_WINDOW), GetSysColor(COLOR_WINDOW));
}

void C_Gui__DateTimeKalenderControl::OnMouseMove(UINT, CPoint point)
{
    SetCursor(LoadCursor(0, IDC_ARROW));
    OnMouseMoved(point);
}

void C_Gui__DateTimeKalenderControl::OnLButtonDown(UINT, CPoint point)
{
    // A press that closes the calendar is not also taken as a press on a day.
    if (!CloseWhenOutside(point))
        OnMousePressed(point, *this);
}

} // namespace client
