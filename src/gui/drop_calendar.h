// The calendar that drops down under a date field.
#pragma once

#include "gui/calendar.h"
#include "gui/drop_window.h"

namespace client {

class I_Gui_DropCalendarOwner
{
public:
    virtual ~I_Gui_DropCalendarOwner() = default;
    virtual const C_LaenderCache_Eintrag& GetCalendarCountry() const = 0;
    virtual bool BeginsWithSunday() const = 0;
    virtual void OnDayChosen(const C_Date& date) = 0; // the calendar has closed
    // Whether a press on the field that closes the calendar also acts there, as it does elsewhere.
    virtual bool LetsPressThrough() const { return false; }
};

class C_Gui__DateTimeKalenderControl : public C_Gui_DropWindow, public C_Gui__KalenderWidget
{
public:
    explicit C_Gui__DateTimeKalenderControl(I_Gui_DropCalendarOwner& owner)
        : mOwner(owner)
    {
    }

    // `date` is selected; an empty one shows the current month.
    bool Open(const RECT& anchor, const C_Date& date, HFONT font);
    // The field offers all its keys while the calendar is open, and shows there what is typed. False: the key is not
    // for the calendar.
    bool HandleKey(UINT key);

protected:
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    BOOL OnCommand(WPARAM wParam, LPARAM) override { return OnMenuCommand(LOWORD(wParam)); }
    void OnSize(UINT type, int cx, int cy) override;
    void OnPaint() override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT, CPoint point) override { OnMouseReleased(point); }

private:
    SIZE GetDropSize() const override;
    bool LetsPressThrough(const POINT&) override { return mOwner.LetsPressThrough(); }
    const C_LaenderCache_Eintrag& GetCalendarCountry() const override { return mOwner.GetCalendarCountry(); }
    bool BeginsWithSunday() const override { return mOwner.BeginsWithSunday(); }
    void OnDateSelected(const C_Date& date) override;
    void InvalidateCalendar(const RECT* part) override;

    I_Gui_DropCalendarOwner& mOwner;
};

} // namespace client
