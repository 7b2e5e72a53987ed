/*
 * Supplies the sample records for tables, trees, configuration boxes and their columns. The
 * writers build on each other: the database table continues the common table fields, the tree
 * column continues the column fields, and the box columns share a start to which each adds its own
 * values. The boxes have a layout of their own and don't use the table fields. A column names its
 * table as the container, which stands before it in the list.
 */
#include "tests/control/kinds.h"

using namespace client;

namespace {

// Closes the lists in the row styles. It can't be -1, since that occurs in them as an ordinary
// entry.
constexpr int32_t kEnd = -2;

// The first row is red and has a tip.
void WriteRowStyles(Writer& record)
{
    record.Int32({0, 0}).Int32({-1}, 1003);
    // Both branches write the same three values, but before 904 the first and the last have only
    // 16 bits. The end mark must have the width that the protocol expects, or all later fields are
    // shifted.
    if (record.Knows(904))
        record.Int32({-1, 0x4400000, kEnd});
    else
        record.Int16({-1}).Int32({0x4400000}).Int16({kEnd});
    // 0xFF is red because a COLORREF has red in its lowest byte.
    record.Int32({0xFF}).Int16({0}).Narrow("Red").Int32({kEnd}).Value(Chosen(0), 546);
}

// The common fields of all tables.
void WriteTableFields(Writer& record)
{
    // For a protocol that knows 193, the word must not be written here, since it would push each
    // later field out of place.
    if (!record.Knows(193))
        record.Int32({0}, 157); // the style word, which all elements have today
    record.Int32({-1, -1, -1, -1}).Int32({-1, -1}, 505).Int32({0}, 543).Int32({0x2020FF, -1}, 548);
    record.Int32({-1}, 609).Int32({-1}, 769).Int32({-1}, 816).Int32({0}, 822).Int32({-1, -1}, 854).Int32({-1}, 909);
    record.Int32({0}, 704); // four margins with one byte each
    record.Int32({-1}, 864).Int32({0}, 866).Int32({2}).Int16({0}).Value(Chosen(1));
    record.Int32({-1, 0}, 210).Int32({-1}, 217).Int32({0}, 231);

    // The styles are in the middle of the common fields, so they can't be moved to the end or left
    // to the callers.
    if (record.Knows(221))
        WriteRowStyles(record);
    record.Int16({-1, -1}, 514).Int32({kNotSet}, 553).Int32({0}, 603);
}

void WriteDatabaseFields(Writer& record)
{
    // The common table fields must come first; the query and its settings are appended to them.
    WriteTableFields(record);
    record.Int32({50, 1000, -1, 0}).Int32({-1}, 217).Int32({0}, 231).Int32({1, 3, 3}).Text("select name from people");
    record.Int32({0, 0}).Int16({2}).Int32({-1}, 516);
}

// The type is a template parameter and not an argument, so that each instance has the signature of
// writeOwnFields and can stand in the table of kinds. It ends up as the second number of
// Int32({-1, type, 0}): 1 for plain columns, 0x100002 for the tree column.
template <int32_t type> void WriteColumnFields(Writer& record)
{
    record.Int32({0, 0, 0, 0}, 172).Int16({0, 0}, 851).Int32({-1, type, 0}).Int32({-1, -1}, 203);
    record.Int32({-1}, 223).Int32({7}, 613);
    record.Int32({0, 0, 0, 0}, 753).Int32({-1});
    record.Text("Name").Int32({-1}).Int32({-1, -1}, 757).Text("Upper").Text("Lower", 535).Text("Tea\nCoffee");
    record.Value(Chosen(-1)).Value(Chosen(1 << 12)).Value(Texts({"Anna", "Berta"})).Value(Numbers({1, 2}));
    record.Value(C_UCharDifferenceArray());
    record.Value(Chosen(0xFF)).Value(Chosen(-1)).Value(C_UShortDifferenceArray()).Value(C_UShortDifferenceArray(), 167);
    record.StyleSheet().Value(Chosen(1), 853);
}

// A root node with a new child, which has a cell beside its text.
void WriteTreeColumnFields(Writer& record)
{
    WriteColumnFields<0x100002>(record);
    record.Int32({1, 0});
    record.Int32({0x8, 0x4000000, 1, 7});
    record.Int32({0x91}).Int32({70}, 221).Text("Node").Int8(9).Int32({0, -1, 5, 3}).Int32({0});
}

void WriteBoxFields(Writer& record)
{
    record.Int32({-1, -1, -1, -1}).Int32({-1, -1}, 533).Int32({-1}, 769).Int32({-1}, 909);
    record.Int32({3, 2, 0}).Int16({1}).Int32({1, 2, -1, 0}).Text("Box").Int32({5}).Int16({0});
}

// Writes only the part that the box columns have in common. The caller must append the values in
// the type of its column, as with kind 7 and texts, or kind 9 and doubles.
template <int32_t kind> void WriteBoxColumnStart(Writer& record)
{
    record.Int32({kind}).Int16({0, 0}).Int32({-1, -1}, 205).Int32({-1}, 223);
    record.Text("Title").Text("none").Int32({-1, 0, 99});
}

} // namespace

std::span<const S_KindRecord> GetTableKinds()
{
    static constexpr S_KindRecord kKinds[] = {
        {COM_CreateTabelle, 0, WriteTableFields},
        {COM_CreateSpalte, COM_CreateTabelle, WriteColumnFields<1>},
        {COM_CreateTableTree, 0, WriteTableFields},
        {COM_CreateDBTabelle, 0, WriteDatabaseFields},
        {COM_CreateDBSpalte, COM_CreateDBTabelle, WriteColumnFields<1>},
        {COM_CreateTreeTree, 0, WriteTableFields},
        {COM_CreateTreeColumn, COM_CreateTreeTree, WriteTreeColumnFields},
        {COM_KonfigBox_CreateTable, 0, WriteBoxFields},
        {COM_KonfigBox_CreateKompakt, 0, WriteBoxFields},
        {COM_KonfigBox_CreateColumnString, COM_KonfigBox_CreateTable,
         [](Writer& record) {
             WriteBoxColumnStart<7>(record);
             record.Value(Texts({"Tea", "Coffee"})).Value(Chosen(-1));
         }},
        {COM_KonfigBox_CreateColumnLong, COM_KonfigBox_CreateTable,
         [](Writer& record) {
             WriteBoxColumnStart<10>(record);
             record.Value(Chosen(4)).Value(Chosen(-1));
         }},
        {COM_KonfigBox_CreateColumnDouble, COM_KonfigBox_CreateKompakt,
         [](Writer& record) {
             WriteBoxColumnStart<9>(record);
             record.Value(Numbers({1, 2})).Int16({0}).Value(Chosen(-1)).Value(Texts({}), 213);
         }},
    };
    return kKinds;
}
