// What the client tells the server: what happened, and what it brings.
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

// What an event says of its element. Each kind tells it in the table of its events, so that the questions below fit
// all.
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
    // All that it brings, in its order, as std::cout << event shows it. Most of it has a name below.
    std::vector<int64_t> numbers;
    std::vector<std::string> texts;

    // --- What happened ---

    bool IsClick(int32_t id) const; // on a button, a check box, a radio button, a label, a picture, a cell
    bool IsDoubleClick(int32_t id) const;
    bool IsValueOf(int32_t id) const;     // somebody changed it: GetText, GetDouble, GetDate
    bool IsCellOf(int32_t column) const;  // the same in a cell, with GetRow
    bool IsSelectionOf(int32_t id) const; // GetRow of a table, GetEntry or GetText of a list, GetSelected of both
    bool IsPageOf(int32_t tabs) const;    // GetPage
    bool IsPlaceOf(int32_t id) const;     // somebody moved it, or dragged its edges: GetPlace
    bool IsFileOf(int32_t id) const;      // somebody chose one: GetText is its path, GetBytes what is in it
    bool IsLeaving(int32_t id) const;     // the focus goes to GetNext
    bool IsOpening(int32_t id) const;     // what drops down, or in a tree the node of GetRow
    bool IsClosing(int32_t id) const;
    bool IsWidthsOf(int32_t table) const; // somebody dragged the border of a column: GetWidths
    bool IsOrderOf(int32_t table) const;  // or a whole one: GetColumns
    bool IsDropOf(int32_t tree) const;    // GetNodes come behind the node of GetRow, or to the front where it is 0
    bool IsMenuItem(int32_t item) const;
    bool IsMenuRequest() const;          // Update::Menu answers it; in a table with GetRow and GetColumn
    bool IsTipRequest(int32_t id) const; // Commands::ShowTip answers it
    bool IsShortcut(Key key) const;
    // Somebody closes the form, or a page of these tabs, which is GetPage: the server does it, or not.
    bool IsCloseRequest(int32_t tabs = 0) const;
    bool IsTimer(int32_t id) const;
    bool IsAnswerTo(int32_t request) const;               // GetAnswer, GetAnswerRecord
    bool IsAnswer(int32_t request, int32_t answer) const; // a button, a menu item
    // A service of the client's machine has done what it should, or not: then GetText is the reason.
    bool IsDone(int32_t request) const { return IsAnswer(request, true); }
    bool HasFailed(int32_t request) const { return IsAnswer(request, false); }

    // --- What it brings; what is not there is -1, or empty ---

    int32_t GetRow() const { return GetNamed("row"); }       // as the server counts them, however people sort
    int32_t GetColumn() const { return GetNamed("column"); } // its element
    int32_t GetEntry() const { return GetNamed("entry"); }   // of a list, from 0; GetText is what it says
    const std::vector<int32_t>& GetSelected() const { return selected; } // all rows, entries or nodes
    std::vector<int32_t> GetWidths() const;                              // of all columns
    std::vector<int32_t> GetColumns() const;                             // their elements, from left to right
    std::vector<int32_t> GetNodes() const;
    int32_t GetPage() const { return GetNamed("page"); }
    int32_t GetItem() const { return GetNamed("item"); } // of a menu
    int32_t GetNext() const { return GetNamed("next"); }
    std::string GetText() const;
    double GetDouble() const;
    bool IsOn() const { return GetDouble() > 0; } // a check box
    client::C_DateTime GetDate() const;
    std::string GetBytes() const;
    struct S_Place
    {
        int32_t x, y, width, height;
    };
    S_Place GetPlace() const;
    int32_t GetAnswer() const;
    client::C_Buffer GetAnswerRecord() const; // where it is more than a number

    int64_t GetNumber(size_t index = 0) const { return index < numbers.size() ? numbers[index] : -1; }
    std::string GetText(size_t index) const { return index < texts.size() ? texts[index] : std::string(); }

    // --- Filled in by the EventReader ---

    Happening happening = Happening::Other;
    std::vector<std::pair<std::string_view, int64_t>> named; // numbers, and the places of texts
    std::vector<int32_t> selected;
    std::string entry; // what it says
    int32_t GetNamed(std::string_view name) const;

    friend bool operator==(const S_Event& a, const S_Event& b) // of what came
    {
        return a.form == b.form && a.element == b.element && a.code == b.code && a.numbers == b.numbers &&
               a.texts == b.texts;
    }
    friend std::ostream& operator<<(std::ostream& out, const S_Event& event);
};

} // namespace sample
