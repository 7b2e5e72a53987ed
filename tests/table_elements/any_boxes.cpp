// Configuration boxes with any columns, options and looks, open and folded, while the server changes them and a user
// chooses in them.
#include "tests/any_fields.h"
#include "tests/any_visit.h"
#include "tests/table_elements/any_values.h"

#include "sample/elements/configuration_box.h"
#include "sample/formats.h"

#include <gtest/gtest.h>

#include <map>

namespace any_boxes {

using namespace sample;

// Decides which lists WriteValues sends for a column. None sends no bytes at all, Numbers and
// Dates both travel as doubles, Marks as the texts "1" and "0", and Pictures as whole numbers.
enum class Values : int8_t { None, Texts, Marks, Numbers, Dates, Pictures };

struct S_Kind
{
    int32_t number;
    Values values;
};
// MakeBox gives these kinds to the first and second column of a box, and Answer looks for the
// marks in the second. Next may later put another kind in either place.
constexpr S_Kind kSymbols{10, Values::Pictures}, kChoices{13, Values::Marks};
constexpr S_Kind kKinds[] = {{1, Values::Marks},    {2, Values::None},   {3, Values::Numbers}, {4, Values::None},
                             {5, Values::Numbers},  {6, Values::Dates},  {7, Values::Texts},   {8, Values::Texts},
                             {9, Values::Numbers},  {11, Values::Texts}, {12, Values::Texts},  {14, Values::Numbers},
                             {17, Values::Numbers}, {11, Values::Texts}, {99, Values::None}};

// The groups of fields that a column has in updates. At its creation, all of them come.
enum ColumnGroup : uint32_t {
    kTitle = 0x10000,
    kValues = 0x20000,
    kEmptyText = 0x100000,
    kPinnedRow = 0x400000,
    kLimits = 0x800000,
    kAllOfColumn = kTitle | kValues | kEmptyText | kPinnedRow | kLimits
};

// The order is values, then formats, then, for doubles, texts. The draws from chance follow the
// steps, so moving one changes the bytes of the rest.
void WriteValues(C_Buffer& buffer, Chance& chance, Values values, int32_t rows)
{
    if (values == Values::None)
        return;
    const bool areNumbers = values == Values::Numbers || values == Values::Dates;
    if (values == Values::Pictures)
        WriteNumbers(buffer, ListOf(rows, [&] { return chance.One({0, 2, 4, 7}); }));
    else if (values == Values::Marks)
        WriteTexts(buffer, ListOf(rows, [&] { return std::string(chance.OneIn(3) ? "1" : "0"); }));
    else if (values == Values::Texts)
        WriteTexts(buffer, ListOf(rows, [&] { return AnyText(chance); }));
    else {
        WriteDoubles(buffer,
                     ListOf(rows, [&] { return values == Values::Dates ? AnyDate(chance) : AnyNumber(chance); }));
        buffer.WriteInt16(0);
    }
    // One format is drawn for the whole column and repeated for its rows. In about one case of
    // four, the list of formats stays empty.
    const int32_t format = values == Values::Dates ? kDay : chance.One({kPieces, kEuro, kTwoDigits});
    WriteNumbers(buffer, ListOf(chance.OneIn(4) ? 0 : rows, [&] { return format; }));
    if (areNumbers) // texts that stand in place of some numbers
        WriteTexts(buffer, ListOf(chance.OneIn(3) ? rows : 0, [&] { return AnyText(chance); }));
}

// The chance comes by value, so the caller's own sequence does not move on. The groups go out in
// the order of these steps and not by their bits: the values come last, although kValues is a
// lower bit than three of the others.
void WriteColumnGroups(C_Buffer& buffer, uint32_t groups, Chance chance, Values values, int32_t rows)
{
    if (groups & kTitle)
        WriteText(buffer, chance.OneIn(3) ? "" : "C" + AnyText(chance));
    if (groups & kEmptyText)
        WriteText(buffer, chance.One({"", "", "none"}));
    // kNone stands twice, so about half of the columns have no such row. In a box with one or
    // three rows, row 3 lies behind the last one.
    if (groups & kPinnedRow)
        buffer.WriteInt32(chance.One({kNone, kNone, 0, 1, 3}));
    if (groups & kLimits)
        WriteInt32s(buffer, {chance.One({0, 0, 2}), chance.One({0x7FFF, 5})});
    if (groups & kValues)
        WriteValues(buffer, chance, values, rows);
}

// --- The server -----------------------------------------------------------------------------------------------------

class Boxes
{
public:
    // The server takes its choices from mChance, so the seed fixes the first form and, for the
    // same events, what is sent later.
    explicit Boxes(uint32_t seed)
        : mChance(seed)
    {
    }

    // Must run before Next and Answer: MakeBox and MakeColumn fill mRows and mColumns, and Next
    // needs a column in mColumns to pick from.
    Commands Start()
    {
        Commands commands;
        commands.Formats({{kPieces, format::kWhole},
                          {kDay, format::kDate},
                          {kEuro, format::kCurrency},
                          {kTwoDigits, format::kTwoDigits}});
        Form form(kForm, "Boxes");
        form.Size(880, 540);
        for (int32_t i = 0; i < kBoxes; ++i)
            for (const Element& element : MakeBox(i))
                form.Add(element);
        return commands.Show(form);
    }

