// Configuration boxes: the options of one choice. The first column has symbols that explain them, the second says which
// one is chosen.
#pragma once

#include "forms/stand_in.h"
#include "forms/window_element.h"
#include "table/grid.h"
#include "table_elements/box_data.h"

namespace client {

// The whole list as a table.
class C_Feme_DBSKonfigBoxTable : public T_WindowContainer<C_Gui_Table>, public C_Fe__KBTableData
{
public:
    C_Feme_DBSKonfigBoxTable(C_Buffer& reader, C_Client__Form* form);
    ~C_Feme_DBSKonfigBoxTable() override;

    void CreateElementWindow() override;
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void OnCreated(bool uiChanged) override;

    void AddColumn(C_Fe__KBColumnData& column) override;
    void UpdateColumn(C_Fe__KBColumnData& column, uint32_t groups) override;
    void RemoveColumn(C_Fe__KBColumnData& column) override;
    void SortByColumn(int32_t gridColumn, int32_t direction); // 0: turns it around

    void QueueRedraw() override;
    bool UpdateFont() override;
    bool SendChangedValue(C_Client__Element* cause, bool commit, bool flag) override;
    C_StringU GetTooltipText() const override;
    bool IsOwnWindow(HWND window) const override;
    void RecalcLayout(bool, bool) override {} // its columns are no windows
    using C_Gui_Table::RecalcLayout;

    void SetCellColorA(int32_t colour) override;
    void SetCellColorB(int32_t colour) override;
    void SetTableColorB(int32_t colour) override;

protected:
    void FillCell(C_Gui_TabField& cell) override;
    int32_t GetProtocolVersion() const override { return GetProtocol(); }
    C_Gui_ToolTip* GetToolTip() const override;
    uint16_t GetColumnFormatId(int32_t column) const override;
    const C_LaenderCache_Eintrag& GetCountryEntry(uint16_t formatId) const override;
    C_Format MakeNumberFormat(int32_t formatRef, uint16_t formatId) const override;
    C_CurrencyFormat MakeCurrencyFormat(int32_t formatRef) const override;
    C_StringU MakeDateFormat(int32_t formatRef, uint16_t formatId) const override;
    bool IsBusy() const override { return GetController()->GetConnection().IsWaiting(); }
    bool IsElementReadOnly() const override { return IsInsideReadOnly(); }
    void OnCellClick(int32_t column, int32_t row, const CPoint& point) override;
    void OnCellValueChanged(int32_t column, int32_t row) override;
    void OnDoubleClick(int32_t column, int32_t row, const CPoint& point) override;
    void OnHeaderClick(int32_t column, int32_t line, const CPoint& point, int32_t part) override;
    void OnCellKeyDown(int32_t column, int32_t row, UINT key) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    void OnDestroy() override;

private:
    C_Fe__KBColumnData* FindColumn(int32_t gridColumn) const; // null for the row numbers
    std::unique_ptr<C_Gui_TabStamp> MakeStamp(const C_Fe__KBColumnData& column);
    void RestoreSelection();
    void ShowHeaderWhenNeeded();
    void ApplySelectionColours();
    void DeleteColumns();

    bool mbSortDue = false;
    bool mbSelectionDue = false;
};

// One row under which the list folds out.
class C_Feme_DBSKonfigBoxTableCompact : public C_StandInContainer, public C_Fe__KBTableData
{
public:
    C_Feme_DBSKonfigBoxTableCompact(C_Buffer& reader, C_Client__Form* form);

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override { ReadBoxRecord(reader, groups); }
};

} // namespace client
