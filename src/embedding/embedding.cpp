#include "embedding/embedding.h"

#include "forms/element_types.h"

namespace client {

void RegisterEmbedding()
{
    RegisterElementTypes({});
}

} // namespace client
