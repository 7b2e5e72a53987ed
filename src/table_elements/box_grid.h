// The grid of the configuration boxes. Its first column has symbols that explain an option, the second the marks of
// what is chosen, the others say what the options are.
#pragma once

#include "table_elements/grid_services.h"

namespace client {

class C_Client__PanelBase;
class C_Fe__KBColumnData;
class C_Gui_DBSKonfigBoxTable;

// What the grid asks and tells its box. Rows are those of the server.
class I_GuiTableDBSKonfigBox
{
public:
    virtual ~I_GuiTableDBSKonfigBox() = default;

    virtual C_Client__PanelBase& GetBoxElement() const = 0;
    // `chosen`: by a click, Return or Space. False: the user has only moved to the cell.
    virtual void OnCellClick(C_Gui_DBSKonfigBoxTable& grid, int32_t gridColumn, int32_t row, bool chosen) = 0;
    virtual void OnCellEditDone(C_Gui_DBSKonfigBoxTable& grid, int32_t gridColumn, int32_t row) = 0;
    virtual void OnCellDoubleClick(int32_t /*gridColumn*/, int32_t /*row*/, const POINT& /*point*/) {}
    virtual void OnHeaderClick(int32_t gridColumn) = 0;
    virtual void RequestContextMenu(const POINT& point) = 0;
    // The row whose value in that column the user may enter; -1: none.
    virtual int32_t GetValueRow(const C_Fe__KBColumnData& column) const = 0;
    virtual bool OpenDropDown() { return false; } // false: there is no list
    virtual void OnGridFocused() {}
    virtual void OnGridLeft() {} // called when the focus has gone elsewhere
    virtual void OnHelpKey() {}  // called in the list that folds out
};

class C_Gui_DBSKonfigBoxTable : public C_ElementGrid
{
public:
    enum SpecialColumn : int32_t { kSymbols = 1, kChoices = 2, kFirstValues = 3 };
    enum class Role {
        Whole,
        List,     // the list that folds out of a box
        ChosenRow // the box itself: its one row is a copy of the chosen row in the list
    };

    void SetBox(I_GuiTableDBSKonfigBox& box, Role role);

    void AddBoxColumn(C_Fe__KBColumnData& column);
    void UpdateBoxColumn(const C_Fe__KBColumnData& column); // updates everything but the values
    void RefillBoxColumn(const C_Fe__KBColumnData& column); // takes over the values of the server
    void RemoveBoxColumn(const C_Fe__KBColumnData& column);
    C_Fe__KBColumnData* FindColumn(int32_t gridColumn) const; // null for the column of the row numbers
    int32_t FindGridColumn(const C_Fe__KBColumnData& column) const;
    bool HasTitles() const;
    void RefillCells();

    void SortByColumn(int32_t gridColumn, int32_t direction);
    void SortAgain(); // called when values have changed
    void EndOrder();
    void TurnOrder(int32_t gridColumn); // acts as a click on the caption; on that of the symbols, it ends the order
    void SelectRowQuiet(int32_t row);   // -1 selects no row; an open edit stays where it is
    void SelectMarkedRow(int32_t row);  // if the user has moved on to another row, that one stays current
    void ShowChosenRow(int32_t row);
    void SetRowHeight(int32_t height); // the height of the single row
    void ForgetKeys() { mReached = -1; }
    // The row that the user has reached with keys since ForgetKeys; -1: it is not selected any more.
    int32_t FindReachedRow() const;

    int32_t DisplayToRow(int32_t place) const override;
    int32_t RowToDisplay(int32_t row) const override;
    void MoveByKey(UINT key) override;

    // Set by the box: how chosen rows and the current cell are marked.
    uint32_t markFlags = C_Gui_TabStamp::kMarkCurrentFrame;
    // False: a click into a cell for an amount is reported only when the edit ends, right before the amount, so that
    // the server's answer does not disturb the user's typing.
    bool reportsAmountsAtOnce = false;

protected:
    void FillCell(C_Gui_TabField& cell) override;
    const C_Client__Element* GetGridElement() const override;
    HFONT GetFont(uint16_t fontId) const override;
    uint16_t GetColumnFormatId(int32_t column) const override;
    C_Format MakeNumberFormat(int32_t formatRef, uint16_t formatId) const override;
    bool IsActive(const CPoint& point) const override;
    void OnCellClick(int32_t column, int32_t row, const CPoint& point) override;
    void OnCellValueChanged(int32_t column, int32_t row) override;
    void OnCellEditEnded(int32_t column, int32_t row, bool applied, HWND focus) override;
    void OnDoubleClick(int32_t column, int32_t row, const CPoint& point) override;
    void OnContextMenu(int32_t column, int32_t row, const CPoint& point) override;
    void OnHeaderClick(int32_t column, int32_t line, const CPoint& point, int32_t part) override;
    void OnCellKeyDown(int32_t column, int32_t row, UINT key) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnSetFocus(CWnd* former) override;
    void OnKillFocus(CWnd* next) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;

private:
    void RefillColumn(int32_t column);
    void SetUpCell(C_Gui_TabField& cell, const C_Fe__KBColumnData& column) const;
    bool IsForValue(const C_Gui_TabField& cell, const C_Fe__KBColumnData& column) const;
    std::unique_ptr<C_Gui_TabStamp> MakeStamp(const C_Fe__KBColumnData& column);
    void SetUpStamp(C_Gui_TabStamp& stamp, const C_Fe__KBColumnData& column) const;
    int32_t GetVerticalAlignment() const;
    struct S_Step
    {
        int32_t column = -1;
        int32_t row = -1; // a row of the server
        bool chosen = false;
    };
    void ReportOnce(int32_t column, int32_t row, bool chosen); // reports a click once for each press or key
    void Report(const S_Step& step);
    void ReportWaitingClick(int32_t column, int32_t row); // reports the click that waited for the end of that edit
    bool IsOpenAmount(int32_t column, int32_t row) const;
    bool IsMark(int32_t column) const; // true for a radio button or a check box
    bool ChangesWithSpace(int32_t column, int32_t row) const;
    bool IsTooNarrow(const C_Fe__KBColumnData& column) const;
    bool IsValueRow(int32_t row) const;
    bool IsChosenValue(const CPoint& point) const;

    I_GuiTableDBSKonfigBox* mBox = nullptr;
    Role mRole = Role::Whole;
    int32_t mChosenRow = -1;
    int32_t mRowHeight = -1;
    S_Step mReportedClick;
    std::optional<S_Step> mWaitingClick;
    CPoint mLastMouse;     // in coordinates of the screen; a list that moves under the mouse chooses nothing
    int32_t mReached = -1; // the place on the screen of the row that the user has reached with keys
    bool mbReported = false;
    bool mbMoved = false; // the user has moved away from the marked row
};

} // namespace client
