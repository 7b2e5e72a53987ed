// A configuration box as a table: the options of one choice, each a row.
#pragma once

#include "forms/window_element.h"
#include "table_elements/box_data.h"
#include "table_elements/grid_services.h"

namespace client {

class C_Feme_DBSKonfigBoxTable : public T_GridElement<C_Gui_DBSKonfigBoxTable>, public C_Fe__KBTableData
{
public:
    C_Feme_DBSKonfigBoxTable(C_Buffer& reader, C_Client__Form* form);
    ~C_Feme_DBSKonfigBoxTable() override;
    static const S_WidgetCommands kCommands;

    void CreateElementWindow() override;
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void OnCreated(bool) override { ApplyPending(); }
    void OnCellDoubleClick(int32_t gridColumn, int32_t row, const POINT& point) override;
    void UpdateColumn(const C_Fe__KBColumnData& column, uint32_t groups) override;

    void OnFocusChange(C_Client__Element* previous) override;
    void QueueRedraw() override;
    void ApplyFormat() override { RefillCells(); }
    void ApplyFormat2() override { RefillCells(); }
    bool SendChangedValue(C_Client__Element* cause, ValueTime time) override;
    C_StringU GetTooltipText() const override { return FindTooltip(*this); }
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;

protected:
    C_StringU GetSymbolTip() const override;
    void OnSetFocus(CWnd* former) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void OnDestroy() override;

private:
    void FindOwnHeight();

    bool mbStandsBelow = false; // the box has been placed below what its panel held before
    bool mbBeginsAnew = false;  // the box has got the focus while nothing was chosen
};

} // namespace client
