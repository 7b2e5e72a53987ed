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
#include "table/grid_element.h"
#include "table/header.h"
#include "table/mouse.h"
#include "table/painting.h"
#include "table/row_heights.h"
#include "table/rows.h"
#include "table/scrolling.h"
#include "table/selection.h"
#include "table/stamp.h"
#include "table/type_ahead.h"

#include "gui/lengths.h"
#include "gui/tooltip.h"

namespace client {

// The server names them by words: unset, -1 for the usual colour, 0xFD...... of the system, else RGB. SetColors makes
// colours of these; an unset one leaves the cells as they are.
struct S_GridColours
{
    COLORREF selectionText = kDefaultColour;
    COLORREF selectionBack = kDefaultColour;
    COLORREF inactiveText = kDefaultColour; // text of the selection while the table has no focus
    COLORREF inactiveBack = kDefaultColour;
    COLORREF hotText = kDefaultColour; // text of the row under the mouse
    COLORREF hotBack = kDefaultColour;
    COLORREF alternateBack = kDefaultColour; // background of every other row
    COLORREF dropMarker = kDefaultColour;    // where a dragged column goes, and around the current cell
    COLORREF auxMarker = kDefaultColour;     // around the current cell without the focus
    COLORREF background = kDefaultColour;    // the colour where no cells are
    // SetColors leaves these as they are.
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

// Selection, edit, scrolling, row heights, painting, mouse and the search by typing are objects of their own.
class C_Gui_Table : public CWnd, public I_Gui_TabElement, public I_Gui_TipParts, public C_Gui__SnapshotEle
{
public:
    C_Gui_Table();
    ~C_Gui_Table() override;

    S_GridOptions options;
    S_GridColours colours;
    // The window has other functions with these names.
    using I_Gui_TabElement::GetFont;
    using I_Gui_TabElement::OnContextMenu;

    C_Gui_TabHeader& GetHeader() { return mHeader; }
    const C_Gui_TabHeader& GetHeader() const { return mHeader; }
    C_Gui_TabSelection& GetSelection() { return mGridSelection; }
    const C_Gui_TabSelection& GetSelection() const { return mGridSelection; }
    C_Gui_TabEdit& GetEdit() { return mEdit; }
    const C_Gui_TabEdit& GetEdit() const { return mEdit; }
    C_Gui_TabScroll& GetScroll() { return mScroll; }
    const C_Gui_TabScroll& GetScroll() const { return mScroll; }
    C_Gui_TabRowHeights& GetRowHeights() { return mRowHeights; }
    const C_Gui_TabRowHeights& GetRowHeights() const { return mRowHeights; }
    const C_Gui_TabRowPositions& GetPositions() const { return mRowHeights.GetPositions(); }
    C_Gui_TabPainter& GetPainter() { return mPainter; }
    C_Gui_TabMouse& GetMouse() { return mMouse; }
    const C_Gui_TabMouse& GetMouse() const { return mMouse; }
    C_Gui_TabTypeAhead& GetTypeAhead() { return mTypeAhead; }

    // --- Columns; column 0 has the row numbers ---

    C_Gui_TabColumn* InsertColumn(const C_StringU& caption, std::unique_ptr<C_Gui_TabStamp> stamp, int32_t width,
                                  bool fixed = false, int32_t position = -1, bool ownsCells = true, int32_t tag = -1);
    bool RemoveColumn(int32_t column);
    std::span<const std::unique_ptr<C_Gui_TabColumn>> GetColumns() const { return mColumns; }
    int32_t GetColumnCount() const { return static_cast<int32_t>(mColumns.size()); }
    C_Gui_TabColumn* GetColumn(int32_t column) const
    {
        return column >= 0 && column < GetColumnCount() ? mColumns[static_cast<size_t>(column)].get() : nullptr;
    }
    C_Gui_TabStampTree* GetTreeStamp() const { return mTreeStamp; } // null if no column has nodes
    // Puts these columns first, behind the row numbers.
    void ReorderColumns(const std::vector<C_Gui_TabColumn*>& columns);
    void MoveColumns(int32_t first, int32_t count, int32_t behind);
    int32_t GetColumnWidth(int32_t column) const; // -1 for a wrong column
    void SetRowNumbersShown(bool shown);
    void SetHeaderFont(uint16_t fontId); // also the font of the row numbers, and the usual font of the cells

    // --- Rows and cells ---

