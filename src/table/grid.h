// The grid under everything that looks like a table: rows and columns of cells with a header, a selection, a current
// cell and editors that open in the cells. It knows no server. It asks the element for fonts, images and formats, and
// reports what the user does, both through the operations of I_Gui_TabElement.
//
//     class Orders : public C_Gui_Table { void FillCell(C_Gui_TabField& cell) override; ... };
//     orders.InsertColumn(u"Customer", std::make_unique<C_Gui_TabStampLabel>(orders), 120);
//     orders.SetRowCount(100000);
//
// Changes only mark what has to be measured or painted again; the next paint does it. Places on the screen and rows of
// the table are the same here; the element maps them to the server's rows (DisplayToRow).
#pragma once

#include "table/cell_edit.h"
#include "table/columns.h"
#include "table/fixed_areas.h"
#include "table/grid_element.h"
#include "table/header.h"
#include "table/row_positions.h"
#include "table/rows.h"
#include "table/selection.h"
#include "table/stamp.h"
#include "table/type_ahead.h"

#include "base/values/country_entry.h"
#include "base/values/currency_format.h"
#include "base/values/display_format.h"
#include "gui/lengths.h"
#include "gui/scroll_bar.h"
#include "gui/tooltip.h"

#include <functional>
#include <unordered_set>

namespace client {

class C_Gui_TabFieldTableTreeNode;
class C_Buffer;
class C_ImageValueRepresentation;
class C_XmlString;

class C_Gui_TabScrollListener
{
public:
    virtual ~C_Gui_TabScrollListener() = default;
    virtual void OnVerticalScroll(int32_t /*code*/, int32_t /*position*/, CWnd* /*bar*/) {}
    // Called with (-1, -1, null) when a scroll bar was created.
    virtual void OnScrollChanged(int32_t /*code*/, int32_t /*position*/, CWnd* /*bar*/) {}
};

// Resolved colours. An unset one leaves the cells as they are.
struct S_GridColours
{
    COLORREF selectionText = 0;
    COLORREF selectionBack = 0;
    COLORREF inactiveText = 0; // text of the selection while the table has no focus
    COLORREF inactiveBack = 0;
    COLORREF hotText = kUnsetColour; // text of the row under the mouse
    COLORREF hotBack = kUnsetColour;
    COLORREF alternateBack = kUnsetColour; // background of every other row
    COLORREF dropMarker = 0x2020FF;        // where a dragged column goes, and around the current cell
    COLORREF auxMarker = 0;                // around the current cell without the focus
    COLORREF background = kUnsetColour;    // the colour where no cells are
    COLORREF line = 0xA0A0A0;
    COLORREF border = kDefaultColour; // around the grid; -1: none
};

// After a change of these, a table that has been painted needs a call of UpdateLayout.
struct S_GridOptions
{
    enum class TabKey { MovesInTable, LeavesTable, Nothing };
    enum TextMode : int32_t { kOwnMode = 0, kWordWrap = 1, kLineFeeds = 2 };

    bool isInteractive = true; // false: neither mouse nor keys do anything
    bool allowsEditing = true; // clicks begin an edit
    bool allowsMultiSelection = false;
    bool remembersColumn = false; // a click keeps the column of the current cell
    bool hidesSelection = false;
    bool isQuiet = false; // no search by typing, no tips about it
    TabKey tabKey = TabKey::MovesInTable;

    bool hasRowLines = true;
    bool hasColumnLines = true;
    bool fillsColumns = true; // the columns go on below the last row
    int32_t textMode = kOwnMode;
    bool hasMultiLineCaptions = true;
    S_CellMargins margins;
    // The fonts of selected rows: with the focus, and without.
    uint16_t selectionFonts[2] = {kNoTableFont, kNoTableFont};
    int32_t rowNumberOffset = 1;
    int32_t subtreeGap = 0;           // pixels under an open subtree
    int32_t treeImages[2] = {-1, -1}; // images in place of the buttons of a closed and an open node

    bool allowsVerticalBar = true;
    bool allowsHorizontalBar = true;
    bool suppressesVerticalBar = false;       // the element is as high as its rows
    bool scrollsByPixels[2] = {false, false}; // horizontally, vertically
    bool delegatesScrolling = false;          // the element loads and shows the rows that are wanted
    int32_t headerTracking = 0;               // not 0: columns can be resized without a visible header
};

class C_Gui_Table : public CWnd, public I_Gui_TabElement, public I_Gui_TipParts, public C_Gui__SnapshotEle
{
public:
    C_Gui_Table();
    ~C_Gui_Table() override;

