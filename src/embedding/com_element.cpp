/*
 * Serves one object on behalf of the server: carries out property accesses and calls, and reports
 * events. A command reads its fields, converts them to VARIANTs, calls the object and answers
 * under the request's id. Events go the other way: QueueEvent copies the arguments into an entry,
 * and SendQueuedNotifications writes it once the command buffer is free. The reference count and
 * the flags for destruction and creation decide when the object is released and which events still
 * go out. A call can run foreign code that releases the object, so the methods work on local
 * references.
 */
#include "embedding/com_element.h"

#include "embedding/automation_calls.h"
#include "embedding/call_data.h"
#include "embedding/object_values.h"

#include "base/records/buffer.h"
#include "base/records/since.h"
#include "comm/commands.h"

#include "platform/system/clock.h"

namespace client {

namespace {

void Trace(C_StringU* trace, const char16_t* format, auto... values)
{
    if (trace)
        trace->AppendFormat(format, values...);
}

void WriteResult(C_Buffer& answer, HRESULT result, C_AXValueBin& value)
{
    answer.WriteInt32(result);
    value.Write(answer);
}

} // namespace

// --- Creation and destruction ---------------------------------------------------------------------------------------

C_Fe_ActiveXElement::C_Fe_ActiveXElement(C_Buffer& reader, C_ActivexController* owner)
    : C_LibID(reader.ReadInt32Or(-1))
    , mOwner(owner)
    , mbCreationAnswered(false)
    , mbListed(owner && owner->AddObject(this))
{
}

C_Fe_ActiveXElement::C_Fe_ActiveXElement(IDispatch* object, ITypeInfo* typeInfo, int32_t id, C_ActivexController* owner)
    : C_LibID(id)
    , mOwner(owner)
    , mDispatch(object)
    , mTypeInfo(typeInfo)
    , mbListed(owner && owner->AddObject(this))
{
}

C_Fe_ActiveXElement::C_Fe_ActiveXElement(IUnknown* object, int32_t id, C_ActivexController* owner)
    : C_LibID(id)
    , mOwner(owner)
    , mUnknown(object)
    , mbListed(owner && owner->AddObject(this))
{
}

C_Fe_ActiveXElement::C_Fe_ActiveXElement(IRecordInfo* type, const void* record, int32_t id, C_ActivexController* owner)
    : C_LibID(id)
    , mOwner(owner)
    , mRecordInfo(type)
    , mbListed(owner && owner->AddObject(this))
{
    // Without a copy mRecord stays null, and the property methods then treat the element as one
    // that has no record.
    if (FAILED(GuardedCall([&] { return type->RecordCreateCopy(record, &mRecord); })))
        mRecord = nullptr;
}

C_Fe_ActiveXElement::~C_Fe_ActiveXElement()
{
    // The element leaves the list first: the object may call back while it is released, and must not find this
    // half-deleted element.
    if (mbListed)
        mOwner->RemoveObject(this);
    // The owner is still needed here, since the arguments' elements are found through its list.
    // Each entry stays in the queue until its arguments are released.
    for (; !mNotifications.empty(); mNotifications.pop_back())
        ReleaseArguments(mNotifications.back().data.get(), mOwner);
    LetObjectGo();
}

// Objects among an event's arguments got elements for that event only. When the event is not sent, the server never
// learns of them.
void C_Fe_ActiveXElement::ReleaseArguments(S_EventData* data, C_ActivexController* owner)
{
    const auto* event = dynamic_cast<S_DispEventData*>(data);
    if (!event || !owner)
        return;
    for (const C_AXValueBin* argument : event->arguments) {
        if (argument->GetKind() != C_AXValueBin::AXVK_Object)
            continue;
        C_Fe_ActiveXElement* element = owner->FindObject(std::get<C_AXValueBin::S_Object>(argument->value).id);
        if (!element)
            continue;
        // An element made for this event has one reference, so Release brings it to 0 and it is
        // deleted. With 2 references it falls to 1 and lives on.
        element->Release();
        if (element->GetServerReferences() == 0)
            delete element;
    }
}

void C_Fe_ActiveXElement::LetObjectGo()
{
    // Must come first, because Unadvise is given mDispatch, which is cleared below.
    StopListening();
    // The record leaves the members before it is destroyed, so a callback or a second call finds
    // none and can't destroy it twice. The type is kept in a local because RecordDestroy needs it.
    const ComPtr<IRecordInfo> recordInfo = std::move(mRecordInfo);
    void* const record = std::exchange(mRecord, nullptr);
    GuardedCall([&] {
        mDispatch = nullptr;
        mUnknown = nullptr;
        if (record)
            recordInfo->RecordDestroy(record);
        mTypeInfo = nullptr;
        return S_OK;
    });
}

void C_Fe_ActiveXElement::Release()
{
    // Further releases at 0 do nothing. The element itself stays in the list; deleting it is left
    // to the caller, as in ReleaseArguments.
    if (mServerReferences > 0 && --mServerReferences == 0)
        LetObjectGo();
}

void C_Fe_ActiveXElement::DestroyObject(int32_t requestId)
{
    // The flag is set before the release, so that QueueEvent refuses events which the object fires
    // while it goes away. A repeated request releases nothing but is still answered with 0.
    if (!std::exchange(mbDestroyed, true))
        LetObjectGo();
    mOwner->GetConnection().SendOOBReturnLong(0, requestId);
}

void C_Fe_ActiveXElement::AnswerCreation(int32_t requestId, HRESULT result, int32_t errorCode, HRESULT reason)
{
    C_Buffer answer;
    answer.WriteInt32(result);
    answer.WriteInt32(errorCode);
    answer.WriteInt32(reason);
    // Both flags are needed: mbDestroyed stops new events, and mbCreationFailed makes
    // SendQueuedNotifications drop those already queued.
    if (FAILED(result))
        mbDestroyed = mbCreationFailed = true;
    mbCreationAnswered = true;
    mOwner->GetConnection().SendOOBReturnBuffer(answer, requestId);
}

void C_Fe_ActiveXElement::ReadWantedEvents(C_Buffer& reader)
{
    constexpr int32_t kSmallestEvent = 5;
    C_Buffer events;
    if (!reader.ReadSubBuffer(events))
        return;
    // Both lists get one entry in each round, so equal indexes belong to the same event.
    events.ReadList(kSmallestEvent, [&] {
        mEventIds.AppendInt32(events.ReadInt32Or(0));
        C_StringA name;
        events.ReadStringA(name);
        mEventNames.Add(name);
    });
}

// --- Properties and calls -------------------------------------------------------------------------------------------

void C_Fe_ActiveXElement::AXSetProperty(C_Buffer& reader, int32_t requestId, C_StringU* trace)
{
    // The call may release the object, so a reference is held.
    const ComPtr<IDispatch> object = mDispatch;
    // The call may even delete this element, so the owner is kept in a local and no member is used
    // after the call.
    C_ActivexController* const owner = mOwner;
    C_FeAXValueBin value(owner);
    VARIANT variant;
    HRESULT result = -1;
    if (mRecord) {
        C_StringA name;
        const DISPID member = reader.ReadInt32Or(DISPID_UNKNOWN);
        Trace(trace, u"AXSetProperty:  MemberID = %08X", member);
        if (member == DISPID_UNKNOWN)
            reader.ReadStringA(name);
        value.Read(reader);
        value.ToVariant(&variant);
        result = RecordPutField(mRecordInfo.Get(), mRecord, name.ToStringU(), variant);
    } else if (object) {
        const DISPID member = ReadMember(reader, object.Get());
        Trace(trace, u"AXSetProperty:  MemberID = %08X", member);
        value.Read(reader);
        value.ToVariant(&variant);
        result = DISP_E_MEMBERNOTFOUND;
        if (member != DISPID_UNKNOWN) {
            if (trace)
                Trace(trace, u",  InquiredMemberName = '%s'", GetMemberName(object.Get(), member).GetText());
            result = DispatchPropertyPut(member, object.Get(), variant);
        }
        Trace(trace, u",  Result = 0x%08x\n", result);
    }
    FreeByRefVariantData(&variant, owner);
    owner->GetConnection().SendOOBReturnLong(result, requestId);
}

void C_Fe_ActiveXElement::AXGetProperty(C_Buffer& reader, int32_t requestId, C_StringU* trace)
{
    const ComPtr<IDispatch> object = mDispatch;
    C_ActivexController* const owner = mOwner;
    C_FeAXValueBin value(owner);
    Variant variant;
    // This failure code is the answer when the element has neither a record nor a dispatch object,
    // for instance after its last reference went.
    HRESULT result = -1;
    int32_t idCounter = 0;
    if (mRecord) {
        C_StringA name;
        if (reader.ReadInt32Or(DISPID_UNKNOWN) == DISPID_UNKNOWN)
            reader.ReadStringA(name);
        idCounter = reader.ReadInt32Or(0);
        result = RecordGetField(mRecordInfo.Get(), mRecord, name.ToStringU(), &variant);
    } else if (object) {
        const DISPID member = ReadMember(reader, object.Get());
        Trace(trace, u"AXGetProperty:  MemberID = %08X", member);
        idCounter = reader.ReadInt32Or(0);
        result = member == DISPID_UNKNOWN ? HRESULT{DISP_E_MEMBERNOTFOUND}
                                          : DispatchPropertyGet(member, object.Get(), &variant);
        Trace(trace, u",  Result = 0x%08x\n", result);
    }
    // The conversion uses idCounter for new objects, so the counter must have been read by now.
    // After a failure the value is written as it was constructed.
    if (SUCCEEDED(result))
        FromVariantWithObjects(value, variant, owner, {.reuses = true, .counter = &idCounter});
    C_Buffer answer;
    WriteResult(answer, result, value);
    owner->GetConnection().SendOOBReturnBuffer(answer, requestId);
}

void C_Fe_ActiveXElement::AXCall(C_Buffer& reader, int32_t requestId, C_StringU* trace)
{
    const ComPtr<IDispatch> object = mDispatch;
    // Held as well, since LetObjectGo may clear the member while the call runs through it.
    const ComPtr<ITypeInfo> typeInfo = mTypeInfo;
    C_ActivexController* const owner = mOwner;
    C_AXE_CallDataReader call(owner, reader, object.Get());
    Trace(trace, u"AXCall:  MemberID = %08X", call.member);
    HRESULT result = DISP_E_MEMBERNOTFOUND;
    Variant returned;
    S_CallException exception;
    UINT argumentError = 0;
    if (object && call.member != DISPID_UNKNOWN) {
        if (trace)
            Trace(trace, u",  InquiredMemberName = '%s'", GetMemberName(object.Get(), call.member).GetText());
        result = DispatchInvoke(call.member, object.Get(), &returned, call.arguments, static_cast<WORD>(call.flags),
                                typeInfo.Get(), &exception, &argumentError);
    }
    Trace(trace, u",  Result = 0x%08x\n", result);

    // The returned value and the arguments are converted first, since this advances the id counter, which the answer
    // contains.
    const S_ObjectIds ids{.reuses = true, .counter = &call.idCounter};
    C_FeAXValueBin value(owner);
    std::vector<std::unique_ptr<C_AXValueBin>> arguments;
    if (SUCCEEDED(result)) {
        FromVariantWithObjects(value, returned, owner, ids);
        value.argumentFlags = 0;
        for (size_t i = 0; i < call.arguments.size(); ++i) {
            // Each argument gets a value, even one that is not sent back, so that positions match
            // in the answer. With three arguments of which the second is wanted, three values are
            // written, and the first and third are empty.
            C_AXValueBin& argument = *arguments.emplace_back(value.CloneEmpty());
            if (!call.IsSentBack(i))
                continue;
            FromVariantWithObjects(argument, call.arguments[i], owner, ids);
            argument.argumentFlags = call.argumentFlags[i];
        }
    }
    C_Buffer answer;
    WriteResult(answer, result, value);
    answer.WriteInt32(call.idCounter);
    for (const auto& argument : arguments)
        argument->Write(answer);
    // The end of the answer depends on the result: an argument's index, the exception's details or
    // nothing. Whoever reads it has to branch in the same way. The index counts from the last
    // argument, so in f(a, b, c) 0 means c.
    if (result == DISP_E_PARAMNOTFOUND || result == DISP_E_TYPEMISMATCH) {
        answer.WriteInt32(static_cast<int32_t>(argumentError));
    } else if (result == DISP_E_EXCEPTION) {
        // An object fills in either wCode or scode and leaves the other 0. With wCode 0 and scode
        // 0x80004005, the latter is written.
        answer.WriteInt32(exception.wCode ? exception.wCode : exception.scode);
        answer.WriteStringU(FromBstr(exception.bstrSource));
        answer.WriteStringU(FromBstr(exception.bstrDescription));
    }
    owner->GetConnection().SendOOBReturnBuffer(answer, requestId);
}

// --- Events ---------------------------------------------------------------------------------------------------------

void C_Fe_ActiveXElement::ListenTo(IUnknown* object, const GUID& events, C_StringU* trace)
{
    C_StringU error;
    mSink = C_EventSink::Advise(error, events, object, this);
    if (!error.IsEmpty())
        Trace(trace, u"%s\n", error.GetText());
}

void C_Fe_ActiveXElement::StopListening()
{
    // Moving the sink out empties mSink first, so a nested or second call finds nothing left to
    // do.
    if (const ComPtr<C_EventSink> sink = std::move(mSink)) {
        sink->Forget();
        sink->Unadvise(mDispatch.Get());
    }
}

void C_Fe_ActiveXElement::GetWantedEvents(C_IntList& ids, C_StringListA& names)
{
    ids = mEventIds;
    names = mEventNames;
}

int32_t C_Fe_ActiveXElement::GetEventCode() const
{
    return COM_AX_Event_Notify;
}

HRESULT C_Fe_ActiveXElement::QueueEvent(DISPID event, const DISPPARAMS* parameters, const C_StringA& name)
{
    if (mbDestroyed)
        return E_FAIL;
    // The arguments are converted now, since the object's parameters are valid only during its
    // call.
    auto data = BuildDispEventData(event, parameters, name);
    if (!data)
        return E_FAIL;
    Queue(GetEventCode(), std::move(data));
    // During an exchange nothing is sent; its end calls this again.
    SendQueuedNotifications(mOwner->GetConnection().GetProtocolVersion());
    return S_OK;
}

// --- Notifications --------------------------------------------------------------------------------------------------

void C_Fe_ActiveXElement::Queue(int32_t code, std::unique_ptr<S_EventData> data)
{
    mNotifications.push_back({code, std::move(data), UnixTime(), GetId()});
}

std::unique_ptr<S_DispEventData> C_Fe_ActiveXElement::BuildDispEventData(DISPID event, const DISPPARAMS* parameters,
                                                                         const C_StringA& name, int16_t kind)
{
    if (!mOwner)
        return nullptr;
    auto data = std::make_unique<S_DispEventData>();
    data->kind = kind;
    data->dispatchId = event;
    data->name = name;
    if (!parameters)
        return data;

    // Named arguments give their own place; the others are stored from last to first and fill the remaining places.
    const size_t count = parameters->cArgs;
    const size_t named = std::min<size_t>(parameters->cNamedArgs, count);
    std::vector<const VARIANT*> slots(count);
    for (size_t i = 0; i < named; ++i) {
        const DISPID place = parameters->rgdispidNamedArgs[i];
        // A place outside the list, such as DISPID_PROPERTYPUT (-3), is skipped. Its argument then
        // goes nowhere, a slot stays empty and the loop below returns null.
        if (place >= 0 && static_cast<size_t>(place) < count)
            slots[static_cast<size_t>(place)] = &parameters->rgvarg[i];
    }
    size_t next = count;
    // Take cArgs 3, one named argument for place 0 and rgvarg {X, C, B}. X is already in slot 0;
    // next falls from 3 to 2 and gives B, then to 1 and gives C. The result is X, B, C. The test
    // against `named` keeps the named arguments at the front of rgvarg from being used twice.
    for (const VARIANT*& slot : slots) {
        if (!slot && next > named)
            slot = &parameters->rgvarg[--next];
        if (!slot)
            return nullptr;
    }
    for (const VARIANT* argument : slots) {
        auto* value = new C_FeAXValueBin(mOwner);
        data->arguments.Add(value);
        FromVariantWithObjects(*value, *argument, mOwner, {});
    }
    return data;
}

bool C_Fe_ActiveXElement::HasQueuedClose() const
{
    return std::ranges::any_of(mNotifications, [](auto& entry) { return entry.code == COM_AX_OLE_CloseN; });
}

void C_Fe_ActiveXElement::WriteEvent(C_Buffer& buffer, const S_DispEventData& event, int32_t protocol)
{
    buffer.WriteInt16(event.kind);
    buffer.WriteInt32(event.dispatchId);
    buffer.WriteInt32(event.arguments.GetCount());
    for (C_AXValueBin* argument : event.arguments)
        argument->Write(buffer);
    // Older protocols get no name, as they would take it for the start of whatever follows.
    if (protocol >= since::kEventNames)
        buffer.WriteStringA(event.name);
}

// False when there is nothing to report.
bool C_Fe_ActiveXElement::WriteNotification(C_Buffer& buffer, const S_EventEntry& entry, int32_t protocol) const
{
    const auto* standard = dynamic_cast<S_StdEventData*>(entry.data.get());
    const auto* event = dynamic_cast<S_DispEventData*>(entry.data.get());
    const bool isPlain = entry.code == COM_AX_OLE_ShowObjectR || entry.code == COM_AX_OLE_CloseN;
    const bool isStandard = entry.code >= COM_AX_OLE_ShowWindowN && entry.code <= COM_AX_OLE_CloseN;
    const bool isEvent = entry.code == COM_AX_Event_Notify;
    // Checked before the first write, so that a refused entry leaves no half record in the buffer.
    // The switch uses `standard` and `event` without a test and relies on this. The plain codes
    // need no data, so COM_AX_OLE_CloseN passes without it although it lies in the standard range.
    if (!isPlain && !(isStandard && standard) && !(isEvent && event))
        return false;
    buffer.WriteInt32(0);
    buffer.WriteInt32(GetId());
    buffer.WriteInt16(entry.code);
    switch (entry.code) {
    case COM_AX_OLE_ShowWindowN:
    case COM_AX_OLE_SaveObjectR: buffer.WriteBoolByte(standard->a != 0); break;
    case COM_AX_OLE_ViewChangeN:
        buffer.WriteInt32(static_cast<int32_t>(standard->a));
        buffer.WriteInt32(static_cast<int32_t>(standard->b));
        break;
    case COM_AX_Event_Notify: WriteEvent(buffer, *event, protocol); break;
    default: break;
    }
    return true;
}

void C_Fe_ActiveXElement::SendQueuedNotifications(int32_t protocol)
{
    if (mNotifications.empty() || !mOwner)
        return;
    C_Buffer* buffer = mOwner->GetConnection().GetComBufferWhenFree();
    if (!buffer)
        return;
    // A program that closes a document reports "saved" just before "closed". The "saved" event waits a moment, so that
    // the server learns of the closing before it asks for the data.
    constexpr int64_t kWaitForClose = 750; // ms
    // Determined before the loop, which empties the queue that HasQueuedClose searches.
    const bool closes = HasQueuedClose();
    // Entries that must wait are collected here; put back at once, they would keep the loop from
    // ending.
    std::deque<S_EventEntry> held;
    while (!mNotifications.empty()) {
        S_EventEntry entry = std::move(mNotifications.front());
        mNotifications.pop_front();
        const C_Fe_ActiveXElement* element = mOwner->FindObject(entry.elementId);
        // The entry is dropped together with the elements made for its arguments, which would
        // otherwise stay in the owner's list.
        if (!element || element->mbCreationFailed) {
            ReleaseArguments(entry.data.get(), mOwner);
            continue;
        }
        const auto* saved =
            entry.code == COM_AX_OLE_SaveObjectR ? dynamic_cast<S_StdEventData*>(entry.data.get()) : nullptr;
        // Here b is the tick count of the saving. Saved at 1000, the event waits at 1500 (500 <
        // 750) but no longer at 1750. With a close in the queue it doesn't wait for the time at
        // all.
        const bool waits = saved && !closes && static_cast<int64_t>(GetTickCount64()) - saved->b < kWaitForClose;
        if (waits || !element->mbCreationAnswered) {
            held.push_back(std::move(entry));
            // The entries behind a waiting save stay queued, so that none overtakes it.
            if (waits)
                break;
            continue;
        }
        WriteNotification(*buffer, entry, protocol);
    }
    // Taken from the back and put in front, held {A, B} and a queue {C} become A, B, C again.
    while (!held.empty()) {
        mNotifications.push_front(std::move(held.back()));
        held.pop_back();
    }
}

} // namespace client
