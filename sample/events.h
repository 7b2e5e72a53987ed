// The events that the client sends to the server, and what they contain.
//
//     if (event.IsSelectionOf(kList))
//         Show(people[event.GetRow()]);
#pragma once

#include "sample/keys.h"

#include "base/records/buffer.h"
#include "base/values/date.h"

#include <ostream>
#include <string>
#include <string_view>
#include <vector>

namespace sample {

// The meaning of an event. Each kind of element gives it in the table of its events, so that the functions below work
// for all kinds.
enum class Happening : uint8_t {
    Other,
    Click,
    DoubleClick,
    Value,
    Cell,
    Selection,
    Page,
    Place,
    File,
    Leaving,
    Opening,
    Closing,
    Widths,
    Order,
    Drop
};

struct S_Event
{
    int32_t form = 0;
    int32_t element = 0;
    int32_t code = 0; // client::COM_...
    // All values of the event in their order, as std::cout << event prints them. Most have a function below.
    std::vector<int64_t> numbers;
    std::vector<std::string> texts;

    // --- What happened ---

    bool IsClick(int32_t id) const; // on a button, check box, radio button, label, picture or cell
    bool IsDoubleClick(int32_t id) const;
    bool IsValueOf(int32_t id) const;     // the user changed the value: GetText, GetDouble, GetDate
    bool IsCellOf(int32_t column) const;  // the user changed a cell: the same, with GetRow
    bool IsSelectionOf(int32_t id) const; // GetRow for tables, GetEntry or GetText for lists, GetSelected for both
    bool IsPageOf(int32_t tabs) const;    // GetPage
    bool IsPlaceOf(int32_t id) const;     // the user moved or resized it: GetPlace
    bool IsFileOf(int32_t id) const;      // the user chose a file: GetText is its path, GetBytes its content
    bool IsLeaving(int32_t id) const;     // the focus goes to GetNext
    bool IsOpening(int32_t id) const;     // a list drops down, or the node of GetRow opens
    bool IsClosing(int32_t id) const;
    bool IsWidthsOf(int32_t table) const; // the user changed the width of a column: GetWidths
    bool IsOrderOf(int32_t table) const;  // the user moved a column: GetColumns
    bool IsDropOf(int32_t tree) const;    // GetNodes were dropped after the node of GetRow; 0: at the beginning
    bool IsMenuItem(int32_t item) const;
    bool IsMenuRequest() const;          // Update::Menu answers it; in a table with GetRow and GetColumn
    bool IsTipRequest(int32_t id) const; // Commands::ShowTip answers it
    bool IsShortcut(Key key) const;
    // The user wants to close the form, or the page GetPage of a tab control. The server decides whether it closes.
    bool IsCloseRequest(int32_t tabs = 0) const;
    bool IsTimer(int32_t id) const;
    bool IsAnswerTo(int32_t request) const;               // GetAnswer or GetAnswerRecord has the answer
    bool IsAnswer(int32_t request, int32_t answer) const; // the answer is this button or menu item
    // A service has succeeded, or failed for the reason in GetText.
    bool IsDone(int32_t request) const { return IsAnswer(request, true); }
    bool HasFailed(int32_t request) const { return IsAnswer(request, false); }

    // --- The values of the event; missing numbers are -1, missing texts empty ---

    // The server's row number, also when the user has sorted the table.
    int32_t GetRow() const { return GetNamed("row"); }
    int32_t GetColumn() const { return GetNamed("column"); }             // the number of the column's element
    int32_t GetEntry() const { return GetNamed("entry"); }               // the index in the list; GetText is its text
    const std::vector<int32_t>& GetSelected() const { return selected; } // all selected rows, entries or nodes
    std::vector<int32_t> GetWidths() const;                              // of all columns, in the order of GetColumns
    std::vector<int32_t> GetColumns() const;                             // their elements, from left to right
    std::vector<int32_t> GetNodes() const;
    int32_t GetPage() const { return GetNamed("page"); }
    int32_t GetItem() const { return GetNamed("item"); } // of a menu
    int32_t GetNext() const { return GetNamed("next"); }
    std::string GetText() const;
    double GetDouble() const;
    bool IsOn() const { return GetDouble() > 0; } // for check boxes
    client::C_DateTime GetDate() const;
    std::string GetBytes() const;
    struct S_Place
    {
        int32_t x, y, width, height;
    };
    S_Place GetPlace() const;
    int32_t GetAnswer() const;
    client::C_Buffer GetAnswerRecord() const; // for answers that are more than a number

    int64_t GetNumber(size_t index = 0) const { return index < numbers.size() ? numbers[index] : -1; }
    std::string GetText(size_t index) const { return index < texts.size() ? texts[index] : std::string(); }

    // --- Filled in by the EventReader ---

    Happening happening = Happening::Other;
    std::vector<std::pair<std::string_view, int64_t>> named; // numbers, and the indexes of texts
    std::vector<int32_t> selected;
    std::vector<int32_t> columns; // from left to right
    std::string entry;            // the text of the entry
    int32_t GetNamed(std::string_view name) const;

    friend bool operator==(const S_Event& a, const S_Event& b) // compares what the client sent
    {
        return a.form == b.form && a.element == b.element && a.code == b.code && a.numbers == b.numbers &&
               a.texts == b.texts;
    }
    friend std::ostream& operator<<(std::ostream& out, const S_Event& event);
};

} // namespace sample