    S_GridOptions options;
    S_GridColours colours;
    using I_Gui_TabElement::OnContextMenu; // called for a cell; the other one is the window's

    // --- Columns; column 0 has the row numbers ---

    C_Gui_TabColumn* InsertColumn(const C_StringU& caption, std::unique_ptr<C_Gui_TabStamp> stamp, int32_t width,
                                  bool fixed = false, int32_t position = -1, bool ownsCells = true, int32_t tag = -1);
    bool RemoveColumn(int32_t column);
    int32_t GetColumnCount() const { return static_cast<int32_t>(mColumns.size()); }
    C_Gui_TabColumn* GetColumn(int32_t column) const
    {
        return column >= 0 && column < GetColumnCount() ? mColumns[static_cast<size_t>(column)].get() : nullptr;
    }
    // Puts these columns first, behind the row numbers.
    void ReorderColumns(const std::vector<C_Gui_TabColumn*>& columns);
    void MoveColumns(int32_t first, int32_t count, int32_t behind);
    C_Gui_TabHeader& GetHeader() { return mHeader; }
    const C_Gui_TabHeader& GetHeader() const { return mHeader; }
    int32_t GetColumnWidth(int32_t column) const; // -1 for a wrong column
    void SetRowNumbersShown(bool shown);
    void SetHeaderFont(uint16_t fontId); // also the font of the row numbers, and the usual font of the cells

    // --- Rows and cells ---

    void SetRowCount(int32_t count);
    int32_t GetRowCount() const { return static_cast<int32_t>(mRows.size()); }
    C_Gui_TabRow* GetRow(int32_t row) { return IsRow(row) ? &mRows[static_cast<size_t>(row)] : nullptr; }
    const C_Gui_TabRow* GetRow(int32_t row) const { return IsRow(row) ? &mRows[static_cast<size_t>(row)] : nullptr; }
    bool IsRow(int32_t row) const { return row >= 0 && row < GetRowCount(); }
    C_Gui_TabField* GetField(int32_t column, int32_t row) const
    {
        return GetColumn(column) ? GetColumn(column)->GetField(row) : nullptr;
    }
    void SetRowShown(int32_t row, bool shown);
    bool SetNumberCellValue(int32_t column, int32_t row, double value); // false when it is no number cell
    S_TabCellStyle& GetDefaultStyle() { return mDefaultStyle; }
    const C_StringU& GetCellText(int32_t column, int32_t row) const; // as it is shown

    // --- Looks ---

    // Words: unset, -1 for the usual colour, 0xFD...... of the system, else RGB. Without `force` the colours of the hot
    // row, of every other row and of the background change only while they are unset.
    void SetColors(bool force, COLORREF selectionText, COLORREF selectionBack, COLORREF inactiveText,
                   COLORREF inactiveBack, COLORREF hotText, COLORREF hotBack, COLORREF alternateBack,
                   COLORREF dropMarker, COLORREF auxMarker, COLORREF background);
    void SetStripeColor(COLORREF colour);
    uint16_t GetCellFontId(const C_Gui_TabField& cell, bool focused, bool selected) const;
    void GetCellColors(const C_Gui_TabStamp* stamp, const C_Gui_TabField* cell, COLORREF& text, COLORREF& back) const;
    int32_t GetStandardFontHeight(uint16_t fontId) const; // keeps the height for the next call
    static constexpr WidgetLength kAroundText{2};         // above and below the lines of a cell together
    int32_t GetTextHeight(uint16_t fontId) const { return GetStandardFontHeight(fontId) - kAroundText; }

    // --- Sorting; the element orders the rows ---

    enum SortMode { kNotSorted = 0, kAscending = 1, kDescending = 2, kToggle = 3 };
    void SetSortMarker(int32_t column, int32_t mode);
    void ClearSort();
    // Orders the rows by a column; selection, styles and heights go with them. False when it cannot be sorted. Ties go
    // by the places in a former order.
    bool SortByColumn(int32_t column, int32_t direction, const std::vector<int32_t>* tieBreak = nullptr);
    // The rows with all that belongs to them; place i gets the row that stood at rowOfDisplay[i].
    void ReorderRows(std::span<const int32_t> rowOfDisplay);
    // Puts the rows back into the order of the server.
    void RestoreOrder();
    void SetSortOrder(S_TabOrder order) { mOrder = std::move(order); } // called when all columns follow this order
    const S_TabOrder& GetSortOrder() const { return mOrder; }          // empty if the table is not sorted
    void FreeSortOrder() { mOrder = S_TabOrder(); }
    const std::vector<int32_t>* GetTieBreak() const { return mTieBreak; }

