// The page of one day: a list of half hours that scrolls, below the bars of appointments that last all day or longer.
#pragma once

#include "views/appointments/page.h"
#include "views/appointments/page_layout.h"

#include "services/edge_scroll.h"

#include <optional>

namespace client {

class C_Fe_Tagesansicht : public C_AppointmentPage
{
public:
    explicit C_Fe_Tagesansicht(C_Feme_Termine& owner)
        : C_AppointmentPage(owner)
    {
    }

    S_Hit HitTest(const POINT& point) override;
    void AutoScrollAtPoint(const POINT& point, bool hasJustCome) override;
    double GetMomentAt(const POINT& point) override;

private:
    void Paint(HDC dc) override;
    bool OnClick(const POINT& point) override;
    int OnCreate(CREATESTRUCT* create) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnContextMenu(CWnd* window, CPoint point) override;
    void OnVScroll(UINT code, UINT position, CWnd* bar) override;
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnKeyUp(UINT key, UINT repeat, UINT flags) override;

    void Rebuild();
    void UpdatePage();
    void PaintHeader(HDC dc, const RECT& client) const;
    void PaintBars(HDC dc, const RECT& client) const;
    void PaintHours(HDC dc, const RECT& client) const;
    void PaintHour(HDC dc, int32_t hour, int32_t top, int32_t right) const;
    void PaintBlocks(HDC dc, const RECT& client);
    void PaintBlock(HDC dc, const S_TerminDisplayInfo& info, const RECT& rect) const;
    void PaintHandles(HDC dc, const RECT& client, const RECT& selected) const;

    int32_t GetVisibleRows() const;
    int32_t GetGridTop() const; // the grid is aligned with the bottom of the window
    int32_t RowAt(int32_t y) const { return (y - GetGridTop()) / kSlotHeight + GetScrollPos(); }
    RECT PlaceBlock(const S_TerminDisplayInfo& info, size_t slot) const;
    void ScrollBy(int32_t rows);
    // What the events for a double click and a menu say about a point: the position of the appointment, or the minute
    // of the day. -1 stands for none.
    struct S_Place
    {
        int32_t position = -1;
        int32_t minute = -1;
    };
    S_Place GetPlace(const POINT& point);
    std::optional<S_Place> FindMark() const;

    S_DayLists mLists;
    C_EdgeScroll mEdgeScroll;
};

} // namespace client
