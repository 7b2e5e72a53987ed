// One cell at a time can be edited. This says when an edit begins and ends; the stamp of the column shows one of the
// editors, which all columns of the table share, and takes its value.
#pragma once

#include "base/text/string_u.h"

#include "platform/framework/wnd.h"

#include <memory>

namespace client {

class C_Gui_TabField;
class C_Gui_TabStamp;
class C_Gui_TabWgtComboDlg;
class C_Gui_TabWgtCurrencyEditline;
class C_Gui_TabWgtDateEditline;
class C_Gui_TabWgtMaskEditline;
class C_Gui_TabWgtNumEditline;
class C_Gui_Table;

// What ends an edit.
enum class EditEnd : uint8_t {
    OtherCellClicked,
    HeaderClicked,
    Scrolled,
    EditorLeft, // the focus went to a window outside the table, also to one of another program
    Accepted,   // by Return, or by a key that leads to another cell
    Toggled,    // the user has toggled a check box
    Chosen,     // the user has chosen from the list of a cell into which nothing can be typed
    Escaped,
    RightClicked,
    TableLeft,
    CurrentCellMoved, // for instance by the server
    CellHidden,       // or locked
    CellChanged,      // it is gone, or has become one of another kind
};

enum class FocusAfterEdit : uint8_t {
    Table,
    Elsewhere, // in the window to which the user has gone
    Unsettled, // the table has it only if the user was typing
};

struct S_EditEndRule
{
    bool takesText; // the cell takes what was typed
    FocusAfterEdit focus;
};

constexpr S_EditEndRule GetEditEndRule(EditEnd why)
{
    using enum FocusAfterEdit;
    switch (why) {
    case EditEnd::OtherCellClicked:
    case EditEnd::Accepted:
    case EditEnd::Toggled:
    case EditEnd::Chosen: return {true, Table};
    case EditEnd::EditorLeft: return {true, Elsewhere};
    case EditEnd::HeaderClicked:
    case EditEnd::Scrolled: return {true, Unsettled};
    case EditEnd::Escaped:
    case EditEnd::RightClicked:
    case EditEnd::CellHidden: return {false, Table};
    case EditEnd::TableLeft: return {false, Elsewhere};
    case EditEnd::CurrentCellMoved:
    case EditEnd::CellChanged: break;
    }
    return {false, Unsettled};
}

class C_Gui_TabEdit
{
public:
    explicit C_Gui_TabEdit(C_Gui_Table& table);
    ~C_Gui_TabEdit();

    C_Gui_TabField* GetCell() const { return mCell; }
    C_Gui_TabStamp* GetStamp() const; // the stamp of the edited cell
    CWnd* GetWindow() const { return mWindow; }
    void SetWindow(CWnd* editor) { mWindow = editor; }

    void EditCell(int32_t column, int32_t row); // makes the cell the current one
    CWnd* Begin(UINT character, bool openList); // begins to edit the current cell
    // False when the edit goes on, as the value was refused. `next` is the window to which the user has gone.
    bool End(EditEnd why, HWND next = 0);
    void ForgetCell(const C_Gui_TabField& cell); // must be called before the cell is deleted
    void RefreshEditor();                        // takes the cell's value into the editor
    void ApplyValue();                           // takes the editor's value into the cell, while the edit goes on
    // While the server changes rows, the edit belongs to no cell. The editor stays, as the user's next keys are for it.
    void LeaveCell();
    void GoOn(C_Gui_TabField* cell); // in the cell to which its row has moved; null: it is gone, with what was typed
    void Reposition();
    void ReleaseButton(); // the cell's button looks released again, after its list has taken the release of the mouse
    void OnKillFocus(HWND next);
    void TakeFocus();                   // passes the table's focus on to the editor
    bool OwnsWindow(HWND window) const; // true for the editor and its list

    // --- The list of a cell ---

    C_Gui_TabWgtComboDlg& GetDropDown();
    bool IsDropDownOpen() const;
    void OnChoice(int32_t index, const C_StringU& text); // -1: the list was closed without a choice

    C_Gui_TabWgtNumEditline& GetNumberEditor();
    C_Gui_TabWgtMaskEditline& GetMaskEditor();
    C_Gui_TabWgtCurrencyEditline& GetCurrencyEditor();
    C_Gui_TabWgtDateEditline& GetDateEditor();

private:
    CRect GetEditorRect() const;
    void RefreshDropDown(); // the entries may have changed
    void CloseWhatDropsDown();

    C_Gui_Table& mTable;
    C_Gui_TabField* mCell = nullptr;
    const C_Gui_TabStamp* mLeftStamp = nullptr; // this and the next are of the cell that LeaveCell has left
    C_StringU mLeftText;
    CWnd* mWindow = nullptr;
    bool mbEnding = false;

    std::unique_ptr<C_Gui_TabWgtNumEditline> mNumberEditor;
    std::unique_ptr<C_Gui_TabWgtMaskEditline> mMaskEditor;
    std::unique_ptr<C_Gui_TabWgtCurrencyEditline> mCurrencyEditor;
    std::unique_ptr<C_Gui_TabWgtDateEditline> mDateEditor;
    std::unique_ptr<C_Gui_TabWgtComboDlg> mDropDown;
};

} // namespace client
