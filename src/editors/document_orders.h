// Orders of the server that change the document of an editor.
#pragma once

#include "editors/rich_text_editor.h"

#include "forms/element_commands.h"

namespace client {

template <auto operation, auto missing = 0> constexpr S_WidgetCommand Change(int32_t code)
{
    return {S_WidgetCommand::kOrder, code, [](C_Client__Element& element, const S_WidgetCall& call) {
                constexpr S_WidgetCommand order = Order<operation, missing>(0);
                static_cast<C_Feme_RTFEdit&>(element).ChangeForServer([&] { order.run(element, call); });
            }};
}

} // namespace client
