// Objects without a window that the server creates by a command: automation objects with events, and records.
#pragma once

#include "embedding/com_element.h"

namespace client {

class C_Feme_ActiveXElement_AX final : public C_Fe_ActiveXElement
{
public:
    using C_Fe_ActiveXElement::C_Fe_ActiveXElement;

    // Reads the wanted class, creates the object, subscribes to its events and sends the answer.
    void CreateObject(C_Buffer& reader, int32_t requestId, C_StringU* trace);
    void FinalDestroyObject() override { delete this; }
};

class C_Feme_ActiveXElement_Record final : public C_Fe_ActiveXElement
{
public:
    using C_Fe_ActiveXElement::C_Fe_ActiveXElement;

    void CreateRecord(C_Buffer& reader, int32_t requestId);
    void FinalDestroyObject() override { delete this; }
};

} // namespace client
