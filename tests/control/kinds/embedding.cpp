#include "tests/control/kinds.h"

std::span<const S_KindRecord> GetEmbeddingKinds()
{
    return {};
}
