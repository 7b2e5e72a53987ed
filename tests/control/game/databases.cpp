// Tables over many records, of which the server sends those that somebody looks at. Table and columns have the same
// value: the number of the search, how many records it found, and which of them the client has; then those that are
// selected, and the filters that people typed into the header.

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

namespace {

constexpr int32_t kWidth = 60, kPage = 6, kColumnCount = 2;

struct S_Records
{
    int32_t search = 0, total = 0, first = 0, count = 0;
    bool isNew = false; // the result; else the client asked for this part of it
    std::vector<int32_t> selected{};
    std::vector<std::string> filters = std::vector<std::string>(kColumnCount);

    static S_Records From(const std::string& text)
    {
        S_Records records;
        std::istringstream words(text);
        size_t count = 0;
        words >> records.search >> records.total >> records.first >> records.count >> records.isNew >> count;
        records.selected.resize(count);
        for (int32_t& record : records.selected)
            words >> record;
        std::string rest;
        std::getline(words >> std::ws, rest);
        records.filters = Split(rest);
        return records;
    }
    std::string Text() const
    {
        std::ostringstream text;
        text << search << ' ' << total << ' ' << first << ' ' << count << ' ' << isNew << ' ' << selected.size();
        for (const int32_t record : selected)
            text << ' ' << record;
        text << ' ' << Join(filters);
        return text.str();
    }
    void Show(const DatabaseTable::S_Wanted& wanted)
    {
        first = std::clamp(wanted.first, 0, std::max(total - kPage, 0));
        count = std::min(wanted.end, total) - first;
        isNew = false;
    }
    Cells GetTexts() const
    {
        Cells texts;
        for (int32_t record = first; record < first + count; ++record)
            texts.push_back(std::to_string(search) + " no " + std::to_string(record));
        return texts;
    }
};

std::optional<std::string> ToldPart(const S_Event& event, const std::string& known)
{
    const auto wanted = DatabaseTable::GetWanted(event);
    S_Records records = S_Records::From(known);
    if (wanted)
        records.Show(*wanted);
    else if (event.code == COM_DBTab_WHEREClauseChanged)
        records.isNew = false; // new results come without filters
    else
        return {};
    return records.Text();
}

std::optional<std::string> ToldTable(const S_Event& event, const std::string& known)
{
    S_Records records = S_Records::From(known);
    switch (event.code) {
    case COM_DBTab_SelectionChanged: records.selected = event.GetSelected(); break;
    case COM_DBTab_WHEREClauseChanged:
        records.filters.at(static_cast<size_t>(event.GetNumber())) = event.GetText();
        records.isNew = false;
        break;
    default: return ToldPart(event, known);
    }
    return records.Text();
}

// What one sees of it.
std::string Seen(const std::string& value)
{
    S_Records records = S_Records::From(value);
    records.search = records.total = 0;
    records.isNew = false;
    std::erase_if(records.selected,
                  [&](int32_t record) { return record < records.first || record >= records.first + records.count; });
    return records.Text();
}

std::string ShownTable(const C_Client__Element& element)
{
    const auto& table = dynamic_cast<const C_Feme_DBTabelle&>(element);
    S_Records records{.first = table.options.rowNumberOffset - 1, .count = table.GetRowCount()};
    for (const int32_t row : table.GetSelectedRows())
        records.selected.push_back(records.first + row);
    for (int32_t column = 1; column < table.GetColumnCount(); ++column)
        if (const auto& lines = table.GetHeader().GetEntry(column)->lines; lines.size() > 1)
            records.filters.at(static_cast<size_t>(table.GetColumn(column)->GetTag() - element.GetId() - 1)) =
                platform::Utf8FromWide(lines[1].caption.GetView());
    return records.Text();
}

constexpr S_Kind kColumn{
    .name = "column of records",
    .make = [](int32_t id, const std::string& value) -> Element {
        return DatabaseColumn(id, "Name", kWidth, S_Records::From(value).GetTexts());
    },
    .choose = [](Dice&, const std::string& ofTable) { return ofTable; },
    .set = [](const std::string& value) -> S_Change {
        const S_Records records = S_Records::From(value);
        const S_Change cells = DatabaseColumn::Cells(records.GetTexts());
        constexpr uint32_t kFilterAndHint = 0x40000;
        if (!records.isNew)
            return cells;
        return {kFilterAndHint | cells.groups, [cells](C_Buffer& buffer) {
                    WriteText(buffer, "");
                    WriteText(buffer, "");
                    cells.fields(buffer);
                }};
    },
    .shown =
        [](const C_Client__Element& element) {
            const auto& column = dynamic_cast<const C_TableColumnElement&>(element);
            Cells cells;
            for (int32_t row = 0; row < column.GetTable()->GetRowCount(); ++row)
                cells.push_back(platform::Utf8FromWide(
                    column.GetTable()->GetCellText(column.GetGridColumn()->GetIndex(), row).GetView()));
            return Join(cells);
        },
    .told = ToldPart,
    .attributes = 0x1000,
    .isAnswered = true,
    .textOf =
        [](const std::string& value) { // what is shown has nothing else
            return value.find(" no ") != value.npos || value.empty() ? value : Join(S_Records::From(value).GetTexts());
        },
    .canBeHidden = true,
};
constexpr S_Kind kColumns[kColumnCount] = {kColumn, kColumn};

template <bool kHasFilters>
constexpr S_Kind kTable{
    .name = kHasFilters ? "database table with filters" : "database table",
    .height = 85,
    .make = [](int32_t id, const std::string& value) -> Element {
        const S_Records records = S_Records::From(value);
        DatabaseTable table(id, records.total, kPage);
        return kHasFilters ? table.With(DatabaseTable::kFilters) : table.With(DatabaseTable::kMovesColumns);
    },
    .choose =
        [](Dice& dice, const std::string&) {
            constexpr int32_t kTotals[] = {0, 1, 4, 7, 12, 30, 200, 100'000};
            S_Records records{.search = dice.UpTo(100), .total = dice.Pick(kTotals), .isNew = true};
            records.count = std::min(records.total, 2 * kPage);
            return records.Text();
        },
    .set =
        [](const std::string& value) {
            const S_Records records = S_Records::From(value);
            return records.isNew ? DatabaseTable::Result(records.total, records.count, records.selected)
                                 : DatabaseTable::Window(records.first, records.count);
        },
    .shown = ShownTable,
    .told = ToldTable,
    .holdsTyping = kHasFilters,
    .attributes = Element::kColouredFrame.attributes | DatabaseTable::kLines.attributes |
                  (kHasFilters ? DatabaseTable::kFilters.attributes : 0),
    .parts = kColumns,
    .isAnswered = true,
    .answeredCode = COM_DBTab_FetchData,
    .textOf = Seen,
};

constexpr S_Kind kKinds[] = {kTable<false>, kTable<true>};

// Far away, where the client has no records yet.
std::string Scroll(Dice& dice, std::span<const HWND> windows)
{
    constexpr std::pair<const char*, int> kKeys[] = {{"End", VK_END}, {"Home", VK_HOME}, {"Page down", VK_NEXT}};
    if (dice.OneIn(2))
        return ActOnTables(dice, windows);
    RECT rect{};
    GetWindowRect(dice.Pick(windows), &rect);
    const POINT point{(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    if (dice.OneIn(2)) {
        const int notches = dice.UpTo(7) - 4;
        DisplayInput().OnMouseWheel(notches * WHEEL_DELTA, point);
        return "turns the wheel by " + std::to_string(notches);
    }
    const auto& [name, key] = dice.Pick(kKeys);
    hand::Click(point);
    hand::Press(key);
    return "clicks at " + std::to_string(point.x) + ", " + std::to_string(point.y) + " and presses " + name;
}

} // namespace

const S_Cast kDatabases{.kinds = kKinds, .act = Scroll};

} // namespace game
