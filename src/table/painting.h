// Paints a table, always only the part that the window asks for, and shows elements of the form in its cells.
#pragma once

#include "table/fixed_areas.h"

#include <unordered_set>

namespace client {

class C_Gui_TabPainter
{
public:
    explicit C_Gui_TabPainter(C_Gui_Table& table)
        : mTable(table)
        , mFixedAreas(table)
    {
    }

    void Paint(HDC dc);
    void PaintParts(HDC dc); // the same for one of the windows that lie above such elements
    void ShowEmbeddedWindow(HWND window, int32_t elementId, int32_t column, const CRect& rect); // called while painting
    void OnInvalidated(bool all);
    bool MoveRows(int32_t dy); // moves what is painted; false: everything has to be painted anew
    void OnDestroy() { mFixedAreas.Update(false); }

private:
    void PaintRows(HDC dc, CRect clip);
    void PaintColumn(HDC dc, int32_t column, const CRect& clip);
    void PaintColumnLines(HDC dc, int32_t column, const CRect& clip);
    void PaintBeside(HDC dc);
    // The shown rows that touch a part of the window, each with its upper edge.
    template <class Visit> void ForEachVisibleRow(int32_t top, int32_t bottom, Visit visit) const;

    C_Gui_Table& mTable;
    S_TabFixedWindows mFixedAreas;
    std::unordered_set<HWND> mEmbeddedWindows; // shown by the last paint
    std::unordered_set<HWND> mPlacedWindows;   // of this paint, which may be only a part
    bool mbAllIsDue = false;                   // to be painted, although elements cover a part of it
    bool mbShowsBorders = false;               // borders of cells, which may reach into other rows
};

} // namespace client
