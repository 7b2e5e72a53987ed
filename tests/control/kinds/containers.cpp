/*
 * Supplies one sample record for each of the container kinds, such as panels, group boxes,
 * registers and splitters. Most writers start with WritePanelFields and append what their kind
 * adds, since the fields of a record are told apart only by their order. The page of a register
 * and the border of a group box name another entry as their container, so a test has to create
 * that one first.
 */
#include "tests/control/kinds.h"

using namespace client;

static void WriteGroupFields(Writer& record)
{
    WritePanelFields(record);
    record.Int32({0});
}

std::span<const S_KindRecord> GetContainerKinds()
{
    // The returned span points into this table, so it must be static. The lambdas capture nothing,
    // which lets them convert to the plain function pointers of S_KindRecord.
    static constexpr S_KindRecord kKinds[] = {
        {COM_CreatePanel, 0, WritePanelFields},
        {COM_CreateGroupboxPanel, 0, WriteGroupFields},
        {COM_CreateGroupboxV12, 0, WriteGroupFields},
        {COM_CreateGroupboxV12Border, COM_CreateGroupboxV12, [](Writer& record) { record.Text("Delivery"); }, false},
        {COM_CreateRegister, 0,
         [](Writer& record) {
             WritePanelFields(record);
             record.Int32({-1}).Int16({0}, 707).StyleSheet(504).Int32({-1}, 532);
         }},
        {COM_CreateRegisterSeite, COM_CreateRegister,
         [](Writer& record) {
             WritePanelFields(record);
             record.Text("Address").Int32({0, -1}).Int32({-1, -1}, 218).StyleSheet(504);
         }},
        {COM_CreateSplitter, 0,
         [](Writer& record) {
             WritePanelFields(record);
             record.Int32({901, 902, 5, 5}).Shortcuts().Shortcuts().Int32({-1}, 161).Int32({-1}, 241);
         }},
        {COM_CreateMPFPanel, 0,
         [](Writer& record) {
             WritePanelFields(record);
             record.Int32({0});
         }},
        {COM_CreateGridPanel, 0,
         [](Writer& record) {
             WritePanelFields(record);
             record.Int32({0, 0, 0, 0}, 817).Int32({4, 4});
         }},
        {COM_CreateSubmaskeHoverSubmaske, 0, [](Writer& record) { record.Int32({-1}, 1021); }},
    };
    return kKinds;
}
