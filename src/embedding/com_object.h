// Objects without a window that the server creates by a command: automation objects with their events, and records.
#pragma once

#include "embedding/com_element.h"
#include "embedding/event_sink.h"

namespace client {

class C_Feme_ActiveXElement_AX final : public C_Fe_ActiveXElement, private I_ComEvents
{
public:
    using C_Fe_ActiveXElement::C_Fe_ActiveXElement;
    ~C_Feme_ActiveXElement_AX() override;

    // Reads what is wanted, makes it, listens to its events and answers.
    void CreateObject(C_Buffer& reader, int32_t requestId, C_StringU* trace);
    void DestroyObject(int32_t requestId) override;
    void FinalDestroyObject() override { delete this; }

private:
    void StopListening();

    void GetWantedEvents(C_IntList& ids, C_StringListA& names) override;
    HRESULT QueueEvent(DISPID event, const DISPPARAMS* parameters, const C_StringA& name) override;

    ComPtr<C_EventSink> mSink;
};

class C_Feme_ActiveXElement_Record final : public C_Fe_ActiveXElement
{
public:
    using C_Fe_ActiveXElement::C_Fe_ActiveXElement;

    void CreateRecord(C_Buffer& reader, int32_t requestId);
    void FinalDestroyObject() override { delete this; }
};

} // namespace client
