// What part of a table is in view: how far its rows are scrolled, and the bars with which the user scrolls. How far the
// columns are scrolled is in the header.
#pragma once

#include "gui/scroll_bar.h"

#include <memory>

namespace client {

class C_Gui_Table;

class C_Gui_TabScrollListener
{
public:
    virtual ~C_Gui_TabScrollListener() = default;
    virtual void OnVerticalScroll(int32_t /*code*/, int32_t /*position*/, CWnd* /*bar*/) {}
    // Called with (-1, -1, null) when a scroll bar was created.
    virtual void OnScrollChanged(int32_t /*code*/, int32_t /*position*/, CWnd* /*bar*/) {}
};

class C_Gui_TabScroll
{
public:
    explicit C_Gui_TabScroll(C_Gui_Table& table)
        : mTable(table)
    {
    }

    void SetListener(C_Gui_TabScrollListener* listener) { mListener = listener; }

    // --- What is in view ---

    int32_t GetTopRow() const { return mTopRow; } // the first one that is not fixed; -1 without rows
    int32_t GetTopRowOffset() const { return mTopRowOffset; }
    int32_t GetFirstScrolledRow() const; // the first scrolled row that is painted; -1 without one
    int32_t GetLastVisibleRow() const;
    int32_t TopRowForLastRow(int32_t row) const; // the first row of the page that ends with this row
    int32_t GetY() const;                        // how far the rows are scrolled, in pixels

    // --- Scrolling ---

    void SetTopRow(int32_t row, bool updateBar, int32_t offset = 0);
    void SetScrollState(int32_t horzPos, int32_t vertPos, int32_t firstColumn, int32_t headerOffset, int32_t topRow,
                        int32_t topRowOffset);
    void ScrollToX(int32_t x);
    void ScrollToY(int32_t y, bool updateBar = true);
    void ScrollToColumn(int32_t column, int32_t extra = 0);
    void ScrollByRow(bool down);
    bool ShowCell(int32_t column, int32_t row); // returns true if the table has scrolled
    void AfterSidewaysScroll();                 // must be called after the header has scrolled
    void ShowFirstRow();                        // without a repaint
    void ClampTopRow();                         // scrolls back while there is free room below the last row

    // --- Bars ---

    bool HasVerticalBar() const { return mbVerticalBar; }
    bool HasHorizontalBar() const { return mbHorizontalBar; }
    int32_t GetVerticalBarWidth() const; // 0 without the bar
    bool OwnsWindow(HWND window) const;
    bool IsTooWide(int32_t width) const;   // the columns need a bar
    CRect ChooseBars(const CRect& client); // returns the area that is left for the rows
    void PlaceBars();                      // sets the places and the ranges of the bars
    void FreeHiddenBars();
    void FreeBars() { mVerticalBar.reset(), mHorizontalBar.reset(); }

    void OnVScroll(UINT code, UINT position, CWnd* bar);
    void OnHScroll(UINT code, UINT position, CWnd* bar);
    void OnWheel(int32_t delta);

private:
    int32_t GetVisibleHeight() const; // the height of the rows that scroll
    int32_t GetLastY() const;
    void ShowFromRow(int32_t topRow, int32_t offset, bool updateBar);
    void ScrollRowsTo(int32_t firstRow, int32_t offset, bool updateBar);
    void ScrollByLine(bool down);
    void ScrollByPage(bool down);
    void ScrollByColumn(bool right);
    void ScrollHeaderTo(int32_t x);
    void ShowRecordCounter();
    using Bar = std::unique_ptr<C_Gui__SnapshotScrollbar>;
    void ShowBar(Bar& bar, bool vertical, bool show, const CRect& rect, const SCROLLINFO& info);
    static constexpr UINT kHiddenBarLife = 5000; // milliseconds until hidden bars are deleted

    C_Gui_Table& mTable;
    C_Gui_TabScrollListener* mListener = nullptr;
    int32_t mTopRow = -1;
    int32_t mTopRowOffset = 0;
    int32_t mWheelRest = 0;
    Bar mVerticalBar;
    Bar mHorizontalBar;
    bool mbVerticalBar = false;
    bool mbHorizontalBar = false;
};

} // namespace client
