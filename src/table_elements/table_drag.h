// Rows that are dragged out of a table, and what is dropped between them.
#pragma once

#include "services/edge_scroll.h"
#include "services/element_drag.h"
#include "services/element_drop.h"

namespace client {

class C_Feme_Tabelle;

class C_TableDragDrop : public C_Fe_DelayedRenderDrag, public C_Fe_DelayedRenderDrop
{
public:
    explicit C_TableDragDrop(C_Feme_Tabelle& table);

    // The selected rows, one a line with two blanks between the cells, and the first image in them. Tables that
    // remember the column of the current cell give only that.
    DROPEFFECT GetLocalDragFormats(std::vector<UINT>& formats) const override;
    bool GetDragText(C_StringU& text) const override;
    bool GetDragImage(HGLOBAL& packedBitmap) const override;
    bool WriteLocalDragSource(C_Buffer& buffer) const override;

    // Writes column and row, each with the percentage inside the cell.
    void WriteDropTarget(C_Buffer& buffer, const POINT& point, S_Place& place) override;
    void ScrollUnderDrag(const POINT& point, bool hasJustCome) override;

private:
    std::vector<int32_t> GetDraggedColumns() const;

    C_Feme_Tabelle& mTable;
    C_EdgeScroll mEdgeScroll;
};

} // namespace client
