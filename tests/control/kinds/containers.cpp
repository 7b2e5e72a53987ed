#include "tests/control/kinds.h"

using namespace client;

static void WritePanelFields(Writer& record)
{
    record.Int32({-1, -1, -1, 0}).Int16({0, 0}, 851);
}

std::span<const S_KindRecord> GetContainerKinds()
{
    static constexpr S_KindRecord kKinds[] = {
        {COM_CreatePanel, 0, WritePanelFields},
    };
    return kKinds;
}
