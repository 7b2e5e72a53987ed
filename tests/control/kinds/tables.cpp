#include "tests/control/kinds.h"

std::span<const S_KindRecord> GetTableKinds()
{
    return {};
}
