#include "embedding/com_object.h"

#include "base/records/buffer.h"
#include "base/records/since.h"
#include "embedding/object_creation.h"

namespace client {

// --- Automation objects ---------------------------------------------------------------------------------------------

void C_Feme_ActiveXElement_AX::CreateObject(C_Buffer& reader, int32_t requestId, C_StringU* trace)
{
    const int32_t protocol = mOwner->GetConnection().GetProtocolVersion();
    C_CLSID classId, interfaceId, events;
    classId.Read(reader);
    interfaceId.Read(reader);
    events.Read(reader);
    S_ObjectWish wish{classId.guid, interfaceId.guid};
    if (reader.ReadBoolOr(false)) {
        reader.ReadStringU(wish.server);
    } else {
        C_StringA server;
        reader.ReadStringA(server);
        wish.server = server.ToStringU();
    }
    C_StringA progId;
    reader.ReadStringA(progId);
    if (protocol >= since::kWantedEvents)
        ReadWantedEvents(reader);
    if (protocol >= since::kComponentLibraries)
        reader.ReadStringU(wish.library);
    if (trace) {
        trace->AppendFormat(u"ProgID to create: '%s'\n", progId.ToStringU().GetText());
        trace->AppendFormat(u"    Designated ActiveX element handle: '%d'\n", GetId());
        if (!wish.library.IsEmpty())
            trace->AppendFormat(u"    From file: '%s'\n", wish.library.GetText());
    }
    if (wish.classId == GUID_NULL)
        wish.classId = FindClassId(progId);

    S_NewObject made = CreateObjectInstance(wish);
    mDispatch = made.object;
    mTypeInfo = made.typeInfo;
    if (mDispatch)
        ListenTo(made.object.Get(), events.guid, trace);
    AnswerCreation(requestId, mDispatch ? HRESULT{S_OK} : HRESULT{E_FAIL}, made.errorCode, made.result);
}

// --- Records --------------------------------------------------------------------------------------------------------

void C_Feme_ActiveXElement_Record::CreateRecord(C_Buffer& reader, int32_t requestId)
{
    C_CLSID library, type;
    library.Read(reader);
    type.Read(reader);
    const int32_t major = reader.ReadInt16Or(0);
    const int32_t minor = reader.ReadInt16Or(0);
    const S_NewRecord made = CreateRecordFromGuids(library.guid, major, minor, reader.ReadInt32Or(0), type.guid);
    mRecordInfo = made.type;
    mRecord = made.record;
    AnswerCreation(requestId, mRecord ? HRESULT{S_OK} : HRESULT{E_FAIL}, made.errorCode, made.result);
}

} // namespace client
