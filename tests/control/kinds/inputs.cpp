#include "tests/control/kinds.h"

using namespace client;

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
    };
    return kKinds;
}
