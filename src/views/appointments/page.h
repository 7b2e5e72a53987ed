// What the pages of the calendar have in common.
#pragma once

#include "views/appointments/appointment.h"

#include "graphics/drawing/snapshot.h"
#include "platform/framework/wnd.h"
#include "platform/system/system_values.h"

namespace client {

class C_Feme_Termine;

class I_Fe__AppointmentPage
{
public:
    virtual ~I_Fe__AppointmentPage() = default;

    // Scrolls while something is dragged near the edges of the page.
    virtual void AutoScrollAtPoint(const POINT& point, bool hasJustCome) = 0;
    // The day and time at `point` in the form that C_DateTime::FromDouble reads, or -1 outside all days.
    virtual double GetMomentAt(const POINT& point) = 0;
    virtual CWnd* GetWnd() = 0;
    virtual int32_t GetScrollPos() const = 0;
    virtual void SetScrollPos(int32_t position) = 0;
};

class C_AppointmentPage : public CWnd, public C_Gui__SnapshotEle, public I_Fe__AppointmentPage
{
public:
    explicit C_AppointmentPage(C_Feme_Termine& owner)
        : mOwner(owner)
    {
    }

    // Tells the page that appointments or dates have changed. It lays them out again when it is painted next.
    void MarkForRebuild() { mbRebuild = mbRelayout = true; }
    // Called when another day becomes the current one, or another appointment is selected.
    virtual void OnChoiceChanged() { Invalidate(FALSE); }

    struct S_Hit
    {
        C_Fe__Termin* appointment = nullptr;
        C_Date day = C_Date::Empty();
    };
    virtual S_Hit HitTest(const POINT& point) = 0;

    CWnd* GetWnd() override { return this; }
    int32_t GetScrollPos() const override { return CWnd::GetScrollPos(SB_VERT); }
    void SetScrollPos(int32_t position) override { CWnd::SetScrollPos(SB_VERT, position); }

protected:
    virtual void Paint(HDC dc) = 0;
    // Returns whether an appointment was hit.
    virtual bool OnClick(const POINT& point) = 0;

    // The date that the arrow keys start from: the current date, or the first day shown if there is none.
    C_Date TakeKeyDate();
    void SendKeyDate(); // called when the key goes up
    // Returns the whole notches that the wheel has turned, and keeps the rest for the next call.
    int32_t TakeWheelSteps(SHORT delta);
    // Selects the appointment and returns its position for an event, or -1 for none. Call it before the event is begun,
    // as selecting sends an event as well.
    int32_t SelectForEvent(const S_Hit& hit);
    void RedrawNow();
    // True for a menu that a key opens. It asks for what is marked, wherever the mouse is.
    static bool IsByKey(const POINT& point) { return point.x == -1 && point.y == -1; }

    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    bool PaintIntoSnapshot(HDC dc) override;
    COLORREF GetSnapshotBackColor() const override;
    void OnSetFocus(CWnd* former) override;
    void OnKillFocus(CWnd* next) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnRButtonDown(UINT flags, CPoint point) override;
    void OnSize(UINT type, int cx, int cy) override;

    C_Feme_Termine& mOwner;
    bool mbRebuild = true;
    bool mbRelayout = true;
    C_Date mPendingKeyDate = C_Date::Empty(); // the date chosen by keys, sent when the key goes up

private:
    int32_t mWheelRest = 0;
};

// --- How appointments are drawn ---

inline constexpr COLORREF kTodayColour = RGB(255, 247, 189);
inline constexpr COLORREF kBarColour = RGB(192, 192, 192);
inline constexpr COLORREF kBlockSelectionColour = RGB(0, 0, 255);
// Where the gradient in the header of the current day ends.
inline constexpr COLORREF kCurrentDayEnd = RGB(91, 107, 155);

// The colour of the lines around appointments and between days.
inline COLORREF GetLineColour()
{
    return GetSysColor(COLOR_BTNSHADOW);
}

// Draws a bar whose ends are closed if the appointment starts or ends on this day. Returns the room for its text.
RECT DrawAppointmentBar(HDC dc, const RECT& rect, const C_Fe__Termin& appointment, const C_Date& day, bool selected);
void DrawLineOfText(HDC dc, const C_StringU& text, const RECT& rect, UINT format = DT_LEFT);

} // namespace client
