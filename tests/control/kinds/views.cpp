/*
 * Supplies the sample records for the appointment view, the graphic viewer and the windowless
 * panel inside the viewer. The content of the first two is nested: appointments are written by an
 * object of their own, and the nodes of the graphic by a function that calls itself.
 */
#include "tests/control/kinds.h"

#include "base/records/buffer.h"
#include "views/appointments/appointment.h"
#include "views/pgv/texture.h"

using namespace client;

// The appointments as a server sends them for the first time.
struct Appointments : C_ArchivObject
{
    bool Write(C_Buffer& buffer) override
    {
        // The 2 is the number of appointments, so it must match the two WriteNested calls below.
        // The cast is needed because 0xC0000000 is above the largest int32_t; it becomes
        // -1073741824.
        buffer.WriteInt16(1) && buffer.WriteInt32(2) && buffer.WriteInt32(static_cast<int32_t>(0xC0000000));
        return C_FLib__Termin().WriteNested(buffer) && C_FLib__Termin().WriteNested(buffer);
    }
    bool Read(C_Buffer&) override { return false; }
};

// Writes a node and, behind it, its leaves as full nodes. WriteNode(record, 7, {8, 9}) gives node
// 7 with the count 2, then nodes 8 and 9 with the count 0. The empty list passed for a leaf ends
// the recursion.
static void WriteNode(Writer& record, int32_t id, std::initializer_list<int32_t> leaves)
{
    record.Int32({id}).Int16({1}).Value(C_FLib__PGVTexture());
    for (int i = 0; i < 21; ++i)
        record.Double(i);
    record.Int16({0, 0, 0}).Int8(1).Int32({static_cast<int32_t>(leaves.size())});
    for (const int32_t leaf : leaves)
        WriteNode(record, leaf, {});
}

std::span<const S_KindRecord> GetViewKinds()
{
    static constexpr S_KindRecord kKinds[] = {
        {COM_CreateTermine, 0,
         [](Writer& record) {
             record.Int32({0}).Int16({1}).Value(C_DateTime()).Int16({1, 1}).Value(C_Date()).Value(C_Date());
             record.Value(Appointments());
         }},
        {COM_CreatePixelGraphicViewer, 0,
         [](Writer& record) {
             WritePanelFields(record);
             for (int i = 0; i < 6; ++i)
                 record.Double(0, i < 3 ? 0 : 101);
             record.Int8(0x20).Int32({-1, 0, -1}).Double(1).Double(1, 601).Double(1, 601).Double(1, 601);
             record.Int16({1, 0, 1}).Int32({-1}, 109).Int32({0, -1}, 615);
             // The last number, 2, counts the children of the root, which are the nodes 7 and 10
             // written next. Nodes 8 and 9 belong to 7 and don't count here.
             record.Int32({0, 1}).Int16({0}).Int32({2}); // the root node, which has no look of its own
             WriteNode(record, 7, {8, 9});
             WriteNode(record, 10, {});
         }},
        {COM_CreateWindowlessPanel, COM_CreatePixelGraphicViewer, WritePanelFields},
    };
    return kKinds;
}
