// The pages that show whole weeks, with a cell for each day.
#pragma once

#include "views/appointments/page.h"
#include "views/appointments/page_layout.h"

namespace client {

// What distinguishes the two pages apart from their looks.
struct S_WeeksPageKind
{
    struct S_KeyStep
    {
        UINT key;
        int32_t days;
        int32_t months;
    };

    int32_t days;
    int32_t weeksPerPage; // how many weeks a click on the scroll bar's page area moves
    uint32_t pause;       // the least time between two scroll steps, in milliseconds
    std::span<const S_KeyStep> keySteps;
};

class C_WeeksPage : public C_AppointmentPage
{
public:
    S_Hit HitTest(const POINT& point) override;
    void AutoScrollAtPoint(const POINT& point, bool hasJustCome) override;
    double GetMomentAt(const POINT& point) override;
    void OnChoiceChanged() override;

protected:
    C_WeeksPage(C_Feme_Termine& owner, const S_WeeksPageKind& kind);

    virtual void Layout(const RECT& client) = 0;
    virtual void PaintPage(HDC dc, const RECT& client) = 0;

    // How the two pages differ in drawing the appointments in a cell.
    struct S_CellLook
    {
        int32_t barImage;    // the side of the image in a bar
        int32_t textTop;     // the distance of the text from the top of a block
        int32_t widthForEnd; // the least width of a block that shows when it ends
    };
    void PaintAppointments(HDC dc, S_DayCell& cell, const C_Date& day, const S_CellLook& look) const;
    void PaintWeekNumber(HDC dc, const C_Date& monday, const RECT& area, int32_t points) const;
    // Returns the date in the long form, or in the short one if the long one does not fit.
    C_StringU FormatDay(HDC dc, const C_Date& day, const C_MultiString& longPattern, int32_t width) const;
    bool IsCurrentDay(const C_Date& day) const { return GetChoice().day == day; }

    C_Date mFirst; // always a Monday
    std::vector<S_DayCell> mCells;

private:
    int OnCreate(CREATESTRUCT* create) override;
    void Paint(HDC dc) override;
    bool OnClick(const POINT& point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnContextMenu(CWnd* window, CPoint point) override;
    void OnVScroll(UINT code, UINT position, CWnd* bar) override;
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnKeyUp(UINT key, UINT repeat, UINT flags) override;

    struct S_Choice
    {
        C_Date day = C_Date::Empty();
        const C_Fe__Termin* appointment = nullptr;
        bool IsIn(const S_DayCell& cell, const C_Date& date) const;
    };
    S_Choice GetChoice() const;
    void Rebuild();
    int32_t CellFromPoint(const POINT& point);
    S_Hit FindMark(POINT& point);
    C_Date GetDay(int32_t cell) const { return mFirst.PlusDays(cell); }
    C_Fe__Termin* FindAppointment(int32_t cell, const POINT& point) const;
    bool ScrollByWeeks(int32_t weeks); // returns false if the last step was too recent
    void ShowWeek(const C_Date& monday, int32_t scrollPosition, bool send);
    void BringIntoRange(const C_Date& date);

    const S_WeeksPageKind& mKind;
    S_Choice mPaintedChoice;
    C_Date mScrollAnchor;                   // the Monday that belongs to scroll position 0
    C_Date mPendingStart = C_Date::Empty(); // the start of a range chosen by keys, sent when the key goes up
    uint32_t mLastScroll = 0;
    uint32_t mNextAutoScroll = 0;
};

// The month page shows five weeks.
class C_Fe_Monatsansicht : public C_WeeksPage
{
public:
    explicit C_Fe_Monatsansicht(C_Feme_Termine& owner);

private:
    void Layout(const RECT& client) override { LayoutMonth(mCells, client); }
    void PaintPage(HDC dc, const RECT& client) override;
    void PaintHeader(HDC dc, const S_MonthGrid& grid) const;
    COLORREF GetBackColour(int32_t index) const; // the background of a day
    void PaintDay(HDC dc, const S_MonthGrid& grid, int32_t row, int32_t column);
};

// The week page looks like a diary.
class C_Fe_Wochenansicht : public C_WeeksPage
{
public:
    explicit C_Fe_Wochenansicht(C_Feme_Termine& owner);

private:
    void Layout(const RECT& client) override { LayoutWeek(mCells, client); }
    void PaintPage(HDC dc, const RECT& client) override;
    void PaintDay(HDC dc, S_DayCell& cell, const C_Date& day, const C_MultiString& pattern);
};

} // namespace client
