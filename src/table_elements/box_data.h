// What the two configuration boxes have in common, the list and the one that folds: their record, their columns, which
// option is chosen, and what they tell the server.
#pragma once

#include "forms/context_menu.h"
#include "forms/panel_base.h"
#include "table_elements/box_grid.h"

namespace client {

class C_Fe__KBTableData : public I_GuiTableDBSKonfigBox, public C_Client__ContextMenu
{
public:
    static const S_WidgetCommands kCommands;
    C_Client__PanelBase& GetBoxElement() const override { return mElement; }
    const std::vector<C_Gui_DBSKonfigBoxTable*>& GetGrids() const { return mGrids; } // the first grid has all rows

    // The first row with a mark in a column of radio buttons; -1 without one.
    int32_t FindMarkedRow() const;
    // The row that the server knows as selected, as its place on the screen. Many keys select another row without an
    // event.
    std::vector<int32_t> GetToldRows() const;
    // `gridColumn` counts from 1, because the grid has the row numbers in column 0.
    bool SendSelectionChanged(int32_t gridColumn, int32_t row, bool selected);
    bool RequestExplanation(int32_t gridColumn, int32_t row); // only symbols have an explanation

    // --- Columns, which come and go as elements ---

    virtual void AddColumn(C_Fe__KBColumnData& column);
    virtual void UpdateColumn(const C_Fe__KBColumnData& column, uint32_t groups);
    void RemoveColumn(const C_Fe__KBColumnData& column);
    virtual HWND FocusColumn(const C_Fe__KBColumnData& column);

    // --- Notifications from the grids ---

    void OnCellClick(C_Gui_DBSKonfigBoxTable& grid, int32_t gridColumn, int32_t row, bool chosen) override;
    void OnCellEditDone(C_Gui_DBSKonfigBoxTable& grid, int32_t gridColumn, int32_t row) override;
    void OnHeaderClick(int32_t gridColumn) override;
    void RequestContextMenu(const POINT& point) override { SendMenuRequest(point); }
    int32_t GetValueRow(const C_Fe__KBColumnData& column) const override;

protected:
    enum class RecordedClick : int32_t { Move, Question, Choice, Caption };
    enum BoxGroup : uint32_t {
        kSelectedRowGroup = 0x10000,
        kSortGroup = 0x40000,
        kRowCountGroup = 0x100000,
        kColumnCountGroup = 0x200000,
        kHeaderGroup = 0x400000,
        kValueRowGroup = 0x800000,
    };

    explicit C_Fe__KBTableData(C_Client__PanelBase& element)
        : C_Client__ContextMenu(static_cast<C_Client__Element&>(element))
        , mElement(element)
    {
    }
    void ReadBoxRecord(C_Buffer& reader, uint32_t groups);
    void DeleteColumns();
    void ApplyPending(); // called at the end of an exchange: applies the order, then the choice
    virtual void RestoreSelection();
    void ApplyLooks(); // applies the attributes and colours of the element
    void ShowLines();  // must come before the queued commands, which wait for the window
    virtual C_StringU GetSymbolTip() const { return {}; }
    C_StringU FindTooltip(const C_Gui_DBSKonfigBoxTable& grid) const; // the tip of the column under the mouse

    std::vector<C_Gui_DBSKonfigBoxTable*> mGrids;
    int32_t mBoxRows = 0;
    int32_t mValueRow = -1; // the row whose value the user may enter, in mValueColumn
    int32_t mValueColumn = -1;
    int32_t mSelectedRow = -1;
    int32_t mSelectedColumn = -1;
    int32_t mToldRow = -1;
    bool mbChosen = false; // the user has chosen the row, not only moved over it
    bool mbShowsHeader = false;
    int32_t mDropDownRows = -1;
    bool mbSelectionDue = false;

private:
    void RecordClick(C_Buffer& event, int32_t gridColumn, int32_t row, RecordedClick kind) const;
    void ReadCreationFields(C_Buffer& reader);
    void ReadValueRow(C_Buffer& reader);
    void ApplySelectionColours(C_Gui_DBSKonfigBoxTable& grid, bool isFolded) const;

    C_Client__PanelBase& mElement;
    S_GridColours mColourWords;
    COLORREF mHeaderLineColour = kDefaultColour;
    std::optional<uint32_t> mShownLines; // the line attributes that were applied last
    int32_t mSortColumn = -1;
    int32_t mSortDirection = 0;
    C_StringU mText;
    bool mbOrderDue = false; // the server has sent an order, which is still to be applied
    bool mbSortDue = false;  // values have changed, so the rows must be sorted again
};

} // namespace client
