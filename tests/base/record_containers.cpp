// Lists sorted by id, and hash tables: who owns the entries, and in which order they are iterated.
#include "base/records/containers.h"
#include "base/records/hash_tables.h"

#include <gtest/gtest.h>

#include <string>

namespace client {
namespace {

// Reports its own deletion.
class Entry : public C_LibID
{
public:
    Entry(int32_t id, std::string& log)
        : C_LibID(id)
        , mLog(log)
    {
    }
    // Adds the id to the log, so the log shows the order of deletion.
    ~Entry() override { mLog += std::to_string(GetId()) + ' '; }

private:
    // A reference, so the log must outlive its entries; the tests declare it outside the inner
    // block.
    std::string& mLog;
};

TEST(Containers, KeepEntriesById)
{
    std::string log;
    {
        T_D_IdList<Entry> list;
        EXPECT_EQ(list.FindInsertIndexById(5, true), 0);
        EXPECT_EQ(list.FindInsertIndexById(5, false), -1);
        for (const int32_t id : {5, -1, 9})
            EXPECT_TRUE(list.InsertSorted(new Entry(id, log)));
        // A second entry with id 5 is refused and stays with this scope. Had the list taken it, it
        // would delete a local object.
        Entry again(5, log);
        EXPECT_EQ(list.InsertSorted(&again), nullptr);
        EXPECT_EQ(list.FindInsertIndexById(7, true), 2);
        // 0xFFFF equals the lower 16 bits of -1, the smallest id and therefore the first entry.
        EXPECT_EQ(list.FindByShortId(0xFFFF), list[0]);
        // TakeById hands the entry over without deleting it, so the caller has to.
        delete list.TakeById(9);
    }
    EXPECT_EQ(log, "9 5 5 -1 ") << "taken, local, then the list from its end";
}

TEST(HashTables, GrowByPrimesAndDestroyWhatTheyAreAskedTo)
{
    std::string log;
    {
        T_Hashtable32<Entry> table(true);
        for (int32_t key = -1; key < 6; ++key)
            table.SetAt(key, new Entry(key, log));
        EXPECT_EQ(table.GetBucketCount(), 11);
        int32_t last = 0;
        table.ForEach([&](int32_t key, Entry*) { last = key; });
        // Iteration does not follow insertion, as -1 went in first.
        EXPECT_EQ(last, -1) << "in the last bucket";
        // The eighth entry makes the table grow.
        table.SetAt(6, new Entry(6, log));
        EXPECT_EQ(table.GetBucketCount(), 23);

        // Storing the same pointer again must not delete it; only its replacement by 33 does,
        // hence a single "3 " in the log.
        table.SetAt(3, table.Lookup(3));
        table.SetAt(3, new Entry(33, log));
        EXPECT_EQ(log, "3 ");
        EXPECT_EQ(table.RemoveKey(77), nullptr);
        delete table.RemoveKey(6);
        table.RemoveAll(true);
        EXPECT_EQ(log, "3 6 0 1 2 33 4 5 -1 ");

        T_Hashtable64<Entry> wide(true);
        // This key needs more than 32 bits. The entry is deleted when the table goes out of scope.
        wide.SetAt(int64_t{1} << 40, new Entry(40, log));
    }
    EXPECT_EQ(log, "3 6 0 1 2 33 4 5 -1 40 ");
    EXPECT_EQ(C_Hashtable32(false, 100).GetBucketCount(), 191);
    // A million is requested, yet the table gets only 99991 buckets.
    EXPECT_EQ(C_Hashtable32(false, 1000000).GetBucketCount(), 99991);
}

TEST(Containers, PairListsFindTheLastOfEqualKeys)
{
    C_StringPairList list(false, true);
    list.AddPair(u"Key", u"first");
    list.AddPair(u"KEY", u"second");
    // Added without a value, this later text does not hide the pair before it.
    list.Add(u"key");
    EXPECT_EQ(list.GetValue(u"key"), u"second");
    // With true, upper and lower case matter: "KEY" is passed over and the first pair is found.
    EXPECT_EQ(list.IndexOfKey(u"Key", true), 0);
    EXPECT_TRUE(list.GetValue(u"other").IsNull());
}

} // namespace
} // namespace client
