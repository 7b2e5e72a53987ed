// Which class makes which kind of element. Each folder hands over its kinds in one table.
#pragma once

#include "forms/element.h"

#include <span>

namespace client {

void RegisterElementTypes(std::span<const S_ElementType> types);
const S_ElementType& FindElementType(uint16_t typeCode); // kNoElementType for an unknown code

// Null for an unknown kind. Then nothing has been read, and the rest of the record can't be understood.
C_Client__Element* CreateFormElement(C_Buffer& reader, uint16_t typeCode, C_Client__Form* form);

// Makes the row of a kind: its class, and what that is to the rest of the client.
template <class Element>
constexpr S_ElementType Kind(Command code, const char* name, ContainerKind container = ContainerKind::None,
                             uint32_t traits = 0, WindowFrame frame = WindowFrame::None)
{
    const auto create = [](C_Buffer& reader, C_Client__Form* form) -> C_Client__Element* {
        return new Element(reader, form);
    };
    constexpr bool measuresContent =
        !std::same_as<decltype(&Element::MeasureContentSize), decltype(&C_Client__Element::MeasureContentSize)>;
    return {code, name, create, container, traits, frame, &Element::kCommands, measuresContent};
}

} // namespace client
