// The columns of any table: how they look, and new values for them.
#include "tests/table_elements/any_table.h"
#include "tests/table_elements/any_values.h"

#include "base/records/archived_values.h"

namespace sample {

// What the server hears of a changed cell depends on the kind of its column.
template <int which> class AnyColumn : public ElementOf<AnyColumn<which>>
{
public:
    static constexpr bool kIsColumn = true;
    // The template argument is the index: MakeColumn takes 0 for texts and levels, 2 for checks
    // and 1 for the rest. With a wrong index, the event of a changed cell would be read by the
    // wrong layout.
    static constexpr const char* kValues[] = {"row:i t", "row:i d", "row:i value:c"};
    static constexpr S_EventFields kEvents[] = {{client::COM_CB_SelectionChanged, "row:i entry:i", Happening::Cell},
                                                {client::COM_TAB_ContentChanged, kValues[which], Happening::Cell}};

    AnyColumn(int32_t id, uint16_t type, Fields fields)
        : ElementOf<AnyColumn>(id, type)
        , mFields(std::move(fields))
    {
    }
    void WriteOwnFields(C_Buffer& buffer) const { mFields(buffer); }

private:
    Fields mFields;
};

// Decides which values and formats are written for a column. Levels comes only to the first column
// of a table with levels, and Mixed is the one that also sends a kind for each cell.
enum class Cells : int8_t { Texts, Numbers, Checks, Dates, Amounts, Mixed, Levels };

struct AnyTable::S_Kind
{
    int32_t number;
    Cells cells;
};
constexpr AnyTable::S_Kind AnyTable::kKinds[] = {
    {1, Cells::Texts},           {2, Cells::Checks},       {4, Cells::Numbers},       {8, Cells::Numbers},
    {16, Cells::Numbers},        {32, Cells::Mixed},       {257, Cells::Numbers},     {258, Cells::Texts},
    {260, Cells::Dates},         {264, Cells::Amounts},    {0x1001, Cells::Numbers},  {0x1002, Cells::Texts},
    {0x1004, Cells::Dates},      {0x1008, Cells::Amounts}, {0x1010, Cells::Texts},    {0x10001, Cells::Numbers},
    {0x10002, Cells::Texts},     {0x10004, Cells::Dates},  {0x10008, Cells::Amounts}, {0x10010, Cells::Texts},
    {0x1000004, Cells::Numbers}, {3, Cells::Texts} // no such kind
};

namespace {

// The bits say what follows, but not in which order: WriteColumnGroups sets that. kFilter and
// kTextsAgain come only in changes, not at the creation of a column.
enum ColumnGroup : uint32_t {
    kCaption = 0x10000,
    kCaptionPictures = 0x20000,
    kFilter = 0x40000,
    kEntries = 0x80000,
    kFormats = 0x100000,
    kMarks = 0x200000,
    kNumbers = 0x400000,
    kTexts = 0x800000,
    kPictures = 0x1000000,
    kLooks = 0x8000000,
    kTextsAgain = 0x10000000,
    kCheckPictures = 0x20000000,
    kCellKinds = 0x40000000,
};

// Most rows have the usual value.
template <class Usual, class Other> std::vector<Usual> Mostly(Dice& dice, int32_t rows, Usual usual, Other other)
{
    // About three rows in four keep the usual value. The cast lets other return a plain int for a
    // list of shorts, since the type of the list comes from usual.
    return ListOf(rows, [&] { return dice.OneIn(4) ? static_cast<Usual>(other()) : usual; });
}

void WriteCaption(C_Buffer& buffer, uint32_t groups, Dice& dice, Cells cells)
{
    if (groups & kCaption)
        WriteText(buffer, dice.OneIn(5) ? "" : "C" + AnyText(dice));
    if (groups & kCaptionPictures) {
        for (int i = 0; i < 3; ++i)
            buffer.WriteInt32(One(dice, {kNone, kNone, 2, 900}));
    }
    if (groups & kFilter) {
        WriteText(buffer, AnyText(dice));
        WriteText(buffer, AnyText(dice));
    }
    if (groups & kEntries)
        WriteText(buffer, cells == Cells::Texts ? "Tea\nCoffee\nMilk\nWater" : "1\n2\n15\n17");
}

void WriteFormats(C_Buffer& buffer, Dice& dice, Cells cells, int32_t rows)
{
    // For dates, kDay gives way in about one row of four to a draw between kDay and kMoment, so
    // about one row in eight has kMoment. Amounts keep kEuro throughout. Checks, levels and mixed
    // cells keep -1, as their other value equals the usual one.
    const int32_t usual = cells == Cells::Dates ? kDay : cells == Cells::Amounts ? kEuro : -1;
    WriteNumbers(buffer, Mostly(dice, rows, usual, [&] {
                     return cells == Cells::Dates     ? One(dice, {kDay, kMoment})
                            : cells == Cells::Texts   ? kSecret
                            : cells == Cells::Numbers ? One(dice, {kPieces, kTwoDigits})
                                                      : usual;
                 }));
}

// The first column of a table with levels has the level of each row in place of a picture.
void WritePictures(C_Buffer& buffer, Dice& dice, Cells cells, int32_t rows)
{
    int32_t depth = 0;
    WriteNumbers(buffer, ListOf(rows, [&] {
                     if (cells != Cells::Levels)
                         return One(dice, {0, 1, 2, 3, 900, 901});
                     // A row goes at most one level deeper than the row before, and not beyond 4.
                     // The first row can only get 1, after a row at 2 comes 1, 2 or 3, and after
                     // one at 4 comes 1 to 4. This is why depth lives outside the lambda.
                     depth = 1 + dice.UpTo(std::min<size_t>(static_cast<size_t>(depth) + 1, 4));
                     constexpr uint32_t kLevel = 0x1000, kOpen = 0x4000000, kAsks = 0x20000000, kEdits = 0x80000000;
                     // The level starts above the low twelve bits: an open row at level 3 becomes
                     // 0x3000 | 0x4000000 = 0x4003000. The bits are joined unsigned because kEdits
                     // is the highest of 32.
                     return static_cast<int32_t>(static_cast<uint32_t>(depth) * kLevel | Some(dice, {kOpen}, 2) |
                                                 Some(dice, {kAsks, kEdits}, 5));
                 }));
}

void WriteValues(C_Buffer& buffer, uint32_t groups, Dice& dice, Cells cells, int32_t rows)
{
    if (groups & kTexts)
        WriteTexts(buffer, ListOf(rows, [&] { return AnyText(dice); }));
    if (groups & kNumbers)
        WriteDoubles(buffer, ListOf(rows, [&]() -> double {
                         return cells == Cells::Dates    ? AnyDate(dice)
                                : cells == Cells::Levels ? One(dice, {0, 0, 2, 900})
                                                         : AnyNumber(dice);
                     }));
    if (groups & kMarks) {
        // A cell is plain, checked or neither, and may be locked or at the top besides: checked
        // and locked give the byte 0x81. kChecked and kNeither come from one draw, so they do not
        // meet in a cell.
        constexpr int32_t kLocked = 1, kAtTheTop = 2, kNeither = 0x40, kChecked = 0x80;
        WriteBytes(buffer, ListOf(rows, [&] {
                       return static_cast<int8_t>(One(dice, {0, 0, kChecked, kChecked, kNeither}) |
                                                  (dice.OneIn(6) ? kLocked : 0) | (dice.OneIn(20) ? kAtTheTop : 0));
                   }));
    }
}

void WriteLooks(C_Buffer& buffer, uint32_t groups, Dice& dice, int32_t rows)
{
    if (groups & kLooks) {
        WriteNumbers(buffer, Mostly(dice, rows, kNone, [&] { return AnyColour(dice); }));
        WriteNumbers(buffer, Mostly(dice, rows, kNone, [&] { return AnyColour(dice); }));
        WriteShorts(buffer, Mostly(dice, rows, int16_t{0}, [&] { return One(dice, {1, 2, 3}); }));
        WriteShorts(buffer, Mostly(dice, rows, int16_t{-1}, [&] { return One(dice, {kEnglish, kGerman}); }));
    }
    if (groups & kCheckPictures) {
        client::C_FLib__StyleSheet sheet;
        for (client::C_GrafikIDDifferenceArray* pictures : {&sheet.graphicsA, &sheet.graphicsB}) {
            for (int32_t i = 0; i < 3; ++i)
                pictures->SetAt(i, client::C_FLib__GrafikID(One(dice, {2, 3, 900})));
        }
        sheet.WriteNested(buffer);
    }
    if (groups & kCellKinds) // all send their values as numbers
        WriteNumbers(buffer, ListOf(rows, [&] { return One(dice, {257, 260, 264, 0x1001, 16}); }));
}

// Writes the groups of a column with new values for all rows.
void WriteColumnGroups(C_Buffer& buffer, uint32_t groups, Dice dice, Cells cells, int32_t rows)
{
    // The order is fixed: caption, formats, pictures, values, looks. Nothing is written between
    // the groups to part them, so a group out of place would shift what follows.
    WriteCaption(buffer, groups, dice, cells);
    if (groups & kFormats)
        WriteFormats(buffer, dice, cells, rows);
    if (groups & kPictures)
        WritePictures(buffer, dice, cells, rows);
    WriteValues(buffer, groups, dice, cells, rows);
    WriteLooks(buffer, groups, dice, rows);
}

constexpr uint32_t kAllOfColumn = kCaption | kFormats | kMarks | kNumbers | kTexts | kPictures;

void WriteNodeLook(C_Buffer& buffer, Dice& dice)
{
    buffer.WriteInt16(static_cast<int16_t>(One(dice, {-1, 1, 2})));
    buffer.WriteInt16(static_cast<int16_t>(One(dice, {-1, kGerman})));
    WriteInt32s(buffer, {AnyColour(dice), AnyColour(dice)});
}

void WriteNodeCell(C_Buffer& buffer, Dice& dice, Cells cells)
{
    constexpr int32_t kHasLook = 0x80, kTextCell = 1, kNumberCell = 5;
    // Node cells are written as texts or numbers only, so checks, dates and amounts go out as
    // doubles here too.
    const int32_t kind = cells == Cells::Texts ? kTextCell : kNumberCell;
    if (dice.OneIn(6)) {
        buffer.WriteInt8(0); // no cell
        return;
    }
    const bool hasLook = dice.OneIn(4);
    buffer.WriteInt8(static_cast<int8_t>(kind | (hasLook ? kHasLook : 0)));
    if (hasLook)
        WriteNodeLook(buffer, dice);
    WriteInt32s(buffer, {dice.OneIn(6), -1});
    if (kind == kTextCell)
        WriteText(buffer, AnyText(dice));
    else
        buffer.WriteDouble(AnyNumber(dice));
}

// Nodes have all that belongs to them, and the cells in all other columns.
void WriteNodes(C_Buffer& buffer, Dice& dice, const std::vector<Cells>& columns, int32_t depth, int32_t& key)
{
    enum : uint32_t {
        kText = 0x1,
        kImage = 0x2,
        kMark = 0x4,
        kState = 0x8,
        kCells = 0x10,
        kLook = 0x40,
        kLookup = 0x80
    };
    constexpr uint32_t kOpen = 0x4000000, kAsks = 0x20000000, kEdits = 0x80000000;
    // The top has 2 to 6 nodes, and a node at the first three depths has up to 3 children. From
    // depth 4 on the count is 0, which ends the recursion. That zero is written too, as a count
    // stands before each list of nodes.
    const int32_t count = depth == 0 ? 2 + dice.UpTo(5) : depth > 3 ? 0 : dice.UpTo(4);
    buffer.WriteInt32(count);
    for (int32_t i = 0; i < count; ++i) {
        // The flags must name just what is written below. The picture follows the mark there,
        // although its bit is the lower one.
        const uint32_t flags =
            kText | kState | kCells | Some(dice, {kImage, kMark, kLookup}, 2) | Some(dice, {kLook}, 4);
        // The key is shared by reference through the recursion, so the numbers run on from a node
        // to its children and stay unique in the tree, starting with 1.
        WriteInt32s(buffer, {++key, static_cast<int32_t>(flags)});
        if (flags & kLookup)
            buffer.WriteInt32(key);
        WriteText(buffer, AnyText(dice));
        if (flags & kMark)
            buffer.WriteInt32(One(dice, {0, 15, 16, 17, 18}));
        if (flags & kImage)
            buffer.WriteInt32(One(dice, {1, 4, 900}));
        buffer.WriteInt32(static_cast<int32_t>(Some(dice, {kOpen}, 2) | Some(dice, {kAsks, kEdits}, 5)));
        if (flags & kLook)
            WriteNodeLook(buffer, dice);
        for (const Cells cells : columns)
            WriteNodeCell(buffer, dice, cells);
        WriteNodes(buffer, dice, columns, depth + 1, key);
    }
}

} // namespace

Look<Element> AnyTable::AnyColumnLook(bool fitsContent)
{
    Look<Element> look{4, 0, 0}; // enabled, unless the next line takes that away
    // Replaces the whole value, so it must stand before the lines that add bits.
    if (mDice.OneIn(8))
        look.attributes = 0;
    look.attributes |= mDice.OneIn(10) ? 0u : 1u;         // shown
    look.attributes |= Some(mDice, {0x1000, 0x10000}, 2); // shares the width, can be sorted
    look.attributes |= Some(mDice, {0x20000, 0x100000, 0x200000, 0x400000, 0x800000, 0x4000000, 0x40000000}, 4);
    look.style = Some(mDice, {0x4000, 0x8000, 0x10000, 0x20000}, 3); // text and caption
    look.style |= Some(mDice, {0x8, 0x10, 0x2000, 0x40000, 0x100000, 0x400000, 0x4000000, 0x10000000, 0x20000000}, 5);
    look.style |= Some(mDice, {0x1000000, 0x8000000}, 10); // below the column before
    // MakeColumn uses the same fitsContent for the bounds, so that this flag and those numbers
    // agree.
    look.style |= fitsContent ? 0x2000000u : 0u;
    return look;
}

Element AnyTable::MakeColumn(int32_t id)
{
    static constexpr S_Kind kLevels{0x100002, Cells::Levels}, kNodes{0x100002, Cells::Texts};
    const bool isFirst = id == kFirstColumn;
    const S_Kind& kind = isFirst && mIsTree ? kNodes : isFirst && mIsLevels ? kLevels : mDice.Pick(kKinds);
    // The address is kept after the call, so a kind needs static storage, as kKinds, kLevels and
    // kNodes have.
    mShown[id] = &kind;
    const bool fitsContent = mDice.OneIn(6);
    const Dice dice(mDice.NextSeed());
    // The writer holds copies of the kind, the dice and the row count, and copies the dice again
    // in each call, so that it can repeat its draws. It also uses this, so the table must outlive
    // the column's writer.
    const auto fields = [=, this, rows = mRows](C_Buffer& buffer) {
        Dice own = dice;
        WriteInt32s(buffer, {0, 0, 0, 0, 0}); // the panel over the caption
        WriteInt32s(buffer, {own.OneIn(5) ? own.UpTo(3) : kNone, kind.number, own.UpTo(3)});
        WriteInt32s(buffer, {AnyColour(own), AnyColour(own), AnyColour(own), One(own, {0, 3, 7})});
        for (int i = 0; i < 4; ++i)
            buffer.WriteInt32(own.UpTo(9)); // margins
        uint32_t groups = kAllOfColumn | kEntries | Some(own, {kCaptionPictures, kLooks, kCheckPictures}, 3);
        if (kind.cells == Cells::Mixed)
            groups |= kCellKinds;
        buffer.WriteInt32(static_cast<int32_t>(groups));
        WriteColumnGroups(buffer, groups, own, kind.cells, rows);
        if (isFirst && mIsTree)
            WriteAllNodes(buffer, own);
    };
    // Packs two bounds into one number, 30 in the upper half and 50 to 149 in the lower: with 120
    // it is 30 * 65536 + 120 = 1966200. It goes to At in the place of a left position.
    const int32_t bounds = fitsContent ? 30 << 16 | (50 + mDice.UpTo(100)) : 0;
    const auto finish = [&](auto column) {
        column.At(bounds, 0, Pixels(One(mDice, {20, 50, 80, 80, 120, 300}), mDice), 0).In(kTable);
        column.Font(static_cast<uint16_t>(One(mDice, {1, 1, 2, 0xFFFF})));
        if (mDice.OneIn(4))
            column.Colours(AnyColour(mDice), AnyColour(mDice));
        Element element = column;
        return element.Without({~0u, ~0u, ~0u}).With(AnyColumnLook(fitsContent)).Reports({Some(mDice, {1, 4, 8}, 2)});
    };
    const uint16_t type = isFirst && mIsTree ? client::COM_CreateTreeColumn : client::COM_CreateSpalte;
    switch (kind.cells) {
    case Cells::Texts:
    case Cells::Levels: return finish(AnyColumn<0>(id, type, fields));
    case Cells::Checks: return finish(AnyColumn<2>(id, type, fields));
    default: return finish(AnyColumn<1>(id, type, fields));
    }
}

// The nodes have a cell for each other column.
void AnyTable::WriteAllNodes(C_Buffer& buffer, Dice& dice) const
{
    constexpr int32_t kState = 0x8, kOpen = 0x4000000;
    std::vector<Cells> columns;
    for (int32_t id = kFirstColumn + 1; id < kFirstColumn + kColumns; ++id) {
        // The map is read when the nodes are written, not when the first column is made. A column
        // still absent at that time counts as texts.
        const auto shown = mShown.find(id);
        columns.push_back(shown == mShown.end() ? Cells::Texts : shown->second->cells);
    }
    // The first number is how many cells WriteNodes writes for a node, so both must come from the
    // same list.
    WriteInt32s(buffer, {static_cast<int32_t>(columns.size()), 0, kState, kOpen});
    int32_t key = 0;
    WriteNodes(buffer, dice, columns, 0, key);
}

S_Change AnyTable::ChangeColumn(int32_t id)
{
    const S_Kind& kind = *mShown.at(id);
    const Dice dice(mDice.NextSeed());
    const uint32_t all[] = {kCaption, kCaptionPictures, kFilter, kEntries,    kFormats,       kMarks,    kNumbers,
                            kTexts,   kPictures,        kLooks,  kTextsAgain, kCheckPictures, kCellKinds};
    // Two draws from thirteen groups; if both hit the same one, the change has a single group. The
    // next lines take the cell kinds away from columns that are not mixed, which can leave no
    // group at all.
    uint32_t groups = mDice.Pick(all) | mDice.Pick(all);
    if (kind.cells != Cells::Mixed)
        groups &= ~kCellKinds;
    return {groups, [=, this, rows = mRows](C_Buffer& buffer) {
                WriteColumnGroups(buffer, groups, dice, kind.cells, rows);
                // WriteAllNodes moves its dice on, and the captured one is const, so it gets a
                // copy. Nodes come with any change of a tree's first column, whichever groups were
                // drawn.
                Dice nodes = dice;
                if (mIsTree && id == kFirstColumn)
                    WriteAllNodes(buffer, nodes);
            }};
}

} // namespace sample