    // What the server sends after each step of the user.
    Commands Next()
    {
        Update update(kForm);
        const int32_t box = kFirstBox + mChance.UpTo(kBoxes);
        // Column ids have gaps, as boxes differ in their number of columns, so the pick goes by
        // position in the map. With three columns in box 200, 302 is followed by 310.
        const int32_t column = std::next(mColumns.begin(), mChance.UpTo(mColumns.size()))->first;
        switch (mChance.UpTo(10)) {
        case 0: update.Attributes(box, AnyLook()); break;
        case 1: update.Attributes(column, AnyLook()); break;
        case 2: update.Colours(mChance.OneIn(2) ? box : column, AnyColour(mChance), AnyColour(mChance)); break;
        case 3: update.Place(column, 0, 0, mChance.One({0, 3, 40, 120}), 0); break;
        case 4:
        case 5: update.Set(box, ChangeBox(box)); break;
        case 6:
            update.Set(box, Command(mChance, {{13, {0xFF}}, {14, {0xFF00}}, {74, {0xFFFF}}, {209, {0xFF}}}, {13, 14}));
            break;
        case 7:
            // MakeColumn enters the same id again with its new kind, so that later changes write
            // values that fit the column now shown.
            mColumns.erase(column);
            update.Remove(column).Add(MakeColumn(column, mChance.One(kKinds)));
            break;
        default: update.Set(column, ChangeColumn(column));
        }
        return std::move(Commands().Change(update));
    }

    // Mostly, the mark goes to the option that the user has chosen.
    void Answer(const S_Event& event, Commands& commands)
    {
        // Box 203 has its columns from 330 on, so its marks are in 331.
        const int32_t marks = FirstColumn(event.element) + 1;
        if (event.code == client::COM_KonfigBox_SelectionChanged && mColumns.contains(marks) && !mChance.OneIn(4)) {
            std::vector<bool> marked(static_cast<size_t>(mRows[event.element]));
            // The cast turns a negative row into a huge one, so -1 fails the comparison and the
            // cells go out without a mark.
            if (const auto row = static_cast<size_t>(event.GetNumber(1)); row < marked.size())
                marked[row] = true;
            commands.Change(Update(kForm).Set(marks, ChoiceColumn::Cells(marked)));
        } else if (event.IsMenuRequest())
            commands.Change(Update(event.form).Menu(event.element, any::SomeMenu(mChance)));
    }

private:
    static constexpr int32_t kForm = 100, kFirstBox = 200, kBoxes = 5;
    // A box has at most six columns, so steps of ten keep the ids of the boxes apart. Box 202
    // starts at 320. MakeColumn and ChangeColumn reverse this to find the box of a column.
    static int32_t FirstColumn(int32_t box) { return 300 + (box - kFirstBox) * 10; }

    // Boxes and columns are mostly seen and can be used. Each other look comes sometimes.
    Look<Element> AnyLook()
    {
        return {any::SomeAttributes(mChance), any::SomeBits(mChance, ~0x5000U, 10), any::SomeBits(mChance, ~0U, 6)};
    }

    std::vector<Element> MakeBox(int32_t place)
    {
        const int32_t id = kFirstBox + place, first = FirstColumn(id);
        // Places 0 and 1 are open boxes side by side at 10 and 440, places 2 to 4 are folded ones
        // below them at 10, 300 and 590.
        const bool folds = place >= 2;
        const int32_t count = 3 + mChance.UpTo(4);
        // The count must be in mRows before the columns are made, because MakeColumn reads it
        // there for the length of its lists.
        const int32_t rows = mRows[id] = mChance.One({1, 3, 4, 6, 12});
        ConfigurationBox box(id, count, rows);
        if (folds)
            box.Folds().At(10 + (place - 2) * 290, 300, Pixels(260, mChance), 22);
        else
            box.At(10 + place * 430, 10, Pixels(410, mChance), Pixels(200, mChance));
        Element element = box;
        // The writer captures a seed and not the shared mChance, so writing the box again gives
        // the same bytes and leaves the server's later draws alone.
        element.Own([this, rows, count, seed = mChance.NextSeed()](C_Buffer& buffer) {
            Chance chance(seed);
            for (int i = 0; i < 8; ++i)
                buffer.WriteInt32(AnyColour(chance));
            // The third number runs from -1 to the last row: with three rows, draws 0 to 3 become
            // -1 to 2. ChangeBox uses the same range for Selected.
            WriteInt32s(buffer, {count, rows, chance.UpTo(rows + 1) - 1});
            buffer.WriteBoolByte(!chance.OneIn(4)); // has a header
            WriteValueCell(buffer, chance, rows);
            WriteInt32s(buffer, {chance.One({kNone, 2, 3}), chance.UpTo(3)}); // sorted by
            WriteText(buffer, "");
            buffer.WriteInt32(chance.One({0, 2, 5})); // rows that the open list shows
            buffer.WriteBoolByte(chance.OneIn(2));    // amounts are reported at once
        });
        std::vector<Element> made{Finish(element)};
        for (int32_t i = 0; i < count; ++i)
            made.push_back(MakeColumn(first + i, i == 0 ? kSymbols : i == 1 ? kChoices : mChance.One(kKinds)));
        return made;
    }

