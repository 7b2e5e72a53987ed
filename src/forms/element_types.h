// Which class makes which kind of element. Each folder hands over its kinds in one table.
#pragma once

#include "forms/element.h"

#include <span>

namespace client {

struct S_ElementType
{
    uint16_t typeCode; // the code of the command that creates it
    // Reads the record, which begins right behind the type code, makes the window, and answers the element or null.
    C_Client__Element* (*create)(C_Buffer& reader, C_Client__Form* form);
};

void RegisterElementTypes(std::span<const S_ElementType> types);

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
