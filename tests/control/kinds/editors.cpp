#include "tests/control/kinds.h"

std::span<const S_KindRecord> GetEditorKinds()
{
    return {};
}
