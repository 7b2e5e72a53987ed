// A calendar in which the user looks up and chooses days. It shows as many months as fit, a page for each. It has no
// window of its own: the window around it lets it paint and passes on the mouse.
#pragma once

#include "base/values/date.h"

#include "platform/framework/wnd.h"

#include <array>
#include <vector>

namespace client {

class C_LaenderCache_Eintrag;

struct S_CalendarLook
{
    COLORREF days = 0x000000;
    COLORREF caption = 0x000000;
    COLORREF captionBack = 0xF0F0F0;
    COLORREF sunday = 0x0000FF;
    bool hasWeekNumbers = false;
};

class C_Gui__KalenderWidget
{
public:
    virtual ~C_Gui__KalenderWidget() = default;

    // --- Answered by the window around it ---

    virtual const C_LaenderCache_Eintrag& GetCalendarCountry() const = 0; // names of months and weekdays
    virtual bool BeginsWithSunday() const { return false; }
    virtual bool IsMarked(int32_t /*packedDate*/) const { return false; }
    virtual void OnDateSelected(const C_Date& date) = 0;             // by the user
    virtual void OnDateShown() {}                                    // the user turned to another first month
    virtual void InvalidateCalendar(const RECT* part = nullptr) = 0; // null: all of it

    // --- What it shows ---

    S_CalendarLook& GetLook() { return mLook; }
    const S_CalendarLook& GetLook() const { return mLook; }
    const C_Date& GetSelectedDate() const { return mSelected; }
    void SelectDate(const C_Date& date); // and shows its month; an empty date leaves the pages as they are
    C_Date FindDayByKey(UINT key) const; // from the selected day; empty: the key leads to no other day
    void SetFirstMonth(const C_Date& date);
    const C_Date& GetFirstMonth() const { return mFirstMonth; }
    int32_t CountPages() const { return static_cast<int32_t>(mPages.size()); }
    void SetFont(HFONT font); // only its face is used; the size of the texts follows from the room
    SIZE GetPageSize() const;

    // --- Handed over by the window ---

    void Layout(int32_t width, int32_t height);
    void Paint(HDC dc, COLORREF background, COLORREF page) const;
    void OnMouseMoved(const POINT& point);
    void OnMouseLeft() { OnMouseMoved({-1, -1}); }
    // Opens the menu of months or years when the caption is pressed there.
    void OnMousePressed(const POINT& point, CWnd& window);
    void OnMouseReleased(const POINT& point);
    bool OnMenuCommand(UINT id);

private:
    enum class Part { None, Day, Today, Back, Forward, Month, Year };
    struct S_Hit
    {
        Part part = Part::None;
        int32_t page = 0;
        C_Date date = C_Date::Empty();
        bool operator==(const S_Hit&) const = default;
    };

    S_Hit FindPart(const POINT& point) const;
    Part FindPartOfCaption(int32_t index, const POINT& point) const; // of the page with this number
    RECT GetHotRect(const S_Hit& hit) const;                         // the area that changes under the mouse
    void InvalidateDay(const C_Date& date);
    void FitFont(int32_t height);
    C_Date GetMonth(int32_t page) const; // its first day
    C_Date GetFirstCell(const C_Date& month) const;
    int32_t GetColumns() const { return mLook.hasWeekNumbers ? 8 : 7; }
    int32_t GetRowHeight() const;
    int32_t GetCellWidth(const RECT& page) const { return (page.right - page.left) / GetColumns(); }
    bool IsCellUsed(const C_Date& date, int32_t page) const;
    void ShowMenu(bool ofMonths, const POINT& point, CWnd& window);

    C_StringU GetMonthName(const C_Date& month) const;
    void MeasureCaption(int32_t page, RECT& month, RECT& year) const;
    void PaintCaption(HDC dc, int32_t page) const;
    void PaintWeekdays(HDC dc, const RECT& page) const;
    void PaintDays(HDC dc, int32_t page) const;
    void PaintDay(HDC dc, int32_t page, const RECT& cell, const C_Date& date, COLORREF colour) const;
    void PaintTodayLine(HDC dc, const RECT& page) const;

    S_CalendarLook mLook;
    C_Date mFirstMonth;
    C_Date mSelected = C_Date::Empty();
    std::vector<RECT> mPages{1};
    S_Hit mHovered;
    C_Date mMenuMonth; // of the page whose menu is open
    int32_t mMenuPage = 0;
    C_StringU mFace;
    HFONT mFont = 0;
    HFONT mBoldFont = 0; // for what is under the mouse
};

} // namespace client
