// Which class makes which kind of element. Each folder hands over its kinds in one table.
#pragma once

#include "forms/element.h"

#include <span>

namespace client {

void RegisterElementTypes(std::span<const S_ElementType> types);
const S_ElementType& FindElementType(uint16_t typeCode); // kNoElementType for a code that nobody knows

// Null for a kind that nobody makes; nothing has been read then, and what follows in the record cannot be told apart.
C_Client__Element* CreateFormElement(C_Buffer& reader, uint16_t typeCode, C_Client__Form* form);

// Elements with a window of their own: made, read and finished in the order that all of them keep.
template <class Element> C_Client__Element* CreateElement(C_Buffer& reader, C_Client__Form* form)
{
    auto* element = new Element(reader, form);
    element->CreateElementWindow();
    element->UpdateFont();
    element->ReadGroups(reader, kAllGroups);
    element->FinishWindow(element->GetHwnd());
    return element;
}

} // namespace client
