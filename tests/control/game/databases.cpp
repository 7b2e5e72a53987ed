// Tables over many records, of which the server only sends the visible ones. The table and its columns have the same
// value: the number of the search, the number of records found, and those that the client has; then the selected ones,
// the sorting, the widths and the order of the columns, and the filters that the user has typed into the header.

#include "tests/control/game/lists.h"

#include "tests/control/game/hand.h"

#include "sample/elements/database_table.h"

#include "platform/system/code_pages.h"
#include "platform/window/thread_queue.h"
#include "table_elements/db_table.h"

#include <algorithm>
#include <sstream>

namespace game {

using namespace sample;

namespace databases {

// kPage is the size of a page that the table is made with. The server sends twice as many records
// with a new result, and Show uses it to keep the last page full. kColumnCount also fixes the
// number of filters.
constexpr int32_t kWidth = 60, kPage = 6, kColumnCount = 2;

struct S_Records
{
    // Records count from 0, while the row numbers of the client count from 1. The client has the
    // records from first up to, but not including, first + count.
    int32_t search = 0, total = 0, first = 0, count = 0;
    bool isNew = false; // true: a new result; false: the client has asked for these records
    std::vector<int32_t> selected{};
    DatabaseTable::S_Order sorting{-1, 0}; // the user has clicked on a caption, and the server has sorted
    std::vector<int32_t> widths{};         // the widths of the columns; empty until the client sends them
    std::vector<int32_t> order{};          // the order of the columns; also empty until the client sends it
    // There is an entry for each column from the start, because the filters are reached with at(),
    // which throws beyond the end.
    std::vector<std::string> filters = std::vector<std::string>(kColumnCount);

