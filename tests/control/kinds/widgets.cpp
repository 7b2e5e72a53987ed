/*
 * Supplies the sample records for simple widgets, such as labels, buttons and lists, and for the
 * menu bar, toolbar and ribbon. Radio button, toggle button and switch box have the same fields
 * and share one writer. The upload widget adds nothing to the common record, but still has a
 * function, so that callers can call the pointer without a check. The reference line is marked as
 * having no window.
 */
#include "tests/control/kinds.h"

using namespace client;

static void WriteRadioFields(Writer& record)
{
    record.Int32({0, 0, 0, 0}, 813).Text("Cash").Int32({1}).StyleSheet();
}

std::span<const S_KindRecord> GetWidgetKinds()
{
    static constexpr S_KindRecord kKinds[] = {
        {COM_CreateLabel, 0,
         [](Writer& record) {
             record.Int32({0, 0, 0, 0}, 808).Text("Customer");
         }},
        {COM_CreateGroupBox, 0, [](Writer& record) { record.Text("Payment"); }},
        {COM_CreateGrafik, 0,
         [](Writer& record) {
             record.Int32({-1, -1, -1, 0}, 165).Int16({0, 0}, 851).Int32({-1}).Int32({-1}, 519).Int32({-1}, 701);
         }},
        {COM_CreateRadioButton, 0, WriteRadioFields},
        {COM_CreateToggleButton, 0, WriteRadioFields},
        {COM_TD_CreateSwitchBox, 0, WriteRadioFields},
        {COM_CreateUploadWidget, 0, [](Writer&) {}},
        {COM_CreatePushButton, 0,
         [](Writer& record) {
             record.Int32({0, 0, 0, 0}, 906).Int32({0}).Text("Save").Int32({-1});
         }},
        {COM_CreateListBox, 0,
         [](Writer& record) {
             // Position 1, counted from 0, is "Coffee".
             record.Value(Chosen(1)).Value(Texts({"Tea", "Coffee"}));
         }},
        {COM_CreateKalender, 0,
         [](Writer& record) {
             // The two values differ only in their upper 16 bits, 60 and 61; the lower ones are
             // 2024 in both.
             record.Int32({-1, -1, -1, 0}, 503).Int32({60 << 16 | 2024}).Value(Chosen(61 << 16 | 2024));
         }},
        {COM_CreateMenubarWidget, 0,
         [](Writer& record) {
             // The old menu comes before the widget's own numbers, as it does for the toolbar and
             // the ribbon.
             record.OldMenu().Int32({-1, -1, -1, -1, -1, kNotSet});
         }},
        {COM_CreateToolbarWidget, 0, [](Writer& record) { record.OldMenu().Int16({0}).Int32({-1}, 805); }},
        {COM_CreateRibbonWidget, 0,
         [](Writer& record) {
             record.OldMenu().Int32({-1, -1, -1, -1, 0});
         }},
        {COM_CreateVRML, 0,
         [](Writer& record) {
             record.Int32({0, 0, 0}).Int16({1}).Int32({0}).Name(0).Name(0);
             for (int i = 0; i < 18; ++i)
                 record.Double(0.5);
             // EndRecord comes last because nothing may follow the nodes.
             record.Int16({0}).Int32({1}).Int16({0}).Int32({0, 0}).EndRecord(); // a node that contains an empty node
         }},
        {COM_CreateReferenceLine, 0, [](Writer& record) { record.Int16({0}); }, false},
    };
    return kKinds;
}
