// Receives the events of an object and passes those that the server wants to the object's element.
#pragma once

#include "base/records/containers.h"

#include "platform/com/embedding.h"
#include "platform/com/type_info.h"

#include <unordered_map>

namespace client {

// The element's side of an event sink.
class I_ComEvents
{
public:
    virtual ~I_ComEvents() = default;

    virtual void GetWantedEvents(C_IntList& ids, C_StringListA& names) = 0;
    // The events by which the object asks whether it may save or close; -1 for none.
    virtual int32_t GetSaveEventId() const = 0;
    virtual int32_t GetCloseEventId() const = 0;
    // The result is returned to the object.
    virtual HRESULT QueueEvent(DISPID event, const DISPPARAMS* parameters, const C_StringA& name) = 0;
};

// Finds the events that the server wants by the numbers that the object uses.
class C_EventSinkBase
{
public:
    // The server gives names, and numbers for objects without type information.
    void MapEventNames(IUnknown* object, const C_IntList& ids, const C_StringListA& names, const GUID& events);
    const C_StringA* FindEventName(DISPID event) const; // null: the server does not want the event

private:
    std::unordered_map<DISPID, C_StringA> mNames;
};

class C_EventSink final : public ComObject<IDispatch>, public C_EventSinkBase
{
public:
    // Null when the object has no such events. When the subscription fails, `error` says why.
    static ComPtr<C_EventSink> Advise(C_StringU& error, const GUID& events, IUnknown* object, I_ComEvents* owner);
    bool Unadvise(IUnknown* object);
    // Called when the owner is deleted; the object may keep the sink a little longer.
    void Forget() { mOwner = nullptr; }

    HRESULT QueryInterface(const GUID& iid, void** object) override;
    HRESULT Invoke(DISPID event, const GUID& iid, LCID locale, WORD flags, DISPPARAMS* parameters, VARIANT* result,
                   EXCEPINFO* exception, UINT* argumentError) override;

private:
    C_EventSink(I_ComEvents* owner, const GUID& events)
        : mOwner(owner)
        , mEvents(events)
    {
    }
    void RefuseSavingAndClosing(DISPID event, DISPPARAMS* parameters) const;

    I_ComEvents* mOwner;
    const GUID mEvents;
    DWORD mCookie = 0;
};

} // namespace client
