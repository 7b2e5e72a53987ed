// What tables of all kinds have in common: the fields of their records, the styles of their cells, and the work that
// waits for the end of an exchange.
#pragma once

#include "table_elements/style_data.h"

#include <vector>

namespace client {

// Words as the server sends them: -1 the usual colour, 0xFC000000 none, 0xFD...... one of the system.
struct S_TableColours
{
    int32_t selectionText = -1;
    int32_t selectionBack = -1;
    int32_t inactiveText = -1; // text of the selection while the table has no focus
    int32_t inactiveBack = -1;
    int32_t hotText = -1; // text of the row under the mouse
    int32_t hotBack = -1;
    int32_t alternateBack = -1; // background of every other row
    int32_t dropMarker = 0x2020FF;
    int32_t auxMarker = -1;
    int32_t background = -1;
};

// What the server says about a table beside its rows and columns.
struct S_TableSettings
{
    S_TableColours colours;
    int32_t options = 0; // bit 0: texts are grey while the table is disabled
    int32_t headerLineColour = -1;
    int32_t treeIndent = -1;          // the width of a level in pixels; -1: the usual one
    int32_t treeImages[2] = {-1, -1}; // images in place of the buttons of a closed and an open node
    int8_t cellMargins[4] = {0, 0, 0, 0};
    int32_t subtreeGap = -1; // pixels under an open subtree
    int32_t rowCount = 0;
    bool allowsSeveralRows = false;                // several rows can be selected at once
    uint16_t selectionFonts[2] = {0xFFFF, 0xFFFF}; // the fonts of selected rows: with the focus, and without
};

struct S_SortRequest
{
    int32_t column = -1;
    int32_t direction = 0;
    int32_t secondColumn = -1;
    int32_t secondDirection = 0;
};

class C_Feme_TabelleBase
{
public:
    virtual ~C_Feme_TabelleBase() = default;

    enum PendingWork : uint32_t {
        kSelectionArrived = 0x20000,
        kCaptionsChanged = 0x80000, // the header may need another line, or none
        kRowCountChanged = 0x2000000,
        kStylesArrived = 0x8000000,
    };

    void AddPending(uint32_t work) { mPending |= work; }
    int32_t GetTableOptions() const { return mSettings.options; }
    int32_t GetTreeIndent() const { return mSettings.treeIndent; }

protected:
    enum TableGroup : uint32_t {
        kSeveralRowsGroup = 0x10000,
        kSelectionGroup = 0x20000,
        kRowCountGroup = 0x40000,
        kSortGroup = 0x200000,
        kStyleDataGroup = 0x8000000,
        kFontGroup = 0x10000000,
        kColourSchemeGroup = 0x40000000,
        kColumnOrderGroup = 0x80000000,
    };

    // The fields that all tables have. Returns true if there are new colours among them.
    bool ReadTableGroups(C_Buffer& reader, uint32_t groups, int32_t protocol);

    S_TableSettings mSettings;
    C_FLib__WSTI mStyles;
    C_IntDifferenceArray mSelection; // the selected rows of the server, as both sides know them
    S_SortRequest mSortRequest;
    std::vector<int32_t> mColumnOrder; // the ids of the columns in their new order, until the table follows it
    uint32_t mPending = 0;

private:
    void ReadCreationFields(C_Buffer& reader, int32_t protocol);
    bool ReadColorUpdate(C_Buffer& reader, int32_t protocol); // false: the colours stay
};

} // namespace client
