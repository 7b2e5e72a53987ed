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

// The looks of single rows and cells. For each row, first come the flags of its entries, then their values by kind.
void WriteStyles(C_Buffer& buffer, Dice dice, int32_t rows, int32_t firstColumn, int32_t columns, int32_t firstPanel)
{
    enum : uint32_t {
        kTextColour = 0x400000,
        kBackColour = 0x800000,
        kFont = 0x1000000,
        kFormat = 0x2000000,
        kTip = 0x4000000,
        kBorders = 0x8000000,
        kElements = 0x10000000,
        kBox = 0x40
    };
    constexpr int32_t kWholeRow = -1, kEnd = -2;
    constexpr uint32_t kReadOnly = 0x801, kAtTheTop = 0x1002, kDisabled = 0x100004, kHidden = 0x20000008,
                       kEmpty = 0x20000010, kOnlySaid = 0x20101800; // switches that are given, but off
    int32_t panel = firstPanel;
    if (const int32_t dropped = One(dice, {0, 0, -2, 1}); dropped == 1)
        WriteInt32s(buffer, {1, dice.UpTo(4)});
    else
        buffer.WriteInt32(dropped);
    for (int32_t row = 0; row < rows; ++row) {
        if (!dice.OneIn(3))
            continue;
        WriteInt32s(buffer, {row, dice.OneIn(6) ? One(dice, {0, 10, 40}) : -1}); // its height
        std::vector<uint32_t> entries;
        for (int32_t column = kWholeRow; column < columns; ++column) {
            if (!dice.OneIn(4))
                continue;
            uint32_t flags = Some(dice, {kTextColour, kBackColour, kFont, kFormat, kTip, kBorders}, 4);
            flags |= Some(dice, {kReadOnly, kDisabled, kHidden, kEmpty, kOnlySaid}, 8) | Some(dice, {kAtTheTop}, 30);
            if (column == kWholeRow)
                flags |= Some(dice, {kBox}, 2);
            else if (panel < firstPanel + 4 && dice.OneIn(6))
                flags |= kElements;
            entries.push_back(flags);
            WriteInt32s(buffer, {column == kWholeRow ? kWholeRow : firstColumn + column, static_cast<int32_t>(flags)});
        }
        buffer.WriteInt32(kEnd);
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
            for (int side = 0; side < 4; ++side)
                buffer.WriteInt32(One(dice, {-1, 0x10000FF, 0x2008000, 0x3FF0000, static_cast<int32_t>(0xFD010010)}));
        });
        forAll(kElements, [&] {
            WriteInt32s(buffer, {panel, One(dice, {panel, panel + 1, kNone})});
            panel += 2;
        });
        forAll(kBox, [&] { WriteInt32s(buffer, {AnyColour(dice), dice.UpTo(4), AnyColour(dice), dice.UpTo(6)}); });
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

