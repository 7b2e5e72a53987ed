// What the server wants the user to see once the forms are laid out: elements in view, and panes with the lengths that
// it has kept from an earlier session. Their splitters may not exist before. All is forgotten when the exchange ends.
#pragma once

#include "base/records/buffer.h"
#include "base/text/string_list.h"

#include <vector>

namespace client {

class C_Client__Controller;

struct S_PendingView
{
    void Apply(C_Client__Controller& controller) const;

    C_Buffer ensureVisible; // ids of elements, each with options
    std::vector<C_Buffer> splitPositions;
    C_StringListA splitterTreeLayouts;
};

} // namespace client
