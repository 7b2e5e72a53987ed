// What a table tells the server. Rows are counted as the server sent them and columns in the order of their elements,
// wherever they stand on the screen.
#pragma once

#include "base/records/difference_arrays.h"
#include "base/records/rect4.h"

#include <optional>
#include <span>

namespace client {

class C_Client__Element;

struct S_ServerCell
{
    int32_t column = -1;
    int32_t row = -1;
};

// Why a selection is reported.
enum SelectionReason : int8_t {
    kWithoutCell = -1, // used in recordings: kOtherSelection that names no cell, as by keys
    kCellClicked = 0,
    kNodeClicked = 1,
    kNodeImageClicked = 2, // plus 16 for each image before the clicked one
    kNodeToggled = 4,
    kOtherSelection = 8,
    kSpaceOnNode = 18,
    kCaptionImageClicked = 19, // used in recordings of clicks on captions
};
// A recorded click on a caption is kOtherSelection plus this for each number of the clicked part.
inline constexpr int32_t kForEachPart = 16;

struct S_SelectionCause
{
    int32_t reason = kOtherSelection;
    bool maybeDoubleClick = false; // another click may still follow
};

class C_TableEvents
{
public:
    explicit C_TableEvents(C_Client__Element& table)
        : mTable(table)
    {
    }

    // The selection travels as the difference to what both sides had before, which is in `known`. All answer whether
    // they could write.
    bool SendSelection(C_IntDifferenceArray& known, std::span<const int32_t> rows, int32_t currentRow,
                       const S_ServerCell& cell, int32_t reason, int32_t delay);
    bool SendSelectTrigger(const S_ServerCell& cell); // sent once in each package
    bool SendComboSelection(const C_Client__Element& column, int32_t row, int32_t item);
    bool SendDoubleClick(const S_ServerCell& cell, const POINT& point);
    bool SendMenuRequest(const S_ServerCell& cell);
    bool SendHeaderClick(int32_t column, int32_t part); // `part` as the grid reports it: 1 is the image at the left
    struct S_EndOfEdit
    {
        S_ServerCell cell;
        S_ServerCell next; // the cell of this table that gets the focus
        int32_t nextElementId = -1;
        bool isCancelled = false;
        bool isChanged = false;
    };
    bool SendCellEditEnded(const S_EndOfEdit& edit);
    bool SendColumnWidths(std::span<const int32_t> widths);
    // `elementIds`: all columns in their new order. `place`: where the moved one is among them.
    bool SendColumnMoved(int32_t column, std::span<const int32_t> elementIds, int32_t place);
    bool SendNodeToggled(int32_t node, bool expanded, bool forced, const C_StringA& rowTexts);
    bool SendNodesDropped(std::span<const int32_t> keys, int32_t position);

    // Records the widths of the columns. `isReported`: the event before has sent them to the server.
    void RecordHeader(const C_StringU& layout, bool isReported);

    // Where the current cell is. It is written, counted from 1, only if the server does not know it.
    struct S_CurrentCell
    {
        S_Rect4 rect; // the place in the window; empty without a current cell
        int32_t gridColumn = -1;
        int32_t row = -1;
        friend bool operator==(const S_CurrentCell&, const S_CurrentCell&) = default;
    };
    // `isRecord`: database tables report it in a format of their own.
    void WriteCurrentCellRect(C_Buffer& buffer, const S_CurrentCell& cell, bool isPressed, bool isRecord);
    C_Buffer* Begin(int32_t code, int32_t delay = -1); // writes the change of the focus before the event
    void ForgetCurrentCellRect() { mReportedCell.reset(); }

private:
    C_Client__Element& mTable;
    int32_t mTriggerPackage = -1;
    std::optional<S_CurrentCell> mReportedCell;
};

} // namespace client