    void SetRowCount(int32_t count);
    int32_t GetRowCount() const { return static_cast<int32_t>(mRows.size()); }
    C_Gui_TabRow* GetRow(int32_t row) { return IsRow(row) ? &mRows[static_cast<size_t>(row)] : nullptr; }
    const C_Gui_TabRow* GetRow(int32_t row) const { return IsRow(row) ? &mRows[static_cast<size_t>(row)] : nullptr; }
    bool IsRow(int32_t row) const { return row >= 0 && row < GetRowCount(); }
    bool IsRowSelected(int32_t row) const { return GetRow(row) && GetRow(row)->Has(C_Gui_TabRow::kSelected); }
    C_Gui_TabField* GetField(int32_t column, int32_t row) const
    {
        return GetColumn(column) ? GetColumn(column)->GetField(row) : nullptr;
    }
    bool SetNumberCellValue(int32_t column, int32_t row, double value); // false when it is no number cell
    const C_StringU& GetCellText(int32_t column, int32_t row) const;    // as it is shown
    void FillNewCell(C_Gui_TabField& cell);                             // its first value is no change
    void CellChanged(C_Gui_TabField& cell);
    void ForgetCell(C_Gui_TabField& cell); // must be called before the cell is deleted
    // Gives -1 and -1 and returns false if there is no current cell.
    bool GetCurrentCell(int32_t& column, int32_t& row) const;
    // Makes the cell with this element of the form the current one.
    bool FocusEmbeddedElementCell(int32_t elementId);

    // --- Looks ---

    // Without `force` the colours of the hot row, of every other row and of the background change only while they are
    // unset.
    void SetColors(bool force, const S_GridColours& words);
    S_TabCellStyle& GetDefaultStyle() { return mDefaultStyle; }
    const S_TabCellStyle& GetDefaultStyle() const { return mDefaultStyle; }
    uint16_t GetCellFontId(const C_Gui_TabField& cell, bool focused, bool selected) const;
    uint16_t GetEditFontId(const C_Gui_TabField& cell) const { return GetCellFontId(cell, true, true); }
    void GetCellColors(const C_Gui_TabStamp* stamp, const C_Gui_TabField* cell, COLORREF& text, COLORREF& back) const;
    int32_t GetStandardFontHeight(uint16_t fontId) const; // keeps the height for the next call
    int32_t GetTextHeight(uint16_t fontId) const { return GetStandardFontHeight(fontId) - kAroundText; }
    int32_t GetLinesHeight(uint16_t fontId, int32_t lines) const
    {
        return std::max(lines, 1) * GetTextHeight(fontId) + kAroundText;
    }
    int32_t GetLineHeight() const { return options.hasRowLines ? 1 : 0; }
    // Instead of a sunken edge, the table has one line, also around the header and the row numbers.
    bool HasBorderLine() const { return colours.border != kDefaultColour && !(GetExStyle() & WS_EX_CLIENTEDGE); }
    bool HasSelectionFonts() const // selected rows have fonts of their own
    {
        return options.selectionFonts[0] != kNoTableFont || options.selectionFonts[1] != kNoTableFont;
    }

    // --- Sorting; the element orders the rows ---

    enum SortMode { kNotSorted = 0, kAscending = 1, kDescending = 2, kToggle = 3 };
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

    // --- Layout ---

    void Invalidate(bool erase = false);
    void InvalidateCell(int32_t column, int32_t row);
    void InvalidateRow(int32_t row);
    void NeedLayout();                   // the next paint finds out where everything stands
    void UpdateLayout(bool now = false); // the same, and measures everything again
    void RecalcLayout();
    int32_t MeasureHeightAt(int32_t width); // the height of all rows, with all around them but a bar beside them
    bool IsUpToDate() const { return m_hWnd && mbLayoutValid; } // false: all is painted anew soon
    void RepositionEditors();
    const CRect& GetDataRect() const { return mDataRect; } // the area of the rows, without header and bars
    void SetTopBand(int32_t height);                       // leaves room above the header for the element
    int32_t GetTopBand() const { return mTopBand; }

    CRect GetColumnRect(int32_t column) const;
    // Empty for a wrong column or row and for what is not on the screen.
    CRect GetCellRect(int32_t column, int32_t row) const;
    int32_t ColumnFromPoint(const CPoint& point) const; // also finds the right cell where cells stand below each other
    int32_t RowFromY(int32_t y, int32_t* percent = nullptr) const; // -1 for none
    int32_t GetRowScreenPosition(int32_t row) const;               // -1 when it is out of sight
    std::optional<int32_t> FindRowY(int32_t row) const;            // empty while the row is out of sight