Commands AnyTable::Start()
{
    const Dice dice(mDice.NextSeed());
    Dice chooser(mDice.NextSeed());
    const std::vector<int32_t> selected = SomeRows(chooser, mRows);
    const auto fields = [=, rows = mRows](C_Buffer& buffer) {
        Dice own = dice;
        const auto colours = [&](int count) {
            for (int i = 0; i < count; ++i)
                buffer.WriteInt32(AnyColour(own));
        };
        colours(6);
        buffer.WriteInt32(own.UpTo(2));
        colours(4);
        WriteInt32s(buffer, {One(own, {-1, 8, 30}), 0, One(own, {kNone, 4}), One(own, {kNone, 2})});
        colours(1);
        for (int i = 0; i < 4; ++i)
            buffer.WriteInt8(static_cast<int8_t>(One(own, {0, 1, 4, 8}))); // margins
        WriteInt32s(buffer, {One(own, {-1, 0, 6}), 0, rows});
        buffer.WriteBoolByte(own.OneIn(2)); // several rows can be selected
        WriteNumbers(buffer, selected);
        WriteInt32s(buffer, {own.OneIn(2) ? own.UpTo(4) : kNone, own.UpTo(3), own.OneIn(4) ? 2 : kNone, own.UpTo(3)});
        WriteStyles(buffer, own, rows, kFirstColumn, kColumns, kFirstPanel);
        buffer.WriteInt16(static_cast<int16_t>(One(own, {-1, 2})));
        buffer.WriteInt16(static_cast<int16_t>(One(own, {-1, 2})));
        WriteInt32s(buffer, {kColourNotGiven, 0});
    };
    const uint16_t type = mIsTree     ? client::COM_CreateTreeTree
                          : mIsLevels ? client::COM_CreateTableTree
                                      : client::COM_CreateTabelle;
    Element grid = AnyGrid(kTable, type, fields, selected).At(5, 5, 640, 330);
    // Leaving a cell (1) is not reported: while the client waits for that answer, it depends on the time what it does.
    grid.Without({~0u, ~0u, ~0u})
        .With(AnyTableLook())
        .Reports({Some(mDice, {2, 4, 8, 0x100, 0x200, 0x400, 0x80000}, 2)});
    if (mDice.OneIn(3))
        grid.Colours(AnyColour(mDice), AnyColour(mDice), AnyColour(mDice));
    Form form = Form(kForm, "Any table").Size(660, 380);
    form.Add(grid).Add(MaskEdit(kField, "Field").At(5, 345, 120, 21));
    for (int32_t i = 0; i < kColumns; ++i)
        if (i < 2 || !mDice.OneIn(3))
            form.Add(MakeColumn(kFirstColumn + i));
    for (int32_t i = 0; i < kPanels; ++i) {
        const int32_t id = kFirstPanel + i;
        if (i % 2)
            form.Add(MaskEdit(id, "In " + std::to_string(i)).In(kTable).At(0, 0, 60, 10 + mDice.UpTo(40)));
        else
            form.Add(Panel(id)
                         .In(i == 4 ? kFirstColumn + mDice.UpTo(2) : kTable)
                         .At(0, 0, 80, 20 + mDice.UpTo(30))
                         .Colours(0, 0xC0FFC0));
    }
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
    const int32_t row = mDice.UpTo(static_cast<size_t>(mRows) + 1);
    switch (mDice.UpTo(8)) {
    case 0: return {0x10000, [on = mDice.OneIn(2)](C_Buffer& buffer) { buffer.WriteBoolByte(on); }};
    case 1: return Table::Selected(SomeRows(mDice, mRows));
    case 2: return Table::Sorted(mDice.UpTo(4), mDice.UpTo(3));
    case 3:
    case 4:
        return {0x8000000, [dice, rows = mRows](C_Buffer& buffer) {
                    WriteStyles(buffer, dice, rows, kFirstColumn, kColumns, kFirstPanel);
                }};
    case 5:
        return {0x10000000, [dice](C_Buffer& buffer) {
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
    const auto anyColumn = [this] { return std::next(mShown.begin(), mDice.UpTo(mShown.size()))->first; };
    const auto numbers = [](uint32_t group, std::vector<int32_t> values) {
        return S_Change{group, [values](C_Buffer& buffer) {
                            for (const int32_t value : values)
                                buffer.WriteInt32(value);
                        }};
    };
    Update update(kForm);
    const int32_t id = anyColumn();
    const bool isNodes = mIsTree && id == kFirstColumn; // its changes must end with all nodes
    switch (mDice.UpTo(15)) {
    case 0: return update.Attributes(kTable, AnyTableLook());
    case 1: {
        const Look<Element> look = AnyTableLook();
        return update.Set(kTable,
                          numbers(0x20, {static_cast<int32_t>(look.style), static_cast<int32_t>(look.exStyle)}));
    }
    case 2:
        mRows = One(mDice, {0, 2, 5, 12, 30});
        update.Set(kTable, Table::Rows(mRows));
        for (const auto& [column, kind] : mShown)
            update.Set(column, ChangeColumn(column));
        return update;
    case 3: {
        const Look<Element> look = AnyTableLook();
        return update.Attributes(kTable, {look.attributes & ~4u});
    }
    case 4: {
        std::vector<int32_t> order;
        for (const auto& [column, kind] : mShown)
            order.insert(order.begin() + mDice.UpTo(order.size() + 1), column);
        return update.Set(kTable, Table::Order(order));
    }
    case 5: return isNodes ? update : update.Attributes(id, AnyColumnLook(false));
    case 6: return isNodes ? update : update.Place(id, 0, 0, 20 + mDice.UpTo(150), 0);
    case 7: return isNodes ? update : update.Colours(id, AnyColour(mDice), AnyColour(mDice));
    case 8:
        return isNodes
                   ? update
                   : update.Set(id, Command(mDice,
                                            {{13, {AnyColour(mDice)}}, {14, {AnyColour(mDice)}}, {16, {mDice.UpTo(3)}}},
                                            {166}));
    case 9:
        if (id == kFirstColumn)
            return update;
        mShown.erase(id);
        return update.Remove(id);
    case 10:
        for (int32_t missing = kFirstColumn; missing < kFirstColumn + kColumns; ++missing) {
            if (!mShown.contains(missing))
                return update.Add(MakeColumn(missing));
        }
        return update;
    case 11:
    case 12: return update.Set(id, ChangeColumn(id));
    default: return update.Set(kTable, ChangeTable());
    }
}

} // namespace sample
