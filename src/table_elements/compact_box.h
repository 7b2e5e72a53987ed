// A configuration box that folds: one row shows what is chosen, and the list of all options drops down under it.
#pragma once

#include "forms/window_element.h"
#include "gui/closing_click.h"
#include "gui/drop_dialog.h"
#include "inputs/combo_button.h"
#include "table_elements/box_data.h"

namespace client {

// Declared ahead because the button refers to the box, while the box holds the button as a member
// and needs its full type.
class C_Feme_DBSKonfigBoxTableCompact;

// The button has the focus if nothing in the row can be changed. Any typed character then opens the list.
class C_Fe_DBSKonfigBoxComboButton : public C_Fe__ComboboxButton
{
public:
    explicit C_Fe_DBSKonfigBoxComboButton(C_Feme_DBSKonfigBoxTableCompact& box);

protected:
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnSetFocus(CWnd* former) override;
    S_ButtonLook GetLook() const override;

private:
    // The box owns the button, so this reference stays valid as long as the button exists.
    C_Feme_DBSKonfigBoxTableCompact& mBox;
};

// The window comes from T_WindowContainer, and the columns and rows from C_Fe__KBTableData. The
// two private bases are callbacks for the row's header and for the drop-down; only the box itself
// can hand itself out as one of them.
class C_Feme_DBSKonfigBoxTableCompact : public T_WindowContainer<CWnd>,
                                        public C_Fe__KBTableData,
                                        private C_Gui_TabHeaderListener,
                                        private I_Gui__ComboLBoxDialog
{
public:
    C_Feme_DBSKonfigBoxTableCompact(C_Buffer& reader, C_Client__Form* form);
    ~C_Feme_DBSKonfigBoxTableCompact() override;
    using C_Fe__KBTableData::kCommands;

    void CreateElementWindow() override;
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void OnCreated(bool uiChanged) override;
    void AddColumn(C_Fe__KBColumnData& column) override;
    void UpdateColumn(const C_Fe__KBColumnData& column, uint32_t groups) override;
    HWND FocusColumn(const C_Fe__KBColumnData& column) override;

    // RDW_FRAME is needed because the mark is part of the border, which OnNcPaint draws outside
    // the client area.
    void UpdateFocusMark() override { RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME); }
    bool OpenDropDown() override;
    void OnGridFocused() override; // also called when the button gets the focus
    void OnGridLeft() override { UpdateFocusMark(); }
    void OnHelpKey() override;
    void CloseDropDown();
    // There is no separate flag: the list counts as open exactly as long as the drop-down has a
    // window.
    bool IsDropDownOpen() const { return mDropDown.m_hWnd; }
    void ToggleDropDown();
    const C_Gui_DBSKonfigBoxTable& GetList() const { return mList; }
    const C_Gui_DBSKonfigBoxTable& GetRow() const { return mRow; }

    HWND SetFocus(bool quiet) override;
    void QueueRedraw() override;
    bool UpdateFont() override;
    void ApplyFormat() override { ApplyFormat2(); }
    void ApplyFormat2() override;
    bool SendChangedValue(C_Client__Element* cause, ValueTime time) override;
    C_StringU GetTooltipText() const override { return FindTooltip(mRow); }
    bool IsOwnWindow(HWND window) const override;
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;
    void RecalcLayout(bool, bool) override {} // the columns are no windows
    void OnHeaderChanged(const S_HeaderChange& change) override;

    void OnCellClick(C_Gui_DBSKonfigBoxTable& grid, int32_t gridColumn, int32_t row, bool chosen) override;
    void OnCellEditDone(C_Gui_DBSKonfigBoxTable& grid, int32_t gridColumn, int32_t row) override;

protected:
    void RestoreSelection() override;
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnPaint() override;
    void OnNcPaint() override;
    // Nothing is erased, as the children cover the client area and erasing it would only flicker.
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnDestroy() override;
    void OnSetFocus(CWnd* former) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

private:
    void GetDropDownPlacement(RECT& field, SIZE& size) override;
    void OnDropDownClosed() override;
    bool IsList() const override { return true; }
    // The assignment is intended: it notes whether the key was Tab and returns the same value.
    // Another key sets the flag back to false. OnWndMsg reads it after the closing.
    bool ClosesWith(const MSG& key) override { return mbTabbed = key.wParam == VK_TAB; }
    void Choose(int32_t gridColumn, int32_t row);
    void FitColumns();
    void ShowRows();
    void FitHeight();
    void PlacePictureBeside(int32_t height);
    int32_t GetRowHeight() const;
    int32_t MeasureListWidth(int32_t available);
    int32_t MeasureListHeight(int32_t width);

    // A hidden child of the box while closed, shown inside mDropDown while open. Its rows are the
    // options.
    C_Gui_DBSKonfigBoxTable mList;
    // Has one row, or none if the list is empty. Row 0 stands for the chosen option, whichever row
    // of the list that is.
    C_Gui_DBSKonfigBoxTable mRow;
    C_Fe_DBSKonfigBoxComboButton mButton{*this};
    C_Gui__ComboLBoxDialog mDropDown{*this};
    // Set by AddColumn and UpdateColumn, and cleared by OnCreated when it fits the widths.
    bool mbColumnsChanged = false;
    bool mbTabbed = false; // the user has left the list with Tab
    // Noted when the list closes and asked before it opens, so that one click does not do both.
    C_ClosingClick mClosingClick;
};

} // namespace client