    // --- What the element may override ---

    virtual int32_t DisplayToRow(int32_t place) const;
    virtual int32_t RowToDisplay(int32_t row) const;
    // True: the table reacts to the mouse there.
    virtual bool IsActive(const CPoint& /*point*/) const { return options.isInteractive; }
    bool IsFlatLook() const { return !(GetExStyle() & WS_EX_CLIENTEDGE); }
    COLORREF GetFrameColor() const;
    // -1 leaves out the column or the row; returns true if the table has scrolled.
    virtual bool EnsureCellVisible(int32_t column, int32_t row);
    virtual void MoveByKey(UINT key);

    // --- Messages; elements hand them on from their own handlers ---

    bool HasFocus() const;
    bool IsOwnWindow(HWND window) const; // a bar, or an editor or a list that belongs to an edit
    void ShowFocus();                    // selected rows look different without the focus, and may have another height
    void OnMouseMove(UINT flags, CPoint point) override { mMouse.OnMove(flags, point); }
    void OnLButtonDown(UINT flags, CPoint point) override { mMouse.OnLeftDown(flags, point); }
    void OnLButtonUp(UINT flags, CPoint point) override { mMouse.OnLeftUp(flags, point); }
    void OnLButtonDblClk(UINT flags, CPoint point) override { mMouse.OnDoubleClick(flags, point); }
    void OnRButtonDown(UINT, CPoint point) override { mMouse.OnRightDown(point); }
    void OnRButtonUp(UINT flags, CPoint point) override;
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override;
    void OnVScroll(UINT code, UINT position, CWnd* bar) override { mScroll.OnVScroll(code, position, bar); }
    void OnHScroll(UINT code, UINT position, CWnd* bar) override { mScroll.OnHScroll(code, position, bar); }
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnKeyUp(UINT key, UINT repeat, UINT flags) override;
    void OnSysKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnContextMenu(CWnd* window, CPoint point) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnSetFocus(CWnd* former) override;
    void OnKillFocus(CWnd* next) override;
    // The tip for the cell under the mouse has the text that the cell cannot show.
    bool CompleteTip(S_ToolTipInfo& tip) override;

    enum Timer : UINT_PTR {
        kTypeAheadTimer = 24,
        kHoverTimer = 25,
        kPressTimer = 26,
        kHiddenBarTimer = 27,
        kContentHeightTimer = 28,
        kCursorTimer = 29,
    };

protected:
    int OnCreate(CREATESTRUCT* create) override;
    void OnDestroy() override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnNcPaint() override;
    void OnSize(UINT type, int width, int height) override;
    void OnTimer(UINT_PTR id) override;
    UINT OnGetDlgCode() override;
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
    void OnEnterMenuLoop(BOOL) override { mGridSelection.StopWaiting(); }
    void OnCaptureChanged(CWnd*) override { mHeader.OnCaptureLost(); }
    // Pictures show what the server knows, not what is being typed.
    bool IsChildInSnapshot(HWND child) const override
    {
        return !mEdit.GetWindow() || mEdit.GetWindow()->m_hWnd != child;
    }

private:
    void RebuildOrder();
    void UpdateRowNumberWidth();
    void InvalidatePart(const CRect& rect);
    bool DoWidthsCount() const; // the heights of rows depend on the widths of columns
    bool ExpandCollapseByKey(UINT key);

    std::vector<std::unique_ptr<C_Gui_TabColumn>> mColumns;
    std::vector<C_Gui_TabRow> mRows;
    C_Gui_TabHeader mHeader;
    S_TabCellStyle mDefaultStyle;
    S_TabOrder mOrder;
    C_Gui_TabStampTree* mTreeStamp = nullptr;
    int32_t mFilling = 0; // above 0 while cells get their first values

    C_Gui_TabRowHeights mRowHeights{*this};
    C_Gui_TabScroll mScroll{*this};
    C_Gui_TabPainter mPainter{*this};
    C_Gui_TabSelection mGridSelection{*this};
    C_Gui_TabEdit mEdit{*this};
    C_Gui_TabTypeAhead mTypeAhead{*this};
    C_Gui_TabMouse mMouse{*this};

    CRect mDataRect;
    int32_t mTopBand = 0;
    int32_t mReportedHeight = -1;
    mutable std::vector<std::pair<uint16_t, int32_t>> mFontHeights;
    bool mbLayoutValid = false;
    bool mbKeyTaken = false; // the key has been used, so its character begins no edit
};

} // namespace client