    // Has to read exactly what Text writes, in the same order, as the words have no names. A new
    // member needs a place in both.
    static S_Records From(const std::string& text)
    {
        S_Records records;
        std::istringstream words(text);
        // Each list starts with its length, so "2 0 3" is read as the two numbers 0 and 3, and an
        // empty list is a single 0.
        const auto read = [&words](std::vector<int32_t>& numbers) {
            size_t count = 0;
            words >> count;
            numbers.resize(count);
            for (int32_t& number : numbers)
                words >> number;
        };
        words >> records.search >> records.total >> records.first >> records.count >> records.isNew;
        read(records.selected);
        words >> records.sorting.column >> records.sorting.direction;
        read(records.widths);
        read(records.order);
        std::string rest;
        // The filters come last and take the whole rest of the line, because the user's text need
        // not be a single word.
        std::getline(words >> std::ws, rest);
        records.filters = Split(rest);
        return records;
    }
    std::string Text() const
    {
        std::ostringstream text;
        const auto write = [&text](const std::vector<int32_t>& numbers) {
            text << ' ' << numbers.size();
            for (const int32_t number : numbers)
                text << ' ' << number;
        };
        // A new result of 30 records for search 5, without anything else, starts with "5 30 0 12 1
        // 0 -1 0 0 0", followed by the filters. The flag is written as 0 or 1.
        text << search << ' ' << total << ' ' << first << ' ' << count << ' ' << isNew;
        write(selected);
        text << ' ' << sorting.column << ' ' << sorting.direction;
        write(widths);
        write(order);
        text << ' ' << Join(filters);
        return text.str();
    }
    // Changes the order of the records, as a new search does.
    void SortBy(int32_t column)
    {
        // A second click on the same caption turns the direction round: {1, 1} becomes {1, 2}, and
        // the next click makes it {1, 1} again. Another column starts with 1.
        const bool isAscending = sorting.column == column && sorting.direction == 1;
        *this = {.search = search + 1,
                 .total = total,
                 .count = std::min(total, 2 * kPage),
                 .isNew = true,
                 .sorting = {column, isAscending ? 2 : 1},
                 .widths = widths,
                 .order = order};
    }
    void Show(const DatabaseTable::S_Wanted& wanted)
    {
        // The last page stays full: of 30 records, a request for 28 to 40 gives the first record
        // 24 and the count 6. The inner maximum is needed for fewer records than a page, as
        // std::clamp must not get an upper limit below the lower one.
        first = std::clamp(wanted.first, 0, std::max(total - kPage, 0));
        count = std::min(wanted.end, total) - first;
        isNew = false;
    }
    Cells GetTexts() const
    {
        Cells texts;
        // The number of the search is part of each text, such as "5 no 12", so records of an
        // earlier search can't be mistaken for those of this one.
        for (int32_t record = first; record < first + count; ++record)
            texts.push_back(std::to_string(search) + " no " + std::to_string(record));
        return texts;
    }
};

// Applies the event to the known value and returns the result, or nothing if the event doesn't
// concern the records. The columns use it directly and the table as its last resort, so both come
// to the same records.
std::optional<std::string> ToldPart(const S_Event& event, const std::string& known)
{
    const auto wanted = DatabaseTable::GetWanted(event);
    S_Records records = S_Records::From(known);
    if (wanted)
        records.Show(*wanted);
    else if (event.code == COM_TAB_HeaderClicked)
        records.SortBy(static_cast<int32_t>(event.GetNumber()));
    else if (event.code == COM_DBTab_WHEREClauseChanged)
        records.isNew = false; // after a filter, the result is not treated as a new one
    else
        return {};
    return records.Text();
}

// Handles what only the table keeps. The filter event has to be caught here, before ToldPart,
// which would clear the flag but lose the typed text.
std::optional<std::string> ToldTable(const S_Event& event, const std::string& known)
{
    S_Records records = S_Records::From(known);
    switch (event.code) {
    case COM_DBTab_SelectionChanged: records.selected = event.GetSelected(); break;
    case COM_Msk_UpdatePosSize: records.widths = event.GetWidths(); break;
    case COM_TableColumnMoved:
        records.order = event.GetColumns();
        // Turns ids into numbers within the table: for the table 40, the columns 42 and 41 become
        // 2 and 1. ShownTable counts in the same way.
        for (int32_t& column : records.order)
            column -= event.element;
        break;
    case COM_DBTab_WHEREClauseChanged:
        records.filters.at(static_cast<size_t>(event.GetNumber())) = event.GetText();
        records.isNew = false;
        break;
    default: return ToldPart(event, known);
    }
    return records.Text();
}

// The part of the value that is visible.
std::string Seen(const std::string& value)
{
    // Removes what can't be read from the rows, so that both sides can be compared as texts.
    // Widths and order go as well, because TablesAgree compares them by itself.
    S_Records records = S_Records::From(value);
    records.search = records.total = 0;
    records.isNew = false;
    records.widths.clear();
    records.order.clear();
    // The client shows a selection only in rows that it has. With 12 records from 12 on, the
    // selected record 3 is dropped and 15 stays.
    std::erase_if(records.selected,
                  [&](int32_t record) { return record < records.first || record >= records.first + records.count; });
    return records.Text();
}

std::string ShownTable(const C_Client__Element& element)
{
    const auto& table = dynamic_cast<const C_Feme_DBTabelle&>(element);
    // The offset is the number of the first row, counted from 1. With an offset of 13 the first
    // record is 12, and the selected row 2 is record 14.
    S_Records records{.first = table.options.rowNumberOffset - 1, .count = table.GetRowCount()};
    for (const int32_t row : table.GetSelection().GetRows())
        records.selected.push_back(records.first + row);
    for (int32_t column = 1; column < table.GetColumnCount(); ++column) {
        const C_Gui_TabHeaderInfo& entry = *table.GetHeader().GetEntry(column);
        // The tag holds the id of the column, so the number stays the same wherever the user has
        // moved it. Sorting and filters use this number less 1, not the position.
        const int32_t number = table.GetColumn(column)->GetTag() - element.GetId();
        records.order.push_back(number);
        records.widths.push_back(entry.GetWidth());
        if (entry.sortMarker != C_Gui_Table::kNotSorted)
            records.sorting = {number - 1, entry.sortMarker};
        // Only a header with filters has a second line, and its caption is what the user has
        // typed.
        if (entry.lines.size() > 1)
            records.filters.at(static_cast<size_t>(number - 1)) =
                platform::Utf8FromWide(entry.lines[1].caption.GetView());
    }
    return records.Text();
}

bool TablesAgree(const std::string& shown, const std::string& known)
{
    const S_Records seen = S_Records::From(shown), heard = S_Records::From(known);
    // The client tells widths and order only after a change. Until then the known order is empty
    // and any order is accepted.
    return AreWidthsKnown(seen.widths, heard.widths) && (heard.order.empty() || heard.order == seen.order) &&
           Seen(shown) == Seen(known);
}

constexpr S_Kind kColumn{
    .name = "column of records",
    .make = [](int32_t id, const std::string& value) -> Element {
        return DatabaseColumn(id, "Name", ColumnWidth(id, kWidth), S_Records::From(value).GetTexts()).HasOwnWidth();
    },
    .choose = [](Dice&, const std::string& ofTable) { return ofTable; },
    .set = [](const std::string& value) -> S_Change {
        const S_Records records = S_Records::From(value);
        const S_Change cells = DatabaseColumn::Cells(records.GetTexts());
        constexpr uint32_t kFilterAndHint = 0x40000;
        // A window of the same result needs only new cells; a new result also sets the group for
        // the filter and the hint.
        if (!records.isNew)
            return cells;
        // The two texts have to come before the cells, and the mask has to name their group as
        // well. The cells are copied into the lambda, which outlives this call.
        return {kFilterAndHint | cells.groups, [cells](C_Buffer& buffer) {
                    WriteText(buffer, "");
                    WriteText(buffer, "");
                    cells.fields(buffer);
                }};
    },
    .shown =
        [](const C_Client__Element& element) {
            const auto& column = dynamic_cast<const C_TableColumnElement&>(element);
            // Joins the cells in the same way as the function for the text below, so that both
            // results can be compared.
            Cells cells;
            for (int32_t row = 0; row < column.GetTable()->GetRowCount(); ++row)
                cells.push_back(platform::Utf8FromWide(
                    column.GetTable()->GetCellText(column.GetGridColumn()->GetIndex(), row).GetView()));
            return Join(cells);
        },
    .told = ToldPart,
    .attributes = 0,
    .isAnswered = true,
    .textOf =
        [](const std::string& value) { // only the texts are visible
            // The argument may already be the joined texts of a column, recognized by " no ",
            // which are returned as they are. Otherwise it is a whole value, of which only the
            // records count.
            return value.find(" no ") != value.npos || value.empty() ? value : Join(S_Records::From(value).GetTexts());
        },
    .canBeHidden = true,
};
constexpr S_Kind kColumns[kColumnCount] = {kColumn, kColumn};

// Only requests for records and clicks on a caption are listed, as these are the events for which
// records have to be sent again.
constexpr int32_t kAnswered[] = {COM_DBTab_FetchData, COM_TAB_HeaderClicked};

template <bool kHasFilters>
constexpr S_Kind kTable{
    .name = kHasFilters ? "database table with filters" : "database table",
    .height = 85,
    .make = [](int32_t id, const std::string& value) -> Element {
        // Only the total is used here. The records, the selection and the sorting follow when the
        // value is set, for which isSetAfterwards is given below.
        const S_Records records = S_Records::From(value);
        DatabaseTable table(id, records.total, kPage);
        table.Reports(DatabaseTable::kColumnWidths);
        return kHasFilters ? table.With(DatabaseTable::kFilters)
                           : table.With(DatabaseTable::kMovesColumns).SelectsSeveral();
    },
    .choose =
        [](Dice& dice, const std::string&) {
            // The totals lie around the limits: none, less than a page of 6, just above it,
            // exactly the 12 records that are sent at first, and far more than the client ever
            // gets at once.
            constexpr int32_t kTotals[] = {0, 1, 4, 7, 12, 30, 200, 100'000};
            S_Records records{.search = dice.UpTo(100), .total = dice.Pick(kTotals), .isNew = true};
            records.count = std::min(records.total, 2 * kPage);
            return records.Text();
        },
    .set =
        [](const std::string& value) {
            const S_Records records = S_Records::From(value);
            // Only a new result carries total, selection and sorting. An answer to a request just
            // moves the window, and the client keeps the rest.
            return records.isNew
                       ? DatabaseTable::Result(records.total, records.count, records.selected, records.sorting)
                       : DatabaseTable::Window(records.first, records.count);
        },
    .shown = ShownTable,
    .told = ToldTable,
    .holdsTyping = kHasFilters,
    .attributes = Element::kColouredFrame.attributes | DatabaseTable::kLines.attributes |
                  (kHasFilters ? DatabaseTable::kFilters.attributes : 0),
    .parts = kColumns,
    .isAnswered = true,
    .answeredCodes = kAnswered,
    .agree = TablesAgree,
    .handles = FindColumnBorders,
    .isSetAfterwards = true,
};

constexpr S_Kind kKinds[] = {kTable<false>, kTable<true>};

// Types a filter into the second line of the header.
std::string TypeFilter(Dice& dice, POINT point)
{
    constexpr S_Key kKeys[] = {{"Enter", VK_RETURN}, {"Tab", VK_TAB}, {"Escape", VK_ESCAPE}, {"Down", VK_DOWN}};
    // Two clicks at the same point, one right after the other, make the double click that the
    // description speaks of.
    hand::Click(point);
    hand::Click(point);
    hand::Type(dice.OneIn(2) ? u"ab" : u"7");
    // In some cases no key follows, so the next action meets a field in which something has been
    // typed but not finished.
    const std::string end = dice.OneIn(4) ? "goes on" : PressOneOf(dice, kKeys);
    return "double-clicks at " + std::to_string(point.x) + ", " + std::to_string(point.y) + ", types, and " + end;
}

// Scrolls far away, to records that the client does not have yet.
std::string Scroll(Dice& dice, std::span<const HWND> windows)
{
    constexpr std::pair<const char*, int> kKeys[] = {{"End", VK_END}, {"Home", VK_HOME}, {"Page down", VK_NEXT}};
    if (dice.OneIn(2))
        return ActOnTables(dice, windows);
    RECT rect{};
    GetWindowRect(dice.Pick(windows), &rect);
    // The point lies within the width of the two columns and at least 20 pixels below the top.
    // With the left at 100, the top at 50 and throws of 30 and 5, it is 130, 75.
    if (dice.OneIn(2))
        return TypeFilter(dice, {rect.left + dice.UpTo(2 * kWidth), rect.top + 20 + dice.UpTo(14)});
    const POINT point{(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    if (dice.OneIn(2)) {
        // Taking off 4 gives turns in both directions: a throw of 1 becomes -3 and a throw of 7
        // becomes 3. A throw of 4 turns nothing.
        const int notches = dice.UpTo(7) - 4;
        DisplayInput().OnMouseWheel(notches * WHEEL_DELTA, point);
        return "turns the wheel by " + std::to_string(notches);
    }
    const auto& [name, key] = dice.Pick(kKeys);
    // The click comes first because keys go to the window that has the focus.
    hand::Click(point);
    hand::Press(key);
    return "clicks at " + std::to_string(point.x) + ", " + std::to_string(point.y) + " and presses " + name;
}

} // namespace databases

const S_Cast kDatabases{.kinds = databases::kKinds, .act = databases::Scroll, .holdsButton = true};

} // namespace game
