// Which rows of a table are selected, which of its cells is the current one, and how clicks and keys change that. The
// element hears of it through the table.
#pragma once

#include "table/cells.h"

#include <functional>
#include <optional>
#include <span>
#include <vector>

namespace client {

struct S_GridPlace
{
    int32_t column = -1;
    int32_t row = -1;
    bool operator==(const S_GridPlace&) const = default;
};

struct S_CurrentCellChange
{
    bool makeVisible = true;
    bool select = true;
    bool byUser = false;
    bool announceColumn0 = false;
    bool extends = true; // with Shift, the rows up to this one are selected, too
};

// The rows in which the user has clicked last.
struct S_ClickedRows
{
    std::optional<int32_t> ctrlAnchor; // where selections with Ctrl and Shift begin
    std::optional<int32_t> shiftAnchor;
    int32_t pressed = -1;
    int32_t currentAtPress = -1; // the row of the cell that was current before the click

    // They move to other places; -1: gone.
    void Move(const std::function<int32_t(int32_t row)>& placeOf);
};

class C_Gui_TabSelection
{
public:
    explicit C_Gui_TabSelection(C_Gui_Table& table)
        : mTable(table)
    {
    }

    // --- Rows ---

    std::vector<int32_t> GetRows() const;
    int32_t GetCount() const { return mCount; }
    void Clear();
    bool Select(int32_t row); // false: the row was selected before
    void SelectOnly(std::vector<int32_t> rows);
    // False: the row was in this state before.
    bool SetSelected(int32_t row, bool selected, bool wasSelected, int32_t extra = -1);
    // As an anchor: the row of the next click, because the former anchor is not loaded any more.
    static constexpr int32_t kClickedRow = -1;
    // The row at which selections with Ctrl and Shift begin.
    void SetAnchors(std::optional<int32_t> row) { mClicked.ctrlAnchor = mClicked.shiftAnchor = row; }
    const S_ClickedRows& GetClicked() const { return mClicked; }
    void SetClicked(const S_ClickedRows& clicked) { mClicked = clicked; }
    void ForgetRowsFrom(int32_t row); // called before these rows are removed
    void OnRowsReordered(std::span<const int32_t> rowOfDisplay);

    // --- The current cell ---

    C_Gui_TabField* GetCurrent() const { return mCurrent; }
    S_GridPlace GetPlace() const;     // of the current cell; -1 and -1 without one
    S_GridPlace GetUserPlace() const; // the same, or the place without a cell where the user is
    bool IsCurrent(int32_t column, int32_t row) const;
    bool SetCurrent(int32_t column, int32_t row, const S_CurrentCellChange& how);
    void EnsureCurrent();
    // The row in which the user was is gone, and arrows go on from there. Letters that were still for it do nothing:
    // all until he chooses another cell or, if one is chosen already, those typed before he could see that.
    void Lose(const S_GridPlace& place, bool untilHeChooses);
    bool IsLost() const { return mLostRow.has_value(); }
    // Whether the key that is being handled was meant for that row. So are those that follow it without a pause.
    bool IsForLostRow();
    std::optional<S_GridPlace> FindNextEditable(const S_GridPlace& from, bool forward) const;
    bool IsEditable(int32_t column, int32_t row) const;
    bool IsVisible(int32_t column) const;
    int32_t NextVisibleColumn(int32_t column, int32_t step) const;
    // The column of the current cell, if the options say so.
    int32_t GetRememberedColumn() const { return mRememberedColumn; }
    void ForgetCell(const C_Gui_TabField& cell);
    void ForgetColumn(int32_t column);
    void OnFocus(); // called when the table has got the focus
    void OnLeft();  // called when the table has lost the focus

    // --- Clicks ---

    struct S_Press
    {
        bool selectsRow = true;
        bool makeVisible = true;
        bool needsCurrent = false; // a cell becomes current even if the click has deselected its row
        bool opensList = false;    // the list takes the release of the mouse, so nothing can wait for that
    };
    // Pressing a selected row waits for the release: it may begin a drag.
    void Press(int32_t column, int32_t row, const S_Press& how);
    void PressBelowRows();
    void Release(int32_t column, int32_t row);
    void PressRight(int32_t column, int32_t row);
    void ReleaseRight(int32_t row);
    bool IsWaiting() const { return mbWaits; } // true: the press takes effect only when the button is released
    void StopWaiting() { mbWaits = false; }
    // A click on the current row edits a node; the first click on a row does not.
    bool WasCurrentWhenPressed(int32_t row) const { return mClicked.currentAtPress == row && mClicked.pressed == row; }
    void PressCurrentRow(); // a key counts as a press on the current row

private:
    bool SelectByPress(int32_t column, int32_t row, bool opensList);
    bool SelectAmongMany(int32_t column, int32_t row, bool opensList);
    void SetCurrentByClick(int32_t column, int32_t row, bool makeVisible);
    bool SelectRange(int32_t from, int32_t to);
    void FollowChoice(int32_t row, bool extends); // later selections with Ctrl and Shift begin there
    bool SelectUpTo(int32_t row); // selects only the rows from the anchor to this one; false: they were selected
    bool IsOnlySelected(int32_t row) const { return AreOnlySelected(row, row); }
    bool AreOnlySelected(int32_t from, int32_t to) const;
    void SelectOnly(int32_t row, int32_t extra);
    bool IsCheckBox(int32_t column) const;
    bool HasEditableColumn() const;
    void RememberColumn(int32_t column);
    void Repaint(const std::vector<int32_t>& rows) const;
    void DropReported(bool byUser);
    void ComeTo(int32_t column, int32_t row, C_Gui_TabField* cell); // null: there is none
    int32_t ChooseColumn(int32_t row) const;

    C_Gui_Table& mTable;
    C_Gui_TabField* mCurrent = nullptr;
    C_Gui_TabField* mReported = nullptr; // the current cell as the element knows it
    int32_t mCount = 0;
    int32_t mFirst = 0; // no row before it is selected
    S_ClickedRows mClicked;
    std::optional<int32_t> mLostRow;
    bool mbLostUntilHeChooses = false;
    DWORD mLostUntil = 0; // by GetMessageTime
    // Where the user is if there is no cell: what he types there is for no other one, and arrows go on from there.
    const C_Gui_TabColumn* mEmptyColumn = nullptr;
    int32_t mEmptyRow = -1;
    int32_t mRememberedColumn = -1;
    bool mbWaits = false;
};

} // namespace client
