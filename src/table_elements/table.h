// The table: a grid whose columns are elements, and whose content the server owns.
#pragma once

#include "forms/cell_host.h"
#include "forms/context_menu.h"
#include "forms/scroll_sync.h"
#include "forms/tab_handling.h"
#include "forms/table_keys.h"
#include "forms/table_queries.h"
#include "forms/unsent_choice.h"
#include "forms/window_element.h"
#include "table/grid.h"
#include "table_elements/grid_services.h"
#include "table_elements/table_base.h"
#include "table_elements/table_drag.h"
#include "table_elements/table_events.h"
#include "table_elements/user_place.h"

#include <map>

namespace client {

class C_Gui_EditLineBase;
class C_TableColumnElement;
struct S_CellLook;

class C_Feme_Tabelle : public T_WindowContainer<C_Gui_Table>,
                       public C_Feme_TabelleBase,
                       public C_Client__ContextMenu,
                       public C_TableDragDrop,
                       public C_Fe__ScrollSync,
                       public C_Fe__ScrollSlave,
                       public I_TableQueries,
                       public I_TableKeys,
                       public I_CellHost,
                       public C_Fe__GetHandleTab,
                       private C_Gui_TabHeaderListener,
                       protected I_ServerRows
{
public:
    enum Attribute : uint32_t {
        kRowLines = 0x1000,
        kColumnLines = 0x2000,
        kRowNumbers = 0x4000,
        kReportsEveryClick = 0x8000, // a click is reported even if the selection stays as it is
        kWordsWrap = 0x20000,
        kCaptionsWrap = 0x40000,
        kFilterLine = 0x80000, // database tables have a line for filters in the header
        kRemembersColumn = 0x4000000,
    };
    enum Style : uint32_t {
        kCellsAtTop = 0x2000,
        kCellsAtBottom = 0x4000,
        kWithoutMarks = 0x20000,
        kWithoutNodeButtons = 0x100000,
        kWithoutNodeLines = 0x400000,
        kScrollsRowsByPixels = 0x800000,
        kScrollsColumnsByPixels = 0x1000000,
    };
    enum ExStyle : uint32_t {
        kMovableColumns = 0x1000,
        kSharesKeys = 0x2000, // editors in its cells leave most keys to the shortcuts of the form
        kSecondHeaderFrame = 0x4000,
        kHeaderFrameLines = 0x8000,
        kLineFeedsBreak = 0x40000,
    };

    C_Feme_Tabelle(C_Buffer& reader, C_Client__Form* form);
    ~C_Feme_Tabelle() override;
    static const S_WidgetCommands kCommands;

    void CreateElementWindow() override;
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void OnCreated(bool uiChanged) override;

    // --- Columns; the server counts them in the order of this list ---

    void AddColumn(C_TableColumnElement& column, int32_t position); // position -1: the last
    void ForgetColumn(C_TableColumnElement& column);
    C_TableColumnElement* GetColumnElement(int32_t gridColumn) const; // null for the column of the row numbers
    int32_t GetColumnNumber(int32_t gridColumn) const;                // -1 for the column of the row numbers
    int32_t GetVerticalAlignment() const;
    uint32_t GetMarkFlags() const;
    bool AreColumnsMovable() const { return HasExStyle(kMovableColumns); }
    virtual bool HasNodeCells() const { return false; } // true: nodes bring the cells of the other columns
    // Keeps a value that the user has entered into the cell of a node. False: the columns hold the values.
    virtual bool KeepNodeValue(const C_TableColumnElement&, C_Gui_TabField&, int32_t /*row*/) { return false; }
    C_Gui_TabStampTree* GetTreeStamp() const; // null if no column has nodes
    int32_t DisplayToRow(int32_t place) const override;
    int32_t RowToDisplay(int32_t row) const override;
    HWND FocusColumn(int32_t gridColumn, bool edit);
    void MakeTypelessCell(const C_TableColumnElement& column, int32_t place);
    C_UserPlace& GetPlace() { return mPlace; }
    virtual void ShowFilter(C_TableColumnElement& /*column*/, const C_StringU& /*text*/, const C_StringU& /*hint*/) {}

    void FillCell(C_Gui_TabField& cell) override;

    // --- The element ---

    void QueueRedraw() override;
    bool UpdateFont() override;
    void OnFocusChange(C_Client__Element* previous) override;
    void UpdateFocusMark() override { Invalidate(); } // the selection is pale while the table has no focus
    bool SendChangedValue(C_Client__Element* cause, bool commit, bool keepTrailingBlanks) override;
    void WriteElementInfo(C_Buffer& buffer) override;
    void WriteTooltipTriggerData(C_Buffer& buffer, const POINT& position) override; // writes the cell under the mouse
    C_StringU GetTooltipText() const override;
    bool IsOwnWindow(HWND window) const override;
    bool LeavesWithTab() const override { return LeavesGridWithTab(*this, *this); }
    C_Client__Element* GetCellElement(int32_t columnId, int32_t row, const C_StringA& path) override;
    void ApplyPendingFocus(int32_t start, int32_t end) override;
    C_Client__Element* ElementFromPoint(const POINT& point) override;
    void ActivateHostCell(C_Client__Element& child) override;
    bool IsHostCellReadOnly(int32_t elementId) const override;
    void RemeasureHostCell(int32_t elementId) override;
    void RemeasureRows() override { UpdateLayout(); }
    C_StringA GetScrollStateString() const override;
    void RestoreScrollState(std::span<const int32_t> state) override;
    bool CanMeasureContent() const override { return true; }
    bool UsesGivenSize() const override { return HasStyleThatWraps(); }
    bool MeasureContentSize(bool horizontal, bool vertical, int32_t givenWidth, int32_t givenHeight, int32_t& width,
                            int32_t& height) override;
    void RecalcLayout(bool, bool) override {} // the columns are no windows
    using C_Gui_Table::RecalcLayout;

    bool KeepsKey(const S_ShortcutKey& key, HWND editor) const override;
    const C_Client__Element* GetCurrentColumn() const override;
    void TakeFocusFor(const C_Client__Element& column) override;
    int32_t FindRowOf(const S_ShortcutEntry& entry, int32_t column); // returns the place on the screen
    POINT GetCurrentCorner() const override;
    C_StringU QueryTableProperty(TableProperty property) const override;
    C_StringU QueryByAttributes(const C_StringPairList& attributes) const override;
    // Also finds the rows with these texts.
    C_StringU FindContextMenuItem(std::span<const C_StringU> path) const override;
    // These act as if the user had done it in the table.
    void ChooseItem(int32_t column, int32_t place, int32_t item, const C_StringU& text)
    {
        OnEditorValueChosen(column, place, item, text);
    }
    void TakeValue(int32_t column, int32_t place) { OnCellValueChanged(column, place); }
    void RepeatToggle(int32_t column, int32_t row); // for a check box that has its new value already

    // --- Commands of the server ---

    void FocusCell();                              // opens an editor in the current cell at the end of the exchange
    void SelectInCell(int32_t start, int32_t end); // selects this part of the text when that editor opens
    void SetRowLineColour(int32_t colour);
    void SetColumnLineColour(int32_t colour);
    void ShowCell(int32_t column, int32_t row);
    void QueryCurrentColumn(C_Buffer& answer);
    void ShowRowLines(bool shown);
    void ShowColumnLines(bool shown);
    void AllowVerticalBar(bool allowed);
    void AllowHorizontalBar(bool allowed);
    // Answers with the row that lies the requested number of places further on.
    void QueryNeighbour(C_Buffer& request, C_Buffer& answer);
    void QuerySortOrder(C_Buffer& answer); // answers by which columns the rows are sorted
    void ScrollAcrossWith(int32_t elementId) { AddHorzSlave(*GetController(), elementId); } // the other element follows
    void ScrollDownWith(int32_t elementId) { AddVertSlave(*GetController(), elementId); }
    virtual void SetScrollPosition(int32_t x, int32_t y);
    virtual void QueryScrollPosition(C_Buffer& answer);

protected:
    // --- What the grid asks ---

    int32_t GetProtocolVersion() const override { return GetProtocol(); }
    C_Gui_ToolTip* GetToolTip() const override;
    C_StringU GetFontDescription(uint16_t fontId) const override;
    C_StringU GetHeaderToolTipText() const override { return GetTooltipText(); }
    C_ImageValueRepresentation* GetStateImage0(int32_t column, int32_t value) const override;
    C_ImageValueRepresentation* GetStateImage1(int32_t column, int32_t value) const override;
    uint16_t GetColumnFormatId(int32_t column) const override;
    const C_LaenderCache_Eintrag& GetCountryEntry(uint16_t formatId) const override;
    C_Format MakeNumberFormat(int32_t formatRef, uint16_t formatId) const override;
    C_CurrencyFormat MakeCurrencyFormat(int32_t formatRef) const override;
    C_StringU MakeDateFormat(int32_t formatRef, uint16_t formatId) const override;
    bool IsBusy() const override { return GetController()->GetConnection().IsWaiting(); }
    bool IsElementReadOnly() const override { return IsInsideReadOnly(); }
    bool IsColumnReadOnly(int32_t column) const override;
    bool IsRowMarked(int32_t row) const override;
    bool HasFocusInside() const override;
    HWND GetCellWindow(int32_t elementId) const override;
    int32_t MeasureCellWidth(int32_t elementId, int32_t width, int32_t column) override;
    int32_t MeasureEmbeddedElement(int32_t elementId, int32_t column) override;
    bool PlaceCellWindow(int32_t elementId, int32_t width, int32_t column, int32_t height) override;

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
    void OnTopRowChanged(int32_t row) override;
    void OnLeftColumnChanged(int32_t column) override;
    void OnContentHeightChanged(int32_t height) override;
    void OnHeaderCommand(const C_Gui_TabField& cell, int32_t idToShow, int32_t idToHide) override;
    void OnPainted(bool layoutChanged) override;
    bool OnEditorContextMenu(int32_t column, CWnd& editor, const CPoint& point) override;
    void OnEditorShortcut(int32_t column, UINT command) override;
    void OnHeaderChanged(bool changed, bool byUser, bool wasResizing) override;

    // --- The menu that the server sends ---

    void ShowTracked() override;
    void SkipTracked() override;

    // --- Windows and synchronized scrolling ---

    void ApplyStyles(uint32_t oldAttributes) override;
    WindowFrame GetWindowFrame() const override
    {
        return mAttributeWord & kColouredFrame ? WindowFrame::Border : WindowFrame::ClientEdge;
    }
    void OnDestroy() override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnVScroll(UINT code, UINT position, CWnd* bar) override;
    void OnCaptureChanged(CWnd* next) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    HWND GetSyncWindow() const override { return m_hWnd; }
    void FollowHorzScroll(int32_t position, int32_t extra) override;
    void FollowVertScroll(int32_t position, int32_t extra) override;

    // --- Events ---

    virtual void FireSelectionEvents(int32_t column, int32_t row, const S_SelectionCause& cause = {});
    void SendTriggerOfSelection(int32_t column, int32_t row); // only to servers that want this event for the column
    C_TableEvents::S_CurrentCell FindCurrentCell(bool& isPressed) const;
    virtual bool SendSelectionChanged(int32_t column, int32_t row, const S_SelectionCause& cause);
    void SendSelectTrigger(int32_t column, int32_t row);
    void RequestMenu(int32_t column, int32_t row, const CPoint& point);
    void RecordSelection(C_Buffer& buffer, int32_t column, int32_t row, int32_t reason) const;
    S_ServerCell ToServerCell(int32_t column, int32_t row) const
    {
        return {GetColumnNumber(column), row < 0 ? -1 : DisplayToRow(row)};
    }
    virtual bool SortsByClick() const { return true; } // false: a click on the header does not sort
    virtual S_CellLook GetCellLook(const C_TableColumnElement& column, int32_t row) const;
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    bool SelectRecordedCell(const S_ShortcutEntry& entry); // false: there is no such cell
    // True: a recorded choice is sent again even if it changes nothing.
    virtual bool ReportsSameSelection() const { return true; }
    void RepeatSelection(int32_t reason); // reports the selection that has just been made
    void RepeatColumnMove(const S_ShortcutEntry& entry);
    void RepeatCaptionClick(const S_ShortcutEntry& entry);
    void RepeatEndOfEdit(const S_ShortcutEntry& entry);
    virtual int32_t GetStyleRow(int32_t row) const { return row; } // the number by which the styles know a row
    virtual int32_t FindStyledPlace(int32_t styleRow) const { return RowToDisplay(styleRow); }

    // --- What the user's place has to know ---

    S_RowKeys GetRowKeys() const override;
    const C_IntDifferenceArray* GetServerChoice() const override
    {
        return mPending & kSelectionArrived ? &mSelection : nullptr;
    }
    bool IsChoiceUnsent() const override { return mUnsentSelection.IsThere(); }
    void DropClick() override { mbSelectionDirty &= !GetServerChoice(); }
    std::function<void(std::span<const int32_t>)> NoteEntered(std::vector<int32_t>& rows) override;

    void ApplyColours(bool force); // force: also those that commands have set
    void ApplySettings(uint32_t groups);
    void ApplyServerSelection();
    void ShowServerSelection();
    void ApplyRowStyles();
    void ApplyCellStyle(C_Gui_TabField& cell, const C_TableColumnElement& column, int32_t row);
    void ShowPendingCell();

    C_TableEvents mEvents{*this};
    C_UserPlace mPlace{*this, *this};
    T_PtrArray<C_TableColumnElement> mColumnElements;
    C_TableColumnElement* mTreeElement = nullptr;
    bool mbSelectionDirty = false;
    bool mbArranging = false;     // the rows are being counted or ordered, which changes no choice
    bool mbFollowsServer = false; // the selection has changed only because the server has moved or removed rows
    C_UnsentChoice mUnsentSelection{*this};

private:
    bool HasStyleThatWraps() const { return mAttributeWord & kWordsWrap || HasExStyle(kLineFeedsBreak); }
    void DeleteColumns();
    void ShowLines();
    void ShowNodeLines();
    void FollowColumnOrder();
    void ShowHeaderWhenNeeded();
    void HideElementsWithoutCell();
    void UpdateShownElement(const C_Gui_TabField& cell);
    void LayoutColumnPanels();
    void LayoutChangedPanels();
    void SetFocusColumn(C_TableColumnElement* column);
    C_Gui_EditLineBase* TakeMenuEditor();
    int32_t GetClickReason(int32_t column, int32_t row, const CPoint& point) const;
    int32_t FindNeighbour(int32_t row, int32_t offset) const;

    void ReportClick(const std::optional<S_Click>& click);

    std::map<int32_t, int32_t> mFoundRows; // in a replay: row numbers of the recording, and the rows found for them
    int32_t mAssumedCellStep = -1;         // the step in which a replay assumed a click into the selected row
    S_ServerCell mPendingCell;             // a cell to be brought into sight; its column is one of the grid
    HWND mMenuEditor = 0;                  // the editor over which the user has asked for a menu
    int32_t mColumnAtPress = -2;
    int32_t mPressedColumn = -1; // column of the click that the grid is handling
    int32_t mPressedRow = -1;
    std::optional<uint32_t> mShownLines;             // the line attributes that were applied last
    std::unordered_map<int32_t, bool> mShownInCells; // the elements that are shown, and whether their cell is read-only
    std::set<int32_t> mHiddenInCells;                // elements that the server has hidden
    std::set<int32_t> mChangedInCells;
    bool mbEdited = false; // the value has changed in this edit
    bool mbReportsWholeSelection = false;
    bool mbCaptionImageClicked = false; // the click is being reported
    bool mbHasUnsortedRows = false;     // their values come only later in this exchange
    bool mbHadStyles = false;
};

} // namespace client
