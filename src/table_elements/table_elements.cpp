#include "table_elements/table_elements.h"

#include "forms/element_types.h"

namespace client {

void RegisterTableElements()
{
    RegisterElementTypes({});
}

} // namespace client