    // --- Layout ---

    void SetRedraw(bool enable); // switched off around many changes
    void Invalidate(bool erase = false);
    void SetHotBackground(COLORREF colour) // of the row under the mouse
    {
        colours.hotBack = colour;
        Invalidate();
    }
    void SetHotText(COLORREF colour)
    {
        colours.hotText = colour;
        Invalidate();
    }
    void InvalidateCell(int32_t column, int32_t row);
    void InvalidateRow(int32_t row);
    void UpdateLayout(bool now = false); // measures everything again
    void RecalcLayout();
    bool NeedsHorizontalBarAt(int32_t width);
    int32_t GetContentHeight() const { return mPositions.GetTotal(); }
    const C_Gui_TabRowPositions& GetPositions() const { return mPositions; }
    const CRect& GetDataRect() const { return mDataRect; }        // the area of the rows, without header and bars
    int32_t GetStandardHeight() const { return mStandardHeight; } // the height of rows with nothing special
    int32_t GetLineHeight() const { return options.hasRowLines ? 1 : 0; }
    // Instead of a sunken edge, the table has one line, also around the header and the row numbers.
    bool HasBorderLine() const { return colours.border != kDefaultColour && !(GetExStyle() & WS_EX_CLIENTEDGE); }
    void SetTopBand(int32_t height); // leaves room above the header for the element
    int32_t GetTopBand() const { return mTopBand; }
    bool HasSelectionFonts() const // selected rows have fonts of their own
    {
        return options.selectionFonts[0] != kNoTableFont || options.selectionFonts[1] != kNoTableFont;
    }
    // True: in at least one column, a cell in this font has another height than the others.
    bool ChangesHeight(uint16_t fontId) const;
    void MeasureRowAgain(int32_t row);
    void MeasureRowAlone(int32_t row); // called if one of the row's cells is unlike the others of its column
    void CellChanged(C_Gui_TabField& cell);
    void ResetStampMeasureCache() { mbMeasureAll = true; }

    // Empty for a wrong column or row and for what is not on the screen.
    CRect GetCellRect(int32_t column, int32_t row) const;
    CRect GetCellBounds(int32_t column, int32_t row) const { return GetCellRect(column, row); }
    POINT GetCellPosition(int32_t column, int32_t row) const;
    int32_t ColumnFromPoint(const CPoint& point) const; // also finds the right cell where cells stand below each other
    int32_t FindGroupStart(int32_t column) const;       // returns the column itself if it is in no group
    int32_t GetGroupContentWidth(int32_t start, int32_t row) const;
    int32_t RowFromY(int32_t y, int32_t* percent = nullptr) const; // -1 for none
    int32_t GetRowScreenPosition(int32_t row) const;               // -1 when it is out of sight

    // --- Scrolling ---

    int32_t GetTopRow() const { return mTopRow; } // the first one that is not fixed; -1 without rows
    int32_t GetTopRowOffset() const { return mTopRowOffset; }
    int32_t GetFirstScrolledRow() const; // the first scrolled row that is painted; -1 without one
    int32_t GetLastVisibleRow() const;
    int32_t TopRowForLastRow(int32_t row) const;
    void SetTopRow(int32_t row, bool updateBar, int32_t offset = 0);
    void ScrollTo(bool vertical, int32_t position, bool updateBar);
    void ScrollToColumn(int32_t column, int32_t extra = 0);
    bool ScrollRowUp();
    bool ScrollRowDown();
    void ClampTopRow();
    void SetHorzScrollPos(int32_t x);
    bool SetVertScrollPos(int32_t y);
    void SetScrollListener(C_Gui_TabScrollListener* listener) { mScrollListener = listener; }
    void SetHeaderListener(C_Gui_TabHeaderListener* listener) { mHeaderListener = listener; }
    C_Gui_TabHeaderListener* GetHeaderListener() const { return mHeaderListener; }
    bool HasVerticalBar() const { return mbVerticalBar; }
    bool HasHorizontalBar() const { return mbHorizontalBar; }

