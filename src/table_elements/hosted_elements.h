// Elements of the form that stand in a table: in its cells, where the styles of a cell name them, and over the captions
// of columns, whose children they are.
#pragma once

#include "forms/cell_host.h"
#include "table/grid_element.h"

#include <set>
#include <unordered_map>

namespace client {

class C_Client__Element;
class C_Feme_TabelleBase;

class C_HostedElements : public I_HostedElements, public I_CellHost
{
public:
    explicit C_HostedElements(C_Feme_TabelleBase& table)
        : mTable(table)
    {
    }

    void HideElementsWithoutCell();
    void UpdateShownElement(const C_Gui_TabField& cell); // must be called when the cell may have been locked
    void LayoutColumnPanels();
    bool HasFocus() const;

    // --- What the grid asks ---

    HWND GetCellWindow(int32_t elementId) const override;
    int32_t MeasureCellWidth(int32_t elementId, int32_t width, int32_t gridColumn) const override;
    int32_t MeasureEmbeddedElement(int32_t elementId) const override;
    void PlaceCellWindow(int32_t elementId, int32_t width, int32_t height) override;
    void OnHeaderCommand(const C_Gui_TabField& cell, int32_t idToShow, int32_t idToHide) override;
    void OnPainted(bool layoutChanged) override;

    // --- What the elements ask ---

    bool IsHostCellReadOnly(int32_t elementId) const override;
    void RemeasureHostCell(int32_t elementId) override;
    void RemeasureRows() override;
    void ActivateHostCell(C_Client__Element& element) override;

private:
    C_Client__Element* Find(int32_t id) const;
    void LayoutChangedPanels();

    C_Feme_TabelleBase& mTable;
    std::unordered_map<int32_t, bool> mShown; // the elements that are shown, and whether their cell is read-only
    std::set<int32_t> mHidden;                // elements that the server has hidden
    std::set<int32_t> mChanged;
};

} // namespace client
