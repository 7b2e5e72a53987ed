/*
 * Supplies the sample records for the kinds in which a value is typed or picked, from text and
 * number fields to combo boxes. A record of a combo box contains the current value, the chosen
 * position and, for most of them, the list of entries. These agree with each other, so a change to
 * one needs a change to the others.
 */
#include "tests/control/kinds.h"

using namespace client;

static void WriteNumberComboFields(Writer& record)
{
    // The current value is 2, which fits the next line: Chosen(1) is position 1, counted from 0,
    // and Numbers({1, 2}) has 2 there.
    record.Int32({7}, 613).Int32({1, 1, 1, 1}, 768).Int32({0}).Double(2).Text("", 213);
    record.Int32({-1, -1}, 510).Int32({-1}, 860).Value(Chosen(1)).Value(Numbers({1, 2})).Text("none");
}

std::span<const S_KindRecord> GetInputKinds()
{
    static constexpr S_KindRecord kKinds[] = {
        {COM_CreateMaskEdit, 0,
         [](Writer& record) {
             record.Int32({1, 1, 1, 1}, 768).Int32({0}).Text("Anna").Text("Name", 258).Int32({-1, -1}, 510);
         }},
        {COM_CreateNumFormatEdit, 0,
         [](Writer& record) {
             record.Int32({1, 1, 1, 1}, 768).Double(7).Int32({0}).Text("", 258).Text("none", 507).Int16({0}, 507);
             record.Int32({-1, -1}, 510);
         }},
        {COM_CreateCurrencyEdit, 0,
         [](Writer& record) {
             record.Int32({1, 1, 1, 1}, 768).Double(9.5).Text("Amount", 534).Int32({0}).Int32({-1, -1}, 510);
         }},
        {COM_CreateDatum, 0,
         [](Writer& record) {
             // Two numbers share one value: 60 is in the upper 16 bits and 2024 in the lower ones,
             // which gives 60 * 65536 + 2024 = 3934184. In the next value, 12 is in the top byte.
             record.Int32({0, 0, 0, 0}, 810).Int32({60 << 16 | 2024}).Int32({12 << 24}, 222).Int32({0});
         }},
        {COM_CreateSpinControl, 0,
         [](Writer& record) {
             record.Int32({1, 99, 5});
         }},
        {COM_CreateNumEditComboBox, 0, WriteNumberComboFields},
        {COM_CreateCurrencyComboBox, 0, WriteNumberComboFields},
        {COM_CreateMaskEditComboBox, 0,
         [](Writer& record) {
             record.Int32({7}, 613).Int32({1, 1, 1, 1}, 768).Int32({0}).Text("Tea").Int32({-1, -1}, 510);
             record.Int32({-1}, 860).Value(Chosen(0)).Value(Texts({"Tea", "Coffee"}));
         }},
        {COM_CreateDateComboBox, 0,
         [](Writer& record) {
             // The same number has to be here and in the list below, where it is the only entry
             // and so the one at position 0.
             record.Int32({7}, 613).Int32({1, 1, 1, 1}, 768).Int32({0}).Double(3999720.000005);
             record.Int32({-1, -1}, 762).Int32({-1}, 860).Value(Chosen(0)).Value(Numbers({3999720.000005})).Text("");
         }},
        {COM_CreateSubmaskeCombobox, 0,
         [](Writer& record) {
             record.Int32({0, 0, 200, 100}).Int32({-1}, 860);
         }},
    };
    return kKinds;
}
