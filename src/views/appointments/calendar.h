// The calendar of appointments: a day, a week or five weeks. Which page is seen follows from the range of dates.
#pragma once

#include "forms/context_menu.h"
#include "forms/unsent_choice.h"
#include "forms/window_element.h"
#include "services/element_drag.h"
#include "services/element_drop.h"
#include "views/appointments/day_page.h"
#include "views/appointments/weeks_page.h"

#include "base/values/country_entry.h"
#include "graphics/drawing/fonts.h"
#include "gui/tooltip.h"

namespace client {

class C_Feme_Termine : public T_WindowElement<CWnd>,
                       public C_Client__ContextMenu,
                       public C_Fe_DelayedRenderDrag,
                       public C_Fe_DelayedRenderDrop,
                       public I_Gui_TipParts
{
public:
    C_Feme_Termine(C_Buffer& reader, C_Client__Form* form);
    ~C_Feme_Termine() override;

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

    bool UpdateFont() override;
    void Redraw() override;
    void UpdateFocusMark() override { RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME); }
    void OnCreated(bool) override { FlushPendingRange(); }
    bool IsOwnWindow(HWND window) const override;
    C_StringU GetTooltipText() const override;
    C_StringA GetScrollStateString() const override;
    void RestoreScrollState(std::span<const int32_t> state) override;
    void WriteXmlContent(C_XmlString& xml) const override;

    // --- For the pages ---

    const C_AppointmentList& GetAppointments() const { return mAppointments; }
    const C_Fe__TermineSortList& GetSortedAppointments() const { return mSorted; }
    const C_Fe__Termin* GetSelectedAppointment() const { return mAppointments.GetAt(mSelectedPosition - 1); }
    const C_Date& GetRangeStart() const { return mRangeStart; }
    bool IsNavigationAllowed() const { return mbNavigationAllowed; }
    const C_DateTime& GetCurrentDateTime() const { return mCurrent; }
    bool HasCurrentDate() const { return !mCurrent.IsEmpty(); }
    const C_LaenderCache_Eintrag& GetCountryEntry() const;
    int32_t GetWeekNumber(const C_Date& day) const;
    C_MultiString GetShortDatePattern() const;
    // Falls back on the short pattern with the weekday if the country has none.
    C_MultiString GetLongDatePattern() const;
    HFONT GetSmallFont() const { return mSmallFont.GetFont(); }
    HFONT GetLargeFont() const { return mLargeFont.GetFont(); }

    int32_t FindRecordedAppointment(int32_t position, const C_DateTime& time) const; // 0 if the appointment is gone
    // Positions count from 1; -1 selects none.
    void SelectAppointment(int32_t position);
    void SetCurrentDateTime(const C_DateTime& dateTime, bool send);
    void SetDateRange(const C_Date& start, const C_Date& end, bool send, bool record = true);
    void FlushPendingRange(); // tells the server of a range that has not been sent yet
    // Records what a click or a key chose, as a single entry.
    void RecordChoice(const C_DateTime& dateTime, int32_t position);
    void SendDoubleClick(const C_Date& day, int32_t position, int32_t minute);
    void RequestMenu(const POINT& point, const C_Date& day, int32_t position, int32_t minute);

    // --- Drags; the server provides the data of the appointments ---

    bool HasLocalDragData() const override { return false; }
    // Writes the day and time at `point`.
    void WriteDropTarget(C_Buffer& buffer, const POINT& point, S_Place& place) override;
    void ScrollUnderDrag(const POINT& point, bool hasJustCome) override;
    void OnDropFeedback() override;

protected:
    CWnd* GetDragWindow() const override { return mPage; }
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void OnSize(UINT type, int cx, int cy) override;
    CWnd* GetFocusPart() override { return mPage; }
    void OnNcPaint() override;
    void OnDestroy() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }

private:
    std::array<C_AppointmentPage*, 3> GetPages() const;
    void SelectPage(bool record = false);
    void ShowPage(C_AppointmentPage& page);
    int32_t GetEventDelay() const;
    // An appointment has no number by which the next list could be searched for it, so its content identifies it.
    struct S_Content
    {
        explicit S_Content(const C_Fe__Termin& appointment)
            : start(appointment.start)
            , end(appointment.end)
            , text(appointment.text.GetU())
        {
        }
        bool operator==(const S_Content& other) const = default;

        C_DateTime start;
        C_DateTime end;
        C_StringU text;
    };
    int32_t FindPosition(const S_Content& content) const; // -1 if the appointment is gone

    // While such an event waits to be sent, values that the server sends for the same thing are outdated and ignored.
    C_UnsentChoice mUnsentSelection{*this};
    C_UnsentChoice mUnsentCurrent{*this};
    C_UnsentChoice mUnsentRange{*this};
    int32_t mSelectedPosition = -1;
    C_DateTime mCurrent = C_DateTime::Zero(); // the day and time the user chose last
    C_Date mRangeStart;
    C_Date mReportedStart; // the start of the range that the server knows
    C_Date mRangeEnd;
    bool mbSendSelection = false;
    bool mbSendDateTime = true;
    bool mbNavigationAllowed = false;
    C_AppointmentList mAppointments;
    C_Fe__TermineSortList mSorted;
    C_Font mSmallFont{"Arial", 8};
    C_Font mLargeFont{"Arial", 9};
    mutable C_Fe_Tagesansicht mDayPage{*this};
    mutable C_Fe_Wochenansicht mWeekPage{*this};
    mutable C_Fe_Monatsansicht mMonthPage{*this};
    C_AppointmentPage* mPage = nullptr; // the visible page
};

} // namespace client
