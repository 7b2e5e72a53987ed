#include "views/views.h"

#include "forms/element_types.h"

namespace client {

void RegisterViews()
{
    RegisterElementTypes({});
}

} // namespace client
