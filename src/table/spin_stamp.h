// Columns of whole numbers that small buttons count up and down: in all of their cells, or beside the editor alone.
#pragma once

#include "table/stamps.h"

#include "platform/framework/controls.h"

namespace client {

class C_Gui_TabStampNumEditSpin : public C_Gui_TabStampNumEdit
{
public:
    using C_Gui_TabStampNumEdit::C_Gui_TabStampNumEdit;

    bool OnCellPressed(C_Gui_TabField& cell, const CRect& rect, const CPoint& point) override;
    void OnCellReleased(C_Gui_TabField& cell) override;
    CWnd* ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool openList) override;
    void RefreshEditor() override;
    void MoveEditor(const CRect& rect) override;
    void EndEdit(bool applied, HWND focus) override;
    bool OnEditorScrolled(UINT code, const CWnd& bar) override;

    int32_t minimum = 0;
    int32_t maximum = 0x7FFFFFFF;
    bool hasButtonsInCells = false;

protected:
    int32_t PaintButton(const S_CellPaint& paint, const C_Gui_TabField& cell) override;
    void TakeEditorValue(bool& changed) override;

private:
    double FindMost(const C_Gui_TabFieldNum& cell) const; // the largest number that the cell can show
    double Clamp(double value, const C_Gui_TabFieldNum& cell) const
    {
        return std::clamp<double>(value, minimum, std::max<double>(FindMost(cell), minimum));
    }
    void CreateSpinControl();
    void PlaceSpinControl(const CRect& cell);
    void FollowEditor(); // the control takes over the editor's value

    std::unique_ptr<CSpinButtonCtrl> mSpinControl; // exists only while a cell is edited
};

} // namespace client
