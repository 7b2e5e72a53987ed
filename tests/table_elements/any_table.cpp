/*
 * Builds a random form with a table, its columns and the elements in its cells, and then random
 * updates of it. Start gives the whole form; after that, each call of ChangeSomething draws one
 * change through ChangeColumns or ChangeWholeTable. All throws go back to mDice, so one throw more
 * or less shifts what follows for a seed. The functions that write into a buffer carry their own
 * copies of dice and rows, so that later changes of mDice and mRows do not reach them. mShown must
 * hold a column before a change can be drawn.
 */
#include "tests/table_elements/any_table.h"

#include "tests/table_elements/any_values.h"

namespace sample {

// A table that reads its fields as all kinds of tables do.
class AnyGrid : public ElementOf<AnyGrid>
{
public:
    static constexpr EventFields kEvents = Table::kEvents;

    AnyGrid(int32_t id, uint16_t type, Fields fields, std::vector<int32_t> selected)
        : ElementOf(id, type)
        , mFields(std::move(fields))
        , mSelected(std::move(selected))
    {
    }
    void WriteOwnFields(C_Buffer& buffer) const { mFields(buffer); }
    S_Shared GetShared() const { return {.selection = mSelected}; }

private:
    Fields mFields;
    std::vector<int32_t> mSelected;
};

namespace {

// Each bit announces a value that WriteStyleValues writes later; a bit without its value would
// shift all that follows in the buffer. The values come in the order of the calls there, not of
// the bits: kBox is the lowest bit but comes last.
enum StyleFlag : uint32_t {
    kTextColour = 0x400000,
    kBackColour = 0x800000,
    kFont = 0x1000000,
    kFormat = 0x2000000,
    kTip = 0x4000000,
    kBorders = 0x8000000,
    kElements = 0x10000000,
    kBox = 0x40
};

// What the style of a row or a cell sets.
uint32_t AnyStyleFlags(Dice& dice, bool isWholeRow, bool canHaveElements)
{
    // None of these bits is in StyleFlag, so no value follows for them.
    constexpr uint32_t kReadOnly = 0x801, kAtTheTop = 0x1002, kDisabled = 0x100004, kHidden = 0x20000008,
                       kEmpty = 0x20000010, kOnlySaid = 0x20101800; // switches that are given, but off
    uint32_t flags = Some(dice, {kTextColour, kBackColour, kFont, kFormat, kTip, kBorders}, 4);
    flags |= Some(dice, {kReadOnly, kDisabled, kHidden, kEmpty, kOnlySaid}, 8) | Some(dice, {kAtTheTop}, 30);
    if (isWholeRow)
        flags |= Some(dice, {kBox}, 2);
    else if (canHaveElements && dice.OneIn(6))
        flags |= kElements;
    return flags;
}

// One kind of value after the other, for all entries of a row that have it. Elements in cells are numbered from panel.
void WriteStyleValues(C_Buffer& buffer, Dice& dice, const std::vector<uint32_t>& entries, int32_t& panel)
{
    // Goes through the whole row once for each kind. If the first entry has a colour and a font
    // and the second only a colour, this gives colour, colour, font. Values are thrown while they
    // are written, so the order of the calls below settles both the layout and the throws.
    const auto forAll = [&](uint32_t flag, auto write) {
        for (const uint32_t flags : entries) {
            if (flags & flag)
                write();
        }
    };
    forAll(kTextColour, [&] { buffer.WriteInt32(AnyColour(dice)); });
    forAll(kBackColour, [&] { buffer.WriteInt32(AnyColour(dice)); });
    forAll(kFont, [&] { buffer.WriteInt16(static_cast<int16_t>(One(dice, {1, 2, 3}))); });
    forAll(kFormat, [&] { buffer.WriteInt16(static_cast<int16_t>(One(dice, {kEnglish, kGerman}))); });
    forAll(kTip, [&] { WriteText(buffer, "Tip " + AnyText(dice)); });
    forAll(kBorders, [&] {
        // One number for each side. The last needs its cast, since 0xFD010010 does not fit into
        // int32_t and a braced list accepts no narrowing.
        for (int side = 0; side < 4; ++side)
            buffer.WriteInt32(One(dice, {-1, 0x10000FF, 0x2008000, 0x3FF0000, static_cast<int32_t>(0xFD010010)}));
    });
    forAll(kElements, [&] {
        // Uses up two ids per cell, so that none comes up in two cells: first 210 with 210, 211 or
        // kNone, then 212 with 212, 213 or kNone.
        WriteInt32s(buffer, {panel, One(dice, {panel, panel + 1, kNone})});
        panel += 2;
    });
    forAll(kBox, [&] { WriteInt32s(buffer, {AnyColour(dice), dice.UpTo(4), AnyColour(dice), dice.UpTo(6)}); });
}

// The looks of single rows and cells, some with elements in them unless firstPanel is kNone. For each row, first come
// the flags of its entries, then their values by kind.
void WriteStyles(C_Buffer& buffer, Dice dice, int32_t rows, int32_t firstColumn, int32_t columns, int32_t firstPanel)
{
    // kEnd closes the entries of a row as well as the list of rows. Rows count from 0 and
    // kWholeRow is -1, so -2 cannot be taken for either.
    constexpr int32_t kWholeRow = -1, kEnd = -2, kAll = -2;
    int32_t panel = firstPanel;
    // Only 1 is followed by another number. Elements are put into cells only after kAll, because a
    // style that stays could still hold the same element in another cell.
    const int32_t dropped = One(dice, {0, kAll, kAll, 1}); // styles of before that end
    buffer.WriteInt32(dropped);
    if (dropped == 1)
        buffer.WriteInt32(dice.UpTo(4));
    for (int32_t row = 0; row < rows; ++row) {
        if (!dice.OneIn(3))
            continue;
        WriteInt32s(buffer, {row, dice.OneIn(6) ? One(dice, {0, 10, 40}) : -1}); // its height
        std::vector<uint32_t> entries;
        for (int32_t column = kWholeRow; column < columns; ++column) {
            if (!dice.OneIn(4))
                continue;
            // An element stands in one cell only.
            const bool canHaveElements = dropped == kAll && firstPanel != kNone && panel < firstPanel + 4;
            // Kept as well as written, since WriteStyleValues needs the flags again after kEnd.
            entries.push_back(AnyStyleFlags(dice, column == kWholeRow, canHaveElements));
            WriteInt32s(buffer,
                        {column == kWholeRow ? kWholeRow : firstColumn + column, static_cast<int32_t>(entries.back())});
        }
        buffer.WriteInt32(kEnd);
        WriteStyleValues(buffer, dice, entries, panel);
    }
    buffer.WriteInt32(kEnd);
    if (dice.OneIn(3))
        WriteNumbers(buffer, ListOf(rows, [&] { return dice.OneIn(5) ? 1 : 0; })); // hidden rows
    else
        buffer.WriteBoolByte(false);
}

std::vector<int32_t> SomeRows(Dice& dice, int32_t rows)
{
    std::vector<int32_t> chosen;
    for (int32_t row = 0; row < rows; ++row) {
        if (dice.OneIn(6))
            chosen.push_back(row);
    }
    return chosen;
}

} // namespace

Look<Element> AnyTable::AnyTableLook()
{
    Look<Element> look{5, 0, 0};
    look.attributes |= Some(mDice, {0x1000, 0x2000, 0x4000, 0x20000, 0x40000, 0x4000000}, 2);
    look.attributes |= Some(mDice, {0x8, 0x8000}, 6) | One(mDice, {0, 0x10, 0x800});
    look.style = Some(mDice, {0x20000, 0x100000, 0x400000, 0x800000, 0x1000000}, 3) | One(mDice, {0, 0x2000, 0x4000});
    look.exStyle = Some(mDice, {0x1000, 0x2000, 0x4000, 0x8000, 0x40000}, 2);
    return look;
}

// The own fields of the table's record.
void AnyTable::WriteTable(C_Buffer& buffer, Dice dice, int32_t rows, const std::vector<int32_t>& selected) const
{
    const auto colours = [&](int count) {
        for (int i = 0; i < count; ++i)
            buffer.WriteInt32(AnyColour(dice));
    };
    // From here on, the order and the width of the writes are the layout of the record. One field
    // more or less shifts all that follow.
    colours(6);
    buffer.WriteInt32(dice.UpTo(2));
    colours(4);
    WriteInt32s(buffer, {One(dice, {-1, 8, 30}), 0, One(dice, {kNone, 4}), One(dice, {kNone, 2})});
    colours(1);
    for (int i = 0; i < 4; ++i)
        buffer.WriteInt8(static_cast<int8_t>(One(dice, {0, 1, 4, 8}))); // margins
    WriteInt32s(buffer, {One(dice, {-1, 0, 6}), 0, rows});
    buffer.WriteBoolByte(dice.OneIn(2)); // several rows can be selected
    WriteNumbers(buffer, selected);
    WriteInt32s(buffer, {dice.OneIn(2) ? dice.UpTo(4) : kNone, dice.UpTo(3), dice.OneIn(4) ? 2 : kNone, dice.UpTo(3)});
    // WriteStyles gets a copy of the dice, so the fields after it are the same however many styles
    // it writes.
    WriteStyles(buffer, dice, rows, kFirstColumn, kColumns, hasElements ? kFirstPanel : kNone);
    buffer.WriteInt16(static_cast<int16_t>(One(dice, {-1, 2})));
    buffer.WriteInt16(static_cast<int16_t>(One(dice, {-1, 2})));
    WriteInt32s(buffer, {kColourNotGiven, 0});
}

Element AnyTable::MakeTable()
{
    // One seed for the fields and one for the selection. However much these throw, mDice has moved
    // on by two seeds only.
    const Dice dice(mDice.NextSeed());
    Dice chooser(mDice.NextSeed());
    const std::vector<int32_t> selected = SomeRows(chooser, mRows);
    // Copies the rows because mRows can change before this runs. It also holds this, so the
    // AnyTable must live as long as the function, and hasElements is read only when the fields are
    // written.
    const auto fields = [=, this, rows = mRows](C_Buffer& buffer) { WriteTable(buffer, dice, rows, selected); };
    const uint16_t type = mIsTree     ? client::COM_CreateTreeTree
                          : mIsLevels ? client::COM_CreateTableTree
                                      : client::COM_CreateTabelle;
    const int width = Pixels(640, mDice), height = Pixels(330, mDice);
    Element table = AnyGrid(kTable, type, fields, selected).At(5, 5, width, height);
    // Leaving a cell (1) is not always reported: if a server on another thread must answer that, it depends on the time
    // what the client does meanwhile.
    table.Without({~0u, ~0u, ~0u})
        .With(AnyTableLook())
        .Reports({Some(mDice, {2, 4, 8, 0x100, 0x200, 0x400, 0x80000}, 2)});
    // One throw for each of the 32 bits; after 0x80000000 the shift gives 0, which ends the loop.
    // Without reportsAll nothing is thrown.
    for (uint32_t event = 1; reportsAll && event; event <<= 1)
        table.Reports({mDice.OneIn(2) ? event : 0});
    if (mDice.OneIn(3))
        table.Colours(AnyColour(mDice), AnyColour(mDice), AnyColour(mDice));
    return table;
}

// Elements that styles put into cells, or that stand over a caption.
Element AnyTable::MakePanel(int32_t number)
{
    const int32_t id = kFirstPanel + number;
    // Numbers 1, 3 and 5 are fields and the even ones panels, so a pair of ids from
    // WriteStyleValues, such as 210 and 211, is a panel and a field.
    if (number % 2)
        return MaskEdit(id, "In " + std::to_string(number)).In(kTable).At(0, 0, 60, 10 + mDice.UpTo(40));
    // Number 4 lies in column 220 or 221, the two that Start always adds.
    return Panel(id)
        .In(number == 4 ? kFirstColumn + mDice.UpTo(2) : kTable)
        .At(0, 0, 80, 20 + mDice.UpTo(30))
        .Colours(0, 0xC0FFC0);
}

Commands AnyTable::Start()
{
    Form form = Form(kForm, "Any table").Size(660, 380);
    form.Add(MakeTable()).Add(MaskEdit(kField, "Field").At(5, 345, 120, 21));
    for (int32_t i = 0; i < kColumns; ++i)
        if (i < 2 || !mDice.OneIn(3))
            form.Add(MakeColumn(kFirstColumn + i));
    for (int32_t i = 0; i < kPanels; ++i)
        form.Add(MakePanel(i));
    Commands commands;
    commands.Fonts({"Arial 8", "Arial 12", "Arial 6"})
        .Formats({{kPieces, format::kWhole},
                  {kDay, format::kDate},
                  {kEuro, format::kCurrency},
                  {kTwoDigits, format::kTwoDigits},
                  {kSecret, format::kPassword},
                  {kMoment, "1dd.MM.yy HH:mm"}})
        .Image(kPicture, "box", DrawOutlinedBox(0x3080C0, 16, 16))
        .Image(kWidePicture, "wide box", DrawOutlinedBox(0xC08030, 30, 12));
    return commands.Show(form);
}

// --- Changes --------------------------------------------------------------------------------------------------------

S_Change AnyTable::ChangeTable()
{
    const Dice dice(mDice.NextSeed());
    // Can be one past the last row. The 1 added also avoids UpTo(0) in a table without rows.
    const int32_t row = mDice.UpTo(static_cast<size_t>(mRows) + 1);
    switch (mDice.UpTo(8)) {
    case 0: return {0x10000, [on = mDice.OneIn(2)](C_Buffer& buffer) { buffer.WriteBoolByte(on); }};
    case 1: return Table::Selected(SomeRows(mDice, mRows));
    case 2: return Table::Sorted(mDice.UpTo(4), mDice.UpTo(3));
    case 3:
    case 4:
        return {0x8000000, [dice, rows = mRows, panels = hasElements ? kFirstPanel : kNone](C_Buffer& buffer) {
                    WriteStyles(buffer, dice, rows, kFirstColumn, kColumns, panels);
                }};
    case 5:
        return {0x10000000, [dice](C_Buffer& buffer) {
                    // The captured dice are const and the function can run again, so it throws a
                    // copy that starts afresh each time.
                    Dice own = dice;
                    buffer.WriteInt16(static_cast<int16_t>(One(own, {-1, 2})));
                    buffer.WriteInt16(static_cast<int16_t>(One(own, {-1, 3})));
                }};
    case 6:
        return {0x40000000, [dice](C_Buffer& buffer) {
                    Dice own = dice;
                    WriteInt32s(buffer, {One(own, {0, 0xFFFFFF, 0x40})});
                    for (int i = 0; i < 10; ++i)
                        buffer.WriteInt32(AnyColour(own));
                    buffer.WriteInt32(0);
                }};
    default:
        return Command(mDice,
                       {{13, {AnyColour(mDice)}},
                        {14, {AnyColour(mDice)}},
                        {25, {mDice.UpTo(6), row}},
                        {64, {AnyColour(mDice)}},
                        {74, {AnyColour(mDice)}},
                        {113, {One(mDice, {-1, 0, 40, 500}), One(mDice, {-1, 0, 30, 200})}},
                        {209, {AnyColour(mDice)}}},
                       {13, 14, 118, 119, 161});
    }
}

Update AnyTable::ChangeSomething()
{
    const int32_t column = std::next(mShown.begin(), mDice.UpTo(mShown.size()))->first;
    const int what = mDice.UpTo(15);
    // 5 to 12 become 0 to 7 for ChangeColumns. The others keep their number: 0 to 4 have cases in
    // ChangeWholeTable, while 13 and 14 fall to its default and so to ChangeTable.
    const bool isOfColumns = what >= 5 && what < 13;
    return isOfColumns ? ChangeColumns(column, what - 5) : ChangeWholeTable(what);
}

Update AnyTable::ChangeWholeTable(int what)
{
    Update update(kForm);
    switch (what) {
    case 0: return update.Attributes(kTable, AnyTableLook());
    case 1: {
        const Look<Element> look = AnyTableLook();
        return update.Set(kTable, {0x20, [look](C_Buffer& buffer) {
                                       buffer.WriteInt32(static_cast<int32_t>(look.style));
                                       buffer.WriteInt32(static_cast<int32_t>(look.exStyle));
                                   }});
    }
    case 2:
        // Set first, because Table::Rows below and later SomeRows and WriteStyles go by it.
        mRows = One(mDice, {0, 2, 5, 12, 30});
        update.Set(kTable, Table::Rows(mRows));
        for (const auto& [column, kind] : mShown)
            update.Set(column, ChangeColumn(column));
        return update;
    case 3: return update.Attributes(kTable, {AnyTableLook().attributes & ~4u}); // disabled
    case 4: {
        // Puts each shown column at a random place among those before it, the end included, so
        // that the list has every one exactly once: 221 can go before or after 220.
        std::vector<int32_t> order;
        for (const auto& [column, kind] : mShown)
            order.insert(order.begin() + mDice.UpTo(order.size() + 1), column);
        return update.Set(kTable, Table::Order(order));
    }
    default: return update.Set(kTable, ChangeTable());
    }
}

// Changes this column, or which ones there are.
Update AnyTable::ChangeColumns(int32_t id, int what)
{
    Update update(kForm);
    if (mIsTree && id == kFirstColumn && what < 4) // its changes must end with all nodes
        return update;
    switch (what) {
    case 0: return update.Attributes(id, AnyColumnLook(false));
    case 1: return update.Place(id, 0, 0, Pixels(20 + mDice.UpTo(150)), 0);
    case 2: return update.Colours(id, AnyColour(mDice), AnyColour(mDice));
    case 3: {
        const int32_t rows = AnyColour(mDice), columns = AnyColour(mDice); // of the lines
        return update.Set(id, Command(mDice, {{13, {rows}}, {14, {columns}}, {16, {mDice.UpTo(3)}}}, {166}));
    }
    case 4:
        // The first column stays, so that mShown is not emptied here and ChangeSomething can still
        // pick one.
        if (id == kFirstColumn)
            return update;
        mShown.erase(id);
        return update.Remove(id);
    // Adds the missing column with the lowest id. If all nine are there, the update stays empty.
    case 5:
        for (int32_t missing = kFirstColumn; missing < kFirstColumn + kColumns; ++missing) {
            if (!mShown.contains(missing))
                return update.Add(MakeColumn(missing));
        }
        return update;
    default: return update.Set(id, ChangeColumn(id));
    }
}

} // namespace sample
