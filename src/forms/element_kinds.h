// Which class makes which kind of element. Each folder hands over its kinds in one table.
#pragma once

#include "forms/element.h"

#include <span>

namespace client {

void RegisterElementTypes(std::span<const S_ElementType> types);
const S_ElementType& FindElementType(uint16_t typeCode); // kNoElementType for a code that nobody knows

// Null for a kind that nobody makes; nothing has been read then, and what follows in the record cannot be told apart.
C_Client__Element* CreateFormElement(C_Buffer& reader, uint16_t typeCode, C_Client__Form* form);

// The row of a kind: its class, and what that is to the rest of the client.
template <class Element>
constexpr S_ElementType Kind(Command code, const char* name, ContainerKind container = ContainerKind::None,
                             uint32_t traits = 0, WindowFrame frame = WindowFrame::None)
{
    const auto create = [](C_Buffer& reader, C_Client__Form* form) -> C_Client__Element* {
        return new Element(reader, form);
    };
    return {code, name, create, container, traits, frame, &Element::kCommands};
}

} // namespace client
