// A table over many records, which asks the server only for those that it shows. The event COM_DBTab_FetchData has the
// first record, the one after the last, and a number that the answer must repeat.
//
//     DatabaseTable(kPeople, 1000000)
//     DatabaseColumn(kName, "Name", 180).In(kPeople)
//     update.Set(kPeople, DatabaseTable::Window(first, count)).Set(kName, DatabaseColumn::Cells(names));
#pragma once

#include "sample/elements/table.h"

namespace sample {

class DatabaseTable : public GridOf<DatabaseTable>
{
public:
    static constexpr Look<DatabaseTable> kRowLines{0x1000}, kLines{0x3000};
    static constexpr Look<DatabaseTable> kFilters{0x80000}; // the user can type filters into the header
    static constexpr Look<DatabaseTable> kMovesColumns{.exStyle = 0x1000};
    static constexpr Report<DatabaseTable> kColumnWidths{0x100};

    static constexpr S_EventFields kEvents[] = {{client::COM_DBTab_FetchData, "iib"},
                                                {client::COM_DBTab_SelectionChanged, "row:S", Happening::Selection},
                                                {client::COM_DBTab_WHEREClauseChanged, "column:i it", Happening::Value},
                                                {client::COM_TooltipTrigger, "iiiii"},
                                                {client::COM_TAB_DblClick, "column:i row:w", Happening::DoubleClick},
                                                {client::COM_TAB_RequestContextMenu, "column:k row:w"},
                                                {client::COM_TAB_HeaderClicked, "column:i ii", Happening::Click},
                                                {client::COM_TAB_UpdateCurrentCellRect, "iiiicii"},
                                                {client::COM_Msk_UpdatePosSize, "v", Happening::Widths},
                                                {client::COM_TableColumnMoved, "column:i B", Happening::Order}};

    DatabaseTable(int32_t id, int32_t records, int32_t pageSize = 50)
        : GridOf(id, client::COM_CreateDBTabelle)
        , mRecords(records)
        , mPageSize(pageSize)
    {
        Framed().With(kRowLines);
    }

    DatabaseTable& SelectsSeveral()
    {
        mSelectsSeveral = true;
        return *this;
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        Table(GetId(), 0).Selects({}, mSelectsSeveral).WriteOwnFields(buffer);
        WriteInt32s(buffer, {mPageSize, mRecords});
        WriteInt32s(buffer, {kNone, 0, kNone, 0}); // no sorting marks in the header
        WriteInt32s(buffer, {0, kNone});           // no selection, and no record to scroll to
        WriteText(buffer, "");
        WriteWindow(buffer, 0, kNewResult);
        buffer.WriteInt32(kNone);
    }

    // Says which records the cells in the same update belong to.
    static S_Change Window(int32_t first, int32_t count)
    {
        return {0x4040000,
                [first, count](C_Buffer& buffer) {
                    buffer.WriteInt32(count);
                    WriteWindow(buffer, first, kAnswer);
                },
                {.firstRecord = first}};
    }

    struct S_Order // the sorting mark in the header
    {
        int32_t column;
        int32_t direction; // 1 ascending, else descending
    };

    // The result of a new search: the number of records found, and how many of the first ones come in the same update.
    static S_Change Result(int32_t records, int32_t count, const std::vector<int32_t>& selected = {},
                           const S_Order& order = {kNone, 0})
    {
        return {0x4740000,
                [records, count, selected, order](C_Buffer& buffer) {
                    buffer.WriteInt32(count);
                    WriteOrder(buffer, order); // the order is written once for the base table and once for this kind
                    buffer.WriteInt32(records);
                    WriteOrder(buffer, order);
                    Selected(selected).fields(buffer);
                    WriteWindow(buffer, 0, kNewResult);
                },
                {.selection = selected, .firstRecord = 0}};
    }

    static S_Change Selected(std::vector<int32_t> records) // the table scrolls to the first one
    {
        return {0x400000,
                [records](C_Buffer& buffer) {
                    buffer.WriteInt32(static_cast<int32_t>(records.size()));
                    for (const int32_t record : records)
                        buffer.WriteInt32(record);
                    buffer.WriteInt32(records.empty() ? kNone : records.front());
                },
                {.selection = records}};
    }

    // The first record that the client needs, and the one after the last. The server answers with Window.
    struct S_Wanted
    {
        int32_t first;
        int32_t end;
    };
    static std::optional<S_Wanted> GetWanted(const S_Event& event)
    {
        if (event.code != client::COM_DBTab_FetchData)
            return {};
        return S_Wanted{static_cast<int32_t>(event.GetNumber(0)), static_cast<int32_t>(event.GetNumber(1))};
    }

    // Sets the mark in the header; the server must sort the records itself. Direction: 1 ascending, else descending.
    static S_Change Sorted(int32_t column, int32_t direction)
    {
        return {0x200000, [=](C_Buffer& buffer) { WriteOrder(buffer, {column, direction}); }};
    }

private:
    static constexpr int32_t kAnswer = 1, kNewResult = 2;
    static void WriteOrder(C_Buffer& buffer, const S_Order& order)
    {
        WriteInt32s(buffer, {order.column, order.direction, kNone, 0});
    }
    static void WriteWindow(C_Buffer& buffer, int32_t first, int32_t mode)
    {
        WriteInt32s(buffer, {first, 0});
        buffer.WriteInt16(mode);
    }

    int32_t mRecords;
    int32_t mPageSize;
    bool mSelectsSeveral = false;
};

class DatabaseColumn : public ColumnOf<DatabaseColumn>
{
public:
    DatabaseColumn(int32_t id, std::string_view caption, int32_t width, const std::vector<std::string>& texts = {})
        : ColumnOf(id, 1, caption, width, Cells(texts), 0, client::COM_CreateDBSpalte)
    {
    }
    // The bytes after the texts are one for each row: the table takes the number of rows from them.
    static S_Change Cells(const std::vector<std::string>& texts)
    {
        return {0xA00000, [texts](C_Buffer& buffer) {
                    WriteTexts(buffer, texts);
                    WriteAll(buffer, texts.size(), [&](size_t) { buffer.WriteInt8(0); });
                }};
    }
};

} // namespace sample
