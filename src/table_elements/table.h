// The table: a grid whose columns are elements, and whose content the server owns. What it shows is in its base; here
// is what the user does with it, and what the server hears.
#pragma once

#include "forms/context_menu.h"
#include "forms/scroll_sync.h"
#include "forms/table_keys.h"
#include "table_elements/table_base.h"
#include "table_elements/table_choice.h"
#include "table_elements/table_drag.h"
#include "table_elements/table_events.h"
#include "table_elements/table_replay.h"

namespace client {

class C_Gui_EditLineBase;

class C_Feme_Tabelle : public C_Feme_TabelleBase,
                       public C_Client__ContextMenu,
                       public C_Fe__ScrollSlave,
                       public I_DragDropPart,
                       public I_TableKeys,
                       private C_Gui_TabHeaderListener,
                       protected I_ServerRows
{
public:
    C_Feme_Tabelle(C_Buffer& reader, C_Client__Form* form);
    ~C_Feme_Tabelle() override;
    static const S_WidgetCommands kCommands; // in table_commands.cpp

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void OnCreated(bool uiChanged) override;
    void ShowCell(int32_t column, int32_t row); // at the end of the exchange

    // --- Parts with a subject of their own ---

    C_TableChoice& GetChoice() { return *mChoice; }
    C_TableEvents& GetEvents() { return mEvents; }
    C_UserPlace& GetPlace() { return mPlace; }
    C_TableReplay& GetReplay() { return mReplay; }
    const I_TableQueries* GetTableQueries() const override { return &mReplay; }
    I_TableKeys* GetTableKeys() override { return this; }
    C_Fe__ScrollSync& GetScrollSync() override { return mScrollSync; }
    C_Fe_DelayedRenderDrag* GetDragPart() override { return &mDragDrop; }
    C_Fe_DelayedRenderDrop* GetDropPart() override { return &mDragDrop; }

    // --- The focus, the current cell and its keys ---

    HWND FocusColumn(int32_t gridColumn, bool edit);
    void TakeFocusAt(int32_t gridColumn); // as if the user had pressed that column
    void TakeFocusFor(const C_Client__Element& column) override { mReplay.TakeFocusFor(column); }
    void OnFocusChange(C_Client__Element* previous) override;
    void UpdateFocusMark() override { Invalidate(); } // the selection is pale while the table has no focus
    void ApplyPendingFocus(int32_t start, int32_t end) override;
    bool KeepsKey(const S_ShortcutKey& key, HWND editor) const override;
    const C_Client__Element* GetCurrentColumn() const override;
    POINT GetCurrentCorner() const override;
    S_ServerCell ToServerCell(int32_t column, int32_t row) const
    {
        return {GetColumnNumber(column), row < 0 ? -1 : DisplayToRow(row)};
    }
    bool SendChangedValue(C_Client__Element* cause, ValueTime time) override;
    void WriteElementInfo(C_Buffer& buffer) override;
    void WriteTooltipTriggerData(C_Buffer& buffer, const POINT& position) override;
    // Writes the cell at that point, and returns where in it the point is, in percent.
    CSize WriteCellAt(C_Buffer& buffer, const POINT& point) const;

    // --- Notifications from the grid ---

    void ApplySort(int32_t column, int32_t direction) override;
    void OnCurrentCellChanged(int32_t oldColumn, int32_t oldRow, int32_t column, int32_t row, bool byUser) override;
    void OnSelectionChanged(bool send) override;
    void OnCellClick(int32_t column, int32_t row, const CPoint& point) override;
    void OnDoubleClick(int32_t column, int32_t row, const CPoint& point) override;
    void OnContextMenu(int32_t column, int32_t row, const CPoint& point) override;
    void OnTreeSpaceKey(int32_t column, int32_t row) override;
    void OnEditStarted(int32_t column, int32_t row) override;
    void OnCellToggled(int32_t column, int32_t row) override;
    void OnMergedGroupToggled(int32_t column, int32_t row, bool wasCollapsed) override;
    void OnCellValueChanged(int32_t column, int32_t row) override;
    void OnCellEditEnded(int32_t column, int32_t row, bool applied, HWND focus) override;
    void OnEditorValueChosen(int32_t column, int32_t row, int32_t index, const C_StringU& text) override;
    void OnHeaderClick(int32_t column, int32_t line, const CPoint& point, int32_t part) override;
    void OnColumnMoved(int32_t column) override;
    void OnTopRowChanged(int32_t row) override { mScrollSync.PostVertScroll(row, GetScroll().GetTopRowOffset()); }
    void OnLeftColumnChanged(int32_t column) override
    {
        mScrollSync.PostHorzScroll(column, GetHeader().GetScrollOffset());
    }
    bool OnEditorContextMenu(int32_t column, CWnd& editor, const CPoint& point) override;
    void OnEditorShortcut(int32_t column, UINT command) override;
    void OnHeaderChanged(const S_HeaderChange& change) override;

protected:
    virtual bool SortsByClick() const { return true; } // false: a click on the header does not sort
    bool RunShortcutAction(const S_ShortcutEntry& entry) override { return mReplay.Run(entry); }

    // --- The menu that the server sends ---

    void ShowTracked() override;
    void SkipTracked() override;

    // --- Windows and synchronized scrolling ---

    void OnDestroy() override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnVScroll(UINT code, UINT position, CWnd* bar) override;
    void OnCaptureChanged(CWnd* next) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT HandleMessage(UINT message, const std::function<LRESULT()>& handle) override;
    void FollowHorzScroll(int32_t position, int32_t extra) override { GetScroll().ScrollToColumn(position, extra); }
    void FollowVertScroll(int32_t position, int32_t extra) override { GetScroll().SetTopRow(position, true, extra); }

    // --- What the user's place has to know ---

    S_ListRows GetListRows() const override;
    const C_IntDifferenceArray* GetServerChoice() const override
    {
        return mPending & kSelectionArrived ? &mSelection : nullptr;
    }
    std::vector<int32_t> TakeClickBack() override
    {
        mDragDrop.ForgetDrag(); // he would drag the rows that were selected before
        return mChoice->TakeBack();
    }

    C_TableEvents mEvents{*this};
    C_UserPlace mPlace{*this, *this};
    C_TableReplay mReplay{*this};
    std::unique_ptr<C_TableChoice> mChoice = std::make_unique<C_TableChoice>(*this, mSelection);
    bool mbArranging = false; // the rows are being counted or ordered, which changes no choice

private:
    void ShowPendingCell();
    void SetFocusColumn(C_TableColumnElement* column);
    C_Gui_EditLineBase* TakeMenuEditor();
    int32_t GetClickReason(int32_t column, int32_t row, const CPoint& point) const;
    void ReportClick(const std::optional<S_Click>& click);

    C_TableDragDrop mDragDrop{*this};
    C_Fe__ScrollSync mScrollSync{*this}; // the elements that scroll along
    S_ServerCell mPendingCell;           // a cell to be brought into sight; its column is one of the grid
    HWND mMenuEditor = 0;                // the editor over which the user has asked for a menu
    int32_t mPressedColumn = -1;         // column of the click that the grid is handling
    int32_t mPressedRow = -1;
    bool mbEdited = false;          // the value has changed in this edit
    bool mbHasUnsortedRows = false; // their values come only later in this exchange
};

} // namespace client