    // --- Selection, editing and search by typing are separate objects; these functions are for elements ---

    C_Gui_TabSelection& GetSelection() { return mGridSelection; }
    const C_Gui_TabSelection& GetSelection() const { return mGridSelection; }
    bool IsRowSelected(int32_t row) const { return GetRow(row) && GetRow(row)->Has(C_Gui_TabRow::kSelected); }
    std::vector<int32_t> GetSelectedRows() const { return mGridSelection.GetRows(); }
    void ClearSelection() { mGridSelection.Clear(); }
    // False: it was selected before.
    bool SelectRow(int32_t row) { return mGridSelection.SetSelected(row, true, IsRowSelected(row)); }
    bool SetCurrentCell(int32_t column, int32_t row, const S_CurrentCellChange& how)
    {
        return mGridSelection.SetCurrent(column, row, how);
    }
    // Gives -1 and -1 and returns false if there is no current cell.
    bool GetCurrentCell(int32_t& column, int32_t& row) const;
    C_Gui_TabField* GetCurrentField() const { return mGridSelection.GetCurrent(); }
    void EnsureCurrentCell() { mGridSelection.EnsureCurrent(); }
    void GetHotCell(int32_t& column, int32_t& row) const { column = mHotColumn, row = mHotRow; }

    C_Gui_TabEdit& GetEdit() { return mEdit; }
    const C_Gui_TabEdit& GetEdit() const { return mEdit; }
    void EditCell(int32_t column, int32_t row);
    bool EndCellEdit(EditEnd why, HWND next = 0) { return mEdit.End(why, next); } // false: the edit goes on
    C_Gui_TabField* GetEditedCell() const { return mEdit.GetCell(); }
    CWnd* GetEditorWindow() const { return mEdit.GetWindow(); }

    C_Gui_TabTypeAhead& GetTypeAhead() { return mTypeAhead; }

    bool HasFocus() const;
    bool IsOwnWindow(HWND window) const;   // an editor or a list that belongs to an edit
    void ForgetCell(C_Gui_TabField& cell); // must be called before the cell is deleted
    void SetTableCursor(HCURSOR cursor);   // shown while the mouse is over the table; 0: the usual one
    void SetCursorShape(UINT id);          // `id` names a cursor of the system
    // Builds the tip for the cell under the mouse, with the text that the cell cannot show.
    bool BuildCellToolTip(S_ToolTipInfo& tip);
    bool CompleteTip(S_ToolTipInfo& tip) override { return BuildCellToolTip(tip); }

    // --- Elements of the form that stand in cells ---

    void ShowEmbeddedWindow(HWND window, int32_t elementId, int32_t column, const CRect& rect); // called while painting
    void PaintParts(HDC dc); // whatever lies in the clip region, also of a window above this one
    bool FocusEmbeddedElementCell(int32_t elementId);
    int32_t GetPartnerElementId(int32_t elementId) const;

    // --- Queries that the element may override ---

    virtual int32_t DisplayToRow(int32_t place) const;
    virtual int32_t RowToDisplay(int32_t row) const;
    virtual HDC GetMeasureDC() const;
    virtual HFONT GetFont(uint16_t fontId) const; // the connection's font, or the usual one
    virtual int32_t GetFontHeight(uint16_t fontId) const;
    virtual int32_t GetLinesHeight(uint16_t fontId, int32_t lines) const;
    virtual C_StringU GetFontDescription(uint16_t fontId) const;
    virtual C_ImageValueRepresentation* GetImage(int32_t id) const;
    virtual C_StringA GetGraphicName(int32_t id) const; // a name that is the same on every machine
    virtual const C_LaenderCache_Eintrag& GetCountryEntry(uint16_t formatId) const;
    C_StringU GetDatePattern(int32_t formatRef, uint16_t formatId) const; // the country's own one if it is named
    virtual C_Format MakeNumberFormat(int32_t formatRef, uint16_t formatId) const;
    // True: the table reacts to the mouse there.
    virtual bool IsActive(const CPoint& /*point*/) const { return options.isInteractive; }
    virtual bool IsFlatLook(int32_t /*column*/) const { return !(GetExStyle() & WS_EX_CLIENTEDGE); }
    virtual COLORREF GetFrameColor() const;

