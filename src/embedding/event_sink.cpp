#include "embedding/event_sink.h"

#include "embedding/automation_calls.h"

#include "platform/system/errors.h"
#include "platform/system/machine.h"

namespace client {

namespace {

// Finds the type information about the object's events: that of the registered library, or else that of the object's
// own library.
ComPtr<ITypeInfo> FindEventTypes(IUnknown* object, const GUID& events)
{
    ComPtr<ITypeInfo> types;
    GuardedCall([&] {
        const auto dispatch = ComPtr<IUnknown>(object).As<IDispatch>();
        ComPtr<ITypeInfo> own;
        ComPtr<ITypeLib> library;
        if (!dispatch || FAILED(dispatch->GetTypeInfo(0, 0, own.Receive())) || !own ||
            FAILED(own->GetContainingTypeLib(library.Receive(), nullptr)))
            return E_FAIL;
        TLIBATTR attributes;
        ComPtr<ITypeLib> registered;
        if (SUCCEEDED(library->GetLibAttr(&attributes)) &&
            SUCCEEDED(LoadRegTypeLib(attributes.guid, attributes.wMajorVerNum, attributes.wMinorVerNum, 0,
                                     registered.Receive())))
            registered->GetTypeInfoOfGuid(events, types.Receive());
        if (!types)
            library->GetTypeInfoOfGuid(events, types.Receive());
        return S_OK;
    });
    return types;
}

C_StringU DescribeFailure(const GUID& events, HRESULT result)
{
    constexpr std::pair<HRESULT, const char16_t*> kHints[] = {
        {CONNECT_E_CANNOTCONNECT, u" Maybe the type library isn't registered on the client."},
        {E_ACCESSDENIED, u" See DCOM security messages in Windows event log for details."},
        {RPC_S_SERVER_UNAVAILABLE, u" Maybe a firewall is blocking remote access to this process."},
    };
    C_StringU text;
    text.Format(u" Cannot advise event sink interface %s. %s (0x%08X).", GuidText(events).c_str(),
                SystemErrorText(static_cast<DWORD>(result)).c_str(), result);
    for (const auto& [code, hint] : kHints) {
        if (code == result)
            text.AppendText(hint);
    }
    return text;
}

} // namespace

// --- Names ----------------------------------------------------------------------------------------------------------

void C_EventSinkBase::MapEventNames(IUnknown* object, const C_IntList& ids, const C_StringListA& names,
                                    const GUID& events)
{
    const auto nameAt = [&](int32_t i) { return i < names.GetCount() ? names[i] : C_StringA(""); };
    const ComPtr<ITypeInfo> types = names.IsEmpty() || !object ? nullptr : FindEventTypes(object, events);
    for (int32_t i = 0; i < ids.GetCount(); ++i) {
        DISPID member = DISPID_UNKNOWN;
        std::u16string name(nameAt(i).ToStringU().GetView());
        WCHAR* texts[] = {name.data()};
        if (!types || FAILED(GuardedCall([&] { return types->GetIDsOfNames(texts, 1, &member); })) ||
            member == DISPID_UNKNOWN)
            member = ids[i];
        mNames[member] = nameAt(i);
    }
}

const C_StringA* C_EventSinkBase::FindEventName(DISPID event) const
{
    const auto name = mNames.find(event);
    return name == mNames.end() ? nullptr : &name->second;
}

// --- Listening ------------------------------------------------------------------------------------------------------

ComPtr<C_EventSink> C_EventSink::Advise(C_StringU& error, const GUID& events, IUnknown* object, I_ComEvents* owner)
{
    ComPtr<IConnectionPointContainer> points;
    ComPtr<IConnectionPoint> point;
    const HRESULT found = GuardedCall([&] {
        const HRESULT result = object->QueryInterface(IConnectionPointContainer::IID, points.ReceiveVoid());
        return FAILED(result) ? result : points->FindConnectionPoint(events, point.Receive());
    });
    if (FAILED(found) || !point)
        return nullptr;
    ComPtr<C_EventSink> sink;
    sink.Attach(new C_EventSink(owner, events));
    // The sink must know the wanted events before it is connected, because objects may raise events during that call.
    C_IntList ids;
    C_StringListA names;
    owner->GetWantedEvents(ids, names);
    sink->MapEventNames(object, ids, names, events);
    const HRESULT result = GuardedCall([&] { return point->Advise(sink.Get(), &sink->mCookie); });
    if (SUCCEEDED(result) && sink->mCookie)
        return sink;
    error = DescribeFailure(events, result);
    sink->Forget();
    return nullptr;
}

bool C_EventSink::Unadvise(IUnknown* object)
{
    if (!mCookie || !object)
        return false;
    return SUCCEEDED(GuardedCall([&] {
        const auto points = ComPtr<IUnknown>(object).As<IConnectionPointContainer>();
        if (!points)
            return HRESULT{E_NOINTERFACE};
        const DWORD cookie = std::exchange(mCookie, 0);
        ComPtr<IConnectionPoint> point;
        const HRESULT result = points->FindConnectionPoint(mEvents, point.Receive());
        return FAILED(result) ? result : point->Unadvise(cookie);
    }));
}

HRESULT C_EventSink::QueryInterface(const GUID& iid, void** object)
{
    return ComObject::QueryInterface(iid == mEvents ? IID_IDispatch : iid, object);
}

// Programs that ask whether they may save or close are told "no", because the server decides that.
void C_EventSink::RefuseSavingAndClosing(DISPID event, DISPPARAMS* parameters) const
{
    struct S_Question
    {
        DISPID event;
        bool isSave;
        UINT arguments;
        UINT cancel; // index of the argument that cancels, counted from the last one
    };
    constexpr S_Question kQuestions[] = {
        {8, true, 3, 2},  {1571, true, 3, 2},  {2018, true, 2, 0},
        {6, false, 2, 1}, {1570, false, 2, 1}, {2025, false, 2, 0},
    };
    if (!parameters)
        return;
    for (const S_Question& question : kQuestions) {
        if (question.event != event || question.arguments != parameters->cArgs ||
            event != (question.isSave ? mOwner->GetSaveEventId() : mOwner->GetCloseEventId()))
            continue;
        const VARIANT& cancel = parameters->rgvarg[question.cancel];
        if (cancel.vt == (VT_BOOL | VT_BYREF) && cancel.pboolVal)
            *cancel.pboolVal = VARIANT_TRUE;
    }
}

HRESULT C_EventSink::Invoke(DISPID event, const GUID&, LCID, WORD, DISPPARAMS* parameters, VARIANT* result, EXCEPINFO*,
                            UINT*)
{
    if (result)
        VariantInit(result); // events have no result
    if (!mOwner)
        return S_OK;
    RefuseSavingAndClosing(event, parameters);
    const C_StringA* name = FindEventName(event);
    return name ? mOwner->QueueEvent(event, parameters, C_StringA(*name)) : HRESULT{S_OK};
}

} // namespace client
