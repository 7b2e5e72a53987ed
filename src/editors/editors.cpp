#include "editors/editors.h"

#include "forms/element_types.h"

namespace client {

void RegisterEditors()
{
    RegisterElementTypes({});
}

} // namespace client