    // --- Actions that the element may override ---

    // -1 leaves out the column or the row; returns true if the table has scrolled.
    virtual bool EnsureCellVisible(int32_t column, int32_t row);
    virtual void SetScrollState(int32_t horzPos, int32_t vertPos, int32_t firstColumn, int32_t headerOffset,
                                int32_t topRow, int32_t topRowOffset);
    virtual void MoveByKey(UINT key);
    S_GridPlace FindCellByKey(const S_GridPlace& from, UINT key, bool ctrl, bool shift) const;
    virtual int32_t UpdateHotCell(); // returns the row under the mouse
    virtual void DrawTable(HDC dc);

    // --- Messages; elements hand them on from their own handlers ---

    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnRButtonDown(UINT flags, CPoint point) override;
    void OnRButtonUp(UINT flags, CPoint point) override;
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnKeyUp(UINT key, UINT repeat, UINT flags) override;
    void OnSysKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnContextMenu(CWnd* window, CPoint point) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnSetFocus(CWnd* former) override;
    void OnKillFocus(CWnd* next) override;

    // Pictures show what the server knows, not what is being typed.
    bool IsChildInSnapshot(HWND child) const override
    {
        return !GetEditorWindow() || GetEditorWindow()->m_hWnd != child;
    }

protected:
    void PlaceBars(); // sets the places and the ranges of the bars
    int OnCreate(CREATESTRUCT* create) override;
    void OnDestroy() override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnNcPaint() override;
    void OnSize(UINT type, int width, int height) override;
    void OnTimer(UINT_PTR id) override;
    UINT OnGetDlgCode() override;
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
    void OnVScroll(UINT code, UINT position, CWnd* bar) override;
    void OnHScroll(UINT code, UINT position, CWnd* bar) override;
    void OnEnterMenuLoop(BOOL popup) override;
    void OnCaptureChanged(CWnd* next) override;

private:
    friend class C_Gui_TabHeader;
    friend class C_Gui_TabRow;
    friend class C_Gui_TabColumn;
    friend class C_Gui_TabStampTree;

    friend class C_Gui_TabTypeAhead;
    enum Timer : UINT_PTR {
        kTypeAheadTimer = 24,
        kHoverTimer = 25,
        kPressTimer = 26,
        kHiddenBarTimer = 27,
        kContentHeightTimer = 28,
        kCursorTimer = 29,
    };
    static constexpr UINT kHiddenBarLife = 5000; // milliseconds until hidden bars are deleted
    static constexpr UINT kCursorLife = 1250;    // how long the cursor over column borders stays after the last move

    bool IsTextCut(C_Gui_TabField& cell, bool& wraps) const;

    // Layout
    void LayoutRows();
    int32_t MeasureRow(int32_t row);
    bool HasVariableHeights() const;
    int32_t ComputeStandardHeight(bool withVariable) const;
    // For the first column of a group, the height of the whole group.
    int32_t GetUsualHeight(const C_Gui_TabColumn& column, int32_t row) const;
    // True: cells of the column, or of its group, differ in height from row to row.
    bool DiffersInHeight(const C_Gui_TabColumn& column) const;
    void RowShownChanged(int32_t row);
    int32_t GetFixedHeight() const { return mPositions.GetPosition(mLastFixedRow + 1); }
    // The height of the rows that scroll.
    int32_t GetVisibleHeight() const { return mDataRect.Height() - GetFixedHeight(); }
    int32_t GetScrollY() const; // how far the rows are scrolled, in pixels
    int32_t GetLastScrollY() const;
    std::optional<int32_t> FindRowY(int32_t row) const; // empty while the row is out of sight
    void ShowFromRow(int32_t topRow, int32_t offset, bool updateBar);
    bool MoveRowPixels(int32_t dy); // false: everything has to be painted anew
    void ScrollRowsTo(int32_t firstRow, int32_t offset, bool updateBar);
    void ScrollByLine(bool down);
    void ScrollByPage(bool down);
    void AfterSidewaysScroll();
    void ShowRecordCounter();
    bool DecideBars(const CRect& client); // returns true if a bar has come or gone
    void FreeHiddenBars();
    void FindFixedRows();
    void UpdateRowNumberWidth();
    void GroupEqualValues();
    void ShowBar(std::unique_ptr<C_Gui__SnapshotScrollbar>& bar, bool vertical, bool show, const CRect& rect,
                 const SCROLLINFO& info);
    struct S_GroupLine
    {
        int32_t first; // the first column of the line
        int32_t last;
        int32_t y;
        int32_t height;
    };
    bool IsInGroup(int32_t column) const;
    // The lines of the group in that row; row -1: in a row in which no cell is special.
    std::vector<S_GroupLine> GetGroupLines(int32_t start, int32_t row) const;
    int32_t GetGroupHeight(int32_t start, int32_t row) const;
    int32_t GetHeightInGroup(const C_Gui_TabColumn& column, int32_t row) const;
    int32_t GetNeededWidth(int32_t column, int32_t row) const;
    CRect PlaceInGroup(int32_t column, int32_t row, const CRect& whole) const;

