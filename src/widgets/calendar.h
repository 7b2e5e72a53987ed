// The calendar on a form: as many months as there is room for, with marked
// days.
#pragma once

#include "forms/unsent_choice.h"
#include "forms/window_element.h"
#include "gui/calendar.h"

namespace client {

// Joins a form element with its own window to the calendar widget. The element side handles server
// data, recording and messages; the widget side calls back through the overrides below for the
// country, the marked days and redrawing.
class C_Feme_Kalender : public T_WindowElement<CWnd>, public C_Gui__KalenderWidget
{
public:
    C_Feme_Kalender(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override { CreateWindowOfClass(nullptr, 0, GetId()); }
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool UpdateFont() override;
    // The format decides the country and the first day of the week, so the pages must be drawn
    // anew.
    void OnFormatIdChanged() override { InvalidateCalendar(); }
    void WriteXmlContent(C_XmlString& xml) const override;

    const C_LaenderCache_Eintrag& GetCalendarCountry() const override;
    bool BeginsWithSunday() const override { return GetController()->BeginsWeekWithSunday(GetFormatId()); }
    bool IsMarked(int32_t packedDate) const override;
    void OnDateSelected(const C_Date& date) override;
    void OnDateShown() override;
    // No erasing is asked for, as OnEraseBkgnd does nothing and OnPaint supplies the background.
    void InvalidateCalendar(const RECT* part = nullptr) override { InvalidateRect(part, FALSE); }
    // RDW_FRAME is needed because OnNcPaint draws the focus line, which a plain invalidation of
    // the client area would not reach.
    void UpdateFocusMark() override { RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME); }

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    void QueueRedraw() override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnNcPaint() override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnMouseLeave() override { OnMouseLeft(); }
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;

private:
    void ReadColours(C_Buffer& reader);

    // IsMarked compares these numbers directly, so they must be packed as C_Date::ToPacked does
    // it.
    C_LongDifferenceArray mMarkedDays; // packed dates
    // Noted in OnDateSelected and asked in ReadGroups.
    C_UnsentChoice mUnsentChoice{*this};
};

} // namespace client