    // The cell into which the user can type a value.
    static void WriteValueCell(C_Buffer& buffer, Chance& chance, int32_t rows)
    {
        const int32_t row = chance.OneIn(2) ? chance.UpTo(rows) : kNone;
        buffer.WriteInt32(row);
        // The second number follows only when there is a row. Otherwise the cell ends after kNone.
        if (row != kNone)
            buffer.WriteInt32(2 + chance.UpTo(3));
    }

    Element Finish(Element& element)
    {
        // Takes away the flags that the sample class has set before the drawn look goes on, so
        // that the draws decide the look.
        element.Without({~0U, ~0U, ~0U}).With(AnyLook()).Reports({any::SomeBits(mChance, ~0U, 3)});
        if (mChance.OneIn(3))
            element.Colours(AnyColour(mChance), AnyColour(mChance), AnyColour(mChance));
        if (mChance.OneIn(3))
            element.Tip("A tip");
        return element;
    }

    Element MakeColumn(int32_t id, const S_Kind& kind)
    {
        // Reverses FirstColumn: 324 is 24 behind 300, and 24 / 10 gives place 2, which is box 202.
        const int32_t box = kFirstBox + (id - FirstColumn(kFirstBox)) / 10;
        mColumns[id] = kind.values;
        // They differ in what the server hears.
        Element column = kind.values == Values::Texts || kind.values == Values::Marks
                             ? Element(NoteColumn(id, "", 0, {}).In(box))
                             : Element(PriceColumn(id, "", 0, {}, 0).In(box));
        column.At(0, 0, Pixels(mChance.One({18, 40, 80, 100, 0}), mChance), 0);
        column.Own([=, rows = mRows[box], seed = mChance.NextSeed()](C_Buffer& buffer) {
            Chance chance(seed);
            buffer.WriteInt32(kind.number);
            buffer.WriteBoolByte(chance.OneIn(3)); // shares the width
            buffer.WriteBoolByte(chance.OneIn(3)); // can be resized
            for (int i = 0; i < 3; ++i)
                buffer.WriteInt32(AnyColour(chance)); // of lines and marks
            WriteColumnGroups(buffer, kAllOfColumn, chance, kind.values, rows);
        });
        return Finish(column);
    }

    S_Change ChangeColumn(int32_t id)
    {
        const int32_t rows = mRows[kFirstBox + (id - FirstColumn(kFirstBox)) / 10];
        const uint32_t groups = mChance.One({kTitle, kValues, kValues, kEmptyText, kPinnedRow, kLimits});
        // The kind is read from mColumns when the change is made, so the new values suit a column
        // that was replaced in the meantime.
        return {groups, [=, values = mColumns[id], seed = mChance.NextSeed()](C_Buffer& buffer) {
                    WriteColumnGroups(buffer, groups, Chance(seed), values, rows);
                }};
    }

    S_Change ChangeBox(int32_t id)
    {
        constexpr uint32_t kHeader = 0x400000, kValueCell = 0x800000;
        const int32_t rows = mRows[id];
        switch (mChance.UpTo(4)) {
        case 0: return ConfigurationBox::Selected(mChance.UpTo(rows + 1) - 1);
        case 1: return ConfigurationBox::Sorted(mChance.UpTo(5) - 1, mChance.UpTo(3));
        case 2: return {kHeader, [isShown = mChance.OneIn(2)](C_Buffer& buffer) { buffer.WriteBoolByte(isShown); }};
        default:
            return {kValueCell, [rows, seed = mChance.NextSeed()](C_Buffer& buffer) {
                        Chance chance(seed);
                        WriteValueCell(buffer, chance, rows);
                    }};
        }
    }

    Chance mChance;
    std::map<int32_t, int32_t> mRows;   // of each box
    std::map<int32_t, Values> mColumns; // of all boxes
};

class AnyBoxes : public testing::TestWithParam<uint32_t>
{
};

TEST_P(AnyBoxes, DoTheSameAsBefore)
{
    const TinySizes tiny(GetParam());
    Boxes server(GetParam());
    // The label, such as "boxes 7", tells the outcome of this seed from the others in the file,
    // which the tests of records use too.
    ExpectOutcome("table_elements/outcomes.txt", "boxes " + std::to_string(GetParam()),
                  any::Play(GetParam(), server, 40));
}

// Range leaves out its end, so the seeds are 1 to 25.
INSTANTIATE_TEST_SUITE_P(Visits, AnyBoxes, testing::Range(1U, 26U));

} // namespace any_boxes