    void RepositionEditors();

    // Painting
    void PaintColumn(HDC dc, int32_t column, const CRect& clip);
    void PaintColumnLines(HDC dc, int32_t column, const CRect& clip);
    void PaintBelowRows(HDC dc, C_Gui_TabStamp& stamp, const CRect& rect);
    void PaintBeside(HDC dc);
    // The shown rows that touch a part of the window, each with its upper edge.
    template <class Visit> void ForEachVisibleRow(int32_t top, int32_t bottom, Visit visit) const;
    CRect GetColumnRect(int32_t column) const;

    // Mouse and keys
    bool IsOnCellButton(const C_Gui_TabField* cell, const CPoint& point) const;
    bool TrackCellButton(const CPoint& point, bool keep, bool release);
    bool PressCell(const CPoint& point); // true: it takes the mouse until the button comes up
    void ReleaseCell();
    bool IsInHeader(const CPoint& point) const;
    bool ExpandCollapseByKey(UINT key);
    void MoveFocusToNeighbour(bool backwards);
    void RebuildOrder();

    std::vector<std::unique_ptr<C_Gui_TabColumn>> mColumns;
    std::vector<C_Gui_TabRow> mRows;
    C_Gui_TabHeader mHeader;
    C_Gui_TabRowPositions mPositions;
    S_TabCellStyle mDefaultStyle;
    S_TabOrder mOrder;
    const std::vector<int32_t>* mTieBreak = nullptr;
    C_Gui_TabStampTree* mTreeStamp = nullptr;
    C_Gui_TabScrollListener* mScrollListener = nullptr;
    C_Gui_TabHeaderListener* mHeaderListener = nullptr;

    std::unique_ptr<C_Gui__SnapshotScrollbar> mVerticalBar;
    std::unique_ptr<C_Gui__SnapshotScrollbar> mHorizontalBar;

    // Layout
    CRect mDataRect;
    int32_t mTopBand = 0;
    int32_t mTopRow = -1;
    int32_t mTopRowOffset = 0;
    int32_t mLastFixedRow = -1;
    int32_t mStandardHeight = 0;
    int32_t mAlikeHeight = 0; // without the columns whose cells differ in height
    int32_t mFilling = 0;     // above 0 while cells get their first values, which is no change
    int32_t mReportedHeight = -1;
    std::vector<int32_t> mRowsToMeasure;
    mutable std::vector<std::pair<uint16_t, int32_t>> mFontHeights;
    bool mbMeasureAll = true;
    bool mbLayoutValid = false;
    bool mbRedraw = true;
    bool mbVerticalBar = false;
    bool mbHorizontalBar = false;
    std::unordered_set<HWND> mEmbeddedWindows; // shown by the last paint
    bool mbAllIsDue = false;                   // to be painted, although elements cover a part of it
    bool mbShowsBorders = false;               // borders of cells, which may reach into other rows
    S_TabFixedWindows mFixedAreas{*this};

    C_Gui_TabSelection mGridSelection{*this};
    C_Gui_TabEdit mEdit{*this};
    C_Gui_TabTypeAhead mTypeAhead{*this};

    // Mouse
    int32_t mHotColumn = -1;
    int32_t mHotRow = -1;
    bool mbEditByClick = false;
    bool mbPressed = false;  // the mouse button was pressed in the table
    bool mbKeyTaken = false; // the key has been used, so its character begins no edit
    CPoint mPressPoint;
    bool mbCellPressed = false;
    int32_t mWheelRest = 0;
    HCURSOR mCursor = 0;
};

} // namespace client
