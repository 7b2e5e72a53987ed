// Tables over many records, of which the server sends a part when it is asked, while a user scrolls, searches and
// chooses records.
#include "tests/any_fields.h"
#include "tests/any_visit.h"
#include "tests/table_elements/any_values.h"

#include "sample/elements/database_table.h"

#include <gtest/gtest.h>

namespace any_records {

using namespace sample;

// The server stores no records: it keeps their number in mTotal and makes up the cells from the
// number of a record when it sends them.
class Records
{
public:
    explicit Records(uint32_t seed)
        : mChance(seed)
    {
    }

    Commands Start()
    {
        DatabaseTable table(kTable, mTotal, mChance.One({5, 20, 50}));
        table.SelectsSeveral().At(10, 10, Pixels(mChance.One({300, 600}), mChance),
                                  Pixels(mChance.One({100, 300, 500}), mChance));
        Form form(kForm, "Records");
        form.Size(880, 540).Add(Vary(table));
        for (int32_t i = 0; i < kColumns; ++i)
            form.Add(Vary(
                DatabaseColumn(kFirstColumn + i, "C" + std::to_string(i), Pixels(mChance.One({60, 150, 250}), mChance))
                    .In(kTable)));
        return Commands().Show(form);
    }

    // What the server sends after each step of the user.
    Commands Next()
    {
        Update update(kForm);
        // Draws 8 to 11 change nothing, so about one step in three brings an empty update.
        switch (mChance.UpTo(12)) {
        case 0: SendResult(update); break;
        case 1: update.Set(kTable, DatabaseTable::Sorted(mChance.UpTo(kColumns), mChance.UpTo(3))); break;
        case 2: update.Set(kTable, DatabaseTable::Selected(SomeRecords())); break;
        case 3: update.Attributes(kTable, AnyLook()); break;
        case 4: update.Place(kTable, 10, 10, Pixels(200 + mChance.UpTo(600)), Pixels(60 + mChance.UpTo(450))); break;
        case 5: update.Set(kTable, Command(mChance, {{113, {mChance.One({-1, 0, 30}), SomeRecord()}}}, {118})); break;
        case 6: update.Set(kTable, Number(kRecordToShow, SomeRecord())); break;
        // mTotal takes the new count as it is sent, so that later requests are cut to the count
        // that the client was told.
        case 7: update.Set(kTable, Number(kRecordCount, mTotal = AnyTotal())); break;
        default: break;
        }
        Commands commands;
        commands.Change(update);
        if (mChance.OneIn(5)) {
            constexpr int32_t kScrollPosition = 113;
            C_Buffer question;
            WriteInt32s(question, {kTable, kScrollPosition});
            commands.Ask(client::COM_OOB_WidgetGet, 1, question);
        }
        return commands;
    }

    void Answer(const S_Event& event, Commands& commands)
    {
        Update update(kForm);
        if (const auto wanted = DatabaseTable::GetWanted(event))
            SendRecords(update, wanted->first, wanted->end);
        else if (event.code == client::COM_DBTab_WHEREClauseChanged) {
            // SendResult reads mTotal, so the count for the new filter must be drawn first.
            mTotal = AnyTotal();
            SendResult(update);
        }
        // Events other than the two above leave the update empty and get no answer.
        if (!update.IsEmpty())
            commands.Change(update);
    }

private:
    static constexpr int32_t kForm = 100, kTable = 200, kFirstColumn = 201, kColumns = 3;
    static constexpr uint32_t kRecordCount = 0x100000, kRecordToShow = 0x10000000;

    int32_t AnyTotal() { return mChance.One({0, 1, 15, 300, 32'768, 1'000'000}); }
    // Can be one past the last record. The added 1 also keeps the range from being empty when
    // there are no records: the result is then 0.
    int32_t SomeRecord() { return mChance.UpTo(mTotal + 1); }
    std::vector<int32_t> SomeRecords()
    {
        std::vector<int32_t> records;
        // Gives up to three records in rising order without duplicates, since a step is at least
        // 1. With 15 records, a start at 4 and a step of 8, record 12 is next, and a step of 5 to
        // 17 ends the list. Without records it stays empty.
        for (int32_t record = mTotal ? mChance.UpTo(std::min(mTotal, 30)) : 0; record < mTotal && records.size() < 3;
             record += 1 + mChance.UpTo(20))
            records.push_back(record);
        return records;
    }
    static S_Change Number(uint32_t group, int32_t number)
    {
        return {group, [number](C_Buffer& buffer) { buffer.WriteInt32(number); }};
    }

    Look<Element> AnyLook()
    {
        return {any::SomeAttributes(mChance), any::SomeBits(mChance, ~0x5000U, 12), any::SomeBits(mChance, ~0U, 6)};
    }
    Element Vary(Element element)
    {
        return element.Without({~0U, ~0U, ~0U}).With(AnyLook()).Reports({any::SomeBits(mChance, ~0U, 3)});
    }

    // Each record says which one it is.
    static void SendCells(Update& update, int32_t first, int32_t end)
    {
        // Record 5 has the texts 5, 5 and 15: its own number, 35 % 10 and 35 % 20. With at most a
        // million records, the product fits into int32_t.
        for (int32_t i = 0; i < kColumns; ++i) {
            std::vector<std::string> texts;
            for (int32_t record = first; record < end; ++record)
                texts.push_back(std::to_string(i ? record * 7 % (10 * i) : record));
            update.Set(kFirstColumn + i, DatabaseColumn::Cells(texts));
        }
    }
    void SendRecords(Update& update, int32_t first, int32_t end)
    {
        // A request may reach past the last record or begin behind it. With 15 records, 10 to 30
        // becomes 10 to 15, and 20 to 40 becomes the empty 20 to 20. The max keeps the upper limit
        // from falling below first, as clamp requires.
        end = std::clamp(end, first, std::max(mTotal, first));
        update.Set(kTable, DatabaseTable::Window(first, end - first));
        SendCells(update, first, end);
    }
    void SendResult(Update& update)
    {
        // At most the first 40 records go out with a result. Others follow through SendRecords
        // when they are asked for.
        const int32_t count = std::min(mTotal, 40);
        update.Set(kTable, DatabaseTable::Result(mTotal, count, SomeRecords(),
                                                 {mChance.UpTo(kColumns + 1) - 1, mChance.UpTo(3)}));
        SendCells(update, 0, count);
    }

    // Must stand before mTotal, whose first value is drawn from it.
    Chance mChance;
    int32_t mTotal = AnyTotal();
};

class AnyRecords : public testing::TestWithParam<uint32_t>
{
};

TEST_P(AnyRecords, DoTheSameAsBefore)
{
    const TinySizes tiny(GetParam());
    Records server(GetParam());
    ExpectOutcome("table_elements/outcomes.txt", "records " + std::to_string(GetParam()),
                  any::Play(GetParam(), server, 40));
}

// The end is left out, so the seeds are 1 to 17.
INSTANTIATE_TEST_SUITE_P(Visits, AnyRecords, testing::Range(1U, 18U));

} // namespace any_records
