// A row of a table: what holds for all of its cells.
#pragma once

#include "table/cells.h"

#include <vector>

namespace client {

// Boxes around a node of a tree and all below it, as far as they touch one row. A box is painted by the tree column;
// the other columns continue it.
struct C_Gui_TabObjBoxAppearance
{
    struct S_OBA_Color
    {
        int32_t y; // counted from the top of the row
        int32_t height;
        COLORREF colour;
        int32_t width = 0; // the width of the right edges
    };

    COLORREF frameColour = kUnsetColour;
    int32_t frameWidth = 1;
    COLORREF backColour = kUnsetColour;
    int32_t spacing = 0;

    std::vector<S_OBA_Color> bands;  // the backgrounds
    std::vector<S_OBA_Color> frames; // the upper and lower edges
    std::vector<S_OBA_Color> ends;   // the right edges, as wide as the frame
};

class C_Gui_TabRow
{
public:
    enum Flag : uint16_t {
        kReadOnly = 0x1,
        kSelected = 0x2,
        kShown = 0x4,
        kFixed = 0x8,     // the row stays at the top
        kExcluded = 0x10, // the element has hidden the row
        kExpanded = 0x100,
        kMeasuredAlone = 0x200, // a cell may make it higher or lower than the others
        kInClosedGroup = 0x400, // the row belongs to a closed group of equal values, and is not shown
    };

    explicit C_Gui_TabRow(C_Gui_Table& table)
        : mTable(&table)
    {
    }

    int32_t GetIndex() const;
    bool Has(int32_t flags) const { return mFlags & flags; }
    void SetFlag(Flag flag, bool on) { mFlags = static_cast<uint16_t>(on ? mFlags | flag : mFlags & ~flag); }
    bool IsShown() const { return (mFlags & (kShown | kExcluded)) == kShown; }
    void SetShown(bool shown);
    void SetExcluded(bool excluded);

    int32_t GetFixedHeight() const { return mFixedHeight; } // -1: the row is as high as its cells
    void SetFixedHeight(int32_t height);
    int32_t GetHeight() const;        // without the line under the row; 0 if the row is not shown
    int32_t GetDisplayNumber() const; // the number among the shown rows; -1 if the row is not shown

    const S_TabCellStyle* GetStyle() const { return mExtras ? &mExtras->style : nullptr; }
    S_TabCellStyle& EnsureStyle();
    void SetFontId(uint16_t id);
    int32_t GetExtraBottomSpace() const { return mExtras ? mExtras->extraBottomSpace : 0; }
    void SetExtraBottomSpace(int32_t pixels); // room under the row that belongs to no cell
    const C_Gui_TabObjBoxAppearance* GetDecoration() const { return mExtras ? mExtras->decoration.get() : nullptr; }
    void SetDecoration(std::unique_ptr<C_Gui_TabObjBoxAppearance> decoration);

private:
    struct S_Extras
    {
        S_TabCellStyle style;
        std::unique_ptr<C_Gui_TabObjBoxAppearance> decoration;
        int32_t extraBottomSpace = 0;
    };
    void ChangeShown(Flag flag, bool on);
    S_Extras& EnsureExtras();

    C_Gui_Table* mTable;
    std::unique_ptr<S_Extras> mExtras;
    int32_t mFixedHeight = -1;
    uint16_t mFlags = kShown | kExpanded;
};

} // namespace client
